// What a list calls its columns may stand in two rows, or nowhere.
import { CURRENCY_HEADINGS, currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { D, type Decimal, HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { dayNumbered, normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { isOfAnother } from '../../../../sheets/list-owners.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, VAT_RATES, VAT_RATES_OF_TODAY } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { isIncome, type KindColumn, READ_AS_COST, sumIn, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts, holdsMoney } from '../kinds/measures.ts';
import { nounOf, withNoun } from '../kinds/vat-remarks.ts';
import { CLIENT, OF_MONTH, OWN_PRICE, PAID_BY, PAID_TO_SHOPS, PAYER, RESULT } from '../kinds/words.ts';
import { takenOffIn } from '../orders/kept-back.ts';
import { INSTALMENT } from '../owed/collection.ts';
import { TAX_OF_WAGES } from '../payroll/names.ts';
import { isShareOfBill, MOST_TAXES } from '../vat/bill-taxes.ts';
import { kindNamed, numberIn } from './cells.ts';
import {
  BOOK_IMPORT_DETECTION,
  datedHeadingsOf,
  detectBookImportLayout,
  layoutOf,
  matchColumn,
  sideOfVat,
  taxedLayout,
} from './layout.ts';
import { WITHIN } from './read-names.ts';

const SIDE = /^(?:(satis|alis|gelir|gider)(?:lar|ler)?|(%? ?\d{1,2} ?%?|kdv %? ?\d{1,2}))$/;
const SIDE_NAMES: Readonly<Record<string, string>> = {
  satis: 'Satış',
  alis: 'Alış',
  gelir: 'Gelir',
  gider: 'Gider',
};
const SIDE_PARTS: Readonly<Record<string, string>> = {
  satis: 'satışı',
  alis: 'alışı',
  gelir: 'geliri',
  gider: 'gideri',
};
const BASE = /^(?:tutar|matrah|bedel|net|kdv haric)i?$/;

const isHeadings = (row: Row) =>
  row.filter(cellText).length > 1 && row.every((cell) => !cellText(cell) || !readNumber(cell).value);

/** Joins "Satışlar" over "Matrah" and "KDV" to a heading for each column. */
export function withHeadingsJoined(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const at = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, index) => {
    const below = rows[index + 1] ?? [];
    const groups = row.filter((cell) => SIDE.test(normalizeImportText(cell)));
    const named = Array.from(below, normalizeImportText).filter(Boolean);
    // What each side is made of may bear its own names.
    const areParted =
      groups.length > 1 && below.some((cell, column) => cellText(cell) && !cellText(row[column]));
    return groups.length > 1 && isHeadings(below) && (new Set(named).size < named.length || areParted);
  });
  const [above, below] = [rows[at] ?? [], rows[at + 1] ?? []];
  const days = [...above, ...below].filter((cell) => /^(?:tarih|gun|ay)/.test(normalizeImportText(cell)));
  if (at < 0 || days.length !== 1) return sheet;
  let group: string | undefined;
  const joined = Array.from({ length: Math.max(above.length, below.length) }, (_, column): Cell => {
    const [title, own] = [above[column] ?? null, normalizeImportText(below[column])];
    if (cellText(title)) group = SIDE.exec(normalizeImportText(title))?.slice(1).find(Boolean);
    if (!own || !group) return own ? below[column] : title;
    const name = SIDE_NAMES[group] ?? `%${group.replace(/\D/g, '')}`;
    if (BASE.test(own)) return name.startsWith('%') ? `Matrah ${name}` : `${name} Matrahı`;
    if (/^kdv/.test(own)) return name.startsWith('%') ? `KDV ${name}` : `${name} KDV`;
    // Each side's own number or text.
    const isRepeated = below.some((cell, at) => at !== column && normalizeImportText(cell) === own);
    if (isRepeated && /^G/.test(name)) return `${name} ${cellText(below[column])}`;
    const isPart =
      SIDE_PARTS[group] &&
      !matchColumn(own, false) &&
      !kindNamed(own) &&
      holdsAmounts(rows.slice(at + 2), column);
    return isPart ? `${cellText(below[column])} ${SIDE_PARTS[group]}` : below[column];
  });
  return { ...sheet, rows: rows.with(at, []).with(at + 1, joined) };
}

const ROUNDED = 0.02;
const OWN_VAT = /^(.+) kdv(?:si)?(?: tutari?)?$/;

/** Names the amount by its VAT, or by the tax that was withheld from it, where its heading is of another trade. */
export function withProvenBase(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow, mapping } = taxedLayout(rows) ?? {};
  if (headerRow === undefined || !mapping || mapping.amount !== undefined) return sheet;
  const tax = mapping.vat ?? mapping.withholding;
  const headings = rows[headerRow] ?? [];
  // Where sales and purchases have a VAT each, there is a base for each, too; a wage's tax proves no amount.
  if (tax === undefined || headings[tax] === TAX_OF_WAGES || new Set(headings.map(sideOfVat)).size > 2)
    return sheet;
  const used = new Set(Object.values(mapping));
  const taxed = rows.slice(headerRow + 1).filter((row) => !numberIn(row, tax).isZero());
  // 18 % of what was sold may be 20 % of what returns have left of it.
  const proofsOf = (column: number, rates: readonly number[]) =>
    taxed.filter((row) => isVatInLira(numberIn(row, tax), numberIn(row, column), rates)).length;
  // Among invoices some have goods of several rates, a discount or energy's own tax.
  const isProven = (column: number, rates: readonly number[], ofMost: boolean) =>
    !used.has(column) &&
    !PAID_BY.test(normalizeImportText(headings[column])) &&
    taxed.length > 0 &&
    (ofMost ? proofsOf(column, rates) * 2 > taxed.length : proofsOf(column, rates) === taxed.length);
  const areInvoices = mapping.vat !== undefined && mapping.documentNo !== undefined;
  const [base = -1] = [false, ...(areInvoices ? [true] : [])].flatMap((ofMost) =>
    [VAT_RATES_OF_TODAY, VAT_RATES].flatMap((rates) =>
      headings.flatMap((_, column) => (isProven(column, rates, ofMost) ? [column] : [])),
    ),
  );
  const texts = Array.from(headings, normalizeImportText);
  const sale =
    base < 0 || mapping.vat === undefined ? null : takenOffIn(rows.slice(headerRow + 1), texts, base, tax);
  if (sale) {
    const sold = headings.with(sale.whole, 'Satış Tutarı').with(sale.left, '');
    const charged = sold.with(base, `${cellText(headings[base])}${READ_AS_COST}`).with(tax, 'Gider KDV');
    return { ...sheet, rows: rows.with(headerRow, charged) };
  }
  // A shop's rent, of which tax was withheld, may stand among those of flats, or before their costs.
  const kinds = kindColumns(rows, headerRow);
  const isIncome = ({ kind }: { kind: BookEntryKind | null }) => kind !== null && SALES_KINDS.includes(kind);
  const isOneOfMany = kinds.some(
    (other) => other.column !== base && (isIncome(other) || kinds.some((one) => one.column === base)),
  );
  if (base < 0 || (mapping.vat === undefined && isOneOfMany)) return sheet;
  // Sales beside purchases and rent are each an amount: the proof tells whose the VAT is.
  const own = kinds.find(({ column }) => column === base);
  const isBesideOther = own?.kind && kinds.some((one) => one.kind && isIncome(one) !== isIncome(own));
  if (mapping.vat === undefined || !isBesideOther)
    return { ...sheet, rows: rows.with(headerRow, headings.with(base, 'Matrah')) };
  return sideOfVat(headings[tax])
    ? sheet
    : {
        ...sheet,
        rows: rows.with(headerRow, headings.with(tax, isIncome(own) ? 'Gelir KDV' : 'Gider KDV')),
      };
}

