/*
 * Drives plates from the download window to the company card, through the same router calls a
 * signed-in user makes. The tests hand files to the window with download and await settled before
 * they read the table or the status, because downloads are handled in the background. Plates that
 * are taken get the keys D1, D2 and so on, and confirmations name them by these keys. Tables,
 * refusals and windows belong to one user, so several tests sign in a second one.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { coreWithWindow, plateOf } from '../../testing/plate-window.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { levhaOturumAnahtari, levhaOturumlari, levhaOturumunaEkle } from './plate-tables.ts';

const VKN = '1234567890';
const OTHER_VKN = '9876543217';

test('downloads become plates of the user’s companies once, or refusals with their reason', async () => {
  const { core, download, settled } = await coreWithWindow();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxNo: VKN });
  await owner.call('levhaOturum.ac', {});
  download(plateOf(VKN));
  download(plateOf(VKN));
  download('<html>');
  download(plateOf(VKN), {}, 'iptal');
  download(plateOf(VKN), { addresses: ['https://ornek.com/'] });
  await settled('sahip');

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
  // The record puts the newest refusal first. The file from ornek.com was downloaded last but
  // stands at the end, so it was refused before the others, which had to wait for their content to
  // be looked at.
  expect(status.reddedilen.map(({ neden }) => neden)).toEqual([
    'İndirme tamamlanmadan kesildiği için levha alınmadı.',
    'Dosyanın içeriği PDF değil (sunucu PDF dese de imza tutmadı); alınmadı.',
    'Bu levha zaten eklenmişti; ikinci kez eklenmedi.',
    'Dosya izinli GİB / e-Devlet alanlarının dışından geldiği için alınmadı (ornek.com).',
  ]);
  const folder = join(core.paths.windowDir, 'levha');
  // A missing folder would give false here and fail, so this asks for a folder that exists and is
  // empty: neither taken nor refused downloads may stay on disk.
  expect(existsSync(folder) && readdirSync(folder)).toEqual([]);

  // Duplicates are known only as long as the table lives. Once it is cleared, the same plate is
  // taken again, and clearing the refusals afterwards leaves that plate in place.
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
  // Signing in the second user ends the first one's session, and with it the window opened in that
  // session.
  expect(windows[0]?.page.closed).toBe(true);
  expect(await other.call('levhaOturum.durum', {})).toMatchObject({
    pencereAcik: false,
    yakalanan: 0,
    reddedilen: [],
  });
  await other.call('levhaOturum.ac', {});
  // The same file is no duplicate here, since it is compared with this user's own table.
  download(plateOf(VKN));
  await settled('yonetici');
  expect(await other.call('levhaOturum.durum', {})).toMatchObject({ yakalanan: 1, reddedilen: [] });
  // The first user's plate and his one refusal outlast both his session and the other user's
  // window.
  expect(await owner.call('levhaOturum.durum', {})).toMatchObject({ yakalanan: 1, reddedilen: [{}] });
});

test('without a network no window opens', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await expect(owner.call('levhaOturum.ac', {})).rejects.toMatchObject({ code: 'DOGRULAMA' });
});

/** The owner has downloaded these files for Ada and Bora. */
async function downloaded(...files: Uint8Array[]) {
  const { core, download, settled } = await coreWithWindow();
  const owner = await core.signedIn('sahip');
  const ada = await owner.call('companies.create', { code: 'ADA', name: 'Ada', taxNo: VKN });
  const bora = await owner.call('companies.create', { code: 'BORA', name: 'Bora', taxNo: OTHER_VKN });
  await owner.call('levhaOturum.ac', {});
  // Called without files, it downloads nothing and returns the table as it stands.
  const add = async (...more: Uint8Array[]) => {
    for (const file of more) download(file);
    await settled('sahip');
    return owner.call('levhaOturum.tablo', {});
  };
  const { oturum } = await add(...files);
  // The consent flag goes to all keys of the call alike. With another user the call still carries
  // the owner's oturum.
  const confirm = (keys: string[], oncelikliKaynagiDegistir = false, user = owner) =>
    user.call('zirveKls.levhaOnayla', {
      oturum,
      kalemler: keys.map((key) => ({ key, oncelikliKaynagiDegistir })),
    });
  const card = ({ id }: { id: string }) => owner.call('companies.get', { id });
  return { core, owner, ada, bora, add, confirm, card };
}

