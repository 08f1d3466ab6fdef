import { tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import { findGroup } from '../../../analiz/tablolar/chart/groups.ts';
import { type BalanceSide, isDeduction, normalSideOf } from '../../../analiz/tablolar/chart/normal-side.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';

/** A line that was read from a statement: without turnovers, so the balances stand for them. */
export function statementLine(
  rowNo: number,
  accountCode: string,
  accountName: string,
  side: BalanceSide,
  amount: Decimal,
): ParsedMizanLine {
  const debit = side === 'borc' ? amount.abs() : ZERO;
  const credit = side === 'alacak' ? amount.abs() : ZERO;
  return {
    rowNo,
    accountCode,
    accountName,
    debitTotal: debit,
    creditTotal: credit,
    debitBalance: debit,
    creditBalance: credit,
  };
}

/** An item that lowers its side of the balance sheet, printed with a minus or without. */
export const isContraItem = (code: string, label: string): boolean =>
  [label, findGroup(code)?.name, tekduzenAccount(code.slice(0, 3))?.name].some((name) =>
    isDeduction(name ?? ''),
  );

const OTHER_SIDE: Readonly<Record<BalanceSide, BalanceSide>> = { borc: 'alacak', alacak: 'borc' };

/** The side of a balance-sheet item; an item of the income statement stands on its own side whatever its sign. */
export function sideOfItem(code: string, isReduced: boolean): BalanceSide {
  const side = normalSideOf(code, '');
  return isReduced && /^[1-5]/.test(code) ? OTHER_SIDE[side] : side;
}
