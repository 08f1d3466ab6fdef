/*
 * Checks which months' costs are found to stand in the book whole, given the rests entered beside
 * them and a deductible share of 0.7.
 */
import { expect, test } from 'vitest';
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { D } from '#shared/money/decimal.ts';
import { monthsOf, unpartedCosts } from './parted-costs.ts';

/** "02 700" */
const entriesOf = (told: string) =>
  told
    .split(', ')
    .filter(Boolean)
    .map((one) => ({ date: `2025-${one.slice(0, 2)}-10`, amount: D(one.slice(3)) }) as BookEngineEntry);

// A cost of 1000 entered whole gets 300 added (1000 × 0.3); one already parted to 700 has the same
// 300 as its rest (700 × 0.3 / 0.7).
test.each([
  ['02 700, 02 1000', '02 300', '', 'a van is filled up for as much as the car'],
  ['01 1400, 01 2100, 02 1400, 02 2100', '02 1200', '', 'a quarter’s rest beside a van'],
  ['01 1000, 02 700', '02 300', 'Ocak', 'one month is parted'],
  ['01 1000, 02 1000', '02 600', 'Ocak, Şubat', 'both are whole, and their part was only added'],
])('of the costs %s beside the rests %s “%s” stand whole: %s', (costs, rests, whole) => {
  expect(monthsOf(unpartedCosts(entriesOf(costs), entriesOf(rests), D('0.7')))).toBe(whole);
});
