// What the program keeps of the feed, and what follows from it.
import { z } from 'zod';
import { type FeedView, lastImportSchema, type RemotePackage } from '#shared/contracts/parametre/paket.ts';
import {
  compareFeedVersions,
  type FeedPackage,
  feedPackageSchema,
  isFeedVersion,
  PARAMETER_FEED_STATUSES,
} from '#shared/parametre/feed/announcement.ts';
import { officialSourceOf } from '#shared/parametre/feed/official-sources.ts';
import { feedCheckDue, isOfferedInterval, PARAMETER_FEED_SCHEDULE } from '#shared/parametre/feed/schedule.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import {
  getParameterPackageByVersion,
  listParameterPackages,
} from '../../db/stores/parametre/parameter-packages.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';

export const FEED_SETTINGS_KEY = 'parametre.besleme';
export const FEED_STATE_KEY = 'parametre.besleme.state';

/**
 * Each field falls back on its own: if a stored interval is not on offer, it becomes the default
 * while autoImport keeps its stored value.
 */
const settingsSchema = z.object({
  /** Off until someone switches it on: nobody's rates change unasked. */
  autoImport: z.boolean().catch(false),
  intervalDays: z.number().refine(isOfferedInterval).catch(PARAMETER_FEED_SCHEDULE.defaultIntervalDays),
});

/**
 * A field that is missing or no longer fits its schema reads as null, so one bad field does not
 * cost the rest of the state.
 */
const kept = <Field extends z.ZodType>(field: Field) => field.nullable().catch(null);

const stateSchema = z.object({
  lastCheckAt: kept(z.string()),
  /** The last check that found a valid feed and didn't refuse its package; it drives the schedule. */
  lastSuccessAt: kept(z.string()),
  lastStatus: kept(z.enum(PARAMETER_FEED_STATUSES)),
  lastMessage: kept(z.string()),
  remote: kept(feedPackageSchema),
  lastImport: kept(lastImportSchema),
});
export type FeedState = z.output<typeof stateSchema>;

/**
 * Object() turns a missing setting into an empty object, which the schema can parse; each field
 * then takes its fallback.
 */
export const readSettings = (db: Db) => settingsSchema.parse(Object(getSetting(db, FEED_SETTINGS_KEY)));

export const upToDateMessage = (version: string): string =>
  `Yasal parametreler güncel: kurulu paket ${version}.`;

/**
 * Corrects an outdated status while reading, without saving it. The correction reaches the
 * database with the next writeState, which starts from this result.
 */
export function readState(db: Db): FeedState {
  const state = stateSchema.parse(Object(getSetting(db, FEED_STATE_KEY)));
  if (state.lastStatus !== 'yeni_paket' || isUpdateAvailable(db, state.remote)) return state;
  // The announced package has come from a file since.
  const installed = installedFeedPackage(db);
  // With no feed-numbered package installed there is no version to name in the message, so the
  // stored status stays as it is.
  return installed
    ? { ...state, lastStatus: 'guncel', lastMessage: upToDateMessage(installed.version) }
    : state;
}

/** Merges into the state as it is stored now, so that overlapping checks keep each other's fields. */
export function writeState(repo: RepoContext, patch: Partial<FeedState>): void {
  // A field left out of the patch keeps its stored value, and one given as null is cleared.
  // Nothing may wait between this read and the write, or another check's fields could be lost.
  putSetting(repo, FEED_STATE_KEY, { ...readState(repo.db), ...patch }, { history: false });
}

/** The highest of the imported packages that are numbered as the feed numbers them. */
export const installedFeedPackage = (db: Db) =>
  listParameterPackages(db)
    .filter(({ version }) => isFeedVersion(version))
    .sort((a, b) => compareFeedVersions(b.version, a.version))[0];

export function isUpdateAvailable(db: Db, remote: FeedPackage | null): boolean {
  // A package that is already imported is no update, whatever its number.
  if (!remote || getParameterPackageByVersion(db, remote.version)) return false;
  const installed = installedFeedPackage(db);
  // Without a feed-numbered package any announced one counts as an update; otherwise it must be
  // strictly newer, so an older announcement offers nothing.
  return !installed || compareFeedVersions(remote.version, installed.version) > 0;
}

export const pendingApprovalOf = (db: Db, packageVersion: string): number =>
  listLegalParameterVersions(db, { packageVersion, statuses: ['dogrulanmali'] }).length;

/**
 * Adds to each source whether its address belongs to a known institution.
 */
export const packageDtoOf = (pkg: FeedPackage): RemotePackage => ({
  ...pkg,
  sources: pkg.sources.map((source) => {
    const institution = officialSourceOf(source.url)?.institution ?? null;
    // Both fields come after the spread, so the answer rests on the address and not on anything
    // the package says of itself.
    return { ...source, official: institution !== null, institution };
  }),
});

export function feedView(db: Db, now: Date, networkEnabled: boolean): FeedView {
  const settings = readSettings(db);
  const { remote, ...state } = readState(db);
  // The fallback covers a ledger whose packages are not numbered as the feed numbers them, such as
  // one that has only the built-in set.
  const installed = installedFeedPackage(db) ?? listParameterPackages(db)[0];
  // Settings version 0 means that nothing has been saved yet. The next check is reckoned from the
  // last success, so a failed check does not push it back. The approval count covers the installed
  // package only, not entries made by users.
  return {
    ...state,
    settings: { ...settings, version: getSettingRow(db, FEED_SETTINGS_KEY)?.version ?? 0 },
    intervalOptions: [...PARAMETER_FEED_SCHEDULE.intervalDayOptions],
    defaultIntervalDays: PARAMETER_FEED_SCHEDULE.defaultIntervalDays,
    networkEnabled,
    installedVersion: installed?.version ?? null,
    installedAt: installed?.importedAt ?? null,
    nextCheckAt: feedCheckDue(now, state.lastSuccessAt, settings.intervalDays).nextAt?.toISOString() ?? null,
    remote: remote && packageDtoOf(remote),
    updateAvailable: isUpdateAvailable(db, remote),
    pendingApproval: installed ? pendingApprovalOf(db, installed.version) : 0,
  };
}
