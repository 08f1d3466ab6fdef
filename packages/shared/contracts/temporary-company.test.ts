/*
 * Checks that marking an id keeps its form and sort order, and that the scan finds marked ids in
 * nested values but passes over field names and the bare mark.
 */
import { expect, test } from 'vitest';
import {
  GECICI_ID_ISARETI,
  GECICI_SIRKET_ID,
  geciciIsaretle,
  geciciKimlikIceriyor,
} from './temporary-company.ts';

test('marked ids keep the form, the order and the difference of the ids they are made from', () => {
  // The first two differ in their last character, the third in the tenth, the end of the time.
  const ids = ['01JNQ0000AXXXXXXXXXXXXXXX8', '01JNQ0000AXXXXXXXXXXXXXXX9', '01JNQ0000B0000000000000000'];
  const marked = ids.map(geciciIsaretle);
  for (const id of [...marked, GECICI_SIRKET_ID]) {
    expect(id).toMatch(/^[0-7][0-9A-HJKMNP-TV-Z]{25}$/);
    expect(geciciKimlikIceriyor(id)).toBe('found');
  }
  expect(new Set(marked).size).toBe(3);
  expect(marked.toSorted()).toEqual(marked);
});

// The limit counts the root, too: an object with three fields makes 1 + 3 = 4 values, so 4 passes
// and 3 cuts.
test.each([
  ['a text deep in a list', { kayitlar: [{ satir: { id: GECICI_SIRKET_ID } }] }, 10, 'found'],
  ['a reference that holds an id', { kaynak: `satir:${GECICI_SIRKET_ID}:2` }, 10, 'found'],
  ['the bare mark in a typed text', { gerekce: `${GECICI_ID_ISARETI} uzun parola 12` }, 10, 'not found'],
  ['ordinary data', { id: '01JNQ0000AXXXXXXXXXXXXXXX8', tutar: 5, not: null }, 4, 'not found'],
  ['a field name', { [GECICI_SIRKET_ID]: true }, 10, 'not found'],
  ['more values than the limit', { id: '01JNQ0000AXXXXXXXXXXXXXXX8', tutar: 5, not: null }, 3, 'cut'],
])('the scan of %s', (_, value, limit, answer) => {
  expect(geciciKimlikIceriyor(value, limit)).toBe(answer);
});
