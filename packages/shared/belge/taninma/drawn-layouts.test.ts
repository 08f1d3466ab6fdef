/*
 * Draws trial balances in layouts that depend on a seed, reads them with parseRows and compares
 * the balances with those the drawing declares right. Undamaged drawings must come in right,
 * damaged ones may also be asked about, and two lists in one sheet must be asked about. Failing
 * seeds are collected, so a failure names the ones to replay.
 */
import { expect, test } from 'vitest';
import { Lot } from '../../data/lot.ts';
import type { Cell, Row } from '../../sheets/sheet.ts';
import { parseRows } from './parse-rows.ts';
import { type DrawnMizan, drawMizan, FAULTS } from './testing/drawn-mizan.ts';

const LOTS = 40;

/** How the balances of the main accounts come in; a question or a failed check is no fault of the reader. */
function verdictOf(rows: readonly Row[], { right }: DrawnMizan): 'right' | 'asked' | 'wrong' {
  const { detectedKind, result, questions, checks } = parseRows(rows, { format: 'xlsx' });
  // A failed check of lower severity doesn't count as asking; the amounts are still compared.
  const isFailed = checks.some(({ passed, severity }) => !passed && severity === 'ERROR');
  if (detectedKind !== 'MIZAN' || !result || questions.length || isFailed) return 'asked';
  const sums: Record<string, number> = {};
  for (const { accountCode, debitBalance, creditBalance } of result.lines) {
    const main = accountCode.slice(0, 3);
    // Sub-accounts add up under their first three digits in whole kuruş, so 100.01 counts as 10001
    // and binary fractions can't spoil the comparison.
    sums[main] = (sums[main] ?? 0) + Math.round(debitBalance.minus(creditBalance).toNumber() * 100);
  }
  // Codes of both sides are compared, so an invented account fails as well as a lost one.
  const codes = [...Object.keys(sums), ...Object.keys(right)];
  return codes.every((code) => (sums[code] ?? 0) === (right[code] ?? 0)) ? 'right' : 'wrong';
}

const seeds = Array.from({ length: LOTS }, (_, seed) => seed);

test('every layout drawn by lot is read', () => {
  const missed = seeds.filter((seed) => {
    const drawn = drawMizan(new Lot(seed));
    return verdictOf(drawn.rows, drawn) !== 'right';
  });
  expect(missed).toEqual([]);
});

test.each(Object.entries(FAULTS))('none comes in wrong without a word where %s', (_, damage) => {
  const wrong = seeds.filter((seed) => {
    const drawn = drawMizan(new Lot(seed));
    // The damage gets a fresh lot of the same seed, so it doesn't depend on how many draws the
    // layout took.
    return verdictOf(damage(drawn.rows, new Lot(seed)), drawn) === 'wrong';
  });
  expect(wrong).toEqual([]);
});

test('a second company’s list below the first one is asked about', () => {
  // Whole numbers stay as they are, since they may be codes or row numbers; 1.25 becomes 3.75.
  const isAmount = (cell: Cell) => typeof cell === 'number' && !Number.isInteger(cell);
  const taken = seeds.filter((seed) => {
    const drawn = drawMizan(new Lot(seed));
    const other = drawn.rows.map((row) => row.map((cell) => (isAmount(cell) ? Number(cell) * 3 : cell)));
    return verdictOf([...drawn.rows, ...other], drawn) !== 'asked';
  });
  expect(taken).toEqual([]);
});
