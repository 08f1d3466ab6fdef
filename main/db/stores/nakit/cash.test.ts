/*
 * Runs the store queries for cheques, balances, approvals and tax payments against the database
 * that testMoney sets up anew for each test. Every test first saves rows that should be found next
 * to near misses, such as archived, refused or cancelled ones, and then compares ids. Where two or
 * more ids are expected, their order is checked as well.
 */
import { expect, test } from 'vitest';
import { testMoney } from '../../../testing/test-money.ts';
import { saveWithHistory } from '../../history/save.ts';
import { cashflowItems, installments, paymentApprovals } from '../../schema/index.ts';
import { findActiveBalance, listCashBalances } from './account-balances.ts';
import { listCashflowItems, listPlannedTaxItems } from './cashflow-items.ts';
import { findActiveCheque } from './cheques.ts';
import { listOpenApprovalsFor, type PaidRecord } from './payment-approvals.ts';

test('a cheque is known by company, direction, bank and number in any spelling, until it is archived', () => {
  const { db, company, cheque } = testMoney();
  const companyId = company('ADA').id;
  const stored = cheque(companyId, { bankName: 'İş Bankası', chequeNo: 'a-12' });
  cheque(companyId, { bankName: 'Akbank', status: 'arsiv' });
  const same = { companyId, direction: 'alinan', bankName: 'IŞ  BANKASI', chequeNo: 'A -12' } as const;
  expect(findActiveCheque(db, same)?.id).toBe(stored.id);
  // While a cheque is edited its own id is passed, otherwise it would be reported as a duplicate
  // of itself.
  expect(findActiveCheque(db, same, stored.id)).toBeUndefined();
  expect(findActiveCheque(db, { ...same, direction: 'yazilan' })).toBeUndefined();
  expect(findActiveCheque(db, { ...same, bankName: 'Akbank', chequeNo: '1' })).toBeUndefined();
});

test('an account, a bank and the cash on hand have one current balance a day; archived accounts are no cash', () => {
  const { db, company, account, balance, bankId } = testMoney();
  const companyId = company('ADA').id;
  const [open, archived] = [account(companyId), account(companyId, { status: 'arsiv' })];
  const onHand = balance(companyId);
  const inAccount = balance(companyId, { bankId, bankAccountId: open.id });
  balance(companyId, { bankId, bankAccountId: archived.id });
  expect(findActiveBalance(db, { ...onHand })?.id).toBe(onHand.id);
  expect(findActiveBalance(db, onHand, onHand.id)).toBeUndefined();
  // With the account taken away the same bank is another holder of money, so the balance of its
  // account must not answer for it.
  expect(findActiveBalance(db, { ...inAccount, bankAccountId: null })).toBeUndefined();
  // Three balances were saved, but the one in the archived account is left out of the cash.
  expect(listCashBalances(db, { companyIds: [companyId] }).map(({ id }) => id)).toEqual([
    inAccount.id,
    onHand.id,
  ]);
});

test('requests are reserved against the instalment that they name, or against the whole product', () => {
  const { db, repo, company, product } = testMoney();
  const companyId = company('ADA').id;
  const productId = product(companyId).id;
  const plan = { productId, seqNo: 1, dueDate: '2025-06-30', totalMinor: 1 };
  const installmentId = saveWithHistory(installments, plan, repo).id;
  const request = (source: PaidRecord, status?: 'onaylandi' | 'reddedildi') => {
    const prepared = {
      preparedBy: '',
      preparedAt: repo.now,
      sourceVersion: 1,
      plannedDate: '2025-06-30',
      status,
    };
    const values = { companyId, ...source, ...prepared, amountMinor: 1, currency: 'TRY' };
    return saveWithHistory(paymentApprovals, values, repo).id;
  };
  // A request for an instalment carries the id of its product too, so the product alone can't tell
  // the two sources apart.
  const [whole, part] = [
    { productId, installmentId: null },
    { productId, installmentId },
  ];
  // The first request gets no status and relies on the column's default, which has to be an open
  // one. An approved request still reserves its amount; the refused one below doesn't.
  const [first, second, ofWhole] = [request(part), request(part, 'onaylandi'), request(whole)];
  request(part, 'reddedildi');
  const open = (source: PaidRecord) => listOpenApprovalsFor(db, source).map(({ id }) => id);
  expect([open(part), open(whole)]).toEqual([[first, second], [ofWhole]]);
  // A source that names nothing must find nothing, not the open requests of everybody.
  expect(open({ productId: null, installmentId: null })).toEqual([]);
});

test('the payments that were planned from the tax calendar are found by its rows, cancelled ones never', () => {
  const { db, repo, company } = testMoney();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const plan = (companyId: string, linkedId: string | null, status?: 'iptal') => {
    const money = {
      kind: 'odeme',
      title: '',
      amountMinor: 1,
      currency: 'TRY',
      dueDate: '2025-04-28',
    } as const;
    // Gives null for an item without a link, so table and id are either both set or both empty.
    const linkedTable = linkedId && 'tax_calendar';
    return saveWithHistory(cashflowItems, { companyId, linkedTable, linkedId, status, ...money }, repo).id;
  };
  const [ofAda, ofBor] = [plan(ada, 'kdv'), plan(bor, 'kdv')];
  plan(ada, 'kdv', 'iptal');
  plan(ada, null);
  const planned = (filter: Parameters<typeof listPlannedTaxItems>[1]) =>
    listPlannedTaxItems(db, filter).map(({ id }) => id);
  expect([planned({}), planned({ companyIds: [ada], calendarIds: ['kdv'] })]).toEqual([
    [ofAda, ofBor],
    [ofAda],
  ]);
  // An empty list matches no row, whereas the missing lists in the empty filter above restrict
  // nothing.
  expect([planned({ calendarIds: [] }), planned({ companyIds: [] })]).toEqual([[], []]);
  // The three are ADA's linked, cancelled and unlinked items: this list keeps cancelled ones. They
  // were saved without a bank, yet asking for bank 'x' doesn't drop them, and a due date equal to
  // the last day is still inside.
  expect(listCashflowItems(db, { companyIds: [ada], bankId: 'x', to: '2025-04-28' })).toHaveLength(3);
});
