import { type Decimal, HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { isTicked, normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rowState } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { FILLER } from '../../ordinary-words.ts';
import { kindNamed, numberIn, readRate, type SynonymTable, synonymLookup } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import {
  datedHeadingsOf,
  detectBookImportLayout,
  EARNED,
  GROSS,
  holdsVat,
  isTillList,
  layoutOf,
  matchColumn,
  SPENT,
} from '../headings/layout.ts';
import { isIncome, sumIn, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { PAID_BY, PAYS_FOR_IT } from '../kinds/words.ts';

export interface Collection {
  collected: boolean;
  /** Where that isn't the document's day. */
  collectedOn: string | null;
}

const wordsOf = (words: string) => words.split(', ');
const WAYS = wordsOf(
  'pesin, nakit, elden, banka, bankadan, hesaba, iban, havale, eft, fast, qr, pos, kart, kk, k k, kredi k, cc, visa, mastercard, tek cekim, mail order, swift, wise, payoneer, paypal, stripe, iyzico, papara',
);
const COLLECTED_SYNONYMS: SynonymTable<'evet' | 'hayir'> = [
  [
    'hayir',
    wordsOf(
      'hayir, h, yok, false, edilmedi, edilmemis, alinma, edilecek, odenecek, odemedi, bekl, borclu, veresiye, vadeli, acik hesap, yazildi',
    ),
  ],
  ['evet', [...wordsOf('evet, e, x, var, true, edildi, odendi, odedi, alindi, alinmis'), ...WAYS]],
];

/** Whether a fee was received, or how much of it; none when the cell doesn't tell. */
function readCollected(cell: Cell): boolean | null {
  if (isTicked(cell)) return true;
  const { value } = readNumber(cell);
  if (value) return !value.isZero();
  if (isPartlyCollected(cell)) return false;
  const state = rowState(cell);
  if (state === 'done' || state === 'waiting') return state === 'done';
  const answer = synonymLookup(COLLECTED_SYNONYMS, cell);
  return answer && answer === 'evet';
}

/** "Gecikmiş", "Kapandı", "Kısmen ödendi", "İptal" */
const tellsState = (cell: Cell): boolean =>
  !readNumber(cell).value && (readCollected(cell) !== null || rowState(cell) === 'void');

/** "Senet", "Fatura kesildi": words that don't say whether a fee was received. */
export const isUntold = (cell: Cell): boolean =>
  cellText(cell).replace(/^-$/, '') !== '' &&
  !isPartlyCollected(cell) &&
  readDate(cell) === null &&
  readCollected(cell) === null;

/** Money that comes later, if it does: a cheque is cashed on its day. */
const PROMISED = /^(?:cek|senet|taksit|cari\b|\d+ gun\b)/;
const isPromised = (cell: Cell = null): boolean => PROMISED.test(normalizeImportText(cell));

/** A paper that was written, or when money will come. */
const NO_WAY =
  /\b(?:fatura|makbuz|kesil|sozlesme|teklif|borc|defter|sonra|hafta|ay(?:a|da|in|lik)?\b|gun|vade|verecek|getirecek|ucretsiz|hediye|ikram)|\w(?:me|ma)(?:di|mis|z)\b/;

/**
 * The words of a column that nobody knows, where all others tell how a fee was paid: "Ziraat" does so, too, beside "Nakit" or
 * "Senet".
 */
export function untoldWays(cells: readonly Cell[]): ReadonlySet<string> {
  const isWay = (cell: Cell) => synonymLookup([['way', WAYS]], cell) !== null;
  const received = cells.filter((cell) => readDate(cell) || readCollected(cell));
  const areWays = received.every(isWay) && (received.length > 0 || cells.some(isPromised));
  const mayBeWay = (cell: Cell) => {
    const text = normalizeImportText(cell);
    return /[a-z]/.test(text) && rowState(cell) === 'unknown' && !isPromised(cell) && !NO_WAY.test(text);
  };
  return new Set(areWays ? cells.filter((cell) => isUntold(cell) && mayBeWay(cell)).map(cellText) : []);
}

const PAID_OR_NOT =
  /^(?:oden(?:di|medi|ecek|mis|memis)|(?:tahsil edil|alin)(?:di|medi|ecek|mis|memis)|bekl(?:iyor|emede|eyen))$/;
const YES_OR_NO = /^(?:evet|hayir|e|h|x|var|yok)$/;
/** Of payments, and not only of the documents. */
const OF_PAYMENT =
  /^(?:odendi|odeme|tahsil\w*|alindi|geldi|yatti)\b|\b(?:para|ucret|bedel|hesab|hesap)\w* (?:\w+ )?(?:geldi|gecti|yatti|alindi|odendi|durumu)\b|\b(?:odendi|tahsil edildi) m[iu]$/;
/** Below them may stand the day. */
const PAID_AT = /^(?:odendi|odeme|tahsil(?:at|edildi)?|alindi|geldi)(?: m[iu])?$/;
const ASKS_PAID = new RegExp(`${OF_PAYMENT.source}|^durum\\b`);

/** A column that says of each fee whether or how it was paid tells it, whatever its heading is. */
export function withAnswers(
  rows: readonly Row[],
  headings: Row,
  mapping: BookImportMapping,
  bookType?: BookType,
): BookImportMapping {
  if (mapping.collected !== undefined) return mapping;
  const used = new Set(Object.values(mapping));
  const answers = [...headings.keys()].filter((column) => {
    const heading = headings[column] ?? null;
    if (used.has(column)) return false;
    const asked = normalizeImportText(heading);
    const isAsked = ASKS_PAID.test(asked);
    const cells = rows.flatMap((row) => cellText(row[column]).replace(/^-$/, '') || []);
    const isPaidOrNot = (cell: Cell) => PAID_OR_NOT.test(normalizeImportText(cell));
    const told = cells.filter(
      (cell) =>
        isPaidOrNot(cell) ||
        (PAID_AT.test(asked) && readDate(cell)) ||
        (OF_PAYMENT.test(asked) && /^[01]$/.test(cellText(cell))) ||
        (isAsked && (YES_OR_NO.test(normalizeImportText(cell)) || isTicked(cell) || tellsState(cell))),
    );
    // Beside the days of the payments "Tamamlandı" is said of a receipt that is still owed.
    const isOfDocuments =
      mapping.collectedOn !== undefined &&
      rows.some(
        (row) =>
          !readDate(row[mapping.collectedOn ?? -1] ?? null) &&
          !isPaidOrNot(row[column] ?? null) &&
          readCollected(row[column] ?? null),
      );
    const isWay = (cell: Cell) => isPromised(cell) || PAID_BY.test(normalizeImportText(cell));
    const isLater = (cell: Cell) => isPromised(cell) || readCollected(cell) === false;
    // A zero may say that nothing is owed.
    const isWord = (cell: Cell) => !readNumber(cell).value;
    const tellsWays =
      bookType === 'serbest_meslek' &&
      cells.some(isLater) &&
      (OF_PAYMENT.test(asked) || cells.every((cell) => isWord(cell) && (isWay(cell) || isLater(cell))));
    const isUnpaid = (cell: Cell) => !readNumber(cell).value && readCollected(cell) === false;
    // Among them a "Senet" or "Fatura kesildi" may stand.
    return (
      (told.length > 0 || tellsWays) &&
      !isOfDocuments &&
      (told.length === cells.length ||
        tellsWays ||
        (isAsked && told.length * 2 > cells.length) ||
        (OF_PAYMENT.test(asked) && told.some(isUnpaid)))
    );
  });
  // Beside "Ödendi" the way of a payment tells only how it was or would be made.
  const saysWhether = (column: number) => {
    const isOfPayment = OF_PAYMENT.test(normalizeImportText(headings[column]));
    return rows.some((row) => {
      const [cell = null, text] = [row[column], normalizeImportText(row[column])];
      const isAnswer = YES_OR_NO.test(text) || /^[01]$/.test(text) || isTicked(cell) || readDate(cell);
      return PAID_OR_NOT.test(text) || (isOfPayment && isAnswer);
    });
  };
  const collected = answers.find(saysWhether) ?? answers[0];
  return collected === undefined ? mapping : { ...mapping, collected };
}

/** Whether and when a row's fee was received. Where a list marks those that were, the unmarked ones are owed. */
export function collectionReader(
  rows: readonly Row[],
  {
    collected = -1,
    collectedOn = -1,
    date = -1,
    amount = -1,
    vat = -1,
    vatWithheld = -1,
    withholding = -1,
  }: BookImportMapping,
  bookType?: BookType,
): (row: Row) => Collection {
  const dayOf = (row: Row) => readDate(row[collectedOn] ?? null) ?? readDate(row[collected] ?? null);
  const dueOf = (row: Row) =>
    numberIn(row, amount)
      .plus(numberIn(row, vat))
      .minus(numberIn(row, vatWithheld))
      .minus(numberIn(row, withholding));
  const paid = rows.filter((row) => readDate(row[collectedOn] ?? null));
  // Elsewhere only those have a day that were paid on another one than their own.
  const isEachDated =
    paid.length * 2 >= rows.length ||
    paid.some((row) => readDate(row[collectedOn] ?? null) === readDate(row[date] ?? null));
  // Receipts print what is to be paid, VAT and all, as "Tahsil edilen": only their days tell which of them were.
  const isPrinted =
    vat >= 0 &&
    paid.length > 0 &&
    isEachDated &&
    rows.every((row) => numberIn(row, collected).eq(dueOf(row)));
  // "Elden" may stand in place of a day.
  const answers = collected < 0 ? collectedOn : collected;
  const ways = untoldWays(rows.map((row) => row[answers] ?? null));
  const answerOf = (row: Row) => {
    const cell = row[answers] ?? null;
    if (isPrinted || (answers === collectedOn && readDate(cell))) return null;
    return ways.has(cellText(cell)) || readCollected(cell);
  };
  const tellsWays = bookType === 'serbest_meslek' && rows.some((row) => isPromised(row[answers]));
  const marksCollected = tellsWays || rows.some((row) => answerOf(row) || dayOf(row));
  return (row) => {
    const answer = answerOf(row);
    const day = answer === false ? null : dayOf(row);
    return { collected: day !== null || (answer ?? !marksCollected), collectedOn: day };
  };
}

/** How this program's own table of entries exports them: "Gelir (tahsil edilmedi)". */
const WITH_STATE = /^(.+?) \((?:(iptal)|(tahsil edilmedi)|(\d\d\.\d\d\.\d{4}) günü tahsil edildi)\)$/;

/** Gives what stands in brackets behind the kind of an entry columns of its own. */
export function withStatesApart(sheet: SheetData): SheetData {
  const { headerRow = 0, mapping } = detectBookImportLayout(sheet.rows) ?? {};
  const { kind = -1 } = mapping ?? {};
  const stateOf = (row: Row) => WITH_STATE.exec(cellText(row[kind]));
  if (!sheet.rows.some(stateOf)) return sheet;
  const widened = withColumns(sheet, headerRow, [
    { heading: 'İptal edildi', cellOf: (row) => (stateOf(row)?.[2] ? 'evet' : null) },
    { heading: 'Tahsil edildi', cellOf: (row) => (stateOf(row)?.[3] ? 'hayır' : 'evet') },
    { heading: 'Tahsil tarihi', cellOf: (row) => stateOf(row)?.[4] ?? null },
  ]);
  const rows = widened.rows.map((row) => {
    const [, named] = stateOf(row) ?? [];
    return named ? row.with(kind, named) : row;
  });
  return { ...widened, rows };
}

const REST_OF_FEE = /^kalan (?:\w+ ){0,2}(?:ucret|bedel|odeme|kira|taksit)(?:i|si|leri)?$/;

/** "Kalan Ücret" and "Kalan Tedavi Bedeli" are what is owed of a fee, and no fee. */
export function withRestsSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const [rest = -1, another] = texts.flatMap((text, column) => (REST_OF_FEE.test(text) ? [column] : []));
  return rest < 0 || another !== undefined || texts.some((text) => OWED.test(text))
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, headings.with(rest, 'Kalan borç')) };
}

