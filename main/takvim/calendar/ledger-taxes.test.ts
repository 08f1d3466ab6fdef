/*
 * Checks which declared taxes still count as open once an imported ledger shows money leaving for
 * them, and which alerts follow. Each test starts its own core at a fixed time, signs in an owner,
 * creates one company, records what it has declared, and imports semicolon-separated ledger lines.
 * The result is then read in one of two ways: from the calendar's items and its list of
 * overpayments, or from the unresolved alerts after a scan. Declarations are given in minor units
 * and ledger sums as text with a decimal comma, so the same amount appears as 8_240_30 and as
 * 8240,30. The fixed time matters, because it decides which due dates and payments already lie in
 * the past.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { statementsOf } from '../../testing/test-statements.ts';
import { scanTaxCalendarAlerts } from './alerts.ts';

/** October's and November's withheld tax are equal. */
const RETURNS = [
  ['muhtasar', '2026-10', '2026-11-20', 8_240_30],
  ['kdv1', '2026-10', '2026-11-20', 27_816_20],
  ['muhtasar', '2026-11', '2026-12-20', 8_240_30],
  ['kdv1', '2026-11', '2026-12-20', 31_207_60],
] as const;

/**
 * Builds one balanced voucher of two lines: the sum is a debit (Borç) on the given account and a
 * credit (Alacak) on 102.01. The empty field at the end of the first line and before the sum of
 * the second keeps both at five columns, so they only fit the header without an account name. The
 * sum is pasted in as it stands and must already be written with a decimal comma.
 */
const paid = (day: string, account: string, sum: string, text = 'Ödeme') => [
  `${day};${account};${text};${sum};`,
  `${day};102.01;${text};;${sum}`,
];
/**
 * Pays both of October's returns exactly, 8.240,30 and 27.816,20, which together are the 36.056,50
 * that stay open when these lines are left out.
 */
const OCTOBER = [...paid('26.11.2026', '360.02', '8240,30'), ...paid('30.11.2026', '360.01', '27816,20')];
/**
 * The withheld tax comes first, so the first two lines alone are its voucher. The case with a
 * partly paid VAT slices them off and would break if the order changed.
 */
const NOVEMBER = [...paid('28.12.2026', '360.02', '8240,30'), ...paid('28.12.2026', '360.01', '31207,60')];

