// All that a payroll costs is paid: to its workers, for their premiums and as their taxes. So what was paid beyond it is what the return
// has of its own, whoever was a pensioner, got an advance or was paid through the accountant: no single tax or premium has to be known.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { sumTakenOff, type TakenOff } from './support-taken-off.ts';
import { type TaxBeside, taxesBeside } from './taxes-beside.ts';
import { type DutiesByMonth, type DutyRules, daysLateOn, dutiesOf, type TaxPaid } from './taxes-paid.ts';

const sumOf = (entries: readonly Pick<ListedEntry, 'amountMinor'>[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

interface Cost {
  minor: number;
  /** What rounding may add to it. */
  tolerated: number;
}

const ROUNDED = 2;

/** What wages cost with their employer's share, which some payrolls lack: it is reckoned, and rounded for each worker. */
function costsOf(
  payroll: readonly ListedEntry[],
  gross: ReadonlySet<ListedEntry>,
  { employerShares }: DutyRules,
): Cost[] {
  const isGrossAlone = payroll.every((entry) => {
    const text = normalizeImportText(entry.description);
    return (
      gross.has(entry) || (/\bbrut\b/.test(text) && !/\bisveren\b/.test(text) && categoryOf(entry) !== 'sgk')
    );
  });
  return (isGrossAlone ? employerShares : [0]).map((share) => ({
    minor: Math.round(sumOf(payroll) * (1 + share)),
    tolerated: share ? ROUNDED + payroll.length : ROUNDED,
  }));
}

export interface PaidBeyond {
  tax: TaxPaid;
  /** What the state paid of the premium, where nothing else has told it. */
  supportMinor: number;
}

interface Staff<Entry> {
  /** What pays the payroll, by the months of its wages. */
  paid: readonly { entry: Entry; months: readonly string[] }[];
  payroll: readonly ListedEntry[];
  gross: ReadonlySet<ListedEntry>;
  /** All that lists tell, for the rents and fees whose taxes the return has as well. */
  listed: readonly ListedEntry[];
  supports: ReadonlyMap<Entry, TakenOff>;
}

/** A return is for a month or a quarter (GVK md. 98). */
const MONTHS_OF_RETURN = [1, 3];

/** What an amount beyond the costs is made of: the duties on returns, the taxes of rents and fees, less the state's support. */
function partsOf(
  beyond: number,
  { minor, rentTaxMinor }: TaxBeside,
  rules: DutyRules,
  { mostMonths, tolerated }: { mostMonths: number; tolerated: number },
): PaidBeyond[] {
  // Of so many ways only whole months prove anything.
  const monthlyMinor = rules.dailySupportMinor * rules.daysOfMonth;
  // While the new year's duties aren't known they would come to any sum: only the last one's proves itself.
  return dutiesOf(rules)
    .slice(0, rules.areReturnsRaised ? 1 : 2)
    .flatMap(({ least }) => {
      const months = monthlyMinor ? Math.round((minor + least - beyond) / monthlyMinor) : 0;
      const supportMinor = months > 0 && months <= mostMonths ? months * monthlyMinor : 0;
      const dutyMinor = beyond + supportMinor - minor;
      return Math.abs(dutyMinor - least) <= tolerated
        ? { tax: { isOfWages: true, dutyMinor: least, rentTaxMinor }, supportMinor }
        : [];
    });
}

/** Nothing, or what may have been added to a tax for the days since it was due (6183 sayılı Kanun md. 51). */
const surchargesOf = (
  { entryDate, amountMinor }: ListedEntry,
  { monthlySurcharge = 0, daysOfMonth }: DutyRules,
): number[] => [
  0,
  ...daysLateOn(entryDate, daysOfMonth).map(
    (days) => amountMinor - Math.round(amountMinor / (1 + (monthlySurcharge * days) / daysOfMonth)),
  ),
];

/** For a month's payment of which nothing else proves what it has beside the wages' taxes. */
export function paidBeyond<Entry extends ListedEntry>(
  entry: Entry,
  { paid, payroll, gross, listed, supports }: Staff<Entry>,
  duties: DutiesByMonth,
): PaidBeyond | null {
  const paidIn = monthOf(entry.entryDate);
  const to = addMonths(paidIn, -1);
  const rules = duties[to];
  if (!rules) return null;
  const { leastWageMinor, typed = [], vatOwedMinor = 0 } = rules;
  // VAT may have been paid with them.
  const besides = [...new Set([...surchargesOf(entry, rules), vatOwedMinor])];
  const found = MONTHS_OF_RETURN.flatMap((count) => {
    const from = addMonths(paidIn, -count);
    const isWithin = (month: string) => month >= from && month <= to;
    const wages = payroll.filter(({ entryDate }) => isWithin(monthOf(entryDate)));
    const others = paid.filter((one) => one.entry !== entry && one.months.every(isWithin));
    const own = [...others, { entry }];
    const support = own.reduce((sum, one) => sum + sumTakenOff(supports.get(one.entry)), 0);
    const paidMinor = sumOf(own.map((one) => one.entry)) + support;
    return costsOf(wages, gross, rules).flatMap(({ minor: cost, tolerated }) => {
      // The state pays for each worker, and nobody earns less than the least wage.
      const mostMonths = support ? 0 : cost / leastWageMinor;
      return taxesBeside(listed, typed, { from, to, paidIn }).flatMap((beside) =>
        besides.flatMap((other) =>
          cost ? partsOf(paidMinor - cost - other, beside, rules, { mostMonths, tolerated }) : [],
        ),
      );
    });
  });
  const [likeliest = null] = found.toSorted(
    (a, b) => a.supportMinor - b.supportMinor || a.tax.dutyMinor - b.tax.dutyMinor,
  );
  return likeliest;
}
