import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useStore } from 'zustand'
import {
  clientPropertyShare,
  formatPhone,
  hasDelegatedAccess,
  type InventoryRecord,
  shareablePropertyPhotoUrls,
  written,
} from '@/domain'
import { useKeptForm } from '@/drafts/useKeptForm'
import { NativePropertyMedia } from '@/inventory/NativePropertyMedia'
import { QueuedPhotos } from '@/inventory/QueuedPhotos'
import { addPropertyPhoto, useInventoryRecord } from '@/inventory/queries'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import { BottomBar, BrokerScreen, Button, Card, QueryState, ScrollView, Txt } from '@/ui'
import { useLead } from '../queries'
import type { Lead } from '../records'
import { VisitPropertyPicker } from '../VisitPropertyPicker'
import { isPropertyId, mayShareLeadPhotos, onOffer, takesPhotos } from './photoRules'
import { SharePhotosSheet } from './SharePhotosSheet'

const TITLE = 'Share property photos'

/** One available property whose photos a client gets before a visit. */
export function LeadSharePhotos() {
  const { id = '', propertyId } = useLocalSearchParams<{ id?: string; propertyId?: string }>()
  const { user } = useAuth()
  const { modules } = useConfig()
  const allowed = !!id && !!user && mayShareLeadPhotos(user, modules)
  const lead = useLead(id, allowed)
  if (lead.data && takesPhotos(lead.data)) return <SharePhotos lead={lead.data} propertyId={propertyId} />
  return (
    <BrokerScreen back title={TITLE}>
      <ScrollView contentContainerStyle={styles.page}>
        {allowed ? (
          <QueryState query={lead} />
        ) : (
          <Notice text="This action is not assigned to your account." />
        )}
        {lead.data ? (
          <Notice text="Property photos can be shared here before the site visit is completed." />
        ) : null}
      </ScrollView>
    </BrokerScreen>
  )
}

const Notice = ({ text }: { text: string }) => (
  <Card>
    <Txt color="muted">{text}</Txt>
  </Card>
)

const START = {
  /** Undefined until somebody chooses: the page may be opened for a property. */
  chosen: undefined as InventoryRecord | null | undefined,
  isSharing: false,
  /** The property whose photo files went to another app. */
  shared: '',
}

function SharePhotos({ lead, propertyId = '' }: { lead: Lead; propertyId?: string }) {
  const { user } = useAuth()
  const named = useInventoryRecord(propertyId, isPropertyId(propertyId))
  // The phone may close the app behind the one that the photos go to.
  const form = useKeptForm(`share-photos:${lead.id}`, START, { isLasting: false })
  const { chosen, isSharing, shared } = useStore(form.store, ({ values }) => values)
  const [uploading, setUploading] = useState(false)
  const property = chosen === undefined ? onOffer(named.data) : chosen
  const photos = shareablePropertyPhotoUrls(property?.photoUrls)
  const mayAdd = hasDelegatedAccess(user, 'inventory', 'edit') && property?.canEdit !== false

  async function addPhoto({ id }: InventoryRecord, url: string) {
    const record = await addPropertyPhoto(id, url)
    if (record) form.change({ chosen: record })
  }

  return (
    <BrokerScreen
      back
      title={TITLE}
      subtitle={written(lead.name || formatPhone(lead.phone))}
      footer={
        <BottomBar>
          <Button
            title="Share photos"
            icon="share-2"
            disabled={!photos.length || uploading}
            onPress={() => form.change({ isSharing: true })}
            style={styles.fill}
          />
        </BottomBar>
      }
    >
      <ScrollView contentContainerStyle={styles.page}>
        <VisitPropertyPicker
          open
          purpose="photos"
          value={property}
          onChange={(picked) => {
            if (!uploading) form.change({ chosen: picked })
          }}
        />
        {property ? (
          <NativePropertyMedia
            key={property.id}
            onlyPhotos
            photos={property.photoUrls ?? []}
            onUploading={setUploading}
            onAdd={mayAdd ? (_, url) => addPhoto(property, url) : undefined}
          />
        ) : null}
        {property ? <QueuedPhotos propertyId={property.id} /> : null}
        {property && !photos.length ? (
          <Txt v="small" color="muted">
            This property has no shareable photos yet.
          </Txt>
        ) : null}
      </ScrollView>
      {property && photos.length ? (
        <SharePhotosSheet
          open={isSharing}
          onClose={() => form.change({ isSharing: false })}
          isShared={shared === property.id}
          onShared={(isShared) => form.change({ shared: isShared ? property.id : '' })}
          leadId={lead.id}
          propertyId={property.id}
          photos={photos}
          caption={clientPropertyShare(property)}
        />
      ) : null}
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16, gap: 16 }, fill: { flex: 1 } })
