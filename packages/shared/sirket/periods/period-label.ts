// A declaration names its period by a label: "2026-09", "2026-Q3" or "2026".

import type { DeclarationKind } from '../../beyanname/kinds.ts';
import { addDays } from '../../dates/iso-date.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';

export type Granularity = 'ay' | 'ceyrek' | 'yil';

/**
 * The order within a list is the order in which acceptedFormsOf names the forms to the user. The
 * Record type demands an entry for each declaration kind.
 */
export const DECLARATION_GRANULARITY: Readonly<Record<DeclarationKind, readonly Granularity[]>> = {
  kdv1: ['ay', 'ceyrek'],
  kdv2: ['ay', 'ceyrek'],
  muhtasar: ['ay', 'ceyrek'],
  gecici: ['ceyrek'],
  kurumlar: ['yil'],
  ba: ['ay'],
  bs: ['ay'],
  diger: ['ay', 'ceyrek', 'yil'],
};

const EXAMPLES: Readonly<Record<Granularity, string>> = {
  ay: 'ay (2026-09)',
  ceyrek: 'çeyrek (2026-Q3)',
  yil: 'yıl (2026)',
};
/**
 * Both ends are accepted. Only normalizePeriodLabel applies these bounds; granularityOf and
 * monthsOfPeriod take any four digits as a year.
 */
const YEARS = { first: 1990, last: 2100 };

/** "ay (2026-09) veya çeyrek (2026-Q3)" */
export const acceptedFormsOf = (kind: DeclarationKind): string =>
  DECLARATION_GRANULARITY[kind].map((form) => EXAMPLES[form]).join(' veya ');

/**
 * Only the exact stored form counts: "2026-9" and "2026-q3" give null, and so does an empty text.
 */
export function granularityOf(label: string): Granularity | null {
  if (/^\d{4}-(0[1-9]|1[0-2])$/.test(label)) return 'ay';
  if (/^\d{4}-Q[1-4]$/.test(label)) return 'ceyrek';
  return /^\d{4}$/.test(label) ? 'yil' : null;
}

/**
 * The month isn't checked: 13 gives "2026-13", which granularityOf then rejects.
 */
export const monthLabel = (year: number | string, month: number): string =>
  `${year}-${String(month).padStart(2, '0')}`;

/** "2024-02" gives "2024-02-29". */
export const lastDayOfMonth = (month: string): string =>
  addDays(`${addDays(`${month}-28`, 4).slice(0, 7)}-01`, -1);

/**
 * Months don't carry over into the next year, so first + count - 1 must not exceed 12.
 */
const monthsFrom = (year: string, first: number, count: number) =>
  Array.from({ length: count }, (_, index) => monthLabel(year, first + index));

/** In calendar order; none of a text that is no label. */
export function monthsOfPeriod(label: string): string[] {
  const year = label.slice(0, 4);
  const granularity = granularityOf(label);
  // Quarter 4 begins with month 3 × 4 - 2 = 10.
  if (granularity === 'ceyrek') return monthsFrom(year, 3 * Number(label.at(-1)) - 2, 3);
  if (granularity === 'yil') return monthsFrom(year, 1, 12);
  return granularity ? [label] : [];
}

/** The quarter of a month's label: "2026-Q3" of "2026-08". */
export const quarterOf = (month: string): string =>
  `${month.slice(0, 4)}-Q${Math.ceil(Number(month.slice(5)) / 3)}`;

export interface CalendarMonth {
  year: number;
  month: number;
}

/** The label of the months from the first to the last, when they are one month, a quarter or a calendar year. */
export function labelOfMonths(first: CalendarMonth, last: CalendarMonth): string | null {
  // Both end months count, hence the 1: from 2025-11 to 2026-01 it is 12 - 10 + 1 = 3. That still
  // gives null, as no quarter begins in November.
  const months = (last.year - first.year) * 12 + (last.month - first.month) + 1;
  if (months === 1 && first.month >= 1 && first.month <= 12) return monthLabel(first.year, first.month);
  if (months === 3 && [1, 4, 7, 10].includes(first.month)) return `${first.year}-Q${(first.month + 2) / 3}`;
  return months === 12 && first.month === 1 ? String(first.year) : null;
}

