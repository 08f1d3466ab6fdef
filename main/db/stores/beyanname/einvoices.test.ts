/*
 * Checks how invoices are found and paged, and how imported lists are moved and looked up. The
 * tests save their records through saveWithHistory and read them back with the store's functions.
 * Archiving is the common thread: an archived record leaves its ETTN or file hash free for a new
 * one.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { reconciliationEinvoices, reconciliationFiles } from '../../schema/index.ts';
import { moveListRows } from './earlier-lists.ts';
import { type EinvoiceFilter, einvoicePages, findActiveEinvoicesByEttn } from './einvoices.ts';
import { findReconciliationFileBySha, listRowPages } from './reconciliation-files.ts';

test('an invoice is known by its ETTN in any spelling, until it is archived', () => {
  const { db, repo, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const invoice = (companyId: string, ettn: string, issueDate: string, status?: 'arsiv') => {
    const parties = { supplierTaxNo: '', sourceFileName: '', sourceSha256: '', direction: 'satis' } as const;
    const amounts = { baseMinor: 1, payableMinor: 1 };
    const values = { companyId, ettn, issueDate, status, invoiceNo: ettn, ...parties, ...amounts };
    return saveWithHistory(reconciliationEinvoices, values, repo).id;
  };
  // An archived and an active invoice may share an ETTN within a company, and so may two
  // companies; a second active one in the same company breaks the unique index.
  const old = invoice(ada, 'ab-1', '2025-03-01', 'arsiv');
  const current = invoice(ada, 'ab-1', '2025-03-02');
  invoice(bor, 'ab-1', '2025-03-02');
  invoice(ada, 'ab-2', '2025-03-03', 'arsiv');
  expect(() => invoice(ada, 'ab-1', '2025-03-04')).toThrow('UNIQUE');
  // Two spellings of one ETTN give a single entry. The archived 'ab-2' and the invoice of the
  // other company stay out.
  const found = findActiveEinvoicesByEttn(db, ada, ['AB-1', 'Ab-1', 'AB-2']);
  expect([...found].map(([ettn, { id }]) => [ettn, id])).toEqual([['ab-1', current]]);

  const listed = (filter: EinvoiceFilter) => [...einvoicePages(db, filter)].flat();
  // The two invoices lie exactly on the first and last day, so both bounds prove to be included.
  const day = { from: '2025-03-01', to: '2025-03-02' };
  expect(listed({ companyId: ada, ...day }).map(({ id }) => id)).toEqual([current]);
  expect(listed({ companyId: ada, ...day, includeArchived: true }).map(({ id }) => id)).toEqual([
    old,
    current,
  ]);
  expect(listed({ companyId: ada, onlyNeedsReview: true })).toEqual([]);
});

test('more invoices of a day than are read at once come whole and in order', () => {
  const { db, repo, company } = testBooks();
  const companyId = company('ADA').id;
  const values = { supplierTaxNo: '', sourceFileName: '', sourceSha256: '', direction: 'satis' } as const;
  // Padding makes text order equal to number order: without it '10' would come before '9'.
  const numbers = Array.from({ length: 1100 }, (_, n) => String(n).padStart(4, '0'));
  // With one issue date for all, paging has to go on by invoice number within the day.
  for (const invoiceNo of numbers)
    saveWithHistory(
      reconciliationEinvoices,
      {
        ...values,
        companyId,
        ettn: invoiceNo,
        invoiceNo,
        issueDate: '2025-03-01',
        baseMinor: 1,
        payableMinor: 1,
      },
      repo,
    );
  const pages = [...einvoicePages(db, { companyId })];
  expect(pages.flat().map(({ invoiceNo }) => invoiceNo)).toEqual(numbers);
  // Pages of 500, 500 and 100.
  expect(pages).toHaveLength(3);
});

test('the rows that an earlier build kept in one text become rows', () => {
  const { db, repo, company } = testBooks();
  // The mover copies neither matrahDisi nor satisTuru, and both are expected back as null.
  const unread = { ettn: null, kdvMinor: null, matrahDisi: null, satisTuru: null };
  const invoice = { ...unread, tarih: '2025-03-01', karsiVkn: '1', toplamMinor: -120 };
  // The quotes and Turkish letters must survive the way out of the JSON text.
  const [belgeNo, karsiUnvan, matrahMinor] = ['A1', 'Işık "A"', 100];
  const rows = [2, 3].map((rowNo) => ({
    ...invoice,
    rowNo,
    belgeNo,
    karsiUnvan,
    matrahMinor,
    iade: rowNo === 3,
  }));
  const list = { companyId: company('ADA').id, kind: 'efatura_alis', fileName: 'a.csv', sha256: 'ab' };
  // 'bozuk' isn't valid JSON, so its list has to end up without rows and without an error.
  const lists = [JSON.stringify(rows), 'bozuk'].map((rowsJson) =>
    saveWithHistory(reconciliationFiles, { ...list, format: 'csv', rowsJson }, repo),
  );
  // The second pass must not double the rows.
  for (let start = 0; start < 2; start++) moveListRows(db);
  expect(lists.map(({ id }) => [...listRowPages(db, id)].flat())).toEqual([rows, []]);
});

test('a list that was archived may be saved again', () => {
  const { db, at, company } = testBooks();
  const companyId = company('ADA').id;
  const list = {
    companyId,
    kind: 'efatura_alis',
    fileName: 'a.xlsx',
    sha256: 'ab',
    format: 'xlsx',
    rowsJson: '',
  } as const;
  const { id } = saveWithHistory(reconciliationFiles, list, at(1));
  expect(findReconciliationFileBySha(db, companyId, 'ab')?.id).toBe(id);
  saveWithHistory(reconciliationFiles, { id, version: 1, status: 'arsiv' }, at(2));
  // The archived list no longer counts as a duplicate of the same file.
  expect(findReconciliationFileBySha(db, companyId, 'ab')).toBeUndefined();
});