test('a chosen plate is written onto its card with its file and leaves the table; no other is', async () => {
  const { core, ada, bora, add, confirm, card } = await downloaded(plateOf(VKN), plateOf(OTHER_VKN));
  // A key sent twice is written once and is not reported as a failure the second time.
  expect(await confirm(['D1', 'D1'])).toEqual({ yazilan: 1, yazilamayan: [] });

  const written = await card(ada);
  expect(written).toMatchObject({
    naceCode: '47.11.01',
    naceSource: 'vergi_levhasi',
    naceConfirmedAt: TEST_TIME,
  });
  const file = getUploadedFile(core.database.db, written.naceSourceFileId ?? '');
  expect(file).toMatchObject({ companyId: ada.id, purpose: 'belge' });
  expect(readFileSync(join(core.paths.filesDir, file?.storageKey ?? ''))).toEqual(Buffer.from(plateOf(VKN)));
  expect(await card(bora)).toMatchObject({ naceCode: null });

  // The plate written from D1 is remembered though its row is gone: the same file makes no new
  // row, and only Bora's D2 is left.
  expect(await add(plateOf(VKN))).toMatchObject({ kalemler: [{ key: 'D2' }], eksikLevhali: [] });
  await confirm(['D2']);
  // Another code makes it another plate. It becomes D3, as keys of rows that left are not given
  // out again, so the old key D1 in the next call can't hit the new plate.
  expect(await add(plateOf(VKN, '62.01.01'))).toMatchObject({ kalemler: [{ key: 'D3' }] });
  expect(await confirm(['D1'])).toMatchObject({ yazilan: 0, yazilamayan: [{ key: 'D1' }] });
});

test('what can’t be written is told and stays, and stops no other plate', async () => {
  const { owner, ada, bora, add, confirm, card } = await downloaded(
    plateOf(VKN),
    plateOf(VKN, '62.01.01'),
    plateOf(OTHER_VKN),
    plateOf('1111111114'),
  );
  const reasons = async (keys: string[]) => (await confirm(keys)).yazilamayan.map(({ neden }) => neden);
  // Bora is closed after its plate was downloaded, so the refusal below has to come from the
  // company's state at the time of confirming.
  await owner.call('companies.setStatus', {
    id: bora.id,
    version: 1,
    status: 'kapali',
    reason: 'Faaliyeti bitti',
  });
  // D1 and D2 are both Ada's, with different codes. Chosen together, neither is written, because
  // nothing tells which one should win.
  expect(await reasons(['D1', 'D2'])).toEqual(Array(2).fill(expect.stringContaining('birden çok levha')));
  // D2 comes last and without its rival D1. It is written although D3 and D4 failed before it, so
  // Ada ends with 62.01.01 and the table keeps D1, D3 and D4.
  expect(await reasons(['D3', 'D4', 'D2'])).toEqual([
    expect.stringContaining('Bora kapalı'),
    expect.stringContaining('kayıtlı şirket ya da Zirve firması bulunamadı'),
  ]);
  expect([(await card(ada)).naceCode, (await card(bora)).naceCode]).toEqual(['62.01.01', null]);
  expect((await add()).kalemler.map(({ key }) => key)).toEqual(['D1', 'D3', 'D4']);
});

test('a weaker document replaces a plate’s code only with consent', async () => {
  const { ada, confirm, card } = await downloaded(plateOf(VKN), plateOf(VKN, '62.01.01', 'FAALIYET BELGESI'));
  await confirm(['D1']);
  expect(await confirm(['D2'])).toMatchObject({
    yazilan: 0,
    yazilamayan: [{ neden: expect.stringContaining('daha düşük öncelikli') }],
  });
  // The refused D2 stayed in the table, so the same key can be sent again, this time with consent.
  expect(await confirm(['D2'], true)).toMatchObject({ yazilan: 1 });
  expect(await card(ada)).toMatchObject({ naceCode: '62.01.01', naceSource: 'beyanname' });
});

test('nobody confirms another user’s plates, nor his own for a company out of his reach', async () => {
  const { core, ada, bora, confirm, card } = await downloaded(plateOf(VKN));
  const other = await core.signedIn('yonetici', { allCompanies: false, companyIds: [bora.id] });
  // A foreign oturum rejects the whole call. It does not come back as a list of plates that
  // couldn't be written.
  await expect(confirm(['D1'], false, other)).rejects.toMatchObject({ code: 'DOGRULAMA' });

  const oturum = levhaOturumAnahtari(other.user.id);
  // The owner's plate is copied into the other user's table, to get past the check of the oturum.
  // Now the company is what stops it: Ada is not among his companyIds, so the plate is reported by
  // its file name and Ada's card stays empty.
  const plate = levhaOturumlari(core.router).get(levhaOturumAnahtari('sahip'))?.kalemler.get('D1');
  const key = plate ? levhaOturumunaEkle(core.router, oturum, other.user.id, plate, 0) : '';
  expect(await other.call('zirveKls.levhaOnayla', { oturum, kalemler: [{ key }] })).toMatchObject({
    yazilan: 0,
    yazilamayan: [{ dosyaAdi: 'levha.pdf' }],
  });
  expect(await card(ada)).toMatchObject({ naceCode: null });
});
