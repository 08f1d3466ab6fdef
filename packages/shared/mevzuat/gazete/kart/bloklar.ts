import { foldChars } from '../../../text/folding.ts';
import type { Alinti } from '../hukum/alintilar.ts';
import type { MaddeIsi } from './kart.ts';

/** Letters are told apart as they are written: (g) is not (ğ). */
const label = (text: string) => text.toLocaleLowerCase('tr');

function lineMark(line: string): string[] {
  const [, inParentheses, letter, number] =
    /^\s*(?:\((\d{1,3}|\p{L})\)|([\p{L}\d]{1,3})\)|(\d{1,3})\.\s)/u.exec(line) ?? [];
  const mark = inParentheses ?? letter ?? number;
  return mark ? [label(mark)] : [];
}

/** "a)", "(2)", "31)" and "19." at the beginnings of quoted lines. */
export const bentIsaretleri = (block: string): string[] => block.split('\n').flatMap(lineMark);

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

/** How many blocks the next announcement has; 0 when it can't be told. */
function blockCount({ blokKuyrugu: queue, kalanIstek }: MaddeIsi, { parcalar, cogul }: BlokIstegi): number {
  const others = kalanIstek - 1;
  if (queue.length <= kalanIstek) return queue.length === kalanIstek ? 1 : 0;
  if (cogul) return others ? 0 : queue.length;

  const wanted = new Set(parcalar.map(label));
  const covered = new Set<string>();
  let count = 0;
  while (count < queue.length && covered.size < wanted.size) {
    const marks = bentIsaretleri(queue[count]?.metin ?? '').filter((mark) => wanted.has(mark));
    if (!marks.length) break;
    for (const mark of marks) covered.add(mark);
    count++;
  }
  // Parts without numbers of their own are quoted one by one, or belong together as a whole.
  if (!count && others) count = queue.length - others === parcalar.length ? parcalar.length : 0;
  else if (!count) count = parcalar.length > 1 ? queue.length : 1;
  return queue.length - count >= others ? count : 0;
}

/** Takes them from the sentence's queue; those that nobody takes are left to a person. */
export function bloklariAl(work: MaddeIsi, request: BlokIstegi): Alinti[] {
  const taken = work.blokKuyrugu.splice(0, blockCount(work, request));
  work.kalanIstek--;
  return taken;
}