const IN_LIRA = /(?<!\b(?:bin|milyon) ?) ?(?:\((?:TL|TRY|₺)\)|\b(?:TL|TRY)|₺)$/i;

/** "Satış (TL)" is what was sold: the lira tells something only beside other currencies. */
export function withoutLiraNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => isHeadings(row) && row.some((cell) => IN_LIRA.test(cellText(cell))));
  const headings = rows[headerRow] ?? [];
  const isOther = (cell: Cell) =>
    (currencyOfHeading(cellText(cell)) ?? 'TRY') !== 'TRY' ||
    CURRENCY_HEADINGS.includes(normalizeImportText(cell));
  return headerRow < 0 || headings.some(isOther)
    ? sheet
    : {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((cell) => cellText(cell).replace(IN_LIRA, '') || cell),
        ),
      };
}

const YEKUN = /^((?:genel |gunluk |haftalik |aylik )?)yekun$/;

const DAYS_TOTAL = /^gun(?:un|luk)? (?:genel )?toplami?$/;

const DAYS_END = /^(?:gun sonu|gunluk|bugun|hepsi|tumu|tamami)$/;

/** What a till had in the evening is no sum of the columns before it. */
function isSumOfAllBefore(below: readonly Row[], column: number): boolean {
  const parts = Array.from({ length: column }, (_, at) => at).filter((at) => holdsAmounts(below, at));
  const isSum = (row: Row) =>
    parts.reduce((sum, part) => sum.plus(numberIn(row, part)), ZERO).eq(numberIn(row, column));
  return parts.length > 1 && below.every(isSum);
}

/** "Yekûn" is an older word for "Toplam", over a column as well as before a row; "Gün Toplamı" is a day's only over one. */
export function withTotalsSpelt(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const spelt = (cell: Cell): Cell => {
    const [, span] = (typeof cell === 'string' && YEKUN.exec(normalizeImportText(cell))) || [];
    return span === undefined ? cell : `${span}toplam`;
  };
  const isSpelt = (cell: Cell = null) => spelt(cell) !== cell;
  const below = sheet.rows.slice(headerRow + 1);
  const ofDay = (cell: Cell = null, column: number): Cell =>
    DAYS_TOTAL.test(nounOf(cell)) || (DAYS_END.test(nounOf(cell)) && isSumOfAllBefore(below, column))
      ? withNoun(cell, 'Günlük toplam')
      : cell;
  const headings = sheet.rows[headerRow] ?? [];
  const rows = headings.some((cell, column) => ofDay(cell, column) !== cell)
    ? sheet.rows.with(headerRow, headings.map(ofDay))
    : sheet.rows;
  return rows !== sheet.rows || rows.some((row) => row.some(isSpelt))
    ? {
        ...sheet,
        rows: rows.map((row) => (row.some(isSpelt) ? row.map((cell = null) => spelt(cell)) : row)),
      }
    : sheet;
}

