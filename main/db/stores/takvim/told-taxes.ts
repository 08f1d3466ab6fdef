/*
 * Finds the earliest day from which a tax is told of for a company on `basit_usul` books or of a
 * kind in `WITHOUT_PARTNERS`; any other gets an empty answer without a query. `toldTaxes` looks in
 * the kept answers first and calls `readTold` only on a miss. That gathers days from the office's
 * active obligations, then from sales in the books and filed returns, and all three pass through
 * one helper that keeps the smallest day.
 */
import { and, eq, gte, max, min, ne } from 'drizzle-orm';
import { isClub, isClubsTrade } from '#shared/analiz/defter/clubs-trade.ts';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { isAssociationsBusiness } from '#shared/sirket/companies/association-business.ts';
import { WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { TOLD_TAXES, type ToldTax, type ToldTaxes } from '#shared/takvim/calendar-filter.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { bookEntries, declarations, ofisObligations } from '../../schema/index.ts';
import { inList, onlyActive } from '../conditions.ts';
import { knownUntilWritten } from '../known-until-written.ts';
import { type CompanyRow, listCompanies } from '../sirket/companies.ts';

const answers = knownUntilWritten<ToldTaxes>();

/** Since when the books, a filed return or the office tell of taxes that a company of such a kind doesn't owe as a rule. */
export function toldTaxes(db: Db, company: CompanyRow): ToldTaxes {
  const isSimple = company.bookType === 'basit_usul';
  if (!isSimple && !WITHOUT_PARTNERS.includes(company.companyType)) return {};
  const known = answers(db);
  // An empty result is kept too, so a company of which nothing is told isn't read again. Callers
  // share the kept object and must not change it.
  const told = known.get(company.id) ?? readTold(db, company, (isSimple && company.bookTypeSince) || '');
  known.set(company.id, told);
  return told;
}

/** What an association's business sells since it has a card of its own is told there. */
const hasOwnCard = (db: Db, { name }: CompanyRow): boolean =>
  listCompanies(db).some(
    (other) =>
      other.name !== name &&
      isAssociationsBusiness(other.companyType, other.name) &&
      normalizeForSearch(other.name).startsWith(normalizeForSearch(name)),
  );

function readTold(db: Db, company: CompanyRow, since: string): ToldTaxes {
  const companyId = company.id;
  const told: Partial<Record<ToldTax, string>> = {};
  // ISO days compare as text, so the order of the sources doesn't matter: 2024-03-05 after
  // 2024-01-01 changes nothing. A tax outside `TOLD_TAXES` arrives as undefined and is dropped.
  const tell = (tax: ToldTax | undefined, day: string) => {
    if (tax && day < (told[tax] ?? '9999')) told[tax] = day;
  };
  const obligations = db
    .select({ taxType: ofisObligations.taxType })
    .from(ofisObligations)
    .where(and(eq(ofisObligations.companyId, companyId), onlyActive(ofisObligations.status)))
    .all();
  // No day is read with an obligation, so it counts from `since`.
  for (const { taxType } of obligations)
    tell(
      TOLD_TAXES.find((tax) => ofisTaxKey(TAKVIM_VERGI_TURLERI[tax]) === ofisTaxKey(taxType)),
      since,
    );
  if (hasOwnCard(db, company)) return told;
  const { entryDate, kind, description, vatMinor } = bookEntries;
  // Grouping by whether VAT is zero keeps taxed and untaxed sales of one description apart;
  // otherwise the `max` would lend VAT to the earliest day of an untaxed sale. Untaxed sales are
  // read for clubs alone.
  const sales = db
    .select({ day: min(entryDate), kind, description, vatMinor: max(vatMinor) })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        gte(bookEntries.entryDate, since),
        inList(bookEntries.kind, SALES_KINDS),
        isClub(company.companyType) ? undefined : ne(vatMinor, 0),
        onlyActive(bookEntries.status),
      ),
    )
    .groupBy(kind, description, ne(vatMinor, 0))
    .all();
  for (const { day, ...sold } of sales)
    if (day && isClubsTrade({ ...sold, hasVat: sold.vatMinor !== 0 })) tell('kdv', day);
  const filed = db
    .select({ kind: declarations.kind, periodLabel: declarations.periodLabel, note: declarations.note })
    .from(declarations)
    .where(and(eq(declarations.companyId, companyId), eq(declarations.status, 'verildi')))
    .all();
  for (const { kind, periodLabel, note } of filed) {
    const months = monthsOfPeriod(periodLabel);
    const [first, last] = [months.at(0), months.at(-1)];
    const name = kind === 'kdv1' ? 'kdv' : kind === 'diger' ? otherTaxIn(note) : kind;
    // The period's end decides, but its start is told: with `since` 2025-03-15, a return for
    // January to March 2025 counts and tells 2025-01-01.
    if (first && last && monthEnd(last) >= since)
      tell(
        TOLD_TAXES.find((tax) => tax === name),
        `${first}-01`,
      );
  }
  return told;
}
