import { foldChars, toTurkishUpper } from '../../../text/folding.ts';
import { kararNumarasi, tebligNumarasi } from '../../kayit/karar-adlari.ts';
import type { GazeteOgeTuru } from '../belge/turler.ts';
import { bosluk, trTarih } from '../belge/yazim.ts';
import { type Hal, halBul, ismiNominatifYap } from './hal.ts';

export type HedefTuru = 'kanun' | 'khk' | 'cbk' | 'yonetmelik' | 'teblig' | 'tuzuk' | 'diger';

/** The legal text that an instruction amends. */
export interface Hedef {
  tur: HedefTuru;
  no: string | null;
  ad: string | null;
  /** Its own date, as written before its number. */
  tarih: string | null;
  /** The issue of the Gazette that published it. */
  rgTarihi: string | null;
  rgSayisi: string | null;
}

/** Names by kind and number: a text names a law in full once and by its number afterwards. */
export type HedefAdlari = Map<string, string>;
export const hedefAdiAnahtari = ({ tur, no }: Pick<Hedef, 'tur' | 'no'>): string => `${tur}:${no}`;

/** A place at which a sentence names a legal text. */
export interface BelgeAtfi {
  bas: number;
  bitis: number;
  /** None when it can't be told which one is meant. */
  hedef: Hedef | null;
  hal: Hal;
}

export function hedefTuruKelimeden(last: string, before: readonly string[]): HedefTuru {
  const word = foldChars(last);
  if (word.startsWith('kararname'))
    return foldChars(before.join(' ')).includes('kanun hukmunde') ? 'khk' : 'cbk';
  if (/^yonetmeli[kg]/.test(word)) return 'yonetmelik';
  if (/^tuzu[kg]/.test(word)) return 'tuzuk';
  return word.startsWith('teblig') ? 'teblig' : 'kanun';
}

const HEDEF_SON_KELIME =
  /^(?:Kanun(?!lar|[iî]$)|Kararname(?!ler)|Yönetmeli[kğ](?!ler)|Tüzü[kğ](?!ler)|Tebliğ(?!ler))\p{Ll}*[,;.]?$/u;
const BAGLAC_KELIMELERI = new Set([
  've',
  'ile',
  'veya',
  'için',
  'ait',
  'dair',
  'ilişkin',
  'hakkında',
  'olan',
]);
const MOST_NAME_WORDS = 16;
/** No name goes on for longer. */
const LONGEST_NAME = 1000;
/** Laws and decree-laws this old are not amended any more; "5 sayılı" is then something else. */
const LOWEST_LAW_NUMBER = 100;

interface Word {
  text: string;
  end: number;
}

/** Whether the name goes on behind a word that could end it. */
function nameContinues(word: string, next: string): boolean {
  if (next.startsWith('Değişiklik')) return true;
  if (word === 'Kanun') return next === 'Hükmünde';
  return /^(?:Genel|Uygulama)$/.test(next) && /^Kanunu$/.test(word);
}

function nameWords(sentence: string, start: number): { before: string[]; last: Word } | null {
  const words = [...sentence.slice(start, start + LONGEST_NAME).matchAll(/\S+/g)].slice(
    0,
    MOST_NAME_WORDS + 1,
  );
  const before: string[] = [];
  for (const [index, { 0: text, index: at }] of words.entries()) {
    if (index === MOST_NAME_WORDS) return null;
    const next = words[index + 1]?.[0] ?? '';
    if (HEDEF_SON_KELIME.test(text) && !nameContinues(text, next))
      return { before, last: { text, end: start + at + text.length } };
    if (!/^\p{Lu}/u.test(text) && !BAGLAC_KELIMELERI.has(text)) return null;
    before.push(text);
  }
  return null;
}

interface Named {
  hedef: Hedef;
  bitis: number;
  hal: Hal;
}

/** What stands behind "193 sayılı ". */
function kanunHedefiBul(
  sentence: string,
  start: number,
  no: string,
  tarih: string | null,
  names: HedefAdlari,
): Named | null {
  const name = nameWords(sentence, start);
  if (!name) return null;
  const { before, last } = name;
  const tur = hedefTuruKelimeden(last.text, before);
  if ((tur === 'kanun' || tur === 'khk') && Number(no) < LOWEST_LAW_NUMBER) return null;
  const words = before.join(' ');
  const key = hedefAdiAnahtari({ tur, no });
  if (words && words !== 'Kanun Hükmünde')
    names.set(key, `${words} ${ismiNominatifYap(last.text.replace(/\P{L}+$/u, ''))}`);
  const hedef = { tur, no, ad: names.get(key) ?? null, tarih, rgTarihi: null, rgSayisi: null };
  return { hedef, bitis: last.end, hal: halBul(last.text) };
}

