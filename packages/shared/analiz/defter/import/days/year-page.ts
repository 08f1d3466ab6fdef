// A year on one page: income and costs in a row each, the months in a column each.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { kindNamed } from '../headings/cells.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { kindOfTitle } from '../sheets/sections.ts';
import { WORK } from '../sheets/tables-below.ts';
import { monthColumns } from './month-columns.ts';

const TOLD = { gelir: 'geliri', gider: 'gideri' } as const;

/** What each thing has brought or cost, with a row for each month; null where its lines aren't on both sides. */
export function linesTurned(
  below: readonly Row[],
  months: readonly { column: number; name: Cell }[],
): Cell[][] | null {
  const [{ column: first } = { column: 0 }] = months;
  let section: keyof typeof TOLD | null = null;
  const items: { heading: string; row: Row }[] = [];
  for (const row of below) {
    const names = row.slice(0, first).map(cellText).filter(Boolean);
    const isFilled = months.some(({ column }) => readNumber(row[column] ?? null).value);
    const title = isFilled ? null : kindOfTitle(names[0] ?? null);
    if (title) section = SALES_KINDS.includes(title) ? 'gelir' : 'gider';
    const heading = names.filter((name) => !/^\d+$/.test(name)).join(' ');
    if (!isFilled || !heading) continue;
    const isPlain =
      section && !kindNamed(heading) && !/toplam|\b(?:kar|net|kalan)\b/.test(normalizeImportText(heading));
    items.push({ heading: isPlain && section ? `${heading} ${TOLD[section]}` : heading, row });
  }
  // The year's later months are there already.
  const begun = months.filter(({ column }) =>
    items.some(({ row }) => readNumber(row[column] ?? null).value?.isZero() === false),
  );
  const withHeadings = (headings: readonly string[]): Cell[][] => [
    ['Ay', ...headings],
    ...begun.map(({ column, name }) => [name, ...items.map(({ row }) => row[column] ?? null)]),
  ];
  const names = items.map(({ heading }) => heading);
  const earned = names.map((name) => (WORK.test(normalizeImportText(name)) ? `${name} ${TOLD.gelir}` : name));
  return [names, earned].map(withHeadings).find(hasBothSides) ?? null;
}

function hasBothSides(turned: readonly Row[]): boolean {
  const kinds = kindColumns(turned, 0).flatMap(({ kind }) => kind ?? []);
  return new Set(kinds.map((kind) => SALES_KINDS.includes(kind))).size > 1;
}

/**
 * The same page with a row for each month, as other lists by kinds are: their totals and results are known there. Not
 * where the rows are who paid.
 */
export function withMonthsAsRows(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow, months } = monthColumns(rows);
  const named = months.map((column) => ({ column, name: rows[headerRow]?.[column] ?? null }));
  const turned = headerRow < 0 ? null : linesTurned(rows.slice(headerRow + 1), named);
  return turned ? { ...sheet, rows: [...rows.slice(0, headerRow), ...turned] } : sheet;
}
