/*
 * Checks which of two entries of one sum `findTyped` takes for one: the same, perhaps the same, or
 * two. Each case tells its entries as short lines that become rows, to which the tests add what
 * the case turns on, such as VAT, withheld tax or a chosen category. The rows are then matched
 * against a small book whose entries carry a `source`, and the third argument stays empty, so that
 * no row counts as already in the book. The first table runs in both orders of arrival, the later
 * tests mostly in the one where a list meets what was typed.
 */
import { expect, test } from 'vitest';
import { findTyped, type StoredEntry } from './typed-entries.ts';

/** "03-05 Kira @Ali 200": the day, what for, to whom and how many lira; those of "+03-05" were received. */
function entryOf(told: string) {
  // The description is matched lazily and the sum is the last word, so numbers of its own stay in
  // it: "03-13 12 kg tüp 2450" is "12 kg tüp" for 2450. Without " @" the party's group is
  // undefined, which the default makes null. A line that doesn't match gives a sum of NaN.
  const [, sign, day, description = '', counterparty = null, amount] =
    /^(\+?)(\S+) (.+?)(?: @(.+))? (\S+)$/.exec(told) ?? [];
  // Sums are compared as whole kuruş, and 1.1 * 100 is 110.00000000000001 in floating point, so
  // the product is rounded. All days are of 2025: from 02-24 to 03-03 are 7 days.
  return {
    entryDate: `2025-${day}`,
    description,
    counterparty,
    kind: sign ? 'gelir' : 'gider',
    expenseCategory: null,
    amountMinor: Math.round(Number(amount) * 100),
    vatRate: '0',
    vatMinor: 0,
  } as const;
}

