/*
 * Runs the real queue against a test core, with the page's calls sent to the core's router, and
 * reads the outcome through the hook that the screens use. Three firms in one folder are set up to
 * end in three different ways.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { cardTable, dataFile, yearTables } from '#main/testing/sql/data-files.ts';
import { folderOf, offerFolder } from '#main/testing/sql/program-folder.ts';
import { testCore } from '#main/testing/test-core.ts';
import { connectPage } from '../../../../app/testing/bridge.ts';
import { EN_YENI, girdilerOf, useZirveKuyrugu, zirveAnalizKuyruguCalistir } from './queue.ts';

test('the queue takes each firm as far as it goes, and a failure stops no other', async () => {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  // Has to come before the queue starts, since the queue reaches the core through this bridge.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const { id, version } = await owner.call('companies.create', {
    code: 'A',
    name: 'Ada',
    taxNo: '1234567890',
  });
  // The closed company has the name and tax number of the first firm in the folder, which makes
  // that firm fail.
  await owner.call('companies.setStatus', { id, version, status: 'kapali', reason: 'Faaliyeti bitti' });
  // All three files hold 2025 alone. The third differs from the second in its empty tax number,
  // and it is the one that ends as skipped.
  offerFolder(
    core.router,
    folderOf({
      'zirvedata/A/a.mdf': dataFile(...yearTables(2025), cardTable('Ada', '1234567890')),
      'zirvedata/B/b.mdf': dataFile(...yearTables(2025), cardTable('Bora', '9876543210')),
      'zirvedata/C/c.mdf': dataFile(...yearTables(2025), cardTable('Can', '')),
    }),
  );
  const scanId = (await owner.call('zirveKls.klasorSec', { jobId: 'is' })).tarama?.scanId ?? '';
  const { firmalar } = await owner.call('zirveKls.icerikOku', { scanId, jobId: 'is' });
  // A year that the firm lacks already gives its reason for skipping while the inputs are built,
  // before the queue runs.
  expect(girdilerOf(firmalar, 2024)[0]?.atlamaNedeni).toBe('Bu firmada 2024 yılı için veri yok.');

  const { result } = renderHook(useZirveKuyrugu);
  // Awaiting the run inside act lets the hook take in the last state before it is read.
  await act(() =>
    zirveAnalizKuyruguCalistir(girdilerOf(firmalar, EN_YENI), {
      userId: null,
      scanId,
      yeniSirketAc: true,
      defterTuru: null,
      warningReason: null,
    }),
  );
  // The rows keep the order of the folder. The second firm gets a finished analysis after the
  // first has failed, which proves that the queue went on.
  expect(result.current).toMatchObject({
    calisiyor: false,
    satirlar: [
      { durum: 'hata', mesaj: expect.stringContaining('kapalı') },
      { durum: 'bitti', mesaj: expect.stringContaining('çalıştırma 1') },
      { durum: 'atlandi' },
    ],
  });
});
