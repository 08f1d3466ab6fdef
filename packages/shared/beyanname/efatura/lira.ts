import { defined } from '../../money/defined.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';

export const EFATURA_YEREL_PARA = defined<readonly string[]>(
  ['TRY', 'TRL', 'TL'],
  'UBL-TR faturalarında Türk lirası; eski faturalar TRL yazar.',
  '2010-03-05',
);

export const isLira = (currency: string): boolean =>
  EFATURA_YEREL_PARA.value.includes(currency.toUpperCase());

/** An invoice's amount in kuruş of the lira; none without a rate, which is never guessed. */
export function tlKarsiligi(minor: number | null, currency: string, rate: string | null): number | null {
  if (minor === null || isLira(currency)) return minor;
  return rate?.trim() ? decimalToMinor(minorToDecimal(minor).times(rate.trim())) : null;
}

/** What the base and the VAT add up to in a voucher, where each amount was converted and rounded on its own. */
export const wholeInLira = (total: number, base?: number | null, vat?: number | null): number => {
  const sum = (base ?? 0) + (vat ?? 0);
  return base && vat && Math.abs(total - sum) <= 1 ? sum : total;
};

/** A return counts against what it returns, however its source wrote the sign. */
export const withReturnSign = <Minor extends number | null>(
  minor: Minor,
  isReturn: boolean,
): Minor | number => (isReturn && minor !== null && minor > 0 ? -minor : minor);
