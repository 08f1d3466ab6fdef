/*
 * Checks that tables with Turkish headings come to the right income and cost, and that no amount
 * counts twice where totals, parts, shares and balances stand side by side. Nearly all cases go
 * through sumsOf, which turns compact strings into a dated table, has readDrawn read it and gives
 * back sums in lira with the number of questions. The two tests that need a first column, dates or
 * VAT of their own call readDrawn themselves. Several strings of rows are shared and stand under
 * many headings, so changing one amount changes the expected sums of every case that uses it.
 */
import { expect, test } from 'vitest';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import type { BookEntryKind } from '../../entries.ts';
import { readDrawn } from '../testing/read-drawn.ts';

/** Income, costs and how many questions. */
function sumsOf(headings: string, rows: string, kind: BookEntryKind | null, bookType: BookType = 'isletme') {
  // Rows are parted by "|" and cells by ";", so neither sign can stand within a cell. The first
  // row gets 02.11.2026 and each later one the next day; the fixed "0" before the day gives real
  // dates for eight rows at most, as a ninth would become "010.11.2026".
  const list = [`Tarih;${headings}`, ...rows.split('|').map((row, at) => `0${at + 2}.11.2026;${row}`)];
  // A null kind leaves it to the list itself to tell its sides, while a given kind stands for what
  // its user has chosen.
  const { got, doubts } = readDrawn({ rows: list.map((row) => row.split(';')), kind, bookType });
  // Sums come in hundredths of a lira and are divided for easier reading. A list that could not be
  // read gives 0 and 0 here, just as one without money does, so an expected zero alone does not
  // prove that it was read.
  return [(got?.income ?? 0) / 100, (got?.cost ?? 0) / 100, doubts.length];
}

/**
 * Dots part thousands and commas decimals. The first column comes to 27.280,50 and the second to
 * 10.200: a case that expects 27_280.5 takes the second for a part of the first, and one that
 * expects 37_480.5 adds both. No figure shows which is right, so here the headings decide.
 */
const PARTED = '9.120,00;3.200,00|8.750,00;2.900,00|9.410,50;4.100,00';
/**
 * The first amount is the sum of the other two in each row, as 5.400,75 = 2.100,50 + 3.300,25, so
 * adding up all three would double the day.
 */
const MADE = '5.400,75;2.100,50;3.300,25|6.348,75;2.477,50;3.871,25|7.296,75;2.854,50;4.442,25';
/**
 * The third amount is made twice over, by the goods before it and by the ways of payment behind
 * it: 2.820 + 2.500 = 5.320 = 3.670 + 1.650. Only the 11.050 of that column may count. The zero in
 * the last row must not break the sum.
 */
const SHOPS = '2.820;2.500;5.320;3.670;1.650|2.290;2.150;4.440;840;3.600|1.290;0;1.290;840;450';
/**
 * Each row is opening till, sales, costs and closing till: 500 + 2.100,50 - 300 = 2.300,50. The
 * second day opens with 500 again and not with 2.300,50, so the sum holds within a row but not
 * from one row to the next.
 */
const TILL = '500,00;2.100,50;300,00;2.300,50|500,00;2.477,50;431,00;2.546,50';
/**
 * A whole, what goes off it and what is left: 3.300,25 - 300 = 3.000,25. The wholes come to
 * 7.171,50 and what goes off them to 731; whether that 731 is a cost or merely a payment depends
 * on the headings.
 */
const FEES = 'Ayşe Y.;3.300,25;300,00;3.000,25|Hakan E.;3.871,25;431,00;3.440,25';

