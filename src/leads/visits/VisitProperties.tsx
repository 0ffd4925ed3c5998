import { StyleSheet, View } from 'react-native'
import { type InventoryRecord, MAX_VISIT_PROPERTIES, untranslated, visitInventoryTitle } from '@/domain'
import { Button, LayoutShiftGuard, Row, Txt } from '@/ui'
import { VisitPropertyPicker } from '../VisitPropertyPicker'
import { addStop } from './visitStops'

type VisitPropertiesProps = { items: InventoryRecord[]; onChange: (items: InventoryRecord[]) => void }

/** The stops of a visit that is being planned, in visiting order. */
export function VisitProperties({ items, onChange }: VisitPropertiesProps) {
  return (
    <View style={styles.stops}>
      <Txt v="caption" color="muted">
        {`Properties · ${items.length}/${MAX_VISIT_PROPERTIES}`}
      </Txt>
      {items.map((item, index) => (
        <Row key={item.id}>
          <Txt
            v="title"
            style={styles.title}
          >{`${index + 1}. ${untranslated(visitInventoryTitle(item))}`}</Txt>
          <Button
            title="Remove"
            accessibilityLabel={`Remove ${visitInventoryTitle(item)}`}
            size="sm"
            variant="ghost"
            onPress={() => onChange(items.filter((other) => other !== item))}
          />
        </Row>
      ))}
      {items.length < MAX_VISIT_PROPERTIES ? (
        <VisitPropertyPicker
          open
          value={null}
          excludedIds={items.map(({ id }) => id)}
          onChange={(picked) => {
            if (picked) onChange(addStop(items, picked))
          }}
        />
      ) : null}
      {/* Adding or removing a property moves the buttons under the finger. */}
      <LayoutShiftGuard watch={`${items.length}`} />
    </View>
  )
}

const styles = StyleSheet.create({ stops: { gap: 8 }, title: { flex: 1 } })
