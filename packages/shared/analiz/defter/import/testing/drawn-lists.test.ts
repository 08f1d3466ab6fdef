import { expect, test } from 'vitest';
import { Lot } from '../../../../data/lot.ts';
import { drawList } from './drawn-lists.ts';
import { verdictOf } from './read-drawn.ts';

const LOTS = 150;

test('no list drawn by lot comes to something else without a question that leads to the right sums', () => {
  const wrong = Array.from({ length: LOTS }, (_, seed) => drawList(new Lot(seed))).filter(
    (drawn) => verdictOf(drawn).verdict === 'wrong',
  );
  expect(wrong.map(({ shape, rows }) => [shape, ...rows.map((row) => row.join(';'))])).toEqual([]);
});
