// Totals of months: in a row each, or in a column each on one page for the year.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { BOOK_IMPORT_DETECTION, layoutOf, matchColumn } from '../headings/layout.ts';
import { numberIn, withColumns } from '../kinds/kind-column.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { namesHiredThing } from '../owed/rents-let.ts';
import { monthsEnd } from './month-ends.ts';

const IS_MONTH = new RegExp(`^(${FOLDED_MONTH_NAMES.join('|')})(?: (20\\d\\d))?$`);

/** Where each month has a column, and the row of their names; -1 where days tell when. */
export function monthColumns(rows: readonly Row[]): { headerRow: number; months: readonly number[] } {
  const monthsIn = (row: Row) =>
    row.flatMap((cell, column) => (IS_MONTH.test(normalizeImportText(cell)) ? [column] : []));
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => monthsIn(row).length > 1);
  const headings = rows[headerRow] ?? [];
  const { date } = layoutOf(headings, headerRow).mapping;
  // Beside months "Gün" numbers their days.
  const isDated = date !== undefined && normalizeImportText(headings[date]) !== 'gun';
  return { headerRow: isDated ? -1 : headerRow, months: monthsIn(headings) };
}

const COST_OF = / (?:gideri|giderleri|masrafi|masraflari)$/;

/** Dues and bills are kept on one page a year, a column for each month: as a row for each that is filled. */
export function withMonthsStacked(
  sheet: SheetData,
  period: { startDate: string; endDate: string },
): SheetData {
  const { rows } = sheet;
  const { headerRow, months } = monthColumns(rows);
  const headings = rows[headerRow] ?? [];
  if (headerRow < 0) return sheet;
  const [first = 0] = months;
  const before = Array.from({ length: first }, (_, column) => column);
  const headed = before.filter((column) => cellText(headings[column]));
  const named = headed.length ? headed : before;
  const isPayer = (column: number) =>
    matchColumn(normalizeImportText(headings[column]), true) === 'counterparty';
  const payer = named.some((column) => namesHiredThing(headings[column])) ? undefined : named.find(isPayer);
  const below = rows.slice(headerRow + 1);
  // "Toplam gider" may as well be an entry, but for its sums.
  const isTotal = (row: Row) => {
    const above = below.slice(0, below.indexOf(row)).filter((one) => !one.some(namesTotal));
    const isSumOfRows = (some: readonly Row[]) =>
      months.every((column) =>
        some
          .reduce((sum, one) => sum.plus(numberIn(one[column]) ?? ZERO), ZERO)
          .eq(numberIn(row[column]) ?? ZERO),
      );
    return (
      row.some(namesTotal) ||
      (row.some((cell) => normalizeImportText(cell).includes('toplam')) &&
        above.some((_, from) => from < above.length - 1 && isSumOfRows(above.slice(from))))
    );
  };
  const entries = below.filter((row) => !isTotal(row));
  // "Tamirat gideri" below the tenants was paid; "Can Gider" is one of them.
  const isCost = (row: Row) => named.some((column) => COST_OF.test(normalizeImportText(row[column])));
  const tellsCost = entries.some(isCost) && !entries.every(isCost);
  return {
    ...sheet,
    rows: [
      ...rows.slice(0, headerRow),
      ['Tarih', 'Açıklama', 'Tutar', ...(tellsCost ? ['Kayıt türü'] : []), headings[payer ?? -1]],
      ...months.flatMap((column) =>
        entries.flatMap((row) => {
          const name = named
            .map((one) => cellText(row[one]))
            .filter(Boolean)
            .join(' ');
          const amount = row[column];
          return !cellText(amount) || numberIn(amount)?.isZero() || !name
            ? []
            : [
                [
                  monthsEnd(headings[column], period),
                  `${name} · ${cellText(headings[column])}`,
                  amount,
                  ...(tellsCost ? [isCost(row) ? 'Gider' : null] : []),
                  row[payer ?? -1],
                ],
              ];
        }),
      ),
    ],
  };
}

/** Adds the days on which the totals of months are recorded. */
export function withMonthEnds(sheet: SheetData, period: { startDate: string; endDate: string }): SheetData {
  const head = sheet.rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows);
  const headerRow = head.findIndex((row) => {
    const texts = row.map(cellText).filter(Boolean);
    // "Dönem: | Ekim 2026" and "Ay | 10" tell the month of the whole list; "10" beside others may be a rate.
    const isNamed = (text: string) =>
      (/\p{L}{3}|20\d\d/u.test(text) || (texts.length === 2 && /^\d+$/.test(text))) &&
      readDate(monthsEnd(text, period)) !== null;
    return (
      texts.length > 1 &&
      texts.some((text) => OF_MONTH.test(normalizeImportText(text))) &&
      !texts.some(isNamed)
    );
  });
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  if (headerRow < 0 || layoutOf(headings, headerRow).mapping.date !== undefined) return sheet;
  const column = headings.findIndex((heading) => OF_MONTH.test(heading));
  const year = headings.indexOf('yil');
  const monthIn = (row: Row): Cell =>
    year < 0 || /\d{4}/.test(cellText(row[column]))
      ? row[column]
      : `${cellText(row[year])} ${cellText(row[column])}`;
  return withColumns(sheet, headerRow, [
    { heading: 'Tarih', cellOf: (row) => monthsEnd(monthIn(row), period) },
  ]);
}
