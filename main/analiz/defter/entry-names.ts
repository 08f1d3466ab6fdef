/*
 * Puts book entries into words for messages, cutting long lists short.
 */
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';

/**
 * Of seven entries five are named and the other 2 counted.
 */
export const NAMED = 5;

/**
 * An empty number or description drops out together with its dot.
 */
export const nameOf = ({ date, documentNo, description, amount }: BookEngineEntry): string =>
  `${[formatDateTR(date), documentNo, description].filter(Boolean).join(' · ')} (${formatMoney(amount)})`;

/** The first of them; of the others their number. */
export const named = (entries: readonly BookEngineEntry[], kind: string): string =>
  entries.slice(0, NAMED).map(nameOf).join(', ') +
  (entries.length > NAMED ? ` ve ${entries.length - NAMED} ${kind} daha` : '');
