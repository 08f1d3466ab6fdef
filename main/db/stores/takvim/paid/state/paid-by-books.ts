// Taxes that the balances of a company's books prove to be paid, whoever paid them and from where.
import { addDays } from '#shared/dates/iso-date.ts';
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

/** What the books of a day are held against. */
interface AskedOfBooks {
  asked: AskedTaxes;
  deadlines: readonly TaxDeadlineRow[];
  /** Whether nothing shows that another tax was paid until a day. */
  isOpenOn(other: TaxDeadlineRow, day: string): boolean;
}

type OwedOn = Omit<OwedTaxes, 'companyId'>;

const isOfMonthsUntil = (one: TaxDeadlineRow, day: string): boolean => {
  const last = monthsOf(one)?.last;
  return last !== undefined && monthEnd(last) <= day;
};

/** What a tax asked for on a day: a later correction stands in no books before it. */
function askedUntil({ asked }: AskedOfBooks, one: TaxDeadlineRow, day: string) {
  const asks = asked.asksOf(one);
  const addedMinor = asks ? asked.addedSince(one, day) : 0;
  return asks && { minor: asks.minor - addedMinor, slipMinor: asks.slipMinor - addedMinor };
}

/** What accounts that began with nothing should have begun with: the taxes of earlier months that were still to be paid. */
function openedWith({ since }: OwedOn, taxes: readonly string[], known: AskedOfBooks): number {
  if (!since) return 0;
  const before = known.deadlines.filter(
    (one) =>
      one.dueDate >= since &&
      taxes.includes(returnKey(one)) &&
      isOfMonthsUntil(one, addDays(since, -1)) &&
      known.isOpenOn(one, since),
  );
  return before.reduce((sum, one) => sum + (askedUntil(known, one, since)?.minor ?? 0), 0);
}

/** Whether a tax can stand on the accounts after its last day, or is told otherwise. */
function mayStandIn({ on, since, ledgerSince }: OwedOn, deadline: TaxDeadlineRow): boolean {
  const { dueDate } = deadline;
  if (on < dueDate || dueDate < (since ?? '')) return false;
  return !ledgerSince || dueDate < ledgerSince || !isOfMonthsUntil(deadline, addDays(ledgerSince, -1));
}

/** Whether the accounts owe no more than newer taxes, or less than this one. */
function arePaid(books: OwedOn, known: AskedOfBooks, deadline: TaxDeadlineRow, unpaidMinor: number): boolean {
  const { on, accounts: all, since } = books;
  // Another tax that was paid twice may hide most of this one.
  const isLeft = (heldMinor: number) => -LIRA <= heldMinor && heldMinor < unpaidMinor * MOST_LEFT;
  const newest = known.deadlines
    .filter(({ dueDate }) => dueDate > deadline.dueDate)
    .toSorted((a, b) => b.dueDate.localeCompare(a.dueDate));
  return accountsOf(returnKey(deadline), all).some(({ accounts, taxes }) => {
    const openedMinor = openedWith(books, taxes, known);
    const creditedMinor = accounts.reduce((sum, one) => sum + one.creditedMinor, openedMinor);
    if (creditedMinor < (askedUntil(known, deadline, on)?.minor ?? Infinity)) return false;
    const heldMinor = accounts.reduce(
      (sum, { minor }) => sum + (since ? minor : Math.max(0, minor)),
      openedMinor,
    );
    const newer = newest.flatMap((one) => {
      const isOwed = isOfMonthsUntil(one, on) && taxes.includes(returnKey(one));
      const asks = isOwed ? askedUntil(known, one, on) : null;
      return asks?.minor && known.isOpenOn(one, on) ? { ...asks, isToCome: one.dueDate > on } : [];
    });
    const isToCome = newer.some((one) => one.isToCome);
    return (isToCome ? heldMinor <= LIRA : isLeft(heldMinor)) || isOwedForNewer(heldMinor, newer, isLeft);
  });
}

/**
 * After its last day a tax that is open stands on its account, beside newer ones: where that owes no more than these, or less than
 * the tax, it is paid. What a correction has added since stays open.
 */
export function leftByBooks(
  books: readonly OwedOn[],
  known: AskedOfBooks,
  deadline: TaxDeadlineRow,
  unpaidMinor: number,
): number {
  const left = books.flatMap((one) => {
    if (!mayStandIn(one, deadline)) return [];
    const addedMinor = known.asked.addedSince(deadline, one.on);
    const isProven = addedMinor < unpaidMinor && arePaid(one, known, deadline, unpaidMinor - addedMinor);
    return isProven ? addedMinor : [];
  });
  return Math.min(unpaidMinor, ...left);
}
