// For which months a payment's title says that it pays a tax.
import { addMonths, monthKey, monthOf, monthRange } from '../dates/months.ts';
import { FOLDED_MONTH_NAMES } from '../text/dates.ts';
import { normalizeForSearch } from '../text/folding.ts';
import { withWholeMonth } from './tax-deadline.ts';

interface TaxPayment {
  title: string;
  dueDate: string;
}

/** "KDV 2" and "1 No.lu KDV" are returns. */
const RETURN_NUMBER = /(?<=\bkdv) ?-? ?[12](?!\d|[./-]\d)|\b[12] ?\.? ?(?:no|numara)\p{L}*/gu;
const DAYS_FROM_TO = /\b\d\d?[./](\d\d?)[./](20\d\d) ?[-–] ?\d\d?[./](\d\d?)[./](20\d\d)\b/g;
const DAY = /\b\d\d?([./-])\d\d?\1(?=20)\d{4}\b|\b20\d\d-\d\d-\d\d\b/g;

const NUMBER = '(?:0?[1-9]|1[0-2])(?!\\d)';
const AND = ' ?(?:[-–,+&]|ve|ile) ?';
const NUMBERS = `(?<![\\d./])${NUMBER}(?:${AND}${NUMBER})*`;
const WITH_YEAR = new RegExp(
  `\\b(20\\d\\d) ?[./-] ?(${NUMBER}(?:${AND}${NUMBER}(?![./]))*)|(${NUMBERS}) ?[./-] ?(20\\d\\d)\\b`,
  'g',
);
const WITH_SHORT_YEAR = new RegExp(`(${NUMBERS})/(2\\d)\\b(?! ?taksit)`, 'g');
const AS_ORDINAL = new RegExp(
  `(?<![\\d./])${NUMBER}\\.?(?:${AND}${NUMBER}\\.?)*(?:(?<=\\.) ?ay\\p{L}*| ?ay(?:i|lari)\\b)|\\b(?:[5-9]|1[0-2])\\. ?donem`,
  'gu',
);
/** "Ara" and "Tem" are months before a year alone. */
const NAME = new RegExp(
  `(?<!\\p{L})(?:(${FOLDED_MONTH_NAMES.join('|')})(?!\\p{L})|(${FOLDED_MONTH_NAMES.map((name) => name.slice(0, 3)).join('|')})(?=[. /'’-]{1,2}(?:20)?2\\d(?!\\d)))`,
  'gu',
);
const MONTH = /\b(20\d\d)[./ -]*m(\d\d)|m(\d\d)(?:[./ '’-]*(20\d\d|2\d)(?!\d|\/m))?/g;
const UNTIL = /^ ?[-–] ?(?:20\d\d[./ -]*)?m/;

const mark = (number: number | string) => `m${String(number).padStart(2, '0')}`;
const marked = (numbers: string) => numbers.replace(/\d+/g, mark);

/** The title with each month as "m12". */
function withMarkedMonths(title: string, payMonth: string): string {
  const [payYear = 0, payNumber = 0] = payMonth.split('-').map(Number);
  // "Son gün 28 Ocak"
  const payDay = new RegExp(`(?<![-–] ?)\\b[0-3]?\\d ${FOLDED_MONTH_NAMES[payNumber - 1]}\\b`);
  return withWholeMonth(normalizeForSearch(title))
    .replace(payDay, ' ')
    .replace(RETURN_NUMBER, ' ')
    .replace(DAYS_FROM_TO, '$1/$2 - $3/$4')
    .replace(DAY, ' ')
    .replace(/\b(20\d\d)(0[1-9]|1[0-2])\b/g, '$1/$2')
    .replace(WITH_YEAR, (_, year, after, before, yearAfter) =>
      year ? `${year}/${marked(after)}` : `${marked(before)}/${yearAfter}`,
    )
    .replace(WITH_SHORT_YEAR, (text, numbers, year) =>
      [payYear, payYear - 1].includes(2000 + Number(year)) ? `${marked(numbers)}/${year}` : text,
    )
    .replace(AS_ORDINAL, marked)
    .replace(NAME, (_, name, short) => {
      const at = FOLDED_MONTH_NAMES.findIndex((one) => one === name || one.slice(0, 3) === short);
      return mark(at + 1);
    });
}

const QUARTER_WORDS: readonly (readonly [word: RegExp, number: string])[] = [
  [/\b(?:iv|dorduncu)\b/g, '4'],
  [/\b(?:iii|ucuncu)\b/g, '3'],
  [/\b(?:ii|ikinci)\b/g, '2'],
  [/\b(?:i|birinci|ilk)\b/g, '1'],
];
const QUARTER =
  /\b[qc] ?([1-4])\b|(?<![\d-])([1-4])(?:['’ ]?[nui]{1,2}c[ui])?[. ]*(?:don|ceyrek|gec)|(?:donem\p{L}*|ceyrek|gecici(?: vergi\p{L}*)?) ?[(-]? ?([1-4])(?!\d|[./-]\d)|\b20\d\d ([1-4])\b/u;
const QUARTER_OR_MONTH = /\b(20\d\d) ?[./-] ?0?([1-4])(?!\d|[./-]\d)|(?<![\d./-])0?([1-4])[./-](20\d\d)\b/;

/** Which quarter of its fiscal year a month ends: March the third one of a year from July. */
export type QuarterEndedBy = (month: string) => number | undefined;

const ofCalendar: QuarterEndedBy = (month) => Number(month.slice(5)) / 3;

/** A quarter bears the name of the year in which its fiscal year begins, or of its own. */
function quarterEnd(
  number: number,
  year: string | undefined,
  payMonth: string,
  quarterEndedBy: QuarterEndedBy,
): string | undefined {
  const isMeant = (last: string) => Number(last.slice(5)) % 3 === 0 && quarterEndedBy(last) === number;
  if (!year) return monthRange(addMonths(payMonth, -12), addMonths(payMonth, -1)).findLast(isMeant);
  const found = monthRange(`${year}-01`, addMonths(`${year}-12`, 3 * number - 1)).filter(
    (last) =>
      isMeant(last) && [last, addMonths(last, 1 - 3 * number)].some((month) => month.startsWith(year)),
  );
  return found.findLast((last) => last < payMonth) ?? found[0];
}

/**
 * "2025/3" is the third quarter or March's: the one that was due when it was paid. So is the third quarter the fiscal year's or
 * the calendar's, by which the returns are named.
 */
function quarterNamedIn({ title, dueDate }: TaxPayment, quarterEndedBy: QuarterEndedBy): string[] {
  const payMonth = monthOf(dueDate);
  const folded = QUARTER_WORDS.reduce(
    (text, [word, number]) => text.replace(word, number),
    normalizeForSearch(title),
  );
  const monthsAway = (last: string) => {
    const [one, other] = [addMonths(last, 2), payMonth].sort();
    return monthRange(one ?? '', other ?? '').length;
  };
  const quarterTo = (...ends: (string | undefined)[]) => {
    const [last] = ends.flatMap((end) => end ?? []).sort((a, b) => monthsAway(a) - monthsAway(b));
    return last ? monthRange(addMonths(last, -2), last) : [];
  };
  const endsOf = (quarter: number, year?: string) => {
    const inCalendar = quarterEnd(quarter, year, payMonth, ofCalendar);
    const isDue = inCalendar && addMonths(inCalendar, 2) <= payMonth;
    return [quarterEnd(quarter, year, payMonth, quarterEndedBy), isDue ? inCalendar : undefined];
  };
  const number = QUARTER.exec(folded)
    ?.slice(1)
    .find((found) => found);
  if (number) {
    const [year] = /(?<!\d)20\d\d(?!\d)/.exec(folded) ?? [];
    return quarterTo(...endsOf(Number(number), year));
  }
  const [, before, after, afterYear, yearAfter] = QUARTER_OR_MONTH.exec(folded) ?? [];
  const year = before ?? yearAfter;
  if (!year) return [];
  const named = Number(after ?? afterYear);
  return quarterTo(...endsOf(named, year), monthKey(Number(year), 3 * Math.ceil(named / 3)));
}

/**
 * The months whose tax a payment's title names, the first one first: "KDV 12/2025", "Ekim ve Kasım KDV", "IV. Geçici vergi". One
 * without a year is the last of its name before the payment; the payment's own month tells nothing, as its tax isn't due yet.
 */
export function monthsPaidBy(
  payment: TaxPayment,
  tax?: string,
  quarterEndedBy: QuarterEndedBy = ofCalendar,
): readonly string[] {
  const quarter = tax === 'gecicivergi' ? quarterNamedIn(payment, quarterEndedBy) : [];
  if (quarter.length) return quarter;
  const payMonth = monthOf(payment.dueDate);
  const text = withMarkedMonths(payment.title, payMonth);
  const found = Array.from(text.matchAll(MONTH), (match) => ({
    number: Number(match[2] ?? match[3]),
    year: match[1] ?? match[4]?.replace(/^(?=\d\d$)/, '20'),
    goesOn: UNTIL.test(text.slice(match.index + match[0].length)),
  }));
  const before = monthRange(addMonths(payMonth, -12), addMonths(payMonth, -1));
  const lastOf = (number: number) => before.findLast((month) => Number(month.slice(5)) === number);
  // The year stands once, behind the last month or before the first one.
  const months = found.map(({ number, year }, at) => {
    if (year) return monthKey(Number(year), number);
    const next = found.slice(at + 1).find((other) => other.year);
    const former = found.slice(0, at).findLast((other) => other.year);
    if (next) return monthKey(Number(next.year) - (number > next.number ? 1 : 0), number);
    if (former) return monthKey(Number(former.year) + (number < former.number ? 1 : 0), number);
    return found.length === 1 && payMonth.endsWith(monthKey(0, number).slice(-3))
      ? undefined
      : lastOf(number);
  });
  const all = months.flatMap((month, at) => {
    const next = found[at]?.goesOn && months[at + 1];
    return month ? (next && next > month ? monthRange(month, next) : [month]) : [];
  });
  return [...new Set(all)].sort();
}

/**
 * The months of the quarter that the title may name, for who files a return by the quarter: “Muhtasar 2026/3. dönem” is
 * March's tax or that of the third quarter. None that isn't over when it is paid.
 */
export function quarterPaidBy(payment: TaxPayment): readonly string[] {
  const quarter = quarterNamedIn(payment, ofCalendar);
  return (quarter.at(-1) ?? '9999') < monthOf(payment.dueDate) ? quarter : [];
}

/** Of a title that names no month. */
export function yearPaidBy(title: string): { first: string; last: string } | null {
  const [year] = /(?<![\p{L}\p{N}])20\d\d(?!\p{N})/u.exec(title) ?? [];
  return year ? { first: `${year}-01`, last: `${year}-12` } : null;
}
