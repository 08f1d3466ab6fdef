/*
 * Fills a cache with one query of each sort, reports a change of data and compares which queries
 * became stale.
 */
import { expect, test } from 'vitest';
import { queryKeyOf } from './hooks.ts';
import { sorguVeriTurunde, veriDegistiGecersizKil } from './invalidation.ts';
import { createQueryCache } from './query-cache.ts';

test.each([
  ["a company's own and those of all companies", { companyId: 'a', turler: ['mizan'] }, ['a', 'hepsi']],
  ['those of every company', { companyId: null, turler: ['mizan'] }, ['a', 'b', 'hepsi']],
  ['none without a kind', { companyId: 'a', turler: [] }, []],
  ['all when it cannot be read', 'bozuk', ['a', 'b', 'hepsi', 'tanim']],
])('a change of data refreshes %s', (_, payload, refreshed) => {
  const cache = createQueryCache();
  // The namespace of tanim depends on no kind of data, so only the unreadable payload reaches it.
  // The key of yerel doesn't start with a string, so it is never counted.
  const queries = {
    a: ['mizan.liste', { companyId: 'a' }],
    b: ['mizan.liste', { companyId: 'b' }],
    hepsi: ['mizan.liste', {}],
    tanim: queryKeyOf('companies.list', {}),
    yerel: [{ yerel: true }],
  };
  // Nothing observes these queries, so none is fetched again and the stale flag stays readable.
  for (const key of Object.values(queries)) cache.setQueryData(key, 1);

  expect(veriDegistiGecersizKil(cache, payload)).toBe(refreshed.length);
  const stale = Object.entries(queries).filter(([, key]) => cache.getQueryState(key)?.isInvalidated);
  expect(stale.map(([name]) => name)).toEqual(refreshed);
});

test('the audit risk, whose operations share their first word with the audit trail, follows the data', () => {
  // The namespace has no entry among the listed kinds, so one changed kind is enough.
  expect(sorguVeriTurunde('denetim.ozet', ['beyanname'])).toBe(true);
});
