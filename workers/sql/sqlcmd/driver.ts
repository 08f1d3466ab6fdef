// Runs the SQL command-line tool once for each statement, with the Windows login.
import { randomBytes } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { READ_SESSION_PREFIX, type SqlDriver, wholeSeconds, wrongDriver } from '../driver.ts';
import { createLocalDbControl } from '../localdb/control.ts';
import { runWithLocalDbRecovery } from '../localdb/recovery.ts';
import { runExe } from '../programs.ts';
import { bindLiterals, inPieces, parseJsonOutput, parseTabularOutput, wrapForJson } from './script.ts';

/** The Windows login; a failing statement fails the tool; "$(name)" in a table's name stays as it is. */
const FIXED_ARGUMENTS = ['-E', '-b', '-x'];
/** No headers, no limit to a column's width. */
const READ_ARGUMENTS = ['-h', '-1', '-y', '0'];
/** Columns parted by tabs, without their padding. */
const ADMIN_ARGUMENTS = ['-s', '\t', '-W'];
const NOCOUNT_PREFIX = 'SET NOCOUNT ON;\n';
const BYTE_ORDER_MARK = '\ufeff';
/** A virus scanner may hold a fresh file for a moment. */
const SCANNED_TRIES = 8;

export const createSqlcmdDriver = (
  requestTimeoutMs: number,
  localDb = createLocalDbControl(),
): SqlDriver => ({
  async open(target, { connectTimeoutMs }) {
    if (target.driver !== 'sqlcmd') throw wrongDriver();
    const login = ['-l', String(wholeSeconds(connectTimeoutMs))];
    const database = target.database ? ['-d', target.database] : [];
    const run = (format: string[], script: string, timeoutMs: number) =>
      runWithLocalDbRecovery(target.server, localDb, (server) => {
        const args = ['-S', server, ...FIXED_ARGUMENTS, ...login, ...database, ...format];
        return runSqlcmd(target.exe, args, script, Math.min(timeoutMs, requestTimeoutMs));
      });
    return {
      async query(sql, params, { timeoutMs, maxRows }) {
        const script = READ_SESSION_PREFIX + inPieces(wrapForJson(bindLiterals(sql, params)));
        return parseJsonOutput(await run(READ_ARGUMENTS, script, timeoutMs)).slice(0, maxRows);
      },
      async execute(sql, { timeoutMs, maxRows }) {
        return parseTabularOutput(await run(ADMIN_ARGUMENTS, NOCOUNT_PREFIX + sql, timeoutMs)).slice(
          0,
          maxRows,
        );
      },
      async close() {},
    };
  },
});

/** The statement travels in a file: a command line is short, and others can read it. */
async function runSqlcmd(exe: string, args: string[], script: string, timeoutMs: number): Promise<string> {
  const file = join(tmpdir(), `zv-sqlcmd-${randomBytes(8).toString('hex')}.sql`);
  await writeFile(file, BYTE_ORDER_MARK + script, { flag: 'wx', mode: 0o600 });
  const { code, stdout, stderr, timedOut, failure } = await runExe(exe, [...args, '-i', file], timeoutMs);
  await rm(file, { force: true, recursive: true, maxRetries: SCANNED_TRIES });
  if (code === 0) return stdout;
  if (timedOut) throw new SqlDriverError('sqlcmd zaman aşımına uğradı.', 'zaman_asimi');
  if (failure) throw new SqlDriverError(`sqlcmd çalıştırılamadı: ${failure}`, 'arac');
  const said = (stderr.trim() || stdout).replace(/\s+/g, ' ').trim();
  throw new SqlDriverError(`LocalDB işlemi başarısız: ${said.slice(0, 400)}`, 'localdb');
}
