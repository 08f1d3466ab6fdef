/*
 * Saves one company's profile twice without an expected version, then once with an outdated one,
 * to show that writes land in the same row and that a stale version is refused.
 */
import { expect, test } from 'vitest';
import { TEST_TIME, testDatabase } from '../../../testing/test-core.ts';
import { saveWithHistory, systemContext } from '../../history/save.ts';
import { companies } from '../../schema/index.ts';
import { getCompanyProfile, saveCompanyProfile } from './company-profile.ts';

test('a company has one profile, changed in place; it keeps the answer that it came from', () => {
  const repo = systemContext(testDatabase().db, TEST_TIME);
  const { id: companyId } = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
  const values = { companyId, foundedOn: '2020-05-01', sameOwnerCompanyCount: 2, previousIzahRejected: null };
  saveCompanyProfile(repo, { ...values, migratedFrom: 'eski' }, null, 'Taşındı');
  // `migratedFrom` is left out here, yet the row keeps 'eski': an update must not clear a column
  // that it isn't given.
  saveCompanyProfile(repo, { ...values, previousIzahRejected: 'hayir' }, null, 'Güncellendi');
  expect(getCompanyProfile(repo.db, companyId)).toMatchObject({
    version: 2,
    previousIzahRejected: 'hayir',
    migratedFrom: 'eski',
  });
  // Two saves have brought the row to version 2, so expecting 1 conflicts.
  expect(() => saveCompanyProfile(repo, values, 1, 'Eski ekran')).toThrow(
    expect.objectContaining({ code: 'SURUM_CAKISMASI' }),
  );
});
