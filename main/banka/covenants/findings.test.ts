import { expect, test } from 'vitest';
import { findings } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

test('each run settles the breaches that it sees mended, though another covenant waits for its measure', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  const covenant = (name: string, metricCode: string, operator: '>=' | '<=', threshold: string) =>
    owner.call('covenants.create', { companyId, name, metricCode, operator, threshold });
  await covenant('Likidite', 'CARI_ORAN', '>=', '1.5');
  await covenant('Vade yapısı', 'KV_FIN_BORC_PAYI', '<=', '0.5');
  await covenant('Borç servisi', 'DSCR', '>=', '1.2');
  const breachesAfter = async (cash: string, shortLoan: string, longLoan: string) => {
    await run(2025, [
      ['102', cash],
      ['300', '', shortLoan],
      ['400', '', longLoan],
    ]);
    return core.database.db
      .select()
      .from(findings)
      .all()
      .filter(({ sourceType, status }) => sourceType === 'kovenant' && status === 'acik')
      .map(({ title }) => title.split(':')[0]);
  };
  expect(await breachesAfter('500', '400', '100')).toEqual(['Likidite', 'Vade yapısı']);
  expect(await breachesAfter('700', '300', '400')).toEqual([]);
});