// Each row is what was typed, what the list has and the verdict. 3890.45 is no usual price, so 16
// days between 03-04 and 03-20 still give "same"; 7350.43 is as odd, but 14 days are whole weeks,
// as of a next instalment, and give null. Sums may differ, too: 24000 is the 80 percent left of a
// gross rent of 30000, where 25000 is nothing of it, 28075.5 is 85 percent of 33030, and 5870 lies
// within a lira of 5870.33.
test.each([
  ['03-27 Ali maaş 28075.5', '03-28 Personel ödemesi 28075.5', 'same'],
  ['03-26 Ege Er Bağ-Kur 11395.13', '03-26 Bağ-Kur primi @Deniz Ak 11395.13', null],
  ['03-26 Deniz Ak Bağ-Kur 11395.13', '03-26 Bağ-Kur primi @Sosyal Güvenlik Kurumu 11395.13', 'same'],
  ['03-05 Kira @Eczane Deniz 200', '03-03 Eczane ödemesi @Eczane Deniz Ltd. Şti. 200', 'same'],
  ['03-01 Mart kirası 200', '03-01 Dükkan kirası 200', 'same'],
  ['+03-09 Elden verdi @5 numara 1250', '+03-09 Aidat @Daire 5 1250', 'same'],
  ['+03-09 Elden verdi @5 numara 1250', '+03-09 Aidat @5. Daire 1250', 'same'],
  ['+03-09 Elden verdi @5 numara 1250', '+03-09 Aidat @Daire 15 1250', null],
  ['03-24 Kumaş alımı 34120', '03-05 Kumaş 34120', null],
  ['+03-03 İmplant 13400', '+03-24 İmplant tedavisi 13400', null],
  ['03-03 Mart kirası 200', '03-01 Dükkan kirası 200', 'perhaps'],
  ['03-31 Ali maaş 28075.5', '04-05 Personel ödemesi 28075.5', 'perhaps'],
  ['03-31 Maaş 28075.5', '04-30 Maaş 28075.5', null],
  ['03-01 Moda kirası 200', '03-01 Kadıköy kirası 200', null],
  ['03-01 KİRA LEVENT UZ 200', '03-01 Moda kirası 200', 'same'],
  ['03-01 LEVENT KİRASI 200', '03-01 Muayenehane kirası 200', 'same'],
  ['03-01 Kira @Ali Kaya 200', '03-01 Kira @Nuri Tan 200', null],
  ['03-03 Kırtasiye 500', '03-05 Temizlik 500', null],
  ['03-16 Parfüm, krem 184000', '03-15 Krem, şampuan 184000', 'perhaps'],
  ['03-12 Tüp gaz 2450', '03-13 12 kg tüp 2450', 'perhaps'],
  ['03-05 Mal alımı 8600', '03-06 Gazoz @Ege Toptan 8600', 'perhaps'],
  ['+03-14 Derya Ak gelin başı 12500', '+03-15 Gelin saçı @Derya Ak 12500', 'perhaps'],
  ['03-21 Vitrin ışığı 1980', '03-22 Spot lamba 1980', 'perhaps'],
  ['+03-14 Gelin başı 12500', '+03-15 Gelin başı @Derya Ak 12500', null],
  ['03-05 Otogaz 2150', '03-07 Otogaz @Yol Petrol 2150', null],
  ['03-01 Dükkan kirası 15000', '03-03 Tabela 15000', null],
  ['03-12 İşyeri kirası 27000', '03-10 Dükkan 27000', 'perhaps'],
  ['03-12 İşyeri kirası 27000', '03-10 Tabela 27000', null],
  ['03-15 Dükkan kirası 30000', '03-01 Kira 30000;04-01 Kira 30000', 'perhaps'],
  ['03-26 Elektrik 4990', '03-12 Elektrik @Kent Elektrik 4990', 'perhaps'],
  ['03-30 SGK 9120', '03-20 Personel primi @SGK 9120', 'perhaps'],
  ['03-26 Ege Er Bağ-Kur 11395.13', '03-26 Bağ-Kur primi @Deniz Ak 11395.13', null],
  ['03-12 Elektrik 5870', '03-13 Elektrik tüketimi @Kent Elektrik 5870.33', 'perhaps'],
  ['03-05 Dükkan kirası 24000', '03-01 Kira (brüt) 30000', 'perhaps'],
  ['03-31 Usta maaşı 28075.5', '03-31 Brüt maaş 33030', 'perhaps'],
  ['03-05 Dükkan kirası 25000', '03-01 Kira 30000', null],
  ['03-12 Yakıt 1500', '03-26 Yakıt 1500', null],
  ['03-23 Makine tamiri 3200', '03-22 Overlok makinesi tamiri 3200', 'perhaps'],
  ['03-05 Klima bakımı 1500', '03-08 Asansör bakımı 1500', null],
  ['03-05 Araba tamiri 4350.75', '03-05 Araç bakım onarım @Oto Servis 4350.75', 'same'],
  ['03-05 Mal alımı 3000', '03-09 Süt @Pınar 3000', null],
  ['03-05 Reklam 1250', '03-06 Ekmek 1250', null],
  ['03-04 Logo tasarımı 15000', '03-05 Halı 15000', null],
  ['03-03 Lastik tamiri @Oto Can 750', '03-06 Lastik tamiri @Oto Can 750', 'perhaps'],
  ['03-03 Kılıf @Tekno 1299.99', '03-08 Kulaklık @Tekno 1299.99', 'perhaps'],
  ['03-08 Su faturası 8940.3', '03-07 Su bedeli 8940.3', 'same'],
  ['03-20 Elektrik 3890.45', '03-04 Şubat faturası @Kent Enerji 3890.45', 'same'],
  ['+03-03 Mart aidatı @Daire 2 500', '+03-05 Aidat @Daire 1 500;+03-05 Aidat @Daire 2 500', 'perhaps'],
  ['+03-05 Mart aidatı @Daire 1 500', '+03-05 Aidat @Daire 10 500', null],
  ['+03-31 5 Ece Ak · Mart 950;+03-31 6 Can Er · Mart 950', '+03-09 Mart aidatı @Daire 5 950', 'same'],
  ['+02-28 5 Ece Ak · Şubat 950', '+03-09 Şubat aidatı @Daire 5 950', 'same'],
  ['+03-31 5 Ece Ak · Mart 950', '+03-09 Yakıt payı @Daire 5 950', 'perhaps'],
  ['+03-31 15 Ece Ak · Mart 950', '+03-09 Mart aidatı @Daire 5 950', null],
  ['+03-31 Daire 3 Ece Ak · Mart kirası @Ece Ak 22000', '+03-05 Kira @Ece Ak 22000', 'same'],
  ['+03-05 Seans 1750', '+03-06 Seans 1750', null],
  ['+03-05 Seans @Ali Kaya 1750', '+03-12 Seans @Ali Kaya 1750', null],
  ['+03-05 34 T 12 hasılat 4250', '+03-05 34 T 15 hasılat 4250', null],
  ['+03-05 Hasılat 4250', '+03-05 Z raporu 4250', 'same'],
  ['03-27 Muhasebe @Mali müşavir 4500', '03-28 Müşavirlik ücreti @Nur Ak 4500', 'perhaps'],
  ['+03-05 Hasılat 4250', '+03-06 Günlük hasılat 4250', null],
  ['03-05 Yakıt @Petrol Can 1250', '03-07 Yakıt @Petrol Can 1250', null],
  ['03-01 Depo kirası 200', '03-01 Dükkan kirası 200', null],
  ['03-31 Usta maaşı 22104.67', '03-31 Çırak maaşı 22104.67', null],
  ['03-31 Usta maaşı 22104.67', '03-31 Çırak maaşı 22104.67;03-31 Usta maaşı 22104.67', 'same'],
  ['03-31 Barista maaşı 22104.67', '03-31 Personel ücreti @Sena Yurt 22104.67', 'same'],
  ['03-31 Mutfak elemanı maaşı 22104.67', '03-31 Maaş @Sena Yurt 22104.67', 'same'],
  ['03-31 Barista maaşı 22104.67', '03-31 Kasiyer ücreti @Sena Yurt 22104.67', null],
  ['03-31 Burcu maaş 22104.67', '03-31 Personel ücreti @Sena Yurt 22104.67', null],
  ['03-31 Hostes Ayten ücreti 22104.67', '03-31 Rehber personel maaşı @Ayten Koç 22104.67', 'perhaps'],
  ['03-07 Mazot 14820.5', '03-08 Motorin @Petrol Bayii 14820.5', 'perhaps'],
  ['03-07 Mazot 2000', '03-08 Motorin @Petrol Bayii 2000', null],
  ['03-15 Yağ ve filtre 6200', '03-16 Periyodik bakım @Oto Servis 6200', 'perhaps'],
  ['+03-25 Yemekhane et teslimi 57800', '+03-25 Dana kuşbaşı @Doğa Yemek 57800', 'perhaps'],
  ['+03-05 Danışma 3600', '+03-05 Görüşme 3600;+03-06 Görüşme 3600;+03-09 Görüşme 3600', null],
  ['03-31 Maaş @Mehmet Kaya 28075.5', '03-31 Mart maaşı @Mehmet Tan 28075.5', null],
  ['03-31 Yılmaz maaş 28075.5', '03-31 Aydın maaş 28075.5', null],
  ['03-05 Muhasebe ücreti 12000', '03-05 Dükkan kirası 12000', null],
  ['03-01 Dükkan kirası 20000', '03-01 Tabela 20000', null],
  ['03-05 Temizlik 2000', '03-05 Kırtasiye 2000', null],
  ['03-05 Nakliye 7500', '03-05 Taşıma @Hızlı Nakliyat 7500', 'perhaps'],
  ['03-05 Matbaa 20000', '03-05 Broşür @Renk Ofset 20000', 'perhaps'],
  ['+03-05 Ahmet kira 20000', '+03-05 Mehmet kira 20000', null],
  ['03-05 Su faturası 500', '03-05 Elektrik faturası 500', null],
  ['03-05 Telefon faturası 450', '03-05 İnternet faturası 450', null],
  ['03-31 Mart maaşı 28075.5', '03-28 Şubat maaşı 28075.5', null],
  ['03-15 Makine taksiti 7350.43', '03-01 Makine taksiti 7350.43', null],
  ['03-15 3. taksit 7350.43', '03-12 2. taksit 7350.43', null],
  [
    '+03-06 Sibel hanım kira @Sibel Kurt 17500',
    '+03-05 Çamlık Sok. daire kirası @Sibel Kurt 17500',
    'perhaps',
  ],
  ['+03-08 Kira geldi 17500', '+03-05 Çamlık Sok. daire kirası @Sibel Kurt 17500', 'perhaps'],
  ['+03-05 Ev kirası @Sibel Hanım 17500', '+03-05 Çamlık Sok. daire kirası @Sibel Kurt 17500', 'same'],
  ['+03-06 Moda kirası 17500', '+03-05 Çamlık Sok. daire kirası 17500', null],
  ['+03-06 Daire 3 kirası @Ali Kaya 17500', '+03-05 Daire 5 kirası @Ali Kaya 17500', null],
  ['+03-06 Kira @Ali Kaya 17500', '+03-05 Kira @Sibel Kurt 17500', null],
  ['+03-05 Üye aidatları 6400', '+03-05 Üye aidatı tahsilatı 6400', 'perhaps'],
  ['+03-06 Aidat 6400', '+03-05 Üye aidatları @Üyeler 6400', 'perhaps'],
  ['03-15 Site aidatı @Yıldız Sitesi 900', '03-15 Aidat (kiracı adına) @Yıldız Sitesi 900', 'same'],
  ['+03-06 Ali Kaya bağış 5000', '+03-05 Veli Tan bağışı 5000', null],
  ['+03-06 Kantin satışları 3850', '+03-05 Kantin satışı 3850', 'perhaps'],
  ['03-30 Maaş @Kemal Hoca 28075.5', '03-28 Antrenör ücreti @Antrenör Kemal Tuna 28075.5', 'same'],
  ['03-12 Muayenehane kirası @Nihat Sezer 39000', '03-02 Kira @Nihat Sezer 39000', 'perhaps'],
  ['03-23 Protez yapımı @İnci Lab 19400', '03-14 Protez yapımı @İnci Lab 19400', 'perhaps'],
  ['03-25 Elektrik @Gediz 2892.24', '03-11 Elektrik faturası @Gediz 2892.24', 'perhaps'],
  ['03-23 Protez @İnci Lab 19400', '03-07 Protez @İnci Lab 19400;03-14 Protez @İnci Lab 19400', null],
  ['+03-23 Dolgu @Cem Öz 12500', '+03-09 Dolgu @Selim Tuna 12500', null],
  ['+03-04 Daire 9 aidat 1900', '+03-03 1 nolu daire aidat 1900;+03-03 9 nolu daire aidat 1900', 'perhaps'],
  ['+03-04 Daire 9 aidat 1900', '+03-03 1 nolu daire aidat 1900;+03-03 2 nolu daire aidat 1900', null],
  [
    '+03-02 Nermin Hanım’ın aidatı 300',
    '+03-02 Üye aidatı @Can Er 300;+03-05 Üye aidatı @Nermin Şahin 300',
    'perhaps',
  ],
  ['+03-02 Ali’nin aidatı 300', '+03-02 Üye aidatı @Halil Aras 300', null],
  ['+03-07 15 numaranın aidatı 3500', '+03-07 Aidat @Daire 6 3500', null],
  ['+03-07 15 numara 3. ay aidatı 3500', '+03-07 Aidat @Daire 3 3500', null],
  ['+03-07 Ramazan bağışı 5000', '+03-07 Bağış @Nermin Şahin 5000', 'perhaps'],
  ['+03-07 Selim Işık bağışı 5000', '+03-07 Bağış @Nermin Şahin 5000', null],
  ['+03-07 B blok 5 aidatı 3500', '+03-07 Aidat @A Blok Daire 5 3500', null],
  ['03-07 Benzin 1000.5', '03-03 Yakıt 1000.5;03-06 Yakıt 1000.5;03-09 Yakıt 1000.5', null],
])('beside the typed “%s”, a list’s “%s” is %s', (typed, list, expected) => {
  // A list may have several rows, parted by ";". An entry is paired only once there: the typed
  // dues of Daire 2 take that flat's row and leave the equal 500 of Daire 1 alone.
  const [own, listed] = [[entryOf(typed)], list.split(';').map(entryOf)];
  // Only 'elle' counts as typed by hand. `findTyped` looks only at book entries that came the
  // other way than its rows, so a wrong source here would empty the result and let each null case
  // pass for nothing.
  const inBook = (rows: typeof own, source: 'elle' | 'dbs_excel') => rows.map((row) => ({ ...row, source }));
  // First the list comes to a book with the typed entry, then the typed entry to a book with the
  // list, and both must agree. Null expects [0, 0], so a pair in the wrong group fails as well as
  // a missing one.
  for (const { same, perhaps } of [
    findTyped(listed, inBook(own, 'elle'), new Set()),
    findTyped(own, inBook(listed, 'dbs_excel'), new Set(), true),
  ])
    expect([same.length, perhaps.length]).toEqual([
      Number(expected === 'same'),
      Number(expected === 'perhaps'),
    ]);
});

