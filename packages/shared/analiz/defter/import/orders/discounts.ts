// Lists of documents may print an amount before its discount; the book records what was really asked for.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, VAT_RATES, VAT_RATES_OF_TODAY } from '../../../../sheets/vat-rates.ts';
import { readRate } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { datedHeadingsOf, detectBookImportLayout, holdsVat } from '../headings/layout.ts';
import { SUMS } from '../kinds/kind-column.ts';
import { nounOf, VAT_REMARK, WITHOUT_VAT } from '../kinds/vat-remarks.ts';
import { waysOfPayment } from '../vat/vat-of-rates.ts';

const DISCOUNT =
  /^(?:(?:toplam|satir|fatura|genel|belge|satis|alis) )*(?:iskonto|indirim|(?:iptal (?:ve )?)?iade|(?:iade (?:ve )?)?iptal)(?:su|si|i|ler|lar)?(?: (?:tutari?|toplami?|bedeli?))?$/;
/** "Kardeş İndirimi", "Yapılan İndirim": whatever it was given for; what the state lets off is none of a price. */
const OWN_DISCOUNT =
  /^(?!dusulen\b|.*\b(?:kdv|vergi|s[gs]k|prim|stopaj|oran)\w*\b)(?:\w+ ){1,3}(?:iskonto|indirim)(?:su|i|ler|leri)?(?: (?:tutari?|toplami?|bedeli?))?$/;
export const isDiscount = (heading: Cell): boolean =>
  [DISCOUNT, OWN_DISCOUNT].some((name) => name.test(nounOf(heading)));

/** Of one piece, or before the sale: where one piece was sold it equals the amount and proves nothing. */
export const OF_PIECE = /\b(?:birim|liste|etiket|piyasa)\b/;
const PIECES = /^(?:toplam )?(?:miktar|adet)i?$/;
const PRICE_OF_ONE = /^(?:birim|adet) (?:satis )?fiyati?$/;
/** Those of today first: 18 % of a price may be 20 % of what its discount leaves. */
const RATES_IN_TURN = [VAT_RATES_OF_TODAY, VAT_RATES.filter((rate) => !VAT_RATES_OF_TODAY.includes(rate))];
const ROUNDED = 0.03;

const numberIn = (row: Row, column: number): Decimal | null => readNumber(row[column] ?? null).value;
const isNear = (a: Decimal, b: Decimal) => a.minus(b).abs().lte(ROUNDED);

/**
 * The column of discounts, and whether the amounts still have them: their VAT tells, or a column that holds what is
 * left. `null` where nothing does.
 */
export function discountsIn(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1, vat = -1, vatRate = -1 }: BookImportMapping,
): { column: number; heading: string; isInAmount: boolean | null } | null {
  const headings = rows[headerRow] ?? [];
  const column = headings.findIndex(isDiscount);
  // Reckoned from the amount it proves nothing of it.
  const isOwnVat = !String(headings[vat]).endsWith(WITHOUT_VAT);
  const found = rows.slice(headerRow + 1).flatMap((row) => {
    const [whole, off] = [numberIn(row, amount), numberIn(row, column)?.abs()];
    return whole?.gt(0) && off?.gt(0) ? [{ row, whole, off, tax: isOwnVat ? numberIn(row, vat) : null }] : [];
  });
  if (column < 0 || amount < 0 || !found.length) return null;
  type Found = (typeof found)[number];
  const isTaxOf = (rates: readonly number[], base: Decimal, tax: Decimal | null) =>
    tax?.gt(0) === true && isVatInLira(tax, base, rates, ROUNDED);
  const most = (test: (one: Found) => boolean) => found.filter(test).length * 2 > found.length;
  const others = Array.from(headings, (_, other) => other);
  /** Some other column has it in each row, with the VAT or without. */
  const isPrinted = (baseOf: (one: Found) => Decimal, among = others) =>
    among.some(
      (other) =>
        ![amount, column, vat].includes(other) &&
        found.every((one) => {
          const printed = numberIn(one.row, other);
          const base = baseOf(one);
          const { value: rate } = readRate(vat < 0 ? (one.row[vatRate] ?? null) : null);
          const tax = one.tax ?? base.times(rate ?? 0);
          return printed && (isNear(printed, base) || isNear(printed, base.plus(tax)));
        }),
    );
  const ofWhole = others.filter((other) => !OF_PIECE.test(normalizeImportText(headings[other])));
  const columnOf = (pattern: RegExp) =>
    headings.findIndex((heading) => pattern.test(normalizeImportText(heading)));
  const [pieces, priceOfOne] = [columnOf(PIECES), columnOf(PRICE_OF_ONE)];
  const isPriced = (baseOf: (one: Found) => Decimal) =>
    found.every((one) => {
      const [count, price] = [numberIn(one.row, pieces), numberIn(one.row, priceOfOne)];
      return count && price && isNear(count.times(price), baseOf(one));
    });
  // In cash and by card, or now and later.
  const isPaid = (baseOf: (one: Found) => Decimal) =>
    waysOfPayment(headings, amount).some(
      (ways) =>
        ways.length > 1 &&
        found.every((one) =>
          isNear(
            ways.reduce((sum, way) => sum.plus(numberIn(one.row, way) ?? ZERO), ZERO),
            baseOf(one),
          ),
        ),
    );
  const less = ({ whole, off }: Found) => whole.minus(off);
  const proofs = [
    ...RATES_IN_TURN.flatMap((rates) => [
      most((one) => isTaxOf(rates, less(one), one.tax) && !isTaxOf(rates, one.whole, one.tax)),
      most((one) => isTaxOf(rates, one.whole, one.tax) && !isTaxOf(rates, less(one), one.tax)),
    ]),
    isPriced(({ whole }) => whole) || isPrinted(less) || isPaid(less),
    isPriced(({ whole, off }) => whole.plus(off)) ||
      isPrinted(({ whole, off }) => whole.plus(off)) ||
      isPaid(({ whole }) => whole) ||
      // A sum that was added is printed by what it adds.
      (cellText(headings[amount]) !== SUMS.received && isPrinted(({ whole }) => whole, ofWhole)),
  ];
  const first = proofs.indexOf(true);
  return { column, heading: cellText(headings[column]), isInAmount: first < 0 ? null : first % 2 === 0 };
}

