// Whoever appends each month's payroll to the same sheet has several below each other, each under a title of its own.
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { monthNamed, monthOfFile } from '../days/month-of-sheet.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { type Payroll, payrollIn } from './payroll-list.ts';
import { withColumnsAlike } from './plain-payroll.ts';
import { withFootRead } from './shares-below.ts';
import { JOINED, withSumNamed } from './sum-rows.ts';

interface Part {
  /** Where its title stands. */
  from: number;
  month: string;
}

interface ReadPart extends Part {
  sheet: SheetData;
  payroll: Payroll;
}

const LAST_YEAR = 2099;
/** Titles have no amounts, but maybe the year and the month as numbers. */
const isTitle = (row: Row): boolean =>
  row.some(cellText) &&
  row.every((cell) => {
    const { value } = readNumber(cell ?? null);
    return !value || (value.isInteger() && value.gt(0) && value.lte(LAST_YEAR));
  });

/** The runs of titles that name a month, from the headings on. */
function titlesBelow(rows: readonly Row[], headerRow: number): Part[] {
  const parts: Part[] = [];
  for (let at = headerRow + 1; at < rows.length; at += 1) {
    const end = rows.findIndex((row, index) => index >= at && !isTitle(row) && row.some(cellText));
    const titles = rows.slice(at, end < 0 ? rows.length : end);
    const named = (some: readonly Row[]) => monthNamed({ name: '', rows: some }, some.length);
    const month = named(titles) ?? titles.flatMap((row) => named([row]) ?? []).at(-1);
    if (month) parts.push({ from: at, month });
    at += titles.length;
  }
  return parts;
}

/** A part as the payroll that it is, under the headings above it if it has none; null where it is another list. */
function readPart(sheet: SheetData, part: Part, end: number | undefined, first: Payroll): ReadPart | null {
  const own = sheet.rows.slice(part.from, end);
  const isHeaded = own.some(
    (row) =>
      isTitle(row) && row.filter(cellText).length > 2 && payrollIn([row, ...own.slice(own.indexOf(row) + 1)]),
  );
  const rows = isHeaded ? own : [sheet.rows[first.headerRow] ?? [], ...own.slice(1)];
  const read = readAlone({ ...sheet, rows });
  const payroll = payrollIn(read.rows);
  if (!payroll?.people.length) return null;
  const always = first.amounts.filter((column) => first.below.every((row) => cellText(row[column])));
  const isAlike = isHeaded || payroll.below.every((row) => always.every((column) => cellText(row[column])));
  return isAlike ? { ...part, sheet: read, payroll } : null;
}

const keysOf = (headings: Row): string[] => {
  const texts = Array.from(headings, normalizeImportText);
  return texts.map((text, at) => `${text}#${texts.slice(0, at).filter((one) => one === text).length}`);
};

const readAlone = (sheet: SheetData): SheetData =>
  withSumNamed(withJoinedHeadings(withFootRead(sheet), JOINED));

/** The payrolls of several months that stand below each other; null where there is but one. */
function monthsIn(sheet: SheetData, fileName: string): [ReadPart, ...ReadPart[]] | null {
  const whole = payrollIn(sheet.rows);
  if (!whole?.isOfStaff || !whole.people.length || whole.texts.some((text) => OF_MONTH.test(text)))
    return null;
  const titles = titlesBelow(sheet.rows, whole.headerRow);
  // The first month may stand below the headings, too.
  const [lead] = titles;
  const isLed = lead && !sheet.rows.slice(0, lead.from).some((row) => whole.below.includes(row));
  const month = isLed ? lead.month : (monthNamed(sheet, whole.headerRow) ?? monthOfFile(fileName));
  const others = titles.filter((part, at) => part.month !== (titles[at - 1]?.month ?? month));
  const next = others[0]?.from;
  if (!month || next === undefined) return null;
  const top = readAlone({ ...sheet, rows: sheet.rows.slice(0, next) });
  const first = payrollIn(top.rows);
  const parts = first
    ? others.flatMap((part, at) => readPart(sheet, part, others[at + 1]?.from, first) ?? [])
    : [];
  return first && parts.length === others.length
    ? [{ month, from: 0, sheet: top, payroll: first }, ...parts]
    : null;
}

/** Each month's payroll of a sheet, with what stands below it read. */
export const payrollsOn = (sheet: SheetData): readonly SheetData[] =>
  monthsIn(sheet, '')?.map((part) => part.sheet) ?? [withFootRead(sheet)];

/** A payroll with what stands below it read, and with a column that tells the month of each wage where it has several. */
export function withMonthsBelow(sheet: SheetData, fileName = ''): SheetData {
  const parts = monthsIn(sheet, fileName);
  if (!parts) return withFootRead(sheet);
  const alike = withColumnsAlike(parts.map((part) => part.sheet));
  const [top, ...others] = parts.map((part, index): ReadPart => {
    const own = alike[index] ?? part.sheet;
    const isWorker = (_: Row, at: number) => part.payroll.below.includes(part.sheet.rows[at] ?? []);
    return { ...part, sheet: own, payroll: { ...part.payroll, below: own.rows.filter(isWorker) } };
  });
  if (!top) return sheet;
  const whole = stacked(sheet, top, others);
  // A list that was arranged anew doesn't keep its length.
  return alike.every((own, index) => own === parts[index]?.sheet)
    ? whole
    : { ...whole, rows: [...whole.rows, []] };
}

/** The workers of all parts where they stand, below the headings of the first one. */
function stacked(sheet: SheetData, top: ReadPart, parts: readonly ReadPart[]): SheetData {
  const { headerRow } = top.payroll;
  const headings = Array.from<Cell>(top.sheet.rows[headerRow] ?? []);
  const keys = keysOf(headings);
  const months = new Map<Row, string>();
  // A month's title in cells of its own may look like headings.
  const rows: Row[] = sheet.rows.map((row, at) =>
    at < headerRow && row.some(cellText) ? [row.map(cellText).filter(Boolean).join(' ')] : [],
  );
  for (const { from, month, payroll, sheet: own } of [top, ...parts]) {
    const named = own.rows[payroll.headerRow] ?? [];
    const places = keysOf(named).map((key, column) => {
      if (!keys.includes(key)) headings[keys.push(key) - 1] = named[column] ?? null;
      return keys.indexOf(key);
    });
    for (const [at, row] of own.rows.entries()) {
      if (!payroll.below.includes(row)) continue;
      const placed = Array.from<Cell>({ length: keys.length });
      for (const [column, place] of places.entries()) placed[place] = row[column] ?? null;
      months.set(placed, month);
      rows[from + at] = placed;
    }
  }
  rows[headerRow] = headings;
  return withColumns({ ...sheet, rows }, headerRow, [{ heading: 'Ay', cellOf: (row) => months.get(row) }]);
}