// Small sums of one day are asked about only if VAT backs them: 375 with 75 of VAT is, 375 without
// is not. A plain 300 needs a common word besides, so "Gazete" isn't "Ekmek". 47.5 is below the
// least sum of 100 lira, and a second tea of 150 three days later makes that sum a habit.
test.each([
  ['Yazar kasa rulosu 480', 'Termal rulo @Kasa Servis 480', 96, 1],
  ['Kırtasiye 375', 'A4 kağıt @Can Ofis 375', 75, 1],
  ['Kırtasiye 375', 'A4 kağıt @Can Ofis 375', 0, 0],
  ['Ekmek 300', 'Gazete 300', 3, 0],
  ['Ekmek 300', 'Ekmek @Köy Fırını 300', 3, 1],
  ['Su faturası 450', 'Telefon faturası 450', 90, 0],
  ['Çay 150', 'Çay @Ocak 150;03-17 Çay @Ocak 150', 15, 0],
  ['Köprü 47.5', 'HGS 47.5', 9.5, 0],
  ['Otopark 250', 'Yıkama 250', 50, 0],
  ['+03-14 Saç kesimi 450', '+03-14 Saç kesimi @Ali Tan 450', 45, 0],
])(
  '“%s”, typed for the day of a list’s “%s” with as much VAT (%d), is asked about: %i',
  (typed, list, vat, asked) => {
    // What has no day of its own is put on 03-14, the typed entry first and the list's rows after
    // it. All get the same VAT, since it is the agreement in VAT that is tried here.
    const [own, ...listed] = `${typed};${list}`
      .split(';')
      .map((told) => ({ ...entryOf(/^\+?03-/.test(told) ? told : `03-14 ${told}`), vatMinor: vat * 100 }));
    const stored = { ...own, source: 'elle' } as StoredEntry;
    expect(findTyped(listed, [stored], new Set()).perhaps).toHaveLength(asked);
  },
);