/** "Ödediğim" is what was paid of a bill, as "Ödenen" is. */
export function withPaymentsSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const paid = headings.findIndex((heading) => /^odedigimi?z?$/.test(normalizeImportText(heading)));
  return paid < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, headings.with(paid, 'Ödenen')) };
}

/** Whom a list's payments go to. */
const PAYEE = /^(?:satici|tedarikci|uretici|mustahsil|calisan|personel|isci)/;
const ASKED =
  /^(?:(?:toplam|genel|fatura|makbuz|hizmet|is) )?(?:tutar|toplam)i?$|\b(?:ucret|bedel)i?(?: (?:tutar|toplam)i?)?$|^aidat(?: tutari)?$/;
const FEE = /\b(?:ucret|bedel)i?$/;
const PAID_OF_IT = /^(?:odenen|alinan)(?: (?:tutar|ucret|para|miktar)i?)?$/;
/** All that was paid, unless instalments stand beside it. */
const PAID_FIRST = /^(?:(?:on|pesin) odeme|(?:alinan )?(?:pesinat|kapora))(?:si)?$/;

/** "Ödenen" beside what each patient or member was asked for is how much of it came. */
export function withPaidNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(nounOf);
  const hasInstalments = texts.some((text) => /\btaksit/.test(text) || INSTALMENT.test(text));
  const paid = texts.findIndex((text) => PAID_OF_IT.test(text) || (!hasInstalments && PAID_FIRST.test(text)));
  const { mapping } = layoutOf(headings, headerRow);
  // Beside takings a fee is what somebody else gets.
  const isOfOthers = texts.some((text) => PAYEE.test(text) || EARNED.test(text));
  if (paid < 0 || mapping.collected !== undefined || isOfOthers) return sheet;
  const asked = texts.flatMap((text, column) =>
    column !== paid && (ASKED.test(text) || GROSS.test(text) || column === mapping.amount) ? [column] : [],
  );
  const { vat = -1, vatRate = -1 } = mapping;
  // Who pays a fee pays its VAT as well, in whichever column that stands.
  const isPart = (row: Row) =>
    asked.some((column) => {
      const fee = numberIn(row, column).abs();
      const tax = numberIn(row, vat)
        .abs()
        .plus(fee.times(readRate(row[vatRate] ?? null).value ?? ZERO));
      return numberIn(row, paid).abs().lte(fee.plus(tax).plus(ROUNDED));
    });
  const filled = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && !numberIn(row, paid).isZero());
  // Somebody may have paid an older debt with it.
  if (!asked.length || filled.filter(isPart).length * 2 < filled.length) return sheet;
  const named = headings.with(paid, 'Tahsil edilen');
  const [fee = -1, another] = asked;
  const isFee = another === undefined && FEE.test(texts[fee] ?? '') && !holdsVat(headings[fee]);
  if (isFee && mapping.amount === undefined && vat < 0) {
    const owed = texts.findIndex((text) => OWED.test(text));
    // What was paid and what is left come to the fee with its VAT.
    const isWhole = (row: Row) => numberIn(row, paid).plus(numberIn(row, owed)).eq(numberIn(row, fee));
    const isWithVat = vatRate >= 0 && owed >= 0 && filled.length > 0 && filled.every(isWhole);
    const isKind = kindColumns(rows, headerRow).some(({ column, kind }) => column === fee && kind);
    if (isWithVat) named[fee] = `${cellText(headings[fee])} (KDV dahil)`;
    else if (!isKind) named[fee] = 'Mal hizmet tutarı';
  }
  return { ...sheet, rows: rows.with(headerRow, named) };
}
/** Of the VAT. */
const ROUNDED = 0.02;

