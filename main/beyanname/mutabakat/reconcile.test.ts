/*
 * Runs the reconciliation of invoice lists with ledgers through the calls that users make, on a
 * fresh test core for each case. Most cases load a list and a ledger, call the matching or save
 * its result, and compare statuses, differences in kuruş, notes or findings. Later cases change
 * something after a save, such as a ledger, a return, a list or an archive state, and check what
 * the saved result and its findings say then. The order of loading and saving matters there, and
 * the clock is moved between the two where a change must count as later.
 */
import { expect, test } from 'vitest';
import { MUTABAKAT_MEKTUP_REPORT_CODE, MUTABAKAT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { findings } from '../../db/schema/index.ts';
import { saveDerivedDeclaration } from '../../db/stores/beyanname/estimates.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { type TestEntry, testInvoices } from '../../testing/test-invoices.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * The columns of most lists below, in the order in which their rows give the values. There is no
 * VAT column, so a case that needs VAT brings a heading of its own.
 */
const HEAD = 'Tarih;Fatura No;VKN;Unvan;Matrah;Toplam';
const YEAR = { baslangic: '2025-01-01', bitis: '2025-12-31' };

/**
 * Shared by the first case, the one on the declared base and the one on the reports. Changing a
 * row here shifts the expected sums of all three.
 */
async function sales() {
  const office = await testInvoices(await testCore());
  const { id: dosyaId } = await office.list(
    'efatura_satis',
    HEAD,
    '03.03.2025;ABC2025000000001;1111111111;Işık Gıda San. A.Ş.;100;120',
    '03.03.2025;ABC2025000000001;1111111111;Işık Gıda San. A.Ş.;10;11',
    '05.03.2025;A-2;1111111111;Işık Gıda San. A.Ş.;200;240',
    '07.03.2025;A3;2222222222;Bora Yapı Ltd. Şti.;300;360',
    '07.03.2025;A4;2222222222;Bora Yapı Ltd. Şti.;300;360',
    '09.04.2025;A5;1111111111;Işık Gıda San. A.Ş.;-50;-60',
  );
  // An entry gives day, account, debit, credit, document number and text, with the amounts in
  // lira. The two lines of voucher 17 debit 100 + 31 = 131 and credit 131 at once: the sale was
  // paid on the spot, and its debit must still count in full although the account nets to zero.
  const muavinBatchId = office.ledger(YEAR.baslangic, YEAR.bitis, [
    ['2025-03-01', '120.01 IG MERKEZ', 5000, 0, null, 'Devir'],
    ['2025-03-03', '120.01 IG MERKEZ', 100, 0, '17', 'Satış ABC2025000000001'],
    ['2025-03-03', '120.01 IG MERKEZ', 31, 131, '17', 'Satış ABC2025000000001'],
    ['2025-03-05', '120.01 IG MERKEZ', 245, 0, 'a2'],
    ['2025-03-10', '120.02 BORA YAPI', 360, 0, '19'],
    ['2025-03-20', '120.02 BORA YAPI', 77, 0, '20'],
    ['2025-03-21', '120.02 BORA YAPI', 0, 400, '21', 'Tahsilat'],
    ['2025-03-31', '120.02 BORA YAPI', 55, 0, '24', 'Ay sonu kur değerlemesi'],
    ['2025-04-09', '120.01 IG MERKEZ', 0, 60, '22'],
    ['2025-05-02', '120.01 IG MERKEZ', 999, 0, '23'],
    ['2025-03-07', '121.01 BORA YAPI', 360, 0, 'A4'],
  ]);
  return {
    ...office,
    request: { companyId: office.companyId, dosyaId, muavinBatchId, hesapOneki: '120', ...YEAR },
  };
}

// A-2 pairs with the booking numbered a2, so case and hyphen don't matter. A3 and A4 are alike in
// customer, day and amount, but 120.02 has just one booking of 360, so one of them stays open; the
// 360 on 121.01 lies outside the prefix 120. The two rows of ABC2025000000001 add up to 120 + 11 =
// 131.
test('documents pair by number, then by counterparty; payments, openings, revaluations and other months stay out', async () => {
  const { owner, request } = await sales();
  const { satirlar, ozet, karsiTaraflar } = await owner.call('mutabakat.eslestir', request);
  // Rows with a difference come before the matched ones. A-2 gives 240 − 245 = −5, which is −500
  // in kuruş.
  expect(
    satirlar.map(({ durum, belgeNo, yontem, farkMinor }) => [durum, belgeNo, yontem, farkMinor]),
  ).toEqual([
    ['kismi', 'A-2', 'belge_no', -5_00],
    ['yalniz_fatura', 'A4', null, null],
    ['yalniz_muavin', '20', null, null],
    ['tam', 'ABC2025000000001', 'belge_no', 0],
    ['tam', 'A3', 'taraf_tutar_tarih', 0],
    ['tam', 'A5', 'taraf_tutar_tarih', 0],
  ]);
  // 1.031 in the list; 131 + 245 + 360 + 77 − 60 in the ledger.
  expect([ozet.muavinToplam.value, ozet.toplamFark.value]).toEqual(['753', '278']);
  // By counterparty, 2222222222 has A4 unbooked and voucher 20 without an invoice: 360 − 77 = 283.
  // For 1111111111 only the −5 of A-2 is left.
  expect(karsiTaraflar.map(({ karsiKey, farkMinor }) => [karsiKey, farkMinor])).toEqual([
    ['2222222222', 283_00],
    ['1111111111', -5_00],
  ]);
});

// Number 7 stands for two invoices and two bookings, so the number alone can't pair them and the
// names must. The negative invoice of Müşteri has no booking at all.
test('two suppliers’ invoices of one number find their own credits; another company’s list isn’t found', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_alis',
    HEAD,
    '03.03.2025;7;1111111111;Ece Un;9;10',
    '03.03.2025;7;2222222222;Can Yağ;18;20',
    '04.03.2025;8;3333333333;Müşteri;-5;-5',
  );
  const muavinBatchId = ledger('2025-03-01', '2025-03-31', [
    ['2025-03-03', '320.01 Can Yağ', 0, 21, '7'],
    ['2025-03-03', '320.02 Ece Un', 0, 13, '7'],
  ]);
  const request = { companyId, dosyaId, muavinBatchId, hesapOneki: '320', ...YEAR };
  // By name, Ece Un gives 10 − 13 = −3 and Can Yağ 20 − 21 = −1, the larger gap first. Paired
  // crosswise they would give −11 and 7. The declared base doesn't apply to purchases.
  expect(await owner.call('mutabakat.eslestir', request)).toMatchObject({
    satirlar: [{ farkMinor: -3_00 }, { farkMinor: -1_00 }, { durum: 'yalniz_fatura' }],
    notlar: [expect.anything(), expect.stringContaining('120 hesaplarında da arandı')],
    beyan: { uygulanir: false },
  });
  // The list and the ledger stay the same and just the company changes, so the lookup must check
  // whose list it is and not merely that the id exists.
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await expect(owner.call('mutabakat.eslestir', { ...request, companyId: other.id })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });
});

// Both invoices have the same day and amount, and so have both bookings, whose numbers 11 and 12
// fit neither. That leaves the names: Makina against MAKİNE, and A.B.C. against ABC.
test('a name that the ledger spells otherwise is its supplier’s, too', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_alis',
    HEAD,
    '05.03.2025;A1;1111111111;Öz Makina San. Tic. A.Ş.;100;120',
    '05.03.2025;A2;2222222222;A.B.C. Lojistik A.Ş.;100;120',
  );
  ledger(YEAR.baslangic, YEAR.bitis, [
    ['2025-03-07', '320.01 ABC Lojistik', 0, 120, '11'],
    ['2025-03-07', '320.02 ÖZ MAKİNE', 0, 120, '12'],
  ]);
  // No ledger is named here, unlike in the cases above, so the call has to find the one that
  // covers the days.
  const request = { companyId, dosyaId, hesapOneki: '320', ...YEAR };
  const { satirlar } = await owner.call('mutabakat.eslestir', request);
  expect(satirlar.map(({ durum, belgeNo }) => [durum, belgeNo])).toEqual([
    ['tam', 'A1'],
    ['tam', 'A2'],
  ]);
});