// The category is given because the typed text says nothing of a wage. Day and sum fit both rows,
// so only the name "Ayten" can choose between them.
test('of two equal wages, the one that names the typed employee is asked about', () => {
  const own = {
    ...entryOf('03-31 Hostes Ayten 22104.67'),
    expenseCategory: 'personel',
    source: 'elle',
  } as const;
  // The wrong wage stands first, so that taking the first row of an equal sum would fail.
  const listed = ['03-31 Şoför ücreti @Veli Can 22104.67', '03-31 Rehber ücreti @Ayten Er 22104.67'].map(
    entryOf,
  );
  expect(findTyped(listed, [own], new Set()).perhaps.map(({ row }) => row)).toEqual([listed[1]]);
});

// All typed bills have one chosen category, parcels and car wash included, so the category alone
// can't tell which of them make up a row of the list.
test('the kind of cost that was chosen and fuel typed receipt by receipt hide nothing from the list', () => {
  const bills = [
    '03-05 Kış lastiği 27600',
    '03-12 Mazot 6180.4',
    '03-19 Mazot 5940.25',
    '03-20 Oto yıkama 600',
    '03-07 Kargo 1153',
    '03-21 Kargo 1134',
  ];
  const typed = bills.map((told) => ({
    ...entryOf(told),
    expenseCategory: 'tasit',
    source: 'elle' as const,
  }));
  // The tyres agree in their sum, a day apart. The two fills make the month's fuel, 6180.4 +
  // 5940.25 = 12120.65, and the two parcels 1153 + 1134 = 2287.
  const listed = [
    '03-06 Set @Lastikçi Nuri 27600',
    '03-31 Mart ayı akaryakıt 12120.65',
    '03-31 Kargo @Yurt Kargo 2287',
  ].map(entryOf);
  // The order counts: single pairs come first, then the parts of each listed sum in the list's
  // order. The car wash of 600 belongs to no row and must not be drawn into a sum.
  expect(findTyped(listed, typed, new Set()).perhaps.map(({ stored }) => stored)).toEqual(
    typed.filter(({ description }) => description !== 'Oto yıkama'),
  );
});

