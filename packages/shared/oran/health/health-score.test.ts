/*
 * Runs the health score from ratio values to total, note and suggested steps, with the real ratio
 * library and band limits, so a changed limit or weight shows up here as a changed number. Ratios
 * left unnamed stay in the list without a value, which is how the tests take whole components out
 * of the score.
 */
import { expect, test } from 'vitest';
import { resolveBand } from '../../analiz/bands.ts';
import { D } from '../../money/decimal.ts';
import { currentRatioFromSnapshot } from '../current-ratio.ts';
import { noValue, type RatioResult, valuedFigure } from '../evaluation/result.ts';
import { RATIO_LIBRARY } from '../library/library.ts';
import { computeHealthScore } from './health-score.ts';
import { distributeWeights } from './weights.ts';

const TERM = { label: '', value: null, sources: [] };

/** The library with the given values; the other ratios have none. */
const libraryWith = (values: Readonly<Record<string, string>>): RatioResult[] =>
  RATIO_LIBRARY.map((def) => {
    // Starts every ratio as one without data; a named one then drops the missing mark and takes
    // its band from the definition's own limits.
    const empty = noValue(def, 'INSUFFICIENT_DATA', 'veri yok', TERM, TERM);
    const text = values[def.code];
    if (!text) return empty;
    const { missing: _, ...result } = empty;
    const value = D(text);
    const figure = valuedFigure(def, value, [], false);
    return { ...result, status: 'CALCULATED', value, band: resolveBand(def, value), figure };
  });

const currentRatio = (assets: number, liabilities: number) =>
  currentRatioFromSnapshot({ donen: D(assets), kvyk: D(liabilities) }, null, false);

// In the first row 75 of the weights count: 30 gives 40, 25 gives 33.3 and 20 gives 26.7. Rounding
// down leaves one point, which goes to the largest remainder, so 26 becomes 27. Equal remainders
// are served from the front, as the rows of ones and fives show.
test.each([
  [
    [30, 25, 25, 20],
    [true, true, false, true],
    [40, 33, 0, 27],
  ],
  [
    [1, 1, 1],
    [true, true, true],
    [34, 33, 33],
  ],
  [[5, 5, 5, 5, 5, 5, 5], Array(7).fill(true), [15, 15, 14, 14, 14, 14, 14]],
  [
    [5, 5],
    [false, false],
    [0, 0],
  ],
])('weights %j of which %j count', (weights, active, expected) => {
  expect(distributeWeights(weights, active)).toEqual(expected);
});

test('the score comes from the ratios that have a band, and names the steps that lift it most', () => {
  const health = computeHealthScore(
    currentRatio(110, 100),
    libraryWith({ ASIT_TEST: '1', NIS: '10', DPO: '20', DSO: '200' }),
  );
  // The skipped place is profitability, so this relies on the order of the component list.
  const [liquidity, debt, , activity] = health.components;
  // Current ratio weak (40), acid test good (100); the working capital is shown but not scored.
  expect(liquidity).toMatchObject({ score: 70, effectiveWeight: 63 });
  expect(liquidity?.ratios.map(({ points }) => points)).toEqual([40, 100, null, null]);
  expect(debt).toMatchObject({ score: null, effectiveWeight: 0 });
  // Fast payment counts as the good band beside it (100), late collection is critical (10).
  expect(activity).toMatchObject({ score: 55, effectiveWeight: 37 });
  // (70 × 63 + 55 × 37) / 100 = 64.45, rounded to 64.
  expect(health.total).toBe(64);
  // A good current ratio lifts liquidity to 100 and the total to 83, a good DSO lifts activity to
  // 100 and the total to 81. The early supplier payment has an information band and so yields no
  // step.
  expect(health.topMoves).toEqual([
    {
      ratioCode: 'CARI_ORAN',
      ratioName: 'Cari Oran',
      move: '1,10 kat olan değeri en az 1,50 kat düzeyine çıkarın',
      estimatedGain: 19,
    },
    {
      ratioCode: 'DSO',
      ratioName: 'Alacak Tahsil Süresi',
      move: '200 gün olan değeri 45 gün altına indirin',
      estimatedGain: 17,
    },
  ]);
});

test('debts that are due soon weigh only on a company that has loans', () => {
  const debtScore = (loans: string) =>
    computeHealthScore(
      currentRatio(150, 100),
      libraryWith({ BORC_AKTIF: '0.3', KV_BORC_PAYI: '1', FIN_BORC_AKTIF: loans }),
    ).components[1]?.score;
  // With loans the two debt ratios average (100 + 40) / 2 = 70; without them the second loses its
  // points and the first stands alone at 100.
  expect([debtScore('0.1'), debtScore('0')]).toEqual([70, 100]);
});

test('without a scored ratio there is no score', () => {
  const health = computeHealthScore(currentRatio(10, 0), libraryWith({}));
  expect(health).toMatchObject({
    total: null,
    topMoves: [],
    figure: { value: null, note: health.coverageNote },
  });
  // No component is active, so the weights are all zero instead of being divided by zero.
  expect(health.components.every(({ effectiveWeight }) => effectiveWeight === 0)).toBe(true);
});
