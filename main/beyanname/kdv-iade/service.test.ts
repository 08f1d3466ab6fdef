/*
 * Tests the refund file from the outside: each test loads invoices, lists or ledgers into a fresh
 * seeded core and reads the lists and the comparison that the prepare operation returns. Of the
 * returned lists the first holds the purchases and the second the sales. Amounts in the entries
 * are in lira, while fields that end in Minor are in kuruş, so 200_00 is 200 lira. Later loads add
 * to or replace earlier ones within a test, so the order of the calls is part of what is tested.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { KDV_IADE_DOSYA_RAPOR_KODU } from '#shared/rapor/codes.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { type TestEntry, testInvoices } from '../../testing/test-invoices.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Gives a test its own office and company, with an export file of March 2025 as the usual request.
 * A test passes prepare only what differs, such as another month or kind.
 */
async function claim() {
  const core = await testCore({ seeded: true });
  const office = await testInvoices(core);
  const request = { companyId: office.companyId, tur: 'ihracat', donem: '2025-03' } as const;
  const prepare = (change: Partial<OperationInput<'kdvIadeDosya.hazirla'>> = {}) =>
    office.owner.call('kdvIadeDosya.hazirla', { ...request, ...change });
  return { ...office, core, request, prepare };
}

test('a purchase is claimed once, whatever lists repeat it, and not after it was archived', async () => {
  const { owner, companyId, store, list, prepare } = await claim();
  // By its lines A1 bears a VAT of 200 and A2 of 7. A3 is in dollars without a rate, so its VAT in
  // lira isn't known, and I1 is a return invoice of the company's own, whose 20 is taken off.
  await store(
    { no: 'A1', buys: true, lines: [[1000, 20]] },
    { no: 'A2', buys: true, lines: [[70, 10]] },
    { no: 'A3', buys: true, currency: 'USD', lines: [[9, 20]] },
    { no: 'I1', type: 'IADE', lines: [[100, 20]] },
  );
  await owner.call('efaturaXml.mutabakatListesi', { companyId, yon: 'alis' });
  const { id = '' } =
    (await owner.call('efaturaXml.liste', { companyId })).faturalar.find(
      ({ faturaNo }) => faturaNo === 'A2',
    ) ?? {};
  await owner.call('efaturaXml.arsivle', { id, version: 1, status: 'arsiv', reason: 'İptal edildi' });
  // One invoice at two rates takes two rows of a list: 60 and 4 are both E1 and must add up to 64.
  const twoRates = ['12.03.2025;E1;7777777777;300;60', '12.03.2025;E1;7777777777;40;4'];
  // The list writes A1 in small letters and with 201 instead of 200. It is still the same invoice,
  // and the amount of the XML wins.
  await list(
    'efatura_alis',
    'Tarih;Fatura No;VKN;Matrah;KDV',
    '10.03.2025;a1;5555555555;1005;201',
    ...twoRates,
  );
  // Repeats E1 in one row with the sum of both rates, which mustn't double it. E2 is of 1 April
  // and so outside the period.
  await list(
    'efatura_alis',
    'Tarih;Fatura No;VKN;Matrah;KDV;ETTN',
    '12.03.2025;E1;7777777777;340;64;x',
    '01.04.2025;E2;7777777777;8;1;y',
  );
  // This list has no tax number, so A1 has to be recognised by its number and seller's name.
  await list(
    'efatura_alis',
    'Tarih;Fatura No;Cari Ünvanı;KDV;Toplam',
    '10.03.2025;A1;IŞIK GIDA SAN. VE TİC. A.Ş.;200;1200',
  );

  const [purchases] = (await prepare()).listeler;
  // A2 is gone since it was archived, and A3 has no row as its amount is unknown. What is left is
  // 200 − 20 + 64 = 244.
  expect(purchases?.satirlar.map(({ belgeNo, kdvMinor }) => [belgeNo, kdvMinor])).toEqual([
    ['A1', 200_00],
    ['I1', -20_00],
    ['E1', 64_00],
  ]);
  // What the rows can't show has to be said: the invoice in foreign currency, the return written
  // as a minus, and the two bases of A1.
  expect(purchases?.neden).toMatch(/1 dövizli fatura.*eksi yazıldı.*A1: XML 1\.000,00.*Excel 1\.005,00/);
});

