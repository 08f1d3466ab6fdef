/*
 * Runs the handlers for balances, cheques, promissory notes, commissions, cash items and payment
 * approvals against a fresh `testCash` fixture in each test, as a signed-in user would call them.
 * The fixture's today is 15 January 2026, which the expected default `settledOn` and the refusal
 * of 16 January rest on. Most scenarios save a record, change its status or close a month, and
 * then check which calls still go through. The `version` numbers count the successful changes of a
 * record, so a refused call leaves the number for the next one as it was.
 */
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { promissoryNotes } from '../../db/schema/index.ts';
import { testCash } from '../../testing/test-cash.ts';

const reason = 'Yanlış girildi';

test('an account has one balance a day; archiving the latest brings back the one before', async () => {
  const { owner, companyId, bankId, balance } = await testCash();
  // Two balances of one account, an older and a newer one, and a third that belongs to the bank.
  // Amounts are in minor units: 900_00 is 900.
  await balance(-5_000_00, { balanceDate: '2026-01-08' });
  const latest = await balance(900_00, { blockedMinor: 900_00 });
  await balance(70_00, { bankId, blockedMinor: 20_00 });
  // The three refusals differ: the day is taken already, the day is after today, and 2 blocked is
  // more than a total of 1.
  await expect(balance(1)).rejects.toThrow('zaten bakiye kaydı var');
  await expect(balance(1, { balanceDate: '2026-01-16' })).rejects.toThrow('bugünden sonra');
  await expect(balance(1, { balanceDate: '2026-01-14', blockedMinor: 2 })).rejects.toThrow('Bloke tutarı');
  const overview = () => owner.call('accountBalances.overview', { companyId });
  // 900 + 70 make 970, 900 + 20 make 920 blocked, which leaves 50 free. The -5,000 of 8 January
  // isn't in it, because its account has a later balance.
  expect((await overview()).totals).toMatchObject([
    { total: { value: '970' }, blocked: { value: '920' }, free: { value: '50' } },
  ]);

  await owner.call('accountBalances.setStatus', {
    companyId,
    id: latest.id,
    version: 1,
    status: 'arsiv',
    reason,
  });
  // With the newer one archived, the older -5,000 counts again: -5,000 + (70 - 20) = -4,950.
  expect(await overview()).toMatchObject({
    totals: [{ free: { value: '-4950', status: 'kesin' } }],
    issues: [],
  });
  // The day became free by archiving, so this one is accepted. It is also what keeps the archived
  // balance from becoming active again.
  await balance(1);
  await expect(
    owner.call('accountBalances.setStatus', {
      companyId,
      id: latest.id,
      version: 2,
      status: 'aktif',
      reason,
    }),
  ).rejects.toThrow('yeniden etkinleştirilemez');
});

test('the balance kept for a closed bank can be corrected, but none is added', async () => {
  const { owner, companyId, bankId, balance } = await testCash();
  const { id } = await balance(500_00, { bankId });
  await owner.call('banks.setStatus', { id: bankId, version: 1, status: 'kapali', reason });
  const fields = { companyId, bankId, currency: 'TRY', balanceDate: '2026-01-15' };
  await owner.call('accountBalances.update', { ...fields, id, version: 1, totalMinor: 0 });
  // No balance stands on 14 January, so the refusal comes from the closed bank and not from a
  // duplicate day.
  await expect(balance(1, { bankId, balanceDate: '2026-01-14' })).rejects.toThrow('kapalı');
});

test("a cheque is entered once, under whichever of its bank's names and with or without leading zeros", async () => {
  const { cheque } = await testCash();
  await cheque({ chequeNo: '0012345', bankName: 'Ziraat' });
  // Both the number and the bank's name are spelt differently, and still they mean the cheque
  // above. Only the other direction makes it another cheque.
  const again = { chequeNo: '12345', bankName: 'ZİRAAT BANKASI' };
  await expect(cheque(again)).rejects.toThrow('zaten kayıtlı');
  await cheque({ ...again, direction: 'yazilan' });
});

