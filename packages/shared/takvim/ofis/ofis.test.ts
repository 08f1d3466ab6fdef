/*
 * Pins the rules of filings, works, fees and the summary with small tables of cases. Most tests
 * spread a few changes over a complete base record and compare the issue codes, states or amounts
 * that come out, so a row shows only what matters to it. The day is fixed by TODAY or passed in,
 * which keeps the results independent of the clock. Most lists are compared whole and in order, so
 * an additional issue fails a test as surely as a lacking one.
 */
import { expect, test } from 'vitest';
import { computeFeeBook, feesNotEntered, repeatedFees } from './fee-book.ts';
import { assessFiling, type FilingInput, validateFiling } from './filing.ts';
import { assessWorkWithFiling, attentionOf, buildOfficeSummary } from './summary.ts';
import { ofisIssue } from './vocabulary.ts';
import { type AssessedWork, assessWork } from './work.ts';

const TODAY = '2026-03-20';
/**
 * Complete and paid in full, this record raises nothing for a due date of 10 March, so whatever a
 * row yields comes from its own change.
 */
const PAID: FilingInput = {
  state: 'odendi',
  sentOn: '2026-03-10',
  officialRef: 'T-1',
  accrualMinor: 91_050,
  paidOn: '2026-03-12',
  paidMinor: 91_050,
  evidenceRef: 'Dekont',
};
const UNPAID = { paidOn: null, paidMinor: null };

// The blank officialRef shows that spaces are no number. The row sent on 21 March expects sentOn
// alone, although its payment on 12 March is earlier, because a refused sending day isn't compared
// any further.
test.each<[Partial<FilingInput>, string[]]>([
  [{}, []],
  [{ state: 'hazirlandi', accrualMinor: -1 }, ['accrualMinor', 'state', 'paidOn']],
  [{ state: 'gonderildi', ...UNPAID, sentOn: null, officialRef: ' ' }, ['sentOn', 'officialRef']],
  [{ state: 'gonderildi' }, ['paidOn']],
  [{ sentOn: '2026-03-21' }, ['sentOn']],
  [{ paidOn: '2026-03-09', paidMinor: 0, evidenceRef: null }, ['paidOn', 'paidMinor', 'evidenceRef']],
])('a filing with %o is refused at %o', (change, fields) => {
  // Object.keys follows the order of insertion, so the expected fields stand in the order in which
  // validateFiling runs its checks.
  expect(Object.keys(validateFiling({ ...PAID, ...change }, TODAY))).toEqual(fields);
});

// Without officialRef the record falls to hazirlandi and the whole 91050 stays open, yet no
// odeme_bekliyor is expected, as that issue needs a proven sending. Without evidenceRef it falls
// one step only and gets both payment issues.
test.each<[Partial<FilingInput>, string, number | null, string[]]>([
  [{}, 'odendi', 0, []],
  [{ officialRef: null }, 'hazirlandi', 91_050, ['gonderildi_kanitsiz']],
  [{ evidenceRef: null }, 'gonderildi', 91_050, ['odeme_kanitsiz', 'odeme_bekliyor']],
  [{ sentOn: '2026-03-11', paidMinor: 100_000 }, 'odendi', -8950, ['gec_gonderim', 'fazla_odeme']],
  [{ state: 'gonderildi', ...UNPAID, accrualMinor: null }, 'gonderildi', null, ['tahakkuk_bilinmiyor']],
])('a filing with %o counts as %s', (change, effectiveState, openMinor, codes) => {
  expect(assessFiling({ ...PAID, ...change }, '2026-03-10', 'KDV')).toMatchObject({
    effectiveState,
    openMinor,
    issues: codes.map((code) => ({ code })),
  });
});

// The surcharge is 3370. Of 94000 paid, 2950 is above the accrual and the surcharge absorbs it; of
// 95000, 3950 is above it and 580 remains as overpaid.
test.each([
  [94_000, 0],
  [95_000, -580],
])('of %i paid late for 91.050 the surcharge is no tax paid too much', (paidMinor, openMinor) => {
  expect(assessFiling({ ...PAID, paidMinor }, '2026-03-10', 'KDV', 0, 3_370).openMinor).toBe(openMinor);
});

/**
 * One day overdue at TODAY, with an assignee and no reviewer; rows that need another position
 * change dueDate.
 */
const WORK: AssessedWork = {
  title: 'KDV',
  dueDate: '2026-03-19',
  endedBecause: null,
  isSettled: false,
  dueMinor: null,
  paidTaxMinor: 0,
  isOneOfTwo: false,
  heldMinor: 0,
  overpaidMinor: 0,
  unpaidMinor: null,
  dueSource: 'vade-takvimi',
  stage: 'bekliyor',
  assigneeUserId: 'u',
  reviewerUserId: null,
  checkedOn: null,
  clientApproval: 'gerekmiyor',
};