const PAID_OF_SIDES = /^(?:odenen|odeme)(?:ler)?(?: tutari?)?$/;
const WENT_OUT = /^(?:tediye|cikis|cikan|giden)(?:ler|i)?(?: (?:para|tutari?))?$/;
const CAME_IN = /^(?:tahsilat|giris|giren|toplanan)(?:i|lar|lari)?(?: (?:para|tutari?))?$/;
const MOST_WITH_VAT = 1.2;

/** Who or what took a day's money, and when. */
const TAKEN_AT = /^(?:kasa|kasiyer|vardiya|sube|magaza|dukkan|plaka|arac|sofor|garson|gun|ay|hafta)/;
const OF_TAKINGS =
  /^(?:satis|hasilat|ciro|gelir|rapor|perakende|toptan|hafta|pazar|sali$|carsamba|persembe|cuma|kart|pos$)/;

/** Whether a row says for what or by whom it was paid: "Logo tasarımı" and "Ece Su", but not "Günlük satış". */
const namesFee = (row: Row, headings: readonly string[]): boolean =>
  row.some(
    (cell, column) =>
      !TAKEN_AT.test(headings[column] ?? '') &&
      normalizeImportText(cell)
        .split(' ')
        .some((word) => /^[a-z]{2,}$/.test(word) && !FILLER.test(word) && !OF_TAKINGS.test(word)),
  );

