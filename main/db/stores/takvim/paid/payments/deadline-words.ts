// What the words of the calendar's deadlines tell, and whether a payment's words mean the same.
import { monthsPaidBy, yearPaidBy } from '#shared/parametre/payment-months.ts';
import { taxesPaidBy } from '#shared/parametre/payment-title.ts';
import {
  instalmentNamedIn,
  isDeferredTax,
  monthsOfLabel,
  namesBothInstalments,
  provisionalTaxQuarter,
  taxesNamedIn,
} from '#shared/parametre/tax-deadline.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';

const taxesNamed = new WeakMap<TaxDeadlineRow, ReadonlySet<string>>();

/** Many companies have the same deadlines. */
export function taxesOf(deadline: TaxDeadlineRow): ReadonlySet<string> {
  const { taxType, title, note } = deadline;
  const taxes = taxesNamed.get(deadline) ?? taxesNamedIn(`${taxType} ${title} ${note ?? ''}`);
  taxesNamed.set(deadline, taxes);
  return taxes;
}

/** Of partners and the self-employed: no part of what is owed for the staff. */
export const paysOwnPremium = (title: string): boolean =>
  /\bbag[- ]?kur/.test(title) && !/\b(?:sgk|ssk)\b(?!\W*bag)/.test(title);

const deadlineWords = new WeakMap<
  TaxDeadlineRow,
  { isOwnPremium: boolean; instalment: string | undefined }
>();

function wordsOf(deadline: TaxDeadlineRow) {
  const { title, periodLabel } = deadline;
  const words = deadlineWords.get(deadline) ?? {
    isOwnPremium: paysOwnPremium(normalizeForSearch(title)),
    instalment: instalmentNamedIn(`${title} ${periodLabel}`),
  };
  deadlineWords.set(deadline, words);
  return words;
}

/** The deadlines that a payment may be for: unless both name an instalment, and another one, or it is a premium for oneself. */
export function isOfSame(payment: string): (deadline: TaxDeadlineRow) => boolean {
  const isOwnPremium = paysOwnPremium(normalizeForSearch(payment));
  const instalment = namesBothInstalments(payment) ? undefined : instalmentNamedIn(payment);
  return (deadline) => {
    const owed = wordsOf(deadline);
    if (isOwnPremium && !owed.isOwnPremium) return false;
    return !instalment || (owed.instalment ?? instalment) === instalment;
  };
}

export const STAMP_DUTY = 'damgavergisi';

export const namesStampDuty = (title: string): boolean => taxesPaidBy(title)?.has(STAMP_DUTY) ?? false;

/** The months from which taxes without a return may be paid (197 md. 9, 1319 md. 30). */
export const PAYABLE_FROM: Readonly<Record<string, readonly string[]>> = {
  mtv: ['01', '07'],
  emlakvergisi: ['03', '11'],
};

export function isPayableOn(day: string, tax: string, { dueDate }: TaxDeadlineRow): boolean {
  const first = PAYABLE_FROM[tax]?.findLast((month) => month <= dueDate.slice('yyyy-'.length));
  return first !== undefined && `${dueDate.slice(0, 'yyyy-'.length)}${first}-01` <= day && day <= dueDate;
}

export const halfOf = ({ title, periodLabel }: TaxDeadlineRow) =>
  instalmentNamedIn(`${title} ${periodLabel}`);

/**
 * “Ocak ve Temmuz MTV” names the months in which such a tax falls due, any other title those for which a tax is owed. Beside
 * a year they are that year's.
 */
export function halvesNamedBy(payment: CashflowItemRow, tax: string): string[] {
  if (!(tax in PAYABLE_FROM) || isDeferredTax(payment.title) || yearPaidBy(payment.title)) return [];
  return [
    ...new Set(monthsPaidBy(payment).map((month) => (month.slice('yyyy-'.length) <= '06' ? '1' : '2'))),
  ];
}

/** The halves of each year's vehicle and property tax. */
export function halvesOfYears(deadlines: readonly TaxDeadlineRow[]): [TaxDeadlineRow, TaxDeadlineRow][] {
  const named = deadlines.flatMap((deadline) => {
    const tax = [...taxesOf(deadline)].find((one) => one in PAYABLE_FROM);
    const half = halfOf(deadline);
    return tax ? { deadline, half, year: `${tax} ${deadline.dueDate.slice(0, 'yyyy'.length)}` } : [];
  });
  return named.flatMap((first) => {
    const second = named.find(({ half, year }) => half === '2' && year === first.year);
    return first.half === '1' && second ? [[first.deadline, second.deadline]] : [];
  });
}

/** The withheld taxes with the premiums that their return (MUHSGK) declares. */
export function taxesWithPremiums(
  deadlines: readonly TaxDeadlineRow[],
): (readonly [TaxDeadlineRow, TaxDeadlineRow])[] {
  const ofTax = (tax: string) => deadlines.filter((deadline) => taxesOf(deadline).has(tax));
  const premiums = new Map(ofTax('sgkprimi').map((deadline) => [deadline.periodLabel, deadline]));
  return ofTax('muhtasar').flatMap((tax) => {
    const premium = premiums.get(tax.periodLabel);
    return premium && premium !== tax ? [[tax, premium] as const] : [];
  });
}

export type Months = { first: string; last: string };

export function monthsOf(deadline: TaxDeadlineRow): Months | null {
  const quarter = provisionalTaxQuarter(deadline);
  const [first, , last] = quarter ? monthsOfPeriod(quarter) : [];
  return first && last ? { first, last } : monthsOfLabel(deadline.periodLabel);
}

export const holds = (months: Months | null, part: Months | null): boolean =>
  months !== null && part !== null && months.first <= part.first && part.last <= months.last;
