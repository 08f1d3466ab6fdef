// A list of costs may have a month's withheld taxes as its payroll prints them: their payment has the duty on the return in it, and what
// was withheld from rents.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { premiumIn } from './late-premiums.ts';
import { subsetsOf } from './subsets.ts';
import { taxesBeside } from './taxes-beside.ts';
import { type DutiesByMonth, type DutyRules, isCountedBeside, type TaxPaid } from './taxes-paid.ts';

/** "Gelir vergisi" and "Damga vergisi" may stand apart. */
const WITHHELD = ['muhtasar', 'gelirvergisi', 'damgavergisi'];
const MOST_TOLD = 4;
/** By how much a new year raises its duties at most. */
const MOST_RAISED = 1.5;
/** A return is for a month or a quarter (GVK md. 98). */
const MONTHS_OF_RETURN = [1, 3];

const isUntaxedCost = ({ kind, vatMinor }: ListedEntry): boolean => kind === 'gider' && !vatMinor;
const namesWithheld = ({ description }: ListedEntry): boolean => {
  const taxes = taxesNamedIn(description);
  return WITHHELD.some((tax) => taxes.has(tax));
};
const isPremium = (entry: ListedEntry): boolean => !namesWithheld(entry) && premiumIn(entry) !== null;
const mayPay = (entry: ListedEntry): boolean =>
  isUntaxedCost(entry) &&
  (taxesNamedIn(entry.description).has('muhtasar') || paysAnyTax(entry.description) || isPremium(entry));

/** What a payment has beside some taxes and premiums of the list; null where it isn't that of these. */
function besideTold(
  restMinor: number,
  told: readonly ListedEntry[],
  {
    returnMinor,
    vatReturnMinor,
    areReturnsRaised,
    dailySupportMinor,
    daysOfMonth,
    leastWageMinor,
  }: DutyRules,
): Pick<TaxPaid, 'dutyMinor' | 'supportMinor' | 'isRest'> | null {
  const premiums = told.filter(isPremium);
  const hasTaxes = premiums.length < told.length;
  const duties = hasTaxes ? [returnMinor, returnMinor + vatReturnMinor] : [0];
  if (premiums.length) {
    // Nobody earns less than the least wage, of which premiums are about a third.
    const workers = Math.ceil(
      (premiums.reduce((sum, { amountMinor }) => sum + amountMinor, 0) * 3) / leastWageMinor,
    );
    const monthlyMinor = dailySupportMinor * daysOfMonth;
    for (const dutyMinor of duties) {
      const months = monthlyMinor ? Math.round((dutyMinor - restMinor) / monthlyMinor) : 0;
      const supportMinor = months * monthlyMinor;
      if (months >= 0 && months <= workers && Math.abs(restMinor + supportMinor - dutyMinor) <= 1)
        return { dutyMinor, supportMinor };
    }
    return null;
  }
  const isDuty = duties.some(
    (duty) => restMinor >= duty && restMinor <= duty * (areReturnsRaised ? MOST_RAISED : 1),
  );
  return isDuty ? { dutyMinor: restMinor, ...(areReturnsRaised && { isRest: true }) } : null;
}

/** The payments whose sums prove that they are a list's withheld taxes and premiums of the months before with what only the return adds. */
export function taxesToldOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly ListedEntry[],
  duties: DutiesByMonth,
  /** What tells the rents and fees whose taxes are paid with them. */
  listed = others,
): Map<Entry, TaxPaid> {
  const told = others.filter(
    (entry) => isUntaxedCost(entry) && (namesWithheld(entry) || isPremium(entry)) && !isCountedBeside(entry),
  );
  const paidBy = (entry: Entry): TaxPaid | undefined => {
    const paidIn = monthOf(entry.entryDate);
    const to = addMonths(paidIn, -1);
    const rules = duties[to];
    if (!rules) return undefined;
    const found = MONTHS_OF_RETURN.flatMap((months) => {
      const from = addMonths(paidIn, -months);
      const own = told.filter(({ entryDate }) => monthOf(entryDate) >= from && monthOf(entryDate) <= to);
      const beside = taxesBeside([...money, ...listed], rules.typed ?? [], { from, to, paidIn });
      return subsetsOf([...own.keys()].slice(0, MOST_TOLD * months)).flatMap((some) => {
        const paid = some.flatMap((at) => own[at] ?? []);
        const rest = paid.reduce((left, { amountMinor }) => left - amountMinor, entry.amountMinor);
        return (paid.some(namesWithheld) ? beside : beside.slice(0, 1)).flatMap(({ minor, rentTaxMinor }) => {
          const more = paid.length ? besideTold(rest - minor, paid, rules) : null;
          return more ? [{ isOfWages: true, rentTaxMinor, ...more }] : [];
        });
      });
    });
    // While the new year's duties aren't known they may come to another tax as well.
    return found.toSorted(
      (a, b) => (a.supportMinor ?? 0) - (b.supportMinor ?? 0) || a.dutyMinor - b.dutyMinor,
    )[0];
  };
  return new Map(
    told.length
      ? money.filter(mayPay).flatMap((entry) => {
          const paid = paidBy(entry);
          return paid ? [[entry, paid] as const] : [];
        })
      : [],
  );
}
