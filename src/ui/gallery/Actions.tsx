import { Button, type ButtonVariant, Chip, Icon, IconBtn, Row } from '..'
import { Specimen } from './Specimen'

const nothing = () => {}

const BUTTONS: { variant: ButtonVariant; title: string; icon: Parameters<typeof Button>[0]['icon'] }[] = [
  { variant: 'primary', title: 'Add property', icon: 'plus' },
  { variant: 'accent', title: 'Start shift', icon: 'play' },
  { variant: 'secondary', title: 'Share', icon: 'share-2' },
  { variant: 'ghost', title: 'Skip for now', icon: undefined },
  { variant: 'danger', title: 'Delete', icon: 'trash-2' },
  { variant: 'success', title: 'Mark paid', icon: 'check' },
  { variant: 'whatsapp', title: 'WhatsApp', icon: 'whatsapp' },
  { variant: 'dark', title: 'Call owner', icon: 'phone' },
]

export function Actions() {
  return (
    <>
      <Specimen name="Button variants" row>
        {BUTTONS.map((button) => (
          <Button key={button.variant} {...button} onPress={nothing} />
        ))}
      </Specimen>
      <Specimen name="Button sizes" row>
        <Button size="sm" title="Small" onPress={nothing} />
        <Button size="md" title="Medium" onPress={nothing} />
        <Button size="lg" title="Large" onPress={nothing} />
      </Specimen>
      <Specimen name="Button states">
        <Row wrap gap={10}>
          <Button title="Saving" loading />
          <Button title="Refresh" variant="secondary" loading />
          <Button title="Disabled" disabled />
          <Button title="No access" access={false} />
          <Button title="Own colour" color="#FDE68A" />
        </Row>
        <Button full size="lg" title="Publish to the public site" icon="globe" onPress={nothing} />
        <Row gap={10}>
          <Button style={{ flex: 1 }} variant="secondary" title="Cancel" onPress={nothing} />
          <Button style={{ flex: 1 }} title="Save changes" onPress={nothing} />
        </Row>
        <Button
          full
          title="Send the owner a long reminder about the pending agreement documents"
          onPress={nothing}
        />
      </Specimen>
      <Specimen name="IconBtn" row>
        <IconBtn accessibilityLabel="Search" icon="search" />
        <IconBtn accessibilityLabel="Filters" icon="sliders-horizontal" badge={3} />
        <IconBtn accessibilityLabel="Messages" icon="message-circle" badge={12} />
        <IconBtn accessibilityLabel="Saved">
          <Icon name="heart" color="danger" filled />
        </IconBtn>
        <IconBtn accessibilityLabel="Disabled" icon="share-2" disabled />
      </Specimen>
      <Specimen name="Chip" row>
        <Chip label="All" active />
        <Chip label="For rent" />
        <Chip label="For sale" icon="tag" />
        <Chip label="Hot lead" icon="flame" color="#F43F5E" active />
        <Chip label="Available" color="#10B981" active />
        <Chip label="No access" access={false} />
      </Specimen>
    </>
  )
}
