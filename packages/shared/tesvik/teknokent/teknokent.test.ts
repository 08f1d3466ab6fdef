/*
 * Checks the project rules of the zone from the first event to the tax saved: events, periods,
 * ratios, sharing keys, scope, exempt income, tax effect, reports to the zone and income billed
 * ahead. Most tests are tables whose rows change a few fields of a valid base record, so that a
 * row shows just the facts that decide its outcome. Expected messages are matched by a fragment,
 * which leaves the rest of the wording free. The tests share constants but change none of them, so
 * they don't depend on their order.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { billedAhead } from './billed-ahead.ts';
import { computeExemption, type ExemptionCost, TGB_EXEMPTION_RATE } from './exemption.ts';
import { type QualifiedExpense, qualifiedRatio, splitByKey, validateKey } from './keys.ts';
import { applyTgbEvent, type NewTgbEvent } from './lifecycle.ts';
import type { TgbStage } from './records.ts';
import { checkScope, type ScopeInput } from './scope.ts';
import { tgbTaxEffect } from './tax-effect.ts';
import { periodRelation, type TgbDates, tgbWindow } from './window.ts';
import { applyReportEvent, draftToCsv, dueStateOf, reportDueDate } from './zone-report.ts';

/**
 * All events fall on 10 March 2025 unless a row says otherwise, so the date checks in the table
 * are relative to that day.
 */
const event = (kind: NewTgbEvent['kind'], values: Partial<NewTgbEvent> = {}): NewTgbEvent => ({
  kind,
  eventDate: '2025-03-10',
  ref: null,
  refereeResult: null,
  newEndDate: null,
  note: null,
  ...values,
});
const judged = (eventDate: string, refereeResult: NewTgbEvent['refereeResult']) =>
  event('hakem_sonucu', { eventDate, refereeResult });
/**
 * Dated before the approval of 1 March but listed after it in one row below: the latest result
 * counts by its date, not by its place in the history.
 */
const refused = judged('2025-02-01', 'olumsuz');
const approved = judged('2025-02-01', 'olumlu');

// A text in the last column means the event is refused with a message containing it; a list means
// it is accepted with exactly these warnings, so an empty list demands none.
test.each<[string, TgbStage, NewTgbEvent[], NewTgbEvent, string | string[]]>([
  ['an application', 'taslak', [], event('basvuru'), []],
  [
    'a day before the last event',
    'basvuruldu',
    [event('basvuru')],
    judged('2025-03-09', 'olumlu'),
    'son kayıtlı olayın tarihinden (10.03.2025) önce olamaz',
  ],
  ['the day of the last event', 'basvuruldu', [event('basvuru')], judged('2025-03-10', 'olumlu'), []],
  ['no result', 'basvuruldu', [], event('hakem_sonucu'), 'sonuç seçilmelidir'],
  [
    'no approval number',
    'degerlendirildi',
    [approved],
    event('kabul', { ref: ' ' }),
    'onay numarası girilmelidir',
  ],
  [
    'a refusal that a later result took back',
    'degerlendirildi',
    [judged('2025-03-01', 'olumlu'), refused],
    event('kabul', { ref: 'K-1' }),
    [],
  ],
  [
    'a later refusal',
    'degerlendirildi',
    [approved, judged('2025-03-01', 'duzeltme_istendi')],
    event('kabul', { ref: 'K-1' }),
    'Son hakem sonucu "düzeltme istendi"',
  ],
  [
    'no referee',
    'basvuruldu',
    [],
    event('kabul', { ref: 'K-1' }),
    ['Hakem / değerlendirme sonucu kaydedilmemiş; kabul belgesiyle birlikte sonucu da kaydetmeniz önerilir.'],
  ],
  [
    'an extension to the same day',
    'kabul_edildi',
    [],
    event('uzatma', { newEndDate: '2026-01-31' }),
    'mevcut bitiş tarihinden (2026-01-31) sonra',
  ],
  [
    'an extension without a number',
    'kabul_edildi',
    [],
    event('uzatma', { newEndDate: '2026-02-01' }),
    ['Uzatma için onay ya da karar numarası girilmedi.'],
  ],
  ['an exit after the close', 'tamamlandi', [], event('cikis'), []],
  [
    'a second close',
    'tamamlandi',
    [],
    event('kapanis'),
    '"Projenin kapanışı" olayı "Tamamlandı" aşamasındaki',
  ],
  ['anything after the exit', 'cikti', [], event('iptal', { note: 'x' }), 'yeni olay eklenemez'],
  ['a cancellation without a reason', 'taslak', [], event('iptal'), 'gerekçe yazılmalıdır'],
])('event: %s', (_name, stage, history, next, expected) => {
  // The last argument is the project's current end, which an extension must pass: 31 January 2026
  // is refused and 1 February accepted.
  const outcome = applyTgbEvent(stage, history, next, '2026-01-31');
  if (typeof expected === 'string')
    expect(outcome).toMatchObject({ message: expect.stringContaining(expected) });
  else expect(outcome).toMatchObject({ ok: true, warnings: expected });
});

