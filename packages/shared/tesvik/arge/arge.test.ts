/*
 * Checks how expenses and grants become a deduction base, how that base, a rise in spending and an
 * earlier carry-over become a deduction, and what tax it saves, along with the certificates,
 * orders, projects and wages behind such expenses. Many cases spread a few changed fields over a
 * shared fixture, so a change to a fixture can move the expected values of cases far below it.
 * Fields ending in Minor hold hundredths, written as 300_00 for 300.00, while figures and Decimals
 * hold whole units. The rates come from the default legal parameters, so the worked sums depend on
 * those too.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { figure, missing } from '../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { classifyArgeIndExpenses, type ExpenseInput, type GrantLine, summarizeBase } from './base.ts';
import { assessCenter, type CenterFile } from './center.ts';
import { certificateOn } from './certificate.ts';
import { computeDeduction, corporateTaxInput, type DeductionInputs } from './deduction.ts';
import { type ProjectWage, wholeFirstMonth } from './first-wages.ts';
import { reconcileGrants } from './grants.ts';
import { evaluateIndicator } from './indicators.ts';
import { assessOrder, type OwnOrder, ownOrderShare } from './order.ts';
import { type SupportedProject, supportedOn } from './supported-project.ts';
import { argeIndVergiEtkisi } from './tax-effect.ts';

/**
 * A settled grant of 300.00 that lowers the base. The cases change its state, effect or amount to
 * see which of them decides.
 */
const grant: GrantLine = {
  allocationId: 'a',
  supportId: 's',
  supportLabel: 'TEYDEB',
  supportState: 'kesin',
  resolvedMinor: 300_00,
  effect: 'dusulur',
  effectRef: 'md. 3',
};
/**
 * Enters the base whole when nothing is changed. The odd hundredth makes rounding visible: 12.5 %
 * of 1000.01 is 125.00125 and counts as 125.00.
 */
const expense: ExpenseInput = {
  id: 'g',
  label: 'Sarf',
  expenseDate: '2026-03-01',
  activityKind: 'yenilik',
  accountingKind: 'gider',
  amountMinor: 1_000_01,
  classCode: 'ilk_madde',
  deductionBasis: 'esas',
  deductionReason: null,
  grantEligibility: 'uygun',
  projectSharePercent: null,
  depreciationMinor: null,
  grants: [],
  right: null,
  orderShare: null,
};

// A null base means that the amount can't be told, which is kept apart from a known 0. An expense
// that is outside the base gives 0 even without an amount or with an unsettled grant. Grants come
// off before the order's share: (1000.01 − 300.00) × 50 % = 350.005, rounded to 350.01. A grant
// larger than the expense stops at 0 and never makes the base negative.
test.each<[change: Partial<ExpenseInput>, baseMinor: number | null]>([
  [{}, 1_000_01],
  [{ projectSharePercent: '12.5' }, 125_00],
  [{ classCode: 'genel_gider' }, null],
  [{ accountingKind: 'varlik' }, null],
  [{ accountingKind: 'varlik', depreciationMinor: 200_00, projectSharePercent: '50' }, 100_00],
  [{ classCode: null, deductionBasis: 'belirsiz' }, null],
  [{ deductionBasis: 'belirsiz' }, null],
  [{ deductionBasis: 'esas_degil', amountMinor: null }, 0],
  [{ classCode: 'kapsam_disi', grants: [{ ...grant, effect: 'dogrulanmali' }] }, 0],
  [{ grants: [grant, { ...grant, resolvedMinor: 100_00, effect: 'dusulmez' }] }, 700_01],
  [{ grants: [{ ...grant, resolvedMinor: 2_000_00 }] }, 0],
  // A fifth of the cost is granted, so a fifth of each year's depreciation goes.
  [{ accountingKind: 'varlik', amountMinor: 1_500_00, depreciationMinor: 300_00, grants: [grant] }, 240_00],
  [{ grants: [{ ...grant, resolvedMinor: null }] }, null],
  [{ grants: [{ ...grant, effect: 'dogrulanmali' }] }, null],
  [{ grants: [{ ...grant, supportState: 'basvuru' }] }, 1_000_01],
  [{ right: { state: 'belirsiz', reason: 'askıda' } }, null],
  [{ grants: [grant], orderShare: D(50) }, 350_01],
  [{ orderShare: 'pay yazılmamış' }, null],
])('an expense with %o enters the base with %s', (change, baseMinor) => {
  const [row] = classifyArgeIndExpenses([{ ...expense, ...change }]);
  expect(row).toMatchObject({ deductionKind: 'arge', baseMinor });
  // An unknown base comes with exactly one note that gives the reason; a known one, 0 included,
  // has none.
  expect(row?.notes).toHaveLength(baseMinor === null ? 1 : 0);
});