const DUES_OF_LAW: readonly (readonly [RegExp, string])[] = [
  [/[öÖ]dent[iİ]s[iİ]/gi, 'Aidatı'],
  [/[öÖ]dent[iİ]ler[iİ]?/gi, 'Aidatlar'],
  [/[öÖ]dent[iİ]/gi, 'Aidat'],
];

/** "Ödenti" and "Giriş ödentisi" are what the law calls an association's dues. */
export function withDuesSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const spelt = (cell: Cell): Cell =>
    typeof cell === 'string'
      ? DUES_OF_LAW.reduce((text, [word, name]) => text.replace(word, name), cell)
      : cell;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => isHeadings(row) && row.some((cell) => spelt(cell) !== cell));
  return headerRow < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, (rows[headerRow] ?? []).map(spelt)) };
}

const HOW_MUCH = /m[iİ]ktar(?=[ıIi]?(?![\p{L}]))/giu;
const OF_MONEY =
  /^(?:toplam )?(?:gelir|gider|aidat|bagis|yardim|odeme|odenen|tahsilat|tahsil edilen|harcama|masraf|alinan|verilen|para)\w* miktari?$/;

/** "Miktar (TL)", "Gelir Miktarı" and an association's "Miktar" are money; what a shop has of its goods isn't. */
export function withAmountsSpelt(sheet: SheetData, livesOfDues = false): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const hasPrices = texts.some((text) => /\b(?:tutar|fiyat|bedel|ucret|birim|cins)/.test(text));
  // What was spent has a category, goods have a name.
  const isOfMoney =
    livesOfDues ||
    (texts.some((text) => /\bkategori/.test(text)) &&
      !texts.some((text) => /^(?:urun|stok|malzeme|mal)\b/.test(text)));
  const isMoney = (heading: Cell, column: number) =>
    /\bmiktari?\b/.test(texts[column] ?? '') &&
    (IN_LIRA.test(cellText(heading)) ||
      OF_MONEY.test(texts[column] ?? '') ||
      (isOfMoney && !hasPrices && /^miktari?$/.test(texts[column] ?? '')));
  const named = headings.map((heading, column) =>
    isMoney(heading, column) ? cellText(heading).replace(HOW_MUCH, 'Tutar') : heading,
  );
  return headerRow < 0 || named.every((heading, column) => heading === headings[column])
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, named) };
}

/** A last row with nothing but the sums of what stands above it is a total, though no word says so. */
export function withSumNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const last = rows.findLastIndex((row) => row.some(cellText));
  const sums = rows[last] ?? [];
  const label = sums.findIndex((cell) => !cellText(cell));
  const above = rows.slice(0, last);
  const isSum = (cell: Cell, column: number): boolean => {
    if (!readNumber(cell).value) return false;
    const amounts = above.flatMap((row) => readNumber(row[column] ?? null).value ?? []);
    const sum = amounts.reduce((all, amount) => all.plus(amount), ZERO);
    return amounts.length > 1 && readNumber(cell).value?.eq(sum) === true;
  };
  return label >= 0 && sums.every((cell, column) => !cellText(cell) || isSum(cell, column))
    ? { ...sheet, rows: rows.with(last, sums.with(label, 'Toplam')) }
    : sheet;
}

const SOLD_BY = / (?:satis|ciro|hasilat)(?:i|lar|lari)?(?: tutari?)?$/;
/** The same way of payment under its names; "Kasa" and "Banka" are as well what is there. */
const SALES_WAYS = [
  /^(?:nakit|pesin)$/,
  /^(?:(?:k |kredi |banka )?kart(?:i|li)?|pos)$/,
  /^(?:havale|eft)$/,
  /^(?:veresiye|acik hesap)$/,
  /^taksitli$/,
  PAID_TO_SHOPS,
];

/** Beside "Nakit Satış" and "Kart Satış" stands what was sold on credit, though "Veresiye" alone doesn't say so. */
export function withWaysSold(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const wayOf = (text: string) => SALES_WAYS.find((way) => way.test(text));
  const sold = texts.flatMap((text) => (SOLD_BY.test(text) ? (wayOf(text.replace(SOLD_BY, '')) ?? []) : []));
  const below = rows.slice(headerRow + 1);
  const named = headings.map((heading, column) => {
    const way = wayOf(texts[column] ?? '');
    const isOther = way && (way === PAID_TO_SHOPS || !sold.includes(way));
    return isOther && holdsAmounts(below, column) ? `${cellText(heading)} Satış` : heading;
  });
  return sold.length ? { ...sheet, rows: rows.with(headerRow, named) } : sheet;
}

const PAPER = /^(?:fatura|fis|evrak|makbuz|alindi)$/;

/** "Fatura" over money is what bills came to, not their numbers. */
export function withBillsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const isByMonth = headings.some((cell) => OF_MONTH.test(normalizeImportText(cell)));
  const column = headings.findIndex((cell) => PAPER.test(normalizeImportText(cell)));
  if (column < 0 || layoutOf(headings, headerRow).mapping.amount !== undefined) return sheet;
  const cells = rows
    .slice(headerRow + 1)
    .flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
  const isMoney = (cell: Cell) => /^\d{1,3}(?:\.\d{3})+$|[.,]\d{1,2}$/.test(cellText(cell));
  return cells.length > 0 &&
    cells.every((cell) => readNumber(cell).value && !/^0\d/.test(cellText(cell))) &&
    (isByMonth || cells.some(isMoney))
    ? { ...sheet, rows: rows.with(headerRow, headings.with(column, `${cellText(headings[column])} tutarı`)) }
    : sheet;
}

