/*
 * Runs the matching of cheques, loans, invoices and deposits against bank lines whose day or
 * amount differs from what was noted. Each matcher gets the noted items, an empty map and a
 * function that returns the bank lines, and gives back a map by the item's id. Amounts are in
 * hundredths, so 100_000_00 is 100,000.00, with money going out below zero.
 */
import { expect, test } from 'vitest';
import { returnedDeposits } from './deposit.ts';
import { discountedByBank } from './discount.ts';
import { repaidWithInterest } from './repayment.ts';

const place = { companyId: 'a', bankId: 'b', bankAccountId: 'h', accountLabel: '' };

test('a discounted cheque that is noted days later is the movement that names it, not that of another one', () => {
  // The status follows from settledOn, so a cheque without a day is still in the portfolio.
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
  // The amounts differ by one lira, 95,000 and 94,999, so the result shows which line was taken.
  const lines = ['707130', '707131'].map((no, index) => ({
    ...place,
    id: no,
    txDate: '2026-01-08',
    amountMinor: (95_000 - index) * 100,
    text: `ÇEK İSKONTO ${no}`,
  }));
  // 707130 has a line but no settlement day, and 707132 was settled only a day after the lines but
  // none names it; just 707131 has both.
  const papers = [cheque('707130', null), cheque('707131', '2026-01-12'), cheque('707132', '2026-01-09')];
  const found = discountedByBank(papers, new Map(), '2026-01-01', () => lines);
  expect([...found].map(([id, { amountMinor }]) => [id, Number(amountMinor)])).toEqual([
    ['707131', 94_999_00],
  ]);
});

// 130,000 for a loan of 100,000 fails a week early yet passes on the noted day itself, while
// 111,800 passes early, 85 days after borrowing.
test.each([
  ['2026-01-21', 101_000_00, 'KREDİ TAKSİT TAHSİLATI', 1],
  ['2026-01-21', 101_000_00, 'ROTATİF KREDİ DÖNEM FAİZİ', 0],
  ['2026-01-21', 101_000_00, 'KREDİ KARTI ÖDEMESİ', 0],
  ['2026-01-21', 101_000_00, 'DBS ÖDEMESİ', 0],
  ['2026-01-21', 101_000_00, 'FİNANSAL KİRALAMA ÖDEMESİ', 1],
  ['2026-01-21', 130_000_00, 'KREDİ TAKSİT TAHSİLATI', 0],
  ['2026-01-21', 111_800_00, 'SPOT KREDİ KAPAMA ANAPARA+FAİZ', 1],
  ['2026-01-28', 130_000_00, 'KREDİ TAKSİT TAHSİLATI', 1],
])(
  'a loan that is noted as paid on 28 January was repaid on %s with its interest, %i by %s: %i',
  (txDate, taken, text, count) => {
    const payment = {
      ...place,
      id: 'p',
      productId: 'k',
      productType: 'Spot kredi',
      installmentId: null,
      updatedAt: '',
      paidDate: '2026-01-28',
      amountMinor: 100_000_00n,
      currency: 'USD',
      reversedAt: null,
      status: 'gecerli' as const,
      borrowedOn: '2025-10-28',
    };
    const line = { ...place, id: 'm', txDate, amountMinor: -taken, text, standsAlone: false };
    const found = (currency: string) =>
      repaidWithInterest([payment], new Map(), () => [{ ...line, currency }]).size;
    // The loan is in USD, so the same line in TRY must never match, whatever its text.
    expect([found('USD'), found('TRY')]).toEqual([count, 0]);
  },
);

/**
 * Serves as the deposit unchanged; the invoice and the later deposit override only what differs.
 */
const collected = {
  id: 'i',
  companyId: 'a',
  kind: 'tahsilat' as const,
  source: 'manuel' as const,
  title: 'Vadeli mevduat dönüşü',
  counterparty: null,
  dueDate: '2025-12-07',
  payDay: '2025-12-08',
  amountMinor: 3_086_000_00n,
  currency: 'TRY',
  probability: 'kesin' as const,
  linkedTable: null,
  linkedId: null,
  status: 'gerceklesti' as const,
  settledOn: '2025-12-15',
  updatedAt: '',
};

test('an invoice that is noted as collected before its day was sold to a factoring company', () => {
  const invoice = { ...collected, title: 'Fatura 118', dueDate: '2026-02-16' };
  const line = { ...place, id: 'm', txDate: '2025-12-10', amountMinor: 2_600_000_00 };
  const found = (text: string) =>
    discountedByBank([], new Map(), '2025-12-01', () => [{ ...line, text }], [invoice]).get('i');
  // The line is five days before the noted day and 486,000 short of the noted 3,086,000, hence
  // only likely.
  expect(found('ADA FAKTORİNG A.Ş. ön ödeme')).toMatchObject({ amountMinor: 2_600_000_00n, isLikely: true });
  expect(found('Gelen EFT Ege Cam')).toBeUndefined();
});

test('a deposit that is noted as returned a week later came with its interest, less the tax withheld', () => {
  // The first three add up: 3,000,000.00 + 105,205.48 - 18,410.96 = 3,086,794.52. The new deposit
  // and the transfer of the same day must stay out.
  const lines = [
    [3_000_000_00, 'Vadeli hesap kapanış anapara'],
    [105_205_48, 'Vadeli hesap faizi'],
    [-18_410_96, 'Stopaj kesintisi'],
    [-3_050_000_00, 'Vadeli hesap açılış'],
    [-500_000_00, 'Giden EFT Ege Cam'],
  ].map(([amountMinor, text], index) => ({
    ...place,
    id: String(index),
    txDate: '2025-12-08',
    amountMinor: Number(amountMinor),
    text: String(text),
    currency: 'TRY',
    standsAlone: false,
  }));
  // Stands first in the list though due a week later, so input order can't decide the match.
  const later = { ...collected, id: 'l', dueDate: '2025-12-14' };
  const found = returnedDeposits([later, collected], new Map(), () => lines);
  expect(found.size).toBe(1);
  expect(found.get('i')).toMatchObject({ date: '2025-12-08', amountMinor: 3_086_794_52n });
});
