import { LinearGradient } from 'expo-linear-gradient'
import { StyleSheet, View } from 'react-native'
import { navigate } from '@/device/navigation'
import { formatINR, labelOf, POSSESSION_LABELS, path, plural, untranslated } from '@/domain'
import {
  Avatar,
  Badge,
  Card,
  DiagonalGradient,
  Icon,
  Photo,
  PressableScale,
  palette,
  Row,
  radius,
  Txt,
  useTheme,
} from '@/ui'
import { brokerRating, localityCount, projectPrice } from './homeRules'
import type { BrokerTile, LocalityTile, ProjectTile } from './queries'

const LOCALITY_COLORS = [
  ['#4F46E5', '#7C3AED'],
  ['#0EA5E9', '#4F46E5'],
  ['#F59E0B', '#EA580C'],
  ['#10B981', '#0EA5E9'],
  ['#E11D48', '#7C3AED'],
] as const

export function LocalityCard({ l: locality, index = 0 }: { l: LocalityTile; index?: number }) {
  return (
    <PressableScale
      accessibilityRole="button"
      onPress={() => navigate(path`/locality/${locality.slug}`)}
      style={styles.locality}
    >
      <Photo
        url={locality.coverUrl}
        width={400}
        fallback={<DiagonalGradient colors={LOCALITY_COLORS[index % LOCALITY_COLORS.length]!} />}
      />
      <LinearGradient
        colors={['rgba(10,10,25,0)', 'rgba(10,10,25,0.6)', 'rgba(10,10,25,0.85)']}
        locations={[0.1, 0.6, 1]}
        style={StyleSheet.absoluteFill}
      />
      {locality.zone ? (
        <Txt v="caption" color="#E0E7FF" numberOfLines={1}>
          {locality.zone}
        </Txt>
      ) : null}
      <Txt v="h3" color="white" numberOfLines={2}>
        {locality.name}
      </Txt>
      {locality.avgPsf ? (
        <Row gap={5}>
          <Icon name="trending-up" size={13} color={palette.saffron[300]} />
          <Txt v="caption" color="white">
            {`${formatINR(locality.avgPsf)}/sqft`}
          </Txt>
        </Row>
      ) : null}
      <Txt v="caption" color="#E0E7FF">
        {localityCount(locality)}
      </Txt>
    </PressableScale>
  )
}

export function ProjectCard({ p: project, width = 260 }: { p: ProjectTile; width?: number }) {
  const price = projectPrice(project)
  return (
    <Card onPress={() => navigate(path`/project/${project.slug}`)} style={[styles.project, { width }]}>
      <View style={styles.projectPhoto}>
        <Photo
          url={project.photos?.[0]}
          width={600}
          fallback={<Icon name="building-2" size={48} color="rgba(255,255,255,0.3)" />}
        />
        <Row gap={6} style={styles.projectBadges}>
          {project.reraNumber ? <Badge solid color="#0F172A" label="RERA" /> : null}
          {project.possession ? (
            <Badge solid color="#0F172A" label={labelOf(POSSESSION_LABELS, project.possession)} />
          ) : null}
        </Row>
      </View>
      <View style={styles.projectText}>
        <Txt v="title" numberOfLines={1}>
          {untranslated(project.name)}
        </Txt>
        {project.builder ? (
          <Txt v="small" color="muted" numberOfLines={1}>
            {`by ${untranslated(project.builder.name)}`}
          </Txt>
        ) : null}
        {project.locality ? (
          <Row gap={5}>
            <Icon name="map-pin" size={14} color="muted" />
            <Txt v="small" color="muted" numberOfLines={1} style={styles.shrink}>
              {project.locality.name}
            </Txt>
          </Row>
        ) : null}
        {price ? (
          <Txt v="bodyStrong" color="brand" style={styles.projectPrice}>
            {price}
          </Txt>
        ) : null}
      </View>
    </Card>
  )
}

export function BrokerCard({ b: firm }: { b: BrokerTile }) {
  const { c } = useTheme()
  return (
    <Card onPress={() => navigate(path`/broker/${firm.slug}`)} style={styles.broker}>
      <View>
        <Avatar name={firm.name} uri={firm.logoUrl} size={58} />
        {firm.verification === 'VERIFIED' ? (
          <View style={[styles.check, { backgroundColor: c.success, borderColor: c.surface }]}>
            <Icon name="check" size={13} color="white" />
          </View>
        ) : null}
      </View>
      <Txt v="bodyStrong" numberOfLines={1} style={styles.brokerName}>
        {untranslated(firm.name)}
      </Txt>
      <Row gap={4}>
        <Icon name="star" size={14} color="accent" filled={Boolean(firm.reviewCount)} />
        <Txt v="caption">{brokerRating(firm)}</Txt>
      </Row>
      <Txt v="caption" color="muted">
        {plural(firm._count?.listings ?? firm.listingsCount ?? 0, 'listing')}
      </Txt>
    </Card>
  )
}

const styles = StyleSheet.create({
  locality: {
    width: 168,
    height: 200,
    justifyContent: 'flex-end',
    gap: 2,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: palette.brand[900],
    overflow: 'hidden',
  },
  project: { flexGrow: 1, padding: 0, overflow: 'hidden' },
  projectPhoto: {
    aspectRatio: 1.6,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: palette.brand[950],
  },
  projectBadges: { position: 'absolute', top: 10, left: 10, right: 10 },
  projectText: { gap: 3, padding: 12 },
  projectPrice: { marginTop: 3 },
  broker: { flexGrow: 1, width: 150, alignItems: 'center', gap: 4, paddingHorizontal: 10 },
  brokerName: { maxWidth: '100%', marginTop: 6 },
  check: { position: 'absolute', right: -4, bottom: -2, padding: 3, borderWidth: 2, borderRadius: 12 },
  shrink: { flexShrink: 1 },
})
