/*
 * Drives analyses of trial balances through signed-in calls and checks what comes back: acceptance
 * of warnings, reuse of a check's results, run numbers, comparison with the year before, automatic
 * analysis and companies founded during the year. Most tests start from `company`, which builds a
 * fresh core with the periods 2024 and 2025 and loads drafts by hand entry. The two tests on
 * founding use `testAnalyses` and read the stored statements. Within a test the order of calls
 * matters, because each run or changed draft alters what the next call finds.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { analizRuntimeOf } from '../../belge/uploads/runtime.ts';
import { listStatements } from '../../db/stores/analiz/run-results.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { otomatikAnalizBekle } from './automatic.ts';

/**
 * Amounts are text in Turkish notation, so '1.000' is one thousand. The rows below balance: SHOP
 * has 900 + 600 in debit and 500 + 1.000 in credit, IN_DEBT has 350 on both sides.
 */
const row = (accountCode: string, debit: string, credit = '') => ({ accountCode, debit, credit });

/** Sells for 1.000 what cost 600, all in cash. */
const SHOP = [row('100', '900'), row('500', '', '500'), row('600', '', '1.000'), row('620', '600')];
/** Owes more than it has. */
const IN_DEBT = [row('100', '100'), row('320', '', '300'), row('500', '', '50'), row('580', '250')];

/** A company and a way to load its trial balances. */
async function company() {
  const core = await testCore();
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const owner = await core.signedIn('sahip');
  const periods = new Map([2024, 2025].map((year) => [year, books.period(companyId, year).id]));
  // `more` is spread last, so it can replace the SHOP rows or add a field such as `wizardId`. The
  // period comes from `year`, which has to be 2024 or 2025.
  const load = async (more: Partial<OperationInput<'analizYukleme.elleGiris'>> = {}, year = 2025) => {
    const place = { companyId, periodId: periods.get(year) ?? '' };
    return (await owner.call('analizYukleme.elleGiris', { ...place, rows: SHOP, ...more })).id;
  };
  const statusOf = async (trialBalanceId: string) =>
    (await owner.call('analizYukleme.taslak', { trialBalanceId })).trialBalance.status;
  return { core, owner, companyId, load, statusOf };
}

test('warnings stand in the way until the user accepts them with a reason', async () => {
  const { owner, load, statusOf } = await company();
  // These rows balance, so nothing blocks the analysis. Equity is 50 less a loss of 250, which is
  // the kind of result that only needs accepting.
  const trialBalanceId = await load({ rows: IN_DEBT });
  const control = await owner.call('analizYukleme.kontrol', { trialBalanceId, jobId: 'k' });
  expect(control).toMatchObject({ blocking: false, requiresAcceptance: true, previousRun: null });

  // A start without acceptance fails with the same reasons that the check listed, so a client can
  // show them without checking again.
  const start = { trialBalanceId, jobId: 'a' };
  await expect(owner.call('analiz.baslat', start)).rejects.toMatchObject({
    details: { requiresAcceptance: true, reasons: control.reasons, checks: control.reasons },
  });
  // Ticking the acceptance is not enough: with 'ok' as its reason the start is still refused.
  await expect(
    owner.call('analiz.baslat', { ...start, acceptWarnings: true, warningReason: 'ok' }),
  ).rejects.toThrow();
  // Refused starts leave the trial balance a draft, so the same id can be started again below.
  expect(await statusOf(trialBalanceId)).toBe('taslak');

  const warningReason = 'Sermaye artırımı sürüyor';
  expect(await owner.call('analiz.baslat', { ...start, acceptWarnings: true, warningReason })).toMatchObject({
    runNo: 1,
    warningsAccepted: true,
    warningReason,
  });
  expect(await statusOf(trialBalanceId)).toBe('analiz_edildi');
});

test('an analysis takes over what the check before it computed, unless something has changed since', async () => {
  const { owner, companyId, load } = await company();
  const trialBalanceId = await load();
  // The job's state tells where the results came from: a start that takes over a check never
  // computes as a job, so its id stays unknown ('yok'), while a computed one ends as 'bitti'.
  const stateOfRun = async (jobId: string) => {
    await owner.call('analiz.baslat', { trialBalanceId, jobId });
    return (await owner.call('analizIs.durum', { jobId })).state;
  };
  await owner.call('analizYukleme.kontrol', { trialBalanceId, jobId: 'k' });
  expect(await stateOfRun('a')).toBe('yok');
  // This second check is outdated on purpose. The 2024 run stored after it changes what 2025 is
  // compared with, so start 'c' has to compute afresh.
  await owner.call('analizYukleme.kontrol', { trialBalanceId, jobId: 'k' });
  const earlier = await load({}, 2024);
  await owner.call('analiz.baslat', { trialBalanceId: earlier, jobId: 'b' });
  expect(await stateOfRun('c')).toBe('bitti');
  // The runs are 'a' and 'c' for 2025 and 'b' for 2024. Checks add none.
  expect(await owner.call('analiz.calistirmalar', { companyId })).toHaveLength(3);
});

