/*
 * Checks that saglikOzeti reports a book-based period whose analysis is missing or outdated, with
 * one sentence under attention and one next step.
 */
import { expect, test } from 'vitest';
import { type DonemVerisi, donemSagligi } from '#shared/data/period-health.ts';
import { saglikOzeti } from './health-summary.ts';

test.each([
  ['was never saved', null, '1 dönemde defter kaydı var ama analiz kaydedilmemiş: Bakkal 2025.'],
  [
    'is older than its entries',
    { runNo: 1, at: '2025-02-01', mizanAt: '2025-02-01' },
    '1 dönemde defter, kaydedilen analizden sonra değişmiş: Bakkal 2025.',
  ],
])('a book whose summary %s is work that waits', (_, analiz, told) => {
  // The book changed on 1 March. The second case's analysis dates from 1 February, so it counts as
  // outdated; in the first case there is none.
  const data: DonemVerisi = {
    mizanAt: null,
    analiz,
    yevmiye: null,
    defterKaydi: 3,
    defterAt: '2025-03-01',
    beyanname: 0,
  };
  const company = {
    companyId: 'a',
    code: 'A',
    name: 'Bakkal',
    kaynaklar: [],
    donemler: [{ periodId: 'p', etiket: '2025', ...donemSagligi(data, true) }],
  };
  const { attention, next } = saglikOzeti([company]);
  expect(attention).toEqual([told]);
  // The whole array is compared, so an additional next step would fail the test.
  expect(next).toEqual([expect.stringContaining('Analizi kaydet')]);
});
