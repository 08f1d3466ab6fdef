// What moved day by day on the accounts of partners and related persons, as all ledgers of the company tell it.
import { and, asc, count, lte, max, min, sql } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { type EngineEntry, entryNet } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import {
  AFFILIATE_DEBTS,
  type DayMovement,
  PARTNER_ACCOUNTS,
  type YearLedger,
} from '#shared/vergi/adat/year.ts';
import { digestOf } from '../../../security/digest.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { guncelMizan } from '../analiz/trial-balances.ts';
import { type CurrentLedger, currentLedger, ledgersOf, noteLedgers } from '../belge/current-ledger.ts';
import { heldBooks } from '../belge/journal-opening.ts';
import { spellingsOfAccount } from '../belge/ledger-entries.ts';
import { ledgerParts } from '../belge/ledger-parts.ts';
import { entriesOfYear } from '../belge/standing-balances.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { total } from '../totals.ts';

interface AskedPeriod extends Days {
  id: string;
  companyId: string;
}

interface Mark {
  accountCode: string;
}

/**
 * The fiscal year up to the period's end. A program's books of a month that isn't over go as far as they were read: for the
 * days that follow no interest is due yet.
 */
function daysOf(db: Db, period: AskedPeriod): Days {
  const { id, companyId, endDate } = period;
  const mizan = guncelMizan(db, companyId, id);
  const { until, readOn = '' } = (mizan && heldBooks(mizan)) ?? {};
  // Some entries are dated ahead.
  const known = until && [until, readOn].sort()[1];
  const { startDate } = companyYears(db, companyId).fiscalYearOf(period);
  return { startDate, endDate: known && known < endDate ? known : endDate };
}

const codesOf = (marks: readonly Mark[]): string[] => [
  ...PARTNER_ACCOUNTS,
  ...AFFILIATE_DEBTS,
  ...marks.map(({ accountCode }) => accountCode),
];

const questionOf = (period: AskedPeriod, codes: readonly string[]) => ({
  companyId: period.companyId,
  accounts: [...new Set(codes.map((code) => anaHesapKodu(canonicalCode(code))))],
  until: period.endDate,
  currency: 'TRY',
});

/** The beginning that all of the codes share. */
const commonBeginning = ([first = '', ...others]: readonly string[]): string =>
  others.reduce((beginning, code) => {
    let length = 0;
    while (length < beginning.length && beginning[length] === code[length]) length++;
    return beginning.slice(0, length);
  }, first);

/** The accounts of partners and affiliates and the marked ones; none without a ledger in lira. */
export const partnerYear = (db: Db, period: AskedPeriod, marks: readonly Mark[] = []) =>
  accountsYear(db, period, codesOf(marks));

/** Any accounts with those below them. */
export function* accountsYear(
  db: Db,
  period: AskedPeriod,
  asked: readonly string[],
): Steps<YearLedger | null> {
  const current = yield* currentLedger(db, questionOf(period, asked));
  if (!current) return null;
  noteLedgers(current);
  const days = daysOf(db, period);
  const movements = new Map<string, DayMovement>();
  const codes = new Set(asked.flatMap((code) => spellingsOfAccount(db, current.ledger, code)));
  for (const own of Map.groupBy(codes, anaHesapKodu).values())
    for (const entry of yield* entriesOf(db, current, { ...days, companyId: period.companyId }, own))
      if (codes.has(entry.accountCode)) add(movements, entry, days);
  return { ...days, movements: [...movements.values()] };
}

const entriesOf = (
  db: Db,
  current: CurrentLedger,
  { companyId, ...days }: Days & { companyId: string },
  codes: readonly string[],
) => entriesOfYear(db, current, { companyId, accountPrefix: commonBeginning(codes), days });

/** With what an account began the year is one movement before it. */
function add(movements: Map<string, DayMovement>, entry: EngineEntry, { startDate }: Days): void {
  const { accountCode, accountName = null } = entry;
  const isBefore = entry.txDate < startDate;
  const txDate = isBefore ? addDays(startDate, -1) : entry.txDate;
  const key = `${txDate} ${accountCode}`;
  const known = movements.get(key) ?? { accountCode, accountName, txDate, debitMinor: 0, creditMinor: 0 };
  const debitMinor = known.debitMinor + bigIntToMinor(entry.debitMinor);
  const creditMinor = known.creditMinor + bigIntToMinor(entry.creditMinor);
  const carried = known.debitMinor - known.creditMinor + bigIntToMinor(entryNet(entry));
  movements.set(key, {
    ...known,
    accountName: known.accountName ?? accountName,
    ...(isBefore
      ? { debitMinor: Math.max(carried, 0), creditMinor: Math.max(-carried, 0) }
      : { debitMinor, creditMinor }),
  });
}

/** Entries are written once with their batch. */
const sumsOfBatches = new WeakMap<Db, Map<string, readonly string[]>>();

/** Changes with the lines on which `partnerYear` rests. */
export const partnerYearTrace = (db: Db, period: AskedPeriod, marks: readonly Mark[] = []): string =>
  ledgerTrace(db, period, codesOf(marks));

/** Changes with the lines of some accounts, not with an upload that only repeats them; empty without any. */
export function ledgerTrace(db: Db, period: AskedPeriod, codes: readonly string[]): string {
  const ofDb = sumsOfBatches.get(db) ?? new Map<string, readonly string[]>();
  sumsOfBatches.set(db, ofDb);
  const { startDate: from, endDate } = daysOf(db, period);
  const sums = ledgersOf(db, { ...questionOf(period, codes), from }).flatMap(({ batch }) => {
    const key = JSON.stringify([batch.id, endDate, codes]);
    const found = ofDb.get(key) ?? sumsOf(db, batch.id, codes, endDate);
    ofDb.set(key, found);
    return found;
  });
  return sums.length ? digestOf([...new Set(sums)].sort().join('\n')) : '';
}

function sumsOf(db: Db, batchId: string, codes: readonly string[], until: string): string[] {
  const { accountCode, txDate, debitMinor, creditMinor } = ledgerEntries;
  const spelled = codes.flatMap((code) => spellingsOfAccount(db, batchId, code));
  return [...ledgerParts(db, batchId, spelled)].flatMap((part) =>
    db
      .select({
        accountCode,
        from: min(txDate),
        to: max(txDate),
        rows: count(),
        debit: total(debitMinor),
        credit: total(creditMinor),
        // Tells the same amount on another day.
        days: sql<string>`cast(sum((${debitMinor} - ${creditMinor}) * (julianday(${txDate}) - 2400000.5)) as text)`,
      })
      .from(ledgerEntries)
      .where(and(part, lte(txDate, until)))
      .groupBy(accountCode)
      .orderBy(asc(accountCode))
      .all()
      .map((row) => Object.values(row).join(' ')),
  );
}
