import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { type MoneyItem, totalOf } from '#shared/money/bucket.ts';
import { byCurrency } from '#shared/money/currency-order.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

interface Total<Row> {
  title: string;
  /** Kuruş or a figure; none where nobody has entered it. */
  amount(row: Row): number | FigureDto | null;
}

interface Props<Row> extends Total<Row> {
  rows: readonly Row[];
  /** Names a row whose amount is missing. */
  name(row: Row): string;
  /** A second total, smaller, on the same card. */
  beside?: Total<Row>;
}

function itemOf(amount: number | FigureDto | null, name: string): MoneyItem {
  if (typeof amount === 'number') return { amount: fromMinor(amount), sources: [] };
  const value = readDecimal(amount?.value);
  return value
    ? { amount: value, sources: [], estimated: amount?.status === 'tahmini' }
    : { amount: ZERO, sources: [], unknown: name };
}

/** A card for each currency of the listed rows: currencies are never added together. */
export function CurrencyTotals<Row extends { currency: string }>({
  rows,
  name,
  beside,
  ...main
}: Props<Row>) {
  return byCurrency(rows).map(([currency, own]) => {
    const sum = ({ amount }: Total<Row>) => totalOf(own.map((row) => itemOf(amount(row), name(row))));
    const second = beside && (
      <span className="flex items-center gap-2">
        {beside.title}: <Figure value={sum(beside)} currency={currency} align="left" />
      </span>
    );
    return (
      <KpiCard
        key={currency}
        title={`${main.title} (${currency})`}
        value={sum(main)}
        currency={currency}
        subtitle={second}
      />
    );
  });
}

export const activeOnes = <Row extends { status: string }>(rows: readonly Row[]): Row[] =>
  rows.filter(({ status }) => status === 'aktif');
