import { foldChars } from '../../../text/folding.ts';
import { FIIL_DESENI, type FiilTuru, fiilTuru } from '../hukum/fiiller.ts';

/** A stretch of a sentence with its own verb of change. */
export interface Yonerge {
  fiil: FiilTuru;
  /** Up to and with the verb. */
  metin: string;
}

export function yonergeleriBol(sentence: string): Yonerge[] {
  let start = 0;
  return [...foldChars(sentence).matchAll(new RegExp(FIIL_DESENI, 'g'))].map(
    ({ 0: verb, 1: stem = '', index }) => {
      const end = index + verb.length;
      const metin = sentence.slice(start, end).replace(/^[\s,;]+(?:ve )?/i, '');
      start = end;
      return { fiil: fiilTuru(stem), metin };
    },
  );
}
