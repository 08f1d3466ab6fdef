/*
 * Checks how the records of an investment certificate become stages, risks and next steps, and how
 * the summaries of machines, employment, supports, activity code and assessment behave at their
 * edges. Small builders fill whole records with neutral defaults, so a test names just the fields
 * its case turns on. The judging day is passed in as an argument, which keeps the results the same
 * whenever the tests run. Many expectations compare whole lists, so an additional risk, stage or
 * warning fails them as surely as one that is absent.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { incentiveDatasets } from '../../veri/datasets.ts';
import { resolveIncentiveParameters } from '../parameters.ts';
import { type AssessmentInput, previewAssessment } from './assessment.ts';
import { summarizeEmployment } from './employment.ts';
import { evidenceOf, type LifecycleEvent } from './events.ts';
import { applicationOf, evaluateLifecycle, type LifecycleInput } from './lifecycle.ts';
import { type Machine, summarizeMachines } from './machines.ts';
import { evaluateNaceGate, type NaceGateInput } from './nace-gate.ts';
import { checkCombinations, evaluateSupport, type SupportInput, totalSupportWorkflows } from './supports.ts';

/**
 * Dates near a limit are chosen against this day: an end date of 2026-05-31 is one day past, and
 * one on this day itself has not yet passed.
 */
const TODAY = '2026-06-01';

/**
 * Passing an approval fills reference, date and confirmation together; leaving it out makes an
 * event that was recorded but not approved. The id is built from kind and date, so two events of
 * one kind on the same day share it.
 */
const event = (
  kind: LifecycleEvent['kind'],
  approval?: string,
  eventDate = '2026-03-02',
): LifecycleEvent => ({
  id: kind + eventDate,
  kind,
  eventDate,
  officialRef: approval ?? null,
  officialDate: approval ? eventDate : null,
  officialConfirmed: approval !== undefined,
  itemCode: null,
  amount: null,
  counterparty: null,
});

/**
 * By default a domestic machine priced in lira, invoiced and paid before TODAY, so it leaves
 * nothing open. The changes are spread last, so a null given there removes a default instead of
 * being ignored.
 */
const machine = (description: string, changes: Partial<Machine> = {}): Machine => ({
  id: description,
  origin: 'yerli',
  description,
  amount: D(100),
  currency: 'TRY',
  amountTry: null,
  invoiceNo: '1',
  invoiceDate: '2026-05-01',
  paymentDate: '2026-05-02',
  paid: null,
  paidIn: null,
  ...changes,
});

/**
 * Partial reaches one level deep, so the certificate is taken out and added back as a partial of
 * its own; otherwise every test that sets one date would have to write the whole certificate.
 */
type Changes = Partial<Omit<LifecycleInput, 'certificate'>> & {
  certificate?: Partial<LifecycleInput['certificate']>;
};

/**
 * The certificate is merged apart from the rest: spread with the other changes, a partial one
 * would replace the defaults and lose status and regime. Unchanged, this is an active certificate
 * without dates or records.
 */
const lifecycle = ({ certificate, ...changes }: Changes) =>
  evaluateLifecycle({
    asOf: TODAY,
    certificate: {
      id: 'c',
      certificateNo: 'B1',
      regime: '9903',
      status: 'aktif',
      applicationDate: null,
      issueDate: null,
      revisionDate: null,
      completionVisaDate: null,
      endDate: null,
      ...certificate,
    },
    assessmentApplication: null,
    events: [],
    machines: [],
    employment: [],
    realization: null,
    hasSpendings: false,
    preApplicationSpendingCount: 0,
    ...changes,
  });
/**
 * Gives the statuses in stage order, so the expected lists below are read by position: the second
 * is the issue of the certificate, the third the revision and the last the handover or
 * cancellation.
 */
const statuses = (changes: Changes) => lifecycle(changes).stages.map(({ status }) => status);