/**
 * With all dates empty, a row below names only the dates that decide its case.
 */
const NO_DATES: TgbDates = {
  startDate: null,
  acceptanceDate: null,
  plannedEndDate: null,
  extendedEndDate: null,
  closeDate: null,
  exitDate: null,
  cancelDate: null,
};

// A start on 10 March without an end stays unknown, but a start on 11 March already proves that
// the day lies before the project. The last day still counts as inside, the earliest of several
// ends wins, and an extension replaces the planned end instead of competing with it.
test.each<[Partial<TgbDates>, string]>([
  [{ startDate: '2025-03-10' }, 'bilinmiyor'],
  [{ startDate: '2025-03-11' }, 'proje_oncesi'],
  [{ acceptanceDate: '2025-03-01', plannedEndDate: '2025-03-10' }, 'proje_icinde'],
  [{ startDate: '2025-01-01', plannedEndDate: '2025-12-31', cancelDate: '2025-03-09' }, 'proje_sonrasi'],
  [{ startDate: '2025-01-01', plannedEndDate: '2025-02-01', extendedEndDate: '2025-05-01' }, 'proje_icinde'],
  [{ exitDate: '2025-03-09' }, 'cikis_sonrasi'],
])('10 March 2025 in a project with %o: %s', (dates, relation) => {
  // The exit is tested before the start, which is why the row with nothing but an exit date still
  // gets a definite answer.
  expect(periodRelation('2025-03-10', tgbWindow({ ...NO_DATES, ...dates }))).toBe(relation);
});

/**
 * A ratio comes either as text or from two amounts; this helper and the next fill one way and
 * leave the other null.
 */
const written = (ratioText: string): QualifiedExpense => ({
  ratioText,
  qualifiedExpenseMinor: null,
  totalExpenseMinor: null,
});
const spent = (qualifiedExpenseMinor: number, totalExpenseMinor: number): QualifiedExpense => ({
  ratioText: null,
  qualifiedExpenseMinor,
  totalExpenseMinor,
});

// Text needs a decimal point and at most six decimals, and may reach 1 but not pass it. A ratio
// from amounts is rounded to six decimals, so 2 of 3 becomes 0.666667; a total of zero is refused
// before it could divide.
test.each<[QualifiedExpense, string]>([
  [written('1'), '1'],
  [written('0,5'), '0 ile 1 arasında bir ondalık'],
  [written('0.1234567'), '0 ile 1 arasında bir ondalık'],
  [written('1.000001'), "1'i aşamaz"],
  [written(' '), 'girilmelidir'],
  [spent(2, 3), '0.666667'],
  [spent(0, 0), 'sıfırdan büyük'],
  [spent(4, 3), 'sıfır ile toplam harcama arasında'],
])('the qualified ratio of %o is %s', (expenses, expected) => {
  // One column serves both outcomes: the ratio if there is one, otherwise the message.
  const { ratio, message } = qualifiedRatio(expenses);
  expect(ratio?.toString() ?? message).toContain(expected);
});

const key = (keyNumerator: string, keyDenominator: string, keyRationale = 'Kullanılan alana göre') => ({
  keyNumerator,
  keyDenominator,
  keyRationale,
});

