/*
 * Checks the rules for supports that share sources: compatibility of programmes, percentage
 * shares, tax effects, the summary, allocation checks and the marking of saved calculations.
 * Amounts go in as whole kuruş, while figures come out in lira, so 50,000 kuruş reads as '500'.
 * The table tests pin rounding and refusal at their limits, and the longer tests combine several
 * supports to show how one affects another.
 */
import { expect, test } from 'vitest';
import { type AllocationEntry, checkAllocations, resolveAllocation, resolveShare } from './allocation.ts';
import type { CompatRule } from './compat.ts';
import { lookupCompat } from './compat.ts';
import { markAffectedCalculations } from './impact.ts';
import { type SupportLine, summarizeSupports } from './summary.ts';
import { type TaxEffectInput, taxEffect } from './tax-effect.ts';

const BAN: CompatRule = {
  programACode: '1501',
  programBCode: 'KOS',
  relation: 'birlikte_kullanilamaz',
  sourceRef: 'Yönerge md. 7',
};

// A rule is entered for one order of the pair but must be found in both. Without a usable source
// reference, or with an unknown programme, the ban is not applied and the answer stays unverified.
test.each<[string, string | null, string | null, CompatRule[], string, boolean]>([
  ['one programme needs no rule', '1501', '1501', [], 'farkli_gider_pay_donem', true],
  ['a rule holds in either order', 'KOS', '1501', [BAN], 'birlikte_kullanilamaz', true],
  ['a basis of spaces is none', '1501', 'KOS', [{ ...BAN, sourceRef: '  ' }], 'dogrulanmali', false],
  ['an unknown programme decides nothing', null, 'KOS', [BAN], 'dogrulanmali', false],
])('compatibility: %s', (_, a, b, rules, relation, verified) => {
  expect(lookupCompat(rules, a, b)).toMatchObject({ relation, verified });
});

// Half a per cent of 101 is 0.505 and rounds up to 1. The refused texts each break a different
// limit: zero, above 100, a decimal comma, and seven decimals where six still pass.
test.each<[string | null, number | null, unknown]>([
  ['33.333333', 100, 33],
  ['100', 12_345, 12_345],
  ['0.5', 101, 1],
  ['0', 100, 'yuzde_gecersiz'],
  ['100.000001', 100, 'yuzde_gecersiz'],
  ['33,3', 100, 'yuzde_gecersiz'],
  ['1.2345678', 100, 'yuzde_gecersiz'],
  ['50', null, 'kaynak_tutari_yok'],
])('%s per cent of %s kuruş is %s', (percent, totalMinor, expected) => {
  const resolved = resolveAllocation({ mode: 'yuzde', amountMinor: null, percent }, { totalMinor });
  expect('minor' in resolved ? resolved.minor : resolved.error).toBe(expected);
});

// Half of 100,001 is 50,000.5 and rounds to 50,001; the second half completes 100 per cent and
// takes the remaining 50,000, so that nothing is lost or invented. In the last case the
// percentages pass 100, so the second share is not trimmed: 50.01 per cent gives 50,011.
test.each([
  ['two halves', 100_001, ['50', '50'], [50_001, 50_000]],
  ['three thirds', 100, ['33.33', '33.33', '33.34'], [33, 33, 34]],
  ['a tenth of a kuruş each', 1, ['50', '40', '10'], [1, 0, 0]],
  ['too much', 100_001, ['50', '50.01'], [50_001, 50_011]],
])('shares of one source: %s', (_, totalMinor, percents, expected) => {
  const taken: Parameters<typeof resolveShare>[1][number][] = [];
  for (const percent of percents) {
    const claim = { mode: 'yuzde' as const, amountMinor: null, percent };
    const share = resolveShare(claim, taken, { totalMinor });
    // Each share is resolved against those already taken, so the order of the percentages matters.
    // A refused share is stored as null.
    taken.push({ ...claim, resolvedMinor: 'minor' in share ? share.minor : null });
  }
  expect(taken.map(({ resolvedMinor }) => resolvedMinor)).toEqual(expected);
});

/**
 * The tax is 250,000 kuruş without the reduction and 175,000 with it, hence 2500, 1750 and a
 * saving of 750 lira.
 */
const BASE: TaxEffectInput = { baseMinor: 1_000_000, reductionMinor: 300_000, rate: '0.25' };

// A floor of 200,000 kuruş lies above the supported tax of 175,000, so only 500 is saved. A null
// floor means unknown and makes the result an estimate, except for a loss, where no tax arises and
// the unknown floor does not matter.
test.each<[string, Partial<TaxEffectInput>, (string | undefined)[], string, boolean]>([
  ['a reduction saves its tax', {}, ['2500', '1750', '750'], 'kesin', false],
  [
    'beyond the base it saves the whole tax',
    { reductionMinor: 9_000_000 },
    ['2500', '0', '2500'],
    'kesin',
    false,
  ],
  ['a floor leaves less', { minimumTaxMinor: 200_000 }, ['2500', '2000', '500'], 'kesin', true],
  ['an unknown floor', { minimumTaxMinor: null }, ['2500', '1750', '750'], 'tahmini', false],
  ['a loss has no tax', { baseMinor: -700, minimumTaxMinor: null }, ['0', '0', '0'], 'kesin', false],
  ['a missing rate', { rate: '%25' }, [undefined, undefined, undefined], 'eksik', false],
])('tax effect: %s', (_, changed, values, status, minimumApplied) => {
  const { normalTax, supportedTax, effect, ...rest } = taxEffect({ ...BASE, ...changed });
  expect([normalTax, supportedTax, effect].map(({ value }) => value?.toString())).toEqual(values);
  expect([effect.status, rest.minimumApplied]).toEqual([status, minimumApplied]);
});