// Yılmaz G. can be short for Yılmaz Gıda as well as for Yılmaz Gaz, so A3 must not be given to
// either and both bookings stay open, too. Çiğdem İnş. Taah. and ECE each fit one supplier of the
// list and are matched.
test('a name that the ledger shortens is its supplier’s, unless it fits a second one', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_alis',
    HEAD,
    '05.03.2025;A1;1111111111;Çiğdem İnşaat Taahhüt Ltd. Şti.;100;120',
    '05.03.2025;A2;2222222222;Ece İletişim Hizmetleri A.Ş.;100;120',
    '05.03.2025;A3;3333333333;Yılmaz G. Ltd. Şti.;100;120',
  );
  ledger(YEAR.baslangic, YEAR.bitis, [
    ['2025-03-07', '320.01 Yılmaz Gıda', 0, 120, '11'],
    ['2025-03-07', '320.02 Yılmaz Gaz', 0, 120, '12'],
    ['2025-03-07', '320.03 Çiğdem İnş. Taah.', 0, 120, '13'],
    ['2025-03-08', '320.04 ECE', 0, 120, '14'],
  ]);
  const request = { companyId, dosyaId, hesapOneki: '320', ...YEAR };
  const { satirlar } = await owner.call('mutabakat.eslestir', request);
  expect(satirlar.map(({ durum, belgeNo }) => [durum, belgeNo])).toEqual([
    ['yalniz_fatura', 'A3'],
    ['yalniz_muavin', '11'],
    ['yalniz_muavin', '12'],
    ['tam', 'A1'],
    ['tam', 'A2'],
  ]);
});

// The three invoices are 1000 + 200, 100 + 10 and 100 + 0. Account 120 holds the gross sums, 1200
// + 110 + 100 = 1410; account 391 the VAT, 200 + 10 + 0 = 210; account 600 the bases, 1000 + 100 +
// 100 = 1200.
test.each([
  ['120', '1410'],
  ['391', '210'],
  ['600', '1200'],
])('an invoice is held against account %s with what that account has of it', async (hesapOneki, total) => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    'Tarih;Fatura No;Unvan;Matrah;KDV;Toplam',
    '05.03.2025;A1;Ece Un;1000;200;1200',
    '06.03.2025;A2;Can Yağ;100;10;110',
    '07.03.2025;A3;Can Yağ;100;0;100',
  );
  // One balanced voucher per invoice: the customer is debited with base and VAT together, and
  // sales and VAT are credited apart.
  const booked = (day: string, no: string, base: number, vat: number) =>
    [
      [day, '120.01 Alıcı', base + vat, 0, no],
      [day, '600.01 Satışlar', 0, base, no],
      [day, '391.01 KDV', 0, vat, no],
    ] as const;
  ledger(YEAR.baslangic, YEAR.bitis, [
    ...booked('2025-03-05', 'A1', 1000, 200),
    ...booked('2025-03-06', 'A2', 100, 10),
    ...booked('2025-03-07', 'A3', 100, 0),
  ]);
  const { satirlar, ozet } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId,
    hesapOneki,
    ...YEAR,
  });
  // A3 bears no VAT. Against account 391 it has to match with nothing booked, rather than count as
  // missing.
  expect(satirlar.map(({ durum }) => durum)).toEqual(['tam', 'tam', 'tam']);
  expect([ozet.faturaToplam.value, ozet.muavinToplam.value]).toEqual([total, total]);
});

// Opening and invoice share the day, 1 January, and no entry has a number or a text. What can tell
// them apart is the accounts in the ledger, their order and the balances of the year before; each
// row takes some of these away.
test.each([
  ['voucher after voucher', ['153', '191', '320', '500'], false, false, 'tam'],
  ['account after account', ['153', '191', '320', '500'], true, false, 'tam'],
  ['its VAT alone', ['191', '320'], true, false, 'tam'],
  ['the supplier alone, after a closed year', ['320'], false, true, 'tam'],
  ['the supplier alone', ['320'], false, false, 'yalniz_fatura'],
])(
  'a year’s first invoice without a word is none of its openings: %s',
  async (_, mains, byAccount, isClosed, found) => {
    const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
    // The year before ends with 500 on 320.01 and 500 on account 500, given in kuruş. These are
    // the very amounts that the opening entries below credit, so on 320.01 the 120 is left over as
    // something new.
    if (isClosed) {
      const year = await owner.call('periods.create', { companyId, year: 2024, interimMonths: 12 });
      const { id } = books.mizan({ ...books.period(companyId, 2023), id: year.id });
      books.lines(id, [
        ['320.01', -500_00],
        ['500', -500_00],
      ]);
    }
    const { id: dosyaId } = await list('efatura_alis', HEAD, '01.01.2025;A1;1111111111;Ece Un;100;120');
    // The opening balances in itself, 1000 = 500 + 500, and so does the invoice, 100 + 20 = 120.
    // Only the invoice touches 191.
    const opening: TestEntry[] = [
      ['2025-01-01', '153 Mal', 1000, 0],
      ['2025-01-01', '320.01 Ece Un', 0, 500],
      ['2025-01-01', '500 Sermaye', 0, 500],
    ];
    const invoice: TestEntry[] = [
      ['2025-01-01', '153 Mal', 100, 0],
      ['2025-01-01', '191 KDV', 20, 0],
      ['2025-01-01', '320.01 Ece Un', 0, 120],
    ];
    // Cuts the ledger down to the accounts of the case. With 320 alone there are two credits of
    // one day left, 500 and 120, and nothing in the ledger itself that sets them apart.
    const entries = [...opening, ...invoice].filter(([, account]) => mains.includes(account.slice(0, 3)));
    ledger(
      '2025-01-01',
      '2025-01-31',
      byAccount ? entries.toSorted(([, a], [, b]) => (a < b ? -1 : 1)) : entries,
    );
    const { satirlar, uyarilar } = await owner.call('mutabakat.eslestir', {
      companyId,
      dosyaId,
      hesapOneki: '320',
      ...YEAR,
    });
    // In the one case that can't be decided, the invoice stays unmatched, and the warning must say
    // that something was taken for an opening. In the others that warning must be absent.
    expect(satirlar.map(({ durum }) => durum)).toEqual([found]);
    expect(uyarilar.some((text) => text.includes('açılış sayıldı'))).toBe(found !== 'tam');
  },
);

// One ledger for the whole year serves two monthly lists. A7 is dated 31 March and booked on 2
// April.
test('an invoice of a month’s last day that is booked in the next month is missing in neither', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const march = await list('efatura_satis', HEAD, '31.03.2025;A7;1111111111;Ece Un;100;120');
  const april = await list('efatura_satis', HEAD, '20.04.2025;A8;1111111111;Ece Un;10;12');
  const muavinBatchId = ledger(YEAR.baslangic, YEAR.bitis, [
    ['2025-04-02', '120.01 Ece Un', 120, 0, 'A7'],
    ['2025-04-03', '120.01 Ece Un', 5, 0, 'A9'],
    ['2025-04-20', '120.01 Ece Un', 12, 0, 'A8'],
  ]);
  // Both calls ask for the whole year, so it is the list, not the request, that confines the
  // result to its month.
  const matched = async (dosyaId: string) => {
    const request = { companyId, dosyaId, muavinBatchId, hesapOneki: '120', ...YEAR };
    const { satirlar } = await owner.call('mutabakat.eslestir', request);
    return satirlar.map(({ durum, belgeNo }) => [durum, belgeNo]);
  };
  // The March list shows none of April's bookings, neither A8 nor A9. In April, A7's booking must
  // not turn up as one without an invoice, while A9, which no list holds, must.
  expect(await matched(march.id)).toEqual([['tam', 'A7']]);
  expect(await matched(april.id)).toEqual([
    ['yalniz_muavin', 'A9'],
    ['tam', 'A8'],
  ]);
});

const FULL_HEAD = 'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;Toplam';

