import { StyleSheet, Text, View } from 'react-native'
import { type AssistantPhase, assistantPhaseText } from '@/domain'
import { fonts, Icon, type IconName, InlineLoader, Row, radius, useTheme } from '@/ui'

export const ASSISTANT_PHASE_ICONS: Record<AssistantPhase, IconName> = {
  understanding: 'sparkles',
  retrieving: 'file-search',
  composing: 'pen-line',
  retrying: 'refresh-cw',
  confirming: 'clipboard-check',
  applying: 'check',
  transcribing: 'mic',
}

type AssistantActivityProps = { phases: readonly AssistantPhase[]; lang: string }

/** The latest steps of the assistant's work on an answer. The last one is still running. */
export function AssistantActivity({ phases, lang }: AssistantActivityProps) {
  const { c } = useTheme()
  return (
    <View
      accessibilityLiveRegion="polite"
      style={[styles.panel, { backgroundColor: c.brandSoft, borderColor: c.line }]}
    >
      {phases.map((phase, index) => {
        const isLast = index === phases.length - 1
        return (
          <Row key={index} gap={10} style={styles.phase}>
            <Icon name={ASSISTANT_PHASE_ICONS[phase] ?? 'sparkles'} size={17} color="brand" />
            <Text style={[styles.text, { color: isLast ? c.fg : c.muted }]}>
              {assistantPhaseText[phase]?.[lang === 'hi' ? 'hi' : 'en']}
            </Text>
            {isLast ? <InlineLoader size={20} /> : null}
          </Row>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { paddingHorizontal: 14, paddingVertical: 8, borderWidth: 1, borderRadius: radius.lg },
  phase: { minHeight: 30 },
  text: { flex: 1, fontFamily: fonts.medium, fontSize: 13, lineHeight: 19 },
})
