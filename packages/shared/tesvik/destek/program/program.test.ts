/*
 * Exercises the programme rules through their exported functions: criteria, credit, card states,
 * deadlines, file gaps and benefit kinds. Most cases sit on a boundary, such as the exact
 * anniversary, the closing day or an amount one minor unit off. Shared fixtures describe a valid
 * starting point, and each case overrides only what it is about. The reference day is fixed, so
 * results don't depend on the clock.
 */
import { expect, test } from 'vitest';
import type { CallStatus, ProgramStatus } from '../catalogue.ts';
import { programCardState } from './card-state.ts';
import { benefitKindOfTerms } from './cards.ts';
import { assessCredit, type CreditInput, principalTimesScoreTrap } from './credit.ts';
import { type CriterionRule, evaluateCriteria } from './criteria.ts';
import type { Facts } from './criterion-evaluators.ts';
import { deadlineStatuses } from './deadlines.ts';
import { lifecycleGaps } from './lifecycle-gaps.ts';

/**
 * Builds a verified rule without an exemption, so a test fails or passes on the criterion itself
 * unless `changed` says otherwise.
 */
const rule = (code: string, paramText: string | null = null, changed: Partial<CriterionRule> = {}) => ({
  id: code,
  code,
  kind: 'isletme' as const,
  label: code,
  paramText,
  exceptionFact: null,
  exceptionText: null,
  sourceRef: 'Yönerge',
  verified: true,
  ...changed,
});
/**
 * The application falls exactly on the third anniversary and the share exactly on 30, while the
 * score is one below 60. Facts left out, such as the KOSGEB record, serve the undeclared cases.
 */
const FACTS: Facts = {
  foundedOn: '2023-05-10',
  appliedOn: '2026-05-10',
  kobiClass: 'kucuk',
  naceCode: '26.20.11',
  naceSection: 'C',
  naceVerified: true,
  partnershipPercent: 30,
  jurorScore: 59,
  equityPositive: false,
};

// The optional fourth value replaces single facts. Moving the application by one day turns the
// three-year limit from met to unmet, and "toString" proves that inherited object members aren't
// taken for evaluators.
test.each<[string, string | null, string, Facts?]>([
  ['isletme_yasi_en_cok', '3', 'saglandi'],
  ['isletme_yasi_en_cok', '3', 'saglanmadi', { appliedOn: '2026-05-11' }],
  ['kobi_sinifi', 'Mikro, Küçük', 'saglandi'],
  ['kobi_sinifi', 'Mikro işletme, Küçük işletme', 'saglandi'],
  ['kobi_sinifi', 'mikro ve küçük', 'saglandi'],
  ['kobi_sinifi', 'Orta büyüklükte işletme ve üzeri', 'saglanmadi'],
  ['kobi_sinifi', 'orta', 'saglanmadi'],
  ['kobi_sinifi', 'büyük hariç', 'dogrulanamadi'],
  ['kobi_sinifi', 'en çok orta', 'saglandi'],
  ['egitim_duzeyi', 'LİSANS VE ÜZERİ', 'saglandi', { trainingLevel: 'yuksek_lisans' }],
  ['egitim_duzeyi', 'Lisans ve üzeri', 'saglanmadi', { trainingLevel: 'on_lisans' }],
  ['egitim_duzeyi', 'önlisans ve lisans', 'saglandi', { trainingLevel: 'on_lisans' }],
  ['nace_kodu', '62, 26.2', 'saglandi'],
  ['nace_kodu', 'J', 'saglanmadi'],
  ['nace_kodu', 'C', 'dogrulanamadi', { naceVerified: false }],
  ['ortaklik_payi', '%30', 'saglandi'],
  ['ortaklik_payi', 'otuz', 'dogrulanamadi'],
  ['juri_puani', '60', 'saglanmadi'],
  ['ozkaynak_pozitif', null, 'saglanmadi'],
  ['kosgeb_kaydi', null, 'dogrulanamadi'],
  ['toString', null, 'dogrulanamadi'],
])('criterion %s with %s is %s', (code, param, status, changed = {}) => {
  const { results } = evaluateCriteria([rule(code, param)], { ...FACTS, ...changed });
  expect(results[0]?.status).toBe(status);
});

