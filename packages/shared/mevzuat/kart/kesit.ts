/*
 * Shortens a word diff to what one side needs: its own changed words in full, and unchanged
 * stretches cut to at most twelve words beside each change.
 */
import type { FarkParcasi } from '../fark/word-diff.ts';

const WORDS_AROUND = 12;

function around(text: string, { before, behind }: { before: boolean; behind: boolean }): string {
  const words = text.match(/\S+\s*/g) ?? [];
  // Between two changes up to 24 words stay whole; at either end of the diff, where only one side
  // has a change, up to 12.
  if (words.length <= WORDS_AROUND * (Number(before) + Number(behind))) return text;
  const head = before ? words.slice(0, WORDS_AROUND).join('') : '';
  const tail = behind ? words.slice(-WORDS_AROUND).join('') : '';
  return `${head.trimEnd()}${head && ' '}… ${tail}`;
}

/** What changed, with a few words around it, as it read before or reads now. */
export function farkKesiti(fark: readonly FarkParcasi[], taraf: 'eski' | 'yeni'): string {
  const dropped = taraf === 'eski' ? 'eklendi' : 'cikarildi';
  return fark
    .map(({ kind, text }, index) => {
      if (kind === dropped) return '';
      const places = { before: index > 0, behind: index < fark.length - 1 };
      return kind === 'ayni' ? around(text, places) : text;
    })
    .join('')
    .trim();
}
