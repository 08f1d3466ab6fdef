import { type SQLiteTable, sqliteTable } from 'drizzle-orm/sqlite-core';

interface NamedLater {
  setName(name: string): void;
}

const snakeCase = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

/** Field `taxNo` is column `tax_no`: a column is named once, by its field. */
function withSqlNames(columns: Record<string, NamedLater>) {
  for (const [field, column] of Object.entries(columns)) column.setName(snakeCase(field));
  return columns;
}

const removable = new WeakSet<object>();

/** A table whose rows are never deleted: the database refuses it. Records change their status instead. */
export const table = ((name: string, columns: Record<string, NamedLater>, extras: undefined) =>
  sqliteTable(name, withSqlNames(columns) as never, extras)) as unknown as typeof sqliteTable;

/** A table from which the program deletes rows in ordinary use. */
export const removableTable = ((name: string, columns: never, extras: never) => {
  const created = table(name, columns, extras);
  removable.add(created);
  return created;
}) as unknown as typeof sqliteTable;

export const refusesDeletes = (candidate: SQLiteTable) => !removable.has(candidate);

const searched = new WeakSet<object>();

/**
 * A full-text index over the rows of another table, by their row numbers. It knows where each word stands and keeps no
 * text: a hit is read from the other table, from which the whole index can be made again.
 */
export const searchTable = ((name: string, columns: Record<string, NamedLater>) => {
  const created = table(name, columns as never);
  searched.add(created);
  return created;
}) as unknown as typeof sqliteTable;

export const isSearchTable = (candidate: SQLiteTable) => searched.has(candidate);