// With a window of 7 days, 27 March is the last day that counts as near and 28 March raises
// nothing. The finished work with the motor vehicle tax title expects no beyan_kaydi_yok, while
// the same finished work titled KDV gets it in the next test.
test.each<[Partial<AssessedWork>, string[]]>([
  [{ dueDate: '2026-03-28' }, []],
  [{ dueDate: '2026-03-27' }, ['yaklasan_is']],
  [{ assigneeUserId: null }, ['gecikmis_is', 'sorumlu_yok']],
  [{ stage: 'kontrolde', isSettled: true, reviewerUserId: 'u' }, []],
  [
    { stage: 'tamamlandi', clientApproval: 'reddedildi' },
    ['kontrolsuz_tamam', 'onay_reddedildi', 'beyan_kaydi_yok'],
  ],
  [
    {
      stage: 'tamamlandi',
      title: 'Motorlu taşıtlar vergisi ödemesi · Ocak 2026',
      reviewerUserId: 'u',
      checkedOn: TODAY,
    },
    [],
  ],
  [
    { dueDate: TODAY, stage: 'kontrolde', dueSource: 'manuel' },
    ['yaklasan_is', 'kontrol_eden_yok', 'manuel_vade'],
  ],
])('work with %o raises %o', (change, codes) => {
  expect(assessWork({ ...WORK, ...change }, TODAY, 7, false).map(({ code }) => code)).toEqual(codes);
});

test('work that is done asks for no filing record where the company’s returns show it', () => {
  const done = { ...WORK, stage: 'tamamlandi', reviewerUserId: 'u', checkedOn: TODAY } as const;
  const codesOf = (declaredOn: string | null) =>
    assessWorkWithFiling({ ...done, declaredOn }, undefined, TODAY, 7).issues.map(({ code }) => code);
  expect([codesOf(null), codesOf('2026-03-18')]).toEqual([['beyan_kaydi_yok'], []]);
});

// The work asks for 3645082 and 3520032 of it is paid, so 125050 is left. The two accruals differ
// by 45950 only, which would be the wrong amount to name.
test('of a tax that was paid with its stamp duty a correction tells what is left, not how the slips differ', () => {
  const work = { ...WORK, dueMinor: 36_450_82, paidTaxMinor: 35_200_32 };
  const sent = { ...PAID, ...UNPAID, state: 'gonderildi', accrualMinor: 35_991_32 } as const;
  const { issues } = assessWorkWithFiling(work, sent, TODAY, 7);
  expect(issues.find(({ code }) => code === 'tahakkuk_degisti')?.message).toContain('kalan 1.250,50 ₺');
});

const fee = (id: string, amountMinor: number, dueOn: string) => ({
  id,
  clientId: 'c',
  contractId: 's',
  label: id,
  amountMinor,
  dueOn,
  invoiceRef: null,
});
const paid = (feeId: string, amountMinor: number, methodRef: string | null = null, paidOn = TODAY) => ({
  feeId,
  amountMinor,
  methodRef,
  paidOn,
});

// Equal amounts a day apart, only one with a reference, make the totals an estimate. Two different
// references, or a month between the payments, keep them certain. What was billed doesn't depend
// on payments and stays certain throughout.
test.each([
  ['one that two people noted', [paid('a', 50_000), paid('a', 50_000, 'Dekont 7', '2026-03-19')], 'tahmini'],
  ['two transfers', [paid('a', 50_000, 'Dekont 7'), paid('a', 50_000, 'Dekont 8')], 'kesin'],
  ['two months', [paid('a', 50_000), paid('a', 50_000, null, '2026-02-20')], 'kesin'],
])('what a fee still owes after %s is %s', (_name, payments, status) => {
  const { collected, open, overdueOpen, billed } = computeFeeBook(
    [fee('a', 100_000, '2026-01-31')],
    payments,
    TODAY,
  );
  expect([collected, open, overdueOpen, billed].map((one) => one.status)).toEqual([
    status,
    status,
    status,
    'kesin',
  ]);
});

// Fee a gets 400000 too much. That puts the receivable in doubt only if the open fee b belongs to
// the same client, since it may have been paid ahead.
test.each([
  ['of the same client', 'c', 'tahmini', ['ucret_fazla_tahsilat']],
  ['of another client', 'd', 'kesin', ['ucret_fazla_tahsilat']],
])('what came too much for one fee is told beside an open one %s', (_, clientId, status, codes) => {
  const fees = [fee('a', 5_000_00, TODAY), { ...fee('b', 4_000_00, TODAY), clientId }];
  const { figures, issues } = buildOfficeSummary({
    works: [],
    workCount: { total: 0, completed: 0 },
    filings: [],
    docs: [],
    fees: fees.map((one) => ({ ...one, companyId: one.clientId })),
    payments: [paid('a', 9_000_00)],
    today: TODAY,
    windowDays: 7,
  });
  expect([figures.receivable.status, issues.map(({ issue }) => issue.code)]).toEqual([status, codes]);
});

