/*
 * Lists the wizard's steps with a number, a status badge and a short extract of what was entered.
 * The summaries come ready from the caller, as does the current position, and a click only reports
 * the chosen index. The same list serves the one-page mode, where current is null and it can be
 * read but not used to move.
 */
import { classes } from '../../classes.ts';
import { StatusBadge } from '../../page/status-badge.tsx';
import type { Tone } from '../../page/tones.ts';
import { StepBadge } from '../../steps/stepper.tsx';
import type { StepStatus, StepSummary } from '../engine/progress.ts';

/**
 * The badge at the right of each step. It is independent of the numbered badge, which tells only
 * active, done or ahead.
 */
const STATUS_VIEW: Readonly<Record<StepStatus, { tone: Tone; label: string }>> = {
  bekliyor: { tone: 'neutral', label: 'Sırada' },
  hatali: { tone: 'warning', label: 'Tamamlanmalı' },
  eksik: { tone: 'info', label: 'Bilgi bekleniyor' },
  tamam: { tone: 'success', label: 'Tamam' },
};
/**
 * Six lines stand in full number. With eight, six are drawn and the last row reads '… ve 2 satır
 * daha'.
 */
const MOST_LINES = 6;

interface Props {
  steps: readonly StepSummary[];
  /** None while all steps stand on one page. */
  current: number | null;
  disabled: boolean;
  /**
   * Gets the position counted from 0, while the user sees it counted from 1: a click on step 3
   * reports 2.
   */
  onSelect(step: number): void;
}

/** The steps with what has been filled in so far. */
export function StepList({ steps, current, disabled, onSelect }: Props) {
  // Being current wins over being done, so a completed step that is open shows as active. With
  // current null no index matches: no step is active and the buttons are disabled. The step
  // 'sonuc' never shows lines.
  return (
    <ol aria-label="Sihirbaz adımları" className="grid content-start gap-3">
      {steps.map(({ id, title, status, lines }, index) => (
        <li
          key={id}
          data-wizard-step-summary={id}
          aria-current={index === current ? 'step' : undefined}
          className="grid grid-cols-1 gap-1"
        >
          <div className="flex items-center gap-2">
            <StepBadge
              number={index + 1}
              state={index === current ? 'active' : status === 'tamam' ? 'done' : 'ahead'}
            />
            <button
              type="button"
              disabled={disabled || current === null}
              onClick={() => onSelect(index)}
              className={classes(
                'min-w-0 flex-1 rounded-sm text-left enabled:hover:text-accent',
                index === current && 'font-semibold',
              )}
            >
              <span className="sr-only">{index + 1}.</span> {title}
            </button>
            <StatusBadge {...STATUS_VIEW[status]} />
          </div>
          {id !== 'sonuc' && <SummaryLines lines={lines} />}
        </li>
      ))}
    </ol>
  );
}

/**
 * Each line is cut to the width of the column, so its title attribute holds the whole text.
 */
function SummaryLines({ lines }: { lines: readonly string[] }) {
  if (!lines.length) return null;
  return (
    <ul className="grid pl-8 text-muted text-xs">
      {lines.slice(0, MOST_LINES).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text may stand twice
        <li key={index} title={line} className="truncate">
          {line}
        </li>
      ))}
      {lines.length > MOST_LINES && <li>… ve {lines.length - MOST_LINES} satır daha</li>}
    </ul>
  );
}
