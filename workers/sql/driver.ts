import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import type { SqlParams, SqlRow, SqlTarget } from '#shared/kaynak/sql/task.ts';

export interface QueryOptions {
  /** The step's. */
  id: string;
  timeoutMs: number;
  maxRows: number;
}

/** One connection, for one task. */
export interface SqlSession {
  /** The first rows of the statement's last result set. */
  query(sql: string, params: SqlParams, options: QueryOptions): Promise<SqlRow[]>;
  /** An administrative statement, sent as it is. */
  execute(sql: string, options: QueryOptions): Promise<SqlRow[]>;
  close(): Promise<void>;
}

export interface SqlDriver {
  open(target: SqlTarget, options: { connectTimeoutMs: number }): Promise<SqlSession>;
}

/** Stands before every read: should it ever meet the accounting program's own work, it is the one to give way. */
export const READ_SESSION_PREFIX = 'SET NOCOUNT ON; SET DEADLOCK_PRIORITY LOW;\n';

/** What a server's administrator sees in the list of sessions. */
export const APPLICATION_NAME = 'Zevra (salt okunur)';

/** SQL Server's own error numbers. */
export const LOGIN_REFUSED = 18456;
export const DATABASE_NOT_OPENED = 4060;

export const wrongDriver = () => new SqlDriverError('Sürücü türü uyuşmuyor.', 'surucu');

export const serverError = (message: string) =>
  new SqlDriverError(`SQL Server hatası: ${message.slice(0, 300)}`, 'sunucu');

export const wholeSeconds = (ms: number): number => Math.ceil(ms / 1000);
