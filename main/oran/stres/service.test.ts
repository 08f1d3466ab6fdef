// The year: sales 1.500.000, their cost 1.100.000, finance expense 105.000, profit before tax 75.000, net 60.000;
// cash 50.000 of 1.080.000 current assets, 480.000 financial of 920.000 short-term debt, equity 460.000.

import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { shockText } from '#shared/oran/stres/shocks.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testTwoYears } from '../../testing/two-years.ts';

/**
 * Each call sets up its own company and run. Without scenarios in the input the service falls back
 * to the presets.
 */
async function stressed(input: Omit<OperationInput<'analizGelismis.stres'>, 'runId'> = {}) {
  const { owner, runId } = await testTwoYears();
  return owner.call('analizGelismis.stres', { runId, ...input });
}

const fxPosition = { amount: '-200000', source: 'Dipnot 24' };

// No tax is taken on the changes. First case: 60.000 − 91.000 = −31.000, and cash of 50.000 leaves
// 41.000 to borrow. Second: 105.000 × 0,2 + 200.000 × 0,1 = 41.000, which the cash covers with
// 9.000 left. Third: receivables grow by 300.000 and stock by 31.000; less 50.000 cash, 281.000 is
// borrowed as short-term debt, so the current ratio is (1.080.000 − 50.000 + 331.000) / (920.000 +
// 281.000) = 1,133222.
test.each([
  // Profit −40.000 −27.000 −24.000; what the cash does not cover is borrowed.
  [
    { salesChange: '-0.1', grossMarginPts: '-0.02', interestRateAdd: '0.05' },
    { NET_KAR: '-31000', NAKIT: '0', OZKAYNAK: '369000' },
    '41000',
  ],
  [
    { financeExpenseChange: '0.2', fxShock: '0.1' },
    { NET_KAR: '19000', NAKIT: '9000', OZKAYNAK: '419000' },
    '0',
  ],
  // 73 days are a fifth of the sales; the stock grows by 31.000.
  [
    { collectionDays: '73', inventoryChange: '0.1' },
    { NET_KAR: '60000', NAKIT: '0', CARI_ORAN: '1.133222' },
    '281000',
  ],
])('the shock %o moves profit, cash and debt', async (shock, after, shortfall) => {
  const [result] = (await stressed({ scenarios: [{ code: 'X', name: 'Deneme', shock }], fxPosition }))
    .scenarios;
  // toMatchObject compares only the codes named in the case, so further metrics in the result
  // don't matter.
  expect(Object.fromEntries(result?.metrics.map((row) => [row.code, row.after.value]) ?? [])).toMatchObject(
    after,
  );
  expect(result).toMatchObject({ status: 'hesaplandi', shortfall: { value: shortfall } });
});

// The three accounts belong to the income statement, so there is no cash, stock or equity to start
// from. An unknown balance has to stay null; a zero would make the whole loss look like a
// financing need.
test('an income statement alone tells neither balances nor what the cash lacks', async () => {
  const { owner, run } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['600', '0', '900'],
    ['621', '600'],
    ['690', '300'],
  ]);
  const { balanceSheet } = await owner.call('analiz.tablolar', { runId });
  const { ratios } = await owner.call('analiz.oranlar', { runId });
  const shock = { salesChange: '-0.5', inventoryChange: '0.1' };
  const scenarios = [{ code: 'X', name: 'Deneme', shock }];
  const [result] = (await owner.call('analizGelismis.stres', { runId, scenarios })).scenarios;
  const cash = result?.metrics.find(({ code }) => code === 'NAKIT');
  const workingCapital = ratios.find(({ code }) => code === 'NIS');
  const { items } = (await owner.call('analizGelismis.oranlar', { runId })).workingCapital;
  const need = items.find(({ code }) => code === 'TICARI_IHTIYAC');
  const balances = [balanceSheet.lines[0]?.current, workingCapital?.value, need?.value];
  const told = [...balances, cash?.before, cash?.after, result?.shortfall];
  // A figure that is absent altogether would give undefined, which toEqual does not accept in
  // place of null. The six figures must therefore exist and carry no value.
  expect(told.map((figure) => figure?.value)).toEqual(told.map(() => null));
  // Arrays must match in length here, so this also proves that the sales shock was not skipped.
  expect(result?.skipped).toMatchObject([
    { key: 'inventoryChange', reason: expect.stringContaining('bilançosu') },
  ]);
});

