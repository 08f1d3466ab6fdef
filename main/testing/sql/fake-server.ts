// Stands in for a SQL Server: SQLite runs the program's queries, put into its own dialect.
import { DatabaseSync } from 'node:sqlite';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { QUOTED } from '#shared/kaynak/sql/quoting.ts';
import { QUERY_IDS, type SqlParams, type SqlRow, type SqlTarget } from '#shared/kaynak/sql/task.ts';
import type { SqlDriver, SqlSession } from '#workers/sql/driver.ts';

/**
 * One table's schema, columns and rows. load puts a table without a schema under dbo, and answer
 * reports it there.
 */
export interface FakeTable {
  schema?: string;
  table: string;
  columns: string[];
  /**
   * Told only in the column listing, by position; a column without one is reported with a null
   * dataType. The SQLite columns are created without types.
   */
  types?: string[];
  /** In the order of the columns. */
  rows: (string | number | null)[][];
}

export interface FakeDatabase {
  /** Without a name it answers to every one. */
  name?: string;
  /**
   * Left out, answer reports READ_ONLY; a database made by RESTORE or CREATE starts as READ_WRITE.
   */
  updateability?: 'READ_WRITE' | 'READ_ONLY';
  tables: FakeTable[];
  /** What the permission probe finds beside a plain reader on a read-only database. */
  probe?: SqlRow;
}

export interface FakeServer {
  /** The first is the default one. */
  databases: FakeDatabase[];
  productVersion?: string;
  edition?: string;
  /** The write rights of every login. */
  permissions?: SqlRow | undefined;
  /** Every connection fails with this message. */
  failConnect?: string | undefined;
  backupHeader?: SqlRow[];
  backupFiles?: SqlRow[];
  /** What a restored or attached database holds; else what the first one does. */
  backupContent?: FakeDatabase;
  /**
   * Asked first when a database is restored or created; undefined falls through to backupContent
   * and then to the first database.
   */
  contentFor?(statement: string, name: string): FakeDatabase | undefined;
}

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

/**
 * Rewrites by text patterns, so only the forms listed here are translated. `SELECT TOP (5) [Kod]
 * FROM [dbo].[T]` becomes `SELECT "Kod" FROM "dbo"."T" LIMIT 5`. `CONVERT(nvarchar(50), x)`
 * becomes `CONVERT(50, x)`, which the function registered in load takes as a length. LEFT is a
 * join keyword in SQLite, so it is quoted to be read as a function name.
 */
