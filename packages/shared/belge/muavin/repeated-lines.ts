// Some ledgers and journals print a main account's movement above those of its sub-accounts. Each amount would count
// twice; only sums tell such a line from an account that merely has a shorter code.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { linesByOwner } from './account-lines.ts';
import type { LedgerLine } from './rows.ts';

const FEWEST_GROUPS = 3;
const NEARLY_ALL = 0.9;
const MAIN_CODE_LENGTH = 3;

/**
 * "Aylık Toplam": dated and coded like a movement, such a line repeats the sum of those above it, since the last one or
 * since the account began. None unless nearly all that are named so do.
 */
export function* totalLines(
  lines: readonly LedgerLine[],
  isNamedTotal: (line: LedgerLine) => boolean,
  isCarried: (line: LedgerLine) => boolean,
): Steps<ReadonlySet<LedgerLine>> {
  const found = new Set<LedgerLine>();
  const none = { debit: 0n, credit: 0n, count: 0 };
  let [account, named, hasSum] = ['', 0, false];
  // Some add up the movements alone, without what was carried forward.
  let [sinceTotal, sinceStart, moved] = [none, none, none];
  yield* forEachInSteps(lines, (line) => {
    if (line.accountCode !== account)
      [account, sinceTotal, sinceStart, moved] = [line.accountCode, none, none, none];
    if (isNamedTotal(line)) {
      named++;
      const summed = [sinceTotal, sinceStart, moved].find(
        ({ debit, credit, count }) => count && debit === line.debitMinor && credit === line.creditMinor,
      );
      if (summed) {
        found.add(line);
        hasSum ||= summed.count > 1;
        [sinceTotal, moved] = [none, none];
        return;
      }
    }
    const withLine = ({ debit, credit, count }: typeof none) => ({
      debit: debit + line.debitMinor,
      credit: credit + line.creditMinor,
      count: count + 1,
    });
    [sinceTotal, sinceStart] = [withLine(sinceTotal), withLine(sinceStart)];
    if (sinceStart.count > 1 || !isCarried(line)) moved = withLine(moved);
  });
  return (hasSum || found.size > 1) && found.size >= named * NEARLY_ALL ? found : new Set();
}

export const isBelow = (code: string, above: string): boolean =>
  code.length > above.length && code.startsWith(above) && /[^\p{L}\d]/u.test(code.charAt(above.length));

/**
 * Dated and coded like a movement, but without a document: what an account had altogether, above its movements or those of
 * its sub-accounts, or below the latter.
 */
export function* accountTotals(lines: readonly LedgerLine[]): Steps<ReadonlySet<LedgerLine>> {
  const found = new Set<LedgerLine>();
  const isSumOf = (total: LedgerLine, from: number, step: 1 | -1) => {
    const { accountCode, debitMinor, creditMinor } = total;
    let [debit, credit, count, hasOwn] = [0n, 0n, 0, false];
    for (let at = from; at >= 0 && at < lines.length; at += step) {
      const line = lines[at];
      if (!line) break;
      const isOwn = line.accountCode === accountCode;
      // The next total of the same account begins another part of it.
      if (isOwn ? count > 0 && !hasOwn : !isBelow(line.accountCode, accountCode)) break;
      if (found.has(line)) continue;
      hasOwn ||= isOwn;
      [debit, credit, count] = [debit + line.debitMinor, credit + line.creditMinor, count + 1];
    }
    const isSame = debit === debitMinor && credit === creditMinor;
    // An account may begin with what it moves later, but hardly with both sides of it.
    if (hasOwn) return isSame && count > 1 && debit > 0n && credit > 0n;
    return count > 0 && (isSame || debit - credit === debitMinor - creditMinor);
  };
  // From the lowest accounts up: a higher one's total stands above theirs.
  yield* forEachInSteps(Array.from(lines.keys()).reverse(), (at) => {
    const [before, line, next] = [lines[at - 1], lines[at], lines[at + 1]];
    if (!line || /\d/.test(line.documentNo ?? '')) return;
    const begins = before?.accountCode !== line.accountCode;
    const isAbove =
      next &&
      (isBelow(next.accountCode, line.accountCode) || (begins && next.accountCode === line.accountCode));
    if (isAbove && isSumOf(line, at + 1, 1)) found.add(line);
  });
  yield* forEachInSteps(lines.entries(), ([at, line]) => {
    const before = lines[at - 1];
    if (
      before &&
      !found.has(line) &&
      !/\d/.test(line.documentNo ?? '') &&
      isBelow(before.accountCode, line.accountCode) &&
      isSumOf(line, at - 1, -1)
    )
      found.add(line);
  });
  return found;
}

