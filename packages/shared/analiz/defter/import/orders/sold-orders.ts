// A marketplace calls its sales orders. Elsewhere an order comes before the invoice that counts.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import {
  columnsBehind,
  isBeforeInvoice,
  isPaymentPaper,
  isReturnPaper,
} from '../../../../sheets/paper-names.ts';
import { hasFailed, STATE_HEADING } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { uncountedBy } from '../../uncounted.ts';
import { isReturn, kindNamed, numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { datedHeadingsOf, holdsVat, layoutOf } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { nounOf, VAT_REMARK } from '../kinds/vat-remarks.ts';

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

export const ORDER_NO = /\b(?:siparis|paket)(?:i|in)? (?:no|numara|kod|id)/;
const ORDER = ', sipariş ';

/** Where an entry comes from: the file, its row and, where the list has one, the order's number. */
export function sourceReader(fileName: string, rows: readonly Row[], headerRow: number) {
  const column = (rows[headerRow] ?? []).findIndex((heading) => ORDER_NO.test(normalizeImportText(heading)));
  return (rowNo: number): string => {
    const order = cellText(rows[rowNo - 1]?.[column] ?? null);
    return `${fileName}, satır ${rowNo}${order && ORDER}${order}`;
  };
}

/** The number of the order of which such a source tells. */
export const orderIn = (source: string | null = ''): string => source?.split(ORDER)[1] ?? '';

const OF_PRICE =
  /^(?!.*\b(?:komisyon|kargo|kesinti|hizmet|platform|net|hakedis|iade|indirim|stopaj|kdv)).*\b(?:satis|tutar|fiyat|bedel|ciro)(?!\w* tarih)/;
const STATE_BACK = /^(?:(?:kismi|kismen|parcali) )?iade(?: (?:edil(?:di|mis)|alindi|tamamlandi))?$/;
const PARTLY_BACK = /^(?:kismi|kismen|parcali) iade\b/;

/** An order's state, whose price still has in it what came back. */
export const isPartlyBack = (cell: Cell): boolean =>
  typeof cell === 'string' && PARTLY_BACK.test(normalizeImportText(cell));

/**
 * "İade" as the state of an order says that its own sale came to nothing, and "Kısmi iade" that it was delivered all the same.
 * Only where another row is the sale does it lower that: one like it, or the same order on an earlier day.
 */
export function withOrdersUndone(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  const below = sheet.rows.slice(headerRow + 1);
  const isBack = (cell: Cell = null) => isReturnPaper(cell) || STATE_BACK.test(normalizeImportText(cell));
  const state = headings.findIndex(
    (heading, column) =>
      STATE_HEADING.test(heading) &&
      !/odeme|tahsil|fatura/.test(heading) &&
      below.some((row) => isBack(row[column])) &&
      !below.some((row) => kindNamed(row[column] ?? null)) &&
      (headings.some((text) => OF_ORDERS.test(text)) ||
        below.some((row) => DELIVERED.test(normalizeImportText(row[column])))),
  );
  if (state < 0) return sheet;
  const orderNo = headings.findIndex((heading) => ORDER_NO.test(heading));
  // What was taken off an order may have a minus, too.
  const price = headings.findIndex((heading) => OF_PRICE.test(heading));
  const textOf = (row: Row, isLeft: (cell: Cell, column: number) => boolean) =>
    row
      .map((cell, at) => (at === state || readDate(cell) || isLeft(cell, at) ? '' : cellText(cell)))
      .join('\n');
  const contentOf = (row: Row) => textOf(row, () => false);
  const orderOf = (row: Row) => textOf(row, (cell, at) => at !== orderNo && readNumber(cell).value !== null);
  const dayOf = (row: Row) => row.map(readDate).find(Boolean) ?? '';
  const sales = below.filter((row) => !isBack(row[state]));
  const sold = new Set(sales.map(contentOf));
  const soldOn = new Map(orderNo < 0 ? [] : sales.map((row) => [orderOf(row), dayOf(row)]));
  const stateOf = (row: Row): Cell => {
    const day = soldOn.get(orderOf(row));
    // Without its number an order that was sent back is one of many alike.
    const isNamed = orderNo >= 0 || isReturnPaper(row[state] ?? null);
    const isOfSale = (isNamed && sold.has(contentOf(row))) || (day !== undefined && day < dayOf(row));
    if (isOfSale || readNumber(row[price] ?? null).value?.isNegative()) return 'Satış İadesi';
    return isPartlyBack(row[state] ?? null) ? 'Kısmen iade' : 'İade edildi';
  };
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) =>
      at > headerRow && isBack(row[state]) ? row.with(state, stateOf(row)) : row,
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
/** Where no other column is one. */
const LONE_PRICE = /^(?:faturalanacak|indirimli) (?:tutar|bedel)i?$|^(?:urun )?fiyati?$/;
/** What was let off is in it no more. */
const LEFT_OF_PRICE = /^(?:fatura|indirimli)/;
const SOLD = /\b(?:satis|ciro|hasilat|gelir|iade|matrah)/;

/** What a marketplace takes besides; no shop sells "Platform hizmet bedeli". */
const CHARGED = /^(?:(?:platform|pazaryeri) )?(?:hizmet|islem|platform) (?:bedel|ucret|kesinti)i?$/;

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
  const pattern = texts.some((text) => PRICE.test(text)) ? PRICE : LONE_PRICE;
  const prices = texts.flatMap((text, column) => (pattern.test(text) ? [column] : []));
  const commission = texts.findLastIndex(
    (text, column) => column !== taxed && /^(?:\w+ )?komisyon/.test(text),
  );
  if (!others.some((text) => OF_ORDERS.test(text)) || commission <= (prices[0] ?? -1)) return sheet;
  const below = sheet.rows.slice(headerRow + 1);
  const isLetOff = (text: string) => LET_OFF.test(text) && !/\b(?:komisyon|kargo)/.test(text);
  const letOff = (row: Row) =>
    texts.reduce((sum, text, column) => (isLetOff(text) ? sum.plus(numberIn(row, column)) : sum), ZERO);
  // Of several prices the one that was invoiced is the sale, or what the discount leaves of the others.
  const isLeftOfAll = (price: number) =>
    below.every((row) =>
      prices.every((other) =>
        [ZERO, letOff(row)].some((off) => numberIn(row, other).minus(off).eq(numberIn(row, price))),
      ),
    );
  const price =
    prices.find((column) => /^fatura/.test(texts[column] ?? '') && column < commission) ??
    prices.find(isLeftOfAll) ??
    -1;
  const isSold =
    price >= 0 &&
    !others.some((text) => SOLD.test(text) || OF_SUPPLIER.test(text.replace(/^satici hakedis\w*/, '')));
  const hasOwnVat = others.some((text) => /\bkdv/.test(text));
  const isLeft =
    LEFT_OF_PRICE.test(texts[price] ?? '') ||
    prices.some((other) => below.some((row) => numberIn(row, other).gt(numberIn(row, price))));
  const told = headings.map((heading, column) => {
    const text = texts[column] ?? '';
    if (isSold && (prices.includes(column) || (isLeft && isLetOff(text)))) return '';
    return CHARGED.test(text) ? `${cellText(heading)} gideri` : heading;
  });
  const named = isSold ? told.with(price, 'Satış Tutarı') : told;
  return {
    ...sheet,
    rows: sheet.rows.with(headerRow, taxed < 0 || hasOwnVat ? named : named.with(taxed, 'Gider KDV')),
  };
}

