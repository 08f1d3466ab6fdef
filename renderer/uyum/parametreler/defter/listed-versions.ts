import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { FilterValues } from '../../../app/context/url-filters.ts';

/** The version in force of each code; of a code that has none today, its latest. */
const oneOfEachCode = (versions: readonly ParameterRecord[]) =>
  [...Map.groupBy(versions, ({ code }) => code).values()].flatMap(
    (ofCode) =>
      ofCode.find(({ isCurrent }) => isCurrent) ??
      ofCode.find(({ status }) => status !== 'pasif') ??
      ofCode.slice(0, 1),
  );

/** Whoever asks for a code or a state wants its past versions too. */
export function listedVersions(
  versions: readonly ParameterRecord[],
  { kod, kategori, durum, ara, gecmis }: FilterValues,
): ParameterRecord[] {
  const words = normalizeForSearch(typeof ara === 'string' ? ara : '')
    .split(/\s+/)
    .filter(Boolean);
  return (kod || durum || gecmis ? versions : oneOfEachCode(versions)).filter((version) => {
    if (
      (kod && version.code !== kod) ||
      (kategori && version.category !== kategori) ||
      (durum && version.stateKind !== durum)
    )
      return false;
    const text = words.length ? normalizeForSearch(`${version.code} ${version.name} ${version.basis}`) : '';
    return words.every((word) => text.includes(word));
  });
}
