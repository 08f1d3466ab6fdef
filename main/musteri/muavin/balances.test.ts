/*
 * Checks which balances and ages come out when several uploaded ledgers are read together, in the
 * aging report and in the reconciliation letters. Most tests hand lines of text to agingOf, which
 * imports them upload by upload and cuts the report down to comparable rows. Tests that need
 * letters, customer links, trial balances or a currency column call the operations themselves. The
 * question that returns in many forms is whether a file's first lines repeat a debt that an
 * earlier file holds already, or add a new one.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testBooks } from '../../testing/test-books.ts';
import { importLedger, testCustomers } from '../../testing/test-customers.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Ledger lines follow these seven columns. An amount with one semicolon after it is a debit, as in
 * "Satış;100,00;", and an amount after two semicolons is a credit, as in "Tahsilat;;40,00". Points
 * group thousands and the comma starts the decimals, so 1.000,00 is one thousand. A line that
 * carries a balance forward often has an empty voucher number.
 */
const HEAD = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
/**
 * Code and name stand together in each of these constants, so one of them fills the third and
 * fourth column of a line.
 */
const CELIK = '120.01.001;Çelik Yapı';
const DEMIR = '120.01.002;Demir Gıda';
const BORA = '120.01.003;Bora';

/**
 * A bare list of lines is a lira ledger under the usual head; the object form is for another
 * currency or other columns.
 */
type Upload = readonly string[] | { currency?: string; head?: string; lines: readonly string[] };
/**
 * The balance is the decimal text of the figure, without grouping: 400.000,00 in a file is
 * '400000' here. The status may be left out of an expected row where a test doesn't care for it.
 */
type Row = readonly [key: string, balance: string, since: string | null, status?: string];

/**
 * Imports the uploads into one company and returns the report's rows as tuples, its notes, and the
 * open items of all rows in one list. The direction is receivables and the account group is empty
 * unless the caller's own fields, which are spread last, say otherwise.
 */
async function agingOf(
  uploads: readonly Upload[],
  asked: Partial<OperationInput<'musteri.agingReport'>> & { asOf: string },
) {
  const { core, owner, companyId, periodId } = await testCustomers();
  // The period that testCustomers returns serves the dates of 2025; these two cover ledgers of the
  // years around it.
  for (const year of [2024, 2026]) await owner.call('periods.create', { companyId, year, interimMonths: 12 });
  // Each import is awaited before the next, so the order of the array is the order of loading.
  for (const upload of uploads) {
    // An array has no property called lines, which is how the two forms of an upload are told
    // apart.
    const { currency = 'TRY', head = HEAD, lines } = 'lines' in upload ? upload : { lines: upload };
    await importLedger(core, companyId, [head, ...lines], { currency });
  }
  const { report } = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    direction: 'alacak',
    accountPrefix: '',
    ...asked,
  });
  // A figure without a value becomes an empty string, so it can't be mistaken for a balance of
  // '0'.
  const rows = report?.rows.map(
    ({ key, balance, oldestOpenDate }): Row => [key, balance.value ?? '', oldestOpenDate, balance.status],
  );
  return { rows, notes: report?.notes, items: report?.rows.flatMap(({ openItems }) => openItems) };
}

test('a journal that names its closing only above the voucher keeps what is owed', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const journal = [
    '00001-----00001-----MAHSUP-----10/03/2025;;;;;',
    'HESAP KODU;HESAP ADI;AÇIKLAMA;DETAY;BORÇ;ALACAK',
    '120;ALICILAR;;;70,00;',
    '120.01;ÇELİK;Satış;70,00;;',
    '600;SATIŞLAR;;;;70,00',
    '600.01;YURTİÇİ;Satış;70,00;;',
    '00002-----00002-----KAPANIŞ-----31/12/2025;;;;;',
    '690;KÂR;;;70,00;',
    '690.01;KÂR;;70,00;;',
    '120;ALICILAR;;;;70,00',
    '120.01;ÇELİK;;70,00;;',
  ];
  await importLedger(core, companyId, journal);
  const asked = { companyId, periodId, direction: 'alacak', asOf: '2025-12-31' } as const;
  const { report } = await owner.call('musteri.agingReport', { ...asked, accountPrefix: '120' });
  expect(report?.rows).toMatchObject([{ key: '120.01', balance: { value: '70' } }]);
});

// The ledgers give the customer 100 + 30 in January and 20 in February, 150 in all, while the
// trial balance has 190. The missing 40 is an invoice that was booked after its month had been
// loaded. Nothing within the two files gives it away, so only the comparison with the trial
// balance can produce the note.
test('balances that lack an invoice of a month loaded before are held against the trial balance', async () => {
  const { core, owner, companyId } = await testCustomers();
  const books = testBooks(core.database);
  const period = books.period(companyId, 2024, 2);
  const months = [
    [
      `01.01.2024;1;${CELIK};Açılış;100,00;`,
      '01.01.2024;1;500;Sermaye;Açılış;;100,00',
      `31.01.2024;2;${CELIK};Satış;30,00;`,
      '31.01.2024;2;600;Satışlar;Satış;;30,00',
    ],
    [`01.02.2024;3;${CELIK};Satış;20,00;`, '29.02.2024;3;600;Satışlar;Satış;;20,00'],
  ];
  for (const lines of months) await importLedger(core, companyId, [HEAD, ...lines]);
  // Amounts in minor units: 190_00 is 190.00. The lines below keep the trial balance even, with
  // 190 in debit against 100 of capital and 90 of sales in credit.
  const sums = { totalDebitMinor: 190_00, totalCreditMinor: 190_00 };
  books.lines(books.mizan(period, 0, sums).id, [
    ['120.01.001', 190_00],
    ['500', -100_00],
    ['600', -90_00],
  ]);
  const asked = { companyId, periodId: period.id, direction: 'alacak', asOf: '2024-02-29' } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  // The note has to name the date and both sums, so that the reader sees which of the two lacks
  // something.
  expect(report?.notes.join()).toMatch(
    /29\.02\.2024 mizanıyla uyuşmuyor .*muavinde 150,00 ₺, mizanda 190,00 ₺/,
  );
});

// In 2025 the customer account ends at 1.000 − 100 = 900 in debit and the supplier account at 112
// − 100 = 12 in credit. The 2026 file opens both under new codes with just these sums. The payment
// of 12 clears the supplier side, the new purchase adds 29, and 900 − 29 leaves 871. Counting the
// old codes beside the new ones would show the debt twice.
test('a customer who is a supplier too is one counterparty under both of his new codes', async () => {
  const before = [
    '01.03.2025;1;120.01.001;Çelik Yapı;Satış;1.000,00;',
    '05.04.2025;2;320.01.001;Çelik Yapı;Mahsup;100,00;',
    '05.04.2025;2;120.01.001;Çelik Yapı;Mahsup;;100,00',
    '19.12.2025;3;320.01.001;Çelik Yapı;Alış;;112,00',
    '31.12.2025;4;120.01.002;Demir Gıda;Satış;1,00;',
  ];
  const after = [
    '01.01.2026;1;120.10.7;Çelik Yapı;Açılış;900,00;',
    '01.01.2026;1;320.10.7;Çelik Yapı;Açılış;;12,00',
    '01.01.2026;1;120.10.8;Demir Gıda;Açılış;1,00;',
    '18.01.2026;2;320.10.7;Çelik Yapı;Ödeme;12,00;',
    '31.01.2026;3;320.10.7;Çelik Yapı;Alış;;29,00',
  ];
  // Only the receivable code of Çelik Yapı is expected as a key; his supplier code has no row of
  // its own.
  const { rows } = await agingOf([before, after], { asOf: '2026-01-31' });
  expect(rows?.map(([key, balance]) => [key, balance])).toEqual([
    ['120.10.7', '871'],
    ['120.10.8', '1'],
  ]);
});

// The 2026 file has no opening, only a receipt of 1.000 from Çelik Yapı under a code that he
// didn't have before. His debt of 400.000 has to follow him there by name. In the second case that
// code belonged to Demir Gıda in 2025, whose 50 must not be mixed in; it is listed under the old
// code with its year added.
test.each([
  ['a new code', '120.10.7', '120.01.002'],
  ['another’s code', '120.01.002', '120.01.002 (2025)'],
])(
  'until a new year’s opening is booked, a letter under %s tells all that is owed',
  async (_, code, other) => {
    const { core, owner, companyId } = await testCustomers();
    const period = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    // OF_2025 is declared further down. That works here because the body of a test runs only after
    // the whole module has been evaluated.
    await importLedger(core, companyId, [HEAD, ...OF_2025]);
    await importLedger(core, companyId, [HEAD, `31.01.2026;1;${code};Çelik Yapı;Tahsilat;;1.000,00`]);
    const { adaylar } = await owner.call('cariMutabakat.adaylar', {
      companyId,
      periodId: period.id,
      yon: 'musteri',
      tarih: '2026-01-31',
    });
    const balances = adaylar.map(({ anahtar, bakiyeMinor }) => [anahtar, bakiyeMinor]);
    // 400.000 less the 1.000 received, in minor units.
    expect(balances).toContainEqual([code, 399_000_00]);
    expect(balances).toContainEqual([other, 50_00]);
    // The former code may not appear as well, or the same debt could be put into two letters.
    expect(balances).not.toContainEqual(['120.01.001', expect.anything()]);
  },
);

// In the new year the two customers swap their codes, while the supplier code 320.01.001 stays
// with Çelik Yapı although the matching customer code is now Demir Gıda's. Çelik owes 900 − 200 =
// 700 and is owed 500 − 200 = 300, which makes 400 since his opening of January 2025. Demir owes
// 90 + 1 + 1 = 92 since June. Matching by the digits of the code would set the 300 off against the
// wrong one.
test('a supplier’s debt goes on with the customer whose new code another one had before', async () => {
  const before = [
    '01.01.2025;1;120.01.001;Çelik Yapı;Açılış;900,00;',
    '06.06.2025;2;120.01.002;Demir Gıda;Satış;90,00;',
    '07.07.2025;3;320.01.001;Çelik Yapı;Alış;;500,00',
    '30.09.2025;4;320.01.001;Çelik Yapı;Mahsup;200,00;',
    '30.09.2025;4;120.01.001;Çelik Yapı;Mahsup;;200,00',
    '31.12.2025;5;120.01.002;Demir Gıda;Satış;1,00;',
  ];
  const swapped = [
    '01.01.2026;1;120.01.001;Demir Gıda;Açılış;91,00;',
    '01.01.2026;1;120.01.002;Çelik Yapı;Açılış;700,00;',
    '01.01.2026;1;320.01.001;Çelik Yapı;Açılış;;300,00',
    '31.01.2026;2;120.01.001;Demir Gıda;Satış;1,00;',
  ];
  const { rows } = await agingOf([before, swapped], { asOf: '2026-01-31' });
  expect(rows?.map(([key, balance, since]) => [key, balance, since])).toEqual([
    ['120.01.002', '400', '2025-01-01'],
    ['120.01.001', '92', '2025-06-06'],
  ]);
});

// One file holds lira and dollar lines, told apart by the added last column, and is imported as a
// dollar ledger. The balance is 400 either way, because the opening of 1.000 is in lira. What
// differs is the certainty: an opening of Çelik Yapı himself in lira leaves it unknown whether he
// had dollars at that time, too, so the figure is only partial.
test.each([
  ['of others in lira leaves a dollar account none', DEMIR, 'kesin'],
  ['of itself in lira may have left it dollars', CELIK, 'kismi'],
])('an opening voucher %s', async (_, opened, expected) => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const lines = [
    `${HEAD};Döviz Cinsi`,
    `01.01.2025;1;${opened};Açılış;1.000,00;;TL`,
    `10.03.2025;2;${CELIK};Satış;400,00;;USD`,
    `31.12.2025;3;${DEMIR};Satış;50,00;;TL`,
  ];
  await importLedger(core, companyId, lines, { currency: 'USD' });
  const asked = { companyId, periodId, direction: 'alacak', accountPrefix: '', asOf: '2025-12-31' } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  // The balance is the same in both cases and only the status comes from the table, which keeps
  // the lira opening from slipping into the sum.
  expect(report?.rows).toMatchObject([{ key: '120.01.001', balance: { value: '400', status: expected } }]);
});

