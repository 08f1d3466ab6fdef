/*
 * Checks the rules of a support file: the tier a new project falls into, the rate and cap that
 * apply, the estimated support, and what the payments mean for cash and advances. One tier rule,
 * one call and two small builders give the defaults, and each case changes only what it is about.
 * Money is written in kuruş, so 600_000_00 is 600,000 lira.
 */
import { expect, test } from 'vitest';
import { monthsBetween } from '../../dates/months.ts';
import { totalFigure, unpaidMinor } from './claim-amounts.ts';
import {
  advanceBalanceMinor,
  type PaymentFacts,
  paymentDelays,
  planCashEntries,
  unreturnedAdvanceMinor,
} from './payments.ts';
import { effectiveRate, estimateSupport, type RateInput } from './rate.ts';
import { type PriorProject, resolveTier, type TierRule } from './tier.ts';

/**
 * Two tiers without a gap between them: the first and second project get 0.75 with a cap, the
 * third and fourth 0.6 without one.
 */
const RULE: TierRule = {
  versionId: 'v1',
  versionLabel: '2025',
  appliesFrom: '2025-01-01',
  countFromDate: '2020-01-01',
  excludedProgramCodes: ['1507', 'Siparis Ar-Ge'],
  supplierOnlyProgramCodes: ['1707'],
  tiers: [
    { tierNo: 1, fromCount: 1, toCount: 2, rateText: '0.75', capMinor: 600_000_00 },
    { tierNo: 2, fromCount: 3, toCount: 4, rateText: '0.6', capMinor: null },
  ],
  verified: true,
  sourceLabel: '2025 · Esaslar m.5',
};
/**
 * Counts as an earlier project by default, so that a case needs to name only the detail that takes
 * it out or makes it doubtful.
 */
const prior = (id: string, changed: Partial<PriorProject> = {}): PriorProject => ({
  id,
  label: id,
  programCode: '1501',
  contractDate: '2023-04-05',
  role: 'basvuran',
  contracted: true,
  ...changed,
});
const undated = (id: string) => prior(id, { contractDate: null });
const CALL = { opensOn: '2025-01-01' };

// In the long case only the supplier and the project dated on the first counting day count, which
// makes the new project the third and puts it in the second tier. An undated project leaves two
// possible positions: first or second share a tier and give an estimate, second or third do not
// and give no rate. Four earlier projects make a fifth, beyond the last tier.
test.each<[string, PriorProject[], string, number | null, string | undefined]>([
  ['no project before', [], 'hesaplandi', 1, '0.75'],
  [
    'only what counts is counted',
    [
      prior('application', { contracted: false }),
      prior('excluded', { programCode: '1507' }),
      prior('spelt otherwise', { programCode: 'SİPARİŞ AR-GE' }),
      prior('customer', { programCode: '1707', role: 'musteri' }),
      prior('old', { contractDate: '2019-12-31' }),
      prior('supplier', { programCode: '1707', role: 'tedarikci' }),
      prior('first day', { contractDate: '2020-01-01', programCode: null }),
    ],
    'hesaplandi',
    3,
    '0.6',
  ],
  ['a doubt within the tier', [undated('a')], 'tahmini', null, '0.75'],
  ['a doubt between tiers', [prior('a'), undated('b')], 'belirsiz', null, undefined],
  ['a doubtful role', [prior('a', { programCode: '1707', role: null })], 'tahmini', null, '0.75'],
  ['beyond the last tier', ['a', 'b', 'c', 'd'].map((id) => prior(id)), 'hesaplanamiyor', null, undefined],
])('tier with %s', (_case, priors, status, ordinal, rate) => {
  const tier = resolveTier(RULE, priors, CALL);
  expect([tier.status, tier.ordinal, tier.rate.value?.toString()]).toEqual([status, ordinal, rate]);
});

