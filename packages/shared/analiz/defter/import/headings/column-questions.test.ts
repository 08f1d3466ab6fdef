/*
 * Checks how long an answer about a list's columns holds. Answers from withAnswersOf go into
 * askedOnce with a changed side, heading or kind, and the doubts left over are compared. The last
 * test needs no answers and compares the keys of raw rows.
 */
import { expect, test } from 'vitest';
import {
  type AskedColumns,
  askedOnce,
  type CountedColumn,
  listKey,
  withAnswersOf,
} from './column-questions.ts';

/**
 * The heading must equal the question's: askedOnce looks up the side by exact heading, and a miss
 * counts as null.
 */
const listWith = (
  side: CountedColumn['side'],
  questions: AskedColumns['questions'] = [],
  heading = 'Prim',
): AskedColumns => ({ questions, columns: [{ heading, side, largest: 90, isChosen: false }] });
const questionOf = (heading: string) => ({
  asked: 'Gelir mi: {sütunlar}',
  headings: [heading],
  found: `Gelir mi: ${heading}.`,
  advice: 'Bak.',
});
const QUESTION = questionOf('Prim');

test('what was answered of a column is asked again once that counts otherwise', () => {
  const answers = withAnswersOf(listWith('gelir', [QUESTION]), [], null);
  expect(askedOnce(listWith('gelir', [QUESTION]), answers, null)).toMatchObject({ doubts: [] });
  expect(askedOnce(listWith('satir'), answers, null).doubts).toEqual([]);
  // The stored side is 'gelir', and only 'satir' is compatible with either side, so 'gider'
  // reopens the question.
  expect(askedOnce(listWith('gider', [QUESTION]), answers, null).doubts).toEqual(['Gelir mi: Prim. Bak.']);
  // The list of costs that the same program prints is another one.
  expect(askedOnce(listWith('gelir', [QUESTION]), answers, 'gider').doubts).toHaveLength(1);
});

test('what was answered of a column isn’t asked again under the next month’s name', () => {
  const monthOf = (heading: string) => listWith('gelir', [questionOf(heading)], heading);
  const answers = withAnswersOf(monthOf('Ekim Farkı'), [], null);
  const next = monthOf('Kasım Farkı');
  expect(askedOnce(next, answers, null).doubts).toEqual([]);
  // Both headings share one key without their month, so the new answer replaces the old.
  expect(withAnswersOf(next, answers, null)).toHaveLength(1);
  expect(askedOnce(monthOf('Kasım Cezası'), answers, null).doubts).toHaveLength(1);
});

test('headings that only name another month are those of one list, also without a day', () => {
  const lists = [
    [['Tarih', 'Ocak 2025 Cirosu', 'Kira']],
    [['Tarih', 'Şubat 2025 Cirosu', 'Kira']],
    [
      ['', 'Ocak', 'Şubat'],
      ['Satış', '900', '800'],
    ],
    [
      ['', 'Mart', 'Nisan'],
      ['Satış', '700', '600'],
    ],
  ].map((rows) => listKey('isletme', rows));
  // Month and year drop out, leaving "tarih | cirosu | kira"; headings that are only months leave
  // nothing but the book type.
  expect(lists).toEqual([lists[0], lists[0], lists[2], lists[2]]);
  expect(lists[2]).not.toEqual(lists[0]);
});
