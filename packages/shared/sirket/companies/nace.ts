/** Where the NACE code on a company card was read, the strongest source first. A typed code has none. */
export const NACE_SOURCES = ['vergi_levhasi', 'muhasebe_programi', 'beyanname'] as const;
export type NaceSource = (typeof NACE_SOURCES)[number];

export const NACE_SOURCE_LABELS: Readonly<Record<NaceSource, string>> = {
  vergi_levhasi: 'vergi levhası',
  muhasebe_programi: 'muhasebe programı',
  beyanname: 'beyanname veya resmî belge',
};

export const isLowerPriorityNaceSource = (proposed: NaceSource, current: NaceSource): boolean =>
  NACE_SOURCES.indexOf(proposed) > NACE_SOURCES.indexOf(current);

/** The edition of the classification to which a code belongs; a card may leave it open. */
export const NACE_EDITIONS = ['nace_rev2_1', 'nace_rev2', 'us97'] as const;
export type NaceEdition = (typeof NACE_EDITIONS)[number];

export const NACE_EDITION_LABELS: Readonly<Record<NaceEdition, string>> = {
  nace_rev2_1: 'NACE Rev.2.1',
  nace_rev2: 'NACE Rev.2',
  us97: 'US-97',
};
export const NACE_EDITION_UNKNOWN_LABEL = 'sürümü belirtilmemiş';

/** A code typed with or without its dots, as "62.01.01"; none when it can't be a NACE code. */
export function formatNaceDigits(text: string): string | null {
  const digits = text.replace(/[.\s]/g, '');
  return /^\d{2,6}$/.test(digits) ? (digits.match(/\d{1,2}/g)?.join('.') ?? null) : null;
}

/**
 * The code of a program's column. One that holds numbers has lost the zero with which a code may begin: Turkish activity
 * codes have an even number of digits.
 */
export const formatNaceNumber = (text: string): string | null =>
  formatNaceDigits(/^\s*(?:\d{3}|\d{5})\s*$/.test(text) ? `0${text.trim()}` : text);

/** The division to which a code belongs, whether or not the classification knows it. */
export const naceDivisionOf = (code: string): string | null => /^\d{2}/.exec(code)?.[0] ?? null;

/** By a company's activity code; none without one. */
export function isManufacturer(code: string | null | undefined): boolean | null {
  const division = naceDivisionOf(code ?? '');
  return division === null ? null : division >= '10' && division <= '33';
}

/** Whether it grows plants, keeps animals, fells or fishes. */
export const isFarm = (code: string | null | undefined): boolean =>
  ['01', '02', '03'].includes(naceDivisionOf(code ?? '') ?? '');

/** What a company card knows of its code. */
export interface NaceOnCard {
  naceCode: string | null;
  naceSource: NaceSource | null;
  naceClassification: NaceEdition | null;
  naceConfirmedAt: string | null;
}

/** Automatic eligibility checks trust only a code with a source that a user has confirmed. */
export const isApprovedNace = ({ naceCode, naceSource, naceConfirmedAt }: NaceOnCard): boolean =>
  Boolean(naceCode && naceSource && naceConfirmedAt);