/** Never more than the costs beside it, and all of some of them, or what is left of each proves it. */
function isPaidOfCosts(rows: readonly Row[], texts: readonly string[], paid: number, spent: number): boolean {
  const owed = texts.findIndex((text) => OWED.test(text));
  const isLeft = (row: Row) => numberIn(row, paid).plus(numberIn(row, owed)).eq(numberIn(row, spent));
  return (
    rows.every((row) => numberIn(row, paid).lte(numberIn(row, spent))) &&
    (rows.some((row) => numberIn(row, paid).eq(numberIn(row, spent))) || (owed >= 0 && rows.every(isLeft)))
  );
}

/**
 * "Ödenen" beside "Gelir" and "Gider" is how much of either was paid, where it never stands without one of them; else it
 * is money that went out beside the other costs.
 */
export function withPaidOfSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  // "Ödeme" may tell how it was paid.
  const way = texts.findIndex((text) => PAID_OF_SIDES.test(text));
  const told = rows.slice(headerRow + 1).flatMap((row) => cellText(row[way]) || []);
  if (told.length && !told.some((cell) => readNumber(cell).value || readDate(cell)))
    return { ...sheet, rows: rows.with(headerRow, headings.with(way, 'Ödeme Şekli')) };
  const earned = texts.some((text) => EARNED.test(text)) ? EARNED : CAME_IN;
  const isPaid = earned === EARNED || texts.some((text) => PAID_OF_SIDES.test(text));
  const [paid, received, spent] = [isPaid ? PAID_OF_SIDES : WENT_OUT, earned, SPENT].map((name) =>
    texts.findIndex((text) => name.test(text)),
  ) as [number, number, number];
  if (Math.min(paid, received, spent) < 0) return sheet;
  const filled = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && !numberIn(row, paid).isZero());
  const isPart = (row: Row) => {
    const [side, another] = [received, spent].flatMap((column) => {
      const amount = numberIn(row, column).abs();
      return amount.isZero() ? [] : [amount];
    });
    return side && !another && numberIn(row, paid).abs().lte(side.times(MOST_WITH_VAT).plus(ROUNDED));
  };
  if (!filled.every(isPart)) {
    const isOfCosts = isPaidOfCosts(filled, texts, paid, spent);
    const isOfPurchases = texts.some((text) => kindNamed(text) === 'emtia_alis');
    // Beside "Gelir" and "Gider" stand "Tahsilat" and "Ödeme": what moved of each.
    const isOfBoth = earned === EARNED && texts.some((text) => CAME_IN.test(text));
    if (isOfBoth || (isOfPurchases && !isOfCosts)) return sheet;
    const named = isOfCosts ? 'Ödenen kısım' : isPaid ? 'Ödemeler' : headings[paid];
    const apart = earned === CAME_IN ? headings.with(received, 'Gelir') : headings;
    return { ...sheet, rows: rows.with(headerRow, apart.with(paid, named)) };
  }
  const isOfReceipts = filled.some((row) => !numberIn(row, received).isZero());
  // What a shop pays beside a day's takings is a cost. These have no name of their own, as each fee has, and some day by
  // chance comes to just what was paid on it.
  const isInFull = (row: Row) => {
    const side = numberIn(row, received).plus(numberIn(row, spent)).abs();
    const more = numberIn(row, paid).abs().minus(side);
    return more.isZero() || isVatInLira(more, side);
  };
  const isOfFees =
    texts.some((text) => PAYS_FOR_IT.test(text)) ||
    (texts.some((text) => matchColumn(text, true) === 'documentNo') && !isTillList(texts)) ||
    filled.some((row) => !numberIn(row, received).isZero() && namesFee(row, texts));
  if (isOfReceipts && !isOfFees && filled.filter(isInFull).length * 2 <= filled.length) return sheet;
  const named = headings.with(paid, isOfReceipts ? 'Tahsil durumu' : 'Ödenen kısım');
  return { ...sheet, rows: rows.with(headerRow, named) };
}

