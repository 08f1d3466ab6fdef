/*
 * Checks two comparisons from end to end: ledger against filed tax returns (beyan_muavin) and
 * ledger against lists of invoices (efatura_muavin). Each test sets up its own core, books entries
 * with ledger, then files returns or imports lists, and calls karsilastirma.calistir before it
 * reads karsilastirma.sonuc. The result is read after a run, so a test that changes a return runs
 * the comparison again. Ledger entries and invoice rows are in lira, the totals of returns in
 * hundredths of it. Many cases are bookings that look wrong but are right, so the tests guard
 * against false alarms as much as against differences that go untold.
 */
import { expect, test } from 'vitest';
import { findings } from '../db/schema/index.ts';
import { testCore } from '../testing/test-core.ts';
import { type TestEntry, testInvoices } from '../testing/test-invoices.ts';

/**
 * A row must have these eight fields in this order. CUSTOMER and SUPPLIER fill two of them at
 * once, VKN and Unvan.
 */
const HEAD = 'Tarih;Fatura No;VKN;Unvan;Fatura Tipi;Matrah;KDV;Toplam';
const CUSTOMER = '1111111111;Ece Un';
const SUPPLIER = '2222222222;Can Yağ';

/**
 * With exports, an import, an accountant's receipt, an insurer's policy, VAT carried on and moved to 191, some asked back, a delivery
 * for export, returns both ways, also of a withheld sale, withheld tax, of research wages booked without what is
 * waived, a car sold, VAT that can't be deducted, receipts, retail sales, invoices paid at once, in advance or booked
 * in the next month, and an account closed at the month's end.
 */
