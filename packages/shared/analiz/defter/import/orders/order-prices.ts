// What buyers pay at a marketplace holds its VAT, whether a list of orders says so or not.
import { type Decimal, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn, readRate } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { VAT_REMARK } from '../kinds/vat-remarks.ts';
import { discountsIn, OF_PIECE } from './discounts.ts';
import { isPartlyBack, withPricesSold } from './sold-orders.ts';
import { payoutIn, withPayoutsNamed } from './taken-off.ts';

const ORDER = /\b(?:siparis|paket)(?:i|in)?(?: (?:no|numara|kod|id)|$)/;
const OF_MARKETPLACE = /\b(?:komisyon|hakedis|pazar ?yeri)/;
const OF_CHARGE = /\b(?:komisyon|kargo|hizmet|kesinti)/;

/** Orders with what a marketplace keeps of them. */
export function isOrderList(headings: Row): boolean {
  const texts = Array.from(headings, normalizeImportText);
  return texts.some((text) => ORDER.test(text)) && texts.some((text) => OF_MARKETPLACE.test(text));
}

/** Such parcels go to consumers, whose prices have the VAT in them; a wholesaler's list may name who carries them, too. */
const OF_PARCELS = /^faturalanacak\b|\b(?:siparis|paket) statu|\bkargo kod/;
const isOfOnlineShop = (headings: Row): boolean => {
  const texts = Array.from(headings, normalizeImportText);
  return (
    texts.some((text) => ORDER.test(text)) &&
    texts.some((text) => OF_PARCELS.test(text)) &&
    !texts.some((text) => /^cari\b/.test(text))
  );
};

/** Also what came back or was let off; neither "İade No" nor "İade Adedi" nor "İndirim %" is money. */
const PAID_BY_BUYER =
  /^(?!.*\b(?:komisyon|kargo|kesinti|hizmet|platform|islem|gider|net|hakedis|stopaj|tarih|oran|kod|no\b|numara|talep|neden|ade[dt]i?$|(?<!indirim )miktar))(?!.*%(?!\d)).*\b(?:satis|tutar|fiyat|bedel|ciro|iade|indirim)/;
/** The price less what was let off. */
const INVOICED = /^faturalanacak (?:tutar|bedel)i?$|^indirimli (?:(?:satis|urun) )?(?:tutar|fiyat|bedel)i?$/;
const LET_OFF = /\b(?:indirim|iskonto|iade)(?!li)/;
const CHARGED = /\b(?:komisyon|hizmet bedeli|platform)/;
const RATES_OF_SERVICES = [18, 20];
const WITHOUT_VAT = /\bkdv (?:haric|siz)|\bkdvsiz\b|\bmatrah/;

/** The column with what its discount leaves of another price; −1 without one. */
function leftOfPrice(rows: readonly Row[], headerRow: number): number {
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const paid = texts.flatMap((text, column) => (PAID_BY_BUYER.test(text) ? [column] : []));
  const letOff = paid.filter((column) => LET_OFF.test(texts[column] ?? ''));
  const prices = paid.filter((column) => !letOff.includes(column));
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const offIn = (row: Row) => letOff.reduce((sum, column) => sum.plus(numberIn(row, column).abs()), ZERO);
  const isLeftOf = (left: number, whole: number) =>
    below.every((row) => numberIn(row, whole).minus(offIn(row)).eq(numberIn(row, left)));
  return below.some((row) => offIn(row).gt(0))
    ? (prices.find((left) => prices.some((whole) => isLeftOf(left, whole))) ?? -1)
    : -1;
}

/** The rows with what is left of their prices after what was let off or came back, unless they are without that already. */
function withoutLetOff(
  rows: readonly Row[],
  headerRow: number,
  { price, letOff, vat }: { price: number; letOff: readonly number[]; vat: number },
): readonly Row[] {
  if (!letOff.length) return rows;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const leftIn = (row: Row) =>
    letOff.reduce((left, column) => left.minus(numberIn(row, column).abs()), numberIn(row, price));
  const payout = payoutIn(rows, headerRow);
  const isPaidOut = (row: Row) =>
    payout?.parts
      .reduce((left, column) => left.minus(numberIn(row, column)), numberIn(row, price))
      .eq(numberIn(row, payout.paid));
  const isVatOnTop = below.every((row) => isVatInLira(numberIn(row, vat), leftIn(row)));
  const bases = rows.map((row, at) =>
    at > headerRow && price < row.length
      ? row.with(price, numberIn(row, price).minus(numberIn(row, vat)).toNumber())
      : row,
  );
  const isLeft =
    (payout?.whole === price && below.every(isPaidOut)) ||
    (!isVatOnTop && discountsIn(bases, headerRow, { amount: price, vat })?.isInAmount === false);
  return rows.map((row, at) => {
    if (at < headerRow || price >= row.length) return row;
    const bare = row.map((cell, column) => (letOff.includes(column) ? '' : cell));
    const left = leftIn(row);
    if (at === headerRow || isLeft || left.eq(numberIn(row, price))) return bare;
    // How much came back is known here.
    return bare.with(price, left.toNumber()).map((cell) => (isPartlyBack(cell) ? 'Teslim edildi' : cell));
  });
}

