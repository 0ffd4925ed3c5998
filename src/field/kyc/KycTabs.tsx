import { Button, Row } from '@/ui'

type KycTabsProps<T extends string> = {
  tabs: readonly { value: T; label: string }[]
  value: T
  onChange: (value: T) => void
}

export const KycTabs = <T extends string>({ tabs, value, onChange }: KycTabsProps<T>) => (
  <Row gap={10}>
    {tabs.map((tab) => (
      <Button
        key={tab.value}
        size="sm"
        title={tab.label}
        variant={tab.value === value ? 'primary' : 'secondary'}
        onPress={() => onChange(tab.value)}
        style={{ flex: 1 }}
      />
    ))}
  </Row>
)
