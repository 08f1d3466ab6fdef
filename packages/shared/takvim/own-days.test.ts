/*
 * Checks how the shared tax calendar is fitted to one company. `fiscalYears` turns recorded
 * periods, and where given a founding day and a company card, into the company's years. `onOwnDay`
 * then moves a single row to the day that those years ask for, while `onOwnDays` does a whole
 * calendar and also leaves out rows that the company doesn't owe. The expected dates take weekends
 * into account, so a changed date in a case may shift the result by a day or two.
 */
import { expect, test } from 'vitest';
import { addDays } from '../dates/iso-date.ts';
import { addMonths, monthEnd } from '../dates/months.ts';
import { expandTaxCalendar, SEED_CALENDAR } from '../parametre/seeds/calendar.ts';
import { fiscalYears } from '../sirket/periods/fiscal-year.ts';
import { onOwnDay, onOwnDays } from './own-days.ts';

const ROW = { title: '', note: null };

// The return is due at the end of the fourth month after the year's last one. A year ending on 30
// June 2027 gives 31 October, a Sunday, hence 1 November; one ending on 31 October 2026 gives 28
// February, also a Sunday, hence 1 March.
test.each([
  ['a year from July', { startDate: '2026-07-01', endDate: '2027-06-30' }, '2027-11-01'],
  [
    'business given up in October',
    { startDate: '2026-01-01', endDate: '2026-10-31', fiscalYearEnd: '2026-10-31' },
    '2027-03-01',
  ],
  ['the year of founding', { startDate: '2026-05-12', endDate: '2026-12-31' }, '2027-04-30'],
])('the corporate return of %s', (_, period, dueDate) => {
  const years = fiscalYears([{ ...period, year: 2026 }]);
  const row = { ...ROW, taxType: 'Kurumlar vergisi', periodLabel: '2026', dueDate: '2027-04-30' };
  expect(onOwnDay(row, years).dueDate).toBe(dueDate);
  const vat = { ...row, taxType: 'KDV' };
  // `toBe` compares identity: a row of a tax that doesn't follow the fiscal year comes back as the
  // same object, not as an equal copy.
  expect(onOwnDay(vat, years)).toBe(vat);
});

// In a year from February the quarters end in April, July, October and January, and each falls due
// on the 17th of the second month after. A label that names only the year is read as its last
// calendar quarter, here the one ending in October. Years from July share the calendar's quarters,
// so the row keeps its day and only the number of the period changes.
test.each([
  // November to January is named for the calendar quarter in which it ends.
  ['Geçici vergi', '2026-Ç1', '2026-02-01', '2026-03-17', 'Kasım–Ocak 2026 (4. dönem)'],
  ['Kurumlar Vergisi', 'Nisan-Mayıs-Haziran 2026 Dönemi', '2026-02-01', '2026-06-17', '(1. dönem)'],
  ['Geçici vergi', '2026', '2026-02-01', '2026-12-17', '(3. dönem)'],
  // The authority may have put off the calendar's own day.
  ['Geçici vergi', '2026-Ç2', '2026-07-01', '2026-09-01', '(4. dönem)'],
  ['Geçici vergi', '2026-Ç3', '2026-07-01', '2026-09-01', 'Temmuz–Eylül 2026 (1. dönem)'],
])('provisional tax (%s) of %s in a year from %s', (taxType, periodLabel, startDate, dueDate, named) => {
  // Eleven months after the first month comes the last one: from 2026-02 the year runs until
  // 2027-01-31.
  const years = fiscalYears([{ startDate, endDate: monthEnd(addMonths(startDate.slice(0, 7), 11)) }]);
  const row = { taxType, title: 'Geçici Vergi Beyanı', note: null, periodLabel, dueDate: '2026-09-01' };
  expect(onOwnDay(row, years)).toMatchObject({ dueDate, title: expect.stringContaining(named) });
});

