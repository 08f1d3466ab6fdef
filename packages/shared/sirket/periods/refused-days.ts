// Which days a period can't have.
import type { PeriodDays } from './fiscal-year.ts';
import { before, yearLater } from './year-days.ts';

/** Why days can't be those of a period; none when they can. */
export function refusedDays({ startDate, endDate, fiscalYearEnd }: PeriodDays) {
  if (endDate < startDate) return { path: 'endDate', message: 'Bitiş tarihi başlangıçtan önce olamaz.' };
  const latest = before(yearLater(startDate));
  if (endDate > latest) return { path: 'endDate', message: 'Dönem en fazla 12 aylık olabilir.' };
  if (!fiscalYearEnd || (fiscalYearEnd >= endDate && fiscalYearEnd <= latest)) return null;
  return {
    path: 'fiscalYearEnd',
    message: 'Mali yılın son günü dönemin bitişinden önce, başlangıcından 12 ay sonra olamaz.',
  };
}
