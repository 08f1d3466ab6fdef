/*
 * Follows an R&D employee's month from recorded minutes to tax and premium support, with expected
 * amounts fixed by hand or taken from the ordinary payroll. The first tests settle which days,
 * statuses and minutes count. The middle ones cap remote work, count support staff and choose a
 * tax rate. The last ones feed a covered share of the wage into the incentive calculation. Many
 * cases separate three outcomes that must not merge: yes, no, and not known, which shows up as
 * null or as a missing figure.
 */
import { expect, test } from 'vitest';
import { calculatePayroll } from '../../bordro/ucret/payroll.ts';
import { D, type Decimal } from '../../money/decimal.ts';
import { PAYROLL_CODES } from '../../parametre/payroll-codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import type { TgbDates } from '../teknokent/window.ts';
import { sharedExemption } from './exemption-part.ts';
import { ARGE_CODES } from './parameters.ts';
import { computeFullTimeEquivalent, evaluateQuota } from './quota.ts';
import { decideRate5746 } from './rate-5746.ts';
import type { ArgePathway, ArgeTimeCategory } from './records.ts';
import { applyRemoteCap, resolveRemoteRatios } from './remote.ts';
import { employedRange, segmentsOf, statusInMonth } from './segments.ts';
import {
  checkDayCapacity,
  coverageRatio,
  type DayRecord,
  inScopeOf,
  type MonthlyTime,
  monthlyTimeOf,
  type TimeContext,
} from './time.ts';
import { calculateWageIncentive, type WageInput } from './wage.ts';

const day = (category: 'merkez_ici' | 'fazla_calisma', minutes: number, workDate = '2026-03-02') => ({
  category,
  minutes,
  workDate,
});

// The minutes probe the limits. 900 + 600 is 25 hours and fails, while 480 + 960 is exactly 24
// hours and passes, because overtime does not count towards the 480 normal minutes. The first row
// also has 900 normal minutes, yet the 24-hour message alone is expected. With no known daily
// norm, two separate days still give a single message.
test.each([
  [[day('merkez_ici', 900), day('fazla_calisma', 600)], 480, ['toplam 25 saat 0 dakikadır']],
  [[day('merkez_ici', 480), day('fazla_calisma', 960)], 480, []],
  [[day('merkez_ici', 300), day('merkez_ici', 300)], 480, ['normal süre 600 dakikadır']],
  [[day('merkez_ici', 480, '2026-03-03'), day('merkez_ici', 480)], null, ['yalnız 24 saat sınırıyla']],
])('%# a day holds what a day can hold', (slices, daily, messages) => {
  // Comparing whole arrays also checks the number of messages, so an extra warning fails the test
  // even when the expected fragment is present.
  expect(checkDayCapacity(slices, () => daily).map(({ message }) => message)).toEqual(
    messages.map((part) => expect.stringContaining(part)),
  );
});

/**
 * A running project whose zone dates are all null but for the ones a row names, so a row shows
 * just the date that decides it.
 */
const inZone = (dates: Partial<TgbDates>) => ({
  phase: 'yurutuluyor' as const,
  // The function ignores the day it is asked about and gives the same dates for any of them.
  zoneOn: () => ({
    startDate: null,
    acceptanceDate: null,
    plannedEndDate: null,
    extendedEndDate: null,
    closeDate: null,
    exitDate: null,
    cancelDate: null,
    ...dates,
  }),
});
/**
 * The phase stands after the spread because it has to replace the running phase that inZone sets.
 */
