/*
 * Checks what becomes of record history and audit trail when two database files with a common past
 * are joined. twoBranches builds such a pair and attaches the live file to the backup's connection
 * as "canli", the name under which both merges look for it. A merge then runs in a transaction,
 * and the result is read back from the backup's side.
 */
import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { verifyAuditChain } from '../../db/audit/verify.ts';
import { type DatabaseHandle, openDatabase, withTransaction } from '../../db/connection.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { initializeDatabase } from '../../db/initialize.ts';
import { companies } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { TEST_TIME, testFolder } from '../../testing/test-core.ts';
import { mergeAuditLog } from './merge-audit.ts';
import { mergeRecordHistory } from './merge-history.ts';

const RESTORE = 'geri-yukleme-1';

/**
 * `version` is the one that the change starts from, so 1 writes version 2. Both branches do this,
 * which makes two rivals for the same version of one record.
 */
function rename({ db }: DatabaseHandle, version: number, name: string): void {
  saveWithHistory(companies, { id: 'ada', version, name }, systemContext(db, TEST_TIME));
}

function writeAudit({ db }: DatabaseHandle, ...actions: string[]): void {
  for (const action of actions) appendAudit(db, { at: TEST_TIME, userId: null, username: null, action });
}

/**
 * This key is among KEPT_SETTINGS, so here the live value wins, unlike with companies.
 */
const setBackupDays = ({ db }: DatabaseHandle, reminderDays: number) =>
  putSetting(systemContext(db, TEST_TIME), YONETIM_SETTING_KEYS.backup, { reminderDays });

/** Two files that were one until the backup was restored elsewhere and both went on. */
function twoBranches() {
  const folder = testFolder();
  const { handle: live } = initializeDatabase(join(folder, 'canli'));
  const company = { code: 'ADA', name: 'Ada' };
  saveWithHistory(companies, company, systemContext(live.db, TEST_TIME), null, { createId: 'ada' });
  setBackupDays(live, 10);
  writeAudit(live, 'ortak');
  // The copy takes the main file alone, so what still stands in the write-ahead log has to be
  // moved there first.
  live.sqlite.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  copyFileSync(live.file, join(folder, 'yedek'));
  const backup = openDatabase(join(folder, 'yedek'));

  rename(backup, 1, 'Yedekteki ad');
  setBackupDays(backup, 20);
  writeAudit(backup, 'yedek-1', 'yedek-2');

  rename(live, 1, 'Canlıdaki ad');
  rename(live, 2, 'Canlıdaki yeni ad');
  saveWithHistory(companies, { code: 'YENI', name: 'Yeni' }, systemContext(live.db, TEST_TIME));
  setBackupDays(live, 30);
  writeAudit(live, 'canli-1');
  live.close();
  backup.sqlite.exec(`ATTACH '${live.file}' AS canli`);
  return backup;
}

test('versions that the restore undoes are marked; settings that it keeps win over those of the backup', () => {
  const backup = twoBranches();
  const merged = withTransaction(backup, () => mergeRecordHistory(backup.sqlite, RESTORE));
  // Added are the backup's version 2 of the company and of the setting. Undone are the live
  // company's versions 2 (it has a rival) and 3 (above the restored 2), and version 1 of the new
  // company, which the restored data lacks (1 > 0). The live setting stays valid, so the backup's
  // loses.
  expect(merged).toEqual({ added: 2, superseded: 3, addedSuperseded: 1 });
  const names = listRecordHistory(backup.db, 'companies', 'ada').map(
    ({ payloadJson }) => JSON.parse(payloadJson).name,
  );
  expect(names).toEqual(['Yedekteki ad', 'Ada']);
  const settings = listRecordHistory(backup.db, 'settings', YONETIM_SETTING_KEYS.backup);
  expect(settings.map(({ payloadJson }) => JSON.parse(payloadJson).reminderDays)).toEqual([30, 10]);
});

test("the live trail goes on and takes in the backup's own rows, unless somebody changed them", async () => {
  const merge = (backup: DatabaseHandle) =>
    withTransaction(backup, () => mergeAuditLog(backup, RESTORE, TEST_TIME));
  const backup = twoBranches();
  expect(merge(backup)).toEqual({ added: 2, segments: 1, skipped: 0 });
  // The live rows ortak and canli-1, the marker and the two copied rows make five.
  expect(await verifyAuditChain(backup.db)).toMatchObject({ ok: true, count: 5 });
  // The merge drops the table's triggers while it rewrites the rows; this refusal shows that they
  // are back.
  expect(() => backup.sqlite.exec('DELETE FROM audit_log')).toThrow('silinemez');

  const forged = twoBranches();
  // The two backup rows stand side by side and form one run, so a change to the first keeps the
  // second out as well.
  forged.sqlite.exec("UPDATE main.audit_log SET reason = 'x' WHERE action = 'yedek-1'");
  expect(merge(forged)).toEqual({ added: 0, segments: 0, skipped: 1 });
  expect(await verifyAuditChain(forged.db)).toMatchObject({ ok: true, count: 2 });
});
