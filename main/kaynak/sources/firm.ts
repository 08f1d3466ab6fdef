// An accounting program may hold several firms with one tax number: branches, or a firm that got a new code.
// They are one company here. Each has a source of its own, and a period holds the books of one of them.
import type { HeldBooks } from '#shared/belge/taninma/outcome.ts';
import { parseAccountingDatabaseName, sameText } from '#shared/kaynak/firms/database-names.ts';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources, sourceProfiles } from '../../db/schema/index.ts';
import { getActiveJournalImport } from '../../db/stores/belge/journal-imports.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import { getGelirGiderYillik } from '../../db/stores/kaynak/gelir-gider.ts';
import { latestSyncedBalanceStatus } from '../../db/stores/kaynak/source-syncs.ts';
import { profileOf } from '../profiles/profile.ts';
import { sameServer } from '../sql/target.ts';
import { backupOf, optionsOf, readingTime } from './source.ts';

/** As much as the form of a source takes. */
const MOST_NAME_LENGTH = 120;

export interface ProgramFirm {
  /** How the program tells its firms apart; none where that can't be seen. */
  anahtar: string;
  ad: string;
}

const isOf = (source: DataSourceRow, { anahtar }: ProgramFirm) =>
  optionsOf(source).firma?.anahtar === anahtar;

/** Of sources that come from the same place. One from before firms were noted may be anyone's. */
export const sourceOfFirm = (
  sources: readonly DataSourceRow[],
  firma: ProgramFirm | null,
): DataSourceRow | undefined =>
  firma
    ? (sources.find((source) => isOf(source, firma)) ?? sources.find((source) => !optionsOf(source).firma))
    : sources[0];

/** The source of a company's second firm has the firm behind its name. */
export const sourceNameFor = (name: string, firma: ProgramFirm | null, others: readonly DataSourceRow[]) =>
  firma && others.length ? `${name} · ${firma.ad}`.slice(0, MOST_NAME_LENGTH) : name;

interface Place {
  companyId: string;
  periodId: string;
  program: AccountingProgram;
}

/** A firm that has no source yet. */
const otherThan = (firma: ProgramFirm, source: DataSourceRow): string | null =>
  isOf(source, firma) ? null : (optionsOf(source).firma?.ad ?? null);

/** The database that a source reads or, of a backup, the one that was backed up. */
const databaseOf = (db: Db, source: DataSourceRow) =>
  backupOf(db, source)?.sourceDatabaseName ?? source.databaseName ?? '';

/** The firm that a source reads of a database that firms share. */
export function filteredFirm(db: Db, { profileId }: DataSourceRow): string | null {
  const profile = profileId ? findById({ db }, sourceProfiles, profileId) : undefined;
  return (profile && profileOf(profile)?.mapping?.filter?.value) ?? null;
}

/** As of when a source tells, and whose books. */
export function readingOf(db: Db, source: DataSourceRow, now: string) {
  const backup = backupOf(db, source);
  // Each copy of a backup has a name of its own.
  const database = (backup ? backup.sourceDatabaseName : source.databaseName) ?? '';
  return { readAt: readingTime(db, source, now), books: { database, firm: filteredFirm(db, source) } };
}

/** The firm that a source has read before, where it reads another one's books now. */
export function formerFirm(
  program: AccountingProgram,
  before: HeldBooks['books'],
  now: HeldBooks['books'],
): string | null {
  if (!before || !now) return null;
  if (sameText(before.database, now.database))
    return before.firm && now.firm && before.firm !== now.firm ? before.firm : null;
  const [firm, newFirm] = [before, now].map(
    ({ database }) => parseAccountingDatabaseName(database, program).company,
  );
  return firm && newFirm && !sameText(firm, newFirm) ? firm : null;
}

/** The other source's firm, where both tell theirs in the same way and it is another one. */
function otherFirm(db: Db, source: DataSourceRow, other: DataSourceRow): string | null {
  const [own, their] = [optionsOf(source).firma, optionsOf(other).firma];
  if (own && their) return own.anahtar === their.anahtar ? null : their.ad;
  if (own || their || (source.accessMode === 'canli') !== (other.accessMode === 'canli')) return null;
  const [database, theirDatabase] = [databaseOf(db, source), databaseOf(db, other)];
  if (sameText(database, theirDatabase) && sameServer(source, other)) {
    const [filter, theirFilter] = [filteredFirm(db, source), filteredFirm(db, other)];
    return filter && theirFilter && filter !== theirFilter ? theirFilter : null;
  }
  const [firm, theirFirm] = [database, theirDatabase].map(
    (name) => parseAccountingDatabaseName(name, source.program).company,
  );
  return firm && theirFirm && !sameText(firm, theirFirm) ? theirFirm : null;
}

/** Whose books the period holds. A rejected draft or a withdrawn analysis leaves it free. */
function sourcesOfBooks(db: Db, { companyId, periodId, program }: Place): DataSourceRow[] {
  const held = [
    getActiveJournalImport(db, companyId, periodId),
    getGelirGiderYillik(db, companyId, periodId),
  ];
  return held.flatMap((books) => {
    const source = books?.dataSourceId ? findById({ db }, dataSources, books.dataSourceId) : undefined;
    const stands =
      source?.program === program &&
      source.status !== 'arsiv' &&
      latestSyncedBalanceStatus(db, source.id, periodId) !== 'reddedildi';
    return stands ? source : [];
  });
}

export const firmOfBooks = (db: Db, place: Place): ProgramFirm | undefined =>
  sourcesOfBooks(db, place).flatMap((source) => optionsOf(source).firma ?? [])[0];

/** Why the books can't be written: the period holds another firm's, which would be lost. */
export function otherFirmsBooks(
  db: Db,
  place: Place,
  reader: DataSourceRow | ProgramFirm | null | undefined,
): string | null {
  if (!reader) return null;
  for (const source of sourcesOfBooks(db, place)) {
    const other = 'id' in reader ? otherFirm(db, reader, source) : otherThan(reader, source);
    if (!other) continue;
    return `Dönemde aynı vergi numaralı başka bir firmanın (${other}) kayıtları duruyor; bu firmanınki yazılmadı. Onların yerine bunları almak için önce Veri > Kaynaklar ekranında “${source.name}” kaynağını arşivleyin.`;
  }
  return null;
}