test('a revision that the certificate’s amount hasn’t followed is pointed out', () => {
  // The certificate holds its amount in hundredths, hence the factor of 100, while the event holds
  // lira. Against a revision of 50, both 40 and 60 differ and raise the risk. The event carries an
  // approval so that a missing one adds no second code.
  const codes = (lira: number) =>
    lifecycle({
      certificate: { investmentMinor: lira * 100 },
      events: [{ ...event('revizyon', '7'), amount: D(50) }],
    }).risks.map(({ code }) => code);
  expect([codes(40), codes(50), codes(60)]).toEqual([['revizyon_tutari'], [], ['revizyon_tutari']]);
});

test('a stage that needs the ministry is done by approvals only', () => {
  // Without records, a revision and a handover don't apply, as a certificate may never have
  // either. Every other stage waits, so seven of the nine are open.
  expect(statuses({})).toEqual([
    'bekliyor',
    'bekliyor',
    'uygulanmaz',
    'bekliyor',
    'bekliyor',
    'bekliyor',
    'bekliyor',
    'bekliyor',
    'uygulanmaz',
  ]);
  // Dates and rows are recorded, but no event. The lathe without a payment date keeps the invoice
  // and payment stage running, while 10 employed of 10 committed completes employment.
  const recorded = {
    certificate: { applicationDate: '2026-01-05', issueDate: '2026-02-10', revisionDate: '2026-04-01' },
    machines: [machine('Freze'), machine('Torna', { paymentDate: null })],
    employment: [{ id: 'a', asOfDate: '2026-05-31', committed: 10, actual: 10 }],
    hasSpendings: true,
  };
  // The application is done by its date alone. Issue, revision and machine list reach no further
  // than waiting for approval, however complete their records are.
  expect(statuses(recorded)).toEqual([
    'tamam',
    'onay_bekliyor',
    'onay_bekliyor',
    'onay_bekliyor',
    'suruyor',
    'suruyor',
    'tamam',
    'bekliyor',
    'uygulanmaz',
  ]);
  // Both kinds appear once with and once without approval, which shows where the two stages treat
  // a mixed set differently.
  const approved = lifecycle({
    ...recorded,
    events: [
      event('belge_verildi', '512'),
      event('belge_verildi'),
      event('revizyon', '9'),
      event('revizyon'),
    ],
  });
  // One approval issues the certificate; each revision needs its own.
  expect(approved.stages.slice(1, 3).map(({ status }) => status)).toEqual(['tamam', 'onay_bekliyor']);
  // Done are application, issue and employment. Of nine stages the handover doesn't apply, which
  // leaves 8, and 8 − 3 = 5 stay open; those are the five next actions checked below.
  expect(approved).toMatchObject({ doneCount: 3, applicableCount: 8, current: 'revizyon' });
  expect(approved.nextActions.map(({ label }) => label)).toHaveLength(5);
});

test('a cancelled certificate has nothing ahead but its cancellation', () => {
  // An active certificate with this end date would be reported as expired, so the empty risk list
  // shows that cancellation silences the term. One action remains because the cancellation itself
  // is not recorded as an event.
  const { current, nextActions, risks } = lifecycle({
    certificate: { status: 'iptal', endDate: '2020-01-01' },
  });
  expect([current, nextActions.length, risks]).toEqual(['devir_iptal', 1, []]);
});

test('a certificate that was handed over asks for nothing more than the approval of that', () => {
  // A shortfall of two, spendings before the application and a long unpaid machine would each
  // raise a risk on a running certificate. After the handover they must stay silent.
  const employment = [{ id: 'a', asOfDate: TODAY, committed: 10, actual: 8 }];
  const handedOver = (approval?: string) => {
    const { current, nextActions, risks } = lifecycle({
      transferredOn: '2026-05-01',
      events: [event('devir', approval)],
      employment,
      preApplicationSpendingCount: 2,
      machines: [machine('Pres', { invoiceDate: '2025-12-31', paymentDate: null })],
    });
    return [current, nextActions.length, risks.map(({ code }) => code)];
  };
  // Without approval the handover is both the one open step and the one risk. With it nothing is
  // open, yet the current stage still names the handover.
  expect(handedOver()).toEqual(['devir_iptal', 1, ['onaysiz_olay']]);
  expect(handedOver('D-1')).toEqual(['devir_iptal', 0, []]);
  // A handover dated after TODAY hasn't ended anything yet, so the shortfall in employment is
  // still reported.
  expect(lifecycle({ transferredOn: '2027-01-01', employment }).risks).toHaveLength(1);
});

