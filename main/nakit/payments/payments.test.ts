/*
 * Runs payments and payment requests through the same named calls that the application answers,
 * with two users, `owner` and `second`, since nobody may approve their own request. Amounts are in
 * minor units, so `60_00` is 60.00. Expected versions are counted by hand: a successful write
 * raises a record's version by one and a refused call leaves it, which is why the numbers in the
 * calls depend on the order of the steps. Some tests write rows directly or move the clock to
 * reach a state.
 */
import { expect, test } from 'vitest';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { installments, products } from '../../db/schema/index.ts';
import { testCash } from '../../testing/test-cash.ts';

/**
 * Has to agree with the day on which the test clock starts: an instalment due then counts as due
 * today, and a payment dated one day later is refused.
 */
const TODAY = '2026-01-15';
const reason = 'Yanlış girildi';

test('a request goes through four eyes into a payment, and its reversal opens the debt again', async () => {
  const { owner, second, companyId, installment } = await testCash();
  const due = installment(TODAY, 100_00);
  const { id } = await owner.call('paymentApprovals.prepare', {
    ...due,
    amountMinor: 60_00,
    plannedDate: TODAY,
  });
  // Shared by both users. The owner's refused attempt leaves the request at version 1, so the same
  // object still fits for `second`.
  const decision = { companyId, id, version: 1, decision: 'onayla' } as const;
  await expect(owner.call('paymentApprovals.decide', decision)).rejects.toThrow('dört göz');
  await expect(
    owner.call('paymentApprovals.realize', { companyId, id, version: 1, paidDate: TODAY }),
  ).rejects.toThrow('onaylanması gerekir');
  await second.call('paymentApprovals.decide', decision);
  // The approval has raised the request to version 2. The date is tomorrow by the test clock, so
  // the refusal names `paidDate`, and the request can still be realized at version 2 afterwards.
  await expect(
    owner.call('paymentApprovals.realize', { companyId, id, version: 2, paidDate: '2026-01-16' }),
  ).rejects.toMatchObject({
    details: { issues: [{ path: 'paidDate' }] },
  });

  const { payment } = await owner.call('paymentApprovals.realize', {
    companyId,
    id,
    version: 2,
    paidDate: TODAY,
  });
  const dueToday = async () => (await owner.call('attention.get', { companyId })).dueToday;
  // 100.00 less 60.00 leaves 40.00, and the realized request no longer counts as open.
  expect(await dueToday()).toMatchObject([{ paidMinor: 60_00, remainingMinor: 40_00, openApprovals: 0 }]);

  await owner.call('payments.reverse', { companyId, id: payment.id, version: 1, reason });
  // Version 2 is the right one after the first reversal, so this is refused for the payment's
  // state and not for an old version.
  await expect(
    owner.call('payments.reverse', { companyId, id: payment.id, version: 2, reason }),
  ).rejects.toThrow('zaten geri alınmış');
  expect(await dueToday()).toMatchObject([{ paidMinor: 0, remainingMinor: 100_00 }]);
  // Reversing the payment doesn't reopen the request; the view just marks it.
  expect(await owner.call('paymentApprovals.list', {})).toMatchObject([
    { status: 'gerceklesti', paymentReversed: true },
  ]);
});

test('no payment is asked for in an archived company', async () => {
  const { owner, companyId, installment } = await testCash();
  const asked = { ...installment(TODAY, 100_00), amountMinor: 60_00, plannedDate: TODAY };
  // The instalment is made before the company is archived, so the request is refused because of
  // the company and not for lack of something to pay.
  await owner.call('companies.archive', { id: companyId, version: 1, reason });
  await expect(owner.call('paymentApprovals.prepare', asked)).rejects.toThrow('Arşivdeki şirkete');
});

