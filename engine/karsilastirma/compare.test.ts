/*
 * Runs the shared comparison of two books by itself, then through the comparisons for tax returns,
 * the financial statement and invoice lists. Each test builds a small input by hand and looks at
 * the status, amounts or reasons of the resulting lines. Since karsilastir sorts lines by status
 * and size, some tests look them up by month or sort the amounts before comparing.
 */
import { expect, test } from 'vitest';
import { estimated, type Figure, figure } from '#shared/money/figure.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { beyanMuavinKarsilastir } from './beyan-muavin.ts';
import { karsilastir } from './compare.ts';
import { type EfaturaListesi, efaturaMuavinKarsilastir } from './efatura-muavin.ts';
import { maliTabloMizanKarsilastir } from './mali-tablo-mizan.ts';

const tl = (amount: string) => figure(amount, [], { unit: 'para' });
/**
 * Each pair is one item with the left amount first; null stands for a book that has no such item.
 */
const compare = (...pairs: (readonly [Figure | null, Figure | null])[]) =>
  karsilastir({
    tur: 't',
    solEtiket: 'Mizan',
    sagEtiket: 'Yevmiye',
    kalemler: pairs.map(([sol, sag], index) => ({ anahtar: `k${index}`, etiket: 'Kalem', sol, sag })),
  });

// The tolerance of one lira is inclusive: 101 against 100 agrees, 101.01 doesn't. A difference is
// left less right, so 500 on the right alone gives -500, while 0.5 on the left alone counts as
// zero.
test.each([
  [tl('101'), tl('100'), 'uyumlu', '1', 'yuvarlama sınırında.'],
  [tl('101.01'), tl('100'), 'fark', '1.01', '1,01 ₺ fazla.'],
  [tl('-400'), tl('1000'), 'fark', '-1400', '1.400,00 ₺ eksik.'],
  [null, tl('500'), 'yalniz_sag', '-500', 'Mizan tarafında karşılığı bulunamadı.'],
  [tl('0.5'), null, 'uyumlu', '0', 'karşılığı aranmadı.'],
  [estimated('100', [], 'Tahmin.'), tl('100'), 'karsilastirilamadi', 'null', 'fark hesaplanmadı.'],
])('line %#', (sol, sag, durum, fark, ending) => {
  const [line] = compare([sol, sag]).satirlar;
  // Non-breaking spaces become plain ones so that the expected endings can be typed with ordinary
  // spaces. An unknown difference turns into the text 'null'.
  expect([
    line?.durum,
    String(line?.fark.value),
    line?.neden.replaceAll('\u00a0', ' ').slice(-ending.length),
  ]).toEqual([durum, fark, ending]);
});

// October's books hold 62,000. A return of 71,000 is 9,000 above them, which equals September's
// 30,000 taken over plus its -21,000. With 76,000 the gap is 14,000, more than those explain.
test.each([
  ['what the month before forgot', 71_000, 'karsilastirilamadi'],
  ['more than that', 76_000, 'fark'],
])('a return that deducts %s', (_, october, expected) => {
  const kaynak = { kind: 'kayit', id: '1', label: 'Muavin' } as const;
  const deducted = { beyanTuru: 'kdv1', alan: 'indirilecekMinor', yanindaMinor: 0, kaynak } as const;
  const booked = { anaKod: '191', alacakMinor: 0 };
  const { satirlar } = beyanMuavinKarsilastir({
    beyanlar: [
      { ...deducted, ay: '2025-09', tutarMinor: 60_000, devralinanMinor: 30_000, kalanDevirMinor: -21_000 },
      { ...deducted, ay: '2025-10', tutarMinor: october, devralinanMinor: 0 },
    ],
    muavin: {
      kaynak,
      etiket: 'Muavin',
      aylar: ['2025-09', '2025-10'],
      toplamlar: [
        { ...booked, ay: '2025-09', borcMinor: 60_000 },
        { ...booked, ay: '2025-10', borcMinor: 62_000 },
      ],
      hesaplar: ['191'],
      kesilenVergiAyri: false,
      damgaIcinde: false,
    },
    notlar: [],
  });
  // Characters 5 to 11 of the key are the month, so the order of the lines doesn't matter here.
  expect(Object.fromEntries(satirlar.map(({ anahtar, durum }) => [anahtar.slice(5, 12), durum]))).toEqual({
    '2025-09': 'fark',
    '2025-10': expected,
  });
});

