/*
 * Puts together what is needed to judge a centre's certificate on a given day: the centre, its
 * active events and a reader for staff shortages. `certificateFiles` builds these for a company,
 * and `certifiedWorkplaces` hands them out to workplaces. The shortage reader queries staff only
 * when it is called, so it needs the same open database later on.
 */
import { countedElsewhere, quarterOf, staffShortage } from '#shared/tesvik/arge/center.ts';
import type { CertificateFile } from '#shared/tesvik/arge/certificate.ts';
import type { Db } from '../../db/connection.ts';
import {
  type ArgeCenterRow,
  listArgeIndCenters,
  listArgeIndEvents,
  listArgeIndStaff,
} from '../../db/stores/tesvik/arge/records.ts';
import type { DestekWorkplaceRow } from '../../db/stores/tesvik/destek/projects.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { centerDto } from './dto.ts';
import { currentStaff } from './known-staff.ts';

/** The names of the centres that go on; one that was cancelled or put away counts nobody. */
export function openCenters(centers: readonly ArgeCenterRow[]): (centerId: string) => string | undefined {
  const names = new Map(
    centers
      .filter(({ status, cancelledOn }) => status === 'aktif' && !cancelledOn)
      .map(({ id, name }) => [id, name]),
  );
  return (centerId) => names.get(centerId);
}

export type CertifiedCenter = ArgeCenterRow & CertificateFile;

/** A company's centres with what has happened to their certificates. An archived one has carried its days all the same. */
export function certificateFiles(db: Db, companyId: string): CertifiedCenter[] {
  // Centres are read in every status, their events only while active.
  const own = { companyIds: [companyId] };
  const centers = listArgeIndCenters(db, own);
  if (!centers.length) return [];
  const events = Map.groupBy(
    listArgeIndEvents(db, { ...own, statuses: ['aktif'] }),
    ({ centerId }) => centerId,
  );
  return centers.map((row) => {
    const center = { ...row, events: events.get(row.id) ?? [] };
    return { ...center, shortageOn: shortageReader(db, center) };
  });
}

/** Each three months' staff is read once. */
function shortageReader(db: Db, center: CertifiedCenter): (day: string) => string | null {
  const { id, companyId, name } = center;
  // Keyed by the quarter's first day. Null is a valid answer here, "no shortage", so `has` decides
  // whether a quarter was read, not the value.
  const known = new Map<string, string | null>();
  const own = { companyIds: [companyId], statuses: ['aktif'] as const };
  const read = (quarter: ReturnType<typeof quarterOf>) => {
    // Staff of the whole company are read as of the quarter's end. They are narrowed to this
    // centre only after `countedElsewhere` has seen them all, or posts in other centres would be
    // missed.
    const ofCompany = listArgeIndStaff(db, own).map(currentStaff(db, own.companyIds, quarter.to));
    const elsewhereOf = countedElsewhere(ofCompany, quarter, openCenters(listArgeIndCenters(db, own)));
    const staff = ofCompany
      .filter(({ centerId }) => centerId === id)
      .map((row) => ({ ...row, elsewhere: elsewhereOf(row) }));
    const { minimumRoles } = centerDto(center);
    const { set } = legalParameterSet(db);
    const shortage = staffShortage({ ...center, minimumRoles, staff }, set, quarter);
    return shortage && `“${name}”: ${shortage}`;
  };
  return (day) => {
    const quarter = quarterOf(day);
    const shortage = known.has(quarter.from) ? (known.get(quarter.from) ?? null) : read(quarter);
    known.set(quarter.from, shortage);
    return shortage;
  };
}

/** Workplaces with the certificates of their centres. One that names no workplace stands for those of its kind. */
export function certifiedWorkplaces<Place extends Pick<DestekWorkplaceRow, 'id' | 'kind'>>(
  db: Db,
  companyId: string,
  workplaces: ReadonlyMap<string, Place>,
): ReadonlyMap<string, Place & { certificates: CertifiedCenter[] }> {
  const files = certificateFiles(db, companyId);
  return new Map(
    [...workplaces].map(([id, place]) => {
      // A workplace with centres of its own gets just those. Otherwise it gets the centres of its
      // kind that name no workplace, so one such centre may stand for several workplaces.
      const own = files.filter(({ workplaceId }) => workplaceId === id);
      const ofKind = files.filter((file) => !file.workplaceId && file.centerKind === place.kind);
      return [id, { ...place, certificates: own.length ? own : ofKind }];
    }),
  );
}
