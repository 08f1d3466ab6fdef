/*
 * Checks how the tool's output is read, how a stubborn instance is started, and when a statement
 * is repeated, all against a fake instance held in memory. The resolver remembers successes and
 * failures per name at module level, across tests, so each test uses an instance name of its own.
 */
import { expect, test, vi } from 'vitest';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { setProgramLogSink } from '../program-log.ts';
import { type LocalDbControl, parseLocalDbInfo } from './control.ts';
import { runWithLocalDbRecovery } from './recovery.ts';
import { resolveLocalDbServer } from './resolve.ts';

const PIPE = 'np:\\\\.\\pipe\\LOCALDB#1\\tsql\\query';

// The third row holds "hatay", which matches the error pattern, but its four "Name: value" lines
// reach the minimum, so the instance still exists. The fourth has one such line and counts as a
// refusal.
test.each([
  [0, `Name: Z\r\nState: Running\r\nInstance pipe name: ${PIPE} \r\n`, [true, true, PIPE]],
  [0, 'Ad: Z\r\nDurum:   Çalışıyor\r\nKanal:\r\n', [true, true, null]],
  [0, 'Name: Z\r\nVersion: 16\r\nOwner: PC\\hatay\r\nState: Stopped\r\n', [true, false, null]],
  [
    0,
    'Printing of LocalDB instance "Z" information failed because of the following error:',
    [false, false, null],
  ],
  [1, 'State: Running', [false, false, null]],
])('exit code %i with %j', (code, stdout, [exists, running, pipe]) => {
  expect(parseLocalDbInfo({ code, stdout })).toEqual({ exists, running, pipe });
});

/** An instance whose first starts fail. */
function instance(failingStarts: number) {
  // The clock starts at the real time because `runWithLocalDbRecovery` takes no timing and
  // compares the remembered expiry with the real clock.
  const state = { running: false, calls: [] as string[], nowMs: Date.now() };
  let failures = failingStarts;
  const control: LocalDbControl = {
    info: async () => ({ exists: true, running: state.running, pipe: state.running ? PIPE : null }),
    stop: async () => void state.calls.push('stop'),
    async start() {
      state.calls.push('start');
      if (failures-- > 0) throw new Error('olmadı');
      state.running = true;
    },
  };
  return { state, control, timing: { now: () => state.nowMs, wait: async () => {} } };
}

test('an instance is stopped and started again until it runs', async () => {
  const { state, control, timing } = instance(2);
  const log = vi.fn();
  setProgramLogSink(log);
  expect(await resolveLocalDbServer('inatci', control, false, timing)).toBe(PIPE);
  // A stop precedes every attempt but the first.
  expect(state.calls).toEqual(['start', 'stop', 'start', 'stop', 'start']);
  expect(log.mock.calls).toEqual([['uyari', expect.any(String), 'deneme 1: olmadı | deneme 2: olmadı']]);
});

test('one that doesn’t start is left alone for a while', async () => {
  const { state, control, timing } = instance(3);
  await expect(resolveLocalDbServer('bozuk', control, false, timing)).rejects.toThrow('deneme 3: olmadı');
  state.calls.length = 0;
  // Names are compared in lower case, so BOZUK meets the failure remembered for "bozuk" and no
  // start is tried.
  await expect(runWithLocalDbRecovery('(LocalDB)\\BOZUK', control, vi.fn())).rejects.toMatchObject({
    code: 'localdb_kapali',
  });
  expect(state.calls).toEqual([]);
  // An hour is past the 90 seconds of a remembered failure; the three failing starts are used up,
  // so the fourth works.
  state.nowMs += 3_600_000;
  expect(await resolveLocalDbServer('bozuk', control, false, timing)).toBe(PIPE);
});

test('a statement runs once more when the instance had stopped, and only then', async () => {
  const { state, control } = instance(0);
  const closed = new SqlDriverError('LocalDB işlemi başarısız: Named Pipes Provider', 'localdb');
  const run = vi.fn(async (server: string) => {
    if (!state.running) throw closed;
    return server;
  });
  const recovered = () => runWithLocalDbRecovery('(localdb)\\uykucu', control, run);
  await recovered();
  state.running = false;
  expect(await recovered()).toBe(PIPE);
  // One call for the first statement, then two for the second: the remembered address fails, and
  // the restarted instance answers.
  expect(run).toHaveBeenCalledTimes(3);

  // The code is the same, but the text doesn't speak of a connection, so there is no second run.
  run.mockRejectedValueOnce(new SqlDriverError('LocalDB işlemi başarısız: Invalid column', 'localdb'));
  await expect(recovered()).rejects.toThrow('Invalid column');
  run.mockRejectedValue(closed);
  await expect(recovered()).rejects.toMatchObject({ code: 'localdb_kapali' });
});