test('taking a payment back leaves an instalment of a replaced plan cancelled', async () => {
  const { owner, repo, companyId, installment } = await testCash();
  const due = installment(TODAY, 100_00);
  const { payment } = await owner.call('payments.pay', {
    ...due,
    sourceVersion: 1,
    amountMinor: 100_00,
    paidDate: TODAY,
  });
  // Cancels the instalment the way a new plan would. Its version is 2 because the payment has
  // already raised it once.
  saveWithHistory(installments, { id: due.installmentId, version: 2, status: 'iptal' }, repo);
  await owner.call('payments.reverse', { companyId, id: payment.id, version: 1, reason });
  // The paid amount falls from 100.00 to 0, which would normally make the instalment open again.
  // `changePaidAmount` keeps the cancelled status, so a debt that was replaced doesn't return.
  expect(findById(repo, installments, due.installmentId)).toMatchObject({ status: 'iptal', paidMinor: 0 });
});

test('open requests reserve the remainder, and one whose instalment changed waits for a recheck', async () => {
  const { owner, second, companyId, installment } = await testCash();
  const due = installment(TODAY, 100_00);
  const prepare = (amountMinor: number) =>
    owner.call('paymentApprovals.prepare', { ...due, amountMinor, plannedDate: TODAY });
  const { id } = await prepare(60_00);
  // 60.00 reserved and 40.01 asked for make 100.01, one minor unit more than the instalment.
  await expect(prepare(40_01)).rejects.toThrow('bekleyen taleplerle birlikte');
  await second.call('paymentApprovals.decide', { companyId, id, version: 1, decision: 'onayla' });
  // Nothing has changed yet, so the recheck is refused and the approval stays in place.
  await expect(owner.call('paymentApprovals.recheck', { companyId, id, version: 2 })).rejects.toThrow(
    'değişmedi',
  );

  // A direct payment of 30.00 raises the instalment to version 2, while the approved request still
  // holds version 1.
  await owner.call('payments.pay', { ...due, sourceVersion: 1, amountMinor: 30_00, paidDate: TODAY });
  await expect(
    owner.call('paymentApprovals.realize', { companyId, id, version: 2, paidDate: TODAY }),
  ).rejects.toMatchObject({ details: { code: 'KAYIT_DEGISTI' } });
  // 70.00 is left, enough for the 60.00 asked for. The request takes over the instalment's new
  // version, loses its approval and moves to version 3.
  expect(await owner.call('paymentApprovals.recheck', { companyId, id, version: 2 })).toMatchObject({
    status: 'hazirlandi',
    approvedBy: null,
    sourceChanged: false,
  });

  // Leaves 59.99, one minor unit too little for the request.
  await owner.call('payments.pay', { ...due, sourceVersion: 2, amountMinor: 10_01, paidDate: TODAY });
  await expect(owner.call('paymentApprovals.recheck', { companyId, id, version: 3 })).rejects.toThrow(
    'talep tutarını karşılamıyor',
  );
});

test('a request on a loan without a plan waits for a recheck once the loan was paid by another way', async () => {
  const { owner, second, companyId, product } = await testCash();
  const { id: productId } = product({ currentRiskMinor: 1000_00, maturityDate: TODAY });
  const asked = { companyId, productId, amountMinor: 400_00 };
  const prepare = () => owner.call('paymentApprovals.prepare', { ...asked, plannedDate: TODAY });
  const approve = (id: string, version: number) =>
    second.call('paymentApprovals.decide', { companyId, id, version, decision: 'onayla' });
  const realize = (id: string, version: number) =>
    owner.call('paymentApprovals.realize', { companyId, id, version, paidDate: TODAY });
  // Both fit together: 400.00 and 400.00 make 800.00 of the 1000.00 owed.
  const [first, other] = [await prepare(), await prepare()];
  await approve(first.id, 1);
  await approve(other.id, 1);
  await realize(first.id, 2);
  // `sourceVersion` is still 1 after a realized payment, because payments don't raise the version
  // of a product without a plan. The change must therefore be noticed through the payment's id.
  await owner.call('payments.pay', { ...asked, amountMinor: 200_00, sourceVersion: 1, paidDate: TODAY });
  await expect(realize(other.id, 2)).rejects.toMatchObject({ details: { code: 'KAYIT_DEGISTI' } });
  // 1000.00 less 400.00 and 200.00 leaves exactly 400.00, so the second request still fits. The
  // recheck notes the direct payment, after which the source no longer counts as changed.
  await expect(
    owner.call('paymentApprovals.recheck', { companyId, id: other.id, version: 2 }),
  ).resolves.toMatchObject({ sourceChanged: false });
  // The recheck brought the request to version 3, and this approval brings it to 4.
  await approve(other.id, 3);
  await realize(other.id, 4);
});

