// Certificates, spendings and permits as the window gets them: the stored record with its evaluation.
import type { Diib, TesvikBelgesi, TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { type DiibEvaluation, evaluateDiib } from '#shared/tesvik/yatirim/belge/diib.ts';
import { effectiveTags, uncountedBecause } from '#shared/tesvik/yatirim/belge/spendings.ts';
import type { LedgerCertificate } from '#shared/tesvik/yatirim/katki/entitlement.ts';
import { isInFinance } from '#shared/vergi/corporation-kinds.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { IncentiveCertificateRow } from '../../db/stores/tesvik/yatirim/certificates.ts';
import type { DiibRow } from '../../db/stores/tesvik/yatirim/diib.ts';
import { type IncentiveSpendingRow, latestSpendings } from '../../db/stores/tesvik/yatirim/spendings.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { storedTagsOf } from './evaluation.ts';
import { belgeKayitlari } from './katki/pack.ts';

/** Stands for a company that is gone. */
export const UNKNOWN_COMPANY = 'Şirket';

/** So many spendings come with their certificate, and with each further page. */
export const SPENDING_PAGE = 100;

/**
 * The alerts and the window's form both go through here, so for the same row and day they work
 * from the same figures.
 */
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

/**
 * Returns both sets of tags: the stored ones as the user marked them, and those that count given
 * the certificate's life.
 */
export function toSpendingDto(row: IncentiveSpendingRow, life: CertificateLife): TesvikHarcamasi {
  const storedTags = storedTagsOf(row);
  const tags = [...effectiveTags(row.spentOn, storedTags, life)];
  // The row is spread first so that the tag list replaces its comma-separated text. A reason from
  // the date comes first; failing that, a spending with no counting tag is 'kapsam_disi', and one
  // with a counting tag has no reason.
  return {
    ...row,
    tags,
    storedTags,
    exclusionReason: uncountedBecause(row.spentOn, life) ?? (tags.length ? null : 'kapsam_disi'),
  };
}

/** Gives each of the certificates as it stands today, with its newest spendings. */
export function certificateForms(
  { db, nowDate }: Pick<HandlerContext, 'db' | 'nowDate'>,
  certificates: readonly IncentiveCertificateRow[],
  { companyNameOf, includeArchived }: { companyNameOf: (id: string) => string; includeArchived: boolean },
): (certificate: IncentiveCertificateRow) => TesvikBelgesi {
  // Everything is loaded here for the whole list, and the returned function does no reading of its
  // own.
  const certificateIds = certificates.map(({ id }) => id);
  const latest = Map.groupBy(
    latestSpendings(db, certificateIds, includeArchived ? [] : ['aktif'], SPENDING_PAGE),
    ({ spending }) => spending.certificateId,
  );
  // The evaluation isn't told about includeArchived: that choice affects the spendings shown and
  // their count, not the figures.
  const records = new Map(
    belgeKayitlari(db, certificates, todayOf({ nowDate })).map((record) => [record.certificate.id, record]),
  );
  // Accepts only rows from the list given above; another one has no record and throws.
  return (row) => {
    const record = records.get(row.id);
    if (!record) throw new Error('A certificate without its records');
    // Each loaded row carries the certificate's total, so the count is read from the first. A
    // certificate with 250 spendings shows 100 and counts 250; one with none has no first row and
    // counts 0.
    const shown = latest.get(row.id) ?? [];
    return {
      ...row,
      companyName: companyNameOf(row.companyId),
      spendings: shown.map(({ spending }) => toSpendingDto(spending, record.life)),
      spendingCount: shown[0]?.total ?? 0,
      evaluation: figuresToDto(record.evaluation),
    };
  };
}

export const toDiibDto = (row: DiibRow, asOf: string, companyName: string): Diib => ({
  ...row,
  companyName,
  evaluation: figuresToDto(evaluateDiibRow(row, asOf)),
});

/**
 * Reads the company on each call, so it is meant for single records; lists pass in a lookup of
 * their own.
 */
export const companyNameOf = ({ db }: Pick<HandlerContext, 'db'>, companyId: string): string =>
  getCompany(db, companyId)?.name ?? UNKNOWN_COMPANY;

/** What the reduced rate asks of the company itself. */
export function taxpayerOf(
  db: Db,
  companyId: string,
): Pick<LedgerCertificate, 'paysIncomeTax' | 'inFinance'> {
  // The company may be missing. It then doesn't count as paying income tax, and the finance check
  // gets no activity code.
  const company = getCompany(db, companyId);
  return {
    paysIncomeTax: company !== undefined && MERKEZ_GV_SIRKET_TURLERI.includes(company.companyType),
    inFinance: isInFinance(company?.naceCode),
  };
}

/** One certificate as it stands today. */
export function loadCertificateDto(
  ctx: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: IncentiveCertificateRow,
  includeArchived = true,
): TesvikBelgesi {
  // Archived spendings are included unless the caller says otherwise.
  const options = { companyNameOf: (id: string) => companyNameOf(ctx, id), includeArchived };
  // A list of one goes through the same path as the full list, so a certificate looks the same
  // after a save as it does when listed with the same archive choice.
  return certificateForms(ctx, [row], options)(row);
}
