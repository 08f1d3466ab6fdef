/*
 * Reads the profiles by which sources are described, narrowed by program, origin and status. The
 * lookup of a built-in profile goes through the same list, so the list's order by name and id also
 * decides which profile it gives.
 */
import { and, asc } from 'drizzle-orm';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import type { Db } from '../../connection.ts';
import { sourceProfiles } from '../../schema/index.ts';
import { same, unlessArchived } from '../conditions.ts';

export type SourceProfileRow = typeof sourceProfiles.$inferSelect;

interface ProfileFilter {
  program?: AccountingProgram;
  source?: SourceProfileRow['source'];
  includeArchived?: boolean;
}

export const listSourceProfiles = (
  db: Db,
  { program, source, includeArchived }: ProfileFilter = {},
): SourceProfileRow[] =>
  db
    .select()
    .from(sourceProfiles)
    .where(
      and(
        same(sourceProfiles.program, program),
        same(sourceProfiles.source, source),
        unlessArchived(sourceProfiles.status, includeArchived),
      ),
    )
    .orderBy(asc(sourceProfiles.name), asc(sourceProfiles.id))
    .all();

/**
 * Archived profiles are included, so archiving a built-in one doesn't hide it here. Gives
 * undefined if the program has none.
 */
export const builtinProfileFor = (db: Db, program: AccountingProgram): SourceProfileRow | undefined =>
  listSourceProfiles(db, { program, source: 'yerlesik', includeArchived: true })[0];
