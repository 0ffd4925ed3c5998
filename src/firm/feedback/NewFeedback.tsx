import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FEEDBACK_TYPE_LABELS, FEEDBACK_TYPES, type FeedbackType, labelOf } from '@/domain'
import { KeptFormNote } from '@/drafts/formParts'
import { useKeptForm } from '@/drafts/useKeptForm'
import { useT } from '@/i18n/runtime'
import { useAuth } from '@/session/auth'
import { Button, ChipField, FieldLabel, Icon, Input, PressableScale, palette, Row, ScrollView } from '@/ui'
import { useSendFeedback } from './queries'
import { Screenshots, useScreenshots } from './Screenshots'

const STARS = [1, 2, 3, 4, 5]
const TYPES = FEEDBACK_TYPES.map((value) => ({ value, label: labelOf(FEEDBACK_TYPE_LABELS, value) }))

const EMPTY = { type: 'FEATURE' as FeedbackType, title: '', description: '' }

/** A problem or a wish, also from people without an account. */
export function NewFeedback({ onDone }: { onDone: () => void }) {
  const { user } = useAuth()
  const form = useKeptForm('feedback', EMPTY)
  const { type, title, description } = form.values
  const [rating, setRating] = useState<number | null>(null)
  const [email, setEmail] = useState('')
  const shots = useScreenshots()
  const sending = useSendFeedback(() => {
    form.forget()
    onDone()
  })
  const isShort = title.length < 4 || description.length < 10 || (!user && !email)
  const send = () =>
    sending.mutate({
      type,
      title,
      description,
      rating,
      contactEmail: user ? '' : email,
      screenshots: shots.urls,
    })
  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
      <KeptFormNote form={form} />
      <ChipField options={TYPES} chosen={type} onPress={(chosen) => form.change({ type: chosen })} />
      <Input
        label="Title"
        placeholder="जैसे: Map पर metro stations दिखें"
        maxLength={140}
        value={title}
        onChangeText={(typed) => form.change({ title: typed })}
      />
      <Input
        multiline
        label="Details"
        placeholder="क्या होना चाहिए, क्यों ज़रूरी है…"
        maxLength={5000}
        value={description}
        onChangeText={(typed) => form.change({ description: typed })}
      />
      <View>
        <FieldLabel>App को rating दें</FieldLabel>
        <Stars rating={rating} onRate={setRating} />
      </View>
      <Screenshots shots={shots} />
      {user ? null : (
        <Input
          label="Email (reply के लिए)"
          icon="mail"
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="email"
          value={email}
          onChangeText={setEmail}
        />
      )}
      <Button
        full
        size="lg"
        icon="send"
        title="भेजें"
        loading={sending.isPending}
        disabled={isShort}
        onPress={send}
      />
    </ScrollView>
  )
}

function Stars({ rating, onRate }: { rating: number | null; onRate: (rating: number) => void }) {
  const t = useT()
  return (
    <Row gap={2} style={styles.stars}>
      {STARS.map((star) => (
        <PressableScale
          key={star}
          accessibilityRole="radio"
          accessibilityLabel={`${t('Rating')} ${star}`}
          accessibilityState={{ checked: rating === star }}
          aria-checked={rating === star}
          onPress={() => onRate(star)}
          style={styles.star}
        >
          <Icon name="star" size={32} color={palette.amber} filled={star <= (rating ?? 0)} />
        </PressableScale>
      ))}
    </Row>
  )
}

const styles = StyleSheet.create({
  form: { gap: 18, padding: 16, paddingTop: 4 },
  stars: { marginLeft: -6 },
  star: { width: 46, height: 46, alignItems: 'center', justifyContent: 'center' },
})
