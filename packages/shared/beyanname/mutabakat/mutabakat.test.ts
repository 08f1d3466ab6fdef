/*
 * Checks how a spreadsheet's list of invoices becomes sums, from the words of its headings to the
 * amounts in its cells. A mapping of columns comes first, from detectMutabakatLayout, which gets
 * the rows too, or from mappingOfHeadings, which gets the headings alone; parseMutabakatRows then
 * reads the rows by it. What comes back has the invoices in satirlar, the rows worth a word in
 * warnings and the questions to the user in doubts. Cells hold lira while the Minor fields hold
 * hundredths, so 120 is expected as 120_00. The tests share small builders and constant rows and
 * keep no state between them.
 */
import { expect, test } from 'vitest';
import { withJoinedNumbers } from '../../sheets/joined-numbers.ts';
import { withRateSums } from '../../sheets/rate-columns.ts';
import type { Row } from '../../sheets/sheet.ts';
import { BOS_ESLEME } from './columns.ts';
import { totalsOf } from './invoice-list.ts';
import {
  classifyMutabakatHeader,
  detectMutabakatLayout,
  invoiceSheet,
  isInvoiceNumber,
  mappingOfHeadings,
  validateMutabakatMapping,
} from './layout.ts';
import { parseMutabakatRows } from './parse-rows.ts';
import { vatRateOf } from './read-invoice.ts';

// One heading is judged here without its neighbours or its cells. Words inside it compete: "KDV
// Hariç Toplam Tutar" holds the words for VAT and for a total and is still the base, while "Toplam
// KDV" is the VAT. Null is as much a result as a key is: rates, withheld or exempted VAT, due
// dates, unit prices and codes must not claim a field, or they would push out the column that
// belongs there.
test.each([
  ['FATURA TARİHİ', 'tarih'],
  ['Gönderici VKN/TCKN', 'karsiVkn'],
  ['KDV Tutarı', 'kdv'],
  ['Toplam KDV', 'kdv'],
  ['KDV Matrahı', 'matrah'],
  ['KDV Hariç Toplam Tutar', 'matrah'],
  ['Toplam (KDV Hariç)', 'matrah'],
  ['KDV’siz Tutar', 'matrah'],
  ['Toplam KDV Matrahı', 'matrah'],
  ['Mal/Hizmet Toplam Tutarı', 'matrah'],
  ['Toplam (KDV Dahil)', 'toplam'],
  ['KDV Dahil Tutar', 'toplam'],
  ['Ödenecek Tutar', 'toplam'],
  ['KDV Oranı', null],
  ['KDV (%10)', null],
  ['Tevkif Edilen KDV', null],
  ['İstisna Edilen KDV', null],
  ['Ödenecek KDV', null],
  ['Vade Tarihi', null],
  ['KDV Dahil Birim Fiyat', null],
  ['Müşteri', 'karsiUnvan'],
  ['Satıcı', 'karsiUnvan'],
  ['Gönderen', 'karsiUnvan'],
  ['Müşteri Kodu', null],
  ['Kurum Kodu', null],
  ['Toplam İskonto', null],
  ['', null],
])('the heading "%s" names %s', (heading, key) => expect(classifyMutabakatHeader(heading)).toBe(key));

// Two rules meet here: a row without an amount can't be the headings however many fields it names,
// and between equal rows the upper one wins, since the lower may be a repetition.
test('the headings are the row with a date and an amount that names the most, the upper of equals', () => {
  // Two of these name a day. The field goes to column 0 and the second isn't counted, hence a
  // matchedCount of 3 and not 4.
  const headings = ['Tarih', 'Belge Tarihi', 'Matrah', 'ETTN'];
  // Names four fields, more than the three of the right row, so it would win if the count alone
  // decided.
  const noAmount = ['Tarih', 'ETTN', 'Unvan', 'VKN'];
  // Row 0 has no amount, row 1 names two fields, and rows 2 and 3 name the same three, which
  // leaves row 2.
  expect(detectMutabakatLayout([noAmount, ['Tarih', 'Tutar'], headings, headings])).toEqual({
    headerRow: 2,
    mapping: { ...BOS_ESLEME, tarih: 0, matrah: 2, ettn: 3 },
    matchedCount: 3,
  });
  // The headings stand at index 25 here, below 25 empty rows, and that is already too deep: the
  // search ends before it and answers null instead of scanning a whole sheet.
  expect(detectMutabakatLayout([...Array(25).fill([]), headings])).toBeNull();
});

// Both "Toplam Tutar" and "Ödenecek Tutar" could be the total. No cells are given, so the words
// must settle it, and what is payable wins.
test('of several totals the one payable is read', () => {
  // Comparing the whole mapping also proves that column 1 isn't handed to another field, such as
  // the base, once it has lost the total.
  expect(mappingOfHeadings(['Tarih', 'Toplam Tutar', 'Vergiler Tutarı', 'Ödenecek Tutar'])).toEqual({
    ...BOS_ESLEME,
    tarih: 0,
    kdv: 2,
    toplam: 3,
  });
});

// The words mislead in different ways: "Net" is the total in one list and "Net Toplam" the base in
// another. The cells are the same for all three, so the sum has to decide: 1000 + 200 = 1200 and
// 50 + 5 = 55 both point to column 3.
test.each([
  [['Tarih', 'Net Toplam', 'Toplam Vergi', 'Brüt Toplam']],
  [['Tarih', 'Toplam', 'Toplam KDV', 'Net']],
  [['Tarih', 'Mal Bedeli', 'KDV Bedeli', 'Fatura Bedeli']],
])('the total under %o is what its base and its VAT add up to', (headings) => {
  // The two rows bear different rates, 20% and 10%, so the columns can't be told by one fixed
  // ratio and have to add up in each row.
  const rows = [headings, ['07.03.2025', 1000, 200, 1200], ['08.03.2025', 50, 5, 55]];
  // The mapping is matched in part: a column of the base that comes out differently would not fail
  // here.
  expect(detectMutabakatLayout(rows)?.mapping).toMatchObject({ kdv: 2, toplam: 3 });
});

// The first column that could be a day or a number isn't the one wanted: the day of entry and the
// paper's number stand before those of the invoice.
test('of several days and numbers those of the invoice are read', () => {
  // Three days and two numbers compete. "Fatura Tarihi" at 2 has to win over the earlier 0 and the
  // later 3, and "Fatura No" at 4 over "Belge No" at 1.
  const headings = ['Kayıt Tarihi', 'Belge No', 'Fatura Tarihi', 'İptal Tarihi', 'Fatura No', 'Toplam'];
  // The day of cancellation is empty, as it is for an invoice that stands. Taking that column for
  // the day would leave the row without one.
  const rows = [headings, ['05.04.2025', 'F1', '07.03.2025', null, 'A1', 1]];
  expect(detectMutabakatLayout(rows)?.mapping).toMatchObject({ tarih: 2, belgeNo: 4 });
});

// "Nevi" and "Onay" are found by what stands below them. If the two columns were missed, returns
// would be added as sales and cancelled invoices would be counted.
test('returns and cancelled invoices are known by their marks under any heading', () => {
  // The first row has ordinary words in both columns. The marks stand in the second row alone, so
  // more than the first row has to be looked at.
  const rows = [
    ['Tarih', 'Nevi', 'Onay', 'Tutar'],
    ['07.03.2025', 'SATIS', 'Tamam', 1],
    ['07.03.2025', 'Satınalma İade Faturası', 'İptal', 1],
  ];
  // "Satınalma İade Faturası" makes column 1 the type, and "İptal" makes column 2 the state.
  expect(detectMutabakatLayout(rows)?.mapping).toMatchObject({ tip: 1, durum: 2 });
});

// A list with both parties names the company itself in each row. Reading that side would give all
// invoices the same customer or supplier, and none could be matched by its party.
test('of an invoice’s two parties the one that isn’t the company itself is read', () => {
  const headings = ['Tarih', 'Satıcı Unvanı', 'Satıcı VKN', 'Alıcı Unvanı', 'Alıcı VKN', 'Toplam'];
  // The seller's name and number are fixed and the buyer's number varies, which is what the case
  // without an own number relies on.
  const row = (taxNo: string) => ['07.03.2025', 'Ada', '0234567890', 'Ece Un', taxNo, 1];
  // Gives the columns of the party's name and tax number as a pair, because they must come from
  // the same side: a name from one and a number from the other would describe nobody.
  const partyOf = (rows: Row[], ownTaxNo?: string) => {
    const mapping = detectMutabakatLayout([headings, ...rows], ownTaxNo)?.mapping;
    return [mapping?.karsiUnvan, mapping?.karsiVkn];
  };
  // The own number is the seller's in column 2, so the buyer's columns 3 and 4 are read.
  expect(partyOf([row('5555555555')], '0234567890')).toEqual([3, 4]);
  // No own number is known here. The seller is the same in both rows while the buyer's number
  // changes, so the constant side is taken for the company.
  expect(partyOf([row('5555555555'), row('6666666666')])).toEqual([3, 4]);
  // The same sheet as in the first case, but now the own number is the buyer's, which turns the
  // answer round to columns 1 and 2.
  expect(partyOf([row('5555555555')], '5555555555')).toEqual([1, 2]);
});

