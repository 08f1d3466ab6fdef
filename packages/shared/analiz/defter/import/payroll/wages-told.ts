// What a payroll's own cells tell of its wages, whoever reads its columns: of each the worker pays the law's shares. What was read of
// it has to lie between the gross wages and what they may cost their employer at most.
import { decimalToMinor } from '../../../../money/minor.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import { mayNameTotal, namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import {
  isPartOf,
  LATEST_PREMIUM,
  LOWERED_PREMIUMS,
  OWN_PREMIUMS,
  PENSIONERS_OWN,
  PENSIONERS_RATES,
  ROUNDED,
  UNEMPLOYMENT,
  WHOLE_PREMIUMS,
} from './premium-rates.ts';
import { LEAST_WAGE } from './proven-columns.ts';
import { subsetsOf } from './subsets.ts';
import { COST, GROSS_WAGE, LOWERED, LOWERS_PREMIUM, spelt } from './words.ts';
import { workersBelow } from './workers-beside.ts';

/** A marketplace keeps 14 % and 1 % of a sale, too, but has no such words. */
const OF_PAYROLL = /\b(?:bordro\w*|puantaj|s[gs]k|issizlik|isveren|pusula\w*)\b/;
/** Paid with a wage, but maybe without its premiums. */
const PAID_BESIDE =
  /^(?!.*\b(?:s[gs]k|issizlik|verg\w*)\b).*\b(?:tazminat\w*|kidem|ihbar|izin|yardim\w*|yemek|yol|ikramiye|mesai|prim|ek odeme|agi)\b/;
const MOST_OF_EMPLOYER = Math.max(LATEST_PREMIUM + UNEMPLOYMENT, ...PENSIONERS_RATES);
const SHARES = [...WHOLE_PREMIUMS, ...LOWERED_PREMIUMS].flatMap((rate) => [rate, rate + UNEMPLOYMENT]);
const MOST_PARTS = 6;
/** A worker has a wage, something kept back and what is left. */
const FEWEST_AMOUNTS = 3;

const minorOf = (cell: Cell | undefined): number => {
  const { value } = readNumber(cell ?? null);
  return value ? Math.abs(decimalToMinor(value)) : 0;
};
const sumOf = (amounts: readonly number[]): number => amounts.reduce((sum, amount) => sum + amount, 0);

/** The gross wage of which some amounts are what its worker pays; 0 without one. */
function wageIn(amounts: readonly number[]): number {
  const has = (wage: number, rate: number) => amounts.some((amount) => isPartOf(amount, wage, [rate]));
  const isWhole = (wage: number) =>
    wage >= LEAST_WAGE &&
    (OWN_PREMIUMS.every((rate) => has(wage, rate)) ||
      (has(wage, PENSIONERS_OWN) && PENSIONERS_RATES.some((rate) => has(wage, rate))));
  const whole = amounts.find(isWhole);
  if (whole !== undefined) return whole;
  // Its parts may stand beside each other, and no sum of them.
  const [ofAge = 1, ofUnemployment = 1] = OWN_PREMIUMS;
  for (const premium of amounts) {
    const wage = premium / ofAge;
    if (wage < LEAST_WAGE || !has(wage, ofUnemployment)) continue;
    const parts = amounts.filter((amount) => amount < wage && amount !== premium).slice(0, MOST_PARTS);
    const sums = subsetsOf([...parts.keys()]).map((some) => sumOf(some.map((at) => parts[at] ?? 0)));
    const sum = sums.find((one) => Math.abs(one - wage) <= ROUNDED / ofAge);
    if (sum !== undefined) return sum;
  }
  return 0;
}

const lettersOf = (row: Row): string =>
  row
    .filter((cell) => !minorOf(cell) && /\p{L}/u.test(cellText(cell)))
    .map(spelt)
    .join(' ');

interface Wages {
  /** Of each worker once. */
  sure: number;
  /** With what may be a wage, too. */
  perhaps: number;
  workers: readonly Row[];
}

/** The rows that hold a wage each; a worker may have two rows, or a slip of his own. */
function wagesIn(rows: readonly Row[]): Wages {
  const amountsIn = rows.map((row) => Array.from(row, minorOf).filter(Boolean));
  const ofRows = amountsIn.map(wageIn);
  const alone = ofRows.some(Boolean);
  // Only a payroll's own words tell that amounts of several rows belong together.
  if (!alone && !rows.some((row) => row.some((cell) => GROSS_WAGE.test(spelt(cell)))))
    return { sure: 0, perhaps: 0, workers: [] };
  const found = alone
    ? ofRows
    : amountsIn.map((amounts, at) => (at ? wageIn([...(amountsIn[at - 1] ?? []), ...amounts]) : 0));
  if (!found.some(Boolean)) {
    const wage = wageIn(amountsIn.flat());
    return { sure: wage, perhaps: sumOf(amountsIn.flat().filter((amount) => amount === wage)), workers: [] };
  }
  const columns = rows.flatMap((row, at) =>
    [...row.keys()].filter((column) => found[at] && minorOf(row[column]) === found[at]),
  );
  const timesOf = (column: number) => columns.filter((one) => one === column).length;
  const most = Math.max(...columns.map(timesOf));
  const wageColumns = [...new Set(columns)].filter((column) => timesOf(column) === most);
  const names = new Set<string>();
  const workers: Row[] = [];
  let [sure, perhaps, above] = [0, 0, 0];
  for (const [at, row] of rows.entries()) {
    if (row.some((cell) => namesTotal(cell) || mayNameTotal(cell))) continue;
    const wage = found[at] ?? 0;
    const name = lettersOf(alone ? row : [...(rows[at - 1] ?? []), ...row]);
    const numbers = row.filter((cell) => readNumber(cell).value !== null).length;
    if (!wage && (!alone || numbers < FEWEST_AMOUNTS)) continue;
    // An apprentice pays no premiums.
    const amounts = wageColumns.length ? wageColumns.map((column) => minorOf(row[column])) : row.map(minorOf);
    perhaps += wage || Math.max(...amounts);
    workers.push(row);
    if (
      !wage ||
      !name ||
      names.has(name) ||
      (names.size > 1 && Math.abs(wage - above) <= ROUNDED * names.size)
    )
      continue;
    names.add(name);
    sure += wage;
    above += wage;
  }
  return { sure, perhaps, workers };
}

