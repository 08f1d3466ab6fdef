import { expect, test } from 'vitest';
import { paysProduct } from './debt-names.ts';

test.each([
  ['KREDİ KARTI ÖDEMESİ 5421****1234', true],
  ['KART BORCU ÖDEME', true],
  ['KREDİ KARTI AİDATI', false],
  ['AKARYAKIT', false],
  ['GİDEN EFT KARTAL TEKSTİL', false],
])('%s pays the company card: %s', (text, isPaid) => {
  expect(paysProduct(text, 'Şirket kredi kartı')).toBe(isPaid);
});
