/*
 * Checks the cash views from outside, by calling the procedures as a signed-in user and comparing
 * figures, statuses and notes. testCash gives each test a company with a bank and a clock that
 * stands at 15 January 2026, a Thursday; the records are dated around that day, and setNow moves
 * it where age matters. Amounts go in as minor units, so 110_00 is 110 lira, while computed values
 * come back as decimal strings. Several tests ask different views about the same records, since
 * forecast, gap and plan must agree.
 */
import { expect, test } from 'vitest';
import {
  BUGUN_DIKKAT_REPORT_CODE,
  FAIZ_KOMISYON_REPORT_CODE,
  GUNLUK_FINANS_REPORT_CODE,
  ODEME_TALEPLERI_REPORT_CODE,
  ODEME_YOGUNLUGU_REPORT_CODE,
  VADE_TAKVIMI_REPORT_CODE,
} from '#shared/nakit/report-codes.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, bankLimits, installments } from '../../db/schema/index.ts';
import { testCash } from '../../testing/test-cash.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Sets up records on both sides of the limits that the views draw. Counted from 15 January, the
 * 21st is the seventh day and 13 February the thirtieth, so what falls on 22 January or 14
 * February lies one day beyond. Tests that use it share its sums, so a changed amount here changes
 * their expected figures.
 */
async function busyMonth() {
  const cash = await testCash();
  // The first instalment is ten days overdue, the second is due today.
  cash.loan({
    '2026-01-05': 110_00,
    '2026-01-15': 230_00,
    '2026-01-21': 370_00,
    '2026-01-22': 410_00,
    '2026-02-14': 590_00,
  });
  // Shares its day with the instalment of 370, which gives that day two payments in two
  // currencies.
  cash.product({ currency: 'USD', currentRiskMinor: 13_00, maturityDate: '2026-01-21' });
  // Without a maturity date it can't be placed on a day; the forecast counts it as undated instead
  // of adding its amount.
  cash.product({ currentRiskMinor: 9_999_00 });
  // A letter of guarantee is no cash debt: it shows in the calendar as a maturity without outflow
  // and enters no sum.
  cash.product({
    productType: 'Teminat mektubu',
    cashNoncash: 'gayrinakdi',
    currentRiskMinor: 7_777_00,
    maturityDate: '2026-01-16',
  });
  // The blocked part can't be spent, so 850 is what the forecast starts from.
  await cash.balance(1_000_00, { blockedMinor: 150_00 });
  await cash.item('tahsilat', '2026-02-13', 67_00);
  await cash.item('tahsilat', '2026-02-14', 5_000_00);
  // One day overdue, this collection is not counted on.
  await cash.item('tahsilat', '2026-01-14', 3_000_00);
  await cash.item('odeme', '2026-01-30', 19_00);
  // Settled on the 14th, the 83 must no longer appear among the payments to come.
  const paid = await cash.item('odeme', '2026-01-30', 83_00);
  await cash.owner.call('cashflowItems.setStatus', {
    id: paid.id,
    companyId: cash.companyId,
    version: paid.version,
    status: 'gerceklesti',
    settledOn: '2026-01-14',
  });
  return cash;
}

test('the cards leave overdue payments out, the forecast counts them', async () => {
  const { owner, companyId, rate } = await busyMonth();
  rate('USD', '40');
  const day = await owner.call('dailyFinance.get', { companyId, range: '7' });
  // Today has the 230. Seven days add 370 and 13 dollars at 40, which is 520, so 1120. The last
  // card adds the 410 of the 22nd and gives 1530. The overdue 110 is in none of them, nor is the
  // planned payment of 19.
  expect(day.cards.map(({ count, tryEquivalent }) => [count, tryEquivalent.value])).toEqual([
    [1, '230'],
    [3, '1120'],
    [4, '1530'],
  ]);
  // The lira sum is 1139 of payments, and the dollars add 520 to make 1659. With the dollar
  // balance unknown, the total projected in lira is null rather than a figure that leaves the
  // dollars out.
  expect(day.due.map(({ remainingMinor }) => remainingMinor)).toEqual([230_00, 13_00, 370_00]);
  // 850 + 67 − (110 + 230 + 370 + 410 + 19); the dollars have no balance.
  expect(day.forecast).toMatchObject({
    byCurrency: [
      { projected: { value: '-222', status: 'kesin' } },
      { projected: { value: null, missing: ['Ada USD bakiyesi'] } },
    ],
    tryEquivalent: { payments: { value: '1659' }, projected: { value: null } },
    undatedPayments: 1,
  });
});

