// Severance is paid beside a leaver's wage. Within its ceiling nothing but stamp duty is withheld from it (GVK md. 25/7).
import { normalizeImportText } from '../../../../sheets/list-cells.ts';

/** 488 sayılı Kanun, tablo 1, IV/1-b */
const STAMP = 0.00759;

const OF_LEAVER = /\b(?:kidem|ihbar)\b|\btazminat/;
const SEVERANCE = /^(?!.*\b(?:damga|vergi\w*|stopaj\w*|muhtasar|ihbar)\b).*\bkidem\b/;

export const isPaidToLeaver = (text: string): boolean => OF_LEAVER.test(normalizeImportText(text));
export const isSeverance = (text: string): boolean => SEVERANCE.test(normalizeImportText(text));

/** What was withheld of a severance of which so much was paid. */
export const stampOf = (paidMinor: number): number => Math.round((paidMinor * STAMP) / (1 - STAMP));
export const stampWithin = (wholeMinor: number): number => Math.round(wholeMinor * STAMP);
