// What a row of a book list is: income or expense, goods sent back, a payment, or nothing that counts.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import {
  CREDIT_NOTE,
  isBeforeInvoice,
  isPaymentPaper,
  PAYMENT_PAPER,
  RETURN_TYPE,
} from '../../../../sheets/paper-names.ts';
import { STATE_HEADING } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { isAnswerOpen, isDisputed, isVoid, saysCancelled } from '../../../../sheets/void-rows.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { formatMoney } from '../../../../text/display.ts';
import {
  BOOK_ENTRY_KINDS,
  type BookEntryKind,
  type ExpenseCategory,
  kindInBook,
  SALES_KINDS,
  SPENDING_KINDS,
} from '../../entries.ts';
import { lowersNoProfit } from '../../fines.ts';
import { FILLER } from '../../ordinary-words.ts';
import { FIRM, UNCOUNTED_REASONS, uncountedBy, uncountedEntry } from '../../uncounted.ts';
import {
  CATEGORY_SYNONYMS,
  costNamed,
  isReturn,
  kindNamed,
  kindOfCategory,
  synonymLookup,
} from '../headings/cells.ts';
import type { BookImportColumn, BookImportMapping } from '../headings/columns.ts';

export interface MeaningRules {
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | null;
  bookType: BookType;
  /** Where receipts and expenses have a column each, those of the column that is read. */
  kinds?: readonly BookEntryKind[];
  /** Whether the columns are named by what was sold and what it cost: goods that came back lower them. */
  isByKinds?: boolean;
  /** Whether the list tells invoices by their direction: payments among them are those of invoices. */
  hasInvoices: boolean;
  /** Columns in which an order or a payment is the one behind the row's paper. */
  asides: ReadonlySet<number>;
  /** What the rows beside a return are, where all of them are the same. */
  traded: BookEntryKind | null;
}

export interface RowMeaning {
  /** None where nothing tells. */
  kind: BookEntryKind | null;
  /** It lowers what others of its kind add. */
  isReturned: boolean;
  /** Its paper says that goods went back to a supplier, but some call what a customer brought back so, too. */
  mayBeCustomers: boolean;
  /** Why it counts for nothing. */
  left: string | null;
}

const lookedUp = (row: Row, mapping: BookImportMapping, field: BookImportColumn): Cell =>
  row[mapping[field] ?? -1] ?? null;

/** Why a row's document no longer counts. */
export function cancellationOf(row: Row, { cancelled = -1 }: BookImportMapping): string | null {
  const asked = row[cancelled] ?? null;
  const told = row.find((cell) => typeof cell === 'string' && isVoid(cell));
  if (told === undefined && !saysCancelled(asked) && !readDate(asked)) return null;
  return `Belge iptal edilmiş ("${cellText(told ?? asked)}").`;
}

/** Payments and messages have states, too, and those say nothing of the document. */
const OTHER_STATE = /odeme|tahsil|posta|mail|sms|kargo|teslim/;

/** "Tamir edilemedi", "Gelmedi", "Ertelendi": work that nobody did. */
const NOT_DONE = /\w(?:me|ma)(?:di|mis)(?:ler|tir)?$|\b(?:olumsuz|ertelen(?:di|mis))$/;
/** Where no heading says that a state stands there. */
const SURELY_NOT_DONE = /(?:\bgelme|\bgelinme|\bkatilma|(?:il|in)ama|edileme)(?:di|mis)(?:ler|tir)?$/;
/** It is yet to be done; where appointments are listed, other words say so, too. */
const TO_BE_DONE =
  /^(?:on )?(?:planla\w+|rezerv\w*|randevu\w*|yapilacak|gelecek|gidilecek)(?: (?:alindi|verildi|edildi|olusturuldu))?$/;
const OF_APPOINTMENTS = /\b(?:randevu|rezervasyon|seans|ziyaret|misafir)/;
const IS_OPEN = /^(?:\w+ )?(?:bekl\w+|beklemede)$|^(?:acik|devam (?:ediyor|eden)|hazirlaniyor|suruyor)$/;
/** It was done all the same: money, papers or goods haven't moved yet. */
const NOT_MOVED =
  /\b(?:ode|tahsil|para|yat|kapa|kesil|fatura|makbuz|alin(?:a)?ma|gonder|ilet|imza|teslim al|sorun|degis|islen|muhasebe)/;