/** All that was spent, and not one kind of it. */
const ALL_SPENT = /^(?:(?:gunluk|toplam) )?(?:gider|masraf|harcama)(?:ler|lar|i)?(?: (?:tutari?|toplami?))?$/;

/**
 * "Kasadan Ödenen" beside "Gider" is how much of it the till paid, where it never is more; beside "Mal Alımı" or "Personel"
 * it is what else was spent, unless it is all of them.
 */
export function withPaidOfCosts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const paid = headings.findIndex((heading) => /^kasadan ode(?:nen|me)/.test(normalizeImportText(heading)));
  if (paid < 0) return sheet;
  const costs = kindColumns(rows, headerRow).filter((one) => one.column !== paid && !isIncome(one));
  const isPart = (row: Row) => numberIn(row, paid).lte(sumIn(row, costs) ?? ZERO);
  const hasWhole = costs.some(({ heading }) => ALL_SPENT.test(normalizeImportText(heading)));
  const below = rows.slice(headerRow + 1);
  // What comes to just these costs each day is no other.
  const isAllOfThem =
    below.every((row) => numberIn(row, paid).eq(sumIn(row, costs) ?? ZERO)) &&
    new Set(below.map((row) => String(numberIn(row, paid)))).size > 1;
  return isAllOfThem || (hasWhole && below.every(isPart))
    ? { ...sheet, rows: rows.with(headerRow, headings.with(paid, 'Kasadan Ödenen Tutar')) }
    : sheet;
}

