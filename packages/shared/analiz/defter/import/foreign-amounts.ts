// The book is kept in lira: of amounts that a list tells in another currency as well, those in lira count.
import {
  columnCurrencies,
  currencyOfHeading,
  headingWithoutCurrency,
  isConverted,
  isRate,
} from '../../../kur/heading-currency.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { readNumber } from '../../../sheets/list-cells.ts';
import {
  currencyCalled,
  currencyColumn,
  foreignCurrencyIn,
  MAY_BE_NAME,
} from '../../../sheets/money-cell.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { foldText } from '../../../text/folding.ts';
import { detectBookImportLayout, layoutOf } from './layout.ts';

const AMOUNT_NAMED = /(?:([\p{L}$€£]+) ?)?(?<![\d.,])(\d[\d.,]*)(?: ?([\p{L}$€£]+)(?: (\p{L}+))?)?/gu;

/** The currency that a row's text names beside the very amount: "Turist $100". */
export function currencyToldOf(row: Row, amount: Decimal): string | null {
  for (const cell of row)
    for (const [, before, digits = '', behind, next] of typeof cell === 'string'
      ? cell.matchAll(AMOUNT_NAMED)
      : []) {
      // "Bağdat Cad 1500"
      const sign = before && !foldText(before).match(MAY_BE_NAME) ? before : null;
      const named = [sign, behind, next && `${behind} ${next}`].map(currencyCalled).find(Boolean);
      if (named && readNumber(digits.replace(/[.,]$/, '')).value?.eq(amount.abs())) return named;
    }
  return null;
}

const numberIn = (row: Row, column: number): number =>
  readNumber(row[column] ?? null)
    .value?.abs()
    .toNumber() ?? 0;

/** No currency in which invoices are written is worth less. */
const LEAST_RATE = 5;
/** Within a year the lira's rate moves less. */
const MOST_MOVED = 2;

/** Whether one column is another in lira: by a rate that stands beside them, or by one that stays about the same. */
function isInLira(rows: readonly Row[], from: number, into: number, rates: readonly number[]): boolean {
  const found = rows.flatMap((row) => {
    const amount = numberIn(row, from);
    return amount ? [numberIn(row, into) / amount] : [];
  });
  const isSteady =
    found.length > 1 &&
    Math.min(...found) >= LEAST_RATE &&
    Math.max(...found) <= MOST_MOVED * Math.min(...found);
  return isSteady || rates.some((rate) => found.length > 0 && isConverted(rows, from, rate, into));
}

const ratesIn = (headings: Row): number[] =>
  headings.flatMap((heading, column) => (isRate(cellText(heading)) ? [column] : []));

/** The columns in another currency whose amounts stand in no column in lira. */
export function foreignColumns(headings: Row, rows: readonly Row[]): number[] {
  const rates = ratesIn(headings);
  return headings.flatMap((heading, column) =>
    (currencyOfHeading(cellText(heading)) ?? 'TRY') !== 'TRY' &&
    !headings.some((_, into) => into !== column && isInLira(rows, column, into, rates))
      ? [column]
      : [],
  );
}

/** Names the column of currencies, and leaves out amounts in another one that stand in lira, too. */
export function withLiraAmounts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const found = detectBookImportLayout(rows);
  if (!found) return sheet;
  const { headerRow, mapping } = found;
  const below = rows.slice(headerRow + 1);
  const headings = [...(rows[headerRow] ?? [])];
  if (mapping.currency === undefined) {
    const named = currencyColumn(below, mapping);
    if (named !== undefined) headings[named] = 'Para birimi';
  }
  const filled = headings.flatMap((heading, column) =>
    cellText(heading) && column !== mapping.date && below.some((row) => numberIn(row, column))
      ? [column]
      : [],
  );
  const rates = ratesIn(headings);
  const amounts = filled.filter((column) => !rates.includes(column));
  const currencies = columnCurrencies(headings, amounts, below);
  const isForeign = (column: number) =>
    (currencies.get(column) ?? 'TRY') !== 'TRY' ||
    below.some((row) => foreignCurrencyIn(row[column] ?? null));
  const nameOf = (column: number) => headingWithoutCurrency(cellText(headings[column]));
  const ofForeign = amounts.filter(isForeign);
  const inLira = amounts.filter((column) => !isForeign(column));
  for (const column of ofForeign) {
    const converted = inLira.filter((into) => isInLira(below, column, into, rates));
    const own =
      converted.find((into) => nameOf(into) === nameOf(column)) ??
      converted.find((into) => rates.some((rate) => isConverted(below, column, rate, into))) ??
      converted.find((into) => currencyOfHeading(cellText(headings[into])) === 'TRY');
    if (own === undefined) continue;
    const field = Object.entries(mapping).find(([, at]) => at === column)?.[0];
    headings[column] = null;
    const left = layoutOf(headings, headerRow).mapping;
    if (field === 'amount' && left.amount === undefined) headings[own] = 'Tutar';
  }
  return headings.some((heading, column) => heading !== rows[headerRow]?.[column])
    ? { ...sheet, rows: rows.with(headerRow, headings) }
    : sheet;
}
