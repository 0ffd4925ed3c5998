import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Svg, { Circle, G, Line, Polyline, Rect, Text as SvgText } from 'react-native-svg'
import { formatIndianNumber } from '@/domain'
import { useT } from '@/i18n/runtime'
import { fonts, Icon, NativeCard, Row, Txt, useTheme } from '@/ui'
import {
  bars,
  CHART_BASE,
  CHART_WIDTH,
  lineDots,
  RING,
  ringArcs,
  seriesColor,
  totalOf,
} from './dashboardRules'
import type { DashboardChart, DashboardChartPoint } from './queries'
import { type OpenLink, ReportLink, useReportLinks } from './ReportLink'

type LinkedPoint = DashboardChartPoint & { color: string; open: OpenLink }

export function NativeChart({ chart }: { chart: DashboardChart }) {
  const linkTo = useReportLinks()
  const t = useT()
  const [open, setOpen] = useState(false)
  const { title, kind, scope } = chart
  const points = chart.points.map((point, index) => ({
    ...point,
    color: seriesColor(index),
    open: linkTo(point.href),
  }))
  const Drawing = DRAWINGS[kind]
  return (
    <NativeCard>
      <Row justify="space-between" gap={12}>
        <Txt v="h3" style={styles.title}>
          {title}
        </Txt>
        <Txt v="caption" color="muted">
          {scope === 'current' ? 'Current' : 'Period'}
        </Txt>
      </Row>
      {totalOf(points) > 0 ? (
        <>
          <View
            accessible
            accessibilityRole="image"
            accessibilityLabel={`${t(title)}: ${points.map(({ label, value }) => `${t(label)} ${value}`).join(', ')}`}
          >
            <Drawing points={points} />
          </View>
          {kind === 'line' ? <Ends points={points} /> : null}
          {kind === 'donut'
            ? points
                .filter(({ value }) => value > 0)
                .map((point) => <PointRow key={point.key} point={point} dot={8} grouped />)
            : null}
        </>
      ) : (
        <NoActivity />
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={styles.more}
      >
        <Txt v="small" color="brand" style={styles.moreText}>
          View data & open records
        </Txt>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={18} color="brand" />
      </Pressable>
      {open ? points.map((point) => <PointRow key={point.key} point={point} dot={7} />) : null}
    </NativeCard>
  )
}

type DrawingProps = { points: LinkedPoint[] }

function LineDrawing({ points }: DrawingProps) {
  const { c } = useTheme()
  const dots = lineDots(points)
  return (
    <Svg viewBox={`0 0 ${CHART_WIDTH} 110`} style={styles.low}>
      <Line x1={8} y1={CHART_BASE} x2={292} y2={CHART_BASE} stroke={c.line} />
      <Polyline
        points={dots.map(({ x, y }) => `${x},${y}`).join(' ')}
        fill="none"
        stroke={c.brand}
        strokeWidth={2.5}
        strokeLinejoin="round"
      />
      {dots.map(({ x, y }, index) => (
        <G key={points[index]!.key} onPress={points[index]!.open}>
          <Circle cx={x} cy={y} r={TOUCH} fill={c.brand} fillOpacity={0} />
          <Circle cx={x} cy={y} r={3} fill={c.brand} />
        </G>
      ))}
    </Svg>
  )
}

function BarDrawing({ points }: DrawingProps) {
  return (
    <Svg viewBox={`0 0 ${CHART_WIDTH} 110`} style={styles.low}>
      {bars(points).map((bar, index) => (
        <Rect
          key={points[index]!.key}
          {...bar}
          rx={4}
          fill={points[index]!.color}
          onPress={points[index]!.open}
        />
      ))}
    </Svg>
  )
}

function DonutDrawing({ points }: DrawingProps) {
  const { c } = useTheme()
  const t = useT()
  return (
    <Svg viewBox={`0 0 ${CHART_WIDTH} 132`} style={styles.high}>
      {ringArcs(points).map(({ start, length }, index) =>
        length > 0 ? (
          <Circle
            key={points[index]!.key}
            cx={150}
            cy={66}
            r={44}
            fill="none"
            stroke={points[index]!.color}
            strokeWidth={17}
            strokeDasharray={[length, RING]}
            strokeDashoffset={-start}
            transform="rotate(-90 150 66)"
            onPress={points[index]!.open}
          />
        ) : null,
      )}
      <SvgText
        x={150}
        y={66}
        fill={c.fg}
        fontSize={20}
        fontFamily={fonts.bold}
        fontWeight="bold"
        textAnchor="middle"
      >
        {formatIndianNumber(totalOf(points))}
      </SvgText>
      <SvgText x={150} y={82} fill={c.muted} fontSize={10} fontFamily={fonts.body} textAnchor="middle">
        {t('Total')}
      </SvgText>
    </Svg>
  )
}

const DRAWINGS = { line: LineDrawing, bar: BarDrawing, donut: DonutDrawing }

const Ends = ({ points }: DrawingProps) => (
  <Row justify="space-between">
    <Txt v="caption" color="muted">
      {points[0]?.label}
    </Txt>
    <Txt v="caption" color="muted">
      {points.at(-1)?.label}
    </Txt>
  </Row>
)

function NoActivity() {
  const { c } = useTheme()
  return (
    <View style={[styles.nothing, { backgroundColor: c.surface2 }]}>
      <Icon name="chart-column" size={22} color="subtle" />
      <Txt v="small" color="muted">
        No activity recorded in this period.
      </Txt>
    </View>
  )
}

type PointRowProps = { point: LinkedPoint; dot: number; grouped?: boolean }

function PointRow({ point, dot, grouped = false }: PointRowProps) {
  const { label, value, color, open } = point
  return (
    <ReportLink open={open} style={styles.pointRow}>
      <View style={{ width: dot, height: dot, borderRadius: dot / 2, backgroundColor: color }} />
      <Txt v="small" style={styles.pointLabel}>
        {label}
      </Txt>
      <Txt v="bodyStrong">{grouped ? formatIndianNumber(value) : value}</Txt>
      <Icon name="arrow-up-right" size={15} color="subtle" />
    </ReportLink>
  )
}

/** A dot alone is too small for a finger. */
const TOUCH = 9

const styles = StyleSheet.create({
  title: { flex: 1 },
  low: { width: '100%', aspectRatio: CHART_WIDTH / 110 },
  high: { width: '100%', aspectRatio: CHART_WIDTH / 132 },
  nothing: {
    minHeight: 96,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    padding: 12,
  },
  more: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 44 },
  moreText: { fontFamily: fonts.semibold },
  pointRow: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  pointLabel: { flex: 1 },
})