/** Each account's first or last line, where it has no document and all of them hold the sums of the others. */
export function* accountSummaries(lines: readonly LedgerLine[]): Steps<ReadonlySet<LedgerLine>> {
  const accounts = yield* linesByOwner(lines);
  const own = [...accounts.values()];
  if (own.length < 2 || !own.some(({ length }) => length > 2)) return new Set();
  for (const end of [0, -1]) {
    const isSummary = (account: readonly LedgerLine[]) => {
      const summary = account.at(end);
      if (!summary || account.length < 2 || /\d/.test(summary.documentNo ?? '')) return false;
      const sumOf = (side: 'debitMinor' | 'creditMinor') =>
        account.reduce((sum, line) => sum + line[side], 0n) === 2n * summary[side];
      return sumOf('debitMinor') && sumOf('creditMinor');
    };
    if (own.every(isSummary)) return new Set(own.flatMap((account) => account.at(end) ?? []));
  }
  return new Set();
}

/** The accounts that have lines of their own though they have sub-accounts: programs book on the lowest ones alone. */
export function accountsAboveOthers(lines: readonly LedgerLine[]): string[] {
  const codes = [...new Set(lines.map(({ accountCode }) => accountCode))].sort();
  return codes.filter((code, at) => isBelow(codes[at + 1] ?? '', code));
}

/** The lines that repeat others of the same voucher; none unless nearly all main accounts do. */
export function* repeatedLines(lines: readonly LedgerLine[]): Steps<ReadonlySet<LedgerLine>> {
  const repeated = new Set<LedgerLine>();
  const isMain = ({ accountCode }: LedgerLine) => accountCode.length === MAIN_CODE_LENGTH;
  const mains = new Set(lines.filter(isMain).map(({ accountCode }) => accountCode));
  if (!mains.size) return repeated;
  const groups = new Map<string, LedgerLine[]>();
  yield* forEachInSteps(lines, (line) => {
    const main = line.accountCode.slice(0, MAIN_CODE_LENGTH);
    if (!mains.has(main)) return;
    const key = `${line.txDate} ${line.documentNo} ${main}`;
    const group = groups.get(key);
    if (group) group.push(line);
    else groups.set(key, [line]);
  });
  let [compared, equal] = [0, 0];
  yield* forEachInSteps(groups.values(), (group) => {
    const own = group.filter(isMain);
    if (!own.length) return;
    compared++;
    const sumOf = (side: 'debitMinor' | 'creditMinor', of: readonly LedgerLine[]) =>
      of.reduce((sum, line) => sum + line[side], 0n);
    const others = group.filter((line) => !isMain(line));
    if (sumOf('debitMinor', own) !== sumOf('debitMinor', others)) return;
    if (sumOf('creditMinor', own) !== sumOf('creditMinor', others)) return;
    equal++;
    for (const line of own) repeated.add(line);
  });
  return compared >= FEWEST_GROUPS && equal >= compared * NEARLY_ALL ? repeated : new Set();
}

/** How many lines of several documents follow each other twice in the same order: a page that was printed or copied twice. */
export function* countPrintedTwice(lines: readonly LedgerLine[]): Steps<number> {
  const seen = new Set<string>();
  const hasNumber = (line: LedgerLine | undefined) => /\d/.test(line?.documentNo ?? '');
  const keyOf = ({
    accountCode,
    counterpartyCode,
    txDate,
    documentNo,
    debitMinor,
    creditMinor,
  }: LedgerLine) => `${accountCode} ${counterpartyCode} ${txDate} ${documentNo} ${debitMinor} ${creditMinor}`;
  let [count, isLast] = [0, false];
  yield* forEachInSteps(lines.entries(), ([at, line]) => {
    const next = lines[at + 1];
    const isPair = next && hasNumber(line) && hasNumber(next) && line.documentNo !== next.documentNo;
    const key = isPair ? `${keyOf(line)}\n${keyOf(next)}` : '';
    const isRepeated = isPair === true && seen.has(key);
    if (isRepeated || isLast) count++;
    isLast = isRepeated;
    if (isPair) seen.add(key);
  });
  return count;
}
