import { useState } from 'react';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { useZvEvent } from '#renderer/app/api/hooks.ts';
import { BACKUP_STAGE_LABELS, type BackupProgress } from '#shared/yedek/stages.ts';

/** How far the running backup or restore is; drawn while one runs. */
export function BackupProgressLine() {
  const [progress, setProgress] = useState<BackupProgress | null>(null);
  // The main process sends nothing else under this name.
  useZvEvent('backup.progress', (payload) => setProgress(payload as BackupProgress));
  return (
    <ProgressLine
      value={progress && progress.percent / 100}
      label={progress ? BACKUP_STAGE_LABELS[progress.stage] : 'Hazırlanıyor'}
    />
  );
}
