// A payroll's columns may end with the net wages, and what its employer pays stands below them once for all workers.
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { costIn, employersPart, premiumsOfBoth } from './employers-part.ts';
import { type ToldBelow, toldBelow } from './foot.ts';
import { type GrossWage, grossWageIn } from './gross-wage.ts';
import { type Kurus, type Payroll, payrollIn, sumsOf } from './payroll-list.ts';
import { MOST_SHARES, OWN_PREMIUMS, PREMIUMS_OF_BOTH } from './premium-rates.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import { COST, EMPLOYERS, LOWERS_PREMIUM, PREMIUM, TOTAL } from './words.ts';

const EMPLOYERS_SHARE = 'SGK İşveren Payı';

/** What an employer pays for all wages together, as the amounts below them tell; null where none does. */
function shareBelow(told: readonly ToldBelow[], wages: number): number | null {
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
  const own = OWN_PREMIUMS.reduce((sum, rate) => sum + wages * rate, 0);
  const [least, most] = PREMIUMS_OF_BOTH;
  const both = named(PREMIUM).find(({ minor }) => minor >= wages * least && minor <= wages * most);
  return both ? both.minor - Math.round(own) : null;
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

/** The list of workers alone, with what only the rows below it tell of their cost. */
export function withFootRead(given: SheetData): SheetData {
  const sheet = withSumNamed(withJoinedHeadings(given, JOINED));
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff) return given;
  const { headerRow, below } = payroll;
  const told = toldBelow(sheet.rows, headerRow);
  const last = sheet.rows.findLastIndex((row) => below.includes(row) || row.some(namesTotal));
  // Who signs it below a column of wages earns none of them.
  const isSigned = (row: Row, at: number) => at > last && !row.some((cell) => readNumber(cell).value);
  const isOfFoot = (row: Row, at: number) => told.has(row) || (isSigned(row, at) && row.some(cellText));
  if (!sheet.rows.some(isOfFoot)) return given;
  const alone = { ...sheet, rows: sheet.rows.map((row, at) => (isOfFoot(row, at) ? [] : row)) };
  const wage = grossWageIn(payroll);
  if (!wage || hasShares(payroll, wage)) return alone;
  const wages = sumsOf(payroll, [wage.column, ...wage.besides]);
  const share = shareBelow(
    [...told.values()].flat(),
    wages.reduce((sum, one) => sum + one, 0),
  );
  if (share === null) return alone;
  const parts = partedBy(wages, share);
  const ofRow = new Map(below.map((row, at) => [row, (parts[at] ?? 0) / 100]));
  return withColumns(alone, headerRow, [
    {
      heading: EMPLOYERS_SHARE,
      cellOf: (row) => ofRow.get(row) ?? (row.some(namesTotal) ? share / 100 : null),
    },
  ]);
}
