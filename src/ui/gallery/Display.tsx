import { View } from 'react-native'
import {
  Avatar,
  Badge,
  Button,
  Card,
  Divider,
  Empty,
  Row,
  SectionTitle,
  Stat,
  Txt,
  useTheme,
  WorkspaceHero,
  WorkspaceTag,
} from '..'
import { Specimen } from './Specimen'

export function Display() {
  const { c } = useTheme()
  return (
    <>
      <WorkspaceHero
        label="Capture"
        title="Bring your register in"
        description="Photograph the pages; we read owners, phones and rents for you to check."
      >
        <Row style={{ marginTop: 8 }}>
          <Button size="sm" variant="accent" icon="camera" title="Scan pages" />
        </Row>
      </WorkspaceHero>
      <Specimen name="Stat">
        <Row gap={12} align="stretch">
          <Stat label="Active leads" value="128" icon="users" />
          <Stat label="Collected this month" value="₹1,90,44,000" icon="indian-rupee" tint={c.success} />
        </Row>
      </Specimen>
      <Specimen name="Card">
        <SectionTitle
          title="Today"
          subtitle="3 visits, 5 follow-ups"
          action={<Button size="sm" variant="ghost" title="See all" />}
        />
        <Card onPress={() => {}}>
          <Row gap={12}>
            <Avatar name="Priya Sharma" size={44} />
            <View style={{ flex: 1, minWidth: 0 }}>
              <Txt v="title" numberOfLines={1}>
                Priya Sharma
              </Txt>
              <Txt v="small" color="muted" numberOfLines={1}>
                3 BHK · Sector 54 · ₹65,000
              </Txt>
            </View>
            <Badge label="Hot" color={c.danger} icon="flame" />
          </Row>
          <Divider />
          <Row wrap>
            <WorkspaceTag label="Visit booked" />
            <WorkspaceTag label="Enabled" tone="success" />
            <WorkspaceTag label="From a register" tone="muted" />
          </Row>
        </Card>
      </Specimen>
      <Specimen name="Badge" row>
        <Badge label="Draft" />
        <Badge label="Available" color={c.success} icon="check" />
        <Badge label="On hold" color={c.warning} />
        <Badge label="Published" color={c.brand} solid />
        <Badge label="Overdue" color={c.danger} solid />
      </Specimen>
      <Specimen name="Avatar" row>
        {['Aarav Mehta', 'Fatima Khan', 'K. Venkatasubramanian Iyer', 'Ritu', ''].map((name) => (
          <Avatar key={name} name={name} />
        ))}
        <Avatar name="Neha Gupta" size={64} />
      </Specimen>
      <Specimen name="Empty">
        <Card>
          <Empty
            title="No site visits yet"
            text="Plan the first one from a lead; it will show up here with its route."
            icon="map-pinned"
            action={<Button size="sm" title="Open leads" />}
          />
        </Card>
      </Specimen>
    </>
  )
}
