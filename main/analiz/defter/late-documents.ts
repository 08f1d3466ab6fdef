// Purchases whose documents came after the VAT return of their month.
import type { Steps } from '#shared/data/steps.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { writtenByMonth } from '../../db/stores/analiz/books.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { carsWithVat } from './car-notes.ts';
import { carriedVat } from './carried-vat.ts';
import { named } from './entry-names.ts';
import { deductedNowhere, type FiledVat, filedVat, isWrittenSince } from './filed-vat.ts';
import { toEngineEntry } from './records.ts';
import { writtenInSteps } from './year.ts';

const notes = knownUntilWritten<string[]>();

/**
 * The VAT that no return before a month has deducted, else none so far. It may be deducted until the end of the year after
 * the document's (KDVK md. 29/3).
 */
export function* lateDocumentsNote(db: Db, companyId: string, month?: string): Steps<string[]> {
  const filed = filedVat.get().of(db, companyId);
  const lastMonths = filed.map(({ periodLabel }) => monthsOfPeriod(periodLabel).at(-1) ?? '');
  const until = month ?? addMonths(lastMonths.toSorted().at(-1) || '0001-01', 1);
  const from = `${Number(until.slice(0, 4)) - 1}-01`.padStart(7, '0');
  const returns = filed.filter(
    (_, index) => (lastMonths[index] ?? '') >= from && (lastMonths[index] ?? '') < until,
  );
  const known = notes(db);
  const key = `${companyId} ${until}`;
  const told = known.get(key);
  if (told) return told;
  const written = writtenByMonth(db, companyId);
  const mayLack = ({ periodLabel, filedOn }: FiledVat) => {
    const own = monthsOfPeriod(periodLabel).flatMap((one) => written.get(one) ?? []);
    return (
      own.some(({ last }) => isWrittenSince(last, filedOn)) &&
      own.some(({ first }) => !isWrittenSince(first, filedOn))
    );
  };
  if (!returns.some(mayLack)) return [];
  const years = companyYears(db, companyId);
  const ofYears = new Map(
    listFiscalPeriods(db, companyId)
      .filter(({ startDate, endDate }) => monthOf(endDate) >= from && monthOf(startDate) < until)
      .map((period) => [years.fiscalYearOf(period).startDate, period]),
  );
  const entries = [];
  for (const period of ofYears.values()) {
    const bookType = bookTypeOfPeriod(db, companyId, period.id);
    for (const row of yield* writtenInSteps(db, period))
      if (monthOf(row.entryDate) >= from && monthOf(row.entryDate) < until)
        entries.push({ ...toEngineEntry(row, bookType), writtenAt: row.createdAt });
  }
  const cars = new Set(carsWithVat(requireCompany(db, companyId).naceCode, entries).map(({ id }) => id));
  const late = deductedNowhere(
    returns,
    entries.filter(({ id }) => !cars.has(id)),
    carriedVat.get().into(db, companyId, from)?.amount ?? ZERO,
  );
  const vat = late.reduce((sum, entry) => sum.plus(entry.vat), ZERO);
  const note = late.length
    ? [
        `Hiçbir KDV beyannamesinde indirilmeyen ${formatMoney(vat)} KDV var: ${named(late, 'belge')}. Ayının beyannamesinden sonra gelen belgenin KDV’si, deftere yazıldığı ayın beyannamesinde indirilir (KDVK md. 29/3).`,
      ]
    : [];
  known.set(key, note);
  return note;
}
