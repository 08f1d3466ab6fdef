import { expect, test } from 'vitest';
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { deductedThoughCancelled, differingReturns } from './filed-vat.ts';

const costOf = (month: string, vat: string) =>
  ({
    date: `2026-${month}-14`,
    kind: 'gider',
    description: 'Doğalgaz',
    vat: D(vat),
    vatWithheld: ZERO,
  }) as BookEngineEntry;

test.each([
  ['since the return', ['1210'], ['4572.04'], 1],
  ['and written anew', ['1210', '4572.04'], ['4572.04'], 0],
  ['before it, where the book lacks others', ['1210'], ['350'], 0],
])('a purchase that was cancelled %s', (_, vats, cancelled, told) => {
  const returns = [
    { periodLabel: '2025-12', base: null, calculated: D(100), balance: D(-900), carried: D(900) },
    {
      periodLabel: '2026-01',
      base: null,
      calculated: D(3396),
      balance: D('-3286.04'),
      carried: D('3286.04'),
    },
  ];
  const [entries, gone] = [vats, cancelled].map((some) => some.map((vat) => costOf('01', vat)));
  const isOfPart = (month: string) => month >= '2026-01';
  expect(deductedThoughCancelled(returns, entries ?? [], isOfPart, () => gone ?? [])).toHaveLength(told);
});

test.each([
  ['among its deductions', 500, 100, 0],
  ['by less sold', 400, 80, 0],
  ['in neither way', 450, 90, 1],
])('a return that tells goods sent back %s', (_, base, calculated, told) => {
  const entries = [500, -100].map(
    (amount) =>
      ({
        date: '2026-01-14',
        kind: 'emtia_satis',
        amount: D(amount),
        vat: D(amount / 5),
        vatWithheld: ZERO,
      }) as BookEngineEntry,
  );
  const filed = {
    periodLabel: '2026-01',
    base: D(base),
    calculated: D(calculated),
    balance: null,
    carried: null,
  };
  expect(differingReturns([filed], entries, () => true)).toHaveLength(told);
});
