// What buyers pay at a marketplace holds its VAT, whether a list of orders says so or not.
import { type Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { isVatInLira } from '../../../sheets/vat-rates.ts';
import { numberIn, readRate } from './cells.ts';
import { datedHeadingsOf, matchColumn } from './layout.ts';
import { withPricesSold } from './sold-orders.ts';
import { payoutIn, withPayoutsNamed } from './taken-off.ts';
import { VAT_REMARK } from './wide-columns.ts';

const ORDER = /\b(?:siparis|paket)(?:i|in)?(?: (?:no|numara|kod|id)|$)/;
const OF_MARKETPLACE = /\b(?:komisyon|hakedis|pazar ?yeri)/;
const OF_CHARGE = /\b(?:komisyon|kargo|hizmet|kesinti)/;

/** Orders with what a marketplace keeps of them. */
export function isOrderList(headings: Row): boolean {
  const texts = Array.from(headings, normalizeImportText);
  return texts.some((text) => ORDER.test(text)) && texts.some((text) => OF_MARKETPLACE.test(text));
}

/** Parcels go to consumers, whose prices have the VAT in them. */
const OF_PARCELS = /^faturalanacak\b|\b(?:siparis|paket) statu|\bkargo (?:kod|firma|sirket|takip)/;
const isOfOnlineShop = (headings: Row): boolean => {
  const texts = Array.from(headings, normalizeImportText);
  return (
    texts.some((text) => ORDER.test(text)) &&
    texts.some((text) => OF_PARCELS.test(text)) &&
    !texts.some((text) => /^cari\b/.test(text))
  );
};

/** Also what came back or was let off. */
const PAID_BY_BUYER =
  /^(?!.*\b(?:komisyon|kargo|kesinti|hizmet|platform|islem|gider|net|hakedis|stopaj|tarih|oran)).*\b(?:satis|tutar|fiyat|bedel|ciro|iade|indirim)/;
/** The price less what was let off. */
const INVOICED = /^faturalanacak (?:tutar|bedel)i?$/;
const CHARGED = /\b(?:komisyon|hizmet bedeli|platform)/;
const WITHOUT_VAT = /\bkdv (?:haric|siz)|\bkdvsiz\b|\bmatrah/;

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
  const invoiced = written.findIndex((heading) => INVOICED.test(normalizeImportText(heading)));
  const bare = Array.from(written, (heading, column) => {
    if (column === invoiced) return 'Satış Tutarı';
    const isWithin = invoiced >= 0 && PAID_BY_BUYER.test(normalizeImportText(heading));
    return isWithin ? '' : cellText(heading).replace(VAT_REMARK, ' ').trim();
  });
  // What was paid out proves the charges only beside the whole prices.
  const { rows } = withPricesSold(withPayoutsNamed({ ...sheet, rows: sheet.rows.with(headerRow, bare) }));
  const headings = rows[headerRow] ?? [];
  const paidOut = payoutIn(rows, headerRow)?.paid;
  const prices = headings.flatMap((heading, column) =>
    PAID_BY_BUYER.test(normalizeImportText(heading)) ? [column] : [],
  );
  const [price] = prices;
  if (price === undefined) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isOnTop = (row: Row) => isVatInLira(numberIn(row, vat), numberIn(row, price));
  // A marketplace charges its commission with VAT, which is no part of the price.
  const taxedRows = below.filter((row) => numberIn(row, vat).gt(0));
  const isVatOf = (column: number) =>
    taxedRows.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, column)));
  const charged = headings.findIndex(
    (heading, column) => CHARGED.test(normalizeImportText(heading)) && isVatOf(column),
  );
  const isOfPrice = taxedRows.some(
    (row) =>
      isVatInLira(numberIn(row, vat), numberIn(row, price).minus(numberIn(row, vat))) ||
      // A tenth of food's price with its 1 % beside it: that is 10 % of the commission, too.
      (vat !== charged + 1 && isOnTop(row)),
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
  const named = paidOut === undefined ? ofSales : ofSales.with(paidOut, '');
  return {
    ...sheet,
    rows: rows.map((row, at) => (at === headerRow ? named : at > headerRow ? netIn(row) : row)),
  };
}
