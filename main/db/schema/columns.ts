import { customType, integer, text } from 'drizzle-orm/sqlite-core';

/** The record's ULID; filled by the history writer. */
export const idColumn = () => text().primaryKey();

/** An amount in kuruş. */
export const minorColumn = () => integer();

/** A yes or no, stored as 1 or 0. */
export const flagColumn = () => integer({ mode: 'boolean' });

export const UNSEARCHED = 'UNINDEXED';

/** What a search table gives with a hit and doesn't search. */
export const unsearchedColumn = customType<{ data: string }>({ dataType: () => UNSEARCHED });

/**
 * What a saved result was made of, as `basisJson` writes it. Whoever saves a result has to say it: the type knows no
 * default. Only rows of earlier builds have the empty text.
 */
export function basisColumn() {
  const column = text().notNull();
  column.default('');
  return column;
}

/** The columns that stand last in every versioned table. */
export const recordColumns = <Status extends string = 'aktif' | 'arsiv'>(
  defaultStatus: NoInfer<Status> | 'aktif' = 'aktif',
) => ({
  version: integer().notNull().default(1),
  status: text()
    .$type<Status>()
    .notNull()
    .default(defaultStatus as Status),
  createdAt: text().notNull(),
  createdBy: text(),
  updatedAt: text().notNull(),
  updatedBy: text(),
  note: text(),
});

/** Of a record that can be closed: the first day on which it no longer holds. `changeStatus` writes it. */
export const closedFromColumn = () => ({ closedFrom: text() });

/** The last columns of an append-only table. */
export const createdColumns = () => ({ createdAt: text().notNull(), createdBy: text() });