const BOOKS: readonly TestEntry[] = [
  ['2025-01-01', '190 Devreden KDV', 300, 0, null, 'Açılış fişi'],
  ['2025-01-01', '190.02 İade Edilecek KDV', 70, 0, null, 'Açılış fişi'],
  ['2025-01-01', '500 Sermaye', 0, 370, null, 'Açılış fişi'],
  ['2025-01-05', '120.01 Ece Un', 12_000, 0, 'S1'],
  ['2025-01-05', '600.01 Satışlar', 0, 10_000, 'S1'],
  ['2025-01-05', '391.01 KDV', 0, 2000, 'S1'],
  ['2025-01-06', '120.01 Ece Un', 55_000, 0, 'S2'],
  ['2025-01-06', '600.01 Satışlar', 0, 50_000, 'S2'],
  ['2025-01-06', '391.01 KDV', 0, 5000, 'S2'],
  ['2025-01-20', '120.01 Ece Un', 1200, 0, 'S3'],
  ['2025-01-20', '600.02 Satışlar', 0, 1000, 'S3'],
  ['2025-01-20', '391.01 KDV', 0, 200, 'S3'],
  ['2025-01-20', '120.02 John Doe', 30_000, 0, 'X1'],
  ['2025-01-20', '601.01 Yurt Dışı Satışlar', 0, 30_000, 'X1'],
  ['2025-01-07', '153 Mallar', 100_000, 0, 'A1'],
  ['2025-01-07', '191.01 KDV', 20_000, 0, 'A1'],
  ['2025-01-07', '320.01 Can Yağ', 0, 120_000, 'A1'],
  ['2025-01-08', '153 Mallar', 42_400, 0, 'INV-7'],
  ['2025-01-08', '320.50 Müller GmbH EUR', 0, 40_000, 'INV-7'],
  ['2025-01-08', '102 KKDF ödemesi', 0, 2400, 'INV-7'],
  ['2025-01-21', '770 Giderler', 1000, 0, 'A2'],
  ['2025-01-21', '191.01 KDV', 140, 0, 'A2'],
  ['2025-01-21', '689 KKEG', 60, 0, 'A2'],
  ['2025-01-21', '100 Kasa', 0, 1200, 'A2'],
  ['2025-01-21', '770 Sigorta', 900, 0, 'A3'],
  ['2025-01-21', '102 Banka', 0, 900, 'A3'],
  ['2025-01-21', '770 Giderler', 50, 0, 'FİŞ 12'],
  ['2025-01-21', '191.01 KDV', 10, 0, 'FİŞ 12'],
  ['2025-01-21', '100 Kasa', 0, 60, 'FİŞ 12'],
  ['2025-01-21', '100 Kasa', 240, 0, 'Z 7'],
  ['2025-01-21', '600.01 Satışlar', 0, 200, 'Z 7'],
  ['2025-01-21', '391.01 KDV', 0, 40, 'Z 7'],
  ['2025-01-22', '610 İadeler', 4000, 0, 'M1'],
  ['2025-01-22', '191.02 İade KDV', 400, 0, 'M1'],
  ['2025-01-22', '120.01 Ece Un', 0, 4400, 'M1'],
  ['2025-01-23', '320.01 Can Yağ', 2400, 0, 'S4'],
  ['2025-01-23', '153 Mallar', 0, 2000, 'S4'],
  ['2025-01-23', '391.02 İade KDV', 0, 400, 'S4'],
  ['2025-01-24', '120.01 Ece Un', 700, 0, 'S5'],
  ['2025-01-24', '340 Avanslar', 500, 0, 'S5'],
  ['2025-01-24', '254 Taşıtlar', 0, 1000, 'S5'],
  ['2025-01-24', '391.01 KDV', 0, 200, 'S5'],
  ['2025-01-25', '120.01 Ece Un', 500, 0, 'S6'],
  ['2025-01-25', '600.03 İhraç Kayıtlı', 0, 500, 'S6'],
  ['2025-01-25', '192 Diğer KDV', 100, 0, 'S6'],
  ['2025-01-25', '392 Diğer KDV', 0, 100, 'S6'],
  ['2025-01-27', '180 Gelecek Aylara Ait Giderler', 600, 0, 'P1'],
  ['2025-01-27', '320.03 Güven Sigorta A.Ş.', 0, 600, 'P1'],
  ['2025-01-28', '770 Mali Müşavirlik', 100, 0, 'SMM1'],
  ['2025-01-28', '191.01 KDV', 20, 0, 'SMM1'],
  ['2025-01-28', '360.03 Serbest meslek stopajı', 0, 20, 'SMM1'],
  ['2025-01-28', '320.02 Ayla Su', 0, 100, 'SMM1'],
  ['2025-01-31', '360.01 Ücret gelir vergisi', 0, 1500],
  ['2025-01-31', '360.02 Damga vergisi', 0, 50],
  ['2025-01-31', '391.01 KDV', 7400, 0],
  ['2025-01-31', '391.02 İade KDV', 400, 0],
  ['2025-01-31', '191.01 KDV', 0, 20_220],
  ['2025-01-31', '191.02 İade KDV', 0, 400],
  ['2025-01-31', '190 Devreden KDV', 12_820, 0],
  ['2025-02-01', '191.03 Devreden', 12_930, 0],
  ['2025-02-01', '190 Devreden KDV', 0, 12_930],
  ['2025-02-03', '191.01 KDV', 100, 0, 'A9'],
  ['2025-02-03', '320.01 Can Yağ', 0, 600, 'A9'],
  ['2025-02-28', '360.01 Ücret gelir vergisi', 0, 180],
];

