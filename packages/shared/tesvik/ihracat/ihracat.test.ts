/*
 * Pins the rules of the service, support and profile modules, mostly with tables in which each
 * case changes a few fields of a base record. The day of assessment is passed in as text, so the
 * results do not depend on the clock. The helpers earned(), files() and entered() build the small
 * inputs that the tables vary. Expected reasons and issue codes are compared as whole lists, so an
 * extra, missing or reordered one fails a test.
 */
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { assessProfile, type ProfileInput } from './profile.ts';
import { decideRow, type ServiceInput, serviceDeduction } from './service.ts';
import {
  assessIntl,
  computeTradeSupports,
  type IntlInput,
  type SupportInput,
  sumByCurrency,
} from './supports.ts';

const law = DEFAULT_LEGAL_PARAMETERS;

/**
 * Meets the conditions as it stands, with the whole earning transferred on the last permitted day.
 * A case that changes one field therefore tests that field alone.
 */
const row: ServiceInput = {
  id: 'a',
  label: 'Fatura 7',
  taxYear: 2025,
  serviceKind: 'diger',
  scopeDecision: 'evet',
  foreignCustomer: 'evet',
  benefitPlace: 'yurt_disi',
  invoiceToForeign: 'evet',
  earningMinor: 100_00,
  earningBasis: 'Proje kârı',
  transferredMinor: 100_00,
  transferredOn: '2026-04-30',
  transferDeadline: '2026-04-30',
  kdvState: 'istisna',
};

// The second column is today's date. With 40.00 of 100.00 transferred, the row still waits on the
// deadline day itself and fails one day later. Without a deadline, a transfer in April 2026 cannot
// be judged for tax year 2025, while one in December 2025 is in time anyway.
test.each<[Partial<ServiceInput>, string, string, string[]]>([
  [{}, '2026-09-01', 'uygun', ['tamamı']],
  [{ transferredOn: '2026-05-01' }, '2026-09-01', 'transfer_eksik', ['sonra yapılmış']],
  [{ transferredMinor: 40_00 }, '2026-04-30', 'transfer_bekliyor', ['tamamlanmadı']],
  [{ transferredMinor: 40_00 }, '2026-05-01', 'transfer_eksik', ['yalnız bir kısmı']],
  [{ transferredMinor: null, transferredOn: null }, '2026-05-01', 'transfer_eksik', ['transfer edilmemiş']],
  [{ earningMinor: -1, transferredMinor: null, transferredOn: null }, '2026-05-01', 'uygun', ['zarar']],
  [{ earningMinor: 0, transferredMinor: null, transferredOn: null }, '2026-05-01', 'uygun', ['kalmamış']],
  [{ transferDeadline: null }, '2026-05-01', 'dogrulanmali', ['transfer koşulu']],
  [{ transferDeadline: null, transferredOn: '2025-12-20' }, '2026-01-08', 'uygun', ['tamamı']],
  [
    { foreignCustomer: 'dogrulanmali', earningMinor: null },
    '2026-05-01',
    'dogrulanmali',
    ['Müşterinin', 'Kazanç'],
  ],
  [
    { scopeDecision: 'dogrulanmali', foreignCustomer: 'hayir', benefitPlace: 'yurt_ici' },
    '2026-05-01',
    'kapsam_disi',
    ['doğrulanmadı', 'Müşteri', 'münhasıran'],
  ],
])('a service %o on %s is %s', (changes, today, decision, reasons) => {
  const result = decideRow({ ...row, ...changes }, today);
  expect(result.decision).toBe(decision);
  // Each expected part must match the reason at the same position, which also fixes the order:
  // conditions first, then earnings or transfer.
  expect(result.reasons).toEqual(reasons.map((part) => expect.stringContaining(part)));
});

/**
 * The two fields that serviceDeduction() needs of a row, with the decision given directly so that
 * these cases do not depend on decideRow().
 */
const earned = (earningMinor: number, decision: 'uygun' | 'transfer_eksik' | 'dogrulanmali' = 'uygun') => ({
  earningMinor,
  decision,
});

