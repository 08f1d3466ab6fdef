/*
 * Pins down what `fiscalYears` concludes from a list of bookkeeping periods: the fiscal year of a
 * period, whether the period closes it, which period opens it, the next period to propose and the
 * tax quarters. Periods are written as short texts, which `period` parses, and results are turned
 * back into such texts for comparison. Most cases ask about the first period of their list, so the
 * order within a row matters to the test even where it must not matter to the code.
 */
import { expect, test } from 'vitest';
import type { CompanyType } from '../companies/company-types.ts';
import { fiscalYears, type PeriodDays } from './fiscal-year.ts';
import { taxQuarterText } from './quarter-names.ts';

/** "2025-07-01..2026-06-30" or, with the fiscal year's last day, "2026-07-01..2026-09-30 →2027-06-30". */
const period = (text: string): PeriodDays => {
  // Without an arrow the fiscal year's last day is null, that is, not said.
  // "2026-07-01..2026-09-30 →2027-06-30" gives a period of three months in a year that ends on
  // 2027-06-30.
  const [days = '', fiscalYearEnd = null] = text.split(' →');
  const [startDate = '', endDate = ''] = days.split('..');
  return { startDate, endDate, fiscalYearEnd };
};
/**
 * Leaves the fiscal year's end out, so that a period and a computed year can be compared by their
 * days alone.
 */
const text = ({ startDate, endDate }: PeriodDays) => `${startDate}..${endDate}`;

/**
 * A founding year: it starts in the middle of a month and lasts less than twelve months, yet is
 * whole.
 */
const MAY = '2026-05-12..2026-12-31';
/**
 * A special fiscal year, from July to June.
 */
const TEM = '2025-07-01..2026-06-30';
const Y2024 = '2024-01-01..2024-12-31';
const Y2025 = '2025-01-01..2025-12-31';
const Y2026 = '2026-01-01..2026-12-31';

