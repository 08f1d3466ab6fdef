import { currencyOfHeading } from '../../../kur/heading-currency.ts';
import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { decimalToMinor, sumMinor } from '../../../money/minor.ts';
import { normalizeImportText, readDate, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal, totalDoubts } from '../../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../sheets/sheet.ts';
import { CANCELLED, VOID } from '../../../sheets/void-rows.ts';
import type { BookType } from '../../../sirket/companies/book-types.ts';
import { formatInteger, formatMoney, formatMoneyMinor } from '../../../text/display.ts';
import type { NumberCell } from '../../../text/number-cell.ts';
import {
  BOOK_ENTRY_KIND_DEFS,
  BOOK_ENTRY_KINDS,
  type BookDocumentType,
  type BookEntryKind,
  type ExpenseCategory,
  kindInBook,
  SALES_KINDS,
  SPENDING_KINDS,
} from '../entries.ts';
import { UNCOUNTED_REASONS, uncountedBy } from '../uncounted.ts';
import {
  CATEGORY_SYNONYMS,
  DOCUMENT_SYNONYMS,
  isReturn,
  KIND_SYNONYMS,
  kindOfCategory,
  readRate,
  synonymLookup,
} from './cells.ts';
import { type Collection, collectionReader, paidAndOwed } from './collection.ts';
import { BOOK_IMPORT_COLUMN_LABELS, type BookImportColumn, type BookImportMapping } from './columns.ts';
import { sectionKinds } from './sections.ts';

export interface ImportedEntry extends Collection {
  /** As the spreadsheet counts, from 1. */
  rowNo: number;
  entryDate: string;
  documentNo: string | null;
  documentType: BookDocumentType;
  kind: BookEntryKind;
  expenseCategory: ExpenseCategory | null;
  counterparty: string | null;
  description: string;
  amountMinor: number;
  vatRate: string;
  vatMinor: number;
  vatWithheldMinor: number;
  withholdingMinor: number;
}

export interface ImportedRows {
  entries: ImportedEntry[];
  skipped: { rowNo: number; reason: string }[];
  /** Those of the skipped rows whose documents no longer count. */
  cancelled: ImportedEntry[];
  warnings: string[];
  /** Where the file's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  /** What was taken for values that the file doesn't have. */
  assumptions: string[];
}

export interface ImportRules {
  headerRow: number;
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | null;
  bookType: BookType;
  startDate: string;
  endDate: string;
  /** A payment after it is merely planned. */
  today: string;
}

export const NOTHING_IMPORTED: ImportedRows = {
  entries: [],
  skipped: [],
  cancelled: [],
  warnings: [],
  doubts: [],
  assumptions: [],
};

/** Why a row can't be an entry. */
class Unreadable extends Error {}

