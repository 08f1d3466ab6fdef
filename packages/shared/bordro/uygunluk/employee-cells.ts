// What payroll programs and their lists write of an employee.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { answerIn } from '../../sheets/row-state.ts';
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
  if (['var', 'engelli'].includes(word) || /^i{1,3}$|\bderece\b/.test(word)) return true;
  return word === 'yok' ? false : answerIn(String(cell ?? ''));
}

/** Of folded text: what lists write beside somebody who works there no more. */
export const HAS_LEFT =
  /^(?!.*\b(yerine|onceki|esinden|izi?n\w*|rapor\w*|hastane\w*|gorev\w*|tatil\w*)\b)(?!.*\d).*\b((ayril|cikaril|feshedil)(di|mis)|cikti|cikmis|cikisi? (yapti|yapildi|verildi)|(istifa|vefat)( et(ti|mis))?)(tir)?$|^(ayrilan|pasif|(isten )?(cikis|ayrilis)|fesih|calismiyor|terminated|resigned|dismissed|left|deceased|inactive|passive)$/;

/**
 * Without the day an employee would count as one who is still there, in each month's incentives and averages, also where the
 * status names it: "Ayrıldı (31.05.2025)".
 */
export const leftOnUnknownDay = (status: string | undefined, exitDate: string | null): string | undefined =>
  !exitDate && HAS_LEFT.test(normalizeImportText(status?.replace(/\d+/g, '')))
    ? `Listede “${status}” yazıyor, ama işten çıkış tarihi yok.`
    : undefined;
