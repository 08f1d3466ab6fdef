/*
 * Checks how one account's statement, written as semicolon-separated text, becomes signed
 * movements and Turkish warnings. Most cases go through a shared helper that splits the text,
 * detects the columns, parses the rows and returns amounts in lira beside the doubts. The tables
 * cover rows that merely sum up or repeat others, openings worked out from a running balance,
 * statements that must raise a doubt, and lists with a single amount column. The test of joined
 * headings goes round the helper and looks at rows and layout directly. The number of semicolons
 * in a case decides which heading a value falls under.
 */
import { expect, test } from 'vitest';
import { atOnce } from '../../data/steps.ts';
import { csvTextToMatrix } from '../../sheets/csv.ts';
import { withHeadingsJoined } from './joined-headings.ts';
import { detectLedgerLayout, LIST_ACCOUNT_CODE } from './layout.ts';
import { parseLedgerRows } from './rows.ts';

/**
 * Debit stands fourth and credit fifth, so "F1;Satış;100;" after a day is a debit and "T1;Çek;;20"
 * a credit. Cases append further headings, such as a balance, as the sixth column.
 */
const HEADINGS = 'Tarih;Evrak No;Açıklama;Borç;Alacak';

/** The amounts of a statement's movements, debits above zero. */
function read(lines: readonly string[]) {
  // An entry may itself hold a line break: "Cari Ekstre (EUR)\n" before the headings makes a title
  // row above them.
  const rows = csvTextToMatrix(lines.join('\n'));
  const layout = detectLedgerLayout(rows);
  // Unrecognised headings stop the case here, so it doesn't fail later as a puzzling difference in
  // amounts. The check also rules out null for the spread below.
  if (!layout) throw new Error('Başlıklar tanınmadı.');
  // These statements have no account column, so the code comes from the fallback. Without "as
  // const" the side would widen to a plain string.
  const rules = { ...layout, amountSide: 'borc', fallbackAccountCode: LIST_ACCOUNT_CODE } as const;
  const parsed = atOnce(parseLedgerRows(rows, rules));
  // Subtracting whole minor units before dividing keeps the results exact enough for toEqual:
  // 10040 / 100 is 100.4, and a credit of 4000 gives -40. The order of the parsed lines is kept,
  // so the cases fix that as well.
  const amounts = parsed.lines.map(({ debitMinor, creditMinor }) => Number(debitMinor - creditMinor) / 100);
  return { amounts, doubts: parsed.doubts };
}

/**
 * Together they make 150. Many cases print that sum again as a balance, a total or a cheque, where
 * reading it as a sale would show up as a third amount.
 */
const SALES = ['05.01.2025;F1;Satış;100;', '06.01.2025;F2;Satış;50;'];

// Each case gives a name, the rows below the headings and the amounts wanted. The added rows
// repeat money already counted, either 150 for both sales or 100 and 50 apart, in whichever column
// and under whichever word a program may print it.
test.each<[string, string[], number[]]>([
  ['the balance at a month’s end', [...SALES, '31.01.2025;;Dönem Sonu Bakiyesi;150;'], [100, 50]],
  [
    'a balance that is handed on and begins the next month',
    [...SALES, '31.01.2025;;Gelecek aya devir;;150', '01.02.2025;;Geçen aydan devir;150;'],
    [100, 50],
  ],
  ['what is left, called so where documents stand', [...SALES, ';Kalan;;150;'], [100, 50]],
  ['the number of documents beside their sum', [...SALES, ';2;;150;'], [100, 50]],
  ['their sum with a day and in spaced letters', [...SALES, '31.01.2025;;T O P L A M;150;'], [100, 50]],
  [
    'a month’s sum of a single sale',
    [
      SALES[0] ?? '',
      '31.01.2025;;Ocak toplamı;100;',
      '05.02.2025;F2;Satış;50;',
      '28.02.2025;;Şubat toplamı;50;',
    ],
    [100, 50],
  ],
  ['what of it is due', [...SALES, ';;Vadesi geçen;100;', ';;Vadesi gelmeyen;50;'], [100, 50]],
  [
    'cheques in a table of their own',
    [...SALES, 'Vade;Çek No;Banka;Tutar;', '06.03.2025;77;Ziraat;150;'],
    [100, 50],
  ],
])('below the movements of a statement %s is no further one', (_, lines, amounts) => {
  // Comparing the whole result means that right amounts with a needless doubt fail too. A closing
  // balance of 150 raises none because 100 + 50 comes to it.
  expect(read([HEADINGS, ...lines])).toEqual({ amounts, doubts: [] });
});

