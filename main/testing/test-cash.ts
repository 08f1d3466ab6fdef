/*
 * Sets up one company in a fresh core and hands back short builders for the records that cash
 * tests need. The builders write along two paths into the same database: products, instalments and
 * rates go straight to the stores through `repo`, while balances, cash items, cheques and month
 * closings go through the owner's operations and so through the router. All but `rate` fill in the
 * same `companyId`, and whatever a caller passes as `values` is spread last and wins over the
 * defaults.
 */
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { CashflowKind } from '#shared/nakit/records/statuses.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { banks, installments, products } from '../db/schema/index.ts';
import { upsertFxRates } from '../db/stores/kur/fx-rates.ts';
import { TEST_TIME, testCore } from './test-core.ts';

type Values<Table extends { $inferInsert: object }> = Partial<Table['$inferInsert']>;

/** A company with a bank and two users who may approve payments; today is Thursday, 15 January 2026. */
export async function testCash() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // The id is needed because `signedIn` falls back to the role as id: without it the stored first
  // user would be found again and both names would mean one person.
  const second = await core.signedIn('sahip', { id: 'ortak' });
  // Holds the fixed time, so direct writes keep it even after a test moves the clock with
  // `core.setNow`.
  const repo = systemContext(core.database.db, TEST_TIME);
  const bankId = saveWithHistory(banks, { name: 'Ziraat Bankası', shortName: 'Ziraat' }, repo).id;

  const product = (values: Values<typeof products> = {}) =>
    saveWithHistory(
      products,
      { companyId, bankId, productType: 'Spot kredi', cashNoncash: 'nakit', currency: 'TRY', ...values },
      repo,
    );

  /** Gives the instalments as the operations name them. */
  function loan(plan: Readonly<Record<string, number>>) {
    const productId = product({ productType: 'Taksitli kredi', installmentFrequency: 'aylik' }).id;
    // Date keys keep the order in which they are written, and that order numbers the instalments
    // from 1: `{ '2026-02-01': 100, '2026-03-01': 200 }` gives `seqNo` 1 and 2. A date can stand
    // only once in a plan.
    return Object.entries(plan).map(([dueDate, totalMinor], before) => ({
      companyId,
      productId,
      installmentId: saveWithHistory(
        installments,
        { productId, seqNo: before + 1, dueDate, totalMinor },
        repo,
      ).id,
    }));
  }

  function installment(dueDate: string, totalMinor: number) {
    // Each call writes a product of its own, so two instalments made this way belong to two loans;
    // use `loan` for several under one.
    const [only] = loan({ [dueDate]: totalMinor });
    if (!only) throw new Error('Taksit yazılamadı.');
    return only;
  }

  const balance = (totalMinor: number, values: Partial<OperationInput<'accountBalances.create'>> = {}) =>
    owner.call('accountBalances.create', {
      companyId,
      balanceDate: '2026-01-15',
      currency: 'TRY',
      totalMinor,
      ...values,
    });

  const item = (
    kind: CashflowKind,
    dueDate: string,
    amountMinor: number,
    values: Partial<OperationInput<'cashflowItems.create'>> = {},
  ) =>
    owner.call('cashflowItems.create', { companyId, kind, title: 'Kalem', dueDate, amountMinor, ...values });

  const cheque = (values: Partial<OperationInput<'cheques.create'>> = {}) =>
    owner.call('cheques.create', {
      companyId,
      direction: 'alinan',
      chequeNo: '1',
      bankName: 'İş Bankası',
      dueDate: '2026-01-20',
      amountMinor: 100,
      currency: 'TRY',
      ...values,
    });

  /** The rate that counts today. */
  const rate = (currency: string, forexSelling: string) =>
    upsertFxRates(
      repo.db,
      [
        {
          currency,
          rateDate: '2026-01-14',
          unit: 1,
          source: 'TCMB',
          forexSelling,
          forexBuying: null,
          buying: null,
          selling: null,
        },
      ],
      TEST_TIME,
    );

  const closeMonth = (month: string) =>
    owner.call('periods.closeMonth', { companyId, month, reason: 'Ay kapandı' });

  return {
    core,
    owner,
    second,
    repo,
    companyId,
    bankId,
    product,
    loan,
    installment,
    balance,
    item,
    cheque,
    rate,
    closeMonth,
  };
}
