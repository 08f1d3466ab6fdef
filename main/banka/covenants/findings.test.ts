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

test('a covenant that is entered, corrected or archived is measured anew on the latest analysis', async () => {
  const { core, owner, companyId, run } = await testAnalyses();
  await run(2025, [
    ['102', '500'],
    ['300', '', '400'],
  ]);
  const breaches = () =>
    core.database.db
      .select()
      .from(findings)
      .all()
      .filter(({ sourceType, status }) => sourceType === 'kovenant' && status === 'acik')
      .map(({ description }) => description);
  const fields = { companyId, name: 'Likidite', metricCode: 'CARI_ORAN', operator: '>=' } as const;
  const { id } = await owner.call('covenants.create', { ...fields, threshold: '1.251' });
  expect(breaches()).toEqual(['Ölçülen değer 1,25; sözleşme koşulu en az 1,251.']);
  await owner.call('covenants.update', { ...fields, id, version: 1, threshold: '1.1' });
  expect(breaches()).toEqual([]);
  await owner.call('covenants.update', { ...fields, id, version: 2, threshold: '2' });
  expect(breaches()).toHaveLength(1);
  // What an archived period says when it is restored follows, too.
  const [period] = await owner.call('periods.list', { companyId });
  const items = [{ id: period?.id ?? '', version: period?.version ?? 0 }];
  await owner.call('periods.bulkArchive', { items, reason: 'Yanlış açıldı' });
  await owner.call('covenants.setStatus', {
    companyId,
    id,
    version: 3,
    status: 'arsiv',
    reason: 'Kredi kapandı',
  });
  expect(breaches()).toEqual([]);
});
