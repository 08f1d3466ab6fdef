import { getTableConfig } from 'drizzle-orm/sqlite-core';
import { allTables } from './initial-step.ts';

export interface ForeignKey {
  columns: readonly string[];
  parent: string;
  parentColumns: readonly string[];
}

/** A table as the database knows it: by the names in its SQL. */
export interface SchemaTable {
  name: string;
  columns: readonly string[];
  fks: readonly ForeignKey[];
}

/** Every table of the schema, by name. */
export const schemaTables = (): SchemaTable[] =>
  allTables.map((table) => {
    const { name, columns, foreignKeys } = getTableConfig(table);
    return {
      name,
      columns: columns.map((column) => column.name),
      fks: foreignKeys.map((key) => {
        const reference = key.reference();
        return {
          columns: reference.columns.map((column) => column.name),
          parent: getTableConfig(reference.foreignTable).name,
          parentColumns: reference.foreignColumns.map((column) => column.name),
        };
      }),
    };
  });
