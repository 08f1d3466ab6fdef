// A list in which an employer writes down what his staff has earned and what of it they already have: “Usta;Maaş;Verilen;Kalan”. Its
// amounts stand to each other as the columns of an account do, whatever these are called, and only what was earned is a cost.
import { decimalToMinor } from '../../../../money/minor.ts';
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { isSpentNamed, TURNOVER } from '../headings/day-columns.ts';
import { BOOK_IMPORT_DETECTION, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { OF_MONTH, OPENING, PAYS_FOR_IT, WORKER } from '../kinds/words.ts';
import { GOT, WORKS_FOR } from '../trades/own-wages.ts';
import { dayWagesIn } from './day-wages.ts';
import { toldBelow } from './foot.ts';
import { WITHIN_WAGE } from './names.ts';
import { KEPT, missedReader, paidWageIn, UNEARNED } from './paid-wages.ts';
import { areSame, type Kurus, payrollIn, sumsOf } from './payroll-list.ts';
import { grossOf, LEAST_OF_NET, LEFT_OF_GROSS, MOST_OF_NET, ROUNDED } from './premium-rates.ts';
import { LEAST_WAGE, provenNames } from './proven-columns.ts';
import { subsetsOf } from './subsets.ts';
import {
  COST,
  EMPLOYERS,
  EXEMPT,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_STAMP,
  PERSON,
  PREMIUM,
  STAFF,
  spelt,
} from './words.ts';

/** Nobody but staff gets one. */
const SALARY = /\b(?:maas|yevmiye|gundelik)/;
/** Beside a driver or a waiter it tells what he got, and not what he took. */
const OF_WORKER = /\b(?:maas|yevmiye|gundelik|haftalik|haftalig|aylik|avans|hakedis|alaca|hafta)/;
/** What others tell of a payroll that its program printed. */
const PRINTED = [
  GROSS_WAGE,
  COST,
  EMPLOYERS,
  EXEMPT,
  LOWERS_PREMIUM,
  /\bisci (?:pay|s[gs]k|prim)|\b(?:s[gs]k|issizlik|prim\w*) (?:\w+ )?isci\b|\b(?:matrah|kdv)/,
];
/** Whom they work for, or what they did for him. */
const OF_WORK =
  /^(?:islem|hizmet|yapilan|is|sefer|urun|plaka|arac|guzergah|nereden|nereye|yukleme|bosaltma|yuk|firma|cari)\b/;
/** What an advance leaves for who has earned a wage; a customer owes a "Kalan". */
const HANDED_OUT = /^(?:net odenen|ele gecen|eline gecen)\b/;
const TAXES = /^(?:muhtasar|vergi)\w*$/;
const INSURANCE = /\b(?:sigorta|prim)/;
const PAID =
  /\b(?:avans|verilen|verdi|verildi|aldi|alinan|alindi|cek(?:ti|ilen)|yat(?:an|ti|iril)|oden|odedi|odeme|gonder|elden|elde|banka|nakit|havale|eft|hesab|kalan|kaldi|bakiye|borc)/;
/** All that somebody got; an advance stands in his wage once more. */
const GIVEN = /^(?:verilen|verdi\w*|aldi\w*|alinan)$/;
/** Paid on top of a wage. */
const BESIDE = /\b(?:mesai|prim|ikramiye|yol|yemek|bahsis|harclik|yardim|tazminat|ek|fazla|bonus)\b/;
const MOST_DAYS = 31_00;
const MOST_HOURS = 400_00;
const MOST_COLUMNS = 8;
const EARNED_SO = /\b(?:maas|ucret|aylik|haftalik|yevmiye|gundelik|hakedis|kazanc|alacag|net|tutar)/;
const NET = 'Net maaş';

interface OwnList {
  headerRow: number;
  people: number;
  /** What was earned: one column, or several that make it. */
  earned: readonly number[];
  premiums: readonly number[];
  taxes: readonly number[];
  /** What tells nothing more. */
  within: readonly number[];
  /** What may be anything else than income. */
  open: readonly number[];
  /** What was taken off the wages because nobody has earned it. */
  off: readonly number[];
}

interface Figures {
  texts: readonly string[];
  below: readonly Row[];
  valuesIn(column: number): Kurus;
}

const sumOf = (values: Kurus): number => values.reduce((sum, value) => sum + value, 0);

const isName = (cell: Cell | undefined): boolean =>
  /\p{L}{2}/u.test(cellText(cell)) && !readNumber(cell ?? null).value && !readDate(cell ?? null);

/** The column that names whom each row pays; −1 without one. */
function workersIn(texts: readonly string[], below: readonly Row[]): number {
  const isSalary = texts.some((text) => SALARY.test(text));
  // Who is paid each week stands there as often.
  const isOften = texts.some((text) => OF_WORKER.test(text));
  const holdsNames = (column: number) => {
    const names = below.map((row) => cellText(row[column]));
    const isMonth = OF_MONTH.test(texts[column] ?? '');
    const areNames = !isMonth && below.every((row) => isName(row[column]));
    return areNames && (isOften || new Set(names).size === names.length);
  };
  const named = [...texts.keys()].filter((column) => texts[column] && holdsNames(column));
  const isCalledSo = (column: number) => [PERSON, WORKER].some((name) => name.test(texts[column] ?? ''));
  return named.find(isCalledSo) ?? (isSalary ? named[0] : undefined) ?? -1;
}

/** Days or hours and what one of them is paid, where some column has their product. */
function countedIn({ below, valuesIn }: Figures, columns: readonly number[]): readonly number[] {
  const pairs = columns.flatMap((count, at) => columns.slice(at + 1).map((price) => [count, price] as const));
  const productOf = ([count, price]: readonly [number, number]): Kurus =>
    valuesIn(count).map((value, row) => (value * (valuesIn(price)[row] ?? 0)) / 100);
  const ways = pairs.flatMap((one, at) => [
    [one],
    ...pairs
      .slice(at + 1)
      .flatMap((other) => (other.some((column) => one.includes(column)) ? [] : [[one, other]])),
  ]);
  const found = ways.find((way) => {
    const products = way.map(productOf);
    return columns.some(
      (whole) =>
        !way.flat().includes(whole) &&
        sumOf(valuesIn(whole)) >= LEAST_WAGE &&
        products.every((product) => product.some(Boolean)) &&
        way.flat().every((column) => valuesIn(column).some((value) => value > 100)) &&
        below.every((_, row) => {
          const sum = products.reduce((all, product) => all + (product[row] ?? 0), 0);
          // The price of a day is a rounded one.
          return Math.abs(sum - (valuesIn(whole)[row] ?? 0)) <= MOST_DAYS / 100;
        }),
    );
  });
  return found?.flat() ?? [];
}

/** Whether amounts may be what both sides pay for what is left of wages. */
const arePremiums = (premiums: Kurus, wages: Kurus): boolean =>
  premiums.some(Boolean) &&
  premiums.every((premium, row) => {
    const part = premium / (wages[row] || 1);
    return !premium || (part >= LEAST_OF_NET && part <= MOST_OF_NET);
  });

interface Account {
  earned: readonly number[];
  within: readonly number[];
}

/**
 * What was earned, and what only tells how it came together or was paid: in each row they come to the same. Of one worker several sums
 * may do so by chance, of which those of payments alone are meant.
 */
function accountIn(figures: Figures, columns: readonly number[]): Account | null {
  const { texts, below, valuesIn } = figures;
  const sumIn = (some: readonly number[], row: number) =>
    some.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0);
  const isSame = (some: readonly number[], others: readonly number[]) =>
    below.every((_, row) => Math.abs(sumIn(some, row) - sumIn(others, row)) <= ROUNDED);
  const isPaid = (column: number) => [PAID, KEPT, UNEARNED].some((one) => one.test(texts[column] ?? ''));
  const ways = subsetsOf(columns).filter((some) => some.length > 0);
  const found = ways.flatMap((earned) =>
    ways.flatMap((parts) => {
      const isPure = parts.every(isPaid) && !earned.some(isPaid);
      return parts.length > 1 &&
        (earned.length === 1 || isPure) &&
        !parts.some((column) => earned.includes(column)) &&
        isSame(earned, parts)
        ? [{ earned, parts, isPure }]
        : [];
    }),
  );
  const [best] = found.toSorted(
    (a, b) =>
      Number(b.isPure) - Number(a.isPure) ||
      a.earned.length - b.earned.length ||
      sumIn(b.earned, 0) - sumIn(a.earned, 0) ||
      b.parts.length - a.parts.length,
  );
  if (!best) return null;
  const parts = found.filter((one) => String(one.earned) === String(best.earned)).flatMap((one) => one.parts);
  const opened = best.earned.filter((column) => OPENING.test(texts[column] ?? ''));
  return {
    earned: best.earned.filter((column) => !opened.includes(column)),
    within: [...new Set([...parts, ...opened])],
  };
}

