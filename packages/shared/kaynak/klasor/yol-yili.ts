export const isBookYear = (year: number): boolean => year >= 1990 && year <= 2100;

/** The day of a backup is no year of books, whether its year stands first or last. */
const FULL_DATES = /(?:19|20)\d\d([-_.])\d\d\1\d\d|(?<!\d)\d\d?([-_.])\d\d?\2(?:19|20)\d\d(?!\d)/g;

/** The year that a file's place tells: its nearest year folder, else the one year in its name. */
export function yolYili(yol: string): number | null {
  const folders = yol.split(/[\\/]/).filter(Boolean);
  const name = (folders.pop() ?? '').replace(/\.[^.]*$/, '').replace(FULL_DATES, ' ');
  const folder = folders.findLast((part) => /^\d{4}$/.test(part));
  const [year, other] = folder ? [folder] : new Set(name.match(/(?<!\d)(19|20)\d\d(?!\d)/g));
  return !other && isBookYear(Number(year)) ? Number(year) : null;
}
