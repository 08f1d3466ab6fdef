// What payroll programs and their lists write of an employee.
import { normalizeForSearch } from '../../text/folding.ts';

/** Where no date was entered, many programs write a day of 1899 or 1900, and for an end that is open one of 9999. */
export const enteredDate = (date: string | null | undefined): string | null =>
  date && date > '1900-01-01' && date < '9999' ? date : null;

/** Of working capacity must be lost as much in per cent (GVK md. 31); smaller numbers are degrees. */
const DISABLED_FROM = 40;

/** A word that is neither yes nor no leaves the question open. */
export function disabledOf(cell: unknown): boolean | null {
  const word = normalizeForSearch(String(cell ?? '')).trim();
  const [, number] = /^% ?(\d{1,3})$|^(\d{1,3}) ?%?$/.exec(word)?.filter(Boolean) ?? [];
  if (number) return Number(number) >= DISABLED_FROM || /^[1-3]$/.test(word);
  if (['e', 'evet', 'true', 'var', 'x', 'engelli'].includes(word) || /^i{1,3}$|\bderece\b/.test(word))
    return true;
  return ['0', 'h', 'hayir', 'false', 'yok'].includes(word) ? false : null;
}
