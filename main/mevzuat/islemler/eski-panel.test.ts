/*
 * Runs the preview and import of an old panel folder through the router of a test core, with real
 * files in temporary folders. A helper signs in a user, writes the files and returns functions for
 * the two calls. The first test follows one law through archive copies, present text and later
 * previews; the second checks how the file limit works across repeated imports.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { ICE_AKTARMA_SINIRLARI } from '#shared/mevzuat/eski-panel/siniflama.ts';
import { testCore } from '../../testing/test-core.ts';
import { setMevzuatKancalari } from '../runtime.ts';

const folders: string[] = [];
// splice(0) empties the list while handing over its entries. A folder left in it would be removed
// again after the next test, and rmSync without force throws on a missing path.
afterEach(() => {
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

/**
 * The texts differ only in the sentence of Madde 1, so each step from one version to the next
 * shows exactly one changed article.
 */
const law = (sentence: string): string =>
  ['KANUNİ FAİZ KANUNU', 'Kanun Numarası : 3095', `Madde 1 - ${`${sentence} `.repeat(9)}`].join('\n');
const OLD = law('Faiz oranı yıllık yüzde otuzdur.');
const NEWER = law('Faiz oranı yıllık yüzde on ikidir.');
const REPORT = `<title>Haftalık rapor</title><p>${'Bu hafta değişiklik yoktur. '.repeat(4)}</p>`;

async function program(files: Readonly<Record<string, string>>) {
  const core = await testCore();
  const user = await core.signedIn('sahip');
  const folder = mkdtempSync(join(tmpdir(), 'panel-'));
  folders.push(folder);
  const write = (name: string, text: string) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  };
  for (const [name, text] of Object.entries(files)) write(name, text);
  // The folder is set through a hook before each call, which takes the place of the picker.
  // Without an argument it is the test's own folder.
  const preview = (nextPickedFolder = folder) => {
    setMevzuatKancalari(core.router, { nextPickedFolder });
    return user.call('mevzuat.eskiPanelOnizle', {});
  };
  // Makes a fresh preview each time, because an import uses up its id.
  const apply = async () =>
    user.call('mevzuat.eskiPanelUygula', { onizlemeKimligi: (await preview()).onizlemeKimligi ?? '' });
  return { user, folder, write, preview, apply };
}

test('a folder is shown first, then its copies become versions in the order of their days', async () => {
  // One file for each outcome. notlar.txt lies beside the folders that are read, so it is missing
  // from the expected rows altogether.
  const { user, folder, preview, write } = await program({
    'cache/faiz_3095.txt': OLD,
    'cache/faiz_3095.pdf': 'aynı belge',
    'cache/arsiv/faiz_3095_20200101.txt': OLD,
    'cache/arsiv/faiz_3095_20210101.txt': NEWER,
    'cache/parolalar.txt': 'gizli',
    'cache/ham.bin': '0',
    'cache/bos.htm': '<p>kısa</p>',
    'raporlar/hafta.html': REPORT,
    'raporlar/hafta.docx': '0',
    'notlar.txt': 'başka',
  });
  const shown = await preview();
  expect(Object.fromEntries(shown.dosyalar.map(({ yol, durum }) => [yol, durum]))).toEqual({
    'cache/faiz_3095.txt': 'hazir',
    'cache/faiz_3095.pdf': 'atlandi',
    'cache/arsiv/faiz_3095_20200101.txt': 'hazir',
    'cache/arsiv/faiz_3095_20210101.txt': 'hazir',
    'cache/parolalar.txt': 'yasak',
    'cache/ham.bin': 'desteklenmiyor',
    'cache/bos.htm': 'hatali',
    'raporlar/hafta.html': 'hazir',
    'raporlar/hafta.docx': 'desteklenmiyor',
  });
  // The preview alone has stored nothing.
  expect((await user.call('mevzuat.durum', {})).ozet.belgeSayisi).toBe(0);

  const onizlemeKimligi = shown.onizlemeKimligi ?? '';
  const apply = () => user.call('mevzuat.eskiPanelUygula', { onizlemeKimligi });
  // The two new documents are the law and the report; the two new versions are the copy of 2021
  // and the present text. The four skipped files are the PDF, parolalar.txt, ham.bin and
  // hafta.docx.
  expect(await apply()).toMatchObject({ yeniBelge: 2, yeniSurum: 2, hatali: 1, atlanan: 4 });
  await expect(apply()).rejects.toThrow('Önizleme süresi doldu');

  // The text of today is in force although an older copy has the same words.
  const { sonuclar } = await user.call('mevzuat.ara', { q: 'faiz otuzdur' });
  expect(sonuclar).toMatchObject([{ numara: '3095', maddeEtiketi: 'Madde 1' }]);
  const { belgeId = '' } = sonuclar[0] ?? {};
  const { surumler } = await user.call('mevzuat.surumler', { belgeId });
  // Newest first: 3 is the present text, 2 the copy of 2021 and 1 the copy of 2020, which has no
  // predecessor to be compared with.
  expect(surumler.map(({ surumNo, farkOzeti }) => [surumNo, farkOzeti?.degisenMadde])).toEqual([
    [3, 1],
    [2, 1],
    [1, undefined],
  ]);
  // The import stores null for both source addresses, so there is nothing to open.
  await expect(user.call('mevzuat.kaynakAc', { belgeId })).rejects.toThrow('kayıtlı bir resmî kaynak');

  // Another old copy turns up: it must not take the place of the present text.
  write('cache/arsiv/faiz_3095_20190101.txt', law('Faiz oranı yıllık yüzde elli beştir.'));
  // Ready are the copy of 2019 and the present text, which has to be written again behind it. The
  // duplicates are the copies of 2020 and 2021 and the report.
  expect((await preview()).ozet).toMatchObject({ hazir: 2, mukerrer: 3 });

  // When a known folder is picked directly, its files keep the same relative names as before.
  expect((await preview(join(folder, 'raporlar'))).okunanKlasorler).toEqual(['raporlar']);
});

test('files that are stored already leave room for the others', async () => {
  // One report more than the limit. The index in the text makes each content different, and the
  // padded names sort in numeric order.
  const { enCokDosya } = ICE_AKTARMA_SINIRLARI.value;
  const reports = Array.from({ length: enCokDosya + 1 }, (_, index) => [
    `raporlar/${String(index).padStart(4, '0')}.html`,
    `${REPORT}${index}`,
  ]);
  const { apply, preview } = await program(Object.fromEntries(reports));
  expect(await apply()).toMatchObject({ yeniBelge: enCokDosya, atlanan: 1 });
  // Duplicates don't use up the limit, so the file left over from the first import now finds its
  // place.
  expect(await apply()).toMatchObject({ yeniBelge: 1, degismeyen: enCokDosya, atlanan: 0 });
  // A folder that doesn't exist is treated like one without readable files, not as an error.
  expect((await preview(join(tmpdir(), 'yok'))).ileti).toContain('bulunamadı');
});
