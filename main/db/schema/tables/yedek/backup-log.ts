import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { BackupKind, KeyWrapName } from '#shared/yedek/kinds.ts';
import { idColumn } from '../../columns.ts';
import { removableTable } from '../../table.ts';

export type BackupStatus = 'tamam' | 'hata';

/** One row for each backup taken or tried, and for each restore. A restore leaves these rows as they are. */
export const backupLog = removableTable(
  'backup_log',
  {
    id: idColumn(),
    at: text().notNull(),
    kind: text().$type<BackupKind | 'geri_yukleme'>().notNull(),
    path: text(),
    sizeBytes: integer(),
    sha256: text(),
    keyWrap: text().$type<KeyWrapName>(),
    verifiedAt: text(),
    /** Of the data in it; tells whether anything has changed since. */
    dataDigest: text(),
    /** When the data was last found to be still the same. */
    unchangedAt: text(),
    status: text().$type<BackupStatus>().notNull(),
    message: text(),
    /** When the program itself removed the file. */
    fileRemovedAt: text(),
  },
  (t) => [index('backup_log_at_idx').on(t.at)],
);
