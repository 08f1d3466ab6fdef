/*
 * Checks hand-written records against the totals and warnings of tkdAmounts, the base of
 * supportBaseMinor, the issues of claimLineIssues and the result of supportOfFile. Small builders
 * and constants give a record in which nothing is wrong, and each case changes just the fields it
 * is about, so a differing result points to that change. Amounts ending in Minor are in kuruş,
 * written with a separate last group (900_00 is 900,00 ₺), whereas figures hold lira. Several
 * cases sit one kuruş beyond a limit to fix which side of it still passes.
 */
import { expect, test } from 'vitest';
import { figure } from '../../money/figure.ts';
import type { ExpenseUse } from '../destek/expense-uses.ts';
import type { SupportDecision } from '../destek/support-records.ts';
import { type FileRecords, tkdAmounts } from './amounts.ts';
import { supportBaseMinor } from './budget.ts';
import type { TkdStage } from './codes.ts';
import { type ClaimLineFacts, type ClaimSurroundings, claimLineIssues } from './line-issues.ts';
import { supportOfFile } from './support-amount.ts';

const budget = (
  revisionNo: number,
  expenseClass: string,
  budgetedMinor: number | null,
  boardAcceptedMinor: number | null,
) => ({ revisionNo, expenseClass, budgetedMinor, boardAcceptedMinor });

/**
 * Without changes this line must raise no issue together with `around`: paid equals claimed, the
 * month lies in the claim period, and invoice and bank evidence are present. A default altered
 * here shifts the expected codes of the whole issue table below.
 */
const line = (changed: Partial<ClaimLineFacts> = {}): ClaimLineFacts => ({
  id: 'l',
  expenseClass: 'Hizmet alımı',
  expenseId: 'e',
  expensePeriod: '2026-02',
  amountMinor: 900_00,
  paidMinor: 900_00,
  currency: null,
  fxAmountMinor: null,
  fxRateText: null,
  invoiceNo: 'F1',
  bankEvidenceRef: 'B1',
  payrollRef: null,
  timesheetRef: null,
  purchaseRef: null,
  reviewOutcome: null,
  reviewedOkMinor: null,
  rejectedMinor: null,
  rejectReason: null,
  auditOkMinor: null,
  ...changed,
});

const payment = (
  kind: string,
  direction: 'giris' | 'cikis' | 'nakitsiz',
  amountMinor: number,
  state: 'beklenen' | 'gerceklesti' | 'iptal' = 'gerceklesti',
) => ({ kind, direction, state, amountMinor });

/**
 * A file with nothing in it, spread first in each case so that only the records that matter are
 * spelled out.
 */
const NO_RECORDS: FileRecords = {
  capMinor: null,
  budget: [],
  claims: [],
  lines: [],
  payments: [],
  // Null means that the amount of the linked expense isn't known, so lines sharing an expense are
  // simply added up.
  recordedMinor: () => null,
};

/**
 * The order and spelling are deliberate: revision 2 stands between 0 and 1, and 'personel '
 * differs in case and trailing blank. Taking the last row, or comparing names exactly, would give
 * other totals.
 */
const BUDGET = [
  budget(0, 'Personel', 500_000_00, 480_000_00),
  budget(2, 'personel ', 450_000_00, 410_000_00),
  budget(1, 'Personel', 470_000_00, 430_000_00),
  budget(0, 'Malzeme', 80_000_00, null),
];

