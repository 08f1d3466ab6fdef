import { islemleriBul } from './edit-steps.ts';
import { diffWords, type FarkParcasi } from './word-diff.ts';

export type FarkDurumu = 'ayni' | 'degisti' | 'eklendi' | 'cikarildi';

export interface FikraFarki {
  durum: FarkDurumu;
  /** From 1, in the new text; of a removed paragraph in the old one. */
  sira: number;
  segmentler: FarkParcasi[];
}

export const bosluksuz = (metin: string): string => metin.replace(/\s+/g, '');

const NUMBERED = /^\(\d{1,2}\)/;
/** A footnote's number may follow. */
const SENTENCE_END = /[.:]\d{0,3}$/;
const SENTENCE_START = /^[\p{Lu}(]/u;
/** "b)", "12)", "iv)", "3." */
const CLAUSE = /^(?:(?:\p{L}|\d{1,3}|[ivx]{1,4})\)|\d{1,3}\.)/iu;

const startsParagraph = (line: string, previous: string): boolean =>
  NUMBERED.test(line) || (SENTENCE_END.test(previous) && SENTENCE_START.test(line) && !CLAUSE.test(line));

/** The paragraphs of an article; a clause belongs to the one before it. */
export function fikralaraBol(metin: string): string[] {
  const lines = metin
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const fikralar: string[][] = [];
  for (const [index, line] of lines.entries()) {
    const current = fikralar.at(-1);
    if (!current || startsParagraph(line, lines[index - 1] ?? '')) fikralar.push([line]);
    else current.push(line);
  }
  return fikralar.map((own) => own.join(' '));
}

export function fikraFarklari(eski: readonly string[], yeni: readonly string[]): FikraFarki[] {
  const farklar: FikraFarki[] = [];
  let removed: number[] = [];
  let added: number[] = [];
  /** Between two paragraphs that stayed, what went and what came are taken for each other in order. */
  const settle = () => {
    const pairs = Math.min(removed.length, added.length);
    for (const [place, j] of added.slice(0, pairs).entries())
      farklar.push({
        durum: 'degisti',
        sira: j + 1,
        segmentler: diffWords(eski[removed[place] ?? -1] ?? '', yeni[j] ?? ''),
      });
    for (const i of removed.slice(pairs)) farklar.push(butunFikra('cikarildi', eski[i] ?? '', i));
    for (const j of added.slice(pairs)) farklar.push(butunFikra('eklendi', yeni[j] ?? '', j));
    [removed, added] = [[], []];
  };
  for (const { islem, i, j } of islemleriBul(eski.map(bosluksuz), yeni.map(bosluksuz)))
    if (islem === 'cikarildi') removed.push(i);
    else if (islem === 'eklendi') added.push(j);
    else {
      settle();
      farklar.push(butunFikra('ayni', yeni[j] ?? '', j));
    }
  settle();
  return farklar;
}

export const butunFikra = (durum: FarkParcasi['kind'], text: string, place: number): FikraFarki => ({
  durum,
  sira: place + 1,
  segmentler: [{ kind: durum, text }],
});
