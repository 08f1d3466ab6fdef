// The texts and articles that a user follows, compared with what the Official Gazette publishes.
import { foldChars } from '../../text/folding.ts';
import { bilinenKanunAdi } from '../atif/documents.ts';
import { belgeAnahtari, type DegisenMadde, degisenBelge, eslemeKartaUyar } from '../esleme/esleme.ts';
import { belgeYeri } from '../esleme/metinler.ts';
import { ESLEME_TOHUMU } from '../esleme/tohum.ts';
import { maddeAnahtarindanEtiket } from '../kayit/madde-anahtari.ts';
import {
  IZLENMEYEN_TURLER,
  PARAMETRE_IZLEME_KURALLARI,
  TORBA_KANUN_IFADELERI,
} from '../tarama/izleme-kurallari.ts';
import { basliktakiKonu } from '../tarama/parametre-izleme.ts';

export interface IzlenenBelge {
  tur: string;
  no: string;
  etiket: string;
  /** None for a text that isn't stored. */
  ad: string | null;
}

/** Why a heading of the day's index may concern a followed text. */
export type EslesmeNedeni = 'kanun-no' | 'sayili' | 'ad' | 'konu';

export interface GazeteOgesiEslesmesi {
  belge: IzlenenBelge;
  neden: EslesmeNedeni;
}

interface GazeteOgesi {
  tur: string;
  baslik: string;
  kanunNo: string | null;
}

const sayiliDeseni = (no: string): RegExp => new RegExp(`(?<![\\d/.])${no} sayili\\b`);

const TEXT_WORD = /^(?:kanun|kararname|yonetmeli[kg]|tuzu[kg]|teblig|karar)/;
const COMMON_WORD = /^(?:ve|ile|veya|dair|iliskin|hakkinda|genel|uygulama|bazi|cumhurbaskanligi|hukmunde)$/;

/** Older titles go on in parentheses with all that the law amended, or with the number of a footnote. */
const REMARK = /\((?:\s*\d{1,2}\s*|[^()\d]*)(?:\)|$)/g;

/**
 * What of a text's name stands in every heading that speaks of it: "gelir vergisi". One word alone is too common and
 * keeps the word behind it ("is kanun"); a communiqué with a serial number has only its whole name.
 */
export function izlemeAdKoku(ad: string | null): string | null {
  const folded = foldChars(ad ?? '')
    .replace(REMARK, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  if (/\(.*\d.*\)/.test(folded)) return folded;
  const words = folded.split(' ');
  const end = words.findLastIndex((word) => TEXT_WORD.test(word));
  const own = words.slice(0, end < 0 ? undefined : end);
  while (COMMON_WORD.test(own.at(-1) ?? '')) own.pop();
  const telling = own.filter((word) => !COMMON_WORD.test(word) && !TEXT_WORD.test(word));
  if (!telling.length) return null;
  const [kind = ''] = TEXT_WORD.exec(words[end] ?? '') ?? [];
  return telling.length > 1 ? own.join(' ') : [...own, kind].join(' ').trim();
}

/** A new installation has stored no text yet. */
const bilinenAd = ({ tur, no }: IzlenenBelge): string | null =>
  ESLEME_TOHUMU.eslemeler.find(({ belgeTur, belgeNo }) => belgeTur === tur && belgeNo === no)?.belgeAdi ??
  (tur === 'kanun' ? bilinenKanunAdi(no) : null);

function eslesmeNedeni(item: GazeteOgesi, title: string, belge: IzlenenBelge): EslesmeNedeni | null {
  const { no, ad } = belge;
  if (item.kanunNo && item.kanunNo === no) return 'kanun-no';
  if (/^\d{1,5}$/.test(no) && sayiliDeseni(no).test(title)) return 'sayili';
  const root = izlemeAdKoku(ad ?? bilinenAd(belge));
  return root && ` ${title}`.includes(` ${root}`) ? 'ad' : null;
}

/** What is published under a law often names only its subject: the rate of "Gecikme Zammı" changes without law 6183. */
const konusuIzlenenler = (item: GazeteOgesi, documents: readonly IzlenenBelge[]): GazeteOgesiEslesmesi[] =>
  PARAMETRE_IZLEME_KURALLARI.value.flatMap((kural) => {
    const belge = documents.find(({ tur, no }) => tur === 'kanun' && kural.kanunNumaralari.includes(no));
    return belge && !IZLENMEYEN_TURLER.has(item.tur) && basliktakiKonu(item, kural)
      ? [{ belge, neden: 'konu' }]
      : [];
  });

/** The followed texts that a heading may concern, each once. */
export function gazeteOgesiIzlenenle(
  item: GazeteOgesi,
  documents: readonly IzlenenBelge[],
): GazeteOgesiEslesmesi[] {
  const title = foldChars(item.baslik).replace(/\s+/g, ' ');
  const found = new Map<string, GazeteOgesiEslesmesi>();
  for (const belge of documents) {
    const key = `${belge.tur}:${belge.no}`;
    const neden = found.has(key) ? null : eslesmeNedeni(item, title, belge);
    if (neden) found.set(key, { belge, neden });
  }
  return found.size ? [...found.values()] : konusuIzlenenler(item, documents);
}

/** A law that amends many others may concern each followed one: its title names none of them. */
export function torbaKanunMu({ baslik, kanunNo }: GazeteOgesi, documents: readonly IzlenenBelge[]): boolean {
  const title = foldChars(baslik).replace(/\s+/g, ' ');
  return (
    kanunNo !== null &&
    documents.some(({ tur }) => tur === 'kanun') &&
    TORBA_KANUN_IFADELERI.some((phrase) => title.includes(foldChars(phrase)))
  );
}

export const gazeteEslesmeleriniSay = (
  items: readonly GazeteOgesi[],
  documents: readonly IzlenenBelge[],
): number =>
  items.filter((item) => gazeteOgesiIzlenenle(item, documents).length || torbaKanunMu(item, documents))
    .length;

/** A followed article, or a whole text when it has no article key. */
export interface IzlemeAnahtari {
  belgeTur: string;
  belgeNo: string;
  maddeAnahtari: string | null;
}

export const kartSatiraUyar = (key: IzlemeAnahtari, card: DegisenMadde): boolean =>
  eslemeKartaUyar(key, card) !== null;

export const izlemeAdi = ({ belgeTur, belgeNo, maddeAnahtari }: IzlemeAnahtari): string =>
  belgeYeri(belgeTur, belgeNo, maddeAnahtarindanEtiket(maddeAnahtari));

/** The names of the followed texts and articles that each card concerns; cards of none are left out. */
export function yildizliKartlar(
  cards: readonly (DegisenMadde & { id: string })[],
  keys: readonly IzlemeAnahtari[],
): Map<string, string[]> {
  const byText = Map.groupBy(keys, ({ belgeTur, belgeNo }) => belgeAnahtari(belgeTur, belgeNo));
  const starred = new Map<string, string[]>();
  for (const card of cards) {
    const own = byText.get(degisenBelge(card) ?? '')?.filter((key) => kartSatiraUyar(key, card)) ?? [];
    const names = new Set(own.map(izlemeAdi));
    if (names.size) starred.set(card.id, [...names]);
  }
  return starred;
}
