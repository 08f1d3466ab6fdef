import { useState } from 'react';
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { newJobId } from '../../analiz/jobs/job-id.ts';

/** Why a button waits while work runs. */
export const ISLEM_SURUYOR = 'İşlem sürüyor…';

export interface KaynakJob {
  /** The latest run's; null before the first. */
  jobId: string | null;
  active: boolean;
  /** Does the work under a new id that begins with the prefix; one run at a time. */
  run<Result>(prefix: string, work: (jobId: string) => Promise<Result>): Promise<Result>;
}

const CANCELLED = z.object({ cancelled: z.literal(true) });

/** The user stopped the work: what would follow it isn't begun. */
export const isCancelled = (error: unknown): boolean =>
  error instanceof ZvError && CANCELLED.safeParse(error.details).success;

/** Runs the long work of a data-source screen, so that a panel can watch it. */
export function useKaynakJob(): KaynakJob {
  const [jobId, setJobId] = useState<string | null>(null);
  const [active, setActive] = useState(false);
  return {
    jobId,
    active,
    async run(prefix, work) {
      const id = newJobId(prefix);
      setJobId(id);
      setActive(true);
      try {
        return await work(id);
      } finally {
        setActive(false);
      }
    },
  };
}
