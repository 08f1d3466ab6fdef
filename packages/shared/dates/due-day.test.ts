/*
 * Pins how due dates move over weekends and holidays, and how the days left are counted.
 */
import { expect, test } from 'vitest';
import { daysLeftUntil, movedDueDate, payDayOf } from './due-day.ts';

test.each([
  ['2026-01-16', '2026-01-16'],
  ['2026-01-17', '2026-01-19'],
  ['2026-04-23', '2026-04-24'],
  // Kurban Bayramı and the Sunday after it.
  ['2026-05-27', '2026-06-01'],
  // Loans run into years whose religious holidays nobody has announced.
  ['2031-03-01', '2031-03-03'],
])('what is due on %s is paid on %s', (dueDate, payDay) => {
  expect(payDayOf(dueDate)).toBe(payDay);
});

test('a tax deadline of a year whose holidays are unknown is not guessed', () => {
  expect(movedDueDate('2026-01-31')).toBe('2026-02-02');
  expect(() => movedDueDate('2031-03-03')).toThrow('2031');
});

test('a last day on a Saturday isn’t over before Monday is', () => {
  const days = ['2026-03-06', '2026-03-07', '2026-03-08', '2026-03-09', '2026-03-10'];
  // On Sunday the count runs to Monday the 9th, hence 1. Once Monday is over it runs from Saturday
  // itself again: the 10th is 3 days late, not 1.
  expect(days.map((today) => daysLeftUntil('2026-03-07', today))).toEqual([1, 0, 1, 0, -3]);
});
