/*
 * Checks the warnings given when a file, a list or a tax return seems to belong to another company
 * than the selected one. The first tests call the warning functions directly with a small context
 * of database and scope. The test of duplicate books goes through the procedures instead, since
 * those warnings depend on what was imported before. Warnings are matched by a piece of their
 * text, so rewording a message can break a test.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { pickLines, uploadLines } from '../../testing/test-picked-file.ts';
import { otherCompanyWarning, otherReturnWarning } from './other-company.ts';

test('an earlier card of the same taxpayer is no other company', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const card = (code: string, name: string, taxNo: string) =>
    owner.call('companies.create', { code, name, taxNo });
  // Both Ada cards bear the number 1234567890, so the older one is left out of the companies
  // compared, though the title below holds that very number.
  await card('ESKI', 'Ada Gıda Ltd. Şti.', '1234567890');
  const { id } = await card('YENI', 'Ada Gıda Sanayi A.Ş.', '1234567890');
  await card('BORA', 'Bora Tekstil', '9876543217');
  const ctx = { db: core.database.db, scope: { all: true, ids: new Set<string>() } };
  expect(otherCompanyWarning(ctx, id, ['ADA GIDA MİZAN 1234567890'])).toBeNull();
  expect(otherCompanyWarning(ctx, id, ['BORA TEKSTİL A.Ş.'])).toContain('bu Bora Tekstil şirketi');
});

// Runs once without a number on the card and once with an eleven-digit one, which isn't held
// against the ten-digit number of the return.
test.each([null, '10000000146'])(
  "another client's return is told to a company whose number is %s",
  async (taxNo) => {
    const core = await testCore();
    const owner = await core.signedIn('sahip');
    const { id } = await owner.call('companies.create', { code: 'CAN', name: 'Can Er', taxNo });
    await owner.call('companies.create', { code: 'BORA', name: 'Bora Tekstil', taxNo: '9876543217' });
    const ctx = { db: core.database.db, scope: { all: true, ids: new Set<string>() } };
    // The empty title is filtered out and only the number is searched. Bora can be named only by
    // the lookup among the cards, as otherTaxpayerWarning gets no database.
    expect(otherReturnWarning(ctx, id, { vkn: '9876543217', unvan: '' })).toContain(
      'bu Bora Tekstil şirketi',
    );
    // Surname first is still the same person: without a number on the card, only the likeness of
    // the names keeps the warning away.
    expect(otherReturnWarning(ctx, id, { vkn: '1234567890', unvan: 'ER CAN' })).toBeNull();
  },
);

// Each row holds the title lines of a file and whether they should raise a warning for Ege Makina.
// Small differences decide: the same firm above 'Cari Hesap Ekstresi' counts with 'Firma :' before
// it and not without, and a lone tax number counts until an accounting office's name stands beside
// it. Firms named as customer or tenant don't count.
test.each([
  [['KUZEY MOBİLYA SANAYİ VE TİCARET LTD. ŞTİ.', 'MİZAN 01.01.2025-31.12.2025'], true],
  [['KUZEY MAKİNA A.Ş. GELİR GİDER LİSTESİ'], true],
  [['Firma : KUZEY MOBİLYA LTD. ŞTİ.', 'Cari Hesap Ekstresi'], true],
  [['Hesap Sahibi', 'KUZEY MOBİLYA LTD. ŞTİ.'], true],
  [['Vergi No: 5880210043', 'Gelir gider listesi'], true],
  [['Vergi No: 5880210043', 'GÜVEN MALİ MÜŞAVİRLİK', 'Gelir gider listesi'], false],
  [['KUZEY MOBİLYA LTD. ŞTİ.', 'Cari Hesap Ekstresi'], false],
  [['Apartmanı Yönetimi Gelir Gider Tablosu'], false],
  [['EGE MAK. SAN. VE TİC. A.Ş.', 'Müşteri: KUZEY MOBİLYA LTD. ŞTİ.', 'Mizan'], false],
  [['Gelir gider listesi', 'Kiracı: Ak Ltd. Şti.', 'Ak Ltd. Şti. dükkan kirası'], false],
  [['GÜVEN MALİ MÜŞAVİRLİK LTD. ŞTİ.', 'ÖRNEK BANKASI A.Ş.', 'Mizan'], false],
])('whether %j is the head of a firm without a card: %s', async (titles, isOther) => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id } = await owner.call('companies.create', {
    code: 'EGE',
    name: 'Ege Makina A.Ş.',
    taxNo: '1234567890',
  });
  // With this card the titles with GÜVEN MALİ MÜŞAVİRLİK could name a known company; they must
  // stay silent all the same, since an issuer of the paper isn't its owner.
  await owner.call('companies.create', { code: 'GUVEN', name: 'Güven' });
  const ctx = { db: core.database.db, scope: { all: true, ids: new Set<string>() } };
  // Only whether a warning comes is checked, not its wording.
  expect(otherCompanyWarning(ctx, id, titles) !== null).toBe(isOther);
});

test('books and lists that another company has already are told before they count', async () => {
  // The clock stands after 2025, so the dates in the lists below lie in the past.
  const core = await testCore({ now: '2026-03-05T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const place = async (code: string, name: string, more = {}) => {
    const { id: companyId } = await owner.call('companies.create', { code, name, ...more });
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    return { companyId, periodId };
  };
  const [ada, bora] = [await place('ADA', 'Ada Gıda'), await place('BORA', 'Bora Tekstil')];
  const books = [
    'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
    '102;Banka;9;0;9;0',
    '600;Satış;0;9;0;9',
  ];
  await uploadLines(core, ada, books);
  pickLines(core, books);
  const open = ({ companyId }: typeof ada) =>
    owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'ayni' });
  // Ada holds these books itself, but a company is never among the others it is compared with, so
  // loading them again brings no warning.
  expect(await open(ada)).toMatchObject({ session: { warnings: [] } });
  const told = [expect.stringContaining('Aynı dosya Ada Gıda şirketine de yüklenmiş')];
  expect(await open(bora)).toMatchObject({ session: { warnings: told } });

  const trader = { companyType: 'SAHIS', bookType: 'isletme' };
  const [can, ece] = [await place('CAN', 'Can Bakkal', trader), await place('ECE', 'Ece Butik', trader)];
  const list =
    'Tarih;Belge No;Açıklama;Gelir;Gider;KDV\n05.10.2025;Z1;Günlük satış;1000;;100\n06.10.2025;F9;Toptancı;;500;50';
  pickLines(core, list.split('\n'));
  // Picks the waiting file for a company and turns the program's own suggestion into the input of
  // the next call. The throw also narrows the type, so that token and suggestion can be spread.
  const picked = async (of: typeof can) => {
    const file = await owner.call('defter.dosyaSec', of);
    if (file.status !== 'ok' || !file.suggestion) throw new Error('Liste tanınmadı.');
    return { ...of, token: file.token, ...file.suggestion };
  };
  await owner.call('defter.iceAktar', { ...(await picked(can)), acceptDoubts: true });
  // Ece only previews, here and below. Nothing enters her books, so Can remains the one company
  // that holds the lists.
  expect((await owner.call('defter.onizle', await picked(ece))).warnings.join()).toContain(
    'Can Bakkal şirketine de',
  );

  // Two clients pay the same fees on one day; what else their accounts have doesn't count.
  const statement = (vat: number) =>
    `Tarih;Açıklama;Tutar;Bakiye\n26.11.2025;GİB KDV TAHSİLATI;-${vat};${9000 - vat}\n28.11.2025;ODA AİDATI;-450;${8550 - vat}\n30.11.2025;HESAP İŞLETİM ÜCRETİ;-45;${8505 - vat}`;
  // With 3900 the balances run 5100, 4650, 4605.
  pickLines(core, statement(3900).split('\n'));
  await owner.call('defter.iceAktar', { ...(await picked(can)), acceptDoubts: true });
  // Other warnings may stand beside this one; the matcher is used again below, negated, to say
  // that none of them names Can Bakkal.
  const sameFile = expect.arrayContaining([expect.stringContaining('Can Bakkal şirketine de')]);
  expect((await owner.call('defter.onizle', await picked(ece))).warnings).toEqual(sameFile);
  // With 1200 the balances run 7800, 7350, 7305. The fees of 450 and 45 still agree with Can's in
  // date, text and amount, but two such rows out of three must not make it the same file.
  pickLines(core, statement(1200).split('\n'));
  expect((await owner.call('defter.onizle', await picked(ece))).warnings).not.toEqual(sameFile);

  // Other workers may earn the same.
  const wages = (one: string, other: string) =>
    `Ekim 2025 Personel Maliyet Listesi;;;;;\nS.No;Personel;Gün;Brüt;Net;İşveren Maliyeti\n1;${one};30;36.000,00;30.072,56;43.830,00\n2;${other};30;33.030,00;28.075,50;40.214,03`;
  const asCost = { defaultKind: 'gider' as const };
  pickLines(core, wages('Alper Gök', 'Kaan Sönmez').split('\n'));
  await owner.call('defter.iceAktar', { ...(await picked(can)), ...asCost, acceptDoubts: true });
  // Days and amounts equal those of Can's list to the last digit; only the names of the workers
  // differ, and that must be enough.
  pickLines(core, wages('Hatice Deniz', 'Zehra Yalı').split('\n'));
  const { warnings } = await owner.call('defter.onizle', { ...(await picked(ece)), ...asCost });
  expect(warnings).not.toEqual(sameFile);
});

test("another taxpayer's return is told without a number on the card, and names no company that the user can't see", async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id } = await owner.call('companies.create', { code: 'EGE', name: 'Ege Makina A.Ş.' });
  // The scope holds only the user's own company, so any other card is one that he may not see.
  const warning = (unvan: string) =>
    otherReturnWarning({ db: core.database.db, scope: { all: false, ids: new Set([id]) } }, id, {
      vkn: '5880210043',
      unvan,
    });
  // No card bears this number yet, so the warning rests on the title of the return alone.
  expect(warning('KUZEY MOBİLYA LTD. ŞTİ.')).toContain('Beyanname “KUZEY MOBİLYA LTD. ŞTİ.” adına');
  // The full legal title still fits the short name on the card.
  expect(warning('EGE MAKİNA SANAYİ VE TİCARET ANONİM ŞİRKETİ')).toBeNull();
  await owner.call('companies.create', { code: 'GIZLI', name: 'Gizli Müvekkil', taxNo: '5880210043' });
  // Now the hidden card is found by its number. The lookahead demands that its name appears
  // nowhere in the warning, which may speak only of some other firm.
  expect(warning('KUZEY MOBİLYA LTD. ŞTİ.')).toMatch(/^(?!.*Gizli).*başka bir firma/);
});
