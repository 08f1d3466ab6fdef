// When the provisions of an amending text take effect, as its own last articles say.
import { addDays } from '../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../dates/months.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';
import { anahtarOlustur } from '../kayit/madde-anahtari.ts';
import { bosluk, isoTarih } from './belge/yazim.ts';
import { FIIL_DESENI } from './hukum/fiiller.ts';
import { belgeAtiflari } from './hukum/hedef.ts';
import type { DegisiklikKarti } from './kart/kart.ts';
import { MADDE_LISTESI, maddeBasvurulariniBul } from './kart/konum.ts';
import { sayiOku } from './sayi-sozleri.ts';

export interface YururlukKurali {
  /** Keys of the text's own articles that the rule names. */
  maddeler: string[];
  /** "3 üncü maddesi hariç": articles that it leaves to other rules. */
  haric: string[];
  /** It speaks of a part of its articles only. */
  kismi: boolean;
  /** It speaks of what its articles change in another text, so other rules may name the same articles. */
  baskaMetinde: boolean;
  /** Texts whose changes it names without saying by which article they were made. */
  hedefNolar: string[];
  /** It covers every article that no other rule names. */
  genel: boolean;
  tarih: string | null;
  not: string;
}

const TAKES_EFFECT = /yururluge girer\b/;

export const yururluktenSozEder = (folded: string): boolean =>
  TAKES_EFFECT.test(folded) && !FIIL_DESENI.test(folded);

const KINDS =
  'kanun|cumhurbaskanligi kararname|kararname|yonetmeli[kg]|tuzu[kg]|teblig|karar|genelge|yonerge|usul ve esas|esas';
const SPEAKS_OF = (kinds: string): RegExp =>
  new RegExp(
    `^(?:\\(1\\) )?(?:[^.;:]* (?:hazirlanan|duzenlenen|cikarilan|belirlenen|alinarak|alinan) )?(?:is)?bu (?:genel |cumhurbaskani )?(?:${kinds})(?!\\S* (?:eki|ekinde|ekli|ekleri|kapsam[a-z]*|uyarinca|geregince)\\b)`,
  );
const THE_TEXT = SPEAKS_OF(KINDS);
const THE_TARIFF = SPEAKS_OF(`tarife|${KINDS}`);
const IS_TARIFF = /\btarife(?:si)?(?: ?\([^()]*\))*$/;

/** The text speaks of itself; "bu Tarife" is the text only where its own title is a tariff's. */
const kendindenSozEder = (folded: string, heading: string): boolean =>
  (IS_TARIFF.test(foldChars(heading)) ? THE_TARIFF : THE_TEXT).test(folded);

/** The closing article that tells when the text takes effect. */
export const yururlukMaddesiMi = (folded: string, heading: string): boolean =>
  yururluktenSozEder(folded) && kendindenSozEder(folded, heading);

export const yurutmeMaddesiMi = (folded: string, heading: string): boolean =>
  kendindenSozEder(folded, heading) && /\byurutur\b/.test(folded);

const ayBasi = (date: string): string => `${addMonths(monthOf(date), 1)}-01`;
const yilBasi = (date: string): string => `${Number(date.slice(0, 4)) + 1}-01-01`;

const PUBLICATION_FOLLOWED = 'yayim(?:ini|i tarihini|landigi tarihi) (?:izleyen|takip eden) ';
const NEXT_MONTH = new RegExp(
  `${PUBLICATION_FOLLOWED}ay(?:in)? ?(?:bas(?:inda|langicinda)|(?:ilk|birinci|1 inci) gunu)`,
);
const NEXT_YEAR = new RegExp(`${PUBLICATION_FOLLOWED}yil(?:in)? ?bas(?:inda|langicinda)`);
const ON_PUBLICATION = /yayimi tarihi(?!ni\b)|yayimlandigi tarihte/;
/** "yayımı tarihinden itibaren altı ay sonra" */
const AFTER_PUBLICATION = /yayimi tarihinden [^,;.]*\b(?:gun|hafta|ay|yil)[a-z]* (?:sonra|icinde)/;

const DAY = '(?:(?<gun>[a-z\\d][^,;()]{0,25}?)(?: \\([^()]{1,25}\\))? )?gun(?![a-z]*(?:ler|ku))';
/** "yayımı tarihini takip eden otuzuncu gün", "yayımından 90 gün sonra" */
const COUNTED_DAYS = [
  new RegExp(`${PUBLICATION_FOLLOWED}${DAY}`),
  new RegExp(`yayim(?:indan|i tarihinden|landigi tarihten)(?: itibaren| baslayarak)? ${DAY} sonra`),
];

/** How many days after the publication. */
function gunSayisi(folded: string): number | null {
  const found = COUNTED_DAYS.map((pattern) => pattern.exec(folded)).find(Boolean);
  if (!found) return null;
  const days = found.groups?.gun;
  return days === undefined ? 1 : sayiOku(days);
}