// The sixth value is the running balance, and it outweighs what the columns suggest. A credit of
// -40 after 100 is a payment if 60 follows, but adds 40 if 140 follows. A first sale of 110 beside
// 610 implies an opening of 500. "500 A" is a credit balance even with 500 in the debit column:
// -500 + 110 gives the "390 A" of the next row.
test.each<[string, string[], number[]]>([
  [
    'a sum of each month leaves it as it was',
    [
      '05.01.2025;F1;Satış;100;;100',
      '06.01.2025;F2;Satış;50;;150',
      '31.01.2025;;Ocak;150;;150',
      '05.02.2025;F3;Satış;10;;160',
      '28.02.2025;;Şubat;10;;160',
    ],
    [100, 50, 10],
  ],
  [
    'open cheques have none',
    ['05.01.2025;F1;Satış;100;;100', '06.01.2025;T1;Çek;;100;', '06.03.2025;77;Ziraat çeki;100;;'],
    [100, -100],
  ],
  [
    'an opening may have nothing else',
    ['01.01.2025;;Devir;;;500 A', '05.01.2025;F1;Satış;100;;400 A'],
    [-500, 100],
  ],
  ['an opening needn’t be called so', ['31.12.2024;;;;;500', '05.01.2025;F1;Satış;100;;600'], [500, 100]],
  [
    'a list may begin with its newest line',
    ['31.01.2025;;Bakiye;600;;600', '05.01.2025;F1;Satış;100;;600', '01.01.2025;;Devir;;;500'],
    [100, 500],
  ],
  [
    'a cancelled invoice doesn’t move it',
    ['05.01.2025;F1;Satış;100;;100', '06.01.2025;F2;Satış (iptal);50;;100'],
    [100],
  ],
  [
    'credits with a minus lower it',
    ['05.01.2025;F1;Satış;100;;100', '06.01.2025;T1;Tahsilat;;-40;60'],
    [100, -40],
  ],
  [
    'a reversed credit raises it',
    ['05.01.2025;F1;Satış;100;;100', '06.01.2025;T1;Düzeltme;;-40;140'],
    [100, 40],
  ],
  [
    'without balances its name tells a reversed credit',
    ['05.01.2025;F1;Satış;100;;', '06.01.2025;T1;Ters fiş;;-40;'],
    [100, 40],
  ],
  [
    'the first may go on from an earlier one',
    ['05.01.2025;F1;Satış;110;;610', '07.01.2025;T1;Tahsilat;;200;410'],
    [500, 110, -200],
  ],
  [
    'it may be printed below the last line alone',
    ['05.01.2025;F1;Satış;110;;', '07.01.2025;T1;Tahsilat;;200;410', '08.01.2025;F2;Satış;5;;415'],
    [500, 110, -200, 5],
  ],
  [
    'an opening without a day is found beside the first movement',
    [';;Devir;500;;500 A', '05.01.2025;F1;Satış;110;;390 A', '07.01.2025;T1;Tahsilat;;200;590 A'],
    [-500, 110, -200],
  ],
  [
    'what an invoice is made up of has none',
    ['05.01.2025;F1;Satış;120;;120', ';;Boru;60;;', ';;Dirsek;40;;', '06.01.2025;T1;Tahsilat;;20;100'],
    [120, -20],
  ],
  [
    'a delivery without an invoice and a row that a new page repeats leave it as it was',
    ['05.01.2025;F1;Satış;100;;100', '05.01.2025;F1;Satış;100;;100', '06.01.2025;S1;İrsaliye;70;;100'],
    [100],
  ],
  [
    'a repeated row leaves it where it was, also on its other side',
    ['05.01.2025;F1;Satış;100;;100', '06.01.2025;T1;Tahsilat;;150;50', '06.01.2025;T1;Tahsilat;;150;50'],
    [100, -150],
  ],
  [
    'it went on from an earlier one that its first payment settles',
    ['05.01.2025;F1;Satış;100;;600', '06.01.2025;T1;Tahsilat;;600;'],
    [500, 100, -600],
  ],
  [
    'what is due of its only invoice opens nothing',
    ['05.01.2025;F1;Satış;100;;100', '05.02.2025;;1. taksit;50;;', '05.03.2025;;2. taksit;50;;'],
    [100],
  ],
  [
    'a month’s sum holds what it went on from',
    [
      '05.01.2025;F1;Satış;100;;600',
      '31.01.2025;;Ocak Toplamı;600;;600',
      '05.02.2025;F2;Satış;50;;650',
      '28.02.2025;;Şubat Toplamı;50;;650',
    ],
    [500, 100, 50],
  ],
  [
    'in whole lira beside exact amounts',
    ['05.01.2025;F1;Satış;100,40;;100', '06.01.2025;T1;Tahsilat;;40,15;60', '07.01.2025;F2;Satış;7,70;;68'],
    [100.4, -40.15, 7.7],
  ],
  [
    'a rent that equals it moves it, also without a day of its own',
    ['05.01.2025;;Kira;100;;100', ';;Kira;100;;200', ';;Kira;200;;400'],
    [100, 100, 200],
  ],
])('the balance beside a statement’s lines tells movements: %s', (_, lines, amounts) => {
  // No doubt may arise from rounded balances either: 100,40 - 40,15 + 7,70 is 67,95 where the file
  // prints 68.
  expect(read([`${HEADINGS};Bakiye`, ...lines])).toEqual({ amounts, doubts: [] });
});

