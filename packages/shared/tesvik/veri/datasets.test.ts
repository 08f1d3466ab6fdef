/*
 * Checks the shipped lists against each other and through the lookups that read them: provinces
 * and their regions, districts, technology classes. It also feeds checkMeta damaged metadata to
 * see that it throws. Building the collection at the top already runs checkMeta on each real data
 * set, so a bad one fails the file before its first test.
 */
import { expect, test } from 'vitest';
import { checkMeta } from './dataset.ts';
import { incentiveDatasets } from './datasets.ts';
import { isEk5District } from './ek5-districts.ts';
import { provinceNamed } from './provinces.ts';

const datasets = incentiveDatasets();

test('every province has one region, and the other lists name only known provinces', () => {
  const provinces = datasets.provinces();
  expect(new Set(provinces.map(({ name }) => name)).size).toBe(81);
  // The counts per region add up to 81, so together with the distinct names no province is doubled
  // or left without a region.
  expect([1, 2, 3, 4, 5, 6].map((no) => provinces.filter(({ region }) => region === no).length)).toEqual([
    8, 13, 17, 11, 15, 17,
  ]);
  const names = provinces.map(({ name }) => name);
  expect(names).toEqual(expect.arrayContaining([...datasets.earthquake().provinces]));
  expect(names).toEqual(expect.arrayContaining(Object.keys(datasets.raw.ek5.data.districts)));
});

test('places are recognised however they are typed', () => {
  // Covers dotted and dotless i, a circumflex and outer blanks; a name that isn't a province gives
  // undefined, not an error.
  expect(['istanbul', 'İSTANBUL', ' Hakkâri ', 'Adalar'].map((name) => provinceNamed(name)?.region)).toEqual([
    1,
    1,
    6,
    undefined,
  ]);
  expect(isEk5District('ADANA', 'imamoğlu')).toBe(true);
  // Bayat lies in Afyonkarahisar and Çorum.
  expect(isEk5District('Adana', 'Bayat')).toBe(false);
  expect(datasets.ek5Districts('Hatay')).toEqual([]);
});

test.each([
  ['26.11', 'yuksek'],
  ['30.30', 'yuksek'],
  ['30.20.01', 'orta_yuksek'],
  ['25.99', 'diger'],
  // 25.3 and 30.3 have a class of their own.
  ['25', undefined],
  ['30', undefined],
  ['04.10', undefined],
])('the technology class of %s is %s', (code, expected) => {
  expect(datasets.technologyOf(code)?.class).toBe(expected);
});

test('a data set without basis or with an unreadable date is refused', () => {
  const meta = datasets.raw.ek5;
  expect(() => checkMeta('ek5', undefined)).toThrow('ek5: dosya okunamadı.');
  expect(() => checkMeta('ek5', { ...meta, basis: ' ' })).toThrow(
    '"basis" alanı (dayanak ve yürürlük bilgisi) boş olamaz.',
  );
  expect(() => checkMeta('ek5', { ...meta, validFrom: '30.05.2025' })).toThrow(
    'yürürlük tarihi YYYY-AA-GG biçiminde olmalıdır.',
  );
});
