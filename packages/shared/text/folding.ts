const PLAIN_LETTERS: Readonly<Record<string, string>> = {
  ç: 'c',
  ğ: 'g',
  ı: 'i',
  ö: 'o',
  ş: 's',
  ü: 'u',
  â: 'a',
  î: 'i',
  û: 'u',
};

const EITHER_CASE: Readonly<Record<string, string>> = {
  ...PLAIN_LETTERS,
  Ç: 'c',
  Ğ: 'g',
  İ: 'i',
  Ö: 'o',
  Ş: 's',
  Ü: 'u',
  Â: 'a',
  Î: 'i',
  Û: 'u',
};

/**
 * Lower case with the Turkish letters as plain Latin ones. Each character gives exactly one, so a place
 * found in the folded text is the same place in the given one.
 */
export const foldChars = (text: string): string =>
  text.replace(/[çğıöşüâîûÇĞİÖŞÜÂÎÛ]/g, (letter) => EITHER_CASE[letter] ?? letter).toLowerCase();

/** Every character that `foldChars` gives as this one. */
export const spellingsOf = (folded: string): string => {
  const letters = [
    folded,
    ...Object.keys(PLAIN_LETTERS).filter((letter) => PLAIN_LETTERS[letter] === folded),
  ];
  return [
    ...new Set(letters.flatMap((letter) => [letter, letter.toUpperCase(), toTurkishUpper(letter)])),
  ].join('');
};

/** Folds a text for searching; the searched text and the search term are folded alike. */
export const normalizeForSearch = (text: string | null | undefined): string => foldChars(text ?? '');

/** By it values of a source's column are compared, however they are written; empty for an empty value. */
export const valueKey = (value: string | null | undefined): string =>
  foldChars((value ?? '').trim().replace(/\s+/g, ' '));

/** By it two records that bear these texts are the same one, however their letters and spaces are written. */
export const identityKey = (...texts: readonly string[]): string =>
  foldChars(JSON.stringify(texts)).replace(/\s+/g, '');

/** A cheque's or note's number, which programs fill up with zeros. */
export const serialKey = (serial: string): string => identityKey(serial.trim().replace(/^0+(?=.)/, ''));

export const toTurkishUpper = (text: string): string => text.toLocaleUpperCase('tr');
export const toTurkishLower = (text: string): string => text.toLocaleLowerCase('tr');

/** With its first letter in upper case. */
export const capitalized = (text: string): string => toTurkishUpper(text.charAt(0)) + text.slice(1);

/** As it stands within a sentence: abbreviations keep their letters. */
export const uncapitalized = (text: string): string =>
  /^\p{Lu}{2}/u.test(text) ? text : toTurkishLower(text.charAt(0)) + text.slice(1);

const turkishOrder = new Intl.Collator('tr');

/** Turkish alphabetical order. */
export const compareText = (a: string, b: string): number => turkishOrder.compare(a, b);

/** Plain lower-case letters and digits only, words apart by one space. */
export const foldText = (text: string): string =>
  foldChars(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

/** For what holds English letters only, such as user names and addresses: a Turkish keyboard's capital of "i" is "İ". */
export const lowerCaseEnglish = (typed: string): string => typed.replaceAll('İ', 'i').toLowerCase();
