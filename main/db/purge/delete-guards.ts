import type { Db } from '../connection.ts';

/** A trigger that refuses deletes. */
export interface DeleteGuard {
  name: string;
  table: string;
  sql: string;
}

export const deleteGuardTriggers = (db: Db, tables: readonly string[]): DeleteGuard[] =>
  db.statements
    .prepare(
      `SELECT name, tbl_name AS "table", sql FROM main.sqlite_master
       WHERE type = 'trigger' AND tbl_name IN (SELECT value FROM json_each(?)) ORDER BY name`,
    )
    .all(JSON.stringify(tables))
    .map(({ name, table, sql }) => ({ name: `${name}`, table: `${table}`, sql: `${sql ?? ''}` }))
    .filter(({ sql }) => /\bbefore\s+delete\b/i.test(sql));

/** Runs the step without the tables' guards. A step that fails must fail its transaction: that puts them back. */
export function withoutDeleteGuards<T>(db: Db, tables: readonly string[], step: () => T): T {
  const guards = deleteGuardTriggers(db, tables);
  for (const { name } of guards) db.statements.prepare(`DROP TRIGGER "${name}"`).run();
  const result = step();
  for (const { sql } of guards) db.statements.prepare(sql).run();
  return result;
}
