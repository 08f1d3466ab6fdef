// Totals of one ledger, summed by the database part by part: a ledger may have millions of entries.
import { and, between, count, eq, gt, lt, max, not, notBetween, or, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { namesReversal } from '#shared/belge/muavin/reversal.ts';
import type { Steps } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';

import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { total } from '../totals.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import { spellingsOfAccount } from './ledger-entries.ts';
import { countedLines, type Ledger, ledgerParts, uploadsOf } from './ledger-parts.ts';

const { accountCode, accountName, txDate } = ledgerEntries;

const ay = sql<string>`substr(${txDate}, 1, 7)`;
const anaKod = sql<string>`substr(${accountCode}, 1, 3)`;
const borcMinor = total(ledgerEntries.debitMinor);
const alacakMinor = total(ledgerEntries.creditMinor);
const satir = count();

interface Sums {
  borcMinor: number;
  alacakMinor: number;
  satir: number;
}

/** Asks each part for its sums and adds up those of one key, in the order of the keys. */
export function* addedUp<Row extends Sums>(
  parts: Iterable<SQL | undefined>,
  read: (part: SQL | undefined) => readonly Row[],
  keyOf: (row: Row) => string,
): Steps<Row[]> {
  const sums = new Map<string, Row>();
  for (const part of parts) {
    for (const row of read(part)) {
      const known = sums.get(keyOf(row));
      sums.set(keyOf(row), {
        ...row,
        borcMinor: row.borcMinor + (known?.borcMinor ?? 0),
        alacakMinor: row.alacakMinor + (known?.alacakMinor ?? 0),
        satir: row.satir + (known?.satir ?? 0),
      });
    }
    yield;
  }
  return [...sums].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, row]) => row);
}

/** A ledger's movements. Its opening and closing vouchers are none. */
export function* movementsOf(db: Db, ledger: Ledger): Steps<SQL | undefined> {
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  return and(not(opening), not(closing));
}

export function* muavinAylikToplamlariInSteps(db: Db, ledger: Ledger, anaKodlar: readonly string[]) {
  const movements = yield* movementsOf(db, ledger);
  const sums = yield* addedUp(
    ledgerParts(db, ledger, anaKodlar),
    (part) =>
      db
        .select({ ay, anaKod, borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, movements))
        .groupBy(ay, anaKod)
        .all(),
    (row) => row.ay + row.anaKod,
  );
  return sums.map(({ satir: _, ...sum }) => sum);
}

/** Of single accounts. */
export function* muavinAylikHesapToplamlariInSteps(db: Db, ledger: Ledger, kodlar: readonly string[]) {
  const movements = yield* movementsOf(db, ledger);
  const sums = yield* addedUp(
    ledgerParts(db, ledger, kodlar),
    (part) =>
      db
        .select({ ay, borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, inList(accountCode, kodlar), movements))
        .groupBy(ay)
        .all(),
    (row) => row.ay,
  );
  return sums.map(({ satir: _, ...sum }) => sum);
}

/** Those of the single accounts whose first entry is a debit. */
export function* debitedFirstInSteps(db: Db, ledger: Ledger, kodlar: readonly string[]): Steps<string[]> {
  const movements = yield* movementsOf(db, ledger);
  const { debitMinor, rowNo } = ledgerEntries;
  const order = sql<string>`min(${txDate} || printf('%012d', ${rowNo}))`;
  const first = new Map<string, { order: string; debitMinor: number }>();
  for (const part of ledgerParts(db, ledger, kodlar)) {
    // Beside a single min() SQLite gives the columns of its row.
    const rows = db
      .select({ kod: accountCode, order, debitMinor })
      .from(ledgerEntries)
      .where(and(part, inList(accountCode, kodlar), movements))
      .groupBy(accountCode)
      .all();
    for (const { kod, ...row } of rows) {
      const known = first.get(kod);
      if (!known || row.order < known.order) first.set(kod, row);
    }
    yield;
  }
  return [...first].flatMap(([kod, row]) => (row.debitMinor ? kod : []));
}

