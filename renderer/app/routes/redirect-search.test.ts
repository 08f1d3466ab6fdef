/*
 * Checks how a former address's parameters merge with those of its target, using one target for a
 * mapped, an unmapped and an inherited name.
 */
import { expect, test } from 'vitest';
import { redirectSearch } from './redirect-search.ts';

const target = {
  to: '/uyum/denetim-riski',
  search: { sekme: 'genel', durum: 'acik' },
  mapSearch: { sekme: { vdk: { sekme: 'gostergeler', kaynak: 'vdk' } } },
  dropUnmapped: ['sekme'],
};

// Plain objects inherit 'constructor', so a bare lookup would find a function. The own-property
// check treats it as unmapped: it is dropped, and the fixed 'genel' takes its place.
test.each([
  [
    'a mapped value',
    { sekme: 'vdk', durum: 'kapali' },
    { sekme: 'gostergeler', kaynak: 'vdk', durum: 'kapali' },
  ],
  ['an unmapped value', { sekme: 'eski', ara: 'x' }, { sekme: 'genel', durum: 'acik', ara: 'x' }],
  ['a value that only looks mapped', { sekme: 'constructor' }, { sekme: 'genel', durum: 'acik' }],
])('a former address with %s leads to the new parameters', (_, current, expected) => {
  expect(redirectSearch(target, current)).toEqual(expected);
});
