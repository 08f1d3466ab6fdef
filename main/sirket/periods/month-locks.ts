/*
 * Closes and reopens single months of a company, keeping one lock record per month that is updated
 * from then on. Both handlers first look at the month's own lock and at a closed fiscal period
 * around it, since either makes the month closed. The change then goes through the history with
 * its reason, and the saved lock is audited and returned.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { periodsCloseMonth, periodsReopenMonth } from '#shared/contracts/sirket/periods.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { periodLocks } from '../../db/schema/index.ts';
import { closedFiscalPeriodOf, getPeriodLock, type PeriodLockRow } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireCompany } from '../companies/company.ts';

export function closeMonth(
  { companyId, month, reason }: InputOf<typeof periodsCloseMonth>,
  ctx: HandlerContext,
): PeriodLockRow {
  requireCompany(ctx.db, companyId);
  const known = getPeriodLock(ctx.db, companyId, month);
  if (known?.closed) throw new ZvError('DOGRULAMA', `${formatMonth(month)} zaten kapalı.`);
  // A month can be closed without a lock of its own: June 2025 is, once the period from January to
  // June 2025 is closed.
  const period = closedFiscalPeriodOf(ctx.db, companyId, month);
  if (period)
    throw new ZvError(
      'DOGRULAMA',
      `${formatMonth(month)} zaten kapalı: kapatılmış ${period.label} mali döneminin içinde.`,
    );
  const closing = { closed: true, reason, closedBy: ctx.requireUser().id, closedAt: ctx.now };
  // An earlier lock is reused. The closing fields don't touch those of the last reopening, so its
  // reason stays readable; close, reopen and close again leaves one record at version 3.
  const lock = known
    ? saveLock(ctx, known, closing, reason)
    : saveWithHistory(periodLocks, { companyId, month, ...closing }, ctx.repo, reason);
  auditLock(ctx, lock, { after: { month, closed: true }, reason });
  return lock;
}

export function reopenMonth(
  { companyId, month, reason }: InputOf<typeof periodsReopenMonth>,
  ctx: HandlerContext,
): PeriodLockRow {
  // This comes before the lock is read. A month closed through its period may have no lock, and
  // would otherwise be reported as not closed.
  const period = closedFiscalPeriodOf(ctx.db, companyId, month);
  if (period)
    throw new ZvError(
      'DOGRULAMA',
      `${formatMonth(month)} kapatılmış ${period.label} mali döneminin içinde; ay tek başına açılamaz. Önce dönemi gerekçe yazarak yeniden açın.`,
    );
  const known = getPeriodLock(ctx.db, companyId, month);
  // A month that was never locked and one already reopened are refused alike.
  if (!known?.closed) throw new ZvError('DOGRULAMA', `${formatMonth(month)} kapalı değil.`);
  const reopening = {
    closed: false,
    reopenedBy: ctx.requireUser().id,
    reopenedAt: ctx.now,
    reopenReason: reason,
  };
  const lock = saveLock(ctx, known, reopening, reason);
  auditLock(ctx, lock, { before: { closed: true }, after: { month, closed: false }, reason });
  return lock;
}

function saveLock(
  ctx: HandlerContext,
  { id, version }: PeriodLockRow,
  change: Partial<PeriodLockRow>,
  reason: string,
): PeriodLockRow {
  // The id and version come last, so nothing in the change can replace them; the version is that
  // of the lock as it was read.
  return saveWithHistory(periodLocks, { ...change, id, version }, ctx.repo, reason, { action: 'status' });
}

function auditLock(
  ctx: HandlerContext,
  { id, companyId }: PeriodLockRow,
  change: { before?: unknown; after: unknown; reason: string },
): void {
  auditRecord(ctx, { table: 'period_locks', id, companyId, ...change });
}