test('the eight amounts take the latest revision of each class, and no set-off for a collection', () => {
  const records: FileRecords = {
    ...NO_RECORDS,
    budget: BUDGET,
    claims: [{ entitledMinor: 66_000_00 }, { entitledMinor: null }],
    lines: [
      line({
        amountMinor: 90_000_00,
        paidMinor: 88_000_00,
        reviewedOkMinor: 85_000_00,
        auditOkMinor: 84_000_00,
      }),
      line({ amountMinor: 7_000_00, paidMinor: 7_000_00, reviewOutcome: 'ret' }),
    ],
    payments: [
      payment('avans', 'giris', 40_000_00),
      payment('donem_odemesi', 'giris', 21_000_00),
      payment('donem_odemesi', 'giris', 5_500_00, 'beklenen'),
      payment('avans_mahsubu', 'nakitsiz', 3_300_00),
      payment('iade', 'cikis', 1_100_00),
    ],
  };
  const { rows, refundedMinor } = tkdAmounts(records);
  // Budgeted is 450.000 + 80.000 = 530.000. Accepted is 410.000 and only 'kismi', because Malzeme
  // has no accepted amount; the claim without an entitled amount does the same to 66.000. The
  // refused line has no reviewed amount, yet 85.000 stays 'kesin'. Collected is 40.000 + 21.000:
  // neither the expected 5.500 nor the set-off of 3.300 is cash received.
  expect(rows.map(({ kind, figure }) => [kind, figure.value?.toString(), figure.status])).toEqual([
    ['butcelenen', '530000', 'kesin'],
    ['kurul_kabul', '410000', 'kismi'],
    ['harcanan', '97000', 'kesin'],
    ['odenen', '95000', 'kesin'],
    ['inceleme_kabul', '85000', 'kesin'],
    ['denetim_kabul', '84000', 'kesin'],
    ['hak_edilen', '66000', 'kismi'],
    ['tahsil_edilen', '61000', 'kesin'],
  ]);
  // A refund is reported beside the collected amount, not subtracted from it.
  expect(refundedMinor).toBe(1_100_00);
  // The accepted amount counts where there is one, otherwise the budgeted one: 410.000 + 80.000. A
  // class with neither makes the whole base unknown instead of too low.
  expect(supportBaseMinor(BUDGET)).toBe(490_000_00);
  expect(supportBaseMinor([...BUDGET, budget(0, 'Seyahat', null, null)])).toBeNull();
  // A later revision that the board hasn't accepted yet raises the budgeted total to 900.000 +
  // 80.000, but must leave the base at 490.000, even when it adds a new class.
  const asked = [...BUDGET, budget(3, 'Personel', 900_000_00, null)];
  expect(supportBaseMinor([...asked, budget(3, 'Seyahat', 70_000_00, null)])).toBe(490_000_00);
  expect(
    tkdAmounts({ ...records, budget: asked }).rows.map(({ figure }) => figure.value?.toNumber()),
  ).toEqual(expect.arrayContaining([980_000, 410_000]));
});

test('claims beyond a class’s accepted budget and amounts out of their order are told', () => {
  const file: FileRecords = {
    ...NO_RECORDS,
    capMinor: 900_00,
    budget: [budget(1, 'Hizmet alımı', 2_000_00, 800_00)],
    claims: [{ entitledMinor: 500_00 }, { entitledMinor: 450_00 }],
    lines: [line({ reviewedOkMinor: 700_00 })],
  };
  const { warnings } = tkdAmounts(file);
  // The claims add up to 950,00, which is 50,00 above the cap and also more than the 900,00 spent;
  // the line's 900,00 exceeds the accepted 800,00 of its class. The comparison fixes the order of
  // the warnings, too.
  expect(warnings).toEqual([
    expect.stringContaining('50,00 ₺ tavanı aşıyor'),
    expect.stringContaining('Hizmet alımı: talep edilen gider 900,00 ₺'),
    expect.stringContaining('destek gideri aşamaz'),
  ]);
  // What was refused is claimed again: it uses up the budget once.
  const one = { amountMinor: 800_00, paidMinor: 800_00 };
  const again = tkdAmounts({
    ...file,
    claims: [],
    lines: [line({ ...one, reviewOutcome: 'ret' }), line(one)],
    // Both lines point to expense 'e', recorded at 800,00, so they count as 800,00 and not
    // 1.600,00. That keeps them within the class's accepted 800,00.
    recordedMinor: () => 800_00,
  });
  expect(again.warnings).toEqual([]);
  expect(again.rows.find(({ kind }) => kind === 'harcanan')?.figure.value?.toNumber()).toBe(800);
  // What is owed in dollars costs more lira when the rate has risen until it is paid.
  const warned = (currency: string | null) =>
    tkdAmounts({ ...NO_RECORDS, lines: [line({ currency, paidMinor: 950_00 })] }).warnings;
  expect([warned('USD'), warned(null)]).toEqual([[], [expect.stringContaining('Ödenen gider harcanandan')]]);
});