// A day and one of the two amounts are enough, so a base without a total brings no message. With
// nothing mapped, the day and the amounts are asked for separately. Where three fields share
// column 0, two messages come and not three: each field is told against the one before it, day
// with base and base with total, and the pair of day and total isn't repeated.
test.each([
  [{ tarih: 0, matrah: 1 }, []],
  [{}, ['"Fatura tarihi" sütununu seçin.', '"Toplam tutar" veya "Matrah" sütununu seçin.']],
  [
    { tarih: 0, matrah: 0, toplam: 0 },
    ['"Fatura tarihi" ve "Matrah" aynı sütuna eşlendi.', '"Matrah" ve "Toplam tutar" aynı sütuna eşlendi.'],
  ],
])('the mapping %j is told %j', (mapping, messages) =>
  expect(validateMutabakatMapping({ ...BOS_ESLEME, ...mapping })).toEqual(messages),
);

/**
 * A shortcut for lists whose headings stand in the first row. The mapping comes from the headings
 * alone, so a test that needs the columns to be told by their cells, or by the company's own tax
 * number, has to call detectMutabakatLayout instead.
 */
const parse = (headings: Row, ...rows: Row[]) =>
  parseMutabakatRows([headings, ...rows], { headerRow: 0, mapping: mappingOfHeadings(headings) });

