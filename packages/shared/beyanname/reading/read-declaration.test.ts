/*
 * Runs `beyannameAyristir` on short lists of printed lines and checks only the part of the reading
 * that each case is about. The lines pass through the real recognition of paper, period, kind and
 * labels, since nothing is mocked. Expected amounts are in minor units, so `26_500_50` stands for
 * 26.500,50. Several cases place a misleading label or number beside the right one, and their
 * exact comparison fails if the wrong one is picked up.
 */
import { expect, test } from 'vitest';
import { beyannameAyristir } from './read-declaration.ts';

// No labels are passed, so quarters are those of the calendar. In the last case the range ends in
// month 9, and 9 / 3 gives Q3 although the range begins in January.
test.each([
  [['01.07.2026 - 30.09.2026'], '2026-Q3'],
  [['01.02.2026 - 30.04.2026', '01.01.2026 – 31.12.2026'], '2026'],
  [['Vergilendirme Dönemi', '2026 / 9'], '2026-09'],
  [['Dönem 2026/01 - 2026/03'], '2026-Q1'],
  [['Vergilendirme Dönemi 2026 / 2. Dönem'], '2026-Q2'],
  [['Yıl 2026 Ay Eylül'], null],
  [['Onay Zamanı: 26.10.2026 - 11:02', 'Vergi dairesi', 'Dönem Eylül 2026'], '2026-09'],
  [['BORNOVA DÖNEM TİPİ Yıl 2025', 'Vergi Dairesi Müdürlüğü Aylık Ay Temmuz'], '2025-07'],
  [['BORNOVA DÖNEM TİPİ Yıl 2025', 'Vergi Dairesi Müdürlüğü Yıllık Ay Ocak'], '2025'],
  [['Dönem Tipi: ÜÇ AYLIK Yıl: 2025 Ay: Mayıs'], '2025-Q2'],
  [['GEÇİCİ VERGİ BEYANNAMESİ', 'Yılı 2025', 'Geçici Vergi Dönemi (Normal Dönem) Dönem 2. Dönem'], '2025-Q2'],
  [['GEÇİCİ VERGİ BEYANNAMESİ', '01.01.2025 - 30.09.2025'], '2025-Q3'],
])('the period of %j is %s', (lines, donem) => {
  expect(beyannameAyristir(lines).donem).toBe(donem);
});

// The deducted total stands on the line below its label and must still be found. The 3.000,00
// brought in from the period before must not be taken for the 6.500,50 that is carried on.
test('a VAT return gives its totals, with the VAT that goes to the next period', () => {
  const reading = beyannameAyristir([
    'KATMA DEĞER VERGİSİ BEYANNAMESİ',
    'Dönem Mayıs 2026',
    'Vergi Kimlik Numarası 1234567890',
    'Soyadı (Unvanı) ADA TEKSTİL A.Ş.',
    'Matrah Toplamı 100.000,00',
    'Hesaplanan Katma Değer Vergisi 20.000,00',
    'Önceki Dönemden Devreden İndirilecek KDV 3.000,00',
    'İndirimler Toplamı',
    '26.500,50',
    'Sonraki Döneme Devreden Katma Değer Vergisi 6.500,50',
  ]);
  // High confidence needs a period as well as more totals found than missing.
  expect(reading).toMatchObject({
    kind: 'kdv1',
    vkn: '1234567890',
    unvan: 'ADA TEKSTİL A.Ş.',
    guven: 'yuksek',
  });
  expect(reading.totals).toEqual({
    matrahMinor: 100_000_00,
    hesaplananMinor: 20_000_00,
    indirilecekMinor: 26_500_50,
    devredenMinor: 6_500_50,
  });
});

// A 2 after KDV does not settle the kind: it may begin a year or an amount, or stand in the reason
// given for a correction.
test.each([
  ['Ödenecek KDV 25.000,00', 'kdv1'],
  ['KDV 2026/05', 'kdv1'],
  ['KDV 2.500,00', 'kdv1'],
  ['KDV 2 Beyannamesi', 'kdv2'],
  ['Düzeltme Nedeni : KDV2 indirimi unutuldu', 'kdv1'],
  ['(Vergi Sorumluları İçin) 2', 'kdv2'],
])('a VAT return with "%s" is %s', (line, kind) => {
  expect(beyannameAyristir(['KATMA DEĞER VERGİSİ BEYANNAMESİ', line]).kind).toBe(kind);
});

test('an income tax return that mentions VAT is no VAT return', () => {
  const lines = ['YILLIK GELİR VERGİSİ BEYANNAMESİ', 'İndirilemeyen Katma Değer Vergisi 7,00'];
  // Without a kind no totals are looked for, and the user is asked to choose one.
  expect(beyannameAyristir(lines).kind).toBe(null);
});

test('a loss is a negative result, and earlier periods’ tax is not this one’s', () => {
  const { totals, guven } = beyannameAyristir([
    'GEÇİCİ VERGİ BEYANNAMESİ',
    'Ticari Bilanço Karı 0,00',
    'Ticari Bilanço Zararı 1.250,00',
    'Önceki Dönemlerde Hesaplanan Geçici Vergi 70,00',
  ]);
  // The profit line holds 0,00, so the loss of 1.250,00 is taken and negated. One total lifts the
  // confidence above the lowest, but with no period named it stays in the middle.
  expect([totals, guven]).toEqual([{ ticariKarMinor: -1_250_00 }, 'orta']);
});

