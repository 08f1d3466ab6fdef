import { expect, test, vi } from 'vitest';
import { testBooks } from '../testing/test-books.ts';
import { testDatabase } from '../testing/test-core.ts';
import { RowsAhead, removeAbandonedRows } from './rows-ahead.ts';
import { insertJournalLines, journalLineWriter } from './stores/belge/journal-lines.ts';

const line = (rowNo: number) => ({
  ...({ rowNo, txDate: '2025-01-01', lineClass: 'normal', accountCode: '100', mainCode: '100' } as const),
  ...{ debitMinor: rowNo, creditMinor: 0, inTrialBalance: true },
});

test('the next start removes the rows of a record that never came, and no others', async () => {
  const handle = testDatabase();
  const place = { handle, logger: console };
  const books = testBooks(handle);
  const journal = books.journalImport(books.period(books.company('ADA').id, 2025));
  insertJournalLines(handle.db, journal.id, [line(1), line(2)]);
  const killed = new RowsAhead(place);
  await killed.write([3, 4, 5].map(line), journalLineWriter(handle.db, killed.newId()));
  const rowNos = () =>
    handle.sqlite
      .prepare('SELECT row_no FROM journal_lines ORDER BY 1')
      .all()
      .map((row) => row.row_no);
  expect(rowNos()).toEqual([1, 2, 3, 4, 5]);

  removeAbandonedRows(place);
  await vi.waitFor(() => expect(rowNos()).toEqual([1, 2]));
  expect(() => handle.sqlite.exec('DELETE FROM journal_lines')).toThrow('kayıt silinemez');
  expect(() => insertJournalLines(handle.db, 'yok', [line(6)])).toThrow('FOREIGN KEY');
});