function toSqlite(sql: string): string {
  const top = /^SELECT TOP \((\S+)\)/.exec(sql);
  return `${top ? `SELECT${sql.slice(top[0].length)} LIMIT ${top[1]}` : sql}`
    .replace(new RegExp(QUOTED, 'g'), (part) =>
      part.startsWith('[') ? quoted(part.slice(1, -1).replaceAll(']]', ']')) : part,
    )
    .replaceAll(' WITH (NOLOCK)', '')
    .replaceAll('COUNT_BIG(', 'COUNT(')
    .replace(/\bN'/g, "'")
    .replace(/CAST\(([^()]*) AS date\)/g, 'substr($1, 1, 10)')
    .replace(/CONVERT\((\w+)\((\d+)\),/g, 'CONVERT($2,')
    .replace(/\bLEN\(/g, 'length(')
    .replaceAll('ISNULL(', 'IFNULL(')
    .replaceAll('LEFT(', '"LEFT"(');
}

function load(tables: readonly FakeTable[]): DatabaseSync {
  const sqlite = new DatabaseSync(':memory:');
  // parseInt stops at the first hyphen: for '2026-03-10', offset 0 gives 2026 and offset 5 gives
  // 3. An empty or null date gives null.
  const part = (from: number) => (date: unknown) =>
    date ? Number.parseInt(`${date}`.slice(from), 10) : null;
  sqlite.function('YEAR', part(0));
  sqlite.function('MONTH', part(5));
  sqlite.function('LEFT', (text, length) => text && `${text}`.slice(0, Number(length)));
  sqlite.function('CONVERT', { varargs: true }, (length, value) =>
    value === null ? null : `${value}`.slice(0, Number(length)),
  );
  // SQLite reads the part before the dot as an attached database, so each schema becomes one. The
  // Set keeps two tables of one schema from attaching the same name twice.
  for (const schema of new Set(tables.map(({ schema = 'dbo' }) => schema)))
    sqlite.exec(`ATTACH ':memory:' AS ${quoted(schema)}`);
  for (const { schema = 'dbo', table, columns, rows } of tables) {
    const name = `${quoted(schema)}.${quoted(table)}`;
    sqlite.exec(`CREATE TABLE ${name} (${columns.map(quoted)})`);
    const insert = sqlite.prepare(`INSERT INTO ${name} VALUES (${columns.map(() => '?')})`);
    // A row shorter than the columns is filled up with nulls, and values beyond the last column
    // are dropped.
    for (const row of rows) insert.run(...columns.map((_, index) => row[index] ?? null));
  }
  return sqlite;
}

/** The server's own catalogue is told from the description; every other query really runs. */
export function answer(
  { tables, probe, updateability = 'READ_ONLY' }: FakeDatabase,
  databaseName: string | null,
  sql: string,
  params: SqlParams = {},
): SqlRow[] {
  const named = tables.map((one) => ({
    ...one,
    names: { schemaName: one.schema ?? 'dbo', tableName: one.table },
  }));
  // The probe is spread last, so it can override the reader flags and even the updateability.
  if (sql.includes('SERVERPROPERTY'))
    return [{ databaseName, updateability, isDataReader: 1, isDenyDataWriter: 1, ...probe }];
  if (sql.includes('FROM sys.tables'))
    return named.map(({ names, rows }) => ({ ...names, rowEstimate: rows.length }));
  if (sql.includes('FROM INFORMATION_SCHEMA.COLUMNS'))
    return named.flatMap(({ names, columns, types }) =>
      columns.map((columnName, index) => ({ ...names, columnName, dataType: types?.[index] ?? null })),
    );
  // Loaded anew for each query, so rows that a test changes between two queries are seen by the
  // second.
  const sqlite = load(tables);
  try {
    return JSON.parse(JSON.stringify(sqlite.prepare(toSqlite(sql)).all(params as Record<string, number>)));
  } finally {
    sqlite.close();
  }
}

/**
 * Matches `FROM [X].[dbo].[T]` and `FROM [X].INFORMATION_SCHEMA`, but not the two-part `FROM
 * [dbo].[T]`, where no dot follows the second name.
 */
const OTHER_DATABASE = /FROM \[([^\]]*)\]\.(?=INFORMATION_SCHEMA|\[[^\]]*\]\.)/;
const MASTER: FakeDatabase = { name: 'master', tables: [], updateability: 'READ_WRITE' };

/**
 * Records what the program asks and answers it from the description. A session's query only reads,
 * while its execute can add, change or drop databases in the shared server object. Both record a
 * statement before awaiting beforeQuery, so one that is held up or fails there is still listed.
 */
export class FakeSqlDriver implements SqlDriver {
  readonly targets: SqlTarget[] = [];
  readonly queries: { id: string; database: string | null }[] = [];
  readonly readStatements: string[] = [];
  readonly adminStatements: string[] = [];
  /** Not a copy: a test changes it between two steps. */
  readonly server: FakeServer;
  /** Awaited before each answer: a test holds a statement up here, or fails it. */
  beforeQuery: (stepId: string, sql: string) => unknown = () => {};

  constructor(description: FakeServer | FakeDatabase) {
    this.server = 'databases' in description ? description : { databases: [description] };
  }

  /** The default database. */
  get database(): FakeDatabase {
    return this.#resolve(null);
  }

  async open(target: SqlTarget): Promise<SqlSession> {
    // Recorded before the failure below, so refused connections count too.
    this.targets.push(target);
    if (this.server.failConnect) throw new SqlDriverError(this.server.failConnect, 'giris');
    // Each session has its own current database, which USE moves. A wrong name in USE fails only
    // at the next query that resolves it.
    let current = target.database;
    return {
      query: async (sql, params, { id, maxRows }) => {
        this.queries.push({ id, database: current });
        this.readStatements.push(sql);
        await this.beforeQuery(id, sql);
        const loginName = target.driver === 'tds' ? target.username : 'OFIS\\muhasebe';
        // The limit cuts the finished answer; the query itself runs in full.
        return this.#read(id, current, loginName, sql, params).slice(0, maxRows);
      },
      execute: async (sql, { id }) => {
        this.adminStatements.push(sql);
        await this.beforeQuery(id, sql);
        current = /^USE \[(.*)\]/.exec(sql)?.[1] ?? current;
        return this.#administer(id, sql);
      },
      async close() {},
    };
  }

  /**
   * An exact name wins over a database without a name, which answers to whatever is left. No name
   * means the first database, and master is found without being listed.
   */
  #resolve(name: string | null): FakeDatabase {
    if (name === 'master') return MASTER;
    const { databases } = this.server;
    const found = name
      ? (databases.find((one) => one.name === name) ?? databases.find((one) => !one.name))
      : databases[0];
    if (!found) throw new SqlDriverError('Veri tabanı açılamadı: ad hatalı veya erişim yok.', 'veritabani');
    return found;
  }

  #read(id: string, name: string | null, loginName: string, sql: string, params: SqlParams): SqlRow[] {
    const {
      databases,
      permissions,
      productVersion = '16.0.1000.6',
      edition = 'Express Edition (64-bit)',
    } = this.server;
    if (id === QUERY_IDS.databases) return databases.map((one) => ({ name: one.name ?? null }));
    const other = OTHER_DATABASE.exec(sql)?.[1];
    // The database prefix is taken off once it has chosen the database, because the loaded SQLite
    // knows only schema and table.
    if (other) return answer(this.#resolve(other), other, sql.replace(OTHER_DATABASE, 'FROM '), params);
    const database = this.#resolve(name);
    // Later spreads win: a database's own probe overrides the server's permissions, which override
    // the defaults.
    const probe = { productVersion, edition, loginName, ...permissions, ...database.probe };
    return answer({ ...database, probe }, name ?? database.name ?? null, sql, params);
  }

  #administer(id: string, sql: string): SqlRow[] {
    const { server } = this;
    if (id === QUERY_IDS.headerOnly) return server.backupHeader ?? [];
    if (id === QUERY_IDS.fileList) return server.backupFiles ?? [];
    const [, verb, name = ''] = /\b(RESTORE|CREATE|ALTER|DROP) DATABASE \[(.*?)\]/.exec(sql) ?? [];
    const named = server.databases.find((one) => one.name === name);
    if (verb === 'RESTORE' || verb === 'CREATE') {
      if (named) throw new SqlDriverError('Bu adla bir veri tabanı zaten var.', 'localdb');
      const content = server.contentFor?.(sql, name) ?? server.backupContent ?? server.databases[0];
      // Name and updateability come after the content, so they replace those of the source. The
      // tables are shared with that source, not copied: a row changed in one shows in the other.
      server.databases.push({ tables: [], ...content, name, updateability: 'READ_WRITE' });
    }
    // This and DROP do nothing for a name that the server doesn't hold.
    if (named && /\sSET READ_ONLY\b/.test(sql)) named.updateability = 'READ_ONLY';
    if (named && verb === 'DROP') server.databases.splice(server.databases.indexOf(named), 1);
    return [];
  }
}
