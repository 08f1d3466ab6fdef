// The program's own login on a server. All sources of that server share it, and so its password.
import { randomBytes } from 'node:crypto';
import type { AdminLogin } from '#shared/contracts/kaynak/baglanti.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { READER_LOGIN, READER_ROLES } from '#shared/kaynak/sql/admin-guard.ts';
import { majorVersion, readerSetupStatements } from '#shared/kaynak/sql/reader-login.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { type ReadContext, sendAdminTask, testConnection } from '../sql/read.ts';
import { type Address, type SqlConnectionSpec, serverKey, targetOf } from '../sql/target.ts';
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

/** Makes or renews the login and lets it read the databases; gives its new password. */
export async function createReaderLogin(
  read: ReadContext,
  admin: SqlConnectionSpec,
  databases: readonly string[],
  now: string,
): Promise<string> {
  const { serverVersion } = await testConnection(read, admin, now);
  const password = generateReaderPassword();
  const steps = readerSetupStatements(databases, password, majorVersion(serverVersion)).map((sql) => ({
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
      ...UNTESTED,
    },
    repo,
    reason,
  );

/** The sources of all companies that sign in to the server with the login get its new password. */
export function shareReaderPassword(
  runtime: KaynakRuntime,
  repo: RepoContext,
  server: Address,
  password: string,
): void {
  for (const source of listDataSources(repo.db, { includeArchived: true })) {
    const { id, version, auth, username } = source;
    if (auth !== 'sql' || username?.toLowerCase() !== READER_LOGIN || serverKey(source) !== serverKey(server))
      continue;
    const secretRef = storePassword(runtime, repo, id, password);
    if (secretRef !== source.secretRef)
      saveWithHistory(dataSources, { id, version, secretRef }, repo, 'Okuyucu parolası yenilendi');
  }
}

export const readerAuditFields = ({ auth, username }: AdminLogin) => ({
  giris: READER_LOGIN,
  roller: READER_ROLES,
  yoneticiKimligi: auth === 'windows' ? 'Windows kimliği' : (username ?? '-'),
  yoneticiParolasiSaklanmadi: true,
});
