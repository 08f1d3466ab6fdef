import { foldChars } from '../../../text/folding.ts';
import { ALINTI_AC, ALINTI_KAPA, bosluk } from '../belge/yazim.ts';

export interface Alinti {
  /** Its place among the article's quotations. */
  id: number;
  metin: string;
  /** New wording on lines of its own, not a phrase within the sentence. */
  blok: boolean;
}

export interface AlintiAyrimi {
  /** The article's own words, a mark in place of each phrase. */
  talimat: string;
  /** The same with a mark also where each block stood, which tells the sentence that it belongs to. */
  isaretliTalimat: string;
  alintilar: Alinti[];
  bloklar: Alinti[];
}

/** The marks are characters for private use, which no Gazette text holds. */
export const SATIR_ICI = /\ue000(\d+)\ue001/g;
export const BLOK_YERI = /\ue002(\d+)\ue003/g;
const satirIci = (id: number) => `\ue000${id}\ue001`;
const blokYeri = (id: number) => `\ue002${id}\ue003`;

export const alintilariGeriKoy = (text: string, quotations: readonly Alinti[]): string =>
  text.replace(SATIR_ICI, (_, id) => `${ALINTI_AC}${quotations[Number(id)]?.metin ?? ''}${ALINTI_KAPA}`);

const STRUCTURAL = /^(?:\(\d+\)|\p{L}\)|\d+\.\s|(?:(?:EK|GEÇİCİ|MÜKERRER) )*MADDE \d)/u;
const LAST_LINE = 0.72;

/** One paragraph a line, from lines that a printed page broke; an empty line always parts two paragraphs. */
export function paragrafYenidenKur(text: string): string {
  const stretches = text.split(/\n\s*\n/).map((stretch) => stretch.split('\n').map(bosluk).filter(Boolean));
  const longest = Math.max(0, ...stretches.flat().map(({ length }) => length));
  const paragraphs = stretches.flatMap((lines) => {
    const built: string[] = [];
    for (const [index, line] of lines.entries()) {
      const previous = lines[index - 1];
      const begins =
        previous === undefined ||
        STRUCTURAL.test(line) ||
        (/[.:;]$/.test(previous) && previous.length < longest * LAST_LINE && /^\p{Lu}/u.test(line));
      if (begins) built.push(line);
      else built.push(`${built.pop()} ${line}`);
    }
    return built;
  });
  return paragraphs.join('\n');
}

/** Where the quotation that opens at `start` closes; −1 when it never does. */
function closingMark(text: string, start: number): number {
  let depth = 0;
  for (let index = start; index < text.length; index++) {
    if (text[index] === ALINTI_AC) depth++;
    else if (text[index] === ALINTI_KAPA && --depth === 0) return index;
  }
  return -1;
}

/** Words with which the sentence goes on after a phrase. */
const SATIR_ICI_ARDI =
  /^[\s,;]*(?:ibare|kelime|sozcu|ifade|deyim|terim|cumle|rakam|sayi|tutar|oran|tarih|harf|seklinde|olarak|yerine|baslik|bolum|bend|fikra|madde|satir|sira|sutun|tanim|ve|ile|veya)/;
const LOOK_AROUND = 40;

function isBlock(article: string, open: number, close: number): boolean {
  // A line break stands in for the article's beginning.
  const before = (open < LOOK_AROUND ? '\n' : '') + article.slice(Math.max(0, open - LOOK_AROUND), open);
  const afterQuotation = /”\s*$/.test(before);
  const atLineStart = /\n[ \t]*$/.test(before) || afterQuotation;
  const afterEnding = /(?:^\s*|[.:;”]\s*)$/.test(before);
  const after = foldChars(article.slice(close + 1, close + 1 + LOOK_AROUND));
  return atLineStart && afterEnding && !SATIR_ICI_ARDI.test(after);
}

/** Parts what an amending article says from the wording that it quotes. */
export function alintilariAyir(article: string): AlintiAyrimi {
  const alintilar: Alinti[] = [];
  let isaretliTalimat = '';
  let position = 0;
  while (position < article.length) {
    const open = article.indexOf(ALINTI_AC, position);
    const close = open < 0 ? -1 : closingMark(article, open);
    if (close < 0) break;
    isaretliTalimat += article.slice(position, open);
    const id = alintilar.length;
    const metin = article.slice(open + 1, close);
    const blok = isBlock(article, open, close);
    alintilar.push({ id, blok, metin: blok ? paragrafYenidenKur(metin) : bosluk(metin) });
    isaretliTalimat += blok ? blokYeri(id) : satirIci(id);
    position = close + 1;
  }
  isaretliTalimat += article.slice(position);
  return {
    talimat: isaretliTalimat.replace(BLOK_YERI, ' '),
    isaretliTalimat,
    alintilar,
    bloklar: alintilar.filter(({ blok }) => blok),
  };
}
