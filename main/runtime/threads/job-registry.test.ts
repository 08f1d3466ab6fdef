/*
 * Takes a job through its whole life with a promise that the test settles itself, so the status
 * can be read between start and end. Each test gets its own registry, starts the same job id and
 * then cancels, resolves or rejects it. The answer is awaited before the final state is read,
 * because the registry records the end only after the work's promise has settled.
 */
import { expect, test } from 'vitest';
import { ZvError } from '#shared/errors/zv-error.ts';
import { JOB_RETENTION_MINUTES, type JobHandle, JobRegistry } from './job-registry.ts';
import { TaskCancelledError } from './task-errors.ts';

/** A job of Ayşe that runs until the test lets it end. */
function started(jobs: JobRegistry) {
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  let handle: JobHandle | undefined;
  const answer = jobs.run('yukleme-1', 'ayse', (given) => {
    handle = given;
    return promise;
  });
  // `run` calls the work before its first await, so the handle is set by the time `run` returns
  // its promise.
  if (!handle) throw new Error('Work begins at once.');
  return { answer, handle, resolve, reject };
}

test('the window follows a job to its end; nobody else sees it', async () => {
  let now = 0;
  const jobs = new JobRegistry(() => now);
  const { answer, handle, resolve } = started(jobs);
  expect(jobs.status('yukleme-1', 'ayse')).toMatchObject({
    state: 'calisiyor',
    step: 'Başlatılıyor',
    progress: 0,
  });
  for (const [told, kept] of [
    [1.7, 1],
    [-0.2, 0],
    [null, null],
  ] as const) {
    handle.progress('Dosya okunuyor', told);
    expect(jobs.status('yukleme-1', 'ayse')).toMatchObject({ step: 'Dosya okunuyor', progress: kept });
  }
  // Another user's cancel gets the same answer as an unknown id and leaves the job running. The id
  // itself is taken for everybody until the job ends.
  expect(jobs.cancel('yukleme-1', 'veli').state).toBe('yok');
  await expect(jobs.run('yukleme-1', 'veli', async () => '')).rejects.toMatchObject({ code: 'DOGRULAMA' });
  expect(jobs.runningCount()).toBe(1);

  resolve('mizan');
  await expect(answer).resolves.toBe('mizan');
  handle.progress('Geç kaldı', 0.5);
  expect(jobs.cancel('yukleme-1', 'ayse')).toMatchObject({ state: 'bitti', step: 'Tamamlandı', progress: 1 });
  expect(jobs.runningCount()).toBe(0);
  // The job ended at 0 and is kept for 600,000 ms. At 600,001 the cutoff is 1, and 0 lies before
  // it; at exactly 600,000 the job would still be there.
  now = JOB_RETENTION_MINUTES * 60_000 + 1;
  expect(jobs.status('yukleme-1', 'ayse').state).toBe('yok');
});

test.each(['the thread was ended', 'the work ended without noticing'])('a cancelled job: %s', async (way) => {
  const jobs = new JobRegistry();
  const { answer, handle, resolve, reject } = started(jobs);
  expect(jobs.cancel('yukleme-1', 'ayse')).toMatchObject({ state: 'calisiyor', step: 'İptal ediliyor' });
  expect(handle.signal.aborted).toBe(true);
  // A result that comes after the abort is dropped, so both ways end in the same error and state.
  if (way === 'the thread was ended') reject(new TaskCancelledError());
  else resolve('mizan');
  await expect(answer).rejects.toMatchObject({ code: 'DOGRULAMA', details: { cancelled: true } });
  expect(jobs.status('yukleme-1', 'ayse').state).toBe('iptal');
});

test('a failed job keeps its own error and tells it in the status; its id may run again', async () => {
  const jobs = new JobRegistry();
  const { answer, reject } = started(jobs);
  const refusal = new ZvError('DOGRULAMA', 'Dosya boş.');
  reject(refusal);
  await expect(answer).rejects.toBe(refusal);
  expect(jobs.status('yukleme-1', 'ayse')).toMatchObject({ state: 'hata', message: 'Dosya boş.' });
  await expect(jobs.run('yukleme-1', 'ayse', async () => 'mizan')).resolves.toBe('mizan');
});
