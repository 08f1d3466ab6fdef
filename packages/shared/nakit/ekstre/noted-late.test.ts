import { expect, test } from 'vitest';
import { discountedByBank } from './discount.ts';
import { repaidWithInterest } from './repayment.ts';

const place = { companyId: 'a', bankId: 'b', bankAccountId: 'h', accountLabel: '' };

test('a discounted cheque that is noted days later is the movement that names it, not that of another one', () => {
  const cheque = (chequeNo: string, settledOn: string | null) => ({
    id: chequeNo,
    companyId: 'a',
    updatedAt: '',
    direction: 'alinan' as const,
    chequeNo,
    bankName: '',
    counterparty: null,
    issueDate: null,
    dueDate: '2026-03-02',
    amountMinor: 100_000_00n,
    currency: 'TRY',
    status: settledOn ? ('tahsil_edildi' as const) : ('portfoy' as const),
    settledOn,
  });
  const lines = ['707130', '707131'].map((no, index) => ({
    ...place,
    id: no,
    txDate: '2026-01-08',
    amountMinor: (95_000 - index) * 100,
    text: `ÇEK İSKONTO ${no}`,
  }));
  const papers = [cheque('707130', null), cheque('707131', '2026-01-12'), cheque('707132', '2026-01-09')];
  const found = discountedByBank(papers, new Map(), '2026-01-01', () => lines);
  expect([...found].map(([id, { amountMinor }]) => [id, Number(amountMinor)])).toEqual([
    ['707131', 94_999_00],
  ]);
});

test.each([
  ['2026-01-21', 101_000_00, 'KREDİ TAKSİT TAHSİLATI', 1],
  ['2026-01-21', 101_000_00, 'ROTATİF KREDİ DÖNEM FAİZİ', 0],
  ['2026-01-21', 130_000_00, 'KREDİ TAKSİT TAHSİLATI', 0],
  ['2026-01-28', 130_000_00, 'KREDİ TAKSİT TAHSİLATI', 1],
])(
  'a loan that is noted as paid on 28 January was repaid on %s with its interest, %i by %s: %i',
  (txDate, taken, text, count) => {
    const payment = {
      ...place,
      id: 'p',
      productId: 'k',
      installmentId: null,
      updatedAt: '',
      paidDate: '2026-01-28',
      amountMinor: 100_000_00n,
      currency: 'TRY',
      reversedAt: null,
      status: 'gecerli' as const,
    };
    const line = { ...place, id: 'm', txDate, amountMinor: -taken, text };
    expect(repaidWithInterest([payment], new Map(), () => [line]).size).toBe(count);
  },
);
