import { expect, test } from 'vitest';
import { estimated, type Figure, figure } from '#shared/money/figure.ts';
import { karsilastir } from './compare.ts';

const tl = (amount: string) => figure(amount, [], { unit: 'para' });
const compare = (...pairs: (readonly [Figure | null, Figure | null])[]) =>
  karsilastir({
    tur: 't',
    solEtiket: 'Mizan',
    sagEtiket: 'Yevmiye',
    kalemler: pairs.map(([sol, sag], index) => ({ anahtar: `k${index}`, etiket: 'Kalem', sol, sag })),
  });

test.each([
  [tl('101'), tl('100'), 'uyumlu', '1', 'yuvarlama sınırında.'],
  [tl('101.01'), tl('100'), 'fark', '1.01', '1,01 ₺ fazla.'],
  [tl('-400'), tl('1000'), 'fark', '-1400', '1.400,00 ₺ eksik.'],
  [null, tl('500'), 'yalniz_sag', '-500', 'Mizan tarafında karşılığı bulunamadı.'],
  [tl('0.5'), null, 'uyumlu', '0', 'karşılığı aranmadı.'],
  [estimated('100', [], 'Tahmin.'), tl('100'), 'karsilastirilamadi', 'null', 'fark hesaplanmadı.'],
])('line %#', (sol, sag, durum, fark, ending) => {
  const [line] = compare([sol, sag]).satirlar;
  expect([
    line?.durum,
    String(line?.fark.value),
    line?.neden.replaceAll('\u00a0', ' ').slice(-ending.length),
  ]).toEqual([durum, fark, ending]);
});

test('totals cover the lines that are cut off, and are partial when one could not be compared', () => {
  const many = Array.from({ length: 501 }, (_, index) => [tl(String(index + 2)), tl('0')] as const);
  const { satirlar, gizlenenSatir, ozet } = compare(
    ...many,
    [estimated('9', [], 'Tahmin.'), tl('1')],
    [null, null],
  );
  expect([satirlar.length, gizlenenSatir, ozet.satirSayisi, String(satirlar[0]?.fark.value)]).toEqual([
    500,
    2,
    502,
    '502',
  ]);
  expect([String(ozet.toplamMutlakFark.value), ozet.toplamMutlakFark.status]).toEqual(['126252', 'kismi']);
  expect(compare()).toMatchObject({ durum: 'eksik', ozet: { enBuyukFark: { status: 'eksik' } } });
});
