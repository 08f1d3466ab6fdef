import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, moneyEquals, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import { groupOfCode } from './groups.ts';
import { isContraItem, sideOfItem, statementLine } from './statement-line.ts';

/** A printed row of a balance sheet or income statement that the chart of accounts knows. */
export interface StatementRow {
  rowNo: number;
  /** A two-digit group or a three-digit account. */
  code: string;
  label: string;
  kind: 'GRUP' | 'KALEM';
  /** One for each printed period. */
  amounts: readonly Decimal[];
}

export interface GroupTotal {
  label: string;
  total: Decimal;
  itemSum: Decimal;
}

export interface ColumnLines {
  lines: ParsedMizanLine[];
  /** Groups whose items don't add up to the printed total, by their two digits. */
  mismatches: ReadonlyMap<string, GroupTotal>;
}

/** The result of the period has an account for a profit and one for a loss. */
const accountOf = (code: string, amount: Decimal) =>
  code === '59' || code === '590' ? (amount.isNegative() ? '591' : '590') : code;

export const checksumWarning = ({ label, total, itemSum }: GroupTotal) =>
  `"${label}" grubu: alt kalem toplamı ${formatTRY(itemSum)} ≠ grup toplamı ${formatTRY(total)} (fark ${formatTRY(total.minus(itemSum))}) — PDF'ten eksik/yanlış okunan alt kalem olabilir.`;

/** The lines of one printed period; a group counts through its items, by itself only when it has none. */
export function columnLines(rows: readonly StatementRow[], column: number): ColumnLines {
  const groupsWithItems = new Set(
    rows.filter(({ kind }) => kind === 'KALEM').map(({ code }) => groupOfCode(code)),
  );
  const totals = new Map<string, GroupTotal>();
  const lines: ParsedMizanLine[] = [];
  for (const { rowNo, code, label, kind, amounts } of rows) {
    const groupCode = groupOfCode(code);
    const amount = amounts[column] ?? ZERO;
    const isReduced = amount.isNegative() || isContraItem(code, label);
    const contribution = toMoney(isReduced ? amount.abs().negated() : amount);
    if (kind === 'GRUP' && groupsWithItems.has(groupCode)) {
      totals.set(groupCode, { label, total: contribution, itemSum: ZERO });
      continue;
    }
    if (kind === 'GRUP' && amount.isZero()) continue;
    lines.push(statementLine(rowNo, accountOf(code, amount), label, sideOfItem(code, isReduced), amount));
    const group = totals.get(groupCode);
    if (group) group.itemSum = group.itemSum.plus(contribution);
  }
  const mismatches = [...totals].filter(
    ([, { total, itemSum }]) => !moneyEquals(total, itemSum, SUBTOTAL_TOLERANCE.value),
  );
  return { lines, mismatches: new Map(mismatches) };
}
