import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { TOLERATED_MINOR, totalDoubts, totalWatcher } from '../../sheets/list-total.ts';
import { type Cell, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi } from './columns.ts';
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
  /** Without amounts: they count nowhere. */
  iptaller: FaturaSatiri[];
  /** What is missing from the totals stands before what is merely remarkable. */
  warnings: ListWarning[];
  /** Where the list's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  skipped: number;
  hiddenWarningCount: number;
}

export const NOTHING_PARSED: ParsedRows = {
  satirlar: [],
  iptaller: [],
  warnings: [],
  doubts: [],
  skipped: 0,
  hiddenWarningCount: 0,
};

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
  const iptaller: FaturaSatiri[] = [];
  const leftOut: ListWarning[] = [];
  const remarks: ListWarning[] = [];
  const firstRowOf = new Map<string, number>();
  const discount = (rows[headerRow] ?? []).findIndex((heading) =>
    DISCOUNT.test(normalizeImportText(heading)),
  );
  let withoutVat = 0;
  const isTotal = totalWatcher();
  for (const [index, row] of rows.entries()) {
    const rowNo = index + 1;
    if (rowNo % ROWS_AT_ONCE === 0) await pause?.();
    if (index <= headerRow || isEmptyRow(row)) continue;
    const reading = readInvoice(row, mapping);
    if ('skipped' in reading) {
      leftOut.push({ rowNo, message: `${reading.skipped}; listeye alınmadı.` });
      if (reading.cancelled) iptaller.push({ rowNo, ...reading.cancelled });
      continue;
    }
    const { belgeNo, ettn, toplamMinor } = reading.invoice;
    const isCarried = !belgeNo && !ettn && row.some((cell) => CARRIED.test(normalizeImportText(cell)));
    if (isCarried || isTotal(belgeNo || ettn ? [] : row, toplamMinor)) {
      leftOut.push({ rowNo, message: 'Toplam ya da devir satırı; listeye alınmadı.' });
      continue;
    }
    satirlar.push({ rowNo, ...withoutDiscount(reading.invoice, row[mapping.matrah ?? -1], row[discount]) });
    remarks.push(...reading.remarks.map((message) => ({ rowNo, message })));
    if (reading.baseAsTotal) withoutVat++;
    // Some lists give an invoice one row for each VAT rate, so a repeated one isn't dropped.
    const identity = identityOf(reading.invoice);
    const first = identity && firstRowOf.get(identity);
    if (first) remarks.push({ rowNo, message: `Aynı fatura ${first}. satırda da var; ikisi de sayıldı.` });
    else if (identity) firstRowOf.set(identity, rowNo);
  }
  await pause?.();
  withOwnTotals(satirlar);
  const odd = satirlar.filter((invoice) => !addsUp(invoice, rows[invoice.rowNo - 1] ?? [], mapping));
  const isMisread = odd.length * 2 > satirlar.length;
  if (!isMisread)
    remarks.push(
      ...odd.map(({ rowNo }) => ({ rowNo, message: 'Matrah ile KDV’nin toplamı, toplam tutara uymuyor.' })),
    );
  await pause?.();
  const doubts = [
    ...(isMisread ? [oddSums(odd)] : []),
    ...totalDoubts(rows, headerRow, totalledColumns(satirlar, mapping)),
  ];
  const message = `${formatInteger(withoutVat)} satırda toplam ve KDV yok; toplam olarak matrah alındı.`;
  const all = [...(withoutVat ? [{ rowNo: 0, message }] : []), ...leftOut, ...remarks];
  const warnings = all.slice(0, LISTED_WARNINGS);
  return {
    satirlar,
    iptaller,
    warnings,
    doubts,
    skipped: leftOut.length,
    hiddenWarningCount: all.length - warnings.length,
  };
}

/** Where each row of an invoice repeats the total of all of them, the row's own is its base and its VAT. */
function withOwnTotals(invoices: FaturaSatiri[]): void {
  const parts = Map.groupBy(invoices, (invoice) => identityOf(invoice) || invoice.rowNo);
  for (const own of parts.values()) {
    const [{ toplamMinor } = { toplamMinor: 0 }, another] = own;
    if (!another || own.some((part) => part.toplamMinor !== toplamMinor || part.matrahMinor === null))
      continue;
    const ownTotals = own.map(({ matrahMinor, kdvMinor }) => (matrahMinor ?? 0) + (kdvMinor ?? 0));
    const sum = ownTotals.reduce((all, total) => all + total, 0);
    if (Math.abs(sum - toplamMinor) > TOLERATED_MINOR) continue;
    for (const [at, part] of own.entries()) part.toplamMinor = ownTotals[at] ?? 0;
  }
}

