// Phrases within the places of an article that a card changes.
import { foldChars } from '../../text/folding.ts';
import { bosluk } from '../gazete/belge/yazim.ts';
import { ibareAraliklari } from '../metin/ibareler.ts';
import type { Aralik } from './yerler.ts';

const LETTER = /[\p{L}\p{N}]/u;

/** "Bakanlık" is no phrase of "Bakanlıkça": that one has an amendment of its own. */
function standsAlone(text: string, { bas, bitis }: Aralik): boolean {
  const cutsWord = (before: string | undefined, behind: string | undefined) =>
    LETTER.test(before ?? '') && LETTER.test(behind ?? '');
  return !cutsWord(text[bas - 1], text[bas]) && !cutsWord(text[bitis - 1], text[bitis]);
}

/** "%10" and "% 10" are one rate. */
const patternOf = (phrase: string): RegExp =>
  new RegExp(phrase.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&').replace(/%\s*/g, '%\\s?'), 'g');

function occurrences(text: string, phrase: string, place: Aralik): Aralik[] {
  const found: Aralik[] = [];
  for (const { index, 0: words } of text.matchAll(patternOf(phrase))) {
    const hit = { bas: index, bitis: index + words.length };
    if (hit.bas < place.bas) continue;
    if (hit.bitis > place.bitis) break;
    if (standsAlone(text, hit) && hit.bas >= (found.at(-1)?.bitis ?? 0)) found.push(hit);
  }
  return found;
}

const within = ({ bas, bitis }: Aralik, others: readonly Aralik[]): boolean =>
  others.some((other) => other.bas <= bas && bitis <= other.bitis);

/**
 * As it is written; where it isn't, as it reads without regard to case and circumflexes. The notes of earlier changes
 * are no wording that a law could change.
 */
export function ibareYerleri(text: string, phrase: string, place: Aralik): Aralik[] {
  const wanted = bosluk(phrase);
  if (!wanted) return [];
  const notes = ibareAraliklari(text);
  const inWording = (hits: Aralik[]) => hits.filter((hit) => !within(hit, notes));
  const exact = inWording(occurrences(text, wanted, place));
  return exact.length ? exact : inWording(occurrences(foldChars(text), foldChars(wanted), place));
}

/** Without those that already stand in the new wording. */
export const eskiIbareYerleri = (
  text: string,
  old: string,
  current: string | null,
  place: Aralik,
): Aralik[] => {
  const changed = current ? ibareYerleri(text, current, place) : [];
  return ibareYerleri(text, old, place).filter((hit) => !within(hit, changed));
};

/** "“X” ibareleri": every occurrence is meant. Behind "“Y” ve" the plural may only count the phrases. */
export function cogulMu(source: string, phrase: string): boolean {
  const at = source.indexOf(`“${phrase}” ibareleri`);
  return at >= 0 && !/”\s*(?:,|ve|ile|veya)\s*$/.test(source.slice(0, at));
}
