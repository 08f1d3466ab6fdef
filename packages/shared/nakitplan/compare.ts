import { compareCurrency } from '../money/currency-order.ts';
import { D, type Decimal, type DecimalInput, ZERO } from '../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../money/figure.ts';
import { src } from '../money/source-ref.ts';
import { missingNamesOf } from '../nakit/daily/totals.ts';
import { type NegativeStatus, seriesOf } from './plan.ts';

const WEEK_FIELDS = {
  collections: 'tahsilat',
  payments: 'ödeme',
  net: 'net akış',
  closing: 'kapanış',
} as const;
type WeekField = keyof typeof WEEK_FIELDS;

/** Of a figure, live or stored, a comparison reads only the value. */
interface Valued {
  value: DecimalInput | null;
}

export interface ComparableSeries {
  currency: string;
  converted: boolean;
  opening: Valued;
  weeks: readonly Readonly<Record<WeekField, Valued>>[];
  firstNegativeWeek: number | null;
  negativeStatus: NegativeStatus;
}

export interface ComparablePlan {
  label: string;
  startDate: string;
  series: readonly ComparableSeries[];
}

export const comparableOf = (
  label: string,
  plan: {
    startDate: string;
    currencies: readonly ComparableSeries[];
    tryEquivalent: ComparableSeries | null;
  },
): ComparablePlan => ({ label, startDate: plan.startDate, series: seriesOf(plan) });

export const NEGATIVE_CHANGES = ['ayni', 'yeni', 'kalkti', 'once', 'sonra', 'bilinmiyor'] as const;
export type NegativeChange = (typeof NEGATIVE_CHANGES)[number];

export const NEGATIVE_CHANGE_LABELS: Readonly<Record<NegativeChange, string>> = {
  ayni: 'Değişmedi',
  yeni: 'Eksi hafta doğdu',
  kalkti: 'Eksi hafta kalktı',
  once: 'Öne geldi',
  sonra: 'İleriye kaydı',
  bilinmiyor: 'Bilgi bekleniyor',
};

type Verdict = Pick<ComparableSeries, 'firstNegativeWeek' | 'negativeStatus'>;

export function negativeChange(a: Verdict, b: Verdict): NegativeChange {
  if (a.negativeStatus === 'bilinmiyor' || b.negativeStatus === 'bilinmiyor') return 'bilinmiyor';
  if (a.firstNegativeWeek === b.firstNegativeWeek) return 'ayni';
  if (a.firstNegativeWeek === null) return 'yeni';
  if (b.firstNegativeWeek === null) return 'kalkti';
  return b.firstNegativeWeek < a.firstNegativeWeek ? 'once' : 'sonra';
}

/** `lacking` names the weeks that a total had to do without. */
function valueFigure(value: DecimalInput | null, label: string, lacking: readonly string[] = []): Figure {
  const sources = [src('girdi', `plan:${label}`, label)];
  if (value === null)
    return missing(
      `${label}: bu değer plan kaydında bilinmiyordu (Bilgi bekleniyor).`,
      sources,
      [label],
      'para',
    );
  return lacking.length ? partial(value, sources, lacking, 'para') : figure(value, sources, { unit: 'para' });
}

function diffOf(a: Figure, b: Figure): { a: Figure; b: Figure; diff: Figure } {
  const sources = [...a.sources, ...b.sources];
  if (!a.value || !b.value)
    return { a, b, diff: missing('Fark hesaplanamadı: iki değerden biri bilinmiyor.', sources, [], 'para') };
  const [value, lacking] = [b.value.minus(a.value), missingNamesOf([a, b])];
  return {
    a,
    b,
    diff: lacking.length
      ? partial(value, sources, lacking, 'para')
      : figure(value, sources, { unit: 'para' }),
  };
}

function totalOf({ weeks }: ComparableSeries, field: WeekField, label: string): Figure {
  const known = weeks.flatMap((week) => week[field].value ?? []);
  const lacking = weeks.flatMap((week, before) => (week[field].value === null ? `${before + 1}. hafta` : []));
  return valueFigure(
    known.length ? known.reduce<Decimal>((sum, value) => sum.plus(D(value)), ZERO) : null,
    label,
    lacking,
  );
}

const nameOf = ({ currency, converted }: ComparableSeries) => (converted ? 'TL karşılığı' : currency);

function compareSeries(a: ComparableSeries, b: ComparableSeries, labelA: string, labelB: string) {
  const both = (what: string, read: (series: ComparableSeries, label: string) => Figure) =>
    diffOf(read(a, `${labelA} · ${nameOf(a)} · ${what}`), read(b, `${labelB} · ${nameOf(b)} · ${what}`));
  const values = (what: string, pick: (series: ComparableSeries) => Valued | undefined) =>
    both(what, (series, label) => valueFigure(pick(series)?.value ?? null, label));
  const total = (field: WeekField) =>
    both(`${WEEK_FIELDS[field]} toplamı`, (series, label) => totalOf(series, field, label));
  return {
    currency: a.currency,
    converted: a.converted,
    opening: values('açılış bakiyesi', ({ opening }) => opening),
    weeks: Array.from({ length: Math.max(a.weeks.length, b.weeks.length) }, (_, before) => {
      const ofWeek = (field: WeekField) =>
        values(`${before + 1}. hafta ${WEEK_FIELDS[field]}`, ({ weeks }) => weeks[before]?.[field]);
      return {
        index: before + 1,
        collections: ofWeek('collections'),
        payments: ofWeek('payments'),
        net: ofWeek('net'),
        closing: ofWeek('closing'),
      };
    }),
    totals: { collections: total('collections'), payments: total('payments'), net: total('net') },
    finalClosing: values('son hafta kapanışı', ({ weeks }) => weeks.at(-1)?.closing),
    firstNegativeWeek: { a: a.firstNegativeWeek, b: b.firstNegativeWeek, change: negativeChange(a, b) },
  };
}

/** B less A, week by week in their order, whatever their dates. */
export function comparePlans(a: ComparablePlan, b: ComparablePlan) {
  const partnerIn = (plan: ComparablePlan, series: ComparableSeries) =>
    plan.series.find((other) => nameOf(other) === nameOf(series));
  return {
    labelA: a.label,
    labelB: b.label,
    startA: a.startDate,
    startB: b.startDate,
    sameStart: a.startDate === b.startDate,
    series: a.series
      .toSorted(
        (x, y) => Number(x.converted) - Number(y.converted) || compareCurrency(x.currency, y.currency),
      )
      .flatMap((series) => {
        const partner = partnerIn(b, series);
        return partner ? compareSeries(series, partner, a.label, b.label) : [];
      }),
    onlyInA: a.series.filter((series) => !partnerIn(b, series)).map(nameOf),
    onlyInB: b.series.filter((series) => !partnerIn(a, series)).map(nameOf),
  };
}