test('a base tells what it lacks and what may still change it', () => {
  // Each argument becomes one expense, so a call without arguments sums up an empty list.
  const baseOf = (...changes: Partial<ExpenseInput>[]) =>
    summarizeBase('arge', classifyArgeIndExpenses(changes.map((change) => ({ ...expense, ...change }))));
  // No expenses at all make a settled zero, not a missing value, and the note says so.
  expect(baseOf().base).toMatchObject({ status: 'kesin', note: expect.stringContaining('gerçek sıfır') });
  // A grant that is only applied for takes nothing off yet, but the base may still change by it
  // and so is an estimate.
  expect(baseOf({ grants: [{ ...grant, supportState: 'basvuru' }] }).base.status).toBe('tahmini');
  // Of the three expenses the first counts with 1000.01, the second belongs to the other kind of
  // activity and is left out without a word, and the third has no kind and is named as missing.
  const unlinked = baseOf({}, { activityKind: 'tasarim' }, { label: 'Bağsız', activityKind: null });
  expect(unlinked.base).toMatchObject({ status: 'kismi', missing: ['Bağsız'] });
  expect(unlinked.base.value?.toNumber()).toBe(1000.01);
  expect(unlinked.byClass).toMatchObject([{ classCode: 'ilk_madde', baseMinor: 1_000_01, rowCount: 1 }]);
  // Nine expenses lack a class: five are named and the other four are put together in one entry,
  // so the list stays short.
  const many = baseOf(...Array.from({ length: 9 }, (_, n) => ({ label: `G${n}`, classCode: null })));
  expect(many.base.missing).toEqual(['G0', 'G1', 'G2', 'G3', 'G4', '4 gider daha']);
  expect(many.byClass).toMatchObject([{ classCode: null, rowCount: 9, unknownCount: 9 }]);
});

test('the reconciliation separates settled from open differences', () => {
  // The first expense has no grants and gets no row, so the two rows below are those of h and i.
  const { rows, totals } = reconcileGrants([
    expense,
    { ...expense, id: 'h', grants: [grant] },
    { ...expense, id: 'i', grants: [{ ...grant, effect: 'dogrulanmali', resolvedMinor: 1_100_00 }] },
  ]);
  // What remains may be negative here, unlike the base: 1000.01 − 1100.00 = −99.99. The difference
  // in the base stays null for i, because the effect of its grant isn't settled.
  expect(rows.map((row) => [row.expenseId, row.baseDifferenceMinor, row.remainingMinor])).toEqual([
    ['h', 300_00, 700_01],
    ['i', null, -99_99],
  ]);
  // The allocated sum takes in both grants, 300.00 + 1100.00, while the base difference adds up
  // only what is known and counts the unknown one beside it.
  expect(totals).toEqual({
    allocatedMinor: 1_400_00,
    baseDifferenceMinor: 300_00,
    unverifiedLineCount: 1,
    unknownDifferenceCount: 1,
  });
  expect(rows[1]?.issues.map(({ code }) => code)).toEqual(['tahsis_gideri_asiyor', 'karar_yok']);
});

// The required rise is 0.1 and reaching it exactly is enough: (110 − 100) / 100 passes, (109.9 −
// 100) / 100 = 0.099 doesn't. From 0 no ratio can be formed, so a rise from there is undecided
// while no rise at all fails. A negative previous value is treated like a missing one.
test.each<[previous: string | null, current: string | null, state: string, increase: string | null]>([
  [null, '5', 'eksik', null],
  ['-1', '5', 'eksik', null],
  ['0', '0', 'saglanmadi', null],
  ['0', '5', 'belirsiz', null],
  ['100', '110', 'saglandi', '0.1'],
  ['100', '109.9', 'saglanmadi', '0.099'],
])('an indicator that goes from %s to %s is %s', (previous, current, state, increase) => {
  const indicator = { code: 'G', label: 'Patent', unit: 'adet', previous, current };
  expect(evaluateIndicator(indicator, figure('0.1').value)).toMatchObject({ state, increase });
});