test('no correction moves a record into a closed month or out of one', async () => {
  const { owner, companyId, bankId, balance, cheque, closeMonth } = await testCash();
  // One record in the open January and one in December, so that after December is closed both ways
  // across the border can be tried.
  const [current, old] = [await balance(1), await cheque({ dueDate: '2025-12-30' })];
  const fee = await owner.call('manualCommissions.create', {
    companyId,
    bankId,
    currency: 'TRY',
    year: 2026,
    month: 1,
    amountMinor: 5,
  });
  await closeMonth('2025-12');
  const closed = { code: 'AY_KAPALI' };
  await expect(
    owner.call('accountBalances.update', { ...current, balanceDate: '2025-12-31' }),
  ).rejects.toMatchObject(closed);
  // The new due date lies in an open month, so it is the month being left that refuses. The amount
  // changes as well, since a due date alone can be put off, as the next test shows for a note.
  await expect(
    owner.call('cheques.update', { ...old, dueDate: '2026-01-20', amountMinor: 101 }),
  ).rejects.toMatchObject(closed);
  await expect(
    owner.call('manualCommissions.update', { ...fee, year: 2025, month: 12 }),
  ).rejects.toMatchObject(closed);
  // The refused update left January's commission in place, so the same one can't be created again.
  await expect(owner.call('manualCommissions.create', fee)).rejects.toThrow('iki kez girmeyin');
});

test('what was due in a closed month is settled, taken back and put off by the days of today', async () => {
  const { owner, second, repo, companyId, installment, cheque, item, closeMonth } = await testCash();
  // Each of these is due or planned on the last day of December, which is closed only after they
  // exist.
  const owed = await cheque({ dueDate: '2025-12-31' });
  const rent = await item('odeme', '2025-12-31', 5);
  const { installmentId, productId } = installment('2025-12-31', 100);
  const request = await owner.call('paymentApprovals.prepare', {
    companyId,
    installmentId,
    productId,
    amountMinor: 100,
    plannedDate: '2025-12-31',
  });
  await closeMonth('2025-12');
  const closed = { code: 'AY_KAPALI' };
  const named = { companyId, id: owed.id, reason };
  const settle = (settledOn: string) =>
    owner.call('cheques.setStatus', { ...named, version: 1, status: 'tahsil_edildi', settledOn });
  // The day of the money decides: 31 December is closed and 16 January is still to come, while 2
  // January is accepted although the due date's month is closed.
  await expect(settle('2025-12-31')).rejects.toMatchObject(closed);
  await expect(settle('2026-01-16')).rejects.toThrow('bugünden sonra');
  expect(await settle('2026-01-02')).toMatchObject({ settledOn: '2026-01-02' });
  // Archiving moves no money, so it goes by the due date in December. Taking the settlement back
  // goes by 2 January, and clears that day.
  await expect(
    owner.call('cheques.setStatus', { ...named, version: 2, status: 'arsiv' }),
  ).rejects.toMatchObject(closed);
  expect(await owner.call('cheques.setStatus', { ...named, version: 2, status: 'portfoy' })).toMatchObject({
    settledOn: null,
  });

  await owner.call('cheques.setStatus', { ...named, version: 3, status: 'karsiliksiz' });
  await owner.call('cheques.setStatus', { ...named, version: 4, status: 'portfoy' });

  const paid = { companyId, id: rent.id, reason };
  // No day is given, so today is kept.
  expect(
    await owner.call('cashflowItems.setStatus', { ...paid, version: 1, status: 'gerceklesti' }),
  ).toMatchObject({ settledOn: '2026-01-15' });
  const open = await owner.call('cashflowItems.setStatus', { ...paid, version: 2, status: 'bekliyor' });
  // Once the item is open again, cancelling it goes by its due date, which is in the closed month.
  await expect(
    owner.call('cashflowItems.setStatus', { ...paid, version: 3, status: 'iptal' }),
  ).rejects.toMatchObject(closed);
  // Putting off the due date alone is allowed out of a closed month.
  expect(await owner.call('cashflowItems.update', { ...open, dueDate: '2026-02-02' })).toMatchObject({
    dueDate: '2026-02-02',
  });
  const written = {
    companyId,
    direction: 'borc',
    noteNo: '7',
    counterparty: 'Ege',
    issueDate: '2025-12-05',
    amountMinor: 5,
    currency: 'TRY',
  } as const;
  // It is saved straight to the table, because December is closed by now and the note has to be
  // due in it.
  const note = saveWithHistory(promissoryNotes, { ...written, dueDate: '2025-12-31' }, repo);
  const putOff = { ...written, id: note.id, version: 1, dueDate: '2026-02-02' };
  // The same new due date is refused with a changed amount and accepted without one.
  await expect(owner.call('senet.update', { ...putOff, amountMinor: 6 })).rejects.toMatchObject(closed);
  expect(await owner.call('senet.update', putOff)).toMatchObject({ dueDate: '2026-02-02' });

  const asked = { companyId, id: request.id, version: 1 };
  // Approving a payment planned for a closed month is refused, while withdrawing the request
  // isn't.
  await expect(
    second.call('paymentApprovals.decide', { ...asked, decision: 'onayla' }),
  ).rejects.toMatchObject(closed);
  expect(await owner.call('paymentApprovals.cancel', { ...asked, reason })).toMatchObject({
    status: 'iptal',
  });
});