/** "Gelir Makbuzu", "Alındı Belgesi", "Gider Pusulası" */
const PAPERS_OF = /^\w+(?: \w+)* (?:makbuz|belge|fis|dekont|pusula|evrak)(?:u|si|i)?$/;
const PAPERS_BETWEEN = 5;

/** Names the numbers of papers, which are no money: they add up to nothing, and run on or are written otherwise than all amounts. */
export function withPapersNumbered(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const papers = headings.flatMap((heading, column) =>
    PAPERS_OF.test(normalizeImportText(heading)) && below.some((row) => cellText(row[column]))
      ? [column]
      : [],
  );
  const amountsIn = (row: Row) =>
    headings.flatMap((_, column) =>
      !papers.includes(column) && holdsAmounts(below, column) && !numberIn(row, column).isZero()
        ? [{ text: cellText(row[column]), amount: numberIn(row, column) }]
        : [],
    );
  /** A single number runs on nothing: it is one where another column of papers is proven. */
  const isNumbered = (column: number, isBeside = false) => {
    const filled = below.filter((row) => cellText(row[column]));
    const numbers = filled.map((row) => numberIn(row, column).toNumber());
    const others = filled.map(amountsIn);
    const isSum = others.some((amounts, at) => {
      const sum = amounts.reduce((all, { amount }) => all.plus(amount), ZERO);
      return amounts.some(({ amount }) => amount.eq(numbers[at] ?? 0)) || sum.eq(numbers[at] ?? 0);
    });
    const isOne = numbers.length === 1;
    const runsOn = !isOne && Math.max(...numbers) - Math.min(...numbers) < numbers.length * PAPERS_BETWEEN;
    const isWrittenApart =
      (isOne || numbers.some((number) => number % 10 > 0)) &&
      others.every((amounts) => amounts.some(({ text }) => /[.,]\d\d$/.test(text)));
    return (
      filled.every((row) => /^\d+$/.test(cellText(row[column]))) &&
      new Set(numbers).size === numbers.length &&
      others.every((amounts) => amounts.length > 0) &&
      !isSum &&
      (runsOn || isWrittenApart || (isOne && isBeside))
    );
  };
  const isProven = papers.some((column) => isNumbered(column));
  const named = papers
    .filter((column) => isNumbered(column, isProven))
    .reduce((given, column) => given.with(column, `${cellText(headings[column])} No`), headings);
  return papers.length ? { ...sheet, rows: rows.with(headerRow, named) } : sheet;
}

/** What adds nothing to a whole beside it. */
export const NO_PART =
  /\b(?:kdv|matrah|vergi\w*|stopaj|tevkifat|iade|iskonto|indirim|kalan|bakiye|payi?|(?:maliyet|gider|masraf)\w*|kar|kazanc)\b/;

const PAYMENT = /^(?:\w+ )?(?:odeme(?:si)?|odenen|odedigi|alinan|pesinat|kapora|taksit)$/;
const PRICE_NAMED = /\b(?:ucret|bedel|fiyat)i?$/;
const isPayment = (text: string): boolean => PAYMENT.test(text) || INSTALMENT.test(text);

/** "Malzeme" and "İşçilik" are what an invoice is made of, where they come to "Fatura tutarı" in each row. */
export function withWholeNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  if (layoutOf(headings, headerRow).mapping.amount !== undefined) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isPart = (at: number) => {
    const text = normalizeImportText(headings[at]);
    return !NO_PART.test(text) && !RESULT.test(text);
  };
  const sumOf = (row: Row, parts: readonly number[]) =>
    parts.reduce((sum, at) => sum.plus(numberIn(row, at)), ZERO);
  // Without what is left, instalments are no more than their price.
  const areInstalments = (whole: number, parts: readonly number[]) =>
    PRICE_NAMED.test(normalizeImportText(headings[whole])) &&
    parts.every((at) => isPayment(normalizeImportText(headings[at])) && holdsAmounts(below, at)) &&
    parts.some((at) => INSTALMENT.test(normalizeImportText(headings[at]))) &&
    below.every((row) => sumOf(row, parts).lte(numberIn(row, whole)));
  // What an institution and a patient paid, and what is left of it.
  const arePaid = (parts: readonly number[]) =>
    parts.length > 2 &&
    parts.every((at, place) => {
      const text = normalizeImportText(headings[at]);
      return place === parts.length - 1 ? /^(?:kalan|bakiye|borc)\b/.test(text) : isPayment(text);
    });
  const isMade = (whole: number, parts: readonly number[]) =>
    parts.every((at) => holdsAmounts(below, at)) &&
    // What was paid and what is left make a price, whatever that is called.
    ((OWN_PRICE.test(normalizeImportText(headings[whole])) && parts.every(isPart)) || arePaid(parts)) &&
    below.some((row) => parts.filter((at) => !numberIn(row, at).isZero()).length > 1) &&
    below.every((row) => sumOf(row, parts).eq(numberIn(row, whole)));
  const whole = headings.findIndex((_, column) =>
    headings.some((_, end) => {
      const [first, last] = end < column ? [end, column - 1] : [column + 1, end];
      const parts = range(first, last);
      return last > first && (isMade(column, parts) || areInstalments(column, parts));
    }),
  );
  return whole < 0
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, headings.with(whole, 'Mal hizmet tutarı')) };
}
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, at) => first + at);

