import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeInDown } from 'react-native-reanimated'
import { navigate } from '@/device/navigation'
import { openUrl } from '@/device/openUrl'
import { untranslated } from '@/domain'
import { ListingCard } from '@/inventory/ListingCard'
import { useAuth } from '@/session/auth'
import { useConfig } from '@/session/config'
import {
  Button,
  Card,
  type ColorRole,
  DiagonalGradient,
  HorizontalList,
  Icon,
  type IconName,
  IconTile,
  Photo,
  PressableScale,
  palette,
  Row,
  radius,
  SectionTitle,
  showError,
  Txt,
} from '@/ui'
import { useSitePages } from '../useSitePages'
import { bannerUrl } from './homeRules'
import type { HomepageSection, SectionOf } from './queries'
import { BrokerCard, LocalityCard, ProjectCard } from './tiles'

/** Renders a homepage section by its type. Newer servers may send types that this version doesn't know. */
export function Section({ s: section }: { s: HomepageSection }) {
  switch (section.type) {
    case 'LOCALITIES':
      return (
        <TitledSection section={section}>
          <HorizontalList
            data={section.data ?? []}
            keyOf={({ id }) => id}
            render={(locality, index) => <LocalityCard l={locality} index={index} />}
          />
        </TitledSection>
      )
    case 'FEATURED_LISTINGS':
      return (
        <TitledSection section={section} action={<SeeAll />}>
          <HorizontalList
            data={section.data ?? []}
            keyOf={({ id }) => id}
            render={(listing) => <ListingCard l={listing} width={290} />}
          />
        </TitledSection>
      )
    case 'FEATURED_PROJECTS':
      return (
        <TitledSection section={section}>
          <HorizontalList
            data={section.data ?? []}
            keyOf={({ id }) => id}
            render={(project) => <ProjectCard p={project} />}
          />
        </TitledSection>
      )
    case 'TOP_BROKERS':
      return (
        <TitledSection section={section}>
          <HorizontalList
            data={section.data ?? []}
            keyOf={({ id }) => id}
            render={(firm) => <BrokerCard b={firm} />}
          />
        </TitledSection>
      )
    case 'TOOLS':
      return <Tools section={section} />
    case 'CTA_BANNER':
      return <CallToAction section={section} />
    case 'BANNER':
      return <Banner section={section} />
    case 'WHY_US':
      return (
        <TitledSection section={section}>
          <Reasons items={section.config?.items ?? []} />
        </TitledSection>
      )
    default:
      return null
  }
}

function TitledSection({
  section,
  action,
  children,
}: {
  section: HomepageSection
  action?: ReactNode
  children: ReactNode
}) {
  return (
    <View style={styles.section}>
      {section.title ? (
        <View style={styles.inset}>
          <SectionTitle title={section.title} subtitle={section.subtitle ?? undefined} action={action} />
        </View>
      ) : null}
      {children}
    </View>
  )
}

const SeeAll = () => (
  <PressableScale accessibilityRole="link" hitSlop={12} onPress={() => navigate('/(user)/search')}>
    <Row gap={2}>
      <Txt v="bodyStrong" color="brand">
        सब देखें
      </Txt>
      <Icon name="chevron-right" size={17} color="brand" />
    </Row>
  </PressableScale>
)

const TOOLS: { label: string; icon: IconName; tint: ColorRole; tab: string }[] = [
  { label: 'Rent budget', icon: 'sparkles', tint: 'success', tab: 'rent' },
  { label: 'Move-in cost', icon: 'calculator', tint: 'brand', tab: 'movein' },
  { label: 'Rent split', icon: 'landmark', tint: 'accent', tab: 'split' },
]

