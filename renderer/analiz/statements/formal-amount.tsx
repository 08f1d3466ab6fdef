/*
 * Prints the amounts and row notes of the formal statements. An amount takes one of three ways: a
 * dash when there is no figure, the ordinary Figure, or parentheses for a negative deduction.
 */
import { InfoIcon } from 'lucide-react';
import { EstimateMark } from '#kit/figures/estimate-mark.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { ProvenancePopover } from '#kit/figures/provenance-popover.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';
import { EMPTY_VALUE, formatMoney, readDecimal } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

interface Props {
  figure: FigureDto | null;
  /** The item takes something off: the published form prints it in parentheses instead of with a minus. */
  deduction: boolean;
}

export function ResmiTutar({ figure, deduction }: Props) {
  if (!figure)
    return (
      <span title="Bu kalemde tutar yok." className="text-muted">
        <span aria-hidden>{EMPTY_VALUE}</span>
        <span className="sr-only">Tutar yok</span>
      </span>
    );
  const value = readDecimal(figure.value);
  // Parentheses already stand for the minus, so they are kept for amounts that really are
  // negative: a deduction of −250 prints as 250 in parentheses, one of +250 as an ordinary amount.
  // Unreadable and missing figures are left to Figure too.
  if (!value || figure.status === 'eksik' || !deduction || !value.isNegative())
    return <Figure value={figure} format="money" />;
  const isEstimated = figure.status === 'tahmini';
  // Screen readers get words in place of the parentheses, which they may not read out; the visible
  // part is hidden from them so the amount isn't read twice.
  const text = (
    <span className={isEstimated ? 'italic' : undefined}>
      <span aria-hidden>
        {isEstimated && <EstimateMark />}({formatMoney(value.abs())})
      </span>
      <span className="sr-only">
        {formatMoney(value.abs())} indirim kalemi, eksi tutar{isEstimated && ', tahmini'}
      </span>
    </span>
  );
  // With no sources to list, the amount stays plain text instead of a button.
  if (!figure.sources.length) return text;
  return (
    <ProvenancePopover sources={figure.sources} note={figure.note} missing={figure.missing}>
      <button
        type="button"
        className="rounded-sm decoration-field-border decoration-dotted underline-offset-4 hover:underline"
      >
        {text}
      </button>
    </ProvenancePopover>
  );
}

/**
 * A real button, so the note can be reached by keyboard; its hidden text carries the whole note as
 * well.
 */
export function RowNote({ note }: { note: string }) {
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <button type="button" className="ml-1.5 rounded-sm align-[-2px] text-info">
          <InfoIcon aria-hidden className="size-3.5" />
          <span className="sr-only">Açıklama: {note}</span>
        </button>
      </TooltipTrigger>
      <TooltipContent>{note}</TooltipContent>
    </Tooltip>
  );
}
