import { kalemOf, type VergiSonuc } from '../hesap/result.ts';
import { type JournalAmount, tutarDeger, tutarOf } from '../yevmiye/amounts.ts';

/** A result's item as the amount of an entry. */
export const kalem = (sonuc: VergiSonuc, key: string, label: string): JournalAmount =>
  tutarOf(kalemOf(sonuc, key), label);

/** A result's fact that holds an amount as decimal text. */
export function bilgi({ bilgiler }: VergiSonuc, key: string, label: string, reason: string): JournalAmount {
  const value = bilgiler[key];
  return tutarDeger(typeof value === 'string' ? value : null, label, reason);
}

export const ODENDIGINDE_360 = 'Vergi ödendiğinde 360 hesabı borçlandırılır.';
