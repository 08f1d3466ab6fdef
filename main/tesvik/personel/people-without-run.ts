import { statusInMonth } from '#shared/tesvik/personel/segments.ts';
import type { Db } from '../../db/connection.ts';
import {
  listArgePeopleAtWork,
  listArgePersonnel,
  listArgeStatusPeriods,
  listPaidArgePeople,
} from '../../db/stores/tesvik/personel/records.ts';
import { byPerson } from './views.ts';

/** Who has worked on projects in a month of which nobody has saved his incentive. Support staff may be beyond its quota. */
export function peopleWithoutRun(db: Db, companyId: string, month: string): string[] {
  const done = listPaidArgePeople(db, companyId, month);
  const personnelIds = listArgePeopleAtWork(db, companyId, month).filter((id) => !done.has(id));
  if (!personnelIds.length) return [];
  const statusesOf = byPerson(listArgeStatusPeriods(db, { personnelIds, statuses: ['aktif'] }));
  return listArgePersonnel(db, { companyIds: [companyId] }).flatMap(({ id, personRef, status, exitDate }) =>
    personnelIds.includes(id) &&
    (status === 'aktif' || exitDate !== null) &&
    statusInMonth(statusesOf(id), month)?.role !== 'destek_personeli'
      ? personRef
      : [],
  );
}