/** The invoice of March with these bookings beside one of April that is booked rightly. */
const bought = (...days: readonly (readonly [day: string, sign?: 1 | -1])[]): TestEntry[] =>
  days.flatMap(([day, sign = 1]): TestEntry[] => {
    // A sign of −1 swaps debit and credit, which takes an earlier booking back under the same
    // number.
    const onSides = (account: string, debit: number, credit: number): TestEntry =>
      sign > 0 ? [day, account, debit, credit, 'ALF9'] : [day, account, credit, debit, 'ALF9'];
    // Goods and VAT on one side, the supplier on the other: 1000 + 200 = 1200.
    return [onSides('153 Mallar', 1000, 0), onSides('191 KDV', 200, 0), onSides('320.01 Satıcılar', 0, 1200)];
  });

// The last value of each row holds the differences that the comparison of the period should show,
// without their signs. Booked twice, the invoice leaves 1200 too much on 320 and 200 too much on
// 191. Booked, taken back and booked anew, it counts 1 − 1 + 1 = 1 time and leaves nothing. With
// 102 in place of 320.01 the second 1200 touches no supplier's account, so the VAT's 200 is all
// that remains.
test.each([
  ['late', bought(['2025-04-11']), []],
  ['in its month and again in the next one', bought(['2025-03-09'], ['2025-04-11']), ['1200', '200']],
  ['anew after it was taken back', bought(['2025-03-09'], ['2025-04-10', -1], ['2025-04-11']), []],
  [
    'twice without a supplier’s account',
    bought(['2025-03-09'], ['2025-04-11']).map(
      ([day, account, ...rest]): TestEntry => [
        day,
        account.replace('320.01 Satıcılar', '102 Banka'),
        ...rest,
      ],
    ),
    ['200'],
  ],
])('a purchase that was booked %s', async (_how, entries, differences) => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: periodId } = books.period(companyId, 2025);
  // The March and April invoices come in separate lists. April's own invoice is booked correctly
  // in each case, so a difference can stem from ALF9 alone.
  await list('efatura_alis', FULL_HEAD, '09.03.2025;ALF9;1111111111;Ece Un;1000;200;1200');
  await list('efatura_alis', FULL_HEAD, '20.04.2025;ALF10;1111111111;Ece Un;100;20;120');
  ledger(
    YEAR.baslangic,
    YEAR.bitis,
    [
      ...entries,
      ['2025-04-20', '153 Mallar', 100, 0, 'ALF10'],
      ['2025-04-20', '191 KDV', 20, 0, 'ALF10'],
      ['2025-04-20', '320.01 Satıcılar', 0, 120, 'ALF10'],
    ],
    periodId,
  );
  const scope = { companyId, periodId, tur: 'efatura_muavin' } as const;
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // Rows without a difference, or without a value at all, are dropped, and the sign goes with the
  // replace.
  expect(
    sonuc?.satirlar.flatMap(({ fark }) => (Number(fark.value) ? `${fark.value}`.replace('-', '') : [])),
  ).toEqual(differences);
});

// The March purchase is booked on 14 April and the December one on 20 January of the next year, in
// another ledger and period. The sale of 20 March is booked on 14 May.
test('what was booked late is found by its number, also in the next year; only a late sale stays a finding', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: periodId } = books.period(companyId, 2025);
  const bought = await list(
    'efatura_alis',
    HEAD,
    '25.03.2025;GIB2025000000001;1111111111;Ece Un;100;120',
    '29.12.2025;GIB2025000000002;1111111111;Ece Un;200;240',
  );
  const april = await list('efatura_alis', HEAD, '20.04.2025;GIB2025000000003;1111111111;Ece Un;10;12');
  const sold = await list('efatura_satis', HEAD, '20.03.2025;SAT2025000000001;2222222222;Can Yağ;100;120');
  ledger(
    YEAR.baslangic,
    YEAR.bitis,
    [
      ['2025-04-14', '320.01 Ece Un', 0, 120, 'GIB2025000000001'],
      ['2025-04-20', '320.01 Ece Un', 0, 12, 'GIB2025000000003'],
      ['2025-05-14', '120.01 Can Yağ', 120, 0, 'SAT2025000000001'],
    ],
    periodId,
  );
  ledger(
    '2026-01-01',
    '2026-01-31',
    [['2026-01-20', '320.01 Ece Un', 0, 240, 'GIB2025000000002']],
    books.period(companyId, 2026).id,
  );
  // Saves instead of merely matching, since findings and the letter rest on saved reconciliations.
  // The days default to the whole year.
  const match = async ({ id: dosyaId }: { id: string }, hesapOneki: string, days = YEAR) =>
    (
      await owner.call('mutabakat.kaydet', {
        title: 'M',
        eslestirme: { companyId, dosyaId, hesapOneki, ...days },
      })
    ).result;
  const { satirlar, ozet } = await match(bought, '320');
  // Both late purchases count as matched, with the day of the booking told in the explanation, so
  // the total difference is 0.
  expect(satirlar.map(({ durum, aciklama }) => [durum, aciklama])).toEqual([
    ['tam', expect.stringContaining('14.04.2025 tarihinde kaydedilmiş')],
    ['tam', expect.stringContaining('20.01.2026 tarihinde kaydedilmiş')],
  ]);
  expect(ozet.toplamFark.value).toBe('0');
  // A month's list leaves older invoices their bookings.
  expect((await match(april, '320')).satirlar).toMatchObject([{ durum: 'tam', belgeNo: 'GIB2025000000003' }]);
  // Saved once more so that this list, and not April's, is the last one reconciled before the
  // letter is written.
  await match(bought, '320');
  const letter = await reportText(owner, MUTABAKAT_MEKTUP_REPORT_CODE, {
    sirket: companyId,
    karsiTaraf: '1111111111',
  });
  expect(letter).toMatch(/14\.04\.2025/);
  // The titles of the findings that are still open; settled ones stay in the table with another
  // status.
  const open = () =>
    books.db
      .select()
      .from(findings)
      .all()
      .flatMap(({ status, title }) => (status === 'acik' ? title : []));
  // Three reconciliations with late purchases have been saved by now, and none of them may leave a
  // finding.
  expect(open()).toEqual([]);
  // Over the whole year the booking of 14 May lies within the asked days, over March alone outside
  // them. Either way there must be exactly one open finding, so the second save may not add
  // another.
  for (const days of [YEAR, { baslangic: '2025-03-01', bitis: '2025-03-31' }]) {
    await match(sold, '120', days);
    expect(open()).toEqual([expect.stringContaining('geç kaydedilen satış')]);
  }
});

