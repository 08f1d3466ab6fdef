import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { elementsAt, textAt, UblHatasi, type XmlElement } from './xml-model.ts';

const VAT_CODE = '0015';
/** Until 2022 withholding was also written as a tax of its own. */
export const OLD_WITHHOLDING_CODE = '9015';

/** With more digits before the point an amount's kuruş would no longer be exact. */
const NUMBER = /^[-+]?(\d{1,13}(\.\d*)?|\.\d+)$/;

export function decimalAt(from: XmlElement | undefined, name: string, label: string): Decimal | null {
  const text = textAt(from, name);
  if (text !== null && !NUMBER.test(text))
    throw new UblHatasi(`Faturada ${label} sayı olarak okunamadı ("${text.slice(0, 40)}"); fatura okunmadı.`);
  return text === null ? null : D(text);
}

export const minorOf = (amount: Decimal | null | undefined): number | null =>
  amount ? decimalToMinor(amount) : null;

export interface Subtotal {
  tur: string | null;
  oran: string | null;
  matrah: Decimal | null;
  /** 0 of a tax that is shown but not charged. */
  tutar: Decimal | null;
  istisnaKodu: string | null;
}

/** `total` names the children that hold them: "TaxTotal" or "WithholdingTaxTotal". */
export const altToplamlar = (parent: XmlElement, total: string, label: string): Subtotal[] =>
  elementsAt(parent, total, 'TaxSubtotal').map((subtotal) => ({
    tur: textAt(subtotal, 'TaxCategory', 'TaxScheme', 'TaxTypeCode'),
    oran: textAt(subtotal, 'Percent'),
    matrah: decimalAt(subtotal, 'TaxableAmount', `${label} vergi matrahı`),
    tutar:
      Number(textAt(subtotal, 'CalculationSequenceNumeric')) === -1
        ? ZERO
        : decimalAt(subtotal, 'TaxAmount', `${label} vergi tutarı`),
    istisnaKodu: textAt(subtotal, 'TaxCategory', 'TaxExemptionReasonCode'),
  }));

/** Some issuers name no tax where there is only VAT. */
export function vatSubtotals(taxes: readonly Subtotal[]): Subtotal[] {
  const named = taxes.filter(({ tur }) => tur === VAT_CODE);
  return named.length ? named : taxes.filter(({ tur }) => tur === null);
}

/** None when no subtotal has an amount. */
export const totalMinorOf = (subtotals: readonly Subtotal[]): number | null =>
  minorOf(
    subtotals.reduce<Decimal | null>((sum, { tutar }) => (tutar ? tutar.plus(sum ?? ZERO) : sum), null),
  );
