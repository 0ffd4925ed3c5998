import { StyleSheet } from 'react-native'
import Svg, { Circle, G, Line, Polyline, Rect, Text as SvgText } from 'react-native-svg'
import { formatIndianNumber } from '@/domain'
import { useT } from '@/i18n/runtime'
import { fonts, useTheme } from '@/ui'
import { bars, CHART_BASE, CHART_WIDTH, lineDots, RING, ringArcs, totalOf } from './dashboardRules'
import type { DashboardChart, DashboardChartPoint } from './queries'
import type { OpenLink } from './reportLinks'

export type LinkedPoint = DashboardChartPoint & { color: string; open: OpenLink }
type DrawingProps = { points: LinkedPoint[] }

/** A dot alone is too small for a finger. */
const TOUCH = 9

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

/** Every mark opens the records behind it. */
export function ChartDrawing({ kind, points }: DrawingProps & { kind: DashboardChart['kind'] }) {
  const Drawing = DRAWINGS[kind] ?? BarDrawing
  return <Drawing points={points} />
}

const styles = StyleSheet.create({
  low: { width: '100%', aspectRatio: CHART_WIDTH / 110 },
  high: { width: '100%', aspectRatio: CHART_WIDTH / 132 },
})
