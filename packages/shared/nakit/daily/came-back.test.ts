import { expect, test } from 'vitest';
import { returnsOf } from './came-back.ts';

test('a return among equal payments is that of the one whom it names, else the first one’s alone', () => {
  const place = { companyId: 'c', bankAccountId: 'a' };
  const sent = ['Demir', 'Boya'].map((to) => ({ ...place, to, date: '2026-01-12', amountMinor: -600n }));
  const back = {
    ...place,
    id: '1',
    bankId: 'b',
    accountLabel: 'Vadesiz',
    currency: 'TRY',
    txDate: '2026-01-13',
    amountMinor: 600,
    standsAlone: false,
  };
  const returnedTo = (text: string) =>
    [...returnsOf(sent, [{ ...back, text }], ({ to }, movement) => movement.text.includes(to)).keys()].map(
      ({ to }) => to,
    );
  expect(returnedTo('İADE EFT Boya')).toEqual(['Boya']);
  expect(returnedTo('İADE EFT hatalı IBAN')).toEqual(['Demir']);
});