const SIDES_PRICE = /^(?:satis|alis|alim) fiyati\b/;
export const QUANTITY =
  /\b(?:ade[dt]|miktar|sayi|stok|kilo|gram|litre|metre|koli|kutu|cuval|palet|cift|takim|duzine)|\b(?:kg|gr|ton|lt|mt|m2|m3)\b|^(?:paket|kasa|top)$/;
/** "1 adet"; beside it may stand the unit alone. */
const ONE_PIECE = /^(?:1(?:[.,]0+)?(?!\d|[.,]))?\D*$/;

/** "Satış fiyatı" is what was sold, unless it is that of one piece of several: what is left of it proves that it isn't. */
export function withPricesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const sold = texts.findIndex((text) => SIDES_PRICE.test(text));
  const price = sold < 0 ? texts.indexOf('fiyat') : sold;
  if (price < 0 || layoutOf(headings, headerRow).mapping.amount !== undefined) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const quantities = texts.flatMap((text, column) => (QUANTITY.test(text) ? [column] : []));
  const isOne = (row: Row) => quantities.every((column) => ONE_PIECE.test(cellText(row[column])));
  const left = texts.findIndex((text, column) => column > price && RESULT.test(text));
  const isProven = (row: Row) =>
    left > 0 &&
    range(price + 1, left)
      .filter((at) => !quantities.includes(at))
      .reduce((sum, at) => sum.plus(numberIn(row, at)), ZERO)
      .eq(numberIn(row, price));
  const named = headings.map((heading, column) =>
    SIDES_PRICE.test(texts[column] ?? '')
      ? cellText(heading).replace(/f[iİ]yat[ıIi]/i, 'Tutarı')
      : column === price
        ? 'İş Bedeli'
        : heading,
  );
  return (sold >= 0 && below.every(isOne)) || below.every(isProven)
    ? { ...sheet, rows: rows.with(headerRow, named) }
    : sheet;
}

const WORKS_PRICE = /^(?:(?:hizmet|islem|seans|randevu|muayene|tedavi|bakim) )?fiyati?$|^aylik$/;
const SERVED = /^(?:hasta|danisan|muvekkil|musteri|ogrenci|kursiyer|cocuk)(?: |$)/;
const SETTLES = /^(?:odenen|odeme|alinan|tahsil\w*|kalan|iskonto|indirim)(?: (?:tutar|ucret)i?)?$/;

/** "Tedavi Tutarı", "Plan Tutarı" */
const WORKS_AMOUNT =
  /^(?!(?:toplam|genel|net|brut|birim|taksit|fatura|siparis|police|dosya|dava|icra|takip|alacak|borc|kredi|tazminat|talep|kira|depozito|avans|masraf|harc)\b)[a-z]+(?: [a-z]+)? tutari$/;
/** Nobody but a patient or a pupil has one. */
const SERVICE = /^(?:tedavi|muayene|seans|terapi|ders)\b/;

/** "Fiyat" and "Tedavi Tutarı" are a client's fee where he pays it, or is let off a part of it, and nothing counts pieces. */
export function withFeesSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(nounOf);
  const isAmount = (text: string) =>
    WORKS_AMOUNT.test(text) && !SETTLES.test(text) && !matchColumn(text, false) && !kindNamed(text);
  const price = texts.findIndex((text) => WORKS_PRICE.test(text) || isAmount(text));
  const others = texts.filter((text, column) => column !== price && !SETTLES.test(text));
  const isFee =
    texts.some((text) => SETTLES.test(text)) &&
    (SERVICE.test(texts[price] ?? '') || texts.some((text) => SERVED.test(text))) &&
    !others.some((text) => QUANTITY.test(text) || /^siparis\b|\b(?:tutar|toplam|ucret|bedel)i?$/.test(text));
  return price < 0 || !isFee
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, headings.with(price, withNoun(headings[price], 'Ücret'))) };
}

/** The days of a column that a spreadsheet shows as plain numbers. */
export function withDaysWritten(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const dated = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .map((row, at) => layoutOf(row, at).mapping.date);
  const headerRow = dated.findIndex((column) => column !== undefined);
  const column = dated[headerRow] ?? -1;
  return rows.some((row, at) => at > headerRow && dayNumbered(row[column]))
    ? {
        ...sheet,
        rows: rows.map((row, at) => {
          const day = at > headerRow && dayNumbered(row[column]);
          return day ? row.with(column, day) : row;
        }),
      }
    : sheet;
}

/** When a bill was opened, or a week began, where a list has no other day. */
const OPENED = /^(?:acilis|hafta|acilis saati|zaman)$/;

/** "Açılış" and "Kapanış" of a table's bill are days where days stand below them. */
export function withOpenedNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  if (datedHeadingsOf(rows) >= 0) return sheet;
  const columnOf = (row: Row, at: number) =>
    row.findIndex(
      (cell, column) =>
        OPENED.test(normalizeImportText(cell)) && readDate(rows[at + 1]?.[column] ?? null) !== null,
    );
  const found = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).map(columnOf);
  const headerRow = found.findIndex((column) => column >= 0);
  const headings = rows[headerRow] ?? [];
  return headerRow < 0
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, Array.from(headings).with(found[headerRow] ?? 0, 'Tarih')) };
}

