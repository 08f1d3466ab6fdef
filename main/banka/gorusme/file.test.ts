/*
 * Checks the bank file through its public calls, from stored records and analyses to score,
 * covenants, notes and report text. Most tests enter a small trial balance as account, debit and
 * credit, so that the expected figures can be worked out by hand. Together they cover full and
 * partial data, insolvency, overdue loans, covenant versions, closed books and an analysis that
 * newer books have overtaken.
 */
import { expect, test } from 'vitest';
import { BANK_FILE_REPORT_CODE, GENEL_OZET_REPORT_CODE, ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { addPortfolio } from '../../testing/test-portfolio.ts';
import { reportText } from '../../testing/test-reports.ts';
import { SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';

test('the file scores the run, and its report carries the request', async () => {
  const { owner, companyId, firstRunId } = await testTwoYears();
  await addPortfolio(owner.call, companyId);
  const { models, prep, improvements, covenants, productTotals } = await owner.call('gorusmeDosyasi.getir', {
    companyId,
  });
  const [z, f] = models;
  // Working capital 160, retained earnings 150, profit before interest and tax 180, sales 1.500, assets 1.380.
  expect(Number(z?.figure.value)).toBeCloseTo(
    (0.717 * 160 + 0.847 * 150 + 3.107 * 180 + 0.998 * 1500) / 1380 + (0.42 * 460) / 920,
    8,
  );
  // Nine yes-or-no answers in fixed order; a changed order of the parts fails here even if the
  // total stays the same.
  expect(f?.parts.map(({ text }) => text).join(' ')).toBe(
    'Evet Hayır Hayır Hayır Evet Hayır Evet Hayır Hayır',
  );
  expect(prep.components.reduce((sum, { max }) => sum + max, 0)).toBe(100);
  // The plain sum of the scores equals the figure only while no component is unmeasured; the next
  // test covers the scaled case.
  expect(Number(prep.figure.value)).toBe(prep.components.reduce((sum, { score }) => sum + Number(score), 0));
  const gains = improvements.map(({ gain }) => Number(gain));
  // An empty list would count as sorted. `gains.length && gains` turns it into 0, which doesn't
  // equal an array, so the test fails if there are no improvements.
  expect(gains.length && gains).toEqual(gains.toSorted((a, b) => b - a));
  expect(improvements).toContainEqual(
    expect.objectContaining({ current: '2,00 kat', target: '2,00 kat altı (Kabul edilebilir)' }),
  );
  expect(covenants).toMatchObject([{ result: 'ihlal', valueText: '1,174' }]);
  expect(productTotals.map(({ currency, total, noncash }) => [currency, total.value, noncash.value])).toEqual(
    [
      ['TRY', '12100000', '1400000'],
      ['USD', '180000', '0'],
    ],
  );

  // The first year has no run before it, so the model that compares two years must give no value
  // instead of a partial count.
  const withoutEarlierYear = await owner.call('gorusmeDosyasi.getir', { companyId, runId: firstRunId });
  expect(withoutEarlierYear.models[1]?.figure.value).toBeNull();

  const report = (talepTutari: string) =>
    reportText(owner, BANK_FILE_REPORT_CODE, { sirket: companyId, talepTutari, paraBirimi: 'EUR' });
  // The `s` flag lets the pattern run across line breaks, as the covenant breach and the requested
  // amount stand apart in the report.
  expect(await report('5.000.000,00')).toMatch(/kovenant ihlal durumunda.*5\.000\.000,00 €/s);
  await expect(report('-5')).rejects.toThrow('Talep tutarı okunamadı');
});

// Bank money of 1000 against payables of 200 is a current ratio of 5, far more than enough. There
// are no sales or costs, so some components can't be measured.
test('what can’t be measured is no part of the score, and an excess of liquidity no advice', async () => {
  const { owner, companyId, run } = await testAnalyses();
  await run(2025, [
    ['102', '1000'],
    ['320', '', '200'],
    ['500', '', '600'],
    ['590', '', '200'],
  ]);
  const { prep, improvements } = await owner.call('gorusmeDosyasi.getir', { companyId });
  const measured = prep.components.filter(({ score }) => score !== null);
  const most = measured.reduce((sum, { max }) => sum + max, 0);
  // Makes sure that something was in fact left unmeasured; otherwise the scaling below would go
  // untested.
  expect(most).toBeLessThan(100);
  // The points reached are taken as a share of the points that could be reached: 45 out of 60, for
  // instance, would give 75. One decimal leaves room for rounding.
  expect(Number(prep.figure.value)).toBeCloseTo(
    (measured.reduce((sum, { score }) => sum + Number(score), 0) / most) * 100,
    1,
  );
  expect(improvements.map(({ title }) => title).join()).not.toContain('Cari Oran');
});

test('a company that is past a threshold isn’t said to stay clear of it', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Sales of 1000 against costs of 1300 are a loss of 300, a net margin of -30% before any shock
  // is applied.
  await run(2025, [
    ['102', '600'],
    ['320', '', '200'],
    ['500', '', '700'],
    ['600', '', '1000'],
    ['621', '1300'],
  ]);
  // `[^.]*` keeps the match within one sentence, so the net margin has to be named among the
  // ratios that are critical already and not merely somewhere later.
  expect(await reportText(owner, BANK_FILE_REPORT_CODE, { sirket: companyId })).toMatch(
    /Satışlar %10 düşer.*Yeni eşik aşılmıyor; zaten kritik bantta: [^.]*Net Kâr Marjı/s,
  );
});

test('a covenant is stored once for each of its versions, and its list measures today’s rule', async () => {
  const {
    owner: { call },
    companyId,
    run,
  } = await testAnalyses();
  // A customer's advance of 200 stands as a deduction from receivables: 600 / 400 as reported, 800 / 600 adjusted.
  const { id: runId } = await run(2025, [
    ['102', '300'],
    ['121', '500'],
    ['120', '', '200'],
    ['320', '', '400'],
    ['500', '', '200'],
  ]);
  const rule = {
    companyId,
    name: 'Cari oran',
    metricCode: 'CARI_ORAN',
    operator: '>=',
    threshold: '1.35',
    basis: 'duzeltilmis',
  } as const;
  const { id } = await call('covenants.create', rule);
  // These books can't answer this second metric. It shows that an unmeasurable covenant is stored
  // and skipped by the same rules as a measured one.
  await call('covenants.create', { ...rule, name: 'Ek oran', metricCode: 'DSCR' });
  const measure = () => call('gorusmeDosyasi.olcumKaydet', { companyId, runId });
  const last = async () =>
    (await call('covenants.list', { companyId })).map(({ lastMeasurement }) => lastMeasurement);

  // The two calls run one after the other, so the second finds what the first has stored and has
  // nothing new to save.
  expect([await measure(), await measure()]).toEqual([
    { saved: 2, skipped: 0 },
    { saved: 0, skipped: 2 },
  ]);
  // '1.350' is the same threshold in another spelling. The adjusted ratio 800 / 600 is 1.333333,
  // which misses 1.35 by 0.016667.
  await call('covenants.update', { ...rule, id, version: 1, note: 'Yalnız not', threshold: '1.350' });
  const breach = { value: '1.333333', result: 'ihlal', margin: '-0.016667', basis: 'duzeltilmis' };
  expect(await last()).toMatchObject([
    { ...breach, stale: false },
    { result: 'olculemedi', basis: 'raporlanan', stale: false },
  ]);

  // With the operator turned round the same distance becomes a positive margin, yet the result is
  // 'sinirda' because the value lies so close to the threshold.
  await call('covenants.update', { ...rule, id, version: 2, operator: '<=' });
  expect((await last())[0]).toMatchObject({ result: 'sinirda', margin: '0.016667' });
  // `rule` brings back '>=' as well, and the reported base gives 600 / 400 = 1.5, clear of 1.35.
  await call('covenants.update', { ...rule, id, version: 3, basis: 'raporlanan' });
  expect((await last())[0]).toMatchObject({ value: '1.500000', result: 'uygun' });
  // Three updates have brought the first covenant to version 4, for which nothing is stored yet.
  // The second is still at version 1 with the same result, so it is skipped.
  expect(await measure()).toEqual({ saved: 1, skipped: 1 });
});

// The records don't depend on a run: the collateral total must be there although the assessment is
// unavailable.
test('without an analysis the file says why and still lists the records', async () => {
  const { owner, companyId } = await testAnalyses();
  await addPortfolio(owner.call, companyId);
  const file = await owner.call('gorusmeDosyasi.getir', { companyId });
  expect(file).toMatchObject({
    available: false,
    run: null,
    reason: expect.any(String),
    collateralTotals: [{ total: { value: '15000000' } }],
  });
});

test('a loan unpaid after its maturity is still owed to the bank, an expired guarantee isn’t', async () => {
  const { owner, companyId } = await testAnalyses();
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  // Amounts are entered in minor units, so 700_00 is 700 lira. Both products share one maturity
  // date and differ only in type.
  const late = { companyId, bankId, currency: 'TRY', currentRiskMinor: 700_00, maturityDate: '2026-01-09' };
  for (const productType of ['Spot kredi', 'Teminat mektubu'])
    await owner.call('products.create', { ...late, productType });
  const { products, productTotals } = await owner.call('gorusmeDosyasi.getir', { companyId });
  // The loan keeps its 700 after maturity while the guarantee falls to 0, and the total follows
  // the rows.
  expect(products.map(({ currentRisk }) => currentRisk.value)).toEqual(['700', '0']);
  expect(productTotals).toMatchObject([{ cash: { value: '700' }, total: { value: '700' } }]);
  // What rests on the used amount is an estimate in its own row, as in the total.
  const used = { companyId, bankId, currency: 'TRY', usedAmountMinor: 30_00, productType: 'Rotatif kredi' };
  await owner.call('products.create', used);
  const file = await owner.call('gorusmeDosyasi.getir', { companyId });
  expect(file.products.find(({ productType }) => productType === 'Rotatif kredi')?.currentRisk).toMatchObject(
    {
      value: '30',
      status: 'tahmini',
    },
  );
});

test('an overdraft that no debt ratio counts is named beside them, with its amount', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Account 1022 has a credit balance of 300 among the bank accounts, so it is money owed although
  // it stands on the assets' side.
  const { id: runId } = await run(2025, [
    ['1021', '900'],
    ['1022', '', '300'],
    ['500', '', '600'],
  ]);
  for (const code of [BANK_FILE_REPORT_CODE, ORANLAR_REPORT_CODE])
    expect(await reportText(owner, code, { sirket: companyId, calistirma: runId })).toMatch(
      /1022.{0,20}\(300,00 ₺\).*mali borçtur/,
    );
  const summary = await reportText(owner, GENEL_OZET_REPORT_CODE, { sirket: companyId, calistirma: runId });
  // The summary draws on several sections, and the notice must not be repeated by each of them.
  expect(summary.match(/mali borçtur/g)).toHaveLength(1);
  const { quality } = await owner.call('ozet.getir', { runId });
  expect(quality.notes.join()).toContain('300,00 ₺');
});