// The last value of a row is what stays open in lira, added up over both months. Where taxes are
// split, the parts add up exactly: 22.600 and 8.607,60 make 31.207,60, as do 22.967,30 and
// 8.240,30. The latter pair still leaves 8.240,30 open, because the one account has paid 67.264,10
// against returns of 75.504,40. Closing the books pays nothing, so November's 8.240,30 and
// 31.207,60 stay open as 39.447,90. A correction of 500 against 391.01 does not count either:
// 31.207,60 less 8.000 leaves 23.207,60.
test.each<[string, string[], open: number]>([
  ['all of them', [...OCTOBER, ...NOVEMBER], 0],
  ['none of October’s', NOVEMBER, 36_056.5],
  [
    'withheld taxes with the wages’ stamp duty, of which November’s is some days late',
    [
      ...paid('26.11.2026', '360.02', '8640,30'),
      ...paid('30.11.2026', '360.01', '27816,20'),
      ...paid('28.12.2026', '360.01', '31207,60'),
      ...paid('05.01.2027', '360.02', '8641,90'),
    ],
    0,
  ],
  [
    'withheld taxes with the wages’ stamp duty, November’s in two parts, of which the second is late',
    [
      ...OCTOBER,
      ...paid('28.12.2026', '360.01', '31207,60'),
      ...paid('28.12.2026', '360.02', '4000'),
      ...paid('05.01.2027', '360.02', '5602,12'),
    ],
    0,
  ],
  [
    'November’s VAT in two parts, of which the second is as much as its withheld tax with the wages’ duty',
    [
      ...OCTOBER,
      ...paid('28.12.2026', '360.02', '8240,30'),
      ...paid('28.12.2026', '360.01', '22600'),
      ...paid('05.01.2027', '360.01', '8607,60'),
    ],
    0,
  ],
  [
    'November’s VAT in two parts, of which the second is as much as its withheld tax, from one account for all',
    [
      ...paid('26.11.2026', '360.01', '8240,30'),
      ...paid('30.11.2026', '360.01', '27816,20'),
      ...paid('28.12.2026', '360.01', '22967,30'),
      ...paid('05.01.2027', '360.01', '8240,30'),
    ],
    8_240.3,
  ],
  [
    'November’s withheld tax by its accounts',
    [
      ...OCTOBER,
      ...paid('28.12.2026', '360.02', '7624,40'),
      ...paid('28.12.2026', '360.03', '615,90'),
      ...paid('28.12.2026', '360.01', '31207,60'),
    ],
    0,
  ],
  [
    'November’s withheld tax by the names of its accounts',
    [
      ...OCTOBER,
      ...paid('28.12.2026', '360.02', '7624,40', 'Ödenecek gelir vergisi'),
      ...paid('28.12.2026', '360.03', '615,90', 'Ödenecek damga vergisi'),
      ...paid('28.12.2026', '360.01', '31207,60', 'Ödenecek KDV'),
    ],
    0,
  ],
  [
    'November’s VAT by a voucher that another one has cancelled',
    [
      ...OCTOBER,
      ...NOVEMBER,
      '30.12.2026;102.01;Yanlış kayıt iptali;31998,60;',
      '30.12.2026;360.01;Yanlış kayıt iptali;;31207,60',
      '30.12.2026;770.09;Yanlış kayıt iptali;;791',
    ],
    31_207.6,
  ],
  [
    'November’s withheld tax, as much as what the next rent bears',
    [
      ...OCTOBER,
      ...NOVEMBER,
      '31.12.2026;770.01;Kira;41201,50;',
      '31.12.2026;360.02;Kira;;8240,30',
      '31.12.2026;102.01;Kira;;32961,20',
    ],
    0,
  ],
  [
    'November’s withheld tax, as much as the next books open with',
    [
      ...OCTOBER,
      ...NOVEMBER,
      '01.01.2027;102.01;Açılış fişi;900000;',
      '01.01.2027;360.02;Açılış fişi;;8240,30',
      '01.01.2027;500.01;Açılış fişi;;891759,70',
    ],
    0,
  ],
  [
    'November’s withheld tax by a VAT refund',
    [
      ...OCTOBER,
      ...paid('28.12.2026', '360.01', '31207,60'),
      '28.12.2026;360.02;KDV iadesinden mahsup;8240,30;',
      '28.12.2026;190.01;KDV iadesinden mahsup;;8240,30',
    ],
    0,
  ],
  [
    'November’s merely as closed with the books',
    [
      ...OCTOBER,
      '31.12.2026;360.01;Yıl sonu;31207,60;',
      '31.12.2026;360.02;Yıl sonu;8240,30;',
      '31.12.2026;500.01;Yıl sonu;50000;',
      '31.12.2026;102.01;Yıl sonu;;89447,90',
    ],
    39_447.9,
  ],
  [
    'but for 23.207,60 of November’s VAT, and no part of it by what merely lowers the account',
    [
      ...OCTOBER,
      ...NOVEMBER.slice(0, 2),
      ...paid('28.12.2026', '360.01', '8000', 'KDV ödemesi'),
      '30.12.2026;360.01;KDV düzeltmesi;500;',
      '30.12.2026;391.01;KDV düzeltmesi;;500',
    ],
    23_207.6,
  ],
])('taxes that the ledger alone shows as paid are paid: %s', async (_, lines, open) => {
  // The day has to be later than 5 January, when the last of the late parts in the table is paid.
  const core = await testCore({ now: '2027-01-06T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // The returns are the same in each case, so a different result can only come from the ledger
  // lines.
  for (const [kind, periodLabel, filedAt, odenecekMinor] of RETURNS)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel,
      status: 'verildi',
      filedAt,
      totals: { odenecekMinor },
    });
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  // Whole minor units are added before the one division, so no rounding error builds up and the
  // exact comparison holds: 3_605_650 / 100 is 36056.5. An item without an unplanned amount counts
  // as nothing.
  expect(items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0) / 100).toBe(open);
});