// The two parts must add up to the amount. Half of 101 is 50.5, so the exempt part rounds to 51
// and 50 remains; −101 mirrors this with −51 and −50, rounding halves away from zero.
test('a key divides an amount without losing a kuruş', () => {
  const parts = (amount: number, numerator: string, denominator: string) => {
    // A refused key gives null, which is passed on as it is, so that the key 3/2, more than the
    // whole, can be told from a split of zero.
    const split = splitByKey(amount, key(numerator, denominator));
    return split && [split.exemptMinor, split.taxableMinor];
  };
  expect(parts(101, '1', '2')).toEqual([51, 50]);
  expect(parts(-101, '1', '2')).toEqual([-51, -50]);
  expect(parts(100, '1', '3')).toEqual([33, 67]);
  // A numerator of zero is a valid key that leaves the whole amount taxable.
  expect(parts(100, '0', '3')).toEqual([0, 100]);
  expect(parts(100, '3', '2')).toBeNull();
});

// Blanks don't count as a rationale, however many there are. Exponents and decimal commas are
// refused rather than interpreted, so 1e2 never becomes 100.
test.each([
  [null, 'girilmemiş'],
  [key('1', '2', '           '), 'gerekçesi zorunludur'],
  [key('1e2', '200'), 'pozitif sayı'],
  [key('1,5', '2'), 'pozitif sayı'],
  [key('1', '0'), 'paydası sıfırdan büyük'],
])('key %o is refused', (given, message) => {
  expect(validateKey(given)).toMatchObject({ ok: false, message: expect.stringContaining(message) });
});

/**
 * A revenue that passes on all counts, as the first row of the table proves. Rows replace whole
 * top-level fields, so a change within the project must spread the project again.
 */
const IN_SCOPE: ScopeInput = {
  revenueDate: '2025-03-10',
  returnDueOn: '2026-04-30',
  revenueKind: 'urun_satisi',
  incomeClass: 'faaliyet',
  place: 'bolgede',
  nature: 'yazilim',
  approvedScope: 'icinde',
  basisRef: 'Kabul belgesi md. 2',
  relatedPartyPurchase: 'hayir',
  purchasedIp: 'hayir',
  rightsTransfer: 'hayir',
  verificationRef: null,
  project: {
    stage: 'kabul_edildi',
    acceptanceRef: 'K-1',
    acceptanceDate: '2025-01-02',
    window: { from: '2025-01-02', to: '2025-12-31', exitDate: null },
  },
  activity: { id: 'a', name: 'Motor', validFrom: null, validTo: null },
  ip: null,
};
/**
 * A registered right with a usable ratio; the ratio is required here, and the spread at the end
 * fills all three of its fields.
 */
const RIGHT: NonNullable<ScopeInput['ip']> = {
  id: 'i',
  title: 'Sürücü',
  type: 'patent',
  status: 'tescilli',
  applicationDate: '2024-01-01',
  registrationDate: '2024-06-01',
  registrationNo: '2024/7',
  notificationDate: '2024-07-01',
  notificationRef: null,
  periodFrom: null,
  periodTo: null,
  ratioRequired: true,
  ...written('0.6'),
};
/**
 * Only applied for, so without registration data; here the application date decides.
 */
const APPLIED = { ...RIGHT, status: 'basvuruldu', registrationDate: null, registrationNo: null } as const;
/**
 * The project ended on 31 January 2025, before the sale of 10 March, but has no exit date, so the
 * sale is open to question and not excluded outright.
 */
const finished = { ...IN_SCOPE.project, window: { from: '2024-01-01', to: '2025-01-31', exitDate: null } };

