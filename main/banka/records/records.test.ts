/*
 * Runs the bank records through their public calls on a test core, from the rules for a single
 * field to sums, alerts and histories that draw on several services. Most tests start from a
 * company with a ready portfolio, sign in the roles they need and check either the result or the
 * field at which a call is refused. Records carry a version that a change raises, so the numbers
 * passed along depend on the order of the calls before them. Amounts are in minor units: 100_00
 * stands for 100.00.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { addPortfolio } from '../../testing/test-portfolio.ts';
import { scanBankaAlerts } from '../alerts.ts';

/**
 * Each test gets a core and a company of its own, so the versions of its records start from a
 * known state.
 */
async function portfolio() {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  return { core, call, companyId, ...(await addPortfolio(call, companyId)) };
}

/**
 * toMatchObject compares the length of arrays too, so the error must hold this one issue and no
 * second.
 */
const atField = (path: string, words: string) => ({
  details: { issues: [{ path, message: expect.stringContaining(words) }] },
});
const reason = 'Deneme gerekçesi';

test('only an owner or a manager changes banks; a closed bank keeps its records but takes no new ones', async () => {
  const { core, call, companyId, banks, spot } = await portfolio();
  const clerk = await core.signedIn('finans');
  await expect(clerk.call('banks.create', { name: 'Yeni', shortName: 'Yeni' })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  await call('banks.setStatus', { id: banks.kuzey, version: 1, status: 'kapali', reason });

  // The same fields serve both calls. Creating fails because the bank is closed; updating passes
  // because the stored loan already stands at that bank.
  const product = { companyId, bankId: banks.kuzey, currency: 'TRY', productType: 'Spot kredi' };
  await expect(call('products.create', product)).rejects.toMatchObject(
    atField('bankId', 'kapalı veya arşivde'),
  );
  expect(await call('products.update', { ...product, id: spot.id, version: 1 })).toMatchObject({
    cashNoncash: 'nakit',
    version: 2,
  });
});

test('a closed bank has neither limits nor offers left', async () => {
  const { call, companyId } = await portfolio();
  const { id: bankId } = await call('banks.create', { name: 'Ova Bank', shortName: 'Ova' });
  const own = { companyId, bankId, currency: 'USD' };
  await call('bankLimits.create', { ...own, reportDate: '2026-01-05', totalLimitMinor: 900 });
  await call('offers.create', { ...own, amountMinor: 100_00, termMonths: 12, nominalRate: '0.1' });
  // A function, so the same two figures can be read before and after the bank is closed.
  const left = async () => [
    (await call('bankRisk.analysis', { companyId, currency: 'USD' })).limitCount,
    (await call('offers.compare', { companyId, bankId })).groups.length,
  ];
  expect(await left()).toEqual([1, 1]);
  await call('banks.setStatus', { id: bankId, version: 1, status: 'kapali', reason });
  expect(await left()).toEqual([0, 0]);
});

test('whoever sees one company closes no bank at which another one has its money', async () => {
  const { core, call, companyId } = await portfolio();
  const { id: other } = await call('companies.create', { code: 'BORA', name: 'Bora' });
  const { id: bankId } = await call('banks.create', { name: 'Ova Bank', shortName: 'Ova' });
  // This manager sees only Bora, while the balance below belongs to Ada. The closing has to be
  // refused over money he can't see.
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other] });
  // Both attempts send version 1, which works because the refused one changes nothing.
  const close = () => manager.call('banks.setStatus', { id: bankId, version: 1, status: 'kapali', reason });
  const balance = { companyId, bankId, currency: 'TRY', balanceDate: '2026-01-14' };
  // One minor unit is enough to keep the bank open.
  const { id, version } = await call('accountBalances.create', { ...balance, totalMinor: 1 });
  await expect(close()).rejects.toThrow('onların parası da 0 sayılır');
  // An archived balance no longer counts, and nothing else of Ada is at this bank.
  await call('accountBalances.setStatus', { companyId, id, version, status: 'arsiv', reason });
  expect(await close()).toMatchObject({ status: 'kapali' });
});