/**
 * A rise from 2 to 3 is 50 %, which is well above the required share, so the added deduction is
 * granted wherever this indicator is used unchanged.
 */
const met = { code: 'G', label: 'Patent', unit: 'adet', previous: '2', current: '3' };
/**
 * Earnings of 900.00 are below the entitlement of 1150, so the unchanged case already leaves
 * something to carry forward.
 */
const inputs: DeductionInputs = {
  period: {
    fiscalYear: 2026,
    periodKind: 'yillik',
    profitMinor: 900_00,
    taxInput: null,
    newCenter: false,
    mergerKind: 'yok',
    specialCaseBasis: null,
    priorSpendManualMinor: null,
  },
  lawDay: '2026-12-31',
  base: figure(1000),
  centerBase: figure(800),
  priorSpend: figure(500),
  carryIn: figure(100),
  carryInRevalued: true,
  indicators: [met],
  set: DEFAULT_LEGAL_PARAMETERS,
};
/**
 * Stands in the cases below for an unknown prior spending and, in one of them, for an unknown
 * base.
 */
const noPrior = missing('Önceki yıl yok.');

// 1000 × 100 % + (800 − 500) × 50 % = 1150; 100 carried in from 2025 becomes 127.83 by the rate of 2026.
test.each<
  [what: string, Partial<DeductionInputs>, Partial<DeductionInputs['period']>, (number | undefined)[]]
>([
  ['as it is', {}, {}, [1150, 900, 377.83]],
  ['carried in within the year', { carryInRevalued: false }, {}, [1150, 900, 350]],
  // Within the year the rate of the quarter estimates the year's; one that isn't announced yet raises nothing.
  ['a provisional period', { lawDay: '2026-03-31' }, { periodKind: 'gecici' }, [1000, 900, 204.19]],
  [
    'a provisional period without a rate',
    { lawDay: '2027-03-31' },
    { periodKind: 'gecici', fiscalYear: 2027 },
    [1000, 900, 200],
  ],
  [
    'earnings of which the other column took its part',
    { otherColumn: { label: 'Tasarım indirimi', used: D(800), earnings: D(900) } },
    {},
    [1150, 100, 1177.83],
  ],
  [
    'earnings typed as what the other column left',
    { otherColumn: { label: 'Tasarım indirimi', used: D(800), earnings: D(900) } },
    { profitMinor: 100_00 },
    [1150, 100, 1177.83],
  ],
  ['no project in a centre', { centerBase: null, priorSpend: noPrior }, {}, [1000, 900, 227.83]],
  ['no rise', { priorSpend: figure(800) }, {}, [1000, 900, 227.83]],
  ['a loss', {}, { profitMinor: -5_00 }, [1150, 0, 1277.83]],
  ['unknown earnings', {}, { profitMinor: null }, [1150, undefined, undefined]],
  ['no base', { base: noPrior }, {}, [undefined, 127.83, 0]],
  ['an unsettled merger', {}, { mergerKind: 'birlesme' }, [1000, 900, 227.83]],
])('the deduction of a period: %s', (_, changes, period, [entitlement, used, carryOut]) => {
  // The period is merged by itself: spreading a partial one with the other changes would drop the
  // fields that it doesn't name.
  const result = computeDeduction({ ...inputs, ...changes, period: { ...inputs.period, ...period } });
  const { deduction, totalUsed } = result;
  // What is carried out is the entitlement plus the raised carry-over less what was used: 1150 +
  // 127.83 − 900 = 377.83. Where the other column took 800 of the 900, only 100 is left to use and
  // 1177.83 goes on. Unknown earnings leave the last two values undefined, not zero.
  expect(
    [deduction.entitlement, totalUsed, deduction.carryOut].map(({ value }) => value?.toNumber()),
  ).toEqual([entitlement, used, carryOut]);
});

