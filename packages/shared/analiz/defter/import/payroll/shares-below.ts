// A payroll's columns may end with the net wages, and what its employer pays stands below them once for all workers.
import { decimalToMinor } from '../../../../money/minor.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { withApprenticesApart } from './apprentices.ts';
import { costIn, employersPart, premiumsOfBoth, reliefsIn } from './employers-part.ts';
import { type ToldBelow, toldBelow } from './foot.ts';
import { type GrossWage, grossWageIn } from './gross-wage.ts';
import { withOwnListNamed } from './own-list.ts';
import { ownPremiumsTold, partOf } from './own-premiums.ts';
import { withRowsPaired } from './paired-rows.ts';
import { type Kurus, type Payroll, payrollIn, sumsOf } from './payroll-list.ts';
import {
  MOST_SHARES,
  OWN_PREMIUMS,
  PREMIUMS_OF_BOTH,
  ROUNDED,
  UNEMPLOYMENT,
  WHOLE_PREMIUMS,
} from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';
import { withWagePartsSummed } from './wage-parts.ts';
import {
  COST,
  EARNED,
  EMPLOYERS,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERED,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_STAMP,
  PREMIUM,
  TO_PAY,
  TOTAL,
} from './words.ts';

const EMPLOYERS_SHARE = 'SGK İşveren Payı';
/** Both taxes of wages are paid with one return. */
const OF_BOTH_TAXES = /\bmuhtasar|\bvergi dairesi|^odenecek vergi/;
const OF_TAXES = new RegExp(`${INCOME_TAX.source}|${OF_STAMP.source}|${OF_BOTH_TAXES.source}`);

const isRelief = ({ text }: ToldBelow): boolean =>
  LOWERS_PREMIUM.test(text) && !LOWERED.test(text) && !COST.test(text) && !TO_PAY.test(text);

interface Below {
  told: readonly ToldBelow[];
  /** All that was earned, for how much of it premiums are paid, what the workers pay of them, and how many these are. */
  wages: number;
  insured: number;
  own: number;
  workers: number;
}

/**
 * What the state pays of an employer's shares is no cost (5510 md. 81/ı): it stands beside them, and they have it in them or not, as
 * what is to be paid or the law's rates prove. Null where neither does.
 */
function reliefWithin(share: number, { told, insured, own, workers }: Below): number | null {
  const reliefs = told.filter(isRelief).map(({ minor }) => Math.abs(minor));
  const all = subsetsOf([...reliefs.keys()]).map((some) =>
    some.reduce((sum, at) => sum + (reliefs[at] ?? 0), 0),
  );
  const isNear = (one: number, other: number) => Math.abs(one - other) <= ROUNDED * workers;
  const toPay = told.filter(({ text }) => PREMIUM.test(text) && TO_PAY.test(text));
  const unpaid = all.find((off) => toPay.some(({ minor }) => isNear(share - off, minor - own)));
  if (unpaid !== undefined) return unpaid;
  // The least relief is as much as the premium for unemployment, which mostly stands with the others.
  const off = [UNEMPLOYMENT, 0]
    .map((more) =>
      all.find((one) => WHOLE_PREMIUMS.some((rate) => isNear(share + one, insured * (rate + more)))),
    )
    .find((one) => one !== undefined);
  return off === undefined ? null : Math.max(...all) - off;
}

/** What an employer pays for all wages together, as the amounts below them tell; null where none does. */
function shareBelow(below: Below): number | null {
  const { told, wages, insured, own } = below;
  const named = (...names: RegExp[]) => told.filter(({ text }) => names.some((one) => one.test(text)));
  const isShare = (minor: number) => minor > 0 && minor <= insured * MOST_SHARES;
  const costs = named(COST).filter(({ minor }) => isShare(minor - wages));
  const cost = costs.find(({ text }) => LOWERED.test(text)) ?? costs[0];
  if (cost) return cost.minor - wages - (reliefWithin(cost.minor - wages, below) ?? 0);
  const shares = named(EMPLOYERS).filter((one) => !COST.test(one.text) && !isRelief(one));
  const parts = shares.filter(({ text }) => !TOTAL.test(text));
  const counted = parts.length ? parts : shares.slice(0, 1);
  const share = counted.reduce((sum, { minor }) => sum + minor, 0);
  if (isShare(share)) {
    const isLowered = counted.some(({ text }) => LOWERED.test(text));
    const reliefs = isLowered ? [] : told.filter(isRelief);
    const named = reliefs.reduce((sum, { minor }) => sum + Math.abs(minor), 0);
    return share - (reliefWithin(share, below) ?? named);
  }
  const [least, most] = PREMIUMS_OF_BOTH;
  // The state may pay the employer's whole share.
  const both = named(PREMIUM).find(
    ({ text, minor }) => minor >= (TO_PAY.test(text) ? own : insured * least) && minor <= insured * most,
  );
  return both ? both.minor - own : null;
}

const hasShares = (payroll: Payroll, wage: GrossWage): boolean =>
  employersPart(payroll, wage) !== null ||
  costIn(payroll, wage) >= 0 ||
  premiumsOfBoth(payroll, wage) !== null;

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

