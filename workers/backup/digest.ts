import { createHash } from 'node:crypto';
import { DatabaseSync } from 'node:sqlite';
import { assertSound, sizeOf, storedFiles } from './pack.ts';

export interface DigestInput {
  /** A copy that nobody writes to. */
  database: string;
  filesDir: string;
  /** What counts of a table in place of all its rows; null leaves the table out. */
  counted: Readonly<Record<string, string | null>>;
}

/** The same for the same rows and stored files, whatever the pages of the database look like. */
export async function digestData({ database, filesDir, counted }: DigestInput): Promise<string> {
  const hash = createHash('sha256');
  const sqlite = new DatabaseSync(database, { readOnly: true });
  try {
    const tables = sqlite
      .prepare(
        `SELECT name FROM pragma_table_list
         WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name`,
      )
      .all();
    for (const { name } of tables) {
      const query = counted[`${name}`];
      if (query === null) continue;
      hash.update(`\n${name}\n`);
      for (const row of rowTexts(sqlite, query ?? `SELECT * FROM "${name}"`)) hash.update(row);
    }
  } catch (error) {
    assertSound(database);
    throw error;
  } finally {
    sqlite.close();
  }
  // A stored file never changes under its name.
  for (const { name, path } of storedFiles(filesDir, database)) hash.update(`${name} ${sizeOf(path)}\n`);
  return hash.digest('hex');
}

/** Each row as one text: SQLite puts it together in a third of the time. */
function* rowTexts(sqlite: DatabaseSync, query: string): Generator<string> {
  const columns = sqlite.prepare(query).columns();
  const text = columns.map(({ name }) => `quote("${name}")`).join(` || ',' || `);
  for (const { row } of sqlite.prepare(`SELECT ${text} AS row FROM (${query})`).iterate()) yield `${row}\n`;
}
