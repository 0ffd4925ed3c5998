import { Badge, type IconName, RecordRow, useTheme } from '@/ui'

type UnsentProps = { icon: IconName; title: string; text?: string | null; onPress: () => void }

/** What was written on this phone and has not reached the server; it leads to where one goes on with it. */
export function Unsent(props: UnsentProps) {
  const { c } = useTheme()
  return <RecordRow {...props} tint="warning" right={<Badge label="Not sent yet" color={c.warning} />} />
}
