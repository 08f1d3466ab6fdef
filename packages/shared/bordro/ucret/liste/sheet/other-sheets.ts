// A workbook may tell on other sheets who left, was away or missed days of the month.
import { daysInMonth } from '../../../../dates/months.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { normalizeText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';
import { plainHeader } from '../columns/headings.ts';
import { columnsIn, HEADER_SEARCH_ROWS } from '../columns/layout.ts';
import { PersonReader } from '../person/person.ts';
import { mayTellPart } from '../person/remarks.ts';
import { isOfOtherMonth } from './month-names.ts';
import { readAttendance } from './presence.ts';

/**
 * A count of days from 28 up passes as a full month whatever the month's length: 27 marks somebody
 * as partly there, 28 or 30 doesn't by itself.
 */
const SHORTEST_MONTH = 28;
/** It changes nobody's pay. */
const PAID_LEAVE = /^(yillik|ucretli|mazeret|idari)( ucretli)?( izi?n\w*)?$/;

/** Whose month a sheet tells otherwise than a full one; `names` are the people who were read elsewhere. */
export function toldElsewhere(
  { name: sheet, rows }: SheetData,
  names: ReadonlySet<string>,
  period: string,
): string[] {
  if (isOfOtherMonth(sheet, period)) return [];
  const nameIn = (row: Row, column: readonly number[]) =>
    column
      .map((at) => normalizeText(row[at] ?? null))
      .filter(Boolean)
      .join(' ');
  // The first row with a column of names is taken as the headings, and the search ends there even
  // if nobody below it is told.
  for (const [headerRow, titles] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const headings = titles.map(plainHeader);
    const { name, firstName, surname, days = -1, missingDays = -1 } = columnsIn(headings);
    // A surname is joined only where no column holds the whole name, or it would stand twice and
    // match nobody in `names`.
    const named = [name ?? firstName, name === undefined ? surname : undefined].filter(
      (at) => at !== undefined,
    );
    if (!named.length) continue;
    const below = rows.slice(headerRow + 1);
    const people = new PersonReader(titles, headings, named, period, below);
    // Cut at the same row as `below`, so that `at` means the same person in both.
    const attendance = readAttendance(rows, headerRow)?.days.slice(headerRow + 1);
    return below.flatMap((row, at) => {
      const own = nameIn(row, named);
      // `names` has to hold folded names. One cell of paid leave drops the row, even if it also
      // tells missing days.
      if (!names.has(foldText(own)) || row.some((cell) => PAID_LEAVE.test(normalizeImportText(cell))))
        return [];
      // Without such a column the index is -1, which finds no cell; the defaults of 28 and 0 then
      // tell nothing against a full month.
      const counted = readNumber(row[days] ?? null).value?.toNumber() ?? SHORTEST_MONTH;
      const missed = readNumber(row[missingDays] ?? null).value?.toNumber() ?? 0;
      const { excluded, daysThere } = people.read(row, null);
      // One sign is enough.
      const isPart =
        counted < SHORTEST_MONTH ||
        missed > 0 ||
        excluded !== null ||
        daysThere < daysInMonth(period) ||
        Object.keys(attendance?.[at] ?? {}).length > 0 ||
        mayTellPart(titles, row, period, (at) => named.includes(at)) !== null;
      return isPart ? [own] : [];
    });
  }
  return [];
}