test('what was asked in one currency is neither approved nor paid in another', async () => {
  const { owner, second, companyId, installment, repo } = await testCash();
  const due = installment(TODAY, 100_00);
  const { id } = await owner.call('paymentApprovals.prepare', {
    ...due,
    amountMinor: 100_00,
    plannedDate: TODAY,
  });
  // Only the product is written. The instalment keeps version 1, so the version alone wouldn't
  // give the change away; the comparison of currencies has to.
  saveWithHistory(products, { id: due.productId, version: 1, currency: 'USD' }, repo);
  // The request keeps the currency in which it was asked for.
  expect(await owner.call('paymentApprovals.list', {})).toMatchObject([
    { currency: 'TRY', sourceChanged: true },
  ]);
  const request = { companyId, id, version: 1 };
  await expect(
    second.call('paymentApprovals.decide', { ...request, decision: 'onayla' }),
  ).rejects.toMatchObject({ details: { code: 'KAYIT_DEGISTI' } });
  // The amount would still fit, but the recheck stops at the currency before it compares amounts.
  await expect(owner.call('paymentApprovals.recheck', request)).rejects.toThrow('para birimi');
});

test('what was asked for a loan that has been closed waits nowhere', async () => {
  const { owner, companyId, installment } = await testCash();
  const due = installment(TODAY, 100_00);
  await owner.call('paymentApprovals.prepare', { ...due, amountMinor: 60_00, plannedDate: TODAY });
  const waiting = async () => (await owner.call('paymentApprovals.list', { status: 'hazirlandi' })).length;
  expect(await waiting()).toBe(1);
  const closing = { companyId, id: due.productId, version: 1, status: 'kapali', reason } as const;
  await owner.call('products.setStatus', closing);
  // Filtered by status the request is gone, although nobody decided on it or cancelled it. The
  // unfiltered list below still shows it, marked as changed because its product is no longer
  // active.
  expect(await waiting()).toBe(0);
  expect(await owner.call('paymentApprovals.list', {})).toMatchObject([{ sourceChanged: true }]);
});

test('a payment is refused above the remainder, on an old version and in a closed month', async () => {
  const { owner, companyId, product, installment, closeMonth } = await testCash();
  // The payment date lies in the month before, so that this month can be closed later in the test
  // while today's stays open.
  const spot = {
    companyId,
    productId: product({ currentRiskMinor: 50_00, maturityDate: TODAY }).id,
    sourceVersion: 1,
    paidDate: '2025-12-31',
  };
  const { payment, remainingMinor } = await owner.call('payments.pay', { ...spot, amountMinor: 20_00 });
  expect(remainingMinor).toBe(30_00);
  // 30.00 is left, so 30.01 is the smallest amount that must fail.
  await expect(owner.call('payments.pay', { ...spot, amountMinor: 30_01 })).rejects.toThrow(
    'Ödeme, kalan tutardan büyük olamaz.',
  );
  // The spread puts a new instalment in place of the spot loan. It stands at version 1, so
  // expecting version 2 is a conflict, while the amount of 1 would fit into 5.
  await expect(
    owner.call('payments.pay', { ...spot, ...installment(TODAY, 5), sourceVersion: 2, amountMinor: 1 }),
  ).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });

  await closeMonth('2025-12');
  // The amount fits and the version is right, so just the closed month can refuse it. The reversal
  // below is refused for the same reason, since the payment is dated in December.
  await expect(owner.call('payments.pay', { ...spot, amountMinor: 1 })).rejects.toMatchObject({
    code: 'AY_KAPALI',
  });
  await expect(
    owner.call('payments.reverse', { companyId, id: payment.id, version: 1, reason }),
  ).rejects.toMatchObject({ code: 'AY_KAPALI' });
});

