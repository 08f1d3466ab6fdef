/*
 * Feeds small payment plans, given as rows of cells, through the steps an import takes.
 * detectPlanMapping picks the heading row and the columns, extractPlanLines reads the instalments
 * by that mapping, and planDoubts takes the sheet, the mapping and the lines and returns the
 * questions left for a person. A mapping holds positions in the rows it was made from, so all
 * three steps must get the same rows. Amounts are expected in hundredths of a lira: 1_005_00 is
 * 1.005,00. Each test builds its own rows and shares no state with the others.
 */
import { expect, test } from 'vitest';
import type { Row } from '../../sheets/sheet.ts';
import { extractPlanLines, planDoubts } from './plan-file.ts';
import { detectPlanMapping } from './plan-headers.ts';

// "Taksit" scores as a number and as an amount, so the cells below it decide. In the first plan
// they hold 1 and 2, which count up by one, and its score as an amount drops to 0, leaving "Toplam
// Tutar". In the second they hold 1.005 twice, so "Taksit" keeps its 4 points and beats the 1 of
// "Anapara".
test.each<[Row, Row]>([
  // "Taksit" counts them here, and is what is paid in the next one.
  [
    ['Taksit', 'Vade', 'Anapara', 'Toplam Tutar', 'Ödendi mi'],
    [1, '15.02.2026', 900, 1_005, 'Evet'],
  ],
  [
    ['No', 'Vade', 'Anapara', 'Taksit', 'Durum'],
    [1, '15.02.2026', 900, 1_005, 'Kapalı'],
  ],
  [
    ['No', 'Vade', 'Anapara', 'Taksit Tutarı', 'Ödenen Tutar'],
    [1, '15.02.2026', 900, 1_005, 1_005],
  ],
  [
    ['No', 'Taksit Vadesi', 'Anapara', 'Taksit Tutarı', 'Ödeme Tarihi'],
    [1, '15.02.2026', 900, 1_005, '16.02.2026'],
  ],
  [
    ['No', 'Taksit Tarihi', 'Tahsil Tarihi', 'Taksit Tutarı'],
    [1, '15.02.2026', 46_068, 1_005],
  ],
])('a plan under %j has its amounts', (headings, instalment) => {
  // The second instalment is made from the headings: number 2, due a month later, with nothing in
  // the columns that tell of a payment. The empty cell matters, because "Ödeme Tarihi" also scores
  // as a due day and is taken for the day of payment only where some row with a due day has none.
  // The test for payment words comes first, so that such a column doesn't get 1_005.
  const open = headings.map((heading, column) =>
    /Öde|Durum|Tahsil/.test(String(heading)) ? null : column === 0 ? 2 : column === 1 ? '15.03.2026' : 1_005,
  );
  const rows = [headings, instalment, open];
  // The second line must come out unpaid although the first is paid, so a column of payments that
  // was missed or misread shows up in one of the two.
  expect(extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows))).toMatchObject([
    { due: '2026-02-15', amountMinor: 1_005_00, paid: true },
    { due: '2026-03-15', amountMinor: 1_005_00, paid: false },
  ]);
});

