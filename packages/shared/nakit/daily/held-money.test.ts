/*
 * Runs unheldMoney on small made-up histories, to pin down when a dated record counts as already
 * held by an account's balance and when it is still lacking. In each case one record meets one or
 * two accounts whose row is the last balance of their history. Money in later or unseen is
 * lacking; what is taken to be in a balance lands in assumed or is not reported.
 */
import { expect, test } from 'vitest';
import { src } from '../../money/source-ref.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { unheldMoney } from './held-money.ts';

/**
 * Entered by hand on its own day at 06:00 UTC, with no closing: a record of that same day that is
 * written later isn't surely in it, so the change since the balance before has to decide.
 */
const balance = (balanceDate: string, totalMinor: bigint): EngineBalance => ({
  id: balanceDate,
  companyId: 'c',
  bankId: 'b',
  bankAccountId: 'a',
  balanceDate,
  currency: 'USD',
  totalMinor,
  blockedMinor: 0n,
  source: 'manuel',
  version: 1,
  closedFrom: null,
  accountType: 'vadesiz',
  updatedAt: `${balanceDate}T06:00:00.000Z`,
});

test.each([
  ['hasn’t changed since the week before', [balance('2025-12-22', 900n), balance('2025-12-29', 900n)], 1],
  ['fell by as much', [balance('2025-12-22', 1100n), balance('2025-12-29', 900n)], 0],
  ['is the account’s only one', [balance('2025-12-29', 900n)], 0],
])(
  'what a later statement tells of a day lacks in the balance of that day if it %s',
  (_, history, lacking) => {
    // The fall from 1100 to 900 is exactly -200, so it explains the payment. A change of 0 leaves
    // it unseen, and a lone balance of the payment's day is taken to hold it, as there is no
    // change to ask.
    const money = {
      companyId: 'c',
      bankId: 'b',
      bankAccountId: 'a',
      currency: 'USD',
      date: '2025-12-29',
      writtenAt: '2026-01-05T06:00:00.000Z',
      amountMinor: -200n,
      withPapers: false,
      source: src('kayit', 'p', 'Ödeme'),
    };
    const [row = balance('2025-12-29', 0n)] = history.slice(-1);
    const { later, unseen } = unheldMoney([money], [{ bankId: 'b', history, row }]);
    expect(later.length + unseen.length).toBe(lacking);
  },
);

test.each([
  ['the bank kept its commission', 9_600n, 0],
  ['something else came', 9_000n, 10_000n],
])('a collection whose account isn’t known counts beside newer balances when %s', (_, rose, lacking) => {
  // The rise must reach leastMinor, not the full sum: 9600 is at least 9500 and takes the money,
  // while 9000 is too little and leaves all 10000 unseen.
  const money = {
    companyId: 'c',
    bankId: null,
    bankAccountId: null,
    currency: 'USD',
    date: '2025-12-27',
    writtenAt: '2026-01-05T06:00:00.000Z',
    amountMinor: 10_000n,
    leastMinor: 9_500n,
    withPapers: false,
    source: src('kayit', 'p', 'Tahsilat'),
  };
  const accounts = [
    [balance('2025-12-22', 500n), balance('2025-12-29', 500n + rose)],
    [{ ...balance('2025-12-22', 900n), bankAccountId: 'other' }],
  ].map((history) => ({ bankId: 'b', history, row: history.at(-1) ?? balance('2025-12-22', 0n) }));
  const { later, unseen } = unheldMoney([money], accounts);
  expect([...later, ...unseen].reduce((sum, { amountMinor }) => sum + amountMinor, 0n)).toBe(BigInt(lacking));
});

test('a balance that holds a likely movement in place of the sum that was noted later is an estimate', () => {
  // The balance of the 9th is newer than the 8th, so it would hold the money without a word. A
  // notedOn of the 12th lies after that balance, which turns this into an assumption.
  const money = {
    companyId: 'c',
    bankId: 'b',
    bankAccountId: 'h',
    currency: 'USD',
    date: '2026-01-08',
    writtenAt: '2026-01-12T06:00:00.000Z',
    amountMinor: -98n,
    withPapers: false,
    source: src('kayit', 'p', 'Ödeme'),
  };
  const row = balance('2026-01-09', 500n);
  const assumed = (notedOn?: string) =>
    unheldMoney([{ ...money, ...(notedOn && { notedOn }) }], [{ bankId: 'b', history: [row], row }]).assumed;
  expect([assumed('2026-01-12').length, assumed().length]).toEqual([1, 0]);
});

test.each([
  ['the account from which it went', { takenBackFrom: 'a' }, 0n],
  ['another account than the one from which it went', { takenBackFrom: 'other' }, -200n],
])('what a bank took back is in a newer balance of %s, whatever else came', (_, from, lacking) => {
  const money = {
    companyId: 'c',
    bankId: null,
    bankAccountId: 'a',
    currency: 'USD',
    date: '2026-01-13',
    takenBackOn: '2026-01-14',
    writtenAt: '2026-01-15T06:00:00.000Z',
    amountMinor: 200n,
    withPapers: false,
    source: src('kayit', 'p', 'Çek'),
    ...from,
  };
  // The balance of the 15th is newer than the return on the 14th, so account a needs no
  // correction. The other account ends on the 12th, so there the return is still lacking, as -200.
  const accounts = [
    [balance('2026-01-12', 500n), balance('2026-01-13', 700n), balance('2026-01-15', 900n)],
    [{ ...balance('2026-01-12', 900n), bankAccountId: 'other' }],
  ].map((history) => ({ bankId: 'b', history, row: history.at(-1) ?? balance('2026-01-12', 0n) }));
  const { later, unseen } = unheldMoney([money], accounts);
  expect([...later, ...unseen].reduce((sum, { amountMinor }) => sum + amountMinor, 0n)).toBe(lacking);
});

test.each([
  ['holds what is noted a day later', 17, '2026-01-09T08:00', 0],
  ['lacks what is noted that evening', 17, '2026-01-08T18:00', 1],
  ['of the morning lacks what is noted that day', 9, '2026-01-08T15:00', 1],
])('a balance that was typed on the day of a payment %s', (_, hour, writtenAt, lacking) => {
  const money = {
    companyId: 'c',
    bankId: 'b',
    bankAccountId: null,
    currency: 'USD',
    date: '2026-01-08',
    writtenAt: new Date(writtenAt).toISOString(),
    amountMinor: -200n,
    withPapers: false,
    source: src('kayit', 'p', 'Ödeme'),
  };
  // Hours are built in local time because the banking hours are compared with local ones. The
  // morning balance fell by 400, more than the payment, yet can't hold it: banks hadn't moved that
  // day's money by 9.
  const row = {
    ...balance('2026-01-08', hour === 9 ? 500n : 950n),
    updatedAt: new Date(2026, 0, 8, hour).toISOString(),
  };
  const history = [balance('2026-01-05', 900n), row];
  const { later, unseen } = unheldMoney([money], [{ bankId: 'b', history, row }]);
  expect(later.length + unseen.length).toBe(lacking);
});
