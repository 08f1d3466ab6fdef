import { foldText } from '../text/folding.ts';
import type { Cell, Row, SheetData } from './sheet.ts';

const BESIDE = '(?:[^\\p{L}\\d]*(?:\\p{L}{2,4})?[^\\p{L}\\d]*)';
const amount = (digits: string) => new RegExp(`^${BESIDE}${digits}${BESIDE}$`, 'u');
/** "1,250,000", "1,250.50" */
const ENGLISH = amount('\\d{1,3}(?:(?:,\\d{3})+\\.\\d+|(?:,\\d{3}){2,})');
/** "1.250,50", "12,5", "0,125" */
const TURKISH = amount('(?:[\\d.]*\\d,(?:\\d{1,2}|\\d{4,})|(?:0+|\\d{1,3}(?:\\.\\d{3})+),\\d+)');
/** A thousand and more, or an amount with three decimals. */
const OPEN = amount('[1-9]\\d{0,2},\\d{3}');
const NAMES_MONEY =
  /\b(tutar\w*|borc\w*|alacak\w*|bakiye\w*|ucret\w*|maas\w*|matrah\w*|kdv\w*|toplam\w*|gelir\w*|gider\w*|bedel\w*|meblag\w*|amount|debit|credit|balance|total)\b/;

/** No amount is as long; the patterns take their time over a line of dashes. */
const LONGEST = 40;
const hasComma = (cell: Cell): cell is string =>
  typeof cell === 'string' && cell.length <= LONGEST && cell.includes(',');

/** The columns of lira in which no amount has kuruş: all that have a comma group their digits by it. */
function wholeLira(rows: readonly Row[]): ReadonlySet<number> {
  const [headed, open, other] = [new Set<number>(), new Set<number>(), new Set<number>()];
  for (const row of rows)
    for (const [column, cell] of row.entries()) {
      if (typeof cell !== 'string' || cell.length > LONGEST) continue;
      if (OPEN.test(cell)) open.add(column);
      else if (/\d[.,]\d/.test(cell)) other.add(column);
      else if (!open.has(column) && NAMES_MONEY.test(foldText(cell))) headed.add(column);
    }
  return new Set([...open].filter((column) => headed.has(column) && !other.has(column)));
}

/** A sheet whose amounts have no commas but before their decimals, as all readers take them. */
export function sheetWithoutCommaGroups(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const written = rows.flatMap((row) => row.filter(hasComma));
  if (!written.some((cell) => OPEN.test(cell)) || written.some((cell) => TURKISH.test(cell))) return sheet;
  const columns = written.some((cell) => ENGLISH.test(cell)) ? null : wholeLira(rows);
  const plain = (cell: Cell, column: number) =>
    hasComma(cell) && (!columns || columns.has(column)) && OPEN.test(cell) ? cell.replace(',', '') : cell;
  return { ...sheet, rows: rows.map((row) => (row.some(hasComma) ? row.map(plain) : row)) };
}