// Each case is a kind of list, its headings, its rows and the expected sums of base, VAT and total
// in lira. In the first, 100 + 50 = 150 stays after the day's and the grand total are dropped;
// counting those as well would give 400. Returns are subtracted, so 1000 and a returned 500 leave
// 500. Where the buyer withholds VAT, the VAT stays whole and the total is what is payable: 200 +
// 100 = 300 beside 1100 + 600 = 1700. A new rule for one kind of list can easily break another, so
// the cases belong together.
test.each<[string, Row, Row[], number[]]>([
  [
    'each day’s total',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 100, 20, 120],
      ['07.03.2025', null, 'Gün Toplamı', 100, 20, 120],
      ['08.03.2025', 'A2', 'Ada', 50, 10, 60],
      ['08.03.2025', null, 'Genel Toplam', 150, 30, 180],
    ],
    [150, 30, 180],
  ],
  [
    'a discount',
    ['Tarih', 'Fatura No', 'Mal Hizmet Toplam Tutarı', 'Toplam İskonto', 'KDV', 'Ödenecek Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 100, 180, 1080],
      ['08.03.2025', 'A2', 500, 0, 100, 600],
    ],
    [1400, 280, 1680],
  ],
  [
    'the invoice’s total beside each of its items',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Fatura Toplamı'],
    [
      ['07.03.2025', 'A1', 100, 20, 360],
      ['07.03.2025', 'A1', 200, 40, 360],
    ],
    [300, 60, 360],
  ],
  [
    'bases that are called amounts',
    ['Tarih', 'Fatura No', 'Tutar', 'KDV'],
    [
      ['07.03.2025', 'A1', 1000, 200],
      ['08.03.2025', 'A2', 500, 50],
    ],
    [1500, 250, 1750],
  ],
  [
    'totals without the VAT that their buyer pays',
    ['Tarih', 'Fatura No', 'Unvan', 'KDV', 'Toplam'],
    [['07.03.2025', 'A1', 'Ada', 200, 1000]],
    [0, 200, 1000],
  ],
  [
    'what the last month left',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['01.03.2025', null, 'Önceki aydan devir', 900, 180, 1080],
      ['07.03.2025', 'A1', 'Ada', 100, 20, 120],
    ],
    [100, 20, 120],
  ],
  [
    'other papers',
    ['Tarih', 'Belge No', 'Belge Türü', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'İrsaliyeli Fatura', 100, 20, 120],
      ['07.03.2025', 'A2', 'Proforma', 100, 20, 120],
      ['07.03.2025', 'A3', 'e-İrsaliye', 100, 20, 120],
    ],
    [100, 20, 120],
  ],
  [
    'the rate of its VAT as "KDV"',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 300, 20, 360],
      ['08.03.2025', 'A2', 200, '%10', 220],
    ],
    [500, 80, 580],
  ],
  [
    'no column for its VAT',
    ['Tarih', 'Fatura No', 'KDV Hariç Tutar', 'KDV Dahil Tutar'],
    [['07.03.2025', 'A1', 300, 360]],
    [300, 60, 360],
  ],
  [
    'payments under any heading',
    ['Tarih', 'Belge No', 'İşlem', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Fatura', 100, 20, 120],
      ['07.03.2025', 'T1', 'Tahsilat', 0, 0, 120],
    ],
    [100, 20, 120],
  ],
  [
    'the part of the VAT that its buyer pays',
    ['Tarih', 'Fatura No', 'Matrah', 'Hesaplanan KDV', 'Tevkif Edilen KDV', 'Beyan Edilecek KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 200, 100, 100, 1100],
      ['08.03.2025', 'A2', 500, 100, 0, 100, 600],
    ],
    [1500, 300, 1700],
  ],
  [
    'a row for each rate and the total in the first of them',
    ['Tarih', 'Fatura No', 'KDV Oranı', 'Matrah', 'Fatura Toplamı'],
    [
      ['07.03.2025', 'A1', 20, 1000, 1310],
      ['07.03.2025', 'A1', 10, 100, null],
    ],
    [1100, 210, 1310],
  ],
  [
    'the items of its invoices below them',
    ['Tarih', 'Fatura No', 'Açıklama', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', null, 1000, 200, 1200],
      ['07.03.2025', 'A1', 'Boru', 600, 120, 720],
      ['07.03.2025', 'A1', 'Demir', 400, 80, 480],
      ['08.03.2025', 'A2', null, 500, 100, 600],
      ['08.03.2025', 'A2', 'Conta', 500, 100, 600],
    ],
    [1500, 300, 1800],
  ],
  [
    'further rows of an invoice, whose day and number stand once',
    ['Tarih', 'Fatura No', 'Unvan', 'Ürün', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 'Boru', 600, 120, 720],
      [null, null, null, 'Demir', 400, 80, 480],
      ['08.03.2025', 'A2', 'Ece', 'Conta', 500, 100, 600],
    ],
    [1500, 300, 1800],
  ],
  [
    'undated items that make up its invoices',
    ['Tarih', 'Fatura No', 'Unvan', 'Ürün', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', null, 1000, 200, 1200],
      [null, null, null, 'Boru', 600, 120, 720],
      [null, null, null, 'Demir', 400, 80, 480],
    ],
    [1000, 200, 1200],
  ],
  [
    'an amount in dollars',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 100, 20, 120],
      ['08.03.2025', 'A2', '$50,00', '$10,00', '$60,00'],
    ],
    [100, 20, 120],
  ],
  [
    'sums that bear no word',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 100, 20, 120],
      ['08.03.2025', 'A2', 'Ada', 200, 40, 240],
      ['08.03.2025', null, 'Ada', 300, 60, 360],
      ['08.03.2025', 'A3', 'Ece', 50, 10, 60],
      ['08.03.2025', null, 'Ece', 50, 10, 60],
    ],
    [350, 70, 420],
  ],
  [
    'returns in a column of their own',
    ['Tarih', 'Fatura No', 'Satış Tutarı', 'İade Tutarı', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, null, 200, 1200],
      ['08.03.2025', 'A2', null, 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'returns that its remarks name alone',
    ['Tarih', 'Fatura No', 'Açıklama', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Boru', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'Satış iadesi', 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'a discount under a short name and withheld VAT',
    ['Tarih', 'Fatura No', 'Mal Hizmet Toplam Tutarı', 'İsk.', 'Tutar', 'KDV', 'Tevkifat', 'Ödenecek Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 100, 900, 180, 90, 990],
      ['08.03.2025', 'A2', 800, 200, 600, 60, 0, 660],
      ['09.03.2025', 'A3', 500, 0, 500, 50, 0, 550],
    ],
    [2000, 290, 2200],
  ],
  [
    'an amount before its discount beside withheld VAT',
    ['Tarih', 'Fatura No', 'Brüt Tutar', 'İndirim', 'KDV Matrahı', 'KDV', 'Tevkifat', 'Toplam'],
    [['07.03.2025', 'A1', 1500, 0, 1500, 15, 13.5, 1501.5]],
    [1500, 15, 1501.5],
  ],
  [
    'returns below "İade"',
    ['Tarih', 'Fatura No', 'Satış', 'İade', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, null, 200, 1200],
      ['08.03.2025', 'A2', null, 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'amounts with and without VAT whose headings don’t say so',
    ['Tarih', 'Fatura No', 'Satış Tutarı', 'Fatura Toplamı', 'Ödenen'],
    [
      ['07.03.2025', 'A1', 1000, 1200, 0],
      ['08.03.2025', 'A2', 500, 550, 0],
    ],
    [1500, 250, 1750],
  ],
  [
    'withheld VAT between its totals alone',
    ['Tarih', 'Fatura No', 'Mal Hizmet Toplam', 'Vergiler Dahil Toplam', 'Ödenecek Tutar'],
    [
      ['07.03.2025', 'A1', 2000, 2400, 2200],
      ['08.03.2025', 'A2', 500, 600, 600],
    ],
    [2500, 500, 2800],
  ],
  [
    'a discount and no VAT',
    ['Tarih', 'Fatura No', 'Mal Hizmet Toplam', 'Toplam İskonto', 'Vergiler Dahil Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 100, 1080],
      ['08.03.2025', 'A2', 500, 0, 600],
    ],
    [1400, 280, 1680],
  ],
  [
    'the VAT of both returns',
    ['Tarih', 'Fatura No', 'Matrah', '1 Nolu KDV', '2 Nolu KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 100, 100, 1100],
      ['08.03.2025', 'A2', 500, 100, 0, 600],
    ],
    [1500, 300, 1700],
  ],
  [
    'a total before its withheld VAT',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam', 'Tevkifat KDV', 'Net Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 200, 1200, 100, 1100],
      ['08.03.2025', 'A2', 500, 100, 600, 0, 600],
    ],
    [1500, 300, 1700],
  ],
  [
    'an older debt in what is payable',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Fatura Tutarı', 'Önceki Borç', 'Ödenecek Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 200, 1200, 0, 1200],
      ['08.03.2025', 'A2', 200, 40, 240, 1200, 1440],
    ],
    [1200, 240, 1440],
  ],
  [
    'exempt sales beside its base',
    ['Tarih', 'Fatura No', 'Vergili Matrah', 'İstisna Tutar', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 0, 200, 1200],
      ['08.03.2025', 'A2', 0, 500, 0, 500],
    ],
    [1500, 200, 1700],
  ],
  [
    'another tax in its total and a base of its own trade',
    ['Tarih', 'Fatura No', 'Oda Bedeli', 'Konaklama Vergisi', 'KDV', 'Toplam'],
    [['07.03.2025', 'A1', 1000, 20, 100, 1120]],
    [1000, 100, 1120],
  ],
  [
    'another tax between amounts that are called so',
    ['Tarih', 'Fatura No', 'Tutar', 'ÖİV', 'KDV', 'Ödenecek Tutar'],
    [['07.03.2025', 'A1', 500, 50, 100, 650]],
    [500, 100, 650],
  ],
  [
    'customs duties beside the VAT',
    ['Tarih', 'Gönderici', 'Gümrük Vergisi', 'KDV Matrahı', 'KDV', 'Toplam Vergi'],
    [['07.03.2025', 'Ada', 500, 10500, 2100, 2600]],
    [10500, 2100, 12600],
  ],
  [
    'the whole invoice beside each of its items',
    ['Tarih', 'Fatura No', 'Satır Tutarı', 'Fatura Matrahı', 'Fatura KDV', 'Fatura Toplamı'],
    [
      ['07.03.2025', 'A1', 500, 700, 140, 840],
      ['07.03.2025', 'A1', 200, 700, 140, 840],
    ],
    [700, 140, 840],
  ],
  [
    'a row for each rate below its day, number and total',
    ['Tarih', 'Fatura No', 'KDV Oranı', 'Matrah', 'KDV', 'Fatura Toplamı'],
    [
      ['07.03.2025', 'A1', 20, 1000, 200, 1310],
      [null, null, 10, 100, 10, null],
    ],
    [1100, 210, 1310],
  ],
  [
    'a "Net" that is more than its "Toplam"',
    ['Tarih', 'Fatura No', 'Net Tutar', 'Toplam KDV', 'Toplam Tutar'],
    [['07.03.2025', 'A1', 1200, 200, 1000]],
    [1000, 200, 1200],
  ],
  [
    'the VAT that exports bear before that of its purchases',
    ['Tarih', 'Fatura No', 'Bünyeye Giren KDV', 'KDV Hariç Tutar', 'KDV’si'],
    [['07.03.2025', 'A1', 150, 1000, 200]],
    [1000, 200, 1200],
  ],
  [
    'a discount that is told by its rate',
    ['Tarih', 'Fatura No', 'Matrah', 'İskonto %', 'KDV', 'Genel Toplam'],
    [['07.03.2025', 'A1', 1000, 10, 180, 1080]],
    [900, 180, 1080],
  ],
  [
    'amounts before and after a discount',
    ['Tarih', 'Fatura No', 'Tutar', 'Toplam İskonto', 'Toplam Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 100, 1080],
      ['08.03.2025', 'A2', 500, 0, 600],
    ],
    [1400, 280, 1680],
  ],
  [
    'each invoice’s sum below its rates',
    ['Tarih', 'Fatura No', 'Oran', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', '%20', 1000, 200, 1200],
      ['07.03.2025', 'A1', '%10', 100, 10, 110],
      ['07.03.2025', 'A1', 'Toplam', 1100, 210, 1310],
    ],
    [1100, 210, 1310],
  ],
  [
    'returned and cancelled invoices below headings of their own',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 200, 1200],
      ['İADE FATURALARI'],
      ['08.03.2025', 'A2', 100, 20, 120],
      ['İPTAL EDİLEN FATURALAR'],
      ['09.03.2025', 'A3', 500, 100, 600],
    ],
    [900, 180, 1080],
  ],
  [
    'several rates in one invoice and a base of its own trade',
    ['Tarih', 'Fatura No', 'Satış', 'Diğer Vergiler', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 100, 200, 1300],
      ['08.03.2025', 'A2', 1000, 100, 130, 1230],
      ['09.03.2025', 'A3', 500, 50, 50, 600],
    ],
    [2500, 380, 3130],
  ],
  [
    'several rates in one invoice and no VAT',
    ['Tarih', 'Fatura No', 'Satış Tutarı', 'Toplam Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 1200],
      ['08.03.2025', 'A2', 1000, 1130],
      ['09.03.2025', 'A3', 500, 550],
    ],
    [2500, 380, 2880],
  ],
  [
    'a share of one rate’s VAT withheld',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Genel Toplam', 'Tevkifat', 'Ödenecek'],
    [
      ['07.03.2025', 'A1', 1100, 210, 1310, 100, 1210],
      ['08.03.2025', 'A2', 100, 1, 101, 0, 101],
    ],
    [1200, 211, 1311],
  ],
  [
    'the rate of its VAT and a column of what was withheld',
    ['Tarih', 'Fatura No', 'KDV Hariç', 'KDV Oranı', 'KDV Dahil', 'Tevkifat Tutarı'],
    [['07.03.2025', 'A1', 1000, 20, 1200, 100]],
    [1000, 200, 1100],
  ],
  [
    'amounts in dollars under its headings and its total in lira',
    ['Tarih', 'Fatura No', 'Tutar ($)', 'KDV ($)', 'Toplam ($)', 'Kur', 'Toplam (TL)'],
    [['07.03.2025', 'A1', 100, 20, 120, 40, 4800]],
    [4000, 800, 4800],
  ],
  [
    'a dated sum that is called so in the place of its number',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 100, 20, 120],
      ['08.03.2025', 'A2', 'Ece', 200, 40, 240],
      ['31.03.2025', 'TOPLAM', null, 300, 60, 360],
    ],
    [300, 60, 360],
  ],
  [
    'a deduction of another kind in what is payable',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'KDV Dahil', 'Kesinti', 'Ödenecek'],
    [['07.03.2025', 'A1', 12000, 1200, 13200, 350, 12850]],
    [12000, 1200, 13200],
  ],
  [
    'the VAT of one rate beside all of it',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV %10', 'KDV %20', 'Toplam KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1100, 10, 200, 210, 1310],
      ['08.03.2025', 'A2', 500, 50, null, 50, 550],
    ],
    [1600, 260, 1860],
  ],
  [
    'the same discount on each invoice',
    ['Tarih', 'Fatura No', 'Brüt Tutar', 'İskonto', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 100, 180, 1080],
      ['08.03.2025', 'A2', 500, 50, 90, 540],
    ],
    [1350, 270, 1620],
  ],
  [
    'a part of its base that is no cost',
    ['Tarih', 'Fatura No', 'Gider Tutarı', 'KKEG', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 700, 300, 200, 1200],
      ['08.03.2025', 'A2', 500, 0, 50, 550],
    ],
    [1500, 250, 1750],
  ],
  [
    'withheld VAT and another deduction',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam', 'KDV Tevkifatı', 'Teminat Kesintisi', 'Ödenecek'],
    [['07.03.2025', 'A1', 10000, 2000, 12000, 800, 500, 10700]],
    [10000, 2000, 11200],
  ],
  [
    'its state as a code and in words',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam', 'Durum Kodu', 'Durum Açıklaması'],
    [
      ['07.03.2025', 'A1', 1000, 200, 1200, 1300, 'Onaylandı'],
      ['08.03.2025', 'A2', 500, 100, 600, 1300, 'Reddedildi'],
    ],
    [1000, 200, 1200],
  ],
  [
    'what its sales had cost',
    ['Tarih', 'Fatura No', 'Maliyet Tutarı', 'Satış Tutarı', 'KDV'],
    [['07.03.2025', 'A1', 800, 1000, 200]],
    [1000, 200, 1200],
  ],
  [
    'several currencies and its totals in lira instead of a rate',
    ['Tarih', 'Fatura No', 'Para Birimi', 'Matrah', 'KDV', 'Toplam', 'TL Karşılığı'],
    [
      ['07.03.2025', 'A1', 'USD', 100, 20, 120, 4800],
      ['08.03.2025', 'A2', 'TRY', 500, 100, 600, 600],
    ],
    [4500, 900, 5400],
  ],
  [
    'mostly withheld VAT and a base of its own trade',
    ['Tarih', 'Fatura No', 'Toplam', 'Net Ödenecek', 'Tutar'],
    [
      ['07.03.2025', 'A1', 1200, 1000, 1000],
      ['08.03.2025', 'A2', 2400, 2040, 2000],
      ['09.03.2025', 'A3', 550, 550, 500],
    ],
    [3500, 650, 3590],
  ],
  [
    'dollars, their rate and no VAT',
    ['Tarih', 'Fatura No', 'Para Birimi', 'Kur', 'Matrah', 'Toplam'],
    [['07.03.2025', 'A1', 'USD', 36.5, 123.47, 148.16]],
    [4506.66, 901.18, 5407.84],
  ],
  [
    'returns marked by a letter',
    ['Tarih', 'Fatura No', 'S/İ', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'S', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'İ', 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'cancelled invoices marked by a letter and returns by a yes',
    ['Tarih', 'Fatura No', 'Durum', 'İade mi?', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'A', 'H', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'İ', 'H', 500, 100, 600],
      ['08.03.2025', 'A3', 'A', 'E', 100, 20, 120],
    ],
    [900, 180, 1080],
  ],
  [
    'returns that stand beside its kinds of documents',
    ['Tarih', 'Fatura No', 'Belge Türü', 'İşlem', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'e-Fatura', 'Satış', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'e-Arşiv', 'İade', 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'a draft among what was sent',
    ['Tarih', 'Fatura No', 'Gönderim', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Gönderildi', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'Taslak', 500, 100, 600],
    ],
    [1000, 200, 1200],
  ],
  [
    'a coupon beside its prices',
    ['Tarih', 'Fatura No', 'Liste Tutarı', 'Kupon', 'KDV', 'Tahsil Edilen'],
    [['07.03.2025', 'A1', 500, 50, 90, 540]],
    [450, 90, 540],
  ],
  [
    'expenses without VAT that are passed on beside a fee',
    ['Tarih', 'Fatura No', 'Müşavirlik Ücreti', 'KDV', 'Masraf (KDV’siz)', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 200, 850, 2050],
      ['08.03.2025', 'A2', 2000, 400, 150, 2550],
    ],
    [3000, 600, 4600],
  ],
  [
    'a tax on lodging, and a base parted by its trade',
    ['Tarih', 'Fatura No', 'Oda', 'Yemek', 'Konaklama Vergisi', 'KDV', 'Toplam'],
    [['07.03.2025', 'A1', 6000, 2000, 120, 800, 8920]],
    [8000, 800, 8920],
  ],
  [
    'the fees of a profession and the VAT that their payer withholds',
    ['Tarih', 'Makbuz No', 'Brüt Ücret', 'KDV', 'KDV Tevkifatı', 'Stopaj', 'Tahsilat'],
    [['07.03.2025', 'A1', 10000, 2000, 1800, 2000, 8200]],
    [10000, 2000, 10200],
  ],
  [
    'what is left of an amount after a withheld tax',
    ['Tarih', 'Pusula No', 'Brüt Tutar', 'Kesinti', 'Net Tutar'],
    [['07.03.2025', 'A1', 1000, 100, 900]],
    [1000, 0, 1000],
  ],
  [
    'its totals under "Brüt" beside "Net"',
    ['Tarih', 'Fatura No', 'Brüt', 'KDV', 'Net'],
    [['07.03.2025', 'A1', 1200, 200, 1000]],
    [1000, 200, 1200],
  ],
  [
    'last year’s amounts below it',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 1000, 200, 1200],
      [null, null, 'Geçen yıl aynı ay', 900, 180, 1080],
    ],
    [1000, 200, 1200],
  ],
  [
    'days under a short heading and the change that was given',
    ['Fat. Trh.', 'Fiş No', 'KDV Hariç', 'KDV', 'Toplam', 'Para Üstü'],
    [['07.03.2025', 'A1', 100, 10, 110, 90]],
    [100, 10, 110],
  ],
  [
    'amounts before their discount and no total',
    ['Tarih', 'Fatura No', 'Tutar', 'İndirim', 'Net Tutar', 'KDV'],
    [
      ['07.03.2025', 'A1', 1000, 200, 800, 160],
      ['08.03.2025', 'A2', 500, 0, 500, 100],
    ],
    [1300, 260, 1560],
  ],
  [
    'a running total before its own',
    ['Tarih', 'Z No', 'Kümülatif Toplam', 'KDV', 'Günlük Toplam'],
    [
      ['07.03.2025', 'A1', 50_120, 20, 120],
      ['08.03.2025', 'A2', 50_180, 10, 60],
    ],
    [150, 30, 180],
  ],
  [
    'advances and guarantees in what is payable',
    ['Tarih', 'Fatura No', 'Hakediş', 'KDV', 'Fatura Toplamı', 'Avans', 'Teminat', 'Net Ödenecek'],
    [['07.03.2025', 'A1', 1000, 200, 1200, 100, 50, 1050]],
    [1000, 200, 1200],
  ],
  [
    'returns of several types',
    ['Tarih', 'Fatura No', 'Fiş Türü', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'e-Arşiv Satış', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'e-Arşiv İade', 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'a discount under a short name and no VAT',
    ['Tarih', 'Fatura No', 'Tutar', 'İsk.', 'Net Tutar'],
    [
      ['07.03.2025', 'A1', 1000, 200, 800],
      ['08.03.2025', 'A2', 500, 30, 470],
    ],
    [0, 0, 1270],
  ],
  [
    'days that stand once above all their invoices',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 1000, 200, 1200],
      [null, 'A2', 'Ece', 500, 100, 600],
      ['08.03.2025', 'A3', 'Ada', 200, 40, 240],
    ],
    [1700, 340, 2040],
  ],
  [
    'goods with numbers of their own below its invoices',
    ['Tarih', 'Fatura No', 'Unvan', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Ada', 1000, 200, 1200],
      [null, 'S1', 'Boru', 600, 120, 720],
      [null, 'S2', 'Vana', 400, 80, 480],
    ],
    [1000, 200, 1200],
  ],
  [
    'a row number before the heading of its returns',
    ['S.No', 'Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      [1, '07.03.2025', 'A1', 1000, 200, 1200],
      [2, 'SATIŞTAN İADELER'],
      [3, '08.03.2025', 'A2', 500, 100, 600],
    ],
    [500, 100, 600],
  ],
  [
    'totals under a name of their own beside "KDVsiz"',
    ['Tarih', 'Fatura No', 'Fatura', 'KDVsiz'],
    [['07.03.2025', 'A1', 1200, 1000]],
    [1000, 200, 1200],
  ],
  [
    'its newest first, below a dated sum',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      ['31.03.2025', null, 1500, 300, 1800],
      ['08.03.2025', 'A2', 500, 100, 600],
      ['07.03.2025', 'A1', 1000, 200, 1200],
    ],
    [1500, 300, 1800],
  ],
  [
    'what goods bore before their own amounts',
    ['Tarih', 'Fatura No', 'Yüklenilen KDV', 'Bünyeye Giren Matrah', 'KDV', 'Matrah'],
    [['07.03.2025', 'A1', 100, 500, 200, 1000]],
    [1000, 200, 1200],
  ],
  [
    'rent without VAT and the tax that was withheld from it',
    ['Tarih', 'Fatura No', 'Brüt', 'Stopaj', 'Net', 'KDV'],
    [['07.03.2025', 'A1', 1000, 200, 800, 0]],
    [1000, 0, 1000],
  ],
  [
    'what its buyer paid and declared of the VAT',
    ['Tarih', 'Fatura No', 'Matrah', 'Satıcıya Ödenen KDV', 'Sorumlu Sıfatıyla KDV', 'Ödenen'],
    [['07.03.2025', 'A1', 1000, 20, 180, 1020]],
    [1000, 200, 1020],
  ],
  [
    'a foreign amount beside those in lira, under whatever headings',
    ['Tarih', 'Fatura No', 'Döviz Cinsi', 'Döviz Tutar', 'Kur', 'Tutar', 'KDV', 'Yekûn'],
    [['07.03.2025', 'A1', 'USD', 1200, 40, 40_000, 8000, 48_000]],
    [40_000, 8000, 48_000],
  ],
  [
    'nothing but "Net" and "Brüt"',
    ['Tarih', 'Fatura No', 'Net', 'Brüt'],
    [['07.03.2025', 'A1', 1000, 1200]],
    [1000, 200, 1200],
  ],
  [
    'the VAT that is deducted beside its base',
    ['Tarih', 'Fatura No', 'İndirilen KDV', 'Matrah'],
    [['07.03.2025', 'A1', 200, 1000]],
    [1000, 200, 1200],
  ],
  [
    'a discount that looks like withheld VAT',
    ['Tarih', 'Fatura No', 'Toplam', 'İndirim', 'Net', 'KDV', 'Yekün'],
    [
      ['07.03.2025', 'A1', 1100, 100, 1000, 200, 1200],
      ['08.03.2025', 'A2', 500, 0, 500, 100, 600],
    ],
    [1500, 300, 1800],
  ],
  [
    'two discounts that look so together',
    ['Tarih', 'Fatura No', 'Brüt Tutar', 'Satır İsk.', 'Genel İsk.', 'Net Tutar', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1100, 50, 50, 1000, 200, 1200],
      ['08.03.2025', 'A2', 500, 0, 0, 500, 100, 600],
    ],
    [1500, 300, 1800],
  ],
  [
    'what will only be sent back',
    ['Tarih', 'Fatura No', 'İade Edilecek', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Evet', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'Hayır', 500, 100, 600],
    ],
    [1500, 300, 1800],
  ],
  [
    'another tax beside the sum of its taxes',
    ['Tarih', 'Fatura No', 'Tutar', 'KDV', 'Damga Vergisi', 'Toplam Vergiler', 'Genel Toplam'],
    [['07.03.2025', 'A1', 1000, 200, 10, 210, 1210]],
    [1000, 200, 1210],
  ],
  [
    'the VAT of both returns under short names',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV 1', 'KDV 2', 'Toplam'],
    [['07.03.2025', 'A1', 1000, 20, 180, 1020]],
    [1000, 200, 1020],
  ],
  [
    'what is left of the VAT and the tenths that were withheld',
    ['Tarih', 'Fatura No', 'Matrah', 'Tevkifat', 'KDV', 'Toplam'],
    [['07.03.2025', 'A1', 1000, '9/10', 20, 1020]],
    [1000, 200, 1020],
  ],
  [
    'all of the VAT and the tenths that were withheld',
    ['Tarih', 'Fatura No', 'Matrah', 'Tevkifat', 'KDV', 'Toplam'],
    [['07.03.2025', 'A1', 1000, '9/10', 200, 1200]],
    [1000, 200, 1020],
  ],
  [
    'parts that are numbered',
    ['Tarih', 'Fatura No', 'Matrah 1', 'KDV 1', 'Matrah 2', 'KDV 2', 'Toplam'],
    [['07.03.2025', 'A1', 1000, 200, 500, 50, 1750]],
    [1500, 250, 1750],
  ],
  [
    'VAT of which a part can’t be deducted',
    ['Tarih', 'Fatura No', 'Matrah', 'İndirilecek KDV', 'KKEG KDV', 'Toplam'],
    [['07.03.2025', 'A1', 1000, 140, 60, 1200]],
    [1000, 200, 1200],
  ],
  [
    'such VAT and a base of its own name',
    ['Tarih', 'Fatura No', 'Tutar', 'İndirilecek KDV', 'KKEG KDV', 'Toplam'],
    [['07.03.2025', 'A1', 1000, 140, 60, 1200]],
    [1000, 200, 1200],
  ],
  [
    'a discount and the rate of its VAT',
    ['Tarih', 'Fatura No', 'Tutar', 'İndirim', 'KDV Oranı', 'Ödenecek Tutar'],
    [['07.03.2025', 'A1', 1000, 100, 20, 1080]],
    [900, 180, 1080],
  ],
  [
    'numbered headings above its returned and its cancelled invoices',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 1000, 200, 1200],
      ['2) Müşteri İadeleri'],
      ['08.03.2025', 'A2', 100, 20, 120],
      ['İptal Faturalar (1)'],
      ['09.03.2025', 'A3', 500, 100, 600],
      ['Faturalanmamış İrsaliyeler'],
      ['10.03.2025', 'I1', 300, 60, 360],
    ],
    [900, 180, 1080],
  ],
  [
    'VAT that rises by another tax',
    ['Tarih', 'Fatura No', 'Oda Geliri', 'KDV', 'Konaklama V.', 'Toplam'],
    [
      ['07.03.2025', 'A1', 4000, 400, 80, 4480],
      ['08.03.2025', 'A2', 5000, 500, 100, 5600],
    ],
    [9000, 900, 10_080],
  ],
  [
    'the order, the waybill or the payment behind each invoice',
    ['Tarih', 'Fatura No', 'Fatura Türü', 'Matrah', 'KDV', 'Toplam', 'Kaynak Belge', 'Ödeme', 'Açıklama'],
    [
      ['07.03.2025', 'A1', 'SATIS', 1000, 200, 1200, 'Satış Siparişi', null, null],
      ['08.03.2025', 'A2', 'SATIS', 300, 60, 360, null, 'Tahsilat', null],
      ['08.03.2025', 'A3', 'SATIS', 200, 40, 240, 'Satış İrsaliyesi', null, 'Sipariş'],
    ],
    [1500, 300, 1800],
  ],
  [
    'orders, waybills, offers and payments among them',
    ['Tarih', 'Fatura No', 'Fatura Türü', 'Matrah', 'KDV', 'Toplam'],
    [
      ['07.03.2025', 'A1', 'Toptan Satış Faturası', 1000, 200, 1200],
      ['08.03.2025', 'A2', 'Satış Siparişi', 300, 60, 360],
      ['08.03.2025', 'A3', 'Toptan Satış İrsaliyesi', 300, 60, 360],
      ['08.03.2025', 'A4', 'Fiyat Teklifi', 300, 60, 360],
      ['09.03.2025', 'A5', 'Gelen Havale/EFT', 1200, 0, 1200],
      ['09.03.2025', 'A7', 'Kredi Kartı Fişi', 100, 20, 120],
      ['09.03.2025', 'A6', 'Satış Faturası (İptal)', 500, 100, 600],
    ],
    [1100, 220, 1320],
  ],
  [
    'a word in the place of its VAT, and one that the authority cancelled',
    ['Tarih', 'Fatura No', 'Matrah', 'KDV', 'Toplam', 'Durum'],
    [
      ['07.03.2025', 'A1', 1000, 'Muaf', 1000, 'Onaylandı'],
      ['08.03.2025', 'A2', 500, 100, 600, 'GİB’den İptal Edildi'],
    ],
    [1000, 0, 1000],
  ],
])('a list with %s holds only its invoices', async (_, headings, rows, sums) => {
  // The headings go in with the rows, because the columns are told by both: in many of these cases
  // the words alone would mislead.
  const list = [headings, ...rows];
  // Where no layout is found, the empty mapping takes its place, so that the case fails on its own
  // name and sums and not on a missing object.
  const mapping = detectMutabakatLayout(list)?.mapping ?? BOS_ESLEME;
  // The row of the headings is given as 0, not taken from the detection, because the list was put
  // together with them on top. A wrongly detected row would therefore go unseen here; the tests of
  // the layout watch over that.
  const { satirlar } = await parseMutabakatRows(list, { headerRow: 0, mapping });
  // Summing goes through totalsOf and not through a loop of the test's own, so the signs of
  // returns and the rounding of converted amounts are covered as well. For 123.47 dollars at 36.5
  // the base is 4506.655 and is expected as 4506.66; the total of 148.16 gives 5407.84, and the
  // difference, 901.18, is the VAT.
  const { baseMinor, vatMinor, totalMinor } = totalsOf(satirlar);
  // A sum that can't be told is null and is compared as 0. So the 0 for the base in the case of
  // "totals without the VAT that their buyer pays" may mean an unknown base and not one of
  // nothing. The division turns hundredths into the lira of the table.
  expect([baseMinor, vatMinor, totalMinor].map((minor) => (minor ?? 0) / 100)).toEqual(sums);
});

