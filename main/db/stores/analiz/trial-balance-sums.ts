// What the lines of a trial balance add up to, as a whole and by main accounts.
import { and, count, eq, ne, type SQL, sql } from 'drizzle-orm';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import { trialBalanceLines } from '../../schema/index.ts';
import { startsWith } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import { inRowOrder, isActiveLine, type TrialBalanceLineRow } from './trial-balance-lines.ts';
import type { AmountColumn } from './trial-balance-steps.ts';

/** The count and the balances of the active lines. */
export const activeLineTotals = (
  db: Db,
  trialBalanceId: string,
): { rowCount: number; totalDebitMinor: number; totalCreditMinor: number } =>
  onlyRow(
    db
      .select({
        rowCount: count(),
        totalDebitMinor: total(trialBalanceLines.debitBalanceMinor),
        totalCreditMinor: total(trialBalanceLines.creditBalanceMinor),
      })
      .from(trialBalanceLines)
      .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActiveLine))
      .get(),
  );

/** What the income accounts carry without the line that closes them: a profit is positive. */
export const incomeNetMinor = (db: Db, trialBalanceId: string): number =>
  onlyRow(
    db
      .select({
        net: total(sql`${trialBalanceLines.creditBalanceMinor} - ${trialBalanceLines.debitBalanceMinor}`),
      })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceLines.trialBalanceId, trialBalanceId),
          ne(trialBalanceLines.origin, 'dengeleme'),
          startsWith(trialBalanceLines.accountCode, '6'),
          isActiveLine,
        ),
      )
      .get(),
  ).net;

/**
 * Either one line by itself or the sum of several, and lineCount tells which.
 */
export interface MainAccountSum extends Pick<TrialBalanceLineRow, AmountColumn> {
  /**
   * The lowest row number among the summed lines; it decides where the sum stands in the list.
   */
  rowNo: number;
  /**
   * The line's own code when lineCount is 1, otherwise the three-character main code.
   */
  accountCode: string;
  accountName: string;
  lineCount: number;
  /** Those without a balance. */
  zeroLines: number;
}

/** Statements name these lines one by one: money accounts below zero, and codes without a place in them. */
const isNamedAlone = (code: SQL) =>
  sql`(substr(${code}, 1, 3) IN ('100', '101', '102', '108') OR ${code} NOT GLOB '[1-5][0-9]*' AND ${code} NOT GLOB '[679]*')`;

/** The active lines by main accounts, by default those of debtors and of creditors apart. */
function sumsByKey(db: Db, trialBalanceId: string, sidesApart: boolean, range?: SQL) {
  const { id, debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  // Trimmed first, since a leading space would shift the three characters taken as the main code.
  const code = sql`trim(${trialBalanceLines.accountCode})`;
  const mainCode = sql<string>`substr(${code}, 1, 3)`;
  // 1 for a debtor, -1 for a creditor, 0 where both balances are equal.
  const side = sql`sign(${debitBalanceMinor} - ${creditBalanceMinor})`;
  // Accounts named alone are keyed by their line id and so never merge. The others share a key per
  // side: 120.01 with a debit of 500 goes to "120 1" and 120.02 with a credit of 200 to "120 -1".
  // With sides together both fall under "120", in one row with 500 debit and 200 credit, not
  // netted.
  const key = sidesApart
    ? sql<string>`iif(${isNamedAlone(code)}, ${id}, ${mainCode} || ' ' || ${side})`
    : mainCode;
  // The smallest code and name are exact for a group of one line; for larger groups inOrder
  // replaces the code, and the name too if the chart knows the account.
  return db
    .select({
      key,
      mainCode,
      lineCount: count(),
      rowNo: sql<number>`min(${trialBalanceLines.rowNo})`,
      zeroLines: total(sql`${debitBalanceMinor} = 0 AND ${creditBalanceMinor} = 0`),
      accountCode: sql<string>`min(${trialBalanceLines.accountCode})`,
      accountName: sql<string>`min(${trialBalanceLines.accountName})`,
      debitTotalMinor: total(debitTotalMinor),
      creditTotalMinor: total(creditTotalMinor),
      debitBalanceMinor: total(debitBalanceMinor),
      creditBalanceMinor: total(creditBalanceMinor),
    })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActiveLine, range))
    .groupBy(key)
    .all();
}
type KeyedSum = ReturnType<typeof sumsByKey>[number];