// In the first case 1,000.05 less 300.00 is 700.05, and 80 % of that is 560.04. The 77.00 that
// failed its transfer is left out without making the result partial, whereas the 5.00 still to be
// verified does make it partial. A company loss of 0.01 caps the deduction at zero.
test.each([
  ['80 % until 2025, a loss taken off', 2025, [earned(1_000_05), earned(-300_00)], null, '560.04', 'tahmini'],
  [
    'all of it since 2026',
    2026,
    [earned(1_000_00), earned(77_00, 'transfer_eksik')],
    null,
    '1000',
    'tahmini',
  ],
  ['at most the company’s earnings', 2025, [earned(1_000_00)], 123_00, '123', 'tahmini'],
  ['nothing of a loss', 2025, [earned(1_000_00)], -1, '0', 'tahmini'],
  [
    'a part while rows are open',
    2025,
    [earned(1_000_00), earned(5_00, 'dogrulanmali')],
    null,
    '800',
    'kismi',
  ],
])('the deduction is %s', (_name, year, rows, corporateEarningsMinor, value, status) => {
  const { deduction } = serviceDeduction({ year, rows, corporateEarningsMinor }, law);
  expect([deduction.value?.toString(), deduction.status]).toEqual([value, status]);
});

const support: SupportInput = {
  id: 'c',
  label: 'Fuar 2026',
  scheme: 'fuar',
  regime: 'hizmet',
  startOn: '2026-01-01',
  endOn: '2027-12-31',
  limitMinor: 1_000_00,
  limitBasis: 'Onay',
  previousSupportId: 'b',
  carryDecision: 'devrediyor',
  carryBasis: null,
};
/**
 * Builds the chain c, b, a, in which each file names the one before it. The overrides for b decide
 * whether the use of a reaches c, because a carry decision stands on the later file.
 */
const files = (ofC: Partial<SupportInput>, ofB: Partial<SupportInput> = {}) => [
  { ...support, ...ofC },
  { ...support, id: 'b', previousSupportId: 'a', startOn: null, endOn: null, ...ofB },
  { ...support, id: 'a', previousSupportId: null, startOn: null, endOn: null },
];
const uses = [
  { supportId: 'a', usedOn: '2024-01-01', amountMinor: 400_00 },
  { supportId: 'b', usedOn: '2025-01-01', amountMinor: 50_00 },
  { supportId: 'c', usedOn: '2026-02-01', amountMinor: 7_00 },
];

// The expected values are the earlier use, what remains, and what remains if doubtful use does not
// count. Of a limit of 1,000.00, c uses 7.00 itself, b used 50.00 and a used 400.00, so the full
// chain leaves 543. When the link from b to a is in doubt, the 400.00 still counts at first, but
// the upper bound adds it back: 943.
test.each<[string, ReturnType<typeof files>, [string, string, string]]>([
  ['counts along the whole chain', files({}), ['450', '543', '543']],
  ['stops at a file that starts afresh', files({}, { carryDecision: 'devretmiyor' }), ['50', '943', '943']],
  ['is none of a file that starts afresh', files({ carryDecision: 'devretmiyor' }), ['0', '993', '993']],
  [
    'counts while in doubt, and says what is left otherwise',
    files({}, { carryDecision: 'dogrulanmali' }),
    ['450', '543', '943'],
  ],
])('earlier use %s', (_name, supports, expected) => {
  const result = computeTradeSupports(supports, uses, '2026-06-01').get('c');
  const { carriedUsed, remaining, remainingUpper } = result ?? {};
  expect([carriedUsed, remaining, remainingUpper].map((figure) => figure?.value?.toString())).toEqual(
    expected,
  );
});

// The file ends nine days after the day of assessment. A missing limit is a state of its own, and
// it must not silence the warning about the end date.
test('a support whose limit nobody has entered runs out all the same', () => {
  const file = { ...support, limitMinor: null, previousSupportId: null, endOn: '2026-06-10' };
  const codes = computeTradeSupports([file], [], '2026-06-01')
    .get(file.id)
    ?.issues.map(({ code }) => code);
  expect(codes).toEqual(['sinir_yok', 'sure_bitiyor']);
});

