// A marketplace calls its sales orders. Elsewhere an order comes before the invoice that counts.
import { normalizeImportText, readDate, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import {
  columnsBehind,
  isBeforeInvoice,
  isPaymentPaper,
  isReturnPaper,
} from '../../../sheets/paper-names.ts';
import { STATE_HEADING } from '../../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { uncountedBy } from '../uncounted.ts';
import { isReturn, kindNamed } from './cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from './columns.ts';
import { datedHeadingsOf, layoutOf } from './layout.ts';
import { withColumns } from './wide-columns.ts';

const isOrder = (cell: Cell) =>
  /^(?:(?:satis|musteri|online|web) )?siparis(?:i|ler|leri)?$|^(?:sales )?orders?$/.test(
    normalizeImportText(cell),
  );
/** What a marketplace keeps, and what it hands over. */
export const OF_MARKETPLACE = /\b(?:komisyon|hakedis|pazar ?yeri)/;

const OF_CUSTOMER = /\b(?:musteri|alici|customer|buyer)/;
const OF_SUPPLIER = /\b(?:tedarikci|satici|uretici|toptanci|supplier|vendor|seller)/;

const NAMES_INVOICE = /fatura|arsiv|invoice/;

const OF_ORDERS = /\b(?:siparis|paket|barkod)/;
const DELIVERED = /\b(?:teslim|kargo)/;

/**
 * "İade" as the state of an order says that its own sale came to nothing. Only where a row like it is the sale does it lower
 * that.
 */
export function withOrdersUndone(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  const below = sheet.rows.slice(headerRow + 1);
  const state = headings.findIndex(
    (heading, column) =>
      STATE_HEADING.test(heading) &&
      !/odeme|tahsil|fatura/.test(heading) &&
      below.some((row) => isReturnPaper(row[column] ?? null)) &&
      !below.some((row) => kindNamed(row[column] ?? null)) &&
      (headings.some((text) => OF_ORDERS.test(text)) ||
        below.some((row) => DELIVERED.test(normalizeImportText(row[column])))),
  );
  if (state < 0) return sheet;
  const contentOf = (row: Row) =>
    row.map((cell, column) => (column === state || readDate(cell) ? '' : cellText(cell))).join('\n');
  const sold = new Set(below.filter((row) => !isReturnPaper(row[state] ?? null)).map(contentOf));
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) =>
      at > headerRow && isReturnPaper(row[state] ?? null)
        ? row.with(state, sold.has(contentOf(row)) ? 'Satış İadesi' : 'İade edildi')
        : row,
    ),
  };
}

/** Only what was sold can be sent back, and bears a commission: then the list's orders are its sales. */
export function withOrdersSold(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  const below = sheet.rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isMarketplace = headings.some((heading) => OF_MARKETPLACE.test(normalizeImportText(heading)));
  const behind = columnsBehind(headings, null);
  const { kind, counterparty = -1 } = layoutOf(headings, headerRow).mapping;
  const column = headings.findIndex((heading, at) => {
    const cells = below.map((row) => row[at] ?? null).filter((cell) => cellText(cell));
    return (
      !behind.has(at) &&
      (kind === undefined || kind === at) &&
      ![heading, ...cells].some((cell) => NAMES_INVOICE.test(normalizeImportText(cell))) &&
      cells.some(isOrder) &&
      (isMarketplace || cells.some(isReturnPaper)) &&
      cells.every(
        (cell) => isOrder(cell) || isReturnPaper(cell) || !(isBeforeInvoice(cell) || kindNamed(cell)),
      )
    );
  });
  if (column < 0) return sheet;
  const party = normalizeImportText(
    headings[counterparty] ?? headings.find((heading) => OF_SUPPLIER.test(normalizeImportText(heading))),
  );
  // Beside a "Firma" it may be what was bought and sent back: its user says which. Whoever ordered sends back, so that it
  // lowers the list's own orders, as a credit note does.
  if (!isMarketplace && party && !OF_CUSTOMER.test(party)) {
    const paperOf = (cell: Cell): Cell =>
      isOrder(cell) ? 'Fatura' : isReturnPaper(cell) && !isReturn(cell) ? 'Credit note' : cell;
    return {
      ...sheet,
      rows: sheet.rows.map((row, at) =>
        at > headerRow && column < row.length ? row.with(column, paperOf(row[column] ?? null)) : row,
      ),
    };
  }
  const spelt = (cell: Cell): Cell => (isOrder(cell) ? 'Satış' : isReturnPaper(cell) ? 'Satış İadesi' : cell);
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at < headerRow || column >= row.length) return row;
      return row.with(column, at === headerRow ? BOOK_IMPORT_COLUMN_LABELS.kind : spelt(row[column] ?? null));
    }),
  };
}

const PRICE = /^(?:(?:siparis|urun|fatura|paket|sepet|toplam|brut) )*(?:tutar|bedel)i?$/;
const SOLD = /\b(?:satis|ciro|hasilat|gelir|iade|matrah|kdv)/;

