/*
 * Checks that an estimated ratio makes the total of points an estimate too, while the grade stays
 * the same.
 */
import { expect, test } from 'vitest';
import { degerlendirRating } from './score.ts';
import { ratingSablonSchema } from './template.ts';

test('a total of points is as sure as the ratios that earned them', () => {
  const template = ratingSablonSchema.parse({
    ad: 'Cetvel',
    kaynak: 'Banka',
    surum: 1,
    satirlar: [
      {
        kod: 'N1',
        ad: 'Net marj',
        grup: 'Kârlılık',
        tur: 'nicel',
        agirlik: 10,
        kaynak: { tur: 'oran', kod: 'NET_MARJ', birim: 'yuzde' },
        esikler: [{ alt: 5, puan: 10 }],
      },
    ],
    notlar: [{ etiket: 'A', minPuan: 8 }],
  });
  const rated = (status: string) => {
    // A percentage is held as a fraction, so 0.08 is scored as 8: it reaches the band from 5,
    // earns 10 points and passes the 8 needed for an A.
    const ratios = new Map([['NET_MARJ', { value: '0.08', unit: '%', status }]]);
    const { toplam, not } = degerlendirRating(
      template,
      { nitel: {}, elle: {} },
      { id: '1', donem: '2025', ratios },
    );
    return [toplam.status, not.etiket];
  };
  expect([rated('CALCULATED'), rated('ESTIMATED')]).toEqual([
    ['kesin', 'A'],
    ['tahmini', 'A'],
  ]);
});
