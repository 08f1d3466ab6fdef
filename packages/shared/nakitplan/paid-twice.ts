import { formatMoneyMinor } from '../text/display.ts';

/** What the cash plan has paid of a tax once more than its return asks for. */
export const paidTwiceText = (title: string, minor: number): string =>
  `${title}: vergi nakit planında iki kez ödenmiş görünüyor; ${formatMoneyMinor(minor, 'TRY')} fazla. Ödeme iki kez yapıldıysa iadesini ya da mahsubunu isteyin (VUK md. 120), kayıt iki kez girildiyse birini iptal edin.`;
