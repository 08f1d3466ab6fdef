import {
  columnCurrencies,
  FOREIGN,
  headingWithoutCurrency,
  liraDoubt,
  mayHold,
} from '../../kur/heading-currency.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { currencyColumn } from '../../sheets/money-cell.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { accountAbove, beginsWithCode } from './account-rows.ts';
import { isLetterOfBalance } from './balance-letter.ts';
import { type AmountSide, sideOfWord } from './sided-amount.ts';
import { voucherColumn } from './voucher-rows.ts';

export const MUSTERI_LEDGER_MAX_BYTES = 50 * 1024 * 1024;
export const MUSTERI_MAX_BATCH_ROWS = 500_000;
/** The account of an invoice list's line that names none. */
export const LIST_ACCOUNT_CODE = 'LISTE';

export const LEDGER_KINDS = ['muavin', 'fatura'] as const;
export type LedgerKind = (typeof LEDGER_KINDS)[number];
export const LEDGER_KIND_LABELS: Readonly<Record<LedgerKind, string>> = {
  muavin: 'Muavin',
  fatura: 'Fatura listesi / karşı ekstre',
};

export const LEDGER_FIELDS = [
  'date',
  'debit',
  'credit',
  'amount',
  'side',
  'documentNo',
  'description',
  'counterpartyCode',
  'counterpartyName',
  'accountCode',
  'accountName',
  'currency',
] as const;
export type LedgerField = (typeof LEDGER_FIELDS)[number];
export const LEDGER_FIELD_LABELS: Readonly<Record<LedgerField, string>> = {
  date: 'Tarih',
  debit: 'Borç',
  credit: 'Alacak',
  amount: 'Tutar',
  side: 'Tutarın yönü (B/A)',
  documentNo: 'Belge no',
  description: 'Açıklama',
  counterpartyCode: 'Cari kodu',
  counterpartyName: 'Cari unvanı',
  accountCode: 'Hesap kodu',
  accountName: 'Hesap adı',
  currency: 'Döviz cinsi',
};

/** The column of each chosen field, counted from 0. */
export type LedgerMapping = Partial<Record<LedgerField, number>>;

/** Whatever the window has to see of a sheet stands in its first rows. */
export const LEDGER_SAMPLE_ROWS = 100;
const HEADER_SEARCH_ROWS = 40;
/** As many rows tell columns apart. */
const COMPARED_ROWS = 500;

/** The first that fits decides: "Borç Bakiye" and "Vade Tarihi" are no movements, "Karşı Hesap Kodu" is another's. */
const HEADER_RULES: readonly (readonly [RegExp, LedgerField | null])[] = [
  [/^(doviz|dvz|para) *(cins|tur|kod|birim)|^(doviz|dvz|p ?b|para)$/, 'currency'],
  [/kuru?$/, null],
  [/^karsiligi$/, 'amount'],
  [/bakiye|vade|^karsi/, null],
  [/^(b a|ba|a b|borc alacak|((islem|hareket) )?yonu?)$/, 'side'],
  [/^borc/, 'debit'],
  [/^alacak/, 'credit'],
  [/tarih/, 'date'],
  [/(evrak|belge|fatura|fis|yevmiye|madde|makbuz|dekont) *(no|numara)|^(evrak|belge|fatura)$/, 'documentNo'],
  // Beside the text of the line it is the account's name.
  [/hesap *aciklama/, 'accountName'],
  [/aciklama|^detay|^ack$/, 'description'],
  [/(cari|musteri|satici|alici) *(hesap *)?(kod|no)/, 'counterpartyCode'],
  [/(cari|musteri|satici|alici) *(hesap *)?(ad|unvan|isim)|^unvan$/, 'counterpartyName'],
  [/hesap *(ad|isim|unvan)/, 'accountName'],
  [/hesap *(kod|no|numara)|^hes *kod|^kodu?$/, 'accountCode'],
  [/^(tutar|tutari|meblag|meblagi|miktar|genel toplam|toplam tutar|odenecek tutar)$|^kdv dahil/, 'amount'],
];

