import { isValidIsoDate } from '../../dates/iso-date.ts';
import { monthEnd, monthKey } from '../../dates/months.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';

/** The days that a file says it covers; both are the same for a statement as of one day. */
export interface TitleDates {
  from: string;
  to: string;
}

const NAME = `(?:${FOLDED_MONTH_NAMES.join('|')})`;
const TO = ' ?[-–/] ?';

/** The longer ones first: each takes its part of the title away from the others. None is part of a longer number. */
const SPELLINGS = [
  '(?<day>\\d{1,2})(?<mark>[./-])(?<month>\\d{1,2})\\k<mark>(?<year>20\\d\\d|\\d\\d)',
  '(?<year>20\\d\\d)-(?<month>\\d\\d)-(?<day>\\d\\d)',
  `(?<day>\\d{1,2}) (?<month>${NAME}) (?<year>20\\d\\d)`,
  `\\b(?<month>${NAME})(?:(?:${TO}${NAME})*${TO}(?<last>${NAME}))?(?: | ?[-/] ?)(?<year>20\\d\\d)`,
  `(?<year>20\\d\\d) (?<month>${NAME})\\b(?:(?:${TO}${NAME})*${TO}(?<last>${NAME}))?\\b`,
  '(?<year>20\\d\\d)[./](?<month>\\d{1,2})(?: ?[-–] ?(?<last>\\d{1,2}))?',
  '(?<month>\\d{1,2})[./-](?<year>20\\d\\d)',
].map((spelling) => new RegExp(`(?<![\\d.,])${spelling}(?!\\d|[.,]\\d)`, 'g'));

/** The day on which the file was made says nothing of its books. */
const PRINTED_ON = /(rapor|dokum|baski|basim|yazdirma|duzenleme|olusturma|cikti)\w* (tarih|zaman)\w*\W*$/;
const AS_OF = /^\W*(tarih\w* )?(itibar|tarihli)/;
const LAST_DAY = /\b((bitis|son|kapanis) (tarih|gun)\w*|donem sonu)\W*$/;
/** Beside the day on which a month ends; amid a month it is that of the printout. */
const DAY_OF_BOOKS = /\b(mizan|bilanco)\w*( tarih\w*)?\W*$/;
const BOOKS_OF_DAY = /^\W*(\w+ ){0,2}(mizan|bilanco)/;
const OF_BOOKS = /\b(mizan|donem|bilanco)/;

/** Days that a title names: one, or those of some months. */
interface Named extends TitleDates {
  index: number;
  /** The books end there. */
  isEnd: boolean;
}

const numberOf = (month: string) => FOLDED_MONTH_NAMES.indexOf(month) + 1 || Number(month);

function daysOf({
  day,
  month = '',
  last = month,
  year = '',
}: Record<string, string | undefined>): TitleDates {
  const [first, end] = [month, last].map((name) => monthKey(Number(year.padStart(4, '20')), numberOf(name)));
  return day
    ? { from: `${first}-${day.padStart(2, '0')}`, to: `${first}-${day.padStart(2, '0')}` }
    : { from: `${first}-01`, to: numberOf(last) > 12 ? '' : monthEnd(end ?? '') };
}

const isMonthEnd = (date: string) => date === monthEnd(date.slice(0, 7));

/** What a row names, in order, and its text without that. */
function namedIn(row: Row): { named: Named[]; rest: string } {
  const text = foldChars(row.map(cellText).join(' '));
  const named: Named[] = [];
  let rest = text;
  for (const spelling of SPELLINGS)
    rest = rest.replace(spelling, (found: string, ...match: unknown[]) => {
      const index = Number(match.at(-3));
      const days = daysOf(Object(match.at(-1)));
      const [before, behind] = [text.slice(0, index), text.slice(index + found.length)];
      const isOfBooks =
        days.from === days.to
          ? isMonthEnd(days.to) && (DAY_OF_BOOKS.test(before) || BOOKS_OF_DAY.test(behind))
          : OF_BOOKS.test(text);
      const isEnd = AS_OF.test(behind) || LAST_DAY.test(before) || isOfBooks;
      if (isValidIsoDate(days.from) && isValidIsoDate(days.to) && !PRINTED_ON.test(before))
        named.push({ ...days, index, isEnd });
      return '|'.repeat(found.length);
    });
  return { named: named.sort((a, b) => a.index - b.index), rest };
}

const coversMonths = ({ from, to }: TitleDates) => from.slice(0, 7) !== to.slice(0, 7);
const isSameOfYear = (one: TitleDates, other: TitleDates) =>
  one.from.slice(4) === other.from.slice(4) && one.to.slice(4) === other.to.slice(4);

function spansOf(named: readonly TitleDates[]): TitleDates[] {
  const spans: TitleDates[] = [];
  let first: TitleDates | null = null;
  for (const days of named) {
    if (!coversMonths(days) && (!first || first.from > days.to)) {
      first = days;
      continue;
    }
    // "31.12.2024 | 31.12.2025" are two columns.
    const isCompared = first && isSameOfYear(first, days);
    spans.push(
      coversMonths(days)
        ? { from: days.from, to: days.to }
        : { from: (!isCompared && first?.from) || days.to, to: days.to },
    );
    first = null;
  }
  return spans;
}

/** A program prints the fiscal year above the days that were asked for, a table the earlier year beside the current one. */
const isMeant = (span: TitleDates, known: TitleDates) =>
  (span.from >= known.from && span.to <= known.to) || (isSameOfYear(span, known) && span.to > known.to);

/** A date that stands alone may be that of the printout, so it counts only where the title says what it is. */
export function readTitleDates(titleRows: readonly Row[]): TitleDates | null {
  const rows = titleRows.map((row) => namedIn(row).named);
  const apart = rows.flat();
  const inRows = rows.flatMap(spansOf);
  const spans = inRows.length || !apart[0]?.from.endsWith('-01') ? inRows : spansOf(apart.slice(0, 2));
  const span = spans.reduce<TitleDates | null>(
    (known, own) => (known && !isMeant(own, known) ? known : own),
    null,
  );
  const alone = rows.filter((row) => !spansOf(row).length).flat();
  const end = alone.find(({ isEnd }) => isEnd)?.to;
  if (!end || (span && (end <= span.from || end >= span.to))) return span;
  return { from: span?.from ?? end, to: end };
}

const YEAR =
  /\b(20\d\d)\b(?= ?(?:yili?|mali|hesap|donemi?|[a-z ]{0,30}\bmizan))|\b(?:yili?|donemi?|mizani?)\W{0,3}(20\d\d)\b/;

/** A fiscal year that ends in the next one is called by both and kept under the first; a comparison names the current one last. */
const TWO_YEARS = /\b(20\d\d) ?[-–/] ?(20\d\d)(?= (?:ozel|mali|hesap|yili|donem|mizan))(?!.*karsilastirma)/;

/** The fiscal year that a title names without its days: it may begin in any month. */
export function readTitleYear(titleRows: readonly Row[]): number | null {
  const rests = titleRows.map((row) => namedIn(row).rest);
  const [, first, second] = rests.map((rest) => TWO_YEARS.exec(rest)).find(Boolean) ?? [];
  if (first && Number(second) === Number(first) + 1) return Number(first);
  const [, before, after] = rests.map((rest) => YEAR.exec(rest)).find(Boolean) ?? [];
  return Number(before ?? after) || null;
}
