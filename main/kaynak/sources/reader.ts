// The program's own login on a server. All sources of that server share it, and so its password.
import { randomBytes } from 'node:crypto';
import type { AdminLogin } from '#shared/contracts/kaynak/baglanti.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { READER_LOGIN, READER_ROLES } from '#shared/kaynak/sql/admin-guard.ts';
import { majorVersion, readerSetupStatements } from '#shared/kaynak/sql/reader-login.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import type { Db } from '../../db/connection.ts';
import { assertExpectedVersion, type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { tryReadSecret } from '../../security/sealed-secrets.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { type ReadContext, sendAdminTask, testConnection } from '../sql/read.ts';
import { type Address, type SqlConnectionSpec, sameServer, targetOf } from '../sql/target.ts';
import { storePassword, UNTESTED } from './connection.ts';

/** Its head holds every class of characters that a password policy asks for. */
export const generateReaderPassword = (): string => `Zv7-${randomBytes(24).toString('base64url')}`;

/** Asked before the server is touched: a password that couldn't be kept would lock every source out. */
export function assertCanKeepPassword({ deps }: KaynakRuntime): void {
  if (!deps.yonetim.platform.keyProtector.available())
    throw new ZvError(
      'DOGRULAMA',
      'İşletim sisteminin anahtar deposu kullanılamıyor; okuyucu parolası güvenli saklanamayacağı için sunucuda işlem yapılmadı.',
    );
}

/** The database that the login is to read for a source, which must still be as its caller saw it. */
export function readerDatabaseOf(source: DataSourceRow, version: number): string {
  if (source.accessMode !== 'canli')
    throw new ZvError('DOGRULAMA', 'Okuyucu kullanıcı yalnız canlı veri tabanı kaynağında oluşturulur.');
  if (!source.databaseName)
    throw new ZvError(
      'DOGRULAMA',
      'Önce kaynağın veri tabanını seçin; okuyucu kullanıcı o veri tabanına eklenir.',
    );
  assertExpectedVersion('data_sources', source, version);
  return source.databaseName;
}

/** The server's own database, opened by the administrator. */
export function adminSpecOf(
  {
    host,
    instance,
    port,
    encrypt,
    trustCert,
    allowExternal,
  }: Omit<SqlConnectionSpec, keyof AdminLogin | 'database' | 'accessMode'>,
  admin: AdminLogin,
): SqlConnectionSpec {
  if (admin.auth === 'sql' && !(admin.username && admin.password))
    throw new ZvError('DOGRULAMA', 'Yönetici kullanıcı adı ve parolasını yazın (saklanmaz).');
  return {
    accessMode: 'canli',
    host,
    instance,
    port,
    encrypt,
    trustCert,
    allowExternal,
    database: 'master',
    ...admin,
  };
}

/** Makes or renews the login and lets it read the databases; gives its password, a new one unless one is kept. */
export async function createReaderLogin(
  read: ReadContext,
  admin: SqlConnectionSpec,
  databases: readonly string[],
  now: string,
  keptPassword: string | null = null,
): Promise<string> {
  const { serverVersion } = await testConnection(read, admin, now);
  const password = keptPassword ?? generateReaderPassword();
  const statements = readerSetupStatements(databases, password, majorVersion(serverVersion));
  const steps = (keptPassword ? statements.slice(0, -1) : statements).map((sql) => ({
    id: QUERY_IDS.admin,
    sql,
    label: 'Okuyucu kullanıcı oluşturuluyor',
  }));
  await sendAdminTask(read, targetOf(admin, read.runtime.tools()), steps);
  return password;
}

export const switchToReader = (
  runtime: KaynakRuntime,
  repo: RepoContext,
  { id, version }: Pick<DataSourceRow, 'id' | 'version'>,
  password: string,
  reason = 'Okuyucu kullanıcı oluşturuldu',
): DataSourceRow =>
  saveWithHistory(
    dataSources,
    {
      id,
      version,
      auth: 'sql',
      username: READER_LOGIN,
      secretRef: storePassword(runtime, repo, id, password),
      readerShared: true,
      ...UNTESTED,
    },
    repo,
    reason,
  );

const usesReader = ({ auth, username }: DataSourceRow) =>
  auth === 'sql' && username?.toLowerCase() === READER_LOGIN;

/** The sources of all companies that sign in to the server with the login. */
const readersOf = (db: Db, server: Address): DataSourceRow[] =>
  listDataSources(db, { includeArchived: true }).filter(
    (source) => usesReader(source) && sameServer(source, server),
  );

const sharersOf = (db: Db, server: Address) =>
  readersOf(db, server).filter(({ readerShared }) => readerShared);

/** The password that passed its test last: it may have been renewed on the server since the other sources' tests. */
export function storedReaderPassword({ deps }: KaynakRuntime, db: Db, server: Address): string | null {
  const [proven] = readersOf(db, server)
    .filter(({ status, secretRef }) => status === 'hazir' && secretRef)
    .sort((a, b) => Date.parse(b.lastTestAt ?? '') - Date.parse(a.lastTestAt ?? ''));
  return tryReadSecret(db, deps.yonetim.platform.keyProtector, proven?.secretRef ?? '').value;
}

/** Those that share it get its new password; gives their ids. */
export const shareReaderPassword = (
  runtime: KaynakRuntime,
  repo: RepoContext,
  server: Address,
  password: string,
): string[] =>
  sharersOf(repo.db, server).map(({ id, version, secretRef: before }) => {
    const secretRef = storePassword(runtime, repo, id, password);
    if (secretRef !== before) saveWithHistory(dataSources, { id, version, secretRef }, repo);
    return id;
  });

/** An administrator's script renews the password too: the first source that signs in with it unlocks the others. */
export function shareProvenPassword(runtime: KaynakRuntime, repo: RepoContext, proven: DataSourceRow): void {
  if (!usesReader(proven)) return;
  const { keyProtector } = runtime.deps.yonetim.platform;
  const passwordOf = ({ secretRef }: DataSourceRow) =>
    tryReadSecret(repo.db, keyProtector, secretRef ?? '').value;
  const password = passwordOf(proven);
  if (password && sharersOf(repo.db, proven).some((other) => passwordOf(other) !== password))
    shareReaderPassword(runtime, repo, proven, password);
}

export const identityOf = ({ auth, username }: AdminLogin): string =>
  auth === 'windows' ? 'Windows kimliği' : (username ?? '-');

export const readerAuditFields = (admin: AdminLogin) => ({
  giris: READER_LOGIN,
  roller: READER_ROLES,
  yoneticiKimligi: identityOf(admin),
  yoneticiParolasiSaklanmadi: true,
});
