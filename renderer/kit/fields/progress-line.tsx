import { useId } from 'react';
import { Progress } from '../primitives/progress.tsx';

/** How much of the bar shows while nobody knows how far the work is. */
const UNKNOWN_PERCENT = 15;

interface Props {
  /** 0 to 1; null while it isn't known. */
  value: number | null;
  label: string;
}

export function ProgressLine({ value, label }: Props) {
  const labelId = useId();
  const percent = value === null ? null : Math.round(value * 100);
  return (
    <div aria-live="polite" className="grid gap-1.5 text-sm">
      <div className="flex justify-between gap-4">
        <span id={labelId} className="min-w-0">
          {label}
        </span>
        {percent !== null && <span className="text-muted tabular-nums">%{percent}</span>}
      </div>
      <Progress
        value={percent ?? UNKNOWN_PERCENT}
        aria-labelledby={labelId}
        aria-valuetext={percent === null ? 'Sürüyor' : undefined}
        className={percent === null ? 'animate-pulse' : undefined}
      />
    </div>
  );
}