// A remark is free text and may speak of another invoice: here A2 tells of the return of A1. The
// user therefore gets to see the very words and can judge them.
test('an invoice whose remark tells of a return or a cancellation is named', async () => {
  const headings = ['Tarih', 'Fatura No', 'Açıklama', 'Toplam'];
  // The heading is "Açıklama" and not a type or a state, so the word for a return is found in a
  // column that has no field of its own.
  const { warnings } = await parse(headings, ['07.03.2025', 'A2', 'A1 nolu fatura iadesi', 120]);
  // Matching an array also fixes its length, so exactly one warning may come, and it has to quote
  // the remark.
  expect(warnings).toMatchObject([{ message: expect.stringContaining('"A1 nolu fatura iadesi"') }]);
});

// A rate beside a currency usually asks for a multiplication. Here it was done in the list
// already, and doing it again would make the amounts 49 times too large.
test('lira beside a foreign amount and its rate are not converted once more', async () => {
  // The proof stands in the row itself: 9,600 euros at 49 are 470,400, which is the total, and
  // 392,000 + 78,400 gives the same.
  const rows = [
    ['Tarih', 'Matrah', 'KDV Tutarı', 'Genel Toplam', 'Döviz Cinsi', 'Döviz Kuru', 'Döviz Tutarı'],
    ['07.03.2025', 392_000, 78_400, 470_400, 'EUR', 49, 9_600],
  ];
  const layout = detectMutabakatLayout(rows);
  // Ends the test with a clear message if no headings are found, and lets the compiler know that
  // the layout isn't null below.
  if (!layout) throw new Error('Başlık satırı bulunamadı.');
  const { satirlar } = await parseMutabakatRows(rows, layout);
  // The amounts are those of the cells in hundredths. A second conversion would give 23,049,600
  // lira for the total.
  expect(satirlar).toMatchObject([{ kdvMinor: 78_400_00, toplamMinor: 470_400_00 }]);
});

