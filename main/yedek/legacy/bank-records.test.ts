/*
 * Imports small snapshots of the former program into a test database and reads the results back
 * through the program's own calls. Most tests start from one shared snapshot that has been
 * imported once, then import it again with another conflict rule, another company or a payment
 * made in between. The last test builds its own rows to try closed months. The import time is
 * fixed, so that repeated runs differ only in what a test changes.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { testCore } from '../../testing/test-core.ts';
import { importSnapshot } from './import.ts';

/**
 * Shared by the payloads, so that every entry points at the one company and the one bank of the
 * snapshot.
 */
const OF = { company: 'Firma 1', bankId: 'b1', currency: 'TRY' };

/**
 * A row of the records table with an empty plan and no receipts; the given fields override these.
 * Plan and receipts are JSON text inside the row.
 */
const product = (id: string, kind: string, fields: object) => ({
  id,
  kind,
  bank_id: 'b1',
  company: 'Firma 1',
  currency: 'TRY',
  due: '',
  status: 'Aktif',
  payment_plan: null,
  receipts: '[]',
  ...fields,
});

/**
 * The kind serves as the id too, so one snapshot can hold only one entry of each kind made this
 * way.
 */
const entry = (kind: string, data: object) => ({
  kind,
  payload: JSON.stringify({ id: kind, ...OF, date: '2026-06-30', title: 'Başlık', note: '', data }),
});

/**
 * The instalments are out of order on purpose of the check below, one receipt has a fraction of a
 * kuruş and one is voided. The approval says "paid", but its product "dbs" has no receipts.
 */
const tables = {
  records: [
    { kind: 'bank', id: 'b1', title: 'Garanti' },
    product('loan', 'loan', {
      title: 'Taksitli Ticari Kredi',
      amount_cents: 20_000_000,
      payment_plan: JSON.stringify({
        drawnAmountCents: 30_000_000,
        drawnDate: '2026-01-15',
        installments: [
          { id: 'i3', due: '2026-04-15', amountCents: 10_300_000 },
          { id: 'i1', due: '2026-02-15', amountCents: 10_500_000, principalCents: 10_000_000 },
          { id: 'i2', due: '2026-03-15', amountCents: 10_400_000 },
        ],
      }),
      receipts: JSON.stringify([
        { id: 'r1', installmentId: 'i1', amount: 105_000, paidAt: '2026-02-14', actor: 'SAHIP' },
        { id: 'r2', installmentId: 'i2', amount: 50_000.105, paidAt: '2026-03-14' },
        {
          id: 'r3',
          installmentId: 'i3',
          amount: 1000,
          paidAt: '2026-04-10',
          voidedAt: '2026-04-11T08:00:00.000Z',
        },
      ]),
    }),
    product('dbs', 'dbs', { title: 'Bayi DBS', amount_cents: 40_000_000, due: '2026-12-01' }),
  ],
  bank_processes: [
    {
      payload: JSON.stringify({
        id: 'p1',
        ...OF,
        title: 'Rotatif limit yenileme',
        stage: 'Tamamlandı',
        opened: '2026-03-02',
        requested: 5_000_000.5,
        meetings: [{ id: 'm', date: '2026-03-05', channel: 'Toplantı', subject: 'Limit talebi' }],
        offers: [{ id: 'o', date: '2026-04-01', interest: '%38' }],
        documents: [],
        notification: { date: '', reference: '', total: null },
        outcome: { status: 'Şartlı olumlu', reason: 'Ek belge şartı', date: '2026-06-01' },
      }),
    },
  ],
  finance_entries: [
    entry('offer', {
      amount: 1_000_000,
      annualRate: 42.5,
      months: 12,
      interval: '3',
      method: 'equal',
      fee: 2500.5,
      taxRate: 5,
    }),
    entry('charge', { category: 'commission', agreed: 1000, actual: 1250.75, recordId: 'loan' }),
    entry('guarantee', { recordId: 'loan', guarantor: 'Ortak A', amount: 100_000, release: 'pending' }),
    entry('settlement', { recordId: 'loan', quote: 150_000, fee: 1500, validUntil: '2026-10-31' }),
    entry('sale', { amount: 20_000, cost: 15_000, annualRate: 36, days: 90, basis: '365', fee: 100 }),
    entry('approval', { recordId: 'dbs', amount: 250_000, state: 'paid', preparedBy: 'u1' }),
    entry('renewal', { recordId: 'loan', processId: 'p1', due: '2026-11-15', done: false }),
  ],
};

