import type { Decimal } from '../../../money/decimal.ts';
import { type Cell, cellText } from '../../../sheets/sheet.ts';
import { FULL_YEAR_MONTHS } from '../../../sirket/periods/periods.ts';
import { parseNumberTR } from '../../../text/number-cell.ts';

/** An empty cell has neither amount nor error. */
export function readAmount(cell: Cell): { amount: Decimal | null; isError: boolean } {
  if (cellText(cell) === '') return { amount: null, isError: false };
  const { value } = parseNumberTR(cell);
  return { amount: value, isError: value === null };
}

export interface PeriodHeading {
  year: number | null;
  /** Of an interim period: 9 of "2024/9". */
  interimMonths: number | null;
}

const isInterimLength = (months: number) => months >= 1 && months <= FULL_YEAR_MONTHS;

/** "2024", "2024/9" or a date. */
export function yearOf(cell: Cell): PeriodHeading {
  const [, year, months] = cellText(cell).match(/(\d{4})(?:\s*\/\s*(\d{1,2})(?!\d))?/) ?? [];
  return {
    year: year ? Number(year) : null,
    interimMonths: months && isInterimLength(Number(months)) ? Number(months) : null,
  };
}
