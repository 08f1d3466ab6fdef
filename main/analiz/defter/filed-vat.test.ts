/*
 * Runs the checks of the VAT returns against small books that are handed in as plain arrays.
 * Tables of cases give the amounts; a test builds returns from `filed` and entries from `costOf`,
 * calls one check and looks at what it tells or sums up. What a return has deducted is no field of
 * it: it is the calculated VAT less the balance, so the cases set it through the balance. Returns
 * depend on each other by month, as what one carries on counts in the next.
 */
import { expect, test } from 'vitest';
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import {
  carriedTooMuch,
  deductedNowhere,
  deductedThoughCancelled,
  deductedTooMuch,
  differingReturns,
  forgottenCarries,
} from './filed-vat.ts';
import type { KeptEntry } from './former-books.ts';

/** Written before the returns were noted, unless it is told otherwise. */
const costOf = (month: string, vat: string, values: Partial<KeptEntry> = {}) =>
  ({
    id: '1',
    date: `2026-${month}-14`,
    kind: 'gider',
    description: 'Doğalgaz',
    vat: D(vat),
    vatWithheld: ZERO,
    writtenAt: '2026-02-05',
    changedAt: '2026-02-05',
    ...values,
  }) as KeptEntry;

/**
 * Noted after `costOf` writes its entries and before the changes below. The id matters too: '5'
 * lies between the '1' of usual entries and the '9' of those written anew, and an emptied month
 * compares ids.
 */
const filed = { id: '5', base: null, ownCharge: ZERO, filedOn: '2026-02-26', notedAt: '2026-02-26' };
const CANCELLED = { changedAt: '2026-03-03' };
const WRITTEN_ANEW = { id: '9', writtenAt: '2026-03-03', changedAt: '2026-03-03' };

// January deducts 3.396 + 3.286,04 = 6.682,04. Less the 900 carried in and the 1.210 still booked,
// 4.572,04 is left, which the cancelled purchase explains exactly. Written anew with 457,20, it
// leaves 4.114,84; a cancelled 350 explains nothing, so no note may come.
test.each([
  ['since the return', [], '4572.04', '4.572,04'],
  ['and written anew as it was', ['4572.04'], '4572.04', null],
  ['and written anew with a nought less', ['457.20'], '4572.04', '4.114,84'],
  ['where the book lacks others', [], '350', null],
])('a purchase that was cancelled %s', (_, anew, cancelled, told) => {
  const returns = [
    { ...filed, periodLabel: '2025-12', calculated: D(100), balance: D(-900), carried: D(900) },
    {
      ...filed,
      periodLabel: '2026-01',
      calculated: D(3396),
      balance: D('-3286.04'),
      carried: D('3286.04'),
    },
  ];
  const entries = [costOf('01', '1210'), ...anew.map((vat) => costOf('01', vat, WRITTEN_ANEW))];
  const gone = [costOf('01', cancelled, CANCELLED)];
  // December is kept out of the check, yet its return must be in the list: without it the 900
  // would count as deducted too much.
  const notes = deductedThoughCancelled(
    returns,
    entries,
    (month) => month >= '2026-01',
    () => gone,
  );
  expect(notes).toEqual(told ? [expect.stringContaining(`KDV’si (${told} ₺) indirilmiş: Doğalgaz`)] : []);
});

// A return may list goods sent back on the other side or net them. Customers' returns allow 500 or
// 400 of sales, goods sent back to suppliers 600 or 500; 450 and 400 fit neither way. Base and VAT
// differ together but share one note.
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
    const one = {
      ...filed,
      periodLabel: '2026-01',
      base: D(base),
      calculated: D(calculated),
      balance: null,
      carried: null,
    };
    const entries = [entryOf('emtia_satis', 500), entryOf(kind, -100)];
    const notes = differingReturns(
      [one],
      entries,
      () => true,
      () => [],
    );
    expect(notes).toHaveLength(told);
  },
);