// Fifteen customers buy for 100 in November, twelve of them move again in December and ten in
// January, each time for 1. Every month carries forward only those who move in it. So ten end at
// 102, two stop at 101 and three stay at 100. Were a month's list taken as complete, the five who
// are absent in January would seem to have paid.
test('whoever doesn’t move in January still owes where a program only prints the accounts that do', async () => {
  const month = (start: string, day: string, movers: number, carried: string) =>
    Array.from({ length: movers }, (_, index) => {
      // The index starts at ten so that each code has the same length, from 120.01.010 on.
      const holder = `120.01.0${index + 10};Müşteri ${index + 10}`;
      // Without a carried sum this is the first month, with a sale of 100 and no line before it;
      // later months put the carried balance in front of a sale of 1.
      const sale = `${day};${index + 1};${holder};Satış;${carried ? '1,00' : '100,00'};`;
      return carried ? [`${start};;${holder};Devir;${carried};`, sale] : [sale];
    }).flat();
  const { rows } = await agingOf(
    [
      month('01.11.2025', '10.11.2025', 15, ''),
      month('01.12.2025', '10.12.2025', 12, '100,00'),
      month('01.01.2026', '10.01.2026', 10, '101,00'),
    ],
    { asOf: '2026-01-31' },
  );
  // The codes are left out, since the balances alone show who was kept from which month.
  const balances = rows?.map(([, balance]) => balance);
  expect(balances).toEqual([...Array(10).fill('102'), '101', '101', '100', '100', '100']);
});

// Çelik Yapı opens with 100, gives a note for 40 and buys for 5. February carries his customer
// account as 100 against 40 and says nothing of account 121, where the note stands. The note must
// survive: 60 + 5 + 40 = 105. March does the same with Demir Gıda, whose customer account ends at
// zero, while the 7 owed to him as a supplier stay. Both directions are asked of the same files.
test.each([
  ['alacak', [['120.01.001', '105']]],
  ['borc', [['320.01.002', '7']]],
] as const)(
  'a month that carries forward only a customer’s purchases leaves his notes and what is owed to him: %s',
  async (direction, expected) => {
    const months = [
      [
        `01.01.2025;1;${CELIK};Açılış Fişi;100,00;`,
        `01.01.2025;1;${DEMIR};Açılış Fişi;70,00;`,
        '01.01.2025;1;320.01.002;Demir Gıda;Açılış Fişi;;7,00',
        `10.01.2025;2;${CELIK};Alınan senet;;40,00`,
        '10.01.2025;2;121.01.001;Çelik Yapı;Alınan senet;40,00;',
        `31.01.2025;3;${DEMIR};Tahsilat;;70,00`,
      ],
      [`01.02.2025;;${CELIK};Devir;100,00;40,00`, `28.02.2025;4;${CELIK};Satış;5,00;`],
      [
        `01.03.2025;;${DEMIR};Devir;70,00;70,00`,
        `30.03.2025;5;${DEMIR};Satış;9,00;`,
        `31.03.2025;6;${DEMIR};Tahsilat;;9,00`,
      ],
    ];
    const { rows } = await agingOf(months, { asOf: '2025-03-31', direction });
    expect(rows?.map(([key, balance]) => [key, balance])).toEqual(expected);
  },
);

// Çelik Yapı owes 100 − 40 = 60 on his account and 40 on a note, and the new year opens with the
// 60 alone. One file with the accounts around 121 shows that the note is gone: 60 + 5 = 65. With a
// file for each account, 121 merely has none for the new year, so the note still counts: 105. The
// same holds where whole books are followed by a file of chosen accounts.
test.each([
  ['one file of the accounts around it', '65', (years: string[][]) => years],
  ['a file of each chosen account', '105', (years: string[][]) => years.flatMap(filePerAccount)],
  [
    'chosen accounts of what were whole books',
    '105',
    ([last = [], next = []]: string[][]) => [[...last, ...OTHER_SIDES], next],
  ],
])('a customer’s note that no opening names, beside %s: %s', async (_, balance, uploadsOf) => {
  // The advances on 159 and the supplier on 320 are carried over in full. They show that the new
  // file reaches beyond the account 120, which is what makes the silence about 121 telling.
  const years = [
    [
      `10.12.2025;1;${CELIK};Satış;100,00;`,
      `10.12.2025;1;${BORA};Satış;3,00;`,
      `20.12.2025;2;${CELIK};Alınan senet;;40,00`,
      '20.12.2025;2;121.01.001;Çelik Yapı;Alınan senet;40,00;',
      '21.12.2025;3;159.01.002;Demir Gıda;Avans;9,00;',
      '21.12.2025;3;159.01.004;Ege Cam;Avans;2,00;',
      '22.12.2025;4;320.01.003;Bora;Alış;;7,00',
    ],
    [
      `01.01.2026;1;${CELIK};Açılış Fişi;60,00;`,
      `01.01.2026;1;${BORA};Açılış Fişi;3,00;`,
      '01.01.2026;1;159.01.002;Demir Gıda;Açılış Fişi;9,00;',
      '01.01.2026;1;159.01.004;Ege Cam;Açılış Fişi;2,00;',
      '01.01.2026;1;320.01.003;Bora;Açılış Fişi;;7,00',
      `31.01.2026;2;${CELIK};Satış;5,00;`,
    ],
  ];
  const { rows } = await agingOf(uploadsOf(years), { asOf: '2026-01-31' });
  // Only the first row whose code starts with 12 is compared, and of it only code and balance; the
  // other customers don't matter here.
  expect(rows?.find(([key]) => key.startsWith('12'))?.slice(0, 2)).toEqual(['120.01.001', balance]);
});

/**
 * These lines complete last year's list to whole books: with them debits and credits both come to
 * 161. They may stand below the table that uses them, because it reaches them only inside
 * functions that run later.
 */
const OTHER_SIDES = [
  '10.12.2025;1;600.01;Satışlar;Satış;;103,00',
  '21.12.2025;3;102.01;Banka;Avans;;11,00',
  '22.12.2025;4;153.01;Mallar;Alış;7,00;',
];
/**
 * Splits a list by the first three digits of the code in the third column, as if each main account
 * had been exported by itself. Last year's lines give four files: 120, 121, 159 and 320.
 */
const filePerAccount = (lines: string[]) => [
  ...Map.groupBy(lines, (line) => line.split(';')[2]?.slice(0, 3)).values(),
];

// January ends with 100 in the bank, 50 owed by Çelik Yapı, 50 by Demir Gıda and costs of 1.
// February's carried sums then differ. With 150 in the bank and nobody named who owes less, the
// other side must be Çelik, whom February leaves out: one note. If Demir is carried forward with
// 0, he accounts for the 50 himself. If only the costs grew by 10, no customer is involved.
test.each([
  ['a payment of who doesn’t move any more', [150, 50, 1], 1],
  ['a payment of who goes on', [150, 0, 1], 0],
  ['depreciation', [100, 50, 11], 0],
])('whole books whose January was loaded before %s was booked', async (_, [bank, demir, costs], count) => {
  const january = [
    '01.01.2025;1;102.01;Banka;Açılış Fişi;101,00;',
    `01.01.2025;1;${CELIK};Açılış Fişi;50,00;`,
    `01.01.2025;1;${DEMIR};Açılış Fişi;30,00;`,
    '01.01.2025;1;500.01;Sermaye;Açılış Fişi;;181,00',
    `10.01.2025;2;${DEMIR};Satış;20,00;`,
    '10.01.2025;2;600.01;Satışlar;Satış;;20,00',
    '31.01.2025;3;770.01;Giderler;Masraf;1,00;',
    '31.01.2025;3;102.01;Banka;Masraf;;1,00',
  ];
  // The three sums from the table go into the carried lines. Neither the capital account nor Çelik
  // Yapı is listed, as in a program that prints only the accounts that move.
  const february = [
    `01.02.2025;;102.01;Banka;Devir;${bank},00;`,
    `01.02.2025;;${DEMIR};Devir;${demir},00;`,
    '01.02.2025;;600.01;Satışlar;Devir;;20,00',
    `01.02.2025;;770.01;Giderler;Devir;${costs},00;`,
    `10.02.2025;4;${DEMIR};Satış;7,00;`,
    '10.02.2025;4;600.01;Satışlar;Satış;;7,00',
    '28.02.2025;5;770.01;Giderler;Masraf;1,00;',
    '28.02.2025;5;102.01;Banka;Masraf;;1,00',
  ];
  const { notes } = await agingOf([january, february], { asOf: '2025-02-28' });
  // Other notes may appear as well, so only those that speak of a voucher entered later are
  // counted.
  expect(notes?.filter((note) => note.includes('fiş girilmiş'))).toHaveLength(count);
});

// In September everybody who is carried forward also moves, so the list may have left out
// customers who don't, and a note must say so. October carries Demir Gıda with 20 + 1 = 21
// although he has no movement in that month. This shows that the program prints idle accounts,
// too, and the doubt about September has to disappear along with it.
test('whoever begins amid the year has all balances once a month carries somebody forward who doesn’t move', async () => {
  const september = [
    `01.09.2025;;${CELIK};Devir;100,00;`,
    `01.09.2025;;${DEMIR};Devir;20,00;`,
    `02.09.2025;1;${DEMIR};Satış;1,00;`,
    `30.09.2025;2;${CELIK};Satış;10,00;`,
  ];
  const october = [
    `01.10.2025;;${CELIK};Devir;110,00;`,
    `01.10.2025;;${DEMIR};Devir;21,00;`,
    `31.10.2025;3;${CELIK};Satış;5,00;`,
  ];
  // The same September file is read alone first, to prove that the note was there before the
  // second file removed it.
  const first = await agingOf([september], { asOf: '2025-09-30' });
  expect(first.notes?.join()).toContain('01.09.2025 devirleri yalnız o ay hareketi olanları');
  expect((await agingOf([september, october], { asOf: '2025-10-31' })).notes).toEqual([]);
});

// No period is created for 2026 here, and the date asked for lies after the ledger's last line of
// 30 April. The report must still give the balance of 70 and say how far the ledger reaches. The s
// flag lets the pattern run over line breaks, since balance and note stand in different parts of
// the text.
test('after the last period’s end the report still tells what there is', async () => {
  const { core, owner, companyId } = await testCustomers();
  const lines = [`01.01.2026;1;${CELIK};Açılış;70,00;`, `30.04.2026;2;${DEMIR};Satış;9,00;`];
  await importLedger(core, companyId, [HEAD, ...lines]);
  const text = await reportText(owner, 'musteri.cari-yaslandirma', {
    sirket: companyId,
    tarih: '2026-05-12',
  });
  expect(text).toMatch(/Çelik Yapı.*70,00.*Muavin 30\.04\.2026 tarihine kadar/s);
});

/**
 * At the end of this year Çelik Yapı owes 400.000, Demir Gıda 50 and Bora nothing. The list has to
 * stay above the table that follows, which reads it while the module is being evaluated.
 */
const OF_2025 = [
  `01.01.2025;1;${BORA};Açılış fişi;1.000,00;`,
  `10.03.2025;2;${CELIK};Satış;400.000,00;`,
  `11.03.2025;3;${DEMIR};Satış;50,00;`,
  `31.12.2025;9;${BORA};Tahsilat;;1.000,00`,
];

