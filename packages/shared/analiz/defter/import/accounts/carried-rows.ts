// A printed cash book repeats its balance on each page and in each month, under whatever name.
import { headingWithoutCurrency } from '../../../../kur/heading-currency.ts';
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { UNCOUNTED_REASONS } from '../../uncounted.ts';
import type { BookImportMapping } from '../headings/columns.ts';

const BALANCE = /^(?:kasa )?(?:bakiye(?:si)?|kalan|kasa|mevcut)$/;

export const hasBalance = (headings: Row): boolean =>
  headings.some((heading) => BALANCE.test(normalizeImportText(headingWithoutCurrency(cellText(heading)))));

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

interface Movement {
  moved: Decimal;
  /** By how much the balance is larger than before it. */
  grown: Decimal;
}

/** What moved the balance that stands beside the amounts, as far as the rows still follow each other; the newest may stand first. */
function movementsIn(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1 }: BookImportMapping,
): { steps: Movement[]; isWhole: boolean } {
  const column = (rows[headerRow] ?? []).findIndex((heading) =>
    BALANCE.test(headingWithoutCurrency(cellText(heading))),
  );
  const numberOf = (row: Row, own: number) => readNumber(row[own] ?? null).value ?? ZERO;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  // What is owed of each amount after what was paid of it runs no further.
  const isOwed = (rows[headerRow] ?? []).some(
    (heading, paid) =>
      /^(?:odenen|alinan|tahsil)/.test(normalizeImportText(heading)) &&
      below.every((row) => numberOf(row, amount).minus(numberOf(row, paid)).eq(numberOf(row, column))),
  );
  if (column < 0 || isOwed) return { steps: [], isWhole: false };
  const lines = rows.slice(headerRow + 1).flatMap((row) => {
    const [balance, moved] = [column, amount].map((own) => readNumber(row[own] ?? null).value);
    return balance && moved?.isZero() === false && !row.some(namesTotal) ? [{ balance, moved }] : [];
  });
  const [oldestFirst = [], newestFirst = []] = [lines, lines.toReversed()].map((ordered) =>
    ordered.slice(1).flatMap(({ balance, moved }, at) => {
      const grown = balance.minus(ordered[at]?.balance ?? ZERO);
      return grown.abs().eq(moved.abs()) ? [{ moved, grown }] : [];
    }),
  );
  const steps = newestFirst.length > oldestFirst.length ? newestFirst : oldestFirst;
  return { steps, isWhole: steps.length === lines.length - 1 };
}

/** How many rows lower the balance by an amount that has no minus; none where it isn't that of all rows. */
export function unsignedCosts(rows: readonly Row[], headerRow: number, mapping: BookImportMapping): number {
  if (mapping.expenseAmount !== undefined || mapping.kind !== undefined) return 0;
  const { steps, isWhole } = movementsIn(rows, headerRow, mapping);
  return isWhole ? steps.filter(({ moved, grown }) => moved.gt(ZERO) && grown.lt(ZERO)).length : 0;
}

/** Whose purchases and payments move a balance of their own. */
const CUSTOMER = /^(?:hasta|musteri|muvekkil|danisan|ogrenci|cari|firma)\b/;

/** Whether all that a list has is money that came or went. */
export const isOfMoney = (headings: Row): boolean =>
  hasBalance(headings) && !headings.some((heading) => CUSTOMER.test(normalizeImportText(heading)));

/** Only a bank numbers its slips. */
const SLIP = /\bdekont\b/;
const PAID_OF_IT = /^(?:odenen|alinan|tahsil)/;

/**
 * Whether a list is an account of money, on which anybody may have paid for anything. Its columns tell it, not what stands on it: it
 * is the same account in a month in which money only came in.
 */
export function isAccountsList(
  headings: Row,
  { amount, expenseAmount, counterparty }: BookImportMapping,
): boolean {
  if (amount === undefined || expenseAmount !== undefined) return expenseAmount !== undefined;
  const texts = Array.from(headings, normalizeImportText);
  // Beside a payer and what he has paid stands what he still owes.
  if (counterparty !== undefined || texts.some((text) => PAID_OF_IT.test(text))) return false;
  return isOfMoney(headings) || texts.some((text) => SLIP.test(text));
}

/** Whether the amounts are what came into an account and, with a minus, went out of it: its balance runs with them. */
export function isOfAccount(rows: readonly Row[], headerRow: number, mapping: BookImportMapping): boolean {
  if (mapping.expenseAmount !== undefined) return false;
  if (rows[headerRow]?.some((heading) => CUSTOMER.test(normalizeImportText(heading)))) return false;
  const { steps } = movementsIn(rows, headerRow, mapping);
  return steps.length > 0 && steps.every(({ moved, grown }) => grown.eq(moved));
}
