import { expect, test } from 'vitest';
import { otherMonthsTitle } from './month-of-sheet.ts';

const WAGES = [
  ['Adı Soyadı', 'İşe Giriş', 'Brüt Ücret'],
  ['Fadime Koçer', '03.05.2021', 33030],
];
const SALES = [
  ['Tarih', 'Açıklama', 'Tutar'],
  ['05.11.2026', 'Satış', 900],
];
test.each([
  ['Aralık 2026 bordro.xlsx', 'KASIM 2026 ÜCRET BORDROSU', WAGES, 'Aralık 2026, içindeki başlık Kasım 2026'],
  ['bordro_aralık (1).csv', 'BORDRO DÖNEMİ: 11/2026', WAGES, 'Aralık 2026, içindeki başlık Kasım 2026'],
  ['Kasım 2026 bordro.xlsx', 'KASIM 2026 ÜCRET BORDROSU', WAGES, undefined],
  ['bordro.xlsx', 'KASIM 2026 ÜCRET BORDROSU', WAGES, undefined],
  ['Aralık satış.xlsx', 'KASIM 2026 SATIŞLARI', SALES, undefined],
])('of %s, titled %s, its user is told: %4$s', (fileName, title, rows, told) => {
  const period = { startDate: '2026-01-01', endDate: '2026-12-31', fileName };
  const [said] = otherMonthsTitle({ name: 'Sayfa1', rows: [[title], ...rows] }, period);
  expect(said?.match(/adı (.*) diyor/)?.[1]).toBe(told);
});
