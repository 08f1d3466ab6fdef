/*
 * Checks that costs and income can still be told from the turnovers once closing has emptied their
 * accounts, and that an open year isn't mistaken for a closed one.
 */
import { expect, test } from 'vitest';
import { D } from '../money/decimal.ts';
import { type CostLine, costsBeforeClosing, earnedBeforeClosing } from './closed-costs.ts';

const line = (code: string, debit: number, credit: number): CostLine => ({
  code,
  net: D(debit - credit),
  debit: D(debit),
  credit: D(credit),
});

test.each<[string, CostLine[], number]>([
  ['is closed to 690 in one sum', [line('600', 100, 100), line('690', 0, 90)], 10],
  ['is closed to 690 by income and costs', [line('600', 100, 100), line('690', 10, 100)], 10],
  ['has its tax on 691, too', [line('600', 100, 100), line('690', 0, 90), line('691', 20, 0)], 10],
  ['is open, with a cost that was taken back', [line('600', 0, 100)], 0],
])('tells what 689 held of a year that %s', (_, others, held) => {
  // Its net is zero in every case, so only the other lines can tell closing from a cost taken
  // back.
  const cost = line('689', 10, 10);
  const lines = [...others, cost];
  expect(costsBeforeClosing(lines, [cost])(cost)).toEqual(D(held));
});

test.each([
  ['once', 60, 60],
  ['each quarter, and taken back', 135, 60],
])('closed books tell the finance costs that were reflected %s', (_, reflected, held) => {
  // With 135 reflected, 781 was debited with 75 more than the 60 credited on 780; 135 − 75 leaves
  // the 60 held.
  const cost = line('660', reflected, reflected);
  const others = [line('780', 60, 60), line('781', reflected, reflected), line('690', 100, 100)];
  expect(costsBeforeClosing([...others, cost], [cost])(cost)).toEqual(D(held));
});

test.each([
  ['closed', line('600', 100, 100), 20],
  ['open, with a dividend that was taken back', line('600', 0, 100), 0],
])('tells what 640 earned in a year that is %s', (_, sales, earned) => {
  // Compared by value below, as negating a net of zero may leave a signed zero.
  const dividend = line('640', 20, 20);
  expect(earnedBeforeClosing([sales, dividend])(dividend).equals(earned)).toBe(true);
});
