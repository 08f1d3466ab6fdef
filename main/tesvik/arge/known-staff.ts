// The research staff's list tells who works in a centre; the centre only counts them.

import type { ArgeMerkezlerView } from '#shared/contracts/tesvik/arge/views.ts';
import { holdsOn, validOn } from '#shared/dates/span.ts';
import type { ArgeStaffRole } from '#shared/tesvik/arge/records.ts';
import type { ArgeRole } from '#shared/tesvik/personel/records.ts';
import type { Db } from '../../db/connection.ts';
import { listArgeIndStaff } from '../../db/stores/tesvik/arge/records.ts';
import { listArgePersonnel, listArgeStatusPeriods } from '../../db/stores/tesvik/personel/records.ts';

/** A software developer is a researcher or, below a degree, a technician of the centre (Law 5746, art. 2). */
function roleOf(role: ArgeRole, education: string | null): ArgeStaffRole | null {
  if (role === 'kapsam_disi') return null;
  if (role !== 'yazilimci') return role;
  return education === 'lisans_alti' ? 'teknisyen' : 'arastirmaci';
}

interface Center {
  companyId: string;
  workplaceId: string | null;
}

/** Gives whom a centre could take over: those at work there on the day whom no centre counts yet. */
export function knownStaff(db: Db, companyIds: readonly string[], today: string) {
  const active = { companyIds, statuses: ['aktif'] as const };
  const people = listArgePersonnel(db, active);
  const counted = new Set(
    people.length
      ? listArgeIndStaff(db, active).map(({ companyId, personRef }) => `${companyId} ${personRef}`)
      : [],
  );
  const statuses = new Map(
    (people.length ? listArgeStatusPeriods(db, active) : [])
      .filter((status) => validOn(status, today))
      .map((status) => [status.personnelId, status]),
  );
  return (center: Center): ArgeMerkezlerView['centers'][number]['knownStaff'] =>
    people.flatMap(({ id, companyId, personRef, pathway, workplaceId, exitDate }) => {
      const status = statuses.get(id);
      const staffRole = status && roleOf(status.role, status.educationLevel);
      const isHere =
        companyId === center.companyId &&
        pathway === '5746' &&
        (!workplaceId || !center.workplaceId || workplaceId === center.workplaceId) &&
        holdsOn({ to: exitDate }, today);
      if (!isHere || !staffRole || counted.has(`${companyId} ${personRef}`)) return [];
      return {
        personRef,
        staffRole,
        education: status.educationLevel ?? 'belirsiz',
        validFrom: status.validFrom,
      };
    });
}
