/** What Turkish letters are in the code page of Western Europe, as which old programs pass on what they print. */
const TURKISH: Readonly<Record<string, string>> = { ý: 'ı', Ý: 'İ', þ: 'ş', Þ: 'Ş', ð: 'ğ', Ð: 'Ğ' };

/** "ý" alone may be a name's: "Novotný". */
export const hasWesternLetters = (text: string): boolean => /[þÞðÐ]/.test(text);
/** Whoever has these needs no others in their place. */
export const hasTurkishLetters = (text: string): boolean => /[ıİşŞğĞ]/.test(text);

export const westernAsTurkish = (text: string): string =>
  text.replace(/[ýÝþÞðÐ]/g, (letter) => TURKISH[letter] ?? letter);