// The first period of each list is asked about.
test.each([
  ['a calendar year', [Y2025, Y2024], Y2025, true, Y2024],
  ['its first half', ['2025-01-01..2025-06-30', Y2024], Y2025, false, Y2024],
  ['a year from July', [TEM], TEM, true, null],
  ['its next quarter', ['2026-07-01..2026-09-30', TEM], '2026-07-01..2027-06-30', false, TEM],
  ['its nine months', ['2025-07-01..2026-03-31'], TEM, false, null],
  ['a half inside it', ['2026-01-01..2026-06-30', TEM], TEM, false, null],
  ['the year of founding', [MAY], MAY, true, null],
  ['its first months', ['2026-05-12..2026-06-30'], MAY, false, null],
  ['the year after it', [Y2026.replaceAll('2026', '2027'), MAY], '2027-01-01..2027-12-31', true, MAY],
  ['business given up', ['2026-05-12..2026-10-31 →2026-10-31'], '2026-05-12..2026-10-31', true, null],
  ['October founding', ['2024-10-01..2024-12-31', Y2025], '2024-10-01..2024-12-31', true, null],
  [
    'the months between two years',
    ['2025-01-01..2025-06-30', Y2024, TEM],
    '2025-01-01..2025-06-30',
    true,
    Y2024,
  ],
  ['the year after those', [TEM, Y2024, '2025-01-01..2025-06-30'], TEM, true, '2025-01-01..2025-06-30'],
  [
    'months before a liquidation',
    ['2026-01-01..2026-05-31', '2026-06-01..2026-12-31', Y2025],
    '2026-01-01..2026-05-31',
    true,
    Y2025,
  ],
  [
    'those of a company without earlier books',
    ['2026-01-01..2026-05-31', '2026-06-01..2026-12-31'],
    '2026-01-01..2026-05-31',
    true,
    null,
  ],
  [
    'a liquidation',
    ['2026-06-01..2026-12-31', '2026-01-01..2026-05-31', Y2025],
    '2026-06-01..2026-12-31',
    true,
    '2026-01-01..2026-05-31',
  ],
  [
    'a liquidation after a closing that was said',
    ['2026-06-01..2026-12-31', '2026-01-01..2026-05-31 →2026-05-31', Y2025],
    '2026-06-01..2026-12-31',
    true,
    '2026-01-01..2026-05-31',
  ],
  [
    'the first half of a changed year',
    ['2026-07-01..2026-12-31 →2027-06-30', '2026-01-01..2026-06-30', Y2025],
    '2026-07-01..2027-06-30',
    false,
    '2026-01-01..2026-06-30',
  ],
  [
    'a quarter beside that half',
    ['2026-07-01..2026-09-30', '2026-07-01..2026-12-31 →2027-06-30', Y2025],
    '2026-07-01..2027-06-30',
    false,
    null,
  ],
  [
    'a last quarter after others',
    ['2026-10-01..2026-12-31', '2026-01-01..2026-09-30', Y2025],
    Y2026,
    false,
    Y2025,
  ],
  ['a second half', ['2026-07-01..2026-12-31', '2026-01-01..2026-06-30', Y2025], Y2026, false, Y2025],
  [
    'a last month after others',
    ['2026-12-01..2026-12-31', '2026-11-01..2026-11-30', '2026-01-01..2026-01-31'],
    Y2026,
    false,
    null,
  ],
  ['a half whose nine months follow', ['2025-07-01..2025-12-31', '2025-07-01..2026-03-31'], TEM, false, null],
  ['founded, given up in March', [MAY, '2027-01-01..2027-03-20 →2027-03-20'], MAY, true, null],
  [
    'a changed year after the founding',
    ['2027-01-01..2027-03-31 →2027-06-30', MAY],
    '2027-01-01..2027-06-30',
    false,
    MAY,
  ],
  [
    'a liquidation in the middle of a month, in its first months',
    ['2026-10-15..2026-11-30', '2026-07-01..2026-10-14', TEM],
    '2026-10-15..2026-12-31',
    false,
    '2026-07-01..2026-10-14',
  ],
  ['twelve months in name only', ['2024-07-01..2024-12-31'], '2024-07-01..2024-12-31', true, null],
])('%s', (_, periods, year, closes, opening) => {
  const all = periods.map(period);
  const [asked = period(''), ...others] = all;
  // Each case runs twice, with the period in question first and then last, because the answer must
  // not depend on the order in which periods are passed.
  for (const order of [all, [...others, asked]]) {
    const years = fiscalYears(order);
    const found = years.openingOf(asked);
    // The columns of the table in their order: the fiscal year, whether the period closes it, and
    // the opening period or null. The fixed null at the end demands that none of these cases is
    // reported as doubtful.
    expect([
      text(years.fiscalYearOf(asked)),
      years.closesYear(asked),
      found && text(found),
      years.fiscalYearOf(asked).unsure,
    ]).toEqual([year, closes, opening, null]);
  }
});

test('what can be read in two ways says so, until the last day is known', () => {
  // Gives the doubt about the first period passed; the others are only its surroundings.
  const unsure = (...periods: string[]) => {
    const all = periods.map(period);
    return fiscalYears(all).fiscalYearOf(all[0] ?? period('')).unsure;
  };
  // A lone quarter from July may belong to the calendar year or begin a year of its own, so the
  // text must name the days in question.
  expect(unsure('2026-07-01..2026-09-30')).toContain('01.07.2026–30.09.2026 günleri 31.12.2026 gününde');
  expect(unsure('2026-10-01..2026-12-31', Y2025)).toContain('Mali yılın son günü');
  // The arrow says that the year was closed on 30 September. The months from October may then be a
  // short year up to December or the start of one that ends on 30.09.2027; giving the last day, as
  // two lines below, settles it.
  const closed = '2026-01-01..2026-09-30 →2026-09-30';
  expect(unsure('2026-10-01..2026-12-31', closed, Y2025)).toContain('30.09.2027 gününde biten');
  expect(unsure('2026-10-01..2026-12-31 →2026-12-31', closed, Y2025)).toBeNull();
  expect(unsure('2026-07-01..2026-09-30 →2027-06-30')).toBeNull();
  // A liquidation, whose first year ends with the calendar's, or a changed year.
  expect(unsure('2026-07-01..2026-09-30', '2026-01-01..2026-06-30 →2026-06-30', Y2025)).toContain(
    '30.06.2027',
  );
  // Books from 15 September to 30 June can be the whole first year or only a part of it. Either a
  // stated last day or a following period removes the doubt.
  const founded = '2025-09-15..2026-06-30';
  expect(unsure(founded)).toContain('ilk mali yılın tamamı da olabilir');
  expect([unsure(`${founded} →2026-06-30`), unsure(founded, '2026-07-01..2026-09-30')]).toEqual([null, null]);
  // Here no early closing was said for the first half, so the quarter simply continues the
  // calendar year.
  expect(unsure('2026-07-01..2026-09-30', '2026-01-01..2026-06-30')).toBeNull();
});

