// Many programs print "Devir" above each account's movements without a day.
import type { Steps } from '../../data/steps.ts';
import { linesByOwner, ownerOf } from './account-lines.ts';
import { accountsAboveOthers, isBelow } from './repeated-lines.ts';
import type { LedgerLine } from './rows.ts';

interface UndatedOpenings {
  openings: ReadonlySet<LedgerLine>;
  /** They say once more what other openings hold: those of the sub-accounts, or the account's own that has a day. */
  repeated: ReadonlySet<LedgerLine>;
  /** Amid its account such a row may be anything, and a main account's may hold what no sub-account names. */
  unclear: readonly LedgerLine[];
}

const netOf = ({ debitMinor, creditMinor }: LedgerLine) => debitMinor - creditMinor;

/** Whether a ledger begins with its newest lines: in one that is sorted by numbers only some accounts seem to. */
function isNewestFirst(accounts: Iterable<readonly LedgerLine[]>, undated: ReadonlySet<LedgerLine>): boolean {
  let falls = false;
  for (const own of accounts) {
    const days = own.flatMap((line) => (undated.has(line) ? [] : line.txDate));
    if (days.some((day, at) => day > (days[at - 1] ?? day))) return false;
    falls ||= days[0] !== days.at(-1);
  }
  return falls;
}

/** A line without a day opens its account where it stands before all others of it. */
export function* undatedOpenings(
  lines: readonly LedgerLine[],
  undated: ReadonlySet<LedgerLine>,
  isCarried: (line: LedgerLine) => boolean,
): Steps<UndatedOpenings> {
  const [openings, repeated] = [new Set<LedgerLine>(), new Set<LedgerLine>()];
  const unclear: LedgerLine[] = [];
  if (!undated.size) return { openings, repeated, unclear };
  const accounts = yield* linesByOwner(lines);
  const above = new Set(accountsAboveOthers(lines));
  const shared = new Set(lines.flatMap((line) => (line.counterpartyCode ? [line.accountCode] : [])));
  const isAbove = ({ accountCode, counterpartyCode }: LedgerLine) =>
    above.has(accountCode) || (!counterpartyCode && shared.has(accountCode));
  const lowest = lines.filter((line) => !isAbove(line));
  // The sub-accounts open without a day each, or in a voucher that has one.
  const opened = [lowest.filter((line) => undated.has(line)), lowest.filter(isCarried)];
  const isSumOfOthers = (line: LedgerLine) =>
    opened.some((some) => {
      const own = some.filter(
        ({ accountCode }) => accountCode === line.accountCode || isBelow(accountCode, line.accountCode),
      );
      return own.reduce((sum, other) => sum + netOf(other), 0n) === netOf(line);
    });
  const begins = isNewestFirst(accounts.values(), undated) ? -1 : 0;
  for (const line of lines) {
    if (!undated.has(line)) continue;
    const own = accounts.get(ownerOf(line)) ?? [];
    const others = own.filter((other) => !undated.has(other));
    // A ledger that begins with its newest lines ends each account with its opening.
    const next = others.at(begins);
    if (!next && isAbove(line)) {
      if (isSumOfOthers(line)) repeated.add(line);
      else unclear.push(line);
    } else if (own.at(begins) !== line) unclear.push(line);
    else if (next && isCarried(next) && netOf(next) === netOf(line)) repeated.add(line);
    else openings.add(line);
  }
  return { openings, repeated, unclear };
}
