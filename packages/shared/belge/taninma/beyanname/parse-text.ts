import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type ColumnLines, checksumWarning, columnLines } from '../kalemler/column-lines.ts';
import { currentColumnOf } from '../kalemler/current-column.ts';
import { docTypesOf, type StatementDocType } from '../kalemler/doc-types.ts';
import { renumbered } from '../mizan/totals.ts';
import { readAnnexes } from './annex-rows.ts';
import type { BeyannameMeta } from './meta.ts';
import { readBeyannameMeta } from './read-meta.ts';
import { textLines } from './text-lines.ts';

export interface BeyannameReading {
  linesCol1: ParsedMizanLine[];
  linesCol2: ParsedMizanLine[];
  /** Provisional returns print the current period alone. */
  singleColumn: boolean;
  /** Of two columns for the current period the one after the correction for inflation was read. */
  isAdjusted: boolean;
  meta: BeyannameMeta;
  docTypes: StatementDocType[];
  /** Of the first and of the second column. */
  checksumWarnings: readonly [string[], string[]];
  unmatchedLabels: string[];
  /** The column below "Cari Dönem", where the headings tell it. */
  printedCurrent: 1 | 2 | null;
}

/** Income statements print results among their groups, so only the balance sheet's groups are compared. */
const warningsOf = ({ mismatches }: ColumnLines) =>
  [...mismatches].filter(([group]) => !group.startsWith('6')).map(([, total]) => checksumWarning(total));

/** Reads a corporate or provisional tax return from the text of its PDF. */
export function parseBeyannameText(text: string, periodYear: number | null): BeyannameReading {
  const lines = textLines(text.split(/\r\n|\r|\n/));
  const { rows, singleColumn, isAdjusted, unmatchedLabels } = readAnnexes(lines);
  const first = columnLines(rows, 0);
  const second = columnLines(singleColumn ? [] : rows, 1);
  return {
    linesCol1: renumbered(first.lines),
    linesCol2: renumbered(second.lines),
    singleColumn,
    isAdjusted,
    meta: readBeyannameMeta(lines, periodYear),
    docTypes: docTypesOf(rows.map(({ code }) => code)),
    checksumWarnings: [warningsOf(first), warningsOf(second)],
    unmatchedLabels,
    printedCurrent: currentColumnOf(lines.map(({ text }) => text)),
  };
}
