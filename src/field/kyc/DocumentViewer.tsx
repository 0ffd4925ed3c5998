import { Modal, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { IconBtn, ModalToaster, radius, Txt, useTheme } from '@/ui'
import { KycMedia } from './KycMedia'

export type ShownDocument = { title: string; url: string }

type DocumentViewerProps = { document: ShownDocument | null; onClose: () => void }

/** Shows a KYC document across the whole screen. */
export function DocumentViewer({ document, onClose }: DocumentViewerProps) {
  const { c } = useTheme()
  const insets = useSafeAreaInsets()
  return (
    <Modal
      visible={document !== null}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      onRequestClose={onClose}
    >
      <View
        accessibilityViewIsModal
        style={[styles.backdrop, { paddingTop: insets.top + 12, paddingBottom: insets.bottom + 12 }]}
      >
        <IconBtn
          accessibilityLabel="Close"
          onPress={onClose}
          icon="x"
          style={[styles.close, { backgroundColor: c.surface }]}
        />
        {document ? (
          <View style={styles.content}>
            <Txt v="h3" color="white" accessibilityRole="header" style={styles.title}>
              {document.title}
            </Txt>
            <View style={[styles.sheet, { backgroundColor: c.surface }]}>
              <KycMedia uri={document.url} style={styles.media} />
            </View>
          </View>
        ) : null}
      </View>
      <ModalToaster open={document !== null} />
    </Modal>
  )
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, paddingHorizontal: 16, backgroundColor: 'rgba(0,0,0,0.92)' },
  close: { alignSelf: 'flex-end', borderRadius: radius.full },
  content: { flex: 1, justifyContent: 'center', gap: 16 },
  title: { textAlign: 'center' },
  sheet: { padding: 12, borderRadius: radius.lg },
  media: { height: 380 },
})
