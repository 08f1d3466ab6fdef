import { expect, test } from 'vitest';
import { bestSheetLayout } from '../../../sheets/best-sheet.ts';
import type { BookType } from '../../../sirket/companies/book-types.ts';
import { type BookEntryKind, SALES_KINDS } from '../entries.ts';
import type { Doubt } from './doubts.ts';
import { questionText } from './headings/column-questions.ts';
import type { BookImportMapping } from './headings/columns.ts';
import { detectBookImportLayout, validateBookImportMapping } from './headings/layout.ts';
import { parseBookImportRows } from './parse-rows.ts';
import { prepareBookSheets } from './prepare.ts';
import { advancesDoubt, paymentsDoubt, unsureDoubt } from './remarks/entries/asked-entries.ts';

const PERIOD = { startDate: '2025-01-01', endDate: '2025-12-31', today: '2026-02-12' };

/** What a list says without a choice of columns: "03-05 gelir 100 %20". */
function read(
  list: string,
  defaultKind: BookEntryKind | null = null,
  bookType: BookType = 'isletme',
  livesOfDues = false,
  period: typeof PERIOD & { fileName?: string } = PERIOD,
  ownedTitle: string | null = null,
  chosen: BookImportMapping = {},
) {
  const rows = list.split('\n').map((line) => line.trim().split(';'));
  const countsPaid = livesOfDues || bookType === 'serbest_meslek';
  const sheets = prepareBookSheets([{ name: '', rows }], { ...period, livesOfDues, countsPaid, ownedTitle });
  const {
    sheetIndex = 0,
    headerRow = 0,
    mapping: suggested = {},
  } = bestSheetLayout(sheets, detectBookImportLayout) ?? {};
  const all = Object.entries({ ...suggested, ...chosen }).filter(([, column]) => column !== undefined);
  const mapping: BookImportMapping = Object.fromEntries(all);
  const rules = {
    headerRow,
    mapping,
    defaultKind,
    bookType,
    livesOfDues,
    ownedTitle,
    given: rows,
    ...period,
  };
  const parsed = parseBookImportRows(sheets[sheetIndex]?.rows ?? [], rules);
  const said = parsed.entries.map(({ entryDate, kind, amountMinor, vatMinor, vatRate }) =>
    [
      entryDate.slice(5),
      kind,
      amountMinor / 100,
      ...(vatMinor ? [`%${Number(vatRate) * 100}=${vatMinor / 100}`] : []),
    ].join(' '),
  );
  const inWords = (some: readonly Doubt[]) => some.map(({ text }) => text);
  const doubts = [
    ...parsed.doubts,
    ...inWords(parsed.ofRows),
    ...parsed.questions.map(questionText),
    ...inWords([
      ...unsureDoubt(parsed.unsure),
      ...advancesDoubt(parsed.advances),
      ...paymentsDoubt(parsed.payments, parsed),
    ]),
  ];
  return { ...parsed, doubts, unclear: inWords(parsed.unclear), said, mapping };
}

test.each([
  'Rapor Tarihi;1% Satış Tutarı;10% Satış Tutarı;Günlük Ciro;Nakit;POS\n02.03.2025;1.010;2.200;3.210;1.000;2.210\n03.03.2025;505;1.100;1.605;605;1.000',
  'Tarih;Z Rapor No;Departman %1;%1 KDV;Departman %10;%10 KDV;Günlük Ciro\n02.03.2025;7;1.010;10;2.200;200;3.210\n03.03.2025;8;505;5;1.100;100;1.605',
  'Tarih;Z No;KDV %1 Satış;KDV %10 Satış;Günlük Ciro;Nakit;POS\n02.03.2025;7;1.010;2.200;3.210;1.000;2.210\n03.03.2025;8;505;1.100;1.605;605;1.000',
])('a till’s sales of each VAT rate are known by the turnover to which they add up: %s', (list) => {
  expect(read(list, 'emtia_satis').said.map((one) => one.replace(/ [a-z_]+ /, ' '))).toEqual([
    '03-02 1000 %1=10',
    '03-02 2000 %10=200',
    '03-03 500 %1=5',
    '03-03 1000 %10=100',
  ]);
});

test.each([
  ['Nakit Satış;Kartlı Satış;KDV %1', '4.100;6.000;100', '5.100;5.000;100', [10_000, 100]],
  [
    'Nakit Satış (KDV dahil);Kartlı Satış (KDV dahil);KDV',
    '4.100;6.000;100',
    '5.100;5.000;100',
    [10_000, 100],
  ],
  ['Nakit;Kredi Kartı;%1 KDV', '4.100;6.000;100', '5.100;5.000;100', [10_000, 100]],
  ['Nakit Satış;Kartlı Satış;KDV;Gider', '4.100;6.000;100;50', '5.100;5.000;100;50', [10_000, 100, 50, 0]],
  ['Nakit Satış;Kartlı Satış;KDV %20', '4.000;6.000;2.000', '5.000;5.000;2.000', [10_000, 2000]],
  [
    'Yapılan İş;İşçilik ve Malzeme;KDV;Alınan Para',
    'Pano;10.000;2.000;12.000',
    'Kablo;10.000;2.000;12.000',
    [10_000, 2000],
  ],
  ['Yer;Alınan Para;Fişteki KDV', 'Can;12.000;2.000', 'Ali;12.000;2.000', [10_000, 2000]],
  [
    'Satış (KDV Dahil);KDV;Komisyon (KDV Dahil);Komisyon KDV;Hesaba Geçen',
    '11.000;1.000;2.400;400;8.600',
    '11.000;1.000;2.400;400;8.600',
    [10_000, 1000, 2000, 400],
  ],
  [
    'Satış (KDV Dahil);KDV;Komisyon (KDV Dahil);Hesaba Geçen',
    '11.000;1.000;2.400;8.600',
    '11.000;1.000;2.400;8.600',
    [10_000, 1000, 2400, 0],
  ],
  [
    '%1 Satış (KDV Hariç);%10 Satış (KDV Hariç);KDV Toplamı',
    '1.000;2.000;210',
    '1.000;2.000;210',
    [1000, 10, 2000, 200],
  ],
  ['Sabah;Akşam;Gün Sonu', '1.000;2.000;3.000', '500;2.500;3.000', [3000, 0]],
  ['Dükkan;Pazar;Günlük', '1.000;2.000;3.000', '500;2.500;3.000', [3000, 0]],
  [
    'Satış (KDV Dahil);KDV;Komisyon (KDV Dahil);KDV;Hizmet Bedeli;KDV;Ödenen',
    '11.000;1.000;2.640;440;900;150;7.460',
    '11.000;1.000;2.640;440;900;150;7.460',
    [10_000, 1000, 2200, 440, 750, 150],
  ],
  [
    'Brüt Satış;Satış KDV;Komisyon;Komisyon KDV;Kargo;Kargo KDV;Hakediş',
    '11.000;1.000;2.200;440;750;150;7.460',
    '11.000;1.000;2.200;440;750;150;7.460',
    [10_000, 1000, 2200, 440, 750, 150],
  ],
  ['%1 Satış;KDV;%20 Satış;KDV', '1.000;10;2.000;400', '1.000;10;2.000;400', [1000, 10, 2000, 400]],
])('amounts have their VAT in them or on top, as it proves itself: %s', (headings, first, second, sums) => {
  const { entries } = read(`Tarih;${headings}\n05.03.2025;${first}\n06.03.2025;${second}`, 'emtia_satis');
  const told = (day: string) =>
    entries
      .filter(({ entryDate }) => entryDate === day)
      .flatMap(({ amountMinor, vatMinor }) => [amountMinor / 100, vatMinor / 100]);
  expect([told('2025-03-05'), told('2025-03-06')]).toEqual([sums, sums]);
});

test.each([
  ['%1 Satış (KDV Dahil);%10 Satış (KDV Dahil);Günlük Toplam', '1.010;1.100;2.110', '505;;505', 0],
  ['%1;%10', '1.010;1.100', '505;', 1],
  ['Matrah %1;Matrah %10', '1.000;1.000', '500;', 0],
])('a shop’s sales at each rate have the VAT of that rate: %s', (headings, first, second, asked) => {
  const { said, doubts } = read(
    `Tarih;${headings}\n02.03.2025;${first}\n03.03.2025;${second}`,
    'emtia_satis',
  );
  expect(said).toEqual([
    '03-02 emtia_satis 1000 %1=10',
    '03-02 emtia_satis 1000 %10=100',
    '03-03 emtia_satis 500 %1=5',
  ]);
  expect(doubts).toHaveLength(asked);
});

test.each([
  'Satış Tutarı;KDV Tutarı\n05.03.2025;7;5.610;610\n06.03.2025;8;4.320;320',
  'Brüt Satış;İndirim;Net Satış;KDV\n05.03.2025;7;5.710;100;5.610;610\n06.03.2025;8;4.320;0;4.320;320',
  'Tutar;KDV;Toplam\n05.03.2025;7;5.000;610;5.610\n06.03.2025;8;4.000;320;4.320',
  'Tutar;KDV;Nakit;Kart\n05.03.2025;7;5.000;610;2.110;3.500\n06.03.2025;8;4.000;320;2.320;2.000',
])('what a till took in a day has its VAT in it unless that comes on top: %s', (list) => {
  const { entries } = read(`Tarih;Z No;${list}`, 'emtia_satis');
  expect(entries.map(({ amountMinor, vatMinor }) => [amountMinor, vatMinor])).toEqual([
    [5_000_00, 610_00],
    [4_000_00, 320_00],
  ]);
});

test.each([
  'KDV\n05.03.2025;7;5.000;500\n06.03.2025;8;4.000;400\n07.03.2025;9;4.000;450',
  'KDV;Nakit;Kart\n05.03.2025;7;5.000;610;2.110;3.500\n06.03.2025;8;4.000;320;4.320;\n07.03.2025;9;4.000;330;4.000;',
  'KDV;Nakit;Kart\n05.03.2025;7;5.000;610;2.110;3.500\n06.03.2025;8;4.000;320;3.320;\n07.03.2025;9;4.000;330;3.000;',
])('one day of another rate or on credit puts no VAT into the sales of a till: %s', (list) => {
  const { entries } = read(`Tarih;Z No;Tutar;${list}`, 'emtia_satis');
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([5_000_00, 4_000_00, 4_000_00]);
});

test.each([
  ['the sales', 'KDV', [20_000, 24_000], ['=20000', '', '']],
  ['the sales, as it says,', 'Hesaplanan KDV', [20_000, 24_000], ['=20000', '', '']],
  ['the purchases', 'KDV', [12_000, 14_000], ['', '=12000', '']],
])('a table of months with the VAT of %s alone is read whole: %s', (_, heading, [first, second], vats) => {
  const { said, skipped } = read(
    `Ay;Satış;Mal Alışı;${heading};Kira\nOcak;100.000;60.000;${first};15.000\nŞubat;120.000;70.000;${second};15.000`,
  );
  expect(skipped).toEqual([]);
  expect(said.slice(0, 3)).toEqual(
    ['emtia_satis 100000', 'emtia_alis 60000', 'gider 15000'].map(
      (one, at) => `01-31 ${one}${vats[at] && ` %20${vats[at]}`}`,
    ),
  );
});

test('what a bank keeps of card sales is a cost beside “Üye İşyeri No”, whatever it is called', () => {
  const { said } = read(
    'Satış Tarihi;Üye İşyeri No;Satış Tutarı;Üye İşyeri Ücreti;Katkı Payı;Net\n01.03.2025;00123456;3.000;54;15;2.931\n02.03.2025;00123456;5.000;90;25;4.885',
  );
  expect(said).toEqual([
    '03-01 emtia_satis 3000',
    '03-01 gider 54',
    '03-01 gider 15',
    '03-02 emtia_satis 5000',
    '03-02 gider 90',
    '03-02 gider 25',
  ]);
});

test.each([
  [
    'Ay;Ciro (KDV Hariç);Ciro (KDV Dahil);Kira\nMart;100.000;120.000;9.000\nNisan;90.000;108.000;9.000',
    ['gelir 100000 %20=20000', 'gider 9000'],
  ],
  [
    'Ay;Satış (KDV Hariç);Satış (KDV Dahil);Alış (KDV Hariç);Alış (KDV Dahil)\nMart;900;1.080;500;600\nNisan;800;960;400;480',
    ['emtia_satis 900 %20=180', 'emtia_alis 500 %20=100'],
  ],
  [
    'Tarih;Yemek Satışı;İçecek Satışı;Toplam (KDV Dahil)\n05.03.2025;1.000;500;1.800\n06.03.2025;600;400;1.000',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %20=100'],
  ],
  [
    'Tarih;Satış;Alış;KDV;Genel Toplam\n05.03.2025;1.500;;300;1.800\n06.03.2025;;1.000;200;1.200',
    ['emtia_satis 1500 %20=300', 'emtia_alis 1000 %20=200'],
  ],
])('a total with its VAT tells that of all its columns: %s', (list, first) => {
  const { said, doubts } = read(list, 'gelir');
  expect(said.slice(0, 2).map((one) => one.slice(6))).toEqual(first);
  expect(doubts).toEqual([]);
});

test.each([
  ['Yedek Parça;İşçilik;Toplam (KDV Dahil)', '1.200;600;1.800', 'Tutar sütunu KDV dahil görünüyor'],
  [
    'Parça;İşçilik;KDV Dahil Toplam;Tahsilat;Kalan',
    '1.200;600;1.800;800;1.000',
    'Tutar sütunu KDV dahil görünüyor',
  ],
  [
    'Yemek Satışı;İçecek Satışı;Toplam (KDV Dahil)',
    '1.200;600;1.800',
    '(toplam 1.800,00 ₺): Yemek Satışı, İçecek Satışı',
  ],
])('columns that come to a total with its VAT have that in them, and ask: %s', (headings, row, asked) => {
  expect(read(`Tarih;${headings}\n05.03.2025;${row}`, 'gelir').doubts).toEqual([
    expect.stringContaining(asked),
  ]);
});

test('what was paid of a sale proves a price with its VAT', () => {
  const list =
    'Tarih;Terminal No;Toplam Satış Tutarı;KDV Oranı;Komisyon;Hakediş\n01.03.2025;900001;1.200;20;180;1.020\n02.03.2025;900002;600;20;90;510';
  expect(read(list, 'emtia_satis').doubts.join()).toContain('satış KDV dahil görünüyor');
});

test.each([
  ['Tarih;Brüt Tutar;Komisyon;Net Tutar\n05.03.2025;1.000;50;950', 'gelir 1000,gider 50'],
  ['Tarih;Açıklama;Tutar;Komisyon Tutarı;Net Tutar\n05.03.2025;Kart;1.000;50;950', 'gelir 1000,gider 50'],
  ['Tarih;Misafir;Brüt Kazanç;Airbnb Ücreti;Ödenen\n05.03.2025;Anna;1.000;50;950', 'gelir 1000,gider 50'],
  ['Tarih;Misafir;Brüt Kazanç;Hizmet Bedeli;Ödenen\n05.03.2025;Anna;1.000;50;950', 'gelir 1000,gider 50'],
  ['Tarih;Misafir;Tutar;Platform Kesintisi;Yatan\n05.03.2025;Anna;1.000;50;950', 'gelir 1000,gider 50'],
  ['Tarih;Misafir;Ödenen;Brüt Kazanç;Hizmet Bedeli\n05.03.2025;Anna;950;1.000;50', 'gelir 1000,gider 50'],
  ['Tarih;Misafir;Hesaba Geçen;Komisyon;Tutar\n05.03.2025;Anna;950;50;1.000', 'gelir 1000,gider 50'],
  [
    'Check-in;Check-out;Status;Price;Commission %;Commission amount\n2025-03-02;2025-03-05;ok;1000.00;5;50.00\n2025-03-07;2025-03-09;cancelled_by_guest;900.00;5;0',
    'gelir 1000,gider 50',
  ],
  ['Ay;Gelen;Giden;Kalan\nMart 2025;1.000;50;950', 'gelir 1000,gider 50'],
  ['Order date;Total;Fee;Payout\nMar 5, 2025;1000.00;50.00;950.00', 'gelir 1000,gider 50'],
  [
    'Tarih;Misafir;Hesaba Geçen;Tutar;Sistem Kullanımı\n05.03.2025;Anna;950;1.000;50\n06.03.2025;Can;770;800;30',
    'gelir 1000,gider 50,gelir 800,gider 30',
  ],
  [
    'Tarih;Şube;Brüt Tutar;Komisyon;Katkı Payı;Alacak Tutarı\n05.03.2025;Çarşı;1.000;50;10;940',
    'gelir 1000,gider 50,gider 10',
  ],
  ['Tarih;Brüt Tutar;KDV;Komisyon;Net Tutar\n05.03.2025;1.000;100;50;1.050', 'gelir 1000 %10=100,gider 50'],
  [
    'Tarih;Firma;Brüt Tutar;Komisyon;KDV;Net Ödeme\n05.03.2025;Yemek;1.000;50;10;940',
    'gelir 1000,gider 50 %20=10',
  ],
  [
    'Tarih;Tür;Tutar;Komisyon;Net Tutar\n05.03.2025;Gelir;1.000;50;950\n06.03.2025;Gider;80;0;80',
    'gelir 1000,gider 80',
  ],
  ['Tarih;Tutar;Komisyon;Yatacak Tutar\n05.03.2025;1.000;50;950', 'gelir 1000,gider 50'],
  [
    'Tarih;Satış;KDV;Toplam;Komisyon;Hesaba Geçen\n05.03.2025;1.000;200;1.200;24;1.176',
    'emtia_satis 1000 %20=200,gider 24',
  ],
  // Who sells another's car earns the commission alone: the rest is asked about.
  [
    'Tarih;Araç;Satış Fiyatı;Komisyon;Araç Sahibi\n05.03.2025;Egea;1.000;50;950\n06.03.2025;Clio;800;40;760',
    'emtia_satis 1000,gider 50,gider 950,emtia_satis 800,gider 40,gider 760',
  ],
  ['Ay;Toplam Sipariş Tutarı;Komisyon;Net Hakediş\nMart 2025;1.000;50;950', 'emtia_satis 1000,gider 50'],
  ['Tarih;Satış;Komisyon;Kurye;Yatan\n05.03.2025;1.000;50;30;920', 'emtia_satis 1000,gider 50,gider 30'],
  ['Tarih;Satış;Kesinti;Kurye;Yatan\n05.03.2025;1.000;50;30;920', 'emtia_satis 1000,gider 50,gider 30'],
  [
    'Tarih;Sipariş No;Size Ödenecek;Servis Ücreti;Sipariş Tutarı\n05.03.2025;S1;950;50;1.000',
    'emtia_satis 1000,gider 50',
  ],
  ['Tarih;Sipariş No;Ödeme Tutarı;Kesilen;Tutar\n05.03.2025;S1;950;50;1.000', 'emtia_satis 1000,gider 50'],
  ['Tarih;Tutar;Hizmet Bedeli;Kargo;Net Tutar\n05.03.2025;1.000;50;30;920', 'gelir 1000,gider 50,gider 30'],
  ['Tarih;Hakediş;Komisyon;Kargo;Tutar\n05.03.2025;920;50;30;1.000', 'gelir 1000,gider 50,gider 30'],
  // A guest pays the service on top.
  [
    'Tarih;Adisyon No;Hesap Tutarı;Hizmet Bedeli;Toplam Tutar\n05.03.2025;7;1.000;100;1.100\n06.03.2025;8;500;50;550',
    'gelir 1100,gelir 550',
  ],
])('what is left of a sale after its commission proves the sale: %s', (list, entries) => {
  expect(
    read(list, 'gelir')
      .said.map((one) => one.slice(6))
      .join(),
  ).toBe(entries);
});

test.each([
  [
    'a customer’s money may be another’s',
    'Müşteri;Tutar;Komisyon;Net Tutar',
    'gelir',
    'başkası adına',
    3,
    'gelir 50',
  ],
  [
    'a policy is its insurer’s',
    'Poliçe No;Tutar;Komisyon;Net Tutar',
    'gelir',
    'başkası adına',
    3,
    'gelir 50',
  ],
  ['a flat’s rent is its owner’s', 'Daire;Kira;Komisyon;Net Tutar', 'gelir', 'başkası adına', 3, 'gelir 50'],
  ['what was chosen as costs', 'Açıklama;Tutar;Komisyon;Net Tutar', 'gider', 'türü gider', 2, 'gider 1000'],
  [
    'a rent that was chosen as a cost',
    'Açıklama;Kira;Komisyon;Net Tutar',
    'gider',
    'türü gider',
    2,
    'gider 1000',
  ],
] as const)(
  '%s is asked about, and who answers has it right',
  (_, headings, kind, asked, amount, answered) => {
    const list = `Tarih;${headings}\n05.03.2025;Ece;1.000;50;950`;
    expect(read(list, kind).doubts.join()).toContain(asked);
    const { said, doubts } = read(list, kind, 'isletme', false, PERIOD, null, {
      amount,
      expenseAmount: undefined,
    });
    expect(said).toEqual([`03-05 ${answered}`]);
    expect(doubts).toEqual([]);
  },
);

test('who ships what his customers ordered sells his own goods', () => {
  const list = 'Tarih;Ad Soyad;Tutar;Komisyon;Kargo;Net Tutar\n05.03.2025;Ece Su;1.000;150;50;800';
  expect(read(list, 'gelir').doubts).toEqual([]);
});

test.each([
  ['Mal Sahibi', 'Ece Su', true],
  ['Ürün Sahibi', 'Ece Su', true],
  ['Açıklama', 'Konsinye çanta', true],
  // Where a customer fetches his parcel.
  ['Emanet Noktası', 'Moda', false],
])('who ships what others gave him to sell is asked whose sale it was: %s, %s', (heading, cell, isAsked) => {
  const list = `Tarih;Müşteri;${heading};Satış Bedeli;Komisyon;Kargo;Net\n05.03.2025;Ali Ak;${cell};1.000;150;50;800`;
  expect(read(list, 'gelir').doubts.join().includes('Satış başkası adına yapıldıysa')).toBe(isAsked);
});

test('what is kept back of a fee or a wage is no charge of a sale, nor a cost besides', () => {
  const ofFee = 'Tarih;Açıklama;Brüt;Kesinti;Net\n05.03.2025;Muhasebe ücreti;5.000;1.000;4.000';
  expect(read(ofFee, 'gider').said).toEqual(['03-05 gider 5000']);
  expect(read(ofFee, 'gider').doubts.join()).toContain('okunmadı: Kesinti.');
  const ofWage = 'Tarih;Ad Soyad;Brüt Ücret;Kesintiler;Net Ücret\n31.03.2025;Ali Er;30.000;5.000;25.000';
  expect(read(ofWage, 'gider')).toMatchObject({ said: ['03-31 gider 30000'], doubts: [] });
  const ofGoods = 'Tarih;Müstahsil;Tutar;Borsa;Stopaj;Ödenen\n05.03.2025;Ali;10.000;20;200;9.780';
  expect(read(ofGoods, 'emtia_alis')).toMatchObject({ said: ['03-05 emtia_alis 10000'], doubts: [] });
});

test('100 of advertising is no price for which 10 of VAT were sold', () => {
  const list =
    'Tarih;Satış;Komisyon gideri;Gider KDV;Reklam gideri\n05.03.2025;1.000;50;10;100\n06.03.2025;2.000;100;20;100';
  expect(read(list).said.filter((one) => one.includes('gider 100'))).toHaveLength(3);
});

test.each([
  'Müstahsil;Tutar;Stopaj;Net Tutar\n05.03.2025;Ali;1.000;10;990',
  'Müstahsil;Mal Bedeli;Stopaj;Bağ-Kur;Net Tutar\n05.03.2025;Ali;1.000;10;20;970',
  'Müstahsil;Ürün Bedeli;Gelir Vergisi;Bağkur;Ödenecek\n05.03.2025;Ali;1.000;10;20;970',
])('what was withheld from a farmer is in the price of his goods: %s', (list) => {
  const { entries, doubts } = read(`Tarih;${list}`, 'emtia_alis');
  expect(entries).toMatchObject([{ kind: 'emtia_alis', amountMinor: 1000_00, withholdingMinor: 10_00 }]);
  expect(doubts).toEqual([]);
});

test('columns that make the amount are in it: materials and labour, a worker’s shares of his gross wage', () => {
  const site =
    'Tarih;Firma;Malzeme;İşçilik;Nakliye;KDV;Toplam\n08.01.2025;Ece;1.000;0;500;300;1.800\n15.01.2025;Cem;300;2.000;0;460;2.760';
  expect(read(site, 'gider').doubts).toEqual([]);
  const wages =
    'Tarih;Adı Soyadı;Brüt Ücret;SGK İşçi Payı;İşsizlik İşçi;Gelir Vergisi;Net Ücret;SGK İşveren Payı;İşsizlik İşveren\n31.10.2025;Ali;30.000;4.200;300;500;25.000;4.650;600\n31.10.2025;Can;40.000;5.600;400;2.000;32.000;6.200;800';
  const { said, doubts } = read(wages, 'gider');
  expect(said).toEqual([30_000, 4650, 600, 40_000, 6200, 800].map((one) => `10-31 gider ${one}`));
  expect(doubts).toEqual([]);
});

test.each([
  'Tarih;Adı Soyadı;Gün;Brüt Ücret;SGK İşçi Payı;Gelir Vergisi;Net Ücret;SGK İşveren Payı;İşsizlik İşveren;Toplam Maliyet\n31.10.2025;Ali;30;30.000;4.200;800;25.000;5.000;600;35.600',
  'Ay;Personel;Gün;Brüt Ücret;Net Ücret;SGK İşveren;Teşvik;İşveren Maliyeti\nEkim 2025;Ali;30;30.000;25.000;7.000;1.400;35.600',
  'Tarih;Personel;Brüt Maaş;Kesintiler;Net Maaş;İşveren Payı;Toplam Maliyet\n31.10.2025;Ali;30.000;5.000;25.000;5.600;35.600',
])('a worker costs his gross wage and his employer’s shares, as a payroll’s total proves: %s', (list) => {
  const { said, doubts } = read(list, 'gider');
  expect(said).toEqual(['10-31 gider 35600']);
  expect(doubts).toEqual([]);
});

const [ELIF, CAN] = ['5780,25;412,88;0;0;35094,37', '6650;475;792,09;47,15;39535,76'];
const OF_PAY = 'SGK İşçi Payı;İşsizlik İşçi Payı;Gelir Vergisi;Damga Vergisi;Net Ücret';

test.each([
  [
    'Şubat 2025 Ücret Bordrosu',
    `Adı Soyadı;Gün;Brüt Ücret;${OF_PAY};SGK İşveren Payı;İşsizlik İşveren Payı;Toplam Maliyet`,
    [`Elif Kurt;30;41287,50;${ELIF};8980,03;825,75;51093,28`, `Can Al;20;47500;${CAN};10331,25;950;58781,25`],
    109_874.53,
  ],
  [
    'Dönem: 2025/02',
    `Personel;Gün;Brüt Ücret;${OF_PAY};Kesinti Toplamı;SGK İşveren;İşsizlik İşveren`,
    [`Can Al;30;47500;${CAN};7964,24;10331,25;950`],
    58_781.25,
  ],
  [
    'Şubat 2025 Bordro',
    'Adı Soyadı;Gün;Brüt Ücret;Gelir Vergisi;Damga Vergisi;Net Ücret',
    ['Can Al;30;47500;792,09;47,15;39535,76'],
    47_500,
  ],
  [
    'Şubat 2025',
    'Ad;Soyad;Gün;Toplam Kazanç;SGK;İşsizlik;GV Matrahı;Hesaplanan GV;GV İstisnası;DV;Net;İşveren Maliyeti',
    ['Can;Al;30;47500;6650;475;40375;6056,25;5264,16;47,15;39535,76;58781,25'],
    58_781.25,
  ],
])(
  'a payroll’s days, costs and withheld tax are known whatever their names: %s, %s',
  (title, headings, rows, sum) => {
    const { entries, doubts } = read([title, headings, ...rows].join('\n'), 'gider');
    const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
      entries.reduce((all, entry) => all + entry[field], 0) / 100;
    expect([sumOf('amountMinor'), sumOf('withholdingMinor')]).toEqual([sum, 792.09]);
    expect(new Set(entries.map(({ entryDate }) => entryDate))).toEqual(new Set(['2025-02-28']));
    expect(doubts).toEqual([]);
  },
);

test.each([
  // The state pays 2 % of the wage, which is still in the premium, or taken off it already.
  ['Brüt;Net;SGK İşveren;İşsizlik İşveren;SGK Teşviki', '10.000;8.500;2.175;200;200', 12_175, 0],
  ['Brüt;Net;SGK İşveren;İşsizlik İşveren;%5 İndirim', '10.000;8.500;1.975;200;200', 12_175, 0],
  ['Brüt;Net;Toplam SGK;Hazine Yardımı', '10.000;8.500;3.875;200', 12_175, 0],
  ['Brüt;SGK İşveren;İşsizlik İşveren;Teşvik;Toplam Maliyet', '10.000;2.175;200;200;12.375', 12_175, 0],
  ['Brüt;SGK İşveren;İşsizlik İşveren;Teşvik;Ödenecek SGK', '10.000;2.175;200;200;1.975', 12_175, 0],
  // Rates and short words are no other columns.
  [
    'Brüt;SGK İşçi %14;Net;SGK İşveren Payı %21,75;İşsizlik İşveren (%2)',
    '10.000;1.400;8.600;2.175;200',
    12_375,
    0,
  ],
  ['Brüt;SSK;İşsizlik;GV;Net;SSK İşv.;İşsz. İşv.', '10.000;1.400;100;50;8.450;2.175;200', 12_375, 50],
  ['Brüt;Net;SGK İşveren (2 puan indirimli);İşsizlik İşveren', '10.000;8.500;1.975;200', 12_175, 0],
  ['Brüt;Net;SGK', '10.000;8.500;2.375', 12_375, 0],
  ['Net Ücret;Gelir Vergisi;Damga Vergisi;SGK Toplam;Toplam Maliyet', '8.445;50;5;3.875;12.375', 12_375, 50],
  // What is paid beside the gross wage is a cost, too, and hides no tax.
  ['Brüt;Kıdem Tazminatı;SGK İşçi;GV;Net;SGK İşveren', '10.000;5.000;1.500;50;13.450;2.375', 17_375, 50],
  [
    'Brüt;Kıdem;SGK İşçi;GV;Net;SGK İşveren;Toplam Maliyet',
    '10.000;5.000;1.500;50;13.450;2.375;17.375',
    17_375,
    50,
  ],
  [
    'Brüt;Kıdem;SGK İşçi;GV;Net;SGK İşveren;Toplam Maliyet',
    '10.000;5.000;1.500;50;13.450;2.375;12.375',
    17_375,
    50,
  ],
  // A total may have overtime in it, or that stands beside the wage: the premium is a share of both.
  [
    'Maaş;Fazla Mesai;Brüt Toplam;SGK İşçi;GV;Net;SGK İşveren',
    '9.000;1.000;10.000;1.500;50;8.450;2.375',
    12_375,
    50,
  ],
  ['Maaş;Mesai;Brüt Toplam;GV;Net;İşveren Payı', '9.000;1.000;10.000;50;8.450;2.375', 12_375, 50],
  ['Brüt Maaş;Mesai;GV;Net;İşveren Payı', '9.000;1.000;50;8.450;2.375', 12_375, 50],
  // Of a gross wage 85 % are left before taxes: the employer's share proves the worker's own, which isn't listed.
  ['Net Ücret;SGK İşveren;İşsizlik İşveren', '8.500;2.175;200', 12_375, 0],
  ['Net Ücret;GV;DV;SGK İşveren', '8.445;50;5;2.375', 12_375, 50],
  ['Net Ücret;SGK İşveren;Toplam', '8.500;2.375;10.875', 12_375, 0],
  ['Banka Ödemesi;SGK İşveren Payı', '8.500;2.375', 12_375, 0],
  ['Net Ücret;SGK İşçi;SGK İşveren;Teşvik', '8.500;1.500;2.375;200', 12_175, 0],
  ['Net Maaş;SGK ve Vergiler;Toplam Maliyet', '8.450;3.925;12.375', 12_375, 0],
  ['Net Maaş;Toplam Maliyet', '8.450;12.375', 12_375, 0],
  // Whose premiums are paid for a part of his wage.
  ['Maaş;SGK Primi;Stopaj;Maliyet', '45.000;12.000;350;57.350', 57_350, 350],
  ['Net Maaş;SGK;Maliyet', '45.000;12.000;57.000', 57_000, 0],
])('a worker costs what his employer pays, as its rates prove: %s, %s', (headings, row, cost, tax) => {
  // A sum below the columns has no word beside it, and nobody is paid for the day of his hiring.
  const sum = `;;${row}`;
  const list = `Ekim 2025 Ücret Bordrosu\nAdı Soyadı;Giriş Tarihi;${headings}\nCan Al;01.03.2025;${row}\n${sum}`;
  const { entries, doubts } = read(list, 'gider');
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    entries.reduce((all, entry) => all + entry[field], 0) / 100;
  expect([sumOf('amountMinor'), sumOf('withholdingMinor')]).toEqual([cost, tax]);
  expect(new Set(entries.map(({ entryDate }) => entryDate))).toEqual(new Set(['2025-10-31']));
  expect(doubts).toEqual([]);
});

test.each([
  ['Toplam 2 personel;50.000;2.163;40.337', 50_000],
  ['Matbaa Ece;50.000;2.163;40.337', 50_000],
  // Who earns as much as two others pays more taxes than they do.
  ['Ece Su;50.000;5.500;37.000', 100_000],
])('the sum below a payroll’s workers is none of them, whatever it is called: %s', (last, cost) => {
  const workers = 'Can Al;25.000;1.081,50;20.168,50\nEfe Er;25.000;1.081,50;20.168,50';
  const list = `Ekim 2025 Bordro\nAdı Soyadı;Brüt Ücret;Gelir Vergisi;Net Ücret\n${workers}\n${last}`;
  const { entries } = read(list, 'gider');
  expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0) / 100).toBe(cost);
});

test.each([
  'Şubat 2025 Ücret Bordrosu\nPersonel;;Kazanç;İşçi Kesintileri;;;;Ödenen;İşveren Payları;',
  'Şubat 2025 Ücret Bordrosu\nÇalışan;;Kazançlar;Yasal Kesintiler;;;;Ödenecek;Maliyet;',
  'Dönem:;Şubat 2025',
  'Dönem;02/2025',
  'Yıl;2025\nAy;Şubat',
])('what stands above a payroll’s headings is none of them: %s', (above) => {
  const headings =
    'Adı Soyadı;Gün;Brüt Ücret;SGK Primi;İşsizlik;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK Primi;İşsizlik';
  const { said, entries, doubts } = read(
    `${above}\n${headings}\nCan Al;30;47500;${CAN};10331,25;950`,
    'gider',
  );
  expect(said).toEqual(['02-28 gider 47500', '02-28 gider 10331.25', '02-28 gider 950']);
  expect(entries.map(({ withholdingMinor }) => withholdingMinor)).toEqual([792_09, 0, 0]);
  expect(doubts).toEqual([]);
});

test('“İşçi” and “İşveren” may stand below each kind of premium', () => {
  const above =
    'Şubat 2025\n;;SGK;;İşsizlik;;;;\nAdı Soyadı;Brüt Ücret;İşçi;İşveren;İşçi;İşveren;Gelir Vergisi;Damga Vergisi;Net Ücret';
  const { said } = read(`${above}\nCan Al;47500;6650;10331,25;475;950;792,09;47,15;39535,76`, 'gider');
  expect(said).toEqual(['02-28 gider 47500', '02-28 gider 11281.25']);
});

test('days that were worked and paid are no days of the month', () => {
  const { said } = read(
    'Şubat 2025\nÇalışan;Gün;Yevmiye;Tutar\nAyşe Er;30;1.500;45.000\nEce Su;1;1.500;1.500',
    'gider',
  );
  expect(said).toEqual(['02-28 gider 45000', '02-28 gider 1500']);
});

test.each([
  ['Yevmiye;Tutar', '1.500;33.750', 33_750],
  ['Yevmiye;Avans;Kalan', '1.500;5.000;28.750', 33_750],
  ['Yevmiye', '1.500', 33_750],
  ['Yevmiye;Mesai;Toplam', '1.500;1.000;34.750', 34_750],
  ['Yevmiye;Mesai', '1.500;1.000', 34_750],
  ['Yevmiye;Tutar;Yol;Toplam', '1.500;33.750;1.000;34.750', 34_750],
])('who is paid by the day has earned his days times that, also for half a day: %s', (headings, row, sum) => {
  const { said } = read(`Ekim 2025\nİşçi;Gün;${headings}\nCem Tok;22,5;${row}`, 'gider');
  expect(said).toEqual([`10-31 gider ${sum}`]);
});

test.each([
  // A net wage above the least one has taxes that its premium doesn't prove.
  ['Net Ücret;SGK İşveren', '7.900;2.375', 'İşçinin SGK payı ile ücretten kesilen gelir ve damga vergisi'],
  ['Net Ücret;SGK Primi', '7.900;3.875', 'Ücretten kesilen gelir ve damga vergisi'],
  // Whether meals are within a gross wage no column tells.
  ['Brüt Maaş;Yemek;Gelir Vergisi;Net Maaş;İşveren SGK', '10.000;900;50;8.450;2.375', 'Yemek'],
])('what a payroll lacks of its cost is asked about each month: %s', (headings, row, asked) => {
  const { questions } = read(`Ekim 2025\nPersonel;${headings}\nCan Al;${row}`, 'gider');
  expect(questions).toEqual([
    expect.objectContaining({ found: expect.stringContaining(asked), isOfMonth: true }),
  ]);
});

test.each([
  ['Tarih;İşçi;Gün;Yevmiye\n31.10.2025;Ali Ak;20;1.500', ['10-31 gider 30000']],
  ['Ay;İşçi;Gün;Tutar\nEkim 2025;Ali Ak;22,5;33.750', ['10-31 gider 33750']],
  [
    'Ekim 2025\nİşçi;Gün;Yevmiye\nAli Ak;20;1.500\nCan Er;21;1.500',
    ['10-31 gider 30000', '10-31 gider 31500'],
  ],
  // Who stands there for each day has worked on that day.
  ['Ekim 2025\nİşçi;Gün;Yevmiye\nAli Ak;20;1.500\nAli Ak;21;1.500', ['10-20 gider 1500', '10-21 gider 1500']],
])('“Gün” beside what a day is paid counts days, or is one of the month: %s', (list, said) => {
  expect(read(list, 'gider').said).toEqual(said);
});

test.each([
  ['Maaş;Mesai;Kesinti;Ödenecek', '35.000;2.000;3.000;34.000', 37_000, ['“Kesinti” ücret giderinden']],
  ['Maaş;Kesinti;Ödenen', '28.075,50;9.000;19.075,50', 28_075.5, ['“Kesinti” ücret giderinden']],
  ['Maaş;Devamsızlık;Ödenecek', '30.000;3.000;27.000', 27_000, []],
  ['Gün;Maaş;Kesinti;Ödenecek', '27;30.000;3.000;27.000', 27_000, []],
  ['Maaş;Avans;Ödenecek', '30.000;3.000;27.000', 30_000, []],
])(
  'a worker earns nothing on days when he didn’t work, as what was paid proves: %s',
  (headings, row, sum, asked) => {
    const { said, doubts } = read(`Ekim 2025\nAdı Soyadı;${headings}\nCan Al;${row}`, 'gider');
    expect(said).toEqual([`10-31 gider ${sum}`]);
    expect(doubts).toEqual(asked.map((text) => expect.stringContaining(text)));
  },
);

test.each(['', ';TOPLAM'])('workers beside each other have a column each in a payroll%s', (total) => {
  const sum = (text: string) => (total ? `;${text}` : '');
  const list = [
    `Ekim 2025 bordro\nAdı Soyadı;Sibel Er;Tolga Su${total}`,
    `Brüt Ücret;33.030;44.300,50${sum('77.330,50')}`,
    `Net Ücret;28.075,50;35.653,90${sum('63.729,40')}`,
    `Toplam Maliyet;40.214,03;53.935,86${sum('94.149,89')}`,
  ].join('\n');
  const { said, doubts } = read(list, 'gider');
  expect(said).toEqual(
    ['10-31 gider 40214.03', '10-31 gider 53935.86'].map((one) => expect.stringContaining(one)),
  );
  expect(doubts).toEqual([]);
});

test('rates or an empty line below a payroll’s headings are none of its amounts', () => {
  const list = 'Ekim 2025\nAdı Soyadı;Brüt Ücret;SGK İşçi;Net Ücret;SGK İşveren';
  for (const line of [';;%15;;%23,75', ''])
    expect(read(`${list}\n${line}\nCan Al;10.000;1.500;8.500;2.375`, 'gider').said).toEqual([
      '10-31 gider 10000',
      '10-31 gider 2375',
    ]);
});

test('“Brüt Ücret Toplamı” in a payroll’s summary adds up people, and rows only where it is their sum', () => {
  const summary = 'Ekim 2025 Bordro İcmali\nAçıklama;Tutar';
  const rest = 'Brüt Ücret Toplamı;66.060\nSGK İşveren Payı;14.368';
  expect(read(`${summary}\n${rest}`, 'gider').said).toEqual(['10-31 gider 66060', '10-31 gider 14368']);
  const people = read(`${summary}\nAyşe Er;33.030\nFatma Su;33.030\n${rest}`, 'gider').said;
  expect(people).toEqual(['10-31 gider 33030', '10-31 gider 33030', '10-31 gider 14368']);
});

test.each([
  ['SGK İşçi;1.500\nGelir Vergisi;50\nNet Ücret;8.450\nSGK İşveren;2.375\nToplam Maliyet;12.375', 12_375, 50],
  ['SGK İşçi;1.500\nGelir Vergisi;50\nSGK İşveren;2.375\nToplam Maliyet;12.375', 12_375, 50],
  ['Kesinti Toplamı;1.550\nNet Ücret;8.450\nToplam Maliyet;12.375', 12_375, 0],
  ['Kesinti Toplamı;1.550\nGV Kesintisi;50\nNet Ücret;8.450\nToplam Maliyet;12.375', 12_375, 50],
  // The minimum wage's exemption is taken off the tax.
  [
    'SGK İşçi;1.500\nHesaplanan Gelir Vergisi;1.275\nGelir Vergisi İstisnası;1.225\nÖdenecek Gelir Vergisi;50\nNet Ücret;8.450\nSGK İşveren;2.375',
    12_375,
    50,
  ],
  [
    'SGK İşçi;1.500\nGelir Vergisi;1.275\nGelir Vergisi İstisnası;1.275\nNet Ücret;8.500\nSGK İşveren;2.375',
    12_375,
    0,
  ],
  // Other costs may stand beside it.
  ['SGK İşçi;1.500\nGelir Vergisi;50\nNet Ücret;8.450\nSGK İşveren;2.375\nKira;5.000', 17_375, 50],
  ['SGK İşçi;1.500\nGelir Vergisi;50\nNet Ücret;8.450\nSGK İşveren;2.375\nNet Kırtasiye;500', 12_875, 50],
  ['SGK İşçi;1.500\nNet Ücret;8.500\nAvans;1.000\nÖdenecek;7.500\nSGK İşveren;2.375', 12_375, 0],
])(
  'a payroll’s summary counts nothing twice, as its rows prove, and has the tax withheld: %s',
  (rows, cost, withheld) => {
    const { entries } = read(`Ekim 2025 Ücret İcmali\nAçıklama;Tutar\nBrüt Ücret;10.000\n${rows}`, 'gider');
    const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
      entries.reduce((sum, entry) => sum + entry[field], 0) / 100;
    expect([sumOf('amountMinor'), sumOf('withholdingMinor')]).toEqual([cost, withheld]);
  },
);

test.each([
  ['Ekim 2025 Ücret Bordrosu\nAd;Soyad;Toplam Maliyet\nAyşe;Er;40.874,63', 'gider'],
  ['Hasta Soyadı;Tarih;Hasta Adı;Ücret\nEr;05.10.2025;Ayşe;900', 'gelir'],
] as const)('a name in two columns is one: %s', (list, kind) => {
  expect(read(list, kind).entries.map(({ counterparty }) => counterparty)).toEqual(['Ayşe Er']);
});

test.each([
  ['Ekim', '05.11.2025', 'isletme', '10-31'],
  ['Aralık', '05.01.2026', 'isletme', '12-31'],
  ['Ekim', '05.11.2025', 'serbest_meslek', '11-05'],
] as const)('wages of %s that were paid on %s count in a book of %s on %s', (month, paid, bookType, day) => {
  const list = `${month} 2025 Ücret Bordrosu\nAdı Soyadı;Brüt Ücret;Toplam Maliyet;Ödeme Tarihi\nCan Al;10.000;12.375;${paid}`;
  expect(read(list, 'gider', bookType).said).toEqual([`${day} gider 12375`]);
});

test.each([
  ['Maaş;SGK İşçi;İşsizlik İşçi;Net Ücret', '30.000;4.200;300;24.960'],
  ['Tahakkuk;SGK Kesintisi;Ele Geçen', '30.000;4.500;24.960'],
])(
  'what its own premiums are legal shares of is a gross wage, whatever it is called: %s',
  (headings, row) => {
    const list = `Personel;Gün;${headings}\nAli Ak;30;${row}`;
    expect(read(list, 'gider', 'isletme', false, { ...PERIOD, fileName: 'Ekim 2025.csv' }).said).toEqual([
      '10-31 gider 30000',
    ]);
  },
);

test('a rent less its withheld tax counts once as well, and is no wage', () => {
  const { entries } = read(
    'Tarih;Açıklama;Tutar\n31.10.2025;Brüt kira;10.000\n31.10.2025;Kira stopajı;2.000\n31.10.2025;Net kira;8.000',
    'gider',
  );
  expect(entries).toMatchObject([{ description: 'Brüt kira', amountMinor: 10_000_00 }]);
});

test.each([
  ['Ekim 2025 bordro.csv', '10-31'],
  ['Ece Ltd bordro_ekim_2025 (2).xlsx', '10-31'],
  ['maaş bordrosu Ekim.xlsx', '10-31'],
  ['Ece Şubat maaş.xlsx', '02-28'],
  ['ekim sgk listesi 2.xlsx', '10-31'],
  ['Ece 10.2025.xlsx', '10-31'],
  ['Ekim Market bordro.csv', undefined],
  ['bordro 05.11.2025.csv', undefined],
])('the name of its file may be all that tells a payroll’s month: %s', (fileName, day) => {
  const list = 'Adı Soyadı;Brüt Ücret;Net Ücret;Toplam Maliyet\nCan Al;10.000;8.500;12.375';
  const { said } = read(list, 'gider', 'isletme', false, { ...PERIOD, fileName });
  expect(said).toEqual(day ? [`${day} gider 12375`] : []);
});

test.each([
  // A total that has the employer's premiums proves wages, and a fifth the tax of a fee.
  [
    'Dönem;Adı Soyadı;Brüt Ücret;Gelir Vergisi;Net Ücret;Toplam Maliyet',
    '10/2025',
    '50;8.450;12.375',
    12_375,
    50,
  ],
  ['Tarih;Adı Soyadı;Brüt Ücret;Gelir Vergisi;Net Ücret', '05.10.2025', '2.000;8.000', 10_000, 2000],
])('the tax withheld from somebody’s gross pay is told: %s', (headings, day, row, cost, tax) => {
  const { entries } = read(`${headings}\n${day};Can Al;10.000;${row}`, 'gider');
  expect(entries.map((one) => [one.amountMinor / 100, one.withholdingMinor / 100])).toEqual([[cost, tax]]);
});

test.each([
  // Fees and daily costs have the day of the month, and an owner's own tax is that of no wage.
  ['gelir', 'Şubat 2025\nGün;Adı Soyadı;Ücret\n3;Ali Ak;500', ['02-03 gelir 500'], 0],
  [
    'gider',
    'Şubat 2025\nGün;Maaş;SGK;Kira\n3;;;5000\n26;20000;7000;',
    ['02-03 gider 5000', '02-26 gider 20000', '02-26 gider 7000'],
    0,
  ],
  [
    'gelir',
    'Ay;Brüt;Personel;SGK;Gelir Vergisi;Net\nOcak 2025;100000;30000;9000;2000;59000',
    ['01-31 gelir 100000'],
    0,
  ],
  // The tax of the rent is in none of the wages beside it.
  [
    'gider',
    'Ay;Maaş;Kira;Stopaj\nOcak 2025;40000;10000;2000',
    ['01-31 gider 40000', '01-31 gider 10000'],
    2000,
  ],
] as const)('what merely stands beside wages is no payroll’s: %s %s', (kind, list, told, withheld) => {
  const { said, entries } = read(list, kind);
  expect(said).toEqual(told);
  expect(entries.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0)).toBe(withheld * 100);
});

test.each([
  // What both sides pay for a worker is 38,75 % of his gross wage, which has his own 15 %.
  ['Tarih;Personel;Brüt Maaş;SGK', '47500;18406,25', 58_781.25],
  ['Tarih;Adı Soyadı;Brüt Ücret;Net Ücret;Toplam SGK Primi', '47500;39535,76;18406,25', 58_781.25],
  ['Tarih;Personel;Brüt Maaş;SGK Primi (İşçi+İşveren);Gelir Vergisi', '47500;18406,25;792,09', 58_781.25],
  ['Tarih;Personel;Brüt Maaş;SGK;Net Maaş', '47500;7125;40375', 47_500],
  // A total with the employer's premium is the cost, one with both sides' has the worker's twice.
  ['Tarih;Personel;Brüt Maaş;SGK;Toplam', '47500;11281,25;58781,25', 58_781.25],
  ['Tarih;Personel;Brüt Maaş;SGK;Toplam', '47500;18406,25;65906,25', 58_781.25],
  ['Tarih;Personel;Brüt Maaş;Fazla Mesai;Toplam', '47500;5000;52500', 52_500],
  ['Tarih;Personel;Brüt Maaş;Fazla Mesai;Toplam;SGK İşveren', '47500;5000;52500;12468,75', 64_968.75],
  ['Tarih;Personel;Brüt Maaş;SGK;İşsizlik', '47500;16981,25;1425\nTOPLAM;;47500;16981,25;1425', 58_781.25],
])('a wage and the premium that is transferred for it are costs once: %s', (headings, row, sum) => {
  const { entries, doubts } = read(`${headings}\n28.01.2025;Can Al;${row}`, 'gider');
  expect(entries.reduce((all, { amountMinor }) => all + amountMinor, 0) / 100).toBe(sum);
  expect(doubts).toEqual([]);
});

test.each([
  ['Tarih;Personel;Net Maaş;SGK Primi', '34000;15500', 49_500, 0],
  ['Tarih;Ad Soyad;Net Maaş;SGK', '34000;15500', 49_500, 0],
  ['Tarih;Adı Soyadı;Net Ücret;SGK', '34000;15500', 49_500, 0],
  ['Tarih;Adı Soyadı;SGK;Ele Geçen', '15500;34000', 49_500, 0],
  ['Tarih;Personel;Net Maaş;Avans;Ödenen;SGK Primi', '34000;4000;30000;15500', 49_500, 0],
  ['Tarih;Adı Soyadı;Bankadan;Elden;Toplam Maaş;SGK', '31000;3000;34000;15500', 49_500, 0],
  ['Tarih;Personel;Net Maaş;Prim;Ödenen;SGK', '33000;1000;34000;15500', 49_500, 0],
  ['Tarih;Personel;Net Ücret;SGK İşçi;SGK İşveren;SGK Toplam', '34000;5500;10000;15500', 49_500, 0],
  ['Tarih;Personel;Net Maaş;SGK Primi;Teşvik;Ödenecek SGK', '34000;16500;1000;15500', 49_500, 0],
  ['Tarih;Personel;Net Maaş;SGK Primi (Toplam);Gelir Vergisi;Damga Vergisi', '34000;15500;45;5', 49_550, 45],
])('without a gross wage the net one is a cost beside its premium: %s', (headings, row, sum, tax) => {
  const { entries, doubts } = read(`${headings}\n28.01.2025;Can Al;${row}`, 'gider');
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    entries.reduce((all, entry) => all + entry[field], 0) / 100;
  expect([sumOf('amountMinor'), sumOf('withholdingMinor')]).toEqual([sum, tax]);
  expect(doubts).toEqual([]);
});

test('a net wage counts beside the premium with which it makes the total', () => {
  const list = 'Ay;Net Maaş;SGK Primi;Toplam\nOcak 2025;28.000;12.000;40.000';
  const { said, doubts } = read(list, 'gider');
  expect(said).toEqual(['01-31 gider 28000', '01-31 gider 12000']);
  expect(doubts).toEqual([]);
});

test.each([
  ['', 'Tarih;Gelirler;Tutar;Giderler;Tutar\n05.01.2025;Aidat;520;Bekçi;280\n20.01.2025;;;Su;60'],
  [
    ' and days of their own',
    'Tarih;Satışlar;TL;Tarih;Masraflar;TL\n05.01.2025;Aidat;520;05.01.2025;Bekçi;280\n;;;20.01.2025;Su;60',
  ],
])('what was received and what was spent may have one name for their amounts%s', (_, list) => {
  const { entries } = read(list, 'gelir');
  expect(entries.map((one) => [one.entryDate, one.kind, one.description, one.amountMinor])).toEqual([
    ['2025-01-05', 'gelir', 'Aidat', 520_00],
    ['2025-01-05', 'gider', 'Bekçi', 280_00],
    ['2025-01-20', 'gider', 'Su', 60_00],
  ]);
});

test('pieces that came and went are no money', () => {
  const { entries } = read('Tarih;Satış;Adet;Alış;Adet\n05.01.2025;Ekmek;50;Un;60', null);
  expect(entries).toEqual([]);
});

test.each([
  ['Ay;Moda Daire Kirası;Üst Kat Kirası;Dükkan Kirası\nOcak;240;400;390', 'gelir 240, gelir 400, gelir 390'],
  [
    'Ay;Moda Daire Kirası;Moda Daire Aidatı;Kadıköy Dairesi Kirası\nOcak;240;50;390',
    'gelir 240, gelir 50, gelir 390',
  ],
  ['Ay;Servis geliri;Özel Tur;Yakıt gideri\nOcak;45.000;5.000;900', 'gelir 45000, gelir 5000, gider 900'],
  ['Ay;Servis geliri;Tur;Yakıt gideri\nOcak;45.000;5.000;900', 'gelir 45000, gelir 5000, gider 900'],
  ['Ay;Servis geliri;Tur;Yakıt gideri\nOcak;45.000;22;900', 'gelir 45000, gider 900'],
])('a word that also says how many or which leaves out no money: %s', (list, said) => {
  expect(
    read(list, 'gelir')
      .said.map((one) => one.slice(6))
      .join(', '),
  ).toBe(said);
});

test.each([
  ['Ay;Kira;Aidat;Elektrik;Maaş;Toplam\nOcak;300;20;16;280;616', 'gider', 'gider 300+20+16+280', ''],
  ['Tarih;Kira;Bina Aidatı;Toplam\n31.01.2025;300;20;320', 'gider', 'gider 300+20', ''],
  ['Tarih;Kira;Aidat;Toplam\n31.01.2025;300;20;320', 'gelir', 'gelir 300+20', ''],
  ['Ay;Kira;Aidat;Elektrik\nOcak;300;20;16', 'gider', 'gider 300+20+16', ''],
  ['Ay;Aidat;Elektrik;Su\nOcak;300;20;16', 'gider', 'gelir 300, gider 20+16', ': Aidat.'],
] as const)('an office pays dues behind its rent, as its user says: %s (%s)', (list, kind, said, asked) => {
  const { entries, doubts } = read(list, kind);
  const sides = [...Map.groupBy(entries, (one) => one.kind)].map(
    ([side, own]) => `${side} ${own.map(({ amountMinor }) => amountMinor / 100).join('+')}`,
  );
  expect(sides.join(', ')).toBe(said);
  expect(doubts).toEqual(asked ? [expect.stringContaining(asked)] : []);
});

test.each(['Ciro;Not', 'Satış;Not', 'Hasılat;Gider;Not'])(
  'a remark beside a day’s takings takes none of it out: Tarih;%s',
  (headings) => {
    const cost = headings.includes('Gider') ? ';' : '';
    const days = ['KDV yatırıldı', 'kredi çekildi', '', ''].map(
      (note, day) => `0${day + 1}.03.2025;${day + 1}000${cost};${note}`,
    );
    const { entries, unsure } = read(`Tarih;${headings}\n${days.join('\n')}`, 'gelir');
    expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual([1000, 2000, 3000, 4000]);
    expect(unsure).toEqual([]);
  },
);

test('a loan far above a till’s days is none of its takings', () => {
  const { said } = read(
    'Tarih;Ciro;Not\n01.03.2025;1000;\n02.03.2025;1200;\n03.03.2025;50000;kredi çekildi',
    'gelir',
  );
  expect(said).toEqual(['03-01 gelir 1000', '03-02 gelir 1200']);
  const feast = read('Tarih;Ciro;Not\n01.03.2025;1000;\n02.03.2025;6000;KDV yatırıldı', 'gelir');
  expect(feast.said).toEqual(['03-01 gelir 1000', '03-02 gelir 6000']);
});

test.each(['Toplam', 'Alınan'])('a job’s “%s” that was rounded down is what was agreed', (whole) => {
  const jobs = ['2500;1350;3850', '1200;400;1500', '3100;950;4050'].map(
    (job, at) => `0${at + 2}.10.2025;Ece;${job}`,
  );
  const { entries } = read([`Tarih;Müşteri;İşçilik;Malzeme;${whole}`, ...jobs].join('\n'), 'gelir');
  expect(new Set(entries.map(({ kind }) => kind))).toEqual(new Set(['gelir']));
  expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(9400_00);
});

test('a workbook’s row without its last part and its sum is read', () => {
  const rows = [
    ['Tarih', 'Müşteri', 'İşçilik', 'Malzeme', 'Toplam'],
    ['02.10.2025', 'Ece', 2500, 1350, 3850],
  ];
  const short = [
    ['05.10.2025', 'Can', 1200, 400, 1600],
    ['09.10.2025', 'Ali', 900],
  ];
  const [sheet] = prepareBookSheets([{ name: '', rows: [...rows, ...short] }], PERIOD);
  expect(detectBookImportLayout(sheet?.rows ?? [])?.mapping.date).toBe(0);
});

test.each(['Fatura;Fiş', 'Aidat;Yemek', 'Yakıt;Mama', 'Kira;Elektrik'])(
  'a type that tells the paper or what a row was for leaves the kind to the list’s user: %s',
  (types) => {
    const [one, other] = types.split(';');
    const list = `Tarih;Tür;Müşteri;Tutar\n01.10.2025;${one};Ali;1240\n02.10.2025;${other};Ece;980`;
    expect(read(list, 'gider').said).toEqual(['10-01 gider 1240', '10-02 gider 980']);
  },
);

test.each([
  ['Müşteri;Tutar;KDV %20;Fatura', 'Ada;500;100;600', 'Ege;500;100;600'],
  ['Yer;İşçilik;Malzeme;Toplam;Alındı;Kalan', 'Ev;400;100;500;500;', 'Okul;500;;500;;500'],
])('“%s” is money and no paper’s number where the other amounts prove it', (headings, one, other) => {
  const { entries } = read(`Tarih;${headings}\n05.03.2025;${one}\n06.03.2025;${other}`, 'gelir');
  expect(entries.map(({ documentNo }) => documentNo || null)).toEqual(entries.map(() => null));
  expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(1000_00);
});

test.each(['Gider;Mazot', 'Deterjan;Mazot'])(
  'beside a price “Alınan” is what came of it, and “%s” are costs',
  (costs) => {
    const list = `Tarih;Müşteri;Tutar;Alınan;${costs}\n05.03.2025;Ada;800;800;120;300\n06.03.2025;Ece;1.200;700;;\n07.03.2025;Can;600;600;;`;
    expect(read(list, 'gelir').said).toEqual([
      '03-05 gelir 800',
      '03-05 gider 120',
      '03-05 gider 300',
      '03-06 gelir 1200',
      '03-07 gelir 600',
    ]);
  },
);

test.each(['Market;Kira;Fatura', 'Fatura;Kira;Market'])('among costs “Fatura” is one: %s', (headings) => {
  const list = `Tarih;${headings}\n05.03.2025;;900;\n06.03.2025;70;;\n07.03.2025;;;297`;
  expect(read(list, 'gider').said).toEqual(['03-05 gider 900', '03-06 gider 70', '03-07 gider 297']);
});

test.each([
  ['Ücret;Stopaj;KDV;Net tutar', '1000;200;200;1000', '500;;100;600'],
  ['Makbuz tutarı;%20 kesinti;KDV;Ele geçen', '1000;200;200;1000', '500;;100;600'],
  ['Fatura tutarı;Stopaj;Hesaba yatan;KDV oranı', '1200;200;1000;20', '600;;600;20'],
  // Of 1.000 the tax is a fifth, so the VAT is 200.
  ['Fatura (KDV dahil);Kesilen vergi;Yatan', '1200;200;1000', '600;;600'],
  ['Bedel;GV;Toplam', '1000;200;800', '500;;500'],
  ['Brüt;GV (%20);KDV (%20);Net ödenecek', '1000;200;200;1000', '500;;100;600'],
])(
  'a fee less its tax and with its VAT is what came, whatever these are called: %s',
  (headings, one, other) => {
    const list = `Tarih;Müşteri;${headings}\n05.03.2025;Ada Ltd.;${one}\n06.03.2025;Can;${other}`;
    const { entries } = read(list, 'gelir', 'serbest_meslek');
    expect(entries.map((one) => [one.amountMinor, one.withholdingMinor, one.collected])).toEqual([
      [1000_00, 200_00, true],
      [500_00, 0, true],
    ]);
  },
);

test.each([
  ['Nakit;Kart;KDV oranı', ''],
  ['Nakit (KDV dahil);Kart (KDV dahil);KDV oranı', ''],
  ['Saç (KDV dahil);Sakal (KDV dahil);KDV oranı;Toplam', ';360'],
  ['Nakit (KDV dahil);Kart (KDV dahil);KDV oranı;Gider', ';90'],
])(
  'a day’s takings in two columns have their VAT in them where one rate stands beside: %s',
  (headings, more) => {
    const list = `Tarih;${headings}\n05.03.2025;240;120;20${more}\n06.03.2025;120;;20${more && ';120'}`;
    const sold = read(list, 'gelir').entries.filter(({ kind }) => kind !== 'gider');
    const sumOf = (field: 'amountMinor' | 'vatMinor') => sold.reduce((sum, one) => sum + one[field], 0);
    expect([sumOf('amountMinor'), sumOf('vatMinor')]).toEqual([400_00, 80_00]);
  },
);

test('a type that tells no side beside others that do is asked about', () => {
  const list = 'Tarih;Tür;Tutar\n01.10.2025;Satış;500\n02.10.2025;Malzeme;80\n03.10.2025;Hurda;70';
  expect(read(list)).toMatchObject({
    said: ['10-01 emtia_satis 500', '10-02 gider 80'],
    questions: [expect.objectContaining({ found: expect.stringContaining('toplam 70,00 ₺') })],
  });
});

test.each([
  ['Müşteri;Ders Sayısı;Ders Ücreti;Alınan', 'Mira Tan;3;900'],
  ['Müşteri;İş;Adres;Alınan', 'Mira Tan;Musluk;Ev'],
  ['Yer;İş;Gelen', 'Ferah Apt.;Musluk'],
  ['Danışan;Seans;Ödenen', 'Mira Tan;3'],
  ['Müşteri;Karakter;Ücret', 'Mira Tan;4130'],
])('what customers paid is income, whatever it is called: %s', (headings, cells) => {
  const list = `Tarih;${headings}\n02.10.2025;${cells};2700\n03.10.2025;${cells};2700`;
  expect(read(list, 'gelir').said).toEqual(['10-02 gelir 2700', '10-03 gelir 2700']);
});

test.each([
  ['Ücret;Gider', ['600;', '325;60'], [925, 60]],
  ['Öğrenci;Ders Ücreti;Yakıt', ['Ece;850;', 'Can;1.700;1.200'], [2550, 1200]],
  ['Müşteri;Toplam Ücret;Kapora;Kalan;Masraf', ['Ece;600;100;500;', 'Can;325;100;225;60'], [925, 60]],
  ['İsim;Ürün;Para;Gider', ['Ece;paça;600;', 'Can;perde;325;60'], [925, 60]],
  ['Müşteri;Fiyat;Malzeme', ['Ece;600;', 'Can;325;60'], [925, 60]],
  ['Paket;Kazanç;Yakıt', ['23;2.116;310', '19;1.748;'], [3864, 310]],
  ['Mekan;Kaşe;Yol', ['Moda;4.116;150', 'Bar;3.748;120'], [7864, 270]],
  ['Mekan;Kaşe;Geçen yıl', ['Moda;4.116;3.950', 'Bar;3.748;3.120'], [7864, 0]],
  ['Paket;Kazanç;Yakıt;Eve götürdüğüm', ['23;2.116;310;500', '19;1.748;;450'], [3864, 310]],
  ['Paket;Gelir;Yakıt', ['23;2.116;310', '19;1.748;'], [3864, 310]],
  [
    'Müşteri;Paket fiyatı;Kapora;Teslimde alınan;Albüm masrafı',
    ['Ece;600;100;500;', 'Can;325;100;225;60'],
    [925, 60],
  ],
  ['Adres;İş tutarı;Malzeme;Avans;Kalan', ['Moda;600;90;100;500', 'Fener;325;60;125;200'], [925, 150]],
  ['Müşteri;Satış Tutarı;Ödediği', ['Ece;600;100', 'Can;325;325'], [925, 0]],
  // An owner's taxi and what he gave its driver.
  ['Plaka;Hasılat;Verilen;Kalan', ['34 A 1;600;100;500', '34 A 2;325;125;200'], [925, 225]],
  ['Danışan;Seans Ücreti;Gider', ['Ece;600;', 'Can;325;60', 'Ada;400;'], [1325, 60]],
  ['Müşteri;Muayene;Lab', ['Ece;600;', 'Can;325;60', 'Ada;400;'], [1325, 60]],
  ['Müşteri;Kesim;Ürün', ['Ece;600;', 'Can;325;60', 'Ada;400;'], [1385, 0]],
  ['Nakit;Kart;Alınan Mal', ['500;100;', '300;25;60'], [925, 60]],
  ['Toplam;Toptancıya Ödenen', ['600;', '325;60'], [925, 60]],
  ['Nakit;Kart;Fatura', ['500;100;', '300;25;60'], [925, 60]],
  ['Nakit;POS;Toptancı', ['500;100;', '300;25;60'], [925, 60]],
  ['Sabah;Akşam;Gider;Mazot', ['500;100;;90', '300;25;60;'], [925, 150]],
  ['Gelen para;Usta;Çay', ['600;;10', '325;60;'], [925, 70]],
  ['Ad Soyad;Ücret;Yakıt', ['Ali Kaya;600;', 'Can Er;325;60'], [925, 60]],
  ['Müşteri;Tutar;Kargo', ['Ece;600;', 'Can;325;60'], [925, 60]],
  ['Tarla Sahibi;Tutar;Mazot', ['Ali Kaya;600;', 'Can Er;325;60'], [925, 60]],
  ['Ad Soyad;Prim Günü;Maaş', ['Ali Kaya;30;28.000', 'Can Er;30;30.000'], [0, 58_000]],
  // A kiosk earns only what it keeps of others' money.
  ['Yüklenen Kontör;Kazanç', ['6.000;300', '4.000;200'], [500, 0]],
  ['Hizmet Bedeli;Tahsil Edilen Fatura', ['300;6.000', '200;4.000'], [500, 0]],
  ['Para;Telefon', ['600;', '325;60'], [925, 60]],
  ['Kazanç;Komisyon;Teşvik primi;Hesaba Geçen', ['600;90;;510', '300;45;25;280'], [925, 135]],
  ['Oda;Ücret;Gider', ['101;600;', '104;325;60'], [925, 60]],
  ['Dükkan;Paket', ['500;100', '300;25'], [925, 0]],
  ['Kasa 1;Kasa 2', ['500;100', '300;25'], [925, 0]],
  ['Gün Sonu;Market;Elektrik', ['2.116;310;', '1.748;;160'], [3864, 470]],
  ['Günlük;Personel;Yol', ['2.116;800;30', '1.748;800;25'], [3864, 1655]],
  ['Müşteri;Fiyat;Fatura;Yakıt', ['Ece;600;101;', 'Can;325;102;60'], [925, 60]],
  ['Öğrenci;Gelir;Benzin', ['Ece;2.116;310', 'Can;1.748;'], [3864, 310]],
  ['Müşteri;Hesap;Verdi;Kaldı', ['Ece;2.800;1.000;1.800', 'Can;975;500;475'], [3775, 0]],
  ['Kitap;Aldığım;Sattığım', ['Roman;150;310', 'Şiir;120;248'], [558, 270]],
  ['Müşteri;En (cm);Boy (cm);Ücret', ['Ece;120;90;1.250', 'Can;80;200;800'], [2050, 0]],
  ['Hakediş;Prim;Toplam', ['2.116;150;2.266', '1.748;120;1.868'], [4134, 0]],
  // Takings may rise from day to day, and lessons are no number of them.
  ['Öğrenci;Ders;Kitap', ['Ece;600;100', 'Can;700;100', 'Ali;800;100'], [2400, 0]],
  ['Plaka;Alınan;Telefon', ['34 A 1;900;', '06 C 2;1.100;300'], [2000, 300]],
  ['Açıklama;Gelen;Noter', ['araç;900;', 'ev;1.100;300'], [2000, 300]],
  ['İsim;Ürün;Tutar;Gider', ['Ece;paça;600;', 'Can;perde;325;60'], [925, 60]],
  ['Müşteri;Bedel;Avans', ['Ece;600;100', 'Can;325;100'], [925, 0]],
  ['Ürün;Ücret;Avans;Borç', ['paça;600;100;500', 'perde;325;100;225'], [925, 0]],
  ['Müşteri;Para;Tahsilat', ['Ece;600;100', 'Can;325;325'], [925, 0]],
  ['İsim;Parça;Tanesi;Toplam Ücret', ['Ece;2;300;600', 'Can;1;325;325'], [925, 0]],
  ['İsim;Toplam;Ödendi;Malzeme Gideri', ['Ece;600;300;', 'Can;325;325;60'], [925, 60]],
  ['Yapılan iş;Alınan ücret;Parça maliyeti', ['fren;600;100', 'bakım;325;60'], [925, 160]],
  ['Öğrenci;Aylık Ücret;Ödediği', ['Ece;3.250;3.250', 'Can;3.500;3.500'], [6750, 0]],
  ['Müşteri;Tutar;Teslimat;Toplam', ['Ece;3.250;100;3.350', 'Can;3.500;125;3.625'], [6975, 0]],
  ['Müşteri;İşçilik;Yemek', ['Ece;600;', 'Can;325;60'], [925, 60]],
  // A garage sells its parts as well.
  ['Müşteri;İşçilik;Parça', ['Ece;600;', 'Can;325;60', 'Ada;400;'], [1385, 0]],
  // What whoever did the work gets of its price is a cost.
  ['Plaka;İşçilik;Parça;Usta hakkı', ['34 A 1;600;300;240', '06 C 2;325;60;130'], [1285, 370]],
  ['Kuaför;Ciro;Payı', ['Ayşe;1.000;300', 'Can;1.400;420'], [2400, 720]],
  // The state pays a part of what glasses cost, and no premium.
  ['Ad Soyad;Tutar;SGK', ['Ece;3.000;1.200', 'Can;2.500;1.200'], [5500, 0]],
  ['Personel;İşlem;Ücret;Prim', ['Ayşe;Kesim;1.000;300', 'Can;Boya;1.400;420'], [2400, 720]],
  // Whoever pays a staff has earned it in what stands beside it.
  ['Kurs;Öğretmen maaşı;Yemek', ['2.116;800;30', '1.748;800;25'], [3864, 1655]],
  ['Veli ödemeleri;Maaş;Kira', ['2.116;800;30', '1.748;800;25'], [3864, 1655]],
])(
  'what work brings is earned, and what stands beside it as its figures and names tell: %s',
  (headings, cells, sums) => {
    const { entries } = read(
      `Tarih;${headings}\n${cells.map((row, at) => `0${at + 1}.10.2025;${row}`).join('\n')}`,
      'gelir',
    );
    const sumOf = (isSale: boolean) =>
      entries.reduce(
        (sum, { kind, amountMinor }) => sum + (SALES_KINDS.includes(kind) === isSale ? amountMinor : 0),
        0,
      ) / 100;
    expect([sumOf(true), sumOf(false)]).toEqual(sums);
  },
);

test.each([
  ['Açıklama;Tutar;Masraf', ['EFT Ada Gıda;-1.501;-3', 'EFT Bora;-1.601;-3']],
  ['Eleman;Ücret;Sigorta', ['Ali Kaya;1.501;300', 'Veli Can;1.601;320']],
  ['Avukat Ücreti;Kira', ['1.501;300', '1.601;320']],
  ['Muhasebe Ücreti;Gider', ['1.501;300', '1.601;320']],
  ['Malzeme;Tutar;Gider', ['Un;1.501;30', 'Şeker;1.601;35']],
  ['Açıklama;Ücret;Gider', ['Kira;1.501;', 'Saç kesim;1.601;320']],
])('what may have been spent is earned only if its user says so: %s', (headings, cells) => {
  const list = `Tarih;${headings}\n${cells.map((row, at) => `0${at + 1}.10.2025;${row}`).join('\n')}`;
  expect(read(list, 'gider').entries.filter(({ kind }) => kind !== 'gider')).toEqual([]);
});

test.each([
  ['Ay;Kaşe;Yol\nOcak;2.116;150\nŞubat;1.748;', [2116, 150, 1748]],
  ['EKİM 2025;;\nGün;Günlük;Market\n1;2.116;310\n2;1.748;', [2116, 310, 1748]],
  ['EKİM 2025;;\nGün;Satış;Gider\n1;2.116;310\n2;kapalı;\n3;1.748;', [2116, 310, 1748]],
  [
    'Tarih;Dana;Kuzu;Toplam\n01.10.2025;900;200;1.100\n02.10.2025;PAZAR;;\n03.10.2025;700;50;750',
    [1100, 750],
  ],
  ['Tarih;Satış;Gider\n01.10.2025;2.116;310\n03.10.2025;1.748;\n;;\n;Hazırlayan: Ali;', [2116, 310, 1748]],
  ['Tarih;Toplam;Gider\n01.10.2025;2.116;310\n03.10.2025;1.748;\n;;Not: pos bozuktu', [2116, 310, 1748]],
  ['Satış Günü;Ürün;Tutar\n01.10.2025;gül;500\n03.10.2025;orkide;700', [500, 700]],
  ['Gün;Ocak;Şubat\n1;2.116;310\n2;1.748;500', [2116, 1748, 310, 500]],
  [';Ocak;Şubat\n1;2.116;310\n2;1.748;500', [2116, 1748, 310, 500]],
])('all that a month or a numbered day brought is known beside its costs: %s', (list, amounts) => {
  expect(read(list, 'gelir').entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(amounts);
});

test('a farmer’s premium is no exchange rate', () => {
  const rows = ['02.10.2025;Veli;2.000;40;40;1.920', '05.10.2025;Ali;3.000;60;60;2.880'];
  const { said, doubts } = read(
    ['Tarih;Müstahsil;Brüt;Stopaj;Bağ-Kur;Net', ...rows].join('\n'),
    'emtia_alis',
  );
  expect([said, doubts]).toEqual([['10-02 emtia_alis 2000', '10-05 emtia_alis 3000'], []]);
});

test.each([
  ['Gün Sonu;Pazar', ['2.116;310', '1.748;240'], 'Pazar'],
  ['Para;Market', ['2.116;310', '1.748;240'], 'Para'],
  ['Müşteri;Fiyat;Diğer', ['Ece;600;', 'Can;325;60'], 'Diğer'],
])(
  'what neither names nor figures tell beside all that came is asked about: %s',
  (headings, cells, asked) => {
    const { doubts } = read(
      `Tarih;${headings}\n${cells.map((row, at) => `0${at + 1}.10.2025;${row}`).join('\n')}`,
    );
    expect(doubts).toEqual([expect.stringContaining(`: ${asked}.`)]);
  },
);

test.each([
  ['Toptancı;Fatura Tutarı;Ödenen;Kalan Borç', ['Öz;600;100;500', 'Kaya;325;325;']],
  ['Toptancı;Alınan;Verilen;Kalan', ['Öz;600;100;500', 'Kaya;325;325;']],
  ['Firma;Mal Bedeli;Verilen', ['Öz;600;100', 'Kaya;325;325']],
  ['Firma;Tutar;Ödenen;Açık', ['Öz;600;100;500', 'Kaya;325;325;']],
])(
  'what a seller has got of his price is no second purchase, and nothing was sold: %s',
  (headings, cells) => {
    const list = `Tarih;${headings}\n${cells.map((row, at) => `0${at + 1}.10.2025;${row}`).join('\n')}`;
    expect(read(list, 'emtia_alis').said).toEqual(['10-01 emtia_alis 600', '10-02 emtia_alis 325']);
  },
);

test('whoever buys at an auction has paid its charges, too', () => {
  const list =
    'Tarih;Demet;Fiyat;Tutar;Rüsum;Toplam\n01.10.2025;10;45;450;9;459\n02.10.2025;20;38;760;15;775';
  expect(read(list, 'emtia_alis').said).toEqual(['10-01 emtia_alis 459', '10-02 emtia_alis 775']);
});

test.each([
  ['Hizmet Bedeli', ['120', '65', '290']],
  ['Kampanya İndirimi;Hizmet Bedeli', ['100;100', '0;65', '50;280']],
  ['Kargo;Kesinti', ['0;120', '0;65', '0;290']],
  ['Hesaba Geçen;İndirim;Kesinti', ['400;100;100', '260;0;65', '1.120;50;280']],
])('one share of each order is kept, though no column tells what was paid out: %s', (headings, cells) => {
  const rows = cells.map((own, at) => `S${at};0${at + 1}.10.2025;${[600, 325, 1450][at]};${own}`);
  const { entries } = read(`Sipariş No;Tarih;Ürün Bedeli;${headings}\n${rows.join('\n')}`, 'emtia_satis');
  const kept = entries.filter(({ kind }) => !SALES_KINDS.includes(kind));
  expect(kept.map(({ amountMinor }) => `${amountMinor / 100}`)).toEqual(
    cells.map((own) => own.split(';').at(-1)),
  );
});

test('a seller who calls his kitchen after his uncle lends nobody money', () => {
  const list =
    'Fatura No;Fatura Tarihi;Satıcı;Matrah;KDV\nF1;05.03.2025;Dayım Kebap Ltd. Şti.;100;10\nF2;05.03.2025;Halam Ev Yemekleri;90;9';
  expect(read(list, 'gider').doubts).toEqual([]);
});

test('a discount is no commission, though it is one share of each sale', () => {
  const rows = ['600;30;90;480', '800;40;120;640', '900;45;135;720'].map(
    (own, at) => `0${at + 1}.10.2025;${own}`,
  );
  const list = `Sipariş Tarihi;Ürün Bedeli;İndirim;Kesinti;Hesaba Geçen\n${rows.join('\n')}`;
  expect(read(list, 'gelir').doubts).toEqual([]);
});

test.each([
  ['a kuruş of rounding', 'Brüt Tutar;Komisyon;Net Tutar', '2.000,50;49,82;1.950,69', 49.82],
  ['a fee that was kept by itself', 'Satış Tutarı;Komisyon;Satıcı Hakediş', ';;-340,50', 340.5],
  ['charges with a minus', 'Sepet Tutarı;Hizmet Bedeli;Net', '2.000,50;-300,08;1.700,42', 300.08],
  ['a payout in other words', 'Tutar;Üye İşyeri Tutarı;Komisyon Tutarı', '2.000,50;1.950,68;49,82', 49.82],
])('%s leaves a platform’s sales and charges as they are', (_, headings, last, charged) => {
  const isPaidBefore = headings.startsWith('Tutar;');
  const sign = last.includes(';-300') ? '-' : '';
  const days = [1, 2, 3].map(
    (day) =>
      `0${day}.10.2025;${day}.000;${isPaidBefore ? `${day * 975};${day * 25}` : `${sign}${day * 25};${day * 975}`}`,
  );
  const { entries } = read(`Tarih;${headings}\n${days.join('\n')}\n04.10.2025;${last}`, 'emtia_satis');
  const sumOf = (some: typeof entries) => some.reduce((sum, { amountMinor }) => sum + amountMinor, 0) / 100;
  const isSold = ({ kind }: (typeof entries)[number]) => SALES_KINDS.includes(kind);
  expect(sumOf(entries.filter(isSold))).toBe(last.startsWith(';') ? 6000 : 8000.5);
  expect(sumOf(entries.filter((entry) => !isSold(entry)))).toBe(150 + charged);
});

test.each([
  [
    'orders, what came back and a monthly fee',
    'tarih;tür;açıklama;ürün satışları;satış ücretleri;fba ücretleri;toplam\n01.10.2025;Sipariş;Elbise;400;-60;-20;320\n02.10.2025;Sipariş;Elbise;300;-45;-20;235\n03.10.2025;Para İadesi;Elbise;-300;45;0;-255\n04.10.2025;Hizmet Ücreti;Abonelik;0;0;0;-199',
    [400, 299],
  ],
  [
    'what was handed on to the bank',
    'Tarih;İşlem Tipi;Sipariş No;Satış Tutarı;Komisyon;Net\n01.10.2025;Satış;1;400;60;340\n02.10.2025;Satış;2;300;45;255\n03.10.2025;Transfer;;;;-595',
    [700, 105],
  ],
  [
    'a penalty and a return without a minus',
    'Tarih;İşlem Tipi;Sipariş No;Satış Tutarı;Komisyon;Ceza;Net\n01.10.2025;Satış;1;400;60;50;290\n02.10.2025;Satış;2;300;45;0;255\n03.10.2025;İade;2;300;45;0;255',
    [400, 110],
  ],
  [
    'a coupon, which is a discount',
    'Tarih;Sipariş No;Satış Tutarı;Kupon;Komisyon;Net\n01.10.2025;1;400;0;60;340\n02.10.2025;2;300;25;45;230',
    [675, 105],
  ],
  [
    'a payout before the charges',
    'Tarih;İşlem Tipi;Brüt;Satıcı Hakediş;Hizmet Bedeli;BSMV\n01.10.2025;Satış;400;336;60;4\n02.10.2025;Satış;300;252;45;3',
    [700, 112],
  ],
  [
    'an order with a discount that came back, and the seller’s tax',
    'Sipariş No;Tarih;Satış Tutarı;İndirim;Komisyon;E-Ticaret Stopaj Kesintisi;Net\n1;01.10.2025;600;0;120;5;475\n2;02.10.2025;1250;50;240;10;950\n3;03.10.2025;840;0;168;7;665\n2;11.10.2025;-1250;-50;-240;-10;-950',
    [1440, 288],
  ],
])('a platform’s report counts as its figures prove it: %s', (_, list, sums) => {
  const { entries, doubts } = read(list, 'gelir');
  const sumOf = (isSale: boolean) =>
    entries.reduce(
      (sum, { kind, amountMinor }) => sum + (SALES_KINDS.includes(kind) === isSale ? amountMinor : 0),
      0,
    ) / 100;
  expect([sumOf(true), sumOf(false)]).toEqual(sums);
  expect(entries.some(({ kind }) => kind === 'kkeg')).toBe(false);
  expect(doubts).toEqual([]);
});

test.each([
  [
    'a way of payment that nobody used',
    'Tarih;Nakit;Kart;Havale;İndirim;Toplam Ciro\n01.10.2025;1.100;2.200;0,00;0;3.300\n02.10.2025;1.150;2.210,50;0,00;55;3.360,50',
    ['10-01 gelir 3300', '10-02 gelir 3360.5'],
  ],
  [
    'a commission’s rate',
    'Tarih;Sipariş No;Satış Tutarı;Oran;Komisyon;Net\n01.10.2025;S1;1.000;19;190;810\n02.10.2025;S2;2.450,50;19;465,60;1.984,90',
    ['10-01 emtia_satis 1000', '10-01 gider 190', '10-02 emtia_satis 2450.5', '10-02 gider 465.6'],
  ],
])('%s is no money and changes nothing', (_, list, said) => {
  expect(read(list, 'gelir').said).toEqual(said);
});

test('a till’s only sum is of what its user says that it sold', () => {
  const till = 'Tarih;Z No;Toplam Satış\n01.03.2025;1;1.200\n02.03.2025;2;2.400';
  expect(read(till, 'emtia_satis').said).toEqual(['03-01 emtia_satis 1200', '03-02 emtia_satis 2400']);
  const ofShop = 'Tarih;Ciro;İade;Faiz Geliri;Kira\n01.03.2025;1.200;100;10;50';
  expect(read(ofShop, 'emtia_satis').said.map((one) => one.slice(6))).toEqual([
    'emtia_satis 1200',
    'gelir 10',
    'emtia_satis -100',
    'gider 50',
  ]);
});

test('what was paid to a farmer after his tax is no profit of a purchase', () => {
  const list =
    'Tarih;Üretici;Alış Tutarı;Stopaj;Net Ödenen\n31.01.2025;Ali;10.000;200;9.800\n28.02.2025;Can;20.000;400;19.600';
  expect(read(list, 'emtia_alis').said).toEqual(['01-31 emtia_alis 10000', '02-28 emtia_alis 20000']);
  const ofExchange =
    'Tarih;Üretici;Alış Tutarı;Stopaj;Borsa Tescil;Net Ödenen\n31.01.2025;Ali;10.000;200;20;9.780\n28.02.2025;Can;20.000;400;40;19.560';
  expect(read(ofExchange, 'emtia_alis').said).toEqual(['01-31 emtia_alis 10000', '02-28 emtia_alis 20000']);
  expect(read(list.split('\n').slice(0, 2).join('\n'), 'emtia_alis').said).toEqual([
    '01-31 emtia_alis 10000',
  ]);
  const ofShop =
    'Tarih;Satış;Maaş;Muhtasar;Stopaj;Net Kâr\n31.01.2025;30.000;10.000;300;100;19.600\n28.02.2025;40.000;10.000;300;100;29.600';
  expect(read(ofShop).said).toContain('01-31 gider 100');
});

test.each([
  'Satış;KDV;Alış;KDV\n02.03.2025;1.000;200;;\n03.03.2025;;;1.000;100',
  'Satış;KDV;Toplam;Alış;KDV;Toplam\n02.03.2025;1.000;200;1.200;;;\n03.03.2025;;;;1.000;100;1.100',
  'Satış;Hes. KDV;Alış;İnd. KDV\n02.03.2025;1.000;200;;\n03.03.2025;;;1.000;100',
  'Satış Matrahı;Satış KDV’si;Alış Matrahı;Alış KDV’si\n02.03.2025;1.000;200;;\n03.03.2025;;;1.000;100',
  'KDV Dahil Satış;KDV Dahil Alış;KDV\n02.03.2025;1.200;;200\n03.03.2025;;1.100;100',
  'KDV’li Satış;KDV’li Alış;KDV Oranı\n02.03.2025;1.200;;20\n03.03.2025;;1.100;10',
])('sales and purchases beside one another have each their own VAT: %s', (list) => {
  const { said, doubts } = read(`Tarih;${list}`);
  expect(said).toEqual(['03-02 emtia_satis 1000 %20=200', '03-03 emtia_alis 1000 %10=100']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Tarih;Terminal No;Taksit;İşlem Tutarı;Komisyon;Katkı Payı;Net Tutar', '00123456;1'],
  ['Sipariş Tarihi;Sipariş No;Adet;Satış Fiyatı;Komisyon Tutarı;Hizmet Bedeli;Satıcı Hakedişi', '900001;2'],
])('what a bank or a marketplace takes its commission off was sold: %s', (headings, row) => {
  const list = `${headings}\n01.03.2025;${row};1.200;24;6;1.170\n02.03.2025;${row};400;8;2;390`;
  const { said, doubts } = read(list, 'emtia_satis');
  expect(said.map((one) => one.slice(6)).join()).toBe(
    'emtia_satis 1200,gider 24,gider 6,emtia_satis 400,gider 8,gider 2',
  );
  expect(doubts).toEqual([]);
});

test.each([
  'Satış Tutarı;KDV Oranı;Komisyon;Kargo;Hakediş',
  'KDV Dahil Satış Tutarı;Komisyon;Kargo;KDV Oranı;Hakediş',
  'Ürün Tutarı;Komisyon;Kargo;Hakediş;KDV Oranı',
])('buyers pay their VAT with the price of an order, and every seller his marketplace: %s', (headings) => {
  const values = { KDV: '20', Kom: '180', Kar: '50', Hak: '970' } as Record<string, string>;
  const cells = headings
    .split(';')
    .map((one) => (/^KDV Dahil/.test(one) ? '1.200' : (values[one.slice(0, 3)] ?? '1.200')));
  const { said, doubts } = read(
    `Tarih;Sipariş No;${headings}\n01.03.2025;1;${cells.join(';')}\n02.03.2025;2;${cells.join(';')}`,
  );
  const order = ['emtia_satis 1000 %20=200', 'gider 180', 'gider 50'];
  expect(said.map((one) => one.slice(6))).toEqual([...order, ...order]);
  expect(doubts).toEqual([]);
});

test.each(['İptal Edildi', 'İade Edildi', 'İade', 'Teslim Edilemedi', 'Müşteri vazgeçti'])(
  'an order whose state is “%s” was not sold, and hides nothing of what was paid for the others',
  (state) => {
    const paid = `Sipariş No;Tarih;Durum;Satış Tutarı;Komisyon;Kargo Bedeli;Hakediş\n1;01.03.2025;Teslim Edildi;1.000;180;30;790\n2;02.03.2025;${state};1.500;0;0;0\n3;03.03.2025;Teslim Edildi;2.000;300;50;1.650`;
    const { said, doubts } = read(paid);
    expect(said.map((one) => one.slice(6)).join()).toBe(
      'emtia_satis 1000,gider 180,gider 30,emtia_satis 2000,gider 300,gider 50',
    );
    expect(doubts).toEqual([]);
    const plain = `Sipariş No;Tarih;Müşteri;Tutar;Durum\n1;01.03.2025;Ada;1.000;Teslim Edildi\n2;02.03.2025;Ece;700;${state}`;
    expect(read(plain, 'emtia_satis').said).toEqual(['03-01 emtia_satis 1000']);
  },
);

test.each([
  ['is sold, and its part named where no sum tells it', '2;04.03.2025;Kısmi İade;2.400', [1200, 2400], 1],
  [
    'is sold less what came back in a row of its own',
    '2;04.03.2025;Teslim Edildi;2.400\n2;06.03.2025;Kısmi İade;400',
    [1200, 2400, -400],
    0,
  ],
])('an order of which a part came back %s', (_, rows, sums, named) => {
  const list = `Sipariş No;Tarih;Durum;Tutar\n1;03.03.2025;Teslim Edildi;1.200\n${rows}\n3;07.03.2025;İade;500`;
  const { entries, warnings } = read(list, 'emtia_satis');
  expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(sums);
  expect(warnings).toHaveLength(named);
});

test.each(['Kg', 'Adet Sayısı', 'Koli'])('the price of one of many is not what was sold: %s', (heading) => {
  const list = `Tarih;Ürün;${heading};Satış Fiyatı;Alış Fiyatı\n05.03.2025;Elma;200;30;20\n06.03.2025;Armut;1;35;25`;
  expect(read(list).said).toEqual([]);
});

test.each([
  ['Açıklama;Tutar', 'Kazak;1.000', 'Kazak;-400', 'Kazak;-100'],
  ['Sipariş No;Tutar', '1;1.000', '1;400', '2;100'],
  ['Gelir;Gider', '1.000;', ';400', ';100'],
])(
  '“İade” in a marketplace’s account lowers the sales, and no purchases: %s',
  (headings, sale, back, charge) => {
    const rows = [`Satış;${sale}`, `İade;${back}`, `Komisyon;${charge}`].map((row) => `05.03.2025;${row}`);
    const { entries, doubts } = read(`Tarih;İşlem Tipi;${headings}\n${rows.join('\n')}`, 'gelir');
    const sumOf = (some: readonly BookEntryKind[]) =>
      entries.reduce((sum, one) => sum + (some.includes(one.kind) ? one.amountMinor : 0), 0);
    expect([sumOf(SALES_KINDS), sumOf(['gider'])]).toEqual([600_00, 100_00]);
    expect(doubts).toEqual([]);
  },
);

test('the carriage of an order that came back is a cost where its payout is as much below zero', () => {
  const list =
    'Sipariş No;Tarih;Satış Tutarı;Komisyon;Kargo Bedeli;Hakediş;Durum\n1;03.03.2025;1.000;200;65;735;Teslim Edildi\n2;04.03.2025;500;0;65;-65;İade Edildi\n3;05.03.2025;800;160;65;575;Teslim Edildi';
  expect(sidesOf(read(list).entries)).toEqual([1800, 555]);
});

test('an order that came back lowers no other, though its charges have a minus', () => {
  const list =
    'Sipariş No;Tarih;Durum;Satış Tutarı;Komisyon;Hakediş\n1;03.03.2025;Teslim Edildi;1.200;-180;1.020\n2;04.03.2025;İade;500;-75;-75\n3;05.03.2025;Teslim Edildi;800;-120;680';
  expect(read(list).said).toEqual([
    '03-03 emtia_satis 1200',
    '03-03 gider 180',
    // Its payout shows that the commission was kept all the same.
    '03-04 gider 75',
    '03-05 emtia_satis 800',
    '03-05 gider 120',
  ]);
});

test('freight that a wholesaler takes off his price is no VAT, and his buyer has earned nothing', () => {
  const list = 'Tarih;Toptancı;Tutar;Nakliye;Net Tutar\n05.03.2025;Ak Gıda;600;100;500';
  expect(read(list, 'gider').said).toEqual(['03-05 gider 500']);
});

test('what came back is no VAT, though it is a fifth of what is left', () => {
  const list =
    'Sipariş No;Tarih;Satış Tutarı;İade Tutarı;Net Tutar\n1;03.03.2025;1.200;0;1.200\n2;04.03.2025;2.400;400;2.000';
  const { entries, doubts } = read(list, 'emtia_satis');
  expect(entries.reduce((sum, { vatMinor }) => sum + vatMinor, 0)).toBe(0);
  expect(doubts).toEqual([]);
});

test.each([
  ['Süt Satışı;Yem;Veteriner;İşçilik', ['emtia_satis 900', 'gider 300', 'gider 200', 'gider 100']],
  ['Gazete Satışı;Piyango Komisyonu;Kira', ['emtia_satis 900', 'gelir 300', 'gider 200']],
])('a farmer’s feed is a cost, and a kiosk earns its commission on tickets: %s', (headings, said) => {
  const months = 'Ocak;900;300;200;100\nŞubat;800;250;150;90';
  expect(
    read(`Ay;${headings}\n${months}`)
      .said.slice(0, said.length)
      .map((one) => one.slice(6)),
  ).toEqual(said);
});

test('an amount of which the VAT beside it is a rate’s share only without it counts without it', () => {
  for (const headings of ['Tutar;KDV', 'Fatura Tutarı;KDV', 'Toplam Tutar;İçindeki KDV'])
    expect(
      read(`Tarih;Firma;${headings}\n05.01.2025;Ada;5.050;50\n06.01.2025;Bor;1.200;200`, 'gider').said,
    ).toEqual(['01-05 gider 5000 %1=50', '01-06 gider 1000 %20=200']);
});

test.each([
  'Toplam Satış;KDV;Gider\nOcak;12.000;2.000;500\nŞubat;13.200;2.200;600',
  'Satış;KDV;Toplam;Gider\nOcak;10.000;2.000;12.000;500\nŞubat;11.000;2.200;13.200;600',
])('a month’s sales count without their VAT beside its costs, which have none: %s', (list) => {
  expect(read(`Ay;${list}`).said.map((one) => one.slice(6))).toEqual([
    'emtia_satis 10000 %20=2000',
    'gider 500',
    'emtia_satis 11000 %20=2200',
    'gider 600',
  ]);
});

test('a column that is called VAT, and is that of entries without any, is asked about; the VAT that was paid isn’t', () => {
  const list = 'Tarih;Gelir;Gider;Verilen KDV\n02.03.2025;;1.000;100\n03.03.2025;;500;50';
  expect(read(list).doubts.join()).toContain('(toplam 150,00 ₺): Verilen KDV.');
  const paid = 'Ay;Satış;Kira;Ödenen KDV\nOcak;100.000;15.000;8.000\nŞubat;90.000;15.000;7.500';
  expect(read(paid).doubts).toEqual([]);
});

test('beside sales and purchases a column of categories tells the side of each row, and rent alone none', () => {
  const rows = '05.02.2025;Satış;8.000\n06.02.2025;Kira;5.000\n07.02.2025;Mal Alımı;2.000';
  for (const heading of ['Kategori', 'Tür', 'Kalem'])
    expect(read(`Tarih;${heading};Tutar\n${rows}`).said.map((one) => one.slice(6))).toEqual([
      'emtia_satis 8000',
      'gider 5000',
      'emtia_alis 2000',
    ]);
  const ofLandlord = 'Tarih;Kategori;Tutar\n06.02.2025;Kira;5.000\n08.02.2025;Hurda satışı;2.000';
  expect(read(ofLandlord, 'gelir').said.map((one) => one.slice(6))).toEqual(['gelir 5000', 'gelir 2000']);
});

test('a building’s costs among its dues are named where all of them count as received', () => {
  const list =
    'Tarih;Açıklama;Tutar\n05.01.2025;Daire 1 aidat;1.500\n06.01.2025;Asansör bakımı;2.400\n08.01.2025;Elektrik faturası;500';
  expect(read(list, 'gelir', 'isletme', true).doubts.join()).toContain('2 kayıt (toplam 2.900,00 ₺)');
  const dues = 'Tarih;Açıklama;Tutar\n05.01.2025;Daire 1 aidat;1.500\n06.01.2025;Kantin kirası;2.400';
  expect(read(dues, 'gelir', 'isletme', true).doubts).toEqual([]);
});

test('a discount before the VAT is no charge that was taken off a price with it', () => {
  const list =
    'Tarih;Fatura No;Müşteri;Tutar;İskonto;Net Tutar;KDV Oranı\n01.03.2025;1;Ada;1.000;100;900;20\n02.03.2025;2;Ece;500;50;450;20';
  expect(read(list, 'emtia_satis').doubts).toEqual([]);
});

test.each([
  [
    'an order that came back lowers its sale and its commission',
    'Tarih;Sipariş No;Durum;Satış Tutarı;Komisyon;Hakediş\n01.03.2025;1;Satış;3.000;450;2.550\n02.03.2025;2;İade;-1.000;-150;-850',
    ['emtia_satis 3000', 'gider 450', 'emtia_satis -1000', 'gider -150'],
  ],
  [
    'a marketplace’s tax is withheld from its sales, and no cost',
    'Tarih;Sipariş No;Satış Tutarı;Komisyon;Stopaj;Hakediş\n01.03.2025;1;1.200;180;10;1.010\n02.03.2025;2;600;90;5;505',
    ['emtia_satis 1200', 'gider 180', 'emtia_satis 600', 'gider 90'],
  ],
  [
    'sales are no cost of the turnover whose part they are',
    'Tarih;Ciro;Elden Satış;Bankaya Yatan\n01.03.2025;1.500;900;600\n02.03.2025;2.500;1.000;1.500',
    ['gelir 1500', 'gelir 2500'],
  ],
  [
    'sales on credit are a part of all sales',
    'Tarih;Toplam Satış;Veresiye Satış;Ödenen\n01.03.2025;1.500;900;600\n02.03.2025;2.500;1.000;1.500',
    ['gelir 1500', 'gelir 2500'],
  ],
  [
    'VAT in a row of its own is that of the sale before it, and what the till holds is no income',
    'Tarih;Açıklama;Giriş;Çıkış\n01.03.2025;Satış;1.500;\n02.03.2025;Satış KDV;300;\n03.03.2025;Kira;;900\n03.03.2025;KDV;;180\n26.03.2025;KDV;;70\n31.03.2025;Kasa mevcudu;650;',
    ['gelir 1500 %20=300', 'gider 900 %20=180'],
  ],
  [
    'a marketplace’s account has its charges and returns in rows with a minus, and what it paid out is no cost',
    'İşlem Tarihi;Sipariş No;İşlem Tipi;Tutar\n01.03.2025;1;Satış;900\n02.03.2025;2;İade;-400\n03.03.2025;3;Ödeme;-236\n04.03.2025;4;Satış;600\n05.03.2025;5;Kargo Faturası;-100',
    ['emtia_satis 900', 'emtia_satis -400', 'emtia_satis 600', 'gider 100'],
  ],
  [
    'the price of a marketplace’s order is a sale, its commission a cost with VAT, and what came to the bank neither',
    'Tarih;Paket No;Ürün Tutarı;Komisyon;Komisyon KDV;Hesaba Geçen\n01.03.2025;1;2.000;250;50;1.700\n02.03.2025;2;1.000;110;22;868',
    ['emtia_satis 2000', 'gider 250 %20=50', 'emtia_satis 1000', 'gider 110 %20=22'],
  ],
  [
    'each side has its own text behind its amount',
    'Tarih;Gelir;Açıklama;Gider;Açıklama\n02.01.2025;3.000;Satış;500;Kira\n03.01.2025;2.000;Satış;200;Bankaya yatan\n04.01.2025;900;Satış;100;Trafik cezası',
    ['gelir 3000', 'gider 500', 'gelir 2000', 'gelir 900', 'kkeg 100'],
  ],
  [
    'what was received of a job’s price is no cost of it',
    'Tarih;İşin Adı;İş Bedeli;Alınan;Kalan;Malzeme\n02.01.2025;Boya;3.000;3.000;0;50\n03.01.2025;Tadilat;7.000;3.500;3.500;200',
    ['gelir 3000', 'gider 50', 'gelir 7000', 'gider 200'],
  ],
  [
    'goods and costs have their VAT in a column each',
    'Tarih;Belge No;Açıklama;Alış;Alış KDV;Gider;Gider KDV;Satış;Satış KDV\n01.03.2025;1;Mal;100;10;;;;\n02.03.2025;2;Kira;;;200;40;;\n03.03.2025;3;Mal;;;;;500;50',
    ['emtia_alis 100 %10=10', 'gider 200 %20=40', 'emtia_satis 500 %10=50'],
  ],
  [
    'a year’s goods and costs have their VAT in a column each',
    'Ay;Satış;Satış KDV;Mal Alımı;Mal Alımı KDV;Gider;Gider KDV\nOcak;1.000;200;500;100;50;10\nŞubat;900;180;400;80;60;12',
    [
      'emtia_satis 1000 %20=200',
      'emtia_alis 500 %20=100',
      'gider 50 %20=10',
      'emtia_satis 900 %20=180',
      'emtia_alis 400 %20=80',
      'gider 60 %20=12',
    ],
  ],
  [
    'each column has its VAT beside it, whatever it is called',
    'Ay;Hizmet Geliri;Hizmet Geliri KDV;Malzeme;Malzeme KDV\nOcak;1.000;200;500;100\nŞubat;900;180;400;80',
    ['gelir 1000 %20=200', 'gider 500 %20=100', 'gelir 900 %20=180', 'gider 400 %20=80'],
  ],
  [
    'a marketplace’s account holds the seller’s tax and his money, which are no costs',
    'İşlem Tarihi;Sipariş No;İşlem Tipi;Tutar\n01.03.2025;1;Satış;1.000\n01.03.2025;1;Komisyon;-150\n04.03.2025;;E-Ticaret Stopajı;-8\n05.03.2025;;Hakediş Ödemesi;-842',
    ['emtia_satis 1000', 'gider 150'],
  ],
  ...[
    [
      'İşlem Tipi;Tutar',
      'Satış;600',
      'Komisyon;-90',
      'İade;-300',
      'Komisyon İadesi;45',
      'İade Kargo Bedeli;-60',
    ],
    [
      'İşlem Tipi;Borç;Alacak',
      'Satış;;600',
      'Komisyon;90;',
      'İade;300;',
      'Komisyon İadesi;;45',
      'İade Kargo Bedeli;60;',
    ],
  ].map(([head, ...rows]): [string, string, string[]] => [
    `what an order that came back costs and gives back, below “${head}”`,
    [`Tarih;Sipariş No;${head}`, ...rows.map((row) => `01.03.2025;1;${row}`)].join('\n'),
    ['emtia_satis 600', 'gider 90', 'emtia_satis -300', 'gider -45', 'gider 60'],
  ]),
  [
    'a sale counts with what is still owed of it, also beside costs',
    'Tarih;Müşteri;Satış;Tahsilat;Kalan;Gider\n01.03.2025;Ak;10.000;4.000;6.000;500\n02.03.2025;Bor;20.000;20.000;0;600',
    ['emtia_satis 10000', 'gider 500', 'emtia_satis 20000', 'gider 600'],
  ],
  [
    'what came of the sales is no other income where no column tells what is left',
    'Tarih;Satış;Tahsilat;Gider\n01.03.2025;10.000;4.000;500\n02.03.2025;20.000;20.000;600',
    ['emtia_satis 10000', 'gider 500', 'emtia_satis 20000', 'gider 600'],
  ],
  [
    'the tax of a shop’s rent is its cost among its orders',
    'Tarih;Sipariş No;Tür;Tutar\n01.03.2025;1;Satış;1.000\n02.03.2025;;Kira;-300\n02.03.2025;;Kira Stopajı;-60',
    ['emtia_satis 1000', 'gider 300', 'gider 60'],
  ],
  [
    'a marketplace’s tax is the seller’s beside a discount, too',
    'Tarih;Sipariş No;Satış Tutarı;İndirim;Komisyon;Stopaj;Hakediş\n01.03.2025;1;1.300;100;180;10;1.010\n02.03.2025;2;600;0;90;5;505',
    ['emtia_satis 1300', 'emtia_satis -100', 'gider 180', 'emtia_satis 600', 'gider 90'],
  ],
  [
    'what was paid by card is a part of the sales before it',
    'Tarih;Toplam Satış;Nakit;K.Kartı;Havale;Kira\n01.03.2025;1.500;900;500;100;70\n02.03.2025;2.500;1.000;1.500;0;0',
    ['gelir 1500', 'gider 70', 'gelir 2500'],
  ],
  [
    'what a taxi’s owner took is what the costs left, and fuel behind the takings is one of them',
    'Tarih;Günlük Hasılat;LPG;HGS;Patron\n01.03.2025;1.500;200;50;1.250\n02.03.2025;2.500;300;0;2.200',
    ['gelir 1500', 'gider 200', 'gider 50', 'gelir 2500', 'gider 300'],
  ],
])('%s', (_, list, said) => {
  const parsed = read(list);
  expect(parsed.said.map((one) => one.slice(6))).toEqual(said);
  expect(parsed.doubts).toEqual([]);
});

test('purchases by their VAT rates, and bases that come to a total, are no till’s sales', () => {
  expect(
    read('Tarih;Firma;%10 Alış;%20 Alış;Toplam\n02.03.2025;Ada;1.100;2.400;3.500', 'gider').said.join(),
  ).not.toMatch(/satis|gelir/);
  expect(
    read(
      'Tarih;Matrah %10;KDV %10;Matrah %20;KDV %20;Toplam\n02.03.2025;1.000;100;2.000;400;3.500',
      'emtia_satis',
    ).said,
  ).toEqual(['03-02 emtia_satis 1000 %10=100', '03-02 emtia_satis 2000 %20=400']);
});

test('what members pay for courses is income beside their dues, and their trainer a cost', () => {
  const { said } = read(
    'Tarih;Üye Aidatı;Kurs Ücreti;Antrenör;Saha Kirası\n31.01.2025;12.000;20.000;9.000;8.000',
  );
  expect(said).toEqual(['01-31 gelir 12000', '01-31 gelir 20000', '01-31 gider 9000', '01-31 gider 8000']);
});

test('what pays an invoice of the list is no cost again; where only words speak of a payment its user is asked', () => {
  const { said, skipped, doubts } = read(
    `Tarih;Belge;Cari;Açıklama;Gelir;Gider;KDV
    05.03.2025;F1;Metro Gıda A.Ş.;Mal;;1.000;10
    06.03.2025;F2;Metro Gıda A.Ş.;Mal;;500;5
    07.03.2025;;Metro Gıda;Ödeme;;1.515;0
    08.03.2025;F3;Ali Kaya;Dükkan kirası;;900;180
    09.03.2025;;Ali Kaya;Depo kirası;;300;0
    10.03.2025;;Ali Kaya;Havale;;500;0
    11.03.2025;A1;Yıldız Otel;Yıkama;2.000;;400
    12.03.2025;;;Yıldız Otel EFT;2.400;;0`,
  );
  expect(said).toEqual([
    '03-05 gider 1000 %1=10',
    '03-06 gider 500 %1=5',
    '03-08 gider 900 %20=180',
    '03-09 gider 300',
    '03-10 gider 500',
    '03-11 gelir 2000 %20=400',
  ]);
  expect(skipped.map(({ rowNo }) => rowNo)).toEqual([4, 9]);
  expect(doubts).toEqual([
    expect.stringContaining('ödemesi olabilir (toplam 500,00 ₺): “Havale (Ali Kaya)”'),
  ]);
});

test('a fine and an asset among the goods and costs of a shop’s cash book stay what their rows say', () => {
  const { said } = read(
    'Tarih;Açıklama;Mal Alışı;Gider;Satış\n05.03.2025;Un;900;;\n05.03.2025;Trafik cezası;;100;\n06.03.2025;Demirbaş alımı;;700;\n06.03.2025;Günlük satış;;;2.000',
  );
  expect(said).toEqual([
    '03-05 emtia_alis 900',
    '03-05 kkeg 100',
    '03-06 demirbas 700',
    '03-06 emtia_satis 2000',
  ]);
});

test.each([
  [
    'the VAT where they are its share',
    'Tarih;Açıklama;Gelir;Gider;Vergiler\n05.03.2025;Satış;1000;;200\n06.03.2025;Mal;;500;100',
    ['03-05 gelir 1000 %20=200', '03-06 gider 500 %20=100'],
  ],
  [
    'what was paid in a month',
    'Tarih;Gelir;Kira;Vergiler\n31.01.2025;90000;5000;4000',
    ['01-31 gelir 90000', '01-31 gider 5000'],
  ],
])('“Vergiler” are %s', (_, list, expected) => expect(read(list).said).toEqual(expected));

test('sales by their VAT rates are sold on a year’s page, and what stands below them is spent', () => {
  const { said } = read(';Ekim;Kasım\nSatışlar (%1);900;800\nSatışlar (%20);90;80\nMal alımı;500;400');
  expect(said).toEqual([
    '10-31 emtia_satis 900',
    '10-31 emtia_satis 90',
    '10-31 emtia_alis 500',
    '11-30 emtia_satis 800',
    '11-30 emtia_satis 80',
    '11-30 emtia_alis 400',
  ]);
});

/** Sheets by their names, a row for each line. */
function entriesOfSheets(sheets: Readonly<Record<string, string>>, period = PERIOD) {
  const given = Object.entries(sheets).map(([name, list]) => ({
    name,
    rows: list.split('\n').map((line) => line.split(';')),
  }));
  const prepared = prepareBookSheets(given, period);
  const {
    sheetIndex = 0,
    headerRow = 0,
    mapping = {},
  } = bestSheetLayout(prepared, detectBookImportLayout) ?? {};
  const rules = { headerRow, mapping, defaultKind: null, bookType: 'isletme' as const, livesOfDues: false };
  return parseBookImportRows(prepared[sheetIndex]?.rows ?? [], { ...rules, ...period }).entries.map(
    ({ entryDate, kind, amountMinor }) => `${entryDate} ${kind} ${amountMinor / 100}`,
  );
}

test.each<[string, Record<string, string>, string[]]>([
  [
    'that names the month of its days, and the months to come are empty',
    {
      'Ocak 2025': 'Gün;Açıklama;Gelir;Gider\n3;Satış;900;\n31;Kira;;90\n;TOPLAM;900;90',
      'Şubat 2025': 'Gün;Açıklama;Gelir;Gider\n3;Satış;800;\n30;Kira;;80\n;TOPLAM;800;80',
      'Mart 2025': 'Gün;Açıklama;Gelir;Gider\n;TOPLAM;0;0',
      'Nisan 2025': 'Gün;Açıklama;Gelir;Gider\n;TOPLAM;0;0',
    },
    ['2025-01-03 gelir 900', '2025-01-31 gider 90', '2025-02-03 gelir 800'],
  ],
  [
    'over the turn of the year, without a day',
    {
      Kasım: 'Açıklama;Gelir;Gider\nSatış;900;\nKira;;90\nKALAN;810;',
      Aralık: 'Açıklama;Gelir;Gider\nSatış;800;\nKira;;90\nKALAN;710;',
      Ocak: 'Açıklama;Gelir;Gider\nSatış;700;\nKira;;90\nKALAN;610;',
    },
    ['2025-11-30 gelir 900', '2025-11-30 gider 90', '2025-12-31 gelir 800', '2025-12-31 gider 90'],
  ],
  [
    'of which one has no costs',
    {
      Ocak: 'Gün;Nakit;Kart;Toplam;Gider\n3;300;600;900;50',
      Şubat: 'Gün;Nakit;Kart;Toplam;Gider\n3;300;500;800;',
    },
    ['2025-01-03 gelir 900', '2025-01-03 gider 50', '2025-02-03 gelir 800'],
  ],
  [
    'that may be no month',
    { 1: 'Açıklama;Gelir;Gider\nSatış;900;', 2: 'Açıklama;Gelir;Gider\nSatış;800;' },
    [],
  ],
])('a workbook has a sheet for each month %s', (_, sheets, expected) => {
  expect(entriesOfSheets(sheets)).toEqual(expected);
});

test.each<[string, string, readonly number[]]>([
  ['1. hafta', '2. hafta', [1, 8]],
  ['1-7', '8-14', [1, 8]],
  // The same days in two shops.
  ['1. hafta', '2. hafta', [1, 1]],
  // Whose days they are, only their user knows.
  ['Ali', 'Veli', [1, 8]],
])(
  'a list goes on from sheet “%s” to “%s” where the days from %s on follow each other',
  (one, other, days) => {
    const [first, second] = days.map(
      (day) => `Tarih;Ciro;Malzeme\n0${day}.03.2025;90${day};\n0${day + 1}.03.2025;800;70`,
    );
    const count = one !== 'Ali' && days[0] !== days[1] ? 6 : 3;
    expect(entriesOfSheets({ [one]: first ?? '', [other]: second ?? '' })).toHaveLength(count);
  },
);

test.each([
  [
    'Toplam tedavi;Taksit no;Bu ay ödenen;Ödeme günü;Kalan bakiye',
    ['6000;1;600;05.03.2025;5400', '6500;3;650;06.03.2025;4550'],
  ],
  ['Kurs ücreti;Taksit;Ödenen;Tarih;Kalan', ['3000;300;300;05.03.2025;2700', '9500;950;950;06.03.2025;7600']],
])('of a price that is paid by instalments the one that came is income: %s', (headings, rows) => {
  const list = `Hasta;${headings}\n${rows.map((row, at) => `Hasta ${at};${row}`).join('\n')}`;
  const { entries } = read(list, null, 'serbest_meslek');
  expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(1250_00);
});

test.each<[string, string, string[]]>([
  // An agency keeps its share of a musician's fee.
  [
    'Tarih;Mekan;Kaşe;Ajans payı;Bana kalan;Yol',
    '05.03.2025;Bar;2000;300;1700;50\n06.03.2025;Otel;1500;200;1300;',
    ['gelir 2000', 'gider 300', 'gider 50', 'gelir 1500', 'gider 200'],
  ],
  // The days of the sessions count them.
  [
    'Danışan;1. seans;2. seans;Seans ücreti;Aylık toplam;Ödeme tarihi',
    'Ali;02.03.2025;09.03.2025;1500;3000;20.03.2025\nEce;03.03.2025;;1500;1500;21.03.2025',
    ['gelir 3000', 'gelir 1500'],
  ],
  [
    'Çocuk;Aylık;Ödenen;Tarih',
    'Ali;9000;9000;01.03.2025\nEce;8000;8000;02.03.2025',
    ['gelir 9000', 'gelir 8000'],
  ],
  ['Tarih;Kategori;Not;Miktar', '01.03.2025;Ofis;kalem;120', ['gelir 120']],
])('a list that names its amounts otherwise opens with them: %s', (headings, rows, expected) => {
  expect(read(`${headings}\n${rows}`, 'gelir').said.map((one) => one.slice(6))).toEqual(expected);
});

test.each([
  ['Dosya masrafı', 1],
  ['Kırtasiye gideri', 0],
])('what a lawyer pays for a case may be his client’s: %s', (heading, asked) => {
  const list = `Tarih;Gider;Büro gideri;${heading}\n05.03.2025;kalem;80;\n06.03.2025;tebligat;;120`;
  expect(read(list, 'gider', 'serbest_meslek').doubts).toHaveLength(asked);
});

test.each([
  'Matrah;KDV;Sipariş Tutarı;Komisyon;Komisyon KDV;Ödenecek\n07.10.2025;1000;100;1100;200;40;860\n14.10.2025;2000;200;2200;400;80;1720',
  'Satış Matrahı;Satış KDV;Komisyon Matrahı;Komisyon KDV;Ödenecek\n07.10.2025;1000;100;200;40;860\n14.10.2025;2000;200;400;80;1720',
])('a commission keeps its VAT beside that of the sales: %s', (list) => {
  expect(read(`Tarih;${list}`, 'emtia_satis').said.toSorted()).toEqual([
    '10-07 emtia_satis 1000 %10=100',
    '10-07 gider 200 %20=40',
    '10-14 emtia_satis 2000 %10=200',
    '10-14 gider 400 %20=80',
  ]);
});

test.each([
  ['Nerede;Aldığım ücret;Boya masrafı', 0],
  ['Ziyaret;Ücret;Gider', 0],
  ['Açıklama;Ücret;Yol gideri', 0],
  ['Açıklama;Ücret;Gider', 1],
])('what a job was is no reason to ask about its costs: %s', (headings, asked) => {
  const list = `Tarih;${headings}\n05.03.2025;Ev;5000;800\n06.03.2025;Cami;6000;900\n07.03.2025;Ev;700;50`;
  expect(read(list, 'gelir').doubts).toHaveLength(asked);
});

test.each(['05.03', '5.3', '05/03'])('“%s” without its year is a day and no money', (day) => {
  const { said, doubts } = read(
    `Tarih;Adres;Ücret;Gider\n${day};Ev;500;\n${day};Okul;670;150\n${day};Ofis;840;`,
  );
  expect(said).toEqual(['03-05 gelir 500', '03-05 gelir 670', '03-05 gider 150', '03-05 gelir 840']);
  expect(doubts).toEqual([]);
});

test.each(['Satış;Gider', 'Ciro;Malzeme', 'Ücret;Gider', 'Kazanç;Mazot'])(
  'an ordinary “%s” asks nothing',
  (headings) => {
    const list = `Tarih;${headings}\n05.03.2025;600;\n06.03.2025;720;300\n07.03.2025;840;`;
    expect(read(list).doubts).toEqual([]);
  },
);

test('what months have come to since the year began isn’t earned again', () => {
  const { said } = read(
    'Ay;Aylık Gelir;Kümülatif Gelir;Aylık Gider;Kümülatif Gider\nEylül;100;900;60;500\nEkim;120;1.020;70;570',
  );
  expect(said).toEqual(['09-30 gelir 100', '09-30 gider 60', '10-31 gelir 120', '10-31 gider 70']);
});

test('the VAT that a cash book has in a row of its own is that of the sale or purchase beside it', () => {
  const { said } = read(
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;1.000;\n05.03.2025;Satış KDV;200;\n06.03.2025;Mal;;500\n06.03.2025;Mal KDV’si;;50\n07.03.2025;Muhasebe ücreti + KDV;;100\n08.03.2025;Satış;1.000;\n08.03.2025;Satış;500;\n08.03.2025;Satış KDV;300;',
  );
  expect(said).toEqual([
    '03-05 gelir 1000 %20=200',
    '03-06 gider 500 %10=50',
    '03-07 gider 100',
    '03-08 gelir 1000 %20=200',
    '03-08 gelir 500 %20=100',
  ]);
});

test.each(['Gider', 'Masraf Adı', 'Malın Cinsi', 'Yapılan İş'])(
  'what was paid for is read under “%s” beside a firm and its VAT',
  (heading) => {
    const list = `Tarih;Firma;${heading};Tutar;KDV\n05.03.2025;Ada;Şampuan;500;100\n06.03.2025;Emniyet;Trafik cezası;90;0`;
    expect(read(list, 'gider').said).toEqual(['03-05 gider 500 %20=100', '03-06 kkeg 90']);
  },
);

test('money for a fee that the list calls unpaid is asked about, and none of it is left out', () => {
  const list =
    'Tarih;Müşteri;Açıklama;Tutar;KDV;Tahsil Edildi\n05.03.2025;Ali;Dava;1.000;200;Hayır\n20.03.2025;Ali;Havale;1.200;0;Evet';
  const { said, doubts } = read(list, 'gelir', 'serbest_meslek');
  expect(said).toEqual(['03-05 gelir 1000 %20=200', '03-20 gelir 1200']);
  expect(doubts).toEqual([expect.stringContaining('tahsil gününü')]);
});

test.each([
  'Fatura No;Tarih;Tür;Matrah;KDV\n1;03.03.2025;Satış;1.000;200\n2;04.03.2025;Alış;500;100\n3;12.03.2025;İade;300;60',
  'Tarih;Fatura No;İşlem Türü;A/S;Matrah;KDV\n05.03.2025;A1;Fatura;S;100;20\n06.03.2025;B1;Fatura;A;30;6\n07.03.2025;B2;İade Faturası;A;10;2',
])('a return of which nothing tells whose goods came back is named, not just left out: %s', (list) => {
  const { said, doubts } = read(list);
  expect(said).toHaveLength(2);
  expect(doubts).toEqual([expect.stringContaining('1 iade satırı (ilki 4. satır) sayılmadı')]);
});

test.each([
  [
    'the freight',
    'Tarih;Sipariş No;Tutar;Kargo;Toplam\n02.03.2025;1;1.000;100;1.100\n03.03.2025;2;2.000;200;2.200',
    ['03-02 emtia_satis 1000', '03-03 emtia_satis 2000'],
  ],
  [
    'what was left of a VAT that was withheld',
    'Tarih;Fatura No;Tutar;Ödenecek Tutar\n02.03.2025;1;1.000;1.020\n03.03.2025;2;500;600\n04.03.2025;3;100;120',
    ['03-02 emtia_satis 1000', '03-03 emtia_satis 500 %20=100', '03-04 emtia_satis 100 %20=20'],
  ],
])('a total with %s in it is no proof of a VAT', (_, list, expected) => {
  expect(read(list, 'emtia_satis').said).toEqual(expected);
});

test('a column of fines lowers no profit, though its heading says no more', () => {
  const { said } = read(
    'Tarih;Hasılat;Mazot;Ceza\n31.01.2025;80.000;25.000;1.500\n28.02.2025;80.000;25.000;0',
  );
  expect(said).toContain('01-31 kkeg 1500');
});

test.each<[string, string, BookEntryKind | null, string[]]>([
  [
    'a cash book with fines',
    'Tarih;Açıklama;Gelir;Gider\n04.03.2025;Trafik cezası;;350\n05.03.2025;KDV gecikme zammı;;20\n05.03.2025;SGK gec. zammı;;30\n06.03.2025;Kira gecikme faizi;;10',
    null,
    ['03-04 kkeg 350', '03-05 kkeg 20', '03-05 kkeg 30', '03-06 gider 10'],
  ],
  [
    'days and what each earned, whatever that is called',
    'Tarih;Firma;Gün;Yevmiye;Hak Ediş\n04.03.2025;Can Yapı;3;500;1.500',
    'gelir',
    ['03-04 gelir 1500'],
  ],
  [
    'two tills and what they come to',
    'Tarih;Sabah;Akşam;Gün Toplamı\n04.03.2025;1.000;1.500;2.500',
    'gelir',
    ['03-04 gelir 2500'],
  ],
  [
    'sales of each rate whose total alone says that their VAT is in them',
    'Tarih;%1 Satış;%10 Satış;Günlük Toplam (KDV Dahil)\n04.03.2025;1.010;1.100;2.110',
    'emtia_satis',
    ['03-04 emtia_satis 1000 %1=10', '03-04 emtia_satis 1000 %10=100'],
  ],
  [
    'sales of each rate without their VAT',
    'Tarih;%1 Satış (KDV Hariç);%10 Satış (KDV Hariç);Günlük Toplam\n04.03.2025;1.000;2.000;3.000',
    'emtia_satis',
    ['03-04 emtia_satis 1000 %1=10', '03-04 emtia_satis 2000 %10=200'],
  ],
  [
    'a day that its till opened with what the evening before had left',
    'Sıra No;Tarih;Dünden Devreden;Bugün;Gün Toplamı\n1;04.03.2025;1.000;1.500;2.500\n2;05.03.2025;2.500;1.800;4.300',
    'gelir',
    ['03-04 gelir 1500', '03-05 gelir 1800'],
  ],
  [
    'a day’s sales whose total has what the till opened with',
    'Tarih;Açılış;Satış;Gün Toplamı\n04.03.2025;1.000;1.500;2.500\n05.03.2025;2.500;1.800;4.300',
    'gelir',
    ['03-04 emtia_satis 1500', '03-05 emtia_satis 1800'],
  ],
  [
    'a total of several rates, which no rate leads to',
    'Tarih;Alıcı;Ara Toplam;KDV Tutarı\n04.03.2025;Ali;1.000;200\n05.03.2025;Can;500;5\nTOPLAM;;1.500;205',
    'emtia_satis',
    ['03-04 emtia_satis 1000 %20=200', '03-05 emtia_satis 500 %1=5'],
  ],
  [
    'a total that leaves out a column',
    'Tarih;Yemek Satışı;İçecek Satışı;Toplam (KDV Dahil)\n05.03.2025;1.000;500;1.800\nTOPLAM;;;1.800',
    'gelir',
    ['03-05 emtia_satis 1000 %20=200', '03-05 emtia_satis 500 %20=100'],
  ],
  [
    'sales under nothing but their rates, whose VAT stands beside them',
    'Tarih;%1;%10;KDV;Toplam\n05.03.2025;500;1.000;105;1.605',
    'emtia_satis',
    ['03-05 emtia_satis 500 %1=5', '03-05 emtia_satis 1000 %10=100'],
  ],
  [
    'invoices received, which their sellers call sales',
    'Fatura No;Tarih;Satıcı;Matrah;KDV;Tür\n1;02.03.2025;Ak Ltd;1.000;200;SATIS',
    'emtia_alis',
    ['03-02 emtia_alis 1000 %20=200'],
  ],
  [
    'orders of a single piece each, whose price is the sale',
    'Sipariş No;Tarih;Adet;Birim Fiyat;Satış Tutarı;Komisyon Tutarı;Hakediş\n1;02.03.2025;1;500;500;100;400\n2;03.03.2025;1;700;700;140;560',
    null,
    ['03-02 emtia_satis 500', '03-02 gider 100', '03-03 emtia_satis 700', '03-03 gider 140'],
  ],
  [
    'sales with the name of the shop’s own seller',
    'Fatura No;Tarih;Satıcı;Matrah;KDV;Tür\n1;02.03.2025;Ece;1.000;200;Satış',
    null,
    ['03-02 emtia_satis 1000 %20=200'],
  ],
  [
    'invoices of two craftsmen who are no firms, each with numbers of his own',
    'Fatura No;Tarih;Satıcı;Matrah;KDV;Tür\nMHK2025000000009;02.03.2025;Mehmet Kaya;1.000;200;Satış\nALS2025000000004;03.03.2025;Ali Su;500;100;Satış',
    'gider',
    ['03-02 gider 1000 %20=200', '03-03 gider 500 %20=100'],
  ],
  [
    'invoices of a supplier who is no firm',
    'Fatura No;Tarih;Tedarikçi;Matrah;KDV;Tür\n1;02.03.2025;Mehmet Kaya;1.000;200;Satış',
    'gider',
    ['03-02 gider 1000 %20=200'],
  ],
  [
    'a total of prices that nobody multiplies by all pieces',
    'Tarih;Danışan;Adet;Birim Ücret;Toplam (KDV Dahil)\n05.03.2025;Ali;4;200;960\n06.03.2025;Ece;1;200;240\nTOPLAM;;;;1.200',
    'gelir',
    ['03-05 gelir 800 %20=160', '03-06 gelir 200 %20=40'],
  ],
  [
    'a customers’ book with its newest day first',
    'Tarih;Müşteri;Alınan;Ödenen;Kalan\n25.03.2025;Su;1.200;;1.200\n20.03.2025;Ak;;1.000;1.500\n03.03.2025;Ak;2.400;;2.500',
    null,
    ['03-25 emtia_satis 1200', '03-03 emtia_satis 2400'],
  ],
  [
    'files that are numbered, the last one first',
    'Tarih;Dosya;Vekalet Ücreti;Karşı Vekalet Ücreti;Toplam\n08.03.2025;12;5.000;0;5.000\n05.03.2025;11;10.000;7.000;17.000',
    'gelir',
    ['03-08 gelir 5000', '03-05 gelir 10000', '03-05 gelir 7000'],
  ],
  [
    'a gross wage among all that a month brought and cost',
    'Ay;Ciro;Brüt Maaş;SGK İşveren;Kira;Toplam Gider\nOcak 2025;900;400;100;200;700',
    null,
    ['01-31 gelir 900', '01-31 gider 400', '01-31 gider 100', '01-31 gider 200'],
  ],
  [
    'a rate that its heading calls “% KDV”',
    'Tarih;Satıcı;Matrah;% KDV\n05.03.2025;Ak Gıda;1.000;20',
    'emtia_alis',
    ['03-05 emtia_alis 1000 %20=200'],
  ],
  [
    'a wage that was paid in two ways',
    'Tarih;Personel;Maaş;Elden;Bankadan\n28.01.2025;Can Al;34000;12000;22000',
    'gider',
    ['01-28 gider 34000'],
  ],
  [
    'prices of which freight leaves a “Net Tutar”',
    'Tarih;Müşteri;Tutar;Kargo;Net Tutar\n04.03.2025;Ali;500;50;450',
    'gelir',
    ['03-04 gelir 500', '03-04 gider 50'],
  ],
  [
    'orders with their VAT of which freight alone leaves what the marketplace owes',
    'Sipariş No;Tarih;Tutar;KDV;Kargo;Hakediş\n71;04.03.2025;1.200;200;180;1.020\n72;05.03.2025;600;100;150;450',
    'emtia_satis',
    ['03-04 emtia_satis 1000 %20=200', '03-04 gider 180', '03-05 emtia_satis 500 %20=100', '03-05 gider 150'],
  ],
  [
    'a shop’s sales whose VAT comes on top before their freight is taken off',
    'Tarih;Satış Tutarı;KDV;Kargo;Hakediş\n04.03.2025;1.000;200;180;1.020',
    'emtia_satis',
    ['03-04 emtia_satis 1000 %20=200', '03-04 gider 180'],
  ],
  [
    'prices with their VAT of which a commission and freight leave a “Net Tutar”',
    'Tarih;Ürün;Tutar (KDV %20 Dahil);Komisyon;Kargo;Net Tutar\n04.03.2025;Kupa;600;50;20;530',
    'gelir',
    ['03-04 gelir 500 %20=100', '03-04 gider 50', '03-04 gider 20'],
  ],
  [
    'a price whose heading tells the rate between its VAT and that it holds it',
    'Sipariş No;Tarih;Sipariş Tutarı (KDV %10 dahil);Komisyon;Net Ödeme\n71;02.03.2025;330;66;264\n72;03.03.2025;550;110;440',
    'gelir',
    ['03-02 emtia_satis 300 %10=30', '03-02 gider 66', '03-03 emtia_satis 500 %10=50', '03-03 gider 110'],
  ],
  [
    'a cash book of which only the sales hold VAT at the rate that their heading tells',
    'Tarih;Gelir (KDV %20 dahil);Gider\n02.03.2025;120;50',
    null,
    ['03-02 gelir 100 %20=20', '03-02 gider 50'],
  ],
  [
    'bills whose taxes hold another one than VAT: electricity, a hotel, an insurer, a telephone that is partly free of it; goods of two rates',
    'Gönderici;Fatura No;Fatura Tarihi;Toplam Tutar;Ödenecek Tutar;Vergiler Tutarı\nCK Elektrik;1;09.03.2025;1.000;1.260;260\nGrand Otel;2;10.03.2025;3.000;3.360;360\nAk Sigorta;3;11.03.2025;2.000;2.100;100\nVodafone;4;12.03.2025;500;640;140\nMarket;5;13.03.2025;2.000;2.300;300',
    'gider',
    [
      '03-09 gider 1050 %20=210',
      '03-10 gider 3060 %10=300',
      '03-11 gider 2100',
      '03-12 gider 500 %20=100',
      '03-13 gider 2000 %15=300',
    ],
  ],
  [
    'a wage and a transfer that came back from the bank, of which the wage was paid again',
    'Tarih;Açıklama;Tutar;Bakiye\n05.03.2025;TANER BİLGİN MAAŞ;-28.075,50;50.000\n06.03.2025;TANER BİLGİN MAAŞ İADE;28.075,50;78.075,50\n07.03.2025;TANER BİLGİN MAAŞ;-28.075,50;50.000\n10.03.2025;EFT KAYA GIDA;-1.500;48.500\n12.03.2025;EFT İADESİ;1.500;50.000\n28.03.2025;EFT MASRAFI;-90;49.910',
    null,
    ['03-07 gider 28075.5', '03-28 gider 90'],
  ],
  [
    'a wage that was paid again this month, since last month’s payment came back',
    'Tarih;Açıklama;Tutar;Bakiye\n02.03.2025;TANER BİLGİN MAAŞ İADE;28.075,50;78.075,50\n03.03.2025;TANER BİLGİN MAAŞ;-28.075,50;50.000\n28.03.2025;TANER BİLGİN MAAŞ;-28.075,50;21.924,50\n28.03.2025;EFT MASRAFI;-90;21.834,50',
    null,
    ['03-28 gider 28075.5', '03-28 gider 90'],
  ],
  [
    'a telephone’s bill, whose taxes are its VAT and that of the caller',
    'Gönderici;Fatura No;Fatura Tarihi;Toplam Tutar;Ödenecek Tutar;Vergiler Tutarı\nTelefon;1;09.03.2025;400;520;120\nOfis;2;10.03.2025;500;600;100',
    'gider',
    ['03-09 gider 400 %20=80', '03-10 gider 500 %20=100'],
  ],
  [
    'purchases whose total alone tells their VAT: an ordinary one, a supermarket’s, a telephone’s with the caller’s tax',
    'Fatura No;Fatura Tarihi;Gönderici;Mal Hizmet Tutarı;Ödenecek Tutar\n1;04.03.2025;Ofis;1.000;1.200\n2;05.03.2025;Market;500;575\n3;06.03.2025;Telefon;500;650\n4;07.03.2025;Kitap;80;80',
    'gider',
    ['03-04 gider 1000 %20=200', '03-05 gider 500 %15=75', '03-06 gider 500 %20=100', '03-07 gider 80'],
  ],
  [
    'the numbers of an association’s papers, which are no money',
    'Tarih;Alındı Belgesi;Harcama Belgesi;Açıklama;Gelir;Gider\n04.03.2025;100;;Aidat;600;\n08.03.2025;;41;Kira;;2.000\n18.03.2025;102;;Bağış;1.500;',
    null,
    ['03-04 gelir 600', '03-08 gider 2000', '03-18 gelir 1500'],
  ],
  [
    'what came and went by papers alone',
    'Tarih;Gelir Makbuzu;Gider Makbuzu;Açıklama\n04.03.2025;600;;Aidat\n08.03.2025;;601;Kira',
    null,
    ['03-04 gelir 600', '03-08 gider 601'],
  ],
  [
    'goods with the market’s fee, which is as much as their VAT and closes the total',
    'Tarih;Komisyoncu;Mal Bedeli;Hal Rüsumu;KDV;Toplam\n03.03.2025;Ada Hal;5.800;58;58;5.916\n04.03.2025;Ada Hal;4.700;47;47;4.794',
    'emtia_alis',
    ['03-03 emtia_alis 5858 %1=58', '03-04 emtia_alis 4747 %1=47'],
  ],
  [
    'bills whose VAT has their freight in it, too',
    'Tarih;Firma;Tutar;Nakliye;KDV;Toplam\n03.03.2025;Ada;4.300;200;900;5.400\n04.03.2025;Ege;1.000;500;300;1.800',
    'gider',
    ['03-03 gider 4500 %20=900', '03-04 gider 1500 %20=300'],
  ],
  [
    'freight in a total from which VAT was withheld',
    'Tarih;Firma;Tutar;Nakliye;KDV;KDV Tevkifatı;Toplam\n03.03.2025;Ada;4.300;200;900;450;4.950\n04.03.2025;Ege;1.000;500;300;150;1.650',
    'gider',
    ['03-03 gider 4500 %20=900', '03-04 gider 1500 %20=300'],
  ],
  [
    'a stall’s sales and purchases, whose headings tell their rate, beside what has no VAT',
    'Tarih;Satış (KDV %1 dahil);Hal Alışı (KDV %1 dahil);Mazot\n03.03.2025;5.050;4.040;1.200\n04.03.2025;1.010;;',
    null,
    [
      '03-03 emtia_satis 5000 %1=50',
      '03-03 emtia_alis 4000 %1=40',
      '03-03 gider 1200',
      '03-04 emtia_satis 1000 %1=10',
    ],
  ],
  [
    'a hairdresser’s takings and materials, whose headings tell their rate',
    'Tarih;Hasılat (KDV %20 dahil);Malzeme (KDV %20 dahil)\n03.03.2025;1.200;240',
    'gelir',
    ['03-03 gelir 1000 %20=200', '03-03 gider 200 %20=40'],
  ],
  [
    'what a hairdresser cut, sold and bought, of which only the goods sold tell their side',
    'Tarih;Kesim (KDV %20 hariç);Ürün Satışı (KDV %10 hariç);Malzeme (KDV %20 hariç)\n03.03.2025;2.000;500;300',
    null,
    ['03-03 emtia_satis 2000 %20=400', '03-03 emtia_satis 500 %10=50', '03-03 emtia_alis 300 %20=60'],
  ],
  [
    'an amount whose heading tells the rate that comes on top',
    'Tarih;Yapılan İş;Adet;Birim Fiyat (KDV hariç);Tutar (KDV %20 hariç)\n02.03.2025;Paça;3;100;300',
    'gelir',
    ['03-02 gelir 300 %20=60'],
  ],
  [
    'what an institution paid a doctor for his patients',
    'Ay;Muayene Geliri;SGK’dan Gelen;Kira Gideri\nOcak;50.000;20.000;10.000',
    null,
    ['01-31 gelir 50000', '01-31 gelir 20000', '01-31 gider 10000'],
  ],
  [
    'a program’s papers, of which only invoices count',
    'Tarih;Fatura No;Fatura Türü;Matrah;KDV\n03.03.2025;A1;Toptan Satış Faturası;1.000;200\n04.03.2025;A2;Satınalma Faturası;300;60\n05.03.2025;A3;Satınalma İade Faturası;100;20\n06.03.2025;A4;Toptan Satış İrsaliyesi;500;100\n07.03.2025;A5;Gelen Havale/EFT;700;0',
    'emtia_satis',
    ['03-03 emtia_satis 1000 %20=200', '03-04 emtia_alis 300 %20=60', '03-05 emtia_alis -100 %20=-20'],
  ],
  [
    'costs whose paper might be a payment',
    'Tarih;Belge No;Belge Türü;Açıklama;Matrah;KDV\n03.03.2025;1;Alış Faturası;Mal;1.000;200\n04.03.2025;2;Mahsup Fişi;Personel ücreti;500;0\n05.03.2025;3;Kredi Kartı Fişi;Akaryakıt;100;20\n06.03.2025;4;Mahsup Fişi;Ada Ltd.;700;0\n07.03.2025;5;Mahsup Fişi;Elektrik ödemesi;90;0\n07.03.2025;6;Mahsup Fişi;Kira faturası ödemesi;80;0',
    'gider',
    ['03-03 gider 1000 %20=200', '03-04 gider 500', '03-05 gider 100 %20=20'],
  ],
  [
    'a return among costs that the company wrote itself',
    'Tarih;Belge No;Belge Türü;Açıklama;Matrah;KDV\n03.03.2025;1;Fatura;Mal;1.000;200\n07.03.2025;5;Giden İade;Mal;300;60',
    'gider',
    ['03-03 gider 1000 %20=200', '03-07 emtia_alis -300 %20=-60'],
  ],
  [
    'invoices beside the order or the waybill behind them',
    'Tarih;Fatura No;Fatura Türü;Kaynak Belge;Matrah;KDV\n03.03.2025;A1;Satış Faturası;Satış Siparişi;1.000;200\n04.03.2025;A2;Satış Faturası;İrsaliye;300;60',
    'emtia_satis',
    ['03-03 emtia_satis 1000 %20=200', '03-04 emtia_satis 300 %20=60'],
  ],
  [
    'e-invoices with the authority’s types, of which one took goods back and one was refused',
    'Fatura No;Fatura Tarihi;Fatura Tipi;Matrah;KDV;Durum\nA1;03.03.2025;SATIS;1.000;200;Onaylandı\nA2;04.03.2025;YTBIADE;300;60;Onaylandı\nA3;05.03.2025;SATIS;500;100;Alıcı tarafından reddedildi',
    'emtia_satis',
    ['03-03 emtia_satis 1000 %20=200', '03-04 emtia_alis -300 %20=-60'],
  ],
  [
    'a shop’s sales, of which one came back with a minus',
    'Fatura No;Tarih;Alıcı;Matrah;KDV;Tür\n1;03.03.2025;Ayşe;1.000;200;Satış\n4;12.03.2025;Ayşe;-300;-60;İade',
    'emtia_satis',
    ['03-03 emtia_satis 1000 %20=200', '03-12 emtia_satis -300 %20=-60'],
  ],
  [
    'the return of who bought in the same list, without a minus',
    'Fatura No;Tarih;Alıcı;Fatura Tipi;Matrah;KDV\n3;02.03.2025;Ayşe Kara;IADE;400;80\n1;03.03.2025;AYŞE KARA;SATIS;1.000;200',
    'emtia_satis',
    ['03-02 emtia_satis -400 %20=-80', '03-03 emtia_satis 1000 %20=200'],
  ],
  [
    'a minus among the invoices issued: no supplier’s goods went back',
    'Fatura No;Tarih;Fatura Tipi;Matrah;KDV\n1;03.03.2025;SATIS;1.000;200\n4;12.03.2025;IADE;-300;-60',
    'emtia_satis',
    ['03-03 emtia_satis 1000 %20=200', '03-12 emtia_satis -300 %20=-60'],
  ],
  [
    'purchases, of which one was sent back',
    'Fatura No;Tarih;Tür;Matrah;KDV\n1;03.03.2025;Alış;1.000;200\n4;12.03.2025;İade;300;60',
    null,
    ['03-03 emtia_alis 1000 %20=200', '03-12 emtia_alis -300 %20=-60'],
  ],
  [
    'invoices of plain types, with what a customer paid, returned and was credited',
    'Tarih;Fatura Tipi;Açıklama;Matrah;KDV\n03.03.2025;E-Fatura;Ada;1.000;200\n04.03.2025;Tahsilat;Ada;500;0\n05.03.2025;Sales Return;Ada;100;20\n06.03.2025;Credit Note;Ada;50;10\n07.03.2025;Kısmi İade;Ada;30;6\n08.03.2025;Sales Order;Ada;700;140\n09.03.2025;e-Arşiv İptal;Ada;90;18',
    'emtia_satis',
    [
      '03-03 emtia_satis 1000 %20=200',
      '03-05 emtia_satis -100 %20=-20',
      '03-06 emtia_satis -50 %20=-10',
      '03-07 emtia_alis -30 %20=-6',
    ],
  ],
  [
    'a marketplace’s orders, of which one was sent back',
    'Tarih;Sipariş No;İşlem Tipi;Tutar\n03.03.2025;1;Sipariş;1.200\n06.03.2025;1;İade;1.000',
    null,
    ['03-03 emtia_satis 1200', '03-06 emtia_satis -1000'],
  ],
  [
    'what a marketplace withheld as the seller’s tax',
    'Tarih;Sipariş No;Satış Tutarı;Komisyon;Stopaj;Hakediş\n01.03.2025;900001;1.200;180;10;1.010\n02.03.2025;900002;600;90;5;505',
    null,
    ['03-01 emtia_satis 1200', '03-01 gider 180', '03-02 emtia_satis 600', '03-02 gider 90'],
  ],
  [
    'a till’s VAT by rates and in all, and its turnover with it',
    'Tarih;KDV %1;KDV %10;Toplam KDV;Günlük Ciro\n02.03.2025;10;200;210;3.210',
    'emtia_satis',
    ['03-02 emtia_satis 1000 %1=10', '03-02 emtia_satis 2000 %10=200'],
  ],
  [
    'takings that the VAT of two rates proves to have it in them',
    'Tarih;Günlük Hasılat;KDV %10;KDV %20;KDV Hariç\n05.03.2025;1.150;50;100;1.000',
    'emtia_satis',
    ['03-05 emtia_satis 500 %10=50', '03-05 emtia_satis 500 %20=100'],
  ],
  [
    'a supplier’s orders, of which one was sent back',
    'Tarih;Tür;Firma;Tutar;KDV\n03.03.2025;Sipariş;Ada;1.200;240\n06.03.2025;İade;Ada;200;40',
    'emtia_alis',
    ['03-03 emtia_alis 1200 %20=240', '03-06 emtia_alis -200 %20=-40'],
  ],
  [
    'orders from a supplier',
    'Tarih;Tür;Tedarikçi;Tutar;KDV\n03.03.2025;Sipariş;Ada;1.200;240\n06.03.2025;İade;Ada;200;40',
    'emtia_alis',
    ['03-03 emtia_alis 1200 %20=240', '03-06 emtia_alis -200 %20=-40'],
  ],
  [
    'a shop’s orders by name, of which one came back',
    'Tarih;Tür;Ad Soyad;Tutar;KDV\n03.03.2025;Sipariş;Ada Kaya;1.200;240\n06.03.2025;İade;Ada Kaya;200;40',
    'emtia_satis',
    ['03-03 emtia_satis 1200 %20=240', '03-06 emtia_satis -200 %20=-40'],
  ],
  [
    'a day’s turnover whose parts are in a column each, of which the bank has one',
    'Tarih;Toplam Ciro;Nakit Satış;Kartlı Satış;Bankaya Yatan\n01.03.2025;3.000;1.400;1.600;1.600\n02.03.2025;2.500;1.000;1.500;1.500',
    null,
    ['03-01 emtia_satis 1400', '03-01 emtia_satis 1600', '03-02 emtia_satis 1000', '03-02 emtia_satis 1500'],
  ],
  [
    'sales of which a tenth came back',
    'Tarih;Z No;Satış;İade;Net Satış;KDV\n05.03.2025;1;1.000;100;900;180\n06.03.2025;2;800;0;800;160',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200', '03-05 emtia_satis -100 %20=-20', '03-06 emtia_satis 800 %20=160'],
  ],
  [
    'sales and what was cancelled or came back of them',
    'Tarih;Ciro;İptal/İade;Net Ciro\n05.03.2025;3.000;300;2.700',
    null,
    ['03-05 gelir 3000', '03-05 gelir -300'],
  ],
  [
    'the freight that a haulier earns beside his fuel',
    'Tarih;Sefer;Navlun;Mazot;HGS\n05.01.2025;İst-Ank;25.000;9.000;800\n12.01.2025;Ank-İzm;28.000;10.000;0',
    null,
    ['01-05 gelir 25000', '01-05 gider 9000', '01-05 gider 800', '01-12 gelir 28000', '01-12 gider 10000'],
  ],
  [
    'the freight that somebody with a turnover of his own pays',
    'Tarih;Hasılat;Navlun;Mazot\n31.01.2025;80.000;25.000;9.000',
    null,
    ['01-31 gelir 80000', '01-31 gider 25000', '01-31 gider 9000'],
  ],
  [
    'what was bought for resale in all',
    'Ay;Satışlar;Alımlar;Kira\nOcak;300.000;200.000;60.000',
    null,
    ['01-31 emtia_satis 300000', '01-31 emtia_alis 200000', '01-31 gider 60000'],
  ],
  [
    'what a marketplace paid of its sales, which is no cost',
    'Tarih;Satış Tutarı;Komisyon;Kargo;Hesaba Yatan\n03.01.2025;1.200;180;60;960\n04.01.2025;600;90;60;450',
    null,
    [
      '01-03 emtia_satis 1200',
      '01-03 gider 180',
      '01-03 gider 60',
      '01-04 emtia_satis 600',
      '01-04 gider 90',
      '01-04 gider 60',
    ],
  ],
  [
    'the VAT of costs alone, behind them',
    'Tarih;Açıklama;Gelir;Gider;Gider KDV\n02.01.2025;Z;2.000;;\n03.01.2025;Mal;;500;100',
    null,
    ['01-02 gelir 2000', '01-03 gider 500 %20=100'],
  ],
  [
    'a VAT whose figures tell that it is that of the costs',
    'Tarih;Gelir;Gider;KDV\n02.01.2025;2.000;500;100',
    null,
    ['01-02 gelir 2000', '01-02 gider 500 %20=100'],
  ],
  [
    'the bases of sales and purchases',
    'Ay;Satış Matrah;Satış KDV;Alış Matrah;Alış KDV\nOcak;2.000;200;500;100',
    null,
    ['01-31 emtia_satis 2000 %10=200', '01-31 emtia_alis 500 %20=100'],
  ],
  [
    'amounts of both sides without their VAT, which stands beside them',
    'Tarih;Belge No;Açıklama;Satış Tutarı (KDV Hariç);Hesaplanan KDV;Gider Tutarı (KDV Hariç);İndirilecek KDV\n02.01.2025;1;Z;3.000;300;;\n02.01.2025;2;Yedek parça;;;700;140',
    null,
    ['01-02 emtia_satis 3000 %10=300', '01-02 gider 700 %20=140'],
  ],
  [
    'each side’s own kinds, named below it',
    'Ay;Gelirler;;Giderler;\n;Satış;Hizmet;Kira;Maaş\nOcak;8.000;2.000;2.500;4.000',
    null,
    ['01-31 emtia_satis 8000', '01-31 gelir 2000', '01-31 gider 2500', '01-31 gider 4000'],
  ],
  [
    'cash and a bank with two columns each, and what moved between them',
    'Tarih;Açıklama;Kasa Giriş;Kasa Çıkış;Banka Giriş;Banka Çıkış\n02.01.2025;Satış;1.000;;3.000;\n03.01.2025;Yatan;;2.000;2.000;\n03.01.2025;Kira;;;;900',
    null,
    ['01-02 gelir 4000', '01-03 gider 900'],
  ],
  [
    'a teacher’s part of what his pupils paid',
    'Tarih;Öğrenci;Ücret;Öğretmen Payı;Kurum Payı\n02.01.2025;Ali;8.000;3.000;5.000\n03.01.2025;Can;6.000;3.000;3.000',
    null,
    ['01-02 gelir 8000', '01-02 gider 3000', '01-03 gelir 6000', '01-03 gider 3000'],
  ],
  [
    'what a landlord’s bank got, with two words for the bank',
    'Kiracı;Ay;Aylık Kira;Stopaj (%20);Banka Hesabına Yatan\nA Ltd;Ocak;40.000;8.000;32.000\nB Ltd;Ocak;20.000;4.000;16.000',
    'gelir',
    ['01-31 gelir 40000', '01-31 gelir 20000'],
  ],
  [
    'a practice’s income that is what the tax leaves of a hospital’s',
    'Ay;Muayenehane Geliri;Hastane Geliri;Stopaj;Kira Gideri\nOcak;4.000;5.000;1.000;1.500',
    null,
    ['01-31 gelir 4000', '01-31 gelir 5000', '01-31 gider 1500'],
  ],
  [
    'dues that came in beside those that are overdue',
    'Ay;Tahsil Edilen Aidat;Geciken Aidat;Gider\nOcak;3.000;500;1.000',
    null,
    ['01-31 gelir 3000', '01-31 gider 1000'],
  ],
  [
    'a home’s rent and that of a shop without its tax',
    'Ay;Konut Kira;İşyeri Net Kira;İşyeri Stopaj\nOcak;15.000;24.000;6.000',
    'gelir',
    ['01-31 gelir 15000', '01-31 gelir 30000'],
  ],
  [
    'an app’s export that names its sides in English',
    'Tarih;Tip;Kategori;Tutar\n2025-01-02;income;Satış;8000\n2025-01-03;expense;Elektrik;2500',
    null,
    ['01-02 gelir 8000', '01-03 gider 2500'],
  ],
  [
    'dollars that a text alone tells, and a street',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Turist 100 $;100;\n06.03.2025;Satış;3.000;\n07.03.2025;Kira Bağdat Cad 1500;;1.500',
    null,
    ['03-06 gelir 3000', '03-07 gider 1500'],
  ],
  [
    'rent that a shop pays without its tax',
    'Ay;Satış;Kira;Kira Stopajı\nOcak;90.000;16.000;4.000',
    null,
    ['01-31 emtia_satis 90000', '01-31 gider 20000'],
  ],
  [
    'two rents that a shop pays, with their tax in one column',
    'Ay;Satış;Depo Kirası;Dükkan Kirası;Stopaj\nOcak;90.000;25.000;25.000;10.000',
    null,
    ['01-31 emtia_satis 90000', '01-31 gider 25000', '01-31 gider 25000'],
  ],
  [
    'the tax of wages beside them',
    'Ay;Satış;Maaş;Stopaj\nOcak;90.000;22.104;500',
    null,
    ['01-31 emtia_satis 90000', '01-31 gider 22104', '01-31 gider 500'],
  ],
  [
    'takings by how they were paid, and their total',
    'Tarih;Nakit;Kart;Z Toplamı;Gider\n05.03.2025;500;700;1.200;90',
    null,
    ['03-05 gelir 1200', '03-05 gider 90'],
  ],
  [
    'their total before another income',
    'Tarih;Nakit;Kart;Toplam;Diğer Gelir;Gider\n05.03.2025;500;700;1.200;80;90\n06.03.2025;400;800;1.200;60;',
    null,
    ['03-05 gelir 1200', '03-05 gelir 80', '03-05 gider 90', '03-06 gelir 1200', '03-06 gelir 60'],
  ],
  [
    'what a partner took',
    'Tarih;Satış;Gider;Ahmet Çekilen;Kasa\n05.03.2025;5.000;1.000;500;3.500',
    null,
    ['03-05 emtia_satis 5000', '03-05 gider 1000'],
  ],
  [
    'a fee of which a part was paid',
    'Tarih;Müvekkil;Vekalet Ücreti;Alınan;Kalan\n05.03.2025;Ali;1.000;600;400',
    null,
    ['03-05 gelir 1000'],
  ],
  [
    'fees with their VAT beside what was spent on them',
    'Tarih;Hasta;Tutar;KDV;Malzeme Gideri\n05.03.2025;Ali;2.000;200;300',
    null,
    ['03-05 gelir 2000 %10=200', '03-05 gider 300'],
  ],
  [
    'bills under "Fatura"',
    'Ay;Satış;Kira;Fatura\nOcak;90.000;9.000;5.000',
    null,
    ['01-31 emtia_satis 90000', '01-31 gider 9000', '01-31 gider 5000'],
  ],
  [
    'what patients paid by different ways',
    'Tarih;Hasta;Nakit;Kart\n05.03.2025;Ali;1.000;500',
    'gelir',
    ['03-05 gelir 1500'],
  ],
  ['a day and an amount', 'Tarih;Ürün;Tutar\n05.03.2025;Ekmek;50', 'emtia_satis', ['03-05 emtia_satis 50']],
  [
    'money that was taken and given',
    'Tarih;Açıklama;Alınan;Verilen\n05.03.2025;Dikiş;500;\n06.03.2025;İplik;;200',
    null,
    ['03-05 gelir 500', '03-06 gider 200'],
  ],
  [
    'a flat’s rent, that of a shop and its tax',
    'Ay;Daire Kirası;Dükkan Kirası;Stopaj;Aidat Gideri\nOcak;12.000;20.000;4.000;800',
    null,
    ['01-31 gelir 12000', '01-31 gelir 20000', '01-31 gider 800'],
  ],
  [
    'money that went to the bank, in a column before what is left',
    'Tarih;Satış;Gider;Bankaya;Kalan\n05.03.2025;3.000;400;2.000;600\n06.03.2025;2.800;300;1.750;750',
    null,
    ['03-05 emtia_satis 3000', '03-05 gider 400', '03-06 emtia_satis 2800', '03-06 gider 300'],
  ],
  [
    'what somebody keeps of what he took, and his worker’s share',
    'Tarih;Günlük;Usta;Bana\n05.03.2025;3.000;1.200;1.800\n06.03.2025;2.800;1.000;1.800',
    null,
    ['03-05 gelir 3000', '03-05 gider 1200', '03-06 gelir 2800', '03-06 gider 1000'],
  ],
  [
    'bread bought for a shop beside what its till took',
    'Tarih;Kasa;Ekmek\n05.03.2025;3.000;120\n06.03.2025;2.800;100',
    'emtia_satis',
    ['03-05 emtia_satis 3000', '03-05 gider 120', '03-06 emtia_satis 2800', '03-06 gider 100'],
  ],
  [
    'an invoice in dollars among those in lira',
    'Fatura No;Tarih;Gönderen;Para Birimi;Kur;Tutar;KDV;Toplam;Toplam (TL)\nA0;02.11.2025;Turkcell;TRY;1;500;100;600;600\nA2;04.11.2025;Google Ireland;USD;46,5;20;0;20;930',
    'gider',
    ['11-02 gider 500 %20=100', '11-04 gider 930'],
  ],
  [
    'invoices in dollars that stand in lira already',
    'Fatura No;Tarih;Müşteri;Para Birimi;Kur;Tutar;KDV;Toplam\nA0;02.11.2025;Ada;USD;42,1234;42123,40;0;42123,40\nA2;04.11.2025;Can;USD;42,1765;21088,25;4217,65;25305,90',
    'emtia_satis',
    ['11-02 emtia_satis 42123.4', '11-04 emtia_satis 21088.25 %20=4217.65'],
  ],
  [
    'an invoice in dollars that stands in lira already beside a short rate',
    'Fatura No;Tarih;Müşteri;Para Birimi;Kur;Tutar\nA0;02.11.2025;Ada;USD;42,15;52687,50',
    'gelir',
    ['11-02 gelir 52687.5'],
  ],
  [
    'invoices in dollars whose round sums are multiples of their rate',
    'Fatura No;Tarih;Müşteri;Para Birimi;Kur;Tutar\nA0;02.11.2025;Ada;USD;50,00;1250,00\nA1;03.11.2025;Ada;USD;42,50;850,00',
    'gelir',
    ['11-02 gelir 62500', '11-03 gelir 36125'],
  ],
  [
    'what a café gave on the house',
    'Adisyon No;Açılış;Kapanış;Tutar;İkram;İndirim;Ödenen\n1;02.11.2025 12:10;02.11.2025 13:10;420;0;20;400\n2;02.11.2025 14:10;02.11.2025 15:00;610;60;0;550',
    'emtia_satis',
    ['11-02 emtia_satis 400', '11-02 emtia_satis 550'],
  ],
  [
    'dues of months that are written short',
    'Sıra;Üye;Eyl;Eki 25;11/2025\n1;Ali;600;600;\n2;Banu;600;;700',
    'gelir',
    ['09-30 gelir 600', '09-30 gelir 600', '10-31 gelir 600', '11-30 gelir 700'],
  ],
  [
    'what was paid beside the sales',
    'Tarih;Açıklama;Satış;Ödeme\n05.03.2025;Günlük satış;700;\n06.03.2025;Elektrik;;300',
    null,
    ['03-05 emtia_satis 700', '03-06 gider 300'],
  ],
  [
    'a day’s takings before the ways in which they were paid',
    'Tarih;Z Raporu;Nakit;Multinet;Alış\n05.03.2025;900;600;300;200',
    null,
    ['03-05 emtia_satis 900', '03-05 emtia_alis 200'],
  ],
  [
    'a marketplace’s freight beside what it still owes',
    'Tarih;Ürün;Satış Tutarı;Kargo;Hakediş\n05.03.2025;Kupa;500;60;440',
    null,
    ['03-05 emtia_satis 500', '03-05 gider 60'],
  ],
  [
    'a nursery’s dues and wages beside the number of its children',
    'Ay;Öğrenci Sayısı;Aidat Toplamı;Öğretmen Maaşı;Kira\nOcak;30;150.000;90.000;30.000',
    null,
    ['01-31 gelir 150000', '01-31 gider 90000', '01-31 gider 30000'],
  ],
  [
    'the totals of sales and costs, and each brother’s share',
    'Tarih;Toplam Satış;Toplam Gider;Kâr;Ali Payı;Can Payı\n31.01.2025;900;500;400;200;200',
    null,
    ['01-31 emtia_satis 900', '01-31 gider 500'],
  ],
  [
    'a client’s money for his court fees',
    'Tarih;Müvekkil;Tahsilat Türü;Tutar\n05.03.2025;Ali;Vekalet ücreti;900\n05.03.2025;Can;Masraf avansı;250',
    'gelir',
    ['03-05 gelir 900'],
  ],
  [
    'what a patient owes and paid',
    'Tarih;Hasta;İşlem;Borç;Alacak;Bakiye\n05.03.2025;Ali;Kanal;900;;900\n06.03.2025;Ali;Ödeme;;400;500',
    'gelir',
    [],
  ],
  [
    'sessions beside their fees',
    'Tarih;Danışan;Seans;Ücret\n05.03.2025;Ece;3;1.450',
    'gelir',
    ['03-05 gelir 1450'],
  ],
  [
    'a turnover and costs whose headings name the lira',
    'Ay;Ciro Tutarı (TL);Gider Tutarı (TL);Ahmet Çekilen (TL)\nOcak;900;600;100',
    null,
    ['01-31 gelir 900', '01-31 gider 600'],
  ],
  [
    'kinds of goods, their total and what was bought of them',
    'Tarih;Sigara;İçki;Toplam Satış;İçki Alım\n05.03.2025;500;300;800;600',
    null,
    ['03-05 gelir 500', '03-05 gelir 300', '03-05 emtia_alis 600'],
  ],
  [
    'a bus’s takings by the time of day',
    'Tarih;Sabah Geliri;Akşam Geliri;Günlük Hasılat;Mazot\n05.03.2025;500;300;800;90',
    null,
    ['03-05 gelir 500', '03-05 gelir 300', '03-05 gider 90'],
  ],
  [
    'a month’s fees of which companies withheld tax, and the rent with its own',
    'Ay;Hasta Geliri;Stopaj;Kira;Kira Stopajı\nOcak;85.000;5.000;16.000;4.000',
    null,
    ['01-31 gelir 85000', '01-31 gider 20000'],
  ],
  [
    'brothers who part what is left of each entry',
    'Tarih;Açıklama;Gelir;Gider;Mehmet;Ahmet\n05.03.2025;Boya;10.000;;5.000;5.000\n06.03.2025;Malzeme;;4.000;-2.000;-2.000',
    null,
    ['03-05 gelir 10000', '03-06 gider 4000'],
  ],
  [
    'a doctor’s rent that is what tax left of an institution’s payment',
    'Ay;Hasta Geliri;Kurum Geliri;Stopaj;Kira;Net\nOcak;50.000;10.000;2.000;8.000;50.000',
    null,
    ['01-31 gelir 50000', '01-31 gelir 10000', '01-31 gider 8000'],
  ],
  [
    'the whole takings of a taxi and its driver’s share',
    'Plaka;Ay;Toplam Hasılat;Şoför Payı;Yakıt;Sahibine Kalan\n34 T 1;Ocak;90.000;30.000;20.000;40.000',
    null,
    ['01-31 gelir 90000', '01-31 gider 30000', '01-31 gider 20000'],
  ],
  [
    'the rent and dues of a landlord’s flat',
    'Tarih;Taşınmaz;Kira Bedeli;Aidat;Toplam Tahsilat\n05.01.2025;Daire 1;12.000;500;12.500',
    null,
    ['01-05 gelir 12000', '01-05 gelir 500'],
  ],
  [
    'sales and costs whose rest brothers part',
    'Ay;Satış;Gider;Ahmet;Mehmet\nOcak;100.000;60.000;20.000;20.000',
    null,
    ['01-31 emtia_satis 100000', '01-31 gider 60000'],
  ],
  [
    'the sales of two shops and their turnover',
    'Ay;Merkez Satış;Şube Satış;Toplam Ciro;Kira\nOcak;50.000;30.000;80.000;9.000',
    null,
    ['01-31 emtia_satis 50000', '01-31 emtia_satis 30000', '01-31 gider 9000'],
  ],
  [
    'flats of which one paid late',
    'Ay;Daire 1;Daire 2;Toplam;Elektrik\nOcak;900;900;1.800;300\nŞubat;900;0;900;350',
    null,
    ['01-31 gelir 900', '01-31 gelir 900', '01-31 gider 300', '02-28 gelir 900', '02-28 gider 350'],
  ],
  [
    'an invoice of two rates',
    'Tarih;Fatura No;Matrah %1;KDV %1;Matrah %20;KDV %20\n05.03.2025;A1;1.000;10;200;40',
    'emtia_alis',
    ['03-05 emtia_alis 1000 %1=10', '03-05 emtia_alis 200 %20=40'],
  ],
  [
    'an invoice whose VAT alone stands by its rates',
    'Tarih;Fatura No;Matrah;KDV %1;KDV %20\n05.03.2025;A1;1.500;10;40',
    'emtia_alis',
    ['03-05 emtia_alis 1000 %1=10', '03-05 emtia_alis 200 %20=40', '03-05 emtia_alis 300'],
  ],
  [
    'a till’s reports, whose sales have their VAT in them',
    'Tarih;Z No;Satış %1;KDV %1;Satış %20;KDV %20;Toplam\n05.03.2025;7;1.010;10;1.200;200;2.210',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %1=10', '03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'a till’s reports of "sales with VAT"',
    'Tarih;Z No;%1 KDV’li Satış;%20 KDV’li Satış;Toplam KDV;Genel Toplam\n05.03.2025;7;1.010;1.200;210;2.210',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %1=10', '03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'a till’s reports without their VAT',
    'Tarih;Z No;%1;%10;Nakit;Toplam\n05.03.2025;7;1.010;1.100;2.110;2.110',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %1=10', '03-05 emtia_satis 1000 %10=100'],
  ],
  [
    'the totals of months',
    'Ay;Satışlar;Hesaplanan KDV;Alışlar;Giderler;İndirilecek KDV\nŞubat;100;20;60;10;14\nToplam;100;20;60;10;14',
    null,
    ['02-28 emtia_satis 100 %20=20', '02-28 emtia_alis 60 %20=12', '02-28 gider 10 %20=2'],
  ],
  [
    'what was sold and bought in a month',
    'Dönem;Satış Matrahı;Hesaplanan KDV;Alış Matrahı;İndirilecek KDV\n01.2025;100;20;50;10\n02.2025;200;40;60;12',
    null,
    [
      '01-31 emtia_satis 100 %20=20',
      '01-31 emtia_alis 50 %20=10',
      '02-28 emtia_satis 200 %20=40',
      '02-28 emtia_alis 60 %20=12',
    ],
  ],
  [
    'months whose sales stand with their VAT and without it, with a year that isn’t the book’s',
    'Yıl;Ay;Satış Tutarı;Satış Matrahı;Satış KDV;Alış Matrahı;Alış KDV\n2024;1;120;100;20;50;10\n2025;1;240;200;40;60;12',
    null,
    ['01-31 emtia_satis 200 %20=40', '01-31 emtia_alis 60 %20=12'],
  ],
  [
    'a cash account’s sheet',
    'KASA HESABI\nTarih;Açıklama;Borç;Alacak\n05.03.2025;Satış;1.000;\n06.03.2025;Kira;;300',
    null,
    ['03-05 gelir 1000', '03-06 gider 300'],
  ],
  [
    'a sheet whose balance shows that it is of cash',
    'Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Satış;1.000;;1.000\n06.03.2025;Kira;;300;700\n31.03.2025;Toplam;1.000;300;700',
    null,
    ['03-05 gelir 1000', '03-06 gider 300'],
  ],
  [
    'what was sold and bought at each rate',
    'Ay;Satış Matrahı %20;Satış Matrahı %10;Hesaplanan KDV;Alış Matrahı %20;İndirilecek KDV\nOcak;1.000;500;250;100;20\nToplam;1.000;500;250;100;20',
    null,
    ['01-31 emtia_satis 1000 %20=200', '01-31 emtia_satis 500 %10=50', '01-31 emtia_alis 100 %20=20'],
  ],
  [
    'invoices whose letter alone tells their side',
    'Tarih;Fatura No;İşlem Türü;A/S;Matrah;KDV\n05.03.2025;A1;Fatura;S;100;20\n06.03.2025;B1;Fatura;A;30;6\n06.03.2025;B3;Gider Pusulası;A;5;0\n07.03.2025;T1;Tahsilat;S;120;0',
    null,
    ['03-05 emtia_satis 100 %20=20', '03-06 emtia_alis 30 %20=6', '03-06 emtia_alis 5'],
  ],
  [
    'a hotel’s bills, whose guest tax their payer bears',
    'Tarih;Fatura No;Oda;Konaklama Vergisi;KDV;Toplam\n05.03.2025;A1;1.000;20;100;1.120',
    'gider',
    ['03-05 gider 1000 %10=100', '03-05 gider 20'],
  ],
  [
    'a cost that is by chance what two others differ by',
    'Tarih;Salon Geliri;Orkestra Gideri;Pasta Gideri;Garson\n05.03.2025;900;80;30;50\n06.03.2025;900;80;30;50',
    null,
    ['05', '06'].flatMap((day) => [
      `03-${day} gelir 900`,
      `03-${day} gider 80`,
      `03-${day} gider 30`,
      `03-${day} gider 50`,
    ]),
  ],
  [
    'a building’s dues and what its flats add for its assets',
    'Tarih;Aidat;Demirbaş Payı;Kapıcı Gideri\n05.03.2025;1.000;200;800',
    null,
    ['03-05 gelir 1000', '03-05 gelir 200', '03-05 gider 800'],
  ],
  [
    'what a building’s flats owe, with their late charges',
    'Tarih;Daire No;Sakin;Aidat;Gecikme Zammı;Su;Gider Avansı;Ödenen;Kalan\n05.03.2025;1;Ali;1.000;50;100;30;500;680',
    null,
    ['03-05 gelir 1000', '03-05 gelir 50', '03-05 gelir 100', '03-05 gelir 30'],
  ],
  [
    'received invoices, which are of the type "Satış" as well',
    'Tarih;Fatura No;İşlem Türü;Tür;Matrah;KDV\n05.03.2025;A1;e-Fatura;SATIŞ;100;20\n06.03.2025;A2;e-Fatura;İADE;10;2',
    'emtia_alis',
    ['03-05 emtia_alis 100 %20=20', '03-06 emtia_satis -10 %20=-2'],
  ],
  [
    'a column for each kind',
    'Tarih;Açıklama;Mal Alışı;Kira;Satış;Diğer Gelir;Gelir\n05.03.2025;Gün;70;30;500;10;510',
    null,
    ['03-05 emtia_satis 500', '03-05 gelir 10', '03-05 emtia_alis 70', '03-05 gider 30'],
  ],
  [
    'a building’s dues above its bills',
    'Tarih;Daire;Aidat;Yakıt Payı;Asansör Bakım\n05.03.2025;1;750;400;\n06.03.2025;;;;900\n06.03.2025;TOPLAM;750;400;900',
    null,
    ['03-05 gelir 750', '03-05 gelir 400', '03-06 gider 900'],
  ],
  [
    'months with their sums, one of a single row, below days that are called sums',
    'Tarih;Açıklama;Gelir;Gider\n03.01.2025;Günlük satış toplamı;700;\n04.01.2025;Günlük satış toplamı;700;\n15.01.2025;Kira;;400\n31.01.2025;Ocak Toplamı;1.400;400\n03.02.2025;Satış;500;\n28.02.2025;Şubat Toplamı;500;\n28.02.2025;Genel Toplam;1.900;400',
    null,
    ['01-03 gelir 700', '01-04 gelir 700', '01-15 gider 400', '02-03 gelir 500'],
  ],
  [
    'months with what is left of them',
    'Ay;Gelir;Gider;Fark\nMart;500;300;200',
    null,
    ['03-31 gelir 500', '03-31 gider 300'],
  ],
  [
    'sales with their cost and what is earned by them',
    'Tarih;Satış;Maliyet;Elde Var\n05.03.2025;500;300;200\n06.03.2025;400;250;150',
    null,
    ['03-05 emtia_satis 500', '03-05 gider 300', '03-06 emtia_satis 400', '03-06 gider 250'],
  ],
  [
    'a flat’s rent less its owner’s costs: what is left of it proves them',
    'Tarih;Daire;Kira;Tamirat;Aidat;Net\n05.03.2025;Daire 1;900;0;100;800\n05.03.2025;Daire 2;950;200;100;650',
    null,
    ['03-05 gelir 900', '03-05 gider 100', '03-05 gelir 950', '03-05 gider 200', '03-05 gider 100'],
  ],
  [
    'a flat’s “Kira Bedeli” before its owner’s costs',
    'Tarih;Daire;Kira Bedeli;Tamirat\n05.03.2025;Daire 1;900;50',
    null,
    ['03-05 gelir 900', '03-05 gider 50'],
  ],
  [
    'a landlord’s own costs beside the tenant who pays the rent',
    'Tarih;Kiracı;Kira Geliri;Tamirat;Emlak Vergisi\n05.03.2025;Ali;9.000;700;300',
    null,
    ['03-05 gelir 9000', '03-05 gider 700', '03-05 gider 300'],
  ],
  [
    'who sells and what that costs',
    'Ay;Satış;Satış Personeli;Satış Masrafı;Hasılat Kirası\nOcak;90.000;20.000;900;5.000',
    null,
    ['01-31 emtia_satis 90000', '01-31 gider 20000', '01-31 gider 900', '01-31 gider 5000'],
  ],
  [
    'days that are written once each, as merged cells are',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;600;\n;Kira;;150\n;Kasa kalan;450;\n06.03.2025;Satış;500;',
    null,
    ['03-05 gelir 600', '03-05 gider 150', '03-06 gelir 500'],
  ],
  [
    'quarters that add up what stands above them',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;600;\n31.03.2025;1. Çeyrek;600;\n06.04.2025;Satış;500;',
    null,
    ['03-05 gelir 600', '04-06 gelir 500'],
  ],
  [
    'tours, watches and other names that sound like a number',
    'Ay;Tur Geliri;Saat Satışı;Plaka Gideri\nOcak;90.000;20.000;900',
    null,
    ['01-31 gelir 90000', '01-31 emtia_satis 20000', '01-31 gider 900'],
  ],
  [
    'what is lent of a leasing, with the lira above it alone',
    'Tarih;Açıklama;Leasing Anaparası (TL);Faiz\n05.03.2025;Kamyonet;1.000;200',
    'gider',
    ['03-05 gider 200'],
  ],
  [
    'sums below a list without a word for them',
    'Tarih;Navlun;Mazot;Net\n05.03.2025;900;300;600\n06.03.2025;800;200;600\n;1.700;500;1.200',
    null,
    ['03-05 gelir 900', '03-05 gider 300', '03-06 gelir 800', '03-06 gider 200'],
  ],
  [
    'what a marketplace pays a seller, with what it kept',
    'Sipariş Tarihi;Sipariş No;Tutar Toplamı;Komisyon;Kargo Kesintisi;Satıcı Hakediş\n05.03.2025;1;500;75;60;365\n06.03.2025;2;300;45;60;195',
    null,
    [
      '03-05 emtia_satis 500',
      '03-05 gider 75',
      '03-05 gider 60',
      '03-06 emtia_satis 300',
      '03-06 gider 45',
      '03-06 gider 60',
    ],
  ],
  [
    'a shop’s rent without its tax, and freight that happens to add up another cost',
    'Ay;Satış;Kira (Net);Stopaj;Elektrik;Kargo\nOcak;90.000;16.000;4.000;500;500\nŞubat;80.000;16.000;4.000;4.000;4.500',
    null,
    [
      '01-31 emtia_satis 90000',
      '01-31 gider 20000',
      '01-31 gider 500',
      '01-31 gider 500',
      '02-28 emtia_satis 80000',
      '02-28 gider 20000',
      '02-28 gider 4000',
      '02-28 gider 4500',
    ],
  ],
  [
    'days without their year, and totals beside what is in the till',
    'Tarih;Toplam Gelir;Toplam Gider;Kasa\n05.03;900;700;200\n6.3;800;750;250',
    null,
    ['03-05 gelir 900', '03-05 gider 700', '03-06 gelir 800', '03-06 gider 750'],
  ],
  [
    'a laundry’s kilos beside its turnover',
    'Tarih;Kilo;Ciro;Deterjan Gideri\n05.03.2025;80;4.000;300',
    null,
    ['03-05 gelir 4000', '03-05 gider 300'],
  ],
  [
    'a pharmacy’s sales, which their total names',
    'Tarih;Perakende;Reçete (SGK);Toplam Satış;İlaç Alımı\n05.03.2025;300;800;1.100;900',
    null,
    ['03-05 emtia_satis 300', '03-05 gelir 800', '03-05 emtia_alis 900'],
  ],
  [
    'a pharmacy’s prescriptions without a total',
    'Tarih;Perakende;Reçete SGK;İlaç Alımı\n05.03.2025;300;800;900',
    null,
    ['03-05 emtia_satis 300', '03-05 gelir 800', '03-05 emtia_alis 900'],
  ],
  [
    'invoices that were issued and received',
    'Tarih;Fatura No;Kesilen;Gelen;KDV\n05.03.2025;1;100;;20\n06.03.2025;2;;50;10',
    null,
    ['03-05 emtia_satis 100 %20=20', '03-06 emtia_alis 50 %20=10'],
  ],
  [
    'dues by the number of their receipt',
    'Tarih;Makbuz;Üye Adı;Aidat;Bağış\n05.03.2025;1045;Ali;200;50',
    null,
    ['03-05 gelir 200', '03-05 gelir 50'],
  ],
  [
    'rent beside what the tax leaves of it',
    'Ay;Kiracı;Kira Bedeli;Stopaj;Ele Geçen\nMart;Ak Ltd.;20.000;4.000;16.000',
    'gelir',
    ['03-31 gelir 20000'],
  ],
  [
    'a hairdresser’s day',
    'Tarih;Hizmet;Ürün Satışı;Malzeme;Kalfa Payı\n05.03.2025;2.000;300;150;600',
    null,
    ['03-05 gelir 2000', '03-05 emtia_satis 300', '03-05 gider 150', '03-05 gider 600'],
  ],
  [
    'an official list of invoices with the sum of their taxes',
    'Unvan;Belge Numarası;Belge Tarihi;Toplam Tutar;Vergiler Toplamı;Ödenecek Tutar\nAk;G1;05-03-2025;1.000;200;1.200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'a taxi’s takings with its costs, of which some are known by their place only',
    'Tarih;Gelir;Yakıt;HGS;Bağ-Kur;Kalan\n05.03.2025;2.000;500;50;700;750',
    null,
    ['03-05 gelir 2000', '03-05 gider 500', '03-05 gider 50', '03-05 gider 700'],
  ],
  [
    'a cash book with the VAT of each side behind its amount',
    'Tarih;Açıklama;Gelir;KDV;Gider;KDV;Bakiye\n05.03.2025;Satış;1.000;200;;;1.200\n06.03.2025;Alış;;;500;100;600',
    null,
    ['03-05 gelir 1000 %20=200', '03-06 gider 500 %20=100'],
  ],
  [
    'a building’s costs by months',
    'Ay;Elektrik;Personel;SGK;Toplam\nOcak;100;5.000;1.900;7.000\nŞubat;110;;;110',
    'gider',
    ['01-31 gider 100', '01-31 gider 5000', '01-31 gider 1900', '02-28 gider 110'],
  ],
  [
    'a driver’s day with the dues that he pays',
    'Tarih;Hasılat;Mazot;Durak Aidatı;Şoför Ücreti;İkinci Şoför Payı;Plaka Kirası\n05.03.2025;2.000;500;50;300;400;60',
    null,
    [
      '03-05 gelir 2000',
      '03-05 gider 500',
      '03-05 gider 50',
      '03-05 gider 300',
      '03-05 gider 400',
      '03-05 gider 60',
    ],
  ],
  [
    'sales without VAT beside those of a rate',
    'Tarih;Belge No;KDV’siz Tutar;Matrah %10;KDV %10;Genel Toplam\n05.03.2025;1;100;350;35;485',
    'emtia_alis',
    ['03-05 emtia_alis 100', '03-05 emtia_alis 350 %10=35'],
  ],
  [
    'a total to which the VAT is added',
    'Tarih;Belge No;Toplam Tutar;Vergi Tutarı;Ödenecek Tutar\n05.03.2025;1;1.000;200;1.200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'the receipts of an association',
    'Alındı Belgesi No;Tarih;Adı Soyadı;Aidat;Bağış\n1;05.03.2025;Ali Can;100;50',
    null,
    ['03-05 gelir 100', '03-05 gelir 50'],
  ],
  [
    'the dues of a building',
    'Daire No;Malik;Ödeme Tarihi;Aidat\n1;Ali Can;05.03.2025;900',
    null,
    ['03-05 gelir 900'],
  ],
  [
    'dues with a column for each month',
    'Daire;Malik;Ocak;Şubat;Toplam\n1;Ali Can;900;950;1.850\nToplam;;900;950;1.850',
    'gelir',
    ['01-31 gelir 900', '02-28 gelir 950'],
  ],
  [
    'invoices without their VAT and with it',
    'Tarih;Fatura No;Müşteri;KDV Hariç;KDV Dahil\n05.03.2025;1;Ak;1.000;1.200\n06.03.2025;2;Bor;500;550',
    'gelir',
    ['03-05 gelir 1000 %20=200', '03-06 gelir 500 %10=50'],
  ],
  [
    'a car’s costs with a fine',
    'Tarih;Plaka;Yakıt;Köprü;Ceza;Toplam\n05.03.2025;34A1;500;100;200;800',
    'gider',
    ['03-05 gider 500', '03-05 gider 100', '03-05 kkeg 200'],
  ],
  [
    'a tailor’s orders with what was paid of them',
    'Sipariş Tarihi;Teslim Tarihi;Müşteri;Tutar;Kapora\n05.03.2025;10.03.2025;Ali;900;300',
    'gelir',
    ['03-05 gelir 900'],
  ],
  [
    'a cash book, in which a receipt is income',
    'Tarih;İşlem;Açıklama;Tutar\n05.03.2025;Tahsilat;Aidat;900\n06.03.2025;Ödeme;Elektrik;70',
    'gelir',
    ['03-05 gelir 900', '03-06 gider 70'],
  ],
  [
    'sales with the goods that came back',
    'Tarih;Satış;İade\n05.03.2025;500;100\n06.03.2025;500;',
    null,
    ['03-05 emtia_satis 500', '03-05 emtia_satis -100', '03-06 emtia_satis 500'],
  ],
  [
    'sales that were lowered by what came back',
    'Tarih;Brüt Satış;İade;Satış\n05.03.2025;500;100;400\n06.03.2025;500;;500',
    null,
    ['03-05 emtia_satis 400', '03-06 emtia_satis 500'],
  ],
  [
    'sales beside what they have come to, their aim and their payment',
    'Tarih;Satış;Kümülatif Satış;Hedef;Peşin;Veresiye\n05.03.2025;400;400;500;300;100\n06.03.2025;500;900;500;500;0',
    null,
    ['03-05 emtia_satis 400', '03-06 emtia_satis 500'],
  ],
  [
    'a landlord’s year with the tax on the property',
    'Ay;Kira Geliri;Emlak Vergisi;Tamirat;Net Gelir\nOcak;9.000;400;100;8.500',
    null,
    ['01-31 gelir 9000', '01-31 gider 400', '01-31 gider 100'],
  ],
  [
    'receipts in two currencies',
    'Tarih;Açıklama;TL Gelir;TL Gider;USD Gelir\n05.03.2025;Satış;900;;\n06.03.2025;Kira;;100;\n07.03.2025;Satış;;;50',
    null,
    ['03-05 gelir 900', '03-06 gider 100'],
  ],
  [
    'receipts and costs that only their accounts tell apart',
    'Tarih;Hesap Kodu;Açıklama;Tutar\n05.03.2025;600.01;Satış;900\n06.03.2025;770.05;Kırtasiye;80\n07.03.2025;153.01;Un;500',
    null,
    ['03-05 gelir 900', '03-06 gider 80', '03-07 emtia_alis 500'],
  ],
  [
    'an invoice whose cancellation has a remark, and a passenger car',
    'Tarih;Belge No;Açıklama;Tutar;KDV;Durum\n05.03.2025;A1;Un;900;9;İptal edildi - A2 ile düzeltildi\n05.03.2025;A2;Un;800;8;\n06.03.2025;B1;Binek otomobil alımı;900.000;0;',
    'gider',
    ['03-05 gider 800 %1=8', '03-06 demirbas 900000'],
  ],
  [
    'an invoice of which a part came back, with what is left',
    'Tarih;Fatura No;Müşteri;Tutar;İade Tutarı;Net\n05.03.2025;A1;Ak;1.000;200;800\n06.03.2025;A2;Er;500;0;500',
    'emtia_satis',
    ['03-05 emtia_satis 800', '03-06 emtia_satis 500'],
  ],
  [
    'a flat’s rent and that of a shop with its tax, and what both leave',
    'Ay;Konut Kirası;İşyeri Kirası Brüt;Stopaj;Net\nOcak;10.000;20.000;4.000;26.000',
    null,
    ['01-31 gelir 10000', '01-31 gelir 20000'],
  ],
  [
    'costs beside what can’t be deducted',
    'Tarih;Açıklama;Gider;KKEG\n05.03.2025;Yakıt;700;300',
    'gider',
    ['03-05 gider 700', '03-05 kkeg 300'],
  ],
  [
    'a cost whose description says that it can’t be deducted',
    'Tarih;Açıklama;Tutar\n05.03.2025;Yakıt;700\n05.03.2025;Yakıt KKEG;300',
    'gider',
    ['03-05 gider 700', '03-05 kkeg 300'],
  ],
  [
    'a car’s cost of which a column takes a share away',
    'Tarih;Açıklama;Tutar;KDV;%70 Gider;%30 KKEG\n05.03.2025;Yakıt;1.000;200;700;300',
    'gider',
    ['03-05 gider 700 %20=140', '03-05 kkeg 300 %20=60'],
  ],
  [
    'dues of two flats that are as much',
    'Daire;Aidat;Ocak;Şubat\n1;900;900;900\n2;900;900;0',
    'gelir',
    ['01-31 gelir 900', '01-31 gelir 900', '02-28 gelir 900'],
  ],
  [
    'purchases of which a part went back, under headings that a later step names',
    'Tarih;Depo;Fatura Tutarı;İade Tutarı;Net Alış\n05.03.2025;Ak;50.000;2.000;48.000\n12.03.2025;Er;30.000;0;30.000',
    'emtia_alis',
    ['03-05 emtia_alis 48000', '03-12 emtia_alis 30000'],
  ],
  [
    'what was left of the month before, on a day',
    'Tarih;Açıklama;Gelir;Gider\n01.03.2025;Şubattan kalan;5.000;\n05.03.2025;Satış;900;',
    null,
    ['03-05 gelir 900'],
  ],
  [
    'two shops by their codes',
    'Şube;Tarih;Açıklama;Gelir;Gider\n01;05.03.2025;Satış;900;\n02;05.03.2025;Satış;700;\n01;06.03.2025;Kira;;300',
    null,
    ['03-05 gelir 900', '03-05 gelir 700', '03-06 gider 300'],
  ],
  [
    'costs with their sum, which names only its month',
    'Tarih;Açıklama;Tutar\n31.01.2025;Ocak elektrik;1.200\n31.01.2025;Ocak kira;9.000\n31.01.2025;Ocak giderleri;10.200',
    'gider',
    ['01-31 gider 1200', '01-31 gider 9000'],
  ],
  [
    'a card’s purchases with what was paid for it',
    'Tarih;İşlem;Tutar\n05.03.2025;OPET;1.250\n06.03.2025;ÖDEME - TEŞEKKÜR EDERİZ;-5.000\n07.03.2025;VODAFONE;450',
    'gider',
    ['03-05 gider 1250', '03-07 gider 450'],
  ],
  [
    'an asset in a column of its own, whose name ends like a relative’s',
    'Tarih;Açıklama;Gelir;Gider;Demirbaş\n05.03.2025;Satış;900;;\n06.03.2025;Kira;;300;\n07.03.2025;Klima;;;25.000',
    null,
    ['03-05 gelir 900', '03-06 gider 300', '03-07 demirbas 25000'],
  ],
  [
    'amounts in dollars before those in lira',
    'Tarih;Müşteri;Tutar ($);Kur;Tutar (TL)\n05.03.2025;Ak;1.000;36,50;36.500\n09.04.2025;Er;500;38;19.000',
    'gelir',
    ['03-05 gelir 36500', '04-09 gelir 19000'],
  ],
  [
    'amounts that only their rate shows to be in another currency',
    'Tarih;Müşteri;Tutar;Döviz;Kur;TL Karşılığı\n05.03.2025;Ak;1.000;USD;36,50;36.500\n09.04.2025;Er;500;USD;38;19.000',
    'gelir',
    ['03-05 gelir 36500', '04-09 gelir 19000'],
  ],
  [
    'a lira among euros that are told in their own cells',
    'Tarih;Müşteri;Tutar\n05.03.2025;Ak;€1.000\n09.04.2025;Er;₺500',
    'gelir',
    ['04-09 gelir 500'],
  ],
  [
    'personal expenses by their category',
    'Tarih;Gider Türü;Tutar;KDV\n05.03.2025;Kira;4.000;0\n07.03.2025;Özel Harcama;700;70',
    'gider',
    ['03-05 gider 4000'],
  ],
  [
    'the pages of one book, each with its month above it',
    'AYŞE AK OCAK 2025\nTarih;Açıklama;Gelir;Gider\n05.01.2025;Satış;900;\nAYŞE AK ŞUBAT 2025\nTarih;Açıklama;Gelir;Gider\n05.02.2025;Satış;800;',
    null,
    ['01-05 gelir 900', '02-05 gelir 800'],
  ],
  [
    'a lawyer’s fees with money kept for the client',
    'Tarih;Müvekkil;Vekalet Ücreti;Masraf Avansı\n05.03.2025;Ak Ltd.;9.000;500',
    'gelir',
    ['03-05 gelir 9000'],
  ],
  [
    'expenses with a minus, one of which was paid back',
    'Tarih;Açıklama;Tutar\n05.03.2025;Kira;-900\n05.03.2025;Su;-100\n06.03.2025;Elektrik iadesi;-50\n07.03.2025;Vade farkı;-30',
    'gider',
    ['03-05 gider 900', '03-05 gider 100', '03-06 gider -50', '03-07 gider 30'],
  ],
  [
    'money that came in, and with a minus what went out',
    'Tarih;Açıklama;Tutar\n05.03.2025;Hasılat;900\n05.03.2025;Dükkân kirası;-100\n06.03.2025;Satış iadesi;-50',
    'gelir',
    ['03-05 gelir 900', '03-05 gider 100', '03-06 emtia_satis -50'],
  ],
  [
    'an account whose bank numbers its slips: its balance proves what went out',
    'Tarih;Fiş No;Açıklama;İşlem Tutarı;Bakiye\n20.01.2025;S4;Satış sonrası hizmet;-10;115\n08.01.2025;S2;Market;-25;125\n02.01.2025;S1;Kira;150;150',
    'gelir',
    ['01-20 gider 10', '01-08 gider 25', '01-02 gelir 150'],
  ],
  [
    'slips of money without a balance',
    'Tarih;Fiş No;Açıklama;Tutar\n02.01.2025;S1;Kira;150\n08.01.2025;S2;Market;-25\n09.01.2025;S3;Kira;-5',
    'gelir',
    ['01-02 gelir 150', '01-08 gider 25', '01-09 gelir -5'],
  ],
  [
    'slips of goods, some of which came back',
    'Tarih;Fiş No;Ürün;Tutar\n02.01.2025;1;Süt;80\n02.01.2025;2;Peynir;-50',
    'gelir',
    ['01-02 gelir 80', '01-02 gelir -50'],
  ],
  [
    'invoices before their discount',
    'Tarih;Fatura No;Müşteri;Mal Hizmet Tutarı;İskonto;KDV;Genel Toplam\n05.03.2025;1;Ak;1.000;100;180;1.080\n05.03.2025;2;Bor;500;;100;600',
    'emtia_satis',
    ['03-05 emtia_satis 900 %20=180', '03-05 emtia_satis 500 %20=100'],
  ],
  [
    'invoices whose base is what the discount left',
    'Tarih;Fatura No;Mal Bedeli;İskonto;Matrah;KDV\n05.03.2025;1;1.000;100;900;180',
    'emtia_satis',
    ['03-05 emtia_satis 900 %20=180'],
  ],
  [
    'an inn’s invoices with the tax that its guests pay',
    'Tarih;Fatura No;Oda Bedeli;KDV %10;Konaklama Vergisi %2;Genel Toplam\n05.03.2025;1;1.000;100;20;1.120',
    'gelir',
    ['03-05 gelir 1000 %10=100'],
  ],
  [
    'two tables with headings of their own',
    'GELİRLER\nTarih;Makbuz No;Kimden;Tutar\n05.03.2025;11;Ali;500\n\nGİDERLER\nTarih;Açıklama;Tutar;Fatura No\n06.03.2025;Kırtasiye;50;F77',
    null,
    ['03-05 gelir 500', '03-06 gider 50'],
  ],
  [
    'a haulier’s trips, whose sides are told by what is left of them',
    'Tarih;Navlun;Mazot;Yol;Şoför Harcırahı;Net\n05.03.2025;9.000;3.000;500;700;4.800',
    null,
    ['03-05 gelir 9000', '03-05 gider 3000', '03-05 gider 500', '03-05 gider 700'],
  ],
  [
    'a marketplace’s orders with what it keeps of them',
    'Sipariş No;Sipariş Tarihi;Satış Tutarı;İndirim;Komisyon;Kargo Bedeli;Hakediş\n1;05.03.2025;500;50;60;30;360',
    null,
    ['03-05 emtia_satis 500', '03-05 emtia_satis -50', '03-05 gider 60', '03-05 gider 30'],
  ],
  [
    'orders, one of which came back',
    'Sipariş No;Sipariş Tarihi;KDV Hariç Tutar;KDV;Durum\n1;05.03.2025;500;100;Teslim Edildi\n2;05.03.2025;300;60;İade Edildi',
    'emtia_satis',
    ['03-05 emtia_satis 500 %20=100'],
  ],
  [
    'headings in two rows',
    ';;SATIŞLAR;;ALIŞLAR;\nTarih;Belge No;Tutar;KDV;Tutar;KDV\n05.03.2025;A1;500;100;;\n06.03.2025;B1;;;300;60',
    null,
    ['03-05 emtia_satis 500 %20=100', '03-06 emtia_alis 300 %20=60'],
  ],
  [
    'an amount that its VAT alone makes known',
    'Tarih;Belge No;Hakediş Bedeli;KDV;Genel\n05.03.2025;1;5.000;1.000;6.000',
    'gelir',
    ['03-05 gelir 5000 %20=1000'],
  ],
  [
    'VAT of a rate beside what is left of it to pay',
    'Tarih;Fatura No;Matrah;KDV %20;Tevkifat Tutarı;Ödenecek KDV\n05.03.2025;1;1.000;200;180;20',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'a field’s rent with its size',
    'Tarih;Kiracı;Dönüm;Dönüm Ücreti;Kira Bedeli\n05.03.2025;Ali;50;100;5.000',
    'gelir',
    ['03-05 gelir 5000'],
  ],
  [
    'a profit that partners part',
    'Tarih;Gelir;Gider;Net;Ali Payı;Veli Payı\n05.03.2025;9.000;3.000;6.000;4.000;2.000',
    null,
    ['03-05 gelir 9000', '03-05 gider 3000'],
  ],
  [
    'a kiosk’s sales and purchases with its turnover behind them',
    'Tarih;Sigara Satış;İçki Satış;Sigara Alış;Ciro\n05.03.2025;300;200;400;500',
    null,
    ['03-05 emtia_satis 300', '03-05 emtia_satis 200', '03-05 emtia_alis 400'],
  ],
  [
    'a taxi’s turnover by months',
    'Ay;Ciro;LPG;Bakım;Net\nOcak;900;300;100;500',
    null,
    ['01-31 gelir 900', '01-31 gider 300', '01-31 gider 100'],
  ],
  [
    'invoices of which one is described as goods that came back',
    'Tarih;Fatura No;Müşteri;Açıklama;Matrah;KDV\n05.03.2025;1;Ali;Satış;500;100\n06.03.2025;2;Ali;Satış iadesi;100;20',
    'emtia_satis',
    ['03-05 emtia_satis 500 %20=100', '03-06 emtia_satis -100 %20=-20'],
  ],
  [
    'each side with its base, its VAT and its total',
    'Tarih;Açıklama;Gelir Matrahı;Gelir KDV;Gelir Toplamı;Gider Matrahı;Gider KDV;Gider Toplamı\n05.03.2025;Satış;100;20;120;;;\n06.03.2025;Alış;;;;50;10;60',
    null,
    ['03-05 gelir 100 %20=20', '03-06 gider 50 %20=10'],
  ],
  [
    'assets with their depreciation',
    'Kıymet;Alış Tarihi;Maliyet;Oran;Yıllık Amortisman;Birikmiş Amortisman;Net Değer\nKasa;05.03.2025;800;25;200;200;600',
    'gider',
    ['03-05 gider 200'],
  ],
  [
    'sales with what they are made of',
    'Tarih;Satış;İçki Satış;Yemek Satış\n05.03.2025;500;200;300\n06.03.2025;400;100;300',
    null,
    ['03-05 emtia_satis 200', '03-05 emtia_satis 300', '03-06 emtia_satis 100', '03-06 emtia_satis 300'],
  ],
  [
    'dues of two years that were paid on a day',
    'Tarih;Üye;2024 Aidatı;2025 Aidatı\n05.03.2025;Ali;400;500',
    null,
    ['03-05 gelir 400', '03-05 gelir 500'],
  ],
  [
    'sales beside those of the year before',
    'Ay;2024 Satış;2025 Satış\nOcak;700;900',
    null,
    ['01-31 emtia_satis 900'],
  ],
  [
    'an invoice whose first total has neither its discount nor its VAT',
    'Tarih;Fatura No;Toplam;İskonto;Ara Toplam;KDV;Genel Toplam\n05.03.2025;1;1.000;100;900;90;990',
    'emtia_alis',
    ['03-05 emtia_alis 900 %10=90'],
  ],
  [
    'an amount whose taxes are named by no more than what both come to',
    'Fatura No;Fatura Tarihi;Vergiler Hariç Tutar;Vergiler;Ödenecek Tutar\n1;05.03.2025;1.000;200;1.200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'receipts and payments by their old names',
    'Tarih;Makbuz No;Açıklama;Tahsil;Tediye\n05.03.2025;1;Muayene;900;\n06.03.2025;2;İlaç;;100',
    null,
    ['03-05 gelir 900', '03-06 gider 100'],
  ],
  [
    'a course’s fees, whose total holds what is passed on to the state as well',
    'Tarih;Kursiyer;Kurs Ücreti;KDV;Harç;Toplam\n05.03.2025;Ali;1.000;100;50;1.150',
    'gelir',
    ['03-05 gelir 1000 %10=100'],
  ],
  [
    'a month’s sales, and with their VAT once more',
    'Ay;Satış;KDV;Ciro;Kira\nMart;100.000;20.000;120.000;15.000',
    null,
    ['03-31 emtia_satis 100000 %20=20000', '03-31 gider 15000'],
  ],
  [
    'a day’s turnover by ways of payment, before its costs',
    'Tarih;Nakit;Kredi Kartı;Multinet;Toplam Ciro;Malzeme\n05.03.2025;100;200;30;330;80',
    null,
    ['03-05 gelir 330', '03-05 gider 80'],
  ],
  [
    'a year on a page with its months in columns',
    'Kalem;Ocak;Şubat;Toplam\nGELİRLER\nSatış;900;800;1.700\nGİDERLER\nKira;200;200;400\nBoya;0;50;50\nKâr;700;550;1.250',
    'gelir',
    [
      '01-31 emtia_satis 900',
      '01-31 gider 200',
      '02-28 emtia_satis 800',
      '02-28 gider 200',
      '02-28 gider 50',
    ],
  ],
  [
    'a year’s costs on a page, with what they come to',
    'Gider;Ocak;Şubat\nKira;200;200\nSu;50;60\nToplam Gider;250;260',
    'gider',
    ['01-31 gider 200', '01-31 gider 50', '02-28 gider 200', '02-28 gider 60'],
  ],
  [
    'totals with their VAT, and its rate',
    'Tarih;Fiş No;Mağaza;Toplam (KDV Dahil);KDV %\n05.03.2025;1;Ak;110;10',
    'gider',
    ['03-05 gider 100 %10=10'],
  ],
  [
    'a haulier’s trips beside what they cost',
    'Tarih;Güzergah;Sefer Ücreti;Mazot;HGS;Kalan\n05.03.2025;İzmir;900;300;20;580',
    null,
    ['03-05 gelir 900', '03-05 gider 300', '03-05 gider 20'],
  ],
  [
    'freight with its VAT, of which a part was withheld, beside its fuel',
    'Tarih;Firma;Navlun;KDV;Tevkifat;Mazot\n05.03.2025;Ak;1.000;200;40;300',
    null,
    ['03-05 gelir 1000 %20=200', '03-05 gider 300'],
  ],
  [
    'a hairdresser’s fees before what she sold and used',
    'Tarih;Müşteri;Ücret;Ürün Satışı;Malzeme\n05.03.2025;Ada;900;300;70\n06.03.2025;Ece;600;0;40',
    null,
    ['03-05 gelir 900', '03-05 emtia_satis 300', '03-05 gider 70', '03-06 gelir 600', '03-06 gider 40'],
  ],
  [
    'the prices at which a seller bought and sold',
    'Sipariş Tarihi;Sipariş No;Satış Fiyatı;Alış Fiyatı;Kargo;Kar\n05.03.2025;S1;900;500;45;355\n06.03.2025;S2;600;200;60;340',
    'emtia_satis',
    [
      '03-05 emtia_satis 900',
      '03-05 emtia_alis 500',
      '03-05 gider 45',
      '03-06 emtia_satis 600',
      '03-06 emtia_alis 200',
      '03-06 gider 60',
    ],
  ],
  [
    'what a hairdresser gives her staff of each fee',
    'Tarih;Müşteri;Ücret;Personel Payı\n05.03.2025;Ada;900;270\n06.03.2025;Ece;600;100',
    'gelir',
    ['03-05 gelir 900', '03-05 gider 270', '03-06 gelir 600', '03-06 gider 100'],
  ],
  [
    'what a job’s material left of its price',
    'Tarih;Müşteri;Ücret;Malzeme;Kalan\n05.03.2025;Ada;900;270;630\n06.03.2025;Ece;600;100;500',
    'gelir',
    ['03-05 gelir 900', '03-05 gider 270', '03-06 gelir 600', '03-06 gider 100'],
  ],
  [
    'what an institution and a patient paid of a treatment',
    'Tarih;Hasta;Tedavi Bedeli;SGK Ödemesi;Hasta Ödemesi;Kalan\n05.03.2025;Ada;900;200;700;0\n06.03.2025;Ece;600;0;100;500',
    'gelir',
    ['03-05 gelir 200', '03-05 gelir 700', '03-06 gelir 600'],
  ],
  [
    'a turnover with its VAT and rate before its costs',
    'Tarih;Ciro (KDV Dahil);KDV Oranı;Un Alımı;Kira\n05.03.2025;1.010;1;300;50',
    null,
    ['03-05 gelir 1000 %1=10', '03-05 emtia_alis 300', '03-05 gider 50'],
  ],
  [
    'what a marketplace takes off with a minus',
    'Sipariş No;Tarih;Satış Tutarı;Komisyon;Kargo;Hakediş\n1;05.03.2025;900;-90;-50;760\n2;06.03.2025;600;-70;-50;480\n2;07.03.2025;-200;20;0;-180',
    null,
    [
      '03-05 emtia_satis 900',
      '03-05 gider 90',
      '03-05 gider 50',
      '03-06 emtia_satis 600',
      '03-06 gider 70',
      '03-06 gider 50',
      '03-07 emtia_satis -200',
      '03-07 gider -20',
    ],
  ],
  [
    'what a month takes off with a minus beside its loss',
    'Ay;Satış;Komisyon;Kira;Kâr/Zarar\nOcak;10.000;-1.500;-15.000;-6.500\nŞubat;12.000;-1.800;-15.000;-4.800',
    null,
    [
      '01-31 emtia_satis 10000',
      '01-31 gider 1500',
      '01-31 gider 15000',
      '02-28 emtia_satis 12000',
      '02-28 gider 1800',
      '02-28 gider 15000',
    ],
  ],
  [
    'what came back beside a marketplace’s commission',
    'Sipariş No;Tarih;Satış Tutarı;Komisyon;İade Tutarı;Hakediş\n1;05.03.2025;1.000;150;0;850\n2;06.03.2025;2.000;300;500;1.200',
    null,
    [
      '03-05 emtia_satis 1000',
      '03-05 gider 150',
      '03-06 emtia_satis 2000',
      '03-06 emtia_satis -500',
      '03-06 gider 300',
    ],
  ],
  [
    'a product that came back as one like it was sold',
    'Tarih;Barkod;Durum;Satış Tutarı\n01.03.2025;8690012345678;Teslim Edildi;1.000\n03.03.2025;8690012345678;İade Edildi;1.000',
    null,
    ['03-01 emtia_satis 1000'],
  ],
  [
    'VAT of a lower rate',
    'Tarih;Tutar;İndirimli KDV;Toplam\n05.03.2025;1.000;100;1.100\n06.03.2025;2.000;200;2.200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-06 emtia_satis 2000 %10=200'],
  ],
  [
    'parts and labour with the invoice that they make',
    'Tarih;Müşteri;Malzeme;İşçilik;Fatura Tutarı\n05.03.2025;Ada;900;300;1.200',
    'gelir',
    ['03-05 gelir 900', '03-05 gelir 300'],
  ],
  [
    'sales with their VAT, and its rate',
    'Sipariş No;Tarih;Satış (KDV Dahil);KDV Oranı\nA1;05.03.2025;110;10',
    'emtia_satis',
    ['03-05 emtia_satis 100 %10=10'],
  ],
  [
    'an online shop’s orders, whose prices hold their VAT, as they were invoiced',
    'Sipariş No;Sipariş Tarihi;Satış Tutarı;İndirim Tutarı;Faturalanacak Tutar;KDV Oranı\n1;05.03.2025;1.200;100;1.100;10\n2;06.03.2025;550;0;550;10',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-06 emtia_satis 500 %10=50'],
  ],
  [
    'orders whose discount lowers their VAT, too',
    'Sipariş No;Sipariş Tarihi;Satış Tutarı;İndirim;KDV Oranı;Komisyon\n1;05.03.2025;1.200;100;10;200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-05 gider 200'],
  ],
  [
    'orders whose total is what the discount leaves of their price',
    'Sipariş No;Sipariş Tarihi;Toplam Tutar;Satış Tutarı;İndirim;KDV Oranı;Komisyon\n1;05.03.2025;1.100;1.200;100;10;200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-05 gider 200'],
  ],
  [
    'orders whose only price is what they are invoiced for',
    'Sipariş No;Sipariş Tarihi;Faturalanacak Tutar;Komisyon\n1;05.03.2025;1.100;200',
    'emtia_satis',
    ['03-05 emtia_satis 1100', '03-05 gider 200'],
  ],
  [
    'orders with what they are invoiced for and the discount that it is without',
    'Sipariş No;Sipariş Tarihi;Faturalanacak Tutar;İndirim Tutarı;Komisyon\n1;05.03.2025;900;100;200',
    'emtia_satis',
    ['03-05 emtia_satis 900', '03-05 gider 200'],
  ],
  [
    'orders with their price, what was let off and what is invoiced',
    'Sipariş No;Sipariş Tarihi;Sipariş Tutarı;İndirim Tutarı;Fatura Tutarı;Komisyon\n1;05.03.2025;1.000;100;900;200',
    'emtia_satis',
    ['03-05 emtia_satis 900', '03-05 gider 200'],
  ],
  [
    'orders whose price stands there twice',
    'Sipariş No;Sipariş Tarihi;Sipariş Tutarı;Toplam Tutar;Komisyon\n1;05.03.2025;1.000;1.000;200',
    'emtia_satis',
    ['03-05 emtia_satis 1000', '03-05 gider 200'],
  ],
  [
    'orders with the numbers and the pieces of what came back',
    'Sipariş No;Sipariş Tarihi;Satış Adedi;Satış Tutarı;İndirim %;İade No;KDV Oranı;Komisyon\n1;05.03.2025;2;1.100;7;445566;10;200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-05 gider 200'],
  ],
  [
    'orders whose prices are without their discount already, as the payout proves',
    'Sipariş No;Sipariş Tarihi;Satış Tutarı;İndirim;KDV Oranı;Komisyon;Hakediş\n1;05.03.2025;1.100;100;10;200;900\n2;06.03.2025;2.200;0;10;200;2.000',
    'emtia_satis',
    [
      '03-05 emtia_satis 1000 %10=100',
      '03-05 gider 200',
      '03-06 emtia_satis 2000 %10=200',
      '03-06 gider 200',
    ],
  ],
  [
    'orders of several pieces with the price of one',
    'Sipariş No;Sipariş Tarihi;Adet;Birim Fiyat;Satış Tutarı;KDV Oranı;Komisyon\n1;05.03.2025;2;1.100;2.200;10;200',
    'emtia_satis',
    ['03-05 emtia_satis 2000 %10=200', '03-05 gider 200'],
  ],
  [
    'invoices with a discount that the price of one piece still has',
    'Tarih;Fatura No;Miktar;Birim Fiyat;Tutar;İskonto;KDV Oranı\n05.03.2025;A1;1;1.100;1.100;100;20\n06.03.2025;A2;2;500;1.000;0;20',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200', '03-06 emtia_satis 1000 %20=200'],
  ],
  [
    'orders with the price on the list and the one that was paid',
    'Sipariş No;Sipariş Tarihi;Liste Fiyatı;İndirimli Fiyat;KDV Oranı;Komisyon\n1;05.03.2025;1.200;1.100;10;200',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %10=100', '03-05 gider 200'],
  ],
  [
    'a wholesaler’s orders, whose VAT comes on top',
    'Sipariş No;Sipariş Tarihi;Müşteri;Kargo Firması;Tutar;KDV Oranı\n1;05.03.2025;Ada Ltd.;Ak;1.000;20',
    'emtia_satis',
    ['03-05 emtia_satis 1000 %20=200'],
  ],
  [
    'gross sales with what went back and what was kept of them',
    'Tarih;Brüt Satış;İade;Komisyon;Net Satış\n05.03.2025;1.000;100;90;810',
    null,
    ['03-05 emtia_satis 1000', '03-05 emtia_satis -100', '03-05 gider 90'],
  ],
  [
    'a building’s flats and bills on a year’s page',
    'Daire;Ocak;Şubat\nDaire 1;500;0\nDaire 2;500;0\nToplam Aidat;1.000;0\nElektrik;200;0\nTemizlik;300;0\nToplam Gider;500;0',
    'gelir',
    ['01-31 gelir 1000', '01-31 gider 200', '01-31 gider 300'],
  ],
  [
    'a car that is taxed on its dealer’s profit',
    'Tarih;Araç;Alış Bedeli;Satış Bedeli;Özel Matrah;KDV\n05.03.2025;Clio;450;500;50;10',
    null,
    [],
  ],
  [
    'a loan’s instalments',
    'Taksit Tarihi;Taksit No;Taksit Tutarı;Anapara;Faiz;BSMV;Kalan Anapara\n05.03.2025;1;1.200;1.000;190;10;9.000',
    'gider',
    ['03-05 gider 190', '03-05 gider 10'],
  ],
  [
    'a year’s rents with a repair below them',
    'Kiracı;Ocak;Şubat\nAli;500;500\nVeli;600;\nToplam;1.100;500\nTamirat gideri;90;',
    'gelir',
    ['01-31 gelir 500', '01-31 gelir 600', '01-31 gider 90', '02-28 gelir 500'],
  ],
  [
    'a loan’s interest before the instalment that it is part of',
    'Tarih;Banka;Anapara;Faiz;BSMV;Taksit\n05.03.2025;X;5.000;1.000;50;6.050',
    'gider',
    ['03-05 gider 1000', '03-05 gider 50'],
  ],
  [
    'sales that are paid later beside those that were paid',
    'Tarih;Peşin Satış;Vadeli Satış;Tahsilat;Alış\n05.03.2025;900;600;300;800',
    null,
    ['03-05 emtia_satis 900', '03-05 emtia_satis 600', '03-05 emtia_alis 800'],
  ],
  [
    'a month’s telephone among its bills',
    'Ay;Satış;Elektrik;Telefon\nOcak;900;70;30',
    null,
    ['01-31 emtia_satis 900', '01-31 gider 70', '01-31 gider 30'],
  ],
  [
    'costs of which one is what two others differ by',
    'Ay;Satış;POS Komisyonu;Banka Masrafı;Kargo;Elden Ödenen Maaş\nOcak;900;20;10;30;100',
    null,
    ['01-31 emtia_satis 900', '01-31 gider 20', '01-31 gider 10', '01-31 gider 30', '01-31 gider 100'],
  ],
  [
    'an expense of a passenger car with the part that can’t be deducted',
    'Tarih;Fiş No;Açıklama;Matrah;KDV;KKEG (%30)\n05.03.2025;1;Yakıt;1.000;200;300',
    'gider',
    ['03-05 gider 700 %20=140', '03-05 kkeg 300 %20=60'],
  ],
  [
    'goods among a shop’s bills',
    'Tarih;Belge;Açıklama;Matrah;KDV\n05.03.2025;7;Ticari mal alımı;900;9\n06.03.2025;8;Malzeme alımı;400;80\n07.03.2025;9;Ticari mal;500;5',
    'gider',
    ['03-05 emtia_alis 900 %1=9', '03-06 gider 400 %20=80', '03-07 emtia_alis 500 %1=5'],
  ],
  [
    'a car that was bought and a column of running numbers',
    'Tarih;Belge;Açıklama;Gelir;Gider\n05.03.2025;7;Satış;900;\n06.03.2025;8;Araç satın alma bedeli;;400',
    null,
    ['03-05 gelir 900', '03-06 demirbas 400'],
  ],
  [
    'what a pharmacy sold, in parts of one total',
    'Tarih;Elden Satış;SGK Tutarı;İskonto;Toplam\n05.03.2025;200;800;40;960\n06.03.2025;300;700;35;965',
    null,
    [
      '03-05 emtia_satis 200',
      '03-05 gelir 800',
      '03-05 gelir -40',
      '03-06 emtia_satis 300',
      '03-06 gelir 700',
      '03-06 gelir -35',
    ],
  ],
  [
    'goods that came back, behind the costs of their sale',
    'Tarih;Satış;Kargo gideri;İade\n05.03.2025;500;40;\n06.03.2025;300;50;100',
    null,
    [
      '03-05 emtia_satis 500',
      '03-05 gider 40',
      '03-06 emtia_satis 300',
      '03-06 emtia_satis -100',
      '03-06 gider 50',
    ],
  ],
  [
    'purchases and sales under a title each',
    'Tarih;Açıklama;Tutar\nALIŞLAR\n05.03.2025;Un;500\nSATIŞLAR\n08.03.2025;Ekmek;900',
    'gider',
    ['03-05 emtia_alis 500', '03-08 emtia_satis 900'],
  ],
  [
    'costs below the income that the list is of',
    'Tarih;Açıklama;Tutar\n05.03.2025;Ders;500\nGİDERLER\n06.03.2025;Kira;300',
    'gelir',
    ['03-05 gelir 500', '03-06 gider 300'],
  ],
  [
    'sales with their payments below',
    'Tarih;Fatura No;Müşteri;Tutar\nSATIŞLAR\n05.03.2025;1;Ak;500\nTAHSİLATLAR\n06.03.2025;;Ak;500',
    'emtia_satis',
    ['03-05 emtia_satis 500'],
  ],
  [
    'receipts and costs with their VAT in them, and its rate',
    'Tarih;Açıklama;Gelir (KDV Dahil);Gider (KDV Dahil);KDV Oranı\n05.03.2025;Onarım;1.200;;20\n06.03.2025;Parça;;600;20',
    null,
    ['03-05 gelir 1000 %20=200', '03-06 gider 500 %20=100'],
  ],
  [
    'receipts and costs whose VAT proves to be in them, though no heading says so',
    'Tarih;Açıklama;Gelir;Gider;KDV\n05.03.2025;Onarım;1.200;;200\n06.03.2025;Parça;0;600;100\n07.03.2025;Kira;;900;\n;Toplam;1.200;1.500;300',
    null,
    ['03-05 gelir 1000 %20=200', '03-06 gider 500 %20=100', '03-07 gider 900'],
  ],
  [
    'a shop’s turnover beside how it was paid',
    'Tarih;Ciro;Nakit;POS;Havale/EFT\n05.03.2025;3.500;1.000;2.000;500\n06.03.2025;1.000;300;100;600',
    null,
    ['03-05 gelir 3500', '03-06 gelir 1000'],
  ],
  [
    'the same of money that was taken and paid',
    'Tarih;Açıklama;Alınan;Ödenen;KDV\n05.03.2025;Onarım;1.200;;200\n06.03.2025;Parça;;600;100',
    null,
    ['03-05 gelir 1000 %20=200', '03-06 gider 500 %20=100'],
  ],
  [
    'a cash book that repeats its balance under another name',
    'Tarih;Açıklama;Gelir;Gider;Bakiye\n05.01.2025;Satış;900;;900\n06.01.2025;Kira;;200;700\n01.02.2025;Şubat açılışı;700;;700\n02.02.2025;Satış;100;;800',
    null,
    ['01-05 gelir 900', '01-06 gider 200', '02-02 gelir 100'],
  ],
  [
    'what is left of each day alone, which is no balance',
    'Tarih;Açıklama;Gelir;Gider;Kalan\n05.01.2025;Satış;900;;900\n06.01.2025;Satış;900;;900',
    null,
    ['01-05 gelir 900', '01-06 gelir 900'],
  ],
  [
    'a card’s takings with its charges and what the bank passed on',
    'Tarih;Kartlı Satış;POS Kesintisi;Bankaya Geçen\n05.03.2025;1.000;25;975\n06.03.2025;2.000;50;1.950',
    null,
    ['03-05 emtia_satis 1000', '03-05 gider 25', '03-06 emtia_satis 2000', '03-06 gider 50'],
  ],
  [
    'a page’s sums that the next one begins with',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;900;\n06.03.2025;Un;;400\n07.03.2025;Önceki sayfadan;900;400',
    null,
    ['03-05 gelir 900', '03-06 gider 400'],
  ],
  [
    'a lesson that costs by chance what was left over',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Ders;500;\n06.03.2025;Ders;500;\n07.03.2025;Su;;100\n08.03.2025;Ders;900;',
    null,
    ['03-05 gelir 500', '03-06 gelir 500', '03-07 gider 100', '03-08 gelir 900'],
  ],
  [
    'an invoice with the code of its withheld VAT',
    'Tarih;Fatura No;Müşteri;Matrah;KDV;KDV Tevkifat Kodu\n05.03.2025;1;Ak;1.000;200;624',
    'gelir',
    ['03-05 gelir 1000 %20=200'],
  ],
  [
    'a week’s result among its days',
    'Tarih;Açıklama;Gelir;Gider\n03.03.2025;Satış;100;50\n04.03.2025;Satış;120;60\n09.03.2025;Hafta sonucu;220;110',
    null,
    ['03-03 gelir 100', '03-03 gider 50', '03-04 gelir 120', '03-04 gider 60'],
  ],
  [
    'money that came and went',
    'Tarih;Açıklama;Gelen;Giden\n05.03.2025;Satış;500;\n06.03.2025;Kira;;200',
    null,
    ['03-05 gelir 500', '03-06 gider 200'],
  ],
  [
    'a rent that happens to be what two others differ by',
    'Ay;Satış;Alış;Kira;Su\nOcak;220;200;20;5\nŞubat;230;210;20;5',
    null,
    [
      '01-31 emtia_satis 220',
      '01-31 emtia_alis 200',
      '01-31 gider 20',
      '01-31 gider 5',
      '02-28 emtia_satis 230',
      '02-28 emtia_alis 210',
      '02-28 gider 20',
      '02-28 gider 5',
    ],
  ],
  [
    'what customers gave, and their change',
    'Tarih;Müşteri;Tutar;Para Üstü;Alınan\n02.01.2025;Ali;7.000;500;7.500',
    'emtia_satis',
    ['01-02 emtia_satis 7000'],
  ],
  [
    'a landlord’s costs, which his flat’s rent less them proves',
    'Tarih;Daire;Kira;Tamirat;Aidat;Net\n01.03.2025;Daire 1;15.000;0;1.000;14.000\n01.03.2025;Daire 2;16.000;2.500;1.000;12.500',
    'gelir',
    ['03-01 gelir 15000', '03-01 gider 1000', '03-01 gelir 16000', '03-01 gider 2500', '03-01 gider 1000'],
  ],
  [
    'what a bank kept of a flat’s dues',
    'Tarih;Daire;Aidat;Banka Masrafı;Net\n03.03.2025;1;1.500;5;1.495\n04.03.2025;2;1.500;5;1.495',
    'gelir',
    ['03-03 gelir 1500', '03-03 gider 5', '03-04 gelir 1500', '03-04 gider 5'],
  ],
  [
    'what a lawyer collected, of which he keeps his fee',
    'Tarih;Dosya;Borçlu;Tahsil Edilen;Müvekkile Ödenen;Vekalet Ücreti\n05.03.2025;2025/11;Ali;100.000;85.000;15.000\n08.03.2025;2025/14;Can;20.000;17.000;3.000',
    'gelir',
    ['03-05 gelir 15000', '03-08 gelir 3000'],
  ],
  [
    'fees of a lawyer’s clients beside those of the other side',
    'Tarih;Dosya;Müvekkil Ücreti;Karşı Vekalet Ücreti;Toplam\n05.03.2025;11;10.000;7.000;17.000\n08.03.2025;12;5.000;0;5.000',
    'gelir',
    ['03-05 gelir 10000', '03-05 gelir 7000', '03-08 gelir 5000'],
  ],
  [
    'invoices beside what the patient and his insurer pay of them',
    'Tarih;Hasta;Fatura Tutarı;Hasta Payı;Sigorta Payı\n05.03.2025;Ali;5.000;1.000;4.000\n08.03.2025;Ece;3.000;600;2.400',
    'gelir',
    ['03-05 gelir 5000', '03-08 gelir 3000'],
  ],
  [
    'what an agent keeps of a rent before he pays it on',
    'Tarih;Kiracı;Kira Bedeli;Yönetim Ücreti;Aidat;Malike Aktarılan\n05.03.2025;Ali;20.000;1.000;0;19.000\n05.03.2025;Can;18.000;900;1.500;15.600',
    'gelir',
    ['03-05 gelir 20000', '03-05 gider 1000', '03-05 gelir 18000', '03-05 gider 900', '03-05 gider 1500'],
  ],
  [
    'what is left of a rent by months',
    'Ay;Kira Geliri;Aidat;Emlak Vergisi;Elime Geçen\nOcak;20.000;1.000;500;18.500\nŞubat;22.000;1.200;0;20.800',
    'gelir',
    ['01-31 gelir 20000', '01-31 gider 1000', '01-31 gider 500', '02-28 gelir 22000', '02-28 gider 1200'],
  ],
  [
    'a payroll of one row that calls the wage no more than gross',
    'Ad Soyad;Brüt;SGK İşveren;Net Ödenen;Toplam Maliyet;Ödeme Tarihi\nHasan Usta;33.030;7.184,03;28.075,50;40.214,03;31.03.2025',
    'gider',
    ['03-31 gider 40214.03'],
  ],
  [
    'the tables of a restaurant, by which nobody paid',
    'Tarih;Masa;Ücret\n05.03.2025;12;1.100\n06.03.2025;14;2.200',
    'gelir',
    ['03-05 gelir 1100', '03-06 gelir 2200'],
  ],
  [
    'a client’s advance for costs that came with the fee',
    'Tarih;Müvekkil;Vekâlet Ücreti;Masraf Avansı;KDV;Stopaj;Tahsilat\n12.03.2025;Ahmet Yılmaz;30.000;3.500;6.000;0;39.500',
    'gelir',
    ['03-12 gelir 30000 %20=6000'],
  ],
  [
    'what clients paid where no other column holds an amount',
    'Tarih;Müvekkil;Dosya;Yapılan Tahsilat;Açıklama\n05.03.2025;Ali;2025/11;5.000;Danışmanlık\n09.03.2025;Ece;2025/12;4.500;Dava',
    'gelir',
    ['03-05 gelir 5000', '03-09 gelir 4500'],
  ],
  [
    'what a client gave for his case’s costs',
    'Tarih;Müvekkil;Ücret;Gider Avansı\n05.03.2025;Ali;30.000;2.000\n09.03.2025;Ece;10.000;0',
    'gelir',
    ['03-05 gelir 30000', '03-09 gelir 10000'],
  ],
])('%s', (_, list, defaultKind, expected) => {
  const { said, warnings, doubts } = read(list, defaultKind);
  // Where no receiver is named, whose goods came back is asked.
  const others = doubts.filter((doubt) => !doubt.includes('sayılıp alıştan düşüldü'));
  expect([said, warnings, others]).toEqual([expected, [], []]);
});

test.each([
  ['Hizmet Faturası (Alınan)', 'gider 100'],
  ['Hizmet Faturası (Verilen)', 'gelir 100'],
  ['Müstahsil Makbuzu', 'emtia_alis 100'],
  ['Alım İade Faturası', 'emtia_alis -100'],
  ['İrsaliyeli Fatura', 'gelir 100'],
  ['Proforma Fatura', null],
  ['Sevk İrsaliyesi', null],
  ['Stok Sayım Fişi', null],
  ['Maaş Ödemesi', 'gider 100'],
  // It pays the invoice beside it.
  ['Tahsilat', null],
])('among invoices a row of the type "%s" is %s', (type, expected) => {
  const list = `Tarih;İşlem Türü;Tutar\n05.03.2025;Satış Faturası;1\n05.03.2025;${type};100`;
  expect(read(list, 'gelir').said.slice(1)).toEqual(expected ? [`03-05 ${expected}`] : []);
});

test.each([
  ['Daire No;Adı Soyadı;Ödeme Tarihi;Ödenen Aidat', '1;Ali Er;05.03.2025;1300'],
  ['Daire;Sakin;Ödenen (TL);Tarih', '1;Ali Er;1300;05.03.2025'],
  ['Tarih;Öğrenci;Ödenen Ücret', '05.03.2025;Ali Er;1300'],
  ['Tarih;Üye;Ödenen Aidat Tutarı', '05.03.2025;Ali Er;1300'],
])('what was paid is the amount where no other column holds any: %s', (headings, row) => {
  const list = [headings, row, row.replace('Ali Er', 'Can Us')].join('\n');
  expect(read(list, 'gelir').said).toEqual(['03-05 gelir 1300', '03-05 gelir 1300']);
});

test.each([
  ['34 ABC 123 trafik idari para cezası', 'kkeg'],
  ['Ceza', 'kkeg'],
  ['Vergi ziyaı cezası', 'kkeg'],
  ['Trafik ceza tutanağı', 'kkeg'],
  ['Özel usulsüzlük cezası', 'kkeg'],
  ['Bağ-Kur gecikme zammı', 'kkeg'],
  ['Ocak 2025 KDV gecikme faizi', 'kkeg'],
  ['Taksi MTV 1. taksit', 'kkeg'],
  ['MTV 1. taksit', 'gider'],
  ['Elektrik gecikme zammı', 'gider'],
  ['Gecikme faizi', 'gider'],
  ['Sözleşme cezası', 'gider'],
  ['Ceza davası vekâlet ücreti', 'gider'],
])('of the expenses in a list "%s" is %s', (description, kind) => {
  const list = `Tarih;Kayıt Türü;Açıklama;Tutar\n05.03.2025;Gider;${description};100`;
  expect(read(list).said).toEqual([`03-05 ${kind} 100`]);
});

test('an association’s dues are income once they are paid', () => {
  const list =
    'Üye No;Ad Soyad;Tarih;Aidat Tutarı;Ödenen;Kalan\n1;Ali;05.03.2025;600;600;0\n2;Veli;06.03.2025;600;300;300\n3;Can;07.03.2025;600;0;600';
  const { said, skipped } = read(list, 'gelir', 'isletme', true);
  expect([said, skipped.map(({ rowNo }) => rowNo)]).toEqual([
    ['03-05 gelir 600', '03-06 gelir 300'],
    [3, 4],
  ]);
  expect(read(list, 'gelir').said).toHaveLength(3);
});

test('an association, which owes no tax, is told nothing of what lowers no profit', () => {
  const list =
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Üye aidatı;90.000;\n06.03.2025;Bilgisayar;;40.000\n07.03.2025;SGK gecikme zammı;;600\n08.03.2025;MTV;;700';
  const notesOf = (livesOfDues: boolean) => {
    const { warnings, assumptions } = read(list, null, 'isletme', livesOfDues);
    return [...warnings, ...assumptions].filter((text) => /demirbaş|kârı azaltmaz/.test(text)).length;
  };
  expect([notesOf(true), notesOf(false)]).toEqual([0, 3]);
});

test('whoever pays an association’s dues is named beside them, and asked about only elsewhere', () => {
  const list =
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Ali Kaya aidat Mart;600;\n06.03.2025;Veli Ak bağış;900;\n07.03.2025;Can;70;\n08.03.2025;Elektrik;;80';
  const askedOf = (livesOfDues: boolean) => read(list, null, 'isletme', livesOfDues).unclear.join();
  expect(askedOf(true)).toContain('1 kayıt gelir sayıldı: “Can”');
  expect(askedOf(false)).toContain('3 kayıt gelir sayıldı');
  const costs =
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Asansör yenileme payı;600;\n06.03.2025;Su parası;90;\n07.03.2025;Gecikme tazminatı;7;\n08.03.2025;DASK;;80\n08.03.2025;Federasyon aidatı;;60\n08.03.2025;Burs;;50\n09.03.2025;Kermes geliri;40;\n09.03.2025;Festival desteği;60;\n09.03.2025;Vadeli hesap faizi;9;';
  expect(read(costs, null, 'isletme', true).unclear).toEqual([]);
});

test.each([
  ['Kira;Aidat', '9.000;1.000', ['gelir 9000', 'gelir 1000'], 'ödediği 1 tutar'],
  ['Kira;Su;Toplam', '9.000;1.000;10.000', ['gelir 9000', 'gelir 1000'], 'ödediği 1 tutar'],
  ['Kira Bedeli;Yakıt Parası;Tahsil Edilen', '9.000;1.000;10.000', ['gelir 10000'], '“Yakıt Parası” de var'],
])(
  'whether a landlord keeps what a tenant pays beside the rent is asked: %s',
  (headings, amounts, counted, asked) => {
    const { said, doubts } = read(`Tarih;Kiracı;${headings}\n05.03.2025;Ali Er;${amounts}`, 'gelir');
    expect(said).toEqual(counted.map((one) => `03-05 ${one}`));
    expect(doubts).toEqual([expect.stringContaining(asked)]);
  },
);

test.each([
  ['Tutar;Bakiye', (minus: string, balance: string) => `-${minus};${balance}`, '18000'],
  ['Tutar', (minus: string) => `-${minus}`, '18000'],
  ['Borç;Alacak;Bakiye', (minus: string, balance: string) => `${minus};;${balance}`, ';18000'],
])(
  'of a landlord’s account (%s) only what names his flats lowers their rents unasked',
  (headings, paid, rent) => {
    const { unclear } = read(
      `Tarih;Açıklama;${headings}
02.03.2025;GELEN FAST OYA TAN KİRA;${rent};30000
03.03.2025;ENERJİSA ELEKTRİK FATURASI;${paid('800', '29200')}
04.03.2025;KASKO SİGORTASI;${paid('2200', '27000')}
05.03.2025;TURKCELL FATURA 5321234567;${paid('450', '26550')}
06.03.2025;KİRACI DAİRESİ KOMBİ TAMİRİ;${paid('900', '25650')}
07.03.2025;A101 MARKET HARCAMASI;${paid('812', '24838')}
08.03.2025;ECZANE;${paid('300', '24538')}
09.03.2025;POS İŞYERİ MİGROS;${paid('200', '24338')}
10.03.2025;DÜKKAN ÇATI TAMİRİ;${paid('700', '23638')}`,
      'gelir',
    );
    expect(unclear.flatMap((text) => text.match(/(?<=“)[^”]+/g) ?? [])).toEqual([
      'KASKO SİGORTASI',
      'A101 MARKET HARCAMASI',
      'ENERJİSA ELEKTRİK FATURASI',
      'TURKCELL FATURA 5321234567',
      'ECZANE',
      'POS İŞYERİ MİGROS',
    ]);
  },
);

test('a weekday beside a day’s costs doesn’t say what they were for', () => {
  const days = '01.10.2025;Çar;900;110\n02.10.2025;Per;950;\n03.10.2025;Cum;980;140';
  expect(read(`Tarih;Gün;Hasılat;Masraf\n${days}`).unclear).toEqual([]);
  expect(read(`Tarih;Açıklama;Gelir;Gider\n01.10.2025;Can;;110\n02.10.2025;Satış;900;`).unclear).toHaveLength(
    1,
  );
});

test('what a landlord’s bank calls “Alışveriş” is no purchase of goods that he trades with', () => {
  const { unclear } = read(
    `Tarih;İşlem Türü;Açıklama;Tutar;Bakiye
01.11.2025;Gelen FAST;KEREM DAĞ KİRA;22000;72000
03.11.2025;Alışveriş;A101 MARKET;-812,40;71187,60`,
    'gelir',
  );
  expect(unclear.join()).toContain('“A101 MARKET” 812,40');
});

test.each([
  [
    'Tarih;Ad Soyad;Aidat;Ödeme Tarihi\n05.12.2024;Eda;600;10.01.2025\n06.03.2025;Veli;600;\n07.12.2025;Can;600;05.01.2026',
    ['01-10 gelir 600'],
  ],
  [
    'Daire;Ad Soyad;Aidat;Ödeme Tarihi\n1;Ali;600;10.02.2025\n2;Veli;600;\n3;Can;600;05.03.2025',
    ['02-10 gelir 600', '03-05 gelir 600'],
  ],
])('dues are income of the day on which they were paid: %s', (list, said) => {
  expect(read(list, 'gelir', 'isletme', true).said).toEqual(said);
});

test.each([
  'Ay;Kiracı;Kira;Ödeme Tarihi',
  'Ay;Kiracı;Kira;Ödeme Günü',
  'Ay;Kiracı;Kira;Kiranın Yattığı Gün',
  'Ay;Daire;Kira;Ödeme Tarihi',
])('a rent without a day of payment is owed, and not paid on the day above it: %s', (headings) => {
  const list = `${headings}\nŞubat;Ece Su;250;03.02.2025\nŞubat;Can Ak;220;\nMart;Ece Su;250;04.03.2025`;
  expect(read(list).said).toEqual(['02-03 gelir 250', '03-04 gelir 250']);
});

test.each([
  ['05.12.2025;;5 Aralık', [true, false, true], 0],
  ['07.01.2026;Elden;05.01.2025', ['2026-01-07', true, true], 0],
  [';', [true, true], 1],
])('rents of December that were paid on “%s” are income once they came', (days, came, asked) => {
  const rows = days.split(';').map((day) => `01.12.2025;Ece Su;250;${day}`);
  const { entries, doubts } = read(`Tarih;Kiracı;Kira;Yatış Tarihi\n${rows.join('\n')}`);
  expect(entries.map(({ collected, collectedOn }) => collectedOn ?? collected)).toEqual(came);
  expect(doubts).toHaveLength(asked);
});

test.each([
  ['Tazminat tahsilatı', 1],
  ['Reddiyat', 1],
  ['Dosya tahsilatı', 1],
  ['Mahkeme kararıyla gelen alacak', 1],
  ['Vekalet ücreti tahsilatı', 0],
  ['Tazminat davası', 0],
])('a lawyer’s “%s” may be his client’s money %i times', (text, asked) => {
  const list = `Tarih;Müvekkil;Açıklama;Gelir;Gider\n05.03.2025;Ece Su;${text};900;\n06.03.2025;;Kırtasiye;;30`;
  const { unsure } = read(list, null, 'serbest_meslek');
  expect(unsure).toHaveLength(asked);
});

test.each([
  'Kiracı;Açıklama;Gelir;Gider\n03.02.2025;Ece Su;Kira;250;\n;;Kombi bakımı;;30\n;Ali Ak;Kira;300;',
  // It may say whose home it was for, or what it was where the tenants stand.
  'Kiracı;Açıklama;Gelir;Gider\n03.02.2025;Ece Su;Kira;250;\n;Ece Su;Kombi bakımı;;30\n;Ali Ak;Kira;300;',
  'Kiracı;Gelir;Gider\n03.02.2025;Ece Su;250;\n;Kombi bakımı;;30\n;Ali Ak;300;',
  'Kiracı;Tür;Tutar\n03.02.2025;Ece Su;Gelir;250\n;Ece Su;Gider;30\n;Ali Ak;Gelir;300',
  'Daire;Açıklama;Gelir;Gider\n03.02.2025;Moda 3;Kira;250;\n;Moda 3;Kombi bakımı;;30\n;Moda 4;Kira;300;',
])('a landlord’s cost below a rent was paid on its day, and a rent without a day is owed: %s', (list) => {
  expect(read(`Ödeme Tarihi;${list}`).said).toEqual(['02-03 gelir 250', '02-03 gider 30']);
});

test.each([
  'Tarih;Ciro;Nakit;Kart;Kasadan Ödenen;Kasa Kalan\n05.03.2025;6.600;2.200;4.400;450;1.750\n06.03.2025;7.100;1.900;5.200;300;1.600',
  'Tarih;Devir;Satış;Kasadan Çıkan;Kalan\n05.03.2025;500;6.600;450;6.650\n06.03.2025;650;7.100;300;7.450',
  'Tarih;Ciro;Nakit;Kart;Ödenen;Kasa Kalan\n05.03.2025;6.600;2.200;4.400;450;1.750\n06.03.2025;7.100;1.900;5.200;300;1.600',
  'Tarih;Açıklama;Kasa Giren;Ödenen;Kasa\n05.03.2025;Satış;6.600;450;6.150\n06.03.2025;Satış;7.100;300;12.950',
  'Tarih;Ciro;Ödeme;Kalan\n05.03.2025;6.600;450;6.150\n06.03.2025;7.100;300;6.800',
])('what was paid out of the till is a cost: %s', (list) => {
  expect(read(list).said.map((one) => one.replace('emtia_satis', 'gelir'))).toEqual([
    '03-05 gelir 6600',
    '03-05 gider 450',
    '03-06 gelir 7100',
    '03-06 gider 300',
  ]);
});

test.each([
  'Ay;Daire;Borç;Ödenen;Kalan\nOcak;1;500;500;0\nOcak;2;500;300;200\nOcak;3;500;0;500',
  'Ocak 2025 Aidat Listesi\nDaire No;Tahakkuk;Ödeme;Bakiye\n1;500;500;0\n2;500;300;200\n3;500;0;500',
  'Ay;Üye;Önceki Borç;Aidat;Ödenen;Kalan\nOcak;Ali;0;500;500;0\nOcak;Can;100;500;300;300\nOcak;Ece;0;500;0;500',
])('of what each flat owes only what it paid is a building’s income: %s', (list) => {
  expect(read(list, null, 'isletme', true).said).toEqual(['01-31 gelir 500', '01-31 gelir 300']);
});

test('an order is sold on its day, though it wasn’t paid out yet', () => {
  const list =
    'Sipariş Tarihi;Sipariş No;Satış Tutarı;Komisyon;Ödeme Günü\n05.01.2025;A7;900;90;20.01.2025\n07.01.2025;A9;800;80;';
  expect(read(list).said.filter((one) => one.includes('satis'))).toEqual([
    '01-05 emtia_satis 900',
    '01-07 emtia_satis 800',
  ]);
});

test('of a rent only what was paid is a landlord’s income where the list names flats alone', () => {
  const { entries } = read('Ay;Daire;Kira;Ödenen;Kalan\nOcak;1;500;500;0\nOcak;2;500;300;200');
  expect(entries.map(({ amountMinor, collected }) => [amountMinor, collected])).toEqual([
    [500_00, true],
    [300_00, true],
    [200_00, false],
  ]);
});

test.each(['Daire 1 Kira', 'Moda Daire Kirası', 'Kiracı Ali'])(
  'a flat that a shopkeeper lets is asked about as his income, and none of his costs: %s',
  (heading) => {
    const { said, doubts } = read(`Ay;Satış;Dükkan Kirası;${heading};Elektrik\nOcak;900;200;150;30`);
    expect(said.sort()).toEqual([
      '01-31 emtia_satis 900',
      '01-31 gelir 150',
      '01-31 gider 200',
      '01-31 gider 30',
    ]);
    expect(doubts).toEqual([expect.stringMatching(/^Gelir sayılan .*150,00/)]);
  },
);

test('a hall is a club’s cost beside the dues that it says are income, and it is asked whether it lets it', () => {
  const { said, doubts } = read('Ay;Aidat Gelirleri;Salon Kirası;Elektrik\nMart;900;700;30');
  expect(said).toEqual(['03-31 gelir 900', '03-31 gider 700', '03-31 gider 30']);
  expect(doubts).toEqual([expect.stringMatching(/^Gider sayılan .*700,00.*: Salon Kirası\. Gelirse/)]);
});

test('what the till paid beside goods and wages was spent besides', () => {
  const list = 'Tarih;Ciro;Mal Alımı;Personel;Kasadan Ödenen\n05.03.2025;6.000;2.500;700;300';
  expect(read(list).said).toEqual([
    '03-05 gelir 6000',
    '03-05 emtia_alis 2500',
    '03-05 gider 700',
    '03-05 gider 300',
  ]);
});

test('what the till paid of the costs beside it is no other cost', () => {
  const list = 'Tarih;Gelir;Gider;Kasadan Ödenen\n05.03.2025;6.600;3.000;3.000\n06.03.2025;7.100;2.500;1.000';
  const { said, doubts } = read(list);
  expect(said).toEqual(['03-05 gelir 6600', '03-05 gider 3000', '03-06 gelir 7100', '03-06 gider 2500']);
  expect(doubts).toEqual([]);
});

test('receipts that have their VAT in them count without it beside the expenses', () => {
  const list = 'Tarih;Hasılat (KDV Dahil);KDV;Giderler\n05.03.2025;11.000;1.000;\n06.03.2025;;;4.000';
  const { said, doubts } = read(list);
  expect([...said, ...doubts]).toEqual(['03-05 gelir 10000 %10=1000', '03-06 gider 4000']);
});

test('a month’s takings count beside its costs, and ask first where their VAT is in them', () => {
  const [withVat, without] = ['Dahil', 'Hariç'].map((vat) =>
    read(`Ay;Z Toplamı (KDV ${vat});Mal Alışı;Kira\nOcak;120.000;40.000;10.000`),
  );
  const counted = ['01-31 gelir 120000', '01-31 emtia_alis 40000', '01-31 gider 10000'];
  expect([withVat?.said, without?.said, without?.doubts]).toEqual([counted, counted, []]);
  expect(withVat?.doubts).toEqual([expect.stringContaining('(toplam 120.000,00 ₺): Z Toplamı (KDV Dahil)')]);
});

test('a column between receipts and costs, whose heading tells neither, asks first', () => {
  const { said, doubts } = read('Tarih;Yıkama Geliri;Deterjan;Elektrik\n05.03.2025;900;70;80');
  expect([said[1], doubts]).toEqual(['03-05 gelir 70', [expect.stringContaining('Deterjan')]]);
  const billed = read('Tarih;Daire;Aidat;Bahçe\n05.03.2025;7;900;\n06.03.2025;;;80');
  expect(billed.doubts).toEqual([expect.stringContaining(': Bahçe.')]);
  const ofTakings = read('Tarih;Saatlik;Abonman;Personel\n05.03.2025;900;70;80', 'gelir');
  expect(ofTakings.doubts).toEqual([expect.stringContaining(': Personel.')]);
});

test('a building’s bills on a sheet of their own aren’t received like its dues', () => {
  const lists = {
    Gelirler: 'Tarih;Daire;Ad Soyad;Aidat\n05.03.2025;1;Ali;750',
    Giderler: 'Tarih;Açıklama;Fatura No;Tutar\n06.03.2025;Elektrik;F1;500',
    Özet: 'Ay;Gelir;Gider;Kalan\nMart;750;500;250',
  };
  const sheets = prepareBookSheets(
    Object.entries(lists).map(([name, list]) => ({
      name,
      rows: list.split('\n').map((line) => line.split(';')),
    })),
    PERIOD,
  );
  const {
    sheetIndex = 0,
    headerRow = 0,
    mapping = {},
  } = bestSheetLayout(sheets, detectBookImportLayout) ?? {};
  const rules = { headerRow, mapping, defaultKind: null, bookType: 'isletme', ...PERIOD } as const;
  const { entries } = parseBookImportRows(sheets[sheetIndex]?.rows ?? [], rules);
  expect(entries.map(({ kind, amountMinor }) => [kind, amountMinor])).toEqual([
    ['gelir', 750_00],
    ['gider', 500_00],
  ]);
});

test.each([
  ['Satış', [5000, 500], [5700, 570], 19_200],
  ['Toplam', [5000, 500], [5700, 570], 19_200],
  ['Satış', [5500, 500], [6270, 570], 18_250],
] as const)(
  'whether a till’s “%s” has its VAT in it is proven by the days of one rate: %j, %j',
  (heading, first, second, sum) => {
    const days = [first, second, [8500, 950]].map(
      (day, at) => `0${at + 2}.03.2025;${at + 1};${day.join(';')}`,
    );
    const { entries } = read([`Tarih;Z No;${heading};KDV`, ...days].join('\n'), 'emtia_satis');
    expect(entries.reduce((all, { amountMinor }) => all + amountMinor, 0)).toBe(sum * 100);
  },
);

test.each([
  'Gübre Satışı (KDV 0);Matrah %10;KDV %10',
  'KDV %0 Satış;Matrah %10;KDV %10',
  '%0 Kitap;%10 Matrah;%10 KDV',
  'KDV Muaf Satış;Matrah %10;KDV %10',
  'Gübre KDV’siz;Matrah;KDV',
  '%0;Satış (KDV hariç);KDV',
])('what is sold without VAT is none of the VAT, and counts: %s', (headings) => {
  const rows = [
    [18_000, 4_000, 400],
    [20_000, 4_200, 420],
  ].map((row, at) => `0${at + 3}.10.2025;${at + 201};${row.join(';')}`);
  const { said, doubts } = read([`Tarih;Z No;${headings}`, ...rows].join('\n'), 'emtia_satis');
  expect(doubts).toEqual([]);
  expect(said.toSorted()).toEqual([
    '10-03 emtia_satis 18000',
    '10-03 emtia_satis 4000 %10=400',
    '10-04 emtia_satis 20000',
    '10-04 emtia_satis 4200 %10=420',
  ]);
});

test('a day called a total has its own VAT, though the column’s other VAT is that of purchases', () => {
  const { said } = read(
    'Tarih;Belge No;Açıklama;Gelir;Gider;KDV\n03.10.2025;Z1;Günlük satış toplamı;20.000;;2.000\n08.10.2025;F3;Mal alımı;;12.000;120',
  );
  expect(said).toEqual(['10-03 gelir 20000 %10=2000', expect.stringContaining(' 12000 %1=120')]);
});

test.each(['İstisna', 'Yok', 'Hizmet ihracı'])('“%s” in place of a VAT is none', (word) => {
  const { said, skipped } = read(
    `Tarih;Müşteri;Tutar;KDV;Stopaj\n08.01.2025;Lindner;49.500;${word};Yok\n09.01.2025;Ege;1.000;200;200`,
    'gelir',
    'serbest_meslek',
  );
  expect(skipped).toEqual([]);
  expect(said).toEqual(['01-08 gelir 49500', '01-09 gelir 1000 %20=200']);
});

test.each([
  ['what was paid and is left', 'Tedavi Bedeli;KDV %;Ödenen;Kalan', '3.300;10;3.000;300', '1.200;20;1.200;0'],
  ['pieces', 'Adet;Birim Fiyat;KDV %;Tutar', '10;300;10;3.300', '4;250;20;1.200'],
])('a price beside its rate holds the VAT where %s prove it', (_, headings, ...rows) => {
  const list = rows.map((row, at) => `0${at + 1}.02.2025;Ece Su;Dolgu;${row}`);
  const { entries } = read([`Tarih;Hasta Adı;Tedavi;${headings}`, ...list].join('\n'), 'gelir');
  const sumOf = (field: 'amountMinor' | 'vatMinor') => entries.reduce((sum, one) => sum + one[field], 0);
  expect([sumOf('amountMinor'), sumOf('vatMinor')]).toEqual([4_000_00, 500_00]);
});

test.each([
  ['Gübre;Matrah;KDV;Toplam', '500;1.000;200;1.700', '“Gübre” sayılmadı'],
  ['Matrah;KDV', '400;4.000', 'en yüksek KDV oranıyla'],
  ['Açıklama;Gelir;Gider;Hesaplanan KDV', 'Mal alımı;;1.000;200', 'kaydına geçmedi (toplam 200,00'],
])('figures that contradict what was read are asked about: %s', (headings, row, asked) => {
  const { doubts } = read(`Tarih;Z No;${headings}\n03.10.2025;201;${row}`, 'emtia_satis');
  expect(doubts.join()).toContain(asked);
});

test.each<[string, string, number]>([
  ['a phone’s tax is no cost', 'TURKCELL;400,40;80,08;520,52', 400.4],
  ['energy’s tax is in the VAT’s base', 'ENERJİSA;3.012,40;622,52;3.735,12', 3112.6],
  ['an insurance’s tax', 'ANADOLU SİGORTA;4.000;0;4.200', 4200],
  ['a notary’s duties', '4. NOTERLİK;500;100;912,40', 812.4],
  ['what bears no VAT and has no base', 'AK SİGORTA;0;0;4.200', 4200],
  ['a notary’s duties among its taxes', '4. NOTERLİK;500;412,40;912,40', 812.4],
  ['a discount that lowered the VAT', 'EKİN GIDA;5.000;45;4.545', 4500],
  ['a discount on goods of several rates', 'EKİN GIDA;5.000;312,45;4.812,45', 4500],
  ['what was rounded', 'TAN LTD;1.234,47;246,89;1.481,39', 1234.47],
  ['income tax that was withheld', 'AVUKAT ALİ TAN;5.000;1.000;5.000', 5000],
  ['goods that came back', 'EKİN GIDA;-5.000;-45;-4.545', -4500],
])('a bill’s total tells its cost among others, and nothing is asked: %s', (_, bill, cost) => {
  for (const headings of [
    'Matrah;KDV;Toplam',
    'Mal Hizmet Tutarı;Hesaplanan KDV;Ödenecek Tutar',
    'Ara Toplam;Toplam KDV;KDV Dahil Tutar',
  ]) {
    const { entries, doubts } = read(
      `Fatura No;Fatura Tarihi;Satıcı;${headings}\n1;03.03.2025;METRO;9.000;90;9.090\n2;04.03.2025;${bill}\n3;05.03.2025;TAN;500;100;600`,
      'emtia_alis',
    );
    expect([entries[1]?.amountMinor, doubts]).toEqual([Math.round(cost * 100), []]);
  }
});

test.each([
  [
    'Brüt Tutar;İskonto;Vergi Hariç Tutar;Vergi;Tevkifat Tutarı',
    '1.100;100;1.000;200;0',
    '500;0;500;52,50;0',
  ],
  ['Brüt Tutar;Hesaplanan Vergi', '1.000;200', '500;5'],
])('the tax of goods is their VAT, whatever it is called: %s', (headings, ...[first, second]) => {
  const list = `Evrak No;Tarih;Firma;${headings}\nA1;05.03.2025;Ali Ltd;${first}\nA2;06.03.2025;Ece Ltd;${second}`;
  const { entries, questions } = read(list, 'emtia_alis');
  expect([entries.map(({ vatMinor }) => vatMinor > 0), questions]).toEqual([[true, true], []]);
});

test('a list without VAT has it in its totals, with what the law asks beside it', () => {
  const list =
    'Fatura No;Fatura Tarihi;Satıcı;Matrah;Toplam\n1;03.03.2025;METRO;1.000;1.200\n2;04.03.2025;MARİN OTEL;4.000;4.480\n3;05.03.2025;4. NOTERLİK;500;912,40\n4;06.03.2025;TAN;2.000;2.200\n5;07.03.2025;TAN;3.000;3.300';
  const { said, doubts } = read(list, 'gider');
  expect([said.slice(1, 3), doubts]).toEqual([['03-04 gider 4080 %10=400', '03-05 gider 812.4 %12=100'], []]);
});

test('a bill whose VAT is told by its rate alone costs what its total tells', () => {
  const bills =
    '1;03.03.2025;METRO;1.000;20;1.200\n2;04.03.2025;ENERJİSA;3.012,40;20;3.735,12\n3;05.03.2025;EKİN;5.000;1;4.545\n4;06.03.2025;AK SİGORTA;4.000;0;4.200\n5;07.03.2025;TAN;2.000;10;2.200\n6;07.03.2025;TAN;3.000;10;3.300';
  const { said, doubts } = read(
    `Fatura No;Fatura Tarihi;Satıcı;Matrah;KDV Oranı;Toplam\n${bills}`,
    'emtia_alis',
  );
  expect([said.slice(1, 4), doubts]).toEqual([
    ['03-04 emtia_alis 3112.6 %20=622.52', '03-05 emtia_alis 4500 %1=45', '03-06 emtia_alis 4200'],
    [],
  ]);
});

test('one invoice with a discount doesn’t hide the VAT that another one’s buyer withheld', () => {
  const { entries } = read(
    'Fatura No;Fatura Tarihi;Alıcı;Matrah;KDV;Toplam\n1;03.03.2025;Ak;5.000;1.000;6.000\n2;04.03.2025;Can;3.000;600;3.060\n3;05.03.2025;Ece;5.000;45;4.545\n4;05.03.2025;Er;500;100;600',
    'emtia_satis',
  );
  expect(entries.map(({ vatWithheldMinor }) => vatWithheldMinor)).toEqual([0, 540_00, 0, 0]);
});

test('a sale isn’t less for a total in dollars, or because some of it was paid before', () => {
  const list =
    'Fatura No;Fatura Tarihi;Alıcı;Para Birimi;Matrah (TL);KDV;Ödenecek Tutar\n1;03.03.2025;Ak;TRY;1.000;200;1.200\n2;04.03.2025;Lindner;USD;21.050;0;500\n3;05.03.2025;Can;TRY;5.000;1.000;5.500';
  const { entries } = read(list, 'emtia_satis');
  expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual([1000, 21_050, 5000]);
});

test('rows whose total isn’t what was read of them ask first', () => {
  const list = 'Tarih;Üye;Önceki Borcu;Aidat;Toplam\n05.03.2025;Ali;500;1.000;1.500';
  expect(read(list, 'gelir').doubts).toEqual([expect.stringContaining('“Toplam” sütunu')]);
  const invoices =
    'Tarih;Fatura No;KDV Matrahı;Depozito;Paket;KDV;Genel Toplam\n05.03.2025;1;100;;;20;120\n06.03.2025;2;100;50;5;20;175';
  expect(read(invoices, 'emtia_satis').doubts).toEqual([expect.stringContaining('ilki 3. satır')]);
});

test.each([
  ['Ciro;Yemek;İçecek;Kira', '10.000;7.000;3.000;0', '12.000;8.000;4.000;900', null],
  ['Ciro;Paket Servis;Gider', '10.000;3.000;2.000', '12.000;4.000;1.500', 'Paket Servis'],
  ['Satış;Alınan Mal;Kalan', '10.000;4.000;6.000', '20.000;9.000;11.000', null],
  ['Hasılat;Çay Şeker;Tüp;Eleman', '2.000;300;0;800', '2.200;0;900;800', null],
  ['Satış;Alınan;Gider', '10.000;4.000;500', '20.000;20.000;600', 'Alınan'],
])('what may be a part of the turnover asks before it is a cost: %s', (headings, one, other, asked) => {
  const { doubts } = read(`Tarih;${headings}\n01.03.2025;${one}\n02.03.2025;${other}`);
  expect(doubts).toEqual(asked ? [expect.stringContaining(`: ${asked}.`)] : []);
});

test('a side’s total that holds more than was read of its columns asks first', () => {
  const list =
    'Tarih;Ciro;Maaş;Vergi;Gider Toplamı\n01.03.2025;4.000;480;270;750\n02.03.2025;7.000;720;0;720';
  expect(read(list).doubts.join()).toContain('1 satırda (ilki 2. satır)');
});

test.each([
  'Tarih;Hasta;Ücret;KDV;Toplam;Laboratuvar Gideri\n05.03.2025;Ali;1.000;200;1.200;300',
  'Tarih;Plaka;Müşteri;Parça;İşçilik;KDV;Toplam;Parça Maliyeti\n05.03.2025;34 AB 1;Ali;600;400;200;1.200;300',
  'Tarih;Nakit;Kart;Toplam;KDV;Masraf\n05.03.2025;700;500;1.200;200;300',
])('a cost beside income with a tax of its own is counted: %s', (list) => {
  const { said, doubts } = read(list, 'gelir');
  expect(said).toEqual(['03-05 gelir 1000 %20=200', '03-05 gider 300']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Planlanan Gider', []],
  ['Ort. Gider', []],
  ['Yansıtılan Masraf', []],
  ['Km Gideri', ['03-05 gider 180']],
])('%s beside income is a cost: %j', (heading, costs) => {
  const list = `Tarih;Müşteri;Tutar;KDV;Toplam;${heading}\n05.03.2025;Ali;1.000;200;1.200;180`;
  expect(read(list, 'gelir').said).toEqual(['03-05 gelir 1000 %20=200', ...costs]);
});

test.each([
  [
    'each column of a list by kinds, but what follows from them',
    'Tarih;Satış;Kira;Net;Geçen Yıl Kira\n05.03.2025;900;200;700;140',
    { emtia_satis: 'Satış 900,00 ₺', gider: 'Kira 200,00 ₺', null: '“Geçen Yıl Kira” sütunu 140,00 ₺' },
  ],
  [
    'each name of a cash book',
    'Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;Devir;900;\n06.03.2025;Satış;200;\n07.03.2025;Satış (2);300;\n08.03.2025;Kira;;150\n;Balata;;70',
    { gelir: 'Satış 500,00 ₺', gider: 'Kira 150,00 ₺, Balata 70,00 ₺', null: 'Devir 900,00 ₺' },
  ],
  [
    'what the months’ names have in common, and no other year’s',
    'Tarih;Açıklama;Giriş;Çıkış\n05.01.2025;Aralık maaşı;;20\n31.01.2025;Ocak maaşı;;25\n31.01.2026;Satış;90;',
    { gider: 'Maaşı 45,00 ₺', null: 'Satış 90,00 ₺' },
  ],
  [
    'the column of an invoice’s amount, and what wasn’t read beside it',
    'Tarih;Fatura No;Müşteri;Matrah;KDV;Genel Toplam;Kargo Farkı\n05.03.2025;1;Ada;200;40;240;130',
    { emtia_satis: 'Matrah 200,00 ₺', null: '“Kargo Farkı” sütunu 130,00 ₺' },
  ],
  [
    'the euros of what has to be typed by hand',
    'Tarih;Belge No;Kayıt Türü;Açıklama;Tutar;Para Birimi\n05.03.2025;E1;Gelir;Çeviri;900;TL\n06.03.2025;E2;Gelir;Altyazı;620;EUR',
    { gelir: 'Çeviri 900,00 ₺', null: 'Altyazı 620,00 €' },
  ],
])('its user sees what was counted as what, with its sum: %s', (_, list, seen) => {
  const { countedAs } = read(list, list.includes('Fatura') ? 'emtia_satis' : null);
  expect(Object.fromEntries(countedAs.map(({ kind, names }) => [kind, names]))).toEqual(seen);
});

test('a column of dues is none that names who paid', () => {
  const list = 'Tarih;Üyelik Aidatı;Bilet;Forma\n05.03.2025;500;200;80';
  expect(read(list).doubts).toEqual([expect.stringContaining(': Bilet, Forma.')]);
});

test.each([
  [
    'goods sold for others',
    'Tarih;Satış;Komisyon;Üreticiye Ödenen\n05.03.2025;1.000;80;920',
    null,
    'başkası adına',
  ],
  [
    'an agent’s tickets beside his commission',
    'Tarih;Bilet Satışı;Havayoluna Ödenen;Komisyon Geliri\n05.03.2025;1.000;950;50',
    null,
    ': Komisyon Geliri. Satış başkası adına',
  ],
  [
    'goods that came and went',
    'Tarih;Ürün;Giriş;Çıkış;Kalan\n05.03.2025;Un;100;;100\n06.03.2025;Un;;40;60',
    null,
    'stok listesine',
  ],
  [
    'returns behind both sales and purchases',
    'Tarih;Satışlar;Alışlar;İadeler\n05.03.2025;500;40;10',
    null,
    'kimin iade ettiğini',
  ],
  [
    'dues behind the rents of flats',
    'Ay;Daire 1 Kira;Daire 2 Kira;Aidat\nOcak;90;80;8\nŞubat;90;80;8',
    null,
    ': Aidat.',
  ],
  [
    'work that a jeweller is paid for, before his sales',
    'İşçilik;Tarih;Alış;Satış\n500;05.03.2025;2.500;2.600',
    null,
    'gider olduğunu söylemiyor: İşçilik.',
  ],
  [
    'a household’s cost that has an invoice',
    'Tarih;Fatura No;Açıklama;Tutar;KDV\n05.03.2025;F1;Kırtasiye;100;20\n05.03.2025;F2;Çocuk kreş ücreti;900;90',
    'gider',
    '“Çocuk kreş ücreti”',
  ],
  [
    'sales and purchases with their VAT beside plain costs',
    'Ay;Satış (KDV Dahil);Alış (KDV Dahil);Gider\nOcak;1.200;600;100',
    null,
    ': Satış (KDV Dahil), Alış (KDV Dahil).',
  ],
  [
    'tickets beside their commission',
    'Tarih;Bilet Satışı;Komisyon\n05.03.2025;10.000;800\n06.03.2025;5.000;400',
    null,
    'toplam 1.200,00 ₺): Komisyon.',
  ],
  [
    'a price and the agent’s fee of it',
    'Tarih;Satış Bedeli;Hizmet Bedeli\n05.03.2025;9.000;180\n06.03.2025;5.000;100',
    null,
    'toplam 280,00 ₺): Hizmet Bedeli.',
  ],
  [
    'what a lawyer paid for clients',
    'Tarih;Müvekkil;Vekalet Ücreti;Masraf\n05.03.2025;Ak;9.000;500',
    null,
    'müvekkil adına',
  ],
  [
    'a column behind the costs that may be earned',
    'Tarih;Satış;Kira;Yıkama\n05.03.2025;900;200;150',
    null,
    'gider olduğunu söylemiyor: Yıkama.',
  ],
  [
    'materials among services that tell their rate, too',
    'Tarih;Kesim (KDV %20 dahil);Boya (KDV %20 dahil);Malzeme (KDV %20 dahil)\n05.03.2025;900;600;120',
    'gelir',
    'toplam 100,00 ₺) başlığı gelir olduğunu söylemiyor: Malzeme.',
  ],
  [
    'work of which only the rate stands in the heading',
    'Tarih;Kesim %20;Ürün Satışı\n05.03.2025;900;600',
    null,
    ': Kesim %20.',
  ],
  [
    'takings that stand by how they were paid',
    'Tarih;Nakit;POS;Mal Alımı\n05.03.2025;900;1.500;700',
    null,
    'toplam 2.400,00 ₺): Nakit, POS.',
  ],
  [
    'what may be a gym’s dues',
    'Ay;İçecek Satışı;Sigorta Gideri;Aidat\nOcak;900;60;500',
    null,
    'toplam 500,00 ₺) başlığı gelir olduğunu söylemiyor: Aidat.',
  ],
  [
    'a gift that was made',
    'Tarih;Bağış;Bağış Verilen;Çay Gideri\n05.03.2025;900;300;60',
    null,
    ': Bağış Verilen.',
  ],
  [
    'the dues of a rented flat',
    'Ay;Kira Geliri;Aidat;Sigorta Gideri\nOcak;900;100;60',
    null,
    'toplam 100,00 ₺) başlığı gelir olduğunu söylemiyor: Aidat.',
  ],
  [
    'a profit that isn’t what was counted',
    'Tarih;Konsinye Satış;Sahibine Ödenecek;Kazanç\n05.03.2025;1.000;700;300',
    null,
    'toplam 300,00 ₺) tutmuyor: Kazanç.',
  ],
  [
    'a tax without which the list’s own result doesn’t come out',
    'Ay;Satış;Alış;Damga Vergisi;Net\nMart;1.000;600;30;370',
    null,
    'sayılmadı (toplam 30,00 ₺): Damga Vergisi.',
  ],
  [
    'a canteen that a parents’ association lets',
    'Ay;Bağış;Kantin Kirası;Kırtasiye\nMart;90;1.000;30',
    null,
    'toplam 1.000,00 ₺) başlığı gelir olduğunu söylemiyor: Kantin Kirası.',
  ],
  [
    'a roof that a building lets',
    'Ay;Aidat Gelirleri;Baz İstasyonu Kirası;Elektrik\nMart;900;1.000;30',
    null,
    'toplam 1.000,00 ₺) başlığı gelir olduğunu söylemiyor: Baz İstasyonu Kirası.',
  ],
  [
    'what was paid by card beside the cash that came in',
    'Tarih;Kasa Girişi;Kart;Çıkış\n05.03.2025;3.000;2.500;700',
    null,
    'toplam 2.500,00 ₺): Kart.',
  ],
  [
    'a trainee beside the shares of two lawyers',
    'Ay;Vekalet Geliri;Büro Kirası;Stajyerler;Ali Payı;Veli Payı\nOcak;90.000;20.000;10.000;30.000;30.000',
    null,
    'toplam 10.000,00 ₺) başlığı gider olduğunu söylemiyor: Stajyerler.',
  ],
  [
    'trainees whose pay is by chance what two others differ by, also in the total below',
    'Ay;Muayene Geliri;Ameliyat Geliri;Büro Kirası;Stajyerler\nOcak;90.000;30.000;20.000;10.000\nŞubat;80.000;30.000;20.000;10.000\nToplam;170.000;60.000;40.000;20.000',
    null,
    'toplam 20.000,00 ₺) başlığı gider olduğunu söylemiyor: Stajyerler.',
  ],
  ['dues before sales', 'Ay;Site Aidatı;Satış\nMart;30;1.000', null, 'söylemiyor: Site Aidatı.'],
  [
    'what an insurance paid',
    'Ay;Kira;Satış;Kasko Tazminatı\nMart;90;1.000;300',
    null,
    'söylemiyor: Kasko Tazminatı.',
  ],
  [
    'money that came from clients',
    'Tarih;Satış;Müşteriden Alınan;Mal Alışı\n05.03.2025;900;300;60',
    null,
    'gelir olduğunu söylemiyor: Müşteriden Alınan.',
  ],
  [
    'the price of what an agent sold beside his commission',
    'Tarih;Araç Bedeli;Komisyon Geliri\n05.03.2025;90.000;2.000',
    null,
    'toplam 2.000,00 ₺): Komisyon Geliri.',
  ],
  [
    'purchases beside a till’s sales',
    'Tarih;Z No;Satış %1;Satış %10;Alış\n05.03.2025;1;1.010;1.100;800',
    'emtia_satis',
    'toplam 800,00 ₺): Alış.',
  ],
  [
    'returns with a base and VAT of their own',
    'Ay;Satış Matrahı;Satış KDV;İade Matrahı;İade KDV\nOcak;1.000;200;100;20',
    'emtia_satis',
    'İade Matrahı, İade KDV',
  ],
  [
    'receipts and costs that have their VAT in them',
    'Tarih;Açıklama;Gelir (KDV Dahil);Gider (KDV Dahil)\n05.03.2025;Onarım;1.200;',
    null,
    'KDV dahil',
  ],
  [
    'fees that have their VAT in them and no rate',
    'Tarih;Hasta;İşlem;Ücret (KDV Dahil)\n05.03.2025;Ak;Dolgu;2.200\n06.03.2025;Bor;Kanal;3.300',
    'gelir',
    'KDV’si içinde',
  ],
  [
    'amounts with their VAT beside what was paid of them',
    'Tarih;Hasta;Tutar (KDV Dahil);Ödenen\n05.03.2025;Ak;1.100;1.100\n06.03.2025;Bor;2.200;1.000',
    'gelir',
    'Tutar sütunu KDV dahil',
  ],
  [
    'days and what was sold on them, in which its VAT is,',
    'Tarih;Satış (KDV Dahil)\n05.03.2025;1.500\n06.03.2025;2.300',
    null,
    'KDV’si içinde olan sütunlar KDV’siyle birlikte sayıldı (toplam 3.800,00 ₺): Satış (KDV Dahil)',
  ],
  [
    'sales with their VAT of which a tenth was paid in cash',
    'Tarih;Satış (KDV Dahil);Nakit;Kart\n05.03.2025;1.100;100;1.000',
    null,
    'KDV’si içinde',
  ],
  [
    'a total of columns with their VAT',
    'Tarih;Yemek (KDV Dahil);İçecek (KDV Dahil);Toplam\n05.03.2025;1.500;500;2.000',
    'gelir',
    'Tutar sütunu KDV dahil',
  ],
  ['amounts in thousands', 'Ay;Gelir (Bin TL);Gider (Bin TL)\nOcak;100;60', null, 'bin TL'],
  ['sales in thousands', 'Tarih;Tutar (000 TL)\n05.03.2025;100', 'gelir', 'bin TL'],
  [
    'days behind their months',
    'Tarih;Açıklama;Gelir;Gider\n03/25/2025;Satış;100;\n04/05/2025;Satış;50;',
    null,
    'ay/gün/yıl',
  ],
  [
    'amounts without a minus that lower the balance',
    'Tarih;Açıklama;Tutar;Bakiye\n05.03.2025;Satış;500;500\n06.03.2025;Kira;200;300',
    'gelir',
    'bakiye tutar kadar azalıyor',
  ],
  [
    'cash that somebody took before the rest',
    'Ay;Hasılat;Masraf;Ali;Veli;Kalan\nOcak;900;400;200;150,5;149,5',
    null,
    'gider olduğunu söylemiyor: Ali, Veli.',
  ],
  [
    'an agent’s premiums beside his commission',
    'Tarih;Poliçe No;Prim;Acente Komisyonu\n05.03.2025;P1;9.000;1.300',
    null,
    'toplam 9.000,00 ₺): Prim.',
  ],
  [
    'a lawyer’s fees before what the other side pays',
    'Ay;Vekalet Ücreti;Karşı Vekalet;Kira\nOcak;60.000;5.000;18.000',
    null,
    'gider olduğunu söylemiyor: Vekalet Ücreti.',
  ],
  [
    'what a grocer sold, and his wholesaler',
    'Tarih;Satış;Toptancı;Ekmek\n05.03.2025;3.000;1.500;300',
    null,
    'gider olduğunu söylemiyor: Toptancı, Ekmek.',
  ],
  [
    'instalments that may each have the whole price',
    'Tarih;Açıklama;Tutar\n05.01.2025;Dolap 1/12;9.000\n05.02.2025;Dolap 2/12;9.000',
    'gider',
    'taksitli',
  ],
  [
    'a rent beside the new one, of which one was paid',
    'Ay;Kira;Yeni Kira;Tahsil Edilen\nOcak;9.000;12.000;12.000',
    'gelir',
    'yalnız birine eşit: Kira, Yeni Kira.',
  ],
  [
    'goods that came back without a minus',
    'Tarih;Fiş No;Açıklama;Tutar\n05.03.2025;1;Satış;500\n05.03.2025;2;İade;50',
    'emtia_satis',
    'iade ya da indirim',
  ],
  [
    'what was given and taken',
    'Tarih;Müşteri;Verilen;Alınan;Kalan\n05.03.2025;Ali;700;500;200',
    null,
    ': Verilen.',
  ],
  [
    'two months together below each of them',
    'Ay;Gelir;Gider\nOcak;100;60\nŞubat;90;50\nOcak-Şubat;190;110',
    null,
    'üstündeki satırların toplamına eşit',
  ],
  [
    'what was kept back for whatever reason',
    'Tarih;Fatura No;Müşteri;Matrah;KDV;Kesinti\n05.03.2025;1;Ak;1.000;200;150',
    'gelir',
    'okunmadı: Kesinti.',
  ],
  [
    'a list of sales that is taken for costs',
    'SATIŞ FATURALARI LİSTESİ\nTarih;Fatura No;Müşteri;Tutar\n05.03.2025;1;Ak;500',
    'gider',
    'başlığı gelir diyor',
  ],
  [
    'a supplier’s invoices that are taken for sales',
    'Tarih;Tedarikçi;Fatura No;Matrah;KDV\n05.03.2025;Ak;1;500;100',
    'emtia_satis',
    'başlığı gider diyor',
  ],
  [
    'what an institution pays for a patient',
    'Tarih;Hasta;Muayene Ücreti;SGK Ödemesi\n05.03.2025;Ali;1.000;200',
    'gelir',
    'gider olduğunu söylemiyor: SGK Ödemesi.',
  ],
  [
    'what an institution pays for patients in a month',
    'Ay;Muayene Geliri;SGK Ödemesi;Kira\nOcak;9.000;3.000;2.000',
    null,
    'gider olduğunu söylemiyor: SGK Ödemesi.',
  ],
  [
    'money that was handed to somebody among costs with a running number',
    'Tarih;Belge No;Açıklama;Tutar\n05.03.2025;2;Mal;900\n05.03.2025;1;Ali’ye verilen;500',
    'gider',
    '“Ali’ye verilen”',
  ],
  [
    'a further payment beside a doctor’s income',
    'Ay;Klinik Geliri;Ek Ödeme;Kira\nOcak;900;120;150',
    null,
    'toplam 120,00 ₺): Ek Ödeme.',
  ],
  [
    'what a fee is less than its amount by',
    'Tarih;Belge No;Açıklama;Tutar;Tescil;Net\n05.03.2025;1;Buğday;1.000;20;980',
    'gelir',
    'okunmadı: Tescil.',
  ],
  [
    'a home’s rent under "Gider Adı"',
    'Tarih;Gelir;Gider Adı;Gider Tutarı\n05.03.2025;1.000;Ev kirası;300',
    null,
    '“Ev kirası”',
  ],
  [
    'a return to who has neither bought nor sold anything',
    'Fatura No;Tarih;Alıcı;Fatura Tipi;Matrah;KDV\n1;03.03.2025;Ayşe;SATIS;1.000;200\n3;14.03.2025;Can;IADE;400;80',
    'emtia_satis',
    'alıştan düşüldü (toplam 400,00 ₺): “Can”',
  ],
  [
    'a lottery agent’s sales, whose rest goes to the lottery',
    'Tarih;Ciro;İkramiye;Komisyon;Net Yatacak\n05.03.2025;1.000;300;80;620',
    null,
    'yalnız komisyon gelirdir',
  ],
  [
    'receipts and costs that only their descriptions tell apart',
    'Tarih;Belge No;Açıklama;Matrah;KDV\n05.03.2025;A1;Mal satışı;1.000;200\n06.03.2025;B7;Elektrik faturası;400;80',
    'gelir',
    '“Elektrik faturası”',
  ],
  [
    'the rent of a home in a column beside that of a shop',
    'Ay;Satış;Dükkan Kirası;Ev Kirası\nOcak;90.000;9.000;8.000',
    null,
    'toplam 8.000,00 ₺): Ev Kirası',
  ],
  [
    'a loan’s instalment with the number of its receipt',
    'Tarih;Belge No;Açıklama;Tutar\n05.03.2025;D-8812;Kredi taksiti;9.000\n06.03.2025;F-331;Kırtasiye;300',
    'gider',
    '“Kredi taksiti”',
  ],
  [
    'a baker’s slips beside his invoice of their sum',
    'Tarih;No;Unvan;Açıklama;Tutar\n10.03.2025;1;Tan Fırın;Ekmek;7.214,50\n20.03.2025;2;Tan Fırın;Ekmek;6.980,40\n31.03.2025;TAN7;Tan Fırın;Mart ekmek;14.194,90\n31.03.2025;8;Su A.Ş.;Su;900',
    'gider',
    '“Mart ekmek”',
  ],
  [
    'the tax of wages beside their gross',
    'Tarih;Açıklama;Tutar\n26.03.2025;MUHSGK Şubat;9.000\n27.03.2025;Brüt ücretler;40.000',
    'gider',
    '“MUHSGK Şubat”',
  ],
  [
    'what a cooperative kept of a haulier’s freight for several things',
    'Tarih;Sefer;Brüt Navlun;Koop. Payı;Mazot Kesintisi;KDV;Net Hakediş\n05.03.2025;3;30.000;1.500;9.000;6.000;25.500',
    'gelir',
    'okunmadı: Koop. Payı, Mazot Kesintisi.',
  ],
  [
    'sales in dollars of which no column has the lira',
    'Tarih;TL Satış;USD Satış;Gider\n05.07.2025;1.000;100;90\n06.07.2025;2.000;0;80',
    null,
    'okunmadı: USD Satış.',
  ],
  [
    'takings in foreign money that may be in lira',
    'Tarih;Açıklama;Döviz Gelir;TL Gelir;TL Gider\n05.03.2025;Tur;100;3.650;\n09.04.2025;Kira;;;700',
    null,
    'lira sayıldı: Döviz Gelir.',
  ],
  [
    'a till of dollars below that of lira',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;1.000;\n06.03.2025;Kira;;300\nDOLAR KASASI\n07.03.2025;Satış;200;',
    null,
    'USD diyor',
  ],
  [
    'what was collected of sales on credit that count already',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Veresiye satış;900;\n06.03.2025;Veresiye tahsilatı;500;\n07.03.2025;Kira;;80',
    null,
    '“Veresiye tahsilatı”',
  ],
  [
    'school fees with an invoice',
    'Tarih;Belge No;Açıklama;Tutar;KDV\n05.03.2025;771;Okul ücreti;900;90\n06.03.2025;T9;Kırtasiye;300;60',
    'gider',
    '“Okul ücreti”',
  ],
  [
    'a doctor’s own health insurance, but not that of the staff nor of a loan',
    'Tarih;Belge No;Açıklama;Tutar;KDV\n05.03.2025;771;Özel sağlık sigorta poliçesi;900;0\n06.03.2025;T9;Personel özel sağlık sigortası;300;0\n06.03.2025;T10;Hemşire tamamlayıcı sağlık sigortası;300;0\n07.03.2025;K40;Kredi hayat sigortası;80;0\n08.03.2025;52;İşyeri sigortası;70;0',
    'gider',
    '1 kayıt gelir ya da gider olmayabilir (toplam 900,00 ₺): “Özel sağlık sigorta poliçesi”',
  ],
  [
    'a fee that was paid in a customer’s name, but not in one’s own',
    'Tarih;Unvan;Açıklama;Gelir;Gider\n05.03.2025;Akça Yapı A.Ş.;Proje;8.000;\n06.03.2025;Belediye;Akça Yapı adına ödenen ruhsat harcı;;900\n07.03.2025;Belediye;Büro adına tescil harcı;;300',
    null,
    '1 kayıt gelir ya da gider olmayabilir (toplam 900,00 ₺): “Akça Yapı adına ödenen ruhsat harcı”',
  ],
  [
    'a mechanic’s labour beside the parts that he sells',
    'Tarih;Ürün Satışı;İşçilik\n05.03.2025;3.000;1.200\n06.03.2025;2.800;0',
    'emtia_satis',
    'başlığı gelir olduğunu söylemiyor: İşçilik.',
  ],
  [
    'what a payer kept, which may be a tax,',
    'Tarih;Hakediş;Kesinti;Ödenen\n05.03.2025;5.000;1.200;3.800\n06.03.2025;3.000;600;2.400\n07.03.2025;4.000;700;3.300',
    'gelir',
    'Alınan paradan kesilen tutar gider sayıldı',
  ],
  [
    'what a tea house sells beside what it buys',
    'Tarih;Çay;Kahve;Tost;Malzeme alımı\n05.03.2025;500;300;210;250\n06.03.2025;600;350;230;300',
    'gelir',
    'başlığı gelir olduğunu söylemiyor: Çay, Kahve, Tost.',
  ],
  [
    'costs of which one is what those above it come to, to the kuruş',
    'Tarih;Açıklama;Tutar\n31.01.2025;Elektrik;212,40\n31.01.2025;Kira;9.000\n31.01.2025;Su;80\n31.01.2025;Malzeme;9.292,40',
    'gider',
    'ilki 5. satır',
  ],
  [
    'card sales that reached the bank beside those with VAT',
    'Tarih;Açıklama;Gelir;KDV;Gider\n05.03.2025;Satış;3.000;600;\n06.03.2025;POS;1.960;0;\n06.03.2025;Su;;0;90',
    null,
    'ödemesi olabilir (toplam 1.960,00 ₺): “POS”',
  ],
  [
    'what a bank and a platform passed on of sales that count already, but no interest, tobacco, refund or work for a platform abroad or a supplier',
    'Tarih;Tür;Belge No;Cari;Açıklama;Tutar;KDV\n05.03.2025;Satış;Z-1;Müşteriler;Yemek;5.000;500\n05.03.2025;Satış;Z-1;Müşteriler;Tütün;800;0\n05.03.2025;Gider;K1;Yolda A.Ş.;Hizmet bedeli;90;18\n31.03.2025;Gelir;;Yolda A.Ş.;Mart siparişleri;1.000;0\n31.03.2025;Gelir;;Körfez Bank;Cihazdan hesaba geçen;2.000;0\n31.03.2025;Gelir;;Körfez Bank;Mevduat faizi;40;0\n20.03.2025;Gider;;Esnaf Kooperatifi;Aidat;60;0\n31.03.2025;Gelir;;Esnaf Kooperatifi;Ristürn;70;0\n20.03.2025;Gider;K2;Upwork Inc.;Hizmet bedeli;50;10\n31.03.2025;Gelir;;Upwork Inc.;Logo çizimleri;700;0\n20.03.2025;Gider;K3;Yılmaz Oto;Yedek parça faturası;50;10\n31.03.2025;Gelir;;Yılmaz Oto;Şanzıman tamiri;400;0\n31.03.2025;Gelir;;Ece Su;Davetiye kartları;80;0',
    null,
    'ödemesi olabilir (toplam 3.000,00 ₺)',
  ],
  [
    'what a platform passed on whose commission is called after it or its month',
    'Tarih;Tür;Belge No;Cari;Açıklama;Tutar;KDV\n05.03.2025;Satış;Z-1;Müşteriler;Yemek;5.000;500\n31.03.2025;Gider;K1;Yolda A.Ş.;Yolda Mart faturası;90;18\n31.03.2025;Gelir;;Yolda A.Ş.;Hakediş;2.000;0',
    null,
    'ödemesi olabilir (toplam 2.000,00 ₺)',
  ],
  [
    'an advance on a wage that is booked whole, but none on a journey nor on a wage whose rest follows',
    'Tarih;Cari;Açıklama;Tutar\n13.03.2025;Can Er;Garson avansı;5.000\n14.03.2025;Can Er;Yol avansı;300\n14.03.2025;Can Er;Benzin avansı;200\n15.03.2025;Ece Su;Haftalık avansı;700\n31.03.2025;Can Er;Mart brüt ücreti;33.030\n31.03.2025;Ece Su;Kalan maaş;21.000',
    'gider',
    'stopajı olabilir (toplam 5.000,00 ₺)',
  ],
  [
    'what guests paid to an agent abroad',
    'Tarih;Tür;Belge No;Cari;Açıklama;Tutar;KDV\n05.03.2025;Gelir;A1;Misafirler;Konaklama;5.000;500\n20.03.2025;Gider;K7;Booking.com B.V.;Komisyon;90;18\n31.03.2025;Gelir;;Booking.com B.V.;Mart;1.000;0',
    null,
    'ödemesi olabilir (toplam 1.000,00 ₺)',
  ],
  [
    'a card’s statement beside what was bought with it, but neither the card’s fee nor a cartridge',
    'Tarih;Tür;Cari;Açıklama;Tutar;KDV\n05.03.2025;Gider;Ada Ltd.;Kırtasiye;5.000;1.000\n31.03.2025;Gider;Körfez Bank;Şirket kartı harcamaları;4.000;0\n31.03.2025;Gider;Körfez Bank;Şirket kartı aidatı;90;0\n31.03.2025;Gider;Can Büro;Kartuş;300;0\n31.03.2025;Gider;Can Matbaa;Kartvizit;200;0',
    null,
    'ödemesi olabilir (toplam 4.000,00 ₺)',
  ],
  [
    'customers’ sales of each VAT rate, of which nothing tells whether it is in them',
    'Tarih;Müşteri;%10 Satış;%20 Satış;Toplam Satış\n01.03.2025;Ali Tan;1.100;1.200;2.300',
    null,
    'ama KDV’leri listede yok',
  ],
  [
    'what was sold through others and didn’t come to the bank',
    'Tarih;Toplam Ciro;Yemeksepeti;Getir;Hesaba Geçen\n01.03.2025;1.000;100;300;600\n02.03.2025;500;70;100;330',
    null,
    'gider olduğunu söylemiyor: Yemeksepeti, Getir.',
  ],
  [
    'VAT in a row of its own whose sales have several rates',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;1.000;\n05.03.2025;Satış;500;\n05.03.2025;Satış KDV;250;\n06.03.2025;Un;;90',
    null,
    'KDV’si olabilir, ama gelir ya da gider sayıldı (toplam 250,00 ₺)',
  ],
  [
    'what paid a purchase that counts already, in a list without VAT',
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Ecza deposu;;5.000\n09.03.2025;Satış;9.000;\n20.03.2025;Ecza deposu çek ödemesi;;5.000',
    null,
    'ödemesi olabilir (toplam 5.000,00 ₺)',
  ],
  [
    'what customers and the shop paid bit by bit, but no other thing that they bought',
    'Tarih;Tür;Cari;Açıklama;Tutar;KDV\n05.03.2025;Gelir;Cem Er;Şehir bisikleti;6.000;1.200\n06.03.2025;Gider;Ege Toptan;Kask;900;180\n20.03.2025;Gelir;Cem Er;Bisikleti 2. taksit;400;0\n21.03.2025;Gelir;Cem Er;Müşteri ödemesi;30;0\n22.03.2025;Gider;Ege Toptan;Toptancıya ödeme;5;0\n23.03.2025;Gelir;Cem Er;Kurs taksiti;7.000;0\n24.03.2025;Gelir;Cem Er;Veresiye satış;8.000;0',
    null,
    'ödemesi olabilir (toplam 435,00 ₺)',
  ],
  [
    'sales by their rates, whose VAT may be in them, beside a rent',
    'Ay;Satış %1;Alış %1;Kira\nEylül;60.000;8.000;9.000',
    null,
    '(Satış %1), ama KDV’leri listede yok',
  ],
  [
    'the rent of a home among a shop’s sales',
    'Tarih;Açıklama;Gelir;Gider\n03.03.2025;POS;30.000;\n04.03.2025;DAİRE KİRASI AHMET AK;12.500;\n05.03.2025;MASA KİRASI;900;\n06.03.2025;Elektrik;;400',
    null,
    '1 kira bu işin geliri sayıldı (toplam 12.500,00 ₺)',
  ],
  [
    'a partner’s share of the profit',
    'Tarih;Açıklama;Gelir;Gider\n31.03.2025;Hasılat;9.000;\n31.03.2025;Ali kar payı;;1.500',
    null,
    '“Ali kar payı”',
  ],
  [
    'what an estate agent shared with another',
    'Tarih;Müşteri;Komisyon Tutarı;KDV;Paylaşılan Kısım\n05.03.2025;Ali;80.000;16.000;10.000',
    'gelir',
    'okunmadı: Paylaşılan Kısım.',
  ],
  [
    'an advance beside the price of the whole work',
    'Tarih;Müşteri;Açıklama;Tutar\n02.01.2025;Ali;Avans;5.000\n20.01.2025;Ali;Toplam iş bedeli;20.000',
    'gelir',
    '1 avans ya da kapora gelir sayıldı (toplam 5.000,00 ₺)',
  ],
  [
    'another’s part of a fee among what was earned',
    'Tarih;Müşteri;Ücret;Yönlendirme Payı\n05.03.2025;Ali;80.000;10.000',
    'gelir',
    'söylemiyor: Yönlendirme Payı.',
  ],
  [
    'the price of what a dealer sold for another',
    'Tarih;Müşteri;Satış Bedeli;Hizmet Bedeli\n05.03.2025;Ali;400.000;8.000\n06.03.2025;Can;900.000;15.000',
    null,
    'yalnız komisyon gelirdir',
  ],
  [
    'tickets whose price an airline and an agent part',
    'Tarih;Yolcu;Bilet Satış;Hizmet Bedeli;Havayolu\n02.01.2025;Ali;3.000;1.000;2.000\n03.01.2025;Can;5.000;900;4.100',
    null,
    'yalnız komisyon gelirdir',
  ],
  [
    'a session’s fee where a whole packet was paid',
    'Tarih;Danışan;Paket;Seans Ücreti;Toplam Paket;Ödenen\n02.01.2025;Ali;5 seans;2.000;10.000;10.000',
    'gelir',
    '“Ödenen” sütunu her satırda okunan tutardan fazla',
  ],
  [
    'goods that were sold for their owners, with a commission by its rate',
    'Tarih;Ürün;Emanet Satış;Komisyon %10;Sahibine Ödenen\n02.01.2025;Elbise;10.000;1.000;9.000\n03.01.2025;Çanta;5.000;500;4.500',
    null,
    'yalnız komisyon gelirdir',
  ],
  [
    'corrections behind the amounts that they change',
    'Tarih;Açıklama;Tutar;Düzeltme\n02.01.2025;Satış;5.000;\n03.01.2025;Satış;5.000;-500',
    'emtia_satis',
    'Düzeltme',
  ],
  [
    'what an agent gave to another, of a commission that wasn’t read',
    'Tarih;Taşınmaz;Toplam Komisyon;Diğer Emlakçıya Verilen;Kalan\n05.03.2025;Daire;80.000;10.000;70.000',
    'gelir',
    'Diğer Emlakçıya Verilen',
  ],
  [
    'sales with what was cancelled of them',
    'Tarih;Ciro;İptal;Gider\n05.03.2025;3.000;300;500',
    null,
    '“İptal” sütunu okunmadı',
  ],
  [
    'an invoice’s total beside each of its goods',
    'Tarih;Fatura No;Ürün;Matrah;KDV\n05.03.2025;1;Kalem;300;60\n05.03.2025;1;Defter;300;60',
    'emtia_satis',
    'yineleniyorsa',
  ],
] as const)('%s ask first', (_, list, kind, said) => {
  expect(read(list, kind).doubts).toEqual([expect.stringContaining(said)]);
});

test.each([
  ['4200;', []],
  ['4200;700', []],
  ['4800;', [expect.stringContaining('toplamı 4.800,00')]],
])('a total may have the VAT in it, whether that has a total of its own or not: %s', (total, asked) => {
  const list = `Tarih;Hizmet;Tutar (KDV dahil);KDV\n01.11.2025;Saç;1200;200\n02.11.2025;Boya;3000;500\n;Toplam;${total}`;
  expect(read(list, 'gelir').doubts).toEqual(asked);
});

test.each([
  ['Yer;Ağırlık;Ücret', 'Gebze;24500;1250,50', 'gider', 1250.5, null],
  ['Fiş;Brüt;Dara;Net;Ücret', '455;24500;12000;12500;250,50', 'gider', 250.5, null],
  ['Plaka;Çıkış İstasyonu;Araç Sınıfı;Geçiş Ücreti', '34 AB 1;Gebze;4;1250,50', 'gider', 1250.5, null],
  ['Terminal;Nakit;Kredi Kartı', '900123;810,50;440', 'emtia_satis', 1250.5, null],
  ['Rampa;Nakit;Kredi Kartı', '17;810,50;440', 'emtia_satis', 1250.5, null],
  ['Yer;Rampa;Ücret', 'Gebze;17;1250,50', 'gider', 1250.5, null],
] as const)(
  'a measure or a code is no money, and asked about where nothing tells: %s',
  (headings, row, kind, amount, asked) => {
    const parsed = read(`Tarih;${headings}\n01.11.2025;${row}\n02.11.2025;${row}`, kind);
    const sum = parsed.entries.reduce((all, { amountMinor }) => all + amountMinor, 0);
    expect(sum / 100).toBe(2 * amount);
    expect(parsed.doubts).toEqual(asked ? [expect.stringContaining(asked)] : []);
  },
);

test.each([
  ['Adı Soyadı;Ücret;Avans;Net Ödenen', 'Ali Kaya;1250;200;1050', 'gider 1250', null],
  ['Usta;Yevmiye;Verilen Avans;Ele Geçen', 'Ali Kaya;1250;200;1050', 'gider 1250', null],
  ['Personel;Yevmiye;Mesai;Avans;Ödenen', 'Ali Kaya;1150;100;200;1050', 'gider 1150, gider 100', null],
  ['Şoför;Sefer Ücreti;Avans;Kalan', 'Ali Kaya;1250;200;1050', 'gelir 1250, gider 200', 'Sefer Ücreti'],
] as const)(
  'what workers were paid is a cost once, with its advance, or asked about: %s',
  (headings, row, said, asked) => {
    const parsed = read(`Tarih;${headings}\n01.11.2025;${row}\n02.11.2025;${row}`, 'gider');
    const ofDay = parsed.said.flatMap((one) => (one.startsWith('11-01 ') ? one.slice(6) : []));
    expect(ofDay.join(', ')).toBe(said);
    expect(parsed.doubts).toEqual(
      asked ? [expect.stringMatching(`gider seçildi, ama gelir sayılan .*${asked}`)] : [],
    );
  },
);

test.each([
  ['emtia_satis', '1437,50', '-1475', 'KREDİ TAKSİT HARÇLIK'],
  ['emtia_satis', '1437,50', '', 'KREDİ'],
  ['emtia_alis', '', '1475', 'TAKSİT HARÇLIK'],
  ['demirbas', '', '1475', 'TAKSİT HARÇLIK'],
] as const)(
  'what is no sale or purchase is asked about when that was chosen for the whole list: %s %s %s',
  (kind, loan, instalment, asked) => {
    const rows = [
      ...(loan ? ['02.11.2025;POS HASILATI;1250', `03.11.2025;KREDİ KULLANDIRIM;${loan}`] : []),
      ...(instalment
        ? [`09.11.2025;KREDİ TAKSİT ÖDEMESİ;${instalment}`, `10.11.2025;HAVALE HARÇLIK;${instalment}`]
        : []),
      ...(loan ? [] : ['11.11.2025;Kaya Toptan;1550']),
    ];
    const { unsure, unclear } = read(['Tarih;Açıklama;Tutar', ...rows].join('\n'), kind);
    expect(unsure.map(({ description }) => description)).toEqual(
      asked.split(' ').map((word) => expect.stringContaining(word)),
    );
    expect(unclear).toEqual([]);
  },
);

test.each([
  'AYŞE AK KUAFÖR\nTarih;Açıklama;Gelir;Gider\n05.01.2025;Satış;900;\nCAN ER BERBER\nTarih;Açıklama;Gelir;Gider\n05.01.2025;Satış;800;',
  'Mükellef;Tarih;Açıklama;Gelir;Gider\nAyşe Ak;05.01.2025;Satış;900;\nCan Er;05.01.2025;Satış;800;',
])('the books of two clients in one list ask first: %s', (list) => {
  const ofOne = expect.stringContaining('birden çok mükellefin');
  expect(read(list).doubts).toEqual([ofOne, ofOne]);
});

test('sales that all have a minus ask first', () => {
  const list = 'Tarih;Fiş No;Müşteri;Matrah;KDV\n05.03.2025;1;Ak;-500;-100';
  expect(read(list, 'emtia_satis').doubts).toEqual([expect.stringContaining('hepsi eksi')]);
});

test('what customers paid of their debts is no cost', () => {
  const list = 'Tarih;Müşteri;Aldığı;Ödediği;Kalan\n05.03.2025;Ali;700;500;200';
  expect(read(list).said).toEqual([]);
});

test.each([
  'Öğretmen maaşları',
  'Katip SGK primi',
  'Dükkan kirası (stopaj dahil brüt)',
  'Zorunlu trafik sigortası',
  'Kış lastiği',
  'Kamyon kaskosu',
  'Köprü ve otoyol geçişi',
  'Mesleki sorumluluk sigortası',
  'İlan ve reklam vergisi',
  'Poşet, streç',
  'Hesap işletim ücreti',
  'Kredi faizi',
  'Ticaret odası yıllık aidatı',
  'Psikoteknik raporu',
  'Garaj kirası',
  'Kurs binası kirası',
  'Klinik asistanı ücreti',
  'Tebligat ve posta gideri',
  'Stajyer avukat ücreti',
  'Devir sözleşmesi noter masrafı',
  'Yemek parası',
])('“%s” is plainly a cost', (cost) => {
  const list = `Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;900;\n06.03.2025;${cost};;700`;
  expect(read(list).unclear).toEqual([]);
});

test('a list of nothing but costs asks first, unless its user says so', () => {
  const list = 'Tarih;Alıcı Komisyonu;Satıcı Komisyonu;İlan Gideri\n05.03.2025;900;900;100';
  expect(read(list).doubts).toEqual([expect.stringContaining('Gelir sütunu bulunamadı')]);
  expect(read(list, 'gider').doubts).toEqual([]);
  expect(read('Ay;Elektrik;Kapıcı;Demirbaş\nOcak;90;800;700', 'gider').doubts).toEqual([]);
  expect(read('Tarih;Un Alışı;Şeker Alışı;Ambalaj Gideri\n05.03.2025;900;300;50').doubts).toEqual([]);
});

test('what a list doesn’t tell of its discounts or of another list on the sheet asks first', () => {
  const discounted = read('Tarih;Fatura No;Müşteri;Tutar;İskonto\n05.03.2025;1;Ak;1.000;100', 'emtia_satis');
  expect(discounted.doubts).toEqual([expect.stringContaining('“İskonto” sütunu okunmadı')]);
  const another = read(
    'Tarih;Belge No;Müşteri;Tutar\n05.03.2025;1;Ak;900\n\nTarih;Tutar;Açıklama;Belge No\n06.03.2025;50;Su;F7',
    'gelir',
  );
  expect(another.doubts).toEqual([expect.stringContaining('4. satırda')]);
});

test('sales and purchases on a sheet each are read together, whatever the order of their columns', () => {
  const sheet = (name: string, list: string) => ({
    name,
    rows: list.split('\n').map((line) => line.split(';')),
  });
  const sheets = prepareBookSheets(
    [
      sheet(
        'Satışlar',
        'Tarih;Fatura No;Müşteri;Tutar;KDV;Fatura Türü\n05.03.2025;A1;Ada;100;20;Satış\nToplam;;;100;20;',
      ),
      sheet(
        'Alış Faturaları',
        'Fatura No;Tarih;Satıcı;KDV;Tutar;Not;Fatura Türü\nB1;06.03.2025;Bor;10;50;x;Alış\nB2;07.03.2025;Can;2;10;;İade\n;Toplam;;12;60;;',
      ),
      sheet('Notlar', 'Merhaba'),
    ],
    PERIOD,
  );
  const found = bestSheetLayout(sheets, detectBookImportLayout);
  const { sheetIndex = 0, headerRow = 0, mapping = {} } = found ?? {};
  expect(sheets[sheetIndex]?.parts).toEqual([0, 1]);
  const rules = { headerRow, mapping, defaultKind: null, bookType: 'isletme', ...PERIOD } as const;
  const { entries, doubts } = parseBookImportRows(sheets[sheetIndex]?.rows ?? [], {
    ...rules,
    today: '2026-02-12',
  });
  expect(
    entries.map(({ kind, counterparty, amountMinor, vatMinor }) => [
      kind,
      counterparty,
      amountMinor,
      vatMinor,
    ]),
  ).toEqual([
    ['emtia_satis', 'Ada', 100_00, 20_00],
    ['emtia_alis', 'Bor', 50_00, 10_00],
    ['emtia_satis', 'Can', -10_00, -2_00],
  ]);
  expect(doubts).toEqual([]);
});

test('a fee that was paid in part says so where the list doesn’t tell how much', () => {
  const list = 'Tarih;Makbuz No;Tutar;Tahsil Durumu\n05.03.2025;1;100;Tahsil Edildi\n05.03.2025;2;100;Kısmi';
  const { entries, warnings } = read(list, 'gelir', 'serbest_meslek');
  expect(entries.map(({ collected }) => collected)).toEqual([true, false]);
  expect(warnings).toEqual([expect.stringMatching(/^1 gelirin bir kısmı/)]);
});

test.each(['Hasta;Tutar;Ödenen', 'Hasta;Tedavi Ücreti;Alınan', 'Müvekkil;Ücret;Ödenen Tutar'])(
  'what was paid of each fee tells what is still owed: %s',
  (headings) => {
    const list = `Tarih;${headings}\n05.03.2025;Ada;900;900\n06.03.2025;Can;500;0\n07.03.2025;Ece;700;300`;
    const { entries } = read(list, 'gelir', 'serbest_meslek');
    expect(entries.map(({ amountMinor, collected }) => [amountMinor / 100, collected])).toEqual([
      [900, true],
      [500, false],
      [300, true],
      [400, false],
    ]);
  },
);

/** What a self-employed person’s list says was collected, and what is owed. */
function collectedIn(list: string) {
  const { entries, ...others } = read(list, 'gelir', 'serbest_meslek');
  const sumOf = (isPaid: boolean) =>
    entries.reduce((sum, one) => sum + (one.collected === isPaid ? one.amountMinor : 0), 0) / 100;
  return { ...others, sums: [sumOf(true), sumOf(false)] };
}

test.each<[string, string[], number[]]>([
  [
    'Hasta;Tutar;KDV;Toplam;Ödenen',
    ['Ali;30.000;3.000;33.000;11.000', 'Ece;2.000;200;2.200;2.200'],
    [12_000, 20_000],
  ],
  [
    'Firma;Proje Bedeli;KDV;Ödenen',
    ['Ada;100.000;20.000;60.000', 'Bor;10.000;2.000;12.000'],
    [60_000, 50_000],
  ],
  ['Hasta;Tutar (KDV dahil);KDV %;Ödenen;Kalan', ['Ali;33.000;10;11.000;22.000'], [10_000, 20_000]],
  ['Hasta;Tedavi Bedeli;KDV %;Ödenen;Kalan', ['Ali;33.000;10;11.000;22.000'], [10_000, 20_000]],
  ['Hasta;Tedavi Bedeli;KDV %;Ödenen;Kalan', ['Ali;30.000;10;11.000;11.000'], [10_000, 20_000]],
  [
    'Hasta;Tutar (KDV dahil);KDV %;Nakit;Kart;Kalan',
    ['Ali;33.000;10;11.000;11.000;11.000'],
    [20_000, 10_000],
  ],
  [
    'Hasta;Tutar;KDV;Nakit;Kart;Kalan',
    ['Ali;9.000;900;3.300;;3.300', 'Ece;1.000;100;;1.100;0'],
    [4_000, 6_000],
  ],
  [
    'Hasta;Tutar;KDV;Komisyon;Nakit;Kart;Kalan',
    ['Ali;1.000;100;22;;1.078;0', 'Ece;1.000;100;;550;;550'],
    [1_500, 500],
  ],
  ['Hasta;Tutar;KDV;Ödeme', ['Ali;500;50;07.03.2025', 'Ece;700;70;'], [500, 700]],
  ['Firma;Tutar;KDV;Ödendi mi', ['Ada;10.000;2.000;1', 'Bor;5.000;1.000;0'], [10_000, 5_000]],
  [
    'Müşteri;Brüt Tutar;Stopaj;KDV;Net;Ödenen;Ödeme Tarihi',
    ['Ada;12.000;2.400;2.400;12.000;6.000;06.03.2025', 'Bor;12.000;2.400;2.400;12.000;12.000;06.03.2025'],
    [18_000, 6_000],
  ],
])('what was paid is part of a fee with its VAT: %s %j', (headings, rows, sums) => {
  const list = [`Tarih;${headings}`, ...rows.map((row) => `05.03.2025;${row}`)].join('\n');
  expect(collectedIn(list).sums).toEqual(sums);
});

test.each([
  ['Tutar;KDV;Ödenen;Kalan', '30.000;3.000;11.000;11.000', 'daha önce ödenmiş'],
  ['Tedavi Bedeli (KDV dahil);KDV %;Ödenen;Kalan', '33.000;10;11.000;', 'daha önce ödenmiş'],
  ['Ücret;İndirim;Ödenen;Kalan', '1.000;100;900;0', null],
  ['Ücret;KDV;Stopaj;Ödenen;Kalan', '1.000;200;200;600;400', null],
])('a list that leaves open what was paid asks, and no other: %s %s', (headings, row, asked) => {
  const { doubts } = collectedIn(`Tarih;Hasta;${headings}\n05.03.2025;Ali;${row}`);
  expect(doubts).toEqual(asked ? [expect.stringContaining(asked)] : []);
});

test('what a business has paid of a firm’s price is no income of its own', () => {
  const list = 'Tarih;Firma;Hizmet Bedeli;Ödenen;Kalan\n05.03.2025;Ak Boya;900;700;200';
  expect(read(list, 'gider').said).toEqual(['03-05 gider 900']);
});

test('what came beyond a month’s dues is asked about', () => {
  const list = 'Tarih;Daire;Aidat;Ödenen\n05.03.2025;1 Ali Can;900;900\n05.03.2025;2 Ece Su;900;1.800';
  const { doubts } = read(list, 'gelir', 'isletme', true);
  expect(doubts).toEqual([expect.stringContaining('fazlası (900,00 ₺) sayılmadı')]);
});

test('“Ödenen” beside receipts and costs is how much of them was paid, unless it stands alone', () => {
  const list =
    'Tarih;Açıklama;Gelir;Gider;Ödenen\n05.03.2025;Muayene;1.000;;400\n06.03.2025;Malzeme;;500;500';
  const saidOf = (rows: string) => read(rows, 'gelir', 'serbest_meslek').said;
  expect(saidOf(list)).toEqual(['03-05 gelir 400', '03-05 gelir 600', '03-06 gider 500']);
  expect(saidOf(`${list}\n07.03.2025;Maaş;;;700`)).toContain('03-07 gider 700');
  // A column that nobody filled takes no cost away.
  expect(saidOf(list.replace(/;\d+(?=\n|$)/g, ';'))).toEqual(['03-05 gelir 1000', '03-06 gider 500']);
});

test.each([
  // What a shop pays in a day is no part of the takings beside it, though once it comes to the same.
  ['Gelir;Gider;Ödeme', ['5.000;;1.200', '4.000;;4.000', '4.100;;900'], [1200, 4000, 900]],
  ['Açıklama;Gelir;Gider;Ödeme', ['Günlük satış;5.000;;1.200', 'Günlük satış;4.000;;900'], [1200, 900]],
  ['Plaka;Gelir;Gider;Ödeme', ['34 TAB 12;5.000;;1.200', '34 TAB 12;4.000;;900'], [1200, 900]],
  // A fee and dues have a name, or a document, and came in part.
  ['Açıklama;Gelir;Gider;Ödenen', ['Logo tasarımı;5.000;;2.000', 'Yazılım;;500;'], [500]],
  ['Ad Soyad;Gelir;Gider;Ödenen', ['Ece Su;5.000;;2.000', 'Elektrik;;500;'], [500]],
  ['Makbuz No;Gelir;Gider;Ödenen', ['12;5.000;;2.000', '13;4.000;;900'], []],
])(
  '“Ödeme” beside a day’s takings is a cost, and beside a fee what came of it: %s %j',
  (headings, rows, costs) => {
    const list = [`Tarih;${headings}`, ...rows.map((row) => `05.03.2025;${row}`)].join('\n');
    const { entries } = read(list, null, 'serbest_meslek');
    expect(entries.flatMap((one) => (one.kind === 'gider' ? one.amountMinor / 100 : []))).toEqual(costs);
  },
);

test.each([
  ['Tarih;Tahsilat;Ödeme;Masraf', ['gelir 5000', 'gider 2000', 'gider 300']],
  ['Ay;Satış;Ödeme;Masraf', ['emtia_satis 5000', 'gider 2000', 'gider 300']],
  ['Tarih;Giriş;Çıkış;Masraf', ['gelir 5000', 'gider 2000', 'gider 300']],
])('what was paid beside the other costs counts, and is asked about: %s', (headings, counted) => {
  const { said, doubts } = read(`${headings}\n05.03.2025;5.000;2.000;300\n06.03.2025;4.000;1.000;200`);
  expect(said.slice(0, 3).map((one) => one.slice(6))).toEqual(counted);
  expect(doubts).toEqual([expect.stringContaining('Gider sayılan sütunların (toplam 3.000,00 ₺)')]);
});

test('who sells something pays the dues behind it, and the rent; an association is paid both', () => {
  const list = 'Ay;Satış;Kira;Aidat;Elektrik\nMart;900;300;20;10';
  const saidOf = (livesOfDues: boolean) =>
    read(list, null, 'isletme', livesOfDues).said.map((one) => one.slice(6));
  expect(saidOf(false)).toEqual(['emtia_satis 900', 'gider 300', 'gider 20', 'gider 10']);
  expect(saidOf(true)).toEqual(['emtia_satis 900', 'gelir 300', 'gelir 20', 'gider 10']);
});

test.each([
  ['Müşteri;Alışveriş;Ödeme;Kalan', 'emtia_satis'],
  ['Müşteri;Alınan;Ödenen;Kalan', 'emtia_satis'],
  ['Müşteri;Verilen Mal;Alınan Para;Kalan', 'emtia_satis'],
  ['Toptancı;Alınan;Ödenen;Kalan', 'emtia_alis'],
])('what customers took is sold, also where they owe it: %s', (headings, kind) => {
  const list = `Tarih;${headings}\n03.03.2025;Ak;2.400;;2.500\n20.03.2025;Ak;;1.000;1.500\n25.03.2025;Su;1.200;;1.200`;
  expect(read(list).said).toEqual([`03-03 ${kind} 2400`, `03-25 ${kind} 1200`]);
});

test.each([
  'Tarih;Müvekkil;Tutar;Ödeme',
  'Tarih;Müvekkil;Tutar;Ödeme Şekli',
  'Tarih;Açıklama;Gelir;Ödeme;Gider',
  'Tarih;Müvekkil;Tutar;Nasıl',
])('a fee on credit or by cheque is still owed: %s', (headings) => {
  const { entries } = read(
    `${headings}\n05.03.2025;Dava;100;Nakit\n06.03.2025;Dava;200;Vadeli\n07.03.2025;Dava;300;Çek\n08.03.2025;Dava;400;Havale`,
    'gelir',
    'serbest_meslek',
  );
  expect(entries.map(({ collected }) => collected)).toEqual([true, false, false, true]);
});

test('beside ways of payment a word that nobody knows is one, too, unless it speaks of later', () => {
  const { entries } = read(
    'Tarih;Hasta;Ücret;Ödeme\n05.03.2025;Ali;100;Nakit\n06.03.2025;Can;200;KK\n07.03.2025;Ece;300;Ziraat\n08.03.2025;Su;400;Haftaya\n09.03.2025;Ege;500;Nakit',
    'gelir',
    'serbest_meslek',
  );
  expect(entries.map(({ collected }) => collected)).toEqual([true, true, true, false, true]);
});

test('a word that tells nothing of a fee’s payment hides none of the others', () => {
  const list =
    'Tarih;Öğrenci;Ücret;Durum\n05.03.2025;Ali;900;Ödendi\n06.03.2025;Can;500;Gecikmiş\n07.03.2025;Ece;700;Senet';
  const { entries, warnings } = read(list, 'gelir', 'serbest_meslek');
  expect(entries.map(({ collected }) => collected)).toEqual([true, false, false]);
  expect(warnings).toEqual([expect.stringContaining('“Senet”')]);
});

test.each([
  ['Ödendi', 'Evet', 'Hayır'],
  ['Durum', '✓', '-'],
  ['Durum', 'Kapandı', 'Gecikmiş'],
  ['Durum', 'Ödenmiştir', 'Tahsilat bekliyor'],
  ['Tahsilat', 'Var', 'Yok'],
  ['Not', 'Tahsil edildi', 'Bekliyor'],
  ['Ödeme', 'Geldi', 'Gelmedi'],
  ['Para geldi mi?', 'Evet', 'Hayır'],
  // Its planned day has passed.
  ['Durum;Ödeme Tarihi', 'Ödendi;06.03.2025', 'Ödenmedi;06.04.2025'],
  ['Durum;Ödeme Tarihi', 'Ödendi;06.03.2025', 'Kısmi ödendi;06.03.2025'],
  ['Durum;Ödeme Tarihi', 'Tamamlandı;06.03.2025', 'Tamamlandı;'],
])('a fee is owed that the column "%s" doesn’t say was paid', (heading, paid, owed) => {
  const list = `Tarih;Öğrenci;Ücret;${heading}\n05.03.2025;Ali;900;${paid}\n06.03.2025;Can;500;${owed}`;
  expect(read(list, 'gelir', 'serbest_meslek').entries.map(({ collected }) => collected)).toEqual([
    true,
    false,
  ]);
});

test('headings that the next page repeats and a total leave a fee as paid as it was', () => {
  const paidOf = (list: string) =>
    read(list, 'gelir', 'serbest_meslek').entries.map(({ amountMinor, collected }) => [
      amountMinor,
      collected,
    ]);
  const head = 'Tarih;Hasta;Ücret;Durum';
  expect(paidOf(`${head}\n05.03.2025;Ali;900;Ödendi\n${head}\n06.03.2025;Can;500;Ödenmedi`)).toEqual([
    [900_00, true],
    [500_00, false],
  ]);
  const summed = 'Tarih;Hasta;Ücret;Ödenen;Kalan\n05.03.2025;Ali;900;600;300\nToplam;;900;600;';
  expect(paidOf(summed)).toEqual([
    [600_00, true],
    [300_00, false],
  ]);
});

test('a fee that was paid in several ways counts with what they come to', () => {
  const list = 'Tarih;Hasta;Ücret;Nakit;Kredi Kartı;Kalan Borç\n05.03.2025;Ali;2.000;500;1.000;500';
  const { entries } = read(list, 'gelir', 'serbest_meslek');
  expect(entries.map(({ amountMinor, collected }) => [amountMinor, collected])).toEqual([
    [1_500_00, true],
    [500_00, false],
  ]);
});

test.each([
  ['2025/02', '02-28'],
  ['2/2025', '02-28'],
  ['202502', '02-28'],
  ['ŞUBAT/2025', '02-28'],
  ['Şub.25', '02-28'],
  ['2025-02', '02-28'],
  ['01/2025-03/2025', '03-31'],
  ['Şubat 2024', null],
])('the month "%s" ends on %s, whatever its column is called', (month, day) => {
  for (const heading of ['Dönem', 'Tarih'])
    expect(read(`${heading};Matrah;KDV\n${month};100;20`, 'gelir').said).toEqual(
      day ? [`${day} gelir 100 %20=20`] : [],
    );
});

test('among days a month is the sum of those above it', () => {
  expect(read('Tarih;Açıklama;Tutar\n05.02.2025;Kira;100\nŞubat 2025;;100', 'gider').said).toHaveLength(1);
});

test.each([
  ['G/Ç', 'G', 'Ç'],
  ['İşlem', 'Tahsil', 'Tediye'],
  ['Hareket', 'Para girişi', 'Para çıkışı'],
  ['Tür', 'Gelen', 'Giden'],
  ['+/-', '+', '-'],
  ['Hesap', 'Satış geliri', 'Genel gider'],
])(
  'in a cash book with one column of amounts “%s” tells what came in and what went out',
  (heading, came, went) => {
    const list = `Tarih;Açıklama;${heading};Tutar\n05.03.2025;Satış;${came};100\n06.03.2025;Kira;${went};50`;
    const { entries, mapping } = read(list);
    expect(entries.map(({ kind }) => SALES_KINDS.includes(kind))).toEqual([true, false]);
    expect(validateBookImportMapping(mapping, null)).toEqual([]);
  },
);

test('“İşlem” tells sales from purchases also where all amounts hold their VAT', () => {
  const rows = '05.03.2025;Satış;Yemek;110;10\n06.03.2025;Alış;Et;55;5';
  expect(read(`Tarih;İşlem;Açıklama;Genel Toplam;KDV Tutarı\n${rows}`).said).toEqual([
    '03-05 emtia_satis 100 %10=10',
    '03-06 emtia_alis 50 %10=5',
  ]);
});

test('letters that don’t tell which rows were received are asked about', () => {
  const list = 'Tarih;Açıklama;B/A;Tutar\n05.03.2025;Satış;B;100\n06.03.2025;Kira;A;50';
  expect(read(list, 'gelir').doubts).toEqual([expect.stringContaining('“B/A” sütunu')]);
});

test.each([
  ['Fatura No;Alış/Satış', 'A', 'S', ['emtia_alis', 'emtia_satis']],
  ['Fatura No;Alış/Satış', 'S', 'S', ['emtia_satis', 'emtia_satis']],
  ['No;Yön', 'A', 'S', ['emtia_alis', 'emtia_satis']],
  ['No;Tür', 'A', 'A', []],
  ['Fatura No;Yön', 'G', 'Ç', ['emtia_alis', 'emtia_satis']],
  // Money that comes in is none that is spent.
  ['Fiş No;Yön', 'G', 'Ç', []],
  ['Fatura No;Gelir/Gider', 'G', 'G', []],
])('under "%s" the letters %s and %s are %s', (headings, first, second, kinds) => {
  const list = `Tarih;${headings};Tutar\n05.03.2025;1;${first};100\n06.03.2025;2;${second};50`;
  expect(read(list).entries.map(({ kind }) => kind)).toEqual(kinds);
});

test.each([
  ['a customer’s account', 'Cari hesap', 'Satış;1.000;;1.000', 'Havale;;300;700'],
  ['who pays', '', 'Satış;1.000;;1.000', 'Tahsilat;;300;700'],
  ['what is owed', '', 'Ödeme;300;;700', 'Fatura;;300;1.000'],
  ['a customer by its types', 'Ada Ltd', 'Satış Faturası;1.000;;1.000', 'Tahsilat;;300;700'],
])('the sheet of %s is none of cash', (_, title, first, second) => {
  const list = `${title}\nTarih;${title ? 'İşlem' : 'Açıklama'};Borç;Alacak;Bakiye\n05.03.2025;${first}\n06.03.2025;${second}`;
  expect(read(list).said).toEqual([]);
});

test.each([
  'Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;POS satış;;900;1.400\n06.03.2025;SGK PRİM TAHSİLATI;300;;1.100\n07.03.2025;GELEN FAST ALİ AK;;50;1.150',
  'T. BANKASI;Şube: 123 Moda\nİşlem Tarihi;Hesaba Giriş Tarihi;Açıklama;Borç;Alacak;Bakiye\n07.03.2025;07.03.2025;Ali Ak;;50;1.150\n06.03.2025;06.03.2025;SGK;-300;;1.100\n05.03.2025;05.03.2025;POS satış;;900;1.400',
  'Tarih;Dekont No;Açıklama;Borç;Alacak\n05.03.2025;1;POS satış;;900\n06.03.2025;2;SGK;300;\n07.03.2025;3;GELEN EFT;;50',
  'Tarih/Saat;Kanal/Şube;İşlem Tutarı;Bakiye;Ek Hesap Bakiyesi;İşlem Tipi;Açıklama\n05/03/2025-10:11:12;POS;900;1.400;0;Satış;Pos\n06/03/2025-10:11:12;Şube;-300;1.100;0;EFT;SGK\n07/03/2025-10:11:12;Mobil;50;1.150;0;FAST;Ali Ak',
  'HAREKET TARİH;İŞLEM;TUTAR;BAKİYE;B/A;AÇIKLAMA\n05.03.2025;POS;900;1.400;A;POS satış\n06.03.2025;EFT;300;1.100;B;SGK\n07.03.2025;FAST;50;1.150;A;GELEN FAST',
  '102.01.001 ZİRAAT TL\nTarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;POS satış;900;;1.400\n06.03.2025;SGK;;300;1.100\n07.03.2025;GELEN EFT;50;;1.150',
])('a bank’s statement tells by its balance what came in and what went out: %s', (list) => {
  const { said, mapping } = read(list);
  expect(said.toSorted()).toEqual(['03-05 gelir 900', '03-06 gider 300', '03-07 gelir 50']);
  expect(mapping).not.toHaveProperty('kind');
});

test.each([
  [
    'Tutar;Bakiye\n05.03.2025;GELEN FAST ECE;900;9900\n07.03.2025;EFT ÜCRETİ;-6;4000',
    ['gelir 900', 'gider 6'],
  ],
  [
    'Borç;Alacak;Bakiye\n05.03.2025;GELEN FAST ECE;;900;9900\n07.03.2025;EFT ÜCRETİ;6;;4000',
    ['gelir 900', 'gider 6'],
  ],
  ['Tutar\n05.03.2025;GELEN FAST ECE;900\n07.03.2025;MARKET;-6', ['gelir 900', 'gider 6']],
  ['Tutar;B/A\n05.03.2025;AYLA ÜN;900;A\n07.03.2025;KIRTASİYE ALIMI;6;B', ['gelir 900', 'gider 6']],
  ['Tutar;B/A\n05.03.2025;POS;900;A\n07.03.2025;Kira;6;B', ['gelir 900', 'gider 6']],
  ['Tutar;B/A\n05.03.2025;Satış;900;B\n07.03.2025;Elektrik;6;A', ['gelir 900', 'gider 6']],
  ['Tutar;B/A\n05.03.2025;Satış faturası;900;B\n07.03.2025;Tahsilat;400;A', []],
  ['Borç;Alacak;Bakiye\n05.03.2025;Mal satışı;900;;9900\n07.03.2025;GELEN EFT;;400;4000', []],
  ['Borç;Alacak\n05.03.2025;Fatura 12;900;\n07.03.2025;GELEN EFT;;400', []],
])(
  'a bank’s statement with rows taken out is told by its words, a customer’s account isn’t: %s',
  (list, told) => {
    expect(
      read(`Tarih;Açıklama;${list}`)
        .said.map((one) => one.slice(6))
        .toSorted(),
    ).toEqual(told);
  },
);

test.each([
  ['OFİS KİRASI ATLAS A.Ş.;;900;9900\n07.03.2025;SİNEM KURT KİRA;;300;10200', ['gelir 900', 'gelir 300']],
  ['SİNEM KURT KİRA;;900;9900', ['gelir 900']],
  ['POS GÜNSONU;;900;9900\n07.03.2025;YEMEK KUPONLARI A.Ş. ÖDEME;;300;10200', ['gelir 900', 'gelir 300']],
  ['ADA LTD FATURA 12;;900;9900\n07.03.2025;HAVALE KAYA TOPTAN;300;;9600', ['gelir 900', 'gider 300']],
  ['Fatura 12;;900;9900\n07.03.2025;Ödeme;300;;9600', []],
  ['Un;;900;900\n07.03.2025;GİDEN EFT;300;;600', []],
])('a plain statement is read whatever its rows say, a supplier’s account isn’t: %s', (rows, told) => {
  const { said } = read(`Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;${rows}`);
  expect(said.map((one) => one.slice(6))).toEqual(told);
});

test.each(['Ad;Maaş;SGK;Vergi', 'Usta;Maaş;SGK;Vergi'])(
  'the premiums beside “%s” prove whose wages they are, and the bank’s payments are known by them',
  (headings) => {
    const rows = 'Derya Ak;28.075,50;12.138,53;0;40.214,03\nSongül Er;30.543,25;13.487,25;651,75;44.682,25';
    const { entries } = read(`Mart 2025 personel\n${headings};Toplam\n${rows}`, 'gider');
    expect(entries.map(({ counterparty }) => counterparty)).toEqual(['Derya Ak', 'Songül Er']);
  },
);

test('a bank’s column names the duty that its text leaves out', () => {
  const list = `Tarih;İşlem;Açıklama;Tutar;Bakiye
05.03.2025;POS;Satış;900;9.900
06.03.2025;SGK;PRİM 2/2025;-300;9.600
07.03.2025;KDV;2/2025 1234567890;-400;9.200`;
  const { entries, skipped } = read(list);
  expect(entries.map(({ description }) => description)).toEqual(['Satış', 'SGK PRİM 2/2025']);
  expect(skipped.map(({ rowNo }) => rowNo)).toEqual([4]);
});

test('money on both sides of a list that was called a cost as a whole is asked about', () => {
  const list = 'Tarih;Açıklama;Tutar\n05.03.2025;Oya Su;300\n06.03.2025;Can Un;-700\n07.03.2025;Can Un;-350';
  expect(read(list, 'gider').doubts).toEqual([expect.stringContaining('(toplam 300,00 ₺): “Oya Su”')]);
  expect(read(list, 'gelir').doubts).toEqual([]);
});

test('a cash book that tells its VAT keeps it, though its balance runs like a bank’s', () => {
  const list = 'Tarih;Açıklama;Tutar;KDV;Bakiye\n05.03.2025;Satış;900;180;900\n06.03.2025;Kira;-100;0;800';
  expect(read(list, 'gelir').said).toContain('03-05 gelir 900 %20=180');
});

test.each([
  '320.01.001 KAYA TOPTAN\nTarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Un;;900;900\n06.03.2025;GİDEN EFT;400;;500',
  'Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Alış faturası;;900;900\n06.03.2025;GİDEN EFT;400;;500',
  'Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Mal satışı;900;;900\n06.03.2025;GELEN EFT;;400;500',
  'Tarih;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Satış faturası;900;;900\n06.03.2025;Havale ödemesi;;400;500',
])('what was paid of an account is no money of a bank’s: %s', (list) => {
  expect(read(list).said).toEqual([]);
});

test.each([
  ['Daire', true, ['11-03 gelir 1000', '12-05 gelir 1000']],
  ['Kiracı', false, ['11-03 gelir 1000', '12-05 gelir 1000']],
  ['Cari Unvan', false, []],
])(
  'what was paid of the debts under “%s” is no cost, though all balances run on',
  (whose, isBuilding, said) => {
    const list = `Tarih;${whose};Açıklama;Borç;Alacak;Bakiye
01.11.2025;Ali;Kasım tahakkuku;1.000;;1.000
03.11.2025;Ali;Kasım ödemesi;;1.000;0
01.12.2025;Can;Aralık tahakkuku;1.000;;1.000
05.12.2025;Can;Aralık ödemesi;;1.000;0`;
    expect(read(list, 'gelir', 'isletme', isBuilding).said).toEqual(said);
  },
);

test.each([
  'Alış;Satış;KDV;Tutar\n05.03.2025;100;;20;120\n06.03.2025;;250;50;300',
  'Alınan Mal;Satılan Mal;KDV;Brüt\n05.03.2025;100;;20;120\n06.03.2025;;250;50;300',
  'Alış;Satış;KDV;Toplam\n05.03.2025;100;;20;100\n06.03.2025;;250;50;250',
  'Alış;Satış;Matrah;KDV;Toplam\n05.03.2025;120;;100;20;120\n06.03.2025;;300;250;50;300',
])('what each invoice came to is no amount beside what was sold and what was bought: %s', (list) => {
  expect(read(`Tarih;${list}`, 'emtia_satis').said).toEqual([
    '03-05 emtia_alis 100 %20=20',
    '03-06 emtia_satis 250 %20=50',
  ]);
});

test.each([
  ['Ücret;1. Taksit;2. Taksit;Kalan', '3.000;1.000;1.000;1.000', '500;500;;0'],
  ['Toplam Ücret;Peşinat;Taksit;Bakiye', '3.000;1.000;1.000;1.000', '500;500;;0'],
  ['Kurs Ücreti;1. Taksit;2. Taksit', '3.000;1.000;1.000', '500;500;'],
])('instalments of a fee are no further fees: %s', (headings, first, second) => {
  const list = `Tarih;Hasta;${headings}\n05.03.2025;Ali;${first}\n06.03.2025;Ece;${second}`;
  const { entries } = read(list, 'gelir', 'serbest_meslek');
  expect(entries.map(({ amountMinor, collected }) => [amountMinor / 100, collected])).toEqual([
    [2000, true],
    [1000, false],
    [500, true],
  ]);
});

test('whether dues beside the rents of flats were received is asked, but not whether those of a building were', () => {
  const rents = 'Ay;Daire 3;Daire 5;Aidat\nOcak;15.000;14.000;1.200\nŞubat;15.000;14.000;1.200';
  expect(read(rents, 'gelir').doubts).toEqual([expect.stringContaining('Daire 3, Daire 5, Aidat')]);
  const dues = 'Ay;Daire 1;Daire 2;Toplam Aidat;Elektrik\nOcak;900;800;1.700;500\nŞubat;900;;900;600';
  expect(read(dues, 'gelir', 'isletme', true).doubts).toEqual([]);
});

test('flats that are called by their place are read like numbered ones, and what a shop’s power costs isn’t', () => {
  const rents = read('Ay;Moda Daire;Kadıköy Dükkân\nOcak;15.000;14.000', 'gelir');
  expect(rents.said).toEqual(['01-31 gelir 15000', '01-31 gelir 14000']);
  expect(rents.doubts).toEqual([expect.stringContaining('Moda Daire, Kadıköy Dükkân')]);
  const shop = read('Ay;Satış;Kira Dükkân;Elektrik Dükkân\nOcak;90.000;14.000;2.000');
  expect(shop.said).toEqual(['01-31 emtia_satis 90000', '01-31 gider 14000', '01-31 gider 2000']);
});

test('“KDV %10” of a till that tells nothing else is what was sold at that rate', () => {
  const list = 'Z No;Tarih;KDV %1;KDV %10;Toplam\n1;05.03.2025;1.010;1.100;2.110';
  expect(read(list, 'emtia_satis').said).toEqual([
    '03-05 emtia_satis 1000 %1=10',
    '03-05 emtia_satis 1000 %10=100',
  ]);
});

test('a rent counts as “KDV Hariç” tells it, though “KDV Dahil” has what its tax left', () => {
  const list =
    'Tarih;Açıklama;KDV Hariç;KDV;KDV Dahil\n05.03.2025;Ofis kirası;25.000;0;20.000\n06.03.2025;Kırtasiye;1.000;200;1.200';
  expect(read(list, 'gider').said).toEqual(['03-05 gider 25000', '03-06 gider 1000 %20=200']);
});

test.each([
  [
    'a clinic’s appointments',
    'Tarih/Saat;Hasta Adı;Hizmet;Fiyat;İskonto;Ödenen;Durum\n05.03.2025 10:00;Ali;Dolgu;1.000;100;900;Geldi\n06.03.2025 11:00;Ece;Kanal;2.000;;500;Geldi',
    'serbest_meslek',
    ['gelir 1000 true', 'gelir -100 true', 'gelir 500 true', 'gelir 1500 false'],
  ],
  [
    'the fee that nobody has paid for a month',
    'Mükellef;Dönem;Defter Tutma Ücreti;KDV;Stopaj;Net Tahsilat;Tahsilat Tarihi\nAli Ltd;Ocak 2025;1.000;200;200;1.000;05.02.2025\nEce Ltd;Ocak 2025;500;100;100;500;',
    'serbest_meslek',
    ['gelir 1000 true', 'gelir 500 false'],
  ],
  [
    'money by the way in which it moved',
    'Tarih;İşlem Türü;Açıklama;Tutar\n05.03.2025;Havale;Hasılat;900\n06.03.2025;FAST;Kira;-300',
    'isletme',
    ['gelir 900 true', 'gider 300 true'],
  ],
  [
    'money that came and went by bank',
    'Tarih;İşlem Türü;Açıklama;Tutar\n05.03.2025;Gelen Havale;Hasılat;900\n06.03.2025;Giden FAST;Kira;300',
    'isletme',
    ['gelir 900 true', 'gider 300 true'],
  ],
] as const)('%s: each row counts as its columns tell', (_, list, bookType, expected) => {
  const { entries, doubts } = read(list, 'gelir', bookType);
  const told = entries.map(({ kind, amountMinor, collected }) => `${kind} ${amountMinor / 100} ${collected}`);
  expect(told).toEqual(expected);
  expect(doubts).toEqual([]);
});

test('what flats pay for their heating is read without the meters beside it', () => {
  const list =
    'Daire;Sayaç İlk;Sayaç Son;Tüketim;Birim Fiyat;Isınma Bedeli;Ortak Gider;Toplam;Ödeme Tarihi\n1;1.000;1.120;120;10,50;1.260;300;1.560;05.01.2025\n2;2.000;2.100;100;10,50;1.050;300;1.350;06.01.2025';
  const { said, doubts } = read(list, null, 'isletme', true);
  expect(said).toEqual(['01-05 gelir 1260', '01-05 gelir 300', '01-06 gelir 1050', '01-06 gelir 300']);
  expect(doubts).toEqual([]);
});

test.each(['Giriş Aidatı', 'Giriş Ödentisi'])(
  'an association’s “%s” counts, though the second receipt’s number makes the year’s dues of it',
  (heading) => {
    const list = `Tarih;Makbuz No;Ad Soyad;Ödenti;Bağış;${heading};Toplam\n05.03.2025;1;Ali;200;900;0;1.100\n06.03.2025;2;Ece;200;800;100;1.100`;
    const { entries, doubts } = read(list, null, 'isletme', true);
    expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(2_200_00);
    expect(doubts).toEqual([]);
  },
);

test.each([
  'Aidat Tahakkuk;Aidat Tahsilat',
  'Tahakkuk Eden Aidat;Tahsil Edilen Aidat',
  'Aidat Tahakkuku;Aidat Tahsilatı',
])('of a building’s dues by months those that came count: %s', (headings) => {
  const list = `Ay;${headings};Gider;Kasa\nOcak;12.000;11.000;9.000;2.000\nŞubat;12.000;12.500;10.000;4.500`;
  const { said, doubts } = read(list, 'gelir', 'isletme', true);
  expect(said).toEqual(['01-31 gelir 11000', '01-31 gider 9000', '02-28 gelir 12500', '02-28 gider 10000']);
  expect(doubts).toEqual([]);
});

test('a till pays others than those who pay it', () => {
  const list =
    'Tarih;Cari;Açıklama;Borç;Alacak;Bakiye\n05.03.2025;Muhtelif;Satış;900;;900\n06.03.2025;Ali Ak;Kira;;900;0';
  expect(read(list).said).toEqual(['03-05 gelir 900', '03-06 gider 900']);
});

test.each([
  ['Ödendi', 'Evet', 'Hayır'],
  ['Durum', 'Ödendi', 'Bekliyor'],
  ['Ödendi mi', '1', '0'],
  ['Ödendi', '05.03.2025', ''],
])('under “%s” a fee is owed also beside the way in which it would be paid', (heading, paid, owed) => {
  const list = `Tarih;Hasta;Ücret;Ödeme Şekli;${heading}\n05.03.2025;Ali;900;Nakit;${paid}\n06.03.2025;Ece;700;Havale;${owed}`;
  expect(read(list, 'gelir', 'serbest_meslek').entries.map(({ collected }) => collected)).toEqual([
    true,
    false,
  ]);
});

test.each([
  ['Babamdan borç aldım', 'Giriş', true],
  ['ATM’den çekilen', 'Giriş', true],
  ['Vergi borcu', 'Çıkış', true],
  ['Kredi taksiti', 'Çıkış', true],
  ['Ev kirası', 'Çıkış', true],
  ['Kredi kartı satışı', 'Giriş', false],
  ['Taksitli satış', 'Giriş', false],
  ['Ev temizliği', 'Giriş', false],
  ['Elektrik borcu', 'Çıkış', false],
  ['Emlak vergisi', 'Çıkış', false],
  ['Ali’ye verilen', 'Çıkış', true],
  ['Dayımdan', 'Giriş', true],
  ['Ak Ticaret Ltd’ye', 'Çıkış', false],
  ['Araç bakımına', 'Çıkış', false],
])('whether "%s" under "%s" was earned or spent at all is asked: %s', (described, side, isAsked) => {
  const amounts = side === 'Giriş' ? '900;' : ';900';
  const { said, doubts } = read(`Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;${described};${amounts}`);
  expect([said.length, doubts.length]).toEqual([1, isAsked ? 1 : 0]);
});

test.each(['KDV Tevkifat', 'Kesilen KDV', 'KDV Kesintisi', 'Tevkifat (7/10)', '7/10 Tevkifat'])(
  'VAT that was withheld is read under "%s"',
  (heading) => {
    const list = `Tarih;Makbuz No;Müşteri;Brüt;GV Stopaj;KDV;${heading}\n05.03.2025;1;Ak;1.000;200;200;140`;
    expect(read(list, 'gelir', 'serbest_meslek').entries[0]).toMatchObject({ vatWithheldMinor: 140_00 });
  },
);

test.each(['%20 Stopaj', 'G.V. Stopajı', 'GV Tevkifatı', 'Tevkif Edilen Gelir Vergisi'])(
  'income tax that was withheld is read under "%s"',
  (heading) => {
    const list = `Tarih;Fatura No;Müşteri;Matrah;KDV;${heading}\n05.03.2025;1;Ak;1.000;200;170`;
    expect(read(list, 'gelir').entries[0]).toMatchObject({ withholdingMinor: 170_00, vatWithheldMinor: 0 });
  },
);

test.each(['K.D.V.', 'KDV Bedeli', 'Katma Değer Vergisi'])('VAT is read under "%s"', (heading) => {
  const list = `Tarih;Fatura No;Müşteri;Matrah;${heading}\n05.03.2025;1;Ak;1.000;200`;
  expect(read(list, 'gelir').said).toEqual(['03-05 gelir 1000 %20=200']);
});

test.each([
  [
    'Ay;Daire 1;Daire 2;Daire 3;Dükkan (Brüt);Stopaj;Aidat Gideri\nMart;12.000;15.000;18.000;30.000;6.000;500',
    [
      'Daire 1 12000 0',
      'Daire 2 15000 0',
      'Daire 3 18000 0',
      'Dükkan (Brüt) 30000 6000',
      'Aidat Gideri 500 0',
    ],
  ],
  ['Ay;Daire 1;Dükkan;Toplam\nMart;12.000;24.000;36.000', ['Daire 1 12000 0', 'Dükkan 24000 0']],
  [
    'Ay;Dükkan 1;Dükkan 2;Stopaj Toplam\nMart;14.000;10.000;6.000',
    ['Dükkan 1 17500 3500', 'Dükkan 2 12500 2500'],
  ],
  [
    'Ay;Dükkan 1;Stopaj 1;Dükkan 2;Stopaj 2\nMart;24.000;6.000;16.000;4.000',
    ['Dükkan 1 30000 6000', 'Dükkan 2 20000 4000'],
  ],
  [
    'Tarih;Kiracı;Açıklama;Brüt Kira;Stopaj;Gider\n05.03.2025;Ak;Dükkan;30.000;6.000;900',
    ['Dükkan 30000 6000', 'Dükkan 900 0'],
  ],
  ['Tarih;Kiracı;Kira;Stopaj;Masraf\n05.03.2025;Ak;30.000;6.000;900', ['Ak · Kira 30000 6000', 'Ak 900 0']],
])('a landlord’s rents, the tax withheld from them and his costs are told apart: %s', (list, expected) => {
  const { entries } = read(list);
  const said = entries.map(
    ({ description, amountMinor, withholdingMinor }) =>
      `${description} ${amountMinor / 100} ${withholdingMinor / 100}`,
  );
  expect(said).toEqual(expected);
});

test.each([
  [
    'in their headings',
    'Gider Tarihi;Gider Belge No;Gider Açıklaması;Gider Tutarı;Gelir Tarihi;Gelir Belge No;Gelir Açıklaması;Gelir Tutarı',
  ],
  ['above them', 'GİDERLER;;;;GELİRLER\nTarih;Belge No;Açıklama;Tutar;Tarih;Belge No;Açıklama;Tutar'],
])('receipts beside expenses keep their own days, numbers and texts, with the sides %s', (_, headings) => {
  const { entries, mapping } = read(
    `${headings}\n05.03.2025;7;Kira;60;28.02.2025;11;Aidat;100\n;;;;02.03.2025;12;Bağış;50`,
  );
  expect(validateBookImportMapping(mapping, null)).toEqual([]);
  const said = entries.map((entry) =>
    [entry.entryDate, entry.documentNo, entry.kind, entry.description, entry.amountMinor / 100].join(' '),
  );
  expect(said.sort()).toEqual([
    '2025-02-28 11 gelir Aidat 100',
    '2025-03-02 12 gelir Bağış 50',
    '2025-03-05 7 gider Kira 60',
  ]);
});

test.each([
  'GELİRLER;;;;GİDERLER\nTarih;Müşteri;Tutar;;Tarih;Firma;Tutar\n05.03.2025;Ak;500;;06.03.2025;Boyacı;70\n07.03.2025;Er;400;;;;',
  'MASRAFLAR;;;İŞLER\nTarih;Ne;Tutar;Tarih;Ücret\n06.03.2025;Boya;70;05.03.2025;500\n;;;07.03.2025;400',
  'MART 2025\nGİREN;;;ÇIKAN\nGün;İş;Tutar;Gün;Masraf;Tutar\n5;Tamir;500;6;Boya;70\n7;Tamir;400;;;\nTOPLAM;;900;TOPLAM;;70',
  'Tarih;Müşteri;Ücret;;Tarih;Gider;Tutar\n05.03.2025;Ak;500;;06.03.2025;Boya;70\n07.03.2025;Er;400;;;;',
])('costs beside what was received count on their own days, whatever both are headed: %s', (list) => {
  const { said, doubts } = read(list, 'gelir');
  expect(said.sort()).toEqual(['03-05 gelir 500', '03-06 gider 70', '03-07 gelir 400']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Müşteri;Ücret', 'gelir'],
  ['Toptancı;Tutar', 'gider'],
] as const)('a payment with its own day beside %s is no second table of costs', (headings, kind) => {
  const list = `Tarih;${headings};Tarih;Ödenen\n05.03.2025;Ak;500;09.03.2025;500\n07.03.2025;Er;400;10.03.2025;150`;
  expect(read(list, kind).said).toEqual([`03-05 ${kind} 500`, `03-07 ${kind} 400`]);
});

test('two months beside each other are read as one list', () => {
  const { said } = read('EKİM;;KASIM\nGün;Satış;Gün;Satış\n1;500;1;70\n2;400;2;80', 'gelir');
  expect(said).toEqual(['10-01 gelir 500', '10-02 gelir 400', '11-01 gelir 70', '11-02 gelir 80']);
});

test('a list with titles over its receipts and its costs isn’t asked for the kind of all rows', () => {
  const { mapping, said } = read(
    'GELİRLER\nTarih;Açıklama;Tutar\n05.03.2025;Satış;500\nGİDERLER\nTarih;Açıklama;Tutar\n06.03.2025;Kira;200',
  );
  expect(validateBookImportMapping(mapping, null)).toEqual([]);
  expect(said).toEqual(['03-05 gelir 500', '03-06 gider 200']);
});

test('a computer among the costs is named as what may be an asset', () => {
  const { warnings } = read('Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;Bilgisayar alındı;;90.000');
  expect(warnings).toEqual([expect.stringContaining('demirbaş')]);
});

test.each([
  ['a lottery’s tickets', 'Tarih;Piyango Satışı\n05.03.2025;9.000'],
  ['a lottery’s tickets among sales', 'Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;Milli piyango satışı;900;'],
  ['a farmer’s goods', 'Tarih;Satış Tutarı;Komisyon %8;Müstahsile Ödenen\n05.03.2025;1.000;80;920'],
  ['one farmer’s goods', 'Tarih;Müstahsil;Satış Tutarı;Komisyon;Net Ödenen\n05.03.2025;Ali;1.000;80;920'],
])('whether %s were sold for others is asked', (_, list) => {
  expect(read(list).doubts).toEqual([expect.stringContaining('yalnız komisyon')]);
});

test.each([
  'Tarih;Müstahsil;Satış Tutarı;Komisyon;Net Ödenen\n05.03.2025;Ali;10.000;800;9.200\n06.03.2025;Ece;5.000;400;4.600',
  'Tarih;Müstahsil;Tutar;Komisyon;Hamaliye;Müstahsile Ödenen\n05.03.2025;Ali;10.000;800;100;9.100\n06.03.2025;Ece;5.000;400;50;4.550',
  'Ay;Çiftçi;Satış;Kesilen Komisyon;Çiftçiye Ödenen\nMart;Ali;10.000;800;9.200\nNisan;Ece;5.000;400;4.600',
])('who pays farmers what his commission leaves earns that alone: %s', (list) => {
  const { said, doubts } = read(list);
  expect([said.map((one) => one.slice(6)), doubts]).toEqual([['gelir 800', 'gelir 400'], []]);
});

test.each([
  [
    'Açıklama;Yatan;Çekilen\n05.03.2025;Günlük satış;5.000;\n06.03.2025;Büro kirası;;3.000',
    ['gelir 5000', 'gider 3000'],
  ],
  ['İşlem Tutarı;Kesinti;Yatan Tutar\n05.03.2025;5.000;100;4.900', ['gelir 5000', 'gider 100']],
  ['Usta;Müşteri;Ücret;Avans;Kalan\n05.03.2025;Ali;Ece;5.000;2.000;3.000', ['gelir 5000']],
  [
    'Personel;Net Ücret;Avans;Ödenen\n05.03.2025;Ali;22.000;2.000;20.000\n05.03.2025;Ece;23.000;;23.000',
    ['gider 22000', 'gider 23000'],
  ],
  ['Usta;Yevmiye;Avans;Ödenen\n05.03.2025;Ali;1.250;200;1.050', ['gider 1250']],
  // Whoever works by the day himself earns what he got.
  ['Ev sahibi;Yevmiye;Yol parası;Aldım\n05.03.2025;Ayşe;1.500;100;1.600', ['gelir 1600']],
  [
    'Kime;Yevmiye;Yol;Aldığım\n05.03.2025;Ece;1.500;100;1.600\n06.03.2025;Nur;1.500;100;1.600\n07.03.2025;Can;1.500;100;',
    ['gelir 1600', 'gelir 1600'],
  ],
  ['İşçi Adı;Haftalık Ücret;Verilen Avans;Ele Geçen\n05.03.2025;Ali;5.000;200;4.800', ['gider 5000']],
])('what an account, a terminal or a payroll calls its amounts is read: %s', (list, counted) => {
  const { said, doubts } = read(`Tarih;${list}`);
  expect(said.map((one) => one.slice(6))).toEqual(counted);
  expect(doubts).toEqual([]);
});

test('what the words of a cash book leave open is named with its sum', () => {
  const { doubts, unclear } = read(
    'Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;Motor satışı;900;\n06.03.2025;Çay şeker;;40\n07.03.2025;Nişan hediyesi;;300\n08.03.2025;Kasa noksanı;;50\n09.03.2025;Büro kirası;;60\n09.03.2025;Damga vergisi;;70\n09.03.2025;Bağ-Kur;;80\n09.03.2025;SGK işveren primi;;80\n10.03.2025;Eczane kirası;;60\n10.03.2025;Diş Hekimleri Odası aidatı;;90\n10.03.2025;Taksi durağı aidatı;;90\n10.03.2025;Oda ve hat aidatı;;90\n10.03.2025;Büfe kirası;;60\n10.03.2025;Çay ocağı kirası;;60\n10.03.2025;Kuaför salonu kirası;;60\n10.03.2025;Tüp gaz;;60\n10.03.2025;Kamyonet trafik sigortası;;50\n10.03.2025;Yolcu taşıma hasılatı;700;\n11.03.2025;Et ve tavuk;;30',
  );
  expect(doubts).toEqual([]);
  expect(unclear).toEqual([
    expect.stringContaining('1 kayıt gelir sayıldı: “Motor satışı” 900,00 ₺.'),
    expect.stringContaining('2 kayıt gider sayıldı: “Nişan hediyesi” 300,00 ₺, “Kasa noksanı” 50,00 ₺.'),
  ]);
});

test('whom it was paid to tells what it was for, and rent that it was earned; what was given or spent at home is asked about', () => {
  const askedOf = (list: string) => {
    const { doubts, unclear } = read(`Tarih;Kayıt Türü;Unvan;Açıklama;Tutar${list}`);
    return [...doubts, ...unclear].flatMap((text) => text.match(/(?<=“)[^”]+/g) ?? []);
  };
  const plain =
    '\n05.03.2025;Gelir;Güven Sigorta;Hasar ödemesi;900\n06.03.2025;Gider;Fırıncılar Odası;Yıllık aidat;90\n07.03.2025;Gider;Ece Tan;Bayram ikramiyesi;80\n08.03.2025;Gider;Vergi Dairesi;Ücret stopajı (muhtasar);70\n09.03.2025;Gider;Belediye;Tabela vergisi;60';
  expect(askedOf(plain)).toEqual([]);
  const doubtful =
    '\n10.03.2025;Gider;Can Er;Elden;50\n11.03.2025;Gider;Can Er;Düğün salonu kirası;40\n12.03.2025;Gider;Vergi Dairesi;Gelir vergisi;30\n13.03.2025;Gider;Özel Hastane;Ameliyat;20\n14.03.2025;Gider;Can Er;Tekne kirası;10';
  expect(askedOf(plain + doubtful)).toEqual(['Düğün salonu kirası', 'Gelir vergisi', 'Elden', 'Ameliyat']);
  const ofLandlord =
    '\n05.03.2025;Gelir;;Ev kirası;900\n06.03.2025;Gider;;Emlak vergisi;90\n07.03.2025;Gider;;Site aidatı;80';
  expect(askedOf(ofLandlord)).toEqual([]);
  expect(askedOf('\n05.03.2025;Gelir;Ak İnşaat;İskele;900\n06.03.2025;Gelir;Can Yapı;;800')).toEqual([]);
});

test('a wage or a rent that is called after its month is no total of the equal amount above it', () => {
  const { entries } = read(
    'Tarih;Tür;Unvan;Açıklama;Tutar\n05.03.2025;Gelir;Ali Can;Daire kirası;900\n06.03.2025;Gelir;Veli Tok;Mart ayı;900\n07.03.2025;Gider;;Dükkan kirası;700\n08.03.2025;Gider;;Garson aylık;700',
  );
  expect(entries).toHaveLength(4);
});

test('what went to an owner for nothing that is told is asked about, but not what he paid for his business', () => {
  const { unclear } = read(
    'Tarih;Kayıt Türü;Unvan;Açıklama;Tutar\n05.03.2025;Gider;Can Er;Mart payı;900\n05.03.2025;Gider;Can Er;Haftalık;90\n06.03.2025;Gider;CAN ER;Haftalık nakliye;80\n06.03.2025;Gider;Ali Ak;Haftalık;75\n07.03.2025;Gider;Ada Çay Evi;Bayram ikramiyesi;70\n08.03.2025;Gider;Ece Er;Bayram ikramiyesi;60\n09.03.2025;Gelir;Can Er;Kasaya koyduğu para;500',
    null,
    'isletme',
    false,
    PERIOD,
    'Ada Çay Evi - Can Er ve Oya Tan Ortaklığı',
  );
  expect(unclear.flatMap((text) => text.match(/(?<=“)[^”]+/g) ?? [])).toEqual([
    'Kasaya koyduğu para',
    'Mart payı',
    'Haftalık',
  ]);
  const withSeller =
    'Tarih;Kayıt Türü;Satıcı;Açıklama;Tutar\n05.03.2025;Gider;Ada Ltd;Havlu;900\n06.03.2025;Gelir;Can Er;Günlük;80\n06.03.2025;Gelir;Can Er;Sakal;70\n07.03.2025;Gelir;Can Er;Boya;60';
  const withInvoice =
    'Tarih;Kayıt Türü;Unvan;Açıklama;Tutar;KDV\n05.03.2025;Gider;Ada Ltd;Havlu;900;180\n06.03.2025;Gider;Can Er;Mart payı;80;';
  const ofHairdresser = (list: string) => read(list, null, 'isletme', false, PERIOD, 'Can Er Kuaför').unclear;
  expect(ofHairdresser(withSeller)).toEqual([]);
  expect(ofHairdresser(withInvoice)).toEqual([expect.stringContaining('“Mart payı”')]);
});

test.each([
  [
    'a month’s profit',
    'Gelir;Gider\n05.03.2025;Satış;500;\n06.03.2025;Kira;;200\n31.03.2025;Net;300;',
    '“Net” 300,00',
  ],
  [
    'what paid for a card’s purchases',
    'Tutar\n05.03.2025;OPET;1.250\n06.03.2025;Otomatik tahsilat;-5.000',
    '“Otomatik tahsilat” −5.000,00',
  ],
])('%s among other rows is named', (_, list, named) => {
  expect(read(`Tarih;Açıklama;${list}`, 'gider').unclear).toEqual([expect.stringContaining(named)]);
});

test.each([
  ['Açıklama;Tutar;Bakiye\n03.03.2025;MERT AY;50.000;90.000\n04.03.2025;OYA AK;2.200;92.200', 'gelir', 2],
  ['Açıklama;Tutar;Bakiye\n03.03.2025;MERT AY;50.000;90.000', 'gelir', 1],
  ['Açıklama;Tutar;Dekont No\n03.03.2025;MERT AY;50.000;D1\n04.03.2025;OYA AK;2.200;D7', 'gelir', 2],
  ['Açıklama;Gelir;Gider\n03.03.2025;Mert Ay;50.000;\n04.03.2025;Oya Ak;2.200;', null, 2],
  ['Açıklama;Tutar;Bakiye\n03.03.2025;MERT AY;-5.000;90.000\n04.03.2025;OYA AK;-200;89.800', 'emtia_alis', 2],
  [
    'Danışan;Ücret;Ödenen;Kalan\n03.03.2025;Mert Ay;2.000;2.000;0\n04.03.2025;Oya Ak;2.200;0;2.200',
    'gelir',
    0,
  ],
] as const)('an account of money is asked about though it moved one way only: %s', (list, kind, asked) => {
  const { unclear } = read(`Tarih;${list}`, kind);
  expect(unclear).toEqual(asked ? [expect.stringContaining(`söylemeyen ${asked} kayıt`)] : []);
});

test.each([
  ['Giren (KDV %1 dahil);Çıkan (KDV %1 dahil)', 101, 202, [100, 1, 200, 2]],
  ['Gelen (%10 KDV dahil);Giden (%1 KDV dahil)', 110, 202, [100, 10, 200, 2]],
  ['Alınan Para KDV hariç %20;Verilen Para KDV hariç %20', 100, 200, [100, 20, 200, 40]],
  ['Alınan Para;Verilen Para', 100, 200, [100, 0, 200, 0]],
] as const)(
  'a cash book’s two headings are its sides, also with the VAT’s rate in them: %s',
  (sides, came, went, sums) => {
    const { entries } = read(`Tarih;Açıklama;${sides}\n02.03.2025;Satış;${came};\n02.03.2025;Mal;;${went}`);
    expect(entries.map(({ kind }) => kind)).toEqual(['gelir', 'gider']);
    expect(entries.flatMap(({ amountMinor, vatMinor }) => [amountMinor / 100, vatMinor / 100])).toEqual(sums);
  },
);

test.each([
  [
    'Gelir;Gider;KDV Oranı\n02.03.2025;Tıraş (KDV dahil);120;;20\n03.03.2025;Jilet KDV’li;;240;20',
    [100, 200],
  ],
  ['Gelir;Gider;KDV Oranı\n02.03.2025;Tıraş (KDV dahil);120;;20', [100]],
  ['Gelir;Gider;KDV Oranı\n02.03.2025;Tıraş (KDV dahil);120;;20\n03.03.2025;Jilet;;240;20', [100, 240]],
  // Without a cost it is read as it is beside one.
  ['Gelir;Gider;KDV Oranı\n02.03.2025;Tıraş;120;;20', [120]],
])('what the rows say of the VAT in their amounts holds: %s', (list, amounts) => {
  const ofBarber = { ...PERIOD, naceCode: '96.21.01' };
  const { entries } = read(`Tarih;Açıklama;${list}`, null, 'isletme', false, ofBarber);
  expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(amounts);
});

test.each([
  ['47.64', 'Tamir;Satış', ['300;1200', '450;', '250;900'], 3100, 0],
  ['96.21', 'Saç;Boya;Masraf', ['900;500;100', '1200;;', '700;1500;250'], 4800, 350],
  ['45.20', 'Yıkama;Cila;Masraf', ['400;;50', '600;300;', '500;;'], 1800, 50],
  ['49.41', 'Nakliye;Mazot', ['9000;2500', '8000;', '8500;2700'], 25_500, 5200],
  // Goods that elsewhere are costs, beside the only column of these.
  ['47.21', 'Meyve;Sebze;Yumurta;Gider', ['600;1140;740;240', ';1220;730;', '2550;500;230;1020'], 7710, 1260],
  ['47.11', 'Elektrik;Su;Yemek;Gider', ['600;140;740;240', ';;730;', ';;230;1020'], 0, 3700],
  // What a café buys each day, a carpenter's rent, and one bill for a phone are costs.
  ['56.10', 'Satış;Ekmek;Elektrik', ['4000;150;', '5000;160;900', '4500;140;'], 13_500, 1350],
  ['31.01', 'Satış;Kira;Malzeme', [';15000;', '9000;;450', '8000;;'], 17_000, 15_450],
  ['47.42', 'Satış;Telefon', ['4000;', '5000;600', '4500;'], 13_500, 600],
  // Without a trade what brings more than the sales each day was sold as well.
  [
    null,
    'Yolculuk Ücreti;Platform Komisyonu;Teslimat geliri;Ödenecek',
    ['6257,11;938,57;15,99;5334,53', '4336,76;650,51;87,98;3774,23', '1251,52;187,73;58,51;1122,30'],
    12_007.87,
    1776.81,
  ],
  [null, 'Satış;Tamir', ['100;400', ';500', '150;450'], 1600, 0],
] as const)(
  'what a trade does for others is income, whatever it costs elsewhere: %s %s',
  (naceCode, headings, days, earned, spent) => {
    const list = `Tarih;${headings}\n${days.map((row, at) => `0${at + 3}.03.2025;${row}`).join('\n')}`;
    const { entries } = read(list, null, 'isletme', false, { ...PERIOD, ...(naceCode && { naceCode }) });
    expect(sidesOf(entries)).toEqual([earned, spent]);
  },
);

test.each([
  ['49.32.01', 'Plaka kirası;Diğer gelir;Gider', [2100, 300]],
  ['49.32.01', 'Hasılat;Plaka kirası;Gider', [2000, 400]],
  ['68.20.02', 'Atölye kirası;Diğer gelir;Gider', [2100, 300]],
  ['77.32.01', 'Ekipman kirası;Diğer gelir;Gider', [2100, 300]],
  ['', 'Dükkan kirası;Diğer gelir;Gider', [2100, 300]],
  ['77.32.01', 'Gelir;Ofis kirası;Gider', [2000, 400]],
])('whose living is rent (%s) earns it once a month: %s', (naceCode, headings, sides) => {
  const list = `Tarih;${headings}\n05.03.2025;1000;100;200\n05.04.2025;1000;;100`;
  const { entries } = read(list, null, 'isletme', false, { ...PERIOD, ...(naceCode && { naceCode }) });
  expect(sidesOf(entries)).toEqual(sides);
});

test.each([
  [
    'Sipariş No;Ürün Tutarı;Komisyon;Kargo;Satıcı Payı',
    ['1;402,5;60,38;60;282,12', '2;557,5;83,63;45,5;428,37', '3;300;45;45,5;209,5'],
    1260,
    340.01,
  ],
  [
    'Sipariş No;Sipariş Tutarı;Uygulama;Restoran',
    ['1;402,5;120,38;282,12', '2;557,5;129,13;428,37', '3;300;90,5;209,5'],
    1260,
    340.01,
  ],
  [
    'Sipariş No;Satış Tutarı;Satıcıya Aktarılan',
    ['1;402,5;282,12', '2;557,5;428,37', '3;300;209,5'],
    1260,
    0,
  ],
  ['Çekim;Banka;Hesap', ['402,5;8,05;394,45', '557,5;11,15;546,35', '310;6,2;303,8'], 1270, 25.4],
  [
    'Satış Tutarı;Masraf;KDV;Aktarılan',
    ['1.000;25;5;970', '2.000;360;72;1.568', '800;16;3,2;780,8'],
    3800,
    401,
  ],
  [
    'Satış;Komisyon;Komisyon KDV;Kurye;Kurye KDV;Net Ödeme',
    ['10.000;1.200;240;500;100;7.960', '12.000;1.440;288;600;120;9.552', '9.000;1.080;216;470;94;7.140'],
    31_000,
    5290,
  ],
  // A customer's deposit is no charge.
  [
    'Sipariş No;Sipariş Tutarı;Verdiği;Teslimde',
    ['1;4.000;1.000;3.000', '2;5.500;1.500;4.000', '3;3.000;500;2.500'],
    12_500,
    0,
  ],
] as const)(
  'what a platform has kept of each sale is told by its figures: %s',
  (headings, rows, earned, spent) => {
    const list = `Tarih;${headings}\n${rows.map((row, at) => `0${at + 3}.03.2025;${row}`).join('\n')}`;
    const { entries } = read(list, 'emtia_satis');
    expect(sidesOf(entries)).toEqual([earned, spent]);
    // Of its charges the VAT is deducted.
    expect(entries.filter(({ kind, vatMinor }) => SALES_KINDS.includes(kind) && vatMinor)).toEqual([]);
  },
);

test.each([
  ['78.10', 'Aile;Bakıcı maaşı;Ajans komisyonu;KDV;Toplam fatura', 'Ak;30.000;15.000;3.000;18.000', 15_000],
  [
    '68.31',
    'Taşınmaz;Satış bedeli;Komisyon;KDV;Fatura toplamı',
    'Daire;3.000.000;60.000;12.000;72.000',
    60_000,
  ],
  ['45.11', 'Araç;Satış fiyatı;Komisyonumuz', 'Egea;900.000;18.000', 18_000],
])(
  'who lives by commissions has earned them, and not what they are reckoned on: %s %s',
  (naceCode, headings, row, earned) => {
    const list = `Tarih;${headings}\n04.03.2025;${row}\n05.03.2025;${row}`;
    const { entries } = read(list, 'gelir', 'isletme', false, { ...PERIOD, ...(naceCode && { naceCode }) });
    expect(sidesOf(entries)).toEqual([2 * earned, 0]);
  },
);

test('of a wholesaler’s account only what he brought counts, and as bought where it bears the client’s name', () => {
  const rows =
    'Tarih;Açıklama;Borç;Alacak;Bakiye\n03.03.2025;Boru, dirsek;1.200;;1.200\n10.03.2025;Batarya;2.400;;3.600\n14.03.2025;Nakit ödeme;;3.000;600';
  const bought = ['03-03 emtia_alis 1200', '03-10 emtia_alis 2400'];
  expect(read(rows, 'emtia_alis').said).toEqual(bought);
  const named = `CARİ HESAP EKSTRESİ\nCari: KADİR EREN\n${rows}`;
  expect(read(named, null, 'isletme', false, PERIOD, 'Kadir Eren').said).toEqual(bought);
});

test.each([
  [
    'Mal Hizmet Tutarı;İskonto;ÖTV;KDV Matrahı;KDV',
    ['10.000;500;5.700;15.200;3.040', '8.000;400;0;7.600;1.520'],
    22_800,
  ],
  ['Tutar;ÖTV;KDV', ['10.000;5.000;3.000', '8.000;0;1.600'], 23_000],
  ['Satır Toplamı;İskonto;Matrah;KDV', ['1.000;0;1.000;200', '1.050;50;1.000;200'], 2000],
])('a discount that the list has taken off is no question: %s', (headings, rows, spent) => {
  const list = `Fatura No;Tarih;Gönderen;${headings}\n${rows.map((row, at) => `T${at};0${at + 4}.03.2025;Ak Ltd.;${row}`).join('\n')}`;
  const { entries, doubts } = read(list, 'emtia_alis');
  expect(sidesOf(entries)).toEqual([0, spent]);
  expect(doubts).toEqual([]);
});

test('a bank’s mark that a fee was debited makes no debt of it', () => {
  const list =
    'Tarih;Açıklama;Tutar;Bakiye\n04.03.2025;POS KOMİSYON BORÇ;-86;914\n05.03.2025;EFT MASRAFI BORÇ;-5;909\n06.03.2025;POS SATIŞ;500;1.409';
  const { entries, doubts } = read(list);
  expect(entries.map(({ description }) => description)).toEqual(['POS KOMİSYON', 'EFT MASRAFI', 'POS SATIŞ']);
  expect(doubts).toEqual([]);
});

test('a signed amount beside its running balance is money of an account, whatever its rows say', () => {
  const list =
    'Tarih;Fiş No;Açıklama;İşlem Tutarı;Bakiye\n02.03.2025;F0;CAN YAYINLARI TELİF;20.000;30.000\n06.03.2025;F1;D&R KİTAP;-450;29.550\n08.03.2025;F2;FAİZ TAHAKKUKU;90;29.640';
  expect(read(list).said).toEqual(['03-02 gelir 20000', '03-06 gider 450', '03-08 gelir 90']);
});

test.each([
  ['MAAŞ EMEKLİ SGK', 0],
  ['BAĞKUR EMEKLİ', 0],
  ['SGK 4B AYLIK', 1],
  ['DASK HASAR ÖDEMESİ', 1],
])('a landlord’s pension is no rent, nor is it counted without a question: %s', (text, asked) => {
  const list = `Tarih;Açıklama;İşlem Tutarı;Bakiye\n03.03.2025;DAİRE 4 KİRA;17.000;27.000\n05.03.2025;${text};18.000;45.000\n09.03.2025;ASANSÖR TAMİRİ;-1.200;43.800`;
  const ofLandlord = { ...PERIOD, naceCode: '68.20' };
  const { entries, unclear } = read(list, null, 'isletme', false, ofLandlord);
  expect(entries).toHaveLength(2 + asked);
  expect(unclear.filter((one) => one.includes('gelir sayıldı'))).toHaveLength(asked);
});

test('what a shop sells, and the instalments of its insurance and vehicle tax, are clear', () => {
  const { doubts, unclear, assumptions } = read(
    'Tarih;Açıklama;Giriş;Çıkış\n05.03.2025;Mobilya satışı;900;\n06.03.2025;MTV 2. taksit;;80\n07.03.2025;Kasko taksiti;;70\n07.03.2025;Altın satışı;60;',
  );
  expect(doubts).toEqual([]);
  expect(unclear).toEqual([expect.stringContaining('1 kayıt gelir sayıldı: “Altın satışı”')]);
  expect(assumptions.join()).toContain('MTV gider sayıldı (toplam 80,00 ₺)');
});

const BANK_ROWS = [
  ['POS hasılat', 2000],
  ['Kredi kullandırım', 1400],
  ['Hesaba para yatırma', 1600],
  ['Gelir vergisi ödemesi', -1500],
  ['Kredi taksit ödemesi', -1450],
] as const;

test.each(['emtia_satis', 'emtia_alis'] as const)(
  'goods that were chosen for a bank’s movements make no sale or purchase of its loans and taxes: %s',
  (kind) => {
    const cells = BANK_ROWS.map(([name, sum]) => ({ name, sum, sides: sum > 0 ? `${sum};` : `;${-sum}` }));
    const signed = cells.map(({ name, sum }) => `03.03.2025;${name};${sum}`);
    const sided = cells.map(({ name, sides }) => `03.03.2025;${name};${sides}`);
    for (const list of [
      ['Tarih;Açıklama;Tutar', ...signed],
      ['Tarih;Açıklama;Giren;Çıkan', ...sided],
    ]) {
      const { doubts, unclear } = read(list.join('\n'), kind);
      for (const [name] of BANK_ROWS.slice(1))
        expect([...doubts, ...unclear]).toContainEqual(expect.stringContaining(`“${name}”`));
    }
    const goods = 'Tarih;Ürün;Tutar\n03.03.2025;Peynir;100\n04.03.2025;Gazoz;20\n05.03.2025;Gazoz;-20';
    expect(read(goods, kind).doubts).toEqual([]);
  },
);

test.each([
  [
    'a rent that went out, though invoices have a number',
    'Fatura No;Açıklama;Tip;Tutar;KDV\n05.03.2025;1;Kira;Çıkış;100;20\n06.03.2025;2;Satış;Giriş;600;120',
    ['gider 100 %20=20', 'gelir 600 %20=120'],
  ],
  [
    'a till’s turnover at one rate',
    'Z No;KDV Oranı;Toplam Satış\n05.03.2025;1;20;1.200\n06.03.2025;2;20;600',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %20=100'],
  ],
  [
    'what owners pay for a building’s equipment with their dues',
    'Ad Soyad;Aidat;Demirbaş;Toplam\n05.03.2025;Ada Er;3.250;100;3.350\n06.03.2025;Ece Su;3.500;0;3.500',
    ['gelir 3250', 'gelir 100', 'gelir 3500'],
  ],
  [
    'a fee of which something was let off for a sister',
    'Öğrenci;Ücret;Kardeş İndirimi;Ödenecek\n05.03.2025;Ada;3.000;300;2.700\n06.03.2025;Ece;2.400;0;2.400',
    ['emtia_satis 2700', 'emtia_satis 2400'],
  ],
  [
    'what was paid, with the rate of its tax',
    'Belge No;Firma;KDV Oranı;Ödenen\n05.03.2025;1200;Ada;20;1.200\n06.03.2025;1237;Ece;10;550',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %10=50'],
  ],
  [
    'a till’s sales at one rate beside their total',
    'Z No;KDV %20 Satış;KDV Dahil Toplam\n05.03.2025;1;1.200;1.200\n06.03.2025;2;600;600',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %20=100'],
  ],
  [
    'invoices whose tax is called no more than that',
    'Belge No;Müşteri;Matrah Tutarı;Vergi;Fatura Tutarı\n05.03.2025;1;Ada;1.000;200;1.200\n06.03.2025;2;Ece;500;50;550',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %10=50'],
  ],
  [
    'invoices with the rate of their tax',
    'Fatura No;Müşteri;Vergi Oranı;Ara Toplam\n05.03.2025;1;Ada;%20;1.000\n06.03.2025;2;Ece;%10;500',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %10=50'],
  ],
  [
    'prices before a discount, whose rest is printed with its VAT',
    'Brüt Tutar;İskonto;KDV Dahil Tutar;KDV Oranı\n05.03.2025;1.300;100;1.200;20\n06.03.2025;600;0;600;20',
    ['emtia_satis 1000 %20=200', 'emtia_satis 500 %20=100'],
  ],
  [
    'the price of a job beside what is left of it',
    'Müşteri;Hizmet;Fiyat;Alınan;Kalan;Malzeme\n05.03.2025;Ada;Boya;900;500;400;50\n06.03.2025;Ece;Bakım;700;700;0;0',
    ['emtia_satis 900', 'gider 50', 'emtia_satis 700'],
  ],
  [
    'what a marketplace handed over, which is no cost',
    'Sipariş No;Açıklama;Tutar\n05.03.2025;1;Satış;900\n05.03.2025;1;Komisyon;-100\n06.03.2025;;Para Transferi;-800',
    ['emtia_satis 900', 'gider 100'],
  ],
  [
    'cheap orders whose charges have a minus',
    'Sipariş No;Toplam Tutar;KDV;Komisyon;Kargo;İşlem Bedeli;Net Tutar\n05.03.2025;1;120;20;-18;-60;-8;34\n06.03.2025;2;1.200;200;-180;-60;-8;952',
    [
      'emtia_satis 100 %20=20',
      'gider 18',
      'gider 60',
      'gider 8',
      'emtia_satis 1000 %20=200',
      'gider 180',
      'gider 60',
      'gider 8',
    ],
  ],
  [
    'days on which its shop was closed, and one whose takings were typed as a sum',
    'Satış;Gider\n05.03.2025;KAPALI;\n06.03.2025;1.200,50;300\n07.03.2025;2000+1.655,25;431\n08.03.2025;izinli;izinli',
    ['emtia_satis 1200.5', 'gider 300', 'emtia_satis 3655.25', 'gider 431'],
  ],
  [
    'more days without a cost than with one',
    'Satış;Gider\n05.03.2025;900;yok\n06.03.2025;800;-\n07.03.2025;700;300',
    ['emtia_satis 900', 'emtia_satis 800', 'emtia_satis 700', 'gider 300'],
  ],
  [
    'costs that stand beside what they were for in one cell',
    'Satış;Gider\n05.03.2025;900;ekmek 50\n06.03.2025;800;mazot 1.200 + çay 90,50\n07.03.2025;700;300',
    ['emtia_satis 900', 'gider 50', 'emtia_satis 800', 'gider 1290.5', 'emtia_satis 700', 'gider 300'],
  ],
])('a list has %s', (_, list, said) => {
  const { said: entries, doubts } = read(`Tarih;${list}`, 'emtia_satis');
  expect(entries.map((one) => one.slice(6))).toEqual(said);
  expect(doubts).toEqual([]);
});

test.each([
  [
    'Satış;Stopaj;Kargo\nOcak;23.000;1.250;1.700\nŞubat;17.000;1.250;2.400',
    ['emtia_satis 23000', 'gider 1250', 'gider 1700'],
  ],
  [
    'Gelir;Kargo;Stopaj;Su;Giderler Toplamı\nOcak;15.000;500;250;50;800\nŞubat;14.000;400;270;60;730',
    ['gelir 15000', 'gider 500', 'gider 250', 'gider 50'],
  ],
  [
    'Satışlar;Kira;Reklam;Toplam Gider;Kalan\nOcak;9.000;500;250;750;8.250\nŞubat;8.000;400;0;400;7.600',
    ['emtia_satis 9000', 'gider 500', 'gider 250'],
  ],
])('the tax that a shop pays each month, and its advertising, are its costs: %s', (list, said) => {
  const { said: entries, doubts } = read(`Ay;${list}`);
  expect(entries.slice(0, said.length).map((one) => one.slice(6))).toEqual(said);
  expect(doubts).toEqual([]);
});

test('a name that an invoice has in the same list is clear', () => {
  const { unclear } = read(
    'Tarih;Açıklama;Giriş;Çıkış;KDV\n05.03.2025;Balata;;900;180\n06.03.2025;Balata;;80;\n07.03.2025;Can;;70;',
  );
  expect(unclear).toEqual([expect.stringContaining('1 kayıt gider sayıldı: “Can” 70,00 ₺.')]);
});

test('a cost that tells its paper is clear, and one name is asked about once', () => {
  const { unclear } = read(
    'Tarih;Evrak Türü;Açıklama;Giriş;Çıkış\n05.03.2025;Fatura;Balata;;90\n06.03.2025;;Opet fat. 4471;;80\n07.03.2025;Tediye fişi;Can (Mart);;70\n08.04.2025;;Can Nisan;;60\n09.04.2025;;Nişan yemeği;;50',
  );
  expect(unclear).toEqual([
    expect.stringContaining('3 kayıt gider sayıldı: “Can (Mart)” 130,00 ₺, “Nişan yemeği” 50,00 ₺.'),
  ]);
});

test.each([
  ['that came and went under one name', ';Kapora alındı;900;', ';Kapora satıcıya;;900', 'Kapora satıcıya'],
  ['that was lent, in rows with a number each', '1;Satış;900;', '2;Babama borç;;500', 'Babama borç'],
])('money %s asks first', (_, first, second, named) => {
  const { doubts } = read(`Tarih;Fiş No;Açıklama;Giriş;Çıkış\n05.03.2025;${first}\n06.03.2025;${second}`);
  expect(doubts).toEqual([expect.stringContaining(named)]);
});

test.each([
  ['Aidat', 1, true],
  ['Ders ücreti', 3, false],
])('one “%s” that was paid back makes no loans of the fees', (fee, count, livesOfDues) => {
  const fees = `05.03.2025;${fee};900;\n`.repeat(count);
  const list = `Tarih;Açıklama;Giriş;Çıkış\n${fees}06.03.2025;Fazla ödenen ${fee} iadesi;;900`;
  expect(read(list, null, 'isletme', livesOfDues).doubts).toEqual([]);
});

test.each<[string, string, string[]]>([
  [
    'an order that is still prepared',
    'Sipariş No;Durum;Satış\n05.03.2025;S1;Teslim Edildi;90\n06.03.2025;S2;Hazırlanıyor;50',
    ['“S2”'],
  ],
  [
    'an order that is still made or to be delivered',
    `Sipariş No;Durum;Satış\n${['Üretimde', 'Devam ediyor', 'Montaj bekliyor', 'Teslim edilecek', 'Boya aşamasında', 'Kargoda', 'Montajı yapıldı', 'Faturalanacak'].map((state, at) => `05.03.2025;S${at + 1};${state};9${at}`).join('\n')}`,
    ['5 sipariş daha teslim edilmemiş'],
  ],
  ['a sale whose payment waits', 'Sipariş No;Ödeme Durumu;Satış\n05.03.2025;S1;Bekliyor;90', []],
  [
    'a voucher that was sold and used',
    'Ürün;Ödeme;Satış\n05.03.2025;Hediye kartı;Nakit;90\n06.03.2025;Kazak;Hediye kartı;90',
    ['hediye çeki'],
  ],
])('whether %s counts is asked where it may not', (_, list, named) => {
  expect(read(`Tarih;${list}`, 'emtia_satis').doubts).toEqual(
    named.map((text) => expect.stringContaining(text)),
  );
});

test('the program’s own exported entries come back as they were: owed, received later or cancelled', () => {
  const { entries } = read(
    'Tarih;Tür;Açıklama;Tutar;KDV;Belge no\n05.03.2025;Gelir;A;100,00;20,00;1\n06.03.2025;Gelir (tahsil edilmedi);B;200,00;40,00;2\n07.03.2025;Gelir (05.04.2025 günü tahsil edildi);C;300,00;60,00;3\n08.03.2025;Gelir (iptal);D;400,00;80,00;4\n09.03.2025;Gider;Kira;50,00;10,00;5',
    'gelir',
    'serbest_meslek',
  );
  expect(
    entries.map(({ kind, amountMinor, collected, collectedOn }) => [
      kind,
      amountMinor,
      collected,
      collectedOn,
    ]),
  ).toEqual([
    ['gelir', 10_000, true, null],
    ['gelir', 20_000, false, null],
    ['gelir', 30_000, true, '2025-04-05'],
    ['gider', 5_000, true, null],
  ]);
});

test.each([
  ['Durum', 'Hatalı', 1],
  ['Gönderim Durumu', 'Gönderilmedi', 1],
  ['İptal', 'Bekliyor', 1],
  ['İptal', 'Hayır', 0],
  ['E-posta Durumu', 'Gönderilmedi', 0],
  ['Sonuç', 'Tamir edilemedi', 1],
  ['Randevu', 'Gelmedi', 1],
  ['Randevu', 'Planlandı', 1],
  ['Ödeme', 'Gelmedi', 0],
])('an invoice with “%s: %s” counts, and is asked about: %d', (heading, state, asked) => {
  const { said, doubts } = read(
    `Fatura No;Fatura Tarihi;Matrah;KDV;${heading}\nA1;03.03.2025;1.000;200;\nA2;04.03.2025;500;100;${state}`,
    'emtia_satis',
  );
  expect(said).toHaveLength(2);
  expect(doubts.filter((doubt) => doubt.includes(`“${state}”`))).toHaveLength(asked);
});

test.each([
  ['Hasılat;Masraf;Açıklama', '1.980;;', '1.920;4.215;KDV ödemesi', '2.110;9.000;kira'],
  ['Hasılat;Ödenen;Nereye', '1.980;;', '1.920;4.215;KDV ödemesi', '2.110;9.000;kira'],
  ['Açıklama;Hasılat;Gider', 'Günlük hasılat;1.980;', 'KDV ödemesi;1.920;4.215', 'kira;2.110;9.000'],
])('one text beside a day’s takings and what was paid is that of the payment: %s', (headings, ...rows) => {
  const list = ['Tarih', ...rows.map((_, at) => `0${at + 3}.03.2025`)].map(
    (first, at) => `${first};${[headings, ...rows][at]}`,
  );
  const { said, doubts, unclear } = read(list.join('\n'), 'gelir');
  expect(said).toEqual(['03-03 gelir 1980', '03-04 gelir 1920', '03-05 gelir 2110', '03-05 gider 9000']);
  expect([...doubts, ...unclear].join()).not.toContain('KDV ödemesi');
});

test('a purchase whose last parts come after the year is told with its whole price', () => {
  const { doubts } = read(
    'Tarih;Açıklama;Taksit;Tutar\n05.11.2025;TEKNOSA;1/6;5.200\n06.11.2025;ETS;2/6;900',
    'gider',
  );
  expect(doubts.filter((text) => text.includes('6 × 5.200,00 ₺ = 31.200,00 ₺'))).toHaveLength(1);
});

test.each([
  ['Tarih;Nakit;Kart;Toplam', '985,50;655,25;7.640,75', '100;55;7.155', 1],
  ['Tarih;Açıklama;Gider', 'Dükkan kirası;17.640', 'Elektrik;855,75', 1],
  ['Tarih;Hizmet;Ücret', 'Kesim;350', 'Boya;1.200', 0],
  ['Tarih;Açıklama;Gider', 'Ali maaş;28.075,50', 'Elektrik;855,75', 0],
])(
  'a row that stands twice is asked about where it is no chance: %s, %s',
  (headings, twice, other, asked) => {
    const rows = [headings, `07.11.2025;${twice}`, `07.11.2025;${twice}`, `08.11.2025;${other}`];
    const { doubts } = read(rows.join('\n'), headings.includes('Gider') ? 'gider' : 'gelir');
    expect(doubts.filter((text) => text.includes('her hücresinde aynı'))).toHaveLength(asked);
  },
);

test('a deposit that comes back with its interest is asked about with what it earned', () => {
  const list = (text: string, sum: string) =>
    read(
      `Tarih;Açıklama;Tutar;Bakiye\n20.10.2025;VADELİ HESABA AKTARIM;-30.000;14.860\n24.10.2025;${text};${sum};45.672,40`,
      'gelir',
    ).doubts.filter((one) => one.includes('vadeli hesaptan dönen'));
  expect(list('VADELİ HESAP ANAPARA VE FAİZ DÖNÜŞÜ', '30.812,40').join()).toContain('faizi 812,40 ₺');
  expect(list('VADELİ HESAP FAİZİ', '812,40')).toEqual([]);
});

test('what a client has advanced for his case is neither a lawyer’s cost nor his income', () => {
  const { said } = read(
    'Tarih;Dosya;Müvekkil;Alınan Avans;Yapılan Masraf;Vekalet Ücreti\n03.11.2025;812;Ece;5.000;;\n04.11.2025;812;Ece;;3.145;\n09.11.2025;812;Ece;;;15.000',
    'gelir',
    'serbest_meslek',
  );
  expect(said).toEqual(['11-04 gider 3145', '11-09 gelir 15000']);
});

test('work of a day that is still to come is asked about, a month’s takings aren’t', () => {
  const askedOf = (...rows: string[]) =>
    read(`Tarih;Hizmet;Tutar\n${rows.join('\n')}`, 'gelir', 'isletme', false, {
      ...PERIOD,
      today: '2025-12-05',
    }).doubts.filter((text) => text.includes('günü daha gelmedi'));
  expect(askedOf('02.12.2025;Kesim;450', '19.12.2025;Gelin başı;6.000')).toHaveLength(1);
  expect(askedOf('30.11.2025;Kasım;9.450', '31.12.2025;Aralık;6.000')).toEqual([]);
});

test.each([
  ['1.000;20\n06.03.2025;1.200;10\n07.03.2025;900;1', [200, 120, 9]],
  ['1.000;%20\n06.03.2025;1.200;%10\n07.03.2025;900;', [200, 120, 0]],
  // Bread of 2.000 has 20 lira of VAT.
  ['2.000;20\n06.03.2025;1.000;10\n07.03.2025;100;1', [20, 10, 1]],
  // 19,80 and 9,90 are written as whole lira.
  ['1.980;20\n06.03.2025;990;10', [20, 10]],
])('a rate that stands under “KDV” is no amount: %s', (list, vats) => {
  const { entries } = read(`Tarih;Tutar;KDV\n05.03.2025;${list}`, 'emtia_satis');
  expect(entries.map(({ vatMinor }) => vatMinor / 100)).toEqual(vats);
});

test.each([
  ['Satış;Satış KDV;Alış;Alış KDV', 1],
  ['Satış (KDV dahil);Satış KDV;Alış;Alış KDV', 0],
  ['Satış Matrahı;Satış KDV;Alış;Alış KDV', 0],
])(
  'whether mixed rates’ VAT is in the sales beside the purchases only their user knows: %s',
  (list, asked) => {
    const { doubts } = read(
      `Ay;${list}\nOcak;123.456;18.765;60.000;9.000\nŞubat;234.567;30.123;100.000;18.000`,
    );
    expect(doubts.filter((doubt) => doubt.includes('içinde mi üstünde mi'))).toHaveLength(asked);
  },
);

test('rates under the VAT of sales and of purchases are asked about', () => {
  const { doubts } = read('Tarih;Satış;Alış;Satış KDV;Alış KDV\n05.03.2025;1.000;500;20;10');
  expect(doubts.join()).toContain('KDV oranları görünüyor');
});

test.each<[string, BookType, number]>([
  ['Tutar ($);Kur;Tutar (TL)\n05.03.2025;Ak;1.000;36,50;36.498\n09.04.2025;Er;500;38;19.000', 'isletme', 0],
  ['Tutar ($);Kur;Tutar (TL)\n05.03.2025;Ak;1.000;36,50;36.500\n09.04.2025;Er;500;38;18.500', 'isletme', 1],
  ['USD;Fatura Kuru;Tahsil Kuru;Gelen TL\n05.03.2025;Ak;1.000;36,50;35;35.000', 'isletme', 1],
  ['USD;Fatura Kuru;Tahsil Kuru;Gelen TL\n05.03.2025;Ak;1.000;36,50;35;35.000', 'serbest_meslek', 0],
])('lira of another rate than the one beside them are asked about: %s (%s)', (list, bookType, asked) => {
  const { doubts } = read(`Tarih;Müşteri;${list}`, 'gelir', bookType);
  expect(doubts.filter((doubt) => doubt.startsWith('Döviz tutarları'))).toHaveLength(asked);
});

test('a day that a spreadsheet shows as a plain number is one', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir'],
    [45721, 'Satış', 100],
  ];
  expect(prepareBookSheets([{ name: '', rows }], PERIOD)[0]?.rows[1]?.[0]).toBe('2025-03-05');
});

test.each([
  ['Dükkan kirası (net);16.000;', true],
  ['Net kira;16.000;', true],
  ['Dükkan kirası (net);20.000;4.000', false],
  ['Dükkan kirası;16.000;', false],
  ['Yazlık kiralık araç, net;900;', false],
  ['Net Yapı dükkan kirası;20.000;', false],
  ['Dükkan kirası (net);16.000;\n05.03.2025;Kira stopajı;4.000;', false],
])('a rent without its tax is told: %s', (row, isTold) => {
  const { warnings } = read(`Tarih;Açıklama;Gider;Stopaj\n05.03.2025;${row}\n06.03.2025;Elektrik;900;`);
  expect(warnings.some((warning) => warning.includes('kira net yazılmış'))).toBe(isTold);
});

test.each([
  [
    'Müşteri;İş;Tutar',
    ['Ali;Musluk;1.500', 'Ece;Petek;4.200'],
    'Tarih;Açıklama;Gider',
    ['Boru;350', 'Mazot;900'],
  ],
  ['Müşteri;Fiyat', ['Ali;1.500', 'Ece;4.200'], 'MASRAFLAR', ['Boya;350', 'Fırça;900']],
  [
    'İş;Alınan',
    ['Pano;1.500', 'Kablo;4.200'],
    'Harcamalar\nTarih;Açıklama;Tutar',
    ['Sigorta;350', 'Yemek;900'],
  ],
  ['Kazanç', ['1.500', '4.200'], 'Giderler', ['Benzin;350', 'Yemek;900']],
  ['Nakit;Kart', ['1.000;500', '4.000;200'], 'GİDERLER\nTarih;Ne;Tutar', ['Boya;350', 'Elektrik;900']],
  [
    'Çekim;Ücret;Kapora;Kalan',
    ['Düğün;1.500;500;1.000', 'Nişan;4.200;4.200;0'],
    'Masraf',
    ['Albüm;350', 'Yol;900'],
  ],
])('what stands below the jobs of a page was spent: %s, %s', (headings, jobs, below, costs) => {
  const rowsOf = (some: readonly string[]) => some.map((row, at) => `0${at + 3}.03.2025;${row}`);
  const list = [`Tarih;${headings}`, ...rowsOf(jobs), '', below, ...rowsOf(costs)].join('\n');
  expect(sidesOf(read(list, 'gelir').entries)).toEqual([5700, 1250]);
});

test('a page that repeats its headings goes on as one list', () => {
  const headings = 'Tarih;Açıklama;Tutar;Bakiye';
  const list = `${headings}\n04.03.2025;Ali Ak;350;350\n${headings}\n05.03.2025;Kira;-100;250\n06.03.2025;Su;-50;200`;
  expect(sidesOf(read(list, 'gelir').entries)).toEqual([350, 150]);
});

test('costs above the income of a page count as well', () => {
  const list =
    'GİDERLER\nTarih;Ne;Tutar\n04.03.2025;Boru;350\n\nGELİRLER\nTarih;Müşteri;Tutar\n03.03.2025;Ali;1.500';
  expect(sidesOf(read(list).entries)).toEqual([1500, 350]);
});

test.each([
  [
    'Sipariş No;Sipariş Tarihi;Satış Tutarı;Komisyon;Hakediş;Ödeme Tarihi',
    'S1;05.03.2025;1.000;180;820;05.04.2025',
  ],
  ['Provizyon Tarihi;Satış Tutarı;Komisyon;Net Tutar;Ödeme Tarihi', '05.03.2025;1.000;180;820;05.04.2025'],
  ['Geliş Tarihi;Firma;Tutar;Ödeme Tarihi', '05.03.2025;Ak;1.000;05.04.2025'],
  ['Teslim Günü;Ürün;Tutar', '05.03.2025;Gül;1.000'],
])('what was sold or bought is of its own day, and not of that of its payment: %s', (headings, row) => {
  const { entries } = read(`${headings}\n${row}\n${row.replace('05.03', '06.03')}`, 'emtia_satis');
  expect(new Set(entries.map(({ entryDate }) => entryDate))).toEqual(new Set(['2025-03-05', '2025-03-06']));
});

test('a column that names an asset is told as such', () => {
  const list =
    'Tarih;Satış;Elektrik;Araç alımı\n05.03.2025;9.500;;\n06.03.2025;8.700;310;480.000\n07.03.2025;8.900;;';
  const ofGrocer = { ...PERIOD, naceCode: '47.11' };
  const { warnings } = read(list, null, 'isletme', false, ofGrocer);
  expect(warnings).toEqual([expect.stringMatching(/demirbaş alımı olabilir.*“Araç alımı”/)]);
});

test('a shop’s received invoices hold more than its goods', () => {
  const list = (...names: string[]) =>
    ['Tarih;Tür;Açıklama;Matrah', ...names.map((name) => `05.03.2025;Gelen Fatura;${name};20.000`)].join(
      '\n',
    );
  const grocer = read(
    list(
      'Gıda',
      'Deterjan',
      'Ekmek',
      'Buzdolabı',
      'Mart dükkan kirası',
      'Elektrik faturası',
      'Trafik cezası',
    ),
  );
  expect(grocer.entries.map(({ kind }) => kind)).toEqual([
    ...Array(4).fill('emtia_alis'),
    'gider',
    'gider',
    'kkeg',
  ]);
  const asked = expect.stringContaining('demirbaş alımı olabilir');
  expect(grocer.warnings).toEqual([asked]);
  expect(read(list('Buzdolabı', 'Klima', 'Elektrik malzemesi')).warnings).toEqual([]);
});

test.each([
  [
    '2025-01-01',
    '2026-04-20',
    'Ay;Satış;Kira\nEkim;10;1\nKasım;20;1\nAralık;30;1\nOcak;40;1\nŞubat;50;1',
    60,
  ],
  [
    '2026-01-01',
    '2026-04-20',
    'Ay;Satış;Kira\nEkim;10;1\nKasım;20;1\nAralık;30;1\nOcak;40;1\nŞubat;50;1',
    90,
  ],
  [
    '2025-01-01',
    '2025-04-20',
    'Ay;Satış;Kira\nEkim;10;1\nKasım;20;1\nAralık;30;1\nOcak;40;1\nŞubat;50;1',
    90,
  ],
  ['2025-01-01', '2026-04-20', 'Ay;Satış;Kira\n2;50;1\n1;40;1\n12;30;1\n11;20;1\n10;10;1', 60],
  ['2025-01-01', '2026-04-20', 'Kalem;Kasım;Aralık;Ocak;Şubat;Mart\nSatış;20;30;40;50;\nKira;1;1;1;1;', 50],
  [
    '2025-01-01',
    '2026-04-20',
    'Tarih;Açıklama;Gelir;Gider\n28.11;Satış;20;\n30.12;Satış;30;\n04.01;Satış;40;',
    50,
  ],
  ['2025-01-01', '2026-04-20', 'Tarih;Açıklama;Gelir;Gider\n30.12;Satış;30;\n04.01;Satış;40;', 70],
  [
    '2025-01-01',
    '2026-04-20',
    'Tarih;Açıklama;Gelir;Gider\n31.12;Devir;90;\n05.01;Satış;20;\n10.02;Satış;30;\n04.03;Satış;40;',
    90,
  ],
  ['2025-01-01', '2026-04-20', 'Ay;Satış;Kira\nAralık;30;1\nOcak;40;1', 30],
  ['2025-01-01', '2026-04-20', 'Ay;Satış;Kira\nOcak;10;1\nŞubat;20;1\nAralık;30;1', 60],
])('in the year from %s, on %s, a list has only that year’s part: %s', (startDate, today, list, sales) => {
  const period = { startDate, endDate: startDate.replace('01-01', '12-31'), today };
  const { entries } = read(list, null, 'isletme', false, period);
  const sold = entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  expect(sold.reduce((sum, { amountMinor }) => sum + amountMinor, 0) / 100).toBe(sales);
});

test('a cash book’s descriptions tell the kind of a cost, unless a column does', () => {
  const { entries } = read(
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Satış;900;\n06.03.2025;Yakıt;;50\n07.03.2025;Dükkan kirası;;90\n08.03.2025;Çay;;5',
  );
  expect(entries.map(({ expenseCategory }) => expenseCategory)).toEqual([null, 'tasit', 'kira', null]);
  const parted = read('Tarih;Gider Türü;Açıklama;Tutar\n06.03.2025;Diğer;Yakıt;50', 'gider');
  expect(parted.entries[0]?.expenseCategory).toBe('diger');
});

test.each([
  ['Hesap işletim ücreti', 'finansman'],
  ['FAST ÜCRETİ', 'finansman'],
  ['Kongre katılım ücreti', 'diger'],
  ['Bakım ücreti', 'bakim_onarim'],
  ['İnternet ücreti', 'enerji_iletisim'],
  ['Muhasebe ücreti', 'danismanlik'],
  ['Otoyol geçiş ücreti', 'tasit'],
  ['Sekreter ücreti', 'personel'],
  ['Ücretler (banka)', 'personel'],
  ['Dükkan kira sözleşmesi damga vergisi', 'vergi_harc'],
  ['Kira komisyonu', 'diger'],
  ['Kira stopajı', 'kira'],
  ['SSK primi', 'sgk'],
])('what is paid for a thing is no wage, and what is paid about a rent none: %s', (description, category) => {
  const { entries } = read(`Tarih;Açıklama;Tutar\n06.03.2025;${description};50`, 'gider');
  expect(entries[0]?.expenseCategory).toBe(category);
});

test('a commission with VAT is no bank’s', () => {
  const list = `Tarih;Açıklama;Tutar;KDV
06.03.2025;Paket servis komisyonu;50;10
06.03.2025;POS komisyonu;50;10
06.03.2025;Havale komisyonu;50;0`;
  const categories = read(list, 'gider').entries.map(({ expenseCategory }) => expenseCategory);
  expect(categories).toEqual(['diger', 'finansman', 'finansman']);
});

test('a fee is no wage where it has VAT, or goes to an adviser', () => {
  const { entries } = read(
    'Tarih;Unvan;Açıklama;Tutar;KDV\n06.03.2025;SMMM Ayla Kurt;Defter tutma ücreti;50;0\n06.03.2025;Ece Su;Tanıtım ücreti;50;10\n06.03.2025;Ece Su;Sezon ücreti;50;0',
    'gider',
  );
  expect(entries.map(({ expenseCategory }) => expenseCategory)).toEqual(['danismanlik', 'diger', 'personel']);
});

test.each([
  [
    'Ay;Kira;Kira KDV;Telefon;Telefon KDV\nOcak;1.000;200;500;100',
    ['gider 1000 %20=200', 'gider 500 %20=100'],
  ],
  ['Ay;Kira;Telefon;Gider KDV\nOcak;1.000;500;300', ['gider 1000 %20=200', 'gider 500 %20=100']],
  ['Ay;Malzeme;Malzeme KDV;İşçilik\nOcak;1.000;200;700', ['gider 1000 %20=200', 'gider 700']],
  ['Tarih;Açıklama;Tutar;Gider KDV\n01.03.2025;Kira;1.000;200', ['gider 1000 %20=200']],
  ['Tarih;Açıklama;KDV Dahil Tutar;Gider KDV\n01.03.2025;Kira;1.200;200', ['gider 1000 %20=200']],
])('the VAT of a list of costs alone is read under their names, too: %s', (list, said) => {
  expect(read(list, 'gider').said.map((one) => one.slice(6))).toEqual(said);
});

test.each([
  ['Tarih;Müşteri;EUR Tutar\n03.02.2025;Acme;1.000', []],
  ['Date;Client;Tutar (USD);Kur\n03.02.2025;Acme;1.000;36,5\n05.03.2025;Blue;500;37', [36_500, 18_500]],
  ['Tarih;Müşteri;USD Tutar;Kur;TL Karşılığı\n03.02.2025;Acme;1.000;36,5;36.500', [36_500]],
  ['Tarih;Müşteri;Matrah ($);KDV ($);Kur\n03.02.2025;Acme;1.000;200;36,5', [36_500, 7_300]],
])('invoices in foreign money count in lira, or not at all: %s', (list, amounts) => {
  const { entries } = read(list, 'gelir');
  const counted = entries.flatMap(({ amountMinor, vatMinor }) => [
    amountMinor,
    ...(vatMinor ? [vatMinor] : []),
  ]);
  expect(counted.map((minor) => minor / 100)).toEqual(amounts);
});

test.each([
  [
    'Araç;Alış Tarihi;Alış Fiyatı;Masraf;Satış Tarihi;Satış Fiyatı;Kâr\nEgea;10.03.2025;500;10;05.07.2025;560;50\nClio;20.04.2025;600;;;;',
    ['03-10 emtia_alis 500', '03-10 gider 10', '04-20 emtia_alis 600', '07-05 emtia_satis 560'],
  ],
  ['Ürün;Alış Tarihi;Satış Tarihi;Satış Tutarı\nKazak;05.03.2025;06.07.2025;700', ['07-06 emtia_satis 700']],
  [
    'Tarih;Cihaz;Alış;Satış Tarihi;Satış\n05.03.2025;Telefon;500;06.07.2025;700',
    ['03-05 emtia_alis 500', '07-06 emtia_satis 700'],
  ],
])('what was bought and sold in one row has a day each: %s', (list, said) => {
  expect(read(list).said).toEqual(said);
});

test('a café’s delivery services and meal cards are ways in which its turnover was paid', () => {
  const { entries, doubts } = read(
    'Tarih;Nakit;Kart;Multinet;Yemeksepeti;Getir;Gider\n01.06.2025;100;200;30;40;50;20',
  );
  expect(entries.map(({ kind }) => kind)).toEqual(['gelir', 'gelir', 'gelir', 'gelir', 'gelir', 'gider']);
  expect(doubts).toEqual([]);
});

test.each([
  ['gider', 'Ay;Kira;Multinet;Elektrik\nOcak;900;200;50', [900, 200, 50]],
  ['gelir', 'Tarih;Trendyol;Hepsiburada;Nakit;Kargo\n01.02.2025;900;800;300;40', [2000]],
  ['gelir', 'Tarih;Hasılat;Multinet;Sodexo\n01.02.2025;900;300;200', [900]],
  ['gelir', 'Tarih;Komisyon Geliri;Nakit;Kart\n01.02.2025;500;5000;3000\n02.02.2025;400;6000;', [500, 400]],
  [
    'gelir',
    'Tarih;Nakit;Kart;Diğer Gelir;Gider\n01.02.2025;500;700;;90\n02.02.2025;400;800;300;\n03.02.2025;450;;;',
    [500, 700, 90, 400, 800, 300, 450],
  ],
  [
    'gelir',
    'Tarih;Kasa;Kira Geliri;Gider\n01.02.2025;500;100;\n02.02.2025;600;;40\n03.02.2025;560;;30',
    [100, 40, 30],
  ],
  ['gelir', 'Tarih;Kira Geliri;Nakit;Kart;Gider\n01.02.2025;500;500;;\n02.02.2025;;;90;90', [500, 90]],
  [
    'gelir',
    'Tarih;Müşteri;Kapora;Kart;Gelinlik\n01.02.2025;Ece;90;70;100\n02.02.2025;Su;10;70;80\n03.02.2025;Ada;10;80;90',
    [100, 80, 90],
  ],
] as const)(
  'meal cards alone are a cost, and marketplaces pay as cash does: %s %s',
  (kind, list, amounts) => {
    expect(read(list, kind).entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(amounts);
  },
);

test('an income list of jobs and goods asks nothing, though some come again', () => {
  const list = ['Logo', 'Logo', 'Logo', 'Çeviri', 'Afiş'].map((job, at) => `0${at + 1}.03.2025;${job};900`);
  expect(read(['Tarih;Açıklama;Tutar', ...list].join('\n'), 'gelir').unclear).toEqual([]);
});

test.each([
  ['Tarih;Simit Satış;Kuru Pasta Satış;Elektrik\n01.04.2025;300;200;50', [300, 200, 50]],
  ['Tarih;Simit Satışı;Un;Kasa\n01.04.2025;400;130;270\n02.04.2025;300;0;300', [400, 130, 300]],
])('a baker’s dry pastry is no exchange rate, and his flour no way of payment: %s', (list, amounts) => {
  expect(read(list).entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(amounts);
});

test.each([
  ['Giriş Tarihi;Plaka;Müşteri;Parça;İşçilik;KDV;Toplam\n05.03.2025;34 AB 1;Ali;600;400;200;1.200', true],
  ['Sözleşme Tarihi;Kiracı;Aylık Kira\n05.03.2025;Ali;1.000', false],
  ['Ürün;Fiyat;Güncelleme Tarihi\nKazak;450;01.03.2025\nÇanta;900;05.03.2025', false],
  ['Adı Soyadı;Giriş Tarihi;Brüt Ücret\nAli Ak;01.03.2025;30.000', false],
  ['Personel Adı;Giriş Tarihi;Brüt Ücret\nAli Ak;01.03.2025;30.000', false],
  ['Ad;Soyad;Giriş Tarihi;Brüt Ücret\nAli;Ak;01.03.2025;30.000', false],
  ['Teslim Tarihi;Müşteri;Net Ücret\n05.03.2025;Ali;900', true],
  ['Teslim Günü;Ürün;Tutar\n05.03.2025;Gül;900', true],
  ['Valör;İşlem Tutarı;Komisyon\n05.03.2025;900;20', true],
  ['Giriş Tarihi;Plaka;Sigorta Şirketi;Personel;Tutar\n05.03.2025;34 AB 1;Ak;Ali;900', true],
])(
  'the only day of a job is that of its price, that of a lease, a price list or a list of staff is not: %s',
  (list, isRead) => {
    expect(read(list, 'gelir').mapping.date !== undefined).toBe(isRead);
  },
);

test.each([
  ['Kursiyer;Kayıt Tarihi;Ders Tarihi;Ücret', '03.10.2025', '10-03'],
  ['Üye;Kayıt Tarihi;Seans Günü;Ücret', '03.10.2025', '10-03'],
  // An entry that was made in September, and what is still to be done.
  ['Hasta;Kayıt Tarihi;Kontrol Tarihi;Ücret', '03.10.2025', '09-28'],
  ['Üye;Kayıt Tarihi;Etkinlik Tarihi;Ücret', '03.10.2026', '09-28'],
])('a lesson is given on its own day, not on that of its pupil’s registration: %s', (headings, day, told) => {
  expect(read(`${headings}\nEce Ar;28.09.2025;${day};900`, 'gelir').said).toEqual([`${told} gelir 900`]);
});

test.each([
  ['Öğrenci;Kayıt Tarihi;Aylık Ücret\nEla Tan;15.03.2025;900', '10-31'],
  ['Üye;Üyelik Tarihi;Aidat\nEla Tan;15.10.2025;900', '10-15'],
  // A list that goes on since March.
  ['Kayıt Tarihi;Makbuz No;Üye;Tutar\n15.03.2025;7;Ela Tan;900', '03-15'],
])('October’s fee isn’t that of the month in which its payer was registered: %s', (list, day) => {
  expect(read(`Ekim 2025\n${list}`, 'gelir').said).toEqual([`${day} gelir 900`]);
});

test.each([
  ['Parça;İşçilik\n05.03.2025;34 AB 1;Ali;600;400', []],
  ['Malzeme;İşçilik Tutarı;Toplam\n05.03.2025;34 AB 1;Ali;600;400;1.000', []],
  ['Parça;İşçilik;Toplam;Parça Maliyeti\n05.03.2025;34 AB 1;Ali;600;400;1.000;300', [300]],
])('a garage’s parts and labour are the price of a job: %s', (list, costs) => {
  const { entries, doubts, unclear } = read(`Tarih;Plaka;Müşteri;${list}`, 'gelir');
  const sumOf = (kinds: readonly BookEntryKind[]) =>
    entries.reduce((sum, { kind, amountMinor }) => sum + (kinds.includes(kind) ? amountMinor / 100 : 0), 0);
  expect([sumOf(SALES_KINDS), sumOf(['gider'])]).toEqual([1000, costs[0] ?? 0]);
  expect([doubts, unclear]).toEqual([[], []]);
});

test('parts and labour say what was paid for, whatever stands beside them', () => {
  const list = 'Tarih;Açıklama;Malzeme;İşçilik\n05.03.2025;Tadilat;600;400';
  expect(read(list, 'gider').unclear).toEqual([]);
});

test.each([
  'Taşınmaz;Satış Bedeli;Komisyon;KDV\n05.03.2025;Ali;2+1;1.000.000;20.000;4.000',
  'Taşınmaz;Satış Bedeli;Komisyon;KDV;Toplam Tahsilat\n05.03.2025;Ali;2+1;1.000.000;20.000;4.000;24.000',
  'Adres;Satış Bedeli;Oran;Komisyon;KDV;Toplam\n05.03.2025;Ali;2+1;1.000.000;2;20.000;4.000;24.000',
  'Alıcı;Satıcı;Satış Bedeli;Komisyon;KDV;Toplam\n05.03.2025;;Ali;Can;1.000.000;20.000;4.000;24.000',
])('an agent earns the commission that has VAT, not the price of the home: %s', (list) => {
  const { said, doubts } = read(`Tarih;Müşteri;${list}`, 'gelir');
  expect(said).toEqual(['03-05 gelir 20000 %20=4000']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Müşteri', 'Satış Tutarı'],
  ['Daire;Misafir', 'Kira Bedeli'],
])('sales beside a commission whose total leaves them out are asked about: %s', (party, price) => {
  const whom = party.replaceAll(/[^;]+/g, 'Ali');
  const list = `Tarih;${party};${price};Komisyon;KDV;Toplam\n05.01.2025;${whom};1.000;150;30;180`;
  expect(read(list, 'gelir').doubts).toEqual([expect.stringContaining(price)]);
});

test.each([
  'Komisyon;KDV\n05.01.2025;11;1.000;150;30\n06.01.2025;12;2.000;300;60',
  'Komisyon;KDV;Toplam Kesinti\n05.01.2025;11;1.000;150;30;180\n06.01.2025;12;2.000;300;60;360',
])('a marketplace’s commission has its own VAT, which is no part of what was sold: %s', (list) => {
  const { said } = read(`Tarih;Sipariş No;Satış Tutarı;${list}`, 'gelir');
  expect(said.slice(0, 2)).toEqual(['01-05 emtia_satis 1000', '01-05 gider 150 %20=30']);
});

test.each([
  ['KDV;Komisyon\n05.01.2025;11;1.000;10;100', '%1=10'],
  ['Komisyon;KDV\n05.01.2025;11;1.000;100;10', '%1=10'],
  ['Komisyon;Kargo;KDV\n05.01.2025;11;1.000;50;40;10', undefined],
])('a commission has 20 %% of VAT: a tenth of it is the 1 %% of food’s price: %s', (list, vat) => {
  const { said } = read(`Tarih;Sipariş No;Satış Tutarı;${list}`, 'gelir');
  expect(said[0]?.split(' ')[3]).toBe(vat);
});

test.each([
  [
    'Tarih;Açıklama;Tahsilat;Ödeme\n05.03.2025;Daire 4 aidat ödemesi;750;\n06.03.2025;Apartman görevlisi SGK;;900',
  ],
  [
    'Tarih;Yapılan İşlem;Alınan;Ödenen;Kasa\n05.03.2025;Daire 4 aidat;750;;750\n06.03.2025;Asansör bakımı;;900;-150',
  ],
  ['Ay;Aidat;Elektrik;Asansör;Temizlik\nMart;750;300;400;200'],
  ['Tarih;Açıklama;Gelir;Gider\n05.03.2025;Yakıt avansı;750;\n06.03.2025;Merdiven temizliği;;900'],
])('a building’s plain book asks nothing: %s', (list) => {
  const { entries, doubts, unclear } = read(list, null, 'isletme', true);
  expect([doubts, unclear]).toEqual([[], []]);
  expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual(
    list.startsWith('Ay') ? [750, 300, 400, 200] : [750, 900],
  );
});

test.each([
  'Tarih;Simit Ciro;Un\n01.04.2025;400;130\n02.04.2025;300;90',
  'Tarih;Ekmek Satış;Maya;Elektrik\n01.04.2025;400;130;50\n02.04.2025;300;90;0',
  'Tarih;Hasılat;Yakıt;Yevmiye;Giderler;Net\n01.04.2025;4.000;1.300;500;1.800;2.200\n02.04.2025;3.000;900;400;1.300;1.700',
  'Tarih;Alış;Satış;Fark\n01.04.2025;4.000;5.300;1.300\n02.04.2025;3.000;;0\n03.04.2025;2.000;2.900;900',
  'Tarih;Nakit;Kart;Toplam Satış;KDV;Gider\n01.04.2025;370;730;1.100;100;70\n02.04.2025;1.230;970;2.200;200;95',
  'Kalem;Ocak;Şubat;Mart\nSatış;9.000;9.500;9.900\nKira;1.500;1.500;1.500\nElektrik;200;210;190',
  'Tarih;Nakit;Kart;Getir;Ciro;KDV;Gider\n01.04.2025;370;610;120;1.100;100;70\n02.04.2025;1.230;570;400;2.200;200;95',
])('what was sold and spent each day asks nothing: %s', (list) => {
  expect(read(list).doubts).toEqual([]);
});

test.each([
  ['Yakıt;Yevmiye;Giderler', '2.000;2.000', '1.300;1.700'],
  ['Süt;Kahve;Toplam Gider', '2.000;2.000', '1.300;1.700'],
  ['Yakıt;Yevmiye;Giderler', '200;2.000', '0;1.700'],
])('what the day’s result says that “%s” have in them counts once: %s', (costs, first, second) => {
  const { said, doubts } = read(
    `Tarih;Hasılat;${costs};Net\n01.04.2025;4.000;1.300;500;${first}\n02.04.2025;3.000;900;400;${second}`,
  );
  expect(doubts).toEqual([]);
  expect(said.slice(0, 4)).toEqual([
    '04-01 gelir 4000',
    '04-01 gider 1300',
    '04-01 gider 500',
    '04-01 gider 200',
  ]);
});

test('the VAT of a café’s takings is theirs though the sum of its days is rounded otherwise', () => {
  const days = Array.from(
    { length: 20 },
    (_, at) => `${at + 1}.03.2025;400;600,05;1.000,05;90,91;${at ? 0 : 70}`,
  );
  const { entries, skipped } = read(
    ['Tarih;Nakit;Kart;Ciro;KDV;Gider', ...days, 'Toplam;8.000;12.001;20.001;1.818,20;70'].join('\n'),
  );
  expect(entries.length).toBe(21);
  expect(skipped.length).toBe(0);
});

test.each<[string, string[], number[]]>([
  ['its day tells', ['5.500;05.03.2025', '54.000;'], [60_000]],
  ['what came of it tells', ['5.500;05.03.2025', '27.000;'], [30_000]],
  ['only what was paid later has a day', ['5.500;', '54.000;20.04.2025', '5.500;'], []],
])('a receipt may print “Tahsil edilen” before it is paid: %s', (_, received, owed) => {
  const rows = received.map((own) =>
    own.startsWith('5.500')
      ? `05.03.2025;Ece Su;5.000;0;500;${own}`
      : `26.03.2025;Şifa A.Ş.;60.000;12.000;6.000;${own}`,
  );
  const { entries } = read(
    ['Tarih;Hasta;Brüt;Stopaj;KDV;Tahsil Edilen;Tahsil Tarihi', ...rows].join('\n'),
    'gelir',
    'serbest_meslek',
  );
  expect(entries.flatMap((one) => (one.collected ? [] : one.amountMinor / 100))).toEqual(owed);
});

test.each([
  ['Ödeme', 'Kira', 'KDV Ekim', ['Kira']],
  ['Ödenen', 'Kira', 'KDV Ekim', ['Kira']],
  ['Fatura', 'Kira', 'KDV Ekim', ['Kira']],
  // How or whether it was paid, and numbers, tell nothing of it.
  ['Ödeme', 'Nakit', 'Kredi Kartı', ['Gider', 'Gider']],
  ['Ödeme', 'Ödendi', 'Bekliyor', ['Gider', 'Gider']],
  ['Fatura', 'ABC 12', 'ABC 13', ['Gider', 'Gider']],
])('below “%s” “%s” and “%s” tell what was paid for, or don’t', (heading, first, second, told) => {
  const list = `Tarih;${heading};Tutar\n05.03.2025;${first};900\n06.03.2025;${second};300`;
  expect(read(list, 'gider').entries.map(({ description }) => description)).toEqual(told);
});

test.each(['Ne için', 'Gider Kalemi'])('beside where the money went “%s” tells what for', (heading) => {
  const { said, skipped } = read(
    `Tarih;Nereye;${heading};Tutar\n05.03.2025;Enerjisa;Elektrik;1.200\n06.03.2025;Ziraat;Kredi anaparası;9.000`,
    'gider',
  );
  expect([said, skipped.map(({ rowNo }) => rowNo)]).toEqual([['03-05 gider 1200'], [3]]);
});

test('takings with their VAT hold the sales that add up to them', () => {
  const { said } = read(
    'Tarih;Yemek Satışı;İçecek Satışı;Hasılat;KDV\n01.04.2025;1.100;3.300;4.400;400\n02.04.2025;1.100;2.200;3.300;300',
    'gelir',
  );
  expect(said).toEqual(['04-01 gelir 4000 %10=400', '04-02 gelir 3000 %10=300']);
});

test.each([
  'Nakit;Kart\n05.03.2025;10;110;110;0\n06.03.2025;20;240;40;200',
  'Tahsil Edilen\n05.03.2025;10;110;110\n06.03.2025;20;240;240',
])('what customers paid beside a rate has its VAT in it: %s', (list) => {
  const { said, doubts } = read(`Tarih;KDV %;Tutar;${list}`, 'emtia_satis');
  expect(said).toEqual(['03-05 emtia_satis 100 %10=10', '03-06 emtia_satis 200 %20=40']);
  expect(doubts).toEqual([]);
});

test.each([
  ['a grocer’s takings', 'Ürün;KDV %;Ciro', 'Peynir;10;1.061', '47.11.01', [964.55, 96.45], false],
  ['what was paid at once', 'İşlem;KDV %;Tutar;Ödeme', 'Dolgu;10;1.061;Kart', null, [964.55, 96.45], false],
  ['a price that says so', 'Ürün;KDV %;Tutar (KDV dahil)', 'Ot;10;1.061', null, [964.55, 96.45], false],
  ['an invoice', 'Fatura No;Tutar;KDV %', 'A1;1.061;10', null, [1_061, 106.1], false],
  ['work for firms', 'Müşteri;Tutar;KDV %', 'Ak Ltd;1.061;10', null, [1_061, 106.1], false],
  ['a row called a sale', 'Tür;Tutar;KDV %', 'Satış;1.061;10', '47.11.01', [964.55, 96.45], false],
  [
    'the tax office’s own list',
    'Belge No;Kayıt Türü;Tutar;KDV Oranı (%)',
    'A1;Satış;1.061;10',
    '47.11.01',
    [1_061, 106.1],
    false,
  ],
  ['a patient’s fee', 'Hasta;Tutar;KDV %', 'Ali;1.061;10', null, [1_061, 106.1], true],
  ['a grocer’s invoice', 'Fatura No;Tutar;KDV %', 'A1;1.061;10', '47.11.01', [1_061, 106.1], true],
])('beside a rate alone %s holds its VAT, or not, or asks', (_, headings, row, naceCode, sums, isAsked) => {
  const period = { ...PERIOD, naceCode };
  const list = `Tarih;${headings}\n05.03.2025;${row}`;
  const { entries, doubts } = read(list, 'gelir', 'isletme', false, period);
  expect(entries.map((one) => [one.amountMinor / 100, one.vatMinor / 100])).toEqual([sums]);
  expect(doubts).toEqual(isAsked ? [expect.stringContaining('içlerinde mi üstlerinde mi')] : []);
});

test.each([
  ['Tutar (KDV dahil);İndirim (KDV dahil);Ödenen (KDV dahil);KDV %', '600;60;540;20', null],
  ['KDV %;Ödenen (KDV dahil);İndirim (KDV dahil);Tutar (KDV dahil)', '20;540;60;600', null],
  ['Tutar (KDV dahil);İndirim;Nakit;Kart;KDV %', '600;60;300;240;20', null],
  ['Tutar;İndirim;Nakit;Kart;KDV %', '600;60;300;240;20', null],
  ['Fatura No;Tutar;KDV %;İskonto;Genel Toplam', '1;500;20;50;540', null],
  ['Tutar (KDV dahil);İndirim (KDV dahil);KDV %', '540;60;20', 'İndirim (KDV dahil)” sütunu okunmadı'],
])('a discount bears no VAT, whatever proves it: %s', (headings, row, asked) => {
  const { entries, doubts } = read(`Tarih;${headings}\n05.03.2025;${row}`, 'gelir');
  expect(entries.map((one) => [one.amountMinor, one.vatMinor])).toEqual([[450_00, 90_00]]);
  expect(doubts).toEqual(asked ? [expect.stringContaining(asked)] : []);
});

test.each([
  ['Müvekkil;Brüt Ücret;Ödenen', '10.000;8.000', 2_000, false],
  ['Müvekkil;Ücret;Ödenen', '10.000;8.000', 2_000, true],
  ['Müvekkil;Brüt Ücret;KDV;Ödenen', '10.000;1.000;9.000', 2_000, false],
  ['Müvekkil;Brüt Ücret;Ödenen;Kalan', '10.000;8.000;2.000', 0, false],
  ['Hasta;Ücret;Ödenen', '10.000;8.000', 0, false],
])(
  'a fifth of each fee that wasn’t paid is the tax withheld of it, or owed: %s',
  (headings, row, tax, isAsked) => {
    const list = `Tarih;${headings}\n05.03.2025;Ali;${row}\n06.03.2025;Ece;${row}`;
    const { entries, doubts } = read(list, 'gelir', 'serbest_meslek');
    const owed = entries.filter(({ collected }) => !collected);
    expect(entries[0]?.withholdingMinor).toBe(tax * 100);
    expect(owed.map(({ amountMinor }) => amountMinor)).toEqual(tax ? [] : [2_000_00, 2_000_00]);
    expect(doubts).toEqual(isAsked ? [expect.stringContaining('(toplam 4.000,00 ₺: Ücret)')] : []);
  },
);

test.each([
  ['Reçete No;Reçete Tutarı;SGK Payı;Hasta Katılım Payı', []],
  ['Hasta;Tutar;Hasta Payı;Sigorta Payı', []],
  ['Hasta;Ücret;Klinik Payı;Hekim Payı', [expect.stringContaining('Klinik Payı, Hekim Payı')]],
])('what shares come to counts once: %s', (headings, asked) => {
  const list = `Tarih;${headings}\n05.03.2025;1;1.000;800;200\n06.03.2025;2;2.000;1.600;400`;
  const { said, doubts } = read(list, 'gelir');
  expect(said).toEqual(['03-05 gelir 1000', '03-06 gelir 2000']);
  expect(doubts).toEqual(asked);
});

test('an owner’s income tax in the result of his months isn’t to be made a cost', () => {
  const { doubts } = read(
    'Ay;Satış;Mal Alışı;Kira;Gelir Vergisi;Kalan\nEkim;100.000;60.000;10.000;0;30.000\nKasım;110.000;70.000;10.000;4.000;26.000',
  );
  expect(doubts).toEqual([expect.stringMatching(/Gelir Vergisi\. Mükellefin kendi vergisi.* doğrudur/)]);
});

test('what a patient paid of a fee and its VAT is no purchase', () => {
  const { said } = read(
    'Tarih;Hasta;Muayene Ücreti;KDV %10;Alınan;Kalan\n10.02.2025;Ece Su;5.500;550;6.050;0\n18.07.2025;Can Er;9.800;980;5.390;5.390',
    'gelir',
  );
  expect(said).toEqual(['02-10 gelir 5500 %10=550', '07-18 gelir 9800 %10=980']);
});

test.each([
  ['Çay Satışı', 'Kahve'],
  ['Yağ Satışı', 'Yıkama'],
  ['Un Satışı', 'Maya'],
])('what stands beside “%s” may be sold, too: %s', (sold, other) => {
  const list = `Tarih;${sold};${other};Elektrik\n01.04.2025;400;300;50\n02.04.2025;300;250;0`;
  expect(read(list).doubts).toEqual([expect.stringContaining(other)]);
});

test.each([
  [
    'that of each row where it also stands beside purchases alone',
    '1.000;10;\n03.03.2025;;20;500',
    '%20=100',
    [],
  ],
  [
    'asked about where both stand in one row',
    '1.000;10;500',
    '',
    [expect.stringContaining('alışlar KDV’siz alındı (toplam 500,00')],
  ],
  [
    'asked about where one rate fills the column',
    '1.000;10;200\n03.03.2025;;10;500',
    '',
    [expect.stringContaining('alışlar KDV’siz alındı (toplam 700,00')],
  ],
])('a VAT rate between sales and purchases is %s', (_, list, vat, asked) => {
  const { said, doubts } = read(`Tarih;Satış (KDV hariç);KDV Oranı;Alış\n02.03.2025;${list}`);
  expect(said.at(-1)?.slice(6)).toBe(`emtia_alis 500${vat && ` ${vat}`}`);
  expect(doubts).toEqual(asked);
});

test.each([
  ['Daire;Kiracı;Ocak;Şubat\nDaire 3;Ece Su;500;', 'Daire 3 Ece Su · Ocak kirası'],
  ['2025 KİRA GELİRLERİ\nDaire;Ocak;Şubat\nDaire 3;500;', 'Daire 3 · Ocak kirası'],
  ['Plaka;Kiracı;Ocak;Şubat\n34 T 12;Ece Su;500;', '34 T 12 Ece Su · Ocak'],
  ['Öğrenci;Ocak;Şubat\nEce Su;500;', 'Ece Su · Ocak'],
  ['Ödeme Tarihi;Kiracı;Taşınmaz;Brüt Kira;Stopaj\n05.01.2025;Ece Su;Daire 3;500;0', 'Kira · Daire 3'],
])('what tenants paid for their homes is called rent: %s', (list, name) => {
  expect(read(list, 'gelir').entries.map(({ description }) => description)).toEqual([name]);
});

test.each(['Tarih;Kiracı;Ele Geçen;Stopaj', 'Tarih;Yazar;Yatan Para;Stopaj'])(
  'what the tax has left of a fee proves the fee, whatever it is called: %s',
  (headings) => {
    const { entries } = read(`${headings}\n05.03.2025;Ak Ltd.;32.800;8.200\n06.03.2025;Ece Su;900;`, 'gelir');
    expect(entries.map(({ amountMinor }) => amountMinor / 100)).toEqual([41_000, 900]);
  },
);

const LET = 'Tarih;Açıklama;Gelir;Gider\n05.02.2025;Dükkan kirası;';
test.each([
  [
    'withheld from the gross rent',
    `${LET}39.000;\n05.02.2025;Stopaj kesintisi;;7.800`,
    [['gelir', 39_000, 7_800]],
  ],
  ['withheld from the net rent', `${LET}31.200;\n06.02.2025;Kira stopajı;7.800;`, [['gelir', 39_000, 7_800]]],
  [
    'that he withholds himself',
    `${LET}39.000;\n05.02.2025;Depo kirası;;39.000\n05.02.2025;Kira stopajı;;7.800`,
    [
      ['gelir', 39_000, 0],
      ['gider', 39_000, 0],
      ['gider', 7_800, 0],
    ],
  ],
  [
    'of a loan’s interest that is a home’s',
    `${LET}39.000;\n05.02.2025;Daire konut kredisi faizi;;900\n05.02.2025;Dükkan kredi faizi;;800`,
    [
      ['gelir', 39_000, 0],
      ['kkeg', 900, 0],
      ['gider', 800, 0],
    ],
  ],
  [
    'of a rent that is owed',
    'Tarih;Kiracı;Kira;Yatan;Kalan\n05.02.2025;Ece Su;900;800;100',
    [
      ['gelir', 800, 0],
      ['gelir', 100, 0],
    ],
  ],
])('a landlord’s list tells the part %s', (_, list, entries) => {
  const own = read(list, null).entries;
  expect(
    own.map(({ kind, amountMinor, withholdingMinor }) => [kind, amountMinor / 100, withholdingMinor / 100]),
  ).toEqual(entries);
});

test.each([
  ['Kesilen stopaj', ['01-26 gelir 10000']],
  ['Muayenehane stopajı', ['01-26 gelir 10000', '01-26 gider 2000']],
  ['Stopaj ödemesi', ['01-26 gelir 10000', '01-26 gider 2000']],
])('beside a fee of the same day “%s” is told from what he withheld himself', (tax, said) => {
  const list = `Tarih;Açıklama;Gelir;Gider\n26.01.2025;Vekalet ücreti;10.000;\n26.01.2025;${tax};;2.000`;
  const own = read(list, null, 'serbest_meslek');
  expect(own.said).toEqual(said);
  expect(own.unclear.join()).not.toContain('Kesilen');
});

test('a lecturer’s wage in a list of fees is told by its tax, and a shop’s interest stays income', () => {
  const list = `Tarih;Açıklama;Tutar;KDV;Stopaj
05.03.2025;Bütçe danışmanlığı;22.000;4.400;4.400
06.03.2025;Köşe yazısı telifi;10.000;0;1.700
07.03.2025;Panel konuşması;8.000;1.600;1.200
15.03.2025;Ders ücreti;7.500;0;1.125`;
  const ofFees = read(list, 'gelir', 'serbest_meslek');
  expect(ofFees.entries.map(({ amountMinor }) => amountMinor / 100)).toEqual([22_000, 10_000, 8_000]);
  expect(ofFees.skipped).toMatchObject([{ rowNo: 5, reason: expect.stringContaining('ücret, faiz') }]);
  const ofShop = read(list.replace('Ders ücreti', 'Vadeli hesap faizi'), 'gelir');
  expect(ofShop.entries.at(-1)?.amountMinor).toBe(7_500_00);
});

test('money without VAT that a payer gave is asked about beside sales that bear it', () => {
  const sales = Array.from({ length: 20 }, (_, at) => `${at + 10}.03.2025;Gelir;Ece Su;Tasarım;900;180`);
  const others = [
    '11.03.2025;Gelir;Borsa;Kripto satışı;40.000;0',
    '12.03.2025;Gelir;Eski işyeri;Kıdem tazminatı;30.000;0',
    '12.03.2025;Gelir;Ak Sigorta;Hasar tazminatı;7.000;0',
    '12.03.2025;Gelir;Banka;Vadeli hesap faizi;900;0',
    '12.03.2025;Gelir;Acme GmbH;Mobil uygulama;40.000;0',
    '12.03.2025;Gelir;Nur Ak;Dergi;90;0',
    '13.03.2025;Gider;Can Er;Kira;5.000;0',
  ];
  const unclear = (...rows: string[]) =>
    read(['Tarih;Tür;Karşı Taraf;Açıklama;Tutar;KDV', ...rows, ...others].join('\n')).unclear;
  expect(unclear(...sales)).toEqual([
    expect.stringMatching(/2 kayıt gelir sayıldı: “Kripto satışı” .*“Kıdem tazminatı”/),
  ]);
  expect(unclear()).toEqual([]);
});

test('what villagers pay of a shop’s credit book is asked about each month, whatever it is called', () => {
  const months = ['01', '02', '03'];
  const unsure = (times: number, payer: string, text: string) => {
    const rows = months
      .slice(0, times)
      .flatMap((month) => [
        `28.${month}.2025;Satış;Z-${month};Müşteriler;Gıda;9.000;90`,
        `28.${month}.2025;Satış;Z-${month};Müşteriler;İçecek;4.000;800`,
        `28.${month}.2025;Satış;;Müşteriler;Sigara satışı;8.000;0`,
        `28.${month}.2025;Gelir;;${payer};${text};1.000;0`,
        `28.${month}.2025;Gider;;Ali Ak;Dükkan kirası;900;0`,
      ]);
    const list = ['Tarih;Tür;Belge No;Cari;Açıklama;Tutar;KDV', ...rows, '29.03.2025;Gelir;;Banka;Faiz;70;0'];
    const { doubts, unclear } = read(list.join('\n'));
    return [...doubts, ...unclear];
  };
  expect(unsure(3, 'Köylüler', 'Veresiye defterinden ödenenler')).toEqual([
    expect.stringContaining('(toplam 3.000,00'),
  ]);
  expect(unsure(1, 'Köylüler', 'Deftere yazılanların parası')).toEqual([
    expect.stringContaining('1 kayıt gelir sayıldı'),
  ]);
  expect(unsure(3, 'Köylüler', 'Deftere yazılanların parası')).toEqual([
    expect.stringContaining('3 kayıt gelir sayıldı'),
  ]);
  expect(unsure(3, 'Öğrenciler', 'Öğrenci hesaplarının ödemesi')).toHaveLength(1);
  expect(unsure(3, 'Mahalle müşterileri', 'Veresiye defterinden tahsil edilen')).toEqual([
    expect.stringContaining('(toplam 3.000,00'),
  ]);
  expect(unsure(1, 'Ali Ak', 'Kepenk tamirinin yarısı')).toEqual([]);
  expect(unsure(3, '', 'Ciro primi ödemesi')).toEqual([]);
});

test('cigarettes without VAT beside a shop’s other sales are no money of another kind', () => {
  const days = ['01', '02', '03'].flatMap((day) => [
    `${day}.03.2025;Gelir;Muhtelif;Günlük Z %1;1.000;10`,
    `${day}.03.2025;Gelir;Muhtelif;Günlük Z %20;2.000;400`,
    `${day}.03.2025;Gelir;Köy kahvesi;Sigara;800;0`,
  ]);
  const list = ['Tarih;Tür;Cari;Açıklama;Tutar;KDV', ...days, '28.03.2025;Gider;Ali Ak;Dükkan kirası;900;0'];
  expect(read(list.join('\n')).unclear).toEqual([]);
});

test('a cash book’s interest and grants say what they are', () => {
  const list =
    'Tarih;Açıklama;Gelir;Gider\n05.03.2025;Banka faizi;900;\n06.03.2025;İşkur desteği;700;\n07.03.2025;Ali;600;\n08.03.2025;Kira;;90';
  expect(read(list).unclear).toEqual([expect.stringContaining('1 kayıt gelir sayıldı: “Ali”')]);
});

test('a till’s tobacco, which bears no VAT, leaves money without a paper in question', () => {
  const list = `Tarih;Tür;Belge No;Cari;Açıklama;Tutar;KDV
04.03.2025;Satış;Z-1;Müşteriler;Gıda;5.000;50
05.03.2025;Satış;Z-1;Müşteriler;İçecek;3.000;600
05.03.2025;Satış;Z-1;Müşteriler;Tütün;800;0
06.03.2025;Satış;Z-2;Müşteriler;Gıda;4.000;40
06.03.2025;Satış;Z-2;Müşteriler;Tütün;900;0
31.03.2025;Gelir;;Tez Dağıtım;Kapıda alınanlar;1.000;0`;
  expect(read(list).unclear).toEqual([expect.stringContaining('“Kapıda alınanlar” 1.000,00 ₺')]);
});

test('court costs of a client whose advance counts for nothing are asked about, and no others', () => {
  const list = `Tarih;Tür;Karşı Taraf;Açıklama;Tutar
05.03.2025;Gelir;Hülya Sarı;Mart dava masraf avansı ödemesi;6.000
05.03.2025;Gelir;Beyaz Ltd. Şti.;Dava masraf avansı;3.000
06.03.2025;Gider;PTT;Sarı dosyası tebligat gideri;500
07.03.2025;Gider;Adliye;Baran dava harcı ödemesi;900
07.03.2025;Gider;Dil Ltd. Şti.;Mart dava tercümesi;700
08.03.2025;Gider;Sarı Kırtasiye;Dosya ve klasör;400`;
  const { doubts } = read(list, null, 'serbest_meslek');
  expect(doubts).toEqual([expect.stringMatching(/toplam 500,00 ₺\): “Sarı dosyası tebligat gideri”/)]);
});

test.each(['Müvekkil Adı', 'Müşteri Adı', 'Müvekkil / Firma'])(
  'what was paid out of the advance of whom “%s” names is asked about',
  (heading) => {
    const list = `Tarih;Tür;Belge No;${heading};Açıklama;Tutar
05.03.2025;Gelir;;Hülya Sarı;Masraf avansı;6.000
06.03.2025;Gider;M7;Hülya Sarı;Bilirkişi ücreti;500`;
    expect(read(list, null, 'serbest_meslek').doubts).toEqual([
      expect.stringContaining('“Bilirkişi ücreti”'),
    ]);
  },
);

test('what a lawyer receives for a client and hands on is asked about, but not his fee', () => {
  const list = `Tarih;Müvekkil;Açıklama;Gelir;Gider
05.03.2025;Ali Ak;İcra vekalet ücreti tahsilatı;900;
06.03.2025;Ali Ak;İcra dosyası tahsilatı;8.000;
07.03.2025;Ali Ak;Müvekkile ödeme;;8.000`;
  expect(read(list, null, 'serbest_meslek').doubts).toEqual([
    expect.stringMatching(/^2 kayıt.*“İcra dosyası tahsilatı”, “Müvekkile ödeme”/),
  ]);
});

test.each(['Müvekkil Adı', 'Müşteri', 'Ad Soyad'])(
  'a list that has only “%s” tells there what is no income, too',
  (who) => {
    // Its first row may still lack its amount.
    const list = `Tarih;${who};Tutar\n04.03.2025;Ali Ak;\n05.03.2025;Emanet Oto Ltd. Şti.;5.000\n07.03.2025;Masraf avansı;3.000`;
    expect(read(list, 'gelir', 'serbest_meslek').said).toEqual(['03-05 gelir 5000']);
  },
);

test('what lacks to a list’s total are the deleted rows, and none that were left out', () => {
  const list = 'Tarih;Açıklama;Tutar\n05.03.2025;Elektrik;900\n26.03.2025;KDV ödemesi;18.460\nToplam;;24.160';
  expect(read(list, 'gider').doubts).toEqual([
    expect.stringMatching(/toplamı 24\.160,00 ₺, okunan 19\.360,00 ₺\. Dosyadan satır sildiyseniz/),
  ]);
});

test('a thousand rows whose invoices tell sales from purchases are read at once', () => {
  const rows = Array.from({ length: 1000 }, (_, at) => [
    '05.01.2025',
    `A${at}`,
    at % 2 ? 'Satış' : 'Gider',
    'Kumaş',
    500,
    100,
  ]);
  const [sheet] = prepareBookSheets(
    [{ name: '', rows: [['Tarih', 'Belge No', 'Tür', 'Açıklama', 'Tutar', 'KDV'], ...rows] }],
    PERIOD,
  );
  expect(sheet?.rows).toHaveLength(1001);
});

test('a sum that no word tells, and which counted beside its parts, is asked about', () => {
  const list = 'Tarih;Satış;Kira;Yakıt;Genel\n05.03.2025;5000;1000;120;1120\n06.03.2025;4000;500;130;630';
  expect(read(list).doubts.join()).toContain('öbürlerinden çıkıyor (toplam 1.750,00 ₺): Genel.');
});

test.each([
  ['Açıklama;Tutar;Ek Tutar', 'Ders;1000;620', 'Ders;500;130', 'gelir', '750,00 ₺): Ek Tutar.'],
  ['Açıklama;Tutar;İkinci Tutar', 'Ders;1000;', 'Ders;;530', 'gelir', '530,00 ₺): İkinci Tutar.'],
  [
    'Z No;Matrah;KDV;Masa Servisi',
    '1;1000;100;620',
    '2;500;50;130',
    'emtia_satis',
    '750,00 ₺): Masa Servisi.',
  ],
  ['Gelir;Gider;Cari Tahsilat', '1000;200;1620', '500;100;1130', null, '2.750,00 ₺): Cari Tahsilat.'],
  ['Satış;Kira;Diğer Ödeme', '1000;200;620', '500;100;130', null, '750,00 ₺): Diğer Ödeme.'],
  ['Açıklama;Tutar;Nakit;Kart;Kalan', 'Ders;1000;300;400;300', 'Ders;500;100;400;0', 'gelir', null],
  ['Açıklama;Miktar;Birim Fiyat;Tutar', 'Un;10;120;1200', 'Tuz;5;300;1500', 'emtia_alis', null],
] as const)(
  'a column of money is in the entries, follows from them or is asked about: %s',
  (headings, first, second, kind, asked) => {
    const { doubts } = read(`Tarih;${headings}\n05.03.2025;${first}\n06.03.2025;${second}`, kind);
    expect(doubts.filter((doubt) => doubt.startsWith('Ne gelir ne gider'))).toEqual(
      asked ? [expect.stringContaining(asked)] : [],
    );
  },
);

test.each([
  ['Danışan;Ücret;Geldiği Gün', 'A;1000;07.01.2025', 'B;2000;', 'serbest_meslek', false, '2.000,00 ₺'],
  ['Kiracı;Kira;Hesapta', 'A;9000;07.01.2025', 'A;9500;', 'isletme', false, '9.500,00 ₺'],
  ['Daire;Aidat;Hesapta', '1;900;07.01.2025', '2;800;', 'isletme', true, '800,00 ₺'],
  ['Danışan;Ücret;Kontrol Günü', 'A;1000;07.02.2025', 'B;2000;', 'serbest_meslek', false, null],
  ['Müvekkil;Ücret;Duruşma Tarihi', 'A;1000;07.02.2025', 'B;2000;', 'serbest_meslek', false, null],
  ['Kiracı;Kira;Zam Tarihi', 'A;9000;01.07.2025', 'A;9000;', 'isletme', false, null],
  ['Hasta;Ücret;Banka;Nakit', 'A;1000;x;', 'B;2000;;x', 'serbest_meslek', false, null],
  ['Hasta;Ücret;Banka;Makbuz', 'A;1000;x;x', 'B;2000;;x', 'serbest_meslek', false, '2.000,00 ₺'],
  ['Müşteri;Tutar;Ödeme Günü', 'A;1000;07.02.2025', 'B;2000;', 'isletme', false, null],
  ['Kiracı;Kira;Kalan', 'A;9000;4000', 'B;9500;9500', 'isletme', false, '13.500,00 ₺'],
  ['Kiracı;Kira;Kalan', 'A;9000;10000', 'A;9000;19000', 'isletme', false, null],
] as const)(
  'where money counts once it came, an unread column that may tell so is asked about: %s',
  (headings, first, second, bookType, livesOfDues, asked) => {
    const list = `Tarih;${headings}\n05.01.2025;${first}\n06.01.2025;${second}`;
    const { doubts } = read(list, 'gelir', bookType, livesOfDues);
    expect(doubts).toEqual(
      asked ? [expect.stringMatching(`tahsil edilmiş sayıldı.* \\(toplam ${asked}\\)`)] : [],
    );
  },
);

test.each([
  ['Danışan;Boy;Kilo;Ücret', 'A;178;92,5;1500', 'B;165;70,4;1500', 'serbest_meslek'],
  ['Plaka;Model;Yapılan İş;Tutar', '34 AB 1;2015;Fren;1500', '34 AB 2;2019;Yağ;1500', 'isletme'],
  ['Müşteri;Satış', '213;1500', '236;1500', 'isletme'],
  ['Üye;Aidat Yılı;Aidat Tutarı', 'A;2025;1500', 'B;2025;1500', 'isletme'],
  ['Öğrenci;Ders Süresi;Ücret', 'A;90;1500', 'B;120;1500', 'serbest_meslek'],
  ['Kiracı;Emlak Değeri;Kira', 'A;3000000;1500', 'A;3000000;1500', 'isletme'],
] as const)(
  'what a row measures or counts is no money and not asked about: %s',
  (headings, first, second, bookType) => {
    const parsed = read(`Tarih;${headings}\n05.01.2025;${first}\n06.01.2025;${second}`, 'gelir', bookType);
    expect(parsed.entries.map(({ amountMinor }) => amountMinor)).toEqual([1500_00, 1500_00]);
    expect([...parsed.doubts, ...parsed.questions]).toEqual([]);
  },
);

test('costs that come to the turnover behind them are asked about as what was sold', () => {
  const { questions } = read(
    'Tarih;Kırtasiye;Oyuncak;Gelir;İade;Harcama\n05.01.2025;2500;300;2800;50;150\n06.01.2025;1800;400;2200;0;0',
  );
  expect(questions.map(({ found }) => found)).toContain(
    'Gider sayılan sütunlar her satırda yanlarındaki gelire eşit (toplam 5.000,00 ₺): Kırtasiye, Oyuncak.',
  );
});

test.each([
  ['Kiracı;Kira;Kalan', 'Ali;18000;0', 'Ece;16000;16000', 'isletme', false, 18000],
  ['Kiracı;Aylık Kira;Ödenen Tutar', 'Ali;18000;18000', 'Ece;16000;10000', 'isletme', false, 28000],
  ['Malik;Aylık Aidat;Kalan Borç', 'Ali;1500;200', 'Ece;1500;1000', 'isletme', true, 1800],
  ['Malik;Aylık Aidat;Ödenen', 'Ali;1500;1500', 'Ece;1500;0', 'isletme', true, 1500],
  ['Müvekkil;Ücret;Kalan', 'Ali;18000;0', 'Ece;16000;6000', 'serbest_meslek', false, 28000],
  [
    'Dosya;Vekalet Ücreti;Müvekkil Ödemesi;Kalan Ücret',
    'A;9000;7000;2000',
    'B;5000;5000;0',
    'serbest_meslek',
    false,
    12000,
  ],
  ['Daire;Aidat;Gecikme;Toplam;Ödenen', '1;1000;50;1050;1050', '2;1000;0;1000;1000', 'isletme', true, 2050],
  ['Kiracı;Kira;Ödenen', 'Ali;9000;9000', 'Ali;9000;0\n05.03.2025;Ali;9000;18000', 'isletme', false, 27000],
  ['Danışan;Ücret;Kalan', 'Ali;1500;3', 'Ece;1500;0', 'serbest_meslek', false, 3000],
  ['Hasta;Tedavi Ücreti;Kalan Tedavi Ücreti', 'Ali;900;900', 'Ece;800;0', 'serbest_meslek', false, 800],
  ['Hasta;Ücret;İndirim', 'Ali;900;0', 'Ece;800;0', 'serbest_meslek', false, 1700],
  [
    'Müvekkil;Toplam Ücret;Peşinat;Kalan Ücret',
    'Ali;900;300;600',
    'Ece;800;800;0',
    'serbest_meslek',
    false,
    1100,
  ],
  [
    'Hasta;Tedavi Bedeli;Ön Ödeme;Kalan Tutar',
    'Ali;900;300;600',
    'Ece;800;800;0',
    'serbest_meslek',
    false,
    1100,
  ],
  [
    'Müvekkil;Vekalet Ücreti;Masraf;Ödenen;Kalan',
    'Ali;900;50;350;600',
    'Ece;800;50;850;0',
    'serbest_meslek',
    false,
    1100,
  ],
  ['Müvekkil;Vekalet Ücreti;Masraf;Ödenen', 'Ali;900;50;0', 'Ece;800;50;850', 'serbest_meslek', false, 800],
  ['Kiracı;Kira;Tamirat;Kalan', 'Ali;9000;0;9000', 'Ece;8000;8000;0', 'isletme', false, 17000],
  [
    'Malik;Aidat;Yakıt;Toplam Borç;Ödeme;Kalan',
    'Ali;900;800;1700;1700;0',
    'Ece;900;800;1700;1000;700',
    'isletme',
    true,
    2700,
  ],
  [
    'Makbuz No;Malik;Toplam Borç;Aidat;Isınma;Su;Yatan',
    '71;Ali;1800;900;800;100;1800',
    '72;Ece;1800;900;800;100;1000',
    'isletme',
    true,
    2800,
  ],
] as const)(
  'what came of a fee, a rent or dues, or is still owed, decides how much of it counts: %s',
  (headings, first, second, bookType, livesOfDues, received) => {
    const list = `Tarih;${headings}\n05.01.2025;${first}\n06.01.2025;${second}`;
    const { entries } = read(list, 'gelir', bookType, livesOfDues);
    const came = entries.filter(({ kind, collected }) => kind === 'gelir' && collected);
    expect(came.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(received * 100);
  },
);

test('a rent that was paid with the next one raises no question', () => {
  const list =
    'Tarih;Kiracı;Kira;Ödenen\n05.01.2025;Ali;9000;9000\n05.02.2025;Ali;9000;0\n05.03.2025;Ali;9000;18000';
  expect(read(list).doubts).toEqual([]);
});

test.each(['Toplam', 'Yekün', 'Yekûn'])('%s beside rents is their total, and no further money', (total) => {
  const { said, doubts } = read(
    `Ay;Daire Kirası;Otopark Kirası;${total}\nOcak 2025;20.000;2.000;22.000\nŞubat 2025;20.000;2.500;22.500`,
    'gelir',
  );
  expect(said).toEqual(['01-31 gelir 20000', '01-31 gelir 2000', '02-28 gelir 20000', '02-28 gelir 2500']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Ev Kirası;Dükkan Kirası (Net);Stopaj', '20.000;32.000;8.000', 60_000, 0],
  ['Ev 1;Ev 2;Dükkan Net;Dükkan Stopaj', '20.000;16.000;32.000;8.000', 76_000, 0],
  ['Daire 1;Daire 2;Dükkan Net Kira;Stopaj', '20.000;16.000;32.000;8.000', 76_000, 0],
  [
    'Ev Kirası;İşyeri Brüt;İşyeri Stopaj;İşyeri Net;Toplam Ele Geçen',
    '20.000;40.000;8.000;32.000;52.000',
    60_000,
    0,
  ],
  ['Daire;Dükkan 1 Net;Dükkan 2 Net;Stopaj', '20.000;32.000;16.000;12.000', 80_000, 0],
  ['Ev Kirası;Dükkan (Brüt);Dükkan Stopaj', '20.000;40.000;8.000', 60_000, 0],
  ['Daire;Dükkan;Dükkan Stopaj', '20.000;32.000;8.000', 60_000, 0],
  ['Ciro;Dükkan Kirası (Net);Stopaj', '90.000;32.000;8.000', 90_000, 40_000],
])('a shop’s net rent and the tax withheld of it are one rent: %s', (headings, row, earned, spent) => {
  const { entries, questions } = read(`Ay;${headings}\nOcak 2025;${row}`, 'gelir');
  const sumOf = (isOwn: (kind: string) => boolean) =>
    entries.reduce((sum, { kind, amountMinor }) => sum + (isOwn(kind) ? amountMinor / 100 : 0), 0);
  expect([sumOf((kind) => kind !== 'gider'), sumOf((kind) => kind === 'gider')]).toEqual([earned, spent]);
  expect(questions).toEqual([]);
});

test.each([
  ['Plaka;Giriş;Çıkış;Geçiş Ücreti;Bakiye', '33 A 1;Tarsus;Pozantı;305,00;2.000,00', 'gider', 305],
  ['Gider Kalemi;Ödenen', 'Asansör bakım;1.200', 'gider', 1200],
  ['Fiş No;Kime;Ödenen Tutar', '3;Kaya Gıda;1.200', 'gider', 1200],
  ['Z No;Kümülatif Toplam;Günlük Toplam;Günlük KDV', '812;1.806.600,00;6.600,00;600,00', 'emtia_satis', 6000],
] as const)('the only column of a list that can be its amount is it: %s', (headings, row, kind, amount) => {
  const { entries } = read(`Tarih;${headings}\n05.03.2025;${row}`, kind);
  expect(entries.map((entry) => [entry.kind, entry.amountMinor / 100])).toEqual([[kind, amount]]);
});

test('a tenant who pays last month’s rent, too, doesn’t pay for the others', () => {
  const { entries, doubts, questions } = read(
    'Tarih;Kiracı;Kira;Ödenen;Kalan\n04.02.2025;Ali;18.000;36.000;0\n05.02.2025;Ece;16.000;0;16.000',
    'gelir',
  );
  expect(entries.map(({ amountMinor, collected }) => [amountMinor / 100, collected])).toEqual([
    [18_000, true],
    [16_000, false],
  ]);
  expect([...doubts, ...questions]).toEqual([expect.stringContaining('fazlası (18.000,00 ₺) sayılmadı')]);
});

test.each([
  [
    'a stay is earned when its guest leaves',
    'Giriş Tarihi;Çıkış Tarihi;Misafir;Tutar\n30.03.2025;02.04.2025;Anna;9.000',
    '04-02 gelir 9000',
  ],
  [
    'days over “Giriş” and “Çıkış” are no money',
    'Giriş;Çıkış;Misafir;Gece;Tutar\n30.03.2025;02.04.2025;Anna;3;9.000',
    '04-02 gelir 9000',
  ],
  [
    'check-in and check-out are the days of a stay',
    'Check-in;Check-out;Misafir;Tutar\n30.03.2025;02.04.2025;Anna;9.000',
    '04-02 gelir 9000',
  ],
  [
    'a thing is mended when it leaves',
    'Giriş Tarihi;Cihaz;Müşteri;Çıkış Tarihi;Ücret\n30.03.2025;TV;Ali;02.04.2025;9.000',
    '04-02 gelir 9000',
  ],
  [
    'a hired car has earned its price when it comes back',
    'Plaka;Çıkış;Dönüş;Müşteri;Bedel\n34 AB 1;30.03.2025;02.04.2025;Ali;9.000',
    '04-02 gelir 9000',
  ],
  ['the only day of a stay is its own', 'Giriş;Misafir;Tutar\n02.04.2025;Ali;9.000', '04-02 gelir 9000'],
  [
    'a lorry has earned its freight when it arrives',
    'Çıkış Tarihi;Varış Tarihi;Plaka;Navlun\n30.03.2025;02.04.2025;34 AB 1;9.000',
    '04-02 gelir 9000',
  ],
  [
    'an advance and the rest make the freight',
    'Tarih;Firma;Avans;Bakiye Ödemesi;Navlun Toplamı\n05.03.2025;Aras;2.000;7.000;9.000',
    '03-05 gelir 9000',
  ],
  [
    'what came counts, and not what was planned',
    'Tarih;Hedef;Gerçekleşen;Fark\n05.03.2025;10.000;9.000;-1.000',
    '03-05 gelir 9000',
  ],
  [
    'beside a product and its rate the only money is its price',
    'Satış Tarihi;Barkod;Ürün;Adet;KDV Oranı (%);Toplam Tutar\n05.03.2025;8690000000017;Süt;2;0;80,80',
    '03-05 gelir 80.8',
  ],
  [
    'a single payment of a bank statement is a cost',
    'Tarih;Açıklama;İşlem Tutarı;Bakiye\n20.10.2025;PERSONEL MAAŞ ÖDEMESİ KALFA;-28.000,00;122.000,00',
    '10-20 gider 28000',
  ],
  [
    'of a rent an owner declares his share',
    'Tarih;Kiracı;Kira;Eşimin Payı;Benim Payım\n03.03.2025;Ali Er;20.000;12.000;8.000',
    '03-03 gelir 8000',
  ],
  [
    'also of a month’s',
    'Ay;Kiracı;Kira;Eşimin Payı;Benim Payım\nMart;Ali Er;20.000;12.000;8.000',
    '03-31 gelir 8000',
  ],
  [
    'or of a part that is told alone',
    'Tarih;Kiracı;Kira;%40 Payım\n03.03.2025;Ali Er;20.000;8.000',
    '03-03 gelir 8000',
  ],
  [
    '“KDV (Dahil)” that is a rate’s share is the VAT',
    'Tarih;Müşteri;Toplam Tutar;KDV (Dahil)\n03.03.2025;Ali Er;4.400;400',
    '03-03 gelir 4000 %10=400',
  ],
  [
    '“KDV Dahil” beside a net amount is the whole',
    'Tarih;Müşteri;Tutar;KDV Dahil\n03.03.2025;Ali Er;4.000;4.400',
    '03-03 gelir 4000 %10=400',
  ],
])('%s', (_, list, entry) => {
  expect(read(list, 'gelir').said).toEqual([entry]);
});

test.each([
  ['Kiracı;Toplam Kira;Ali Payı (%50);Ayşe Payı (%50)', 'herkes yalnız kendi payını bildirir'],
  ['Kiracı;Tutar;Ali Payı;Ayşe Payı', 'herkes yalnız kendi payını bildirir'],
  ['Kiracı;Kira;Ali;Ayşe', 'herkes yalnız kendi payını bildirir'],
  ['Hasta;Tutar;Klinik Payı;Benim Payım', 'Size yalnız payınız ödeniyorsa'],
  ['Hasta;Ciro;Klinik Payı (%50);Doktor Payı (%50)', 'Size yalnız payınız ödeniyorsa'],
])('whose share of an amount it is only its user knows: %s', (headings, asked) => {
  const list = `Tarih;${headings}\n03.03.2025;Can;20.000;10.000;10.000\n04.03.2025;Ece;18.000;8.000;10.000`;
  const { said, doubts } = read(list, 'gelir');
  expect(said).toEqual(['03-03 gelir 20000', '03-04 gelir 18000']);
  expect(doubts).toEqual([expect.stringContaining(asked)]);
  expect(doubts.join()).toContain(headings.split(';').slice(2).join(', '));
  // Once it is chosen, nothing more is asked.
  const own = read(list, 'gelir', 'isletme', false, PERIOD, null, { amount: 4, expenseAmount: undefined });
  expect([own.said, own.doubts]).toEqual([['03-03 gelir 10000', '03-04 gelir 10000'], []]);
});

test.each([
  [
    'what was paid in hand is no charge',
    'Tutar;Elden Alınan;Hesaba Geçen',
    '5.000;150;4.850',
    '8.000;260;7.740',
  ],
  [
    'what a supplier is kept is in his price',
    'Ödenen;Taşeron;Hakediş;Malzeme Kesintisi',
    '4.850;Can;5.000;150',
    '7.740;Ece;8.000;260',
  ],
])('%s', (_, headings, first, second) => {
  const list = `Tarih;${headings}\n05.03.2025;${first}\n06.03.2025;${second}`;
  const kind = headings.includes('Taşeron') ? 'gider' : 'gelir';
  expect(read(list, kind).said).toEqual([`03-05 ${kind} 5000`, `03-06 ${kind} 8000`]);
});

test.each([
  'Nakit;Kart;İkram;Adisyon Sayısı\n05.03.2025;5.200,50;3.100;120;184\n06.03.2025;4.100,50;2.900;80;171',
  'Ciro;Adisyon;İkram\n05.03.2025;8.300,50;184;120\n06.03.2025;7.000,50;171;80',
])('what a café gave away and how many bills there were are no costs: %s', (list) => {
  const { said, doubts } = read(`Tarih;${list}`, 'gelir');
  expect([said, doubts]).toEqual([['03-05 gelir 8300.5', '03-06 gelir 7000.5'], []]);
});

test('payments that a balance adds up are no supplier’s invoices', () => {
  const list = 'Açıklama;İşlem Tarihi;Alacak;Borç;Bakiye\nFAST Ali Er;05.03.2025;900;;1.700';
  expect(read(`${list}\nEFT Ece Ak;06.03.2025;;200;1.500`).said).toEqual([
    '03-05 gelir 900',
    '03-06 gider 200',
  ]);
  // As he would be paid, and not his customer.
  expect(read(`${list.replace('FAST', 'Fatura')}\nEFT Ece Ak;06.03.2025;;200;1.500`).said).toEqual([]);
});

test('purchases at a VAT rate count beside the sales of each rate', () => {
  const list =
    'Tarih;%1 Satış (KDV Dahil);%10 Satış (KDV Dahil);%1 Alış (KDV Dahil)\n05.03.2025;1.010;1.100;505\n06.03.2025;;2.200;';
  expect(read(list).said).toEqual([
    '03-05 emtia_satis 1000 %1=10',
    '03-05 emtia_satis 1000 %10=100',
    '03-05 emtia_alis 500 %1=5',
    '03-06 emtia_satis 2000 %10=200',
  ]);
});

test('what was paid of an amount, and the rest, are in it', () => {
  const list =
    'Tarih;Müşteri;Tutar;Ödenen;Kalan\n05.03.2025;Ali;5.000;5.000;0\n12.03.2025;Can;8.000;3.000;5.000';
  const { doubts, reading } = read(list, 'gelir');
  expect([doubts, reading.uncounted, reading.contained]).toEqual([[], [], ['Ödenen', 'Kalan']]);
  const freight = 'Tarih;Avans;Bakiye Ödemesi;Navlun Toplamı\n05.03.2025;2.000;7.000;9.000';
  expect(read(freight, 'gelir').reading.uncounted).toEqual([]);
});

test('only simple taxation has the VAT in its costs', () => {
  const list = 'Tarih;Firma;KDV Dahil Tutar\n05.03.2025;Kozmetik Ltd;1.200\n12.03.2025;Elektrik;600';
  expect(read(list, 'gider', 'basit_usul').doubts).toEqual([]);
  expect(read(list, 'gider').doubts).toEqual([expect.stringContaining('KDV dahil görünüyor')]);
  const rated = 'Tarih;Açıklama;KDV Oranı;Fatura Tutarı\n05.03.2025;Kumaş;20;1.200';
  const [cost] = read(rated, 'gider', 'basit_usul').entries;
  expect((cost?.amountMinor ?? 0) + (cost?.vatMinor ?? 0)).toBe(1200_00);
  expect(read(rated, 'gelir', 'basit_usul').entries[0]?.amountMinor).toBe(1200_00);
});

test('tea for an office’s visitors is a cost', () => {
  const list = 'Tarih;Ciro;Kira;Elektrik;İkram\n05.03.2025;9.000;2.000;300;120\n06.03.2025;8.000;0;0;80';
  expect(read(list).said).toContain('03-05 gider 120');
});

test('a worker who came and left is no stay', () => {
  const list = 'Ad Soyad;Giriş Tarihi;Çıkış Tarihi;Ücret\nAli Er;03.03.2025;06.03.2025;9.000';
  expect(read(list, 'gider').mapping.date).toBeUndefined();
});

test('without another text a cost is called by its kind, and what it was is asked once', () => {
  const list = 'Tarih;Gider Türü;Tutar\n03.03.2025;Pil, ampul;950';
  const rows = list.split('\n').map((line) => line.split(';'));
  const { entries, mapping } = read(list, 'gider');
  expect(entries.map(({ description }) => description)).toEqual(['Pil, ampul']);
  const unclearWith = (booked: typeof entries) =>
    parseBookImportRows(rows, {
      headerRow: 0,
      mapping,
      defaultKind: 'gider',
      bookType: 'isletme',
      ...PERIOD,
      booked,
    }).unclear;
  expect(unclearWith([])).toMatchObject([{ text: expect.stringContaining('“Pil, ampul” 950,00') }]);
  expect(unclearWith(entries)).toEqual([]);
  // Of what is used up more may be bought in one month than in another.
  expect(unclearWith(entries.map((entry) => ({ ...entry, amountMinor: 100_00 })))).toEqual([]);
});

test('a flat that pays last month’s dues, too, has paid all of it; where most have, the column may add up the year', () => {
  const read3 = (...paid: string[]) => {
    const rows = paid.map((lira, at) => `${at + 1};Ali Er;1.200;${lira};0${at + 5}.03.2025`);
    const list = ['Daire No;Ad Soyad;Aidat;Ödenen;Ödeme Tarihi', ...rows].join('\n');
    const { entries, doubts } = read(list, 'gelir', 'isletme', true);
    return [entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0) / 100, doubts.length];
  };
  expect(read3('1.200', '2.400', '1.200')).toEqual([4800, 0]);
  expect(read3('2.400', '2.400', '1.200')).toEqual([3600, 1]);
});

test.each([
  ['her name', 'Ay;Kira;Ayşe’nin Payı;Mehmet’in Payı', 'Mart 2025;30.000;12.000;18.000', 'gelir 12000'],
  [
    'her name alone',
    'Tarih;Daire No;Kiracı;Toplam Kira;Mehmet;Ayşe',
    '05.03.2025;3;Ali;30.000;18.000;12.000',
    'gelir 12000',
  ],
  [
    'what falls to her',
    'Tarih;Kiracı;Kira;Hisse;Hisseme Düşen',
    '05.03.2025;Ali;30.000;2/5;12.000',
    'gelir 12000',
  ],
])('an owner’s share of a rent is known by %s', (_, headings, row, entry) => {
  const { said, doubts } = read(`${headings}\n${row}`, 'gelir', 'isletme', false, PERIOD, 'Ayşe Kaya');
  expect(said.map((one) => one.slice(6))).toEqual([entry]);
  expect(doubts).toEqual([]);
});

test.each([
  [
    'what is left of a contract is no profit, and its invoices no costs',
    'İşveren;Sözleşme Bedeli;Fatura Tutarı;KDV;Kalan Bakiye',
    ['Ali;500.000;100.000;20.000;400.000', 'Ece;200.000;50.000;10.000;150.000'],
    [150_000, 0],
  ],
  [
    'nor is it where no VAT stands beside them',
    'Müşteri;Proje Bedeli;Hakediş;Kalan',
    ['Ali;500.000;100.000;400.000', 'Ece;200.000;50.000;150.000'],
    [150_000, 0],
  ],
  [
    'beside sales by way of payment each way is one',
    'Nakit Satış;Kart Satış;Yemek Kartı;Veresiye;Kasa',
    ['1.700;1.000;100;200;1.700', '2.000;1.000;0;200;2.000'],
    [6200, 0],
  ],
  [
    'a gross wage has its employer’s shares beside it',
    'Ad Soyad;Brüt Ücret;SGK İşveren Payı;Net Ödenen',
    ['Sude;33.030,00;7.184,03;28.075,50'],
    [0, 40_214.03],
  ],
  [
    'the line that a minibus drives is no money, and a city’s card pays for it',
    'Hat;Nakit;Kentkart;Toplam;Yakıt;Şoför',
    ['150;1.500;2.500;4.000;1.100;1.000', '150;1.400;2.400;3.800;1.050;1.000'],
    [7800, 4150],
  ],
])('%s', (_, headings, rows, sums) => {
  const list = [`Tarih;${headings}`, ...rows.map((row, at) => `0${at + 5}.03.2025;${row}`)].join('\n');
  const { entries, doubts } = read(list, sums[0] ? 'gelir' : 'gider');
  const sumOf = (isSale: boolean) =>
    entries.reduce((sum, one) => sum + (SALES_KINDS.includes(one.kind) === isSale ? one.amountMinor : 0), 0);
  expect([sumOf(true) / 100, sumOf(false) / 100]).toEqual(sums);
  expect(doubts).toEqual([]);
});

test.each([
  ['GÜL APARTMANI EKİM 2025 AİDAT LİSTESİ\nDaire No;Ad Soyad;Aidat;Ödenen;Kalan', '1500;1500;0'],
  ['Dönem: 10/2025\nDaire No;Ad Soyad;Aidat;Ödenen;Kalan', '1500;1500;0'],
  ['10/2025 DÖNEMİ AİDATLARI;Basım Tarihi: 05.11.2025\nDaire No;Ad Soyad;Aidat', '1500'],
  ['Yıl: 2025;Ay: 10\nDaire No;Ad Soyad;Aidat', '1500'],
  ['AİDATLAR\n01.10.2025 - 31.10.2025\nDaire No;Ad Soyad;Aidat', '1500'],
  ['Daire No;Ad Soyad;Ekim Aidatı;Ödenen;Kalan', '1500;1500;0'],
  ['Daire No;Ad Soyad;Ekim 2025', '1500'],
])('a building’s dues have the month of their title or heading: %s', (headings, row) => {
  const list = `${headings}\n1;Ali Er;${row}\n2;Ece Su;${row}`;
  expect(read(list, 'gelir', 'isletme', true).said).toEqual(['10-31 gelir 1500', '10-31 gelir 1500']);
});

test.each([
  ['Tedavi Ücreti;Hekim %50;Klinik %50', '3.000;1.500;1.500', '5.000;2.500;2.500'],
  ['Ücret;Klinik Payı (%40);Hak Ediş', '3.000;1.200;1.800', '5.000;2.000;3.000'],
  ['Seans Ücreti;KDV;Klinik %40;Terapist %60', '3.000;300;1.200;1.800', '5.000;500;2.000;3.000'],
  ['Ücret;Hak Edişim', '3.000;1.800', '5.000;3.000'],
  ['Ücret;Klinik Payı', '3.000;1.200', '5.000;2.000'],
])(
  'a fee’s shares are no more money than the fee, and whose it is is asked: %s',
  (headings, first, second) => {
    const list = `Tarih;Hasta;${headings}\n03.03.2025;Can Er;${first}\n09.03.2025;Gül Ata;${second}`;
    const { entries, doubts } = read(list, 'gelir', 'serbest_meslek');
    expect(entries.map(({ kind, amountMinor }) => [kind, amountMinor])).toEqual([
      ['gelir', 3_000_00],
      ['gelir', 5_000_00],
    ]);
    expect(doubts).toEqual([expect.stringContaining('paylara bölünmüş')]);
  },
);

test.each([
  [
    'Toplam Hakediş;Önceki Hakediş;Bu Hakediş;KDV;Stopaj;Ödenecek',
    '100.000;50.000;50.000;10.000;10.000;50.000',
  ],
  [
    'Toplam Hakediş;Önceki Hakediş;Bu Hakediş;KDV;Stopaj;Ödenecek',
    '150.000;100.000;50.000;10.000;10.000;50.000',
  ],
  ['Önceki Hakediş;Bu Hakediş;KDV;Ödenecek', '100.000;50.000;10.000;60.000'],
])('what earlier progress bills had isn’t earned again: %s', (headings, bill) => {
  const list = `Hakediş Tarihi;Firma;${headings}\n05.12.2025;Can Yapı A.Ş.;${bill}`;
  const { said, doubts } = read(list, 'gelir', 'serbest_meslek');
  expect(said).toEqual(['12-05 gelir 50000 %20=10000']);
  expect(doubts).toEqual([]);
});

test.each([
  ['Sigara;Diğer;Toplam;KDV', '7.000;1.800;8.800;300', '6.000;2.400;8.400;400', [7000, 6000]],
  [
    'Sigara;Diğer Satış;Şans Oyunu Komisyonu;Toplam;KDV',
    '7.000;1.800;90;8.890;300',
    '6.000;2.400;80;8.480;400',
    [7090, 6080],
  ],
  ['KDV;Kitap;Kırtasiye;Fotokopi;Ciro', '300;7.000;1.740;60;8.800', '400;6.000;2.350;50;8.400', [7000, 6000]],
])('a day’s VAT tells which departments of a till bear it: %s', (headings, first, second, exempt) => {
  const { said, doubts } = read(
    `Tarih;Z No;${headings}\n05.03.2025;7;${first}\n06.03.2025;8;${second}`,
    'emtia_satis',
  );
  expect(said.toSorted()).toEqual([
    '03-05 emtia_satis 1500 %20=300',
    `03-05 emtia_satis ${exempt[0]}`,
    '03-06 emtia_satis 2000 %20=400',
    `03-06 emtia_satis ${exempt[1]}`,
  ]);
  expect(doubts).toEqual([]);
});

test.each(['Yemek Kartı', 'Yemek Kartları'])(
  '“%s Tutarı” beside the other ways of payment is no cost',
  (card) => {
    const { said, doubts } = read(
      `Tarih;Z No;Nakit Tutarı;Banka Kartı Tutarı;${card} Tutarı;Toplam Satış Tutarı;KDV Tutarı;İptal Tutarı\n05.03.2025;7;1.000;1.000;200;2.200;200;50\n06.03.2025;8;900;2.000;400;3.300;300;0`,
      'gelir',
    );
    expect(said).toEqual(['03-05 gelir 2000 %10=200', '03-06 gelir 3000 %10=300']);
    expect(doubts).toEqual([]);
  },
);

test.each(['m²', 'Alan (m²)', 'Metrekare', 'Kullanım Alanı'])(
  'how large a flat is (“%s”) is no money',
  (size) => {
    const list = `Daire;${size};Arsa Payı;Aidat;Ödeme Tarihi\n1;110;12;900;03.03.2025\n2;95;10;800;05.03.2025`;
    const { said, doubts } = read(list, 'gelir', 'isletme', true);
    expect([said, doubts]).toEqual([['03-03 gelir 900', '03-05 gelir 800'], []]);
  },
);

test.each([
  ['CMK Ücreti;Yol Gideri;KDV;Toplam', '3.100;200;660;3.960', ['03-03 gelir 3300 %20=660']],
  ['Ücret;Yol Gideri;KDV;Stopaj;Net', '3.100;200;660;660;3.300', ['03-03 gelir 3300 %20=660']],
  [
    'Muayene Ücreti;Malzeme Gideri;KDV;Toplam',
    '1.000;100;100;1.100',
    ['03-03 gelir 1000 %10=100', '03-03 gider 100'],
  ],
])(
  'what a bill has in it beside the fee was earned, and what it lacks was spent: %s',
  (headings, row, expected) => {
    const { said } = read(`Tarih;Görev No;${headings}\n03.03.2025;2025/11;${row}`, 'gelir', 'serbest_meslek');
    expect(said).toEqual(expected);
  },
);

test.each([
  ['Hasta;Tedavi Tutarı;Tahsilat', 'Can Er;2.200;2.200', ['03-03 gelir 2200'], 0],
  ['Ad Soyad;Tedavi Tutarı;Tahsilat', 'Can Er;2.200;2.200', ['03-03 gelir 2200'], 0],
  ['Hasta;İşlem Tutarı;KDV;Tahsilat', 'Can Er;2.000;200;2.200', ['03-03 gelir 2000 %10=200'], 0],
  // A second instalment.
  [
    'Hasta;Plan Tutarı;Ödenen;Kalan',
    'Can Er;60.000;20.000;20.000',
    ['03-03 gelir 20000', '03-03 gelir 40000'],
    1,
  ],
])('a patient’s treatment is a fee whatever its amount is called: %s', (headings, row, expected, asked) => {
  const { said, doubts } = read(`Tarih;${headings}\n03.03.2025;${row}`, 'gelir', 'serbest_meslek');
  expect([said, doubts.length]).toEqual([expected, asked]);
});

test.each([
  ['Alındı Belgesi No;Geliş Nedeni;Miktar (TL)', '11;Aidat;200', ['03-03 gelir 200']],
  ['Makbuz No;Ad Soyad;Miktarı', '11;Ali Er;200', ['03-03 gelir 200']],
  ['Açıklama;Gelir Miktarı;Gider Miktarı', 'Kırtasiye;;200', ['03-03 gider 200']],
])('“Miktar” is what an association was paid or has spent: %s', (headings, row, expected) => {
  expect(read(`Tarih;${headings}\n03.03.2025;${row}`, 'gelir', 'isletme', true).said).toEqual(expected);
});

test.each([
  ['Gelirler;Tutar;Giderler;Tutar', 'TOPLAM;18.120;TOPLAM;11.300', 2300],
  ['GELİRLER;;GİDERLER;\nAçıklama;Tutar;Açıklama;Tutar', 'TOPLAM;18.120;TOPLAM;11.300', 2300],
  // What is left of last month stands beside a cost.
  ['Gelirler;Tutar;Giderler;Tutar', 'Devreden;900;Asansör;500\nTOPLAM;19.020;TOPLAM;11.800', 2300, 500],
])('a building’s monthly statement has both sides beside each other: %s, %s', (headings, last, ...spent) => {
  const list = `GÜL APARTMANI KASIM 2025 GELİR GİDER TABLOSU\n${headings}\nAidatlar;18.000;Kapıcı maaşı;9.000\nGecikme;120;Elektrik;2.300\n${last}`;
  const { said, doubts } = read(list, null, 'isletme', true);
  expect(said).toEqual([
    '11-30 gelir 18000',
    '11-30 gelir 120',
    ...[9000, ...spent].map((lira) => `11-30 gider ${lira}`),
  ]);
  expect(doubts).toEqual([]);
});

test('whoever is paid his share of a fee alone chooses it as the amount', () => {
  const list =
    'Tarih;Hasta;Ücret;Klinik Payı (%40);Hak Ediş\n03.03.2025;Can Er;3.000;1.200;1.800\n09.03.2025;Gül Ata;5.000;2.000;3.000';
  const { said, doubts } = read(list, 'gelir', 'serbest_meslek', false, PERIOD, null, { amount: 4 });
  expect([said, doubts]).toEqual([['03-03 gelir 1800', '03-09 gelir 3000'], []]);
});

test('a title that names several months, or until when to pay, dates nothing', () => {
  for (const title of ['Ocak - Ekim 2025 Aidatları', 'Son ödeme: Ekim 2025'])
    expect(read(`${title}\nDaire No;Ad Soyad;Aidat\n1;Ali Er;1500`, 'gelir').mapping.date).toBeUndefined();
});

test.each([
  ['Seans Sayısı;Seans Ücreti;Toplam Ücret', '4;2.000;8.000', '1;2.000;2.000', ['8000', '2000']],
  [
    'Adet;Birim Ücret;Toplam (KDV Dahil)',
    '4;2.000;9.600',
    '1;2.000;2.400',
    ['8000 %20=1600', '2000 %20=400'],
  ],
  ['Tahsilat;KDV;Stopaj', '8.000;1.600;1.600', '2.000;400;400', ['8000 %20=1600', '2000 %20=400']],
])('what a client paid is found by its parts or its VAT: %s', (headings, first, second, amounts) => {
  const list = `Tarih;Danışan;${headings}\n05.03.2025;Ali;${first}\n06.03.2025;Ece;${second}`;
  const { said, doubts } = read(list, 'gelir', 'serbest_meslek');
  expect(said).toEqual(amounts.map((amount, at) => `03-0${at + 5} gelir ${amount}`));
  expect(doubts).toEqual([]);
});

test.each(['Veresiye;Tahsilat', 'Aldığı;Ödediği', 'Borç;Ödeme'])(
  'what customers took on credit was sold: %s',
  (headings) => {
    const list = `Tarih;Müşteri;${headings};Kalan\n05.03.2025;Ali;500;100;400\n06.03.2025;Ece;200;;200\n12.03.2025;Ali;100;300;200`;
    expect(read(list, 'emtia_satis').entries.map(({ amountMinor }) => amountMinor / 100)).toEqual([
      500, 200, 100,
    ]);
  },
);

test.each(['Firma;Borç;Ödeme;Kalan', 'Tedarikçi;Borç;Ödenen;Bakiye', 'Cari Hesap;Borç;Ödeme;Kalan Borç'])(
  'what was bought on credit counts once, and not again with its payment: %s',
  (headings) => {
    const rows = ['05;Kaya;500;0;500', '06;Ege;200;;200', '12;Kaya;0;300;200', '13;Ege;90;200;90'];
    for (const own of [rows, rows.filter((row) => row.includes('Kaya'))]) {
      const list = [`Tarih;${headings}`, ...own.map((row) => row.replace(';', '.03.2025;'))].join('\n');
      const { entries, doubts } = read(list, 'emtia_alis');
      expect(entries.map(({ counterparty, amountMinor }) => [counterparty, amountMinor / 100])).toEqual(
        [
          ['Kaya', 500],
          ['Ege', 200],
          ['Ege', 90],
        ].filter(([name]) => own === rows || name === 'Kaya'),
      );
      expect(doubts).toEqual([]);
    }
  },
);

test.each<[string, BookEntryKind, (string | null)[]]>([
  ['Mağaza', 'gider', ['Kaya', 'Ege']],
  ['Mağaza', 'emtia_satis', [null, null]],
  ['Cari Hesap', 'gider', ['Kaya', 'Ege']],
  ['Hayvan Sahibi', 'gelir', ['Kaya', 'Ege']],
  ['Müşteri;Şirket', 'gelir', ['Kaya', 'Ege']],
])('a column “%s” tells of %s whom it names', (heading, kind, parties) => {
  const beside = heading.includes(';') ? ';Ada' : '';
  const list = `Tarih;${heading};Açıklama;Tutar\n05.03.2025;Kaya${beside};Masa;500\n06.03.2025;Ege${beside};Örtü;200`;
  expect(read(list, kind).entries.map(({ counterparty }) => counterparty)).toEqual(parties);
});

test.each(['KART ÖDEMESİ', 'HESAPTAN ÖDEME', 'İNTERNET ŞUBESİ ÖDEME'])(
  '%s lowers no costs in the card’s own statement',
  (text) => {
    const list = `İşlem Tarihi;Açıklama;Tutar\n03.03.2025;D&R;450\n07.03.2025;Turkcell;620\n12.03.2025;${text};-8.500`;
    expect(read(list, 'gider', 'serbest_meslek').said).toEqual(['03-03 gider 450', '03-07 gider 620']);
  },
);

test.each(['İşyeri', 'Üye İşyeri', 'Harcama Yeri', 'İşlem Açıklaması'])(
  'a card’s purchases are told by “%s”, whatever stands beside it',
  (heading) => {
    const list = `Tarih;${heading};Taksit;Tutar\n03.03.2025;D&R;Peşin;450\n07.03.2025;Lc Waikiki;2/3;620\n12.03.2025;HESAPTAN ÖDEME;Peşin;-8.500`;
    const { said, unclear } = read(list, 'gider', 'serbest_meslek');
    expect(said).toEqual(['03-03 gider 450', '03-07 gider 620']);
    expect(unclear).toEqual([expect.stringMatching(/kesin söylemeyen 2 kayıt.*Lc Waikiki.*D&R/)]);
    const ofSides = `Tarih;${heading};Harcama;Ödeme\n03.03.2025;D&R;450;\n12.03.2025;ÖDEME - TEŞEKKÜRLER;;8.500`;
    expect(read(ofSides, 'gider', 'serbest_meslek').unclear).toEqual([expect.stringContaining('D&R')]);
  },
);

test('what a card’s statement calls “Satış” its holder has bought', () => {
  const list =
    'Tarih;İşyeri;İşlem Türü;Tutar\n03.03.2025;D&R;Satış;450\n07.03.2025;Opet;Taksitli satış;620\n12.03.2025;ÖDEME - TEŞEKKÜRLER;Ödeme;-8.500';
  expect(read(list, 'gider').said).toEqual(['03-03 gider 450', '03-07 gider 620']);
});

test.each([
  ['Başlangıç;Bitiş', ['06.01.2025;12.01.2025', '13.01.2025;19.01.2025'], ['01-12', '01-19']],
  ['İlk Gün;Son Gün', ['13.01.2025;19.01.2025', '06.01.2025;12.01.2025'], ['01-19', '01-12']],
  ['Hafta Başı;Hafta Sonu', ['23.12;29.12', '30.12;05.01'], ['12-29', '01-05']],
  ['Tarih Aralığı', ['06.01-12.01', '27.01-02.02'], ['01-12', '02-02']],
  ['Ay Sonu', ['31.01.2025', '28.02.2025'], ['01-31', '02-28']],
])('what a week brought counts on its last day: %s', (headings, weeks, days) => {
  const list = `${headings};Ciro;Gider\n${weeks[0]};900;200\n${weeks[1]};800;100`;
  const { said } = read(list);
  expect(said.map((one) => one.replace(/ gelir \d+| gider \d+/, ''))).toEqual(
    days.flatMap((day) => [day, day]),
  );
});

test.each([
  ['Müşteri;Ödenen;Kalan', '500;100', '200;0', ['gelir 500', 'gelir 200']],
  ['Müşteri;Kapora;Kalan', '500;100', '200;0', ['gelir 500', 'gelir 200']],
  ['Ad Soyad;Ödediği;Borcu', '500;100', '200;0', ['gelir 500', 'gelir 200']],
  ['Müşteri;Verdi;Kaldı', '500;100', '200;0', ['gelir 500', 'gelir 200']],
  ['Müşteri;Nakit;Kalan;Gider', '500;100;50', '200;0;', ['gelir 500', 'gider 50', 'gelir 200']],
  ['İş;Gider;Alınan para', '50;500', '20;200', ['gelir 500', 'gider 50', 'gelir 200', 'gider 20']],
  // What a member owed before is no till's balance.
  ['Üye;Önceki Borç;Aidat;Ödenen;Kalan', '0;500;500;0', '100;500;300;300', ['gelir 500', 'gelir 500']],
  ['Öğrenci;Eski borç;Ücret;Ödenen;Kalan', '0;500;500;0', '100;500;600;0', ['gelir 500', 'gelir 500']],
  ['Tedarikçi;Ödenen;Kalan', '500;100', '200;0', ['gider 500', 'gider 200']],
  ['Kime;Verilen', '500', '200', ['gider 500', 'gider 200']],
  ['Usta;Verilen', '500', '200', ['gider 500', 'gider 200']],
  ['Daire;Ödenen;Kalan', '500;100', '200;0', ['gelir 500', 'gelir 200']],
  // Labour and material are a customer's, where what he paid comes to both.
  [
    'Müşteri;İşçilik ücreti;Malzeme satış;Tahsil edilen',
    '400;100;500',
    '300;50;100',
    ['gelir 400', 'emtia_satis 100', 'gelir 300', 'emtia_satis 50'],
  ],
  [
    'Plaka;İşçilik;Parça;Alınan;Kalan',
    '400;100;500;0',
    '300;50;100;250',
    ['gelir 400', 'gelir 100', 'gelir 300', 'gelir 50'],
  ],
  [
    'Müşteri;İşçilik;Malzeme;Ödenen',
    '400;100;400',
    '300;50;300',
    ['gelir 400', 'gider 100', 'gelir 300', 'gider 50'],
  ],
])('whom a list names tells what was paid: %s', (headings, first, second, entries) => {
  const { said, doubts } = read(`Tarih;${headings}\n05.03.2025;Ali;${first}\n06.03.2025;Ece;${second}`);
  expect(said.map((one) => one.slice(6))).toEqual(entries);
  expect(doubts).toEqual([]);
});

test.each([
  ['Ödenen;Borcu', '500;100', '200;0'],
  ['Prim Günü;Net', '30;500', '14;200'],
])('of people who may be customers or workers its user tells the side: %s', (headings, first, second) => {
  const list = `Tarih;Ad Soyad;${headings}\n05.03.2025;Ali Er;${first}\n06.03.2025;Ece Su;${second}`;
  expect(read(list, 'gelir').said).toEqual(['03-05 gelir 500', '03-06 gelir 200']);
  expect(read(list, 'gider').said).toEqual(['03-05 gider 500', '03-06 gider 200']);
});

test('a row’s amount is told in lira by the currency and the rate beside it', () => {
  const list =
    'Tarih;Proje;İşveren;Tutar;Döviz;Kur\n05.03.2025;Villa;Ali Er;400;EUR;50\n06.03.2025;Ofis;Ece Su;900;TL;';
  const { entries } = read(list, 'gelir', 'serbest_meslek');
  expect(entries.map((one) => [one.description, one.counterparty, one.amountMinor / 100])).toEqual([
    ['Villa', 'Ali Er', 20_000],
    ['Ofis', 'Ece Su', 900],
  ]);
});

test.each([
  ['Ay;Kira;Moda Daire;Kadıköy Daire', ['gelir 20000', 'gelir 15000'], []],
  ['Ay;Kira Geliri;Moda Dükkan;Kadıköy Ev', ['gelir 20000', 'gelir 15000'], []],
  ['Ay;Kira;Moda;Kadıköy', ['gelir 35000'], [expect.stringContaining('Taşınmaz ortaksa')]],
])('what a landlord’s rents come to is no rent besides them, and no cost: %s', (headings, entries, asked) => {
  const { said, doubts } = read(`${headings}\nOcak;35.000;20.000;15.000`, 'gelir');
  expect(said).toEqual(entries.map((entry) => `01-31 ${entry}`));
  expect(doubts).toEqual(asked);
});

test('“Bana Kalan” is what a doctor earned where his list has no other amount', () => {
  const list = 'Tarih;Hastane;Bana Kalan\n05.03.2025;Şifa;12.000';
  expect(read(list, 'gelir', 'serbest_meslek')).toMatchObject({ said: ['03-05 gelir 12000'], doubts: [] });
});

test('the VAT of what was taken off a sale is that of the charge, which is no sale of its own', () => {
  const charged = (headings: string) =>
    read(`Tarih;${headings}\n05.12.2025;1.000;100;20;880\n06.12.2025;2.000;200;40;1.760`, 'emtia_satis');
  expect(charged('Sipariş Tutarı;Kargo;KDV;Net Ödeme').said).toEqual([
    '12-05 emtia_satis 1000',
    '12-05 gider 100 %20=20',
    '12-06 emtia_satis 2000',
    '12-06 gider 200 %20=40',
  ]);
  const inPrice = 'Tarih;Tutar;KDV;Kargo;Net\n01.03.2025;1.200;180;50;970\n02.03.2025;1.200;180;50;970';
  expect(read(inPrice, 'gelir').doubts.join()).toContain('düşülen “Kargo” sütununun KDV’si görünüyor');
  // Without a charge of which it is the VAT nothing was sold.
  expect(read('Tarih;Ad;Toplam Maliyet;KDV;Net Ödenen\n01.11.2025;Ali;1.250;200;1.050').said).toEqual([]);
  expect(charged('Tutar;Komisyon;KDV;Kalan').doubts.join()).toContain(
    'düşülen “Komisyon” sütununun KDV’si görünüyor',
  );
});

test('services, goods and materials that tell their VAT rate are on the sides where they would be without it', () => {
  const list = 'Tarih;Kesim (KDV %20 dahil);Ürün Satışı (KDV %20 dahil);Malzeme (KDV %20 dahil)';
  expect(read(`${list}\n03.03.2025;2.400;600;360\n04.03.2025;1.200;;`).said).toEqual([
    '03-03 gelir 2000 %20=400',
    '03-03 emtia_satis 500 %20=100',
    '03-03 gider 300 %20=60',
    '03-04 gelir 1000 %20=200',
  ]);
  const withoutPurchases = `${list}\n04.03.2025;1.200;600;`;
  expect(read(withoutPurchases).said).toEqual(['03-04 gelir 1000 %20=200', '03-04 emtia_satis 500 %20=100']);
});

test.each([
  ['1.200,01', ['03-03 emtia_satis 1000.01 %20=200', '03-04 emtia_satis 500 %20=100'], 0],
  ['1.300', ['03-03 emtia_satis 1300 %20=260', '03-04 emtia_satis 600 %20=120'], 1],
])(
  'a total that is chosen beside its base and a rate has the VAT in it, or is asked about: %s',
  (total, expected, asked) => {
    const list = `Tarih;Açıklama;Matrah;KDV Oranı;Toplam\n03.03.2025;Satış;1.000;20;${total}\n04.03.2025;Satış;500;20;600`;
    const { said, doubts } = read(list, 'emtia_satis', 'isletme', false, PERIOD, null, { amount: 4 });
    expect([said, doubts.length]).toEqual([expected, asked]);
  },
);

test.each([
  ['Kesim (KDV %20 dahil);Boya (KDV %20 dahil)', '1.230,50;455,50', '03-03 gelir 1405 %20=281'],
  ['İşçilik (KDV %20 hariç);Parça (KDV %20 hariç)', '1.000;500', '03-03 gelir 1500 %20=300'],
  ['Kesim (KDV %20 dahil);Boya (%20)', '1.230,50;455,50', '03-03 gelir 1405 %20=281'],
  ['Yemek (%10);İçki (%20)', '1.000;500', '03-03 gelir 1500'],
])('work that tells its VAT rate is income and asks nothing: %s', (headings, amounts, said) => {
  expect(read(`Tarih;${headings}\n03.03.2025;${amounts}`, 'gelir')).toMatchObject({
    said: [said],
    doubts: [],
  });
});

test.each([
  ['Brüt;Kesinti;Net', 20, 'serbest_meslek', 'gelir 10000 −2000', ''],
  ['Telif;Kesinti;Ödenen', 17, 'isletme', 'gelir 10000 −1700', ''],
  ['Gelir;Stopaj;Ödenen', 20, 'isletme', 'gelir 10000 −2000', ''],
  // A commission, or the tax with it.
  ['Brüt;Kesinti;Net', 27, 'serbest_meslek', 'gelir 10000,gider 2700', 'Kesinti'],
  ['Brüt;Kesinti;Net', 15, 'isletme', 'gelir 10000,gider 1500', 'Kesinti'],
] as const)(
  'what was kept of “%s” is the tax where it is the law’s share: %s in the book of %s',
  (columns, share, bookType, counted, asked) => {
    const rowOf = (day: string, whole: number) =>
      [`${day}.03.2025`, 'Ak Yayınları', whole, (whole * share) / 100, (whole * (100 - share)) / 100].join(
        ';',
      );
    const { entries, questions } = read(
      [`Tarih;Firma;${columns}`, rowOf('05', 10_000), rowOf('06', 5000)].join('\n'),
      'gelir',
      bookType,
    );
    const ofFirst = entries.filter(({ rowNo }) => rowNo === 2);
    expect(
      ofFirst
        .map(({ kind, amountMinor, withholdingMinor }) =>
          [kind, amountMinor / 100, ...(withholdingMinor ? [`−${withholdingMinor / 100}`] : [])].join(' '),
        )
        .join(),
    ).toBe(counted);
    expect(questions.flatMap(({ headings }) => headings).join()).toBe(asked);
  },
);

test('what a marketplace paid without its charges and the withheld tax is no cost', () => {
  const { said, doubts } = read(
    'Tarih;Ürün;Satış;Komisyon;Kargo;Stopaj;Net\n05.03.2025;Tablo;10.000;1.000;500;100;8.400\n06.03.2025;Vazo;5.000;500;250;50;4.200',
    'emtia_satis',
  );
  expect(said.filter((one) => one.startsWith('03-05')).sort()).toEqual([
    '03-05 emtia_satis 10000',
    '03-05 gider 1000',
    '03-05 gider 500',
  ]);
  expect(doubts).toEqual([]);
});

test.each([
  ['Malzeme', ['emtia_satis 1000 %10=100', 'emtia_satis 3000 %20=600'], 1],
  ['Malzeme gideri', ['emtia_alis 1000 %20=200', 'emtia_satis 1000 %10=100', 'emtia_satis 2000 %20=400'], 0],
])('“%s” beside takings of other rates is a cost or asked about', (cost, counted, asked) => {
  const rates = [10, 20, 20];
  const headings = ['Yemek', 'İçki', cost].map((name, at) => `${name} (KDV %${rates[at]} dahil)`);
  const { said, questions } = read(
    `Tarih;${headings.join(';')}\n05.03.2025;1.100;2.400;1.200\n06.03.2025;2.200;1.200;0`,
    'emtia_satis',
  );
  const ofFirst = said.filter((one) => one.startsWith('03-05'));
  expect(ofFirst.map((one) => one.slice(6)).sort()).toEqual(counted);
  expect(questions.map((one) => one.headings.join())).toEqual(asked ? [headings[2]] : []);
});

test('who leaves one cost of a day out keeps the goods beside it', () => {
  const { unsure, entries } = read(
    'Tarih;Ciro;Hal alışı;Diğer gider;Not\n05.03.2025;6.900;3.300;900;evin doğalgazı\n06.03.2025;6.100;3.100;500;kira\n07.03.2025;7.000;3.050;;',
  );
  expect(unsure.map(({ part, amountMinor }) => [part, amountMinor])).toEqual([['2.2', 900_00]]);
  const left = entries.find(({ rowNo, part }) => rowNo === 2 && part === '2.2');
  expect(left?.description).toBe('evin doğalgazı · Diğer gider');
  expect(entries.find(({ description }) => description.startsWith('kira · Diğer'))?.expenseCategory).toBe(
    'kira',
  );
});

test.each([
  ['30.12.2025', 'Yangın poliçesi 30.12.2025-30.12.2026', '52,60'],
  ['02.12.2025', 'Kasko 1 yıllık', '789,04'],
  ['02.02.2025', 'Kasko 1 yıllık', null],
  ['02.12.2025', 'Trafik sigortası', null],
])('of a policy that mostly runs in the next year its own part is told: %s, %s', (day, text, own) => {
  const { doubts } = read(`Tarih;Açıklama;Tutar\n${day};${text};9.600\n05.03.2025;Elektrik;900`, 'gider');
  const asked = doubts.filter((doubt) => doubt.includes('gelecek yılın'));
  expect(asked).toEqual(own ? [expect.stringContaining(`gününe düşen ${own} ₺`)] : []);
});

test('a customs broker has earned what bears the VAT, not the duties that he laid out', () => {
  const list = (party: string) =>
    `Tarih;${party};Gümrük Vergisi;Ardiye;Hizmet Bedeli;KDV;Toplam\n05.03.2025;Ak;15.000;2.000;5.000;1.000;23.000\n06.03.2025;Can;8.000;0;4.000;800;12.800`;
  expect(read(list('Müşteri'), 'gelir').said).toEqual([
    '03-05 gelir 5000 %20=1000',
    '03-06 gelir 4000 %20=800',
  ]);
  // Who imports has paid them.
  expect(read(list('Satıcı'), 'gider').entries[0]?.amountMinor).toBe(22_000_00);
});

test.each(['Mal/Hizmet', 'Ürün', 'Ürün/Hizmet', 'İçerik'])('what was bought stands under “%s”', (what) => {
  const list = `Satıcı;Fatura No;Tarih;${what};Matrah;KDV\nMetro;A1;05.03.2025;poşet;1.000;200\nUğur;B2;06.03.2025;Et dolabı;30.000;6.000`;
  expect(read(list, 'emtia_alis').entries.map(({ description }) => description)).toEqual([
    'poşet',
    'Et dolabı',
  ]);
});

test.each([
  ['Barkod', [10035, 10071, 10035], 1],
  ['Provizyon', [104233, 872210, 330127], 1],
  ['Batch', [298, 299, 299], 1],
  ['Kasiyer', [12, 14, 12], 1],
  ['Maliyet', [240, 150, 200], 2],
])('numbers that are nobody’s money count for nothing: “%s”', (heading, [one, two, three], costs) => {
  const { said } = read(
    `Sipariş No;Tarih;${heading};Satış Tutarı;Komisyon;Net\n90;01.10.2025;${one};500,00;100,00;400,00\n91;02.10.2025;${two};320,50;64,10;256,40\n92;03.10.2025;${three};410,00;82,00;328,00`,
    'emtia_satis',
  );
  expect(said.filter((text) => text.startsWith('10-02'))).toHaveLength(1 + costs);
});

test.each([
  ['0;450;0;-450', 4050.5],
  [';450;-11,25;-438,75', 4050.5],
  ['5.000;450;125;4.425', 9050.5],
])('what came back of an earlier sale is taken off once: %s', (row, sold) => {
  const { entries } = read(
    `Tarih;Satış Tutarı;İade Tutarı;Komisyon;Net\n05.03.2025;1.000;0;25;975\n06.03.2025;2.000;0;50;1.950\n07.03.2025;${row}\n08.03.2025;1.500,50;0;37,51;1.462,99`,
    'emtia_satis',
  );
  const sales = entries.filter(({ kind }) => kind === 'emtia_satis');
  expect(sales.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(sold * 100);
});

/** What a list's sales and its costs come to, in lira. */
const sidesOf = (entries: ReturnType<typeof read>['entries']) =>
  [true, false].map(
    (isSold) =>
      entries
        .filter(({ kind }) => ['gelir', 'emtia_satis'].includes(kind) === isSold)
        .reduce((sum, { amountMinor }) => sum + amountMinor, 0) / 100,
  );

test.each([
  ['İndirim;Komisyon;E-ticaret Stopajı', ['0;120;5', '50;240;10', '0;168;7'], [2640, 528]],
  ['İndirim;Komisyon;Stopaj Kesintisi', ['0;120;5', '50;240;10', '0;168;7'], [2640, 528]],
])('what a marketplace withholds of a discounted sale is its seller’s tax: %s', (headings, cells, sums) => {
  const [one, two, three] = cells;
  const { entries } = read(
    `Sipariş No;Tarih;Satış Tutarı;${headings}\nS1;01.10.2025;600;${one}\nS2;02.10.2025;1.250;${two}\nS3;03.10.2025;840;${three}`,
    'emtia_satis',
  );
  expect(sidesOf(entries)).toEqual(sums);
});

test.each([
  ['50', '-50'],
  ['-50', '50'],
])('a returned order takes its discount back: %s, %s', (discount, back) => {
  const { entries } = read(
    `Sipariş No;Tarih;Satış Tutarı;İndirim;Komisyon;Net\nT1;01.11.2025;600;0;120;480\nT2;02.11.2025;1.250;${discount};240;960\nT3;03.11.2025;840;0;168;672\nT2;12.11.2025;-1.250;${back};-240;-960`,
    'emtia_satis',
  );
  expect(sidesOf(entries)).toEqual([1440, 288]);
});

test.each([
  ['Komisyon;Satıcı Hakediş', ';-240,50', ''],
  ['TY Hakediş;Satıcı Hakediş', ';240,50', ''],
  ['Komisyon;Net', '0;-240,50', '\n21.10.2025;İade;S1;600;;-120;-480'],
])(
  'a marketplace’s account tells its seller’s sales, its commission and its cargo once: %s',
  (headings, cargo, back) => {
    const { entries } = read(
      `İşlem Tarihi;İşlem Tipi;Sipariş No;Borç;Alacak;${headings}\n01.10.2025;Satış;S1;;600;120;480\n02.10.2025;Satış;S2;;325;65;260\n03.10.2025;Satış;S3;;1.450;290;1.160\n20.10.2025;Kargo Faturası;;240,50;;${cargo}${back}`,
      'emtia_satis',
    );
    expect(sidesOf(entries)).toEqual(back ? [1775, 595.5] : [2375, 715.5]);
  },
);

test('a till’s month by its VAT rates has its day from the name of its file', () => {
  const list = 'KDV Oranı;Matrah;KDV Tutarı;Toplam\n%10;46.000;4.600;50.600\n%20;94.000;18.800;112.800';
  const period = { ...PERIOD, fileName: 'Ekim 2025 Z raporu.csv' };
  expect(read(list, 'emtia_satis', 'isletme', false, period).said).toEqual([
    '10-31 emtia_satis 46000 %10=4600',
    '10-31 emtia_satis 94000 %20=18800',
  ]);
});
