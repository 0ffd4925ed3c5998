import { replace } from '@/device/navigation'
import { hasAdminAccess, LEAD_SOURCE_LABELS, path, written } from '@/domain'
import { KeptFormNote, TO_THE_NEXT } from '@/drafts/formParts'
import { useKeptForm } from '@/drafts/useKeptForm'
import { useAuth } from '@/session/auth'
import {
  BottomBar,
  Button,
  ChipField,
  Fields,
  goBack,
  Header,
  Input,
  Screen,
  ScrollView,
  toggled,
} from '@/ui'
import { activeAssignees } from '../leadRules'
import { useAssignees } from '../queries'
import { canSave, emptyLead, LEAD_FORM_SOURCES, leadBody } from './leadForm'
import { useCreateLead } from './queries'

const LEADS = '/(broker)/leads'
const NOBODY = ''

/** A client who called or came by, written down. */
export function AddLead() {
  const { user } = useAuth()
  const kept = useKeptForm('new-lead', emptyLead)
  const { values: form, change: set } = kept
  const { data: { members } = {} } = useAssignees()
  const mayAssign = hasAdminAccess(user, 'leads', 'assign')

  const { mutate, isPending } = useCreateLead(kept.forget)
  const save = () =>
    mutate(leadBody(form, user?.role), {
      onSuccess: ({ id, lead }) => {
        const leadId = id ?? lead?.id
        if (leadId) replace(path`/lead/${leadId}`)
        else goBack(LEADS)
      },
    })

  return (
    <Screen
      scroll={false}
      padded={false}
      footer={
        <BottomBar>
          <Button
            size="lg"
            icon="user-plus"
            title="Lead save करें"
            disabled={!canSave(form)}
            loading={isPending}
            onPress={save}
            style={{ flex: 1 }}
          />
        </BottomBar>
      }
    >
      <Header title="नई lead" backFallback={LEADS} />
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <Fields>
          <KeptFormNote form={kept} />
          <Input {...TO_THE_NEXT} label="नाम *" value={form.name} onChangeText={(name) => set({ name })} />
          <Input
            {...TO_THE_NEXT}
            label="Mobile *"
            keyboardType="phone-pad"
            value={form.phone}
            onChangeText={(phone) => set({ phone })}
          />
          <Input
            {...TO_THE_NEXT}
            label="Email"
            keyboardType="email-address"
            autoCapitalize="none"
            value={form.email}
            onChangeText={(email) => set({ email })}
          />
          <ChipField
            label="Source"
            options={LEAD_FORM_SOURCES.map((value) => ({ value, label: LEAD_SOURCE_LABELS[value] }))}
            chosen={form.source}
            onPress={(source) => set({ source })}
          />
          <ChipField
            label="Requirement"
            options={[1, 2, 3, 4, 5].map((value) => ({ value, label: `${value} BHK` }))}
            chosen={form.bedrooms}
            onPress={(count) => set({ bedrooms: toggled(form.bedrooms, count) })}
          />
          <Input
            {...TO_THE_NEXT}
            label="Max rent budget (₹/month)"
            keyboardType="number-pad"
            value={form.maxBudget}
            onChangeText={(text) => set({ maxBudget: text.replace(/\D/g, '') })}
          />
          <ChipField
            label="Assign to"
            options={[
              { value: NOBODY, label: 'Auto / मुझे', access: mayAssign },
              ...activeAssignees(members).map(({ id, name }) => ({
                value: id,
                label: written(name),
                access: mayAssign,
              })),
            ]}
            chosen={form.assignedToId ?? NOBODY}
            onPress={(id) => set({ assignedToId: id || null })}
          />
          <Input label="Notes" multiline value={form.notes} onChangeText={(notes) => set({ notes })} />
        </Fields>
      </ScrollView>
    </Screen>
  )
}
