/*
 * Finds the sheet that best matches a bank's spread template and turns each of its year columns
 * into typed account rows. `findHeading` picks the row of years, `readTemplate` collects the
 * labelled amounts below it and has them placed on accounts, and `periodsOf` splits the result by
 * column. `heading.columns` sets the order throughout: the amounts of each row, the placed lines
 * and the periods share its index. Cells and labels that can't be read become warnings and don't
 * stop the reading.
 */
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { amountIn } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { foreignCurrencyWarning } from '../amount-currency.ts';
import { amountUnitWarning } from '../amount-unit.ts';
import { exactText, withExactCells } from '../exact-amounts.ts';
import type { ManualRow } from '../manual-entry.ts';
import { type LabelledRow, linesOf, placeRows, resultDoubts } from '../tablo/direct-table.ts';
import { type PeriodHeading, readAmount, yearOf } from './cells.ts';

/** One period of a bank's spread template. */
export interface SpreadPeriod extends PeriodHeading {
  /** As users see it: "C". */
  column: string;
  label: string;
  /** How many items hold an amount. */
  filledCount: number;
  rows: ManualRow[];
}

export interface SpreadReading {
  /**
   * False without a template, but also for a template without amounts; then `sheetName` and
   * `periods` are still filled.
   */
  ok: boolean;
  /** One sentence for the user. */
  message: string;
  sheetName: string | null;
  warnings: string[];
  periods: SpreadPeriod[];
}

const HEADING_ROWS = 20;
const FEWEST_ITEMS = 4;
/**
 * The cut comes after the currency and unit warnings were put first, so those of single rows are
 * dropped.
 */
const MOST_WARNINGS = 25;
/**
 * Keeps amounts such as 1300 from passing as years. An amount of 2000 still passes, and the count
 * of amounts below it decides.
 */
const EARLIEST_YEAR = 1990;
const LATEST_YEAR = 2100;

const isPeriodHeading = (cell: Cell) => {
  const { year } = yearOf(cell);
  return year !== null && year >= EARLIEST_YEAR && year <= LATEST_YEAR;
};

interface Heading {
  rowIndex: number;
  columns: number[];
}

/** Dates stand above the headings, too; the heading is the row with the most amounts below its years. */
function findHeading(rows: readonly Row[]): Heading | null {
  let best: Heading | null = null;
  let mostAmounts = 0;
  for (const [rowIndex, row] of rows.slice(0, HEADING_ROWS).entries()) {
    // The first column holds the labels.
    const columns = [...row.keys()].filter((column) => column > 0 && isPeriodHeading(row[column]));
    // In a sheet with a print date above column D and the years in C to E, the date counts only
    // the amounts of D, the years those of all three columns.
    const amounts = rows
      .slice(rowIndex + 1)
      .reduce((count, below) => count + columns.filter((column) => amountIn(below[column])).length, 0);
    // Starting from 0, a row without amounts below is never the heading; of equal rows the upper
    // one stays.
    if (amounts <= mostAmounts) continue;
    best = { rowIndex, columns };
    mostAmounts = amounts;
  }
  return best;
}

/** "A" for 0, "AA" for 26. */
const columnName = (column: number): string =>
  (column >= 26 ? columnName(Math.floor(column / 26) - 1) : '') + String.fromCharCode(65 + (column % 26));

/**
 * What one sheet yields. `placed` is asked by the index of a period in `heading.columns`, not by
 * the sheet's column number.
 */
interface Template {
  sheet: SheetData;
  heading: Heading;
  placed: ReturnType<typeof placeRows>;
  warnings: string[];
}

function readTemplate(sheet: SheetData): Template | null {
  const heading = findHeading(sheet.rows);
  if (!heading) return null;
  const warnings: string[] = [];
  const [firstColumn = 0] = heading.columns;
  const labelled: LabelledRow[] = [];
  for (const [rowIndex, row] of sheet.rows.entries()) {
    // A code such as 100 reads as an amount and is passed over, so the label of 100, "Kasa", 400
    // is "Kasa".
    const label = row.slice(0, firstColumn).find((cell) => cellText(cell) && !amountIn(cell));
    if (rowIndex <= heading.rowIndex || !label) continue;
    const cells = heading.columns.map((column) => ({ column, ...readAmount(row[column]) }));
    for (const { column, isError } of cells)
      if (isError) warnings.push(`${columnName(column)}${rowIndex + 1} hücresindeki tutar okunamadı.`);
    // An amount of zero is an object and counts as present; only rows whose cells are all blank or
    // unreadable are headings.
    const isHeading = cells.every(({ amount }) => !amount);
    // Zeros fill the gaps so that each list is as long as `heading.columns`: 700, an unreadable
    // text and a blank give 700, 0, 0.
    const amounts: Decimal[] = isHeading ? [] : cells.map(({ amount }) => amount ?? ZERO);
    labelled.push({ rowNo: rowIndex + 1, label: cellText(label), amounts });
  }
  const placed = placeRows(labelled);
  for (const label of placed.unmatched) warnings.push(`Tanınamayan kalem: "${label}"`);
  for (const [index, column] of heading.columns.entries())
    for (const doubt of resultDoubts(linesOf(placed, index), placed.results, index))
      warnings.push(`${columnName(column)} sütunu: ${doubt}`);
  return { sheet, heading, placed, warnings };
}

function periodsOf({ sheet, heading, placed }: Template): SpreadPeriod[] {
  const headings = sheet.rows[heading.rowIndex] ?? [];
  return heading.columns.map((column, index) => {
    // Gaps that were filled with zero drop out here, so `filledCount` counts only items with a
    // balance.
    const lines = linesOf(placed, index).filter((line) => !line.debitBalance.eq(line.creditBalance));
    return {
      column: columnName(column),
      label: cellText(headings[column]),
      ...yearOf(headings[column]),
      filledCount: lines.length,
      rows: lines.map(({ accountCode, accountName, debitBalance, creditBalance }) => ({
        accountCode,
        accountName,
        debitBalance: exactText(debitBalance),
        creditBalance: exactText(creditBalance),
      })),
    };
  });
}

/** Reads the balance sheets and income statements of several periods from the template that banks ask for. */
export function readSpreadTemplate(sheets: readonly SheetData[]): SpreadReading {
  // Sheets without a heading fall away; most recognised items win, and the stable sort leaves the
  // earlier sheet first among equals.
  const [template] = withExactCells(sheets)
    .flatMap((sheet) => readTemplate(sheet) ?? [])
    .sort((a, b) => b.placed.found.length - a.placed.found.length);
  if (!template || template.placed.found.length < FEWEST_ITEMS)
    return {
      ok: false,
      message:
        'Dosyada spread şablonu bulunamadı. Kalemler satırlarda, dönemler sütunlarda olmalı; her sütunun başlığında yıl bulunmalıdır.',
      sheetName: null,
      warnings: [],
      periods: [],
    };
  const periods = periodsOf(template);
  const { sheet, heading, warnings } = template;
  const filled = periods.filter(({ filledCount }) => filledCount > 0).length;
  return {
    ok: filled > 0,
    message: filled
      ? `Spread şablonu okundu: ${filled} dönemde tutar var.`
      : 'Spread şablonu tanındı, ancak hiçbir dönemde tutar yok.',
    sheetName: sheet.name,
    warnings: [
      foreignCurrencyWarning(sheet.rows.slice(0, heading.rowIndex + 1)) ?? [],
      amountUnitWarning(sheet.rows) ?? [],
      warnings,
    ]
      .flat()
      .slice(0, MOST_WARNINGS),
    periods,
  };
}
