// Where in a stored article a change card's place is. Older laws number neither paragraphs nor sentences.
import { foldChars } from '../../text/folding.ts';
import { cumlelereAyir } from '../gazete/hukum/cumleler.ts';
import { siralariOku } from '../gazete/kart/siralar.ts';
import { ibareAraliklari, ibareleriCikar, yururlukIbareleri } from '../metin/ibareler.ts';
import { bentAyikla } from '../metin/madde-metni.ts';

/** From the first character to behind the last one. */
export interface Aralik {
  bas: number;
  bitis: number;
}

/** The parts of `Konum` that say where in an article a change is. */
export interface MaddeIciYer {
  fikra: string | null;
  bentler: readonly string[];
  parca: string | null;
}

export const BUTUN_MADDE: MaddeIciYer = { fikra: null, bentler: [], parca: null };

/** "a)", "(a)", "12)", "5.", "–" */
const CLAUSE = /^(?:\(?\p{L}{1,2}\)|\(?\d{1,3}\)|\d{1,3}\.(?:\s|$)|[-–—•])/u;
export const bentIleBaslar = (text: string): boolean => CLAUSE.test(text);
/** Some texts print a clause's letter or number on a line of its own. */
const BARE_MARK = /^(?:\(?\p{L}{1,2}\)|\(?\d{1,3}\)|\d{1,3}\.|[-–—•])$/u;

const NUMBERED = /^\(\s*(\d{1,3})\s*\)/;

interface Satir extends Aralik {
  metin: string;
  /** Only notes of changes that took its text away stand there. */
  kalkmis: boolean;
}

/** "(4)" alone on a line, with no "(3)" above it, is a footnote's mark. */
function dipnotIsaretiMi(line: string, text: string): boolean {
  const no = Number(/^\((\d{1,3})\)$/.exec(line)?.[1]);
  return no > 0 && !text.split('\n').some((other) => other.trim().startsWith(`(${no === 1 ? 2 : no - 1})`));
}

/** Without notes and the marks of footnotes. */
const sozleri = (text: string): string =>
  ibareleriCikar(text)
    .replace(/\[\d{1,3}\]/g, '')
    .trim();

/** A note that was broken over two printed lines is still one; every place stays what it is. */
const notlariBirlestir = (text: string): string =>
  ibareAraliklari(text).reduce(
    (joined, { bas, bitis }) =>
      joined.slice(0, bas) + joined.slice(bas, bitis).replaceAll('\n', ' ') + joined.slice(bitis),
    text,
  );

/**
 * The lines with a text, each with the notes that stand alone above it. What a note at the head says of the whole
 * article belongs to no line.
 */
function satirlar(text: string): Satir[] {
  const lines: Satir[] = [];
  let end = -1;
  let notes: Pick<Satir, 'bas' | 'metin'> | null = null;
  for (const line of notlariBirlestir(text).split('\n')) {
    const bas = end + 1;
    end = bas + line.length;
    const own = line.trim();
    if (!own) continue;
    const whole: Pick<Satir, 'bas' | 'metin'> = notes
      ? { bas: notes.bas, metin: `${notes.metin} ${own}` }
      : { bas, metin: own };
    notes = null;
    if (sozleri(own) && !dipnotIsaretiMi(own, text)) {
      lines.push({ ...whole, bitis: end, kalkmis: false });
      continue;
    }
    const last = yururlukIbareleri(own).at(-1);
    const above = lines.at(-1);
    // Footnotes' marks alone belong to what stands above them.
    if (!last && above) {
      above.bitis = end;
      continue;
    }
    const ofArticle = !lines.length && !last?.kapsam;
    if (last?.tur === 'mulga' || last?.tur === 'iptal') {
      if (!ofArticle) lines.push({ ...whole, bitis: end, kalkmis: true });
    } else if (!ofArticle) notes = whole;
  }
  return lines;
}

