// What the other readers know a payroll's columns by.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { withColumns } from '../kinds/kind-column.ts';

/** What was withheld from wages is in them, and in none of the costs beside them (GVK md. 94/1). */
export const TAX_OF_WAGES = 'Ücret stopajı';
/** A gross wage that has its employer's shares beside it. */
export const WAGE_BESIDE_SHARES = 'Maaş gideri';
/** In the place of a heading whose amounts are within a wage or its cost: no reader takes it for more. */
export const WITHIN_WAGE = '\u00a0';
export const GROSS = 'Brüt ücret';

/** A cash book has its payments in other words: a payroll's own tell what they are a part of. */
export function withCostNamed(sheet: SheetData, headerRow: number, name: string): SheetData {
  const { rows } = sheet;
  const own = (rows[headerRow] ?? []).findIndex((cell) => normalizeImportText(cell).startsWith('aciklama'));
  const textOf = (row: Row) => [cellText(row[own]), name].filter(Boolean).join(' · ');
  if (own < 0)
    return withColumns(sheet, headerRow, [
      { heading: 'Açıklama', cellOf: (row) => (row.some(cellText) ? textOf(row) : null) },
    ]);
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at > headerRow && row.some(cellText) ? Array.from(row).with(own, textOf(row)) : row,
    ),
  };
}
