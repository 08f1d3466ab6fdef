// Stands in for a SQL Server with one database: SQLite runs the program's queries, put into its own dialect.
import { DatabaseSync } from 'node:sqlite';
import { QUOTED } from '#shared/kaynak/sql/quoting.ts';
import type { SqlParams, SqlRow, SqlTarget } from '#shared/kaynak/sql/task.ts';
import type { SqlDriver, SqlSession } from '#workers/sql/driver.ts';

export interface FakeTable {
  schema?: string;
  table: string;
  columns: string[];
  /** In the order of the columns. */
  rows: (string | number | null)[][];
}

export interface FakeDatabase {
  tables: FakeTable[];
  /** What the permission probe finds beside a plain reader on a read-only database. */
  probe?: SqlRow;
}

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

function toSqlite(sql: string): string {
  const top = /^SELECT TOP \((\S+)\)/.exec(sql);
  return `${top ? `SELECT${sql.slice(top[0].length)} LIMIT ${top[1]}` : sql}`
    .replace(new RegExp(QUOTED, 'g'), (part) =>
      part.startsWith('[') ? quoted(part.slice(1, -1).replaceAll(']]', ']')) : part,
    )
    .replaceAll(' WITH (NOLOCK)', '')
    .replaceAll('COUNT_BIG(', 'COUNT(')
    .replaceAll('ISNULL(', 'IFNULL(')
    .replaceAll('LEFT(', '"LEFT"(');
}

function load(tables: readonly FakeTable[]): DatabaseSync {
  const sqlite = new DatabaseSync(':memory:');
  const part = (from: number) => (date: unknown) =>
    date ? Number.parseInt(`${date}`.slice(from), 10) : null;
  sqlite.function('YEAR', part(0));
  sqlite.function('MONTH', part(5));
  sqlite.function('LEFT', (text, length) => text && `${text}`.slice(0, Number(length)));
  for (const schema of new Set(tables.map(({ schema = 'dbo' }) => schema)))
    sqlite.exec(`ATTACH ':memory:' AS ${quoted(schema)}`);
  for (const { schema = 'dbo', table, columns, rows } of tables) {
    const name = `${quoted(schema)}.${quoted(table)}`;
    sqlite.exec(`CREATE TABLE ${name} (${columns.map(quoted)})`);
    const insert = sqlite.prepare(`INSERT INTO ${name} VALUES (${columns.map(() => '?')})`);
    for (const row of rows) insert.run(...columns.map((_, index) => row[index] ?? null));
  }
  return sqlite;
}

/** The server's own catalogue is told from the description; every other query really runs. */
export function answer(
  { tables, probe }: FakeDatabase,
  databaseName: string | null,
  sql: string,
  params: SqlParams = {},
): SqlRow[] {
  const named = tables.map((one) => ({
    ...one,
    names: { schemaName: one.schema ?? 'dbo', tableName: one.table },
  }));
  if (sql.includes('SERVERPROPERTY'))
    return [{ databaseName, updateability: 'READ_ONLY', isDataReader: 1, isDenyDataWriter: 1, ...probe }];
  if (sql.includes('FROM sys.tables'))
    return named.map(({ names, rows }) => ({ ...names, rowEstimate: rows.length }));
  if (sql.includes('FROM INFORMATION_SCHEMA.COLUMNS'))
    return named.flatMap(({ names, columns }) => columns.map((columnName) => ({ ...names, columnName })));
  const sqlite = load(tables);
  try {
    return JSON.parse(JSON.stringify(sqlite.prepare(toSqlite(sql)).all(params as Record<string, number>)));
  } finally {
    sqlite.close();
  }
}

export class FakeSqlDriver implements SqlDriver {
  readonly targets: SqlTarget[] = [];
  readonly readStatements: string[] = [];
  database: FakeDatabase;
  /** Awaited before each answer: a test holds a statement up here, or fails it. */
  beforeQuery: (stepId: string) => unknown = () => {};

  constructor(database: FakeDatabase) {
    this.database = database;
  }

  async open(target: SqlTarget): Promise<SqlSession> {
    this.targets.push(target);
    return {
      query: async (sql, params, { id, maxRows }) => {
        this.readStatements.push(sql);
        await this.beforeQuery(id);
        return answer(this.database, target.database, sql, params).slice(0, maxRows);
      },
      async close() {},
    };
  }
}
