import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn } from '../columns.ts';
import { table } from '../table.ts';

/** One row for each saved version of a record or setting. */
export const recordHistory = table(
  'record_history',
  {
    id: idColumn(),
    tableName: text().notNull(),
    recordId: text().notNull(),
    version: integer().notNull(),
    action: text().notNull(),
    payloadJson: text().notNull(),
    changedBy: text(),
    changedAt: text().notNull(),
    reason: text(),
    supersededByRestore: text(),
  },
  (t) => [index('record_history_record_idx').on(t.recordId)],
);
