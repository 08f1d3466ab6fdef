/*
 * Checks the views through the calls that a screen makes, on runs built from small trial balances.
 * Each test gets its own set-up from testAnalyses, runs one or more periods and compares the
 * answers with amounts that can be worked out from the lines by hand. The order of the runs
 * matters in several tests, as the earlier run and the latest run of a period depend on it.
 */
import { expect, test } from 'vitest';
import { WATCHING_STEP } from '#shared/oran/health/action-plan.ts';
import { analysisRuns } from '../../db/schema/index.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';

/**
 * Each line gives an account, its debit balance and then its credit balance. The two sides must
 * agree: here 300 + 400 = 700.
 */
const OPENING: TestBalance[] = [
  ['100', '300'],
  ['120', '400'],
  ['500', '', '700'],
];
/** Sold for 1.000 what cost 600; 500 of it is still owed. */
const TRADING: TestBalance[] = [
  ['100', '800'],
  ['120', '500'],
  ['320', '', '200'],
  ['500', '', '700'],
  ['600', '', '1.000'],
  ['620', '600'],
];
/**
 * There are no income accounts here, so a run on these lines has a balance sheet but no income
 * statement.
 */
const CLOSED: TestBalance[] = [
  ['102', '50'],
  ['500', '', '50'],
];

/**
 * Returns the present and the earlier value as a pair. A line that isn't found gives two undefined
 * entries, which fail a comparison with amounts instead of passing unnoticed.
 */
const valuesOf = (
  lines: readonly {
    itemCode: string;
    current: { value: string | null };
    previous: { value: string | null } | null;
  }[],
  itemCode: string,
) => {
  const line = lines.find((one) => one.itemCode === itemCode);
  return [line?.current.value, line?.previous?.value];
};

test('statements stand beside the previous run; the chosen one changes the columns, not the opening cash', async () => {
  const { owner, run } = await testAnalyses();
  // Three years are needed: 2024 is the natural neighbour of 2025, and 2023 is the one chosen by
  // hand further down.
  const older = await run(2023, CLOSED);
  await run(2024, OPENING);
  const { id: runId } = await run(2025, TRADING);

  // Assets are 1300, while debt and capital come to 900; the other 400 is sales of 1000 less costs
  // of 600, the profit that hasSyntheticPnl points to. Cash rises from 300 to 800, hence the
  // change of 500.
  const plain = await owner.call('analiz.tablolar', { runId });
  expect(plain).toMatchObject({
    compare: { periodLabel: '2024' },
    balanceSheet: { balanced: true, hasSyntheticPnl: true },
    incomeStatement: { available: true, reason: null },
    cashflow: { available: true, reconciliation: { balanceChange: { value: '500' } } },
  });
  expect(valuesOf(plain.balanceSheet.lines, 'AKTIF.DONEN.10')).toEqual(['800', '300']);
  // The 2024 lines hold no sales, so the earlier value is null with a note, not zero.
  expect(plain.spread.find(({ key }) => key === 'netSales')).toMatchObject({
    current: { value: '1000' },
    previous: { value: null, note: 'Önceki dönemde yok.' },
  });

  // With 2023 chosen, the earlier column shows its cash of 50. The cash flow still opens with 300,
  // the closing cash of 2024, because a flow of 2025 can't start from an older year.
  const formal = await owner.call('analiz.resmiTablolar', { runId, compareRunId: older.id });
  const cash = formal.bilanco.aktif.find(({ bridge }) => bridge === 'AKTIF.DONEN.10');
  expect([cash?.current?.value, cash?.previous?.value]).toEqual(['800', '50']);
  expect(formal.nakitAkim.rows.find(({ key }) => key === 'A')?.current?.value).toBe('300');
});