// The three headings say little by themselves or could head an amount, so the codes below them
// have to show that the column holds a currency. If it were missed, 120 dollars would pass for 120
// lira.
test.each(['Döviz Tipi', 'Döviz', 'PB'])('amounts beside "%s: USD" are no lira', async (heading) => {
  // The list mixes currencies on purpose: the lira row has no rate, and that must neither drop it
  // nor change it.
  const rows = [
    ['Tarih', 'Toplam', heading, 'Kur'],
    ['07.03.2025', 120, 'USD', '40,00'],
    ['08.03.2025', 70, 'TL', null],
  ];
  const layout = detectMutabakatLayout(rows);
  // Without a layout this stays empty, and the comparison below then fails instead of the call.
  const parsed = layout && (await parseMutabakatRows(rows, layout));
  // 120 dollars at 40,00 are 4800 lira, while the 70 in lira stay 70.
  expect(parsed?.satirlar.map(({ toplamMinor }) => toplamMinor)).toEqual([4800_00, 70_00]);
});

// A ledger has the number in one piece, so a series and a place in two columns could never match
// it.
test('an invoice’s number is whole where a list parts it into series and place', () => {
  // Two headings speak of a "Sıra No". The first merely counts the rows, and joining that one
  // would give "ABC1".
  const headings = ['Sıra No', 'Alış Faturasının Tarihi', 'Serisi', 'Alış Faturasının Sıra No’su', 'KDV’si'];
  // The place was stored as a number and not as text. Its 13 digits must come out in full, neither
  // rounded nor grouped, and make up 16 characters with the three of the series.
  const sheet = { name: '', rows: [headings, [1, '07.03.2025', 'ABC', 2025000000012, 5]] };
  // The joined number is put in a new column behind the five that were there, at index 5, so the
  // columns before it keep their places.
  expect(withJoinedNumbers(sheet, isInvoiceNumber).rows.map((row) => row[5])).toEqual([
    'Fatura no',
    'ABC2025000000012',
  ]);
  // With a "Belge No" the list has a column for its number already, and a second one would compete
  // with it.
  const known = { name: '', rows: [['Belge No', ...headings]] };
  // The very same object has to come back, not an equal copy: an unchanged sheet is passed on as
  // it is.
  expect(withJoinedNumbers(known, isInvoiceNumber)).toBe(known);
});

