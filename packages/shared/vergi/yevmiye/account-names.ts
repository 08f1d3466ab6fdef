import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import { tekduzenAccount } from '../../analiz/tablolar/chart/accounts.ts';

/** The chart leaves class 9 to each business; these are the ones that the proposals use. */
const MEMORANDUM_ACCOUNTS: Readonly<Record<string, string>> = {
  '900': 'Yatırıma Katkı Tutarı (Nazım)',
  '901': 'Yatırıma Katkı Tutarı Karşılığı (Nazım)',
  '950': 'Kanunen Kabul Edilmeyen Giderler (Nazım)',
  '951': 'Kanunen Kabul Edilmeyen Giderler Karşılığı (Nazım)',
};

/** A sub-account bears the name of its main account; an unknown one has none. */
export function accountName(code: string): string {
  const main = anaHesapKodu(code);
  return tekduzenAccount(main)?.name ?? MEMORANDUM_ACCOUNTS[main] ?? '';
}
