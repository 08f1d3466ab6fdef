/*
 * Tests the comparison of a run with the run of the period before, through the handlers and the
 * text of the report. Each test gets books of its own from testAnalyses and runs the earlier year
 * first, since the later run takes its predecessor when it is made. A line is an account code with
 * its debit and then its credit; each trial balance is made to balance.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { DONEM_KARSILASTIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { reportText } from '../../testing/test-reports.ts';

// The first year has nothing before it, so three of the four values are null and the share alone
// is told: 200 of 1000 is 0.2.
test('a line has its share alone until there is a period before it', async () => {
  const { owner, run } = await testAnalyses();
  const cashOf = async (runId: string) => {
    const row = (await owner.call('analizGelismis.yatayDikey', { runId })).balance.find(({ label }) =>
      /Hazır Değerler/i.test(label),
    );
    // Decimals arrive as text and are made numbers for comparing; null is passed through, because
    // Number(null) would give 0 and hide a missing value.
    return [row?.difference, row?.changePct, row?.shareCurr, row?.sharePts].map(
      (value) => value && Number(value),
    );
  };
  const first = await run(2024, [
    ['102', '200'],
    ['153', '800'],
    ['500', '', '1000'],
  ]);
  expect(await cashOf(first.id)).toEqual([null, null, 0.2, null]);
  const second = await run(2025, [
    ['102', '500'],
    ['153', '1500'],
    ['500', '', '2000'],
  ]);
  // From 200 to 500 is 300 more, or 1.5 times the earlier amount. The share is 500 of 2000, 0.25,
  // which is 0.05 above the 0.2 of the year before.
  expect(await cashOf(second.id)).toEqual([300, 1.5, 0.25, 0.05]);
  const report = await reportText(owner, DONEM_KARSILASTIRMA_REPORT_CODE, runReportParams(second));
  // The columns are previous, current, change, earlier share and later share. The next check finds
  // total assets, 1000 and 2000, with their difference.
  expect(report).toContain('200,00 ₺ 500,00 ₺ %150,0 %20,0 %25,0');
  expect(report).toContain('1.000,00 ₺ 2.000,00 ₺ 1.000,00 ₺');
  // By its bold rows a workbook knows what can't be added up.
  const { html } = await owner.call('rapor.preview', {
    tur: 'rapor',
    code: DONEM_KARSILASTIRMA_REPORT_CODE,
    params: runReportParams(second),
  });
  expect(html.join('')).toContain('font-weight:600">AKTİF (VARLIKLAR) TOPLAMI');
});

// Account 195 is missing from the second year, yet its group must stay in the table with 0 rather
// than vanish.
test('a group that fell to zero has its difference; an item names the accounts that moved it', async () => {
  const { owner, run } = await testAnalyses();
  await run(2024, [
    ['100', '20'],
    ['102', '200'],
    ['195', '100'],
    ['500', '', '320'],
  ]);
  const { id: runId } = await run(2025, [
    ['100', '10'],
    ['102', '310'],
    ['500', '', '320'],
  ]);
  const { balance } = await owner.call('analizGelismis.yatayDikey', { runId });
  expect(balance.find(({ itemCode }) => itemCode.endsWith('19'))).toMatchObject({
    previous: '100',
    current: '0',
    difference: '-100',
    changePct: '-1',
  });
  const { items } = await owner.call('analiz.karsilastirma', { runId });
  // The account that moved most comes first: 102 rose by 110, 100 fell by 10. The pattern has the
  // typographic minus of displayed money, unlike the hyphen in the raw values above.
  expect(items.find(({ label }) => label.startsWith('10 '))?.comment).toMatch(
    /^102\b.* \+110,00 ₺; 100\b.* −10,00 ₺$/,
  );
});

test('balances aren’t compared with books that began without theirs', async () => {
  const { books, owner, run } = await testAnalyses();
  const balances = (amount: string) => [['102', amount] as const, ['500', '', amount] as const];
  await run(2024, balances('900'));
  const { id: runId, trialBalanceId } = await run(2025, balances('300'));
  // The mark is written to the stored trial balance after the run was made, so this also shows
  // that the views read it when called and not from the run's result.
  const sourceInfoJson = JSON.stringify({ held: { opening: null } });
  books.db.update(trialBalances).set({ sourceInfoJson }).where(eq(trialBalances.id, trialBalanceId)).run();
  const { totals, items } = await owner.call('analiz.karsilastirma', { runId });
  const { balance, notes } = await owner.call('analizGelismis.yatayDikey', { runId });
  // Both years have amounts, 900 and 300, but the totals, the items and the balance sheet rows
  // must each withhold the difference.
  expect([totals[0]?.difference.value, items[0]?.change, balance[0]?.difference]).toEqual([null, null, null]);
  expect(notes[0]).toContain('açılış kayıtları olmadığı için');
});

// Cost goes from 60 to 90, which is 30 more or 50%; gross profit goes from 40 to 10, which is 30
// less or 75%.
test('a cost that has grown is said to have grown', async () => {
  const { owner, run, companyId } = await testAnalyses();
  await run(2024, [
    ['102', '40'],
    ['621', '60'],
    ['600', '', '100'],
  ]);
  const { id: runId } = await run(2025, [
    ['102', '10'],
    ['621', '90'],
    ['600', '', '100'],
  ]);
  // The sign in the comment is that of the effect on the profit: a cost 30 higher shows as −30,00,
  // while the recipe says that the cost itself grew.
  const { recipe, items } = await owner.call('analiz.karsilastirma', { runId });
  // A total names the accounts of what stands above it.
  expect(items.find(({ label }) => label.startsWith('Brüt Satış Kârı'))?.comment).toMatch(
    /^621\b.* −30,00 ₺$/,
  );
  expect(recipe.slice(0, 2)).toEqual([
    'Satışların Maliyeti (-): 30,00 ₺ arttı (%50,0)',
    'Brüt Satış Kârı veya Zararı: 30,00 ₺ azaldı (%75,0)',
  ]);
  const params = { sirket: companyId, calistirma: runId };
  const first = await owner.call('degerlendirme.getir', { code: DONEM_KARSILASTIRMA_REPORT_CODE, params });
  expect(first.reason).toBeNull();
  // The recipe begins with the cost, but the summary must begin with the period's result, which
  // byWeight moves to the front.
  expect(first.degerlendirme?.dikkat[0]?.metin).toMatch(/^Dönem Net Kârı/);
});

// The last argument makes the second run one of six months. A profit of 40 in a full year and a
// loss of 40 in half a year stand side by side, and the report must refuse to weigh them.
test('results of periods of different length are not judged', async () => {
  const { owner, run } = await testAnalyses();
  await run(2024, [
    ['102', '40'],
    ['600', '', '40'],
  ]);
  const half = await run(
    2025,
    [
      ['300', '', '40'],
      ['632', '40'],
    ],
    6,
  );
  expect(await reportText(owner, DONEM_KARSILASTIRMA_REPORT_CODE, runReportParams(half))).toContain(
    'genel değerlendirme yapılamadı: Dönemlerin uzunluğu farklı',
  );
});

// These books have no income accounts left, just the net loss in 591, so the result can come only
// from the totals. The level must say that data are missing while the sentence still names both
// losses.
test('closed books are not called good for want of an income statement, and still tell their results', async () => {
  const { owner, run } = await testAnalyses();
  // Capital is raised by the loss to keep the books balanced: with a loss of 70, 500 and 70 in
  // debit meet 570 in credit.
  const closed = (year: number, loss: string) =>
    run(year, [
      ['102', '500'],
      ['500', '', String(500 + Number(loss))],
      ['591', loss],
    ]);
  await closed(2024, '20');
  const text = await reportText(
    owner,
    DONEM_KARSILASTIRMA_REPORT_CODE,
    runReportParams(await closed(2025, '70')),
  );
  expect(text).toMatch(/Düzey Veri eksik .*70,00 ₺ zarar; önceki dönem 20,00 ₺ zarar/);
});

// The loss shrinks from 80 (10 less 90) to 70 (20 less 90), which alone would look like progress.
// With debts of 900 against assets of 10 no level may be given, though the loss is still told.
test('a smaller loss is no good level for a company whose debts exceed its assets', async () => {
  const { owner, run } = await testAnalyses();
  // Account 580 carries the gap: for sales of 10 it is 810, so 10, 810 and 90 in debit meet 900
  // and 10 in credit.
  const losing = (year: number, sales: string) =>
    run(year, [
      ['102', '10'],
      ['320', '', '900'],
      ['580', String(800 + Number(sales))],
      ['600', '', sales],
      ['632', '90'],
    ]);
  await losing(2024, '10');
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: DONEM_KARSILASTIRMA_REPORT_CODE,
    params: runReportParams(await losing(2025, '20')),
  });
  expect(degerlendirme).toMatchObject({ duzey: null, yargi: expect.stringContaining('70,00 ₺ zarar') });
});

test('a comparison keeps the run that it was made with, and says that there is a newer one', async () => {
  const { owner, run } = await testAnalyses();
  const balances = (amount: string) => [['102', amount] as const, ['500', '', amount] as const];
  const { trialBalanceId } = await run(2024, balances('200'));
  const { id: runId } = await run(2025, balances('300'));
  // Asks anew at each call, so that the same run can be checked before and after other runs are
  // made.
  const told = async () => (await owner.call('analiz.karsilastirma', { runId })).periodBasis.notes.join();
  await owner.call('analiz.baslat', {
    trialBalanceId,
    jobId: 'aynı defter',
    acceptWarnings: true,
    warningReason: 'Deneme',
  });
  // Analysing the same trial balance again doesn't count as newer books. That second run takes a
  // number, however, which is why the new trial balance below is named as version 3.
  expect(await told()).not.toContain('daha yeni');
  await run(2024, balances('250'));
  expect(await told()).toContain('o dönemin daha yeni bir analizi var (sürüm 3)');
});