export function classifyHeader(cell: Cell): LedgerField | null {
  const heading = headingWithoutCurrency(cellText(cell));
  const fieldOf = (text: string) => HEADER_RULES.find(([pattern]) => pattern.test(text));
  const [, field = null] = fieldOf(heading) ?? [];
  if (field) return field;
  // "Döviz Borç" is a debit in another currency, but "Döviz Tarihi" is no day of the movement.
  const amount = fieldOf(heading.replace(FOREIGN_WORD, '').trim())?.[1] ?? null;
  return amount && AMOUNT_FIELDS.includes(amount) ? amount : null;
}

const FOREIGN_WORD = /\b(islem )?(doviz(i|li)?|dvz|dov)\b/;
export const AMOUNT_FIELDS: readonly LedgerField[] = ['debit', 'credit', 'amount'];

/** A voucher's number is that of the books; the other side knows the document's alone. */
const isVoucherNo = (heading: Cell) =>
  /^(?!.*(evrak|belge|fatura|makbuz|dekont)).*(fis|yevmiye|madde) *(no|numara)/.test(
    foldText(cellText(heading)),
  );

const hasBothSides = ({ debit, credit }: LedgerMapping) => debit !== undefined && credit !== undefined;

const SIDE_HEADING =
  /^([abcd+/ -]*)$|\b(yon\w*|nevi|isaret\w*|bakiye|borc|alacak|tur\w*|tip\w*|hareket|durum\w*)\b/;

/** What tells the side of an amount: a word beside it, or whether the same movement stands in lira under "Borç". */
export const sidesBy = (heading: Cell): ((cell: Cell) => AmountSide | null) =>
  classifyHeader(heading) === 'debit'
    ? (cell) => (readNumber(cell).value?.isZero() === false ? 'borc' : 'alacak')
    : sideOfWord;

/** A heading that fits a field less leaves it to one that fits more, whatever stands first. */
type Doubt = (heading: string) => number;

const dateDoubt: Doubt = (heading) => {
  const words = foldText(heading);
  if (/fis|yevmiye|madde/.test(words)) return 0;
  return /evrak|belge|fatura|valor/.test(words) ? 2 : 1;
};

/** Running sums stand beside the amounts that they sum up. */
const sumDoubt: Doubt = (heading) => (/toplam|kumulatif/.test(foldText(heading)) ? 1 : 0);

const codeDoubt: Doubt = (heading) => (/kod/.test(foldText(heading)) ? 0 : 1);

/** In which currency the columns are that a row names as amounts. */
function amountCurrencies(rows: readonly Row[], headerRow: number) {
  const headings = rows[headerRow] ?? [];
  const amounts = Array.from(headings, classifyHeader).flatMap((field, column) =>
    field && AMOUNT_FIELDS.includes(field) ? [column] : [],
  );
  return columnCurrencies(headings, amounts, rows.slice(headerRow + 1));
}

/** The amounts in lira beside those of another currency. */
export const liraAmounts = (rows: readonly Row[], headerRow: number): number[] =>
  [...amountCurrencies(rows, headerRow)].flatMap(([column, currency]) => (currency === LIRA ? column : []));

