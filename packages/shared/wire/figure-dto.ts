import { D, decimalText } from '../money/decimal.ts';
import type { Figure } from '../money/figure.ts';
import type { SourceRef } from '../money/source-ref.ts';

export type SourceRefDto = Omit<SourceRef, 'amount'> & { amount?: string };

/** A figure as it crosses between the processes and is stored in results: its decimals are text. */
export type FigureDto = Omit<Figure, 'value' | 'sources' | 'missing'> & {
  value: string | null;
  sources: SourceRefDto[];
  missing?: string[];
};

export const toSourceRefDto = ({ kind, id, label, amount, date, table }: SourceRef): SourceRefDto => ({
  kind,
  id,
  label,
  ...(amount && { amount: decimalText(amount) }),
  ...(date && { date }),
  ...(table && { table }),
});

const fromSourceRefDto = ({ kind, id, label, amount, date, table }: SourceRefDto): SourceRef => ({
  kind,
  id,
  label,
  ...(amount && { amount: D(amount) }),
  ...(date && { date }),
  ...(table && { table }),
});

export const toFigureDto = ({ value, status, sources, unit, note, missing }: Figure): FigureDto => ({
  value: decimalText(value),
  status,
  sources: sources.map(toSourceRefDto),
  ...(unit && { unit }),
  ...(note && { note }),
  ...(missing && { missing: [...missing] }),
});

export const fromFigureDto = ({ value, status, sources, unit, note, missing }: FigureDto): Figure => ({
  value: value === null ? null : D(value),
  status,
  sources: sources.map(fromSourceRefDto),
  ...(unit && { unit }),
  ...(note && { note }),
  ...(missing && { missing: [...missing] }),
});
