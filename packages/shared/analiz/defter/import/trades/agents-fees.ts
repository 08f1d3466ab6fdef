// Who sells others' homes earns the commission: the VAT beside it is a rate's share of that, and of no price.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, layoutOf } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isOrderList } from '../orders/order-prices.ts';
import { HANDED_ON, payoutBesideVat } from '../orders/taken-off.ts';
import { OF_GOODS } from './cost-beside.ts';

const FEE =
  /\bkomisyon(?:u|lari|um|umuz)?(?: (?:tutar|bedel|ucret)i)?$|^(?:hizmet|aracilik|danismanlik) (?:bedel|ucret|tutar)i$/;
const PROPERTY = /^(?:gayrimenkul|tasinmaz|mulk|portfoy)\b/;
const HOME = /^(?:adres|daire|konut|ev|villa|arsa|tapu|parsel|kiraci|kiralayan)\b/;
/** Whoever lets his own is kept a commission. */
const GUEST = /^(?:misafir|konuk|konaklama|rezervasyon|gece)\b|\bgelir/;
const VAT = /^(?:hesaplanan )?kdv(?! (?:dahil|haric|oran))/;
/** What its client paid of the commission. */
const WHOLE = /^(?:genel )?toplam\b(?!.*\b(?:kesinti|kesilen|gider|masraf))|^fatura tutari$/;
const RATE = /\b(?:oran|kdv|%)/;

/** By their NACE codes, estate agents, insurance brokers, wholesale agents and agencies for staff live by commissions. */
const AGENT = /^(?:461|662|6831|78)/;
const OURS = /\bkomisyonum/;

/** Names the commission as the amount, and what the home cost as a price. */
export function withAgentsFees(sheet: SheetData, naceCode: string | null | undefined): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const { amount, vat = texts.findIndex((text) => VAT.test(text)) } = layoutOf(headings, headerRow).mapping;
  const fee = texts.findIndex((text) => FEE.test(text));
  const isAgent = AGENT.test(naceCode?.replace(/\D/g, '') ?? '') || OURS.test(texts[fee] ?? '');
  // Of goods a marketplace keeps the commission.
  const isShop = isOrderList(headings) || texts.some((text) => OF_GOODS.test(text) || GUEST.test(text));
  if (fee < 0 || isSaidOf(sheet) || (!isAgent && (amount !== undefined || vat < 0 || isShop))) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const taxed = below.filter((row) => numberIn(row, vat).gt(0));
  const isWhole = (column: number) =>
    (isAgent || WHOLE.test(texts[column] ?? '')) &&
    taxed.length > 0 &&
    taxed.every((row) => numberIn(row, fee).plus(numberIn(row, vat)).eq(numberIn(row, column)));
  // A seller may add up a marketplace's commission and its VAT as well.
  const isBetween =
    texts.some((text) => HOME.test(text)) ||
    [/^alici\b/, /^satici\b/].every((one) => texts.some((text) => one.test(text)));
  const isOwn =
    isAgent ||
    texts.some((text) => PROPERTY.test(text)) ||
    (isBetween && texts.some((_, column) => isWhole(column)));
  if ((!isAgent && !taxed.length) || !isOwn) return sheet;
  if (!taxed.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, fee)))) return sheet;
  const isPrice = (column: number) =>
    column !== fee &&
    column !== vat &&
    !isWhole(column) &&
    !RATE.test(texts[column] ?? '') &&
    holdsAmounts(below, column) &&
    below.every((row) => numberIn(row, column).gte(numberIn(row, fee)));
  const prices = texts.flatMap((_, column) => (isPrice(column) ? [column] : []));
  const [price, another] = prices;
  return price === undefined || another !== undefined
    ? sheet
    : {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings
            .with(fee, 'Mal hizmet tutarı')
            .with(price, 'İşlem fiyatı')
            // Of the commission, not of the VAT.
            .map((heading, column) => (texts[column] === 'oran' ? 'Komisyon oranı' : heading)),
        ),
      };
}

const FARMER = /^(?:mustahsil|ciftci)\b(?!.* (?:no|tc|tckn|vkn)\b)/;
const COMMISSION = /\bkomisyon/;

/**
 * Who pays several farmers what his commission leaves of a sale has sold for them: nothing else that he takes off is his.
 * Of a single name it may be the farmer's own list.
 */
export function withFarmersSales(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const farmer = texts.findIndex((text) => FARMER.test(text));
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const farmers = new Set(below.map((row) => normalizeImportText(row[farmer])).filter(Boolean));
  if (farmer < 0 || farmers.size < 2) return sheet;
  const paidOn = headings.map((heading, column) =>
    HANDED_ON.test(texts[column] ?? '') ? 'Ödenen' : heading,
  );
  const payout = payoutBesideVat(rows.with(headerRow, paidOn), headerRow);
  const fee = payout?.parts.find((column) => COMMISSION.test(texts[column] ?? ''));
  if (!payout || fee === undefined) return sheet;
  const { whole, paid, parts, vatOfCharges = -1 } = payout;
  const named = headings.map((heading, column) => {
    if (column === fee) return 'Komisyon geliri';
    if (column === vatOfCharges) return 'Gelir KDV';
    if (column === whole) return 'İşlem fiyatı';
    return column === paid || parts.includes(column) ? '' : cellText(heading);
  });
  return { ...sheet, rows: rows.with(headerRow, named) };
}
