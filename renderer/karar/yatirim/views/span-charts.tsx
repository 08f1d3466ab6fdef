// Charts whose bars lie on their side and reach from one amount to another.
import type { ResultOfKind, SensitivityResult } from '#shared/karar/yatirim/analysis/results.ts';
import { percentText } from '#shared/karar/yatirim/figures.ts';
import { formatInteger, formatMoney } from '#shared/text/display.ts';
import { CardSection } from '../../form/fields.tsx';

/**
 * The ends may come in either order; SpanChart begins the bar at the smaller one.
 */
interface Span {
  from: number;
  to: number;
  /** A colour token. */
  color: string;
  /**
   * Shown on hover and also used as the React key, so it must differ between the spans of one row.
   */
  title: string;
}

interface Props {
  name: string;
  /**
   * Labels are React keys too and must not repeat.
   */
  rows: readonly { label: string; spans: readonly Span[] }[];
  testId?: string;
}

/**
 * Shares of the axis width, not amounts; they are turned into amounts only for the texts under the
 * chart.
 */
const TICKS = [0, 0.25, 0.5, 0.75, 1];

/**
 * Places everything in percent of the axis, so the chart follows its container without being
 * measured. If the spans reach from -200 to 600, least is -200 and width 800; a bar from 0 to 600
 * then starts at 25% and is 75% wide.
 */
function SpanChart({ name, rows, testId }: Props) {
  const ends = rows.flatMap(({ spans }) => spans.flatMap(({ from, to }) => [from, to]));
  const least = Math.min(0, ...ends);
  // As least is never above zero, the floor of 1 keeps the width positive even without rows, and
  // share can divide by it.
  const width = Math.max(1, ...ends) - least;
  const share = (amount: number) => `${(amount / width) * 100}%`;
  return (
    <div
      role="img"
      aria-label={name}
      data-testid={testId}
      className="grid min-h-40 grid-cols-[170px_minmax(0,1fr)] content-center pr-10 text-sm"
    >
      {rows.map(({ label, spans }) => (
        <div key={label} className="contents">
          <span title={label} className="self-center truncate pr-3">
            {label}
          </span>
          <div className="relative h-10">
            {TICKS.map((tick) => (
              <span
                key={tick}
                className="absolute inset-y-0 border-l border-dashed"
                style={{ left: share(tick * width) }}
              />
            ))}
            {spans.map(({ from, to, color, title }) => (
              <span
                key={title}
                title={title}
                className="absolute inset-y-2.5 rounded-sm"
                style={{
                  left: share(Math.min(from, to) - least),
                  width: share(Math.abs(to - from)),
                  background: `var(${color})`,
                }}
              />
            ))}
          </div>
        </div>
      ))}
      <div className="relative col-start-2 h-5 text-muted text-xs tabular-nums">
        {TICKS.map((tick) => (
          <span key={tick} className="absolute top-1 -translate-x-1/2" style={{ left: share(tick * width) }}>
            {formatInteger(least + tick * width)}
          </span>
        ))}
      </div>
    </div>
  );
}

const RANGE_COLORS = {
  carpan: '--zv-info',
  dcf: '--zv-primary',
  genel: '--zv-accent',
  piyasa: '--zv-warning',
};
/**
 * A bar is drawn no thinner than this share of the largest upper end.
 */
const THINNEST_SHARE = 0.01;

/**
 * Draws one bar for each summary row that has both ends, and nothing at all when no row has them.
 */
export function RangeChart({
  rows,
  currency,
}: {
  rows: ResultOfKind<'carpan'>['summary'];
  currency: string;
}) {
  const ranges = rows.filter(({ low, high }) => low !== null && high !== null);
  if (!ranges.length) return null;
  // With a largest upper end of 5,000,000 this is 50,000.
  const thinnest = Math.max(1, ...ranges.map(({ high }) => Math.abs(Number(high)))) * THINNEST_SHARE;
  const bars = ranges.map(({ label, kind, low, mid, high }) => {
    const [from, to] = [Number(low), Number(high)];
    // Where the range is too thin to see, the bar is widened around this point. If thinnest is
    // 50,000, a range from 1,000,000 to 1,000,000 without a mid is drawn from 975,000 to
    // 1,025,000.
    const centre = mid === null ? (from + to) / 2 : Number(mid);
    // Built from the true ends, not the widened ones. The Set folds two equal texts into one, so a
    // single amount isn't written as a range.
    const title = [...new Set([low, high].map((end) => formatMoney(end, currency)))].join(' – ');
    const ends =
      Math.abs(to - from) < thinnest
        ? { from: centre - thinnest / 2, to: centre + thinnest / 2 }
        : { from, to };
    return { label, spans: [{ ...ends, title, color: RANGE_COLORS[kind] }] };
  });
  return (
    <CardSection title="Değerleme aralığı" description={`Özkaynak değeri (${currency}).`}>
      <SpanChart name="Değerleme aralığı grafiği" rows={bars} />
    </CardSection>
  );
}

/**
 * Both bars of a row start at the base value and end at the value that the changed variable leads
 * to.
 */
export function TornadoChart({
  tornado,
  currency,
}: {
  tornado: NonNullable<SensitivityResult['tornado']>;
  currency: string;
}) {
  const base = Number(tornado.baseNpv);
  const by = percentText(tornado.change);
  // The colour follows the outcome, not the direction of the change. With a base of 100, a
  // variable whose fall leads to 120 gets a success bar from 100 to 120 for "azalırsa".
  const span = (npv: string, direction: string): Span => ({
    from: base,
    to: Number(npv),
    color: Number(npv) < base ? '--zv-danger' : '--zv-success',
    title: `${by} ${direction}: ${formatMoney(npv, currency)}`,
  });
  return (
    <CardSection
      title="Tornado"
      description={`Her değişken ±${by} oynadığında NBD; çubuklar ${formatMoney(tornado.baseNpv, currency)} değerinden başlar.`}
    >
      <SpanChart
        name="Tornado grafiği"
        testId="yatirim-tornado"
        rows={tornado.rows.map(({ label, npvLow, npvHigh }) => ({
          label,
          spans: [span(npvLow, 'azalırsa'), span(npvHigh, 'artarsa')],
        }))}
      />
    </CardSection>
  );
}
