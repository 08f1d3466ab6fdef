import type { Decimal } from '../../../money/decimal.ts';

interface ProfitAndInterest {
  profitBeforeTax?: Decimal | null;
  financeExpense?: Decimal | null;
}

type EbitSource =
  ProfitAndInterest | { base: ProfitAndInterest; extras: Pick<ProfitAndInterest, 'profitBeforeTax'> };

/** Earnings before interest and tax, of a ratio snapshot or of the two amounts themselves. */
export function ebitOf(source: EbitSource): Decimal | null {
  const { profitBeforeTax, financeExpense } =
    'base' in source
      ? {
          profitBeforeTax: source.extras.profitBeforeTax ?? source.base.profitBeforeTax,
          financeExpense: source.base.financeExpense,
        }
      : source;
  return profitBeforeTax && financeExpense ? profitBeforeTax.plus(financeExpense) : null;
}