// A row must set off exactly one risk, since the whole list is compared. An end date on TODAY
// counts as zero days left and so as near, not expired. In the last row 5 + 4 = 9 is owed and the
// recall names 5, so a remainder is reported.
test.each<[string, Changes, string, string]>([
  ['a term that ran out', { certificate: { endDate: '2026-05-31' } }, 'sure_doldu', 'risk'],
  ['a term that runs out', { certificate: { endDate: TODAY } }, 'sure_yaklasiyor', 'dikkat'],
  [
    'a gap in employment',
    { employment: [{ id: 'a', asOfDate: TODAY, committed: 10, actual: 8 }] },
    'istihdam_acigi',
    'risk',
  ],
  ['early spendings', { preApplicationSpendingCount: 2 }, 'basvuru_oncesi_harcama', 'dikkat'],
  [
    'machines that nobody paid',
    { machines: [machine('Pres', { invoiceDate: '2025-12-31', paymentDate: null })] },
    'odenmemis_makine',
    'dikkat',
  ],
  ['an event without approval', { events: [event('revizyon')] }, 'onaysiz_olay', 'dikkat'],
  [
    'a part of what a cancellation asks back',
    { claim: { contribution: D(5), vat: D(4) }, events: [{ ...event('geri_alma', '8'), amount: D(5) }] },
    'iptal_kalan',
    'risk',
  ],
])('the risks tell of %s', (_, changes, code, level) => {
  // The overall level is expected to equal that of the single risk: one warning gives 'dikkat',
  // one risk gives 'risk'.
  const { risks, ...view } = lifecycle(changes);
  expect([risks.map((risk) => [risk.code, risk.level]), view.level]).toEqual([[[code, level]], level]);
});

test('the visa ends the risk of the term', () => {
  const certificate = { endDate: '2026-05-31' };
  // The event is dated 2026-03-02, before TODAY, and carries an approval so that the list can be
  // empty.
  expect(lifecycle({ certificate, events: [event('tamamlama_vizesi', '7')] }).risks).toEqual([]);
  // The date on the certificate is enough without any event, although the visa's stage would still
  // wait for approval.
  expect(lifecycle({ certificate: { ...certificate, completionVisaDate: '2026-04-01' } }).risks).toEqual([]);
  // A visa dated in the future is a plan, so the expired term is still reported.
  expect(
    lifecycle({ certificate: { ...certificate, completionVisaDate: '2099-04-01' } }).risks,
  ).toMatchObject([{ code: 'sure_doldu' }]);
});

test('the last application event goes before the certificate’s date, and that before the assessment’s', () => {
  const assessmentApplication = { date: '2025-12-01', ref: 'E-1' };
  const certificate = { applicationDate: '2026-01-05' };
  // The events stand in order of time, and the later of the two is taken. It wins over the
  // certificate's 5 January because of its source, not because of its day.
  const events = [event('basvuru', undefined, '2026-01-01'), event('basvuru', undefined, '2026-01-02')];
  const dateOf = (input: Parameters<typeof applicationOf>[0]) => applicationOf(input).date;
  expect(dateOf({ events, certificate, assessmentApplication })).toBe('2026-01-02');
  expect(dateOf({ events: [], certificate, assessmentApplication })).toBe('2026-01-05');
  expect(dateOf({ events: [], certificate: { applicationDate: null }, assessmentApplication })).toBe(
    '2025-12-01',
  );
});

test('the evidence names the approval', () => {
  // Both dates come out as day.month.year; the first is the event's own, the one in brackets that
  // of the approval.
  expect(evidenceOf(event('revizyon', '9/1'))).toBe(
    'Belge revizyonu · 02.03.2026 · resmî onay 9/1 (02.03.2026)',
  );
  // An approval without a date is still named, with a word in place of the date.
  expect(evidenceOf({ ...event('revizyon', '9/1'), officialDate: null })).toContain(
    'resmî onay 9/1 (tarihsiz)',
  );
});