test('a loan whose interest begins too late is told so beside that date', async () => {
  const { call, companyId, banks } = await portfolio();
  const loan = {
    companyId,
    bankId: banks.liman,
    currency: 'TRY',
    productType: 'Spot kredi',
    dayBasis: 360,
    interestRate: '0.4',
    ratePeriod: 'yillik',
    usedDate: '2026-01-05',
    maturityDate: '2026-02-05',
  } as const;
  // The first loan gives no day on which interest begins. The second gives the maturity itself,
  // which would leave no day to bear interest. Both are refused at the same field.
  await expect(call('products.create', loan)).rejects.toMatchObject(
    atField('interestStartDate', 'işlemeye başladığı'),
  );
  await expect(call('products.create', { ...loan, interestStartDate: '2026-02-05' })).rejects.toMatchObject(
    atField('interestStartDate', 'vade tarihinden önce'),
  );
});

test('a limit and a merchant stand once, also when one comes back from the archive', async () => {
  const { call, companyId, banks } = await portfolio();
  const [limit] = await call('bankLimits.list', { companyId, bankId: banks.liman });
  const [merchant] = await call('merchants.list', { companyId });
  // Narrows the types and makes a lacking sample record fail with a clear message.
  if (!limit || !merchant) throw new Error('Örnek kayıt yok.');
  await expect(call('bankLimits.create', limit)).rejects.toMatchObject(
    atField('bankId', 'güncel bir limit kaydı var'),
  );
  // The day after the test's today, so it is the earliest date that must be refused.
  await expect(call('bankLimits.update', { ...limit, reportDate: '2026-01-16' })).rejects.toMatchObject(
    atField('reportDate', 'bugünden sonra'),
  );
  await expect(call('merchants.create', merchant)).rejects.toMatchObject(
    atField('merchantNo', 'zaten kayıtlı'),
  );

  await call('bankLimits.setStatus', { ...limit, status: 'arsiv', reason });
  await call('merchants.setStatus', { ...merchant, status: 'arsiv', reason });
  // Archiving raised the version to 2, so the refusal comes from the lock and not from an outdated
  // version.
  await expect(call('bankLimits.update', { ...limit, version: 2 })).rejects.toThrow(
    'Arşivdeki limit kaydı düzenlenemez',
  );
  // The archived records don't stand in the way of new ones with the same scope and numbers.
  await call('bankLimits.create', limit);
  await call('merchants.create', merchant);
  const back = { version: 2, status: 'aktif', reason } as const;
  // The new records hold the places now, so the old ones can't come back.
  await expect(call('bankLimits.setStatus', { ...limit, ...back })).rejects.toThrow(
    'güncel bir limit kaydı var',
  );
  await expect(call('merchants.setStatus', { ...merchant, ...back })).rejects.toThrow('zaten kayıtlı');
  expect(await call('bankLimits.list', { companyId })).toHaveLength(2);
});

test('the records of an archived company stay as they are', async () => {
  const { call, companyId, spot, loan, covenant, process } = await portfolio();
  await call('companies.archive', { id: companyId, version: 1, reason });
  const lines = [{ dueDate: '2026-05-05', totalMinor: 5 }];
  const payment = { companyId, productId: spot.id, sourceVersion: 1, paidDate: '2026-01-14' };
  // The calls are wrapped in functions so that each starts only when the loop reaches it. Started
  // together, later ones could reject before anything awaits them.
  for (const write of [
    () => call('products.update', { ...spot, dayBasis: 360 }),
    () => call('covenants.update', covenant),
    () => call('installments.replacePlan', { companyId, productId: loan.id, productVersion: 2, lines }),
    () => call('bankProcesses.addNote', { processId: process.id, kind: 'not', text: 'Görüşüldü' }),
    () => call('payments.pay', { ...payment, amountMinor: 5 }),
  ])
    await expect(write()).rejects.toThrow('Arşivdeki şirkete kayıt eklenemez');
});