// Where other columns add up to a total in each dated row, the mapping moves to that total:
// 1.000,00 + 10,00 + 5,00 + 50,00 is the 1.065,00 under "Toplam Tutar". The undated sum below
// leaves its taxes empty, and 2.000,00 isn't 2.078,00, so it has to stay out of that check. With
// support it goes the other way: 71.000,00 less 12.000,00 is the 59.000,00 under "Firma Ödemesi".
test.each<[string, Row, Row[], string[]]>([
  [
    'the day of payment beside the due day',
    ['Taksit No', 'Taksit Vadesi', 'Taksit Tutarı', 'Ödeme Tarihi'],
    [
      ['1', '18/07/2025', '75,000 TL', '19/07/2025'],
      ['2', '18/08/2025', '74,918.10 TL'],
    ],
    ['2025-07-18 7500000 ', '2025-08-18 7491810 '],
  ],
  [
    'what the company pays beside what KOSGEB does',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'KOSGEB Desteği', 'Firma Ödemesi'],
    [['1', '18/07/2025', '71.000,00', '12.000,00', '59.000,00']],
    ['2025-07-18 5900000 '],
  ],
  [
    'interest of which the state pays a part, beside the principal',
    ['Taksit No', 'Vade', 'Anapara', 'Faiz', 'Faiz Desteği', 'Kaynak Kullanımı Destekleme Fonu'],
    [['1', '18/07/2025', '50.000,00', '20.000,00', '12.000,00', '600,00']],
    ['2025-07-18 7060000 '],
  ],
  [
    'instalments of principal and a contribution, whoever pays that',
    ['Taksit No', 'Vade', 'Anapara', 'Katkı Payı', 'Taksit Tutarı'],
    [['1', '18/07/2025', '900,00', '100,00', '1.000,00']],
    ['2025-07-18 100000 '],
  ],
  [
    'a rent with and without its VAT',
    ['Taksit', 'Tarih', 'Kira (KDV Hariç)', 'KDV', 'Kira (KDV Dahil)'],
    [['1', '18/07/2025', '100.000,00', '20.000,00', '120.000,00']],
    ['2025-07-18 12000000 '],
  ],
  [
    'the day of payment alone',
    ['Taksit No', 'Ödeme Tarihi', 'Taksit Tutarı'],
    [['1', '18/07/2025', '75,000 TL']],
    ['2025-07-18 7500000 '],
  ],
  [
    'the monthly payment and what it consists of',
    ['Taksit Sayısı', 'Vadesi', 'Ana Para', 'Vergi', 'Aylık Ödeme'],
    [['1', '18/07/2025', '900,00', '5,00', '1.005,00']],
    ['2025-07-18 100500 '],
  ],
  [
    'rents that are paid with their VAT',
    ['Kira No', 'Kira Tarihi', 'Kira Tutarı (KDV Hariç)', 'KDV', 'Kira Tutarı (KDV Dahil)'],
    [['1', '18/07/2025', '1.000,00', '10,00', '1.010,00']],
    ['2025-07-18 101000 '],
  ],
  [
    'rents, their VAT and what is paid',
    ['Kira No', 'Kira Tarihi', 'Kira Bedeli', 'KDV', 'KDV Dahil Kira'],
    [
      ['1', '18/07/2025', '1.000,00', '200,00', '1.200,00'],
      ['2', '18/08/2025', '900,00', '180,00', '1.080,00'],
    ],
    ['2025-07-18 120000 ', '2025-08-18 108000 '],
  ],
  [
    'instalments without their taxes and their insurance',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'BSMV', 'KKDF', 'Sigorta', 'Toplam Tutar'],
    [
      ['1', '18/07/2025', '1.000,00', '10,00', '5,00', '50,00', '1.065,00'],
      ['2', '18/08/2025', '1.000,00', '9,00', '4,00', '0,00', '1.013,00'],
      ['Toplam', '', '2.000,00', '', '', '', '2.078,00'],
    ],
    ['2025-07-18 106500 ', '2025-08-18 101300 '],
  ],
  [
    'a fee that only its total holds',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Dosya Masrafı', 'Toplam'],
    [
      ['1', '18/07/2025', '1.000,00', '50,00', '1.050,00'],
      ['2', '18/08/2025', '1.000,00', '0,00', '1.000,00'],
    ],
    ['2025-07-18 105000 ', '2025-08-18 100000 '],
  ],
  [
    'principal and interest as its instalments, and taxes beside them',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Anapara', 'Faiz', 'BSMV', 'KKDF'],
    [['1', '18/07/2025', '1.090,00', '900,00', '190,00', '10,00', '5,00']],
    ['2025-07-18 110500 '],
  ],
  [
    'instalments of which a part was paid',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Ödenen Tutar'],
    [['1', '18/07/2025', '1.000,00', '400,00']],
    ['2025-07-18 60000 '],
  ],
  [
    'what is left of each instalment',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Kalan Tutar'],
    [
      ['1', '18/07/2025', '1.000,00', '600,00'],
      ['2', '18/08/2025', '1.000,00', '1.000,00'],
    ],
    ['2025-07-18 60000 ', '2025-08-18 100000 '],
  ],
  [
    'the days of a delay, and amounts that hold what it costs',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Gecikme Günü', 'Gecikme Faizi', 'Toplam Borç'],
    [
      ['1', '18/07/2025', '900,00', '10', '15,00', '915,00'],
      ['2', '18/08/2025', '900,00', '0', '0,00', '900,00'],
    ],
    ['2025-07-18 91500 ', '2025-08-18 90000 '],
  ],
  [
    'a principal and all that is paid with it',
    ['Taksit No', 'Vade', 'Anapara', 'Kâr Payı', 'BSMV', 'Kur Farkı', 'Kalan Anapara'],
    [['1', '18/07/2025', '800,00', '100,00', '5,00', '50,00', '9.200,00']],
    ['2025-07-18 95500 '],
  ],
  [
    'a month without a payment, and amounts that their parts add up to',
    ['Taksit No', 'Vade', 'Anapara', 'Faiz', 'Gider Vergisi', 'Genel'],
    [
      ['1', '18/07/2025', '0,00', '0,00', '0,00', '0,00'],
      ['2', '18/08/2025', '800,00', '100,00', '5,00', '905,00'],
    ],
    ['2025-08-18 90500 '],
  ],
  [
    'what is still to be paid of each instalment',
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Ödenecek Kalan'],
    [
      ['1', '18/07/2025', '1.000,00', '600,00'],
      ['2', '18/08/2025', '1.000,00', '1.000,00'],
    ],
    ['2025-07-18 60000 ', '2025-08-18 100000 '],
  ],
  [
    'instalments without their insurance',
    ['Sıra', 'Vade', 'Taksit Tutarı', 'Anapara', 'Faiz', 'Hayat Sigortası'],
    [['1', '18/07/2025', '1.000,00', '900,00', '100,00', '20,00']],
    ['2025-07-18 102000 '],
  ],
  [
    'amounts beside their interest and taxes',
    ['Sıra', 'Vade', 'Tutar', 'Faiz', 'Vergi'],
    [['1', '18/07/2025', '900,00', '190,00', '10,00']],
    ['2025-07-18 110000 '],
  ],
  [
    'amounts that hold their interest, as what is left of the loan proves',
    ['Sıra', 'Vade', 'Tutar', 'Faiz', 'Kalan Anapara'],
    [
      ['1', '18/07/2025', '1.090,00', '190,00', '900,00'],
      ['2', '18/08/2025', '1.000,00', '100,00', '0,00'],
    ],
    ['2025-07-18 109000 ', '2025-08-18 100000 '],
  ],
  [
    'a returned instalment',
    ['Sıra', 'Vade', 'Tutar', 'Durum'],
    [
      ['1', '18/07/2025', '900,00', 'İade'],
      ['1', '18/07/2025', '800,00', 'Ödenmemiştir'],
    ],
    ['2025-07-18 80000 '],
  ],
  [
    'its drawing, a cancelled instalment and a dated total',
    ['Sıra', 'Vade', 'Açıklama', 'Tutar', 'Durum'],
    [
      ['0', '18/06/2025', 'Kullandırım', '5.000,00', ''],
      ['1', '18/07/2025', 'Taksit', '900,00', 'İptal'],
      ['1', '18/07/2025', 'Taksit', '800,00', ''],
      ['', '18/07/2025', 'Ödemeler Toplamı', '800,00', ''],
    ],
    ['2025-07-18 80000 '],
  ],
  [
    'the drawing in row 0',
    ['SIRA', 'TARİH', 'FAİZLİ BAKİYE', 'GÜN', 'ÖDENECEK TAKSİT', 'KALAN ANAPARA'],
    [
      ['0', '18/06/2025', '250,000.00', '0', '0.00', '250,000.00'],
      ['1', '18/07/2025', '187,581.90', '30', '75,000.00', '187,581.90'],
    ],
    ['2025-07-18 7500000 '],
  ],
  [
    'days that only a person reads',
    ['Vade', 'Taksit Tutarı'],
    [
      ['05.03.2026', '1.000,00'],
      ['5 Nisan 2026', '1.000,00'],
    ],
    ['2026-03-05 100000 ', '5 Nisan 2026 100000 Vade kontrol edilmeli.'],
  ],
])('a plan with %s gives its instalments', (_, headings, instalments, expected) => {
  // Some sums stand in no column and are made while reading. 1.090,00 with taxes of 10,00 and 5,00
  // gives 110500, and the 900,00 and 190,00 aren't added again, as they already make up the
  // 1.090,00. "Destekleme Fonu" is an addition in spite of its name: 50.000,00 + 20.000,00 +
  // 600,00 is 70.600,00, from which "Faiz Desteği" isn't taken off.
  const rows = [headings, ...instalments];
  // Whether interest is added to "Tutar" depends on the other columns. Beside tax alone it is:
  // 900,00 + 190,00 + 10,00 gives 110000. Where "Kalan Anapara" falls from 900,00 to 0,00 while
  // 1.000,00 is paid, the 100,00 of interest must already be inside, and the amount stays as it
  // is.
  const lines = extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows));
  // The space at the end of most expected strings is an empty problem. A day that can't be read
  // stays as it was written and brings a problem along, so the row isn't lost. As the whole list
  // is compared, drawings, returned or cancelled instalments, months of zeros and totals must give
  // no line at all.
  expect(lines.map(({ due, amountMinor, problem }) => `${due} ${amountMinor} ${problem}`)).toEqual(expected);
});

