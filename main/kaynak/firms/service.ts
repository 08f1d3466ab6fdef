/*
 * Sets up many accounting sources at once: it scans a server for firms, creates a source per firm
 * and year, gives those sources one read-only login, and parses database names. The two calls that
 * talk to the SQL server do so in a prepare step, whose result is handed to the handler that works
 * on the local database. Sources are created before the login is made, because the login call
 * takes their ids and versions. The scan, the creation and the login each leave an audit entry.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  kaynakFirmalariBul,
  kaynakKaynaklariOlustur,
  kaynakOkuyucuOlusturToplu,
  kaynakVeritabaniAdiCoz,
} from '#shared/contracts/kaynak/toplu.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { parseAccountingDatabaseName, sameText } from '#shared/kaynak/firms/database-names.ts';
import { READER_LOGIN } from '#shared/kaynak/sql/admin-guard.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { KaynakRuntime } from '../runtime.ts';
import {
  adminSpecOf,
  assertCanKeepPassword,
  createReaderLogin,
  identityOf,
  readerAuditFields,
  readerDatabaseOf,
  shareReaderPassword,
  storedReaderPassword,
  switchToReader,
} from '../sources/reader.ts';
import { optionsOf, requireSource, sourceDto, withOptions } from '../sources/source.ts';
import { assertAddressAllowed } from '../sql/host-scope.ts';
import { readAsJob } from '../sql/read.ts';
import { sameServer, specOfDraft } from '../sql/target.ts';
import { annotateRegistrations, type ServerScan, scanFirms } from './scan.ts';

export function registerTopluHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakFirmalariBul, annotateScan, {
    prepare: ({ connection, program, jobId }, ctx) =>
      readAsJob(runtime, ctx, jobId, (read) => scanFirms(read, specOfDraft(connection), program, ctx.logger)),
  });
  router.handle(kaynakKaynaklariOlustur, createSources);
  router.handle(
    kaynakOkuyucuOlusturToplu,
    (order, ctx, made: MadeReader) => bindReaders(runtime, order, ctx, made),
    {
      prepare: (order, ctx) => makeReader(runtime, order, ctx),
    },
  );
  router.handle(kaynakVeritabaniAdiCoz, ({ names, program }) =>
    names.map((name) => parseAccountingDatabaseName(name, program)),
  );
}

function annotateScan(
  { companyId, connection }: InputOf<typeof kaynakFirmalariBul>,
  ctx: HandlerContext,
  scan: ServerScan,
) {
  // Archived companies are included here and in the list below; without them a firm whose company
  // was archived would look new.
  const companyIds = companyIdsEvenArchived(ctx);
  const after = {
    kaynak: 'kaydedilmemiş bağlantı',
    okunanSatir: {
      [QUERY_IDS.databases]: scan.databases.length,
      [QUERY_IDS.firmTitle]: scan.firms.filter(({ title }) => title).length,
    },
    sureMs: scan.durationMs,
    sunucu: connection.host,
    ornek: connection.instance,
    kimlik: identityOf(connection),
    firmaSayisi: scan.firms.length,
    kimlikSaklanmadi: true,
  };
  ctx.audit({ entityTable: 'data_sources', companyId, after });
  const [companies, sources] = [
    listCompanies(ctx.db, { companyIds, includeArchived: true }),
    listDataSources(ctx.db, { companyIds }),
  ];
  return { ...scan, firms: annotateRegistrations(scan.firms, companies, sources, connection) };
}

/** The router sees only the companies that a call names at its top. */
function assertWritable(ctx: HandlerContext, companyId: string): void {
  // Access is checked before the company is loaded, so the refusal below can't tell its name to a
  // user who may not see it.
  ctx.assertCompanyAccess(companyId);
  const { name, status } = requireCompany(ctx.db, companyId);
  if (status === 'kapali' || status === 'arsiv')
    throw new ZvError(
      'DOGRULAMA',
      `${name} kapalı ya da arşivde; kaynağını kurmak için önce şirketi etkinleştirin.`,
    );
}