test('references stay within the company, and a restricted user sees only his own', async () => {
  const { core, call, banks, spot, process, installments } = await portfolio();
  // A second company, while the loan and the process used below belong to the first.
  const { id: companyId } = await call('companies.create', { code: 'BORA', name: 'Bora' });
  const guarantee = { companyId, productId: spot.id, guarantor: 'Kefil', currency: 'TRY' };
  await expect(call('guarantees.create', guarantee)).rejects.toMatchObject(
    atField('productId', 'bu şirkette bulunamadı'),
  );
  const renewal = { companyId, title: 'Limit', renewalDate: '2026-03-01', processId: process.id };
  await expect(call('renewals.create', renewal)).rejects.toMatchObject(
    atField('processId', 'bu şirkette bulunamadı'),
  );
  const pledge = {
    companyId,
    bankId: banks.ova,
    collateralType: 'rehin',
    currency: 'TRY',
    amountMinor: 5,
  } as const;
  // The appraisal is dropped because a 'rehin' isn't an 'ipotek'; the call itself succeeds.
  expect(await call('collaterals.create', { ...pledge, appraisalMinor: 9 })).toMatchObject({
    appraisalMinor: null,
  });

  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [companyId] });
  // A list leaves out foreign records without an error, whereas asking for the history of one
  // given record is refused.
  expect(await stranger.call('products.list', {})).toEqual([]);
  const history = stranger.call('bankHistory.list', {
    table: 'installments',
    recordId: installments[0]?.id ?? '',
  });
  await expect(history).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('a plan is replaced in date order until something is paid, then corrected one instalment at a time', async () => {
  const { call, companyId, banks } = await portfolio();
  const fields = { companyId, bankId: banks.ova, currency: 'USD', productType: 'Taksitli ticari kredi' };
  await expect(call('products.create', fields)).rejects.toMatchObject(
    atField('installmentFrequency', 'taksit sıklığını'),
  );
  const { id: productId } = await call('products.create', { ...fields, installmentFrequency: 'aylik' });
  // The product's version comes first because each new plan raises it.
  const replace = (
    productVersion: number,
    ...lines: { dueDate: string; totalMinor: number; paid?: boolean }[]
  ) => call('installments.replacePlan', { companyId, productId, productVersion, lines });

  await replace(1, { dueDate: '2027-01-01', totalMinor: 1 });
  // The first plan raised the product to version 2, so a second one sent with version 1 is
  // outdated.
  await expect(replace(1, { dueDate: '2027-01-01', totalMinor: 2 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  // The lines are given out of order on purpose: March comes first, and February is already paid.
  const { product, installments } = await replace(
    2,
    { dueDate: '2026-03-01', totalMinor: 700_00 },
    { dueDate: '2026-02-01', totalMinor: 500_00, paid: true },
  );
  // The loan takes its maturity from the latest instalment, not from the last line sent.
  expect(product.maturityDate).toBe('2026-03-01');
  // One paid line is enough to refuse a whole new plan, even with the right version.
  await expect(replace(3, { dueDate: '2026-05-01', totalMinor: 3 })).rejects.toThrow(
    'ödeme kaydı olan taksitler var',
  );

  // The first instalment is the paid one of February, which shows that the plan was sorted by
  // date.
  const [paid] = installments;
  if (!paid) throw new Error('Taksit yok.');
  const correct = (changes: object) => call('installments.update', { ...paid, companyId, ...changes });
  await call('periods.closeMonth', { companyId, month: '2025-12', reason });
  // The instalment's own month is open; the refusal is about the closed month it would move into.
  await expect(correct({ dueDate: '2025-12-31' })).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // 500.00 is already paid, so the amount can't fall below that, not even by 0.01.
  await expect(correct({ totalMinor: 499_99 })).rejects.toMatchObject(atField('totalMinor', '500,00 $'));
  // With 500.00 paid of 560.00 the instalment is only partly paid. It keeps seqNo 1 although it
  // now falls due after the March one.
  expect(await correct({ totalMinor: 560_00, dueDate: '2026-04-01' })).toMatchObject({
    seqNo: 1,
    status: 'kismi',
  });

  // What remains is 700 for March plus 60 for April, 760 in all. The next due date is March, and
  // the maturity has followed the moved instalment to April.
  expect(await call('products.list', { companyId, currency: 'USD', bankId: banks.ova })).toContainEqual(
    expect.objectContaining({
      maturityDate: '2026-04-01',
      nextDueDate: '2026-03-01',
      remaining: expect.objectContaining({ value: '760' }),
    }),
  );
  // Version 4 follows from the creation, two plans and one corrected instalment.
  const edited = { ...fields, id: productId, version: 4, installmentFrequency: 'aylik' } as const;
  // With a plan in place the entered maturity is ignored, and the last instalment still decides.
  expect(await call('products.update', { ...edited, maturityDate: '2030-01-01' })).toMatchObject({
    maturityDate: '2026-04-01',
  });
  const [latest] = await call('bankHistory.list', { table: 'installments', recordId: paid.id });
  expect(latest?.changes.map(({ label, before, after }) => `${label}: ${before} → ${after}`)).toEqual([
    'Durum: Ödendi → Kısmen ödendi',
    'Vade: 01.02.2026 → 01.04.2026',
    'Taksit tutarı: 500,00 $ → 560,00 $',
  ]);
  // The plan's file called it paid, but it wasn't.
  const unpaid = { version: 2, totalMinor: 560_00, dueDate: '2026-04-01', paidMark: 'odenmedi' };
  expect(await correct(unpaid)).toMatchObject({ paidMinor: 0, status: 'bekliyor' });
});

test('a risk that is corrected after a payment holds it already; later payments lower it', async () => {
  const { call, companyId, banks } = await portfolio();
  const fields = { companyId, bankId: banks.ova, currency: 'TRY', productType: 'Spot kredi' };
  const { id } = await call('products.create', { ...fields, currentRiskMinor: 1000_00 });
  const pay = async (sourceVersion: number, paidDate: string, amountMinor: number) =>
    (await call('payments.pay', { companyId, productId: id, sourceVersion, paidDate, amountMinor }))
      .remainingMinor;
  // Payments don't raise the product's version, so both send sourceVersion 1: 1,000 − 200 = 800,
  // then 800 − 100 = 700.
  expect(await pay(1, '2026-01-12', 200_00)).toBe(800_00);
  expect(await pay(1, '2026-01-15', 100_00)).toBe(700_00);
  // No risk date is sent, so the corrected figure is dated to the day of the correction.
  const corrected = { ...fields, id, version: 1, currentRiskMinor: 690_00 };
  expect(await call('products.update', corrected)).toMatchObject({ riskDate: '2026-01-15' });
  // The 690 already holds the earlier 300, so only this payment comes off: 690 − 90 = 600. It
  // counts although it falls on the risk date itself, because it was entered after the correction.
  expect(await pay(2, '2026-01-15', 90_00)).toBe(600_00);

  const revolving = { ...fields, productType: 'Rotatif kredi', currentRiskMinor: 1000_00 };
  const drawn = await call('products.create', { ...revolving, riskDate: '2026-01-02' });
  const payment = { companyId, productId: drawn.id, paidDate: '2026-01-15', amountMinor: 400_00 };
  await call('payments.pay', { ...payment, sourceVersion: 1 });
  // The figure is again 1,000 but its date moves to the day of the payment. It then holds the 400
  // already, so the risk is 1,000 and not 600.
  await call('products.update', { ...revolving, id: drawn.id, version: 1, riskDate: '2026-01-15' });
  const again = (await call('products.list', { companyId })).find((one) => one.id === drawn.id);
  expect(again?.risk.value).toBe('1000');
});

// The result must be the same whether the risk is left to be derived or was entered as 1,000.
test.each([undefined, 1000_00])(
  'an amended letter of credit still owes what was not paid of it, with an entered risk of %s',
  async (currentRiskMinor) => {
    const { core, call, companyId, banks } = await portfolio();
    const letter = { companyId, bankId: banks.ova, currency: 'USD', productType: 'Akreditif' };
    const entered = { ...letter, currentRiskMinor, usedDate: '2026-01-05', riskDate: '2026-01-05' };
    const opened = { ...entered, usedAmountMinor: 1000_00, maturityDate: '2026-02-20' };
    const { id } = await call('products.create', opened);
    const payment = { companyId, productId: id, sourceVersion: 1, paidDate: '2026-01-15' };
    await call('payments.pay', { ...payment, amountMinor: 400_00 });
    // The amendment comes five days after the payment, so the two can't be confused by falling on
    // one day.
    core.setNow('2026-01-20T09:00:00.000Z');
    const amended = { usedAmountMinor: 1200_00, maturityDate: '2026-03-20' };
    await call('products.update', { ...entered, ...amended, id, version: 1 });
    // The amended amount less what was paid: 1,200 − 400 = 800.
    expect((await call('products.list', { companyId })).find((one) => one.id === id)?.risk.value).toBe('800');
  },
);

test('a letter of guarantee that is reduced bears the smaller risk', async () => {
  const { core, call, companyId, banks } = await portfolio();
  const letter = { companyId, bankId: banks.ova, currency: 'TRY', productType: 'Teminat mektubu' };
  const entered = { ...letter, currentRiskMinor: 1000_00, riskDate: '2026-01-05' };
  const { id } = await call('products.create', { ...entered, usedAmountMinor: 1000_00 });
  core.setNow('2026-01-20T09:00:00.000Z');
  // The form still sends the old risk of 1,000. Since the letter now stands at 600, the risk
  // follows it and is dated to the day of the change.
  const reduced = await call('products.update', { ...entered, usedAmountMinor: 600_00, id, version: 1 });
  expect(reduced).toMatchObject({ currentRiskMinor: 600_00, riskDate: '2026-01-20' });
});

test('a loan that is turned into instalments goes on with what was left, until the last of them is paid', async () => {
  const { call, companyId, banks } = await portfolio();
  const fields = {
    companyId,
    bankId: banks.ova,
    currency: 'TRY',
    currentRiskMinor: 1000_00,
    usedDate: '2026-01-02',
  };
  const { id: productId } = await call('products.create', { ...fields, productType: 'Spot kredi' });
  const payment = { companyId, productId, paidDate: '2026-01-12' };
  await call('payments.pay', { ...payment, sourceVersion: 1, amountMinor: 400_00 });
  // Kept under a name of its own because it is reversed further down.
  const { payment: mistaken } = await call('payments.pay', {
    ...payment,
    sourceVersion: 1,
    amountMinor: 50_00,
  });
  const byPlan = { productType: 'Taksitli ticari kredi', installmentFrequency: 'aylik' } as const;
  // The loan keeps its id and its payments; only its type changes and a payment frequency is
  // added.
  await call('products.update', { ...fields, ...byPlan, id: productId, version: 1 });
  const plan = (dueDate: string) =>
    call('installments.replacePlan', {
      companyId,
      productId,
      productVersion: 2,
      lines: [{ dueDate, totalMinor: 650_00 }],
    });
  // An instalment can't fall due before the loan was used on 2 January 2026.
  await expect(plan('2025-02-12')).rejects.toThrow('kullanım tarihinden (02.01.2026) önce olamaz');
  const { installments } = await plan('2026-02-12');
  const risk = async () =>
    (await call('products.list', { companyId })).find(({ id }) => id === productId)?.risk.value;
  // 1,000 − 400 − 50 = 550. The plan's 650 is what will be paid, not the risk.
  expect(await risk()).toBe('550');
  await call('payments.reverse', { companyId, id: mistaken.id, version: 1, reason: 'Yanlış girildi' });
  // The reversed 50 comes back, although it was paid before the loan changed its type.
  expect(await risk()).toBe('600');
  const installmentId = installments[0]?.id;
  // The version here is that of the instalment; the product itself has moved on. Paying the last
  // instalment brings the risk to 0 and not below, although 650 is more than the 600 left.
  await call('payments.pay', { ...payment, installmentId, sourceVersion: 1, amountMinor: 650_00 });
  expect(await risk()).toBe('0');
});

test('a paid instalment lowers the risk by its principal, until the bank’s own figure is entered', async () => {
  const { call, companyId, banks } = await portfolio();
  const loan = {
    companyId,
    bankId: banks.ova,
    currency: 'TRY',
    productType: 'Taksitli ticari kredi',
    installmentFrequency: 'aylik',
  } as const;
  const { id: productId } = await call('products.create', { ...loan, usedAmountMinor: 1000_00 });
  // Two payments of 576.19 repay 1,000 at 10 % a month.
  const lines = ['2026-01-12', '2026-02-12'].map((dueDate) => ({ dueDate, totalMinor: 576_19 }));
  const { installments } = await call('installments.replacePlan', {
    companyId,
    productId,
    productVersion: 1,
    lines,
  });
  const [first] = installments;
  const stored = async () => (await call('products.list', { companyId })).find(({ id }) => id === productId);
  const payment = { companyId, productId, installmentId: first?.id, paidDate: '2026-01-12' };
  await call('payments.pay', { ...payment, sourceVersion: 1, amountMinor: 576_19 });
  // Of the 576.19, 100 is a month's interest on 1,000 and 476.19 is principal, which leaves
  // 523.81. The split is worked out from the plan, so the figure is only an estimate.
  expect((await stored())?.risk).toMatchObject({ value: '523.81', status: 'tahmini' });
  const version = (await stored())?.version ?? 0;
  await call('products.update', { ...loan, id: productId, version, currentRiskMinor: 520_00 });
  // An entered figure replaces the estimate and counts as certain.
  expect((await stored())?.risk).toMatchObject({ value: '520', status: 'kesin' });
});

test('an instalment that stayed unpaid in a closed month can be put off, and nothing else of it changes', async () => {
  const { call, companyId, banks } = await portfolio();
  const { id: productId } = await call('products.create', {
    companyId,
    bankId: banks.ova,
    currency: 'TRY',
    productType: 'Taksitli ticari kredi',
    installmentFrequency: 'aylik',
  });
  // Both fall due in the month that is closed below, one of them unpaid and one marked as paid.
  const lines = [
    { dueDate: '2025-12-20', totalMinor: 500_00 },
    { dueDate: '2025-12-21', totalMinor: 300_00, paid: true },
  ];
  const plan = await call('installments.replacePlan', { companyId, productId, productVersion: 1, lines });
  await call('periods.closeMonth', { companyId, month: '2025-12', reason });
  const [due, marked] = plan.installments;
  if (!due || !marked) throw new Error('Taksit yok.');
  const unpaid = { ...marked, companyId, paidMark: 'odenmedi' } as const;
  // Taking back the paid mark is allowed in the closed month, but not together with a new amount.
  await expect(call('installments.update', { ...unpaid, totalMinor: 200_00 })).rejects.toMatchObject({
    code: 'AY_KAPALI',
  });
  expect(await call('installments.update', unpaid)).toMatchObject({ status: 'bekliyor' });
  const correction = { ...due, companyId, dueDate: '2026-02-20' };
  // Likewise the due date may move out of the closed month only if the amount stays at 500.00.
  await expect(call('installments.update', { ...correction, totalMinor: 600_00 })).rejects.toMatchObject({
    code: 'AY_KAPALI',
  });
  expect(await call('installments.update', correction)).toMatchObject({ dueDate: '2026-02-20' });
});

test('a maturity that moves drops the day to which the old one was put off', async () => {
  const { call, companyId, banks } = await portfolio();
  const fields = { companyId, bankId: banks.ova, currency: 'TRY', productType: 'Spot kredi' };
  const putOff = { ...fields, maturityDate: '2026-01-10', followupDate: '2026-01-16' };
  const { id } = await call('products.create', putOff);
  const update = async (version: number, changes: object) =>
    (await call('products.update', { ...putOff, id, version, ...changes })).followupDate;
  // The maturity is unchanged, so the day it was put off to stays.
  expect(await update(1, { note: 'Yalnız not' })).toBe('2026-01-16');
  // The old follow-up date is sent along again but belonged to the maturity of 10 January, so it
  // is dropped.
  expect(await update(2, { maturityDate: '2026-03-10' })).toBeNull();
  // The maturity is the same as in the call before, so a new follow-up date is kept.
  expect(await update(3, { maturityDate: '2026-03-10', followupDate: '2026-03-12' })).toBe('2026-03-12');
});

test('an offer’s fee that eats up its credit is refused at the fee, and its rate at the rate', async () => {
  const { call, companyId, banks } = await portfolio();
  const terms = { companyId, bankId: banks.liman, currency: 'TRY', amountMinor: 100_00, termMonths: 12 };
  // The fee equals the credit of 100.00, so nothing would be paid out.
  const offer = { ...terms, nominalRate: '0.4', upfrontFeeMinor: 100_00 };
  await expect(call('offers.create', offer)).rejects.toMatchObject(
    atField('upfrontFeeMinor', 'kredi tutarından küçük'),
  );
  // The fee is set to 0 so that the rate is the only fault left. Rates are fractions: '0.4' is 40
  // %, '99' is 9,900 %.
  await expect(
    call('offers.create', { ...offer, upfrontFeeMinor: 0, nominalRate: '99' }),
  ).rejects.toMatchObject(atField('nominalRate', 'arasında girin'));
});

test('an offer from the calculator keeps its interest, and arrives once', async () => {
  const { call, companyId, banks } = await portfolio();
  // Twelve months with yearly payments make a single instalment, which keeps the expected totals
  // easy to work out by hand.
  const offer = {
    principalMinor: 1_000_000_00,
    rate: '0.6',
    rateUnit: 'yillik',
    termMonths: 12,
    frequency: 'yillik',
    type: 'esit_taksit',
    tax: { mode: 'elle', bsmvRate: '0.05', kkdfRate: '0.15' },
  } as const;
  const monthly = {
    ...offer,
    rate: '0.04',
    rateUnit: 'aylik',
    frequency: 'aylik',
    tax: { mode: 'defter' },
  } as const;
  const transfer = (...offers: (typeof offer | typeof monthly)[]) =>
    call('teklifAktarim.aktar', {
      companyId,
      currency: 'TRY',
      items: offers.map((one) => ({ bankId: banks.liman, offer: one })),
    });

  // The third offer repeats the first within one request, so it must be found among those just
  // created.
  const { created, skipped } = await transfer(offer, monthly, offer);
  // The yearly rate passes unchanged with 0.05 + 0.15 = 0.20 tax. The monthly one becomes 0.04 ×
  // 12 = 0.48, and its tax comes from the parameter register.
  expect(created.map(({ nominalRate, taxRate }) => [nominalRate, taxRate])).toEqual([
    ['0.600000', '0.200000'],
    ['0.480000', '0.050000'],
  ]);
  // Interest is 1,000,000 × 0.6 = 600,000 and the tax on it 120,000, so 1,720,000 is paid back.
  expect(JSON.parse(created[0]?.planJson ?? '')).toMatchObject({
    interest: '600000.00',
    total: '1720000.00',
  });
  expect(skipped).toEqual([{ label: '3. teklif', reason: expect.stringContaining('zaten var') }]);
});

test('alerts open, follow the calendar and close with their cause', async () => {
  const { core, call, companyId, renewal } = await portfolio();
  const { db } = core.database;
  // Scans as of the given date and then reads what is still open. Sorting the texts makes the
  // result independent of the order in which alerts were stored.
  const titlesOn = (date: string) => {
    scanBankaAlerts(systemContext(db, TEST_TIME), date);
    return listUnresolvedAlerts(db, ['findeks_yasi', 'police', 'vade'])
      .map(({ severity, title }) => `${severity} ${title}`)
      .sort();
  };
  expect(titlesOn('2026-01-12')).toEqual([
    'uyari Genel kredi limiti: yenileme bugün',
    'uyari Liman Katılım: TRY Findeks verisi 53 günlük',
    "uyari Pusula Sigorta: 88-120457 no'lu poliçe 20 gün içinde bitiyor",
  ]);
  // Three days past its date the renewal has risen from 'uyari' to 'kritik', under a title that
  // names the delay.
  expect(titlesOn('2026-01-15')).toContain('kritik Genel kredi limiti: yenileme tarihi 3 gün geçti');
  await call('renewals.setStatus', { ...renewal, status: 'tamamlandi', reason });
  // By 4 February the data is 23 days older, 76 instead of 53. The policy ended on 1 February and
  // the renewal is done, so neither is listed.
  expect(titlesOn('2026-02-04')).toEqual(['uyari Liman Katılım: TRY Findeks verisi 76 günlük']);

  await call('renewals.setStatus', { ...renewal, version: 2, status: 'bekliyor', reason });
  // Scanning an earlier day again, with the renewal pending once more, brings all three alerts
  // back.
  expect(titlesOn('2026-01-15')).toHaveLength(3);
  // Nobody could note there that anything was renewed.
  await call('companies.setStatus', { id: companyId, version: 1, status: 'kapali', reason });
  expect(titlesOn('2026-01-15')).toEqual([]);
  // The calendar must agree with the alerts and show no policies or renewals of a closed company.
  const { events } = await call('maturityCalendar.get', {});
  expect(events.filter(({ kind }) => kind === 'sigorta' || kind === 'yenileme')).toEqual([]);
});

test('a bank cost or a collateral that may be entered twice leaves no sum sure, until its papers tell them apart', async () => {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bankId } = await call('banks.create', { name: 'Ege Bankası', shortName: 'Ege' });
  const about = { companyId, bankId, currency: 'TRY' } as const;
  const cost = { ...about, costDate: '2026-01-05', agreedMinor: 100_00, chargedMinor: 100_00 };
  const letter = { ...about, collateralType: 'rehin', amountMinor: 500_000_00 } as const;
  // Reads the certainty of both sums, each from the report that shows it to the user.
  const statuses = async () => [
    (await call('bankCosts.report', { companyId })).summaries[0]?.charged.status,
    (await call('gorusmeDosyasi.getir', { companyId })).collateralTotals[0]?.total.status,
  ];
  // Equal in amount, bank and day, the two costs differ in their statement reference, as the two
  // collaterals do in their document number. That is enough to count them as separate.
  await call('bankCosts.create', { ...cost, statementRef: 'A-1' });
  await call('collaterals.create', { ...letter, documentNo: 'M-1' });
  await call('bankCosts.create', { ...cost, statementRef: 'A-2' });
  await call('collaterals.create', { ...letter, documentNo: 'M-2' });
  expect(await statuses()).toEqual(['kesin', 'kesin']);
  // These have no reference at all, so either could be one of the earlier records entered again.
  // The sums then drop from 'kesin' to 'tahmini'.
  await call('bankCosts.create', cost);
  await call('collaterals.create', letter);
  expect(await statuses()).toEqual(['tahmini', 'tahmini']);
});