const cancelledInZone = (cancelDate: string) => ({
  ...inZone({ acceptanceDate: '2026-01-05', cancelDate }),
  phase: 'iptal_edildi' as const,
});
const branch = { kind: 'teknokent_subesi', validFrom: '2026-01-10', validTo: null } as const;
const centre = { ...branch, kind: 'arge_merkezi' } as const;
// The day of work is 2026-03-02 in all rows, and end dates count as inside: a workplace valid to 2
// March covers it, one valid to 1 March does not. Acceptance on the day itself is enough, but a
// later start date still excludes it. A planned end that has passed gives null instead of false,
// since the plan alone does not prove that the project ended.
test.each<[ArgePathway, Parameters<typeof inScopeOf>[1], Parameters<typeof inScopeOf>[2], boolean | null]>([
  ['4691', branch, { phase: 'basvuruldu' }, false],
  ['4691', null, null, null],
  ['4691', { ...branch, validFrom: '2026-04-01' }, null, false],
  ['4691', branch, { phase: 'yurutuluyor' }, true],
  ['4691', { ...branch, validTo: '2026-03-02' }, { phase: 'yurutuluyor' }, true],
  ['4691', { ...branch, validTo: '2026-03-01' }, { phase: 'yurutuluyor' }, false],
  ['4691', branch, { phase: 'yurutuluyor', status: 'arsiv' }, null],
  ['4691', branch, inZone({}), null],
  ['4691', branch, inZone({ acceptanceDate: '2026-03-02' }), true],
  ['4691', branch, inZone({ acceptanceDate: '2026-03-03' }), false],
  ['4691', branch, inZone({ acceptanceDate: '2026-01-05', startDate: '2026-03-03' }), false],
  ['4691', branch, inZone({ acceptanceDate: '2026-01-05', closeDate: '2026-03-01' }), false],
  ['4691', branch, inZone({ acceptanceDate: '2026-01-05', exitDate: '2026-03-02' }), true],
  ['4691', branch, inZone({ acceptanceDate: '2026-01-05', plannedEndDate: '2026-03-01' }), null],
  ['4691', branch, { phase: 'yurutuluyor', carriedBy: 'merkez' }, null],
  ['4691', branch, { phase: 'yurutuluyor', carriedBy: 'merkez', wasInZone: true }, true],
  ['4691', branch, { ...inZone({ acceptanceDate: '2026-03-02' }), carriedBy: 'merkez' }, true],
  ['5746', centre, inZone({ acceptanceDate: '2026-03-02' }), null],
  ['5746', centre, { ...inZone({ acceptanceDate: '2026-03-02' }), carriedBy: 'merkez' }, true],
  ['5746', centre, { ...inZone({ acceptanceDate: '2026-03-02' }), carriedBy: 'destek' }, true],
  ['4691', branch, cancelledInZone('2026-03-02'), true],
  ['4691', branch, cancelledInZone('2026-03-01'), false],
  ['5746', centre, { phase: 'iptal_edildi', endedOn: '2026-03-02' }, true],
  ['5746', centre, { phase: 'iptal_edildi', endedOn: '2026-03-01' }, false],
  ['5746', centre, { phase: 'iptal_edildi' }, false],
  ['4691', { ...branch, kind: 'sube' }, null, false],
  ['5746', branch, null, false],
  ['5746', { ...branch, kind: 'sube' }, null, null],
])('%s: work at %o on %o is covered: %s', (pathway, workplace, project, covered) => {
  // toBe keeps null apart from false: a row that expects "not known" fails if the function answers
  // "not covered".
  expect(inScopeOf(pathway, workplace, project, '2026-03-02')).toBe(covered);
});

test('a month is out of scope only when nobody worked on R&D in it', () => {
  const outside = { role: 'kapsam_disi', validFrom: '2026-03-01', validTo: '2026-03-10' };
  const research = { role: 'arastirmaci', validFrom: '2026-03-11', validTo: null };
  // The status outside the scope comes first in the list and covers the month's first ten days,
  // yet the research status from 11 March wins. toBe also requires that the very record passed in
  // is returned.
  expect(statusInMonth([outside, research], '2026-03')).toBe(research);
  expect(statusInMonth([outside], '2026-03')).toBe(outside);
});

test('a status that ends within the month leaves a gap until the person’s last day', () => {
  // Hire and exit narrow March to 5–28, which is 24 days. The two segments below have to add up to
  // that.
  const range = employedRange({ hireDate: '2026-03-05', exitDate: '2026-03-28' }, '2026-03');
  const { segments, gaps } = segmentsOf([{ validFrom: '2026-01-01', validTo: '2026-03-14' }], range);
  // The status began in January but is cut to the hire date: 5 to 14 March is 10 days with both
  // ends counted. The uncovered rest, 15 to 28 March, is a segment of 14 days as well as a gap.
  expect(segments.map(({ from, days }) => [from, days])).toEqual([
    ['2026-03-05', 10],
    ['2026-03-15', 14],
  ]);
  expect(gaps).toEqual(['15.03.2026 – 28.03.2026']);
  // An exit on the last day of February leaves nothing of March, and the answer is null, not an
  // empty range.
  expect(employedRange({ hireDate: null, exitDate: '2026-02-28' }, '2026-03')).toBeNull();
});