// At the list's rate of 58, X1 is 1,740,000 but booked as 1,743,000, X2 580,000 against 590,000
// and X3 58,000 against 59,000. Such gaps come from the rate of another day and are no
// differences. X4 is booked as 580,000 instead of 58,000, which no rate explains: 58,000 − 580,000
// = −522,000.
test('an export counts as it was booked when its goods left, whatever the rate; a digit too many stays', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const head = 'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;Toplam;Para Birimi;Kur';
  const { id: dosyaId } = await list(
    'efatura_satis',
    head,
    '20.10.2025;X1;;John Doe;30000;0;30000;GBP;58,00',
    '30.10.2025;X2;;John Doe;10000;0;10000;GBP;58,00',
    '15.12.2025;X3;;John Doe;1000;0;1000;GBP;58,00',
    '20.12.2025;X4;;John Doe;1000;0;1000;GBP;58,00',
    '21.12.2025;X5;;John Doe;1000;0;1000;GBP;58,00',
  );
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // The two sides of an export: the customer's debit and the sales account's credit, without VAT.
  const booked = (day: string, lira: number, no: string) =>
    [
      [day, '120.02 John Doe', lira, 0, no],
      [day, '601.01 Yurt Dışı Satışlar', 0, lira, no],
    ] as const;
  // The voucher of X5 balances at 30,000 + 29,500 = 1,000 + 58,500. Account 120 shows just 29,500
  // of it, about half the invoice, so the match must take the rest of the voucher into account,
  // too.
  ledger(
    YEAR.baslangic,
    YEAR.bitis,
    [
      ...booked('2025-10-24', 1_743_000, 'X1'),
      ...booked('2025-12-05', 590_000, 'X2'),
      ...booked('2025-12-22', 580_000, 'X4'),
      // Half of it was paid in advance, and the pound fell since.
      ['2025-12-27', '340 Avanslar', 30_000, 0, 'X5'],
      ['2025-12-27', '646 Kambiyo Kârları', 0, 1000, 'X5'],
      ['2025-12-27', '120.02 John Doe', 29_500, 0, 'X5'],
      ['2025-12-27', '601.01 Yurt Dışı Satışlar', 0, 58_500, 'X5'],
    ],
    scope.periodId,
  );
  // X3 is an invoice of December whose booking lies in the ledger of the next year.
  ledger('2026-01-01', '2026-01-31', booked('2026-01-28', 59_000, 'X3'), books.period(companyId, 2026).id);
  const request = { companyId, dosyaId, hesapOneki: '120', ...YEAR };
  // The given days overwrite those of the year, as they are spread last.
  const ofDays = async (days: object) =>
    (await owner.call('mutabakat.eslestir', { ...request, ...days })).satirlar.map(
      ({ belgeNo, durum, farkMinor }) => [belgeNo, durum, farkMinor],
    );
  expect(await ofDays({})).toEqual([
    ['X4', 'kismi', -522_000_00],
    ['X1', 'tam', 0],
    ['X2', 'tam', 0],
    ['X3', 'tam', 0],
    ['X5', 'tam', 0],
  ]);
  // X2 is dated 30 October and booked on 5 December, yet asking for October alone still finds its
  // booking.
  expect(await ofDays({ baslangic: '2025-10-01', bitis: '2025-10-31' })).toEqual([
    ['X1', 'tam', 0],
    ['X2', 'tam', 0],
  ]);
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // The comparison of the period accepts the other rates as well: the slip of X4 is the one amount
  // that is left, in two of its rows. The third row can't be compared and has no value.
  expect(sonuc?.satirlar.map(({ fark }) => fark.value)).toEqual(['-522000', '-522000', null]);
});

// All three invoices name the ministry as buyer while the ledger names the real customers, so
// names can't pair them. The third is found by its number, though 5050 is booked for 5000. The
// first is found by its amount of 4000, as that booking bears no number. The booking of 3000 has
// the amount of the second but the number of another invoice, so the two must stay apart.
test('a list that names the customs ministry tells exports: booked at another rate, or without their number', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;Toplam',
    '10.03.2025;ABC2025000000001;1460415308;Gümrükler Genel Müdürlüğü;4000;0;4000',
    '11.03.2025;ABC2025000000002;1460415308;Gümrükler Genel Müdürlüğü;3000;0;3000',
    '11.03.2025;ABC2025000000003;1460415308;Gümrükler Genel Müdürlüğü;5000;0;5000',
  );
  ledger('2025-03-01', '2025-04-30', [
    ['2025-03-14', '120.02 ACME GMBH', 5050, 0, 'ABC2025000000003'],
    ['2025-03-12', '120.02 ACME GMBH', 4000, 0],
    ['2025-03-12', '120.03 JOHN DOE', 3000, 0, 'ABC2025000000009'],
  ]);
  const request = { companyId, dosyaId, muavinBatchId: null, hesapOneki: '120', ...YEAR };
  const { satirlar } = await owner.call('mutabakat.eslestir', request);
  // Keyed by document number, so the order of the rows doesn't matter here.
  expect(Object.fromEntries(satirlar.map(({ belgeNo, durum }) => [belgeNo, durum]))).toEqual({
    ABC2025000000001: 'tam',
    ABC2025000000002: 'yalniz_fatura',
    ABC2025000000003: 'tam',
    ABC2025000000009: 'yalniz_muavin',
  });
});

// X1 is dated 30 March and isn't booked in March. X2 is booked in two parts, 1000 on 31 March and
// 2000 in April.
test('an export of a month’s last days is missed only once the next month’s books lack it, too', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    'Tarih;Fatura No;Unvan;Fatura Tipi;Senaryo;Matrah;KDV;Toplam',
    '10.03.2025;A1;Işık Gıda;SATIS;TICARIFATURA;100;20;120',
    '30.03.2025;X1;Acme Ltd;ISTISNA;IHRACAT;4000;0;4000',
    '20.03.2025;X2;Acme Ltd;ISTISNA;IHRACAT;3000;0;3000',
  );
  const month = { baslangic: '2025-03-01', bitis: '2025-03-31' };
  const request = { companyId, dosyaId, muavinBatchId: null, hesapOneki: '120', ...month };
  // Gives the number of invoices missing in the ledger, the total difference, and whether a note
  // tells of invoices that are not in the books yet. It is asked twice, before and after April's
  // ledger is loaded, with the same request.
  const found = async () => {
    const { ozet, notlar } = await owner.call('mutabakat.eslestir', request);
    return [
      ozet.yalnizFaturaSayisi.value,
      ozet.toplamFark.value,
      notlar.join().includes('henüz defterde yok'),
    ];
  };
  ledger('2025-03-01', '2025-03-31', [
    ['2025-03-10', '120.01 IŞIK GIDA', 120, 0, 'A1'],
    ['2025-03-31', '120.02 ACME LTD', 1000, 0, 'X2'],
  ]);
  // With March's books alone, neither X1 nor the open 2000 of X2 may count as a difference; the
  // note is what mentions them.
  expect(await found()).toEqual(['0', '0', true]);
  ledger('2025-04-01', '2025-04-30', [
    ['2025-04-10', '120.02 ACME LTD', 2000, 0, 'X2'],
    ['2025-04-30', '120.01 IŞIK GIDA', 5, 0, 'A2'],
  ]);
  // April's books run to the 30th and still lack X1, so it is now missing with its 4000. X2 is
  // complete with 1000 + 2000 = 3000, and the note is gone.
  expect(await found()).toEqual(['1', '4000', false]);
});

// Z1 is 100 dollars at 40, so 4000 lira, and booked as 4100 in April. Its profile is TICARIFATURA
// and not IHRACAT as in the case above, so the profile can't be what marks it as an export.
test('goods that were sold to a free zone count as exports, and a corrected booking once', async () => {
  const { owner, companyId, store, ledger } = await testInvoices(await testCore());
  await store(
    {
      no: 'Z1',
      type: 'ISTISNA',
      currency: 'USD',
      rate: '40',
      lines: [[100, 0, '301']],
      extra: '<x:ProfileID>TICARIFATURA</x:ProfileID>',
    },
    { no: 'F1', lines: [[500, 20]] },
  );
  const list = await owner.call('efaturaXml.mutabakatListesi', { companyId, yon: 'satis' });
  // Books a wrong 700, takes it back and books the right 600, which is 500 and 20% VAT. The net is
  // 600, while the plain sum of one side would be 1300.
  const corrected = (account: string, sold: 1 | -1) =>
    [700, -700, 600].map((minor) => {
      // For the customer's account the sale is a debit, for account 600 a credit. A negative
      // amount turns the side over, so the reversal lands opposite to the booking that it takes
      // back.
      const onDebit = minor * sold > 0;
      const text = minor < 0 ? 'Ters kayıt' : 'Satış';
      const size = Math.abs(minor);
      return ['2025-03-11', account, onDebit ? size : 0, onDebit ? 0 : size, 'F1', text] as const;
    });
  ledger('2025-03-01', '2025-04-30', [
    ...corrected('120.01 Işık Gıda', 1),
    ...corrected('600', -1),
    ['2025-04-02', '120.02 Ege', 4100, 0, 'Z1'],
    ['2025-04-02', '601', 0, 4100, 'Z1'],
  ]);
  const days = { baslangic: '2025-03-01', bitis: '2025-03-31' };
  const { satirlar } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId: list.id,
    hesapOneki: '120',
    ...days,
  });
  // Neither row carries a mark of late booking, although Z1 is booked on 2 April and the days end
  // with March.
  expect(satirlar.map(({ belgeNo, durum, gecKayit }) => [belgeNo, durum, gecKayit])).toEqual([
    ['F1', 'tam', undefined],
    ['Z1', 'tam', undefined],
  ]);
});

