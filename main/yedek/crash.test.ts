/*
 * Kills a process that keeps restoring and backing up, then checks that the database it leaves
 * behind is entirely one of two known states. The two sources differ in company name and count, so
 * a mixture can't pass for either. Each run works on its own copy in its own folder, which lets
 * the delays run concurrently.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { beforeAll, expect, test } from 'vitest';
import { appendAudit } from '../db/audit/log.ts';
import { verifyAuditChain } from '../db/audit/verify.ts';
import { openDatabase, runQuickCheck, withTransaction } from '../db/connection.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { companies } from '../db/schema/index.ts';
import { openKeyProtector, TEST_TIME, testFolder } from '../testing/test-core.ts';
import { openBackup } from './restore/open.ts';

const folder = testFolder();
/** How many companies each of the two databases has; all of them carry its name. */
const SOURCES = { az: 10, cok: 3000 };
/**
 * Each state is a complete query result: one group with the expected name and count. Rows from
 * both sources would give two groups, a partial restore another count.
 */
const STATES = Object.entries(SOURCES).map(([name, count]) => [{ name, count }]);

beforeAll(() => {
  for (const [name, count] of Object.entries(SOURCES)) {
    const { handle } = initializeDatabase(join(folder, name));
    withTransaction(handle, () => {
      for (let number = 0; number < count; number++)
        saveWithHistory(companies, { code: `${number}`, name }, systemContext(handle.db, TEST_TIME));
      appendAudit(handle.db, { at: TEST_TIME, userId: null, username: null, action: name });
    });
    // Leaving WAL mode folds the log into the main file, so copying that single file later takes
    // the whole database.
    handle.sqlite.exec('PRAGMA journal_mode = DELETE');
    handle.close();
  }
});

test.concurrent.for([300, 900, 1500])(
  'killed after %i ms of restores and backups, the program has the old or the new data and no broken backup',
  async (delay) => {
    const root = testFolder();
    const live = join(root, 'zevra.sqlite');
    copyFileSync(join(folder, 'az'), live);
    const script = join(import.meta.dirname, '../testing/endless-restores.ts');
    const sources = Object.keys(SOURCES).map((name) => join(folder, name));
    const worker = spawn(process.execPath, [script, live, ...sources]);
    // The first output shows that the worker is running; without this wait, its start-up would use
    // up part of the delay.
    await once(worker.stdout, 'data');
    await wait(delay);
    // SIGKILL gives the worker no chance to clean up. Waiting for its close keeps the checks from
    // opening the files while it still holds them.
    worker.kill('SIGKILL');
    await once(worker, 'close');

    const { db, sqlite, close } = openDatabase(live);
    const found = sqlite.prepare('SELECT name, count(*) AS count FROM companies GROUP BY name').all();
    expect(STATES).toContainEqual(found.map((row) => ({ ...row })));
    expect(runQuickCheck(db)).toEqual([]);
    expect(await verifyAuditChain(db)).toMatchObject({ ok: true });
    const restores = sqlite.prepare(
      "SELECT reason FROM audit_log WHERE action = 'yedek.restore' ORDER BY rowid DESC",
    );
    // The newest restore on record must name the data actually found. Without a restore the
    // database is still the copied 'az'.
    expect(restores.get()?.reason ?? 'az').toBe(found[0]?.name);
    close();

    const backupDir = join(root, 'Yedekler');
    const files = existsSync(backupDir) ? readdirSync(backupDir) : [];
    // Only names with the final extension count as backups; unfinished work may lie around after a
    // kill, but a file with this name must open.
    for (const name of files.filter((candidate) => candidate.endsWith('.zvyedek'))) {
      const parts = { keyProtector: openKeyProtector, tempDir: root };
      await expect(openBackup({ path: join(backupDir, name) }, parts, () => {})).resolves.toBeTruthy();
    }
  },
);
