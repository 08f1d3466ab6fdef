/*
 * Searches screen text for words to be replaced and for technical text, and returns each hit with
 * the words around it. Both searches run their patterns through one global matcher and gather hits
 * in a map, whose keys decide what counts as a repeat and whose insertion order decides which hits
 * survive the limit.
 */
import { baglamOf } from './bad-text.ts';

const EN_COK_BULGU = 20;

export interface TermFinding {
  bulunan: string;
  aciklama: string;
  baglam: string;
}

/** `\b` knows no Turkish letters. */
const word = (pattern: string, flags = 'iu') =>
  new RegExp(`(?<![\\p{L}\\d])(?:${pattern})(?![\\p{L}\\d])`, flags);

/**
 * "Net kar" matches, but "net kâr" doesn't, as â is another letter, nor does "dönem karşılığı",
 * where a letter follows "kar".
 */
const YASAKLI_TERIMLER: readonly { desen: RegExp; yerine: string }[] = [
  { desen: word('e-?mail'), yerine: 'e-posta' },
  { desen: word('(?:net|brüt|dönem|faaliyet) kar[ıi]?'), yerine: 'kâr' },
  { desen: word('karlılık'), yerine: 'kârlılık' },
  { desen: word('dashboard'), yerine: 'pano' },
  { desen: word('login'), yerine: 'giriş' },
  { desen: word('backup'), yerine: 'yedek' },
  { desen: word('upload'), yerine: 'yükleme' },
  { desen: word('default'), yerine: 'varsayılan' },
];

const TEKNIK_DESENLER: readonly { ad: string; desen: RegExp }[] = [
  { ad: 'Kayıt kimliği', desen: word('[0-7][0-9A-HJKMNP-TV-Z]{25}', 'u') },
  { ad: 'Ham zaman damgası', desen: /\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d/ },
  {
    ad: 'Program hatası',
    desen: /\b(?:Type|Range|Reference|Syntax|Zod)Error\b|\bSQLITE_[A-Z]+|\bE(?:NOENT|ACCES|PERM)\b/,
  },
  { ad: 'Hata kodu', desen: /\b(?:YETKI_YOK|AY_KAPALI|MODUL_KAPALI|OTURUM_YOK)\b/ },
  { ad: 'Doldurulmamış şablon', desen: /\$?\{[a-zA-Z_]+\}/ },
];

/**
 * matchAll throws on a pattern without the `g` flag, so a copy with it is built for each search.
 */
const everywhere = (text: string, { source, flags }: RegExp) => [
  ...text.matchAll(new RegExp(source, `${flags}g`)),
];

const findingOf = (text: string, { 0: bulunan, index }: RegExpExecArray, aciklama: string): TermFinding => ({
  bulunan,
  aciklama,
  baglam: baglamOf(text, index, bulunan.length),
});

/** Words for which the program has a term of its own. */
export function yasakliTerimBul(text: string): TermFinding[] {
  const findings = new Map<string, TermFinding>();
  for (const { desen, yerine } of YASAKLI_TERIMLER)
    for (const match of everywhere(text, desen)) {
      // The position is part of the key: a word used twice is reported twice, while two patterns
      // hitting the same word at the same place give one finding.
      const place = `${match.index}:${match[0].toLocaleLowerCase('tr')}`;
      if (!findings.has(place))
        findings.set(place, findingOf(text, match, `Terim sözlüğünde "${yerine}" yazılır.`));
    }
  return [...findings.values()].slice(0, EN_COK_BULGU);
}

export interface TechnicalNames {
  ipcAdlari?: readonly string[];
  tabloAdlari?: readonly string[];
}

/** What belongs into the folded detail of a notice and never into a screen's text. */
export function teknikMetinBul(
  text: string,
  { ipcAdlari = [], tabloAdlari = [] }: TechnicalNames = {},
): TermFinding[] {
  // The whole match must equal a known name, so "kur.latestAll" isn't taken for "kur.latest".
  const among = (names: readonly string[], desen: RegExp) =>
    everywhere(text, desen).filter(([name]) => names.includes(name));
  const kinds = [
    ...TEKNIK_DESENLER.map(({ ad, desen }) => ({ ad, matches: everywhere(text, desen) })),
    { ad: 'IPC işlem adı', matches: among(ipcAdlari, /\b[a-z][a-z\d]*\.[a-z][a-z\d]*\b/i) },
    { ad: 'Tablo adı', matches: among(tabloAdlari, /\b[a-z][a-z\d]*(?:_[a-z\d]+)+\b/) },
  ];
  // Keyed by kind and text without the position: a name that occurs repeatedly is reported once,
  // with the context of its first place.
  const findings = new Map<string, TermFinding>();
  for (const { ad, matches } of kinds)
    for (const match of matches)
      if (!findings.has(ad + match[0]))
        findings.set(
          ad + match[0],
          findingOf(text, match, `${ad} kullanıcıya gösterilmez; Ayrıntı alanına konur.`),
        );
  return [...findings.values()].slice(0, EN_COK_BULGU);
}