// Each case gives headings, rows, income, cost and the number of questions. Amounts that stay out
// of both sums matter as much as those within: of "Satış;İndirim;Net satış;Gider" only 800 + 700
// and 40 + 41 count, while a flat sold for 4.000.000 brings its seller no more than the commission
// of 80.000.
test.each([
  ['Toplam Satış;Kartlı Satış', PARTED, 27_280.5, 0, 0],
  ['Z Toplamı;Sigara Satışı', PARTED, 27_280.5, 0, 0],
  ['Ciro;POS Cirosu', PARTED, 27_280.5, 0, 0],
  ['Ciro;Faturalı', PARTED, 27_280.5, 0, 0],
  ['Satış;İndirim;Net satış;Gider', '900;100;800;40|750;50;700;41', 1500, 81, 0],
  // "Satış" may be cash alone.
  ['Satış;Veresiye Satış', PARTED, 27_280.5, 0, 1],
  ['Ciro;Paket Servis;Masa', MADE, 19_046.25, 0, 0],
  ['Ciro;Lastik;İşçilik', MADE, 19_046.25, 0, 0],
  ['Aksesuar;Tamir;Ciro;Nakit;Kart', SHOPS, 11_050, 0, 0],
  ['Ekmek;Pasta;Günlük Ciro;Nakit;Kart', SHOPS, 11_050, 0, 0],
  [
    'Müşteri;Ödenen Tutar;İşlem Ücreti;Aktarılacak Tutar',
    'Ayşe;2.784;83,49;2.700,51|Can;1.860;55,86;1.804,14',
    4644,
    139.35,
    0,
  ],
  ['Alıcı;Tahsil Edilen;Hizmet Bedeli;Aktarılan', 'Ayşe;130;35;95|Can;890;35;855', 1020, 70, 0],
  [
    'Damacana Adet;Damacana Tutar;Koli Adet;Koli Tutar;Günlük Toplam',
    '40;4.400;10;900;5.300|33;3.630;11;990;4.620|42;4.620;10;900;5.520',
    15_440,
    0,
    0,
  ],
  ['Satış;Komisyon;Hakediş', '6.000;;6.000|7.500;;7.500', 13_500, 0, 0],
  ['Kazanç;Bonus;Toplam', '2.200;100;2.300|1.800;50;1.850|1.500;0;1.500', 5650, 0, 0],
  ['Kazanç;Prim;Toplam', '2.200;100;2.300|1.800;50;1.850|1.500;0;1.500', 5650, 0, 0],
  ['Günlük Ciro;Ekmek;Pasta', '5.320;2.820;2.500|4.440;2.290;2.150', 9760, 0, 0],
  ['Toplam Satış (KDV dahil);Kartlı Satış', PARTED, 27_280.5, 0, 1],
  ['Z No;Toplam Satış;Kartlı Satış', '301;11.000;3.200|302;8.800;2.900', 19_800, 0, 0],
  ['Toplam Satış;Kartlı Satış', '11.000;3.200', 11_000, 0, 0],
  [
    'Ciro;Yevmiye;Paket;Toplam Gider',
    '8.794,27;106,40;132,30;238,70|6.008,55;287,57;50;337,57',
    14_802.82,
    576.27,
    0,
  ],
  ['Satış;Hizmet Geliri', PARTED, 37_480.5, 0, 0],
  // Nothing is sold beside all that was earned.
  ['Toplam Gelir;İlaç ve Mama;Kira', '9.120;1.200;800|8.750;900;800', 17_870, 3700, 1],
  ['Aylık Gelir;Laboratuvar;Kira', '9.120;1.200;800', 9120, 2000, 1],
  ['Ciro;Kira Geliri', PARTED, 37_480.5, 0, 0],
  ['Satış Tutarı;Hizmet Bedeli;Restorana Ödenecek', '1.000;300;700|1.250;350;900', 2250, 650, 0],
  ['Satış;Gider', '3.300,25;300|3 gün kapalı;|29 Ekim;|1.500 nakit;431|4.442,25;562', 9242.5, 1293, 0],
  ['Kasa Açılış;Satış;Gider;Kasa Kapanış', TILL, 4578, 731, 0],
  ['Açılış Kasası;Nakit Satış;Gider;Kapanış Kasası', TILL, 4578, 731, 0],
  ['Kasa Başı;Satış;Gider;Kasa Sonu', TILL, 4578, 731, 0],
  [
    'Açılış;Sabah;Gece;Mal Alışı;Kapanış',
    '500;4.283,71;1.397,01;;6.180,72|500;4.267,24;5.682,45;608,14;9.841,55',
    15_630.41,
    608.14,
    0,
  ],
  ['Günlük Ciro;2. Vardiya', PARTED, 27_280.5, 0, 1],
  ['Paket;Masa', '6.782,56;5.310,29|Tatil;|7.591;2.180', 21_863.85, 0, 0],
  [
    'Hasılat;Dondurma;Kırtasiye;Net',
    '5.238,45;3.700,79;1.537,66;5.238,45|11.543,44;6.439,21;5.104,23;11.543,44',
    16_781.89,
    0,
    0,
  ],
  ['Nakit;Kredi Kartı;İndirim;Toplam Ciro', '2.140;6.815;95;8.955|2.310;7.112;120;9.422', 18_377, 0, 0],
  [
    'Toplam Hasılat;Masa;Elektrik;Net',
    '7.195,45;397;283,43;6.912,02|7.787,06;2.061;341,46;7.445,60',
    14_982.51,
    624.89,
    0,
  ],
  ['Hasılat;Gider;Tutar', '4.120,50;Süt;640|3.980,25;Kira;22.000|5.120;;', 13_220.75, 22_640, 0],
  // On most days one of them is nothing.
  [
    'Ciro;Mazot;Yemek;Toplam Gider;Net',
    '1500;120;0;120;1380|2300;0;450;450;1850|1720;90;0;90;1630|1980;300;0;300;1680',
    7500,
    960,
    0,
  ],
  ['Yemek KDV %10 dahil;İçki KDV %20 dahil;Toplam', '1100;120;1220|2200;240;2440', 3300, 0, 0],
  ['Gelir;Mazot;Toplam Gider', '900;120;120|800;0;450', 1700, 120, 1],
  // Cars, jars and instalments are no money, under any heading.
  ['Araç;Saatlik;Abone;Toplam', '12;3.700;;3.700|31;2.450;1.200;3.650|18;4.100;;4.100', 11_450, 0, 0],
  ['Kavanoz;Bal Satışı;Kargo Ücreti', '34;3.840,00;|10;1.440,00;90,00|20;2.300,00;', 7580, 90, 0],
  ['Misafir;Oda Fiyatı;Site Komisyonu', 'Ali;4.000;600|Ece;5.000;750', 9000, 1350, 0],
  ['Taşınmaz;Satış Fiyatı;Komisyon Tutarı', 'Ev;4.000.000;80.000|Arsa;5.000.000;90.000', 170_000, 0, 0],
  ['Taksit;Tutar;Komisyon;Net', '1;400;12;388|3;500;15;485', 900, 27, 0],
  ['Nakit;Kart;Toplam', '100,50;200;300,50|300;50,25;350,25|400;20;420|500;60,75;', 1631.5, 0, 0],
])('what a day brought counts once: %s', (headings, rows, income, cost, questions) => {
  // Every list here is said to be of sales, and still its columns of costs must come out as costs
  // and not be added to the income.
  expect(sumsOf(headings, rows, 'emtia_satis')).toEqual([income, cost, questions]);
});

