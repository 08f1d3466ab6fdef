import type { SQLInputValue } from 'node:sqlite';
import { getTableConfig, type SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../db/connection.ts';
import { newId } from '../db/ids.ts';
import { companyPurgePlan } from '../db/purge/plan.ts';
import { allTables } from '../db/schema/initial-step.ts';
import { COMPANY_COLUMN_PATTERN } from '../db/stores/linkage.ts';

/** Gives the company one row in every table that holds data of companies, also in tomorrow's; their ids by table. */
export function fillEveryTable(db: Db, companyId: string): ReadonlyMap<string, string> {
  const ids = new Map([['companies', companyId]]);
  const idIn = (table: string) => ids.get(table) ?? insertRow(table);

  function insertRow(name: string): string {
    const table = allTables.find((candidate) => getTableConfig(candidate).name === name);
    if (!table) throw new Error(`Böyle bir tablo yok: ${name}`);
    const { columns, foreignKeys } = getTableConfig(table);
    const parents = new Map(
      foreignKeys.map((key) => {
        const { columns: own, foreignTable } = key.reference();
        return [own[0]?.name, getTableConfig(foreignTable).name];
      }),
    );
    const id = newId();
    const fill = (column: SQLiteColumn): SQLInputValue => {
      const parent = parents.get(column.name);
      if (parent) return parent === name ? null : idIn(parent);
      if (COMPANY_COLUMN_PATTERN.test(column.name)) return companyId;
      if (column.name.endsWith('_json')) return '{}';
      if (column.getSQLType() === 'text') return id;
      // SQLite numbers the rows of append-only tables by itself.
      return column.primary ? null : 1;
    };
    const filled = columns.filter(
      (column) => (column.notNull && !column.hasDefault) || /(^|_)id$/.test(column.name),
    );
    const names = filled.map((column) => `"${column.name}"`).join(', ');
    const places = filled.map(() => '?').join(', ');
    db.statements.prepare(`INSERT INTO "${name}" (${names}) VALUES (${places})`).run(...filled.map(fill));
    ids.set(name, id);
    return id;
  }

  for (const table of companyPurgePlan().tables) idIn(table);
  return ids;
}