test('machines without a lira value make the total partial, and their open points are listed', () => {
  // The literal types must survive here, since plain strings would not fit the currency and origin
  // of a machine.
  const foreign = { currency: 'EUR', origin: 'ithal' } as const;
  const total = (...machines: Machine[]) => summarizeMachines(machines, TODAY, null).total;
  // The two euro machines have no lira value, so only the 100 lira count, and the note says how
  // many were left out.
  expect(total(machine('A'), machine('B', foreign), machine('C', foreign))).toMatchObject({
    value: D(100),
    status: 'kismi',
    note: '2 kalemin TL karşılığı girilmediği için toplam eksiktir.',
  });
  // With no known value at all the total is null, not zero, which would read as a real sum.
  expect(total(machine('B', foreign)).value).toBeNull();
  // Once a lira value is entered it counts in place of the 100 euro price.
  expect(total(machine('B', { ...foreign, amountTry: D(4_000) })).value).toEqual(D(4_000));
  // From 2026-03-03 to TODAY is 90 days and from 2026-03-02 it is 91, so the pair sits on both
  // sides of the limit for late payment.
  const unpaid = (invoiceDate: string) => ({ invoiceDate, paymentDate: null });
  const summary = summarizeMachines(
    [
      machine('90 gün', unpaid('2026-03-03')),
      machine('91 gün', unpaid('2026-03-02')),
      machine('Faturasız', { invoiceNo: null }),
      machine('Taksitli', { paid: D(40) }),
      machine('Vadeli', { paymentDate: '2099-01-01' }),
    ],
    TODAY,
    '2026-03-03',
  );
  // The application date is 2026-03-03: an invoice of that same day isn't early, one of the day
  // before is. A part payment of 40 out of 100 and a payment date still to come both count as
  // unpaid, so just the machine without an invoice is paid.
  expect(summary).toMatchObject({
    overduePayment: ['91 gün'],
    beforeApplication: ['91 gün'],
    withoutInvoice: ['Faturasız'],
    withoutPayment: expect.arrayContaining(['Taksitli', 'Vadeli']),
    paidCount: 1,
  });
});

// The machine costs 100 dollars, worth 4,000 lira unless a row says otherwise. A payment of 1,000
// without a currency must be read as lira, because as dollars it would more than cover the price.
// The last row needs its currency stated: 27 covers a value of 27 lira but not 100 dollars.
test.each([
  ['a quarter, in lira', { paid: D(1_000) }, 0],
  ['all of it, in lira', { paid: D(4_000) }, 1],
  ['a part, in its own currency', { paid: D(60) }, 0],
  ['more than its price, in its own currency', { paid: D(101), paidIn: 'doviz' }, 1],
  ['all of it, in lira of more worth', { amountTry: D(27), paid: D(27), paidIn: 'tl' }, 1],
] as const)('a machine in a foreign currency of which somebody paid %s', (_, paid, paidCount) => {
  const foreign = machine('A', { currency: 'USD', amountTry: D(4_000), ...paid });
  expect(summarizeMachines([foreign], TODAY, null).paidCount).toBe(paidCount);
});

test('of two checks on one day the later record counts, and a coming day’s not yet', () => {
  const check = (id: string, actual: number | null) => ({ id, asOfDate: TODAY, committed: 10, actual });
  // The order of the list doesn't decide: 'b' stands first and still counts over 'a', so 12 of 10
  // gives no gap.
  expect(summarizeEmployment([check('b', 12), check('a', 8)], TODAY)).toMatchObject({ met: true, gap: 0 });
  // A later check without a head count leaves the result unknown; it doesn't fall back to the 12
  // of the earlier one.
  expect(summarizeEmployment([check('a', 12), check('b', null)], TODAY)).toMatchObject({
    met: null,
    gap: null,
  });
  // The check of 2099 is left out, so 8 of 10 stands, with a gap of 2.
  const coming = { ...check('c', null), asOfDate: '2099-06-30' };
  expect(summarizeEmployment([check('a', 8), coming], TODAY)).toMatchObject({ met: false, gap: 2 });
});

