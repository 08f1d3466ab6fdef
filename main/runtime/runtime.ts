import type { DatabaseHandle } from '../db/connection.ts';
import type { Logger } from '../log/logger.ts';
import { JobScheduler } from './jobs/scheduler.ts';
import type { PlatformAdapters } from './platform/platform.ts';

export interface RuntimeOptions {
  handle: DatabaseHandle;
  logger: Logger;
  clock: () => Date;
  platform: PlatformAdapters;
}

/** The long-lived services of a run: they outlive every request. */
export interface YonetimRuntime {
  platform: PlatformAdapters;
  scheduler: JobScheduler;
  clock: () => Date;
}

/** Builds the services and starts none of them. */
export const createYonetimRuntime = ({
  handle,
  logger,
  clock,
  platform,
}: RuntimeOptions): YonetimRuntime => ({
  platform,
  scheduler: new JobScheduler(handle, logger, clock),
  clock,
});
