/*
 * Runs small sheets through the readers of letters of credit, DBS payments and payment plans, and
 * checks which rows count as debt and with what amount, currency and day. For letters,
 * detectLcMapping first finds the columns and extractLcLines then reads the same rows by them,
 * while readDbsSheets takes the sheets directly. Amounts come out in minor units, so 60_00 means
 * 60.00; some tests divide by 100 to compare whole units.
 */
import { expect, test } from 'vitest';
import { readDbsSheets } from './dbs.ts';
import { detectLcMapping, extractLcLines } from './letters-of-credit.ts';
import { detectPlanMapping } from './plan-headers.ts';

/**
 * The fallback is lira, so a USD or EUR in a result must have come from the sheet itself.
 */
const DEFAULTS = { bankId: 'z', currency: 'TRY' };
/**
 * Shows each line as its minor amount and currency: 60,000 dollars become “6000000 USD”, and an
 * amount that can't be told shows as “null”. The bank lookup answers “z” to every name, so no
 * result here depends on matching banks.
 */
const letters = (rows: (string | number)[][]) =>
  extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z').lines.map(
    ({ amountMinor, currency }) => `${amountMinor} ${currency}`,
  );

test('a letter of credit counts with what is open, in its own currency', () => {
  expect(
    letters([
      ['Banka', 'Vade', 'Akreditif Tutarı', 'Akreditif Bakiyesi', 'Döviz'],
      ['Ziraat', '01.03.2026', 150_000, 60_000, 'USD'],
    ]),
  ).toEqual(['6000000 USD']);
  // None of these headings may be missed: without the currency column the line would fall back to
  // TRY.
  for (const currency of ['Para', 'CCY', 'Para Cinsi'])
    expect(
      letters([
        ['Vade', 'Tutar', currency],
        ['01.03.2026', 5, 'EUR'],
      ]),
    ).toEqual(['500 EUR']);
  // The used 90,000 and the open 60,000 make up the 150,000, and only the open part is owed,
  // whichever of these headings it stands under.
  for (const open of ['Bakiye', 'Risk', 'Outstanding Amount'])
    expect(
      letters([
        ['Banka', 'Vade', 'Akreditif Tutarı', 'Kullanılan', open, 'Döviz'],
        ['Ziraat', '01.03.2026', 150_000, 90_000, 60_000, 'USD'],
      ]),
    ).toEqual(['6000000 USD']);
  // A foreign currency belongs to the foreign amount: 60,000 USD is read, not 2,580,000 USD from
  // the plain amount column.
  expect(
    letters([
      ['Banka', 'Vade', 'Tutar', 'Döviz Cinsi', 'Döviz Tutarı'],
      ['Ziraat', '01.03.2026', 2_580_000, 'USD', 60_000],
    ]),
  ).toEqual(['6000000 USD']);
  // With only a lira amount for a dollar letter the amount stays null. Neither converting it nor
  // calling the lira dollars would be right.
  expect(
    letters([
      ['Banka', 'Vade', 'Tutar (TL)', 'Döviz Cinsi'],
      ['Ziraat', '01.03.2026', 2_580_000, 'USD'],
    ]),
  ).toEqual(['null USD']);
  // Without a currency column the heading gives the currency, and the foreign column wins over its
  // lira counterpart.
  expect(
    letters([
      ['Banka', 'Vade', 'Tutar (TL)', 'Tutar (EUR)'],
      ['Ziraat', '01.03.2026', 2_000_000, 40_000],
    ]),
  ).toEqual(['4000000 EUR']);
});

// LC1 takes its revised day and amount. LC2 has an empty revised day and a revised amount of 0, so
// both fall back to the original ones. “Revize Tarihi” is the day of the amendment and must not be
// read as the due day.
test('a letter that was extended and raised counts with its new day and amount, and with what is left of it', () => {
  const rows = [
    [
      'Akreditif No',
      'Vade Tarihi',
      'Revize Vade',
      'Revize Tarihi',
      'Akreditif Tutarı',
      'Revize Tutar',
      'Döviz',
    ],
    ['LC1', '10.01.2026', '10.04.2026', '05.01.2026', 50, 60, 'USD'],
    ['LC2', '10.02.2026', '', '', 10, 0, 'USD'],
  ];
  const { lines } = extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z');
  expect(lines.map(({ due, amountMinor }) => [due, amountMinor])).toEqual([
    ['2026-04-10', 60_00],
    ['2026-02-10', 10_00],
  ]);
  // The balance of 20 goes before both the original 50 and the revised 60.
  expect(
    letters([
      ['Vade', 'Tutar', 'Revize Tutar', 'Bakiye', 'Döviz'],
      ['10.04.2026', 50, 60, 20, 'USD'],
    ]),
  ).toEqual(['2000 USD']);
});

