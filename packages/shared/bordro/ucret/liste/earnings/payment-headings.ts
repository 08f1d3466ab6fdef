// Under which headings money may be a part of somebody's wage, whatever it is called.
import { NO_AMOUNT, namesExtra } from '../columns/extras.ts';
import { namesNoWage } from '../columns/headings.ts';
import { namesPaidOut } from '../columns/net-pay.ts';
import { hasOwnSums } from '../columns/own-sums.ts';
import { namesDeduction } from '../columns/withheld.ts';
import { isGrossHeading } from './gross-headings.ts';

/** What somebody costs beside his pay. */
export const COST = /\b(isveren|isv|kdv|fatura|gider\w*|karsili\w*|yuku?)\b/;
const NO_PAYMENT =
  /\b(net|isveren|isv|maliyet|matrah|gun|saat|vergi|kesinti|kidem(?! (?:zam|tesvik))|ihbar|toplam|devreden|gecen|alacak|borc|bakiye)\b/;
export const NO_MONEY = /\b(no|numarasi?|kod\w*|tc|tckn|kimlik|sicil|sira|tel\w*|hesap|iban|tarih)\b/;
/** Kept back, sold, agreed or counted. */
const NOT_OF_MONTH =
  /\b(20\d\d|avans\w*|icra\w*|nafaka\w*|haciz|bes|ceza\w*|kredi\w*|taksit\w*|hasar\w*|zimmet\w*|limit\w*|satis\w*|ciro\w*|hedef\w*|km|dogum|yas\w*|yil|yili|yillik|mezun\w*|saat\w*|gunluk|asgari|elden|banka\w*|dahili|yevmiye|brut|devir|emanet|eski|onceki|(?<!\bkidem )zam\w*|artis|istisna\w*|indirim\w*|tesvik\w*|oran\w*|kod\w*|gecen|kalan)\b/;

export const mayBePaid = (heading: string): boolean =>
  !namesDeduction(heading) &&
  !namesNoWage(heading) &&
  !isGrossHeading(heading) &&
  !NO_PAYMENT.test(heading) &&
  !COST.test(heading);

/** What the list works out from the pay is none of it. */
export const mayBePartOfPay = (heading: string): boolean =>
  mayBePaid(heading) && !namesPaidOut(heading) && !hasOwnSums([heading], []);

/** "Yol" or "Ekstra": under any name money may be a wage that isn't in the gross. */
export function mayBeOnTop(heading: string): boolean {
  // "Telefon Desteği" is money, "Telefon" a number.
  const others = heading.replace(/\btelefon /, '');
  return (
    Boolean(heading) &&
    mayBePartOfPay(heading) &&
    !namesExtra(heading) &&
    ![NO_MONEY, NO_AMOUNT, NOT_OF_MONTH].some((name) => name.test(others))
  );
}