// X1 is 10,000 pounds at 58, so 580,000. It is booked as 236,000 in December and 357,000 in
// January, together 593,000. The 20,000 of revaluation bear its number as well, once in each year,
// but must not be added, or the sum would be 633,000.
test('an export that left in parts counts in each year with the part booked there; its new value is no invoice', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;Toplam;Para Birimi;Kur',
    '20.12.2025;X1;;John Doe;10000;0;10000;GBP;58,00',
    '30.01.2026;X2;;John Doe;1000;0;1000;GBP;58,00',
  );
  const booked = (day: string, lira: number, no: string) =>
    [
      [day, '120.02 John Doe', lira, 0, no],
      [day, '601.01 Yurt Dışı Satışlar', 0, lira, no],
    ] as const;
  // Put behind a day by spreading, so both years hold the same revaluation line on their last
  // booked day.
  const revalued = ['120.02 John Doe', 20_000, 0, 'X1', 'Kur farkı'] as const;
  const years = [2025, 2026].map((year) => books.period(companyId, year).id);
  ledger(
    YEAR.baslangic,
    YEAR.bitis,
    [...booked('2025-12-22', 236_000, 'X1'), ['2025-12-31', ...revalued]],
    years[0],
  );
  ledger(
    '2026-01-01',
    '2026-01-31',
    [
      ...booked('2026-01-20', 357_000, 'X1'),
      ...booked('2026-01-30', 58_000, 'X2'),
      ['2026-01-31', ...revalued],
    ],
    years[1],
  );
  const days = { baslangic: '2025-12-01', bitis: '2026-01-31' };
  const { satirlar } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId,
    hesapOneki: '120',
    ...days,
  });
  expect(satirlar.map(({ durum, belgeNo, muavinMinor }) => [durum, belgeNo, muavinMinor])).toEqual([
    ['tam', 'X1', 593_000_00],
    ['tam', 'X2', 58_000_00],
  ]);
  // Taken year by year, each ledger holds just a part of X1. The comparison must hold that part
  // against the same part of the invoice, or 2025 would lack 357,000. Rows without a value are
  // left out of the check.
  for (const periodId of years) {
    const scope = { companyId, periodId, tur: 'efatura_muavin' } as const;
    await owner.call('karsilastirma.calistir', scope);
    const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
    expect(sonuc?.satirlar.flatMap(({ fark }) => fark.value ?? [])).toEqual(['0', '0']);
  }
});

// List and ledger agree on the total of 10, and the invoice's base is 9. The findings here come
// from the declared base that is typed in with each reconciliation.
test('what is archived leaves the comparison of its period, and its findings go', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const period = books.period(companyId, 2025);
  const entries = [['2025-03-03', '120.01 Ece Un', 10, 0, '7']] as const;
  const muavinBatchId = ledger(YEAR.baslangic, YEAR.bitis, entries, period.id);
  const { id, version } = await list('efatura_satis', HEAD, '03.03.2025;7;1111111111;Ece Un;9;10');
  const compared = async () =>
    (await owner.call('karsilastirma.sonuc', { companyId, periodId: period.id, tur: 'efatura_muavin' })).sonuc
      ?.durum;
  expect(await compared()).toBe('hesaplandi');

  // The statuses of the findings on the declared base. As the result has one entry throughout, the
  // same finding is settled and opened again, and no second one is added.
  const ofDeclaration = () =>
    books.db
      .select()
      .from(findings)
      .all()
      .flatMap(({ subType, status }) => (subType === 'beyan' ? status : []));
  const eslestirme = { companyId, dosyaId: id, muavinBatchId, hesapOneki: '120', ...YEAR };
  // The declared base of 99 against invoices of 9 opens the finding; the later save with 9 settles
  // it, as the newest reconciliation is the one that speaks.
  const saved = await owner.call('mutabakat.kaydet', {
    title: 'Yanlış matrahla',
    eslestirme: { ...eslestirme, beyanMatrahMinor: 99_00 },
  });
  expect(ofDeclaration()).toEqual(['acik']);
  const later = await owner.call('mutabakat.kaydet', {
    title: 'Doğru matrahla',
    eslestirme: { ...eslestirme, beyanMatrahMinor: 9_00 },
  });
  expect(ofDeclaration()).toEqual(['cozuldu']);
  const archive = { status: 'arsiv', reason: 'Yanlış' } as const;
  // With the right one archived, the earlier one with the wrong base counts again and its finding
  // reopens. Only when that is archived, too, is nothing left that supports it.
  await owner.call('mutabakat.kayitArsivle', { id: later.id, version: later.version, ...archive });
  expect(ofDeclaration()).toEqual(['acik']);
  await owner.call('mutabakat.kayitArsivle', { id: saved.id, version: saved.version, ...archive });
  expect(ofDeclaration()).toEqual(['cozuldu']);

  await owner.call('mutabakat.dosyaArsivle', { id, version, ...archive });
  // The period has no list any more, so its comparison is incomplete rather than a comparison with
  // zero.
  expect(await compared()).toBe('eksik');
});

// The ledger shows 10 for an invoice of 120, and the declared base of 999 doesn't fit the
// invoice's base of 100.
test('what a saved reconciliation found ends once a corrected ledger has come', async () => {
  const core = await testCore();
  const { books, owner, companyId, list, ledger } = await testInvoices(core);
  const { id: periodId } = books.period(companyId, 2025);
  const { id: dosyaId } = await list('efatura_satis', HEAD, '03.03.2025;7;1111111111;Ece Un;100;120');
  const booked = (lira: number) =>
    ledger(YEAR.baslangic, YEAR.bitis, [['2025-03-03', '120.01 Ece Un', lira, 0, '7']], periodId);
  const eslestirme = { companyId, dosyaId, muavinBatchId: booked(10), hesapOneki: '120', ...YEAR };
  const { id } = await owner.call('mutabakat.kaydet', {
    title: 'Mart',
    eslestirme: { ...eslestirme, beyanMatrahMinor: 999_00 },
  });
  // The clock is moved after the save, so that the ledgers loaded from here on are later than it.
  core.setNow('2026-12-31T09:00:00.000Z');
  // Runs the comparison for the period anew and gives the statuses of all findings, settled ones
  // included.
  const found = async () => {
    await owner.call('karsilastirma.calistir', { companyId, periodId });
    return books.db
      .select()
      .from(findings)
      .all()
      .map(({ status }) => status);
  };
  expect(await found()).toEqual(['acik', 'acik']);
  // The same books, read anew.
  booked(10);
  expect(await found()).toEqual(['acik', 'acik']);
  // The corrected ledger settles both findings without the reconciliation being saved again.
  booked(120);
  expect(await found()).toEqual(['cozuldu', 'cozuldu']);
  // The saved result itself is not recalculated: it keeps its difference of 120 − 10 = 110 and
  // gains a warning that the ledger was renewed.
  const { result } = await owner.call('mutabakat.kayit', { id });
  expect([result.ozet.toplamFark.value, result.uyarilar[0]]).toEqual([
    '110',
    expect.stringContaining('muavin yenilendi'),
  ]);
});

// F-2 of 29 December is unbooked when the year is reconciled. January's ledger then brings a
// booking of the same supplier and amount, 48,000, under the number F-2 or F-3. The number decides
// whether it concerns the saved result, as it is the only thing that differs between the two
// cases.
test.each([
  ['that holds an invoice of December', 'F-2', /muavin yenilendi.*tek taraftaki belge/],
  ['without it', 'F-3', null],
])('a saved reconciliation hears of the next year’s ledger %s', async (_, booked, told) => {
  const core = await testCore();
  const { owner, companyId, list, ledger } = await testInvoices(core);
  const { id: dosyaId } = await list(
    'efatura_alis',
    HEAD,
    '05.12.2025;F-1;1111111111;Ece Un;10000;12000',
    '29.12.2025;F-2;1111111111;Ece Un;40000;48000',
  );
  ledger(YEAR.baslangic, YEAR.bitis, [['2025-12-05', '320.01 Ece Un', 0, 12_000, 'F-1']]);
  const eslestirme = { companyId, dosyaId, hesapOneki: '320', ...YEAR };
  await owner.call('mutabakat.kaydet', { title: '2025', eslestirme });
  core.setNow('2026-12-31T09:00:00.000Z');
  ledger('2026-01-01', '2026-01-31', [['2026-01-06', '320.01 Ece Un', 0, 48_000, booked]]);
  const [saved] = await owner.call('mutabakat.kayitlar', { companyId });
  // A null expectation passes through unchanged; a pattern becomes a matcher for the text.
  expect(saved?.outdated ?? null).toEqual(told && expect.stringMatching(told));
});