// The mirror of the sales above. "Ayrı" in a heading makes the purchases on credit an amount of
// their own, so both columns add up to 37.480,50 and nothing is asked. What was paid of an invoice
// is no further cost: 300 and 431 stay out of the 7.171,50.
test.each([
  ['Toplam Alış;Sigara Alışı', PARTED, 27_280.5, 0],
  ['Toplam Gider;Kartla Ödenen', PARTED, 27_280.5, 0],
  ['Alış;Veresiye Alış', PARTED, 27_280.5, 1],
  ['Alış;Ayrı Veresiye Alış', PARTED, 37_480.5, 0],
  ['Toptancı;Fatura Tutarı;Ödenen;Kalan', FEES, 7171.5, 0],
])('what was bought counts once, and whatever its user has chosen: %s', (headings, rows, cost, questions) => {
  // Income must be exactly zero, so a total or a payment that slips to the other side fails here
  // as well.
  expect(sumsOf(headings, rows, 'emtia_alis')).toEqual([0, cost, questions]);
});

// Both headings must give the same sums. The bare "Laboratuvar" does not say that it is a cost, so
// that reading comes with one question.
test.each([
  ['Lab gideri', 0],
  ['Laboratuvar', 1],
])('what a laboratory costs is none of what a patient has paid: %s', (heading, questions) => {
  // The tested heading becomes the third of four, which puts it above the 300 and 431 of FEES, and
  // "Kalan" above what is left.
  const headings = `Hasta;Ücret;${heading};Kalan`;
  // The fee counts in full, 7.171,50, with 731 as cost; taking what is left as the income would
  // give 6.440,50 instead.
  expect(sumsOf(headings, FEES, 'gelir', 'serbest_meslek')).toEqual([7171.5, 731, questions]);
});

// The same amounts mean different things under these two headings. An assistant's share is a cost
// of 1.600 against fees of 8.000, whereas under "Tahsil Edilen" the 1.600 is all that has been
// paid so far, and so all of the income.
test.each([
  ['Asistan;Bana kalan', 8000, 1600],
  ['Tahsil Edilen;Kalan', 1600, 0],
])('a fifth of a patient’s fee is no withheld tax: %s', (headings, income, cost) => {
  // 1.000 of 5.000 and 600 of 3.000 are both exactly 20 %, the share at which an amount could be
  // mistaken for withheld tax.
  const rows = 'Ayşe;5.000;1.000;4.000|Can;3.000;600;2.400';
  const sums = sumsOf(`Hasta;Ücret;${headings}`, rows, 'gelir', 'serbest_meslek');
  // The number of questions is left out, so these cases say nothing about whether the user is
  // asked.
  expect(sums.slice(0, 2)).toEqual([income, cost]);
});

// Gross, tax and net of the shop are one rent, and the last column is another. The flat's rent has
// to be added although its heading closely resembles those of the shop.
test.each([
  'Dükkan kira geliri (brüt);Stopaj;Net;Daire 5 kira geliri',
  'Brüt kira;Stopaj;Net kira;Daire kirası',
])('a flat’s rent counts beside the gross one of a shop: %s', (headings) => {
  // 25.000 - 5.000 = 20.000, so the first three amounts prove each other, and 14.500 belongs to
  // none of them.
  const row = '25.000,00;5.000,00;20.000,00;14.500,00';
  // Two days of 25.000 + 14.500 make 79.000. The tax is no cost, and two rows that differ in
  // nothing but their date must both count.
  expect(sumsOf(headings, `${row}|${row}`, 'gelir')).toEqual([79_000, 0, 0]);
});

