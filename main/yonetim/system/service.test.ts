import { expect, test } from 'vitest';
import { checkAuditAnchor } from '../../db/audit/anchor.ts';
import { testCore } from '../../testing/test-core.ts';

test('the status tells of the latest chain check and the window copies a path by its name', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  expect(await owner.call('system.status', {})).toMatchObject({ version: '1.0.0', auditChain: null });
  const { clock, platform } = core.yonetim;
  checkAuditAnchor({ handle: core.database, logger: core.deps.logger, clock, ...platform });
  const { auditChain, paths } = await owner.call('system.status', {});
  expect(auditChain).toMatchObject({ status: 'ilk', checkedAt: clock().toISOString() });
  await owner.call('system.copyPath', { target: 'dbPath' });
  expect(core.shell.asked.copied).toEqual([paths.dbPath]);
});
