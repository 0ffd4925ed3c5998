import { dateAndTime } from '@/domain'
import { Card, Empty, LoadingArtwork, QueryState, Sheet, Txt, WorkspaceTag } from '@/ui'
import { automationLabel } from './automationRules'
import { useAutomationRuns } from './queries'

/** The past runs of an automation rule, with their results. It is closed while `id` is null. */
export const HistorySheet = ({ id, onClose }: { id: string | null; onClose: () => void }) => (
  <Sheet open={id !== null} onClose={onClose} title="Execution history">
    {id === null ? null : <Runs id={id} />}
  </Sheet>
)

function Runs({ id }: { id: string }) {
  const runs = useAutomationRuns(id)
  return (
    <>
      <QueryState
        query={runs}
        loading={<LoadingArtwork h={96} />}
        empty={
          runs.data?.length ? null : (
            <Empty
              icon="history"
              title="No executions yet"
              text="Execution history appears after this workflow runs."
            />
          )
        }
      />
      {runs.data?.map(({ id: runId, status, error, message, createdAt }) => (
        <Card key={runId} style={{ gap: 6, padding: 14 }}>
          <WorkspaceTag label={automationLabel(status)} />
          <Txt v="small" color="muted">
            {error || message || dateAndTime(createdAt)}
          </Txt>
        </Card>
      ))}
    </>
  )
}
