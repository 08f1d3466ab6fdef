// The tax office's own lists part a document's number into its series and its place in it.
import { normalizeImportText } from './list-cells.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from './sheet.ts';

export const JOINED_NUMBER = 'Fatura no';
const HEADER_SEARCH_ROWS = 40;
const SERIES = /\bseri(si)?( no| numarasi)?$/;
const SEQUENCE = /\bsira (no|numara)/;

/** Where the two stand; a list may count its own rows before them. */
function partsIn(row: Row, isWhole: (heading: Cell) => boolean): { series: number; sequence: number } | null {
  const headings = Array.from(row, normalizeImportText);
  const series = headings.findIndex((text) => SERIES.test(text));
  const sequence = headings.findIndex((text, column) => column > series && SEQUENCE.test(text));
  if (series < 0 || sequence < 0) return null;
  return row.some((heading, column) => column !== series && column !== sequence && isWhole(heading))
    ? null
    : { series, sequence };
}

/** Adds the whole number, by which a document is known elsewhere, to a list that has none. */
export function withJoinedNumbers(sheet: SheetData, isWhole: (heading: Cell) => boolean): SheetData {
  const { rows } = sheet;
  const headerRow = rows.slice(0, HEADER_SEARCH_ROWS).findIndex((row) => partsIn(row, isWhole));
  const parts = partsIn(rows[headerRow] ?? [], isWhole);
  if (!parts) return sheet;
  const width = widthOf(rows.slice(headerRow));
  const numberIn = (row: Row) => `${cellText(row[parts.series])}${cellText(row[parts.sequence])}`;
  const widened = (row: Row, at: number): Row =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          at === headerRow ? JOINED_NUMBER : numberIn(row),
        ];
  return { ...sheet, rows: rows.map(widened) };
}
