import { expect, test } from 'vitest';
import { isTaxPayment, severalMonthsIn, taxesPaidBy } from './payment-title.ts';

test.each([
  ['Vergi dairesi ödemesi', ''],
  ['Vergi ve gecikme zammı', ''],
  ['VERGİ RESİM HARÇ TAHSİLATI', ''],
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

test.each([
  ['Şubat KDV ödemesi', null, true],
  ['2 No.lu KDV 02/2026', null, true],
  ['Muhtasar ve SGK', 'Kadıköy Vergi Dairesi', true],
  ['Kira stopajı', null, true],
  ['Geçici vergi 2025 4. dönem', null, true],
  ['Vergi dairesi', null, true],
  ['Kira + KDV', null, false],
  ['Fatura (KDV dahil)', null, false],
  ['KDV', 'Kaya Yapı', false],
  ['2. taksit', null, false],
  ['KDV gecikme zammı', null, false],
])('the planned payment “%s” to %s is a tax payment: %s', (title, counterparty, is) => {
  expect(isTaxPayment({ title, counterparty })).toBe(is);
});

test.each([
  ['Ekim ve Kasım KDV', '2025-10,2025-11'],
  ['KDV Ekim-Kasım 2025', '2025-10,2025-11'],
  ['KDV 10/2025 ve 11/2025', '2025-10,2025-11'],
  ['KDV 10-11/2025', '2025-10,2025-11'],
  ['Temmuz-Eylül muhtasar', '2025-07,2025-08,2025-09'],
  ['Aralık ve Ocak SGK', '2024-12,2025-01'],
  ['KDV Ekim 2025', ''],
  ['KDV 10/2025', ''],
  ['KDV 2 10/2025', ''],
  ['KDV-1, 10/2025', ''],
  ['KDV 05.10.2025', ''],
  ['KDV 2025', ''],
])('“%s”, paid in December 2025, is for %s', (title, months) => {
  expect(severalMonthsIn({ title, dueDate: '2025-12-29' }).join()).toBe(months);
});
