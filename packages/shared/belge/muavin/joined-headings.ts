// "Bakiye" may stand once above "Borç" and "Alacak", as a heading over two columns.
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { beginsWithCode } from './account-rows.ts';
import { classifyHeader, detectLedgerLayout } from './layout.ts';

const SEARCHED_ROWS = 40;

const isHeadings = (row: Row) =>
  row.filter(cellText).length > 1 &&
  row.every(
    (cell) => !/:/.test(cellText(cell)) && !beginsWithCode(cellText(cell)) && !readNumber(cell).value,
  );

const fieldsOf = (row: Row) => new Set(row.map(classifyHeader).filter(Boolean)).size;

/** What a column is called whose heading stands below that of its group. */
const nameOf = (group: string, own: string): string =>
  /^(borc|alacak|ba|b a|tutar)/.test(foldText(own)) ? `${own} ${group}` : `${group} ${own}`;

/** The sheet with one heading for each column, in the lower of both rows. */
export function withHeadingsJoined(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [at, above] of rows.slice(0, SEARCHED_ROWS).entries()) {
    const below = rows[at + 1] ?? [];
    if (!isHeadings(above) || !isHeadings(below)) continue;
    let [group, hasGroup] = ['', false];
    const joined = Array.from({ length: Math.max(above.length, below.length) }, (_, column): Cell => {
      const [title, own] = [cellText(above[column]), cellText(below[column])];
      if (title) group = title;
      hasGroup ||= !title && own !== '' && group !== '';
      if (!own || !group) return own || title;
      const isGrouped = !title || (!cellText(above[column + 1]) && cellText(below[column + 1]) !== '');
      return isGrouped ? nameOf(group, own) : `${title} ${own}`;
    });
    if (!hasGroup || fieldsOf(joined) <= Math.max(fieldsOf(above), fieldsOf(below))) continue;
    const changed = rows.with(at, []).with(at + 1, joined);
    if (detectLedgerLayout(changed)?.headerRow === at + 1) return { ...sheet, rows: changed };
  }
  return sheet;
}