// The loan has a monthly frequency but no instalments, so its payments are unknown and whatever is
// summed can only be partial, 'kismi'.
test('no forecast is sure while a loan has no plan', async () => {
  const { owner, companyId, balance, product, item } = await testCash();
  await balance(500_00);
  await item('odeme', '2026-05-20', 10_00);
  product({ productType: 'Taksitli kredi', installmentFrequency: 'aylik', usedAmountMinor: 900_00 });
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  // The payment of 20 May lies beyond the thirty days and beyond the last week of the plan. Both
  // therefore end with the 500 on hand, and the status alone tells that something is lacking.
  expect(forecast.tryEquivalent.projected).toMatchObject({ value: '500', status: 'kismi' });
  const plan = await owner.call('cashPlan.get', { companyId, includeTaxCalendar: false });
  expect(plan.currencies[0]?.weeks.at(-1)).toMatchObject({
    payments: { status: 'kismi' },
    closing: { value: '500', status: 'kismi' },
  });
  // The gap looks further ahead and reaches May: 10 to pay and nothing to collect, still marked
  // partial because of the loan.
  const { rows, totals } = await owner.call('fxGap.get', { companyId });
  expect([rows[0]?.payments, totals[0]?.gap]).toMatchObject([
    { value: '10', status: 'kismi' },
    { value: '10', status: 'kismi' },
  ]);
});

// The books carry a credit of 700 on account 300 with no loan recorded to match. The statuses of
// four figures are read together, so that forecast, plan and gap can't disagree on whether the
// payments are fully known.
test('no forecast is sure while the books owe bank loans that nobody has recorded', async () => {
  const { core, owner, companyId, balance, item, product } = await testCash();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId,
    rows: [
      { accountCode: '102', debit: '700', credit: '' },
      { accountCode: '300', debit: '', credit: '700' },
    ],
  });
  await balance(500_00);
  await item('odeme', '2026-01-20', 10_00);
  const statuses = async () => {
    const { forecast } = await owner.call('dailyFinance.get', { companyId });
    const plan = await owner.call('cashPlan.get', { companyId, includeTaxCalendar: false });
    const gap = await owner.call('fxGap.get', { companyId });
    return [
      forecast.byCurrency[0]?.payments.status,
      forecast.tryEquivalent.projected.status,
      plan.currencies[0]?.weeks[0]?.payments.status,
      gap.totals[0]?.payments.status,
    ];
  };
  expect(await statuses()).toEqual(['kismi', 'kismi', 'kismi', 'kismi']);
  // A planned payment whose title names the bank is taken as the plan for that debt, so the
  // figures become sure.
  const planned = await item('odeme', '2026-01-22', 70_00, { title: 'Ziraat taksidi' });
  expect(await statuses()).toEqual(['kesin', 'kesin', 'kesin', 'kesin']);
  // Once cancelled, the payment explains nothing any more, and the doubt returns.
  await owner.call('cashflowItems.setStatus', {
    id: planned.id,
    companyId,
    version: planned.version,
    status: 'iptal',
  });
  expect(await statuses()).toEqual(['kismi', 'kismi', 'kismi', 'kismi']);
  // A recorded credit card with a risk of 700 accounts for the debt as well, even though it isn't
  // a loan by type.
  product({ productType: 'Şirket kredi kartı', currentRiskMinor: 700_00, maturityDate: '2026-02-10' });
  core.setNow('2026-01-15T10:00:00.000Z');
  expect(await statuses()).toEqual(['kesin', 'kesin', 'kesin', 'kesin']);
});

// From the 8th to the 15th are seven days, the oldest a balance may be. On the 16th it is eight
// days old, and the projection becomes null instead of going on with the old 100.
test('a balance of a week ago still serves, one a day older does not', async () => {
  const { core, owner, balance } = await testCash();
  await balance(100_00, { balanceDate: '2026-01-08' });
  const projected = async () =>
    (await owner.call('dailyFinance.get', {})).forecast.tryEquivalent.projected.value;
  expect(await projected()).toBe('100');
  core.setNow('2026-01-16T09:00:00.000Z');
  expect(await projected()).toBeNull();
  // The scan has to run before the alert is looked for; the title gives the age of eight days.
  await core.yonetim.alerts.scan();
  expect((await owner.call('attention.get', {})).alerts).toContainEqual(
    expect.objectContaining({ title: 'Ada: Kasa TRY bakiyesi 8 günlük' }),
  );
});

// Two closed accounts are compared: one that holds nothing and one that holds a single kuruş.
test('an empty account that was closed never grows old, one with money does', async () => {
  const { core, owner, repo, companyId, bankId, balance } = await testCash();
  const account = (label: string) =>
    saveWithHistory(bankAccounts, { companyId, bankId, label, currency: 'TRY', status: 'kapali' }, repo).id;
  await balance(0, { bankAccountId: account('Eski') });
  await balance(50_00);
  core.setNow('2026-02-16T09:00:00.000Z');
  // By 16 February both balances are a month old. The 50 in cash is what makes the total null, as
  // the next step shows by renewing it alone.
  expect((await owner.call('genelbakis.ozet', {})).cash.tryEquivalent.total.value).toBeNull();
  await balance(100_00, { balanceDate: '2026-02-16' });
  const opening = async () => (await owner.call('cashPlan.get', { companyId })).currencies[0]?.opening.value;
  // The opening is back although the zero of the closed account is as old as before.
  expect(await opening()).toBe('100');
  // One kuruş is money enough: with an old balance on this closed account, the opening is lost
  // again.
  await balance(1, { bankAccountId: account('Paralı') });
  expect(await opening()).toBeNull();
});