const MOST_WORDS = 4;
/** Of them "Gelmedi" is said of their money. */
const OWED_MONTHLY = /\b(?:kira|aidat|taksit)/;
export const areOwedMonthly = (headings: Row): boolean =>
  headings.some((heading) => OWED_MONTHLY.test(normalizeImportText(heading)));

/** What a row's own state leaves open of whether its document or its work counts; none where nothing does. */
export function disputeReader(
  headings: Row,
  { cancelled = -1, documentType, documentNo, counterparty }: BookImportMapping,
): (row: Row) => string | null {
  const texts = Array.from(headings, normalizeImportText);
  const states = texts.flatMap((heading, column) =>
    // "Storno" and "Mükerrer" may stand as the paper's type.
    column === documentType || (STATE_HEADING.test(heading) && !OTHER_STATE.test(heading)) ? [column] : [],
  );
  const areOwed = areOwedMonthly(headings);
  const areAppointments = texts.some((heading) => OF_APPOINTMENTS.test(heading));
  const isNotDone = (cell: Cell, column: number): boolean => {
    if (typeof cell !== 'string') return false;
    const isOfAppointment = OF_APPOINTMENTS.test(texts[column] ?? '');
    if ((states.includes(column) || isOfAppointment) && !areOwed) {
      const state = normalizeImportText(cell);
      if (TO_BE_DONE.test(state) || (areAppointments && IS_OPEN.test(state))) return true;
    }
    if (!/m[ae]d[iıİI]|m[ae]m[iı]ş|MAMIŞ|MEMİŞ|M[AE]D|olumsuz|ertelen/i.test(cell)) return false;
    const text = normalizeImportText(cell);
    return (
      !areOwed &&
      ![documentNo, counterparty].includes(column) &&
      !OTHER_STATE.test(texts[column] ?? '') &&
      !NOT_MOVED.test(text) &&
      text.split(' ').length <= MOST_WORDS &&
      (states.includes(column) ? NOT_DONE : SURELY_NOT_DONE).test(text)
    );
  };
  return (row) => {
    const open =
      states.find((column) => isDisputed(row[column])) ??
      (isAnswerOpen(row[cancelled]) ? cancelled : undefined) ??
      row.findIndex(isNotDone);
    return open < 0 ? null : cellText(row[open]);
  };
}

/** The state of an order that came back or never reached its buyer, or of work that he no longer wanted. */
const SENT_BACK =
  /^iade (?:edildi|edilmis|alindi|tamamlandi)$|^(?:teslim|tedarik) edileme(?:di|mis)$|^(?:(?:musteri|alici|hasta|danisan) )?vazgec(?:ti|mis|ildi|ilmis)$/;

/** Whether a row says that its sale came to nothing: its price is no part of any sum. */
export const isUndone = (row: Row): boolean =>
  row.some((cell) => typeof cell === 'string' && (isVoid(cell) || SENT_BACK.test(normalizeImportText(cell))));

const TRADE = /\b(?:satis|alis|alim)\b|\bfatura\w* (?:alinan|verilen)\b|\b(?:alinan|verilen) .*fatura/;

/** Whether the column that tells what a row is speaks of sales or purchases, or says itself that it tells invoices apart. */
export function hasInvoicesIn(
  headings: Row,
  rows: readonly Row[],
  { kind, documentType = -1 }: BookImportMapping,
): boolean {
  if (/^fatura t[iu][pr]/.test(normalizeImportText(headings[documentType]))) return true;
  const column = kind ?? documentType;
  return rows.some((row) => TRADE.test(normalizeImportText(row[column])));
}

/** Sales or purchases, where the column that tells what a row is names only one of them. */
export function tradedIn(
  rows: readonly Row[],
  { kind = -1 }: BookImportMapping,
  defaultKind: BookEntryKind | null,
): BookEntryKind | null {
  const named = new Set(rows.flatMap((row) => kindNamed(row[kind] ?? null) ?? []));
  return named.size > 1 ? null : ([...named][0] ?? defaultKind);
}

/** They tell who wrote the invoice, which may still be a return. */
const DIRECTION = /^(?:gelen|giden|alinan|verilen|kesilen)\b ?/;

const isTyped = (pattern: RegExp) => (cell: Cell) =>
  typeof cell === 'string' && pattern.test(normalizeImportText(cell));

/** An invoice of the type "İade" or "TEVKIFATIADE", which doesn't tell whose goods came back. */
const isReturnInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  !isReturn(cell) &&
  RETURN_TYPE.test(normalizeImportText(cell).replace(DIRECTION, ''));