const PAID =
  /^(?:odenen|odeme|(?:sgk|kurum|hasta|sigorta) odemesi|alinan|pesin(?:at)?|kapora|nakit|elden|(?:kredi |banka )?kart(?:i|li)?|pos|havale|eft)(?: (?:tutar|odeme)\w*)?$/;
const MOST_INSTALMENTS = 36;
/** One of several, each in a column. */
export const INSTALMENT =
  /^(?:(?:\d{1,2}|ilk|son|ara|birinci|ikinci|ucuncu) (?:taksit|odeme)|taksit \d{1,2})(?:i|si)?(?: tutari?)?$/;
const OWED = /^(?:kalan|bakiye|borc)(?:u|si)?(?: (?:borc|tutar|alacak|bakiye)\w*)?$/;

/** What a row's fee may come to: with its VAT, less what was withheld of it, or as it stands there. */
function wholesOf(
  row: Row,
  { amount = -1, vat, vatRate = -1, vatWithheld = -1, withholding = -1 }: BookImportMapping,
): Decimal[] {
  const fee = numberIn(row, amount);
  const tax =
    vat === undefined ? fee.times(readRate(row[vatRate] ?? null).value ?? ZERO) : numberIn(row, vat);
  const whole = fee.plus(tax);
  return [whole, whole.minus(numberIn(row, vatWithheld)).minus(numberIn(row, withholding)), fee];
}

/** What came of a fee, a rent or dues. */
export const CAME =
  /^(?:odenen|alinan|yatan|yatirilan|gelen|odeme|odedigi)(?: (?:tutar|ucret|para|miktar|kira|aidat)i?)?$/;
/** "Kalan" may be how many sessions are left, or what the costs left of a rent; a debt says so itself. */
const SAYS_OWED = /\bborc/;
const MOST_SESSIONS = 100;

/** The rows whose fees may have come or not; none where costs stand beside them, as what is left is then the rest. */
function feesAlone(
  { rows }: SheetData,
  headerRow: number,
  { amount = -1, expenseAmount = -1 }: BookImportMapping,
): readonly Row[] {
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  return below.some((row) => !numberIn(row, expenseAmount).isZero())
    ? []
    : below.filter((row) => !numberIn(row, amount).isZero());
}

