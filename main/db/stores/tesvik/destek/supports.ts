/*
 * Reads support records and their impacts, and works out which supports stay out of totals and
 * which are kept by files at the institutions. For the latter two, separate queries collect
 * support ids, which are then merged in memory into sets that a caller can test its own rows
 * against. The listings return archived rows too unless the filter names statuses.
 */
import { and, asc, eq, not, or } from 'drizzle-orm';
import type { FileRecords } from '#shared/tesvik/destek/supports/file-records.ts';
import type { Db } from '../../../connection.ts';
import type { StatusOf } from '../../../history/save.ts';
import { destekImpacts, destekSupports, kosFiles, kosSupportLines, tkdFiles } from '../../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../../conditions.ts';
import { notOfArchivedProject, notOfPartner, type ProjectFilter, scoped } from './projects.ts';

export type DestekSupportRow = typeof destekSupports.$inferSelect;
export type DestekImpactRow = typeof destekImpacts.$inferSelect;

export const listDestekSupports = (db: Db, filter: ProjectFilter = {}): DestekSupportRow[] =>
  db
    .select()
    .from(destekSupports)
    .where(scoped(destekSupports, filter))
    .orderBy(asc(destekSupports.title), asc(destekSupports.id))
    .all();

/**
 * Records that count in no total: a partner's, and those whose project, support file or line of it lies in the archive.
 */
export function supportsOutsideTotals(db: Db, companyIds: readonly string[] | null): ReadonlySet<string> {
  // Line and file are both tested, since the line's own status says nothing of its file's. One
  // archived line is enough to put its support in the set.
  const ofKosgeb = db
    .select({ id: kosSupportLines.supportId })
    .from(kosSupportLines)
    .innerJoin(kosFiles, eq(kosFiles.id, kosSupportLines.fileId))
    .where(
      and(
        ofCompanies(kosSupportLines.companyId, companyIds),
        or(eq(kosFiles.status, 'arsiv'), eq(kosSupportLines.status, 'arsiv')),
      ),
    );
  const ofTubitak = db
    .select({ id: tkdFiles.supportId })
    .from(tkdFiles)
    .where(and(ofCompanies(tkdFiles.companyId, companyIds), eq(tkdFiles.status, 'arsiv')));
  // Both conditions are phrased to keep rows, so not turns them round to pick those that drop out.
  // A support with a null project or party matches nothing inside their NOT EXISTS and is
  // therefore not picked.
  const ofOthers = db
    .select({ id: destekSupports.id })
    .from(destekSupports)
    .where(
      and(
        ofCompanies(destekSupports.companyId, companyIds),
        or(not(notOfArchivedProject(destekSupports.projectId)), not(notOfPartner(destekSupports.partyId))),
      ),
    );
  // A line or file may hold no support id, and flatMap drops those. The set merges a support found
  // more than once: 'a', null and 'a' leave just 'a'.
  return new Set([...ofKosgeb.all(), ...ofTubitak.all(), ...ofOthers.all()].flatMap(({ id }) => id ?? []));
}

/** The records that the companies' files at the institutions keep. */
export function supportsOfFiles(db: Db, companyIds: readonly string[] | null): FileRecords {
  // No condition on status, unlike in supportsOutsideTotals: an archived file still keeps its
  // record.
  const ofTubitak = db
    .select({ id: tkdFiles.supportId })
    .from(tkdFiles)
    .where(ofCompanies(tkdFiles.companyId, companyIds));
  const ofKosgeb = db
    .select({ id: kosSupportLines.supportId })
    .from(kosSupportLines)
    .where(ofCompanies(kosSupportLines.companyId, companyIds));
  const idsOf = (rows: readonly { id: string | null }[]) => new Set(rows.flatMap(({ id }) => id ?? []));
  return { tubitak: idsOf(ofTubitak.all()), kosgeb: idsOf(ofKosgeb.all()) };
}

interface ImpactFilter {
  companyIds?: readonly string[] | null;
  statuses?: readonly StatusOf<typeof destekImpacts>[];
  supportId?: string;
}

/**
 * The earliest asOf comes first, and the id settles equal dates so that the order stays fixed.
 */
export const listDestekImpacts = (
  db: Db,
  { companyIds, statuses, supportId }: ImpactFilter = {},
): DestekImpactRow[] =>
  db
    .select()
    .from(destekImpacts)
    .where(
      and(
        ofCompanies(destekImpacts.companyId, companyIds),
        ofKinds(destekImpacts.status, statuses),
        same(destekImpacts.supportId, supportId),
      ),
    )
    .orderBy(asc(destekImpacts.asOf), asc(destekImpacts.id))
    .all();

/**
 * There is no order here, so the result is definite only while a support has at most one active
 * impact per calculation. Archived impacts may repeat the pair.
 */
export const findOpenDestekImpact = (
  db: Db,
  supportId: string,
  calculationId: string,
): DestekImpactRow | undefined =>
  db
    .select()
    .from(destekImpacts)
    .where(
      and(
        eq(destekImpacts.supportId, supportId),
        eq(destekImpacts.calculationId, calculationId),
        eq(destekImpacts.status, 'aktif'),
      ),
    )
    .get();