// Each case brings its own kind, with null where the list has to speak for itself. Some come in
// pairs with the same amounts: 3.630,28 and 4.258,38 count as 3.300,25 and 3.871,25 where the
// heading says that 10 % VAT is in them, but in full under "Gelen Havale". A failed payment
// ("Başarısız") brings nothing, so its 1.280 stays out of the 1.090,50.
test.each([
  ['Gelen (KDV %10 dahil);Giden', '3.630,28;300|4.258,38;431', null, 7171.5, 731],
  ['Tür;Tutar', 'Nakit satış;4.120,50|Süt;-640|Kira;-22.000', null, 4120.5, 22_640],
  [
    'İşlem No;İşlem Tutarı;Komisyon;Net Tutar;Durum',
    '1;640;19,14;620,86;Başarılı|2;450,50;13,47;437,03;Başarılı|3;1.280;0;0;Başarısız',
    'emtia_satis',
    1090.5,
    32.61,
  ],
  [
    'Sipariş No;Sipariş Tutarı;Komisyon (KDV dahil);Ödenecek',
    '1;380;57;323|2;250;37,50;212,50',
    'emtia_satis',
    630,
    94.5,
  ],
  [
    'Yedek Parça;İşçilik;Kira gideri;Yakıt gideri',
    '1.631;1.045;402;343|4.120;6.474;;170',
    'emtia_satis',
    13_270,
    915,
  ],
  ['Satış;KDV;Toplam;Komisyon %8', '1500;300;1800;120|2300;460;2760;184', 'gelir', 3800, 304],
  ['Satış;Komisyon %8;Reklam;Mazot', '1500;120;50;|2300;184;;30', 'gelir', 3800, 384],
  ['Müşteri;Satış;Ödenen', 'Ali;1500;500|Can;2300;900', 'emtia_satis', 3800, 0],
  // Of two prices the lower one was to be paid.
  ['Ürün;Satış fiyatı;İndirimli', 'Masa;1600;1500|Dolap;2300;2300', null, 3800, 0],
  ['Ürün;Fiyat;İndirimli fiyat', 'Masa;1600;1500|Dolap;2300;', 'gelir', 3800, 0],
  ['Ürün;Geliş fiyatı;Tutar', 'Masa;900;1500|Dolap;1800;2300', null, 3800, 2700],
  ['Ürün;Toptan fiyat;Satış', 'Masa;900;1500|Dolap;1800;2300', null, 3800, 2700],
  ['Ürün;Alış fiyatı;Tutar', 'Masa;750;1500|Dolap;2300;2300', 'emtia_alis', 0, 3800],
  ['Satış;KDV;Komisyon;Komisyon KDV', '1200;200;120;24|2400;400;240;48', null, 3000, 360],
  ['Satış;Komisyon matrahı;Komisyon;Net', '1500;1400;140;1360|2300;2300;230;2070', null, 3800, 370],
  ['Ürün;Etiket;Satış;Kargo', 'Masa;1600;1500;50|Dolap;2500;2300;', null, 3800, 50],
  ['Ürün;Fiyat;İndirim %;Net', 'Masa;2000;25;1500|Dolap;2300;0;2300', 'gelir', 3800, 0],
  ['Satış;Ödenen', '1500;500|2300;2300', 'emtia_satis', 3800, 0],
  ['Ürün;Satış;Ödenen;Kalan', 'Masa;1500;500;1000|Dolap;2300;2300;0', 'emtia_satis', 3800, 0],
  [
    'Ad Soyad;Brüt;Kesintiler;Net',
    'Ali;45000;8407,25;36592,75|Can;62500;13315,87;49184,13',
    'gider',
    0,
    107_500,
  ],
  [
    'Ad Soyad;Net;Yol;Yemek;Toplam',
    'Ali;28075;1500;2500;32075|Can;36592;1500;2500;40592',
    'gider',
    0,
    72_667,
  ],
  ['Firma;Brüt;Kesinti;Net', 'Ada;1500;220;1280|Bora;2300;300;2000', 'emtia_alis', 0, 3800],
  ['Gider;Nakit', '1500;500|2300;2300', 'gider', 0, 3800],
  ['Gelen Havale;Giden Havale', '3.630,28;300|4.258,38;431', 'gelir', 7888.66, 731],
  ['Gündüz;Akşam', '1.285,45;260|818,15;4.236,86', 'emtia_satis', 6600.46, 0],
  ['Oda;Giriş;Çıkış;Ücret;Temizlik gideri', '101;01.11;02.11;900;80|103;02.11;04.11;750;', 'gelir', 1650, 80],
  ['Hasta;Muayene;SGK', 'Ali;900;600|Ece;750;|Can;700;', 'gelir', 2950, 0],
  ['Hasta;Muayene;SGK;Fark', 'Ali;900;600;300|Ece;750;500;250', 'gelir', 1650, 0],
  ['İşlem;Ücret;Ürün satışı', 'Kesim;900;200|Boya;500;50', 'gelir', 1650, 0],
  ['Müşteri;Sayfa;Ücret;Vergi', 'Ada;26;900;0|Can;9;750;0', 'gelir', 1650, 0],
  ['Araç;Günlük kira;Gün;Toplam', 'Ford;300;3;900|Fiat;375;2;750', 'gelir', 1650, 0],
  ['Kahvaltı;Öğle;Akşam;Malzeme alımı', '200;300;400;|50;300;400;80|50;50;50;', 'gelir', 1800, 80],
  ['Gelen havale;Giden havale;Bakiye', '900;80;1020|750;;1770|50;70;1750', null, 1700, 150],
  ['Gün Toplamı;1. Vardiya;Masraflar', '900;400;80|750;;', 'gelir', 1650, 80],
  ['Tekel;Toplam;Gider', '400;900;80|300;750;', 'gelir', 1650, 80],
  ['İş;Aldığım;Verilen;Kazanç', 'Fren;900;80;820', 'gelir', 900, 80],
  ['Müşteri;Verilen;Alınan;Kalan', 'Ali;700;500;200', null, 700, 0],
  ['Sporcu;Aylık ücret;Ödediği', 'Ali;500;500|Ece;500;500|Can;500;0', 'gelir', 1500, 0],
  ['Borç;İş;Ücret;Ödediği', '300;Boya;900;600|500;Fren;800;300|0;Fren;700;700', 'gelir', 2400, 0],
  ['Demet;Fiyat;Tutar;Rüsum;Toplam', '20;15;300;24;324|10;18;180;14,40;194,40', 'gider', 0, 518.4],
  ['Öğrenci;Fiyat;Yol parası;Maliyet', 'Can;5800;235;90|Ece;2000;;60|Ali;700;30;20', null, 8500, 435],
  ['Toplam satış;Toplam gider;Ekmek parası', '6700;;|2400;320;240|1600;;300', null, 10_700, 860],
  ['Giren;Çıkan;Kasa', ';200;3100|;100;3000', null, 0, 300],
  ['Açıklama;Giren;Çıkan;Kasa', 'Satış;600;;3100|Satış;3900;;7000', null, 4500, 0],
  ['Nakit Satış;Alınan Mal', '2590;2245|3715;2650', null, 6305, 4895],
  ['Salon;Gel-Al;Telefon;Gider', '2530;820;1190;400|2700;750;1100;380', null, 9090, 780],
  ['Ekmek Satışı;Simit;Un Parası', '3760;3240;3100|3900;3100;', null, 14_000, 3100],
  // A card's own statement and that of a marketplace.
  [
    'Açıklama;Borç;Alacak',
    'YILDIZ ELEKTRİK;6724;|KABLO DÜNYASI;3338;|ÖDEMENİZ İÇİN TEŞEKKÜR EDERİZ;;12000',
    null,
    0,
    10_062,
  ],
  [
    'İşlem Tipi;Sipariş/Fatura No;Borç;Alacak;Bakiye',
    'Satış;5550051;0;531,90;531,90|Komisyon;5550051;95,74;0;436,16|Satış;5550073;0;1000;1436,16',
    null,
    1531.9,
    95.74,
  ],
  // What one of them costs is in the total.
  ['Misafir;Gecelik;Toplam Ücret', 'Ali;2000;4000|Ece;2500;5000', 'gelir', 9000, 0],
  ['Müşteri;Teneke;Fiyatı;Tutarı', 'Ali;10;4000;40000|Ece;8;4000;32000', 'gelir', 72_000, 0],
  // The only money is the amount.
  ['Kimden;Kg;Ödenen', 'A. Dal;310;3410|V. Sel;95;1045', 'gider', 0, 4455],
  ['Satıcı;Nakit Ödenen;Kartla Ödenen', 'Ada;500;|Ege;;250', 'gider', 0, 750],
  // Each balance is the one before, with what came and without what went, whatever it is called.
  [
    'Açıklama;Para girişi;Para çıkışı;Mevcut',
    'satış;2400;300;3100|satış;2100;200;5000|satış;3000;0;8000|satış;1500;900;8600',
    null,
    9000,
    1400,
  ],
  [
    'Kasa Devri;Nakit Satış;Ödenen;Bankaya Yatan;Kasa Kalanı;Not',
    '1000;2400;300;1000;2100;su|2100;2100;200;0;4000;çay|4000;3000;400;3000;3600;mal',
    null,
    7500,
    900,
  ],
  ['Kazanç;Harcama;Biriken', '2400;300;2100|2100;200;4000|3000;400;6600', null, 7500, 900],
  // Partners part what is left.
  [
    'Hasılat;Masraf;Kalan;Ahmet;Mehmet',
    '2400;300;2100;1050;1050|2100;200;1900;950;950|3000;400;2600;1300;1300',
    null,
    7500,
    900,
  ],
  [
    'Satış;Borca Verilen;Borç Ödeyen;Masraf;Kasa',
    '2400;400;0;300;1700|2100;100;300;200;2100|3000;0;200;400;2800',
    null,
    7500,
    900,
  ],
  [
    'Yapılan İş;İşçilik;Malzeme;Bana Kalan',
    'a;3000;;3000|b;2500;500;2000|c;4000;1000;3000',
    null,
    9500,
    1500,
  ],
  // He works there as Ali does.
  [
    'Ciro;Ali;Veli;Mal;Net',
    '19400;1200;1100;5300;11800|18750;1200;1100;4000;12450|17900;1200;0;4800;11900',
    null,
    56_050,
    19_900,
  ],
  ['Yazarkasa Toplamı;Nakit;Kart;Kasa Farkı', '2400;1400;1000;0|2100;1090;1000;-10', 'gelir', 4500, 0],
  ['Nakit;Kart;Kart Komisyonu;Net Gelir', '1400;1000;20;2380|1100;900;18;1982', null, 4400, 38],
] as const)('each amount counts on its side: %s', (headings, rows, kind, income, cost) => {
  // Only the sums are compared, so a change that asks more or fewer questions does not show here.
  // The table is "as const", which keeps each kind a literal that fits the type sumsOf takes.
  expect(sumsOf(headings, rows, kind).slice(0, 2)).toEqual([income, cost]);
});