/** Links to the rent calculators. */
function Tools({ section }: { section: SectionOf<'TOOLS'> }) {
  const { mayOpen, open } = useSitePages()
  if (!mayOpen('/tools')) return null
  return (
    <TitledSection section={section}>
      <Row gap={10} align="stretch" style={styles.inset}>
        {TOOLS.map(({ label, icon, tint, tab }) => (
          <Card key={tab} onPress={() => open(`/tools?tab=${tab}`)} style={styles.tool}>
            <IconTile icon={icon} tint={tint} />
            <Txt v="bodyStrong" numberOfLines={3} adjustsFontSizeToFit minimumFontScale={0.7}>
              {label}
            </Txt>
          </Card>
        ))}
      </Row>
    </TitledSection>
  )
}

/** Invites brokers to use the app for their firm. */
function CallToAction({ section }: { section: SectionOf<'CTA_BANNER'> }) {
  const { user, isBroker } = useAuth()
  const brokerPage = isBroker ? '/(broker)/dashboard' : '/broker-onboarding'
  const target = user ? brokerPage : '/login'
  return (
    <View style={[styles.inset, styles.cta]}>
      <DiagonalGradient colors={['#FBBF24', '#F97316']} />
      <View style={styles.ctaText}>
        {section.title ? (
          <Txt v="h2" color="#1C1917" accessibilityRole="header">
            {section.title}
          </Txt>
        ) : null}
        {section.subtitle ? (
          <Txt v="small" color="#431407">
            {section.subtitle}
          </Txt>
        ) : null}
        <Button
          size="sm"
          variant="dark"
          title={section.config?.ctaLabel || 'Get started'}
          onPress={() => navigate(target)}
          style={styles.ctaButton}
        />
      </View>
      <Icon name="building-2" size={64} color="rgba(67,20,7,0.28)" />
    </View>
  )
}

function Banner({ section }: { section: SectionOf<'BANNER'> }) {
  const { app } = useConfig()
  const url = bannerUrl(section.config?.link, app.siteUrl)
  const sponsor = section.config?.sponsor
  const picture = (
    <>
      <Photo url={section.config?.imageUrl} width={1000} label={section.title ?? undefined} />
      {sponsor ? (
        <Txt v="caption" color="white" numberOfLines={1} style={styles.sponsor}>
          {`Sponsored · ${untranslated(sponsor)}`}
        </Txt>
      ) : null}
    </>
  )
  if (!url) return <View style={styles.banner}>{picture}</View>
  return (
    <PressableScale
      accessibilityRole="link"
      onPress={() => openUrl(url).catch(showError)}
      style={styles.banner}
    >
      {picture}
    </PressableScale>
  )
}

const Reasons = ({ items }: { items: { title: string; text: string }[] }) => (
  <View style={[styles.inset, styles.reasons]}>
    {items.map(({ title, text }, index) => (
      <Animated.View key={index} entering={FadeInDown.delay(60 * index)}>
        <Card style={styles.reason}>
          <IconTile icon="sparkles" />
          <View style={styles.reasonText}>
            <Txt v="bodyStrong">{title}</Txt>
            <Txt v="small" color="muted">
              {text}
            </Txt>
          </View>
        </Card>
      </Animated.View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  section: { gap: 14 },
  inset: { marginHorizontal: 16 },
  tool: { flex: 1, gap: 10, padding: 14 },
  cta: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 20,
    borderRadius: radius.xl,
    overflow: 'hidden',
  },
  ctaText: { flex: 1, gap: 6 },
  ctaButton: { alignSelf: 'flex-start', marginTop: 8 },
  banner: {
    aspectRatio: 2,
    marginHorizontal: 16,
    borderRadius: radius.lg,
    backgroundColor: palette.brand[900],
    overflow: 'hidden',
  },
  sponsor: {
    position: 'absolute',
    top: 10,
    right: 10,
    maxWidth: '80%',
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: 'rgba(10,10,25,0.72)',
    overflow: 'hidden',
  },
  reasons: { gap: 10 },
  reason: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  reasonText: { flex: 1, gap: 2 },
})