// The ledger holds S1, S2 and S3 at 1200 each and S9 at 90. The first list has just S1 and S2, so
// two bookings lack an invoice.
test('what a saved reconciliation found ends with a corrected return or a list that replaces its own', async () => {
  const core = await testCore();
  const { books, owner, companyId, list, ledger } = await testInvoices(core);
  const { id: periodId } = books.period(companyId, 2025);
  const invoice = (no: number) => `0${no}.03.2025;S${no};1111111111;Ece Un;1000;1200`;
  const booked = [1, 2, 3].map((no) => [`2025-03-0${no}`, '120.01 Ece Un', 1200, 0, `S${no}`] as const);
  ledger(YEAR.baslangic, YEAR.bitis, [...booked, ['2025-03-05', '120.01 Ece Un', 90, 0, 'S9']], periodId);
  const save = ({ id: dosyaId }: { id: string }) =>
    owner.call('mutabakat.kaydet', {
      title: 'Mart',
      eslestirme: { companyId, dosyaId, hesapOneki: '120', baslangic: '2025-03-01', bitis: '2025-03-31' },
    });
  // A finding without a subtype concerns the ledger, one with beyan the declared base.
  const open = () =>
    books.db
      .select()
      .from(findings)
      .all()
      .flatMap(({ status, subType }) => (status === 'acik' ? [subType] : []));
  const half = await list('efatura_satis', HEAD, invoice(1), invoice(2));
  await save(half);
  const march = { companyId, kind: 'kdv1', periodLabel: '2025-03', status: 'verildi' } as const;
  // The filed base of 800 is too low for the list's 2 × 1000. Saving the same list again opens the
  // finding on it, next to the one on the ledger.
  const filed = await owner.call('beyanname.kaydet', { ...march, totals: { matrahMinor: 800_00 } });
  await save(half);
  expect(open()).toEqual([null, 'beyan']);
  core.setNow('2026-12-31T09:00:00.000Z');
  const { id, version } = filed;
  // The return is corrected to 2000, which equals the list's base. Its finding ends without
  // another save, and the one on the ledger stays.
  await owner.call('beyanname.kaydet', {
    ...march,
    id,
    version,
    totals: { matrahMinor: 2000_00 },
  });
  expect(open()).toEqual([null]);
  // The new list repeats S1 and S2 and adds what was missing, so it takes the place of the first
  // one and the ledger's finding ends. Its base is 3 × 1000 + 75 = 3075 against the declared 2000,
  // hence the new finding on the declaration.
  const whole = await list(
    'efatura_satis',
    HEAD,
    invoice(1),
    invoice(2),
    invoice(3),
    '05.03.2025;S9;1111111111;Ece Un;75;90',
  );
  expect(open()).toEqual(['beyan']);
  // Without the later list the earlier one speaks again.
  await owner.call('mutabakat.dosyaArsivle', {
    id: whole.id,
    version: whole.version,
    status: 'arsiv',
    reason: 'Yanlış',
  });
  // With the earlier list back in force, S3 and S9 are without an invoice again, and its base of
  // 2000 fits the return.
  expect(open()).toEqual([null]);
});

// No booking bears an invoice number, so an invoice can be found only as part of a sum. The danger
// is the opposite error: round invoices that happen to add up to another firm's booking.
test('a shop’s small invoices are found in the sum with which it books a day or a month, other firms’ round ones not', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  // Rows get their position as number, E0 to E17, and each a customer of its own, so no name can
  // pair them. From E6 on the total includes 20% VAT; the first six have none.
  const rows = [
    ['03.03.2025', 12.5],
    ['03.03.2025', 30],
    ['05.04.2025', 10.5],
    ['07.04.2025', 20],
    ['10.05.2025', 1000],
    ['10.05.2025', 2000],
    ['12.05.2025', 15],
    ['12.05.2025', 25],
    ['12.06.2025', 250],
    ['12.06.2025', 500],
    ['16.06.2025', 13_700],
    ['16.06.2025', 8700],
    ['17.06.2025', 250],
    ['17.06.2025', 1000],
    ['18.06.2025', 500],
    ['18.06.2025', 1500],
    ['19.06.2025', 500],
    ['19.06.2025', 2000],
  ].map(
    ([day, base], index) =>
      `${day};E${index};${index}111111111;Müşteri ${index};${base};${Number(base) * (index > 5 ? 1.2 : 1)}`,
  );
  const { id: dosyaId } = await list('earsiv_satis', HEAD, ...rows);
  // By day, E0 and E1 make 42.5; by month, E2 and E3 make 30.5. E6 and E7 make 40 + 8 = 48. For
  // E10 and E11 only the VAT is booked, 20% of 22,400 = 4480, and for E12 and E13 20% of 1250 =
  // 250. E14 and E15 make 2400, E16 and E17 3000.
  ledger(YEAR.baslangic, YEAR.bitis, [
    ['2025-03-03', '120.05 Mağaza', 42.5, 0],
    ['2025-04-15', '120.05 Mağaza', 30.5, 0],
    ['2025-05-10', '120.06 Bora Yapı', 3000, 0],
    // Paid by card.
    ['2025-05-12', '108.01 POS', 48, 0],
    ['2025-05-12', '600.01', 0, 40],
    ['2025-05-12', '391.01', 0, 8],
    // Somebody else's.
    ['2025-06-12', '120.06 Bora Yapı', 900, 0],
    ['2025-06-12', '391.01', 0, 150],
    // Paid at once, at round prices.
    ['2025-06-16', '391.01', 0, 4480],
    ['2025-06-17', '391.01', 0, 250],
    // Other days show that the account holds many customers, or its name does.
    ['2025-06-18', '120.05 Mağaza', 2400, 0],
    ['2025-06-19', '120.99 Muhtelif Müşteriler', 3000, 0],
  ]);
  const { satirlar } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId,
    hesapOneki: '120',
    ...YEAR,
  });
  // E4 and E5 add up to Bora Yapı's 3000, and E8 and E9 to its 900 with 150 VAT. All four must be
  // absent here, as these sums are round and the account belongs to a single firm.
  expect(satirlar.filter(({ durum }) => durum === 'tam').map(({ belgeNo }) => belgeNo)).toEqual([
    'E0',
    'E1',
    'E2',
    'E3',
    'E6',
    'E7',
    'E10',
    'E11',
    'E12',
    'E13',
    'E14',
    'E15',
    'E16',
    'E17',
  ]);
});

// The list holds A1 alone, so any other voucher that credits an account under 320 could look like
// a purchase without an invoice.
test('an import that was mostly paid ahead, and the taxes that a broker paid at customs, are no missing invoices', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list('efatura_alis', HEAD, '03.03.2025;A1;1111111111;Işık Gıda A.Ş.;100;120');
  // Each account gets its net amount, a positive one as debit and a negative one as credit. The
  // amounts of a voucher must add up to zero.
  const voucher = (no: string, entries: Readonly<Record<string, number>>): TestEntry[] =>
    Object.entries(entries).map(([account, net]) => [
      '2025-03-03',
      account,
      Math.max(net, 0),
      Math.max(-net, 0),
      no,
    ]);
  // In IM1 an advance covers 210 of 300, which leaves 90 for the supplier abroad. The brokers' 114
  // in IM2 and IM3 is 45 of cost and 69 of VAT. IM4 credits Stahl GmbH with 300 while the VAT of
  // 62 and another 10 are paid from 102. IM5 and A2 have no such trait beyond the missing VAT of
  // IM5.
  ledger(YEAR.baslangic, YEAR.bitis, [
    ...voucher('A1', { '153': 100, '191': 20, '320.01 Işık Gıda A.Ş.': -120 }),
    ...voucher('IM1', { '153': 300, '159': -210, '320.02 Shanghai Textile USD': -90 }),
    ...voucher('IM2', { '153': 45, '191': 69, '320.03 Deniz Gümrük Müşavirliği': -114 }),
    ...voucher('IM3', {
      '153': 345,
      '191': 69,
      '320.02 Shanghai Textile USD': -300,
      '320.03 Deniz Gümrük Müşavirliği': -114,
    }),
    ...voucher('IM4', { '159': 310, '191': 62, '102': -72, '320.05 Stahl GmbH': -300 }),
    ...voucher('IM5', { '153': 80, '320.06 Hangzhou Lida': -80 }),
    ...voucher('A2', { '159': 50, '191': 10, '320.04 Can Yağ': -60 }),
  ]);
  const { satirlar } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId,
    hesapOneki: '320',
    ...YEAR,
  });
  // IM1 to IM4 don't appear at all. IM5 is still listed, but its explanation says that the
  // supplier may be abroad; A2, a purchase with VAT, gets no such hint.
  expect(
    satirlar.map(({ belgeNo, durum, aciklama }) => [belgeNo, durum, /yurt dışında/.test(aciklama)]),
  ).toEqual([
    ['A2', 'yalniz_muavin', false],
    ['IM5', 'yalniz_muavin', true],
    ['A1', 'tam', false],
  ]);
});

