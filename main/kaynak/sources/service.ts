/*
 * Answers the calls that list, create, change, archive and test data sources, and the one that
 * gives a source its reader login. Where a server must be asked, an asynchronous prepare step
 * talks to it first, and the handler then gets the outcome as its third argument and does the
 * writing. Changes go through saveWithHistory, are audited with auditSource and come back to the
 * caller as the view of sourceDto, save that a test returns its verdict. The stored test verdict
 * belongs to one connection, so steps that alter the connection reset it.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  kaynakArsivle,
  kaynakGuncelle,
  kaynakOkuyucuOlustur,
  kaynakOlustur,
  kaynakTest,
  kaynakVeriTabanlari,
} from '#shared/contracts/kaynak/baglanti.ts';
import { kaynakListe } from '#shared/contracts/kaynak/kaynak.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { READER_LOGIN } from '#shared/kaynak/sql/admin-guard.ts';
import type { ConnectionTestResult } from '#shared/kaynak/sql/permissions.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { clearSecret } from '../../security/sealed-secrets.ts';
import { profileOf, requireProfile } from '../profiles/profile.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { listDatabases } from '../sql/discovery.ts';
import { assertAddressAllowed } from '../sql/host-scope.ts';
import { readAsJob, testConnection } from '../sql/read.ts';
import { sameServer } from '../sql/target.ts';
import {
  assertSameFirm,
  connectionColumns,
  keepsStoredPassword,
  specFor,
  storePassword,
  testedColumns,
  turnsPassword,
  UNTESTED,
} from './connection.ts';
import {
  adminSpecOf,
  assertCanKeepPassword,
  createReaderLogin,
  readerAuditFields,
  readerDatabaseOf,
  shareProvenPassword,
  shareReaderPassword,
  switchToReader,
} from './reader.ts';
import { auditSource, requireSource, sourceDto } from './source.ts';

export function registerSourceHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(kaynakListe, (filter, { db }) =>
    listDataSources(db, filter).map((row) => sourceDto(db, row)),
  );
  router.handle(kaynakOlustur, (input, ctx) => createSource(runtime, input, ctx));
  router.handle(kaynakGuncelle, (input, ctx) => updateSource(runtime, input, ctx));
  router.handle(kaynakArsivle, archiveSource);
  // Nothing is stored here: the handler hands on what prepare found.
  router.handle(kaynakVeriTabanlari, (_input, _ctx, listed: ResultOf<typeof kaynakVeriTabanlari>) => listed, {
    async prepare(input, ctx) {
      const { spec } = specFor(runtime, ctx, input);
      // The clock runs around the whole job, so the duration covers everything readAsJob does, not
      // just the query.
      const started = performance.now();
      const databases = await readAsJob(runtime, ctx, input.jobId, (read) => listDatabases(read, spec));
      return { databases, durationMs: Math.round(performance.now() - started) };
    },
  });
  router.handle(kaynakTest, (_input, ctx, found: TestedSource) => keepTestResult(runtime, ctx, found), {
    async prepare(input, ctx) {
      const { spec, source } = specFor(runtime, ctx, input);
      const result = await readAsJob(runtime, ctx, input.jobId, (read) =>
        testConnection(read, spec, ctx.now),
      );
      // A connection sent along with the call may differ from the stored one, so its verdict must
      // not be written to the source. Null tells keepTestResult so.
      return { result, tested: input.connection ? null : source };
    },
  });
  router.handle(
    kaynakOkuyucuOlustur,
    (input, ctx, password: string) => bindReader(runtime, input, ctx, password),
    {
      prepare: (input, ctx) => makeReader(runtime, input, ctx),
    },
  );
}

/**
 * The checks of company, address and profile come before the first write, so a refused input
 * leaves no row behind.
 */
