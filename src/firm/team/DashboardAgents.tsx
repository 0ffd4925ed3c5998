import type { UseQueryResult } from '@tanstack/react-query'
import { useState } from 'react'
import { Avatar, Button, CheckRow, NativeCard, QueryState, SearchField, Txt } from '@/ui'
import { findDashboardAgents } from './grantRules'
import type { AssignmentDashboardSelection } from './queries'

const AT_ONCE = 12

type DashboardAgentsProps = {
  query: UseQueryResult<AssignmentDashboardSelection>
  selected: readonly string[]
  onToggle: (id: string) => void
}

/** The agents whose work a sub-broker admin sees. */
export function DashboardAgents({ query, selected, onToggle }: DashboardAgentsProps) {
  const [search, setSearch] = useState('')
  const [shown, setShown] = useState(AT_ONCE)
  const found = findDashboardAgents(query.data?.agents ?? [], search)
  return (
    <NativeCard>
      <Txt v="h3" accessibilityRole="header">
        Agents in assignment dashboard
      </Txt>
      <Txt v="small" color="muted">
        Enable Today and Team viewing, plus Leads or Inventory viewing for the corresponding counts.
      </Txt>
      <QueryState query={query} />
      {query.data ? (
        <>
          <SearchField
            accessibilityLabel="Find agents"
            placeholder="Find agents"
            value={search}
            onChange={(text) => {
              setSearch(text)
              setShown(AT_ONCE)
            }}
          />
          <Txt v="caption" color="muted">{`${selected.length} selected`}</Txt>
          {found.length === 0 ? <Txt color="muted">No eligible agents match.</Txt> : null}
          {found.slice(0, shown).map(({ id, name, email }) => (
            <CheckRow
              key={id}
              icon={<Avatar name={name} size={36} />}
              label={name}
              text={email}
              checked={selected.includes(id)}
              onPress={() => onToggle(id)}
            />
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
      ) : null}
    </NativeCard>
  )
}
