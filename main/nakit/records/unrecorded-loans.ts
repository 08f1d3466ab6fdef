import { riskTypeOf } from '#shared/banka/kredi/product.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import type { UnrecordedLoans } from '#shared/nakit/daily/unrecorded-loans.ts';
import type { EngineBalance, EngineCashflowItem } from '#shared/nakit/records/engine-records.ts';
import { isAboutLoans } from '#shared/nakit/records/entered-twice.ts';
import type { Db } from '../../db/connection.ts';
import { sonMizanSatirlari } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';

/** Of banks, due within a year and later. */
const BANK_LOANS = ['300', '303', '400'];

interface CashRecords {
  balances: readonly EngineBalance[];
  cashflowItems: readonly EngineCashflowItem[];
  products: readonly ProductRow[];
}

/** Of the companies that keep their cash here, those without any loan on record whose latest trial balance owes some. */
export function unrecordedLoans(
  db: Db,
  { balances, cashflowItems, products }: CashRecords,
): UnrecordedLoans[] {
  const told = new Set([
    // Cards, too: many books owe them on the same account.
    ...products.filter((one) => riskTypeOf(one) !== 'gayrinakdi').map(({ companyId }) => companyId),
    // Some plan the instalments as payments of their own.
    ...cashflowItems.filter(isAboutLoans).map(({ companyId }) => companyId),
    // The books owe an overdraft on the same account as loans.
    ...balances.filter(({ totalMinor }) => totalMinor < 0n).map(({ companyId }) => companyId),
  ]);
  const keeping = new Set([...balances, ...cashflowItems].map(({ companyId }) => companyId));
  const untold = [...keeping].filter((id) => !told.has(id));
  return sonMizanSatirlari(db, untold, BANK_LOANS).flatMap(({ companyId, periodEnd, lines }) => {
    const owed = lines.find((line) => line.creditBalanceMinor > line.debitBalanceMinor);
    if (!owed) return [];
    const amount = fromMinor(owed.creditBalanceMinor - owed.debitBalanceMinor);
    const label = `${owed.accountCode} ${owed.accountName}`;
    return { companyId, sources: [src('mizan', owed.accountCode, label, { amount, date: periodEnd })] };
  });
}
