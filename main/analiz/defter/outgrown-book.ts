// Whether a merchant has outgrown his book, and the next year's is another one.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { lawDayOfYear } from '#shared/parametre/tax-year.ts';
import { farBeyondLimits } from '#shared/sirket/companies/book-type-suggestion.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { livesOfRents } from './lives-of-rents.ts';
import { rentsBeside } from './rent-note.ts';

/** A year's book that is beyond the limits by more than a fifth (VUK md. 177 and 180/1). */
export function outgrownNote(
  db: Db,
  company: CompanyRow,
  entries: readonly BookEngineEntry[],
  year: { startDate: string; endDate: string },
): string[] {
  // Rents of one's own property are no sales of a business.
  const rents = new Set(rentsBeside(company, entries));
  // Both ends of the year count, and ISO dates compare rightly as text. Rents are recognised by
  // object identity, so they must come from these same entries and not from copies. VAT stands in
  // a field of its own and isn't added.
  const sumOf = (isCounted: (entry: BookEngineEntry) => boolean) =>
    entries
      .filter((entry) => entry.date >= year.startDate && entry.date <= year.endDate)
      .filter((entry) => isCounted(entry) && !rents.has(entry))
      .reduce((sum, { amount }) => sum.plus(amount), ZERO);
  // Only goods bought for resale count as purchases; other costs push nobody beyond a limit. The
  // limits are those in force on the year's law day, not today's.
  const beyond = farBeyondLimits(
    {
      purchases: sumOf(({ kind }) => kind === 'emtia_alis'),
      sales: sumOf(({ kind }) => SALES_KINDS.includes(kind)),
    },
    legalParameterSet(db).set,
    lawDayOfYear(year),
  );
  // A limit without a remark adds nothing here; a single remark turns "aşıldı" into "aşılmış
  // olabilir" below.
  const remarks = beyond.flatMap(({ remark }) => remark ?? []);
  // Whether he lives of rents is only looked up once a limit is exceeded. The year is the first
  // four characters of its start, "2026" of "2026-01-01"; a year that ends on 2026-12-31 names
  // 2027-01-01 as the new book's first day.
  return beyond.length && !livesOfRents(db, company, year.startDate.slice(0, 'yyyy'.length))
    ? [
        `${formatDate(year.endDate)} günü biten yılda işletme defteri haddi %20’den çok ${remarks.length ? 'aşılmış olabilir' : 'aşıldı'} (${beyond.map(({ text }) => text).join('; ')}): ${formatDate(addDays(year.endDate, 1))} gününden başlayarak bilanço esasına göre defter tutulur (VUK md. 177 ve 180). İşletme defteriyle sürdürülürse defter geçersiz sayılabilir; o günden geçerli defter türünü Veri > Şirketler ekranında değiştirin.${remarks.map((remark) => ` ${remark}`).join('')}`,
      ]
    : [];
}
