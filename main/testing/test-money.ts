/*
 * Writes bank records straight into the tables with history, without a signed-in user or the
 * operations and their checks. Each builder takes the company's id first, so one test can fill
 * several companies; they share the single bank made here.
 */
import { saveWithHistory } from '../db/history/save.ts';
import { accountBalances, bankAccounts, banks, cheques, products } from '../db/schema/index.ts';
import { testBooks } from './test-books.ts';

type Row<Table extends { $inferInsert: object }> = Partial<Table['$inferInsert']>;

/** Companies with a bank, written the short way: whatever a test doesn't name has a usual value. */
export function testMoney() {
  const books = testBooks();
  const { repo } = books;
  const bankId = saveWithHistory(banks, { name: 'Ziraat Bankası', shortName: 'Ziraat' }, repo).id;

  const product = (companyId: string, values: Row<typeof products> = {}) =>
    saveWithHistory(
      products,
      { companyId, bankId, productType: 'Rotatif', currency: 'TRY', ...values },
      repo,
    );

  const account = (companyId: string, values: Row<typeof bankAccounts> = {}) =>
    saveWithHistory(bankAccounts, { companyId, bankId, label: 'Vadesiz', currency: 'TRY', ...values }, repo);

  // The default of one minor unit only makes the row complete; a test that looks at sums names its
  // own amount. As elsewhere here, `values` come last and win.
  const balance = (companyId: string, values: Row<typeof accountBalances> = {}) =>
    saveWithHistory(
      accountBalances,
      { companyId, balanceDate: '2025-03-31', currency: 'TRY', totalMinor: 1, ...values },
      repo,
    );

  const cheque = (companyId: string, values: Row<typeof cheques> = {}) =>
    saveWithHistory(
      cheques,
      {
        companyId,
        direction: 'alinan',
        chequeNo: '1',
        bankName: 'Ziraat',
        dueDate: '2025-06-30',
        amountMinor: 1,
        currency: 'TRY',
        ...values,
      },
      repo,
    );

  return { ...books, bankId, product, account, balance, cheque };
}