/** The rows below the headings as entries; one with anything unreadable is left out and named. */
export function parseBookImportRows(rows: readonly Row[], given: ImportRules): ImportedRows {
  const rules = { ...given, mapping: withDirection(rows.slice(given.headerRow + 1), given.mapping) };
  const result: ImportedRows = {
    entries: [],
    skipped: [],
    cancelled: [],
    warnings: [],
    doubts: [],
    assumptions: assumptionsOf(rules),
  };
  const sectionKind = sectionKinds(rows);
  const headings = rows[rules.headerRow] ?? [];
  const headingKind = kindOfHeading(headings[rules.mapping.kind ?? -1] ?? null);
  const readCollection = collectionReader(rows.slice(rules.headerRow + 1), rules.mapping);
  const uncounted: ImportedEntry[] = [];
  for (const [index, row] of rows.entries()) {
    if (index <= rules.headerRow || isEmptyRow(row)) continue;
    const defaultKind = sectionKind(index) ?? rules.defaultKind ?? headingKind;
    const own = { ...rules, defaultKind, readCollection };
    const rowNo = index + 1;
    try {
      const cancelled = cancellationOf(row, rules.mapping);
      if (cancelled) {
        result.skipped.push({ rowNo, reason: cancelled });
        result.cancelled.push(...sidesOf(row, own).map((side) => ({ rowNo, ...entryOf(row, side) })));
        continue;
      }
      assertInLira(row, headings, rules.mapping);
      const sides = sidesOf(row, own);
      for (const side of sides) {
        const reason = uncountedReason(row, side, sides.length > 1);
        if (reason) result.skipped.push({ rowNo, reason });
        (reason ? uncounted : result.entries).push({ rowNo, ...entryOf(row, side) });
      }
    } catch (error) {
      if (!(error instanceof Unreadable)) throw error;
      if (result.skipped.at(-1)?.rowNo !== rowNo) result.skipped.push({ rowNo, reason: error.message });
    }
  }
  const totals = subtotalsIn(result.entries, uncounted);
  result.entries = result.entries.filter(({ rowNo }) => !totals.has(rowNo));
  for (const [rowNo, name] of totals)
    result.skipped.push({ rowNo, reason: `${name}: üstündeki satırların toplamıdır.` });
  const notDeductible = result.entries.filter(({ kind }) => kind === 'kkeg');
  if (notDeductible.length)
    result.assumptions.push(
      `${formatInteger(notDeductible.length)} kayıt kanunen kabul edilmeyen giderdir (toplam ${formatMoneyMinor(sumMinor(notDeductible.map(({ amountMinor }) => amountMinor)))}): kârı azaltmaz, KDV’si indirilmez.`,
    );
  const odd = result.entries.filter(hasOddVat).length;
  const sentence = `${formatInteger(odd)} satırda KDV tutarı, tutar ile KDV oranının çarpımına uymuyor.`;
  const withheldBy = result.entries.filter(
    ({ rowNo, vatMinor, vatWithheldMinor }) =>
      vatMinor && !vatWithheldMinor && rows[rowNo - 1]?.some(isWithholdingInvoice),
  );
  if (withheldBy.length)
    result.warnings.push(
      `${formatInteger(withheldBy.length)} faturanın türü tevkifat, ama tevkif edilen KDV dosyada okunamadı; 0 alınır. Tutarı ya da oranı gösteren sütunlu listeyi yükleyin.`,
    );
  // Without a column of rates an entry may hold several.
  const hasRates = rules.mapping.vatRate !== undefined;
  if (hasRates && odd * 2 > result.entries.filter(({ vatMinor }) => vatMinor).length)
    result.doubts.push(`${sentence} Tutar sütunu KDV dahil ya da yanlış eşlenmiş olabilir.`);
  else if (odd) result.warnings.push(sentence);
  if (!hasRates && hasAmountsWithVat(result.entries))
    result.doubts.push('Tutar sütunu KDV dahil görünüyor; KDV hariç tutarın sütununu seçin.');
  // A program's total may have cancelled documents or not.
  const live = rows.map((row) => (cancellationOf(row, rules.mapping) ? [] : row));
  const [all, withoutCancelled] = [rows, live].map((given) =>
    totalDoubts(given, rules.headerRow, totalledColumns(result.entries, rules.mapping)),
  );
  if (all?.length && withoutCancelled?.length) result.doubts.push(...all);
  return { ...result, entries: withOwedParts(result, rows, rules) };
}

/** Spares the other cells of a long list from being written anew. */
const MAYBE_DIRECTION = /^\s*(?:sat|al)/i;

/** A column that has both "Satış Faturası" and "Alış Faturası" tells the kind, whatever its heading says. */
function withDirection(rows: readonly Row[], mapping: BookImportMapping): BookImportMapping {
  if (mapping.kind !== undefined) return mapping;
  const columnsOf = (pattern: RegExp) =>
    new Set(
      rows.flatMap((row) =>
        row.flatMap((cell, column) =>
          typeof cell === 'string' && MAYBE_DIRECTION.test(cell) && pattern.test(normalizeImportText(cell))
            ? column
            : [],
        ),
      ),
    );
  const sales = columnsOf(/^satis( fatura\w*)?$/);
  const kind = sales.size
    ? [...columnsOf(/^alis( fatura\w*)?$/)].find(
        (column) => sales.has(column) && column !== mapping.description,
      )
    : undefined;
  return kind === undefined ? mapping : { ...mapping, kind };
}

