import { decimalText } from '../money/decimal.ts';
import { bigIntToMinor, fromMinor } from '../money/minor.ts';
import { CURRENCY_MARKS, holdsSeveralNumbers } from './number-cell.ts';
import { formatNumberTR, withPlainMinus } from './numbers.ts';

const MONEY_PLACES = 2;
const LARGEST_MINOR = BigInt(Number.MAX_SAFE_INTEGER);

/** Follows the name of an amount that has to be there. */
export const BOS_ALAN_KURALI = 'boş alan sıfır sayılmaz; tutar yoksa 0 yazın.';

type Refused = { ok: false; message: string };
export type MoneyField = { ok: true; minor: bigint | null } | Refused;
export type DecimalField = { ok: true; value: string | null } | Refused;

export interface AmountRules {
  /** A negative amount is allowed. */
  signed?: boolean;
  /** Zero isn't allowed either. */
  positive?: boolean;
}

const refused = (message: string): Refused => ({ ok: false, message });

function readMinor(text: string, decimals: number): MoneyField {
  if (holdsSeveralNumbers(text))
    return refused('Bu alan tek bir sayı alır; birden çok sayı yazılı (örneğin 1.234,56).');
  const typed = withPlainMinus(text).replace(CURRENCY_MARKS, '').replace(/\s/g, '');
  if (!typed) return { ok: true, minor: null };
  const match = /^(-?)([\d.]*)(?:,(\d*))?$/.exec(typed);
  if (!match)
    return refused('Tutar 1.234,56 biçiminde yazılmalıdır (binlik ayırıcı nokta, kuruş için virgül).');
  const [, sign = '', whole = '', fraction = ''] = match;
  if (fraction.length > decimals)
    return refused(
      decimals === MONEY_PLACES
        ? 'Tutarda kuruş için en fazla iki hane yazılabilir (örneğin 1.234,56).'
        : `Tutarda virgülden sonra en fazla ${decimals} hane yazılabilir (örneğin 1.234,5678).`,
    );
  // A lone 0 begins no group: "0.245" was meant as 0,245.
  if (whole.includes('.') && !/^(?!0+\.)\d{1,3}(\.\d{3})+$/.test(whole))
    return refused(
      'Binlik ayırıcı nokta üçlü gruplarda yazılmalıdır (1.234,56); kuruş için virgül kullanın.',
    );
  if (!whole && !fraction) return refused('Tutar 1.234,56 biçiminde yazılmalıdır.');
  const digits = whole.replaceAll('.', '') + fraction.padEnd(decimals, '0');
  return { ok: true, minor: BigInt(sign + digits) };
}

/** Reads a typed amount into whole minor units; none when the field is empty. */
export function parseMoneyInput(text: string, decimals = MONEY_PLACES): bigint | null {
  const read = readMinor(text, decimals);
  if (!read.ok) throw new RangeError(read.message);
  return read.minor;
}

function withRules(read: MoneyField, { signed, positive }: AmountRules): MoneyField {
  if (!read.ok || read.minor === null) return read;
  if (read.minor < 0n && !signed) return refused('Tutar negatif olamaz.');
  if (read.minor <= 0n && positive) return refused('Tutar sıfırdan büyük olmalıdır.');
  return read;
}

/** Reads a field that holds a plain number, such as a quantity or an exchange rate. */
export function tryParseDecimalText(text: string, decimals: number, rules: AmountRules = {}): DecimalField {
  const read = withRules(readMinor(text, decimals), rules);
  if (!read.ok) return read;
  return { ok: true, value: read.minor === null ? null : decimalText(fromMinor(read.minor, decimals)) };
}

export function tryParseMoneyText(text: string, rules: AmountRules = {}): MoneyField {
  const read = readMinor(text, MONEY_PLACES);
  if (read.ok && read.minor !== null && (read.minor > LARGEST_MINOR || read.minor < -LARGEST_MINOR))
    return refused('Tutar çok büyük.');
  return withRules(read, rules);
}

/** The kuruş of a typed amount; raises the sentence that belongs beside the field. */
export function moneyTextToMinor(text: string, rules?: Pick<AmountRules, 'signed'>): number | null {
  const read = tryParseMoneyText(text, rules);
  if (!read.ok) throw new RangeError(read.message);
  return read.minor === null ? null : bigIntToMinor(read.minor);
}

/** An amount as a form field shows it for editing. */
export const minorToMoneyText = (minor: number | bigint): string =>
  formatNumberTR(fromMinor(minor), MONEY_PLACES);
