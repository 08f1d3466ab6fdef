import { inScopeWord } from '../../banka/kredi/scope.ts';

/** An absent or empty filter, like "all", lets everything through. */
export interface CashScope {
  companyId?: string | null;
  bankId?: string | null;
  currency?: string | null;
}

const passes = (filter: string | null | undefined, value: string | null | undefined) =>
  value === undefined || inScopeWord(filter, value);

/** A filter says nothing about records that have no such field. */
export const inCashScope = (scope: CashScope, record: CashScope): boolean =>
  passes(scope.companyId, record.companyId) &&
  passes(scope.bankId, record.bankId) &&
  passes(scope.currency, record.currency);