/** Where nothing adds up, a wage is called so and what was paid of it is no more; weeks or ways of payment alone make it. */
function accountNamed({ texts, below, valuesIn }: Figures, columns: readonly number[]): Account | null {
  const isPaid = (column: number) => [PAID, KEPT, UNEARNED].some((one) => one.test(texts[column] ?? ''));
  const wages = columns.filter((column) => EARNED_SO.test(texts[column] ?? '') && !isPaid(column));
  const paid = columns.filter(isPaid);
  const kindOf = (column: number) => (texts[column] ?? '').replace(/\d+/g, '').trim();
  const areAlike = new Set(columns.map(kindOf)).size === 1 || paid.length === columns.length;
  const [wage, another] = wages;
  if (wage === undefined || areAlike)
    return areAlike && columns.length > 1 ? { earned: columns, within: [] } : null;
  if (another !== undefined || !paid.length) return null;
  const isWithin = sumsOf({ below, valuesIn }, paid).every(
    (value, row) => value <= (valuesIn(wage)[row] ?? 0),
  );
  // Who has got his whole wage by one way, and more by another, has earned both.
  const isWhole = paid.some((column) =>
    valuesIn(column).every((value, row) => value === valuesIn(wage)[row]),
  );
  if (isWithin) return { earned: [wage], within: paid };
  return isWhole ? { earned: paid, within: [wage] } : null;
}