// The overview and the daily view must name the same account. As long as no balance at all is
// known, neither lists anything; the first one entered, 50 in cash, makes the gap beside it worth
// naming.
test('an account without a balance is named beside the cash that is known', async () => {
  const { owner, repo, companyId, bankId, balance } = await testCash();
  saveWithHistory(bankAccounts, { companyId, bankId, label: 'Maaş', currency: 'TRY' }, repo);
  const named = async () => [
    (await owner.call('genelbakis.ozet', { companyId })).cash.excludedNotes,
    (await owner.call('dailyFinance.get', { companyId })).balanceIssues.map(({ message }) => message),
  ];
  expect(await named()).toEqual([[], []]);
  await balance(50_00);
  const lacking = [expect.stringContaining('Maaş hesabının TRY bakiyesi girilmemiş')];
  expect(await named()).toEqual([lacking, lacking]);
});

// The second company has a balance from 1 December, a limit, a payment and a collection, so that
// each of the views asked below has something of it to leave out.
test('a closed company’s cash and limits are gone, and an archived one leaves the view of all companies alone', async () => {
  const { owner, companyId, bankId, repo, balance, item } = await testCash();
  const { id } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await owner.call('accountBalances.create', {
    companyId: id,
    currency: 'TRY',
    totalMinor: 7_00,
    balanceDate: '2025-12-01',
  });
  const limit = {
    companyId: id,
    bankId,
    currency: 'TRY',
    source: 'manuel',
    reportDate: '2026-01-01',
  } as const;
  saveWithHistory(bankLimits, { ...limit, cashLimitMinor: 5 }, repo);
  await balance(100_00);
  await item('odeme', '2026-01-20', 30_00, { companyId: id });
  await item('tahsilat', '2026-01-20', 20_00, { companyId: id });
  const opening = async () => (await owner.call('cashPlan.get', {})).currencies[0]?.opening.value;
  // One outdated balance is enough to leave the opening of all companies unknown, even with the
  // fresh 100 of the other company.
  expect(await opening()).toBeNull();
  // Nobody can enter a newer balance of a closed company: it has none left.
  const reason = 'Faaliyet bitti';
  const { version } = await owner.call('companies.setStatus', { id, version: 1, status: 'kapali', reason });
  expect(await opening()).toBe('100');
  expect((await owner.call('genelbakis.ozet', {})).limits.currencies).toEqual([]);
  // With the closed company's 30 to pay and 20 to collect still counted, this would be 90.
  expect((await owner.call('dailyFinance.get', {})).forecast.byCurrency[0]?.projected.value).toBe('100');
  // Archiving takes the version that closing returned; the record has moved on from version 1.
  await owner.call('companies.archive', { id, version, reason });
  expect(await owner.call('accountBalances.overview', {})).toMatchObject({ accounts: [{ companyId }] });
});

test('an overdue payment belongs to the current month’s gap, an overdue collection to none', async () => {
  const { core, owner, companyId, item } = await testCash();
  await item('odeme', '2025-12-22', 75_000_00, { currency: 'USD' });
  await item('tahsilat', '2025-12-22', 9_000_00, { currency: 'USD' });
  await item('tahsilat', '2026-01-30', 30_000_00, { currency: 'USD' });
  const { rows } = await owner.call('fxGap.get', { companyId });
  // The late 75000 is still to be paid and falls in the current month: 75000 less the 30000 due on
  // the 30th leaves 45000. The late 9000 is left out, since nobody knows whether it will come.
  expect(rows).toMatchObject([{ month: '2026-01', currency: 'USD', gap: { value: '45000' } }]);
  // Due on the Saturday that ended a month, it comes on the Monday after it.
  await item('tahsilat', '2026-01-31', 4_000_00, { currency: 'USD' });
  core.setNow('2026-02-02T09:00:00.000Z');
  const [february] = (await owner.call('fxGap.get', { companyId })).rows;
  // The late payment has moved along into February. The 30000 of 30 January is overdue by now and
  // no longer counted, while the 4000 shifted to Monday the 2nd is: 75000 - 4000 = 71000.
  expect(february).toMatchObject({ month: '2026-02', gap: { value: '71000' } });
});

