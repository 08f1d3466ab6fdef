// A company's fiscal years, as its periods tell them (VUK md. 174; KVK md. 17). A period's `year` is only a name.
import { movedDueDateIfKnown } from '../../dates/due-day.ts';
import { addDays, isValidIsoDate } from '../../dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import { formatDateTR, MONTH_NAMES } from '../../text/dates.ts';
import { type CompanyType, MERKEZ_GV_SIRKET_TURLERI } from '../companies/company-types.ts';
import { granularityOf, monthsOfPeriod } from './period-label.ts';
import { FULL_YEAR_MONTHS } from './periods.ts';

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

/** Where a user says on which day a company was founded. */
export const FOUNDING_DAY_PLACE = 'Denetim riski > GİB > Veri girişi sekmesindeki şirket profiline';

/** Of a company that was closed on a day that nobody knows. */
export const UNKNOWN_END = '0001-01-01';

/** Whether the company was there in a month: of the others nothing is awaited. */
export const isOfCompany = (
  { beganOn, endedOn }: { beganOn: string | null; endedOn: string | null },
  month: string,
): boolean =>
  month >= monthOf(beganOn ?? month) && (endedOn === UNKNOWN_END || month <= monthOf(endedOn ?? month));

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

const monthName = (day: string) => MONTH_NAMES[Number(day.slice(5, 7)) - 1] ?? '';

/** "Temmuz–Eylül" */
export const monthNames = ({ startDate, endDate }: Days): string =>
  [...new Set([startDate, endDate].map(monthName))].join('–');

/** "Temmuz–Eylül 2026 (1. dönem)" */
export const taxQuarterText = (quarter: TaxQuarter): string =>
  `${monthNames(quarter)} ${quarter.endDate.slice(0, 4)} (${quarter.number}. dönem)`;

/** The first quarter of a year from July is the calendar's third: its return is named in the company's own words. */
export const titleOfQuarter = (title: string, quarter: TaxQuarter): string =>
  quarter.number === Number(quarter.label.at(-1))
    ? title
    : `Geçici Vergi Beyannamesi ve ödemesi · ${taxQuarterText(quarter)}`;

const PROVISIONAL_TAX_DUE = defined(
  { months: 2, day: 17 },
  'GVK mükerrer md. 120: üç aylık dönemi izleyen ikinci ayın on yedisi.',
  '2022-01-01',
);

const before = (day: string) => addDays(day, -1);
const after = (day: string) => addDays(day, 1);
const yearLater = (firstDay: string) => addMonthsClamped(firstDay, FULL_YEAR_MONTHS);
export const contains = (outer: Days, { startDate, endDate }: Days): boolean =>
  outer.startDate <= startDate && endDate <= outer.endDate;
const sameDays = (a: Days, b: Days) => a.startDate === b.startDate && a.endDate === b.endDate;
const calendarYear = (day: string): Days => ({
  startDate: `${day.slice(0, 4)}-01-01`,
  endDate: `${day.slice(0, 4)}-12-31`,
});

/** Whether a year begins and ends with the calendar's. */
export const isCalendarYear = (year: Days): boolean => sameDays(year, calendarYear(year.startDate));

/** The length of a period: a month that has begun counts. */
export const monthsOfDays = ({ startDate, endDate }: Days): number =>
  Math.min(monthRange(monthOf(startDate), monthOf(endDate)).length, FULL_YEAR_MONTHS);

const beginsMonth = (day: string) => day.endsWith('-01');

export const isTwelveMonths = ({ startDate, endDate }: Days) => endDate === before(yearLater(startDate));

/** A whole month or three: what an office also loads one by one. */
const isMonthOrQuarter = (days: Days) =>
  beginsMonth(days.startDate) &&
  days.endDate === monthEnd(monthOf(days.endDate)) &&
  [1, 3].includes(monthsOfDays(days));

/** Whether a day begins a quarter of the calendar other than the first. */
const beginsLaterQuarter = (day: string) => beginsMonth(day) && [4, 7, 10].includes(Number(day.slice(5, 7)));

/** Why days can't be those of a period; none when they can. */
export function refusedDays({ startDate, endDate, fiscalYearEnd }: PeriodDays) {
  if (endDate < startDate) return { path: 'endDate', message: 'Bitiş tarihi başlangıçtan önce olamaz.' };
  const latest = before(yearLater(startDate));
  if (endDate > latest) return { path: 'endDate', message: 'Dönem en fazla 12 aylık olabilir.' };
  if (!fiscalYearEnd || (fiscalYearEnd >= endDate && fiscalYearEnd <= latest)) return null;
  return {
    path: 'fiscalYearEnd',
    message: 'Mali yılın son günü dönemin bitişinden önce, başlangıcından 12 ay sonra olamaz.',
  };
}

/** The days of so many months from a first day on. */
export const daysFrom = (startDate: string, months: number): Days => ({
  startDate,
  endDate: monthEnd(addMonths(monthOf(startDate), months - 1)),
});

