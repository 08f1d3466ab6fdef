/*
 * Checks filterCompanies against companies that were created and listed through the operations of
 * a test core, so the filter meets records of the real shape. The last case passes "AS" as "tur"
 * and expects nothing, because that key is compared with the group role.
 */
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { filterCompanies } from './company-filters.ts';

test('companies are found by folded text and by their role in the group, not by their kind', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  await owner.call('companies.create', { code: 'CNR', name: 'Çınar Tekstil', groupRole: 'ana' });
  await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxOffice: 'Kadıköy' });
  const companies = await owner.call('companies.list', {});
  const codes = (filters: Parameters<typeof filterCompanies>[1]) =>
    filterCompanies(companies, filters).map(({ code }) => code);
  expect(codes({ ara: 'cinar' })).toEqual(['CNR']);
  expect(codes({ ara: 'KADIKÖY' })).toEqual(['ADA']);
  expect(codes({ tur: 'ana', durum: 'aktif' })).toEqual(['CNR']);
  expect(codes({ tur: 'AS' })).toEqual([]);
});
