// What payroll programs and their lists write of an employee.
import { normalizeForSearch } from '../../text/folding.ts';

/** Where no date was entered, many programs write a day of 1899 or 1900, and for an end that is open one of 9999. */
export const enteredDate = (date: string | null | undefined): string | null =>
  date && date > '1900-01-01' && date < '9999' ? date : null;

/** A word that is neither yes nor no leaves the question open. */
export function disabledOf(cell: unknown): boolean | null {
  const word = normalizeForSearch(String(cell ?? '')).trim();
  if (['1', 'e', 'evet', 'true', 'var', 'x', 'engelli'].includes(word) || /\bderece\b/.test(word))
    return true;
  return ['0', 'h', 'hayir', 'false', 'yok'].includes(word) ? false : null;
}
