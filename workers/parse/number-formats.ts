/** Formats that a workbook doesn't describe since every program knows them; 18 to 21 and 45 to 47 are times. */
const isBuiltInDate = (id: number) =>
  (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 36) || (id >= 50 && id <= 58);

/** A day or a year in the format, not within quotes, colours or escapes. */
const showsDate = (code: string) => /[dy]/i.test(code.replace(/"[^"]*"|\\.|_.|\[[^\]]*\]/g, ''));

/** Whether numbers of the format are dates; `code` is the workbook's own description. */
export const isDateFormat = (id: number, code: string | undefined): boolean =>
  code === undefined ? isBuiltInDate(id) : showsDate(code);

const DAY_MS = 86_400_000;
/** Day 0; the first day after the 29 February 1900 that spreadsheets invented is 61. */
const EPOCH = Date.UTC(1899, 11, 30);
const DAYS_TO_1904 = 1462;
const LAST_DAY = 2_958_465;

/** The ISO date of a day number; a number that is no day stays a number. */
export function dateOfDay(day: number, from1904: boolean): string | number {
  const days = from1904 ? day + DAYS_TO_1904 : day;
  if (!(days >= 1 && days < LAST_DAY + 1)) return day;
  const shifted = days < 60 ? days + 1 : days;
  return new Date(EPOCH + Math.floor(shifted) * DAY_MS).toISOString().slice(0, 10);
}
