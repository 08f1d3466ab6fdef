import { foldChars } from '../../../text/folding.ts';
import type { Alinti } from '../hukum/alintilar.ts';
import type { MaddeIsi } from './kart.ts';

/** Letters are told apart as they are written: (g) is not (ğ). */
const label = (text: string) => text.toLocaleLowerCase('tr');

export interface Isaret {
  ad: string;
  /** Parts of one rank are marked in one way: "(1)", "1)", "1.", "a)". */
  bicim: string;
}

function lineMark(line: string): Isaret | null {
  const [written = '', inParentheses, letter, number] =
    /^\s*(?:\((\d{1,3}|\p{L})\)|([\p{L}\d]{1,3})\)|(\d{1,3})\.\s)/u.exec(line) ?? [];
  const mark = inParentheses ?? letter ?? number;
  if (!mark) return null;
  return { ad: label(mark), bicim: written.trim().replace(mark, /\d/.test(mark) ? '1' : 'a') };
}

const marksOf = (block: string): Isaret[] => block.split('\n').flatMap((line) => lineMark(line) ?? []);

/** What stands before the first line, and before others of its rank. */
export function bastakiIsaretler(block: string): Isaret[] {
  const first = lineMark(block.split('\n', 1)[0] ?? '');
  return first ? marksOf(block).filter(({ bicim }) => bicim === first.bicim) : [];
}

/** How often an instruction announces new wording. */
export const istekSayisi = (instruction: string): number =>
  foldChars(instruction).match(/\basagidaki\b/g)?.length ?? 0;

/** What an instruction asks of the quoted wording. */
export interface BlokIstegi {
  /** The numbers or letters of the parts that it names. */
  parcalar: readonly string[];
  /** Several new parts, which may be quoted together or one by one. */
  cogul: boolean;
}

/** The blocks from `start` on whose own numbers are those wanted; 0 unless all of these are found. */
function numberedBlocks(queue: readonly Alinti[], start: number, parcalar: readonly string[]): number {
  const wanted = new Set(parcalar.map(label));
  const covered = new Set<string>();
  let end = start;
  while (end < queue.length && covered.size < wanted.size) {
    const marks = marksOf(queue[end]?.metin ?? '').filter(({ ad }) => wanted.has(ad));
    if (!marks.length) break;
    for (const { ad } of marks) covered.add(ad);
    end++;
  }
  return wanted.size > 0 && covered.size === wanted.size ? end - start : 0;
}

/** How many blocks the next announcement has; 0 when it can't be told. */
function blockCount({ blokKuyrugu: queue, kalanIstek }: MaddeIsi, { parcalar, cogul }: BlokIstegi): number {
  const others = kalanIstek - 1;
  if (queue.length <= kalanIstek) return queue.length === kalanIstek ? 1 : 0;
  if (cogul && !others) return queue.length;
  const numbered = numberedBlocks(queue, 0, parcalar);
  if (numbered) return queue.length - numbered >= others ? numbered : 0;
  if (cogul) return 0;
  // Parts without numbers of their own are quoted one by one, or belong together as a whole.
  if (others) return queue.length - others === parcalar.length ? parcalar.length : 0;
  return parcalar.length > 1 ? queue.length : 1;
}

/** Behind an instruction whose wording is unsure, only its own numbers tell where a part's wording stands. */
function takeNumbered(queue: Alinti[], { parcalar }: BlokIstegi): Alinti[] {
  const wanted = new Set(parcalar.map(label));
  const starts = queue.flatMap(({ metin }, start) =>
    wanted.has(bastakiIsaretler(metin)[0]?.ad ?? '') && numberedBlocks(queue, start, parcalar) ? [start] : [],
  );
  const [start] = starts;
  return start === undefined || starts.length > 1
    ? []
    : queue.splice(start, numberedBlocks(queue, start, parcalar));
}

/** Takes them from the sentence's queue; those that nobody takes are left to a person. */
export function bloklariAl(work: MaddeIsi, request: BlokIstegi): Alinti[] {
  const taken = work.bloklarAcik
    ? takeNumbered(work.blokKuyrugu, request)
    : work.blokKuyrugu.splice(0, blockCount(work, request));
  work.kalanIstek--;
  return taken;
}