// In turn: no rule, an unverified rule, a rule without tiers, a call opened the day before the
// rule applies, and a call without an opening date.
test.each([
  [null, CALL],
  [{ ...RULE, verified: false }, CALL],
  [{ ...RULE, tiers: [] }, CALL],
  [RULE, { opensOn: '2024-12-31' }],
  [RULE, { opensOn: null }],
])('no rate without a sourced rule of the call itself (%#)', (rule, call) => {
  expect(resolveTier(rule, [], call)).toMatchObject({ status: 'hesaplanamiyor', rate: { value: null } });
});

const tierOf = (...priors: PriorProject[]) => resolveTier(RULE, priors, CALL);

// The decision's rate goes before the frozen one, and that before the catalogue tier. The cap is
// chosen separately, so a frozen cap can accompany a decided rate, and a decided cap a frozen
// rate. Once there is a contract, the catalogue is no longer a fallback: without a decided or
// frozen rate there is none.
test.each<[Partial<RateInput>, string, string | null, number | null]>([
  [{ decisionRateText: '0.5', frozenRateText: '0.6', frozenCapMinor: 77 }, 'karar', '0.5', 77],
  [{ decisionRateText: '0.5', decisionCapMinor: 88, frozenCapMinor: 77 }, 'karar', '0.5', 88],
  [{ frozenRateText: '0.6', frozenCapMinor: 99, decisionCapMinor: 88 }, 'sozlesme_dondurulmus', '0.6', 88],
  [{ decisionCapMinor: 88 }, 'katalog_kademe', '0.750000', 88],
  [{ contracted: true }, 'hesaplanamiyor', null, null],
  [{}, 'katalog_kademe', '0.750000', 600_000_00],
  [{ tier: tierOf(undated('a')) }, 'katalog_kademe', '0.750000', 600_000_00],
  [{ tier: tierOf(prior('a'), undated('b')) }, 'hesaplanamiyor', null, null],
  [{ tier: null }, 'hesaplanamiyor', null, null],
])('rate of %o', (input, origin, rateText, capMinor) => {
  const nothing = {
    decisionRateText: null,
    decisionCapMinor: null,
    frozenRateText: null,
    frozenCapMinor: null,
  };
  expect(effectiveRate({ ...nothing, contracted: false, tier: tierOf(), ...input })).toMatchObject({
    origin,
    rateText,
    capMinor,
  });
});

test.each([
  [100_000_00, '0.75', 50_000_00, '50000'],
  [100_000_00, '0.75', null, '75000'],
  [333_33, '0.075', 10_000_00, '25'],
  [100_00, '', null, undefined],
  [null, '0.75', null, undefined],
])('support on %s kuruş at %s up to %s is %s', (base, rate, cap, support) => {
  const estimate = estimateSupport(base, rate, cap);
  expect(estimate.value?.toString()).toBe(support);
  expect(estimate.status).toBe(support ? 'tahmini' : 'eksik');
});

/**
 * An expected incoming advance that is not yet decided and not linked to the cash plan, so it
 * enters the plan unless a case changes that.
 */
const payment = (id: string, changed: Partial<PaymentFacts> = {}): PaymentFacts => ({
  id,
  label: id,
  kind: 'avans',
  direction: 'giris',
  state: 'beklenen',
  amountMinor: 10_000,
  dueOn: '2026-03-10',
  cashflowItemId: null,
  decided: false,
  ...changed,
});

