/*
 * Runs the transfer of a backup from the picked file to the rows in the database, through the same
 * calls that a user makes. pickedBackup prepares a signed-in user, a file and a session, and hands
 * out list and transfer bound to them. Several tests then overwrite the file at the same path, so
 * the next call reads other content under the same token. The last two tests go straight to the
 * archive reader and the XML cutter, to try their limits and seams.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { GMS_SINIRLAR } from '#shared/kaynak/gms/layout.ts';
import { tablePieces, xmlKayitlariGez } from '#shared/kaynak/gms/xml-rows.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { gmsArsivAc } from '#workers/parse/gms/archive.ts';
import { gmsBackupBytes } from '../../testing/gms-backup.ts';
import { testCore } from '../../testing/test-core.ts';
import type { TestUserFields } from '../../testing/test-users.ts';
import { setKaynakTestHooks } from '../runtime.ts';

const jobId = 'is-gms-0001';
const YEAR = { firmaKey: 'a', yil: 2025 };

async function pickedBackup(fields: TestUserFields = {}) {
  const core = await testCore();
  const user = await core.signedIn('yonetici', fields);
  const path = join(core.shell.documentsDir, 'gms.zip');
  writeFileSync(path, gmsBackupBytes());
  // Hands the path to the next file choice, so kaynak.yedeklerSec opens a session for it without
  // anyone picking a file.
  setKaynakTestHooks(core.router, { nextPickedFiles: [path] });
  const picked = await user.call('kaynak.yedeklerSec', { jobId });
  const token = (picked.status === 'ok' && picked.sessions[0]?.token) || '';
  return {
    core,
    user,
    path,
    list: () => user.call('gmsYedek.kunye', { token, jobId }),
    transfer: (secimler: (typeof YEAR & { defterTuru?: BookType })[], consents = {}) =>
      user.call('gmsYedek.aktar', { token, jobId, secimler, ...consents }),
  };
}

test('a firm-year becomes a company, a period, a trial balance and a journal, once', async () => {
  // The user doesn't have all companies, so the card made by the transfer is new to their rights
  // as well. The analysis message further down must not speak of missing rights.
  const { core, list, transfer } = await pickedBackup({ allCompanies: false });
  expect(await list()).toMatchObject({
    yedekTarihi: '2026-02-03T10:20:30',
    firmalar: [
      {
        unvan: 'Ada & Ortakları',
        kimlikNo: '1234567890',
        firmaKodu: 'F1',
        kayitliSirket: null,
        engel: null,
        yillar: [
          { yil: 2024 },
          { yil: 2025, fisSayisi: 3, satirSayisi: 6, sonTarih: '2025-12-31', aktarildi: false },
        ],
      },
      { engel: expect.stringContaining('10 ya da 11 haneli değil'), yillar: [{ okunabilir: false }] },
    ],
  });
  // Without yeniSirketAc an unknown firm gets no card, and so no trial balance either.
  expect((await transfer([YEAR])).sonuclar).toMatchObject([{ durum: 'hata', mizanId: null }]);

  // Three that fail, each for its own reason: 2024 lacks amounts, 2023 isn't in the backup, and
  // firm b has no usable tax number. They go before the good year to show that it is still taken,
  // and the results come back in the order of the choices.
  const others = [
    { ...YEAR, yil: 2024 },
    { ...YEAR, yil: 2023 },
    { ...YEAR, firmaKey: 'b' },
  ];
  expect(await transfer([...others, YEAR], { yeniSirketAc: true })).toMatchObject({
    sonuclar: [
      {
        durum: 'hata',
        mesaj: expect.stringMatching(/borç, alacak bulunamadı.*MEBLAG.*Görülen tablolar: T_MUH_FIS,/),
      },
      { durum: 'hata', mesaj: 'Seçilen firma-yıl yedekte bulunamadı.' },
      { durum: 'hata', mesaj: expect.stringContaining('vergi kimlik numarası') },
      { durum: 'aktarildi', analiz: { mesaj: expect.not.stringContaining('yetki') } },
    ],
    sources: [{ program: 'gms', kind: 'dosya' }],
    olusturulanSirketler: ['Ada & Ortakları'],
    olusturulanDonem: 1,
  });
  // Without the closing voucher.
  const balances =
    'SELECT account_code a, debit_balance_minor - credit_balance_minor n FROM trial_balance_lines ORDER BY 1';
  // Debit less credit for each account, in minor units. The sum is zero: 900,000 + 125,075 -
  // 900,000 - 125,075.
  expect(
    core.database.sqlite
      .prepare(balances)
      .all()
      .map(({ a, n }) => [a, n]),
  ).toEqual([
    ['100', 900_000],
    ['120', 125_075],
    ['500', -900_000],
    ['600', -125_075],
  ]);
  // The list holds 2024 and then 2025; the failed year must stay marked as not transferred.
  expect((await list()).firmalar[0]?.yillar.map((year) => year.aktarildi)).toEqual([false, true]);
  // No consent is needed now, because the card exists and is found by its tax number.
  expect(await transfer([YEAR])).toMatchObject({ sonuclar: [{ durum: 'degismedi' }], olusturulanDonem: 0 });

  // Rejected directly in the database. balanceStands then gives false, so the same unchanged file
  // may be taken once more, after which it counts as unchanged again.
  core.database.sqlite.exec("UPDATE trial_balances SET status = 'reddedildi'");
  expect((await list()).firmalar[0]?.yillar[1]).toMatchObject({ yil: 2025, aktarildi: false });
  expect((await transfer([YEAR])).sonuclar).toMatchObject([{ durum: 'aktarildi' }]);
  expect(await transfer([YEAR])).toMatchObject({ sonuclar: [{ durum: 'degismedi' }] });
});

// toMatchObject compares the length of arrays, so the empty list proves that a chosen book type
// brings no warning. Without a choice the card gets bilanco and exactly one warning.
test.each([
  ['isletme', []],
  [undefined, [expect.stringContaining('Defter türü kaynakta yazmıyor')]],
] as const)(
  'a new card keeps the book that was chosen (%s), or the transfer says that it is assumed',
  async (defterTuru, uyarilar) => {
    const { user, transfer } = await pickedBackup({ allCompanies: true });
    expect((await transfer([{ ...YEAR, defterTuru }], { yeniSirketAc: true })).sonuclar).toMatchObject([
      { uyarilar },
    ]);
    expect(await user.call('companies.list', {})).toMatchObject([{ bookType: defterTuru ?? 'bilanco' }]);
  },
  60_000,
);

test('an archived card is used only with consent', async () => {
  const { user, transfer } = await pickedBackup({ allCompanies: true });
  const { id, version } = await user.call('companies.create', {
    code: 'A',
    name: 'Ada',
    taxNo: '1234567890',
  });
  await user.call('companies.archive', { id, version, reason: 'Müşteri ayrıldı' });
  // Consent to a new card isn't consent to use an archived one, so this order still fails.
  expect((await transfer([YEAR], { yeniSirketAc: true })).sonuclar).toMatchObject([{ durum: 'hata' }]);
  // The source must belong to the id of the card made by hand: the archived card was used, not a
  // second one opened.
  expect(await transfer([YEAR], { arsivdenCikar: true })).toMatchObject({
    sonuclar: [{ durum: 'aktarildi' }],
    sources: [{ companyId: id }],
  });
});

test('two firms with one tax number never take each other’s place in a year', async () => {
  const { core, user, path, list, transfer } = await pickedBackup({ allCompanies: true });
  // Overwrites the picked file with a backup in which firms a and b share one tax number.
  writeFileSync(path, gmsBackupBytes({ twins: true }));
  const twin = { ...YEAR, firmaKey: 'b' };
  const refused = { durum: 'hata', mesaj: expect.stringMatching(/aynı vergi numaralı/i) };
  const both = await transfer([YEAR, twin], { yeniSirketAc: true });
  // The twin is refused beside the first firm in one order, and again when it comes alone in the
  // next.
  expect(both.sonuclar).toMatchObject([{ durum: 'aktarildi' }, refused]);
  expect((await transfer([twin])).sonuclar).toMatchObject([refused]);
  // Looks at the last year of each firm, which is the one transferred.
  const taken = async () => (await list()).firmalar.map(({ yillar }) => yillar.at(-1)?.aktarildi);
  expect(await taken()).toEqual([true, false]);

  const [{ id, version } = { id: '', version: 0 }] = both.sources;
  // Archiving the first firm's source frees the period for the twin, and the marks in the list
  // change places.
  await user.call('kaynak.arsivle', { id, version, reason: 'Firma yeni koda taşındı' });
  expect((await transfer([twin])).sonuclar).toMatchObject([{ durum: 'aktarildi' }]);
  expect(await taken()).toEqual([false, true]);
  // The archived source keeps its row and the twin gets one of its own, instead of taking over the
  // first.
  expect(core.database.sqlite.prepare('SELECT count(*) n FROM data_sources').get()).toEqual({ n: 2 });
});

test('an older backup doesn’t take the place of a newer one unless that was withdrawn', async () => {
  const { core, user, path, transfer } = await pickedBackup({ allCompanies: true });
  await transfer([YEAR], { yeniSirketAc: true });
  // Taken on the same day as the first backup but at 08:00 instead of 10:20, so the message must
  // name the time as well. With four lines instead of six it can't pass as unchanged.
  writeFileSync(path, gmsBackupBytes({ taken: '2026-02-03T08:00:00', lines: 4 }));
  expect((await transfer([YEAR])).sonuclar).toMatchObject([
    { durum: 'hata', mesaj: expect.stringContaining('03.02.2026 10:20 tarihli daha yeni') },
  ]);
  // From another day, where the date alone tells the two apart and the message leaves out the
  // time.
  writeFileSync(path, gmsBackupBytes({ taken: '2025-07-01T08:00:00', lines: 4 }));
  const newer = { durum: 'hata', mesaj: expect.stringContaining('03.02.2026 tarihli daha yeni') };
  expect((await transfer([YEAR])).sonuclar).toMatchObject([newer]);
  const [card] = await user.call('companies.list', {});
  if (!card) throw new Error('Şirket yok.');
  await user.call('companies.archive', { id: card.id, version: card.version, reason: 'Müşteri ayrıldı' });
  expect((await transfer([YEAR], { arsivdenCikar: true })).sonuclar).toMatchObject([newer]);
  // A refused transfer must not leave the card restored: consent was given, yet the list without
  // archived cards stays empty.
  expect(await user.call('companies.list', {})).toEqual([]);
  // Once the newer balance is rejected it no longer blocks, and the same older backup goes in.
  core.database.sqlite.exec("UPDATE trial_balances SET status = 'reddedildi'");
  const taken = await transfer([YEAR], { arsivdenCikar: true });
  expect(taken.sonuclar).toMatchObject([{ durum: 'aktarildi' }]);
});

test('nothing is unpacked beyond the limits, and every reading counts', async () => {
  const { path } = await pickedBackup();
  const name = 'gmsb_f2_t_bil_firma_detay.xml';
  // An archive with more entries than allowed gives null instead of an error.
  expect(await gmsArsivAc(path, { ...GMS_SINIRLAR, girdiSayisi: 3 })).toBeNull();
  // One limit for a single text and one for all that is unpacked, both at 300 bytes: the first
  // text is too large by itself, while the second fits.
  const arsiv = await gmsArsivAc(path, { ...GMS_SINIRLAR, metinBayt: 300, toplamAcilanBayt: 300 });
  await expect(arsiv?.metin('YedekBilgiV2.xml')).rejects.toThrow('beklenenden çok büyük');
  expect(await arsiv?.metin(name)).toMatch(/^<\?xml.*Bora/);
  // The same entry fits once but not twice, because reading it again adds to the total again.
  await expect(arsiv?.metin(name)).rejects.toThrow('toplam sınırı aştı');
  arsiv?.kapat();
});

test('a large table loses no row where it is cut into pieces', async () => {
  const rows = Array.from({ length: 3000 }, (_, id) => `<S><ID>${id}</ID><X>${'x'.repeat(900)}</X></S>`);
  // The schema holds an element named like a row. It must not be counted as one, or the ids below
  // wouldn't match.
  const table = `<V><xs:schema><S/></xs:schema>${rows.join('')}</V>`;
  async function* arriving() {
    // About 2.78 million characters arrive in 43 chunks. A row has some 927, so 65,537 isn't a
    // multiple of it and cuts fall inside rows.
    for (let from = 0; from < table.length; from += 65_537) yield table.slice(from, from + 65_537);
  }
  const pieces: (string | undefined)[][] = [];
  for await (const piece of tablePieces(arriving()))
    pieces.push(Array.from(xmlKayitlariGez(piece), (row) => row.get('ID')));
  // Three pieces prove that the table was really cut. Joined again, they must give the ids 0 to
  // 2999 in order, without a gap or a repeat at the seams.
  expect(pieces).toHaveLength(3);
  expect(pieces.flat()).toEqual(rows.map((_, id) => String(id)));
});
