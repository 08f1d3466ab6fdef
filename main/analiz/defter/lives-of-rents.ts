import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { tellsBusiness } from '#shared/analiz/defter/landlords-costs.ts';
import { atOnce } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import { entriesOfDaysInSteps, hadVatOnSales } from '../../db/stores/analiz/books.ts';
import { declaresBusiness } from '../../db/stores/beyanname/declarations.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { hiresThingsOut } from './hired-out.ts';
import { toEngineEntry } from './records.ts';
import { rentsOf } from './rent-note.ts';

/** By company. */
const earnings = knownUntilWritten<readonly BookEngineEntry[]>();
/** By company and year. */
const answers = knownUntilWritten<boolean>();

/** What somebody has written who may have no business: no VAT or return tells of it. */
function earnedWithoutBusiness(db: Db, { id }: CompanyRow): readonly BookEngineEntry[] {
  const known = earnings(db);
  const told = known.get(id);
  if (told) return told;
  const mayBe = !hadVatOnSales(db, id, '9999-12-31') && !declaresBusiness(db, id);
  const days = { startDate: '', endDate: '9999-12-31' };
  const rows = mayBe ? atOnce(entriesOfDaysInSteps(db, listFiscalPeriods(db, id), days)) : [];
  const entries = rows.filter(({ status }) => status !== 'iptal').map((row) => toEngineEntry(row, 'isletme'));
  known.set(id, entries);
  return entries;
}

/** Whether the owner of a book earned nothing but rents of his own property in a year; in one without entries, in all others. */
export function livesOfRents(db: Db, company: CompanyRow, year: string): boolean {
  if (tellsBusiness(company.naceCode) || company.bookType !== 'isletme') return false;
  const known = answers(db);
  const key = `${company.id} ${year}`;
  const told = known.get(key);
  if (told !== undefined) return told;
  const entries = hiresThingsOut(db, company.id) ? [] : earnedWithoutBusiness(db, company);
  const own = entries.filter(({ date }) => date.startsWith(year));
  const days = { startDate: '', endDate: '9999-12-31' };
  const answer = own.length
    ? rentsOf(company, own, days, () => entries.filter(({ date }) => date < year))
    : rentsOf(company, entries, days, () => []);
  known.set(key, answer !== null);
  return answer !== null;
}
