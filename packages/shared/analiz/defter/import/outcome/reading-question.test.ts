/*
 * Runs small lists, written as text with semicolons, through preparation, layout detection and row
 * parsing, and checks what readingDoubts asks about the reading that comes out. An empty array of
 * confirmed readings stands for a list's first month; for later months an earlier reading goes
 * through withReading first, and its result is handed to readingDoubts. What comes back holds one
 * question at most, in lines: why it is asked, how the columns were read, and advice. The tests
 * pick these lines by their position, so a change in their order breaks them.
 */
import { expect, test } from 'vitest';
import { bestSheetLayout } from '../../../../sheets/best-sheet.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';
import { readingDoubts, withReading } from './reading-question.ts';

const PERIOD = { startDate: '2025-01-01', endDate: '2025-12-31', today: '2026-02-12' };

/**
 * The result fits both readingDoubts and withReading. With `isTaxed` set, a side without VAT gets
 * “KDV yok”; with no `choices`, the last line is the advice to go back.
 */
function readingIn(list: string, bookType: BookType = 'isletme') {
  // Empty pieces stay as empty cells, so “100;;60” keeps 60 in the third column.
  const rows = list.split('\n').map((line) => line.split(';'));
  const sheets = prepareBookSheets([{ name: '', rows }], { ...PERIOD, livesOfDues: false });
  const layout = bestSheetLayout(sheets, detectBookImportLayout);
  // The list is the message, so a sample without a layout can be recognised.
  if (!layout) throw new Error(list);
  // `defaultKind` comes after the layout's fields and wins over one of the same name. `given`
  // holds the rows as they were before prepareBookSheets.
  const rules = { ...PERIOD, ...layout, defaultKind: 'gelir' as const, bookType, given: rows };
  const { reading } = parseBookImportRows(sheets[layout.sheetIndex]?.rows ?? [], rules);
  return { reading, kind: null, isTaxed: true, asked: [] };
}

test.each<[string, string[], BookType?]>([
  [
    'Tarih;Z No;Satış %1;KDV %1;Satış %20;KDV %20;Toplam\n05.03.2025;7;1.010;10;1.200;200;2.210',
    [
      'Gelir: “Satış %1” 1.010,00 ₺, “Satış %20” 1.200,00 ₺; içindeki KDV 210,00 ₺',
      'Bunların parçası, vergisi ya da toplamı: “Toplam”',
    ],
  ],
  [
    ';Satış;;Alış;\nTarih;Tutar;KDV;Tutar;KDV\n05.03.2025;1.000;200;700;140',
    [
      'Gelir: “Tutar (2. sütun)” 1.000,00 ₺; üstüne eklenen KDV 200,00 ₺',
      'Gider: “Tutar (4. sütun)” 700,00 ₺; üstüne eklenen KDV 140,00 ₺',
      'Bunların parçası, vergisi ya da toplamı: “KDV (3. sütun)”, “KDV (5. sütun)”',
    ],
  ],
  [
    'Ay;Dükkan 1;Stopaj 1;Dükkan 2;Stopaj 2\nMart;24.000;6.000;16.000;4.000',
    [
      'Gelir: “Dükkan 1” 24.000,00 ₺, “Dükkan 2” 16.000,00 ₺; KDV yok; üstüne eklenen stopaj 10.000,00 ₺',
      'Bunların parçası, vergisi ya da toplamı: “Stopaj 1”, “Stopaj 2”',
    ],
  ],
  [
    'Tarih;Hasta;Nakit;Kart\n05.03.2025;Ali;1.000;500',
    ['Gelir: “Nakit” + “Kart” 1.500,00 ₺; KDV yok', 'Gelirin hepsi alınmış sayıldı'],
    'serbest_meslek',
  ],
  [
    'Tarih;Hasta;Ücret;Ödenen;Kalan\n05.03.2025;Ali;1000;600;400',
    [
      'Gelir: “Ücret” 1.000,00 ₺; KDV yok',
      'Gelirden alınan: 600,00 ₺; daha alınmayan: 400,00 ₺',
      'Bunların parçası, vergisi ya da toplamı: “Ödenen”, “Kalan”',
    ],
    'serbest_meslek',
  ],
  [
    'Ay;Ciro Tutarı (TL);Gider Tutarı (TL);Ahmet Çekilen (TL)\nOcak;900;600;100',
    [
      'Gelir: “Ciro Tutarı (TL)” 900,00 ₺; KDV yok',
      'Gider: “Gider Tutarı (TL)” 600,00 ₺; KDV yok',
      'Sayılmayan: “Ahmet Çekilen (TL)” 100,00 ₺',
    ],
  ],
])(
  'a list’s reading names its user’s own columns, with the sums that stand there: %s',
  (list, lines, bookType) => {
    // The first line and the advice are cut off. Where nothing is asked, this gives an empty
    // array, which fails against the expected lines.
    expect(readingDoubts(readingIn(list, bookType), []).join().split('\n').slice(1, -1)).toEqual(lines);
  },
);