// A fact that excludes the revenue outweighs an open question, as the first row with two changes
// shows. A written verification settles a sale after the project's end, but does not help a
// cancelled project. The last day of a period of validity still counts: protection until 10 March
// covers the sale of that day, protection until 9 March does not.
test.each<[Partial<ScopeInput>, string, string | null]>([
  [{}, 'kapsamda', null],
  [{ place: 'bolge_disi', nature: 'belirsiz' }, 'kapsam_disi', null],
  [{ place: 'belirsiz' }, 'dogrulanmali', 'nerede yapıldığını'],
  [{ nature: 'seri_uretim' }, 'kapsam_disi', null],
  [{ activity: null }, 'dogrulanmali', 'onaylı bir faaliyete'],
  [{ activity: { id: 'a', name: 'Motor', validFrom: null, validTo: '2025-03-09' } }, 'kapsam_disi', null],
  [{ project: { ...IN_SCOPE.project, acceptanceRef: null } }, 'dogrulanmali', 'kabul olayını'],
  [{ project: { ...IN_SCOPE.project, acceptanceDate: '2025-03-11' } }, 'kapsam_disi', null],
  [{ project: finished }, 'dogrulanmali', 'proje bittikten sonra'],
  [{ project: finished, verificationRef: 'Bölge yazısı 14' }, 'kapsamda', null],
  [{ project: { ...finished, stage: 'iptal_edildi' }, verificationRef: 'x' }, 'kapsam_disi', null],
  [{ relatedPartyPurchase: 'evet' }, 'dogrulanmali', 'emsale uygun'],
  [{ rightsTransfer: 'evet' }, 'dogrulanmali', 'fikrî hak kaydına'],
  [{ incomeClass: 'fikri_hak', ip: RIGHT }, 'kapsamda', null],
  [
    { incomeClass: 'fikri_hak', ip: { ...RIGHT, ratioText: null } },
    'dogrulanmali',
    'Nitelikli harcama oranı',
  ],
  [{ ip: { ...RIGHT, status: 'reddedildi' } }, 'kapsam_disi', null],
  [{ ip: { ...RIGHT, status: 'sona_erdi' } }, 'dogrulanmali', 'Korumanın son gününü'],
  [{ ip: { ...RIGHT, status: 'sona_erdi', periodTo: '2025-03-10' } }, 'kapsamda', null],
  [{ ip: { ...RIGHT, status: 'sona_erdi', periodTo: '2025-03-09' } }, 'kapsam_disi', null],
  // Applied for after the sale, but by the last day of its return.
  [{ ip: { ...APPLIED, applicationDate: '2026-04-30' } }, 'kapsamda', null],
  [{ ip: { ...APPLIED, applicationDate: '2026-05-01' } }, 'dogrulanmali', '(30.04.2026) sonra'],
  [{ ip: { ...APPLIED, applicationDate: null } }, 'dogrulanmali', 'başvuru tarihini'],
])('a revenue with %o is %s', (facts, outcome, question) => {
  const result = checkScope({ ...IN_SCOPE, ...facts });
  expect(result.outcome).toBe(outcome);
  // A question belongs to the open outcomes alone, so a settled row must have exactly null here.
  expect(result.question).toEqual(question === null ? null : expect.stringContaining(question));
});

/**
 * By default a direct cost that falls wholly on the exempt income; rows override the treatment or
 * leave the amount unknown.
 */
const cost = (amountMinor: number | null, values: Partial<ExemptionCost> = {}): ExemptionCost => ({
  amountMinor,
  costClass: 'dogrudan_gider',
  treatment: 'dogrudan_istisnali',
  keyNumerator: null,
  keyDenominator: null,
  keyRationale: null,
  ...values,
});
/**
 * All shared costs are divided by a key in quarters: 80 at 1/4 charges 20 to the exempt income,
 * and 120 at 3/4 charges 90.
 */
const shared = (amount: number | null, numerator: string) =>
  cost(amount, { costClass: 'ortak_gider', treatment: 'ortak', ...key(numerator, '4') });
const sale = { outcome: 'kapsamda', ratio: null } as const;

type Lines = Partial<Omit<Parameters<typeof computeExemption>[0], 'lawDay' | 'set'>>;
/**
 * Law day and parameter set are fixed here, so that a row holds only its revenues and costs.
 */
const exemptionOf = (lines: Lines, set = DEFAULT_LEGAL_PARAMETERS, lawDay = '2025-12-31') =>
  computeExemption({ revenues: [], expenses: [], pool: [], lawDay, set, ...lines });