test('what invoices are made up of, with or without their VAT, is no further movement', () => {
  // The parts of F1 come to 100, which is its 120 less VAT; the single part of F2 equals its full
  // 30. Both kinds stand in one list, so neither may depend on the other.
  const lines = [
    '05.01.2025;F1;Satış;120;',
    ';;Boru;60;',
    ';;Dirsek;40;',
    '06.01.2025;F2;Satış;30;',
    ';;Conta;30;',
  ];
  // Only the amounts are fixed here; doubts may be raised without failing the test.
  expect(read([HEADINGS, ...lines]).amounts).toEqual([120, 30]);
});

test('a sale without a day and a document counts, also when it equals the balance', () => {
  // The third sale equals the sum of the two before it, 50 + 50, and has neither day nor document,
  // so it looks like a subtotal or an invoice's part. It must still count.
  const sales = ['05.01.2025;;Satış;50;', ';;Satış;50;', ';;Satış;100;', '06.01.2025;;Satış;7;'];
  expect(read([HEADINGS, ...sales]).amounts).toEqual([50, 50, 100, 7]);
});

// The old year ends at 150. An opening that repeats this figure adds nothing, but a sale with
// document F9 counts although it is also 150. An opening of 140 doesn't match, so it is kept and
// one doubt is raised.
test.each([
  ['31.12.2025;;Devir', [100, 50, 7], 0],
  ['02.01.2026;1;Açılış fişi', [100, 50, 7], 0],
  ['01.01.2026;;', [100, 50, 7], 0],
  ['02.01.2026;F9;Satış', [100, 50, 150, 7], 0],
  ['02.01.2026;;Devir;140;', [100, 50, 140, 7], 1],
])('a new year that opens a statement anew adds nothing: %s', (opening, amounts, doubts) => {
  // Openings with three fields get 150 as their debit. The one that brings its own 140 splits into
  // five fields and stays as it is.
  const line = opening.split(';').length > 3 ? opening : `${opening};150;`;
  // The sale of 7 at the end shows that reading goes on after the opening.
  const found = read([HEADINGS, ...SALES, line, '05.02.2026;F3;Satış;7;']);
  expect([found.amounts, found.doubts.length]).toEqual([amounts, doubts]);
});

test('an opening without a day and a balance begins a statement, also in the sum of its month', () => {
  // The words stand in the day's, the document's or the description's column, since programs
  // differ in where they put them.
  for (const opening of ['Devir', ';;Önceki dönem bakiyesi', ';;Geçen yıldan kalan', ';Eski borç']) {
    // Pads each opening to exactly three fields so that 500 lands under debit: "Devir" becomes
    // "Devir;;", while ";;Önceki dönem bakiyesi" stays the same.
    const first = `${opening};;;`.split(';').slice(0, 3).join(';');
    // The month's sum includes the opening, 500 + 100 + 50 = 650, and must not be read as a
    // movement.
    const lines = [`${first};500;`, ...SALES, '31.01.2025;;Ocak Toplamı;650;'];
    expect(read([HEADINGS, ...lines])).toEqual({ amounts: [500, 100, 50], doubts: [] });
  }
});

