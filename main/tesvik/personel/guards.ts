// What the records of the R&D staff may refer to.
import { fieldError } from '#shared/errors/field-issues.ts';
import { ARGE_ROLE_LABELS } from '#shared/tesvik/personel/records.ts';
import { overlap, rangeOf } from '#shared/tesvik/personel/segments.ts';
import { checkDayCapacity, sliceOf, type TimeSlice } from '#shared/tesvik/personel/time.ts';
import { argePersonnel, destekProjects, destekWorkplaces } from '../../db/schema/index.ts';
import type { DestekProjectRow, DestekWorkplaceRow } from '../../db/stores/tesvik/destek/projects.ts';
import {
  type ArgePersonRow,
  listArgeDayRecords,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { openParent } from '../../router/records.ts';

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

/** What the person was on the day, as the project's time ledger shows it. */
export function ctxRoleText({ db }: Reader, { id }: ArgePersonRow, date: string): string | null {
  const day = { from: date, to: date };
  const period = listArgeStatusPeriods(db, { personnelIds: [id], statuses: ['aktif'] }).find((candidate) =>
    overlap(rangeOf(candidate), day),
  );
  return period ? ARGE_ROLE_LABELS[period.role] : null;
}

/** Refuses a record that doesn't fit into the person's day beside the others. */
export function assertDayCapacity(
  { db }: Reader,
  person: ArgePersonRow,
  slice: TimeSlice,
  replacedId: string | null,
): void {
  const { workDate: day } = slice;
  const others = listArgeDayRecords(db, {
    personnelIds: [person.id],
    statuses: ['aktif'],
    from: day,
    to: day,
  }).filter(({ id }) => id !== replacedId);
  const refusal = checkDayCapacity([...others, slice].map(sliceOf), person.dailyNormalMinutes).find(
    ({ severity }) => severity === 'engel',
  );
  if (refusal) throw fieldError('minutes', refusal.message);
}
