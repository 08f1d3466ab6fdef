/*
 * Runs four small lists of two days through withColumnsSaid and readDrawn, under each of the 27
 * ways to give three columns a side. The income and cost that come back must equal sums worked out
 * here from the raw amounts and the chosen sides. Headings change those sums only for returns and
 * discounts, which isLess may turn negative.
 */
import { expect, test } from 'vitest';
import { readDrawn } from '../testing/read-drawn.ts';
import { SAID_SIDES, withColumnsSaid } from './said-columns.ts';

const LISTS = [
  // What is left, parts of a total, a price and what came of it, and what names the other side.
  ['Kasa', 'Usta payı', 'Dükkana kalan', [6000, 2400, 3600], [5450.5, 2180.2, 3270.3]],
  ['Nakit', 'Toplam Gider', 'Ciro', [2120.5, 4000, 6120.5], [1870.25, 4100, 5970.25]],
  ['Satış iadesi', 'Gelen para', 'Parça maliyeti', [450, 382.5, 59.9], [299.9, 254.92, 45]],
  ['Ciro (KDV dahil)', 'İndirim', 'Kira', [6600, 100.5, 900], [5500, 90, 950]],
] as const;

/** What was returned or let off lowers the others of its side; customers return what was sold. */
const isLess = (name: string, side: string, sides: readonly string[]): boolean =>
  sides.filter((one) => one === side).length > 1 &&
  (name === 'Satış iadesi'
    ? side === 'gelir'
    : name === 'İndirim' && (side === 'gelir' || !sides.includes('gelir')));

test.each(LISTS)(
  '“%s”, “%s” and “%s” count as their user says, whatever they are called and prove',
  (...list) => {
    const [one, two, three, ...days] = list;
    const rows = [['Tarih', one, two, three], ...days.map((day, at) => [`0${at + 2}.11.2026`, ...day])];
    const wrong = Array.from({ length: 27 }, (_, choice) => {
      // The choice is read as three base-3 digits, lowest first: 5 gives sayilmaz, gider, gelir.
      const sides = [1, 3, 9].map((step) => SAID_SIDES[Math.floor(choice / step) % 3] ?? 'sayilmaz');
      // With “Satış iadesi” and “Gelen para” both gelir, the first day expects 382.5 - 450 =
      // -67.5; alone on its side the return is added.
      const signOf = (side: string, at: number) =>
        sides[at] !== side ? 0 : isLess([one, two, three][at] ?? '', side, sides) ? -1 : 1;
      const sumOf = (side: string) =>
        days.reduce(
          (sum, day) => sum + day.reduce<number>((all, amount, at) => all + amount * signOf(side, at), 0),
          0,
        );
      // Place 0 is “Tarih”, so amounts start at 1.
      const said = sides.map((side, at) => ({ place: at + 1, side }));
      const { got } = readDrawn({
        rows: [...withColumnsSaid({ name: '', rows }, said).rows],
        kind: 'gelir',
        bookType: 'isletme',
      });
      // Totals are compared in hundredths, and rounding drops floating-point residue.
      const right = [sumOf('gelir'), sumOf('gider')].map((sum) => Math.round(sum * 100));
      // Failing combinations are collected, so one run names them all.
      return String([got?.income ?? 0, got?.cost ?? 0]) === String(right) ? [] : [sides.join()];
    }).flat();
    expect(wrong).toEqual([]);
  },
);
