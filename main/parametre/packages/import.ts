// An import only adds: it never changes, approves or withdraws a version that the ledger holds.
import { z } from 'zod';
import type {
  PackageImportResult,
  PackagePreview,
  PackageRecord,
} from '#shared/contracts/parametre/paket.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  AUTO_APPROVER,
  PACKAGE_ENTERED_BY_PREFIX,
  UNKNOWN_USER_LABEL,
} from '#shared/parametre/ledger/authors.ts';
import { deriveVerification } from '#shared/parametre/verification.ts';
import { sameValue } from '#shared/parametre/versions.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { legalParameters } from '../../db/schema/index.ts';
import type { AuditedTable } from '../../db/schema/table-name.ts';
import {
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';
import {
  getParameterPackageByVersion,
  insertParameterPackage,
  listParameterPackages,
  type ParameterPackageRow,
} from '../../db/stores/parametre/parameter-packages.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { type NewTaxCalendarRow, newTaxCalendarRows } from '../../db/stores/takvim/tax-calendar.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { provided } from '../../runtime/provided.ts';
import { isActive } from '../ledger/view.ts';
import { addBuiltIn, builtInOfDay, holdsDayAlone, holdsItsDay, isOfUser, keyOf } from '../seed.ts';
import { type PackageEntry, type PackagePayload, packageEntrySchema } from './package-file.ts';

/** A verified package and the file that it came in. */
export interface VerifiedPackage {
  payload: PackagePayload;
  fileName: string;
  sha256: string;
  /** Where the file lies, or a kept copy of it. */
  sourceFile: string | null;
}

/**
 * What an import would do with one entry, and the ledger's value that led to it when there is one.
 */
type Comparison = Pick<PackagePreview['parameters'][number], 'action' | 'existingValue'>;

/**
 * Checks the entry's own day first and the code's value type only after that. Gives 'zaten_var'
 * for the same value, 'cakisma' for a contradiction and 'eklenecek' when nothing stands in the
 * way.
 */
function compareWithLedger(
  { valueType, value, validFrom }: PackageEntry,
  versions: readonly LegalParameterRow[],
): Comparison {
  // Numbers are compared by value, so '1/4' equals a stored '0.25'; dates and texts must match
  // exactly.
  const isNumber = valueType !== 'tarih' && valueType !== 'metin';
  const isSame = (version: LegalParameterRow) =>
    version.valueType === valueType && (isNumber ? sameValue(version.value, value) : version.value === value);
  const ofDay = versions.filter((version) => version.validFrom === validFrom && holdsItsDay(version));
  // A delivered version that was withdrawn doesn't come back, but it contradicts nothing either.
  const sameDay = ofDay.find(isActive) ?? ofDay.find(isSame);
  // With 0.25 in the ledger, an entry of 0.26 for that day is a conflict. A withdrawn version gets
  // this far only with an equal value, so it can lead to 'zaten_var' but not to a conflict.
  if (sameDay) return { action: isSame(sameDay) ? 'zaten_var' : 'cakisma', existingValue: sameDay.value };
  // A code keeps its type across days: an entry of another type than the newest active version is
  // a conflict even on a free day.
  const newest = versions.find(isActive);
  return newest && newest.valueType !== valueType
    ? { action: 'cakisma', existingValue: `tür: ${newest.valueType}` }
    : { action: 'eklenecek', existingValue: null };
}

/**
 * One query fetches the versions of all codes in the package. The entries are compared with the
 * ledger as it stands before the import.
 */
function planParameters(db: Db, { parameters }: PackagePayload): (Comparison & { item: PackageEntry })[] {
  const held = listLegalParameterVersions(db, { codes: parameters.map(({ code }) => code) });
  const byCode = Map.groupBy(held, ({ code }) => code);
  return parameters.map((item) => ({ item, ...compareWithLedger(item, byCode.get(item.code) ?? []) }));
}

/**
 * Fills what an entry may leave out: the period label becomes an empty text and the basis names
 * the package.
 */
const calendarRows = ({ taxCalendar, version }: PackagePayload): NewTaxCalendarRow[] =>
  taxCalendar.map((entry) => ({
    ...entry,
    periodLabel: entry.periodLabel ?? '',
    basis: entry.basis ?? `Parametre paketi ${version}`,
    source: 'paket',
    packageVersion: version,
    fetchedAt: null,
  }));

/**
 * Writes nothing. signatureOk is fixed because a VerifiedPackage is expected here; the signature
 * isn't checked again.
 */
export function previewOf(
  db: Db,
  { payload, fileName, sha256 }: VerifiedPackage,
  token: string,
): PackagePreview {
  const { version, publishedAt, notes, taxCalendar } = payload;
  return {
    token,
    version,
    publishedAt,
    notes,
    fileName,
    sha256,
    signatureOk: true,
    alreadyImported: getParameterPackageByVersion(db, version) !== undefined,
    parameters: planParameters(db, payload).map(({ item, ...comparison }) => ({ ...item, ...comparison })),
    calendar: { total: taxCalendar.length, toAdd: newTaxCalendarRows(db, calendarRows(payload)).length },
  };
}

/**
 * The derived verification decides how an entry enters the ledger: 'kaynakli' comes in approved
 * under the automatic approver, anything else waits for a person to approve it.
 */
function packageRowState(entry: PackageEntry, version: string, now: string) {
  // The level written in the entry is passed as the explicit one, but the derived level is what
  // gets stored.
  const verification = deriveVerification({ ...entry, explicit: entry.verification });
  const origin = {
    enteredBy: PACKAGE_ENTERED_BY_PREFIX + version,
    packageVersion: version,
    sourceKind: 'paket',
    verification,
  } as const;
  const came = `Paket ${version} resmî kaynak beslemesi ile geldi`;
  return verification === 'kaynakli'
    ? ({
        ...origin,
        status: 'onayli',
        approvedBy: AUTO_APPROVER.paket,
        approvedAt: now,
        note: `${came}; imzası doğrulandı ve resmî kaynağı yazılı olduğu için yürürlüğe alındı.`,
      } as const)
    : ({
        ...origin,
        status: 'dogrulanmali',
        note: `${came}; kaynağı belirsiz olduğu için Doğrulanmalı: dayanağıyla karşılaştırıp onaylayın.`,
      } as const);
}

/**
 * Used by the import and again by deliveredOf, so an entry added later gets the same state as one
 * added at once. The state is spread last, so its verification replaces the entry's own.
 */
const addOfPackage = (repo: RepoContext, item: PackageEntry, version: string) =>
  saveWithHistory(
    legalParameters,
    { ...item, ...packageRowState(item, version, repo.now) },
    repo,
    `Parametre paketi ${version} resmî kaynak beslemesinden içe aktarıldı`,
  );

/** New deadlines may move others, and what waits for them. */
export const calendarStore = provided<{ add(repo: RepoContext, rows: readonly NewTaxCalendarRow[]): number }>(
  'Vergi takvimi',
);

/** A request's context, or that of the import which the program makes by itself. */
export interface ImportContext {
  /**
   * Its `now` becomes the approval time of versions that come in approved.
   */
  repo: RepoContext;
  audit(entry: { entityTable: AuditedTable; entityId: string; after: unknown }): void;
}

/** Runs inside the caller's transaction, so that a package is written whole or not at all. */
export function applyParameterPackage(
  { repo, audit }: ImportContext,
  { payload, sha256, fileName, sourceFile }: VerifiedPackage,
  origin: 'dosya' | 'besleme' | 'besleme-otomatik',
): PackageImportResult {
  const { db } = repo;
  const { version, publishedAt, notes } = payload;
  // A package is known by its version alone. The check comes before the first write, so a repeated
  // import changes nothing.
  if (getParameterPackageByVersion(db, version))
    throw new ZvError('DOGRULAMA', `${version} sürümlü paket daha önce içe aktarılmış.`);
  // Object.groupBy leaves out groups without members, hence the empty defaults.
  const {
    eklenecek = [],
    zaten_var = [],
    cakisma = [],
  } = Object.groupBy(planParameters(db, payload), ({ action }) => action);
  // Only this group is written; the other two are kept in the summary below.
  for (const { item } of eklenecek) {
    const { id, code, validFrom, value } = addOfPackage(repo, item, version);
    audit({
      entityTable: 'legal_parameters',
      entityId: id,
      after: { code, validFrom, value, package: version, origin },
    });
  }
  const addedCalendar = calendarStore.get().add(repo, calendarRows(payload));
  const [addedParameters, skipped, conflicts] = [eklenecek.length, zaten_var.length, cakisma.length];
  // Stored as JSON and read back in two places: packageDto takes `parameters`, `calendar` and
  // `notes`, and deliveredOf searches `notAdded`. Renaming a key wouldn't throw there; it would
  // show a count of 0 or lose the waiting entries. `notAdded` keeps the whole entries, so one can
  // still be added after a user's version gives up its day.
  const summary = {
    parameters: addedParameters,
    calendar: addedCalendar,
    skipped,
    conflicts,
    notes,
    sha256,
    fileName,
    sourceFile,
    origin,
    notAdded: [...zaten_var, ...cakisma].map(({ item }) => item),
  };
  const row = insertParameterPackage(repo, {
    version,
    publishedAt,
    signatureOk: true,
    summaryJson: JSON.stringify(summary),
  });
  audit({
    entityTable: 'parameter_packages',
    entityId: row.id,
    after: { version, addedParameters, skipped, conflicts, addedCalendar, sha256, origin },
  });
  return {
    package: packageDto(row, userNames(db)),
    addedParameters,
    skippedParameters: skipped,
    conflicts,
    addedCalendar,
  };
}

/**
 * A summary without this list counts as having none. The fallback covers the array as a whole, so
 * one entry that no longer fits the schema empties the list for that package.
 */
const notAddedSchema = z.object({ notAdded: z.array(packageEntrySchema).catch([]) });

/** Brings back the delivered version that was withdrawn so that this one of a user could take its day. */
export function replacedBehind(db: Db, row: LegalParameterRow): ((repo: RepoContext) => void) | undefined {
  // The row itself is left out, so the answer is the same before and after its own withdrawal is
  // saved.
  const ofDay = listLegalParameterVersions(db, { code: row.code }).filter(
    (other) => other.id !== row.id && keyOf(other) === keyOf(row),
  );
  const replaced = ofDay.find(holdsItsDay);
  // Nothing comes back while another version of the day is active, so the day keeps one holder.
  if (!replaced || ofDay.some(isActive)) return undefined;
  const { id, version, approvedAt } = replaced;
  // The version returns to the state it had: approved if it once was, otherwise waiting for
  // approval.
  const status = approvedAt ? 'onayli' : 'dogrulanmali';
  const reason = 'Yerine girilen düzenleme geri alındı; bu sürüm yeniden geçerli';
  // Handed back as a function so that returnToBuiltIn can ask whether there is something without
  // writing. It carries the version number read above, so run it before that row changes again.
  return (repo) =>
    void saveWithHistory(legalParameters, { id, version, status }, repo, reason, { action: 'status' });
}

/** What the program or a package has for the day of a user's version, and since when. */
function deliveredOf(db: Db, row: LegalParameterRow) {
  // A built-in value goes before a package's for the same day.
  const builtIn = builtInOfDay(row);
  if (builtIn) {
    // Without a stored setting for the built-in values, the creation of the user's version stands
    // in as the date.
    const since = getSettingRow(db, SETTING_KEYS.builtInValues)?.updatedAt ?? row.createdAt;
    return { value: builtIn.value, since, add: (repo: RepoContext) => void addBuiltIn(repo, builtIn) };
  }
  // The first package in the store's order that kept an entry for this day wins; later ones aren't
  // looked at.
  for (const { version, summaryJson, importedAt } of listParameterPackages(db)) {
    const { notAdded } = notAddedSchema.parse(JSON.parse(summaryJson));
    const item = notAdded.find((entry) => keyOf(entry) === keyOf(row));
    if (item)
      return {
        value: item.value,
        since: importedAt,
        // Added under the version of the package that brought it, so its origin reads as if it had
        // been imported then.
        add: (repo: RepoContext) => void addOfPackage(repo, item, version),
      };
  }
  return undefined;
}

/** Adds what was delivered for the day that only this version of a user holds. */
export const deliveredBehind = (db: Db, row: LegalParameterRow): ((repo: RepoContext) => void) | undefined =>
  holdsDayAlone(db, row) ? deliveredOf(db, row)?.add : undefined;

/** The users' versions that keep an official one of their day out of the ledger. */
export const officialBehind = (db: Db, rows: readonly LegalParameterRow[]) =>
  rows.flatMap((row) => {
    // A row that isn't a user's, or has nothing waiting behind it, gives a falsy value and adds
    // nothing to the list.
    const delivered = isOfUser(row) && holdsDayAlone(db, row) && deliveredOf(db, row);
    return delivered
      ? [{ row, official: delivered.value, since: localDateIso(new Date(delivered.since)) }]
      : [];
  });

const AUTOMATIC_IMPORT_LABEL = 'Otomatik içe aktarma';

/**
 * Each field has its own fallback, so a summary with a damaged count still shows its package, with
 * 0 in that place.
 */
const summarySchema = z.object({
  parameters: z.int().catch(0),
  calendar: z.int().catch(0),
  notes: z.string().nullable().catch(null),
});

/**
 * The counts are those recorded at the import. 'sistem' marks an import made by the program, and
 * an importer missing from `users` gets the label for an unknown user.
 */
export function packageDto(row: ParameterPackageRow, users: ReadonlyMap<string, string>): PackageRecord {
  const { parameters, calendar, notes } = summarySchema.parse(JSON.parse(row.summaryJson));
  const importedByName =
    row.importedBy === 'sistem' ? AUTOMATIC_IMPORT_LABEL : (users.get(row.importedBy) ?? UNKNOWN_USER_LABEL);
  return { ...row, importedByName, parameterCount: parameters, calendarCount: calendar, notes };
}
