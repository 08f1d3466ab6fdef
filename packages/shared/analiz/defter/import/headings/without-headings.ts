// A day book that was typed without headings begins with its first day: no reader may take that for the names of its columns.
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, columnLetter, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { detectBookImportLayout } from './layout.ts';

const isDate = (cell: Cell = null): boolean => typeof cell !== 'number' && readDate(cell) !== null;
const isAmount = (cell: Cell): boolean => !isDate(cell) && readNumber(cell).value !== null;
/** "05.10" or "5" under the day before it: who keeps a page for each month writes no more. */
const SHORT = [/^\d{1,2}[./](?:0?[1-9]|1[0-2])$/, /^(?:[1-9]|[12]\d|3[01])$/];

/** The column of a day in each row. */
function dayIn(below: readonly Row[]): number {
  const isMostly = (column: number, is: (cell: Cell) => boolean) =>
    below.filter((row) => is(row[column] ?? null)).length * 2 > below.length;
  const columns = Array.from(below[0] ?? [], (_, column) => column);
  const dated = columns.find((column) => isDate(below[0]?.[column]) && isMostly(column, isDate));
  const first = columns.find((column) => cellText(below[0]?.[column])) ?? -1;
  const goesOn = (pattern: RegExp) =>
    below.length > 2 &&
    below.every(
      (row, at) =>
        pattern.test(cellText(row[first])) &&
        (!at ||
          Number.parseInt(cellText(row[first]), 10) > Number.parseInt(cellText(below[at - 1]?.[first]), 10)),
    );
  return dated ?? (SHORT.some(goesOn) ? first : -1);
}

/** The list with headings where it has none, which name the columns that only its user knows by their letters. */
export function withHeadingsGiven(sheet: SheetData): { sheet: SheetData; told: string | null } {
  const { rows, hiddenRows } = sheet;
  // Above a list stand titles of one cell.
  const first = rows.findIndex((row) => row.filter(cellText).length > 1);
  const below = rows.slice(first).filter((row) => row.some(cellText));
  const day = first < 0 ? -1 : dayIn(below);
  const isEntry = rows[first]?.some((cell, column) => column !== day && isAmount(cell));
  if (day < 0 || !isEntry || detectBookImportLayout(rows)) return { sheet, told: null };
  const dated = below.filter((row) => cellText(row[day]));
  const columns = Array.from(rows[first] ?? [], (_, column) => column);
  const amounts = columns.filter((column) => column !== day && holdsAmounts(dated, column));
  const text = columns.find((column) => dated.some((row) => /^\p{L}/u.test(cellText(row[column]))));
  const nameOf = (column: number): string => {
    if (column === day) return 'Tarih';
    if (column === text) return 'Açıklama';
    return amounts.length === 1 && column === amounts[0] ? 'Tutar' : `${columnLetter(column)} sütunu`;
  };
  const headings: Row = columns.map(nameOf);
  return {
    sheet: {
      ...sheet,
      rows: rows.toSpliced(first, 0, headings),
      ...(hiddenRows && { hiddenRows: hiddenRows.map((at) => (at < first ? at : at + 1)) }),
    },
    told: 'Dosyada başlık satırı yok; ilk satırı da kayıt sayıldı. Satır numaraları bu yüzden dosyadakinden bir fazladır.',
  };
}
