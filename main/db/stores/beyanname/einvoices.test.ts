import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { reconciliationEinvoices, reconciliationFiles } from '../../schema/index.ts';
import { findActiveEinvoicesByEttn, listEinvoices } from './einvoices.ts';
import { findReconciliationFileBySha } from './reconciliation-files.ts';

test('an invoice is known by its ETTN in any spelling, until it is archived', () => {
  const { db, repo, company } = testBooks();
  const [ada, bor] = [company('ADA').id, company('BOR').id];
  const invoice = (companyId: string, ettn: string, issueDate: string, status?: 'arsiv') => {
    const parties = { supplierTaxNo: '', sourceFileName: '', sourceSha256: '', direction: 'satis' } as const;
    const amounts = { baseMinor: 1, payableMinor: 1 };
    const values = { companyId, ettn, issueDate, status, invoiceNo: ettn, ...parties, ...amounts };
    return saveWithHistory(reconciliationEinvoices, values, repo).id;
  };
  const old = invoice(ada, 'ab-1', '2025-03-01', 'arsiv');
  const current = invoice(ada, 'ab-1', '2025-03-02');
  invoice(bor, 'ab-1', '2025-03-02');
  invoice(ada, 'ab-2', '2025-03-03', 'arsiv');
  expect(() => invoice(ada, 'ab-1', '2025-03-04')).toThrow('UNIQUE');
  const found = findActiveEinvoicesByEttn(db, ada, ['AB-1', 'Ab-1', 'AB-2']);
  expect([...found].map(([ettn, { id }]) => [ettn, id])).toEqual([['ab-1', current]]);

  const day = { from: '2025-03-01', to: '2025-03-02' };
  expect(listEinvoices(db, { companyId: ada, ...day }).map(({ id }) => id)).toEqual([current]);
  expect(listEinvoices(db, { companyId: ada, ...day, includeArchived: true }).map(({ id }) => id)).toEqual([
    old,
    current,
  ]);
  expect(listEinvoices(db, { companyId: ada, onlyNeedsReview: true })).toEqual([]);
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
    rowsJson: '[]',
  } as const;
  const { id } = saveWithHistory(reconciliationFiles, list, at(1));
  expect(findReconciliationFileBySha(db, companyId, 'ab')?.id).toBe(id);
  saveWithHistory(reconciliationFiles, { id, version: 1, status: 'arsiv' }, at(2));
  expect(findReconciliationFileBySha(db, companyId, 'ab')).toBeUndefined();
});
