// What else stands in the voucher of a tax's entry: a ledger has no numbers that hold its lines together.
import { and, eq, gt, lt } from 'drizzle-orm';
import { monthEnd, monthOf } from '#shared/dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWithAny, within } from '../conditions.ts';
import { onDays } from './ledger-entries.ts';

const MONEY = ['100', '102', '103'];
/** What a tax was written as owed against: the tax on sales and purchases, wages and other costs. */
const DEDUCTED = ['190', '191'];
const OWED_FOR = ['391', ...DEDUCTED, '6', '7'];
const VAT = ofisTaxKey(TAKVIM_VERGI_TURLERI.kdv);

export type Entry = Pick<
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

export const COLUMNS = {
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

export const isOfVoucher = (one: Entry, other: Entry): boolean =>
  one.txDate === other.txDate && one.description === other.description && one.documentNo === other.documentNo;

/** Many a program writes another text on each line of a voucher. */
const isJustAsMuch = (one: Entry, other: Entry): boolean =>
  one.documentNo === other.documentNo &&
  one.debitMinor === other.creditMinor &&
  one.creditMinor === other.debitMinor;

/** The entry on some accounts that holds an entry's sum on the other side of its voucher. */
function counterOf(db: Db, entry: Entry, accounts: readonly string[]): Entry | undefined {
  const { batchId, txDate, accountCode } = ledgerEntries;
  const others = db
    .select(COLUMNS)
    .from(ledgerEntries)
    .where(
      and(
        eq(batchId, entry.batchId),
        onDays(entry.batchId, eq(txDate, entry.txDate)),
        startsWithAny(accountCode, accounts),
      ),
    )
    .all();
  const holds = (other: Entry) =>
    entry.debitMinor > 0 ? other.creditMinor >= entry.debitMinor : other.debitMinor >= entry.creditMinor;
  return (
    others.find((other) => isOfVoucher(other, entry) && holds(other)) ??
    others.find((other) => isJustAsMuch(other, entry))
  );
}

/** The money account from which the entry's sum was taken, or to which it was given back. */
export const moneyOf = (db: Db, entry: Entry): Entry | undefined => counterOf(db, entry, MONEY);

/** A VAT refund, which waits on the accounts of the VAT to be deducted, pays other taxes. */
function isPaidByRefund({ accountName, description }: Entry, { accountCode }: Entry): boolean {
  const taxes = taxesNamedIn(accountName ?? '');
  const isOfOther = taxes.size > 0 && !taxes.has(VAT);
  return (
    DEDUCTED.some((code) => accountCode.startsWith(code)) &&
    (isOfOther || /\biade/.test(foldText(description ?? '')))
  );
}

/** What was owed is written back, as a correction has lowered it. */
export function isWrittenBack(db: Db, entry: Entry): boolean {
  const counter = counterOf(db, entry, OWED_FOR);
  return counter !== undefined && !isPaidByRefund(entry, counter) && !moneyOf(db, entry);
}

/** Many a bookkeeper notes all payments of a month on its last day: nothing left a money account on another one. */
export function isNotedAtEnd(db: Db, entry: Entry): boolean {
  const { batchId, txDate, accountCode, creditMinor } = ledgerEntries;
  const month = monthOf(entry.txDate);
  if (entry.txDate !== monthEnd(month)) return false;
  const [other] = db
    .select({ id: ledgerEntries.id })
    .from(ledgerEntries)
    .where(
      and(
        eq(batchId, entry.batchId),
        onDays(entry.batchId, and(within(txDate, `${month}-01`), lt(txDate, entry.txDate))),
        startsWithAny(accountCode, MONEY),
        gt(creditMinor, 0),
      ),
    )
    .limit(1)
    .all();
  return other === undefined;
}
