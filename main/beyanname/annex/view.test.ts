/*
 * Checks through the handler `uyum.beyanname` which analysis of a corporate tax return a run
 * shows: the one stored with the run, one computed at the moment of the call, or none with a
 * reason. The tests work on their own books from `testAnalyses` and make a run from a few trial
 * balance lines. Where a return is wanted, `beyanname.kaydet` creates it with totals only and
 * `saveWithHistory` then adds the detail. The order of run, return and correction is the point of
 * most tests, because the view compares the time the return was last saved with the time the run
 * started.
 */
import { expect, test } from 'vitest';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import { D } from '#shared/money/decimal.ts';
import { BEYANNAME_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { wireJson } from '#shared/wire/worker-wire.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { declarations, trialBalances } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';

/**
 * The amounts fit together: a profit of 50.000 plus 12.345 of expenses that aren't accepted gives
 * the base of 62.345. A test that changes one of them makes the return deviate from that sum on
 * purpose.
 */
const RETURN: BeyannameMeta = {
  tur: 'kurumlar',
  ceyrek: null,
  years: [2025],
  usedYear: 2025,
  faaliyetKodu: null,
  ticariKar: D(50_000),
  ticariZarar: null,
  matrahIndirimeEsas: D(62_345),
  gecmisYilZarariMahsup: null,
  kkeg: D(12_345),
  kkegKalemleri: [],
  ortuluSermaye: null,
  yabanciPara: null,
};

test('a return that comes after the run is judged without a new one, if it has more than totals', async () => {
  const { books, owner, companyId, run } = await testAnalyses();
  // The lines balance, 150.000 against 100.000 + 50.000, and the 50.000 on account 600 is the
  // profit that `RETURN` states.
  const analysed = await run(2025, [
    ['102', '150000'],
    ['500', '', '100000'],
    ['600', '', '50000'],
  ]);
  // A function and not a value, because the same run is viewed again after each change to the
  // return.
  const view = () => owner.call('uyum.beyanname', { runId: analysed.id });
  expect(await view()).toMatchObject({
    available: false,
    reason: expect.stringContaining('beyannamesi yok'),
  });

  // The record holds totals but no detail yet, so the view still can't analyse it and only the
  // reason changes. Amounts here are in minor units: 62_345_00 is 62.345,00.
  const { id, version } = await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kurumlar',
    periodLabel: '2025',
    status: 'verildi',
    totals: { matrahMinor: 62_345_00 },
  });
  expect((await view()).reason).toContain('yalnız toplamlar');

  // The id and version from the call above make this an update of the same record. With the detail
  // present the view computes an analysis, although the run was made before there was a return.
  saveWithHistory(declarations, { id, version, detailJson: wireJson(RETURN) }, books.repo);
  expect(await view()).toMatchObject({
    available: true,
    run: { hasDeclaration: true },
    warnings: expect.arrayContaining([expect.stringContaining('bu çalıştırmadan sonra kaydedildi')]),
  });
  // The printed report is asked for the same run, so it has to find the late return as the screen
  // does.
  const report = { code: BEYANNAME_REPORT_CODE, params: runReportParams(analysed) };
  const {
    html: [html = ''],
  } = await owner.call('rapor.preview', { tur: 'rapor', ...report });
  // The `s` flag lets the dot cross line breaks, as the heading and the amount may stand on
  // different lines of the HTML.
  expect(html).toMatch(/Künye.*12\.345/s);
  // Its whole base is taxed at the general rate.
  expect(html).not.toContain('İndirimli kurumlar');
});

test('a sole trader is asked for no corporate tax return', async () => {
  const { owner, companyId, run } = await testAnalyses();
  const card = await owner.call('companies.get', { id: companyId });
  // The type changes before the run, and no return is saved. Only then does the view get as far as
  // asking whether the company owes this tax at all.
  await owner.call('companies.update', { ...card, companyType: 'SAHIS' });
  const { id } = await run(2025, [
    ['102', '100000'],
    ['500', '', '100000'],
  ]);
  const { reason } = await owner.call('uyum.beyanname', { runId: id });
  expect(reason).toMatch(/ kurumlar vergisi ödemez: /);
});

test('a return that was corrected after the run is judged as it stands now', async () => {
  const { books, owner, companyId, run } = await testAnalyses();
  const { id, version } = await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kurumlar',
    periodLabel: '2025',
    status: 'verildi',
    totals: { matrahMinor: 62_345_00 },
  });
  // Saved before the run this time, so the run can store its own analysis of the return. The new
  // version is kept, because the correction below must name it.
  const saved = saveWithHistory(declarations, { id, version, detailJson: wireJson(RETURN) }, books.repo);
  const { id: runId } = await run(2025, [
    ['102', '150000'],
    ['500', '', '100000'],
    ['600', '', '50000'],
  ]);
  const view = async () => JSON.stringify(await owner.call('uyum.beyanname', { runId }));
  // The lookahead rejects a warning only to the right of the amount. That is enough because
  // `viewOf` puts the warnings behind the sections.
  expect(await view()).toMatch(/12\.345,00(?!.*sonra kaydedildi)/);
  const corrected = { ...RETURN, kkeg: D(98_765) };
  // Only the clock differs from the other saves. The later time puts the return's last change
  // after the start of the run, which makes the view drop the stored analysis.
  const later = { ...books.repo, now: '2027-01-01T10:00:00.000Z' };
  saveWithHistory(declarations, { id, version: saved.version, detailJson: wireJson(corrected) }, later);
  expect(await view()).toMatch(/98\.765,00.*sonra kaydedildi/);
});

