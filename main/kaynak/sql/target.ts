// From what a source says of its database to the driver and address that reach it.
import { hostname } from 'node:os';
import type { SourceConnection } from '#shared/contracts/kaynak/baglanti.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { isDefaultInstance, withComma } from '#shared/kaynak/ortam/server-names.ts';
import type { AccessMode } from '#shared/kaynak/programs.ts';
import type { SqlTarget } from '#shared/kaynak/sql/task.ts';
import type { Db } from '../../db/connection.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { KeyProtector } from '../../security/key-protector.ts';
import { readSecret } from '../../security/sealed-secrets.ts';
import type { ToolEnvironment } from '../tools.ts';
import { assertAddressAllowed, bareHost, classifySqlHost } from './host-scope.ts';

/** The program's own instance, which holds its restored copies. */
export const LOCALDB_INSTANCE = 'Zevra';
/**
 * The doubled backslash is an escape: the text holds one, as in (localdb)\Zevra.
 */
export const LOCALDB_SERVER = `(localdb)\\${LOCALDB_INSTANCE}`;

/**
 * Used only to compare addresses in serverKey; a target whose port is unknown keeps null.
 */
const DEFAULT_PORT = 1433;
/**
 * A typed port above this is dropped as if none had been typed, without an error.
 */
const HIGHEST_PORT = 65_535;

export interface SqlConnectionSpec {
  accessMode: AccessMode;
  /** As typed: it may hold the instance and the port. */
  host: string;
  /**
   * Beats an instance typed into the host; null or empty lets the typed one through. The port
   * field works the same way.
   */
  instance: string | null;
  port: number | null;
  database: string | null;
  auth: 'sql' | 'windows';
  username: string | null;
  /**
   * Without one, a "windows" login goes through PowerShell, while an "sql" login is refused.
   */
  password: string | null;
  encrypt: boolean;
  trustCert: boolean;
  allowExternal: boolean;
}

/** A connection that was typed on a screen is always a live one. */
export const specOfDraft = (
  connection: SourceConnection,
  fallbackPassword: string | null = null,
): SqlConnectionSpec => ({
  ...connection,
  accessMode: 'canli',
  password: connection.password ?? fallbackPassword,
});

/**
 * The row holds only a reference to the password, so the password itself is read here, and the
 * result carries it in the clear.
 */
export function specOfSource(db: Db, protector: KeyProtector, source: DataSourceRow): SqlConnectionSpec {
  const { accessMode, host, instance, port, auth, username, encrypt, trustCert, allowExternal } = source;
  return {
    accessMode,
    host,
    instance,
    port,
    auth,
    username,
    encrypt,
    trustCert,
    allowExternal,
    database: source.databaseName,
    password: readSecret(db, protector, source.secretRef ?? ''),
  };
}

/**
 * Picks the driver by the first case that fits: a local copy goes to the program's own LocalDB, a
 * Windows login without a password to PowerShell, and the rest to TDS with a user name and
 * password. The order matters, because the address test must come before any branch that uses the
 * typed host. Missing login data raises an error tied to the form field that lacks it.
 */
export function targetOf(spec: SqlConnectionSpec, tools: Pick<ToolEnvironment, 'findSqlcmd'>): SqlTarget {
  const { database, password, encrypt, trustCert } = spec;
  // Stands before the address test because the typed host plays no part here: even sql.example.com
  // with allowExternal false ends at LOCALDB_SERVER.
  if (spec.accessMode === 'yedek_yerel') return localTarget(database, tools);
  assertAddressAllowed(spec.host, spec.allowExternal);
  // An empty password counts as missing too. With a password, a Windows login goes on to TDS
  // below, its domain split off the user name.
  if (spec.auth === 'windows' && !password)
    return { driver: 'powershell', server: serverText(spec), database, encrypt, trustCert };
  const { domain, username } = loginOf(spec);
  if (!username)
    throw fieldError('connection.username', 'SQL Server kullanıcı adını yazın.', {
      issue: 'Kullanıcı adı gerekli.',
    });
  if (!password)
    throw fieldError(
      'connection.password',
      'SQL Server kullanıcısı için parolayı yazın; kayıtlı parola bulunamadı. Parola bilmiyorsanız Kimlik alanında "Windows kimliği" seçin: bu bilgisayardaki Windows oturumuyla bağlanılır.',
      { issue: 'Parola gerekli.' },
    );
  return { driver: 'tds', ...tdsEndpoint(spec), database, username, password, domain, encrypt, trustCert };
}

