import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { BetterSQLiteSession } from 'drizzle-orm/better-sqlite3/session';
import { BaseSQLiteDatabase, SQLiteSyncDialect } from 'drizzle-orm/sqlite-core';

export interface RunResult {
  changes: number | bigint;
  lastInsertRowid: number | bigint;
}

/** The query builder through which stores read and write. */
export type Db = BaseSQLiteDatabase<'sync', RunResult, Record<string, never>>;

/** An opened SQLite file. Whoever opened it closes it. */
export interface DatabaseHandle {
  file: string;
  sqlite: DatabaseSync;
  db: Db;
  close(): void;
}

const BUSY_TIMEOUT_MS = 5000;
const KEPT_STATEMENTS = 500;

/** Gives the query builder its prepared statements; each SQL text is compiled once and kept. */
class StatementCache {
  readonly #sqlite: DatabaseSync;
  readonly #kept = new Map<string, PreparedStatement>();

  constructor(sqlite: DatabaseSync) {
    this.#sqlite = sqlite;
  }

  prepare(sql: string): PreparedStatement {
    const known = this.#kept.get(sql);
    if (known) return known;
    const statement = new PreparedStatement(this.#sqlite.prepare(sql));
    const oldest = this.#kept.size >= KEPT_STATEMENTS && this.#kept.keys().next().value;
    if (oldest) this.#kept.delete(oldest);
    this.#kept.set(sql, statement);
    return statement;
  }
}

class PreparedStatement {
  readonly #statement: StatementSync;
  readonly #rowsAsArrays = {
    get: (...params: SQLInputValue[]) => this.#as(true).get(...params),
    all: (...params: SQLInputValue[]) => this.#as(true).all(...params),
  };

  constructor(statement: StatementSync) {
    this.#statement = statement;
  }

  #as(arrays: boolean): StatementSync {
    this.#statement.setReturnArrays(arrays);
    return this.#statement;
  }

  run(...params: SQLInputValue[]) {
    return this.#statement.run(...params);
  }
  get(...params: SQLInputValue[]) {
    return this.#as(false).get(...params);
  }
  all(...params: SQLInputValue[]) {
    return this.#as(false).all(...params);
  }
  raw() {
    return this.#rowsAsArrays;
  }
}

export function openDatabase(file = ':memory:', options: { readonly?: boolean } = {}): DatabaseHandle {
  const readOnly = options.readonly ?? false;
  const sqlite = new DatabaseSync(file, { readOnly });
  if (file !== ':memory:' && !readOnly)
    sqlite.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;');
  sqlite.exec(`PRAGMA foreign_keys = ON; PRAGMA busy_timeout = ${BUSY_TIMEOUT_MS};`);
  const dialect = new SQLiteSyncDialect();
  const session = new BetterSQLiteSession(new StatementCache(sqlite), dialect, undefined);
  const db = new BaseSQLiteDatabase('sync', dialect, session, undefined) as Db;
  return {
    file,
    sqlite,
    db,
    close() {
      if (sqlite.isOpen) sqlite.close();
    },
  };
}

/** Runs the step in one transaction, or within the one that is already open. The step must not wait. */
export function withTransaction<T>(handle: DatabaseHandle, step: () => T): T {
  const { sqlite } = handle;
  if (sqlite.isTransaction) return step();
  sqlite.exec('BEGIN IMMEDIATE');
  try {
    const result = step();
    sqlite.exec('COMMIT');
    return result;
  } catch (error) {
    if (sqlite.isTransaction) sqlite.exec('ROLLBACK');
    throw error;
  }
}