// Five months of books from 1 August look like a founding. A return for June shows that the
// company was there before, so its year is the whole of 2025 and its first day stays unknown.
test.each([
  ['no earlier return', null, '2025-08-01..2025-12-31'],
  ['a return of June', '2025-06-30', Y2025],
])('books from August of a company with %s', (_, provenOn, year) => {
  const books = period('2025-08-01..2025-12-31');
  const card = { status: 'aktif', companyType: 'LTD', provenOn } as const;
  const years = fiscalYears([books], null, null, card);
  expect(text(years.fiscalYearOf(books))).toBe(year);
  expect(years.beganOn).toBe(provenOn ? null : books.startDate);
});

test('a person’s year is the calendar’s, however he keeps its months, unless he gave the business up', () => {
  const yearOf = (companyType: CompanyType, companyTypeSince: string | null, ...periods: string[]) => {
    const all = periods.map(period);
    const card = { status: 'aktif', companyType, companyTypeSince };
    // Takes the doubt out of the year, so that each case yields a pair: the year's days and
    // whether they are certain.
    const { unsure, ...year } = fiscalYears(all, null, null, card).fiscalYearOf(all[0] ?? period(''));
    return [text(year), unsure === null];
  };
  // The same split of 2026 that counts as two fiscal years in the table above, where no card is
  // given.
  const [spring, rest] = ['2026-01-01..2026-05-31', '2026-06-01..2026-12-31'];
  // For the type 'SAHIS' the split changes nothing, whichever part is asked about.
  expect(yearOf('SAHIS', null, rest, spring)).toEqual([Y2026, true]);
  expect(yearOf('SAHIS', null, spring, rest)).toEqual([Y2026, true]);
  expect(yearOf('SAHIS', null, '2026-07-01..2026-09-30')).toEqual([Y2026, true]);
  // A stated end on 31 May does close the year, even for this type, and the rest becomes a year of
  // its own.
  expect(yearOf('SAHIS', null, rest, `${spring} →2026-05-31`)).toEqual([rest, true]);
  // A company took the business over.
  expect(yearOf('LTD', '2026-06-01', rest, spring)).toEqual([rest, true]);
});

// Each row gives the periods so far, the length wanted in months and the period to be proposed.
test.each([
  ['nothing yet', [], 12, Y2026],
  ['nothing yet', [], 3, '2026-01-01..2026-03-31'],
  ['a year from July', [TEM], 12, '2026-07-01..2027-06-30'],
  ['a year from July', [TEM], 3, '2026-07-01..2026-09-30'],
  ['its first quarter', [TEM, '2026-07-01..2026-09-30'], 6, '2026-07-01..2026-12-31'],
  ['January', [Y2025, '2026-01-01..2026-01-31'], 1, '2026-02-01..2026-02-28'],
  ['January', [Y2025, '2026-01-01..2026-01-31'], 12, Y2026],
  ['the first months of a new company', ['2026-05-12..2026-06-30'], 12, MAY],
  ['the year of founding', [MAY], 12, '2027-01-01..2027-12-31'],
])('after %s, %s: %i months', (_, periods, months, proposed) => {
  // The day matters where there are no periods yet: the proposal then starts with its year, 2026.
  // Longer proposals run from the start of the fiscal year: after the quarter July–September, six
  // months means July–December, not October–March. A single month follows the last one, so January
  // leads to February.
  expect(text(fiscalYears(periods.map(period)).nextPeriod(months, '2026-12-27'))).toBe(proposed);
});

