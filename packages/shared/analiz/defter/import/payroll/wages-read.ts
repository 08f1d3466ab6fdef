// Whoever loads a client's payroll for the first time is told in the payroll's own words what was read of it: he can hold it against
// the sums that it prints itself.
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import type { CostOfWages } from './cost-of-wages.ts';
import { toldBelow } from './foot.ts';
import { payrollsOn } from './months-below.ts';
import { netWageIn } from './net-wages.ts';
import { type Payroll, payrollIn } from './payroll-list.ts';
import { ROUNDED } from './premium-rates.ts';
import { columnsOn, listsIn, stampIn, sumOf } from './wages-columns.ts';
import { INCOME_TAX, LOWERS_PREMIUM, NET_WAGE, OF_STAMP } from './words.ts';

/** What counts in the book. */
interface Read {
  costMinor: number;
  taxMinor: number;
}

/**
 * The lookahead refuses a heading with “damga” anywhere in it, so “gelir vergisi” matches, but one
 * column for “gelir ve damga vergisi” doesn't.
 */
const INCOME_TAX_ALONE = /^(?!.*\bdamga\b).*\b(?:gelir|gel|g ?v|stopaj\w*)\b/;

interface Figure {
  name: string;
  minor: number;
}

interface Wages {
  /**
   * Names rather than a count, so that whoever stands in several months' payrolls can be counted
   * once among them.
   */
  workers: ReadonlySet<string>;
  /** Of several months each has some. */
  wages: number;
  /** What the payroll's own columns come to. */
  gross: number;
  besides: readonly Figure[];
  /**
   * What is left after the relief: the relief is added back only where the share is printed.
   */
  share: number;
  relief: number;
  net: number;
  stamp: number;
  /** Whether the income tax stands apart from the stamp duty. */
  isTaxApart: boolean;
  /**
   * False leaves the gross at 0, and then the figures can't be held against the cost.
   */
  isGrossTold: boolean;
}

/**
 * A total below 0 stands for no column of total cost. With one, the share is what the total has
 * beyond the whole wages: 97.400 less 80.000 gives 17.400.
 */
const shareOf = ({ total, whole, shares, ofBoth }: CostOfWages, { valuesIn }: Payroll): number => {
  if (total >= 0) return sumOf(valuesIn(total)) - sumOf(whole);
  return sumOf(shares?.values ?? ofBoth?.ofEmployer ?? []);
};

function wagesOn(given: SheetData): Wages | null {
  const read = columnsOn(given);
  if (!read?.all.people.length) return null;
  const { all, rows, payroll, apart, wage, cost } = read;
  // A worker with two rows of the same name is one entry here, while the number of wages counts
  // both rows.
  const people = new Set(all.below.map((row) => all.people.map((column) => cellText(row[column])).join(' ')));
  const { headerRow, amounts, is, valuesIn } = payroll;
  const onlyNet = wage ? null : netWageIn(payroll);
  const nets = amounts.filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX));
  // Several net columns are not added up: the one with the largest sum counts, and 0 where none
  // comes to more.
  const net = Math.max(0, ...[...nets, onlyNet?.column ?? -1].map((one) => sumOf(valuesIn(one))));
  const besides = [...(wage?.besides ?? []), ...(cost?.severance ?? []), ...(onlyNet?.premiums ?? [])];
  // What apprentices got is added to the gross and to the net, but only where these were found: a
  // net of 0 stays 0, or the apprentices' pay would pass for the net of all.
  return {
    workers: people,
    wages: all.below.length,
    gross: wage ? sumOf(valuesIn(wage.column)) + apart : 0,
    besides: besides.map((column) => ({
      name: cellText(rows[headerRow]?.[column]),
      minor: sumOf(valuesIn(column)),
    })),
    share: cost ? shareOf(cost, payroll) : 0,
    relief: sumOf(cost?.shares?.relief ?? []),
    net: net && net + apart,
    stamp: stampIn(payroll, wage?.kept),
    isTaxApart: amounts.some((column) => is(column, OF_STAMP) || is(column, INCOME_TAX_ALONE)),
    isGrossTold: wage !== null,
  };
}