// The cancelled sale has a lower id than the return and was changed after it was noted, which
// proves that the month was once kept here.
test('a month whose only sale was cancelled is told, one that nobody has entered isn’t', () => {
  const one = { ...filed, periodLabel: '2026-01', calculated: D(120), balance: D(120), carried: ZERO };
  const sale = costOf('01', '120', { kind: 'gelir', amount: D(600), ...CANCELLED });
  const told = (...cancelled: KeptEntry[]) =>
    differingReturns(
      [one],
      [],
      () => true,
      () => cancelled,
    );
  expect(told(sale)).toEqual([expect.stringContaining('hesaplanan KDV 120,00 ₺, defterde 0,00 ₺')]);
  expect(told()).toEqual([]);
});

// In the fourth case January deducted 200 + 296. The 296 was replaced by 2.960, so only the gain
// of 2.664 is open. In the last case nothing older than the return is left in January, so nothing
// is proven.
test.each([
  ['after the return of its month', [200, 2960], [200], 2960],
  ['and deducted by the next return', [200, 2960], [3160], 0],
  ['and deducted less goods sent back', [200, 2960], [3110], 0, -50],
  ['anew with a nought more, after the return of its month', [200, 2960], [200], 2664, 0, 296],
  ['together with the whole month', [2960], [200], 0],
])('a purchase that was written %s', (_, first, next, missed, back = 0, before = 0) => {
  // January's return is filed before the 2.960 is written and February's after it, so that only
  // the later one can have made up for it.
  const returnOf = (month: string, deducted: number) => ({
    ...filed,
    periodLabel: `2026-${month}`,
    calculated: D(5000),
    balance: D(5000 - deducted),
    carried: ZERO,
    filedOn: `2026-0${Number(month) + 1}-26`,
  });
  const written = (month: string, vat: number, values?: Partial<KeptEntry>) =>
    costOf(month, String(vat), values);
  // The amount 2.960 itself marks the entry as written anew; other amounts keep the early dates.
  const entries = [
    ...first.map((vat) => written('01', vat, vat === 2960 ? WRITTEN_ANEW : undefined)),
    ...[200, back].map((vat) => written('02', vat)),
    { ...written('02', 5000), kind: 'gelir' as const },
  ];
  const returns = [
    returnOf('01', first.length > 1 ? 200 + before : 0),
    ...next.map((deducted) => returnOf('02', deducted)),
  ];
  const gone = before ? [written('01', before, CANCELLED)] : [];
  const open = deductedNowhere(returns, entries, ZERO, gone);
  expect(open.reduce((sum, { vat }) => sum + vat.toNumber(), 0)).toBe(missed);
});

test.each([
  ['forgets', 6000, 1],
  ['deducts', 0, 0],
  ['deducts a part of', 3000, 0],
])('a return that %s what was carried on', (_, balance, told) => {
  const each = { ...filed, calculated: D(10_000) };
  const returns = [
    { ...each, periodLabel: '2026-01', balance: D(-6000), carried: D(6000) },
    { ...each, periodLabel: '2026-02', balance: D(balance), carried: ZERO },
  ];
  const entries = [costOf('01', '16000'), costOf('02', '4000')];
  expect(forgottenCarries(returns, entries, () => true)).toHaveLength(told);
});