function withoutDiscountsIn(sheet: SheetData, headerRow: number, amount: number, column: number): SheetData {
  const netOf = (row: Row): Cell => {
    const [whole, off] = [numberIn(row, amount), numberIn(row, column)];
    return whole && off ? whole.minus(off.abs()).toNumber() : row[amount];
  };
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) =>
      at > headerRow && amount < row.length ? row.with(amount, netOf(row)) : row,
    ),
  };
}

/** Takes the discounts out of the amounts that still have them. */
export function withoutDiscounts(sheet: SheetData): SheetData {
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const found = discountsIn(sheet.rows, headerRow, mapping);
  return found?.isInAmount && mapping.amount !== undefined
    ? withoutDiscountsIn(sheet, headerRow, mapping.amount, found.column)
    : sheet;
}

/** Names a discount that is in no amount any more. */
export const namedAsTaken = (heading: Cell): Cell =>
  isDiscount(heading) ? `Düşülen ${cellText(heading).replace(VAT_REMARK, '')}` : heading;

/** The same of a price with its VAT (KDVK 25/a): only what is left of it holds the VAT that was asked for. */
export function withPricesDiscounted(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  for (const [amount, heading] of headings.entries()) {
    const found = holdsVat(heading) && !isDiscount(heading) ? discountsIn(rows, headerRow, { amount }) : null;
    if (found?.isInAmount)
      return withoutDiscountsIn(
        { ...sheet, rows: rows.with(headerRow, headings.map(namedAsTaken)) },
        headerRow,
        amount,
        found.column,
      );
  }
  return sheet;
}

/** What was on the house. */
const GIVEN = /^ikram(?:lar)?(?: (?:edilen|tutari?|bedeli?|toplami?))?$/;

/** What was on the house, and what was let off besides, is a discount where the rows prove that nobody has paid it. */
export function withGiftsTaken(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const given = headings.findIndex((heading) => GIVEN.test(normalizeImportText(heading)));
  if (given < 0) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => numberIn(row, given)?.gt(0));
  const letOff = headings.findIndex(isDiscount);
  const valueIn = (row: Row, column: number) => numberIn(row, column)?.abs() ?? ZERO;
  const offIn = (row: Row) => valueIn(row, given).plus(valueIn(row, letOff));
  const isTakenOff = headings.some((_, whole) =>
    headings.some(
      (_other, paid) =>
        ![whole, letOff, given].includes(paid) &&
        below.every(
          (row) => valueIn(row, paid).gt(0) && valueIn(row, whole).minus(offIn(row)).eq(valueIn(row, paid)),
        ),
    ),
  );
  if (!below.length || !isTakenOff) return sheet;
  const taken = (row: Row): Row =>
    letOff < 0
      ? row
      : row.map((cell, column) =>
          column === letOff ? offIn(row).toNumber() : column === given ? null : cell,
        );
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at === headerRow) return headings.with(given, letOff < 0 ? 'İndirim' : '');
      return at > headerRow ? taken(row) : row;
    }),
  };
}
