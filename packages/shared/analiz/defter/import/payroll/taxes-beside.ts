// What a return of withheld taxes has beside a payroll's: the taxes of rents and fees, whoever tells them, each of them once.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { subsetsOf } from './subsets.ts';

/** The months that a return is for, and the one in which it is paid. */
export interface ReturnSpan {
  from: string;
  to: string;
  paidIn: string;
}

export interface TaxBeside {
  minor: number;
  /** What of it only a rent's payment tells: the book has nothing of it yet. */
  rentTaxMinor: number;
}

/** Of rents that only a bank tells their landlords got four fifths (GVK md. 94). */
const TAX_OF_NET = 0.25;
const isRent = ({ description }: ListedEntry): boolean =>
  /^(?!.*\b(?:stopaj|muhtasar|vergi)).*\bkira/.test(normalizeImportText(description));
const isUntaxedRent = (entry: ListedEntry): boolean =>
  entry.kind === 'gider' && !entry.vatMinor && !entry.withholdingMinor && isRent(entry);

export const sumWithheld = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0);

/** The taxes of some costs: those of gross ones, and of rents that were written net, of all landlords or of some: companies have none. */
function taxesOf(costs: readonly ListedEntry[]): TaxBeside[] {
  const withheld = sumWithheld(costs);
  const landlords = Map.groupBy(
    costs.filter(isUntaxedRent),
    ({ description, amountMinor }) => `${nameKey(description)} ${amountMinor}`,
  );
  const taxes = Array.from(landlords.values(), (rents) =>
    rents.reduce((sum, { amountMinor }) => sum + Math.round(amountMinor * TAX_OF_NET), 0),
  );
  return subsetsOf([...taxes.keys()]).map((some) => {
    const rentTaxMinor = some.reduce((sum, at) => sum + (taxes[at] ?? 0), 0);
    return { minor: withheld + rentTaxMinor, rentTaxMinor };
  });
}

/** What was typed beside a list's own entry of the same money is no further tax. */
const withoutListed = (typed: readonly ListedEntry[], listed: readonly ListedEntry[]): ListedEntry[] => {
  const calledIn = ({ entryDate, amountMinor, withholdingMinor }: ListedEntry) =>
    [monthOf(entryDate), amountMinor, withholdingMinor].join(' ');
  const known = new Set(listed.map(calledIn));
  return typed.filter((entry) => !known.has(calledIn(entry)));
};

/**
 * What a return may have beside the wages, likeliest first: nothing, the taxes of its own months' costs, or, where the book begins with
 * the month in which it is paid, those of that month's rents and fees, which were the same before.
 */
export function taxesBeside(
  listed: readonly ListedEntry[],
  typed: readonly ListedEntry[],
  { from, to, paidIn }: ReturnSpan,
): TaxBeside[] {
  const costs = [...listed, ...withoutListed(typed, listed)].filter(({ kind }) => kind === 'gider');
  const within = (last: string) =>
    costs.filter(({ entryDate }) => monthOf(entryDate) >= from && monthOf(entryDate) <= last);
  const own = within(to);
  // A rent's first month may be the payment's own.
  const isFirst = to === addMonths(paidIn, -1) && from === to && !own.some(isUntaxedRent);
  const later = isFirst ? within(paidIn) : [];
  const laterRents = later.filter((entry) => own.includes(entry) || isRent(entry));
  const found = [own, ...(own.some(isRent) ? [] : [laterRents]), later].flatMap(taxesOf);
  const nothing = { minor: 0, rentTaxMinor: 0 };
  return [...new Map([nothing, ...found].map((tax) => [`${tax.minor} ${tax.rentTaxMinor}`, tax])).values()];
}
