/*
 * Opens a data file, brings its schema up to date and adds default rows, in steps that give
 * control back to the caller in between. The handle is given out only at the end; until then a
 * failure closes it here. initializeDatabase drives the same steps through atOnce.
 */
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { type DatabaseHandle, openDatabase, withTransaction } from './connection.ts';
import { systemContext } from './history/save.ts';
import { nowIso } from './ids.ts';
import { backupBeforeMigrations, copyOfFailedUpgrade } from './migrations/copy-before.ts';
import { bundledMigrations, migrationsInSteps } from './migrations/run.ts';
import { seedDefaults } from './seed.ts';
import { moveListRows } from './stores/beyanname/earlier-lists.ts';
import { fillClosingDays } from './stores/closing-days.ts';
import { doldurMevzuatAramasi } from './stores/mevzuat/depo/search.ts';

export interface InitializeOptions {
  clock?: () => Date;
  /** Where the file is copied before its schema changes; without it there is no copy. */
  backupDir?: string;
  appVersion?: string;
}

/** Opens a data file and makes it ready: its schema up to date, its default rows there. */
export const initializeDatabase = (file: string, options?: InitializeOptions) =>
  atOnce(initializeInSteps(file, options));

export function* initializeInSteps(
  file: string,
  { clock = () => new Date(), backupDir, appVersion = 'surum' }: InitializeOptions = {},
): Steps<{ handle: DatabaseHandle; migrations: string[] }> {
  const handle = openDatabase(file);
  try {
    // A failed upgrade's copy is used again only while it equals the present data; otherwise a new
    // one is made.
    const beforeApply =
      backupDir && file !== ':memory:'
        ? () =>
            copyOfFailedUpgrade(handle.sqlite, backupDir, appVersion) ??
            backupBeforeMigrations(handle.sqlite, backupDir, appVersion, clock())
        : undefined;
    const migrations = yield* migrationsInSteps(handle.sqlite, bundledMigrations, () => nowIso(clock()), {
      beforeApply,
    });
    // The last pause: the transaction below takes a plain function that must not wait, so it can't
    // yield.
    yield;
    withTransaction(handle, () => {
      seedDefaults(systemContext(handle.db, nowIso()));
      // Defaults are seeded at every opening, while the refills below run only after migrations.
      // Returning here still commits the defaults.
      if (!migrations.length) return;
      doldurMevzuatAramasi(handle.db);
      moveListRows(handle.db);
      fillClosingDays(handle.db);
    });
    return { handle, migrations };
  } catch (error) {
    // The caller hasn't received the handle yet, so nobody else could close it.
    handle.close();
    throw error;
  }
}
