// The figures of the cross-check's sides, in lira and of its day.
import { type RecordedSide, totalOf } from '#engine/kaynak/cross-check.ts';
import { type Figure, missing, partial } from '#shared/money/figure.ts';
import { formatDate } from '#shared/text/dates.ts';

export const LIRA = 'TRY';

export const none = (note: string, name?: string) => missing(note, [], name ? [name] : [], 'para');
export const joined = (...notes: (string | false | null | undefined)[]) =>
  notes.filter(Boolean).join(' ') || undefined;

/** Adds up the lira parts; other currencies are named, and make the total partial. */
export function inLira(
  parts: readonly { currency: string; figure: Figure }[],
  label: string,
  noun: string,
  nothing: Figure,
): RecordedSide {
  const lira = parts.filter(({ currency }) => currency === LIRA).map((part) => part.figure);
  const foreign = [...new Set(parts.map(({ currency }) => currency))].filter((currency) => currency !== LIRA);
  const total = lira.length ? totalOf(lira, label) : nothing;
  if (!foreign.length) return { figure: total };
  const names = [...(total.missing ?? []), ...foreign.map((currency) => `${currency} ${noun}`)];
  return {
    figure:
      total.value && total.status !== 'tahmini' ? partial(total.value, total.sources, names, 'para') : total,
    note: `${foreign.join(', ')} ${noun} kur çevrimi yapılmadan toplama alınmadı.`,
  };
}

/** An amount of a later day agrees with the books or proves nothing. */
export const notOfTheDay = (total: Figure, asOf: string, what: string): Figure =>
  total.value && total.status !== 'tahmini'
    ? partial(
        total.value,
        total.sources,
        [...(total.missing ?? []), `${formatDate(asOf)} günündeki ${what}`],
        'para',
      )
    : total;
