/*
 * Tests the Beneish score from stored trial balances through to the answer of the service, and the
 * finding that follows from it. Each test runs an earlier period first, since the later run takes
 * its comparison from there, and then asks for the score. The cases cover a score that rises and
 * falls again, earlier periods that don't fit, sales without their cost, and long-term contract
 * work.
 */
import { expect, test } from 'vitest';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';

/** A trader whose profit either came in as cash or still stands with its customers. */
const year = (sales: number, cash: number, receivables: number): TestBalance[] => [
  ['102', `${cash}`],
  ['120', `${receivables}`],
  ['320', '', '100'],
  ['500', '', `${cash + receivables - 100 - sales * 0.4}`],
  ['600', '', `${sales}`],
  ['620', `${sales * 0.6}`],
];

test('the score is compared with the year before; its finding follows the zone and needs the right to edit', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  const findings = () =>
    listBulgular(
      core.database.db,
      { companyId, sourceTypes: ['beneish_benford'] },
      { limit: 10, offset: 0 },
    ).rows.map(({ title, status }) => [title, status]);
  // The balance closes: the debits are 900 + 100 + 600 = 1600, the credits 100 + 500 + 1000.
  // Having no year before it, this run can only give the reason for the missing score.
  const first = await run(2024, year(1000, 900, 100));
  expect(await owner.call('analiz.beneish', { runId: first.id })).toMatchObject({
    available: false,
    zone: null,
    reason: expect.stringMatching(/^Karşılaştırma dönemi/),
    variables: [],
  });

  // Sales grow by half, from 1000 to 1500, but cash falls from 900 to 300 while receivables rise
  // from 100 to 1300: profit that hasn't come in.
  const { id: runId } = await run(2025, year(1500, 300, 1300));
  const reader = await core.signedIn('izleyici', { permissions: ['read'], allCompanies: true });
  expect(await reader.call('analiz.beneish', { runId })).toMatchObject({ available: true, zone: 'YUKSEK' });
  // The reader sees the high zone, yet the call leaves no finding behind, because the role may
  // only read. The owner's call below does write it.
  expect(findings()).toEqual([]);

  const view = await owner.call('analiz.beneish', { runId });
  // SGI is this year's sales over last year's: 1500 / 1000 = 1.5.
  expect(view.variables.find(({ code }) => code === 'SGI')).toMatchObject({ value: { value: '1.5' } });
  expect(view.variables.find(({ code }) => code === 'DEPI')).toMatchObject({ state: 'notr', deviation: '0' });
  expect(findings()).toEqual([['Beneish M-skoru yüksek bölgede', 'acik']]);

  // The same year is run again with flat sales of 1000 and cash up by 400, which is just the
  // profit. The finding isn't deleted or doubled but turns to resolved.
  const { id: calm } = await run(2025, year(1000, 1300, 100));
  expect(await owner.call('analiz.beneish', { runId: calm })).toMatchObject({ zone: 'DUSUK' });
  expect(findings()).toEqual([['Beneish M-skoru yüksek bölgede', 'cozuldu']]);
});

test.each([
  ['half a year', 2024, 6],
  ['a year two years ago', 2023, 12],
])('%s is no measure for a whole year', async (_, before, months) => {
  const { owner, run } = await testAnalyses();
  // Sales double from 500 to 1000 in both cases, which would read as growth if the half year or
  // the gap of two years were let through.
  await run(before, year(500, 450, 50), months);
  const { id: runId } = await run(2025, year(1000, 1300, 100));
  expect(await owner.call('analiz.beneish', { runId })).toMatchObject({
    available: false,
    reason: expect.stringMatching(/^Karşılaştırma dönemi \(önceki yılın aynı uzunluktaki dönemi\)/),
  });
});

test.each([
  ['the year', '620', '153'],
  ['the year before', '153', '620'],
])('sales without their cost in %s are no sign of manipulation', async (_, before, now) => {
  const { owner, run } = await testAnalyses();
  // The cost of 600 is booked either to 620 or to 153, where it adds to the stock of 200, so the
  // balance closes both ways and only the cost of sales is missing.
  const trade = (cost: string): TestBalance[] => [
    ['102', '1000'],
    ['153', '200'],
    [cost, '600'],
    ['500', '', '800'],
    ['600', '', '1000'],
  ];
  await run(2024, trade(before));
  const { id: runId } = await run(2025, trade(now));
  expect(await owner.call('analiz.beneish', { runId })).toMatchObject({
    zone: null,
    reason: expect.stringContaining('satışların maliyeti'),
  });
});

test('a contractor amid a project, and the year after it, is told why sales and costs say little', async () => {
  const { owner, run } = await testAnalyses();
  await run(2024, [...year(1000, 900, 100), ['170', '500'], ['350', '', '500']]);
  // The accounts 170 and 350 are now gone, but the year before still held them, so the note must
  // appear here too.
  const { id: runId } = await run(2025, year(1500, 1400, 200));
  const { ratios, periodBasis } = await owner.call('analiz.oranlar', { runId });
  const causeOf = (code: string) => ratios.find((ratio) => ratio.code === code)?.comment?.neden;
  expect(causeOf('DSO')).toContain('GVK md. 42');
  expect(causeOf('CARI_ORAN')).not.toContain('GVK md. 42');
  expect(periodBasis.notes.join()).toContain('GVK md. 42');
  expect((await owner.call('analiz.beneish', { runId })).limitations).toContain('GVK md. 42');

  // By 2026 neither the year nor the one before it has these accounts, and the note is gone.
  const { id: later } = await run(2026, year(1500, 1400, 200));
  expect((await owner.call('analiz.beneish', { runId: later })).limitations).not.toContain('GVK md. 42');
});
