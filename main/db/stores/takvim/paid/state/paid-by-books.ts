// Taxes that the balances of a company's books prove to be paid, whoever paid them and from where.
import { monthEnd } from '#shared/dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { OwedAccount, OwedTaxes } from '../../../belge/owed-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import { WITHHELD } from '../open/open-taxes.ts';
import { monthsOf, STAMP_DUTY } from '../payments/deadline-words.ts';

const VAT = ofisTaxKey(TAKVIM_VERGI_TURLERI.kdv);
/** What is owed for these is always written on accounts for taxes. */
const ALWAYS_OWED: readonly string[] = [VAT, WITHHELD];
/** Rounding. */
const LIRA = 1_00;

/** Of a tax that is paid, an account may still have duties or what was rounded. */
const MOST_LEFT = 0.1;

interface OwedFor {
  accounts: readonly OwedAccount[];
  /** The taxes that stand there. */
  taxes: readonly string[];
}

/** The accounts on which a tax may stand: those that are named for it, with the wages' stamp duty or without it, or else all. */
function accountsOf(tax: string, accounts: readonly OwedAccount[]): OwedFor[] {
  const named = accounts.map((account) => ({ account, taxes: taxesNamedIn(account.name) }));
  const isOverdue = ({ code }: OwedAccount) => !code.startsWith('360');
  const withNames = (names: readonly string[]) =>
    named.flatMap(({ account, taxes }) =>
      isOverdue(account) || (taxes.size === 1 && names.some((name) => taxes.has(name))) ? account : [],
    );
  const names = tax === WITHHELD ? [tax, 'gelirvergisi'] : [tax];
  if (withNames(names).some((account) => !isOverdue(account)))
    return [names, ...(tax === WITHHELD ? [[...names, STAMP_DUTY]] : [])].map((some) => ({
      accounts: withNames(some),
      taxes: [tax],
    }));
  return ALWAYS_OWED.includes(tax) ? [{ accounts, taxes: ALWAYS_OWED }] : [];
}

/** Whether accounts owe just what the newest of some taxes ask for, all of those among them whose last day is still to come. */
function isOwedForNewer(
  heldMinor: number,
  newer: readonly { minor: number; slipMinor: number; isToCome: boolean }[],
  isLeft: (minor: number) => boolean,
): boolean {
  let [minor, slipMinor] = [0, 0];
  for (const [at, one] of newer.entries()) {
    minor += one.minor;
    slipMinor += one.slipMinor;
    const isNextToCome = newer[at + 1]?.isToCome ?? false;
    if (!isNextToCome && heldMinor <= slipMinor + LIRA && isLeft(heldMinor - minor)) return true;
  }
  return false;
}

/**
 * After its last day a tax that is open stands on its account, beside newer ones: where that owes no more than these, or less than
 * the tax, it is paid.
 */
export function isPaidByBooks(
  books: readonly Pick<OwedTaxes, 'on' | 'accounts'>[],
  asked: AskedTaxes,
  deadlines: readonly TaxDeadlineRow[],
  deadline: TaxDeadlineRow,
  unpaidMinor: number,
  /** Whether nothing shows that another tax was paid until a day. */
  isOpenOn: (other: TaxDeadlineRow, day: string) => boolean,
): boolean {
  const tax = returnKey(deadline);
  // Another tax that was paid twice may hide most of this one.
  const isLeft = (heldMinor: number) => -LIRA <= heldMinor && heldMinor < unpaidMinor * MOST_LEFT;
  const newest = deadlines
    .filter(({ dueDate }) => dueDate > deadline.dueDate)
    .toSorted((a, b) => b.dueDate.localeCompare(a.dueDate));
  return books.some(({ on, accounts: all }) => {
    if (on < deadline.dueDate) return false;
    return accountsOf(tax, all).some(({ accounts, taxes }) => {
      const creditedMinor = accounts.reduce((sum, one) => sum + one.creditedMinor, 0);
      if (creditedMinor < (asked.toPayOf(deadline) ?? Infinity)) return false;
      const heldMinor = accounts.reduce((sum, { minor }) => sum + Math.max(0, minor), 0);
      const newer = newest.flatMap((one) => {
        const last = monthsOf(one)?.last;
        const isOwed = last && monthEnd(last) <= on && taxes.includes(returnKey(one));
        const asks = isOwed ? asked.asksOf(one) : null;
        return asks?.minor && isOpenOn(one, on) ? { ...asks, isToCome: one.dueDate > on } : [];
      });
      const isToCome = newer.some((one) => one.isToCome);
      return (isToCome ? heldMinor <= LIRA : isLeft(heldMinor)) || isOwedForNewer(heldMinor, newer, isLeft);
    });
  });
}