/**
 * Decides on the final lineCount, so it must run after all parts are merged. A lone 120.01 keeps
 * its code and name; two such lines become 120 with the chart's name, or one of their own names if
 * the chart has none.
 */
const inOrder = (sums: readonly KeyedSum[]): MainAccountSum[] =>
  sums
    .toSorted((a, b) => a.rowNo - b.rowNo)
    .map(({ key: _, mainCode, ...sum }) =>
      sum.lineCount === 1
        ? sum
        : {
            ...sum,
            accountCode: mainCode,
            accountName: tekduzenAccount(mainCode)?.name ?? sum.accountName,
          },
    );

const mainAccountSums = (db: Db, trialBalanceId: string, { sidesApart = true } = {}): MainAccountSum[] =>
  inOrder(sumsByKey(db, trialBalanceId, sidesApart));

const SUMMED_AT_ONCE = 10_000;

/** The same, added up part by part. */
export function* mainAccountSumsInSteps(db: Db, trialBalanceId: string): Steps<MainAccountSum[]> {
  const { id, rowNo } = trialBalanceLines;
  // Holds the sums across parts by key, because lines of one main account may lie in several
  // parts.
  const sums = new Map<string, KeyedSum>();
  for (let after: SQL | undefined; ; ) {
    // Finds the line that ends this part, or none when fewer than 10,000 are left. Removed lines
    // count here as well, which only moves the boundary: sumsByKey leaves them out of the amounts.
    // With 25,000 lines the parts end at 10,000, at 20,000 and at the end.
    const last = db
      .select({ id, rowNo })
      .from(trialBalanceLines)
      .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), after))
      .orderBy(...inRowOrder)
      .limit(1)
      .offset(SUMMED_AT_ONCE - 1)
      .get();
    // Compares row number and id together, in the order of the sort, so lines that share a row
    // number are neither skipped nor added twice at a boundary. Without a last line the part is
    // open to the end.
    const upTo = last && sql`(${rowNo}, ${id}) <= (${last.rowNo}, ${last.id})`;
    for (const sum of sumsByKey(db, trialBalanceId, true, and(after, upTo)))
      sums.set(sum.key, added(sums.get(sum.key), sum));
    // If the lines end exactly on a boundary, one more round runs over an empty part and adds
    // nothing.
    if (!last) return inOrder([...sums.values()]);
    after = sql`(${rowNo}, ${id}) > (${last.rowNo}, ${last.id})`;
    yield;
  }
}

/**
 * Keeps the row number of the earlier sum, which is the lowest only because parts are read in
 * ascending order. Every count and amount must be added here, or it would show the first part
 * alone.
 */
const added = (sum: KeyedSum | undefined, more: KeyedSum): KeyedSum =>
  sum
    ? {
        ...sum,
        lineCount: sum.lineCount + more.lineCount,
        zeroLines: sum.zeroLines + more.zeroLines,
        debitTotalMinor: sum.debitTotalMinor + more.debitTotalMinor,
        creditTotalMinor: sum.creditTotalMinor + more.creditTotalMinor,
        debitBalanceMinor: sum.debitBalanceMinor + more.debitBalanceMinor,
        creditBalanceMinor: sum.creditBalanceMinor + more.creditBalanceMinor,
      }
    : more;

/**
 * Turns minor units into decimals and drops the line counts; there is no id, as a sum may stand
 * for several stored lines.
 */
export const linesOfSums = (sums: readonly MainAccountSum[]): ParsedMizanLine[] =>
  sums.map((sum) => ({
    rowNo: sum.rowNo,
    accountCode: sum.accountCode,
    accountName: sum.accountName,
    debitTotal: minorToDecimal(sum.debitTotalMinor),
    creditTotal: minorToDecimal(sum.creditTotalMinor),
    debitBalance: minorToDecimal(sum.debitBalanceMinor),
    creditBalance: minorToDecimal(sum.creditBalanceMinor),
  }));

/** Statements made of them have the same amounts and warnings as those made of every line. */
export const mainAccountLines = (...of: Parameters<typeof mainAccountSums>): ParsedMizanLine[] =>
  linesOfSums(mainAccountSums(...of));