// Both "Taksit" and "Tutar" are worth 4 points as an amount. Counting breaks the tie: 8 follows 7
// by exactly one, so the first column holds numbers even though it doesn't begin with 1.
test('a plan of what is left begins with a later number', () => {
  const rows = [
    ['Taksit', 'Vade', 'Tutar'],
    [7, '15.02.2026', 900],
    [8, '15.03.2026', 900],
  ];
  expect(detectPlanMapping(rows)).toMatchObject({ number: 0, amount: 2 });
});

// A bare number can be read as a spreadsheet's day, and 1 would be one of 1900. Days before 1990
// are passed over, so the first date of this row is in column 1.
test('without headings a plan’s days aren’t its numbers', () => {
  // A header of -1 means that the instalments begin with row 0. No amount is guessed without a
  // heading.
  expect(detectPlanMapping([[1, '15.02.2026', 900]])).toEqual({ header: -1, date: 1 });
});

// The names arrive as separate arguments and are gathered again into one row. "Toplam Ödeme" is
// borne out by its figures, 900 + 50 = 950 and 900 + 40 = 940; a difference of more than one
// hundredth in either row would disprove it.
test.each([
  ['Taksit Tutarı', 'Masraf', 'Toplam Ödeme'],
  ['Anapara Ödemesi', 'Faiz Ödemesi', 'Ödeme Tutarı'],
])('a total beside "%s" and "%s" leaves nothing open', (...headings) => {
  const rows = [
    ['Vade', ...headings],
    ['15.01.2026', 900, 50, 950],
    ['15.02.2026', 900, 40, 940],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([]);
});

// Here the balance takes part in the proof. In the first plan 1000 + 100 + 0 is 1100. The second
// has no column for its principal, but 2000 falls to 1000, and that 1000 with 100 of interest and
// 5 of tax is the instalment of 1105. "Faizli Bakiye" mustn't be used for this, as its 2100
// already holds the interest.
test.each<[string, Row, Row[]]>([
  [
    'a loan without taxes, whose parts are called instalments',
    ['Taksit No', 'Taksit Tutarı', 'Taksit Tarihi', 'Taksit Anapara', 'Taksit Faiz', 'BSMV', 'Kalan Anapara'],
    [
      [1, 1100, '15.01.2026', 1000, 100, 0, 1000],
      [2, 1050, '15.02.2026', 1000, 50, 0, 0],
    ],
  ],
  [
    'a balance with its interest before that of the principal',
    ['Sıra', 'Tarih', 'Faizli Bakiye', 'Ödenecek Taksit', 'Devre Faizi', 'BSMV', 'Kalan Anapara'],
    [
      [0, '15.12.2025', 2000, 0, 0, 0, 2000],
      [1, '15.01.2026', 2100, 1105, 100, 5, 1000],
      [2, '15.02.2026', 1050, 1052.5, 50, 2.5, 0],
    ],
  ],
])('a plan whose own figures add up leaves nothing to ask: %s', (_, headings, instalments) => {
  const rows = [headings, ...instalments];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([]);
});

// Nothing in this plan shows whether the 900 holds the 90 of interest, as no column has 990 and
// there is no balance to compare. A state that speaks of a part paid without saying how much is
// quoted back.
test('what was taken for granted of a plan is said', () => {
  const rows = [
    ['Vade', 'Tutar', 'Faiz', 'Durum'],
    ['15.02.2026', 900, 90, 'Kısmi ödendi'],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  // The matchers stand in a full list, so a third doubt or another order fails as well.
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([
    expect.stringContaining('Faiz'),
    expect.stringContaining('“Kısmi ödendi”'),
  ]);
});

// "Ödeme" is also a heading for numbers. A column found to hold states loses its points as a
// number and gets at least 1 as the paid column, which is enough when no other heading claims that
// field.
test.each([
  ['Ödeme', 'OK', true],
  ['Tahsilat', 'Ödendi', true],
  ['Ödeme', 'Bekliyor', false],
  ['Tahsilat Durumu', 'Tahsil Edildi', true],
])('below “%s” a plan says “%s” of an instalment', (heading, state, paid) => {
  // The dash and the total are there to be ignored when the cells are judged. "Tahsilat Durumu"
  // isn't among the headings that need just one state below them, so all its cells must be states,
  // and the 900 in the total's row would spoil that.
  const rows = [
    ['Taksit No', 'Vade', 'Taksit Tutarı', heading],
    [1, '15.01.2026', 900, state],
    [2, '15.02.2026', 900, '-'],
    ['Toplam', '', 1800, 900],
  ];
  const lines = extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows));
  expect(lines.map((line) => line.paid)).toEqual([paid, false]);
});