/** A list of one invoice of 120 lira, with these cells changed or added. */
function parseOne(cells: Record<string, Row[number]>) {
  // The plain invoice has a cell of each sort: a day with its time, a decimal comma, a bare number
  // and an amount with its currency. Because the given cells are spread last, a known heading
  // keeps its place and gets a new value, and an unknown one becomes a further column. Null
  // empties a cell but leaves its heading in the list.
  const row = { Tarih: '7.3.2025 14:05', Matrah: '100,00', KDV: 20, Toplam: '120 TL', ...cells };
  return parse(Object.keys(row), Object.values(row));
}

// Each case changes the plain invoice and tells what must come of it and how many warnings. The
// number 45723 is a spreadsheet's count of days for 2025-03-07, and a tax number stored as a
// number gets back its leading zero. A missing total is added up: 100 + 20,005 is 120,01 after
// rounding. With a total of 100 equal to the base, missing VAT is 0; with neither total nor VAT it
// stays null and is warned of. A cancellation that was refused keeps the invoice, with a warning.
// Dollars at 34.125 turn 20 into 682.50 and 120 into 4095.
test.each([
  [
    {},
    { rowNo: 2, tarih: '2025-03-07', matrahMinor: 100_00, kdvMinor: 20_00, toplamMinor: 120_00, iade: false },
    0,
  ],
  [{ Tarih: 45723 }, { tarih: '2025-03-07' }, 0],
  [{ VKN: 123456789, ETTN: 'AB-1' }, { karsiVkn: '0123456789', ettn: 'ab-1' }, 0],
  [{ Toplam: null, KDV: '20,005' }, { toplamMinor: 120_01 }, 0],
  [{ Toplam: null, KDV: null }, { toplamMinor: 100_00, kdvMinor: null }, 1],
  [{ Toplam: 100, KDV: null }, { kdvMinor: 0, matrahDisi: true }, 0],
  [
    { Tip: 'TEVKIFATIADE', KDV: 0 },
    { matrahMinor: -100_00, kdvMinor: 0, toplamMinor: -120_00, iade: true },
    0,
  ],
  [{ Tip: 'Credit Note' }, { matrahMinor: -100_00, kdvMinor: -20_00, iade: true }, 0],
  [{ Toplam: '(120)' }, { matrahMinor: -100_00, toplamMinor: -120_00, iade: true }, 0],
  [{ 'Para birimi': 'USD', Kur: '34.125' }, { kdvMinor: 682_50, toplamMinor: 4095_00 }, 1],
  // As a voucher adds them up: 401,41 and 80,20, not 481,62.
  [
    { 'Para birimi': 'EUR', Kur: '40.1012', Matrah: '10,01', KDV: 2, Toplam: '12,01' },
    { toplamMinor: 481_61 },
    1,
  ],
  [{ 'Para birimi': 'TRY', Kur: 34 }, { toplamMinor: 120_00 }, 0],
  [{ Durum: 'İptal talebi reddedildi' }, { toplamMinor: 120_00 }, 1],
  [{ Tip: 'Mükerrer' }, { toplamMinor: 120_00 }, 1],
])('%j is read as %j', async (cells, invoice, warningCount) => {
  const { satirlar, warnings } = await parseOne(cells);
  // As the array's length counts too, this also proves that the row was neither dropped nor split.
  expect(satirlar).toMatchObject([invoice]);
  // The number of warnings matters in both directions: a silent guess is as wrong as a warning
  // about an ordinary list.
  expect(warnings).toHaveLength(warningCount);
});

// What can't be read is left out with its reason and never counted as 0. A day such as 31.02. has
// the right form but doesn't exist. A dash counts as an empty cell, and VAT alone doesn't make an
// invoice, hence "Tutar boş" though 20 stands under the VAT. An invoice in euros without a rate is
// refused, because its 120 would pass for lira. The row is 2 since the headings are row 1, and the
// message begins with the reason that is given here.
test.each([
  [{ Tarih: '31.02.2025' }, 'Tarih okunamadı: "31.02.2025"'],
  [{ Tarih: 12, Unvan: 'GENEL TOPLAM' }, 'Toplam satırı'],
  [{ KDV: 'yok' }, 'KDV tutarı: Sayı olarak okunamadı: "yok"'],
  [{ Toplam: 1e15 }, 'Toplam tutar: Tutar çok büyük'],
  [{ Toplam: '', Matrah: '-' }, 'Tutar boş'],
  [{ 'Para birimi': 'EUR' }, 'Fatura EUR cinsinden ve TL kuru yok'],
  [{ 'Para birimi': '$' }, 'Fatura $ cinsinden ve TL kuru yok'],
  [{ Durum: 'İptal Edildi' }, 'Faturanın durumu "İptal Edildi"'],
  [{ 'İptal mi?': '✓' }, 'Fatura iptal edilmiş ("✓")'],
  [{ Durum: 'Reddedildi' }, 'Faturanın durumu "Reddedildi"'],
  [{ Durum: 'Silinmiş' }, 'Faturanın durumu "Silinmiş"'],
  [{ 'Fatura No': 'TASLAK' }, 'Fatura numarası yerine "TASLAK" yazıyor'],
])('%j is left out', async (cells, reason) =>
  expect(await parseOne(cells)).toMatchObject({
    satirlar: [],
    skipped: 1,
    warnings: [{ rowNo: 2, message: `${reason}; listeye alınmadı.` }],
  }),
);

// The last one is a percentage as a spreadsheet stores it, 0.2 for 20%. Note that map also passes
// the index, so a second parameter of vatRateOf would receive it here.
test('a rate of VAT may stand in words', () =>
  expect(['%20', 'KDV 20', 'Yüzde 20', 0.2].map(vatRateOf)).toEqual([20, 20, 20, 20]));

// A list may part its amounts by rate. Reading one pair of columns would lose the others, so two
// summed columns are added and the rest is left where it was.
test('bases and VAT that stand in a column for each rate are summed', () => {
  // The last rate is written as "KDV20", without a space or a percent sign, and still has to join
  // "Matrah %20".
  const headings = ['Tarih', 'Matrah %10', 'KDV %10', 'Matrah %20', 'KDV20', 'Toplam'];
  // The parts make up the total: 50 + 5 + 100 + 20 = 175.
  const first = ['2025-03-07', 50, 5, 100, 20, 175];
  // The second invoice has nothing under 10%, and its other amounts are text with a point for
  // thousands, so empty cells must add nothing and text must be read as numbers.
  const sheet = { name: '', rows: [headings, first, ['2025-03-08', null, null, '1.000,50', '200,10']] };
  const { rows } = withRateSums(sheet);
  // The sums stand behind the six given columns. The first row has 50 + 100 = 150 and 5 + 20 = 25;
  // the second has the amounts of its one rate.
  expect(rows.slice(1).map((row) => row.slice(6))).toEqual([
    [150, 25],
    [1000.5, 200.1],
  ]);
  // The layout has to take the new columns 6 and 7, not one of the single rates before them, and
  // still finds the total at 5.
  expect(detectMutabakatLayout(rows)?.mapping).toMatchObject({ matrah: 6, kdv: 7, toplam: 5 });
  // Here the rate stands once above two columns, as a merged cell leaves it: its text in the first
  // and null in the second. The null therefore belongs to the rate on its left.
  const inTwoRows = [
    ['Tarih', '%10', null, '%20', null, 'Toplam'],
    [null, 'Matrah', 'KDV', 'Matrah', 'KDV'],
  ];
  const joined = withRateSums({ name: '', rows: [...inTwoRows, first] });
  // The invoice stays in the third row, so both rows of headings are kept, and its sums are the
  // same as under single headings.
  expect(joined.rows[2]?.slice(6)).toEqual([150, 25]);
  // This list brings sums of its own at its end, though the row below has no cells for them: the
  // headings alone decide that nothing is added.
  const withSum = { name: '', rows: [[...headings, 'Toplam KDV', 'KDV Matrahı'], first] };
  // Compared by identity, since further sums beside the given ones would leave two columns for
  // each field.
  expect(withRateSums(withSum)).toBe(withSum);
});

// Warnings are cut off at some length. A row that was left out changes the sums, so it must not be
// hidden behind many harmless notes about repeated numbers.
test('a row that was left out is listed however many repeated invoices stand before it', async () => {
  // All 150 places hold the same array, which works as long as the reading doesn't write into its
  // rows.
  const repeated = Array(150).fill(['2025-03-07', 'A1', 1]);
  // The empty row isn't counted as skipped, but it does count for the numbering: the headings are
  // row 1, the repeated invoices 2 to 151, the empty one 152 and the unreadable one 153.
  const parsed = await parse(['Tarih', 'Fatura no', 'Tutar'], ...repeated, [], ['dün', 'A2', 1]);
  // Repeated invoices are warned of and still kept, all 150. With one warning for each of the 149
  // repetitions and one for the unread row there are 150, of which 50 are hidden.
  expect(parsed).toMatchObject({ satirlar: { length: 150 }, skipped: 1, hiddenWarningCount: 50 });
  // Row 153 comes first although it is the last of the sheet. Then follows row 3, the first that
  // repeats a number; row 2 had it before the others.
  expect(parsed.warnings.slice(0, 2).map(({ rowNo }) => rowNo)).toEqual([153, 3]);
});

