import type { UseQueryResult } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useOffline } from '@/session/connection'
import { ErrorView } from './ErrorView'
import { Loader } from './loaders'

type QueryStateProps = {
  query: Pick<UseQueryResult, 'data' | 'error' | 'refetch' | 'isPending'> & { isPlaceholderData?: boolean }
  /** What stands there until the first reply. */
  loading?: ReactNode
  /** From a list without rows, which says so. It shows only where the server has answered that there are none. */
  empty?: ReactNode
  /** Places the error on its page. */
  style?: StyleProp<ViewStyle>
}

/**
 * Goes where a query's content begins: the loader before the first reply, the error when it failed.
 * Content that loaded once stays, whatever a later refresh does; being offline is told by the strip below the page.
 */
export function QueryState({ query, loading = <Loader />, empty = null, style }: QueryStateProps) {
  const offline = useOffline()
  const { data, error, refetch, isPending, isPlaceholderData } = query
  // What other filters have found says nothing of these.
  if (isPending || (empty && isPlaceholderData)) return loading
  if (!error || (offline && data !== undefined)) return empty
  return (
    <View style={style}>
      <ErrorView error={error} onRetry={() => void refetch()} />
    </View>
  )
}