// Nearly every case is built to come to 1.650, mostly from 900 + 750, so that the headings and the
// order of columns change while the sums stay. Some are proven within a row, as 900 - 80 = 820.
// Others need the row before: under "Nakit;Kapanış" the closing goes from 1.500 to 1.550 to 2.550,
// by just the 50 and the 1.000 of cash, which makes it a balance and no income.
test.each([
  // A price is what was paid of it and the rest.
  [
    'Müşteri;Paket fiyatı;Kapora;Teslimde alınan;Albüm masrafı',
    'Ece;900;200;700;80|Can;750;50;700;',
    1650,
    80,
  ],
  ['Müşteri;Anlaşılan;Avans;Sonra alınan;Malzeme', 'Ece;900;200;700;80|Can;750;50;700;', 1650, 80],
  ['Müşteri;Sözleşme bedeli;Ödenen;Borcu;Masraf', 'Ece;900;200;700;80|Can;750;50;700;', 1650, 80],
  // A day's takings are their parts, or its costs and what these left.
  ['Sabah;Akşam;Gelir;Gider', '200;700;900;80|50;700;750;', 1650, 80],
  ['Nakit;Kart;Satılan;Gider', '200;700;900;80|50;700;750;', 1650, 80],
  ['Öğle;Akşam;Bugünkü satış', '200;700;900|50;700;750', 1650, 0],
  ['Toplam;Kart çeken;Kasada kalan', '900;200;700|750;50;700', 1650, 0],
  ['Toplam;SGK;Hasta', '900;200;700|750;50;700', 1650, 0],
  ['Kasa Devir;Peşin Satış;Gider;Banka;Kasada Kalan', '90;900;80;300;610|610;750;;;1360', 1650, 80],
  ['Kasa Başı;Ciro;Kart;Gider;Kasa Sonu', '90;900;300;80;910|910;750;750;;1660', 1650, 80],
  ['Önceki Kasa;Nakit;Harcama;Patron Aldı;Akşam Kasa', '90;900;80;300;610|610;750;;;1360', 1650, 80],
  ['Nakit;Kart;Masraf;Kasa', '600;200;80;1500|50;700;;1550|100;;40;1610', 1650, 120],
  ['Aldığım;Malzemeye giden;Bana kalan', '900;80;820|750;;750', 1650, 80],
  ['Mekan;Ücret;Yol;Elime geçen', 'Bar;900;80;820|Otel;750;;750', 1650, 80],
  ['Nakit;Kart;İade;Ciro;Gider', '200;800;100;900;80|50;700;;750;', 1650, 80],
  ['Müşteri;Ürün fiyatı;Kargo ücreti;Toplam', 'Ece;820;80;900|Can;750;;750', 1650, 0],
  ['Günlük satış;Veresiye verilen;Veresiye gelen;Gider', '900;50;30;80|750;;20;', 1650, 80],
  ['Dükkan;İnternet;Gider', '200;700;80|50;700;', 1650, 80],
  ['Müşteri;Tutar;Taşeron;Kâr', 'Ece;900;80;820|Can;750;;750', 1650, 80],
  ['Müşteri;Ücret;Ustaya verilen;Kalan', 'Ece;900;80;820|Can;750;;750', 1650, 80],
  ['Müşteri;Toplam;Ödediğim;Bana kalan', 'Ece;900;80;820|Can;750;;750', 1650, 80],
  ['Nakit;Kredi kartı;Toptan', '200;700;|50;600;100', 1650, 0],
  ['Oda;Ücret;Gider', '101;900;80|103;750;', 1650, 80],
  ['Paket;Kazanç;Benzin', '20;900;80|15;750;', 1650, 80],
  ['Perakende;Toptan;Gider', '200;700;80|50;700;', 1650, 80],
  ['Nakit;Kapanış', '600;1500|50;1550|1000;2550', 1650, 0],
  ['Devir;Nakit;Eve', '90;900;80|910;50;|960;700;200', 1650, 0],
  ['Nakit;Kart;Toplam;Gider;Bankaya', '200;700;900;80;150|50;700;750;;', 1650, 80],
  ['Paket;Kazanç;Benzin;Yemek;Net', '23;900;50;30;820|19;750;;;750', 1650, 80],
  ['Nakit;IBAN;Gider', '200;700;80|50;700;', 1650, 80],
  ['Hal;Buz;Satış;Kasada', '80;20;900;800|;30;750;720', 1650, 130],
  ['Navlun;Mazot;Komisyoncu;Net', '900;80;20;800|750;70;;680', 1650, 170],
  ['Dükkan;Paket;Toplam;Ödemeler;Kalan', '200;700;900;80;820|50;700;750;;750', 1650, 80],
  ['12 kg;2 kg;Sanayi;Toplam;Mazot', '700;50;150;900;80|600;;150;750;', 1650, 80],
  ['12 kg;2 kg;Sanayi;Mazot;Kalan', '700;50;150;80;820|600;;150;;750', 1650, 80],
  ['12 kg;2 kg;Gider', '800;100;80|600;150;', 1650, 80],
  ['Kurs Geliri;Kitap Geliri;Genel', '200;700;900|50;700;750', 1650, 0],
  ['Çerçeve Satışı;Cam Satışı;Kurum Geliri;Hasta Geliri', '200;700;100;800|50;700;150;600', 1650, 0],
])(
  'what a column is, the sums of its rows tell, whatever it is called: %s',
  (headings, rows, income, cost) => {
    // The kind is "gelir" throughout, so a cost is found against what the user has said of the
    // list.
    expect(sumsOf(headings, rows, 'gelir').slice(0, 2)).toEqual([income, cost]);
  },
);

