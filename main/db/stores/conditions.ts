// The conditions that the lists of many tables share. One that doesn't apply is undefined: `and` leaves it out.
import {
  and,
  between,
  desc,
  eq,
  gte,
  isNull,
  lte,
  ne,
  or,
  type SQL,
  type SQLWrapper,
  sql,
} from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { ListOrder } from '#shared/data/list-order.ts';
import { foldChars, spellingsOf } from '#shared/text/folding.ts';
import { analysisRuns, companies, fiscalPeriods } from '../schema/index.ts';

type ValueOf<Column extends SQLiteColumn> = Column['_']['data'];

/** The same value, when one is named. */
export const same = <Column extends SQLiteColumn>(column: Column, value?: ValueOf<Column>) =>
  value === undefined ? undefined : eq<SQLiteColumn>(column, value);

/** The same value; null matches only rows without one. */
export const sameOrEmpty = <Column extends SQLiteColumn>(
  column: Column,
  value: ValueOf<Column> | null,
): SQL => sql`${column} IS ${value}`;

/** One of the values; none of an empty list. The statement is the same for a list of any length. */
export const inList = <Column extends SQLiteColumn>(
  column: Column,
  values: readonly ValueOf<Column>[],
): SQL => sql`${column} IN (SELECT value FROM json_each(${JSON.stringify(values)}))`;

/** One of the statuses, kinds or sources; without any named there is no condition. */
export const ofKinds = <Column extends SQLiteColumn>(column: Column, values?: readonly ValueOf<Column>[]) =>
  values?.length ? inList(column, values) : undefined;

/** From the first to the last date, both included; either may be open. */
export function within(date: SQLWrapper, first?: string, last?: string): SQL | undefined {
  const day = sql`${date}`;
  return and(
    first === undefined ? undefined : gte(day, first),
    last === undefined ? undefined : lte(day, last),
  );
}

/** The day on which a record's money moved; until then, or where it wasn't kept, its due date. */
export const dayOfMoney = ({ settledOn, dueDate }: { settledOn: SQLiteColumn; dueDate: SQLiteColumn }) =>
  sql<string>`coalesce(${settledOn}, ${dueDate})`;

/** Closes the range of all texts with one beginning. */
export const LAST_CHARACTER = '\u{10ffff}';

/** Texts that begin so, found through the column's index. */
export const startsWith = (column: SQLiteColumn, prefix: string): SQL =>
  between(column, prefix, prefix + LAST_CHARACTER);

/** Texts that begin with one of the prefixes; none without any. */
export const startsWithAny = (column: SQLiteColumn, prefixes: readonly string[]): SQL =>
  or(...prefixes.map((prefix) => startsWith(column, prefix))) ?? sql`0`;

/** In a GLOB pattern: the character however it is written. A wildcard means itself between brackets only. */
const anySpelling = (character: string): string => {
  const spellings = spellingsOf(character);
  return spellings.length > 1 || '*?['.includes(character) ? `[${spellings}]` : character;
};

/** The same for LIKE, which is faster but knows the two cases of plain letters only. */
const roughly = (character: string): string =>
  /^[ -~]{1,2}$/.test(spellingsOf(character)) ? character.replace(/[\\%_]/, '\\$&') : '_';

/** The text stands anywhere in the column, also in capitals or without its Turkish letters. */
export const contains = (column: SQLiteColumn, text: string): SQL => {
  const characters = Array.from(foldChars(text));
  const rough = `%${characters.map(roughly).join('')}%`;
  return sql`(${column} LIKE ${rough} ESCAPE '\\' AND ${column} GLOB ${`*${characters.map(anySpelling).join('')}*`})`;
};

/** The same text, whatever its capitals and Turkish letters. */
export const spelledAs = (column: SQLiteColumn, text: string): SQL =>
  sql`${column} GLOB ${Array.from(foldChars(text)).map(anySpelling).join('')}`;

/** Rows of the company, and of one of its fiscal periods when it is named. */
export const ofPeriod = (
  table: { companyId: SQLiteColumn; periodId: SQLiteColumn },
  companyId: string,
  periodId?: string,
): SQL | undefined => and(eq(table.companyId, companyId), same(table.periodId, periodId));