/** The columns that a row names when it is read as headings; the rows below it choose among several for one field. */
function mappingOf(rows: readonly Row[], headerRow: number, currency: string): LedgerMapping {
  const headings = Array.from(rows[headerRow] ?? [], cellText);
  const currencies = amountCurrencies(rows, headerRow);
  const fields = headings.map((heading, column) =>
    mayHold(currencies.get(column), currency) ? classifyHeader(heading) : null,
  );
  const below = rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS);
  const amountDoubt = (heading: string) => {
    const own = currencies.get(headings.indexOf(heading));
    return 4 * (own === currency ? 0 : own ? 1 : 2) + (currency === LIRA ? 2 * liraDoubt(heading) : 0);
  };
  const sideDoubt: Doubt = (heading) => amountDoubt(heading) + sumDoubt(heading);
  const textsIn = (column: number) => below.map((row) => cellText(row[column]));
  const columnsOf = (field: LedgerField, doubt: Doubt = () => 0) => {
    const columns = fields.flatMap((own, column) => (own === field ? [column] : []));
    const least = Math.min(...columns.map((column) => doubt(headings[column] ?? '')));
    return columns.filter((column) => doubt(headings[column] ?? '') === least);
  };
  /** Where several say different things, only the user knows. */
  const onlyOf = ([first, ...others]: readonly number[]) =>
    first !== undefined && others.every((column) => String(textsIn(column)) === String(textsIn(first)))
      ? first
      : undefined;

  const documents = columnsOf('documentNo');
  const mapping: Partial<Record<LedgerField, number | undefined>> = {
    date: columnsOf('date', dateDoubt)[0],
    // The document's own number goes before the voucher's.
    documentNo: documents.find((column) => !isVoucherNo(headings[column])) ?? documents[0],
    accountCode:
      longestCode(columnsOf('accountCode', codeDoubt), textsIn) ?? accountColumn(headings, textsIn),
  };
  for (const field of [
    'description',
    'counterpartyCode',
    'counterpartyName',
    'accountName',
    'currency',
  ] as const)
    mapping[field] = columnsOf(field)[0];

  const [debits, credits] = [columnsOf('debit', sideDoubt), columnsOf('credit', sideDoubt)];
  if (debits.length && credits.length) {
    const [debit, credit] = [onlyOf(debits), onlyOf(credits)];
    if (debit !== undefined && credit !== undefined) Object.assign(mapping, { debit, credit });
  } else {
    const amounts = columnsOf('amount', amountDoubt);
    const named = onlyOf(amounts.length || debits.length || credits.length ? amounts : soleAmounts(headings));
    const amount = named === undefined ? undefined : (withVat(headings, below, named) ?? named);
    Object.assign(mapping, { debit: debits[0], credit: credits[0], amount });
    const filled = amount === undefined ? [] : below.filter((row) => readNumber(row[amount]).value);
    // An invoice's series and a branch are letters, too.
    const mayBeSide = (column: number) =>
      SIDE_HEADING.test(foldText(headings[column] ?? '')) ||
      filled.every((row) => cellText(row[column]).trim().length > 1);
    const fits = (column: number) =>
      filled.length > 0 && filled.every((row) => sideOfWord(row[column])) && mayBeSide(column);
    const isSigned = filled.some((row) => readNumber(row[amount ?? -1]).value?.isNegative());
    const inLira = isSigned ? -1 : headings.findIndex((heading) => classifyHeader(heading) === 'debit');
    if (amount !== undefined) {
      const isOwn = (side: number) => !isLetterOfBalance(headings, below, { amount, side });
      mapping.side =
        columnsOf('side').find(isOwn) ??
        [...headings.keys()].find((column) => fits(column) && isOwn(column)) ??
        (inLira < 0 || inLira === debits[0] ? undefined : inLira);
    }
  }
  return Object.fromEntries(Object.entries(mapping).filter(([, column]) => column !== undefined));
}

/** The column that holds each amount with the VAT that stands beside it. */
function withVat(headings: readonly string[], below: readonly Row[], amount: number): number | undefined {
  const minorIn = (row: Row, column: number) =>
    Math.round((readNumber(row[column]).value?.toNumber() ?? 0) * 100);
  const vat = headings.findIndex((heading) => /^(toplam )?kdv( tutari)?$/.test(foldText(heading)));
  const taxed = below.filter((row) => minorIn(row, amount) && minorIn(row, vat));
  const isWhole = (column: number) =>
    taxed.every((row) => minorIn(row, column) === minorIn(row, amount) + minorIn(row, vat));
  return taxed.length ? [...headings.keys()].find(isWhole) : undefined;
}

/** "Fatura Tutarı": where no heading is known as an amount, the only one that speaks of one. */
const soleAmounts = (headings: readonly string[]): number[] => {
  const columns = headings.flatMap((heading, column) => {
    const words = foldText(heading);
    return /\b(tutar|bedel)i?\b|^toplam$/.test(words) && !/bakiye/.test(words) && !PART_OF_AMOUNT.test(words)
      ? [column]
      : [];
  });
  return columns.length === 1 ? columns : [];
};

const PART_OF_AMOUNT =
  /\b(kdv|vergi\w*|iskonto|indirim|stopaj|tevkif\w*|birim|kur|doviz|dvz|haric|matrah|odenen|kalan|fark\w*|usd|eur|gbp)\b/;

/** "Hesap" above codes, which may stand with their names and below the lines of vouchers. */
function accountColumn(
  headings: readonly string[],
  textsIn: (column: number) => string[],
): number | undefined {
  const column = headings.findIndex((heading) => foldText(heading) === 'hesap');
  const texts = column < 0 ? [] : textsIn(column).filter(Boolean);
  return texts.filter(beginsWithCode).length * 2 > texts.length ? column : undefined;
}

