import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { navigate } from '@/device/navigation'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import { PressableScale } from '@/ui'
import { dashboardRoute } from './dashboardRules'

export type OpenLink = (() => void) | undefined

/** Gives for a link of the report what a press does: nothing at all when this person has no way there. */
export function useReportLinks(): (href: string) => OpenLink {
  const { user } = useAuth()
  const { modules } = useConfig()
  return (href) => {
    const route = dashboardRoute(modules, user?.role ?? 'PUBLIC', href)
    return route ? () => navigate(route) : undefined
  }
}

type ReportLinkProps = {
  open: OpenLink
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Looks the same with and without a link. */
export function ReportLink({ open, accessibilityLabel, style, children }: ReportLinkProps) {
  if (!open)
    return (
      <View
        accessible
        accessibilityState={{ disabled: true }}
        accessibilityLabel={accessibilityLabel}
        style={style}
      >
        {children}
      </View>
    )
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      onPress={open}
      style={style}
    >
      {children}
    </PressableScale>
  )
}