const YEAR = '(?<year>\\d{4})';
const QUARTER = '(?<quarter>[1-4])';
const MONTH = '(?<month>\\d{1,2})';
const NAME = `(?<name>${FOLDED_MONTH_NAMES.join('|')})`;
/**
 * A separator needs a sign, with at most one space on either side; GAP also accepts a lone space.
 */
const SEPARATOR = ' ?[-/.] ?';
const GAP = `(?:${SEPARATOR}| )`;

/**
 * These patterns match folded text, so they are in lower case and have "c" for "Ç". Each is
 * anchored at both ends, so extra words around a period make it unreadable.
 */
const SPELLINGS = [
  YEAR,
  `${YEAR}${SEPARATOR}q ?${QUARTER}`,
  `q ?${QUARTER}${GAP}${YEAR}`,
  // As the tax calendar writes it: "2026 Ç3".
  `${YEAR}${GAP}c ?${QUARTER}`,
  `${YEAR}${GAP}${QUARTER}\\.? ?ceyrek`,
  `${QUARTER}\\.? ?ceyrek${GAP}?${YEAR}`,
  `${YEAR}${SEPARATOR}${MONTH}`,
  `${MONTH}${SEPARATOR}${YEAR}`,
  `${NAME} ${YEAR}`,
  `${YEAR} ${NAME}`,
].map((pattern) => new RegExp(`^${pattern}$`));

/**
 * Gives an empty text when no spelling fits, and may give an impossible month such as "2026-00".
 * The caller must pass the result through granularityOf, which rejects both.
 */
function labelOfText(folded: string): string {
  const {
    year = '',
    quarter,
    month,
    name,
  } = SPELLINGS.map((form) => form.exec(folded)).find(Boolean)?.groups ?? {};
  if (quarter) return `${year}-Q${quarter}`;
  // The position in the list is the month's number, so the names must stand in calendar order.
  if (name) return monthLabel(year, FOLDED_MONTH_NAMES.indexOf(name) + 1);
  return month ? monthLabel(year, Number(month)) : year;
}

/**
 * Testing `ok` tells the compiler which fields are null: a refusal has only a message, a success
 * only a label and its granularity.
 */
export type TypedPeriod =
  | { ok: true; label: string; granularity: Granularity; message: null }
  | { ok: false; label: null; granularity: null; message: string };

const refused = (message: string): TypedPeriod => ({ ok: false, label: null, granularity: null, message });

/** Reads a period however people write it: "Eylül 2026", "09/2026", "3. çeyrek 2026". */
export function normalizePeriodLabel(kind: DeclarationKind | null, raw: string): TypedPeriod {
  // The spellings allow single spaces only, so runs of white space are collapsed before matching.
  const folded = foldChars(raw).replace(/\s+/g, ' ').trim();
  if (!folded) return refused('Dönemi yazın (örneğin 2026-09, 2026-Q3 veya 2026).');
  const label = labelOfText(folded);
  const granularity = granularityOf(label);
  if (!granularity)
    return refused(
      `"${raw.trim()}" dönem olarak okunamadı. Örnekler: 2026-09 (ay), 2026-Q3 (çeyrek), 2026 (yıl).`,
    );
  const year = Number(label.slice(0, 4));
  // The year is checked before the kind, so "1989-01" for `kurumlar` is refused for its year,
  // though its form is wrong as well.
  if (year < YEARS.first || year > YEARS.last)
    return refused(`Dönem yılı ${YEARS.first} ile ${YEARS.last} arasında olmalıdır.`);
  // Without a kind, months, quarters and years are all accepted.
  if (kind && !DECLARATION_GRANULARITY[kind].includes(granularity))
    return refused(`Bu beyanname türü için dönem ${acceptedFormsOf(kind)} biçiminde yazılmalıdır.`);
  return { ok: true, label, granularity, message: null };
}
