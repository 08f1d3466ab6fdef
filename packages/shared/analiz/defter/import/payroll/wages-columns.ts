// What a payroll's own columns tell of its taxes and premiums. Its book keeps no more than the cost and the income tax of each wage, and
// how much of a cost is a pensioner's premium, or whose the state pays, that doesn't tell.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { apprenticesOf } from './apprentices.ts';
import { costOfWages } from './cost-of-wages.ts';
import { type GrossWage, grossWageIn, type KeptBack, keptBack } from './gross-wage.ts';
import { payrollsOn } from './months-below.ts';
import { ownPremiumsTold } from './own-premiums.ts';
import { sumsPaidOut } from './paid-out.ts';
import { type Kurus, type Payroll, payrollIn, sumsOf } from './payroll-list.ts';
import { isPartOf, ROUNDED, UNEMPLOYMENT, WHOLE_PREMIUMS } from './premium-rates.ts';
import { summaryTurned, withSlipsTurned } from './slips.ts';
import { subsetsOf } from './subsets.ts';
import { EXEMPT, INCOME_TAX, NO_PART, OF_STAMP } from './words.ts';

export const sumOf = (values: Kurus): number => values.reduce((sum, value) => sum + value, 0);

/** The stamp duty that was withheld: many payrolls print beside it what it was before its exemption, and the exemption. */
export function stampIn(payroll: Payroll, kept: KeptBack | null | undefined): number {
  const { amounts, is, valuesIn } = payroll;
  const all = amounts.filter((column) => is(column, OF_STAMP) && !is(column, INCOME_TAX, NO_PART));
  const signOf = (column: number) => (is(column, EXEMPT) ? -1 : 1);
  const taxes = all.filter((column) => signOf(column) > 0);
  const sumIn = (columns: readonly number[], row: number) =>
    columns.reduce((sum, column) => sum + signOf(column) * Math.abs(valuesIn(column)[row] ?? 0), 0);
  const isLeft = (tax: number) => {
    const others = all.filter((column) => column !== tax);
    return (
      others.length > 1 &&
      valuesIn(tax).every((value, row) => Math.abs(value - sumIn(others, row)) <= ROUNDED)
    );
  };
  const left = taxes.find(isLeft);
  if (left !== undefined) return sumOf(valuesIn(left));
  const proven = all.filter((column) => kept?.parts.includes(column));
  const owed = payroll.below.map((_, row) => sumIn(proven.length ? proven : all, row));
  // Less than nothing is owed where the exemption was taken off already.
  return sumOf(owed.some((minor) => minor < 0) ? payroll.below.map((_, row) => sumIn(taxes, row)) : owed);
}

/**
 * A payroll's columns by the rows of those who pay premiums, and what its apprentices got. Null for what is neither a
 * payroll of named workers nor proves itself to be that of all of them in a line.
 */
export function columnsOn(given: SheetData) {
  const { summed, payroll: all, paid } = apprenticesOf(given);
  if (!all?.isOfStaff || !(all.people.length || keptBack(all))) return null;
  const isApart = paid.size < all.below.length;
  const rows = summed.rows.map((row) => (isApart && paid.has(row) ? [] : row));
  const payroll = payrollIn(rows) ?? all;
  // An apprentice costs what he gets.
  const wage: GrossWage | null = isApart ? grossWageIn(payroll) : null;
  return {
    all,
    rows,
    payroll,
    apart: isApart ? sumOf([...paid.values()]) : 0,
    wage,
    cost: wage && costOfWages(payroll, wage, rows),
  };
}

/** The sheets of a file, or the payroll that its slips are together. */
export function listsIn(given: readonly (readonly Row[])[]): SheetData[] {
  const sheets = withSlipsTurned(given.map((rows) => ({ name: '', rows })));
  return sheets.slice(sheets.length > given.length ? given.length : 0);
}

export interface ColumnsOfWages {
  costMinor: number;
  /** What was withheld beside the tax that the wages have in the book. */
  stampMinor: number | null;
  /** What both sides owe for their premiums, as far as the cost has them in it. */
  premiumMinor: number | null;
  /** The wages in whose cost the employer's share is whole: the state may still pay some of it. */
  unrelievedMinor: number;
  /** What is paid out of the wages: to the workers, and for them to others. */
  paidOutMinor?: readonly number[];
  /** The last month that its payroll is for. */
  month?: string;
}

export interface WagesOfMonth extends ColumnsOfWages {
  month: string;
}

const WHOLE_SHARES = WHOLE_PREMIUMS.map((rate) => rate + UNEMPLOYMENT);