test('a table of months is read as its figures prove it, too', () => {
  // Cards, 12.000 and 13.000, are part of the sales beside them, and the rent is a cost of each
  // month. The first column holds months instead of days, which is why sumsOf, with its dates,
  // cannot build this table.
  const rows = [
    'Ay;Toplam Satış;Kartlı Satış;Kira',
    'Ekim 2026;44.000;12.000;4.500',
    'Kasım 2026;41.800;13.000;4.500',
  ];
  const { got } = readDrawn({
    rows: rows.map((row) => row.split(';')),
    kind: 'emtia_satis',
    bookType: 'isletme',
  });
  // In hundredths of a lira: 44.000 + 41.800 = 85.800 of sales and twice 4.500 of rent. The last
  // two digits are set apart to show them.
  expect(got).toEqual({ income: 85_800_00, cost: 9_000_00, vat: 0 });
});

// An empty cell and a written zero must be read alike.
test.each(['', '0,00'])('a patient’s second payment is income though his fee stands there as “%s”', (fee) => {
  // Ayşe comes twice: she pays 3.000 of her 6.000, and later the other 3.000 in a row without a
  // fee. There fee less payment is not what is left, so this one row breaks the sum that holds in
  // the other three.
  const rows = `Ayşe;6.000;3.000;3.000|Hakan;45.000;15.000;30.000|Can;2.500;2.500;0|Ayşe;${fee};3.000;0`;
  // Income is what was paid, 3.000 + 15.000 + 2.500 + 3.000 = 23.500, and not the fees of 53.500.
  expect(sumsOf('Hasta;Tedavi Tutarı;Ödenen;Kalan', rows, 'gelir', 'serbest_meslek')).toEqual([23_500, 0, 0]);
});

/**
 * No amount here is made of the others, so only the headings can tell that the third column, 5.650
 * in all, was spent. Its second row is empty and has to count as zero.
 */
const BY_WAYS = '3.110,50;4.310,25;2.150|2.910;3.810,75;|4.010,25;5.110;3.500';
/**
 * Price and cost of each job without a column for what is left, so nothing in a row proves which
 * is which.
 */
const JOBS = 'Fren;3.300;1.400|Debriyaj;11.650,50;6.150,50|Bakım;2.730;980';
/**
 * The third amount is the sum of the first two, 2.120,50 + 4.000 = 6.120,50, and the fourth stands
 * outside of it. That one may be zero for a day.
 */