// Runs both comparisons over the same two months of BOOKS. The returns and lists below are worked
// out by hand from these entries, so a changed entry needs its figures changed there as well.
test('correct books differ from neither their returns nor the lists of their invoices', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id };
  ledger('2025-01-01', '2025-02-28', BOOKS, scope.periodId);
  const file = (kind: 'kdv1' | 'muhtasar', periodLabel: string, totals: Record<string, number>) =>
    owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals });
  // Base: 10,000 + 50,000 + 1000 + 200 + 1000 + 500 = 62,700, without the export X1 and the
  // purchase return S4. Calculated VAT: 7440 on 391.01, 400 on 391.02 and 100 on 392 make 7940.
  // Deductible: 20,170 on 191.01, 400 on 191.02 and the 300 carried in on 190 make 20,870, without
  // the 70 on 190.02. What is carried on is 20,870 − 7940 = 12,930.
  await file('kdv1', '2025-01', {
    matrahMinor: 62_700_00,
    hesaplananMinor: 7940_00,
    indirilecekMinor: 20_870_00,
    devredenMinor: 12_930_00,
  });
  // February takes over January's 12,930 and adds the 100 of A9, which gives 13,030. Nothing was
  // sold, so the same sum is carried on.
  await file('kdv1', '2025-02', { indirilecekMinor: 13_030_00, devredenMinor: 13_030_00 });
  // 1500 withheld from wages and 20 from the accountant's receipt. The 50 of stamp duty on 360.02
  // stays out.
  await file('muhtasar', '2025-01', { toplamMinor: 1520_00 });
  // The ledger holds just the 180 that is payable, while the return's total is 900. The comparison
  // must not take the waived 720 for a difference.
  await file('muhtasar', '2025-02', { toplamMinor: 900_00, odenecekMinor: 180_00 });

  const early = [`05.01.2025;S1;${CUSTOMER};SATIS;10000;2000;12000`];
  // S1 and S2 come again in the next list, so their VAT would count twice if imports were simply
  // added up. İPTAL1 stands in this list and not in the next, which covers the same days.
  await list(
    'efatura_satis',
    HEAD,
    ...early,
    `06.01.2025;İPTAL1;${CUSTOMER};SATIS;1;1;2`,
    `06.01.2025;S2;${CUSTOMER};TEVKIFAT;50000;10000;55000`,
  );
  // S4 is a purchase sent back, so it stands among the sales although the ledger books it against
  // a supplier. S5 is the car, booked on 254 and not on 600.
  await list(
    'efatura_satis',
    HEAD,
    ...early,
    `06.01.2025;S2;${CUSTOMER};TEVKIFAT;50000;10000;55000`,
    `23.01.2025;S4;${SUPPLIER};IADE;2000;400;2400`,
    '20.01.2025;X1;3333333333;John Doe;ISTISNA;30000;0;30000',
    `24.01.2025;S5;${CUSTOMER};SATIS;1000;200;1200`,
    `25.01.2025;S6;${CUSTOMER};IHRACKAYITLI;500;0;500`,
  );
  await list('earsiv_satis', HEAD, `20.01.2025;S3;${CUSTOMER};SATIS;1000;200;1200`);
  // M1 is the mirror case, a customer's return among the purchases. Half of its VAT is withheld:
  // 800 in the list, 400 on 191.02, and a total of 4400.
  await list(
    'efatura_alis',
    HEAD,
    `07.01.2025;A1;${SUPPLIER};SATIS;100000;20000;120000`,
    `22.01.2025;M1;${CUSTOMER};TEVKIFATIADE;4000;800;4400`,
  );
  // A2 has 200 of VAT in the list but 140 on 191.01, the other 60 being a cost on 689. A9 is dated
  // 30 January and booked on 3 February.
  await list(
    'efatura_alis',
    HEAD,
    `21.01.2025;A2;${SUPPLIER};SATIS;1000;200;1200`,
    `21.01.2025;A3;${SUPPLIER};ISTISNA;900;0;900`,
    `30.01.2025;A9;${SUPPLIER};SATIS;500;100;600`,
  );

  // After the type come the reasons that the comparison is expected to give for rows it can't
  // decide. One reason stands for one such row, so the number of reasons matters too.
  for (const [tur, ...untold] of [
    ['beyan_muavin', '600 dışındaki hesaplara'],
    ['efatura_muavin', 'listede olmayan belgeler', 'indirilemediği için', '600 dışındaki hesaplara'],
  ] as const) {
    await owner.call('karsilastirma.calistir', { ...scope, tur });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { ...scope, tur });
    const others = sonuc?.satirlar.filter(({ durum }) => durum !== 'uyumlu') ?? [];
    // Fails on a 'fark' row as well as on one undecided row too many or too few.
    expect(others.map(({ durum }) => durum)).toEqual(untold.map(() => 'karsilastirilamadi'));
    for (const reason of untold) expect(others.map(({ neden }) => neden).join()).toContain(reason);
    // Keeps the test from passing on a result that holds hardly more than the undecided rows.
    expect(sonuc?.satirlar.length).toBeGreaterThan(4);
  }
  // Both comparisons have run by now, and neither may leave an open finding. Titles and
  // descriptions are selected so that a failure shows what was reported.
  expect(
    books.db
      .select()
      .from(findings)
      .all()
      .flatMap(({ status, title, description }) => (status === 'acik' ? [[title, description]] : [])),
  ).toEqual([]);
});

/**
 * Has no date or document number; the tests add these, which lets the same lines stand in one
 * voucher or in several.
 */
