import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { onListedDays } from '#shared/parametre/tax-deadline.ts';
import { type CompanyType, MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { yearlyReturnDue } from '#shared/sirket/companies/return-due.ts';
import type { Db } from '../../connection.ts';
import { knownUntilWritten } from '../known-until-written.ts';
import { listTaxCalendar } from './tax-calendar.ts';

const knownDays = knownUntilWritten<ReadonlyMap<string, string>>();

/** The days on which the calendar has the yearly returns, with those to which the authority moved them. */
function movedReturns(db: Db): ReadonlyMap<string, string> {
  const known = knownDays(db);
  const before = known.get('');
  if (before) return before;
  const calendar = listTaxCalendar(db);
  const listed = onListedDays(calendar);
  const moved = new Map(
    calendar.flatMap(({ source, taxType, dueDate }, at) => {
      const day = listed[at]?.dueDate;
      return source === 'paket' && day && day !== dueDate ? [[`${taxType} ${dueDate}`, day] as const] : [];
    }),
  );
  known.set('', moved);
  return moved;
}

/** The last day for the yearly return of a company whose fiscal year ends on the day, extended or not. */
export function extendedReturnDue(db: Db, yearEnd: string, companyType: CompanyType): string {
  const due = yearlyReturnDue(yearEnd, companyType);
  const { gelir, kurumlar } = TAKVIM_VERGI_TURLERI;
  const tax = MERKEZ_GV_SIRKET_TURLERI.includes(companyType) ? gelir : kurumlar;
  return movedReturns(db).get(`${tax} ${due}`) ?? due;
}
