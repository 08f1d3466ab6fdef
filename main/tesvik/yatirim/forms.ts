// Certificates, spendings and permits as the window gets them: the stored record with its evaluation.
import type { Diib, TesvikBelgesi, TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type DiibEvaluation, evaluateDiib } from '#shared/tesvik/yatirim/belge/diib.ts';
import { type CertificateEvaluation, evaluateCertificate } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import {
  effectiveTags,
  MAX_LISTED_SOURCES,
  type SpendingRecord,
} from '#shared/tesvik/yatirim/belge/spendings.ts';
import { SPENDING_TAGS, type SpendingTag } from '#shared/tesvik/yatirim/records.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { IncentiveCertificateRow } from '../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  listContributionUses,
} from '../../db/stores/tesvik/yatirim/contribution.ts';
import type { DiibRow } from '../../db/stores/tesvik/yatirim/diib.ts';
import {
  type DayOf,
  groupedSpendings,
  type IncentiveSpendingRow,
  latestSpendings,
} from '../../db/stores/tesvik/yatirim/spendings.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { type Application, applicationsOf } from './applications.ts';

/** Stands for a company that is gone. */
export const UNKNOWN_COMPANY = 'Şirket';

/** So many spendings come with their certificate, and with each further page. */
export const SPENDING_PAGE = 100;

const storedTagsOf = ({ tags }: Pick<IncentiveSpendingRow, 'tags'>): SpendingTag[] => {
  const stored = tags.split(',');
  return SPENDING_TAGS.filter((tag) => stored.includes(tag));
};

/** The days on which certificates were applied for, as the queries of their spendings take them. */
export const applicationDaysOf = (applications: ReadonlyMap<string, Application>): DayOf =>
  Object.fromEntries([...applications].flatMap(([id, { date }]) => (date ? [[id, date]] : [])));

/** Gives each certificate's active spendings as its calculations take them, up to a day where one is given. */
export function spendingRecordsOf(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  { applications, until }: { applications: ReadonlyMap<string, Application>; until?: string | undefined },
): (certificate: IncentiveCertificateRow) => SpendingRecord[] {
  const ids = certificates.map(({ id }) => id);
  const rows = Map.groupBy(
    groupedSpendings(db, ids, MAX_LISTED_SOURCES, {
      applicationDays: applicationDaysOf(applications),
      until,
    }),
    ({ certificateId }) => certificateId,
  );
  return (certificate) =>
    (rows.get(certificate.id) ?? []).map(({ id, spentOn, amountMinor, description, tags, count }) => {
      const stored = storedTagsOf({ tags });
      const counted = effectiveTags(spentOn, stored, applications.get(certificate.id)?.date ?? null);
      return {
        id,
        spentOn,
        amount: fromMinor(amountMinor),
        description,
        tags: counted,
        lostTaxBasis: stored.includes('vergi') && !counted.includes('vergi'),
        count,
      };
    });
}

/** The uses may be of any status: only active ones count. */
export const evaluateCertificateRow = (
  row: IncentiveCertificateRow,
  spendings: readonly SpendingRecord[],
  uses: readonly ContributionUseRow[],
  asOf: string,
  laterTaxBasis?: Decimal,
): CertificateEvaluation =>
  evaluateCertificate({
    id: row.id,
    certificateNo: row.certificateNo,
    startDate: row.startDate,
    endDate: row.endDate,
    status: row.status,
    investment: fromMinor(row.investmentMinor),
    contributionRate: D(row.contributionRate),
    discountRate: D(row.discountRate),
    carriedUse: fromMinor(row.usedContributionMinor),
    ledgerUse: topla(
      uses
        .filter(({ status }) => status === 'aktif')
        .map(({ usedContributionMinor }) => fromMinor(usedContributionMinor)),
    ),
    spendings,
    laterTaxBasis,
    asOf,
  });

export const evaluateDiibRow = (row: DiibRow, asOf: string): DiibEvaluation =>
  evaluateDiib({
    id: row.id,
    certificateNo: row.certificateNo,
    currency: row.currency,
    importCommitment: fromMinor(row.importCommitmentMinor),
    exportCommitment: fromMinor(row.exportCommitmentMinor),
    importActual: fromMinor(row.importActualMinor),
    exportActual: fromMinor(row.exportActualMinor),
    startDate: row.startDate,
    endDate: row.endDate,
    status: row.status,
    asOf,
  });

/** `applied` is the day on which the certificate was applied for. */
export function toSpendingDto(row: IncentiveSpendingRow, applied: string | null): TesvikHarcamasi {
  const storedTags = storedTagsOf(row);
  const tags = [...effectiveTags(row.spentOn, storedTags, applied)];
  const isEarly = applied !== null && row.spentOn < applied;
  return {
    ...row,
    tags,
    storedTags,
    exclusionReason: isEarly ? 'basvuru_oncesi' : tags.length ? null : 'kapsam_disi',
  };
}

/** Gives each of the certificates as it stands today, with its newest spendings. */
export function certificateForms(
  { db, nowDate }: Pick<HandlerContext, 'db' | 'nowDate'>,
  certificates: readonly IncentiveCertificateRow[],
  { companyNameOf, includeArchived }: { companyNameOf: (id: string) => string; includeArchived: boolean },
): (certificate: IncentiveCertificateRow) => TesvikBelgesi {
  const certificateIds = certificates.map(({ id }) => id);
  const latest = Map.groupBy(
    latestSpendings(db, certificateIds, includeArchived ? [] : ['aktif'], SPENDING_PAGE),
    ({ spending }) => spending.certificateId,
  );
  const uses = Map.groupBy(
    listContributionUses(db, { certificateIds, statuses: ['aktif'] }),
    ({ certificateId }) => certificateId,
  );
  const applications = applicationsOf(db, certificates);
  const recordsOf = spendingRecordsOf(db, certificates, { applications });
  const asOf = todayOf({ nowDate });
  return (row) => {
    const shown = latest.get(row.id) ?? [];
    return {
      ...row,
      companyName: companyNameOf(row.companyId),
      spendings: shown.map(({ spending }) => toSpendingDto(spending, applications.get(row.id)?.date ?? null)),
      spendingCount: shown[0]?.total ?? 0,
      evaluation: figuresToDto(evaluateCertificateRow(row, recordsOf(row), uses.get(row.id) ?? [], asOf)),
    };
  };
}

export const toDiibDto = (row: DiibRow, asOf: string, companyName: string): Diib => ({
  ...row,
  companyName,
  evaluation: figuresToDto(evaluateDiibRow(row, asOf)),
});

export const companyNameOf = ({ db }: Pick<HandlerContext, 'db'>, companyId: string): string =>
  getCompany(db, companyId)?.name ?? UNKNOWN_COMPANY;

/** One certificate as it stands today. */
export function loadCertificateDto(
  ctx: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: IncentiveCertificateRow,
  includeArchived = true,
): TesvikBelgesi {
  const options = { companyNameOf: (id: string) => companyNameOf(ctx, id), includeArchived };
  return certificateForms(ctx, [row], options)(row);
}
