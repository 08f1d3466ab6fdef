import type { SQLInputValue } from 'node:sqlite';
import { getTableConfig, type SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../db/connection.ts';
import { newId } from '../db/ids.ts';
import { companyPurgePlan } from '../db/purge/plan.ts';
import { allTables } from '../db/schema/initial-step.ts';
import { COMPANY_COLUMN_PATTERN } from '../db/stores/linkage.ts';

/** Stands in the texts of the rows that `fillEveryTable` makes. */
export const FILLED_TEXT = 'Gizli metin';

const tables = new Map(
  allTables.map((table) => {
    const { name, columns, foreignKeys } = getTableConfig(table);
    const parents = new Map(
      foreignKeys.map((key) => {
        const { columns: own, foreignTable } = key.reference();
        return [own[0], getTableConfig(foreignTable).name];
      }),
    );
    return [name, { columns, parents }];
  }),
);

/**
 * Gives the company one row in every table that holds data of companies, also in tomorrow's. Each of them has the
 * company's own id, so that one id names a record of every kind.
 */
export function fillEveryTable(db: Db, companyId: string): void {
  const members = companyPurgePlan().tables;
  const ids = new Map([['companies', companyId]]);

  function insertRow(table: string): string {
    const { columns = [], parents } = tables.get(table) ?? {};
    const id = members.includes(table) ? companyId : newId();
    const fill = (column: SQLiteColumn): SQLInputValue => {
      const parent = parents?.get(column);
      if (parent) return parent === table ? null : (ids.get(parent) ?? insertRow(parent));
      if (COMPANY_COLUMN_PATTERN.test(column.name)) return companyId;
      if (column.name.endsWith('_json')) return '{}';
      if (column.getSQLType() !== 'text') return column.primary ? null : 1;
      // A company's fiscal years are told from its periods' days, whatever is asked.
      if (table === 'fiscal_periods' && column.name.endsWith('_date')) return '2025-12-31';
      return /(^|_)id$/.test(column.name) ? id : `${FILLED_TEXT} ${id}`;
    };
    const filled = columns.filter(
      (column) => (column.notNull && !column.hasDefault) || /(^|_)id$/.test(column.name),
    );
    const names = filled.map((column) => `"${column.name}"`).join(', ');
    const places = filled.map(() => '?').join(', ');
    db.statements.prepare(`INSERT INTO "${table}" (${names}) VALUES (${places})`).run(...filled.map(fill));
    ids.set(table, id);
    return id;
  }

  for (const table of members) if (!ids.has(table)) insertRow(table);
}
