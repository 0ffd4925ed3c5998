import { useLocalSearchParams, useNavigation } from 'expo-router'
import { useEffect } from 'react'

type TabNavigation = {
  setParams(params: { member: undefined }): void
  addListener(event: 'tabPress', callback: () => void): () => void
}

/** The one member that a link has led to, until the tab is pressed or `forget` is called. */
export function useNamedMember() {
  const { member } = useLocalSearchParams<{ member?: string }>()
  const navigation = useNavigation<TabNavigation>()
  const forget = () => navigation.setParams({ member: undefined })
  useEffect(
    // A press that leads here from another tab brings the old link along, right after it was told.
    () =>
      navigation.addListener('tabPress', () => setTimeout(() => navigation.setParams({ member: undefined }))),
    [navigation],
  )
  return { member, forget }
}
