// Payrolls of several months may tell their cost in other columns each: the shares beside the wages, the whole of it, or a sum below.
// Each is read by itself, and what its workers cost stands in columns that all of them have.
import { isOfMonth } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { GROSS, TAX_OF_WAGES } from './names.ts';
import { withPayrollNamed } from './payroll.ts';
import { payrollIn } from './payroll-list.ts';

const COST_OF_WORKER = /(?:^tutar|\bgideri)$/;
const HEADINGS = ['Adı Soyadı', 'Tutar', TAX_OF_WAGES, 'Açıklama'] as const;

/** A payroll with what each worker costs; null where it doesn't tell that. */
export function asPlainPayroll(sheet: SheetData): SheetData | null {
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff || !payroll.people.length) return null;
  const { headerRow, below, people } = payroll;
  const { rows } = withPayrollNamed(sheet);
  const headings = Array.from(rows[headerRow] ?? [], cellText);
  const costs = [...headings.keys()].filter((column) =>
    COST_OF_WORKER.test(normalizeImportText(headings[column] ?? '')),
  );
  if (!costs.length || headings.includes(GROSS)) return null;
  const tax = headings.indexOf(TAX_OF_WAGES);
  const sumIn = (row: Row): Cell =>
    costs.reduce((sum, column) => sum + numberIn(row, column).times(100).toNumber(), 0) / 100;
  const plain = (row: Row, at: number): Row => {
    const own = sheet.rows[at] ?? [];
    if (at < headerRow) return row;
    if (at === headerRow) return [...HEADINGS];
    if (!below.includes(own)) return row.some(namesTotal) ? [] : row.map(() => null);
    const name = people.map((column) => cellText(own[column])).join(' ');
    return [name.trim(), sumIn(row), tax < 0 ? null : (row[tax] ?? null), `${GROSS} ve işveren payı`];
  };
  // A list that was arranged anew doesn't keep its length.
  return { ...sheet, rows: [...rows.map(plain), []] };
}

const headingsOf = ({ rows }: SheetData): string => {
  const payroll = payrollIn(rows);
  return payroll ? String(rows[payroll.headerRow]?.map((cell) => normalizeImportText(cell ?? null))) : '';
};

/** Payrolls with the same columns where theirs differ and each tells its cost; else as they are. */
export function withColumnsAlike(sheets: readonly SheetData[]): readonly SheetData[] {
  if (new Set(sheets.map(headingsOf)).size < 2) return sheets;
  const plain = sheets.flatMap((sheet) => asPlainPayroll(sheet) ?? []);
  return plain.length === sheets.length ? plain : sheets;
}

/** A workbook whose sheets are the payrolls of a month each. */
export function withMonthsAlike(sheets: readonly SheetData[]): readonly SheetData[] {
  const months = sheets.filter((sheet) => isOfMonth(sheet) && payrollIn(sheet.rows)?.isOfStaff);
  const alike = withColumnsAlike(months);
  return months === alike || alike === months
    ? sheets
    : sheets.map((sheet) => alike[months.indexOf(sheet)] ?? sheet);
}