// With a balance that follows the amounts, 5200 - 800 = 4400, the single signed column needs no
// question. The same amounts without a balance are asked about, and so is a list with two columns
// of money.
test.each([
  ['Tutar;Bakiye', '1200;5200', '-800;4400', false],
  ['Tutar', '1200', '-800', true],
  ['Borç;Alacak;Bakiye', ';1200;5200', '800;;4400', true],
])('an account’s one column of money tells itself: %s', (headings, first, second, isAsked) => {
  const list = `Tarih;Açıklama;${headings}\n02.03.2025;POS;${first}\n03.03.2025;EFT;${second}`;
  expect(readingDoubts(readingIn(list), [])).toHaveLength(isAsked ? 1 : 0);
});

// The month before had 900 and 40 and nothing under “Kurye”. Only a column that newly counts is a
// change: the empty “Yakıt” of the first row isn't mentioned, and other amounts don't matter.
test.each([
  ['100;;60', '“Kurye” ilk kez gider sayıldı'],
  ['100;50;', null],
  ['1.200;50;', null],
])('a month is asked about where a column counts that didn’t before: %s', (row, change) => {
  const monthOf = (amounts: string) => readingIn(`Tarih;Ciro;Yakıt;Kurye\n05.03.2025;${amounts}`);
  const [asked] = readingDoubts(monthOf(row), withReading(monthOf('900;40;'), []));
  // Changes stand in the question's first line. A null `change` stays null, so then there must be
  // no question at all.
  expect(asked?.split('\n')[0] ?? null).toEqual(change && expect.stringContaining(change));
});

// What a month lacks stays confirmed. The bank's February has no expense and the invoices' March
// no return, yet neither is asked about when it comes back in April.
test.each<[string, (row: string) => string, string[], (string | null)[]]>([
  [
    'a bank statement',
    (rows) => `Tarih;Açıklama;Tutar;Bakiye\n${rows}`,
    [
      '02.01.2025;GELEN EFT;900;900\n03.01.2025;YOL PETROL;-200;700',
      '02.02.2025;GELEN EFT;800;1500',
      '02.03.2025;GELEN EFT;700;2200\n03.03.2025;YOL PETROL;-300;1900',
      '02.04.2025;YOL PETROL;-400;1500',
    ],
    [null, null, null, null],
  ],
  [
    'invoices and what was sent back',
    (rows) => `Tarih;Fatura No;Fatura Tipi;Matrah;KDV\n${rows}`,
    [
      '02.01.2025;F1;SATIŞ;900;180',
      '02.02.2025;F2;SATIŞ;900;180\n03.02.2025;F3;İADE;100;20',
      '02.03.2025;F4;SATIŞ;900;180',
      '02.04.2025;F5;SATIŞ;900;180\n03.04.2025;F6;İADE;100;20',
    ],
    [null, '“Matrah” sütununda 100,00 ₺ giderden düşüldü, önceden hepsi gelir sayılmıştı', null, null],
  ],
])('%s is asked about only in the month in which it is read otherwise', (_, listOf, months, changes) => {
  let confirmed: ReturnType<typeof withReading> = [];
  const asked = months.map((rows, month) => {
    // The kind must be the same in each month, since confirmed readings are looked up by it.
    const own = { ...readingIn(listOf(rows)), kind: 'gelir' as const };
    // The first month has nothing to compare with, so its question is passed over and null is
    // expected.
    const [question] = month ? readingDoubts(own, confirmed) : [];
    // Only after the question, or the month would be compared with itself.
    confirmed = withReading(own, confirmed);
    return question?.split('\n')[0] ?? null;
  });
  expect(asked).toEqual(changes.map((change) => change && expect.stringContaining(change)));
});