/** The year in which a day lies, between the days on which fiscal years are known to begin. */
function yearBetween(begins: readonly string[], day: string): Days {
  const next = begins.find((begin) => begin > day);
  let startDate = begins.findLast((begin) => begin <= day);
  if (startDate) {
    while (yearLater(startDate) <= day) startDate = yearLater(startDate);
    const end = before(yearLater(startDate));
    return { startDate, endDate: next && next <= end ? before(next) : end };
  }
  if (!next) return calendarYear(day);
  startDate = addMonthsClamped(next, -FULL_YEAR_MONTHS);
  while (startDate > day) startDate = addMonthsClamped(startDate, -FULL_YEAR_MONTHS);
  return { startDate, endDate: before(yearLater(startDate)) };
}

const sorted = (days: Iterable<string>) => [...new Set(days)].sort();
const earlierOf = (a: string, b: string) => sorted([a, b])[0] ?? a;
const laterOf = (a: string, b: string) => sorted([a, b]).at(-1) ?? a;

/** Others that began earlier and reach into the period, or with it and end later. */
const reachesInto = (period: PeriodDays) => (other: PeriodDays) =>
  other !== period &&
  (monthOf(other.startDate) < monthOf(period.startDate)
    ? (other.fiscalYearEnd ?? other.endDate) >= period.startDate
    : other.startDate === period.startDate && (other.fiscalYearEnd ?? other.endDate) > period.endDate);

const beginsOfWhole = (whole: readonly Days[]) =>
  sorted(whole.flatMap(({ startDate, endDate }) => [startDate, after(endDate)]));

/**
 * Whether a company is a person's business on a day. His year is the calendar's, however he keeps its months; a company
 * that takes the business over begins a year of its own.
 */
const isOfPerson = (card: CompanyCard | undefined, day: string): boolean =>
  !!card && MERKEZ_GV_SIRKET_TURLERI.includes(card.companyType) && card.companyTypeSince !== day;