// Each case has a title, the uploads in the order of loading, the date and the expected rows. In
// the first, Çelik Yapı brings 400.000 over from 2025, buys for 100.000 in January and pays
// 400.000 in February. The payment settles the oldest debt first, so 100.000 stay open since 5
// January. Demir Gıda has 50 + 1 = 51, still dated 11 March 2025. Many cases differ only in the
// wording or the date of a line, so a changed text there changes what is tested.
test.each<[string, Upload[], string, Row[]]>([
  [
    'a new year without its opening goes on with the last one’s debts',
    [
      OF_2025,
      [
        `01.01.2026;1;${DEMIR};Reeskont iptali;1,00;`,
        `05.01.2026;2;${CELIK};Satış;100.000,00;`,
        `27.02.2026;3;${CELIK};Tahsilat;;400.000,00`,
      ],
    ],
    '2026-02-28',
    [
      ['120.01.001', '100000', '2026-01-05', 'kesin'],
      ['120.01.002', '51', '2025-03-11', 'kesin'],
    ],
  ],
  [
    'who paid in a month that no list has isn’t in the new year’s opening, and owes nothing',
    [
      [`01.11.2025;1;${DEMIR};Satış;900,00;`, `01.11.2025;2;${BORA};Satış;70,00;`],
      [
        `01.01.2026;1;${CELIK};Açılış fişi;50,00;`,
        `05.01.2026;2;${CELIK};Satış;1,00;`,
        `05.01.2026;3;${BORA};Satış;60,00;`,
      ],
    ],
    '2026-01-05',
    [
      ['120.01.003', '60', '2026-01-05'],
      ['120.01.001', '51', '2026-01-01'],
    ],
  ],
  [
    'a new year’s file of the first customers alone leaves the last ones’ debts as they were',
    [
      [
        `01.11.2025;1;${CELIK};Satış;900,00;`,
        '01.11.2025;2;120.01.008;Kuzey Cam;Satış;80,00;',
        '01.11.2025;3;120.01.009;Işık Gıda;Satış;90,00;',
      ],
      [
        `01.01.2026;1;${CELIK};Açılış fişi;900,00;`,
        ...[CELIK, DEMIR, BORA].map((party) => `05.01.2026;2;${party};Satış;1,00;`),
      ],
    ],
    '2026-01-05',
    [
      ['120.01.001', '901', '2025-11-01'],
      ['120.01.009', '90', '2025-11-01'],
      ['120.01.008', '80', '2025-11-01'],
      ['120.01.002', '1', '2026-01-05'],
      ['120.01.003', '1', '2026-01-05'],
    ],
  ],
  [
    'who owed something on the last day and isn’t in a new year’s list of some customers still owes it',
    [
      [CELIK, BORA, DEMIR].map((who, at) => `31.12.2025;${at};${who};Satış;${[900, 70, 50][at]},00;`),
      [
        `01.01.2026;1;${DEMIR};Açılış fişi;50,00;`,
        `05.01.2026;2;${DEMIR};Satış;1,00;`,
        `05.01.2026;3;${BORA};Satış;60,00;`,
      ],
    ],
    '2026-01-05',
    [
      ['120.01.001', '900', '2025-12-31', 'kesin'],
      ['120.01.003', '130', '2025-12-31', 'kesin'],
      ['120.01.002', '51', '2025-12-31', 'kesin'],
    ],
  ],
  [
    'what a month’s statement calls the last period’s balance is owed once',
    [
      [`01.01.2025;1;${CELIK};Açılış;900,00;`, `31.08.2025;2;${DEMIR};Satış;9,00;`],
      [
        `01.09.2025;;${CELIK};Önceki Dönem Bakiyesi;900,00;`,
        `01.09.2025;;${DEMIR};Önceki Dönem Bakiyesi;9,00;`,
        `30.09.2025;3;${CELIK};Satış;5,00;`,
      ],
    ],
    '2025-09-30',
    [
      ['120.01.001', '905', '2025-01-01', 'kesin'],
      ['120.01.002', '9', '2025-08-31', 'kesin'],
    ],
  ],
  [
    'what a month’s whole ledger carries forward on each account, also of income, is owed once and keeps its age',
    [
      [
        '01.01.2025;1;102;Banka;Açılış;500,00;',
        '01.01.2025;1;500;Sermaye;Açılış;;500,00',
        `10.03.2025;2;${CELIK};Satış;900,00;`,
        '10.03.2025;2;600;Satışlar;Satış;;900,00',
        '12.04.2025;3;128.01.001;Çelik Yapı;Şüpheli alacak;300,00;',
        `12.04.2025;3;${CELIK};Şüpheli alacak;;300,00`,
      ],
      ...(
        [
          [
            '05',
            '300,00',
            '20.05.2025;4;102;Banka;Tahsilat;100,00;',
            '20.05.2025;4;128.01.001;Çelik Yapı;Tahsilat;;100,00',
          ],
          ['06', '200,00', `20.06.2025;5;${CELIK};Satış;7,00;`, '20.06.2025;5;600;Satışlar;Satış;;7,00'],
        ] as const
      ).map(([month, doubtful, ...moved]) => [
        `01.${month}.2025;;102;Banka;Devir;${month === '05' ? 500 : 600};`,
        `01.${month}.2025;;${CELIK};Devir;600,00;`,
        `01.${month}.2025;;128.01.001;Çelik Yapı;Devir;${doubtful};`,
        `01.${month}.2025;;500;Sermaye;Devir;;500,00`,
        `01.${month}.2025;;600;Satışlar;Devir;;900,00`,
        ...moved,
      ]),
    ],
    '2025-06-30',
    [['120.01.001', '807', '2025-03-10']],
  ],
  [
    'without last year’s ledger its balances are partial',
    [[`05.01.2026;2;${CELIK};Satış;100.000,00;`, `27.02.2026;3;${CELIK};Tahsilat;;400.000,00`]],
    '2026-02-28',
    [['120.01.001', '-300000', null, 'kismi']],
  ],
  [
    'who doesn’t move in January still owes where a list without opening vouchers names few customers',
    [
      [
        `01.01.2025;1;${CELIK};Açılış;100,00;`,
        `10.03.2025;2;${DEMIR};Satış;50,00;`,
        `31.12.2025;3;${BORA};Satış;30,00;`,
      ],
      [
        `01.01.2026;;${CELIK};Devir;100,00;`,
        `10.01.2026;4;${CELIK};Satış;5,00;`,
        `01.01.2026;;${BORA};Devir;30,00;`,
        `31.01.2026;5;${BORA};Satış;1,00;`,
      ],
    ],
    '2026-01-31',
    [
      ['120.01.001', '105', '2025-01-01', 'kesin'],
      ['120.01.002', '50', '2025-03-10', 'kesin'],
      ['120.01.003', '31', '2025-12-31', 'kesin'],
    ],
  ],
  [
    'neither bank nor costs are debtors in a month without an invoice, whatever it carries forward',
    [
      [
        '01.01.2025;;102;Banka;Devir;500,00;',
        '10.01.2025;1;102;Banka;Kira;;40,00',
        `01.01.2025;;${CELIK};Devir;90,00;`,
        `12.01.2025;2;${CELIK};Kira;;10,00`,
        '10.01.2025;1;770;Giderler;Kira;50,00;',
      ],
    ],
    '2025-01-31',
    [['120.01.001', '80', '2025-01-01']],
  ],
  [
    'neither are they in a month in which no customer moves',
    [
      [`10.01.2025;1;${CELIK};Satış;90,00;`, '10.01.2025;1;600;Satışlar;Satış;;90,00'],
      [
        '01.02.2025;;102;Banka;Devir;500,00;',
        '10.02.2025;2;102;Banka;Kira;;40,00',
        '10.02.2025;2;770;Giderler;Kira;40,00;',
      ],
    ],
    '2025-02-28',
    [['120.01.001', '90', '2025-01-10']],
  ],
  [
    'what bank and costs alone begin the year with ends no customer’s debt',
    [
      [`10.12.2025;1;${CELIK};Satış;90,00;`, '10.12.2025;1;600;Satışlar;Satış;;90,00'],
      [
        '01.01.2026;1;102;Banka;Açılış Fişi;500,00;',
        '10.01.2026;2;102;Banka;Kira;;40,00',
        '10.01.2026;2;770;Giderler;Kira;40,00;',
      ],
    ],
    '2026-01-31',
    [['120.01.001', '90', '2025-12-10']],
  ],
  [
    'customers with codes of their own owe also where one has only taken over another’s debt',
    [
      [
        '01.01.2025;;1001;Çelik Yapı;Devir;500,00;',
        '01.01.2025;;1002;Demir Gıda;Devir;70,00;',
        '10.01.2025;1;1001;Çelik Yapı;Virman;;40,00',
        '10.01.2025;1;1002;Demir Gıda;Virman;40,00;',
      ],
    ],
    '2025-01-31',
    [
      ['1001', '460', '2025-01-01'],
      ['1002', '110', '2025-01-01'],
    ],
  ],
  [
    'a customer’s card changes his balance alone',
    [OF_2025, [`10.03.2025;2;${CELIK};Satış;399.000,00;`, `31.12.2025;7;${CELIK};Fark;1,00;`]],
    '2025-12-31',
    [
      ['120.01.001', '399001', '2025-03-10', 'kesin'],
      ['120.01.002', '50', '2025-03-11', 'kesin'],
    ],
  ],
  [
    'an opening of a month’s last day holds what the old program has of that day',
    [
      [
        `01.01.2025;1;${DEMIR};Açılış;7,00;`,
        `03.03.2025;2;${CELIK};Satış;100,00;`,
        `30.06.2025;3;${CELIK};Satış;200,00;`,
      ],
      [
        '30.06.2025;1;120.A;Çelik Yapı;Açılış;300,00;',
        '30.06.2025;1;120.B;Demir Gıda;Açılış;7,00;',
        '31.07.2025;2;120.B;Demir Gıda;Satış;1,00;',
      ],
    ],
    '2025-07-31',
    [
      ['120.A', '300', '2025-03-03'],
      ['120.B', '8', '2025-01-01'],
    ],
  ],
  [
    'who paid all on a month’s last day owes nothing beside what the next month carries forward on that day',
    [
      [
        `01.12.2025;;${CELIK};Devir;100,00;`,
        `01.12.2025;;${DEMIR};Devir;30,00;`,
        `01.12.2025;;${BORA};Devir;5,00;`,
        `31.12.2025;4;${BORA};Tahsilat;;5,00`,
        `31.12.2025;5;${DEMIR};Satış;4,00;`,
        `31.12.2025;6;${CELIK};Satış;3,00;`,
      ],
      [
        `31.12.2025;;${CELIK};Devir;103,00;`,
        `31.12.2025;;${DEMIR};Devir;34,00;`,
        `15.01.2026;7;${CELIK};Satış;1,00;`,
      ],
    ],
    '2026-01-31',
    [
      ['120.01.001', '104', '2025-12-01'],
      ['120.01.002', '34', '2025-12-01'],
    ],
  ],
  [
    'another file may write the codes otherwise',
    [
      OF_2025,
      ['05.01.2026;2;120 01 001;Çelik;Tahsilat;;300.000,00', '27.02.2026;3;120 01 002;Demir;Satış;1,00;'],
    ],
    '2026-02-27',
    [
      ['120.01.001', '100000', '2025-03-10', 'kesin'],
      ['120.01.002', '51', '2025-03-11', 'kesin'],
    ],
  ],
  [
    'who gave a note for all he owed is one customer with his next purchase, also where a new file writes the codes otherwise',
    [
      [
        `01.12.2025;1;${CELIK};Satış;100,00;`,
        '20.12.2025;2;121.01.001;Çelik Yapı;Senet;100,00;',
        `20.12.2025;2;${CELIK};Senet;;100,00`,
      ],
      [
        '01.01.2026;1;121 01 001;Çelik Yapı;Açılış;100,00;',
        '15.01.2026;2;120 01 001;Çelik Yapı;Satış;30,00;',
      ],
    ],
    '2026-01-31',
    [['121 01 001', '130', '2025-12-01']],
  ],
  [
    'a claim in court keeps its debtor and its age on an account that is named for the case',
    [
      [
        `01.03.2025;1;${CELIK};Satış;100,00;`,
        `01.04.2025;2;${DEMIR};Satış;50,00;`,
        '15.12.2025;3;128.01.044;İcra 2025/7;Şüpheli;100,00;',
        `15.12.2025;3;${CELIK};Şüpheli;;100,00`,
        `20.12.2025;4;${CELIK};Satış;1,00;`,
      ],
    ],
    '2025-12-31',
    [
      ['128.01.044', '101', '2025-03-01'],
      ['120.01.002', '50', '2025-04-01'],
    ],
  ],
  ...[
    {
      what: 'is owed something, too',
      opened: ['01.01.2026;1;320.01;M1;Çelik Yapı;Açılış;;30,00'],
      owes: '470',
    },
    { what: 'was paid', paid: ['01.07.2025;3;320.01.001;Çelik Yapı;Ödeme;30,00;'], owes: '500' },
  ].map(({ what, paid = [], opened = [], owes }): [string, Upload[], string, Row[]] => [
    `a customer who as a supplier ${what} keeps one debt and its age where a new program gives him one code`,
    [
      [
        `10.03.2025;1;${CELIK};Satış;500,00;`,
        '12.04.2025;2;320.01.001;Çelik Yapı;Alış;;30,00',
        ...paid,
        `31.12.2025;4;${DEMIR};Satış;1,00;`,
      ],
      {
        head: 'Tarih;Fiş No;Hesap Kodu;Cari Kodu;Cari Unvanı;Açıklama;Borç;Alacak',
        lines: [
          '01.01.2026;1;120.01;M1;Çelik Yapı;Açılış;500,00;',
          ...opened,
          '01.01.2026;1;120.01;M2;Demir Gıda;Açılış;1,00;',
        ],
      },
    ],
    '2026-01-31',
    [
      ['M1', owes, '2025-03-10'],
      ['M2', '1', '2025-12-31'],
    ],
  ]),
  [
    'a customer’s notes keep the age of his debt while a new program, which gives him one code, has no opening yet',
    [
      [
        `17.11.2025;1;${CELIK};Satış;100,00;`,
        `02.12.2025;2;${CELIK};Satış;50,00;`,
        '20.12.2025;3;121.01.001;Çelik Yapı;Senet;60,00;',
        `20.12.2025;3;${CELIK};Senet;;60,00`,
      ],
      {
        head: 'Tarih;Fiş No;Hesap Kodu;Cari Kodu;Cari Unvanı;Açıklama;Borç;Alacak',
        lines: [
          '05.01.2026;1;120.01;M1;Çelik Yapı;Satış;1,00;',
          '10.01.2026;2;121.01;M1;Çelik Yapı;Tahsilat;;60,00',
        ],
      },
    ],
    '2026-01-31',
    [['M1', '91', '2025-11-17']],
  ],
  [
    'a closing voucher amid a ledger of two years settles nobody',
    [
      [
        ...OF_2025,
        `31.12.2025;10;${CELIK};Kapanış fişi;;400.000,00`,
        `31.12.2025;10;${DEMIR};Kapanış fişi;;50,00`,
        `01.01.2026;1;${CELIK};Açılış fişi;400.000,00;`,
        `01.01.2026;1;${DEMIR};Açılış fişi;50,00;`,
        `30.04.2026;2;${DEMIR};Satış;7,00;`,
      ],
    ],
    '2026-04-30',
    [
      ['120.01.001', '400000', '2025-03-10', 'kesin'],
      ['120.01.002', '57', '2025-03-11', 'kesin'],
    ],
  ],
  [
    'an opening that only its number names keeps the age',
    [
      [`10.09.2025;5;${CELIK};Satış;4.000,00;`, `11.09.2025;6;${DEMIR};Satış;5,00;`],
      [`01.01.2026;AÇILIŞ;${CELIK};;4.000,00;`, `01.01.2026;AÇILIŞ;${DEMIR};;5,00;`],
    ],
    '2026-01-02',
    [
      ['120.01.001', '4000', '2025-09-10'],
      ['120.01.002', '5', '2025-09-11'],
    ],
  ],
  [
    'what the old year got after its ledger was read is a payment or a claim of its last day',
    [
      [
        `01.01.2025;1;${BORA};Açılış;1,00;`,
        `10.03.2025;5;${CELIK};Satış;600.000,00;`,
        `12.03.2025;6;${DEMIR};Satış;5,00;`,
      ],
      [
        `01.01.2026;1;${CELIK};Açılış;590.000,00;`,
        `01.01.2026;1;${DEMIR};Açılış;8,00;`,
        `01.01.2026;1;${BORA};Açılış;1,00;`,
      ],
    ],
    '2026-03-31',
    [
      ['120.01.001', '590000', '2025-03-10'],
      ['120.01.002', '8', '2025-03-12'],
      ['120.01.003', '1', '2025-01-01'],
    ],
  ],
  [
    'a program that gives codes to others and spells names otherwise keeps the age of each debt',
    [
      [
        '01.03.2025;1;120.01.001;Çelik Yapı A.Ş.;Satış;70,00;',
        '10.06.2025;2;120.01.002;Demir Gıda Ltd. Şti.;Satış;90,00;',
      ],
      [
        '01.01.2026;1;120.01.001;DEMİR GIDA LİMİTED Şİ;Açılış;90,00;',
        '01.01.2026;1;120.01.002;ÇELİK YAPI ANONİM ŞİR;Açılış;70,00;',
      ],
    ],
    '2026-01-31',
    [
      ['120.01.001', '90', '2025-06-10'],
      ['120.01.002', '70', '2025-03-01'],
    ],
  ],
  [
    'a new code is known by its name',
    [
      [`10.03.2025;5;${CELIK};Satış;600.000,00;`, `12.03.2025;6;${DEMIR};Satış;5,00;`],
      [
        '01.01.2026;1;120.05.A;ÇELİK YAPI;Açılış;600.000,00;',
        '01.01.2026;1;120.05.B;Gıda Demir;Açılış;5,00;',
      ],
    ],
    '2026-01-01',
    [
      ['120.05.A', '600000', '2025-03-10', 'kesin'],
      ['120.05.B', '5', '2026-01-01', 'kismi'],
    ],
  ],
  [
    'two firms of one group keep their ages under new codes',
    [
      ['10.03.2025;5;120.01.1;Bora Ltd. Şti.;Satış;600,00;', '12.03.2025;6;120.01.2;Bora A.Ş.;Satış;5,00;'],
      ['01.01.2026;1;120.05.1;Bora Ltd. Şti.;Açılış;600,00;', '01.01.2026;1;120.05.2;Bora A.Ş.;Açılış;5,00;'],
    ],
    '2026-01-01',
    [
      ['120.05.1', '600', '2025-03-10'],
      ['120.05.2', '5', '2025-03-12'],
    ],
  ],
  [
    'what a month’s ledger carries forward names only those who moved in it',
    [
      OF_2025.slice(0, 3),
      [
        `01.10.2025;;${CELIK};Nakli yekün;400.000,00;`,
        `05.10.2025;9;${CELIK};Satış;7,00;`,
        `01.10.2025;;${BORA};Nakli yekün;1.000,00;`,
        `31.10.2025;9;${BORA};Tahsilat;;900,00`,
      ],
    ],
    '2025-10-31',
    [
      ['120.01.001', '400007', '2025-03-10'],
      ['120.01.003', '100', '2025-01-01'],
      ['120.01.002', '50', '2025-03-11'],
    ],
  ],
  [
    'a statement without the balance with which it begins keeps that of the ledger',
    [
      [`01.01.2025;1;${CELIK};Açılış;700,00;`, `01.01.2025;1;${DEMIR};Açılış;5,00;`],
      {
        currency: 'TRY',
        lines: [`01.01.2025;2;${CELIK};Satış;30,00;`, `31.01.2025;3;${CELIK};Tahsilat;;10,00`],
      },
    ],
    '2025-01-31',
    [
      ['120.01.001', '720', '2025-01-01'],
      ['120.01.002', '5', '2025-01-01'],
    ],
  ],
  [
    'a debt that was moved to another account keeps its day',
    [
      [
        `10.01.2025;5;${CELIK};Satış;900,00;`,
        `20.12.2025;6;${CELIK};Şüpheli alacağa aktarma;;900,00`,
        '20.12.2025;6;128.01.001;ÇELİK YAPI A.Ş.;Şüpheli alacağa aktarma;900,00;',
        `15.03.2025;7;${DEMIR};Satış;1.000,00;`,
        `20.12.2025;8;${DEMIR};Mahsup;;800,00`,
        '20.12.2025;8;320.01.002;Demir Gıda;Mahsup;800,00;',
        '10.11.2025;9;320.01.002;Demir Gıda;Alış;;800,00',
      ],
    ],
    '2025-12-31',
    [
      ['128.01.001', '900', '2025-01-10'],
      ['120.01.002', '200', '2025-03-15'],
    ],
  ],
  [
    'an invoice booked late, which the next month’s ledger only carries forward, turns an advance into a debt',
    [
      [
        `01.01.2025;1;${DEMIR};Açılış;50,00;`,
        `18.08.2025;2;${CELIK};Tahsilat;;100,00`,
        `31.08.2025;3;${DEMIR};Satış;9,00;`,
      ],
      [
        `01.09.2025;;${CELIK};Nakli yekün;300,00;100,00`,
        `01.09.2025;;${DEMIR};Nakli yekün;59,00;`,
        `30.09.2025;4;${CELIK};Tahsilat;;50,00`,
      ],
    ],
    '2025-09-30',
    [
      ['120.01.001', '150', '2025-08-31', 'kismi'],
      ['120.01.002', '59', '2025-01-01'],
    ],
  ],
  [
    'who is paid for what was bought from him owes his own old invoice as before, also over the turn of the year',
    [
      [
        `01.06.2025;1;${CELIK};Satış;900,00;`,
        '10.06.2025;2;320.01.001;Çelik Yapı;Alış;;40,00',
        '20.06.2025;3;320.01.001;Çelik Yapı;Mahsup;40,00;',
        `20.06.2025;3;${CELIK};Mahsup;;40,00`,
        '31.12.2025;4;320.01.001;Çelik Yapı;Alış;;860,00',
      ],
      [
        `01.01.2026;1;${CELIK};Açılış;860,00;`,
        '01.01.2026;1;320.01.001;Çelik Yapı;Açılış;;860,00',
        '31.01.2026;2;320.01.001;Çelik Yapı;Ödeme;860,00;',
      ],
    ],
    '2026-01-31',
    [['120.01.001', '860', '2025-06-01']],
  ],
  [
    'the company’s own dollar account in a whole ledger is no debtor',
    [
      {
        currency: 'USD',
        lines: [
          `10.03.2025;1;${CELIK};Satış;500,00;`,
          '20.03.2025;2;102.02.001;Ziraat USD;Tahsilat;100,00;',
          `20.03.2025;2;${CELIK};Tahsilat;;100,00`,
        ],
      },
    ],
    '2025-03-31',
    [['120.01.001', '400', '2025-03-10']],
  ],
  [
    'a late debt that a whole ledger moves to other trade receivables is still owed',
    [
      [
        `10.01.2025;5;${CELIK};Satış;900,00;`,
        '10.01.2025;5;600.01;Satışlar;Satış;;900,00',
        `30.11.2025;6;${CELIK};Vadesi geçen alacak;;900,00`,
        '30.11.2025;6;127.01.001;Çelik Yapı;Vadesi geçen alacak;900,00;',
      ],
    ],
    '2025-12-31',
    [['127.01.001', '900', '2025-01-10']],
  ],
  [
    'a note that is renewed with interest keeps the age of its debt',
    [
      [
        `10.01.2025;5;${CELIK};Satış;900,00;`,
        `12.01.2025;6;${CELIK};Senet alındı;;900,00`,
        '12.01.2025;6;121.01.001;Çelik Yapı;Senet alındı;900,00;',
        '30.11.2025;7;121.01.001;Çelik Yapı;Yeni senet;960,00;',
        '30.11.2025;7;121.01.001;Çelik Yapı;Yenilenen senet;;900,00',
      ],
    ],
    '2025-12-31',
    [['121.01.001', '960', '2025-01-10']],
  ],
  [
    'neither a provision for a doubtful claim nor a deposit settles any of it',
    [
      [
        `10.01.2025;5;${CELIK};Satış;900,00;`,
        '30.11.2025;6;120.01.001;Çelik Yapı;Dava;;900,00',
        '30.11.2025;6;128.01.001;Çelik Yapı;Dava;900,00;',
        '31.12.2025;7;129.01.001;Çelik Yapı;Karşılık;;900,00',
        '31.12.2025;8;326.01.001;Çelik Yapı;Alınan depozito;;300,00',
      ],
      [
        '01.01.2026;1;128.01.001;Çelik Yapı;Açılış;900,00;',
        '01.01.2026;1;129.01.001;Çelik Yapı;Açılış;;900,00',
        `31.01.2026;2;${DEMIR};Satış;7,00;`,
      ],
    ],
    '2026-01-31',
    [
      ['128.01.001', '900', '2025-01-10'],
      ['120.01.002', '7', '2026-01-31'],
    ],
  ],
  [
    'what a year’s last voucher hands on to the next one is still owed',
    [
      [
        `05.11.2025;1;${CELIK};Satış;100,00;`,
        `06.11.2025;2;${DEMIR};Satış;30,00;`,
        `31.12.2025;9;${CELIK};Sonraki yıla devir;;100,00`,
        `31.12.2025;9;${DEMIR};Yıl sonu devir;;30,00`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '100', '2025-11-05'],
      ['120.01.002', '30', '2025-11-06'],
    ],
  ],
  [
    'what a year’s last voucher takes from everybody is still owed, whatever it is called',
    [
      [
        `05.11.2025;1;${CELIK};Satış;100,00;`,
        `06.11.2025;2;${DEMIR};Satış;30,00;`,
        `07.11.2025;3;${BORA};Satış;50,00;`,
        '07.11.2025;4;120.01.004;Ege;Satış;60,00;',
        '31.12.2025;8;120.01.004;Ege;Nakit;;60,00',
        `31.12.2025;9;${CELIK};Dönem sonu;;100,00`,
        `31.12.2025;9;${DEMIR};Dönem sonu;;30,00`,
        `31.12.2025;9;${BORA};Dönem sonu;;50,00`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '100', '2025-11-05'],
      ['120.01.003', '50', '2025-11-07'],
      ['120.01.002', '30', '2025-11-06'],
    ],
  ],
  ...['POS', 'Elden', 'Virman'].map((paid): [string, Upload[], string, Row[]] => [
    `what everybody paid on a year’s last day as “${paid}” is no longer owed`,
    [
      [CELIK, DEMIR, BORA].flatMap((customer) => [
        `05.11.2025;1;${customer};Satış;100,00;`,
        `31.12.2025;9;${customer};${paid};;100,00`,
      ]),
    ],
    '2025-12-31',
    [],
  ]),
  [
    'what a year’s last voucher takes is owed, though it names customers who are called like payments',
    [
      ['Kartal Yapı', 'Çekirdek Gıda', 'Demir'].flatMap((name, index) => [
        `05.11.2025;1;120.0${index};${name};Satış;100,00;`,
        `31.12.2025;9;120.0${index};${name};${name};;100,00`,
      ]),
    ],
    '2025-12-31',
    [
      ['120.00', '100', '2025-11-05'],
      ['120.01', '100', '2025-11-05'],
      ['120.02', '100', '2025-11-05'],
    ],
  ],
  [
    'what a single customer’s last line hands on is still owed',
    [[`05.11.2025;1;${CELIK};Satış;100,00;`, `31.12.2025;9;${CELIK};Sonraki döneme aktarım;;100,00`]],
    '2025-12-31',
    [['120.01.001', '100', '2025-11-05']],
  ],
  [
    'what a new year carries on is owed once, whatever the program calls it',
    [
      [`05.11.2025;1;${CELIK};Satış;100,00;`, `06.11.2025;2;${DEMIR};Satış;30,00;`],
      [
        `01.01.2026;1;${CELIK};Önceki yıldan nakil;100,00;`,
        `01.01.2026;1;${DEMIR};Hesap bakiyesi;30,00;`,
        `20.01.2026;2;${DEMIR};Satış;7,00;`,
      ],
    ],
    '2026-01-31',
    [
      ['120.01.001', '100', '2025-11-05'],
      ['120.01.002', '37', '2025-11-06'],
    ],
  ],
  [
    'whose payment was booked after its month had been loaded owes nothing beside whom the next one carries forward',
    [
      [
        `05.10.2025;1;${CELIK};Satış;100,00;`,
        `06.10.2025;2;${DEMIR};Satış;30,00;`,
        `07.10.2025;3;${BORA};Satış;50,00;`,
        '08.10.2025;4;120.01.004;Ege;Satış;9,00;',
      ],
      [
        `01.11.2025;;${CELIK};Devir;100,00;`,
        `01.11.2025;;${DEMIR};Devir;30,00;`,
        '01.11.2025;;120.01.004;Ege;Devir;9,00;',
        `20.11.2025;5;${CELIK};Satış;7,00;`,
      ],
    ],
    '2025-11-30',
    [
      ['120.01.001', '107', '2025-10-05'],
      ['120.01.002', '30', '2025-10-06'],
      ['120.01.004', '9', '2025-10-08'],
    ],
  ],
  [
    'whom a file of other customers leaves out with all of his group goes on beside what it carries forward',
    [
      [
        `05.10.2025;1;${CELIK};Satış;100,00;`,
        `06.10.2025;2;${DEMIR};Satış;30,00;`,
        '07.10.2025;3;120.02.001;Ege;Satış;9,00;',
      ],
      [
        `01.11.2025;;${CELIK};Devir;100,00;`,
        `01.11.2025;;${DEMIR};Devir;30,00;`,
        `20.11.2025;5;${BORA};Satış;7,00;`,
      ],
    ],
    '2025-11-30',
    [
      ['120.01.001', '100', '2025-10-05'],
      ['120.01.002', '30', '2025-10-06'],
      ['120.02.001', '9', '2025-10-07'],
      ['120.01.003', '7', '2025-11-20'],
    ],
  ],
  [
    'a customer abroad whom a file of two other groups leaves out still owes, too',
    [
      [
        `05.10.2025;1;${CELIK};Satış;100,00;`,
        `06.10.2025;2;${DEMIR};Satış;30,00;`,
        '07.10.2025;3;120.03.001;Ege;Satış;9,00;',
      ],
      [
        `01.11.2025;;${CELIK};Devir;100,00;`,
        `01.11.2025;;${DEMIR};Devir;30,00;`,
        '20.11.2025;5;120.02.001;Bora;Satış;7,00;',
      ],
    ],
    '2025-11-30',
    [
      ['120.01.001', '100', '2025-10-05'],
      ['120.01.002', '30', '2025-10-06'],
      ['120.03.001', '9', '2025-10-07'],
      ['120.02.001', '7', '2025-11-20'],
    ],
  ],
  [
    'who alone has a group, as each customer has, has paid where all others are carried forward',
    [
      [
        '05.10.2025;1;120.C.001;Çelik;Satış;100,00;',
        '06.10.2025;2;120.D.001;Demir;Satış;30,00;',
        '07.10.2025;3;120.E.001;Ege;Satış;9,00;',
      ],
      [
        '01.11.2025;;120.C.001;Çelik;Devir;100,00;',
        '01.11.2025;;120.D.001;Demir;Devir;30,00;',
        '20.11.2025;5;120.B.001;Bora;Satış;7,00;',
      ],
    ],
    '2025-11-30',
    [
      ['120.C.001', '100', '2025-10-05'],
      ['120.D.001', '30', '2025-10-06'],
      ['120.B.001', '7', '2025-11-20'],
    ],
  ],
  [
    'nobody’s debt is carried forward twice where one customer’s payment of last year is booked late',
    [
      [
        `05.12.2025;1;${CELIK};Satış;100,00;`,
        `06.12.2025;2;${DEMIR};Satış;30,00;`,
        `07.12.2025;3;${BORA};Satış;50,00;`,
      ],
      [
        `31.12.2025;;${CELIK};Devir;100,00;`,
        `31.12.2025;;${DEMIR};Devir;30,00;`,
        `31.12.2025;;${BORA};Devir;50,00;`,
        `10.01.2026;4;${BORA};Satış;7,00;`,
      ],
      [
        `31.01.2026;;${CELIK};Devir;100,00;`,
        `31.01.2026;;${DEMIR};Devir;30,00;`,
        `31.01.2026;;${BORA};Devir;7,00;`,
        `15.02.2026;5;${CELIK};Satış;1,00;`,
      ],
    ],
    '2026-02-28',
    [
      ['120.01.001', '101', '2025-12-05'],
      ['120.01.002', '30', '2025-12-06'],
      ['120.01.003', '7', '2026-01-10'],
    ],
  ],
  [
    'a month begins with what is still open, or with its payment, under the same word',
    [
      [
        `05.11.2025;1;${CELIK};Satış;100,00;`,
        `06.11.2025;2;${DEMIR};Satış;30,00;`,
        `07.11.2025;3;${BORA};Satış;50,00;`,
        '08.11.2025;4;120.01.004;Ege;Satış;9,00;',
      ],
      [
        `01.12.2025;1;${CELIK};Borç bakiyesi;100,00;`,
        `01.12.2025;2;${DEMIR};Kalan bakiye;;30,00`,
        `01.12.2025;3;${BORA};Kasım bakiyesi;50,00;`,
        '01.12.2025;4;120.01.004;Ege;Kalan borç;9,00;',
        `20.12.2025;3;${BORA};Satış;7,00;`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '100', '2025-11-05'],
      ['120.01.003', '57', '2025-11-07'],
      ['120.01.004', '9', '2025-11-08'],
    ],
  ],
  [
    'what a month opens under any name is owed once, as the ledger before it leaves it',
    [
      [`05.11.2025;1;${CELIK};Satış;300,00;`, `06.11.2025;2;${DEMIR};Satış;30,00;`],
      [
        `01.12.2025;;${CELIK};Geçen ay kalan;300,00;`,
        `01.12.2025;;${DEMIR};Geçen ay kalan;30,00;`,
        `20.12.2025;3;${CELIK};Satış;7,00;`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '307', '2025-11-05'],
      ['120.01.002', '30', '2025-11-06'],
    ],
  ],
  [
    'a new year that begins with “Toplam borç” forgets nobody who bought nothing since',
    [
      [`05.11.2025;1;${CELIK};Satış;300,00;`, `31.12.2025;2;${DEMIR};Satış;30,00;`],
      [
        `01.01.2026;;${CELIK};Toplam borç;300,00;`,
        `01.01.2026;;${DEMIR};Toplam borç;30,00;`,
        `20.01.2026;3;${CELIK};Satış;7,00;`,
      ],
    ],
    '2026-01-31',
    [
      ['120.01.001', '307', '2025-11-05'],
      ['120.01.002', '30', '2025-12-31'],
    ],
  ],
  [
    'what is bought on the day on which a month opens its accounts is new, also where neither says what it is',
    [
      [
        `05.11.2025;1;${CELIK};;300,00;`,
        `06.11.2025;2;${CELIK};;30,00;`,
        `07.11.2025;3;${DEMIR};;5,00;`,
        `08.11.2025;4;${DEMIR};;6,00;`,
      ],
      [
        `01.12.2025;;${CELIK};;330,00;`,
        `01.12.2025;;${DEMIR};;11,00;`,
        `01.12.2025;5;${BORA};;7,00;`,
        `20.12.2025;6;${CELIK};;1,00;`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '331', '2025-11-05'],
      ['120.01.002', '11', '2025-11-07'],
      ['120.01.003', '7', '2025-12-01'],
    ],
  ],
  [
    'a new year’s openings without a day forget nobody who bought nothing since',
    [
      [`05.11.2025;1;${CELIK};Satış;300,00;`, `31.12.2025;2;${DEMIR};Satış;30,00;`],
      {
        head: `${HEAD};Bakiye`,
        lines: [
          ';;120;Alıcılar;Devir;330,00;;330,00',
          `;;${CELIK};Devir;300,00;;300,00`,
          `20.01.2026;3;${CELIK};Satış;7,00;;307,00`,
          `21.01.2026;4;${CELIK};Satış;1,00;;308,00`,
          `;;${DEMIR};Devir;30,00;;30,00`,
        ],
      },
    ],
    '2026-01-31',
    [
      ['120.01.001', '308', '2025-11-05'],
      ['120.01.002', '30', '2025-12-31'],
    ],
  ],
  [
    'a fee that is as large as the one before it is owed, too, where that came on the day on which older ones were paid',
    [
      [
        `01.11.2025;;${CELIK};Devir;200,00;`,
        `01.11.2025;;${DEMIR};Devir;200,00;`,
        `05.11.2025;1;${CELIK};Aidat;100,00;`,
        `05.11.2025;2;${CELIK};Havale;;200,00`,
        `05.11.2025;3;${DEMIR};Aidat;100,00;`,
        `05.11.2025;4;${DEMIR};Havale;;200,00`,
      ],
      [
        `01.12.2025;5;${CELIK};Aidat;100,00;`,
        `01.12.2025;6;${DEMIR};Aidat;100,00;`,
        `20.12.2025;7;${CELIK};Masraf;1,00;`,
      ],
    ],
    '2025-12-31',
    [
      ['120.01.001', '201', '2025-11-05'],
      ['120.01.002', '200', '2025-11-05'],
    ],
  ],
  [
    'a fee is owed, too, where only what was charged beside the one before it is paid',
    [
      [
        `01.11.2025;1;${CELIK};Aidat;120,00;`,
        `01.11.2025;1;${CELIK};Su;20,00;`,
        `01.11.2025;2;${DEMIR};Aidat;100,00;`,
        `01.11.2025;2;${DEMIR};Su;30,00;`,
        `10.11.2025;3;${CELIK};Havale;;20,00`,
        `10.11.2025;4;${DEMIR};Havale;;30,00`,
      ],
      [`01.12.2025;5;${CELIK};Aidat;120,00;`, `01.12.2025;6;${DEMIR};Aidat;100,00;`],
    ],
    '2025-12-31',
    [
      ['120.01.001', '240', '2025-11-01'],
      ['120.01.002', '200', '2025-11-01'],
    ],
  ],
  [
    'a charge is owed, too, that is as large as the fees which everybody still owes',
    [
      [
        `01.10.2025;1;${CELIK};Aidat;10,00;`,
        `01.10.2025;1;${DEMIR};Aidat;10,00;`,
        `01.11.2025;2;${CELIK};Aidat;10,00;`,
        `01.11.2025;2;${DEMIR};Aidat;10,00;`,
      ],
      [`01.12.2025;3;${CELIK};Yakıt;20,00;`, `01.12.2025;3;${DEMIR};Yakıt;20,00;`],
    ],
    '2025-12-31',
    [
      ['120.01.001', '40', '2025-10-01'],
      ['120.01.002', '40', '2025-10-01'],
    ],
  ],
  [
    'what each month’s first day charges as “Borçlandırma” is owed, too',
    [[`01.11.2025;1;${CELIK};Borçlandırma;50,00;`], [`01.12.2025;2;${CELIK};Borçlandırma;50,00;`]],
    '2025-12-31',
    [['120.01.001', '100', '2025-11-01']],
  ],
  [
    'a rent that is as large as the unpaid one before it is owed, too',
    [
      [`01.11.2025;1;${CELIK};Kira;300,00;`, `01.11.2025;1;${DEMIR};Kira;30,00;`],
      [`01.12.2025;2;${CELIK};Kira;300,00;`, `01.12.2025;2;${DEMIR};Kira;30,00;`],
    ],
    '2025-12-31',
    [
      ['120.01.001', '600', '2025-11-01'],
      ['120.01.002', '60', '2025-11-01'],
    ],
  ],
  [
    'a revaluation has the age of what it revalues',
    [[`10.01.2025;5;${CELIK};Satış;1.000.000,00;`, `31.12.2025;6;${CELIK};Kur değerlemesi;190.000,00;`]],
    '2025-12-31',
    [['120.01.001', '1190000', '2025-01-10']],
  ],
  [
    'a revaluation is one in other words, too',
    [
      [
        `10.01.2025;5;${CELIK};Satış;1.000,00;`,
        `30.06.2025;6;${CELIK};Döviz değerlemesi;50,00;`,
        `30.09.2025;7;${CELIK};Kur değ. farkı;30,00;`,
        `31.12.2025;8;${CELIK};Kambiyo kârı;20,00;`,
      ],
    ],
    '2025-12-31',
    [['120.01.001', '1100', '2025-01-10']],
  ],
  [
    'who pays an exchange difference settles his oldest debt',
    [
      [
        `10.01.2025;5;${CELIK};Satış;60,00;`,
        `10.06.2025;6;${CELIK};Kur farkı faturası;60,00;`,
        `31.12.2025;7;${CELIK};Kur farkı tahsilatı;;60,00`,
      ],
    ],
    '2025-12-31',
    [['120.01.001', '60', '2025-06-10']],
  ],
  [
    'the ledger in lira of another year doesn’t take a dollar debt’s age',
    [
      {
        currency: 'USD',
        lines: [`18.03.2024;1;${CELIK};Satış;45.000,00;`, `19.03.2024;2;${DEMIR};Satış;1,00;`],
      },
      {
        currency: 'USD',
        lines: [`01.01.2025;1;${CELIK};Açılış;45.000,00;`, `01.01.2025;1;${DEMIR};Açılış;1,00;`],
      },
      [`18.03.2024;1;${CELIK};Satış;1.500.000,00;`],
    ],
    '2025-02-28',
    [
      ['120.01.001', '45000', '2024-03-18'],
      ['120.01.002', '1', '2024-03-19'],
    ],
  ],
  [
    'the bank’s own ledger beside that of the customers names no debtor',
    [
      [`01.01.2025;1;${CELIK};Açılış Fişi;100,00;`, `31.01.2025;2;${CELIK};Tahsilat;;40,00`],
      ['01.01.2025;1;102.01;Banka;Açılış Fişi;500,00;', '31.01.2025;2;102.01;Banka;Tahsilat;40,00;'],
    ],
    '2025-01-31',
    [['120.01.001', '60', '2025-01-01']],
  ],
])('balances of all ledgers together: %s', async (_, uploads, asOf, expected) => {
  // The late invoice shows how a date may arise: Çelik Yapı has paid 100 in advance by August, and
  // September carries 300 in debit and 100 in credit, so 200 − 50 = 150 are owed. The invoice of
  // 300 itself stands in no file. It gets the last day of the ledger before, 31 August, and the
  // balance is marked as partial.
  const { rows } = await agingOf(uploads, { asOf });
  // Each row is cut to the length of its expected one, so a case may leave out the status. A
  // surplus row has no counterpart, and slicing to undefined keeps it whole, so it still fails the
  // comparison. The order counts, too: the expected rows stand by falling balance.
  expect(rows?.map((row, index) => row.slice(0, expected[index]?.length))).toEqual(expected);
});

