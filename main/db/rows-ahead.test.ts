/*
 * Checks which rows removeAbandonedRows takes away and which it must leave. Each test builds
 * journals or trial balances in a test database, starts the removal and polls with vi.waitFor,
 * since the rows may go only after the call has returned. Row numbers and amounts are chosen to
 * differ, so the numbers left tell which record kept its lines.
 */
import { expect, test, vi } from 'vitest';
import { testBooks } from '../testing/test-books.ts';
import { testDatabase } from '../testing/test-core.ts';
import { saveWithHistory } from './history/save.ts';
import { RowsAhead, removeAbandonedRows } from './rows-ahead.ts';
import { journalImports, reconciliationLetters, trialBalanceLines } from './schema/index.ts';
import { maddelestirYevmiyeMuavini } from './stores/belge/derived-ledgers.ts';
import { insertJournalLines, journalLineWriter } from './stores/belge/journal-lines.ts';

const line = (rowNo: number) => ({
  ...({ rowNo, txDate: '2025-01-01', lineClass: 'normal', accountCode: '100', mainCode: '100' } as const),
  debitMinor: rowNo,
  creditMinor: 0,
  inTrialBalance: true,
});

test('the next start removes the rows of a record that never came, and no others', async () => {
  const handle = testDatabase();
  const place = { handle, logger: console };
  const books = testBooks(handle);
  const journal = books.journalImport(books.period(books.company('ADA').id, 2025));
  insertJournalLines(handle.db, journal.id, [line(1), line(2)]);
  const killed = new RowsAhead(place);
  // The lines get a new id for which no journal is ever saved, as if the program had ended in
  // between.
  await killed.write([3, 4, 5].map(line), journalLineWriter(handle.db, killed.newId()));
  const rowNos = () =>
    handle.sqlite
      .prepare('SELECT row_no FROM journal_lines ORDER BY 1')
      .all()
      .map((row) => row.row_no);
  expect(rowNos()).toEqual([1, 2, 3, 4, 5]);

  removeAbandonedRows(place);
  await vi.waitFor(() => expect(rowNos()).toEqual([1, 2]));
  // Once the removal is through, the table must refuse both a plain delete and a line whose
  // journal does not exist.
  expect(() => handle.sqlite.exec('DELETE FROM journal_lines')).toThrow('kayıt silinemez');
  expect(() => insertJournalLines(handle.db, 'yok', [line(6)])).toThrow('FOREIGN KEY');
});

test('of replaced journals only the last keeps its lines, and those on whose ledger a letter rests', async () => {
  const handle = testDatabase();
  const { db } = handle;
  const books = testBooks(handle);
  const period = books.period(books.company('ADA').id, 2025);
  const { companyId } = period;
  const ledgers = Array.from({ length: 5 }, (_, index) => {
    const journal = books.journalImport(period, index);
    insertJournalLines(db, journal.id, [line(index + 1)]);
    return maddelestirYevmiyeMuavini(books.repo, journal, [], () => []).batch.id;
  });
  const letter = {
    companyId,
    periodId: period.id,
    letterNo: '1',
    direction: 'musteri',
    accountPrefix: '120',
  } as const;
  const counterparty = {
    counterpartyKey: 'a',
    counterpartyName: 'A',
    asOfDate: '2025-12-31',
    sourceLabel: '',
  };
  const figures = { entryCount: 1, debitTotalMinor: 0, creditTotalMinor: 0, balanceMinor: 0 };
  const sourceBatchId = ledgers[1] ?? '';
  saveWithHistory(
    reconciliationLetters,
    { ...letter, ...counterparty, ...figures, sourceBatchId },
    books.repo,
  );

  removeAbandonedRows({ handle, logger: console });
  const left = (table: string) =>
    handle.sqlite
      .prepare(`SELECT row_no FROM ${table} ORDER BY 1`)
      .all()
      .map((row) => row.row_no);
  // Journal 5 is current, and 4 is the last of the replaced ones. 2 stays because the letter rests
  // on its ledger, ledgers[1]. Only 1 and 3 lose their lines, in the journal and in the ledger
  // made from it.
  await vi.waitFor(() =>
    expect([left('journal_lines'), left('ledger_entries')]).toEqual(Array(2).fill([2, 4, 5])),
  );
  // Only lines go; the records of all five journals stay.
  expect(db.select().from(journalImports).all()).toHaveLength(5);
});

test('of replaced trial balances only the last keeps its lines, and those that a user changed or compares with', async () => {
  const handle = testDatabase();
  const { db } = handle;
  const books = testBooks(handle);
  const { id: companyId } = books.company('ADA');
  const [period, next] = [books.period(companyId, 2025), books.period(companyId, 2026)];
  // The index is also the balance of the single line, and the reading at index 1 counts as changed
  // by a user.
  const readings = Array.from({ length: 6 }, (_, index) => {
    const mizan = books.mizan(period, index, { sourceType: 'sql' });
    books.lines(mizan.id, [['100', index]], index === 1 ? { origin: 'duzenlendi' } : {});
    return mizan;
  });
  // Every reading has a run, so a run alone does not keep lines. What counts is that a later run
  // names it, as the next one does with runs[2].
  const runs = readings.map((mizan, index) => books.run(mizan, index));
  books.run(books.mizan(next), 0, { prevRunId: runs[2]?.id });

  removeAbandonedRows({ handle, logger: console });
  const left = () =>
    db
      .select()
      .from(trialBalanceLines)
      .all()
      .map(({ debitBalanceMinor }) => debitBalanceMinor);
  // 5 is current, 4 the last replaced, 1 changed and 2 compared with; 0 and 3 go. The trial
  // balance of the next period has no lines here.
  await vi.waitFor(() => expect(left().sort()).toEqual([1, 2, 4, 5]));
});
