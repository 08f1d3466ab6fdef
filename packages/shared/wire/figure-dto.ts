/*
 * Converts figures between their decimal form and a plain form whose decimals are text, which can
 * be stored or sent to another process. The schemas describe the plain form, paired functions
 * convert a single figure or source each way, and mapFigures applies a conversion to the figures
 * anywhere inside a result. The capped variants use the same walk but shorten long source lists
 * first.
 */
import { z } from 'zod';
import { D, type Decimal, decimalText, isDecimal } from '../money/decimal.ts';
import { FIGURE_STATUSES, FIGURE_UNITS, type Figure } from '../money/figure.ts';
import type { SourceRef } from '../money/source-ref.ts';

export const sourceRefDtoSchema = z.object({
  kind: z.string(),
  id: z.string(),
  label: z.string(),
  amount: z.string().optional(),
  date: z.string().optional(),
  table: z.string().optional(),
});
export type SourceRefDto = z.output<typeof sourceRefDtoSchema>;

/** A figure as it crosses between the processes and is stored in results: its decimals are text. */
export const figureDtoSchema = z.object({
  value: z.string().nullable(),
  status: z.enum(FIGURE_STATUSES),
  sources: z.array(sourceRefDtoSchema),
  unit: z.enum(FIGURE_UNITS).optional(),
  note: z.string().optional(),
  missing: z.array(z.string()).optional(),
  notCalculable: z.literal(true).optional(),
});
export type FigureDto = z.output<typeof figureDtoSchema>;

/**
 * An amount of zero is kept, since a decimal object is truthy whatever its value.
 */
export const toSourceRefDto = ({ kind, id, label, amount, date, table }: SourceRef): SourceRefDto => ({
  kind,
  id,
  label,
  ...(amount && { amount: decimalText(amount) }),
  ...(date && { date }),
  ...(table && { table }),
});

/**
 * The amount is text here, and "0" is a non-empty string, so a zero survives the way back too.
 */
export const fromSourceRefDto = ({ kind, id, label, amount, date, table }: SourceRefDto): SourceRef => ({
  kind,
  id,
  label,
  ...(amount && { amount: D(amount) }),
  ...(date && { date }),
  ...(table && { table }),
});

export const toFigureDto = ({
  value,
  status,
  sources,
  unit,
  note,
  missing,
  notCalculable,
}: Figure): FigureDto => ({
  value: decimalText(value),
  status,
  sources: sources.map(toSourceRefDto),
  ...(unit && { unit }),
  ...(note && { note }),
  ...(missing && { missing: [...missing] }),
  ...(notCalculable && { notCalculable }),
});

export const fromFigureDto = ({
  value,
  status,
  sources,
  unit,
  note,
  missing,
  notCalculable,
}: FigureDto): Figure => ({
  value: value === null ? null : D(value),
  status,
  sources: sources.map(fromSourceRefDto),
  ...(unit && { unit }),
  ...(note && { note }),
  ...(missing && { missing: [...missing] }),
  ...(notCalculable && { notCalculable }),
});

/**
 * Goes by field names alone, so a converted figure matches as well; a result should pass through
 * the conversion once.
 */
export const isFigure = (value: object): value is Figure =>
  'value' in value && 'status' in value && 'sources' in value;

/**
 * Figures are tested before other objects, and decimals outside a figure keep their type, in the
 * same way as mapFigures treats the values.
 */
export type WithFigureDtos<T> = T extends Figure
  ? FigureDto
  : T extends Decimal
    ? T
    : T extends object
      ? { -readonly [Key in keyof T]: WithFigureDtos<T[Key]> }
      : T;

function mapFigures<T>(value: T, toDto: (figure: Figure) => FigureDto): WithFigureDtos<T>;
function mapFigures(value: unknown, toDto: (figure: Figure) => FigureDto): unknown {
  if (Array.isArray(value)) return value.map((item) => mapFigures(item, toDto));
  // Decimals must be returned before the last step, which would take them apart into their fields.
  if (typeof value !== 'object' || value === null || isDecimal(value)) return value;
  if (isFigure(value)) return toDto(value);
  // Rebuilds an object from its own enumerable fields, so a Date or a Map would come out empty;
  // results should hold plain records.
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, mapFigures(field, toDto)]));
}

/** A result with its figures in the form in which they cross to the window and are stored. */
export const figuresToDto = <T>(value: T): WithFigureDtos<T> => mapFigures(value, toFigureDto);

/** Nobody reads further down a figure's list of sources. */
const MOST_SOURCES = 50;

/** Of any number of sources the first ones, then one line that counts the rest. */
export function cappedSources(sources: readonly SourceRef[]): readonly SourceRef[] {
  const rest = sources.length - MOST_SOURCES;
  // A single surplus source is listed itself, as the counting line would take just as much room:
  // 51 sources stay 51, while 52 become 50 and "2 kaynak daha".
  if (rest <= 1) return sources;
  const others = { kind: 'hesap', id: 'diger-kaynaklar', label: `${rest} kaynak daha` } as const;
  return [...sources.slice(0, MOST_SOURCES), others];
}

/** For a total of any number of records. */
export const toCappedFigureDto = (figure: Figure): FigureDto =>
  toFigureDto({ ...figure, sources: cappedSources(figure.sources) });

export const figuresToCappedDto = <T>(value: T): WithFigureDtos<T> => mapFigures(value, toCappedFigureDto);
