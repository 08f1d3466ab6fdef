import type { DatabaseHandle } from '../db/connection.ts';
import { runOutsideGeciciKimlik } from '../db/ids.ts';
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
  scheduler: yonetimBaglamDisi(new JobScheduler(handle, logger, clock)),
  clock,
});

/**
 * The same service, each of whose operations leaves the call that asked for it: what a call of the temporary
 * company sets going works on the real data, so its ids must not carry the temporary mark.
 */
export function yonetimBaglamDisi<Service extends object>(service: Service): Service {
  return new Proxy(service, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return (...args: unknown[]) => runOutsideGeciciKimlik(() => member.apply(target, args));
    },
  });
}