test('teaching and mentoring count for eight hours a week, in the days’ order and across the month’s start', () => {
  // 1 June 2026 is a Monday, so the offsets 0 to 4 give a working week of 5 × 480 = 2.400 minutes.
  // Padding keeps the day at two digits, as an ISO date needs.
  const week = (monday: number, category: ArgeTimeCategory) =>
    [0, 1, 2, 3, 4].map((later) => ({
      workDate: `2026-06-${String(monday + later).padStart(2, '0')}`,
      category,
      minutes: 480,
      projectId: null,
      workplaceId: null,
      approvalState: null,
      approvalDate: null,
    }));
  // Runs a list of records through monthlyTimeOf at one R&D centre without validity limits. A case
  // overrides just the part of the context that it is about.
  const covered = (records: readonly DayRecord[], values: Partial<TimeContext> = {}) =>
    monthlyTimeOf(records, {
      pathway: '5746',
      workplaceId: 'w',
      statusOn: () => null,
      workplaces: new Map([['w', { kind: 'arge_merkezi', validFrom: null, validTo: null }]]),
      projects: new Map(),
      ...values,
    }).covered.toNumber();
  const month = [...week(1, 'ders_verme'), ...week(8, 'merkez_ici')];
  // Of the 2.400 minutes of teaching 480 count, and the second week's 2.400 count in full: 2.880
  // minutes, or 48 hours.
  expect(covered(month)).toBe(48 * 60);
  // For a researcher with a bachelor's degree the teaching drops out altogether and the centre's
  // 2.400 minutes remain. With no known status, as above, the eight hours were still granted.
  expect(covered(month, { statusOn: () => ({ role: 'arastirmaci', educationLevel: 'lisans' }) })).toBe(2400);
  const [monday, ...rest] = week(1, 'mentorluk');
  // The Monday is passed as an earlier record, as if it lay in the month before. Its 300 minutes
  // use up part of the week's 480, which leaves 180 for the other four days.
  expect(covered(rest, { earlier: monday ? [{ ...monday, minutes: 300 }] : [] })).toBe(180);
});

test('a project has neither refused time nor, once it is archived, any', () => {
  // One hour on project p. The list below holds it twice, the second time as refused, so a result
  // of 120 would mean that refused time had been added.
  const work: DayRecord = {
    ...day('merkez_ici', 60),
    projectId: 'p',
    workplaceId: null,
    approvalState: null,
    approvalDate: null,
  };
  const minutesOf = (status: 'aktif' | 'arsiv') =>
    monthlyTimeOf([work, { ...work, approvalState: 'reddedildi' }], {
      pathway: '5746',
      workplaceId: null,
      statusOn: () => null,
      workplaces: new Map(),
      projects: new Map([['p', { phase: 'yurutuluyor', status }]]),
    }).byProject.get('p');
  // An archived project has no entry at all, which differs from an entry of zero minutes.
  expect([minutesOf('aktif'), minutesOf('arsiv')]).toEqual([D(60), undefined]);
});

test('work outside the zone waits for its manager’s approval', () => {
  const own = { projectId: null, workplaceId: null };
  // Gives three numbers for one remote hour: minutes that may count under the remote cap, minutes
  // still unverified, and how many issues were raised.
  const remote = (approvalState: DayRecord['approvalState'], approvalDate: string | null = null) => {
    const { remoteCandidate, unverified, issues } = monthlyTimeOf(
      [{ ...day('merkez_ici', 60), ...own, category: 'uzaktan', approvalState, approvalDate }],
      {
        pathway: '4691',
        workplaceId: 'w',
        statusOn: () => null,
        workplaces: new Map([['w', { kind: 'teknokent_subesi', validFrom: null, validTo: null }]]),
        projects: new Map(),
      },
    );
    return [remoteCandidate.toNumber(), unverified.toNumber(), issues.length];
  };
  // An approval dated far in the future does not count yet: the hour stays unverified and an issue
  // says so.
  const later = remote('onaylandi', '2099-01-01');
  // A pending approval holds the hour back without an issue. A record with no approval state at
  // all lets the hour through as a candidate but raises one.
  expect([remote('onaylandi'), later, remote('bekliyor'), remote(null)]).toEqual([
    [60, 0, 0],
    [0, 60, 1],
    [0, 60, 0],
    [60, 0, 1],
  ]);
});

/**
 * Starts from the result for an empty month, so the fields that the cap tests do not care about
 * keep the values monthlyTimeOf itself gives them.
 */
