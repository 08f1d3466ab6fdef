/*
 * Pins down when a movement in one currency counts as the payment of a debt in another. Debts,
 * movements and rates go into otherMoneyOf as plain data, in minor units and below zero for money
 * that goes out. The map that comes back is keyed by the debt objects themselves, so a lookup
 * needs the very object that was passed in.
 */
import { expect, test } from 'vitest';
import { otherMoneyOf } from './paid-in-lira.ts';

test('lira that paid another currency are found though they came or were noted late, by the nearest first', () => {
  const rate = { currency: 'USD', rateDate: '2026-01-19', unit: 1, source: 'TCMB' } as const;
  const rates = [
    { ...rate, fetchedAt: '', forexSelling: '42', forexBuying: null, buying: null, selling: null },
  ];
  const movements = [
    ['2026-01-05', 42_000_00, 'Gelen EFT DEMİR GIDA'],
    ['2026-01-14', 42_100_00, 'Gelen EFT DEMİR GIDA'],
    ['2026-01-14', -42_000_00, 'Döviz transferi EGE CAM'],
    ['2026-01-14', -84_000_00, 'Finansal kiralama taksidi'],
    ['2026-01-09', -126_000_00, 'İthalat bedeli USD'],
    // The bank bought what the customer sent; the other one the company sold from its account.
    ['2026-01-15', 168_000_00, 'Döviz alım bordrosu NORTHFIELD CASTINGS USD'],
    ['2026-01-15', 210_000_00, 'Döviz satış USD'],
  ].map(([txDate, amountMinor, text], index) => ({
    id: String(index),
    companyId: 'a',
    bankId: 'b',
    bankAccountId: 'h',
    accountLabel: '',
    currency: 'TRY',
    txDate: String(txDate),
    amountMinor: Number(amountMinor),
    text: String(text),
  }));
  // At 42 lira, 1.000 USD is 42.000, and 42.100 is just 0,24 % off, so both fit the first two
  // debts. The near round runs over all debts before the late one: the second debt takes 14
  // January, one day away, and 5 January is left for the first.
  const owed = [
    ['Demir Gıda A.Ş.', '2026-01-19', true, 1_000_00n],
    ['Demir Gıda A.Ş.', '2026-01-15', true, 1_000_00n],
    ['Demir Gıda A.Ş.', '2025-12-30', false, 1_000_00n],
    ['Ege Cam Ltd.', '2026-01-05', false, -1_000_00n],
    // The lessor's own movement, noted on the Monday after.
    [null, '2026-01-19', true, -2_000_00n],
    ['Officine Rossi SpA', '2026-01-19', true, -3_000_00n],
    ['Northfield Castings LLC', '2026-01-19', true, 4_000_00n],
    ['Demir Gıda A.Ş.', '2026-01-19', true, 5_000_00n],
  ] as const;
  const debts = owed.map(([counterparty, date, isSettled, amountMinor]) => ({
    companyId: 'a',
    bankId: counterparty ? null : 'b',
    currency: 'USD',
    counterparty,
    date,
    isSettled,
    amountMinor,
  }));
  const found = otherMoneyOf(debts, movements, rates, '2026-01-20');
  // The third is an unsettled collection, for which no late money is sought. The last is worth
  // exactly 210.000, but that text is an exchange without the customer's name.
  expect(debts.map((debt) => found.get(debt)?.id)).toEqual([
    '0',
    '1',
    undefined,
    '2',
    '3',
    '4',
    '5',
    undefined,
  ]);
});

test('euros pay a firm’s invoice in dollars, unless it is owed euros, too', () => {
  const rates = Object.entries({ USD: '42', EUR: '49' }).map(([currency, forexSelling]) => ({
    ...({ currency, forexSelling, rateDate: '2026-01-19', unit: 1, source: 'TCMB', fetchedAt: '' } as const),
    forexBuying: null,
    buying: null,
    selling: null,
  }));
  // 6.000 EUR at 49 and 7.000 USD at 42 are both 294.000 lira.
  const euros = {
    id: 'e',
    companyId: 'a',
    bankId: 'b',
    bankAccountId: 'h',
    accountLabel: '',
    currency: 'EUR',
    txDate: '2026-01-15',
    amountMinor: -6_000_00,
    text: 'Giden SWIFT OFFICINE ROSSI',
  };
  const owed = (currency: string, amountMinor: bigint) => ({
    companyId: 'a',
    bankId: null,
    counterparty: 'Officine Rossi SpA',
    isSettled: true,
    date: '2026-01-16',
    currency,
    amountMinor,
  });
  const [dollars, others] = [owed('USD', -7_000_00n), owed('EUR', -9_000_00n)];
  const foundFor = (all: readonly (typeof dollars)[]) => otherMoneyOf(all, [euros], rates, '2026-01-20').size;
  // The debt of 9.000 EUR isn't paid by these 6.000 either; it only keeps them from the dollars.
  expect([foundFor([dollars]), foundFor([dollars, others])]).toEqual([1, 0]);
});