const TOTALLED = '2.120,50;4.000;6.120,50;1.250|1.870,25;4.100;5.970,25;0|2.410;5.000;7.410;880,75';
/**
 * The first amount is parted into the other two: 6.000 = 2.400 + 3.600. The share of 2.400 is a
 * cost, and the rest is no second income.
 */
const SHARED = '6.000;2.400;3.600|5.450,50;2.180,20;3.270,30|7.200;2.880;4.320';
/**
 * 14.250 - 2.137,50 + 320 = 12.432,50. The tip is earned on top, so the income is the gross
 * amounts and the tips together, 27.960,50.
 */
const TIPPED = '14.250;2.137,50;320;12.432,50|13.180,50;1.977,08;210;11.413,42';
/**
 * As in TOTALLED a total, its two parts and a cost, but the total comes first: 11.500 = 3.000 +
 * 8.500. A part may be zero, which makes the other equal to the whole.
 */
const COLLECTED = '11.500;3.000;8.500;1.500|12.500,50;8.500,50;4.000;0|9.900;0;9.900;2.200';
/**
 * Of 450 only 382,50 arrived, and 59,90 for shipping leaves 322,60. The 67,50 that never arrived
 * has no column of its own and still counts as cost: 67,50 + 44,98 + twice 59,90 = 232,28.
 */
const SOLD = 'Kolye;450;382,50;59,90;322,60|Küpe;299,90;254,92;59,90;195,02';
/**
 * 9.000 - 270 = 8.730 holds without the 500 for cleaning. That fee therefore enters neither sum,
 * and the case expects a question instead.
 */
const LET = 'John;9.000;270;500;8.730|Ana;6.400,50;192,02;500;6.208,48';

// The same rows return under other headings to show when a question is due: "Nakit;Kart;Giden"
// needs none, while "Gündüz;Gece;Yakıt" has the same sums and asks once. A budget is no income
// even where its row adds up, 5.000 - 1.200 = 3.800.
test.each([
  ['Nakit;Kart;Giden', BY_WAYS, 23_261.75, 5650, 0],
  ['Nakit;POS;Ödenen', BY_WAYS, 23_261.75, 5650, 0],
  ['Sigara;Kırtasiye;Harcanan', BY_WAYS, 23_261.75, 5650, 1],
  ['Bütçe;Harcanan;Kalan', '5.000;1.200;3.800|3.000;2.500;500', 0, 3700, 1],
  ['Nakit;Kart;Bugün Harcanan', BY_WAYS, 23_261.75, 5650, 0],
  ['Salon;Çay', '1.500;200|1.300;260', 3260, 0, 0],
  ['Gündüz;Gece;Yakıt', BY_WAYS, 23_261.75, 5650, 1],
  ['Ahmet;Murat;Masraf', BY_WAYS, 23_261.75, 5650, 1],
  ['Yapılan iş;Müşteriden alınan;Parça maliyeti', JOBS, 17_680.5, 8530.5, 0],
  ['Yapılan iş;Alınan;Verilen', JOBS, 17_680.5, 8530.5, 0],
  ['Günlük satış;Toptancı;Kargo', '900;;80|750;70;|800;90;', 2450, 240, 0],
  ['Varış;Navlun;Köprü;Mazot', 'Adana;900;;80|Mersin;750;70;|Adana;800;90;', 2450, 240, 0],
  ['Nakit;Kart;Toplam;Mutfak', TOTALLED, 19_500.75, 2130.75, 1],
  ['Sigara;İçecek;Toplam;Mal alımı', TOTALLED, 19_500.75, 2130.75, 0],
  ['Kasa;Usta payı;Dükkana kalan', SHARED, 18_650.5, 7460.2, 0],
  ['Brüt Kazanç;Komisyon;Bahşiş;Ödenen Tutar', TIPPED, 27_960.5, 4114.58, 0],
  ['Toplam tahsilat;Ahmet;Murat;Giden', COLLECTED, 33_900.5, 3700, 0],
  ['Tahsilat;Nakit;POS;Gider', COLLECTED, 33_900.5, 3700, 0],
  ['Ürün;Satış fiyatı;Gelen para;Kargo;Kazanç', SOLD, 749.9, 232.28, 0],
  ['Misafir;Tutar;Komisyon;Temizlik Ücreti;Ödenen', LET, 15_400.5, 462.02, 1],
  [
    'Hasta;Gelir;Harcama;Maliyet;Elime geçen',
    'Ali;2100;270;210;1620|Ece;4900;130;110;4660|Can;880;;140;740',
    7880,
    860,
    0,
  ],
])('what each row adds up to tells the side of a column: %s', (headings, rows, income, cost, questions) => {
  // Unlike in the tables above that compare sums alone, the number of questions has to match too.
  expect(sumsOf(headings, rows, 'gelir')).toEqual([income, cost, questions]);
});

// The headings name the cost by who got it, an apprentice or a wholesaler, and not as an expense.
test.each(['İş;Ücret;Çırak;Elime geçen', 'Müşteri;Alınan;Toptancı;Fark'])(
  'what whoever lives of fees has left of one is no part of its price: %s',
  (headings) => {
    // 8800 - 360 = 8440 and 900 - 100 = 800 show the third amount to be a cost. The second row has
    // none, so price and rest are equal there.
    const rows = 'Can;8800;360;8440|Ece;5700;;5700|Su;900;100;800';
    // No kind is given, so both sides have to come from the list and the type of book.
    expect(sumsOf(headings, rows, null, 'serbest_meslek')).toEqual([15_400, 460, 0]);
  },
);

