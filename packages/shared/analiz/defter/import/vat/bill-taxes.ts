// Lists have all of a bill's taxes in one column. Of some bills the law asks another one beside VAT, and tells how much: by its
// share, or by whose bill it is, a list proves which.
import { type Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isVatOf, ROUNDED_MINOR } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';

export type OtherTax = 'iletisim' | 'elektrik' | 'konaklama' | 'bsmv' | 'harc';

interface TaxedBill {
  /** Per cent of the bill. */
  vat: number;
  tax: number;
  /** Whether VAT is due of the tax, too (KDVK md. 24/b). */
  isInBase: boolean;
  /** Whose bill it is. */
  told: RegExp;
}

const HIGHEST_VAT = 20;
/** A hotel's rooms and meals bear this VAT, its drinks the highest. */
const HOTELS_VAT = 10;
const GUEST_TAX = 2;
const HOTEL =
  /\b(?:h?otel\w*|h?ostel|motel|pansiyon\w*|konaklama\w*|geceleme|resort|palas|apart|tatil koyu|misafirhane\w*|konukevi|bungalov\w*|suites?)\b/;

const BILLS: readonly (readonly [OtherTax, TaxedBill])[] = [
  [
    // 6802 md. 39
    'iletisim',
    {
      vat: 20,
      tax: 10,
      isInBase: false,
      told: /\b(?:telefon\w*|tele(?:kom|com)\w*|haberlesme|internet\w*|gsm|turkcell|vodafone|ttnet|superonline|turknet|kablo ?(?:tv|net)|turksat|digiturk)\b/,
    },
  ],
  ['elektrik', { vat: 20, tax: 5, isInBase: true, told: /\b(?:elektri\w*|enerji\w*|\w*edas|\w*epsas)\b/ }],
  [
    // 6802 md. 34
    'konaklama',
    {
      vat: HOTELS_VAT,
      tax: GUEST_TAX,
      isInBase: false,
      told: HOTEL,
    },
  ],
  [
    // 6802 md. 28–33: without VAT (KDVK md. 17/4-e).
    'bsmv',
    {
      vat: 0,
      tax: 5,
      isInBase: false,
      told: /\b(?:\w*bank\w*|bbva|yapi kredi|kuveyt turk|\w+ katilim|sigorta\w*|finans\w*|faktoring|odeme hizmet\w*|elektronik para)\b/,
    },
  ],
];

/** Each tax is rounded by itself. */
const ROUNDED = 0.02;
/** A bill of some lira has any share by chance. */
const LEAST_TAXES = 1;

/** Per cent of a bill that all of its taxes come to. */
const wholeOf = ({ vat, tax, isInBase }: TaxedBill): number => vat + tax + (isInBase ? (tax * vat) / 100 : 0);

/** In kuruş, what a telephone's bill with as much VAT asks besides. */
export const callersTaxOf = ({
  amountMinor,
  vatMinor,
}: Pick<ImportedEntry, 'amountMinor' | 'vatMinor'>): number =>
  Math.abs((amountMinor * HIGHEST_VAT) / 100 - vatMinor) <= ROUNDED_MINOR ? Math.round(amountMinor / 10) : 0;

const isOf =
  (tax: OtherTax) =>
  (text: string): boolean =>
    BILLS.some(([one, { told }]) => one === tax && told.test(text));
export const isOfPhone = isOf('iletisim');
export const isOfEnergy = isOf('elektrik');

/** In kuruş, how much of what a bill asks besides is a telephone's tax, as its user's name or its very share tells. */
export function callersTaxWithin(
  restMinor: number,
  bill: Pick<ImportedEntry, 'amountMinor' | 'vatMinor'>,
  text: string,
): number {
  const isWhole = Math.abs(callersTaxOf(bill) - restMinor) <= ROUNDED_MINOR;
  return isWhole || isOfPhone(text) ? Math.min(restMinor, Math.round(bill.amountMinor / 10)) : 0;
}

/** In kuruş, how much of what a hotel asks besides is its guests' tax. */
export const guestsTaxWithin = (
  restMinor: number,
  amountMinor: number,
  { naceCode }: Pick<Bill, 'naceCode'>,
): number =>
  HAS_GUESTS.test(naceCode ?? '') ? Math.min(restMinor, Math.round((amountMinor * GUEST_TAX) / 100)) : 0;

/** In kuruş, the most that a bill asks besides what the book has of it with VAT. */
export function askedBesides({
  counterparty,
  description,
  amountMinor,
}: Pick<ImportedEntry, 'counterparty' | 'description' | 'amountMinor'>): number {
  const text = normalizeImportText(`${counterparty ?? ''} ${description}`);
  const bill = BILLS.find(([, { vat, told, isInBase }]) => vat && !isInBase && told.test(text));
  return bill ? Math.round((amountMinor * bill[1].tax) / 100) : 0;
}

