import { expect, test } from 'vitest';
import { Lot } from '../../../../data/lot.ts';
import { drawList } from './drawn-lists.ts';
import { verdictOf } from './read-drawn.ts';

const LOTS = 150;
/** Other readers once had the last word on a platform's fees and on a shift beside the day's costs. */
const ONCE_WRONG = [50_123, 50_136, 50_150, 50_322, 50_577, 51_349];

test('no list drawn by lot comes to something else without a question that leads to the right sums', () => {
  const wrong = [...Array.from({ length: LOTS }).keys(), ...ONCE_WRONG]
    .map((seed) => drawList(new Lot(seed)))
    .filter((drawn) => verdictOf(drawn).verdict === 'wrong');
  expect(wrong.map(({ shape, rows }) => [shape, ...rows.map((row) => row.join(';'))])).toEqual([]);
});