/** Empties the rows in which the next page of a printed list repeats its headings: they are no text of a column. */
export function withHeadingsOnce(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex(
      (row, at) =>
        row.filter(cellText).length > 2 &&
        (layoutOf(row, at).mapping.date !== undefined ||
          row.some((cell) => OF_MONTH.test(normalizeImportText(cell)))),
    );
  const [first = '', ...others] = (rows[headerRow] ?? []).map(cellText);
  const isRepeated = (row: Row, at: number) =>
    at > headerRow &&
    cellText(row[0]) === first &&
    others.every((text, column) => cellText(row[column + 1]) === text) &&
    !isOfAnother(rows, headerRow, at);
  return headerRow >= 0 && rows.some(isRepeated)
    ? { ...sheet, rows: rows.map((row, at) => (isRepeated(row, at) ? [] : row)) }
    : sheet;
}

const WITH_VAT = /\b(?:kdv|vergi|vergiler) dahil\b(?! (?:mi|durumu))|^kdv ?li\b/;
/** What an invoice comes to has its VAT in it, unless something else does. */
const COMES_TO = /^(?:odenecek(?: toplam)? tutar|(?:genel |fatura |belge )?toplam(?: tutar| bedel)?i?)$/;
/** Per cent: what is to be paid of a VAT of 20 once its buyer has withheld nine, seven, four, three or two tenths of it. */
const LEFT_OF_VAT = [2, 6, 12, 14, 16];

/** Adds the VAT that a list tells by its amounts with it and without it alone: by what was sold, bought or both. */
export function withVatBetween(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const isWhole = (heading: Cell) => WITH_VAT.test(normalizeImportText(heading));
  const mayBeWhole = (heading: Cell) => isWhole(heading) || COMES_TO.test(normalizeImportText(heading));
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => row.some(mayBeWhole) && layoutOf(row, at).mapping.date !== undefined);
  const headings = rows[headerRow] ?? [];
  const { amount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  if (headerRow < 0 || vat !== undefined || vatRate !== undefined || rateColumns(headings).length)
    return sheet;
  const kinds = kindColumns(rows, headerRow).filter((one) => !isWhole(one.heading));
  const sold = kinds.filter(isIncome);
  const added = headings.flatMap((title, whole) => {
    if (!mayBeWhole(title) || whole === amount) return [];
    const taxOf = (row: Row, base: readonly { column: number }[]): Decimal | null => {
      const [all, net] = [readNumber(row[whole] ?? null).value, sumIn(row, base)];
      const tax = net && all?.minus(net);
      // What was paid of a total may be all of it; of an amount that is named so some have no VAT.
      const isNamed = base.every(
        ({ column }) => column === amount || kinds.some((one) => one.column === column),
      );
      if (!tax || net.isZero()) return null;
      return (isNamed && (tax.isZero() || isShareOfBill(tax, net))) || isVatInLira(tax, net) ? tax : null;
    };
    const filled = rows.slice(headerRow + 1).filter((row) => readNumber(row[whole] ?? null).value);
    // A café's service or an older debt may be a tenth of the price, too.
    const others = headings.flatMap((_, column) =>
      column !== whole && column !== amount && holdsAmounts(filled, column) ? [{ column }] : [],
    );
    const isSumWith = (columns: readonly { column: number }[]) =>
      filled.every((row) =>
        (sumIn(row, [{ column: amount ?? -1 }, ...columns]) ?? ZERO).eq(numberIn(row, whole)),
      );
    const isSum = others.length > 0 && [others, ...others.map((one) => [one])].some(isSumWith);
    if (!isWhole(title) && isSum) return [];
    const isOneEach = filled.every(
      (row) => kinds.filter(({ column }) => !numberIn(row, column).isZero()).length === 1,
    );
    // 1.000 by card beside 100 in cash are no base and its VAT.
    const singles = headings.flatMap((heading, column) =>
      PAID_BY.test(normalizeImportText(heading)) ? [] : [[{ column }]],
    );
    // "Toplam" may be that of several columns, or of whichever a row has.
    const bases = isWhole(title) ? [...singles, sold, isOneEach ? kinds : []] : [[{ column: amount ?? -1 }]];
    const taxesOf = (columns: readonly { column: number }[]) => filled.map((row) => taxOf(row, columns));
    const base =
      bases.find((columns) => {
        const taxes = taxesOf(columns);
        return taxes.some((tax) => tax?.gt(0)) && taxes.every(Boolean);
      }) ??
      // An invoice of several rates stands among others.
      bases.find((columns) => {
        const taxed = taxesOf(columns).filter((tax) => !tax?.isZero());
        const isAmount = columns.length === 1 && columns[0]?.column === amount;
        return isAmount && taxed.filter(Boolean).length * 2 > taxed.length;
      });
    if (!base) return [];
    const sides = new Set(
      base.map(({ column }) => {
        const own = kinds.find((one) => one.column === column);
        return own ? isIncome(own) : null;
      }),
    );
    const isOf = (isReceived: boolean) => sides.size === 1 && sides.has(isReceived);
    const heading = isOf(true) ? 'Gelir KDV' : isOf(false) && sold.length ? 'Gider KDV' : 'KDV';
    const ofSeveralRates = (row: Row) => {
      const [all, net] = [numberIn(row, whole), sumIn(row, base) ?? ZERO];
      const tax = all.minus(net);
      if (!isWhole(title) && isVatInLira(tax, net, LEFT_OF_VAT)) return null;
      return tax.gt(0) && tax.lte(net.times(MOST_TAXES).div(HUNDRED).plus(ROUNDED)) ? tax : null;
    };
    return [{ heading, cellOf: (row: Row) => (taxOf(row, base) ?? ofSeveralRates(row))?.toNumber() }];
  });
  const once = added.filter(({ heading }, at) => added.findIndex((one) => one.heading === heading) === at);
  return withColumns(sheet, headerRow, once);
}

