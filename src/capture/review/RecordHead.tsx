import { Txt } from '@/ui'
import type { ReviewRecord } from './reviewRules'

const HEADINGS: Record<string, string> = {
  INVENTORY: 'Property offer',
  REQUIREMENT: 'Requirement / review record',
}

type RecordHeadProps = Pick<ReviewRecord, 'kind' | 'warnings'> & { number: number }

/** The heading of an extracted record, with what the user must check in it. */
export const RecordHead = ({ kind, number, warnings }: RecordHeadProps) => (
  <>
    <Txt v="h3" accessibilityRole="header">
      {`${HEADINGS[kind] ?? 'Unclassified source'} · ${number}`}
    </Txt>
    {warnings?.map((warning) => (
      <Txt key={warning} v="small" color="warning">
        {warning}
      </Txt>
    ))}
  </>
)