// With a single account for both taxes its name can't tell which one was paid. The payments of
// 8.240,30 and 27.816,20 match a return exactly, but the 20.000 matches none and has to be taken
// as a part of November's VAT.
test('the only account for taxes pays a part of the VAT, too, though it is called “Ödenecek Gelir Vergisi”', async () => {
  const core = await testCore({ now: '2027-01-06T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  for (const [kind, periodLabel, filedAt, odenecekMinor] of RETURNS) {
    const filed = { companyId, kind, periodLabel, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  }
  // These lines are written out instead of using the helper above because they carry the account's
  // name as a column of its own, between the code and the text. Each pair becomes a debit on
  // 360.01 and a credit on 102.01.
  const lines = [
    ['26.11.2026', '8240,30'],
    ['30.11.2026', '27816,20'],
    ['28.12.2026', '8240,30'],
    ['28.12.2026', '20000'],
  ].flatMap(([day, sum]) => [
    `${day};360.01;Ödenecek Gelir Vergisi;Ödeme;${sum};`,
    `${day};102.01;Banka;Ödeme;;${sum}`,
  ]);
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', ...lines]);
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  // Null and zero amounts are both dropped. The pairs are flattened into one list, so a second
  // open item would add two more elements and fail the comparison below, which makes this a check
  // that nothing else is open.
  const open = items.flatMap(({ taxType, unplannedMinor }) =>
    unplannedMinor ? [taxType, unplannedMinor] : [],
  );
  // Of November's 31.207,60 the ledger pays 20.000, which leaves 11.207,60. The withheld taxes
  // don't appear, so the part was not set against them.
  expect(open).toEqual(['KDV', 11_207_60]);
});

// Each payment exceeds its own return by a steady amount: 19.009,40 less 16.859,30 is 2.150,10,
// and the same remains for the next three months. For December it is 20.893,42 less 18.481,82, or
// 2.411,60. Such an excess must not be read as an older month's tax paid late with a surcharge on
// top.
test('withheld tax paid in time with the wages’ duty is no old one with its surcharge', async () => {
  const core = await testCore({ now: '2027-02-12T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'NAR', name: 'Nar', companyType: 'AS' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // The columns are the period, the day of filing, the withheld tax in minor units, the day of
  // payment, the sum paid on 360.02 and the sum paid on 360.01.
  const months = [
    ['2026-08', '2026-09-24', 16_859_30, '28.09.2026', '19009,40', '791'],
    ['2026-09', '2026-10-22', 19_129_12, '26.10.2026', '21279,22', '791'],
    ['2026-10', '2026-11-22', 17_670_56, '26.11.2026', '19820,66', '791'],
    ['2026-11', '2026-12-24', 16_211_99, '28.12.2026', '18362,09', '791'],
    ['2026-12', '2027-01-22', 18_481_82, '26.01.2027', '20893,42', '1011,10'],
  ] as const;
  // The VAT return of each month is filed with nothing to pay, yet 360.01 still shows 791 or
  // 1.011,10 on the same day. Those sums therefore have no VAT to belong to.
  for (const [periodLabel, filedAt, withheldMinor] of months)
    for (const [kind, odenecekMinor] of [
      ['muhtasar', withheldMinor],
      ['kdv1', 0],
    ] as const)
      await owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        status: 'verildi',
        filedAt,
        totals: { odenecekMinor },
      });
  // The ledger comes in as one import for each year, with the payments sorted by the end of their
  // date: four fall in 2026, and December's, paid on 26 January, in 2027. Matching has to work
  // across the two imports.
  for (const year of ['2026', '2027'])
    await importLedger(core, companyId, [
      'Tarih;Hesap Kodu;Açıklama;Borç;Alacak',
      ...months
        .filter(([, , , day]) => day.endsWith(year))
        .flatMap(([, , , day, withheld, duty]) => [
          ...paid(day, '360.02', withheld, 'VERGİ TAHSİLATI'),
          ...paid(day, '360.01', duty, 'VERGİ TAHSİLATI'),
        ]),
    ]);
  const repo = systemContext(core.database.db, '2027-02-12T09:00:00.000Z');
  // The scan writes the alerts that the next line lists, so it has to run after the returns and
  // both ledgers are in. Its day is the same as the core's clock.
  scanTaxCalendarAlerts(repo, '2027-02-12');
  // Other alerts about due dates may exist for this company; only those whose title names the
  // withheld tax matter here.
  const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /Muhtasar/.test(title));
  expect(told).toEqual([]);
});

/** November's VAT, paid on its last day, and what came in January. */
test.each<[string, correctedTo: number | null, string[], open: number, tooMuch: string]>([
  ['paid again', null, paid('04.01.2027', '360.01', '20395,30'), 0, 'iki kez ödenmiş görünüyor; 20.395,30'],
  ['corrected downwards', 17_274_90, [], 0, '3.120,40'],
  ['corrected to nothing', 0, [], 0, '20.395,30'],
  ['paid with more than it asks for', null, paid('28.12.2026', '360.01', '9000'), 0, '9.000,00 ₺ fazla'],
  [
    'beside what others have withheld, which moves to this year',
    null,
    ['28.12.2026;193.02;Stopaj aktarımı;721455,72;', '28.12.2026;295.01;Stopaj aktarımı;;721455,72'],
    0,
    '',
  ],
  [
    'corrected downwards, and paid back',
    17_274_90,
    [
      '20.01.2027;360.01;KDV düzeltme;3120,40;',
      '20.01.2027;391.01;KDV düzeltme;;3120,40',
      '05.02.2027;102.01;KDV iadesi;3120,40;',
      '05.02.2027;360.01;KDV iadesi;;3120,40',
    ],
    0,
    '',
  ],
  ['corrected upwards', 23_515_70, [], 3_120.4, ''],
  ['corrected upwards, and the rest paid', 23_515_70, paid('22.01.2027', '360.01', '3120,40'), 0, ''],
])('a tax that the ledger alone shows as paid: %s', async (_, to, lines, open, tooMuch) => {
  // The clock stands after 5 February, the day of the latest ledger line in the table, on which
  // the corrected tax is paid back.
  const core = await testCore({ now: '2027-02-12T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // The second filing is for the same period and acts as the correction. It is left out for null
  // but recorded for 0, so the check must compare with null: a plain truth test would lose the
  // case that is corrected to nothing.
  for (const [filedAt, odenecekMinor] of [
    ['2026-12-20', 20_395_30],
    ['2027-01-20', to],
  ] as const)
    if (odenecekMinor !== null)
      await owner.call('beyanname.kaydet', {
        companyId,
        kind: 'kdv1',
        periodLabel: '2026-11',
        status: 'verildi',
        filedAt,
        totals: { odenecekMinor },
      });
  // The original 20.395,30 is paid in each case, and the row's lines come on top. Corrected to
  // 17.274,90 it leaves 3.120,40 too much; corrected to 23.515,70 it leaves 3.120,40 open.
  const ledger = [...paid('28.12.2026', '360.01', '20395,30'), ...lines];
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...ledger]);
  const { items, overpaid } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  expect(items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0) / 100).toBe(open);
  // An empty text asks for no message at all, otherwise there must be exactly one that contains
  // the text. The cases with a refund or a transfer between 193.02 and 295.01 thus also prove that
  // nothing is called overpaid.
  expect(overpaid).toEqual(tooMuch ? [expect.stringContaining(tooMuch)] : []);
});

