import { StyleSheet, View } from 'react-native'
import type { RequirementMatch } from '@/domain'
import { PropertyCard } from '@/inventory/PropertyCard'
import { useMayWriteToLeads } from '@/inventory/useMayWriteToLeads'
import { InlineLoader, QueryState, Txt } from '@/ui'
import { useRequirementMatches } from './queries'

/** The firm's properties that match a requirement, with the reasons why. */
export function Matches({ id }: { id: string }) {
  const matches = useRequirementMatches(id)
  const mayWriteToLeads = useMayWriteToLeads()
  return (
    <>
      <QueryState query={matches} loading={<InlineLoader style={styles.loader} />} />
      {matches.data ? (
        <>
          <Section
            title="Confirmed available"
            matches={matches.data.available}
            mayWriteToLeads={mayWriteToLeads}
          />
          <Section
            title="Availability needs confirmation"
            matches={matches.data.unknown}
            mayWriteToLeads={mayWriteToLeads}
          />
        </>
      ) : null}
    </>
  )
}

type SectionProps = { title: string; matches: RequirementMatch[]; mayWriteToLeads: boolean }

const Section = ({ title, matches, mayWriteToLeads }: SectionProps) => (
  <View style={styles.section}>
    <Txt v="h3" accessibilityRole="header">
      {title}
    </Txt>
    {matches.length ? null : (
      <Txt v="small" color="muted">
        No matching properties
      </Txt>
    )}
    {matches.map(({ item, reasons }) => (
      <View key={item.id} style={styles.match}>
        <PropertyCard item={item} mayWriteToLeads={mayWriteToLeads} />
        <Txt v="caption" color="muted">
          {reasons.join(' · ')}
        </Txt>
      </View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  loader: { alignSelf: 'center', padding: 24 },
  section: { gap: 12 },
  match: { gap: 6 },
})
