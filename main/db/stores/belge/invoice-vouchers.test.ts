/*
 * Writes four vouchers of one day into a journal and checks which rows of the ledger made from it
 * invoicedRows finds to be without an invoice.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { testBooks } from '../../../testing/test-books.ts';
import { invoicedRows } from './invoice-vouchers.ts';
import { insertJournalLines } from './journal-lines.ts';

test('a journal’s own vouchers tell which movements come from invoices, whatever number their documents bear', () => {
  const { db, company, period, ledger, journalImport } = testBooks();
  const { id: companyId } = company('ADA');
  const year = period(companyId, 2025);
  const journal = journalImport(year);
  // The link to the journal makes invoicedRows read the journal's lines and group them by voucher
  // number. By document number, rows 1, 4 and 5 would be one voucher 'A1'.
  const { id } = ledger(companyId, 0, {
    source: 'yevmiye',
    periodId: year.id,
    journalImportId: journal.id,
  });
  const lines = [
    ['1', '120.01', 120, 'A1'],
    ['1', '600.01', -100, null],
    ['1', '391.01', -20, null],
    ['2', '120.01', 90, 'A1'],
    ['2', '102.01', -90, 'A1'],
    ['3', '320.01', -50, null],
    ['3', '770.01', 1, null],
    ['3', '102.01', 49, null],
    // A part of the voucher is missing.
    ['4', '120.01', 70, null],
    ['4', '102.01', -60, null],
  ] as const;
  insertJournalLines(
    db,
    journal.id,
    lines.map(([voucherNo, accountCode, net, documentNo], index) => ({
      rowNo: index + 1,
      txDate: '2025-03-01',
      voucherNo,
      documentNo,
      accountCode,
      mainCode: accountCode.slice(0, 3),
      lineClass: 'normal',
      inTrialBalance: true,
      debitMinor: Math.max(net, 0),
      creditMinor: Math.max(-net, 0),
    })),
  );
  // Voucher 1 has VAT. Row 4 is a receipt without sales; row 6 owes 50 but bought only 1, and 1 *
  // 2 < 50. Voucher 4 is off by 10, so row 9 stays undecided.
  expect([...atOnce(invoicedRows(db, id)).withoutInvoice]).toEqual([4, 6]);
});