/** Of a main account's code and its sub-account's the longer; of accounts that have nothing in common none. */
function longestCode(columns: readonly number[], textsIn: (column: number) => string[]): number | undefined {
  const codes = columns.map((column) => ({ column, texts: textsIn(column) }));
  const areRelated = codes.every(({ texts }) =>
    codes.every((other) =>
      texts.every((text, row) => {
        const [a = '', b = ''] = [text, other.texts[row]].sort();
        return b.startsWith(a);
      }),
    ),
  );
  const filled = (texts: readonly string[]) => texts.filter(Boolean).length;
  const best = codes.sort(
    (a, b) => filled(b.texts) - filled(a.texts) || b.texts.join('').length - a.texts.join('').length,
  )[0];
  return areRelated ? best?.column : undefined;
}

const LIRA = 'TRY';

/** The row with the most known headings, when it can give dated amounts in the currency. */
export function detectLedgerLayout(rows: readonly Row[], currency = LIRA) {
  const known = rows
    .slice(0, HEADER_SEARCH_ROWS)
    .map((row) => new Set(row.map(classifyHeader).filter((field) => field !== null)));
  // "Hesap Kodu: 120.01; Hesap Adı: Çelik" above the headings names as many, but no day.
  const weights = known.map((fields) => fields.size + (fields.has('date') ? 0.5 : 0));
  const headerRow = weights.indexOf(Math.max(...weights));
  const layout = {
    headerRow,
    mapping: mappingOf(rows, headerRow, currency),
    matchedCount: known[headerRow]?.size ?? 0,
  };
  // The first voucher stands above the first accounts, and may stand above their headings.
  const first = rows.slice(0, headerRow + 1 + LEDGER_SAMPLE_ROWS);
  const vouchers = layout.mapping.date === undefined ? voucherColumn(first) : undefined;
  if (vouchers !== undefined) layout.mapping.date = vouchers;
  const currencies = currencyColumn(first.slice(headerRow + 1), layout.mapping);
  if (currencies !== undefined) layout.mapping.currency ??= currencies;
  const fields = new Set(Array.from(rows[headerRow] ?? [], classifyHeader));
  const hasAmounts =
    fields.has('amount') ||
    (fields.has('debit') && fields.has('credit')) ||
    (layout.mapping.amount !== undefined && layout.matchedCount > 1);
  return layout.mapping.date !== undefined && hasAmounts ? layout : null;
}

/** Why the chosen columns can't be those of a currency. */
export function otherCurrencyIn(
  rows: readonly Row[],
  headerRow: number,
  mapping: LedgerMapping,
  currency: string,
): string | null {
  const currencies = amountCurrencies(rows, headerRow);
  const column = AMOUNT_FIELDS.map((field) => mapping[field]).find(
    (chosen) => chosen !== undefined && !mayHold(currencies.get(chosen), currency),
  );
  if (column === undefined) return null;
  const own = currencies.get(column);
  return `"${cellText(rows[headerRow]?.[column])}" sütunu ${own === FOREIGN ? 'döviz' : own} tutarıdır; yüklemenin para birimi ise ${currency}. Eşleme adımında ${currency} tutarlarının sütunlarını seçin ya da para birimini değiştirin.`;
}

/** Whether each line must name its account: in a printed ledger a row above the lines does. */
export const needsCodeColumn = (kind: LedgerKind, rows: readonly Row[], mapping: LedgerMapping): boolean =>
  kind === 'muavin' && !accountAbove(rows.slice(0, LEDGER_SAMPLE_ROWS), mapping);

export function validateLedgerMapping(mapping: LedgerMapping, { requireCode = true } = {}): string[] {
  const has = (field: LedgerField) => mapping[field] !== undefined;
  // The day of a voucher may stand above its lines, in any of their columns.
  const columns = Object.entries(mapping).flatMap(([field, column]) => (field === 'date' ? [] : column));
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
    has('side') && !has('amount') && 'Tutarın yönü yalnız tek bir Tutar sütunuyla birlikte kullanılır.',
    new Set(columns).size < columns.length && 'Aynı sütun birden fazla alana atanamaz.',
  ].flatMap((message) => message || []);
}