test('an added deduction that nobody can judge leaves the entitlement partial', () => {
  // Without an indicator the added 150 can be neither granted nor refused, so only the 1000 of the
  // base is certain.
  const unjudged = { ...inputs, indicators: [] };
  const { deduction, totalUsed } = computeDeduction(unjudged);
  expect(deduction.entitlement).toMatchObject({ status: 'kismi', missing: ['artış göstergesi'] });
  // Earnings of 900 are used up by the rest alone, 1200 aren't.
  expect(totalUsed.status).toBe('kesin');
  // The certain part is 1000 + 127.83 = 1127.83. That covers 900 whatever the indicator says, but
  // with 1200 the open 150 would change what is used.
  const period = { ...inputs.period, profitMinor: 1200_00 };
  expect(computeDeduction({ ...unjudged, period }).totalUsed.status).toBe('kismi');
  // An indicator that stayed at 2 has failed for certain. The added deduction is then known to be
  // nothing, and the entitlement is settled again.
  const { deduction: failed } = computeDeduction({
    ...inputs,
    indicators: [{ ...met, current: '2' }],
  });
  expect(failed.entitlement.status).toBe('kesin');
});

test('a deduction by an unapproved rate is an estimate', () => {
  // Only the status of this one rate changes and its value stays, so the difference in the result
  // comes from the approval alone.
  const set = DEFAULT_LEGAL_PARAMETERS.map((version) =>
    version.code === 'ARGE_INDIRIM_ORANI' ? { ...version, status: 'DOGRULANMALI' as const } : version,
  );
  const statusWith = (changes: Partial<DeductionInputs>) =>
    computeDeduction({ ...inputs, ...changes }).deduction.baseDeduction.status;
  expect([statusWith({}), statusWith({ set })]).toEqual(['kesin', 'tahmini']);
});

test('the tax effect is what both the ordinary and the minimum tax give', () => {
  const kurumlar = corporateTaxInput(2026, {
    kurumTuru: 'genel',
    ticariBilancoKariMinor: 1_000_00,
    kkegMinor: 100_00,
    dusulebilirMinor: 0,
    dusulemezMinor: 700_00,
    gecmisZararMinor: 0,
  });
  // Passing an empty set shows what happens without any rate; the other calls use the defaults.
  const effect = (indirimMinor: number | null, set = DEFAULT_LEGAL_PARAMETERS) =>
    argeIndVergiEtkisi({ indirimMinor, kurumlar, set });
  // Without: 400 × 25 % = 100 and 1100 × 10 % = 110. With 300: 100 × 25 % = 25 and 800 × 10 % = 80.
  expect(effect(300_00)).toMatchObject({ asgariBaglayici: true, asgariSinif: 'dusulur' });
  // The higher of the two taxes is due: 110 without the deduction and 80 with it, which saves 30.
  // The ordinary tax alone would have shown a saving of 75.
  expect(effect(300_00).etki.value?.toNumber()).toBe(30);
  expect(effect(null).etki.note).toContain('indirim tutarı bilinmiyor');
  // A missing rate is named by its code in the note, so that it can be found among the parameters.
  expect(effect(300_00, []).etki.note).toContain('KV_ORANI');
});

test('the tax effect tells where past losses may lower the minimum tax less', () => {
  const kurumlar = corporateTaxInput(2025, {
    kurumTuru: 'genel',
    ticariBilancoKariMinor: 1_000_00,
    kkegMinor: 0,
    dusulebilirMinor: 0,
    dusulemezMinor: 0,
    gecmisZararMinor: 600_00,
  });
  // (1000 − 600 − 400) is nothing; without the losses the minimum is 600 × 10 %.
  const { uyarilar, etki } = argeIndVergiEtkisi({
    indirimMinor: 400_00,
    kurumlar,
    set: DEFAULT_LEGAL_PARAMETERS,
  });
  expect(uyarilar).toEqual([expect.stringMatching(/^İndirimli vergi: Geçmiş yıl zararları.* 60,00 ₺/)]);
  // Without the deduction (1000 − 600) × 25 % = 100 is due and with it nothing, so the effect is
  // 100. If the losses didn't lower the minimum tax, 60 would remain due and only 40 would be
  // saved; the note gives that amount and the value is an estimate.
  expect(etki).toMatchObject({ value: D(100), status: 'tahmini', note: expect.stringContaining(' 40,00 ₺') });
});

