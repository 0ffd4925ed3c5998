import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { agentAssignmentColumns, path } from '@/domain'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import { Button, NativeCard, QueryState, Row, SearchField, Txt } from '@/ui'
import { type AgentAssignmentReport, useAgentAssignmentReport } from './queries'
import { findAgents, showsCard } from './todayRules'

/** Who in the firm has how much on the desk. */
export function AgentAssignments() {
  const { user } = useAuth()
  const { modules } = useConfig()
  const [open, setOpen] = useState(false)
  const visible = showsCard.agentAssignments({ user, modules })
  const query = useAgentAssignmentReport(visible && open)
  if (!visible) return null
  return (
    <NativeCard>
      <Button
        variant="secondary"
        icon="clipboard-list"
        title={open ? 'Hide agent assignments' : 'Agent assignments'}
        onPress={() => setOpen(!open)}
        style={styles.toggle}
      />
      {open ? (
        <>
          <QueryState query={query} />
          {query.data ? <AgentList report={query.data} /> : null}
        </>
      ) : null}
    </NativeCard>
  )
}

const AT_ONCE = 12

function AgentList({ report: { scope, columns, agents } }: { report: AgentAssignmentReport }) {
  const [search, setSearch] = useState('')
  const [shown, setShown] = useState(AT_ONCE)
  const found = findAgents(agents, search)
  const counted = agentAssignmentColumns.filter(({ key }) => columns.includes(key))
  return (
    <>
      <Txt v="caption" color="muted">
        Current assignees across all statuses.
      </Txt>
      {agents.length === 0 ? (
        <Txt color="muted">
          {scope === 'MANAGED_AGENTS'
            ? 'Your Broker Admin hasn’t selected any active agents for this report.'
            : 'No active agents in this firm.'}
        </Txt>
      ) : (
        <>
          <SearchField
            accessibilityLabel="Search assigned agents"
            placeholder="Search agents"
            value={search}
            onChange={(text) => {
              setSearch(text)
              setShown(AT_ONCE)
            }}
          />
          {found.length === 0 ? <Txt color="muted">No agents match your search.</Txt> : null}
          {found.slice(0, shown).map(({ id, name, counts }) => (
            <View key={id} style={styles.agent}>
              <Button
                size="sm"
                variant="secondary"
                title={name}
                accessibilityLabel={`Open assignments for ${name}`}
                onPress={() => navigate(path`/agent-assignments/${id}`)}
                style={styles.name}
              />
              <Row wrap style={styles.counts}>
                {counted.map(({ key, label }) => (
                  <Txt key={key} v="caption" color="muted">
                    {label} {counts[key] ?? 0}
                  </Txt>
                ))}
              </Row>
            </View>
          ))}
          {found.length > shown ? (
            <Button
              size="sm"
              variant="secondary"
              title="Show more agents"
              onPress={() => setShown(shown + AT_ONCE)}
            />
          ) : null}
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  // The card is the button's frame.
  toggle: { borderWidth: 0, boxShadow: 'none', margin: -8 },
  agent: { gap: 6, paddingVertical: 4 },
  name: { justifyContent: 'flex-start' },
  counts: { columnGap: 12, rowGap: 2, paddingHorizontal: 2 },
})
