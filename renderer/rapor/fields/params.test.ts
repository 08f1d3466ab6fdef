/*
 * Checks defaultParams on three date keys: only 'baslangic' begins with 'bas', so the other two
 * get the day of the run.
 */
import { expect, test } from 'vitest';
import { defaultParams } from './params.ts';

test('a scheduled report of one day tells of the day of its run, one of a range begins with the last month', () => {
  const dates = ['baslangic', 'bitis', 'tarih'].map((key) => ({ key, label: key, type: 'tarih' }) as const);
  expect(defaultParams(dates, null)).toEqual({
    baslangic: '@onceki-ay-basi',
    bitis: '@bugun',
    tarih: '@bugun',
  });
});