// A sum over rows of which one lacks the amount would look complete and be too low, so it is null
// instead.
test('a sum that a row lacks is none, and one beyond counting is refused', async () => {
  const headings = ['Tarih', 'Matrah', 'KDV', 'Toplam'];
  // The second invoice is the older one and has no VAT, though its total is 1 more than its base.
  const { satirlar } = await parse(headings, ['2025-03-07', 10, 2, 12], ['2025-01-09', 5, null, 6]);
  // The period runs from the earliest to the latest day and doesn't follow the order of the rows.
  // Bases make 10 + 5 and totals 12 + 6, while the VAT is null and not 2.
  expect(totalsOf(satirlar)).toEqual({
    periodStart: '2025-01-09',
    periodEnd: '2025-03-07',
    baseMinor: 15_00,
    vatMinor: null,
    totalMinor: 18_00,
  });
  // Each total is 8e15 in hundredths and still below the largest integer that a number holds
  // exactly, about 9.007e15. Two of them make 1.6e16, beyond which single hundredths would be lost
  // without a sign.
  const huge = await parse(headings, ...Array(2).fill(['2025-03-07', 1, 1, 8e13]));
  // Reading such rows is fine and adding them up is refused, so the call that throws is the one in
  // the function here.
  expect(() => totalsOf(huge.satirlar)).toThrow('Tutarların toplamı çok büyük');
});

/**
 * The same two invoices go through all the layouts below. Their rates differ, 20% and 10%, so that
 * a column can't be told by one ratio.
 */
const INVOICES = [
  ['02.05.2025', 100, 20, 120],
  ['06.05.2025', 50, 5, 55],
] as const;

// Each case has headings and a function that lays base, VAT and total out below them. Where the
// base is left out, it has to come from the others: 120 - 20 = 100. Where a column in dollars
// stands beside those in lira, it holds a fortieth, 2.5 for the base or 3 for the total, and must
// not be chosen. In the last case a currency and a rate of 40 are given, but the headings say
// "TL", so nothing is multiplied.
test.each([
  [['Toplam Tutar', 'Vergiler Tutarı', 'Ödenecek Tutar'], (...amounts: number[]) => amounts],
  [['Tutar', 'Vergi', 'Yekün'], (...amounts: number[]) => amounts],
  [['KDV', 'Toplam'], (_: number, ...amounts: number[]) => amounts],
  [['Matrah (USD)', 'Matrah', 'KDV', 'Toplam'], (m: number, v: number, t: number) => [m / 40, m, v, t]],
  [['Toplam (USD)', 'Matrah', 'KDV', 'Toplam (TL)'], (m: number, v: number, t: number) => [t / 40, m, v, t]],
  [
    ['Para Birimi', 'Kur', 'Matrah (TL)', 'KDV (TL)', 'Toplam (TL)'],
    (...amounts: number[]) => ['USD', 40, ...amounts],
  ],
])('%j: the amounts that add up are read, and those in lira as they are', async (headings, cells) => {
  // The day is split off first, so the function gets the three amounts in their order and the day
  // always ends up in column 0.
  const rows = INVOICES.map(([day, ...amounts]) => [day, ...cells(...amounts)]);
  const layout = detectMutabakatLayout([['Tarih', ...headings], ...rows]);
  const parsed = layout && (await parseMutabakatRows([['Tarih', ...headings], ...rows], layout));
  // One expectation serves all layouts: however the columns stand, base and total are the same
  // lira.
  expect(parsed?.satirlar.map(({ matrahMinor, toplamMinor }) => [matrahMinor, toplamMinor])).toEqual([
    [100_00, 120_00],
    [50_00, 55_00],
  ]);
});

// A cancellation may be told by a yes, by a letter or by the mere presence of a day. "Geçerli"
// turns the meaning round: there a no is what cancels, so the heading has to be read together with
// the cell.
test.each([
  ['İptal', 'Evet'],
  ['İptal Tarihi', '10.05.2025'],
  ['Geçerli', 'Hayır'],
  ['Silindi', 'E'],
])('an invoice with "%s: %s" is cancelled', async (heading, cell) => {
  // The invoice that stands needs the opposite mark: a yes under "Geçerli", and an empty cell
  // under the headings that tell of a cancellation.
  const valid = heading === 'Geçerli' ? 'Evet' : '';
  const { satirlar } = await parse(
    ['Tarih', heading, 'Toplam'],
    ['02.05.2025', cell, 5],
    ['06.05.2025', valid, 7],
  );
  // Of the 5 and the 7 lira, the 7 remain, which proves that the cancelled one was dropped and not
  // the other.
  expect(satirlar.map(({ toplamMinor }) => toplamMinor)).toEqual([7_00]);
});

// Words outside the table can change what all its amounts mean: their currency, whether VAT is in
// them, or whose invoices they are. The amounts are not altered on such a word; the user is asked.
// The currency is found both in a title and in a line between the invoices.
test.each([
  [['Fatura Listesi (USD)'], [], 'Başlıkta USD yazıyor'],
  [['Satışlar (KDV Hariç)'], [], 'başlığında KDV hariç yazıyor'],
  [['SATIŞLAR'], ['ALIŞLAR'], 'ayrı başlıklar altında'],
  [['TL FATURALAR'], ['USD FATURALAR'], 'Başlıkta USD yazıyor'],
])('a list below %j and %j is asked about', async (title, section, doubt) => {
  const headings = ['Tarih', 'Fatura No', 'Toplam'];
  // The title stands above the headings and the section between two invoices. For the first two
  // cases the section is an empty row, which must raise nothing itself.
  const rows = [title, headings, ['02.05.2025', 'A1', 5], section, ['03.05.2025', 'B1', 7]];
  // The headings are row 1 here, so the parser gets the title above them as well. That is why
  // parse, which puts them in row 0, can't be used.
  const { doubts } = await parseMutabakatRows(rows, { headerRow: 1, mapping: mappingOfHeadings(headings) });
  expect(doubts).toEqual([expect.stringContaining(doubt)]);
});

// Unknown codes may tell sales from returns, and a wrong guess would turn the sign of an amount.
// Each case gives a heading, two cells and whether a question is due. The heading weighs as much
// as the codes: "A" and "B" are doubted under "B/A" but not under "Seri". A negative quantity is
// doubted, and so is an amount under "İade", while a count under "İade Adedi" is not. Two words
// that both speak of sales need no question either.
test.each([
  ['Talep', ['İptal/İtiraz Yok', 'İade süresi doldu'], 0],
  ['B/A', ['B', 'A'], 1],
  ['Fatura Türü', [8, 3], 1],
  ['Seri', ['A', 'B'], 0],
  ['Fiş Türü', ['SF', 'SİF'], 1],
  ['Tip', ['STF', 'SİF'], 1],
  ['Tür', ['I', 'İ'], 1],
  ['Belge türü', ['KR', 'KG'], 1],
  ['Borç/Alacak', ['Borç', 'Alacak'], 1],
  ['Fatura Tipi', ['TİC', 'TEM'], 0],
  ['Miktar', [5, -2], 1],
  ['İade', [0, 20], 1],
  ['İade Adedi', [0, 2], 0],
  ['Gönderim', ['Başarılı', 'Hata'], 1],
  ['İşlem', ['Satış Faturası', 'Gelen Havale'], 1],
  ['İşlem', ['Satış Faturası', 'Perakende Satış'], 0],
])('codes under "%s" are asked about where they may mark returns', async (heading, codes, count) => {
  // Numbers and amounts differ from row to row, F0 with 100 and F1 with 101, so that no doubt
  // about repeated invoices gets into the count.
  const rows = codes.map((code, at) => ['07.03.2025', `F${at}`, code, 100 + at]);
  const { doubts } = await parse(['Tarih', 'Fatura No', heading, 'Toplam'], ...rows);
  expect(doubts).toHaveLength(count);
});

// Numbers of orders aren't those of invoices, and matching by them would find nothing or the wrong
// entry. A customer's code or the number of a slip brings no such question.
test.each([
  ['Sipariş No', 1],
  ['Müşteri Kodu', 0],
  ['Fiş No', 0],
])('a list whose rows have a "%s" in place of an invoice’s number is asked about', async (heading, count) => {
  const rows = [
    ['07.03.2025', 'S17', 120],
    ['08.03.2025', 'S23', 60],
  ];
  // The total is the one amount in these lists, and no VAT is claimed, so the heading in the
  // middle alone makes the difference.
  expect((await parse(['Tarih', heading, 'Toplam'], ...rows)).doubts).toHaveLength(count);
});

// The sum below a list is a check on the reading. Differences that have an ordinary reason must
// not raise a question, or the real ones would be overlooked.
test('sums that contradict what was read are doubts; what was withheld, or another tax, is none', async () => {
  const headings = ['Tarih', 'Matrah', 'KDV', 'Diğer', 'Toplam'];
  // 100 + 20 is 120 and the total is 110: half of the VAT was withheld.
  const withheld = ['02.05.2025', 100, 20, null, 110];
  // Here the total is higher than base and VAT, 130 against 120, and the 10 under "Diğer" explain
  // it.
  const taxed = ['03.05.2025', 100, 20, 10, 130];
  // The totals add up to 110 + 130 = 240, as they should, though the bases and the VAT make 300 -
  // 60 = 240 by another way, with 10 withheld and 10 of another tax.
  const total = ['Toplam', 200, 40, 10, 240];
  expect((await parse(headings, withheld, taxed, total)).doubts).toEqual([]);
  // With 500 in the place of 240 the columns of base and VAT still agree, so one doubt comes, and
  // it names both the sum of the file and the one that was read.
  expect((await parse(headings, withheld, taxed, ['Toplam', 200, 40, 10, 500])).doubts).toEqual([
    'Dosyadaki toplam tutar toplamı 500,00 ₺, okunan 240,00 ₺.',
  ]);
  // A total of 4800 beside 120 is too far off for withheld VAT and too much for another tax, and
  // no column explains it.
  expect((await parse(headings, ['02.05.2025', 100, 20, null, 4800])).doubts).toEqual([
    expect.stringContaining('1 faturada matrah ile KDV’nin toplamı, toplam tutara uymuyor'),
  ]);
});

