// A payroll's columns may end with the net wages, and what its employer pays stands below them once for all workers.
import { decimalToMinor } from '../../../../money/minor.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { costIn, employersPart, premiumsOfBoth } from './employers-part.ts';
import { type ToldBelow, toldBelow } from './foot.ts';
import { type GrossWage, grossWageIn } from './gross-wage.ts';
import { ownPremiumsTold, partOf } from './own-premiums.ts';
import { type Kurus, type Payroll, payrollIn, sumsOf } from './payroll-list.ts';
import { MOST_SHARES, OWN_PREMIUMS, PREMIUMS_OF_BOTH } from './premium-rates.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import { COST, EMPLOYERS, LOWERS_PREMIUM, PREMIUM, TO_PAY, TOTAL } from './words.ts';

const EMPLOYERS_SHARE = 'SGK İşveren Payı';

/** What an employer pays for all wages together, as the amounts below them tell; null where none does. */
function shareBelow(told: readonly ToldBelow[], wages: number, own: number): number | null {
  const named = (...names: RegExp[]) => told.filter(({ text }) => names.some((one) => one.test(text)));
  const isShare = (minor: number) => minor > 0 && minor <= wages * MOST_SHARES;
  const [cost] = named(COST)
    .map(({ minor }) => minor - wages)
    .filter(isShare);
  if (cost !== undefined) return cost;
  const shares = named(EMPLOYERS).filter(({ text }) => !COST.test(text) && !LOWERS_PREMIUM.test(text));
  const parts = shares.filter(({ text }) => !TOTAL.test(text));
  const share = (parts.length ? parts : shares.slice(0, 1)).reduce((sum, { minor }) => sum + minor, 0);
  if (isShare(share)) return share;
  const [least, most] = PREMIUMS_OF_BOTH;
  // The state may pay the employer's whole share.
  const both = named(PREMIUM).find(
    ({ text, minor }) => minor >= (TO_PAY.test(text) ? own : wages * least) && minor <= wages * most,
  );
  return both ? both.minor - own : null;
}

const hasShares = (payroll: Payroll, wage: GrossWage): boolean =>
  employersPart(payroll, wage) !== null ||
  costIn(payroll, wage.column) >= 0 ||
  premiumsOfBoth(payroll, wage.column) !== null;

/** A sum as the parts that wages have of it. */
function partedBy(wages: Kurus, sum: number): number[] {
  const whole = wages.reduce((all, wage) => all + wage, 0);
  let [paid, parted] = [0, 0];
  return wages.map((wage) => {
    paid += wage;
    const part = Math.round((sum * paid) / whole) - parted;
    parted += part;
    return part;
  });
}

/**
 * What names no amount below the headings: who signs a payroll, or the headings and title of another branch's list, whose total adds
 * up its own workers alone.
 */
function wordsBelow(
  { rows }: SheetData,
  { headerRow, below, amounts }: Payroll,
  headings: Row = [],
): ReadonlySet<Row> {
  const isWorded = (row: Row) => row.some(cellText) && !row.some((cell) => readNumber(cell).value);
  const words = rows.filter((row, at) => at > headerRow && isWorded(row));
  const own = String(headings.map(cellText));
  if (!words.some((row) => String(row.map(cellText)) === own)) return new Set(words);
  const minorIn = (row: Row, column: number) => decimalToMinor(numberIn(row, column));
  const isOfPart = (row: Row, at: number) => {
    const before = rows.slice(0, at).findLastIndex((one) => one.some(namesTotal));
    const part = rows.slice(before + 1, at).filter((one) => below.includes(one));
    return amounts.every((column) => {
      const sum = part.reduce((all, one) => all + minorIn(one, column), 0);
      return [0, sum].includes(minorIn(row, column));
    });
  };
  return new Set([
    ...words,
    ...rows.filter((row, at) => at > headerRow && row.some(namesTotal) && isOfPart(row, at)),
  ]);
}

/** The list of workers alone, with what only the rows below it tell of their cost. */
export function withFootRead(given: SheetData): SheetData {
  const sheet = withSumNamed(withJoinedHeadings(given, JOINED));
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff || !payroll.people.length) return given;
  const { headerRow, below, valuesIn } = payroll;
  const told = toldBelow(sheet.rows, headerRow);
  const words = wordsBelow(sheet, payroll, given.rows[headerRow]);
  if (!told.size && !words.size) return given;
  const alone = { ...sheet, rows: sheet.rows.map((row) => (told.has(row) || words.has(row) ? [] : row)) };
  const wage = grossWageIn(payroll);
  if (!wage || hasShares(payroll, wage)) return alone;
  const sumOf = (values: Kurus) => values.reduce((sum, value) => sum + value, 0);
  const wages = sumsOf(payroll, [wage.column, ...wage.besides]);
  const own = ownPremiumsTold(payroll, wages) ?? wages.map((one) => partOf(one, OWN_PREMIUMS));
  const share = shareBelow([...told.values()].flat(), sumOf(wages), sumOf(own));
  if (share === null) return alone;
  const parts = partedBy(wages, share);
  const ofRow = new Map(below.map((row, at) => [row, (parts[at] ?? 0) / 100]));
  const isWhole = (row: Row) =>
    row.some(namesTotal) && decimalToMinor(numberIn(row, wage.column)) === sumOf(valuesIn(wage.column));
  return withColumns(alone, headerRow, [
    { heading: EMPLOYERS_SHARE, cellOf: (row) => ofRow.get(row) ?? (isWhole(row) ? share / 100 : null) },
  ]);
}
