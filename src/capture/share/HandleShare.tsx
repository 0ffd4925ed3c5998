import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { onAppState } from '@/device/appState'
import { replace } from '@/device/navigation'
import { onShare } from '@/device/sharedContent'
import { useAuth } from '@/session/auth'
import { BrokerScreen, Button, IconTile, ScrollView, Txt } from '@/ui'
import { takeShared, useIntake } from './intake'

/** Opens when another app shares a message, a photo or an exported chat. */
export function HandleShare() {
  const { user } = useAuth()
  const status = useIntake((state) => state.status)
  const error = useIntake((state) => state.error)
  const isEmpty = useIntake((state) => state.isEmpty)
  useEffect(() => {
    useIntake.setState({ status: '' })
    void takeShared()
    const stopListening = onAppState((foreground) => {
      if (foreground) void takeShared()
    })
    const stopWaiting = onShare(() => void takeShared())
    return () => {
      stopListening()
      stopWaiting()
    }
  }, [])
  return (
    <BrokerScreen back title="Shared content">
      <ScrollView contentContainerStyle={styles.page}>
        <IconTile
          size={72}
          icon={error ? 'triangle-alert' : status ? 'circle-check-big' : 'inbox'}
          tint={error ? 'danger' : status ? 'success' : 'brand'}
        />
        <Txt style={styles.text}>
          {status ||
            (isEmpty ? 'Nothing arrived. Share it from the other app again.' : 'Saving shared content…')}
        </Txt>
        {error ? (
          <>
            <Txt color="danger" accessibilityRole="alert" style={styles.text}>
              {error}
            </Txt>
            <Button full title="Retry saving" onPress={() => void takeShared()} />
          </>
        ) : null}
        <View style={styles.onwards}>
          <Button
            full
            variant={error ? 'secondary' : 'primary'}
            title={user ? 'Saved drafts' : 'Sign in'}
            disabled={!!error}
            onPress={() => replace(user ? '/drafts' : '/login')}
          />
        </View>
      </ScrollView>
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 18, padding: 32 },
  text: { maxWidth: 320, textAlign: 'center' },
  onwards: { alignSelf: 'stretch' },
})
