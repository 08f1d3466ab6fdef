// A toll statement names where a lorry came in and went out as a cash book names its money.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { datedHeadingsOf } from '../headings/layout.ts';

const IN_OR_OUT = /^(?:giris|giren|gelen|cikis|cikan|giden)$/;

/** "Giriş" and "Çıkış" over words alone are no money. */
export function withPlacesPassed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const isOfWords = (column: number) => {
    const cells = rows
      .slice(headerRow + 1)
      .flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
    return cells.length > 0 && cells.every((cell) => !readNumber(cell).value);
  };
  const named = Array.from(rows[headerRow] ?? [], (heading = null, column) =>
    IN_OR_OUT.test(normalizeImportText(heading)) && isOfWords(column) ? `${cellText(heading)} yeri` : heading,
  );
  return headerRow < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, named) };
}
