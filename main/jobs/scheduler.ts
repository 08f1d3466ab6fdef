/*
 * Decides when registered jobs run, runs them and stores what came of it. A timer, the program's
 * start and the user all lead to the same private run method, which opens a log row, turns the
 * job's result or error into an outcome, and writes that outcome to the log and to the job's
 * last-run setting. The next decision whether a job is due reads this setting, so waits carry over
 * a restart. Passes go one at a time, and a map of running jobs keeps a job from overlapping
 * itself and tells the shutdown what to wait for.
 */
import { z } from 'zod';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { type DatabaseHandle, withTransaction, writesClosedReason } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { finishJobLog, startJobLog } from '../db/stores/jobs-log.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { settledWithin } from '../runtime/settled-within.ts';
import {
  isJobStatusValue,
  type JobDefinition,
  type JobRunResult,
  type JobTrigger,
  jobMessageFor,
} from './job.ts';

const MS_PER_MINUTE = 60_000;
const CHECK_INTERVAL_MS = MS_PER_MINUTE;
/** How long the end of the program waits for running jobs. */
export const JOB_SHUTDOWN_WAIT_MS = 10_000;
const JOB_FAILED_MESSAGE = 'İş tamamlanamadı; ayrıntı günlük dosyasına yazıldı.';

/**
 * The shape of the stored setting. Where status is absent, list() derives the result from ok.
 */
const jobLastRun = z.object({
  /** When the run started. */
  at: z.iso.datetime(),
  ok: z.boolean(),
  message: z.string().nullable(),
  notes: z.string().optional(),
  status: z.enum(['basarili', 'atlandi', 'kismen', 'hata']).optional(),
  retryMinutes: z.number().optional(),
});

/** What a job's latest run left behind. */
export type JobLastRun = z.infer<typeof jobLastRun>;

type Outcome = JobRunResult & { retryMinutes?: number };

export interface JobListEntry {
  id: string;
  title: string;
  intervalMinutes: number;
  lastRunAt: string | null;
  lastResult: JobRunResult['status'] | 'calismadi';
  lastMessage: string | null;
}

/**
 * The default scope leaves a run's notes out of its message, since they tell of single companies.
 */
const ONLY_COUNTS = { all: false };

/** Runs the program's periodic work: each job when it is due, never twice at a time, none while writes are closed. */
export class JobScheduler {
  readonly #handle: DatabaseHandle;
  readonly #logger: Logger;
  readonly #clock: () => Date;
  readonly #jobs = new Map<string, JobDefinition>();
  /** Ids of running jobs, each with the end of its run. */
  readonly #running = new Map<string, Promise<void>>();
  #timer: NodeJS.Timeout | undefined;
  #passing = false;
  #halted = false;

  constructor(handle: DatabaseHandle, logger: Logger, clock: () => Date = () => new Date()) {
    this.#handle = handle;
    this.#logger = logger;
    this.#clock = clock;
  }

  /**
   * The order of registration is the order in which a pass takes the jobs.
   */
  register(job: JobDefinition): void {
    if (this.#jobs.has(job.id)) throw new Error(`İş iki kez kaydedildi: ${job.id}`);
    this.#jobs.set(job.id, job);
  }

  has = (id: string): boolean => this.#jobs.has(id);
  isRunning = (id: string): boolean => this.#running.has(id);
  hasRunning = (): boolean => this.#running.size > 0;

  /** Runs the start-up jobs, then whatever is due, then looks every minute. */
  start(): void {
    // Clears the timer of an earlier start, so that two never tick side by side; the flag that
    // this sets is lifted right after.
    this.halt();
    this.#halted = false;
    const log = (message: string) => (error: unknown) => this.#logger.error(message, error);
    // The due pass waits for the start-up pass, as a second pass would return at once while the
    // first is under way. A start-up job that has just run is then judged by that fresh run.
    this.runStartup()
      .then(() => this.runDue())
      .catch(log('Açılış işleri çalıştırılamadı.'));
    this.#timer = setInterval(
      () => this.runDue().catch(log('Süresi gelen işler denetlenemedi.')),
      CHECK_INTERVAL_MS,
    );
    // The timer alone must not keep the process alive.
    this.#timer.unref();
  }

  runStartup(): Promise<void> {
    return this.#pass('baslangic', (job) => job.runAtStartup === true);
  }

  runDue(): Promise<void> {
    return this.#pass('zamanli', (job) => this.#isDue(job));
  }

  /**
   * An unknown id throws, while a job that can't start now gives a result with a reason for the
   * user. Such a refusal leaves no log row and doesn't touch the job's last run.
   */
  async runNow(id: string): Promise<JobRunResult> {
    const job = this.#jobs.get(id);
    if (!job) throw new Error(`Tanımsız iş: ${id}`);
    if (this.isRunning(id))
      return { ok: false, status: 'hata', message: 'İş zaten çalışıyor; bitince yeniden deneyin.' };
    const refusal = this.#halted ? 'Program kapanıyor; iş başlatılmadı.' : writesClosedReason(this.#handle);
    if (refusal) return { ok: false, status: 'atlandi', message: refusal };
    return this.#run(job, 'elle');
  }

