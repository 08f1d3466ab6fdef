import { count, type SQL, type SQLWrapper, sql } from 'drizzle-orm';
import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Db } from '../connection.ts';

/** The sum of an amount over the rows; 0 when there are none. */
export const total = (amount: SQLWrapper): SQL<number> => sql<number>`coalesce(sum(${amount}), 0)`;

/** The row of a query that always gives one, as a sum over all rows does. */
export function onlyRow<Row>(row: Row | undefined): Row {
  if (row === undefined) throw new Error('Toplam sorgusu satır vermedi.');
  return row;
}

export const countRows = (db: Db, table: SQLiteTable, where: SQL | undefined): number =>
  onlyRow(db.select({ rows: count() }).from(table).where(where).get()).rows;
