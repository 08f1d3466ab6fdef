import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf } from '../../../analiz/tablolar/lines/sums.ts';
import type { Decimal } from '../../../money/decimal.ts';

/** Net balance and turnovers in kuruş: what a parent repeats, it repeats in each of them. */
type Amounts = readonly [net: number, debit: number, credit: number];

const KURUS = 100;
const ROUNDING = 2;
const MAIN_ACCOUNT_LENGTH = 3;
/** An account with thousands of customers is judged by its sum alone. */
const MOST_LINES = 400;
const MOST_STEPS = 20_000;
const MOST_LEVELS = 6;

const kurus = (amount: Decimal | undefined) => (amount ? Math.round(amount.toNumber() * KURUS) : 0);

const amountsOf = (line: ParsedMizanLine): Amounts => [
  kurus(debitNetOf(line)),
  kurus(line.debitTotal),
  kurus(line.creditTotal),
];
const less = (one: Amounts, other: Amounts): Amounts => [
  one[0] - other[0],
  one[1] - other[1],
  one[2] - other[2],
];
const isNothing = (amounts: Amounts) => amounts.every((amount) => Math.abs(amount) <= ROUNDING);

/**
 * The places of the parents where the first line repeats all others, as a tree of accounts printed from the top; none
 * where the others don't add up to it.
 */
function parentsFromTop(lines: readonly Amounts[]): Set<number> | null {
  const parents = new Set<number>([0]);
  let steps = 0;
  /** Whether the lines from a place on are children with this sum, and what follows them fits, too. */
  function covers(at: number, rest: Amounts, follow: (next: number) => boolean): boolean {
    if (++steps > MOST_STEPS) return false;
    if (isNothing(rest) && follow(at)) return true;
    const own = lines[at];
    if (!own) return false;
    if (covers(at + 1, less(rest, own), follow)) return true;
    if (isNothing(own)) return false;
    parents.add(at);
    if (covers(at + 1, own, (next) => covers(next, less(rest, own), follow))) return true;
    parents.delete(at);
    return false;
  }
  const [root] = lines;
  if (!root || isNothing(root) || lines.length > MOST_LINES) return null;
  const isCovered = covers(1, root, (next) => lines.slice(next).every(isNothing));
  return isCovered && steps <= MOST_STEPS ? parents : null;
}

/** Each level of a detailed account repeats its sum: all others together are a whole multiple of it. */
function levelsOf(root: Amounts, lines: readonly Amounts[]): number | null {
  const sum = lines.reduce<Amounts>(
    (all, own) => [all[0] + own[0], all[1] + own[1], all[2] + own[2]],
    [0, 0, 0],
  );
  const largest = root.findIndex((amount) => Math.abs(amount) === Math.max(...root.map(Math.abs)));
  const levels = Math.round((sum[largest] ?? 0) / (root[largest] || 1));
  const isMultiple = root.every(
    (amount, index) => Math.abs((sum[index] ?? 0) - levels * amount) <= ROUNDING * levels,
  );
  return isMultiple && levels >= 2 && levels <= MOST_LEVELS ? levels : null;
}

/** The parents among the lines of one main account, printed above their sub-accounts or below them. */
function parentsOf(lines: readonly ParsedMizanLine[]): Set<ParsedMizanLine> | null {
  const amounts = lines.map(amountsOf);
  if (amounts.filter((own) => !isNothing(own)).length < 2) return null;
  const last = lines.length - 1;
  const fromTop = parentsFromTop(amounts);
  if (fromTop) return new Set(lines.filter((_, index) => fromTop.has(index)));
  const fromBottom = parentsFromTop(amounts.toReversed());
  if (fromBottom) return new Set(lines.filter((_, index) => fromBottom.has(last - index)));
  for (const at of [0, last]) {
    const own = amounts[at];
    const levels = own && !isNothing(own) ? levelsOf(own, amounts) : null;
    // Of more than two levels the lowest can't be told, so the account counts through its own line.
    if (levels) return new Set(lines.filter((_, index) => (index === at) === (levels === 2)));
  }
  return null;
}

export interface RepeatedLines {
  /** Main accounts with several lines. */
  tested: number;
  /** Those of them whose lines repeat each other. */
  repeated: number;
  /** The lines that count twice in them. */
  parents: ReadonlySet<ParsedMizanLine>;
}

/** "500.01" and "500.02" stand side by side; "100.00.000" stands above "100.01.000". */
function areSiblings(lines: readonly ParsedMizanLine[]): boolean {
  const codes = lines.map(({ accountCode }) => accountCode.trim());
  const shapes = new Set(codes.map((code) => code.replace(/\d/g, '9').replace(/\p{L}/gu, 'x')));
  return new Set(codes).size === codes.length && shapes.size === 1 && !codes.some((code) => /00$/.test(code));
}

/**
 * Finds lines that repeat others of their main account by their amounts, however the codes are written. Sub-accounts of
 * one form may have equal amounts: they count as repeated only when `anyCodes` is set, since something else proves it.
 */
export function findRepeatedLines(lines: readonly ParsedMizanLine[], anyCodes = false): RepeatedLines {
  const parents = new Set<ParsedMizanLine>();
  let tested = 0;
  let repeated = 0;
  for (const own of Map.groupBy(lines, ({ accountCode }) =>
    accountCode.slice(0, MAIN_ACCOUNT_LENGTH),
  ).values()) {
    if (own.filter((line) => !isNothing(amountsOf(line))).length < 2) continue;
    tested++;
    const found = anyCodes || !areSiblings(own) ? parentsOf(own) : null;
    if (!found) continue;
    repeated++;
    for (const line of found) parents.add(line);
  }
  return { tested, repeated, parents };
}
