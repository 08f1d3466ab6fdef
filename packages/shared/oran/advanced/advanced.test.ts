/*
 * Checks the month arithmetic, the reading of typed metric values and the debt schedule through
 * their exported functions. The schedule tests share two builders, one for an instalment and one
 * for a half-year period, so each test lists just the due dates, totals and currencies that matter
 * to it.
 */
import { expect, test } from 'vitest';
import { addMonthsIso } from '../../dates/add-months.ts';
import { D, decimalText } from '../../money/decimal.ts';
import { figure } from '../../money/figure.ts';
import { buildDebtSchedule, type ScheduleInstallment } from './debt-schedule.ts';
import { toStoredValue } from './metric-input.ts';

// The last day of a month stays a last day: 28 February 2023 goes to 31 March, not to the 28th. 31
// January is cut to the 29th in a leap year.
test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2023-02-28', 1, '2023-03-31'],
  ['2024-03-15', -3, '2023-12-15'],
])('%s and %i months is %s', (date, months, expected) => {
  expect(addMonthsIso(date, months)).toBe(expected);
});

// The unit decides what a lone point means: 1.234 is a decimal in kat, while 250.000 in TL is a
// quarter of a million.
test.each([
  ['%', '12,5', '0.125'],
  ['kat', '1.234,5', '1234.5'],
  ['kat', '1.234', '1.234'],
  ['gün', '−5', '-5'],
  ['TL', '250.000', '250000'],
  ['TL', '-1.250,5', '-1250.5'],
  ['kat', '1,2,3', null],
  ['kat', '1.25,5', null],
  ['%', '-', null],
  ['kat', '1500 2750', null],
])('a value in %s typed as "%s" is stored as %s', (unit, text, stored) => {
  expect(toStoredValue(unit, text)).toBe(stored);
});

/**
 * Whatever the total, principal and interest leave 3 over, since total − (total − 10) − 7 = 3.
 */
const installment = (dueDate: string, total: number, currency = 'TRY'): ScheduleInstallment => ({
  id: dueDate,
  productLabel: 'Kredi',
  seqNo: 1,
  dueDate,
  currency,
  total: D(total),
  principal: D(total - 10),
  interest: D(7),
});

/**
 * Earnings of 900 over six months are 150 a month for the running coverage.
 */
const halfYear = (...installments: ScheduleInstallment[]) =>
  buildDebtSchedule({
    asOf: '2025-06-30',
    windowMonths: 6,
    installments,
    ebitda: figure(900),
    financialDebt: D(5000),
    access: { allowed: true, reason: null },
    rates: [
      {
        rateDate: '2025-06-30',
        currency: 'USD',
        unit: 1,
        source: 'TCMB',
        fetchedAt: '',
        forexSelling: '40',
        forexBuying: '39',
        selling: null,
        buying: null,
      },
    ],
  });

// 30 June is the period's own last day and 1 January lies past the window, so the window holds 120
// + 12 × 40 = 600. The months run on for a year: coverage is 900 / 600 = 1.5 after six and 1800 /
// 900 = 2 after twelve.
test("debt service is what falls due in a window as long as the period, at the period end's rate", () => {
  const { windowTotal, months } = halfYear(
    installment('2025-06-30', 111),
    installment('2025-07-01', 120),
    installment('2025-12-31', 12, 'USD'),
    installment('2026-01-01', 300),
  );
  expect([decimalText(windowTotal.value), windowTotal.status]).toEqual(['600', 'kesin']);
  expect(months.map(({ count }) => count)).toEqual([1, 0, 0, 0, 0, 1, 1, 0, 0, 0, 0, 0]);
  expect(
    [months[0]?.other, months[5]?.cumulativeCoverage, months[11]?.cumulativeCoverage].map(
      (one) => `${one?.value}`,
    ),
  ).toEqual(['3', '1.5', '2']);
});

// The 50 euros stay out of the sum of 120.
test('an instalment without a rate is named and makes the total partial', () => {
  const { windowTotal, excluded } = halfYear(
    installment('2025-07-01', 120),
    installment('2025-08-01', 50, 'EUR'),
  );
  expect(windowTotal).toMatchObject({ value: D(120), status: 'kismi', missing: ['EUR kuru'] });
  expect(excluded).toEqual([
    'Kredi, 1. taksit (01.08.2025): 50,00 €; 30.06.2025 tarihli EUR kuru kayıtlı değil.',
  ]);
});