/** Takes the VAT out of the prices of orders where its amount or its rate stands beside them. */
export function withOrdersNet(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const written = sheet.rows[headerRow] ?? [];
  const isSoldOnline = isOrderList(written) || isOfOnlineShop(written);
  if (!isSoldOnline || written.some((heading) => WITHOUT_VAT.test(normalizeImportText(heading))))
    return sheet;
  const ofSale = Array.from(written, (heading) => {
    const text = normalizeImportText(heading);
    return OF_CHARGE.test(text) ? undefined : matchColumn(text, false);
  });
  const [rate, vat] = [ofSale.indexOf('vatRate'), ofSale.indexOf('vat')];
  const taxed = vat < 0 ? rate : vat;
  if (taxed < 0) return sheet;
  const named = written.findIndex((heading) => INVOICED.test(normalizeImportText(heading)));
  const invoiced = named < 0 ? leftOfPrice(sheet.rows, headerRow) : named;
  const bare = Array.from(written, (heading, column) => {
    if (column === invoiced) return 'Satış Tutarı';
    const isWithin = invoiced >= 0 && PAID_BY_BUYER.test(normalizeImportText(heading));
    return isWithin ? '' : cellText(heading).replace(VAT_REMARK, ' ').trim();
  });
  // What was paid out proves the charges only beside the whole prices.
  const { rows: priced } = withPricesSold(
    withPayoutsNamed({ ...sheet, rows: sheet.rows.with(headerRow, bare) }),
  );
  const texts = Array.from(priced[headerRow] ?? [], normalizeImportText);
  const paidOut = payoutIn(priced, headerRow)?.paid;
  const paid = texts.flatMap((text, column) => (PAID_BY_BUYER.test(text) ? [column] : []));
  const letOff = paid.filter((column) => LET_OFF.test(texts[column] ?? ''));
  const prices = paid.filter((column) => !letOff.includes(column));
  const price = prices.find((column) => !OF_PIECE.test(texts[column] ?? '')) ?? prices[0];
  if (price === undefined) return sheet;
  const rows = withoutLetOff(priced, headerRow, { price, letOff, vat });
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isOnTop = (row: Row) => isVatInLira(numberIn(row, vat), numberIn(row, price));
  // A marketplace charges its commission with VAT, which is no part of the price.
  const taxedRows = below.filter((row) => numberIn(row, vat).gt(0));
  const isVatOf = (column: number) =>
    taxedRows.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, column), RATES_OF_SERVICES));
  const charged = headings.findIndex(
    (heading, column) => CHARGED.test(normalizeImportText(heading)) && isVatOf(column),
  );
  const isOfPrice = taxedRows.some(
    (row) =>
      isVatInLira(numberIn(row, vat), numberIn(row, price).minus(numberIn(row, vat))) ||
      // The 1 % of food's price are 20 % of a low commission, too: then it is the VAT of what stands before it.
      (vat < charged && isOnTop(row)),
  );
  if (vat >= 0 && taxedRows.length && charged >= 0 && !isOfPrice)
    return {
      ...sheet,
      rows: sheet.rows.with(headerRow, written.with(vat, `${cellText(written[charged])} KDV`)),
    };
  if (vat >= 0 && below.filter(isOnTop).length * 2 > below.length) return sheet;
  const shareOf = (row: Row): Decimal => {
    if (vat < 0) return readRate(row[rate] ?? null).value ?? ZERO;
    const base = numberIn(row, price).minus(numberIn(row, vat));
    return base.isZero() ? ZERO : numberIn(row, vat).div(base);
  };
  const netIn = (row: Row): Row => {
    const isTotal = row.some(namesTotal);
    const share = shareOf(row);
    return row.map((cell, column) => {
      if (column !== taxed && !prices.includes(column)) return cell;
      // A total of several rates has no base that could be told.
      if (isTotal) return null;
      const whole = readNumber(row[column === taxed ? price : column] ?? null).value;
      const net = whole && toMoney(whole.div(ONE.plus(share)));
      return (column === taxed && net ? whole.minus(net) : net)?.toNumber();
    });
  };
  const ofSales = headings.with(taxed, 'Satış KDV');
  const told = paidOut === undefined ? ofSales : ofSales.with(paidOut, '');
  return {
    ...sheet,
    rows: rows.map((row, at) => (at === headerRow ? told : at > headerRow ? netIn(row) : row)),
  };
}
