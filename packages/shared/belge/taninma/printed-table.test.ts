/*
 * Builds pages from words at chosen positions and checks which rows `printedTables` makes of them.
 * `line` turns edges and texts into words of one height, and `rowsOf` flattens each page's lines
 * and puts the table's name before its rows. One test covers how lines become rows and cells, the
 * other where one table ends and the next begins.
 */
import { expect, test } from 'vitest';
import { printedTables } from './printed-table.ts';

/**
 * With size 10 a gap below 6 joins words, so the blank of 5 keeps "Hesap Kodu" one cell.
 */
const LETTER = 5;
/** Texts with their left edge, or as amounts with their right one as a negative number. */
const line = (height: number, ...texts: [edge: number, text: string][]) =>
  texts.map(([edge, text]) => {
    // Edge -299 with the eight letters of "1.200,00" gives left 259 and right 299.
    const left = edge < 0 ? -edge - text.length * LETTER : edge;
    return { text, left, right: left + text.length * LETTER, height, size: 10 };
  });
const HEADINGS = [
  [10, 'Hesap Kodu'],
  [80, 'Hesap Adı'],
  [201, 'Borç'],
  [301, 'Alacak'],
] as const;
const headings = line(700, ...HEADINGS.map(([left, text]): [number, string] => [left, text]));
const rowsOf = (...pages: ReturnType<typeof line>[][]) =>
  printedTables(pages.map((page) => page.flat())).map(({ name, rows }) => [name, ...rows]);

test('headings at the left of their cells, names over two lines, amounts below their account', () => {
  const page = [
    headings,
    line(688, [10, '100.01'], [80, 'Kasa'], [-299, '1.200,00'], [-399, '0,00']),
    line(676, [10, '101'], [80, 'Alınan'], [-299, '7,00'], [-399, '1.234,50']),
    line(666, [80, 'Çekler']),
    line(654, [10, '102.01.001'], [80, 'Banka']),
    line(642, [-299, '(5,00)'], [-399, '0,00']),
    line(630, [10, '103'], [80, 'Verilen']),
    line(618, [80, 'Çekler'], [-299, '0,00'], [-399, '350,00']),
  ];
  expect(rowsOf(page)).toEqual([
    [
      'PDF',
      ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
      ['100.01', 'Kasa', '1.200,00', '0,00'],
      ['101', 'Alınan Çekler', '7,00', '1.234,50'],
      ['102.01.001', 'Banka', '(5,00)', '0,00'],
      ['103', 'Verilen Çekler', '0,00', '350,00'],
    ],
  ]);
});

test('a page goes on with the table before it, unless it tells of the same rows or has other columns', () => {
  const first = [line(700, [10, 'Kasa'], [-299, '1,00']), line(688, [10, 'Bankalar'], [-299, '2,00'])];
  const next = [line(700, [10, 'Alıcılar'], [-299, '1.000,00'])];
  // Spans 260 to 320 over amounts at 279 to 299: neither edge is within 5, so it is another table.
  const wider = [line(700, [10, 'Satışlar'], [-320, '1.000.000,00'])];
  expect(rowsOf(first, next, first, wider).map(([name, ...rows]) => [name, rows.length])).toEqual([
    ['1. sayfa', 3],
    ['3. sayfa', 2],
    ['4. sayfa', 1],
  ]);
});
