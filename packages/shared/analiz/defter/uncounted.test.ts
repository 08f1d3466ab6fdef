import { expect, test } from 'vitest';
import { uncountedBy, uncountedEntry } from './uncounted.ts';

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
      'Önceki sayfadan nakil',
    ],
  ],
  [
    'aktarma',
    [
      'Kasadan bankaya yatırılan',
      'Bankadan kasaya çekilen para',
      'Kasa - banka virmanı',
      'Bankadan çekilen',
      'Ziraat Bankasına yatan',
      'Akbank’tan çekilen para',
      'İş Bankası hesabına aktarılan',
      'Döviz bozdurma',
      'Bankaya yatırılan',
      'Vadeli hesaba aktarılan',
      'Vadeli hesaptan dönen anapara',
      'ÖDEME - TEŞEKKÜR EDERİZ',
    ],
  ],
  [
    'vergi',
    [
      'Geçici vergi 2. dönem',
      'İndirilecek KDV %20',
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
      'Ortak Ali çekti',
      'Ortak Veli sermaye koydu',
      'İşletme sahibinin maaşı',
    ],
  ],
  ['zarar', ['Geçmiş Yıl Zararı', 'Geçmiş yıl zararları mahsubu', '2024 yılı zararı']],
  ['emanet', ['Verilen emanet iadesi', 'Depozito alındı', 'Kiracıdan alınan depozito']],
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

test.each([
  ['2024 yılı alacağı tahsilatı', 'gelir', 'isletme', 'tahakkuk'],
  ['Geçen yılın borcu ödendi', 'gider', 'isletme', 'tahakkuk'],
  ['2024 yılı alacağı tahsilatı', 'gelir', 'serbest_meslek', null],
  ['Alınan sipariş avansı', 'gelir', 'isletme', 'avans'],
  ['Alınan avans', 'gelir', 'serbest_meslek', null],
  ['Vergi dairesi KDV ödemesi', 'gider', 'isletme', 'vergi'],
  ['Alacak tahsilatı hizmet bedeli', 'gelir', 'isletme', null],
  ['Çocuğun okul taksidi', 'gider', 'isletme', 'sahsi'],
  ['Çocuğun okul taksidi', 'gelir', 'isletme', null],
  ['Çocuk kitapları', 'gider', 'isletme', null],
] as const)('"%s" as %s in a book of the kind %s', (text, kind, bookType, what) => {
  expect(uncountedEntry(text, { kind, bookType })).toBe(what);
});
