import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { randomUUID } from '@/device/crypto'
import { useT } from '@/i18n/runtime'
import { authStore } from '@/session/store'
import { Button, Icon, InlineLoader, Photo, Row, radius, showError, toast, useTheme } from '@/ui'
import { pickScreenshot, uploadScreenshot } from './queries'

const MOST = 5

/** Without an address it is still on its way. */
type Slot = { id: string; url?: string }

export function useScreenshots() {
  const [slots, setSlots] = useState<readonly Slot[]>([])
  const remove = (id: string) => setSlots((now) => now.filter((slot) => slot.id !== id))
  async function add() {
    if (!authStore.get()) return toast.error('Sign in before uploading.')
    const id = randomUUID()
    try {
      const picture = await pickScreenshot()
      if (!picture) return
      setSlots((now) => [...now, { id }])
      const url = await uploadScreenshot(picture)
      setSlots((now) => now.map((slot) => (slot.id === id ? { id, url } : slot)))
    } catch (error) {
      remove(id)
      showError(error)
    }
  }
  return { slots, urls: slots.flatMap(({ url }) => url ?? []), add, remove }
}

export function Screenshots({ shots }: { shots: ReturnType<typeof useScreenshots> }) {
  const { c } = useTheme()
  const t = useT()
  const { slots, add, remove } = shots
  return (
    <Row wrap gap={10}>
      {slots.map(({ id, url }) => (
        <View key={id} style={[styles.tile, { backgroundColor: c.surface2, borderColor: c.line }]}>
          {url ? (
            <>
              <View style={styles.picture}>
                <Photo url={url} width={320} />
              </View>
              <Pressable
                accessibilityRole="button"
                accessibilityLabel={t('Remove screenshot')}
                onPress={() => remove(id)}
                style={styles.remove}
              >
                <View style={styles.disc}>
                  <Icon name="x" size={13} color="white" />
                </View>
              </Pressable>
            </>
          ) : (
            <InlineLoader />
          )}
        </View>
      ))}
      {slots.length < MOST ? (
        <Button
          size="sm"
          variant="secondary"
          icon="image-plus"
          title="Screenshot"
          onPress={() => void add()}
        />
      ) : null}
    </Row>
  )
}

const styles = StyleSheet.create({
  tile: {
    width: 70,
    height: 70,
    borderWidth: 1,
    borderRadius: radius.md,
    alignItems: 'center',
    justifyContent: 'center',
  },
  picture: { ...StyleSheet.absoluteFill, borderRadius: radius.md - 1, overflow: 'hidden' },
  // Its place is larger than it looks.
  remove: { position: 'absolute', top: -6, right: -6, padding: 6, paddingBottom: 16, paddingLeft: 16 },
  disc: {
    width: 22,
    height: 22,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(15,23,42,0.75)',
  },
})
