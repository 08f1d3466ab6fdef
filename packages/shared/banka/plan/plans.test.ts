/*
 * Checks the repayment plans and the ranking of offers against worked figures. The first two tests
 * run amortizationPlan through a helper, for ordinary terms and for a long loan where rounding
 * matters. The third covers plans of equal instalments, both their dates and their error messages.
 * The last two give compareOffers small sets of offers and check their order, with the grouping
 * and the warnings in the first of them.
 */
import { expect, test } from 'vitest';
import { D, Decimal } from '../../money/decimal.ts';
import type { EngineOffer } from '../kredi/records.ts';
import type { PrincipalMethod } from '../kredi/terms.ts';
import { amortizationPlan } from './amortization.ts';
import { generateFixedPlan } from './fixed-plan.ts';
import { compareOffers } from './offers.ts';

/**
 * The start on the 31st makes due dates depend on clamping to shorter months, and the fee of 1250
 * is part of each expected cost.
 */
const plan = (
  principal: number,
  rate: string,
  termMonths: number,
  intervalMonths: number,
  tax: string,
  method: PrincipalMethod,
) =>
  amortizationPlan({
    principal: D(principal),
    annualRatePercent: rate,
    interestTaxPercent: tax,
    termMonths,
    intervalMonths,
    method,
    startDate: '2026-01-31',
    upfrontFee: D(1250),
    sources: [],
  });

// In the equal-principal case the first row repays 33333.33 and owes 100000 × 36% × 3/12 = 9000 of
// interest and 1800 of tax, 44133.33 together. In the balloon case half a year at 60% costs
// 300000, so the last instalment is 1300000 and the cost is 600000 + 1250.
test.each<[Parameters<typeof plan>, string[]]>([
  [
    [1_000_000, '48', 12, 1, '5', 'esit_taksit'],
    ['107792.32', '107792.27', '279531.23', '13976.56', '294757.79', '2027-01-31'],
  ],
  [
    [250_000, '42.5', 7, 3, '5', 'esit_taksit'],
    ['100429.81', '100429.81', '48847.07', '2442.36', '52539.43', '2026-08-31'],
  ],
  [
    [100_000, '36', 9, 3, '20', 'esit_anapara'],
    ['44133.33', '36933.34', '18000', '3600', '22850', '2026-10-31'],
  ],
  [
    [1_000_000, '60', 12, 6, '0', 'balon'],
    ['300000', '1300000', '600000', '0', '601250', '2027-01-31'],
  ],
])('the plan of %j: first and last instalment, interest, tax, cost and last date', (terms, expected) => {
  const { rows, interest, tax, cost, shortPeriod } = plan(...terms);
  const last = rows.at(-1);
  expect(
    [rows[0]?.total, last?.total, interest.value, tax.value, cost.value, last?.dueDate].map(String),
  ).toEqual(expected);
  expect(shortPeriod).toBe(terms[2] === 7);
});

test('thirty years of rounding neither overpay the principal nor end in a negative instalment', () => {
  // At 4% a month the first interest is 10000, and the level instalment exceeds it by less than
  // one kuruş before rounding, so rounding decides much of the repayment.
  const { rows } = plan(250_000, '48', 360, 1, '0', 'esit_taksit');
  expect(String(Decimal.sum(...rows.map((row) => row.principal)))).toBe('250000');
  expect(rows.filter((row) => row.total.isNegative() || row.outstandingAfter.isNegative())).toEqual([]);
});

test('equal instalments keep their day of the month, and name every mistake once', () => {
  const request = { firstDueDate: '2024-01-31', count: 3, frequency: 'aylik', installmentAmount: '150.25' };
  expect(generateFixedPlan(request).installments.map(({ dueDate }) => dueDate)).toEqual([
    '2024-01-31',
    '2024-02-29',
    '2024-03-31',
  ]);
  // The custom interval of 121 months is too long, yet it is reported by one message, not two,
  // next to those for the amount and the count.
  expect(
    generateFixedPlan({
      ...request,
      frequency: 'ozel',
      customIntervalMonths: 121,
      installmentAmount: 0,
      count: 0,
    }).errors,
  ).toEqual([
    'Aylık, 3 ayda bir veya geçerli bir özel aralık seçin.',
    'Taksit tutarı sıfırdan büyük olmalıdır.',
    'Taksit sayısı 1–360 arasında olmalıdır.',
  ]);
  // The first date is valid, but the third instalment would fall in January 2200, beyond the
  // supported dates.
  expect(generateFixedPlan({ ...request, firstDueDate: '2199-11-30' }).errors).toEqual([
    'Son taksit tarihi desteklenen tarih aralığını aşıyor.',
  ]);
});

test('offers are ranked by cost among their like; one without a plan comes last and is named', () => {
  const offer = (id: string, fields: Partial<EngineOffer>): EngineOffer => ({
    id,
    bankId: id,
    companyId: 'c',
    currency: 'TRY',
    amountMinor: 100_000_00n,
    termMonths: 12,
    nominalRate: '40',
    taxRate: '0',
    frequency: 'yillik',
    principalMethod: 'balon',
    upfrontFeeMinor: 0n,
    collateralRequirement: null,
    version: 1,
    ...fields,
  });
  // plain and fee both cost 40000, but fee brings in only 99000 and repays 139000, about 40.4% a
  // year against 40%, so the yearly cost puts plain first.
  const { groups, warnings } = compareOffers(
    [
      offer('usd', { currency: 'USD' }),
      offer('broken', { nominalRate: 'x' }),
      offer('fee', { nominalRate: '39', upfrontFeeMinor: 1000_00n }),
      offer('dear', { nominalRate: '41' }),
      offer('plain', {}),
      offer('other', { companyId: 'd', nominalRate: '30' }),
    ],
    '2026-01-15',
  );
  expect(groups.map((group) => group.offers.map(({ offer: { id } }) => id))).toEqual([
    ['plain', 'fee', 'dear', 'broken'],
    // Made to another company, so nothing that the first one could take.
    ['other'],
    ['usd'],
  ]);
  expect(String(groups[0]?.offers[2]?.costRatio.value)).toBe('0.41');
  expect(warnings).toEqual([
    expect.stringContaining('Farklı para'),
    expect.stringContaining('broken teklifi hesaplanamadı'),
  ]);
});

test('the cheapest offer is the one whose money costs least a year, not the one repaid soonest', () => {
  const terms = { companyId: 'c', currency: 'TRY', amountMinor: 1_000_000_00n, termMonths: 12, taxRate: '5' };
  const rest = { frequency: 'aylik', upfrontFeeMinor: 0n, collateralRequirement: null, version: 1 } as const;
  const offer = (id: string, principalMethod: EngineOffer['principalMethod'], nominalRate: string) => ({
    ...terms,
    ...rest,
    id,
    bankId: id,
    principalMethod,
    nominalRate,
  });
  // The total cost would reverse the order: about 420000 for c, 293508 for b and 284375 for a.
  // Over a year c costs 1.035^12 - 1 = 0.5111, since 40% / 12 with 5% tax is 3.5% a month.
  const { groups } = compareOffers(
    [offer('a', 'esit_anapara', '50'), offer('b', 'esit_taksit', '48'), offer('c', 'balon', '40')],
    '2026-01-15',
  );
  const ranked = groups[0]?.offers.map((one) => [one.offer.id, one.yearlyCost.value?.toFixed(4)]);
  expect(ranked).toEqual([
    ['c', '0.5111'],
    ['b', '0.6384'],
    ['a', '0.6717'],
  ]);
});
