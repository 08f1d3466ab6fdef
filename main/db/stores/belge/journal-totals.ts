// Totals over the lines of one journal import that enter the trial balance.

import { aliasedTable, and, asc, count, eq, gt, ne, type SQL, sql } from 'drizzle-orm';
import { z } from 'zod';
import { KASA_ANA_KODU, ORTAK_ALACAK_KODLARI } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../connection.ts';
import { journalImports, journalLines } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import type { JournalImportRow } from './journal-imports.ts';
import type { JournalLineRow } from './journal-lines.ts';

const { mainCode, txDate, rowNo, lineClass } = journalLines;
/**
 * These are SQL expressions, not values: each query below evaluates them over its own groups, so
 * the same three sums serve a voucher, a main account or a day.
 */
const sums = {
  lines: count(),
  debitMinor: total(journalLines.debitMinor),
  creditMinor: total(journalLines.creditMinor),
};

/** The import's lines in the trial balance, of one main account when it is named. */
export const linesInMizan = (importId: string, main?: string, lines = journalLines): SQL | undefined =>
  and(
    eq(lines.importId, importId),
    eq(lines.inTrialBalance, true),
    main === undefined ? undefined : eq(lines.mainCode, main),
  );

/** Lines without a number make one voucher for each date and type; the items of an opening keep their own dates. */
const voucherOf = ({ txDate, lineClass, voucherType, voucherNo }: typeof journalLines) =>
  sql`CASE WHEN ${lineClass} = 'acilis' THEN '' ELSE ${txDate} END, coalesce(${voucherType}, ''), coalesce(${voucherNo}, '')`;

/**
 * Sums twice: first by voucher, then over the vouchers. Two vouchers of 70/70 and 30/20 give a
 * debit of 100, a credit of 90, two vouchers and one unbalanced. Totals alone could hide two
 * vouchers whose differences cancel out.
 */
export function journalTrialTotals(db: Db, importId: string) {
  // The outer query can refer to these sums only by name, hence the aliases.
  const vouchers = db
    .select({
      lines: sums.lines.as('lines'),
      debit: sums.debitMinor.as('debit'),
      credit: sums.creditMinor.as('credit'),
    })
    .from(journalLines)
    .where(linesInMizan(importId))
    .groupBy(voucherOf(journalLines))
    .as('vouchers');
  // An aggregate without grouping yields a row even when no line matches, so an unknown import
  // gives zeros. The comparison of debit and credit is 1 or 0 in SQLite, and its sum counts the
  // unbalanced vouchers.
  return onlyRow(
    db
      .select({
        lines: total(vouchers.lines),
        debitMinor: total(vouchers.debit),
        creditMinor: total(vouchers.credit),
        vouchers: count(),
        unbalancedVouchers: total(ne(vouchers.debit, vouchers.credit)),
      })
      .from(vouchers)
      .get(),
  );
}

const UNBALANCED_SHOWN = 3;

/** The first vouchers whose debit and credit differ. */
export const unbalancedVouchers = (db: Db, importId: string) =>
  db
    .select({ tarih: sql<string>`min(${txDate})`, fisNo: journalLines.voucherNo })
    .from(journalLines)
    .where(linesInMizan(importId))
    .groupBy(voucherOf(journalLines))
    .having(ne(sums.debitMinor, sums.creditMinor))
    .orderBy(sql`min(${txDate})`, sql`min(${rowNo})`)
    .limit(UNBALANCED_SHOWN)
    .all();

export const journalMainTotals = (db: Db, importId: string) =>
  db
    .select({ mainCode, ...sums })
    .from(journalLines)
    .where(linesInMizan(importId))
    .groupBy(mainCode)
    .orderBy(asc(mainCode))
    .all();

/**
 * Days without a line of the account are absent, not zero. Opening lines count on the date they
 * carry, unlike in the voucher key.
 */
export const journalDailyTotals = (db: Db, importId: string, main: string) =>
  db
    .select({ txDate, ...sums })
    .from(journalLines)
    .where(linesInMizan(importId, main))
    .groupBy(txDate)
    .orderBy(asc(txDate))
    .all();

/** The largest amounts of an account, without opening and closing lines. */
export const journalTopMovements = (
  db: Db,
  importId: string,
  main: string,
  limit: number,
): JournalLineRow[] =>
  db
    .select()
    .from(journalLines)
    .where(and(linesInMizan(importId, main), eq(lineClass, 'normal')))
    .orderBy(sql`max(${journalLines.debitMinor}, ${journalLines.creditMinor}) DESC`, asc(rowNo))
    .limit(limit)
    .all();