/** Rows of these companies; without a list of every company, with an empty one of none. */
export const ofCompanies = (companyId: SQLiteColumn, companyIds?: readonly string[] | null) =>
  companyIds ? inList(companyId, companyIds) : undefined;

/** Rows of these companies and, unless they are left out, rows that belong to no company. */
export const ofCompaniesOrNone = (
  companyId: SQLiteColumn,
  companyIds?: readonly string[] | null,
  includeNone = true,
) =>
  companyIds && includeNone
    ? or(isNull(companyId), inList(companyId, companyIds))
    : ofCompanies(companyId, companyIds);

/** Leaves out the rows of archived companies; those of no company stay. */
export const notOfArchivedCompany = (companyId: SQLiteColumn): SQL =>
  sql`(${companyId} IS NULL OR ${companyId} NOT IN (SELECT ${companies.id} FROM ${companies} WHERE ${companies.status} = 'arsiv'))`;

const isArchivedPeriod = (periodId: SQLiteColumn): SQL =>
  sql`EXISTS (SELECT 1 FROM ${fiscalPeriods} WHERE ${fiscalPeriods.id} = ${periodId} AND ${fiscalPeriods.status} = 'arsiv')`;

/** An archived period says nothing until it is restored; what belongs to no period stays. */
export const notOfArchivedPeriod = (periodId: SQLiteColumn): SQL => sql`NOT ${isArchivedPeriod(periodId)}`;

/** Leaves out what an analysis run said that has been withdrawn since, alone or with its period; what comes from no run stays. */
export const notOfWithdrawnRun = (runId: SQLiteColumn): SQL =>
  sql`NOT EXISTS (SELECT 1 FROM ${analysisRuns} WHERE ${analysisRuns.id} = ${runId} AND (${analysisRuns.archivedAt} IS NOT NULL OR ${isArchivedPeriod(analysisRuns.periodId)}))`;

/** Leaves out what was cancelled, removed or replaced. */
export const onlyActive = (status: SQLiteColumn, includeOthers = false) =>
  includeOthers ? undefined : eq(status, 'aktif');

export const unlessArchived = (status: SQLiteColumn, includeArchived = false) =>
  includeArchived ? undefined : ne(status, 'arsiv');

/** Each letter of the Turkish alphabet that plain order misplaces, with what stands right after its neighbour. */
const TURKISH_LETTERS = [
  ['I', 'h~'],
  ['ı', 'h~'],
  ['İ', 'i'],
  ['Çç', 'c~'],
  ['Ğğ', 'g~'],
  ['Öö', 'o~'],
  ['Şş', 's~'],
  ['Üü', 'u~'],
  ['Ââ', 'a'],
  ['Îî', 'i'],
  ['Ûû', 'u'],
].flatMap(([letters = '', place]) => [...letters].map((letter) => [letter, place]));

/** By it texts stand in the order of the Turkish alphabet, as `compareText` has them. */
export const turkishOrder = (text: SQLWrapper): SQL =>
  sql`lower(${TURKISH_LETTERS.reduce((key, [letter, place]) => sql`replace(${key}, ${letter}, ${place})`, sql`${text}`)})`;

/** Sorted by one of the expressions, those without a value last either way; then, or without an order, as usual. */
export function inOrder<Column extends string>(
  order: ListOrder<Column> | null | undefined,
  expressions: Readonly<Record<Column, SQLWrapper>>,
  usual: readonly SQLWrapper[],
): SQL[] {
  const rest = usual.map((one) => sql`${one}`);
  if (!order) return rest;
  const chosen = expressions[order.by];
  return [sql`nullif(${chosen}, '') ${sql.raw(order.descending ? 'DESC' : 'ASC')} NULLS LAST`, ...rest];
}

/** Ascending, but rows without a value come last. */
export const emptyLast = (column: SQLiteColumn) => sql`${column} ASC NULLS LAST`;

export const newestFirst = (table: { createdAt: SQLiteColumn; id: SQLiteColumn }) => [
  desc(table.createdAt),
  desc(table.id),
];
