// A year on one page: income and costs in a row each, the months in a column each.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { kindNamed } from '../headings/cells.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { kindOfTitle } from '../sheets/sections.ts';
import { monthColumns } from './month-columns.ts';

const TOLD = { gelir: 'geliri', gider: 'gideri' } as const;

/**
 * The same page with a row for each month, as other lists by kinds are: their totals and results are known there. Not
 * where the rows are who paid.
 */
export function withMonthsAsRows(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow, months } = monthColumns(rows);
  if (headerRow < 0) return sheet;
  const [first = 0] = months;
  let section: keyof typeof TOLD | null = null;
  const items: { heading: string; row: Row }[] = [];
  for (const row of rows.slice(headerRow + 1)) {
    const names = row.slice(0, first).map(cellText).filter(Boolean);
    const isFilled = months.some((column) => readNumber(row[column] ?? null).value);
    const title = isFilled ? null : kindOfTitle(names[0] ?? null);
    if (title === 'gelir' || title === 'gider') section = title;
    const heading = names.filter((name) => !/^\d+$/.test(name)).join(' ');
    if (!isFilled || !heading) continue;
    const isPlain =
      section && !kindNamed(heading) && !/toplam|\b(?:kar|net|kalan)\b/.test(normalizeImportText(heading));
    items.push({ heading: isPlain && section ? `${heading} ${TOLD[section]}` : heading, row });
  }
  // The year's later months are there already.
  const begun = months.filter((column) =>
    items.some(({ row }) => readNumber(row[column] ?? null).value?.isZero() === false),
  );
  const turned: Cell[][] = [
    ['Ay', ...items.map(({ heading }) => heading)],
    ...begun.map((column) => [rows[headerRow]?.[column], ...items.map(({ row }) => row[column])]),
  ];
  const kinds = kindColumns(turned, 0).flatMap(({ kind }) => kind ?? []);
  const hasBoth =
    kinds.some((kind) => SALES_KINDS.includes(kind)) && kinds.some((kind) => !SALES_KINDS.includes(kind));
  return hasBoth ? { ...sheet, rows: [...rows.slice(0, headerRow), ...turned] } : sheet;
}
