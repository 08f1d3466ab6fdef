// What a company's ledgers show as paid for taxes and premiums.
import { and, eq, gt, not, or, type SQL } from 'drizzle-orm';
import { atOnce } from '#shared/data/steps.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWithAny, within } from '../conditions.ts';
import { knownUntilWritten, readOnce } from '../known-until-written.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import { daysOfUpload, ledgersOf } from './current-ledger.ts';
import { listLedgerBatches } from './ledger-batches.ts';
import { onDays } from './ledger-entries.ts';
import type { HeldDays } from './newer-uploads.ts';
import type { OwedAccount, OwedTaxes } from './owed-taxes.ts';
import { COLUMNS, type Entry, isNotedAtEnd, isOfVoucher, isWrittenBack, moneyOf } from './tax-vouchers.ts';

/** Taxes, those on the profit that are paid ahead or were provided for, and premiums. */
const OWED = ['360', '193', '370', '371', '361'];
const PREMIUMS = '361';
/** What others have withheld for this year's tax, and for that of later ones: it moves between them, and nobody pays it. */
const CLAIMS = ['193', '295'];
/** Where what is overdue waits: it was merely moved there. */
const OVERDUE = ['368', '438'];
/** What is written as owed on the same day isn't paid by that. */
const ACCRUED = ['360', '370', '371'];
/** Debited by the voucher that closes the books, as all that is owed. */
const CAPITAL = ['500'];
const BANKS = ['102'];
const COSTS = ['6', '7'];

export interface LedgerSum {
  id: string;
  on: string;
  minor: number;
  text: string;
  /** Without the account's name: what the lines of a voucher mostly have in common. */
  description: string;
}

export interface LedgerDebit extends LedgerSum {
  accountCode: string;
  isPremium: boolean;
  /** The account from which it was paid, with all that left it then; none where a partner paid, for instance. */
  money(): { accountCode: string; minor: number } | null;
  /** Its day is that of the note: it was paid in that month. */
  isNotedAtEnd(): boolean;
}

/** The days that each company's ledgers hold, with the day on which each was loaded. */
export const ledgerSpans = readOnce((db: Db, companyIds: readonly string[]) =>
  listLedgerBatches(db, { companyIds, kind: 'muavin', ofLivePeriods: true }).flatMap((detail) => {
    const days = daysOfUpload(detail);
    const { companyId, createdAt } = detail.batch;
    return days ? { companyId, periodStart: days.from, periodEnd: days.to, createdAt } : [];
  }),
);

const startsWith = ({ accountCode }: Entry, codes: readonly string[]) =>
  codes.some((code) => accountCode.startsWith(code));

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
        moneyOf(db, debit) !== undefined &&
        moneyOf(db, credit) !== undefined;
      const at = left.findLastIndex(isCancelled);
      if (at >= 0) left.splice(at, 1);
      return at < 0;
    });
  return { left, others };
}

/** Whether a debit only moves what is owed to another account of that day, or closes the books. */
function isMerelyMoved(debit: Entry, ofDay: readonly Entry[]): boolean {
  const isOwed = startsWith(debit, ['360', PREMIUMS]);
  const others = isOwed ? OVERDUE : [...OVERDUE, ...ACCRUED, ...CLAIMS];
  return (
    /kapanis/.test(foldText(debit.description ?? '')) ||
    ofDay.some((other) =>
      startsWith(other, CAPITAL)
        ? other.debitMinor > 0 && isOfVoucher(other, debit)
        : startsWith(other, others) && other.creditMinor >= debit.debitMinor,
    )
  );
}

const asSum = ({ id, txDate, accountName, description }: Entry, minor: number): LedgerSum => ({
  id: `muavin ${id}`,
  on: txDate,
  minor,
  text: `${accountName ?? ''} ${description ?? ''}`.trim(),
  description: description?.trim() ?? '',
});

interface Asked {
  companyId: string;
  /** The ledgers that hold any of these count. */
  accounts: readonly string[];
  from: string;
}

/** Each entry once, by the newest ledger that holds its day. What opens or closes the books was neither paid nor came back. */
function entriesOf(db: Db, asked: Asked, condition: SQL | undefined): Entry[] {
  const { from } = asked;
  const read: HeldDays[] = [];
  return ledgersOf(db, { ...asked, until: NO_DATE, currency: 'TRY' }).flatMap((detail) => {
    const { id } = detail.batch;
    const { opening, closing } = atOnce(carriedVouchersInSteps(db, id));
    const rows = db
      .select(COLUMNS)
      .from(ledgerEntries)
      .where(
        and(
          eq(ledgerEntries.batchId, id),
          onDays(id, within(ledgerEntries.txDate, from)),
          condition,
          not(opening),
          not(closing),
        ),
      )
      .all()
      .filter((row) => !read.some((days) => days.from <= row.txDate && row.txDate <= days.to));
    const span = daysOfUpload(detail);
    if (span) read.push(span);
    return rows;
  });
}

const answers = knownUntilWritten<TaxesInLedgers>();

interface TaxesInLedgers {
  paid: readonly LedgerDebit[];
  cameBack(): readonly LedgerSum[];
  owed(): OwedInLedgers;
}