// Before, 600 of 900 was told as received. An empty cell tells nothing, so all 500 counts as
// received and that is asked about; a written 0 does tell, and isn't.
test.each([
  ['Naz;500;', 'gelirin hepsi alınmış sayıldı, önceden ne kadarının alındığı listeden okunmuştu'],
  ['Naz;500;500', null],
  ['Naz;500;0', null],
])('a month whose income counts as received otherwise than before is asked about: %s', (row, change) => {
  const monthOf = (rows: string) =>
    readingIn(`Tarih;Hasta;Ücret;Ödenen\n05.03.2025;${rows}`, 'serbest_meslek');
  const [asked] = readingDoubts(monthOf(row), withReading(monthOf('Ali;900;600'), []));
  expect(asked?.split('\n')[0] ?? null).toEqual(change && expect.stringContaining(change));
});

// It doesn't matter here whether a column is named as income, expense, uncounted or part of
// another, only that its heading stands somewhere in the question.
test.each<[string, BookType?]>([
  ['Ay;Ev Kirası;Dükkan Kirası (Net);Stopaj\nOcak;20.000,00;32.000,00;8.000,00'],
  ['Ay;Ev 1;Ev 2;Dükkan Net;Dükkan Stopaj\nOcak;20.000,00;16.000,00;32.000,00;8.000,00'],
  ['Tarih;Nakit;Kart;Toplam\n03.01.2025;1000;500;1500\n04.01.2025;1200;700;1900'],
  ['Tarih;Ciro;KDV;Nakit;Kart;İkram\n03.01.2025;1100;100;600;500;0\n04.01.2025;2200;200;1200;1000;150'],
  ['Tarih;Firma;Navlun;KDV;Tevkifat;Toplam\n02.01.2025;Ak;25.000;5.000;1.000;29.000'],
  ['Tarih;Hasılat;Yakıt;Şoför;Net\n02.01.2025;3.500;900;1.200;1.400'],
  ['Tarih;Hasta;Ücret;Nakit;Kart\n05.03.2025;Ali;1000;600;400', 'serbest_meslek'],
  [
    'Tarih;Müvekkil;Vekalet Ücreti;Masraf;Ödenen;Kalan\n02.01.2025;Ali;30.000;500;10.500;20.000',
    'serbest_meslek',
  ],
])('no column of money is missing from a list’s reading: %s', (list, bookType) => {
  const [question] = readingDoubts(readingIn(list, bookType), []);
  const [headings = [], ...rows] = list.split('\n').map((line) => line.split(';'));
  // Found from the raw text, apart from the parser: at least three digits, dots or commas in some
  // row, and no date. The 0 under “İkram” is too short, but the 150 below it makes that a column
  // of money.
  const ofMoney = headings.filter((_, column) =>
    rows.some(
      (row) => /^[\d.,]{3,}$/.test(row[column] ?? '') && !/^\d\d\.\d\d\.\d{4}$/.test(row[column] ?? ''),
    ),
  );
  // The quotation marks make the whole heading match, not a part of a longer one. Without a
  // question all headings remain and the test fails, naming them.
  expect(ofMoney.filter((heading) => !question?.includes(`“${heading}”`))).toEqual([]);
});