/** As the tax authority calls an invoice's type. */
const OF_AUTHORITY = /^\w*IADE$/;

/**
 * Whether a return lowers the list's own sales or purchases: it has a minus among them, or "İade" stands beside "Satış" as what a
 * row is, and not as the type of its invoice.
 */
function isOfListed(cell: Cell, row: Row, { mapping }: MeaningRules): boolean {
  const isMinus = readNumber(lookedUp(row, mapping, 'amount')).value?.isNegative() === true;
  const isKind = cell === lookedUp(row, mapping, 'kind') && !OF_AUTHORITY.test(cellText(cell));
  const text = normalizeImportText(cell);
  return !DIRECTION.test(text) && (isMinus || (isKind && !/fatura|arsiv/.test(text)));
}

/**
 * Whoever sends goods back writes the invoice: among those issued it lowers the purchases, among the others the sales. "Gelen
 * iade" says itself who wrote it.
 */
function returnedKind(type: Cell, listed: BookEntryKind, isOwn: boolean): BookEntryKind {
  const text = normalizeImportText(type);
  if (/\bmusteri/.test(text)) return 'emtia_satis';
  if (isOwn || CREDIT_NOTE.test(text)) return SALES_KINDS.includes(listed) ? 'emtia_satis' : 'emtia_alis';
  const [written] = DIRECTION.exec(text) ?? [];
  const isIssued = written ? !/^(?:gelen|alinan)/.test(written) : SALES_KINDS.includes(listed);
  return isIssued ? 'emtia_alis' : 'emtia_satis';
}

/** All that a row says of itself but for whom and what it was with. */
function typesIn(
  row: Row,
  { description, counterparty, documentNo }: BookImportMapping,
  asides: ReadonlySet<number> = new Set(),
): Cell[] {
  const others = [description, counterparty, documentNo];
  return row.filter((_, column) => !others.includes(column) && !asides.has(column));
}

/** `hasBoth` where a row has receipts and expenses: its description may be that of the other one. */
export function meaningOf(row: Row, rules: MeaningRules, hasBoth: boolean): RowMeaning {
  const { mapping, bookType } = rules;
  const types = typesIn(row, mapping);
  // What went out or came in may still be a return.
  const own = lookedUp(row, mapping, 'kind');
  const tellsKind = kindNamed(own) !== null && !isTyped(DIRECTION)(own) && !isReturnInvoice(own);
  const returnTypes = tellsKind ? [] : types;
  // Beside an amount of its own "Satış iadesi" tells as much as a type; among receipts and costs it is money.
  const described = rules.kinds || tellsKind ? [] : [lookedUp(row, mapping, 'description')];
  // "İade" alone may be money that came back.
  const papers = described.filter((cell) => !isTyped(/^(?:mal |urun )?iade\w*$/)(cell));
  const sentBack = [...returnTypes, ...papers].find(isReturnInvoice);
  const kindCell =
    [...returnTypes, ...described].find((cell) => isTyped(RETURN_TYPE)(cell) && isReturn(cell)) ??
    lookedUp(row, mapping, 'kind');
  const listed = kindOf(kindCell, row, rules);
  const kind =
    listed && sentBack && !rules.isByKinds
      ? returnedKind(sentBack, listed, isOfListed(sentBack, row, rules))
      : listed;
  return {
    kind: kind && kindInBook(kind, bookType),
    isReturned: Boolean(sentBack) || isReturn(kindCell),
    mayBeCustomers: listed !== null && SALES_KINDS.includes(listed) && kind === 'emtia_alis',
    left: leftReason(row, types, rules, hasBoth, listed),
  };
}

const WITHOUT_INVOICE: readonly (ExpenseCategory | null)[] = [
  'amortisman',
  'finansman',
  'kira',
  'personel',
  'sgk',
  'sigorta',
  'vergi_harc',
];
/** Wages and depreciation are booked with a "mahsup fişi", too; "Elektrik ödemesi" pays an invoice of the list. */
export const isWithoutInvoice = (description: Cell): boolean =>
  !/\b(?:fatura|fat\b|ft\b)/.test(normalizeImportText(description)) &&
  WITHOUT_INVOICE.includes(costNamed(description));

/** Why a return isn't counted of which nothing tells whose goods came back. */
export const OPEN_RETURN =
  'iade faturasını kimin kestiği listeden anlaşılmıyor; satıştan ya da alıştan iade olarak elle ekleyin';