test('a cheque bounces after the month of its endorsement was closed, and is paid after that of its bouncing', async () => {
  const { core, owner, companyId, cheque, closeMonth } = await testCash();
  const { id } = await cheque({ dueDate: '2026-01-10' });
  const mark = (version: number, status: 'ciro_edildi' | 'karsiliksiz' | 'tahsil_edildi' | 'portfoy') =>
    owner.call('cheques.setStatus', { companyId, id, version, status, reason });
  // No day is passed here or below, so each change takes the fixture's current day: first 15
  // January, then 16 February and 16 March.
  await mark(1, 'ciro_edildi');
  core.setNow('2026-02-16T09:00:00.000Z');
  await closeMonth('2026-01');
  // Returning it to the portfolio would undo what happened in January, which is closed.
  await expect(mark(2, 'portfoy')).rejects.toMatchObject({ code: 'AY_KAPALI' });
  // The bouncing is checked against February, yet the day kept stays that of the endorsement.
  expect(await mark(2, 'karsiliksiz')).toMatchObject({ settledOn: '2026-01-15' });
  core.setNow('2026-03-16T09:00:00.000Z');
  await closeMonth('2026-02');
  // February is closed too, but the payment goes by March, and its day replaces the one kept
  // before.
  expect(await mark(3, 'tahsil_edildi')).toMatchObject({ settledOn: '2026-03-16' });
});

test('a cheque is one piece of paper, however it is spelt, and takes only the statuses of its direction', async () => {
  const { core, owner, companyId, cheque } = await testCash();
  const { id } = await cheque();
  // The name lacks the Turkish letters and still means the bank of the fixture's default cheque.
  await expect(cheque({ bankName: 'is bankasi' })).rejects.toThrow('zaten kayıtlı');
  // A customer's bank needn't be one of the company's own.
  await cheque({ bankName: 'T.C. Ziraat Bankası A.Ş.' });
  await expect(cheque({ bankName: 'ZİRAAT' })).rejects.toThrow('zaten kayıtlı');
  // The same paper data is accepted for the other direction, and for another company.
  await cheque({ direction: 'yazilan' });
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await cheque({ companyId: other.id });
  await expect(
    owner.call('cheques.setStatus', { companyId, id, version: 1, status: 'odendi' }),
  ).rejects.toThrow('Alınan çek "Ödendi" durumuna alınamaz.');

  // Without the `delete` permission the clerk can collect a cheque but can't archive it.
  const clerk = await core.signedIn('yonetici', { allCompanies: true, permissions: ['read', 'edit'] });
  await clerk.call('cheques.setStatus', { companyId, id, version: 1, status: 'tahsil_edildi' });
  const archive = { companyId, id, version: 2, status: 'arsiv', reason } as const;
  await expect(clerk.call('cheques.setStatus', archive)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await owner.call('cheques.setStatus', archive);
  // An archived cheque no longer blocks its number. Once it is entered anew, the old one can't
  // return.
  await cheque();
  await expect(
    owner.call('cheques.setStatus', { ...archive, version: 3, status: 'portfoy' }),
  ).rejects.toThrow('yeniden etkinleştirilemez');
});