// Period payments and set-offs together may reach the granted amount but not pass it: 85.000 +
// 50.000 = 135.000 is fine, one kuruş more warns. The advance of 150.000 itself doesn't count
// against the grant, and paying back its remaining 100.000 changes nothing.
test.each([
  [135_000_00, 85_000_00, 50_000_00, 0, 0],
  [135_000_00, 85_000_00, 50_000_00, 100_000_00, 0],
  [135_000_00, 85_000_01, 50_000_00, 0, 1],
  [135_000_00, 0, 150_000_00, 0, 1],
])('granted %d, paid %d, set off %d, paid back %d: %d warnings', (granted, paid, setOff, back, count) => {
  const { warnings } = tkdAmounts({
    ...NO_RECORDS,
    claims: [{ entitledMinor: granted }],
    payments: [
      payment('avans', 'giris', 150_000_00),
      payment('donem_odemesi', 'giris', paid),
      payment('avans_mahsubu', 'nakitsiz', setOff),
      payment('iade', 'cikis', back),
    ],
  });
  expect(warnings).toHaveLength(count);
});

const use = (by: string, claimedMinor: number, allocatedMinor = 0): ExpenseUse => ({
  by,
  label: by,
  programCode: null,
  claimedMinor,
  allocatedMinor,
});
const recorded = { status: 'aktif', kind: 'hizmet', expenseDate: '2026-02-10', amountMinor: 900_00 } as const;
/**
 * The expense 'e' agrees with the default line in amount and month. 'gec' is dated one day after
 * the period ends; 'ucret' is a wage paid in early July, which is accepted for June but not for
 * February.
 */
const around: ClaimSurroundings = {
  expenses: new Map([
    ['e', recorded],
    ['arsivde', { ...recorded, status: 'arsiv' }],
    ['gec', { ...recorded, expenseDate: '2026-07-01' }],
    ['ucret', { ...recorded, kind: 'personel', expenseDate: '2026-07-03' }],
  ]),
  // The file's own use equals the recorded 900,00 exactly, so one kuruş more is 'gider_asimi'. A
  // use under another name than `usedBy` is 'baska_destek', even for a single allocated kuruş.
  usesOf: () => [use('dosya', 900_00)],
  usedBy: 'dosya',
  copiesOf: () => [],
  claimed: [],
  period: { startOn: '2026-01-01', endOn: '2026-06-30' },
};

// Rows without a third element run against `around`. Blank evidence counts as missing, and invoice
// numbers match regardless of case. The exchange rows compare 20,00 × 45 = 900,00 with the claimed
// lira; at 44,9 the product is 898,00 and the rate is questioned.
test.each<[Partial<ClaimLineFacts>, string[], ClaimSurroundings?]>([
  [{}, []],
  [{ expenseClass: 'Personel giderleri' }, ['kanit']],
  [{ expenseClass: 'MALZEME', purchaseRef: ' ' }, ['kanit']],
  [{ paidMinor: 899_99 }, ['odenmedi']],
  [{ amountMinor: null }, ['tutar']],
  [{ expensePeriod: '2026-07' }, ['donem']],
  [{ expenseId: null, expensePeriod: '2026-07' }, ['gider_bagi', 'donem']],
  [{ expenseId: 'gec' }, ['donem']],
  [{ expenseId: 'ucret', expensePeriod: '2026-06' }, []],
  [{ expenseId: 'ucret' }, ['donem']],
  [{ expenseId: 'arsivde' }, ['gider_arsivde']],
  [{ expenseId: null }, ['gider_bagi']],
  [
    { expenseId: null, invoiceNo: 'a-17' },
    ['gider_bagi', 'fatura_tekrari'],
    { ...around, claimed: [line({ id: 'once', invoiceNo: 'A-17' })] },
  ],
  [{}, ['gider_asimi'], { ...around, usesOf: () => [use('dosya', 900_01)] }],
  [{}, ['baska_destek'], { ...around, usesOf: () => [use('dosya', 900_00), use('KOSGEB', 0, 1)] }],
  [{ reviewedOkMinor: 600_00, rejectedMinor: 300_01, rejectReason: 'x' }, ['inceleme']],
  [{ reviewedOkMinor: 600_00, auditOkMinor: 601_00 }, ['denetim']],
  [{ currency: 'USD', fxAmountMinor: 20_00, fxRateText: '45' }, []],
  [{ currency: 'USD', fxAmountMinor: 20_00, fxRateText: '44.9' }, ['kur']],
  [{ currency: 'USD', fxAmountMinor: 20_00, fxRateText: '45', paidMinor: 950_00 }, ['kur_farki']],
  [{ paidMinor: 950_00 }, ['fazla_odeme']],
])('a line with %o has the issues %o', (changed, codes, surroundings = around) => {
  // The whole list is compared, so a case also fails when an additional issue appears or the order
  // changes.
  expect(claimLineIssues(line(changed), surroundings).map(({ code }) => code)).toEqual(codes);
});