test('a run is measured by the year before, and tells so', async () => {
  const { core, owner, companyId, load } = await company();
  // 2024 has to be analysed first, or the 2025 run would find no earlier run to be measured by.
  await owner.call('analiz.baslat', { trialBalanceId: await load({}, 2024), jobId: 'a' });
  const run = await owner.call('analiz.baslat', { trialBalanceId: await load(), jobId: 'a' });
  expect(run).toMatchObject({
    periodLabel: '2025',
    runNo: 1,
    prevRunLabel: '2024 · sürüm 1',
    ratioCount: 28,
  });
  // With the 2024 run as its opening, 2025 can have a cash flow statement as well.
  expect(listStatements(core.database.db, run.id).map(({ type }) => type)).toContain('nakit_akim');
  expect(await owner.call('analiz.ozet', { runId: run.id })).toMatchObject({
    run,
    confidence: { score: run.confidenceScore, figure: { unit: 'puan' } },
    periodBasis: { summary: 'Açılış: 2024 · Karşılaştırma: 2024', notes: [], rerunSuggested: false },
  });
  const listed = await owner.call('analiz.calistirmalar', { companyId });
  expect(listed.map(({ periodLabel }) => periodLabel)).toEqual(['2025', '2024']);
});

test('a draft is analysed by itself once its wizard is closed; a start that waited for that gets its run', async () => {
  const { owner, load, statusOf, core } = await company();
  const trialBalanceId = await load({ wizardId: 'w' });
  // The wizard id ties the draft to its wizard, and closing that wizard is what sets off the
  // automatic analysis.
  const close = () => owner.call('analizYukleme.sihirbazKapat', { wizardId: 'w' });
  const start = (jobId: string) => owner.call('analiz.baslat', { trialBalanceId, jobId });
  await close();
  // This start returns the automatic run instead of adding one, hence number 1.
  expect(await start('a')).toMatchObject({ runNo: 1, startedByName: 'SAHIP' });
  expect(core.events).toContainEqual({
    event: 'veri.degisti',
    payload: expect.objectContaining({ turler: ['analiz', 'bulgu'] }),
  });
  expect(await statusOf(trialBalanceId)).toBe('analiz_edildi');
  // No automatic analysis is pending any more, so this start makes a run of its own.
  expect(await start('b')).toMatchObject({ runNo: 2 });

  // The wizard of this draft is never closed. Ending the session leads to its analysis too.
  const left = await load({ wizardId: 'x' });
  core.sessions.end('cikis');
  const runtime = analizRuntimeOf(core.router);
  // Without a runtime the expression is undefined and the expectation fails, so a missing runtime
  // can't pass unnoticed.
  expect(runtime && (await otomatikAnalizBekle(runtime, left))).toMatchObject({ durum: 'yenilendi' });
});

test('the first year of a company that was founded in it has a cash flow: it opened with nothing', async () => {
  const { owner, books, run } = await testAnalyses();
  const { id } = books.company('YEN');
  // The period begins on 12 May instead of 1 January, which marks the company as founded in it.
  books.periodOfDays(id, '2025-05-12', '2025-12-31');
  const balances = [
    ['102', '70'],
    ['253', '40'],
    ['500', '', '100'],
    ['600', '', '10'],
  ] as const;
  const { id: runId } = await run(2025, balances, 8, id);
  const { cashflow, periodBasis } = await owner.call('analiz.tablolar', { runId });
  // The totals are operations 10 (the profit), investment -40 (account 253), financing 100 (the
  // capital) and their sum 70, which is the closing balance of account 102 after an opening of
  // zero.
  const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM');
  expect(totals.map(({ current }) => Number(current.value))).toEqual([10, -40, 100, 70]);
  expect(periodBasis.openingPeriodLabel).toBe('12.05.2025 kuruluşu');
});

test('a company that was founded within its usual year has earned since then; one that may be new is asked', async () => {
  const { owner, companyId, run } = await testAnalyses();
  const balances = [
    ['102', '110'],
    ['500', '', '100'],
    ['600', '', '10'],
  ] as const;
  // Makes a run and returns its period basis together with the period label the statements show.
  const basisOf = async (...of: Parameters<typeof run>) => {
    const { run: told, periodBasis } = await owner.call('analiz.tablolar', { runId: (await run(...of)).id });
    return { ...periodBasis, label: told.periodLabel };
  };
  const isNew = 'kurulmuş olabilir';
  // The extra rows add 1 to both sides. A profit from earlier years on account 570 shows that the
  // company is older than 2025, so the question is not raised.
  expect(await basisOf(2025, [...balances, ['570', '', '1'], ['153', '1']])).toMatchObject({
    periodMonths: 12,
    summary: expect.not.stringContaining(isNew),
  });
  // Without that row capital and this year's sales explain everything, so the company might be
  // new.
  expect((await basisOf(2025, balances)).summary).toContain(isNew);
  // Once the founding date is on record, the same balances count from 15 October: three months,
  // and 3/12 of 365 days is 91,25.
  const payload = { foundedOn: '2025-10-15' };
  await owner.call('denetim.yanitKaydet', { companyId, kind: 'profil', periodLabel: 'genel', payload });
  expect(await basisOf(2025, balances)).toMatchObject({
    label: '2025',
    periodMonths: 3,
    summary: 'Açılış: 15.10.2025 kuruluşu · Karşılaştırma: yok · 3 aylık hesap dönemi (91,25 gün)',
  });
});
