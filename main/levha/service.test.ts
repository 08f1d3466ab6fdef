/*
 * Tests the session in which a user downloads tax plates through a browsing window.
 * `coreWithWindow` replaces the shell's window with a fake that records its options, so a test can
 * hand downloads straight to `onDownload`. The downloads are worked through asynchronously, so
 * each test awaits `settled` before it looks at the table or the refusals.
 */
import { existsSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { BrowsingWindowOptions, Download, ShellPage } from '#shell/types.ts';
import { textPdf } from '#workers/parse/testing/sample-files.ts';
import { testCore } from '../testing/test-core.ts';
import { levhaOturumKaydi } from './window-record.ts';

const VKN = '1234567890';
/**
 * A small PDF with real text, so that the parser finds the tax number and the activity code as it
 * would in a plate.
 */
const plateOf = (vkn: string) =>
  textPdf([
    [50, 700, 'VERGI LEVHASI'],
    [50, 680, `VERGI KIMLIK NO: ${vkn}`],
    [50, 660, 'ANA FAALIYET KODU VE ADI: 47.11.01 - Bakkal ve market'],
  ]);

async function coreWithWindow() {
  const windows: (BrowsingWindowOptions & { page: ShellPage })[] = [];
  const core = await testCore({
    platform: {
      networkEnabled: true,
      async openBrowsingWindow(options) {
        let closed = false;
        const page: ShellPage = {
          // A getter, so that the recorded page shows the present state; a plain property would
          // keep the false of the beginning.
          get closed() {
            return closed;
          },
          async focus() {},
          run: () => Promise.reject(new Error('Sayfa yok.')),
          async reload() {},
          capturePng: async () => new Uint8Array(),
          async close() {
            closed = true;
          },
          onClosed() {},
        };
        // The newest window comes last, and `download` uses that one. After a second user opens a
        // window, the downloads are therefore theirs.
        windows.push({ ...options, page });
        return page;
      },
    },
  });
  /** The window's server sends these bytes as a PDF. */
  const download = (
    content: Uint8Array | string,
    fields: Partial<Download> = {},
    result: 'tamam' | 'iptal' = 'tamam',
  ) =>
    windows.at(-1)?.onDownload({
      addresses: ['https://dijital.gib.gov.tr/levha'],
      mimeType: 'application/pdf',
      fileName: '../gizli/levha.pdf',
      totalBytes: 0,
      cancel() {},
      // Writes a real file, because the code under test reads the download from disk.
      saveTo: (path) => writeFileSync(path, content),
      // Reports the end at once, so a listener runs while it's being registered.
      onDone: (listener) => listener(result),
      ...fields,
    });
  // Waits for the user's queued downloads; for a user without a handler it returns at once.
  const settled = async (userId: string) => levhaOturumKaydi(core.router).isleyiciler.get(userId)?.bekle();
  return { core, windows, download, settled };
}

test('downloads become plates of the user’s companies once, or refusals with their reason', async () => {
  const { core, download, settled } = await coreWithWindow();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxNo: VKN });
  await owner.call('levhaOturum.ac', {});
  download(plateOf(VKN));
  // The same bytes again, which must not make a second row.
  download(plateOf(VKN));
  // Still announced as `application/pdf`, so only the content can give it away.
  download('<html>');
  download(plateOf(VKN), {}, 'iptal');
  download(plateOf(VKN), { addresses: ['https://ornek.com/'] });
  await settled('sahip');

  // Only the first download becomes a plate. Its name has lost the folders of
  // `../gizli/levha.pdf`, and its tax number led to the company created above.
  const { kalemler, eksikLevhali } = await owner.call('levhaOturum.tablo', {});
  expect(kalemler).toMatchObject([
    {
      key: 'D1',
      dosyaAdi: 'levha.pdf',
      hedef: { companyId: company.id },
      oneri: { code: '47.11.01' },
      onaylanabilir: true,
    },
  ]);
  expect(eksikLevhali).toEqual([]);
  const status = await owner.call('levhaOturum.durum', {});
  expect(status).toMatchObject({ pencereAcik: true, yakalanan: 1, degerlendirme: { duzey: 'dikkat' } });
  // Compared in order, which is not that of the downloads: the foreign address came last but
  // stands at the end behind the cancelled file, the non-PDF and the duplicate.
  expect(status.reddedilen.map(({ neden }) => neden)).toEqual([
    'İndirme tamamlanmadan kesildiği için levha alınmadı.',
    'Dosyanın içeriği PDF değil (sunucu PDF dese de imza tutmadı); alınmadı.',
    'Bu levha zaten eklenmişti; ikinci kez eklenmedi.',
    'Dosya izinli GİB / e-Devlet alanlarının dışından geldiği için alınmadı (ornek.com).',
  ]);
  const folder = join(core.paths.windowDir, 'levha');
  // The folder must exist and be empty: a missing one would give false, which isn't equal to an
  // empty list.
  expect(existsSync(folder) && readdirSync(folder)).toEqual([]);

  // Clearing the table also forgets which files were in it, so the same plate is accepted again.
  await owner.call('levhaOturum.tabloyuTemizle', {});
  download(plateOf(VKN));
  await settled('sahip');
  expect(await owner.call('levhaOturum.redleriTemizle', {})).toMatchObject({ yakalanan: 1, reddedilen: [] });
});

test('a window, its plates and its refusals are their user’s own', async () => {
  const { core, windows, download, settled } = await coreWithWindow();
  const owner = await core.signedIn('sahip');
  await owner.call('levhaOturum.ac', {});
  download(plateOf(VKN));
  download('<html>');
  await settled('sahip');

  const other = await core.signedIn('yonetici');
  // The second sign-in closed the first user's window.
  expect(windows[0]?.page.closed).toBe(true);
  expect(await other.call('levhaOturum.durum', {})).toMatchObject({
    pencereAcik: false,
    yakalanan: 0,
    reddedilen: [],
  });
  await other.call('levhaOturum.ac', {});
  // The same bytes as the first user's plate, yet no duplicate, since each user has a table of
  // their own.
  download(plateOf(VKN));
  await settled('yonetici');
  expect(await other.call('levhaOturum.durum', {})).toMatchObject({ yakalanan: 1, reddedilen: [] });
  // The first user's plate and refusal outlast the closed window; `[{}]` stands for exactly one
  // refusal.
  expect(await owner.call('levhaOturum.durum', {})).toMatchObject({ yakalanan: 1, reddedilen: [{}] });
});

test('without a network no window opens', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await expect(owner.call('levhaOturum.ac', {})).rejects.toMatchObject({ code: 'DOGRULAMA' });
});
