// A company's fiscal years, as its periods tell them (VUK md. 174; KVK md. 17). A period's `year` is only a name.
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../dates/months.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { CompanyType } from '../companies/company-types.ts';
import { type Books, lifeOf } from './company-life.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';
import { quartersOf } from './tax-quarters.ts';
import { beginsOfWhole, isOfPerson, yearBegins } from './year-begins.ts';
import {
  after,
  before,
  beginsMonth,
  calendarYear,
  daysFrom,
  earlierOf,
  isCalendarYear,
  isMonthOrQuarter,
  isTwelveMonths,
  sameDays,
  sorted,
  yearBetween,
  yearLater,
} from './year-days.ts';

export interface Days {
  startDate: string;
  endDate: string;
}

export interface PeriodDays extends Days {
  /** Only a name. */
  year?: number;
  /** The last day of the fiscal year in which the period lies, where a user has said it. */
  fiscalYearEnd?: string | null;
  status?: string;
  /** Its books go on with the income of the months before, so no fiscal year begins with it. */
  goesOn?: boolean | undefined;
}

export interface FiscalYear extends Days {
  /** Why the year may have other days: the periods can be read in two ways. */
  unsure: string | null;
}

/** Three months for which provisional tax is paid (GVK mükerrer md. 120). */
export interface TaxQuarter extends Days {
  /** Its place in the fiscal year: 1 for July to September of a year from July. */
  number: number;
  /** It is named for the calendar's quarter in which it ends: "2026-Q3". */
  label: string;
  /** The last day of its return; none for years whose holidays aren't known. */
  dueDate: string | null;
}

export interface AskedPeriod {
  /** The calendar year in which the fiscal year begins. */
  year: number;
  interimMonths: number;
  startDate?: string | null;
  endDate?: string | null;
}

/** By these numbers plans over several years count. They are the years' names, but where a year was cut short. */
export interface NumberedYears {
  numberOf(day: string): number;
  yearOf(number: number): FiscalYear;
}

/** What a company's card says of its end. */
export interface CompanyCard {
  status: string;
  closedFrom?: string | null;
  companyType: CompanyType;
  companyTypeSince?: string | null;
  /** A day on which it existed, as its returns prove. */
  provenOn?: string | null;
  /** Its first books, which begin amid a calendar year, hold results of earlier years. */
  hasEarlierYears?: boolean;
}

export interface FiscalYears<Period extends PeriodDays = PeriodDays> {
  /** The company's first day; none where its books may go on from earlier ones. */
  beganOn: string | null;
  /** Only its books tell of that day, which begins a month: those of a client who was taken over may begin so, too. */
  mayBeOlder: boolean;
  /** Where its first books begin with a calendar year, a later month or quarter: with them it may have begun or been taken over. */
  mayHaveBegunOn: string | null;
  /** The company's last day: it was closed, or its owner gave up his business; none while it goes on. */
  endedOn: string | null;
  /** The first day of the company's liquidation, in which it owes no provisional tax (KVK md. 17). */
  liquidatedFrom: string | null;
  /** The fiscal year in which a period lies. */
  fiscalYearOf(period: PeriodDays): FiscalYear;
  /** The fiscal year in which a day lies. */
  fiscalYearAt(day: string): FiscalYear;
  /** The fiscal year that bears a name, and those around it, numbered on from it. */
  numberedFrom(name: number): NumberedYears;
  /** The name of the fiscal year in which a day lies: some years bear that of their end. */
  nameAt(day: string): number;
  /** Whether the period is a fiscal year from its first day to its last, however few months that has. */
  closesYear(period: PeriodDays): boolean;
  /** The period that ended the day before the fiscal year began: its closing balances open this one. */
  openingOf(period: PeriodDays): Period | null;
  /** The days to propose for a further period; `today` decides for a company without periods. */
  nextPeriod(months: number, today: string): Days;
  /** The days of a period of which only some are known: without any, its year's first months. */
  daysOf(asked: AskedPeriod): Days;
  taxQuarterOf(day: string): TaxQuarter;
  /** The quarter that a stored return's label names; none outside the company's fiscal years. */
  taxQuarterNamed(label: string): TaxQuarter | null;
  /** The quarters of a fiscal year, in order; of a short one those in which it has months. */
  taxQuartersOf(year: Days): TaxQuarter[];
}

