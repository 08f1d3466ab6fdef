// Which accounts count: a parent repeats the sum of its sub-accounts.
import { cellText } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { type Account, MAIN_LENGTH, type Table } from './accounts.ts';
import { amountOf, type Unit } from './amounts.ts';
import { type Column, isNear, type Quantity, sumOf } from './quantities.ts';

const PLAIN_CODE = /^\d{3}(\.\d+)*(?<!0)$/;

/** Codes may be filled up with zeros: "100.00" is then the parent of "100.01", or an account beside it. */
const KEYS: readonly ((code: string) => string)[] = [
  (code) =>
    // Most codes are written so already, and there may be a hundred thousand.
    PLAIN_CODE.test(code)
      ? code
      : code
          .replace(/[^\p{L}\d]+/gu, '.')
          .replace(/(\.0*)+$/, '')
          .replace(/^(\d{3}\d*?)0+$/, '$1'),
  (code) => code.replace(/[^\p{L}\d]+/gu, '.').replace(/\.$/, ''),
];

const isAbove = (code: string, other: string) =>
  other.startsWith(code) && (other[code.length] === '.' || !code.includes('.'));

/** The places of all accounts but classes and groups. */
export const everyAccount = (accounts: readonly Account[]): number[] =>
  accounts.flatMap(({ main }, at) => (main.length < MAIN_LENGTH ? [] : [at]));

/** In sorted order a code stands below those with which it begins. */
function lowestAccounts(
  accounts: readonly Account[],
  every: readonly number[],
  keyOf: (code: string) => string,
): number[] {
  const keys = accounts.map(({ code }) => keyOf(code));
  const parents = new Set<string>();
  const open: string[] = [];
  for (const key of [...new Set(keys)].sort()) {
    while (open.length && !isAbove(open.at(-1) ?? '', key)) open.pop();
    const above = open.at(-1);
    if (above !== undefined) parents.add(above);
    open.push(key);
  }
  return every.filter((at) => !parents.has(keys[at] ?? ''));
}

/** The places of the accounts that may count, the most detailed first. */
export function* leafSets({ accounts, isRepeated }: Table): Generator<number[]> {
  const every = everyAccount(accounts);
  let lowest = every;
  for (const keyOf of KEYS) {
    const own = lowestAccounts(accounts, every, keyOf);
    yield own;
    if (lowest === every) lowest = own;
    if (own.length === every.length) break;
  }
  if (lowest.length < every.length) yield every;
  // A second list below the first one is another company's or period's.
  const [first] = accounts;
  const isSecond = accounts.some(
    ({ code, main }, at) => at > 0 && code === first?.code && main !== accounts[at - 1]?.main,
  );
  if (isSecond || !isRepeated) return;
  // Of a code that comes again and again the first or the last row sums the others.
  const byCode = [...Map.groupBy(every, (at) => accounts[at]?.code).values()];
  for (const end of [0, -1]) {
    const ends = new Set(byCode.map((same) => same.at(end)));
    yield lowest.filter((at) => ends.has(at));
  }
}

const isMultiple = (total: number, part: number, unit: Unit) => {
  const times = Math.round(total / part);
  return times > 1 && isNear(times * part, total, unit);
};

const marked = (accounts: readonly Account[], places: readonly number[]): Uint8Array => {
  const marks = new Uint8Array(accounts.length);
  for (const place of places) marks[place] = 1;
  return marks;
};

/** Share of the main accounts whose other rows repeat those that count, while these repeat none among themselves. */
export function soundness(
  { accounts, isRepeated }: Table,
  leaves: readonly number[],
  lowest: readonly number[],
  { net }: Quantity,
  unit: Unit,
): number {
  const [counting, plain] = [marked(accounts, leaves), marked(accounts, lowest)];
  let [tested, sound] = [0, 0];
  for (let from = 0, to = 0; from < accounts.length; from = to) {
    const places: number[] = [];
    for (; to < accounts.length && accounts[to]?.main === accounts[from]?.main; to++)
      if (net[to]) places.push(to);
    if (places.length < 2) continue;
    tested++;
    const own = places.reduce((sum, at) => sum + (counting[at] ? (net[at] ?? 0) : 0), 0);
    const ends = [places[0] ?? 0, places.at(-1) ?? 0];
    const mayRepeat = () =>
      places.some((at) => !plain[at]) ||
      (isRepeated && new Set(places.map((at) => accounts[at]?.code)).size < places.length);
    const isSound = places.every((at) => counting[at])
      ? !ends.some((at) => isMultiple(own, net[at] ?? 0, unit)) || !mayRepeat()
      : ends.some((at) => !counting[at] && isNear(net[at] ?? 0, own, unit)) ||
        isMultiple(sumOf(net, places), own, unit);
    if (isSound) sound++;
  }
  return tested ? sound / tested : 1;
}

export interface OwnTotal {
  column: Column;
  printed: number;
  read: number;
}

const positive = (amount: number) => Math.max(amount, 0);
const TOTAL_ROW = /\b(toplam|yekun|genel)/;

/**
 * The file's own total of a column where it isn't the sum of the accounts that count; null where it is, and undefined
 * where the file has none. Below the last account may stand the total of its class, too.
 */
export function ownTotalMismatch(
  { accounts, below }: Table,
  { net, columns: closing }: Quantity,
  columns: readonly Column[],
  leaves: readonly number[],
  unit: Unit,
): OwnTotal | null | undefined {
  const totals = below.filter((row) => {
    const text = foldChars(row.map(cellText).join(' '));
    return TOTAL_ROW.test(text) || !/[a-z]{2}/.test(text);
  });
  if (!totals.length) return undefined;
  const mains = [...Map.groupBy(leaves, (leaf) => accounts[leaf]?.main).values()];
  /** What programs print as the sum of these accounts: by account or by main account, with signs or without. */
  const sumsOf = (own: readonly (readonly number[])[], { amounts }: Column, isBalance: boolean): number[] => {
    const nets = isBalance
      ? [own.flat().map((at) => net[at] ?? 0), own.map((places) => sumOf(net, places))]
      : [];
    return [
      Math.abs(sumOf(amounts, own.flat())),
      ...nets.flatMap((all) =>
        [positive, Math.abs].map((sized) => all.reduce((sum, one) => sum + sized(one), 0)),
      ),
    ];
  };
  let mismatch: OwnTotal | undefined;
  for (const column of columns) {
    const printed = Math.max(0, ...totals.map((row) => Math.abs(amountOf(row[column.at], unit)) || 0));
    const isPrinted = (own: typeof mains) =>
      sumsOf(own, column, closing.includes(column)).some((sum) => isNear(sum, printed, unit));
    if (!printed) continue;
    if (isPrinted(mains)) return null;
    if (mains.some((_, at) => isPrinted(mains.slice(at)))) return undefined;
    mismatch ??= { column, printed, read: Math.abs(sumOf(column.amounts, leaves)) };
  }
  return mismatch;
}
