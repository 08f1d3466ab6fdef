/*
 * Checks which record copyAmong reports as a copy, and when references keep two alike records
 * apart.
 */
import { expect, test } from 'vitest';
import { copyAmong } from './repeated.ts';

const row = (text: string, amount: number, reference: string | null = null) => ({ text, amount, reference });

// The last value is the index of the expected copy. 'A-7' beside null still counts as one; beside
// 'A-8' it doesn't.
test.each([
  ['the same words and amount', [row('Makine', 1), row('Rulman', 1), row(' MAKİNE ', 1)], 2],
  ['another amount', [row('Makine', 1), row('Makine', 2)], undefined],
  ['a reference that only one has', [row('Makine', 1, 'A-7'), row('Makine', 1)], 1],
  ['two references', [row('Makine', 1, 'A-7'), row('Makine', 1, 'A-8')], undefined],
])('records with %s', (_name, rows, copy) => {
  expect(
    copyAmong(
      rows,
      ({ text, amount }) => [text, amount],
      ({ reference }) => [reference],
    ),
  ).toBe(copy === undefined ? undefined : rows[copy]);
});