// The one account 128.01 collects 100 from Çelik Yapı, owed since March, and 30 from Demir Gıda,
// owed since April. The receipt of 100 in January settles the older claim, and 30 remain since 1
// April. When the account is asked for alone, these dates can be found only in the entries of the
// two customers, so the result must be the same as among all.
test.each([
  ['among all', null],
  ['alone', '128.01'],
])(
  'claims of several customers keep their ages on the one account for doubtful claims: %s',
  async (_, counterpartyCode) => {
    const uploads = [
      [
        `01.03.2025;1;${CELIK};Satış;100,00;`,
        `01.04.2025;2;${DEMIR};Satış;50,00;`,
        '15.12.2025;3;128.01;Şüpheli Alacaklar;Şüpheli;130,00;',
        `15.12.2025;3;${CELIK};Şüpheli;;100,00`,
        `15.12.2025;3;${DEMIR};Şüpheli;;30,00`,
      ],
      [
        '01.01.2026;1;128.01;Şüpheli Alacaklar;Açılış;130,00;',
        `01.01.2026;1;${DEMIR};Açılış;20,00;`,
        '05.01.2026;2;128.01;Şüpheli Alacaklar;Tahsilat;;100,00',
      ],
    ];
    const { rows } = await agingOf(uploads, { asOf: '2026-01-31', counterpartyCode });
    // Demir Gıda's remaining 20 form a smaller row in the run among all, so the collective account
    // comes first in both runs.
    expect(rows?.[0]?.slice(0, 3)).toEqual(['128.01', '30', '2025-04-01']);
  },
);