test('an answer names what was chosen as the form does', () => {
  // The fact holds the code "kucuk", yet the message has to show its label, and the accepted
  // classes by their labels too.
  const { results } = evaluateCriteria([rule('kobi_sinifi', 'mikro, orta')], FACTS);
  expect(results[0]?.message).toBe(
    'KOBİ sınıfı: Küçük işletme; kabul edilenler: Mikro işletme, Orta büyüklükte işletme.',
  );
});

test('one unmet criterion outweighs what cannot be verified; only the fact true exempts', () => {
  // One fact is truthy but not true, the other is exactly true; only the second may exempt.
  const statusOf = (...rules: CriterionRule[]) =>
    evaluateCriteria(rules, { ...FACTS, muaf: 1, kesinMuaf: true }).status;
  // From the shared facts, a share of 30 meets its minimum and a score of 59 misses 60.
  const [met, unmet] = [rule('ortaklik_payi', '30'), rule('juri_puani', '60')];
  // No rules at all must not look like success.
  expect(statusOf()).toBe('belirsiz');
  expect(statusOf(met)).toBe('on_degerlendirme_olumlu');
  expect(statusOf(met, { ...met, verified: false })).toBe('belirsiz');
  // The unverifiable rule stands first, so this also shows that the order of the rules doesn't
  // hide a failure.
  expect(statusOf({ ...met, verified: false }, unmet)).toBe('olumsuz');
  expect(statusOf({ ...unmet, exceptionFact: 'muaf' })).toBe('olumsuz');
  // The exempted rule would fail on its own, so the positive outcome comes from the exemption
  // alone.
  expect(statusOf({ ...unmet, exceptionFact: 'kesinMuaf' })).toBe('on_degerlendirme_olumlu');
});

// 4.5% of 100,000 is 4,500.00, or 450,000 kuruş. One kuruş more clears the suspicion, and a zero
// score raises none although 0 equals 0.
test.each([
  [450_000, '4,5', true],
  [450_000, '%4,5', true],
  [450_001, '4,5', false],
  [0, '0', false],
])('a support of %s kuruş with %s points on 100.000 is suspicious: %s', (support, points, suspicious) => {
  expect(principalTimesScoreTrap(support, 10_000_000, points) !== null).toBe(suspicious);
});

test('only what the bank allocated is usable, up to what was accepted', () => {
  // Every amount is chosen to break one rule of the limits below while the bank status still
  // allows a usable figure.
  const credit: CreditInput = {
    kosgebBasisMinor: 800_00,
    requestedMinor: 950_00,
    bankAllocatedMinor: 900_00,
    bankStatus: 'tahsis_edildi',
    termMonths: 40,
  };
  const limits = {
    verified: true,
    lowerLimitMinor: 850_00,
    upperLimitMinor: 940_00,
    maxTermMonths: 36,
  };
  // The limits are null here, which shows that the usable amount doesn't depend on them.
  const usable = (changed: Partial<CreditInput>) =>
    assessCredit({ ...credit, ...changed }, null).usable.value?.toString();
  // The smaller of 900 allocated and 800 accepted.
  expect(usable({})).toBe('800');
  expect(usable({ kosgebBasisMinor: null })).toBe('900');
  expect(usable({ bankAllocatedMinor: null })).toBeUndefined();
  expect(usable({ bankStatus: 'reddedildi' })).toBeUndefined();
  // The four are: basis 800 under 850, request 950 over 940, term 40 over 36, and allocation 900
  // over the accepted 800.
  expect(assessCredit(credit, limits).issues).toHaveLength(4);
  // Unverified limits replace the first three with a single notice; the comparison of allocation
  // and basis remains.
  expect(assessCredit(credit, { ...limits, verified: false }).issues).toHaveLength(2);
});

const TODAY = '2026-03-15';

