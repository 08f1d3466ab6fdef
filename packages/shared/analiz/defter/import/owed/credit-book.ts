// A shop's credit book has what its customers took, what they paid of it and what each still owes; so has it of its suppliers.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, EARNED } from '../headings/layout.ts';
import { FIRM, SELLER } from '../headings/party-headings.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { OWN_PRICE, PAID_BY } from '../kinds/words.ts';

const CUSTOMER = /^musteri(?:ler)?(?: (?:adi|ismi|unvani)(?: soyadi)?)?$/;
const LEFT = /^(?:kalan|bakiye)(?: (?:borcu?|tutar|bakiye))?$/;
const DEBT = /^borc\b/;
const GOODS = /^(?:veresiye|alisveris(?:i|ler)?|verilen (?:mal|urun)(?:lar|ler)?)(?: tutari?)?$/;
/** Goods or money. */
const TAKEN = /^(?:alinan|aldigi|verilen|borc)(?: (?:mal|urun)(?:lar|ler)?)?$/;
const PAID = /^(?:odeme|odenen|odedigi|tahsilat|alinan)(?:ler)?(?: (?:para|tutar))?$/;
const FEWEST_PROOFS = 2;

/**
 * Whether each customer owes what he owed before, with what he took and without what he paid. A till has one balance, but owes
 * nothing.
 */
function isOwedByEach(
  rows: readonly Row[],
  [whose, taken, paid, left]: [number, number, number, number],
  isDebt: boolean,
) {
  const isLeft = (nameOf: (row: Row) => string) => {
    const owed = new Map<string, Decimal>();
    let proofs = 0;
    const isRight = rows.every((row) => {
      const before = owed.get(nameOf(row));
      const carried = numberIn(row, left).minus(numberIn(row, taken)).plus(numberIn(row, paid));
      owed.set(nameOf(row), numberIn(row, left));
      if (carried.eq(before ?? ZERO)) proofs += 1;
      // He may have owed something when the list begins.
      return before ? carried.eq(before) : carried.gte(ZERO);
    });
    return isRight && proofs >= FEWEST_PROOFS;
  };
  return isLeft((row) => normalizeImportText(row[whose])) && (isDebt || !isLeft(() => ''));
}

/** Names what customers took as sales and what suppliers brought as purchases, and what was paid as the money for these. */
export function withCreditBook(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const listed = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const dayOf = (row: Row = []) => row.map((cell) => readDate(cell ?? null)).find(Boolean) ?? '';
  // A program may show the newest first, and each balance follows the one below it.
  const below = dayOf(listed[0]) > dayOf(listed.at(-1)) ? listed.toReversed() : listed;
  const customer = texts.findIndex((text) => CUSTOMER.test(text));
  const whose = customer < 0 ? texts.findIndex((text) => SELLER.test(text) || FIRM.test(text)) : customer;
  const taken = texts.findIndex((text) => (customer >= 0 && GOODS.test(text)) || TAKEN.test(text));
  if (whose < 0 || taken < 0 || !holdsAmounts(below, taken)) return sheet;
  const paid = texts.findIndex((text, column) => column > taken && PAID.test(text));
  const left = texts.findIndex((text) => LEFT.test(text));
  // Beside a fee it is what was bought for the customer, beside “Nakit” a way to pay.
  const isCost = texts.some(
    (text, column) =>
      OWN_PRICE.test(text) ||
      EARNED.test(text) ||
      (column !== taken && column !== paid && PAID_BY.test(text)),
  );
  const heading = texts[taken] ?? '';
  const isTraded = GOODS.test(heading)
    ? !isCost
    : paid >= 0 && left >= 0 && isOwedByEach(below, [whose, taken, paid, left], DEBT.test(heading));
  // Beside a firm each row may have its own invoice with what was paid of that.
  const isByInvoice = below.every((row) =>
    numberIn(row, taken).minus(numberIn(row, paid)).eq(numberIn(row, left)),
  );
  if (!isTraded || (customer < 0 && isByInvoice)) return sheet;
  const named = (goods: string, money: string | null): Row => {
    const sold = headings.with(taken, goods);
    return paid < 0 ? sold : sold.with(paid, money);
  };
  if (customer >= 0) return { ...sheet, rows: rows.with(headerRow, named('Satış', 'Tahsilat')) };
  if (SELLER.test(texts[whose] ?? ''))
    return { ...sheet, rows: rows.with(headerRow, named('Alış', 'Kalan Borç')) };
  // Whether a firm buys or sells only the user knows; its payments count for nothing in either case.
  const withGoods = rows.map((row) =>
    taken < row.length && numberIn(row, taken).isZero() && row.some((cell) => readDate(cell ?? null))
      ? row.with(taken, null)
      : row,
  );
  return { ...sheet, rows: withGoods.with(headerRow, named('Tutar', 'Kalan Borç')) };
}
