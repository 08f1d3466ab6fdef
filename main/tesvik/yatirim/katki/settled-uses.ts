// A recorded use keeps its amount. Whether the certificate still gives it is worked out anew each time it is read.
import { fromMinor, minorToLira } from '#shared/money/minor.ts';
import { outdatedBy } from '#shared/money/settled.ts';
import {
  comparePeriods,
  periodLabel,
  periodLawDate,
  periodYear,
} from '#shared/tesvik/yatirim/katki/periods.ts';
import { planContributionUse, type UsePlanInput } from '#shared/tesvik/yatirim/katki/planner.ts';
import { formatTRY } from '#shared/text/display.ts';
import { endedIn, IPTAL_GERI_ISTER, transferDoubt } from '#shared/vergi/tesvik/certificate-life.ts';
import { lapseWarnings } from '#shared/vergi/tesvik/lapse.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  findActivePeriodEarning,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { tesvikParametersOn } from '../parameters.ts';
import { type BelgeKayitlari, donemKayitlari, ledgerCertificate, toLedgerUse, usesBeside } from './pack.ts';

const RENEW = 'Katkı Kullanım Defteri ekranında kaydı iptal edip dönemin matrahını yeniden yazın.';
/** The record of a declared period shows what is owed. */
const KEEP = `Dönem beyan edildiyse kayıt kalsın: ${IPTAL_GERI_ISTER}. Edilmediyse kaydı Katkı Kullanım Defteri ekranında iptal edin.`;

/** Why active uses no longer fit their certificates, by the use's id. */
export function outdatedUses(db: Db, uses: readonly ContributionUseRow[]): ReadonlyMap<string, string> {
  const active = uses.filter(({ status }) => status === 'aktif');
  if (!active.length) return new Map();
  const ofCompanies = { companyIds: [...new Set(active.map(({ companyId }) => companyId))] };
  const certificates = listIncentiveCertificates(db, ofCompanies);
  const beside = usesBeside(db, ofCompanies.companyIds);
  const parametersOn = tesvikParametersOn(db);
  const found = new Map<string, string>();
  for (const ofPeriod of Map.groupBy(active, (use) => `${use.companyId} ${use.period}`).values()) {
    const [first] = ofPeriod;
    if (!first) continue;
    const { companyId, period } = first;
    const used = new Set(ofPeriod.map(({ certificateId }) => certificateId));
    const records = new Map(
      donemKayitlari(
        db,
        certificates.filter(({ id }) => used.has(id)),
        period,
      ).map((record) => [record.certificate.id, record]),
    );
    const parameters = parametersOn(periodLawDate(period, companyYears(db, companyId)));
    for (const use of ofPeriod) {
      const record = records.get(use.certificateId);
      const earning = findActivePeriodEarning(db, companyId, period, use.source);
      const claims = {
        periodEarning: earning ? fromMinor(earning.amountMinor) : null,
        otherCertificates: beside({ id: use.certificateId, companyId }),
      };
      const why = record && outdatedUse(use, record, claims, parameters);
      if (why) found.set(use.id, why);
    }
  }
  return found;
}

function outdatedUse(
  use: ContributionUseRow,
  record: BelgeKayitlari,
  /** What the company has earned in the period, and what other certificates claim of it. */
  claims: Pick<UsePlanInput, 'periodEarning' | 'otherCertificates'>,
  parameters: Parameters<typeof planContributionUse>[1],
): string | null {
  const { certificate, uses } = record;
  const { certificateNo, discountRate } = certificate;
  const recorded = fromMinor(use.usedContributionMinor);
  const changed = (today: string, advice = RENEW) =>
    outdatedBy(
      `${certificateNo} belgesinin ${periodLabel(use.period)} katkı kullanımı`,
      { 'kullanılan katkı': formatTRY(recorded) },
      { 'kullanılan katkı': today },
      advice,
    );
  if (certificate.status === 'arsiv') return changed(`belge arşivde olduğu için ${formatTRY(0)}`);
  const end = endedIn(record.end, periodYear(use.period));
  if (end?.code === 'belge_devredildi') return changed(`belge devredildiği için ${formatTRY(0)}`);
  if (end) return changed(`belge iptal edildiği için ${formatTRY(0)}`, KEEP);
  const plan = planContributionUse(
    {
      period: use.period,
      source: use.source,
      taxableBase: fromMinor(use.cumulativeBaseMinor),
      special: { uretim: minorToLira(use.productionBaseMinor), ihracat: minorToLira(use.exportBaseMinor) },
      ...claims,
      // Other income was admitted only while the investment went on.
      investmentPeriod: use.source === 'diger',
      certificate: ledgerCertificate(record),
      existing: uses
        .filter((other) => other.id !== use.id && comparePeriods(other.period, use.period) <= 0)
        .map((other) => toLedgerUse(other, certificateNo)),
    },
    parameters,
  );
  if (plan.block && plan.block.code !== 'kullanim_yok')
    return changed(`hesaplanamıyor (${plan.block.message.replace(/\.$/, '')})`);
  const today = plan.used.value ?? fromMinor(0);
  // Spending that was entered later doesn't take a use away; another rate makes it another one.
  const isAtOtherRate =
    discountRate !== use.discountRate || !parameters.corporateRate?.value.equals(use.corporateRate);
  if (today.lessThan(recorded) || (isAtOtherRate && !today.equals(recorded)))
    return changed(formatTRY(today));
  // Said once for all uses of the certificate.
  const transfer = transferDoubt(record.end, record.asOf);
  if (transfer) return `${certificateNo}: ${transfer}`;
  return record.evaluation.poolBasis === 'planlanan'
    ? `${certificateNo} belgesinin katkı kullanımı planlanan tutara dayanıyor: kullanıldığı dönemin sonuna kadar vergi indirimine esas harcama girilmemiş. Hak harcama yapıldıkça doğar; harcamaları belgeye girin.`
    : null;
}

/**
 * What a year's own earnings could use beyond its records, by certificate: earnings or spendings that were corrected since
 * leave it to be lost with the year's return.
 */
export function missedUses(
  db: Db,
  uses: readonly ContributionUseRow[],
  certificates: readonly IncentiveCertificateRow[],
  year: number,
): ReadonlyMap<string, string> {
  const written = new Set(
    uses.flatMap(({ status, source, period, certificateId }) =>
      status === 'aktif' && source === 'yatirim' && period === String(year) ? certificateId : [],
    ),
  );
  const own = certificates.filter(({ id }) => written.has(id));
  // The next year begins with what this one has lost.
  return new Map(
    donemKayitlari(db, own, String(year + 1)).flatMap(({ certificate: { id, certificateNo }, lapse }) => {
      const lost = lapse.lost.filter((one) => one.year === year);
      return lapseWarnings(certificateNo, { ...lapse, lost, unknown: [] }).map((text) => [id, text] as const);
    }),
  );
}

/** Why the sum of these uses is no longer that of today's records; empty when it is. */
export const whyOutdatedOf = (
  uses: readonly Pick<ContributionUseRow, 'id'>[],
  outdated: ReadonlyMap<string, string>,
): string => [...new Set(uses.flatMap(({ id }) => outdated.get(id) ?? []))].join(' ');
