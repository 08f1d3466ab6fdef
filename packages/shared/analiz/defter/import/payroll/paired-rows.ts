// A register with more columns than a page is wide has two rows of headings, and two rows for each of its workers.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { GROSS_WAGE, NET_WAGE, OF_EMPLOYER, spelt } from './words.ts';

/** A worker's second row tells more than his number. */
const FEWEST_CELLS = 3;

const isText = (cell: unknown): boolean => /\p{L}/u.test(cellText(cell));
const isHeadings = (row: Row = []): boolean =>
  row.filter(isText).length >= FEWEST_CELLS && !row.some((cell) => readNumber(cell).value);
const hasAmounts = (row: Row = []): boolean =>
  row.filter((cell) => readNumber(cell).value !== null).length >= FEWEST_CELLS;

/** The register with one row for each worker; what was his second one is empty. */
export function withRowsPaired(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const at = rows.findIndex((row, index) => isHeadings(row) && isHeadings(rows[index + 1]));
  const headings = [...(rows[at] ?? []), ...(rows[at + 1] ?? [])].map(spelt);
  const names = (pattern: RegExp) => headings.some((text) => pattern.test(text));
  if (at < 0 || !names(OF_EMPLOYER) || !(names(GROSS_WAGE) || names(NET_WAGE))) return sheet;
  const isWorker = (index: number) =>
    rows[index]?.some(isText) === true &&
    hasAmounts(rows[index]) &&
    hasAmounts(rows[index + 1]) &&
    !rows[index + 1]?.some(isText);
  let end = at + 2;
  while (isWorker(end)) end += 2;
  // Whoever stands below alone has a single row: so have all of them.
  if (end === at + 2 || hasAmounts(rows[end])) return sheet;
  const width = Math.max(...rows.slice(at, end).map(({ length }) => length));
  const paired = rows.map((row, index) => {
    if (index < at || index >= end) return row;
    if ((index - at) % 2) return [];
    return [...Array.from({ length: width }, (_, column) => row[column] ?? null), ...(rows[index + 1] ?? [])];
  });
  return { ...sheet, rows: paired };
}
