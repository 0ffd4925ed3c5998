import { useQuery } from '@tanstack/react-query'
import { api } from '@/session/client'
import type { HomepageSection } from './homepage'

export const homepageKey = ['homepage']

export const useHomepage = () =>
  useQuery({
    queryKey: homepageKey,
    queryFn: () => api<HomepageSection[]>('/public/homepage', { auth: false }),
  })
