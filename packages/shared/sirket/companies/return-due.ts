import { movedDueDateIfKnown } from '../../dates/due-day.ts';
import { addDays } from '../../dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';
import { type CompanyType, MERKEZ_GV_SIRKET_TURLERI } from './company-types.ts';

export const KURUMLAR_BEYAN_AYI = defined(
  4,
  'KVK md. 14: beyanname, hesap döneminin kapandığı ayı izleyen dördüncü ayın son gününe kadar verilir.',
  '2025-01-01',
);
export const GELIR_BEYAN_AYI = defined(
  3,
  'GVK md. 92: beyanname takvim yılını izleyen martta verilir; vergi takvimindeki son gün ayın sonudur.',
  '2025-01-01',
);

export const SON_BEYANNAME_GUNU = defined(
  30,
  'KVK md. 17/2 ve 20: tasfiyenin sonuçlanmasından, birleşme ve bölünmede ticaret sicili ilanından itibaren otuz gün.',
  '2006-06-21',
);

/**
 * The month in which the return for a fiscal year is due. What a special fiscal year earned is income of the calendar
 * year in which it ends (VUK md. 174); the corporate tax counts from the fiscal year itself.
 */
export const returnMonth = (yearEnd: string, isIncomeTax: boolean): string =>
  isIncomeTax
    ? addMonths(`${yearEnd.slice(0, 4)}-12`, GELIR_BEYAN_AYI.value)
    : addMonths(monthOf(yearEnd), KURUMLAR_BEYAN_AYI.value);

/** The last day for the last return of a company that owes corporate tax and has ended. */
export function lastReturnDue(endedOn: string): string {
  const lastDay = addDays(endedOn, SON_BEYANNAME_GUNU.value);
  return movedDueDateIfKnown(lastDay) ?? lastDay;
}

/** The last day for the yearly return of a company whose fiscal year ends on the day. */
export function yearlyReturnDue(yearEnd: string, companyType: CompanyType): string {
  const lastDay = monthEnd(returnMonth(yearEnd, MERKEZ_GV_SIRKET_TURLERI.includes(companyType)));
  return movedDueDateIfKnown(lastDay) ?? lastDay;
}
