// Keeps a day's work on a project in step with the project's own time ledger, from which grants take their shares.
import { ZvError } from '#shared/errors/zv-error.ts';
import { isProjectWork } from '#shared/tesvik/personel/records.ts';
import type { DayRecord } from '#shared/tesvik/personel/time.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { destekTimeEntries } from '../../db/schema/index.ts';
import { isAllocated } from '../../db/stores/tesvik/destek/allocations.ts';
import type { DestekTimeEntryRow } from '../../db/stores/tesvik/destek/entries.ts';
import type { ArgePersonRow } from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireUnallocatedTime } from '../destek/entries.ts';
import { ctxRoleText } from './guards.ts';

function entryOf({ db }: HandlerContext, companyId: string, id: string | null): DestekTimeEntryRow | null {
  const entry = id ? findById({ db }, destekTimeEntries, id) : null;
  return entry?.companyId === companyId ? entry : null;
}

function setStatus(
  ctx: HandlerContext,
  { id, version }: DestekTimeEntryRow,
  status: 'aktif' | 'arsiv',
  reason: string,
): void {
  saveWithHistory(destekTimeEntries, { id, version, status }, ctx.repo, reason, { action: 'status' });
}

export function archiveTimeEntry(
  ctx: HandlerContext,
  companyId: string,
  timeEntryId: string | null,
  reason: string,
): void {
  const entry = entryOf(ctx, companyId, timeEntryId);
  if (entry?.status !== 'aktif') return;
  if (isAllocated(ctx.db, companyId, ['zaman'], entry.id))
    throw new ZvError(
      'DOGRULAMA',
      'Bu süre bir desteğe tahsis edilmiş; arşive almadan önce ilgili tahsisleri arşive alın.',
    );
  setStatus(ctx, entry, 'arsiv', `Süre kaydı arşive alındı: ${reason}`);
}

/**
 * Writes the day into its project's ledger and gives the entry's id; none for time that belongs to no project. What
 * was entered there (cost, package, party) stays.
 */
export function mirrorDay(
  ctx: HandlerContext,
  { companyId, personRef, ...person }: ArgePersonRow,
  timeEntryId: string | null,
  { projectId, category, workDate, minutes, workplaceId }: DayRecord,
): string | null {
  if (!projectId || !isProjectWork(category)) {
    archiveTimeEntry(ctx, companyId, timeEntryId, 'süre artık projeye ait değil');
    return null;
  }
  const roleText = ctxRoleText(ctx, { companyId, personRef, ...person }, workDate);
  const values = { projectId, workplaceId, personRef, roleText, workDate, minutes };
  const entry = entryOf(ctx, companyId, timeEntryId);
  if (!entry)
    return saveWithHistory(
      destekTimeEntries,
      { companyId, ...values },
      ctx.repo,
      'Ar-Ge personelinin süre kaydından eklendi',
    ).id;
  const moved = entry.projectId !== projectId;
  if (moved || entry.minutes !== minutes) requireUnallocatedTime(ctx, companyId, entry.id);
  const { id, version } = entry;
  saveWithHistory(
    destekTimeEntries,
    // A package and a party belong to the project that the time has left.
    { id, version, ...values, status: 'aktif', ...(moved && { workPackageId: null, partyId: null }) },
    ctx.repo,
    'Ar-Ge personelinin süre kaydından güncellendi',
  );
  return id;
}
