import { QueryClient } from '@tanstack/react-query'

/**
 * The app's one cache of server state. `always`: a request that finds no connection fails with its
 * message, in the browser as on the phone, instead of waiting silently.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: { retry: 1, staleTime: 30_000, networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
})