const FROM_DAY = 'tarihinden itibaren(?=$|,| ve | yururluge)';
/** "1/1/2027 tarihinde", "1 Ocak 2027 tarihinden itibaren yürürlüğe"; a day from which it applies is another one. */
const ON_DAY = new RegExp(
  `(?<!\\d)(\\d{1,2})([/. ])(\\d{1,2}|${FOLDED_MONTH_NAMES.join('|')})\\2(\\d{4})(?: tarihinde\\b| ${FROM_DAY}|[’']?[dt][ae]\\b|$)`,
);

function yazilanGun(folded: string): string | null {
  const [, day = '', , month = '', year = ''] = ON_DAY.exec(folded) ?? [];
  return isoTarih(day, FOLDED_MONTH_NAMES.indexOf(month) + 1 || month, year);
}

export function yururlukTarihi(folded: string, gazeteTarihi: string | null): string | null {
  const written = yazilanGun(folded);
  if (written) return written;
  if (!gazeteTarihi) return null;
  const days = gunSayisi(folded);
  if (days) return addDays(gazeteTarihi, days);
  if (AFTER_PUBLICATION.test(folded)) return null;
  if (NEXT_MONTH.test(folded)) return ayBasi(gazeteTarihi);
  if (NEXT_YEAR.test(folded)) return yilBasi(gazeteTarihi);
  return ON_PUBLICATION.test(folded) ? gazeteTarihi : null;
}

const APPLIED = '[^;]* (?:uygulanmak|gecerli olmak) uzere';
/** "1/1/2026 tarihinden itibaren elde edilen gelirlere uygulanmak üzere yayımı tarihinde" */
const APPLIES_FROM = new RegExp(
  `(?<!\\d)(\\d{1,2})([/. ])(\\d{1,2}|${FOLDED_MONTH_NAMES.join('|')})\\2(\\d{4}) tarihinden${APPLIED}`,
);
const APPLIES_TO_YEAR = new RegExp(
  `(?<![\\d/.])(\\d{4}) (?:(?:takvim )?yili|(?:hesap|vergilendirme) donemi)${APPLIED}`,
);

/** Since when the law's change applies where its rule names another day than that of its taking effect. */
export function uygulamaBaslangici(rule: string): string | null {
  const folded = foldChars(rule);
  const [, day = '', , month = '', year = ''] = APPLIES_FROM.exec(folded) ?? [];
  const named = isoTarih(day, FOLDED_MONTH_NAMES.indexOf(month) + 1 || month, year);
  const ofYear = APPLIES_TO_YEAR.exec(folded)?.[1];
  return named ?? (ofYear ? `${ofYear}-01-01` : null);
}

/** Words behind which a rule comes back from an amended text to the amending one. */
const OWN_AGAIN =
  /\b(?:degistiren|ekleyen|kaldiran|duzenleyen|bu (?:kanun|kararname|yonetmeli[kg]|teblig|karar))/;

const EXCEPTED = new RegExp(`${MADDE_LISTESI}(?: (?!\\d|madde)[^\\s,;]+){0,4}? (?:haric|disinda)`, 'g');

/** Parts the articles of the text itself from those of the texts that it amends. */
function namedArticles(text: string): Omit<YururlukKurali, 'genel' | 'tarih' | 'not'> {
  let own = text;
  const hedefNolar: string[] = [];
  for (const { bas, hedef } of belgeAtiflari(text, new Map())) {
    const length = foldChars(text.slice(bas)).search(OWN_AGAIN);
    const end = length < 0 ? text.length : bas + length;
    own = own.slice(0, bas) + ' '.repeat(end - bas) + own.slice(end);
    if (hedef?.no) hedefNolar.push(hedef.no);
  }
  const keysIn = (part: string) =>
    maddeBasvurulariniBul(part, foldChars(part)).map(({ tur, no }) => anahtarOlustur(tur, no));
  const haric: string[] = [];
  own = own.replace(/\(([^()]* hariç)\)/g, ' $1 ');
  for (const { 0: words, index } of foldChars(own).matchAll(EXCEPTED)) {
    const end = index + words.length;
    haric.push(...keysIn(own.slice(index, end)));
    own = own.slice(0, index) + ' '.repeat(words.length) + own.slice(end);
  }
  const folded = foldChars(own);
  const maddeler = keysIn(own).filter((key) => !haric.includes(key));
  const kismi = new RegExp(`${MADDE_LISTESI}(?<=(?:si|leri)nin)`).test(folded);
  return {
    maddeler,
    haric,
    kismi,
    baskaMetinde: hedefNolar.length > 0,
    hedefNolar: maddeler.length ? [] : hedefNolar,
  };
}

const THE_OTHERS = /\bdiger(?:leri\b| (?:madde|hukum))/;
const THE_WHOLE = /\bbu (?:kanun|yonetmeli[kg]|teblig|kararname)\S* yayim|^bu \S+ yayimi/;