const VAT_OF_COMMISSION = /^(?:\w+ )?komisyon\w*(?: tutari)? kdv(?:si)?(?: tutari)?$/;

/**
 * The price of an order of which a marketplace keeps a commission is a sale, whatever it is called, and the commission's VAT is
 * none of it.
 */
export function withPricesSold(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const taxed = texts.findIndex((text) => VAT_OF_COMMISSION.test(text));
  const others = texts.filter((_, column) => column !== taxed);
  const [price = -1, another] = texts.flatMap((text, column) => (PRICE.test(text) ? [column] : []));
  const isOfOrders =
    others.some((text) => OF_ORDERS.test(text)) &&
    others.some((text, column) => /^(?:\w+ )?komisyon/.test(text) && column > price);
  if (!isOfOrders) return sheet;
  const isSold =
    price >= 0 &&
    another === undefined &&
    !others.some((text) => SOLD.test(text) || OF_SUPPLIER.test(text.replace(/^satici hakedis\w*/, '')));
  const hasOwnVat = others.some((text) => /\bkdv/.test(text));
  const named = isSold ? headings.with(price, 'Satış Tutarı') : headings;
  return {
    ...sheet,
    rows: sheet.rows.with(headerRow, taxed < 0 || hasOwnVat ? named : named.with(taxed, 'Gider KDV')),
  };
}

const LET_OFF = /\b(?:indirim|iskonto|kupon)/;
/** "Hakediş Ödemesi", "Banka Transferi": the seller's own money. */
const PAID_OUT = /^hakedis\b|^(?:satici|banka)\w* (?:hakedis|odeme|transfer)/;
/** "Kira stopajı" is that of others. */
const TAX_WITHHELD =
  /^(?:e |ticaret |gelir |vergisi |gv |pazaryeri |satis )*stopaj\w*(?: (?:kesinti|tutar|bedel)\w*)?$/;

/**
 * A marketplace's account has a row for each sale and, with a minus, one for each return and each charge, which "Kargo
 * Faturası" or "Platform Hizmet Bedeli" names: these are costs, and what customers sent back lowers the sales.
 */
export function withChargesSpelt(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  const below = sheet.rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const { kind, description } = layoutOf(headings, headerRow).mapping;
  const isSale = (cell: Cell) => normalizeImportText(cell) === 'satis';
  const isBack = (cell: Cell) => isReturnPaper(cell) || LET_OFF.test(normalizeImportText(cell));
  const isCharge = (cell: Cell) =>
    cellText(cell) !== '' &&
    !isSale(cell) &&
    !isBack(cell) &&
    !isPaymentPaper(cell) &&
    !uncountedBy(cell) &&
    [null, 'kkeg'].includes(kindNamed(cell));
  const signOf = (row: Row, amount: number) => readNumber(row[amount] ?? null).value?.comparedTo(0) ?? 0;
  const isSigned = (type: number) =>
    headings.some(
      (_, amount) =>
        below.every((row) => !isSale(row[type] ?? null) || signOf(row, amount) > 0) &&
        below.every((row) => !isBack(row[type] ?? null) || signOf(row, amount) < 0) &&
        below.filter((row) => isCharge(row[type] ?? null) && signOf(row, amount) < 0).length * 2 >
          below.filter((row) => isCharge(row[type] ?? null)).length,
    );
  const type = headings.findIndex(
    (_, at) =>
      (kind === undefined || kind === at) &&
      below.some((row) => isSale(row[at] ?? null)) &&
      below.some((row) => isCharge(row[at] ?? null)) &&
      isSigned(at),
  );
  const isOfOrders = headings.some((heading) => OF_ORDERS.test(normalizeImportText(heading)));
  if (headerRow < 0 || type < 0 || !isOfOrders) return sheet;
  const isMarketplace = [...headings, ...below.map((row) => row[type])].some((cell) =>
    OF_MARKETPLACE.test(normalizeImportText(cell)),
  );
  const spelt = (cell: Cell): Cell => {
    const text = normalizeImportText(cell);
    if (PAID_OUT.test(text)) return 'Ödeme';
    // On account of the seller's own; a shop without a marketplace has withheld it itself.
    if (isMarketplace && TAX_WITHHELD.test(text)) return 'Yıllık gelir vergisi';
    return isBack(cell) ? 'Satış İadesi' : isCharge(cell) ? 'Gider' : cell;
  };
  const named = withColumns(
    sheet,
    headerRow,
    description === undefined ? [{ heading: 'Açıklama', cellOf: (row) => row[type] }] : [],
  );
  return {
    ...named,
    rows: named.rows.map((row, at) =>
      at < headerRow || type >= row.length
        ? row
        : row.with(type, at === headerRow ? BOOK_IMPORT_COLUMN_LABELS.kind : spelt(row[type] ?? null)),
    ),
  };
}
