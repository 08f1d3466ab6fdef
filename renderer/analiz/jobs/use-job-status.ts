import { useEffect, useState } from 'react';
import type { LongJobStatus } from '#shared/contracts/long-job.ts';
import { call } from '../../app/api/call.ts';

const POLL_EVERY_MS = 500;

/** Whoever runs long operations can tell how far one is, and stop it. */
export interface JobRunner {
  status(jobId: string): Promise<LongJobStatus>;
  cancel(jobId: string): Promise<unknown>;
}

export const ANALYSIS_JOBS: JobRunner = {
  status: (jobId) => call('analizIs.durum', { jobId }),
  cancel: (jobId) => call('analizIs.iptal', { jobId }),
};

/** How far a running operation is; null while none runs. */
export function useJobStatus(
  jobId: string | null,
  active: boolean,
  runner: JobRunner = ANALYSIS_JOBS,
): LongJobStatus | null {
  const [status, setStatus] = useState<LongJobStatus | null>(null);
  useEffect(() => (active ? () => setStatus(null) : undefined), [active]);
  useEffect(() => {
    if (!jobId || !active) return;
    let watching = true;
    const poll = async () => {
      // A poll that fails says nothing: the last answer stays.
      const answer = await runner.status(jobId).catch(() => null);
      if (watching && answer) setStatus(answer);
    };
    void poll();
    const timer = setInterval(poll, POLL_EVERY_MS);
    return () => {
      watching = false;
      clearInterval(timer);
    };
  }, [jobId, active, runner]);
  return status;
}
