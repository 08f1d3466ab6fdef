/*
 * Checks when a typed rate brings up the question and its exact wording, with and without earlier
 * versions of the code.
 */
import { expect, test } from 'vitest';
import { unusualRateQuestion } from './unusual-rate.ts';

const version = (value: string, validFrom: string) => ({
  code: 'A',
  value,
  validFrom,
  status: 'onayli' as const,
});
const versions = [version('0.2', '2023-01-01'), version('0.25', '2025-01-01')];

// 1.2293 passes because it is below 2.549, ten times the last value; with no version, anything
// above 1 asks.
test.each([
  [
    '25',
    versions,
    'Yazdığınız oran: 25 (%2.500). Bu kodun son değeri: 0,25 (%25). Yüzde 25 için 0,25 yazılır.',
  ],
  ['0,3', versions, null],
  ['1.2293', [version('0.2549', '2025-01-01')], null],
  ['20', [], 'Yazdığınız oran: 20 (%2.000). Yüzde 25 için 0,25 yazılır.'],
  ['yok', versions, null],
])('a rate of %s', (value, known, question) => {
  expect(unusualRateQuestion({ code: 'A', value }, known)).toBe(question);
});