/** The fees of a self-employed person by what was received of them. */
function withOwedParts(
  { entries, warnings }: ImportedRows,
  rows: readonly Row[],
  { bookType, mapping: { collected } }: ImportRules,
): ImportedEntry[] {
  if (bookType !== 'serbest_meslek' || collected === undefined) return entries;
  const parts = entries.map((entry) =>
    entry.kind === 'gelir' ? paidAndOwed(entry, rows[entry.rowNo - 1]?.[collected]) : [entry],
  );
  const partlyPaid = parts.filter(({ length }) => length > 1).length;
  if (partlyPaid)
    warnings.push(
      `${formatInteger(partlyPaid)} gelirin bir kısmı tahsil edilmiş; her biri tahsil edilen ve edilmeyen kısmıyla iki kayıt olur.`,
    );
  return parts.flat();
}

/** "Gider Kayıt Türü" holds expenses, whatever it calls them. */
function kindOfHeading(cell: Cell): BookEntryKind | null {
  const [, side] = /^(gelir|gider) (?!gelir|gider)/.exec(normalizeImportText(cell)) ?? [];
  return side === 'gelir' || side === 'gider' ? side : null;
}

/**
 * Dated rows that add up what stands above them, by number: "Ocak ayı toplamı" may as well be an entry, but for its sum.
 * That of a cash book has the balance that was carried forward in it, too.
 */
function subtotalsIn(
  entries: readonly ImportedEntry[],
  uncounted: readonly ImportedEntry[],
): ReadonlyMap<number, string> {
  const found = new Map<number, string>();
  const sides = [SALES_KINDS, SPENDING_KINDS].map((kinds) => ({ kinds, rows: 0, sums: [0, 0, 0, 0] }));
  const counted = new Set(entries);
  const inOrder = [...entries, ...uncounted].sort((a, b) => a.rowNo - b.rowNo);
  for (const [rowNo, ofRow] of Map.groupBy(inOrder, (entry) => entry.rowNo)) {
    const own = ofRow.flatMap((entry) =>
      sides.flatMap((side) => (side.kinds.includes(entry.kind) ? { side, entry } : [])),
    );
    const addsUp = own.every(
      ({ side, entry }) =>
        (side.rows > 1 || own.length > 1) && counted.has(entry) && side.sums.includes(entry.amountMinor),
    );
    const name = ofRow[0]?.description ?? '';
    if (addsUp && own.length && namesTotal(name)) {
      found.set(rowNo, name);
      for (const side of sides) {
        const [ofAll = 0, , ofAllPrinted = 0] = side.sums;
        Object.assign(side, { rows: 0, sums: [ofAll, 0, ofAllPrinted, 0] });
      }
    } else
      for (const { side, entry } of own) {
        const read = counted.has(entry) ? entry.amountMinor : 0;
        // Of all rows and of those since the last total, as read and as printed.
        side.sums = side.sums.map((sum, way) => sum + (way < 2 ? read : entry.amountMinor));
        side.rows += 1;
      }
  }
  return found;
}

/** Why a row's document no longer counts. */
function cancellationOf(row: Row, { cancelled = -1 }: BookImportMapping): string | null {
  const asked = row[cancelled] ?? null;
  const told = row.find((cell) => typeof cell === 'string' && VOID.test(normalizeImportText(cell)));
  if (told === undefined && !CANCELLED.test(normalizeImportText(asked)) && !readDate(asked)) return null;
  return `Belge iptal edilmiş ("${cellText(told ?? asked)}").`;
}

const lookedUp = (row: Row, mapping: BookImportMapping, field: BookImportColumn): Cell =>
  row[mapping[field] ?? -1] ?? null;

