import { monthKey } from '../../dates/months.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { GV_KODLARI } from '../parameter-codes.ts';

/** The shares are rounded as on his payslip, or his exemption would differ from his tax by a kuruş. */
export const minimumWageMonthBase = (wage: Decimal, sgkRate: Decimal, unemploymentRate: Decimal) =>
  wage.minus(toMoney(wage.times(sgkRate))).minus(toMoney(wage.times(unemploymentRate)));

/** The tax base of the month's minimum wage. */
export function asgariUcretMatrahi(h: VergiHesap, yil: number, month: number): Decimal | null {
  const date = `${monthKey(yil, month)}-01`;
  const wage = h.p.sayi(GV_KODLARI.asgariUcret, 'Aylık brüt asgari ücret', date)?.value;
  const premium = h.p.sayi(GV_KODLARI.isciPrimi, 'İşçi sigorta primi oranı', date)?.value;
  const unemployment = h.p.sayi(GV_KODLARI.isciIssizlikPrimi, 'İşçi işsizlik primi oranı', date)?.value;
  return wage && premium && unemployment ? minimumWageMonthBase(wage, premium, unemployment) : null;
}