// Çelik Yapı owes 700 − 200 = 500 as a customer and is owed 250 − 200 = 50 as a supplier. On
// balance he is a debtor with 450, and a list of what the company owes must not show him as
// overpaid. Bora, who got 30 without any purchase, does belong there with −30. The payment of 50
// in January clears Çelik's supplier side, and the list stays the same on both dates.
test.each(['2025-12-31', '2026-01-31'])(
  'a supplier who owes more as a customer is no overpaid supplier, before and after an opening: %s',
  async (asOf) => {
    const uploads = [
      [
        '06.06.2025;1;120.01.001;Çelik Yapı;Satış;700,00;',
        '07.07.2025;2;320.01.001;Çelik Yapı;Alış;;250,00',
        '30.09.2025;3;320.01.001;Çelik Yapı;Mahsup;200,00;',
        '30.09.2025;3;120.01.001;Çelik Yapı;Mahsup;;200,00',
        '01.10.2025;4;320.01.002;Bora;Havale;30,00;',
        '31.12.2025;5;320.01.003;Demir Gıda;Alış;;9,00',
      ],
      [
        '01.01.2026;1;120.01.001;Çelik Yapı;Açılış;500,00;',
        '01.01.2026;1;320.01.001;Çelik Yapı;Açılış;;50,00',
        '01.01.2026;1;320.01.002;Bora;Açılış;30,00;',
        '01.01.2026;1;320.01.003;Demir Gıda;Açılış;;9,00',
        '31.01.2026;2;320.01.001;Çelik Yapı;Ödeme;50,00;',
      ],
    ];
    const { rows } = await agingOf(uploads, { asOf, direction: 'borc' });
    expect(rows?.map(([key, balance]) => [key, balance])).toEqual([
      ['320.01.003', '9'],
      ['320.01.002', '-30'],
    ]);
  },
);

