import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { openUrl } from '@/device/openUrl'
import { pickFiles } from '@/device/pickFiles'
import { META_WHATSAPP_PRICING } from '@/device/settings'
import { broadcastHeaderType, hasDelegatedAccess, written } from '@/domain'
import { alert } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { errorMessage } from '@/session/client'
import { BottomBar, Button, Card, CardTitle, CheckRow, Input, Row, Txt, toggled } from '@/ui'
import type { BroadcastPreview, BroadcastWorkspacePage } from '../records'
import { FILE_TYPES } from '../thread/attachments'
import { BillingButton } from './BillingButton'
import { type BroadcastDraft, hasMessage, templateKey } from './broadcastRules'
import { previewBroadcast, type Runner, syncTemplates } from './queries'

type Page = Omit<BroadcastWorkspacePage, 'contacts'>

const chosenTemplate = ({ templates }: Page, draft: BroadcastDraft) =>
  templates.find((template) => templateKey(template) === draft.template)

type PreviewBarProps = {
  draft: BroadcastDraft
  page: Page
  runner: Runner
  onPreview: (preview: BroadcastPreview) => void
}

/** Nothing is sent before one has seen to whom and for how much. */
export function PreviewBar({ draft, page, runner, onPreview }: PreviewBarProps) {
  const { user } = useAuth()
  const template = chosenTemplate(page, draft)
  // A chosen group may have been deleted since.
  const groupIds = draft.groupIds.filter((id) => page.groups.some((group) => group.id === id))
  const ready =
    hasDelegatedAccess(user, 'inbox', 'view', 'send') &&
    page.connected &&
    !!draft.name.trim() &&
    groupIds.length > 0 &&
    hasMessage(draft, template)
  return (
    <BottomBar>
      <Button
        title="Preview recipients and cost"
        icon="users"
        loading={runner.busy}
        disabled={!ready}
        onPress={() => runner.run(previewBroadcast({ ...draft, groupIds }, template), onPreview)}
        style={styles.fill}
      />
    </BottomBar>
  )
}

type ComposeTabProps = {
  draft: BroadcastDraft
  onChange: (changes: Partial<BroadcastDraft>) => void
  page: Page
  runner: Runner
  onContacts: () => void
}

export function ComposeTab({ draft, onChange, page, runner, onContacts }: ComposeTabProps) {
  const template = chosenTemplate(page, draft)
  const choose = (key: string) => onChange({ template: key, file: null })
  return (
    <>
      <Card style={styles.card}>
        <Input
          label="Broadcast name"
          maxLength={140}
          value={draft.name}
          onChangeText={(name) => onChange({ name })}
        />
        <View>
          <CardTitle title="Contact groups" />
          {page.groups.map(({ id, name, contactIds }) => (
            <CheckRow
              key={id}
              label={`${written(name)} · ${contactIds.length}`}
              checked={draft.groupIds.includes(id)}
              onPress={() => onChange({ groupIds: toggled(draft.groupIds, id) })}
            />
          ))}
          {page.groups.length ? null : (
            <Button title="Create a group" variant="secondary" onPress={onContacts} />
          )}
        </View>
        <View>
          <CardTitle title="Message type" />
          <CheckRow
            label="Service reply · open customer window"
            checked={!draft.template}
            onPress={() => choose('')}
          />
          {page.templates.map((each) => (
            <CheckRow
              key={templateKey(each)}
              label={`${written(each.name)} · ${each.category}`}
              checked={each === template}
              onPress={() => choose(templateKey(each))}
            />
          ))}
        </View>
        {template ? (
          <>
            <Txt color="muted">{written(template.body)}</Txt>
            <Input
              label="Template values, one per line"
              multiline
              value={draft.values}
              onChangeText={(values) => onChange({ values })}
            />
          </>
        ) : (
          <Input
            label="Message or attachment caption"
            multiline
            maxLength={4096}
            value={draft.text}
            onChangeText={(text) => onChange({ text })}
          />
        )}
        {!template || broadcastHeaderType(template) ? <Attachment draft={draft} onChange={onChange} /> : null}
        <CheckRow
          label="Allow estimated Meta charges for this broadcast"
          checked={draft.allowMetaCharges}
          onPress={() => onChange({ allowMetaCharges: !draft.allowMetaCharges })}
        />
      </Card>
      <Billing connected={page.connected} runner={runner} />
    </>
  )
}

function Attachment({ draft, onChange }: Pick<ComposeTabProps, 'draft' | 'onChange'>) {
  const choose = () =>
    pickFiles(FILE_TYPES).then(
      ([file]) => file && onChange({ file }),
      (error) => alert('Attachment', errorMessage(error)),
    )
  return (
    <View style={styles.buttons}>
      <Button
        title={written(draft.file?.name) ?? 'Choose attachment'}
        icon="paperclip"
        variant="secondary"
        onPress={() => void choose()}
      />
      {draft.file ? (
        <Button
          title="Remove attachment"
          size="sm"
          variant="ghost"
          onPress={() => onChange({ file: null })}
        />
      ) : null}
    </View>
  )
}

/** The firm pays the provider itself. */
function Billing({ connected, runner }: { connected: boolean; runner: Runner }) {
  const { user } = useAuth()
  return (
    <Card style={styles.card}>
      <CardTitle title="Direct Meta billing" />
      <Txt v="small" color="muted">
        Quorvane fee ₹0. Open Meta Billing, select your firm’s account and add funds or a payment method
        there. Then return to preview the broadcast.
      </Txt>
      <Row wrap>
        <BillingButton />
        <Button
          title="Meta rate card"
          size="sm"
          variant="ghost"
          onPress={() => void openUrl(META_WHATSAPP_PRICING).catch(() => {})}
        />
      </Row>
      {connected ? null : (
        <Button title="Connect your firm number" icon="whatsapp" onPress={() => navigate('/connectors')} />
      )}
      {connected && hasDelegatedAccess(user, 'inbox', 'view', 'create') ? (
        <Button
          title="Sync approved templates"
          icon="refresh-cw"
          variant="secondary"
          disabled={runner.busy}
          onPress={() => runner.run(syncTemplates)}
        />
      ) : null}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 16 },
  fill: { flex: 1 },
  buttons: { gap: 4 },
})
