import type { CertificateFile } from '#shared/tesvik/arge/certificate.ts';
import type { Db } from '../../db/connection.ts';
import {
  type ArgeCenterRow,
  listArgeIndCenters,
  listArgeIndEvents,
} from '../../db/stores/tesvik/arge/records.ts';
import type { DestekWorkplaceRow } from '../../db/stores/tesvik/destek/projects.ts';

export type CertifiedCenter = ArgeCenterRow & CertificateFile;

/** A company's centres with what has happened to their certificates. An archived one has carried its days all the same. */
export function certificateFiles(db: Db, companyId: string): CertifiedCenter[] {
  const own = { companyIds: [companyId] };
  const centers = listArgeIndCenters(db, own);
  if (!centers.length) return [];
  const events = Map.groupBy(
    listArgeIndEvents(db, { ...own, statuses: ['aktif'] }),
    ({ centerId }) => centerId,
  );
  return centers.map((center) => ({ ...center, events: events.get(center.id) ?? [] }));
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
      const own = files.filter(({ workplaceId }) => workplaceId === id);
      const ofKind = files.filter((file) => !file.workplaceId && file.centerKind === place.kind);
      return [id, { ...place, certificates: own.length ? own : ofKind }];
    }),
  );
}
