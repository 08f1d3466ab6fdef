import type { DecimalInput } from '#shared/money/decimal.ts';
import { BILGI_BEKLENIYOR, formatNumber, readDecimal } from '#shared/text/display.ts';
import { classes } from '../classes.ts';
import {
  type BandSegment,
  isWithin,
  markerPosition,
  positionOf,
  scaleDomain,
  thresholdsOf,
} from './band-positions.ts';
import { BAND_BG, BAND_META } from './bands.ts';

/** In per cent of the scale: less room than this and two labels would run into each other. */
const LABEL_ROOM = 7.5;
const isCrowded = (place: number, next: number) => next - place < LABEL_ROOM;

interface Props {
  value: DecimalInput | null;
  /** In the order in which they are drawn. */
  segments: readonly BandSegment[];
  formatValue?(value: DecimalInput): string;
  /** For a scale whose values aren't plain numbers, such as percentages. */
  formatThreshold?(value: DecimalInput): string;
  /** Whose thresholds these are: everyone's or the sector's. */
  thresholdSource: 'genel' | 'sektor';
  naceCode?: string;
  missingText?: string;
  className?: string;
}

/** Where a ratio stands among its bands. */
export function BandScale({
  value,
  segments,
  formatValue = (known) => formatNumber(known),
  formatThreshold = (bound) => formatNumber(bound),
  thresholdSource,
  naceCode,
  missingText = BILGI_BEKLENIYOR,
  className,
}: Props) {
  const thresholds = thresholdsOf(segments);
  const domain = scaleDomain(thresholds);
  const number = readDecimal(value)?.toNumber();
  const active = number === undefined ? undefined : segments.find((segment) => isWithin(number, segment));
  const place = (at: number) => positionOf(at, domain);

  return (
    <div className={classes('grid gap-1 text-xs', className)}>
      <div className="relative h-2.5 overflow-hidden rounded-full">
        {segments.map(({ band, from = domain.start, to = domain.end }) => (
          <div
            key={`${band}:${from}`}
            title={BAND_META[band].label}
            className={classes('absolute inset-y-0 opacity-80', BAND_BG[band])}
            style={{ left: `${place(from)}%`, width: `${place(to) - place(from)}%` }}
          />
        ))}
      </div>
      <div className="relative h-8 text-muted tabular-nums">
        {number !== undefined && (
          <span
            aria-hidden
            className="-translate-x-1/2 absolute top-0 text-ink leading-none"
            style={{ left: `${markerPosition(place(number))}%` }}
          >
            ▼
          </span>
        )}
        {thresholds.map((threshold, index) => (
          <span
            key={threshold}
            className={classes(
              'absolute bottom-0 whitespace-nowrap',
              isCrowded(place(threshold), place(thresholds[index + 1] ?? domain.end))
                ? '-translate-x-full'
                : '-translate-x-1/2',
            )}
            style={{ left: `${place(threshold)}%` }}
          >
            {formatThreshold(threshold)}
          </span>
        ))}
      </div>
      <div className="flex flex-wrap justify-between gap-x-4 text-muted">
        <span data-bant-deger={value === null ? 'yok' : 'var'}>
          Değer: <b className="text-ink tabular-nums">{value === null ? missingText : formatValue(value)}</b>
          {active && ` · ${BAND_META[active.band].symbol} ${BAND_META[active.band].label}`}
        </span>
        <span>
          {thresholdSource === 'genel' ? 'Genel eşik' : 'Sektör eşiği'}
          {naceCode && ` (NACE ${naceCode})`}
        </span>
      </div>
    </div>
  );
}
