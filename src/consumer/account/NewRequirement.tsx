import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { replace } from '@/device/navigation'
import { useSectorNames } from '@/inventory/queries'
import { useAuth } from '@/session/auth'
import { qs } from '@/session/client'
import {
  BrokerScreen,
  Button,
  ChipField,
  Fields,
  Input,
  NativeCard,
  ScrollView,
  SearchField,
  Toggle,
  toggled,
} from '@/ui'
import { matchingPlaces } from '../localities'
import { useCreateRequirement } from './queries'

const ROOMS = [1, 2, 3, 4].map((value) => ({ value, label: value < 4 ? `${value} BHK` : '4+ BHK' }))
const MOST_PLACES = 24

/** Tells the marketplace what home one looks for. */
export function NewRequirement() {
  const { user } = useAuth()
  const { data: localities } = useSectorNames()
  const [name, setName] = useState(user?.name ?? '')
  const [phone, setPhone] = useState(user?.phone ?? '')
  const [bedrooms, setBedrooms] = useState<number[]>([])
  const [budget, setBudget] = useState('')
  const [words, setWords] = useState('')
  const [localityIds, setLocalityIds] = useState<string[]>([])
  const [shareWithBrokers, setShareWithBrokers] = useState(true)
  const create = useCreateRequirement()

  const save = () => {
    const maxBudget = budget ? Number(budget) : null
    create.mutate(
      { name, phone, bedrooms, maxBudget, localityIds, shareWithBrokers },
      {
        onSuccess: ({ requirement }) => replace(`/customer-requirements${qs({ selected: requirement.id })}`),
      },
    )
  }
  return (
    <BrokerScreen back title="अपनी ज़रूरत बताएँ">
      <ScrollView contentContainerStyle={styles.page}>
        <NativeCard>
          <Fields>
            <Input label="नाम" value={name} onChangeText={setName} />
            <Input label="Mobile" keyboardType="phone-pad" value={phone} onChangeText={setPhone} />
            <ChipField
              label="BHK"
              options={ROOMS}
              chosen={bedrooms}
              onPress={(rooms) => setBedrooms(toggled(bedrooms, rooms))}
            />
            <Input
              label="Max rent (₹/month)"
              keyboardType="number-pad"
              value={budget}
              onChangeText={(text) => setBudget(text.replace(/\D/g, ''))}
            />
            <SearchField
              label="Sector / इलाका खोजें"
              hint={localityIds.length ? `${localityIds.length} चुने` : 'खाली छोड़ें तो पूरा Gurgaon'}
              value={words}
              onChange={setWords}
            />
            <ChipField
              options={matchingPlaces(localities, words, MOST_PLACES).map((place) => ({
                value: place.id,
                label: place.name,
              }))}
              chosen={localityIds}
              onPress={(id) => setLocalityIds(toggled(localityIds, id))}
            />
            <Toggle
              label="मेरी ज़रूरत और नंबर इन इलाकों के 3 भरोसेमंद brokers को भेजें, ताकि वे मिलती properties दिखा सकें।"
              value={shareWithBrokers}
              onChange={setShareWithBrokers}
            />
            <Button
              full
              size="lg"
              title="Save"
              disabled={!name || !phone}
              loading={create.isPending}
              onPress={save}
            />
          </Fields>
        </NativeCard>
      </ScrollView>
    </BrokerScreen>
  )
}

const styles = StyleSheet.create({ page: { padding: 16 } })
