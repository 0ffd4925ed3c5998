import { useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useStore } from 'zustand'
import { alert } from '@/i18n/runtime'
import { BottomBar, Button, Header, QueryState, Screen, ScrollView, Segmented } from '@/ui'
import { Confirmation } from './Confirmation'
import { Evidence, Readings, Settlement } from './InspectionCards'
import { Rooms } from './InspectionRooms'
import { type InspectionKind, inspectionBody, makeInspectionForm } from './inspectionForm'
import { useInspections, useSaveInspection } from './queries'
import { useInspectionPhotos } from './useInspectionPhotos'

const KINDS = [
  { value: 'MOVE_IN', label: 'Move-in' },
  { value: 'MOVE_OUT', label: 'Move-out' },
] as const

/** What was found in a rented home when the tenant came, and when the tenant left. */
export function InspectionEditor() {
  const params = useLocalSearchParams<{ tenancyId: string; kind?: string }>()
  const [kind, setKind] = useState<InspectionKind>(params.kind === 'MOVE_OUT' ? 'MOVE_OUT' : 'MOVE_IN')
  const [form] = useState(makeInspectionForm)
  const query = useInspections(params.tenancyId)
  const { data, isSuccess, isFetchedAfterMount } = query
  const isOpen = useStore(form.store, (state) => state.kind === kind)
  const isCurrent = isSuccess && isFetchedAfterMount
  useEffect(() => {
    if (isCurrent && data) form.load(kind, data)
  }, [form, kind, data, isCurrent])

  const photoCount = useStore(form.store, ({ values }) => values.photos.length)
  const photos = useInspectionPhotos(photoCount)
  const { mutate, isPending } = useSaveInspection(params.tenancyId)
  const save = () => {
    const sent = form.read()
    mutate(inspectionBody(kind, sent), { onSuccess: () => form.settle(sent) })
  }
  const choose = (next: InspectionKind) => {
    if (next === kind || photos.leaving.length) return
    if (!form.store.getState().isEdited) return setKind(next)
    alert('Leave without saving?', 'What you changed in this checklist is not saved yet.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Leave', style: 'destructive', onPress: () => setKind(next) },
    ])
  }

  const saved = data?.find((each) => each.kind === kind)
  return (
    <Screen
      scroll={false}
      padded={false}
      footer={
        <BottomBar>
          <Button
            size="lg"
            title="Save"
            disabled={!isOpen || photos.leaving.length > 0}
            loading={isPending}
            onPress={save}
            style={styles.fill}
          />
        </BottomBar>
      }
    >
      <Header
        title="Move-in / move-out checklist"
        subtitle="दोनों पक्ष OTP से confirm करते हैं"
        backFallback="/owners"
      />
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        <Segmented value={kind} onChange={choose} options={KINDS} />
        {isOpen ? (
          <>
            <QueryState query={query} />
            {saved ? <Confirmation inspection={saved} /> : null}
            <Rooms form={form} />
            <Readings form={form} />
            <Evidence form={form} photos={photos} />
            {kind === 'MOVE_OUT' ? <Settlement form={form} /> : null}
          </>
        ) : (
          // What was loaded earlier is not enough to begin with.
          <QueryState query={{ ...query, data: undefined, isPending: query.isFetching }} />
        )}
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 }, content: { gap: 16, padding: 16 } })
