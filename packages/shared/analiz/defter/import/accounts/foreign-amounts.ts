// The book is kept in lira: of amounts that a list tells in another currency as well, those in lira count.
import {
  columnCurrencies,
  currencyOfHeading,
  headingWithoutCurrency,
  isConverted,
  isRate,
} from '../../../../kur/heading-currency.ts';
import { D, type Decimal, HUNDRED } from '../../../../money/decimal.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import {
  currencyCalled,
  currencyColumn,
  foreignCurrencyIn,
  MAY_BE_NAME,
} from '../../../../sheets/money-cell.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';
import { datedHeadingsOf, detectBookImportLayout, layoutOf } from '../headings/layout.ts';
import { kindColumns } from '../kinds/kind-columns.ts';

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
  const isForeign = (column: number) =>
    !rates.includes(column) && (currencyOfHeading(cellText(headings[column])) ?? 'TRY') !== 'TRY';
  return [...headings.keys()].filter(
    (column) =>
      isForeign(column) &&
      !headings.some((_, into) => !isForeign(into) && isInLira(rows, column, into, rates)),
  );
}

/** Names the column of currencies, and leaves out amounts in another one that stand in lira, too. */
export function withLiraAmounts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  // Nothing else may be known of headings such as "USD tutar, Kur, TL karşılığı".
  const { headerRow } = detectBookImportLayout(rows) ?? { headerRow: datedHeadingsOf(rows) };
  if (headerRow < 0) return sheet;
  const { mapping } = layoutOf(rows[headerRow] ?? [], headerRow);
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
    const isAmount = field === 'amount' || (!field && ofForeign.length === 1);
    if (isAmount && left.amount === undefined) headings[own] = 'Tutar';
  }
  return headings.some((heading, column) => heading !== rows[headerRow]?.[column])
    ? { ...sheet, rows: rows.with(headerRow, headings) }
    : sheet;
}

const HALF_KURUS = 0.005;

/** Whether an amount is some cents times a rate. */
const isOfCents = (value: Decimal, rate: Decimal): boolean =>
  value.div(rate).toDecimalPlaces(2).times(rate).minus(value).abs().lte(HALF_KURUS);

/** 100 of 1.200,00 and 0,1 of 52.687,50 */
function unitOf(value: Decimal): Decimal {
  const [, zeros = ''] = /(0*)$/.exec(value.abs().times(HUNDRED).toFixed(0)) ?? [];
  return D(`1e${zeros.length - 2}`);
}

const COMPARED = 20;
/** Whether hardly any other amount that is as round would be: of a rate such as 50,00 any round one is. */
function isNoChance(value: Decimal, rate: Decimal): boolean {
  const others = Array.from({ length: COMPARED }, (_, at) => value.plus(unitOf(value).times(at + 1)));
  return others.filter((other) => isOfCents(other, rate)).length < 2;
}

/**
 * Whether most amounts in another currency stand in lira already: such an amount is some cents times the rate beside it, as hardly
 * any other is. One alone may have come to it by chance and proves it only where the cents are the rounder sum; of a short rate all
 * have to.
 */
function inLiraAlready(rows: readonly Row[], amount = -1, rate = -1, currency = -1) {
  const told = rows.flatMap((row) => {
    const [value, price] = [amount, rate].map((column) => readNumber(row[column] ?? null).value);
    const isForeign = (currencyCalled(cellText(row[currency])) ?? 'TRY') !== 'TRY';
    return isForeign && value?.isZero() === false && price?.gte(LEAST_RATE) ? [{ value, price }] : [];
  });
  const isShort = ({ price }: (typeof told)[number]) => price.decimalPlaces() <= 2;
  const [fitting, others] = [true, false].map((isSo) =>
    told.filter(
      (one) =>
        (isOfCents(one.value, one.price) && (!isShort(one) || isNoChance(one.value, one.price))) === isSo,
    ),
  ) as [typeof told, typeof told];
  const isRounder = ({ value, price }: (typeof told)[number]) =>
    unitOf(value.div(price).toDecimalPlaces(2)).gt(unitOf(value));
  const isProven = told.length > 1 || told.every(isRounder);
  return {
    isSo: fitting.length * 2 > told.length && !others.some(isShort) && (isProven || !told.some(isShort)),
    isProven,
  };
}