/** The debits of the counter accounts on vouchers that also pay from the anchor account. An opening pays nobody. */
export function journalCounterpartDebits(
  db: Db,
  importId: string,
  anchorMain: string,
  counterMains: readonly string[],
) {
  // Both queries read the same table, so the inner one needs its own name to keep its voucher key
  // apart from the outer line's.
  const anchors = aliasedTable(journalLines, 'anchors');
  const anchored = db
    .select({ voucher: voucherOf(anchors) })
    .from(anchors)
    .where(and(linesInMizan(importId, anchorMain, anchors), gt(anchors.creditMinor, 0)));
  // IN takes each counter line once, however many anchor lines its voucher has, where a join would
  // repeat it. The whole debit counts, even if the anchor paid only part of it. Comparing the
  // number with '' also drops NULL numbers: unnumbered lines of one day and type share a key, and
  // would pair payments with debits that have nothing to do with them.
  return onlyRow(
    db
      .select({ lines: sums.lines, debitMinor: sums.debitMinor })
      .from(journalLines)
      .where(
        and(
          linesInMizan(importId),
          inList(mainCode, counterMains),
          gt(journalLines.debitMinor, 0),
          ne(journalLines.voucherNo, ''),
          sql`(${voucherOf(journalLines)}) IN ${anchored}`,
        ),
      )
      .get(),
  );
}

const LARGEST_CASH_MOVEMENTS = 20;

/** What the checks of a journal ask of its lines. */
export const journalFigures = (db: Db, importId: string): JournalFigures => ({
  totals: journalTrialTotals(db, importId),
  mains: journalMainTotals(db, importId),
  cashDays: journalDailyTotals(db, importId, KASA_ANA_KODU),
  largestCash: journalTopMovements(db, importId, KASA_ANA_KODU, LARGEST_CASH_MOVEMENTS),
  cashToPartners: journalCounterpartDebits(db, importId, KASA_ANA_KODU, ORTAK_ALACAK_KODLARI),
});

const movements = { debitMinor: z.int(), creditMinor: z.int() };
const lines = z.int();
/**
 * The smaller shape is enough for keptJournalSums, so kept sums that hold only these two parts
 * still serve there, while keptJournalFigures needs the extended shape.
 */
const sumsSchema = z.object({
  totals: z.object({ ...movements, lines, vouchers: z.int(), unbalancedVouchers: z.int() }),
  mains: z.array(z.object({ ...movements, lines, mainCode: z.string() })),
});
const figuresSchema = sumsSchema.extend({
  cashDays: z.array(z.object({ ...movements, lines, txDate: z.string() })),
  largestCash: z.array(
    z.object({
      ...movements,
      txDate: z.string(),
      voucherNo: z.string().nullable(),
      description: z.string().nullable(),
    }),
  ),
  cashToPartners: z.object({ lines, debitMinor: z.int() }),
});
export type JournalFigures = z.output<typeof figuresSchema>;
type Kept = Pick<JournalImportRow, 'id' | 'sumsJson'>;

/**
 * Never sums anew: where the kept text doesn't fit the full shape, the caller gets undefined and
 * decides what to do.
 */
export const keptJournalFigures = ({ sumsJson }: Kept): JournalFigures | undefined =>
  figuresSchema.safeParse(parseJson(sumsJson ?? '')).data;

/** Summing millions of lines takes seconds, so an import is summed once and keeps its sums. */
export function keptJournalSums(db: Db, journal: Kept): z.output<typeof sumsSchema> {
  // Only the shape is checked, not whether the lines are still the same; whoever changes an
  // import's lines must renew its sums too.
  const kept = sumsSchema.safeParse(parseJson(journal.sumsJson ?? ''));
  if (kept.success) return kept.data;
  const summed = journalFigures(db, journal.id);
  // A call that looks like a read can thus write to the import's row.
  keepJournalFigures(db, journal.id, summed);
  return summed;
}

export function keepJournalFigures(db: Db, id: string, figures: JournalFigures): void {
  // Parsing before the write strips the columns the schema doesn't name, so the largest cash lines
  // keep five fields instead of a whole row. Figures that don't fit throw, and the former sums
  // stay.
  db.update(journalImports)
    .set({ sumsJson: JSON.stringify(figuresSchema.parse(figures)) })
    .where(eq(journalImports.id, id))
    .run();
}
