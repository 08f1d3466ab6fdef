/*
 * Checks the VAT estimate against trial balances that can be read in more than one way. The first
 * test takes a month's own movements out of the lines, estimates the return from them and then
 * lets the possible readings mark the payable VAT. The second looks at the readings themselves,
 * without an estimate.
 */
import { expect, test } from 'vitest';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { D, Decimal, ZERO } from '../../money/decimal.ts';
import { ownMonth } from './own-month.ts';
import { turetKdv } from './vat.ts';
import { carriedVat } from './vat-netting.ts';
import { betweenReadings, vatReadings } from './vat-readings.ts';

/** Turnovers that begin with the balance that the account had, if any. */
function line(accountCode: string, debit: number, credit: number): ParsedMizanLine {
  // A positive net goes to the debit balance and a negative one to the credit balance, so a credit
  // of 900 alone leaves 900 there.
  const balance = D(debit - credit);
  return {
    rowNo: 0,
    accountCode,
    accountName: accountCode === '360.02' ? 'Ödenecek KDV' : 'Hesap',
    debitTotal: D(debit),
    creditTotal: D(credit),
    debitBalance: Decimal.max(balance, ZERO),
    creditBalance: Decimal.max(balance.neg(), ZERO),
  };
}

const NOVEMBER = { startDate: '2025-11-01', endDate: '2025-11-30' };
/**
 * It stands with the same 900 in both trial balances, like an account that had a balance and
 * didn't move.
 */
const CAPITAL = line('500', 0, 900);
/**
 * 391 is cleared in full, so the month is netted; its 200 is 20% of the sales of 1000.
 */
const SOLD = [line('391', 200, 200), line('600', 0, 1000)];

// 50 was carried in. Where it was moved to 191, only 40 of the 90 there are the month's own.
test.each([
  ['one account holds enough other taxes', [line('360', 0, 120)], 'kismi', '60,00 ₺ ile 110,00 ₺ arasında'],
  ['it holds too few', [line('360', 0, 70)], 'tahmini', ''],
  ['VAT has an account of its own', [line('360.02', 0, 60)], 'tahmini', ''],
  [
    'a sale of 50 came back beside one account for all taxes',
    [line('360', 0, 70), line('610', 50, 0)],
    'kismi',
    '50,00 ₺ ile 60,00 ₺ arasında',
  ],
])('VAT that books explain in two ways is marked with both: %s', (_, taxes, status, bounds) => {
  const before = [line('190', 50, 0), CAPITAL];
  const lines = [line('190', 50, 50), line('191', 90, 90), ...SOLD, ...taxes, CAPITAL];
  const month = ownMonth(lines, before, null);
  // 200 less 90 less the 50 carried in gives 60. If 50 of the 90 came from 190, only 40 is
  // deducted anew and 110 is payable, which an account credited with 70 can't hold.
  const told = turetKdv(month?.lines ?? [], NOVEMBER, carriedVat(D(50), 'Ekim'), [], null, month);
  if (told.durum !== 'tamam') throw new Error(told.neden);
  const { odenecekMinor } = betweenReadings(told, vatReadings(lines, before, NOVEMBER) ?? []).tutarlar;
  expect(odenecekMinor).toMatchObject({ value: D(60), status });
  expect(odenecekMinor?.note).toContain(bounds);
});

test('the VAT of sales of which buyers withhold a part is told for sure where it has an account of its own', () => {
  const ofBuyers = { ...line('391.02', 60, 60), accountName: 'Tevkifatlı satışların KDV’si' };
  const lines = [line('391.01', 140, 140), ofBuyers, line('191', 90, 90), line('600', 0, 1075), CAPITAL];
  // 140 and 60 make 200; less 90 that is the 110 on 360.02, so one reading fits exactly.
  const readings = vatReadings([...lines, line('360.02', 0, 110)], [CAPITAL], NOVEMBER);
  expect(readings).toEqual([expect.objectContaining({ calculated: D(200), deductible: D(90) })]);
});