test('an e-invoice is known by its number where a list has the day of its booking', async () => {
  const { store, list, prepare } = await claim();
  await store({ no: 'ABC2025000000001', buys: true, date: '2025-03-05', lines: [[1000, 20]] });
  const HEADINGS = 'Tarih;Fatura No;Cari Ünvanı;KDV;Toplam';
  // The first row has the number of the stored invoice but another seller, so it is an invoice of
  // its own. The second has a short number that says little by itself.
  const others = ['07.03.2025;ABC2025000000001;Can Yağ;2;12', '05.03.2025;12;Can Yağ;4;24'];
  await list('efatura_alis', HEADINGS, '07.03.2025;ABC2025000000001;Işık Gıda;200;1200', ...others);
  const [purchases] = (await prepare()).listeler;
  // Together 206. The 200 appears once, though the XML says 5 March and the list 7 March.
  expect(purchases?.satirlar.map(({ kdvMinor }) => kdvMinor)).toEqual([4_00, 200_00, 2_00]);

  await store({ no: 'ABC2025000000002', buys: true, date: '2025-02-27', lines: [[50, 20]] });
  // The XML is of 27 February and the list says 3 March. The day of the XML decides, so the VAT of
  // 10 goes to February and March stays at 206.
  await list('efatura_alis', HEADINGS, '03.03.2025;ABC2025000000002;Işık Gıda;10;60');
  expect((await prepare()).listeler[0]?.kdv.value).toBe('206');
  expect((await prepare({ donem: '2025-02' })).listeler[0]?.kdv.value).toBe('10');

  // Without its XML, the list that has it first tells its month.
  await list('efatura_alis', HEADINGS, '26.02.2025;ABC2025000000003;Kar Un;30;180');
  // Both lists have the invoice, on 26 February and on 4 March. It belongs to February with its
  // 30, which makes 10 + 30 = 40 there, and March doesn't claim it again.
  await list('efatura_alis', HEADINGS, '04.03.2025;ABC2025000000003;Kar Un;30;180');
  expect((await prepare()).listeler[0]?.kdv.value).toBe('206');
  expect((await prepare({ donem: '2025-02' })).listeler[0]?.kdv.value).toBe('40');
});

test('a purchase that was cancelled after its list or its XML was loaded is no longer claimed', async () => {
  const { list, store, prepare } = await claim();
  const head = ['efatura_alis', 'Tarih;Fatura No;VKN;Matrah;KDV;İptal'] as const;
  // Both rows end in an empty cancellation column; the later list fills it by appending the word
  // to the second row.
  const [first, second] = ['10.03.2025;E1;7777777777;1000;200;', '31.03.2025;E2;7777777777;500;100;'];
  await list(...head, first, second);
  await store({ no: 'E3', buys: true, party: ['7777777777', 'Can Yağ'], lines: [[70, 20]] });
  const claimed = async () => (await prepare()).listeler[0]?.kdv.value;
  // 200 and 100 from the list and 14 from the XML, which is 20% of 70.
  expect(await claimed()).toBe('314');
  // E2 is now cancelled in the list that brought it, and E3 in a list although it came as XML.
  // Both must go, which leaves the 200 of E1.
  await list(...head, first, `${second}Evet`, '10.03.2025;E3;7777777777;70;14;Evet');
  expect(await claimed()).toBe('200');
  // An XML invoice that a list overrules is reported, since its own file doesn't show the
  // cancellation.
  expect((await prepare()).yuklemeNotu).toContain('iptal görünen 1 XML faturası');
});

test('an export that was cancelled is no longer claimed where its list names the customs ministry', async () => {
  const { list, store, prepare } = await claim();
  const extra = '<x:ProfileID>IHRACAT</x:ProfileID>';
  const exported = { extra, type: 'ISTISNA', lines: [[100, 0, '301']] } as const;
  const numbers = ['ABC2025000000001', 'ABC2025000000002'];
  // The XML names the foreign buyer while the list below names the customs directorate, so the two
  // can't be matched by the buyer.
  await store(...numbers.map((no) => ({ ...exported, no, party: ['99887766', 'Acme GmbH'] as const })));
  const [first, second] = numbers.map((no) => `10.03.2025;${no};1460415308;Gümrükler Genel Müdürlüğü;100;0`);
  // A sale at home bears VAT: it isn't an export that lacks its XML.
  const atHome = '11.03.2025;ABC2025000000003;7777777777;Can Yağ;500;100;';
  await list(
    'efatura_satis',
    'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;İptal',
    `${first};`,
    `${second};Evet`,
    atHome,
  );
  const [, sales] = (await prepare()).listeler;
  // One export of 100 is left of two. Had the cancelled row not been matched to its XML, the base
  // would still be 200.
  expect(sales?.matrah.value).toBe('100');
  // The home sale appears in the list alone, yet mustn't be reported as an export without XML,
  // because it bears a VAT of 100.
  expect(sales?.neden).not.toContain('yalnız Excel listesinde');
});

test('a purchase that a list which was loaded anew lacks is no longer claimed', async () => {
  const { list, prepare } = await claim();
  const rows = [10, 11, 12].map((day) => `${day}.03.2025;E${day};7777777777;100;20`);
  await list('efatura_alis', 'Tarih;Fatura No;VKN;Matrah;KDV', ...rows);
  // The same list without the row of 11 March. A row that the newer load lacks counts as
  // withdrawn, so 60 becomes 2 × 20 = 40 rather than staying as it was.
  await list('efatura_alis', 'Tarih;Fatura No;VKN;Matrah;KDV', ...rows.filter((_, index) => index !== 1));
  expect((await prepare()).listeler[0]?.kdv.value).toBe('40');
});

