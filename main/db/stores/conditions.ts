// The conditions that the lists of many tables share. One that doesn't apply is undefined: `and` leaves it out.
import { eq, isNull, ne, or, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';

type ValueOf<Column extends SQLiteColumn> = Column['_']['data'];

/** The same value, when one is named. */
export const same = <Column extends SQLiteColumn>(column: Column, value?: ValueOf<Column>) =>
  value === undefined ? undefined : eq<SQLiteColumn>(column, value);

/** The same value; null matches only rows without one. */
export const sameOrEmpty = <Column extends SQLiteColumn>(
  column: Column,
  value: ValueOf<Column> | null,
): SQL => sql`${column} IS ${value}`;

/** One of the values; none of an empty list. The statement is the same for a list of any length. */
export const inList = <Column extends SQLiteColumn>(
  column: Column,
  values: readonly ValueOf<Column>[],
): SQL => sql`${column} IN (SELECT value FROM json_each(${JSON.stringify(values)}))`;

/** One of the statuses, kinds or sources; without any named there is no condition. */
export const ofKinds = <Column extends SQLiteColumn>(column: Column, values?: readonly ValueOf<Column>[]) =>
  values?.length ? inList(column, values) : undefined;

/** Rows of these companies; without a list of every company, with an empty one of none. */
export const ofCompanies = (companyId: SQLiteColumn, companyIds?: readonly string[] | null) =>
  companyIds ? inList(companyId, companyIds) : undefined;

/** Rows of these companies and rows that belong to no company. */
export const ofCompaniesOrNone = (companyId: SQLiteColumn, companyIds?: readonly string[] | null) =>
  companyIds ? or(isNull(companyId), inList(companyId, companyIds)) : undefined;

export const unlessArchived = (status: SQLiteColumn, includeArchived = false) =>
  includeArchived ? undefined : ne(status, 'arsiv');

/** Ascending, but rows without a value come last. */
export const emptyLast = (column: SQLiteColumn) => sql`${column} ASC NULLS LAST`;
