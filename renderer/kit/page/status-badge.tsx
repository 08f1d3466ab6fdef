/*
 * Draws a small pill whose text, symbol and colours come either from a tone or from a band's entry
 * in the shared table. Where both are given, the band's symbol and classes win over the tone's.
 */
import { ShieldAlertIcon } from 'lucide-react';
import { classes } from '../classes.ts';
import { BAND_META, type BandKey } from '../figures/bands.ts';
import { TONE_CLASS, TONE_SYMBOL, type Tone } from './tones.ts';

interface Props {
  label?: string;
  tone?: Tone;
  /** Stands for a label, a symbol and colours of its own. */
  band?: BandKey;
  description?: string;
  hideSymbol?: boolean;
  className?: string;
}

export function StatusBadge({ label, tone = 'neutral', band, description, hideSymbol, className }: Props) {
  const meta = band && BAND_META[band];
  // An explicit label beats the band's own, so a caller can reword a badge and keep the band's
  // look; with neither, the text is empty.
  const text = label ?? meta?.label ?? '';
  // The tone is only the fallback here: a band with a symbol shows it whatever tone was passed.
  const symbol = meta?.symbol ?? TONE_SYMBOL[tone];
  return (
    <span
      role="status"
      aria-label={description ? `${text}: ${description}` : text}
      title={description}
      className={classes(
        'inline-flex h-6 max-w-full shrink-0 items-center gap-1.5 whitespace-nowrap rounded-full border px-2.5 font-medium text-xs',
        meta?.className ?? TONE_CLASS[tone],
        className,
      )}
    >
      {!hideSymbol && tone === 'system' && !meta && <ShieldAlertIcon aria-hidden className="size-3.5" />}
      {!hideSymbol && symbol && (
        <span aria-hidden data-ornament>
          {symbol}
        </span>
      )}
      <span className="truncate">{text}</span>
    </span>
  );
}
