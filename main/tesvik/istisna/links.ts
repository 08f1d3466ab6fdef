// The support project and the incentive certificate that an exemption record may name.
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { destekProjects, incentiveCertificates } from '../../db/schema/index.ts';
import { type DestekProjectRow, listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../db/stores/tesvik/yatirim/certificates.ts';
import type { HandlerContext } from '../../router/context.ts';

/**
 * Only the database is asked for, so a handler can pass its whole context as it is.
 */
type Reader = Pick<HandlerContext, 'db'>;

const notFound = (noun: string) => bulunamadiIletisi(noun, 'Listeden geçerli bir kayıt seçin.');

/**
 * The link is optional, so null comes back as null. Any other id is looked up by id alone, which
 * is why the company and the status are checked here before the row is handed on.
 */
export function requireProject(
  { db }: Reader,
  companyId: string,
  projectId: string | null,
  path = 'projectId',
): DestekProjectRow | null {
  if (projectId === null) return null;
  const project = findById({ db }, destekProjects, projectId);
  // An unknown id leaves no row, and its undefined company differs from companyId too. Both cases
  // get one message, so a caller can't learn that another company has such a project.
  if (project?.companyId !== companyId) throw fieldError(path, notFound('Proje kaydı'));
  if (project.status !== 'aktif') throw fieldError(path, 'Arşivdeki proje seçilemez.');
  return project;
}

/** A record keeps the project that it had, also when that has been archived since. */
export function changedProject(
  ctx: Reader,
  companyId: string,
  before: { projectId: string | null } | null,
  projectId: string | null,
): void {
  // A new record or a changed link goes through the full check, and clearing the link to null
  // passes it. With the same id nothing is looked up, so an old record can still be corrected.
  if (!before || before.projectId !== projectId) requireProject(ctx, companyId, projectId);
}

export function requireCertificate(
  { db }: Reader,
  companyId: string,
  certificateId: string | null,
  path = 'certificateId',
): IncentiveCertificateRow | null {
  if (certificateId === null) return null;
  const certificate = findById({ db }, incentiveCertificates, certificateId);
  if (certificate?.companyId !== companyId) throw fieldError(path, notFound('Yatırım teşvik belgesi'));
  // A project must be active, but a certificate is refused only in these two states; any other
  // status passes.
  if (certificate.status === 'arsiv' || certificate.status === 'iptal')
    throw fieldError(path, 'Arşivdeki ya da iptal edilen belge seçilemez.');
  return certificate;
}

/**
 * Null and empty parts drop out before joining, so no separator is left dangling: P1 and Oyun give
 * "P1 · Oyun", a null code gives just the title.
 */
const labelled = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

const projectLabel = ({ code, title }: DestekProjectRow) => labelled(code, title);
const certificateLabel = ({ certificateNo, subject }: IncentiveCertificateRow) =>
  labelled(certificateNo, subject);

/** How the company's projects and certificates are named beside the records that refer to them. */
export function linkLabels(db: Db, companyId: string) {
  // Both lists are read once and kept as maps, so naming many records costs no further query.
  const of = { companyIds: [companyId] };
  const projects = new Map(listDestekProjects(db, of).map((project) => [project.id, projectLabel(project)]));
  const certificates = listIncentiveCertificates(db, of);
  const numbers = new Map(certificates.map((certificate) => [certificate.id, certificateLabel(certificate)]));
  return {
    certificates,
    // A null id, or one that the list doesn't hold, gives null instead of failing the whole
    // listing.
    projectLabel: (id: string | null) => projects.get(id ?? '') ?? null,
    certificateLabel: (id: string | null) => numbers.get(id ?? '') ?? null,
  };
}
