/*
 * Drives the forecast handlers end to end and checks the projected statements, the tax rate used,
 * the outdated marks and the refusals. The tests spread the shared assumptions in FORECAST into a
 * request and add a company and a base, which is either an analysis run ('analiz') or typed values
 * ('elle'). Inputs ending in Minor and the manual base are in minor units, while results come back
 * as decimal strings, so 1000_00 is 1000 in the expectations.
 */
import { expect, test } from 'vitest';
import { BASE_FIELDS, recordOf } from '#shared/karar/tahmin/input.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

/**
 * The day counts are simple shares of a 365-day year: 73 is a fifth and 146 two fifths. Sales of
 * 1000 with a cost of 600 thus give receivables of 200 and inventory of 240.
 */
const FORECAST = {
  startYear: 2025,
  yearCount: 2,
  assumptions: {
    salesGrowth: '0.25',
    grossMargin: '0.4',
    opexPct: '0.1',
    amortRate: '0.2',
    interestRate: '0.3',
    payoutRatio: '0.5',
    dso: 73,
    dio: 146,
    dpo: 0,
    capexMinor: 700_00,
  },
};

test('a run’s statements are projected, a shortfall is borrowed, and the scenario keeps its run', async () => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true });
  // Assets are 90 + 210 + 160 + 500 = 960. The sources match once the year's profit of 800 − 480 −
  // 40 = 280 joins the capital of 520, the loan of 100 and the payables of 60.
  await run(2025, [
    ['102', '90'],
    ['120', '210'],
    ['153', '160'],
    ['253', '500'],
    ['300', '', '100'],
    ['320', '', '60'],
    ['500', '', '520'],
    ['600', '', '800'],
    ['621', '480'],
    ['660', '40'],
  ]);
  const { varsayilanRunId: runId, kv } = await owner.call('karar.forecastOptions', { companyId });
  expect(kv.rate).toBe('0.250000');

  const saved = await owner.call('forecastScenarios.save', {
    ...FORECAST,
    companyId,
    name: 'Büyüme',
    base: 'analiz',
    runId,
  });
  expect(saved.baseRunId).toBe(runId);
  // First year: gross profit 400 less opex 100 and interest 30 leaves 270, taxed at 25% to 202.5.
  // Half is paid out, so equity goes from 800 to 901.25. Fixed assets are 500 + 700 − 100 = 1100,
  // total assets 1540, and the gap is 1540 − 901.25 − 100 = 538.75. The second year pays 30%
  // interest on 638.75, which rounds to 191.63.
  expect(saved.result).toMatchObject({
    baseCheck: { assets: '960.00', balanced: true },
    years: [
      {
        year: 2026,
        income: { netSales: '1000', finGider: '30', tax: '67.5', netProfit: '202.5', depreciation: '100' },
        balance: {
          cash: '0',
          receivables: '200',
          inventory: '240',
          equity: '901.25',
          fundingGap: '538.75',
          totalAssets: '1540',
          totalSources: '1540',
        },
      },
      { income: { finGider: '191.63' }, balance: { totalAssets: '2130', totalSources: '2130' } },
    ],
  });
});

test('an analysis whose books were replaced is marked among the choices, and so is the scenario made of it', async () => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true });
  const analyse = (amount: string) =>
    run(2025, [
      ['102', amount],
      ['600', '', amount],
    ]);
  const { id: runId } = await analyse('90');
  const scenario = { ...FORECAST, companyId, name: 'Büyüme', base: 'analiz', runId } as const;
  expect((await owner.call('forecastScenarios.save', scenario)).outdated).toBeNull();
  await run(2025, [
    ['102', '90'],
    ['600', '', '90'],
    // Changes the trial balance's total only.
    ['770', '5', '5'],
  ]);
  const outdated = async () =>
    (await owner.call('forecastScenarios.list', { companyId })).map((saved) => saved.outdated);
  // The newer run has the same figures as the saved base, so a different run id alone doesn't
  // outdate the scenario.
  expect(await outdated()).toEqual([null]);
  await analyse('95');
  expect(await outdated()).toEqual([expect.stringContaining('Net satışlar 90,00 ₺ idi, bugün 95,00 ₺')]);
  const { runs } = await owner.call('karar.forecastOptions', { companyId });
  // The newest run comes first and has the period's current books; the two older ones rest on
  // replaced trial balances.
  expect(runs.map(({ label }) => label.includes('mizanı sonradan değişti'))).toEqual([false, true, true]);
});

test('a sole trader’s profit bears no corporate tax, and none is suggested', async () => {
  const { owner } = await testAnalyses({ seeded: true });
  const company = { code: 'EGE', name: 'Ege Ticaret', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', company);
  const manual = { ...recordOf(BASE_FIELDS, () => 0), netSales: 1000_00 };
  const forecast = { ...FORECAST, companyId, base: 'elle', manual } as const;
  // Sales of 1250 leave 500 gross and 125 opex, hence 375. The empty second object matters,
  // because toMatchObject also compares the array's length.
  expect(await owner.call('karar.forecastRun', forecast)).toMatchObject({
    kv: { rate: null, note: expect.stringContaining('Şahıs işletmesi kurumlar vergisi ödemez') },
    years: [{ income: { profitBeforeTax: '375', tax: null, netProfit: '375' } }, {}],
  });
  expect(await owner.call('yatirim.oneri', { companyId })).toMatchObject({ suggestions: [] });
});

test('a leasing company’s profit is forecast at the rate of financial institutions, which is suggested, too', async () => {
  const { owner } = await testAnalyses({ seeded: true });
  const company = { code: 'EGE', name: 'Ege Leasing A.Ş.', companyType: 'AS', naceCode: '64.91.01' } as const;
  const { id: companyId } = await owner.call('companies.create', company);
  const manual = { ...recordOf(BASE_FIELDS, () => 0), netSales: 1000_00 };
  const forecast = { ...FORECAST, companyId, base: 'elle', manual } as const;
  const { years } = await owner.call('karar.forecastRun', forecast);
  // The same 375 as for the sole trader, now taxed at 30%: 112.5.
  expect(years[0]?.income).toMatchObject({ profitBeforeTax: '375', tax: '112.5' });
  const { suggestions } = await owner.call('yatirim.oneri', { companyId });
  expect(suggestions.find(({ field }) => field === 'taxRate')?.figure.value).toBe('0.3');
});

test('a forecast without a usable base says why, and isn’t saved', async () => {
  const { owner, companyId } = await testAnalyses();
  // The company's id stands in for a run id, so there is no such run to take a base from.
  await expect(
    owner.call('karar.forecastRun', { ...FORECAST, companyId, base: 'analiz', runId: companyId }),
  ).rejects.toMatchObject({
    details: { issues: [{ path: 'base' }] },
  });
  // Net sales of zero make the forecast unavailable, which saving turns into an error.
  const manual = recordOf(BASE_FIELDS, () => 0);
  await expect(
    owner.call('forecastScenarios.save', { ...FORECAST, companyId, name: 'Boş', base: 'elle', manual }),
  ).rejects.toThrow('Senaryo kaydedilemedi. Baz yılın net satışları');
});