// No column holds the instalment together with the cost of its delay, so the extraction adds it:
// 900 + 10 is 910_00, and 900 + 0 stays 900_00. That sum raises no doubt of its own; the one doubt
// is about the two loans.
test('instalments of two loans in one table are named, and what a delay costs is paid beside them', () => {
  const rows = [
    ['Kredi', 'Taksit No', 'Vade', 'Taksit Tutarı', 'Gecikme Faizi'],
    ['K1', 1, '15.01.2026', 900, 10],
    ['K2', 1, '15.01.2026', 900, 0],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  const lines = extractPlanLines(sheet, mapping);
  expect(lines.map(({ amountMinor }) => amountMinor)).toEqual([910_00, 900_00]);
  expect(planDoubts(sheet, mapping, lines)).toEqual([expect.stringContaining('birden çok kredi')]);
});

// Loans may be mixed by row, with a column that names the bank, or by column, with one amount for
// each bank. In the second plan 900 + 300 is 1200, so "Toplam" is a correct sum and the question
// must be asked all the same.
test.each([
  [
    ['Banka', 'Vade', 'Tutar'],
    ['Ova', '15.01.2026', 900],
    ['Ada', '15.01.2026', 300],
  ],
  [
    ['Vade', 'Ova Taksit', 'Ada Taksit', 'Toplam'],
    ['15.01.2026', 900, 300, 1200],
    ['15.02.2026', 900, 300, 1200],
  ],
])('a plan under %j may be that of several loans', (...rows) => {
  // Each row of a case is passed as its own argument, which is why the title prints just the
  // headings.
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([
    expect.stringContaining('birden çok kredi'),
  ]);
});

// The doubt counts rows from 1 and includes the headings, so the row at index 3 is called the
// fourth, as a person sees it in the sheet.
test('a row with words in place of an instalment’s number is named', () => {
  const rows = [
    ['Taksit No', 'Vade', 'Taksit Tutarı'],
    [1, '15.01.2026', 900],
    [2, '15.02.2026', 900],
    ['Erken Kapama', '15.01.2026', 1750],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([
    expect.stringContaining('“Erken Kapama” (4. satır)'),
  ]);
});

// Three kinds of gap: number 2 is absent between 1 and 3, the plan's own total of 1.800,00 is more
// than the 900,00 that was read, and a second column could be the amount too. In the last, "Taksit
// Tutarı" wins with 10 points against 8, and the loser is named in the doubt.
test.each([
  [
    [
      ['No', 'Vade', 'Taksit Tutarı'],
      [1, '15.01.2026', 900],
      [3, '15.03.2026', 900],
    ],
    '2 numaralı',
  ],
  [
    [
      ['Vade', 'Taksit Tutarı'],
      ['15.01.2026', 900],
      ['Toplam', 1800],
    ],
    'toplamı 1.800,00, okunan 900,00',
  ],
  [
    [
      ['Vade', 'Taksit Tutarı', 'Yeni Taksit Tutarı'],
      ['15.01.2026', 900, 950],
    ],
    '“Yeni Taksit Tutarı”',
  ],
])('what %j leaves open is named', (rows, doubt) => {
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([
    expect.stringContaining(doubt),
  ]);
});

// A principal of 0 mustn't pass for an instalment that is settled or empty. Only "Anapara" scores
// as an amount, and the interest is added to it: 0 + 150 and 9000 + 50.
test('interest that is due before any principal is still to be paid', () => {
  const rows = [
    ['No', 'Vade', 'Anapara', 'Faiz'],
    [1, '15.01.2026', 0, 150],
    [2, '15.02.2026', 9000, 50],
  ];
  expect(extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows))).toMatchObject([
    { amountMinor: 150_00, paid: false, problem: '' },
    { amountMinor: 9050_00, paid: false, problem: '' },
  ]);
});

