/*
 * Checks how the printed text of tax returns becomes account lines, declared fields and a place
 * among the declarations. Most cases pass text with Turkish amounts through a parser and compare
 * the outcome; the balancing entry is tested on lines built by hand. One long corporate return
 * serves two tests, so a change to it can break either.
 */
import { describe, expect, test } from 'vitest';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { D } from '../../../money/decimal.ts';
import { fiscalYears } from '../../../sirket/periods/fiscal-year.ts';
import { statementLine } from '../kalemler/statement-line.ts';
import { parseText } from '../parse-text.ts';
import { withBalancingEntry } from './balancing-entry.ts';
import { declarationSlot } from './meta.ts';
import { parseBeyannameText } from './parse-text.ts';

const textsOf = (lines: readonly ParsedMizanLine[]) =>
  lines.map((line) => `${line.accountCode} ${line.accountName} ${line.debitBalance}/${line.creditBalance}`);

/**
 * Ticari Alacaklar states 700,00 while its items make 600,00 + 98,50 = 698,50. The amounts of the
 * first Mali Borçlar stand a line below their label.
 */
const CORPORATE_RETURN = `KURUMLAR VERGİSİ BEYANNAMESİ
Vergilendirme Dönemi 01.01.2025 - 31.12.2025
Faaliyet Kodu 620101
Ticari Bilanço Karı 0,00
Ticari Bilanço Zararı 50,00
Kanunen Kabul Edilmeyen Giderler 30,00
İndirime Esas Tutar 9,00
Dönem Safi Kurum Kazancı 7,00
KANUNEN KABUL EDİLMEYEN GİDERLER
Vergi cezaları 10,00
Kıdem tazminatı karşılığı 20,00
Toplam 30,00
BİLANÇO (AYRINTILI) Önceki Dönem (2024) Cari Dönem (2025)
I. DÖNEN VARLIKLAR 900,00 1.200,00
A. Hazır Değerler 400,00 500,00
1. Kasa 100,00 100,00
2. Verilen Çekler ve Ödeme Emirleri (-) 10,00 20,00
3. Bankalar 310,00 420,00
C. Ticari Alacaklar 500,00 700,00
1. Alıcılar 500,00 600,00
2. Kooperatif Alacakları 0,00 98,50
G. Gelecek Aylara Ait Giderler ve
Gelir Tahakkukları 0,00 3,00
1. Gelecek Aylara Ait Giderler 0,00 3,00
AKTİF TOPLAMI 900,00 1.200,00
III. KISA VADELİ YABANCI KAYNAKLAR 300,00 400,00
A. Mali Borçlar
300,00 400,00
IV. UZUN VADELİ YABANCI KAYNAKLAR 100,00 150,00
A. Mali Borçlar 100,00 150,00
V. ÖZ KAYNAKLAR 500,00 650,00
F. Dönem Net Karı (Zararı) 0,00 -50,00
PASİF TOPLAMI 900,00 1.200,00
GELİR TABLOSU
A. Brüt Satışlar 800,00 900,00
1. Yurtiçi Satışlar 800,00 900,00
D. Satışların Maliyeti (-) 800,00 950,00
DÖNEM NET KARI VEYA ZARARI 0,00 -50,00
KAR DAĞITIM TABLOSU
Geçmiş Yıllar Zararları (-) 5,00 7,00`;

test('a corporate return: items stand for their groups, contra items lower theirs, later tables are left out', () => {
  const reading = parseBeyannameText(CORPORATE_RETURN, null);
  // Kooperatif Alacakları falls back on its group's code 12, and Mali Borçlar, a group without
  // items, becomes a line itself. The contra item goes to the credit side, so Hazır Değerler stays
  // 100 - 20 + 420 = 500. A result of -50 turns into a debit on 591.
  expect(textsOf(reading.linesCol2)).toEqual([
    '100 Kasa 100/0',
    '103 Verilen Çekler ve Ödeme Emirleri (-) 0/20',
    '102 Bankalar 420/0',
    '120 Alıcılar 600/0',
    '12 Kooperatif Alacakları 98.5/0',
    '180 Gelecek Aylara Ait Giderler 3/0',
    '30 Mali Borçlar 0/400',
    '40 Mali Borçlar 0/150',
    '591 Dönem Net Karı (Zararı) 50/0',
    '600 Yurtiçi Satışlar 0/900',
    '620 Satışların Maliyeti (-) 950/0',
  ]);
  expect(reading.linesCol1).toHaveLength(10);
  expect(reading).toMatchObject({ singleColumn: false, docTypes: ['BILANCO', 'GELIR_TABLOSU'] });
  // One list of warnings for each column, the previous period first: there 500 + 0 meets the
  // group's 500.
  const [before, current] = reading.checksumWarnings;
  expect(before).toEqual([]);
  expect(current).toEqual([expect.stringContaining('"Ticari Alacaklar" grubu')]);
  expect(current[0]).toContain('fark 1,50');
});