// February may deduct 4.000 + 6.000, so 13.000 is 3.000 too much. With 19.000 booked in January,
// whose return deducted 16.000, the missed 3.000 covers it.
test.each([
  ['9.000 where 6.000 was carried on', 13_000, 16_000, 1],
  ['what was carried on', 10_000, 16_000, 0],
  ['a document of January that came late, too', 13_000, 19_000, 0],
])('a return that deducts %s', (_, deducted, bookedInJanuary, told) => {
  const each = { ...filed, calculated: D(10_000) };
  const returns = [
    { ...each, periodLabel: '2026-01', balance: D(-6000), carried: D(6000) },
    { ...each, periodLabel: '2026-02', balance: D(10_000 - deducted), carried: D(deducted - 10_000) },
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

test.each([
  ['tells of 3.000 more than the purchases', 6000, 3000, 0, 0, 1],
  ['deducts as much less in the next month', 6000, 0, 0, 0, 0],
  ['charges it again in the next month', 6000, 3000, 0, 0, 0, 13_000],
  ['has its own charge of the other return', 6000, 3000, 3000, 0, 0],
  ['deducts what was late for the month before', 6000, 3000, 0, 3000, 0],
])('a return without a carry that %s', (_, deducted, next, ownCharge, late, told, charged = 10_000) => {
  const returnOf = (month: string, amount: number) => ({
    ...filed,
    periodLabel: `2026-${month}`,
    calculated: D(10_000),
    balance: D(10_000 - amount),
    carried: ZERO,
  });
  const returns = [
    returnOf('01', 3000),
    { ...returnOf('02', deducted), ownCharge: D(ownCharge) },
    { ...returnOf('03', next), calculated: D(charged), balance: D(charged - next) },
  ];
  const entries = ['01', '02', '03'].flatMap((month) => [
    costOf(month, month === '01' ? String(3000 + late) : '3000'),
    costOf(month, '10000', { kind: 'gelir' }),
  ]);
  const notes = deductedTooMuch(
    returns,
    entries,
    () => true,
    () => [],
  );
  expect(notes).toEqual(told ? [expect.stringMatching(/^Şubat 2026 .*3\.000,00 ₺ fazla/)] : []);
});

// January exceeds its book by 1.500. One month can't show whether a book is usually off, so last
// year's is read as well: with 4.000, 2.000, 4.000 all four returns are off, and the 2.500 they
// are ahead stays within a month's purchases of 3.000.
test.each([
  ['fitted its book last year', [3000, 3000, 3000], true, 1],
  ['was always off last year', [4000, 2000, 4000], true, 0],
  ['has no book of last year', [3000, 3000, 3000], false, 0],
])('a year’s first return of who %s', (_, deducted, hasBook, told) => {
  const returnOf = (periodLabel: string, amount: number) => ({
    ...filed,
    periodLabel,
    calculated: D(10_000),
    balance: D(10_000 - amount),
    carried: ZERO,
  });
  const lastYear = ['2025-10', '2025-11', '2025-12'];
  const returns = [
    ...lastYear.map((month, at) => returnOf(month, deducted[at] ?? 0)),
    returnOf('2026-01', 4500),
  ];
  const monthOf = (date: string) => [
    costOf('01', '3000', { date }),
    costOf('01', '10000', { date, kind: 'gelir' }),
  ];
  const before = hasBook ? lastYear.flatMap((month) => monthOf(`${month}-14`)) : [];
  const notes = deductedTooMuch(
    returns,
    monthOf('2026-01-14'),
    (month) => month === '2026-01',
    () => [],
    { entriesBefore: () => before, neverDeducted: () => [] },
  );
  expect(notes).toEqual(told ? [expect.stringMatching(/^Ocak 2026 .*1\.500,00 ₺ fazla/)] : []);
});

// November deducts 30.000 against 3.000, so 27.000 is unproven and its whole carry of 20.000 falls
// away. December's own deduction fits, but without that carry its 13.000 is gone too; the result
// can't exceed what the last return carries on.
test('what a return deducted too much is missing in what the last one carries on', () => {
  const each = { ...filed, calculated: D(10_000) };
  const returns = [
    { ...each, periodLabel: '2026-10', balance: D(7000), carried: ZERO },
    { ...each, periodLabel: '2026-11', balance: D(-20_000), carried: D(20_000) },
    { ...each, periodLabel: '2026-12', balance: D(-13_000), carried: D(13_000) },
  ];
  const entries = ['10', '11', '12'].flatMap((month) => [
    costOf(month, '3000'),
    costOf(month, '10000', { kind: 'gelir', amount: D(50_000) }),
  ]);
  expect(carriedTooMuch(returns, entries).toNumber()).toBe(13_000);
});
