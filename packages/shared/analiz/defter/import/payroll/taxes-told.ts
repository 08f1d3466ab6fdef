// A list of costs may have a month's withheld taxes as its payroll prints them: their payment has the duty on the return in it, and what
// was withheld from rents.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { subsetsOf } from './subsets.ts';
import { taxesBeside } from './taxes-beside.ts';
import type { DutiesByMonth, TaxPaid } from './taxes-paid.ts';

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
const mayPay = (entry: ListedEntry): boolean =>
  isUntaxedCost(entry) && (taxesNamedIn(entry.description).has('muhtasar') || paysAnyTax(entry.description));

/** The payments whose sums prove that they are a list's withheld taxes of the months before with what only the return adds. */
export function taxesToldOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly ListedEntry[],
  duties: DutiesByMonth,
): Map<Entry, TaxPaid> {
  const told = others.filter((entry) => isUntaxedCost(entry) && namesWithheld(entry));
  const paidBy = (entry: Entry): TaxPaid | undefined => {
    const paidIn = monthOf(entry.entryDate);
    const to = addMonths(paidIn, -1);
    const rules = duties[to];
    if (!rules) return undefined;
    const { returnMinor, vatReturnMinor, areReturnsRaised } = rules;
    return MONTHS_OF_RETURN.flatMap((months) => {
      const from = addMonths(paidIn, -months);
      const own = told.filter(({ entryDate }) => monthOf(entryDate) >= from && monthOf(entryDate) <= to);
      const sums = subsetsOf([...own.keys()].slice(0, MOST_TOLD * months))
        .filter((some) => some.length)
        .map((some) => some.reduce((sum, at) => sum + (own[at]?.amountMinor ?? 0), 0));
      const beside = taxesBeside([...money, ...others], rules.typed ?? [], { from, to, paidIn });
      return sums.flatMap((sum) =>
        beside.flatMap(({ minor, rentTaxMinor }) => {
          const dutyMinor = entry.amountMinor - sum - minor;
          const isDuty = [returnMinor, returnMinor + vatReturnMinor].some(
            (duty) => dutyMinor >= duty && dutyMinor <= duty * (areReturnsRaised ? MOST_RAISED : 1),
          );
          return isDuty ? { isOfWages: true, dutyMinor, rentTaxMinor } : [];
        }),
      );
    })[0];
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
