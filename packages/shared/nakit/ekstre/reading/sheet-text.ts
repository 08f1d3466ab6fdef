import { addDays } from '../../../dates/iso-date.ts';
import { D, decimalText } from '../../../money/decimal.ts';
import type { Cell, Row, SheetData } from '../../../sheets/sheet.ts';
import { EXCEL_HEADER_SEARCH_ROWS, EXCEL_SERIAL_EPOCH, EXCEL_SERIAL_RANGE } from '../limits.ts';
import { namesDate, statementColumns } from './columns.ts';
import { EkstreFormatError } from './parsed.ts';

export function isoFromSerial(serial: number): string | null {
  const { min, max } = EXCEL_SERIAL_RANGE.value;
  return serial >= min && serial <= max ? addDays(EXCEL_SERIAL_EPOCH.value, Math.floor(serial)) : null;
}

function cellText(cell: Cell, isDate: boolean): string {
  if (typeof cell === 'number' && Number.isFinite(cell))
    return (isDate && isoFromSerial(cell)) || decimalText(D(cell)).replace('.', ',');
  const text = String(cell ?? '').replace(/[;\r\n]+/g, ' ');
  return text.includes('"') ? `"${text.replaceAll('"', '""')}"` : text;
}

const textsOf = (row: Row) => Array.from(row, (cell) => cellText(cell, false));

/** The first table of a workbook, with the titles above it, as the text that the CSV reader takes. */
export function sheetsToStatementText(sheets: readonly Pick<SheetData, 'rows'>[]): string {
  // Titles speak of dates too; one of them is taken only so that the reader can say what the headings lack.
  for (const isHeader of [statementColumns, (cells: string[]) => cells.some(namesDate)])
    for (const { rows } of sheets) {
      const head = rows.slice(0, EXCEL_HEADER_SEARCH_ROWS.value).map(textsOf);
      const header = head.findIndex((cells) => isHeader(cells));
      const headings = head[header];
      if (!headings) continue;
      return rows
        .map((row) =>
          Array.from(row, (cell, column) => cellText(cell, namesDate(headings[column] ?? ''))).join(';'),
        )
        .join('\n');
    }
  throw new EkstreFormatError(
    'Excel dosyasında başlık satırı bulunamadı. İlk 30 satırda "Tarih" sütunu olan bir sayfa gerekir.',
  );
}
