/*
 * Pins the text that `flatten` makes of stored values and the way `differences` pairs two sides.
 */
import { expect, test } from 'vitest';
import { differences, flatten } from './flatten.ts';

// An empty object yields no line at all, whereas an empty list yields `[]`.
test.each([
  ['nothing', undefined, []],
  ['a bare text', 'a', [['(değer)', 'a']]],
  ['a bare list', [1, null], [['(liste)', '1, null']]],
  [
    'lists of plain values and an empty one',
    { a: ['x', 'y'], b: [] },
    [
      ['a', 'x, y'],
      ['b', '[]'],
    ],
  ],
  [
    'a list of objects',
    { a: [{ k: 1 }, { k: null }] },
    [
      ['a[0].k', '1'],
      ['a[1].k', 'null'],
    ],
  ],
  ['a bare list of objects', [{ k: true }], [['[0].k', 'true']]],
  ['an empty object', { a: {} }, []],
])('%s reads as lines of text', (_name, value, lines) => expect(flatten(value)).toEqual(lines));

// `a` counts as changed although its new value is null: a missing path and the text `null` differ.
// The result is ordered by path, not by the object's keys.
test('a record that was just made has changed in every field', () => {
  expect(differences(null, { b: 1, a: null })).toEqual([
    { path: 'a', before: '—', after: 'null', changed: true },
    { path: 'b', before: '—', after: '1', changed: true },
  ]);
});
