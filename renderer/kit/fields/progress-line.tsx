import { useId } from 'react';
import { classes } from '../classes.ts';

/** How much of the bar shows while nobody knows how far the work is. */
const UNKNOWN_SHARE = 0.15;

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
      <div
        role="progressbar"
        aria-labelledby={labelId}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent ?? undefined}
        className="h-1.5 overflow-hidden rounded-full bg-hover"
      >
        <div
          className={classes(
            'h-full rounded-full bg-accent transition-[width]',
            percent === null && 'animate-pulse',
          )}
          style={{ width: `${percent ?? UNKNOWN_SHARE * 100}%` }}
        />
      </div>
    </div>
  );
}
