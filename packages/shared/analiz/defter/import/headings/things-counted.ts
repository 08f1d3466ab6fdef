// How many cars came or jars were sold stands among amounts of money, under any heading: the figures tell it.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { holdsAmounts, holdsWholeMeasures } from '../kinds/measures.ts';
import { HOLDS_MEASURES, NO_KIND } from '../kinds/words.ts';
import { isPayroll } from '../payroll/payroll-list.ts';
import { NUMBERED } from './day-columns.ts';
import { datedTable } from './equations.ts';
import { matchColumn } from './layout.ts';
import { relationsIn } from './relations.ts';
import { NEUTRAL, wordsOf } from './side-words.ts';

const FEW = 100;
const MANY = 1000;
/** Prices end in it; nobody sells by fives. */
const ROUND = 5;
/** So many times more is what they brought. */
const LEAST_TIMES = 20;
/** Of how many were sold at which price, other readers make the amount. */
const OF_ONE = /\b(?:fiyat|birim|tane)\w*/;
/** "Damacana Adet" beside "Damacana Tutar" */
const PIECES = /\w adet$/;
/** What a night costs, how many there were. */
const NIGHTLY = /^(?:gece|gun|saat|hafta)lik\b/;
const PRICE = /\b(?:fiyat|birim|tane|ucret|bedel)\w*|^(?:gece|gun|saat|hafta)lik\b/;
/** Of these, other readers make the amount. */
const TAXED = /\b(?:kdv|vergi|matrah|iskonto|indirim|kur|usd|eur|dolar|euro|sayac|endeks|tuketim)\w*|%/;

const amountIn = (cell: Cell): number => readNumber(cell).value?.toNumber() ?? 0;
const isWhole = (cell: Cell): boolean => typeof cell === 'number' || /^\d+$/.test(cellText(cell));
const isWithKurus = (cell: Cell): boolean => /,\d\d\b/.test(cellText(cell));

/** Whether a column counts things: small and uneven numbers beside what these brought. */
function areThings(below: readonly Row[], column: number, money: readonly number[], text: string): boolean {
  const rows = below.filter((row) => amountIn(row[column]) !== 0);
  const numbers = rows.map((row) => amountIn(row[column]));
  const others = money.filter((other) => other !== column);
  const isSmall = rows.every((row, at) =>
    others.some((other) => amountIn(row[other]) >= (numbers[at] ?? 0) * LEAST_TIMES),
  );
  const isUneven = numbers.filter((number) => number % ROUND !== 0).length * 2 > numbers.length;
  if (
    numbers.length < 2 ||
    !isSmall ||
    !rows.every((row) => isWhole(row[column])) ||
    numbers.some((one) => one < 0)
  )
    return false;
  // Whose money is written to the kuruş writes no other money without.
  const isWrittenOtherwise = rows.every((row) => others.some((other) => isWithKurus(row[other])));
  const isUnnamed = wordsOf(text) === NEUTRAL;
  if (numbers.every((number) => number < FEW)) return isUneven || (isWrittenOtherwise && isUnnamed);
  return isUneven && isWrittenOtherwise && isUnnamed && numbers.every((number) => number < MANY);
}

/** So many nights or pieces make a total. */
const MOST_OF_ONE = 366;
const CENT = 0.01;

/** How many of something were sold and what one of them cost, where these make the amount in each row. */
function factorsOf(below: readonly Row[], money: readonly number[], texts: readonly string[]): number[] {
  const rows = below.filter((row) => money.some((column) => amountIn(row[column]) !== 0));
  const isPrice = (price: number, whole: number) => {
    const times = rows.map((row) => amountIn(row[whole]) / amountIn(row[price]));
    return (
      NIGHTLY.test(texts[price] ?? '') &&
      times.every((one) => Number.isInteger(one) && one > 0 && one <= MOST_OF_ONE) &&
      times.some((one) => one > 1)
    );
  };
  const makes = (count: number, price: number, whole: number) =>
    [count, price].some((column) => PRICE.test(texts[column] ?? '')) &&
    rows.some((row) => amountIn(row[count]) > 1 && amountIn(row[price]) > 1) &&
    rows.every((row) => Math.abs(amountIn(row[count]) * amountIn(row[price]) - amountIn(row[whole])) <= CENT);
  if (rows.length < 2 || texts.some((text) => TAXED.test(text))) return [];
  for (const whole of money) {
    const others = money.filter((column) => column !== whole);
    const price = others.find((column) => isPrice(column, whole));
    const pair = others.flatMap((count) =>
      others.flatMap((one) => (count < one && makes(count, one, whole) ? [[count, one]] : [])),
    );
    const [factors = price === undefined ? [] : [price]] = pair;
    if (factors.length) return factors;
  }
  return [];
}

/** They are no money, whatever the readers of headings would take them for. */
export function withThingsCounted(sheet: SheetData): SheetData {
  const { headerRow, texts, below, day } = datedTable(sheet);
  if (headerRow < 0 || isPayroll(sheet.rows)) return sheet;
  const money = texts.flatMap((text, column) =>
    text && column !== day && holdsAmounts(below, column) ? [column] : [],
  );
  const isOpen = (text: string) =>
    ![NUMBERED, HOLDS_MEASURES, NO_KIND].some((known) => known.test(text)) && !matchColumn(text, false);
  const factors = factorsOf(below, money, texts);
  // Where nothing else tells the amount, other readers make it of them.
  const isOfOne = !factors.length && texts.some((text) => OF_ONE.test(text));
  const found = money.filter((column) => {
    const text = texts[column] ?? '';
    // Of what is known as a measure, other columns tell more.
    const isKnown = !isOpen(text) || holdsWholeMeasures(below, column, text);
    return !isOfOne && (PIECES.test(text) || (!isKnown && areThings(below, column, money, text)));
  });
  // What makes an amount with others is one.
  const summed = found.length ? relationsIn({ below, money }).flat(2) : [];
  const things = [...factors, ...found.filter((column) => !summed.includes(column))];
  // What they are called tells more of the row.
  return things.length
    ? {
        ...sheet,
        rows: sheet.rows.map((row, at) =>
          at > headerRow ? row.map((cell, column) => (things.includes(column) ? null : cell)) : row,
        ),
      }
    : sheet;
}
