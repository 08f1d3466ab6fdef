/*
 * Runs the built-in jobs against a test core: pruning of old log rows, the check of the audit
 * trail and the weekly parameter check. The tests set up rows or hooks, start a job directly,
 * through the scheduler or through the operation for running by hand, and then compare its message
 * and the traces it leaves. Times are fixed wherever a cutoff or a date in a message depends on
 * them.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../db/history/save.ts';
import { raiseAlert, resolveAlerts } from '../db/stores/bildirim/alerts.ts';
import { startJobLog } from '../db/stores/jobs-log.ts';
import { insertParameterPackage } from '../db/stores/parametre/parameter-packages.ts';
import { recordLoginAttempt } from '../db/stores/users/sign-in.ts';
import { insertBackupLog } from '../db/stores/yedek/backup-log.ts';
import { monthsBefore, retentionCutoffs, runRetentionPrune } from '../jobs/retention.ts';
import { testCore } from '../testing/test-core.ts';

// A day that the target month lacks becomes its last day: 31 March 2025 less one month is 28
// February, and 29 February 2024 less twelve is 28 February 2023. The time of day is kept.
test.each([
  ['2025-03-31T10:00:00.000Z', 1, '2025-02-28T10:00:00.000Z'],
  ['2025-03-31T10:00:00.000Z', 12, '2024-03-31T10:00:00.000Z'],
  ['2024-02-29T10:00:00.000Z', 12, '2023-02-28T10:00:00.000Z'],
  ['2026-01-15T00:30:00.000Z', 24, '2024-01-15T00:30:00.000Z'],
])('%s minus %s months', (now, months, then) => {
  expect(monthsBefore(new Date(now), months).toISOString()).toBe(then);
});

test('old log rows are pruned; a backup whose file exists keeps its row', async () => {
  const { database } = await testCore();
  const { db } = database;
  const now = new Date('2026-01-15T09:00:00.000Z');
  // Runs before old rows are added; the message names the retention periods all the same.
  expect(runRetentionPrune(database, now).message).toContain('iş günlüğü 90 gün, giriş denemeleri 12 ay');

  const cutoffs = retentionCutoffs(now);
  for (const late of [0, 1]) {
    // Puts one row on each side of the limit. With late 0 the time is 1 ms before the cutoff and
    // the row goes; with late 1 it is the cutoff itself, -1 + 1 = 0, and the row stays.
    const at = (cutoff: string) => new Date(Date.parse(cutoff) - 1 + late).toISOString();
    startJobLog(db, 'fx.daily', at(cutoffs.jobsLog));
    recordLoginAttempt(db, { username: 'ayse', at: at(cutoffs.loginAttempts), ok: true, reason: null });
    // The entity id differs per round, so each round raises and resolves an alert of its own.
    const source = { kind: 'vade', entityTable: 'products', entityId: `${late}` } as const;
    const repo = systemContext(db, at(cutoffs.closedAlerts));
    raiseAlert(repo, { ...source, severity: 'uyari', title: 'Vade' });
    resolveAlerts(repo, source, 'Ödendi.');
    const backup = { at: at(cutoffs.backupLog), kind: 'elle' } as const;
    insertBackupLog(db, { ...backup, status: 'hata' });
    insertBackupLog(db, { ...backup, status: 'tamam', path: '/yedek' });
  }
  // Two backup rows lie before the cutoff but only one is counted, because the successful one with
  // a path stays. One row from each of the four logs makes the 4 in the message.
  const one = { jobsLog: 1, loginAttempts: 1, closedAlerts: 1, backupLog: 1 };
  expect(runRetentionPrune(database, now)).toMatchObject({
    ...one,
    message: expect.stringMatching(/^4 eski kayıt budandı/),
  });
});

test('a job is run by hand and leaves its outcome in the list, the log and the audit trail', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const run = await owner.call('isler.run', { jobId: 'retention.prune' });
  expect(run).toMatchObject({ ok: true, status: 'basarili', job: { lastResult: 'basarili' } });
  const { jobs, runs } = await owner.call('isler.list', {});
  expect(jobs).toContainEqual(run.job);
  expect(runs).toMatchObject([{ jobId: 'retention.prune', status: 'basarili' }]);
  // With a limit of 1 the run itself must be the entry returned. It names the job, not the row of
  // the job log, as its entity.
  const { rows } = await owner.call('denetim.list', { limit: 1 });
  expect(rows).toMatchObject([{ action: 'isler.run', entityTable: 'jobs_log', entityId: 'retention.prune' }]);
  await expect(owner.call('isler.run', { jobId: 'yok' })).rejects.toMatchObject({ code: 'BULUNAMADI' });
});

test('the audit trail that someone changed fails its weekly check', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // Signing in leaves no audit row, so this change provides one to alter below.
  await owner.call('bildirim.updateSettings', { windows: true });
  const verify = () => core.yonetim.scheduler.runNow('audit.verify');
  expect(await verify()).toMatchObject({ status: 'basarili' });
  // Plain SQL changes the rows but not the digests stored for them, which is what the check has to
  // notice.
  core.database.sqlite.exec("UPDATE audit_log SET username = 'veli'");
  expect(await verify()).toMatchObject({ status: 'hata', message: expect.stringContaining('özet') });
  const { items } = await owner.call('bildirim.list', {});
  expect(items[0]).toMatchObject({ category: 'butunluk', title: 'Denetim izi kayıtları doğrulanamadı' });
  const { auditChain } = await owner.call('system.status', {});
  expect(auditChain).toMatchObject({ status: 'uyusmazlik', message: expect.stringContaining('özet') });
});

test('the parameter check tells of the last package until a feed stands, and of every further check', async () => {
  const { yonetim, database } = await testCore();
  // Without feed and hooks the message rests on the imported packages alone.
  delete yonetim.paramsFeed;
  yonetim.paramsHooks.length = 0;
  const check = async () => (await yonetim.scheduler.runNow('params.weekly')).message;
  expect(await check()).toBe('Henüz parametre paketi içe aktarılmadı.');
  const about = { publishedAt: '2026-01-01', summaryJson: '{}' };
  // The later package is the unverified one, so the message must name 2026.2 and say that its
  // signature was not verified.
  for (const [at, version, signatureOk] of [
    ['2026-01-02T09:00:00.000Z', '2026.1', true],
    ['2026-01-09T09:00:00.000Z', '2026.2', false],
  ] as const)
    insertParameterPackage(systemContext(database.db, at), { ...about, version, signatureOk });
  // One hook fails, one has nothing to say and one reports. The failure becomes a sentence of the
  // message and does not keep the later hooks from running; null adds nothing.
  yonetim.paramsHooks.push(
    async () => {
      throw new Error('takvim yok');
    },
    async () => null,
    async () => 'Takvim güncel.',
  );
  expect(await check()).toBe(
    'Son parametre paketi 2026.2 (imzası doğrulanamamış), 09.01.2026 tarihinde içe aktarıldı. Ek denetim tamamlanamadı: takvim yok Takvim güncel.',
  );
  // The hooks are still in place, yet once a feed is set its message is the whole answer, with no
  // word of the last package.
  yonetim.paramsFeed = {
    run: async (trigger) => ({ ran: trigger !== 'elle', message: 'Denetim günü değil.' }),
  };
  expect(await check()).toBe('Denetim günü değil.');
});