type Line = readonly [account: string, debit: number, credit: number];
/**
 * By themselves these lines give 2000 of calculated VAT, 1000 of deductible VAT and 800 of
 * withheld tax. The cases below start from these three figures.
 */
const SOLD_AND_BOUGHT: readonly Line[] = [
  ['600 Satışlar', 0, 10_000],
  ['391.20 KDV', 0, 2000],
  ['153 Mallar', 5000, 0],
  ['191.20 KDV', 1000, 0],
  ['360.02 Ücret gelir vergisi', 0, 800],
  ['120 Alıcılar', 7800, 0],
];

// The three numbers are what correct returns hold: calculated VAT, deductible VAT, withheld tax.
// Fuel VAT turned into a cost lowers the deductible part, 1000 − 60 = 940. The discount's 100 on
// the debit of 391.20 leaves the 2000 alone and raises the deductible part to 1100. Moves between
// accounts of one group change nothing, and the tax given back to staff leaves 800 − 300 = 500.
test.each<[string, readonly Line[], number, number, number]>([
  [
    'VAT of a car’s fuel that became a cost',
    [
      ['689 KKEG', 60, 0],
      ['191.20 KDV', 0, 60],
    ],
    2000,
    940,
    800,
  ],
  [
    'a customer’s discount that is a cost',
    [
      ['760 Ciro primi', 500, 0],
      ['391.20 KDV', 100, 0],
      ['120 Alıcılar', 0, 600],
    ],
    2000,
    1100,
    800,
  ],
  [
    'VAT on one account for all rates',
    [
      ['191.99 Toplam', 1000, 0],
      ['191.20 KDV', 0, 1000],
    ],
    2000,
    1000,
    800,
  ],
  [
    'withheld tax on the account from which it is paid',
    [
      ['360.02 Ücret gelir vergisi', 800, 0],
      ['360.99 Ödenecek muhtasar', 0, 800],
    ],
    2000,
    1000,
    800,
  ],
  [
    'the minimum wage’s tax that the staff got back',
    [
      ['360.02 Ücret gelir vergisi', 300, 0],
      ['335 Personel', 0, 300],
    ],
    2000,
    1000,
    500,
  ],
])('the returns of a month hold %s', async (_what, lines, reckoned, deducted, withheld) => {
  const { books, owner, companyId, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'beyan_muavin' } as const;
  // The basic lines and the case's own get different days and numbers, so a correction isn't part
  // of the document it corrects.
  const entries = [
    ...SOLD_AND_BOUGHT.map(([...line]): TestEntry => ['2025-01-10', ...line, 'S1']),
    ...lines.map(([...line]): TestEntry => ['2025-01-31', ...line, 'M1']),
  ];
  ledger('2025-01-01', '2025-01-31', entries, scope.periodId);
  // Files both returns, runs the comparison and gives the keys of the rows that differ. The shift
  // goes to the deductible VAT and the withheld tax, while the calculated VAT stays as it is.
  const differences = async (more: number) => {
    for (const [kind, totals] of [
      ['kdv1', { hesaplananMinor: reckoned * 100, indirilecekMinor: (deducted + more) * 100 }],
      ['muhtasar', { toplamMinor: (withheld + more) * 100 }],
    ] as const)
      await owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel: '2025-01',
        status: 'verildi',
        totals,
      });
    await owner.call('karsilastirma.calistir', scope);
    const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
    return sonuc?.satirlar.flatMap(({ durum, anahtar }) => (durum === 'fark' ? anahtar : []));
  };
  // Correct returns must give no difference. An absent result would be undefined and fail here
  // too.
  expect(await differences(0)).toEqual([]);
  // The counter-check: with 200 lira too little, the fuel case files 740 instead of 940 and this
  // must be told. Without it, a comparison that explains everything away would pass. toContain
  // leaves room for the withheld tax, which is shifted as well.
  expect(await differences(-200)).toContain('kdv1:2025-01:indirilecekMinor');
});