test('a payment that the entered risk already holds would lower nothing, and is refused', async () => {
  const { owner, companyId, product } = await testCash();
  const { id: productId } = product({ currentRiskMinor: 50_00, riskDate: TODAY, maturityDate: TODAY });
  const payment = { companyId, productId, sourceVersion: 1, amountMinor: 50_00 };
  // The risk of 50.00 was entered for the 15th, so a payment of the 14th is taken as already
  // contained in it.
  await expect(owner.call('payments.pay', { ...payment, paidDate: '2026-01-14' })).rejects.toMatchObject({
    details: { issues: [{ path: 'paidDate' }] },
  });
  // On the day of the risk itself the payment does count, and 50.00 less 50.00 leaves 0.
  expect(await owner.call('payments.pay', { ...payment, paidDate: TODAY })).toMatchObject({
    remainingMinor: 0,
  });
});

test('a closed alert of a payment comes back on the day to which the payment was carried over', async () => {
  const { core, owner, companyId, installment } = await testCash();
  const due = installment(TODAY, 100_00);
  const alertsNow = async () => {
    await core.yonetim.alerts.scan();
    return (await owner.call('bildirim.list', {})).items.filter(({ category }) => category === 'odeme_vade');
  };
  // The fallbacks below satisfy the type; without an alert the close call would have no real
  // record to work on.
  const [alert] = await alertsNow();
  await owner.call('bildirim.close', { id: alert?.id ?? '', version: alert?.version ?? 0 });
  expect(await alertsNow()).toEqual([]);
  await owner.call('payments.carryOver', { ...due, companyId, sourceVersion: 1 });
  // Moves the clock to the day after the carry-over, when the payment is due to be followed up
  // again. The alert was closed by hand, so its return shows that closing it held just for the
  // earlier day.
  core.setNow('2026-01-16T09:00:00.000Z');
  expect(await alertsNow()).toHaveLength(1);
});

test('what fell due while the program was closed is told when it is used again, older debts are not', async () => {
  const { core, owner, installment } = await testCash();
  installment('2026-01-13', 7_00);
  installment(TODAY, 100_00);
  // Sets the clock and then runs the scheduled scan by name, as if the program were in use on that
  // day.
  const titlesOn = async (day: string) => {
    core.setNow(`${day}T09:00:00.000Z`);
    await core.yonetim.scheduler.runNow('alerts.scan');
    const { items } = await owner.call('bildirim.list', {});
    return items.flatMap(({ category, title }) => (category === 'odeme_vade' ? title : []));
  };
  // The debt of the 13th was already overdue at the first scan and isn't told; the one of the 15th
  // isn't due yet.
  expect(await titlesOn('2026-01-14')).toEqual([]);
  // From the 15th to the 19th makes 4 days. The debt of the 13th would read 6 days, so the single
  // title belongs to the one that fell due between the two scans.
  expect(await titlesOn('2026-01-19')).toEqual(['Ziraat: Taksitli kredi 1. taksit 4 gündür gecikmiş']);
});