// When the reconciliation is saved there is no return to compare with. The one filed afterwards
// declares 1200 against a base of 1500, and that must open the finding by itself, without a new
// save.
test('a return that comes after its list was reconciled is held against the list', async () => {
  const core = await testCore();
  const { books, owner, companyId, list, ledger } = await testInvoices(core);
  const { id: periodId } = books.period(companyId, 2025);
  const { id: dosyaId } = await list('efatura_satis', HEAD, '03.03.2025;7;1111111111;Ece Un;1500;1800');
  ledger(YEAR.baslangic, YEAR.bitis, [['2025-03-03', '120.01 Ece Un', 1800, 0, '7']], periodId);
  const eslestirme = { companyId, dosyaId, hesapOneki: '120', baslangic: '2025-03-01', bitis: '2025-03-31' };
  await owner.call('mutabakat.kaydet', { title: 'Mart', eslestirme });
  core.setNow('2026-12-31T09:00:00.000Z');
  const totals = { matrahMinor: 1200_00 };
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-03',
    status: 'verildi',
    totals,
  });
  expect(books.db.select().from(findings).all()).toMatchObject([{ subType: 'beyan', status: 'acik' }]);
});

// The saved outcome rests on a declared base of 1500, so a return that is saved again matters only
// if that amount changes.
test('a saved reconciliation is outdated by what changes its outcome, not by a return saved again for a note', async () => {
  const core = await testCore();
  const { books, owner, companyId, list, ledger } = await testInvoices(core);
  const { id: periodId } = books.period(companyId, 2025);
  const file = await list('efatura_satis', HEAD, '03.03.2025;7;1111111111;Ece Un;1500;1800');
  ledger(YEAR.baslangic, YEAR.bitis, [['2025-03-03', '120.01 Ece Un', 1800, 0, '7']], periodId);
  const march = { companyId, kind: 'kdv1', periodLabel: '2025-03', status: 'verildi' } as const;
  let filed = await owner.call('beyanname.kaydet', { ...march, totals: { matrahMinor: 1500_00 } });
  const eslestirme = {
    companyId,
    dosyaId: file.id,
    hesapOneki: '120',
    baslangic: '2025-03-01',
    bitis: '2025-03-31',
  };
  const { id } = await owner.call('mutabakat.kaydet', { title: 'Mart', eslestirme });
  core.setNow('2026-12-31T09:00:00.000Z');
  // Asks both ways, by the single record and by the list of records, and checks that the two tell
  // the same before it gives the warnings.
  const told = async () => {
    const { uyarilar } = (await owner.call('mutabakat.kayit', { id })).result;
    const listed = await owner.call('mutabakat.kayitlar', { companyId });
    expect(listed.map(({ outdated }) => outdated)).toEqual([uyarilar[0] ?? null]);
    return uyarilar;
  };
  const noted: string[][] = [];
  // The first round changes nothing but the note, the second raises the base to 1700, and the
  // third takes it back to 1500, after which the warning must be gone again.
  for (const matrahMinor of [1500_00, 1700_00, 1500_00]) {
    // These are the return's id and version, taken from the answer of the last save. The outer id,
    // which told uses, remains that of the saved reconciliation.
    const { id, version } = filed;
    filed = await owner.call('beyanname.kaydet', {
      ...march,
      id,
      version,
      totals: { matrahMinor },
      note: 'Ödendi',
    });
    noted.push(await told());
  }
  expect(noted).toEqual([
    [],
    [expect.stringContaining('beyan edilen matrah 1.500,00 ₺ idi, bugün 1.700,00 ₺')],
    [],
  ]);
  const scheduled = await owner.call('rapor.scheduleSave', {
    name: 'Mektup',
    reportCode: MUTABAKAT_MEKTUP_REPORT_CODE,
    format: 'html',
    schedule: 'haftalik',
    dayOf: 1,
    timeOfDay: '07:00',
    params: { sirket: companyId, karsiTaraf: '1111111111' },
    outputFolder: testFolder(),
    emailTo: [],
  });
  // Run twice: it succeeds while the reconciliation holds, and must fail once its list is archived
  // rather than send a letter with outdated figures.
  const sendLetter = () => owner.call('rapor.scheduleRun', { id: scheduled.id });
  expect(await sendLetter()).toMatchObject({ schedule: { lastResult: 'basarili' } });
  const { version } = file;
  await owner.call('mutabakat.dosyaArsivle', { id: file.id, version, status: 'arsiv', reason: 'Yanlış' });
  expect(await told()).toEqual([expect.stringContaining('liste.csv listesi arşive alındı')]);
  await expect(sendLetter()).rejects.toThrow('listesi arşive alındı');
});

// The list is made from stored e-invoices and not from a file, so an invoice that is stored later
// is not part of it.
test('a saved reconciliation of e-invoices hears of one of its days that was loaded later', async () => {
  const core = await testCore();
  const { owner, companyId, store, ledger } = await testInvoices(core);
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  const { id: dosyaId } = await owner.call('efaturaXml.mutabakatListesi', { companyId, yon: 'alis' });
  ledger(YEAR.baslangic, YEAR.bitis, [['2025-03-10', '320.01 Işık Gıda', 0, 1200, 'A1']]);
  const march = { baslangic: '2025-03-01', bitis: '2025-03-31' };
  const eslestirme = { companyId, dosyaId, hesapOneki: '320', ...march };
  await owner.call('mutabakat.kaydet', { title: 'Mart', eslestirme });
  const outdated = async () => (await owner.call('mutabakat.kayitlar', { companyId }))[0]?.outdated;
  core.setNow('2026-01-20T09:00:00.000Z');
  // A2 is dated 2 April and lies outside the reconciled March, so it leaves the saved result
  // current. A3 falls within March and is named in the warning.
  await store({ no: 'A2', buys: true, date: '2025-04-02', lines: [[70, 20]] });
  expect(await outdated()).toBeNull();
  await store({ no: 'A3', buys: true, lines: [[5000, 20]] });
  expect(await outdated()).toContain('sonradan yüklenen A3 numaralı fatura yok');
});

