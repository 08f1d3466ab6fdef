/*
 * Draws bars or lines as an SVG in the width that useWidth gives. Chart works out the ticks, the
 * columns and the mapping from value to pixel once and hands them to Bars or Lines, so marks and
 * grid lines share the same coordinates. Values that aren't finite numbers get no mark. The SVG is
 * hidden from screen readers, so whoever uses Chart alone must offer the values in another way.
 */
import { formatCompactMoney } from '#shared/text/display.ts';
import { type FigureFormat, formatFigureValue } from '../figures/format-figure.ts';
import { axisTicks, columnPlaces } from './chart-scale.ts';
import { useWidth } from './use-width.ts';

export interface ChartSeries {
  key: string;
  label: string;
  /** A colour token: "--zv-accent". */
  color?: string;
}

/** One place on the horizontal axis; a value that isn't known leaves a gap, never a zero. */
export type ChartPoint = Readonly<Record<string, string | number | null | undefined>>;

export interface ChartProps {
  type: 'bar' | 'line';
  data: readonly ChartPoint[];
  /** The field that names a place on the horizontal axis. */
  xKey: string;
  series: readonly ChartSeries[];
  /** The field at whose value a place's bar begins, as in a waterfall; each place has one bar then. */
  baseKey?: string;
  valueFormat?: FigureFormat;
  currency?: string;
  height?: number;
}

/**
 * Given out by a series' place, so reordering the series changes the colours of those without
 * their own.
 */
const SERIES_COLORS = [
  '--zv-primary',
  '--zv-accent',
  '--zv-warning',
  '--zv-info',
  '--zv-band-asiri',
] as const;
/**
 * Pixels kept free on the left for the tick texts; the columns start where they end.
 */
const AXIS_WIDTH = 84;
const AXIS_HEIGHT = 24;
const TOP = 8;
const MAX_BAR_WIDTH = 32;
/**
 * A rough width per letter, used to judge how many labels fit side by side.
 */
const LETTER_WIDTH = 7;

/**
 * Also used for the legend in ChartCard, which must pass the same index for the colours to match.
 * The sixth series, index 5, starts again at the first colour.
 */
export const seriesColor = ({ color }: ChartSeries, index: number): string =>
  `var(${color ?? SERIES_COLORS[index % SERIES_COLORS.length]})`;

/**
 * Texts give null even when they look like numbers, so decimal texts have to be converted before
 * they get here.
 */
const numberOf = (point: ChartPoint, key: string): number | null => {
  const value = point[key];
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
};

const baseOf = (point: ChartPoint, key: string | undefined): number => (key && numberOf(point, key)) || 0;

export function Chart({
  type,
  data,
  xKey,
  series,
  baseKey,
  valueFormat = 'number',
  currency,
  height = 240,
}: ChartProps) {
  const { ref, width } = useWidth(640);
  // Takes in where each mark ends, not its bare value: a base of 100 and a value of 50 count as
  // 150. An unknown value adds nothing to its base.
  const known = data.flatMap((point) =>
    series.map(({ key }) => baseOf(point, baseKey) + (numberOf(point, key) ?? 0)),
  );
  const ticks = axisTicks(known);
  const low = ticks.at(0) ?? 0;
  const high = ticks.at(-1) ?? 1;
  const bottom = height - AXIS_HEIGHT;
  // Pixels grow downwards, so low lies at the bottom and high at TOP. With a height of 240 and
  // ticks from 0 to 40, the value 10 lies at 216 - 0.25 × 208 = 164. There are always two ticks or
  // more, so the divisor isn't zero.
  const y = (value: number) => bottom - ((value - low) / (high - low)) * (bottom - TOP);
  const { centers, width: columnWidth } = columnPlaces(data.length, AXIS_WIDTH, width);
  const longestLabel = Math.max(...data.map((point) => String(point[xKey]).length));
  // Leaves out labels that would overlap. In a width of 640, twelve points get columns of about 46
  // pixels; a longest label of 7 letters needs 8 × 7 = 56, so every second one is written.
  const labelEvery = Math.max(1, Math.ceil(((longestLabel + 1) * LETTER_WIDTH) / columnWidth));
  // Money is shortened to fit beside the axis. In other formats whole ticks lose their decimals,
  // and the rest keep the format's own.
  const tickText = (value: number) =>
    valueFormat === 'money'
      ? formatCompactMoney(value, currency)
      : formatFigureValue(value, valueFormat, currency, Number.isInteger(value) ? 0 : undefined);
  const marks = { data, xKey, series, baseKey, centers, columnWidth, y, valueFormat, currency };

  return (
    <div ref={ref} className="min-w-0">
      <svg aria-hidden width={width} height={height} className="block text-xs">
        {ticks.map((tick) => (
          <g key={tick}>
            <line
              x1={AXIS_WIDTH}
              x2={width}
              y1={y(tick)}
              y2={y(tick)}
              stroke={tick === 0 ? 'var(--zv-field-border)' : 'var(--zv-border)'}
            />
            <text x={AXIS_WIDTH - 8} y={y(tick)} dy="0.32em" textAnchor="end" fill="var(--zv-muted)">
              {tickText(tick)}
            </text>
          </g>
        ))}
        {centers.map(
          (center, index) =>
            index % labelEvery === 0 && (
              <text key={center} x={center} y={height - 6} textAnchor="middle" fill="var(--zv-muted)">
                {data[index]?.[xKey]}
              </text>
            ),
        )}
        {type === 'bar' ? <Bars {...marks} /> : <Lines {...marks} />}
      </svg>
    </div>
  );
}