/** The note of a sentence or phrase at a line's end: what it speaks of follows on the next line. */
const OPEN_NOTE =
  /\((?:ek|degisik|yeniden duzenleme)[^:()]*\b(?:cumle|hukum|ibare)[^:()]*:[^()]*\)\s*(?:\[\d{1,3}\]\s*)*$/;

/** The mark of words that a law took away, at the end. */
const LEFT_OUT = /\s*\(…\)(?:\s*\d{1,3})?$/;

/** Some texts print a footnote's number without brackets. */
const ENDS_SENTENCE = /(?:(?<!\d)\.|[!?"”’)])(?:\s*\d{1,3})?$/;

/** What a line is to the paragraph before it; "unsure" where the text itself doesn't tell. */
type SatirRolu = 'new' | 'same' | 'unsure';

function roleOf({ metin: line, kalkmis }: Satir, before: readonly string[]): SatirRolu {
  const previous = before.at(-1) ?? '';
  if (BARE_MARK.test(previous) || OPEN_NOTE.test(foldChars(previous))) return 'same';
  const [, scope = '', note] =
    /^\((?:ek|degisik|yeniden duzenleme|mulga|iptal)([^:()]*)\b(fikra|paragraf|bent|cumle|hukum)/.exec(
      foldChars(line),
    ) ?? [];
  // A paragraph's first sentence begins it.
  if (note && note !== 'fikra' && !(note === 'cumle' && /\b(?:birinci|ilk)\b/.test(scope))) return 'same';
  // Repealed paragraphs are counted by some amending laws and not by others.
  if (kalkmis) return 'unsure';
  if (note === 'fikra') return 'new';
  const words = sozleri(line);
  if (bentIleBaslar(words) || /^\p{Ll}/u.test(words) || /[:;,]$/.test(sozleri(previous))) return 'same';
  const said = before.map(sozleri).findLast(Boolean) ?? '';
  const kept = said.replace(LEFT_OUT, '');
  // Some texts break a sentence behind words that were left out; others forget the full stop.
  if (kept && !ENDS_SENTENCE.test(kept)) return kept === said ? 'unsure' : 'same';
  // Behind a list, a line may close its last clause or be a paragraph of its own.
  return before.some((one) => bentIleBaslar(sozleri(one))) ? 'unsure' : 'new';
}

interface Fikra extends Aralik {
  /** The number printed before it. */
  no: number | null;
}

/** `unsureIsNew` chooses between the two ways in which a text may be read. */
function fikralar(text: string, unsureIsNew: boolean): Fikra[] {
  const lines = satirlar(text);
  const numberOf = ({ metin }: Satir) => Number(NUMBERED.exec(sozleri(metin))?.[1]);
  const numbered = lines[0] !== undefined && numberOf(lines[0]) > 0;
  const found: Fikra[] = [];
  let own: string[] = [];
  for (const line of lines) {
    const { metin, bas, bitis, kalkmis } = line;
    const no = numbered ? numberOf(line) : Number.NaN;
    const read = roleOf(line, own);
    const role = no > 0 ? 'new' : numbered && !kalkmis ? 'same' : read;
    const last = found.at(-1);
    if (!last || role === 'new' || (role === 'unsure' && unsureIsNew && !numbered)) {
      found.push({ no: numbered ? no : null, bas, bitis });
      own = [metin];
    } else {
      // A note that nothing is left of belongs to no paragraph.
      if (role === 'same' || !kalkmis) last.bitis = bitis;
      own.push(metin);
    }
  }
  return found;
}

/**
 * Some laws print the numbers of their paragraphs as "1." or "1)", like those of clauses: only a place that names a paragraph
 * by its number tells which they are. None where they don't count through the article.
 */
function noktaliFikralar(text: string): Fikra[] | null {
  const found: Fikra[] = [];
  for (const { metin, bas, bitis } of satirlar(text)) {
    const no = Number(/^(\d{1,2})[.)](?:\s|$)/.exec(sozleri(metin))?.[1]);
    const last = found.at(-1);
    if (no === found.length + 1) found.push({ no, bas, bitis });
    else if (last && no !== 1) last.bitis = bitis;
    else return null;
  }
  return found;
}

/** The numbers in "birinci ve son fıkra" or "(3) numaralı fıkra"; the last one is -1. None for "(B) fıkrası". */
function fikraNumaralari(name: string): number[] {
  const folded = foldChars(name);
  const printed = [...folded.matchAll(/\((\d{1,3})\)/g)].map(([, no]) => Number(no));
  return printed.length ? printed : siralariOku(folded).map(({ no }) => no ?? -1);
}

function fikraBul(all: readonly Fikra[], no: number): Aralik | null {
  if (no === -1) return all.at(-1) ?? null;
  if (all[0]?.no == null) return all[no - 1] ?? null;
  const same = all.filter((one) => one.no === no);
  return same.length === 1 ? (same[0] ?? null) : null;
}

/** Behind a list's last clause: nothing, the next paragraph, or the list of another one. */
const LIST_ENDS = /^\s*(?:$|\(\d|(?:a|1)[).])/i;

/** What of the lines behind a list's last clause is still its own; the others close the list or are paragraphs. */
function sonBendinUzunlugu(clause: string, unsureIsNew: boolean): number {
  const before: string[] = [];
  let end = 0;
  for (const line of satirlar(clause)) {
    const role = before.length && !/\bbu ben[dt]/.test(foldChars(line.metin)) ? roleOf(line, before) : 'same';
    // "5. Ölümü;" is followed by what the whole list leads to.
    const closes = /[;,]$/.test(sozleri(before.at(-1) ?? '')) && /^\p{Lu}(?!\))/u.test(sozleri(line.metin));
    if (role === 'new' || ((role === 'unsure' || closes) && unsureIsNew)) return end;
    before.push(line.metin);
    end = line.bitis;
  }
  return clause.length;
}

/** The clause with its sub-clauses; none when its label stands twice in the place. */
function bentBul(text: string, { bas, bitis }: Aralik, label: string, unsureIsNew: boolean): Aralik | null {
  const within = text.slice(bas, bitis);
  const clause = bentAyikla(within, [label]);
  if (!clause) return null;
  const start = within.indexOf(clause);
  const end = start + clause.length;
  const behind = within.slice(end);
  if (bentAyikla(behind, [label])) return null;
  const length = LIST_ENDS.test(behind) ? sonBendinUzunlugu(clause, unsureIsNew) : clause.length;
  return { bas: bas + start, bitis: bas + start + length };
}

/** The number or letter of a paragraph or clause, which isn't part of its first sentence. */
export const YER_ISARETI = /^(?:\(\s*\d{1,3}\s*\)|\(?\p{L}{1,2}\)|\d{1,3}[.)])\s*/u;

