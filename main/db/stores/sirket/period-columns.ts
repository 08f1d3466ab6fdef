import { getTableColumns, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { fiscalPeriods } from '../../schema/index.ts';

const { startDate, endDate, year, label } = fiscalPeriods;
const part = (day: SQLiteColumn | SQL, from: number, length: number) =>
  sql`substr(${day}, ${from}, ${length})`;
const monthText = (day: SQLiteColumn) => sql`${part(day, 6, 2)} || '/' || ${part(day, 1, 4)}`;

/** The months from a period's first day on: a begun one counts. It says the same as `monthsOfDays`. */
export const monthsUntil = (
  lastDay: SQLiteColumn | SQL,
  firstDay: SQLiteColumn | SQL = startDate,
): SQL<number> => sql<number>`min(12,
  12 * (${part(lastDay, 1, 4)} - ${part(firstDay, 1, 4)}) + ${part(lastDay, 6, 2)} - ${part(firstDay, 6, 2)} + 1)`;

/** Rows of earlier versions may hold another length; the days hold. */
export const periodMonths: SQL<number> = monthsUntil(endDate);

const isCalendarYears = sql`(${startDate} = ${year} || '-01-01'
  AND (${periodMonths} < 12 OR ${endDate} = ${year} || '-12-31'))`;

/**
 * A period's name. Where the program gave one that tells only a year and a length, the days tell more: "2025" of a
 * year from July is "07/2025–06/2026". It says the same as `formatPeriod`.
 */
export const periodLabel: SQL<string> = sql<string>`CASE
  WHEN ${label} <> ${year} AND ${label} NOT GLOB ${year} || ' ([1-9]* aylık)' THEN ${label}
  WHEN NOT ${isCalendarYears} AND ${monthText(startDate)} = ${monthText(endDate)} THEN ${monthText(endDate)}
  WHEN NOT ${isCalendarYears} THEN ${monthText(startDate)} || '–' || ${monthText(endDate)}
  WHEN ${periodMonths} < 12 THEN ${year} || ' (' || ${periodMonths} || ' aylık)'
  ELSE ${year} || '' END`;

/** A period as the program reads it. */
export const periodColumns = {
  ...getTableColumns(fiscalPeriods),
  interimMonths: periodMonths,
  label: periodLabel,
};