/** Why a row is neither income nor expense. Where a row has both, its description may be that of the other one. */
function uncountedReason(row: Row, { mapping, kinds }: SideRules, hasBoth: boolean): string | null {
  const isExpense = kinds?.includes('gider');
  const types = [
    lookedUp(row, mapping, 'kind'),
    ...(isExpense === false ? [] : [lookedUp(row, mapping, 'expenseCategory')]),
    ...(isExpense === true ? [] : [lookedUp(row, mapping, 'incomeCategory')]),
  ];
  const typed = types.map(uncountedBy).find(Boolean);
  const { value: vat } = readNumber(lookedUp(row, mapping, 'vat'));
  const described =
    hasBoth || vat?.isZero() === false ? null : uncountedBy(lookedUp(row, mapping, 'description'));
  const what = typed ?? described;
  const isKept = what === 'vergi' && types.some((cell) => synonymLookup(KIND_SYNONYMS, cell) === 'kkeg');
  if (!what || isKept) return null;
  const { value: amount } = readNumber(lookedUp(row, mapping, 'amount'));
  return `${cellText(lookedUp(row, mapping, 'description')) || 'Satır'}${amount ? ` (${formatMoney(amount)})` : ''}: ${UNCOUNTED_REASONS[what]}.`;
}

const AMOUNT_FIELDS = ['amount', 'expenseAmount', 'vat', 'expenseVat', 'vatWithheld', 'withholding'] as const;

/** The book is kept in lira: of a document in another currency only columns that name the lira are read. */
function assertInLira(row: Row, headings: Row, mapping: BookImportMapping): void {
  const currency = currencyOfHeading(cellText(lookedUp(row, mapping, 'currency')));
  if (!currency || currency === 'TRY') return;
  const foreign = AMOUNT_FIELDS.find((field) => {
    const isFilled = readAmount(lookedUp(row, mapping, field)).value?.isZero() === false;
    return isFilled && currencyOfHeading(cellText(lookedUp(headings, mapping, field))) !== 'TRY';
  });
  if (foreign)
    throw new Unreadable(
      `${BOOK_IMPORT_COLUMN_LABELS[foreign]} ${currency} ile yazılmış; TL tutarının sütununu seçin ya da kaydı elle girin.`,
    );
}

function assumptionsOf({ mapping, bookType }: ImportRules): string[] {
  const { vat, vatRate, withholding, collected = mapping.collectedOn } = mapping;
  const freelance = bookType === 'serbest_meslek';
  return [
    vat === undefined && vatRate === undefined && 'KDV sütunu yok; kayıtlar KDV’siz alınır.',
    vat === undefined && vatRate !== undefined && 'KDV tutarı, tutar ile KDV oranından hesaplanır.',
    vat !== undefined && vatRate === undefined && 'KDV oranı, KDV ile tutardan hesaplanır.',
    withholding === undefined && 'Stopaj sütunu yok; stopaj 0 alınır.',
    freelance && collected === undefined && 'Tahsil sütunu yok; gelirler tahsil edilmiş sayılır.',
    freelance && 'Serbest meslekte emtia olmaz: satışlar gelir, alışlar gider olarak alınır.',
  ].filter((assumption) => assumption !== false);
}

/** Where receipts and expenses have a column each, a row has a kind of entry for each that is filled. */
interface SideRules extends ImportRules {
  kinds?: readonly BookEntryKind[];
  readCollection: ReturnType<typeof collectionReader>;
}

/** The tax office's template asks whether VAT is withheld, not how much. */
const YES_OR_NO = /^(evet|hayir)$/;
const readAmount = (cell: Cell): NumberCell =>
  readNumber(YES_OR_NO.test(normalizeImportText(cell)) ? null : cell);

/** How to read each of a row's entries; mostly it is one. */
function sidesOf(row: Row, rules: SideRules): SideRules[] {
  const { expenseAmount, expenseVat, ...income } = rules.mapping;
  if (expenseAmount === undefined) return [rules];
  const isFilled = (column = -1) => {
    const { value, error } = readAmount(row[column] ?? null);
    return Boolean(error) || value?.isZero() === false;
  };
  const expense = { ...income, amount: expenseAmount };
  if (expenseVat !== undefined) expense.vat = expenseVat;
  const sides = [
    { mapping: income, kinds: SALES_KINDS, plain: 'gelir' as const },
    { mapping: expense, kinds: SPENDING_KINDS, plain: 'gider' as const },
  ].filter(({ mapping }) => isFilled(mapping.amount));
  const [first, second] = sides;
  const isShared = (field: 'vat' | 'vatWithheld' | 'withholding') =>
    first?.mapping[field] === second?.mapping[field] && isFilled(income[field]);
  if (second && (isShared('vat') || isShared('vatWithheld') || isShared('withholding'))) {
    dateOf(row[income.date ?? -1], rules);
    throw new Unreadable(
      'Satırda hem gelir hem gider var; KDV’nin ya da stopajın hangisine ait olduğu belli değil.',
    );
  }
  const { defaultKind } = rules;
  return sides.length
    ? sides.map(({ mapping, kinds, plain }) => ({
        ...rules,
        mapping,
        kinds,
        defaultKind: defaultKind && kinds.includes(defaultKind) ? defaultKind : plain,
      }))
    : [rules];
}

