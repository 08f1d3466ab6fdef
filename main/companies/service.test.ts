/*
 * Runs company creation and listing through the signed-in test client, once as an owner and once
 * as a viewer.
 */
import { expect, test } from 'vitest';
import { testCore } from '../testing/test-core.ts';

test('an owner creates a company and finds it in the list; a viewer may not create one', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // The blanks are there on purpose: the handler only upper-cases the code, so the trimming takes
  // place outside it.
  await owner.call('companies.create', { code: ' ADA ', name: 'Ada Ticaret A.Ş.' });
  expect(await owner.call('companies.list', {})).toMatchObject([
    { code: 'ADA', version: 1, status: 'aktif' },
  ]);

  const viewer = await core.signedIn('izleyici');
  await expect(viewer.call('companies.create', { code: 'B', name: 'B' })).rejects.toMatchObject({
    code: 'YETKI_YOK',
    details: { permission: 'create' },
  });
});
