/*
 * Checks the job scheduler on a test database with a clock that moves only when a test sets it, so
 * waits of minutes or days take no real time. A shared helper builds the scheduler and notes each
 * run with its trigger, and the tests compare these notes with the stored records. They cover when
 * a job falls due, how passes, runs by hand and the shutdown get along, and what is recorded.
 */
import { expect, test } from 'vitest';
import { ZvError } from '#shared/errors/zv-error.ts';
import { closeForWrites } from '../db/connection.ts';
import { listJobLogs } from '../db/stores/jobs-log.ts';
import { testDatabase } from '../testing/test-core.ts';
import { type JobDefinition, type JobOutcome, jobPartial, jobSkipped } from './job.ts';
import { JobScheduler } from './scheduler.ts';

const MINUTE = 60_000;

/**
 * The scheduler reads clock.now anew at each call, so changing that field moves its time. All
 * three log levels write to the same list.
 */
function scene() {
  const handle = testDatabase();
  const log: unknown[][] = [];
  const line = (...args: unknown[]) => void log.push(args);
  const clock = { now: Date.parse('2026-01-15T09:00:00.000Z') };
  const scheduler = new JobScheduler(
    handle,
    { dir: '', info: line, warn: line, error: line },
    () => new Date(clock.now),
  );
  const runs: string[] = [];
  const add = (id: string, definition: Partial<JobDefinition> = {}) =>
    scheduler.register({
      id,
      title: id,
      intervalMinutes: 60,
      ...definition,
      run(trigger) {
        // Noted before the job's own work, so that a run that throws is counted as well.
        runs.push(`${id} ${trigger}`);
        return definition.run?.(trigger);
      },
    });
  return { handle, log, clock, scheduler, runs, add };
}

// The two numbers are minutes after the first start: at the former the job must still wait, at the
// latter it must run.
test.each<[string, () => JobOutcome, number[]]>([
  ['its interval', () => 'tamam', [59, 60]],
  ['the wait it asked for', () => jobSkipped('Kapalı.', 30), [29, 30]],
  ['the retry interval after partial work', () => jobPartial('Yarısı kaldı.'), [9, 10]],
  [
    'its interval after a failure',
    () => {
      throw new Error('kopuk');
    },
    [59, 60],
  ],
])('a job runs again after %s, counted from its last start', async (_, run, [tooEarly = 0, due = 0]) => {
  const { scheduler, clock, runs, add } = scene();
  add('deneme', { retryIntervalMinutes: 10, run });
  const start = clock.now;
  await scheduler.runDue();
  clock.now = start + tooEarly * MINUTE;
  await scheduler.runDue();
  expect(runs).toHaveLength(1);
  clock.now = start + due * MINUTE;
  await scheduler.runDue();
  expect(runs).toEqual(['deneme zamanli', 'deneme zamanli']);
});

test('a job that the user ran while another one held the pass up is not run again', async () => {
  const { scheduler, clock, runs, add } = scene();
  add('uzun', {
    async run() {
      // The pass reaches "elle" only after this job has run it by hand. Its last run is then 0
      // minutes old, so the pass leaves it alone.
      clock.now += 5 * MINUTE;
      await scheduler.runNow('elle');
    },
  });
  add('elle');
  await scheduler.runDue();
  expect(runs).toEqual(['uzun zamanli', 'elle elle']);
});

test('a last run dated in the future does not keep a job waiting for that time', async () => {
  const { scheduler, clock, runs, add } = scene();
  add('deneme');
  await scheduler.runDue();
  // Setting the clock back 400 days puts the recorded run into the future; the negative time since
  // then makes the job due at once.
  clock.now -= 400 * 24 * 60 * MINUTE;
  await scheduler.runDue();
  expect(runs).toHaveLength(2);
});

test('start-up jobs run once at every start; each run is recorded with its outcome', async () => {
  const { handle, scheduler, runs, add, log } = scene();
  add('acilis', { runAtStartup: true });
  add('bozuk', {
    run: () => {
      throw new ZvError('DOGRULAMA', 'Klasör seçilmemiş.');
    },
  });
  // Neither job has run before, so both are due. The start-up pass then takes only "acilis", and
  // the last pass finds nothing due because the clock stands still.
  await scheduler.runDue();
  await scheduler.runStartup();
  await scheduler.runDue();
  expect(runs).toEqual(['acilis zamanli', 'bozuk zamanli', 'acilis baslangic']);
  expect(scheduler.list()).toMatchObject([
    { lastResult: 'basarili', lastMessage: null },
    { lastResult: 'hata', lastMessage: 'Klasör seçilmemiş.' },
  ]);
  // The two latest log rows, newest first: the start-up run and the failure before it.
  expect(listJobLogs(handle.db, 2).map(({ jobId, ok }) => [jobId, ok])).toEqual([
    ['acilis', true],
    ['bozuk', false],
  ]);
  expect(log).toHaveLength(1);
});

test('the end waits for running jobs, but not for ever, and lets nothing new begin', async () => {
  const { scheduler, runs, add, log } = scene();
  const { promise, resolve } = Promise.withResolvers<string>();
  add('uzun', { run: () => promise });
  add('sonraki');
  // Not awaited: the call gets as far as starting "uzun" before it returns, so the run by hand
  // below meets a running job.
  const pass = scheduler.runDue();
  expect(await scheduler.runNow('uzun')).toMatchObject({
    ok: false,
    message: 'İş zaten çalışıyor; bitince yeniden deneyin.',
  });
  // One millisecond is too short, as the job's promise is still open. The scheduler stays halted
  // after this, which is why "sonraki" never runs.
  expect(await scheduler.stop(1)).toBe(false);
  expect(log).toEqual([['Kapanışta çalışan işler beklenen sürede bitmedi.', ['uzun']]]);

  const stopped = scheduler.stop();
  resolve('bitti');
  expect(await stopped).toBe(true);
  await pass;
  await scheduler.runStartup();
  expect(await scheduler.runNow('sonraki')).toMatchObject({ ok: false, status: 'atlandi' });
  expect(runs).toEqual(['uzun zamanli']);
});

test('while writes are closed no job starts and nothing is recorded', async () => {
  const { handle, scheduler, runs, add } = scene();
  add('deneme');
  closeForWrites(handle, 'Sıfırlama sürüyor.');
  await scheduler.runDue();
  expect(await scheduler.runNow('deneme')).toEqual({
    ok: false,
    status: 'atlandi',
    message: 'Sıfırlama sürüyor.',
  });
  expect([runs, listJobLogs(handle.db, 1)]).toEqual([[], []]);
});