test('each kind takes its own part of the sales', async () => {
  const { store, prepare } = await claim();
  // S1 mixes an export of goods and of services in one invoice, S4 mixes three rates under
  // withholding, and S5 is a return that a customer sent. Each kind has to pick lines, not whole
  // invoices, where the two differ.
  await store(
    {
      no: 'S1',
      type: 'ISTISNA',
      currency: 'EUR',
      rate: '40.5',
      lines: [
        [100, 0, '301'],
        [7, 0, '302'],
      ],
    },
    { no: 'S2', type: 'ISTISNA', lines: [[500, 0, '350']] },
    { no: 'S3', type: 'IHRACKAYITLI', lines: [[60, 20]] },
    {
      no: 'S4',
      withheld: 9,
      lines: [
        [30, 10],
        [800, 20],
        [200, 1],
      ],
    },
    { no: 'S5', buys: true, type: 'IADE', lines: [[11, 10]] },
  );
  // Collected one after the other in the order of the kinds, so the expected values below must
  // keep that order. The reduced rate is asked for a year, the others for a month.
  const bases = [];
  for (const tur of [
    'ihracat',
    'hizmetIhracati',
    'ihracKayitli',
    'diplomatik',
    'tevkifat',
    'indirimliOran',
  ] as const)
    bases.push(
      (await prepare({ tur, donem: tur === 'indirimliOran' ? '2025' : '2025-03' })).listeler[1]?.matrah.value,
    );
  // Exports 100 × 40.5 = 4050 and services 7 × 40.5 = 283.5. Withholding takes all of S4, 30 + 800
  // + 200 = 1030. The reduced rates take 30 + 200 and lose the returned 11, which gives 219. No
  // sale here is diplomatic, so that base is null and not zero.
  expect(bases).toEqual(['4050', '283.5', '60', null, '1030', '219']);

  // The user's own analysis says 4000 where the invoices give 4050, so a warning with the
  // difference of 50 is due. The 300 that was directly incurred comes back as the VAT of the third
  // list.
  const iadeGirdisi = {
    tur: 'ihracat',
    donem: '2025-03',
    islemBedeliMinor: 4000_00,
    dogrudanYuklenilenMinor: 300_00,
  } as const;
  const { uyarilar, listeler } = await prepare({ iadeGirdisi });
  expect(uyarilar).toMatchObject([{ kod: 'ISLEM_BEDELI', fark: { value: '50' } }]);
  expect([listeler[1]?.neden, listeler[2]?.kdv.value]).toEqual([
    expect.stringContaining('4 satış faturası'),
    '300',
  ]);
  // The analysis is of March and the file of April; paketHazirla refuses this before it reads
  // anything.
  await expect(prepare({ iadeGirdisi, donem: '2025-04' })).rejects.toThrow('aynı değil');
});

test('VAT that was withheld or not collected is refunded without a list of what was paid', async () => {
  const { prepare } = await claim();
  const asksFor = async (tur: 'ihracat' | 'ihracKayitli' | 'tevkifat') =>
    (await prepare({ tur })).listeler.some(({ kod }) => kod === 'yuklenilen');
  // Only the export among these three asks for the list of incurred VAT; the other two are
  // refunded from VAT on the sale itself.
  expect([await asksFor('ihracat'), await asksFor('ihracKayitli'), await asksFor('tevkifat')]).toEqual([
    true,
    false,
    false,
  ]);
});

