// A month's list may go on from sheet to sheet, one for each week: their days follow each other.
import { isEmptyRow, type SheetData } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';
import { dayReader, type PeriodDays } from '../days/month-ends.ts';
import { datedHeadingsOf, layoutOf } from '../headings/layout.ts';

/** "2. hafta", "8-14 Ocak", "Sayfa2": any other name may tell whose or what the rest is. */
const GOES_ON = /\bhafta|^\d{1,2}(?: \d{1,2})+(?: [a-z]+)?$|^(?:sayfa|sheet|tablo) ?\d*$/;

export const goesOn = ({ name }: Pick<SheetData, 'name'>): boolean => GOES_ON.test(foldText(name));

/** The names of the sheets that are one list; none where their days overlap. */
export function sheetsOfWeeks(sheets: readonly SheetData[], period: PeriodDays): ReadonlySet<string> {
  const weeks = sheets.flatMap(({ name, rows }) => {
    const at = datedHeadingsOf(rows);
    const { date = -1 } = layoutOf(rows[at] ?? [], at).mapping;
    const cells = rows.slice(at + 1).map((row) => row[date] ?? null);
    const readDay = dayReader(cells, period);
    const days = cells.flatMap((cell) => readDay(cell) ?? []);
    const isFilled = rows.some((row) => !isEmptyRow(row));
    return isFilled && goesOn({ name }) ? [{ name, days: days.toSorted() }] : [];
  });
  const inOrder = weeks.toSorted((one, other) => ((one.days[0] ?? '') < (other.days[0] ?? '') ? -1 : 1));
  const goOn = inOrder.every(
    ({ days }, at) => days.length > 0 && (at === 0 || (inOrder[at - 1]?.days.at(-1) ?? '') < (days[0] ?? '')),
  );
  return new Set(goOn && weeks.length > 1 ? weeks.map(({ name }) => name) : []);
}
