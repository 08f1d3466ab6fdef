// The titles and activity codes of all firms of a server, in two tasks.
import { FIRM_INFO_CANDIDATES, FIRM_TITLE_LOOKUP_LIMIT } from '#shared/kaynak/firms/candidates.ts';
import {
  buildCandidateColumnsQuery,
  buildCodeTitleQuery,
  buildFirstTextQuery,
  cellOf,
  originOf,
  tablesFound,
} from '#shared/kaynak/firms/card-queries.ts';
import { type FirmGroup, sameText } from '#shared/kaynak/firms/database-names.ts';
import { QUERY_IDS, type ReadStep, type StepRows } from '#shared/kaynak/sql/task.ts';
import { type ReadContext, runRead } from '../sql/read.ts';
import type { SqlConnectionSpec } from '../sql/target.ts';

/**
 * An entry exists only where a title was found; nace is null when the card has no activity column
 * or its cell is empty.
 */
export interface FirmTitle {
  title: string;
  origin: string;
  nace: { raw: string; origin: string } | null;
}

/** By the firm's key. */
export type FirmTitles = Map<string, FirmTitle>;

const { zirve, gms } = FIRM_INFO_CANDIDATES.value;

/**
 * Without steps the server isn't asked at all. The connection's database is cleared because each
 * query is built with the name of the one it reads, and one task can span many.
 */
const runSteps = async (
  read: ReadContext,
  spec: SqlConnectionSpec,
  steps: readonly ReadStep[],
): Promise<StepRows> =>
  steps.length ? (await runRead(read, { ...spec, database: null }, steps)).results : {};

export async function zirveTitles(
  read: ReadContext,
  spec: SqlConnectionSpec,
  groups: readonly FirmGroup[],
): Promise<FirmTitles> {
  // Firms without a general database drop out before the cut, so they take up none of the limited
  // places.
  const firms = groups
    .flatMap(({ key, generalDatabase: database }) => (database ? { key, database } : []))
    .slice(0, FIRM_TITLE_LOOKUP_LIMIT);
  const catalogue = await runSteps(
    read,
    spec,
    firms.map(({ key, database }) => ({
      id: `${QUERY_IDS.firmColumns}:${key}`,
      ...buildCandidateColumnsQuery(database, zirve.tables),
      maxRows: 2000,
      label: 'Firma tabloları aranıyor',
    })),
  );
  // The first table that has a title column becomes the firm's card, and only that one: a second
  // would reuse the firm's step ids.
  const cards = firms.flatMap(({ key, database }) =>
    tablesFound(database, zirve.tables, catalogue[`${QUERY_IDS.firmColumns}:${key}`])
      .flatMap((table) => {
        const titleColumn = table.firstOf(zirve.fields.name);
        const [titleId, naceId] = [`${QUERY_IDS.firmTitle}:${key}`, `${QUERY_IDS.firmNace}:${key}`];
        return titleColumn
          ? { key, table, titleId, naceId, titleColumn, naceColumn: table.firstOf(zirve.activityColumns) }
          : [];
      })
      .slice(0, 1),
  );
  const texts = await runSteps(
    read,
    spec,
    cards.flatMap(({ table, titleId, naceId, titleColumn, naceColumn }) => [
      {
        id: titleId,
        ...buildFirstTextQuery(table, titleColumn),
        maxRows: 1,
        label: 'Firma unvanları okunuyor',
      },
      ...(naceColumn
        ? [
            {
              id: naceId,
              ...buildFirstTextQuery(table, naceColumn),
              maxRows: 1,
              label: 'Firma faaliyet kodları okunuyor',
            },
          ]
        : []),
    ]),
  );
  const titles: FirmTitles = new Map();
  for (const { key, table, titleId, naceId, titleColumn, naceColumn } of cards) {
    // Both queries return their value in a column called title, the activity code too. Where no
    // activity step was run, texts has no entry and raw stays empty.
    const [title, raw] = [titleId, naceId].map((id) => cellOf(texts[id]?.[0], 'title'));
    const nace = raw ? { raw, origin: originOf(table, naceColumn) } : null;
    // An activity code without a title is dropped with it.
    if (title) titles.set(key, { title, origin: originOf(table, titleColumn), nace });
  }
  return titles;
}

/**
 * Here one shared database lists the firms, so two steps suffice: find the table, then read its
 * rows. If the database, the table or its code or title column is missing, the map comes back
 * empty and no rows are read.
 */
export async function gmsTitles(
  read: ReadContext,
  spec: SqlConnectionSpec,
  databases: readonly string[],
): Promise<FirmTitles> {
  const titles: FirmTitles = new Map();
  const database = databases.find((name) => sameText(name, gms.sharedDatabase));
  if (!database) return titles;
  const catalogue = await runSteps(read, spec, [
    {
      id: QUERY_IDS.firmColumns,
      ...buildCandidateColumnsQuery(database, gms.tables),
      maxRows: 500,
      label: 'GMS.NET firma tablosu aranıyor',
    },
  ]);
  const [table] = tablesFound(database, gms.tables, catalogue[QUERY_IDS.firmColumns]);
  const [codeColumn, titleColumn, naceColumn] = [gms.codeColumns, gms.fields.name, gms.activityColumns].map(
    (names) => table?.firstOf(names),
  );
  // A missing activity column is no obstacle; nace is then null for the firms.
  if (!table || !codeColumn || !titleColumn) return titles;
  const maxRows = FIRM_TITLE_LOOKUP_LIMIT * 10;
  const query = buildCodeTitleQuery(table, codeColumn, titleColumn, maxRows, naceColumn);
  const firms = await runSteps(read, spec, [
    { id: QUERY_IDS.firmRows, ...query, maxRows, label: 'GMS.NET firmaları okunuyor' },
  ]);
  for (const row of firms[QUERY_IDS.firmRows] ?? []) {
    const [code, title, raw] = ['code', 'title', 'nace'].map((name) => cellOf(row, name));
    const nace = raw ? { raw, origin: originOf(table, naceColumn) } : null;
    // Keys are upper-case codes, so '01a' and '01A' are one firm and the later row wins; rows
    // lacking a code or a title are skipped.
    if (code && title) titles.set(code.toUpperCase(), { title, origin: originOf(table), nace });
  }
  return titles;
}
