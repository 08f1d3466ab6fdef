import { type CalendarMonth, labelOfMonths } from '../../sirket/periods/period-label.ts';
import { FULL_YEAR_MONTHS } from '../../sirket/periods/periods.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import type { TextLine } from '../taninma/beyanname/text-lines.ts';

/** For which months a paper of the tax office was made. */
export interface PaperPeriod {
  /** The year that it names; of several months that of the last one. */
  year: number | null;
  /** Its first and its last month. */
  months: readonly [CalendarMonth, CalendarMonth] | null;
  /** "2. Dönem": counted from the beginning of the fiscal year, which may be July. */
  quarter: number | null;
  /** Its first and last day, as printed. */
  days: readonly [string, string] | null;
}

const HEAD_LINES = 80;
const MONTHS_OF_QUARTER = 3;
const ROMAN = ['i', 'ii', 'iii', 'iv'];

const of = (first: CalendarMonth, last: CalendarMonth = first): PaperPeriod => ({
  year: last.year,
  months: [first, last],
  quarter: null,
  days: null,
});

const quarterAround = ({ year, month }: CalendarMonth) => {
  const last = Math.ceil(month / MONTHS_OF_QUARTER) * MONTHS_OF_QUARTER;
  return of({ year, month: last - MONTHS_OF_QUARTER + 1 }, { year, month: last });
};

const isMonth = (number: number) => number >= 1 && number <= 12;
const YEAR = /\b20\d{2}\b/;
const YEAR_LABEL = /\byili? ?:? ?(20\d{2})\b/;

/** "DÖNEM TİPİ Yıl 2025" over "… Aylık Ay Temmuz"; an annual return names a month, too. */
const PERIOD_TYPE = /\bdonem tipi\b.{0,120}?\b((?:uc|3)[ _-]?aylik|aylik|yillik)\b/;
const MONTH_LABEL = new RegExp(`\\bay ?:? ?(${FOLDED_MONTH_NAMES.join('|')})\\b`);

function typedPeriod(head: string): PaperPeriod | null {
  const [, type] = PERIOD_TYPE.exec(head) ?? [];
  const year = Number(YEAR_LABEL.exec(head)?.[1]);
  if (!type || !year) return null;
  if (type === 'yillik') return of({ year, month: 1 }, { year, month: 12 });
  const month = FOLDED_MONTH_NAMES.indexOf(MONTH_LABEL.exec(head)?.[1] ?? '') + 1;
  if (!month) return null;
  return type === 'aylik' ? of({ year, month }) : quarterAround({ year, month });
}

const DAYS =
  /(?<from>\d{2}[./-](?<month>\d{2})[./-](?<year>20\d{2}))\s*[-–]\s*(?<to>\d{2}[./-](?<lastMonth>\d{2})[./-](?<lastYear>20\d{2}))/;
/** "07/2025-07/2025", as payment slips have it. */
const MONTHS =
  /(?<![\d./])(?<month>\d{2})\/(?<year>20\d{2}) ?[-–] ?(?<lastMonth>\d{2})\/(?<lastYear>20\d{2})\b/;

function spanIn({ raw }: TextLine): PaperPeriod | null {
  const { from, to, ...span } = (DAYS.exec(raw) ?? MONTHS.exec(raw))?.groups ?? {};
  const first = { year: Number(span.year), month: Number(span.month) };
  const last = { year: Number(span.lastYear), month: Number(span.lastMonth) };
  if (!isMonth(first.month) || !isMonth(last.month)) return null;
  return { ...of(first, last), days: from && to ? [from, to] : null };
}

/** "2026/07 - 2026/09" */
const MONTHS_YEAR_FIRST = /\b(20\d{2}) ?[/-] ?(\d{1,2}) ?[-–] ?(20\d{2}) ?[/-] ?(\d{1,2})\b/;
/** Of a day of filing or approval: its year says nothing of the period, and an hour may follow it. */
const FULL_DATE = /\b\d{1,2}[./-]\d{1,2}[./-]\d{4}\b/g;
const NUMBERED_QUARTER =
  /\b([1-4]|i{1,3}|iv)\b ?\.? ?(?:uc aylik |gecici vergi )?donem|\bdonem(?:i|no)?\b ?:? ?([1-4]|i{1,3}|iv)\b(?![.,/-]?\d)/;
const YEAR_AND_MONTH = /\b(20\d{2}) ?[/-] ?(\d{1,2})\b(?! ?\.? ?donem)/;

/** What stands beside the words "dönem" and "yıl", or on the line below them. */
function namedPeriod(head: readonly TextLine[], isQuarterly: boolean): PaperPeriod {
  let year: number | null = null;
  let quarter: number | null = null;
  let names: number[] = [];
  for (const [index, { text }] of head.entries()) {
    if (!/donem|yil|ay/.test(text)) continue;
    const own = text.replace(FULL_DATE, '|');
    const next = (head[index + 1]?.text ?? '').replace(FULL_DATE, '|');
    const joined = `${own} ${next}`;
    const [found] = YEAR.exec(joined) ?? [];
    if (found) {
      const [, fromYear, from, toYear, to] = (MONTHS_YEAR_FIRST.exec(joined) ?? []).map(Number);
      if (fromYear && toYear && from && to && isMonth(from) && isMonth(to))
        return of({ year: fromYear, month: from }, { year: toYear, month: to });
      const [, ofYear, month] = (YEAR_AND_MONTH.exec(joined) ?? []).map(Number);
      if (ofYear && month && isMonth(month)) return of({ year: ofYear, month });
    }
    const namesPeriod = text.includes('donem');
    if (namesPeriod || text.includes('yil')) year ??= found ? Number(found) : null;
    const [, before, after] = (namesPeriod && NUMBERED_QUARTER.exec(joined)) || [];
    const number = before ?? after;
    if (number) quarter ??= ROMAN.includes(number) ? ROMAN.indexOf(number) + 1 : Number(number);
    if (names.length || !(namesPeriod || isQuarterly)) continue;
    names = [own, next].map(monthsNamedIn).find((months) => months.length) ?? [];
  }
  const [first, last] = [names[0], names.at(-1)];
  if (quarter || !year || !first || !last) return { year, months: null, quarter, days: null };
  return of({ year, month: first }, { year, month: last });
}

function monthsNamedIn(text: string): number[] {
  const words = text.split(/[^a-z]+/);
  return FOLDED_MONTH_NAMES.flatMap((name, index) => (words.includes(name) ? [index + 1] : []));
}

const countOf = ({ months }: PaperPeriod): number =>
  months ? (months[1].year - months[0].year) * 12 + months[1].month - months[0].month + 1 : 0;
const isYear = (period: PaperPeriod) => countOf(period) === FULL_YEAR_MONTHS;

/** Provisional tax is declared for the year up to the end of a quarter, all else for a month, a quarter or a year. */
export function periodOfPaper(lines: readonly TextLine[], isProvisional: boolean): PaperPeriod {
  const head = lines.slice(0, HEAD_LINES);
  const typed = typedPeriod(head.map(({ text }) => text).join(' '));
  const spans = head.flatMap((line) => spanIn(line) ?? []);
  // The days of a fiscal year say more than "Yıllık".
  if (typed) return (isYear(typed) && spans.find(isYear)) || typed;
  const whole = isProvisional ? null : spans.find(({ months }) => months && labelOfMonths(...months));
  return whole ?? spans[0] ?? namedPeriod(head, isProvisional);
}
