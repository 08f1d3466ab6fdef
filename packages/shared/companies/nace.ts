/** Where the NACE code on a company card was read, the strongest source first. */
export const NACE_SOURCES = ['vergi_levhasi', 'muhasebe_programi', 'beyanname'] as const;
export type NaceSource = (typeof NACE_SOURCES)[number];

/** The edition of the classification to which a code belongs. */
export const NACE_EDITIONS = ['nace_rev2_1', 'nace_rev2', 'us97'] as const;
export type NaceEdition = (typeof NACE_EDITIONS)[number];

/** A code typed with or without its dots, as "62.01.01"; none when it can't be a NACE code. */
export function formatNaceDigits(text: string): string | null {
  const digits = text.replace(/[.\s]/g, '');
  return /^\d{2,6}$/.test(digits) ? (digits.match(/\d{1,2}/g)?.join('.') ?? null) : null;
}