test('the cost of production is what was carried to the products, unless a part still waits', async () => {
  const { owner, run } = await testAnalyses();
  // 711 carries the whole 400 of 710, so that cost is known. Of the 250 on 720 only 200 went to
  // 721; 50 still waits, and the row stays null. The extra 50 on 500 keeps debit and credit equal.
  const { id: runId } = await run(2025, [
    ...TRADING,
    ['710', '400'],
    ['711', '', '400'],
    ['720', '250'],
    ['721', '', '200'],
    ['500', '', '50'],
  ]);
  const { rows } = (await owner.call('analiz.resmiTablolar', { runId })).satisMaliyeti;
  expect(rows.slice(0, 3).map(({ current }) => current?.value)).toEqual(['400', null, null]);
});

test('an older run with a weak ratio no longer says that none is left', async () => {
  const { core, owner, run } = await testAnalyses();
  // The loan of 9000 brings debts to 9200 against equity of 700 + 400 = 1100, which is enough to
  // put a ratio out of its band.
  const { id: runId } = await run(2025, [...TRADING, ['300', '', '9000'], ['102', '9000']]);
  // The stored assessment is overwritten with the sentence that the cards contradict and a neutral
  // one. The second must survive, which shows that the filter removes one sentence and not the
  // list. The update has no condition, as this database holds a single run.
  core.database.db
    .update(analysisRuns)
    .set({ assessmentJson: JSON.stringify({ actions60: [WATCHING_STEP, 'Bekleyin.'] }) })
    .run();
  expect((await owner.call('analiz.degerlendirme', { runId })).actions60).toEqual(['Bekleyin.']);
});

test('what a run lacks is said, never made up', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // This must be asked before the first run is made, while the company has no period to show.
  expect(await owner.call('analiz.trend', { companyId })).toEqual({ periods: [], series: [] });
  // A single run has no opening balance sheet, so there is nothing to derive a cash flow from.
  const { id: runId } = await run(2025, CLOSED);
  const view = await owner.call('analiz.tablolar', { runId });
  // toMatchObject compares arrays by length too, so the empty lists here prove that no lines were
  // filled in.
  expect(view).toMatchObject({
    compare: null,
    incomeStatement: { available: false, lines: [] },
    cashflow: {
      available: false,
      lines: [],
      comments: [],
      reason: expect.stringContaining('Açılış bilançosu'),
    },
  });
  expect(view.incomeStatement.reason).toBeTruthy();
  expect(view.balanceSheet.lines.every(({ previous }) => previous === null)).toBe(true);
  const formal = await owner.call('analiz.resmiTablolar', { runId });
  expect(formal.gelir).toMatchObject({ available: false });
  expect(formal.nakitAkim.rows.find(({ key }) => key === 'A')?.current?.status).toBe('eksik');
  // No earlier run means no stored comparison detail and no available cash flow, which leaves both
  // the rows and the cash steps empty.
  const comparison = await owner.call('analiz.karsilastirma', { runId });
  expect(comparison).toMatchObject({ previous: null, items: [], cashSteps: [] });
});

test("another company's run is no comparison", async () => {
  const { owner, run, books } = await testAnalyses();
  const { id: runId } = await run(2025, TRADING);
  // The run is made for the same year but under a second company, so the company alone can be the
  // cause of the refusal. The call must fail outright, not fall back to a view without comparison.
  const other = books.run(books.mizan(books.period(books.company('DENIZ').id, 2025)));
  await expect(owner.call('analiz.tablolar', { runId, compareRunId: other.id })).rejects.toThrow(
    'Karşılaştırma çalıştırması aynı şirkete ait olmalıdır.',
  );
});

