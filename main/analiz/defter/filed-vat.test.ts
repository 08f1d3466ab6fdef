import { expect, test } from 'vitest';
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import {
  deductedNowhere,
  deductedThoughCancelled,
  deductedTooMuch,
  differingReturns,
  forgottenCarries,
} from './filed-vat.ts';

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
    {
      periodLabel: '2025-12',
      base: null,
      calculated: D(100),
      balance: D(-900),
      carried: D(900),
      filedOn: '',
    },
    {
      periodLabel: '2026-01',
      base: null,
      calculated: D(3396),
      balance: D('-3286.04'),
      carried: D('3286.04'),
      filedOn: '',
    },
  ];
  const [entries, gone] = [vats, cancelled].map((some) => some.map((vat) => costOf('01', vat)));
  const isOfPart = (month: string) => month >= '2026-01';
  expect(deductedThoughCancelled(returns, entries ?? [], isOfPart, () => gone ?? [])).toHaveLength(told);
});

test.each([
  ['emtia_satis', 500, 100, 0],
  ['emtia_satis', 400, 80, 0],
  ['emtia_satis', 450, 90, 1],
  ['emtia_alis', 600, 120, 0],
  ['emtia_alis', 500, 100, 0],
  ['emtia_alis', 400, 80, 1],
] as const)(
  'beside sales of 500 and a returned “%s” of 100, a return with %i and a VAT of %i is told %i times',
  (kind, base, calculated, told) => {
    const entryOf = (kind: BookEngineEntry['kind'], amount: number) =>
      ({
        date: '2026-01-14',
        kind,
        amount: D(amount),
        vat: D(amount / 5),
        vatWithheld: ZERO,
      }) as BookEngineEntry;
    const filed = {
      periodLabel: '2026-01',
      base: D(base),
      calculated: D(calculated),
      balance: null,
      carried: null,
      filedOn: '',
    };
    const entries = [entryOf('emtia_satis', 500), entryOf(kind, -100)];
    expect(differingReturns([filed], entries, () => true)).toHaveLength(told);
  },
);

test.each([
  ['after the return of its month', [200, 2960], [200], 2960],
  ['and deducted by the next return', [200, 2960], [3160], 0],
  ['and deducted less goods sent back', [200, 2960], [3110], 0, -50],
  ['together with the whole month', [2960], [200], 0],
])('a purchase that was written %s', (_, first, next, missed, back = 0) => {
  const returnOf = (month: string, deducted: number) => ({
    periodLabel: `2026-${month}`,
    base: null,
    calculated: D(5000),
    balance: D(5000 - deducted),
    carried: ZERO,
    filedOn: `2026-0${Number(month) + 1}-26`,
  });
  const written = (month: string, vat: number, writtenAt = '2026-02-05') => ({
    ...costOf(month, String(vat)),
    writtenAt,
  });
  const entries = [
    ...first.map((vat) => written('01', vat, vat === 2960 ? '2026-03-03' : undefined)),
    ...[200, back].map((vat) => written('02', vat)),
    { ...written('02', 5000), kind: 'gelir' as const },
  ];
  const returns = [
    returnOf('01', first.length > 1 ? 200 : 0),
    ...next.map((deducted) => returnOf('02', deducted)),
  ];
  const open = deductedNowhere(returns, entries, ZERO);
  expect(open.reduce((sum, { vat }) => sum + vat.toNumber(), 0)).toBe(missed);
});

test.each([
  ['forgets', 6000, 1],
  ['deducts', 0, 0],
  ['deducts a part of', 3000, 0],
])('a return that %s what was carried on', (_, balance, told) => {
  const filed = { base: null, calculated: D(10_000), filedOn: '' };
  const returns = [
    { ...filed, periodLabel: '2026-01', balance: D(-6000), carried: D(6000) },
    { ...filed, periodLabel: '2026-02', balance: D(balance), carried: ZERO },
  ];
  const entries = [costOf('01', '16000'), costOf('02', '4000')];
  expect(forgottenCarries(returns, entries, () => true)).toHaveLength(told);
});

test.each([
  ['9.000 where 6.000 was carried on', 13_000, 16_000, 1],
  ['what was carried on', 10_000, 16_000, 0],
  ['a document of January that came late, too', 13_000, 19_000, 0],
])('a return that deducts %s', (_, deducted, bookedInJanuary, told) => {
  const filed = { base: null, calculated: D(10_000), filedOn: '' };
  const returns = [
    { ...filed, periodLabel: '2026-01', balance: D(-6000), carried: D(6000) },
    { ...filed, periodLabel: '2026-02', balance: D(10_000 - deducted), carried: D(deducted - 10_000) },
  ];
  const entries = [costOf('01', String(bookedInJanuary)), costOf('02', '4000')];
  const notes = deductedTooMuch(
    returns,
    entries,
    () => true,
    () => [],
  );
  expect(notes).toEqual(told ? [expect.stringMatching(/^Şubat 2026 .*3\.000,00 ₺ fazla/)] : []);
});
