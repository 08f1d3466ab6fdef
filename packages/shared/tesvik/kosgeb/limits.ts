// How much a programme gives a company for one support element at most.

import { foldText } from '../../text/folding.ts';

interface Term {
  element: string;
  supportKind: string;
  capMinor: number | null;
  capCurrency: string | null;
  verified: boolean;
}

interface HeldSupport {
  element: string;
  supportKind: string;
  amountMinor: number | null;
}

export interface ExceededLimit {
  element: string;
  capMinor: number;
  heldMinor: number;
}

/** The elements of which a company's files hold more than a verified term gives. */
export const exceededLimits = (terms: readonly Term[], supports: readonly HeldSupport[]): ExceededLimit[] =>
  terms.flatMap(({ element, supportKind, capMinor, capCurrency, verified }) => {
    const inLira = !capCurrency || capCurrency === 'TRY';
    // The cap of an interest support is that of its credit.
    if (!verified || capMinor === null || !inLira || supportKind === 'faiz_kar_payi') return [];
    const heldMinor = supports
      .filter((held) => held.supportKind === supportKind && foldText(held.element) === foldText(element))
      .reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);
    return heldMinor > capMinor ? { element, capMinor, heldMinor } : [];
  });