interface OwedInLedgers {
  /** What was left after each day with a payment. */
  days: readonly Omit<OwedTaxes, 'companyId'>[];
  /** Since then no account was paid more than it owed; none where one was. */
  soundSince: string | null;
}

/** Rounding. */
const LIRA = 1_00;

/** What is paid so soon after a ledger's first day was owed before it. */
const OWED_BEFORE_DAYS = 45;

function owedAfter(entries: readonly Entry[]): OwedInLedgers {
  const inOrder = entries
    .filter((entry) => startsWith(entry, ['360']))
    .toSorted((a, b) => a.txDate.localeCompare(b.txDate));
  const [first] = inOrder;
  if (!first) return { days: [], soundSince: null };
  const carriedUntil = addDays(first.txDate, OWED_BEFORE_DAYS);
  const ledgerSince = `${monthOf(first.txDate)}-01`;
  const accounts = new Map<string, OwedAccount>();
  const days: OwedInLedgers['days'][number][] = [];
  for (const [on, ofDay] of Map.groupBy(inOrder, ({ txDate }) => txDate)) {
    for (const { accountCode: code, accountName, debitMinor, creditMinor } of ofDay) {
      const { minor = 0, creditedMinor = 0 } = accounts.get(code) ?? {};
      const account = { code, name: accountName ?? '', creditedMinor: creditedMinor + creditMinor };
      accounts.set(code, { ...account, minor: minor + creditMinor - debitMinor });
    }
    const overpaid = [...accounts.values()].filter(({ minor }) => minor < -LIRA);
    if (on <= carriedUntil)
      for (const account of overpaid) accounts.set(account.code, { ...account, minor: 0 });
    // What was paid beyond all that was owed may have hidden another tax for months.
    else if (overpaid.length) return { days: [], soundSince: null };
    if (ofDay.some(({ debitMinor }) => debitMinor > 0))
      days.push({ on, accounts: [...accounts.values()], ledgerSince });
  }
  return { days, soundSince: carriedUntil };
}

/** What was paid of taxes and premiums, and what came back. */
export function paidInLedgers(db: Db, companyId: string, from: string, until = NO_DATE): TaxesInLedgers {
  // Read once for all that ask since a day of the same year.
  const year = from.slice(0, 'yyyy'.length);
  const [known, key] = [answers(db), `${companyId} ${year}`];
  const found = known.get(key) ?? readTaxes(db, companyId, year);
  known.set(key, found);
  return { ...found, paid: found.paid.filter(({ on }) => from <= on && on <= until) };
}

function readTaxes(db: Db, companyId: string, from: string): TaxesInLedgers {
  const { accountCode, debitMinor, creditMinor } = ledgerEntries;
  const rows = entriesOf(
    db,
    { companyId, accounts: OWED, from },
    or(
      and(startsWithAny(accountCode, [...OWED, ...CAPITAL]), gt(debitMinor, 0)),
      and(startsWithAny(accountCode, [...OVERDUE, ...OWED, ...CLAIMS]), gt(creditMinor, 0)),
    ),
  );
  const byDay = Map.groupBy(rows, (row) => row.txDate);
  const owed = rows.filter((row) => startsWith(row, OWED));
  const credits = owed.filter((row) => row.creditMinor > 0);
  const debits = owed.filter((row) => row.debitMinor > 0 && !isMerelyMoved(row, byDay.get(row.txDate) ?? []));
  const { left, others } = withoutCancelled(db, debits, credits);
  const paid = left
    .filter((row) => !isWrittenBack(db, row))
    .map(
      (row): LedgerDebit => ({
        ...asSum(row, row.debitMinor),
        accountCode: row.accountCode,
        isPremium: startsWith(row, [PREMIUMS]),
        money() {
          const money = moneyOf(db, row);
          return money ? { accountCode: money.accountCode, minor: money.creditMinor } : null;
        },
        isNotedAtEnd: () => isNotedAtEnd(db, row),
      }),
    );
  return {
    paid,
    owed: () => owedAfter([...left, ...others]),
    cameBack: () => others.flatMap((row) => (moneyOf(db, row) ? asSum(row, row.creditMinor) : [])),
  };
}

/** What left bank accounts by a company's ledgers. */
export const paidFromBanks = (
  db: Db,
  companyId: string,
  from: string,
): { accountCode: string; on: string; minor: number }[] => {
  const { accountCode, creditMinor } = ledgerEntries;
  const isPaid = and(startsWithAny(accountCode, BANKS), gt(creditMinor, 0));
  return entriesOf(db, { companyId, accounts: BANKS, from }, isPaid).map((row) => ({
    accountCode: row.accountCode,
    on: row.txDate,
    minor: row.creditMinor,
  }));
};

interface LedgerCost extends LedgerSum {
  /** From a money account, and not merely written as owed. */
  isPaid(): boolean;
}

/** What ledgers show as costs: the surcharge on a tax is one. */
export function costsInLedgers(db: Db, companyId: string, from: string): LedgerCost[] {
  const { accountCode, debitMinor } = ledgerEntries;
  const isCost = and(startsWithAny(accountCode, COSTS), gt(debitMinor, 0));
  return entriesOf(db, { companyId, accounts: COSTS, from }, isCost).map((row) => ({
    ...asSum(row, row.debitMinor),
    isPaid: () => moneyOf(db, row) !== undefined,
  }));
}
