/*
 * Draws the use of a limit as a bar with marks at the warning and breach thresholds. The same
 * scale places the fill and both marks, so they can be compared by eye.
 */
import { classes } from '#kit/classes.ts';
import { USAGE_BAND_LABELS, type UsageBand } from '#shared/banka/limit/thresholds.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';

const FILLS = { normal: 'bg-success', uyari: 'bg-warning', asim: 'bg-danger' } as const;

/** Leaves room to show by how much a limit is exceeded. */
const HEADROOM = 1.2;

interface Props {
  /** 1 is the whole limit. */
  ratio: number | null;
  /**
   * Null when the usage could not be rated; the fill is then grey and the spoken text says that
   * information is awaited.
   */
  band: UsageBand | null;
  warn: number;
  breach: number;
  label: string;
}

export function UsageBar({ ratio, band, warn, breach, label }: Props) {
  // The scale ends above the whole limit or the breach threshold, whichever is higher. A breach of
  // 0.9 gives 1.2, so a ratio of 0.6 fills 50%.
  const end = HEADROOM * Math.max(breach, 1);
  // Clamped to the scale, so a ratio of 1.5 fills the bar without running out of it.
  const placeOf = (value: number) => `${(Math.min(Math.max(value, 0), end) / end) * 100}%`;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a meter element can't hold the marks of its thresholds
    <div
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={Math.round(end * 100)}
      aria-valuenow={ratio === null ? undefined : Math.round(ratio * 100)}
      aria-valuetext={
        ratio !== null && band
          ? `${Math.round(ratio * 1000) / 10}% · ${USAGE_BAND_LABELS[band]}`
          : BILGI_BEKLENIYOR
      }
      className="relative h-2 w-28 rounded-full bg-hover"
    >
      <div
        className={classes('h-full rounded-full', band ? FILLS[band] : 'bg-muted')}
        style={{ width: placeOf(ratio ?? 0) }}
      />
      <div className="absolute -inset-y-0.5 w-px bg-field-border" style={{ left: placeOf(warn) }} />
      <div className="absolute -inset-y-0.5 w-px bg-ink" style={{ left: placeOf(breach) }} />
    </div>
  );
}