// Given are the calculated and the deductible VAT in the return, then the expected differences,
// return minus ledger. The ledger holds 2000 and 1000. Filing 1500 and 0 gives −500 and −1000;
// filing 0 and 1000 gives −2000 and 0. In both cases the wider gap stands first.
test.each([
  ['a part of both sides', 1500, 0, ['-1000', '-500']],
  ['all that it netted', 0, 1000, ['-2000', '0']],
])(
  'a month in one voucher that nets its VAT, too, tells what its return has wrong: %s',
  async (_, sold, bought, told) => {
    const { books, owner, companyId, ledger } = await testInvoices(await testCore());
    const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'beyan_muavin' } as const;
    // Brings both VAT accounts to zero and puts the remaining 1000 on 360.01. The month's balances
    // thus show no VAT, and the amounts have to be found in the movements.
    const netting: readonly Line[] = [
      ['391.20 KDV', 2000, 0],
      ['191.20 KDV', 0, 1000],
      ['360.01 Ödenecek KDV', 0, 1000],
      ['770 Ücretler', 10_000, 0],
      ['335 Personel', 0, 10_000],
    ];
    // One day and one number for all lines, so neither can tell the sale and the purchase from the
    // netting.
    const entries = [...SOLD_AND_BOUGHT, ...netting].map(
      ([...line]): TestEntry => ['2025-01-31', ...line, '1'],
    );
    ledger('2025-01-01', '2025-01-31', entries, scope.periodId);
    const totals = { hesaplananMinor: sold * 100, indirilecekMinor: bought * 100 };
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-01', status: 'verildi', totals } as const;
    await owner.call('beyanname.kaydet', filed);
    await owner.call('karsilastirma.calistir', scope);
    const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
    expect(sonuc?.satirlar.map(({ fark }) => fark.value)).toEqual(told);
  },
);

// Each case gives the account that takes the reversal, the document number that the three later
// bookings share, and the text on the reversal. With 'S1' they even share the number of the large
// first sale.
test.each<[string, string, string, string]>([
  ['cancelled and invoiced anew under its number', '600 Satışlar', 'S2', ''],
  ['cancelled, as its text says, and invoiced anew', '600 Satışlar', 'S2', 'Fatura iptali'],
  ['returned in a voucher that holds the whole month', '610 Satıştan iadeler', 'S1', ''],
])(
  'VAT that was taken off once isn’t missing twice in a return: a sale was %s',
  async (_how, account, no, text) => {
    const { books, owner, companyId, ledger } = await testInvoices(await testCore());
    const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'beyan_muavin' } as const;
    // A negative net turns the whole entry round. sold(5000, 'S2') debits the customer 6000 and
    // credits 5000 and 1000; sold(-5000, 'S2') does the opposite, with the net amount on the
    // account given as the third argument.
    const sold = (net: number, number: string, of = '600 Satışlar'): TestEntry[] => {
      const lines = { '120.01 Ece Un': net * 1.2, [of]: -net, '391.20 KDV': -net / 5 };
      // Just the reversal carries the text, so the sales before and after it don't look cancelled.
      const called = net < 0 ? text : '';
      return Object.entries(lines).map(([code, lira]) =>
        lira > 0
          ? ['2025-01-31', code, lira, 0, number, called]
          : ['2025-01-31', code, 0, -lira, number, called],
      );
    };
    // VAT of 20,000 + 1000 − 1000 + 1000 comes to 21,000. The reversal takes off one booking of
    // the 5000 sale, and the other still counts.
    const entries = [
      ...sold(100_000, 'S1'),
      ...sold(5000, no),
      ...sold(-5000, no, account),
      ...sold(5000, no),
    ];
    ledger('2025-01-01', '2025-01-31', entries, scope.periodId);
    // Files the month with the given VAT and gives the state of its calculated VAT row alone,
    // found by the end of its key.
    const stateOf = async (vat: number) => {
      const totals = { hesaplananMinor: vat * 100 };
      const filed = { companyId, kind: 'kdv1', periodLabel: '2025-01', status: 'verildi', totals } as const;
      await owner.call('beyanname.kaydet', filed);
      await owner.call('karsilastirma.calistir', scope);
      const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
      return sonuc?.satirlar.find(({ anahtar }) => anahtar.endsWith('hesaplananMinor'))?.durum;
    };
    // The awaits in the array run one after the other. That order matters, as both calls file a
    // return for the same month: 21,000 agrees with the ledger, 20,000 lacks the VAT of the sale
    // invoiced anew.
    expect([await stateOf(21_000), await stateOf(20_000)]).toEqual(['uyumlu', 'fark']);
  },
);