test('of several balances the one that goes on with the movements tells the opening', () => {
  // The daily balance goes from 100 to -40, which a payment of 40 doesn't explain. The general one
  // goes from 600 to 560, which it does, so the opening is 600 - 100 = 500.
  const lines = ['05.01.2025;F1;Satış;100;;100;600', '06.01.2025;T1;Havale;;40;-40;560'];
  expect(read([`${HEADINGS};Günlük Bakiye;Genel Bakiye`, ...lines]).amounts).toEqual([500, 100, -40]);
});

test('headings that stand over two columns name both', () => {
  const sheet = (text: string) => withHeadingsJoined({ name: '', rows: csvTextToMatrix(text) }).rows;
  // An empty cell in the upper row belongs to the name on its left: "Adı" falls under "Hesap", and
  // the second "Alacak" under "Bakiye".
  const rows = sheet(
    'Tarih;Hesap;;Hareket;;Bakiye;\n;Kodu;Adı;Borç;Alacak;Borç;Alacak\n05.01.2025;120.01;Ada;9;;9;',
  );
  // The joined names are expected in the second row, directly above the entries. The slice leaves
  // out the two balance columns.
  expect(rows[1]?.slice(0, 5)).toEqual([
    'Tarih',
    'Hesap Kodu',
    'Hesap Adı',
    'Borç Hareket',
    'Alacak Hareket',
  ]);
  // Debit and credit must point to the movement's columns, 3 and 4, although the balance has a
  // "Borç" and an "Alacak" of its own in 5 and 6.
  expect(detectLedgerLayout(rows)?.mapping).toEqual({
    date: 0,
    accountCode: 1,
    accountName: 2,
    debit: 3,
    credit: 4,
  });
  // The upper row here holds an account's code and name above headings that are already complete;
  // both rows have to remain.
  expect(sheet('Hesap Kodu;120.01;;Ada\nTarih;Hesap Kodu;Borç;Alacak')).toHaveLength(2);
});

// toReversed returns a copy, so the list shared by the other tests keeps its order. In the second
// case the credit side of the total is only the balance of 150 that evens out both sides.
test.each([
  [
    'an opening without a day ends a list that begins with its newest line',
    [...SALES.toReversed(), ';;Devir;500;'],
    [50, 100, 500],
  ],
  [
    'a total may hold the balance on the smaller side',
    [...SALES, ';;Bakiye;;150', ';;Toplam;150;150'],
    [100, 50],
  ],
])('%s', (_, lines, amounts) => expect(read([HEADINGS, ...lines])).toEqual({ amounts, doubts: [] }));

test('openings of two years without a word count once', () => {
  // The second year's opening is the first one plus its sale, 9 + 3 = 12, so counting it would add
  // the same money twice.
  const lines = ['01.01.2024;;;9;', '05.05.2024;F1;Satış;3;', '01.01.2025;;;12;', '05.05.2025;F2;Satış;1;'];
  expect(read([HEADINGS, ...lines]).amounts).toEqual([9, 3, 1]);
});

// In the first list 100 + 20 makes the 120 wanted. In the second, "Ödenen Tutar" also contains the
// word for amount, but its 50 is what was paid.
test.each([
  ['Tutar;KDV;Toplam', '100;20;120', 120],
  ['Toplam;Ödenen Tutar', '120;50', 120],
])('an invoice list under "%s" is read with its VAT', (headings, amounts, total) => {
  expect(read([`Tarih;Fatura No;${headings}`, `05.01.2025;F1;${amounts}`])).toEqual({
    amounts: [total],
    doubts: [],
  });
});

test('a sum that is carried to a statement’s first line opens it', () => {
  expect(read([HEADINGS, '01.01.2025;;Nakli Yekün;500;', ...SALES]).amounts).toEqual([500, 100, 50]);
});

