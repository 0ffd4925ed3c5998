import { act } from '@testing-library/react-native'
import { queryClient } from '@/session/queryClient'
import { useRecentPresses } from '@/ui/ChangeGuard'
import { waitUntil } from './server'

/** Waits until the page has shown the result of a press. */
export const waitUntilSettled = () =>
  act(() => waitUntil(() => !queryClient.isMutating() && !useRecentPresses.getState().presses.length))