// Amounts are in kuruş, results in lira. In the first row 1,000 − 200 − 20 − 90 leaves 690; the
// taxable cost and the revenue out of scope don't count. In the second, 80 of costs leave 320 of
// 400, the right's quarter of that is 80, and half of it joins the other 240 to make 280.
test.each<[string, Lines, string | null, string]>([
  [
    'revenue less direct costs and the exempt share of shared ones',
    {
      revenues: [
        { ...sale, amountMinor: 1_000_00 },
        { amountMinor: 70_00, outcome: 'kapsam_disi', ratio: null },
      ],
      expenses: [cost(200_00), cost(55_00, { treatment: 'vergiye_tabi' }), shared(80_00, '1')],
      pool: [shared(120_00, '3')],
    },
    '690',
    'kesin',
  ],
  [
    "half of a right's share of the earnings",
    {
      revenues: [
        { ...sale, amountMinor: 300_00 },
        { ...sale, amountMinor: 100_00, ratio: D('0.5') },
      ],
      expenses: [cost(80_00)],
    },
    '280',
    'kesin',
  ],
  [
    'what is known, while a revenue waits for its assessment',
    {
      revenues: [
        { ...sale, amountMinor: 90_00 },
        { amountMinor: 5_00, outcome: null, ratio: null },
      ],
    },
    '90',
    'kismi',
  ],
  [
    'what is known, while a pool line has no amount',
    { revenues: [{ ...sale, amountMinor: 90_00 }], pool: [shared(null, '1')] },
    '90',
    'kismi',
  ],
  [
    "what is known, while an asset's depreciation is lacking",
    { revenues: [{ ...sale, amountMinor: 90_00 }], expenses: [cost(500_00, { isAsset: true })] },
    '90',
    'kismi',
  ],
  [
    'nothing of a loss',
    { revenues: [{ ...sale, amountMinor: 90_00 }], expenses: [cost(91_00)] },
    '0',
    'kesin',
  ],
  [
    'unknown, when open lines may turn a loss',
    { revenues: [{ amountMinor: 90_00, outcome: 'dogrulanmali', ratio: null }], expenses: [cost(91_00)] },
    null,
    'eksik',
  ],
  ['unknown without revenues', { expenses: [cost(1_00)] }, null, 'eksik'],
])('the exempt income is %s', (_name, lines, value, status) => {
  // The status is compared along with the value, because 90 may be final or only the known part,
  // and a known zero differs from an unknown amount.
  const { exemptIncome } = exemptionOf(lines);
  expect([exemptIncome.value?.toString() ?? null, exemptIncome.status]).toEqual([value, status]);
});

test('without a legal rate the exempt income is missing and names it', () => {
  // Only the law day differs from the usual case: the default parameters give no rate for the end
  // of 2029.
  const { exemptIncome } = exemptionOf(
    { revenues: [{ ...sale, amountMinor: 90_00 }] },
    DEFAULT_LEGAL_PARAMETERS,
    '2029-12-31',
  );
  expect(exemptIncome).toMatchObject({ value: null, missing: [TGB_EXEMPTION_RATE] });
});

/**
 * Past losses and the non-deductible exemptions are empty, yet the results count as final. The
 * ordinary base is 1,000 + 50 − 10 = 1,040, or 640 after the exemption of 400.
 */
const TAX = {
  year: 2025,
  corporateType: 'genel',
  bookProfitMinor: 1_000_00,
  kkegMinor: 50_00,
  pastLossesMinor: null,
  otherNonDeductibleMinor: null,
  otherDeductibleMinor: 10_00,
  exemptIncomeMinor: 400_00,
} as const;

test('the exemption lowers the ordinary and the minimum base alike', () => {
  // 25 % of 1040 and of 640.
  expect(tgbTaxEffect(TAX, DEFAULT_LEGAL_PARAMETERS)).toMatchObject({
    normalTax: { value: D(260) },
    exemptTax: { value: D(160) },
    effect: { value: D(100) },
    minimumBinding: false,
  });
  // The further exemption of 640 lowers the ordinary base but not the minimum one: 1,000 + 50 − 10
  // − 640 − 400 leaves nothing to tax in the ordinary way, so the minimum tax takes over and the
  // saving falls below the full 100.
  const bound = tgbTaxEffect({ ...TAX, otherNonDeductibleMinor: 640_00 }, DEFAULT_LEGAL_PARAMETERS);
  expect(bound).toMatchObject({ minimumBinding: true, warnings: [expect.stringContaining('bağlayıcı')] });
  expect(bound.effect.value?.lessThan(100)).toBe(true);
  // The base with the exemption shrinks to 640 − 600 = 40. Only this run raises the doubt about
  // the losses, so the tax without the exemption stays final while the effect becomes an estimate.
  // The single warning also shows that the minimum did not bind.
  const disputed = tgbTaxEffect({ ...TAX, pastLossesMinor: 600_00 }, DEFAULT_LEGAL_PARAMETERS);
  expect(disputed.warnings).toEqual([expect.stringMatching(/^İstisnalı vergi: Geçmiş yıl zararları/)]);
  expect([disputed.normalTax.status, disputed.effect.status]).toEqual(['kesin', 'tahmini']);
});

