// Wages are a cost of the month in which they were earned, though a payroll may also have the day on which they were paid.
import { monthOf } from '../../../../dates/months.ts';
import { readDate } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import { WITHIN_WAGE } from './names.ts';
import { payrollIn } from './payroll-list.ts';
import { DAY_OF_WORKER } from './words.ts';

const daysIn = (rows: readonly Row[], column: number): string[] =>
  rows.flatMap((row) => readDate(row[column] ?? null) ?? []);

/** The sheet as it is read without the day of payment, where that lies behind the month that a payroll names. */
export function readInMonthOfWages(sheet: SheetData, read: (sheet: SheetData) => SheetData): SheetData {
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff) return read(sheet);
  const { headerRow, texts, below } = payroll;
  const [column, another] = texts.flatMap((text, at) =>
    /\b(?:tarih|gun)/.test(text) && !DAY_OF_WORKER.test(text) && daysIn(below, at).length ? [at] : [],
  );
  if (column === undefined || another !== undefined) return read(sheet);
  const headings = Array.from(sheet.rows[headerRow] ?? []).with(column, WITHIN_WAGE);
  const ofMonth = read({ ...sheet, rows: sheet.rows.with(headerRow, headings) });
  const date = detectBookImportLayout(ofMonth.rows)?.mapping.date ?? -1;
  const months = new Set(daysIn(ofMonth.rows, date).map(monthOf));
  const [month = ''] = months;
  const isPaidLater = daysIn(below, column).every((day) => monthOf(day) > month);
  return months.size === 1 && isPaidLater ? ofMonth : read(sheet);
}