// Counterparties are written in several forms, in capitals, shortened or with another legal form,
// and must still be recognised as the sister company.
test('what a sister company pays late comes in on the same day; another firm’s money isn’t counted on', async () => {
  const { owner, companyId, balance, item, cheque } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece Un Sanayi A.Ş.' });
  await balance(1_000_00);
  await balance(100_00, { companyId: sister });
  await item('odeme', '2026-01-05', 300_00, { counterparty: 'ECE UN' });
  await item('tahsilat', '2025-12-31', 300_00, { companyId: sister, counterparty: 'Ada Ltd. Şti.' });
  // Same day and amount as the sister's claim on the first company, but from an outside firm, so
  // this one must not be counted.
  await item('tahsilat', '2025-12-31', 300_00, { companyId: sister, counterparty: 'Can Yağ' });
  const paper = { chequeNo: '0017', dueDate: '2026-01-08', amountMinor: 50_00 };
  await cheque({ ...paper, direction: 'yazilan', counterparty: 'Ece Un San. A.Ş.' });
  await cheque({ ...paper, companyId: sister, counterparty: 'Ada' });
  const ends = async (scope: { companyId?: string }) => {
    const { forecast } = await owner.call('dailyFinance.get', scope);
    const { currencies } = await owner.call('cashPlan.get', scope);
    return [forecast.byCurrency[0]?.projected.value, currencies[0]?.weeks[0]?.closing.value];
  };
  // For the group the late payment and its collection cancel out, as do both sides of the cheque,
  // which leaves 1000 + 100.
  expect(await ends({})).toEqual(['1100', '1100']);
  // Alone, the first company still owes the late 300, hence 700. The plan also takes off the
  // cheque of 50 that is past its date, hence 650.
  expect(await ends({ companyId })).toEqual(['700', '650']);
  // Seen by herself, the sister doesn't count on late collections, not even on those from the
  // first company.
  expect(await ends({ companyId: sister })).toEqual(['100', '100']);
});

test('what a company pays its sister leaves the group’s money as it was', async () => {
  const { owner, companyId, balance, item, cheque } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece Un Sanayi A.Ş.' });
  await balance(1_000_00);
  await balance(100_00, { companyId: sister });
  // December's rent was paid, but its collection never noted.
  await item('odeme', '2026-01-20', 300_00, { counterparty: 'Ece Un' });
  // The one payment of 300 may cancel just one of these two collections; the one of December must
  // not be added as fresh money.
  for (const day of ['2025-12-20', '2026-01-20'])
    await item('tahsilat', day, 300_00, { companyId: sister, counterparty: 'Ada' });
  const { id: third } = await owner.call('companies.create', { code: 'IRI', name: 'Irmak Lojistik A.Ş.' });
  await balance(10_00, { companyId: third });
  const note = {
    issueDate: '2025-11-10',
    dueDate: '2026-01-22',
    amountMinor: 50_00,
    currency: 'TRY',
  } as const;
  // Number 5 stands on a note from an outside firm too, so the number alone doesn't tell which two
  // entries are one note.
  for (const own of [
    { noteNo: '5', companyId, direction: 'borc', counterparty: 'Ece Un' },
    { noteNo: '5', companyId: sister, direction: 'alacak', counterparty: 'Ada' },
    { noteNo: '5', companyId: sister, direction: 'alacak', counterparty: 'Can Yağ' },
    // The sister passed this one on.
    { noteNo: '6', companyId, direction: 'borc', counterparty: 'Ece Un' },
    { noteNo: '6', companyId: third, direction: 'alacak', counterparty: 'Ece Un' },
  ] as const)
    await owner.call('senet.create', { ...note, ...own });
  // Probable entries are left out here, which would tear a pair apart if one side is sure and the
  // other merely probable.
  const end = async (scenario?: { collectionRate: string }) => {
    const { currencies } = await owner.call('cashPlan.get', { includeProbable: false, scenario });
    return currencies[0]?.weeks.at(-1)?.closing.value;
  };
  // The three balances alone, 1000 + 100 + 10: neither the rent nor the notes inside the group
  // change the sum.
  expect(await end()).toBe('1110');
  // One company plans it in parts, the other whole and unsure, or not at all.
  for (const day of ['2026-02-10', '2026-02-20'])
    await item('odeme', day, 40_00, { counterparty: 'ECE UN LTD.' });
  const whole = { companyId: sister, counterparty: 'Ada A.Ş.', probability: 'olasi' } as const;
  await item('tahsilat', '2026-02-15', 80_00, whole);
  // The first company has planned nothing for these 25, yet they would come out of its own money
  // and so add nothing.
  await item('tahsilat', '2026-03-02', 25_00, { ...whole, probability: 'kesin' });
  // A name that shares words with both companies but is neither of them: these 5 do leave the
  // group.
  await item('odeme', '2026-03-02', 5_00, { counterparty: 'Ada Un' });
  // A collection rate of one half must not shrink what a sister pays either, since the same money
  // would then leave in full and arrive by half. Both ways it is 1110 - 5.
  expect([await end(), await end({ collectionRate: '0.5' })]).toEqual(['1105', '1105']);
  // The one has given a cheque for it, the other awaits it as money.
  await cheque({ direction: 'yazilan', counterparty: 'Ece Un', amountMinor: 60_00 });
  await item('tahsilat', '2026-01-20', 60_00, { ...whole, probability: 'kesin' });
  expect(await end()).toBe('1105');
  // People call it so for short; with its legal form it is another firm's whole name.
  await item('odeme', '2026-03-02', 7_00, { counterparty: 'Ece' });
  await item('odeme', '2026-03-02', 2_00, { counterparty: 'Ece Ltd. Şti.' });
  // The 7 under the short name stay in the group, the 2 for the firm with the other legal form
  // leave it: 1105 - 2.
  expect(await end()).toBe('1103');
});

