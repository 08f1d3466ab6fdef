/*
 * Checks the queries on bank statements and their lines with rows saved through the real stores.
 * Each test sets up its books with one shared helper, adds statements and lines, and compares
 * whole results. Together they cover periods with a missing start or end, reading in portions, and
 * where archived statements or lines still count.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import {
  bankAccounts,
  bankStatementLines,
  bankStatements,
  banks,
  uploadedFiles,
} from '../../schema/index.ts';
import {
  countStatementLines,
  ekstreSatirToplami,
  insertStatementLines,
  listBankStatementLines,
  listMatchedTargets,
} from './bank-statement-lines.ts';
import {
  ekstreHesapOzetleri,
  findOverlappingStatements,
  listBankStatements,
  listUnmatchedCounts,
} from './bank-statements.ts';

function testStatements() {
  const books = testBooks();
  const { repo, at, company } = books;
  const { id: companyId } = company('ADA');
  const bankId = saveWithHistory(banks, { name: 'Banka', shortName: 'Banka' }, repo).id;
  const account = (label: string) =>
    saveWithHistory(bankAccounts, { companyId, bankId, label, currency: 'TRY' }, repo).id;
  const stored = {
    purpose: 'ekstre',
    originalName: 'a.csv',
    storageKey: '',
    sha256: '',
    sizeBytes: 1,
    mime: '',
  };
  const fileId = saveWithHistory(uploadedFiles, stored, repo).id;
  // Goes up with each statement, so that the order of the calls decides between two statements of
  // the same period.
  let minute = 0;
  const statement = (
    bankAccountId: string,
    periodStart: string | null,
    periodEnd: string | null,
    status: 'aktif' | 'arsiv' = 'aktif',
  ) =>
    saveWithHistory(
      bankStatements,
      {
        companyId,
        bankAccountId,
        fileId,
        format: 'csv',
        sha256: '',
        currency: 'TRY',
        periodStart,
        periodEnd,
        status,
      },
      at(minute++),
    );
  return { ...books, companyId, account, statement };
}

const movement = { txDate: '2025-03-31', description: 'Havale' };

test('a statement without dates overlaps no period but belongs to every range', () => {
  const { db, companyId, account, statement } = testStatements();
  const [first, second] = [account('A'), account('B')];
  const march = statement(first, '2025-03-01', '2025-03-31');
  const undated = statement(first, null, null);
  const untilMay = statement(first, null, '2025-05-31');
  const archived = statement(first, '2025-03-01', '2025-03-31', 'arsiv');
  statement(second, '2025-06-01', '2025-06-30');

  // The shared day of 31 March is enough for an overlap. The archived twin is left out, and so is
  // the statement that has an end but no start.
  const overlapping = (periodStart: string, periodEnd: string) =>
    findOverlappingStatements(db, { bankAccountId: first, periodStart, periodEnd });
  expect(overlapping('2025-03-31', '2025-04-30')).toEqual([march]);
  expect(overlapping('2025-04-01', '2025-04-30')).toEqual([]);

  const summaries = (baslangic: string, bitis: string) =>
    ekstreHesapOzetleri(db, companyId, { baslangic, bitis }).map((row) => [
      row.bankAccountId,
      row.baslangic,
      row.bitis,
      row.ekstreSayisi,
    ]);
  // The first account counts two statements, the undated one and the one that ends on 31 May. One
  // missing start leaves the start of the summary null, while the end comes from the only one that
  // has it.
  expect(summaries('2025-05-31', '2025-06-01')).toEqual([
    [first, null, '2025-05-31', 2],
    [second, '2025-06-01', '2025-06-30', 1],
  ]);
  // By July only the undated statement still belongs to the range, so both ends are null and the
  // second account drops out.
  expect(summaries('2025-07-01', '2025-07-31')).toEqual([[first, null, null, 1]]);
  // Latest end first and no end last; of the two that end on 31 March, the one saved later leads.
  // Archived statements are listed here.
  expect(listBankStatements(db, { companyIds: [companyId], bankAccountId: first })).toEqual([
    untilMay,
    archived,
    march,
    undated,
  ]);
});

test('a long statement is read whole', () => {
  const { db, repo, account, statement } = testStatements();
  const { id } = statement(account('A'), '2025-03-01', '2025-03-31');
  // With portions of 500, these make two full ones and a last one of a single line. Three lines
  // share each row number, and the first cut falls inside such a group: indexes 499 to 501 all
  // have number 167. Going on by row number alone would lose two lines, so the id has to break the
  // tie.
  const rows = Array.from({ length: 1001 }, (_, index) => ({
    ...movement,
    amountMinor: index,
    rowNo: Math.ceil(index / 3),
  }));
  const lines = insertStatementLines(repo, id, rows);
  expect(listBankStatementLines(db, id)).toEqual(lines);
});

test('lines count by how they are matched; an archived statement holds no record', () => {
  const { db, repo, companyId, account, statement } = testStatements();
  const bankAccountId = account('A');
  const march = statement(bankAccountId, '2025-03-01', '2025-03-31');
  const empty = statement(bankAccountId, '2025-04-01', '2025-04-30');
  const archived = statement(bankAccountId, '2025-03-01', '2025-03-31', 'arsiv');
  // No such cheques are saved: the targets are read from the lines themselves.
  const matched = (matchedId: string) =>
    ({ matchStatus: 'otomatik', matchedTable: 'cheques', matchedId }) as const;
  const lines = insertStatementLines(repo, march.id, [
    { ...movement, rowNo: 2, amountMinor: 500, ...matched('a') },
    { ...movement, rowNo: 3, amountMinor: -200, ...matched('b'), matchStatus: 'manuel' },
    { ...movement, rowNo: 4, amountMinor: -50, matchStatus: 'yok' },
    { ...movement, rowNo: 5, amountMinor: 7, txDate: '2025-03-01' },
    { ...movement, rowNo: 6, amountMinor: 9 },
  ]);
  insertStatementLines(repo, archived.id, [{ ...movement, rowNo: 1, amountMinor: 1, ...matched('c') }]);
  expect(listBankStatementLines(db, march.id)).toEqual(lines);
  const [first, , , , last] = lines;
  // Comes after the lines were compared, because saving changes the stored row.
  if (last) saveWithHistory(bankStatementLines, { id: last.id, version: 1, status: 'arsiv' }, repo);

  // The archived line still counts here: the unmatched ones are 7 and 9.
  expect(Object.fromEntries(countStatementLines(db, [march.id, empty.id]))).toEqual({
    [march.id]: { total: 5, unmatched: 2, otomatik: 1, manuel: 1, noMatch: 1 },
    [empty.id]: { total: 0, unmatched: 0, otomatik: 0, manuel: 0, noMatch: 0 },
  });
  // Target c is missing because its statement is archived, and the line marked as having no
  // counterpart holds nothing.
  expect(listMatchedTargets(db)).toEqual(new Set(['cheques:a', 'cheques:b']));
  expect(listMatchedTargets(db, first?.id)).toEqual(new Set(['cheques:b']));
  const { periodStart, periodEnd } = march;
  expect(listUnmatchedCounts(db)).toEqual([
    { statementId: march.id, companyId, bankAccountId, periodStart, periodEnd, unmatched: 2 },
  ]);
  const totals = (baslangic: string, bitis: string) =>
    ekstreSatirToplami(db, bankAccountId, { baslangic, bitis });
  // Unlike the counts, the sums skip the archived line of 9: 500 + 7 came in, 200 + 50 went out,
  // over four lines. The 7 is dated on the first day and the others on the last, so both ends are
  // included.
  expect(totals('2025-03-01', '2025-03-31')).toEqual({ girisMinor: 507, cikisMinor: 250, satir: 4 });
  expect(totals('2025-04-01', '2025-04-30')).toEqual({ girisMinor: 0, cikisMinor: 0, satir: 0 });
});