// 900 + 3000 appears in no column, so nothing shows that the 3000 belongs to the instalment. The
// amount stays at 900 and the other column is asked about.
test('payments in a column beside the instalments are named', () => {
  const rows = [
    ['No', 'Vade', 'Taksit Tutarı', 'Ara Ödeme'],
    [1, '15.01.2026', 900, 0],
    [2, '15.02.2026', 900, 3000],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([
    expect.stringContaining('“Ara Ödeme”'),
  ]);
});

// "Taksit" gets 5 points as a number and 4 as an amount, and no heading here beats it in either,
// so both fields point to the same column. Its repeated 900 must not be read as a number that
// starts over, which would suggest a second loan.
test('equal amounts under "Taksit" are no numbers that begin anew', () => {
  const rows = [
    ['', 'Taksit', 'Tarih', 'Anapara', 'Faiz'],
    ['1.', 900, '15.01.2026', 800, 100],
    ['2.', 900, '15.02.2026', 850, 50],
  ];
  const [sheet, mapping] = [{ name: 'Plan', rows }, detectPlanMapping(rows)];
  expect(planDoubts(sheet, mapping, extractPlanLines(sheet, mapping))).toEqual([]);
});

// Neither heading scores as a paid column, so the mapping can't settle this. The two parts have to
// be added and compared with the instalment: 800 + 100 covers 900, while 0 + 0 covers nothing.
test('what was paid of principal and interest pays the instalment', () => {
  const rows = [
    ['No', 'Vade', 'Taksit Tutarı', 'Ödenen Anapara', 'Ödenen Faiz'],
    [1, '15.01.2026', 900, 800, 100],
    [2, '15.02.2026', 900, 0, 0],
  ];
  const lines = extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows));
  expect(lines.map(({ paid }) => paid)).toEqual([true, false]);
});