interface MarkProps extends Omit<ChartProps, 'type' | 'height'> {
  /**
   * One middle for each point, under the same index as in data.
   */
  centers: readonly number[];
  columnWidth: number;
  y(value: number): number;
}

/**
 * Names the value by itself, without the base that its bar may stand on.
 */
function hoverText(
  point: ChartPoint,
  { xKey, valueFormat = 'number', currency }: MarkProps,
  series: ChartSeries,
) {
  const value = formatFigureValue(numberOf(point, series.key), valueFormat, currency);
  return `${point[xKey]} · ${series.label}: ${value}`;
}

function Bars(props: MarkProps) {
  const { data, series, baseKey, centers, columnWidth, y } = props;
  // The bars of a column share 70% of it, which keeps neighbouring groups apart. A column of 100
  // pixels with two series gives 35 each, cut to 32; they then start 32 pixels left of the middle
  // and at the middle.
  const barWidth = Math.min(MAX_BAR_WIDTH, (columnWidth * 0.7) / series.length);
  return series.map((one, place) =>
    data.map((point, index) => {
      const value = numberOf(point, one.key);
      const center = centers[index];
      // An unknown value gets no bar at all, while a zero gets one that is a pixel high.
      if (value === null || center === undefined) return null;
      // A negative value ends below its base on the screen. The bar therefore starts at the higher
      // of the two places and takes their distance as its height, which in SVG can't be negative.
      const base = baseOf(point, baseKey);
      return (
        <rect
          key={`${one.key}:${center}`}
          x={center + (baseKey ? -0.5 : place - series.length / 2) * barWidth}
          y={Math.min(y(base + value), y(base))}
          width={Math.max(barWidth - 1, 1)}
          height={Math.max(Math.abs(y(base + value) - y(base)), 1)}
          rx={1.5}
          fill={seriesColor(one, place)}
        >
          <title>{hoverText(point, props, one)}</title>
        </rect>
      );
    }),
  );
}

/**
 * Draws the bare values; baseKey has no effect on the marks here.
 */
function Lines(props: MarkProps) {
  const { data, series, centers, y } = props;
  return series.map((one, place) => {
    // Unknown values stay in the list as null so that each index still fits its column. The values
    // 3, null, 5, 6 give M, nothing, M, L: the first point has no line and shows only as its
    // circle.
    const points = data.map((point, index) => {
      const value = numberOf(point, one.key);
      return value === null ? null : { x: centers[index] ?? 0, y: y(value), point };
    });
    // A gap starts a new stretch.
    const path = points.map((at, index) => at && `${points[index - 1] ? 'L' : 'M'}${at.x},${at.y}`);
    return (
      <g key={one.key}>
        <path
          d={path.filter(Boolean).join('')}
          fill="none"
          stroke={seriesColor(one, place)}
          strokeWidth={2}
        />
        {points.map(
          (at) =>
            at && (
              <circle key={at.x} cx={at.x} cy={at.y} r={3.5} fill={seriesColor(one, place)}>
                <title>{hoverText(at.point, props, one)}</title>
              </circle>
            ),
        )}
      </g>
    );
  });
}