/** October's VAT, due on 30 November, and the bank's statement of the whole time. */
test.each<[string, ledger: string[], bank: string[], told: string[]]>([
  ['in time', paid('30.11.2026', '360.01', '81207,60'), [], []],
  [
    'three weeks late',
    paid('21.12.2026', '360.01', '81207,60'),
    [],
    ['gecikme zammı (yaklaşık 2.103,28 ₺) ödenmemiş görünüyor'],
  ],
  [
    'three weeks late with its surcharge',
    [
      '21.12.2026;360.01;Ödeme;81207,60;',
      '21.12.2026;689.01;Ödeme;2103,28;',
      '21.12.2026;102.01;Ödeme;;83310,88',
    ],
    [],
    [],
  ],
  [
    'three weeks late, with its surcharge and stamp duty as one cost',
    [
      '21.12.2026;360.01;Ödeme;81207,60;',
      '21.12.2026;770.05;Ödeme;2894,28;',
      '21.12.2026;102.01;Ödeme;;84101,88',
    ],
    [],
    [],
  ],
  [
    'in time from a bank that shows no such payment',
    paid('30.11.2026', '360.01', '81207,60'),
    ['02.11.2026;Kira;-12000', '04.01.2027;Kira;-12000'],
    ['Muavin 30.11.2026 günü 81.207,60 ₺ tutarın 102.01 hesabından ödendiğini yazıyor, “Vadesiz” hesabının'],
  ],
  [
    'in time by a partner',
    ['30.11.2026;360.01;Ödeme;81207,60;', '30.11.2026;331.01;Ödeme;;81207,60'],
    ['02.11.2026;Kira;-12000', '04.01.2027;Kira;-12000'],
    [],
  ],
])('a tax that the ledger shows as paid %s', async (_, ledger, bank, told) => {
  // The clock is past both 21 December, the day of the late payments, and 4 January, the last line
  // of the bank's statement.
  const core = await testCore({ now: '2027-01-06T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // One return of 81.207,60 serves all cases. The late vouchers differ in what they pay beyond it:
  // 83.310,88 holds the surcharge of 2.103,28, and 84.101,88 holds 2.894,28, which is that
  // surcharge and 791 of stamp duty.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-10',
    status: 'verildi',
    filedAt: '2026-11-24',
    totals: { odenecekMinor: 81_207_60 },
  });
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...ledger]);
  // Cases without bank lines import no statement, so the ledger has nothing to be compared with.
  // Where there are lines, the two rents of 2 November and 4 January enclose 30 November and show
  // no tax between them. That contradicts a payment from 102.01 but not one booked against the
  // partner's account 331.01.
  if (bank.length) await statementsOf(core, owner, companyId, [['2027-01-06', ...bank]]);
  const repo = systemContext(core.database.db, '2027-01-06T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2027-01-06');
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /vergisi|ödenmiş/.test(title));
  // The comparison covers the number and order of the alerts as well as their text, so an empty
  // list means that no matching alert may exist.
  expect(alerts.map(({ body }) => body)).toEqual(told.map((text) => expect.stringContaining(text)));
});