/**
 * Ten designers, just enough for the minimum. The last day of P9 still counts, so there are ten on
 * 2026-06-01 and nine from 2026-06-02 on, which is why the cases below use these two days.
 */
const center: CenterFile = {
  centerKind: 'tasarim_merkezi',
  name: 'Kalıp',
  filePhase: 'belgelendi',
  physicalSeparation: 'var',
  functionalSeparation: 'var',
  staffParamCode: 'TASARIM_MERKEZI_ASGARI_PERSONEL',
  regulationDate: '2026-01-01',
  minimumRoles: ['tasarimci'],
  staff: [
    ...Array.from({ length: 9 }, (_, n) => ({
      personRef: `P${n}`,
      staffRole: 'tasarimci' as const,
      fte: '1',
      validFrom: null,
      validTo: null,
    })),
    { personRef: 'P9', staffRole: 'tasarimci', fte: '1', validFrom: null, validTo: '2026-06-01' },
  ],
  activityReportDueOn: null,
  lastActivityReportOn: null,
  lastAuditOn: '2025-05-05',
  renewalDueOn: null,
  certificateDate: null,
  suspendedOn: null,
  cancelledOn: null,
  events: [],
};

/**
 * The same cancellation as an entry in the history; the cases also give it by the cancelledOn
 * field, and both must end the certificate.
 */
const cancelled = { eventKind: 'iptal', eventDate: '2026-06-30', completed: true } as const;
// A cancellation holds from its own day on, and an entry that isn't completed changes nothing. A
// later certificate date lifts it from that day, not from the day before. Before the first day of
// a certificate with no earlier cancellation the state is undecided, not cancelled.
test.each<[Partial<CenterFile>, day: string, state: string]>([
  [{ filePhase: 'iptal', cancelledOn: '2026-06-30' }, '2026-06-29', 'gecerli'],
  [{ filePhase: 'iptal', cancelledOn: '2026-06-30' }, '2026-06-30', 'iptal'],
  [{ events: [cancelled] }, '2026-10-01', 'iptal'],
  [{ events: [{ ...cancelled, completed: false }] }, '2026-10-01', 'gecerli'],
  [{ events: [cancelled], certificateDate: '2026-09-01' }, '2026-08-31', 'iptal'],
  [{ events: [cancelled], certificateDate: '2026-09-01' }, '2026-09-01', 'gecerli'],
  [{ filePhase: 'askida', suspendedOn: '2026-05-01' }, '2026-05-01', 'belirsiz'],
  [{ filePhase: 'basvuruldu' }, '2026-05-01', 'belirsiz'],
  [{ certificateDate: '2026-05-02' }, '2026-05-01', 'belirsiz'],
  // What ended it later doesn't reach back before its first day.
  [{ certificateDate: '2026-05-02', suspendedOn: '2026-09-01' }, '2026-05-01', 'belirsiz'],
  [{ certificateDate: '2026-05-02', cancelledOn: '2026-09-01' }, '2026-05-01', 'belirsiz'],
  // A new certificate can be suspended, too; the old one's suspension is over.
  [
    { events: [cancelled], certificateDate: '2026-09-01', suspendedOn: '2026-10-01' },
    '2026-10-01',
    'belirsiz',
  ],
  [
    { events: [cancelled], certificateDate: '2026-09-01', suspendedOn: '2026-05-01' },
    '2026-09-01',
    'gecerli',
  ],
])('the certificate with %o on %s is %s', (change, day, state) => {
  expect(certificateOn({ ...center, ...change }, day).state).toBe(state);
});