test('an export belongs to the month in which it was booked, a supplier’s deferred VAT to none', async () => {
  const { store, ledger, prepare, list } = await claim();
  const exported = {
    extra: '<x:ProfileID>IHRACAT</x:ProfileID>',
    type: 'ISTISNA',
    currency: 'GBP',
    rate: '50',
  };
  // X1 and X2 are worth 5000 and 10,000 by their invoices, at a rate of 50. A1 is a purchase whose
  // VAT the supplier deferred: its 180,000 must not be claimed, while the 60,000 of A2 may be.
  await store(
    { ...exported, no: 'X1', date: '2025-02-27', lines: [[100, 0, '301']] },
    { ...exported, no: 'X2', date: '2025-03-30', lines: [[200, 0, '301']] },
    // Small exports by post are e-Arşiv invoices; a service is sold when it is rendered.
    { no: 'X3', date: '2025-03-31', type: 'ISTISNA', lines: [[70, 0, '301']] },
    { no: 'H1', date: '2025-03-31', type: 'ISTISNA', currency: 'GBP', rate: '50', lines: [[9, 0, '302']] },
    { no: 'A1', buys: true, type: 'IHRACKAYITLI', lines: [[900_000, 20]] },
    { no: 'A2', buys: true, lines: [[300_000, 20]] },
  );
  // The same rule for an invoice known from a list alone: its total of 100 equals its base, so the
  // 20 wasn't paid.
  await list(
    'efatura_alis',
    'Tarih;Fatura No;VKN;Fatura Tipi;Matrah;KDV;Toplam',
    '12.03.2025;E1;7777777777;IHRACKAYITLI;100;20;100',
  );
  await list(
    'efatura_satis',
    'Tarih;Fatura No;Cari Ünvanı;Fatura Tipi;Senaryo;Matrah;KDV;Toplam',
    '26.02.2025;L1;Acme Ltd;ISTISNA;IHRACAT;4000;0;4000',
  );
  // The books move X1 from February to March and X2 and X3 from March to April. The service H1 is
  // booked in April too, but that must not move it.
  ledger('2025-01-01', '2025-04-30', [
    ['2025-03-04', '601.01', 0, 4000, 'L1'],
    ['2025-03-05', '601.01', 0, 5010, 'X1'],
    ['2025-04-02', '601.01', 0, 10_100, 'X2'],
    ['2025-04-03', '601.01', 0, 70, 'X3'],
    ['2025-04-04', '601.02', 0, 450, 'H1'],
    // Paid at a higher rate.
    ['2025-04-20', '601.01', 0, 90, 'X1'],
    ['2025-03-12', '191.01', 60_000, 0, 'A2'],
  ]);
  const { listeler, muavinKarsilastirma } = await prepare();
  // Just the VAT of A2. The account was debited with the same 60,000, so the comparison agrees
  // too.
  expect(listeler[0]?.kdv.value).toBe('60000');
  expect(muavinKarsilastirma).toMatchObject({ durum: 'uyumlu', listeKdv: { value: '60000' } });
  // The base is the 5010 that was booked and not the 5000 that the invoice gives at its own rate.
  expect(listeler[1]).toMatchObject({
    satirlar: [{ belgeNo: 'X1' }],
    matrah: { value: '5010' },
    // The February list's export left in March, which lacks its XML.
    neden: expect.stringContaining('1 fatura yalnız Excel listesinde'),
  });
  const april = await prepare({ donem: '2025-04' });
  // X1 appears a second time, with the 90 that its later booking added; its 5010 stays in March.
  expect(april.listeler[1]?.satirlar).toMatchObject([
    { belgeNo: 'X1', matrahMinor: 90_00 },
    { belgeNo: 'X2' },
    { belgeNo: 'X3' },
  ]);
  const services = await prepare({ tur: 'hizmetIhracati' });
  // H1 stays in the month of its invoice, 31 March, although its booking is of 4 April.
  expect(services.listeler[1]?.satirlar).toMatchObject([{ belgeNo: 'H1' }]);
});

test('an export counts in each month with what its standing bookings hold', async () => {
  const { store, ledger, prepare } = await claim();
  const dollars = { type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[100, 0, '301']] } as const;
  await store(
    // Sold in lira to a free zone, in two parts.
    { no: 'Z1', type: 'ISTISNA', lines: [[1000, 0, '301']] },
    { ...dollars, no: 'X1' },
    { ...dollars, no: 'X2' },
  );
  // Z1 is booked in two parts. X1 is booked, reversed and booked anew, so 4000 − 4000 + 4100
  // stands. X2 is corrected in the following month by a debit of 50.
  ledger('2025-03-01', '2025-04-30', [
    ['2025-03-20', '601', 0, 400, 'Z1'],
    ['2025-04-02', '601', 0, 600, 'Z1'],
    ['2025-03-21', '601', 0, 4000, 'X1'],
    ['2025-03-22', '601', 4000, 0, 'X1'],
    ['2025-03-22', '601', 0, 4100, 'X1'],
    ['2025-03-25', '601', 0, 4200, 'X2'],
    // Paid at a lower rate.
    ['2025-04-10', '601', 50, 0, 'X2'],
  ]);
  const rowsOf = async (donem: string) =>
    (await prepare({ donem })).listeler[1]?.satirlar.map(({ belgeNo, matrahMinor }) => [
      belgeNo,
      matrahMinor,
    ]);
  // The two bookings of X1 mustn't add up to 8100, and Z1 counts with the part that left in March,
  // not with its 1000.
  expect(await rowsOf('2025-03')).toEqual([
    ['X1', 4100_00],
    ['X2', 4200_00],
    ['Z1', 400_00],
  ]);
  // A correction alone makes a row below zero, and March keeps its 4200. X1 has no row, since
  // nothing of it was booked in April.
  expect(await rowsOf('2025-04')).toEqual([
    ['X2', -50_00],
    ['Z1', 600_00],
  ]);
});

