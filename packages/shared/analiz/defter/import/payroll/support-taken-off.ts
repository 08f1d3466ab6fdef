// The state's support for the least wages is set off against the premium (5510 sayılı Kanun geçici md. 112): payrolls have the whole
// premium in their cost, and only its payment tells that less was owed.
import { payDayOf } from '../../../../dates/due-day.ts';
import { addMonths, monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { spansUntil } from '../days/months-at-once.ts';
import { partWithin } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { provenTogether } from './paid-in-parts.ts';
import { grossOf } from './premium-rates.ts';
import type { DutiesByMonth, DutyRules } from './taxes-paid.ts';
import { columnsOf, isTypedShare } from './wages-columns.ts';

const SUPPORT = 'Asgari ücret desteği';
const RELIEF = 'SGK işveren payı indirimi';

/** Whether an entry is what the state paid of a premium. */
export const isTakenOff = ({ description }: { description: string }): boolean =>
  [SUPPORT, RELIEF].includes(description);

const sumOf = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** More than any employer's share of a gross wage. */
const MOST_OF_EMPLOYER = 0.3;

/** Wages with their employer's share, wages alone, and shares alone. */
function partsOf(payroll: readonly ListedEntry[]): Record<'whole' | 'wages' | 'shares', ListedEntry[]> {
  const textOf = ({ description }: ListedEntry) => normalizeImportText(description);
  const whole = payroll.filter((entry) => /\bbrut\b.*\bisveren\b/.test(textOf(entry)));
  const others = payroll.filter((entry) => !whole.includes(entry));
  const shares = others.filter((entry) => categoryOf(entry) === 'sgk' || /\bisveren\b/.test(textOf(entry)));
  return { whole, shares, wages: others.filter((entry) => !shares.includes(entry)) };
}

/** What the premiums of both sides come to for a month's payroll; none where it has nothing of the employer's. */
function dueOf(payroll: readonly ListedEntry[], employer: number, employee: number): number | null {
  const { whole, wages, shares } = partsOf(payroll);
  if (!whole.length && !shares.length) return null;
  // Beside a net wage stand the premiums of both sides.
  if (!whole.length && sumOf(shares) > sumOf(wages) * MOST_OF_EMPLOYER) return sumOf(shares);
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

interface Due {
  minor: number;
  /** The wages whose employers may still be relieved, and what these would pay of them. */
  unrelievedMinor: number;
  share: number;
}

/** What may have been due for a payroll: what its own columns tell, or what its costs come to for each relief. */
export function duesOf(payroll: readonly ListedEntry[], rules: DutyRules): Due[] {
  const { employerShares, employeeShare, columns } = rules;
  const told = columnsOf(payroll, columns);
  const whole = Math.max(...employerShares);
  if (told && told.premiumMinor !== null)
    return [{ minor: told.premiumMinor, unrelievedMinor: told.unrelievedMinor, share: whole }];
  // Who types the share as he is told knows nothing of his own relief.
  if (payroll.some(isTypedShare)) {
    const { wages, shares } = partsOf(payroll);
    const share = employerShares.find(
      (one) => Math.abs(sumOf(wages) * one - sumOf(shares)) <= payroll.length,
    );
    const minor = sumOf(wages) * employeeShare + sumOf(shares);
    if (share) return [{ minor, unrelievedMinor: sumOf(wages), share }];
  }
  return employerShares.flatMap((employer) => {
    const minor = dueOf(payroll, employer, employeeShare);
    const isWhole = employer === whole;
    return minor === null
      ? []
      : [{ minor, unrelievedMinor: isWhole ? minor / (employer + employeeShare) : 0, share: whole }];
  });
}

export interface TakenOff {
  /** The state's support for the least wages: that of whole days, to the kuruş. */
  supportMinor: number;
  /** What the state paid of the employer's share, where the payroll has it whole (5510 md. 81/ı). */
  reliefMinor: number;
  /** Its payment is that of the withheld taxes as well, whose own parts come first. */
  isBesideTax?: boolean;
  /** Whose wages the premium is for, where its sum proves that. */
  months?: readonly string[];
}

/** The places of both among what a payment has beside a payroll. */
export const partsOfSupport = ({ isBesideTax = false }: TakenOff): readonly [number, number] =>
  isBesideTax ? [3, 4] : [1, 2];

/** A line of all wages names nobody: it has no more workers than earn the least wage. */
const mostWorkersIn = (payroll: readonly ListedEntry[], { leastWageMinor }: DutyRules): number =>
  payroll.reduce((sum, { counterparty, description, amountMinor }) => {
    const isOfOne = counterparty !== null || description.includes(' · ');
    return sum + (isOfOne ? 1 : Math.max(1, Math.floor(amountMinor / leastWageMinor)));
  }, 0);

/** How much was taken off a premium. Null where the payment isn't what was due. */
function takenOff(paidMinor: number, payroll: readonly ListedEntry[], rules: DutyRules): TakenOff | null {
  const { employerShares, dailySupportMinor, daysOfMonth } = rules;
  if (isWithoutApprentices(paidMinor, payroll, rules)) return { supportMinor: 0, reliefMinor: 0 };
  for (const { minor, unrelievedMinor, share } of duesOf(payroll, rules)) {
    const reliefs = new Set([0, ...employerShares.map((one) => Math.max(0, share - one))]);
    for (const relief of unrelievedMinor ? reliefs : [0]) {
      const due = minor - unrelievedMinor * relief;
      const days = dailySupportMinor ? Math.round((due - paidMinor) / dailySupportMinor) : 0;
      const isWhole = Math.abs(due - paidMinor - days * dailySupportMinor) <= payroll.length;
      if (isWhole && days >= 0 && days <= mostWorkersIn(payroll, rules) * daysOfMonth)
        return {
          supportMinor: days * dailySupportMinor,
          reliefMinor: relief ? Math.round(minor) - paidMinor - days * dailySupportMinor : 0,
        };
    }
  }
  return null;
}

/** The same of all that was paid for a month's staff in one sum: wages and premiums come to its cost less the support. */
function takenOffCost(paidMinor: number, payroll: readonly ListedEntry[], rules: DutyRules): TakenOff | null {
  const monthlyMinor = rules.dailySupportMinor * rules.daysOfMonth;
  const less = sumOf(payroll) - paidMinor;
  const workers = monthlyMinor ? Math.round(less / monthlyMinor) : 0;
  const isWhole = Math.abs(less - workers * monthlyMinor) <= payroll.length;
  return isWhole && workers > 0 && workers <= mostWorkersIn(payroll, rules)
    ? { supportMinor: workers * monthlyMinor, reliefMinor: 0 }
    : null;
}

/** Whether a premium is what was really paid beside an untaxed net wage: the legal share of its gross one, less the state's support. */
export const isLessSupport = (netMinor: number, paidMinor: number, duties: DutiesByMonth): boolean =>
  Object.values(duties).some(({ employeeShare, leastWageMinor, dailySupportMinor, daysOfMonth }) => {
    const months = Math.min(1, netMinor / (1 - employeeShare) / leastWageMinor);
    const supportMinor = Math.round(months * daysOfMonth) * dailySupportMinor;
    return supportMinor > 0 && grossOf(netMinor, paidMinor + supportMinor)?.areOfBoth === true;
  });

/** By the end of which month a payment was due: where that is no working day, it is made in the first days of the next one. */
export function monthDue({ entryDate }: Pick<ListedEntry, 'entryDate'>): string {
  const before = addMonths(monthOf(entryDate), -1);
  return entryDate <= payDayOf(monthEnd(before)) ? before : monthOf(entryDate);
}

export interface PremiumOf extends TakenOff {
  /** Whose wages it is for. */
  months: string[];
}

/**
 * Which months' premiums an entry's sum proves it to be: those of the month before or of the one that it names, or of more and more
 * months at once, as who is short of cash pays them.
 */
export function premiumBySum(
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
  ofMonths: ReadonlySet<ListedEntry> = new Set(),
): PremiumOf | null {
  const before = addMonths(monthDue(entry), ofMonths.has(entry) ? 0 : -1);
  const month = monthPaidFor(entry) ?? before;
  const wages = Map.groupBy(payroll, ({ entryDate }) => monthOf(entryDate));
  for (const months of [[month], ...spansUntil(before, (one) => wages.has(one)).slice(1)]) {
    const own = months.flatMap((one) => wages.get(one) ?? []);
    const rules = duties[months.at(-1) ?? month];
    const less =
      rules && own.length
        ? (takenOff(entry.amountMinor, own, rules) ??
          (isOfStaffsColumn(entry) ? takenOffCost(entry.amountMinor, own, rules) : null))
        : null;
    if (less) return { ...less, months };
  }
  return null;
}

const OF_STAFF = /^(?:personel|eleman|isci|calisan)\w*(?: (?:gider|masraf|odeme)\w*)?$/;

/** Whether an entry is of a column that has all that the staff costs, its premiums and taxes as well: "Personel", "Eleman gideri". */
export const isOfStaffsColumn = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'personel' && OF_STAFF.test(normalizeImportText(entry.description));

/** Whether an entry may be a premium, though its text doesn't say whose: "PRİM 10/2026". */
const mayBePremium = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'sgk' ||
  (entry.kind === 'gider' &&
    !entry.vatMinor &&
    (/\b(?:prim|sigorta)/.test(normalizeImportText(entry.description)) || isOfStaffsColumn(entry)));

/** The same of what is called a premium. */
export const premiumOf = (
  entry: ListedEntry,
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
  ofMonths?: ReadonlySet<ListedEntry>,
): PremiumOf | null => (mayBePremium(entry) ? premiumBySum(entry, payroll, duties, ofMonths) : null);

export const sumTakenOff = (less?: TakenOff): number => (less?.supportMinor ?? 0) + (less?.reliefMinor ?? 0);

/** What payments of a payroll's premiums prove to be taken off. */
export const supportsIn = <Entry extends ListedEntry>(
  paid: readonly Entry[],
  payroll: readonly ListedEntry[],
  duties: DutiesByMonth,
  ofMonths?: ReadonlySet<ListedEntry>,
): [Entry, TakenOff][] => {
  const premiums = paid.map((entry) => ({ entry, less: premiumOf(entry, payroll, duties, ofMonths) }));
  const open = premiums.flatMap(({ entry, less }) => (less || !mayBePremium(entry) ? [] : entry));
  const together = provenTogether(open, (whole) => premiumOf(whole, payroll, duties)).flatMap(
    ({ parts: [entry], found: less }) => (entry ? { entry, less } : []),
  );
  return [...premiums, ...together].flatMap(({ entry, less }) =>
    less && sumTakenOff(less) ? [[entry, less]] : [],
  );
};

/** Wages count with their whole premiums: what of these nobody had to pay is income. */
export const supportsEarned = <Entry extends ImportedEntry>(
  leftOut: readonly (readonly [Entry, TakenOff])[],
): Entry[] =>
  leftOut.flatMap(([entry, less]) => {
    const [support, relief] = partsOfSupport(less);
    const premiumMonth = less.months?.at(-1);
    return [
      { part: partWithin(entry, support), description: SUPPORT, amountMinor: less.supportMinor },
      { part: partWithin(entry, relief), description: RELIEF, amountMinor: less.reliefMinor },
    ].flatMap((income) =>
      income.amountMinor
        ? {
            ...entry,
            ...income,
            ...(premiumMonth && { premiumMonth }),
            kind: 'gelir' as const,
            expenseCategory: null,
            counterparty: null,
          }
        : [],
    );
  });

/** "asgari ücret desteği (1.269,90 ₺)" */
export function namesTakenOff(all: readonly TakenOff[]): string {
  const sumOfAll = (what: 'supportMinor' | 'reliefMinor') => all.reduce((sum, less) => sum + less[what], 0);
  return [
    { name: 'asgari ücret desteği', minor: sumOfAll('supportMinor') },
    { name: 'işveren payı indirimi', minor: sumOfAll('reliefMinor') },
  ]
    .flatMap(({ name, minor }) => (minor ? `${name} (${formatMoneyMinor(minor)})` : []))
    .join(' ve ');
}

export function ofSupportsEarned(leftOut: readonly (readonly [unknown, TakenOff])[]): string[] {
  const names = namesTakenOff(leftOut.map(([, less]) => less));
  return names
    ? [
        `Almadığınız SGK ödemesinden ${names} düşülmüş; bordro primi tam gider yazdığı için gelir yazılır (5510 sayılı Kanun).`,
      ]
    : [];
}
