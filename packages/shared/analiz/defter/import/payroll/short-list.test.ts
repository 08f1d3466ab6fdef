/*
 * Checks when the lone amount column of a short staff list is renamed as gross wage or as a
 * worker's cost, which depends on both its heading and its figures.
 */
import { expect, test } from 'vitest';
import { withShortListNamed } from './short-list.ts';

// "Ücret" alone turns on the figures: a lowest of 33,030 makes it gross, while one of 28,075.5 or
// 45,000 leaves the heading as it was.
test.each([
  ['Kazanç', 45_000, 52_340.5, true],
  ['Toplam Kazanç', 45_000, 52_340.5, true],
  // Nobody is left as much of his wage as the law's least one is.
  ['Ücret', 33_030, 52_340.5, true],
  ['Sözleşme Ücreti', 33_030, 41_200.25, true],
  ['Ücret', 28_075.5, 33_030, false],
  ['Ücret', 45_000, 52_340.5, false],
  ['Net Kazanç', 33_030, 52_340.5, false],
])('“%s” of %d and %d in a short list of the staff is gross: %s', (heading, one, other, isGross) => {
  const headings = ['Adı Soyadı', 'Gün', heading];
  const rows = [headings, ['Mert Sünger', 30, one], ['Can Hortum', 30, other]];
  // The least wage is passed in kuruş but the cells hold lira, so 33_030_00 equals a cell of
  // 33,030.
  const [named] = withShortListNamed({ name: '', rows }, 33_030_00).rows;
  expect(named?.[2]).toBe(isGross ? 'Brüt ücret' : heading);
});

test.each([
  ['Maliyet', 40_214.03, true],
  // A patient’s teeth cost less.
  ['Maliyet', 4_500, false],
  ['Net', 40_214.03, false],
])('“%s” of %d beside names alone is what a worker costs: %s', (heading, minor, isCost) => {
  const rows = [
    ['Adı Soyadı', heading],
    ['Mert Sünger', minor],
  ];
  const named = withShortListNamed({ name: '', rows }, 33_030_00);
  expect(named.rows.flat().includes('Brüt ücret ve işveren payı')).toBe(isCost);
});
