// Beside nothing but the rate of its VAT an amount may hold it: what customers pay over the counter does (KDVK 20), an invoice
// adds it.
import { type Decimal, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { FIRM } from '../../uncounted.ts';
import { readRate } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { PAID_BY } from '../kinds/words.ts';
import { payoutIn } from '../orders/taken-off.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';

/** A heading that says whether the VAT is in the amounts. */
const TELLS_VAT = /\b(?:matrah\w*|haric|dahil|net|kdv ?siz|kdv ?li|vergisiz)\b/;
const BASE = /^(?:kdv )?matrahi?$|^kdv haric (?:tutar|toplam)i?$|^(?:tutar|toplam)i? kdv haric$/;
const OF_INVOICE = /^(?:e )?(?:fatura|arsiv|belge|irsaliye|evrak|makbuz)\b/;
/** The tax office's own list has them without their VAT. */
const OF_TAX_OFFICE = ['belge no', 'kayit turu'];
const AT_COUNTER = /^(?:fis|adisyon|masa|kasa|kasiyer|z|yazar kasa|pos|terminal)(?: (?:no|numarasi|adi?))?$/;
/** "Ak AŞ" ends with it. */
export const OF_FIRM = new RegExp(`${FIRM.source}|\\bas$`);
const PAID_AT_ONCE = /^(?:nakit|pos|(?:k |kredi |banka )?kart(?:i|li)?)$/;
/** Shops, rooms, meals, hairdressers: consumers are shown prices with their VAT. */
const SELLS_TO_CONSUMERS = /^(?:47|55|56|96)/;

/** Only who has a business withholds tax of a fee. */
export const CONSUMER = /^(?:hasta|danisan|ogrenci|kursiyer|veli|misafir|uye|daire)\b/;
export const PAID = /^(?:odenen|alinan|tahsil edilen|tahsilat|tahsil)(?: (?:tutar|ucret|para)i?)?$/;
export const OWED = /^(?:kalan|bakiye|borc)(?:u|si)?(?: (?:borc|tutar|alacak|bakiye)\w*)?$/;

interface Seller {
  bookType: BookType;
  naceCode?: string | null | undefined;
  /** Whether the list has nothing but sales, of which the rates are. */
  sellsAll: boolean;
}

/** Whether its amounts hold the VAT of which a list has only the rate: null where it can't be known, undefined where nobody asks. */
export function holdVatOfRates(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  { bookType, naceCode, sellsAll }: Seller,
): boolean | null | undefined {
  const { vat, vatRate, amount, counterparty = -1 } = mapping;
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  if (vat !== undefined || vatRate === undefined || amount === undefined) return undefined;
  // What a firm paid of a fee lacks the fifth that it withheld, which may be as much as the VAT.
  const mayBeWithheld =
    bookType === 'serbest_meslek' &&
    !headings.some((text) => CONSUMER.test(text)) &&
    rows.some(
      (row, at) => at > headerRow && readRate(row[vatRate] ?? null).value?.eq(WITHHELD_SHARES[0] ?? 0),
    );
  const proven = provenByFigures(rows, headerRow, mapping, !mayBeWithheld);
  if (proven !== null) return proven;
  if (OF_TAX_OFFICE.every((text) => headings.includes(text))) return false;
  // Beside a base that isn't the amount, the amount is something else.
  const isOtherBase = headings.some((text, column) => column !== amount && BASE.test(text));
  const isTold = headings.some((text, column) => (column === amount || !isOtherBase) && TELLS_VAT.test(text));
  // Where something was kept of the price, that proves it, and is asked about with it.
  if (isTold || payoutIn(rows, headerRow)) return undefined;
  // What it paid is its cost; its sales bear no VAT (KDVK md. 17/4-a), and none is taken out of them.
  if (bookType === 'basit_usul') return sellsAll ? undefined : true;
  const below = rows.slice(headerRow + 1).filter((row) => cellText(row[amount]) && !row.some(namesTotal));
  const areAll = (column: number, pattern: RegExp) =>
    below.every((row) => pattern.test(normalizeImportText(row[column])));
  const isInvoiced = headings.some((text) => OF_INVOICE.test(text)) || areAll(counterparty, OF_FIRM);
  const isRetail =
    sellsAll &&
    (SELLS_TO_CONSUMERS.test(naceCode ?? '') ||
      headings.some((text, column) => AT_COUNTER.test(text) || areAll(column, PAID_AT_ONCE)));
  return isRetail === isInvoiced ? null : isRetail;
}

/** The columns that tell what was paid of an amount and what is left, and those that tell how it was paid. */
export function waysOfPayment(row: Row, amount: number): number[][] {
  const headings = Array.from(row, normalizeImportText);
  return [[PAID, OWED], [PAID_BY]].map((names) =>
    headings.flatMap((heading, column) =>
      column !== amount && names.some((name) => name.test(heading)) ? [column] : [],
    ),
  );
}

/**
 * What figures prove: a total or a base stands beside the amounts, what was paid and what is left come to no more than them, or
 * so many pieces cost as much only with their VAT.
 */
function provenByFigures(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1, vatRate = -1, withholding }: BookImportMapping,
  isPaidWhole: boolean,
): boolean | null {
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const numberOf = (row: Row, column: number) => readNumber(row[column] ?? null).value ?? ZERO;
  const taxed = below.flatMap((row) => {
    const { value: rate } = readRate(row[vatRate] ?? null);
    return rate?.gt(ZERO) && !numberOf(row, amount).isZero()
      ? [{ row, rate, whole: numberOf(row, amount) }]
      : [];
  });
  if (!taxed.length) return null;
  // Who paid it in cash and by card, or owes the rest, paid its VAT, too.
  const isAllPaid =
    isPaidWhole &&
    withholding === undefined &&
    waysOfPayment(headings, amount).some(
      (paid) =>
        below.some((row) => paid.some((column) => !numberOf(row, column).isZero())) &&
        below.every((row) =>
          paid.reduce((sum, column) => sum.plus(numberOf(row, column)), ZERO).eq(numberOf(row, amount)),
        ),
    );
  const others = headings.flatMap((_, column) => (column === amount || column === vatRate ? [] : [column]));
  // An invoice rounds the VAT of each of its lines.
  const isPrinted = (amountOf: (one: (typeof taxed)[number]) => Decimal) =>
    others.some((column) =>
      taxed.every((one) => amountOf(one).minus(numberOf(one.row, column)).abs().lte(TOLERATED)),
    );
  if (isPrinted(({ rate, whole }) => whole.times(ONE.plus(rate)))) return false;
  const isOfPieces = (count: number, price: number) =>
    taxed.every(({ row, rate, whole }) =>
      toMoney(numberOf(row, count).times(numberOf(row, price)).times(ONE.plus(rate))).eq(whole),
    );
  const isWithVat =
    isAllPaid ||
    isPrinted(({ rate, whole }) => whole.div(ONE.plus(rate))) ||
    others.some((count, at) => others.slice(at + 1).some((price) => isOfPieces(count, price)));
  return isWithVat || null;
}