function createSource(
  runtime: KaynakRuntime,
  { connection, ...fields }: InputOf<typeof kaynakOlustur>,
  ctx: HandlerContext,
) {
  const { db, repo } = ctx;
  const { host, allowExternal, password } = connection;
  requireActiveCompany(ctx, fields.companyId);
  assertAddressAllowed(host, allowExternal);
  if (fields.profileId) requireProfile(db, fields.profileId);
  // Saved without a password first, because storePassword files the secret under the source's id,
  // which this save gives. The source takes part in password sharing from the start only if its
  // creator's scope covers all companies.
  let source = saveWithHistory(
    dataSources,
    { ...fields, ...connectionColumns(connection), readerShared: ctx.scope.all },
    repo,
    'Veri kaynağı oluşturuldu',
  );
  if (password) {
    // The second save builds on the first, so it needs the version that the first one returned.
    const { id, version } = source;
    source = saveWithHistory(
      dataSources,
      { id, version, secretRef: storePassword(runtime, repo, id, password) },
      repo,
    );
  }
  const view = sourceDto(db, source);
  // The audit entry tells whether a password was stored, not the password itself.
  auditSource(ctx, source, { after: { ...view, parolaKaydedildi: Boolean(password) } });
  return view;
}

/**
 * A change in one of these columns means another server, database or user, so the last test no
 * longer speaks for the source.
 */
const IDENTITY = ['host', 'instance', 'port', 'databaseName', 'auth', 'username'] as const;

/**
 * Reads the source as it stands, checks the new values against it, then writes everything in one
 * save. The view taken before that save is the audit's "before".
 */
function updateSource(
  runtime: KaynakRuntime,
  { connection, ...fields }: InputOf<typeof kaynakGuncelle>,
  ctx: HandlerContext,
) {
  const { db, repo } = ctx;
  const source = requireSource(ctx, fields.id);
  const before = sourceDto(db, source);
  // The mode comes from the stored row, not from the input. Sources of other modes skip the check.
  if (source.accessMode === 'canli') assertAddressAllowed(connection.host, connection.allowExternal);
  const profile = fields.profileId ? requireProfile(db, fields.profileId) : null;

  // Compared only when the profile changes. Taking the profile away passes null as the mapping.
  if (fields.profileId !== source.profileId)
    assertSameFirm(ctx, source, (profile && profileOf(profile)?.mapping) ?? null);

  // Gives the columns for the save and settles the password on the way. It runs while the save's
  // argument is being built, so an error thrown here stops the save.
  function connectionChanges() {
    const { password } = connection;
    const columns = connectionColumns(connection);
    const kept = keepsStoredPassword(db, source, connection);
    const mapping = (profile && profileOf(profile)?.mapping) ?? null;
    // Judged by the new database and the new profile's mapping, since either can turn the stored
    // password to other books. Then it must be typed again, even if the rest of the connection is
    // the same.
    const turned = turnsPassword(ctx, source, { databaseName: connection.database, mapping });
    if (kept && turned)
      throw fieldError(
        'connection.password',
        'Veri tabanı ya da firma değiştiği için kayıtlı parola kullanılamaz; parolayı yeniden yazın.',
      );
    // The old secret goes before a new one is stored. The empty string stands in when the source
    // had none.
    if (!kept) clearSecret(repo, source.secretRef ?? '');
    // Three outcomes: a typed password is stored, a kept one leaves the reference as it was, and
    // otherwise the source ends up with no password.
    const secretRef = password
      ? storePassword(runtime, repo, source.id, password)
      : kept
        ? source.secretRef
        : null;
    // A typed password counts as a change even if it equals the old one. When nothing changed, the
    // spread below adds no columns and the last verdict survives.
    const changed = password || IDENTITY.some((field) => columns[field] !== source[field]);
    // Sharing outlives an edit only on the same server and with the same books. A caller whose
    // scope covers all companies switches it on regardless.
    const stays = source.readerShared && !turned && sameServer(connection, source);
    return { ...columns, secretRef, readerShared: ctx.scope.all || stays, ...(changed && UNTESTED) };
  }

  // Later spreads win. So a source without a verified profile, or with none at all, is saved with
  // its schedule off, whatever schedule the input asked for.
  const saved = saveWithHistory(
    dataSources,
    {
      ...fields,
      // The program's own instance holds every company's copies: only a restore says which one a source reads.
      ...(source.accessMode !== 'yedek_yerel' && connectionChanges()),
      ...(profile?.verified !== 'dogrulandi' && { schedule: 'kapali' as const }),
    },
    repo,
    'Veri kaynağı güncellendi',
  );
  const view = sourceDto(db, saved);
  auditSource(ctx, saved, { before, after: { ...view, parolaDegisti: Boolean(connection.password) } });
  return view;
}

