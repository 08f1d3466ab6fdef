// Which articles of which laws the basis of a legal value cites: "GVK md. 40/1 ve 68/5", "5510 sayılı Kanun md. 81/c".
import { foldChars } from '../../text/folding.ts';
import { KANUN_KISALTMALARI } from '../atif/documents.ts';
import {
  anahtarOlustur,
  HARFLI_FIKRALAR,
  MADDE_ONEKI,
  type MaddeTuru,
  maddeEtiketiOlustur,
  maddeTuruOnekten,
  noTemizle,
} from '../kayit/madde-anahtari.ts';
import { belgeTuruBul, type NumaraliTur } from './belge-turu.ts';

export interface DayanakAtfi {
  belgeTur: NumaraliTur;
  belgeNo: string;
  /** None for the whole text. */
  maddeAnahtari: string | null;
  maddeEtiketi: string | null;
  fikra: number | null;
}

interface Anma {
  yer: number;
  bitis: number;
  belgeTur: NumaraliTur;
  belgeNo: string;
  /** It only names the act that amended the basis, or a text whose articles aren't followed. */
  degistiren: boolean;
  maddeler: Omit<DayanakAtfi, 'belgeTur' | 'belgeNo'>[];
}

const SAYILI_DESENI = /\b(\d{1,5}) sayili\b/g;
const KISALTMA_DESENI = new RegExp(
  `(?<!\\p{L})(${Object.keys(KANUN_KISALTMALARI).join('|')})(?!\\p{L})`,
  'gu',
);
const WINDOW = 90;

/** The words that say what a number belongs to. */
const windowAfter = (folded: string, end: number): string =>
  folded.slice(end, end + WINDOW).split(/[;,(:—]|\d{3,5}\s+(?:sayili\b|s\.)/, 1)[0] ?? '';

function parantezIciMi(text: string, position: number): boolean {
  const before = text.slice(0, position);
  return before.lastIndexOf('(') > before.lastIndexOf(')');
}

function anmalariBul(text: string, folded: string): Anma[] {
  const numbered = [...folded.matchAll(SAYILI_DESENI)].map(
    ({ 0: match, 1: belgeNo = '', index: yer }): Anma => {
      const bitis = yer + match.length;
      const tur = folded[yer - 1] === '/' ? null : belgeTuruBul(windowAfter(folded, bitis));
      const degistiren = tur === null || parantezIciMi(text, yer);
      return { yer, bitis, belgeTur: tur ?? 'kanun', belgeNo, degistiren, maddeler: [] };
    },
  );
  const abbreviated = [...text.matchAll(KISALTMA_DESENI)].map(({ 0: match, index: yer }): Anma => {
    const belgeNo = KANUN_KISALTMALARI[match] ?? '';
    return { yer, bitis: yer + match.length, belgeTur: 'kanun', belgeNo, degistiren: false, maddeler: [] };
  });
  return [...numbered, ...abbreviated].sort((a, b) => a.yer - b.yer);
}

const ONEK = `(${MADDE_ONEKI}*)`;
/** "298/b": a capital letter belongs to the number, a small one names a clause, a number a paragraph. */
const NO = '(\\d{1,3}(?:/(?:[a-z](?![a-z])|\\d{1,2}))?)';
/** "40. madde", "geçici 17 nci maddesi" and "geçici md. 8", "madde 32/A" */
const MADDE_DESENI = new RegExp(
  `(?<![\\w/.])${ONEK}(?:${NO}(?:\\.| ?(?:inci|nci|uncu|ncu))? madde[a-z]*|(?:md\\.?|madde[a-z]*|m\\.) ?${NO})`,
  'dg',
);
/** Further articles behind "md. 5, 6 ve geçici md. 8"; a number may also be that of another text. */
const DEVAMI = new RegExp(
  `(?:, | ve )${ONEK}${NO}(?![\\d./]| ?(?:inci|nci|uncu|ncu|sayili|sira|seri|madde|mukerrer))`,
  'dy',
);

interface MaddeAnmasi {
  yer: number;
  tur: MaddeTuru;
  no: string;
  fikra: number | null;
}

function maddeAnmasi(text: string, match: RegExpExecArray): MaddeAnmasi[] {
  const [, , first, second] = match.indices ?? [];
  const span = first ?? second;
  const written = span ? text.slice(...span) : '';
  const tur = maddeTuruOnekten(match[1] ?? '');
  const [digits = '', behind = ''] = written.split('/');
  const lettered = /^\p{Lu}$/u.test(behind) && !HARFLI_FIKRALAR.has(anahtarOlustur(tur, digits));
  const no = noTemizle(lettered ? written : digits);
  return no ? [{ yer: match.index, tur, no, fikra: /^\d+$/.test(behind) ? Number(behind) : null }] : [];
}

function maddeleriBul(text: string, folded: string): MaddeAnmasi[] {
  return [...folded.matchAll(MADDE_DESENI)].flatMap((match) => {
    const found = maddeAnmasi(text, match);
    DEVAMI.lastIndex = match.index + match[0].length;
    for (let next = DEVAMI.exec(folded); next; next = DEVAMI.exec(folded))
      found.push(...maddeAnmasi(text, next));
    return found;
  });
}

/** An article written farther away belongs to something else. */
const MADDE_ATIF_MESAFESI = 60;
/** Another text between a law and an article, whose article it then is. */
const ARADA_YASAK_DESENI = /;|teblig|yonetmelik|karar|genelge|sirkuler|sozlesme|rehber/;
/** The kind that belongs to the number itself: "9903 sayılı Cumhurbaşkanı Kararı md. 20". */
const OWN_KIND = /^(?: [a-z]+){0,2}? karar[a-z]*/;

/** The laws and articles that a basis cites. */
export function dayanaktanAtiflar(basis: string): DayanakAtfi[] {
  const folded = foldChars(basis);
  const mentions = anmalariBul(basis, folded);
  for (const { yer, tur, no, fikra } of maddeleriBul(basis, folded)) {
    const mention = mentions.findLast(({ bitis }) => bitis <= yer);
    const gap = mention && folded.slice(mention.bitis, yer).replace(OWN_KIND, ' ');
    if (!mention || !gap || gap.length > MADDE_ATIF_MESAFESI || ARADA_YASAK_DESENI.test(gap)) continue;
    mention.maddeler.push({
      maddeAnahtari: anahtarOlustur(tur, no),
      maddeEtiketi: maddeEtiketiOlustur(tur, no),
      fikra,
    });
  }
  const cited = mentions.filter(({ degistiren }) => !degistiren);
  const ofArticles = cited.flatMap(({ belgeTur, belgeNo, maddeler }) =>
    maddeler.map((madde) => ({ belgeTur, belgeNo, ...madde })),
  );
  const ofTexts = cited
    .filter(
      ({ belgeTur, belgeNo }) =>
        !ofArticles.some((one) => one.belgeTur === belgeTur && one.belgeNo === belgeNo),
    )
    .map(({ belgeTur, belgeNo }) => ({
      belgeTur,
      belgeNo,
      maddeAnahtari: null,
      maddeEtiketi: null,
      fikra: null,
    }));
  const byKey = Map.groupBy(
    [...ofArticles, ...ofTexts],
    (one) => `${one.belgeTur}:${one.belgeNo}|${one.maddeAnahtari}`,
  );
  return [...byKey.values()].flatMap(([first]) => first ?? []);
}
