// The tax office's own lists part an invoice's number into its series and its place in it.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { MUTABAKAT_LIMITLERI } from './columns.ts';
import { classifyMutabakatHeader } from './layout.ts';

const SERIES = /\bseri(si)?$/;
const SEQUENCE = /\bsira (no|numara)/;

/** Where the two stand; a list may count its own rows before them. */
function partsIn(row: Row): { series: number; sequence: number } | null {
  const headings = Array.from(row, normalizeImportText);
  const series = headings.findIndex((text) => SERIES.test(text));
  const sequence = headings.findIndex((text, column) => column > series && SEQUENCE.test(text));
  const isWhole = row.some((heading) => classifyMutabakatHeader(heading) === 'belgeNo');
  return series < 0 || sequence < 0 || isWhole ? null : { series, sequence };
}

/** Adds the whole number, by which an invoice is known elsewhere. */
export function withJoinedNumbers(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows.slice(0, MUTABAKAT_LIMITLERI.headerSearchRows.value).findIndex(partsIn);
  const parts = partsIn(rows[headerRow] ?? []);
  if (!parts) return sheet;
  const width = rows[headerRow]?.length ?? 0;
  const numberIn = (row: Row) => `${cellText(row[parts.series])}${cellText(row[parts.sequence])}`;
  const widened = (row: Row, at: number): Row =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          at === headerRow ? 'Fatura no' : numberIn(row),
        ];
  return { ...sheet, rows: rows.map(widened) };
}