/**
 * The schedule is switched off along with the status. A source that is archived already is refused
 * by requireSource, so its reason isn't overwritten by a second call.
 */
function archiveSource({ id, version, reason }: InputOf<typeof kaynakArsivle>, ctx: HandlerContext) {
  const { status } = requireSource(ctx, id);
  const saved = saveWithHistory(
    dataSources,
    { id, version, status: 'arsiv', schedule: 'kapali' },
    ctx.repo,
    reason,
  );
  auditSource(ctx, saved, { before: { status }, after: { status: saved.status, reason } });
  return sourceDto(ctx.db, saved);
}

/**
 * What prepare hands to keepTestResult.
 */
interface TestedSource {
  result: ConnectionTestResult;
  /**
   * The row as it was when the test began, or null if the verdict isn't to be kept.
   */
  tested: DataSourceRow | null;
}

/** Written at the version that was tested: the verdict says nothing of a connection that changed meanwhile. */
function keepTestResult(runtime: KaynakRuntime, ctx: HandlerContext, { result, tested }: TestedSource) {
  if (!tested) return result;
  const { id, version } = tested;
  const saved = saveWithHistory(
    dataSources,
    { id, version, ...testedColumns(result) },
    ctx.repo,
    'Bağlantı test edildi',
  );
  auditSource(ctx, saved, { after: { kaynak: saved.name, status: saved.status, ileti: result.message } });
  // A password is passed on to the sharers only after a test that found the connection read-only.
  // Sources with another login are left alone by shareProvenPassword.
  if (result.readOnly) shareProvenPassword(runtime, ctx.repo, saved);
  return result;
}

type ReaderOrder = InputOf<typeof kaynakOkuyucuOlustur>;

/**
 * The source, its version, the administrator's details and the key store are checked before the
 * job starts, because a login made on the server isn't undone by a later refusal. No kept password
 * is passed on, so the login gets a new one, which bindReader receives.
 */
function makeReader(
  runtime: KaynakRuntime,
  { sourceId, version, admin, jobId }: ReaderOrder,
  ctx: HandlerContext,
) {
  const source = requireSource(ctx, sourceId);
  const databaseName = readerDatabaseOf(source, version);
  const spec = adminSpecOf(source, admin);
  assertCanKeepPassword(runtime);
  return readAsJob(runtime, ctx, jobId, (read) => createReaderLogin(read, spec, [databaseName], ctx.now));
}

/**
 * Runs once the server has accepted the login. The password is new, so the other sharers on that
 * server, archived ones included, would fail to sign in unless they got it here too.
 */
function bindReader(
  runtime: KaynakRuntime,
  { sourceId, version, admin }: ReaderOrder,
  ctx: HandlerContext,
  password: string,
) {
  // The order's version replaces that of the row just read, so the save is tied to the source that
  // makeReader checked, not to one edited while the server was at work.
  const source = switchToReader(runtime, ctx.repo, { ...requireSource(ctx, sourceId), version }, password);
  shareReaderPassword(runtime, ctx.repo, source, password);
  auditSource(ctx, source, { after: { ...readerAuditFields(admin), veriTabani: source.databaseName } });
  return {
    ok: true as const,
    login: READER_LOGIN,
    message: `${READER_LOGIN} girişi açıldı ve ${source.databaseName} veri tabanında yalnız okuma (db_datareader) ile yazma yasağı (db_denydatawriter) verildi. Parola şifreli saklandı; yönetici parolası saklanmadı. Şimdi bağlantıyı test edin.`,
    source: sourceDto(ctx.db, source),
  };
}