test('as the tax office prints them: a letter stands for a group, known or not, and its name may go on below', () => {
  // Where a group's name is unknown, its code comes from the items below it. Yükümlülükler has
  // neither number nor amounts, so it can only continue the label above and must not become a
  // line.
  const reading = parseBeyannameText(
    `KURUMLAR VERGİSİ BEYANNAMESİ
AKTİF
Açıklama Önceki Dönem Cari Dönem
I. Dönen Varlıklar 42.000,00 63.000,00
. A. Hazır Değerler 10.000,00 15.000,00
. 1. Kasa 10.000,00 15.000,00
. E. Emtia 30.000,00 45.000,00
. 4. Ticari Mallar 30.000,00 45.000,00
. H. Diğer Dönen Varlıklar 2.000,00 3.000,00
. 1. Devreden KDV 2.000,00 3.000,00
PASİF
I. Kısa Vadeli Yabancı Kaynaklar 40.000,00 60.000,00
. B. Ticari Borçlar 38.100,00 58.100,00
. 1. Satıcılar 38.100,00 58.100,00
. F. Ödenecek Vergi ve Diğer 1.900,00 1.900,00
Yükümlülükler
. 1. Ödenecek Vergi ve Fonlar 1.900,00 1.900,00`,
    null,
  );
  expect(textsOf(reading.linesCol2)).toEqual([
    '100 Kasa 15000/0',
    '153 Ticari Mallar 45000/0',
    '190 Devreden KDV 3000/0',
    '320 Satıcılar 0/58100',
    '360 Ödenecek Vergi ve Fonlar 0/1900',
  ]);
  expect(reading.checksumWarnings).toEqual([[], []]);
});

test('of two columns for the current period the one after the correction for inflation is read', () => {
  // The headings name a previous period, so rows of three amounts lose the second: 20.000, 25.000
  // and 40.000 become 20.000 and 40.000. The income statement prints two and keeps both.
  const reading = parseBeyannameText(
    `KURUMLAR VERGİSİ BEYANNAMESİ
Açıklama Önceki Dönem Cari Dönem Enflasyon Düzeltmesi Sonr
(2023) (2024) Cari Dönem
II. Duran Varlıklar 20.000,00 25.000,00 40.000,00
. D. Maddi Duran Varlıklar 20.000,00 25.000,00 40.000,00
. 6. Demirbaşlar 20.000,00 25.000,00 40.000,00
GELİR TABLOSU
. A. Brüt Satışlar 7,00 8,00
. 1. Yurtiçi Satışlar 7,00 8,00`,
    null,
  );
  expect(reading.isAdjusted).toBe(true);
  expect([reading.linesCol1, reading.linesCol2].map(textsOf)).toEqual([
    ['255 Demirbaşlar 20000/0', '600 Yurtiçi Satışlar 0/7'],
    ['255 Demirbaşlar 40000/0', '600 Yurtiçi Satışlar 0/8'],
  ]);
});

test('the fields outside the statements', () => {
  // The years printed in the text win over the 2020 passed in. A profit of 0,00 is read as null,
  // the 7 comes from Dönem Safi Kurum Kazancı rather than the 9,00 above it, and the Toplam row is
  // no item.
  expect(parseBeyannameText(CORPORATE_RETURN, 2020).meta).toMatchObject({
    tur: 'kurumlar',
    years: [2024, 2025],
    usedYear: 2025,
    ticariKar: null,
    ticariZarar: D(50),
    kkeg: D(30),
    matrahIndirimeEsas: D(7),
    kkegKalemleri: [
      { ad: 'Vergi cezaları', tutar: D(10) },
      { ad: 'Kıdem tazminatı karşılığı', tutar: D(20) },
    ],
    ortuluSermaye: null,
    faaliyetKodu: '62.01.01',
  });
});

// Zeros alone count as no table, but beside an equity of -40 the zero debt is kept as 0. Expenses
// that the text doesn't print are null.
test.each([
  ['0,00', '0,00', null],
  ['-40,00', '0,00', { ozSermaye: D(-40), ortakBorcEnYuksek: D(0), faizGideri: null, kurFarkiGideri: null }],
])('a table of thin capital with an equity of %s and a debt of %s', (equity, debt, expected) => {
  const table = `ÖRTÜLÜ SERMAYE\nÖz Sermaye ${equity}\nBorçların En Yüksek Toplamı ${debt}`;
  expect(parseBeyannameText(`KURUMLAR VERGİSİ BEYANNAMESİ\n${table}`, 2025).meta.ortuluSermaye).toEqual(
    expected,
  );
});

const CALENDAR = { startDate: '2025-01-01', endDate: '2025-12-31' };
const slotIn = (year: typeof CALENDAR, text: string) =>
  declarationSlot(parseBeyannameText(text, null).meta, 2025, fiscalYears([year]).taxQuartersOf(year));