// The first company alone entered cheque 7, the sister alone cheque 8. Taken at face value they
// would move the sum by -100 and +30, but both are between sisters, so 2000 stands.
test('a cheque that only one of two sister companies entered stays in the group, unless it came from outside', async () => {
  const { owner, companyId, balance, cheque } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece' });
  for (const id of [companyId, sister]) await balance(1_000_00, { companyId: id });
  const end = async () => (await owner.call('cashPlan.get', {})).currencies[0]?.weeks.at(-1)?.closing.value;
  await cheque({ chequeNo: '7', direction: 'yazilan', counterparty: 'Ece', amountMinor: 100_00 });
  await cheque({ chequeNo: '8', companyId: sister, counterparty: 'Ada', amountMinor: 30_00 });
  expect(await end()).toBe('2000');
  // Now cheque 8 turns out to have come from an outside firm and to have been endorsed to the
  // sister. Its 30 are new money for the group and count once, at the sister's.
  const { id, version } = await cheque({ chequeNo: '8', counterparty: 'Can Yağ', amountMinor: 30_00 });
  await owner.call('cheques.setStatus', { companyId, id, version, status: 'ciro_edildi' });
  expect(await end()).toBe('2030');
});

// Each row keeps the view of its own company, so the 45000 still shows there. The total drops it,
// as it stays within the group, and keeps the 1000 that goes outside; the note explains why rows
// and total differ.
test('what only one company of a group noted for its sister is no gap of the group', async () => {
  const { owner, item } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece' });
  await item('odeme', '2026-01-20', 45_000_00, { currency: 'USD', counterparty: 'Ece' });
  await item('odeme', '2026-01-20', 1_000_00, {
    currency: 'USD',
    companyId: sister,
    counterparty: 'Can Yağ',
  });
  const { rows, totals, note } = await owner.call('fxGap.get', {});
  expect(rows.map(({ gap }) => gap.value).sort()).toEqual(['1000', '45000']);
  expect(totals).toMatchObject([{ payments: { value: '1000' }, gap: { value: '1000' } }]);
  expect(note).toContain('birbirine');
});

// Due yesterday against due today: the first is left to the note, the second is still counted. The
// note has to give both the number of such collections and their amount, with or without the
// currency sign.
test('an overdue collection is in no month of the currency gap, and named beside it', async () => {
  const { owner, companyId, item } = await testCash();
  await item('tahsilat', '2026-01-14', 37_212_19, { currency: 'EUR' });
  await item('tahsilat', '2026-01-15', 500_00, { currency: 'EUR' });
  const { totals, note } = await owner.call('fxGap.get', { companyId });
  expect([totals[0]?.collections.value, note]).toEqual(['500', expect.stringMatching(/^1 .*€?37\.212,19/)]);
});

// Both balances are of the 12th, so the payment settled on the 14th is in neither of them.
test('what one company has paid and its sister not noted yet still comes, until her balance holds it', async () => {
  const { owner, companyId, balance, item } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece' });
  for (const id of [companyId, sister]) await balance(1_000_00, { companyId: id, balanceDate: '2026-01-12' });
  const { id, version } = await item('odeme', '2026-01-14', 300_00, { counterparty: 'Ece' });
  await item('tahsilat', '2026-01-16', 300_00, { companyId: sister, counterparty: 'Ada' });
  const settled = { status: 'gerceklesti', settledOn: '2026-01-14' } as const;
  await owner.call('cashflowItems.setStatus', { id, companyId, version, ...settled });
  const projected = async () =>
    (await owner.call('dailyFinance.get', {})).forecast.byCurrency[0]?.projected.value;
  // The first company is down to 700, and the sister's 300 are still on their way: 700 + 1000 +
  // 300.
  expect(await projected()).toBe('2000');
  // Her new balance already holds the money. Her planned collection of the 16th is still open, but
  // adding it again would give 2300.
  await balance(1_300_00, { companyId: sister });
  expect(await projected()).toBe('2000');
});

