/*
 * Sums, divides and subtracts figures so that the result carries the doubts of its parts. Each of
 * the three operations asks propagate for a status and the names of what is missing, and joins the
 * sources of the parts without merging them. It then builds its result through figure, partial or
 * missing. The functions keep no state and leave their inputs unchanged.
 */
import { type Decimal, ZERO } from './decimal.ts';
import {
  type Figure,
  type FigureStatus,
  type FigureUnit,
  figure,
  lackingText,
  missing,
  partial,
  STATUS_RANK,
} from './figure.ts';

export interface Propagation {
  status: FigureStatus;
  /** Names of the missing inputs, each once. */
  missing: string[];
}

/**
 * A missing part that names no inputs is known by its note or, if that is empty, by a general
 * placeholder. A value of zero is still an object and therefore truthy, so it counts as known.
 */
const namesOf = (part: Figure): readonly string[] => {
  if (part.missing?.length) return part.missing;
  return part.value ? [] : [part.note || 'bilinmeyen kaynak'];
};

const has = (parts: readonly Figure[], status: FigureStatus) => parts.some((part) => part.status === status);
const sourcesOf = (parts: readonly Figure[]) => parts.flatMap((part) => part.sources);

/** What a result built on these parts may claim to be. */
export function propagate(parts: readonly Figure[], partialAllowed: boolean): Propagation {
  const incomplete = parts.filter((part) => part.value === null || part.status === 'kismi');
  const names = [...new Set(incomplete.flatMap(namesOf))];
  // The length check matters because every() is true for an empty list: without it, a sum over no
  // parts would be missing instead of an exact zero.
  if (parts.length && parts.every((part) => part.value === null)) return { status: 'eksik', missing: names };
  if (incomplete.length) return { status: partialAllowed ? 'kismi' : 'eksik', missing: names };
  return { status: has(parts, 'tahmini') ? 'tahmini' : 'kesin', missing: [] };
}

/** "Cari oran hesaplanamadı: kur eksik." */
const notComputed = (label: string | undefined, reason: string) =>
  label ? `${label} hesaplanamadı: ${reason}` : reason.charAt(0).toLocaleUpperCase('tr') + reason.slice(1);

const lacking = (label: string | undefined, names: readonly string[]) =>
  notComputed(label, label && names.length ? lackingText(names) : 'kaynak eksik.');

export function combineSum(parts: readonly Figure[], unit?: FigureUnit, label?: string): Figure {
  const { status, missing: names } = propagate(parts, true);
  const sources = sourcesOf(parts);
  if (status === 'eksik') return missing(notComputed(label, 'kaynak veri yok.'), sources, names, unit);
  const total = parts.reduce<Decimal>((sum, { value }) => (value ? sum.plus(value) : sum), ZERO);
  // A partial part may name nothing. Then names is empty although the status is 'kismi', and
  // figure passes that status on without a note.
  return names.length ? partial(total, sources, names, unit) : figure(total, sources, { status, unit });
}

/** Unlike a sum, a quotient of partial values says nothing: it is missing. */
export function combineRatio(
  numerator: Figure,
  denominator: Figure,
  unit: FigureUnit = 'kat',
  label?: string,
): Figure {
  const parts = [numerator, denominator];
  const { missing: names } = propagate(parts, false);
  const sources = sourcesOf(parts);
  // A partial value is not null, so it needs its own check here.
  if (!numerator.value || !denominator.value || has(parts, 'kismi'))
    return missing(lacking(label, names), sources, names, unit);
  if (denominator.value.lessThanOrEqualTo(0))
    return missing(notComputed(label, 'payda sıfır veya uygun değil.'), sources, [], unit);
  const status = has(parts, 'tahmini') ? 'tahmini' : 'kesin';
  return figure(numerator.value.dividedBy(denominator.value), sources, { status, unit });
}

export function combineDiff(a: Figure, b: Figure, unit?: FigureUnit, label?: string): Figure {
  const parts = [a, b];
  const { status, missing: names } = propagate(parts, true);
  const sources = sourcesOf(parts);
  if (!a.value || !b.value) return missing(lacking(label, names), sources, names, unit);
  // Built with figure, not partial, so a partial difference gets no note about a partial total: 5
  // lacking 'stok' minus an estimated 2 is 3, 'kismi', with 'stok' still named.
  return figure(a.value.minus(b.value), sources, { status, unit, missing: names });
}

/** A value that rests on another is no surer than that one. */
export const noSurerThan = (basis: Figure, result: Figure): Figure =>
  result.value && STATUS_RANK[basis.status] > STATUS_RANK[result.status]
    ? {
        ...result,
        status: basis.status,
        note: [result.note, basis.note].filter(Boolean).join(' '),
        ...(basis.missing && { missing: basis.missing }),
      }
    : result;