interface Named extends Figures {
  headerRow: number;
  people: number;
  /** Columns of numbers. */
  numbers: readonly number[];
  is(column: number, ...names: readonly RegExp[]): boolean;
}

/** A list of people with numbers beside them; null for what a program printed, or what they did for whom. */
function namedIn(rows: readonly Row[]): Named | null {
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => row.filter(cellText).length > 1 && isHeading(row, rows[at + 1] ?? []));
  const texts = Array.from(rows[headerRow] ?? [], spelt);
  const told = toldBelow(rows, headerRow);
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => !told.has(row) && !row.some(namesTotal) && row.some((cell) => readNumber(cell).value));
  const isPrinted = (text: string) => PRINTED.some((one) => one.test(text));
  const isOther =
    [...told.values()].flat().some(({ text }) => isPrinted(text)) ||
    texts.some(
      (text) =>
        isPrinted(text) ||
        [PAYS_FOR_IT, OF_WORK, GOT, WORKS_FOR].some((one) => one.test(text)) ||
        isOfSales(text),
    );
  const people = headerRow < 0 || !below.length || isOther ? -1 : workersIn(texts, below);
  if (people < 0) return null;
  const known = new Map<number, Kurus>();
  return {
    headerRow,
    texts,
    below,
    people,
    numbers: [...texts.keys()].filter(
      (column) =>
        column !== people &&
        texts[column] &&
        matchColumn(texts[column] ?? '', true) !== 'documentNo' &&
        holdsAmounts(below, column),
    ),
    is: (column, ...names) => names.some((one) => one.test(texts[column] ?? '')),
    valuesIn(column) {
      const values = known.get(column) ?? below.map((row) => decimalToMinor(numberIn(row, column)));
      known.set(column, values);
      return values;
    },
  };
}