// All these payments were settled on the 14th, after both balances. The first company paid 300 +
// 80 + 40 and a cheque of 50, in all 470, of which the sister noted just a part.
test('what only one of two sister companies noted as paid stays in the group while their balances are of different days', async () => {
  const { owner, companyId, balance, item, cheque } = await testCash();
  const { id: sister } = await owner.call('companies.create', { code: 'ECE', name: 'Ece' });
  await balance(1_000_00, { balanceDate: '2026-01-12' });
  await balance(1_000_00, { companyId: sister, balanceDate: '2026-01-13' });
  const settled = { companyId, version: 1, settledOn: '2026-01-14' };
  const ofSister = { companyId: sister, counterparty: 'Ada' };
  // Of the second one she noted both parts.
  for (const { id, companyId } of [
    await item('odeme', '2026-01-14', 300_00, { counterparty: 'Ece' }),
    await item('odeme', '2026-01-14', 80_00, { counterparty: 'Ece' }),
    await item('tahsilat', '2026-01-14', 55_00, ofSister),
    await item('tahsilat', '2026-01-14', 25_00, ofSister),
    // Here she left out from whom it came.
    await item('odeme', '2026-01-14', 40_00, { counterparty: 'Ece' }),
    await item('tahsilat', '2026-01-14', 40_00, { companyId: sister }),
  ])
    await owner.call('cashflowItems.setStatus', { ...settled, companyId, id, status: 'gerceklesti' });
  const written = await cheque({
    direction: 'yazilan',
    counterparty: 'Ece',
    dueDate: '2026-01-14',
    amountMinor: 50_00,
  });
  await owner.call('cheques.setStatus', { ...settled, id: written.id, status: 'odendi' });
  const projected = async () =>
    (await owner.call('dailyFinance.get', {})).forecast.byCurrency[0]?.projected.value;
  // What she didn't note, the 300 and the cheque, is still taken to have reached her. What she did
  // note, the 80 in two parts and the 40 without a name, must not come in twice.
  expect(await projected()).toBe('2000');
  // 1470 is her 1000 with the whole 470 in it. Against the 530 left at the first company the sum
  // is unchanged.
  await balance(1_470_00, { companyId: sister });
  expect(await projected()).toBe('2000');
});

test('the calendar, the forecast, the gaps and the plan tell one thing of what is to be paid', async () => {
  const { owner, companyId, product, balance } = await testCash();
  await balance(1_000_00);
  // The bank takes it from the account, though it counts as no cash loan.
  product({
    productType: 'DBS',
    cashNoncash: 'gayrinakdi',
    usedAmountMinor: 70_00,
    maturityDate: '2026-01-09',
  });
  // Its maturity has passed as well, but the follow-up date says when the payment is now expected.
  product({ usedAmountMinor: 300_00, maturityDate: '2026-01-09', followupDate: '2026-03-10' });
  const { overdue } = await owner.call('maturityCalendar.get', { companyId });
  expect(overdue).toHaveLength(2);
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  // Just the 70 is taken off: the 300 are expected on 10 March, past the thirty days.
  expect(forecast.byCurrency[0]?.projected.value).toBe('930');
  const { rows } = await owner.call('fxGap.get', { companyId, months: 3 });
  expect(rows.map(({ month, gap }) => [month, gap.value])).toEqual([
    ['2026-01', '70'],
    ['2026-03', '300'],
  ]);
  const { lines } = await owner.call('cashPlan.get', { companyId });
  // The overdue 70 is planned for today, as its own date lies in the past; the 300 stand on the
  // follow-up date.
  expect(lines.map(({ date, amountMinor }) => [date, amountMinor])).toEqual([
    ['2026-01-15', 70_00],
    ['2026-03-10', 300_00],
  ]);
});

test('gaps, density and the calendar place each payment in its month and day', async () => {
  const { owner, companyId, cheque } = await busyMonth();
  await cheque({ direction: 'yazilan', dueDate: '2026-01-17' });
  const { rows } = await owner.call('fxGap.get', { companyId, months: 2 });
  // January in lira is 110 + 230 + 370 + 410 + 19 = 1139, the overdue instalment included and the
  // late collection of 3000 not. February is 590 - 67 - 5000; a negative gap means that more comes
  // in than goes out.
  expect(rows.map(({ month, currency, gap }) => [month, currency, gap.value])).toEqual([
    ['2026-01', 'TRY', '1139'],
    ['2026-01', 'USD', '13'],
    ['2026-02', 'TRY', '-4477'],
  ]);

  const { days, maxCount } = await owner.call('paymentDensity.get', { companyId });
  // Index 20 is the 21st, the day with two payments. No dollar rate is set in this test, so the
  // day names the missing rate instead of giving a sum without the dollars.
  expect([days.length, maxCount, days[20]?.tryEquivalent.missing]).toEqual([31, 2, ['USD kuru']]);

  const { events } = await owner.call('maturityCalendar.get', { companyId, range: '30' });
  expect(events.slice(0, 3).map(({ kind, cashOutflow }) => [kind, cashOutflow])).toEqual([
    ['taksit', true],
    ['urun_vade', false],
    ['cek_yazilan', true],
  ]);
  // Three instalments, the guarantee, the cheque and the dollar product; the instalment of 14
  // February is out of range.
  expect(events).toHaveLength(6);
  // Starting at offset 5 leaves the sixth event alone, while total still counts all six and no
  // date follows.
  const rest = await owner.call('maturityCalendar.get', { companyId, range: '30', offset: 5 });
  expect(rest).toMatchObject({ total: 6, nextDate: null, events: [{ id: events[5]?.id }] });
  const { overdue } = await owner.call('maturityCalendar.get', { companyId });
  expect(overdue.map(({ dueDate }) => dueDate)).toEqual(['2026-01-05']);
});