// Each case has one flaw and a piece of the warning it should bring. Some conflict in figures:
// sales of 150 against a stated 900, or an earlier balance of 400 above the headings that no
// movement matches. Others concern currency, units, cancelled documents, unread columns or rows
// that were read but may not be movements.
test.each([
  [`${HEADINGS};Para Birimi`, ['05.01.2025;F1;Satış;100;;USD'], 'para birimi USD'],
  [`${HEADINGS};Para Birimi`, ['05.01.2025;F1;Satış;100;;PLN'], 'para birimi PLN'],
  [`${HEADINGS};Birim`, ['05.01.2025;F1;Satış;100;;ABD Doları'], 'para birimi USD'],
  [HEADINGS, ['USD Hareketleri', ...SALES], 'para birimi USD'],
  [HEADINGS, [...SALES, '31.01.2025;;Bakiye;;150'], '"Bakiye") hareket olarak okundu'],
  ['Tarih;Evrak No;Tür;Tutar', ['05.01.2025;F1;Fatura;100', '06.01.2025;T1;Tahsilat;40'], 'yanında ödemeler'],
  [
    'Tarih;Evrak No;Tür;Tutar',
    ['05.01.2025;F1;Satış;100', '06.01.2025;I1;Satıştan iade;40'],
    'ya da iadeler',
  ],
  ['Tarih;Çek No;Tutar', ['05.01.2025;77;100', '06.01.2025;81;40'], '"Çek No" ayırıyor'],
  ['Tarih;Fatura No;Tutar;KDV Tutarı', ['05.01.2025;F1;100;20'], 'KDV hariç'],
  [`Cari Ekstre (EUR)\n${HEADINGS}`, SALES, 'para birimi EUR'],
  [`Para Birimi: ABD Doları\n${HEADINGS}`, SALES, 'para birimi USD'],
  [HEADINGS, ['05.01.2025;F1;Satış;€100,00;'], 'para birimi EUR'],
  [`Tutarlar bin TL'dir\n${HEADINGS}`, SALES, 'bin ya da milyon'],
  ['Tarih;Evrak No;Tutar (Bin TL)', ['05.01.2025;F1;100'], 'bin ya da milyon'],
  [HEADINGS, [...SALES, HEADINGS, ...SALES], 'iki kez geçiyor'],
  [`${HEADINGS};2024 Devir`, ['05.01.2025;F1;Satış;100;;400'], '"2024 Devir" sütunu'],
  [
    'Tarih;Evrak No;Tutar',
    ['05.01.2025;F1;100', 'TAHSİLATLAR', '06.01.2025;T1;40', 'FATURALAR'],
    'yanında ödemeler',
  ],
  [`${HEADINGS};Durum`, ['05.01.2025;F1;Satış;100;;Taslak'], 'durumu iptal ya da taslak'],
  [HEADINGS, [...SALES, '09.01.2025;;Ek ödeme;150;'], '"Ek ödeme") hareket olarak okundu'],
  [HEADINGS, ['01.01.2025;;Devir 500,00 TL;;', ...SALES], 'için 500,00 ₺ yazıyor'],
  [HEADINGS, [...SALES, '09.01.2025;T1;Çek;;20', ';;Toplam (devir dahil);450;20'], 'Dosyadaki toplam 450,00'],
  [`${HEADINGS};Bakiye`, ['05.01.2025;F1;Satış;100;;', ';;Toplam;100;0;900'], 'toplamın bakiyesi 900,00'],
  [HEADINGS, [...SALES, ';;Toplam;100;0'], 'Dosyadaki toplam 100,00'],
  [HEADINGS, [...SALES, 'Son Bakiye: 900,00 TL'], 'için 900,00 ₺ yazıyor'],
  [`Önceki Bakiye;;;400\n${HEADINGS}`, SALES, 'için 400,00 ₺ yazıyor'],
  [`${HEADINGS};Bakiye`, ['05.01.2025;F1;Satış;100;;100', '09.01.2025;F2;Satış;50;;90'], 'önceki bakiye'],
  [HEADINGS, [...SALES, ';;İskonto;10;'], '"İskonto") hareket olarak okundu'],
  [HEADINGS, [...SALES, '09.01.2025;F3;Satış (İPTAL);40;'], 'iptal edilmiş ya da deftere yazılmayan'],
  [HEADINGS, [...SALES, '09.01.2025;F3;Reddedildi;40;'], 'iptal edilmiş ya da deftere yazılmayan'],
  [HEADINGS, [...SALES, '09.01.2025;P3;Proforma;40;'], 'iptal edilmiş ya da deftere yazılmayan'],
  [`Müşteri: Ada Dönem: 2025 Devir: 400,00\n${HEADINGS}`, SALES, 'için 400,00 ₺ yazıyor'],
  [
    'Tarih;Evrak No;Tutar;Tahsilat',
    ['05.01.2025;F1;100;', '06.01.2025;T1;;40'],
    '"Tahsilat" sütunundaki tutarlar okunmadı',
  ],
  [HEADINGS, [...SALES, 'AÇIK ÇEKLER', '06.03.2025;77;Ziraat;40;'], '"AÇIK ÇEKLER" başlığının altındaki'],
  [
    'Tarih;Açıklama;Borç;Alacak',
    ['05.01.2025;Satış;100;', '06.01.2025;Satış;50;', '07.01.2025;Havale;;30', '07.01.2025;Ödenecek;120;'],
    '"Ödenecek") hareket olarak okundu',
  ],
])('what a statement leaves open is asked: %s %j', (headings, lines, doubt) => {
  // The list must hold exactly one doubt, so a second warning about the same flaw fails as well.
  // Amounts aren't compared here.
  expect(read([headings, ...lines]).doubts).toEqual([expect.stringContaining(doubt)]);
});

