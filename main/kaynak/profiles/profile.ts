/*
 * Converts source profiles between their database row and their parsed form, and writes them with
 * history. The whole profile is kept as JSON in mappingJson, while program, version hint and name
 * are repeated in columns. Seeding brings the stored built-in profiles into line with those in the
 * code. Saving a mapping gives the source a profile that no other source uses and switches its
 * schedule off.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { BUILTIN_PROFILES } from '#shared/kaynak/mapping/builtin-profiles.ts';
import { parseSourceProfile, type SourceProfile } from '#shared/kaynak/mapping/profile.ts';
import type { SourceMapping } from '#shared/kaynak/mapping/schema.ts';
import type { Db } from '../../db/connection.ts';
import { findById, type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { dataSources, sourceProfiles } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { builtinProfileFor, type SourceProfileRow } from '../../db/stores/kaynak/source-profiles.ts';

/**
 * The four columns are reset together, so that no date, user or note outlives a withdrawn
 * verification.
 */
export const UNVERIFIED = {
  verified: 'dogrulanmali',
  verifiedAt: null,
  verifiedBy: null,
  verificationNote: null,
} as const;

export function requireProfile(db: Db, id: string): SourceProfileRow {
  const profile = findById({ db }, sourceProfiles, id);
  if (!profile) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kaynak profili'));
  return profile;
}

/**
 * Null means that the stored JSON holds no valid profile, and callers have to deal with that.
 */
export const profileOf = ({ mappingJson }: SourceProfileRow): SourceProfile | null =>
  parseSourceProfile(mappingJson).profile;

/**
 * The columns repeat fields of the JSON, so they are built together from one profile; otherwise a
 * list could show another name than the exported file.
 */
export const profileColumns = (profile: SourceProfile) => ({
  program: profile.program,
  versionHint: profile.versionHint,
  name: profile.name,
  mappingJson: JSON.stringify(profile),
});

/** A start that finds them as they are writes nothing. */
export function seedBuiltinProfiles(repo: RepoContext): void {
  for (const builtin of BUILTIN_PROFILES) {
    const { profile, errors } = parseSourceProfile(builtin);
    // Built-in profiles belong to the code, so an invalid one stops the seeding instead of being
    // skipped.
    if (!profile) throw new Error(`Yerleşik kaynak profili geçersiz: ${errors.join(' ')}`);
    const columns = profileColumns(profile);
    // Found by program, not by name, so a renamed built-in profile updates its row instead of
    // adding a second.
    const stored = builtinProfileFor(repo.db, profile.program);
    if (!stored)
      saveWithHistory(
        sourceProfiles,
        { ...columns, source: 'yerlesik' },
        repo,
        'Yerleşik aday profil yüklendi',
      );
    else if (stored.mappingJson !== columns.mappingJson || stored.name !== columns.name)
      saveWithHistory(
        sourceProfiles,
        { id: stored.id, version: stored.version, ...columns },
        repo,
        'Yerleşik aday profil güncellendi',
      );
  }
}

/** Neither built in nor used by another source: only such a profile changes for one source's sake. */
export const isOwnProfile = (db: Db, profile: SourceProfileRow, sourceId: string): boolean =>
  profile.source !== 'yerlesik' &&
  listDataSources(db, { profileId: profile.id, includeArchived: true }).every(({ id }) => id === sourceId);

/** Gives the source the mapping in a profile of its own, which has yet to be verified; until then nothing is scheduled. */
export function saveSourceMapping(
  repo: RepoContext,
  source: DataSourceRow,
  name: string,
  mapping: SourceMapping,
  changes: Partial<DataSourceRow> = {},
): DataSourceRow {
  const reason = 'Eşleme kaydedildi';
  const present = source.profileId ? findById(repo, sourceProfiles, source.profileId) : undefined;
  // A built-in or shared profile is left untouched: own is then undefined, and the null id below
  // makes a new profile for this source.
  const own = present && isOwnProfile(repo.db, present, source.id) ? present : undefined;
  // The version hint and the candidates carry over even from a profile that is not the source's
  // own.
  const { versionHint = null, candidates = {} } = (present && profileOf(present)) ?? {};
  const columns = profileColumns({
    program: source.program,
    versionHint,
    name,
    note: null,
    mapping,
    candidates,
  });
  const profile = saveWithHistory(
    sourceProfiles,
    { id: own?.id ?? null, version: own?.version ?? null, ...columns, ...UNVERIFIED },
    repo,
    reason,
  );
  // The changes are spread first, so they can't override the id, the version, the new profile or
  // the closed schedule.
  return saveWithHistory(
    dataSources,
    { ...changes, id: source.id, version: source.version, profileId: profile.id, schedule: 'kapali' },
    repo,
    reason,
  );
}