test('an export whose goods leave after its month waits for the file of the next one', async () => {
  const { store, ledger, prepare } = await claim();
  const dollars = { type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[100, 0, '301']] } as const;
  await store({ ...dollars, no: 'X1' }, { ...dollars, no: 'X2', date: '2025-03-30' });
  const first = ['2025-03-12', '601', 0, 4000, 'X1'] as const;
  // Gives the books a movement on the last day of the month, on an account that has nothing to do
  // with the export.
  const end = ['2025-03-31', '102', 5, 0] as const;
  ledger('2025-03-01', '2025-03-31', [first, end]);
  // X2 is of 30 March and isn't in the books, so it is left out of the base and named in the
  // reason instead.
  expect((await prepare()).listeler[1]).toMatchObject({
    satirlar: [{ belgeNo: 'X1' }],
    matrah: { value: '4000' },
    neden: expect.stringContaining('1 ihracat faturasının malı dönem içinde çıkmamış'),
  });
  // Sold abroad under no invoice's number, which may be it.
  ledger('2025-03-01', '2025-03-31', [first, ['2025-03-31', '601', 0, 4100]]);
  // A foreign sale of 4100 that names no invoice is close to the 4000 of X2, so it can't be said
  // that X2 hasn't left. Both count at their invoice's worth: 4000 + 4000.
  expect((await prepare()).listeler[1]?.matrah.value).toBe('8000');
});

test('a company’s first export waits until it leaves, once the whole books of its month have no sale abroad', async () => {
  const { store, ledger, prepare } = await claim();
  await store({
    no: 'X1',
    date: '2025-03-30',
    type: 'ISTISNA',
    currency: 'USD',
    rate: '40',
    lines: [[1000, 0, '301']],
  });
  // Loads the books of March anew on each call, so the cases below don't add up. The last entry
  // puts a movement on the last day of the month.
  const baseWith = async (...entries: readonly TestEntry[]) => {
    ledger('2025-03-01', '2025-03-31', [...entries, ['2025-03-31', '102', 5, 0]]);
    return (await prepare()).listeler[1]?.matrah.value;
  };
  // A sale takes two entries: the customer is debited and the given sales account credited with
  // the same amount. Without a number neither says which invoice it stands for.
  const sold = (account: string, lira: number, no?: string): TestEntry[] => [
    ['2025-03-12', '120 Can Yağ', lira, 0, no],
    ['2025-03-12', account, 0, lira, no],
  ];
  // Without its customers and sales, a ledger proves nothing.
  expect(await baseWith()).toBe('40000');
  // The month has customers and sales but none that could be this export: 90,000 is far from 1000
  // × 40 = 40,000. The export therefore waits, and the base is null.
  expect(await baseWith(...sold('600', 90_000))).toBeNull();
  // A VAT of 8200 on 41,000 under the same number marks the sale as one at home.
  const domestic = ['2025-03-12', '391', 0, 8200, 'D1'] as const;
  // The amount is near that of the export, but it has the number of another invoice and bears VAT,
  // so it can't be the export.
  expect(await baseWith(...sold('600', 41_000, 'D1'), domestic)).toBeNull();
  // Under no invoice's number, it may be the export.
  expect(await baseWith(...sold('600', 41_000))).toBe('40000');
  // On 601, the account that the exports of these tests use, the same unnumbered sale leaves the
  // question open as well, and the export stays in.
  expect(await baseWith(...sold('601', 41_000))).toBe('40000');
});

test('of an export whose other goods have not left yet, or that was cancelled, no more counts than its books hold', async () => {
  const { store, ledger, prepare } = await claim();
  const dollars = { type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[100, 0, '301']] } as const;
  await store({ ...dollars, no: 'X1' }, { ...dollars, no: 'X2' }, { ...dollars, no: 'X3' });
  // X1 is booked and fully reversed, X2 is booked with 1600 of its 4000, and X3 in full.
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-12', '601', 0, 4000, 'X1'],
    ['2025-03-13', '601', 4000, 0, 'X1'],
    ['2025-03-31', '601', 0, 1600, 'X2'],
    ['2025-03-31', '601', 0, 4000, 'X3'],
  ]);
  const basesOf = async (donem: string) =>
    (await prepare({ donem })).listeler[1]?.satirlar.map(({ matrahMinor }) => matrahMinor);
  // X1 has no row, since its bookings cancel out. X2 counts with 1600, not with the 4000 of its
  // invoice.
  expect(await basesOf('2025-03')).toEqual([1600_00, 4000_00]);
  // In April another 800 of X2 leaves, and 1400 of X3 is taken back through a debit of 612, not of
  // 601.
  ledger('2025-04-01', '2025-04-30', [
    ['2025-04-10', '601', 0, 800, 'X2'],
    ['2025-04-30', '612', 1400, 0, 'X3'],
  ]);
  expect(await basesOf('2025-04')).toEqual([800_00, -1400_00]);
  // Asked again with the April books loaded: March must not change, or a file that was already
  // handed in would no longer match.
  expect(await basesOf('2025-03')).toEqual([1600_00, 4000_00]);
});

