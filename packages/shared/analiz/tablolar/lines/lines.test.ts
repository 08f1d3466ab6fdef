/*
 * Checks how trial-balance lines are summed, told apart by main account and judged for what their
 * turnovers hold. The line tests start from signed balances, debits above zero, which trialBalance
 * turns into lines; turnovers are then laid over them, since the functions tested compare the two.
 * The figure tests instead build figures whose sources carry amounts, because slices are added up
 * from the sources. The last two tests hand a year's lines and those of the year before to
 * holdsTurnoversAlone, and both expect that the openings are there.
 */
import { expect, test } from 'vitest';
import { D, ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../../../money/figure.ts';
import { trialBalance } from '../testing/trial-balance.ts';
import { accountSlices, mergeFigures, withFewerSources } from './account-slices.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';
import { printedOpening } from './printed-opening.ts';
import { mizanRef } from './source-refs.ts';
import { debitNetOf, movementTotals } from './sums.ts';
import { holdsTurnoversAlone } from './turnovers-alone.ts';

/** Debit and credit turnover, then the balance. */
type Turnover = readonly [debit: number, credit: number, balance: number];

/**
 * Turnovers are matched to lines by index, so the accounts must come back in the order given.
 * Codes such as 120.0 are no integer keys, so the object keeps them as inserted.
 */
const withTurnover = (turnovers: readonly Turnover[]): ParsedMizanLine[] =>
  trialBalance(Object.fromEntries(turnovers.map(([, , balance], index) => [`120.${index}`, balance]))).map(
    (line, index) => ({
      ...line,
      debitTotal: D(turnovers[index]?.[0] ?? 0),
      creditTotal: D(turnovers[index]?.[1] ?? 0),
    }),
  );

// Repeated balances fail because 200 and 0 equal both sides of the balance. In the third case the
// first account has real turnovers, but the 10 on the second never moved. No accounts give false
// through hasTurnovers, as a check of every line alone would pass.
test.each<[string, readonly Turnover[], boolean]>([
  ['real ones', [[500, 300, 200]], true],
  ['repeated balances', [[200, 0, 200]], false],
  [
    'none on an account with a balance',
    [
      [500, 300, 200],
      [0, 0, 10],
    ],
    false,
  ],
  ['no accounts', [], false],
])('turnovers are complete: %s', (_, turnovers, complete) => {
  expect(movementTotals(withTurnover(turnovers), ['120']).complete).toBe(complete);
});

// Opening is balance less debits plus credits: 102 gives 1100 - 900 + 300 = 500, while 320 gives
// -100 + 100 = 0 and drops out. The month fails as 600 is left with -400, balances alone as no
// income account moved, and the last case as every opening is zero, so neither assets nor capital
// remain.
test.each<[string, Record<string, Turnover>, Record<string, number> | null]>([
  [
    'those of the year',
    { 102: [900, 300, 1100], 320: [0, 100, -100], 500: [0, 0, -500], 600: [0, 500, -500] },
    { 102: 500, 500: -500 },
  ],
  // The month's sales are a part of the year's.
  ['a month', { 102: [100, 0, 1000], 500: [0, 0, -500], 600: [0, 100, -500] }, null],
  ['balances alone', { 102: [0, 0, 500], 500: [0, 0, -500], 600: [0, 0, 0] }, null],
  ['turnovers that hold them', { 102: [1000, 0, 1000], 500: [0, 500, -500], 600: [0, 500, -500] }, null],
])('the balances with which a trial balance began: %s', (_, accounts, expected) => {
  const lines = trialBalance(
    Object.fromEntries(Object.entries(accounts).map(([code, [, , balance]]) => [code, balance])),
  ).map((line) => {
    const [debit = 0, credit = 0] = accounts[line.accountCode] ?? [];
    return { ...line, debitTotal: D(debit), creditTotal: D(credit) };
  });
  // A null opening passes through the && unchanged, so the same assertion serves the cases that
  // expect none.
  const opening = printedOpening(lines);
  expect(
    opening && Object.fromEntries(opening.map((line) => [line.accountCode, debitNetOf(line).toNumber()])),
  ).toEqual(expected);
});

const of = (accountCode: string, accountName: string, amount: number): Figure =>
  figure(amount, [mizanRef({ accountCode, accountName }, D(amount))]);

// Sub-accounts that share a name lend it to the main account, as with 141; differing names under
// 142 do not. A line for the main account itself names 143. The slices come back by code, though
// 257 is given first.
test('figures are told apart by main account, under the name that can be relied on', () => {
  const slices = accountSlices([
    of('257.02', 'Makine', -5),
    of('141.1', 'Özel', 10),
    of('141.2', 'Özel', 20),
    of('142.1', 'Biri', 1),
    of('142.2', 'Öbürü', 2),
    of('143.1', 'Alt', 1),
    of('143', 'Kesinti (-)', 2),
    figure(1, [{ kind: 'mizan', id: '143', label: '143 Kesinti (-)' }]),
  ]);
  expect(
    [...slices.values()].map(({ code, label, deduction, figure }) => [code, label, deduction, figure.value]),
  ).toEqual([
    ['141', 'Özel', false, D(30)],
    ['142', 'Tanımsız hesap', false, D(3)],
    ['143', 'Kesinti (-)', true, D(3)],
    ['257', 'Birikmiş Amortismanlar (-)', true, D(-5)],
  ]);
  // The source without an amount is kept as a third one, yet adds nothing: the value stays 1 + 2 =
  // 3.
  expect(slices.get('143')?.figure.sources).toHaveLength(3);
});

test('of thousands of accounts the first are named, and each main account keeps its whole amount', () => {
  // Each source contributes 1, so the amount of a main account equals its count and any loss from
  // shortening shows up.
  const accounts = (main: string, count: number) =>
    Array.from({ length: count }, (_, n) =>
      mizanRef({ accountCode: `${main}.${n}`, accountName: 'Ad' }, D(1)),
    );
  const [few, many] = withFewerSources([
    { figure: figure(3, accounts('100', 3)) },
    { figure: figure(5002, [...accounts('120', 5000), ...accounts('141', 2)]) },
  ]).map((line) => line.figure);
  expect(few?.sources).toHaveLength(3);
  expect(many?.sources.length).toBeLessThan(2000);
  const slices = [...accountSlices(many ? [many] : []).values()];
  expect(slices.map((slice) => [slice.code, slice.label, slice.figure.value])).toEqual([
    ['120', 'Alıcılar', D(5000)],
    ['141', 'Ad', D(2)],
  ]);
});

// One missing figure makes the whole sum null, even beside a zero, and a partial one outweighs an
// estimate.
test('merged figures are as sure as the least sure of them', () => {
  expect(mergeFigures([])).toBeUndefined();
  expect(mergeFigures([of('100', 'Kasa', 1), estimated(2, [], 'Türetildi.')])).toMatchObject({
    value: D(3),
    status: 'tahmini',
    sources: [{ id: '100' }],
    note: 'Türetildi.',
  });
  expect(mergeFigures([partial(1, [], ['stok']), estimated(2)])).toMatchObject({ status: 'kismi' });
  expect(mergeFigures([figure(ZERO), missing('Kur yok.')])).toMatchObject({ value: null, note: 'Kur yok.' });
});

// Equity was credited with 500 + 400 = 900 against 1000 before. The loss of 100 on 770 is taken
// off first, and 900 is not below 900; without that step the year would seem to lack its opening.
test('a year that opens with the profits that last year’s loss has left has its opening', () => {
  const before = trialBalance({ 102: 900, 500: -500, 570: -500, 770: 100 });
  // 50 were spent since.
  const lines = trialBalance({ 102: 850, 500: -500, 570: -400, 770: 50 }).map((line) => ({
    ...line,
    debitTotal: line.accountCode === '102' ? D(900) : line.debitBalance,
    creditTotal: line.accountCode === '102' ? D(50) : line.creditBalance,
  }));
  expect(holdsTurnoversAlone(lines, before)).toBe(false);
});

test('a month whose VAT was netted after its trial balance was printed opens the next one with less, not with nothing', () => {
  const before = trialBalance({ 190: 300, 500: -300 });
  // The 70 on both sides of 360 leaves its balance alone but makes the turnovers real; otherwise
  // hasTurnovers would be false and settle the result by itself. 190 moved 120 of its earlier 300,
  // which would count as a lacking opening, but the capital is still 300, so lacksOpenings is not
  // asked.
  const lines = trialBalance({ 190: 120, 360: -40, 500: -300, 770: 220 }).map((line) => ({
    ...line,
    debitTotal: line.debitBalance.plus(line.accountCode === '360' ? 70 : 0),
    creditTotal: line.creditBalance.plus(line.accountCode === '360' ? 70 : 0),
  }));
  expect(holdsTurnoversAlone(lines, before)).toBe(false);
});