// Each voucher debits two accounts and credits the bank once: 25.223,57 and 2.262,50 make
// 27.486,07. Neither debit equals the return of 26.222,95; only their sum covers it, with 1.263,12
// left for what comes on top.
test('withheld tax that is paid late from the accounts of wages and rent is one payment', async () => {
  const core = await testCore({ now: '2027-02-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  for (const [periodLabel, filedAt, odenecekMinor] of [
    ['2026-10', '2026-11-23', 27_350_60],
    ['2026-11', '2026-12-23', 26_222_95],
    ['2026-12', '2027-01-23', 27_675_34],
  ] as const) {
    const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', filedAt } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  }
  const payments = [
    ['26.11.2026', '26027,80', '28290,30'],
    ['07.01.2027', '25223,57', '27486,07'],
    ['26.01.2027', '26614,04', '28876,54'],
  ].flatMap(([day, wages, sum]) => [
    `${day};360.02;Ödeme;${wages};`,
    `${day};360.03;Ödeme;2262,50;`,
    `${day};102.01;Ödeme;;${sum}`,
  ]);
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...payments]);
  // Both years are read because December's return is filed in January 2027, so its item is counted
  // whichever year lists it.
  const years = await Promise.all([2026, 2027].map((year) => owner.call('uyum.takvim', { companyId, year })));
  const own = years.flatMap(({ items }) => items).filter(({ taxType }) => taxType === 'Muhtasar');
  // The total stays in minor units here, so a single unpaid kuruş would fail the test.
  expect(own.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0)).toBe(0);
});