/** The days on which fiscal years begin: what users said, twelve months, and short years that reach the end. */
function yearBegins(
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
  const periods = all
    .filter(({ status }) => status !== 'arsiv')
    .toSorted((a, b) => a.startDate.localeCompare(b.startDate) || b.endDate.localeCompare(a.endDate));
  const whole = periods.filter(isTwelveMonths);
  const first = periods[0];
  /** The books of a company that is taken over begin later than it did. */
  const knownOn = sorted([foundedOn, card?.provenOn].flatMap((day) => day ?? []))[0] ?? null;
  const isOlder = knownOn !== null && first !== undefined && knownOn < first.startDate;
  const begins = yearBegins(periods, whole, card, isOlder);

  function fiscalYearAt(day: string): FiscalYear {
    const known = whole.findLast(({ startDate, endDate }) => startDate <= day && day <= endDate);
    if (known) return { startDate: known.startDate, endDate: known.endDate, unsure: null };
    const year = yearBetween(begins, day);
    // Books that begin in the middle of a month are those of a new company.
    const founded =
      first && first.startDate > year.startDate && first.startDate <= day && !beginsMonth(first.startDate);
    return { ...year, ...(founded && { startDate: first.startDate }), unsure: null };
  }

  /** A new company's year that goes beyond 31 December: only what follows tells on which day it ends. */
  const isOpenFirstYear = ({ startDate, endDate }: Days) =>
    startDate === first?.startDate &&
    !beginsMonth(startDate) &&
    endDate.slice(0, 4) > startDate.slice(0, 4) &&
    !periods.some((other) => other.startDate > endDate || other.fiscalYearEnd === endDate);

  /** The first books of a company, or of a year after others, may be a part of it or begin a year of their own. */
  function unsureOf(period: Days, year: Days): string | null {
    const { startDate, endDate } = period;
    const named = `${formatDateTR(startDate)}–${formatDateTR(endDate)} günleri`;
    const ask = 'Dönemin "Mali yılın son günü" alanını doldurun.';
    if (isOpenFirstYear(year))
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
      ? (isMonthOrQuarter(period) && endsAsUsual) ||
        (closedBefore && !isKnown && startDate !== usual.startDate)
      : beginsMonth(startDate) && startDate !== year.startDate;
    if (begun || sameDays(period, year) || !twoWays) return null;
    if ((isOlder || isOfPerson(card, startDate)) && isCalendarYear(year)) return null;
    return `${named} ${formatDateTR(year.endDate)} gününde biten mali yılın bir parçası da olabilir, kendi başına bir mali yılın başı da. ${ask}`;
  }

  function fiscalYearOf(period: PeriodDays): FiscalYear {
    const { startDate, endDate, fiscalYearEnd } = period;
    if (isTwelveMonths(period)) return { startDate, endDate, unsure: null };
    const year = fiscalYearAt(startDate);
    const said = fiscalYearEnd && fiscalYearEnd >= endDate ? fiscalYearEnd : null;
    if (said) return { ...year, endDate: said };
    // Only where periods contradict each other.
    if (endDate > year.endDate) return { startDate, endDate: before(yearLater(startDate)), unsure: null };
    return { ...year, unsure: unsureOf(period, year) };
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

  function beginning(): string | null {
    // Books that ended before it prove the recorded day wrong.
    if (foundedOn && !(first && first.endDate < foundedOn)) return foundedOn;
    if (!first || isOlder) return null;
    const { startDate, endDate } = fiscalYearOf(first);
    const mayGoOn =
      isTwelveMonths({ startDate, endDate }) || startDate.endsWith('-01-01') || isMonthOrQuarter(first);
    return mayGoOn ? null : startDate;
  }

  /** Where the last books were said to end the year early, or end within a month. */
  function cutShort(): string | null {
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
  function ending(): string | null {
    if (card?.status === 'kapali') {
      const closed = card.closedFrom && before(card.closedFrom);
      const booked = cutShort();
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
  function liquidation(): string | null {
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

  /** The month from which a year's quarters count. A short year keeps those of the whole one that it would have been. */
  function firstQuarterMonth(year: Days): string {
    const first = monthOf(year.startDate);
    if (monthsOfDays(year) === FULL_YEAR_MONTHS) return first;
    const earlier = whole.findLast(({ endDate }) => endDate < year.startDate);
    const crosses = year.startDate.slice(0, 4) < year.endDate.slice(0, 4);
    const usual = (earlier ?? whole[0])?.startDate;
    const monthsSince = (begin: string) =>
      (Number(first.slice(5)) - Number(begin.slice(5, 7)) + FULL_YEAR_MONTHS) % FULL_YEAR_MONTHS;
    const fitting = [
      usual ?? (crosses ? after(year.endDate) : calendarYear(first).startDate),
      // Founded before the company changed its year.
      ...(earlier ? [] : [after(year.endDate)]),
    ]
      .map(monthsSince)
      .find((months) => months + monthsOfDays(year) <= FULL_YEAR_MONTHS);
    return addMonths(first, -(fitting ?? 0));
  }

  function taxQuartersOf(year: Days): TaxQuarter[] {
    const from = firstQuarterMonth(year);
    return [1, 2, 3, 4].flatMap((number) => {
      const lastMonth = addMonths(from, 3 * number - 1);
      const startDate = laterOf(`${addMonths(from, 3 * number - 3)}-01`, year.startDate);
      const endDate = earlierOf(monthEnd(lastMonth), year.endDate);
      if (startDate > endDate) return [];
      const label = `${lastMonth.slice(0, 4)}-Q${Math.ceil(Number(lastMonth.slice(5)) / 3)}`;
      const { months, day } = PROVISIONAL_TAX_DUE.value;
      const dueDate = movedDueDateIfKnown(`${addMonths(lastMonth, months)}-${day}`);
      return [{ number, label, startDate, endDate, dueDate }];
    });
  }

  function taxQuarterOf(day: string): TaxQuarter {
    const found = taxQuartersOf(fiscalYearAt(day)).find(({ endDate }) => day <= endDate);
    if (!found) throw new RangeError(`Çeyreği olmayan gün: ${day}`);
    return found;
  }

  /**
   * It ends in the calendar quarter of its label, and may begin before that. A liquidation that begins within a quarter
   * has no provisional tax (KVK md. 17): the return is that of the months before.
   */
  function taxQuarterNamed(label: string): TaxQuarter | null {
    const months = granularityOf(label) === 'ceyrek' ? monthsOfPeriod(label) : [];
    const quarters = months
      // A company may begin within the quarter's last month.
      .flatMap((month) => [`${month}-01`, monthEnd(month)])
      .flatMap((day) => taxQuartersOf(fiscalYearAt(day)))
      .filter((quarter) => quarter.label === label);
    return (
      // The first quarter of a company begins with it, not with the calendar's.
      quarters.find(({ startDate }) => first && startDate >= first.startDate) ??
      quarters.find(({ endDate }) => first && endDate >= first.startDate) ??
      quarters.at(-1) ??
      null
    );
  }

  const beganOn = beginning();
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
    endedOn: ending(),
    liquidatedFrom: liquidation(),
    fiscalYearOf,
    fiscalYearAt,
    numberedFrom,
    nameAt: (day) => numberedFrom(Number(day.slice(0, 4))).numberOf(day),
    closesYear,
    openingOf,
    nextPeriod,
    daysOf,
    taxQuarterOf,
    taxQuarterNamed,
    taxQuartersOf,
  };
}

/** For whoever has no company, and for people, whose year is always the calendar's. */
export const CALENDAR_YEARS: FiscalYears = fiscalYears([]);

/** A return of provisional tax is due after a quarter of the company's own year; none where that is the calendar's. */
export const ownQuarterDay = ({ label, dueDate }: TaxQuarter): string | null =>
  dueDate === CALENDAR_YEARS.taxQuarterNamed(label)?.dueDate ? null : dueDate;
