// How entries are named to whoever has to find them.
import { formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { nameKey, sharedName } from '../judged/unclear-entries.ts';
import { calledOf, type RecordedDocument } from './duplicates.ts';
import { sumOf } from './listed-entries.ts';

const MOST_NAMED = 60;

/** Who has to find each of them is told all. */
export const namesOfAll = (entries: Iterable<RecordedDocument>): string => {
  const names = Array.from(entries)
    .sort((a, b) => a.entryDate.localeCompare(b.entryDate))
    .map(
      (entry) =>
        `“${calledOf(entry)}” (${formatDateTR(entry.entryDate)}, ${formatMoneyMinor(entry.amountMinor)})`,
    );
  return [...names.slice(0, MOST_NAMED), ...(names.length > MOST_NAMED ? ['…'] : [])].join(', ');
};

/** Of more rows those of one name are told together, and of many names the first. */
const MOST_APART = 8;

/** Who may leave them out all at once is told what they are. */
export function namesTogether(entries: readonly RecordedDocument[]): string {
  if (entries.length <= MOST_APART) return namesOfAll(entries);
  const groups = [
    ...Map.groupBy(
      entries.toSorted((a, b) => a.entryDate.localeCompare(b.entryDate)),
      ({ description }) => nameKey(description),
    ).values(),
  ].sort((a, b) => sumOf(b) - sumOf(a));
  const names = groups.slice(0, MOST_APART).map((own) => {
    const days = own.map(({ entryDate }) => formatDateTR(entryDate));
    const span = [...new Set([days[0], days.at(-1)])].join(' – ');
    return own.length > 1
      ? `“${sharedName(own.map(({ description }) => description))}” ${formatInteger(own.length)} kez (${span}, toplam ${formatMoneyMinor(sumOf(own))})`
      : namesOfAll(own);
  });
  const others = groups.slice(MOST_APART).flat();
  return [
    ...names,
    ...(others.length
      ? [`ve ${formatInteger(others.length)} kayıt daha (toplam ${formatMoneyMinor(sumOf(others))})`]
      : []),
  ].join(', ');
}