/** With what only the rows below tell that the state pays of the shares, or of the whole cost, in the columns. */
function withReliefBelow(sheet: SheetData, payroll: Payroll, wage: GrossWage, below: Below): SheetData {
  const { headerRow, valuesIn } = payroll;
  if (reliefsIn(payroll).length) return sheet;
  const part = employersPart(payroll, wage);
  const cost = part ? -1 : costIn(payroll, wage);
  const sumOf = (values: Kurus) => values.reduce((sum, value) => sum + value, 0);
  const share = part
    ? sumOf(part.values)
    : sumOf(valuesIn(cost)) - sumOf(sumsOf(payroll, [wage.column, ...wage.besides]));
  const relief = reliefWithin(share, below);
  if (!relief || (!part && cost < 0)) return sheet;
  const parts = partedBy(valuesIn(wage.column), relief);
  const ofRow = new Map(payroll.below.map((row, at) => [row, (parts[at] ?? 0) / 100]));
  const reliefIn = (row: Row) => ofRow.get(row) ?? (row.some(namesTotal) ? relief / 100 : null);
  if (part) return withColumns(sheet, headerRow, [{ heading: 'Teşvik', cellOf: reliefIn }]);
  const rows = sheet.rows.map((row, at) => {
    const off = at > headerRow ? reliefIn(row) : null;
    return off === null ? row : Array.from(row).with(cost, numberIn(row, cost).minus(off).toNumber());
  });
  return { ...sheet, rows };
}

/** Without what only looks like headings or a worker: "Rapor Tarihi" and its day in a cell each, and the numbers of the columns. */
function withPlainHead(sheet: SheetData): SheetData {
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff) return sheet;
  // "1; 2; 3" or "A; B; C" number the columns.
  const isNumbering = (row: Row) => {
    const cells = row.map(cellText).filter(Boolean);
    const isEach = (nameOf: (at: number) => string) => cells.every((cell, at) => cell === nameOf(at));
    return (
      cells.length > 2 &&
      (isEach((at) => `${at + 1}`) || isEach((at) => String.fromCharCode('A'.charCodeAt(0) + at)))
    );
  };
  const isValue = (cell: Cell) => /^[^\p{L}]+$/u.test(cellText(cell));
  const rows = sheet.rows.map((row, at) => {
    if (at > payroll.headerRow) return isNumbering(row) ? [] : row;
    return at < payroll.headerRow && row.filter(cellText).length > 1 && row.some(isValue)
      ? [row.map(cellText).filter(Boolean).join(' ')]
      : row;
  });
  return { ...sheet, rows };
}

/** A list of net wages alone, with what the rows below it tell of their cost in columns. */
function withCostOfNets(sheet: SheetData, payroll: Payroll, told: readonly ToldBelow[]): SheetData {
  const { headerRow, amounts, below, is, valuesIn } = payroll;
  const [net, another] = amounts.filter((column) => valuesIn(column).some(Boolean));
  if (net === undefined || another !== undefined || !is(net, NET_WAGE, EARNED)) return sheet;
  const nets = valuesIn(net);
  const sum = nets.reduce((all, one) => all + one, 0);
  const more = told.filter(
    ({ text, minor }) =>
      minor > 0 &&
      minor !== sum &&
      [COST, EMPLOYERS, PREMIUM, GROSS_WAGE, OF_TAXES].some((one) => one.test(text)),
  );
  return withColumns(
    sheet,
    headerRow,
    more.map(({ label, text, minor }) => {
      const parts = partedBy(nets, minor);
      const ofRow = new Map(below.map((row, at) => [row, (parts[at] ?? 0) / 100]));
      return {
        heading: OF_BOTH_TAXES.test(text) ? 'Gelir ve damga vergisi' : label,
        cellOf: (row) => ofRow.get(row) ?? null,
      };
    }),
  );
}

/** The list of workers alone, with what only the rows below it tell of their cost. */
export const withFootRead = (given: SheetData): SheetData => withApprenticesApart(given, withCostBelowRead);

function withCostBelowRead(asGiven: SheetData, apartMinor: number): SheetData {
  const given = withWagePartsSummed(withPlainHead(withRowsPaired(withOwnListNamed(asGiven))));
  const sheet = withSumNamed(withJoinedHeadings(given, JOINED));
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff || !payroll.people.length) return given;
  const { headerRow, below, valuesIn } = payroll;
  const told = toldBelow(sheet.rows, headerRow);
  const words = wordsBelow(sheet, payroll, given.rows[headerRow]);
  if (!told.size && !words.size) return given;
  const alone = { ...sheet, rows: sheet.rows.map((row) => (told.has(row) || words.has(row) ? [] : row)) };
  const wage = grossWageIn(payroll);
  if (!wage) return withCostOfNets(alone, payroll, [...told.values()].flat());
  const sumOf = (values: Kurus) => values.reduce((sum, value) => sum + value, 0);
  const wages = sumsOf(payroll, [wage.column, ...wage.besides]);
  const own = ownPremiumsTold(payroll, wage.insured) ?? wage.insured.map((one) => partOf(one, OWN_PREMIUMS));
  const toldOfAll = {
    told: [...told.values()].flat(),
    wages: sumOf(wages) + apartMinor,
    insured: sumOf(wage.insured),
    own: sumOf(own),
    workers: below.length,
  };
  if (hasShares(payroll, wage)) return withReliefBelow(alone, payroll, wage, toldOfAll);
  const share = shareBelow(toldOfAll);
  if (share === null) return alone;
  const parts = partedBy(wages, share);
  const ofRow = new Map(below.map((row, at) => [row, (parts[at] ?? 0) / 100]));
  const isWhole = (row: Row) =>
    row.some(namesTotal) && decimalToMinor(numberIn(row, wage.column)) === sumOf(valuesIn(wage.column));
  return withColumns(alone, headerRow, [
    { heading: EMPLOYERS_SHARE, cellOf: (row) => ofRow.get(row) ?? (isWhole(row) ? share / 100 : null) },
  ]);
}