// The word "TOPLAM" may stand in a column of amounts. Read as a sum it would be empty or 0, and
// the list would seem to contradict itself.
test('the word for a sum in the place of one contradicts nothing', async () => {
  const headings = ['Genel Toplam', 'Tarih', 'Matrah', 'KDV', 'Tevkifat', 'Ödenecek'];
  // The word takes the place of what would be 1200 + 600 = 1800. The other sums are right: 1000 +
  // 500, 200 + 100 and, for what is payable, 1100 + 600 = 1700.
  const total = ['TOPLAM', null, 1500, 300, 100, 1700];
  const { doubts } = await parse(
    headings,
    [1200, '07.03.2025', 1000, 200, 100, 1100],
    [600, '08.03.2025', 500, 100, 0, 600],
    total,
  );
  expect(doubts).toEqual([]);
});

// Each list can be read without an error and may still be wrong as a whole. In the third the
// numbers are removed from all rows, since a missing number would otherwise give the sum away;
// what is left is that 700 is 500 + 200, in row 4 counted from the headings. In the last a second
// table begins in row 3 with headings of its own, and its payments would be added to the invoices.
test.each<[string, Row[], string]>([
  [
    'a return in words',
    [
      ['07.03.2025', 'A1', 'Boru', 500],
      ['08.03.2025', 'A2', 'İade edildi', 200],
    ],
    'iade ya da iptal yazıyor',
  ],
  [
    'nothing but negative amounts',
    [
      ['07.03.2025', 'A1', 'Boru', -500],
      ['08.03.2025', 'A2', 'Boru', -200],
    ],
    'Bütün tutarlar eksi',
  ],
  [
    'a sum without a word below it',
    [
      ['07.03.2025', 'A1', 'Boru', 500],
      ['08.03.2025', 'A2', 'Boru', 200],
      ['08.03.2025', null, null, 700],
    ].map(([day, , text, amount]): Row => [day, null, text, amount]),
    '4. satırın tutarı',
  ],
  [
    'another table below it',
    [
      ['07.03.2025', 'A1', 'Boru', 500],
      ['Tahsilat Tarihi', 'Makbuz', 'Banka', 'Tahsilat'],
      ['09.03.2025', 'T1', 'Ada Bank', 500],
    ],
    '3. satırda başka başlıklarla',
  ],
])('a list with %s is asked about', async (_, rows, doubt) => {
  const { doubts } = await parse(['Tarih', 'Fatura No', 'Açıklama', 'Toplam'], ...rows);
  // One doubt and no more: a list with one peculiarity must not set off the questions meant for
  // another.
  expect(doubts).toEqual([expect.stringContaining(doubt)]);
});

// The name of the tax is written out or with points here. The sheet goes through invoiceSheet
// first, as the layout is looked for in what that returns.
test.each(['Katma Değer Vergisi', 'K.D.V.', 'K.D.V. Tutarı'])('"%s" is the VAT', (heading) => {
  const { rows } = invoiceSheet({
    name: '',
    rows: [
      ['Tarih', 'Oda', heading, 'Toplam'],
      ['07.03.2025', 10, 1, 11],
    ],
  });
  // The room's price in column 1 must not matter: the VAT is found at 2 by its heading.
  expect(detectMutabakatLayout(rows)?.mapping).toMatchObject({ kdv: 2 });
});

// Neither row is enough by itself: "Tutar" and "No" are vague, and "KDV" stands above two columns
// of which one is withheld.
test('headings that stand once above several columns are read with those below them', () => {
  // A null in the upper row continues the heading on its left, so column 1 is "Fatura" with "No"
  // and column 4 is "KDV" with "Tevkif Edilen". The amounts agree with that: 1000 + 200 - 80 =
  // 1120.
  const rows = [
    ['Fatura', null, 'Hakediş', 'KDV', null, 'Ödenecek'],
    ['Tarihi', 'No', 'Tutarı', 'Hesaplanan', 'Tevkif Edilen', 'Tutar'],
    ['07.03.2025', 'A1', 1000, 200, 80, 1120],
  ];
  const { rows: joined } = invoiceSheet({ name: '', rows });
  // The VAT is the calculated one at 3 and not the withheld one at 4, and what is payable at 5 is
  // the total.
  expect(detectMutabakatLayout(joined)?.mapping).toMatchObject({ belgeNo: 1, matrah: 2, kdv: 3, toplam: 5 });
});

// A statement has two columns of amounts, and one of them is read. An invoice in the other would
// count as 0 without a word.
test('invoices on the other side of an account’s statement are asked about', async () => {
  const headings = ['Tarih', 'Belge No', 'Borç Tutarı', 'Alacak Tutarı'];
  // The debit side holds 0 and not an empty cell, so the row looks complete although its 1200
  // stand on the credit side.
  const { doubts } = await parse(headings, ['07.03.2025', 'A1', 0, 1200]);
  expect(doubts).toEqual([expect.stringContaining('1 faturanın tutarı “Alacak Tutarı” sütununda')]);
});

// VAT of 20 fits the commission of 100 at 20%. Against the 5000 beside it, it would be 0.4%.
test('the VAT of a commission isn’t taken for a rate of the amount beside it', async () => {
  const headings = ['Tarih', 'Fatura No', 'Yüklenen Tutar', 'Komisyon', 'KDV'];
  const { satirlar, doubts } = await parse(headings, ['07.03.2025', 'A1', 5000, 100, 20]);
  // The base is the commission, so the larger amount isn't taken merely because its heading names
  // an amount.
  expect(satirlar).toMatchObject([{ matrahMinor: 100_00, kdvMinor: 20_00 }]);
  // The 5000 can't be explained by 100 + 20, and the user is asked about it, though the base and
  // VAT were found.
  expect(doubts).toEqual([expect.stringContaining('toplam tutara uymuyor')]);
});

// Two rows with one number and one amount may be two items of equal price or one invoice whose
// total is repeated. The sums would be 1400 or 700, and the list alone can't tell.
test('an invoice that stands in two rows with the same amounts is asked about', async () => {
  const row = ['07.03.2025', 'A1', 700];
  // The goods differ, so the rows aren't plain copies of each other.
  const { doubts } = await parse(
    ['Tarih', 'Fatura No', 'Toplam', 'Stok'],
    [...row, 'Boru'],
    [...row, 'Vana'],
  );
  expect(doubts).toEqual([expect.stringContaining('numarası ve tutarı aynı')]);
});

// One amount of 1000 stands beside one further cell, and the question depends on what that cell
// says. A fee of 20 leaves a difference of 980, far too much for VAT. VAT of 200 is 20% of 1000,
// so it was reckoned on top of it. A rate alone doesn't say whether it is in the amount. VAT of
// 250 would be 25%, which is too high. An "H" under "KDV Dahil mi" says outright that VAT is
// missing.
test.each([
  [['Tarih', 'Fatura No', 'Toplam', 'Hizmet Bedeli'], 'aralarındaki fark KDV olamaz'],
  [['Tarih', 'Fatura No', 'Toplam', 'KDV'], 'KDV bu tutarların üstüne hesaplanmış'],
  [['Tarih', 'Fatura No', 'Tutar', 'KDV Oranı'], 'Yanında yalnız KDV oranı var'],
  [['Tarih', 'Fatura No', 'Net', 'Kesilen KDV'], 'KDV bu tutarlara göre çok yüksek'],
  [['Tarih', 'Fatura No', 'Tutar', 'KDV Dahil mi'], 'bazı tutarlar KDV hariç'],
])('whether the amounts of a list are with VAT is asked under %j', async (headings, doubt) => {
  // Picks the last cell by its heading. The two headings that aren't listed get 20, which is an
  // amount under "Hizmet Bedeli" and a rate under "KDV Oranı".
  const vat = { KDV: 200, 'Kesilen KDV': 250, 'KDV Dahil mi': 'H' }[headings[3] ?? ''] ?? 20;
  const { doubts } = await parse(headings, ['07.03.2025', 'A1', 1000, vat]);
  expect(doubts).toEqual([expect.stringContaining(doubt)]);
});

// Sales and purchases in one list would be held against the wrong accounts, and amounts in kuruş
// read as lira would be a hundred times too large. Both are asked about and not corrected.
test.each([
  [['Tarih', 'Fatura No', 'Tür', 'Toplam'], 'hem satış (1) hem alış (1)'],
  [['Tarih', 'Fatura No', 'Tür', 'Toplam (Kuruş)'], 'kuruş olduğu yazıyor'],
  [['Tarih', 'Fatura No', 'Tür', 'Toplam (kr)'], 'kuruş olduğu yazıyor'],
])('under %j a list of both sides or in another unit is doubted', async (headings, doubt) => {
  // The third invoice has neither a number nor a kind. It takes no part in the count of one sale
  // and one purchase.
  const { doubts, warnings } = await parse(
    headings,
    ['02.05.2025', 'A1', 'Satış', 5],
    ['03.05.2025', 'B1', 'Alış', 7],
    ['04.05.2025', null, '', 9],
  );
  // The doubts are joined because more than one may come: all three lists hold both sides, and two
  // of them also name another unit.
  expect(doubts.join(' ')).toContain(doubt);
  // The missing number is a matter of one row and so a warning, not a doubt. Row 4 is the third
  // invoice, counted with the headings.
  expect(warnings).toMatchObject([{ rowNo: 4, message: expect.stringContaining('numarası boş') }]);
});
