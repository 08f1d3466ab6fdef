import type { SQLInputValue, SQLOutputValue } from 'node:sqlite';
import { getTableColumns, getTableName } from 'drizzle-orm';
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { normalize } from '#shared/wire/canonical-json.ts';
import type { Db, PreparedStatement } from './connection.ts';
import { redactField, type Sensitivity, sensitivityOf } from './history/sensitive.ts';
import { assertNoCopy } from './shared-data.ts';

/** A record by its field names. */
export type Fields = Record<string, unknown>;

/** The column's type has checked the value; it gives what SQLite takes. */
const toSql = (column: SQLiteColumn, value: unknown) =>
  (value === null ? null : column.mapToDriverValue(value)) as SQLInputValue;

const PLAIN_TYPES = ['string', 'number', 'boolean'];

/**
 * Writes whole records of one table without the query builder, which costs more than the write itself.
 * The records that it gives have their fields in the order of canonical JSON.
 */
export class RecordTable {
  readonly name: string;
  readonly #db: Db;
  readonly #table: SQLiteTable;
  readonly #fields: readonly { name: string; column: SQLiteColumn }[];
  readonly #defaults: Fields;
  /** Fields that history can't show as they are. */
  readonly #redacted: readonly { name: string; sensitivity: Sensitivity }[];
  readonly #columns: string;
  readonly #insert: PreparedStatement;

  constructor(db: Db, table: SQLiteTable) {
    this.#db = db;
    this.#table = table;
    this.name = getTableName(table);
    this.#fields = Object.entries(getTableColumns(table))
      .map(([name, column]) => ({ name, column }))
      .sort((a, b) => (a.name < b.name ? -1 : 1));
    this.#defaults = Object.fromEntries(
      this.#fields.map(({ name, column }) => [name, column.default ?? null]),
    );
    this.#redacted = this.#fields
      .map(({ name, column }) => ({ name, column, sensitivity: sensitivityOf(name) }))
      .filter(({ column, sensitivity }) => sensitivity !== 'shown' || !PLAIN_TYPES.includes(column.dataType));
    this.#columns = this.#fields.map(({ column }) => `"${column.name}"`).join(', ');
    const places = this.#fields.map(() => '?').join(', ');
    this.#insert = db.statements.prepare(`INSERT INTO "${this.name}" (${this.#columns}) VALUES (${places})`);
  }

  /** Inserts the record and gives it back with its defaults. */
  insert(values: Fields): Fields {
    assertNoCopy(this.#db, this.#table);
    const stored = { ...this.#defaults };
    const params: SQLInputValue[] = [];
    for (const { name, column } of this.#fields) {
      const value = values[name];
      if (value !== undefined) stored[name] = value;
      params.push(toSql(column, stored[name]));
    }
    this.#insert.run(...params);
    return stored;
  }

  /** Changes the given fields if the record still has the version; gives the whole record back. */
  update(id: string, version: number, values: Fields): Fields | undefined {
    assertNoCopy(this.#db, this.#table);
    const changed = this.#fields.filter(({ name }) => values[name] !== undefined);
    const params = changed.map(({ name, column }) => toSql(column, values[name]));
    const assignments = changed.map(({ column }) => `"${column.name}" = ?`).join(', ');
    const sql = `UPDATE "${this.name}" SET ${assignments} WHERE "id" = ? AND "version" = ? RETURNING ${this.#columns}`;
    return this.#read(this.#db.statements.prepare(sql).getValues([...params, id, version]));
  }

  find(id: string): Fields | undefined {
    const sql = `SELECT ${this.#columns} FROM "${this.name}" WHERE "id" = ?`;
    return this.#read(this.#db.statements.prepare(sql).getValues([id]));
  }

  /** What `canonicalJson(redactSensitive(record))` gives for a record of this class, without walking through it. */
  historyJson(record: Fields): string {
    if (!this.#redacted.length) return JSON.stringify(record);
    const payload = { ...record };
    for (const { name, sensitivity } of this.#redacted)
      payload[name] = normalize(redactField(sensitivity, record[name]));
    return JSON.stringify(payload);
  }

  #read(values: SQLOutputValue[] | undefined): Fields | undefined {
    if (!values) return undefined;
    return Object.fromEntries(
      this.#fields.map(({ name, column }, index) => {
        const value = values[index] ?? null;
        return [name, value === null ? null : column.mapFromDriverValue(value)];
      }),
    );
  }
}

export function recordTable(db: Db, table: SQLiteTable): RecordTable {
  const known = db.recordTables.get(table);
  if (known) return known;
  const opened = new RecordTable(db, table);
  db.recordTables.set(table, opened);
  return opened;
}

/** A table's columns are its row type; the reader of whole records knows only their names. */
export const rowOf = <T extends SQLiteTable>(_table: T, fields: Fields) => fields as T['$inferSelect'];

/** Appends rows without history and gives them back with their defaults. */
export function createRows<T extends SQLiteTable>(
  db: Db,
  table: T,
  rows: readonly T['$inferInsert'][],
): T['$inferSelect'][] {
  const records = recordTable(db, table);
  return rows.map((row) => rowOf(table, records.insert(row)));
}

/** Appends rows as they are, without history. */
export function insertRows<T extends SQLiteTable>(
  db: Db,
  table: T,
  rows: readonly T['$inferInsert'][],
): void {
  const records = recordTable(db, table);
  for (const row of rows) records.insert(row);
}
