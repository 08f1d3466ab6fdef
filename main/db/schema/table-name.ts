import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import type * as schema from './index.ts';

type Tables = Extract<(typeof schema)[keyof typeof schema], SQLiteTable>;

/** The name of a table as it stands in the data file. */
export type TableName = Tables['_']['name'];

/** What the audit trail may name: a sworn adviser's files stand there under names of their own. */
export type AuditedTable = TableName | 'ymm_dosyalar' | 'ymm_kalemler';