/**
 * Every amount starts as null, meaning not entered, which the evaluation has to keep apart from
 * zero.
 */
const support = (
  supportType: SupportInput['supportType'],
  changes: Partial<SupportInput> = {},
): SupportInput => ({
  id: supportType,
  supportType,
  basisNote: null,
  periodStart: null,
  periodEnd: null,
  limit: null,
  eligibleBase: null,
  combineNote: null,
  estimated: null,
  approved: null,
  approvalRef: null,
  approvalDate: null,
  earned: null,
  used: null,
  collected: null,
  ...changes,
});

test('an approved amount counts with its approval; a column with gaps is partial', () => {
  // The same 70 is given twice, once without reference and date and once with them; only the
  // second shows up as approved.
  const approved = { approved: D(70), estimated: D(80) };
  const open = evaluateSupport(support('faiz_destegi', approved), TODAY);
  const done = evaluateSupport(
    support('vergi_indirimi', {
      ...approved,
      approvalRef: '3',
      approvalDate: TODAY,
      earned: D(9),
      used: D(11),
    }),
    TODAY,
  );
  expect([open.approved.value, done.approved.value]).toEqual([null, D(70)]);
  expect(done.warnings).toEqual(['Kullanılan tutar hak edileni aşıyor (11,00 ₺ > 9,00 ₺).']);
  // The term ended in 2025. With 8 of 9 collected there is a warning, with all 9 collected there
  // is none.
  const over = { periodEnd: '2025-12-31', earned: D(9) };
  const overdue = [D(8), D(9)].map((collected) => support('faiz_destegi', { ...over, collected }));
  expect(overdue.map((each) => evaluateSupport(each, TODAY).warnings)).toEqual([
    ['Desteğin süresi doldu.'],
    [],
  ]);
  // One earned amount breaks two limits, the upper limit of 7 and the approved 5, and each gets
  // its own warning, in this order.
  const exceeding = support('makine_destegi', { approved: D(5), limit: D(7), earned: D(9) });
  expect(evaluateSupport(exceeding, TODAY).warnings).toEqual([
    'Tutar desteğin üst sınırını aşıyor (9,00 ₺ > 7,00 ₺).',
    'Hak edilen tutar onaylananı aşıyor (9,00 ₺ > 5,00 ₺).',
  ]);
  const inLedger = support('vergi_indirimi', { earned: D(9), used: D(9), ledgerUse: D(8) });
  expect(evaluateSupport(inLedger, TODAY).warnings).toEqual([
    'Kullanılan tutar (9,00 ₺) Katkı Kullanım Defterindekinden (8,00 ₺) farklı; doğru olmayanı düzeltin.',
  ]);
  // Estimates add up to 80 + 80 = 160. Only one support has a valid approval, so that column shows
  // 70 as partial, and the column without any collected amount is null.
  expect(totalSupportWorkflows([open, done])).toMatchObject({
    estimated: { value: D(160), status: 'tahmini' },
    approved: {
      value: D(70),
      status: 'kismi',
      note: '1 destekte onaylanan girilmediği için toplam eksiktir.',
    },
    collected: { value: null },
  });
});