// Four days apart, a round 15000 without a common party is "same" only because the typed rent has
// tax withheld. On one day the rent would be sure by itself, but the list's 3000 of tax isn't in
// the book, so it is only "perhaps": taking it as the same would lose that tax.
test.each([
  ['03-05', 3000_00, 0, 'same'],
  ['03-01', 0, 3000_00, 'perhaps'],
] as const)(
  'a rent typed for %s with %d withheld, beside its list’s with %d, is %s',
  (day, typed, listed, expected) => {
    const own = {
      ...entryOf(`${day} İşyeri kirası 15000`),
      withholdingMinor: typed,
      source: 'elle',
    } as const;
    const row = { ...entryOf('03-01 Kira @Nermin Soylu 15000'), withholdingMinor: listed };
    expect(findTyped([row], [own], new Set())[expected]).toHaveLength(1);
  },
);

// 10000 + 18075.5 is the listed 28075.5 in both cases. In the second one "Veli" tells his part
// from Ayten's wage, and then neither part is asked about, as a sum is taken whole or not at all.
test.each([
  ['Ayten kalan maaş 18075.5', 2],
  ['Veli maaş 18075.5', 0],
])('an advance of 10.000 and “%s” are a listed wage in %d parts', (rest, parts) => {
  const own = ['03-15 Ayten maaş avansı 10000', `03-31 ${rest}`].map(entryOf);
  const row = entryOf('03-31 Mart maaşı @Ayten Su 28075.5');
  const inBook = own.map((entry) => ({ ...entry, source: 'elle' as const }));
  // Each part makes a pair of its own with the same row, so one wage in two parts counts two.
  expect(findTyped([row], inBook, new Set()).perhaps).toHaveLength(parts);
});

