/*
 * Follows one wizard draft from its first save to its closing, as its owner and as another user
 * see it.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test('a user finds again what he left in a wizard, at its own company only, until he closes it', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const place = { wizardKey: 'kdv', companyId, periodKey: '2025' };
  await owner.call('veriAkisi.taslakSakla', { ...place, step: 0, payloadJson: '{"a":1}' });
  // Saving again at the same place must replace step and payload; the search below expects this id
  // and the second payload.
  const { id } = await owner.call('veriAkisi.taslakSakla', { ...place, step: 1, payloadJson: '{"a":2}' });

  expect(await owner.call('veriAkisi.taslakBul', place)).toMatchObject({
    id,
    step: 1,
    payloadJson: '{"a":2}',
  });
  // Without a company the place is a different one.
  expect(await owner.call('veriAkisi.taslakBul', { wizardKey: 'kdv' })).toBeNull();

  const other = await core.signedIn('yonetici', { allCompanies: true });
  expect(await other.call('veriAkisi.taslakBul', place)).toBeNull();
  // A foreign draft is answered as not found, even to a user with access to all companies.
  await expect(other.call('veriAkisi.taslakKapat', { id })).rejects.toMatchObject({ code: 'BULUNAMADI' });

  await owner.call('veriAkisi.taslakKapat', { id });
  expect(await owner.call('veriAkisi.taslakBul', place)).toBeNull();
});