/**
 * Imports the snapshot once into a new company and returns what is needed to import it again and
 * to read the loan's plan.
 */
async function imported() {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const run = (conflict: 'atla' | 'guncelle', target = companyId) =>
    importSnapshot(
      { tables },
      { conflict, companies: { 'Firma 1': { mode: 'mevcut', companyId: target } } },
      systemContext(core.database.db, '2026-10-01T09:00:00.000Z'),
      'Eski programdan geçiş',
    );
  // Eleven rows: one bank, two products, one bank process and seven finance entries.
  expect(run('atla')).toMatchObject({ totals: { created: 11, failed: 0 } });
  const items = await call('products.list', { companyId });
  const productId = items.find(({ productType }) => productType === 'Taksitli ticari kredi')?.id ?? '';
  const plan = async () => (await call('installments.list', { companyId, productId })).installments;
  return { call, companyId, run, productId, plan };
}

test('a loan comes with its plan and receipts, and the other bank records find it again', async () => {
  const { call, companyId, run, productId, plan } = await imported();
  // The ids derive from the legacy ids, so a second import finds all eleven rows and creates none.
  expect(run('atla').totals).toMatchObject({ created: 0, existing: 11 });
  // The plan is sorted by due date. The first receipt covers 105,000 lira in full; 50,000.105 lira
  // is rounded up to 5,000,011 kuruş and covers only part of the second instalment; the voided
  // receipt pays nothing of the third.
  expect(await plan()).toMatchObject([
    { seqNo: 1, paidMinor: 10_500_000, status: 'odendi' },
    { seqNo: 2, paidMinor: 5_000_011, status: 'kismi' },
    { seqNo: 3, paidMinor: 0, status: 'bekliyor' },
  ]);
  // Without its receipt nobody knows that it was paid.
  expect(await call('paymentApprovals.list', { companyId })).toMatchObject([
    { status: 'onaylandi', amountMinor: 25_000_000 },
  ]);
  expect(await call('offers.list', { companyId })).toMatchObject([
    { nominalRate: '0.425', taxRate: '0.05', frequency: 'uc_aylik', principalMethod: 'esit_anapara' },
  ]);
  expect(await call('bankCosts.list', { companyId })).toMatchObject([
    { costType: 'komisyon', chargedMinor: 125_075, linkedProductId: productId },
  ]);
  const inputsOf = async (tool: 'erken_kapama' | 'satis_finansman') =>
    (await call('decisionTrials.list', { companyId, tool }))[0]?.inputs;
  // The exact comparison also makes sure that nothing else gets into the inputs. 150,000 lira
  // becomes 15,000,000 kuruş.
  expect(await inputsOf('erken_kapama')).toEqual({
    productId,
    quoteMinor: 15_000_000,
    feeMinor: 150_000,
    validUntil: '2026-10-31',
  });
  // Here the rate is text with six decimals, 36 percent giving "0.360000", and the day basis turns
  // from text into a number.
  expect(await inputsOf('satis_finansman')).toMatchObject({
    costMinor: 1_500_000,
    annualRate: '0.360000',
    dayBasis: 365,
  });
  const [renewal] = await call('renewals.list', { companyId });
  expect(renewal).toMatchObject({ sourceId: productId, status: 'bekliyor' });
  // The process's offer and its meeting both become notes, with the offer of 1 April before the
  // meeting of 5 March.
  expect(await call('bankProcesses.notes', { processId: renewal?.processId ?? '' })).toMatchObject([
    { kind: 'teklif', text: 'Faiz: %38' },
    { kind: 'gorusme', text: 'Toplantı · Limit talebi' },
  ]);
});

test('records that an earlier import gave to another company are said to be there', async () => {
  const { call, run } = await imported();
  const bora = await call('companies.create', { code: 'BORA', name: 'Bora' });
  const { totals, lines } = run('atla', bora.id);
  // The same legacy ids lead to the records under "Ada", so choosing another company makes no
  // second set; the message names the company that holds them.
  expect(totals.created).toBe(0);
  expect(lines).toContainEqual(
    expect.objectContaining({ message: expect.stringContaining('"Ada" şirketine aktarılmıştı') }),
  );
});

