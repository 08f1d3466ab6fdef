import { integer, text } from 'drizzle-orm/sqlite-core';
import { unsearchedColumn } from '../../columns.ts';
import { searchTable } from '../../table.ts';

/** Finds the articles of each document's current version by their words. */
export const mevzuatArama = searchTable('mevzuat_arama', {
  /** The article's `seq`. */
  rowid: integer().notNull(),
  belgeId: unsearchedColumn().notNull(),
  maddeId: unsearchedColumn().notNull(),
  // Folded, as the searched words are.
  baslik: text().notNull(),
  metin: text().notNull(),
});
