// What a bank or a platform hands on of sales, once it has kept its commission.
import { monthOf } from '../../../../dates/months.ts';
import {
  apart,
  isMonthly,
  isSales,
  type ListedEntry,
  listOf,
  PAID_WITHIN_DAYS,
  sumOf,
  textOf,
} from './listed-entries.ts';
import { hasOwnSum } from './one-payment.ts';

/** A bank keeps less than this of what cards paid, and of each payment the same share. */
const MOST_KEPT = 0.07;

const FEWEST_PAYOUTS = 3;

const ROUNDED_MINOR = 2;

/** What cards paid for sales of another list, one by one or a day's at once, once the bank has taken its commission. */
export function paidLessCommission<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly ListedEntry[],
): Entry[] {
  const sold = others.filter((entry) => isSales(entry) && entry.amountMinor > 0);
  const ofDays = Map.groupBy(sold, ({ entryDate }) => entryDate).values();
  const bySum = Map.groupBy([...sold.map((entry) => [entry]), ...ofDays], sumOf);
  const isSoldFor = (minor: number, entry: Entry): boolean =>
    (bySum.get(minor) ?? []).some(
      ([first]) => first && first.entryDate <= entry.entryDate && apart(first, entry) <= PAID_WITHIN_DAYS,
    );
  return [...Map.groupBy(money, listOf).values()].flatMap((list) => {
    const received = list.filter((entry) => isSales(entry) && !isMonthly(entry));
    const [largest] = received.toSorted((a, b) => b.amountMinor - a.amountMinor);
    if (!largest || received.length < FEWEST_PAYOUTS) return [];
    const paidAt = (share: number) =>
      received.filter((entry) => {
        const whole = Math.round(entry.amountMinor / share) - ROUNDED_MINOR;
        return Array.from({ length: 2 * ROUNDED_MINOR + 1 }, (_, more) => whole + more).some((minor) =>
          isSoldFor(minor, entry),
        );
      });
    const isProof = (paid: readonly Entry[]) =>
      new Set(paid.map(({ amountMinor }) => amountMinor)).size >= FEWEST_PAYOUTS &&
      paid.length * 2 >= received.length;
    const shares = [...bySum.keys()]
      .filter((minor) => isSoldFor(minor, largest))
      .map((minor) => largest.amountMinor / minor)
      .filter((share) => share < 1 && share > 1 - MOST_KEPT);
    return shares.map(paidAt).find(isProof) ?? [];
  });
}

const BY_CARD = /\b(?:pos|(?:kredi|banka) kart\w*|kartli|uye is ?yeri)\b/;

const COMMISSION = /\bkomisyon/;

/** A bank's rates have two decimals. */
const RATE = 10_000;

/** What the bank has kept of the card payments that one list names so and others have as whole sales. */
function keptByBank<Entry extends ListedEntry>(money: readonly Entry[], others: readonly Entry[]): number {
  const paid = money.filter((entry) => isSales(entry) && !entry.vatMinor && BY_CARD.test(textOf(entry)));
  const months = new Set(paid.map(({ entryDate }) => monthOf(entryDate)));
  const isCommission = (entry: Entry) =>
    !isSales(entry) && months.has(monthOf(entry.entryDate)) && COMMISSION.test(textOf(entry));
  if (!paid.length || [...money, ...others].some(isCommission)) return 0;
  const sold = others.filter((entry) => isSales(entry) && entry.amountMinor > 0);
  const kept = paid.flatMap((entry) => {
    const wholes = sold
      .filter((sale) => sale.entryDate <= entry.entryDate && apart(sale, entry) <= PAID_WITHIN_DAYS)
      .map((sale) => sumOf([sale]));
    if (wholes.includes(entry.amountMinor)) return [];
    return [...new Set(wholes)].flatMap((whole) => {
      const keptMinor = whole - entry.amountMinor;
      const rate = Math.round((keptMinor / whole) * RATE);
      const isRate = rate > 0 && rate < MOST_KEPT * RATE && Math.abs((whole * rate) / RATE - keptMinor) < 1;
      return isRate ? { rate, keptMinor, isOwnSum: hasOwnSum(entry) } : [];
    });
  });
  const [most = []] = [...Map.groupBy(kept, ({ rate }) => rate).values()].sort((a, b) => b.length - a.length);
  // One or two round sums are as much less than some sale by chance.
  const isProof =
    most.length >= FEWEST_PAYOUTS || most.every(({ rate, isOwnSum }) => isOwnSum && rate % 10 === 0);
  return isProof && most.length * 2 >= paid.length
    ? most.reduce((sum, { keptMinor }) => sum + keptMinor, 0)
    : 0;
}

/** The same, whichever of the lists comes first. */
export const keptOfCards = <Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
): number => keptByBank(rows, inBook) + keptByBank(inBook, rows);