test('what has left is told where only the customers’ accounts name the exports', async () => {
  const { store, ledger, prepare } = await claim();
  const dollars = { type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[100, 0, '301']] } as const;
  await store(
    { ...dollars, no: 'X1' },
    { ...dollars, no: 'X2' },
    { ...dollars, no: 'X3', date: '2025-03-30' },
  );
  // The sales entries have no number here; the invoice is found through the customer's debit. X3
  // appears in neither account.
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-12', '120', 4000, 0, 'X1'],
    ['2025-03-12', '601', 0, 4000],
    ['2025-03-31', '120', 1600, 0, 'X2'],
    ['2025-03-31', '601', 0, 1600],
  ]);
  // 4000 of X1 and the 1600 of X2 that has left so far. X3 would have added another 4000.
  expect((await prepare()).listeler[1]?.matrah.value).toBe('5600');
});

test('exported goods that came back are named beside the sales', async () => {
  const { store, ledger, prepare } = await claim();
  await store({ no: 'X1', type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[1000, 0, '301']] });
  // The return is booked on 610 under the export's own number.
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-12', '601', 0, 40_000, 'X1'],
    ['2025-03-25', '610', 10_000, 0, 'X1'],
  ]);
  // The returned 10,000 isn't taken off the base; it is named in the reason, so the user has to
  // judge it.
  expect((await prepare()).listeler[1]).toMatchObject({
    matrah: { value: '40000' },
    neden: expect.stringContaining('1 ihracat faturasının malından geri gelen var'),
  });
});

test('goods that came back and prices that were cut under another number than their export’s are named, those at home aren’t', async () => {
  const { store, ledger, prepare } = await claim();
  await store({ no: 'X1', type: 'ISTISNA', currency: 'USD', rate: '40', lines: [[1000, 0, '301']] });
  // Four corrections under numbers of their own. R7 and F8 bear VAT, 100 on 500 and 60 on 300,
  // which marks them as sales at home; the other two are booked without VAT against a customer.
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-12', '601', 0, 40_000, 'X1'],
    ['2025-03-25', '610.02', 10_000, 0, '25341200IM1'],
    ['2025-03-25', '120.02', 0, 10_000, '25341200IM1'],
    ['2025-03-26', '610.01', 500, 0, 'R7'],
    ['2025-03-26', '391', 100, 0, 'R7'],
    // Prices that were cut afterwards, abroad and at home.
    ['2025-03-27', '611', 2000, 0, 'CN-7'],
    ['2025-03-27', '120.02', 0, 2000, 'CN-7'],
    ['2025-03-28', '611', 300, 0, 'F8'],
    ['2025-03-28', '191', 60, 0, 'F8'],
    ['2025-03-31', '102', 5, 0],
  ]);
  const said = (await prepare()).listeler[1]?.neden;
  // Exactly 10,000: with the 500 of R7 the sum would be 10,500. In the same way the 300 of F8 is
  // kept out of the 2000 below.
  expect(said).toContain('KDV’siz yazılan 10.000,00 ₺ satış iadesi');
  expect(said).toContain('KDV’siz yazılan 2.000,00 ₺ indirimin');
});

test('a reduced rate that changed within the year counts on both sides of the change', async () => {
  const { store, prepare } = await claim();
  // One sale on the last day of 8%, one on the first day of 10%, and one at the full rate, which
  // never belongs to this kind.
  await store(
    { no: 'S1', date: '2023-07-09', lines: [[1000, 8]] },
    { no: 'S2', date: '2023-07-10', lines: [[200, 10]] },
    { no: 'S3', date: '2023-07-10', lines: [[30, 20]] },
  );
  const [, sales] = (await prepare({ tur: 'indirimliOran', donem: '2023' })).listeler;
  // 1000 + 200. If the rate of a single day were taken for the whole year, one of the two would be
  // lost.
  expect(sales?.matrah.value).toBe('1200');
});

test('account 191 is compared only over the whole period, each day once', async () => {
  const { books, companyId, store, ledger, prepare } = await claim();
  await store(
    { no: 'A1', buys: true, lines: [[1000, 20]] },
    { no: 'S5', buys: true, type: 'IADE', lines: [[30, 10]] },
  );
  // The same entry goes into both ledgers below, whose days overlap from 15 to 20 March.
  const both = ['2025-03-15', '191.01', 150, 0] as const;
  ledger(
    '2025-01-01',
    '2025-03-20',
    [both, ['2025-02-01', '191.01', 7, 0]],
    books.period(companyId, 2025, 3).id,
  );
  // With the first ledger alone the books end on 20 March, so no sum is given, just the first day
  // that lacks books.
  expect((await prepare()).muavinKarsilastirma.aciklama).toContain(
    '2025-03-21 tarihinden itibaren muavin yok',
  );
  ledger(
    '2025-03-15',
    '2025-06-30',
    [both, ['2025-03-31', '191.02', 40, 190]],
    books.period(companyId, 2025, 6).id,
  );
  // 150 + 40 = 190: the shared entry counts once, the 7 of February not at all, and the credit of
  // 190 doesn't bring the figure to zero. The invoices give 200 and the 3 of the customer's
  // return, so 13 is missing.
  expect((await prepare()).muavinKarsilastirma).toMatchObject({
    durum: 'fark',
    muavin191: { value: '190' },
    fark: { value: '13' },
  });
});

