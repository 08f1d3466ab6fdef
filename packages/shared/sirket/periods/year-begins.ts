// On which days a company's fiscal years begin.
import { addMonthsClamped, monthOf } from '../../dates/months.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '../companies/company-types.ts';
import type { CompanyCard, Days, PeriodDays } from './fiscal-year.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';
import {
  after,
  beginsLaterQuarter,
  beginsMonth,
  calendarYear,
  contains,
  isMonthOrQuarter,
  sameDays,
  sorted,
  yearBetween,
} from './year-days.ts';

/** Others that began earlier and reach into the period, or with it and end later. */
const reachesInto = (period: PeriodDays) => (other: PeriodDays) =>
  other !== period &&
  (monthOf(other.startDate) < monthOf(period.startDate)
    ? (other.fiscalYearEnd ?? other.endDate) >= period.startDate
    : other.startDate === period.startDate && (other.fiscalYearEnd ?? other.endDate) > period.endDate);

export const beginsOfWhole = (whole: readonly Days[]) =>
  sorted(whole.flatMap(({ startDate, endDate }) => [startDate, after(endDate)]));

/**
 * Whether a company is a person's business on a day. His year is the calendar's, however he keeps its months; a company
 * that takes the business over begins a year of its own.
 */
export const isOfPerson = (card: CompanyCard | undefined, day: string): boolean =>
  !!card && MERKEZ_GV_SIRKET_TURLERI.includes(card.companyType) && card.companyTypeSince !== day;

/** The days on which fiscal years begin: what users said, twelve months, and short years that reach the end. */
export function yearBegins(
  periods: readonly PeriodDays[],
  whole: readonly PeriodDays[],
  card: CompanyCard | undefined,
  isOlder: boolean,
): string[] {
  const ofWhole = beginsOfWhole(whole);
  let begins = ofWhole;
  const add = (...days: string[]) => {
    begins = sorted([...begins, ...days]);
  };
  const shorter = periods.filter((period) => !whole.some((year) => contains(year, period)));

  // Only a liquidation goes on in the middle of a month. Its first year ends with the calendar's (KVK md. 17).
  for (const { startDate } of shorter)
    if (!beginsMonth(startDate) && periods.some(({ endDate }) => after(endDate) === startDate))
      add(startDate, after(calendarYear(startDate).endDate));
  for (const { startDate, endDate, fiscalYearEnd } of shorter) {
    if (!fiscalYearEnd) continue;
    const earliest = addMonthsClamped(after(fiscalYearEnd), -FULL_YEAR_MONTHS);
    // Business given up in its usual year, or books that go on over the day on which it would have begun.
    const endsEarly =
      yearBetween(begins, startDate).startDate === startDate &&
      (fiscalYearEnd === endDate ||
        periods.some((other) => other.startDate < earliest && other.endDate >= earliest));
    const known = begins.some((begin) => begin >= earliest && begin <= startDate);
    add(after(fiscalYearEnd), ...(known ? [] : [endsEarly ? startDate : earliest]));
  }
  // A period doesn't go on into the next year: that one began with it. A new company's goes as far as its books.
  for (const { startDate, endDate } of shorter) {
    if (endDate <= yearBetween(begins, startDate).endDate) continue;
    add(`${monthOf(startDate)}-01`, ...(beginsMonth(startDate) ? [] : [after(endDate)]));
  }

  for (const period of shorter) {
    const { startDate, endDate, fiscalYearEnd = endDate } = period;
    const year = yearBetween(begins, startDate);
    // A liquidation ends with the year in which it began, also where its first day is known to begin a year.
    const reachesEnd = [year.endDate, yearBetween(ofWhole, startDate).endDate].includes(endDate);
    if (!reachesEnd || sameDays(period, year) || (fiscalYearEnd ?? endDate) !== endDate) continue;
    // Books of six months are the second half of a year, unless the first was said to end it.
    const isPart =
      period.goesOn ||
      (isMonthOrQuarter(period) && periods.some((other) => other.startDate < startDate)) ||
      ((beginsLaterQuarter(startDate) || isOfPerson(card, startDate)) &&
        periods.some((other) => other.startDate === year.startDate && after(other.endDate) === startDate));
    // Whoever was there before, but has no books until then, had them kept elsewhere; an office takes over whole months.
    const isTakenOver =
      beginsMonth(startDate) &&
      card?.companyTypeSince !== startDate &&
      (isOlder || card?.hasEarlierYears || periods.some((other) => other.startDate < startDate)) &&
      !periods.some((other) => after(other.endDate) === startDate);
    if (!isPart && !isTakenOver && !periods.some(reachesInto(period)))
      add(year.startDate, startDate, after(endDate));
  }
  return begins;
}