describe('the place among the declarations', () => {
  // The quarter may come from the end of a date range, a number or month names, even broken across
  // lines. Without a quarter or a known kind of return the place is null.
  test.each([
    ['KURUMLAR VERGİSİ BEYANNAMESİ\nDönem 2025', { kind: 'kurumlar', periodLabel: '2025' }],
    ['KURUM GEÇİCİ VERGİ BEYANNAMESİ\n01.01.2025 - 30.06.2025', { kind: 'gecici', periodLabel: '2025-Q2' }],
    ['GEÇİCİ VERGİ BEYANNAMESİ\nYıl 2025 Dönem: 3', { kind: 'gecici', periodLabel: '2025-Q3' }],
    ['GEÇİCİ VERGİ BEYANNAMESİ\nDönem Ocak-Şubat-Mart 2025', { kind: 'gecici', periodLabel: '2025-Q1' }],
    [
      'GEÇİCİ VERGİ BEYANNAMESİ\nYıl 2025\nDönem Nisan-Mayıs-\nHaziran',
      { kind: 'gecici', periodLabel: '2025-Q2' },
    ],
    ['GEÇİCİ VERGİ BEYANNAMESİ\n2025', null],
    ['BEYANNAME\nDönem 2025', null],
  ])('%j', (text, expected) => {
    expect(slotIn(CALENDAR, text)).toEqual(expected);
  });

  // Quarters count from the start of the fiscal year but are labelled by the calendar: the third
  // from July 2025 is January to March 2026, hence 2026-Q1.
  test.each([
    ['01.07.2025 - 31.03.2026', '2026-Q1'],
    ['Yıl 2025 Dönem: 3', '2026-Q1'],
    ['01.07.2025 - 30.09.2025', '2025-Q3'],
  ])('in a year from July: %s', (text, periodLabel) => {
    const year = { startDate: '2025-07-01', endDate: '2026-06-30' };
    expect(slotIn(year, `GEÇİCİ VERGİ BEYANNAMESİ\n${text}`)).toEqual({ kind: 'gecici', periodLabel });
  });
});

test('the balancing entry closes the income accounts on the side that they lack', () => {
  // Sales of 900 less costs of 700 leave a credit of 200, which a debit closes; costs of 950 need
  // a credit of 50. At 900 nothing is left to close, so no line is added.
  const sales = statementLine(1, '600', 'Satışlar', 'alacak', D(900));
  const cost = (amount: number) => statementLine(2, '620', 'Maliyet', 'borc', D(amount));
  expect(textsOf(withBalancingEntry([sales, cost(700)], 'Sonuç')).at(-1)).toBe('690 Sonuç 200/0');
  expect(textsOf(withBalancingEntry([sales, cost(950)], 'Sonuç')).at(-1)).toBe('690 Sonuç 0/50');
  expect(withBalancingEntry([sales, cost(900)], 'Sonuç')).toHaveLength(2);
});

test('a balance sheet whose letters and numerals have no dots behind them is read whole', () => {
  // The letter A means 10, 30, 40 or 50 depending on the section above it, so each numeral must be
  // recognised, even II printed as "Il".
  const text = `Aktif (Varlıklar) 2025
I Dönen Varlıklar 10.300,00
A Hazır Değerler 10.000,00
E Stoklar 300,00
Il Duran Varlıklar 4.000,00
D Maddi Duran Varlıklar 4.000,00
Aktif (Varlıklar) Toplamı 14.300,00
III Kısa Vadeli Yabancı Kaynaklar 5.300,00
A Mali Borçlar 5.300,00
IV Uzun Vadeli Yabancı Kaynaklar 1.000,00
A Mali Borçlar 1.000,00
V Özkaynaklar 8.000,00
A Ödenmiş Sermaye 8.000,00
Pasif (Kaynaklar) Toplamı 14.300,00`;
  const { result } = parseText(text, { ocr: true });
  // Debit less credit makes assets positive and sources negative; the six expected amounts add up
  // to 0.
  const read = result?.lines.map(({ accountCode, debitBalance, creditBalance }) => [
    accountCode,
    Number(debitBalance.minus(creditBalance)),
  ]);
  expect(read).toEqual([
    ['10', 10_000],
    ['15', 300],
    ['25', 4_000],
    ['30', -5_300],
    ['40', -1_000],
    ['50', -8_000],
  ]);
});

test.each([
  ['300,00', true],
  ['400,00', false],
])('an income statement of two items is read where they make the declared profit of %s', (profit, isRead) => {
  // The items make 1.000,00 - 700,00 = 300,00 in both cases. A declared profit of 400,00
  // contradicts them, and the whole result is null.
  const text = `KURUM GEÇİCİ VERGİ BEYANNAMESİ
Vergilendirme Dönemi 01.01.2025 - 31.03.2025
Ticari Bilanço Karı ${profit}
GELİR TABLOSU
A. Brüt Satışlar 1.000,00
1. Yurtiçi Satışlar 1.000,00
E. Faaliyet Giderleri (-) 700,00
3. Genel Yönetim Giderleri (-) 700,00
DÖNEM KARI VEYA ZARARI 300,00`;
  expect(parseText(text, {}).result !== null).toBe(isRead);
});
