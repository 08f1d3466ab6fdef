import { foldChars } from '#shared/text/folding.ts';

/** Words that most titles share: they tell companies apart only when nothing else does. */
const YOK_SAYILAN = new Set([
  'as',
  'anonim',
  'dis',
  'ihracat',
  'ithalat',
  'limited',
  'ltd',
  'san',
  'sanayi',
  'sirketi',
  'sti',
  'tic',
  'ticaret',
  've',
]);
const KOD_TABANI_AZAMI = 10;
const KOD_AZAMI = 12;
const MAX_NUMBER = 9999;

/** "Çınar San.Tic.A.Ş." gives "cinar san tic as": many write no space after a shortened word. */
const plainTitle = (unvan: string): string =>
  foldChars(unvan)
    .replace(/(?<=[a-z]{2})\./g, ' ')
    .replace(/[^a-z\d\s]/g, '');

const asciiBuyuk = (text: string) => plainTitle(text).toUpperCase();

/** A short code for a title that no other company has, archived ones included. */
export function uretSirketKodu(unvan: string, mevcutKodlar: Iterable<string>): string {
  const taken = new Set(Array.from(mevcutKodlar, (code) => code.toUpperCase()));
  const words = asciiBuyuk(unvan).split(/\s+/).filter(Boolean);
  const telling = words.filter((word) => !YOK_SAYILAN.has(word.toLowerCase()));
  const base = ((telling.length ? telling : words).join('') || 'SIRKET').slice(0, KOD_TABANI_AZAMI);
  if (!taken.has(base)) return base;
  for (let number = 2; number <= MAX_NUMBER; number++) {
    const code = `${base.slice(0, KOD_AZAMI - String(number).length)}${number}`;
    if (!taken.has(code)) return code;
  }
  return `${base.slice(0, 6)}${Date.now().toString(36).slice(-6).toUpperCase()}`;
}
