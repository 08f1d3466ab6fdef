/*
 * Pins what is read from an old panel file's path alone: its parts, its kind and number, its copy
 * date and whether it may be opened.
 */
import { expect, test } from 'vitest';
import { arsivTarihi, bolumle, ipuclari } from './dosya-adi.ts';
import { siniflaEskiPanelDosyasi } from './siniflama.ts';

test('a path is taken apart alike with either slash', () => {
  const parts = { dizin: 'cache/arsiv', ad: 'kanun_193.eski.HTM', stem: 'kanun_193.eski', uzanti: 'htm' };
  expect(bolumle('.\\cache\\arsiv\\kanun_193.eski.HTM')).toEqual(parts);
  expect(bolumle('/cache/arsiv/kanun_193.eski.HTM')).toEqual(parts);
  expect(bolumle('.gizli')).toMatchObject({ stem: '.gizli', uzanti: '' });
});

// An unknown portal code such as 99 loses the kind but keeps the number. In "vuk_sirkuler_130" the
// word for a circular outranks the law's initials.
test.each([
  ['mevzuat_1_5_7300', 'kanun', '7300'],
  ['mevzuat_99_5_12', null, '12'],
  ['teblig_2020_5', 'teblig', '2020/5'],
  ['gvk_193_tam', 'kanun', '193'],
  ['vuk_sirkuler_130', 'genelge', '130'],
  ['Yönetmelik_uygulama_77', 'yonetmelik', '77'],
  ['notlar', null, null],
])('%s is a %s numbered %s', (stem, tur, numara) => expect(ipuclari(stem)).toEqual({ tur, numara }));

// Month and day are checked separately, against 01-12 and 01-31; month 13 leaves the stem whole.
test.each([
  ['kdv_20240230', { taban: 'kdv', tarih: '2024-02-30' }],
  ['kdv_20241301', { taban: 'kdv_20241301', tarih: null }],
])('the day of %s', (stem, expected) => expect(arsivTarihi(stem)).toEqual(expected));

// A telling folder name is enough to refuse a file.
test.each([
  ['cache/sifreler.txt', 'yasak'],
  ['cache/.env', 'yasak'],
  ['cache/kimlik/gvk.html', 'yasak'],
  ['cache/panel-config.html', 'yasak'],
  ['cache/kvk_5520.html', 'okunacak'],
  ['diger/kvk_5520.html', 'desteklenmiyor'],
])('%s is %s', (yol, durum) => expect(siniflaEskiPanelDosyasi(yol).durum).toBe(durum));