/** Whether what the state pays of the employer's shares stands below the workers, and is taken off already. */
function tellsReliefBelow({ rows }: SheetData): boolean {
  const told = toldBelow(rows, payrollIn(rows)?.headerRow ?? rows.length);
  return [...told.values()].flat().some(({ text }) => LOWERS_PREMIUM.test(text));
}

export interface WagesRead {
  text: string;
  /** Whether the figures bear out each other. */
  isSure: boolean;
}

/** Null for what is no payroll of named workers. */
export function wagesRead(
  given: readonly (readonly Row[])[],
  { costMinor, taxMinor }: Read,
): WagesRead | null {
  const lists = listsIn(given);
  const found = lists.flatMap(payrollsOn).map(wagesOn);
  const wages = found.filter((one) => one !== null);
  // One list that can't be read as a payroll of named workers voids the whole answer, as sums
  // without it would be too low.
  if (!wages.length || wages.length < found.length) return null;
  const sum = (field: 'wages' | 'gross' | 'share' | 'relief' | 'net' | 'stamp') =>
    wages.reduce((all, one) => all + one[field], 0);
  // The same heading in several payrolls becomes one figure: 3.000 and 2.000 under “Mesai” are
  // told as 5.000.
  const besides = [
    ...Map.groupBy(
      wages.flatMap((one) => one.besides),
      ({ name }) => name,
    ),
  ].map(([name, some]) => ({ name, minor: sumOf(some.map(({ minor }) => minor)) }));
  // One payroll without a tax column of its own is enough to call the sum just “kesilen vergi”,
  // since it may hold both taxes.
  const isTaxApart = wages.every((one) => one.isTaxApart);
  const relief = sum('relief');
  // The order here is that of the text. The employer's share is told before its relief and the
  // relief after it, so that the reader can subtract one from the other.
  const figures: readonly Figure[] = [
    { name: 'brüt ücret', minor: sum('gross') },
    ...besides.map(({ name, minor }) => ({ name: `“${name}”`, minor })),
    {
      name: !relief && lists.some(tellsReliefBelow) ? 'teşvik düşülmüş işveren payı' : 'işveren payı',
      minor: sum('share') + relief,
    },
    { name: 'bundan düşülen teşvik', minor: relief },
    { name: costMinor > sum('gross') && sum('gross') ? 'toplam maliyet' : 'gider', minor: costMinor },
    { name: 'net ücret', minor: sum('net') },
    { name: isTaxApart ? 'kesilen gelir vergisi' : 'kesilen vergi', minor: taxMinor },
    { name: 'damga vergisi', minor: sum('stamp') },
  ];
  const told = figures.flatMap(({ name, minor }) => (minor ? `${name} ${formatMoneyMinor(minor)}` : []));
  // The share goes in without the relief added back, because the cost has it lowered, too.
  const expected = sum('gross') + sum('share') + sumOf(besides.map(({ minor }) => minor));
  const workers = new Set(wages.flatMap((one) => [...one.workers])).size;
  const all = sum('wages');
  // Two workers with two months each give “2 çalışanın 4 ücreti”; with one wage each it is just “2
  // çalışan”.
  const counted = `${formatInteger(workers)} çalışan${all > workers ? `ın ${formatInteger(all)} ücreti` : ''}`;
  // The cost is compared only if each payroll tells its gross wages; otherwise the answer counts
  // as sure. Rounding is allowed once for each wage and once more for the sum.
  return {
    text: [counted, ...told].join(', '),
    isSure: !wages.every((one) => one.isGrossTold) || Math.abs(expected - costMinor) <= ROUNDED * (all + 1),
  };
}
