// A heading may stand once above several columns: "Bakiye" above "Borç" and "Alacak", "Fatura" above "Tarihi" and "No".
import { readNumber } from './list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from './sheet.ts';

const SEARCHED_ROWS = 40;

export interface JoinedHeadingRules {
  /** What a list names, as far as its reader knows it. */
  fieldOf: (heading: Cell) => unknown;
  /** What a column is called whose heading stands below that of its group. */
  nameOf: (group: string, own: string) => string;
  /** What it is called below a heading of its own; both in one, unless given. */
  nameOfOne?: (title: string, own: string) => string;
  /** Whether two columns may be of one kind: "SGK" and "İşsizlik" below "İşveren". */
  mayRepeat?: true;
  /** Whether a cell is none of a heading, though it is no number. */
  isEntry?: (text: string) => boolean;
  detect: (rows: readonly Row[]) => { headerRow: number } | null;
}

/** The sheet with one heading for each column, in the lower of both rows, where more of them are known then. */
export function withJoinedHeadings(
  sheet: SheetData,
  {
    fieldOf,
    nameOf,
    nameOfOne = (title, own) => `${title} ${own}`,
    isEntry,
    mayRepeat,
    detect,
  }: JoinedHeadingRules,
): SheetData {
  const { rows } = sheet;
  const isHeadings = (row: Row) =>
    row.filter(cellText).length > 1 &&
    row.every((cell) => !/:/.test(cellText(cell)) && !isEntry?.(cellText(cell)) && !readNumber(cell).value);
  const fieldsOf = (row: Row) => {
    const fields = row.map(fieldOf).filter(Boolean);
    return mayRepeat ? fields.length : new Set(fields).size;
  };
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
      return isGrouped ? nameOf(group, own) : nameOfOne(title, own);
    });
    if (!hasGroup || fieldsOf(joined) <= Math.max(fieldsOf(above), fieldsOf(below))) continue;
    const changed = rows.with(at, []).with(at + 1, joined);
    if (detect(changed)?.headerRow === at + 1) return { ...sheet, rows: changed };
  }
  return sheet;
}
