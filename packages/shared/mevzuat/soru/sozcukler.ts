import { foldChars } from '../../text/folding.ts';

/** Folded. They stand in every question and topic, and say nothing of what is looked for. */
export const DURAK_SOZCUKLER: ReadonlySet<string> = new Set([
  'acaba',
  'ait',
  'ama',
  'ancak',
  'arasinda',
  'bana',
  'bazi',
  'ben',
  'bir',
  'biz',
  'bu',
  'buna',
  'bunlar',
  'bunun',
  'cok',
  'daha',
  'dair',
  'de',
  'da',
  'diye',
  'en',
  'eder',
  'edilir',
  'edilen',
  'gibi',
  'gore',
  'hakkinda',
  'hangi',
  'hangisi',
  'hangileri',
  'her',
  'icin',
  'icinde',
  'ile',
  'ilgili',
  'ilgilidir',
  'iliskin',
  'ise',
  'kac',
  'kadar',
  'ki',
  'kim',
  'kimler',
  'mi',
  'mu',
  'midir',
  'mudur',
  'nasil',
  'nasildir',
  'ne',
  'neden',
  'neler',
  'nelerdir',
  'nedir',
  'nerede',
  'ni',
  'olan',
  'olarak',
  'oldu',
  'olur',
  'olup',
  'onun',
  'sayili',
  'su',
  'tarihli',
  'tum',
  've',
  'var',
  'varsa',
  'veya',
  'vardir',
  'ya',
  'yok',
  'zaman',
]);

/** What a question looks for, each word once and as it was written. */
export const soruTerimleri = (soru: string): string[] => [
  ...new Map(
    (soru.normalize('NFC').match(/[\p{L}\p{N}]+/gu) ?? [])
      .map((word): [string, string] => [foldChars(word), word.toLocaleLowerCase('tr')])
      .filter(([word]) => !DURAK_SOZCUKLER.has(word) && /\d|../.test(word)),
  ).values(),
];

const LONG_WORD = 6;
/** Plural, possession and case; at least four letters stay. Folded. */
const ENDINGS = /(?<=^.{4,})(?:l[ae]r)?(?:s?[iu])?(?:n?[iu]n|n?d[ae]n?|t[ae]n?|n?[ae]|y?[iu])?$/;
/** "ortaklık" and "ortaklığı", "kazanç" and "kazancı": the last letter changes before an ending. */
const CHANGING = /(?<=^.{4,})[bcdgkpt]$/;

/** What of a word stays when its endings change: "istisnalar" and "istisnası" share "istisna". */
export const sozcukKoku = (word: string): string =>
  word.length < LONG_WORD || /\d/.test(word) ? word : word.replace(ENDINGS, '').replace(CHANGING, '');

/** A number stands for itself; a word also for its forms. `word` is folded. */
export const terimEslesir = (word: string, term: string): boolean => {
  const wanted = foldChars(term);
  return /\d/.test(term) ? word === wanted : word.startsWith(sozcukKoku(wanted));
};
