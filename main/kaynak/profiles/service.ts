/*
 * Takes a source from discovery to a saved mapping: its tables are read and cached, mappings are
 * suggested, rows are previewed and the user's choice is stored. Reads of the source run as jobs
 * in prepare, and the handlers then cache, audit and shape what was found. The cached tables form
 * the whitelist against which previews and mappings are checked, so a discovery has to come first.
 * The handlers for verification and for profile files are registered along with these.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type Discovery,
  kaynakEslemeKaydet,
  kaynakKesif,
  kaynakSonKesif,
  kaynakTabloOnizle,
  type TablePreview,
} from '#shared/contracts/kaynak/kesif.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { BUILTIN_PROFILES } from '#shared/kaynak/mapping/builtin-profiles.ts';
import { type Candidates, parseSourceProfile } from '#shared/kaynak/mapping/profile.ts';
import { mappingIdentifiers } from '#shared/kaynak/mapping/schema.ts';
import { suggestAll } from '#shared/kaynak/mapping/suggestions.ts';
import { buildCustomerMovesQuery, buildPreviewQuery } from '#shared/kaynak/sql/mapped-queries.ts';
import { permissionStep } from '#shared/kaynak/sql/permissions.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { aliased, whitelistKey } from '#shared/kaynak/sql/whitelist.ts';
import { defined } from '#shared/money/defined.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { sourceProfiles } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanEdit } from '../../router/guards.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { assertSameFirm, forgetPassword, savedSpec, turnsPassword } from '../sources/connection.ts';
import { auditSource, requireSource, sourceDto } from '../sources/source.ts';
import { type DiscoveryResult, discover } from '../sql/discovery.ts';
import { auditRead, readAsJob, requireReadOnly, runRead, sqlError } from '../sql/read.ts';
import { cachedTables, cacheTables, whitelistOf } from '../sql/table-cache.ts';
import { registerProfileHandlers } from './files.ts';
import { profileOf, saveSourceMapping } from './profile.ts';
import { registerVerificationHandlers } from './verification.ts';

export const SQL_PREVIEW_ROWS = defined(
  20,
  'Teknik sınır: bir tabloyu tanımak için ilk satırları yeter.',
  '2026-10-18',
);
/**
 * Characters kept of one previewed cell; a longer text is cut without a mark.
 */
const LONGEST_CELL = 200;

export function registerDiscoveryHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakKesif, keepDiscovery, {
    // The source and its connection are settled before the job starts, so an unknown source is
    // refused without a read.
    prepare({ sourceId, jobId }, ctx) {
      const spec = savedSpec(runtime, ctx.db, requireSource(ctx, sourceId));
      return readAsJob(runtime, ctx, jobId, (read) => discover(read, spec, ctx.now));
    },
  });
  // Answers from the cache without contacting the source, which is why archived sources are
  // allowed. Null means that no discovery has been cached.
  router.handle(kaynakSonKesif, ({ sourceId }, ctx) => {
    const source = requireSource(ctx, sourceId, { allowArchived: true });
    const { tables, fetchedAt } = cachedTables(ctx.db, sourceId);
    return fetchedAt
      ? discoveryDto(ctx.db, source, { tables, fetchedAt, database: source.databaseName, truncated: false })
      : null;
  });
  router.handle(kaynakTabloOnizle, notePreview, {
    prepare: (input, ctx) => previewTable(runtime, input, ctx),
  });
  router.handle(kaynakEslemeKaydet, saveMapping);
  registerVerificationHandlers(runtime);
  registerProfileHandlers(runtime);
}

/** The program's built-in candidates under those of the source's own profile. */
function candidatesFor(
  db: Db,
  { program, profileId }: DataSourceRow,
): { name: string | null; candidates: Candidates } {
  // The optional chaining below copes with a program that has no built-in profile.
  const builtin = parseSourceProfile(BUILTIN_PROFILES.find((profile) => profile.program === program)).profile;
  const row = profileId ? findById({ db }, sourceProfiles, profileId) : undefined;
  const own = row && profileOf(row)?.candidates;
  // The later spread wins key by key. If both profiles have candidates for the same table key, the
  // source's own entry replaces the built-in one as a whole, while keys found only in the built-in
  // profile remain.
  return {
    name: row?.name ?? builtin?.name ?? null,
    candidates: {
      tables: { ...builtin?.candidates.tables, ...own?.tables },
      columns: { ...builtin?.candidates.columns, ...own?.columns },
    },
  };
}

/**
 * Suggestions are worked out on each call and not stored, so the same cached tables can give
 * others once the source's profile has changed.
 */
function discoveryDto(
  db: Db,
  source: DataSourceRow,
  found: Pick<Discovery, 'tables' | 'fetchedAt' | 'database' | 'truncated'>,
): Discovery {
  const { name, candidates } = candidatesFor(db, source);
  return {
    sourceId: source.id,
    ...found,
    suggestions: suggestAll(found.tables, candidates),
    candidateProfile: name,
  };
}

