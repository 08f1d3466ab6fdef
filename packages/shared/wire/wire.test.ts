/*
 * Checks the forms in which values leave the program and come back: figures through their DTO,
 * JSON files that a user picked, and worker results in the `$d` form. Where a trip changes a value
 * for good, the test spells out the changed result and doesn't compare with the input.
 */
import { expect, test } from 'vitest';
import { D } from '../money/decimal.ts';
import { figure, missing } from '../money/figure.ts';
import { src } from '../money/source-ref.ts';
import { fromFigureDto, toFigureDto } from './figure-dto.ts';
import { parseFileJson } from './file-json.ts';
import { fromLongWire, fromWire, parseWireJson, toWire } from './worker-wire.ts';

test('figures cross as text and come back equal', () => {
  const source = src('mizan', '100', 'Kasa', { amount: D(100), date: '2025-03-07', table: 'trial_balances' });
  const full = figure('1.50', [source], { unit: 'para', note: 'Kur notu', missing: ['kur'] });
  const dto = toFigureDto(full);
  expect(dto).toMatchObject({ value: '1.5', sources: [{ ...source, amount: '100' }] });
  // The detour through JSON text shows that the DTO holds nothing that plain JSON would drop or
  // alter.
  expect(fromFigureDto(JSON.parse(JSON.stringify(dto)))).toEqual(full);

  const none = missing('Kaynak yok.');
  expect(toFigureDto(none)).toEqual({
    value: null,
    status: 'eksik',
    sources: [],
    note: 'Kaynak yok.',
    missing: [],
  });
  expect(fromFigureDto(toFigureDto(none))).toEqual(none);
});

// Two hundred closed pairs are valid JSON, yet give null: the depth scan stops at the 101st
// opening bracket, and so it does for the endless text, before the parser runs.
test.each<[string, string, unknown]>([
  ['brackets in a text', '\uFEFF{"a":["\\"[[{",1]}', { a: ['"[[{', 1] }],
  ['what never ends', '['.repeat(18_000_000), null],
  ['what nests without sense', `${'['.repeat(200)}${']'.repeat(200)}`, null],
])('a file’s JSON with %s', (_, text, held) => {
  const start = performance.now();
  expect(parseFileJson(text)).toEqual(held);
  // The parser alone takes ten seconds for the endless one.
  expect(performance.now() - start).toBeLessThan(5000);
});

test('a long list is given back with pauses, and equal', async () => {
  const value = {
    satirlar: Array.from({ length: 1200 }, (_, row) => ({ tutar: D(row) })),
    toplam: D(5),
    yok: null,
  };
  let pauses = 0;
  expect(await fromLongWire(toWire(value), async () => pauses++)).toEqual(value);
  // 1200 items pause after the 500th and the 1000th; the last 200 and the two single fields cause
  // none.
  expect(pauses).toBe(2);
});

test('decimals cross a thread at any depth; maps and big integers stay plain', () => {
  const value = {
    hesaplar: new Map([[100, [{ tutar: D('1234.50') }, undefined]]]),
    sayac: 12345678901234567890n,
    yok: undefined,
  };
  const wire = toWire(value);
  expect(wire).toEqual({
    hesaplar: { 100: [{ tutar: { $d: '1234.5' } }, null] },
    sayac: '12345678901234567890',
  });
  // `toEqual` takes an undefined field for an absent one, so only this line proves that the field
  // is gone.
  expect(wire).not.toHaveProperty('yok');
  // Only the decimals regain their type: the map stays a record, the undefined item stays null and
  // the big integer stays text.
  const restored = { hesaplar: { 100: [{ tutar: D('1234.5') }, null] }, sayac: '12345678901234567890' };
  expect(fromWire(wire)).toEqual(restored);
  expect(parseWireJson(JSON.stringify(wire))).toEqual(restored);
  expect(parseWireJson('')).toBeNull();
});