/** What stands beside some names, and what columns of such names come to for all workers. */
function amountsNamed(
  rows: readonly Row[],
  workers: ReadonlySet<Row>,
  isNamed: (text: string) => boolean,
): number[] {
  const beside: number[] = [];
  const sums = new Map<string, number>();
  const columns = new Map<number, string>();
  let isHeading = false;
  for (const row of rows) {
    const texts = Array.from(row, (cell) => (/\p{L}/u.test(cellText(cell)) ? spelt(cell) : ''));
    const named = [...texts.keys()].filter((at) => isNamed(texts[at] ?? ''));
    if (row.some(minorOf)) {
      isHeading = false;
      beside.push(...named.map((at) => minorOf(row.slice(at + 1).find((cell) => minorOf(cell)))));
      if (workers.has(row))
        for (const [at, text] of columns) sums.set(text, (sums.get(text) ?? 0) + minorOf(row[at]));
    } else if (texts.filter(Boolean).length > 1) {
      // Headings may need two rows, and another branch's list has its own.
      if (!isHeading) columns.clear();
      isHeading = true;
      for (const at of named) columns.set(at, texts[at] ?? '');
    }
  }
  return [...beside, ...sums.values()].filter(Boolean);
}

export const ONLY_WAGES =
  'Dosyada yalnız ücret listesini (başlıkları, çalışanları, toplamı) bırakıp yeniden seçin; yine tutmuyorsa dosyayı almayın, toplam maliyeti Kayıtlar sekmesinde gider olarak ekleyin.';

/** Asks about a payroll of which something else was read than its wages and what these may cost. */
export function wagesDoubt(given: readonly (readonly Row[])[], read: number): string[] {
  const sheets = given.map(workersBelow);
  const rows = sheets.flat();
  if (!rows.some((row) => row.some((cell) => OF_PAYROLL.test(spelt(cell))))) return [];
  const wages = sheets.map(wagesIn);
  const sure = sumOf(wages.map((one) => one.sure));
  // Of another month's sheet nothing may tell the wages.
  if (!sure || wages.some((one, at) => !one.sure && sheets[at]?.some((row) => row.some(minorOf)))) return [];
  const workers = new Set(wages.flatMap((one) => one.workers));
  const rounded = ROUNDED * (rows.length + 1);
  const named = (isNamed: (text: string) => boolean) => amountsNamed(rows, workers, isNamed);
  const besides = named((text) => PAID_BESIDE.test(text));
  const reliefs = named((text) => LOWERS_PREMIUM.test(text) && !LOWERED.test(text));
  const share = reliefs.length
    ? undefined
    : rows
        .filter((row) => workers.size < 2 || !workers.has(row))
        .flatMap((row) => Array.from(row, minorOf))
        .find((amount) => isPartOf(amount, sure, SHARES));
  const perhaps = sumOf(wages.map((one) => one.perhaps));
  const most = Math.round(perhaps * (1 + MOST_OF_EMPLOYER)) + sumOf(besides);
  const gross = `Bordrodaki brüt ücretler ${formatMoneyMinor(sure)}`;
  const isWithin = (minor: number) => minor >= sure + (share ?? 0) - rounded && minor <= most + rounded;
  if (!isWithin(read))
    return [
      `${gross}, işveren payıyla en çok ${formatMoneyMinor(most)}; okunan ${formatMoneyMinor(read)}. ${ONLY_WAGES}`,
    ];
  // Where all workers are known, a cost that stands there is theirs.
  const costs = Math.abs(perhaps - sure) > rounded ? [] : named((text) => COST.test(text)).filter(isWithin);
  const off = [...besides, ...reliefs].slice(0, MOST_PARTS);
  const isCost = (minor: number) =>
    subsetsOf([...off.keys()]).some(
      (some) => Math.abs(Math.abs(read - minor) - sumOf(some.map((at) => off[at] ?? 0))) <= rounded,
    );
  const [cost] = costs;
  return !cost || costs.some(isCost)
    ? []
    : [`${gross}, toplam maliyet ${formatMoneyMinor(cost)}; okunan ${formatMoneyMinor(read)}. ${ONLY_WAGES}`];
}
