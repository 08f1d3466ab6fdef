import { monthOf } from '../../../dates/months.ts';
import { currencyOfHeading, FOREIGN, namedCurrency } from '../../../kur/heading-currency.ts';
import { currencyOfSection, currencyOfTitle } from '../../../kur/title-currency.ts';
import { D, type Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import { decimalToMinor, sumMinor } from '../../../money/minor.ts';
import { normalizeImportText, readDate, readNumber } from '../../../sheets/list-cells.ts';
import { listsOfOwners } from '../../../sheets/list-owners.ts';
import { isTotalLabel, namesTotal, totalDoubts } from '../../../sheets/list-total.ts';
import { foreignCurrencyIn, statedCurrency } from '../../../sheets/money-cell.ts';
import { columnsBehind, isReturnPaper } from '../../../sheets/paper-names.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../sheets/sheet.ts';
import { statedUnit } from '../../../sheets/stated-unit.ts';
import { isVatInLira, isVatOf } from '../../../sheets/vat-rates.ts';
import type { BookType } from '../../../sirket/companies/book-types.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../text/dates.ts';
import { DEFAULT_CURRENCY, formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import type { NumberCell } from '../../../text/number-cell.ts';
import { sameParty } from '../../../text/party-key.ts';
import { dearOfStrangers } from '../dear-purchases.ts';
import {
  BOOK_ENTRY_KIND_DEFS,
  BOOK_ENTRY_KINDS,
  type BookDocumentType,
  type BookEntryKind,
  type ExpenseCategory,
  kindInBook,
  PURCHASE_KINDS,
  SALES_KINDS,
  SPENDING_KINDS,
} from '../entries.ts';
import {
  areRents,
  isLoansInterest,
  isTenantsOwn,
  mayBeOwnersRent,
  tellsBusiness,
} from '../landlords-costs.ts';
import { namesLargerVehicle } from '../larger-vehicles.ts';
import { namesDues } from '../ordinary-words.ts';
import { ownerReader } from '../owners-money.ts';
import { namesFifth, paysWithheldTax } from '../self-employed.ts';
import {
  homeReader,
  isHomeOffice,
  isPaidForCustomer,
  isPaidOutOfAdvance,
  isSpentAtHome,
  isVatAlone,
  mayBeClients,
  mayBeUncounted,
  namesRunningCost,
  possibleAssets,
  taxedApart,
  UNCOUNTED_REASONS,
  uncountedEntry,
} from '../uncounted.ts';
import { entriesOfOtherSide } from './both-sides.ts';
import { CARRIED, carriedReader, hasBalance, isOfAccount, isOfMoney, unsignedCosts } from './carried-rows.ts';
import { costCategoryOf, DOCUMENT_SYNONYMS, kindNamed, readRate, synonymLookup } from './cells.ts';
import { chargedTwice, type KeptCharge } from './charged-twice.ts';
import {
  CAME,
  type Collection,
  collectionReader,
  isPartlyCollected,
  isUntold,
  laterInstalments,
  paidAndOwed,
  withAnswers,
} from './collection.ts';
import {
  type ColumnQuestion,
  type CountedColumn,
  columnQuestion,
  countedColumns,
} from './column-questions.ts';
import { BOOK_IMPORT_COLUMN_LABELS, type BookImportColumn, type BookImportMapping } from './columns.ts';
import { type CostBeside, costBeside } from './cost-beside.ts';
import { type CountedAs, countedAs, type Part } from './counted-as.ts';
import { partingColumn } from './direction.ts';
import { disallowedReader } from './disallowed-parts.ts';
import { discountsIn } from './discounts.ts';
import { type Doubt, isLeftOut, placeOf, whetherToTake, withPlaces } from './doubts.ts';
import { OWED_DUES } from './dues-owed.ts';
import { contentOf, findRepeatedOfList, numberOf } from './duplicates.ts';
import { partsReader, taxedReader } from './entry-parts.ts';
import { OWN_RENT } from './equations.ts';
import { feesPaidLaterDoubt } from './fees-paid-later.ts';
import { currencyToldOf, foreignColumns, otherwiseConverted } from './foreign-amounts.ts';
import { guestTaxReader } from './guest-tax.ts';
import { areJobs } from './job-parts.ts';
import { chargesWithVat, keptBackIn } from './kept-back.ts';
import { detectBookImportLayout, holdsVat, matchColumn, sideOfVat } from './layout.ts';
import {
  leftOutAgain,
  paidAgain,
  paymentsLeftOutAgain,
  type RefusedName,
  refusableIn,
} from './left-out-before.ts';
import { type ListReading, NOTHING_READ, readingOf } from './list-reading.ts';
import { mistypedTotals } from './mistyped-totals.ts';
import { dayReader, daysAbove, monthsEnd } from './month-ends.ts';
import { monthTold } from './month-told.ts';
import { openOrders, voucherSales } from './not-yet-sold.ts';
import { movedPlace, ownCashReader } from './own-cash.ts';
import { type OwnColumns, ownColumnsOf } from './own-columns.ts';
import { otherListAt } from './own-tables.ts';
import { paidInGross } from './paid-in-gross.ts';
import { type CountedInvoice, paidInvoices, proceedsOfSales, untaxedSales } from './paid-invoices.ts';
import { partyBeside } from './party-headings.ts';
import { EMPLOYERS_SHARE, mayBeEmployersPart } from './payroll.ts';
import { salesOfRates, salesOfRatesAlone } from './rate-sales.ts';
import { rentNamer } from './rents-let.ts';
import {
  cancellationOf,
  disputeReader,
  hasInvoicesIn,
  isUndone,
  type MeaningRules,
  meaningOf,
  OPEN_RETURN,
  type RowMeaning,
  tradedIn,
} from './row-meaning.ts';
import { hasNetBeside, paidBesides, paidBeyond, rowsWithOtherTotal } from './row-totals.ts';
import { instalmentsIn, paidOnWhole, rowsOfWholeDocuments, toldTwice } from './same-amounts.ts';
import { kindOfTitle, sectionsOf } from './sections.ts';
import { cardPayments, otherSigns, withPlainSigns } from './signs.ts';
import { isPartlyBack } from './sold-orders.ts';
import { payoutIn, withChosenAlone } from './taken-off.ts';
import { TAX_OF_REST } from './tax-of-rest.ts';
import { withTaxRows } from './tax-rows.ts';
import { commissionDoubt, othersSharesIn, toldColumns } from './told-columns.ts';
import {
  keptOfCards,
  type ListedEntry,
  namesOfAll,
  namesTogether,
  paidByLists,
  payrollIn,
  toldAlike,
} from './two-lists.ts';
import { unaccountedColumns } from './unaccounted.ts';
import {
  areRowsNumbered,
  type BookedName,
  bookedReader,
  EARNED_UNTAXED,
  hasPaper,
  isSoldForOthers,
  movedEntries,
  unclearEntries,
} from './unclear-entries.ts';
import { unreadDebts, unreadPayments } from './unread-payments.ts';
import { unreadVats, vatDoubts } from './vat-headings.ts';
import { holdVatOfRates, OF_FIRM } from './vat-of-rates.ts';
import { withVatRows } from './vat-rows.ts';
import { whoseNamer } from './whose-rows.ts';
import { isAdded, isReadByKinds, kindColumns, OF_MONTH, TAX_OF_INCOME, WITHOUT_VAT } from './wide-columns.ts';

export interface ImportedEntry extends Collection {
  /** As the spreadsheet counts, from 1. */
  rowNo: number;
  /** Which of its row's entries it is; none where it is the only one. */
  part?: string;
  entryDate: string;
  documentNo: string | null;
  documentType: BookDocumentType;
  kind: BookEntryKind;
  expenseCategory: ExpenseCategory | null;
  counterparty: string | null;
  description: string;
  goods?: string;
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
  /** Fees of this period by documents of an earlier one, whose book has to have them. */
  paidSince: ImportedEntry[];
  /** What other periods' books have to have. */
  ofOtherPeriods: ImportedEntry[];
  warnings: string[];
  /** Where the file's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  /** Whether some of its rows belong into the book at all. */
  ofRows: Doubt[];
  /** What its columns are, where neither headings nor figures tell: the same each month. */
  questions: ColumnQuestion[];
  /** Of the columns that hold amounts. */
  columns: CountedColumn[];
  /** Rows that fit nothing a business earns or spends: they count once the user says so. */
  unclear: Doubt[];
  /** Those that speak of debts, taxes, moved money or a home. */
  unsure: ImportedEntry[];
  /** What was received for work that may not be done yet. */
  advances: ImportedEntry[];
  /** What it leaves out as moved between one's own accounts. */
  moved: string[];
  /** What may pay something that the book has from another list. */
  payments: ImportedEntry[];
  /** The contents of invoices whose payments it leaves out by itself. */
  settled: string[];
  /** What the book has with the sums of those that nothing else pairs, by their places. */
  alike: { place: string; called: string }[];
  /** Places of rows with such a sum that their user has kept beside it in earlier months. */
  keptBeside: string[];
  /** What else to say of them. */
  ofPayments: string;
  /** What was taken for values that the file doesn't have. */
  assumptions: string[];
  /** What the entries of each kind are made of, and what counts for nothing. */
  countedAs: CountedAs[];
  reading: ListReading;
  /** Its user is asked whether the income is what came of sales that the book has with their VAT. */
  mayPaySales: boolean;
  /** What its user has left out, and as what the list is read with it and with what pays documents that count already. */
  leftOut: { entries: ImportedEntry[]; reading: ListReading } | null;
  /** What of that may be left out for good, and how many entries were left out by themselves. */
  refused: { names: RefusedName[]; byItself: number };
}

export interface ImportRules {
  /** The list as its user has it, where its rows are still the same. */
  given?: readonly Row[];
  headerRow: number;
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | null;
  bookType: BookType;
  /** Dues and gifts count once they are paid: an association or a building sells nothing. */
  livesOfDues?: boolean;
  /** A building's management pays no rent, but may be paid one. */
  ownsItsPlace?: boolean;
  naceCode?: string | null;
  /** The title of a business that somebody owns. */
  ownedTitle?: string | null;
  startDate: string;
  endDate: string;
  /** A payment after it is merely planned. */
  today: string;
  /** By what names the book has entries already. */
  booked?: readonly BookedName[];
  /** Up to which price a thing that lasts may be deducted at once; none where the ledger doesn't tell. */
  directLimitMinor?: number | null;
  /** What the book has with VAT or withheld tax: a later list may have its payments. */
  invoices?: readonly CountedInvoice[];
  /** What the book has of other lists, which may tell the same money. */
  listed?: readonly ListedEntry[];
  /** Those of them that other files of this list brought. */
  ofSameList?: ReadonlySet<ListedEntry>;
  /** What other lists leave out as moved between one's own accounts. */
  moved?: readonly string[];
  /** The months of which the book has income from other lists. */
  earnedElsewhere?: readonly string[];
  /** The contents of what the book has: nothing is asked about it again. */
  written?: ReadonlySet<string>;
  /** The contents of what its user has cancelled and written anew: an import leaves it out by itself. */
  replaced?: ReadonlySet<string>;
  /** What its user has cancelled. */
  withdrawn?: readonly (CountedInvoice & Pick<ImportedEntry, 'documentType'>)[];
  /** The numbers of what was typed by hand, as an invoice in another currency has to be. */
  typedNumbers?: readonly string[];
  /** What its lists of orders had taken off the sales: a later list may have the invoices of that. */
  charges?: readonly KeptCharge[];
  /** The places of entries that its user leaves out. They prove how the list is read all the same. */
  leftOut?: readonly string[];
  /** What he left out of earlier files of the list, by its words. */
  refused?: readonly RefusedName[];
}

export const NOTHING_IMPORTED: ImportedRows = {
  entries: [],
  skipped: [],
  cancelled: [],
  paidSince: [],
  ofOtherPeriods: [],
  warnings: [],
  doubts: [],
  ofRows: [],
  questions: [],
  columns: [],
  unclear: [],
  unsure: [],
  advances: [],
  moved: [],
  payments: [],
  settled: [],
  alike: [],
  keptBeside: [],
  ofPayments: '',
  assumptions: [],
  countedAs: [],
  reading: NOTHING_READ,
  mayPaySales: false,
  leftOut: null,
  refused: { names: [], byItself: 0 },
};

/** Whose rent a row is, or that of which home. */
const LET_TO_OR_WHICH =
  /^(?:kiraci|tasinmaz|gayrimenkul|daire|konut|mulk|dukkan|is ?yeri)(?: (?:no|adi?))?\b/;

/** Of a list's rows: its column tells whose list it is, or who sold, and not who had the money. */
const NAMED_THROUGHOUT = 0.75;

/** A few receipts without VAT leave most of the sales taxed. */
const MOST_TAXED = 1.5;

const OF_LAWYER = /\b(?:muvekkil|vekalet|avukat)/;

const VEHICLE_TAX = /\bmtv\b|\bmotorlu tasitlar vergisi/;

/** As what a row is judged whose kind was chosen for the whole list. */
const MONEY_OF: Readonly<Record<BookEntryKind, BookEntryKind>> = {
  emtia_satis: 'gelir',
  gelir: 'gelir',
  emtia_alis: 'gider',
  gider: 'gider',
  demirbas: 'gider',
  kkeg: 'kkeg',
};

const NO_AMOUNT = 'Tutar boş.';
const NO_KIND = 'Kayıt türü okunamadı.';
const OUTSIDE = 'Tarih mali dönemin dışında.';

/** Why a row can't be an entry. */
class Unreadable extends Error {}

/** One sentence that asks whether they count, if there are any. */
export const unsureDoubt = (unsure: readonly ImportedEntry[]): Doubt[] =>
  whetherToTake(
    unsure,
    (some) =>
      `${formatInteger(some.length)} kayıt gelir ya da gider olmayabilir ${sumAndNames(some)}. Borç, kredi anaparası, kendi hesapları arasında aktarılan para, müşteri ya da müvekkil adına alınan para ve ödenen masraf, alınıp satılan fon ve menkul kıymet, mükellefin kendi vergisi ve kişisel harcaması sayılmaz.`,
  );

export const advancesDoubt = (advances: readonly ImportedEntry[]): Doubt[] =>
  whetherToTake(
    advances,
    (some) =>
      `${formatInteger(some.length)} avans ya da kapora gelir sayıldı ${sumAndNames(some)}. İşin bedeli ayrıca tam yazıldıysa ya da iş henüz bitmediyse gelir değildir.`,
  );

export function paymentsDoubt(
  payments: readonly ImportedEntry[],
  more: string,
  alike: ImportedRows['alike'] = [],
): Doubt[] {
  const ofOtherList = new Map(alike.map(({ place, called }) => [place, called]));
  const isBySum = (entry: ImportedEntry) => ofOtherList.has(placeOf(entry));
  return [
    ...whetherToTake(
      payments.filter((entry) => !isBySum(entry)),
      (some) => {
        const hasTaxes = some.some(({ description }) => /\bmuhtasar/.test(normalizeImportText(description)));
        return `${formatInteger(some.length)} kayıt, faturası, Z raporu, kirası, aidatı ya da bordrosu ayrıca sayılmış bir alışın ya da satışın ödemesi olabilir (toplam ${sumOfAll(some)}): ${namesTogether(some)}. Aynı para iki kez sayılır.${hasTaxes ? ' Muhtasarda brütü yazılmamış bir kiranın vergisi de varsa onu Kayıtlar sekmesinde ayrıca ekleyin.' : ''}${more}`;
      },
    ),
    ...whetherToTake(
      payments.filter(isBySum),
      (some) =>
        `${formatInteger(some.length)} kaydın parası deftere başka bir listeyle de girmiş olabilir: tutarı aynı, günü yakın (toplam ${sumOfAll(some)}). ${some.map((entry) => `${namesOfAll([entry])}, defterde ${ofOtherList.get(placeOf(entry))}`).join('; ')}. İkisi aynı paraysa iki kez sayılır.`,
    ),
  ];
}

/** "Stok Adı", "Ürün/Hizmet", "Malzeme Kodu" */
const GOODS =
  /^(?:(?:stok|urun|mal|malzeme|emtia|hizmet|parca|kalem)(?:in)?(?: |$))+(?:adi|ismi|kodu|cinsi|aciklama\w*)?$/;

/** The rows below the headings as entries; one with anything unreadable is left out and named. */
export function parseBookImportRows(sheetRows: readonly Row[], given: ImportRules): ImportedRows {
  const rows = withChosenAlone(sheetRows, given.headerRow, given.mapping);
  const below = rows.slice(given.headerRow + 1);
  const headings = rows[given.headerRow] ?? [];
  const ofKinds = kindColumns(rows, given.headerRow);
  const mapping = withText(
    below,
    headings,
    withAnswers(below, headings, withDirection(below, given.mapping), given.bookType),
  );
  const beside = costBeside(rows, given.headerRow, mapping, ofKinds, given.defaultKind);
  const rules = { ...given, mapping: beside ? { ...mapping, expenseAmount: beside.column } : mapping };
  // Where money counts once it has come, a fee without a day under "Ödeme Tarihi" is owed, and so is a tenant's rent.
  const isPaidOn =
    matchColumn(normalizeImportText(headings[rules.mapping.date ?? -1]), false) === 'collectedOn';
  const result: ImportedRows = {
    entries: [],
    skipped: [],
    cancelled: [],
    paidSince: [],
    ofOtherPeriods: [],
    warnings: [],
    doubts: [],
    ofRows: [],
    questions: [],
    columns: [],
    unclear: [],
    unsure: [],
    advances: [],
    moved: [],
    payments: [],
    settled: [],
    alike: [],
    keptBeside: [],
    ofPayments: '',
    assumptions: assumptionsOf(rules, isPaidOn),
    countedAs: [],
    reading: NOTHING_READ,
    mayPaySales: false,
    leftOut: null,
    refused: { names: [], byItself: 0 },
  };
  const ask = (...question: Parameters<typeof columnQuestion>) =>
    result.questions.push(columnQuestion(...question));
  const leftOutAt = new Set(given.leftOut);
  const isTaken = (entry: ImportedEntry) => !isLeftOut(entry, leftOutAt);
  const askedOfRows: string[] = [];
  const askWhether = (...[entries, tell]: Parameters<typeof whetherToTake<ImportedEntry>>) => {
    askedOfRows.push(...whetherToTake(entries, tell).map(({ text }) => text));
    result.ofRows.push(...whetherToTake(entries.filter(isTaken), tell));
  };
  const named = (columns: readonly number[]) =>
    columns.flatMap((column) => (column < 0 ? [] : { heading: cellText(headings[column]) }));
  const sections = sectionsOf(rows, rules.headerRow);
  const headingKind = kindOfHeading(headings[rules.mapping.kind ?? -1] ?? null);
  const readCollection = collectionReader(below, rules.mapping, rules.bookType);
  const hasInvoices = hasInvoicesIn(headings, below, rules.mapping);
  const kindBeside = tradedIn(below, rules.mapping, rules.defaultKind);
  const openReturns: number[] = [];
  const goods = headings.findIndex((heading) => GOODS.test(normalizeImportText(heading)));
  const typeColumn = rules.mapping.documentType ?? rules.mapping.kind ?? null;
  const asides = columnsBehind(rows[rules.headerRow] ?? [], typeColumn);
  const isCostDescribed = isOfCosts(headings[rules.mapping.description ?? -1] ?? null);
  const ownColumns = ownColumnsOf(headings, rules.mapping);
  const isByKinds = isReadByKinds(headings, rules.mapping, ofKinds);
  const isTextShared = ownColumns.gelir.description === ownColumns.gider.description;
  const isTaxed = taxedReader(rows, rules.headerRow);
  const { amount = -1, expenseAmount = -1 } = rules.mapping;
  const taxedSides = new Set([
    ...(isTaxed(amount) ? [true] : []),
    ...(isTaxed(expenseAmount) ? [false] : []),
    ...ofKinds.flatMap(({ column, kind }) =>
      isTaxed(column) ? [kind !== null && SALES_KINDS.includes(kind)] : [],
    ),
  ]);
  const isToldTaxed = cellText(headings[rules.mapping.withholding ?? -1]) === TAX_OF_INCOME;
  const [isIncomeTaxed] = isToldTaxed || beside ? [true] : taxedSides.size === 1 ? taxedSides : [];
  const currency = currencyOfTitle(rows.slice(0, rules.headerRow));
  if (currency && ![amount, expenseAmount].some((at) => currencyOfHeading(cellText(headings[at])) === 'TRY'))
    result.doubts.push(
      `Dosyanın başlığına göre tutarlar ${currency} cinsinden; defter lirayla tutulur. Öyleyse listeyi TL tutarlarıyla alıp yeniden seçin.`,
    );
  if (isToldTaxed) result.assumptions.push('Gelir sütununun ardındaki stopaj gelirden kesilmiş sayıldı.');
  if (headings.includes(EMPLOYERS_SHARE))
    result.assumptions.push(
      'SGK primlerinin yalnız işveren payı ayrıca gider sayıldı; işçi payı brüt ücretin içindedir.',
    );
  const isVatOfSales = beside !== null || sideOfVat(headings[rules.mapping.vat ?? -1] ?? null) === 'sales';
  const isVatOfIncome = isVatOfSales || isVatOfIncomeIn(below, rules.mapping);
  const { vatRate = -1, vat: typedVat } = rules.mapping;
  const sides = ofKinds.filter((one) => one.kind && !isAdded(one));
  const isFilledAt = (row: Row, column = -1) => readNumber(row[column] ?? null).value?.isZero() === false;
  const rated = below.filter((row) => readRate(row[vatRate] ?? null).value?.gt(0));
  const ofCosts = rated.filter((row) => isFilledAt(row, expenseAmount));
  // One rate may be filled down the whole column.
  const isFilledDown =
    ofCosts.some((row) => isFilledAt(row, amount)) &&
    new Set(rated.map((row) => String(readRate(row[vatRate] ?? null).value))).size === 1;
  // Between a sale and its costs stands the rate of what was sold, unless it also stands where nothing was.
  const isRateOfIncome =
    beside !== null ||
    ((typedVat === undefined || isVatOfSales) &&
      (isFilledDown || ofCosts.every((row) => isFilledAt(row, amount))) &&
      sides.some(({ column }) => column > vatRate) &&
      sides.every(({ column, kind }) => column < vatRate === SALES_KINDS.some((one) => one === kind)));
  const days = [rules.mapping.date, ownColumns.gelir.date, ownColumns.gider.date];
  const readDay = dayReader(
    [...new Set(days)].flatMap((column = -1) => below.map((row) => row[column] ?? null)),
    rules,
  );
  const tenant =
    rules.defaultKind === 'gider'
      ? -1
      : headings.findIndex((heading) => LET_TO_OR_WHICH.test(normalizeImportText(heading)));
  const isOnPayment = rules.livesOfDues || rules.bookType === 'serbest_meslek';
  const isSpent = (row: Row) =>
    (isFilledAt(row, expenseAmount) && !isFilledAt(row, amount)) ||
    SPENDING_KINDS.some((kind) => kind === kindNamed(row[rules.mapping.kind ?? -1]));
  const holdRatesVat = holdVatOfRates(rows, rules.headerRow, rules.mapping, {
    ...rules,
    sellsAll:
      !(rules.defaultKind && SPENDING_KINDS.includes(rules.defaultKind)) &&
      !rated.some(isSpent) &&
      (isRateOfIncome || !ofCosts.length),
  });
  // Costs beside them are of other papers.
  const isVatWithin = (kind: BookEntryKind) =>
    holdRatesVat === true && (rules.mapping.expenseAmount === undefined || SALES_KINDS.includes(kind));
  const month = headings.findIndex((heading) => OF_MONTH.test(normalizeImportText(heading)));
  // Who has no business may let a flat, and a row with a month of its own has nothing of the one above.
  const mayBeRent = (row: Row) =>
    cellText(row[tenant]) !== '' ||
    (!rules.naceCode && rules.defaultKind !== 'gider' && cellText(row[month]) !== '');
  const isOwed = (row: Row) => isPaidOn && (isOnPayment || (mayBeRent(row) && !isSpent(row)));
  // A fee that nobody has paid yet is of the month for which the list asks it.
  const monthOwed = (row: Row) =>
    rules.bookType === 'serbest_meslek' &&
    isOwed(row) &&
    !cellText(row[rules.mapping.date ?? -1]) &&
    !isSpent(row) &&
    !SPENDING_KINDS.some((kind) => kind === rules.defaultKind)
      ? readDate(monthsEnd(row[month] ?? null, rules))
      : null;
  const dayAbove = daysAbove(rows, rules.headerRow, rules.mapping, readDay);
  const partyOf = partyBeside(rows, rules.headerRow, rules.mapping);
  const isCarried = carriedReader(rows, rules.headerRow, rules.mapping);
  const leftOut: ImportedEntry[] = [];
  const unreadable: Part[] = [];
  const returned = new Set<number>();
  const ofCustomer = new Map<ImportedEntry, () => ImportedEntry>();
  for (const [index, row] of rows.entries()) {
    if (index <= rules.headerRow || isEmptyRow(row)) continue;
    const hasBoth = isFilledAt(row, amount) && isFilledAt(row, expenseAmount);
    const defaultKind = sections.kindAt(index) ?? rules.defaultKind ?? headingKind;
    const owedSince = monthOwed(row);
    const own = {
      ...rules,
      defaultKind,
      readCollection: owedSince ? () => OWED : readCollection,
      readDay,
      partyOf,
      dayAbove: isOwed(row) ? owedSince : dayAbove(index),
      isOwed: isOwed(row),
      hasInvoices,
      traded: kindBeside,
      asides,
      isCostDescribed,
      ownColumns,
      // What stands alone in its row has no other side whose tax that could be.
      isIncomeTaxed: isToldTaxed || beside || hasBoth ? isIncomeTaxed : undefined,
      isVatOfIncome: isVatOfSales || hasBoth ? isVatOfIncome : undefined,
      isRateOfIncome,
      isVatWithin,
      isByKinds,
      beside,
    };
    const rowNo = index + 1;
    // What came to nothing since, or was paid, may stand in the book of the year before.
    const ofAnyYear = { ...own, startDate: '' };
    const whyLeft = (left: string | null | undefined) =>
      left ??
      (isCarried(index)
        ? CARRIED
        : sections.isPayment(index, rules.mapping.documentNo !== undefined)
          ? PAID_INVOICES
          : null);
    try {
      const cancelled = cancellationOf(row, rules.mapping);
      if (cancelled) {
        result.skipped.push({ rowNo, reason: cancelled });
        const sides = sidesOf(row, ofAnyYear);
        result.cancelled.push(
          ...sides.map((side) => ({
            rowNo,
            ...entryOf(row, side, meaningOf(row, side, isTextShared && sides.length > 1)),
          })),
        );
        continue;
      }
      assertInLira(row, headings, rules.mapping);
      const paidOn = rules.bookType === 'serbest_meslek' ? readCollection(row).collectedOn : null;
      const isPaidNow = paidOn !== null && paidOn >= rules.startDate && paidOn <= rules.endDate;
      const isGone = isUndone(row);
      const sides = sidesOf(row, isPaidNow || isGone ? ofAnyYear : own);
      for (const [at, side] of sides.entries()) {
        const meaning = meaningOf(row, side, isTextShared && sides.length > 1);
        if (meaning.isReturned) returned.add(rowNo);
        const left = whyLeft(meaning.left);
        if (left) result.skipped.push({ rowNo, reason: left });
        if (left?.includes(OPEN_RETURN)) openReturns.push(rowNo);
        const part = sides.length > 1 && { part: `${at + 1}` };
        const named = cellText(row[goods]);
        const entryAs = (as: RowMeaning): ImportedEntry => ({
          rowNo,
          ...part,
          ...entryOf(row, side, as),
          ...(named && { goods: named }),
        });
        const entry = entryAs(meaning);
        if (meaning.mayBeCustomers)
          ofCustomer.set(entry, () =>
            entryAs({ ...meaning, kind: kindInBook('emtia_satis', rules.bookType) }),
          );
        const isEarlier = entry.entryDate < rules.startDate;
        if (isEarlier && !left) {
          result.skipped.push({ rowNo, reason: OUTSIDE });
          if (!isGone && entry.kind === 'gelir' && entry.collected) result.paidSince.push(entry);
        }
        const apart = isGone ? result.cancelled : leftOut;
        (left || isEarlier ? apart : result.entries).push(entry);
      }
    } catch (error) {
      if (!(error instanceof Unreadable)) throw error;
      const day = lookedUp(row, rules.mapping, 'date');
      // The list's own total lacks nothing.
      if (row.some(isTotalLabel) && (!cellText(day) || isTotalLabel(day))) continue;
      const documentNo = cellText(lookedUp(row, rules.mapping, 'documentNo'));
      const isTyped = rules.typedNumbers?.includes(numberOf({ documentNo }));
      const reason = isTyped ? 'Elle girilen kaydı defterde var.' : error.message;
      if (result.skipped.at(-1)?.rowNo !== rowNo) result.skipped.push({ rowNo, reason });
      if (error.message === NO_KIND && row.some(isReturnPaper)) openReturns.push(rowNo);
      if (reason === OUTSIDE && !isUndone(row)) {
        const sides = sidesOf(row, { ...ofAnyYear, endDate: '9999-12-31' });
        for (const side of sides) {
          const meaning = meaningOf(row, side, isTextShared && sides.length > 1);
          const entry = whyLeft(meaning.left) ? null : entryIfReadable(row, side, meaning);
          if (entry) result.ofOtherPeriods.push({ rowNo, ...entry });
        }
      }
      if (!row.some(namesTotal) && !isTyped) unreadable.push(...amountsOf(row, headings, rules.mapping));
    }
  }
  if (openReturns.length)
    result.doubts.push(
      `${formatInteger(openReturns.length)} iade satırı (ilki ${formatInteger(openReturns[0] ?? 0)}. satır) sayılmadı: müşterinin iadesi mi, satıcıya iade mi, listeden anlaşılmıyor. Türünü “Satıştan iade” ya da “Alıştan iade” yapıp dosyayı yeniden seçin.`,
    );
  const returns = returnsTold(result.entries, ofCustomer, rules);
  result.entries = returns.entries;
  result.doubts.push(...returns.doubts);
  const isOwnCash = ownCashReader(rules.moved ?? [], rules.earnedElsewhere);
  const ofCard = new Set(cardPayments(result.entries, rules.mapping, headings));
  result.entries = result.entries.filter((entry) => {
    const ofOwner = rules.livesOfDues ? null : taxedApart(entry, rules.bookType);
    const apart = ofOwner ?? (isOwnCash(entry) || ofCard.has(entry) ? 'aktarma' : null);
    if (!apart) return true;
    const { rowNo, description, amountMinor } = entry;
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): ${UNCOUNTED_REASONS[apart]}.`,
    });
    leftOut.push(entry);
    return false;
  });
  const inForeign = rowsInForeign(rows, rules.headerRow);
  askWhether(
    result.entries.filter(({ rowNo }) => inForeign.has(rowNo)),
    (some) =>
      `Listenin bir bölümünün başlığı ${inForeign.get(some[0]?.rowNo ?? 0)} diyor, ama tutarları lira sayıldı ${sumAndNames(some)}. Lira olmayabilirler.`,
  );
  const { totals, unnamed } = subtotalsIn(rows, result.entries, leftOut);
  askWhether(
    result.entries.filter(({ rowNo }) => unnamed.includes(rowNo)),
    (some) =>
      `${formatInteger(some.length)} kayıt (ilki ${formatInteger(some[0]?.rowNo ?? 0)}. satır) üstündeki satırların toplamına eşit. Ara toplam olabilir.`,
  );
  result.entries = result.entries.filter(({ rowNo }) => !totals.has(rowNo));
  for (const [rowNo, name] of totals)
    result.skipped.push({ rowNo, reason: `${name}: üstündeki satırların toplamıdır.` });
  askWhether(
    monthsBesideDays(result.entries),
    (some) =>
      `${formatInteger(some.length)} kayıt, ayın günleri de yazılıyken ayın toplamı görünüyor ${sumAndNames(some)}. Aynı para iki kez sayılır.`,
  );
  const ofVat = withVatRows(
    result.entries,
    leftOut.filter(({ description }) => isVatAlone(description)),
  );
  result.entries = ofVat.entries;
  const isOfVat = new Set(ofVat.rows.map(({ rowNo }) => rowNo));
  result.skipped = result.skipped.filter(({ rowNo }) => !isOfVat.has(rowNo));
  const uncounted = leftOut.filter((entry) => !ofVat.rows.includes(entry));
  result.moved = uncounted.flatMap((entry) =>
    uncountedEntry(entry.description, { ...entry, bookType: rules.bookType }) === 'aktarma'
      ? movedPlace(entry)
      : [],
  );
  for (const { rowNo, description, amountMinor } of ofVat.rows)
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): ait olduğu kaydın KDV’si olarak okundu.`,
    });
  const perhapsVat = ofVat.perhaps.filter(isTaken);
  if (perhapsVat.length)
    result.doubts.push(
      `${formatInteger(perhapsVat.length)} kayıt, aynı günkü kayıtların KDV’si olabilir, ama gelir ya da gider sayıldı (toplam ${formatMoneyMinor(sumMinor(perhapsVat.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(perhapsVat)}. Öyleyse satırlarını dosyadan silin, KDV’yi kayıtların yanına bir “KDV” sütununa yazıp dosyayı yeniden seçin.`,
    );
  const isOfDues = ({ kind, description }: ImportedEntry) =>
    rules.livesOfDues === true && kind === 'gelir' && namesDues(normalizeImportText(description));
  const invoices = (rules.invoices ?? []).filter(({ vatMinor }) => vatMinor > 0);
  // Former imports wrote the same rows with fewer words, and such a list may come again.
  const asInBook = (named: ImportedEntry, ...former: readonly ImportedEntry[]) =>
    rules.written?.has(contentOf(named)) === false
      ? (former.find((entry) => rules.written?.has(contentOf(entry))) ?? named)
      : named;
  const namerOfRent = rentNamer(rows, rules.headerRow, rules.mapping);
  const nameRent = (entry: ImportedEntry) => {
    const named = rules.livesOfDues ? entry : namerOfRent(entry);
    return asInBook(named, { ...named, description: named.description.replace(/· \p{L}+ (?=\d+$)/u, '· ') });
  };
  const isAccount = isOfAccount(rows, rules.headerRow, rules.mapping);
  const signedList = { mapping: rules.mapping, headings, isAccount, all: result.entries };
  const withSigns = (some: readonly ImportedEntry[]) =>
    withPlainSigns(some, signedList, (rowNo) => returned.has(rowNo));
  const namerOfWhose = whoseNamer(rows, rules.headerRow, rules.mapping, ofKinds);
  const nameWhose = (entry: ImportedEntry) => asInBook(namerOfWhose(entry), entry, ...withoutParty(entry));
  const bookedAs = (entry: ImportedEntry) => contentOf(nameWhose(entry));
  const asBooked = withSigns(result.entries.map(nameRent)).map(nameWhose);
  const ofTrade = asBooked.filter((entry) => !isOfDues(entry));
  const paid = paidInvoices(ofTrade, invoices, rules.bookType === 'serbest_meslek', isOfMoney(headings));
  const listed = rules.listed ?? [];
  const known = new Set(findRepeatedOfList(asBooked, listed).flatMap((document) => document.known));
  const readParts = partsReader(rows, rules.headerRow);
  // A worker's whole cost is no payment of last month's.
  const isPayroll = (entry: ImportedEntry) => payrollIn(readParts(entry)).size > 0;
  const ofLists = paidByLists<ListedEntry>(
    asBooked.filter((entry) => !known.has(entry) && !isPayroll(entry)),
    listed,
    rules.livesOfDues,
    rules.ofSameList,
  );
  const thoseOf = (isOne: (entry: ImportedEntry) => boolean) =>
    new Set(result.entries.filter((_, at) => asBooked[at] && isOne(asBooked[at])));
  const ofSameList = new Set<unknown>(rules.ofSameList);
  const ofOtherLists = listed.filter((entry) => !ofSameList.has(entry));
  const certain = toldAlike(rules.livesOfDues ? ofLists.rows : [], ofOtherLists);
  const isPayment = (entry: ImportedEntry) => paid.payments.has(entry) || certain.has(entry);
  const payments = thoseOf(isPayment);
  const sumsPaid = new Set(Array.from(ofLists.rows, ({ amountMinor }) => amountMinor));
  const mayPay = (entry: ImportedEntry) =>
    paid.perhaps.has(entry) && !(paid.bySum.has(entry) && sumsPaid.has(entry.amountMinor));
  const perhaps = asBooked.filter((entry) => !isPayment(entry) && (ofLists.rows.has(entry) || mayPay(entry)));
  const asked = new Set(perhaps);
  const maybePayments = thoseOf((entry) => asked.has(entry));
  result.entries = result.entries.filter((entry) => !payments.has(entry));
  result.settled = [...paid.documents.values()].flat().flatMap(({ entries }) => entries.map(contentOf));
  for (const { rowNo, description, amountMinor } of payments)
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): ${certain.size ? 'aidatı ya da faturası' : 'faturası'} sayıldı; ödemesi ya da tahsilatı yeniden gider ya da gelir değildir.`,
    });
  const isOfFees = rules.bookType === 'serbest_meslek';
  if (isOfFees) result.doubts.push(...feesPaidLaterDoubt(paid, [...invoices, ...ofTrade]));
  const isRentOfYearBefore = (entry: ImportedEntry) =>
    SALES_KINDS.includes(entry.kind) &&
    /\bkira/.test(normalizeImportText(entry.description)) &&
    (monthTold(entry) ?? rules.startDate) < monthOf(rules.startDate);
  const ofSum = Map.groupBy(perhaps, ({ kind, amountMinor }) => `${kind} ${amountMinor}`);
  // Of two alike only one may have been paid for what the other list has once.
  const exact = [...ofSum.values()].flatMap((alike) =>
    alike.filter(
      (entry) =>
        alike.length === 1 &&
        (ofLists.proven.has(entry) || paid.exact.has(entry)) &&
        !isRentOfYearBefore(entry),
    ),
  );
  const wages = perhaps.filter((entry) => ofLists.ofPayroll.has(entry));
  const doubles = [...new Set([...exact, ...wages, ...proceedsOfSales(asBooked, invoices)])];
  const paidOnceMore = paidAgain(doubles, rules.refused ?? []).filter(isTaken);
  for (const entry of paidOnceMore) leftOutAt.add(placeOf(entry));
  if (paidOnceMore.length) result.assumptions.push(paymentsLeftOutAgain(paidOnceMore));
  const paying = perhaps.filter(isTaken);
  const lateRents = paying.filter(isRentOfYearBefore);
  if (lateRents.length)
    result.doubts.push(
      `${formatInteger(lateRents.length)} kira önceki yılın defterinde de duruyor görünüyor, ama parası bu yıl gelmiş (toplam ${formatMoneyMinor(sumMinor(lateRents.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(lateRents)}. Kira alındığı yılın geliridir (GVK md. 72): önceki yılın Kayıtlar sekmesinde iptal edin, yoksa iki yılda da sayılır.`,
    );
  result.payments = paying.filter((entry) => !lateRents.includes(entry));
  result.alike = result.payments.flatMap((entry) => {
    const other = ofLists.alike.get(entry);
    return other ? { place: placeOf(entry), called: namesOfAll([other]) } : [];
  });
  const keptMinor = keptOfCards<ListedEntry>(asBooked, ofOtherLists);
  if (keptMinor)
    result.warnings.push(
      `Kartla gelen para satışlarından ${formatMoneyMinor(keptMinor)} eksik: bankanın kestiği komisyon gibi görünüyor ve hiçbir kayıtta yok. Satışlar tam yazıldığı için bu tutarı Kayıtlar sekmesinde gider olarak ekleyin.`,
    );
  const keptBeside = asBooked.filter((entry) => ofLists.kept.has(entry));
  result.keptBeside = keptBeside.map(placeOf);
  if (keptBeside.length)
    result.assumptions.push(
      `Tutarı başka bir listedekiyle aynı olan ${formatInteger(keptBeside.length)} kayıt yine ayrıca sayıldı; önceki aylarda ikisini de tuttunuz: ${namesOfAll(keptBeside)}.`,
    );
  result.ofPayments = isOfFees
    ? ' Makbuzdan sonra gelen paranın tahsil gününü Kayıtlar sekmesinde o makbuza girin; gün makbuzun bütün gelirini taşır. Para yalnız bir kısmıysa makbuzu iptal edip her kısmı kendi tahsil günüyle ayrı kayıt olarak ekleyin.'
    : '';
  const inGross = paidInGross(
    result.entries.filter((entry) => !maybePayments.has(entry)),
    rules.invoices ?? [],
    rules.withdrawn,
  );
  const openInGross = [...inGross].filter((entry) => !rules.replaced?.has(bookedAs(entry)));
  askWhether(
    openInGross,
    (some) =>
      `${formatInteger(some.length)} kayıt, brüt yazılmış bir kiranın ya da ücretin neti, avansı ya da stopajı olabilir ${sumAndNames(some)}. Brüt tutar bunları kapsar; içinde başka vergi de varsa onu Kayıtlar sekmesinde ayrıca ekleyin.`,
  );
  askWhether(
    toldTwice(result.entries)
      .flat()
      .filter(({ rowNo }) => !unnamed.includes(rowNo)),
    (some) =>
      `${formatInteger(some.length)} kayıt, aynı ayın ve aynı kişinin öbür kayıtlarının toplamına eşit ${sumAndNames(some)}. Fişlerin faturası ya da Z raporlarının dökümü gibi aynı para olabilir, iki kez sayılır.`,
  );
  const untaxed = untaxedSales(
    result.entries.filter((entry) => !maybePayments.has(entry)),
    invoices,
  );
  result.mayPaySales = untaxed !== null;
  if (untaxed)
    askWhether(
      untaxed.sold,
      (some) =>
        `Defterde aynı ayların KDV’li satışları var (KDV dahil ${formatMoneyMinor(untaxed.bookedMinor)}); bu listedeki ${formatInteger(some.length)} gelirde KDV yok (toplam ${sumOfAll(some)}). Başka satışlarsa KDV’sini gösteren listeyi yükleyin. POS, banka ya da kasa hareketleri o satışların tahsilatı olabilir, iki kez sayılır.`,
    );
  const disputeOf = disputeReader(headings, rules.mapping);
  const stateOf = ({ rowNo }: ImportedEntry) => disputeOf(rows[rowNo - 1] ?? []);
  askWhether(
    result.entries.filter((entry) => stateOf(entry) !== null),
    (some) =>
      `${formatInteger(some.length)} belge ya da iş durumuna göre geçerli olmayabilir, ama sayıldı (toplam ${sumOfAll(some)}): ${[...new Set(some.map((entry) => `“${stateOf(entry)}”`))].slice(0, MOST_NAMED).join(', ')}. Belge geçersiz ya da iş yapılmamış olabilir.`,
  );
  const [owedSome, undated] = [true, false].map((isOpen) =>
    result.entries.filter(
      ({ rowNo }) =>
        !cellText(rows[rowNo - 1]?.[rules.mapping.date ?? -1]) &&
        (isOpen ? monthOwed(rows[rowNo - 1] ?? []) : !isOwed(rows[rowNo - 1] ?? []) && dayAbove(rowNo - 1)),
    ),
  ) as [ImportedEntry[], ImportedEntry[]];
  if (owedSome.length)
    result.assumptions.push(
      `${formatInteger(owedSome.length)} gelirin tahsil günü boş: ayının tahsil edilmemiş geliri sayıldı.`,
    );
  if (undated.length)
    result.assumptions.push(
      `${formatInteger(undated.length)} kaydın günü yazmıyor; üstündeki satırın günü sayıldı.`,
    );
  // An association's surplus bears no tax unless it has a business, which sells with VAT.
  const paysTax =
    !rules.livesOfDues ||
    result.entries.some(({ kind, vatMinor }) => SALES_KINDS.includes(kind) && vatMinor !== 0);
  const notDeductible = result.entries.filter(({ kind }) => paysTax && kind === 'kkeg');
  if (notDeductible.length)
    result.assumptions.push(
      `${formatInteger(notDeductible.length)} kayıt kanunen kabul edilmeyen giderdir (toplam ${formatMoneyMinor(sumMinor(notDeductible.map(({ amountMinor }) => amountMinor)))}): kârı azaltmaz, KDV’si indirilmez.`,
    );
  const ofVehicles = result.entries.filter(
    ({ kind, description, amountMinor }) =>
      paysTax &&
      kind === 'gider' &&
      VEHICLE_TAX.test(normalizeImportText(description)) &&
      !namesLargerVehicle(description) &&
      // Of what is in the book its summary tells.
      !rules.booked?.some(
        (one) => one.amountMinor === amountMinor && VEHICLE_TAX.test(normalizeImportText(one.description)),
      ),
  );
  if (ofVehicles.length)
    result.assumptions.push(
      `MTV gider sayıldı (toplam ${formatMoneyMinor(sumMinor(ofVehicles.map(({ amountMinor }) => amountMinor)))}). Otomobil ve motosikletinki kârı azaltmaz (MTVK md. 14): öyleyse kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.kkeg.label}” türüyle yeniden ekleyin.`,
    );
  // What a row's columns come to has the VAT that was taken out of it.
  const wholeOf = ({ kind, amountMinor, vatMinor }: ImportedEntry) =>
    amountMinor + (isVatWithin(kind) ? vatMinor : 0);
  const partsOf = (entry: ImportedEntry, whole = entry) => readParts(entry, wholeOf(whole));
  const odd = result.entries.filter((entry) => partsOf(entry).some(hasOddVat)).length;
  const sentence = `${formatInteger(odd)} satırda KDV tutarı, tutar ile KDV oranının çarpımına uymuyor.`;
  const withheldBy = result.entries.filter(
    ({ rowNo, vatMinor, vatWithheldMinor }) =>
      vatMinor && !vatWithheldMinor && rows[rowNo - 1]?.some(isWithholdingInvoice),
  );
  if (withheldBy.length)
    result.warnings.push(
      `${formatInteger(withheldBy.length)} faturanın türü tevkifat, ama tevkif edilen KDV dosyada okunamadı; 0 alınır. Tutarı ya da oranı gösteren sütunlu listeyi yükleyin.`,
    );
  const feesWhoseCell = (fits: (cell: Cell) => boolean) =>
    rules.bookType === 'serbest_meslek'
      ? result.entries.filter(
          ({ rowNo, kind }) =>
            kind === 'gelir' && fits(rows[rowNo - 1]?.[rules.mapping.collected ?? -1] ?? null),
        )
      : [];
  const untold = feesWhoseCell(isUntold).filter(({ collected }) => !collected);
  if (untold.length)
    result.warnings.push(
      `${formatInteger(untold.length)} gelirin tahsil edildiği yazmıyor (“${cellText(rows[(untold[0]?.rowNo ?? 0) - 1]?.[rules.mapping.collected ?? -1])}”); tahsil edilmemiş sayılır.`,
    );
  const partly = feesWhoseCell(isPartlyCollected);
  if (partly.length)
    result.warnings.push(
      `${formatInteger(partly.length)} gelirin bir kısmı tahsil edilmiş, ama ne kadarı dosyada yazmıyor; tamamı tahsil edilmemiş sayılır. Tahsil edilen tutarı gösteren sütunlu listeyi yükleyin ya da kaydı iki parça olarak girin.`,
    );
  const fees = new Set(feesWhoseCell(() => true).map(({ rowNo }) => rowNo));
  const later = laterInstalments(rows, rules.headerRow, rules.mapping).filter((rowNo) => fees.has(rowNo));
  askWhether(
    result.entries.filter(({ rowNo, kind }) => kind === 'gelir' && later.includes(rowNo)),
    (some) =>
      `${formatInteger(some.length)} kayıtta (ilki ${formatInteger(some[0]?.rowNo ?? 0)}. satır) ödenen ile kalan bedelden az: bir kısmı daha önce ödenmiş olabilir. Bedel daha önceki bir satırda ya da listede de yazılıysa geliri ve KDV’si yeniden sayılır; gelen taksiti Kayıtlar sekmesinde işleyin.`,
  );
  const unmarked = unmarkedFees(result.entries, rows, rules);
  if (unmarked.length && rules.bookType === 'serbest_meslek')
    result.warnings.push(
      `Tahsil sütunu boş; ${formatInteger(unmarked.length)} gelir tahsil edilmiş sayılır. Tahsil edilmeyenlerin tahsil gününü Kayıtlar sekmesinde silin.`,
    );
  const rents = unmarked.filter(({ rowNo }) => cellText(rows[rowNo - 1]?.[tenant]));
  if (rents.length && rules.bookType === 'isletme' && !rules.naceCode && !rules.livesOfDues)
    ask(
      'Ödeme günü sütunu boş; kiralar alınmış sayıldı (toplam {toplam}).',
      named([rules.mapping.collectedOn ?? rules.mapping.collected ?? -1]),
      'Kira alındığı yılın geliridir (GVK md. 72): henüz ödenmeyenleri ekledikten sonra Kayıtlar sekmesinde iptal edin.',
      formatMoneyMinor(sumMinor(rents.map(({ amountMinor }) => amountMinor))),
    );
  const ofRest = result.entries.filter(
    ({ withholdingMinor }) => withholdingMinor && headings[rules.mapping.withholding ?? -1] === TAX_OF_REST,
  );
  const isSurelyTax =
    /\bbrut\b/.test(normalizeImportText(headings[amount])) ||
    ofRest.every(({ counterparty }) => OF_FIRM.test(normalizeImportText(counterparty)));
  if (ofRest.length && isSurelyTax)
    result.assumptions.push('Tutarların ödenmeyen beşte biri, ödeyenin kestiği stopaj sayıldı.');
  else if (ofRest.length)
    ask(
      'Tutarların ödenmeyen beşte biri (toplam {toplam}: {sütunlar}), ödeyenin kestiği stopaj sayıldı.',
      [{ heading: cellText(rules.given?.[rules.headerRow]?.[amount]) || cellText(headings[amount]) }],
      'Henüz ödenmeyen borçsa listeye borcu gösteren “Kalan” sütununu ekleyip dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(ofRest.map(({ withholdingMinor }) => withholdingMinor))),
    );
  // Without a column of rates an entry may hold several.
  const hasRates = rules.mapping.vatRate !== undefined;
  const areMostOdd = odd * 2 > result.entries.filter(({ vatMinor }) => vatMinor).length;
  if (hasRates && areMostOdd)
    result.doubts.push(`${sentence} Tutar sütunu KDV dahil ya da yanlış eşlenmiş olabilir.`);
  else if (odd && !areMostOdd) result.warnings.push(sentence);
  const isWithVat = [rules.mapping.amount, rules.mapping.expenseAmount].some((column) =>
    holdsVat(headings[column ?? -1] ?? null),
  );
  const isProvenWithVat =
    (!hasRates && hasAmountsWithVat(result.entries)) ||
    (!holdRatesVat && hasNetBeside(rows, rules.headerRow, result.entries));
  if (isProvenWithVat)
    result.doubts.push(
      `Tutar sütunu KDV dahil görünüyor; KDV hariç tutarın sütununu seçin. Dosyada yoksa ${isWithVat ? '“KDV Oranı” sütunu ekleyip' : 'başlığına “KDV dahil” yazıp'} dosyayı yeniden seçin.`,
    );
  // Simple taxation has no VAT of its own: what was paid is the cost.
  else if (isWithVat && rules.bookType !== 'basit_usul')
    ask(
      'Tutar sütunu KDV dahil görünüyor: {sütunlar}.',
      named([amount, expenseAmount].filter((column) => holdsVat(headings[column] ?? null))),
      'KDV hariç tutarın sütununu seçin. Dosyada yoksa “KDV Oranı” sütunu ekleyip dosyayı yeniden seçin.',
    );
  const ofRates = result.entries.filter(({ vatMinor }) => vatMinor);
  const ratedColumns = isByKinds
    ? ofKinds.filter((one) => !isAdded(one) && ofRates.some(({ kind }) => !one.kind || one.kind === kind))
    : named([amount, ...(ofCosts.length && !isRateOfIncome ? [expenseAmount] : [])]);
  if (holdRatesVat === null && ofRates.length)
    ask(
      'Tutarların yanında yalnız KDV oranı var; KDV içlerinde mi üstlerinde mi, listeden anlaşılmıyor: üstlerine eklendi (toplam {toplam}: {sütunlar}).',
      ratedColumns,
      'İçlerindeyse sütunun başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(ofRates.map(({ vatMinor }) => vatMinor))),
    );
  if (holdRatesVat && ofRates.length)
    result.assumptions.push(
      'KDV, tutarların içinde sayıldı. Üstündeyse tutarın başlığını “Matrah” yapıp dosyayı yeniden seçin.',
    );
  const mayHoldVat = isWithVat || isProvenWithVat ? null : openVat(rows, rules, result.entries);
  if (mayHoldVat)
    ask(
      'Satışların KDV’si (toplam {toplam}: {sütunlar}) tutarlarının içinde mi üstünde mi, listeden anlaşılmıyor: üstünde sayıldı.',
      named([rules.mapping.vat ?? -1]),
      'İçindeyse tutarın başlığına “KDV dahil” yazıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(mayHoldVat.map(({ vatMinor }) => vatMinor))),
    );
  if (countsGoods(headings, rules.mapping))
    ask(
      'Liste bir stok listesine benziyor: giriş ve çıkış mal miktarı olabilir.',
      named([amount, expenseAmount]),
      'Para değilse içe aktarmayın; dönem sonu emtiası dönem özeti girişine yazılır.',
    );
  const mayBeForeign = isByKinds ? ofKinds.filter(({ heading }) => namedCurrency(heading) === FOREIGN) : [];
  if (mayBeForeign.length)
    ask(
      'Döviz tutarı olabilecek sütunlar lira sayıldı: {sütunlar}.',
      mayBeForeign,
      'Lira değillerse sütununu silip dosyayı yeniden seçin.',
    );
  const told = toldColumns(rows, rules.headerRow, rules.mapping, ofKinds, rules.defaultKind, rules);
  const passedOn = paidOnWhole(result.entries);
  const ofOthers = passedOn ? null : commissionDoubt(rows, rules.headerRow, rules.mapping, ofKinds);
  result.doubts.push(...told.doubts);
  result.questions.push(...told.questions, ...(ofOthers ? [ofOthers] : []));
  const parting = partingColumn(rows, rules.headerRow, rules.mapping);
  if (parting)
    ask(
      `“{sütunlar}” sütunu satırları ikiye ayırıyor (${parting.letters}), ama hepsi aynı türden sayıldı.`,
      [parting],
      `Bir bölümü öteki taraftansa hücrelerine “Gelir” ve “Gider” yazıp dosyayı yeniden seçin.`,
    );
  const withEntries = new Set(result.entries.map(({ rowNo }) => rowNo - 1));
  const foreign = foreignColumns(headings, below).filter(
    (column) =>
      !Object.values(rules.mapping).includes(column) &&
      rows.some((row, at) => withEntries.has(at) && readNumber(row[column] ?? null).value?.gt(0)),
  );
  if (foreign.length)
    ask(
      'Başka para birimindeki tutarlar okunmadı: {sütunlar}.',
      named(foreign),
      'TL tutarlarda yoklarsa TL karşılıklarını ekleyip dosyayı yeniden seçin.',
    );
  const converted = otherwiseConverted(
    rows,
    rules.headerRow,
    result.entries,
    rules.bookType === 'serbest_meslek',
  );
  if (converted)
    result.doubts.push(
      `Döviz tutarları “${converted.rate}” ile ${formatMoneyMinor(converted.convertedMinor)} eder, ama listedeki lira sayıldı (${formatMoneyMinor(converted.readMinor)}). Lira başka bir günün kuruyla ya da masraf düşülerek yazıldıysa doğru tutarı yazıp dosyayı yeniden seçin.`,
    );
  // An adviser's own fees are listed by his clients.
  const books = listsOfOwners(rows, rules.headerRow, isOfFees ? null : CLIENT);
  for (const { name, has } of books)
    askWhether(
      result.entries.filter(({ rowNo }) => has(rowNo - 1)),
      (some) =>
        `Sayfada birden çok mükellefin ya da işletmenin listesi var: ${formatInteger(some.length)} kayıt “${name}” için (toplam ${sumOfAll(some)}). Bu defterin olmayabilir.`,
    );
  const other = otherListAt(rows, rules.headerRow, rules.mapping);
  if (other !== undefined)
    result.doubts.push(
      `${formatInteger(other + 1)}. satırda sütunları farklı başka bir liste var; satırları okunmadı ya da yanlış okundu. Onu ayrı dosya ya da sayfa olarak yükleyin.`,
    );
  const paidMore = paidBeyond(rows, rules.headerRow, result.entries);
  if (paidMore)
    ask(
      '“{sütunlar}” sütunu her satırda okunan tutardan fazla: işin bedeli başka bir sütunda olabilir.',
      [{ heading: paidMore }],
      'Öyleyse “Tutar” için onu seçin.',
    );
  // These books count money when it comes.
  const countsPaid = rules.livesOfDues || rules.bookType === 'serbest_meslek';
  const came = headings.findIndex((heading) => CAME.test(normalizeImportText(heading)));
  // A tenant may pay last month's rent, too.
  const cameMinor = below.reduce(
    (sum, row) =>
      sum + (row.some(namesTotal) ? 0 : (readNumber(row[came] ?? null).value?.toNumber() ?? 0) * 100),
    0,
  );
  const isSettled =
    Math.round(cameMinor) === result.entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  const ofTenants = tenant < 0 || came < 0 || isSettled ? undefined : came;
  const paidIn = countsPaid ? mapping.collected : ofTenants;
  const besides =
    !paidMore && mapping.collected !== undefined && paidIn !== undefined
      ? paidBesides(rows, rules.headerRow, paidIn, result.entries)
      : [];
  const besidesMinor = formatMoneyMinor(sumMinor(besides.map(({ moreMinor }) => moreMinor)));
  const payers = new Set(result.entries.flatMap(({ kind, rowNo }) => (kind === 'gelir' ? rowNo : [])));
  // Nobody has booked a flat's old debt. Where most have paid more, their column may add up the year.
  const isAllPaid = rules.livesOfDues === true && besides.length * 2 < payers.size;
  const paidHeading = cellText((given.given ?? rows)[rules.headerRow]?.[paidIn ?? -1]);
  if (besides.length && isAllPaid)
    result.assumptions.push(
      `${formatInteger(besides.length)} satırda (ilki ${formatInteger(besides[0]?.rowNo ?? 0)}. satır) istenenden fazla para gelmiş (“${paidHeading}”); fazlası da (${besidesMinor}) gelir sayıldı.`,
    );
  else if (besides.length)
    result.doubts.push(
      `${formatInteger(besides.length)} satırda (ilki ${formatInteger(besides[0]?.rowNo ?? 0)}. satır) istenenden fazla para gelmiş (“${paidHeading}”); fazlası (${besidesMinor}) sayılmadı. Eski bir borcun ya da gelecek ayların parasıysa Kayıtlar sekmesinde gelir olarak ekleyin; borcu defterde duruyorsa tahsil gününü girin.`,
    );
  // What a flat still owes is in the total that it was asked for.
  const isAskedFor = rules.livesOfDues && headings.includes(OWED_DUES);
  const otherTotals = isAskedFor ? [] : rowsWithOtherTotal(rows, rules.headerRow, result.entries, isByKinds);
  const missing = headings.findIndex(
    (heading, column) =>
      otherTotals.length > 0 &&
      cellText(heading) &&
      !Object.values(rules.mapping).includes(column) &&
      !rowsWithOtherTotal(rows, rules.headerRow, result.entries, isByKinds, column).length,
  );
  if (otherTotals.length)
    result.doubts.push(
      `${formatInteger(otherTotals.length)} satırda (ilki ${formatInteger(otherTotals[0] ?? 0)}. satır) “Toplam” sütunu okunan tutarları tutmuyor: ${missing < 0 ? 'bir sütun okunmamış ya da iki kez sayılmış olabilir.' : `“${cellText(headings[missing])}” sayılmadı. Başlığına gelirse “geliri”, giderse “gideri”, KDV’siz satış ya da alışsa “KDV’siz” ekleyip dosyayı yeniden seçin.`}`,
    );
  const texts = new Map(result.entries.map((entry) => [entry, normalizeImportText(entry.description)]));
  const textOf = (entry: ImportedEntry) => texts.get(entry) ?? '';
  const plain = withSigns(result.entries);
  // Money that was moved has neither a tax nor a document; a bank and a cash book number their own rows.
  const areNumbered =
    isAccount ||
    areRowsNumbered(result.entries) ||
    plain.some(({ kind }, at) => kind !== result.entries[at]?.kind);
  const typeOf = ({ rowNo }: ImportedEntry) =>
    cellText(rows[rowNo - 1]?.[rules.mapping.documentType ?? -1] ?? null);
  // Whoever chooses "Emtia satışı" for a whole list says nothing of the loan among its rows: that is money that came.
  const isChosen = ({ kind, rowNo }: ImportedEntry) =>
    kind === rules.defaultKind &&
    !sections.kindAt(rowNo - 1) &&
    !kindNamed(rows[rowNo - 1]?.[rules.mapping.kind ?? -1] ?? null);
  const asMoney = new Map(
    result.entries.map((entry, at) => {
      const { kind } = plain[at] ?? entry;
      const side = isChosen(entry) ? MONEY_OF[kind] : kind;
      return [entry, side === entry.kind ? entry : { ...entry, kind: side }];
    }),
  );
  const moneyOf = (entry: ImportedEntry) => asMoney.get(entry) ?? entry;
  const isReceived = (entry: ImportedEntry) => moneyOf(entry).kind === 'gelir';
  const isPaidOut = (entry: ImportedEntry) => moneyOf(entry).kind === 'gider';
  const lowersOthers = ({ rowNo, amountMinor, description }: ImportedEntry) =>
    amountMinor < 0 && (returned.has(rowNo) || LOWERING.test(normalizeImportText(description)));
  // What only a minus tells to have been paid nobody has called a purchase.
  const isOnlyBought = plain.every(
    (entry, at) =>
      PURCHASE_KINDS.includes(entry.kind) &&
      entry.kind === result.entries[at]?.kind &&
      (entry.amountMinor > 0 || lowersOthers(entry)),
  );
  // Among nothing but purchases a supplier's name tells enough.
  const isToldByChoice = (entry: ImportedEntry) =>
    moneyOf(entry) !== entry && (isOnlyBought || lowersOthers(entry));
  const unproven = result.entries.filter(
    (entry) =>
      (isReceived(entry) || isPaidOut(entry)) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      (!entry.documentNo || areNumbered) &&
      !hasPaper(entry, typeOf(entry)),
  );
  const moved = new Set(movedEntries(unproven.filter((entry) => !isOfDues(entry)).map(moneyOf)));
  const hasNoPaper = new Set(unproven);
  const ofClients = uncounted.flatMap(({ kind, description, counterparty }) =>
    kind === 'gelir' && uncountedEntry(description, { kind, bookType: rules.bookType }) === 'muvekkil'
      ? `${description} ${counterparty ?? ''}`
      : [],
  );
  const isOfRents =
    rules.bookType === 'isletme' && !rules.livesOfDues && areRents(result.entries.map(nameRent));
  const isOfHomesLoan = ({ kind, description, entryDate }: ImportedEntry) =>
    isOfRents && kind === 'gider' && isLoansInterest(description, entryDate, false);
  const taxRows = new Set(
    rules.livesOfDues
      ? []
      : withTaxRows(result.entries.map(nameRent), rules.bookType).rows.map(({ rowNo }) => rowNo),
  );
  const sales = result.entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const isOfHome = homeReader(result.entries);
  const isAtHome = (entry: ImportedEntry) =>
    !isHomeOffice(textOf(entry), rules.bookType) &&
    ((isPaidOut(entry) && isSpentAtHome(textOf(entry))) ||
      (PURCHASE_KINDS.includes(entry.kind) && isOfHome(textOf(entry))));
  const isLawyer =
    rules.bookType === 'serbest_meslek' &&
    (rules.naceCode
      ? /^69\.?1/.test(rules.naceCode)
      : [...headings.map(normalizeImportText), ...texts.values()].some((text) => OF_LAWYER.test(text)));
  const isUnsure = (entry: ImportedEntry) =>
    moved.has(moneyOf(entry)) ||
    isAtHome(entry) ||
    (isLawyer && hasNoPaper.has(entry) && mayBeClients(textOf(entry), moneyOf(entry).kind)) ||
    (!isHomeOffice(textOf(entry), rules.bookType) &&
      // A bank's receipt has a number, too, but no VAT.
      (((hasNoPaper.has(entry) || (isPaidOut(entry) && !entry.vatMinor)) &&
        mayBeUncounted(textOf(entry), moneyOf(entry).kind)) ||
        (isPaidOut(entry) &&
          !entry.vatMinor &&
          (isPaidForCustomer(textOf(entry), [...result.entries, ...(rules.invoices ?? [])]) ||
            isPaidOutOfAdvance(`${entry.description} ${entry.counterparty ?? ''}`, ofClients)))));
  const unsure = result.entries.filter(
    (entry) =>
      !inGross.has(entry) &&
      !isOfHomesLoan(entry) &&
      !taxRows.has(entry.rowNo) &&
      isUnsure(entry) &&
      !rules.written?.has(bookedAs(entry)),
  );
  // The whole price of the work may stand in the list, too, unless the rest of it does.
  const isRestTold = result.entries.some((entry) => REST.test(textOf(entry)));
  result.advances =
    rules.bookType === 'serbest_meslek' || rules.livesOfDues || isRestTold
      ? []
      : unproven.filter(
          (entry) => isReceived(entry) && ADVANCE.test(textOf(entry)) && !unsure.includes(entry),
        );
  const taxed = sales.filter(({ vatMinor }) => vatMinor > 0);
  const isAdvance = (entry: ImportedEntry) => result.advances.includes(entry);
  const earned = sales.filter((entry) => !isAdvance(entry));
  const isOfRent = earned.length > 0 && earned.every((entry) => /\bkira/.test(textOf(entry)));
  // Months of nothing but "Gelir" and "Gider" have said all they know.
  const isDescribed = (['description', 'expenseCategory'] as const).some(
    (field) => rules.mapping[field] !== undefined,
  );
  // Its column tells what it was for, and the others that all of them are income.
  const isBeside = ({ kind }: ImportedEntry) => beside !== null && SPENDING_KINDS.includes(kind);
  const isOwner = ownerReader(rules.ownedTitle ?? '');
  const ownRows = result.entries.filter(({ counterparty }) => isOwner(counterparty));
  const isLandlord =
    rules.bookType === 'isletme' &&
    !rules.livesOfDues &&
    !tellsBusiness(rules.naceCode ?? null) &&
    ![...result.entries, ...(rules.invoices ?? [])].some(({ vatMinor }) => vatMinor) &&
    (!!rules.naceCode ||
      isOfRents ||
      (!sales.length && areRents((rules.booked ?? []).map((entry) => ({ ...entry, vatMinor: 0 })))));
  const isBookedBefore = bookedReader(rules.booked ?? []);
  askWhether(
    isLandlord || (isOfRents && !tellsBusiness(rules.naceCode ?? null)) || rules.livesOfDues || untaxed
      ? []
      : result.entries.filter(
          (entry) =>
            isReceived(entry) &&
            !entry.vatMinor &&
            !entry.withholdingMinor &&
            !maybePayments.has(entry) &&
            mayBeOwnersRent(textOf(entry), rules.naceCode ?? null) &&
            !isBookedBefore(entry),
        ),
    (some) =>
      `${formatInteger(some.length)} kira bu işin geliri sayıldı ${sumAndNames(some)}. Kendi evinizin ya da dükkânınızın kirası ticari kazanç değildir, ayrı beyan edilir (GVK md. 70).`,
  );
  // His own list has what he deducts; his account has all that he pays.
  const isLandlordsAccount =
    isLandlord &&
    !isOfCosts(headings[expenseAmount] ?? null) &&
    (hasBalance(headings) || plain.some(({ kind }, at) => kind !== result.entries[at]?.kind));
  // "Alışveriş" beside a payment is how his bank calls it: who lets homes buys no goods to sell.
  const isBought = ({ kind }: ImportedEntry) => isLandlordsAccount && kind === 'emtia_alis';
  const unclear =
    isDescribed && !isByKinds && !areJobs(headings, rules.mapping)
      ? unclearEntries(
          (isLandlordsAccount
            ? result.entries.filter((entry) => hasNoPaper.has(entry) || isPaidOut(entry) || isBought(entry))
            : unproven
          ).flatMap((entry) =>
            isUnsure(entry) ||
            maybePayments.has(entry) ||
            inGross.has(entry) ||
            isOfHomesLoan(entry) ||
            taxRows.has(entry.rowNo) ||
            isBeside(entry) ||
            isAdvance(entry) ||
            isToldByChoice(entry)
              ? []
              : {
                  ...(plain[result.entries.indexOf(entry)] ?? entry),
                  kind: isBought(entry) ? 'gider' : moneyOf(entry).kind,
                },
          ),
          ({ rowNo }) =>
            cellText(rows[rowNo - 1]?.[rules.mapping.expenseCategory ?? rules.mapping.incomeCategory ?? -1]),
          // A supplier's invoice tells what its other rows are.
          bookedReader([
            ...(rules.booked ?? []),
            ...(isLandlordsAccount ? [] : result.entries.filter((entry) => !hasNoPaper.has(entry))),
          ]),
          rules.livesOfDues ? 'dues' : isLandlordsAccount ? 'landlordsAccount' : isOfRent ? 'rents' : null,
          taxed.length > 0 &&
            taxed.length * MOST_TAXED >=
              taxed.length +
                unproven.filter((entry) => isReceived(entry) && !EARNED_UNTAXED.test(textOf(entry))).length,
          ownRows.length >= result.entries.length * NAMED_THROUGHOUT ? undefined : isOwner,
        )
      : [];
  const refusable = refusableIn(
    [
      // Whatever else a card's statement may pay, its words were reason enough.
      ...unsure.map((entry) => ({
        ...(plain[result.entries.indexOf(entry)] ?? entry),
        kind: moneyOf(entry).kind,
      })),
      ...unclear.flatMap(({ entries }) => entries),
    ],
    [...(rules.invoices ?? []), ...ofOtherLists],
  );
  const refusedNames = (rules.refused ?? []).filter(({ isPayment }) => !isPayment);
  const refusedAgain = refusable.filter(bookedReader(refusedNames)).filter(isTaken);
  for (const entry of refusedAgain) leftOutAt.add(placeOf(entry));
  if (refusedAgain.length) result.assumptions.push(leftOutAgain(refusedAgain));
  const isRefused = (entry: ImportedEntry) => !isTaken(entry);
  result.refused = {
    names: [
      ...refusable.filter(isRefused),
      ...doubles.filter(isRefused).map((entry) => ({ ...entry, isPayment: true })),
    ],
    byItself: refusedAgain.length + paidOnceMore.length,
  };
  result.unclear.push(
    ...unclear.flatMap(({ entries, tell }) => whetherToTake(entries.filter(isTaken), tell)),
  );
  result.unsure = unsure.map((entry) => plain[result.entries.indexOf(entry)] ?? entry);
  const unit = statedUnit(rows.slice(0, rules.headerRow + 1));
  if (unit)
    result.doubts.push(
      `Dosyadaki tutarlar ${unit} TL ile yazılmış, ama TL olarak okundu. Tutarları TL’ye çevirip dosyayı yeniden seçin.`,
    );
  // What went back to a supplier stands rightly among the income, and what a customer brought back among the costs.
  const traded = [...result.entries, ...(rules.invoices ?? [])].filter(
    ({ description }) => !LOWERING.test(normalizeImportText(description)),
  );
  const isOfOtherSide = ({ kind, counterparty }: ImportedEntry) => {
    const own = traded.filter((other) => sameParty(other.counterparty, counterparty));
    const isSale = SALES_KINDS.includes(kind);
    return own.length > 0 && own.every((other) => SALES_KINDS.includes(other.kind) !== isSale);
  };
  const lowering = result.entries.filter(
    (entry, at) =>
      rules.mapping.expenseAmount === undefined &&
      entry.amountMinor > 0 &&
      (plain[at]?.amountMinor ?? 0) > 0 &&
      !returned.has(entry.rowNo) &&
      LOWERING.test(textOf(entry)) &&
      !rules.written?.has(bookedAs(entry)) &&
      !isOfOtherSide(entry),
  );
  if (lowering.length)
    result.doubts.push(
      `${formatInteger(lowering.length)} iade ya da indirim satırı diğerleri gibi toplandı (toplam ${formatMoneyMinor(sumMinor(lowering.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(lowering)}. Düşülecekse tutarının başına eksi koyup dosyayı yeniden seçin.`,
    );
  // Whoever writes down what is sold on credit has counted it before it is paid.
  const onCredit = result.entries.some((entry) => entry.kind !== 'gider' && ON_CREDIT.test(textOf(entry)));
  const collectedLater =
    onCredit && rules.bookType !== 'serbest_meslek'
      ? unproven.filter((entry) => isReceived(entry) && COLLECTED.test(textOf(entry)))
      : [];
  askWhether(
    collectedLater,
    (some) =>
      `Veresiye ya da faturalı satışlar yanında ${formatInteger(some.length)} tahsilat da gelir sayıldı ${sumAndNames(some)}. Satışı ayrıca yazılanların tahsilatı yeniden gelir olmaz.`,
  );
  const countsOnReceipt = countsPaid || isOfRents;
  const unheard = countsOnReceipt
    ? unreadPayments(
        rows,
        rules.headerRow,
        rules.mapping,
        result.entries.filter(({ kind, collected }) => kind === 'gelir' && collected),
      )
    : null;
  if (unheard)
    ask(
      '“{sütunlar}” sütunu boş olan gelirler de tahsil edilmiş sayıldı (toplam {toplam}).',
      [unheard],
      'Sütun paranın geldiğini gösteriyorsa başlığını “Tahsil tarihi” ya da “Tahsil edildi” yapıp dosyayı yeniden seçin.',
      formatMoneyMinor(unheard.amountMinor),
    );
  const owed = countsOnReceipt ? unreadDebts(rows, rules.headerRow, rules.mapping, result.entries) : null;
  if (owed)
    ask(
      'Gelirlerin hepsi tahsil edilmiş sayıldı, ama “{sütunlar}” sütununda para var (toplam {toplam}).',
      [owed],
      'Henüz gelmeyen paraysa listeye her gelirin gelen kısmını gösteren “Tahsil edilen” sütunu ekleyip dosyayı yeniden seçin.',
      formatMoneyMinor(owed.amountMinor),
    );
  const isKindGiven = rules.mapping.kind === undefined && rules.mapping.expenseAmount === undefined;
  const ofOtherSide = isKindGiven
    ? entriesOfOtherSide(
        result.entries.filter(({ rowNo, amountMinor }) => amountMinor > 0 && !sections.kindAt(rowNo - 1)),
        ({ rowNo }) => rows[rowNo - 1]?.[rules.mapping.expenseCategory ?? rules.mapping.incomeCategory ?? -1],
        rules.livesOfDues === true,
      )
    : [];
  if (ofOtherSide.length)
    result.doubts.push(
      `Listede hem gelir hem gider var, ama hepsi aynı taraftan sayıldı. Öteki taraftan görünen ${formatInteger(ofOtherSide.length)} kayıt (toplam ${formatMoneyMinor(sumMinor(ofOtherSide.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(ofOtherSide)}. Listeye “Kayıt Türü” sütunu ekleyip “Gelir” ve “Gider” yazın, sonra dosyayı yeniden seçin.`,
    );
  askWhether(
    otherSigns(result.entries, rules.mapping, headings).filter(({ rowNo }) => !sections.kindAt(rowNo - 1)),
    (some) =>
      `${formatInteger(some.length)} kayıt öbürlerinin ters işaretini taşıyor ve giderden düşüldü ${sumAndNames(some)}. Artılar gelen, eksiler giden paraysa Geri’ye basıp kayıt türü için “Gelir” seçin: eksiler gider sayılır. Kart borcunun ödemesi gibi ne gelir ne gider de olabilir.`,
  );
  const unsigned = unsignedCosts(rows, rules.headerRow, rules.mapping);
  if (unsigned)
    result.doubts.push(
      `${formatInteger(unsigned)} satırda bakiye tutar kadar azalıyor, ama tutarın eksi işareti yok: diğerleri gibi sayıldı. Para çıkışıysa başına eksi koyup dosyayı yeniden seçin.`,
    );
  const titles = rows
    .slice(0, rules.headerRow)
    .flatMap((row) => row.filter((cell) => cellText(cell)))
    .map(kindOfTitle)
    .filter((kind) => kind !== null);
  const title = titles.length ? titles : sidesOfHeadings(headings);
  const isOtherSide = (kind: BookEntryKind) =>
    rules.defaultKind !== null && SALES_KINDS.includes(kind) !== SALES_KINDS.includes(rules.defaultKind);
  if (
    rules.mapping.kind === undefined &&
    rules.mapping.expenseAmount === undefined &&
    title.length === 1 &&
    title.every(isOtherSide) &&
    result.entries.every(({ kind }) => isOtherSide(kind) === false)
  )
    result.doubts.push(
      `Listenin başlığı ${title[0] && SALES_KINDS.includes(title[0]) ? 'gelir' : 'gider'} diyor, seçilen kayıt türü ise öteki taraftan. Kayıt türünü denetleyin.`,
    );
  if (below.some((row) => MONTH_FIRST.test(cellText(row[rules.mapping.date ?? -1] ?? null))))
    result.doubts.push(
      'Tarihler ay/gün/yıl sırasıyla yazılmış; gün ile ay karışabilir. Tarihleri gün.ay.yıl yapıp dosyayı yeniden seçin.',
    );
  const limit = rules.directLimitMinor ?? Number.POSITIVE_INFINITY;
  const purchaseOf = (entry: ImportedEntry | CountedInvoice | BookedName) => ({
    kind: entry.kind,
    description: entry.description,
    counterparty: 'counterparty' in entry ? entry.counterparty : null,
    timesLimit: entry.amountMinor / limit,
    isTaxed: 'vatMinor' in entry && entry.vatMinor > 0,
  });
  const ofStrangers = dearOfStrangers(paysTax ? result.entries : [], purchaseOf, {
    before: (invoices.length ? invoices : (rules.booked ?? [])).map(purchaseOf),
    naceCode: rules.naceCode ?? null,
    sellsGoods: rules.bookType !== 'serbest_meslek',
  });
  const mayLast = new Set([
    ...possibleAssets(
      paysTax ? result.entries : [],
      (entry) => partsOf(entry).map(({ kind }) => kind),
      (entry) => ({
        text: textOf(entry),
        timesLimit: entry.description === entry.counterparty ? 0 : entry.amountMinor / limit,
        month: monthOf(entry.entryDate),
        seller: namesRunningCost(entry) ? null : entry.counterparty,
      }),
      rules.naceCode,
    ),
    ...ofStrangers,
  ]);
  const assets = [...mayLast].filter(
    (entry) =>
      !isAtHome(entry) &&
      !rules.booked?.some(
        ({ kind, amountMinor }) => kind === 'demirbas' && amountMinor === entry.amountMinor,
      ),
  );
  const calledIn = (entry: ImportedEntry) =>
    ofStrangers.includes(entry) ? { description: entry.counterparty ?? entry.description } : entry;
  if (assets.length)
    result.warnings.push(
      `${formatInteger(assets.length)} kayıt demirbaş alımı olabilir (toplam ${formatMoneyMinor(sumMinor(assets.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(assets.map(calledIn))}. Doğrudan gider yazma sınırını aşıyorsa kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle yeniden ekleyin (VUK md. 313).`,
    );
  // A firm that lets with VAT has nothing withheld; elsewhere the tax may have a row of its own.
  const isTaxTold =
    rules.bookType === 'basit_usul' ||
    result.entries.some((entry) => paysWithheldTax(entry, entry.amountMinor / 100));
  const netRents = isTaxTold
    ? []
    : result.entries.filter(
        (entry) =>
          !entry.withholdingMinor &&
          !entry.vatMinor &&
          NET_RENT.test(textOf(entry)) &&
          !namesFifth(entry.description, entry.amountMinor / 100),
      );
  if (netRents.length)
    result.warnings.push(
      `${formatInteger(netRents.length)} kira net yazılmış (toplam ${formatMoneyMinor(sumMinor(netRents.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(netRents)}. Stopaj kesildiyse Kayıtlar sekmesinde tutarı brüt yapıp stopajı ekleyin (GVK md. 94).`,
    );
  const received = plain.filter(({ kind, rowNo }) => SALES_KINDS.includes(kind) && !returned.has(rowNo));
  const receivedMinor = received.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  if (receivedMinor < 0 && received.every(({ amountMinor }) => amountMinor <= 0))
    result.doubts.push(
      `Gelirlerin hepsi eksi (toplam ${formatMoneyMinor(receivedMinor)}). Ödenen paraysa kayıt türü olarak gider seçin; iade değil de gelen paraysa dosyadaki eksi işaretlerini kaldırıp yeniden seçin.`,
    );
  const discounts = discountsIn(rows, rules.headerRow, rules.mapping);
  const areReturnsRead = isByKinds && ofKinds.some(({ isReturned }) => isReturned);
  if (discounts?.isInAmount === null && !areReturnsRead)
    ask(
      '“{sütunlar}” sütunu okunmadı: tutarlardan düşülmüş olup olmadığı listeden anlaşılmıyor.',
      [discounts],
      'Düşülmemişse kalan tutarın sütununu ekleyip dosyayı yeniden seçin.',
    );
  const partlyBack =
    discounts || areReturnsRead
      ? []
      : received.filter(({ rowNo, amountMinor }) => amountMinor > 0 && rows[rowNo - 1]?.some(isPartlyBack));
  if (partlyBack.length)
    result.warnings.push(
      `${formatInteger(partlyBack.length)} siparişin bir kısmı iade edilmiş, ama ne kadarı listede yazmıyor: hepsi satış sayıldı (toplam ${formatMoneyMinor(sumMinor(partlyBack.map(({ amountMinor }) => amountMinor)))}). İade edilen tutarı satıştan iade olarak ayrıca ekleyin.`,
    );
  const isOfBothSides = isByKinds && ofKinds.some(({ kind }) => kind);
  const counted = isByKinds ? ofKinds : [];
  const used = Object.values(rules.mapping);
  // What was taken off a purchase is in its price.
  const charged = received.length ? (payoutIn(rows, rules.headerRow)?.parts ?? []) : [];
  // "Giderler" beside "Yakıt" and "Yevmiye" is what they come to, or they are what it is made of.
  const spentIn = (row: Row) => readNumber(row[rules.mapping.expenseAmount ?? -1] ?? null).value ?? ZERO;
  const isAllRead =
    rules.mapping.expenseAmount !== undefined &&
    below.every((row) =>
      charged
        .reduce((sum, column) => sum.plus(readNumber(row[column] ?? null).value ?? ZERO), ZERO)
        .eq(spentIn(row)),
    );
  const unread = charged.flatMap((column) =>
    isAllRead ||
    used.includes(column) ||
    column === discounts?.column ||
    RETURNED_BASE.test(normalizeImportText(headings[column]))
      ? []
      : cellText(headings[column]),
  );
  const kept =
    isOfBothSides || (charged.length && isAllRead)
      ? []
      : keptBackIn(rows, rules.headerRow, rules.mapping, !received.length);
  const keptBack = [...new Set([...kept, ...unread])].filter(
    (name) => ![...counted, ...told.asked].some(({ heading }) => heading === name),
  );
  if (keptBack.length)
    ask(
      'Vergi ya da kesinti sütunları okunmadı: {sütunlar}.',
      keptBack.map((heading) => ({ heading })),
      'KDV, stopaj ya da tevkifatsa o alan için bu sütunu seçin; giderse ayrıca yazın.',
    );
  // Nothing was added to the price before the charges were taken off.
  if (charged.length && rules.mapping.vatRate !== undefined && rules.mapping.vat === undefined)
    result.doubts.push(
      `Satıştan kesintiler (${charged.map((column) => cellText(headings[column])).join(', ')}) düşülünce ödenen tutar kalıyor: satış KDV dahil görünüyor, KDV ise üstüne eklendi. Öyleyse satışı ve kesintileri KDV’siz yazıp dosyayı yeniden seçin.`,
    );
  const soldByRates =
    rules.bookType === 'basit_usul' || received.some(({ vatMinor }) => vatMinor)
      ? []
      : salesOfRates(rows, rules.headerRow);
  if (received.length && soldByRates.length)
    ask(
      'Satışlar KDV oranlarına göre ayrılmış ({sütunlar}), ama KDV’leri listede yok: kayıtlar KDV’siz alındı.',
      soldByRates.map((heading) => ({ heading })),
      'KDV’yi bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    );
  const ofRatesAlone = salesOfRatesAlone(rows, rules.headerRow);
  if (ofRatesAlone.length && rules.bookType !== 'basit_usul')
    ask(
      'Satışların yalnız KDV oranları yazılı ({sütunlar}): KDV’leri tutarlarının içinde sayıldı.',
      ofRatesAlone.map((heading) => ({ heading })),
      'Tutarlar KDV’sizse KDV’lerini bir “KDV” sütununa yazıp dosyayı yeniden seçin.',
    );
  // A shop's costs of each day stand there without their VAT; beside nothing but purchases the rate may be theirs, too.
  const bought = sides.filter(({ kind }) => kind === 'emtia_alis');
  const isOfTrade = sides.every(
    (one) => bought.includes(one) || SALES_KINDS.some((kind) => kind === one.kind),
  );
  const unrated =
    isRateOfIncome && !beside && isOfTrade && rules.bookType !== 'basit_usul'
      ? rated.flatMap((row) =>
          bought.map(({ column }) => decimalToMinor(readNumber(row[column] ?? null).value ?? ZERO)),
        )
      : [];
  if (unrated.some(Boolean))
    ask(
      '“{sütunlar}” yalnız satışların oranı sayıldı; alışlar KDV’siz alındı (toplam {toplam}).',
      named([vatRate]),
      'Alışların da oranıysa sütunu alış sütununun ardına taşıyıp dosyayı yeniden seçin.',
      formatMoneyMinor(sumMinor(unrated)),
    );
  const unreadVat = unreadVats(rows, rules.headerRow, rules.mapping, result.entries);
  if (unreadVat.length)
    ask(
      'KDV görünen sütunlar okunmadı (toplam {toplam}): {sütunlar}.',
      unreadVat,
      `Kayıtların KDV’siyse “KDV tutarı” ya da “Giderin KDV tutarı” için bu sütunu seçin.`,
      formatMoneyMinor(sumMinor(unreadVat.map(({ amountMinor }) => amountMinor))),
    );
  result.doubts.push(...vatDoubts(rows, rules.mapping, result.entries));
  const charges = chargesWithVat(rows, rules.headerRow, rules.mapping);
  if (charges)
    ask(
      `“{sütunlar}” sütunu tutarın değil, ondan düşülen “${charges}” sütununun KDV’si görünüyor.`,
      named([rules.mapping.vat ?? -1]),
      `Öyleyse KDV için bu sütunu seçmeyin; “${charges}” tutarını KDV’siyle ayrıca gider yazın.`,
    );
  const sentBack = headings.flatMap((heading, at) =>
    RETURNED_BASE.test(normalizeImportText(heading)) &&
    below.some((row) => readNumber(row[at] ?? null).value?.gt(0))
      ? [at]
      : [],
  );
  if (sentBack.length)
    ask(
      'İade sütunları okunmadı: {sütunlar}.',
      named(sentBack),
      'Tutarlar iadeler düşülmeden yazılmışsa iadeleri düşüp dosyayı yeniden seçin.',
    );
  if (passedOn)
    ask(
      'Her satırda giderler gelire eşit (toplam {toplam}): satış başkası adına yapıldıysa yalnız komisyon gelirdir.',
      named([amount, expenseAmount]),
      'Öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
      formatMoneyMinor(passedOn),
    );
  const instalments = instalmentsIn(rows, rules.headerRow, result.entries);
  if (instalments.length)
    result.doubts.push(
      `${formatInteger(instalments.length)} kayıt taksitli alımların parçası (toplam ${formatMoneyMinor(sumMinor(instalments.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(instalments)}. Satırlarda bütün alımın tutarı yineleniyorsa ya da alımın faturası ayrıca yazıldıysa birden çok kez sayılır: öyleyse fazlasını ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    );
  askWhether(
    openOrders(rows, rules.headerRow, result.entries),
    (some) =>
      `${formatInteger(some.length)} sipariş daha teslim edilmemiş görünüyor, ama satış sayıldı ${sumAndNames(some)}. Faturası kesilmemiş olabilir.`,
  );
  const vouchers = voucherSales(rows, rules.headerRow, result.entries);
  if (vouchers.length)
    result.doubts.push(
      `${formatInteger(vouchers.length)} satışta hediye çeki ya da kartı geçiyor (toplam ${formatMoneyMinor(sumMinor(vouchers.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(vouchers)}. Hem satıldığında hem kullanıldığında yazılan çek iki kez sayılır: öyleyse birini ekledikten sonra Kayıtlar sekmesinde iptal edin.`,
    );
  const alike = rowsOfWholeDocuments(rows, result.entries);
  if (alike)
    result.doubts.push(
      `${formatInteger(alike)} belgenin her satırında aynı tutar var: belgenin toplamı satırlarında yineleniyorsa birden çok kez sayılır. Satırın kendi tutarının sütununu seçin ya da her belgeden bir satır bırakın.`,
    );
  const asWritten = given.given?.length === rows.length ? given.given : rows;
  result.doubts.push(...mistypedTotals(asWritten, rules.headerRow));
  // A program's total may have cancelled documents or not.
  const live = rows.map((row) => (cancellationOf(row, rules.mapping) ? [] : row));
  const [all, withoutCancelled] = [rows, live].map((given) =>
    totalDoubts(given, rules.headerRow, totalledColumns(result.entries, rules.mapping)),
  );
  if (all?.length && withoutCancelled?.length)
    result.doubts.push(...all.map((doubt) => `${doubt} Dosyadan satır sildiyseniz fark ondan olabilir.`));
  const allowedAndNot = disallowedReader(rows, rules.headerRow, rules.mapping, isByKinds ? ofKinds : []);
  const withGuestTax = guestTaxReader(rows, rules.headerRow);
  const wholes = Map.groupBy(result.entries, ({ rowNo, kind }) => `${rowNo} ${kind}`);
  const ofIncome = ofKinds.filter(({ kind }) => SALES_KINDS.some((one) => one === kind));
  const earnsRents =
    ofIncome.length > 0 && ofIncome.every(({ heading }) => /\bkira/.test(normalizeImportText(heading)));
  const entries = withOwedParts(result, rows, rules, nameRent, earnsRents).flatMap((entry) =>
    partsOf(entry, wholes.get(`${entry.rowNo} ${entry.kind}`)?.[0])
      .flatMap(allowedAndNot)
      .flatMap(withGuestTax),
  );
  const ofOthersSold = entries.filter(isSoldForOthers);
  if (ofOthersSold.length && !ofOthers && !passedOn)
    result.doubts.push(
      `${formatInteger(ofOthersSold.length)} kayıt başkası adına yapılan satış olabilir (toplam ${formatMoneyMinor(sumMinor(ofOthersSold.map(({ amountMinor }) => amountMinor)))}): ${namesOfSome(ofOthersSold)}. Öyleyse yalnız komisyonu gelirdir: satış yerine komisyonu yazıp, satanın aktardığı parayı silip dosyayı yeniden seçin.`,
    );
  const withRents = entries.map(nameRent);
  const ofTax = rules.livesOfDues ? { entries: withRents, rows: [] } : withTaxRows(withRents, rules.bookType);
  for (const { rowNo, description, amountMinor } of ofTax.rows)
    result.skipped.push({
      rowNo,
      reason: `${description} (${formatMoneyMinor(amountMinor)}): gelirden kesilen vergi (stopaj) olarak okundu; gider değildir, yıllık vergiden düşülür.`,
    });
  const ofLoans = ofTax.entries.filter(isOfHomesLoan);
  if (ofLoans.length)
    result.assumptions.push(
      `Kiraya verilen konutun kredi faizi kiradan indirilmez (GVK md. 74): ${namesOfSome(ofLoans)} (toplam ${formatMoneyMinor(sumMinor(ofLoans.map(({ amountMinor }) => amountMinor)))}) kanunen kabul edilmeyen gider sayıldı.`,
    );
  const allowed = ofTax.entries.map((entry) =>
    ofLoans.includes(entry) ? { ...entry, kind: 'kkeg' as const, expenseCategory: null } : entry,
  );
  const signed = withPlaces(withSigns(allowed));
  const isBookedAs = bookedReader(rules.booked ?? []);
  const namesBeside = ofIncome.flatMap(({ heading }) => (isTenantsOwn(heading) ? heading : []));
  askWhether(
    signed.filter(
      (entry) =>
        isLandlord &&
        SALES_KINDS.includes(entry.kind) &&
        namesBeside.some((name) => entry.description === name || entry.description.endsWith(` · ${name}`)) &&
        !isBookedAs(entry),
    ),
    (some) =>
      `Kiracıların aidat, yakıt, elektrik ya da su için ödediği ${formatInteger(some.length)} tutar kira geliri sayıldı ${sumAndNames(some)}. Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70); aktardığınızı gider de yazmayın.`,
  );
  const taken = signed.filter(isTaken);
  result.ofRows.push(...chargedTwice(taken, rules.charges ?? [], invoices));
  const left = [
    ...[...uncounted, ...result.cancelled].map(({ description, amountMinor }) => ({
      name: description,
      amountMinor,
    })),
    ...unreadable,
  ];
  // What came of a price counts for nothing where the price does.
  const { collected: _, ...ofPrices } = rules.mapping;
  const read = isOnPayment ? rules.mapping : ofPrices;
  // Whoever chose another amount knows of the one that its heading names.
  const suggested = detectBookImportLayout(rows)?.mapping.amount;
  const written = asWritten[rules.headerRow] ?? [];
  const ownShares = [amount, ...ofKinds.map(({ column }) => column)].filter(
    (column) => cellText(headings[column]) === OWN_RENT && cellText(written[column]) !== OWN_RENT,
  );
  const ofOwners = [
    ...(amount === suggested ? [] : othersSharesIn(below, headings, amount)),
    ...ownShares.flatMap((column) => othersSharesIn(asWritten.slice(rules.headerRow + 1), written, column)),
  ];
  const isAsked = (heading: string) =>
    (besides.length > 0 && heading === paidHeading) ||
    heading === cellText(headings[suggested ?? -1]) ||
    ofOwners.some((column) => cellText(written[column]) === heading) ||
    result.questions.some(({ headings }) => headings.includes(heading)) ||
    [...result.doubts, ...askedOfRows].some((doubt) => doubt.includes(heading));
  const lost = unaccountedColumns({
    given: given.given ?? rows,
    rows,
    headerRow: rules.headerRow,
    entries: signed,
    leftRows: new Set(result.skipped.flatMap(({ rowNo, reason }) => (reason === NO_AMOUNT ? [] : rowNo))),
  }).filter(({ heading }) => !isAsked(heading));
  // Goods that came back lower each month's sales, and no kind of a whole list does.
  const areReturned =
    rules.defaultKind !== null &&
    SALES_KINDS.includes(rules.defaultKind) &&
    lost.every(({ heading }) => /\biade/.test(normalizeImportText(heading)));
  if (lost.length)
    result.questions.push({
      ...columnQuestion(
        'Ne gelir ne gider sayılan tutar sütunları var (toplam {toplam}): {sütunlar}.',
        lost,
        areReturned
          ? 'Tutarlardan düşülmemiş satıştan iadeyse KDV’siyle Kayıtlar sekmesinde emtia alışı olarak ekleyin.'
          : 'Sayılmaları gerekiyorsa dosyayı bir kez daha seçip “Tutar” için bu sütunu, kayıt türü için türünü seçin.',
        formatMoneyMinor(sumMinor(lost.map(({ amountMinor }) => amountMinor))),
      ),
      isOfMonth: areReturned || lost.some(({ heading }) => mayBeEmployersPart(rows, heading)),
    });
  const more = new Map(isAllPaid ? besides.map(({ rowNo, moreMinor }) => [rowNo, moreMinor]) : []);
  const asPaid = signed.map((entry) => {
    const moreMinor = (entry.kind === 'gelir' && more.get(entry.rowNo)) || 0;
    if (moreMinor) more.delete(entry.rowNo);
    return { ...entry, amountMinor: entry.amountMinor + moreMinor };
  });
  const isPaidColumn = (heading: string) => besides.length > 0 && isAllPaid && heading === paidHeading;
  const readingWith = (entries: readonly ImportedEntry[]): ListReading => {
    const reading = readingOf({
      given: given.given ?? rows,
      rows,
      headerRow: rules.headerRow,
      mapping: countsOnReceipt ? rules.mapping : read,
      kinds: counted,
      defaultKind: rules.defaultKind,
      entries,
      countsOnReceipt,
      suggested,
    });
    return {
      ...reading,
      uncounted: reading.uncounted.filter(({ heading }) => !isPaidColumn(heading)),
      contained: [...reading.contained, ...(isPaidColumn(paidHeading) ? [paidHeading] : [])],
    };
  };
  const notTaken = asPaid.filter((entry) => !isTaken(entry));
  const reading = readingWith(taken);
  const within = isLandlord ? reading.contained.filter(isTenantsOwn) : [];
  if (within.length)
    ask(
      'Kira sayılan tutarın içinde “{sütunlar}” de var.',
      within.map((heading) => ({ heading })),
      'Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70): öyleyse “Tutar” için yalnız kiranın sütununu seçin.',
    );
  return {
    ...result,
    skipped: [
      ...result.skipped,
      ...notTaken.map(({ rowNo, description, amountMinor }) => ({
        rowNo,
        reason: `${description} (${formatMoneyMinor(amountMinor)}): siz almadınız.`,
      })),
    ],
    unsure: result.unsure.filter(isTaken),
    payments: result.payments.filter(isTaken),
    advances: result.advances.filter(isTaken),
    columns: countedColumns(rows, rules.headerRow, rules.mapping, ofKinds, rules.defaultKind),
    entries: asPaid.filter(isTaken).map(nameWhose),
    // As the book has them.
    cancelled: result.cancelled.flatMap((entry) => partsOf(entry)).map(nameWhose),
    countedAs: countedAs(asPaid.filter(isTaken), left, rows, rules.headerRow, read, ofKinds, notTaken),
    reading,
    leftOut:
      notTaken.length || payments.size
        ? {
            entries: notTaken.map(nameWhose),
            reading: readingWith([...signed, ...withSigns([...payments])]),
          }
        : null,
  };
}

/** The rows below a heading like "USD Hareketleri", up to the next one. */
function rowsInForeign(rows: readonly Row[], headerRow: number): ReadonlyMap<number, string> {
  const found = new Map<number, string>();
  let currency: string | null = null;
  for (const [at, row] of rows.entries()) {
    if (at <= headerRow) continue;
    const section = currencyOfSection(row);
    currency = section ?? currency;
    if (currency && currency !== DEFAULT_CURRENCY && !section) found.set(at + 1, currency);
  }
  return found;
}

/** What a row without an entry is called, and its money. */
function amountsOf(row: Row, headings: Row, mapping: BookImportMapping): Part[] {
  const name = (['description', 'counterparty', 'documentNo', 'date'] as const)
    .map((field) => lookedUp(row, mapping, field))
    .map((cell) => formatDateTR(readDate(cell) ?? cellText(cell)))
    .find(Boolean);
  return (['amount', 'expenseAmount'] as const).flatMap((field) => {
    const { value } = readAmount(lookedUp(row, mapping, field));
    return value?.isZero() === false
      ? [
          {
            name: name ?? cellText(lookedUp(headings, mapping, field)),
            amountMinor: minorOf(value),
            currency: currencyOf(row, headings, mapping, field),
          },
        ]
      : [];
  });
}

/** Goods come in and go out like money. */
const countsGoods = (headings: Row, { amount = -1 }: BookImportMapping): boolean =>
  /^(?:giris|giren)$/.test(normalizeImportText(headings[amount])) &&
  headings.some((heading) => GOODS.test(normalizeImportText(heading)));

const ON_CREDIT =
  /\b(?:veresiye|vadeli|acik hesap|fatura\w*)\b.*\bsatis|\bsatis\w* (?:veresiye|vadeli|fatura)/;
const ADVANCE = /\b(?:avans(?:i|lar|lari)?|kapora(?:si)?|on odeme(?:si)?|pesinat(?:i)?)\b/;
const REST = /\b(?:kalan|bakiye|son odeme|\d taksit)\b/;
const COLLECTED = /\btahsil(?:at\w*|i|edil\w*)?\b/;
const PAID_INVOICES = 'Faturaların tahsilatı ve ödemesi ayrıca gelir ya da gider değildir.';
/** A description that ends so names what lowers the rows beside it. */
const LOWERING = /\b(?:iade(?:si|ler)?|iskonto(?:su)?|indirim(?:i)?)$/;
/** "03/25/2025": the month stands first, also where another day could be either. */
const MONTH_FIRST = /^(?:0?\d|1[0-2])[/.-](?:1[3-9]|2\d|3[01])[/.-]\d{4}$/;

/** A company's name alone may be that of a customer. */
const CLIENT = /^(?:mukellef|defter sahibi)(?: (?:adi|unvani?|adi soyadi))?$/;
const MOST_NAMED = 5;
export function namesOfSome(entries: readonly Pick<ImportedEntry, 'description'>[]): string {
  const names = [...new Set(entries.map(({ description }) => `“${description}”`))];
  return [...names.slice(0, MOST_NAMED), ...(names.length > MOST_NAMED ? ['…'] : [])].join(', ');
}
const sumOfAll = (entries: readonly ImportedEntry[]): string =>
  formatMoneyMinor(sumMinor(entries.map(({ amountMinor }) => amountMinor)));
const sumAndNames = (entries: readonly ImportedEntry[]): string =>
  `(toplam ${sumOfAll(entries)}): ${namesOfSome(entries)}`;

const OF_SIDE = /^(?:(satis|musteri|alici)|alis|alim|indirilecek|satici|tedarikci)\b/;

/** "Alış tutarı", "İndirilecek KDV" and "Tedarikçi" tell what a list is of, as its title does. */
const sidesOfHeadings = (headings: Row): BookEntryKind[] => [
  ...new Set(
    headings.flatMap((heading) => {
      const told = OF_SIDE.exec(normalizeImportText(heading));
      return told ? [told[1] ? ('gelir' as const) : ('gider' as const)] : [];
    }),
  ),
];

const RETURNED_BASE = /^(?:\w+ )?iade(?:si|ler|leri)? (?:matrah|kdv)/;

/** What is told by nobody but its party had no words while his column wasn't known. */
function withoutParty(entry: ImportedEntry): ImportedEntry[] {
  const { kind, counterparty, description } = entry;
  if (!counterparty || !description.startsWith(counterparty)) return [];
  const rest = description.slice(counterparty.length).replace(/^ · /, '');
  return [{ ...entry, description: rest || BOOK_ENTRY_KIND_DEFS[kind].label }];
}

/** Spares the other cells of a long list from being written anew. */
const MAYBE_DIRECTION = /sat|al|ver|gel|gid|tah|[öo]d|ted/i;
const DIRECTION =
  /^(?=.*\b(?:(satis|verilen|giden|tahsilat|gelir)|gider|alis|alim|alinan|gelen|odeme|tediye)\b)(?:(?:satis|verilen|giden|tahsilat|gelir|gider|alis|alim|alinan|gelen|odeme|tediye|satin|mal|hizmet|toptan|perakende|e|arsiv|iade|fatura\w*)(?: |$))+$/;

/** A column that has both "Satış Faturası" and "Alış Faturası" tells the kind, whatever its heading says. */
function withDirection(rows: readonly Row[], mapping: BookImportMapping): BookImportMapping {
  if (mapping.kind !== undefined) return mapping;
  const sides = [new Set<number>(), new Set<number>()] as const;
  for (const row of rows)
    for (const [column, cell] of row.entries()) {
      if (typeof cell !== 'string' || !MAYBE_DIRECTION.test(cell) || column === mapping.description) continue;
      const told = DIRECTION.exec(normalizeImportText(cell));
      if (told) sides[told[1] ? 0 : 1].add(column);
    }
  const kind = [...sides[0]].find((column) => sides[1].has(column));
  return kind === undefined ? mapping : { ...mapping, kind };
}

const SAYS_HOW =
  /\b(?:sekil|sekli|blok|yontem\w*|odeme|banka|hesap|durum\w*|plaka|il|ilce|sehir|birim|kullanici|sube|sofor\w*|surucu|kasiyer|vardiya)\b/;

/** Beside a name other texts may be an address or an office. */
const SAYS_WHAT =
  /^(?:(?:yapilan|verilen) )?(?:islem|hizmet|is|konu|detay|not|kalem|neden|sebep|gider|gelir|masraf|harcama|mal(?:in)?|malzeme|cins)(?:i|lar|ler)?(?: (?:adi|kalemi|cinsi|detayi))?$|^ne(?:ye| icin\w*| alindi)?$/;

/** Without a column of descriptions a list's only other texts say what the money was for, or those whose heading does. */
function withText(rows: readonly Row[], headings: Row, mapping: BookImportMapping): BookImportMapping {
  const { description, counterparty, vat, expenseCategory } = mapping;
  if ([description, expenseCategory].some((column) => column !== undefined)) return mapping;
  const isNamed = [counterparty, vat].some((column) => column !== undefined);
  const used = new Set(Object.values(mapping));
  const texts = headings.flatMap((heading, column) => {
    const cells = rows.flatMap((row) => cellText(row[column]) || []);
    const isText = cells.length > 0 && cells.every((cell) => !readNumber(cell).value && !readDate(cell));
    const text = normalizeImportText(heading);
    return text &&
      isText &&
      !used.has(column) &&
      (isNamed ? SAYS_WHAT : /^/).test(text) &&
      !SAYS_HOW.test(text) &&
      !OF_MONTH.test(text)
      ? [column]
      : [];
  });
  const what = texts.filter((column) => SAYS_WHAT.test(normalizeImportText(headings[column])));
  const [only, another] = texts.length > 1 ? what : texts;
  return only === undefined || another !== undefined ? mapping : { ...mapping, description: only };
}

/** "Gider adı" beside an amount of its own says nothing of the row's income. */
const isOfCosts = (heading: Cell): boolean =>
  /^(?:gider|masraf|harcama)\b/.test(normalizeImportText(heading));

/** Fees that count as received though the list, which has a place for it, marks none. */
function unmarkedFees(
  entries: readonly ImportedEntry[],
  rows: readonly Row[],
  { mapping }: ImportRules,
): ImportedEntry[] {
  const columns = [mapping.collected, mapping.collectedOn].filter((column) => column !== undefined);
  if (!columns.length) return [];
  return entries.filter(
    ({ rowNo, kind, collected }) =>
      kind === 'gelir' &&
      collected &&
      columns.every((column) => !cellText(rows[rowNo - 1]?.[column] ?? null)),
  );
}

/** The fees of a self-employed person, a landlord's rents or an association's dues, by what was received of them. */
function withOwedParts(
  { entries, warnings, skipped }: ImportedRows,
  rows: readonly Row[],
  { bookType, livesOfDues, mapping: { collected } }: ImportRules,
  nameRent: (entry: ImportedEntry) => ImportedEntry,
  earnsRents: boolean,
): ImportedEntry[] {
  if (!livesOfDues && collected === undefined) return entries;
  const isOnPayment = (entry: ImportedEntry) =>
    entry.kind === 'gelir' &&
    (livesOfDues ||
      bookType === 'serbest_meslek' ||
      (!entry.vatMinor && (earnsRents || /\bkira/.test(normalizeImportText(nameRent(entry).description)))));
  const parts = entries.map((entry) =>
    isOnPayment(entry) ? paidAndOwed(entry, rows[entry.rowNo - 1]?.[collected ?? -1]) : [entry],
  );
  if (livesOfDues) {
    const isOwed = ({ kind, collected: isPaid }: ImportedEntry) => kind === 'gelir' && !isPaid;
    const owed = parts.flat().filter(isOwed);
    for (const { rowNo, description, amountMinor } of owed)
      skipped.push({
        rowNo,
        reason: `${description} (${formatMoneyMinor(amountMinor)}): tahsil edilmedi; ödendiğinde gelir yazılır.`,
      });
    return parts.flat().filter((entry) => !isOwed(entry));
  }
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

/** "1. Çeyrek", "2. hafta", "Ocak ayı giderleri": it says no more than a time. */
const OF_TIME = new RegExp(
  `^(?:(?:\\d{1,4}|(?:gelir|gider|satis|alis|masraf|harcama)l[ae]ri|ceyrek\\w*|donem\\w*|hafta\\w*|ay|ayi|yil|yili|gun|sonu|${FOLDED_MONTH_NAMES.join('|')}) ?)+$`,
);
/** Its figures have to prove that it adds up others. */
const SUMMED_UP = /^(?:\w+ )?(?:haftalik|aylik|hafta sonu(?:cu)?|ay sonu(?:cu)?|ozet\w*|sonuc\w*)$/;

const MONTH_WORDS = `ay|ayi|ayin|aylik|toplam|${FOLDED_MONTH_NAMES.join('|')}`;
/** "Ocak toplam ciro", "Ocak ayı hasılatı", "Toplam satış": what a month brought, be it told by its days, too. */
const OF_WHOLE_MONTH = new RegExp(
  `^(?=.*\\b(?:${MONTH_WORDS})\\b)(?=.*\\b(?:ciro|hasilat|satis|kazanc|gelir|gider|masraf))(?:(?:${MONTH_WORDS}|20\\d\\d|genel|net|brut|sonu|kdv|dahil|haric|(?:ciro|hasilat|satis|kazanc|gelir|gider|masraf)(?:su|muz|lar|ler|lari|leri|i)?|toplami) ?)+$`,
);
/** Days may be missing, or the month's sum may be rounded. */
const MOST_APART = 0.2;

/** Sums of months that aren't quite what their own days come to. */
function monthsBesideDays(entries: readonly ImportedEntry[]): ImportedEntry[] {
  const sideOf = ({ kind, entryDate }: ImportedEntry) =>
    `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
  return [...Map.groupBy(entries, sideOf).values()].flatMap((own) => {
    const isWhole = ({ description }: ImportedEntry) => OF_WHOLE_MONTH.test(normalizeImportText(description));
    const [whole, another] = own.filter(isWhole);
    const days = new Set(own.flatMap((entry) => (entry === whole ? [] : entry.entryDate)));
    const sum = own.reduce((all, entry) => (entry === whole ? all : all + entry.amountMinor), 0);
    return whole &&
      !another &&
      days.size >= FEWEST_ADDED &&
      Math.abs(sum - whole.amountMinor) <= whole.amountMinor * MOST_APART
      ? [whole]
      : [];
  });
}

/** Round amounts easily make one another. */
const ROUND_MINOR = 100_00;
const FEWEST_ADDED = 3;

/**
 * Dated rows that add up what stands above them, by number: "Ocak ayı toplamı" may as well be an entry, but for its sum.
 * That of a cash book has the balance that was carried forward in it, too.
 */
function subtotalsIn(
  rows: readonly Row[],
  entries: readonly ImportedEntry[],
  uncounted: readonly ImportedEntry[],
): { totals: ReadonlyMap<number, string>; unnamed: readonly number[] } {
  const totals = new Map<number, string>();
  const unnamed: number[] = [];
  const sides = [SALES_KINDS, SPENDING_KINDS].map((kinds) => ({
    kinds,
    rows: 0,
    hasOwn: false,
    hasMonth: false,
    sums: [0, 0, 0, 0],
  }));
  const counted = new Set(entries);
  const isNoChance = ({ side, entry }: { side: (typeof sides)[number]; entry: ImportedEntry }) =>
    side.rows >= FEWEST_ADDED && entry.amountMinor % ROUND_MINOR !== 0 && !entry.documentNo;
  const inOrder = [...entries, ...uncounted].sort((a, b) => a.rowNo - b.rowNo);
  for (const [rowNo, ofRow] of Map.groupBy(inOrder, (entry) => entry.rowNo)) {
    const own = ofRow.flatMap((entry) =>
      sides.flatMap((side) => (side.kinds.includes(entry.kind) ? { side, entry } : [])),
    );
    const addsUp = own.every(
      ({ side, entry }) =>
        (side.rows > 1 || own.length > 1 || side.hasOwn) &&
        counted.has(entry) &&
        side.sums.includes(entry.amountMinor),
    );
    const described = ofRow[0]?.description ?? '';
    // Who was paid for a month is no total, nor is a "Garson aylık" that is as much as the rent above it.
    const mayBeTotal = !ofRow.some(({ counterparty }) => counterparty && counterparty !== described);
    const mayBeSummedUp = mayBeTotal && (totals.size > 0 || own.every(({ side }) => side.rows > 1));
    // Months' own amounts easily make each other.
    const isOfDays = mayBeTotal && own.every(({ side }) => !side.hasMonth && side.rows > 1);
    const isWhole = OF_WHOLE_MONTH.test(normalizeImportText(described));
    const isOfTime =
      mayBeTotal && own.every(({ side }) => side.hasOwn) && OF_TIME.test(normalizeImportText(described));
    const name = isOfTime
      ? described
      : [described, ...(rows[rowNo - 1] ?? [])].find(
          (cell) =>
            namesTotal(cell) ||
            (mayBeSummedUp && SUMMED_UP.test(normalizeImportText(cell))) ||
            // What the row above says, too, is said of each.
            (isOfDays &&
              OF_WHOLE_MONTH.test(normalizeImportText(cell)) &&
              !rows[rowNo - 2]?.some((above) => cellText(above) === cellText(cell))),
        );
    if (addsUp && own.length && name) {
      totals.set(rowNo, cellText(name));
      for (const side of sides) {
        const [ofAll = 0, , ofAllPrinted = 0] = side.sums;
        Object.assign(side, { rows: 0, hasOwn: false, hasMonth: false, sums: [ofAll, 0, ofAllPrinted, 0] });
      }
    } else {
      const isOfBoth = own.length > 1 && own.every(({ side }) => side.rows > 1);
      if (addsUp && (isOfBoth || own.some(isNoChance))) unnamed.push(rowNo);
      for (const { side, entry } of own) {
        const read = counted.has(entry) ? entry.amountMinor : 0;
        // Of all rows and of those since the last total, as read and as printed.
        side.sums = side.sums.map((sum, way) => sum + (way < 2 ? read : entry.amountMinor));
        side.rows += 1;
        // Of two equal days' "Günlük satış toplamı" the second adds up nothing.
        side.hasOwn ||= !name && !OF_TIME.test(normalizeImportText(described));
        side.hasMonth ||= isWhole;
      }
    }
  }
  return { totals, unnamed };
}

/** What is left of a rent once its tax was withheld; "Net Yapı dükkân kirası" is paid to a firm. */
const NET_RENT = new RegExp(
  `^(?!.*\\bbrut).*(?:\\bkira(?:si|lari|lar)?\\b.* net(?= (?:tutar|ode|\\d|${FOLDED_MONTH_NAMES.join('|')})|$)|\\bnet (?:(?:odenen|aylik|dukkan|ofis|buro|isyeri|magaza|depo) )*kira(?:si|lari|lar)?\\b)`,
);

const lookedUp = (row: Row, mapping: BookImportMapping, field: BookImportColumn): Cell =>
  row[mapping[field] ?? -1] ?? null;

const AMOUNT_FIELDS = ['amount', 'expenseAmount', 'vat', 'expenseVat', 'vatWithheld', 'withholding'] as const;

function currencyOf(
  row: Row,
  headings: Row,
  mapping: BookImportMapping,
  field: (typeof AMOUNT_FIELDS)[number],
): string {
  const cell = lookedUp(row, mapping, field);
  const ofColumn = currencyOfHeading(cellText(lookedUp(headings, mapping, field)));
  const ofRow = statedCurrency(lookedUp(row, mapping, 'currency'));
  const { value } = readAmount(cell);
  const ofText = value && currencyToldOf(row, value);
  return foreignCurrencyIn(cell) ?? ofColumn ?? ofRow ?? ofText ?? DEFAULT_CURRENCY;
}

/** The book is kept in lira: of a document in another currency only columns that name the lira are read. */
function assertInLira(row: Row, headings: Row, mapping: BookImportMapping): void {
  for (const field of AMOUNT_FIELDS) {
    const { value } = readAmount(lookedUp(row, mapping, field));
    const currency = currencyOf(row, headings, mapping, field);
    if (currency !== DEFAULT_CURRENCY && value?.isZero() === false)
      throw new Unreadable(
        `${BOOK_IMPORT_COLUMN_LABELS[field]} ${currency} ile yazılmış; TL tutarının sütununu seçin ya da kaydı elle girin.`,
      );
  }
}

const OWED: Collection = { collected: false, collectedOn: null };

function assumptionsOf({ mapping, bookType }: ImportRules, isPaidOn: boolean): string[] {
  const { expenseVat, vat = expenseVat, vatRate, collected = mapping.collectedOn } = mapping;
  const freelance = bookType === 'serbest_meslek';
  return [
    vat === undefined && vatRate === undefined && 'KDV sütunu yok; kayıtlar KDV’siz alınır.',
    vat === undefined && vatRate !== undefined && 'KDV tutarı, tutar ile KDV oranından hesaplanır.',
    vat !== undefined && vatRate === undefined && 'KDV oranı, KDV ile tutardan hesaplanır.',
    freelance &&
      collected === undefined &&
      !isPaidOn &&
      'Tahsil sütunu yok; gelirler tahsil edilmiş sayılır.',
    freelance && 'Serbest meslekte emtia olmaz: satışlar gelir, alışlar gider olarak alınır.',
  ].filter((assumption) => assumption !== false);
}

/** Where receipts and expenses have a column each, a row has a kind of entry for each that is filled. */
interface SideRules extends ImportRules, MeaningRules {
  isCostDescribed: boolean;
  ownColumns: OwnColumns;
  /** Whether tax was withheld from what was received, or from what was paid; unknown where no figures tell. */
  isIncomeTaxed: boolean | undefined;
  /** Whether a row's VAT is that of what was received, or of what was paid; unknown where nothing tells. */
  isVatOfIncome: boolean | undefined;
  isRateOfIncome: boolean;
  /** Whether amounts hold the VAT of which only the rate stands beside them. */
  isVatWithin: (kind: BookEntryKind) => boolean;
  /** A column of costs that no other column describes. */
  beside: CostBeside | null;
  readCollection: ReturnType<typeof collectionReader>;
  partyOf: ReturnType<typeof partyBeside>;
  readDay: ReturnType<typeof dayReader>;
  /** Of a row whose own day isn't repeated. */
  dayAbove: string | null;
  /** Whether it has yet to be paid where no day stands. */
  isOwed: boolean;
}

/** The tax office's template asks whether VAT is withheld, not how much. */
const YES_OR_NO = /^(evet|hayir)$/;
const readAmount = (cell: Cell): NumberCell =>
  readNumber(YES_OR_NO.test(normalizeImportText(cell)) ? null : cell);

/** How to read each of a row's entries; mostly it is one. */
function sidesOf(row: Row, rules: SideRules): SideRules[] {
  const { expenseAmount, expenseVat, ...common } = rules.mapping;
  if (expenseAmount === undefined) return [rules];
  const { description, ...undescribed } = common;
  const income = { ...(rules.isCostDescribed ? undescribed : common), ...rules.ownColumns.gelir };
  const isFilled = (column = -1) => {
    const { value, error } = readAmount(row[column] ?? null);
    return Boolean(error) || value?.isZero() === false;
  };
  const { date, cancelled } = common;
  const expense: BookImportMapping = rules.beside
    ? {
        ...(date !== undefined && { date }),
        ...(cancelled !== undefined && { cancelled }),
        amount: expenseAmount,
      }
    : { ...common, ...rules.ownColumns.gider, amount: expenseAmount };
  if (expenseVat !== undefined) expense.vat = expenseVat;
  if (rules.isVatOfIncome !== undefined && expenseVat === undefined) {
    const other = rules.isVatOfIncome ? expense : income;
    delete other.vat;
    delete other.vatWithheld;
  }
  if (rules.isRateOfIncome) delete expense.vatRate;
  if (rules.isIncomeTaxed !== undefined) delete (rules.isIncomeTaxed ? expense : income).withholding;
  const sides = [
    { mapping: income, kinds: SALES_KINDS, plain: 'gelir' as const },
    { mapping: expense, kinds: SPENDING_KINDS, plain: rules.beside?.kind ?? ('gider' as const) },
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

const isWithholdingInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' && /^tevkifat(li)?( satis| iade)?( faturasi)?$/.test(normalizeImportText(cell));

/**
 * Whose goods came back by the returns that a list of issued invoices has: those of who only buys are a customer's, and lower the
 * sales (KDVK md. 35).
 */
function returnsTold(
  entries: readonly ImportedEntry[],
  ofCustomer: ReadonlyMap<ImportedEntry, () => ImportedEntry>,
  { invoices = [], written }: ImportRules,
): { entries: ImportedEntry[]; doubts: string[] } {
  if (!ofCustomer.size) return { entries: [...entries], doubts: [] };
  const traded = [...entries, ...invoices].filter(({ amountMinor }) => amountMinor > 0);
  const open: ImportedEntry[] = [];
  const told = entries.map((entry) => {
    const asSale = ofCustomer.get(entry);
    if (!asSale) return entry;
    const own = traded.filter(({ counterparty }) => sameParty(counterparty, entry.counterparty));
    const sales = own.filter(({ kind }) => SALES_KINDS.includes(kind));
    if (sales.length && sales.length === own.length) return asSale();
    if ((sales.length || !own.length) && !written?.has(contentOf(entry))) open.push(entry);
    return entry;
  });
  const sum = formatMoneyMinor(-sumMinor(open.map(({ amountMinor }) => amountMinor)));
  const names = open.map((entry) => ({
    description: entry.counterparty ?? entry.documentNo ?? entry.description,
  }));
  const doubt = `${formatInteger(open.length)} iade faturası satıcıya geri gönderilen mal sayılıp alıştan düşüldü (toplam ${sum}): ${namesOfSome(names)}. Müşteri iade ettiyse türünü “Satıştan iade” yapıp dosyayı yeniden seçin.`;
  return { entries: told, doubts: open.length ? [doubt] : [] };
}

function entryOf(row: Row, rules: SideRules, { kind, isReturned }: RowMeaning): Omit<ImportedEntry, 'rowNo'> {
  const cell = (field: BookImportColumn): Cell => {
    const column = rules.mapping[field];
    return column === undefined ? null : row[column];
  };
  const number = (field: BookImportColumn, read: (cell: Cell) => NumberCell): Decimal | null => {
    const { value, error } = read(cell(field));
    if (error) throw new Unreadable(`${BOOK_IMPORT_COLUMN_LABELS[field]}: ${error}`);
    return value;
  };
  // Dues are of the day on which they were paid, whichever month they are for.
  const paidOn = rules.livesOfDues && kind === 'gelir' ? rules.readCollection(row).collectedOn : null;
  const entryDate = paidOn ? inPeriod(paidOn, rules) : dateOf(cell('date'), rules);
  const amount = number('amount', readAmount);
  if (!amount) throw new Unreadable(NO_AMOUNT);
  if (!kind) throw new Unreadable(NO_KIND);
  const typedVat = number('vat', readAmount);
  const vatRate = number('vatRate', readRate) ?? impliedRate(typedVat, amount);
  const counterparty = cellText(cell('counterparty')) || rules.partyOf(row, kind) || null;
  // Lists print returns with a minus or without.
  const isTurned = isReturned && amount.gt(ZERO);
  const minor = (value: Decimal) => minorOf(isTurned ? ZERO.minus(value) : value);
  const isVatWithin = typedVat === null && rules.isVatWithin(kind);
  const base = isVatWithin ? toMoney(amount.div(ONE.plus(vatRate))) : amount;
  const vatMinor = minor(typedVat ?? (isVatWithin ? amount.minus(base) : amount.times(vatRate)));
  return {
    entryDate,
    documentNo: cellText(cell('documentNo')) || null,
    documentType: synonymLookup(DOCUMENT_SYNONYMS, cell('documentType')) ?? 'diger',
    kind,
    expenseCategory:
      kind === 'gider'
        ? costCategoryOf({
            description: cellText(cell('expenseCategory')) || cellText(cell('description')),
            counterparty,
            vatMinor,
          })
        : null,
    counterparty,
    description:
      cellText(cell('description')) ||
      counterparty ||
      // "Gider Türü" may be all that tells what was paid for.
      (SPENDING_KINDS.includes(kind) && (cellText(cell('expenseCategory')) || rules.beside?.heading)) ||
      BOOK_ENTRY_KIND_DEFS[kind].label,
    amountMinor: minor(base),
    vatRate: vatRate.toFixed(6),
    vatMinor,
    vatWithheldMinor: minor(number('vatWithheld', readAmount) ?? ZERO),
    withholdingMinor: minor(number('withholding', readAmount) ?? ZERO),
    ...collectionOf(row, kind, entryDate, rules),
  };
}

function entryIfReadable(...row: Parameters<typeof entryOf>): ReturnType<typeof entryOf> | null {
  try {
    return entryOf(...row);
  } catch (error) {
    if (error instanceof Unreadable) return null;
    throw error;
  }
}

/** Only a fee counts when it is paid. */
function collectionOf(row: Row, kind: BookEntryKind, entryDate: string, rules: SideRules): Collection {
  if (kind !== 'gelir') return { collected: true, collectedOn: null };
  const { collected, collectedOn } = rules.readCollection(row);
  if (collectedOn !== null && collectedOn > rules.today) return { collected: false, collectedOn: null };
  // So does a landlord's rent of December that comes in January (GVK md. 72).
  const countsWhenPaid = rules.bookType === 'serbest_meslek' || (!rules.naceCode && !rules.livesOfDues);
  const [paid, own] = [collectedOn ?? '', entryDate].map((day) =>
    rules.bookType === 'serbest_meslek' ? day : day.slice(0, 4),
  );
  const isLater = countsWhenPaid && (paid ?? '') > (own ?? '');
  return { collected, collectedOn: isLater ? collectedOn : null };
}

function dateOf(cell: Cell, rules: SideRules): string {
  const date = cellText(cell) ? rules.readDay(cell) : rules.dayAbove;
  if (!date)
    throw new Unreadable(
      rules.isOwed && !cellText(cell) ? 'Ödeme günü boş: henüz ödenmemiş.' : 'Tarih okunamadı.',
    );
  return inPeriod(date, rules);
}

function inPeriod(date: string, { startDate, endDate }: SideRules): string {
  if (date < startDate || date > endDate) throw new Unreadable(OUTSIDE);
  return date;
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
    const amountsOf = (key: 'amount' | 'vat') =>
      new Map(own.map((entry) => [entry.rowNo - 1, entry[`${key}Minor`]] as const));
    return field === 'amount'
      ? [{ label: 'tutar', column, amounts: amountsOf('amount'), taxes: amountsOf('vat') }]
      : [{ label: 'KDV', column, amounts: amountsOf('vat') }];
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

/** Whether each VAT is a rate's share of what was received in its row, or of what was spent, and none of the other. */
function isVatOfIncomeIn(
  rows: readonly Row[],
  { amount = -1, expenseAmount = -1, vat = -1 }: BookImportMapping,
): boolean | undefined {
  const taxed = rows.flatMap((row) => {
    const [tax, received, spent] = [vat, amount, expenseAmount].map(
      (column) => readAmount(row[column] ?? null).value ?? ZERO,
    );
    return tax?.gt(0) && received && spent && !row.some(namesTotal) ? [{ tax, received, spent }] : [];
  });
  const [isOfReceived, isOfSpent] = [
    taxed.every(({ tax, received }) => isVatInLira(tax, received)),
    taxed.every(({ tax, spent }) => isVatInLira(tax, spent)),
  ];
  return isOfReceived === isOfSpent ? undefined : isOfReceived;
}

/** Whether VAT is that of a rate only once it is taken out of its amount. */
const isVatWithin = ({ amountMinor, vatMinor }: ImportedEntry): boolean =>
  !isVatOf(vatMinor, amountMinor) && isVatOf(vatMinor, amountMinor - vatMinor);

/** Whether most entries have their VAT in them. */
function hasAmountsWithVat(entries: readonly ImportedEntry[]): boolean {
  const taxed = entries.filter(({ vatMinor }) => vatMinor);
  return taxed.filter(isVatWithin).length * 2 > taxed.length;
}

/** What tells of amounts whether their VAT is in them. */
const TELLS_VAT = /%|\b(?:matrah|haric|dahil|net|kdv ?siz|kdv ?li|oran)/;

/** Sales and purchases with a VAT of their own each: the sales, where neither rates nor totals tell whether it is in them. */
function openVat(
  rows: readonly Row[],
  { headerRow, mapping }: ImportRules,
  entries: readonly ImportedEntry[],
): ImportedEntry[] | null {
  const { vat, expenseVat } = mapping;
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isTold =
    headings.some((text) => TELLS_VAT.test(text)) ||
    rows[headerRow]?.some((heading) => typeof heading === 'string' && heading.endsWith(WITHOUT_VAT));
  if (vat === undefined || expenseVat === undefined || isTold) return null;
  const sales = entries.filter(({ kind, vatMinor }) => vatMinor > 0 && SALES_KINDS.includes(kind));
  const isTotal = (column: number) =>
    sales.every(({ rowNo, amountMinor, vatMinor }) =>
      readNumber(rows[rowNo - 1]?.[column] ?? null)
        .value?.times(100)
        .eq(amountMinor + vatMinor),
    );
  return sales.length &&
    !sales.some(({ amountMinor, vatMinor }) => isVatOf(vatMinor, amountMinor)) &&
    !headings.some((_, column) => isTotal(column))
    ? sales
    : null;
}

const hasOddVat = ({ amountMinor, vatRate, vatMinor }: ImportedEntry) =>
  D(vatRate).times(amountMinor).minus(vatMinor).abs().gt(TOLERATED_MINOR);
