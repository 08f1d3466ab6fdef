import { formatMoneyMinor } from '../text/display.ts';

const ONCE_RETURNED =
  'Geri alındıysa tahsilatını, başka bir vergiye mahsup edildiyse o ödemeyi nakit planına “Ekim KDV, fazla ödemeden mahsup” gibi bir açıklamayla kaydedin.';

/** What was paid of a tax once more than its return asks for, as the cash plan, a bank statement or the ledger tells. */
const paidTwiceText = (title: string, minor: number): string =>
  `${title}: vergi nakit planına, banka ekstresine ya da muavine göre iki kez ödenmiş görünüyor; ${formatMoneyMinor(minor, 'TRY')} fazla. Ödeme iki kez yapıldıysa iadesini ya da mahsubunu isteyin (VUK md. 120), kayıt iki kez girildiyse birini iptal edin. ${ONCE_RETURNED}`;

/** What the cash plan has paid beyond all that a tax's slip may hold. */
const paidBeyondText = (title: string, minor: number): string =>
  `${title}: ödenen tutar tahakkuk eden tutarı aşıyor; ${formatMoneyMinor(minor, 'TRY')} fazla. Fazla ödendiyse iadesini ya da mahsubunu isteyin (VUK md. 120), başka bir dönemi ya da vergiyi de kapsıyorsa ödemeyi bölün, tutar yanlış yazıldıysa düzeltin. ${ONCE_RETURNED}`;

/** What a correction has left too much. */
const loweredTaxText = (title: string, minor: number): string =>
  `${title}: düzeltme vergiyi düşürdü; ödenen tutar ${formatMoneyMinor(minor, 'TRY')} fazla. ${ONCE_RETURNED}`;

export interface PaidTooMuch {
  overpaidMinor: number;
  paidTwiceMinor?: number;
  paidBeyondMinor?: number;
}

/** Wherever a tax is shown of which too much was paid, the same sentence says so. */
export function paidTooMuchTexts(
  title: string,
  { overpaidMinor, paidTwiceMinor, paidBeyondMinor }: PaidTooMuch,
): string[] {
  return [
    ...(overpaidMinor ? [loweredTaxText(title, overpaidMinor)] : []),
    ...(paidTwiceMinor ? [paidTwiceText(title, paidTwiceMinor)] : []),
    ...(paidBeyondMinor ? [paidBeyondText(title, paidBeyondMinor)] : []),
  ];
}
