// The state's support for the least wages is set off against the premium (5510 sayılı Kanun geçici md. 112): payrolls have the whole
// premium in their cost, and only its payment tells that less was owed.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { spansUntil } from '../days/months-at-once.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { DutiesByMonth, DutyRules } from './taxes-paid.ts';

export const SUPPORT = 'Asgari ücret desteği';

const sumOf = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** What the premiums of both sides come to for a month's payroll; none where it has nothing of the employer's. */
function dueOf(payroll: readonly ListedEntry[], employer: number, employee: number): number | null {
  const textOf = ({ description }: ListedEntry) => normalizeImportText(description);
  const whole = payroll.filter((entry) => /\bbrut\b.*\bisveren\b/.test(textOf(entry)));
  const others = payroll.filter((entry) => !whole.includes(entry));
  const shares = others.filter((entry) => categoryOf(entry) === 'sgk' || /\bisveren\b/.test(textOf(entry)));
  const wages = others.filter((entry) => !shares.includes(entry));
  if (!whole.length && !shares.length) return null;
  return (sumOf(whole) / (1 + employer)) * (employer + employee) + sumOf(wages) * employee + sumOf(shares);
}

/** Whether a premium is what was due for a payroll's workers but for those who earn least: apprentices have none of their own. */
function isWithoutApprentices(
  paidMinor: number,
  payroll: readonly ListedEntry[],
  { employerShares, employeeShare }: DutyRules,
): boolean {
  const isShare = (entry: ListedEntry) => categoryOf(entry) === 'sgk';
  const wages = payroll.filter((entry) => !isShare(entry)).toSorted((a, b) => a.amountMinor - b.amountMinor);
  return wages.some((_, apprentices) => {
    const insured = [...payroll.filter(isShare), ...wages.slice(apprentices)];
    return employerShares.some((employer) => {
      const due = dueOf(insured, employer, employeeShare);
      return due !== null && Math.abs(due - paidMinor) <= insured.length;
    });
  });
}

/** How much of the support was taken off a premium: that of whole days, to the kuruş. Null where the payment isn't what was due. */
function takenOff(paidMinor: number, payroll: readonly ListedEntry[], rules: DutyRules): number | null {
  const { employerShares, employeeShare, dailySupportMinor, daysOfMonth } = rules;
  if (isWithoutApprentices(paidMinor, payroll, rules)) return 0;
  for (const employer of employerShares) {
    const due = dueOf(payroll, employer, employeeShare);
    if (due === null) return null;
    const days = dailySupportMinor ? Math.round((due - paidMinor) / dailySupportMinor) : 0;
    const isWhole = Math.abs(due - paidMinor - days * dailySupportMinor) <= payroll.length;
    if (isWhole && days >= 0 && days <= payroll.length * daysOfMonth) return days * dailySupportMinor;
  }
  return null;
}

export interface PremiumOf {
  /** Whose wages it is for. */
  months: string[];
  /** The state's support that was taken off it. */
  supportMinor: number;
}

/**
 * Which months' premiums an entry's sum proves it to be: those of the month before or of the one that it names, or of more and more
 * months at once, as who is short of cash pays them.
 */
export function premiumBySum(
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): PremiumOf | null {
  const before = addMonths(monthOf(entry.entryDate), -1);
  const month = monthPaidFor(entry) ?? before;
  const wages = Map.groupBy(payroll, ({ entryDate }) => monthOf(entryDate));
  for (const months of [[month], ...spansUntil(before, (one) => wages.has(one)).slice(1)]) {
    const own = months.flatMap((one) => wages.get(one) ?? []);
    const rules = duties[months.at(-1) ?? month];
    const supportMinor = rules && own.length ? takenOff(entry.amountMinor, own, rules) : null;
    if (supportMinor !== null) return { months, supportMinor };
  }
  return null;
}

/** Whether an entry may be a premium, though its text doesn't say whose: "PRİM 10/2026". */
const mayBePremium = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'sgk' ||
  (entry.kind === 'gider' &&
    !entry.vatMinor &&
    /\b(?:prim|sigorta)/.test(normalizeImportText(entry.description)));

/** The same of what is called a premium. */
export const premiumOf = (
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): PremiumOf | null => (mayBePremium(entry) ? premiumBySum(entry, payroll, duties) : null);

/** The support that payments of a payroll's premiums prove. */
export const supportsIn = <Entry extends ListedEntry>(
  paid: readonly Entry[],
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): [Entry, number][] =>
  paid.flatMap((entry) => {
    const minor = premiumOf(entry, payroll, duties)?.supportMinor;
    return minor ? [[entry, minor]] : [];
  });

/** Wages count with their whole premiums: what of these nobody had to pay is income. */
export const supportsEarned = <Entry extends ImportedEntry>(leftOut: readonly [Entry, number][]): Entry[] =>
  leftOut.map(([entry, amountMinor]) => ({
    ...entry,
    part: '1',
    kind: 'gelir',
    expenseCategory: null,
    counterparty: null,
    description: SUPPORT,
    amountMinor,
  }));

export const ofSupportsEarned = (leftOut: readonly [unknown, number][]): string[] =>
  leftOut.length
    ? [
        `Almadığınız SGK ödemesinden asgari ücret desteği düşülmüş (${formatMoneyMinor(leftOut.reduce((sum, [, minor]) => sum + minor, 0))}); bordro primi tam gider yazdığı için gelir yazılır (5510 sayılı Kanun).`,
      ]
    : [];