// With one amount column the sign has to come from elsewhere: a "B" or "A" beside the amount or
// balance, or the way the balance moves. "Kalan" can mean two things: 100 then 60 after an amount
// of 40 is a running balance, so 40 is a credit; 70, 40 and 0 beside 100, 40 and 50 don't follow
// on and leave all three as debits. In the last case a credit balance of 15 after 5 implies an
// opening of -20.
test.each([
  ['Tutar', ['05.01.2025;F1;100,00 B', '06.01.2025;T1;40,00 A'], [100, -40]],
  ['Tutar;TL Karşılığı;Para Birimi', ['05.01.2025;F1;10;350;USD'], [350]],
  [
    'Tutar;Bakiye',
    ['05.01.2025;F1;100;600', '06.01.2025;T1;40;560', '07.01.2025;F2;5;565'],
    [500, 100, -40, 5],
  ],
  ['Fatura Tutarı;KDV Tutarı', ['05.01.2025;F1;120;20'], [120]],
  ['Tutar;Bakiye', ['05.01.2025;F1;100;-100', '06.01.2025;F2;40;-140'], [-100, -40]],
  ['Borç;Alacak;Bakiye', ['05.01.2025;F1;;-100;-100', '06.01.2025;F2;;-40;-140'], [-100, -40]],
  ['Tutar;Kalan', ['05.01.2025;F1;100;-50', '06.01.2025;F2;60;10'], [-150, 100, 60]],
  ['Tutar;Kalan', ['05.01.2025;F1;100;70', '06.01.2025;F2;40;40', '07.01.2025;F3;50;0'], [100, 40, 50]],
  ['Seri;Tutar', ['05.01.2025;1;A;100', '06.01.2025;2;B;40'], [100, 40]],
  ['Tutar;Kalan', ['05.01.2025;F1;100;100', '06.01.2025;T1;40;60'], [100, -40]],
  ['Tutar;B/A;Bakiye', ['01.01.2025;;;;500 A', '05.01.2025;F1;100;B;400 A'], [-500, 100]],
  ['Tutar;Bakiye;B/A', ['05.01.2025;F1;-100;100;A', '06.01.2025;T1;40;60;A'], [-100, 40]],
  ['Tutar;Bakiye;B/A', ['05.01.2025;F1;100;600;B', '06.01.2025;T1;40;560;B'], [500, 100, -40]],
  [
    'Tutar;Bakiye',
    ['01.01.2025;;9,00 TL A;9', '05.01.2025;F1;2,00 TL B;7', '06.01.2025;F2;3,00 TL B;4'],
    [-9, 2, 3],
  ],
  ['Tutar;Bakiye;B/A', ['01.01.2025;;;500;A', '05.01.2025;F1;100 B;400;A'], [-500, 100]],
  ['Tutar;Borç Bakiye;Alacak Bakiye', ['05.01.2025;F1;5;;15', '06.01.2025;F2;7;;8'], [-20, 5, 7]],
])('a statement with one column of amounts is read from %s', (headings, lines, amounts) => {
  // The shared headings aren't used, as their debit and credit columns would defeat the purpose;
  // the case that needs both names them itself.
  expect(read([`Tarih;Evrak No;${headings}`, ...lines]).amounts).toEqual(amounts);
});
