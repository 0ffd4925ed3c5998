import { StyleSheet } from 'react-native'
import { navigate } from '@/device/navigation'
import { formatINR, inventoryDateLabel, readableValue, untranslated } from '@/domain'
import { qs } from '@/session/client'
import { Badge, Button, Card, CardTitle, Row, Txt, useTheme } from '@/ui'
import type { OwnerProperty } from './queries'

/** Joins the known parts. The number 0 counts as known. */
const joinKnown = (parts: readonly unknown[]) =>
  parts.filter((part) => part !== null && part !== undefined && part !== '').join(' · ')

type OwnerPropertyCardProps = { property: OwnerProperty; onUpdate: () => void }

/** A property as its owner sees it, with the last report on its availability. */
export function OwnerPropertyCard({ property, onUpdate }: OwnerPropertyCardProps) {
  const { c } = useTheme()
  const { id, houseNo, unitLabel, sector, propertyCode, bhk, roomKind, floor, ownerReport, monthlyRent } =
    property
  const title = joinKnown([houseNo && `House ${houseNo}`, unitLabel, sector, propertyCode]) || 'Property'
  const configuration = joinKnown([
    bhk && roomKind ? `${bhk} ${roomKind}` : null,
    /^\d+$/.test(floor ?? '') ? `Floor ${floor}` : floor,
  ])
  const details = joinKnown([
    untranslated(property.address),
    property.propertyType && readableValue(property.propertyType),
    monthlyRent == null ? null : `${formatINR(monthlyRent)}/month`,
  ])
  const reported = joinKnown([
    ownerReport && readableValue(ownerReport.status),
    ownerReport?.availableFrom && inventoryDateLabel(ownerReport.availableFrom),
  ])
  return (
    <Card style={styles.card}>
      <CardTitle title={title} text={configuration || null} />
      {details ? <Txt color="muted">{details}</Txt> : null}
      {ownerReport ? <Txt v="small">{`Last update sent · ${reported}`}</Txt> : null}
      {property.needsReview || property.hasPendingChanges ? (
        <Badge icon="clock" color={c.warning} label="Property awaiting broker review" />
      ) : null}
      <Row wrap>
        <Button size="sm" title="Update availability" onPress={onUpdate} style={styles.fill} />
        <Button
          size="sm"
          variant="secondary"
          title="Edit details"
          onPress={() => navigate(`/owner-property-edit${qs({ id })}`)}
          style={styles.fill}
        />
      </Row>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10, marginBottom: 12 }, fill: { flexGrow: 1 } })
