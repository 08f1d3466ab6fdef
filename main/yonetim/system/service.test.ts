/*
 * Tests the system status and the job views through a whole test core, calling routes as signed-in
 * users. One test follows an audit anchor check into the status, the other follows a job's notes
 * through the places where they could show.
 */
import { expect, test } from 'vitest';
import { checkAuditAnchor } from '../../db/audit/anchor.ts';
import { testCore } from '../../testing/test-core.ts';

test('the status tells of the latest chain check and the window copies a path by its name', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  expect(await owner.call('system.status', {})).toMatchObject({ version: '1.0.0', auditChain: null });
  const { clock, platform } = core.yonetim;
  // The status only reads what a check has stored, hence the null before this call and 'ilk' after
  // it.
  checkAuditAnchor({ handle: core.database, logger: core.deps.logger, clock, ...platform });
  const { auditChain, paths } = await owner.call('system.status', {});
  expect(auditChain).toMatchObject({ status: 'ilk', checkedAt: clock().toISOString() });
  await owner.call('system.copyPath', { target: 'dbPath' });
  expect(core.shell.asked.copied).toEqual([paths.dbPath]);
});

test('what a job tells of single companies reaches only whom sees them all', async () => {
  const core = await testCore();
  core.yonetim.scheduler.register({
    id: 'deneme',
    title: 'Deneme',
    intervalMinutes: 60,
    // The message names no company; only the notes do.
    run: () => ({ status: 'kismen', message: '1 kaynak okunamadı.', notes: 'Beta Gıda: ulaşılamadı.' }),
  });
  const owner = await core.signedIn('sahip');
  const told = { message: '1 kaynak okunamadı. Beta Gıda: ulaşılamadı.' };
  expect(await owner.call('isler.run', { jobId: 'deneme' })).toMatchObject(told);
  expect((await owner.call('isler.list', {})).runs).toMatchObject([told]);

  const manager = await core.signedIn('yonetici', { allCompanies: false });
  const { rows } = await manager.call('denetim.list', { action: 'isler.run' });
  const seen = [
    await manager.call('isler.list', {}),
    await manager.call('system.status', {}),
    await manager.call('denetim.get', { id: rows[0]?.id ?? '' }),
  ];
  for (const view of seen) {
    // Looked for first, so that an empty view can't pass the next line by holding nothing at all.
    expect(JSON.stringify(view)).toContain('1 kaynak okunamadı.');
    expect(JSON.stringify(view)).not.toContain('Beta');
  }
});
