/*
 * Checks how answers about an amount column carry over from one list to the next: withAnswersOf
 * records the side on which a column was counted, and askedOnce stays silent while that side
 * holds. Another side brings a doubt until the newer answer is recorded in turn.
 */
import { expect, test } from 'vitest';
import { type AskedColumns, askedOnce, type CountedColumn, withAnswersOf } from './column-questions.ts';

const listWith = (side: CountedColumn['side'], questions: AskedColumns['questions'] = []): AskedColumns => ({
  questions,
  columns: [{ heading: 'Prim', side, largest: 90, isChosen: false }],
});
const QUESTION = {
  asked: 'Gelir mi: {sütunlar}',
  headings: ['Prim'],
  found: 'Gelir mi: Prim.',
  advice: 'Bak.',
};

test('a column that counts otherwise than its user has confirmed contradicts him, until he accepts it', () => {
  const answers = withAnswersOf(listWith('gelir', [QUESTION]), [], null);
  expect(askedOnce(listWith('gelir', [QUESTION]), answers, null)).toMatchObject({ doubts: [] });
  expect(askedOnce(listWith('satir'), answers, null).doubts).toEqual([]);
  // With its own question still open, the changed column brings only that question, found and
  // advice joined by a space, and not the contradiction as well.
  expect(askedOnce(listWith('gider', [QUESTION]), answers, null).doubts).toEqual(['Gelir mi: Prim. Bak.']);
  // The list of costs that the same program prints is another one.
  expect(askedOnce(listWith('gider'), answers, 'gider').doubts).toEqual([]);
  const turned = listWith('gider');
  expect(askedOnce(turned, answers, null).doubts).toEqual([
    expect.stringMatching(/^“Prim” sütunu gider sayıldı, ama daha önce gelir sayıldı/),
  ]);
  expect(askedOnce(turned, withAnswersOf(turned, answers, null), null).doubts).toEqual([]);
});
