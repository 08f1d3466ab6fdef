import { integer, text } from 'drizzle-orm/sqlite-core';
import { removableTable } from '../table.ts';

/** The program's configuration, job states and sealed secrets, one row for each key. */
export const settings = removableTable('settings', {
  key: text().primaryKey(),
  valueJson: text().notNull(),
  version: integer().notNull(),
  updatedAt: text().notNull(),
  updatedBy: text(),
});