// The customer account ends 2025 at 700 − 300 − 400 = 0, since the debt has moved to a note on 121
// and a disputed claim on 128. The new year opens only these two. The customer is linked to the
// code 120.01.001, which has no line in the new file, and still his total has to be 300 + 400 =
// 700.
test('after an opening a customer’s own balance holds his notes and disputed debts, too', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const before = [
    '06.06.2025;1;120.01.001;Çelik Yapı;Satış;700,00;',
    '30.09.2025;2;120.01.001;Çelik Yapı;Senet alındı;;300,00',
    '30.09.2025;2;121.01.001;Çelik Yapı;Senet alındı;300,00;',
    '31.12.2025;3;120.01.001;Çelik Yapı;Dava;;400,00',
    '31.12.2025;3;128.01.001;Çelik Yapı;Dava;400,00;',
  ];
  const since = [
    '01.01.2026;1;121.01.001;Çelik Yapı;Açılış;300,00;',
    '01.01.2026;1;128.01.001;Çelik Yapı;Açılış;400,00;',
  ];
  for (const lines of [before, since]) await importLedger(core, companyId, [HEAD, ...lines]);
  // The link names only the customer account; the note and the disputed claim have to be found
  // through it.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01.001' });
  const asked = { companyId, periodId, direction: 'alacak', accountPrefix: '', asOf: '2026-01-01' } as const;
  const { report } = await owner.call('musteri.agingReport', { ...asked, customerId });
  expect(report?.totalBalance.value).toBe('700');
  // Asked among all, the same sum must stand in one row that carries the link, not in a row for
  // each account.
  const ofAll = await owner.call('musteri.agingReport', asked);
  expect(ofAll.report?.rows).toMatchObject([
    { balance: { value: '700' }, linkedCustomer: { id: customerId } },
  ]);
});

// Çelik Yapı owes 900 + 300 = 1.200 at the end of 2025, and the new year opens with 900 or doesn't
// mention him. Either way something is missing, and it has to be told in four places: in the
// report and in the letter candidates, each for both years. Letters already made for the old year
// must be marked as outdated, too.
test.each([
  ['less', [`01.01.2026;1;${CELIK};Açılış;900,00;`], '900,00'],
  ['nothing', [], '0,00'],
])(
  'a new year that opens with %s of what a customer owed says so, in his letter of both years, too',
  async (_, opened, left) => {
    const { core, owner, companyId, periodId: lastYear } = await testCustomers();
    const { id: thisYear } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    const others = [DEMIR, BORA].map((party) => `${party};Açılış;50,00;`);
    const capital = '500.01;Sermaye;Açılış;;1.000,00';
    // The lines are written without date and voucher, so that the same parties and the same
    // capital can open both years.
    const before = [`${CELIK};Açılış;900,00;`, ...others, capital].map((line) => `01.01.2025;1;${line}`);
    const since = [...others, capital].map((line) => `01.01.2026;1;${line}`);
    await importLedger(core, companyId, [
      HEAD,
      ...before,
      `31.12.2025;2;${CELIK};Satış;300,00;`,
      '31.12.2025;2;600.01;Satışlar;Satış;;300,00',
    ]);
    const letters = { companyId, yon: 'musteri' } as const;
    const old = {
      ...letters,
      periodId: lastYear,
      tarih: '2025-12-31',
      anahtarlar: ['120.01.001', '120.01.002'],
    };
    // The letters have to exist before the new year's file is loaded, because outdatedLetters
    // passes over those made after the last change of a ledger.
    await owner.call('cariMutabakat.uret', old);
    await importLedger(core, companyId, [
      HEAD,
      ...opened,
      ...since,
      `31.01.2026;2;${CELIK};Satış;5,00;`,
      '31.01.2026;2;600.01;Satışlar;Satış;;5,00',
    ]);
    const { items } = await owner.call('cariMutabakat.liste', { companyId });
    // Demir Gıda has a letter as well, but opens with the same 50 that he owed. Only the letter of
    // Çelik Yapı may carry the doubt.
    const doubted = items.filter(({ outdated }) => outdated?.includes(`açılışta ${left} ₺`));
    expect(doubted.map(({ anahtar }) => anahtar)).toEqual(['120.01.001']);
    // The old year is asked after the new file has been loaded, so its own last day, too, must
    // show what the opening says.
    for (const [periodId, asOf] of [
      [thisYear, '2026-01-31'],
      [lastYear, '2025-12-31'],
    ] as const) {
      const asked = { companyId, periodId, direction: 'alacak', accountPrefix: '', asOf } as const;
      const { report } = await owner.call('musteri.agingReport', asked);
      const { adaylar } = await owner.call('cariMutabakat.adaylar', { ...letters, periodId, tarih: asOf });
      const warned = adaylar.filter(({ uyarilar }) => uyarilar.length);
      expect(warned.map(({ anahtar }) => anahtar)).toEqual(['120.01.001']);
      for (const text of [report?.notes.join(), warned[0]?.uyarilar.join()])
        expect(text).toContain(`(120.01.001 Çelik Yapı 31.12.2025 tarihinde 1.200,00 ₺, açılışta ${left} ₺)`);
    }
  },
);