/** Goods and costs may have their VAT in a column each: the last of a side gets what they come to. */
export const withSideVatsSummed = (sheet: SheetData): SheetData =>
  withVatsSummed(withVatsSummed(withVatsNamed(sheet), 'sales'), 'costs');

/** Only its user knows on which side a list's columns are. */
const areOfUser = (kinds: readonly KindColumn[]): boolean => kinds.every(({ kind }) => !kind);

/** Where all of a list is on one side, "Gider KDV" is the VAT of its amount, or of what its columns come to. */
export function withOnlyVatNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const last = headings.findLastIndex(sideOfVat);
  const { amount, expenseAmount, vat } = layoutOf(headings, headerRow).mapping;
  if (last < 0 || vat !== undefined || expenseAmount !== undefined) return sheet;
  const kinds = kindColumns(rows, headerRow);
  const taxed = rows.slice(headerRow + 1).filter((row) => !numberIn(row, last).isZero());
  const isVatIn = (column: number) =>
    taxed.every((row) => {
      const [vat, whole] = [numberIn(row, last), numberIn(row, column)];
      return isVatInLira(vat, whole) || isVatInLira(vat, whole.minus(vat));
    });
  const isProven =
    amount === undefined
      ? kinds.length > 0 || (taxed.length > 0 && headings.some((_, column) => isVatIn(column)))
      : isVatIn(amount);
  return isProven && areOfUser(kinds) && new Set(headings.map(sideOfVat)).size === 2
    ? { ...sheet, rows: rows.with(headerRow, headings.with(last, 'KDV')) }
    : sheet;
}

/** The VAT of a list's only amount has to be known before it is taken off that. */
export const withLoneVatNamed = (sheet: SheetData): SheetData =>
  kindColumns(sheet.rows, datedHeadingsOf(sheet.rows)).length ? sheet : withOnlyVatNamed(sheet);

/** "Malzeme KDV" is that of the column "Malzeme" where it is a rate's share of it. */
function withVatsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const baseOf = (heading: Cell) => OWN_VAT.exec(normalizeImportText(heading))?.[1];
  if (!headings.some(baseOf)) return sheet;
  const kinds = kindColumns(rows, headerRow);
  const isOfUser = areOfUser(kinds);
  const named = headings.map((heading, column) => {
    const base = baseOf(heading);
    const own = kinds.find((one) => (one.kind || isOfUser) && normalizeImportText(one.heading) === base);
    const taxed = rows.slice(headerRow + 1).filter((row) => !numberIn(row, column).isZero());
    return own &&
      taxed.length > 0 &&
      taxed.every((row) => isVatInLira(numberIn(row, column), numberIn(row, own.column)))
      ? `${own.kind && SALES_KINDS.includes(own.kind) ? 'Gelir' : 'Gider'} KDV`
      : heading;
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}

function withVatsSummed(sheet: SheetData, side: 'sales' | 'costs'): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const named = (sheet.rows[headerRow] ?? []).flatMap((heading, column) =>
    sideOfVat(heading) === side ? [column] : [],
  );
  const last = named.at(-1);
  if (last === undefined || named.length < 2) return sheet;
  const sumIn = (row: Row, columns: readonly number[]): Decimal =>
    columns.reduce((sum, column) => sum.plus(numberIn(row, column)), D(0));
  const below = sheet.rows.slice(headerRow + 1);
  // "İndirilecek KDV" may be what the others make already.
  const isSum = (one: number) => {
    const others = named.filter((column) => column !== one);
    return below.every((row) => numberIn(row, one).eq(sumIn(row, others)));
  };
  const parts = named.filter((column) => !isSum(column));
  const summed = (row: Row): Row =>
    Array.from({ length: Math.max(row.length, last + 1) }, (_, column) =>
      column === last ? sumIn(row, parts).toNumber() : named.includes(column) ? undefined : row[column],
    );
  const rows = sheet.rows.map((row, at) =>
    at > headerRow && named.some((column) => cellText(row[column])) ? summed(row) : row,
  );
  if (!parts.length) return sheet;
  // Each goes on telling what its own column bears.
  const own = parts.map((column) => {
    const values = new Map(rows.map((row, at) => [row, sheet.rows[at]?.[column]]));
    return { heading: WITHIN, cellOf: (row: Row) => values.get(row) ?? null };
  });
  return withColumns({ ...sheet, rows }, headerRow, own);
}

/** What came back, was taken off or is charged for the service may by chance be a rate's share of what is left. */
const TAKEN_OFF =
  /^(?!.*\b(?:kdv|vergi\w*)\b).*\b(?:iade|iskonto|indirim|komisyon|kargo|kesinti|servis|garsoniye|(?:ucret|bedel)i$)/;

/**
 * Names the VAT where it is a rate's share of the amount, and a third column what both come to, or "Vergiler" heads it: in a
 * table of a year's months these are the taxes that were paid.
 */
