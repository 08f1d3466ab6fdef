// A list of weeks, or of thirty days each, adds up again what stands day by day in the book, and the other way round.
import { addDays } from '../../../../dates/iso-date.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { RecordedDocument, RepeatedDocument } from '../book/duplicates.ts';
import { type Doubt, plainDoubts, whetherToTake } from '../doubts.ts';

/** Fewer days easily come to some other amount. */
const FEWEST_DAYS = 4;
const LONGEST_SPAN = 31;
/** A shop is closed on Sunday, and on holidays. */
const MOST_BETWEEN = 3;
/** One sum may agree by chance, and so may round ones, unless it says itself what it is. */
const FEWEST_SUMS = 2;
const ROUND_MINOR = 100_00;
const SAYS_SUM = /\b(?:hafta\w*|ay(?:lik|i|in)?|toplam\w*|donem\w*|\d+ gun\w*)\b/;
const MOST_NAMED = 5;

interface Span<Row = RecordedDocument> {
  whole: Row;
  from: string;
  to: string;
}
type Days = readonly (readonly [day: string, sumMinor: number])[];

const withVat = ({ amountMinor, vatMinor }: RecordedDocument): number => amountMinor + vatMinor;
const listOf = ({ sourceRef }: RecordedDocument): string => sourceRef?.split(', satır ')[0] ?? '';
const saysSum = ({ description }: RecordedDocument): boolean =>
  SAYS_SUM.test(normalizeImportText(description));

/** Between which days a span may lie, and where it may end or begin. */
const boundsOf = (day: string) => ({
  earliest: addDays(day, -LONGEST_SPAN),
  latest: addDays(day, LONGEST_SPAN),
  before: addDays(day, -MOST_BETWEEN),
  after: addDays(day, MOST_BETWEEN),
});

/** The days up to an entry's own, or to the one before, or from its own on, that come to its amount. */
function spanOf<Row extends RecordedDocument>(
  whole: Row,
  days: Days,
  next: number,
  { earliest, latest, before, after }: ReturnType<typeof boundsOf>,
): Span<Row> | null {
  const walk = (start: number, step: 1 | -1): Span<Row> | null => {
    const [first = ''] = days[start] ?? [];
    if (first < before || first > after) return null;
    let rest = withVat(whole);
    for (let at = start; rest > 0; at += step) {
      const [day = '', sumMinor = 0] = days[at] ?? [];
      if (day < earliest || day > latest) return null;
      rest -= sumMinor;
      if (rest === 0 && Math.abs(at - start) + 1 >= FEWEST_DAYS)
        return step > 0 ? { whole, from: first, to: day } : { whole, from: day, to: first };
    }
    return null;
  };
  const isOwnDay = days[next - 1]?.[0] === whole.entryDate;
  return walk(next - 1, -1) ?? (isOwnDay ? (walk(next - 2, -1) ?? walk(next - 1, 1)) : walk(next, 1));
}

/** Whether a list has most days of a span itself: its amounts are those of days, whatever others come to by chance. */
function tellsDays(list: readonly RecordedDocument[], days: Days, { from, to }: Span): boolean {
  const isInside = (day: string) => day > from && day < to;
  const own = new Set(list.map(({ entryDate }) => entryDate).filter(isInside));
  return own.size * 2 >= days.filter(([day]) => isInside(day)).length;
}

/** The entries that are what days in a row of the others come to. */
function sumsAmong<Row extends RecordedDocument>(
  wholes: readonly Row[],
  others: readonly RecordedDocument[],
): Span<Row>[] {
  return [true, false].flatMap((isIncome) => {
    const isOfSide = ({ kind }: RecordedDocument) => SALES_KINDS.includes(kind) === isIncome;
    const byDay = ([a]: readonly [string, unknown], [b]: readonly [string, unknown]) => (a < b ? -1 : 1);
    const days = [...Map.groupBy(others.filter(isOfSide), ({ entryDate }) => entryDate)]
      .map(([day, own]) => [day, own.reduce((sum, entry) => sum + withVat(entry), 0)] as const)
      .sort(byDay);
    if (days.length < FEWEST_DAYS) return [];
    const lists = Map.groupBy(wholes.filter(isOfSide), listOf);
    let next = 0;
    const found = [...Map.groupBy(wholes.filter(isOfSide), ({ entryDate }) => entryDate)]
      .sort(byDay)
      .flatMap(([day, own]) => {
        while (next < days.length && (days[next]?.[0] ?? '') <= day) next += 1;
        const bounds = boundsOf(day);
        return own
          .filter((whole) => withVat(whole) % ROUND_MINOR !== 0 || saysSum(whole))
          .flatMap((whole) => spanOf(whole, days, next, bounds) ?? [])
          .filter((span) => !tellsDays(lists.get(listOf(span.whole)) ?? [], days, span));
      });
    return found.length >= FEWEST_SUMS || found.some(({ whole }) => saysSum(whole)) ? found : [];
  });
}

const nameOf = ({ whole, from, to }: Span): string =>
  `${formatDateTR(whole.entryDate)} ${whole.description} ${formatMoneyMinor(whole.amountMinor)}: ${formatDateTR(from)}–${formatDateTR(to)}`;

const tell = (found: readonly Span[]): string => {
  const named = found.slice(0, MOST_NAMED).map(nameOf);
  return [...named, ...(found.length > MOST_NAMED ? ['…'] : [])].join('; ');
};

/**
 * What to ask where a list adds up days that the book has, or has the days of what the book adds up. `changed` are the rows
 * that the book doesn't have with their amount, `added` those that it has in no way.
 */
export function summedDaysDoubts(
  changed: readonly RecordedDocument[],
  added: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
): Doubt[] {
  const [listed, stored] = [sumsAmong(changed, inBook), sumsAmong(inBook, added)];
  return [
    ...whetherToTake(
      listed.map(({ whole }) => whole),
      () =>
        `${formatInteger(listed.length)} kayıt, defterde gün gün duran tutarların toplamına eşit (${tell(listed)}). Aynı para olabilir, iki kez sayılır.`,
    ),
    ...plainDoubts(
      stored.length
        ? [
            `Defterdeki ${formatInteger(stored.length)} kayıt, bu listedeki günlerin toplamına eşit (${tell(stored)}). Aynı paraysa defterdekileri Kayıtlar sekmesinde iptal edin; yoksa iki kez sayılır.`,
          ]
        : [],
    ),
  ];
}

/** The typed rows that add up days of the book's lists: "Haftalık satış" beside what each day brought. */
export const typedSumsOfDays = <Row extends RecordedDocument>(
  rows: readonly Row[],
  inBook: readonly RecordedDocument[],
): RepeatedDocument<Row>[] =>
  sumsAmong(
    rows,
    inBook.filter(({ source }) => source !== 'elle'),
  ).map((span) => ({
    documentNo: `${nameOf(span)} günlerinin toplamı`,
    rows: [span.whole],
    existing: true,
    known: [span.whole],
    stored: [],
  }));