test('invoices of months that the ledger lacks are no difference', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // ISO dates compare correctly as text, so '2025-01-20' sorts before '2025-02'. What remains are
  // the three lines of S3.
  const january = BOOKS.filter(([date, , , , documentNo]) => date < '2025-02' && documentNo === 'S3');
  ledger('2025-01-01', '2025-01-31', january, scope.periodId);
  // S5 falls in February, beyond the range given to ledger, so there is nothing it could be held
  // against.
  const invoices = [
    `20.01.2025;S3;${CUSTOMER};SATIS;1000;200;1200`,
    `20.02.2025;S5;${CUSTOMER};SATIS;5000;1000;6000`,
  ];
  await list('efatura_satis', HEAD, ...invoices);
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // The left side holds VAT, net and total of S3 alone. Had S5 been counted, the values would be
  // 1200, 6000 and 7200.
  expect(sonuc?.satirlar.map(({ durum, sol }) => [durum, sol.value])).toEqual([
    ['uyumlu', '200'],
    ['uyumlu', '1000'],
    ['uyumlu', '1200'],
  ]);
  expect(books.db.select().from(findings).all()).toEqual([]);
});

test('stamp duty on the account of withheld tax proves no difference', async () => {
  const { books, owner, companyId, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'beyan_muavin' } as const;
  const months = ['2025-01', '2025-02'];
  // Tax and stamp duty share one account here, and nothing in an entry tells how the 1550 is
  // split.
  const entries = months.map((month): TestEntry => [`${month}-28`, '360.01 Muhtasar', 0, 1550]);
  ledger('2025-01-01', '2025-02-28', entries, scope.periodId);
  // January is filed with 1500 and February with 1600, so the ledger lies 50 above the first
  // return and 50 below the second.
  for (const [index, periodLabel] of months.entries())
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'muhtasar',
      periodLabel,
      status: 'verildi',
      totals: { toplamMinor: 1500_00 + index * 100_00 },
    });
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // Stamp duty can explain a ledger that holds more than the return, so January stays undecided.
  // It can't explain one that holds less, so February is a difference.
  expect(sonuc?.satirlar.map(({ anahtar, durum }) => [anahtar.split(':')[1], durum])).toEqual([
    ['2025-02', 'fark'],
    ['2025-01', 'karsilastirilamadi'],
  ]);
});

const openFindings = (books: Awaited<ReturnType<typeof testInvoices>>['books']) =>
  books.db
    .select()
    .from(findings)
    .all()
    .flatMap(({ status, title, description }) => (status === 'acik' ? [`${title} ${description}`] : []));

/**
 * The customer is debited with the net amount alone. Charged VAT needs its own line on 120.01
 * among the entries in vat, as the taxed sale in besideSale shows.
 */
const sale = (day: string, no: string, lira: number, vat: readonly TestEntry[]): readonly TestEntry[] => [
  [day, '120.01 Ece Un', lira, 0, no],
  [day, '600.01 Satışlar', 0, lira, no],
  ...vat,
];

/** How January's list of sales agrees with books that hold a taxed sale and something else. */
async function besideSale(booked: readonly TestEntry[], invoice: string) {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // Customer lines of 1000 and 200 make up the 1200 of the listed invoice. This sale agrees with
  // the list by itself, so a difference comes from what is booked beside it.
  const taxed = sale('2025-01-05', 'S1', 1000, [
    ['2025-01-05', '120.01 Ece Un', 200, 0, 'S1'],
    ['2025-01-05', '391.01 KDV', 0, 200, 'S1'],
  ]);
  ledger('2025-01-01', '2025-01-31', [...taxed, ...booked], scope.periodId);
  await list('efatura_satis', HEAD, `05.01.2025;S1;${CUSTOMER};SATIS;1000;200;1200`, invoice);
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  return (sonuc?.satirlar ?? []).map(({ durum }) => durum);
}

