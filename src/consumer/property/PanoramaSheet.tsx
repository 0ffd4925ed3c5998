import { StyleSheet, View } from 'react-native'
import { WebPage } from '@/device/WebPage'
import { useT } from '@/i18n/runtime'
import { radius, Sheet } from '@/ui'
import { panoramaPage } from './panoramaPage'

type PanoramaSheetProps = { url: string | null; open: boolean; onClose: () => void }

/** Shows a 360-degree photo, which the user can turn with a finger or by moving the phone. */
export function PanoramaSheet({ url, open, onClose }: PanoramaSheetProps) {
  const t = useT()
  if (!url) return null
  return (
    <Sheet full open={open} onClose={onClose} title="360° view">
      <View style={styles.panel}>
        <WebPage html={panoramaPage(url)} accessibilityLabel={t('360° view')} style={styles.page} />
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  panel: { height: 420, borderRadius: radius.lg, backgroundColor: '#0F172A', overflow: 'hidden' },
  page: { flex: 1 },
})
