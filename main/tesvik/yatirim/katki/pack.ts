// A certificate with everything that the reduced corporate tax asks of it.
import { D, type Decimal, toMoney } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import type { CertificateEvaluation } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import type { SpendingRecord } from '#shared/tesvik/yatirim/belge/spendings.ts';
import { type ZincirOzeti, zincirOzeti } from '#shared/tesvik/yatirim/katki/chain-summary.ts';
import type { LedgerCertificate, LedgerUse } from '#shared/tesvik/yatirim/katki/entitlement.ts';
import { periodEndDate } from '#shared/tesvik/yatirim/katki/periods.ts';
import { rejimGirdisi } from '#shared/vergi/tesvik/regime-input.ts';
import type { Db } from '../../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  type KvCertificateTermsRow,
  listContributionUses,
  listKvCertificateTerms,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { sumTaxBasisAfter } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { evaluateCertificateRow, spendingRecordsOf } from '../forms.ts';

export interface BelgeKayitlari {
  certificate: IncentiveCertificateRow;
  terms: KvCertificateTermsRow | null;
  evaluation: CertificateEvaluation;
  spendings: SpendingRecord[];
  /** The active ones. */
  uses: ContributionUseRow[];
  /** The part of the contribution that spendings after the day have earned. */
  laterContribution: Decimal;
}

/** All spendings count, whatever the day: it tells how near the certificates' ends are, and what came after it. */
export function belgeKayitlari(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  asOf: string,
): BelgeKayitlari[] {
  const certificateIds = certificates.map(({ id }) => id);
  const terms = new Map(
    listKvCertificateTerms(db, { certificateIds }).map((row) => [row.certificateId, row]),
  );
  const usesOf = Map.groupBy(
    listContributionUses(db, { certificateIds, statuses: ['aktif'] }),
    ({ certificateId }) => certificateId,
  );
  const spendingsOf = spendingRecordsOf(db, certificates);
  const later = sumTaxBasisAfter(db, certificateIds, asOf);
  return certificates.map((certificate) => {
    const [spendings, uses] = [spendingsOf(certificate), usesOf.get(certificate.id) ?? []];
    return {
      certificate,
      terms: terms.get(certificate.id) ?? null,
      evaluation: evaluateCertificateRow(certificate, spendings, uses, asOf),
      spendings,
      uses,
      laterContribution: toMoney(
        fromMinor(later.get(certificate.id) ?? 0).times(certificate.contributionRate),
      ),
    };
  });
}

export function kayitlariOf(db: Db, certificate: IncentiveCertificateRow, asOf: string): BelgeKayitlari {
  const [found] = belgeKayitlari(db, [certificate], asOf);
  if (!found) throw new Error('A certificate without its records');
  return found;
}

export interface BelgePaketi
  extends Pick<BelgeKayitlari, 'certificate' | 'terms' | 'evaluation' | 'laterContribution'> {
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
  belgeKayitlari(db, certificates, periodEndDate(donem) ?? `${yil}-12-31`).map(
    ({ spendings, uses, ...records }) => {
      const taxBasis = records.evaluation.taxBasisSpending.value;
      return {
        ...records,
        spendingCount: spendings.reduce((sum, { count = 1 }) => sum + count, 0),
        taxBasisMinor: taxBasis ? decimalToMinor(taxBasis) : 0,
        zincir: zincirOzeti(uses, yil, donem),
      };
    },
  );

export const toLedgerUse = (row: ContributionUseRow, certificateNo: string): LedgerUse => ({
  id: row.id,
  certificateId: row.certificateId,
  certificateNo,
  period: row.period,
  source: row.source,
  taxableBase: fromMinor(row.taxableBaseMinor),
  used: fromMinor(row.usedContributionMinor),
});

export const ledgerCertificate = ({
  certificate,
  terms,
  evaluation,
  laterContribution,
}: Omit<BelgeKayitlari, 'spendings' | 'uses'>): LedgerCertificate => ({
  id: certificate.id,
  certificateNo: certificate.certificateNo,
  discountRate: D(certificate.discountRate),
  pool: evaluation.contributionPool,
  laterContribution,
  carriedUse: fromMinor(certificate.usedContributionMinor),
  rejim: rejimGirdisi({ certificate, terms }),
  firstPeriodYear: terms?.firstPeriodYear ?? null,
});
