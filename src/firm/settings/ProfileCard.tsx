import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { formatPhone, untranslated } from '@/domain'
import { useAuth } from '@/session/auth'
import { BRAND_GRADIENT, Button, Card, DiagonalGradient, Divider, Icon, Row, Txt } from '@/ui'
import { profileInitials } from './settingsRules'

const ROLE_LABELS: Record<string, string> = {
  BROKER_ADMIN: 'Broker Administrator',
  SUB_BROKER_ADMIN: 'Sub-Broker Admin',
}

/** The user's name, firm, contact and role. */
export function ProfileCard() {
  const { user } = useAuth()
  const contact = user?.email || formatPhone(user?.phone)
  return (
    <Card style={styles.card}>
      <Row gap={14}>
        <DiagonalGradient colors={BRAND_GRADIENT} style={styles.initials}>
          <Txt v="h2" color="white" allowFontScaling={false}>
            {profileInitials(user?.name)}
          </Txt>
        </DiagonalGradient>
        <View style={styles.texts}>
          <Txt v="h3" numberOfLines={2}>
            {untranslated(user?.name) || 'Broker Partner'}
          </Txt>
          <Row gap={6}>
            <Icon name="building-2" size={14} color="muted" />
            <Txt v="small" color="muted" numberOfLines={1} style={styles.firm}>
              {untranslated(user?.organization?.name) || 'Quorvane Real Estate'}
            </Txt>
          </Row>
          {contact ? (
            <Txt v="small" color="muted" numberOfLines={1}>
              {contact}
            </Txt>
          ) : null}
        </View>
      </Row>
      <Divider style={styles.line} />
      <Row wrap justify="space-between">
        <Txt v="caption" color="brand" style={styles.role}>
          {`🛡️ ${ROLE_LABELS[user?.role ?? ''] ?? 'Broker Agent'}`}
        </Txt>
        <Button size="sm" variant="ghost" title="Edit Profile" onPress={() => navigate('/edit-profile')} />
      </Row>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { paddingBottom: 4 },
  line: { marginTop: 14, marginBottom: 4 },
  initials: {
    width: 60,
    height: 60,
    borderRadius: 20,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  firm: { flex: 1 },
  role: { flexShrink: 1 },
})
