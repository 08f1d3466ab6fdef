/*
 * Draws a usage ratio as a percentage over a bar, with the band's badge and a marker at the
 * warning ratio.
 */
import { classes } from '#kit/classes.ts';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { USAGE_BAND_LABELS, type UsageBand } from '#shared/banka/limit/thresholds.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

const LOOKS = {
  normal: { tone: 'success', bar: 'bg-success' },
  uyari: { tone: 'warning', bar: 'bg-warning' },
  asim: { tone: 'danger', bar: 'bg-danger' },
} as const;

/**
 * Ratio to CSS width, held between 0 and 100 percent so that bar and marker stay on the track. 0.8
 * gives 80%; 1.25 gives 100%, while the figure above still shows the true value.
 */
const widthOf = (ratio: string) => `${Math.min(Math.max(Number(ratio), 0), 1) * 100}%`;

interface Props {
  usage: FigureDto;
  band: UsageBand | null;
  /** Where the marker stands. */
  warnRatio: string;
}

export function UsageBar({ usage, band, warnRatio }: Props) {
  const figure = <Figure value={usage} format="percent" align="left" />;
  // Without a value there is no bar: an empty track would look like a usage of zero. A value
  // without a band keeps the bar, in the accent colour and without a badge.
  if (usage.value === null) return figure;
  return (
    <div className="grid w-44 gap-1 py-1.5">
      <div className="flex items-center justify-between gap-2">
        {figure}
        {band && <StatusBadge label={USAGE_BAND_LABELS[band]} tone={LOOKS[band].tone} />}
      </div>
      <div aria-hidden className="relative h-1.5 rounded-full bg-hover">
        <div
          className={classes('h-full rounded-full', band ? LOOKS[band].bar : 'bg-accent')}
          style={{ width: widthOf(usage.value) }}
        />
        <div className="-top-0.5 absolute h-2.5 w-px bg-ink" style={{ left: widthOf(warnRatio) }} />
      </div>
    </div>
  );
}
