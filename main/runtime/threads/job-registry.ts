import type { LongJobStatus } from '#shared/contracts/long-job.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TaskCancelledError } from './task-errors.ts';

/** A window that lost its answer can still ask for the outcome a few times. */
export const JOB_RETENTION_MINUTES = 10;
const MS_PER_MINUTE = 60_000;

const CANCELLED_MESSAGE = 'İşlem iptal edildi; kayıt yazılmadı.';
const FAILED_MESSAGE = 'İşlem tamamlanamadı; ayrıntı günlük dosyasına yazıldı.';
const UNKNOWN_JOB: LongJobStatus = { state: 'yok', step: null, progress: null, message: null };

/** What long work gets: it hands the signal to its threads and tells how far it is. */
export interface JobHandle {
  signal: AbortSignal;
  /** The fraction goes from 0 to 1; null when the work can't tell. */
  progress(step: string, fraction: number | null): void;
}

interface Job {
  userId: string;
  status: LongJobStatus;
  controller: AbortController;
  finishedAtMs: number | null;
}

/** Long operations that users started: their window watches and cancels them by the id that it gave them. */
export class JobRegistry {
  readonly #clock: () => number;
  readonly #jobs = new Map<string, Job>();

  constructor(clock: () => number = Date.now) {
    this.#clock = clock;
  }

  async run<Result>(
    jobId: string,
    userId: string,
    work: (handle: JobHandle) => Promise<Result>,
  ): Promise<Result> {
    this.purge();
    if (this.#jobs.get(jobId)?.finishedAtMs === null)
      throw new ZvError('DOGRULAMA', 'Bu işlem zaten sürüyor. Bitmesini bekleyin veya iptal edin.');
    const job: Job = {
      userId,
      status: { state: 'calisiyor', step: 'Başlatılıyor', progress: 0, message: null },
      controller: new AbortController(),
      finishedAtMs: null,
    };
    this.#jobs.set(jobId, job);
    try {
      const result = await work(handleOf(job));
      if (job.controller.signal.aborted) throw new TaskCancelledError();
      job.status = { state: 'bitti', step: 'Tamamlandı', progress: 1, message: null };
      return result;
    } catch (error) {
      if (error instanceof TaskCancelledError || job.controller.signal.aborted) {
        job.status = { ...job.status, state: 'iptal', message: CANCELLED_MESSAGE };
        throw new ZvError('DOGRULAMA', CANCELLED_MESSAGE, { cancelled: true });
      }
      job.status = { ...job.status, state: 'hata', message: kullaniciIletisi(error, FAILED_MESSAGE) };
      throw error;
    } finally {
      job.finishedAtMs = this.#clock();
    }
  }

  status(jobId: string, userId: string): LongJobStatus {
    this.purge();
    const job = this.#jobs.get(jobId);
    return job?.userId === userId ? job.status : UNKNOWN_JOB;
  }

  /** The job runs until its work has noticed. */
  cancel(jobId: string, userId: string): LongJobStatus {
    const job = this.#jobs.get(jobId);
    if (job?.userId === userId && job.finishedAtMs === null) {
      job.controller.abort();
      job.status = { ...job.status, step: 'İptal ediliyor' };
    }
    return this.status(jobId, userId);
  }

  runningCount(): number {
    return [...this.#jobs.values()].filter((job) => job.finishedAtMs === null).length;
  }

  /** Forgets the jobs that ended long ago. */
  purge(): void {
    const oldest = this.#clock() - JOB_RETENTION_MINUTES * MS_PER_MINUTE;
    for (const [id, { finishedAtMs }] of this.#jobs)
      if (finishedAtMs !== null && finishedAtMs < oldest) this.#jobs.delete(id);
  }
}

const handleOf = (job: Job): JobHandle => ({
  signal: job.controller.signal,
  progress(step, fraction) {
    if (job.status.state !== 'calisiyor') return;
    const progress = fraction === null ? null : Math.min(Math.max(fraction, 0), 1);
    job.status = { ...job.status, step, progress };
  },
});
