// What the records of the R&D staff may refer to.
import { fieldError } from '#shared/errors/field-issues.ts';
import { ARGE_ROLE_LABELS, ARGE_TIME_CATEGORY_LABELS } from '#shared/tesvik/personel/records.ts';
import { overlap, rangeOf } from '#shared/tesvik/personel/segments.ts';
import { checkDayCapacity, normalMinutes, sliceOf, type TimeSlice } from '#shared/tesvik/personel/time.ts';
import { argePersonnel, destekProjects, destekWorkplaces } from '../../db/schema/index.ts';
import type { DestekProjectRow, DestekWorkplaceRow } from '../../db/stores/tesvik/destek/projects.ts';
import {
  type ArgePersonRow,
  findArgePerson,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { openParent } from '../../router/records.ts';
import { timesOfPerson } from '../uses.ts';

type Reader = Pick<HandlerContext, 'db'>;

/** The project that a record names; the one that it named before (`kept`) may have been archived since. */
export const requireProject = (
  ctx: Reader,
  companyId: string,
  id: string | null,
  kept?: string | null,
): DestekProjectRow | null =>
  id === null
    ? null
    : openParent(
        ctx,
        destekProjects,
        { id, companyId, kept },
        { field: 'projectId', noun: 'Proje kaydı', archived: 'Arşivdeki proje seçilemez.' },
      );

export const requireWorkplace = (
  ctx: Reader,
  companyId: string,
  id: string | null,
  kept?: string | null,
): DestekWorkplaceRow | null =>
  id === null
    ? null
    : openParent(
        ctx,
        destekWorkplaces,
        { id, companyId, kept },
        { field: 'workplaceId', noun: 'İşyeri kaydı', archived: 'Arşivdeki işyeri seçilemez.' },
      );

export function requirePerson(ctx: Reader, companyId: string, id: string, activeOnly = true): ArgePersonRow {
  const person = requireOwned(ctx, argePersonnel, { id, companyId }, 'Personel');
  if (activeOnly && person.status !== 'aktif')
    throw fieldError(
      'personnelId',
      'Arşivdeki personele kayıt eklenemez. Önce personeli yeniden etkinleştirin.',
    );
  return person;
}

function statusOn({ db }: Reader, { id }: ArgePersonRow, date: string) {
  const day = { from: date, to: date };
  return listArgeStatusPeriods(db, { personnelIds: [id], statuses: ['aktif'] }).find((candidate) =>
    overlap(rangeOf(candidate), day),
  );
}

/** What the person was on the day, as the project's time ledger shows it. */
export function ctxRoleText(reader: Reader, person: ArgePersonRow, date: string): string | null {
  const period = statusOn(reader, person, date);
  return period ? ARGE_ROLE_LABELS[period.role] : null;
}

/** Whether a corrected record takes more of its day than before. What is too long already may always be shortened. */
export const takesMore = (before: TimeSlice | null, after: TimeSlice): boolean =>
  !before ||
  after.minutes > before.minutes ||
  after.workDate !== before.workDate ||
  (before.category === 'fazla_calisma' && after.category !== before.category);

/**
 * Refuses a record that doesn't fit into the person's day beside the others, whichever screen they come from. `replaced`
 * is the record itself as it stands, or its entry in the project.
 */
export function assertDayCapacity(
  { db }: Reader,
  { companyId, personRef }: Pick<ArgePersonRow, 'companyId' | 'personRef'>,
  slice: TimeSlice,
  replaced: readonly (string | null)[],
): void {
  const others = timesOfPerson(db, { companyId, personRef, day: slice.workDate }).filter(
    ({ id, timeEntryId }) => !replaced.includes(id) && !(timeEntryId && replaced.includes(timeEntryId)),
  );
  const times = others.map(({ category, minutes }) => ({ workDate: slice.workDate, category, minutes }));
  const known = findArgePerson(db, { companyId, personRef });
  const whole = known ? normalMinutes(known, statusOn({ db }, known, slice.workDate)) : null;
  const refusal = checkDayCapacity([...times, sliceOf(slice)], () => whole).find(
    ({ severity }) => severity === 'engel',
  );
  const recorded = others.map(
    ({ projectCode, category, minutes }) =>
      `${projectCode ?? ARGE_TIME_CATEGORY_LABELS[category]} ${minutes} dakika`,
  );
  if (refusal)
    throw fieldError(
      'minutes',
      `${refusal.message}${recorded.length ? ` Aynı günde kayıtlı: ${recorded.join(', ')}.` : ''}`,
    );
}
