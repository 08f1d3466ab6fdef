// A company's firm card in its accounting program, held against the company's own card.
import type { InputOf } from '#shared/contracts/define.ts';
import { kaynakFirmaBilgisi } from '#shared/contracts/kaynak/toplu.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { FIRM_INFO_CANDIDATES, type FirmCardCandidates } from '#shared/kaynak/firms/candidates.ts';
import {
  buildCandidateColumnsQuery,
  buildFirmCardQuery,
  cellOf,
  type FoundTable,
  originOf,
  tablesFound,
} from '#shared/kaynak/firms/card-queries.ts';
import {
  DATABASE_NAME_RULES,
  parseAccountingDatabaseName,
  sameText,
} from '#shared/kaynak/firms/database-names.ts';
import { describeFirmNace, type FirmInfoRead } from '#shared/kaynak/firms/nace-verdict.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { permissionStep } from '#shared/kaynak/sql/permissions.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { evaluateFirmInfo } from '#shared/sirket/companies/firm-info.ts';
import { COMPANY_SOURCE_FIELDS } from '#shared/sirket/companies/source-fields.ts';
import { newId } from '../../db/ids.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany, toCompany } from '../../sirket/companies/company.ts';
import { keepFirmInfoPreview } from '../../sirket/companies/firm-info-previews.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { specFor } from '../sources/connection.ts';
import { backupOf, requireSource } from '../sources/source.ts';
import { listDatabases } from '../sql/discovery.ts';
import { auditRead, type ReadContext, readAsJob, requireReadOnly, runRead } from '../sql/read.ts';
import type { SqlConnectionSpec } from '../sql/target.ts';

type Order = InputOf<typeof kaynakFirmaBilgisi>;

/**
 * Fifteen minutes, 900,000 ms, counted from the request's own time in judge.
 */
const PREVIEW_LIFE_MS = 15 * 60_000;
/**
 * The answer when no table fits or no row is found. Its null origin is what later marks the read
 * as having found nothing.
 */
const NO_CARD: FirmInfoRead = { origin: null, activity: null, values: {} };

/**
 * The slow server read runs in prepare; judge then gets the finished card as its third argument
 * and works synchronously.
 */
export function registerFirmaBilgisiHandlers(runtime: KaynakRuntime): void {
  runtime.router.handle(
    kaynakFirmaBilgisi,
    (order, ctx, card: TimedCard) => judge(runtime, order, ctx, card),
    {
      prepare: (order, ctx) => readCard(runtime, order, ctx),
    },
  );
}

type TimedCard = FirmInfoRead & { durationMs: number };

/**
 * Reads the card without judging it. The source's program and database name decide where findCard
 * looks.
 */
async function readCard(runtime: KaynakRuntime, order: Order, ctx: HandlerContext): Promise<TimedCard> {
  const { spec } = specFor(runtime, ctx, order);
  const source = requireSource(ctx, order.sourceId);
  const { program } = source;
  // Also narrows the program's type, so that it can index the candidates below.
  if (program !== 'zirve' && program !== 'gms')
    throw new ZvError('DOGRULAMA', 'Firma kartı yalnız Zirve ve GMS.NET kaynaklarından okunabilir.');
  // A restored backup may bear another name here, so the name that it had at its origin comes
  // first: the firm code is parsed from it. An empty name is the last resort.
  const name = backupOf(ctx.db, source)?.sourceDatabaseName ?? source.databaseName ?? '';
  const firmCode = parseAccountingDatabaseName(name, program).company;
  // Covers the whole job, with the listing of databases, the catalogue round and the row round.
  const started = performance.now();
  const card = await readAsJob(runtime, ctx, order.jobId, (read) =>
    findCard({ read, spec, firmCode, candidates: FIRM_INFO_CANDIDATES.value[program] }, ctx.now),
  );
  return { ...card, durationMs: Math.round(performance.now() - started) };
}

interface Search {
  read: ReadContext;
  spec: SqlConnectionSpec;
  firmCode: string | null;
  candidates: FirmCardCandidates;
}

/** In the firm's year-independent database, then in the shared one, then in the source's own; a copy has only its own. */
async function findCard(search: Search, now: string): Promise<FirmInfoRead> {
  const { read, spec, firmCode, candidates } = search;
  // Other databases are looked for only on a live server and with a known firm code. Otherwise the
  // list is empty, so the names built next match nothing, even the one made from a null code.
  const open = firmCode && spec.accessMode === 'canli' ? await listDatabases(read, spec) : [];
  const others = [`${firmCode}${DATABASE_NAME_RULES.generalSuffix}`, candidates.sharedDatabase];
  // Names come out in the server's own spelling, and only those that it lists. This order is kept
  // through the tables and queries, and decides between equally full cards at the end.
  const databases = [
    ...others.flatMap((name) => open.filter((one) => sameText(one, name))),
    ...(spec.database ? [spec.database] : []),
  ];
  // Results come back keyed by step id, so the same function has to name the step and find its
  // answer.
  const idOf = (database: string) => `${QUERY_IDS.firmColumns}:${database}`;
  // The first of two rounds: it asks for the permissions and for the candidate tables' columns,
  // but for no firm data.
  const catalogue = await runRead(read, spec, [
    permissionStep,
    ...databases.map((database) => ({
      id: idOf(database),
      ...buildCandidateColumnsQuery(database, candidates.tables),
      maxRows: 2000,
      label: 'Firma tabloları aranıyor',
    })),
  ]);
  // Has to stay between the two rounds, so that the permissions are checked before the card rows
  // are asked for.
  requireReadOnly(catalogue, spec, now);
  const tables = databases.flatMap((database) =>
    tablesFound(database, candidates.tables, catalogue.results[idOf(database)]),
  );
  return fullestCard(
    search,
    tables.flatMap((table) => cardQuery(search, table) ?? []),
  );
}

