// Purchases whose documents came after the VAT return of their month.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { type BookEntryRow, writtenByMonth } from '../../db/stores/analiz/books.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { carsWithVat } from './car-notes.ts';
import { carriedVat } from './carried-vat.ts';
import { named } from './entry-names.ts';
import { carriedTooMuch, carriedTooMuchText, deductedNowhere, type FiledVat, filedVat } from './filed-vat.ts';
import { isWrittenSince, type KeptEntry } from './former-books.ts';
import { toKeptEntry } from './records.ts';
import { writtenAndCancelledInSteps } from './year.ts';

/**
 * Texts already worked out, kept under the company and the month they end before. Two calls, one
 * with the month and one without, share an answer when both come to the same end.
 */
const notes = knownUntilWritten<string[]>();

/**
 * The VAT that no return before a month has deducted, else none so far. It may be deducted until the end of the year after
 * the document's (KDVK md. 29/3).
 */
export function* lateDocumentsNote(db: Db, companyId: string, month?: string): Steps<string[]> {
  const filed = filedVat.get().of(db, companyId);
  // A quarter's return counts as its last month. A label without months becomes '', which sorts
  // first and falls below the lower bound later, so such a return is left out.
  const lastMonths = filed.map(({ periodLabel }) => monthsOfPeriod(periodLabel).at(-1) ?? '');
  // Without a month the end is the one after the last return: filed up to 2025-03 gives 2025-04.
  const until = month ?? addMonths(lastMonths.toSorted().at(-1) || '0001-01', 1);
  // January of the year before: 2026-03 and 2026-01 both give 2025-01. Months are compared as
  // text, so the year needs four digits: without returns, 0001-02 gives 0-01, padded to 0000-01.
  const from = `${Number(until.slice(0, 4)) - 1}-01`.padStart(7, '0');
  const returns = filed.filter(
    (_, index) => (lastMonths[index] ?? '') >= from && (lastMonths[index] ?? '') < until,
  );
  const known = notes(db);
  const key = `${companyId} ${until}`;
  // An empty list is truthy, so a kept answer of nothing to tell ends here, too.
  const told = known.get(key);
  if (told) return told;
  const written = writtenByMonth(db, companyId);
  // A cheap look at sums by month, before whole books are read: it finds returns whose months were
  // written partly before and partly after them, or changed by a cancelling. A book written wholly
  // after its return isn't enough: with return 50, ids 40 to 60 count, ids 51 to 60 don't.
  const mayLack = ({ id, periodLabel, filedOn }: FiledVat) => {
    const own = monthsOfPeriod(periodLabel).flatMap((one) => written.get(one) ?? []);
    return (
      (own.some(({ last }) => isWrittenSince(last, filedOn)) &&
        own.some(({ first }) => !isWrittenSince(first, filedOn))) ||
      (own.some(({ lastId }) => lastId > id) && own.some(({ firstId }) => firstId < id)) ||
      own.some(({ last, cancelled }) => cancelled !== null && last >= cancelled)
    );
  };
  // What a return carries into the month may rest on more than the book bears out.
  const isCarried = returns.some(
    ({ periodLabel, carried }) =>
      month && carried?.gt(0) && monthsOfPeriod(periodLabel).at(-1) === addMonths(month, -1),
  );
  // This answer isn't kept in the map; the next call makes the same cheap look again.
  if (!isCarried && !returns.some(mayLack)) return [];
  const years = companyYears(db, companyId);
  // One period stands for each fiscal year, the last one listed, since later ones overwrite it
  // under the same start. The months asked for are cut out row by row below.
  const ofYears = new Map(
    listFiscalPeriods(db, companyId)
      .filter(({ startDate, endDate }) => monthOf(endDate) >= from && monthOf(startDate) < until)
      .map((period) => [years.fiscalYearOf(period).startDate, period]),
  );
  const entries: KeptEntry[] = [];
  const gone: KeptEntry[] = [];
  for (const period of ofYears.values()) {
    const bookType = bookTypeOfPeriod(db, companyId, period.id);
    const isAsked = ({ entryDate }: BookEntryRow) => monthOf(entryDate) >= from && monthOf(entryDate) < until;
    const book = yield* writtenAndCancelledInSteps(db, period);
    for (const row of book.written) if (isAsked(row)) entries.push(toKeptEntry(row, bookType));
    for (const row of book.cancelled) if (isAsked(row)) gone.push(toKeptEntry(row, bookType));
  }
  const neverDeducted = (some: readonly BookEngineEntry[]) =>
    carsWithVat(requireCompany(db, companyId).naceCode, some);
  // Skipped as zero unless a return carries VAT into the given month, so no text about it follows.
  const excess = isCarried
    ? carriedTooMuch(returns, entries, { entriesBefore: () => [], neverDeducted })
    : ZERO;
  // These are taken out by id first, or their VAT would be told as deducted nowhere.
  const cars = new Set(neverDeducted(entries).map(({ id }) => id));
  const late = deductedNowhere(
    returns,
    entries.filter(({ id }) => !cars.has(id)),
    carriedVat.get().into(db, companyId, from)?.amount ?? ZERO,
    gone,
  );
  const vat = late.reduce((sum, entry) => sum.plus(entry.vat), ZERO);
  const note = [
    ...(late.length
      ? [
          `Hiçbir KDV beyannamesinde indirilmeyen ${formatMoney(vat)} KDV var: ${named(late, 'belge')}. Ayının beyannamesinden sonra gelen belgenin KDV’si, deftere yazıldığı ayın beyannamesinde indirilir (KDVK md. 29/3).`,
        ]
      : []),
    ...(excess.gt(0) ? [carriedTooMuchText(excess)] : []),
  ];
  // Kept even when empty, so that the books aren't read again for the same end.
  known.set(key, note);
  return note;
}
