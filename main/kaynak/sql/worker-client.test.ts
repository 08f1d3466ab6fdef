import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import type { SqlTarget, SqlTask } from '#shared/kaynak/sql/task.ts';
import { loopbackTarget } from '#workers/sql/testing/loopback-target.ts';
import { COPY_NAME, sampleBook, testCopies } from '../../testing/sql/book-copy.ts';
import { FakeSqlDriver } from '../../testing/sql/fake-server.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { SqlWorkerClient } from './worker-client.ts';

// The stubbed ProgramFiles would otherwise lead later tests to the scripts of this one.
afterEach(() => void vi.unstubAllEnvs());

/** The stand-ins for Windows programs are shell scripts. */
const withScripts = test.skipIf(process.platform === 'win32');

/**
 * The mode sets the execute bit, without which the script could not be started as a program.
 */
function script(file: string, body: string): string {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, `#!/bin/sh\n${body}\n`, { mode: 0o755 });
  return file;
}

const sqlcmd = (exe: string): SqlTarget => ({ driver: 'sqlcmd', server: 'SUNUCU', database: null, exe });

/**
 * Steps are called s0, s1 and so on, in the order given. The cap of two rows is what the last test
 * counts on, and the timeouts are long enough that only a test that lowers them runs into one.
 */
const taskOf = (target: SqlTarget, ...statements: string[]): SqlTask => ({
  kind: 'read',
  target,
  connectTimeoutMs: 60_000,
  requestTimeoutMs: 60_000,
  steps: statements.map((sql, index) => ({ id: `s${index}`, sql, maxRows: 2 })),
});

withScripts(
  'a copy is read on the thread through the command-line tool, its instance made first',
  async () => {
    const folder = testFolder();
    const [book, calls, made] = ['defter.json', 'cagrilar', 'kuruldu'].map((name) => join(folder, name));
    writeFileSync(`${book}`, JSON.stringify({ tables: sampleBook().tables.slice(0, 1) }));
    const fake = join(import.meta.dirname, '../../testing/sql/fake-sqlcmd.ts');
    // Adds its arguments as one line to the call log, then hands them to the fake. With exec the
    // fake takes the place of the shell, so its exit code and output are those of the tool.
    script(
      join(folder, 'SqlCmd/sqlcmd.exe'),
      `printf '%s\\n' "$*" >> '${calls}'; exec '${process.execPath}' '${fake}' '${book}' "$@"`,
    );
    // Gives a pipe name only once "create Zevra -s" has left the marker file. A reading that asked
    // for the pipe without making the instance first would get nothing to connect to.
    script(
      join(folder, 'Microsoft SQL Server/160/Tools/Binn/SqlLocalDB.exe'),
      `[ "$*" = 'create Zevra -s' ] && touch '${made}'
     [ -e '${made}' ] && printf '%s\\r\\n' 'Instance pipe name: np:\\\\.\\pipe\\LOCALDB#1\\tsql\\query'`,
    );
    vi.stubEnv('ProgramFiles', folder);

    const core = await testCore();
    const owner = await core.signedIn('sahip');
    const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const { id: sourceId } = testCopies(core.database).source(companyId);
    const { ozet } = await owner.call('gelirGider.ozetle', { sourceId, periodId, jobId: 'is' });

    expect(ozet).toMatchObject({ durum: 'kismi', yillik: { gelirNet: { value: '3500.3' } } });
    // Cuts the first logged call at " -i " and at the line end, which leaves the arguments before
    // it and the path of the statement file after it.
    const [call = '', file = ''] = readFileSync(`${calls}`, 'utf8').split(/ -i |\n/);
    expect(call).toBe(`-S np:\\\\.\\pipe\\LOCALDB#1\\tsql\\query -E -b -x -l 30 -d ${COPY_NAME} -h -1 -y 0`);
    // The file with the statement must be gone once the call is over.
    expect(() => readFileSync(file)).toThrow('ENOENT');
  },
);

// Each row is a script body, the expected code and a piece of the message. Null writes no script,
// so the program to start doesn't exist. The line break inside the first error text must come out
// as a single space, and "[{" is JSON that breaks off.
withScripts.each([
  ['echo " Invalid\n object" >&2; exit 1', 'localdb', 'LocalDB işlemi başarısız: Invalid object'],
  ['echo "[{"', 'cikti', 'sqlcmd çıktısı okunamadı: [{'],
  ['exec sleep 60', 'zaman_asimi', 'sqlcmd zaman aşımına uğradı.'],
  [null, 'arac', 'sqlcmd çalıştırılamadı: '],
])('the failure of a tool that does %j crosses from the thread', async (body, code, message) => {
  const exe = join(testFolder(), 'sqlcmd.exe');
  if (body) script(exe, body);
  const task = taskOf(sqlcmd(exe), 'SELECT 1');
  // Only the sleeping script gets the short limit: 50 ms against 60 seconds.
  if (code === 'zaman_asimi') task.requestTimeoutMs = 50;
  await expect(new SqlWorkerClient().run(task)).rejects.toMatchObject({
    name: 'SqlDriverError',
    code,
    message: expect.stringContaining(message),
  });
});

test('cancelling ends a thread whose server hangs', async () => {
  const cancel = new AbortController();
  const hungUp = Promise.withResolvers<unknown>();
  // Cancels as soon as the client has connected, so the task is surely waiting for the server.
  // Without resume the unread bytes would keep the socket from reporting its close.
  const { target } = await loopbackTarget((socket) => {
    socket.on('close', hungUp.resolve).resume();
    cancel.abort();
  });
  const running = new SqlWorkerClient().run(taskOf(target, 'SELECT 1'), { signal: cancel.signal });
  await expect(running).rejects.toMatchObject({ name: 'SqlTaskCancelledError' });
  // The rejection alone would not show that the thread let go of the server; the closed socket
  // does.
  await hungUp.promise;
});

test('nothing connects when any statement would write; a step says whether its cap cut rows off', async () => {
  const driver = new FakeSqlDriver({ tables: [] });
  const client = new SqlWorkerClient({ driverOverride: () => driver });
  const unsafe = taskOf(sqlcmd(''), 'SELECT 1', 'UPDATE t SET a = 1');
  // Both ways of running are tried: in the main process with the fake driver, and with default
  // settings.
  for (const one of [client, new SqlWorkerClient()])
    await expect(one.run(unsafe)).rejects.toMatchObject({ name: 'UnsafeSqlError' });
  // Even the harmless first statement was not sent, since the steps are checked together before
  // the driver is used.
  expect(driver.targets).toEqual([]);

  // With a cap of 2, two rows fit exactly and are not reported as cut; the third row of the other
  // step sets its flag and is dropped, so both steps give the same rows.
  const two = 'SELECT 1 AS n UNION SELECT 2';
  const { results, truncated } = await client.run(taskOf(sqlcmd(''), two, `${two} UNION SELECT 3`));
  expect(truncated).toEqual({ s0: false, s1: true });
  expect(results.s1).toEqual(results.s0);
});
