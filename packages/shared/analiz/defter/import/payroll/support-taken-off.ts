// The state's support for the least wages is set off against the premium (5510 sayılı Kanun geçici md. 112): payrolls have the whole
// premium in their cost, and only its payment tells that less was owed.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/two-lists.ts';
import { monthPaidFor } from '../days/month-told.ts';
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

/** The same of the payroll for which an entry may be the premium. */
export function takenOffBy(
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): number | null {
  const month = monthPaidFor(entry) ?? addMonths(monthOf(entry.entryDate), -1);
  const own = payroll.filter(({ entryDate }) => monthOf(entryDate) === month);
  const rules = duties[month];
  return rules && own.length ? takenOff(entry.amountMinor, own, rules) : null;
}

/** Whether a payment of some premium is that of a payroll, though its text doesn't say whose: "PRİM 10/2026". */
export const isPremiumBySum = (
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): boolean =>
  entry.kind === 'gider' &&
  !entry.vatMinor &&
  /\b(?:prim|sigorta)/.test(normalizeImportText(entry.description)) &&
  takenOffBy(entry, payroll, duties) !== null;

/** The support that payments of a payroll's premiums prove. */
export const supportsIn = <Entry extends ListedEntry>(
  paid: readonly Entry[],
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
): [Entry, number][] =>
  paid.flatMap((entry) => {
    const isPremium = categoryOf(entry) === 'sgk' || isPremiumBySum(entry, payroll, duties);
    const minor = isPremium ? takenOffBy(entry, payroll, duties) : null;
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
