/*
 * Pins down where matches begin and end, since a longer name or word must not count as the shorter
 * one inside it.
 */
import { expect, test } from 'vitest';
import { teknikMetinBul, yasakliTerimBul } from './terms.ts';

const NAMES = { ipcAdlari: ['kur.latest'], tabloAdlari: ['fx_rates'] };

// `mizan.xlsx` and `benim_dosyam` have the shape of technical names but aren't in NAMES, so they
// pass.
test.each([
  ['İşlem: kur.latest, yine kur.latest.', ['kur.latest']],
  ['kur.latestAll ve mizan.xlsx', []],
  ['fx_rates tablosu, benim_dosyam', ['fx_rates']],
  [
    'Şirket 01ARZ3NDEKTSV4RRFFQ69G5FAV, 2026-01-15T09:00:00Z',
    ['01ARZ3NDEKTSV4RRFFQ69G5FAV', '2026-01-15T09:00:00'],
  ],
  ['TR330006100519786457841326 · 15.01.2026 09:00', []],
])('technical text in "%s"', (text, found) => {
  expect(teknikMetinBul(text, NAMES).map(({ bulunan }) => bulunan)).toEqual(found);
});

test('a term is found as a whole word only', () => {
  expect(yasakliTerimBul('Net kar arttı; dönem karşılığı ve net kâr aynı.')).toMatchObject([
    { bulunan: 'Net kar', aciklama: 'Terim sözlüğünde "kâr" yazılır.' },
  ]);
});
