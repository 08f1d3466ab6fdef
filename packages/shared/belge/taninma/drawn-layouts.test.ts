import { expect, test } from 'vitest';
import type { Row } from '../../sheets/sheet.ts';
import { parseRows } from './parse-rows.ts';
import { type DrawnMizan, drawMizan, FAULTS, Lot } from './testing/drawn-mizan.ts';

const LOTS = 40;

/** How the balances of the main accounts come in; a question or a failed check is no fault of the reader. */
function verdictOf(rows: readonly Row[], { right }: DrawnMizan): 'right' | 'asked' | 'wrong' {
  const { detectedKind, result, questions, checks } = parseRows(rows, { format: 'xlsx' });
  const isFailed = checks.some(({ passed, severity }) => !passed && severity === 'ERROR');
  if (detectedKind !== 'MIZAN' || !result || questions.length || isFailed) return 'asked';
  const sums: Record<string, number> = {};
  for (const { accountCode, debitBalance, creditBalance } of result.lines) {
    const main = accountCode.slice(0, 3);
    sums[main] = (sums[main] ?? 0) + Math.round(debitBalance.minus(creditBalance).toNumber() * 100);
  }
  const codes = [...Object.keys(sums), ...Object.keys(right)];
  return codes.every((code) => (sums[code] ?? 0) === (right[code] ?? 0)) ? 'right' : 'wrong';
}

test.each(['nothing', ...Object.keys(FAULTS)])(
  'no layout comes in wrong without a word, whatever becomes of it: %s',
  (fault) => {
    const wrong = Array.from({ length: LOTS }, (_, seed) => seed).filter((seed) => {
      const drawn = drawMizan(new Lot(seed));
      return verdictOf(FAULTS[fault]?.(drawn.rows, new Lot(seed)) ?? drawn.rows, drawn) === 'wrong';
    });
    expect(wrong).toEqual([]);
  },
);