const LET_OFF = /\b(?:indirim|iskonto|kupon)/;
/** "Hakediş Ödemesi", "Banka Transferi": the seller's own money. */
const PAID_OUT = /^hakedis\b|^(?:satici|banka|para)\w* (?:hakedis|odeme|transfer)|^(?:havale|eft)\b/;
/** "Kira stopajı" is that of others. */
const TAX_WITHHELD =
  /^(?:e |ticaret |gelir |vergisi |gv |pazaryeri |satis )*stopaj\w*(?: (?:kesinti|tutar|bedel)\w*)?$/;

/**
 * A marketplace's account has a row for each sale and, with a minus, one for each return and each charge, which "Kargo
 * Faturası" or "Platform Hizmet Bedeli" names: these are costs, and what customers sent back lowers the sales.
 */
export const withChargesSpelt = (sheet: SheetData): SheetData => withReturnsSpelt(withSignedSpelt(sheet));

function withSignedSpelt(sheet: SheetData): SheetData {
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
        below.filter((row) => isCharge(row[type] ?? null) && signOf(row, amount) < 0).length * 2 >=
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
  const isMarketplace = [...headings, ...below.map((row) => row[type])].some((cell) =>
    OF_MARKETPLACE.test(normalizeImportText(cell)),
  );
  if (headerRow < 0 || type < 0 || !(isOfOrders || isMarketplace)) return sheet;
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
  // "Komisyon" tells what was paid for, and not the goods beside it.
  const described = (row: Row) =>
    description !== undefined && description < row.length && isCharge(row[type] ?? null)
      ? row.with(description, `${cellText(row[description])} ${cellText(row[type])}`.trim())
      : row;
  return {
    ...named,
    rows: named.rows.map((row, at) => {
      if (at < headerRow || type >= row.length) return row;
      return at === headerRow
        ? row.with(type, BOOK_IMPORT_COLUMN_LABELS.kind)
        : described(row).with(type, spelt(row[type] ?? null));
    }),
  };
}

