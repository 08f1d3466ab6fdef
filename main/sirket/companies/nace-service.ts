/*
 * Puts an activity code on a company's card together with the evidence for it, and serves the list
 * of sections to choose from. A confirmation passes two checks, the rank of its source and the
 * ownership of its document, before anything is written. The save then yields the new row, and the
 * audit entry is built from the rows before and after it. Rows pass through toCompany wherever
 * they are judged or handed out.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { sektorNaceListesi, sektorNaceOnayla } from '#shared/contracts/sirket/nace.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { NACE_SOURCE_LABELS } from '#shared/sirket/companies/nace.ts';
import { NACE_REV2_SECTIONS } from '#shared/sirket/companies/nace-rev2.ts';
import { type NaceSourceView, naceSourceView } from '#shared/sirket/companies/nace-source.ts';
import { priorityConflictOf } from '#shared/sirket/companies/nace-suggestion.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies } from '../../db/schema/index.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { displayNameOf } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany, toCompany } from './company.ts';

export function registerNaceService(router: Router): void {
  router.handle(sektorNaceListesi, () => ({ sections: NACE_REV2_SECTIONS }));
  router.handle(sektorNaceOnayla, confirmNace);
}

/** Writes a suggested code onto the company card, with its source and the user who vouches for it. */
export function confirmNace(
  { companyId, fileId, oncelikliKaynagiDegistir, ...suggestion }: InputOf<typeof sektorNaceOnayla>,
  ctx: HandlerContext,
): Company {
  const before = requireCompany(ctx.db, companyId);
  const { version, naceCode, source, detail, classification } = suggestion;
  // Judged against the card as it stands, so it must come before the save. A conflict is no final
  // refusal: the error names the field with which the caller can repeat the call and insist.
  const conflict = priorityConflictOf(toCompany(before), source);
  if (conflict && !oncelikliKaynagiDegistir)
    throw fieldError('oncelikliKaynagiDegistir', conflict, { details: { requiresOverride: true } });
  // An unknown file gives undefined here, which differs from the company's id, so it is refused
  // like another company's file. Without a fileId the check is skipped.
  if (fileId && getUploadedFile(ctx.db, fileId)?.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'NACE kaynağı olarak gösterilen belge bu şirkete ait değil.');

  const reason = `NACE kaynağı onaylandı: ${NACE_SOURCE_LABELS[source]} (${detail})`;
  // The version is the caller's, not the one just read in `before`; taking that one would hide a
  // change made since the caller loaded the card.
  const confirmed = {
    id: companyId,
    version,
    naceCode,
    naceSource: source,
    naceSourceDetail: detail,
    naceSourceFileId: fileId ?? null,
    naceClassification: classification,
    naceConfirmedAt: ctx.now,
    naceConfirmedBy: ctx.requireUser().id,
  };
  const after = saveWithHistory(companies, confirmed, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'companies',
    id: companyId,
    companyId,
    before: naceOf(before),
    after: { ...naceOf(after), naceConfirmedBy: after.naceConfirmedBy },
    reason,
  });
  return toCompany(after);
}

/**
 * The part of the row that the audit entry compares. A field left out here doesn't show up in the
 * trail of a confirmation.
 */
const naceOf = (row: CompanyRow) => ({
  naceCode: row.naceCode,
  naceSource: row.naceSource,
  naceSourceDetail: row.naceSourceDetail,
  naceClassification: row.naceClassification,
  naceConfirmedAt: row.naceConfirmedAt,
});

export const naceSourceViewOf = (db: Db, row: CompanyRow): NaceSourceView =>
  naceSourceView(toCompany(row), displayNameOf(db, row.naceConfirmedBy));