test.each([
  ['in other words', { label: 'MART 2026 muhasebe ücreti' }, 1],
  ['for its month', { label: 'Defter', periodLabel: '2026-03', dueOn: '2026-03-18' }, 1],
  ['for another month', { periodLabel: '2026-02' }, 0],
  ['for other work', { label: 'Bordro ücreti' }, 0],
])('a fee of the same amount %s may be the same one', (_, other, count) => {
  const one = { ...fee('Mart ücreti', 5_000_00, TODAY), periodLabel: '2026-03' };
  expect(repeatedFees([one, { ...one, periodLabel: null, ...other }])).toHaveLength(count);
});

// The near deadline comes last among 21 entries and attentionOf keeps 12, so it survives only
// because late returns are moved to the end.
test('a year of returns that were late hides no last day that is to come', () => {
  const of = { recordId: '', clientId: '', companyId: '' };
  const late = Array.from({ length: 20 }, (_, index) => ofisIssue('gec_gonderim', 'uyari', `${index}`));
  const entries = [...late, ofisIssue('yaklasan_is', 'uyari', 'son gün bugün')].map((issue) => ({
    ...of,
    issue,
  }));
  expect(attentionOf(entries, new Map(), false)[0]).toBe('son gün bugün');
});

// The 30000 paid too much for a stay out of collected, which is 100000 plus 45000, and out of
// open, which is 205050 for b plus 70025 for c.
test('an overpaid fee lowers no other, and one due today is not overdue', () => {
  const book = computeFeeBook(
    [fee('a', 100_000, '2026-01-31'), fee('b', 250_050, '2026-03-19'), fee('c', 70_025, TODAY)],
    [paid('a', 130_000), paid('b', 40_000), paid('b', 5000)],
    TODAY,
  );
  expect(
    [book.billed, book.collected, book.open, book.overdueOpen].map(({ value }) => String(value)),
  ).toEqual(['4200.75', '1450', '2750.75', '2050.5']);
  expect(book.rows).toMatchObject([
    { overpaidMinor: 30_000, overdue: false },
    { daysOverdue: 1 },
    { overdue: false },
  ]);
  expect(computeFeeBook([], [], TODAY).open.status).toBe('eksik');
});

test.each([
  [[null, null], ['2']],
  [['A-1', 'A-1'], ['2']],
  [['A-1', 'A-2'], []],
])('a fee entered twice, with the invoices %o, is named once', (invoices, named) => {
  const fees = invoices.map((invoiceRef, index) => ({
    id: String(index + 1),
    clientId: 'c',
    contractId: 's',
    label: 'Aralık',
    amountMinor: 500_000,
    dueOn: TODAY,
    invoiceRef,
  }));
  // One more fee with the same label and amount but a due date in April; it must not be named as a
  // repeat.
  const later = fees.map((fee) => ({ ...fee, id: `${fee.id} ocak`, dueOn: '2026-04-20' })).slice(1);
  expect(repeatedFees([...fees, ...later]).map(({ id }) => id)).toEqual(named);
});

test.each<[string, lira: readonly number[], lacking: number]>([
  ['a month without its fee', [6000, 6000, 0, 6000], 1],
  ['a fee for a return alone in that month', [6000, 6000, 1500, 6000], 1],
  ['a reduced fee', [6000, 6000, 4500, 6000], 0],
  ['fees from before a raise', [2400, 2400, 2400, 6000], 0],
  ['three months at once', [6000, 0, 0, 18_000], 0],
])('of a monthly fee of 5000 %s is told', (_, lira, lacking) => {
  const startsOn = '2025-09-01';
  const contract = {
    startsOn,
    endedOn: null,
    cycle: 'aylik',
    feeMinor: 5000_00,
    enteredOn: startsOn,
  } as const;
  const days = ['2025-09-30', '2025-10-31', '2025-11-30', '2025-12-31'];
  // A 0 in the table means that no fee was entered on that day, so it is left out instead of
  // becoming a fee of 0.
  const fees = days.flatMap((dueOn, index) => (lira[index] ? { dueOn, amountMinor: lira[index] * 100 } : []));
  expect(feesNotEntered(contract, fees, '2026-01-12')).toBe(lacking);
});