/** What is paid for wages beside them, and whether it proves that they are some. */
function paidForWages({ below, is, valuesIn }: Named, money: readonly number[]) {
  const taxes = money.filter((column) => is(column, INCOME_TAX, OF_STAMP, TAXES) && !is(column, PREMIUM));
  const isOfWages = (column: number) =>
    [...money.map((wage) => [wage]), money.filter((one) => one !== column)].some((wages) =>
      arePremiums(valuesIn(column), sumsOf({ below, valuesIn }, wages)),
    );
  const premiums = money.filter(
    (column) =>
      !taxes.includes(column) &&
      (is(column, PREMIUM, /^sigorta/) || (is(column, INSURANCE) && isOfWages(column))),
  );
  // The state pays a part of a patient's bill, too, but none that is a legal share of the rest.
  const isShare = (column: number) =>
    valuesIn(column).some((premium, row) =>
      [...money.map((wage) => [wage]), money.filter((one) => one !== column)].some(
        (wages) => grossOf(sumsOf({ below, valuesIn }, wages)[row] ?? 0, premium || Number.NaN)?.areOfBoth,
      ),
    );
  return { taxes, premiums, isProven: premiums.some((column) => isOfWages(column) && isShare(column)) };
}

/** Whether a net wage is as much as premiums and taxes leave of a gross one, and no payment beside it has the rest. */
function isGrossBesideNet(list: Named, columns: readonly number[]): boolean {
  const { below, is, valuesIn } = list;
  const [most, least] = LEFT_OF_GROSS;
  const isLeft = (net: number, gross: number) => {
    const parts = below.map((_, row) => (valuesIn(net)[row] ?? 0) / (valuesIn(gross)[row] || 1));
    // An apprentice gets all of it.
    return (
      parts.some((part) => part < 1) &&
      parts.every((part) => part === 1 || (part >= least && part < most + 0.001))
    );
  };
  const paid = subsetsOf(columns.filter((column) => is(column, PAID) && !is(column, NET_WAGE)));
  return columns.some(
    (net) =>
      is(net, NET_WAGE) &&
      columns.some(
        (gross) =>
          isLeft(net, gross) && !paid.some((some) => areSame(valuesIn(gross), sumsOf(list, [net, ...some]))),
      ),
  );
}

/** What the columns of such a list are; null for any other, and for a payroll that its program printed. */
function ownListIn(rows: readonly Row[]): OwnList | null {
  const list = namedIn(rows);
  if (!list) return null;
  const { headerRow, texts, people, numbers, is, valuesIn } = list;
  const counted = countedIn(list, numbers);
  // Gross wages prove themselves, and days are multiplied elsewhere.
  const payroll = numbers.some((column) => is(column, KEPT, UNEARNED)) ? payrollIn(rows) : null;
  if (payroll && paidWageIn(payroll)) return null;
  if (provenNames({ amounts: numbers, is, valuesIn }) || (dayWagesIn(rows) && !counted.length)) return null;
  const mostIn = (column: number) => (is(column, /\bsaat/) ? MOST_HOURS : MOST_DAYS);
  const money = numbers.filter(
    (column) => !counted.includes(column) && valuesIn(column).some((value) => value > mostIn(column)),
  );
  if (isGrossBesideNet(list, money)) return null;
  const { taxes, premiums, isProven } = paidForWages(list, money);
  const names = (pattern: RegExp) => texts.some((text) => pattern.test(text));
  const isOfStaff =
    isProven ||
    is(people, STAFF) ||
    (is(people, WORKER) && names(OF_WORKER)) ||
    names(SALARY) ||
    (names(/\bavans/) && names(HANDED_OUT));
  const open = money.filter((column) => ![...taxes, ...premiums].includes(column)).slice(0, MOST_COLUMNS);
  const [only = -1, another] = open;
  // “Gün” beside what a day is paid may be that of the month.
  const isSalary = is(only, SALARY, GIVEN) && money.length === numbers.length;
  const isAlone = another === undefined && (premiums.length || counted.length || isSalary);
  const named = () => (taxes.length ? null : accountNamed(list, open));
  const account = isAlone ? { earned: open, within: [] } : (accountIn(list, open) ?? named());
  if (!isOfStaff || !account?.earned.length) return null;
  const others = open.filter((column) => ![...account.earned, ...account.within].includes(column));
  // Beside taxes what was paid is less than a gross wage.
  if (taxes.length && others.length) return null;
  const kept = open.filter((column) => is(column, KEPT, UNEARNED) && !account.earned.includes(column));
  const isOfDays = missedReader(
    list.below,
    numbers.filter((column) => !money.includes(column)),
    sumsOf(list, account.earned),
  );
  // Premiums are paid for no more than was earned.
  const [whole, premium] = [account.earned, premiums].map((columns) => sumsOf(list, columns)) as [
    Kurus,
    Kurus,
  ];
  const isProvenBy = (minor: number, row: number) => grossOf(minor, premium[row] || Number.NaN) !== null;
  const isUninsured = (values: Kurus) =>
    values.every(
      (value, row) =>
        !value || (isProvenBy((whole[row] ?? 0) - value, row) && !isProvenBy(whole[row] ?? 0, row)),
    );
  const off = kept.filter(
    (column) => is(column, UNEARNED) || isOfDays(valuesIn(column)) || isUninsured(valuesIn(column)),
  );
  const paid = others.filter((column) => is(column, PAID));
  const besides = others.filter((column) => is(column, BESIDE) && !paid.includes(column));
  return {
    headerRow,
    people,
    earned: [...account.earned, ...besides].toSorted((a, b) => Number(is(a, BESIDE)) - Number(is(b, BESIDE))),
    premiums,
    taxes,
    within: [...account.within, ...paid, ...counted, ...off],
    open: [...others, ...kept].filter(
      (column) =>
        ![...paid, ...besides, ...off].includes(column) &&
        (kept.includes(column) || !isSpentNamed(texts[column] ?? '')),
    ),
    off,
  };
}

