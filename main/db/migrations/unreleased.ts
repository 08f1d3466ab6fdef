// Until the first release the whole schema is one step, written anew whenever a table changes. A data file that an
// earlier build made is brought up to date here as long as no row in it has to be rewritten.
import type { DatabaseSync } from 'node:sqlite';

const CREATED = /^CREATE (?:UNIQUE |VIRTUAL )?(TABLE|INDEX|TRIGGER) "(\w+)"/;
const isSearchTable = (sql: string) => sql.startsWith('CREATE VIRTUAL TABLE');

/** What the file lacks of the wanted schema. Raises an error when a table with rows would have to be rebuilt. */
export function catchUpStatements(sqlite: DatabaseSync, wanted: readonly string[]): string[] {
  const existing = new Map(
    sqlite
      .prepare(
        `SELECT name, type, tbl_name, sql FROM sqlite_master WHERE sql IS NOT NULL AND name <> 'schema_steps'
         AND name NOT IN (SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'shadow')`,
      )
      .all()
      .map(({ name, type, tbl_name, sql }) => [
        String(name),
        { type: String(type), table: String(tbl_name), sql: String(sql) },
      ]),
  );
  const statements: string[] = [];
  for (const statement of wanted.map((text) => text.trim())) {
    const [, type = '', name = ''] = CREATED.exec(statement) ?? [];
    const current = existing.get(name);
    existing.delete(name);
    if (!current) statements.push(statement);
    else if (`${current.sql};` === statement) continue;
    // A search table is filled again from the texts that it finds.
    else if (type === 'TABLE' && (isSearchTable(statement) || isEmpty(sqlite, name))) {
      statements.push(...dropTable(name, current.sql), statement);
      // Its indexes and triggers go with it.
      for (const [other, { table }] of existing) if (table === name) existing.delete(other);
    } else if (type === 'TABLE') statements.push(...missingColumns(name, current.sql, statement));
    else statements.push(`DROP ${type} "${name}";`, statement);
  }
  for (const [name, { type, sql }] of existing) {
    if (type !== 'table') statements.unshift(`DROP ${type} "${name}";`);
    else if (isSearchTable(sql)) statements.unshift(...dropTable(name, sql));
    else throw new Error(`"${name}" tablosu artık yok.`);
  }
  return statements;
}

/**
 * SQLite leaves behind the table in which it keeps a search table's unsearched columns, and guards it until it has
 * read the schema anew.
 */
const dropTable = (name: string, sql: string): string[] => [
  `DROP TABLE "${name}";`,
  ...(isSearchTable(sql)
    ? ['PRAGMA writable_schema = RESET;', `DROP TABLE IF EXISTS "${name}_content";`]
    : []),
];

const isEmpty = (sqlite: DatabaseSync, table: string) =>
  !sqlite.prepare(`SELECT 1 FROM "${table}" LIMIT 1`).get();

function missingColumns(table: string, currentSql: string, wantedSql: string): string[] {
  const current = partsOf(currentSql);
  const wanted = partsOf(wantedSql);
  const added = wanted.filter((part) => !current.includes(part));
  const changed = [
    ...current.filter((part) => !wanted.includes(part)),
    ...added.filter((part) => !part.startsWith('"') || /PRIMARY KEY|NOT NULL(?!.* DEFAULT)/.test(part)),
  ];
  if (changed.length) throw new Error(`"${table}" tablosunun tanımı değişti: ${changed.join('; ')}`);
  return added.map((column) => `ALTER TABLE "${table}" ADD COLUMN ${column};`);
}

/** The columns and constraints of a CREATE TABLE statement: its text split at the outer commas. */
function partsOf(sql: string): string[] {
  const body = sql.slice(sql.indexOf('(') + 1, sql.lastIndexOf(')'));
  const parts = [''];
  let depth = 0;
  for (const [token] of body.matchAll(/'[^']*'|"[^"]*"|[^'"]/g)) {
    if (token === '(') depth++;
    if (token === ')') depth--;
    if (token === ',' && depth === 0) parts.push('');
    else parts[parts.length - 1] += token;
  }
  return parts.map((part) => part.trim());
}
