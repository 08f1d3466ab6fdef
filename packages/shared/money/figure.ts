import { D, type Decimal, type DecimalInput } from './decimal.ts';
import type { SourceRef } from './source-ref.ts';

/** How sure a value is: exact, estimated, computed from the known parts only, or missing. */
export const FIGURE_STATUSES = ['kesin', 'tahmini', 'kismi', 'eksik'] as const;
export type FigureStatus = (typeof FIGURE_STATUSES)[number];

/** The higher the rank, the less sure the value. */
export const STATUS_RANK: Readonly<Record<FigureStatus, number>> = {
  kesin: 0,
  tahmini: 1,
  kismi: 2,
  eksik: 3,
};

export const FIGURE_UNITS = ['para', 'yuzde', 'kat', 'adet', 'puan', 'oran', 'gun', 'metin'] as const;
export type FigureUnit = (typeof FIGURE_UNITS)[number];

/** A computed value with its status and its sources. A missing value is none, never zero. */
export interface Figure {
  readonly value: Decimal | null;
  readonly status: FigureStatus;
  readonly sources: readonly SourceRef[];
  readonly unit?: FigureUnit;
  /** A sentence for the user: why the value is missing, or what it lacks. */
  readonly note?: string;
  /** Names of the missing inputs. */
  readonly missing?: readonly string[];
  /** Nothing is missing: the inputs allow no value, as a loss allows no share of the profit. */
  readonly notCalculable?: true;
}

interface FigureOptions {
  status?: FigureStatus | undefined;
  unit?: FigureUnit | undefined;
  note?: string | undefined;
  missing?: readonly string[] | undefined;
}

/** Nobody reads on; the records in doubt are named among the issues, too. */
const MOST_DOUBTS = 3;

/** A note with what is doubtful about the sources; sums of sums say it once. */
function withDoubts(note: string | undefined, sources: readonly SourceRef[]): string | undefined {
  const doubts = new Set(sources.flatMap(({ doubt }) => doubt ?? []));
  const added = [...doubts].slice(0, MOST_DOUBTS).filter((doubt) => !note?.includes(doubt));
  return [...(note ? [note] : []), ...added].join(' ') || undefined;
}

export function figure(
  value: DecimalInput,
  sources: readonly SourceRef[] = [],
  { status = 'kesin', unit, note: ownNote, missing }: FigureOptions = {},
): Figure {
  const isDoubtful = sources.some(({ doubt }) => doubt);
  const note = isDoubtful ? withDoubts(ownNote, sources) : ownNote;
  return {
    value: D(value),
    status: isDoubtful && status === 'kesin' ? 'tahmini' : status,
    sources,
    ...(unit && { unit }),
    ...(note && { note }),
    ...(missing?.length && { missing }),
  };
}

export const missing = (
  note: string,
  sources: readonly SourceRef[] = [],
  names: readonly string[] = [],
  unit?: FigureUnit,
): Figure => ({ value: null, status: 'eksik', sources, note, missing: names, ...(unit && { unit }) });

export const estimated = (
  value: DecimalInput,
  sources?: readonly SourceRef[],
  note?: string,
  unit?: FigureUnit,
): Figure => figure(value, sources, { status: 'tahmini', note, unit });

/** "kur, stok eksik."; a name that is a sentence already ("Ürün: Faiz oranı girilmedi.") says it itself. */
export function lackingText(names: readonly string[]): string {
  const plain = names.filter((name) => !name.endsWith('.'));
  const sentences = names.filter((name) => name.endsWith('.'));
  return [...(plain.length ? [`${plain.join(', ')} eksik.`] : []), ...sentences].join(' ');
}

export const partial = (
  value: DecimalInput,
  sources: readonly SourceRef[],
  names: readonly string[],
  unit?: FigureUnit,
  note = `Kısmi toplam: ${lackingText(names)}`,
): Figure => figure(value, sources, { status: 'kismi', missing: names, unit, note });