// The accepted totals build on each other: 400,000 on account 360, plus 45,540 stamp tax makes
// 445,540, plus the slip's 66,000 makes 511,540. The last total is 8,460 above all of these.
test.each([
  ['the tax', 400_000, 'uyumlu'],
  ['that of wages, too', 445_540, 'uyumlu'],
  ['all of the slip', 511_540, 'uyumlu'],
  ['more than the slip', 520_000, 'fark'],
])('a total of withheld tax that holds %s', (_, tutarMinor, expected) => {
  const kaynak = { kind: 'kayit', id: '1', label: 'Muavin' } as const;
  const [ay, borcMinor] = ['2026-01', 0];
  const withheld = { beyanTuru: 'muhtasar', alan: 'toplamMinor', fisDamgasiMinor: 66_000 } as const;
  const { satirlar } = beyanMuavinKarsilastir({
    beyanlar: [{ ...withheld, ay, tutarMinor, kaynak }],
    muavin: {
      kaynak,
      etiket: 'Muavin',
      aylar: [ay],
      toplamlar: [{ ay, anaKod: '360', borcMinor, alacakMinor: 400_000 }],
      damgaVergisi: [{ ay, borcMinor, alacakMinor: 45_540 }],
      hesaplar: ['360'],
      kesilenVergiAyri: true,
      damgaIcinde: false,
    },
    notlar: [],
  });
  expect(satirlar.map(({ durum }) => durum)).toEqual([expected]);
});

// The balances add up to 4,000 + 35,000 - 4,000 = 35,000, which is the statement's amount with its
// sign turned.
test('costs that aren’t reflected yet stand in the statement as in the trial balance', () => {
  const kaynak = { kind: 'mizan', id: '1', label: 'Mizan' } as const;
  const line = { hesapGrubu: null, sentetik: false, tahmini: false, kaynak };
  const { satirlar } = maliTabloMizanKarsilastir({
    satirlar: [{ ...line, kalemKodu: 'GT.FAAL_GID', tutarMinor: -35_000 }],
    donemSonucuSentetik: true,
    mizan: {
      netler: new Map([
        ['632', 4_000],
        ['770', 35_000],
        ['771', -4_000],
      ]),
      kaynak,
      etiket: 'Mizan',
    },
    farkliMizanNotu: null,
  });
  expect(satirlar.map(({ durum }) => durum)).toEqual(['uyumlu']);
});

// The base becomes 100 - 30 + 10 = 80 and the VAT 20 - 6 + 2 = 16, while the invoice total stays
// 120.
test('invoices booked after the list’s days are taken off its sum, older ones booked in them are added', () => {
  const amount = (value: number) => toFigureDto(tl(String(value)));
  const list: EfaturaListesi = {
    yon: 'satis',
    sonuc: {
      dosya: { id: 'd', fileName: 'Mart' } as EfaturaListesi['sonuc']['dosya'],
      hesapOneki: '120',
      baslangic: '2026-03-01',
      bitis: '2026-03-31',
      ozet: {
        tamSayisi: amount(1),
        kismiSayisi: amount(0),
        yalnizFaturaSayisi: amount(0),
        yalnizMuavinSayisi: amount(0),
        faturaToplam: amount(120),
        muavinToplam: amount(120),
        toplamFark: amount(0),
        faturaMatrah: amount(100),
        faturaKdv: amount(20),
      },
    },
    elsewhere: {
      later: { baseMinor: 30_00, vatMinor: 6_00, deferredMinor: 0 },
      earlier: { baseMinor: 10_00, vatMinor: 2_00, deferredMinor: 0 },
    },
    deferredMinor: 0,
    leftOver: { baseMinor: 0, vatMinor: 0 },
    muavinToplamlari: [],
    returnedMinor: 0,
    muavinHesaplari: ['120', '391', '600'],
    muavinKaynak: { kind: 'kayit', id: 'm', label: 'Muavin' },
  };
  const { satirlar } = efaturaMuavinKarsilastir({ dosyalar: [list], muavinEtiketi: 'Muavin' });
  expect(satirlar.map(({ sol }) => Number(sol.value)).sort((a, b) => a - b)).toEqual([16, 80, 120]);
});

test('totals cover the lines that are cut off, and are partial when one could not be compared', () => {
  // The amounts run from 2 to 502, so even the smallest is beyond the tolerance, and they add up
  // to 504 × 501 / 2 = 126,252.
  const many = Array.from({ length: 501 }, (_, index) => [tl(String(index + 2)), tl('0')] as const);
  const { satirlar, gizlenenSatir, ozet } = compare(
    ...many,
    [estimated('9', [], 'Tahmin.'), tl('1')],
    [null, null],
  );
  // The estimated item is the 502nd line and the pair of nulls makes none, so 500 lines are shown
  // and 2 hidden.
  expect([satirlar.length, gizlenenSatir, ozet.satirSayisi, String(satirlar[0]?.fark.value)]).toEqual([
    500,
    2,
    502,
    '502',
  ]);
  expect([String(ozet.toplamMutlakFark.value), ozet.toplamMutlakFark.status]).toEqual(['126252', 'kismi']);
  expect(compare()).toMatchObject({ durum: 'eksik', ozet: { enBuyukFark: { status: 'eksik' } } });
});
