import { foldChars } from '../../../text/folding.ts';
import { bosluk } from '../belge/yazim.ts';
import { FIIL_DESENI } from './fiiller.ts';

/** "(1)", "a)" and "1)" open the items of a list, each kind within the one before. "(1) numaralı bendi" doesn't. */
const LIST_ITEM = /^(?:(\(\d{1,2}\))|(\p{Ll}{1,2}\))|(\d{1,2}\)))\s*(?!numaralı|ve |ile |ila |,)/u;
const ABBREVIATION = /(?:^|[\s(])(?:\p{Lu}|(?:\p{Lu}\.)+\p{Lu}\p{Ll}?|No|Nu|Ltd|Şti|md|vb|vs|bkz|Dr|Prof)$/u;

/** A text's sentences with the blanks before them; the mark of a block goes with the sentence before it. */
export function cumlelereAyir(text: string): string[] {
  const found: string[] = [];
  let start = 0;
  for (const { index } of text.matchAll(/\.(?=\s|\ue002|$)/g)) {
    // "5. Mükerrer Resmî Gazete"
    const goesOn = /^\.\s+(?:\p{Ll}(?!\))|Mükerrer)/u.test(text.slice(index, index + 12));
    if (goesOn || ABBREVIATION.test(text.slice(Math.max(start, index - 12), index))) continue;
    found.push(text.slice(start, index + 1));
    start = index + 1;
  }
  const rest = text.slice(start);
  const words = rest.replace(/\ue002\d+\ue003/g, '').trim();
  if (!words && found.length) found.push(`${found.pop()}${rest}`);
  else if (rest.trim()) found.push(rest);
  return found;
}

const isLeadIn = (text: string) => /[;:]\s*$/.test(text) && !FIIL_DESENI.test(foldChars(text));
const isFinished = (text: string) => /(?:\.|m[iı]şt[iı]r[:;]?)(?:\s|\ue002\d+\ue003)*$/.test(text);

/** "5 inci maddesinde aşağıdaki değişiklikler yapılmıştır." before a list says the same as "5 inci maddesinin;". */
const ANNOUNCES_LIST =
  /(?<=\p{L}+)[dt][ae] aşağıdaki (?:değişiklik|düzenleme)(?:ler)? yapılmıştır[.:;]?(?=\s*\n\s*(?:\(\d{1,2}\)|\p{Ll}{1,2}\)|\d{1,2}\)))/gu;
const GENITIVES: readonly (readonly [RegExp, string])[] = [
  [/[ei][^aıoueiöü]*$/, 'in'],
  [/[aı][^aıoueiöü]*$/, 'ın'],
  [/[öü][^aıoueiöü]*$/, 'ün'],
  [/[ou][^aıoueiöü]*$/, 'un'],
];
const withLeadIns = (text: string): string =>
  text.replace(ANNOUNCES_LIST, (_, at: number) => {
    const before = text.slice(0, at);
    return `${GENITIVES.find(([vowel]) => vowel.test(before))?.[1] ?? ''};`;
  });

/**
 * Cuts what an amending article says into sentences. An item of a list is one with the words that lead in to the
 * list ("2873 sayılı Kanunun;") before it; items that wait for the verb of the last one stay together.
 */
export function cumleleriBol(text: string): string[] {
  const sentences: string[] = [];
  const leadIns: string[] = [];
  let depth = 0;
  let open = '';
  for (const line of withLeadIns(text).split('\n').map(bosluk).filter(Boolean)) {
    if (/^(?:\ue002\d+\ue003\s*)+$/.test(line)) {
      if (open || !sentences.length) open += line;
      else sentences.push(`${sentences.pop()}${line}`);
      continue;
    }
    const item = LIST_ITEM.exec(line);
    if (item) {
      const level = item.findIndex((group, index) => index > 0 && group);
      if (open && isLeadIn(open) && level > depth) {
        // A semicolon would part the article from its paragraphs: "5 inci maddesinin; a) birinci fıkrası".
        leadIns[depth] = open.replace(/\s*[;:]\s*$/, '');
        open = '';
      }
      leadIns.length = Math.min(leadIns.length, level);
      depth = level;
    } else if (!open) {
      leadIns.length = 0;
      depth = 0;
    }
    for (const part of cumlelereAyir(item ? line.slice(item[0].length) : line)) {
      open = open ? `${open} ${part.trim()}` : [...leadIns.filter(Boolean), part.trim()].join(' ');
      if (!isFinished(open)) continue;
      sentences.push(open);
      open = '';
    }
  }
  return open ? [...sentences, open] : sentences;
}