test('a summary adds up gains only, each as what it is', () => {
  const line = (id: string, changed: Partial<SupportLine>): SupportLine => ({
    id,
    label: id,
    kind: 'hibe',
    decision: 'onaylandi',
    amountState: 'kesin',
    amountMinor: null,
    taxEffectMinor: null,
    status: 'aktif',
    ...changed,
  });
  // Every line tests one way in or out of the sums: settled, applied for, refused, archived,
  // counted by tax effect, unknown, and a loan that is no gain.
  const summary = summarizeSupports([
    line('hibe', { amountMinor: 500_00 }),
    line('başvuru', { amountMinor: 70_00, decision: 'basvuru' }),
    line('ret', { amountMinor: 9_000_00, decision: 'reddedildi' }),
    line('arşiv', { amountMinor: 8_000_00, status: 'arsiv' }),
    line('indirim', { kind: 'matrahtan_indirim', amountMinor: 400_00, taxEffectMinor: 100_00 }),
    line('prim', { kind: 'sgk_primi_destegi', amountState: 'bilinmiyor' }),
    line('kredi', { kind: 'kredi', amountMinor: 3_000_00 }),
  ]);
  const { buckets, benefitTotal, excluded } = summary;
  // 500 settled and 70 applied for make 570, and the one estimate makes the whole bucket an
  // estimate.
  expect(buckets.hibe).toMatchObject({ status: 'tahmini' });
  expect(buckets.hibe?.value?.toString()).toBe('570');
  expect(buckets.vergi?.value?.toString()).toBe('100');
  // An unknown premium support leaves its bucket missing, whereas a bucket without supports is
  // null.
  expect([buckets.sgk?.status, buckets.finansman_destegi]).toEqual(['eksik', null]);
  // 570 and 100 make 670; the unknown premium makes this total partial.
  expect([benefitTotal?.value?.toString(), benefitTotal?.status]).toEqual(['670', 'kismi']);
  expect(excluded.map(({ kind, total }) => [kind, total.value?.toString()])).toEqual([['kredi', '3000']]);
  expect([summary.unknownCount, summary.estimateCount]).toEqual([1, 1]);
  // With only a loan no summed bucket has a figure, so the total is null and not zero.
  expect(summarizeSupports([line('kredi', { kind: 'kredi', amountMinor: 1 })]).benefitTotal).toBeNull();
});

test('a source is checked for its amount, and every pair of supports on it for their programmes', () => {
  const support = (id: string, programCode: string | null, projectId: string | null = null) => ({
    id,
    label: id,
    programCode,
    projectId,
    partyId: null,
  });
  const entry = (supportId: string, amountMinor: number): AllocationEntry => ({
    id: supportId,
    supportId,
    sourceKey: 'gider:1',
    mode: 'tutar',
    amountMinor,
    percent: null,
  });
  const source = {
    kind: 'gider',
    id: '1',
    label: 'Sensör',
    totalMinor: 1000,
    projectId: 'p',
    partyId: null,
  } as const;
  const check = (entries: AllocationEntry[]) =>
    checkAllocations(
      [source],
      [
        support('a', '1501'),
        support('b', '1501'),
        support('c', 'KOS'),
        support('d', null),
        support('e', '1501', 'q'),
      ],
      entries,
      [BAN],
    ).issues.map(({ code, sourceKey }) => `${sourceKey} ${code}`);
  expect(check([entry('a', 600), entry('b', 400)])).toEqual([]);
  // 600, 401 and 1 exceed the total of 1000. The ban is reported once for each pair, a with c and
  // b with c, while a and b share a programme and raise nothing.
  expect(check([entry('a', 600), entry('b', 401), entry('c', 1)])).toEqual([
    'gider:1 kaynak_asimi',
    'gider:1 birlikte_kullanilamaz',
    'gider:1 birlikte_kullanilamaz',
  ]);
  expect(check([entry('a', 1), entry('d', 1)])).toEqual(['gider:1 uyumluluk_dogrulanmali']);
  // Only a support that names another project is reported; those above have none and pass.
  expect(check([entry('e', 1)])).toEqual(['gider:1 proje_farkli']);
});

test('a change concerns the calculations of its period, or all when that is not known', () => {
  const calculation = (asOf: string, closed = false) => ({ id: asOf, kind: 'kv', asOf, closed });
  const all = [calculation('2025-12-31', true), calculation('2026-01-01'), calculation('2026-04-01')];
  const marked = (from: string | null, to: string | null) =>
    markAffectedCalculations([{ from, to }], ['karar'], all).map(({ asOf, action }) => `${asOf} ${action}`);
  expect(marked('2026-01-01', '2026-03-31')).toEqual(['2026-01-01 yeniden_hesapla']);
  // An open start reaches back without limit and the end day itself still counts. The closed
  // calculation is marked too, but with its own action.
  expect(marked(null, '2026-01-01')).toEqual(['2025-12-31 kapali_donem', '2026-01-01 yeniden_hesapla']);
  expect(marked(null, null)).toHaveLength(3);
  // Without a changed field nothing is marked, even though the period is unknown.
  expect(markAffectedCalculations([{ from: null, to: null }], [], all)).toEqual([]);
});