const project: IntlInput = {
  id: 'p',
  label: 'Deniz',
  program: 'eureka',
  role: 'ortak',
  callRef: null,
  nationalDeadline: '2026-07-01',
  internationalDeadline: null,
  internationalStatus: 'secildi',
  nationalStatus: 'basvuru_yok',
  nationalDecisionRef: null,
  currency: 'EUR',
  eligibleCostMinor: 200_00,
  coFinancingMinor: 50_00,
  rate: null,
  rateOn: null,
};

// The national deadline is 30 days away and no application was made, hence the first code; being
// selected without national acceptance gives the second. Once accepted with a decision reference
// and a rate, 200.00 EUR at 45.5 is 9,100 and no issue remains.
test('selection abroad is no funding at home, and no exchange rate is made up', () => {
  const open = assessIntl(project, '2026-06-01');
  expect(open).toMatchObject({ nationallyFunded: false, eligibleTl: { value: null } });
  expect(open.issues.map(({ code }) => code)).toEqual(['ulusal_yaklasti', 'ulusal_fon_yok']);
  const accepted = {
    ...project,
    nationalStatus: 'kabul',
    nationalDecisionRef: 'K-1',
    rate: '45.5',
    rateOn: '2026-05-01',
  } as const;
  const funded = assessIntl(accepted, '2026-06-01');
  expect([funded.nationallyFunded, funded.eligibleTl.value?.toString(), funded.issues]).toEqual([
    true,
    '9100',
    [],
  ]);
});

// The USD row comes first in the input but last in the result, which shows the sorting. A currency
// without a single known amount keeps its entry, with a total of zero and its unknown count.
test('amounts add up by currency; a missing one is counted, not zero', () => {
  const rows = [
    { currency: 'USD', amountMinor: null },
    { currency: 'EUR', amountMinor: 10_00 },
    { currency: 'EUR', amountMinor: null },
    { currency: 'EUR', amountMinor: 5_00 },
  ];
  expect(sumByCurrency(rows)).toEqual([
    { currency: 'EUR', totalMinor: 15_00, unknown: 1 },
    { currency: 'USD', totalMinor: 0, unknown: 1 },
  ]);
});

/**
 * Fulfils the conditions that need no legal value, so what a case reports comes from the
 * parameters or from the kind.
 */
const profile: ProfileInput = {
  kind: 'nitelikli_hizmet',
  label: 'Merkez',
  eligibility: 'evet',
  certificate: 'var',
  basisKind: 'kanun',
  basisRef: 'md. 1',
  documentRef: 'B-1',
  countryCount: 3,
  foreignRelatedRevenuePercent: '79.5',
  capitalCompany: 'evet',
  relatedNote: null,
};
/**
 * Valid from before the assessment day used below, so the reading for that day finds it.
 */
const entered = (code: string, value: string): ParameterVersion => ({
  code,
  value,
  validFrom: '2026-01-01',
  basis: 'Kanun',
  status: 'ONAYLI',
});

// With no parameters entered, both legal minimums stay open. With them, 3 countries meet a minimum
// of 3, but 79.5 % is 0.795 and falls short of 0.8. The last kind reads no parameters, so the
// empty set does not matter to it.
test.each<[Partial<ProfileInput>, ParameterVersion[], string, string[]]>([
  [{}, [], 'belirsiz', ['parametre_yok', 'parametre_yok']],
  [
    {},
    [entered('NITELIKLI_HIZMET_ASGARI_ULKE', '3'), entered('NITELIKLI_HIZMET_YURTDISI_HASILAT_ORANI', '0.8')],
    'saglanmiyor',
    ['hasilat_az'],
  ],
  [{ kind: 'hit30' }, [], 'saglaniyor', []],
])('a profile %o names its open conditions', (changes, set, precondition, codes) => {
  const result = assessProfile({ ...profile, ...changes }, set, '2026-06-01');
  expect([result.precondition, result.issues.map(({ code }) => code)]).toEqual([precondition, codes]);
});
