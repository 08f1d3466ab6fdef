import { foldChars } from '../../../text/folding.ts';

/** What the Official Gazette publishes, in its day index as in its text. */
export const GAZETE_OGE_TUR_ADLARI = {
  kanun: 'Kanun',
  khk: 'Kanun hükmünde kararname',
  cbk: 'Cumhurbaşkanlığı kararnamesi',
  cb_karari: 'Cumhurbaşkanı kararı',
  yonetmelik: 'Yönetmelik',
  teblig: 'Tebliğ',
  tuzuk: 'Tüzük',
  genelge: 'Genelge',
  kurul_karari: 'Kurul kararı',
  yargi: 'Yargı kararı',
  ilan: 'İlan',
  anlasma: 'Milletlerarası andlaşma',
  diger: 'Diğer',
} as const;

export type GazeteOgeTuru = keyof typeof GAZETE_OGE_TUR_ADLARI;

export const isGazeteOgeTuru = (text: string | null): text is GazeteOgeTuru =>
  text !== null && Object.hasOwn(GAZETE_OGE_TUR_ADLARI, text);

/** The kind of what stands under a heading of the Gazette; the names are folded, the first that fits counts. */
const ALT_BASLIKLAR: readonly (readonly [RegExp, GazeteOgeTuru])[] = [
  [/kanun hukmunde kararname/, 'khk'],
  [/cumhurbaskanligi kararname/, 'cbk'],
  [/cumhurbaskani karar/, 'cb_karari'],
  [/^kanun/, 'kanun'],
  [/tuzuk/, 'tuzuk'],
  [/yonetmelik/, 'yonetmelik'],
  [/teblig/, 'teblig'],
  [/genelge/, 'genelge'],
  [/anlasma|andlasma/, 'anlasma'],
];

export function gazeteOgeTuru(bolum: string, altBaslik: string | null): GazeteOgeTuru {
  const section = foldChars(bolum);
  const heading = foldChars(altBaslik ?? '');
  if (section.includes('ilan')) return 'ilan';
  const known = ALT_BASLIKLAR.find(([name]) => name.test(heading));
  if (known) return known[1];
  const ofCourt = section.includes('yargi');
  if (/kurul|kurum|karar/.test(heading)) return ofCourt ? 'yargi' : 'kurul_karari';
  return ofCourt || /yargi|mahkeme|anayasa/.test(heading) ? 'yargi' : 'diger';
}
