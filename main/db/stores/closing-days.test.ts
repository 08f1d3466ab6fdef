/*
 * Closes a product, empties its stored closing day and checks that `fillClosingDays` brings the
 * day back from the history.
 */
import { expect, test } from 'vitest';
import { testCash } from '../../testing/test-cash.ts';
import { fillClosingDays } from './closing-days.ts';

test('what was closed before the day was kept has it from its history', async () => {
  const { core, owner, companyId, product } = await testCash();
  const { id } = product();
  const close = { companyId, id, version: 1, status: 'kapali', reason: 'Kapandı' } as const;
  await owner.call('products.setStatus', close);
  const { db } = core.database;
  db.statements.prepare('UPDATE products SET closed_from = NULL').run();
  // The clock moves on, so a day taken from the present instead of the history would fail.
  core.setNow('2026-03-01T09:00:00.000Z');
  fillClosingDays(db);
  expect((await owner.call('products.list', { companyId }))[0]?.closedFrom).toBe('2026-01-15');
});
