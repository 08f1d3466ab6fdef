// What a customer gave of a price, at once or bit by bit: the rows prove it, whatever its columns are called.
import { ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import type { BookImportColumn } from '../headings/columns.ts';
import { datedTable, tableBelow } from '../headings/equations.ts';
import { layoutOf, matchColumn } from '../headings/layout.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, withNoun } from '../kinds/vat-remarks.ts';
import { PAYS_FOR_IT, PLAIN_COST } from '../kinds/words.ts';
import { isOfOthers } from './all-that-came.ts';

const AHEAD = / ?\b(?:on odeme|kapora|kaparo|pesinat|pesin|avans)i?\b ?/g;
/** "Teslimde alınan"; of a wholesaler it is what was bought. */
const RECEIVED = / ?\b(?:al(?:inan|indi|digim|dim)|tahsil\w*|getir(?:digi|di)|yatan)i?\b ?/g;
/** Of a day's takings it was spent; a customer gave it, and a wholesaler got it. */
const PAID = / ?\b(?:oden(?:en|di)|odedi\w*|ver(?:di\w*|ilen))\b ?/g;
/** "Kalan borç", "Alacak" */
export const OWED =
  /^(?:(?:kalan|kaldi|bakiye|borc|alacak|acik)(?:i|u|umuz)?(?: |$))+(?:para|tutar|odeme|ucret)?$/;
const DEBT = /\b(?:borc|alacak)/;
const CLIENT = /^(?:kime|alici|ad soyad|isim|adi? soyadi?)\b/;
export const SELLER = /^(?:toptanci|tedarikci|satici|bayi|kimden|gonderen|uretici)/;
/** Bought of or sold to. */
const FIRM = /^(?:firma|cari)/;
const REMARK = /^(?:not|notlar|aciklama|gun|durum)\b/;
const KNOWN = /^(?:(?:toplam|genel|satis) )*(?:tutar|fiyat|bedel|ucret)i?$|^(?:toplam|para|hesap)$/;

/** "Alınan mal" was bought. */
const isNamed = (text: string, name: RegExp): boolean => {
  const rest = text.replace(name, ' ').trim();
  return rest !== text && !isOrdinaryCost(rest);
};

/** Whether a heading names what was given of a price. */
export const isPaidName = (text: string): boolean =>
  [AHEAD, RECEIVED, PAID].some((name) => isNamed(text, name));

/** Whether a list names of whom was bought, or may do so. */
export const isBoughtOf = (texts: readonly string[]): boolean =>
  texts.some((text) => SELLER.test(text) || FIRM.test(text)) && !texts.some((text) => PAYS_FOR_IT.test(text));

type Table = ReturnType<typeof datedTable>;

const PAPERS: readonly (BookImportColumn | undefined)[] = [
  'documentNo',
  'vat',
  'vatRate',
  'vatWithheld',
  'withholding',
];

/** Also of a list whose file's name tells its month alone. */
export function headedTable(sheet: SheetData): Table {
  const headerRow = headingsRowOf(sheet.rows);
  const { date = -1 } = layoutOf(sheet.rows[headerRow] ?? [], headerRow).mapping;
  return tableBelow(sheet, headerRow, date);
}

/** Workers are given advances, too, and papers have readers of their own. */
export const isOfPapers = (table: Table): boolean =>
  isOfOthers(table) || table.texts.some((text) => PAPERS.includes(matchColumn(text, true)));
/** "Usta", "Eleman" */
export const namesWorker = ({ texts, below }: Table): boolean =>
  texts.some((text, column) => PLAIN_COST.test(text) && !holdsAmounts(below, column));
export const isOther = (table: Table): boolean => isOfPapers(table) || namesWorker(table);

/** A day's "Verilen" was spent: each row has to be somebody's, or that of a car. */
export const areOfJobs = ({ texts, below, day }: Table, money: readonly number[]): boolean =>
  texts.some(
    (text, column) =>
      text &&
      column !== day &&
      !money.includes(column) &&
      !REMARK.test(text) &&
      below.every((row) => cellText(row[column])),
  );

/** Its price, what was given of it and what is still owed; −1 where no column tells it. */
function pricePaidIn(table: Table): { price: number; given: number[]; owed: number } | null {
  const { texts, below, day } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const money = [...texts.keys()].filter(
    (column) => column !== day && textOf(column) && holdsAmounts(below, column),
  );
  const [owed = -1, another] = money.filter((column) => OWED.test(textOf(column)));
  const isOf = (...names: RegExp[]) => texts.some((text) => names.some((name) => name.test(text)));
  const names = [
    AHEAD,
    ...(isOf(SELLER) ? [] : [RECEIVED]),
    // Only who bought something owes the rest of it.
    ...(isOf(PAYS_FOR_IT, CLIENT, SELLER, FIRM) || DEBT.test(textOf(owed)) ? [PAID] : []),
  ];
  const given = money.filter(
    (column) => column !== owed && names.some((name) => isNamed(textOf(column), name)),
  );
  if (!areOfJobs(table, money) || another !== undefined || !given.length || below.length < 2) return null;
  const isAll = (row: Row, price: number) =>
    sumOf(row, given)
      .plus(owed < 0 ? ZERO : numberIn(row, owed))
      .eq(numberIn(row, price));
  const isPaid = (price: number) =>
    owed >= 0 || given.length > 1
      ? below.every((row) => isAll(row, price))
      : below.every((row) => sumOf(row, given).lte(numberIn(row, price))) &&
        below.filter((row) => isAll(row, price)).length * 3 >= below.length;
  const price = money.find((column) => ![owed, ...given].includes(column) && isPaid(column));
  return price === undefined ? null : { price, given, owed };
}

/** Names what was given of a price, and what is left of it, as any list would; several payments are one. */
export function withPricePaidNamed(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const { headerRow, headings, texts } = table;
  const found = headerRow < 0 || isSaidOf(sheet) || isOther(table) ? null : pricePaidIn(table);
  if (!found) return sheet;
  const { price, given, owed } = found;
  const [first = -1, ...others] = given;
  const name = nounOf(headings[price]);
  const isOfParty = isBoughtOf(texts);
  const isKnown =
    matchColumn(name, true) === 'amount' || (!isOfParty && (KNOWN.test(name) || kindNamed(name) !== null));
  const names = new Map([
    [first, isOfParty ? 'Ödenen' : 'Tahsil edilen'],
    [owed, 'Kalan'],
    ...others.map((column) => [column, ''] as const),
    ...(isKnown ? [] : [[price, withNoun(headings[price], isOfParty ? 'Tutar' : 'Ücret')] as const]),
  ]);
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at < headerRow) return row;
      if (at === headerRow) return headings.map((heading, column) => names.get(column) ?? heading);
      return others.length
        ? row.map((cell, column) => {
            if (others.includes(column)) return null;
            return column === first ? sumOf(row, given).toNumber() : cell;
          })
        : row;
    }),
  };
}
