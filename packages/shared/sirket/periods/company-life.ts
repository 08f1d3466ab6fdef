// When a company began and ended, as its books and its card tell.
import { monthEnd, monthOf } from '../../dates/months.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '../companies/company-types.ts';
import type { CompanyCard, Days, PeriodDays } from './fiscal-year.ts';
import { beginsOfWhole } from './year-begins.ts';
import {
  after,
  before,
  beginsMonth,
  calendarYear,
  earlierOf,
  isMonthOrQuarter,
  isTwelveMonths,
  yearBetween,
} from './year-days.ts';

/** What is known of a company's periods. */
export interface Books<Period extends PeriodDays = PeriodDays> {
  /** Those that say something of its years, by their first day, and of them those of twelve months. */
  periods: readonly Period[];
  whole: readonly Period[];
  first: Period | undefined;
  /** It was there before its first books. */
  isOlder: boolean;
  foundedOn: string | null;
  card: CompanyCard | undefined;
}

type YearOf = (period: PeriodDays) => Days;

/** Of a company that was closed on a day that nobody knows. */
export const UNKNOWN_END = '0001-01-01';

/** The company's first day, where its books or its profile tell it. */
function beginning({ first, foundedOn, isOlder }: Books, fiscalYearOf: YearOf): string | null {
  // Books that ended before it prove the recorded day wrong.
  if (foundedOn && !(first && first.endDate < foundedOn)) return foundedOn;
  if (!first || isOlder) return null;
  const { startDate, endDate } = fiscalYearOf(first);
  const mayGoOn =
    isTwelveMonths({ startDate, endDate }) || startDate.endsWith('-01-01') || isMonthOrQuarter(first);
  return mayGoOn ? null : startDate;
}

/** Where the last books were said to end the year early, or end within a month. */
function cutShort({ periods, whole }: Books): string | null {
  const last = periods.toSorted((a, b) => a.endDate.localeCompare(b.endDate)).at(-1);
  if (!last) return null;
  const { startDate, endDate, fiscalYearEnd } = last;
  const usual = yearBetween(beginsOfWhole(whole), startDate).endDate;
  const isSaid = fiscalYearEnd === endDate && endDate !== usual && !isTwelveMonths(last);
  return isSaid || endDate !== monthEnd(monthOf(endDate)) ? endDate : null;
}

/**
 * A person's year is the calendar's: one that ends early ends the business, unless another period follows. Whoever
 * closes a company's card does so after its books have ended.
 */
function ending(books: Books): string | null {
  const { card, periods } = books;
  if (card?.status === 'kapali') {
    const closed = card.closedFrom && before(card.closedFrom);
    const booked = cutShort(books);
    return (closed && booked ? earlierOf(closed, booked) : closed || booked) ?? UNKNOWN_END;
  }
  const last = periods.toSorted((a, b) => a.endDate.localeCompare(b.endDate)).at(-1);
  const gaveUp =
    card &&
    MERKEZ_GV_SIRKET_TURLERI.includes(card.companyType) &&
    last?.fiscalYearEnd === last?.endDate &&
    last?.endDate !== calendarYear(last?.endDate ?? '').endDate;
  return (gaveUp && last?.endDate) || null;
}

/** A company whose year was cut short and that closes the rest of it as a year of its own is being wound up. */
function liquidation({ card, periods }: Books, fiscalYearOf: YearOf): string | null {
  if (!card || MERKEZ_GV_SIRKET_TURLERI.includes(card.companyType)) return null;
  const begun = periods.find((period) => {
    const { startDate } = period;
    const opening = periods.find(({ endDate }) => after(endDate) === startDate);
    if (!opening || startDate === card.companyTypeSince) return false;
    const [year, earlier] = [fiscalYearOf(period), fiscalYearOf(opening)];
    return (
      year.startDate === startDate &&
      year.endDate === calendarYear(startDate).endDate &&
      earlier.endDate === opening.endDate &&
      ![year, earlier].some(isTwelveMonths)
    );
  });
  return begun?.startDate ?? null;
}

export function lifeOf(books: Books, fiscalYearOf: YearOf) {
  const { first, foundedOn, isOlder, card } = books;
  const beganOn = beginning(books, fiscalYearOf);
  const mayBeNewer =
    !beganOn &&
    !foundedOn &&
    !isOlder &&
    !card?.hasEarlierYears &&
    first &&
    (first.startDate.endsWith('-01-01') || !isTwelveMonths(first));
  return {
    beganOn,
    mayBeOlder: beganOn !== null && !foundedOn && beginsMonth(beganOn),
    mayHaveBegunOn: mayBeNewer ? first.startDate : null,
    endedOn: ending(books),
    liquidatedFrom: liquidation(books, fiscalYearOf),
  };
}
