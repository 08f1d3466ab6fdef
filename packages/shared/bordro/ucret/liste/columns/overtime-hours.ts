// Hours of overtime as a staff list writes them.
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { OVERTIME } from './extras.ts';

const HOURS_OF_DAY = 24;
const MINUTES_OF_HOUR = 60;
const LONGEST_MONTH = 31;

const isWhole = (value: number): boolean => Math.abs(value - Math.round(value)) < 1e-4;

/** A workbook keeps "12:30" as 0,520833… of a day; as hours that would be no whole minutes. */
const isPartOfDay = (cell: Cell): boolean =>
  typeof cell === 'number' &&
  cell < LONGEST_MONTH &&
  isWhole(cell * HOURS_OF_DAY * MINUTES_OF_HOUR) &&
  !isWhole(cell * MINUTES_OF_HOUR);

/** "12:30" of overtime is twelve and a half hours. */
export function withDecimalHours(rows: readonly Row[], headings: readonly string[]): Row[] {
  const inDays = headings.map(
    (heading, at) => OVERTIME.test(heading) && rows.some((row) => isPartOfDay(row[at] ?? null)),
  );
  const hoursIn = (cell: Cell, at: number): number | null => {
    if (typeof cell === 'number') return inDays[at] && cell < LONGEST_MONTH ? cell * HOURS_OF_DAY : null;
    // "7,5 saat"
    const [, counted] = /^(\d{1,3}(?:[.,]\d+)?) ?(?:saat|sa\.?|s\.)$/i.exec(cellText(cell)) ?? [];
    if (counted) return Number(counted.replace(',', '.'));
    const [, hours, minutes] = /^(\d{1,3}):([0-5]\d)(?::00)?$/.exec(cellText(cell)) ?? [];
    return hours && minutes ? Number(hours) + Number(minutes) / MINUTES_OF_HOUR : null;
  };
  return rows.map((row) =>
    row.map((cell, at) => {
      const hours = OVERTIME.test(headings[at] ?? '') ? hoursIn(cell, at) : null;
      return hours === null ? cell : Math.round(hours * 100) / 100;
    }),
  );
}