const time = (covered: number, remote: number): MonthlyTime => ({
  ...monthlyTimeOf([], {
    pathway: '5746',
    workplaceId: null,
    statusOn: () => null,
    workplaces: new Map(),
    projects: new Map(),
  }),
  covered: D(covered),
  remoteCandidate: D(remote),
});

test('a group shares the room for remote work; without a decision of the year the statute’s share holds', () => {
  const ratios = resolveRemoteRatios(new ParameterReader(DEFAULT_LEGAL_PARAMETERS), '2026-03');
  // In the seeds for March 2026 the share for informatics staff comes from a decision, while the
  // one for others falls back to the statute.
  expect([ratios.informatics, ratios.other]).toMatchObject([{ source: 'karar' }, { source: 'kanuni' }]);
  const { people, groups } = applyRemoteCap(
    [
      { key: 'a', pathway: '5746', informatics: false, time: time(8000, 600) },
      { key: 'b', pathway: '5746', informatics: false, time: time(0, 2400) },
      { key: 'c', pathway: '5746', informatics: null, time: time(500, 100) },
      // A centre's hours make no room in a technopark.
      { key: 'd', pathway: '4691', informatics: false, time: time(0, 300) },
    ],
    ratios,
  );
  // For a and b together 2.000 remote minutes are allowed: that is 20 % of 10.000, the 8.000
  // covered minutes plus the 2.000 themselves. Person d is on the other pathway, where no covered
  // time exists, so the room is 0. Where nobody knows whether the work is informatics, no limit is
  // worked out.
  expect(groups.map((group) => [group.group, group.allowedRemoteMinutes?.toNumber()])).toEqual([
    ['diger', 0],
    ['diger', 2000],
    ['bilinmiyor', undefined],
  ]);
  // a and b ask for 600 + 2.400 = 3.000 minutes but 2.000 are allowed, so two thirds of each
  // request count: 1.600 of b's 2.400, with 800 in excess.
  expect(people.get('b')).toMatchObject({ remoteCovered: D(1600), remoteExcess: D(800) });
  expect(people.get('b')?.issues[0]?.message).toContain('(grup sınırı: 20 %)');
  const unknown = people.get('c');
  // Person c's 100 remote minutes stay in doubt. They raise the upper bound to 1 but are not taken
  // as covered.
  expect(unknown && coverageRatio(unknown)).toMatchObject({ upper: D(1), unverifiedMinutes: D(100) });
  // Without any minutes there is no ratio, so the lower bound is null and not zero.
  expect(coverageRatio(time(0, 0)).lower).toBeNull();
});

// The allowed number is rounded down: an excess of 1 among 3 support staff means that 2 are
// allowed for 25 researchers. The rows with 15 and 16 people stand on both sides of the small-firm
// limit, which includes 15.
test.each<[ArgePathway, number, number, number | null, object]>([
  ['5746', 25, 3, null, { status: 'asildi', excess: 1, smallFirm: null }],
  ['4691', 25, 3, 15, { status: 'uygun', smallFirm: true }],
  ['4691', 25, 3, 16, { status: 'asildi', smallFirm: false }],
])(
  '%s: %d researchers and %d support staff among %s',
  (pathway, argeDesignCount, supportCount, all, quota) => {
    const reader = new ParameterReader(DEFAULT_LEGAL_PARAMETERS);
    expect(evaluateQuota(reader, '2026-03', pathway, { argeDesignCount, supportCount }, all)).toMatchObject(
      quota,
    );
  },
);

test('neither quota nor full-time equivalent is worked out without its legal value', () => {
  // An empty parameter list stands for a period whose legal values nobody has entered.
  const reader = new ParameterReader([]);
  const staff = { argeDesignCount: 5, supportCount: 1 };
  const quota = evaluateQuota(reader, '2026-03', '5746', staff, null);
  // A missing ratio must not read as an allowance of zero, which would report the support employee
  // as an excess.
  expect(quota).toMatchObject({ status: 'eksik', allowed: { value: null }, excess: null });
  expect(computeFullTimeEquivalent(reader, '2026-03', D(60))).toMatchObject({
    value: null,
    missing: [ARGE_CODES.fullTimeEquivalentYearlyHours],
  });
});

/**
 * These are parameter codes and not percentages; the percentage is read later for the period.
 */
