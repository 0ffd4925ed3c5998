import { useQuery } from '@tanstack/react-query'
import type { Own, PhotoBranding } from '@/domain'
import { api } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { useApiMutation } from '@/ui'

const KEY = ['broker-branding'] as const

export interface BrandingChoices {
  photoBranding: PhotoBranding
  /** New listings go to the firm's Facebook Page and Instagram. */
  socialAutoPost: boolean
}

export interface BrandingSettings extends BrandingChoices {
  /** The firm's name: the mark where no other text was chosen. */
  firm: Own
}

export const useBranding = () =>
  useQuery({ queryKey: KEY, queryFn: () => api<BrandingSettings>('/broker/branding') })

export const useSaveBranding = () =>
  useApiMutation(
    (body: BrandingChoices, ownerContext) => api('/broker/branding', { method: 'PUT', body, ownerContext }),
    {
      success: 'Save हो गया — नई photos पर लागू होगा',
      invalidate: [KEY],
      // Until the server's own word arrives.
      onSuccess: (_, sent) =>
        queryClient.setQueryData<BrandingSettings>(KEY, (before) => before && { ...before, ...sent }),
    },
  )