test('ratios, scores and words come from the run; the trend takes the last run of each period', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // The third argument makes a six-month period, labelled 2025/6, apart from the full year. The
  // full year is then run twice, and TRADING must win over CLOSED because it was run last.
  await run(2024, OPENING);
  await run(2025, OPENING, 6);
  await run(2025, CLOSED);
  const last = await run(2025, TRADING);

  const { ratios } = await owner.call('analiz.oranlar', { runId: last.id });
  expect(ratios).toHaveLength(28);
  // Current assets of 800 + 500 = 1300 over short-term debt of 200 give 6.5, which is above the
  // good range and so gets the band ASIRI.
  expect(ratios.find(({ code }) => code === 'CARI_ORAN')).toMatchObject({
    value: { value: '6.5' },
    band: 'ASIRI',
    thresholdSourceText: 'Genel eşik — sektör verisi bulunmuyor (doğrulanmalı)',
    numerator: { value: { value: '1300', unit: 'para' } },
    comment: { code: 'CARI_ORAN' },
  });
  // Nothing is held in stock.
  expect(ratios.find(({ code }) => code === 'DIO')).toMatchObject({
    band: 'UYGULANMAZ',
    bandLabel: 'Uygulanmaz',
  });

  const { health, confidence } = await owner.call('analiz.skor', { runId: last.id });
  // The totals must equal those returned when the run was made, as the view reads the score and
  // doesn't work it out again.
  expect(health.total).toBe(last.healthTotal);
  expect(confidence.score).toBe(last.confidenceScore);
  const words = await owner.call('analiz.degerlendirme', { runId: last.id });
  expect(words.cfoCards[0]).toMatchObject({ code: 'LIKIDITE', figure: { value: '6.5' } });
  // The last run covers a full year, so the warning about interim periods must not be added.
  expect(words.cashCycleNote).not.toContain('ara dönem');

  const comparison = await owner.call('analiz.karsilastirma', { runId: last.id });
  // 1300 - 700 = 600 shows that the comparison is with the OPENING lines. Against the earlier run
  // of the same period, with assets of 50, it would be 1250.
  expect(comparison.totals.find(({ key }) => key === 'aktif')?.difference.value).toBe('600');
  expect(comparison.cashSteps.at(0)?.figure.value).toBe('300');
  expect(comparison.cashSteps.at(-1)?.figure.value).toBe('800');

  const trend = await owner.call('analiz.trend', { companyId });
  // The four runs give three periods, oldest first.
  expect(trend.periods.map(({ periodLabel }) => periodLabel)).toEqual(['2024', '2025/6', '2025']);
  const current = trend.series.find(({ code }) => code === 'CARI_ORAN');
  expect(current?.points.at(-1)).toEqual({ runId: last.id, value: '6.5', band: 'ASIRI' });
});

test('the same profit is no rise before its tax is booked', async () => {
  const { owner, run } = await testAnalyses();
  // Both years sell for 1000 at a cost of 800, a profit of 200 before tax. Only the first books a
  // tax of 50, so its net margin is 150 / 1000 = 15% against 20% in the second: a rise that comes
  // from the missing tax alone.
  const trade: TestBalance[] = [
    ['153', '200'],
    ['600', '', '1.000'],
    ['621', '800'],
  ];
  const first = await run(2024, [...trade, ['102', '350'], ['500', '', '400'], ['691', '50']]);
  // Nobody can outdo a year that isn't known.
  const { health } = await owner.call('analiz.skor', { runId: first.id });
  expect(health.topMoves.map(({ move }) => move).join()).not.toContain('önceki dönem');
  const { id: runId } = await run(2025, [...trade, ['102', '550'], ['500', '', '550']]);
  const { ratios } = await owner.call('analiz.oranlar', { runId });
  // The margin is still shown and judged, but as an estimate, and its change is withheld with the
  // reason in the comment.
  expect(ratios.find(({ code }) => code === 'NET_MARJ')).toMatchObject({
    band: 'KABUL',
    change: null,
    value: { status: 'tahmini', note: expect.stringContaining('net kâr vergi öncesidir') },
    comment: { neden: expect.stringContaining('Vergi karşılığı dönemlerden yalnız birinde kayıtlı') },
  });
  // The operating margin lies above the tax line, so it can be compared: 200 / 1000 in both years
  // gives a change of 0.
  expect(ratios.find(({ code }) => code === 'FAALIYET_MARJ')?.change).toBe('0');
  const info = await owner.call('analiz.oranBilgi', { code: 'NET_MARJ', runId });
  expect(info.previous).toMatchObject({ valueText: '%15,0', changeText: null });
  // The three-part DuPont bridge rests on the net margin and is withheld; the five-part one treats
  // tax as a factor of its own.
  const { dupont } = await owner.call('analizGelismis.oranlar', { runId });
  expect([dupont.bridge3?.available, dupont.bridge5?.available]).toEqual([false, true]);
  const { glance } = await owner.call('ozet.getir', { runId });
  expect(glance.find(({ code }) => code === 'NET_KAR')?.trend).toBeNull();
  // The same obstacle must reach each screen that shows net profit: the total, the statement row
  // and the horizontal analysis.
  const { totals, items } = await owner.call('analiz.karsilastirma', { runId });
  expect(totals.find(({ key }) => key === 'netProfit')?.difference.value).toBeNull();
  expect(items.find(({ label }) => label.startsWith('Dönem Net'))).toMatchObject({
    change: null,
    comment: expect.stringContaining('Vergi karşılığı'),
  });
  const { income } = await owner.call('analizGelismis.yatayDikey', { runId });
  const profits = income.filter(({ itemCode }) => ['GT.DONEM_KARI', 'GT.NET_KAR'].includes(itemCode));
  // Profit before tax is equal in both years, so its difference is 0; only the net profit has
  // none.
  expect(profits.map(({ difference }) => difference)).toEqual(['0', null]);
});