test('what a letter of credit cost doesn’t change when it is closed', async () => {
  const { owner, companyId, product } = await testCash();
  const { id } = product({
    productType: 'Akreditif',
    cashNoncash: 'gayrinakdi',
    usedAmountMinor: 1_000_00,
    usedDate: '2025-12-01',
    maturityDate: '2026-02-28',
    commissionRate: '0.01',
    commissionPeriod: 'aylik',
    commissionStartDate: '2025-12-01',
  });
  await owner.call('payments.pay', {
    companyId,
    productId: id,
    sourceVersion: 1,
    amountMinor: 400_00,
    paidDate: '2025-12-20',
  });
  const ofJanuary = async () =>
    (await owner.call('financing.get', { companyId, months: 1 })).entries.map(
      ({ nativeMinor }) => nativeMinor,
    );
  // After the 400 paid in December, 600 are open through January; one per cent a month of that is
  // 6.
  expect(await ofJanuary()).toEqual([6_00]);
  // The payment has changed the product, so its current version is read again before it is closed.
  const [stored] = await owner.call('products.list', { companyId });
  await owner.call('products.setStatus', {
    companyId,
    id,
    version: stored?.version ?? 0,
    status: 'kapali',
    reason: 'Kalanı iptal edildi',
  });
  // Closing cancels the open 600 from now on, but must not lower the commission of a month in
  // which they were still open.
  expect(await ofJanuary()).toEqual([6_00]);
});

test('data issues come gravest first, and an instalment entered as paid is none', async () => {
  const { owner, repo, companyId, bankId, product } = await testCash();
  const { id: productId } = product({ installmentFrequency: 'aylik' });
  // Each instalment totals 100. The first is entered as fully paid and raises nothing; the second,
  // with 40 paid, doesn't match its payments; the third has more principal than its total.
  const plan = [{ paidMinor: 100 }, { paidMinor: 40 }, { principalMinor: 101 }];
  for (const [before, values] of plan.entries())
    saveWithHistory(
      installments,
      { productId, seqNo: before + 1, dueDate: '2026-03-01', totalMinor: 100, ...values },
      repo,
    );
  // This one product raises two issues, as it has neither a plan nor a rate for its currency.
  product({ installmentFrequency: 'aylik', currency: 'EUR' });
  saveWithHistory(
    bankLimits,
    {
      companyId,
      bankId,
      currency: 'TRY',
      source: 'manuel',
      reportDate: '2026-01-01',
      cashLimitMinor: 5,
      cashRiskMinor: 6,
    },
    repo,
  );
  const { issues } = await owner.call('attention.get', { companyId });
  // The order is part of the check, so it isn't sorted here: it runs from the impossible split of
  // an instalment down to a risk of 6 over a limit of 5.
  expect(issues.map(({ code }) => code)).toEqual([
    'taksit_dagilimi_gecersiz',
    'kur_eksik',
    'odenen_uyusmuyor',
    'plan_eksik',
    'risk_limiti_asiyor',
  ]);
});

test('of a bounced cheque that a bank had discounted it is said that the bank takes its money back', async () => {
  const { core, owner, companyId, cheque } = await testCash();
  const { id } = await cheque({ dueDate: '2026-02-10' });
  const mark = (version: number, status: 'karsiliksiz' | 'tahsil_edildi') =>
    owner.call('cheques.setStatus', { companyId, id, version, status, reason: 'Banka bildirdi' });
  // Marked as collected on 15 January though due on 10 February: money received before the due
  // date is what tells that the bank had discounted it.
  await mark(1, 'tahsil_edildi');
  core.setNow('2026-02-11T09:00:00.000Z');
  await mark(2, 'karsiliksiz');
  const issues = async () =>
    (await owner.call('attention.issues', { companyId })).map(({ message }) => message);
  expect(await issues()).toEqual([expect.stringContaining('bedelini geri alır')]);
});

