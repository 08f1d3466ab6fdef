// What the last discovery saw of a source: the only names that its statements may use.
import { z } from 'zod';
import { isSensitiveColumn } from '#shared/kaynak/catalogue.ts';
import type { DiscoveredTable } from '#shared/kaynak/mapping/suggestions.ts';
import { type Whitelist, whitelistKey } from '#shared/kaynak/sql/whitelist.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listTablesCache, replaceTablesCache } from '../../db/stores/kaynak/source-tables.ts';

const columnsSchema = z.array(
  z.object({ name: z.string(), dataType: z.string().default(''), nullable: z.boolean().default(true) }),
);

/** Columns of passwords and user names stay out, so that no preview or mapping can name them. */
export function cacheTables(
  { db, now }: RepoContext,
  sourceId: string,
  tables: readonly DiscoveredTable[],
): void {
  const seen = tables.map(({ schema, table, rowEstimate, columns }) => ({
    schemaName: schema,
    tableName: table,
    rowEstimate,
    columnsJson: JSON.stringify(columns.filter(({ name }) => !isSensitiveColumn(name))),
  }));
  replaceTablesCache(db, sourceId, seen, now);
}

export function cachedTables(
  db: Db,
  sourceId: string,
): { tables: DiscoveredTable[]; fetchedAt: string | null } {
  const rows = listTablesCache(db, sourceId);
  return {
    tables: rows.map(({ schemaName, tableName, rowEstimate, columnsJson }) => ({
      schema: schemaName,
      table: tableName,
      rowEstimate,
      columns: columnsSchema.safeParse(parseJson(columnsJson)).data ?? [],
    })),
    // One discovery writes them all.
    fetchedAt: rows[0]?.fetchedAt ?? null,
  };
}

export const whitelistOf = (db: Db, sourceId: string): Whitelist =>
  new Map(
    cachedTables(db, sourceId).tables.map(({ schema, table, columns }) => [
      whitelistKey(schema, table),
      new Set(columns.map(({ name }) => name)),
    ]),
  );