// Each wanted label is also the end of a longer one printed before it, so a match on part of a
// line would give 300,00 or 60,00.
test('the base of a corporate return is neither that of the minimum tax nor that of a reduced rate', () => {
  const { totals } = beyannameAyristir([
    'KURUMLAR VERGİSİ BEYANNAMESİ',
    'İndirimli Kurumlar Vergisi Matrahı 300,00',
    'Yurt İçi Asgari Kurumlar Vergisi Matrahı 900,00',
    'Kurumlar Vergisi Matrahı 400,00',
    'Diğer Kanunen Kabul Edilmeyen Giderler 60,00',
    'Kanunen Kabul Edilmeyen Giderler 70,00',
  ]);
  expect(totals).toEqual({ matrahMinor: 400_00, kkegMinor: 70_00 });
});

test('of a withholding return the payable tax is what is left after earlier payments, without the stamp duty', () => {
  const { totals } = beyannameAyristir([
    'MUHTASAR VE PRİM HİZMET BEYANNAMESİ',
    'MATRAH VE VERGİ BİLDİRİMİ',
    'Toplam 900,00 90,00',
    'Terkin Sonrası Kalan Vergi Tutarı 90,00',
    'TAHAKKUKA ESAS İCMAL CETVELİ',
    'Mahsup Edilen 20,00',
    'Ödenecek 70,00',
    'Damga Vergisi',
    'Ödenecek 5,00',
    'TEVKİFATA TABİ ÖDEMELERE AİT BİLDİRİM (ÜCRET HARİÇ)',
    'GAYRİSAFİ TUTAR TOPLAMI 100,00',
  ]);
  // The base is the first amount of the two-column total row, not the 100,00 of the later section.
  // Payable is 90,00 less the 20,00 offset; the 5,00 belongs to the stamp duty.
  expect(totals).toEqual({ toplamMinor: 90_00, odenecekMinor: 70_00, matrahMinor: 900_00 });
});

const NEW_PRINT = ['KATMA DEĞER VERGİSİ BEYANNAMESİ', 'Dönem Tipi: AYLIK Yıl: 2026 Ay: Mayıs'];

test('VAT that was deducted before and is added again belongs to the calculated VAT', () => {
  const { totals } = beyannameAyristir([
    ...NEW_PRINT,
    'MATRAH',
    'Toplam Matrah 100.000,00',
    'Hesaplanan KDV 19.260,00',
    'Yapılan KDV’nin İlavesi 1.250,00',
    'Toplam KDV 20.510,00',
    'MATRAH DETAYI',
    'İndirimler Toplamı 7,00',
  ]);
  // The total of 20.510,00 is 19.260,00 plus 1.250,00. The 7,00 under the detail heading must not
  // become a deduction, and no zero is filled in either, as the result lines are absent.
  expect(totals).toEqual({ matrahMinor: 100_000_00, hesaplananMinor: 20_510_00 });
});

// Nothing payable or refunded and 12.806,33 carried over equals the whole deduction, so sales were
// zero. With 12.000,00 the sum does not close and both fields stay unread.
test.each([
  ['12.806,33', { matrahMinor: 0, hesaplananMinor: 0 }],
  ['12.000,00', {}],
])('a month without sales is one only where the result proves it: %s carried over', (devreden, sales) => {
  const { totals } = beyannameAyristir([
    ...NEW_PRINT,
    'İndirimler Toplamı 12.806,33',
    'Ödenmesi Gereken KDV 0,00',
    'İade Edilmesi Gereken KDV 0,00',
    `Sonraki Döneme Devreden ${devreden}`,
  ]);
  const { matrahMinor, hesaplananMinor } = totals;
  // `toEqual` treats an undefined property as absent, so `{}` means that neither amount was read.
  expect({ matrahMinor, hesaplananMinor }).toEqual(sales);
});

test.each([
  ['20.000,00', 0],
  ['12.000,00', undefined],
])('a month without purchases is one only where the result proves it: %s payable', (odenecek, deducted) => {
  const { totals } = beyannameAyristir([
    ...NEW_PRINT,
    'MATRAH',
    'Toplam Matrah 100.000,00',
    'Toplam KDV 20.000,00',
    'SONUÇ HESAPLARI',
    `Ödenmesi Gereken KDV ${odenecek}`,
    'İade Edilmesi Gereken KDV 0,00',
    'Sonraki Döneme Devreden 0,00',
  ]);
  // `toBe` keeps a proven 0 apart from undefined, which means that the amount is not known.
  expect(totals.indirilecekMinor).toBe(deducted);
});

// A company's name runs on in the order printed, with or without a label on the second line, and
// an empty continuation must not draw in the next heading. A person's given name comes before the
// surname.
test.each([
  [
    ['Soyadı (Unvanı) ADA SANAYİ VE', 'Adı (Unvanın Devamı) TİCARET LTD. ŞTİ.'],
    'ADA SANAYİ VE TİCARET LTD. ŞTİ.',
  ],
  [['Adı Soyadı/Ünvanı ADA SANAYİ VE', 'TİCARET LTD. ŞTİ.', 'MATRAH'], 'ADA SANAYİ VE TİCARET LTD. ŞTİ.'],
  [['Soyadı (Unvanı) ADA LTD. ŞTİ.', 'Adı (Unvanın Devamı)', 'MATRAH'], 'ADA LTD. ŞTİ.'],
  [['Soyadı (Unvanı) ADA SANAYİ', 'Adı (Unvanın Devamı) A.Ş.', 'MATRAH'], 'ADA SANAYİ A.Ş.'],
  [['TC Kimlik No 10000000146', 'Soyadı (Unvanı) DENİZ', 'Adı (Unvanın Devamı) OYA'], 'OYA DENİZ'],
])('whose return it is: %j', (lines, unvan) => {
  expect(beyannameAyristir(lines).unvan).toBe(unvan);
});