test('what is left of a client’s advance and goes back to him is no cost', () => {
  // The advance of 4.000 is the client's money for expenses. Neither it nor the 1.681,40 that goes
  // back may reach a sum, which leaves the fee of 25.000.
  const rows = 'Ali Tan;Vekalet ücreti;25.000;|Ali Tan;Masraf avansı;4.000;|Ali Tan;Avans iadesi;;1.681,40';
  expect(sumsOf('Müvekkil;Açıklama;Gelen;Giden', rows, null, 'serbest_meslek')).toEqual([25_000, 0, 0]);
});

test.each([
  ['Ücret', 7_700, 0],
  ['Ücret (KDV %10 dahil)', 7_000, 300],
])('what came of an older fee is income, and its VAT was that of the fee: %s', (fee, income, vat) => {
  // Ayla's row has no fee, only 4.400 paid towards one from before. With 10 % VAT in the amounts
  // the income is 1.000 + 4.000 + 2.000 = 7.000. The VAT is 100 + 200 from the two fees of this
  // list; the 400 within Ayla's payment appears in neither figure.
  const rows = [
    `Tarih;Müşteri;${fee};Alınan;Kalan`,
    '03.11.2026;Mine;1.100;1.100;0',
    '05.11.2026;Ayla;;4.400;2.200',
    '12.11.2026;Canan;2.200;2.200;0',
  ];
  // Read without sumsOf, since that drops the VAT and gives only the number of doubts.
  const { got, doubts } = readDrawn({
    rows: rows.map((row) => row.split(';')),
    kind: 'gelir',
    bookType: 'serbest_meslek',
  });
  // The expected lira are turned into hundredths, and the list of doubts has to be empty.
  expect([got, doubts]).toEqual([{ income: income * 100, cost: 0, vat: vat * 100 }, []]);
});

// What the user says of the list does not turn its income into costs: 5.000 + 3.000 stays income
// beside the 3.700 spent, and he is asked once about it.
test.each([
  ['Limit;Harcama;Kalan', '5.000;1.200;3.800|3.000;2.500;500', 8000, 3700],
  ['Toplam;Sigara Alışı', '900;80|750;70', 1650, 150],
])(
  'whoever says that a list is of costs is asked about what is read as income: %s',
  (headings, rows, income, cost) => expect(sumsOf(headings, rows, 'gider')).toEqual([income, cost, 1]),
);

/**
 * Text, amount, direction and the balance after it. The balances start from 2.000: + 1500 = 3500,
 * + 1800 = 5300, - 700 = 4600, - 300 = 4300. In all 3300 came in and 1000 went out, which every
 * drawing of these rows must give.
 */
const MOVED = [
  ['günlük satış', 1500, 'G', 3500],
  ['günlük satış', 1800, 'G', 5300],
  ['elektrik', 700, 'Ç', 4600],
  ['poşet', 300, 'Ç', 4300],
] as const;
/**
 * Draws the same four movements in whatever shape a case needs, joined as sumsOf expects them.
 * Only "G" counts as coming in.
 */
const inRows = (rowOf: (one: (typeof MOVED)[number], isIn: boolean) => string) =>
  MOVED.map((one) => rowOf(one, one[2] === 'G')).join('|');
/**
 * One column of amounts without signs, with the direction in a word of its own: "günlük
 * satış;Gelen;1500".
 */
const typed = (came: string, went: string) =>
  inRows(([text, amount], isIn) => `${text};${isIn ? came : went};${amount}`);

// Each case takes away some of the clues. "A" and "B" say nothing, so the texts of the rows must
// tell the sides; the case without texts has its balances; the one with "Aldığımız" and
// "Verdiğimiz" has no balance. Directions may also be mere signs, in their own column or before
// the amount.
test.each([
  ['Açıklama;Tür;TL', typed('Gelen', 'Giden')],
  ['Açıklama;Tür;Meblağ', typed('Giriş', 'Çıkış')],
  ['Açıklama;Tür;Para', typed('+', '-')],
  ['Açıklama;G/Ç;Tutar', typed('G', 'Ç')],
  ['Açıklama;Hareket;Tutar', typed('A', 'B')],
  ['Açıklama;Miktar', inRows(([text, amount], isIn) => `${text};${isIn ? '' : '-'}${amount}`)],
  [
    'Konu;Alınan;Verilen;Bakiye',
    inRows(([text, amount, , left], isIn) => `${text};${isIn ? `${amount};` : `;${amount}`};${left}`),
  ],
  [
    'Kazanılan;Harcanan;Bakiye',
    inRows(([, amount, , left], isIn) => `${isIn ? `${amount};` : `;${amount}`};${left}`),
  ],
  [
    'Açıklama;Aldığımız;Verdiğimiz',
    inRows(([text, amount], isIn) => `${text};${isIn ? `${amount};` : `;${amount}`}`),
  ],
])('a cash book’s balances, texts or words tell what came in and went out: %s', (headings, rows) =>
  expect(sumsOf(headings, rows, null)).toEqual([3300, 1000, 0]),
);

// 80 of 400 and 120 of 600 are exactly a fifth, as withheld tax might be, yet the heading names a
// platform, so the 200 is a cost beside the full 1000 of lessons.
test('what a platform keeps of a lesson is no withheld tax, though it is a fifth', () =>
  expect(
    sumsOf(
      'Öğrenci;Ders Ücreti;Platform Kesintisi;Hesaba Yatan',
      'Ali;400;80;320|Ece;600;120;480',
      'gelir',
      'serbest_meslek',
    ),
  ).toEqual([1000, 200, 0]));
