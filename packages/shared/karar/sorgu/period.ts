import { addDays, DATE_RANGE } from '../../dates/iso-date.ts';
import { addMonths, monthEnd, monthKey, monthOf } from '../../dates/months.ts';
import { formatDate, formatMonth } from '../../text/dates.ts';
import { startsAt } from './tokens.ts';
import {
  QUERY_DAY_UNIT_WORDS,
  QUERY_MONTHS,
  QUERY_NEXT_MONTH_PHRASES,
  QUERY_OVERDUE_PHRASES,
  QUERY_THIS_MONTH_PHRASES,
  QUERY_TODAY_WORDS,
} from './vocabulary.ts';

/** Both days belong to it. */
export interface QueryPeriod {
  label: string;
  first: string;
  last: string;
  /** It counts days from today, as daily finance does: what falls due on a weekend is Monday's. */
  byPayDay?: true;
}

/** The tokens of a question that nothing has explained yet. */
export interface FreeTokens {
  free(): string[];
  /** Marks the first place where the phrase stands as understood; false when there is none. */
  take(phrase: readonly string[]): boolean;
}

const HALF_A_YEAR = 6;

const wholeMonth = (month: string): QueryPeriod => ({
  label: formatMonth(month),
  first: `${month}-01`,
  last: monthEnd(month),
});

/** Without a year a month's name means the nearest of its kind; among overdue records, the last. */
function namedMonth(tokens: FreeTokens, asOf: string, backwards: boolean): QueryPeriod | null {
  const keys = QUERY_MONTHS.value.map(({ key }) => key);
  const name = tokens.free().find((token) => keys.includes(token));
  if (!name) return null;
  tokens.take([name]);
  const number = keys.indexOf(name) + 1;
  const year = tokens.free().find((token) => /^20\d\d$/.test(token));
  if (year && (tokens.take([year, 'yil']) || tokens.take([year])))
    return wholeMonth(monthKey(Number(year), number));
  const now = monthOf(asOf);
  const month = monthKey(Number(asOf.slice(0, 4)), number);
  const last = month > now ? addMonths(month, -12) : month;
  return wholeMonth(backwards || last > addMonths(now, -HALF_A_YEAR) ? last : addMonths(last, 12));
}

function comingDays(tokens: FreeTokens, asOf: string): QueryPeriod | null {
  for (const count of tokens.free().filter((token) => /^[1-9]\d{0,3}$/.test(token))) {
    if (!QUERY_DAY_UNIT_WORDS.value.some((unit) => tokens.take([count, unit]))) continue;
    tokens.take(['kadar']);
    for (const word of QUERY_TODAY_WORDS.value) tokens.take([word, 'itibaren']);
    const last = addDays(asOf, Number(count) - 1);
    return {
      label: `${count} gün (${formatDate(asOf)} – ${formatDate(last)})`,
      first: asOf,
      last,
      byPayDay: true,
    };
  }
  return null;
}

/** "Bu ay geciken" is one period, "bu ayki ve geciken" are two. */
function asksOverdueAndMonth(words: readonly string[]): boolean {
  const placeOf = (phrases: readonly (readonly string[])[]) =>
    words.findIndex((_, start) => phrases.some((phrase) => startsAt(words, start, phrase)));
  const months = QUERY_MONTHS.value.map(({ key }) => [key]);
  const overdue = placeOf(QUERY_OVERDUE_PHRASES.value);
  const month = placeOf([...QUERY_THIS_MONTH_PHRASES.value, ...months]);
  const between = words.slice(Math.min(overdue, month), Math.max(overdue, month));
  return overdue >= 0 && month >= 0 && between.includes('ve');
}

/** The first period that is named. */
export function takePeriod(tokens: FreeTokens, asOf: string): QueryPeriod | null {
  const says = (phrases: readonly (readonly string[])[]) => phrases.some((phrase) => tokens.take(phrase));
  const yesterday = addDays(asOf, -1);
  const allOverdue = { label: 'Vadesi geçmiş', first: DATE_RANGE.value.from, last: yesterday };
  const areTwo = asksOverdueAndMonth(tokens.free());
  const overdue = says(QUERY_OVERDUE_PHRASES.value);
  if (areTwo) return allOverdue;
  const month = says(QUERY_THIS_MONTH_PHRASES.value)
    ? wholeMonth(monthOf(asOf))
    : namedMonth(tokens, asOf, overdue);
  if (overdue) {
    if (!month) return allOverdue;
    return {
      ...month,
      label: `${month.label}, vadesi geçmiş`,
      last: month.last < asOf ? month.last : yesterday,
    };
  }
  if (month) return month;
  if (says(QUERY_NEXT_MONTH_PHRASES.value)) return wholeMonth(addMonths(monthOf(asOf), 1));
  const coming = comingDays(tokens, asOf);
  if (coming) return coming;
  return says(QUERY_TODAY_WORDS.value.map((word) => [word]))
    ? { label: `Bugün (${formatDate(asOf)})`, first: asOf, last: asOf, byPayDay: true }
    : null;
}
