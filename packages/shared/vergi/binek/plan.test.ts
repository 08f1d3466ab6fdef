/*
 * Checks the yearly rows of the depreciation plan and the texts made from them, starting from one
 * base case that is changed in part. Allocated and deductible amounts are compared year by year,
 * then the wording.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { amortismanBasligi, type BinekPlanGirdisi, binekAmortismanPlani, donemMetni } from './plan.ts';

/**
 * A full year is 1,000,000 × 0.2 = 200,000, of which 160,000 is deductible; the 6 months of the
 * first year halve both.
 */
const july: BinekPlanGirdisi = {
  maliyet: D(1_000_000),
  esasBedel: D(800_000),
  oran: D('0.2'),
  ilkYilAy: 6,
  itfaSuresi: 5,
  iktisapYili: 2025,
  satis: null,
  yuvarlama: 'kurus',
};

// Each case gives the changes, the rows as allocated/deductible and the text of the last row. In
// the third, 6 months less the 3 after September leave 3: 50,000 and 40,000.
test.each<[string, Partial<BinekPlanGirdisi>, string[], string]>([
  [
    'the last year takes the first one’s remainder',
    {},
    ['100000/80000', '200000/160000', '200000/160000', '200000/160000', '300000/240000'],
    '5. yıl · 12 ay + kıst artığı 100.000,00 ₺ (son yıl)',
  ],
  [
    'a sale stops the plan',
    { satis: { yil: 2026, sonAy: 0 } },
    ['100000/80000', '0/0'],
    '2. yıl · satış yılı, amortisman ayrılmadı',
  ],
  [
    'sold in the year of purchase',
    { satis: { yil: 2025, sonAy: 9 } },
    ['50000/40000'],
    '1. yıl · satış yılı, 3 ay',
  ],
  [
    'whole lira never round a deduction up',
    {
      maliyet: D(100_000),
      esasBedel: D(95_000),
      ilkYilAy: 5,
      itfaSuresi: 2,
      yuvarlama: 'tl',
      satis: { yil: 2026, sonAy: 12 },
    },
    ['8333/7916', '91667/87084'],
    '2. yıl · satış yılı, 12 ay',
  ],
])('%s', (_name, change, years, lastPeriod) => {
  const input = { ...july, ...change };
  const { satirlar } = binekAmortismanPlani(input);
  expect(satirlar.map(({ ayrilan, gider }) => `${ayrilan}/${gider}`)).toEqual(years);
  expect(satirlar.map((row) => donemMetni(row, input.ilkYilAy)).at(-1)).toBe(lastPeriod);
});

test('an entry’s title tells what is special about its year', () => {
  const titles = binekAmortismanPlani({ ...july, itfaSuresi: 3 }).satirlar.map((row) =>
    amortismanBasligi(row, 6),
  );
  expect(titles).toEqual([
    '1. yıl amortismanı — 2025 (kıst, 6 ay)',
    '2. yıl amortismanı — 2026',
    '3. yıl amortismanı — 2027 (son yıl, kıst artığı dahil)',
  ]);
});