test('without the non-deductible expenses both taxes are partial, and the effect where a limit was met', () => {
  // Returns the certainty of the tax without the exemption, of the tax with it and of the effect,
  // in this order.
  const statuses = (input: Partial<Parameters<typeof tgbTaxEffect>[0]>) => {
    const { normalTax, exemptTax, effect } = tgbTaxEffect({ ...TAX, ...input }, DEFAULT_LEGAL_PARAMETERS);
    return [normalTax.status, exemptTax.status, effect.status];
  };
  expect(statuses({})).toEqual(['kesin', 'kesin', 'kesin']);
  // The unknown expenses would raise both taxes by the same amount, so the difference is final
  // although neither tax is.
  expect(statuses({ kkegMinor: null })).toEqual(['kismi', 'kismi', 'kesin']);
  // An exemption of 1,500 exceeds the base of 990 and meets the limit, so further expenses would
  // no longer raise both taxes alike.
  expect(statuses({ kkegMinor: null, exemptIncomeMinor: 1_500_00 })).toEqual(['kismi', 'kismi', 'kismi']);
});

test('a tax effect without its inputs or rates says what is missing, each code once', () => {
  // Reads the names from the effect alone; the figures of an early exit share one missing value.
  const names = (input: Partial<Parameters<typeof tgbTaxEffect>[0]>, set = DEFAULT_LEGAL_PARAMETERS) =>
    tgbTaxEffect({ ...TAX, ...input }, set).effect.missing;
  expect(names({ bookProfitMinor: null })).toEqual(['ticari bilanço kârı']);
  expect(names({ exemptIncomeMinor: null })).toEqual(['istisna kazanç']);
  // Without parameters both runs lack the same two rates, but each code may appear only once.
  expect(names({}, [])).toEqual(['AKV_ORANI', 'KV_ORANI']);
});

// The day counts in the month after the period and is cut to that month's length, so day 31 after
// January gives 28 February, and December leads into the next year. Day 32, a fraction and an
// incomplete date give null rather than a shifted date.
test.each([
  ['2025-01-31', 31, '2025-02-28'],
  ['2024-01-31', 30, '2024-02-29'],
  ['2025-12-31', 20, '2026-01-20'],
  ['2025-12-31', 32, null],
  ['2025-12-31', 1.5, null],
  ['2025-12', 5, null],
])('a report until %s with day %d is due on %s', (periodTo, day, due) => {
  expect(reportDueDate(periodTo, day)).toBe(due);
});

/**
 * Nothing but a date, so a row must add the reference or note that its event requires.
 */
const portal = { eventDate: '2025-03-10', portalRef: null, docRef: null, note: null } as const;

// The last column is the new status if the event is accepted, otherwise part of the message. A
// further document leaves a sent report in its status, while a correction sent in returns it to
// that status.
test.each([
  ['taslak_uretildi', { ...portal, kind: 'kabul' }, 'durumundaki bir rapora eklenemez'],
  ['hazirlaniyor', { ...portal, kind: 'gonderim' }, 'portal referansı'],
  ['hazirlaniyor', { ...portal, kind: 'gonderim', portalRef: 'P-1' }, 'gonderildi'],
  ['gonderildi', { ...portal, kind: 'ret', note: ' ' }, 'gerekçe'],
  ['gonderildi', { ...portal, kind: 'duzeltme_talebi', note: 'Personel' }, 'duzeltme_istendi'],
  ['duzeltme_istendi', { ...portal, kind: 'duzeltme', portalRef: 'P-2' }, 'gonderildi'],
  ['gonderildi', { ...portal, kind: 'ek_belge', docRef: 'Ek 1' }, 'gonderildi'],
] as const)('a report that is %s takes %o: %s', (status, given, expected) => {
  const outcome = applyReportEvent(status, given);
  expect(outcome.ok ? outcome.status : outcome.message).toContain(expected);
});

