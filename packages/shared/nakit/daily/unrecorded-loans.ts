import type { ConversionItem } from '../../kur/lira-value.ts';
import { ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { type CashScope, inCashScope } from './scope.ts';

/** Loans that a company's books owe though none is recorded: nobody knows when they are paid back. */
export interface UnrecordedLoans {
  companyId: string;
  sources: readonly SourceRef[];
}

export const BOOKS_CURRENCY = 'TRY';
const NOT_ENTERED =
  'Son mizanda banka kredisi var, kredi kaydı yok; kredileri Banka > Ürün Bazlı Riskler ekranından girin.';

/** What they leave open in every total of coming payments. */
export const unrecordedPayments = (
  loans: readonly UnrecordedLoans[] = [],
  scope: CashScope = {},
): (ConversionItem & { companyId: string; unknown: string })[] =>
  loans
    .filter((own) => inCashScope({ companyId: scope.companyId }, own))
    .map((own) => ({ ...own, currency: BOOKS_CURRENCY, amount: ZERO, unknown: NOT_ENTERED }));
