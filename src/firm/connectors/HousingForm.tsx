import { useState } from 'react'
import { Button, ChipField, Fields, Input, LayoutShiftGuard, Row, useTheme } from '@/ui'
import { useSaveHousing, useTestConnector } from './queries'

const ACCOUNT_TYPES = [
  { value: 'broker', label: 'Broker' },
  { value: 'builder', label: 'Builder' },
] as const

/**
 * The firm's credentials at the property portal Housing, from which the server imports leads. The form starts empty,
 * because the server never returns the key.
 */
export function HousingForm({ configured }: { configured: boolean }) {
  const { c } = useTheme()
  const [isEditing, setIsEditing] = useState(!configured)
  const [profileId, setProfileId] = useState('')
  const [encryptionKey, setEncryptionKey] = useState('')
  const [accountType, setAccountType] = useState<'broker' | 'builder'>('broker')
  const save = useSaveHousing()
  const test = useTestConnector('housing_api')

  const close = () => {
    setProfileId('')
    setEncryptionKey('')
    setIsEditing(false)
  }
  if (!isEditing)
    return (
      <Row wrap>
        {configured ? (
          <Button
            size="sm"
            variant="secondary"
            title="Test"
            loading={test.isPending}
            onPress={() => test.mutate()}
          />
        ) : null}
        <Button
          size="sm"
          variant="ghost"
          color={c.brand}
          title={configured ? 'Key बदलें' : 'Connect करें'}
          onPress={() => setIsEditing(true)}
        />
      </Row>
    )
  return (
    <Fields>
      <Input
        label="Profile ID"
        keyboardType="number-pad"
        autoCapitalize="none"
        value={profileId}
        onChangeText={(text) => setProfileId(text.trim())}
      />
      <Input
        label="Encryption Key"
        secureTextEntry
        autoCapitalize="none"
        autoComplete="off"
        hint="Housing से मिली key — किसी से share न करें"
        value={encryptionKey}
        onChangeText={(text) => setEncryptionKey(text.trim())}
      />
      <ChipField options={ACCOUNT_TYPES} chosen={accountType} onPress={setAccountType} />
      <Button
        size="sm"
        title="Save & connect"
        loading={save.isPending}
        disabled={!profileId || !encryptionKey}
        onPress={() => save.mutate({ profileId, encryptionKey, accountType }, { onSuccess: close })}
      />
      {/* Absorbs a double tap: the first field takes the place of the button that opens the form. */}
      <LayoutShiftGuard watch="form" />
    </Fields>
  )
}