  /** As a user may see them who reaches these companies. */
  list(scope = ONLY_COUNTS): JobListEntry[] {
    return [...this.#jobs.values()].map(({ id, title, intervalMinutes }) => {
      const last = this.lastRun(id);
      return {
        id,
        title,
        intervalMinutes,
        lastRunAt: last?.at ?? null,
        lastResult: last ? (last.status ?? (last.ok ? 'basarili' : 'hata')) : 'calismadi',
        lastMessage: last ? jobMessageFor(scope, last) : null,
      };
    });
  }

  lastRun(id: string): JobLastRun | undefined {
    // A setting that is absent or doesn't fit the schema gives undefined, and the job then counts
    // as never run, which makes it due.
    return jobLastRun.safeParse(getSetting(this.#handle.db, SETTING_KEYS.jobLastRun(id))).data;
  }

  /** From now on nothing starts; what runs goes on. */
  halt(): void {
    this.#halted = true;
    clearInterval(this.#timer);
  }

  /** Halts and waits for running jobs; false when some outlived the limit. */
  async stop(limitMs = JOB_SHUTDOWN_WAIT_MS): Promise<boolean> {
    this.halt();
    const finished = await this.drain(limitMs);
    if (!finished)
      this.#logger.warn('Kapanışta çalışan işler beklenen sürede bitmedi.', [...this.#running.keys()]);
    return finished;
  }

  /**
   * Waits without halting: unless halt() came first, new jobs may start meanwhile.
   */
  async drain(limitMs: number): Promise<boolean> {
    return settledWithin(this.#running.values(), limitMs);
  }

  /** One pass at a time looks at the jobs in their order and runs the wanted ones one after another. */
  async #pass(trigger: JobTrigger, isWanted: (job: JobDefinition) => boolean): Promise<void> {
    // A pass that comes while another is at work is dropped, not queued; the timer brings the next
    // one.
    if (this.#passing) return;
    this.#passing = true;
    try {
      for (const job of this.#jobs.values()) {
        // Asked again before each job, because a shutdown may begin or writes may close while the
        // one before it runs.
        if (this.#halted || writesClosedReason(this.#handle)) return;
        if (!this.isRunning(job.id) && isWanted(job)) await this.#run(job, trigger);
      }
    } finally {
      this.#passing = false;
    }
  }

  #isDue(job: JobDefinition): boolean {
    const last = this.lastRun(job.id);
    if (!last) return true;
    const now = this.#clock();
    // Compares local calendar days: a run at 23:50 makes the job due again from midnight, whatever
    // its interval.
    if (job.everyNewDay && localDateIso(new Date(last.at)) !== localDateIso(now)) return true;
    const afterPartial = last.status === 'kismen' ? job.retryIntervalMinutes : undefined;
    // The wait that the run itself asked for goes first, then the one for partial work, then the
    // interval. With an interval of 60 and a retry interval of 10, a partial run waits 10 minutes
    // and a failed one 60.
    const waitMinutes = last.retryMinutes ?? afterPartial ?? job.intervalMinutes;
    // The jobs before it may have taken their time, and a user may have run it meanwhile.
    const elapsed = now.getTime() - Date.parse(last.at);
    // A run dated in the future was noted while the computer's clock was wrong.
    return elapsed < 0 || elapsed >= waitMinutes * MS_PER_MINUTE;
  }

  async #run(job: JobDefinition, trigger: JobTrigger): Promise<JobRunResult> {
    const { promise, resolve } = Promise.withResolvers<void>();
    // Entered before the first await, so no other call can start the same job between the check
    // and this line.
    this.#running.set(job.id, promise);
    try {
      // Taken before the work begins, as waits count from the start of a run and not from its end.
      const at = this.#clock().toISOString();
      const logId = startJobLog(this.#handle.db, job.id, at);
      const outcome = await this.#outcomeOf(job, trigger);
      this.#record(job, logId, { at, ...outcome });
      // The retry wait is only for the stored record; callers get the result without it.
      const { retryMinutes: _, ...result } = outcome;
      return result;
    } finally {
      this.#running.delete(job.id);
      // The promise is resolved after a failure too and never rejects, so whoever waits only
      // learns that the run is over.
      resolve();
    }
  }

  async #outcomeOf(job: JobDefinition, trigger: JobTrigger): Promise<Outcome> {
    try {
      const outcome = await job.run(trigger);
      if (!isJobStatusValue(outcome)) return { ok: true, status: 'basarili', message: outcome ?? null };
      const { status, message, notes, retryMinutes } = outcome;
      // Only a skipped run may set its own wait; from a partial one the value is dropped and the
      // job's retry interval applies.
      const retry = status === 'atlandi' && retryMinutes !== undefined;
      return { ok: true, status, message, ...(notes && { notes }), ...(retry && { retryMinutes }) };
    } catch (error) {
      this.#logger.error(`"${job.title}" işi başarısız oldu.`, error);
      // The text of a ZvError is shown to the user; any other error is replaced by a general
      // sentence and its details go to the log.
      const message = error instanceof ZvError ? error.message : JOB_FAILED_MESSAGE;
      return { ok: false, status: 'hata', message };
    }
  }

  #record(job: JobDefinition, logId: string, run: Outcome & { at: string }): void {
    const { db } = this.#handle;
    const finishedAt = this.#clock().toISOString();
    const { ok, message, notes = null, status } = run;
    try {
      // Log row and last run are written together, so they can't disagree. If that fails, the
      // error is logged and the caller still gets the job's result.
      withTransaction(this.#handle, () => {
        finishJobLog(db, logId, { finishedAt, ok, message, notes, status });
        putSetting(systemContext(db, finishedAt), SETTING_KEYS.jobLastRun(job.id), run, { history: false });
      });
    } catch (error) {
      this.#logger.error(`"${job.title}" işinin sonucu kaydedilemedi.`, error);
    }
  }
}
