import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { type MoneyItem, totalsByCurrency } from '#shared/money/bucket.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

interface Props<Row> {
  title: string;
  rows: readonly Row[];
  /** Kuruş or a figure; none where nobody has entered it. */
  amount(row: Row): number | FigureDto | null;
  /** Names a row whose amount is missing. */
  name(row: Row): string;
}

function itemOf(amount: number | FigureDto | null, name: string): MoneyItem {
  if (typeof amount === 'number') return { amount: fromMinor(amount), sources: [] };
  const value = readDecimal(amount?.value);
  return value
    ? { amount: value, sources: [], estimated: amount?.status === 'tahmini' }
    : { amount: ZERO, sources: [], unknown: name };
}

/** A card for each currency of the listed rows: currencies are never added together. */
export function CurrencyTotals<Row extends { currency: string }>({ title, rows, amount, name }: Props<Row>) {
  return totalsByCurrency(
    rows.map((row) => ({ currency: row.currency, ...itemOf(amount(row), name(row)) })),
  ).map(({ currency, figure }) => (
    <KpiCard key={currency} title={`${title} (${currency})`} value={figure} currency={currency} />
  ));
}

export const activeOnes = <Row extends { status: string }>(rows: readonly Row[]): Row[] =>
  rows.filter(({ status }) => status === 'aktif');