/** An invoice of the type "İade". */
const isReturnInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' && /^iade( faturasi)?$/.test(normalizeImportText(cell));

/** The whole cell: "Satıştan iade", "Alış İade Faturası". */
const isReturnType = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  /^((satis|alis)(tan|lardan)? iade\w*|iade (satis|alis))( fatura\w*)?$/.test(normalizeImportText(cell));

const isWithholdingInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' && /^tevkifat(li)?( satis| iade)?( faturasi)?$/.test(normalizeImportText(cell));

/** Whoever sends goods back writes the invoice: among those issued it lowers the purchases, among the others the sales. */
const returnedKind = (listed: BookEntryKind): BookEntryKind =>
  SALES_KINDS.includes(listed) ? 'emtia_alis' : 'emtia_satis';

function entryOf(row: Row, rules: SideRules): Omit<ImportedEntry, 'rowNo'> {
  const cell = (field: BookImportColumn): Cell => {
    const column = rules.mapping[field];
    return column === undefined ? null : row[column];
  };
  const number = (field: BookImportColumn, read: (cell: Cell) => NumberCell): Decimal | null => {
    const { value, error } = read(cell(field));
    if (error) throw new Unreadable(`${BOOK_IMPORT_COLUMN_LABELS[field]}: ${error}`);
    return value;
  };
  const entryDate = dateOf(cell('date'), rules);
  const amount = number('amount', readAmount);
  if (!amount) throw new Unreadable('Tutar boş.');
  const { kind: kindColumn, description } = rules.mapping;
  // What went out or came in may still be a return.
  const isTyped = kindColumn !== undefined && !/^(gelen|giden)\b/.test(normalizeImportText(cell('kind')));
  const types = isTyped ? [] : row.filter((_, column) => column !== description);
  const isSentBack = types.some(isReturnInvoice);
  const kindCell = types.find(isReturnType) ?? cell('kind');
  const listed = kindOf(kindCell, cell('expenseCategory'), cell('incomeCategory'), rules);
  const kind = isSentBack ? kindInBook(returnedKind(listed), rules.bookType) : listed;
  const typedVat = number('vat', readAmount);
  const vatRate = number('vatRate', readRate) ?? impliedRate(typedVat, amount);
  const counterparty = cellText(cell('counterparty')) || null;
  // Lists print returns with a minus or without.
  const isTurned = (isSentBack || isReturn(kindCell)) && amount.gt(ZERO);
  const minor = (value: Decimal) => minorOf(isTurned ? ZERO.minus(value) : value);
  return {
    entryDate,
    documentNo: cellText(cell('documentNo')) || null,
    documentType: synonymLookup(DOCUMENT_SYNONYMS, cell('documentType')) ?? 'diger',
    kind,
    expenseCategory: kind === 'gider' ? synonymLookup(CATEGORY_SYNONYMS, cell('expenseCategory')) : null,
    counterparty,
    description: cellText(cell('description')) || counterparty || BOOK_ENTRY_KIND_DEFS[kind].label,
    amountMinor: minor(amount),
    vatRate: vatRate.toFixed(6),
    vatMinor: minor(typedVat ?? amount.times(vatRate)),
    vatWithheldMinor: minor(number('vatWithheld', readAmount) ?? ZERO),
    withholdingMinor: minor(number('withholding', readAmount) ?? ZERO),
    ...collectionOf(row, kind, entryDate, rules),
  };
}