const { rateDoctorate, rateMaster, rateOther } = ARGE_CODES[5746];
const program = (programAreaOk: boolean | null, from: string | null = null, to: string | null = null) => ({
  programAreaOk,
  programAreaValidFrom: from,
  programAreaValidTo: to,
});
// The field of study is judged on the first day of March. A validity that starts on 15 March
// therefore does not count yet, while one that ends on 10 March still does. An unknown field
// leaves a bachelor's degree with two possible rates, but does not matter for a doctorate.
test.each([
  ['yuksek_lisans', program(true, '2026-03-15'), rateMaster, [], 'henüz geçerli olmadığından'],
  ['yuksek_lisans', program(true, null, '2026-03-10'), rateDoctorate, [], 'en az yüksek lisans'],
  ['lisans', program(null), null, [rateOther, rateMaster], 'ikinci oran olabilir'],
  ['doktora', program(null), rateDoctorate, [], 'Doktoralı'],
  [null, program(true), null, [], 'diploma bilgisi girilmelidir'],
] as const)('%s in %o has the rate %s', (education, area, code, alternatives, basis) => {
  expect(decideRate5746(education, area, '2026-03')).toMatchObject({
    code,
    alternatives,
    basis: expect.stringContaining(basis),
  });
});

/**
 * Counters of a month with nothing left in doubt. Tests that need a certain result spread them
 * into the coverage.
 */
const recorded = {
  unverifiedMinutes: D(0),
  unrecordedDays: 0,
  statuslessDays: 0,
  shortDays: 0,
  hasSickness: false,
  unapproved: 0,
};
/**
 * The baseline is a month without open questions: full coverage, all premium conditions met, a
 * known degree. Each case changes what it examines, so a different status can be traced to that
 * change.
 */
const researcher: WageInput = {
  pathway: '4691',
  period: '2026-03',
  gross: D(120_000),
  overtime: null,
  coveredWage: null,
  cumulativeBase: D(210_000),
  carriedExtras: null,
  disabilityDegree: 0,
  applyMinimumWageExemption: true,
  sgdp: false,
  days: null,
  manufacturing: false,
  noPremiumDebt: true,
  documentOnTime: true,
  premiumPaid: true,
  actuallyWorking: true,
  generalDiscountApplies: true,
  status: { role: 'arastirmaci', educationLevel: 'lisans', ...program(false) },
  lostPlace: null,
  sharedExemption: null,
  coverage: { lower: D(1), upper: D(1), ...recorded },
};
/**
 * The merge is shallow. A case that changes coverage or status has to pass the whole object, hence
 * the spreads of recorded and unknown below.
 */
const incentive = (values: Partial<WageInput>) =>
  calculateWageIncentive(DEFAULT_LEGAL_PARAMETERS, { ...researcher, ...values });
const amount = ({ value }: { value: Decimal | null }) => value?.toNumber();

test('a fully covered wage has the payroll screen’s tax, and the law takes its share of it', () => {
  const payroll = calculatePayroll(DEFAULT_LEGAL_PARAMETERS, {
    period: '2026-03',
    gross: D(120_000),
    cumulativeBase: D(210_000),
  });
  // Should the payroll give no tax, −1 takes its place. No real tax equals it, so the comparison
  // fails instead of matching two missing values.
  const tax = payroll.payableTax.value ?? D(-1);
  const { withholding } = incentive({ days: 31 });
  expect(withholding).toMatchObject({ ok: true, status: 'kesin', withholdingIncentive: { value: tax } });
  // The covered wage is the whole wage, so the waived tax equals the normal tax and nothing is
  // left to pay.
  expect([withholding.normalTax, withholding.taxAfterIncentive].map(amount)).toEqual([tax.toNumber(), 0]);
  expect(withholding.extraStampBenefit.value).toEqual(payroll.payableStamp.value);
  const other = incentive({ pathway: '5746' }).withholding;
  // On the other pathway the same person has a bachelor's degree outside the supported fields, so
  // 80 % of the tax is waived and not all of it.
  expect(amount(other.withholdingIncentive)).toBe(tax.times('0.8').toDecimalPlaces(2).toNumber());
  // Of a disabled employee's tax no more is waived than he owes: 20 % of 7.000 less.
  const disabled = incentive({ disabilityDegree: 2 }).withholding;
  // The disability allowance lowers the tax actually owed by 1.400, and the waiver falls by the
  // same amount.
  expect(amount(disabled.withholdingIncentive)).toBe(tax.minus(1_400).toNumber());
  // Overtime pay bears tax that nothing waives.
  const late = incentive({ overtime: D(9_000) }).withholding;
  // The waived amount stays that of the wage without overtime, so the tax caused by the 9.000
  // remains payable.
  expect(late.withholdingIncentive.value).toEqual(tax);
  expect(amount(late.taxAfterIncentive)).toBeGreaterThan(0);
});

