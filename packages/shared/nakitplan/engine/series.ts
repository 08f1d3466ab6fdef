/*
 * Builds the week-by-week series of one currency, or of the lira sum, out of totals already
 * bucketed per week. assembleSeries takes the weeks in order: collections less payments give the
 * net, the net joins the running total, and the opening balance plus that total gives the closing,
 * which is then judged negative, not negative or undecidable. A result without a value is never
 * replaced by zero, so one unknown net leaves the running total and closing of that week and of
 * the weeks after it unknown. The verdicts are summed up once all weeks are built.
 */
import { sumItems } from '../../money/bucket.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { mergeSources } from '../../money/merge-sources.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { missingNamesOf, worstStatus } from '../../nakit/daily/totals.ts';
import { type NegativeStatus, PLAN_CATEGORIES, type PlanCategory, seriesName } from '../plan.ts';
import type { SummedLine } from './plan-input.ts';

export interface WeekTotals {
  /**
   * The split into certain and probable is only carried along; the net is reckoned from
   * `collections` and `payments`.
   */
  collectionsCertain: Figure;
  collectionsProbable: Figure;
  /** Those that count. */
  collections: Figure;
  payments: Figure;
  /** Only the categories that have lines in the week. */
  categories: ReadonlyMap<PlanCategory, Figure>;
}

export interface PlanWeek extends WeekTotals {
  index: number;
  net: Figure;
  cumulativeNet: Figure;
  closing: Figure;
  /** None when it can't be judged. */
  negative: boolean | null;
}

interface Negatives {
  firstNegativeWeek: number | null;
  /** An earlier week can't be judged, and might be negative already. */
  firstNegativeUncertain: boolean;
  negativeWeeks: number[];
  negativeStatus: NegativeStatus;
}

export interface PlanSeries extends Negatives {
  currency: string;
  /** The sum of all currencies in lira. */
  converted: boolean;
  opening: Figure;
  weeks: PlanWeek[];
  categories: PlanCategory[];
}

/**
 * A line without an amount adds zero to the sum, but its label is handed over as unknown so that
 * the gap stays visible. A probable line ("olasi") counts as estimated even when its own amount is
 * exact.
 */
export const bucketOf = (lines: readonly SummedLine[]): Figure =>
  sumItems(
    lines.map(({ amount, label, sources, estimated, probability }) => ({
      amount: amount ?? ZERO,
      sources,
      estimated: estimated || probability === 'olasi',
      unknown: amount ? undefined : label,
    })),
  );

/** A value as sure as the least sure of the figures from which it follows. */
function derived(value: Decimal, parts: readonly Figure[], sources: readonly SourceRef[]): Figure {
  // A partial figure must keep the names of what it lacks, so it is built apart from the others.
  const status = worstStatus(parts);
  return status === 'kismi'
    ? partial(value, sources, missingNamesOf(parts), 'para')
    : figure(value, sources, { status, unit: 'para' });
}

export function netOf(collections: Figure, payments: Figure, label: string): Figure {
  const parts = [collections, payments];
  const sources = mergeSources(parts.flatMap((part) => part.sources));
  // Both are tested for a Decimal object, which is truthy even at zero: a week without collections
  // still has a net.
  if (collections.value && payments.value)
    return derived(collections.value.minus(payments.value), parts, sources);
  return missing(
    `${label}: tahsilat veya ödeme toplamı hesaplanamadığı için net akış bilinmiyor.`,
    sources,
    missingNamesOf(parts),
    'para',
  );
}

/**
 * `previous` is null for the first week alone. A previous figure without a value is something
 * else: it makes this total unknown too, instead of starting afresh from zero.
 */
export function accumulate(
  previous: Figure | null,
  net: Figure,
  sourceId: string,
  sourceLabel: string,
  label: string,
): Figure {
  if (!net.value)
    return missing(
      `${label}: net akış bilinmediği için kümülatif toplam hesaplanamadı.`,
      net.sources,
      net.missing,
      'para',
    );
  if (previous && !previous.value)
    return missing(
      `${label}: önceki haftanın kümülatif toplamı bilinmediği için hesaplanamadı.`,
      [],
      previous.missing,
      'para',
    );
  const amount = net.value.plus(previous?.value ?? ZERO);
  // One computed source stands for the whole sum, so the list of sources doesn't grow from week to
  // week.
  return derived(amount, previous ? [previous, net] : [net], [
    src('hesap', sourceId, sourceLabel, { amount }),
  ]);
}

