/*
 * Groups a book's entries by month and by expense category, and derives ratios from the results.
 * The monthly points feed two of them, the change between the last two known months and the peak
 * against the average, and both first pass through one filter that drops months without an income
 * value. A ratio whose divisor is zero or whose data is too thin comes back as a missing figure
 * with a reason, so nothing here divides by zero.
 */
import { EXPENSE_CATEGORY_LABELS } from '#shared/analiz/defter/entries.ts';
import { D, type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { BookEngineEntry, ExpenseSlice, MonthlyPoint } from './records.ts';
import { BOOK_FIGURE_SOURCE_LIMIT, sumEntries } from './totals.ts';

/**
 * It is also the length of the slice in monthlyChange, which reads two elements from its front. At
 * 3 that pair would be the third-last and second-last months.
 */
export const MONTHLY_CHANGE_MIN_MONTHS = 2;
/** Half a year: fewer months can't tell a season from a good month. */
export const SEASONALITY_MIN_MONTHS = 6;

type EntryTest = (entry: BookEngineEntry) => boolean;

const amountOf = ({ amount }: BookEngineEntry) => amount;

export function monthlySeries(
  entries: readonly BookEngineEntry[],
  months: readonly string[],
  isIncome: EntryTest,
  isExpense: EntryTest,
): MonthlyPoint[] {
  // The key is the "2025-03" part of an ISO date, so the months passed in must have that form.
  // Entries of months not passed in are left out.
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  return months.map((month) => {
    const own = byMonth.get(month);
    // A month without entries is unknown, while one with expenses alone goes on to the sums and
    // has an income of zero.
    if (!own) {
      const unknown = missing('Bu ayda defter kaydı yok.', [], [month], 'para');
      return { month, income: unknown, expense: unknown };
    }
    return {
      month,
      income: sumEntries(own.filter(isIncome), amountOf),
      expense: sumEntries(own.filter(isExpense), amountOf),
    };
  });
}

export function expenseBreakdown(expenses: readonly BookEngineEntry[], total: Figure): ExpenseSlice[] {
  const groups = Map.groupBy(expenses, ({ expenseCategory }) => expenseCategory ?? 'diger');
  return Array.from(groups, ([category, entries]) => {
    const amount = sumEntries(entries, amountOf);
    return { category, label: EXPENSE_CATEGORY_LABELS[category], amount, share: shareOf(amount, total) };
  }).sort((a, b) => (b.amount.value ?? ZERO).comparedTo(a.amount.value ?? ZERO));
}

/**
 * The share of 300 in a total of 400 is 0.75, and it cites the sources of the 300 alone.
 */
const shareOf = (amount: Figure, total: Figure): Figure =>
  amount.value && total.value?.gt(0)
    ? figure(amount.value.div(total.value), amount.sources, { unit: 'yuzde' })
    : missing('Toplam gider sıfır olduğu için pay hesaplanmadı.', [], [], 'yuzde');

interface KnownMonth {
  month: string;
  income: Figure;
  value: Decimal;
}

/**
 * A Decimal is an object and so truthy even at zero: a month with zero income stays known.
 */
const knownMonths = (series: readonly MonthlyPoint[]): KnownMonth[] =>
  series.flatMap(({ month, income }) => (income.value ? [{ month, income, value: income.value }] : []));

/** Of the income, from the last known month but one to the last. */
export function monthlyChange(series: readonly MonthlyPoint[]): Figure {
  // With a single known month, last is undefined and the check below answers.
  const [previous, last] = knownMonths(series).slice(-MONTHLY_CHANGE_MIN_MONTHS);
  if (!previous || !last)
    return missing('Aylık değişim için en az iki ayın hasılat kaydı gerekir.', [], [], 'yuzde');
  if (previous.value.lte(0))
    return missing(
      'Önceki ayın hasılatı sıfır olduğu için aylık değişim hesaplanmadı.',
      previous.income.sources,
      [],
      'yuzde',
    );
  // From 100 to 150 this gives 150 / 100 − 1 = 0.5.
  return figure(
    last.value.div(previous.value).minus(ONE),
    [...previous.income.sources, ...last.income.sources],
    {
      unit: 'yuzde',
      note: `${formatMonth(last.month)} hasılatının ${formatMonth(previous.month)} hasılatına göre değişimidir.`,
    },
  );
}

/** The best month against the average one. */
export function seasonality(series: readonly MonthlyPoint[]): Figure {
  const known = knownMonths(series);
  if (known.length < SEASONALITY_MIN_MONTHS)
    return missing(
      `Mevsimsellik için en az ${SEASONALITY_MIN_MONTHS} ayın hasılat kaydı gerekir.`,
      [],
      [],
      'kat',
    );
  // The divisor is the number of known months, not the length of the series.
  const average = known.reduce((sum, { value }) => sum.plus(value), ZERO).div(known.length);
  if (average.lte(0))
    return missing('Aylık ortalama hasılat sıfır olduğu için mevsimsellik hesaplanmadı.', [], [], 'kat');
  // Starting from 0 is enough, since an average above zero needs at least one month above zero.
  const peak = known.reduce((highest, { value }) => (value.gt(highest) ? value : highest), D(0));
  const sources = known.flatMap(({ income }) => income.sources).slice(0, BOOK_FIGURE_SOURCE_LIMIT);
  return figure(peak.div(average), sources, {
    unit: 'kat',
    note: `${known.length} ayın en yüksek hasılatı aylık ortalamaya bölünmüştür.`,
  });
}
