import { type QueryKey, useMutation } from '@tanstack/react-query'
import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { hapticError, hapticSuccess } from '@/device/haptics'
import { back, canGoBack, replace } from '@/device/navigation'
import { pushLightStatusBar } from '@/device/statusBar'
import { nativeHomeForRole } from '@/domain'
import { ApiError, errorMessage } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { useSession } from '@/session/store'
import { toast } from './toast'

/** The value once it has stayed the same for the delay. */
export function useDebounced<T>(value: T, delay = 350): T {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const wait = setTimeout(() => setSettled(value), delay)
    return () => clearTimeout(wait)
  }, [value, delay])
  return settled
}

export function showError(error: unknown) {
  const notConfigured = error instanceof ApiError && error.isNotConfigured && error.body?.message
  toast.error(notConfigured || errorMessage(error))
}

type ApiMutationOptions<Result, Variables> = {
  success?: string | ((result: Result) => string)
  invalidate?: QueryKey[]
  onSuccess?: (result: Result, variables: Variables) => void
}

/** A server call started by a person: felt, told, and the data it changed fetched again. */
export function useApiMutation<Result, Variables = void>(
  operation: (variables: Variables) => Promise<Result>,
  { success, invalidate = [], onSuccess }: ApiMutationOptions<Result, Variables> = {},
) {
  return useMutation({
    mutationFn: (variables: Variables) => operation(variables),
    onSuccess: (result, variables) => {
      hapticSuccess()
      if (success) toast.success(typeof success === 'function' ? success(result) : success)
      for (const queryKey of invalidate) void queryClient.invalidateQueries({ queryKey })
      onSuccess?.(result, variables)
    },
    onError: (error) => {
      hapticError()
      showError(error)
    },
  })
}

/** For screens with a dark top, while they are in front. */
export function useLightStatusBar() {
  // The focus effect runs again whenever its callback changes.
  useFocusEffect(useCallback(() => pushLightStatusBar(), []))
}

/** Leaves the screen, also when it was opened by a notification or a link and nothing lies behind it. */
export function goBack(fallback?: string) {
  if (canGoBack()) back()
  else replace(fallback ?? nativeHomeForRole(useSession.getState().session?.user.role))
}