// The last row sums the two letters, 5 + 7 = 12, and would double the debt if it were read as a
// third. The label is also recognised when spaced out or shortened.
test.each(['Genel Toplam (USD)', 'T O P L A M', 'Top.'])(
  'the sum under “%s” is no letter of credit',
  (name) =>
    expect(
      letters([
        ['Akreditif No', 'Vade', 'Tutar (USD)'],
        ['LC1', '01.03.2026', 5],
        ['LC2', '01.04.2026', 7],
        [name, '', 12],
      ]),
    ).toEqual(['500 USD', '700 USD']),
);

// “Biz” is the applicant in the first row, which is owed, and the beneficiary in the second, which
// is money to come. No argument names the owner; the rows are all that the reader gets.
test('a letter that was opened for the list’s owner is no debt', () => {
  expect(
    letters([
      ['Amir', 'Lehdar', 'Vade', 'Tutar (USD)'],
      ['Biz', 'Acme', '01.03.2026', 5],
      ['Beta', 'Biz', '01.04.2026', 7],
    ]),
  ).toEqual(['500 USD']);
});

// The day of the draft goes before that of the letter. “Görüldüğünde” (at sight) holds no date, so
// the second row keeps the letter's own day.
test('a letter of credit is due when its documents are paid', () => {
  const rows = [
    ['Banka', 'Akreditif Vadesi', 'Poliçe Vadesi', 'Tutar', 'Döviz'],
    ['Ova', '10.02.2026', '10.05.2026', 10, 'USD'],
    ['Ova', '20.02.2026', 'Görüldüğünde', 5, 'USD'],
  ];
  const { lines } = extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z');
  expect(lines.map(({ due }) => due)).toEqual(['2026-05-10', '2026-02-20']);
});