// "Kargo" stands in the typed text and in the payer's name, but a common word proves a payer only
// where there is VAT, since flats that pay alike have none. 8500 is a round sum, so without VAT
// the next day's may be another.
test.each([
  [0, 0],
  [1700_00, 1],
])(
  'an income typed with a word of its payer’s name and %d of VAT is asked about %d times',
  (vatMinor, asked) => {
    const own = { ...entryOf('+03-25 Kargo firması taşıma 8500'), vatMinor, source: 'elle' } as const;
    const row = { ...entryOf('+03-26 Nakliye bedeli @Hızlı Kargo A.Ş. 8500'), vatMinor };
    expect(findTyped([row], [own], new Set()).perhaps).toHaveLength(asked);
  },
);

// With the roll at 350, three sums that don't come again agree (8400, 640 and 350). That is the
// fewest that prove the list has the typed bills, so all five are asked about. At 360 only two
// agree, and the whole rest is dropped, the matching pairs with it.
test.each([
  ['03-12 Termal rulo 350', 5],
  ['03-12 Termal rulo 360', 0],
])('a list with “%s” and three more sums of five typed bills asks about %i of them', (roll, asked) => {
  // The two equal sums of 500 are a habit beside the list's three. They pair only within three
  // days, 03-10 with 03-11 and 03-17 with 03-18, and prove nothing themselves.
  const typed = [
    '03-03 Mal alımı 8400',
    '03-05 Poşet 640',
    '03-14 Kasa rulosu 350',
    '03-10 Mal alımı 500',
    '03-17 Mal alımı 500',
  ].map((told) => ({ ...entryOf(told), source: 'elle' as const }));
  const listed = [
    '03-01 Gıda 8400',
    '03-03 Ambalaj 640',
    '03-11 Süt 500',
    '03-18 Süt 500',
    '03-25 Süt 500',
    roll,
  ].map(entryOf);
  expect(findTyped(listed, typed, new Set()).perhaps).toHaveLength(asked);
});

