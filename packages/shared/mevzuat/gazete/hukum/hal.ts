import { foldChars } from '../../../text/folding.ts';

/** A noun's case, which tells what it is to the sentence: "maddesinin", "maddesine", "maddesinde"… */
export type Hal = 'yalin' | 'ilgi' | 'yonelme' | 'bulunma' | 'ayrilma' | 'arac';

/** Words that end as if they were inflected. */
const BARE = /^(?:kanun|madde|fikra|cumle|liste|tarife|kararname|ibare|kelime|ifade)$/;
const ENDINGS: readonly (readonly [RegExp, Hal])[] = [
  [/^bende$/, 'yonelme'],
  [/l[ae]$/, 'arac'],
  [/[dt][ae]n$/, 'ayrilma'],
  [/[dt][ae](?:ki)?$/, 'bulunma'],
  [/[iu]n$/, 'ilgi'],
  [/[ae]$/, 'yonelme'],
];

export function halBul(word: string): Hal {
  const folded = foldChars(word).replace(/[^a-z]/g, '');
  if (BARE.test(folded)) return 'yalin';
  return ENDINGS.find(([ending]) => ending.test(folded))?.[1] ?? 'yalin';
}

/** The words that name a legal text, each alone and as the head of a name: "Hakkında Kanun", "Vergisi Kanunu". */
const NOMINATIVES: readonly (readonly [head: RegExp, stem: RegExp, headed: string, alone: string])[] = [
  [/^kanunu(?:n[uad]|yla|$)/, /^kanun/, 'Kanunu', 'Kanun'],
  [/^kararnamesi/, /^kararname/, 'Kararnamesi', 'Kararname'],
  [/^yonetmeligi(?:n[ied]|yle|$)/, /^yonetmeli[kg]/, 'Yönetmeliği', 'Yönetmelik'],
  [/^tuzugu(?:n[ued]|yle|$)/, /^tuzu[kg]/, 'Tüzüğü', 'Tüzük'],
  [/^tebligi(?:n[ied]|yle|$)/, /^teblig/, 'Tebliği', 'Tebliğ'],
  [/^karari(?:n[iad]|yla|$)/, /^karar/, 'Kararı', 'Karar'],
];

/** "Kanununun" gives "Kanunu", "Yönetmelikte" gives "Yönetmelik"; any other word stays as it is. */
export function ismiNominatifYap(word: string): string {
  const folded = foldChars(word).replace(/['’]/g, '');
  const form = NOMINATIVES.find(([, stem]) => stem.test(folded));
  if (!form) return word;
  const [head, , headed, alone] = form;
  return head.test(folded) ? headed : alone;
}
