// What a payroll's columns are: for how many days each worker was paid, what he costs, and the income tax that was withheld
// from his wage. Their headings differ with the program that printed them; the list's own figures prove them.
import { decimalToMinor } from '../../../../money/minor.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { withApprenticesPaid } from './apprentices.ts';
import { withCompensationNamed } from './compensation.ts';
import { withCostLowered } from './cost-lowered.ts';
import { costOfWages, isAboveWage } from './cost-of-wages.ts';
import { withDayWages } from './day-wages.ts';
import { grossWageIn } from './gross-wage.ts';
import { OF_LEAVE_ALONE } from './leaving-pay.ts';
import { GROSS, TAX_OF_WAGES, WAGE_BESIDE_SHARES, WITHIN_WAGE, withCostNamed } from './names.ts';
import { withGrossAdded, withNetWagesNamed } from './net-names.ts';
import { paidWageIn, withUnearnedOff } from './paid-wages.ts';
import { areDaysWorked, isAmongOthers, type Kurus, type Payroll, payrollIn, sumsOf } from './payroll-list.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import {
  AGREED_WAGE,
  COST,
  DAY_OF_WORKER,
  EARNED,
  EMPLOYERS,
  EMPLOYERS_PREMIUM,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERED,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_WAGE,
  PREMIUM,
  STAFF,
  spelt,
  TOTAL,
} from './words.ts';

/** The employer's part of premiums that a list has in other columns. */
export const EMPLOYERS_SHARE = 'SGK işveren payı gideri';

/** Whether a column may have what an employer pays for his workers. */
export const mayBeEmployersPart = (rows: readonly Row[], heading: string): boolean =>
  // Beside a gross wage meals and journeys are paid by him, too.
  rows.some((row) => row.includes(WAGE_BESIDE_SHARES)) ||
  ([EMPLOYERS_PREMIUM, PREMIUM, COST].some((one) => one.test(spelt(heading))) &&
    payrollIn(rows)?.isOfStaff === true);

/** "Ad" or "Usta" alone names nobody to a book's reader, and whom the bank paid tells that it was his wage. */
function withWorkersNamed(sheet: SheetData, { headerRow, texts, people, isOfStaff }: Payroll): SheetData {
  const [column, another] = people;
  const isNamed =
    texts.some((text) => matchColumn(text, true) === 'counterparty') ||
    /^(?:isim|ismi)$/.test(texts[column ?? -1] ?? '') ||
    STAFF.test(texts[column ?? -1] ?? '');
  return column === undefined || another !== undefined || isNamed || !isOfStaff
    ? sheet
    : {
        ...sheet,
        rows: sheet.rows.with(headerRow, (sheet.rows[headerRow] ?? []).with(column, 'Adı Soyadı')),
      };
}

/** In most months nobody comes or leaves. */
const EMPTY_DAY = /\btarihi?$|^(?:ise |isten )?(?:giris|cikis)$/;

/** A payroll in the words by which a book's lists are read. */
export const withPayrollNamed = (given: SheetData): SheetData => withApprenticesPaid(given, withWagesNamed);