// All states are judged as of 10 March 2025. The due day itself is not late yet, only the day
// after it is; a sent report is settled even if its due date has passed, and a request for
// correction makes that date count again.
test('a report is late until it is sent, and again once a correction is asked for', () => {
  const state = (reportStatus: 'hazirlaniyor' | 'gonderildi' | 'duzeltme_istendi', dueDate: string | null) =>
    dueStateOf({ reportStatus, dueDate }, '2025-03-10');
  expect(state('hazirlaniyor', '2025-03-09')).toBe('gecti');
  expect(state('hazirlaniyor', '2025-03-10')).toBe('yaklasiyor');
  expect(state('hazirlaniyor', '2025-06-10')).toBe('zamaninda');
  expect(state('hazirlaniyor', null)).toBe('bilinmiyor');
  expect(state('gonderildi', '2025-03-09')).toBe('tamam');
  expect(state('duzeltme_istendi', '2025-03-09')).toBe('gecti');
});

test('the draft file says first that nothing was sent, and quotes what would break its rows', () => {
  const notice = 'Bu dosya bir taslaktır; yönetici şirketin portalına gönderildiği anlamına gelmez.\r\n';
  // The notice stands even when there are no sections, so an empty draft can't pass for a sent
  // report either.
  expect(draftToCsv({ sections: [] })).toBe(notice);
  const columns = [
    { key: 'a', label: 'Ad' },
    { key: 'b', label: 'Not' },
  ];
  // A semicolon, a quotation mark or a line feed puts the cell in quotation marks, with inner
  // marks doubled. The second row has no value for the first column and must still keep its place
  // with an empty cell.
  const rows: Record<string, string>[] = [{ a: 'x;"y"', b: 'satır\nsonu' }, { b: 'yalnız\rCR' }];
  expect(draftToCsv({ sections: [{ key: 's', title: 'Giderler', columns, rows }] })).toBe(
    `${notice}\r\nGiderler\r\nAd;Not\r\n"x;""y""";"satır\nsonu"\r\n;yalnız\rCR\r\n`,
  );
  // A leading equals sign would make a spreadsheet calculate the cell, so it gets an apostrophe; a
  // negative amount also begins with a sign but must remain as written.
  const formulas = [{ a: '=HYPERLINK("x")', b: '-1.250,00' }];
  expect(draftToCsv({ sections: [{ key: 's', title: 'Giderler', columns, rows: formulas }] })).toContain(
    `"'=HYPERLINK(""x"")";-1.250,00\r\n`,
  );
});

// The deferred amount must fit what the described terms leave after the period. Twelve months from
// 1 December leave 11/12 of 1,440, which is 1,320. By days, 600 from 10 November leaves about
// 514.5 and 240 from 1 July about 119, together close enough to 635. "12. ay" names a month, not a
// term of twelve months, and a year begun on 2 January leaves almost nothing, far from 75.
test.each([
  ['a year that was billed in December', [['12-01', '12 aylık abonelik', 1_440]], 1_320, true],
  [
    'two years, deferred by the day',
    [
      ['11-10', 'Yıllık lisans', 600],
      ['07-01', 'Yıllık bakım', 240],
    ],
    635,
    true,
  ],
  ['the share of the period alone', [['12-01', '12 aylık abonelik', 120]], 1_320, false],
  [
    'a share in each month',
    [
      ['05-31', 'Yıllık lisans', 60],
      ['06-30', 'Yıllık lisans', 60],
    ],
    45,
    false,
  ],
  ['a month’s sales beside others’ deferred income', [['12-31', '12. ay abonelikleri', 1_320]], 1_320, false],
  ['a year that ends with the period', [['01-02', 'Yıllık bakım', 900]], 75, false],
  ['nothing deferred', [['12-01', 'Yıllık abonelik', 1_440]], 0, false],
] as const)('%s', (_, sales, deferred, isAhead) => {
  // Rows give month and day only; all sales fall in 2025, the year whose last day is passed as the
  // period's end.
  const incomes = sales.map(([day, description, amountMinor]) => ({
    revenueDate: `2025-${day}`,
    description,
    amountMinor,
  }));
  // The result is all or nothing: the whole deferred amount where the sales explain it, otherwise
  // zero.
  expect(billedAhead(incomes, '2025-12-31', deferred)).toBe(isAhead ? deferred : 0);
});