// The company gets the share of its own side, 60 as performer and 40 as orderer, and the other
// side's may be unknown. There is no share where both together exceed 100, as 50 + 60 does, where
// two orders give different shares, or where there is no order.
test.each<[Partial<OwnOrder>[], share: number | null]>([
  [[{}], 60],
  [[{ isOrderer: true }], 40],
  [[{ ordererSharePercent: null }], 60],
  [[{ ordererSharePercent: '50' }], null],
  [[{}, { performerSharePercent: '50' }], null],
  [[], null],
])('of orders with %o the company deducts %s', (orders, share) => {
  const order = { isOrderer: false, ordererSharePercent: '40', performerSharePercent: '60' };
  const own = ownOrderShare(orders.map((change) => ({ ...order, ...change })));
  // A text in place of a number is the reason why no share can be told; the table writes that as
  // null.
  expect(typeof own === 'string' ? null : own.toNumber()).toBe(share);
});

/**
 * A suspension that stands only in the history. It raises an issue but leaves the centre usable,
 * unlike one in the suspendedOn field, and a later renewal in the history settles it.
 */
const suspension = { eventKind: 'aski', eventDate: '2026-05-01', completed: true } as const;
// Usable depends on the certificate alone: a lack of staff or an overdue report raises issues and
// leaves it true. In the case of the person entered twice, p8 and P8 are taken for the same one,
// so upper and lower case don't tell people apart. A report due today is still approaching and is
// overdue from the next day, unless one dated on or after the due day is known.
test.each<[Partial<CenterFile>, today: string, usable: boolean, staffCheck: string, codes: string[]]>([
  [{}, '2026-06-01', true, 'yeterli', []],
  [{}, '2026-06-02', true, 'yetersiz', ['personel_yetersiz']],
  // One person, entered twice.
  [
    { staff: center.staff.map((one) => (one.personRef === 'P9' ? { ...one, personRef: 'p8' } : one)) },
    '2026-06-01',
    true,
    'yetersiz',
    ['personel_asimi', 'personel_yetersiz'],
  ],
  // Enough today, but not on average from January to March: the tenth came on 5 January.
  [
    {
      staff: center.staff.map((one) => ({
        ...one,
        validFrom: one.personRef === 'P9' ? '2026-01-05' : '2026-01-01',
      })),
    },
    '2026-06-01',
    true,
    'yeterli',
    ['personel_ortalamasi_yetersiz'],
  ],
  [{ minimumRoles: [] }, '2026-06-01', true, 'degerlendirilemedi', ['sayilan_rol_yok']],
  // Nobody has chosen a minimum: the law's own tells only when there are too few, whoever counts.
  [{ staffParamCode: null, regulationDate: null }, '2026-06-01', true, 'degerlendirilemedi', []],
  [{ staffParamCode: null, regulationDate: null }, '2026-06-02', true, 'degerlendirilemedi', ['personel_az']],
  [{ staffParamCode: 'YOK_BU' }, '2026-06-01', true, 'degerlendirilemedi', ['personel_parametresi']],
  [{ suspendedOn: '2026-06-02' }, '2026-06-01', true, 'yeterli', []],
  [{ suspendedOn: '2026-06-01' }, '2026-06-01', false, 'yeterli', ['belge_askida']],
  [{ filePhase: 'basvuruldu' }, '2026-06-01', false, 'yeterli', ['belge_yok']],
  [{ certificateDate: '2026-06-02' }, '2026-06-01', false, 'yeterli', ['belge_baslamadi']],
  // Suspended and cancelled before the certificate was given anew.
  [
    { suspendedOn: '2026-01-01', cancelledOn: '2026-02-01', certificateDate: '2026-05-01' },
    '2026-06-01',
    true,
    'yeterli',
    [],
  ],
  [{ events: [suspension] }, '2026-06-01', true, 'yeterli', ['aski_yazilmamis']],
  [
    { events: [suspension, { ...suspension, eventKind: 'yenileme', eventDate: '2026-05-20' }] },
    '2026-06-01',
    true,
    'yeterli',
    [],
  ],
  [{ activityReportDueOn: '2026-06-01' }, '2026-06-01', true, 'yeterli', ['faaliyet_raporu_yaklasti']],
  [{ activityReportDueOn: '2026-05-31' }, '2026-06-01', true, 'yeterli', ['faaliyet_raporu_gecti']],
  [
    { activityReportDueOn: '2026-05-31', lastActivityReportOn: '2026-05-31' },
    '2026-06-01',
    true,
    'yeterli',
    [],
  ],
  // The file's history tells of it as well.
  [
    {
      activityReportDueOn: '2026-05-31',
      events: [{ eventKind: 'faaliyet_raporu', eventDate: '2026-05-31', completed: true }],
    },
    '2026-06-01',
    true,
    'yeterli',
    [],
  ],
])('a centre with %o on %s', (change, today, usable, staffCheck, codes) => {
  const result = assessCenter({ ...center, ...change }, DEFAULT_LEGAL_PARAMETERS, today);
  expect(result).toMatchObject({ usable, staffCheck });
  // The codes are compared as a list, so their order counts as well as their presence.
  expect(result.issues.map(({ code }) => code)).toEqual(codes);
});

