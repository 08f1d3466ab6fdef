import { expect, test } from 'vitest';
import { uncountedBy } from './uncounted.ts';

test.each([
  [
    'stok',
    ['Dönem başı mal mevcudu', 'Dönem Başı Stok', 'DÖNEM SONU EMTİA MEVCUDU (31.12.2026)', 'Devreden stok'],
  ],
  [
    'devir',
    [
      'Devreden bakiye',
      'Önceki aydan devir',
      'Sonraki aya devreden',
      '2025 yılından devreden',
      'Kasa devri',
      'Açılış bakiyesi',
    ],
  ],
  [
    'aktarma',
    [
      'Kasadan bankaya yatırılan',
      'Bankadan kasaya çekilen para',
      'Kasa - banka virmanı',
      'Bankadan çekilen',
      'Bankaya yatırılan',
      'Vadeli hesaba aktarılan',
      'Vadeli hesaptan dönen anapara',
    ],
  ],
  [
    'vergi',
    [
      'Geçici vergi 2. dönem',
      '2024 gelir vergisi 1. taksit',
      'Yıllık gelir vergisi ödemesi',
      'Mart 2025 KDV ödemesi',
      'Geçici Vergi',
    ],
  ],
  [
    'borc',
    [
      'Evden getirilen para',
      'Cebimden konulan',
      'Çekilen (şahsi)',
      'Banka kredisi',
      'Bankadan çekilen kredi',
      'Ziraat Bankasından kredi çekildi',
      'Kredi anapara ödemesi',
      'Sermaye ilavesi',
      'Şahsi çekim',
      'Esnaf kefalet kredisi',
      'Alınan borç',
      'Ortağa ödenen kâr payı',
      'Kâr payı dağıtımı Ali',
      'Ortaklar cari hesabı',
      'Ortakların çektiği para',
      'İşletme sahibinin maaşı',
    ],
  ],
  ['zarar', ['Geçmiş Yıl Zararı', 'Geçmiş yıl zararları mahsubu', '2024 yılı zararı']],
  ['emanet', ['Depozito alındı', 'Kiracıdan alınan depozito']],
  [
    null,
    [
      'Sigorta zararı',
      'Ortak gider avansı',
      'Devir bedeli',
      'Ortaklık payı satışı',
      '2025 kargo',
      'Gelir yazılan depozito',
      'Kredi',
      'Kredi taksiti',
      'Kredi faizi',
      'Kredi kartı satışları',
      // A photographer's.
      'Özel çekim',
      'Gelir vergisi',
      'Gelir vergisi stopajı',
      '2025 gelir vergisi stopajı',
      '2 No.lu KDV ödemesi (sorumlu sıfatıyla)',
      'KDV beyannamesi damga vergisi',
      'Geçici vergi beyannamesi hazırlama ücreti',
      'Banka kiralık kasa ücreti',
      'Hesaba yatırılan aidat',
      'Vadeli hesap faizi',
      'Mal alışı',
      'Dönem içi mal alışı',
      'İşyeri devir bedeli faturası',
      'Açılış organizasyonu',
      'Ocak aidatı',
      '',
    ],
  ],
])('what is %s', (what, texts) => {
  expect(texts.map(uncountedBy)).toEqual(texts.map(() => what));
});
