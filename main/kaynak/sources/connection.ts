// A source's connection and its sealed password.
import { isDeepStrictEqual } from 'node:util';
import type { SourceConnection } from '#shared/contracts/kaynak/baglanti.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { sameText } from '#shared/kaynak/firms/database-names.ts';
import { mappingIdentifiers, type SourceMapping } from '#shared/kaynak/mapping/schema.ts';
import type { ConnectionTestResult } from '#shared/kaynak/sql/permissions.ts';
import { type TableName, whitelistKey } from '#shared/kaynak/sql/whitelist.ts';
import type { Db } from '../../db/connection.ts';
import { findById, type RepoContext } from '../../db/history/save.ts';
import { sourceBackups, sourceProfiles } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import { clearSecret, hasSecret, storeSecret } from '../../security/sealed-secrets.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { profileOf } from '../profiles/profile.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { hostKey, type SqlConnectionSpec, specOfDraft, specOfSource } from '../sql/target.ts';
import { requireSource } from './source.ts';

/** A changed connection has to prove again that it can't write. */
export const UNTESTED = { status: 'taslak', lastTestAt: null, lastTestResult: null } as const;

export const testedColumns = (result: ConnectionTestResult) =>
  ({
    status: result.readOnly ? 'hazir' : 'reddedildi',
    lastTestAt: result.testedAt,
    lastTestResult: JSON.stringify(result),
  }) as const;

export const secretKeyFor = (sourceId: string): string => `kaynak.parola.${sourceId}`;

export const connectionColumns = ({ database, password: _, ...columns }: SourceConnection) => ({
  ...columns,
  databaseName: database,
});

/** Gives the key for the source's `secretRef`. */
export function storePassword(
  { deps }: KaynakRuntime,
  repo: RepoContext,
  sourceId: string,
  password: string,
): string {
  storeSecret(repo, deps.yonetim.platform.keyProtector, secretKeyFor(sourceId), password);
  return secretKeyFor(sourceId);
}

export const savedSpec = ({ deps }: KaynakRuntime, db: Db, source: DataSourceRow): SqlConnectionSpec =>
  specOfSource(db, deps.yonetim.platform.keyProtector, source);

/** The stored password goes only to the computer, and with the kind of login, for which it was typed. */
export function keepsStoredPassword(db: Db, source: DataSourceRow, typed: SourceConnection): boolean {
  if (typed.password || typed.auth !== source.auth || !hasSecret(db, source.secretRef ?? '')) return false;
  if (hostKey(typed) === hostKey(source)) return true;
  throw fieldError(
    'connection.password',
    'Sunucu değiştiği için kayıtlı parola kullanılamaz; parolayı yeniden yazın.',
  );
}

const tableKey = ({ schema, table }: TableName) => whitelistKey(schema, table);

/** The password opens whatever its login may read, so another database or firm may be another company's. */
function readsOtherBooks(before: SourceMapping | null, after: SourceMapping | null): boolean {
  if (!before || !after) return Boolean(before ?? after?.filter);
  const known = new Set(mappingIdentifiers(before).map(tableKey));
  return (
    !isDeepStrictEqual(before.filter, after.filter) ||
    mappingIdentifiers(after).some((table) => !known.has(tableKey(table)))
  );
}

/**
 * A restored copy may hold several companies' books and takes no password. Whoever doesn't see all companies leaves the
 * firm that is read of another's copy as it is.
 */
export function assertSameFirm(
  ctx: HandlerContext,
  source: DataSourceRow,
  mapping: SourceMapping | null,
): void {
  if (source.accessMode !== 'yedek_yerel') return;
  const copy = source.backupId ? findById(ctx, sourceBackups, source.backupId) : undefined;
  if ((copy?.createdBy ?? source.createdBy) === ctx.requireUser().id) return;
  if (turnsPassword(ctx, source, { databaseName: source.databaseName, mapping }))
    throw new ZvError(
      'YETKI_YOK',
      'Bu yedek kopyasını başka bir kullanıcı geri yükledi; okunan firmayı ya da tabloları yalnız o veya tüm şirketlere erişimi olan biri değiştirebilir.',
    );
}

/** Who doesn't see all companies may not turn a password that others typed on another company's books. */
export function turnsPassword(
  { db, scope }: HandlerContext,
  source: DataSourceRow,
  next: { databaseName: string | null; mapping: SourceMapping | null },
): boolean {
  if (scope.all) return false;
  const profile = source.profileId ? findById({ db }, sourceProfiles, source.profileId) : undefined;
  const before = (profile && profileOf(profile)?.mapping) ?? null;
  return !sameText(next.databaseName, source.databaseName) || readsOtherBooks(before, next.mapping);
}

/** The columns of a source whose password is typed again before it reads anything. */
export function forgetPassword({ repo, db }: HandlerContext, { secretRef }: DataSourceRow) {
  const stored = hasSecret(db, secretRef ?? '');
  clearSecret(repo, secretRef ?? '');
  return { secretRef: null, readerShared: false, ...(stored && UNTESTED) };
}

export interface ConnectionChoice {
  companyId: string;
  connection?: SourceConnection | null;
  sourceId?: string | null;
}

export function specFor(
  runtime: KaynakRuntime,
  ctx: HandlerContext,
  { companyId, connection, sourceId }: ConnectionChoice,
): { spec: SqlConnectionSpec; source: DataSourceRow | null } {
  ctx.assertCompanyAccess(companyId);
  requireCompany(ctx.db, companyId);
  const source = sourceId ? requireSource(ctx, sourceId) : null;
  if (source && source.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Veri kaynağı başka bir şirkete ait.');
  if (connection) {
    const stored =
      source && keepsStoredPassword(ctx.db, source, connection) ? savedSpec(runtime, ctx.db, source) : null;
    return { spec: specOfDraft(connection, stored?.password), source };
  }
  if (!source) throw new ZvError('DOGRULAMA', 'Bağlantı bilgisi veya kayıtlı kaynak gereklidir.');
  return { spec: savedSpec(runtime, ctx.db, source), source };
}