/** No bill has a higher share of taxes. */
export const MOST_TAXES = Math.max(...BILLS.map(([, bill]) => wholeOf(bill)));

const isShare = (taxes: Decimal, base: Decimal, percent: number): boolean =>
  base.times(percent).div(HUNDRED).minus(taxes).abs().lte(ROUNDED);

/** Whether they are more than any VAT, and as much as the law asks of some bill. */
export const isShareOfBill = (taxes: Decimal, base: Decimal): boolean =>
  BILLS.some(([, bill]) => wholeOf(bill) > HIGHEST_VAT && isShare(taxes, base, wholeOf(bill)));

export interface BillTaxes {
  vat: Decimal;
  besides: { tax: OtherTax; amount: Decimal; vat: Decimal };
}

const HAS_GUESTS = /^55/;
/** His duties, the stamp duty and the paper's price are as high as the paper asks, and bear no VAT. */
const NOTARY = /\bnoter\w*/;

/** Before, its VAT was another one. */
const RATES_SINCE = '2023-07-10';

export interface Bill {
  kind: BookEntryKind;
  day: string;
  /** Whose bill it is and for what. */
  named: string;
  naceCode?: string | null | undefined;
}

/** The taxes of a bill apart, where another one than VAT is proven among them. */
export function billTaxes(
  taxes: Decimal,
  base: Decimal,
  { kind, day, named, naceCode }: Bill,
): BillTaxes | null {
  if (day < RATES_SINCE || taxes.abs().lt(LEAST_TAXES) || base.isZero()) return null;
  const text = normalizeImportText(named);
  const share = taxes.div(base).times(HUNDRED);
  if (NOTARY.test(text) && share.gt(HIGHEST_VAT) && !SALES_KINDS.includes(kind)) {
    const vat = toMoney(base.times(HIGHEST_VAT).div(HUNDRED));
    return { vat, besides: { tax: 'harc', amount: taxes.minus(vat), vat: ZERO } };
  }
  const isBeyondVat = (bill: TaxedBill) => wholeOf(bill) > HIGHEST_VAT;
  const isWhole = ([, bill]: (typeof BILLS)[number]) => isShare(taxes, base, wholeOf(bill));
  const spent = () =>
    BILLS.find(
      (one) =>
        one[1].told.test(text) &&
        (isWhole(one) ||
          // Some of what it asks for may be free of it.
          (isBeyondVat(one[1]) &&
            share.lt(wholeOf(one[1])) &&
            share.gt(HIGHEST_VAT) &&
            !isShare(taxes, base, HIGHEST_VAT))),
    ) ?? BILLS.find((one) => isBeyondVat(one[1]) && isWhole(one));
  const sold = () =>
    BILLS.find((one) => one[0] === 'konaklama' && HAS_GUESTS.test(naceCode ?? '') && isWhole(one));
  const found = SALES_KINDS.includes(kind) ? sold() : spent();
  if (!found) return null;
  const [tax, { vat: rate, isInBase }] = found;
  const vat = toMoney(base.times(rate).div(HUNDRED));
  const rest = taxes.minus(vat);
  const amount = isInBase ? toMoney(rest.div(ONE.plus(rate / 100))) : rest;
  return { vat, besides: { tax, amount, vat: rest.minus(amount) } };
}

/** Of many small bills for food and drinks one has any share by chance. */
const CHEAPEST_NIGHT_MINOR = 500_00;

/** Whether taxes that were read as VAT may be those of a hotel as well, whose tax they don't prove. */
export function mayHoldGuestTax(
  { kind, counterparty, description, amountMinor, vatMinor, besides }: ImportedEntry,
  naceCode: string | null | undefined,
): boolean {
  if (besides || !amountMinor || isVatOf(vatMinor, amountMinor)) return false;
  const isSale = SALES_KINDS.includes(kind);
  const isWhole =
    Math.abs((amountMinor * (HOTELS_VAT + GUEST_TAX)) / 100 - vatMinor) <= ROUNDED_MINOR &&
    amountMinor >= CHEAPEST_NIGHT_MINOR;
  const text = normalizeImportText(`${counterparty ?? ''} ${description}`);
  const share = (vatMinor / amountMinor) * 100;
  const isOfHotel = isSale ? HAS_GUESTS.test(naceCode ?? '') : HOTEL.test(text);
  return isOfHotel ? share > HOTELS_VAT && share < HIGHEST_VAT + GUEST_TAX : !isSale && isWhole;
}
