import { PERMISSION_LABELS } from '#shared/access/permissions.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import { findById, type StatusOf, saveWithHistory, type VersionedTable } from '../db/history/save.ts';
import type { AuditedTable } from '../db/schema/table-name.ts';
import { type BankRow, getBank } from '../db/stores/banka/banks.ts';
import { type CompanyRow, getCompany } from '../db/stores/sirket/companies.ts';
import { type HandlerContext, todayOf } from './context.ts';

/** The bank chosen for a record that is created or changes its bank; `path` names the form's field. */
export function requireActiveBank(ctx: Pick<HandlerContext, 'db'>, bankId: string, path = 'bankId'): BankRow {
  const bank = getBank(ctx.db, bankId);
  if (!bank) throw fieldError(path, bulunamadiIletisi('Seçilen banka', 'Listeden geçerli bir kayıt seçin.'));
  if (bank.status !== 'aktif')
    throw fieldError(path, 'Seçilen banka kapalı veya arşivde; kayıt için etkin bir banka seçin.');
  return bank;
}

/** A company that may receive a new record (`what`); whether a closed one may is the closed-company guard's affair. */
export function requireActiveCompany(
  ctx: Pick<HandlerContext, 'db'>,
  companyId: string,
  what = 'kayıt',
): CompanyRow {
  const company = getCompany(ctx.db, companyId);
  if (!company) throw sirketBulunamadi();
  if (company.status === 'arsiv')
    throw new ZvError(
      'DOGRULAMA',
      `Arşivdeki şirkete ${what} eklenemez. Önce şirketi yeniden etkinleştirin.`,
    );
  return company;
}

function assertCan(ctx: HandlerContext, permission: 'create' | 'edit'): void {
  if (!ctx.hasPermission(permission))
    throw new ZvError('YETKI_YOK', `Bu işlem için '${PERMISSION_LABELS[permission]}' yetkisi gerekir.`, {
      permission,
    });
}

/** For an operation that both adds and corrects: its contract asks only for the right to edit. */
export const assertCanCreate = (ctx: HandlerContext): void => assertCan(ctx, 'create');
/** For one whose contract asks only for the right to add. */
export const assertCanEdit = (ctx: HandlerContext): void => assertCan(ctx, 'edit');

export interface StatusChange<Status> {
  /** The version that the user saw. */
  version: number;
  status: Status;
  reason: string;
}

/** Closed again after the archive, it keeps its day, as in the archive itself. */
function closedFromOf(ctx: HandlerContext, status: unknown, closedFrom: string | null = null) {
  if (status === 'kapali') return closedFrom ?? todayOf(ctx);
  return status === 'arsiv' ? (closedFrom ?? undefined) : null;
}

/** Changes a record's status; leaving the open ones takes the right to archive. */
export function changeStatus<T extends VersionedTable>(
  ctx: HandlerContext,
  table: T,
  current: { id: string; status: StatusOf<T>; closedFrom?: string | null },
  { version, status, reason }: StatusChange<StatusOf<T>>,
  openStatuses: readonly StatusOf<T>[],
): T['$inferSelect'] {
  if (current.status === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (!openStatuses.includes(status) && !ctx.hasPermission('delete'))
    throw new ZvError(
      'YETKI_YOK',
      "Kaydı kapatmak, arşive almak veya iptal etmek için 'Arşivleme ve silme' yetkisi gerekir.",
      { permission: 'delete' },
    );
  const closedFrom = closedFromOf(ctx, status, current.closedFrom);
  return saveWithHistory(table, { id: current.id, version, status, closedFrom }, ctx.repo, reason, {
    action: 'status',
  });
}

interface RecordAudit {
  table: AuditedTable;
  id: string;
  companyId?: string | null;
  action?: string;
  before?: unknown;
  after?: unknown;
  reason?: string | null;
}

/** Queues the audit row of one changed record. */
export function auditRecord(
  ctx: Pick<HandlerContext, 'audit'>,
  { table, id, reason, ...entry }: RecordAudit,
): void {
  ctx.audit({ ...entry, ...(reason && { reason }), entityTable: table, entityId: id });
}

type CompanyTable = VersionedTable & { $inferSelect: { companyId: string } };

/** The company's own record; another company's is as good as none. */
export function requireOwned<T extends CompanyTable>(
  ctx: Pick<HandlerContext, 'db'>,
  table: T,
  { id, companyId }: { id: string; companyId: string },
  subject: string,
): T['$inferSelect'] {
  const row = findById(ctx, table, id);
  if (!row || row.companyId !== companyId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  return row;
}
