// A payroll's summary has a row for all wages and one for each premium that their employer pays for them.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';

const ALL_WAGES = /^(?:(?:aylik|brut|net) )*(?:ucret|maas|kazanc|hakedis)\w* toplami?$/;
const PREMIUM = /\b(?:s[gs]k|issizlik|isveren)\b/;

const amountIn = (row: Row): number =>
  row.reduce<number>((found, cell) => {
    const { value } = readNumber(cell);
    return value ? decimalToMinor(value) : found;
  }, 0);

/** "Brüt Ücret Toplamı" adds up people, not the rows of the list, as its amount proves: it is one of them. */
export function withAllWagesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const names = (row: Row, pattern: RegExp) => row.some((cell) => pattern.test(normalizeImportText(cell)));
  const at = rows.findIndex((row) => names(row, ALL_WAGES) && amountIn(row));
  const isBeside = rows.some((row, index) => index !== at && names(row, PREMIUM) && amountIn(row));
  if (at < 0 || !isBeside) return sheet;
  const above = rows.slice(0, at).reduce((sum, row) => sum + amountIn(row), 0);
  if (above === amountIn(rows[at] ?? [])) return sheet;
  const named = Array.from(rows[at] ?? []).map((cell) =>
    ALL_WAGES.test(normalizeImportText(cell)) ? `Toplam ${cellText(cell).replace(/\s+\S+$/, '')}` : cell,
  );
  return { ...sheet, rows: rows.with(at, named) };
}