/** Names lira as the currency of all rows, where that is proven: otherwise its user is asked for those in another one. */
const withLiraNamed = (
  sheet: SheetData,
  headerRow: number,
  currency: number,
  isProven: boolean,
): SheetData =>
  isProven
    ? {
        ...sheet,
        rows: sheet.rows.map((row, at) =>
          at > headerRow && currencyCalled(cellText(row[currency])) ? row.with(currency, 'TRY') : row,
        ),
      }
    : sheet;

/** "400,00; EUR; 50,00": each row names the currency of its only amount, and its rate. */
function withOwnRates(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const { amount, currency, vat, withholding } = layoutOf(headings, headerRow).mapping;
  const [rate, another] = ratesIn(headings);
  const isOnly = [vat, withholding, another].every((column) => column === undefined);
  if (amount === undefined || currency === undefined || rate === undefined || !isOnly) return sheet;
  if (currencyOfHeading(cellText(headings[amount])) === 'TRY') return sheet;
  const { isSo, isProven } = inLiraAlready(rows.slice(headerRow + 1), amount, rate, currency);
  if (isSo) return withLiraNamed(sheet, headerRow, currency, isProven);
  const inLira = (row: Row): Row => {
    const [value, price] = [amount, rate].map((column) => readNumber(row[column] ?? null).value);
    const isForeign = (currencyCalled(cellText(row[currency])) ?? 'TRY') !== 'TRY';
    return isForeign && value && price?.gte(LEAST_RATE)
      ? row.with(amount, value.times(price).toDecimalPlaces(2).toNumber()).with(currency, 'TRY')
      : row;
  };
  return { ...sheet, rows: rows.map((row, at) => (at > headerRow ? inLira(row) : row)) };
}

/**
 * Invoices in several currencies, each with its VAT: those in another one are turned into lira by the rate of their row, which
 * stands there or follows from their total in lira.
 */
export function withInvoicesInLira(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], cellText);
  const { date, amount, currency, vat, vatRate, documentNo } = layoutOf(headings, headerRow).mapping;
  const below = rows.slice(headerRow + 1);
  const rates = ratesIn(headings);
  const isLira = (column: number) => currencyOfHeading(headings[column] ?? '') === 'TRY';
  const amounts = headings.flatMap((heading, column) =>
    heading &&
    ![date, currency, vatRate, documentNo, ...rates].includes(column) &&
    below.some((row) => numberIn(row, column))
      ? [column]
      : [],
  );
  const [whole, another] = amounts.filter(isLira);
  if (currency === undefined || vat === undefined || isLira(vat) || another !== undefined) return sheet;
  const { isSo, isProven } = inLiraAlready(below, amount, rates[0], currency);
  if (isSo) return withLiraNamed(sheet, headerRow, currency, isProven);
  const nameOf = (column: number) => headingWithoutCurrency(headings[column] ?? '');
  const same = amounts.find(
    (column) => whole !== undefined && column !== whole && nameOf(column) === nameOf(whole),
  );
  const rateIn = (row: Row): Decimal | null => {
    const valueIn = (column = -1) => readNumber(row[column] ?? null).value;
    const [told, other] = [valueIn(whole), valueIn(same)];
    // Where both totals are the same they are in lira.
    if (told && other?.eq(told)) return null;
    const price = rates.length === 1 ? valueIn(rates[0]) : null;
    const rate = price ?? (told && other?.isZero() === false ? told.div(other) : null);
    return rate?.gte(LEAST_RATE) ? rate : null;
  };
  const inLira = (row: Row): Row => {
    const isForeign = (currencyCalled(cellText(row[currency])) ?? 'TRY') !== 'TRY';
    const rate = isForeign ? rateIn(row) : null;
    if (!rate) return row;
    return row.map((cell, column) => {
      const value = amounts.includes(column) && column !== whole ? readNumber(cell).value : null;
      if (column === currency) return 'TRY';
      return value ? value.times(rate).toDecimalPlaces(2).toNumber() : cell;
    });
  };
  const turned = below.map(inLira);
  if (turned.every((row, at) => row === below[at])) return sheet;
  // The total in lira tells no more than the other one does now.
  const isTold =
    same !== undefined && turned.every((row) => numberIn(row, same) === numberIn(row, whole ?? -1));
  const named = headings.map((heading, column) => (isTold && column === whole ? null : heading));
  return { ...sheet, rows: [...rows.slice(0, headerRow), named, ...turned] };
}

