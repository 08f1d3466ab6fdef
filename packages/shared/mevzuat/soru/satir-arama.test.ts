/*
 * Checks raporSatirlarindaAra on three small rows, comparing the places in their order and a part
 * of the message. The rows are not given in sorted order, so "c" before "ç" at equal scores shows
 * the sorting by place.
 */
import { expect, test } from 'vitest';
import { raporSatirlarindaAra } from './satir-arama.ts';

const row = (atif: string, metin: string) => ({ atif, bolum: 'Kartlar', metin });
const ROWS = [
  row('ç', '5520 sayılı Kanun, istisnalar'),
  row('c', 'İstisna oranı %25'),
  row('b', 'Damga vergisi 2025, kurum'),
];

test.each([
  ['Hangi istisnalar var?', ['c', 'ç'], 'Bu raporda 2 satır sorunuzla eşleşiyor.'],
  ['5520 istisnası', ['ç', 'c'], 'Bu raporda 2 satır sorunuzla eşleşiyor.'],
  // A number is no beginning of another one.
  ['25 harç', ['c'], 'Bu raporda 1 satır sorunuzla eşleşiyor. Raporda hiç geçmeyen sözcük: harç.'],
  // Texts write out what is asked for in short, or name a law by its number.
  ['DVK', ['b'], 'Bu raporda 1 satır'],
  ['KVK', ['ç'], 'Bu raporda 1 satır'],
  ['bu ne?', [], 'Sorunuzda aranacak anlamlı bir sözcük yok.'],
  ['gümrük', [], 'Bu raporda “gümrük” ile eşleşen satır yok.'],
])('the question "%s"', (question, places, message) => {
  const { satirlar, ileti } = raporSatirlarindaAra(ROWS, question);
  expect(satirlar.map(({ atif }) => atif)).toEqual(places);
  expect(ileti).toContain(message);
});

test('a row with every term weighs half as much again, and the best rows are shown', () => {
  const { satirlar, ileti } = raporSatirlarindaAra(ROWS, '5520 istisna', 1);
  // "5520" stands in one of three rows and weighs 1 + ln 4 = 2.386; "istisna" stands in two and
  // weighs 1 + ln 2.5 = 1.916. The row has both, so 4.303 times 1.5 gives 6.454.
  expect(satirlar).toEqual([{ ...ROWS[0], eslesen: ['5520', 'istisna'], puan: 6.454 }]);
  expect(ileti).toBe('Bu raporda 2 satır sorunuzla eşleşiyor; en uygun 1 tanesi gösteriliyor.');
});