/** What was sold, or paid as no employer pays. */
const isOfSales = (text: string): boolean => {
  if (/\b(?:kart\w*|pos|veresiye|adisyon)\b/.test(text)) return true;
  const kind = PAID.test(text) ? null : kindNamed(text);
  return TURNOVER.test(text) ? !/^toplam/.test(text) : kind !== null && SALES_KINDS.includes(kind);
};

const isHeading = (row: Row, next: Row): boolean =>
  !row.some((cell) => readNumber(cell).value) && next.some((cell) => readNumber(cell).value !== null);

/** The headings of what was kept back of wages in such a list though they may have been earned. */
export function keptOpenIn(rows: readonly Row[]): string[] {
  const { headerRow = -1, open = [] } = ownListIn(rows) ?? {};
  return open
    .map((column) => cellText(rows[headerRow]?.[column]))
    .filter((heading) => KEPT.test(spelt(heading)));
}

/** The list in the words of a payroll that has net wages, and what is paid for them, alone. */
export function withOwnListNamed(sheet: SheetData): SheetData {
  const found = ownListIn(sheet.rows);
  if (!found) return sheet;
  const { headerRow, people, earned, premiums, taxes, within, open, off } = found;
  const textOf = (column: number) => spelt(sheet.rows[headerRow]?.[column]);
  const [wage, ...more] = earned;
  // Overtime is a cost of its own, unless premiums are paid for all of it.
  const areApart =
    !off.length &&
    (!more.length ||
      (!premiums.length && !taxes.length && more.every((column) => BESIDE.test(textOf(column)))));
  const headings = Array.from<Cell>(sheet.rows[headerRow] ?? []).map((heading, column) => {
    const text = textOf(column);
    if (column === people) return PERSON.test(text) ? heading : 'Adı Soyadı';
    if (areApart && more.includes(column)) return `${cellText(heading)} gideri`;
    if (column === wage && areApart) return NET;
    if (premiums.includes(column)) return PREMIUM.test(text) ? heading : 'SGK primi';
    if (taxes.includes(column))
      return INCOME_TAX.test(text) || OF_STAMP.test(text) ? heading : 'Gelir vergisi';
    if (open.includes(column)) return '';
    return [...earned, ...within].includes(column) ? WITHIN_WAGE : heading;
  });
  const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  const minorIn = (row: Row, columns: readonly number[]) =>
    columns.reduce((sum, column) => sum + decimalToMinor(numberIn(row, column)), 0);
  const sumIn = (row: Row) => (minorIn(row, earned) - minorIn(row, off)) / 100;
  return areApart
    ? named
    : withColumns(named, headerRow, [
        { heading: NET, cellOf: (row) => (row.some(cellText) ? sumIn(row) : null) },
      ]);
}
