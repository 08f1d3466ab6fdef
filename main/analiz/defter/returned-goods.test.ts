/*
 * Checks which typed returns draw a note, by adding one entry to a book that buys flour and sells
 * bread.
 */
import { expect, test } from 'vitest';
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { returnsNote } from './returned-goods.ts';

const entryOf = (kind: string, description: string, source = 'elle') =>
  ({ kind, description, source, date: '2026-01-14' }) as BookEngineEntry;

// “Un” stands only among the purchases, so its return is told there and not among the sales; with
// a code under 47, or none, the goods' name settles nothing.
test.each([
  ['emtia_alis', 'Un iadesi', '10.71.01', 1],
  ['emtia_satis', 'Un iadesi', '10.71.01', 0],
  ['emtia_satis', 'Satış iadesi', '10.71.01', 1],
  ['gider', 'Müşteriye iade', '10.71.01', 0],
  ['emtia_alis', 'Un iadesi', '47.11.02', 0],
  ['emtia_alis', 'Un iadesi', null, 0],
  ['gelir', 'Satış komisyonu iadesi', null, 0],
])('of a baker’s or grocer’s book, as %s “%s” (%s) is told %d times', (kind, description, nace, told) => {
  const listed = [entryOf('emtia_alis', 'Un', 'dbs_excel'), entryOf('emtia_satis', 'Ekmek', 'dbs_excel')];
  const isOfPart = () => true;
  expect(returnsNote([...listed, entryOf(kind, description)], nace, isOfPart, String)).toHaveLength(told);
});
