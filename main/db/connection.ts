import { DatabaseSync, type SQLInputValue, type SQLOutputValue, type StatementSync } from 'node:sqlite';
import { BetterSQLiteSession } from 'drizzle-orm/better-sqlite3/session';
import { BaseSQLiteDatabase, type SQLiteTable } from 'drizzle-orm/sqlite-core';
import { queryDialect } from './query-dialect.ts';
import type { RecordTable } from './record-table.ts';
import { nameSqliteError } from './sqlite-error.ts';

export interface RunResult {
  changes: number | bigint;
  lastInsertRowid: number | bigint;
}

/** An opened SQLite file. Whoever opened it closes it. */
export interface DatabaseHandle {
  file: string;
  sqlite: DatabaseSync;
  db: Db;
  close(): void;
}

const BUSY_TIMEOUT_MS = 5000;
const KEPT_STATEMENTS = 500;
/** Of the file's pages, in KiB. With SQLite's own 2 MB a long ledger's pages are fetched from the system again and again. */
const PAGE_CACHE_KIB = 32_000;

/**
 * The connections in a transaction. A full disk or a failing one ends it in SQLite, whoever catches the statement's error:
 * then that error stands here.
 */
const inTransaction = new WeakMap<DatabaseSync, { endedBy?: unknown }>();

/** What is still written in an ended transaction must not be kept without what came before: it goes into one that is taken back. */
function keepTogether(sqlite: DatabaseSync, error: unknown): void {
  const transaction = inTransaction.get(sqlite);
  if (!transaction || sqlite.isTransaction) return;
  transaction.endedBy ??= error;
  sqlite.exec('BEGIN');
}

/** How often writes were taken back, which SQLite's own counters don't tell. */
const takenBack = new WeakMap<DatabaseSync, number>();

/** `command` is a ROLLBACK, of the transaction or to one of its savepoints. */
function takeBack(sqlite: DatabaseSync, command = 'ROLLBACK'): void {
  sqlite.exec(command);
  takenBack.set(sqlite, (takenBack.get(sqlite) ?? 0) + 1);
}

/** A prepared statement whose failures carry SQLite's own code names. */
export class PreparedStatement {
  readonly #sqlite: DatabaseSync;
  readonly #statement: StatementSync;
  readonly #rowsAsArrays = {
    get: (...params: SQLInputValue[]) => this.getValues(params),
    all: (...params: SQLInputValue[]) => this.#do(() => this.#as(true).all(...params)),
  };

  constructor(sqlite: DatabaseSync, sql: string) {
    this.#sqlite = sqlite;
    this.#statement = sqlite.prepare(sql);
  }

  #as(arrays: boolean): StatementSync {
    this.#statement.setReturnArrays(arrays);
    return this.#statement;
  }

  #do<T>(step: () => T): T {
    try {
      return step();
    } catch (error) {
      keepTogether(this.#sqlite, error);
      throw nameSqliteError(error);
    }
  }

  run(...params: SQLInputValue[]) {
    return this.#do(() => this.#statement.run(...params));
  }
  get(...params: SQLInputValue[]) {
    return this.#do(() => this.#as(false).get(...params));
  }
  all(...params: SQLInputValue[]) {
    return this.#do(() => this.#as(false).all(...params));
  }
  /** The first row as the list of its values. */
  getValues(params: SQLInputValue[]): SQLOutputValue[] | undefined {
    // The statement's type knows only rows as objects.
    return this.#do(() => this.#as(true).get(...params)) as SQLOutputValue[] | undefined;
  }
  /** The form in which the query builder reads rows. */
  raw() {
    return this.#rowsAsArrays;
  }
}

/** Compiles each SQL text once and keeps the statements that were used last. */
class StatementCache {
  readonly #sqlite: DatabaseSync;
  readonly #kept = new Map<string, PreparedStatement>();

  constructor(sqlite: DatabaseSync) {
    this.#sqlite = sqlite;
  }

  /** Whether what is written may still be taken back. */
  get isInTransaction(): boolean {
    return this.#sqlite.isTransaction;
  }