// "Tahsil Edilen" scores 4 as the paid column and "Tahsil Tarihi" 3, so the amount is preferred to
// the day. The day alone would make the second instalment look settled; the amount leaves 900 -
// 300 = 600 open.
test('a day of payment beside a part of the instalment leaves the rest to be paid', () => {
  const rows = [
    ['No', 'Vade', 'Taksit Tutarı', 'Tahsil Tarihi', 'Tahsil Edilen'],
    [1, '15.01.2026', 900, '16.01.2026', 900],
    [2, '15.02.2026', 900, '16.02.2026', 300],
    [3, '15.03.2026', 900, '', ''],
  ];
  const lines = extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows));
  expect(lines.map(({ amountMinor, paid }) => [amountMinor, paid])).toEqual([
    [900_00, true],
    [600_00, false],
    [900_00, false],
  ]);
});

// A cell under "Durum" isn't a payment just because it has words in it. "Yetersiz Bakiye" says
// that the balance was too low, and it must give the same result as the empty cell below.
test('an instalment whose payment failed is still to be paid', () => {
  const rows = [
    ['Taksit No', 'Vade', 'Taksit Tutarı', 'Durum'],
    [1, '15.01.2026', 120, 'Ödendi'],
    [2, '15.02.2026', 120, 'Yetersiz Bakiye'],
    [3, '15.03.2026', 120, ''],
  ];
  const lines = extractPlanLines({ name: 'Plan', rows }, detectPlanMapping(rows));
  expect(lines.map(({ paid }) => paid)).toEqual([true, false, false]);
});