test('an ended policy and a bounced cheque are named today until they are settled', async () => {
  const { owner, companyId, bankId, cheque } = await testCash();
  const codes = async () =>
    (await owner.call('attention.get', { companyId })).issues.map(({ code }) => code).sort();
  const { id } = await cheque();
  const mark = (version: number, status: 'karsiliksiz' | 'tahsil_edildi') =>
    owner.call('cheques.setStatus', { companyId, id, version, status, reason: 'Banka bildirdi' });
  await mark(1, 'karsiliksiz');
  const { id: linkedCollateralId } = await owner.call('collaterals.create', {
    companyId,
    bankId,
    currency: 'TRY',
    collateralType: 'ipotek',
    amountMinor: 100,
    startDate: '2025-01-01',
  });
  const policy = (policyNo: string, startDate: string, endDate: string) =>
    owner.call('insurances.create', {
      companyId,
      currency: 'TRY',
      insurer: 'Pusula',
      policyNo,
      insuredMinor: 100,
      premiumMinor: 10,
      startDate,
      endDate,
      linkedCollateralId,
    });
  // This policy ended yesterday and covers the collateral that the later ones are linked to as
  // well.
  await policy('1', '2025-01-14', '2026-01-14');
  // It leaves two months without insurance.
  await policy('3', '2026-03-15', '2027-03-15');
  expect(await codes()).toEqual(['cek_karsiliksiz', 'police_bitti']);
  // attention.get only shows issues; this call also records them, so the findings can be counted.
  await owner.call('attention.issues', { companyId });
  const findings = async () => (await owner.call('bulgu.liste', { companyId })).items.length;
  expect(await findings()).toBe(2);
  // Begins on the day the first one ended and so closes the gap in the insurance.
  await policy('2', '2026-01-14', '2027-01-14');
  await mark(2, 'tahsil_edildi');
  // No one asks for attention.issues again: correcting the records has the company judged anew,
  // and both findings go. They are read before the codes, so the answer of attention.get has no
  // part in it.
  expect([await findings(), await codes()]).toEqual([0, []]);
});

// The user may sign in and call the procedure, but has no company in scope; the list is then empty
// rather than refused.
test('a user is offered only the accounts of his companies', async () => {
  const { core, repo, companyId, bankId } = await testCash();
  saveWithHistory(bankAccounts, { companyId, bankId, label: 'Vadesiz', currency: 'TRY' }, repo);
  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [] });
  expect((await stranger.call('nakitLookups.get', {})).accounts).toEqual([]);
});

// Each report is checked by one sentence or figure that depends on the records of busyMonth, or by
// its words for having nothing to show. The shortfall of 222 is the same as in the forecast test
// above.
test.each([
  [GUNLUK_FINANS_REPORT_CODE, {}, 'TRY: 30 gün sonunda −222,00 ₺ açık bekleniyor'],
  [BUGUN_DIKKAT_REPORT_CODE, {}, 'Geciken 1 ödeme var'],
  [VADE_TAKVIMI_REPORT_CODE, { aralik: 'all' }, 'Ziraat · Taksitli kredi · 1. taksit / 5'],
  [ODEME_YOGUNLUGU_REPORT_CODE, { ay: '2026-02' }, '590,00'],
  [
    ODEME_YOGUNLUGU_REPORT_CODE,
    { ay: '2026-03' },
    'Mart 2026 ayında seçilen süzgeçlerle vadesi gelen ödeme yok.',
  ],
  [FAIZ_KOMISYON_REPORT_CODE, {}, 'EUR manuel komisyon için güncel TCMB satış kuru bekleniyor'],
  [ODEME_TALEPLERI_REPORT_CODE, {}, 'Seçilen durumda ödeme talebi yok.'],
])('the report %s %o tells its figures', async (code, params, text) => {
  const { owner, companyId, bankId } = await busyMonth();
  // Needed by the commission report alone: it is in euros, for which no rate has been set, so the
  // report has to say so.
  await owner.call('manualCommissions.create', {
    companyId,
    bankId,
    currency: 'EUR',
    year: 2026,
    month: 2,
    amountMinor: 5_00,
  });
  expect(await reportText(owner, code, { sirket: companyId, ...params })).toContain(text);
});

test('a promise counts for everybody, but names its customer only to who may read customers’ files', async () => {
  const { core, owner, companyId, balance } = await testCash();
  await balance(1_00);
  // 80 lira are 8000 minor units, the figure searched for in the answers below.
  const promise = { companyId, unvan: 'Gizli Müşteri', tarih: '2026-01-20', tutarMinor: 80_00 };
  await owner.call('tahsilatSozu.ekle', promise);
  // Four views are turned into one text, so the name is found in whatever field or note it might
  // slip into.
  const answers = async (user: typeof owner) =>
    JSON.stringify([
      await user.call('dailyFinance.get', { companyId }),
      await user.call('fxGap.get', { companyId }),
      await user.call('cashPlan.get', { companyId }),
      await user.call('genelbakis.ozet', { companyId }),
    ]);
  // This user sees all companies but lacks the module for customers' files. The amount must reach
  // him all the same, or his forecast would differ from the owner's.
  const clerk = await core.signedIn('finans', { allCompanies: true, modules: ['nakit', 'analiz', 'rapor'] });
  const seen = await answers(clerk);
  expect(seen).toContain('8000');
  expect(seen).not.toContain('Gizli');
  expect(await answers(owner)).toContain('Gizli Müşteri');
});

// Zero would claim that the company is known to have no money; null says that nothing is known.
test('a company without any record has no sure money, not even none', async () => {
  const { owner, companyId } = await testCash();
  const { forecast } = await owner.call('dailyFinance.get', { companyId });
  expect(forecast.tryEquivalent).toMatchObject({ balance: { value: null }, projected: { value: null } });
});
