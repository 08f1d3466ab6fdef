// A list of costs may have a month's whole payroll in a line, as "Personel maliyeti 45.000": the premiums that another list shows as
// paid tell whether it has them in it.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { paidBeyond } from '../payroll/paid-beyond.ts';
import { type DutiesByMonth, mayPayWithheld } from '../payroll/taxes-paid.ts';
import type { RecordedDocument } from './duplicates.ts';
import { isWage, type ListedEntry, textOf } from './listed-entries.ts';
import { fileOf } from './other-lists.ts';
import { monthOfWages } from './paid-payrolls.ts';

/** Of what workers cost the premiums of both sides are less than a third; they are more of any gross or net wage. */
const PREMIUMS_OF_COST = { least: 0.25, most: 0.314 };

const sumOf = (entries: readonly RecordedDocument[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

const isPremium = (entry: RecordedDocument): boolean =>
  categoryOf(entry) === 'sgk' &&
  !/\b(?:bag ?kur|maas\w*|ucret\w*|personel\w*)\b/.test(normalizeImportText(entry.description));

const isReturn = ({ description }: RecordedDocument): boolean => taxesNamedIn(description).has('muhtasar');

/** A month's wages of a list, and a sum of the premiums that others show as paid for them. */
type IsPaidFor = (premiumMinor: number, wages: readonly RecordedDocument[], month: string) => boolean;

/** The wages of a list to which the premiums come that others show as paid in their month or the next one. */
function wagesWithPremiums<Entry extends RecordedDocument>(
  listed: readonly Entry[],
  others: readonly RecordedDocument[],
  isPaidFor: IsPaidFor,
  isExact = false,
): Entry[] {
  const isCost = ({ kind, vatMinor, amountMinor }: RecordedDocument) =>
    kind === 'gider' && !vatMinor && amountMinor > 0;
  const paid = Map.groupBy(
    others.filter((entry) => isCost(entry) && isPremium(entry)),
    ({ entryDate }) => monthOf(entryDate),
  );
  if (!paid.size) return [];
  const months = Map.groupBy(
    listed.filter(isCost),
    (entry) => `${monthOf(entry.entryDate)} ${fileOf(entry)}`,
  );
  const ofStaff = (entry: RecordedDocument) => ['personel', 'sgk'].includes(categoryOf(entry));
  const wagesIn = Map.groupBy(listed.filter(isCost).filter(ofStaff), ({ entryDate }) => monthOf(entryDate));
  return [...months].flatMap(([place, own]) => {
    if (own.some(isPremium)) return [];
    const wages = own.filter(ofStaff);
    const [month = ''] = place.split(' ');
    const names = new Set(wages.map(({ description }) => nameKey(description)));
    const before = (wagesIn.get(addMonths(month, -1)) ?? []).filter(({ description }) =>
      names.has(nameKey(description)),
    );
    // Where the same list has the month before, that is whose premium a month pays; a new year's wages are higher.
    const hasPremiums = [
      { paidIn: month, paidFor: before.length && !isExact ? [before] : [before, wages] },
      { paidIn: addMonths(month, 1), paidFor: [wages] },
    ].some(({ paidIn, paidFor }) => {
      const premiums = paid.get(paidIn) ?? [];
      // "MUHSGK" may be the premiums or the withheld taxes beside them.
      return [premiums, premiums.filter((entry) => !isReturn(entry))].some((some) =>
        paidFor.some((one) => isPaidFor(sumOf(some), one, month)),
      );
    });
    return hasPremiums ? wages : [];
  });
}

/** The wages of a list that have in them the premiums that were paid. */
export const staffCostIn = <Entry extends RecordedDocument>(
  listed: readonly Entry[],
  others: readonly RecordedDocument[],
): Entry[] =>
  wagesWithPremiums(listed, others, (premiumMinor, wages) => {
    const share = premiumMinor / sumOf(wages);
    return share >= PREMIUMS_OF_COST.least && share <= PREMIUMS_OF_COST.most;
  });

/** "Ücret" beside a worker's name may be what he got or his gross wage: of that the premiums are the legal share, to the kuruş. */
export const grossWagesIn = <Entry extends RecordedDocument>(
  listed: readonly Entry[],
  others: readonly RecordedDocument[],
  duties: DutiesByMonth,
): Entry[] =>
  wagesWithPremiums(
    listed,
    others,
    (premiumMinor, wages, month) => {
      const rules = duties[month];
      if (!rules || !wages.length) return false;
      const { employerShares, employeeShare, dailySupportMinor, daysOfMonth } = rules;
      return employerShares.some((share) => {
        const less = sumOf(wages) * (share + employeeShare) - premiumMinor;
        const days = dailySupportMinor ? Math.round(less / dailySupportMinor) : 0;
        return (
          days >= 0 &&
          days <= wages.length * daysOfMonth &&
          Math.abs(less - days * dailySupportMinor) <= wages.length
        );
      });
    },
    true,
  );

/**
 * The wages of a list that cost as much as others show as paid for them, where premiums and taxes left the account in one sum: no share
 * of it tells these.
 */
export function costsPaidIn<Entry extends ListedEntry>(
  listed: readonly Entry[],
  others: readonly ListedEntry[],
  duties: DutiesByMonth,
): Entry[] {
  const paidAtOnce = others.filter(
    (entry) => mayPayWithheld(entry) && /\b(?:s[gs]k|prim)/.test(textOf(entry)),
  );
  const paid = paidAtOnce.length
    ? others.filter((entry) => isWage(entry)).map((entry) => ({ entry, months: [monthOfWages(entry)] }))
    : [];
  return paidAtOnce.flatMap((payment) => {
    const month = addMonths(monthOf(payment.entryDate), -1);
    const wages = listed.filter(
      (entry) =>
        monthOf(entry.entryDate) === month && entry.kind === 'gider' && categoryOf(entry) === 'personel',
    );
    const lists = [...Map.groupBy(wages, fileOf).values()];
    const proven = lists.find((payroll) => {
      const beside = [...others, ...listed.filter((entry) => !payroll.includes(entry))];
      const staff = { paid, payroll, gross: new Set<Entry>(), listed: beside, supports: new Map() };
      return paidBeyond<ListedEntry>(payment, staff, duties) !== null;
    });
    return proven ?? [];
  });
}