/** "Önceki aydan devir" */
const CARRIED = /^(\w+ ){0,2}(devir|devreden|nakli yekun)( (toplam|tutar|bakiye))?$/;

/** Its amount, not its rate. */
const DISCOUNT = /^(?!.*(%|oran|haric|dahil|sonra|matrah)).*(iskonto|indirim)/;

/** The base of a list that names what was sold before its discount: VAT and total know only what is left. */
function withoutDiscount<Invoice extends Omit<FaturaSatiri, 'rowNo'>>(
  invoice: Invoice,
  baseCell: Cell,
  discountCell: Cell,
): Invoice {
  const { matrahMinor, kdvMinor, toplamMinor } = invoice;
  const [base, discount] = [baseCell, discountCell].map((cell) => readNumber(cell).value?.toNumber());
  if (!base || !discount || !matrahMinor || kdvMinor === null) return invoice;
  const left = Math.round(matrahMinor * (1 - Math.abs(discount / base)));
  return Math.abs(left + kdvMinor - toplamMinor) <= TOLERATED_MINOR &&
    Math.abs(matrahMinor - left) > TOLERATED_MINOR
    ? { ...invoice, matrahMinor: toplamMinor - kdvMinor }
    : invoice;
}

/** Of communication or lodging, which lists seldom have a column for. */
const HIGHEST_OTHER_TAX = 0.15;

/** Base and VAT are the total, less what was withheld, or with another tax or a discount that the row names. */
function addsUp(
  { matrahMinor, kdvMinor, toplamMinor }: FaturaSatiri,
  row: Row,
  mapping: MutabakatEslemesi,
): boolean {
  if (matrahMinor === null || kdvMinor === null) return true;
  const difference = Math.abs(matrahMinor + kdvMinor) - Math.abs(toplamMinor);
  if (Math.abs(difference) <= TOLERATED_MINOR) return true;
  if (difference > 0 && difference <= Math.abs(kdvMinor)) return true;
  if (difference < 0 && -difference <= Math.abs(matrahMinor) * HIGHEST_OTHER_TAX) return true;
  const used = [mapping.matrah, mapping.kdv, mapping.toplam];
  return row.some((cell, column) => {
    const { value } = used.includes(column) ? { value: null } : readNumber(cell);
    return value && Math.abs(Math.abs(difference) - value.abs().toNumber() * 100) <= TOLERATED_MINOR;
  });
}

function oddSums(invoices: readonly FaturaSatiri[]): string {
  const [first] = invoices;
  const base = formatMoneyMinor(first?.matrahMinor ?? 0);
  return `${formatInteger(invoices.length)} faturada matrah ile KDV’nin toplamı, toplam tutara uymuyor: ${first?.rowNo}. satırda matrah ${base}, KDV ${formatMoneyMinor(first?.kdvMinor ?? 0)}, toplam ${formatMoneyMinor(first?.toplamMinor ?? 0)}. Sütunlar yanlış eşlenmiş olabilir.`;
}

function totalledColumns(invoices: readonly FaturaSatiri[], mapping: MutabakatEslemesi) {
  const byRow = new Array<FaturaSatiri | undefined>((invoices.at(-1)?.rowNo ?? 0) + 1);
  for (const invoice of invoices) byRow[invoice.rowNo - 1] = invoice;
  return (['matrah', 'kdv', 'toplam'] as const).flatMap((key) => {
    const column = mapping[key];
    if (column === null) return [];
    const amountAt = (at: number) => {
      const invoice = byRow[at];
      return invoice && (invoice[`${key}Minor`] ?? 0);
    };
    const amounts = { get: amountAt, has: (at: number) => byRow[at] !== undefined };
    return { label: MUTABAKAT_SUTUN_ADLARI[key].toLocaleLowerCase('tr'), column, amounts };
  });
}