// The cases follow the rules of withoutAmended. For equal days the lower row is newer; an
// amendment number of 1 beats an empty cell even from a higher row; different days without an
// amendment are separate documents; and a smaller amount marked as an increase adds to the earlier
// row instead of replacing it.
test.each([
  [
    'the later row for the same day',
    [
      ['01.03.2026', 100, ''],
      ['01.03.2026', 120, ''],
    ],
    [120],
  ],
  [
    'the higher amendment',
    [
      ['01.05.2026', 120, 1],
      ['01.03.2026', 100, ''],
    ],
    [120],
  ],
  [
    'each document that is due on its own day',
    [
      ['01.03.2026', 100, ''],
      ['01.05.2026', 120, ''],
    ],
    [100, 120],
  ],
  [
    'what an amendment added',
    [
      ['01.03.2026', 100, ''],
      ['01.03.2026', 20, 'Tutar artışı'],
    ],
    [100, 20],
  ],
])('of the rows of one letter of credit counts %s', (_, own, amounts) => {
  const rows = [
    ['Akreditif No', 'Vade', 'Tutar', 'Tadil', 'Döviz'],
    ...own.map((cells) => ['LC1', ...cells, 'USD']),
  ];
  const read = extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z');
  expect(read.lines.map(({ amountMinor }) => (amountMinor ?? 0) / 100)).toEqual(amounts);
  // A row that was left out must be named in the warning with its sheet row and amount, here the
  // old 100,00. Where both rows stay, no warning may mention LC1.
  expect(read.warnings.join()).toMatch(amounts.length === 1 ? /LC1 \(\d\. satır, 100,00/ : /^(?!.*LC1)/);
});

// The days differ and nothing is marked as amended, so the list's total decides. The rows add up
// to 220: a total of 220 keeps both, 120 equals 220 - 100 and drops the earlier one, and 300 fits
// neither reading, so both stay.
test.each([
  [120, [120]],
  [220, [100, 120]],
  [300, [100, 120]],
])('a total of %i tells which rows of one letter of credit are owed', (total, amounts) => {
  const rows = [
    ['Akreditif No', 'Vade', 'Tutar', 'Döviz'],
    ['LC1', '01.03.2026', 100, 'USD'],
    ['LC1', '01.05.2026', 120, 'USD'],
    ['Toplam', '', total, 'USD'],
  ];
  const { lines } = extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z');
  expect(lines.map(({ amountMinor }) => (amountMinor ?? 0) / 100)).toEqual(amounts);
});

// F1 failed twice for the same 100 and is owed once. F2 failed too, but its later row says paid,
// so neither of its rows remains.
test('an invoice whose payment failed is still owed, unless it was paid at the next try', () => {
  const rows = [
    ['Banka', 'Firma', 'Fatura No', 'Vade', 'Tutar', 'Para Birimi', 'Durum'],
    ['Ziraat', 'Deniz', 'F1', '01.03.2026', 100, 'TL', 'Başarısız'],
    ['Ziraat', 'Deniz', 'F1', '02.03.2026', 100, 'TL', 'Başarısız'],
    ['Ziraat', 'Deniz', 'F2', '01.03.2026', 20, 'TL', 'Yetersiz bakiye'],
    ['Ziraat', 'Deniz', 'F2', '03.03.2026', 20, 'TL', 'Ödendi'],
  ];
  const { lines, warnings } = readDbsSheets([{ name: 'Liste', rows }], () => 'z');
  expect(lines.map(({ reference }) => reference)).toEqual(['F1']);
  expect(warnings).toContainEqual(expect.stringMatching(/“Başarısız” olan satırlar açık borç sayıldı/));
});

// The invoice total of 100 is repeated on both rows of F1. Counting it would give 200, whereas the
// instalments 40 + 60 give the real debt.
test('of a debt that is paid in parts each row counts with its own', () => {
  const rows = [
    ['Banka', 'Firma', 'Fatura No', 'Vade', 'Fatura Tutarı', 'Taksit', 'Para Birimi'],
    ['Ziraat', 'Deniz', 'F1', '01.03.2026', 100, 40, 'TL'],
    ['Ziraat', 'Deniz', 'F1', '01.04.2026', 100, 60, 'TL'],
    ['Ziraat', 'Deniz', 'F2', '01.04.2026', 20, 20, 'TL'],
  ];
  const { lines } = readDbsSheets([{ name: 'Liste', rows }], () => 'z');
  expect(lines.map(({ amountMinor }) => (amountMinor ?? 0) / 100)).toEqual([40, 60, 20]);
});

test('a list of debts whose total holds more than its rows is named', () => {
  const rows = [
    ['Banka', 'Firma', 'Vade', 'Tutar', 'Para Birimi'],
    ['Ziraat', 'Deniz', '01.03.2026', 40, 'TL'],
    ['Ziraat', 'Ece', '01.04.2026', 60, 'TL'],
  ];
  const letter = [
    ['Akreditif No', 'Vade', 'Tutar (USD)'],
    ['L1', '01.03.2026', 4],
    ['L2', '01.04.2026', 5],
  ];
  // The rows add up to 100, so a total of 100 stays silent and 150 is reported together with the
  // sum that was read.
  const warningsOf = (total: number) =>
    readDbsSheets([{ name: 'Liste', rows: [...rows, ['Toplam', '', '', total, '']] }], () => 'z').warnings;
  expect(warningsOf(100)).toEqual([]);
  expect(letters([...letter, ['Toplam', '', 9]])).toEqual(['400 USD', '500 USD']);
  expect(warningsOf(150)).toEqual([expect.stringContaining('toplamı 150,00 ₺, okunan 100,00 ₺')]);
});

// A zero balance drops the whole row, rather than leaving a line with an amount of 0.
test('a line of which nothing is open is no debt', () => {
  const open = ['01.03.2026', 60_000, 'USD'];
  expect(letters([['Vade', 'Akreditif Bakiyesi', 'Döviz'], open, ['01.02.2026', 0, 'USD']])).toEqual([
    '6000000 USD',
  ]);
});

test('a list of DBS payments is read in its own currency', () => {
  const rows = [
    ['Banka', 'Firma', 'Vade', 'Tutar', 'Para Birimi', 'Döviz Tutarı'],
    ['Ziraat', 'Deniz', '01.03.2026', 430_000, 'USD', 10_000],
  ];
  expect(readDbsSheets([{ name: 'Liste', rows }], () => 'z').lines).toMatchObject([
    { amountMinor: 10_000_00, currency: 'USD' },
  ]);
  // Cuts off the foreign amount and marks the remaining one as lira. The currency cell still says
  // USD, so the amount must become null.
  const inLira = rows.map((row) => row.slice(0, 5).map((cell) => (cell === 'Tutar' ? 'Tutar (TL)' : cell)));
  expect(readDbsSheets([{ name: 'Liste', rows: inLira }], () => 'z').lines).toMatchObject([
    { amountMinor: null, currency: 'USD' },
  ]);
  // Once the currency column is gone too, nothing contradicts the lira heading, and the same
  // 430,000 is read without a problem.
  const withoutCurrencies = inLira.map((row) => row.slice(0, 4));
  expect(readDbsSheets([{ name: 'Liste', rows: withoutCurrencies }], () => 'z').lines).toMatchObject([
    { amountMinor: 430_000_00, currency: 'TRY', problems: [] },
  ]);
});

// Neither the headings nor the cells name a currency, only the title above them. The USD case
// shows that the title also goes before the default of TRY.
test.each([
  ['TL', 'TRY'],
  ['USD', 'USD'],
])('a list whose title says %s is in %s', (named, currency) => {
  const table = (kind: string) => ({
    name: 'Liste',
    rows: [
      [`${kind} Listesi (${named})`],
      ['Ana Firma', 'Fatura No', 'Vade', 'Tutar'],
      ['Deniz', 'F1', '01.03.2026', 900],
    ],
  });
  const [dbs, letter] = [table('DBS Fatura'), table('Akreditif')];
  const read = [
    ...readDbsSheets([dbs], () => 'z').lines,
    ...extractLcLines(letter, detectLcMapping(letter.rows), DEFAULTS, () => 'z').lines,
  ];
  const line = { amountMinor: 900_00, currency, problems: [] };
  expect(read).toMatchObject([line, line]);
});

// The lookup knows only “Ova”, which stands in a title row of its own. Without that row the
// sheet's name serves as the bank and its id stays null, so the line is kept but not matched.
test('a bank’s own list of DBS invoices names it above the table', () => {
  const table = [
    ['Ana Firma', 'Fatura No', 'Son Ödeme Tarihi', 'Tutar (TL)'],
    ['Deniz', 'F1', '01.03.2026', 900],
    ['Toplam', '', '', 900],
  ];
  const banksOf = (...title: string[][]) =>
    readDbsSheets([{ name: 'Liste', rows: [...title, ...table] }], (name) =>
      name === 'Ova' ? 'z' : null,
    ).lines.map(({ bank, bankId, amountMinor }) => [bank, bankId, amountMinor]);
  expect(banksOf(['DBS Faturaları'], ['Ova'])).toEqual([['Ova', 'z', 900_00]]);
  expect(banksOf()).toEqual([['Liste', null, 900_00]]);
});

// Columns are counted from 0. The foreign instalment is preferred to the lira one, and the payable
// amount to the principal, which is only part of it.
test.each([
  [['No', 'Vade', 'Taksit Tutarı (TL)', 'Taksit Tutarı (EUR)'], 3],
  [['No', 'Vade', 'Anapara', 'Ödenecek Tutar (TL)'], 3],
])('a plan under %j has its amounts in column %i', (headings, amount) => {
  const rows = [headings, [1, '15.02.2026', 400_000, 8_000], [2, '15.03.2026', 400_000, 8_000]];
  expect(detectPlanMapping(rows)).toMatchObject({ amount });
});

// Each case adds one column and expects what is still owed. Paid or set-off parts are subtracted
// (1000 - 400 = 600), a row with nothing left disappears, and VAT is added (1000 + 200 = 1200).
// Payment days mean “paid” only while other rows have none; when every row has one, they are taken
// as planned days and the debt stays.
test.each([
  [
    'each firm’s total',
    'Sütun',
    ['Ada;F1;1000;', 'Ada;F2;500;', 'Ada Toplamı;;1500;', 'Ece;F3;70;'],
    [1000, 500, 70],
  ],
  ['what was paid of them', 'Ödenen Tutar', ['Ada;F1;1000;400', 'Ece;F2;500;500', 'Can;F3;70;'], [600, 70]],
  ['the days of payment', 'Tahsilat Tarihi', ['Ada;F1;1000;', 'Ece;F2;500;01.03.2026'], [1000]],
  ['days on which all will be paid', 'Tahsilat Tarihi', ['Ada;F1;1000;01.03.2026'], [1000]],
  ['what was sent back', 'Sonuç', ['Ada;F1;1000;Bekliyor', 'Ece;F2;500;İade edildi'], [1000]],
  ['what was set off', 'İşlem Türü', ['Ada;F1;1000;Fatura', 'Ada;F2;200;Mahsup'], [1000]],
  ['what was set off of them', 'Mahsup Tutarı', ['Ada;F1;1000;200'], [800]],
  ['an answer', 'Ödendi mi?', ['Ada;F1;1000;Hayır', 'Ece;F2;500;Evet'], [1000]],
  ['what came back', 'Durum', ['Ada;F1;1000;Bekliyor', 'Ece;F2;500;İade'], [1000]],
  ['returns', 'Fatura Tipi', ['Ada;F1;1000;Satış', 'Ece;F2;500;İade Faturası'], [1000]],
  ['what is payable', 'Ödenecek Tutar', ['Ada;F1;1000;950'], [950]],
  ['VAT at a legal rate', 'KDV', ['Ada;F1;1000;200'], [1200]],
  ['other products', 'Ürün', ['Ada;F1;1000;DBS', 'Ece;F2;500;Kredi Kartı'], [1000]],
])('of DBS payments only what is owed counts, beside %s', (_, heading, lines, amounts) => {
  // Each string fills firm, invoice number, amount and the extra column, in that order; nothing
  // behind the last semicolon means an empty cell.
  const rows = [
    ['Banka', 'Vade', 'Para Birimi', 'Firma', 'Fatura No', 'Tutar', heading],
    ...lines.map((line) => ['Ziraat', '01.03.2026', 'TL', ...line.split(';')]),
  ];
  const { lines: read } = readDbsSheets([{ name: 'Liste', rows }], () => 'z');
  expect(read.map(({ amountMinor }) => (amountMinor ?? 0) / 100)).toEqual(amounts);
});

// The title row between the letters closes the section below it, so the 5,00 USD there isn't
// counted although its cells are readable.
test('an amount names its own currency, and a title what is closed below it', () => {
  expect(
    letters([
      ['Vade', 'Tutar'],
      ['01.03.2026', '60.000,00 USD'],
      ['Kapanan Akreditifler'],
      ['01.02.2026', '5,00 USD'],
    ]),
  ).toEqual(['6000000 USD']);
  // The amount says USD and its currency column EUR. The currency is left empty rather than
  // chosen, hence the blank at the end of the expected text.
  expect(
    letters([
      ['Vade', 'Tutar', 'Döviz'],
      ['01.03.2026', '5,00 USD', 'EUR'],
    ]),
  ).toEqual(['500 ']);
});

test('what a list of debts can’t prove is said', () => {
  const warningsOf = (...rows: string[][]) =>
    extractLcLines({ name: 'Liste', rows }, detectLcMapping(rows), DEFAULTS, () => 'z').warnings.join(' ');
  const headings = ['Banka', 'Vade', 'Tutar', 'Durum', 'Kullanılan'];
  expect(warningsOf(headings, ['Ova', '01.03.2026', '90', 'Kısmi', '40'])).toMatch(/“Kısmi”.*“Kullanılan”/);
  // Two rows without a bank, 40 + 50, add up to the 90 above them. That row may be their total,
  // which would count the debt twice, so a warning has to say so.
  const parts = ['40', '50'].map((amount) => ['', '01.03.2026', amount]);
  expect(warningsOf(headings, ['Ova', '01.03.2026', '90'], ...parts)).toContain(
    'toplamı olan satırlar var: 2.',
  );
});
