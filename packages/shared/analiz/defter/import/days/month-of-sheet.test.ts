/*
 * Checks how a sheet's month is found from its title or its file's name: first that a clash of the
 * two is told, then that bare day numbers become whole days of that month.
 */
import { expect, test } from 'vitest';
import { readDate } from '../../../../sheets/list-cells.ts';
import { otherMonthsTitle, withDaysOfMonth } from './month-of-sheet.ts';

const WAGES = [
  ['Adı Soyadı', 'İşe Giriş', 'Brüt Ücret'],
  ['Fadime Koçer', '03.05.2021', 33030],
];
/**
 * Its one row is dated in the title's month, so the file's name raises no doubt.
 */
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
  // Without a message this gives undefined, as the table expects.
  expect(said?.match(/adı (.*) diyor/)?.[1]).toBe(told);
});

// February 2026 ends on the 28th, so beside people 30 can only count days worked, and the row gets
// the month's end; beside tables 12 is a day.
test.each([
  ['Adı Soyadı', '2026-02-28'],
  ['Masa', '2026-02-12'],
])('beside “%s” February’s “Gün” of 12 and 30 is of %s', (heading, day) => {
  const rows = [
    [heading, 'Gün', 'Net'],
    ['Ali', '30', 28075.5],
    ['Can', '12', 12651.44],
  ];
  const period = { startDate: '2026-01-01', endDate: '2026-12-31', fileName: 'Şubat 2026.csv' };
  const [, , dated] = withDaysOfMonth({ name: 'Sayfa1', rows }, period).rows;
  // The day may replace the number or stand in an added column, so it is sought in the whole row.
  expect(dated?.findLast((cell) => readDate(cell ?? null))).toBe(day);
});
