/*
 * Runs the background derivation of a missing ledger against a test database. One journal gets two
 * lines, of which one counts in the trial balance, and that one alone must reach the ledger, named
 * after its account. The work is first resumed and stopped at once, then resumed for good and
 * polled until the ledger appears.
 */
import { expect, test } from 'vitest';
import { insertJournalLines } from '../../db/stores/belge/journal-lines.ts';
import { listYevmiyeMuavinPartileri } from '../../db/stores/belge/ledger-batches.ts';
import { listLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testDatabase } from '../../testing/test-core.ts';
import { missingLedgers } from './ledger.ts';

test('a journal without a ledger gets it, with the names and sums of its trial balance', async () => {
  const handle = testDatabase();
  const books = testBooks(handle);
  const period = books.period(books.company('ADA').id, 2025);
  const { id: trialBalanceId } = books.mizan(period);
  // The debit total of 7 differs from the 5 in the journal by more than the tolerance of 1, which
  // brings about the warning expected for account 120.
  books.lines(trialBalanceId, [['120.1', 5]], { debitTotalMinor: 7 });
  const journal = books.journalImport(period, 0, { trialBalanceId, mizanLineCount: 1 });
  const line = { txDate: '2025-01-01', lineClass: 'normal', mainCode: '120', creditMinor: 0 } as const;
  insertJournalLines(handle.db, journal.id, [
    { ...line, rowNo: 1, accountCode: '120.1', debitMinor: 5, inTrialBalance: true },
    { ...line, rowNo: 2, accountCode: '120.2', debitMinor: 9, inTrialBalance: false },
  ]);

  const ledgers = missingLedgers(handle, () => new Date(), console);
  const derived = () => listYevmiyeMuavinPartileri(handle.db, journal.id);
  // Stopping in the same turn aborts the signal before the loop's first pause is over, so no
  // ledger is begun.
  ledgers.resume();
  await ledgers.stop();
  expect(derived()).toEqual([]);
  ledgers.resume();
  await expect.poll(derived).toMatchObject([{ rowCount: 1, totalDebitMinor: 5 }]);
  const [ledger] = derived();
  expect(ledger?.warningsJson).toContain('120 ana hesabında');
  expect(listLedgerEntries(handle.db, ledger?.id ?? '')).toMatchObject([
    { accountName: 'Hesap 120.1', counterpartyCode: '120.1', debitMinor: 5 },
  ]);
});