test('a month whose first and last days were silent is whole between the ledgers of its neighbours', async () => {
  const { store, ledger, prepare } = await claim();
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  // No ledger covers 1 to 4 or 28 to 31 March. As the neighbouring months are loaded on both
  // sides, these days count as days without movement and not as a gap.
  for (const [first, last] of [
    ['2025-02-03', '2025-02-27'],
    ['2025-03-05', '2025-03-27'],
    ['2025-04-02', '2025-04-30'],
  ] as const)
    ledger(first, last, [[first, '191.01', 200, 0]]);
  // Each ledger has a debit of 200, and the figure holds that of March alone.
  expect((await prepare()).muavinKarsilastirma).toMatchObject({
    durum: 'uyumlu',
    muavin191: { value: '200' },
  });
});

test('an invoice that was booked a month late is named where it explains the difference from account 191', async () => {
  const { store, ledger, prepare } = await claim();
  await store(
    { no: 'A1', buys: true, lines: [[1000, 20]] },
    { no: 'A2', buys: true, date: '2025-03-30', lines: [[300, 20]] },
    { no: 'A3', buys: true, date: '2025-04-05', lines: [[500, 20]] },
  );
  // A2 is an invoice of March that was booked on 3 April. The invoices of March give 260 against
  // 200 in the books, those of April 100 against 160.
  ledger('2025-03-01', '2025-04-30', [
    ['2025-03-10', '191', 200, 0, 'A1'],
    ['2025-03-31', '102', 5, 0],
    ['2025-04-03', '191', 60, 0, 'A2'],
    ['2025-04-05', '191', 100, 0, 'A3'],
  ]);
  const said = async (donem: string) => (await prepare({ donem })).muavinKarsilastirma.aciklama;
  // The difference of 60 is exactly A2, told here with the day of its invoice.
  expect(await said('2025-03')).toMatch(
    /bu dönemde yazılmayan: A2 \(30\.03\.2025, 60,00 ₺\)\. KDV, faturanın/,
  );
  // Seen from April the same invoice is in the books but not in the list, and it is told with the
  // day of its booking.
  expect(await said('2025-04')).toMatch(/listede olmayan: A2 \(03\.04\.2025, 60,00 ₺\)\. KDV, faturanın/);
});

test('VAT that was carried over and moved to account 191 is no difference from the invoices', async () => {
  const { store, ledger, prepare } = await claim();
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  // On the first day 700 moves from 190 to 191, and on the last the whole 900 goes back. The
  // closing debits 190, so it isn't taken for VAT that was carried in.
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-01', '190', 0, 700],
    ['2025-03-01', '191', 700, 0],
    ['2025-03-10', '191.01', 200, 0],
    ['2025-03-31', '191', 0, 900],
    ['2025-03-31', '190', 900, 0],
  ]);
  // 191 was debited with 900, of which 700 was carried over; the 200 left is the VAT of A1. The
  // amount left out is told, not dropped in silence.
  expect((await prepare()).muavinKarsilastirma).toMatchObject({
    durum: 'uyumlu',
    muavin191: { value: '200' },
    aciklama: expect.stringContaining('700,00 ₺ devreden KDV sayılmadı'),
  });
});

test('of returned goods only the VAT that wasn’t withheld is corrected', async () => {
  const { store, list, ledger, prepare } = await claim();
  // A VAT of 200 of which 140 was withheld, so 60 was really charged. The same terms serve for a
  // return that came in, M1, and one that went out, I1.
  const returned = { type: 'TEVKIFATIADE', lines: [[1000, 20]], withheld: 140 } as const;
  await store(
    { no: 'S1', type: 'TEVKIFAT', lines: [[5000, 20]], withheld: 700 },
    { no: 'M1', buys: true, ...returned },
    { no: 'I1', ...returned },
  );
  // The list has no column for the withheld part. It follows from the payable amount: 530 − 500
  // leaves a VAT of 30.
  await list(
    'efatura_alis',
    'Tarih;Fatura No;VKN;Fatura Tipi;Matrah;KDV;Ödenecek',
    '12.03.2025;M2;7777777777;TEVKIFATIADE;500;100;530',
  );
  // M1 with 60 and M2 with 30 make the 90 that is debited here; the full VAT of 200 and 100 would
  // not agree.
  ledger('2025-03-01', '2025-03-31', [['2025-03-12', '191 KDV', 90, 0]]);
  const { listeler, muavinKarsilastirma } = await prepare({ tur: 'tevkifat' });
  // I1 lowers the purchases by 60. The sales hold the 1000 of S1 less the 60 of M1, while the
  // withheld 700 stays as it is.
  expect(listeler.slice(0, 2).map(({ kdv, tevkifat }) => [kdv.value, tevkifat?.value])).toEqual([
    ['-60', undefined],
    ['940', '700'],
  ]);
  expect(muavinKarsilastirma.durum).toBe('uyumlu');
});

