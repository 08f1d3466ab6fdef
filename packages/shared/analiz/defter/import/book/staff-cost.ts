// A list of costs may have a month's whole payroll in a line, as "Personel maliyeti 45.000": the premiums that another list shows as
// paid tell whether it has them in it.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { RecordedDocument } from './duplicates.ts';
import { fileOf } from './other-lists.ts';

/** Of what workers cost the premiums of both sides are less than a third; they are more of any gross or net wage. */
const PREMIUMS_OF_COST = { least: 0.25, most: 0.314 };

const sumOf = (entries: readonly RecordedDocument[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

const isPremium = (entry: RecordedDocument): boolean =>
  categoryOf(entry) === 'sgk' &&
  !/\b(?:bag ?kur|maas\w*|ucret\w*|personel\w*)\b/.test(normalizeImportText(entry.description));

const isReturn = ({ description }: RecordedDocument): boolean => taxesNamedIn(description).has('muhtasar');

/** The wages of a list that have in them the premiums which others show as paid in their month or the next one. */
export function staffCostIn<Entry extends RecordedDocument>(
  listed: readonly Entry[],
  others: readonly RecordedDocument[],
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
  return [...months].flatMap(([place, own]) => {
    if (own.some(isPremium)) return [];
    const wages = own.filter((entry) => ['personel', 'sgk'].includes(categoryOf(entry)));
    const cost = sumOf(wages);
    const [month = ''] = place.split(' ');
    const hasPremiums = [month, addMonths(month, 1)].some((one) => {
      const premiums = paid.get(one) ?? [];
      // "MUHSGK" may be the premiums or the withheld taxes beside them.
      return [premiums, premiums.filter((entry) => !isReturn(entry))].some((some) => {
        const share = sumOf(some) / cost;
        return share >= PREMIUMS_OF_COST.least && share <= PREMIUMS_OF_COST.most;
      });
    });
    return hasPremiums ? wages : [];
  });
}
