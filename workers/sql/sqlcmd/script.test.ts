/*
 * Pins how values are written into a statement, how its main SELECT is wrapped for JSON and how
 * the printed answer becomes rows again.
 */
import { expect, test } from 'vitest';
import { bindLiterals, parseJsonOutput, wrapForJson } from './script.ts';

test('values take the place of their names, outside texts and quoted names', () => {
  const params = { a: 5, ad: "O'Brien @a $&", yok: null, evet: true };
  expect(bindLiterals("SELECT @a, '@a', [@a]]@a], @@VERSION, @ad, @yok, @evet", params)).toBe(
    "SELECT 5, '@a', [@a]]@a], @@VERSION, N'O''Brien @a $&', NULL, 1",
  );
});

test.each([
  ['@constructor', 1, 'Sorgu parametresi verilmedi: @constructor.'],
  ['@a', Number.NaN, 'Geçersiz sayısal parametre.'],
  ['@a', 'x\nGO', 'Parametre denetim karakteri içeriyor.'],
])('%s with the value %j is refused', (name, a, message) => {
  expect(() => bindLiterals(`SELECT ${name}`, { a })).toThrow(message);
});

test('only the main SELECT is asked for as JSON', () => {
  // The inner SELECT lies at depth one, and the quoted `)` and `[select]` are skipped whole, so
  // the lower-case `select` is the one wrapped.
  expect(wrapForJson("WITH [select] AS (SELECT ')' AS a) select a FROM [select]; ")).toBe(
    "WITH [select] AS (SELECT ')' AS a) SELECT (select a FROM [select] FOR JSON PATH, INCLUDE_NULL_VALUES) AS j",
  );
  expect(() => wrapForJson('(SELECT 1)')).toThrow('ana SELECT');
});

test('rows are read across line breaks and beside the server’s warnings', () => {
  expect(parseJsonOutput('Warning: Null value is eliminated.\r\n[{"n":"1\r\n2"}]\r\n')).toEqual([
    { n: '12' },
  ]);
  expect(parseJsonOutput(' null\r\n')).toEqual([]);
  // Split at the tabs, the odd pieces are `[{"n":"1 ` and `2"}]`; the warning falls into an even
  // one and is dropped.
  expect(parseJsonOutput('\t[{"n":"1 \t  \r\nWarning\r\n\t2"}]\t\r\n')).toEqual([{ n: '1 2' }]);
});