/**
 * Adds the running total to the series' opening balance, not to the closing before it. With an
 * opening of 1,000 and nets of −300 and −900, the second week closes at 1,000 − 1,200 = −200.
 */
export function closingOf(
  opening: Figure,
  cumulative: Figure,
  sourceId: string,
  sourceLabel: string,
  label: string,
): Figure {
  if (!opening.value)
    return missing(
      `${label}: açılış bakiyesi bilinmediği için kapanış bakiyesi hesaplanamadı.`,
      opening.sources,
      opening.missing,
      'para',
    );
  if (!cumulative.value)
    return missing(
      `${label}: kümülatif net akış bilinmediği için kapanış bakiyesi hesaplanamadı.`,
      opening.sources,
      cumulative.missing,
      'para',
    );
  const amount = opening.value.plus(cumulative.value);
  return derived(
    amount,
    [opening, cumulative],
    [...opening.sources, src('hesap', sourceId, sourceLabel, { amount })],
  );
}

/** Only payments lack amounts, so a partial closing is never below the true one. */
function isNegative({ value, status }: Figure): boolean | null {
  // Tested before the status: a partial −200 is surely negative, as the payments it lacks can only
  // lower it.
  if (value?.lessThan(0)) return true;
  // A partial 500 might fall below zero once the lacking payments are known, so it gives null, as
  // does a closing without a value.
  return value && status !== 'kismi' ? false : null;
}

/**
 * Expects the weeks in ascending order, since the first match is taken as the earliest. If week 2
 * is null and week 3 negative, the result is week 3, marked uncertain; a null in week 4 would not
 * make it so.
 */
export function analyzeNegatives(weeks: readonly Pick<PlanWeek, 'index' | 'negative'>[]): Negatives {
  const negativeWeeks = weeks.filter(({ negative }) => negative).map(({ index }) => index);
  const [first] = negativeWeeks;
  const unjudged = weeks.filter(({ negative }) => negative === null);
  if (first === undefined)
    return {
      firstNegativeWeek: null,
      firstNegativeUncertain: false,
      negativeWeeks,
      negativeStatus: unjudged.length ? 'bilinmiyor' : 'yok',
    };
  return {
    firstNegativeWeek: first,
    firstNegativeUncertain: unjudged.some(({ index }) => index < first),
    negativeWeeks,
    negativeStatus: 'var',
  };
}

/** Walks the weeks' totals from the opening balance on. */
export function assembleSeries(
  currency: string,
  converted: boolean,
  opening: Figure,
  totals: readonly WeekTotals[],
): PlanSeries {
  const label = seriesName({ currency, converted });
  const weeks: PlanWeek[] = [];
  for (const week of totals) {
    const index = weeks.length + 1;
    // "tl" and "ham" keep the source ids of the converted sum apart from those of a plain series
    // with the same currency.
    const key = `${currency}:${converted ? 'tl' : 'ham'}:${index}`;
    const net = netOf(week.collections, week.payments, label);
    const previous = weeks.at(-1)?.cumulativeNet ?? null;
    const cumulativeNet = accumulate(
      previous,
      net,
      `kumulatif:${key}`,
      `${label} · Hafta 1–${index} net akışları toplamı`,
      label,
    );
    const closing = closingOf(
      opening,
      cumulativeNet,
      `kapanis:${key}`,
      `${label} · ${index}. hafta kapanışı`,
      label,
    );
    weeks.push({ ...week, index, net, cumulativeNet, closing, negative: isNegative(closing) });
  }
  // Filtering the fixed list, rather than gathering categories from the weeks, keeps the display
  // order and names each category once.
  const categories = PLAN_CATEGORIES.filter((category) =>
    totals.some((week) => week.categories.has(category)),
  );
  return { currency, converted, opening, weeks, categories, ...analyzeNegatives(weeks) };
}
