/*
 * Pins down what readOnlyViolation accepts and refuses: forbidden words count in the statement
 * itself but not inside comments, texts or quoted names, and each refusal must give the expected
 * reason.
 */
import { expect, test } from 'vitest';
import { readOnlyViolation } from './guard.ts';

// The last text is never closed; it runs to the end, so its semicolon and DELETE count as text.
test.each([
  'select 1',
  '-- not\n/* bir; not */ WITH q AS (SELECT 1 AS a) SELECT a FROM q; ',
  `SELECT 'a;'' DROP', [b]]; UPDATE], "c; EXEC", is_deleted, updateability FROM t`,
  "SELECT 'açık kalan; DELETE",
])('%j only reads', (sql) => {
  expect(readOnlyViolation(sql)).toBeNull();
});

test.each([
  ['', 'ile başlamıyor'],
  ['SELECTX', 'ile başlamıyor'],
  ['/* SELECT */ UPDATE t SET a = 1', 'ile başlamıyor'],
  ['SELECT a into b FROM t', 'sözcük var: INTO.'],
  ['WITH q AS (SELECT 1 AS a) DELETE FROM t', 'sözcük var: DELETE.'],
  ['SELECT 1DELETE FROM t', 'sözcük var: DELETE.'],
  ["SELECT [a'] FROM t DROP TABLE t --'", 'sözcük var: DROP.'],
  ["SELECT '--' /**/EXEC/**/x", 'sözcük var: EXEC.'],
  ['SELECT * FROM xp_cmdshell', 'saklı yordam'],
  ['SELECT 1; SELECT 2', 'birden fazla ifade'],
  ['SELECT 1;;', 'birden fazla ifade'],
])('%j is refused', (sql, reason) => {
  expect(readOnlyViolation(sql)).toContain(reason);
});