test('a payment carried over keeps its due date, and its alert comes back with it', async () => {
  const { core, owner, companyId, installment } = await testCash();
  // An older debt that must stay out of the titles throughout, yet appears among the reminders.
  installment('2026-01-10', 7_00);
  const due = installment(TODAY, 100_00);
  const titlesOn = async (day: string) => {
    core.setNow(`${day}T09:00:00.000Z`);
    await core.yonetim.alerts.scan();
    return (await owner.call('attention.get', { companyId })).alerts
      .filter(({ kind }) => kind === 'vade')
      .map(({ title }) => title);
  };
  expect(await titlesOn(TODAY)).toEqual(['Ziraat: Taksitli kredi 1. taksit bugün vadeli']);
  expect(await titlesOn('2026-01-16')).toEqual(['Ziraat: Taksitli kredi 1. taksit 1 gündür gecikmiş']);

  await owner.call('payments.carryOver', { ...due, sourceVersion: 1 });
  // Version 2 is current after the first carry-over, so it's the date already moved forward that
  // refuses the second.
  await expect(owner.call('payments.carryOver', { ...due, sourceVersion: 2 })).rejects.toThrow(
    'zaten ileri bir tarihte',
  );
  const { reminders } = await owner.call('dailyFinance.get', { companyId });
  // The clock stands on the 16th, so the payment is now followed up on the 17th. The due date
  // itself doesn't move, which is why the later title counts 4 days from the 15th and not 2 from
  // the 17th.
  expect(reminders[1]).toMatchObject({ dueDate: TODAY, trackingDate: '2026-01-17', postponed: true });
  expect(await titlesOn('2026-01-16')).toEqual([]);
  // Nobody looked on that Saturday.
  expect(await titlesOn('2026-01-19')).toEqual(['Ziraat: Taksitli kredi 1. taksit 4 gündür gecikmiş']);

  // Version 2 comes from the carry-over. Correcting the due date to March also ends the
  // postponement: no reminder for this instalment is left, just the one for the older debt.
  const corrected = {
    companyId,
    id: due.installmentId,
    version: 2,
    dueDate: '2026-03-01',
    totalMinor: 100_00,
  };
  await owner.call('installments.update', corrected);
  expect((await owner.call('dailyFinance.get', { companyId })).reminders).toMatchObject([
    { dueDate: '2026-01-10' },
  ]);
});

test('a company card owes each new statement, also when its risk field is left empty', async () => {
  const { core, owner, companyId, bankId } = await testCash();
  // Gives a used amount but no risk, so what is owed has to come from the used amount. Each
  // statement is dated the 18th and falls due on the 28th of its month.
  const statement = (month: string, usedAmountMinor: number) => ({
    companyId,
    bankId,
    productType: 'Şirket kredi kartı',
    currency: 'TRY',
    usedAmountMinor,
    usedDate: `${month}-18`,
    maturityDate: `${month}-28`,
  });
  const card = async () => (await owner.call('products.list', { companyId }))[0];
  core.setNow('2026-01-28T09:00:00.000Z');
  const { id } = await owner.call('products.create', statement('2026-01', 390_00));
  const owed: (string | null | undefined)[] = [];
  for (const [month, amountMinor] of [
    ['2026-01', 390_00],
    ['2026-02', 400_00],
    ['2026-03', 410_00],
  ] as const) {
    core.setNow(`${month}-28T09:00:00.000Z`);
    const version = (await card())?.version ?? 0;
    // `owed` is empty in the first round, where the card was just created with January's figures;
    // later rounds enter the new statement on the same product.
    if (owed.length) await owner.call('products.update', { id, version, ...statement(month, amountMinor) });
    const stored = await card();
    owed.push(stored?.remaining.value);
    // The version is read after the update, since updating the card has raised it.
    const payment = { companyId, productId: id, sourceVersion: stored?.version ?? 0, amountMinor };
    // Pays each statement in full. If January's 390.00 still counted against February's 400.00,
    // just 10 would be owed, so the three full amounts show that a new statement starts afresh.
    await owner.call('payments.pay', { ...payment, paidDate: `${month}-28` });
  }
  expect(owed).toEqual(['390', '400', '410']);
});
