import { movedDueDateIfKnown } from '../../dates/due-day.ts';
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import { type CompanyType, MERKEZ_GV_SIRKET_TURLERI } from './company-types.ts';

export const KURUMLAR_BEYAN_AYI = defined(
  4,
  'KVK md. 14: beyanname, hesap döneminin kapandığı ayı izleyen dördüncü ayın son gününe kadar verilir.',
  '2025-01-01',
);
const GELIR_BEYAN_AYI = defined(
  3,
  'GVK md. 92: beyanname takvim yılını izleyen martta verilir; vergi takvimindeki son gün ayın sonudur.',
  '2025-01-01',
);

/** The last day for the yearly return of a company whose fiscal year ends on the day. */
export function yearlyReturnDue(yearEnd: string, companyType: CompanyType): string {
  const { value } = MERKEZ_GV_SIRKET_TURLERI.includes(companyType) ? GELIR_BEYAN_AYI : KURUMLAR_BEYAN_AYI;
  const lastDay = monthEnd(addMonths(monthOf(yearEnd), value));
  return movedDueDateIfKnown(lastDay) ?? lastDay;
}