// One recorded year has to serve its neighbours too. The rows share one due date, so the three
// different results can come only from their labels; 31 October 2026 is a Saturday, which makes
// the last one 2 November.
test('years from July that bear the name of their end have a corporate return each', () => {
  const years = fiscalYears([{ startDate: '2024-07-01', endDate: '2025-06-30', year: 2025 }]);
  const days = ['2024', '2025', '2026'].map((periodLabel) => {
    const row = { ...ROW, taxType: 'Kurumlar vergisi', periodLabel, dueDate: '2025-04-30' };
    return onOwnDay(row, years).dueDate;
  });
  expect(days).toEqual(['2024-10-31', '2025-10-31', '2026-11-02']);
});

test('a company that ended owes its last corporate return within thirty days, not in the fourth month', () => {
  // `closedFrom` is the first day on which the company no longer exists, one after the end of its
  // last period.
  const card = { status: 'kapali', closedFrom: '2026-12-01', companyType: 'AS' } as const;
  const years = fiscalYears([{ startDate: '2026-01-01', endDate: '2026-11-30' }], null, null, card);
  const days = ['2025', '2026'].map((periodLabel) => {
    const row = {
      ...ROW,
      taxType: 'Kurumlar vergisi',
      periodLabel,
      dueDate: `${Number(periodLabel) + 1}-04-30`,
    };
    return onOwnDay(row, years).dueDate;
  });
  // Thirty days from 30 November is 30 December. The year 2025 was over before the company ended,
  // so its return keeps its day in April.
  expect(days).toEqual(['2026-04-30', '2026-12-30']);
});

/**
 * Taken from the calendar itself, so that the cases below move along when a year is added to it.
 */
const LAST_YEAR = Math.max(...SEED_CALENDAR.yillar);

// Both rows fall due within the last year itself. The company's last day is 15 February, though
// its period is recorded until December, and thirty days later is mid-March; the other's quarter
// from August to October is due in December.
test.each([
  [
    'a company that ends in February',
    { startDate: `${LAST_YEAR}-01-01`, endDate: `${LAST_YEAR}-12-31` },
    { status: 'kapali', closedFrom: `${LAST_YEAR}-02-16`, companyType: 'LTD' } as const,
    `Kurumlar vergisi ${LAST_YEAR}-03`,
  ],
  [
    'a year from February',
    { startDate: `${LAST_YEAR}-02-01`, endDate: `${LAST_YEAR + 1}-01-31` },
    undefined,
    `Geçici vergi ${LAST_YEAR}-12`,
  ],
])('the last year of the built-in calendar has the yearly row of %s', (_, period, card, expected) => {
  const own = onOwnDays(expandTaxCalendar(SEED_CALENDAR), fiscalYears([period], null, null, card));
  // Only the month is compared, because the weekday of the due date changes with `LAST_YEAR`.
  expect(own.map(({ taxType, dueDate }) => `${taxType} ${dueDate.slice(0, 7)}`)).toContain(expected);
});

/**
 * The order matters: the test below expects the last so many rows to be left, so whatever a later
 * start removes has to stand first.
 */
const DEADLINES = [
  ['Kurumlar vergisi', '2025', '2026-04-30'],
  ['Geçici vergi', '2026-Ç1', '2026-05-18'],
  ['KDV', '2026-04', '2026-05-28'],
  ['Muhtasar', 'Mayıs 2026 Dönemi', '2026-06-26'],
  ['Geçici vergi', '2026-Ç2', '2026-08-17'],
  ['Kurumlar vergisi', '2026', '2027-04-30'],
] as const;

