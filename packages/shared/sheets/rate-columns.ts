// Lists of invoices may give each VAT rate a column of its own: "Matrah %10", "KDV %10", "KDV %20".
import { D, type Decimal, HUNDRED } from '../money/decimal.ts';
import { normalizeImportText, readNumber } from './list-cells.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from './sheet.ts';
import { VAT_RATES } from './vat-rates.ts';

/** "1 No.lu KDV" is that of a tax return. */
const RATE = `(0|${VAT_RATES.join('|')})`;
const OF_RATE = new RegExp(`(?<!\\d)${RATE}(?!\\d| ?(no|nolu|numarali)\\b)`);
const HEADER_SEARCH_ROWS = 40;
/** A title may speak of a rate, too. */
const FEWEST_HEADINGS = 3;

/** What a heading speaks of, and whether for one rate only. */
function vatHeading(cell: Cell): { what: 'base' | 'vat'; isOfRate: boolean } | null {
  const text = normalizeImportText(cell);
  if (/tevkif|stopaj|iade|indirim|iskonto|haric|dahil|oran|odenecek|beyan|kdv ?(?:siz|li\b)/.test(text))
    return null;
  const [, percent] = OF_RATE.exec(text) ?? [];
  const isOfRate = percent !== undefined;
  if (text.includes('matrah')) return { what: 'base', isOfRate };
  // Of "KDV 0 Satış" there is no VAT: it is what was sold.
  if (percent === '0') return null;
  return text.includes('kdv') && (isOfRate || !text.includes('%')) ? { what: 'vat', isOfRate } : null;
}

export const isOfOneRate = (heading: Cell): boolean => vatHeading(heading)?.isOfRate === true;

/** The columns of one rate each. */
export const rateColumns = (headings: Row) =>
  headings.flatMap((cell, column) => {
    const heading = vatHeading(cell);
    const [, percent] = OF_RATE.exec(normalizeImportText(cell)) ?? [];
    return heading?.isOfRate && percent
      ? [{ column, what: heading.what, rate: D(percent).div(HUNDRED) }]
      : [];
  });

/** The sum of some cells; one that can't be read stands for them. */
function sumOf(cells: readonly Cell[]): Cell {
  let sum: Decimal | null = null;
  for (const cell of cells) {
    const { value, error } = readNumber(cell);
    if (error) return cell;
    if (value) sum = (sum ?? D(0)).plus(value);
  }
  return sum?.toNumber();
}

/** "%20", "KDV %10", "1" */
const RATE_ALONE = new RegExp(`^(kdv )?%? ?${RATE} ?%?( kdv)?$`);
const isRateAlone = (cell: Cell) => RATE_ALONE.test(normalizeImportText(cell));
const isAmount = (cell: Cell) =>
  !isRateAlone(cell) && /matrah|kdv|tutar|vergi/.test(normalizeImportText(cell));

/** Joins headings in two rows where one of them names the rates, and the other what there is of each. */
function withRateHeadings(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const at = rows.slice(0, HEADER_SEARCH_ROWS).findIndex((above, index) => {
    const below = (rows[index + 1] ?? []).filter(cellText);
    return (
      [above, below].some((row) => row.filter(isRateAlone).length > 1) &&
      below.some((cell) => above.some(isAmount) || isAmount(cell)) &&
      below.every((cell) => isRateAlone(cell) || isAmount(cell))
    );
  });
  if (at < 0) return sheet;
  const [above, below] = [rows[at] ?? [], rows[at + 1] ?? []];
  let group = '';
  const joined = Array.from({ length: Math.max(above.length, below.length) }, (_, column): Cell => {
    group = cellText(above[column]) || group;
    return cellText(below[column]) ? `${group} ${cellText(below[column])}` : above[column];
  });
  return { ...sheet, rows: rows.with(at, []).with(at + 1, joined) };
}

/** Adds what a list has by rates only: its bases and its VAT as a column each. */
export function withRateSums(list: SheetData): SheetData {
  const sheet = withRateHeadings(list);
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, HEADER_SEARCH_ROWS)
    .findIndex((row) => row.filter(cellText).length >= FEWEST_HEADINGS && row.some(isOfOneRate));
  if (headerRow < 0) return sheet;
  const headings = Array.from(rows[headerRow] ?? [], vatHeading);
  const added = (['base', 'vat'] as const).flatMap((what) => {
    const own = headings.flatMap((heading, column) =>
      heading?.what === what ? [{ ...heading, column }] : [],
    );
    const columns = own.map(({ column }) => column);
    return own.length && own.every(({ isOfRate }) => isOfRate)
      ? [{ heading: what === 'base' ? 'Matrah' : 'KDV tutarı', columns }]
      : [];
  });
  if (!added.length) return sheet;
  const width = widthOf(rows.slice(headerRow));
  const widened = (row: Row, at: number): Row =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          ...added.map(({ heading, columns }) =>
            at === headerRow ? heading : sumOf(columns.map((column) => row[column])),
          ),
        ];
  return { ...sheet, rows: rows.map(widened) };
}
