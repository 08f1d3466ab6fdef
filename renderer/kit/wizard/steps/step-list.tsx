import { classes } from '../../classes.ts';
import { StatusBadge } from '../../page/status-badge.tsx';
import type { Tone } from '../../page/tones.ts';
import type { StepStatus, StepSummary } from '../engine/progress.ts';

const STATUS_VIEW: Readonly<Record<StepStatus, { tone: Tone; label: string }>> = {
  bekliyor: { tone: 'neutral', label: 'Sırada' },
  hatali: { tone: 'warning', label: 'Tamamlanmalı' },
  eksik: { tone: 'info', label: 'Bilgi bekleniyor' },
  tamam: { tone: 'success', label: 'Tamam' },
};
const MOST_LINES = 6;

interface Props {
  steps: readonly StepSummary[];
  /** None while all steps stand on one page. */
  current: number | null;
  disabled: boolean;
  onSelect(step: number): void;
}

/** The steps with what has been filled in so far. */
export function StepList({ steps, current, disabled, onSelect }: Props) {
  return (
    <ol aria-label="Sihirbaz adımları" className="grid content-start gap-3">
      {steps.map(({ id, title, status, lines }, index) => (
        <li
          key={id}
          data-wizard-step-summary={id}
          aria-current={index === current ? 'step' : undefined}
          className={classes(
            'grid gap-1 border-l-2 pl-3',
            index === current ? 'border-accent' : 'border-border',
          )}
        >
          <div className="flex items-center justify-between gap-2">
            <button
              type="button"
              disabled={disabled || current === null}
              onClick={() => onSelect(index)}
              className={classes(
                'min-w-0 rounded-sm text-left enabled:hover:text-accent',
                index === current && 'font-semibold',
              )}
            >
              {index + 1}. {title}
            </button>
            <StatusBadge {...STATUS_VIEW[status]} />
          </div>
          {id !== 'sonuc' && <SummaryLines lines={lines} />}
        </li>
      ))}
    </ol>
  );
}

function SummaryLines({ lines }: { lines: readonly string[] }) {
  if (!lines.length) return null;
  return (
    <ul className="grid text-muted text-xs">
      {lines.slice(0, MOST_LINES).map((line) => (
        <li key={line} title={line} className="truncate">
          {line}
        </li>
      ))}
      {lines.length > MOST_LINES && <li>… ve {lines.length - MOST_LINES} satır daha</li>}
    </ul>
  );
}
