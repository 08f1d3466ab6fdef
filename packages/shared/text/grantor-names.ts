/** Letters of two words may be parted by anything; banks cut long names off, accountants shorten them. */
const named = (...words: string[]) => new RegExp(`\\b${words.join('[^a-z0-9]+')}`, 'g');

const SHORT_NAMES = [
  [named('turkiye', 'bilimsel', 've', 'tek\\w*(?:[^a-z0-9]+aras\\w*(?:[^a-z0-9]+kur\\w*)?)?'), 'tubitak'],
  [named('kucuk', 've', 'orta', 'olcek\\w*', 'isletmeleri\\b(?:[^a-z0-9]+gelis\\w*)?'), 'kosgeb'],
  [named('turkiye', 'is', 'kurumu'), 'iskur'],
  [named('tarim', 've', 'kirsal', 'kalkinma\\w*(?:[^a-z0-9]+dest\\w*)?'), 'tkdk'],
] as const;

/** A folded text in which the institutions that pay grants bear their short names, whichever a bank or a book gives them. */
export const withShortGrantors = (folded: string): string =>
  SHORT_NAMES.reduce((text, [fullName, short]) => text.replace(fullName, short), folded);