  get timesTakenBack(): number {
    return takenBack.get(this.#sqlite) ?? 0;
  }

  takeBackTo(savepoint: string): void {
    takeBack(this.#sqlite, `ROLLBACK TO ${savepoint}`);
  }

  prepare(sql: string): PreparedStatement {
    const known = this.#kept.get(sql);
    if (known) {
      this.#kept.delete(sql);
      this.#kept.set(sql, known);
      return known;
    }
    const statement = this.#compile(sql);
    const oldest = this.#kept.size >= KEPT_STATEMENTS && this.#kept.keys().next().value;
    if (oldest) this.#kept.delete(oldest);
    this.#kept.set(sql, statement);
    return statement;
  }

  #compile(sql: string): PreparedStatement {
    try {
      return new PreparedStatement(this.#sqlite, sql);
    } catch (error) {
      throw nameSqliteError(error);
    }
  }
}

const dialect = queryDialect();

/** The query builder through which stores read and write. */
export class Db extends BaseSQLiteDatabase<'sync', RunResult, Record<string, never>> {
  /** For statements that run too often to be built anew each time. */
  readonly statements: StatementCache;
  readonly recordTables = new Map<SQLiteTable, RecordTable>();

  constructor(sqlite: DatabaseSync) {
    const statements = new StatementCache(sqlite);
    super('sync', dialect, new BetterSQLiteSession(statements, dialect, undefined), undefined);
    this.statements = statements;
  }
}

export function openDatabase(file = ':memory:', options: { readonly?: boolean } = {}): DatabaseHandle {
  const readOnly = options.readonly ?? false;
  const sqlite = new DatabaseSync(file, {
    open: false,
    readOnly,
    enableForeignKeyConstraints: true,
    timeout: BUSY_TIMEOUT_MS,
  });
  const close = () => {
    if (sqlite.isOpen) sqlite.close();
  };
  try {
    sqlite.open();
    sqlite.exec(`PRAGMA cache_size = -${PAGE_CACHE_KIB};`);
    if (file !== ':memory:' && !readOnly)
      sqlite.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;');
  } catch (error) {
    close();
    throw nameSqliteError(error);
  }
  return { file, sqlite, db: new Db(sqlite), close };
}

const closedForWrites = new WeakMap<DatabaseSync, string>();

/** From now on a write fails with SQLITE_READONLY, until `reopenForWrites`. The reason is told to users. */
export function closeForWrites({ sqlite }: DatabaseHandle, reason: string): void {
  sqlite.exec('PRAGMA query_only = ON');
  closedForWrites.set(sqlite, reason);
}

export function reopenForWrites({ sqlite }: DatabaseHandle): void {
  sqlite.exec('PRAGMA query_only = OFF');
  closedForWrites.delete(sqlite);
}

export const writesClosedReason = ({ sqlite }: DatabaseHandle): string | null =>
  closedForWrites.get(sqlite) ?? null;

/** Runs the step in one transaction, or within the one that is already open. The step must not wait. */
export function withTransaction<T>(handle: Pick<DatabaseHandle, 'sqlite'>, step: () => T): T {
  const { sqlite } = handle;
  if (sqlite.isTransaction) return step();
  const transaction: { endedBy?: unknown } = {};
  try {
    sqlite.exec(closedForWrites.has(sqlite) ? 'BEGIN' : 'BEGIN IMMEDIATE');
    inTransaction.set(sqlite, transaction);
    const result = step();
    if (transaction.endedBy) throw transaction.endedBy;
    sqlite.exec('COMMIT');
    return result;
  } catch (error) {
    if (sqlite.isTransaction) takeBack(sqlite);
    throw nameSqliteError(transaction.endedBy ?? error);
  } finally {
    inTransaction.delete(sqlite);
  }
}

/**
 * One transaction whose rows may name a record that is yet to be written. No reader finds them before it is; if it never
 * comes, whoever wrote them removes them.
 */
export function withTransactionAhead<T>(handle: Pick<DatabaseHandle, 'sqlite'>, step: () => T): T {
  const { sqlite } = handle;
  if (sqlite.isTransaction) throw new Error('Açık bir işlemin içinde yabancı anahtar denetimi kapatılamaz.');
  sqlite.exec('PRAGMA foreign_keys = OFF');
  try {
    return withTransaction(handle, step);
  } finally {
    sqlite.exec('PRAGMA foreign_keys = ON');
  }
}

/** What SQLite finds wrong with the file, line by line; nothing when it is sound. */
export const runQuickCheck = (db: Db): string[] =>
  db.statements
    .prepare('PRAGMA quick_check')
    .all()
    .flatMap((row) => String(row.quick_check).split('\n'))
    .filter((line) => line !== 'ok' && !line.startsWith('***'));
