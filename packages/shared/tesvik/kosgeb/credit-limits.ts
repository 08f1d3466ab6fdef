import type { CreditLimits } from '../destek/program/credit.ts';

interface Term {
  supportKind: string;
  capMinor: number | null;
  capCurrency: string | null;
  lowerLimitMinor: number | null;
  termMonths: number | null;
  verified: boolean;
}

/**
 * A programme writes the limits of its credit into the term of its interest support. Of several, the one with a
 * lower limit speaks of the credit; when that leaves a doubt, none does.
 */
export function creditLimitsOf(terms: readonly Term[]): CreditLimits | null {
  const interest = terms.filter(({ supportKind }) => supportKind === 'faiz_kar_payi');
  const limited = interest.filter(({ lowerLimitMinor }) => lowerLimitMinor !== null);
  const [term, another] = limited.length ? limited : interest;
  if (!term || another) return null;
  const inLira = !term.capCurrency || term.capCurrency === 'TRY';
  return {
    verified: term.verified && inLira,
    lowerLimitMinor: term.lowerLimitMinor,
    upperLimitMinor: term.capMinor,
    maxTermMonths: term.termMonths,
  };
}
