/*
 * Checks how the kind of a table is guessed from its phrases and account codes, and how cash flows
 * and statements made of labels and amounts become figures. Rows are written out as literals and
 * go straight to the parsers, with no file or choice of sheet in between. Statement lines are
 * mostly compared as short texts of row number, account code and debit/credit, so that a wrong
 * sign or a lost row shows at once. Where a printed total or result decides the reading, the
 * amounts are tied to each other: changing one means working out the others again.
 */
import { describe, expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import type { Row } from '../../../sheets/sheet.ts';
import { parseNakitTablosu } from './cash-table.ts';
import { tryParseStatementMatrix } from './direct-table.ts';
import { detectTableType } from './table-type.ts';

const column = (...texts: string[]): Row[] => texts.map((text) => [text]);
/**
 * Exactly as many coded rows as detectTableType asks for, five, with the code followed by a space,
 * a dot or nothing. With one row fewer, the MIZAN cases below would fall through to BILINMIYOR.
 */
const CODED = column('100 Kasa', '102', '120.01', '320 Satıcılar', '500 Sermaye');

// The order of the checks matters here. The first case also has both sides and five codes, but its
// two cash phrases are counted earlier. In "codes alone" 60 empty rows push the heading out of the
// part searched for phrases, while codes are counted over the whole table, so the last rule still
// gives MIZAN.
test.each<[string, Row[], string]>([
  [
    'cash flow before anything else',
    [...column('İŞLETME FAALİYETLERİ', 'Yatırım Faaliyetleri', 'Borç Alacak'), ...CODED],
    'NAKIT',
  ],
  ['a heading of both sides and codes', [['Borç', 'Alacak'], ...CODED], 'MIZAN'],
  ['codes alone', [...Array.from({ length: 60 }, () => []), ['Borç', 'Alacak'], ...CODED], 'MIZAN'],
  ['cost phrases without a cost', column('Direkt İlk Madde', 'Direkt İşçilik', 'Genel Üretim'), 'BILINMIYOR'],
  ['a cost table', column('Direkt İlk Madde', 'Direkt İşçilik', 'Genel Üretim', 'MALİYET'), 'SMM'],
  ['a balance sheet', column('DÖNEN VARLIKLAR', 'Duran Varlıklar'), 'BILANCO_GT'],
  ['codes of another length', column('1000', '10', '100A', '1001', '99'), 'BILINMIYOR'],
])('table type: %s', (_, rows, expected) => {
  expect(detectTableType(rows).tur).toBe(expected);
});

test('cash table: the first matching row with a number gives the amount, else a sentence says what is missing', () => {
  // The title row has no number and is passed over. In the next row 1.250,50 is the amount and not
  // the 10 before it. The financing row has a 7 but tells of corrections, so it doesn't stand for
  // the section's total, and a lone dash is no amount. Both leave null and a sentence in uyarilar.
  const table = parseNakitTablosu([
    ['A. İşletme Faaliyetlerinden Nakit Akışları'],
    ['İşletme faaliyetlerinden sağlanan net nakit', 10, '1.250,50'],
    ['Finansman faaliyetlerine ilişkin düzeltmeler', 7],
    ['Yatırım Faaliyetleri', '(300)'],
    ['Nakit (dönem başı)', 5],
    ['Dönem sonu nakit mevcudu', '-'],
  ]);
  expect(table).toMatchObject({
    faaliyet: D('1250.5'),
    yatirim: D(-300),
    finansman: null,
    donemBasiNakit: D(5),
    donemSonuNakit: null,
  });
  expect(table.uyarilar).toEqual([
    'Finansman faaliyetleri satırı bulunamadı.',
    'Dönem sonu nakit satırı bulunamadı.',
  ]);
});

describe('statement of labels and amounts', () => {
  // The row number counts the rows of the table from 1, headings included. Without a reading the
  // result is undefined, not an empty list.
  const linesOf = (rows: Row[]) =>
    tryParseStatementMatrix(rows)?.lines.map(
      (line) => `${line.rowNo} ${line.accountCode} ${line.debitBalance}/${line.creditBalance}`,
    );

  test('a detailed balance sheet counts its groups once and keeps long terms apart', () => {
    // Totals and their items stand together: 900 is 400 + 500, and 400 is 100 + 300. Trade
    // receivables have no items, so their group code 12 carries the 500. The same label under the
    // fixed assets becomes 22.
    const reading = tryParseStatementMatrix([
      ['ÖRNEK A.Ş. BİLANÇO', 2025],
      ['I- DÖNEN VARLIKLAR', 900],
      ['A- Hazır Değerler', 400],
      [null, '1- Kasa', 100],
      [null, '2- Bankalar', 300],
      ['B- Ticari Alacaklar', 500],
      ['Kefalet karşılığı', 7],
      ['II- DURAN VARLIKLAR', 600],
      ['Ticari Alacaklar', 50],
      ['Demirbaşlar', 700],
      ['Birikmiş Amortismanlar (-)', 150],
      ['III- KISA VADELİ YABANCI KAYNAKLAR'],
      ['Banka Kredileri', 200],
      ['IV- UZUN VADELİ YABANCI KAYNAKLAR'],
      ['Banka Kredileri', 300],
      ['V- ÖZ KAYNAKLAR'],
      ['Sermaye', '1.050,00'],
      ['Dönem Net Karı (Zararı)', '(50,00)'],
      ['PASİF TOPLAMI', 1500],
    ]);
    expect(
      reading?.lines.map((line) => `${line.accountCode} ${line.debitBalance}/${line.creditBalance}`),
    ).toEqual([
      '100 100/0',
      '102 300/0',
      '12 500/0',
      '22 50/0',
      '255 700/0',
      '257 0/150',
      '300 0/200',
      '400 0/300',
      '500 0/1050',
      '591 50/0',
    ]);
    // The debits 100 + 300 + 500 + 50 + 700 + 50 make 1700, as do the credits 150 + 200 + 300 +
    // 1050. The loss in brackets is on the debit side. The 2025 in the title and the 7 of the
    // unknown label are in neither sum.
    expect(reading).toMatchObject({ docTypes: ['BILANCO'], matched: 10, totalDebitBalance: D(1700) });
    expect(reading?.unmatchedLabels).toEqual(['ÖRNEK A.Ş. BİLANÇO', 'Kefalet karşılığı']);
  });

  test('an income statement: signs follow the item, repeated rows and results count once', () => {
    const rows: Row[] = [
      ['Gelir Tablosu', 'Dipnot', '2025', '2024'],
      ['Yurtiçi Satışlar', 18, '1.000,00', '800,00'],
      ['Yurtiçi Satışlar', 18, '1.000,00', '800,00'],
      ['Satılan malın maliyeti', 19, '(600,00)', 0],
      ['BRÜT SATIŞ KARI VEYA ZARARI', null, '400,00', 0],
      ['Genel Yönetim Giderleri (-)', null, '100,00', 0],
    ];
    // Three different items are too few for a reading. The financing expense adds the fourth, and
    // 1000 - 600 - 100 - 50 gives the printed 250. The note numbers 18 to 20 and the column of
    // 2024 must not be taken for amounts.
    expect(linesOf(rows)).toBeUndefined();
    expect(linesOf([...rows, ['Finansman Giderleri', 20, 50], ['DÖNEM NET KARI', null, 250]])).toEqual([
      '2 600 0/1000',
      '4 621 600/0',
      '6 632 100/0',
      '7 660 50/0',
    ]);
  });

  test('other income belongs to the sales only among them, and the printed result proves the reading', () => {
    const rows: Row[] = [
      ['Brüt Satışlar', 1000],
      ['Satışların Maliyeti', 600],
      ['Genel Yönetim Giderleri', 100],
      ['Diğer Faaliyet Giderleri', 30],
      ['Diğer Gelirler', 20],
      ['Vergi Öncesi Kâr', 290],
    ];
    // 1000 - 600 - 100 - 30 + 20 is the printed 290, so the other income adds to the result as 649
    // instead of raising the sales.
    expect(linesOf(rows)).toEqual(['1 600 0/1000', '2 620 600/0', '3 632 100/0', '4 659 30/0', '5 649 0/20']);
    const withTax = [...rows, ['Dönem Vergi Gideri', 90], ['Dönem Kârı', 200]];
    expect(tryParseStatementMatrix(withTax)?.doubts).toEqual([]);
    const withProvision = [...rows, ['K. Dönem Karı Vergi ve Diğer Yasal Yükümlülük Karşılıkları (-)', 90]];
    expect(tryParseStatementMatrix(withProvision)?.doubts).toEqual([]);
    // The items read still make 290 while 250 is printed, because the rent share of 40 is not
    // recognised. The doubt names the printed amount.
    const withLost = [...rows.slice(0, -1), ['Kira payı', 40], ['Vergi Öncesi Kâr', 250]];
    expect(tryParseStatementMatrix(withLost)?.doubts).toEqual([expect.stringContaining('250,00')]);
  });

  test('a tax income among expenses with a minus counts as such where the printed result proves it', () => {
    const rows = (...result: Row): Row[] => [
      ['Hasılat', 1000],
      ['Satışların Maliyeti (-)', -700],
      ['Genel Yönetim Giderleri (-)', -400],
      ['Dönem Vergi Gideri/Geliri', 25],
      result,
    ];
    // Before tax the items make 1000 - 700 - 400 = -100. A printed loss of 75 is reached by adding
    // the 25, which makes it an income on the credit side; a loss of 125 is reached by taking it
    // off. The label allows both.
    expect(linesOf(rows('Dönem Net Zararı', -75))?.at(-1)).toBe('4 691 0/25');
    expect(linesOf(rows('Dönem Net Zararı', -125))?.at(-1)).toBe('4 691 25/0');
  });

  test('a group of which an item is not recognised counts through its total', () => {
    const table: Row[] = [
      ['Ticari Alacaklar', 500],
      ['Alıcılar', 400],
      ['Kooperatif alacakları', 100],
      ['Demirbaşlar', 100],
      ['Satıcılar', 300],
      ['Sermaye', 300],
    ];
    // The customers' 400 would leave 100 of the group's 500 uncounted, as the cooperative's
    // receivables have no code. Code 12 with 500 replaces them, and the sides agree: 500 + 100 =
    // 300 + 300.
    expect(linesOf(table)).toEqual(['1 12 500/0', '4 255 100/0', '5 320 0/300', '6 500 0/300']);
  });

  test('a group beside further items of its own counts with them where only so the sides agree', () => {
    const table: Row[] = [
      ['Stoklar', 250],
      ['Verilen Sipariş Avansları', 50],
      ['Ticari Alacaklar', 300],
      ['Alıcılar', 200],
      ['Maddi Duran Varlıklar', 700],
      ['Birikmiş Amortismanlar (-)', 300],
      ['Toplam Varlıklar', 1000],
      ['Satıcılar', 700],
      ['Sermaye', 300],
    ];
    // The advances of 50 are counted on top of the stocks: 250 + 50 + 300 + 700 - 300 = 1000,
    // which is the printed total and also 700 + 300. The customers' 200 in row 4 is a part of the
    // receivables' 300 and gives no line.
    const lines = ['1 15 250/0', '2 159 50/0', '3 12 300/0', '5 25 700/0', '6 257 0/300', '8 320 0/700'];
    expect(linesOf(table)).toEqual([...lines, '9 500 0/300']);
  });

  test('without headings the item above tells the term, and the result of the period is equity', () => {
    const table = (...result: Row): Row[] => [
      ['Kasa', 400],
      ['Kısa Vadeli Banka Kredileri', 50],
      ['Uzun Vadeli Banka Kredileri', 100],
      ['Kıdem Tazminatı Karşılığı', 50],
      ['Sermaye', 100],
      result,
    ];
    // The severance provision names no term. It follows a long-term loan and so becomes 472.
    const lines = ['1 100 400/0', '2 300 0/50', '3 400 0/100', '4 472 0/50', '5 500 0/100'];
    expect(linesOf(table('Net Dönem Kârı', 100))).toEqual([...lines, '6 590 0/100']);
    expect(linesOf(table('Dönem Zararı', 100))).toEqual([...lines, '6 591 100/0']);
  });

  test('audited statements name loans, provisions and the tax of the period in their own words', () => {
    const rows: Row[] = [
      ['Dönen Varlıklar'],
      ['Nakit ve Nakit Benzerleri', 500],
      ['Kısa Vadeli Yükümlülükler'],
      ['Kısa Vadeli Borçlanmalar', 100],
      ['Uzun Vadeli Borçlanmaların Kısa Vadeli Kısımları', 50],
      ['Cari Dönem Vergisi Yükümlülüğü', 30],
      ['İlişkili Taraflara Borçlar', 5],
      ['Uzun Vadeli Yükümlülükler'],
      ['Uzun Vadeli Borçlanmalar', 200],
      ['Uzun Vadeli Karşılıklar', 20],
      ['Özkaynaklar'],
      ['Ödenmiş Sermaye', 100],
    ];
    const codes = tryParseStatementMatrix(rows)?.lines.map(({ accountCode }) => accountCode);
    // A label that begins with "long-term" may still be a short-term debt: the part of long-term
    // loans that falls due soon is 303. Cash and paid-in capital keep the two digits of their
    // group.
    expect(codes).toEqual(['10', '300', '303', '370', '336', '400', '479', '50']);
  });

  test('what is paid to lenders is no cost of the business, nor is the profit before it', () => {
    const rows: Row[] = [
      ['GELİR TABLOSU'],
      ['Hasılat', 2000],
      ['Satışların Maliyeti', -1500],
      ['Genel Yönetim Giderleri', -300],
      ['Finansman Giderleri Öncesi Faaliyet Kârı', 200],
      ['Finansal Giderler', -60],
      ['Kurumlar Vergisi Karşılığı', -40],
      ['Net Kâr', 100],
    ];
    // Row 5 is missing on purpose: its label begins like the financing expenses, but its 200 is
    // the subtotal 2000 - 1500 - 300. Counted as an expense, it would spoil the final 200 - 60 -
    // 40 = 100.
    expect(linesOf(rows)).toEqual([
      '2 600 0/2000',
      '3 620 1500/0',
      '4 632 300/0',
      '6 660 60/0',
      '7 691 40/0',
    ]);
  });

  // Either row ends the assets: a heading of the liabilities without an amount, or a total that
  // equals 60 + 40. After it the same partners' account turns from 131 into 331.
  test.each([
    ['Kısa Vadeli Yabancı Kaynaklar', null],
    ['AKTİF TOPLAMI', 100],
  ])('what stands on both sides under one name is known by its side (%s)', (...end) => {
    const rows: Row[] = [
      ['Dönen Varlıklar'],
      ['Ortaklar Cari Hesabı', 60],
      ['Verilen Avanslar', 40],
      end,
      ['Verilen Çekler', 20],
      ['Ortaklar Cari Hesabı', 30],
      ['Sermaye', 50],
    ];
    expect(linesOf(rows)).toEqual(['2 131 60/0', '3 159 40/0', '5 321 0/20', '6 331 0/30', '7 500 0/50']);
  });

  test('the cost of a vehicle or a bank is none of the assets', () => {
    const rows: Row[] = [
      ['Satışlar', 1000],
      ['Satışların Maliyeti', 500],
      ['Genel Yönetim Giderleri', 100],
      ['Araç Giderleri', 50],
      ['Banka Masrafları', 5],
      ['Faiz Giderleri', 20],
    ];
    const reading = tryParseStatementMatrix(rows);
    expect(reading?.lines.map(({ accountCode }) => accountCode)).toEqual(['600', '620', '632', '660']);
    expect(reading?.unmatchedLabels).toEqual(['Araç Giderleri', 'Banka Masrafları']);
    // With a printed profit the two unknown costs can be proved: 1000 - 500 - 100 - 50 - 5 - 20 =
    // 325. The vehicle costs then count as 632; without that row they stay among the unmatched
    // labels.
    expect(linesOf([...rows, ['Dönem Kârı', 325]])).toContain('4 632 50/0');
  });

  test('loans and advances are not what their names begin with', () => {
    const labels = [
      'Banka',
      'Banka Kredisi',
      'Taşıt Kredileri',
      'Müşteri Avansları',
      'Satıcılara Verilen Avanslar',
      'Uzun Vadeli Taşıt Kredisi',
    ];
    const lines = tryParseStatementMatrix(labels.map((label, index) => [label, index + 1]))?.lines;
    expect(lines?.map(({ accountCode }) => accountCode)).toEqual(['102', '300', '300', '340', '159', '400']);
  });

  test('net sales stand for gross sales that are not printed', () => {
    const rest: Row[] = [
      ['Satışların Maliyeti', 600],
      ['Faaliyet Giderleri', 100],
      ['Finansman Giderleri', 50],
    ];
    expect(linesOf([['Net Satışlar', 900], ...rest])).toContain('1 600 0/900');
    expect(linesOf([['Toplam Satışlar', 900], ...rest])).toContain('1 600 0/900');
    // Four lines are one for the sales and three for the expenses. Beside gross sales the net
    // amount must not be counted as sales again.
    expect(linesOf([['Brüt Satışlar', 1000], ['Net Satışlar', 900], ...rest])).toHaveLength(4);
  });
});