const namesSomething = (part: string): boolean => {
  const { maddeler, hedefNolar } = namedArticles(part);
  return maddeler.length > 0 || hedefNolar.length > 0;
};

/** Behind a day: "1 inci maddesi 1/3/2027 tarihinde, 2 nci maddesi yayımından altı ay sonra ve …" */
const BEHIND_DAY =
  /(?<=(?:tarihinde|tarihte|sonra|başında|başlangıcında|sonunda|gün|günü|günde|gününde|tarihinden itibaren)(?: ise)?|\d{4})(?:[,;]| ve) |(?<=girer)\. /u;
const DAYS = new RegExp(
  `tarihinde\\b|${FROM_DAY}|tarihte\\b|\\bsonra\\b|(?:bas(?:inda|langicinda)|sonunda)\\b|\\bgun(?:u|de|unde)\\b`,
  'g',
);

/** A part for each day, with what takes effect on it. */
function splitAtDays(text: string): string[] {
  const parts: string[] = [];
  for (const piece of text.split(BEHIND_DAY)) {
    const others = foldChars(piece).search(THE_OTHERS);
    const own = others > 0 && namesSomething(piece.slice(0, others)) ? others : 0;
    const last = parts.at(-1);
    if (last === undefined || namesSomething(piece) || others >= 0)
      parts.push(...[piece.slice(0, own), piece.slice(own)].filter(Boolean));
    else parts[parts.length - 1] = `${last}, ${piece}`;
  }
  return parts;
}

const CLAUSE = /(?:^|(?<=[,;:]\s*))(?=\p{Ll}\)\s)/u;

export function yururlukKurallari(article: string, gazeteTarihi: string | null): YururlukKurali[] {
  const text = bosluk(article);
  const parts = text.split(CLAUSE).map((part) => part.trim().replace(/^\p{Ll}\)\s+/u, ''));
  const rules = parts
    .filter(Boolean)
    .flatMap(splitAtDays)
    .flatMap((part): YururlukKurali[] => {
      const folded = foldChars(part);
      const named = namedArticles(part);
      // "1/3/2027 tarihinde 1 inci, 1/1/2028 tarihinde 2 nci maddesi": which day is whose can't be told.
      const isMixed = named.maddeler.length > 1 && (folded.match(DAYS)?.length ?? 0) > 1;
      const tarih = isMixed ? null : yururlukTarihi(folded, gazeteTarihi);
      const isNamed = named.maddeler.length > 0 || named.hedefNolar.length > 0;
      const general = THE_OTHERS.test(folded) || THE_WHOLE.test(folded);
      if (!tarih && !isNamed && !general && !TAKES_EFFECT.test(folded)) return [];
      return [{ ...named, genel: !isNamed, tarih, not: part.replace(/[\s,;]+$/, '') }];
    });
  if (rules.length || !TAKES_EFFECT.test(foldChars(text))) return rules;
  const tarih = yururlukTarihi(foldChars(text), gazeteTarihi);
  return [{ ...namedArticles(''), genel: true, tarih, not: text }];
}

function yururlugu(
  card: DegisiklikKarti,
  rules: readonly YururlukKurali[],
  gazeteTarihi: string | null,
  article: string | null,
): DegisiklikKarti['yururluk'] {
  const naming = rules.filter(
    ({ maddeler, hedefNolar }) =>
      (article !== null && maddeler.includes(article)) || hedefNolar.includes(card.hedef?.no ?? ''),
  );
  const isUnsure = ({ kismi, hedefNolar, baskaMetinde }: YururlukKurali) =>
    kismi || hedefNolar.length > 0 || (baskaMetinde && naming.length > 1);
  // Whether the card is the part that such a rule speaks of, a person has to see.
  if (naming.some(isUnsure)) return { tarih: null, not: naming.map((rule) => rule.not).join('; ') };
  const rule = naming[0] ?? rules.find(({ genel, haric }) => genel && !haric.includes(article ?? ''));
  if (!rule)
    return { tarih: null, not: 'Yürürlük hükmü metinden çözülemedi; belgenin yürürlük maddesine bakın.' };
  const { tarih, not } = rule;
  if (!tarih || !gazeteTarihi || tarih <= gazeteTarihi) return { tarih, not };
  return {
    tarih,
    not: `Ertelenmiş yürürlük: bu hüküm yayımdan sonraki bir tarihte (${formatDateTR(tarih)}) yürürlüğe girer. ${not}`,
  };
}

/** `articleOf` gives the key of the amending article that a card was made from. */
export function yururlukUygula(
  cards: readonly DegisiklikKarti[],
  rules: readonly YururlukKurali[],
  gazeteTarihi: string | null,
  articleOf: (card: DegisiklikKarti) => string | null,
): void {
  for (const card of cards) card.yururluk = yururlugu(card, rules, gazeteTarihi, articleOf(card));
}