test('a balance on the wrong side makes no ratio a good one', async () => {
  const { owner, run } = await testAnalyses();
  // Receivables (120) and stock (153) stand in credit and suppliers (320) in debit, each on the
  // wrong side, though the totals agree at 1400. Taken as they are, stock would last a negative
  // number of days, and debts would be 20 - 50 = -30, both of which could look like excellent
  // ratios.
  const { id: runId } = await run(2025, [
    ['102', '400'],
    ['120', '', '50'],
    ['153', '', '100'],
    ['320', '50'],
    ['335', '', '20'],
    ['500', '', '230'],
    ['600', '', '1.000'],
    ['621', '950'],
  ]);
  const { ratios } = await owner.call('analiz.oranlar', { runId });
  const bandOf = (wanted: string) => ratios.find(({ code }) => code === wanted)?.band;
  // A null band means not judged at all, unlike UYGULANMAZ, which is a band code of its own.
  expect(['DSO', 'DIO', 'DPO', 'NAKIT_DONUSUM', 'BORC_AKTIF'].map(bandOf)).toEqual(Array(5).fill(null));
  expect(ratios.find(({ code }) => code === 'DIO')?.value.note).toBe(
    'Stokta Kalma Süresi hesaplanamadı: stoklar (verilen avanslar hariç) ters bakiye veriyor.',
  );
});

test('the trend leaves out a period while it is archived', async () => {
  const { owner, companyId, run } = await testAnalyses();
  for (const year of [2024, 2025])
    await run(year, [
      ['102', '90'],
      ['500', '', '90'],
    ]);
  // This is a function so that the trend is asked afresh after each step.
  const years = async () =>
    (await owner.call('analiz.trend', { companyId })).periods.map(({ periodLabel }) => periodLabel);
  const [last] = (await owner.call('periods.list', { companyId })).filter(({ year }) => year === 2025);
  // The version sent must be the current one. Archiving raises it by one, which is why the restore
  // below sends the version plus one.
  const archive = (version: number) => ({
    items: [{ id: last?.id ?? '', version }],
    reason: 'Yanlış dönem',
  });
  await owner.call('periods.bulkArchive', archive(last?.version ?? 1));
  expect(await years()).toEqual(['2024']);
  // The runs are kept while the period is archived: 2025 returns to the trend without being run
  // again.
  await owner.call('periods.bulkRestore', archive((last?.version ?? 1) + 1));
  expect(await years()).toEqual(['2024', '2025']);
});
