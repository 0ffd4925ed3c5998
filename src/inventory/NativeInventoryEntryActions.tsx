import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { hasDelegatedAccess, moduleAllowed } from '@/domain'
import { useAuth } from '@/session/auth'
import { qs } from '@/session/client'
import { useConfig } from '@/session/config'
import { Txt, useTheme } from '@/ui'
import { Entry } from './entry/Entry'
import { SurveyPhoneAction } from './entry/SurveyPhoneAction'
import { SurveyPhotoAction } from './entry/SurveyPhotoAction'

type EntryActionsProps = {
  /** Describe the folder that is shown; the editor presets a new record with them. */
  params?: Record<string, string | undefined>
  /** The form of the survey folders. */
  survey?: boolean
}

/** The ways by which new stock comes in. */
export function NativeInventoryEntryActions({ params = {}, survey = false }: EntryActionsProps) {
  const { user } = useAuth()
  const { modules, flags } = useConfig()
  const { c, isDark } = useTheme()
  const { sector, customFolderId } = params
  const role = user?.role === 'SUB_BROKER_ADMIN' ? 'BROKER_ADMIN' : user?.role

  const canCreate = !!user && hasDelegatedAccess(user, 'inventory', 'create')
  const canCapture =
    canCreate && moduleAllowed(modules, 'inbox', role) && hasDelegatedAccess(user, 'inbox', 'view', 'create')
  const hasPdf = flags?.connect_whatsapp_cutover === true

  const open = (path: string, query: Record<string, string | undefined>) => () => navigate(path + qs(query))
  return (
    <View
      accessibilityLabel="Inventory entry actions"
      style={[
        styles.panel,
        {
          borderColor: c.line,
          backgroundColor: isDark ? c.surface : 'rgba(255,255,255,0.94)',
          boxShadow: isDark ? undefined : '0 6px 18px -8px rgba(15,23,42,0.12)',
        },
      ]}
    >
      <Entry
        variant="primary"
        icon="plus"
        title={survey ? 'Add survey property' : 'Add property'}
        disabled={!canCreate}
        onPress={open('/inventory-edit', { ...params, survey: survey ? '1' : undefined })}
      />
      <Entry
        icon="camera"
        title={survey ? 'Scan survey register' : 'Scan property'}
        disabled={!canCapture}
        onPress={open(
          '/scanner',
          survey ? { target: 'SURVEY', sector, customFolderId } : { target: 'INVENTORY' },
        )}
      />
      {survey ? (
        <>
          <SurveyPhotoAction allowed={canCreate} sector={sector} customFolderId={customFolderId} />
          <SurveyPhoneAction allowed={canCreate} sector={sector} customFolderId={customFolderId} />
        </>
      ) : hasPdf ? (
        <Entry
          icon="archive"
          title="PDF Inventory"
          disabled={!user || !hasDelegatedAccess(user, 'inventory', 'view')}
          onPress={open('/pdf-inventory', {})}
        />
      ) : (
        <Entry
          icon="archive"
          title="WhatsApp import"
          disabled={!canCapture}
          onPress={open('/capture', { target: 'INVENTORY' })}
        />
      )}
      {canCapture ? null : (
        <Txt v="caption" color="muted" style={styles.full}>
          Ask your Broker Admin for inventory create and capture access to use these actions.
        </Txt>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, padding: 10, borderWidth: 1, borderRadius: 20 },
  full: { width: '100%' },
})
