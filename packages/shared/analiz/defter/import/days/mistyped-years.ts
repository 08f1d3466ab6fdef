// In January many a hand still writes the old year: 04.01.2027, 08.01.2026, 12.01.2027.
import { daysBetween } from '../../../../dates/iso-date.ts';
import { addMonthsClamped, monthEnd, monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { formatDateTR, formatMonth } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { numberOf, type RecordedDocument } from '../book/duplicates.ts';
import { type Doubt, plainDoubts, whetherToTake } from '../doubts.ts';

type Dated = Pick<RecordedDocument, 'rowNo' | 'entryDate'>;

export interface MistypedYear<Entry> {
  entry: Entry;
  /** As it must have been meant. */
  day: string;
}

/** No list leaps so far from one row to the next, and back. */
const LEAP_DAYS = 180;
const NEAR_DAYS = 60;
const YEAR_DAYS = 365.25;

const apart = (one: string, other: string): number => daysBetween(one, other) ?? 0;

function isInOrder(days: readonly string[]): boolean {
  const isGrowing = (some: readonly string[]) =>
    some.every((day, at) => at === 0 || day >= (some[at - 1] ?? ''));
  return isGrowing(days) || isGrowing(days.toReversed());
}

/**
 * Entries that stand among days of another year, of which theirs would be one but for its year. A year that ends where the next
 * begins makes no leap, and a yearly rent has its own day again.
 */
export function mistypedYears<Entry extends Dated>(entries: readonly Entry[]): MistypedYear<Entry>[] {
  const listed = entries.toSorted((a, b) => (a.rowNo ?? 0) - (b.rowNo ?? 0));
  const runs: Entry[][] = [];
  for (const [at, entry] of listed.entries()) {
    const before = listed[at - 1];
    if (before && Math.abs(apart(before.entryDate, entry.entryDate)) <= LEAP_DAYS) runs.at(-1)?.push(entry);
    else runs.push([entry]);
  }
  if (runs.length < 2) return [];
  // They take turns with the others, and are fewer; where as many, the old year is the wrong one.
  const [even, odd] = [0, 1].map((turn) => runs.filter((_, at) => at % 2 === turn).flat());
  const firstOf = (some: readonly Entry[] = []) => some[0]?.entryDate ?? '';
  const most = (even?.length ?? 0) - (odd?.length ?? 0) || firstOf(even).localeCompare(firstOf(odd));
  const [right, wrong] = most > 0 ? [even, odd] : [odd, even];
  if (!right || !wrong || right.length < 2 || (runs.length > 2 && right.length === wrong.length)) return [];
  return runs.flatMap((run, at) => {
    const [first] = run;
    if (!first || !wrong.includes(first)) return [];
    const [before, after] = [runs[at - 1]?.at(-1)?.entryDate, runs[at + 1]?.[0]?.entryDate];
    const years = Math.round(apart(first.entryDate, before ?? after ?? '') / YEAR_DAYS);
    const meant = run.map((entry) => ({ entry, day: addMonthsClamped(entry.entryDate, 12 * years) }));
    const days = meant.map(({ day }) => day);
    const isNear = (beside: string | undefined, day: string | undefined) =>
      !beside || !day || Math.abs(apart(beside, day)) <= NEAR_DAYS;
    // At the end of a list only one side proves it: its days have to go on, or to be few.
    const isProven =
      (before && after) ||
      run.length * 3 <= right.length ||
      (!days.includes(before ?? after ?? '') &&
        isInOrder([...(before ? [before] : []), ...days, ...(after ? [after] : [])]));
    return years !== 0 && isNear(before, days[0]) && isNear(after, days.at(-1)) && isProven ? meant : [];
  });
}

const MOST_NAMED = 3;

/** Those of the period may be left out, the others don't count in it; of days to come all are asked about together. */
export function mistypedYearDoubts(
  mistyped: readonly MistypedYear<RecordedDocument>[],
  { startDate, endDate }: { startDate: string; endDate: string },
  today: string,
): Doubt[] {
  const tell = (some: typeof mistyped) => {
    const names = some.map(
      ({ entry, day }) =>
        `“${entry.description}” ${formatMoneyMinor(entry.amountMinor)} (${formatDateTR(entry.entryDate)} yerine ${formatDateTR(day)})`,
    );
    return `${formatInteger(some.length)} kaydın yılı yanlış yazılmış görünüyor, listede çevresindeki günler başka yılın: ${names.slice(0, MOST_NAMED).join(', ')}${names.length > MOST_NAMED ? ', …' : ''}.`;
  };
  const isOfPeriod = ({ entry }: (typeof mistyped)[number]) =>
    entry.entryDate >= startDate && entry.entryDate <= endDate;
  const others = mistyped.filter((one) => !isOfPeriod(one));
  const own = mistyped.filter((one) => isOfPeriod(one) && monthOf(one.entry.entryDate) <= monthOf(today));
  return [
    ...(others.length
      ? plainDoubts([
          `${tell(others)} Bu döneme eklenmez: yılı dosyada düzeltip yeniden seçin. Yazılan yıl doğruysa kaydı o yılın defterine ekleyin.`,
        ])
      : []),
    ...whetherToTake(
      own.map(({ entry }) => entry),
      () => `${tell(own)} Yılı dosyada düzeltip o yılın dönemine yükleyin.`,
    ),
  ];
}

const YEAR = 12;
/** "GIB2027000000012" of a folded electronic document is of 2027. */
const YEAR_OF_NUMBER = /^[a-z\d]{3}(20\d\d)\d{9}$/;

const isSale = ({ kind }: RecordedDocument): boolean => SALES_KINDS.includes(kind);

/**
 * Whether a whole list may bear last year's number: a year later its days have just passed. Electronic documents tell their
 * year, and a list that follows the book's last one is that of the next month; where the book went on long ago, or this year's
 * was opened for the list, nobody but its user knows.
 */
export function mayBeOfThisYear(
  entries: readonly RecordedDocument[],
  { startDate }: { startDate: string },
  today: string,
  readBooks: () => readonly RecordedDocument[],
): boolean {
  const days = entries.map(({ entryDate }) => entryDate).sort();
  const [first, last] = [days[0], days.at(-1)];
  if (!first || !last || first.slice(0, 4) !== `${Number(today.slice(0, 4)) - 1}`) return false;
  if (addMonthsClamped(last, YEAR) > today) return false;
  const years = new Set(entries.flatMap((entry) => YEAR_OF_NUMBER.exec(numberOf(entry))?.[1] ?? []));
  if (years.has(today.slice(0, 4))) return true;
  if (years.size) return false;
  if (last < startDate) return true;
  const books = readBooks();
  const own = books.filter((entry) => entries.some((other) => isSale(other) === isSale(entry)));
  return (own.length ? own : books).some(({ entryDate }) => entryDate > monthEnd(monthOf(last)));
}

/** Asks about such a list, with what the book has of its months. */
export function oldYearDoubts(
  entries: readonly RecordedDocument[],
  { startDate, endDate }: { startDate: string; endDate: string },
): Doubt[] {
  const months = [...new Set(entries.map(({ entryDate }) => monthOf(entryDate)))].sort();
  const [first = '', last = ''] = [months[0], months.at(-1)];
  const told = (by: number) =>
    [...new Set([first, last])].map((month) => formatMonth(monthOf(addMonthsClamped(`${month}-01`, by))));
  const own = entries.filter(({ entryDate }) => entryDate >= startDate && entryDate <= endDate);
  const text = `Listedeki ${formatInteger(entries.length)} kaydın hepsi ${told(0).join(' – ')} günlü (toplam ${formatMoneyMinor(sumMinor(entries.map(({ amountMinor }) => amountMinor)))}). Yılı alışkanlıkla eski yazılmış olabilir: ${told(YEAR).join(' – ')} listesiyse günleri dosyada düzeltip o yılın dönemine yükleyin.`;
  return own.length
    ? whetherToTake(own, () => text)
    : plainDoubts([`${text} Bu döneme eklenmez; yazılan yıl doğruysa dosyayı o yılın dönemine yükleyin.`]);
}