/**
 * The months in which a main account took over what another held, or what another account under it did: on one day it is debited
 * with just what that is credited with, at once or in parts.
 */
export function* monthsTakingOverInSteps(db: Db, ledger: Ledger, from: string, to: string): Steps<string[]> {
  const movements = yield* movementsOf(db, ledger);
  const { debitMinor, creditMinor } = ledgerEntries;
  const amountsOn = function* (
    anaKodlar: readonly string[],
    side: typeof debitMinor | typeof creditMinor,
    days?: readonly string[],
  ) {
    const found: { txDate: string; accountCode: string; minor: number }[] = [];
    for (const part of ledgerParts(db, ledger, anaKodlar)) {
      const rows = db
        .select({ txDate, accountCode, minor: side })
        .from(ledgerEntries)
        .where(and(part, gt(side, 0), days && inList(txDate, days), movements))
        .all();
      for (const row of rows) found.push(row);
      yield;
    }
    return Map.groupBy(found, (row) => row.txDate);
  };
  const given = yield* amountsOn([from, to], creditMinor);
  const taken = yield* amountsOn([to], debitMinor, [...given.keys()]);
  const withSum = (rows: readonly { accountCode: string; minor: number }[]) => [
    ...rows,
    { accountCode: '', minor: rows.reduce((sum, { minor }) => sum + minor, 0) },
  ];
  const months = [...taken].flatMap(([day, rows]) => {
    const byAmount = Map.groupBy(withSum(given.get(day) ?? []), ({ minor }) => minor);
    const isTakenOver = withSum(rows).some((row) =>
      byAmount.get(row.minor)?.some((other) => other.accountCode !== row.accountCode),
    );
    return isTakenOver ? monthOf(day) : [];
  });
  return [...new Set(months)];
}

/** The entries of main or single accounts that are named as reversals, with the month and the amount that they took back. */
export function* muavinTersKayitlariInSteps(
  db: Db,
  ledger: Ledger,
  kodlar: readonly string[],
  yon: 'borc' | 'alacak',
): Steps<{ ay: string; tutarMinor: number }[]> {
  const movements = yield* movementsOf(db, ledger);
  const { debitMinor, creditMinor, description } = ledgerEntries;
  const back = yon === 'alacak' ? debitMinor : creditMinor;
  const found: { ay: string; tutarMinor: number }[] = [];
  for (const part of ledgerParts(db, ledger, kodlar)) {
    const rows = db
      .select({ ay, anaKod, accountCode, description, tutarMinor: back })
      .from(ledgerEntries)
      .where(and(part, gt(back, 0), movements))
      .all();
    found.push(
      ...rows.filter(
        (row) =>
          (kodlar.includes(row.accountCode) || kodlar.includes(row.anaKod)) && namesReversal(row.description),
      ),
    );
    yield;
  }
  return found;
}

/** Debit less credit with which a main account began a day, without some of its accounts; none when the ledger has no opening that would tell it. */
export function* muavinDevirInSteps(
  db: Db,
  ledger: Ledger,
  anaKod: string,
  gun: string,
  without: readonly string[] = [],
): Steps<number | null> {
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  const opened = uploadsOf(ledger).some((upload) =>
    db
      .select({ txDate })
      .from(ledgerEntries)
      .where(and(countedLines(upload), opening))
      .limit(1)
      .get(),
  );
  if (!opened) return null;
  const [sum] = yield* addedUp(
    ledgerParts(db, ledger, [anaKod]),
    (part) =>
      db
        .select({ borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, or(lt(txDate, gun), opening), not(closing), not(inList(accountCode, without))))
        .all(),
    () => '',
  );
  return sum ? sum.borcMinor - sum.alacakMinor : 0;
}