test.each([
  [
    'with the other VAT',
    [
      ['2025-01-25', '192 Diğer KDV', 180, 0, 'K1'],
      ['2025-01-25', '391.01 KDV', 0, 180, 'K1'],
    ],
  ],
  [
    'on 392',
    [
      ['2025-01-25', '192 Diğer KDV', 180, 0, 'K1'],
      ['2025-01-25', '392 Diğer KDV', 0, 180, 'K1'],
    ],
  ],
  ['not at all', []],
] as const)('VAT that an exporter isn’t charged may be booked %s', async (_where, vat) => {
  const booked = sale('2025-01-25', 'K1', 900, vat);
  // The invoice names 180 of VAT, yet its total stays 900, because this VAT isn't collected from
  // the customer.
  const invoice = `25.01.2025;K1;${CUSTOMER};IHRACKAYITLI;900;180;900`;
  // The ways of booking put 180 on 391, on 392 or on neither, so VAT, net and total have to agree
  // however much of it the ledger shows.
  expect(await besideSale(booked, invoice)).toEqual(['uyumlu', 'uyumlu', 'uyumlu']);
});

// Says which account the 100 of VAT is taken off and whether a difference is expected. On 191 it
// is still visible as VAT; on 770 it is booked as a lower cost, and the VAT in the list has no
// counterpart.
test.each([
  ['191', false],
  ['770', true],
])(
  'VAT of a purchase that went back, taken off %s, differs from the list of sales: %s',
  async (on, isTold) => {
    const returned: TestEntry[] = [
      ['2025-01-25', '320.01 Can Yağ', 600, 0, 'S2'],
      ['2025-01-25', '153 Mallar', 0, 500, 'S2'],
      ['2025-01-25', `${on} KDV`, 0, 100, 'S2'],
    ];
    const found = await besideSale(returned, `25.01.2025;S2;${SUPPLIER};IADE;500;100;600`);
    expect(found.includes('fark')).toBe(isTold);
  },
);

// The second case adds an invoice A2 that isn't booked, and its VAT of 200 is the one difference
// to be told.
test.each([
  ['are all in the list', [], []],
  ['lack one of the list', [`12.01.2025;A2;${SUPPLIER};SATIS;1000;200;1200`], ['200']],
])('purchases that are paid at once, beside a receipt that no list holds, %s', async (_how, more, told) => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // The bank pays net plus VAT less what is withheld: 16,800 for A1, and 9000 + 1800 − 1800 = 9000
  // for SMM1. No supplier account is involved, so the purchase has to be recognised without one.
  const paid = (no: string, lira: number, vat: number, withheld: number): TestEntry[] => [
    ['2025-01-10', '770 Giderler', lira, 0, no],
    ['2025-01-10', '191 KDV', vat, 0, no],
    ['2025-01-10', '360.06 Serbest meslek stopajı', 0, withheld, no],
    ['2025-01-10', '102 Banka', 0, lira + vat - withheld, no],
  ];
  // Account 191 holds 4600, the list 2800 or, with A2, 3000. The 1800 of the receipt must neither
  // count as a difference nor hide the 200 of A2.
  const entries = [...paid('A1', 14_000, 2800, 0), ...paid('SMM1', 9000, 1800, 1800)];
  ledger('2025-01-01', '2025-01-31', entries, scope.periodId);
  await list('efatura_alis', HEAD, `10.01.2025;A1;${SUPPLIER};SATIS;14000;2800;16800`, ...more);
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // Number turns a null difference into 0, so rows that couldn't be compared drop out together
  // with those that agree.
  expect(sonuc?.satirlar.flatMap(({ fark }) => (Number(fark.value) ? fark.value : []))).toEqual(told);
});

// The day is that of the fuel invoice, while its booking stands on the 10th. Dated the 11th, it
// finds no booking on its day and is reported with its total and its VAT.
test.each([
  ['on its day', '10', []],
  ['not at all', '11', ['1200', '200']],
])('fuel paid by card, in a ledger without the invoices’ numbers, is booked %s', async (_when, day, told) => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // Multiplying by 6 before dividing by 5 keeps the gross amount a whole number, where a factor of
  // 1.2 could leave a rounding error.
  const bought = (no: string, lira: number, from: string): TestEntry[] => [
    ['2025-01-10', '770 Giderler', lira, 0, no],
    ['2025-01-10', '191 KDV', lira / 5, 0, no],
    ['2025-01-10', from, 0, (lira * 6) / 5, no],
  ];
  // The numbers '1' and '2' match no invoice, so A1 and F1 must be found by other marks such as
  // day and amount. The fuel is paid from the bank and names no supplier.
  const entries = [...bought('1', 5000, '320.01 Can Yağ'), ...bought('2', 1000, '102 Banka')];
  ledger('2025-01-01', '2025-01-31', entries, scope.periodId);
  await list(
    'efatura_alis',
    HEAD,
    `10.01.2025;A1;${SUPPLIER};SATIS;5000;1000;6000`,
    `${day}.01.2025;F1;3333333333;Petrol;SATIS;1000;200;1200`,
  );
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  expect(sonuc?.satirlar.flatMap(({ fark }) => (Number(fark.value) ? fark.value : []))).toEqual(told);
});