/**
 * "[24]", "[24] [25]", behind a sentence's end a bare "3", and "(…)" for a sentence that is gone: they belong to the
 * sentence before them.
 */
const FOOTNOTES =
  /\s*\[\d{1,3}\]|(?<=(?:\p{L}[.!?”"’)]|\])\s?)(?:\d{1,3}|\((?:…|\.\.\.)\))(?=\s+\p{Lu}|\s*(?:\[|$))/gu;

/** What stands in parentheses belongs to the sentence around them; none when they don't close. */
function parantezleriKapat(sentences: readonly string[]): string[] | null {
  const whole: string[] = [];
  let depth = 0;
  for (const sentence of sentences) {
    if (depth) whole.push(`${whole.pop()}${sentence}`);
    else whole.push(sentence);
    for (const [mark] of sentence.matchAll(/[()]/g)) depth = Math.max(0, depth + (mark === '(' ? 1 : -1));
  }
  return depth ? null : whole;
}

function cumleBul(text: string, place: Aralik, no: number): Aralik | null {
  const [mark = ''] = YER_ISARETI.exec(text.slice(place.bas, place.bitis)) ?? [];
  const bas = place.bas + mark.length;
  const within = text.slice(bas, place.bitis);
  // A list goes through its sentence, and a repealed sentence may or may not be counted.
  if (within.includes('\n') || /\((?:mulga|iptal)[^:()]*cumle/.test(foldChars(within))) return null;
  // Blanks in the footnotes' place keep every sentence where it stands.
  const sentences = parantezleriKapat(
    cumlelereAyir(within.replace(FOOTNOTES, (marks) => ' '.repeat(marks.length))),
  );
  if (!sentences) return null;
  const at = no === -1 ? sentences.length - 1 : no - 1;
  const startOf = (index: number) => {
    const before = sentences.slice(0, index).join('').length;
    const sentence = sentences[index] ?? '';
    return before + (sentence.length - sentence.trimStart().length);
  };
  if (!sentences[at]) return null;
  const end = at + 1 < sentences.length ? startOf(at + 1) : within.length;
  return { bas: bas + startOf(at), bitis: bas + within.slice(0, end).trimEnd().length };
}

const ALT_BENT = /^(.*) alt bendi$/;
const CUMLE = /^(.*) cumle$/;

function inceYerler(text: string, places: Aralik[], part: string, unsureIsNew: boolean): (Aralik | null)[] {
  const folded = foldChars(part);
  if (ALT_BENT.test(folded)) {
    const labels = [...part.matchAll(/\(([^()]{1,3})\)/g)].map(([, label = '']) => label);
    return places.flatMap((place) => labels.map((label) => bentBul(text, place, label, unsureIsNew)));
  }
  const [, ordinals] = CUMLE.exec(folded) ?? [];
  if (!ordinals) return [null];
  const numbers = siralariOku(ordinals).map(({ no }) => no ?? -1);
  return places.flatMap((place) => numbers.map((no) => cumleBul(text, place, no)));
}

function readPlaces(
  text: string,
  { fikra, bentler, parca }: MaddeIciYer,
  unsureIsNew: boolean,
): Aralik[] | null {
  let places: (Aralik | null)[] = [{ bas: 0, bitis: text.length }];
  if (fikra) {
    const numbers = fikraNumaralari(fikra);
    if (!numbers.length) return null;
    const all = (/numaralı/.test(fikra) && noktaliFikralar(text)) || fikralar(text, unsureIsNew);
    places = numbers.map((no) => fikraBul(all, no));
  }
  const found = () => places.filter((place) => place !== null);
  if (bentler.length)
    places = found().flatMap((place) => bentler.map((label) => bentBul(text, place, label, unsureIsNew)));
  for (const part of parca?.split(', ') ?? []) places = inceYerler(text, found(), part, unsureIsNew);
  return places.length && places.every(Boolean) ? found() : null;
}

const readings = (text: string, yer: MaddeIciYer) =>
  [true, false].map((unsureIsNew) => readPlaces(text, yer, unsureIsNew));

/** The places in their order; none when one of them is missing or could be another. */
export function yerleriBul(text: string, yer: MaddeIciYer): Aralik[] | null {
  const [one, other] = readings(text, yer);
  const sure =
    one && other && one.every(({ bas, bitis }, at) => other[at]?.bas === bas && other[at]?.bitis === bitis);
  return sure ? one.toSorted((a, b) => a.bas - b.bas) : null;
}

/** Where to look for a phrase whose place can't be told exactly; none when the article has no such place. */
export function genisYer(text: string, yer: MaddeIciYer): Aralik | null {
  const outer = { ...yer, parca: null };
  const [place, ...more] = yerleriBul(text, outer) ?? [];
  if (place && !more.length) return place;
  return readings(text, outer).some(Boolean) ? { bas: 0, bitis: text.length } : null;
}

/** Whether the article has one paragraph, however its lines are read. */
export const tekFikraMi = (text: string): boolean => fikralar(text, true).length === 1;
