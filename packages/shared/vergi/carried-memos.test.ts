/*
 * Checks how much of a memo account's balance is carried over from the year before. Each case sets
 * this year's accounts against an opening and lists the sums expected by account.
 */
import { expect, test } from 'vitest';
import { D } from '../money/decimal.ts';
import { carriedOnMemos } from './carried-memos.ts';

type Account = readonly [code: string, net: number, credit?: number];
const read = (accounts: readonly Account[]) =>
  accounts.map(([code, net, credit = 0]) => ({ code, net: D(net), credit: D(credit) }));

// In the small correction 55 + 5 covers the opening 30, and the credit of 5 stays below it, so all
// 30 are carried.
test.each<[string, Account[], Account[], Record<string, number>]>([
  ['goes on with last year’s sum', [['950.01', 60]], [['950.01', 30]], { '950.01': 30 }],
  ['was evened out since', [['950.01', 30, 30]], [['950.01', 30]], {}],
  ['was evened out before the year began', [['950.01', 20]], [['950.01', 30]], {}],
  ['took a small correction', [['950.01', 55, 5]], [['950.01', 30]], { '950.01': 30 }],
  [
    'is printed without its accounts',
    [['950', 60]],
    [
      ['950.01', 20],
      ['950.02', 10],
    ],
    { 950: 30 },
  ],
  [
    'was printed without its accounts',
    [
      ['950.01', 20],
      ['950.02', 40],
    ],
    [['950', 30]],
    { '950.01': 20, '950.02': 10 },
  ],
  ['has another account each year', [['950.2027', 60]], [['950.2026', 30]], {}],
])('a memo account that %s', (_, accounts, opening, carried) => {
  // Accounts that carry nothing are missing from the map, hence the empty objects above.
  const found = carriedOnMemos(read(accounts), read(opening));
  expect(Object.fromEntries([...found].map(([code, amount]) => [code, amount.toNumber()]))).toEqual(carried);
});