test('only money that is still to move enters the cash plan, certain once it is decided', () => {
  const { entries, skipped } = planCashEntries([
    payment('undecided'),
    payment('decided', { decided: true }),
    payment('other', { decided: true, kind: 'diger' }),
    payment('refund', { kind: 'iade', direction: 'cikis', amountMinor: 7_000 }),
    payment('cancelled', { state: 'iptal' }),
    payment('realised', { state: 'gerceklesti' }),
    payment('linked', { cashflowItemId: 'x' }),
    payment('letter', { direction: 'nakitsiz' }),
    payment('nothing', { amountMinor: 0 }),
    payment('undated', { dueOn: null }),
  ]);
  // A decision makes an advance certain but not a payment of kind 'diger'. The refund is certain
  // without a decision because it is outgoing.
  expect(entries.map(({ paymentId, kind, probability }) => [paymentId, kind, probability])).toEqual([
    ['undecided', 'tahsilat', 'olasi'],
    ['decided', 'tahsilat', 'kesin'],
    ['other', 'tahsilat', 'olasi'],
    ['refund', 'odeme', 'kesin'],
  ]);
  // Each skipped payment meets a different reason. The cancelled one is absent from both lists.
  expect(skipped.map(({ paymentId }) => paymentId)).toEqual([
    'realised',
    'linked',
    'letter',
    'nothing',
    'undated',
  ]);
});

test('payments are late from the day after; an advance is used up by realised set-offs only', () => {
  const late = [
    payment('today', { dueOn: '2026-03-12' }),
    payment('b', { dueOn: '2026-03-11' }),
    payment('c'),
  ];
  // Due on the day itself is not late. The input has the shorter delay first, so the order shows
  // the sorting.
  expect(paymentDelays(late, '2026-03-12').map(({ label, daysLate }) => [label, daysLate])).toEqual([
    ['c', 2],
    ['b', 1],
  ]);
  const realised = { state: 'gerceklesti' } as const;
  const setOff = { kind: 'avans_mahsubu', amountMinor: 15_000 };
  // The advance is only expected here, so there is no balance at all, not a negative one.
  expect(advanceBalanceMinor([payment('a'), payment('b', setOff)])).toBeNull();
  // 10,000 received less 15,000 set off gives -5,000; the balance is not cut at zero, and the
  // second set-off is ignored because it is not realised.
  expect(
    advanceBalanceMinor([
      payment('a', realised),
      payment('b', { ...realised, ...setOff }),
      payment('c', setOff),
    ]),
  ).toBe(-5_000);
  const owed = (...more: PaymentFacts[]) =>
    unreturnedAdvanceMinor([payment('a', { ...realised, amountMinor: 25_000 }), ...more]);
  const used = payment('b', { ...realised, kind: 'avans_mahsubu', amountMinor: 10_000 });
  // 25,000 less the set-off of 10,000 leaves 15,000. The refund of 9,000 is still expected but
  // already lowers this to 6,000.
  expect([owed(used), owed(used, payment('c', { kind: 'iade', amountMinor: 9_000 }))]).toEqual([
    15_000, 6_000,
  ]);
});

test('a sum with unknown amounts is a part; an overpaid line lowers what is unpaid', () => {
  const sum = (values: (number | null)[]) => totalFigure(values, 'Gider', 'x', 'yok', 'tutarsız');
  expect(sum([12_34, null, -2_00])).toMatchObject({ status: 'kismi', missing: ['1 satırın tutarı'] });
  expect(sum([12_34, -2_00]).value?.toString()).toBe('10.34');
  expect([sum([]).note, sum([null]).note]).toEqual(['yok', 'tutarsız']);
  const line = (amountMinor: number | null, paidMinor: number | null) => ({ amountMinor, paidMinor });
  // 500 open and 30 overpaid make 470; the line with an unknown payment is left out instead of
  // counting as 5,000 unpaid.
  expect(unpaidMinor([line(900, 400), line(100, 130), line(5_000, null)])).toBe(470);
  expect(unpaidMinor([line(null, 1)])).toBeNull();
});

// Whole months, rounded down: the 31st is not reached in February, which gives 0, and going back
// from 10 March to 11 January gives -2 although the second month is not complete. A date without a
// day gives null.
test.each([
  ['2024-01-31', '2024-02-29', 0],
  ['2024-01-15', '2025-01-15', 12],
  ['2024-03-10', '2024-01-11', -2],
  ['2024-03', '2024-05-01', null],
])('from %s to %s are %s months', (from, to, months) => {
  expect(monthsBetween(from, to)).toBe(months);
});