// The ledger has 170 of sales and 34 of VAT in one sum. E1 brings 100 and 20, A1 70 and 14.
test('e-Fatura and e-Arşiv sales of the same month are held against the accounts together', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id };
  ledger(
    YEAR.baslangic,
    YEAR.bitis,
    [
      ['2025-03-03', '600.01', 0, 170, null],
      ['2025-03-03', '391.01', 0, 34, null],
    ],
    scope.periodId,
  );
  const head = HEAD.replace('Toplam', 'KDV;Toplam');
  const first = await list('efatura_satis', head, '03.03.2025;E1;1111111111;Ece Un;100;20;120');
  // The differences per account; the rows whose key ends in :toplam are left out.
  const ofAccounts = async () =>
    (await owner.call('karsilastirma.sonuc', { ...scope, tur: 'efatura_muavin' })).sonuc?.satirlar.flatMap(
      ({ anahtar, fark }) => (anahtar.endsWith(':toplam') ? [] : Number(fark.value)),
    );
  // With the first list alone, 100 − 170 = −70 and 20 − 34 = −14. The second list, though of
  // another kind, fills exactly this gap.
  expect(await ofAccounts()).toEqual([-70, -14]);
  const second = await list('earsiv_satis', head, '09.03.2025;A1;2222222222;Can Yağ;70;14;84');
  expect(await ofAccounts()).toEqual([0, 0]);

  const open = async () => (await owner.call('bulgu.liste', { companyId })).items.length;
  const archive = async ({ id, version }: typeof first) =>
    owner.call('mutabakat.dosyaArsivle', { id, version, status: 'arsiv', reason: 'Yanlış' });
  // Without the second list the gap is back, and its two rows make one finding. Without either
  // there is nothing to hold against the ledger, so the finding ends instead of growing.
  await archive(second);
  expect(await open()).toBe(1);
  await archive(first);
  expect(await open()).toBe(0);
});

// The ledger has account 120 alone. The lists would need 391 and 600 for the sale and 191 and 320
// for the purchase.
test('an account that the ledger lacks is not held to be zero', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id };
  ledger(YEAR.baslangic, YEAR.bitis, [['2025-03-03', '120.01 Ece Un', 120, 0, 'E1']], scope.periodId);
  await list(
    'efatura_satis',
    HEAD.replace('Toplam', 'KDV;Toplam'),
    '03.03.2025;E1;1111111111;Ece Un;100;20;120',
  );
  await list('efatura_alis', HEAD, '03.03.2025;7;2222222222;Can Yağ;10;12');
  const { sonuc } = await owner.call('karsilastirma.sonuc', { ...scope, tur: 'efatura_muavin' });
  // Sorting compares the rows as text, so the four accounts come in rising order and the matching
  // row last. Each missing account is reported as not comparable, with a note that names it.
  expect(sonuc?.satirlar.map(({ durum, sag }) => [durum, sag.note]).sort()).toEqual([
    ...['191', '320', '391', '600'].map((kod) => [
      'karsilastirilamadi',
      `muavinde ${kod} hesabı yok, karşılaştırılamadı.`,
    ]),
    ['uyumlu', undefined],
  ]);
  // Taken as zero, the missing accounts would each have shown a difference and led to findings.
  expect(books.db.select().from(findings).all()).toEqual([]);
});

// The invoices have a base of 100 + 10 + 200 + 300 + 300 = 910 in March and −50 in April.
test('the declared base needs every month, and only a filed one gives a finding', async () => {
  const { books, owner, companyId, request } = await sales();
  const file = (periodLabel: string, matrahMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals: { matrahMinor },
    });
  // Gives the status and value of the gap to the declared base, and how many findings there are in
  // all. The one present from the start comes from the differences with the ledger.
  const saved = async () => {
    const { fark } = (await owner.call('mutabakat.kaydet', { title: 'Mart', eslestirme: request })).result
      .beyan;
    return [fark.status, fark.value, books.db.select().from(findings).all().length];
  };
  await file('2025-03', 900_00);
  // March is filed and April has nothing yet, so no gap is given, although March alone would yield
  // one.
  expect(await saved()).toEqual(['eksik', null, 1]);
  const estimate = {
    companyId,
    periodId: null,
    kind: 'kdv1',
    periodLabel: '2025-04',
    periodEnd: '2025-04-30',
  } as const;
  saveDerivedDeclaration(
    books.repo,
    {
      ...estimate,
      totalsJson: '{"matrahMinor":300}',
      sourceLabel: null,
      detailJson: null,
      derivedFromJson: null,
    },
    '',
  );
  // March leaves 910 − 900 = 10. April's negative base counts as 0, and the estimate of 300 kuruş
  // is 3, so the gap is 10 − 3 = 7. Being estimated, it adds no finding.
  expect(await saved()).toEqual(['tahmini', '7', 1]);
  await file('2025-04', 0);
  // April is now filed with 0, which leaves 10 + 0 = 10. The gap is final and brings the second
  // finding.
  expect(await saved()).toEqual(['kesin', '10', 2]);
});

// The estimate of 4100 is the taxed 100 and the exported 4000 together. Held against the taxed
// invoice alone it would show a gap of 4000 that doesn't exist.
test('an estimated base, which holds exports, is no difference from the taxed invoices', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    'Tarih;Fatura No;Unvan;Fatura Tipi;Senaryo;Matrah;KDV;Toplam',
    '10.03.2025;A1;Işık Gıda;SATIS;TICARIFATURA;100;20;120',
    '12.03.2025;X1;Acme Ltd;ISTISNA;IHRACAT;4000;0;4000',
  );
  const month = { baslangic: '2025-03-01', bitis: '2025-03-31' };
  ledger('2025-03-01', '2025-03-31', [['2025-03-31', '120.01 IŞIK GIDA', 120, 0, 'A1']]);
  const totals = { totalsJson: '{"matrahMinor":410000}', detailJson: null, derivedFromJson: null };
  const period = { companyId, periodId: null, periodLabel: '2025-03', periodEnd: month.bitis } as const;
  saveDerivedDeclaration(books.repo, { ...period, kind: 'kdv1', sourceLabel: null, ...totals }, '');
  const { beyan } = await owner.call('mutabakat.eslestir', {
    companyId,
    dosyaId,
    hesapOneki: '120',
    ...month,
  });
  // The estimated base is still shown, but neither the whole nor its month gets a difference.
  expect(beyan).toMatchObject({
    beyanMatrah: { value: '4100' },
    fark: { value: null },
    aylar: [{ farkMinor: null }],
  });
});

// The quarter's invoices have a base of 100 + 200 = 300 against the declared 290.
test('a quarterly return is held against the list of its whole quarter, and against no part of it', async () => {
  const { owner, companyId, list, ledger } = await testInvoices(await testCore());
  const { id: dosyaId } = await list(
    'efatura_satis',
    HEAD,
    '03.01.2025;E1;1111111111;Ece Un;100;120',
    '03.03.2025;E2;1111111111;Ece Un;200;240',
  );
  const muavinBatchId = ledger(YEAR.baslangic, YEAR.bitis, [['2025-01-03', '120.01 Ece Un', 120, 0, 'E1']]);
  const quarter = { companyId, kind: 'kdv1', periodLabel: '2025-Q1', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...quarter, totals: { matrahMinor: 290_00 } });
  const gapUntil = async (bitis: string) => {
    // The end day must follow the spread of YEAR, or the year's own end would overwrite it.
    const eslestirme = { companyId, dosyaId, muavinBatchId, hesapOneki: '120', ...YEAR, bitis };
    return (await owner.call('mutabakat.kaydet', { title: bitis, eslestirme })).result.beyan.fark.value;
  };
  // Up to 31 March the gap is 300 − 290 = 10. Up to 28 February the days cover just a part of the
  // quarter, for which the return gives no figure, so there is no gap.
  expect([await gapUntil('2025-03-31'), await gapUntil('2025-02-28')]).toEqual(['10', null]);
});

// Of the differences in the shared data, A-2 belongs to Işık Gıda and A4 to Bora Yapı, whose tax
// number is 2222222222.
test('the report lists all differences, a letter only those of its reader', async () => {
  const { owner, companyId: sirket, request } = await sales();
  await owner.call('mutabakat.kaydet', { title: 'Mart', eslestirme: request });
  // The s flag lets the dots cross line breaks, so the pattern checks that A-2 comes before A4
  // anywhere in the text.
  expect(await reportText(owner, MUTABAKAT_REPORT_CODE, { sirket })).toMatch(
    /1 fatura muavinde bulunamadı.*A-2.*A4/s,
  );
  const letter = await reportText(owner, MUTABAKAT_MEKTUP_REPORT_CODE, { sirket, karsiTaraf: '2222222222' });
  expect(letter).toContain('A4');
  // A letter goes to the counterparty, so it must not name another firm or its documents, nor hold
  // the section Ne oluyor.
  expect(letter).not.toMatch(/A-2|Işık|Ne oluyor/);
});
