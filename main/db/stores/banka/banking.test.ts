/*
 * Checks the lists of bank products, their instalments and the debts between companies of a group
 * against a test database. Rows are saved in another order than the lists should give, so that a
 * list in the order of saving would fail.
 */
import { expect, test } from 'vitest';
import { testMoney } from '../../../testing/test-money.ts';
import { saveWithHistory } from '../../history/save.ts';
import { installments, intercompanyEntries } from '../../schema/index.ts';
import { listGroupDebts, listIntercompanyEntries } from '../kapanis/intercompany-entries.ts';
import { listInstallments } from './installments.ts';
import { findImportedKeys, listProducts } from './products.ts';

const ids = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

test('products and their instalments are found by company, whatever became of the product', () => {
  const { db, repo, company, product } = testMoney();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const closed = product(ada, { status: 'kapali', maturityDate: '2025-06-30', importKey: 'satır 1' });
  const undated = product(ada, { currency: 'USD' });
  const other = product(bor, { importKey: 'satır 2' });
  expect(ids(listProducts(db, { companyIds: [ada] }))).toEqual([undated.id, closed.id]);
  // The currency leaves out the product in USD and the status the closed one, which leaves BOR's.
  expect(ids(listProducts(db, { bankId: other.bankId, currency: 'TRY', statuses: ['aktif'] }))).toEqual([
    other.id,
  ]);
  // An empty list of ids or companies finds nothing; it doesn't mean that there is no filter.
  expect([listProducts(db, { ids: [] }), listProducts(db, { companyIds: [] })]).toEqual([[], []]);
  // The second key was imported too, but for BOR, so for ADA it counts as new.
  expect(findImportedKeys(db, ada, ['satır 1', 'satır 2'])).toEqual(new Set(['satır 1']));

  const due = (seqNo: number, dueDate: string, status?: 'iptal') =>
    saveWithHistory(installments, { productId: closed.id, seqNo, dueDate, totalMinor: 1, status }, repo).id;
  // The cancelled instalment has the number and due date of the first, as when a plan was
  // replaced. Only its status keeps it out of the default list.
  const [second, cancelled, first] = [
    due(2, '2025-02-28'),
    due(1, '2025-01-31', 'iptal'),
    due(1, '2025-01-31'),
  ];
  expect(ids(listInstallments(db, { companyIds: [ada], productIds: [closed.id] }))).toEqual([first, second]);
  expect(ids(listInstallments(db, { includeCancelled: true }))).toContain(cancelled);
  expect(listInstallments(db, { companyIds: [bor] })).toEqual([]);
});

test('a company finds the group entries in which it owes or is owed', () => {
  const { db, repo, company } = testMoney();
  const [ada, bor, can] = [company('ADA').id, company('BOR').id, company('CAN').id];
  const entry = (
    creditorCompanyId: string,
    debtorCompanyId: string,
    entryDate: string,
    status?: 'kapali',
  ) => {
    // A closed entry stops being owed on 1 February; an open one has no such day.
    const closedFrom = status && '2025-02-01';
    const amount = { currency: 'TRY', amountMinor: 1, entryDate, status, closedFrom };
    return saveWithHistory(intercompanyEntries, { creditorCompanyId, debtorCompanyId, ...amount }, repo).id;
  };
  const [owed, owes, closed] = [
    entry(ada, bor, '2025-01-01'),
    entry(bor, ada, '2025-02-01'),
    entry(can, ada, '2025-01-15', 'kapali'),
  ];
  entry(bor, can, '2025-01-01');
  // This newest debt of ADA leads the list below, where `slice(1)` drops it. It also shows that a
  // debt of 2 February isn't owed on the 1st.
  entry(bor, ada, '2025-02-02');
  expect(ids(listIntercompanyEntries(db, { companyIds: [ada], statuses: ['aktif'] })).slice(1)).toEqual([
    owes,
    owed,
  ]);
  expect(ids(listIntercompanyEntries(db, { companyIds: [ada] }))).toContain(closed);
  // The day an entry is made already counts, the day it is closed no longer does. On 1 February
  // the debt to BOR is there and the one to CAN is gone; a day earlier it is the other way round.
  expect(ids(listGroupDebts(db, ada, '2025-02-01'))).toEqual([owes]);
  expect(ids(listGroupDebts(db, ada, '2025-01-31'))).toEqual([closed]);
});
