// A SQL Server over the network, with a user name and password.
import type { Connection, ConnectionConfiguration } from 'tedious';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import type { SqlParams, SqlRow, SqlValue, TdsTarget } from '#shared/kaynak/sql/task.ts';
import {
  APPLICATION_NAME,
  DATABASE_NOT_OPENED,
  LOGIN_REFUSED,
  READ_SESSION_PREFIX,
  type SqlDriver,
  serverError,
  wrongDriver,
} from './driver.ts';

type Client = typeof import('tedious');

const SELECT_DENIED = [229, 230];
const BYTES_SHOWN = 16;
const BROWSER_TRIES = { timeout: 3000, retries: 1 };

export const createTdsDriver = (requestTimeoutMs: number): SqlDriver => ({
  async open(target, { connectTimeoutMs }) {
    if (target.driver !== 'tds') throw wrongDriver();
    const client = await import('tedious');
    const port = target.port ?? (await instancePort(target, connectTimeoutMs));
    const connection = new client.Connection(
      settingsOf({ ...target, port }, connectTimeoutMs, requestTimeoutMs),
    );
    await connect(connection);
    return {
      query: (sql, params, { maxRows }) =>
        run(client, connection, READ_SESSION_PREFIX + sql, params, maxRows),
      execute: (sql, { maxRows }) => run(client, connection, sql, null, maxRows),
      close: async () => connection.close(),
    };
  },
});

/**
 * The port of a named instance, as SQL Server Browser tells it. The client's own search would take as long as the whole
 * connection may, and end as if the network were to blame.
 */
async function instancePort({ server, instance }: TdsTarget, connectTimeoutMs: number) {
  if (!instance) return null;
  const { instanceLookup } = await import('tedious/lib/instance-lookup.js');
  const signal = AbortSignal.timeout(connectTimeoutMs);
  try {
    return await instanceLookup({ server, instanceName: instance, ...BROWSER_TRIES, signal });
  } catch (error) {
    throw describeTdsError(Object.assign(new Error(String(error)), { code: 'EINSTLOOKUP' }));
  }
}

function settingsOf(
  { server, port, database, username: userName, password, domain, encrypt, trustCert }: TdsTarget,
  connectTimeout: number,
  requestTimeout: number,
): ConnectionConfiguration {
  return {
    server,
    authentication: domain
      ? { type: 'ntlm', options: { domain, userName, password } }
      : { type: 'default', options: { userName, password } },
    options: {
      ...(port && { port }),
      ...(database && { database }),
      connectTimeout,
      requestTimeout,
      encrypt,
      trustServerCertificate: trustCert,
      readOnlyIntent: true,
      appName: APPLICATION_NAME,
      enableArithAbort: true,
      // The client would take a database that can't be opened for a passing fault.
      maxRetriesOnTransientErrors: 0,
    },
  };
}

function connect(connection: Connection): Promise<void> {
  // The client's failure doesn't carry the server's number; the first that the server names is the cause.
  let number = 0;
  connection.once('errorMessage', (message) => (number = message.number));
  // A broken line also fails the statement that waits on it.
  connection.on('error', () => {});
  return new Promise((resolve, reject) =>
    connection.connect((error) => (error ? reject(describeTdsError(error, number)) : resolve())),
  );
}

function run(
  { Request, TYPES }: Client,
  connection: Connection,
  sql: string,
  params: SqlParams | null,
  maxRows: number,
): Promise<SqlRow[]> {
  let rows: SqlRow[] = [];
  const { promise, resolve, reject } = Promise.withResolvers<SqlRow[]>();
  const request = new Request(sql, (error) => (error ? reject(describeTdsError(error)) : resolve(rows)));
  request.on('columnMetadata', () => (rows = []));
  request.on('row', (cells: { metadata: { colName: string }; value: unknown }[]) => {
    if (rows.length < maxRows)
      rows.push(
        Object.fromEntries(cells.map(({ metadata, value }) => [metadata.colName, normalizeCell(value)])),
      );
  });
  const typeOf = (value: SqlValue) => {
    if (typeof value === 'number') return Number.isInteger(value) ? TYPES.BigInt : TYPES.Float;
    return typeof value === 'boolean' ? TYPES.Bit : TYPES.NVarChar;
  };
  for (const [name, value] of Object.entries(params ?? {})) request.addParameter(name, typeOf(value), value);
  // A statement with parameters runs inside a procedure, whose end would undo a USE.
  if (params) connection.execSql(request);
  else connection.execSqlBatch(request);
  return promise;
}

export function normalizeCell(value: unknown): SqlValue {
  if (value === null || value === undefined) return null;
  if (typeof value === 'boolean' || (typeof value === 'number' && Number.isFinite(value))) return value;
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? null : value.toISOString();
  if (!Buffer.isBuffer(value)) return String(value);
  return `0x${value.toString('hex', 0, BYTES_SHOWN)}${value.length > BYTES_SHOWN ? '…' : ''}`;
}

export function describeTdsError(failure: Error, loginNumber = 0): SqlDriverError {
  // Several errors of one statement come as one without a message.
  const error: Error = failure instanceof AggregateError ? (failure.errors[0] ?? failure) : failure;
  const code = hataKodu(error) ?? hataKodu(error.cause);
  const number = 'number' in error && typeof error.number === 'number' ? error.number : loginNumber;
  // The server ends the login when the database can't be opened, and the client the socket when it
  // distrusts the certificate: each cause is asked for before its effect.
  if (number === DATABASE_NOT_OPENED)
    return new SqlDriverError(
      'Veri tabanı açılamadı: ad hatalı veya kullanıcının bu veri tabanına erişimi yok.',
      'veritabani',
    );
  if (code === 'ELOGIN' || number === LOGIN_REFUSED)
    return new SqlDriverError(
      'SQL Server oturum açmayı reddetti: kullanıcı adı veya parola hatalı ya da sunucu SQL kimliğine kapalı.',
      'giris',
    );
  if (code === 'EINSTLOOKUP')
    return new SqlDriverError(
      'SQL Server örneği bulunamadı. Örnek adını kontrol edin; adlandırılmış örnekte SQL Server Browser hizmeti çalışmalı veya port yazılmalıdır.',
      'ornek',
    );
  if (code === 'ETIMEOUT')
    return new SqlDriverError(
      'Sunucu zamanında yanıt vermedi (zaman aşımı). Ağ bağlantısını ve sunucu adını kontrol edin.',
      'zaman_asimi',
    );
  if (code === 'EENCRYPT' || /certificate|sertifika|self.signed/i.test(error.message))
    return new SqlDriverError(
      'Şifreli bağlantı kurulamadı: sunucu sertifikası doğrulanamadı. Yerel ağdaki sunucuda "Sunucu sertifikasına güven" seçeneğini açabilirsiniz.',
      'sertifika',
    );
  if (code === 'ESOCKET' || code === 'ECONNREFUSED')
    return new SqlDriverError(
      'Sunucuya bağlanılamadı. SQL Server’ın TCP/IP bağlantısı kapalı olabilir veya güvenlik duvarı engelliyor olabilir.',
      'ag',
    );
  return SELECT_DENIED.includes(number)
    ? new SqlDriverError('Bu tabloyu okuma izniniz yok (SELECT izni).', 'izin')
    : serverError(error.message || String(error));
}