/** "Ödenen Tutar" beside "Aylık Kira": whatever the fee is called, what came of it is told. */
function withPaidAlone(sheet: SheetData, headerRow: number, mapping: BookImportMapping): SheetData {
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  const paid = headings.findIndex((heading) => CAME.test(heading));
  const fees = feesAlone(sheet, headerRow, mapping);
  const filled = fees.filter((row) => !numberIn(row, paid).isZero());
  const isPart = (row: Row) =>
    wholesOf(row, mapping).some((whole) => numberIn(row, paid).lte(whole.plus(ROUNDED)));
  const isOfOthers = headings.some((heading) => PAYEE.test(heading));
  const sumIn = (column: number) => fees.reduce((sum, row) => sum.plus(numberIn(row, column)), ZERO);
  // Who owed a month and paid two in the next owes nothing.
  const isAllPaid = paid >= 0 && sumIn(paid).eq(sumIn(mapping.amount ?? -1));
  // Somebody may have paid an older debt with it.
  return paid < 0 ||
    Object.values(mapping).includes(paid) ||
    isOfOthers ||
    !filled.length ||
    filled.filter(isPart).length * 2 < filled.length
    ? sheet
    : withColumns(sheet, headerRow, [
        {
          heading: 'Tahsil durumu',
          cellOf: (row) => (isAllPaid ? 'evet' : numberIn(row, paid).toNumber()),
        },
      ]);
}

/** "Kalan" without what was paid: a fee of which nothing is left proves that the others are still owed. */
function withOwedAlone(
  sheet: SheetData,
  headerRow: number,
  mapping: BookImportMapping,
  owed: number,
  isBesidePaid = false,
): SheetData {
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  // Beside an earlier debt another reader has told what came.
  const isLone = headings.filter((heading) => OWED.test(heading)).length === 1;
  const fees = feesAlone(sheet, headerRow, mapping);
  const leftOf = (row: Row) => numberIn(row, owed);
  const wholeOf = (row: Row) => wholesOf(row, mapping).find((whole) => leftOf(row).lte(whole)) ?? null;
  const isOwed = SAYS_OWED.test(headings[owed] ?? '') || fees.some((row) => leftOf(row).isZero());
  const isMoney = fees.some((row) => leftOf(row).gte(MOST_SESSIONS));
  return !isLone ||
    !isOwed ||
    !(isMoney || isBesidePaid) ||
    Object.values(mapping).includes(owed) ||
    !fees.every((row) => wholeOf(row) && !leftOf(row).isNegative())
    ? sheet
    : withColumns(sheet, headerRow, [
        {
          heading: 'Tahsil durumu',
          cellOf: (row) => wholeOf(row)?.minus(leftOf(row)).toNumber() ?? null,
        },
      ]);
}

/** Adds how much of each fee was paid where a list has it by ways of payment, and what is left proves it. */
export function withPaidSums(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow = 0, mapping } = detectBookImportLayout(rows) ?? {};
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const owed = headings.findIndex((heading) => OWED.test(heading));
  const { amount = -1, collected } = mapping ?? {};
  const hasInstalments = headings.some((heading) => INSTALMENT.test(heading));
  if (!mapping || amount < 0 || collected !== undefined) return sheet;
  if (owed < 0 && !hasInstalments) return withPaidAlone(sheet, headerRow, mapping);
  const fees = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && !numberIn(row, amount).isZero());
  // "Taksit" may say in how many it is paid.
  const isLoneInstalment = (column: number) =>
    headings[column] === 'taksit' && fees.some((row) => numberIn(row, column).gt(MOST_INSTALMENTS));
  const paid = headings.flatMap((heading, column) =>
    PAID.test(heading) || INSTALMENT.test(heading) || isLoneInstalment(column) ? [column] : [],
  );
  // Whatever else it is called, "Yatan" or "Gelen para": with what is left it makes each fee.
  const isRest = (column: number) =>
    !OWED.test(headings[column] ?? '') &&
    !Object.values(mapping).includes(column) &&
    fees.some((row) => !numberIn(row, column).isZero()) &&
    fees.every((row) =>
      wholesOf(row, mapping).some((whole) => whole.eq(numberIn(row, column).plus(numberIn(row, owed)))),
    );
  // What a repair cost and what is left make a rent as well.
  if (!paid.length && feesAlone(sheet, headerRow, mapping).length)
    paid.push(...[...headings.keys()].filter(isRest).slice(0, 1));
  if (!paid.length) return withOwedAlone(sheet, headerRow, mapping, owed);
  const reduced = headings.flatMap((heading, column) => (REDUCES.test(heading) ? [column] : []));
  const addedIn = (row: Row, columns: readonly number[]) =>
    columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const isWhole = (row: Row, sum: Decimal) =>
    wholesOf(row, mapping).some((whole) => whole.minus(sum).abs().lte(ROUNDED));
  // What a card's bank kept of a fee was paid, too.
  const sumOf = (row: Row) => {
    const [sum, all] = [addedIn(row, paid), addedIn(row, [...paid, ...reduced])];
    return isWhole(row, all.plus(numberIn(row, owed))) ? all : sum;
  };
  const told = fees.map((row) => ({ row, sum: sumOf(row).plus(numberIn(row, owed)) }));
  // Of a later instalment they are less than the fee.
  const isProven =
    (owed < 0 || told.some(({ row, sum }) => isWhole(row, sum))) &&
    told.every(({ row, sum }) => wholesOf(row, mapping).some((whole) => sum.lte(whole.plus(ROUNDED))));
  if (isProven)
    return withColumns(sheet, headerRow, [
      { heading: 'Tahsil durumu', cellOf: (row) => sumOf(row).toNumber() },
    ]);
  // Who paid an older debt as well owes nothing of his fee, and what is left of the others tells that they do.
  return owed < 0 ? sheet : withOwedAlone(sheet, headerRow, mapping, owed, true);
}