// The amounts can be traced by hand. 120.000 less 15 % is 102.000, taxed at 20 %: 20.400. The
// pensioner's premium is 7,5 %, which leaves 111.000 and a tax of 22.200. With the carried bonus
// the premium base is 130.000, so 19.500 is deducted and 100.500 taxed. The support there is
// 130.000 × 19,75 % / 2 = 12.837,50.
test.each([
  // All at 20 %; the month's exemption is 4.211,33.
  ['who earns more at a university', { applyMinimumWageExemption: false }, 20_400, 11_850],
  ['a pensioner', { sgdp: true }, 22_200 - 4_211.33, 14_850],
  ['who had a bonus above the ceiling', { carriedExtras: D(10_000) }, 20_100 - 4_211.33, 12_837.5],
] as const)('%s has the waived tax of his own payroll', (_, values, tax, support) => {
  const { withholding, premium } = incentive(values);
  expect([withholding.withholdingIncentive, withholding.normalTax, premium.support].map(amount)).toEqual([
    tax,
    tax,
    support,
  ]);
  // Whether the support concerns a pensioner's other premium, only the authority says.
  expect(premium.support.status).toBe('sgdp' in values ? 'tahmini' : 'kesin');
});

test('two nameless people who move together share one exemption each; of three records nobody knows whose they are', () => {
  const member = (id: string, pathway: ArgePathway, days: { hireDate?: string; exitDate?: string }) => ({
    person: {
      id,
      personRef: id,
      displayName: null,
      sgkEmployeeId: null,
      pathway,
      hireDate: null,
      exitDate: null,
      ...days,
    },
    status: null,
  });
  // Two people leave one pathway on 10 June and two join the other on 11 June. With no names or
  // insurance identities, just the dates can link the records.
  const left = ['A', 'B'].map((id) => member(id, '5746', { exitDate: '2026-06-10' }));
  const joined = ['C', 'D'].map((id) => member(id, '4691', { hireDate: '2026-06-11' }));
  const partsOf = (staff: typeof left) =>
    staff.map(({ person }) => {
      // A null part means that no sharing could be established, and the test keeps that null.
      const part = sharedExemption(staff, person.id, '2026-06');
      return part && [part.from.toFixed(2), part.to.toFixed(2), part.others];
    });
  // Ten of June's thirty days give the leavers the first 0,33 of the exemption and the joiners the
  // rest. The ranges meet without overlapping, so a pair uses exactly one exemption. A is paired
  // with C and B with D, but since the parts are equal it does not matter which pair is the true
  // one.
  expect(partsOf([...left, ...joined])).toEqual([
    ['0.00', '0.33', 'C'],
    ['0.00', '0.33', 'D'],
    ['0.33', '1.00', 'A'],
    ['0.33', '1.00', 'B'],
  ]);
  // Without C, the remaining joiner could be either A or B. All three records get null, since a
  // guess might give one person's share to another.
  expect(partsOf([...left, ...joined.slice(1)])).toEqual([null, null, null]);
});

test('a covered part of a wage beyond the premiums’ ceiling bears its share of them', () => {
  const half = { lower: D('0.5'), upper: D('0.5'), ...recorded };
  // Half the ceiling is 148.635, and 15 % of it is 22.295,25. The first 190.000 of the taxable
  // 277.704,75 bear 15 %, or 28.500, and the rest 20 %. Starting from a cumulative base of zero
  // puts both brackets into one month.
  const { computedTax } = incentive({ gross: D(600_000), cumulativeBase: D(0), coverage: half }).withholding;
  // 300.000 less 15 % of half the ceiling: 277.704,75.
  expect(amount(computedTax)).toBe(28_500 + 87_704.75 * 0.2);
});

