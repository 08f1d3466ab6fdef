/*
 * Checks how a paged read stops at its row cap, with an in-memory driver that slices a prepared
 * array, and how a printed table is parsed back into rows.
 */
import { expect, test } from 'vitest';
import type { SqlDriver } from './driver.ts';
import { runSqlTask } from './run-task.ts';
import { parseTabularOutput } from './sqlcmd/script.ts';

const target = { driver: 'sqlcmd', server: 's', database: null, exe: 'x' } as const;

// With 50 rows and a cap of 25, pages start at 0, 10 and 20; the third brings the count to 30, so
// its last five rows are dropped. A cap of 20 is met exactly by two full pages, which counts as
// cut without asking for a third.
test.each([
  { rows: 50, cap: 25, pages: 3, kept: 25, cut: true },
  { rows: 20, cap: 20, pages: 2, kept: 20, cut: true },
  { rows: 24, cap: 25, pages: 3, kept: 24, cut: false },
  { rows: 9, cap: 25, pages: 1, kept: 9, cut: false },
])('pages of ten: %o', async ({ rows, cap, pages, kept, cut }) => {
  const all = Array.from({ length: rows }, (_, n) => ({ n }));
  let asked = 0;
  const driver: SqlDriver = {
    open: async () => ({
      async query(_sql, { pageFrom, pageTo }) {
        asked++;
        return all.slice(Number(pageFrom), Number(pageTo));
      },
      execute: () => Promise.reject(new Error('Okuma, yönetici ifadesi göndermez.')),
      async close() {},
    }),
  };
  const steps = [{ id: 's', sql: 'SELECT 1', maxRows: cap, paged: { pageSize: 10 } }];
  const result = await runSqlTask(
    { kind: 'read', target, steps, connectTimeoutMs: 1, requestTimeoutMs: 1 },
    driver,
    () => {},
  );
  expect([asked, result.results.s, result.truncated.s]).toEqual([pages, all.slice(0, kept), cut]);
});

test('the command-line tool’s table is found behind the server’s messages', () => {
  expect(parseTabularOutput('Uyarı\r\nAd\tTür\r\n--\t---\r\nveri\tNULL\r\n\r\nlog\r\n')).toEqual([
    { Ad: 'veri', Tür: null },
    { Ad: 'log', Tür: '' },
  ]);
});
