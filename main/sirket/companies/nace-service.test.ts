/*
 * Runs one company card through a refused document, a confirmation, a refused weaker source and an
 * insisted one. The steps share the card and its version, so their order matters.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { requireCompany } from './company.ts';
import { naceSourceViewOf } from './nace-service.ts';

test('a confirmed code gives way to a weaker source only when the user insists', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const plate = {
    companyId,
    version: 1,
    naceCode: '62.01',
    source: 'vergi_levhasi',
    detail: 'levha.pdf',
  } as const;
  // A company's id stands in for a file id: no file of this company is found under it, so nothing
  // is written.
  await expect(
    owner.call('sektor.naceOnayla', { ...plate, classification: null, fileId: companyId }),
  ).rejects.toThrow('NACE kaynağı olarak gösterilen belge bu şirkete ait değil.');
  await owner.call('sektor.naceOnayla', { ...plate, classification: 'nace_rev2' });

  const { db } = core.database;
  expect(naceSourceViewOf(db, requireCompany(db, companyId))).toMatchObject({ approved: true, warnings: [] });

  // The first confirmation raised the version from 1 to 2. The refusal below leaves it at 2, which
  // is why the insisted call may repeat it and ends at 3.
  const declaration = {
    ...plate,
    version: 2,
    naceCode: '46.51',
    source: 'beyanname',
    classification: null,
  } as const;
  await expect(owner.call('sektor.naceOnayla', declaration)).rejects.toMatchObject({
    details: { requiresOverride: true, issues: [{ path: 'oncelikliKaynagiDegistir' }] },
  });
  const insisted = { ...declaration, oncelikliKaynagiDegistir: true };
  expect(await owner.call('sektor.naceOnayla', insisted)).toMatchObject({ naceCode: '46.51', version: 3 });
});
