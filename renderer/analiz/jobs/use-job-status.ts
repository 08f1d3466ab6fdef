import { useEffect, useState } from 'react';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { call } from '../../app/api/call.ts';

type JobStatus = OperationOutput<'analizIs.durum'>;

const POLL_EVERY_MS = 500;

/** How far a running operation is; null while none runs. */
export function useJobStatus(jobId: string | null, active: boolean): JobStatus | null {
  const [status, setStatus] = useState<JobStatus | null>(null);
  useEffect(() => {
    if (!jobId || !active) return;
    let watching = true;
    const poll = async () => {
      // A poll that fails says nothing: the last answer stays.
      const answer = await call('analizIs.durum', { jobId }).catch(() => null);
      if (watching && answer) setStatus(answer);
    };
    void poll();
    const timer = setInterval(poll, POLL_EVERY_MS);
    return () => {
      watching = false;
      clearInterval(timer);
      setStatus(null);
    };
  }, [jobId, active]);
  return status;
}
