import { isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { formatInteger } from '../../text/display.ts';
import type { FaturaSatiri } from './invoice-list.ts';
import type { MutabakatLayout } from './layout.ts';
import { readInvoice } from './read-invoice.ts';

const LISTED_WARNINGS = 100;
/** About as many as are read within one frame. */
const ROWS_AT_ONCE = 500;

export interface ListWarning {
  /** 0 for what concerns the whole list. */
  rowNo: number;
  message: string;
}

export interface ParsedRows {
  satirlar: FaturaSatiri[];
  /** What is missing from the totals stands before what is merely remarkable. */
  warnings: ListWarning[];
  skipped: number;
  hiddenWarningCount: number;
}

export const NOTHING_PARSED: ParsedRows = { satirlar: [], warnings: [], skipped: 0, hiddenWarningCount: 0 };

/** Two suppliers may use the same number. */
const identityOf = ({ ettn, belgeNo, tarih, karsiVkn, karsiUnvan }: Omit<FaturaSatiri, 'rowNo'>) =>
  ettn ?? (belgeNo && `${belgeNo}|${tarih}|${karsiVkn ?? karsiUnvan}`);

/** The rows below the headings as invoices. `pause` is awaited now and then, for others to have their turn. */
export async function parseMutabakatRows(
  rows: readonly Row[],
  { headerRow, mapping }: Pick<MutabakatLayout, 'headerRow' | 'mapping'>,
  pause?: () => Promise<unknown>,
): Promise<ParsedRows> {
  const satirlar: FaturaSatiri[] = [];
  const leftOut: ListWarning[] = [];
  const remarks: ListWarning[] = [];
  const firstRowOf = new Map<string, number>();
  let withoutVat = 0;
  for (const [index, row] of rows.entries()) {
    const rowNo = index + 1;
    if (rowNo % ROWS_AT_ONCE === 0) await pause?.();
    if (index <= headerRow || isEmptyRow(row)) continue;
    const reading = readInvoice(row, mapping);
    if ('skipped' in reading) {
      leftOut.push({ rowNo, message: `${reading.skipped}; listeye alınmadı.` });
      continue;
    }
    satirlar.push({ rowNo, ...reading.invoice });
    remarks.push(...reading.remarks.map((message) => ({ rowNo, message })));
    if (reading.baseAsTotal) withoutVat++;
    // Some lists give an invoice one row for each VAT rate, so a repeated one isn't dropped.
    const identity = identityOf(reading.invoice);
    const first = identity && firstRowOf.get(identity);
    if (first) remarks.push({ rowNo, message: `Aynı fatura ${first}. satırda da var; ikisi de sayıldı.` });
    else if (identity) firstRowOf.set(identity, rowNo);
  }
  const message = `${formatInteger(withoutVat)} satırda toplam ve KDV yok; toplam olarak matrah alındı.`;
  const all = [...(withoutVat ? [{ rowNo: 0, message }] : []), ...leftOut, ...remarks];
  const warnings = all.slice(0, LISTED_WARNINGS);
  return { satirlar, warnings, skipped: leftOut.length, hiddenWarningCount: all.length - warnings.length };
}
