// How the Official Gazette writes: what all steps of its analysis share.
import { isValidIsoDate } from '../../../dates/iso-date.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';

/** Amending texts put new wording between these; a straight quotation mark is an ordinary character. */
export const ALINTI_AC = '“';
export const ALINTI_KAPA = '”';

export const bosluk = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** As headings are written: letters, none of them small. */
export const buyukHarfliMi = (line: string): boolean => /\p{Lu}/u.test(line) && !/\p{Ll}/u.test(line);

export function isoTarih(day: string, month: string | number, year: string): string | null {
  const date = `${year}-${String(month).padStart(2, '0')}-${day.padStart(2, '0')}`;
  return isValidIsoDate(date) ? date : null;
}

/** "4/12/2008" */
export function trTarih(text: string | undefined): string | null {
  const [, day, month, year] = /^(\d{1,2})\/(\d{1,2})\/(\d{4})$/.exec(text ?? '') ?? [];
  return day && month && year ? isoTarih(day, month, year) : null;
}

/** Folded: where an article begins. */
export const MADDE_BASI = /^(?:(?:ek|gecici|mukerrer)\s+)*madde\s+\d/;

const WEEKDAYS = ['pazartesi', 'sali', 'carsamba', 'persembe', 'cuma', 'cumartesi', 'pazar'];
/** "19 Mart 2026 PERŞEMBE", as every page of an issue and every item says above its text. Folded. */
export const GAZETE_TARIHI = new RegExp(
  `(\\d{1,2}) (${FOLDED_MONTH_NAMES.join('|')}) (\\d{4}) (?:${WEEKDAYS.join('|')})\\b`,
);
