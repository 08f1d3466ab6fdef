import { isDecimal } from '../money/decimal.ts';
import { src } from '../money/source-ref.ts';
import { formatInteger } from '../text/display.ts';
import { type FigureDto, isFigure, toFigureDto, type WithFigureDtos } from './figure-dto.ts';

/** A total of thousands of records names its first ones; nobody reads on, and each costs its way to the window. */
const MOST_SOURCES = 50;
/** The id of the source that stands for those left out. */
const OTHER_SOURCES = 'diger-kaynaklar';

export const hasMoreSources = ({ sources }: Pick<FigureDto, 'sources'>): boolean =>
  sources.at(-1)?.id === OTHER_SOURCES;

function capSources(value: unknown, most: number): unknown {
  if (Array.isArray(value)) return value.map((item) => capSources(item, most));
  if (typeof value !== 'object' || value === null || isDecimal(value)) return value;
  if (!isFigure(value))
    return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, capSources(field, most)]));
  const more = value.sources.length - most;
  const rest = src('hesap', OTHER_SOURCES, `… ve ${formatInteger(more)} kaynak daha`);
  return toFigureDto(more > 0 ? { ...value, sources: [...value.sources.slice(0, most), rest] } : value);
}

/** As `figuresToDto`, for figures that may sum very many records. */
export function cappedFigures<T>(value: T, most?: number): WithFigureDtos<T>;
export function cappedFigures(value: unknown, most = MOST_SOURCES): unknown {
  return capSources(value, most);
}
