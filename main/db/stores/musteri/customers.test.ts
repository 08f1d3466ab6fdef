/*
 * Checks which customers a list shows, and how reconciliation letters are numbered and kept to one
 * active letter per scope. Records are written with `saveWithHistory` directly, so the tests can
 * set states and letter numbers freely.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { customers, reconciliationLetters } from '../../schema/index.ts';
import { listCustomers } from './customers.ts';
import {
  findActiveLetterForScope,
  type LetterScope,
  listReconciliationLetters,
  nextLetterSequence,
} from './reconciliation-letters.ts';

test('closed customers are listed only when they are asked for', () => {
  const { db, repo, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const customer = (companyId: string, title: string, status: 'aktif' | 'kapali' = 'aktif') =>
    saveWithHistory(customers, { companyId, title, status }, repo);
  customer(ada, 'C');
  customer(ada, 'B', 'kapali');
  customer(bor, 'A');
  const titles = (filter: Parameters<typeof listCustomers>[1]) =>
    listCustomers(db, filter).map(({ title }) => title);
  // Null means every company; the empty list below means none.
  expect(titles({ companyIds: null })).toEqual(['A', 'C']);
  expect(titles({ companyIds: [] })).toEqual([]);
  // `includeClosed` adds the closed file to the open one and doesn't replace it.
  expect(titles({ companyIds: null, companyId: ada, includeClosed: true })).toEqual(['B', 'C']);
  expect(titles({ companyIds: [ada, bor], status: 'kapali', includeClosed: true })).toEqual(['B']);
});

test('a letter number is never given twice, and a counterparty has one active letter for a date', () => {
  const { db, repo, company, period, ledger } = testBooks();
  const { id: companyId } = company('ADA');
  const scope: LetterScope & { periodId: string } = {
    currency: 'TRY',
    companyId,
    periodId: period(companyId, 2026).id,
    direction: 'musteri',
    counterpartyKey: '120.01',
    asOfDate: '2026-06-30',
  };
  const sourceBatchId = ledger(companyId).id;
  const letter = (letterNo: string, values: Partial<typeof reconciliationLetters.$inferInsert> = {}) =>
    saveWithHistory(
      reconciliationLetters,
      {
        ...scope,
        letterNo,
        accountPrefix: '120',
        counterpartyName: 'Ada',
        sourceBatchId,
        sourceLabel: '',
        entryCount: 0,
        debitTotalMinor: 0,
        creditTotalMinor: 0,
        balanceMinor: 0,
        ...values,
      },
      repo,
    );
  expect(nextLetterSequence(db, companyId, 2026)).toBe(1);

  const first = letter('MM-2026-0001');
  expect(findActiveLetterForScope(db, scope)).toEqual(first);
  // The first letter is still active for the same scope, so the save itself fails. Once that one
  // is archived, the same number goes through.
  expect(() => letter('MM-2026-0002')).toThrow();
  const archived = saveWithHistory(
    reconciliationLetters,
    { id: first.id, version: 1, status: 'arsiv' },
    repo,
  );
  expect(findActiveLetterForScope(db, scope)).toBeUndefined();
  const second = letter('MM-2026-0002');
  // The next three are archived, so they don't clash with the active letter of the scope.
  letter('MM-2025-0009', { status: 'arsiv' });
  letter('MM-2026-10000', { status: 'arsiv' });
  letter('MM-2026-20000a', { status: 'arsiv' });
  // The highest number of the year is 10000, so 10001 follows. Archived letters count too; the one
  // of 2025 doesn't, nor does '20000a', which isn't a plain number.
  expect(nextLetterSequence(db, companyId, 2026)).toBe(10_001);

  expect(listReconciliationLetters(db, { companyId })).toEqual([second]);
  expect(listReconciliationLetters(db, { companyId, includeArchived: true })).toContainEqual(archived);
});