test('a centre’s report or renewal before its last day tells how its reminder ends', () => {
  // Three days before the due day of 31 May, so the entry isn't taken to meet the deadline by
  // itself.
  const done = (eventKind: 'faaliyet_raporu' | 'yenileme') =>
    ({ eventKind, eventDate: '2026-05-28', completed: true }) as const;
  const due = { activityReportDueOn: '2026-05-31', renewalDueOn: '2026-05-31' };
  // Gives one boolean for each issue, so the length of the list also shows how many reminders are
  // open.
  const told = (change: object) =>
    assessCenter({ ...center, ...due, ...change }, DEFAULT_LEGAL_PARAMETERS, '2026-06-01').issues.map(
      ({ message }) => message.includes('28.05.2026 tarihli; aranan buysa'),
    );
  expect(told({})).toEqual([false, false]);
  // Both reminders stay open after the earlier entries, but each message now names the entry's
  // day, so that the user can tell whether it was the one required.
  expect(told({ events: [done('faaliyet_raporu'), done('yenileme')] })).toEqual([true, true]);
});

// Shares that sum to less than 100 are valid with an issue: 30 + 50.5 leaves 19.5 given to nobody.
// A sum of 110 is invalid. A single share of 150 is reported as invalid by itself, without the
// issue about the sum.
test.each<[orderer: string | null, performer: string | null, state: string, codes: string[]]>([
  ['60', '40', 'belirli', []],
  ['60', '50', 'gecersiz', ['pay_asiyor']],
  ['30', '50.5', 'belirli', ['pay_dagitilmamis']],
  ['150', '10', 'gecersiz', ['pay_gecersiz']],
  ['60', null, 'belirsiz', ['pay_belirsiz']],
])('an order shared %s to %s is %s', (ordererSharePercent, performerSharePercent, state, codes) => {
  // The other fields are chosen so that they raise no issue, as the first case shows; each code in
  // the table thus comes from the shares.
  const result = assessOrder({
    label: 'S-1',
    ordererSharePercent,
    performerSharePercent,
    shareBasis: 'md. 4',
    contractRef: 'S-1',
    contractDate: null,
    ordererSide: 'yurt_ici',
    performerSide: 'yurt_disi',
    notification: 'gerekmiyor',
    notificationDate: null,
  });
  expect([result.shareState, result.issues.map(({ code }) => code)]).toEqual([state, codes]);
});

