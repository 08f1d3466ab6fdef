/*
 * Shows how far a running job is, with a button that cancels it. JobPanel decides whether there is
 * anything to watch; ActivePanel then polls through useJobStatus and stays invisible until a short
 * delay has passed.
 */
import { useEffect, useState } from 'react';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Card } from '#kit/primitives/surface.tsx';
import { ANALYSIS_JOBS, type JobRunner, useJobStatus } from './use-job-status.ts';

/** Shorter jobs end before a panel would be read. */
const SHOW_AFTER_MS = 300;

interface Props {
  jobId: string | null;
  active: boolean;
  title: string;
  runner?: JobRunner;
}

/** How far a long operation is, with the way to stop it. */
export function JobPanel({ jobId, active, title, runner = ANALYSIS_JOBS }: Props) {
  // Unmounting ActivePanel at the end of a job resets its delay, so the next job starts hidden
  // again. A new jobId while active stays true does not repeat the delay.
  return jobId && active ? <ActivePanel jobId={jobId} title={title} runner={runner} /> : null;
}

function ActivePanel({ jobId, title, runner }: { jobId: string; title: string; runner: JobRunner }) {
  // Polling starts at once, before the panel is visible, so an answer may already be there when it
  // appears.
  const status = useJobStatus(jobId, true, runner);
  const [shown, setShown] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SHOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  // This return has to stay below the hooks, which React needs to run in the same order on each
  // render.
  if (!shown) return null;
  return (
    <Card className="flex items-end gap-4 py-3">
      <div className="grid min-w-0 flex-1 gap-1">
        <p className="font-semibold">{title}</p>
        <ProgressLine value={status?.progress ?? null} label={status?.step ?? 'Başlatılıyor…'} />
      </div>
      <Button variant="outline" size="sm" onClick={() => void runner.cancel(jobId)}>
        İptal et
      </Button>
    </Card>
  );
}
