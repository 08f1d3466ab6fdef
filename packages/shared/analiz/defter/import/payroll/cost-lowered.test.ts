/*
 * Holds that the last heading becomes “Toplam Maliyet” only where the cost less the relief gives
 * the last amount.
 */
import { expect, test } from 'vitest';
import { withCostLowered } from './cost-lowered.ts';

// 40,874.63 − 660.60 = 40,214.03 fits; 40,000 misses it by 214.03, so its heading stays.
test.each([
  ['Teşviksiz Maliyet', 'SGK Teşviki', 'Teşvikli Maliyet', 40_214.03, 'Toplam Maliyet'],
  ['Toplam Maliyet', '5510 Teşviki', 'Net Maliyet', 40_214.03, 'Toplam Maliyet'],
  ['Toplam Maliyet', '5510 Teşviki', 'Net Maliyet', 40_000, 'Net Maliyet'],
])('beside “%s” and “%s”, “%s” of %d is read as “%s”', (whole, relief, left, lira, named) => {
  const rows = [
    ['Adı Soyadı', 'Gün', 'Brüt Ücret', 'Net Ücret', whole, relief, left],
    ['Ayşe Demir', 30, 33_030, 28_075.5, 40_874.63, 660.6, lira],
  ];
  expect(withCostLowered({ rows }).rows[0]?.at(-1)).toBe(named);
});