function withWagesNamed(given: SheetData): SheetData {
  const sheet = withCostLowered(withSumNamed(withJoinedHeadings(withDayWages(given), JOINED)));
  const payroll = payrollIn(sheet.rows);
  if (!payroll) return sheet;
  const { headerRow, texts, below, amounts, people, isOfStaff, is, valuesIn } = payroll;
  const days = texts.indexOf('gun');
  const isOfWorker = (column: number) =>
    isOfStaff &&
    people.length > 0 &&
    !people.includes(column) &&
    is(column, DAY_OF_WORKER) &&
    (below.some((row) => readDate(row[column])) || EMPTY_DAY.test(texts[column] ?? '')) &&
    below.every((row) => !cellText(row[column]) || readDate(row[column]));
  const headings = Array.from<Cell>(sheet.rows[headerRow] ?? []).map((heading, column) =>
    isOfWorker(column) ? WITHIN_WAGE : heading,
  );
  if (days >= 0 && areDaysWorked(payroll, days)) headings[days] = 'Gün sayısı';
  const dated = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  const wage = grossWageIn(payroll);
  if (!wage) {
    const beside = withCompensationNamed(dated, payroll);
    if (beside) return beside;
    const added = withGrossAdded(sheet, payroll);
    if (added) return withWagesNamed(added);
    return paidWageIn(payroll)
      ? withUnearnedOff(dated, payroll)
      : withWorkersNamed(withNetWagesNamed(dated, payroll), payroll);
  }
  const { column: gross, besides, kept } = wage;
  const {
    whole: wholeWage,
    total,
    shares: ownPart,
    ofBoth,
    isTold,
    tax,
    beside,
    severance,
  } = costOfWages(payroll, wage, sheet.rows);
  const shares = ownPart?.columns ?? [];
  if (!isTold && (!isOfStaff || isAmongOthers(payroll, amounts))) return dated;
  const isTax = (column: number) => valuesIn(column).every((value, row) => value === tax?.[row]);
  const ofTax = amounts.findLast((column) => is(column, INCOME_TAX) && isTax(column)) ?? -1;
  const isAbove = (column: number) => isAboveWage(payroll, column, wholeWage);
  const isAtMost = (column: number, most: number) =>
    valuesIn(column).every((value, row) => value <= (valuesIn(most)[row] ?? 0));
  // A premium counts by its own heading where that is plain, and nothing is taken off it.
  const isPlain = (column: number) =>
    normalizeImportText(headings[column]) === texts[column] &&
    !is(column, LOWERED, TOTAL, /\d/) &&
    !shares.some((other) => other !== column && texts[other] === texts[column]);
  const isSummed = ownPart !== null && (ownPart.relief.some(Boolean) || !shares.every(isPlain));
  // All else that a payroll tells is in its wages, or was paid out of them.
  const isWithin = (column: number) => {
    if (!tax && is(column, INCOME_TAX)) return false;
    if (beside && isAtMost(column, gross)) return true;
    if ([kept?.parts, ofBoth?.columns, shares, besides].some((some) => some?.includes(column))) return true;
    if (is(column, EMPLOYERS, COST, LOWERS_PREMIUM)) return isTold;
    if (is(column, NET_WAGE)) return kept ? isAtMost(column, kept.net) : !isAbove(column);
    if (is(column, GROSS_WAGE, EARNED, AGREED_WAGE))
      return kept !== null || (isOfStaff && people.length > 0) || isAtMost(column, gross);
    return is(column, ...OF_WAGE);
  };
  // "Personel", or "Ad" and "Soyad": two workers may earn as much.
  const isUnnamed = people.length > 0 && !texts.some((text) => matchColumn(text, true) === 'counterparty');
  const ofWage = isTold ? WAGE_BESIDE_SHARES : GROSS;
  const named = headings.map((heading, column) => {
    if (column === ofTax) return TAX_OF_WAGES;
    if (column === total) return severance.length ? WITHIN_WAGE : 'Tutar';
    if (severance.includes(column)) return total < 0 ? `${cellText(heading)} gideri` : WITHIN_WAGE;
    if (shares.includes(column) && !isSummed) return `${cellText(heading)} gideri`;
    if (column === gross && total < 0) return besides.length ? WITHIN_WAGE : ofWage;
    if (!amounts.includes(column)) return isUnnamed && people.includes(column) ? '' : heading;
    if (isWithin(column)) return WITHIN_WAGE;
    return isTold && people.length ? '' : heading;
  });
  const sumOf = (values: Kurus) => values.reduce((sum, value) => sum + value, 0);
  const isTotal = (row: Row) =>
    row.some(namesTotal) && decimalToMinor(numberIn(row, gross)) === sumOf(valuesIn(gross));
  const adds = (heading: string, values: Kurus) => {
    const ofRow = new Map(below.map((row, at) => [row, (values[at] ?? 0) / 100]));
    return [{ heading, cellOf: (row: Row) => (isTotal(row) ? sumOf(values) / 100 : ofRow.get(row)) }];
  };
  const nameIn = (row: Row) =>
    people
      .map((column) => cellText(row[column]))
      .join(' ')
      .trim();
  const taxed = withColumns({ ...sheet, rows: sheet.rows.with(headerRow, named) }, headerRow, [
    ...(isUnnamed ? [{ heading: 'Adı Soyadı', cellOf: nameIn }] : []),
    ...(total < 0 && besides.length ? adds(ofWage, wholeWage) : []),
    ...(total >= 0 && severance.length ? adds('Tutar', sumsOf(payroll, [total, ...severance])) : []),
    ...(ofBoth ? adds(EMPLOYERS_SHARE, ofBoth.ofEmployer) : []),
    ...(isSummed ? adds(EMPLOYERS_SHARE, ownPart.values) : []),
    ...(tax && ofTax < 0 ? adds(TAX_OF_WAGES, tax) : []),
  ]);
  const ofCost = total >= 0 ? `${GROSS} ve işveren payı` : GROSS;
  // Whoever is asked about the employer's shares loads them by themselves.
  const isAlone =
    people.length > 0 &&
    !severance.length &&
    !isTold &&
    !amounts.some((column) => is(column, EMPLOYERS, COST));
  const isNamed = total >= 0 || (isAlone && (!beside || beside === OF_LEAVE_ALONE));
  const name = [beside, isNamed && ofCost].filter(Boolean).join(', ');
  return name ? withCostNamed(taxed, headerRow, name) : taxed;
}
