// What a company's ledgers show as paid for taxes and premiums.
import { and, eq, gt, inArray, or } from 'drizzle-orm';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWithAny, within } from '../conditions.ts';
import { readOnce } from '../known-until-written.ts';
import { daysOfUpload, ledgersOf } from './current-ledger.ts';
import { listLedgerBatches } from './ledger-batches.ts';
import { onDays } from './ledger-entries.ts';

/** Taxes, those on the profit that are paid ahead or were provided for, and premiums. */
const OWED = ['360', '193', '370', '371', '361'];
const PREMIUMS = '361';
/** Where what is overdue waits: it was merely moved there. */
const OVERDUE = ['368', '438'];
/** What is written as owed on the same day isn't paid by that. */
const ACCRUED = ['360', '370', '371'];
const MONEY = ['100', '102', '103'];
/** Debited by the voucher that closes the books, as all that is owed. */
const CAPITAL = ['500'];

export interface LedgerDebit {
  id: string;
  on: string;
  minor: number;
  text: string;
  isPremium: boolean;
}

/** The days that each company's ledgers hold, with the day on which each was loaded. */
export const ledgerSpans = readOnce((db: Db, companyIds: readonly string[]) =>
  listLedgerBatches(db, { companyIds, kind: 'muavin', ofLivePeriods: true }).flatMap((detail) => {
    const days = daysOfUpload(detail);
    const { companyId, createdAt } = detail.batch;
    return days ? { companyId, periodStart: days.from, periodEnd: days.to, createdAt } : [];
  }),
);

type Entry = Pick<
  typeof ledgerEntries.$inferSelect,
  | 'id'
  | 'txDate'
  | 'accountCode'
  | 'accountName'
  | 'description'
  | 'documentNo'
  | 'debitMinor'
  | 'creditMinor'
>;

const startsWith = ({ accountCode }: Entry, codes: readonly string[]) =>
  codes.some((code) => accountCode.startsWith(code));

const isOfVoucher = (one: Entry, other: Entry): boolean =>
  one.txDate === other.txDate && one.description === other.description && one.documentNo === other.documentNo;

/** Without the payments that a later voucher has cancelled: it gives the same sum back to a money account. */
function withoutCancelled(debits: readonly Entry[], cancelling: readonly Entry[]): Entry[] {
  const left = debits.toSorted((a, b) => a.txDate.localeCompare(b.txDate));
  for (const { accountCode, creditMinor, txDate } of cancelling) {
    const at = left.findLastIndex(
      (debit) =>
        debit.accountCode === accountCode && debit.debitMinor === creditMinor && debit.txDate <= txDate,
    );
    if (at >= 0) left.splice(at, 1);
  }
  return left;
}

/** Whether a debit only moves what is owed to another account of that day, or closes the books. */
function isMerelyMoved(debit: Entry, ofDay: readonly Entry[]): boolean {
  const isOwed = startsWith(debit, ['360', PREMIUMS]);
  const others = isOwed ? OVERDUE : [...OVERDUE, ...ACCRUED];
  return (
    /kapanis/.test(foldText(debit.description ?? '')) ||
    ofDay.some((other) =>
      startsWith(other, CAPITAL)
        ? other.debitMinor > 0 && isOfVoucher(other, debit)
        : startsWith(other, others) && other.creditMinor >= debit.debitMinor,
    )
  );
}

/** Each once, by the newest ledger that holds its day. */
export function paidInLedgers(db: Db, companyId: string, from: string, until: string): LedgerDebit[] {
  const { txDate, accountCode, debitMinor, creditMinor, batchId } = ledgerEntries;
  const { id, accountName, description, documentNo } = ledgerEntries;
  const columns = { id, txDate, accountCode, accountName, description, documentNo, debitMinor, creditMinor };
  const read: { from: string; to: string }[] = [];
  const cancelling: Entry[] = [];
  const debits = ledgersOf(db, { companyId, accounts: OWED, from, until, currency: 'TRY' }).flatMap(
    (detail) => {
      const select = (...conditions: Parameters<typeof and>) =>
        db
          .select(columns)
          .from(ledgerEntries)
          .where(and(eq(batchId, detail.batch.id), ...conditions))
          .all()
          .filter((row) => !read.some((days) => days.from <= row.txDate && row.txDate <= days.to));
      const rows = select(
        onDays(detail.batch.id, within(txDate, from, until)),
        or(
          and(startsWithAny(accountCode, [...OWED, ...CAPITAL]), gt(debitMinor, 0)),
          and(startsWithAny(accountCode, [...OVERDUE, ...OWED]), gt(creditMinor, 0)),
        ),
      );
      const paid = rows.filter((row) => row.debitMinor > 0 && startsWith(row, OWED));
      const again = rows.filter(
        (row) =>
          startsWith(row, OWED) &&
          paid.some((one) => one.accountCode === row.accountCode && one.debitMinor === row.creditMinor),
      );
      const days = [...new Set(again.map((row) => row.txDate))];
      const money = days.length
        ? select(inArray(txDate, days), startsWithAny(accountCode, MONEY), gt(debitMinor, 0))
        : [];
      cancelling.push(
        ...again.filter((row) =>
          money.some((one) => isOfVoucher(one, row) && one.debitMinor >= row.creditMinor),
        ),
      );
      const span = daysOfUpload(detail);
      if (span) read.push(span);
      const byDay = Map.groupBy(rows, (row) => row.txDate);
      return paid.filter((row) => !isMerelyMoved(row, byDay.get(row.txDate) ?? []));
    },
  );
  return withoutCancelled(debits, cancelling).map((row) => ({
    id: `muavin ${row.id}`,
    on: row.txDate,
    minor: row.debitMinor,
    text: `${row.accountName ?? ''} ${row.description ?? ''}`.trim(),
    isPremium: startsWith(row, [PREMIUMS]),
  }));
}