/** Why an order that came back isn't counted. */
export const UNDONE_SALE = 'iade edilen, teslim edilemeyen ya da müşterinin vazgeçtiği satış gelir değildir';

/** Why a row is neither income nor expense. */
function leftReason(
  row: Row,
  types: readonly Cell[],
  rules: MeaningRules,
  hasBoth: boolean,
  kind: BookEntryKind | null,
): string | null {
  const { mapping, kinds, hasInvoices, bookType } = rules;
  const reasonOf = () => {
    if (typesIn(row, mapping, rules.asides).some(isBeforeInvoice))
      return 'proforma, teklif, sipariş ve irsaliye gelir ya da gider değildir; faturası yazılır';
    if (types.some(isTyped(SENT_BACK)) && readNumber(lookedUp(row, mapping, 'amount')).value?.gt(0))
      return UNDONE_SALE;
    const told = [lookedUp(row, mapping, 'kind'), lookedUp(row, mapping, 'documentType')];
    const isOpen = (cell: Cell) => isReturnInvoice(cell) && !isOfListed(cell, row, rules);
    if (isTyped(/^(?:satis|alis|alim)$/)(told[0] ?? null) && types.some(isOpen)) return OPEN_RETURN;
    const { value: vat } = readNumber(lookedUp(row, mapping, 'vat'));
    // What has VAT was bought or sold.
    const isBooked =
      told.some(isTyped(/^(?:mahsup|kredi karti) fisi$/)) &&
      (vat?.gt(0) || isWithoutInvoice(lookedUp(row, mapping, 'description')));
    if (hasInvoices && !isBooked && told.some(isPaymentPaper))
      return 'faturaların tahsilatı ve ödemesi ayrıca gelir ya da gider değildir';
    const isExpense = kinds?.includes('gider');
    const named = [
      lookedUp(row, mapping, 'kind'),
      ...(isExpense === false ? [] : [lookedUp(row, mapping, 'expenseCategory')]),
      ...(isExpense === true ? [] : [lookedUp(row, mapping, 'incomeCategory')]),
    ];
    const counterparty = lookedUp(row, mapping, 'counterparty');
    // By itself the column of the names says what came, too: "Masraf avansı", "Depozito", but not "Emanet Oto Ltd. Şti.".
    const text = cellText(lookedUp(row, mapping, 'description'));
    const description = text || FIRM.test(normalizeImportText(counterparty)) ? text : counterparty;
    const asKind = (one: BookEntryKind | null) =>
      uncountedEntry(description, { kind: one, bookType, counterparty });
    // On an account in one column a tax goes out with a minus, whatever most of its rows are.
    const isPaidOut = kind === 'gelir' && readNumber(lookedUp(row, mapping, 'amount')).value?.lt(0);
    const moved =
      vat?.isZero() === false
        ? null
        : (asKind(kind) ?? (isPaidOut && asKind('gider') === 'vergi' ? 'vergi' : null));
    // A page carries forward the sums of both sides.
    const described = hasBoth && moved !== 'devir' ? null : moved;
    const what = named.map(uncountedBy).find(Boolean) ?? described;
    const isKept = what === 'vergi' && named.some((cell) => kindNamed(cell) === 'kkeg');
    return what && !isKept ? UNCOUNTED_REASONS[what] : null;
  };
  const reason = reasonOf();
  if (!reason) return null;
  const { value: amount } = readNumber(lookedUp(row, mapping, 'amount'));
  const name = (['description', 'documentNo', 'counterparty'] as const)
    .map((field) => cellText(lookedUp(row, mapping, field)))
    .find(Boolean);
  return `${name ?? 'Satır'}${amount ? ` (${formatMoney(amount)})` : ''}: ${reason}.`;
}

/** It is a car that nobody lets, and its tax lowers no profit (MTVK md. 14). */
const TAX_OF_TAXI = /^(?=.*\btaksi(?:nin)?\b).*\b(?:mtv|motorlu tasit(?:lar)? vergisi)\b/;