// The first and last days belong to the project: the day of an outcome or a closed file is still
// valid and the next one isn't. A start date outweighs an earlier approval, and an outcome later
// than the planned end extends it. A cancelled project or ended file without a date leaves each
// day undecided, since nobody can tell which side of the end it is on.
test.each<[Partial<SupportedProject>, day: string, state: string]>([
  [{}, '2020-01-01', 'gecerli'],
  [{ phase: 'taslak' }, '2025-03-01', 'gecerli'],
  [{ phase: 'basvuruldu' }, '2025-03-01', 'belirsiz'],
  [{ phase: 'iptal_edildi' }, '2025-03-01', 'belirsiz'],
  [{ phase: 'iptal_edildi', outcome: 'basarisiz', outcomeDate: '2025-06-30' }, '2025-03-01', 'gecerli'],
  [{ startDate: '2025-06-01', approvalDate: '2025-01-01' }, '2025-05-31', 'belirsiz'],
  [{ startDate: '2025-06-01' }, '2025-06-01', 'gecerli'],
  [{ approvalDate: '2025-06-01' }, '2025-05-31', 'belirsiz'],
  [{ outcome: 'tamamlandi', outcomeDate: '2025-06-30' }, '2025-06-30', 'gecerli'],
  [{ outcome: 'basarisiz', outcomeDate: '2025-06-30' }, '2025-07-01', 'belirsiz'],
  [{ transferredOn: '2025-06-30' }, '2025-07-01', 'belirsiz'],
  [{ endDate: '2025-06-30' }, '2025-07-01', 'belirsiz'],
  [{ endDate: '2025-06-30', outcome: 'tamamlandi', outcomeDate: '2025-07-31' }, '2025-07-01', 'gecerli'],
  [{ endedFile: { stage: 'reddedildi', closedOn: null } }, '2025-03-01', 'belirsiz'],
  [{ endedFile: { stage: 'sonlandirildi', closedOn: null } }, '2025-03-01', 'belirsiz'],
  [{ endedFile: { stage: 'sonlandirildi', closedOn: '2025-06-30' } }, '2025-06-30', 'gecerli'],
  [{ endedFile: { stage: 'tamamlandi', closedOn: '2025-06-30' } }, '2025-07-01', 'belirsiz'],
])('a supported project with %o carries %s: %s', (changed, day, state) => {
  // Has no dates at all, so nothing limits it and even a day in 2020 is valid.
  const project: SupportedProject = {
    code: 'P-1',
    phase: 'yurutuluyor',
    startDate: null,
    approvalDate: null,
    endDate: null,
    outcome: 'devam',
    outcomeDate: null,
    transferredOn: null,
    endedFile: null,
  };
  expect(supportedOn({ ...project, ...changed }, day).state).toBe(state);
});

// Each row is a month and day of 2025 with an amount. The result is the wage that seems to cover
// the whole first month although the project began within it, or null where that can't be said.
// From 21 July eleven of 31 days remain: 560 × 11 / 31 is about 199, so a wage of 199 is already
// the part, and so is one of 560 with a share of 35.48 %.
test.each<[string, string, [string, number, Partial<ProjectWage>?][], number | null]>([
  [
    'as much as the next month’s',
    '2025-07-21',
    [
      ['07-31', 560],
      ['08-31', 571],
    ],
    560,
  ],
  [
    'as much as the month’s before',
    '2025-12-15',
    [
      ['11-30', 300],
      ['12-31', 310],
    ],
    310,
  ],
  [
    'paid in the next month',
    '2025-07-21',
    [
      ['07-04', 550],
      ['08-05', 560],
      ['09-05', 571],
    ],
    560,
  ],
  [
    'of the month before, paid since then',
    '2025-07-02',
    [
      ['07-04', 550],
      ['08-05', 560],
    ],
    550,
  ],
  [
    'dated in the middle of their months',
    '2025-07-01',
    [
      ['07-15', 560],
      ['08-15', 571],
    ],
    null,
  ],
  [
    'of the days since then',
    '2025-07-21',
    [
      ['07-31', 199],
      ['08-31', 571],
    ],
    null,
  ],
  [
    'split by the day',
    '2025-07-21',
    [
      ['07-20', 361],
      ['07-31', 199],
      ['08-31', 200],
    ],
    null,
  ],
  [
    'with a share',
    '2025-07-21',
    [
      ['07-31', 560, { projectSharePercent: '35.48' }],
      ['08-31', 571],
    ],
    null,
  ],
  [
    'of a month that lacks a few days',
    '2025-07-04',
    [
      ['07-31', 560],
      ['08-31', 571],
    ],
    null,
  ],
  ['beside which nothing stands yet', '2025-07-21', [['07-31', 560]], null],
])('a first month’s wages %s', (_, since, rows, whole) => {
  // The extra fields are spread last, so that a share given by a case replaces the null above it.
  const wages = rows.map(([day, amountMinor, more]) => ({
    expenseDate: `2025-${day}`,
    amountMinor,
    projectSharePercent: null,
    deductionReason: null,
    ...more,
  }));
  // No finding is turned into null, so that it can be compared with the table.
  expect(wholeFirstMonth(wages, since)?.minor ?? null).toBe(whole);
});
