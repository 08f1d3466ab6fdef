// A year on one page: income and costs in a row each, the months in a column each.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost, isTold, ORDINARY } from '../../ordinary-words.ts';
import { kindNamed } from '../headings/cells.ts';
import { CAME, WENT } from '../headings/day-columns.ts';
import { sumOf } from '../headings/relations.ts';
import { READ_AS_INCOME } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { FEE } from '../kinds/words.ts';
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
  const sums = items.map(({ row }) =>
    sumOf(
      row,
      months.map(({ column }) => column),
    ),
  );
  const isMost = (at: number) => sums.every((sum) => sums[at]?.gte(sum));
  const sided = names.map((name, at) => {
    const text = normalizeImportText(name);
    if (WENT.test(text)) return `${name} ${TOLD.gider}`;
    return CAME.test(text) || WORK.test(text) || (isMost(at) && mayBeEarned(text))
      ? `${name}${READ_AS_INCOME}`
      : name;
  });
  // “Gelen” beside “Giden” is money, and no invoice.
  const isOfMoney = [CAME, WENT].every((way) => names.some((name) => way.test(normalizeImportText(name))));
  return (isOfMoney ? [sided] : [names, sided]).map(withHeadings).find(hasBothSides) ?? null;
}

/** “Toplam iş”, “İşçilik”, “Müşterilerden” */
const WORKED = /\bkazanc|^(?:toplam )?(?:is|iscilik)$|^yapilan \w+$|^musteri\w*d[ae]n$/;

/** Nothing that a month has cost comes to more than what it brought. */
const mayBeEarned = (text: string): boolean =>
  WORKED.test(text) || ((isTold(text, ORDINARY.received) || FEE.test(text)) && !isOrdinaryCost(text));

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
