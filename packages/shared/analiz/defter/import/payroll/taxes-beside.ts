// What a return of withheld taxes has beside a payroll's: the taxes of rents and fees, whoever tells them, each of them once.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesFee, paysWithheldTax } from '../../self-employed.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { isSeverance, stampOf, stampWithin } from './severance.ts';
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
  /** What of it was kept back of fees and severance, and is no cost beside these. */
  feeTaxMinor?: number;
}

/** Of rents that only a bank tells their landlords got four fifths (GVK md. 94). */
const TAX_OF_NET = 0.25;
const LIRA = 100;
const isRent = ({ description }: ListedEntry): boolean =>
  /^(?!.*\b(?:stopaj|muhtasar|vergi)).*\bkira/.test(normalizeImportText(description));
export const isUntaxedRent = (entry: ListedEntry): boolean =>
  entry.kind === 'gider' && !entry.vatMinor && !entry.withholdingMinor && isRent(entry);

export const sumWithheld = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0);

const taxOfNet = ({ amountMinor }: ListedEntry): number => Math.round(amountMinor * TAX_OF_NET);

/** Of a fee without its own tax a fifth was kept back; with the VAT on it, it was paid with as much as it is. */
const TAX_OF_FEE = 0.2;
const isUntaxedFee = (entry: ListedEntry): boolean =>
  entry.kind === 'gider' && !entry.withholdingMinor && !isRent(entry) && namesFee(entry);

const sumOf = <Entry>(some: readonly Entry[], taxOf: (entry: Entry) => number): number =>
  some.reduce((sum, entry) => sum + taxOf(entry), 0);

interface Withheld<Entry> {
  from: Entry[];
  minor: number;
  ofRentsMinor: number;
}

/** All ways in which some of the landlords and advisers are persons: nothing is withheld from a company. */
function withheldFrom<Entry extends ListedEntry>(costs: readonly Entry[]): Withheld<Entry>[] {
  const payees = [
    ...Map.groupBy(
      costs,
      ({ description, amountMinor }) => `${nameKey(description)} ${amountMinor}`,
    ).values(),
  ];
  return subsetsOf([...payees.keys()]).map((some) => {
    const from = some.flatMap((at) => payees[at] ?? []);
    const ofRentsMinor = sumOf(from.filter(isRent), taxOfNet);
    const ofFees = sumOf(from.filter(isUntaxedFee), ({ amountMinor }) =>
      Math.round(amountMinor * TAX_OF_FEE),
    );
    return { from, minor: ofRentsMinor + ofFees, ofRentsMinor };
  });
}

/** What may have been withheld from severance: a bank tells what was paid of it, a payroll the whole. */
function stampsOf(costs: readonly ListedEntry[]): number[] {
  const paid = costs.filter(
    ({ kind, withholdingMinor, description }) =>
      kind === 'gider' && !withholdingMinor && isSeverance(description),
  );
  return [
    0,
    ...(paid.length ? [stampOf, stampWithin] : []).map((of) => sumOf(paid, (one) => of(one.amountMinor))),
  ];
}

/** The taxes of some costs: those of gross ones, and of rents and fees that were written as they were paid. */
function taxesOf(costs: readonly ListedEntry[]): TaxBeside[] {
  const withheld = sumWithheld(costs);
  const untaxed = costs.filter((entry) => isUntaxedRent(entry) || isUntaxedFee(entry));
  return stampsOf(costs).flatMap((stamp) =>
    withheldFrom(untaxed).map(({ minor, ofRentsMinor }) => ({
      minor: withheld + minor + stamp,
      rentTaxMinor: ofRentsMinor,
      feeTaxMinor: minor + stamp - ofRentsMinor,
    })),
  );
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

/** A return is for a month or a quarter; a rent's first month may be that of the payment. */
const SPANS = [
  [1, 1],
  [0, 0],
  [3, 1],
] as const;

/**
 * The tax that was withheld from each rent that a book has net: a payment of it beside them proves which landlords it is for, also in the
 * months whose tax isn't paid yet.
 */
export function taxesOfNetRents<Entry extends ListedEntry>(
  book: readonly Entry[],
  dutyMinor: number,
): ReadonlyMap<Entry, number> {
  const rents = book.filter(isUntaxedRent);
  const untaxed = rents.length ? [...rents, ...book.filter(isUntaxedFee)] : [];
  const payments = rents.length
    ? book.filter(
        (entry) =>
          entry.kind === 'gider' && !entry.vatMinor && paysWithheldTax(entry, entry.amountMinor / LIRA),
      )
    : [];
  const taxed = new Set(
    payments.flatMap(({ entryDate, amountMinor }) => {
      const ways = SPANS.flatMap(([first, last]) => {
        const [from, to] = [first, last].map((months) => addMonths(monthOf(entryDate), -months)) as [
          string,
          string,
        ];
        return withheldFrom(
          untaxed.filter(({ entryDate: day }) => monthOf(day) >= from && monthOf(day) <= to),
        );
      });
      const paid = ways.find(
        ({ from, minor }) =>
          from.length > 0 &&
          [0, dutyMinor].some((duty) => Math.abs(amountMinor - duty - minor) <= from.length),
      );
      return paid?.from.filter(isRent).map(({ description }) => nameKey(description)) ?? [];
    }),
  );
  return new Map(
    rents.flatMap((rent) => (taxed.has(nameKey(rent.description)) ? [[rent, taxOfNet(rent)]] : [])),
  );
}