/** The rows in which what was paid and what is left don't come to the fee: a part of it was paid before. */
export function laterInstalments(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
): number[] {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const owed = headings.findIndex((text) => OWED.test(text));
  const { collected = -1 } = mapping;
  if (owed < 0 || collected < 0) return [];
  const reduced = headings.flatMap((text, column) => (REDUCES.test(text) ? [column] : []));
  const isLess = (row: Row) => {
    const paid = numberIn(row, collected);
    const sum = reduced.reduce((told, column) => told.plus(numberIn(row, column)), paid);
    const told = sum.plus(numberIn(row, owed)).plus(1);
    return paid.gt(1) && wholesOf(row, mapping).every((whole) => told.lt(whole));
  };
  return rows.flatMap((row, at) => (at > headerRow && !row.some(namesTotal) && isLess(row) ? [at + 1] : []));
}
/** What isn't paid of a fee, and isn't owed either. */
const REDUCES = /\b(?:indirim|iskonto|komisyon|kesinti)\w*/;

/** Partly received, and not how much. */
export const isPartlyCollected = (cell: Cell): boolean =>
  typeof cell === 'string' && /^%|\bkism[ie]|\bparcali\b/.test(normalizeImportText(cell));

type Amounts = Record<'amountMinor' | 'vatMinor' | 'vatWithheldMinor' | 'withholdingMinor', number>;

/** A list may hold the fee, what was to be paid, or either without VAT. */
const isWhole = ({ amountMinor, vatMinor, vatWithheldMinor, withholdingMinor }: Amounts, paid: number) =>
  [0, vatMinor, vatMinor - vatWithheldMinor].some((vat) =>
    [0, withholdingMinor].some((withheld) => Math.abs(amountMinor + vat - withheld - paid) <= LIRA),
  );
const LIRA = 100;

/** A fee of which a part was received counts with that part (GVK md. 67); the rest is still owed. */
export function paidAndOwed<Entry extends Amounts & Collection>(entry: Entry, cell: Cell): Entry[] {
  const { value } = readNumber(cell);
  const paid = value?.times(HUNDRED).toNumber() ?? 0;
  const due = entry.amountMinor + entry.vatMinor - entry.vatWithheldMinor - entry.withholdingMinor;
  // A one says "yes".
  if (!entry.collected || paid <= LIRA || paid >= due || isWhole(entry, paid)) return [entry];
  const part = (whole: number) => Math.round((whole * paid) / due);
  const received: Amounts = {
    amountMinor: part(entry.amountMinor),
    vatMinor: part(entry.vatMinor),
    vatWithheldMinor: part(entry.vatWithheldMinor),
    withholdingMinor: part(entry.withholdingMinor),
  };
  const owed: Amounts = {
    amountMinor: entry.amountMinor - received.amountMinor,
    vatMinor: entry.vatMinor - received.vatMinor,
    vatWithheldMinor: entry.vatWithheldMinor - received.vatWithheldMinor,
    withholdingMinor: entry.withholdingMinor - received.withholdingMinor,
  };
  return [
    { ...entry, ...received },
    { ...entry, ...owed, collected: false, collectedOn: null },
  ];
}
