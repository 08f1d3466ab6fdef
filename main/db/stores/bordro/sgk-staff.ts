/*
 * Reads the workplaces of a company and the employees registered in them, with archived ones left
 * out of the plain lists unless asked for. One person can have several employee rows under the
 * same code, so listRecordsOfPerson starts from one row and gathers the others across the
 * company's workplaces.
 */
import { and, asc, eq } from 'drizzle-orm';
import { isEarlierTimeOf } from '#shared/bordro/uygunluk/employment.ts';
import type { Db } from '../../connection.ts';
import { sgkEmployees, sgkWorkplaces } from '../../schema/index.ts';
import { onlyActive } from '../conditions.ts';

export type SgkWorkplaceRow = typeof sgkWorkplaces.$inferSelect;
export type SgkEmployeeRow = typeof sgkEmployees.$inferSelect;

export const listSgkWorkplaces = (db: Db, companyId: string, includeArchived = false): SgkWorkplaceRow[] =>
  db
    .select()
    .from(sgkWorkplaces)
    .where(and(eq(sgkWorkplaces.companyId, companyId), onlyActive(sgkWorkplaces.status, includeArchived)))
    .orderBy(asc(sgkWorkplaces.name), asc(sgkWorkplaces.id))
    .all();

export const listSgkEmployees = (db: Db, workplaceId: string, includeArchived = false): SgkEmployeeRow[] =>
  db
    .select()
    .from(sgkEmployees)
    .where(and(eq(sgkEmployees.workplaceId, workplaceId), onlyActive(sgkEmployees.status, includeArchived)))
    .orderBy(asc(sgkEmployees.code), asc(sgkEmployees.id))
    .all();

/** Of all workplaces of the company. */
export const listCompanyStaff = (db: Db, companyId: string): SgkEmployeeRow[] =>
  db
    .select()
    .from(sgkEmployees)
    .where(and(eq(sgkEmployees.companyId, companyId), eq(sgkEmployees.status, 'aktif')))
    .orderBy(asc(sgkEmployees.code), asc(sgkEmployees.id))
    .all();

/** The person's records at all times and workplaces, this one included. */
export function listRecordsOfPerson(db: Db, employeeId: string): SgkEmployeeRow[] {
  // This row supplies the company and the code by which the others are found; an unknown id ends
  // in an empty list.
  const own = db.select().from(sgkEmployees).where(eq(sgkEmployees.id, employeeId)).get();
  if (!own) return [];
  // Archived workplaces are searched too and the employees' status isn't filtered, so past records
  // are found. A shared code only makes a row a candidate: it stays if isEarlierTimeOf holds in
  // either direction, since the starting row may be the earlier or the later one. The starting row
  // is kept by its id.
  return listSgkWorkplaces(db, own.companyId, true)
    .flatMap(({ id }) =>
      db
        .select()
        .from(sgkEmployees)
        .where(and(eq(sgkEmployees.workplaceId, id), eq(sgkEmployees.code, own.code)))
        .all(),
    )
    .filter((other) => other.id === own.id || isEarlierTimeOf(own, other) || isEarlierTimeOf(other, own));
}

/** Among the active employees. */
export const findSgkEmployeeByCode = (
  db: Db,
  workplaceId: string,
  code: string,
): SgkEmployeeRow | undefined =>
  db
    .select()
    .from(sgkEmployees)
    .where(
      and(
        eq(sgkEmployees.workplaceId, workplaceId),
        eq(sgkEmployees.code, code),
        onlyActive(sgkEmployees.status),
      ),
    )
    .get();