export function withProvenVat(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow, mapping } = detectBookImportLayout(rows) ?? {};
  const { amount, expenseAmount = -1, vat, vatRate } = mapping ?? {};
  if (headerRow === undefined || amount === undefined || vat !== undefined || vatRate !== undefined)
    return sheet;
  const headings = rows[headerRow] ?? [];
  const used = new Set(Object.values(mapping ?? {}));
  const baseOf = (row: Row) => numberIn(row, numberIn(row, amount).isZero() ? expenseAmount : amount);
  const isNear = (a: Decimal, b: Decimal) => a.minus(b).abs().lte(ROUNDED);
  const below = rows.slice(headerRow + 1);
  const proven = headings.findIndex((_, column) => {
    const taxed = below.filter((row) => numberIn(row, column).gt(0));
    return (
      !used.has(column) &&
      !TAKEN_OFF.test(normalizeImportText(headings[column])) &&
      !isOrdinaryCost(normalizeImportText(headings[column])) &&
      taxed.length > 0 &&
      taxed.every((row) => isVatInLira(numberIn(row, column), baseOf(row))) &&
      (normalizeImportText(headings[column]) === 'vergiler' ||
        headings.some((_, whole) =>
          taxed.every((row) => isNear(baseOf(row).plus(numberIn(row, column)), numberIn(row, whole))),
        ))
    );
  });
  return proven < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, headings.with(proven, 'KDV')) };
}

/** By months, "2024 Satış" beside "2025 Satış" is there to compare; on a day dues of both years may be paid. */
export function withoutOtherYears(
  sheet: SheetData,
  period: { startDate: string; endDate: string },
): SheetData {
  const { rows } = sheet;
  const own = [period.startDate.slice(0, 4), period.endDate.slice(0, 4)];
  const yearIn = (cell: Cell) => /^(?:(20\d\d)\s.*\D|\D.*\s(20\d\d))$/.exec(cellText(cell).trim());
  const yearOf = (cell: Cell) => yearIn(cell)?.slice(1).find(Boolean);
  const isOther = (cell: Cell) => !own.includes(yearOf(cell) ?? own[0] ?? '');
  const at = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.some(isOther) && row.some((cell) => own.includes(yearOf(cell) ?? '')));
  const headings = rows[at];
  const isByMonth = headings?.some((cell) => /^(?:ay|aylar|donem)$/.test(normalizeImportText(cell)));
  if (!headings || !isByMonth || !isHeadings(headings)) return sheet;
  return {
    ...sheet,
    rows: rows.with(
      at,
      headings.map((cell) => (isOther(cell) ? 'Önceki yıl' : cell)),
    ),
  };
}

const RECEIVED = /^(?:tahsil edilen|toplanan|alinan) (aidat|kira|bagis|ucret)(?:i|si|lar|lari)?$/;
const OVERDUE = /^(?:geciken|gecikmis|odenmeyen|odenmemis|bekleyen|tahsil edilmeyen|tahsil edilemeyen)\b/;

/** "Tahsil edilen aidat" beside what is overdue is what came in; beside "Aidat" it is how much of it was paid. */
export function withReceivedNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.some((cell) => RECEIVED.test(normalizeImportText(cell))));
  const headings = rows[headerRow] ?? [];
  const texts = headings.map(normalizeImportText);
  const column = texts.findIndex((text) => RECEIVED.test(text));
  const [, noun = ''] = RECEIVED.exec(texts[column] ?? '') ?? [];
  const isAsked = (text: string, at: number) =>
    at !== column &&
    (new RegExp(`\\b${noun}(?!c)`).test(text) || /^(?:brut|tutar|tahakkuk)/.test(text)) &&
    !OVERDUE.test(text);
  return column < 0 || texts.some(isAsked)
    ? sheet
    : {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((cell, at) =>
            at === column
              ? cellText(cell).split(' ').at(-1)
              : OVERDUE.test(texts[at] ?? '')
                ? 'Kalan borç'
                : cell,
          ),
        ),
      };
}

/** What was owed or paid beside it: "Alınan" is a part of that, or what customers took. */
const OWED_OR_PAID =
  /^(?:(?:is |toplam )?(?:ucret|tutar|bedel|fiyat)i?|toplam|oden\w*|kalan|borc\w*|bakiye)$/;

/** How many there were of what was paid for. */
export const COUNTED = /\b(?:sayisi|adet|adedi|miktari?|saati?|seans|ders|gun|sayfa|kelime|karakter|vurus)$/;
/** Goods are taken, too, and come from suppliers. */
const OF_GOODS =
  /\b(?:firma|cari|satici|tedarikci|toptanci|uretici|mustahsil|mal|malin|urun|cins|cinsi|adet|miktar|kg|kilo)\b/;
const NO_MONEY = /^(?:tarih|gun|yil)|\b(?:no|numarasi?|sira)$/;

/** Whoever lists his customers says with "Alınan" what they paid; beside suppliers it is what was bought, and alone either. */
export function withTakenNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const column = texts.findIndex((text) => /^(?:alinan|gelen)$/.test(text));
  if (column < 0 || texts.some((text) => OWED_OR_PAID.test(text))) return sheet;
  const isOfCustomers = texts.some((text) =>
    [/^(?:musteri|veli)\b/, PAYER, CLIENT].some((one) => one.test(text)),
  );
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isLone = texts.every(
    (text, at) => at === column || NO_MONEY.test(text) || COUNTED.test(text) || !holdsMoney(below, at, texts),
  );
  // Beside other money "Gelen" says itself that it came in.
  const isPaid = isLone
    ? isOfCustomers || !texts.some((text) => OF_GOODS.test(text))
    : isOfCustomers && texts[column] === 'alinan';
  if (!isPaid) return sheet;
  return {
    ...sheet,
    rows: rows.with(headerRow, headings.with(column, isLone ? 'Tutar' : 'Tahsilat')),
  };
}
