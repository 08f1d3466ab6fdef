import { expect, test } from 'vitest';
import { findings } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

test('a breach that is mended is settled, though another covenant waits for its measure', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  const rule = { companyId, operator: '>=', threshold: '1.5' } as const;
  await owner.call('covenants.create', { ...rule, name: 'Likidite', metricCode: 'CARI_ORAN' });
  await owner.call('covenants.create', { ...rule, name: 'Borç servisi', metricCode: 'DSCR' });
  const statusAfter = async (cash: string) => {
    await run(2025, [
      ['102', cash],
      ['320', '', '400'],
      ['500', '', String(Number(cash) - 400)],
    ]);
    return core.database.db
      .select({ title: findings.title, status: findings.status })
      .from(findings)
      .all()
      .filter(({ title }) => title.startsWith('Likidite'));
  };
  expect(await statusAfter('500')).toMatchObject([{ status: 'acik' }]);
  expect(await statusAfter('900')).toMatchObject([{ status: 'cozuldu' }]);
});
