/*
 * Turns what a user typed into the text the ledger stores, or into a message saying how to write
 * it. The value type picks the rule, and outer spaces are dropped first. Decimals end up with a
 * point, while fractions stay fractions.
 */
import { isIsoDate } from '../../dates/iso-date.ts';
import type { LegalValueType } from '../record-values.ts';

export type NormalizedValue = { ok: true; value: string } | { ok: false; message: string };

const DECIMAL = /^-?\d+([.,]\d+)?$/;
const FRACTION = /^-?\d+(?:\.\d+)? *\/ *(\d+(?:\.\d+)?)$/;
/** "250.000" would be read as 250. */
const THOUSANDS = /^-?[1-9]\d{0,2}((\.\d{3})+(,\d+)?|(,\d{3})+\.\d+|(,\d{3}){2,})$/;

const accepted = (value: string): NormalizedValue => ({ ok: true, value });
const refused = (message: string): NormalizedValue => ({ ok: false, message });
const decimalOr = (text: string, message: string) =>
  DECIMAL.test(text) ? accepted(text.replace(',', '.')) : refused(message);

/** A typed value in the form in which the ledger stores it. */
export function normalizeParameterValue(valueType: LegalValueType, raw: string): NormalizedValue {
  const text = raw.trim();
  switch (valueType) {
    case 'oran':
    case 'katsayi': {
      const denominator = FRACTION.exec(text)?.[1];
      // The fraction is stored as typed, since one like 1/3 has no finite decimal. Number() also
      // catches a zero written as 0.0.
      if (denominator) return Number(denominator) ? accepted(text) : refused('Kesrin paydası sıfır olamaz.');
      return decimalOr(
        text,
        'Değeri 0,25 gibi ondalık sayı veya 1/2 gibi kesir olarak yazın; yüzde işareti kullanmayın.',
      );
    }
    case 'tutar':
      // Has to come before the decimal test, which would accept "250.000" too. "0.125" passes
      // because a grouped number can't start with 0.
      return THOUSANDS.test(text)
        ? refused('Binlik ayırıcı kullanmayın; tutarı 250000 veya 1234,56 biçiminde yazın.')
        : decimalOr(text, 'Tutarı 250000 veya 1234,56 biçiminde yazın.');
    case 'tarih':
      return isIsoDate(text) ? accepted(text) : refused('Tarihi GG.AA.YYYY biçiminde seçin.');
    case 'metin':
      return text ? accepted(text) : refused('Değer boş olamaz.');
  }
}
