// Pay slips tell each worker's wage from top to bottom, often on a sheet of his own: together they are the month's payroll.
import { JOINED_SHEETS } from '../../../../sheets/best-sheet.ts';
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { monthNamed } from '../days/month-of-sheet.ts';
import { COST, EARNED, GROSS_WAGE, INCOME_TAX, NET_WAGE, OF_EMPLOYER, spelt } from './words.ts';
import { workersBeside } from './workers-beside.ts';

const WHOSE = /^(?:(?:personel\w*|calisan\w*|isci\w*) )?(?:adi? soyadi?|ad soyad|isim|ismi)$/;
const NAME = 'Adı Soyadı';
const TITLE = 'Ücret bordrosu';

interface Slip {
  name: string;
  /** What stands above the first amount beside the name: the month, mostly. */
  titles: readonly Row[];
  amounts: ReadonlyMap<string, Cell>;
  month: string | null;
}

const OF_LIST = [GROSS_WAGE, EARNED, NET_WAGE, OF_EMPLOYER, INCOME_TAX, COST];

const isNumber = (cell: Cell): boolean => readNumber(cell).value !== null;

/** Whose slip begins in a row; his days, number or work may stand beside him, but over a list of workers stand headings alone. */
function nameIn(cells: readonly Cell[]): string {
  const at = cells.findIndex((cell) => WHOSE.test(spelt(cell).replace(/ *:$/, '')));
  const name = cells[at + 1] ?? null;
  const isAlone = cells.length === 2 || cells.some((cell) => isNumber(cell) || readDate(cell));
  const isHeading = cells.some((cell) => OF_LIST.some((one) => one.test(spelt(cell))));
  return at < 0 || isNumber(name) || (!isAlone && isHeading) ? '' : cellText(name);
}

const cellsOf = (row: Row): Cell[] => Array.from(row).filter((cell) => cellText(cell));

/** What is called how in a row. */
const pairsIn = (cells: readonly Cell[]) =>
  cells.flatMap((cell, at) => {
    const next = cells[at + 1] ?? null;
    return !isNumber(cell) && isNumber(next) ? [[cellText(cell).replace(/ *:$/, ''), next] as const] : [];
  });

/** The amounts below each worker's name; none unless all of them have a wage. */
function slipsOn({ name, rows }: SheetData): readonly Slip[] {
  const monthOf = (titles: readonly Row[]) => monthNamed({ name, rows: titles }, titles.length);
  const beside = workersBeside(rows);
  if (beside.length) return beside.map((worker) => ({ ...worker, month: monthOf(worker.titles) }));
  const slips: { name: string; titles: Row[]; amounts: Map<string, Cell> }[] = [];
  let titles: Row[] = [];
  for (const row of rows) {
    const cells = cellsOf(row);
    const name = nameIn(cells);
    if (name) {
      if (slips.at(-1)?.titles === titles) titles = [];
      slips.push({ name, titles, amounts: new Map() });
    }
    const pairs = pairsIn(cells);
    if (name && !pairs.length) continue;
    if (pairs.length) for (const [text, amount] of pairs) slips.at(-1)?.amounts.set(text, amount);
    else {
      // What stands below a slip's amounts belongs to the next one.
      if (slips.at(-1)?.amounts.size && slips.at(-1)?.titles === titles) titles = [];
      titles.push(row);
    }
  }
  const hasWage = ({ amounts }: Slip) => {
    const texts = [...amounts.keys()].map(spelt);
    return [GROSS_WAGE, NET_WAGE].every((one) => texts.some((text) => one.test(text)));
  };
  const read = slips.map((slip) => ({ ...slip, month: monthOf(slip.titles) }));
  return read.every(hasWage) ? read : [];
}

function payrollOf(slips: readonly Slip[]): Row[] {
  const headings = [...new Set(slips.flatMap(({ amounts }) => [...amounts.keys()]))];
  const months = slips.map((_, at) => slips.slice(0, at + 1).findLast(({ month }) => month)?.month);
  const isOfMonths = new Set(months).size > 1;
  const ofMonth = (cell: Cell = null) => (isOfMonths ? [cell] : []);
  return [
    ...(isOfMonths ? [] : (slips[0]?.titles ?? [])),
    [TITLE],
    [NAME, ...ofMonth('Ay'), ...headings],
    ...slips.map(({ name, amounts }, at) => [
      name,
      ...ofMonth(months[at]),
      ...headings.map((heading) => amounts.get(heading) ?? null),
    ]),
  ];
}

/** A workbook whose slips are payrolls, with all of them together behind it. */
export function withSlipsTurned(sheets: readonly SheetData[]): readonly SheetData[] {
  const slips = sheets.map(slipsOn);
  const parts = [...slips.keys()].filter((at) => slips[at]?.length);
  if (!parts.length) return sheets;
  const turned = sheets.map((sheet, at) =>
    parts.includes(at) ? { ...sheet, rows: payrollOf(slips[at] ?? []) } : sheet,
  );
  return parts.length > 1
    ? [...turned, { name: JOINED_SHEETS, rows: payrollOf(slips.flat()), parts }]
    : turned;
}

/** The sums of a payroll below each other as the line that they would be; none where they aren't those of wages. */
export function summaryTurned({ rows }: SheetData): Row[] {
  const sums = new Map(rows.flatMap((row) => pairsIn(cellsOf(row))));
  const texts = [...sums.keys()].map(spelt);
  const isOfWages = [GROSS_WAGE, NET_WAGE, OF_EMPLOYER].every((one) => texts.some((text) => one.test(text)));
  return isOfWages ? [[TITLE], [...sums.keys()], [...sums.values()]] : [];
}
