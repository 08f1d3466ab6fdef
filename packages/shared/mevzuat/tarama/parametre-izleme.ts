// Compares the headings of an issue of the Official Gazette with what the legal values of the ledger rest on.
import { foldChars } from '../../text/folding.ts';
import { belgeTuruBul } from '../esleme/belge-turu.ts';
import {
  IZLENMEYEN_TURLER,
  PARAMETRE_IZLEME_KURALLARI,
  type ParametreIzlemeKurali,
  TORBA_KANUN_KURALI,
  YALNIZ_KANUN_NO_TURLERI,
} from './izleme-kurallari.ts';

export interface IzlenenOge {
  sira: number;
  tur: string;
  baslik: string;
  url: string;
  kanunNo: string | null;
}

export interface IzlenenParametre {
  code: string;
  basis: string | null;
}

export interface ParametreDayanakEslesmesi {
  kural: Pick<ParametreIzlemeKurali, 'kod' | 'ad'>;
  oge: IzlenenOge;
  neden: string;
  /** Sorted, each once. */
  kodlar: string[];
}

/** Plain small letters; words apart by one blank, so that a phrase begins with a word. */
export const izlemeIcinNormalize = (text: string): string =>
  ` ${foldChars(text.normalize('NFC'))
    .replace(/[^a-z0-9/.]+/g, ' ')
    .trim()}`;

const LOOK_AHEAD = 90;

/** Whether a normalised title speaks of the law with that number: "193, 213 ve 3065 sayılı Kanunlarda". */
function kanunNumarasiGeciyor(title: string, no: string): boolean {
  const reference = new RegExp(`(?<![\\d/.])${no}(?:(?: ve| ile)? \\d{3,5})* sayili\\b`).exec(title);
  if (!reference) return false;
  const end = reference.index + reference[0].length;
  return belgeTuruBul(title.slice(end, end + LOOK_AHEAD)) === 'kanun';
}

/**
 * Courts' decisions and universities' rules name a subject without touching the law on it; "Asgari Ücret Tarifesi" is
 * what a profession charges, "Sağlık Uygulama Tebliği" what the insured get.
 */
const isOnlyAbout = (tur: string, title: string): boolean =>
  YALNIZ_KANUN_NO_TURLERI.has(tur) ||
  /\buniversitesi\b|\basgari ucret tarife|\bsaglik uygulama teblig/.test(title);

/** The rule's subject that a heading names: "Gecikme Zammı". */
export function basliktakiKonu(
  { tur, baslik }: Pick<IzlenenOge, 'tur' | 'baslik'>,
  { basliktaIfadeler }: ParametreIzlemeKurali,
): string | undefined {
  const title = izlemeIcinNormalize(baslik);
  if (isOnlyAbout(tur, title)) return undefined;
  return basliktaIfadeler.find((each) => title.includes(izlemeIcinNormalize(each)));
}

/** Why a heading concerns a rule; none when it doesn't. */
export function ogeKuralaUyuyor(oge: IzlenenOge, kural: ParametreIzlemeKurali): string | null {
  const phrase = basliktakiKonu(oge, kural);
  if (phrase) return `başlıkta "${phrase}" geçiyor`;
  const title = izlemeIcinNormalize(oge.baslik);
  const law = kural.kanunNumaralari.find((no) => no === oge.kanunNo || kanunNumarasiGeciyor(title, no));
  return law ? `${law} sayılı Kanuna atıf var` : null;
}

/** The codes of the values that a rule concerns. */
export function etkilenenKodlar(
  { kodOnekleri, dayanakIfadeleri }: ParametreIzlemeKurali,
  parametreler: readonly IzlenenParametre[],
): string[] {
  const phrases = dayanakIfadeleri.map(izlemeIcinNormalize);
  const concerned = parametreler.filter(({ code, basis }) => {
    if (kodOnekleri.some((prefix) => code.startsWith(prefix))) return true;
    const cited = phrases.length && basis ? izlemeIcinNormalize(basis) : '';
    return phrases.some((phrase) => cited.includes(phrase));
  });
  return [...new Set(concerned.map(({ code }) => code))].sort();
}

export function parametreDayanakEslesmeleri(
  ogeler: readonly IzlenenOge[],
  parametreler: readonly IzlenenParametre[],
  kurallar: readonly ParametreIzlemeKurali[] = PARAMETRE_IZLEME_KURALLARI.value,
): ParametreDayanakEslesmesi[] {
  const codesOf = new Map<string, string[]>();
  const concerned = (kural: ParametreIzlemeKurali): string[] => {
    const codes = codesOf.get(kural.kod) ?? etkilenenKodlar(kural, parametreler);
    codesOf.set(kural.kod, codes);
    return codes;
  };
  return ogeler.flatMap((oge) => {
    if (IZLENMEYEN_TURLER.has(oge.tur)) return [];
    const matches = kurallar.flatMap((kural): ParametreDayanakEslesmesi[] => {
      const neden = ogeKuralaUyuyor(oge, kural);
      const kodlar = neden ? concerned(kural) : [];
      return neden && kodlar.length ? [{ kural: { kod: kural.kod, ad: kural.ad }, oge, neden, kodlar }] : [];
    });
    // A law that amends many others is read as a whole: one finding names all that it may touch.
    const omnibus = matches.find(({ kural }) => kural.kod === TORBA_KANUN_KURALI);
    if (!omnibus) return matches;
    return [{ ...omnibus, kodlar: [...new Set(matches.flatMap(({ kodlar }) => kodlar))].sort() }];
  });
}
