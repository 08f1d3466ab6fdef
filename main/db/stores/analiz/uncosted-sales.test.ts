import { expect, test } from 'vitest';
import { type TestBalance, testAnalyses } from '../../../testing/test-analyses.ts';

const books = (sales: number, cost: number, ofProducts = 0): TestBalance[] => [
  ['153', '900'],
  ['102', `${sales - cost - ofProducts}`],
  ['620', `${ofProducts}`],
  ['621', `${cost}`],
  ['600', '', `${sales}`],
  ['500', '', '900'],
];

type Sums = [sales: number, cost: number, ofProducts?: number];

test.each<[where: string, march: Sums | null, april: Sums, lacks: boolean]>([
  ['goods were sold since the last cost', [1000, 700], [1400, 700], true],
  ['a restaurant sold since the last cost', [1000, 300], [1400, 300], true],
  ['a count corrected the cost of months before', [1000, 700], [1400, 690], false],
  ['each month has its cost', [1000, 700], [1400, 980], false],
  ['nothing was sold since', [1000, 700], [1000, 700], false],
  ['work is sold, and goods now and then', [1000, 100], [1400, 100], false],
  ['a maker’s products were sold since the last cost', [1000, 0, 700], [1400, 0, 700], true],
  ['only products were sold since', [1000, 400, 300], [1400, 400, 580], false],
  ['no earlier month was read', null, [1400, 700], false],
])('April’s profit lacks the cost of what was sold where %s: %o, then %o', async (_, march, april, lacks) => {
  const { owner, run } = await testAnalyses();
  if (march) await run(2025, books(...march), 3);
  const { id: runId } = await run(2025, books(...april), 4);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe(lacks ? 'yapilmamis' : 'yapilmis');
  const { incomeStatement } = await owner.call('analiz.tablolar', { runId });
  const profit = incomeStatement.lines.find(({ itemCode }) => itemCode === 'GT.BRUT_KAR');
  expect(profit?.current.note ?? '').toContain(
    lacks ? 'en son Mart 2025 için kaydedilmiş; sonraki ayların 400,00 ₺' : '',
  );
  expect(profit?.current.status).toBe(lacks ? 'tahmini' : 'kesin');
});

test('books of April alone lack no cost because March’s was higher', async () => {
  const { books: records, companyId, owner, run } = await testAnalyses();
  await run(2025, books(1000, 700), 3);
  records.periodOfDays(companyId, '2025-04-01', '2025-04-30');
  const { id: runId } = await run(2025, books(1050, 650), 1);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe('yapilmis');
});

test('April still lacks its cost after March’s was corrected', async () => {
  const { owner, run } = await testAnalyses();
  await run(2025, books(1000, 700), 3);
  const { id: runId } = await run(2025, books(1400, 700), 4);
  await run(2025, books(1000, 710), 3);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe('yapilmamis');
});
