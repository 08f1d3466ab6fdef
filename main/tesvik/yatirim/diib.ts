/*
 * Handles the window's requests to list, add, edit and change the status of inward-processing
 * permits. Each write checks the company and the permit's number as the case requires, saves,
 * records an audit entry and returns the permit evaluated as of today. The stored row is read
 * before an edit or status change, because the archive rule and the audit entry both need its old
 * state. Listing takes the same evaluation but fetches the company names in one go.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  tesvikDiibAdd,
  tesvikDiibStatus,
  tesvikDiibs,
  tesvikDiibUpdate,
} from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { DIIB_STATUSES, TESVIK_DIIB_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { diibCertificates } from '../../db/schema/index.ts';
import {
  type DiibRow,
  findActiveDiibByNo,
  listDiibCertificates,
} from '../../db/stores/tesvik/yatirim/diib.ts';
import { companyNames } from '../../karar/kayitli/stored.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { companyNameOf, toDiibDto, UNKNOWN_COMPANY } from './forms.ts';

export function registerDiibHandlers(router: Router): void {
  router.handle(tesvikDiibs, diibsInReach);
  router.handle(tesvikDiibAdd, addDiib);
  router.handle(tesvikDiibUpdate, updateDiib);
  router.handle(tesvikDiibStatus, setDiibStatus);
}

/**
 * Used for both the old and the new row, so an audit entry always compares the same fields. It
 * includes the status, which lets edits and status changes share it.
 */
export const diibAuditView = (row: DiibRow) => ({
  certificateNo: row.certificateNo,
  currency: row.currency,
  startDate: row.startDate,
  endDate: row.endDate,
  importCommitmentMinor: row.importCommitmentMinor,
  exportCommitmentMinor: row.exportCommitmentMinor,
  importActualMinor: row.importActualMinor,
  exportActualMinor: row.exportActualMinor,
  status: row.status,
});

const requireDiib = (ctx: HandlerContext, named: { companyId: string; id: string }): DiibRow =>
  requireOwned(ctx, diibCertificates, named, 'DİİB');

/**
 * Without ownId any holder of the number counts as a clash; with it, the permit being saved is
 * left out of the search.
 */
function assertDiibNoFree(ctx: HandlerContext, companyId: string, no: string, ownId?: string): void {
  const taken = findActiveDiibByNo(ctx.db, companyId, no, ownId);
  if (taken)
    throw fieldError(
      'certificateNo',
      `Bu şirkette ${no} numaralı DİİB zaten kayıtlı (${TESVIK_DIIB_STATUS_LABELS[taken.status]}).`,
    );
}

/**
 * Looks up the company's name for this one row, which suits a single answer; a list should take
 * its names from a map, as diibsInReach does.
 */
const formOf = (ctx: HandlerContext, row: DiibRow) =>
  toDiibDto(row, todayOf(ctx), companyNameOf(ctx, row.companyId));

/**
 * Asks for just three parts of the context, so it can also be called where no full handler context
 * is at hand.
 */
export function diibsInReach(
  { companyId, includeArchived }: InputOf<typeof tesvikDiibs>,
  ctx: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
) {
  const companyIds = companyIdsInReach(ctx, companyId);
  const names = companyNames(ctx.db, companyIds);
  // The empty list sets no limit by status and so brings the archived permits in.
  const statuses = includeArchived ? [] : DIIB_STATUSES.filter((status) => status !== 'arsiv');
  return listDiibCertificates(ctx.db, { companyIds, statuses }).map((row) =>
    toDiibDto(row, todayOf(ctx), names.get(row.companyId) ?? UNKNOWN_COMPANY),
  );
}

function addDiib(input: InputOf<typeof tesvikDiibAdd>, ctx: HandlerContext) {
  const { companyId } = input;
  requireActiveCompany(ctx, companyId, 'DİİB');
  assertDiibNoFree(ctx, companyId, input.certificateNo);
  // The status comes after the spread, so a new permit starts as 'acik' whatever the input holds.
  const saved = saveWithHistory(diibCertificates, { ...input, status: 'acik' }, ctx.repo, 'DİİB eklendi');
  auditRecord(ctx, { table: 'diib_certificates', id: saved.id, companyId, after: diibAuditView(saved) });
  return formOf(ctx, saved);
}

function updateDiib(input: InputOf<typeof tesvikDiibUpdate>, ctx: HandlerContext) {
  const { companyId, id } = input;
  requireActiveCompany(ctx, companyId);
  const before = requireDiib(ctx, input);
  if (before.status === 'arsiv') throw new ZvError('DOGRULAMA', 'Arşivdeki DİİB düzenlenemez.');
  // The permit's own id is passed so that saving it under the same number isn't refused.
  assertDiibNoFree(ctx, companyId, input.certificateNo, id);
  const saved = saveWithHistory(diibCertificates, input, ctx.repo, 'DİİB güncellendi');
  auditRecord(ctx, {
    table: 'diib_certificates',
    id,
    companyId,
    before: diibAuditView(before),
    after: diibAuditView(saved),
  });
  return formOf(ctx, saved);
}

function setDiibStatus(input: InputOf<typeof tesvikDiibStatus>, ctx: HandlerContext) {
  const { companyId, id, status, reason } = input;
  const before = requireDiib(ctx, input);
  // Reopening needs an active company; closing or archiving doesn't.
  if (status === 'acik') requireActiveCompany(ctx, companyId);
  // While a permit is archived its number may be taken by another, so it is checked again on the
  // way out. Moving from 'kapatildi' to 'acik' skips this.
  if (before.status === 'arsiv' && status !== 'arsiv')
    assertDiibNoFree(ctx, companyId, before.certificateNo, id);
  const saved = changeStatus(ctx, diibCertificates, before, input, ['acik', 'kapatildi']);
  auditRecord(ctx, {
    table: 'diib_certificates',
    id,
    companyId,
    before: diibAuditView(before),
    after: diibAuditView(saved),
    reason,
  });
  return formOf(ctx, saved);
}
