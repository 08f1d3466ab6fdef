// Keeps a day's work on a project in step with the project's own time ledger, from which grants take their shares.
import { ZvError } from '#shared/errors/zv-error.ts';
import { ARGE_ROLE_LABELS, isProjectWork } from '#shared/tesvik/personel/records.ts';
import { overlap, rangeOf } from '#shared/tesvik/personel/segments.ts';
import type { DayRecord } from '#shared/tesvik/personel/time.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { destekTimeEntries } from '../../db/schema/index.ts';
import { isAllocated } from '../../db/stores/tesvik/destek/allocations.ts';
import type { DestekTimeEntryRow } from '../../db/stores/tesvik/destek/entries.ts';
import {
  type ArgePersonRow,
  type ArgeStatusPeriodRow,
  listArgeDayRecords,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireUnallocatedTime } from '../destek/entries.ts';
import { ctxRoleText } from './guards.ts';

/**
 * Gives null for a missing id, an unknown entry and an entry of another company alike, so no
 * caller can change another company's ledger through a stored id. Archived entries are returned as
 * well; callers look at the status themselves where it matters.
 */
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

/**
 * Does nothing when there is no entry or it is already archived, so it can be called repeatedly.
 * The allocation check stands before the write: time that a grant already counts has to be
 * released there first.
 */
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
  // Covers a day that has lost its project or changed to a category that isn't project work. Its
  // old entry is archived, which throws if the time is allocated, and the null tells the caller
  // that no entry belongs to the day.
  if (!projectId || !isProjectWork(category)) {
    archiveTimeEntry(ctx, companyId, timeEntryId, 'süre artık projeye ait değil');
    return null;
  }
  const roleText = ctxRoleText(ctx, { companyId, personRef, ...person }, workDate);
  const values = { projectId, workplaceId, personRef, roleText, workDate, minutes };
  // An archived entry is found here too and is made active again by the update below, instead of a
  // second one being added for the same day.
  const entry = entryOf(ctx, companyId, timeEntryId);
  if (!entry)
    return saveWithHistory(
      destekTimeEntries,
      { companyId, ...values },
      ctx.repo,
      'Ar-Ge personelinin süre kaydından eklendi',
    ).id;
  // Allocations rest on the project and the minutes, so only a change to these needs unallocated
  // time. Going from 480 to 420 minutes is checked; a new workplace or role with 480 minutes kept
  // on the same project is not.
  const moved = entry.projectId !== projectId;
  if (moved || entry.minutes !== minutes) requireUnallocatedTime(ctx, companyId, entry.id);
  const { id, version } = entry;
  // Spreading false adds no keys, so on an unchanged project the package and the party are left
  // out of the update and keep their values.
  saveWithHistory(
    destekTimeEntries,
    // A package and a party belong to the project that the time has left.
    { id, version, ...values, status: 'aktif', ...(moved && { workPackageId: null, partyId: null }) },
    ctx.repo,
    'Ar-Ge personelinin süre kaydından güncellendi',
  );
  return id;
}

/** Corrects what the project's ledger says the person was, where it stood there by the periods as they were. */
export function followRole(ctx: HandlerContext, periods: readonly ArgeStatusPeriodRow[]): void {
  // All the periods must belong to one person, because the company and the person are taken from
  // the first.
  const [first] = periods;
  if (!first) return;
  const { companyId, personnelId } = first;
  const own = { personnelIds: [personnelId], statuses: ['aktif'] } as const;
  const current = listArgeStatusPeriods(ctx.db, own);
  // The texts an entry can have received from these periods, with null for a day that no period
  // covered. An entry with any other text was not written from them and is left as it is.
  const labels = new Set<string | null>([null, ...periods.map(({ role }) => ARGE_ROLE_LABELS[role])]);
  for (const { workDate, timeEntryId } of listArgeDayRecords(ctx.db, own)) {
    const day = { from: workDate, to: workDate };
    // Only days touched by the given periods are looked up in the ledger; for the others the entry
    // stays null and the loop moves on.
    const entry = periods.some((period) => overlap(rangeOf(period), day))
      ? entryOf(ctx, companyId, timeEntryId)
      : null;
    const period = current.find((one) => overlap(rangeOf(one), day));
    const roleText = period ? ARGE_ROLE_LABELS[period.role] : null;
    // Example: a period covering 10 March is archived and no other covers that day. The entry
    // still has the period's label, which is in the set, while the role is now null, so it is
    // cleared. Had it held a label from outside the set, it would stay.
    if (!entry || entry.roleText === roleText || !labels.has(entry.roleText)) continue;
    const { id, version } = entry;
    saveWithHistory(destekTimeEntries, { id, version, roleText }, ctx.repo, 'Personelin statüsü düzeltildi');
  }
}