/** Only a fee counts when it is paid. */
function collectionOf(row: Row, kind: BookEntryKind, entryDate: string, rules: SideRules): Collection {
  if (kind !== 'gelir') return { collected: true, collectedOn: null };
  const { collected, collectedOn } = rules.readCollection(row);
  if (collectedOn !== null && collectedOn > rules.today) return { collected: false, collectedOn: null };
  const isLater = rules.bookType === 'serbest_meslek' && collectedOn !== null && collectedOn > entryDate;
  return { collected, collectedOn: isLater ? collectedOn : null };
}

function dateOf(cell: Cell, { startDate, endDate }: ImportRules): string {
  const date = readDate(cell);
  if (!date) throw new Unreadable('Tarih okunamadı.');
  if (date < startDate || date > endDate) throw new Unreadable('Tarih mali dönemin dışında.');
  return date;
}

/** A list that merely parts income from expenses tells goods and what can't be deducted by their categories. */
function kindOf(
  cell: Cell,
  expenseCategory: Cell,
  incomeCategory: Cell,
  { defaultKind, bookType, kinds = BOOK_ENTRY_KINDS }: SideRules,
): BookEntryKind {
  const named = synonymLookup(KIND_SYNONYMS, cell);
  const kind = named && kinds.includes(named) ? named : defaultKind;
  if (!kind) throw new Unreadable('Kayıt türü okunamadı.');
  const [category, side] =
    kind === 'gider' ? [expenseCategory, SPENDING_KINDS] : [incomeCategory, SALES_KINDS];
  const special = kind === 'gider' || kind === 'gelir' ? kindOfCategory(category) : null;
  return kindInBook(special && side.includes(special) ? special : kind, bookType);
}

/** Rates are whole percents; the kuruş of the amounts would make others of them. */
function impliedRate(vat: Decimal | null, amount: Decimal): Decimal {
  if (!vat || amount.isZero()) return ZERO;
  const rate = vat.div(amount).toDecimalPlaces(2);
  return rate.isNegative() || rate.gt(1) ? ZERO : rate;
}

function minorOf(amount: Decimal): number {
  try {
    return decimalToMinor(amount);
  } catch {
    throw new Unreadable('Tutar çok büyük.');
  }
}

/** Each column of amounts with what was read of it; the expenses' own ones have those of their entries. */
function totalledColumns(
  entries: readonly ImportedEntry[],
  { amount, vat, expenseAmount, expenseVat }: BookImportMapping,
) {
  const columnOf = (column: number | undefined, field: 'amount' | 'vat', kinds: readonly BookEntryKind[]) => {
    if (column === undefined) return [];
    const own = entries.filter(({ kind }) => kinds.includes(kind));
    const amounts = new Map(own.map((entry) => [entry.rowNo - 1, entry[`${field}Minor`]] as const));
    return [{ label: field === 'amount' ? 'tutar' : 'KDV', column, amounts }];
  };
  const kindsBeside = (other: number | undefined) => (other === undefined ? BOOK_ENTRY_KINDS : SALES_KINDS);
  return [
    ...columnOf(amount, 'amount', kindsBeside(expenseAmount)),
    ...columnOf(expenseAmount, 'amount', SPENDING_KINDS),
    ...columnOf(vat, 'vat', kindsBeside(expenseVat)),
    ...columnOf(expenseVat, 'vat', SPENDING_KINDS),
  ];
}

const TOLERATED_MINOR = 100;

const VAT_RATES = [0.01, 0.08, 0.1, 0.18, 0.2];
const ROUNDED_MINOR = 2;

/** Whether the VAT of most entries is that of a rate only once it is taken out of the amount. */
function hasAmountsWithVat(entries: readonly ImportedEntry[]): boolean {
  const fits = (base: number, vat: number) =>
    VAT_RATES.some((rate) => Math.abs(base * rate - vat) <= ROUNDED_MINOR);
  const taxed = entries.filter(({ vatMinor }) => vatMinor);
  const included = taxed.filter(
    ({ amountMinor, vatMinor }) => !fits(amountMinor, vatMinor) && fits(amountMinor - vatMinor, vatMinor),
  );
  return included.length * 2 > taxed.length;
}

const hasOddVat = ({ amountMinor, vatRate, vatMinor }: ImportedEntry) =>
  D(vatRate).times(amountMinor).minus(vatMinor).abs().gt(TOLERATED_MINOR);