function keepDiscovery(
  { sourceId }: InputOf<typeof kaynakKesif>,
  ctx: HandlerContext,
  found: DiscoveryResult,
): Discovery {
  // Loaded again, because the source may have changed while the job was reading.
  const source = requireSource(ctx, sourceId);
  const { database, truncated, durationMs } = found;
  cacheTables(ctx.repo, sourceId, found.tables);
  auditRead(ctx, source, { rows: { [QUERY_IDS.tables]: found.tables.length }, durationMs });
  // The tables are read back from the cache just written, so this answer takes them from the same
  // place as a later request for the last discovery.
  return discoveryDto(ctx.db, source, {
    tables: cachedTables(ctx.db, sourceId).tables,
    fetchedAt: ctx.now,
    database,
    truncated,
  });
}

type PreviewOrder = InputOf<typeof kaynakTabloOnizle>;

function previewTable(
  runtime: KaynakRuntime,
  { sourceId, jobId, schema, table }: PreviewOrder,
  ctx: HandlerContext,
): Promise<TablePreview> {
  const spec = savedSpec(runtime, ctx.db, requireSource(ctx, sourceId));
  const whitelist = whitelistOf(ctx.db, sourceId);
  const names = whitelist.get(whitelistKey(schema, table));
  // Table names can't be passed as query parameters. A name that the last discovery didn't see is
  // therefore refused here, before any SQL is built from it.
  if (!names) throw new ZvError('DOGRULAMA', 'Tablo son keşifte görülmedi; önce keşfi çalıştırın.');
  // One fixed order of columns serves both the header and the cells of each row.
  const columns = [...names];
  // Results are keyed by step id, so the step and the lookup below must use this same string.
  const id = `${QUERY_IDS.preview}:${schema}:${table}`;
  const maxRows = SQL_PREVIEW_ROWS.value;
  return readAsJob(runtime, ctx, jobId, async (read) => {
    const query = buildPreviewQuery(whitelist, { schema, table }, maxRows);
    const answer = await runRead(read, spec, [
      permissionStep,
      { id, ...query, maxRows, label: 'Önizleme okunuyor' },
    ]);
    // Has to stay ahead of the rows: when it throws, no previewed data leaves the job. It judges
    // the same answer that the permission step was part of.
    requireReadOnly(answer, spec, ctx.now);
    // Cells follow the order of columns and become text; a null or absent value stays null, and a
    // 500-character text keeps its first 200. A missing result gives an empty preview.
    const rows = (answer.results[id] ?? []).map((row) =>
      columns.map((name) => row[name]?.toString().slice(0, LONGEST_CELL) ?? null),
    );
    return { columns, rows, durationMs: answer.durationMs };
  });
}

function notePreview(
  { sourceId, schema, table }: PreviewOrder,
  ctx: HandlerContext,
  preview: TablePreview,
): TablePreview {
  // The audit gets the number of rows and the table's name, not the contents of the cells.
  const rows = { [QUERY_IDS.preview]: preview.rows.length };
  auditRead(ctx, requireSource(ctx, sourceId), {
    rows,
    durationMs: preview.durationMs,
    extra: { tablo: `${schema}.${table}` },
  });
  return preview;
}

function saveMapping(
  { sourceId, version, name, mapping }: InputOf<typeof kaynakEslemeKaydet>,
  ctx: HandlerContext,
) {
  const source = requireSource(ctx, sourceId);
  const present = source.profileId && findById(ctx, sourceProfiles, source.profileId);
  // Replacing an existing mapping needs the right to edit. A first mapping, or one over a profile
  // that holds only candidates, passes without this check.
  if (present && profileOf(present)?.mapping) assertCanEdit(ctx);
  const whitelist = whitelistOf(ctx.db, sourceId);
  // A trial run before anything is stored: the names and the query built here are discarded, and
  // only their errors matter, which leave through sqlError.
  try {
    for (const { columns, ...table } of mappingIdentifiers(mapping))
      columns.map(aliased(whitelist, table, 't').of);
    // Half-mapped amounts would fail every sync later.
    buildCustomerMovesQuery(mapping, whitelist, { periodEnd: '' });
  } catch (error) {
    throw sqlError(error);
  }
  assertSameFirm(ctx, source, mapping);
  const { accessMode, databaseName } = source;
  // The password test is skipped for a source in 'yedek_yerel' mode. Otherwise the columns from
  // forgetPassword travel with the mapping in one save of the source, not in a second write that
  // would need a newer version.
  const turned = accessMode !== 'yedek_yerel' && turnsPassword(ctx, source, { databaseName, mapping });
  const changes = turned ? forgetPassword(ctx, source) : {};
  // The caller's version replaces the loaded one, so the save is made against the state that the
  // user saw.
  const saved = saveSourceMapping(ctx.repo, { ...source, version }, name, mapping, changes);
  auditSource(ctx, saved, {
    before: { profileId: source.profileId },
    after: { profileId: saved.profileId, name, mapping },
  });
  return { source: sourceDto(ctx.db, saved) };
}
