/*
 * Follows one note of a data folder through a row of starts that share the same standard folder.
 * Each expectation builds on the note and the users left by the earlier ones, so their order
 * matters.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { users } from '../db/schema/index.ts';
import { computeDataPaths } from '../runtime/data-paths.ts';
import { TEST_TIME, testFolder } from '../testing/test-core.ts';
import { chosenDataFolder } from './data-folder.ts';

test('a data folder that was named once holds for later starts, until the standard one is somebody’s', () => {
  const appData = testFolder();
  const elsewhere = join(testFolder(), 'Muhasebe');
  const start = (dataDir?: string, smoke: 'off' | 'basic' = 'off') =>
    chosenDataFolder({ ...(dataDir && { dataDir }), smoke }, appData);
  expect(start()).toBeUndefined();
  // A self-check uses the folder it is given but notes nothing, so the next start is back at the
  // standard one.
  expect([start(elsewhere, 'basic'), start()]).toEqual([elsewhere, undefined]);
  expect([start(elsewhere), start()]).toEqual([elsewhere, elsewhere]);

  const addUser = (folder?: string) => {
    const { dataDir, dbPath } = computeDataPaths(appData, folder);
    mkdirSync(dataDir, { recursive: true });
    const { handle } = initializeDatabase(dbPath);
    // The data file exists by now but has no user yet, so the noted folder still holds.
    expect(start()).toBe(elsewhere);
    const ada = { username: 'ada', displayName: 'Ada', passwordHash: 'x', role: 'sahip' } as const;
    saveWithHistory(users, ada, systemContext(handle.db, TEST_TIME));
    handle.close();
  };
  addUser(elsewhere);
  const mistyped = `${elsewhere}x`;
  // The mistyped folder has no user while the noted one has, so it serves this start only.
  expect([start(mistyped), start()]).toEqual([mistyped, elsewhere]);
  addUser();
  expect([start(), start(elsewhere)]).toEqual([undefined, elsewhere]);
});
