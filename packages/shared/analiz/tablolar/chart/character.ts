import { tekduzenAccount } from './accounts.ts';
import { type BalanceSide, normalSideOf } from './normal-side.ts';

/** The side on which an account carries its balance; some may stand on either. */
export type AccountCharacter = BalanceSide | 'iki_yonlu';

const EITHER_SIDE = ['393', '690', '692', '697', '698'];
const REFLECTION = /^(7[0-8]1|798)$/;
/** The variances of option 7/A, and the account that links it to the cost ledger. */
const COST_EITHER_SIDE = /^(7[1-8][2-9]|700)$/;

/** Of a main account; none for one that the chart doesn't have. */
export function accountCharacter(mainCode: string): AccountCharacter | null {
  const account = tekduzenAccount(mainCode);
  if (!account) return null;
  if (EITHER_SIDE.includes(mainCode) || COST_EITHER_SIDE.test(mainCode)) return 'iki_yonlu';
  return REFLECTION.test(mainCode) ? 'alacak' : normalSideOf(mainCode, account.name);
}

export const HESAP_SINIF_ADLARI: Readonly<Record<string, string>> = {
  1: 'Dönen Varlıklar',
  2: 'Duran Varlıklar',
  3: 'Kısa Vadeli Yabancı Kaynaklar',
  4: 'Uzun Vadeli Yabancı Kaynaklar',
  5: 'Özkaynaklar',
  6: 'Gelir Tablosu Hesapları',
  7: 'Maliyet Hesapları',
  8: 'Serbest',
  9: 'Nazım Hesaplar',
};