function columnsTold(given: SheetData): ColumnsOfWages | null {
  const read = columnsOn(given);
  if (!read?.wage || !read.cost) return null;
  const { payroll, apart, wage, cost } = read;
  const { amounts, is, valuesIn } = payroll;
  const { insured } = wage;
  const shares =
    cost.total >= 0
      ? valuesIn(cost.total).map((value, row) => value - (cost.whole[row] ?? 0))
      : (cost.shares?.values ?? cost.ofBoth?.ofEmployer ?? []);
  const own = ownPremiumsTold(payroll, insured);
  const stampMinor = amounts.some((column) => is(column, OF_STAMP)) ? stampIn(payroll, wage.kept) : null;
  return {
    costMinor: sumOf(cost.whole) + sumOf(shares) + sumOf(sumsOf(payroll, cost.severance)) + apart,
    stampMinor: cost.isTaxWhole ? 0 : stampMinor,
    premiumMinor: own && cost.isTold ? sumOf(own) + sumOf(shares) : null,
    unrelievedMinor: sumOf(
      insured.filter((minor, row) => minor && isPartOf(shares[row] ?? 0, minor, WHOLE_SHARES)),
    ),
    paidOutMinor: sumsPaidOut(payroll, read.rows),
  };
}

/** The columns of a month's payrolls, as their costs in the book prove: those of some payrolls that come to as much together. */
function columnsOfMonth(
  costs: readonly ListedEntry[],
  known: readonly ColumnsOfWages[],
): ColumnsOfWages | null {
  const costMinor = sumOf(costs.map(({ amountMinor }) => amountMinor));
  // Months may cost alike and leave their workers another net wage.
  const ofMonth = monthOf(costs[0]?.entryDate ?? '');
  const isEarlier = ({ month = '' }: ColumnsOfWages) => Number(month < ofMonth);
  const near = known
    .filter((one) => one.costMinor <= costMinor + costs.length)
    .toSorted((a, b) => isEarlier(a) - isEarlier(b) || (a.month ?? '').localeCompare(b.month ?? ''));
  const ways = subsetsOf([...near.keys()]).map((some) => some.flatMap((at) => near[at] ?? []));
  const found = ways.find(
    (some) => some.length && Math.abs(sumOf(some.map((one) => one.costMinor)) - costMinor) <= costs.length,
  );
  return found ? sumOfColumns(found) : null;
}

function sumOfColumns(some: readonly ColumnsOfWages[]): ColumnsOfWages {
  const sumIn = (field: 'stampMinor' | 'premiumMinor') =>
    some.some((one) => one[field] === null) ? null : sumOf(some.map((one) => one[field] ?? 0));
  return {
    costMinor: sumOf(some.map(({ costMinor }) => costMinor)),
    stampMinor: sumIn('stampMinor'),
    premiumMinor: sumIn('premiumMinor'),
    unrelievedMinor: sumOf(some.map(({ unrelievedMinor }) => unrelievedMinor)),
    paidOutMinor: some.flatMap(({ paidOutMinor = [] }) => paidOutMinor),
  };
}

/** The employer's share that its user has typed for a payroll without it: no list has it. */
export const isTypedShare = (entry: ListedEntry): boolean =>
  !entry.sourceRef &&
  entry.rowNo === undefined &&
  /^(?!.*\b(?:brut|odeme\w*)\b).*\bisveren (?:pay|hisse)/.test(normalizeImportText(entry.description));

/** What the columns of a book's payrolls tell together, whichever months these are for; null where some are not known. */
export function columnsOf(
  payroll: readonly ListedEntry[],
  known: readonly ColumnsOfWages[] = [],
): ColumnsOfWages | null {
  if (!known.length || !payroll.length) return null;
  const months = Map.groupBy(payroll, ({ entryDate }) => monthOf(entryDate));
  const found = Array.from(
    months.values(),
    (costs) =>
      columnsOfMonth(costs, known) ??
      columnsOfMonth(
        costs.filter((entry) => !isTypedShare(entry)),
        known,
      ),
  );
  const all = found.filter((one) => one !== null);
  return all.length === found.length ? sumOfColumns(all) : null;
}

/** What the columns of each month's payroll in a file tell. */
export const columnsOfWages = (given: readonly (readonly Row[])[]): ColumnsOfWages[] =>
  listsIn(given)
    .flatMap(payrollsOn)
    .flatMap((sheet) => columnsTold(sheet) ?? columnsTold({ ...sheet, rows: summaryTurned(sheet) }) ?? []);

/** A payroll that comes again with other costs has columns of its own; those of older months than are still paid are of no use. */
export function withWages(
  before: readonly WagesOfMonth[],
  now: readonly WagesOfMonth[],
  since: string,
): WagesOfMonth[] {
  const keyOf = ({ month, costMinor }: WagesOfMonth) => `${month} ${costMinor}`;
  const again = new Set(now.map(keyOf));
  return [...before.filter((one) => !again.has(keyOf(one))), ...now].filter(
    ({ month }) => month >= monthOf(since),
  );
}
