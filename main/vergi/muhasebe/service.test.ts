/*
 * Checks that journal choices are validated against their options and saved under optimistic
 * versioning. Every save passes the version the caller believes is current, with null standing for
 * a company that has no saved row yet.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test('a company keeps its choices, each saved on the version that was read', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const save = (key: string, value: string, version: number | null) =>
    owner.call('muhasebe.tercihKaydet', { companyId, key, value, version });

  // Nothing is stored yet, so the current version is null and a save based on 1 conflicts.
  await expect(save('giderYeri', '760', 1)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(save('giderYeri', '600', null)).rejects.toMatchObject({
    details: { issues: [{ path: 'value' }] },
  });
  await save('giderYeri', '760', null);
  await expect(save('kkegIzleme', 'nazim', null)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await save('kkegIzleme', 'nazim', 1);
  // Saving the same value again is accepted but leaves the version at 2, as the final read shows.
  await save('kkegIzleme', 'nazim', 2);
  expect(await owner.call('muhasebe.tercihler', { companyId })).toEqual({
    secimler: { giderYeri: '760', kkegIzleme: 'nazim' },
    version: 2,
  });
});
