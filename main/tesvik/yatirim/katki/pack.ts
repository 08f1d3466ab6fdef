// A certificate with everything that the reduced corporate tax asks of it.
import { D, type Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { type CertificateEvaluation, totalContributionOf } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import type { SpendingRecord } from '#shared/tesvik/yatirim/belge/spendings.ts';
import { type ZincirOzeti, zincirOzeti } from '#shared/tesvik/yatirim/katki/chain-summary.ts';
import type { LedgerCertificate, LedgerUse } from '#shared/tesvik/yatirim/katki/entitlement.ts';
import { periodEndDate, periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import type { Lapse } from '#shared/vergi/tesvik/lapse.ts';
import { type RegimeOverrides, rejimGirdisi } from '#shared/vergi/tesvik/regime-input.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  type KvCertificateTermsRow,
  listContributionUses,
  listKvCertificateTerms,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { sumTaxBasisAfter } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { applicationsOf } from '../applications.ts';
import { applicationDaysOf, evaluateCertificateRow, spendingRecordsOf } from '../forms.ts';
import { lapses } from './lapses.ts';

export interface BelgeKayitlari {
  certificate: IncentiveCertificateRow;
  /** The day on which it was applied for, as its lifecycle has it. */
  applicationDate: string | null;
  terms: KvCertificateTermsRow | null;
  evaluation: CertificateEvaluation;
  spendings: SpendingRecord[];
  /** The active ones. */
  uses: ContributionUseRow[];
  /** Spent for the tax reduction after `until`. */
  laterSpending: Decimal;
}

/** As they stand on a day. With `until`, nothing counts that was spent later: a period uses only what it has earned. */
export function belgeKayitlari(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  asOf: string,
  until?: string,
): BelgeKayitlari[] {
  const certificateIds = certificates.map(({ id }) => id);
  const terms = new Map(
    listKvCertificateTerms(db, { certificateIds }).map((row) => [row.certificateId, row]),
  );
  const usesOf = Map.groupBy(
    listContributionUses(db, { certificateIds, statuses: ['aktif'] }),
    ({ certificateId }) => certificateId,
  );
  const applications = applicationsOf(db, certificates);
  const spendingsOf = spendingRecordsOf(db, certificates, { applications, until });
  const later = until ? sumTaxBasisAfter(db, certificateIds, until, applicationDaysOf(applications)) : null;
  return certificates.map((certificate) => {
    const { id } = certificate;
    const [spendings, uses] = [spendingsOf(certificate), usesOf.get(id) ?? []];
    const laterSpending = fromMinor(later?.get(id) ?? 0);
    return {
      certificate,
      applicationDate: applications.get(id)?.date ?? null,
      terms: terms.get(id) ?? null,
      evaluation: evaluateCertificateRow(certificate, spendings, uses, asOf, laterSpending),
      spendings,
      uses,
      laterSpending,
    };
  });
}

export type DonemKayitlari = BelgeKayitlari & { lapse: Lapse; earningsShared: boolean };

/** The certificates as a period of the ledger finds them. */
export function donemKayitlari(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  period: string,
): DonemKayitlari[] {
  const ofCompanies = Map.groupBy(certificates, ({ companyId }) => companyId);
  return [...ofCompanies].flatMap(([companyId, own]) => {
    const periodEnd = periodEndDate(period, companyYears(db, companyId));
    const records = belgeKayitlari(db, own, periodEnd, periodEnd);
    const lapseOfRecord = lapses(db, companyId, records, periodYear(period));
    return records.map((record) => ({ ...record, ...lapseOfRecord(record) }));
  });
}

export function donemKaydi(db: Db, certificate: IncentiveCertificateRow, period: string): DonemKayitlari {
  const [found] = donemKayitlari(db, [certificate], period);
  if (!found) throw new Error('A certificate without its records');
  return found;
}

export interface BelgePaketi extends Omit<DonemKayitlari, 'spendings' | 'uses'> {
  spendingCount: number;
  taxBasisMinor: number;
  zincir: ZincirOzeti;
}

/** The certificates before a period of a year. */
export const belgePaketleri = (
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  yil: number,
  donem: string,
): BelgePaketi[] =>
  donemKayitlari(db, certificates, donem).map(({ spendings, uses, ...records }) => {
    const taxBasis = records.evaluation.taxBasisSpending.value;
    return {
      ...records,
      spendingCount: spendings.reduce((sum, { count = 1 }) => sum + count, 0),
      taxBasisMinor: taxBasis ? decimalToMinor(taxBasis) : 0,
      zincir: zincirOzeti(uses, yil, donem),
    };
  });

export const toLedgerUse = (
  row: ContributionUseRow,
  certificateNo: string,
  outdated?: ReadonlyMap<string, string>,
): LedgerUse => ({
  id: row.id,
  certificateId: row.certificateId,
  certificateNo,
  period: row.period,
  source: row.source,
  taxableBase: fromMinor(row.taxableBaseMinor),
  used: fromMinor(row.usedContributionMinor),
  outdated: outdated?.get(row.id),
});

const amountsOf = ({ investmentMinor, contributionRate }: IncentiveCertificateRow) => ({
  investment: fromMinor(investmentMinor),
  contributionRate: D(contributionRate),
});

export const toplamKatki = (certificate: IncentiveCertificateRow): Decimal | null =>
  totalContributionOf(amountsOf(certificate));

/** The regime follows from the same application date as the spendings. */
export const rejimOf = (
  { certificate, applicationDate, terms }: Pick<BelgeKayitlari, 'certificate' | 'applicationDate' | 'terms'>,
  overrides?: RegimeOverrides,
) => rejimGirdisi({ certificate: { ...certificate, applicationDate }, terms }, overrides);

export const ledgerCertificate = (
  records: Omit<BelgeKayitlari, 'spendings' | 'uses'> & { lapse?: Lapse },
): LedgerCertificate => {
  const { certificate, terms, evaluation, laterSpending, lapse } = records;
  return {
    id: certificate.id,
    certificateNo: certificate.certificateNo,
    discountRate: D(certificate.discountRate),
    pool: evaluation.contributionPool,
    totalContribution: toplamKatki(certificate),
    laterSpending,
    ...(lapse && { lapse }),
    carriedUse: fromMinor(certificate.usedContributionMinor),
    rejim: rejimOf(records),
    firstPeriodYear: terms?.firstPeriodYear ?? null,
  };
};