// October's file ends on the 28th, while November's carried sums are dated 31 October, a day
// before its month. The sums agree with what was left: 150, 200 and 300, together 650, and the
// sale of 5 makes 655. The days in between must raise no doubt, hence the final status and the
// empty notes.
test('a month that carries forward on the day before it follows the last one, though nobody moved in its last days', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, [
    HEAD,
    ...[CELIK, DEMIR, BORA].map((party, at) => `01.01.2025;1;${party};Açılış Fişi;${at + 1}00,00;`),
    `28.10.2025;2;${CELIK};Satış;50,00;`,
  ]);
  await importLedger(core, companyId, [
    HEAD,
    `31.10.2025;;${CELIK};Nakli Yekün;150,00;`,
    `31.10.2025;;${DEMIR};Nakli Yekün;200,00;`,
    `31.10.2025;;${BORA};Nakli Yekün;300,00;`,
    `30.11.2025;3;${CELIK};Satış;5,00;`,
  ]);
  const asked = { companyId, periodId, direction: 'alacak', asOf: '2025-11-30' } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  expect(report).toMatchObject({ totalBalance: { value: '655', status: 'kesin' }, notes: [] });
});

// January's file ends on the 20th, so eleven days lie before February without any lines. If
// February carries forward exactly what was owed, 150 and 200, nothing can be missing and the
// total is final. With 190 for Demir Gıda, something happened in the days between that no file
// shows, and the total is only partial.
test.each([
  ['200,00', 'kesin'],
  ['190,00', 'kismi'],
])(
  'days without a file, after which a month carries forward %s where 200 were owed, leave it %s',
  async (carried, status) => {
    const { core, owner, companyId, periodId } = await testCustomers();
    await importLedger(core, companyId, [
      HEAD,
      `01.01.2025;1;${CELIK};Açılış Fişi;100,00;`,
      `01.01.2025;1;${DEMIR};Açılış Fişi;200,00;`,
      `20.01.2025;2;${CELIK};Satış;50,00;`,
    ]);
    await importLedger(core, companyId, [
      HEAD,
      `01.02.2025;;${CELIK};Devir;150,00;`,
      `01.02.2025;;${DEMIR};Devir;${carried};`,
      `28.02.2025;3;${CELIK};Satış;5,00;`,
    ]);
    const asked = { companyId, periodId, direction: 'alacak', asOf: '2025-02-28' } as const;
    const { report } = await owner.call('musteri.agingReport', asked);
    expect(report?.totalBalance.status).toBe(status);
  },
);

// September leaves Demir Gıda with 200, and October carries only 50 for him, while the other two
// agree. His letter of 30 September is the only one to become outdated, and the report of that
// same day names both sums, although the contradiction comes from a file of the following month.
test('a month that carries less forward than the last one left says so, in the letters of its last day, too', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const before = [CELIK, DEMIR, BORA].map(
    (party, at) => `02.09.2025;${at + 1};${party};Satış;${at + 1}00,00;`,
  );
  await importLedger(core, companyId, [HEAD, ...before]);
  const letters = { companyId, periodId, yon: 'musteri', tarih: '2025-09-30' } as const;
  const anahtarlar = ['120.01.001', '120.01.002', '120.01.003'];
  // The September file begins with sales and no carried balance, so the letters are requested with
  // the coverage warning accepted.
  await owner.call('cariMutabakat.uret', { ...letters, anahtarlar, kapsamUyarisiOnaylandi: true });
  // These lines are imported with neither date nor voucher number, so the day to which the carried
  // sums belong must be worked out from the rest of the file.
  const carried = [`${CELIK};Devir;100,00;`, `${DEMIR};Devir;50,00;`, `${BORA};Devir;300,00;`];
  // The first day of the month on which anybody moves.
  await importLedger(core, companyId, [
    HEAD,
    ...carried.map((line) => `;;${line}`),
    `02.10.2025;4;${BORA};Satış;5,00;`,
  ]);
  const { items } = await owner.call('cariMutabakat.liste', { companyId });
  // All three have a letter, and only the one whose carried sum differs may be flagged.
  expect(items.filter(({ outdated }) => outdated).map(({ anahtar }) => anahtar)).toEqual(['120.01.002']);
  const { report } = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    direction: 'alacak',
    asOf: '2025-09-30',
  });
  expect(report?.notes.join()).toContain('200,00 ₺, açılışta 50,00 ₺');
});

// 2025 ends at 900 + 300 = 1.200, but 2026 opens with 900. February then carries 905, which agrees
// with January's 900 + 5. This later agreement must not hide the gap of 300 at the turn of the
// year: the note is expected even when the report is asked two files later.
test('a new year that opens a customers’ own ledger with less than the last one left says so', async () => {
  const before = [`01.01.2025;1;${CELIK};Açılış;900,00;`, `31.12.2025;2;${CELIK};Satış;300,00;`];
  const since = [`01.01.2026;1;${CELIK};Açılış;900,00;`, `31.01.2026;2;${CELIK};Satış;5,00;`];
  const later = [`01.02.2026;1;${CELIK};Devir;905,00;`, `28.02.2026;2;${CELIK};Satış;5,00;`];
  const { notes } = await agingOf([before, since, later], { asOf: '2026-02-28' });
  expect(notes?.join()).toContain('31.12.2025 tarihinde 1.200,00 ₺, açılışta 900,00 ₺');
});

// Seven months with sales of 300 + 5 give 7 × 305 = 2.135. Each file starts with a debit on the
// first day of its month, January included, but as a sale and not as an opening. So nothing is
// known of the time before 1 July, and the balance has to remain partial with a note that names
// this day.
test('movements alone don’t tell in a new year either what was owed before the first of them', async () => {
  const months = ['07.2025', '08.2025', '09.2025', '10.2025', '11.2025', '12.2025', '01.2026'].map(
    (month) => [`01.${month};1;${CELIK};Satış;300,00;`, `28.${month};2;${CELIK};Satış;5,00;`],
  );
  const { rows, notes } = await agingOf(months, { asOf: '2026-01-28' });
  expect([rows?.[0]?.[1], rows?.[0]?.[3]]).toEqual(['2135', 'kismi']);
  expect(notes?.join()).toContain('01.07.2025 gününden önceki bakiyeler eksik');
});

// The opening of 2026 names Demir Gıda and Bora but not Çelik Yapı, so his old 900 are taken as
// settled and only the sale of 5 is owed. That he is missing shows only in the lines of the
// others. A question for his code alone must therefore come to the same 5 and not to 905.
test('a customer whom his ledger’s new year leaves out owes alone what he owes among all', async () => {
  const ofOthers = [DEMIR, BORA].map((party) => `1;${party};Açılış;50,00;`);
  const uploads = [
    [`01.01.2025;1;${CELIK};Açılış;900,00;`, ...ofOthers.map((line) => `01.01.2025;${line}`)],
    [...ofOthers.map((line) => `01.01.2026;${line}`), `31.01.2026;2;${CELIK};Satış;5,00;`],
  ];
  for (const counterpartyCode of [null, '120.01.001']) {
    const { rows } = await agingOf(uploads, { asOf: '2026-01-31', counterpartyCode });
    // In the run among all the other customers have rows, too, so the test looks for this one row
    // instead of comparing the list.
    expect(rows).toContainEqual(['120.01.001', '5', '2026-01-31', 'kesin']);
  }
});

// Several lines on the first day of a month contain words for carrying over or opening, yet they
// are ordinary movements. Çelik Yapı comes to 500 + 60 − 200 − 60 + 1 − 100 = 201 and Demir Gıda
// to 200 − 10 + 2 − 5 = 187. If one of these files were read as starting with an opening, its
// first lines would replace the balances instead of changing them.
test('a debt that changes hands on a ledger’s first day opens nothing, and the bank that pays is no debtor', async () => {
  const january = [
    `01.01.2026;1;${CELIK};Açılış;500,00;`,
    '01.01.2026;1;500.01;Sermaye;Açılış;;500,00',
    `31.01.2026;2;${CELIK};Satış;60,00;`,
    '31.01.2026;2;600.01;Satışlar;Satış;;60,00',
  ];
  // The 200 move from one customer to the other within one voucher. The bank's line at the end of
  // the month must not turn it into a debtor, so no third row is expected.
  const february = [
    `01.02.2026;3;${DEMIR};Bölünme devri;200,00;`,
    `01.02.2026;3;${CELIK};Bölünme devri;;200,00`,
    '28.02.2026;4;102.01;Banka;Tahsilat;10,00;',
    `28.02.2026;4;${DEMIR};Tahsilat;;10,00`,
  ];
  const march = [
    `01.03.2026;5;${CELIK};Senet devri;;60,00`,
    `01.03.2026;6;${CELIK};Mağaza açılışı sponsorluk faturası;1,00;`,
    `31.03.2026;7;${DEMIR};Satış;2,00;`,
  ];
  // Here one customer's share is credited and the other words concern a shop's opening; neither
  // says what was owed at the start of March.
  const april = [
    `01.04.2026;8;${CELIK};Açık hesap devri;;100,00`,
    `01.04.2026;9;${DEMIR};Açılış kampanyası iadesi;;5,00`,
  ];
  const { rows } = await agingOf([january, february, march, april], { asOf: '2026-04-30' });
  expect(rows?.map(([key, balance]) => [key, balance])).toEqual([
    ['120.01.001', '201'],
    ['120.01.002', '187'],
  ]);
});

// The texts speak of settling an account or an invoice and resemble the name of a closing voucher,
// and two of them stand on the year's last day. They are payments nevertheless: 900 − 900 leaves
// nothing, and the customer has no row. Setting the line aside as a closing would leave 900 as
// owed.
test.each([
  ['20.10.2025', 'Hesap kapama'],
  ['31.12.2025', 'Fatura kapama'],
  ['31.12.2025', 'Hesap kapama'],
])('who pays all that he owes on a ledger’s last day (%s, "%s") owes nothing', async (day, text) => {
  const card = [`01.01.2025;1;${CELIK};Açılış;900,00;`, `${day};2;${CELIK};${text};;900,00`];
  expect((await agingOf([card], { asOf: '2025-12-31' })).rows).toEqual([]);
});

// The three dollar files give 500 + 70 − 100 = 470, which the new year opens again, and 470 − 20 =
// 450. Payments go against the oldest invoice, so of the 500 of March 380 are still open and the
// age stays at 1 March. The lira ledger of Demir Gıda lies beside them and must add no row.
test('a customer’s dollars are read from all months’ dollar ledgers, with their age over the turn of the year', async () => {
  const inDollars = (...lines: string[]): Upload => ({ currency: 'USD', lines });
  const { rows } = await agingOf(
    [
      [`01.03.2025;1;${DEMIR};Satış;90,00;`],
      inDollars(`01.03.2025;1;${CELIK};Satış;500,00;`),
      inDollars(`05.12.2025;2;${CELIK};Satış;70,00;`, `31.12.2025;3;${CELIK};Tahsilat;;100,00`),
      inDollars(`01.01.2026;1;${CELIK};Açılış;470,00;`, `31.01.2026;2;${CELIK};Tahsilat;;20,00`),
    ],
    { asOf: '2026-01-31', para: 'USD' },
  );
  expect(rows).toEqual([['120.01.001', '450', '2025-03-01', 'kesin']]);
});