test('the analysis of an uploaded return says that it was corrected since', async () => {
  const { books, owner, companyId, run } = await testAnalyses();
  const filed = { companyId, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  const declaration = await owner.call('beyanname.kaydet', { ...filed, totals: { matrahMinor: 62_345_00 } });
  const { id, version } = declaration;
  saveWithHistory(declarations, { id, version, detailJson: wireJson(RETURN) }, books.repo);
  const { id: runId } = await run(2025, [
    ['102', '150000'],
    ['500', '', '100000'],
    ['600', '', '50000'],
  ]);
  // Makes the trial balance look as if it had been read from the return itself. With
  // `headerMetaJson` set, the view keeps the stored analysis whatever the time of the last save,
  // and `declarationId` tells it whose status to check.
  books.db
    .update(trialBalances)
    .set({ declarationId: id, headerMetaJson: wireJson(RETURN) })
    .run();
  const warned = async () =>
    (await owner.call('uyum.beyanname', { runId })).warnings.some((text) => text.includes('düzeltildi'));
  expect(await warned()).toBe(false);
  // The same company, kind and period are filed a second time. The linked return then counts as
  // corrected, and the view warns but goes on showing the stored amounts.
  await owner.call('beyanname.kaydet', { ...filed, totals: { matrahMinor: 98_765_00 } });
  expect(await warned()).toBe(true);
});

test('a return is judged by the rates of its fiscal year, which may end after a new tax has begun', async () => {
  const { books, owner, companyId, run } = await testAnalyses({ seeded: true });
  // The period begins in 2024 and ends in 2025, so the two years would give different rules. The
  // run and the return both go by 2024.
  books.periodOfDays(companyId, '2024-07-01', '2025-06-30');
  const analyse = () =>
    run(2024, [
      ['102', '150000'],
      ['500', '', '100000'],
      ['600', '', '50000'],
    ]);
  const before = await analyse();
  const { id, version } = await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kurumlar',
    periodLabel: '2024',
    status: 'verildi',
    totals: { matrahMinor: 62_345_00 },
  });
  saveWithHistory(declarations, { id, version, detailJson: wireJson(RETURN) }, books.repo);
  // Covers both ways to an analysis: the first run precedes the return and is computed now, the
  // second was made with the return in place.
  for (const { id: runId } of [before, await analyse()]) {
    const view = JSON.stringify(await owner.call('uyum.beyanname', { runId }));
    expect(view).toContain('Kurumlar vergisi oranı');
    expect(view).not.toContain('Asgari kurumlar');
  }
});

test('expenses that aren’t accepted are taxed beyond a loss only, and count for the minimum tax', async () => {
  const { books, owner, companyId, run } = await testAnalyses({ seeded: true });
  const { id: runId } = await run(2025, [
    ['102', '150000'],
    ['500', '', '100000'],
    ['600', '', '50000'],
  ]);
  const { id, version } = await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kurumlar',
    periodLabel: '2025',
    status: 'verildi',
    totals: { matrahMinor: 0 },
  });
  // Each case starts from `RETURN` and not from the case before it, so changes don't pile up.
  const detail = (meta: Partial<BeyannameMeta>) => wireJson({ ...RETURN, ...meta });
  const commentsOf = async (at: number, meta: Partial<BeyannameMeta>) => {
    // Every save raises the version by one, so the calls below must pass `version`, `version + 1`
    // and so on in exactly this order.
    saveWithHistory(declarations, { id, version: at, detailJson: detail(meta) }, books.repo);
    const { sections } = await owner.call('uyum.beyanname', { runId });
    return sections.flatMap(({ comments }) => comments).join('\n');
  };
  // 25 % of 12.345; 10 % of 62.345, of which the return taxes 20.000.
  const relieved = { matrahIndirimeEsas: D(20_000) };
  // 12.345 × 25 % = 3.086,25 and 62.345 × 10 % = 6.234,50. The minimum tax is reckoned on the
  // profit with the expenses added, not on the 20.000 left after reliefs.
  expect(await commentsOf(version, relieved)).toMatch(/6\.234,50.*3\.086,25 ₺ ek kurumlar/s);
  // The loss takes up the first 10.000 of the expenses: 12.345 − 10.000 = 2.345, and 25 % of that
  // is 586,25.
  const loss = { ticariKar: null, ticariZarar: D(10_000) };
  // 25 % of what is left of them after the loss.
  expect(await commentsOf(version + 1, loss)).toContain('586,25');
  // A loss of 90.000 swallows all 12.345, so nothing is left to tax.
  expect(await commentsOf(version + 2, { ...loss, ticariZarar: D(90_000) })).toContain(
    'ek kurumlar vergisi doğurmaz',
  );
  expect(await commentsOf(version + 3, { kkeg: D(0) })).not.toContain('Bu giderler');
  // A donation of the same amount was deducted from the profit again.
  expect(await commentsOf(version + 4, { matrahIndirimeEsas: D(50_000) })).toContain('en çok 3.086,25');
});