// The number is how many rows remain. Books from 12 May leave May's withholding return, the second
// quarter and the year 2026. Books that open on 1 January or 1 October don't prove a founding, so
// nothing is dropped, whereas 1 May does count as one. The profile's day decides unless books of
// an earlier year speak against it.
test.each([
  ['books from 12 May', ['2026-05-12..2026-12-31'], null, 3],
  ['books from 12 January', ['2026-01-12..2026-12-31'], null, 5],
  ['books from 9 June', ['2026-06-09..2026-12-31'], null, 2],
  ['books of a first month', ['2026-05-12..2026-05-31'], null, 3],
  ['books from the first of a month', ['2026-05-01..2026-12-31'], null, 3],
  ['the year of an old company', ['2026-01-01..2026-12-31'], null, 6],
  ['a first quarter that may be an old company’s', ['2026-10-01..2026-12-31'], null, 6],
  ['a year in which the profile says 12 May', ['2026-01-01..2026-12-31'], '2026-05-12', 3],
  ['a profile without books', [], '2026-05-12', 3],
  ['a profile that older books contradict', ['2025-01-01..2025-12-31'], '2026-05-12', 6],
])('with %s a company owes no return from before it began', (_, periods, foundedOn, owed) => {
  const days = periods.map((text) => ({ startDate: text.slice(0, 10), endDate: text.slice(12) }));
  const rows = DEADLINES.map(([taxType, periodLabel, dueDate]) => ({
    ...ROW,
    taxType,
    periodLabel,
    dueDate,
  }));
  const left = onOwnDays(rows, fiscalYears(days, null, foundedOn)).map(({ periodLabel }) => periodLabel);
  expect(left).toEqual(DEADLINES.slice(-owed).map(([, periodLabel]) => periodLabel));
});

// A split inside a quarter shows by itself that a liquidation began. One on 30 June could just as
// well divide an ordinary year into halves, so there only a stated `fiscalYearEnd` ends the duty,
// and without it the third quarter stays owed.
test.each<[string, string, string | null, string[]]>([
  ['2026-05-14', '2026-05-15', null, ['2026-Ç2']],
  ['2026-05-31', '2026-06-01', null, ['2026-Ç2']],
  ['2026-06-30', '2026-07-01', '2026-06-30', ['2026-Ç2']],
  // The second half of a year.
  ['2026-06-30', '2026-07-01', null, ['2026-Ç2', '2026-Ç3']],
])(
  'until %s a company pays provisional tax, in its liquidation from %s none',
  (endDate, from, said, owed) => {
    const periods = [
      { startDate: '2026-01-01', endDate, fiscalYearEnd: said },
      { startDate: from, endDate: '2026-12-31' },
    ];
    // The card shows no closing, so the third quarter can be dropped only because of the periods.
    const card = { status: 'aktif', closedFrom: null, companyType: 'LTD' } as const;
    const rows = ['2026-Ç2', '2026-Ç3'].map((periodLabel, index) => ({
      taxType: 'Geçici vergi',
      title: 'Geçici Vergi Beyanı',
      note: null,
      periodLabel,
      dueDate: ['2026-08-17', '2026-11-17'][index] ?? '',
    }));
    const left = onOwnDays(rows, fiscalYears(periods, null, null, card));
    expect(left.map(({ periodLabel }) => periodLabel)).toEqual(owed);
  },
);

// What counts is whether the half had begun, not whether its instalment was due: a company that
// ended on 10 July still owes the one of 31 July.
test.each([
  ['2026-05-31', ['2026-1. taksit']],
  ['2026-07-10', ['2026-1. taksit', '2026-2. taksit']],
])('a company that ended on %s owes vehicle tax for the halves of the year that it saw', (lastDay, owed) => {
  const card = { status: 'kapali', closedFrom: addDays(lastDay, 1), companyType: 'AS' } as const;
  const years = fiscalYears([{ startDate: '2026-01-01', endDate: lastDay }], null, null, card);
  const rows = [
    { ...ROW, taxType: 'Motorlu taşıtlar vergisi', periodLabel: '2026-1. taksit', dueDate: '2026-02-02' },
    { ...ROW, taxType: 'Motorlu taşıtlar vergisi', periodLabel: '2026-2. taksit', dueDate: '2026-07-31' },
  ];
  expect(onOwnDays(rows, years).map(({ periodLabel }) => periodLabel)).toEqual(owed);
});
