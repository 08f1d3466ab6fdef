import { JOB_SHUTDOWN_WAIT_MS } from '#main/jobs/scheduler.ts';
import type { Core } from '#main/start/core.ts';

/** Runs one of the program's jobs, once the program isn't at it by itself: until then it refuses a second run. */
export async function runJob({ yonetim: { scheduler } }: Core, id: string) {
  while (scheduler.isRunning(id)) await scheduler.drain(JOB_SHUTDOWN_WAIT_MS);
  return scheduler.runNow(id);
}