// No currency position is passed, so fxShock has nothing to work on. The first scenario holds no
// other shock and can't be calculated; the second still applies its sales shock and ends as
// 'kismi'.
test('a shock that the data does not bear is skipped and says so', async () => {
  const scenarios = [
    { code: 'KUR_SOKU', name: 'Kur', shock: { fxShock: '0.2' } },
    { code: 'SATIS_DUSUSU', name: 'Satış', shock: { salesChange: '-0.3', fxShock: '0.2' } },
  ];
  const view = await stressed({ scenarios });
  expect(view.scenarios).toMatchObject([
    {
      status: 'hesaplanamadi',
      metrics: [],
      skipped: [{ key: 'fxShock' }],
      basis: 'Lirada kısa sürede sert bir değer kaybı.',
    },
    { status: 'kismi', basis: expect.stringContaining('Kullanıcının değiştirdiği') },
  ]);
  // A 30 % fall in sales takes 120.000 of the 400.000 gross profit, which turns 60.000 into
  // −60.000. The unescaped dot before the amount stands for one character of any kind.
  expect(view.scenarios[1]?.breaches).toContainEqual(
    expect.stringMatching(/^Dönem sonucu .60\.000,00.* ile zarara döner\.$/),
  );
});

// Sizes are found in steps of 0,0001 and have to pass the threshold, not just reach it: 75.000 /
// 400.000 = 0,1875 gives −0,1876, and 75.000 / 105.000 = 0,71428… gives 0,7143.
test('the break-even is the first size that crosses its threshold', async () => {
  const { cells } = (await stressed({ fxPosition })).breakEven;
  // Where a cell has no size, its status takes the place of the value, so one list can show both.
  const of = (wanted: string) =>
    cells.filter(({ target }) => target === wanted).map(({ status, value }) => value ?? status);
  // 75.000 against 400.000 gross profit, 1.500.000 sales, 105.000 expense, 480.000 debt and a position of 200.000.
  expect(of('ZARAR')).toEqual([
    '-0.1876',
    '-0.0501',
    '0.7143',
    '0.1563',
    'aralikta_yok',
    'aralikta_yok',
    '0.3751',
  ]);
  expect(cells[0]?.text).toBe('Satışlar %18,8 düşerse eşik aşılır.');
  // A size of 0 for each driver means that this threshold is already crossed before any shock.
  expect(new Set(of('FAIZ_ZAYIF'))).toEqual(new Set(['0']));
  // The threshold is known, but nothing is owed to a bank.
  expect(cells.find(({ target }) => target === 'DSCR_KRITIK')?.text).toBe('Bu eşik için gerekli veri yok.');
});

// Rounded to whole percent, 0,004 would read as 0 and look like no shock, so small sizes keep
// decimals while 0,104 may lose its fraction.
test.each([
  ['financeExpenseChange', '0.004', 'finansman giderleri %0,40 artarsa'],
  ['financeExpenseChange', '0.104', 'finansman giderleri %10 artarsa'],
  ['grossMarginPts', '-0.0004', 'brüt marj 0,04 puan daralırsa'],
] as const)('a %s of %s reads "%s", never as none', (key, size, text) => {
  expect(shockText(key, size)).toBe(text);
});

test('the score before a shock is the run’s own, and a dearer purchase doesn’t lift it', async () => {
  const { owner, run } = await testAnalyses({ seeded: true });
  // The return on equity is 10 %, less than inflation; suppliers are paid after 120 days, after 119 with the shock.
  const { id: runId } = await run(2025, [
    ['102', '2000'],
    ['320', '', '1000'],
    ['500', '', '900'],
    ['600', '', '3141'],
    ['621', '3041'],
  ]);
  const { health } = await owner.call('analiz.skor', { runId });
  // The inflation of the day stays the run's own when its parameter is withdrawn.
  const reason = 'Yanlış sürüm';
  // The parameters are withdrawn after the run was analysed, so a stress test that looked
  // inflation up again would no longer find the value and could score differently.
  for (const { id, version, code, status } of await owner.call('uyum.parametreler', {}))
    if (code === 'TUFE_YILLIK' && status !== 'pasif')
      await owner.call('uyum.parametrePasifeAl', { id, version, reason });
  const shock = { grossMarginPts: '-0.02' };
  const view = await owner.call('analizGelismis.stres', {
    runId,
    scenarios: [{ code: 'X', name: 'X', shock }],
  });
  const score = view.scenarios[0]?.metrics.find(({ code }) => code === 'SAGLIK_PUANI');
  expect(score?.before.value).toBe(health.figure.value);
  // Equality is allowed because a score need not move with each small change; what must not happen
  // is that the shorter supplier days count as an improvement.
  expect(Number(score?.after.value)).toBeLessThanOrEqual(Number(health.figure.value));
});

// Stock of 800 and sales of 500 without any cost would make all sales look like profit. A 10 %
// fall would then cost a full 50, so the shock has to be skipped instead.
test('sales whose cost is not booked yet tell nothing of the profit', async () => {
  const { owner, run } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['153', '800'],
    ['500', '', '300'],
    ['600', '', '500'],
  ]);
  const scenarios = [{ code: 'X', name: 'Satış', shock: { salesChange: '-0.1' } }];
  const [result] = (await owner.call('analizGelismis.stres', { runId, scenarios })).scenarios;
  expect(result).toMatchObject({ status: 'hesaplanamadi', skipped: [{ key: 'salesChange' }] });
});
