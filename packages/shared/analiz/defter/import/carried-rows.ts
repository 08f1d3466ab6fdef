// A printed cash book repeats its balance on each page and in each month, under whatever name.
import { ZERO } from '../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import type { Row } from '../../../sheets/sheet.ts';
import { UNCOUNTED_REASONS } from '../uncounted.ts';
import type { BookImportMapping } from './columns.ts';

const BALANCE = /^(?:kasa )?(?:bakiye(?:si)?|kalan|kasa|mevcut)$/;

export const CARRIED = `Bakiyeyi değiştirmeyen satır: ${UNCOUNTED_REASONS.devir}.`;

/** Whether a row's receipt is the balance above it, which it leaves as it was: no money came in. */
export function carriedReader(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1, expenseAmount = -1 }: BookImportMapping,
): (at: number) => boolean {
  const column = (rows[headerRow] ?? []).findIndex((heading) => BALANCE.test(normalizeImportText(heading)));
  const carried = new Set<number>();
  if (column < 0 || expenseAmount < 0) return () => false;
  let before = ZERO;
  let isRunning = false;
  for (const [at, row] of rows.entries()) {
    if (at <= headerRow || row.some(namesTotal)) continue;
    const [balance, received, spent] = [column, amount, expenseAmount].map(
      (own) => readNumber(row[own] ?? null).value,
    );
    if (!balance) continue;
    const moved = (received ?? ZERO).minus(spent ?? ZERO);
    if (!balance.isZero() && balance.eq(before) && moved.eq(balance)) carried.add(at);
    // What is left of each row alone is no balance.
    else if (!before.isZero() && !moved.isZero() && before.plus(moved).eq(balance)) isRunning = true;
    before = balance;
  }
  return (at) => isRunning && carried.has(at);
}

/** How many rows lower the balance by an amount that has no minus; none where it isn't that of all rows. */
export function unsignedCosts(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1, expenseAmount, kind }: BookImportMapping,
): number {
  const column = (rows[headerRow] ?? []).findIndex((heading) => BALANCE.test(normalizeImportText(heading)));
  if (column < 0 || expenseAmount !== undefined || kind !== undefined) return 0;
  const lines = rows.slice(headerRow + 1).flatMap((row) => {
    const [balance, moved] = [column, amount].map((own) => readNumber(row[own] ?? null).value);
    return balance && moved && !row.some(namesTotal) ? [{ balance, moved }] : [];
  });
  const steps = lines.slice(1).map(({ balance, moved }, at) => ({
    moved,
    grown: balance.minus(lines[at]?.balance ?? ZERO),
  }));
  return steps.every(({ moved, grown }) => grown.abs().eq(moved.abs()))
    ? steps.filter(({ moved, grown }) => moved.gt(ZERO) && grown.lt(ZERO)).length
    : 0;
}