// The dollar ledger ends in March with 1 + 9 = 10, and for April there is only a lira ledger,
// which touches the dollar account once. A revaluation at the month's end changes lira alone, so
// the 10 dollars are final. A sale means that dollars moved which no file shows, so the same 10
// are only partial.
test.each([
  ['nobody paid or bought in dollars', 'Dönem sonu kur değerlemesi', 'kesin'],
  ['the dollar ledger is missing', 'Satış', 'kismi'],
])('dollar balances after a month in which %s', async (_, text, status) => {
  const dollars = '120.02.001;Çelik Yapı';
  const { rows } = await agingOf(
    [
      [`01.01.2025;1;${DEMIR};Açılış;90,00;`, `31.03.2025;2;${dollars};Satış;500,00;`],
      {
        currency: 'USD',
        lines: [`01.01.2025;1;${dollars};Açılış;1,00;`, `31.03.2025;2;${dollars};Satış;9,00;`],
      },
      [`01.04.2025;3;${DEMIR};Satış;90,00;`, `30.04.2025;4;${dollars};${text};5,00;`],
    ],
    { asOf: '2025-04-30', para: 'USD' },
  );
  expect(rows).toEqual([['120.02.001', '10', '2025-01-01', status]]);
});

// The invoice of 900 has 300 left at the year's end, and the opening repeats only this rest. The
// open item must keep its date and its first amount of 900, with 300 − 50 = 250 remaining. Taking
// the opening line for the item would show an invoice of 300 that never existed.
test('an invoice of which a part is paid keeps its amount when a new year carries on the rest', async () => {
  const { items } = await agingOf(
    [
      [`05.11.2025;1;${CELIK};Satış;900,00;`, `20.12.2025;2;${CELIK};Tahsilat;;600,00`],
      [`01.01.2026;1;${CELIK};Açılış;300,00;`, `31.01.2026;2;${CELIK};Tahsilat;;50,00`],
    ],
    { asOf: '2026-01-31' },
  );
  expect(items).toMatchObject([{ txDate: '2025-11-05', originalMinor: 900_00, remainingMinor: 250_00 }]);
});

// No file opens 2026, and February carries forward only what January moved: 70 for Çelik Yapı and
// −20 for Demir Gıda. These sums must not replace the debts of 2025. So Çelik owes 900 + 70 − 100
// = 870 and Demir 50 − 20 + 1 = 31. Read as full balances, the carried sums would end at −30 and
// −19. Bora, who has no line in 2026, keeps his 5.
test('until a new year is opened, its months carry forward only their own year', async () => {
  const { rows } = await agingOf(
    [
      [
        `01.01.2025;1;${BORA};Açılış;5,00;`,
        `10.03.2025;2;${CELIK};Satış;900,00;`,
        `31.12.2025;3;${DEMIR};Satış;50,00;`,
      ],
      [`05.01.2026;1;${CELIK};Satış;70,00;`, `31.01.2026;2;${DEMIR};Tahsilat;;20,00`],
      [
        `01.02.2026;;${CELIK};Nakli Yekün;70,00;`,
        `10.02.2026;3;${CELIK};Tahsilat;;100,00`,
        `01.02.2026;;${DEMIR};Nakli Yekün;;20,00`,
        `28.02.2026;4;${DEMIR};Satış;1,00;`,
      ],
    ],
    { asOf: '2026-02-28' },
  );
  expect(rows?.map(([key, balance, since]) => [key, balance, since])).toEqual([
    ['120.01.001', '870', '2025-03-10'],
    ['120.01.002', '31', '2025-12-31'],
    ['120.01.003', '5', '2025-01-01'],
  ]);
});

// Two further forms of a new year that isn't opened yet. With whole books, February carries all
// accounts of January, and the customer comes to 900 + 70 + 1 = 971. With new codes, the debts of
// 2025 must first be matched by name: 900 + 70 − 100 = 870 for Çelik Yapı and 50 + 1 = 51 for
// Demir Gıda. In both the carried 70 is January's sale and may count only once.
test.each([
  [
    'of all accounts',
    [
      [`10.03.2025;1;${CELIK};Satış;900,00;`, '31.12.2025;1;600;Satışlar;Satış;;900,00'],
      [
        `05.01.2026;1;${CELIK};Satış;70,00;`,
        '05.01.2026;1;600;Satışlar;Satış;;70,00',
        '31.01.2026;2;770;Giderler;Kira;20,00;',
        '31.01.2026;2;102;Banka;Kira;;20,00',
      ],
      [
        `01.02.2026;;${CELIK};Devir;70,00;`,
        '01.02.2026;;600;Satışlar;Devir;;70,00',
        '01.02.2026;;770;Giderler;Devir;20,00;',
        '01.02.2026;;102;Banka;Devir;;20,00',
        `28.02.2026;3;${CELIK};Satış;1,00;`,
        '28.02.2026;3;600;Satışlar;Satış;;1,00',
      ],
    ],
    [['120.01.001', '971']],
  ],
  [
    'under new codes',
    [
      [`10.03.2025;1;${CELIK};Satış;900,00;`, `31.12.2025;2;${DEMIR};Satış;50,00;`],
      ['31.01.2026;1;120.10.7;Çelik Yapı;Satış;70,00;'],
      [
        '01.02.2026;;120.10.7;Çelik Yapı;Devir;70,00;',
        '10.02.2026;2;120.10.7;Çelik Yapı;Tahsilat;;100,00',
        '28.02.2026;3;120.10.8;Demir Gıda;Satış;1,00;',
      ],
    ],
    [
      ['120.10.7', '870'],
      ['120.10.8', '51'],
    ],
  ],
])(
  'a new year’s months without its opening add to what was owed before: %s',
  async (_, uploads, expected) => {
    const { rows } = await agingOf(uploads, { asOf: '2026-02-28' });
    expect(rows?.map(([key, balance]) => [key, balance])).toEqual(expected);
  },
);

// The dollar ledger ends in March, and in April the lira ledger shows a sale to Bora, whose code
// lies in the same group as the dollar accounts. If he bought in lira in February already, while
// the dollar ledger of that time has nothing of him, April says nothing about dollars. If he
// appears for the first time, he may be a dollar customer, and the balances become partial.
test.each([
  ['has its own ledger in lira only', ['15.02.2025;2;120.02.002;Bora;Satış;70,00;'], 'kesin'],
  ['may be new, and buy in dollars', [], 'kismi'],
])('dollar balances beside a customer of the same group who %s', async (_, earlier, status) => {
  const dollars = '120.02.001;Çelik Yapı';
  const { rows } = await agingOf(
    [
      {
        currency: 'USD',
        lines: [
          `01.01.2025;1;${dollars};Açılış;1,00;`,
          '01.01.2025;1;120.02.003;Deniz;Açılış;1,00;',
          `31.03.2025;3;${dollars};Satış;9,00;`,
        ],
      },
      [
        `01.01.2025;1;${dollars};Açılış;50,00;`,
        '01.01.2025;1;120.02.003;Deniz;Açılış;50,00;',
        ...earlier,
        `31.03.2025;3;${dollars};Satış;500,00;`,
        '30.04.2025;4;120.02.002;Bora;Satış;5,00;',
      ],
    ],
    { asOf: '2025-04-30', para: 'USD' },
  );
  // Only the largest balance is compared, 1 + 9 = 10; the third customer of the group keeps his
  // single dollar in a row of his own.
  expect(rows?.[0]).toEqual(['120.02.001', '10', '2025-01-01', status]);
});

// Lines in euros and in lira stand in the same file, told apart by the last column. In April Çelik
// Yapı alone moves in euros, which must not cast doubt on Demir Gıda's 20. The expected 70 + 1 =
// 71 and 20 are both final.
test('euro balances after a month in which one customer alone moved in euros', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const months = [
    [
      `01.01.2025;1;${CELIK};Açılış;70,00;;EUR`,
      `01.01.2025;1;${DEMIR};Açılış;20,00;;EUR`,
      `31.03.2025;2;${BORA};Satış;5,00;;TL`,
    ],
    [`01.04.2025;3;${BORA};Satış;6,00;;TL`, `30.04.2025;4;${CELIK};Satış;1,00;;EUR`],
  ];
  // Each month is imported twice from the same lines, once as the euro ledger and once as the lira
  // ledger, so each period is covered in both currencies.
  for (const lines of months)
    for (const currency of ['EUR', 'TRY'])
      await importLedger(core, companyId, [`${HEAD};Döviz`, ...lines], { currency });
  const asked = { companyId, periodId, direction: 'alacak', asOf: '2025-04-30', para: 'EUR' } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  expect(report?.rows.map(({ balance }) => [balance.value, balance.status])).toEqual([
    ['71', 'kesin'],
    ['20', 'kesin'],
  ]);
});

// Çelik Yapı has paid 60 in advance on account 340 and owes an invoice of 100. No voucher sets one
// against the other, so the report keeps the 100 and mentions the advance in a note. Bora's
// advance of 70 isn't mentioned, as he has no open invoice. The test runs in lira and in dollars
// to see that the note uses the ledger's own currency.
test.each([
  ['TRY', '60,00 ₺'],
  ['USD', '60,00 $'],
])(
  'an advance in %s that no voucher has set off beside an invoice of the same name is said',
  async (currency, advance) => {
    const lines = [
      '01.10.2025;1;340.01.001;Çelik Yapı;Avans;;60,00',
      '01.10.2025;1;340.01.003;Bora;Avans;;70,00',
      `05.11.2025;2;${CELIK};Satış;100,00;`,
      `05.11.2025;3;${DEMIR};Satış;30,00;`,
    ];
    const { rows, notes } = await agingOf([{ currency, lines }], { asOf: '2025-12-31', para: currency });
    expect(rows?.map(([key, balance]) => [key, balance])).toEqual([
      ['120.01.001', '100'],
      ['120.01.002', '30'],
    ]);
    // The text runs on without a gap from the colon to the full stop, so another name in the list
    // would make this fail.
    expect(notes?.join()).toContain(`ayrıca duruyor: Çelik Yapı (340.01.001) ${advance}. Fatura`);
  },
);

// The invoice of 100 euros was booked at 5.000 lira, the receipt of 98 euros at 5.145, which is a
// rate of 52,5 instead of 50. In lira the customer seems to have paid 145 too much, in euros 2 are
// open. That difference comes from the rate and must not produce a note that the 2 euros were paid
// in another currency.
test('a bank’s costs of a euro payment are no other currency’s, though the rate has risen since the invoice', async () => {
  const moves = (sold: string, paid: string) => [
    `01.11.2025;1;${CELIK};Satış;${sold};`,
    `05.12.2025;2;${CELIK};Tahsilat;;${paid}`,
  ];
  const { rows, notes } = await agingOf(
    [moves('5.000,00', '5.145,00'), { currency: 'EUR', lines: moves('100,00', '98,00') }],
    { asOf: '2025-12-31', para: 'EUR' },
  );
  expect(rows?.map(([, balance]) => balance)).toEqual(['2']);
  expect(notes?.join()).not.toContain('Çelik Yapı');
});

// The euro ledger shows an invoice of 100 without any payment. A receipt of 115 in the dollar
// ledger has to be mentioned, and so has a lira account that is settled in full with 5.000. A lira
// payment of 900 out of 5.000 leaves most of it open there as well, so nothing is said. The open
// 100 euros themselves stay in the report in all three cases.
test.each([
  [
    'in dollars',
    { currency: 'USD', lines: [`05.12.2025;2;${CELIK};Tahsilat;;115,00`] },
    '5.000,00',
    'USD muavininde',
  ],
  ['in lira', null, '5.000,00', 'TL muavininde bakiyesi kapanmış'],
  ['only in part', null, '900,00', undefined],
])('a euro invoice that was paid %s isn’t open without a word', async (_, dollars, paid, told) => {
  const { rows, notes } = await agingOf(
    [
      [`01.11.2025;1;${CELIK};Satış;5.000,00;`, `05.12.2025;2;${CELIK};Tahsilat;;${paid}`],
      { currency: 'EUR', lines: [`01.11.2025;1;${CELIK};Satış;100,00;`] },
      ...(dollars ? [dollars] : []),
    ],
    { asOf: '2025-12-31', para: 'EUR' },
  );
  expect(rows?.map(([, balance]) => balance)).toEqual(['100']);
  // The slice cuts off the name with its colon and blank, twelve characters. Where no note is
  // expected, both sides are undefined: the search finds nothing, and told ends the expression
  // before the matcher is made.
  expect(notes?.find((note) => note.startsWith('Çelik Yapı: '))?.slice(12)).toEqual(
    told && expect.stringContaining(told),
  );
});
