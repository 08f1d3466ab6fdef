// What the ledger of contributions holds of companies' certificates, their spendings and their earnings.
import type { Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { NumberedYears } from '#shared/sirket/periods/fiscal-year.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import type { ContributionSource } from '#shared/tesvik/yatirim/records.ts';
import { endedIn, endOfUse, operationStart } from '#shared/vergi/tesvik/certificate-life.ts';
import { CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type KvCertificateTermsRow,
  listContributionUses,
  listKvCertificateTerms,
  listPeriodEarnings,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { sumTaxBasisByMonth } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { countedDaysOf, livesOf } from '../lives.ts';
import { tesvikParametersOn } from '../parameters.ts';
import type { UsedCertificate } from './past-years.ts';

/** One in the archive claims no earnings. */
export const COUNTED_STATUSES = CERTIFICATE_STATUSES.filter((status) => status !== 'arsiv');

export const operationDayOf = (terms: KvCertificateTermsRow | null | undefined): string | null =>
  operationStart({
    kismiIsletmeTarihi: terms?.partialOperationDate ?? null,
    tamIsletmeTarihi: terms?.fullOperationDate ?? null,
  });

/** Reads a year's legal values once. */
function ratesOf(db: Db) {
  const parametersOn = tesvikParametersOn(db);
  const known = new Map<string, Decimal | null>();
  return (code: string, date: string): Decimal | null => {
    const key = `${code} ${date}`;
    const found = known.get(key);
    if (found !== undefined) return found;
    const rate = parametersOn(date).find(code)?.value ?? null;
    known.set(key, rate);
    return rate;
  };
}

/** The fiscal years of companies by their names, and the one in which a day or a period of the ledger lies. */
function yearsOf(db: Db, asOf: string, period: string | undefined) {
  const known = new Map<string, { years: NumberedYears; now: number; quarterEnd(day: string): string }>();
  return (companyId: string) => {
    const found = known.get(companyId);
    if (found) return found;
    const all = companyYears(db, companyId);
    const years = all.numberedFrom(periodYear(period ?? asOf));
    const own = {
      years,
      now: period ? periodYear(period) : years.numberOf(asOf),
      quarterEnd: (day: string) => all.taxQuarterOf(day).endDate,
    };
    known.set(companyId, own);
    return own;
  };
}

/** Reads once what is written of all of them. */
export function ledgerOf(
  db: Db,
  records: readonly UsedCertificate[],
  asOf: string,
  period: string | undefined,
) {
  const companyIds = [...new Set(records.map(({ certificate }) => certificate.companyId))];
  const counted = listIncentiveCertificates(db, { companyIds, statuses: COUNTED_STATUSES });
  const countedIds = new Set(counted.map(({ id }) => id));
  const ofCompany = Map.groupBy(counted, ({ companyId }) => companyId);
  const lives = new Map(records.map(({ certificate, life }) => [certificate.id, life]));
  for (const [id, life] of livesOf(
    db,
    counted.filter((certificate) => !lives.has(certificate.id)),
  ))
    lives.set(id, life);
  const termsOf = new Map(
    listKvCertificateTerms(db, { certificateIds: counted.map(({ id }) => id) }).map((row) => [
      row.certificateId,
      row,
    ]),
  );
  const earnings = new Map(
    listPeriodEarnings(db, { companyIds, statuses: ['aktif'] }).map(
      ({ companyId, source, period, amountMinor }) => [
        `${companyId} ${source} ${period}`,
        fromMinor(amountMinor),
      ],
    ),
  );
  const taxBasis = Map.groupBy(
    sumTaxBasisByMonth(
      db,
      records.map(({ certificate }) => certificate.id),
      countedDaysOf(new Map(records.map(({ certificate, life }) => [certificate.id, life]))),
    ),
    ({ certificateId }) => certificateId,
  );
  const recorded = Map.groupBy(
    listContributionUses(db, { companyIds, statuses: ['aktif'] }).filter(({ certificateId }) =>
      countedIds.has(certificateId),
    ),
    ({ source }) => source,
  );
  const claims = recorded.get('yatirim') ?? [];
  /** Where nobody wrote a year's other income, what any certificate used of it tells that there was some. */
  const hadOtherIncome = new Set(
    (recorded.get('diger') ?? [])
      .filter(({ taxableBaseMinor }) => taxableBaseMinor > 0)
      .map(({ companyId, period }) => `${companyId} ${periodYear(period)}`),
  );
  return {
    yearsOfCompany: yearsOf(db, asOf, period),
    rateOn: ratesOf(db),
    ofCompany,
    lives,
    termsOf,
    earnings,
    taxBasis,
    claims,
    hadOtherIncome,
  };
}

export type Ledger = ReturnType<typeof ledgerOf>;

/** What a certificate's company earned in each year, with the part that other investments may have in it. */
export function earningsBeside(ledger: Ledger, { id, companyId }: IncentiveCertificateRow) {
  const { years, now } = ledger.yearsOfCompany(companyId);
  const yearOf = (date: string | null) => (date ? years.numberOf(date) : null);
  /** Whether a certificate's investment may have had a part in the earnings of a year. */
  const mayShare = (other: IncentiveCertificateRow, year: number) => {
    const known = ledger.lives.get(other.id);
    if (!known) return true;
    const since = yearOf(operationDayOf(ledger.termsOf.get(other.id)) ?? known.issuedOn ?? known.appliedOn);
    if (since !== null && since > year) return false;
    // A cancellation takes back what was used, but until then the investment had its earnings.
    return known.cancelled
      ? year < (yearOf(known.cancelledOn) ?? now)
      : !endedIn(endOfUse(known, years), year);
  };
  const isShared = (year: number) =>
    (ledger.ofCompany.get(companyId) ?? []).some((other) => other.id !== id && mayShare(other, year));
  const earningOf = (source: ContributionSource, year: number) =>
    ledger.earnings.get(`${companyId} ${source} ${year}`) ?? null;
  const investmentIn = (year: number) => earningOf('yatirim', year);
  return {
    isShared,
    investmentIn,
    /** None where several investments may share the earnings, unless the ledger has told all of them apart. */
    ownIn(year: number): Decimal | null {
      const earning = investmentIn(year);
      if (!earning || !isShared(year)) return earning;
      const told = ledger.claims.filter(
        (use) => use.companyId === companyId && periodYear(use.period) === year,
      );
      const baseOf = (uses: typeof told) =>
        fromMinor(uses.reduce((sum, { taxableBaseMinor }) => sum + taxableBaseMinor, 0));
      return baseOf(told).lessThan(earning)
        ? null
        : baseOf(told.filter(({ certificateId }) => certificateId === id));
    },
    hadOther: (year: number): boolean =>
      earningOf('diger', year)?.greaterThan(0) ?? ledger.hadOtherIncome.has(`${companyId} ${year}`),
  };
}

export type Earnings = ReturnType<typeof earningsBeside>;