/**
 * Prefers sqlcmd and falls back to PowerShell when the finder gives no path, so a missing tool is
 * not an error here.
 */
function localTarget(database: string | null, tools: Pick<ToolEnvironment, 'findSqlcmd'>): SqlTarget {
  const server = LOCALDB_SERVER;
  const exe = tools.findSqlcmd()?.path;
  return exe
    ? { driver: 'sqlcmd', server, database, exe }
    : { driver: 'powershell', server, database, encrypt: false, trustCert: true };
}

/**
 * Cuts at the first mark only and drops it. Null means that the mark was absent, an empty text
 * that nothing followed it: "a," gives ["a", ""] but "a" gives ["a", null].
 */
function cutAt(text: string, mark: string): [before: string, after: string | null] {
  const at = text.indexOf(mark);
  return at < 0 ? [text, null] : [text.slice(0, at), text.slice(at + 1)];
}

/**
 * OFIS\ali is split only for a Windows login. For an SQL login the backslash belongs to the name,
 * so it stays whole and the domain is null.
 */
function loginOf({ auth, username }: SqlConnectionSpec) {
  const [domain, name] = cutAt(username ?? '', '\\');
  return auth === 'windows' && name !== null ? { domain, username: name } : { domain: null, username };
}

export type Address = Pick<SqlConnectionSpec, 'host' | 'instance' | 'port'>;

/** Takes "server\instance,port" apart; an instance or port in a field of its own wins. */
function partsOf({ host, instance, port }: Address) {
  // The port comes off before the instance: SRV\X,1500 gives SRV\X and 1500, then SRV and X. The
  // other way round, the port would stay stuck to the instance.
  const [place, portText] = cutAt(withComma(host), ',');
  const [server, instanceText] = cutAt(place, '\\');
  const name = instance || instanceText?.trim();
  // 0 stands for "no usable port"; it and numbers out of range such as 70000 fail the test below
  // and end as null. Text with anything but digits and outer spaces counts as 0 too.
  const typedPort = /^\s*\d+\s*$/.test(portText ?? '') ? Number(portText) : 0;
  return {
    server: server.trim(),
    // Nobody has to tell the default one's port, and SQL Server Browser often doesn't run beside it.
    instance: name && !isDefaultInstance(name) ? name : null,
    port: port || (typedPort >= 1 && typedPort <= HIGHEST_PORT ? typedPort : null),
  };
}

/**
 * An empty server, "." and "(local)" are ways to say "this computer" that a network lookup can't
 * resolve, so they become localhost. The instance and port pass through as partsOf found them.
 */
function tdsEndpoint(address: Address) {
  const parts = partsOf(address);
  const server = bareHost(parts.server);
  return { ...parts, server: /^(?:\.|\(local\))?$/i.test(server) ? 'localhost' : server };
}

/**
 * Joins the parts back into one text, so the fields of their own are merged in: host SUNUCU,
 * instance Z and port 14 give SUNUCU\Z,14.
 */
function serverText(address: Address): string {
  const { server, instance, port } = partsOf(address);
  return `${server}${instance ? `\\${instance}` : ''}${port ? `,${port}` : ''}`;
}

/** The same for all ways of writing one computer's name. */
export function hostKey(address: Address): string {
  // Lower case first, since host names ignore it. Loopback forms and this computer's own name then
  // fall together as localhost.
  const host = tdsEndpoint(address).server.toLowerCase();
  return classifySqlHost(host) === 'yerel' || host === hostname().toLowerCase() ? 'localhost' : host;
}

/** The same for all ways of writing one SQL Server instance. */
export function serverKey(address: Address): string {
  // An instance name outweighs the port, so SRV\Z,14 and SRV\Z share the key srv|Z. Without an
  // instance the port decides and a missing one counts as 1433, which makes SRV, SRV,1433 and
  // SRV\MSSQLSERVER equal.
  const { instance, port } = partsOf(address);
  return `${hostKey(address)}|${instance?.toUpperCase() ?? port ?? DEFAULT_PORT}`;
}

export const sameServer = (a: Address, b: Address): boolean => serverKey(a) === serverKey(b);
