import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { accountAbove } from './account-rows.ts';

export const MUSTERI_LEDGER_MAX_BYTES = 50 * 1024 * 1024;
export const MUSTERI_MAX_BATCH_ROWS = 500_000;
/** The account of an invoice list's line that names none. */
export const LIST_ACCOUNT_CODE = 'LISTE';

export const LEDGER_KINDS = ['muavin', 'fatura'] as const;
export const LEDGER_KIND_LABELS: Readonly<Record<(typeof LEDGER_KINDS)[number], string>> = {
  muavin: 'Muavin',
  fatura: 'Fatura listesi / karşı ekstre',
};

export const LEDGER_FIELDS = [
  'date',
  'debit',
  'credit',
  'amount',
  'documentNo',
  'description',
  'counterpartyCode',
  'counterpartyName',
  'accountCode',
  'accountName',
] as const;
export type LedgerField = (typeof LEDGER_FIELDS)[number];
export const LEDGER_FIELD_LABELS: Readonly<Record<LedgerField, string>> = {
  date: 'Tarih',
  debit: 'Borç',
  credit: 'Alacak',
  amount: 'Tutar',
  documentNo: 'Belge no',
  description: 'Açıklama',
  counterpartyCode: 'Cari kodu',
  counterpartyName: 'Cari unvanı',
  accountCode: 'Hesap kodu',
  accountName: 'Hesap adı',
};

/** The column of each chosen field, counted from 0. */
export type LedgerMapping = Partial<Record<LedgerField, number>>;

/** The side of a positive value in a single amount column; a negative one goes to the other. */
export const AMOUNT_SIDES = ['borc', 'alacak'] as const;
export type AmountSide = (typeof AMOUNT_SIDES)[number];

/** Whatever the window has to see of a sheet stands in its first rows. */
export const LEDGER_SAMPLE_ROWS = 100;
const HEADER_SEARCH_ROWS = 40;

/** The first that fits decides: "Borç Bakiye" and "Vade Tarihi" are no movements. */
const HEADER_RULES: readonly (readonly [RegExp, LedgerField | null])[] = [
  [/bakiye|vade/, null],
  [/^borc/, 'debit'],
  [/^alacak/, 'credit'],
  [/tarih/, 'date'],
  [/(evrak|belge|fatura|fis|yevmiye|madde|makbuz|dekont) *(no|numara)|^(evrak|belge|fatura)$/, 'documentNo'],
  [/aciklama|^detay|^ack$/, 'description'],
  [/(cari|musteri|satici|alici) *(hesap *)?(kod|no)/, 'counterpartyCode'],
  [/(cari|musteri|satici|alici) *(hesap *)?(ad|unvan|isim)|^unvan$/, 'counterpartyName'],
  [/hesap *(ad|isim|unvan)/, 'accountName'],
  [/hesap *(kod|no|numara)|^hes *kod|^kod$/, 'accountCode'],
  [/^(tutar|miktar|genel toplam|toplam tutar|odenecek tutar)$|^kdv dahil/, 'amount'],
];

export function classifyHeader(cell: Cell): LedgerField | null {
  const heading = foldText(cellText(cell));
  return HEADER_RULES.find(([pattern]) => pattern.test(heading))?.[1] ?? null;
}

/** A voucher's number is that of the books; the other side knows the document's alone. */
const isVoucherNo = (heading: Cell) =>
  /^(?!.*(evrak|belge|fatura|makbuz|dekont)).*(fis|yevmiye|madde) *(no|numara)/.test(
    foldText(cellText(heading)),
  );

const hasBothSides = ({ debit, credit }: LedgerMapping) => debit !== undefined && credit !== undefined;

/** The row with the most known headings, when it can give dated amounts. */
export function detectLedgerLayout(rows: readonly Row[]) {
  let best: { headerRow: number; mapping: LedgerMapping; matchedCount: number } = {
    headerRow: 0,
    mapping: {},
    matchedCount: 0,
  };
  for (const [headerRow, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const mapping: LedgerMapping = {};
    for (const [column, cell] of row.entries()) {
      const field = classifyHeader(cell);
      if (!field) continue;
      const taken = row[mapping[field] ?? -1];
      if (taken === undefined || (isVoucherNo(taken) && !isVoucherNo(cell))) mapping[field] = column;
    }
    const matchedCount = Object.keys(mapping).length;
    if (matchedCount > best.matchedCount) best = { headerRow, mapping, matchedCount };
  }
  const { date, amount } = best.mapping;
  return date !== undefined && (hasBothSides(best.mapping) || amount !== undefined) ? best : null;
}

/** Whether each line must name its account: in a printed ledger a row above the lines does. */
export const needsCodeColumn = (
  kind: (typeof LEDGER_KINDS)[number],
  rows: readonly Row[],
  mapping: LedgerMapping,
): boolean => kind === 'muavin' && !accountAbove(rows.slice(0, LEDGER_SAMPLE_ROWS), mapping);

export function validateLedgerMapping(mapping: LedgerMapping, { requireCode = true } = {}): string[] {
  const has = (field: LedgerField) => mapping[field] !== undefined;
  const columns = Object.values(mapping);
  return [
    !has('date') && 'Tarih sütununu seçin.',
    !hasBothSides(mapping) &&
      !has('amount') &&
      'Borç ve Alacak sütunlarını ya da tek bir Tutar sütununu seçin.',
    hasBothSides(mapping) &&
      has('amount') &&
      'Borç ve Alacak sütunları seçiliyken Tutar sütunu kullanılamaz; birini boş bırakın.',
    requireCode &&
      !has('accountCode') &&
      !has('counterpartyCode') &&
      'Hesap kodu veya Cari kodu sütunlarından en az birini seçin.',
    new Set(columns).size < columns.length && 'Aynı sütun birden fazla alana atanamaz.',
  ].flatMap((message) => message || []);
}
