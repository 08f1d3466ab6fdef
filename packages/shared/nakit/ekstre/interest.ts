// Whether a bank's movement is a loan's or deposit's interest, or pays the principal back with it.
import { foldChars, foldText } from '../../text/folding.ts';

/** "Kredi kapama (faiz dahil)", but not "Kapama faizi" */
const BACK =
  /\b(anapara|taksi[dt]|geri odeme|faiziyle|faiz\w* (dahil|ile|birlikte)|kapa(ma|tma|nis|ndi)\w*(?! faizi))/;

/** The taxes on a loan's interest go with it: "Taksit (faiz + BSMV)", "Rotatif faizi BSMV dahil". */
export const withoutInterestTax = (folded: string): string =>
  /\b(faiz(?!siz)|kar pay|anapara)|\b(bsmv|kkdf) dahil/.test(folded)
    ? folded.replace(
        /(?<!\b(?:ithalat|gumruk))(?: (?:bsmv|kkdf) dahil|(?: (?:ve|ile))* (?:bsmv|kkdf)\w*)/g,
        '',
      )
    : folded;

/** Participation banks take a share of the profit in place of interest. */
export const foldInterest = (text: string): string =>
  withoutInterestTax(foldText(text).replace(/\bkar pay(?=i)/g, 'faiz'));

/** Whether a bank took interest on its day, which pays nothing back, and not as a part of an instalment. */
export function isInterestAlone(text: string): boolean {
  const folded = foldInterest(text);
  return /\bfaiz(?!siz)/.test(folded) && (!BACK.test(folded) || /\bgecikme(?! faiz\w* dahil)/.test(folded));
}

/** "Taksit + faiz", "3. taksit (faiz 500)" and "Kapama (faiz dahil)", but neither "Kredi taksit faiz tahsilatı" nor "3. taksit faizi (123)". */
const WITH_INTEREST = /\banapara|\bfaiz(li|iyle|\w* (dahil|ile|birlikte|ve)\b)|\b(ile|ve) faiz/;
const BESIDE = /[+&/]|\((?=\W*(?:faiz|kar pay)\w*\W+\w)/g;

/** Whether interest is only a part of what moved: many banks take an instalment's by itself. */
export const isWithPrincipal = (text: string): boolean =>
  /\bfaiz(?!siz)/.test(foldInterest(text)) &&
  !isInterestAlone(text) &&
  WITH_INTEREST.test(foldInterest(foldChars(text).replace(BESIDE, ' ile ')));
