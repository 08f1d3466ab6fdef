/*
 * Builds an in-memory xlsx file that the trial balance measurement writes to disk and reads back.
 * Its content depends on the row count alone, so each run measures the same workbook.
 */
import * as XLSX from '@e965/xlsx';

const ACCOUNTS = ['120', '153', '320', '600', '621', '770'];

/** A workbook with a trial balance as accounting programs export it: sub-accounts under their accounts. */
export function largeTrialBalance(rowCount: number): Uint8Array {
  const headings = ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Borç Bakiyesi', 'Alacak Bakiyesi'];
  const rows = Array.from({ length: rowCount }, (_, index) => {
    // Cuts the rows into six even runs, so codes ascend: of 100,000 rows, index 16,666 still gets
    // 120 and 16,667 is the first under 153.
    const code = `${ACCOUNTS[Math.floor((index * ACCOUNTS.length) / rowCount)]}.${String(index).padStart(6, '0')}`;
    const [debit, credit] = [index * 12.34, index * 5.67];
    const balance = Math.round((debit - credit) * 100) / 100;
    return [code, `Örnek Ticaret ve Sanayi ${index} Ltd. Şti.`, debit, credit, balance, 0];
  });
  const book = XLSX.utils.book_new();
  XLSX.utils.book_append_sheet(book, XLSX.utils.aoa_to_sheet([headings, ...rows], { dense: true }), 'Mizan');
  return new Uint8Array(XLSX.write(book, { type: 'buffer', compression: true, bookSST: true }));
}