/** Turns amounts in another currency that stand in lira nowhere into lira by the rate beside them; others tell theirs. */
export function withRatesApplied(given: SheetData): SheetData {
  const sheet = withOwnRates(given);
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const foreign = foreignColumns(headings, below);
  const { amount } = layoutOf(headings, headerRow).mapping;
  const isInLiraBeside =
    amount === undefined ? kindColumns(rows, headerRow).length : !foreign.includes(amount);
  if (!foreign.length || isInLiraBeside) return sheet;
  const [rate = -1, another] = ratesIn(headings);
  const inLira = (row: Row, column: number): Cell => {
    const value = readNumber(row[column]).value;
    const price = another === undefined ? readNumber(row[rate]).value : null;
    if (!value) return row[column];
    return price?.gte(LEAST_RATE)
      ? value.times(price).toDecimalPlaces(2).toNumber()
      : `${cellText(row[column])} ${currencyOfHeading(cellText(headings[column]))}`;
  };
  const named = headings.map((heading, column) =>
    foreign.includes(column)
      ? headingWithoutCurrency(cellText(heading)).replace(/^(?:tutari)?$/, 'Tutar')
      : heading,
  );
  const converted = below.map((row) =>
    row.map((cell, column) => (foreign.includes(column) ? inLira(row, column) : cell)),
  );
  return { ...sheet, rows: [...rows.slice(0, headerRow), named, ...converted] };
}

/** A rate moves so little between an invoice and its payment. */
const MOST_APART = 0.25;
/** A rate may be printed with two digits. */
const MOST_ROUNDED = 0.002;
const OF_PAYMENT = /\b(?:tahsil|odeme|banka|gelis|bozdurma)/;

/** What amounts in another currency come to by the rate beside them, where that isn't the lira that were read. */
export function otherwiseConverted(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly { rowNo: number; amountMinor: number; vatMinor: number }[],
  countsPaid: boolean,
): { rate: string; readMinor: number; convertedMinor: number } | null {
  const headings = rows[headerRow] ?? [];
  const all = ratesIn(headings);
  // Who sells on credit has earned what his invoice says.
  const ofInvoices = all.filter((column) => !OF_PAYMENT.test(foldText(cellText(headings[column]))));
  const rates = countsPaid || !ofInvoices.length ? all : ofInvoices;
  if (!rates.length) return null;
  const counted = [...Map.groupBy(entries, ({ rowNo }) => rowNo)].flatMap(([rowNo, [entry, another]]) =>
    entry && !another ? [{ row: rows[rowNo - 1] ?? [], entry }] : [],
  );
  const found = headings.flatMap((_, from) =>
    rates.flatMap((rate) => {
      // Gold has a rate, too, and its work is paid besides.
      if (all.includes(from) || /\b(?:gr|gram|has|kg|adet)/.test(foldText(cellText(headings[from]))))
        return [];
      const told = counted.flatMap(({ row, entry }) => {
        const price = numberIn(row, rate);
        const convertedMinor = Math.round(numberIn(row, from) * price * 100);
        return price >= LEAST_RATE && convertedMinor ? [{ entry, convertedMinor }] : [];
      });
      const isNear = told.every(
        ({ entry, convertedMinor }) =>
          Math.abs(convertedMinor / Math.abs(entry.amountMinor) - 1) <= MOST_APART,
      );
      return told.length && isNear ? [{ rate, told }] : [];
    }),
  );
  const isOther = ({ entry, convertedMinor }: (typeof found)[number]['told'][number]) =>
    [entry.amountMinor, entry.amountMinor + entry.vatMinor].every(
      (read) => Math.abs(Math.abs(read) - convertedMinor) > Math.abs(read) * MOST_ROUNDED,
    );
  const [first] = found;
  if (!first || found.some(({ told }) => !told.some(isOther))) return null;
  const others = first.told.filter(isOther);
  return {
    rate: cellText(headings[first.rate]),
    readMinor: others.reduce((sum, { entry }) => sum + entry.amountMinor, 0),
    convertedMinor: others.reduce((sum, { convertedMinor }) => sum + convertedMinor, 0),
  };
}
