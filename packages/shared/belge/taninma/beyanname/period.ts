import { readTitleDates, type TitleDates } from '../title-dates.ts';
import { type TextLine, textLines } from './text-lines.ts';

/** The year of a return and the quarter to which a provisional one belongs. */
export interface DeclaredPeriod {
  year: number | null;
  quarter: number | null;
  /** The last month that the return names, from 1 to 12: its quarter bears another number in a year from July. */
  lastMonth: number | null;
}

const HEAD_LINES = 80;
const MONTHS_OF_QUARTER = 3;

/** "01.01.2025 - 30.06.2025": a provisional return covers the year up to the end of its quarter. */
const DATE_RANGE = /\d{2}[./-]\d{2}[./-]20\d{2} ?[-–] ?\d{2}[./-](\d{2})[./-](20\d{2})/;
const YEAR = /\b20\d{2}\b/;
const NUMBERED_QUARTER =
  /\b([1-4]|i{1,3}|iv)\b ?\.? ?(?:uc aylik |gecici vergi )?donem|\bdonem(?:i|no)? ?:? ?([1-4]|i{1,3}|iv)\b/;
const ROMAN = ['i', 'ii', 'iii', 'iv'];
const MONTHS = [
  'ocak',
  'subat',
  'mart',
  'nisan',
  'mayis',
  'haziran',
  'temmuz',
  'agustos',
  'eylul',
  'ekim',
  'kasim',
  'aralik',
];

const endingIn = (lastMonth: number) => ({ quarter: Math.ceil(lastMonth / MONTHS_OF_QUARTER), lastMonth });

function namedQuarter(text: string): Pick<DeclaredPeriod, 'quarter' | 'lastMonth'> {
  const [, before, after] = NUMBERED_QUARTER.exec(text) ?? [];
  const number = before ?? after;
  if (number)
    return { quarter: ROMAN.includes(number) ? ROMAN.indexOf(number) + 1 : Number(number), lastMonth: null };
  const words = new Set(text.split(/[^a-z]+/));
  const lastMonth = MONTHS.findLastIndex((month) => words.has(month));
  return lastMonth < 0 ? { quarter: null, lastMonth: null } : endingIn(lastMonth + 1);
}

export function declaredPeriod(lines: readonly TextLine[]): DeclaredPeriod {
  const head = lines.slice(0, HEAD_LINES);
  for (const { text } of head) {
    const [, month, year] = DATE_RANGE.exec(text) ?? [];
    if (month && year) return { year: Number(year), ...endingIn(Number(month)) };
  }
  const period: DeclaredPeriod = { year: null, quarter: null, lastMonth: null };
  for (const [index, { text }] of head.entries()) {
    if (!/donem|\byil/.test(text)) continue;
    const withNext = `${text} ${head[index + 1]?.text ?? ''}`;
    const year = YEAR.exec(withNext)?.[0];
    period.year ??= year ? Number(year) : null;
    if (period.quarter === null) Object.assign(period, namedQuarter(withNext));
  }
  return period;
}

/** The days that a return names as those of its period. */
export function declaredDays(lines: readonly string[]): TitleDates | null {
  const range = textLines(lines.slice(0, HEAD_LINES)).find(({ text }) => DATE_RANGE.test(text));
  return range ? readTitleDates([[DATE_RANGE.exec(range.text)?.[0]]]) : null;
}
