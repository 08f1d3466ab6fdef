// A statement names only tables and columns that the last discovery saw.
import { MappingIdentifierError } from './errors.ts';
import { NOLOCK, quoteIdent } from './quoting.ts';

/** The columns of each table, by `whitelistKey`. */
export type Whitelist = ReadonlyMap<string, ReadonlySet<string>>;

export interface TableName {
  schema: string;
  table: string;
}

export const whitelistKey = (schema: string, table: string): string => JSON.stringify([schema, table]);

export function checkTable(whitelist: Whitelist, schema: string, table: string): ReadonlySet<string> {
  const columns = whitelist.get(whitelistKey(schema, table));
  if (columns) return columns;
  throw new MappingIdentifierError(
    `Eşlemedeki ${schema}.${table} tablosu son keşifte görülmedi. Keşfi yeniden çalıştırıp eşlemeyi kontrol edin.`,
  );
}

export function column(columns: ReadonlySet<string>, table: string, name: string): string {
  if (columns.has(name)) return quoteIdent(name);
  throw new MappingIdentifierError(
    `Eşlemedeki ${name} sütunu ${table} tablosunda görülmedi. Keşfi yeniden çalıştırıp eşlemeyi kontrol edin.`,
  );
}

export const tableRef = (schema: string, table: string, alias: string): string =>
  `${quoteIdent(schema)}.${quoteIdent(table)} ${alias} ${NOLOCK}`;

/** A checked table under an alias: how FROM names it, and how a statement names its columns. */
export function aliased(whitelist: Whitelist, { schema, table }: TableName, alias: string) {
  const columns = checkTable(whitelist, schema, table);
  const of = (name: string) => `${alias}.${column(columns, table, name)}`;
  return {
    from: tableRef(schema, table, alias),
    of,
    mapped: (name: string | null) => (name ? of(name) : null),
  };
}
export type AliasedTable = ReturnType<typeof aliased>;