/**
 * Turns a found table into a query for the columns that it really has, or null if it can't serve
 * as a card.
 */
function cardQuery({ firmCode, candidates }: Search, table: FoundTable) {
  const codeColumn = table.firstOf(candidates.codeColumns);
  // Without a code column or a firm code the query has no filter and takes the first row. That is
  // accepted in the firm's own databases but not in the shared one.
  const filter = codeColumn && firmCode ? { column: codeColumn, value: firmCode } : undefined;
  // There the first row would be some other firm's.
  if (!filter && sameText(table.database, candidates.sharedDatabase)) return null;
  const fields = COMPANY_SOURCE_FIELDS.flatMap((key) => {
    const column = table.firstOf(candidates.fields[key]);
    return column ? { key, column } : [];
  });
  // An activity column alone doesn't make a card.
  if (!fields.length) return null;
  const activity = table.firstOf(candidates.activityColumns);
  // The activity is read in the same query but stays out of fields, so it doesn't count towards
  // how full a card is.
  const columns = [...fields.map(({ column }) => column), ...(activity ? [activity] : [])];
  return { origin: originOf(table), fields, activity, query: buildFirmCardQuery(table, columns, filter) };
}

/** A list of firms holds little more than names, the card itself the rest. Of equally full ones the first is taken. */
async function fullestCard(
  { read, spec }: Search,
  queries: readonly NonNullable<ReturnType<typeof cardQuery>>[],
): Promise<FirmInfoRead> {
  if (!queries.length) return NO_CARD;
  // Numbered by query, since several tables can come from one database and its name would not tell
  // them apart.
  const idOf = (index: number) => `${QUERY_IDS.firmRows}:${index}`;
  const steps = queries.map(({ query }, index) => ({
    id: idOf(index),
    ...query,
    maxRows: 1,
    label: 'Firma kartı okunuyor',
  }));
  const { results } = await runRead(read, spec, steps);
  const cards = queries.flatMap(({ origin, fields, activity }, index) => {
    const row = results[idOf(index)]?.[0];
    // A table without a matching row drops out here and doesn't compete as an empty card.
    if (!row) return [];
    const cell = (column: string) => ({ column, value: cellOf(row, column) });
    const cells = fields.map(({ key, column }) => [key, cell(column)] as const);
    // Counts the fields that have a value, not the columns found: a table with eight columns and
    // two values scores 2 and loses to one with five values.
    return {
      filled: cells.filter(([, { value }]) => value).length,
      card: { origin, activity: activity ? cell(activity) : null, values: Object.fromEntries(cells) },
    };
  });
  // The sort is stable, so a tie keeps the order of the queries, with the year-independent
  // database before the shared one.
  return cards.sort((a, b) => b.filled - a.filled)[0]?.card ?? NO_CARD;
}

/**
 * Holds the card against the company and keeps the differences as a preview that expires; the
 * answer carries its id. The read is audited even when no card was found.
 */
function judge(
  { router }: KaynakRuntime,
  { companyId, sourceId }: Order,
  ctx: HandlerContext,
  card: TimedCard,
) {
  const source = requireSource(ctx, sourceId);
  const company = toCompany(requireCompany(ctx.db, companyId));
  const { fields } = evaluateFirmInfo(company, card.values);
  const { origin, durationMs } = card;
  const [previewId, nowMs] = [newId(), ctx.nowDate.getTime()];
  const reasonText = `Şirket bilgileri ${KAYNAK_PROGRAM_LABELS[source.program]} firma kartından güncellendi`;
  // The user, company and source are stored with the fields, so the preview records for whom and
  // from where it was made.
  const preview = {
    userId: ctx.requireUser().id,
    companyId,
    sourceId,
    origin: origin ?? '',
    fields,
    reasonText,
  };
  keepFirmInfoPreview(router, previewId, { ...preview, expiresAtMs: nowMs + PREVIEW_LIFE_MS }, nowMs);
  // The row count is 1 or 0, depending on whether a card was found, because at most one is chosen.
  auditRead(ctx, source, { rows: { [QUERY_IDS.firmRows]: origin ? 1 : 0 }, durationMs });
  return { previewId, origin, fields, nace: describeFirmNace(card, { program: source.program, company }) };
}
