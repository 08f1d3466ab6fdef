/*
 * Checks how tax plates are read from disk, through the same calls a signed-in user makes. The
 * first test follows a whole folder from the scan over the table to the confirmation, with one
 * file changed in between. The second picks single files for one company.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { plateOf } from '../../testing/plate-window.ts';
import { cardTable, dataFile } from '../../testing/sql/data-files.ts';
import { folderOf, offerFolder } from '../../testing/sql/program-folder.ts';
import { testCore } from '../../testing/test-core.ts';
import { setKaynakTestHooks } from '../runtime.ts';

const jobId = 'is';
/**
 * ADA and BORA get company cards; FIRM is known only from the scanned database file.
 */
const [ADA, BORA, FIRM] = ['1234567890', '9876543217', '1111111114'];

test('a folder’s plates go to companies, then to scanned firms; only an unchanged file is confirmed', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxNo: ADA });
  await owner.call('companies.create', { code: 'BORA', name: 'Bora', taxNo: BORA });
  offerFolder(core.router, folderOf({ 'zirvedata/C/genel.mdf': dataFile(cardTable('Can', FIRM)) }));
  const scanId = (await owner.call('zirveKls.klasorSec', { jobId })).tarama?.scanId ?? '';
  // The contents must be read before the plates, since the firm Can and its tax number come from
  // there.
  await owner.call('zirveKls.icerikOku', { scanId, jobId });
  // Sorted by path, the rows become L1 to L5. derin.pdf lies in a fourth level of folders, which
  // the walk does not enter, so it has no row. d.png holds plain text and gives the unreadable
  // row.
  const folder = folderOf({
    'a.pdf': plateOf(ADA),
    'b.PDF': plateOf(BORA),
    'c/2/3/c.pdf': plateOf(FIRM),
    'c/2/3/4/derin.pdf': '',
    'd.png': 'metin',
    'e (1).pdf': plateOf(ADA),
  });
  setKaynakTestHooks(core.router, { nextPickedFolder: folder });

  const { oturum, kalemler } = await owner.call('zirveKls.levhaKlasoruOku', { scanId, jobId });
  expect(kalemler).toMatchObject([
    { onaylanabilir: true },
    { onaylanabilir: true },
    { hedef: { tur: 'zirve', ad: 'Can' }, onaylanabilir: false },
    { sonuc: 'okunamadi' },
    { onaylanabilir: true },
  ]);
  // The file changes after it was read, so its digest no longer matches and L2 is refused. L1 and
  // L5 hold the same plate of one company and count as one written.
  writeFileSync(join(folder, 'b.PDF'), plateOf(ADA));
  expect(
    await owner.call('zirveKls.levhaOnayla', {
      oturum: oturum ?? '',
      kalemler: [{ key: 'L1' }, { key: 'L2' }, { key: 'L5' }],
    }),
  ).toMatchObject({
    yazilan: 1,
    yazilamayan: [{ key: 'L2', neden: expect.stringContaining('değişti') }],
  });
});

test('one picked plate is kept and proposes its code, with a warning when it is another’s', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxNo: ADA });
  const folder = folderOf({ 'a.pdf': plateOf(BORA), 'b.pdf': 'metin' });
  // Two picks are queued for three reads; the last finds none and comes back as cancelled.
  core.shell.picks.push([join(folder, 'a.pdf')], [join(folder, 'b.pdf')]);
  const read = () => owner.call('sektor.levhaOku', { companyId });
  expect(await read()).toMatchObject({
    status: 'okundu',
    taxNo: { matchesCompany: false },
    suggestion: { code: '47.11.01', fileId: expect.any(String) },
  });
  await expect(read()).rejects.toThrow('PDF ya da görüntü');
  expect(await read()).toMatchObject({ status: 'iptal' });
});
