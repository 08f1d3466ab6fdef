/*
 * Each case turns two semicolon-separated strings into untaxed January entries of one kind and
 * checks only how many of the typed ones typedBeside finds within the list's sums, not which.
 */
import { expect, test } from 'vitest';
import { typedBeside } from './typed-beside.ts';

/** "31 Kira 200": the day, what for and how many lira. */
const entryOf = (kind: 'gelir' | 'gider') => (told: string) => {
  const [, day = '', description = '', lira] = /^(\d+) (.+) (\d+)$/.exec(told) ?? [];
  const amountMinor = Number(lira) * 100;
  // The day goes into the date as typed, so it needs its leading zero: dates are compared as text.
  return { entryDate: `2025-01-${day}`, kind, description, amountMinor, vatRate: '0', vatMinor: 0 };
};

// Two breads of 10800 make the invoice's 21600, so both count. Takings listed on two days, 09 and
// 11, are no whole month's, so the last case names none.
test.each([
  ['gider', '28 Personel ücretleri 26005;28 SGK primi 9800;05 Dükkan kirası 15000', '05 Mal alımı 84000', 0],
  ['gider', '07 Yakıt 1450;21 Yakıt 1380', '15 Yakıt 6200', 0],
  ['gider', '07 Ekmek 10800;14 Ekmek 10800;20 Su 300', '31 Fırın faturası 21600', 2],
  ['gider', '28 Maaş ödemesi 28000;28 SGK işveren payı 6900', '31 Brüt ücretler 39000', 1],
  ['gelir', '10 Haftalık hasılat 4120;12 Mevduat faizi 900', '31 Z raporu 9000', 1],
  ['gelir', '10 Günlük hasılat 4120', '09 Z raporu 9000;11 Z raporu 8000', 0],
] as const)('of a %s typed as “%s” beside a list’s “%s” %i are named', (kind, typed, listed, named) => {
  const [own, rows] = [typed, listed].map((all) => all.split(';').map(entryOf(kind)));
  expect(typedBeside(own ?? [], rows ?? [])).toHaveLength(named);
});
