import { type ReactNode, useState } from 'react';
import { withReadableDays } from '#shared/text/dates.ts';
import { classes } from '../classes.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '../primitives/popover.tsx';
import { EstimateMark } from './estimate-mark.tsx';
import {
  type FigureFormat,
  type FigureRecord,
  type FigureSource,
  formatFigureValue,
  formatFromUnit,
  isNegative,
  isNumericValue,
} from './format-figure.ts';
import { MissingChip } from './missing-chip.tsx';
import { ProvenancePopover } from './provenance-popover.tsx';

interface Props {
  value: FigureRecord;
  /** By default that of the figure's unit. */
  format?: FigureFormat;
  currency?: string;
  decimals?: number;
  /** Whether the figure opens its sources; by default when it has any. */
  provenance?: boolean;
  onOpenSource?(source: FigureSource): void;
  /** The list of sources was opened. */
  onSourcesOpened?(): void;
  align?: 'left' | 'right';
  className?: string;
}

const UNREADABLE = 'Değer sayı olarak okunamadığı için gösterilemedi.';

/** Shows a computed value with what there is to know of it. */
export function Figure({ value, align = 'right', className, ...display }: Props) {
  const figure = value.note ? { ...value, note: withReadableDays(value.note) } : value;
  const unreadable = figure.unit !== 'metin' && !isNumericValue(figure.value);
  const known = figure.value !== null && figure.status !== 'eksik';
  return (
    <span className={classes('flex min-w-0', align === 'right' ? 'justify-end' : 'justify-start', className)}>
      {known && !unreadable ? (
        <KnownFigure figure={figure} {...display} />
      ) : (
        <MissingChip
          note={figure.note ?? (known ? UNREADABLE : undefined)}
          missing={figure.missing}
          notCalculable={figure.notCalculable}
        />
      )}
    </span>
  );
}

type KnownProps = Omit<Props, 'value' | 'align' | 'className'> & { figure: FigureRecord };

function KnownFigure({
  figure,
  format,
  currency,
  decimals,
  provenance,
  onOpenSource,
  onSourcesOpened,
}: KnownProps) {
  const { value, unit, status, sources, note, missing } = figure;
  const [sourcesOpen, setSourcesOpen] = useState(false);
  const isText = unit === 'metin';
  const text = isText
    ? String(value)
    : formatFigureValue(value, format ?? formatFromUnit(unit), currency, decimals);
  const marked = (
    <span
      className={classes(
        'whitespace-nowrap tabular-nums',
        !isText && isNegative(value) && 'text-danger',
        status === 'tahmini' && 'pr-0.5 italic',
      )}
    >
      {status === 'tahmini' && (
        <span aria-hidden>
          <EstimateMark />
        </span>
      )}
      {text}
      {status === 'kismi' && (
        <span aria-hidden>
          *<span className="ml-1 inline-block size-1.5 rounded-full bg-warning align-middle" />
        </span>
      )}
      {status !== 'kesin' && (
        <span className="sr-only"> {status === 'kismi' ? 'Kısmi toplam' : 'Tahmini değer'}</span>
      )}
    </span>
  );
  const opensSources = provenance ?? sources.length > 0;
  return (
    <StatusTooltip text={statusText(figure)} hidden={sourcesOpen}>
      {opensSources ? (
        <ProvenancePopover
          sources={sources}
          note={note}
          missing={missing}
          onOpenSource={onOpenSource}
          onOpenChange={(open) => {
            setSourcesOpen(open);
            if (open) onSourcesOpened?.();
          }}
        >
          <button
            type="button"
            className="rounded-sm decoration-field-border decoration-dotted underline-offset-4 hover:underline"
          >
            {marked}
          </button>
        </ProvenancePopover>
      ) : (
        marked
      )}
    </StatusTooltip>
  );
}

function statusText({ status, note, missing = [] }: FigureRecord): string | null {
  if (status === 'kismi') return note ?? `Kısmi toplam: ${missing.join(', ')} eksik.`;
  if (status === 'tahmini') return note ?? 'Tahmini değer: varsayım veya yıllıklandırma içerir.';
  return null;
}

interface StatusTooltipProps {
  text: string | null;
  /** The list of sources is open and says the same. */
  hidden: boolean;
  children: ReactNode;
}

function StatusTooltip({ text, hidden, children }: StatusTooltipProps) {
  const [open, setOpen] = useState(false);
  if (!text) return children;
  return (
    <Tooltip open={open && !hidden} onOpenChange={setOpen}>
      <TooltipTrigger asChild>
        <span>{children}</span>
      </TooltipTrigger>
      <TooltipContent>{text}</TooltipContent>
    </Tooltip>
  );
}
