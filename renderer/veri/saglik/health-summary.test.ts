import { expect, test } from 'vitest';
import { type DonemVerisi, donemSagligi } from '#shared/data/period-health.ts';
import { saglikOzeti } from './health-summary.ts';

test('a book whose summary was never saved is work that waits', () => {
  const data: DonemVerisi = { mizanAt: null, analiz: null, yevmiye: null, defterKaydi: 3, beyanname: 0 };
  const company = {
    ...{ companyId: 'a', code: 'A', name: 'Bakkal', kaynaklar: [] },
    donemler: [{ periodId: 'p', etiket: '2025', ...donemSagligi(data, true) }],
  };
  const { attention, next } = saglikOzeti([company]);
  expect(attention).toEqual(['1 dönemde defter kaydı var ama analiz kaydedilmemiş: Bakkal 2025.']);
  expect(next).toEqual([expect.stringContaining('Analizi kaydet')]);
});