function createSources(
  { companyId, program, groupLabel, server, items }: InputOf<typeof kaynakKaynaklariOlustur>,
  ctx: HandlerContext,
) {
  const { db, repo } = ctx;
  assertAddressAllowed(server.host, server.allowExternal);
  const programGroup = { server: server.host, instance: server.instance, label: groupLabel };

  // A source that already belongs to a group keeps it, even if this call gives another label; only
  // one without a group is saved.
  function adopt(source: DataSourceRow): DataSourceRow {
    if (optionsOf(source).programGroup) return source;
    const { id, version } = source;
    const optionsJson = withOptions(source, { programGroup });
    return saveWithHistory(
      dataSources,
      { id, version, optionsJson },
      repo,
      'Veri kaynağı program grubuna eklendi',
    );
  }

  // The sources are listed afresh for each item, so a repeated item finds the row made a moment
  // before: [item, item] gives created true, then false.
  const results = items.map(({ database: databaseName, ...item }) => {
    assertWritable(ctx, item.companyId);
    // Only live sources count as present; one with another access mode and the same database name
    // doesn't stop a live one from being created.
    const present = listDataSources(db, { companyId: item.companyId }).find(
      (source) =>
        source.accessMode === 'canli' &&
        sameServer(source, server) &&
        sameText(source.databaseName, databaseName),
    );
    const values = {
      ...item,
      ...server,
      program,
      databaseName,
      username: READER_LOGIN,
      optionsJson: JSON.stringify({ programGroup }),
      readerShared: ctx.scope.all,
    };
    const source = present
      ? adopt(present)
      : saveWithHistory(dataSources, values, repo, 'Veri kaynağı oluşturuldu (Kurulum Sihirbazı, firma-yıl)');
    return { source: sourceDto(db, source), created: !present };
  });
  // For a repeated item the same id lands in both lists, once as created and once as present.
  const ids = (wanted: boolean) =>
    results.filter(({ created }) => created === wanted).map(({ source }) => source.id);
  const after = {
    grup: programGroup,
    olusturulan: ids(true),
    mevcut: ids(false),
    veriTabanlari: items.map(({ database }) => database),
  };
  ctx.audit({ entityTable: 'data_sources', companyId, after });
  return results;
}

type ReaderOrder = InputOf<typeof kaynakOkuyucuOlusturToplu>;

/**
 * Carries the outcome of makeReader to bindReaders: the first chosen source, which stands for the
 * server they all share, and the password the login now has.
 */
interface MadeReader {
  server: DataSourceRow;
  password: string;
  databases: string[];
}

async function makeReader(
  runtime: KaynakRuntime,
  { sources, admin, mode, jobId }: ReaderOrder,
  ctx: HandlerContext,
): Promise<MadeReader> {
  // The whole list is checked first, so a closed company anywhere in it stops the order before the
  // server is touched.
  const chosen = sources.map(({ sourceId, version }) => {
    const source = requireSource(ctx, sourceId);
    assertWritable(ctx, source.companyId);
    return { ...source, database: readerDatabaseOf(source, version) };
  });
  // An empty list has no first source and ends in the same refusal as a mix of servers.
  const [server] = chosen;
  if (!server || !chosen.every((source) => sameServer(source, server)))
    throw new ZvError(
      'DOGRULAMA',
      'Okuyucu kullanıcı bir seferde tek sunucuda oluşturulur; aynı sunucudaki kaynakları seçin.',
    );
  const spec = adminSpecOf(server, admin);
  // This has to come before the login is made; otherwise the server could end up with a login
  // whose password can't be stored here.
  assertCanKeepPassword(runtime);
  const databases = [...new Set(chosen.map(({ database }) => database))];
  // Only ekle looks for a password that is already stored; with yeni, createReaderLogin gets null.
  // Either way, the password it returns is the one that gets saved.
  const kept = mode === 'ekle' ? storedReaderPassword(runtime, ctx.db, server) : null;
  const password = await readAsJob(runtime, ctx, jobId, (read) =>
    createReaderLogin(read, spec, databases, ctx.now, kept),
  );
  return { server, password, databases };
}

function bindReaders(
  runtime: KaynakRuntime,
  { sources, admin, mode }: ReaderOrder,
  ctx: HandlerContext,
  { server, password, databases }: MadeReader,
) {
  // The map keeps one entry per source, the last version given winning, so a source listed twice
  // is saved once. A second save would carry a version that the first had made stale.
  const versions = new Map(sources.map(({ sourceId, version }) => [sourceId, version]));
  // The row is read again because time has passed on the server, but the version stays the one
  // from the order, so a change made in between isn't taken as known to the user.
  const updated = [...versions].map(([id, version]) =>
    switchToReader(runtime, ctx.repo, { ...requireSource(ctx, id), version }, password),
  );
  // The order's own sources are left out of this count: adding bora_2026 while BORA_2025 is in
  // place reports 1.
  const others = shareReaderPassword(runtime, ctx.repo, server, password).filter((id) => !versions.has(id));
  const after = {
    ...readerAuditFields(admin),
    kip: mode,
    veriTabanlari: databases,
    kaynaklar: [...versions.keys()],
    parolasiYenilenenDigerKaynaklar: others,
  };
  // One entry covers the whole order, filed under the company of the first source even if others
  // are involved.
  ctx.audit({ entityTable: 'data_sources', companyId: server.companyId, after });
  return {
    ok: true as const,
    login: READER_LOGIN,
    message: `${READER_LOGIN} girişine ${databases.length} veri tabanında yalnız okuma (db_datareader) ile yazma yasağı (db_denydatawriter) verildi. Parola şifreli saklandı; yönetici parolası saklanmadı.`,
    databases,
    sources: updated.map((source) => sourceDto(ctx.db, source)),
    alsoUpdated: others.length,
  };
}
