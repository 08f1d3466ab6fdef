export const isBookYear = (year: number): boolean => year >= 1990 && year <= 2100;

/** The year that a file's place tells: its nearest year folder, else the one year in its name. */
export function yolYili(yol: string): number | null {
  const folders = yol.split(/[\\/]/).filter(Boolean);
  const name = (folders.pop() ?? '').replace(/\.[^.]*$/, '').replace(/(19|20)\d\d[-_.]\d\d[-_.]\d\d/g, ' ');
  const folder = folders.findLast((part) => /^\d{4}$/.test(part));
  const [year, other] = folder ? [folder] : new Set(name.match(/(?<!\d)(19|20)\d\d(?!\d)/g));
  return !other && isBookYear(Number(year)) ? Number(year) : null;
}
