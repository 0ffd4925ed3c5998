import { Badge, type IconName, RecordRow, useTheme } from '@/ui'

type UnsentProps = {
  icon: IconName
  title: string
  text?: string | null
  /** It has arrived since, and its page doesn't know it yet. */
  isSent?: boolean
  onPress: () => void
}

/** What was written on this phone and has not reached the server; it leads to where one goes on with it. */
export function Unsent({ isSent, ...row }: UnsentProps) {
  const { c } = useTheme()
  if (isSent) return <RecordRow {...row} />
  return <RecordRow {...row} tint="warning" right={<Badge label="Not sent yet" color={c.warning} />} />
}
