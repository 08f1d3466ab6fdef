// Apart from the periods themselves, which the program reads before its first screen.
import { addDays } from '#shared/dates/iso-date.ts';
import { defined } from '#shared/money/defined.ts';
import { lawDayOfYear, lawDayWithin } from '#shared/parametre/tax-year.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { type CompanyType, companyTypeOn, paysIncomeTax } from '#shared/sirket/companies/company-types.ts';
import {
  type CompanyCard,
  type Days,
  type FiscalYear,
  type FiscalYears,
  fiscalYears,
  type TaxQuarter,
} from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { contains } from '#shared/sirket/periods/year-days.ts';
import type { Db } from '../../connection.ts';
import { knownUntilWritten } from '../known-until-written.ts';
import { getCompany } from './companies.ts';
import { getCompanyProfile, withPartsOfYears, withProofsOfAge } from './company-profile.ts';
import { type FiscalPeriodRow, findFiscalPeriod, getFiscalPeriod, listFiscalPeriods } from './periods.ts';

const knownYears = knownUntilWritten<FiscalYears<FiscalPeriodRow>>();

/**
 * The company's fiscal years: which one a period or day lies in, what opens it, which quarters it has. A name means
 * the year of the chosen period, where that bears it.
 */
export function companyYears(
  db: Db,
  companyId: string | null,
  periodId?: string | null,
): FiscalYears<FiscalPeriodRow> {
  if (!companyId) return fiscalYears([]);
  const known = knownYears(db);
  const key = `${companyId} ${periodId ?? ''}`;
  const before = known.get(key);
  if (before) return before;
  const chosen = periodId ? getFiscalPeriod(db, periodId) : undefined;
  const years = fiscalYears(
    withPartsOfYears(db, [companyId])(listFiscalPeriods(db, companyId)),
    chosen?.companyId === companyId ? chosen : null,
    getCompanyProfile(db, companyId)?.foundedOn,
    withProofsOfAge(db, [companyId])(getCompany(db, companyId)),
  );
  known.set(key, years);
  return years;
}

/** The same with what books prove that are still being read. */
export function yearsProvenBy(
  db: Db,
  companyId: string,
  { goesOnIn, ...proofs }: Pick<CompanyCard, 'hasEarlierYears'> & { goesOnIn?: string },
): FiscalYears<FiscalPeriodRow> {
  const company = withProofsOfAge(db, [companyId])(getCompany(db, companyId));
  const periods = withPartsOfYears(db, [companyId])(listFiscalPeriods(db, companyId));
  return fiscalYears(
    periods.map((period) => (period.id === goesOnIn ? { ...period, goesOn: true } : period)),
    null,
    getCompanyProfile(db, companyId)?.foundedOn,
    company && { ...company, ...proofs },
  );
}

/** The day whose legal values hold for a period's taxes. */
export const lawDayOfPeriod = (db: Db, period: FiscalPeriodRow): string =>
  lawDayWithin(companyYears(db, period.companyId).fiscalYearOf(period), period.endDate);

/** The same for a record with days of its own. Where those begin before the known fiscal year, they are the year's. */
export function lawDayOfDays(db: Db, companyId: string, { from, to }: { from: string; to: string }): string {
  const { startDate } = companyYears(db, companyId).fiscalYearAt(to);
  return lawDayWithin({ startDate: from < startDate ? from : startDate }, to);
}

/** The fiscal year that a user means by a name. */
export const namedFiscalYear = (
  db: Db,
  companyId: string | null,
  name: number,
  periodId?: string | null,
): FiscalYear => companyYears(db, companyId, periodId).numberedFrom(name).yearOf(name);

/** The company's periods that are whole fiscal years, in their order. Archived ones count only when no other fits. */
function wholeYears(
  db: Db,
  companyId: string,
  fits: (period: FiscalPeriodRow) => boolean,
): FiscalPeriodRow[] {
  const periods = listFiscalPeriods(db, companyId, { includeArchived: true });
  const { closesYear } = companyYears(db, companyId);
  const found = periods.filter((period) => fits(period) && closesYear(period));
  const live = found.filter(({ status }) => status !== 'arsiv');
  return (live.length ? live : found).toSorted((a, b) => a.startDate.localeCompare(b.startDate));
}

const longest = (periods: readonly FiscalPeriodRow[]): FiscalPeriodRow | undefined =>
  periods.toSorted((a, b) => b.interimMonths - a.interimMonths)[0];

