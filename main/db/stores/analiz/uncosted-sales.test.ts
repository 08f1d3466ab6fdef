/*
 * Checks when the profit of April is told to lack the cost of what was sold. Each test runs
 * analyses on small made-up trial balances, some with a ledger imported first, then reads the
 * closing check `STOK_SMM`, and the first test reads the gross profit line as well. The earlier
 * month's cost comes either from an earlier run of the same year or from the ledger, so the order
 * in which a test runs and imports things is part of the case.
 */
import { expect, test } from 'vitest';
import { type TestBalance, testAnalyses } from '../../../testing/test-analyses.ts';
import { importLedger } from '../../../testing/test-customers.ts';

/**
 * Balances for whatever sums are given: account 102 takes what is left of the sales after all
 * costs. With sales of 1000 and cost of 700 it gets 300, and both sides come to 1900.
 */
const books = (sales: number, cost: number, ofProducts = 0, waiting = 0): TestBalance[] => [
  ['153', '900'],
  ['102', `${sales - cost - ofProducts - waiting}`],
  ['720', `${waiting}`],
  ['620', `${ofProducts}`],
  ['621', `${cost}`],
  ['600', '', `${sales}`],
  ['500', '', '900'],
];

type Sums = [sales: number, cost: number, ofProducts?: number, waiting?: number];

// Sales up to March are 1000 and April adds 400. An unchanged cost is doubted only where goods
// matter: the restaurant's 300 × 4 is above 1000, the 100 of who sells work is not. For a maker,
// costs waiting on class 7 count: 400/1000 of 700 is 280, and 60 × 2 stays below it while 250 × 2
// does not.
test.each<[where: string, march: Sums | null, april: Sums, lacks: boolean]>([
  ['goods were sold since the last cost', [1000, 700], [1400, 700], true],
  ['a restaurant sold since the last cost', [1000, 300], [1400, 300], true],
  ['a count corrected the cost of months before', [1000, 700], [1400, 690], false],
  ['each month has its cost', [1000, 700], [1400, 980], false],
  ['nothing was sold since', [1000, 700], [1000, 700], false],
  ['work is sold, and goods now and then', [1000, 100], [1400, 100], false],
  ['a maker’s products were sold since the last cost', [1000, 0, 700], [1400, 0, 700], true],
  ['only products were sold since', [1000, 400, 300], [1400, 400, 580], false],
  ['a maker has booked nothing but wages since', [1000, 0, 700], [1400, 0, 700, 60], true],
  ['a maker’s costs wait to be reflected', [1000, 0, 700], [1400, 0, 700, 250], false],
  ['no earlier month was read', null, [1400, 700], false],
])('April’s profit lacks the cost of what was sold where %s: %o, then %o', async (_, march, april, lacks) => {
  const { owner, run } = await testAnalyses();
  // March has to run before April. A higher earlier cost counts as the last one booked only if its
  // trial balance came later, so in the reverse order the fall from 700 to 690 would no longer
  // pass as a correction.
  if (march) await run(2025, books(...march), 3);
  const { id: runId } = await run(2025, books(...april), 4);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe(lacks ? 'yapilmamis' : 'yapilmis');
  const { incomeStatement } = await owner.call('analiz.tablolar', { runId });
  const profit = incomeStatement.lines.find(({ itemCode }) => itemCode === 'GT.BRUT_KAR');
  // The 400,00 is April's 1400 less March's 1000, and March is named because its books already
  // held the same cost.
  expect(profit?.current.note ?? '').toContain(
    lacks ? 'en son Mart 2025 için kaydedilmiş; sonraki ayların 400,00 ₺' : '',
  );
  const [, , , waiting] = april;
  // Costs that wait to be reflected make the profit an estimate too, even where no cost of sales
  // is lacking.
  expect(profit?.current.status).toBe(lacks || waiting ? 'tahmini' : 'kesin');
});

// Only earlier books that start on the same day are compared. April's own books start in April, so
// a cost of 650 after 700 says nothing about them.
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
  // This second March is saved after April's books and costs 710, more than April's 700. Being
  // newer, it still counts as the month whose cost April repeats, and 1400 − 1000 leaves sales of
  // 400 without cost.
  await run(2025, books(1000, 710), 3);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe('yapilmamis');
});

const sold = (day: string, amount: number) => [
  `${day};1;120.01;Alıcı;${amount},00;`,
  `${day};1;600.01;Satış;;${amount},00`,
];
const costed = (day: string) => [`${day};2;621.01;Maliyet;700,00;`, `${day};2;153.01;Mal;;700,00`];
/**
 * Entries on stock are what make a ledger of April alone count as evidence; without them it may
 * just be a ledger of chosen accounts that leaves the cost out.
 */
const bought = ['10.04.2025;3;153.01;Mal;50,00;', '10.04.2025;3;320.01;Satıcı;;50,00'];
const [JANUARY, APRIL] = [sold('15.01.2025', 1000), sold('30.04.2025', 400)];

// The trial balance has sales of 1400 and a cost of 700. A ledger that ends in March holds 1000 of
// these sales, so the other 400 are taken as April's. One of April alone holds 400 and no cost, so
// the 700 is put down to March.
test.each<[ledger: string, lines: string[], lacks: boolean]>([
  ['has it last in March', [...JANUARY, ...costed('31.03.2025'), ...APRIL], true],
  ['ends in March', [...JANUARY, ...costed('31.03.2025')], true],
  ['has it in April', [...JANUARY, ...APRIL, ...costed('30.04.2025')], false],
  ['is April’s alone and has none', [...bought, ...APRIL], true],
  ['holds April’s sales alone', APRIL, false],
])('April’s first books lack the cost of its sales where the ledger %s', async (_, lines, lacks) => {
  const { core, companyId, owner, run } = await testAnalyses();
  // The ledger goes in first, but only the days are compared: one imported on the day of the trial
  // balance isn't older than it and still counts.
  await importLedger(core, companyId, ['Tarih;Fiş No;Hesap Kodu;Hesap Adı;Borç;Alacak', ...lines]);
  const { id: runId } = await run(2025, books(1400, 700), 4);
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  const told = items.find(({ code }) => code === 'STOK_SMM')?.message;
  const lacking = 'en son Mart 2025 için kaydedilmiş; sonraki ayların 400,00 ₺';
  expect(told).toContain(lacks ? lacking : 'Satışların maliyeti (62x) 700,00 ₺ kaydedilmiş');
});