// With 400.000 received, a running file takes the largest known amount: 900.000, or the granted
// 500.000 less 50.000 when only 60.000 is expected. A completed file still awaiting money keeps
// the grant, but with none awaited it counts receipts less refunds, 400.000 - 100.000. A
// terminated one ignores the awaited 100.000.
test.each<
  [TkdStage, returned: number, expecting: boolean, SupportDecision, number | null, expected?: number]
>([
  ['yurutme', 0, true, 'onaylandi', 900_000_00],
  ['yurutme', 50_000_00, true, 'onaylandi', 450_000_00, 60_000],
  ['tamamlandi', 100_000_00, false, 'onaylandi', 300_000_00],
  ['tamamlandi', 0, true, 'onaylandi', 500_000_00],
  ['sonlandirildi', 0, true, 'onaylandi', 400_000_00],
  ['sonlandirildi', 400_000_00, false, 'geri_alindi', null],
  ['reddedildi', 0, false, 'reddedildi', null],
])('a file at %s with %d returned, more to come: %s, is recorded as %s of %s', (...values) => {
  const [stage, returned, expecting, decision, amountMinor, expected = 900_000] = values;
  const payment = { id: 'p', label: '', kind: 'donem_odemesi', dueOn: null, cashflowItemId: null } as const;
  const paid = { ...payment, direction: 'giris', state: 'gerceklesti', decided: true } as const;
  // The refund is still 'beklenen', yet it reduces the result: every refund that isn't cancelled
  // does.
  const record = supportOfFile({
    stage,
    expected: figure(expected, [], { unit: 'para' }),
    entitled: figure(500_000, [], { unit: 'para' }),
    payments: [
      { ...paid, amountMinor: 400_000_00 },
      { ...paid, kind: 'iade', direction: 'cikis', state: 'beklenen', amountMinor: returned },
      ...(expecting ? [{ ...paid, state: 'beklenen' as const, amountMinor: 100_000_00 }] : []),
    ],
    owedAdvanceMinor: 0,
  });
  expect(record).toMatchObject({ decision, amountMinor });
});

test('what went to the tax office in the company’s place was granted, too', () => {
  const paid = {
    id: 'p',
    label: '',
    dueOn: null,
    cashflowItemId: null,
    decided: true,
    state: 'gerceklesti',
  } as const;
  const record = supportOfFile({
    stage: 'tamamlandi',
    expected: figure(900_000, [], { unit: 'para' }),
    entitled: figure(400_000, [], { unit: 'para' }),
    payments: [
      { ...paid, kind: 'donem_odemesi', direction: 'giris', amountMinor: 300_000_00 },
      { ...paid, kind: 'borc_mahsubu', direction: 'nakitsiz', amountMinor: 100_000_00 },
      { ...paid, kind: 'teminat_mektubu', direction: 'nakitsiz', amountMinor: 50_000_00 },
    ],
    owedAdvanceMinor: 0,
  });
  // Receipts are 300.000 + 100.000. The letter of guarantee is 'nakitsiz' as well but brings
  // nothing, so counting by direction alone would give 300.000, and counting all non-cash entries
  // 450.000.
  expect(record).toMatchObject({ decision: 'onaylandi', amountMinor: 400_000_00 });
});
