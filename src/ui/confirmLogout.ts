import { alert } from '@/i18n/runtime'
import { showError } from './feedback'

export const confirmLogout = (logout: () => Promise<void>) =>
  alert('Log out of Quorvane?', 'Are you sure you want to log out of your account?', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Log out', style: 'destructive', onPress: () => void logout().catch(showError) },
  ])
