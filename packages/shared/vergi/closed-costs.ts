import { type Decimal, ZERO } from '../money/decimal.ts';

export interface CostLine {
  code: string;
  /** Debit less credit. */
  net: Decimal;
  /** The turnovers, where the trial balance has them. */
  debit?: Decimal | undefined;
  credit?: Decimal | undefined;
}

const GROUP = 2;

/** The account against which accounts of costs are emptied: each month, before a return or when the year ends. */
function emptiedAgainst(code: string): string | null {
  if (code.startsWith('6')) return '690';
  if (code.startsWith('79')) return '798';
  return code.startsWith('7') ? `${code.slice(0, GROUP)}1` : null;
}

/** "771 Genel Yönetim Giderleri Yansıtma Hesabı" */
export const reflectsCosts = (code: string): boolean =>
  code.startsWith('7') && code.startsWith(emptiedAgainst(code) ?? ' ');

/** Tells what an account of costs held before it was emptied: its balance is gone by the time of the return that asks for it. */
export function costsBeforeClosing(lines: readonly CostLine[]): (line: CostLine) => Decimal {
  const emptied = new Set(
    lines.flatMap(({ code, debit }) => {
      const account = emptiedAgainst(code);
      return account && code.startsWith(account) && debit?.gt(0) ? [account] : [];
    }),
  );
  // Some offices leave the reflecting account out.
  const groups = Map.groupBy(
    lines.filter(({ code }) => code.startsWith('7')),
    ({ code }) => emptiedAgainst(code),
  );
  for (const [account, own] of groups)
    if (account && own.every(({ net }) => net.isZero())) emptied.add(account);
  return ({ code, net, credit = ZERO }) =>
    emptied.has(emptiedAgainst(code) ?? '') && !reflectsCosts(code) ? net.plus(credit) : net;
}
