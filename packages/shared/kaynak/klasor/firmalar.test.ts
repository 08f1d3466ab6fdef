/*
 * Checks how firm cards and voucher counts from single files are merged into firms with their
 * years, and how a year is read from a path. The helper fills an empty summary, so that a case
 * states little more than a path, card titles and a voucher count. The results are matched as
 * ordered arrays, so the cases also pin the order of the firms and how many there are.
 */
import { expect, test } from 'vitest';
import { bos, type DosyaOzeti } from './dosya-ozeti.ts';
import { firmalariBirlestir } from './firmalar.ts';
import { yolYili } from './yol-yili.ts';

const file = (yol: string, firms: string[], fisSatiri = 0, ilkTarih = '2024-01-01'): DosyaOzeti => ({
  ...bos(
    { id: yol, path: yol, yol, ad: yol, tur: 'mdf', boyutBayt: 1, degisimMs: 0, companionPath: null },
    'okundu',
    null,
  ),
  kartlar: firms.map((ad) => ({ ad, vkn: null, kod: null, vergiDairesi: null })),
  yil: { fisSatiri, ilkTarih, sonTarih: '2024-12-31', hesapSayisi: 1 },
});

// The two files under a/2024 have no card and find A one folder up: 800 vouchers beat 500, so one
// file is kept and the other counted. In ortak both B and C lie near kimin.mdf, so it gets an
// entry of its own, which sorts last for want of a title.
test('a year goes to the firm of its card, else to the only firm near it, else to nobody', () => {
  const firms = firmalariBirlestir([
    file('liste.mdf', ['B', 'C']),
    file('a/genel.mdf', ['A']),
    file('a/2024/az.mdf', [], 500),
    file('a/2024/cok.mdf', [], 800, '2023-12-28'),
    file('ortak/b.mdf', ['B'], 7),
    file('ortak/c.mdf', ['C']),
    file('ortak/kimin.mdf', [], 9),
  ]);
  expect(firms).toMatchObject([
    {
      ad: 'A',
      kaynak: 'konum_ipucu',
      notlar: { length: 2 },
      yillar: [{ yil: 2024, fisSatiri: 800, digerDosyaSayisi: 1 }],
    },
    { ad: 'B', kaynak: 'kayit_listesi', yillar: [{ baglanti: 'icerik', fisSatiri: 7 }] },
    { ad: 'C', yillar: [] },
    { key: 'd:ortak/kimin.mdf', yillar: [{ fisSatiri: 9 }] },
  ]);
});

const card = (ad: string, vkn: string | null) => ({ ad, vkn, kod: null, vergiDairesi: null });

test.each([
  ['once without its number', [card('Ada Ltd. Şti.', null), card('ADA LTD.ŞTİ.', '1234567890')], []],
  ['with both numbers of a trader', [card('Ada', '1234567890'), card('Ada', '10000000146')], []],
  ['beside a file that has the number', [card('Ada', null)], [card('ADA', '1234567890')]],
])('a firm whose card stands twice, %s, keeps its year', (_, kartlar, general) => {
  // The first date tells no year, so 2024 comes from the last date alone and no note about several
  // years is added.
  const files = [
    { ...file('a/2024.mdf', [], 5, '1899-12-30'), kartlar },
    { ...file('a/genel.mdf', []), kartlar: general },
  ];
  expect(firmalariBirlestir(files)).toMatchObject([
    { vkn: '1234567890', notlar: [], yillar: [{ yil: 2024 }] },
  ]);
});

test('a voucher with a mistyped date doesn’t move its file into another year', () => {
  const typo = file('a/2024/a.mdf', ['A'], 5);
  // 2042 passes as a book year, so only the year in the path, which lies within 2024 to 2042,
  // keeps the file in 2024.
  typo.yil = { fisSatiri: 5, ilkTarih: '2024-01-01', sonTarih: '2042-05-01', hesapSayisi: 1 };
  expect(firmalariBirlestir([typo])[0]?.yillar).toMatchObject([{ yil: 2024 }]);
});

// A four-digit folder is final even when it is no book year: in the second path 0001 hides both
// 2025 and 2024.
test.each([
  ['a\\2025\\x_2020.mdf', 2025],
  ['2025/0001/2024.mdf', null],
  ['a_2023_2024-05-01.bak', 2023],
  ['2023_2024.mdf', null],
  ['a_2024_05.01.2025.yed', 2024],
  ['2024-05-01-2023.bak', 2023],
  ['a_05.01.2025.yed', null],
  ['1985.mdf', null],
])('the year of %s is %s', (path, year) => expect(yolYili(path)).toBe(year));
