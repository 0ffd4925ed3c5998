import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import type { CampaignSegment } from '@/domain'
import {
  BottomBar,
  BrokerScreen,
  Button,
  Card,
  ChipField,
  Fields,
  Input,
  RecordRow,
  ScrollView,
  Segmented,
  Txt,
} from '@/ui'
import { useApprovedTemplates } from '../queries'
import type { CampaignChannel } from './campaign'
import { useCampaignPreview, useCreateCampaign } from './queries'
import { SegmentFilters } from './SegmentFilters'

const CHANNELS: { value: CampaignChannel; label: string }[] = [
  { value: 'WHATSAPP', label: 'WhatsApp' },
  { value: 'EMAIL', label: 'Email' },
  { value: 'BOTH', label: 'दोनों' },
]

/** Makes the draft of a campaign: what is said, and to whom. */
export function CampaignEditor() {
  const [name, setName] = useState('')
  const [channel, setChannel] = useState<CampaignChannel>('WHATSAPP')
  const [segment, setSegment] = useState<CampaignSegment>({ stages: ['NEW', 'CONTACTED', 'INTERESTED'] })
  const [template, setTemplate] = useState('')
  const [emailSubject, setEmailSubject] = useState('')
  const [emailBody, setEmailBody] = useState('')
  const { data: preview } = useCampaignPreview(segment)
  const { mutate, isPending } = useCreateCampaign()

  const byWhatsApp = channel !== 'EMAIL'
  const byEmail = channel !== 'WHATSAPP'
  const save = () => {
    const [templateName, templateLanguage] = byWhatsApp && template ? template.split('|') : []
    mutate({
      name,
      channel,
      segment,
      templateName: templateName ?? null,
      templateLanguage: templateLanguage ?? null,
      // The server puts each lead's own name in.
      params: ['{name}'],
      emailSubject,
      emailBody,
    })
  }

  return (
    <BrokerScreen
      back
      title="नया campaign"
      footer={
        <BottomBar>
          <Button
            title="Draft save करें"
            loading={isPending}
            disabled={name.trim().length < 2}
            onPress={save}
            style={styles.fill}
          />
        </BottomBar>
      }
    >
      <ScrollView contentContainerStyle={styles.page}>
        <Fields>
          <Input
            label="नाम"
            placeholder="जैसे: Sector 65 नई listings"
            maxLength={100}
            value={name}
            onChangeText={setName}
          />
          <Segmented value={channel} onChange={setChannel} options={CHANNELS} />
        </Fields>
        <Txt v="h3" accessibilityRole="header">
          किन leads को?
        </Txt>
        <Card>
          <SegmentFilters seg={segment} onChange={setSegment} />
        </Card>
        <Txt v="h3" color="brand" accessibilityLiveRegion="polite">
          {preview ? `${preview.total} leads${byEmail ? ` · ${preview.withEmail} के पास email` : ''}` : '…'}
        </Txt>
        {byWhatsApp && preview?.whatsappConnected === false ? (
          <RecordRow
            icon="triangle-alert"
            tint="warning"
            title="पहले Connectors में अपना WhatsApp Business number जोड़ें →"
            onPress={() => navigate('/connectors')}
          />
        ) : null}
        {byWhatsApp && preview?.whatsappConnected !== false ? (
          <TemplateChoice chosen={template} onChoose={setTemplate} />
        ) : null}
        {byEmail ? (
          <Fields>
            <Input
              label="Email subject"
              maxLength={200}
              value={emailSubject}
              onChangeText={setEmailSubject}
            />
            <Input
              label="Email message ({name} = नाम)"
              multiline
              maxLength={10_000}
              value={emailBody}
              onChangeText={setEmailBody}
            />
          </Fields>
        ) : null}
      </ScrollView>
    </BrokerScreen>
  )
}

type TemplateChoiceProps = { chosen: string; onChoose: (key: string) => void }

function TemplateChoice({ chosen, onChoose }: TemplateChoiceProps) {
  const { data: templates } = useApprovedTemplates()
  return (
    <View style={styles.templates}>
      <ChipField
        label="Approved WhatsApp template ({{1}} = lead का नाम)"
        options={(templates ?? []).map(({ name, language }) => ({
          value: `${name}|${language}`,
          label: `${name} (${language})`,
        }))}
        chosen={chosen}
        onPress={onChoose}
      />
      {templates?.length === 0 ? (
        <Txt v="caption" color="muted">
          कोई approved template नहीं — website पर Inbox → Templates में Sync करें।
        </Txt>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, gap: 16 },
  fill: { flex: 1 },
  templates: { gap: 8 },
})