function booksOf<Period extends PeriodDays>(
  all: readonly Period[],
  foundedOn: string | null,
  card: CompanyCard | undefined,
): Books<Period> {
  const periods = all
    .filter(({ status }) => status !== 'arsiv')
    .toSorted((a, b) => a.startDate.localeCompare(b.startDate) || b.endDate.localeCompare(a.endDate));
  const first = periods[0];
  /** The books of a company that is taken over begin later than it did. */
  const knownOn = sorted([foundedOn, card?.provenOn].flatMap((day) => day ?? []))[0] ?? null;
  const isOlder = knownOn !== null && first !== undefined && knownOn < first.startDate;
  return { periods, whole: periods.filter(isTwelveMonths), first, isOlder, foundedOn, card };
}

/** A new company's year that goes beyond 31 December: only what follows tells on which day it ends. */
const isOpenFirstYear = ({ periods, first }: Books, { startDate, endDate }: Days) =>
  startDate === first?.startDate &&
  !beginsMonth(startDate) &&
  endDate.slice(0, 4) > startDate.slice(0, 4) &&
  !periods.some((other) => other.startDate > endDate || other.fiscalYearEnd === endDate);

/** The first books of a company, or of a year after others, may be a part of it or begin a year of their own. */
function unsureOf(books: Books, begins: readonly string[], period: Days, year: Days): string | null {
  const { periods, whole, isOlder, card } = books;
  const { startDate, endDate } = period;
  const named = `${formatDateTR(startDate)}–${formatDateTR(endDate)} günleri`;
  const ask = 'Dönemin "Mali yılın son günü" alanını doldurun.';
  if (isOpenFirstYear(books, year))
    return `${named} ilk mali yılın tamamı da olabilir, yalnız bir parçası da. ${ask}`;
  const begun = periods.some((other) => other.startDate < startDate && other.endDate >= year.startDate);
  // After a year that ended early: a liquidation until the usual end, or the first quarter of a changed year.
  const usual = yearBetween(beginsOfWhole(whole), startDate);
  const endsAsUsual = endDate === usual.endDate;
  const closedBefore = periods.some(({ fiscalYearEnd }) => fiscalYearEnd === before(startDate));
  const isKnown = periods.some(
    (other) =>
      other.startDate >= startDate &&
      (other.fiscalYearEnd || other.endDate > calendarYear(startDate).endDate),
  );
  const twoWays = begins.length
    ? (isMonthOrQuarter(period) && endsAsUsual) || (closedBefore && !isKnown && startDate !== usual.startDate)
    : beginsMonth(startDate) && startDate !== year.startDate;
  if (begun || sameDays(period, year) || !twoWays) return null;
  if ((isOlder || isOfPerson(card, startDate)) && isCalendarYear(year)) return null;
  return `${named} ${formatDateTR(year.endDate)} gününde biten mali yılın bir parçası da olabilir, kendi başına bir mali yılın başı da. ${ask}`;
}

/** The days that a further period or one that is only half told should have. */
function proposer(
  { periods }: Books,
  fiscalYearOf: (period: PeriodDays) => Days,
  fiscalYearAt: (day: string) => Days,
): Pick<FiscalYears, 'nextPeriod' | 'daysOf'> {
  function firstMonthsOf(year: Days, months: number): Days {
    const days = daysFrom(year.startDate, months);
    return days.endDate < year.endDate && months < FULL_YEAR_MONTHS
      ? days
      : { startDate: year.startDate, endDate: year.endDate };
  }

  function nextPeriod(months: number, today: string): Days {
    const last = periods.toSorted((a, b) => a.endDate.localeCompare(b.endDate)).at(-1);
    if (!last) return firstMonthsOf(calendarYear(today), months);
    const year = fiscalYearOf(last);
    if (last.endDate >= year.endDate) return firstMonthsOf(fiscalYearAt(after(year.endDate)), months);
    const ofYear = firstMonthsOf(year, months);
    return ofYear.endDate > last.endDate
      ? ofYear
      : firstMonthsOf({ startDate: after(last.endDate), endDate: year.endDate }, months);
  }

  function daysOf({ year, interimMonths: months, startDate, endDate }: AskedPeriod): Days {
    if (startDate && endDate) return { startDate, endDate };
    if (endDate) return { startDate: `${addMonths(monthOf(endDate), 1 - months)}-01`, endDate };
    if (!startDate) return firstMonthsOf(fiscalYearAt(`${year}-12-31`), months);
    const days = daysFrom(startDate, months);
    // Whoever begins in the middle of a month closes with the year, not twelve months later.
    return beginsMonth(startDate)
      ? days
      : { startDate, endDate: earlierOf(days.endDate, fiscalYearAt(startDate).endDate) };
  }

  return { nextPeriod, daysOf };
}