/** "(Seri No: 326)’nin" */
const NUMBER_BEHIND_NAME = /^\s*\([^()]*:[^()]*\d[^()]*\)(?:\s*[’']\s*\p{Ll}+)?/u;

/** What stands behind "sayılı ": an issue of the Gazette and the text that it published. */
const PUBLISHED =
  /^(?:\(?(?:\d\. ?)?[Mm]ükerrer\)? )?Resmî Gazete[’']?(?:de|da|te|ta) yayımlanan (.+?) ?((?:Yönetmeli|Tebliğ|Tüzü|Kararname)\p{L}*)(?! Değişiklik)(?=[\s,;.(’']|$)/u;

function resmiGazeteHedefiBul(
  sentence: string,
  start: number,
  rgSayisi: string,
  rgTarihi: string,
): Named | null {
  const found = PUBLISHED.exec(sentence.slice(start, start + LONGEST_NAME));
  if (!found) return null;
  const [text, words = '', last = ''] = found;
  const end = start + text.length;
  const [remark = ''] = NUMBER_BEHIND_NAME.exec(sentence.slice(end)) ?? [];
  const no = /\(\s*Say[ıi]\s*:\s*([\d/ ]+?)\s*\)/i.exec(remark)?.[1]?.replaceAll(' ', '') ?? null;
  // Communiqués of one name differ by their serial number alone.
  const serial = no ? null : /\(.*\)/.exec(remark)?.[0];
  const ad = [bosluk(words), ismiNominatifYap(last), serial].filter(Boolean).join(' ');
  const tur = hedefTuruKelimeden(last, words.split(' '));
  const ending = /\p{Ll}+$/u.exec(remark)?.[0];
  return {
    hedef: { tur, no: no ?? tebligNumarasi(ad), ad, tarih: null, rgTarihi, rgSayisi },
    bitis: end + remark.length,
    hal: halBul(ending ? `Tebliği${ending}` : last),
  };
}

/** Behind "2007/13033 sayılı ": a decision, often with the rules that it put into force. */
const DECISION =
  /^(?:(?:Bakanlar Kurulu|Cumhurbaşkanı) )?(Karar(?:ı|ının|ın|ına|a|ında|da)?)(?: (?:ile yürürlüğe (?:konulan|giren)|eki) ((?:[^\s,;]+ ){0,30}?)(Karar(?:[’']?(?:ın|a|da))?))?(?=[\s,;.]|$)/;

function kararHedefiBul(sentence: string, start: number, no: string, tarih: string | null): Named | null {
  const found = DECISION.exec(sentence.slice(start, start + LONGEST_NAME));
  if (!found) return null;
  const [text, decision = '', words, rules] = found;
  const hedef = { tur: 'diger' as const, no, tarih, rgTarihi: null, rgSayisi: null };
  return {
    hedef: { ...hedef, ad: words ? `${words}Karar` : null },
    bitis: start + text.length,
    hal: halBul((rules ?? decision).replace(/[’']/, '')),
  };
}

const NUMBER = /(?:(\d{1,2}\/\d{1,2}\/\d{4}) tarihli ve )?(?<![\d/.,])(\d+(?:\/\d+)?) sayılı /g;

/** All places at which a sentence with single blanks names a legal text by number or by its issue of the Gazette. */
export function belgeAtiflari(sentence: string, names: HedefAdlari): BelgeAtfi[] {
  const found: BelgeAtfi[] = [];
  for (const { 0: text, 1: date, 2: no = '', index: bas } of sentence.matchAll(NUMBER)) {
    if (bas < (found.at(-1)?.bitis ?? 0)) continue;
    const end = bas + text.length;
    const tarih = trTarih(date);
    const named =
      (tarih && resmiGazeteHedefiBul(sentence, end, no, tarih)) ||
      (/^\d{1,5}$/.test(no) && kanunHedefiBul(sentence, end, no, tarih, names)) ||
      kararHedefiBul(sentence, end, no, tarih);
    found.push(named ? { bas, ...named } : { bas, bitis: end, hedef: null, hal: 'yalin' });
  }
  return found;
}

export const LAWS: ReadonlySet<HedefTuru | GazeteOgeTuru> = new Set(['kanun', 'khk', 'cbk'] as const);
/** These carry laws out and can't amend them. */
export const BELOW_LAWS: ReadonlySet<GazeteOgeTuru> = new Set([
  'yonetmelik',
  'teblig',
  'tuzuk',
  'genelge',
  'kurul_karari',
]);

/** A text that a document of this kind can amend; none named can't be judged. */
export const degistirebilirMi = (tur: GazeteOgeTuru, hedef: Hedef | null): boolean =>
  !hedef || !BELOW_LAWS.has(tur) || !LAWS.has(hedef.tur);

/** "7524 sayılı Kanunla değişik" tells of an earlier change. */
export const isMeant = ({ hal }: BelgeAtfi) => hal !== 'arac';

/**
 * The text that a sentence amends. One that it names but that can't be read leaves none, so that its changes
 * don't go to the text named before.
 */
export function cumleHedefi(
  sentence: string,
  context: { hedef: Hedef | null; adlar: HedefAdlari },
  tur: GazeteOgeTuru = 'kanun',
): { hedef: Hedef | null; yeniMi: boolean } {
  const named = belgeAtiflari(bosluk(sentence), context.adlar).find(
    (act) => isMeant(act) && degistirebilirMi(tur, act.hedef),
  );
  return named ? { hedef: named.hedef, yeniMi: true } : { hedef: context.hedef, yeniMi: false };
}

/** The one text that some words name, or the one spoken of before; none when they name several. */
export function anilanHedef(
  text: string,
  context: { hedef: Hedef | null; adlar: HedefAdlari },
): Hedef | null {
  const named = belgeAtiflari(text, context.adlar)
    .filter(isMeant)
    .map(({ hedef }) => hedef);
  const [first = null] = named;
  if (!named.length) return context.hedef;
  return first && named.every((one) => one && hedefAdiAnahtari(one) === hedefAdiAnahtari(first))
    ? first
    : null;
}

const SMALL_WORDS = new Set(['ve', 'ile', 'veya', 'için']);

/** "GELİR VERGİSİ KANUNU" gives "Gelir Vergisi Kanunu". */
export const baslikBicimi = (heading: string): string =>
  heading
    .toLocaleLowerCase('tr')
    .split(' ')
    .map((word, index) =>
      index > 0 && SMALL_WORDS.has(word) ? word : word.replace(/\p{L}/u, (letter) => toTurkishUpper(letter)),
    )
    .join(' ');

const AMENDS = /degisiklik yapilmasi(?:na)? (?:dair|iliskin|hakkinda)/;
/** Whether a text's own title says that it amends others. */
export const degisiklikBasligiMi = (heading: string): boolean => AMENDS.test(foldChars(bosluk(heading)));

/** "Bazı Kanunlarda…", "Vergi Kanunları ile Bazı…", "X Kanunu ile Y Kanununda…" */
const SEVERAL_TEXTS = new RegExp(
  [
    '^(?:\\w+ )?bazi\\b',
    '\\bbazi (?:kanun|kararname|yonetmelik|teblig|cumhurbaskanligi kararname)(?:lar|ler| ve)',
    '\\b(?:kanunu|kararnamesi|yonetmeligi|tebligi?|tuzugu) (?:ile|ve)\\b',
  ].join('|'),
);
const OWN_KIND: ReadonlySet<GazeteOgeTuru> = new Set(['yonetmelik', 'teblig', 'cbk', 'khk', 'tuzuk']);
const isOwnKind = (tur: GazeteOgeTuru): tur is HedefTuru & GazeteOgeTuru => OWN_KIND.has(tur);

/** What an amending text's own title says that it amends; none when it says several. */
export function baslikHedefi(heading: string, tur: GazeteOgeTuru): Hedef | null {
  const title = bosluk(heading);
  const end = foldChars(title).search(AMENDS);
  if (end <= 0) return null;
  const amended = title.slice(0, end).trim();
  if (SEVERAL_TEXTS.test(foldChars(amended))) return null;
  const no = /\(\s*SAYI\s*:\s*([\d/ ]+?)\s*\)/i.exec(amended)?.[1]?.replaceAll(' ', '') ?? null;
  const words = (no ? bosluk(amended.replace(/\(\s*SAYI\s*:[\d/ ]+\)/i, ' ')) : amended)
    .replace(/[’']\s*N?[DT][AE]$/i, '')
    .replace(/^[\s’']+|[\s’']+$/g, '')
    .split(' ');
  const last = words.pop() ?? '';
  const ad = baslikBicimi([...words, ismiNominatifYap(last)].join(' ').trim());
  if (!ad) return null;
  if (!isOwnKind(tur))
    return { tur: 'diger', no: no ?? kararNumarasi(ad), ad, tarih: null, rgTarihi: null, rgSayisi: null };
  return { tur, no: no ?? tebligNumarasi(ad), ad, tarih: null, rgTarihi: null, rgSayisi: null };
}
