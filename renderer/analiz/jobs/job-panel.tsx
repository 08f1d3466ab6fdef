import { useEffect, useState } from 'react';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Card } from '#kit/primitives/surface.tsx';
import { call } from '../../app/api/call.ts';
import { useJobStatus } from './use-job-status.ts';

/** Shorter jobs end before a panel would be read. */
const SHOW_AFTER_MS = 300;

interface Props {
  jobId: string | null;
  active: boolean;
  title: string;
}

/** How far a long operation is, with the way to stop it. */
export function JobPanel({ jobId, active, title }: Props) {
  return jobId && active ? <ActivePanel key={jobId} jobId={jobId} title={title} /> : null;
}

function ActivePanel({ jobId, title }: { jobId: string; title: string }) {
  const status = useJobStatus(jobId, true);
  const [shown, setShown] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SHOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!shown) return null;
  return (
    <Card className="flex items-end gap-4 py-3">
      <div className="grid min-w-0 flex-1 gap-1">
        <p className="font-semibold">{title}</p>
        <ProgressLine value={status?.progress ?? null} label={status?.step ?? 'Başlatılıyor…'} />
      </div>
      <Button variant="outline" size="sm" onClick={() => void call('analizIs.iptal', { jobId })}>
        İptal et
      </Button>
    </Card>
  );
}
