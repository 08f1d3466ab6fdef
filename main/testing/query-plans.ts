import { sql } from 'drizzle-orm';
import { getTableConfig } from 'drizzle-orm/sqlite-core';
import { vi } from 'vitest';
import type { Db } from '../db/connection.ts';
import { banks, companies } from '../db/schema/index.ts';
import { allTables } from '../db/schema/initial-step.ts';

/** Nobody has so many companies or banks that reading them all would be felt. */
const growing = new Set(
  allTables
    .filter((table) => table !== companies && table !== banks)
    .map((table) => getTableConfig(table).name),
);

/** The growing tables that the step's statements read from end to end, for want of an index. */
export function scannedTables(db: Db, step: () => unknown): string[] {
  const prepare = vi.spyOn(db.statements, 'prepare');
  step();
  const statements = new Set(prepare.mock.calls.map(([statement]) => statement));
  prepare.mockRestore();
  return [...statements]
    .flatMap((statement) => db.all<{ detail: string }>(sql.raw(`EXPLAIN QUERY PLAN ${statement}`)))
    .map(({ detail }) => /^SCAN (\w+)/.exec(detail)?.[1] ?? '')
    .filter((table) => growing.has(table));
}