test('repayments and revaluations are no invoices, and a wrong one is reported with its own amount alone', async () => {
  const { books, owner, companyId, list, ledger } = await testInvoices(await testCore());
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'efatura_muavin' } as const;
  // D1, KUR and İADE move customer or supplier accounts without being invoices: a repayment, a
  // revaluation and money that came back. Z 7 holds retail sales large enough to swallow the
  // unbooked S2, and GB1 is import VAT that no list holds.
  ledger(
    '2025-01-01',
    '2025-01-31',
    [
      ['2025-01-05', '120.01 Ece Un', 1200, 0, 'S1'],
      ['2025-01-05', '600.01 Satışlar', 0, 1000, 'S1'],
      ['2025-01-05', '391.01 KDV', 0, 200, 'S1'],
      ['2025-01-21', '100 Kasa', 600_000, 0, 'Z 7'],
      ['2025-01-21', '600.01 Satışlar', 0, 500_000, 'Z 7'],
      ['2025-01-21', '391.01 KDV', 0, 100_000, 'Z 7'],
      ['2025-01-22', '120.01 Ece Un', 9000, 0, 'D1'],
      ['2025-01-22', '770 Masraf', 10, 0, 'D1'],
      ['2025-01-22', '102 Banka', 0, 9010, 'D1'],
      ['2025-01-31', '120.02 John Doe', 750, 0, 'KUR'],
      ['2025-01-31', '646 Kambiyo Kârı', 0, 750, 'KUR'],
      ['2025-01-07', '153 Mallar', 70_270, 0, 'A1'],
      ['2025-01-07', '191.01 KDV', 14_000, 0, 'A1'],
      ['2025-01-07', '320.01 Can Yağ', 0, 84_270, 'A1'],
      ['2025-01-08', '191.01 İthalat KDV', 120_000, 0, 'GB1'],
      ['2025-01-08', '102 Banka', 0, 120_000, 'GB1'],
      ['2025-01-09', '102 Banka', 4990, 0, 'İADE'],
      ['2025-01-09', '780 Masraf', 10, 0, 'İADE'],
      ['2025-01-09', '320.01 Can Yağ', 0, 5000, 'İADE'],
    ],
    scope.periodId,
  );
  await list(
    'efatura_satis',
    HEAD,
    `05.01.2025;S1;${CUSTOMER};SATIS;1000;200;1200`,
    `20.01.2025;S2;${CUSTOMER};SATIS;212500;42500;255000`,
  );
  // A1 is listed with 84,000 and booked with 84,270. Its VAT agrees, so the 270 lies in the net
  // amount alone.
  await list('efatura_alis', HEAD, `07.01.2025;A1;${SUPPLIER};SATIS;70000;14000;84000`);
  await owner.call('karsilastirma.calistir', scope);
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // The keys join the last word but one of the label to the last part of the row's key, which
  // keeps the expectation readable without the full labels.
  expect(
    Object.fromEntries(
      (sonuc?.satirlar ?? []).map(({ anahtar, etiket, fark }) => [
        `${etiket.split(' ').at(-2)} ${anahtar.split(':').at(-1)}`,
        fark.value,
      ]),
    ),
  ).toEqual({
    // The invoice that isn't booked, whatever retail sales there are.
    'muavin toplam': expect.anything(),
    '601 600': '212500',
    '391 391': '42500',
    // Imports that no list holds stay explained.
    '191 191': null,
  });
  // These are the amounts of D1, KUR and İADE in Turkish notation, with a dot for thousands and a
  // comma for decimals. None of them may turn up in the text of an open finding.
  expect(openFindings(books).join()).not.toMatch(/9\.000|750,00|5\.000,00/);
});
