// What certificates lost of their contribution in earlier years.

import { monthEnd } from '#shared/dates/months.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { earnedContribution } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { type Lapse, lapseOf, type PastYear } from '#shared/vergi/tesvik/lapse.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import { listPeriodEarnings } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { sumTaxBasisByMonth } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { tesvikParametersOn } from '../parameters.ts';
import type { BelgeKayitlari } from './pack.ts';

/** Gives what each of a company's records lost before a fiscal year, and whether that year's earnings belong to it alone. */
export function lapses(db: Db, companyId: string, records: readonly BelgeKayitlari[], before: number) {
  const companyIds = [companyId];
  const fiscalYears = companyYears(db, companyId).numberedFrom(before);
  const yearOf = (date: string | null | undefined) => (date ? fiscalYears.numberOf(date) : null);
  const ofCompany = listIncentiveCertificates(db, { companyIds, statuses: USABLE_CERTIFICATE_STATUSES });
  /** Whether a certificate was there in a year, and may have had a part in the investments' earnings. */
  const existed = ({ issueDate, applicationDate }: IncentiveCertificateRow, year: number) =>
    (yearOf(issueDate ?? applicationDate) ?? year) <= year;
  // Keyed by the period as it was written. earningOf asks with the bare year, such as "2025", so
  // amounts written for a quarter, such as "2025-Q2", never answer for a year.
  const earnings = new Map(
    listPeriodEarnings(db, { companyIds, statuses: ['aktif'] })
      .filter(({ source }) => source === 'yatirim')
      .map(({ period, amountMinor }) => [period, fromMinor(amountMinor)]),
  );
  const taxBasis = Map.groupBy(
    sumTaxBasisByMonth(
      db,
      records.map(({ certificate }) => certificate.id),
      Object.fromEntries(
        records.flatMap(({ certificate, applicationDate }) =>
          applicationDate ? [[certificate.id, applicationDate]] : [],
        ),
      ),
    ),
    ({ certificateId }) => certificateId,
  );
  const parametersOn = tesvikParametersOn(db);
  // A rate that isn't there is kept as null and found again as null; only undefined means that the
  // year hasn't been asked for yet.
  const rates = new Map<number, Decimal | null>();
  const corporateRate = (year: number) => {
    const known = rates.get(year);
    if (known !== undefined) return known;
    const rate = parametersOn(lawDayOf(year)).corporateRate?.value ?? null;
    rates.set(year, rate);
    return rate;
  };

  return (record: BelgeKayitlari): { lapse: Lapse; earningsShared: boolean } => {
    const { certificate, terms, evaluation, uses } = record;
    const { id } = certificate;
    // One other certificate is enough. An undated one counts in whichever year is asked, because
    // existed then falls back to that year itself.
    const shared = (year: number) => ofCompany.some((other) => other.id !== id && existed(other, year));
    const earningOf = (year: number) => earnings.get(String(year)) ?? null;
    // Without an issue date the start is the asked year itself, so the loop below runs over no
    // year at all.
    const issued = yearOf(certificate.issueDate) ?? before;
    // The earlier of the operation date and the first recorded use of investment earnings. An
    // operation in 2026 with a use for 2025 gives 2025; with neither, it is the asked year.
    const operating = Math.min(
      yearOf(terms?.partialOperationDate ?? terms?.fullOperationDate) ?? before,
      ...uses.filter(({ source }) => source === 'yatirim').map(({ period }) => periodYear(period)),
    );
    // Only a pool on the basis hak_edilen grows with spending. Otherwise the same pool stands for
    // each year, and zero where it has no value.
    const earnedBy = (year: number): Decimal => {
      if (evaluation.poolBasis !== 'hak_edilen') return evaluation.contributionPool.value ?? ZERO;
      // A month belongs to the fiscal year in which its last day lies: in a year from July to
      // June, March 2026 still counts for 2025.
      const spent = (taxBasis.get(id) ?? [])
        .filter(({ month }) => fiscalYears.numberOf(monthEnd(month)) <= year)
        .reduce((sum, { amountMinor }) => sum + amountMinor, 0);
      return earnedContribution(
        {
          investment: fromMinor(certificate.investmentMinor),
          contributionRate: D(certificate.contributionRate),
        },
        fromMinor(spent),
      );
    };
    const years: PastYear[] = [];
    for (let year = issued; year < before; year++) {
      // A written zero is a Decimal object and so counts as known; null means that nobody wrote an
      // amount for the whole year.
      const earning = earningOf(year);
      // Before the investment operates it has no earnings that could use anything.
      if (!earning && year < operating) continue;
      const rate = corporateRate(year);
      // A shared year stays in the list with unknown earnings instead of being dropped, and a
      // missing tax rate likewise makes the difference null, not zero.
      years.push({
        year,
        earned: earnedBy(year),
        difference: rate?.times(certificate.discountRate) ?? null,
        earning: shared(year) ? null : earning,
      });
    }
    const ledgerUses = uses.map(({ period, source, usedContributionMinor }) => ({
      year: periodYear(period),
      source,
      used: fromMinor(usedContributionMinor),
    }));
    // The lapse looks at the years before the asked one, but earningsShared is about the asked
    // year itself, which the loop leaves out.
    return {
      lapse: lapseOf(years, ledgerUses, fromMinor(certificate.usedContributionMinor)),
      earningsShared: shared(before),
    };
  };
}
