// Cuts a stored article, which has one paragraph or clause a line, into the part that a change speaks of.
import { foldChars } from '../../text/folding.ts';
import { bosluk } from '../gazete/belge/yazim.ts';

const MARKER = /^\s*(?:(?:ek|gecici|mukerrer)\s+)*madde\s+\d+/;
const MARKER_WITH_DASH = new RegExp(`${MARKER.source}(?:\\s*/\\s*[a-z](?![a-z]))?\\s*[-–—]\\s*`);
/** Titles stand on the lines above the marker. */
const MARKER_LINES = 3;

/** Without its title and its "MADDE 40 –". */
export function maddeIsaretiniSoy(article: string): { baslik: string | null; govde: string } {
  const lines = article.split('\n');
  const at = lines.slice(0, MARKER_LINES).findIndex((line) => MARKER.test(foldChars(line)));
  if (at < 0) return { baslik: null, govde: article.trim() };
  const marked = lines[at] ?? '';
  const [marker = ''] = MARKER_WITH_DASH.exec(foldChars(marked)) ?? [];
  return {
    baslik: lines.slice(0, at).join(' ').trim() || null,
    govde: [marked.slice(marker.length), ...lines.slice(at + 1)].join('\n').trim(),
  };
}

const linesBetween = (lines: readonly string[], start: number, end: number | undefined): string =>
  lines.slice(start, end).join('\n').trim();

/** A numbered paragraph, or the last one. */
export function fikraAyikla(article: string, no: number | null, last = false): string | null {
  const lines = article.split('\n');
  const markers = lines.flatMap((line, index) => {
    const number = /^\s*\(\s*(\d+)\s*\)/.exec(line)?.[1];
    return number ? [{ no: Number(number), index }] : [];
  });
  const wanted = last ? markers.length - 1 : markers.findIndex((marker) => marker.no === no);
  const start = markers[wanted];
  return start ? linesBetween(lines, start.index, markers[wanted + 1]?.index) : null;
}

/** "a)"; laws number some clauses instead, as "31)" or "5.". A mark may stand alone on its line. */
const LETTERED = /^(?:\(\d+\)|\p{L}\))/u;
const NUMBERED = /^(?:\(\d+\)|\d+[.)](?:\s|$))/;

function bent(lines: readonly string[], label: string): string | null {
  // Folded, (ğ) would be (g).
  const wanted = label.toLocaleLowerCase('tr');
  const isNumber = /^\d+$/.test(label);
  const marks = isNumber ? [`${label})`, `${label}. `] : [`${wanted})`];
  const start = lines.findIndex((line) =>
    marks.some((mark) => `${line.trim()} `.toLocaleLowerCase('tr').startsWith(mark)),
  );
  if (start < 0) return null;
  const next = lines.findIndex(
    (line, index) => index > start && (isNumber ? NUMBERED : LETTERED).test(line.trim()),
  );
  return linesBetween(lines, start, next < 0 ? undefined : next);
}

/** The clauses with these letters or numbers; none unless all of them are there. */
export function bentAyikla(text: string, labels: readonly string[]): string | null {
  const lines = text.split('\n');
  const found = labels.flatMap((label) => bent(lines, label) ?? []);
  return found.length === labels.length && found.length ? found.join('\n') : null;
}

export interface IbareBulgusu {
  /** The sentence of the first occurrence and its place in `tam`. */
  cumle: { metin: string; bas: number; bitis: number };
  adet: number;
  /** The text on one line. */
  tam: string;
}

export function ibareCumlesi(text: string, phrase: string): IbareBulgusu | null {
  const tam = bosluk(text);
  const folded = foldChars(tam);
  const wanted = foldChars(bosluk(phrase));
  const hit = wanted ? folded.indexOf(wanted) : -1;
  if (hit < 0) return null;
  const before = [...tam.slice(0, hit).matchAll(/[.;:] /g)].at(-1);
  const bas = before ? before.index + before[0].length : 0;
  // A phrase may itself end its sentence.
  const lastOfPhrase = hit + wanted.length - 1;
  const length = tam.slice(lastOfPhrase).search(/[.;:](?:\s|$)/);
  const bitis = length < 0 ? tam.length : lastOfPhrase + length + 1;
  return { cumle: { metin: tam.slice(bas, bitis), bas, bitis }, adet: folded.split(wanted).length - 1, tam };
}
