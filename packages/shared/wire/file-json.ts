import { parseJson } from './parse-json.ts';

/** No file that the program takes nests half as deep; brackets alone would hold their reader for seconds. */
const DEEPEST = 100;

const QUOTE = 34;
const BACKSLASH = 92;
const OPENING: readonly number[] = [91, 123]; // "[", "{"
const CLOSING: readonly number[] = [93, 125];

function isTooDeep(text: string): boolean {
  let depth = 0;
  let quoted = false;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code === QUOTE) quoted = !quoted;
    else if (quoted) at += Number(code === BACKSLASH);
    else if (OPENING.includes(code)) {
      if (++depth > DEEPEST) return true;
    } else if (CLOSING.includes(code)) depth--;
  }
  return false;
}

/** What a file that a user picked holds, or null when it is no JSON. Editors put a mark before the text. */
export const parseFileJson = (text: string): unknown =>
  isTooDeep(text) ? null : parseJson(text.replace(/^\uFEFF/, ''));