test('a wage beyond the ceiling counts up to it, and before the law named one in full', () => {
  const gross = D(2_000_000);
  const minimumWage = new ParameterReader(DEFAULT_LEGAL_PARAMETERS).decimal(
    PAYROLL_CODES.minimumWage,
    '2026-03-01',
  );
  // 2.000.000 lies above the limit, which in this period is forty times the monthly minimum wage.
  expect(incentive({ gross }).withholding.cappedWage.value).toEqual(minimumWage?.times(40));
  // In July 2025 there is no such limit to apply: the ceiling is reported as not calculable, and
  // the whole wage counts.
  const { ceilingAmount, cappedWage } = incentive({ gross, period: '2025-07' }).withholding;
  expect(ceilingAmount).toMatchObject({ value: null, notCalculable: true });
  expect(cappedWage.value).toEqual(gross);
});

test('what nobody knows is missing; what earns nothing is zero', () => {
  const unknown = { role: 'arastirmaci', educationLevel: 'lisans', ...program(null) } as const;
  // A bachelor's degree in an unknown field leaves two rates open. The result stays without an
  // amount and offers both rates, 0,8 and 0,9, with no choice made between them.
  const open = incentive({ pathway: '5746', status: unknown }).withholding;
  expect(open).toMatchObject({ ok: false, withholdingIncentive: { value: null }, status: 'eksik' });
  expect(open.alternatives.map(({ rate }) => amount(rate))).toEqual([0.8, 0.9]);
  // Without time records neither part may assume full coverage: the tax side asks for the records
  // and the premium side has no amount.
  expect(incentive({ coverage: null })).toMatchObject({
    withholding: { ok: false, errors: [expect.stringContaining('süre kayıtlarını ekleyin')] },
    premium: { support: { value: null } },
  });
  // No days, or a role outside the scope, is a known answer. The calculation succeeds with an
  // exact zero, unlike the missing values above.
  for (const none of [{ days: 0 }, { status: { ...unknown, role: 'kapsam_disi' as const } }])
    expect(incentive(none)).toMatchObject({
      withholding: { ok: true, withholdingIncentive: { value: D(0) } },
      premium: { eligibility: 'uygun-degil', support: { value: D(0) } },
    });
  // The lower bound decides the amount: half of 120.000 is 60.000. The quarter that is still
  // unverified adds nothing but makes the result partial.
  const doubtful = { ...recorded, lower: D('0.5'), upper: D('0.75'), unverifiedMinutes: D(60) };
  expect(incentive({ coverage: doubtful }).withholding).toMatchObject({
    status: 'kismi',
    coveredWage: { value: D(60_000), status: 'kismi' },
  });
  // Records without approval do not reduce the coverage here, but they lower the status to an
  // estimate and the warning counts them.
  const unapproved = { ...recorded, lower: D(1), upper: D(1), unapproved: 3 };
  expect(incentive({ coverage: unapproved }).withholding).toMatchObject({
    status: 'tahmini',
    warnings: [expect.stringContaining('3 uzaktan çalışma kaydında')],
  });
});

test('the premium support is half of what the general discount leaves of the covered wage’s employer share', () => {
  const reader = new ParameterReader(DEFAULT_LEGAL_PARAMETERS);
  // A missing rate becomes −9, which no real result can match, so a gap in the seeds cannot pass
  // unnoticed.
  const read = (code: string) => reader.decimal(code, '2026-03-01') ?? D(-9);
  const [share, points] = [read(PAYROLL_CODES.sgkEmployerRate), read(PAYROLL_CODES.treasuryGeneral)];
  const half = { lower: D('0.5'), upper: D('0.5'), ...recorded };
  const supportOf = (values: Partial<WageInput>) => incentive({ coverage: half, ...values }).premium;
  // Half of the 120.000 is covered, hence 60.000. The division by two is the share of the
  // employer's premium that is met, and has nothing to do with the coverage.
  const expected = (rate: Decimal) => D(60_000).times(rate).div(2).toDecimalPlaces(2);
  expect(supportOf({}).support).toMatchObject({ value: expected(share.minus(points)), status: 'kesin' });
  // Without the general discount nothing is taken off first, so the support is half of the full
  // employer rate.
  expect(supportOf({ generalDiscountApplies: false }).support.value).toEqual(expected(share));
  // An unanswered condition still yields an amount, marked as an estimate. The refused condition
  // in the next check yields zero instead.
  expect(supportOf({ premiumPaid: null })).toMatchObject({
    eligibility: 'bilgi-eksik',
    support: { status: 'tahmini' },
    validity: expect.stringContaining('31.12.2028'),
  });
  expect(supportOf({ premiumPaid: false })).toMatchObject({
    eligibility: 'uygun-degil',
    support: { value: D(0) },
  });
});