// Only the typed entry tells the withheld tax, so a "perhaps" is raised to "same" where its text
// names the list's payer, as "Belediye" does. 10000 for "Danışmanlık" names nobody and is a sum
// that two clients may pay, so it stays "perhaps"; a day later it is nothing.
test.each([
  ['+01-28 Pazaryeri satışları 84200', '+01-28 İnternet satışları @Pazaryeri müşterileri 84200', 'same'],
  ['+01-18 Belediye araç bakımı 60000', '+01-19 Taşıt bakım onarım @İlçe Belediyesi 60000', 'same'],
  ['+01-14 Danışmanlık 10000', '+01-14 Danışmanlık @Can Ltd. 10000', 'perhaps'],
  ['+01-14 Ak Ltd. danışmanlık 18400', '+01-14 Danışmanlık @Can Ltd. 18400', 'perhaps'],
  ['+01-14 Ak Ltd. danışmanlık 10000', '+01-15 Danışmanlık @Can Ltd. 10000', null],
])('“%s”, typed with its withheld tax, and the list’s “%s” without it are %s', (typed, listed, expected) => {
  // An income of a common sum such as 10000 is matched only with VAT, so both get a fifth: 2000 on
  // 10000.
  const [own, row] = [typed, listed]
    .map(entryOf)
    .map((entry) => ({ ...entry, vatMinor: entry.amountMinor / 5 }));
  const stored = { ...own, vatWithheldMinor: 840_00, source: 'elle' } as StoredEntry;
  const { same, perhaps } = findTyped([row as StoredEntry], [stored], new Set());
  expect(same.length ? 'same' : perhaps.length ? 'perhaps' : null).toBe(expected);
});