// The dates override the recorded call status: an "acik" call whose closing day was yesterday
// shows as closed, and a "yaklasan" one that opens today shows as open. The closing day itself
// still counts as open.
test.each<[ProgramStatus, CallStatus | null, string | null, string | null, string]>([
  ['kaldirildi', 'acik', null, null, 'Kaldırıldı'],
  ['yururlukte', null, null, null, 'Katalogda · açık çağrı kaydı yok'],
  ['yururlukte', 'acik', null, TODAY, 'Çağrı açık'],
  ['yururlukte', 'acik', null, '2026-03-14', 'Çağrı kapandı'],
  ['yururlukte', 'acik', '2026-03-16', null, 'Çağrı yaklaşıyor'],
  ['yururlukte', 'yaklasan', TODAY, TODAY, 'Çağrı açık'],
  ['yururlukte', 'yaklasan', '2026-03-02', '2026-03-14', 'Çağrı kapandı'],
  ['yururlukte', 'yaklasan', '2026-03-16', null, 'Çağrı yaklaşıyor'],
  ['yururlukte', 'yaklasan', null, '2026-03-31', 'Çağrı yaklaşıyor'],
  ['yururlukte', 'sonuc_bekleniyor', null, null, 'Başvurular kapandı · sonuç bekleniyor'],
])(
  'a programme %s with a call %s from %s to %s shows "%s"',
  (programStatus, callStatus, opensOn, closesOn, label) => {
    // A null status passes null as the call, which stands for a programme without one.
    const call = callStatus && { callStatus, opensOn, closesOn };
    expect(programCardState({ programStatus, call, today: TODAY }).label).toBe(label);
  },
);

test('deadlines stand in the order of their kinds and count whole days', () => {
  // The input runs against the expected order, so the result can't pass without sorting.
  const statuses = deadlineStatuses(
    [
      { kind: 'imzali_belge', dueOn: '2026-03-14', doneOn: null },
      { kind: 'basvuru', dueOn: TODAY, doneOn: null },
      { kind: 'on_kayit', dueOn: '2026-02-01', doneOn: '2026-02-02' },
    ],
    TODAY,
  );
  // Completion one day late has no day count, the deadline of today has 0 and the one of yesterday
  // has -1.
  expect(statuses.map(({ kind, state, daysLeft }) => [kind, state, daysLeft])).toEqual([
    ['on_kayit', 'gec_tamamlandi', null],
    ['basvuru', 'bekliyor', 0],
    ['imzali_belge', 'gecti', -1],
  ]);
  expect(statuses[1]?.message).toBe('Başvuru: son tarih 15.03.2026 (bugün).');
});

test('a contracted file lacks what only a contract brings', () => {
  // The contract has a number but no date, which has to count as incomplete.
  const file = {
    stage: 'yurutme',
    hasProgram: true,
    hasCall: false,
    contractNo: 'S-1',
    contractDate: null,
    frozenRateText: null,
    decisionRateText: null,
    periodCount: 0,
    pendingReports: 2,
    openClaimCount: 0,
  } as const;
  // Missing are the call, the contract date, both rates, the periods and two reports; the reports
  // make one message together.
  expect(lifecycleGaps(file)).toHaveLength(5);
  // At "sozlesme" the missing periods are excused, which leaves four.
  expect(lifecycleGaps({ ...file, stage: 'sozlesme' })).toHaveLength(4);
  // Without a contract only the missing call and the reports remain.
  expect(lifecycleGaps({ ...file, stage: 'basvuru' })).toHaveLength(2);
});

// Mixed terms resolve by precedence, not by position: a grant beside interest support gives
// "hibe", but an investment term beside a grant gives "sermaye_yatirimi". A repayable and a
// non-repayable term together with "performans" name no single kind, and neither does an unknown
// one.
test.each([
  [['geri_odemeli', 'geri_odemesiz', 'performans'], null],
  [['geri_odemeli', 'faiz_kar_payi'], 'geri_odemeli_destek'],
  [['faiz_kar_payi', 'performans'], 'faiz_kar_payi_destegi'],
  [['faiz_kar_payi', 'geri_odemesiz'], 'hibe'],
  [['geri_odemesiz', 'sermaye_yatirimi'], 'sermaye_yatirimi'],
  [['başka'], null],
])('terms of the kinds %j make a programme %s', (kinds, expected) => {
  expect(benefitKindOfTerms(kinds.map((supportKind) => ({ supportKind })))).toBe(expected);
});