test('a list that has only the VAT that was paid to a seller is named, where the withheld part is claimed too', async () => {
  const { list, prepare } = await claim();
  const reason = async () => (await prepare()).listeler[0]?.neden;
  // 200 on 1000 is a plain 20%. 64 on 340 fits no single rate but can be a mixture, such as 300 at
  // 20% and 40 at 10%.
  const [plain, mixed] = ['12.03.2025;E1;7777777777;1000;200;1200', '12.03.2025;E2;7777777777;340;64;404'];
  await list('efatura_alis', 'Tarih;Fatura No;VKN;Matrah;KDV;Toplam', plain, mixed);
  // A mixture of rates mustn't be reported, or many ordinary invoices would be.
  expect(await reason()).not.toContain('oranına uymuyor');
  await list(
    'efatura_alis',
    'Tarih;Fatura No;VKN;Matrah;KDV;Toplam',
    plain,
    mixed,
    '13.03.2025;E3;7777777777;10000;200;10200',
  );
  // The VAT of E3 is 2% of its base, less than the rates of its neighbours can explain, so the
  // withheld part may be missing from the list.
  expect(await reason()).toMatch(/Excel listesinden gelenlerde.*1 faturanın.*E3: 200,00.*eksik olabilir/);
});

test('no agreement with account 191 is told of invoices without a known VAT', async () => {
  const { store, ledger, prepare } = await claim();
  // A2 is in euros and has no rate, so its VAT in lira can't be told.
  await store(
    { no: 'A1', buys: true, lines: [[1000, 20]] },
    { no: 'A2', buys: true, currency: 'EUR', lines: [[100, 20]] },
  );
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-01', '191.01', 200, 0],
    ['2025-03-31', '191.01', 0, 200],
  ]);
  // The 200 of A1 equals the debit of 191, yet agreement would be chance while one invoice is
  // unknown. The comparison is therefore called incomplete.
  expect((await prepare()).muavinKarsilastirma).toMatchObject({
    durum: 'eksik',
    aciklama: expect.stringContaining('1 gelen faturanın KDV’si bilinmiyor'),
  });
});

test('the package is exported where the user says, and is a report of the report centre', async () => {
  const { core, owner, companyId, request, store } = await claim();
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  const save = () => owner.call('kdvIadeDosya.disaAktar', { girdi: request, bicim: 'xlsx' });
  // No place to save was given yet, which counts as the user's cancelling and not as an error.
  expect(await save()).toEqual({ status: 'iptal' });
  const path = join(testFolder(), 'iade.xlsx');
  // Stands in for the save dialog, so the second call writes a real file to the test folder.
  core.deps.saveFile = async () => path;
  expect([(await save()).status, existsSync(path)]).toEqual(['ok', true]);
  // The same package is also read through the report centre, under its own code and parameters.
  const text = await reportText(owner, KDV_IADE_DOSYA_RAPOR_KODU, {
    sirket: companyId,
    tur: 'ihracat',
    donem: '2025-03',
  });
  expect(text).toMatch(/İndirilecek KDV \(1 fatura\).*Mal 1.*200,00/s);

  // The saved file hears of its months' invoices only.
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  // The clock moves on after the save, so what is stored from here is later than the file.
  core.setNow('2026-01-16T09:00:00.000Z');
  await store({ no: 'A2', buys: true, date: '2025-04-02', lines: [[500, 20]] });
  // An invoice of April says nothing about a file of March, even though it was stored later.
  expect(await saidOfFile()).toBeNull();
  await store({ no: 'A3', buys: true, lines: [[500, 20]] });
  expect(await saidOfFile()).toContain('fatura listeleri sonradan değişti');
});

test('a saved refund file hears of the ledger that it lacked', async () => {
  const { core, owner, request, store, ledger } = await claim();
  core.setNow('2026-01-14T09:00:00.000Z');
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  core.deps.saveFile = async () => join(testFolder(), 'iade.xlsx');
  // Saved while no ledger is loaded, so paketHazirla notes the missing one along with the file.
  await owner.call('kdvIadeDosya.disaAktar', { girdi: request, bicim: 'xlsx' });
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  ledger('2025-04-01', '2025-04-30', [['2025-04-12', '191', 200, 0]]);
  // The ledger of April doesn't fill the gap of March; just the one loaded next makes the file
  // outdated.
  expect(await saidOfFile()).toBeNull();
  ledger('2025-03-01', '2025-03-31', [['2025-03-12', '191', 200, 0]]);
  expect(await saidOfFile()).toContain('muavini dosyadan sonra yüklendi');
});