test('a later import leaves a loan alone on which something was paid here', async () => {
  const { call, companyId, run, productId, plan } = await imported();
  // Ten of the eleven rows are updated, since a bank that is known counts as existing. The loan is
  // among the ten, so only the payment below can make the difference in the next run.
  expect(run('guncelle').totals).toMatchObject({ created: 0, updated: 10, failed: 0 });
  const last = (await plan()).at(-1);
  await call('payments.pay', {
    companyId,
    productId,
    installmentId: last?.id ?? '',
    sourceVersion: last?.version ?? 0,
    amountMinor: 300_000,
    paidDate: '2026-01-15',
  });
  // The loan is the one row reported, and its last instalment keeps the 300,000 kuruş paid here
  // instead of going back to nothing.
  expect(run('guncelle').lines).toMatchObject([{ label: 'Kredi', rows: 1 }]);
  expect((await plan()).at(-1)).toMatchObject({ paidMinor: 300_000, status: 'kismi' });
});

test('what is closed here stays as it is; unchanged rows count as existing and open months go on', async () => {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const account = (id: string, date: string, balance: number) => ({
    kind: 'account',
    payload: JSON.stringify({ id, ...OF, date, title: 'Vadesiz', data: { balance, blocked: 0 } }),
  });
  // A closing is told apart by company and month; the payload has no id.
  const july = (closed: boolean) => ({
    kind: 'period',
    payload: JSON.stringify({
      company: 'Firma 1',
      updatedAt: '2026-08-01T10:00:00.000Z',
      data: { month: '2026-07', closed, reason: 'Aylık kapanış' },
    }),
  });
  // The receipt pays 100 of the 200 lira due on 30 July, which leaves the instalment half paid.
  const receipt = { id: 'r1', installmentId: 'i1', paidAt: '2026-07-30', amount: 100 };
  const plan = { installments: [{ id: 'i1', due: '2026-07-30', amountCents: 20_000 }] };
  const loan = (...receipts: object[]) =>
    product('loan', 'loan', {
      title: 'Taksitli Ticari Kredi',
      amount_cents: 10_000,
      payment_plan: JSON.stringify(plan),
      receipts: JSON.stringify(receipts),
    });
  // Reduces the result to pairs of label and outcome, such as "updated 1, failed 3", leaving out
  // the rows read and any count of zero.
  const run = (records: Record<string, unknown>[], entries: Record<string, unknown>[]) =>
    importSnapshot(
      {
        tables: {
          records: [{ kind: 'bank', id: 'b1', title: 'Garanti' }, ...records],
          finance_entries: entries,
        },
      },
      { conflict: 'guncelle', companies: { 'Firma 1': { mode: 'mevcut', companyId } } },
      systemContext(core.database.db, '2026-10-01T09:00:00.000Z'),
      'Eski programdan geçiş',
    ).tables.map(({ label, read: _, ...counts }) => [
      label,
      Object.entries(counts)
        .flatMap(([outcome, rows]) => (rows ? `${outcome} ${rows}` : []))
        .join(', '),
    ]);
  // The former program's own closing comes after its records.
  const first = run(
    [loan(receipt)],
    [
      july(true),
      account('a', '2026-07-31', 100),
      account('b', '2026-08-31', 1),
      account('d', '2026-07-15', 4),
    ],
  );
  // The balances of July get in although the same snapshot closes July.
  expect(first).toEqual([
    ['Banka', 'created 1'],
    ['Kredi', 'created 1'],
    ['Hesap bakiyesi', 'created 3'],
    ['Ay kapanışı', 'created 1'],
  ]);
  // This pays the rest of the July instalment, but in August. Paid amount and status follow the
  // payments, so they may change although the instalment's own month is closed.
  const august = { id: 'r2', installmentId: 'i1', paidAt: '2026-08-02', amount: 100 };
  const later = run(
    [loan(receipt, august)],
    [
      july(false),
      account('a', '2026-07-31', 250),
      account('b', '2026-08-31', 2),
      account('c', '2026-07-30', 3),
      // It would leave the closed month.
      account('d', '2026-08-15', 4),
    ],
  );
  // Only balance b, in August, is updated. Balance a would change in July, c would be new there,
  // and d would move out of it, because both the old and the new month must be open. The import
  // can't reopen July either.
  expect(later).toEqual([
    ['Banka', 'existing 1'],
    ['Kredi', 'updated 1'],
    ['Hesap bakiyesi', 'updated 1, failed 3'],
    ['Ay kapanışı', 'failed 1'],
  ]);
  // Lowering the July receipt from 100 to 90 lira fails. Balance a counts as existing at 100,
  // which shows that the refused 250 was never stored.
  expect(run([loan({ ...receipt, amount: 90 }, august)], [account('a', '2026-07-31', 100)])).toEqual([
    ['Banka', 'existing 1'],
    ['Kredi', 'failed 1'],
    ['Hesap bakiyesi', 'existing 1'],
  ]);
});