test('supports that count the same spendings are named in pairs', () => {
  // Only spendings tagged for both supports are shared: 30 + 12 = 42. An entry without a count
  // stands for one, so the number is 1 + 3 = 4. The 500 belongs to VAT alone and stays out.
  const spendings = [
    { tags: ['vergi', 'kdv'] as const, amount: D(30) },
    { tags: ['vergi', 'kdv'] as const, amount: D(12), count: 3 },
    { tags: ['kdv'] as const, amount: D(500) },
  ];
  const check = (
    noteA: string | null,
    noteB: string | null,
    rules?: Parameters<typeof checkCombinations>[2],
  ) =>
    checkCombinations(
      [
        support('vergi_indirimi', { combineNote: noteA }),
        support('sgk_isveren'),
        support('kdv_istisnasi', { combineNote: noteB }),
      ],
      spendings,
      rules,
    );
  // A note of blanks counts as no note, so the pair still has to be verified. The third support
  // shares no spending and forms no pair.
  const [found, ...others] = check('Karar md. 20', ' ');
  expect(others).toEqual([]);
  expect(found).toMatchObject({ verdict: 'dogrulanmali', sharedAmount: D(42), sharedCount: 4 });
  expect(check('a', 'b')[0]?.verdict).toBe('kullanici_notu');
  // The rule names the pair in the opposite order to the list and must still match; it also goes
  // before the notes of both supports.
  const rule = { a: 'kdv_istisnasi', b: 'vergi_indirimi', verdict: 'evet', basis: 'md. 1' } as const;
  expect(check('a', 'b', [rule])[0]?.message).toContain('aynı harcamada birlikte kullanılabilir (md. 1).');
});

// Each row changes an input that passes and lists how the missing points begin, in the order in
// which the gate reports them. A code of one blank is treated as not entered.
test.each<[Partial<NaceGateInput>, string[]]>([
  [{}, []],
  [{ naceCode: '25', verified: false }, ['25 kodu teknoloji', 'kodun faaliyet']],
  [{ classification: 'nace_rev2' }, ['kod NACE Rev.2 (eski sürüm)']],
  [
    { naceCode: ' ', classification: 'us97', verified: false },
    ['faaliyet kodu girilmediği', 'kod US-97', 'kodun faaliyet'],
  ],
  [{ naceCode: 'metal' }, ['"metal" tanınan']],
])('the gate of an activity code %o lacks %o', (changes, expected) => {
  const input: NaceGateInput = {
    naceCode: '25.99',
    classification: 'nace_rev2_1',
    verified: true,
    ...changes,
  };
  const { missing, autoEligibilityAllowed } = evaluateNaceGate(input, incentiveDatasets());
  // Automatic eligibility is allowed exactly when nothing is missing.
  expect(autoEligibilityAllowed).toBe(!expected.length);
  expect(missing).toHaveLength(expected.length);
  for (const [index, start] of expected.entries())
    expect(missing[index]).toContain(`NACE doğrulanmalı: ${start}`);
});

test('while the code isn’t certain no programme is called eligible', () => {
  // The activity code is unverified in the base plan, so the first expectation needs no change and
  // the later ones switch that on.
  const plan: AssessmentInput = {
    province: 'Konya',
    district: null,
    manualRegion: null,
    industrialZone: false,
    ek5District: false,
    earthquakeZone: false,
    investmentKind: 'komple_yeni',
    investment: D(50_000_000),
    naceCode: '26.11',
    classification: 'nace_rev2_1',
    verified: false,
    priorityClause: null,
    declaredTechnology: 'diger',
    priorityTopicDeclared: false,
    localTopicDeclared: false,
    usedAssets: false,
    electricity: false,
    financeInsurance: false,
    buildOperateModel: false,
    preApplicationSpending: false,
    targetProgram: 'teknoloji',
  };
  const preview = (changes: Partial<AssessmentInput>) =>
    previewAssessment({ ...plan, ...changes }, resolveIncentiveParameters([], TODAY));
  // The engine's own answer remains visible as eligible, while the outcome shown is held at
  // uncertain.
  expect(preview({})).toMatchObject({
    level: 'dikkat',
    region: { value: D(2) },
    programs: [{ outcome: 'belirsiz', engineOutcome: 'uygun' }],
  });
  expect(preview({ verified: true })).toMatchObject({ level: 'iyi', programs: [{ outcome: 'uygun' }] });
  // Even with a verified code, a missing investment leaves the minimum check and the contribution
  // unknown instead of counting as zero.
  expect(preview({ verified: true, investment: null })).toMatchObject({
    minimumInvestment: { met: null, entered: { value: null } },
    programs: [{ outcome: 'belirsiz', contribution: { value: null } }],
  });
});
