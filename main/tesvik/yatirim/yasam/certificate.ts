// What the records under a certificate ask of it.
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../../db/history/save.ts';
import { incentiveCertificates } from '../../../db/schema/index.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { requireActiveCompany } from '../../../router/guards.ts';
import { requireIncentiveCertificate } from '../certificates.ts';

/**
 * allowCancelled opens a cancelled certificate only. An archived one is refused either way and has
 * to be made active first.
 */
export function assertOpenCertificate(
  { status }: Pick<IncentiveCertificateRow, 'status'>,
  allowCancelled = false,
): void {
  if (status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki belgeye kayıt eklenemez. Önce belgeyi yeniden etkinleştirin.');
  if (status === 'iptal' && !allowCancelled)
    throw new ZvError(
      'DOGRULAMA',
      'İptal edilmiş belgeye yeni kayıt eklenemez; yalnız iptal kararı ve geri alma olayı eklenebilir.',
    );
}

/** The certificate under which a record is saved or comes back. */
export function requireOpenCertificate(
  ctx: HandlerContext,
  { companyId, certificateId }: { companyId: string; certificateId: string },
  allowCancelled = false,
): IncentiveCertificateRow {
  // The company is checked before the certificate, so under an archived company its error is the
  // one shown, whatever state the certificate is in.
  requireActiveCompany(ctx, companyId);
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  assertOpenCertificate(certificate, allowCancelled);
  return certificate;
}

/**
 * An assessment may have no certificate, so null passes. This looks only at the owner and not at
 * the status: a cancelled or archived certificate of the company is accepted.
 */
export function assertCertificateOfCompany(
  { db }: Pick<HandlerContext, 'db'>,
  companyId: string,
  certificateId: string | null,
): void {
  // An id that isn't found gives undefined, which differs from the company's id, so it is refused
  // with the same message as another company's certificate.
  if (certificateId && findById({ db }, incentiveCertificates, certificateId)?.companyId !== companyId)
    throw fieldError('certificateId', 'Seçilen teşvik belgesi bu şirkete ait değil.');
}