const NAMES_PAPER = /\b(?:fatura|belge|evrak|arsiv|irsaliye)/;

/**
 * Who sends goods back writes their invoice. In a list without invoices that tells sales from returns, customers brought them
 * back.
 */
function withReturnsSpelt(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  const below = sheet.rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const { kind, description, expenseAmount } = layoutOf(headings, headerRow).mapping;
  const cellsIn = (column: number) =>
    below.flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
  const isSale = (cell: Cell) => /^satis(?:lar)?$/.test(normalizeImportText(cell));
  const type = headings.findIndex((_, column) => {
    const cells = cellsIn(column);
    return (
      column !== description &&
      (kind === undefined || kind === column) &&
      cells.some(isSale) &&
      cells.some((cell) => isReturnPaper(cell) && !isReturn(cell)) &&
      cells.every((cell) => kindNamed(cell) !== 'emtia_alis')
    );
  });
  const isBack = (row: Row) => isReturnPaper(row[type] ?? null);
  const isSigned = below.some(
    (row) => !isBack(row) && row.some((cell) => readNumber(cell).value?.isNegative()),
  );
  if (
    headerRow < 0 ||
    type < 0 ||
    isSigned ||
    headings.some((cell) => NAMES_PAPER.test(normalizeImportText(cell)))
  )
    return sheet;
  // What went out beside what came in is told by its type, unless that is read as its text.
  if (expenseAmount !== undefined)
    return withColumns(
      sheet,
      headerRow,
      description === undefined ? [{ heading: 'Açıklama', cellOf: (row) => row[type] }] : [],
    );
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at === headerRow) return row.with(type, BOOK_IMPORT_COLUMN_LABELS.kind);
      return at > headerRow && isBack(row) ? row.with(type, 'Satış İadesi') : row;
    }),
  };
}

const PAID_ORDERS = /\bsiparis|\bodenecek$|\bhizmet bedeli$|^(?:kart sahibi|terminal|uye isyeri)/;

/** "Başarısız" beside an order or a card's payment says that nothing was sold: its seller isn't paid. */
export function withFailuresUndone(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isOfSales = headings.some((text) => OF_MARKETPLACE.test(text) || PAID_ORDERS.test(text));
  const state = headings.findIndex((text) => STATE_HEADING.test(text));
  const isFailed = (row: Row, at: number) =>
    at > headerRow && hasFailed(cellText(row[state]).replace(/^[öÖ]deme(?:si)? /, ''));
  return state >= 0 && isOfSales && rows.some(isFailed)
    ? {
        ...sheet,
        rows: rows.map((row, at) =>
          isFailed(row, at) ? row.with(state, `İptal (${cellText(row[state])})`) : row,
        ),
      }
    : sheet;
}

const CHARGE = /^(?:.* )?(?:komisyon|kargo|kurye|kesinti|hizmet|platform)\w*(?: (?:bedel|ucret|tutar)i?)?$/;

/** Where no other column tells of VAT, "Komisyon (KDV dahil)" is all that was kept of a sale. */
export function withChargesWhole(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const isCharge = (heading: Cell) => holdsVat(heading) && CHARGE.test(nounOf(heading));
  const isTaxed = headings.some(
    (heading) => !isCharge(heading) && /kdv|vergi|stopaj/.test(normalizeImportText(heading)),
  );
  const isOfSales = headings.some((heading) => OF_MARKETPLACE.test(normalizeImportText(heading)));
  return headings.some(isCharge) && isOfSales && !isTaxed
    ? {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((heading) =>
            isCharge(heading) ? cellText(heading).replace(VAT_REMARK, ' ').trim() : heading,
          ),
        ),
      }
    : sheet;
}