/** By how much more than a month had put on a main account was taken out of it until then: it began with no less. */
export function* muavinAzalanInSteps(
  db: Db,
  ledger: Ledger,
  kod: string,
  month: string,
  without: readonly string[] = [],
): Steps<number> {
  const movements = yield* movementsOf(db, ledger);
  const days = yield* addedUp(
    ledgerParts(db, ledger, [kod]),
    (part) =>
      db
        .select({ txDate, borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, eq(ay, month), movements, not(inList(accountCode, without))))
        .groupBy(txDate)
        .all(),
    (row) => row.txDate,
  );
  let [held, lowest] = [0, 0];
  for (const day of days) {
    // One voucher takes out what came in and puts on what is left.
    lowest = Math.min(lowest, held - day.alacakMinor);
    held += day.borcMinor - day.alacakMinor;
  }
  return -lowest;
}

/** Of one account with its sub-accounts, both dates included, without the days that are left out. */
export function* muavinHesapToplamiInSteps(
  db: Db,
  ledger: Ledger,
  kod: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
  leftOut: readonly Days[] = [],
): Steps<Sums> {
  const movements = yield* movementsOf(db, ledger);
  const spellings = spellingsOfAccount(db, ledger, kod);
  const [sum] = yield* addedUp(
    ledgerParts(db, ledger, [anaHesapKodu(kod)]),
    (part) =>
      db
        .select({ borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(
          and(
            part,
            between(txDate, baslangic, bitis),
            inList(accountCode, spellings),
            ...leftOut.map(({ startDate, endDate }) => notBetween(txDate, startDate, endDate)),
            movements,
          ),
        )
        .all(),
    () => '',
  );
  return sum ?? { borcMinor: 0, alacakMinor: 0, satir: 0 };
}

/** A range without a start or an end is open there. */
export function* muavinAnaHesapToplamlariInSteps(
  db: Db,
  ledger: Ledger,
  anaKodlar: readonly string[],
  { baslangic = '0000-01-01', bitis = '9999-12-31' }: { baslangic?: string; bitis?: string } = {},
) {
  const movements = yield* movementsOf(db, ledger);
  const sums = yield* addedUp(
    ledgerParts(db, ledger, anaKodlar),
    (part) =>
      db
        .select({ anaKod, borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, between(txDate, baslangic, bitis), movements))
        .groupBy(anaKod)
        .all(),
    (row) => row.anaKod,
  );
  return sums.map(({ satir: _, ...sum }) => sum);
}

/** The accounts under a main account. */
export function* muavinHesapKodlariInSteps(
  db: Db,
  ledger: Ledger,
  anaKod: string,
): Steps<{ kod: string; ad: string | null }[]> {
  const names = new Map<string, string | null>();
  for (const part of ledgerParts(db, ledger, [anaKod])) {
    const accounts = db
      .select({ kod: accountCode, ad: max(accountName) })
      .from(ledgerEntries)
      .where(part)
      .groupBy(accountCode)
      .all();
    for (const { kod, ad } of accounts) {
      const known = names.get(kod);
      names.set(kod, known && (!ad || known > ad) ? known : ad);
    }
    yield;
  }
  return Array.from(names, ([kod, ad]) => ({ kod, ad }));
}

/**
 * Debit less credit of each account whose code begins so, up to a day. Opening vouchers count; the closing one with
 * which a file ends would leave nothing.
 */
export function* muavinHesapNetleriInSteps(
  db: Db,
  ledger: Ledger,
  onekler: readonly string[],
  bitis: string,
) {
  const { closing } = yield* carriedVouchersInSteps(db, ledger);
  const sums = yield* addedUp(
    ledgerParts(db, ledger, onekler),
    (part) =>
      db
        .select({ kod: accountCode, borcMinor, alacakMinor, satir })
        .from(ledgerEntries)
        .where(and(part, between(txDate, '', bitis), not(closing)))
        .groupBy(accountCode)
        .all(),
    (row) => row.kod,
  );
  return sums.map((sum) => ({ ...sum, netMinor: sum.borcMinor - sum.alacakMinor }));
}
