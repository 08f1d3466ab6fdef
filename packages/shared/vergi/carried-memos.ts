// Few offices even out their memo accounts when the year ends: they go on with last year's sum.
import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder } from '../analiz/tablolar/lines/sums.ts';
import { isParentOf } from '../belge/taninma/mizan/leaf-selection.ts';
import { Decimal, ZERO } from '../money/decimal.ts';

export const MEMO_CLASS = '9';

interface MemoBalance {
  code: string;
  /** Debit less credit. */
  net: Decimal;
}

interface MemoAccount extends MemoBalance {
  /** What took from the account, where the trial balance tells. */
  credit?: Decimal | undefined;
}

const everHeld = ({ net, credit = ZERO }: MemoAccount): Decimal => net.plus(credit);

/** How much of last year's sum still stands on an account: it may have been evened out before or after the opening. */
const stillCarried = (account: MemoAccount, opened: Decimal): Decimal => {
  const { net, credit = ZERO } = account;
  const isEvenedOut = everHeld(account).lt(opened) || credit.gte(opened);
  return isEvenedOut ? ZERO : Decimal.max(Decimal.min(net, opened), ZERO);
};

/**
 * What of each memo account's balance comes from the year before. Neither list has accounts with others below them, but one
 * may be more detailed than the other.
 */
export function carriedOnMemos(
  accounts: readonly MemoAccount[],
  opening: readonly MemoBalance[],
): ReadonlyMap<string, Decimal> {
  const opened = new Map<string, Decimal>();
  for (const { code, net } of opening) {
    if (!code.startsWith(MEMO_CLASS) || !net.gt(0)) continue;
    const own = accounts.filter((account) => account.code === code || isParentOf(account.code, code));
    let left = net;
    const takers = own.length ? own : accounts.filter((account) => isParentOf(code, account.code));
    for (const account of takers) {
      const before = opened.get(account.code) ?? ZERO;
      const room = Decimal.max(everHeld(account).minus(before), ZERO);
      const share = own.length ? left : Decimal.min(left, room);
      opened.set(account.code, before.plus(share));
      left = left.minus(share);
    }
  }
  return new Map(
    accounts.flatMap((account) => {
      const carried = stillCarried(account, opened.get(account.code) ?? ZERO);
      return carried.gt(0) ? [[account.code, carried] as const] : [];
    }),
  );
}

/** A trial balance whose memo accounts have only what was added since the opening. */
export function withOwnMemos(
  lines: readonly ParsedMizanLine[],
  opening: readonly ParsedMizanLine[],
): ParsedMizanLine[] {
  const read = (all: readonly ParsedMizanLine[]) =>
    linesUnder(all, [MEMO_CLASS]).map((line) => ({
      code: line.accountCode.trim(),
      net: debitNetOf(line),
      credit: line.creditTotal,
    }));
  const carried = carriedOnMemos(read(lines), read(opening));
  return lines.map((line) => {
    const before = carried.get(line.accountCode.trim());
    return before ? { ...line, debitBalance: line.debitBalance.minus(before) } : line;
  });
}
