/** Where the NACE code on a company card was read, the strongest source first. */
export const NACE_SOURCES = ['vergi_levhasi', 'muhasebe_programi', 'beyanname'] as const;
export type NaceSource = (typeof NACE_SOURCES)[number];

/** The edition of the classification to which a code belongs. */
export const NACE_EDITIONS = ['nace_rev2_1', 'nace_rev2', 'us97'] as const;
export type NaceEdition = (typeof NACE_EDITIONS)[number];