/**
 * What a company's periods say of its fiscal years. Archived ones say nothing. Where two years bear one name, it is
 * that of the chosen period. `foundedOn` is the day of its profile, `card` tells of its end.
 */
export function fiscalYears<Period extends PeriodDays>(
  all: readonly Period[],
  chosen?: PeriodDays | null,
  foundedOn?: string | null,
  card?: CompanyCard,
): FiscalYears<Period> {
  const books = booksOf(all, foundedOn ?? null, card);
  const { periods, whole, first } = books;
  const begins = yearBegins(periods, whole, card, books.isOlder);

  function fiscalYearAt(day: string): FiscalYear {
    const known = whole.findLast(({ startDate, endDate }) => startDate <= day && day <= endDate);
    if (known) return { startDate: known.startDate, endDate: known.endDate, unsure: null };
    const year = yearBetween(begins, day);
    // Books that begin in the middle of a month are those of a new company.
    const founded =
      first && first.startDate > year.startDate && first.startDate <= day && !beginsMonth(first.startDate);
    return { ...year, ...(founded && { startDate: first.startDate }), unsure: null };
  }

  function fiscalYearOf(period: PeriodDays): FiscalYear {
    const { startDate, endDate, fiscalYearEnd } = period;
    if (isTwelveMonths(period)) return { startDate, endDate, unsure: null };
    const year = fiscalYearAt(startDate);
    const said = fiscalYearEnd && fiscalYearEnd >= endDate ? fiscalYearEnd : null;
    if (said) return { ...year, endDate: said };
    // Only where periods contradict each other.
    if (endDate > year.endDate) return { startDate, endDate: before(yearLater(startDate)), unsure: null };
    return { ...year, unsure: unsureOf(books, begins, period, year) };
  }

  /** Years that cross the calendar's may bear the name of either: those without a period are named as the others are. */
  const isNamedByEnd = whole.some(
    ({ year, startDate, endDate }) =>
      startDate.slice(0, 4) < endDate.slice(0, 4) && endDate.startsWith(String(year)),
  );

  function fiscalYearNamed(name: number): FiscalYear {
    if (chosen?.year === name) return fiscalYearOf(chosen);
    const ofName = periods.filter(({ year }) => year === name);
    const period = ofName.findLast(closesYear) ?? ofName[0];
    return period ? fiscalYearOf(period) : fiscalYearAt(`${name}-${isNamedByEnd ? '01-01' : '12-31'}`);
  }

  function numberedFrom(name: number): NumberedYears {
    if (!isValidIsoDate(`${name}-12-31`)) throw new Error(`No fiscal year: ${name}`);
    const named = fiscalYearNamed(name);
    return {
      yearOf(number) {
        let year = named;
        for (let at = name; at < number; at++) year = fiscalYearAt(after(year.endDate));
        for (let at = name; at > number; at--) year = fiscalYearAt(before(year.startDate));
        return year;
      },
      numberOf(day) {
        let [number, year] = [name, named];
        for (; day > year.endDate; number++) year = fiscalYearAt(after(year.endDate));
        for (; day < year.startDate; number--) year = fiscalYearAt(before(year.startDate));
        return number;
      },
    };
  }

  function closesYear(period: PeriodDays): boolean {
    const year = fiscalYearOf(period);
    return period.endDate === year.endDate && monthOf(period.startDate) <= monthOf(year.startDate);
  }

  function openingOf(period: PeriodDays): Period | null {
    const lastDay = before(fiscalYearOf(period).startDate);
    return periods.find(({ endDate }) => endDate === lastDay) ?? null;
  }

  return {
    ...lifeOf(books, fiscalYearOf),
    fiscalYearOf,
    fiscalYearAt,
    numberedFrom,
    nameAt: (day) => numberedFrom(Number(day.slice(0, 4))).numberOf(day),
    closesYear,
    openingOf,
    ...proposer(books, fiscalYearOf, fiscalYearAt),
    ...quartersOf(whole, first, fiscalYearAt),
  };
}

/** For whoever has no company, and for people, whose year is always the calendar's. */
export const CALENDAR_YEARS: FiscalYears = fiscalYears([]);
