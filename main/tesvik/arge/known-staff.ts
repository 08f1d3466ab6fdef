// The research staff's list tells who works in a centre; the centre only counts them.

import type { ArgeMerkezlerView } from '#shared/contracts/tesvik/arge/views.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { holdsOn, validOn } from '#shared/dates/span.ts';
import { D, ONE } from '#shared/money/decimal.ts';
import type { CenterStaff } from '#shared/tesvik/arge/center.ts';
import type { ArgeStaffRole } from '#shared/tesvik/arge/records.ts';
import { alsoEmployedOn } from '#shared/tesvik/personel/exemption-part.ts';
import type { ArgeRole } from '#shared/tesvik/personel/records.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { listArgeIndCenters, listArgeIndStaff } from '../../db/stores/tesvik/arge/records.ts';
import { listArgePersonnel, listArgeStatusPeriods } from '../../db/stores/tesvik/personel/records.ts';

/** A software developer is a researcher or, below a degree, a technician of the centre (Law 5746, art. 2). */
function roleOf(role: ArgeRole, education: string | null): ArgeStaffRole | null {
  if (role === 'kapsam_disi') return null;
  if (role !== 'yazilimci') return role;
  return education === 'lisans_alti' ? 'teknisyen' : 'arastirmaci';
}

const keyOf = ({ companyId, personRef }: { companyId: string; personRef: string }) =>
  `${companyId} ${identityKey(personRef)}`;

type StaffRow = ReturnType<typeof listArgeIndStaff>[number] & Pick<CenterStaff, 'elsewhere'>;

const recordText = (personRef: string, other: string) =>
  `${personRef} kodlu personelin aynı günlerde ${other} koduyla da kaydı var. Birinden ayrıldıysa o kayda çıkış tarihini, ikisinde de çalışıyorsa merkezdeki görevine kendi payını yazın. Kayıtlar ayrı kişilere aitse adlarını ayırt edilecek biçimde yazın.`;

/** Whoever works at another place now isn't in the centre any more; where nobody says, he is. */
const isAway = (person: { workplaceId: string | null }, place: string | null | undefined): boolean =>
  Boolean(person.workplaceId && place && person.workplaceId !== place);

/**
 * Gives a centre's staff as the research staff's list knows them on the day: whoever has left or does something else there
 * counts no more. Whom that list doesn't know stays as he was typed.
 */
export function currentStaff(
  db: Db,
  companyIds: readonly string[] | null | undefined,
  today: string,
  /** Where a centre is; left out for earlier days, on which people may have worked elsewhere than now. */
  placeOf: (centerId: string) => string | null | undefined = () => null,
): (row: StaffRow) => StaffRow {
  const own = { companyIds: companyIds ?? null };
  const staff = listArgePersonnel(db, own);
  const people = Map.groupBy(staff, keyOf);
  const otherRecord = alsoEmployedOn(
    staff.filter(({ status }) => status === 'aktif'),
    today,
  );
  const statuses = Map.groupBy(
    people.size ? listArgeStatusPeriods(db, { ...own, statuses: ['aktif'] }) : [],
    ({ personnelId }) => personnelId,
  );
  return (row) => {
    const known = people.get(keyOf(row));
    if (!known) return row;
    const person = known.find(({ status }) => status === 'aktif');
    const periods = (person && statuses.get(person.id)) ?? [];
    const period = periods.find((one) => validOn(one, today));
    const staffRole = period && roleOf(period.role, period.educationLevel);
    const isGone = !person || (periods.length > 0 && !staffRole) || isAway(person, placeOf(row.centerId));
    // Whoever was archived after leaving had left on his own day.
    const { exitDate = null } = person ?? known[0] ?? {};
    const ends = [row.validTo, exitDate, isGone ? addDays(today, -1) : null];
    // A smaller share leaves room for the other record.
    const other = person && D(row.fte ?? 0).gte(ONE) ? otherRecord(person) : undefined;
    return {
      ...row,
      elsewhere: other ? recordText(row.personRef, other.personRef) : null,
      staffRole: staffRole ?? row.staffRole,
      validTo: ends.flatMap((end) => end ?? []).sort()[0] ?? null,
    };
  };
}

interface Center {
  companyId: string;
  workplaceId: string | null;
}

/** Gives whom a centre could take over: those at work there on the day whom no centre counts yet. */
export function knownStaff(db: Db, companyIds: readonly string[], today: string) {
  const active = { companyIds, statuses: ['aktif'] as const };
  const people = listArgePersonnel(db, active);
  const places = new Map(
    (people.length ? listArgeIndCenters(db, active) : []).map(({ id, workplaceId }) => [id, workplaceId]),
  );
  const rowsOf = Map.groupBy(people.length ? listArgeIndStaff(db, active) : [], keyOf);
  const statuses = new Map(
    (people.length ? listArgeStatusPeriods(db, active) : [])
      .filter((status) => validOn(status, today))
      .map((status) => [status.personnelId, status]),
  );
  return (center: Center): ArgeMerkezlerView['centers'][number]['knownStaff'] =>
    people.flatMap((person) => {
      const { id, companyId, personRef, pathway, workplaceId, exitDate } = person;
      const rows = rowsOf.get(keyOf(person)) ?? [];
      const status = statuses.get(id);
      const staffRole = status && roleOf(status.role, status.educationLevel);
      const isHere =
        companyId === center.companyId &&
        pathway === '5746' &&
        (!workplaceId || !center.workplaceId || workplaceId === center.workplaceId) &&
        holdsOn({ to: exitDate }, today);
      const isCounted = rows.some(({ centerId }) => !isAway(person, places.get(centerId)));
      if (!isHere || !staffRole || isCounted) return [];
      return {
        personRef,
        staffRole,
        education: status.educationLevel ?? 'belirsiz',
        // Whoever comes from another centre was there until now.
        validFrom: rows.length ? today : status.validFrom,
      };
    });
}