// The number counts within the fiscal year, the label follows the calendar: August 2026 is quarter
// 1 of a year from July but is labelled 2026-Q3. A founding in May still makes June quarter 2,
// with its days cut to begin on 12 May. A due date on a Sunday moves on, as from 17 to 18 May
// 2026, and one that isn't known is printed as null.
test.each([
  [[], '2026-08-15', '3 2026-Q3 2026-07-01..2026-09-30 2026-11-17'],
  [[], '2026-12-31', '4 2026-Q4 2026-10-01..2026-12-31 2027-02-17'],
  [[TEM], '2026-08-15', '1 2026-Q3 2026-07-01..2026-09-30 2026-11-17'],
  [[TEM], '2026-02-01', '3 2026-Q1 2026-01-01..2026-03-31 2026-05-18'],
  [[MAY], '2026-06-01', '2 2026-Q2 2026-05-12..2026-06-30 2026-08-17'],
  [['2026-05-12..2026-10-31 →2026-10-31'], '2026-10-01', '4 2026-Q4 2026-10-01..2026-10-31 2027-02-17'],
  [[MAY, '2027-07-01..2028-06-30'], '2026-06-01', '2 2026-Q2 2026-05-12..2026-06-30 2026-08-17'],
  [[Y2024, '2025-01-01..2025-06-30', TEM], '2025-05-01', '2 2025-Q2 2025-04-01..2025-06-30 2025-08-18'],
  [[], '2035-01-01', '1 2035-Q1 2035-01-01..2035-03-31 null'],
])('with %j, %s lies in quarter %s', (periods, day, quarter) => {
  const { number, label, dueDate, ...days } = fiscalYears(periods.map(period)).taxQuarterOf(day);
  expect(`${number} ${label} ${text(days)} ${dueDate}`).toBe(quarter);
});

// A quarter is labelled by the month in which it ends: November to January of a year from February
// is 2026-Q1, though it is that year's fourth. A label that isn't of this form, such as "2026-09",
// gives null.
test.each([
  [[TEM], '2026-Q1', 'Ocak–Mart 2026 (3. dönem)'],
  [[MAY], '2026-Q2', 'Mayıs–Haziran 2026 (2. dönem)'],
  [['2026-05-12..2026-06-30'], '2026-Q2', 'Mayıs–Haziran 2026 (2. dönem)'],
  [['2025-02-01..2026-01-31'], '2026-Q1', 'Kasım–Ocak 2026 (4. dönem)'],
  [[], '2026-09', null],
])('with %j, the label %s names %s', (periods, label, expected) => {
  const quarter = fiscalYears(periods.map(period)).taxQuarterNamed(label);
  expect(quarter && taxQuarterText(quarter)).toBe(expected);
});

test('no years are counted from a text that names none', () => {
  // `Number('metin')` is NaN; the call must fail with a message that shows it instead of returning
  // years.
  expect(() => fiscalYears([period(TEM)]).numberedFrom(Number('metin'))).toThrow('NaN');
});

test('an archived period says nothing of the fiscal year', () => {
  const years = fiscalYears([{ ...period(TEM), status: 'arsiv' }, period(Y2024)]);
  // The quarter asked about lies within the archived year from July. Since only the calendar year
  // 2024 still counts, it falls into the calendar year 2025.
  expect(text(years.fiscalYearOf(period('2025-07-01..2025-09-30')))).toBe(Y2025);
});
