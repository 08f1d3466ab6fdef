import { foldChars } from '../../../text/folding.ts';
import { type GazeteOgeTuru, gazeteOgeTuru } from './turler.ts';
import { bosluk, buyukHarfliMi } from './yazim.ts';

/** The Gazette's headings, folded. Those of the courts stand in the section of the courts. */
const COURT_HEADING =
  /^(?:yargi bolumu|(?:anayasa mahkemesi|danistay|yargitay|sayistay|uyusmazlik mahkemesi) karar(?:i|lari))$/;
const DIVISION = /^(?:yasama bolumu|yurutme ve idare bolumu|icindekiler)$/;
const HEADING = new RegExp(
  `^(?:${[
    'kanun(?:lar)?',
    'kanun hukmunde kararname(?:ler)?',
    'cumhurbaskanligi kararname(?:si|leri)',
    '(?:cumhurbaskani|bakanlar kurulu|kurul|kurum|atama|turkiye buyuk millet meclisi|tbmm) karar(?:i|lari)',
    'yonetmelik(?:ler)?',
    'teblig(?:ler)?',
    'tuzuk(?:ler)?',
    'genelge(?:ler)?',
    '(?:milletlerarasi )?an(?:d)?lasma(?:lar)?',
    'ilan(?:lar| bolumu)',
    'duzeltme(?:ler)?',
  ].join('|')})$`,
);

/** Nothing for an ordinary line; a heading that only groups others has no kind. */
export function bolumBasligiBul(line: string): { tur: GazeteOgeTuru | null } | null {
  if (!buyukHarfliMi(line)) return null;
  const heading = foldChars(bosluk(line));
  if (DIVISION.test(heading)) return { tur: null };
  if (COURT_HEADING.test(heading)) return { tur: gazeteOgeTuru('yargi', heading) };
  if (!HEADING.test(heading)) return null;
  return { tur: gazeteOgeTuru(heading.startsWith('ilan') ? heading : '', heading) };
}
