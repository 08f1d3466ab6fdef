/*
 * Narrows the loaded versions to the rows on screen: first one per code unless history is wanted,
 * then the filters.
 */
import { oneOfEachCode } from '#shared/parametre/ledger/one-of-each-code.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { FilterValues } from '../../../app/context/url-filters.ts';

/** Whoever asks for a code or a state wants its past versions too; whoever asks for a day, only what applied on it. */
export function listedVersions(
  versions: readonly ParameterRecord[],
  { kod, kategori, durum, ara, gecmis }: FilterValues,
  day?: string,
): ParameterRecord[] {
  // Blank search text leaves no words, and every() on an empty list lets each version through.
  const words = normalizeForSearch(typeof ara === 'string' ? ara : '')
    .split(/\s+/)
    .filter(Boolean);
  // A conflict may stand for its code only if that code has no current version.
  const inForce = new Set(versions.filter(({ isCurrent }) => isCurrent).map(({ code }) => code));
  return (
    kod || durum || gecmis
      ? versions
      : oneOfEachCode(
          versions,
          ({ code, isCurrent, conflict }) => isCurrent || (conflict && !inForce.has(code)),
        )
  ).filter((version) => {
    // Dates compare as text, both ends included: a conflict from 2026-01-01 without an end passes
    // for 2026-03-01.
    const { isCurrent, conflict, validFrom, effectiveTo } = version;
    if (
      (day && !isCurrent && !(conflict && validFrom <= day && (!effectiveTo || effectiveTo >= day))) ||
      (kod && version.code !== kod) ||
      (kategori && version.category !== kategori) ||
      (durum && version.stateKind !== durum)
    )
      return false;
    // All words must occur, in any order.
    const text = words.length ? normalizeForSearch(`${version.code} ${version.name} ${version.basis}`) : '';
    return words.every((word) => text.includes(word));
  });
}
