/*
 * Wraps lines read from a statement or a tax return in the shape of a parsed trial balance, so
 * that finalize can treat them like one. Amounts are rounded first unless exact is set, then the
 * balancing entry is added, and mizanOf takes the totals from the finished list, so they include
 * that entry.
 */
import type { ParsedMizan, ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { withBalancingEntry } from './beyanname/balancing-entry.ts';
import { inMoney } from './exact-amounts.ts';
import type { StatementDocType } from './kalemler/doc-types.ts';
import { renumbered, totalsOf } from './mizan/totals.ts';
import type { DirectTable } from './tablo/direct-table.ts';

/** The line that closes the income accounts of a table stands behind all rows of the file. */
const BALANCING_ROW = 9999;

/**
 * Both statements give "BILANCO + GELIR_TABLOSU"; an empty list gives an empty text.
 */
export const joinedDocTypes = (docTypes: readonly StatementDocType[]): string => docTypes.join(' + ');

/** A trial balance made of lines that were not read from one. */
export const mizanOf = (lines: ParsedMizanLine[], sheetName: string): ParsedMizan => ({
  lines,
  ...totalsOf(lines),
  kaynakProgram: null,
  skippedRows: [],
  parseErrors: [],
  sheetName,
  headerRowNo: 1,
  columns: {},
});

/**
 * Lines get new row numbers before the balancing entry joins them, so no fixed row is passed for
 * it as in statementToParseResult.
 */
export const beyannameLinesToParseResult = (
  lines: readonly ParsedMizanLine[],
  docTypes: readonly StatementDocType[],
  sheetName = `Beyanname eki (${joinedDocTypes(docTypes)}) — alt kalem düzeyi`,
  exact = false,
): ParsedMizan =>
  mizanOf(
    withBalancingEntry(
      renumbered(inMoney(lines, exact)),
      'Dönem sonucu (dengeleme kaydı — beyanname girişi)',
    ),
    sheetName,
  );

/**
 * Lines keep their row numbers here. The fields behind the spread replace those of mizanOf, so
 * they must stay below it. A skipped row's number is only the label's place in the list: the
 * second unmatched label gets 2, wherever it was printed.
 */
export const statementToParseResult = (
  { lines, docTypes, unmatchedLabels }: Pick<DirectTable, 'lines' | 'docTypes' | 'unmatchedLabels'>,
  exact = false,
): ParsedMizan => ({
  ...mizanOf(
    withBalancingEntry(
      inMoney(lines, exact),
      'Dönem sonucu (dengeleme kaydı — doğrudan tablo girişi)',
      BALANCING_ROW,
    ),
    `Doğrudan tablo (${joinedDocTypes(docTypes)})`,
  ),
  zeroBalanceLines: 0,
  skippedRows: unmatchedLabels.map((label, index) => ({
    rowNo: index + 1,
    reason: `Tanınamayan kalem: "${label}"`,
  })),
});