// The parts may be on either side: 7500 + 4250 are the typed 11750, and 7214.5 + 6980 + 7405.5 the
// listed 21600. That 1000 + 2000 make 3000 proves nothing, because round sums easily make one
// another and no word joins a curtain to parcels.
test.each([
  ['03-14 Yedek parça 11750', '03-14 Amortisör @Ege Yedek Parça 7500;03-14 Rotil @Ege Yedek Parça 4250', 1],
  ['03-31 Personel maaşları 56151', '03-31 Maaş @Ece Tan 28075.5;03-31 Maaş @Can Er 28075.5', 1],
  ['03-08 Ekmek 7214.5;03-18 Ekmek 6980;03-28 Ekmek 7405.5', '03-31 Aylık ekmek bedeli @Tan Fırın 21600', 3],
  ['+03-04 Haftalık hasılat 41200;+03-11 Haftalık hasılat 48350', '+03-25 Z raporları toplamı 89550', 2],
  ['03-14 Perde 3000', '03-10 Kargo @Hız 1000;03-20 Kargo @Hız 2000', 0],
  ['03-04 Ekmek 200;03-11 Ekmek 300', '03-31 Simit 500', 0],
])('of “%s” typed in other sums than the list’s “%s”, %i are asked about', (typed, list, asked) => {
  const own = typed.split(';').map((told) => ({ ...entryOf(told), source: 'elle' as const }));
  const { perhaps } = findTyped(list.split(';').map(entryOf), own, new Set());
  // One typed entry that two listed rows make up comes in two pairs, so the entries are counted,
  // not the pairs.
  expect(new Set(perhaps.map(({ stored }) => stored)).size).toBe(asked);
});

// On the next day a common sum like 60000 needs both a withheld tax and the payer's name. For
// typed rows the result stays a question: the step that raises a fuller entry to "same" is for
// lists only.
test('what a municipality withheld is asked about, too, when its list came first', () => {
  const [typed, listed] = ['+01-18 Belediye araç bakımı 60000', '+01-19 Bakım @İlçe Belediyesi 60000']
    .map(entryOf)
    .map((entry) => ({ ...entry, vatMinor: entry.amountMinor / 5 }));
  const row = { ...typed, vatWithheldMinor: 8400_00 } as StoredEntry;
  const stored = { ...listed, source: 'dbs_excel' } as StoredEntry;
  expect(findTyped([row], [stored], new Set(), true).perhaps).toHaveLength(1);
});

// A paper of February may be typed when it is paid in March, up to 20 days later: 03-03 is 7 days
// after 02-24, but 03-26 is 30. "Un parası" has a word of payment, where "Un alımı" may be flour
// bought again, and a rent comes again each month. The painter's payment shares no word with the
// roof.
test.each([
  ['03-03 Çatıcıya ödendi @Doğan Çatı 43800', '02-24 Çatı onarımı @Doğan Çatı Ltd. Şti. 43800', 1],
  ['03-03 Çatıcıya ödendi @Doğan Çatı 43800', '02-24 Çatı onarımı @Doğan Çatı Ltd. Şti. 36500+7300', 1],
  ['03-03 Çatıcıya ödendi @Doğan Çatı 43800', '02-24 Çatı onarımı 43800', 1],
  ['03-04 Hidroforcuya ödedik @Damla Pompa 28800', '02-23 Hidrofor değişimi 28800', 1],
  ['03-03 Boyacıya ödendi 43800', '02-24 Çatı onarımı 43800', 0],
  ['03-26 Çatıcıya ödendi @Doğan Çatı 43800', '02-24 Çatı onarımı @Doğan Çatı Ltd. Şti. 43800', 0],
  ['03-10 Un alımı @Değirmen 34120', '02-24 Un @Değirmen A.Ş. 34120', 0],
  ['03-10 Un parası @Değirmen 34120', '02-24 Un @Değirmen A.Ş. 34120', 1],
  ['03-03 Kira @Ali Kaya 27300', '02-24 Kira @Ali Kaya 27300', 0],
])('“%s”, typed in the month after “%s”, is asked about: %i', (typed, listed, asked) => {
  // "36500+7300" is the sum and its VAT, whose total is the 43800 that was paid. A line for an
  // income, with its leading "+", would be cut at the wrong place here.
  const [told = '', vat = 0] = listed.split('+');
  const row = { ...entryOf(told), vatMinor: Number(vat) * 100 };
  // What was paid is typed as one sum without VAT, so it meets the list's row by the total. That
  // holds only since 43800 is no round sum.
  const stored: StoredEntry = { ...entryOf(typed), source: 'elle' };
  expect(findTyped([row], [stored], new Set()).perhaps).toHaveLength(asked);
});
