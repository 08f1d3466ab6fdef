import { isDecimal } from '../money/decimal.ts';
import { src } from '../money/source-ref.ts';
import { formatInteger } from '../text/display.ts';
import { isFigure, toFigureDto, type WithFigureDtos } from './figure-dto.ts';

/** A total of thousands of records names its first ones; nobody reads on, and each costs its way to the window. */
const MOST_SOURCES = 50;

function capSources(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(capSources);
  if (typeof value !== 'object' || value === null || isDecimal(value)) return value;
  if (!isFigure(value))
    return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, capSources(field)]));
  const more = value.sources.length - MOST_SOURCES;
  const rest = src('hesap', 'diger-kaynaklar', `… ve ${formatInteger(more)} kaynak daha`);
  return toFigureDto(
    more > 0 ? { ...value, sources: [...value.sources.slice(0, MOST_SOURCES), rest] } : value,
  );
}

/** As `figuresToDto`, for figures that may sum very many records. */
export function cappedFigures<T>(value: T): WithFigureDtos<T>;
export function cappedFigures(value: unknown): unknown {
  return capSources(value);
}
