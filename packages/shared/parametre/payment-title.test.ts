import { expect, test } from 'vitest';
import { taxesPaidBy } from './payment-title.ts';

test.each([
  ['Vergi dairesi ödemesi', ''],
  ['Vergi ve gecikme zammı', ''],
  ['Muhtasar + KDV', 'muhtasar,kdv'],
  ['KDV ve gecikme zammı', 'kdv'],
  ['KDV, gecikme zammı dahil', 'kdv'],
  ['Faiz stopajı', 'muhtasar'],
  ['Personel gelir vergisi', 'muhtasar'],
  ['Çevre temizlik vergisi', 'cevretemizlikvergisi'],
  ['KDV ve muhtasar gecikme zammı', undefined],
  ['Vergi ziyaı cezası', undefined],
  ['Gümrük KDV', undefined],
  ['Karar ve ilam harcı', undefined],
])('a payment called "%s" pays "%s"', (title, taxes) => {
  const paid = taxesPaidBy(title);
  expect(paid ? [...paid].join() : undefined).toBe(taxes);
});
