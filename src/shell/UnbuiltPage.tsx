import { useSegments } from 'expo-router'
import { Empty, Header, Screen } from '@/ui'

/** Stands on every route whose screen nobody has built yet; `npm run routes` lists them. */
export function UnbuiltPage() {
  const segments: string[] = useSegments()
  const name = segments.filter((segment) => !/^[([]/.test(segment)).join(' ') || 'home'
  const title = name.charAt(0).toUpperCase() + name.slice(1).replaceAll('-', ' ')
  return (
    <Screen scroll={false} padded={false}>
      <Header title={title} />
      <Empty
        title="This page is not there yet"
        text="It is being built. Everything you have saved stays safe."
      />
    </Screen>
  )
}
