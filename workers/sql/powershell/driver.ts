// The SQL client that every Windows has, kept in one PowerShell process for each task.
import { spawn } from 'node:child_process';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import type { PowerShellTarget, SqlParams, SqlRow } from '#shared/kaynak/sql/task.ts';
import {
  DATABASE_NOT_OPENED,
  LOGIN_REFUSED,
  type QueryOptions,
  READ_SESSION_PREFIX,
  type SqlDriver,
  type SqlSession,
  serverError,
  wholeSeconds,
  wrongDriver,
} from '../driver.ts';
import { type Answer, PowerShellChannel } from './channel.ts';
import { POWERSHELL_LOOP } from './loop.ts';

/**
 * `-Command` has to stay last: PowerShell takes what follows it as the script.
 */
const ARGUMENTS = ['-NoLogo', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command'];
/** PowerShell's own start on a slow computer. */
const START_MS = 20_000;
const CLOSE_MS = 10_000;
const INSTANCE_NOT_REACHED = [-1, 2, 53];

export const createPowerShellDriver = (requestTimeoutMs: number): SqlDriver => ({
  async open(target, { connectTimeoutMs }) {
    // Also narrows the target to the type that `openSession` needs.
    if (target.driver !== 'powershell') throw wrongDriver();
    if (process.platform !== 'win32')
      throw new SqlDriverError('Windows kimliğiyle bağlantı yalnız Windows’ta kullanılabilir.', 'platform');
    const shell = spawn('powershell.exe', [...ARGUMENTS, POWERSHELL_LOOP], { windowsHide: true });
    return openSession(new PowerShellChannel(shell), target, connectTimeoutMs, requestTimeoutMs);
  },
});

/**
 * Takes over the channel: a failed opening kills its process, and after a successful one the
 * session's `close` does.
 */
export async function openSession(
  channel: PowerShellChannel,
  { server, database, encrypt, trustCert }: PowerShellTarget,
  connectTimeoutMs: number,
  requestTimeoutMs: number,
): Promise<SqlSession> {
  const ask = async (request: object, limitMs: number) => rowsOf(await channel.send(request, limitMs));
  try {
    const connectTimeout = wholeSeconds(connectTimeoutMs);
    // The server gets the connect time-out in whole seconds, while the channel waits 20 seconds
    // longer, because the request lies in the pipe until PowerShell has started.
    await ask(
      { op: 'open', server, database, encrypt, trustCert, connectTimeout },
      connectTimeoutMs + START_MS,
    );
  } catch (error) {
    // Without this the process would stay behind, as the caller gets no session to close.
    channel.kill();
    throw error;
  }
  function run(sql: string, params: SqlParams, { timeoutMs, maxRows }: QueryOptions) {
    // The step's limit can shorten the driver's but not extend it. Rounding up, 1,500 ms become 2
    // seconds for the server, and a small limit doesn't become 0, which SqlClient takes as no
    // limit; the channel's grace period covers the difference.
    const limitMs = Math.min(timeoutMs, requestTimeoutMs);
    return ask({ op: 'query', sql, params, timeout: wholeSeconds(limitMs), maxRows }, limitMs);
  }
  return {
    query: (sql, params, options) => run(READ_SESSION_PREFIX + sql, params, options),
    execute: (sql, options) => run(sql, {}, options),
    async close() {
      // The process is killed even when the request to close fails; that error still reaches the
      // caller.
      await ask({ op: 'close' }, CLOSE_MS).finally(() => channel.kill());
    },
  };
}

function rowsOf(answer: Answer): SqlRow[] {
  if (!answer.ok) throw describe(answer);
  // Missing or null rows give an empty list, a single row is wrapped, and a list stays as it is.
  return [answer.rows ?? []].flat();
}

/**
 * Numbers are tried before the text, because a failure outside the server has number 0 and can be
 * told only by its message. What matches nothing, such as 208, becomes a general server error.
 */
function describe({ number, message }: Extract<Answer, { ok: false }>): SqlDriverError {
  if (number === LOGIN_REFUSED)
    return new SqlDriverError(
      'SQL Server Windows kimliğiyle oturum açmayı reddetti. Bu Windows kullanıcısının sunucuda girişi yok; okuyucu kullanıcı oluşturun veya SQL kimliği kullanın.',
      'giris',
    );
  if (number === DATABASE_NOT_OPENED)
    return new SqlDriverError('Veri tabanı açılamadı: ad hatalı veya bu kimliğin erişimi yok.', 'veritabani');
  if (INSTANCE_NOT_REACHED.includes(number) || /network-related|instance-specific/i.test(message))
    return new SqlDriverError(
      'SQL Server örneğine ulaşılamadı. Örnek adını (ör. .\\ZIRVE) ve SQL Server hizmetinin çalıştığını kontrol edin.',
      'ornek',
    );
  return serverError(message);
}