/** A list that merely parts income from expenses tells goods and what can't be deducted by their categories. */
function kindOf(cell: Cell, row: Row, rules: MeaningRules): BookEntryKind | null {
  const { mapping, defaultKind, bookType, kinds = BOOK_ENTRY_KINDS, hasInvoices } = rules;
  const payment = hasInvoices ? null : PAYMENT_PAPER.exec(normalizeImportText(cell));
  // A cash book has receipts and payments in their place.
  const ofPayment = payment && (payment[1] ? 'gelir' : 'gider');
  const named = ofPayment ?? kindOfType(cell, bookType);
  // Among invoices "Stok sayım fişi" is none of them.
  if (!named && hasInvoices && cellText(cell) && !/fatura|arsiv|makbuz/.test(normalizeImportText(cell)))
    return isReturnInvoice(cell) && isOfListed(cell, row, rules) ? rules.traded : null;
  const beside = isReturnInvoice(cell) ? (rules.traded ?? defaultKind) : defaultKind;
  const kind = named && kinds.includes(named) ? named : beside;
  const [category, side] =
    kind === 'gider'
      ? [lookedUp(row, mapping, 'expenseCategory'), SPENDING_KINDS]
      : [lookedUp(row, mapping, 'incomeCategory'), SALES_KINDS];
  const special = kind === 'gider' || kind === 'gelir' ? kindOfCategory(category) : null;
  if (special && side.includes(special)) return special;
  if (kind !== 'gider' && kind !== 'emtia_alis') return kind;
  const described = lookedUp(row, mapping, 'description');
  const expense = lookedUp(row, mapping, 'expenseCategory');
  if ([expense, described].some(lowersNoProfit) || kindNamed(described) === 'kkeg') return 'kkeg';
  if (TAX_OF_TAXI.test(normalizeImportText(described))) return 'kkeg';
  if (kind === 'gider' && isTyped(ASSET_BOUGHT)(described)) return 'demirbas';
  if (kind === 'gider')
    return kinds.includes('emtia_alis') && isTyped(GOODS_BOUGHT)(described) ? 'emtia_alis' : kind;
  if (isTyped(FIXED_ASSET)(described)) return 'demirbas';
  return [expense, described].some(isRunningCost) ? 'gider' : kind;
}

/** Among the invoices that a shop received are those of its own premises; its goods may be cars, lamps or telephones. */
const FIXED_ASSET = /^(?:demirbas|sabit kiymet|duran varlik|iktisadi kiymet)(?: (?:alim|alis|satin al)\w*)?$/;
const RUNNING_COST =
  /^(?:kira(?:si)?|elektri[kg]i?|dogalgaz[i]?|internet|muhasebe|(?:mali )?musavir(?:lik)?|(?:su|telefon)(?= fatura))(?: (?:fatura|gider|ucret|hizmet|tuketim|abonelik|aidat|odeme)\w*)*$/;
const PREMISES = /^(?:dukkan|isyeri|magaza|market|depo|ofis|buro)(?:nin|nun|in|un)?$/;

function isRunningCost(cell: Cell): boolean {
  const words = normalizeImportText(cell).split(' ');
  return RUNNING_COST.test(words.filter((word) => !PREMISES.test(word) && !FILLER.test(word)).join(' '));
}

/** Only a year's share of it is an expense, whatever column of a cash book it stands in. */
const ASSET_BOUGHT =
  /^(?:(?:binek|ticari|hafif|yeni|sifir|\d|el|ikinci|adet) )*(?:demirbas|sabit kiymet|duran varlik|iktisadi kiymet|tasit|arac|araba|otomobil|taksi|kamyon|kamyonet|panelvan|pikap|minibus|midibus|otobus|traktor|motosiklet) (?:alim|alis|satin al)\w*(?: (?:fatura|bedel|tutar)\w*)?$/;

/** They are left at the end of the year, unlike what else was spent. */
const GOODS_BOUGHT =
  /^(?:(?:ticari )?(?:mal|emtia) (?:al(?:im|is)|satin al)\w*(?: (?:fatura|bedel|tutar)\w*)?|ticari (?:mal|emtia)(?:lar)?|emtia)(?: %\d+)?$/;

/** A fee's receipt is written by whom it is paid to. */
function kindOfType(cell: Cell, bookType: BookType): BookEntryKind | null {
  const isFee = /^(e )?(smm|serbest meslek makbuzu)$/.test(normalizeImportText(cell));
  if (isFee) return bookType === 'serbest_meslek' ? 'gelir' : 'gider';
  const category = synonymLookup(CATEGORY_SYNONYMS, cell);
  // "Maaş ödemesi"; rent may as well be received.
  const isCost = category !== null && category !== 'kira' && category !== 'diger';
  return kindNamed(cell) ?? (isCost ? 'gider' : null);
}