test('the file of an insolvent company says so first, and holds no missing debt or stock against it', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Capital of 50 less accumulated losses of 850 leaves equity of -800; income and expense of 60
  // cancel out.
  const { id: runId } = await run(2025, [
    ['102', '100'],
    ['320', '', '900'],
    ['500', '', '50'],
    ['580', '850'],
    ['600', '', '60'],
    ['632', '60'],
  ]);
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: BANK_FILE_REPORT_CODE,
    params: { sirket: companyId, calistirma: runId },
  });
  // Index 0 matters: the insolvency has to come before all other warnings, with the equity as its
  // amount.
  expect(degerlendirme?.dikkat[0]).toMatchObject({ oncelik: 'kritik', etki: { value: '-800' } });
  // Having no financial debt or no stock is not a point against the company, so neither may appear
  // among the warnings.
  expect(degerlendirme?.dikkat.map(({ metin }) => metin).join()).not.toMatch(/mali borç yok|stok yok/);
});

test('closed books name the analysis from before the closing, which has the income statement', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Both sets of books show a profit of 60: as account 590 once closed, as sales on account 600
  // before. Only the latter still has an income statement.
  const balances = [
    ['102', '160'],
    ['500', '', '100'],
  ] as const;
  const notes = async () => (await owner.call('gorusmeDosyasi.getir', { companyId })).ratioNotes.join();
  await run(2025, [...balances, ['590', '', '60']]);
  // The first analysis is of closed books, but there is no earlier one to point to yet.
  expect(await notes()).not.toContain('sürümünü seçin');
  await run(2025, [...balances, ['600', '', '60']]);
  expect(await notes()).not.toContain('sürümünü seçin');
  await run(2025, [...balances, ['590', '', '60']]);
  // The third analysis is closed again, and now the second holds the income statement, so the note
  // names version 2.
  expect(await notes()).toContain('analizin 2. sürümünü seçin');
});

test('the file isn’t sure of an analysis while a newer trial balance awaits its own', async () => {
  const { core, owner, companyId, runId } = await testTwoYears();
  const read = async () => {
    // The run is named explicitly, so the answer stays on the same analysis after newer books
    // arrive.
    const { prep, ratioNotes } = await owner.call('gorusmeDosyasi.getir', { companyId, runId });
    return [prep.figure.status, ratioNotes.join().includes('daha yeni bir mizan')];
  };
  expect(await read()).toEqual(['kesin', false]);
  // The clock is moved on before the entry so that the new trial balance is later than the
  // analysis.
  core.setNow('2026-02-02T09:00:00.000Z');
  const period = (await owner.call('periods.list', { companyId })).find(({ year }) => year === 2025);
  await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: period?.id ?? '',
    rows: SECOND_YEAR.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit })),
  });
  // The analysis itself hasn't changed; only the newer books turn its score from 'kesin' to
  // 'kismi' and add the note.
  expect(await read()).toEqual(['kismi', true]);
});