test('one cost of a late withheld tax may hold the surcharge and both stamp duties', async () => {
  const core = await testCore({ now: '2027-02-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const filed = { companyId, kind: 'muhtasar', periodLabel: '2026-11', filedAt: '2026-12-23' } as const;
  await owner.call('beyanname.kaydet', { ...filed, status: 'verildi', totals: { odenecekMinor: 26_222_95 } });
  // The bank's 27.606,07 is the tax of 26.222,95 and one cost of 1.383,12. Nothing in the ledger
  // says how that cost divides, so the surcharge has to be recognised inside the larger sum.
  await importLedger(core, companyId, [
    'Tarih;Hesap Kodu;Açıklama;Borç;Alacak',
    '07.01.2027;360.02;Muhtasar ödemesi;26222,95;',
    '07.01.2027;770.05;Muhtasar ödemesi;1383,12;',
    '07.01.2027;102.01;Muhtasar ödemesi;;27606,07',
  ]);
  const repo = systemContext(core.database.db, '2027-02-10T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2027-02-10');
  // The title has to name November first and then say that something is unpaid. Alerts about other
  // months or other matters do not fail the test.
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) =>
    /Kasım.*ödenmemiş/.test(title),
  );
  expect(alerts).toEqual([]);
});

/** The office has written November's slips with their stamp duties: 791 and 939,70. */
test.each<[string, string[]]>([
  [
    'as costs of the vouchers',
    [
      '28.12.2026;360.01;KDV ödemesi;31207,60;',
      '28.12.2026;770.05;KDV ödemesi;791;',
      '28.12.2026;102.01;KDV ödemesi;;31998,60',
      '28.12.2026;360.02;Muhtasar ödemesi;4240,30;',
      '28.12.2026;360.04;Muhtasar ödemesi;4000;',
      '28.12.2026;770.05;Muhtasar ödemesi;939,70;',
      '28.12.2026;102.01;Muhtasar ödemesi;;9180',
    ],
  ],
  [
    'on an account of their own',
    [
      ...paid('28.12.2026', '360.01', '31207,60'),
      ...paid('28.12.2026', '360.02', '8240,30'),
      ...paid('28.12.2026', '360.05', '1730,70'),
    ],
  ],
  [
    'as a cost with the surcharge of wages and rent',
    [
      ...paid('28.12.2026', '360.01', '31998,60'),
      '15.01.2027;360.02;Ödeme;4240,30;',
      '15.01.2027;360.04;Ödeme;4000;',
      '15.01.2027;770.05;Ödeme;1143,50;',
      '15.01.2027;102.01;Ödeme;;9383,80',
    ],
  ],
])('a ledger that has the stamp duties of slips %s has paid them', async (_, lines) => {
  const core = await testCore({ now: '2027-02-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Here the amounts come from the office's work instead of a saved return. The steps depend on
  // each other: the client, then its two obligations, then the candidates for December, the works
  // made from them, and the list that gives their ids.
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-12-01' });
  for (const taxType of ['KDV', 'Muhtasar'])
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-12-01', to: '2026-12-31' });
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  const { items: works } = await owner.call('ofis.donemIsleri', { from: '2026-12-01', to: '2026-12-31' });
  // The accrual holds tax and duty in one sum: 31.207,60 and 791 make 31.998,60, and 8.240,30 and
  // 939,70 make 9.180. The ledger may split it differently, such as 4.240,30, 4.000 and 939,70, or
  // both duties as 1.730,70 on 360.05.
  for (const { work } of works)
    await owner.call('ofis.beyanKaydet', {
      companyId,
      workItemId: work.id,
      state: 'gonderildi',
      sentOn: '2026-12-24',
      officialRef: work.id,
      accrualMinor: work.taxType === 'KDV' ? 31_998_60 : 9_180_00,
    });
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const { items, overpaid } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  // The number of works is checked together with the sum, because without any work nothing could
  // be open and the zero would prove nothing.
  expect([works.length, items.reduce((sum, { unplannedMinor }) => sum + (unplannedMinor ?? 0), 0)]).toEqual([
    2, 0,
  ]);
  // Duties booked apart from the tax must not show up as paid too much either, which a zero in the
  // open amounts alone would not reveal.
  expect(overpaid).toEqual([]);
});