/** Those of a name, however few months they have: there are two when one that began in January ended early. */
export const periodsOfFiscalYear = (db: Db, companyId: string, year: number): FiscalPeriodRow[] =>
  wholeYears(db, companyId, (period) => period.year === year);

/** Which of a name's fiscal years a record means, where there are several; one that names no period means the first. */
export function partOfYear(
  db: Db,
  companyId: string,
  year: number,
  periodId: string | null | undefined,
): string | null {
  const parts = periodsOfFiscalYear(db, companyId, year);
  const [first] = parts;
  return first && parts.length > 1 ? (parts.find(({ id }) => id === periodId) ?? first).id : null;
}

/** Those of a year's name that were over when the meant one began: that of before a liquidation, for it. */
export function partsBefore(
  db: Db,
  companyId: string,
  year: number,
  periodId: string | null | undefined,
): FiscalPeriodRow[] {
  const { startDate } = namedFiscalYear(db, companyId, year, periodId);
  return periodsOfFiscalYear(db, companyId, year).filter(({ endDate }) => endDate < startDate);
}

/** The last of them: with it the year's balances end. */
export const periodOfFiscalYear = (db: Db, companyId: string, year: number): FiscalPeriodRow | undefined =>
  periodsOfFiscalYear(db, companyId, year).at(-1);

/** The period of an accounting program's year, which may bear the name of the year in which it ends. */
export function periodOfProgramYear(
  db: Db,
  companyId: string,
  year: number,
  days: Days | null,
): FiscalPeriodRow | undefined {
  const named = periodOfFiscalYear(db, companyId, year);
  if (!days) return named;
  const sameYear = wholeYears(db, companyId, (period) => contains(period, days) || contains(days, period));
  const overlaps = named && named.startDate <= days.endDate && days.startDate <= named.endDate;
  return longest(sameYear) ?? (overlaps ? named : undefined);
}

/** Twelve months ask for the whole fiscal year, which a company's first or last one ends sooner. */
export const findPeriodOfLength = (
  db: Db,
  companyId: string,
  year: number,
  months: number,
): FiscalPeriodRow | undefined =>
  months === FULL_YEAR_MONTHS
    ? periodOfFiscalYear(db, companyId, year)
    : findFiscalPeriod(db, companyId, year, months);

/** The day whose legal values hold for it. */
export const lawDayOfNamedYear = (
  db: Db,
  companyId: string | null,
  name: number,
  periodId?: string | null,
): string => lawDayOfYear(namedFiscalYear(db, companyId, name, periodId));

/** As what the company is taxed in the fiscal year that a user means by a name. */
export function companyTypeOfYear(
  db: Db,
  companyId: string,
  year: number,
  periodId?: string | null,
): CompanyType | null {
  const company = getCompany(db, companyId);
  return company ? taxedTypeOn(company, namedFiscalYear(db, companyId, year, periodId).endDate) : null;
}

/** The company's type when a period ended: a later change leaves its taxes and rules as they were. */
export function companyTypeOfPeriod(
  db: Db,
  { companyId, endDate }: Pick<FiscalPeriodRow, 'companyId' | 'endDate'>,
): CompanyType | undefined {
  const company = getCompany(db, companyId);
  return company && companyTypeOn(company, endDate);
}

const FIRST_YEARS = defined(
  3,
  'KVK md. 32/C-5: yeni kurumlar üç hesap dönemi asgari kurumlar vergisi ödemez.',
  '2025-01-01',
);

/** Whether a corporation owes no minimum tax yet on a day. Of one whose first day isn't sure nobody knows. */
export function isInFirstYears(db: Db, companyId: string, day: string): boolean {
  const { beganOn, mayBeOlder, fiscalYearAt } = companyYears(db, companyId);
  if (!beganOn || mayBeOlder) return false;
  let year = fiscalYearAt(beganOn);
  for (let count = 1; count < FIRST_YEARS.value; count++) year = fiscalYearAt(addDays(year.endDate, 1));
  return day <= year.endDate;
}

export function paysIncomeTaxOn(db: Db, companyId: string, day: string): boolean {
  const company = getCompany(db, companyId);
  return company !== undefined && paysIncomeTax(companyTypeOn(company, day));
}

/** The quarters of the fiscal year that a user means by a name; without a company those of the calendar. */
export const taxQuartersOfYear = (
  db: Db,
  companyId: string | null,
  year: number,
  periodId?: string | null,
): TaxQuarter[] => companyYears(db, companyId).taxQuartersOf(namedFiscalYear(db, companyId, year, periodId));
