// One sale as its form holds it: texts as typed.

import type { OperationInput } from '#shared/contracts/registry.ts';
import type { DdIslem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { D } from '#shared/money/decimal.ts';
import { DD_DAYANAK_TARIHLERI, DD_ISLEM_TURLERI } from '#shared/parametre/doviz/islem-turleri.ts';
import { exchangeRateOf } from '#shared/text/exchange-rate.ts';
import { tryParseDecimalText } from '#shared/text/money-input.ts';
import {
  convertField,
  type FieldErrorMap,
  minorToMoneyText,
  moneyTextToMinor,
  textOrNull,
} from '../../kit/convert.ts';

/**
 * One row of the deductions table. A row with neither name nor amount is skipped when the sale is
 * read, so blank rows may stay in the draft.
 */
export interface DeductionDraft {
  name: string;
  amount: string;
  verified: boolean;
}

/**
 * Everything typed stays text until readSale converts it, so an entry that can't be read remains
 * in its field beside its message. Only the deductions have a structure of their own.
 */
export interface SaleDraft {
  kind: string;
  saleDate: string;
  /**
   * Needed only by the kinds that have an entry in DD_DAYANAK_TARIHLERI; for the others readSale
   * sends null, even if a date is left over from an earlier choice of kind.
   */
  basisDate: string;
  currency: string;
  amount: string;
  rate: string;
  rateUnit: string;
  rateSource: string;
  /**
   * A share and not a percentage: 12.5% is typed as "0,125".
   */
  commissionRate: string;
  bankName: string;
  principalBeneficiary: string;
  supportBeneficiary: string;
  reference: string;
  deductions: DeductionDraft[];
  reason: string;
}

/**
 * One shared object, including its deductions array. Add a row by making a new array; pushing into
 * this one would change the start of later drafts.
 */
export const EMPTY_SALE: SaleDraft = {
  kind: 'ihracat',
  saleDate: '',
  basisDate: '',
  currency: 'USD',
  amount: '',
  rate: '',
  rateUnit: '1',
  rateSource: '',
  commissionRate: '',
  bankName: '',
  principalBeneficiary: '',
  supportBeneficiary: '',
  reference: '',
  deductions: [],
  reason: '',
};

/** "40.5" as it is typed. */
export const decimalToText = (value: string | null): string => (value ?? '').replace('.', ',');

/**
 * The way back from a stored sale to its form: nulls become empty strings, amounts and rates get
 * their typed form. The reason is left empty, as it belongs to one correction and not to the sale.
 */
export const draftOfSale = (sale: DdIslem): SaleDraft => ({
  kind: sale.kind,
  saleDate: sale.saleDate,
  basisDate: sale.basisDate ?? '',
  currency: sale.currency,
  amount: minorToMoneyText(sale.amountMinor),
  rate: decimalToText(sale.rate),
  rateUnit: String(sale.rateUnit),
  rateSource: sale.rateSource ?? '',
  commissionRate: decimalToText(sale.commissionRate),
  bankName: sale.bankName ?? '',
  principalBeneficiary: sale.principalBeneficiary ?? '',
  supportBeneficiary: sale.supportBeneficiary ?? '',
  reference: sale.reference ?? '',
  deductions: sale.deductions.map(({ name, amountMinor, verified }) => ({
    name,
    amount: minorToMoneyText(amountMinor),
    verified,
  })),
  reason: '',
});

const MOST_DECIMALS = 8;

/** A typed "0,125" as operations take it: "0.125"; none for an empty text. */
export function commissionOf(text: string): string | null {
  // An empty text is read as null, which skips the range check and is returned as "no commission
  // given". That differs from a typed 0, which is a valid rate.
  const read = tryParseDecimalText(text, MOST_DECIMALS);
  if (!read.ok) throw new RangeError('Oranı 0,125 biçiminde yazın (%12,5 için).');
  // Both ends are allowed. The check catches a percentage typed as such: "12,5" is read as 12.5,
  // exceeds 1 and is refused.
  if (read.value !== null && (D(read.value).lessThan(0) || D(read.value).greaterThan(1)))
    throw new RangeError('Komisyon oranı 0 ile 1 arasında olmalıdır (%12,5 için 0,125).');
  return read.value;
}

/** For how many units a rate is quoted; one where nothing was typed. A "1.000" that is read as 1 would multiply the money. */
export function rateUnitOf(text: string): number {
  const typed = text.trim();
  // Digits only, at most seven, so "1.000", "1,5" and "-1" are refused instead of being read as
  // some other number.
  if (typed && !/^\d{1,7}$/.test(typed))
    throw new RangeError('Birimi tam sayı olarak yazın (örneğin 1 ya da 100).');
  // "100" gives 100. An empty text and "0" both give 1, so the unit is never zero.
  return Number(typed) || 1;
}

/**
 * Required makes readSale name each field, even those it only sets to null; a new field of the
 * operation then fails to compile here until it is handled.
 */
export type SaleFields = Required<Omit<OperationInput<'dovizDonusum.simule'>, 'companyId' | 'fileId'>>;

/**
 * Returns the readable rows and writes messages for the others into the errors passed in. The key
 * uses the row's place in the draft, blank rows included: if the first is blank and the second
 * lacks its amount, the message is under "kesinti1", where the form still has that row.
 */
function readDeductions(deductions: readonly DeductionDraft[], errors: FieldErrorMap) {
  return deductions.flatMap(({ name, amount, verified }, index) => {
    if (!name.trim() && !amount.trim()) return [];
    const key = `kesinti${index}`;
    const amountMinor = convertField(errors, key, () => moneyTextToMinor(amount), null);
    // An amount that couldn't be read already has its message; going on would replace it with the
    // one for a missing amount.
    if (errors[key]) return [];
    if (amountMinor === null) errors[key] = 'Kesinti tutarını yazın.';
    else if (name.trim().length < 2) errors[key] = 'Kesinti adını yazın.';
    else return [{ name: name.trim(), amountMinor, verified }];
    return [];
  });
}

/** What the draft says, and one message for each field that can't be read. */
export function readSale(draft: SaleDraft): { errors: FieldErrorMap; sale: SaleFields } {
  // Filled step by step, also while the sale object below is built, so it is complete only at the
  // return.
  const errors: FieldErrorMap = {};
  // Settled first because the need for a basis date depends on it. A text that is no known kind is
  // read as "ihracat" without a message.
  const kind = DD_ISLEM_TURLERI.find((known) => known === draft.kind) ?? 'ihracat';
  const amountMinor = convertField(errors, 'amount', () => moneyTextToMinor(draft.amount), null) ?? 0;
  // An amount that is missing or failed to convert is 0 by now. The first condition keeps the
  // conversion's own message from being overwritten by this one.
  if (!errors.amount && amountMinor <= 0) errors.amount = 'Satış tutarını sıfırdan büyük yazın.';
  if (!draft.saleDate) errors.saleDate = 'İşlem tarihini seçin.';
  const basis = DD_DAYANAK_TARIHLERI[kind];
  if (basis && !draft.basisDate) errors.basisDate = basis.istek;
  const sale: SaleFields = {
    kind,
    saleDate: draft.saleDate,
    basisDate: basis ? draft.basisDate : null,
    currency: draft.currency,
    amountMinor,
    rate: convertField(errors, 'rate', () => exchangeRateOf(draft.rate), null),
    rateUnit: convertField(errors, 'rateUnit', () => rateUnitOf(draft.rateUnit), 1),
    rateSource: textOrNull(draft.rateSource),
    bankId: null,
    bankName: textOrNull(draft.bankName),
    principalBeneficiary: textOrNull(draft.principalBeneficiary),
    supportBeneficiary: textOrNull(draft.supportBeneficiary),
    commissionRate: convertField(errors, 'commissionRate', () => commissionOf(draft.commissionRate), null),
    deductions: readDeductions(draft.deductions, errors),
  };
  return { errors, sale };
}

/** A correction is explained in the history. */
export const reasonError = (reason: string): string | null =>
  reason.trim().length < 5 ? 'Düzeltme gerekçesi en az 5 karakter olmalıdır.' : null;
