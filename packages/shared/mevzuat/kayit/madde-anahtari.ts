import { foldChars, toTurkishUpper } from '../../text/folding.ts';

/**
 * A text counts its additional, provisional and repeated articles apart from the others. "ekli" is a schedule or tariff
 * behind them; "metin" is a ruling or report, which is kept in one piece.
 */
export type MaddeTuru = 'madde' | 'ek' | 'gecici' | 'ek_gecici' | 'mukerrer' | 'ekli' | 'metin';

const MADDE_ETIKETLERI: Readonly<Record<MaddeTuru, string>> = {
  madde: 'Madde',
  ek: 'Ek madde',
  gecici: 'Geçici madde',
  ek_gecici: 'Ek geçici madde',
  mukerrer: 'Mükerrer madde',
  ekli: 'Ekli metin',
  metin: 'Madde',
};

const isMaddeTuru = (text: string): text is MaddeTuru => Object.hasOwn(MADDE_ETIKETLERI, text);

/** One of the words before "madde" or its number, as patterns for folded text look for it: "ek ", "mük. ". "En geç" is none. */
export const MADDE_ONEKI = '(?:(?:ek|gecici|mukerrer|(?<!en )gec|muk) |(?:gec|muk)\\. ?)';

/** From the words before "madde", such as "EK GEÇİCİ"; none of them for an ordinary article. */
export function maddeTuruOnekten(words: string): MaddeTuru {
  const folded = foldChars(words);
  const [ek, gecici, mukerrer] = [/\bek\b/, /\bgec(?:ici)?\b/, /\bmuk(?:errer)?\b/].map((word) =>
    word.test(folded),
  );
  if (mukerrer) return 'mukerrer';
  if (gecici) return ek ? 'ek_gecici' : 'gecici';
  return ek ? 'ek' : 'madde';
}

/** "32 / c" gives "32/C". None when the text holds no article number. */
export function noTemizle(text: string): string | null {
  const { digits = '', letter } = /^\s*(?<digits>\d+)\s*(?:\/\s*(?<letter>\p{L}))?/u.exec(text)?.groups ?? {};
  const number = digits.replace(/^0+/, '');
  if (!number) return null;
  return letter ? `${number}/${toTurkishUpper(letter)}` : number;
}

/** Names an article within its text, in the store as in change cards and mappings: "gecici:17", "madde:32/C". */
export const anahtarOlustur = (tur: MaddeTuru, no: string): string => `${tur}:${no}`;

/** Articles whose paragraphs have capital letters: "mükerrer 298/A" is no article of its own. */
export const HARFLI_FIKRALAR: ReadonlySet<string> = new Set(['mukerrer:298']);

export const maddeEtiketiOlustur = (tur: MaddeTuru, no: string): string => `${MADDE_ETIKETLERI[tur]} ${no}`;

export function maddeAnahtarindanEtiket(key: string | null): string | null {
  const [, tur = '', no] = /^(.*?):(.+)$/.exec(key ?? '') ?? [];
  if (!no) return null;
  return maddeEtiketiOlustur(isMaddeTuru(tur) ? tur : 'madde', no);
}
