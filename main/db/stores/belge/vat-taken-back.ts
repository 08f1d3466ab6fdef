// What a ledger from a file took back on its VAT accounts: unlike a program's journal it has no vouchers, only numbers and texts.
import { and, gt, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { numberOf } from '#shared/belge/muavin/entry.ts';
import { namesReversal } from '#shared/belge/muavin/reversal.ts';
import { INVOICED_AHEAD } from '#shared/beyanname/estimates/accounts.ts';
import type { Steps } from '#shared/data/steps.ts';
import { ROUNDED_MINOR, VAT_RATES } from '#shared/sheets/vat-rates.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { type Ledger, ledgerParts } from './ledger-parts.ts';
import { movementsOf } from './ledger-totals.ts';

const { txDate } = ledgerEntries;
const ay = sql<string>`substr(${txDate}, 1, 7)`;

interface Row {
  ay: string;
  txDate: string;
  description: string | null;
  documentNo: string | null;
  tutarMinor: number;
}

function* amountsOn(
  db: Db,
  ledger: Ledger,
  accounts: readonly string[],
  tutarMinor: typeof ledgerEntries.debitMinor | typeof ledgerEntries.creditMinor,
  which: SQL | undefined,
): Steps<Row[]> {
  const { description, documentNo } = ledgerEntries;
  const found: Row[] = [];
  for (const part of ledgerParts(db, ledger, accounts)) {
    const rows = db
      .select({ ay, txDate, description, documentNo, tutarMinor })
      .from(ledgerEntries)
      .where(and(part, gt(tutarMinor, 0), which))
      .all();
    for (const row of rows) found.push(row);
    yield;
  }
  return found;
}

const voucherOf = (row: Row) => `${row.txDate}|${row.documentNo?.trim() || row.description}`;
const sumOf = (rows: readonly Row[] = []) => rows.reduce((sum, { tutarMinor }) => sum + tutarMinor, 0);

const documentOf = (entry: { ay: string; documentNo: string | null; description: string | null }) =>
  `${entry.ay}|${numberOf(entry) ?? ''}`;

/**
 * What goods that come back are booked on beside their VAT, and the accounts on whose other side a month's netting is. A customer's
 * discount may be a cost, and what of a purchase's VAT isn't deducted becomes one.
 */
const CAME_BACK = {
  alacak: { back: ledgerEntries.debitMinor, goods: ['60', '61'], nettedWith: ['190', '191'] },
  borc: { back: ledgerEntries.creditMinor, goods: ['15', '25', '26', '7'], nettedWith: ['190', '391'] },
};
const COSTS = ['65', '68', '7'];
const HIGHEST_RATE = Math.max(...VAT_RATES) / 100;

/**
 * Of one main account of VAT what was taken back: of invoices that were booked in the same month, which declares nothing of them,
 * and of goods that came back, whose VAT is declared on the other side.
 */
export function* vatTakenBackInSteps(
  db: Db,
  ledger: Ledger,
  mainCode: string,
  yon: 'borc' | 'alacak',
): Steps<{ ay: string; tutarMinor: number; voucher: string }[]> {
  const movements = yield* movementsOf(db, ledger);
  const { debitMinor, creditMinor } = ledgerEntries;
  const { back, goods, nettedWith } = CAME_BACK[yon];
  const booked = yon === 'alacak' ? creditMinor : debitMinor;
  const rowsOf = (accounts: readonly string[], side: typeof booked, more?: SQL) =>
    amountsOn(db, ledger, accounts, side, and(movements, more));
  const all = yield* rowsOf([mainCode], back);
  if (!all.length) return [];
  const reversals = all.filter((row) => namesReversal(row.description));
  const amounts = [...new Set(reversals.map(({ tutarMinor }) => tutarMinor))];
  const taken = new Map<string, number>();
  for (const row of amounts.length ? yield* rowsOf([mainCode], booked, inList(booked, amounts)) : []) {
    const key = `${documentOf(row)}|${row.tutarMinor}`;
    taken.set(key, (taken.get(key) ?? 0) + 1);
  }
  const cancelled = reversals.filter((row) => {
    const key = `${documentOf(row)}|${row.tutarMinor}`;
    const left = taken.get(key) ?? 0;
    taken.set(key, left - 1);
    return left > 0;
  });
  const settled = new Set(cancelled);
  const ofDays = inList(txDate, [...new Set(all.map((row) => row.txDate))]);
  const ofGoods = yield* rowsOf(goods, back, ofDays);
  // A fee that was invoiced ahead goes back from where it waits; what was earned of it goes on to the sales.
  const isOfSales = yon === 'alacak';
  const ofAhead = isOfSales ? yield* rowsOf(INVOICED_AHEAD, debitMinor, ofDays) : [];
  const ofEarned = ofAhead.length ? yield* rowsOf(['60'], creditMinor, ofDays) : [];
  const ofNetting = yield* rowsOf(nettedWith, booked, ofDays);
  const ofCosts = Map.groupBy(yield* rowsOf(COSTS, debitMinor, ofDays), voucherOf);
  // Where nothing numbers the vouchers, each line may say something else.
  const dayOf = (row: Row) => (row.documentNo?.trim() ? voucherOf(row) : row.txDate);
  for (const keyOf of [voucherOf, dayOf]) {
    const [bases, ahead, earned] = [ofGoods, ofAhead, ofEarned].map((rows) => Map.groupBy(rows, keyOf));
    const netted = new Set(ofNetting.map(keyOf));
    for (const [key, rows] of Map.groupBy(
      all.filter((row) => !settled.has(row)),
      keyOf,
    )) {
      const unearned = Math.max(sumOf(ahead?.get(key)) - sumOf(earned?.get(key)), 0);
      const base = sumOf(bases?.get(key)) + unearned;
      if (base && !netted.has(key) && sumOf(rows) <= base * HIGHEST_RATE + ROUNDED_MINOR)
        for (const row of rows) settled.add(row);
    }
  }
  // A whole month in one voucher nets its VAT, too.
  const nettedVouchers = new Set(ofNetting.map(voucherOf));
  const left = Map.groupBy(
    all.filter((row) => !settled.has(row) && !nettedVouchers.has(voucherOf(row))),
    voucherOf,
  );
  for (const [key, rows] of left) {
    const [minor, cost] = [sumOf(rows), sumOf(ofCosts.get(key))];
    if (yon === 'borc' ? minor === cost : minor <= cost * HIGHEST_RATE + ROUNDED_MINOR)
      for (const row of rows) settled.add(row);
  }
  return [...settled].map((row) => ({ ay: row.ay, tutarMinor: row.tutarMinor, voucher: voucherOf(row) }));
}

/** Beside these a voucher also nets or pays what it books, as one that holds a whole month does. */
const SETTLED_WITH = new Map([
  ['191', CAME_BACK.borc.nettedWith],
  ['391', CAME_BACK.alacak.nettedWith],
  ['360', ['10']],
]);

/** What vouchers debit and credit to the same main or single accounts, as the tax that they move to the one from which it is paid. */
export function* movedWithinInSteps(
  db: Db,
  ledger: Ledger,
  codes: readonly string[],
  yon: 'borc' | 'alacak',
  /** Those that took something back: it was sold or bought, not moved. */
  takenBack: ReadonlySet<string>,
): Steps<{ ay: string; tutarMinor: number }[]> {
  const { accountCode, debitMinor, creditMinor } = ledgerEntries;
  const isSingle = codes.some((code) => code !== anaHesapKodu(code));
  const own = and(yield* movementsOf(db, ledger), isSingle ? inList(accountCode, codes) : undefined);
  const [booked, back] = yon === 'alacak' ? [creditMinor, debitMinor] : [debitMinor, creditMinor];
  const taken = Map.groupBy(yield* amountsOn(db, ledger, codes, back, own), voucherOf);
  const days = [...taken.values()].flatMap(([row]) => row?.txDate ?? []);
  const ofDays = inList(txDate, [...new Set(days)]);
  const given = Map.groupBy(yield* amountsOn(db, ledger, codes, booked, and(own, ofDays)), voucherOf);
  const settledWith = SETTLED_WITH.get(anaHesapKodu(codes[0] ?? '')) ?? [];
  const settling = new Set((yield* amountsOn(db, ledger, settledWith, booked, ofDays)).map(voucherOf));
  return [...taken].flatMap(([voucher, rows]) => {
    if (settling.has(voucher) || takenBack.has(voucher)) return [];
    const tutarMinor = Math.min(sumOf(rows), sumOf(given.get(voucher)));
    return tutarMinor ? { ay: rows[0]?.ay ?? '', tutarMinor } : [];
  });
}

const STAFF_AND_RESULT = ['335', '60', '64', '7'];

/** Withheld tax that vouchers gave back to the staff or its costs: what is paid leaves other accounts. */
export function* withheldTaxGivenBackInSteps(
  db: Db,
  ledger: Ledger,
  codes: readonly string[],
): Steps<{ ay: string; tutarMinor: number }[]> {
  const { accountCode, debitMinor, creditMinor } = ledgerEntries;
  const movements = yield* movementsOf(db, ledger);
  const debits = yield* amountsOn(db, ledger, codes, debitMinor, and(movements, inList(accountCode, codes)));
  const own = debits.filter((row) => !namesReversal(row.description));
  const ofDays = and(movements, inList(txDate, [...new Set(own.map((row) => row.txDate))]));
  const given = Map.groupBy(yield* amountsOn(db, ledger, STAFF_AND_RESULT, creditMinor, ofDays), voucherOf);
  return [...Map.groupBy(own, voucherOf)].flatMap(([voucher, rows]) => {
    const tutarMinor = sumOf(rows);
    return tutarMinor === sumOf(given.get(voucher)) ? { ay: rows[0]?.ay ?? '', tutarMinor } : [];
  });
}

/** Sales, things that are sold, advances and works that go on. */
const INVOICED = ['60', '64', '67', '25', '26', '34', '35'];

/**
 * What buyers withheld where 391 holds it on both sides: invoices debit it beside their whole VAT. What other vouchers credit
 * beside a debit was moved, as by a month's netting, and no VAT either.
 */
export function* withheldOnBothSidesInSteps(
  db: Db,
  ledger: Ledger,
): Steps<{ ay: string; borcMinor: number; alacakMinor: number }[]> {
  const movements = yield* movementsOf(db, ledger);
  const { debitMinor, creditMinor } = ledgerEntries;
  const all = yield* amountsOn(db, ledger, ['391'], debitMinor, movements);
  const debits = all.filter((row) => !namesReversal(row.description));
  const ofDays = and(movements, inList(txDate, [...new Set(debits.map((row) => row.txDate))]));
  const credits = Map.groupBy(yield* amountsOn(db, ledger, ['391'], creditMinor, ofDays), voucherOf);
  const invoices = new Set((yield* amountsOn(db, ledger, INVOICED, creditMinor, ofDays)).map(voucherOf));
  // An invoice that is taken back the same day may keep its number.
  const back = new Set(
    (yield* amountsOn(db, ledger, CAME_BACK.alacak.goods, debitMinor, ofDays)).map(voucherOf),
  );
  // Nor does one of a whole day or month tell its invoices from its netting.
  const netted = new Set(
    (yield* amountsOn(db, ledger, ['190', '191', '360'], creditMinor, ofDays)).map(voucherOf),
  );
  const months = new Map<string, { ay: string; borcMinor: number; alacakMinor: number }>();
  for (const [voucher, rows] of Map.groupBy(debits, voucherOf)) {
    if (back.has(voucher) || (invoices.has(voucher) && netted.has(voucher))) continue;
    const month = rows[0]?.ay ?? '';
    const sums = months.get(month) ?? { ay: month, borcMinor: 0, alacakMinor: 0 };
    const onBoth = Math.min(sumOf(rows), sumOf(credits.get(voucher)));
    if (invoices.has(voucher)) sums.borcMinor += onBoth;
    else sums.alacakMinor += onBoth;
    months.set(month, sums);
  }
  return [...months.values()];
}
