import { useTheme } from '../theme/theme.ts';
import { useTokenColors } from '../theme/token-colors.ts';

const SPARK_TOKENS = ['--zv-primary'] as const;
const WIDTH = 88;
const HEIGHT = 32;
const STROKE = 2;

type Point = readonly [x: number, y: number];

function pointsOf(series: readonly number[]): Point[] {
  const low = Math.min(...series);
  const span = Math.max(...series) - low || 1;
  const room = HEIGHT - 2 * STROKE;
  return series.map((value, index) => [
    (index * WIDTH) / (series.length - 1),
    HEIGHT - STROKE - ((value - low) / span) * room,
  ]);
}

const slope = ([x0, y0]: Point, [x1, y1]: Point) => (y1 - y0) / (x1 - x0);

/** The slope of the curve at each point; flat at a turn, so that the line never swings past a value. */
function tangents(points: readonly Point[]): number[] {
  return points.map((point, index) => {
    const [before, after] = [points[index - 1], points[index + 1]];
    if (!before || !after) return before ? slope(before, point) : after ? slope(point, after) : 0;
    const [left, right] = [slope(before, point), slope(point, after)];
    return left * right <= 0 ? 0 : (2 * left * right) / (left + right);
  });
}

/** A smooth line through the points that rises and falls only where they do. */
export function monotonePath(points: readonly Point[]): string {
  const slopes = tangents(points);
  return points
    .map(([x, y], index) => {
      const before = points[index - 1];
      if (!before) return `M${x},${y}`;
      const third = (x - before[0]) / 3;
      const leave = before[1] + third * (slopes[index - 1] ?? 0);
      const arrive = y - third * (slopes[index] ?? 0);
      return `C${before[0] + third},${leave} ${x - third},${arrive} ${x},${y}`;
    })
    .join('');
}

/** The course of a key figure, too small for an axis. */
export function Sparkline({ series }: { series: readonly number[] }) {
  const { isDark } = useTheme();
  const [color] = useTokenColors(SPARK_TOKENS, isDark);
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="none"
      width={WIDTH}
      height={HEIGHT}
      className="min-w-0"
    >
      <path
        d={monotonePath(pointsOf(series))}
        fill="none"
        stroke={color}
        strokeWidth={STROKE}
        strokeLinecap="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  );
}
