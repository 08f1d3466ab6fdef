// What a company's ledgers show as paid for taxes and premiums.
import { and, eq, gt, or } from 'drizzle-orm';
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
/** What a tax was written as owed against: the tax on sales and purchases, wages and other costs. */
const OWED_FOR = ['391', '190', '191', '6', '7'];
/** Debited by the voucher that closes the books, as all that is owed. */
const CAPITAL = ['500'];

export interface LedgerDebit {
  id: string;
  on: string;
  minor: number;
  text: string;
  accountCode: string;
  isPremium: boolean;
  /** A tax is also moved to another account, or lowered by a correction. */
  isFromMoney(): boolean;
  /** What was owed is written back, as a correction has lowered it. */
  isWrittenBack(): boolean;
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
  | 'batchId'
  | 'txDate'
  | 'accountCode'
  | 'accountName'
  | 'description'
  | 'documentNo'
  | 'debitMinor'
  | 'creditMinor'
>;

const COLUMNS = {
  id: ledgerEntries.id,
  batchId: ledgerEntries.batchId,
  txDate: ledgerEntries.txDate,
  accountCode: ledgerEntries.accountCode,
  accountName: ledgerEntries.accountName,
  description: ledgerEntries.description,
  documentNo: ledgerEntries.documentNo,
  debitMinor: ledgerEntries.debitMinor,
  creditMinor: ledgerEntries.creditMinor,
};

const startsWith = ({ accountCode }: Entry, codes: readonly string[]) =>
  codes.some((code) => accountCode.startsWith(code));

const isOfVoucher = (one: Entry, other: Entry): boolean =>
  one.txDate === other.txDate && one.description === other.description && one.documentNo === other.documentNo;

/** Many a program writes another text on each line of a voucher. */
const isJustAsMuch = (one: Entry, other: Entry): boolean =>
  one.documentNo === other.documentNo &&
  one.debitMinor === other.creditMinor &&
  one.creditMinor === other.debitMinor;

/** The entries on some accounts that hold an entry's sum on the other side of its voucher. */
function countersOf(db: Db, entry: Entry, accounts: readonly string[]): Entry[] {
  const { batchId, txDate, accountCode } = ledgerEntries;
  return db
    .select(COLUMNS)
    .from(ledgerEntries)
    .where(
      and(
        eq(batchId, entry.batchId),
        onDays(entry.batchId, eq(txDate, entry.txDate)),
        startsWithAny(accountCode, accounts),
      ),
    )
    .all()
    .filter(
      (other) =>
        (isOfVoucher(other, entry) || isJustAsMuch(other, entry)) &&
        (entry.debitMinor > 0
          ? other.creditMinor >= entry.debitMinor
          : other.debitMinor >= entry.creditMinor),
    );
}

/** Whether the entry's voucher takes its sum from a money account or gives it back to one. */
const isOfMoney = (db: Db, entry: Entry): boolean => countersOf(db, entry, MONEY).length > 0;

/**
 * The payments without those that a later voucher has cancelled, also in another ledger: it gives the same sum back to a money
 * account. What else was credited may be another sum that came back.
 */
function withoutCancelled(db: Db, debits: readonly Entry[], credits: readonly Entry[]) {
  const left = debits.toSorted((a, b) => a.txDate.localeCompare(b.txDate));
  const others = credits
    .toSorted((a, b) => a.txDate.localeCompare(b.txDate))
    .filter((credit) => {
      const isCancelled = (debit: Entry) =>
        debit.accountCode === credit.accountCode &&
        debit.debitMinor === credit.creditMinor &&
        debit.txDate <= credit.txDate &&
        isOfMoney(db, debit) &&
        isOfMoney(db, credit);
      const at = left.findLastIndex(isCancelled);
      if (at >= 0) left.splice(at, 1);
      return at < 0;
    });
  return { left, others };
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

/** What came back of them, as the ledgers tell. */
export interface LedgerRefund {
  id: string;
  on: string;
  minor: number;
  text: string;
}

const textOf = ({ accountName, description }: Entry) => `${accountName ?? ''} ${description ?? ''}`.trim();

/** Each once, by the newest ledger that holds its day. */
export function paidInLedgers(
  db: Db,
  companyId: string,
  from: string,
  until: string,
): { paid: LedgerDebit[]; cameBack(): LedgerRefund[] } {
  const { txDate, accountCode, debitMinor, creditMinor, batchId } = ledgerEntries;
  const read: { from: string; to: string }[] = [];
  const credits: Entry[] = [];
  const debits = ledgersOf(db, { companyId, accounts: OWED, from, until, currency: 'TRY' }).flatMap(
    (detail) => {
      const rows = db
        .select(COLUMNS)
        .from(ledgerEntries)
        .where(
          and(
            eq(batchId, detail.batch.id),
            onDays(detail.batch.id, within(txDate, from, until)),
            or(
              and(startsWithAny(accountCode, [...OWED, ...CAPITAL]), gt(debitMinor, 0)),
              and(startsWithAny(accountCode, [...OVERDUE, ...OWED]), gt(creditMinor, 0)),
            ),
          ),
        )
        .all()
        .filter((row) => !read.some((days) => days.from <= row.txDate && row.txDate <= days.to));
      const span = daysOfUpload(detail);
      if (span) read.push(span);
      const owed = rows.filter((row) => startsWith(row, OWED));
      credits.push(...owed.filter((row) => row.creditMinor > 0));
      const byDay = Map.groupBy(rows, (row) => row.txDate);
      return owed.filter((row) => row.debitMinor > 0 && !isMerelyMoved(row, byDay.get(row.txDate) ?? []));
    },
  );
  const { left, others } = withoutCancelled(db, debits, credits);
  const paid = left.map((row) => ({
    id: `muavin ${row.id}`,
    on: row.txDate,
    minor: row.debitMinor,
    text: textOf(row),
    accountCode: row.accountCode,
    isPremium: startsWith(row, [PREMIUMS]),
    isFromMoney: () => isOfMoney(db, row),
    isWrittenBack: () => countersOf(db, row, OWED_FOR).length > 0,
  }));
  return {
    paid,
    cameBack: () =>
      others.flatMap((row) =>
        isOfMoney(db, row)
          ? { id: `muavin ${row.id}`, on: row.txDate, minor: row.creditMinor, text: textOf(row) }
          : [],
      ),
  };
}
