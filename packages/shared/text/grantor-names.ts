import { foldChars } from './folding.ts';

/** Banks cut long names off, accountants shorten their words. */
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

/** What the state gives up or grants is paid for no delivery; what a supplier grants for sales may be. */
const SUBSIDY =
  /^(?!.*\b(ciro|satis|bes|bireysel emekli)).*(\b(sgk|ssk|5510|6111|hibe\w*|is ?kur|kosgeb|tubitak|teydeb|hazine|turquality|ipard|tkdk|5 puan\w*)\b|kalkinma ajans|tesvi[kg]|\bprim\w* indirim|\b(ucret|istihdam|devlet|fuar|ihracat|ar-?ge|prim|yatirim|tarim\w*|mazot|gubre|bakanli[kg]\w*) dest|\b(devlet|staj\w*) katki)/;

/** Whether an account is named for money that the state or an institution grants. */
export const namesSubsidy = (accountName: string): boolean =>
  SUBSIDY.test(withShortGrantors(foldChars(accountName)));
