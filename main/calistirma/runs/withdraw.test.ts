/*
 * Checks what withdrawing an analysis undoes: the run itself, its findings, later runs that were
 * measured by it and the state of saved reports. `scene` supplies a company with two periods, and
 * its `analyse` loads rows and analyses them in one go. The tests mostly compare the lists of runs
 * and findings before and after, so the order of analyses within a test decides what is expected.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { BANK_COVENANTS_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { turetmeKuyruguOf } from '../derivation/queue/queue.ts';

/**
 * Both sets of rows balance: 1.500 on each side in SOUND and 350 in IN_DEBT.
 */
const row = (accountCode: string, debit: string, credit = '') => ({ accountCode, debit, credit });
const SOUND = [row('100', '900'), row('500', '', '500'), row('600', '', '1.000'), row('620', '600')];
/** Owes more than it has: its analysis needs the user's acceptance, and has findings. */
const IN_DEBT = [row('100', '100'), row('320', '', '300'), row('500', '', '50'), row('580', '250')];

/**
 * `turetme` turns on the background derivation, which stays off unless a test is about it.
 */
async function scene({ turetme = false } = {}) {
  const core = await testCore({ turetme });
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const owner = await core.signedIn('sahip');
  const periods = new Map([2024, 2025].map((year) => [year, books.period(companyId, year).id]));
  let minute = 0;
  async function analyse(year: number, rows: typeof SOUND) {
    // Every analysis gets a minute of its own, 09:01, 09:02 and so on, so their order in time is
    // definite. The minute also makes the job id unique.
    core.setNow(`2026-01-15T09:${String(++minute).padStart(2, '0')}:00.000Z`);
    const place = { companyId, periodId: periods.get(year) ?? '' };
    const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { ...place, rows });
    // Sent with sound rows too, so one helper serves both kinds.
    const accepted = { acceptWarnings: true, warningReason: 'Bilinen durum' };
    return owner.call('analiz.baslat', { trialBalanceId, jobId: `a-${minute}`, ...accepted });
  }
  // Renders a run as period, number and the run it was measured by, such as '2025/1 2024 · sürüm
  // 2', or null at the end if there was none.
  const runs = async () =>
    (await owner.call('analiz.calistirmalar', { companyId })).map(
      ({ periodLabel, runNo, prevRunLabel }) => `${periodLabel}/${runNo} ${prevRunLabel}`,
    );
  // Covers 2024 only, the period in which the tests withdraw. Sorting makes two lists comparable
  // whatever order they arrive in.
  const findings = async () => {
    const { items } = await owner.call('bulgu.liste', {
      companyId,
      periodId: periods.get(2024),
      statuses: ['acik', 'kabul', 'cozuldu'],
    });
    return items.map(({ title, status }) => `${title} ${status}`).sort();
  };
  return { core, owner, companyId, analyse, runs, findings };
}

test('a withdrawn analysis is met nowhere, and the version before it counts again', async () => {
  const { core, owner, companyId, analyse, runs, findings } = await scene();
  const right = await analyse(2024, SOUND);
  // Taken before the wrong analysis, to be compared with the findings after its withdrawal.
  const found = await findings();
  const wrong = await analyse(2024, IN_DEBT);
  const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['oran'] });
  expect(new Set(items.map(({ basis }) => basis))).toEqual(new Set(['Genel eşik']));
  // This run is measured by the wrong 2024 version, so the withdrawal has to reach it as well.
  await analyse(2025, SOUND);
  expect(await runs()).toEqual(['2025/1 2024 · sürüm 2', '2024/2 null', '2024/1 null']);
  expect(await findings()).not.toEqual(found);

  // The version has to be that of the run as the user saw it.
  const order = { runId: wrong.id, version: wrong.version, reason: 'Başka şirketin mizanı' };
  // The clerk may see all companies, so the refusal is about the right to withdraw and not about
  // access to this company.
  const clerk = await core.signedIn('finans', { allCompanies: true });
  await expect(clerk.call('analiz.geriCek', order)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  expect(await owner.call('analiz.geriCek', order)).toMatchObject({ current: { id: right.id } });

  // 2025 was analysed again by the withdrawal: run 2, measured by version 1 of 2024, stands in
  // place of the run that relied on version 2.
  expect(await runs()).toEqual(['2025/2 2024 · sürüm 1', '2024/1 null']);
  expect(await findings()).toEqual(found);
  await expect(owner.call('analiz.ozet', { runId: wrong.id })).rejects.toMatchObject({ code: 'BULUNAMADI' });
  const { trialBalanceId } = wrong;
  expect(await owner.call('analizYukleme.taslak', { trialBalanceId })).toMatchObject({
    lines: [],
    trialBalance: { status: 'reddedildi' },
  });
  // Leaves out the first entry. The other two are the trial balances of 2024: the withdrawn one is
  // rejected and empty, the first one still analysed.
  const [, ...drafts] = await owner.call('analizYukleme.liste', { companyId });
  expect(drafts.map(({ status }) => status)).toEqual(['reddedildi', 'analiz_edildi']);
});

test('the only analysis of a period leaves nothing behind, and its saved report says so', async () => {
  const { core, owner, companyId, analyse, runs, findings } = await scene();
  const { id: runId, version } = await analyse(2024, IN_DEBT);
  // Makes sure there are findings to lose; otherwise the empty list at the end would prove
  // nothing.
  expect(await findings()).not.toEqual([]);
  core.shell.picks.push([join(testFolder(), 'tablolar.html')]);
  const report = { code: FINANCIAL_STATEMENTS_REPORT_CODE, params: { sirket: companyId } };
  await owner.call('rapor.generate', { ...report, format: 'html' });
  const saved = () => owner.call('rapor.history', { companyId });
  expect(await saved()).toMatchObject([{ analysisWithdrawn: false }]);
  // No earlier version takes over, hence null.
  expect(await owner.call('analiz.geriCek', { runId, version, reason: 'Yanlış dosya' })).toMatchObject({
    current: null,
  });
  // The saved report stays in the history and is marked there.
  expect(await saved()).toMatchObject([{ analysisWithdrawn: true }]);
  expect(await runs()).toEqual([]);
  expect(await findings()).toEqual([]);
});

test('a saved report hears of its period’s next analysis, and one of an older version says so', async () => {
  const { core, owner, companyId, analyse } = await scene();
  const { id: calistirma } = await analyse(2024, IN_DEBT);
  const code = FINANCIAL_STATEMENTS_REPORT_CODE;
  const covenant = { name: 'Likidite', metricCode: 'CARI_ORAN', operator: '>=', threshold: '1' } as const;
  await owner.call('covenants.create', { companyId, ...covenant });
  // Some reports tell of the latest analysis without being about one.
  for (const saved of [code, BANK_COVENANTS_REPORT_CODE]) {
    core.shell.picks.push([join(testFolder(), 'rapor.html')]);
    await owner.call('rapor.generate', { code: saved, params: { sirket: companyId }, format: 'html' });
  }
  // Gives three answers: whether each of the two saved reports has been overtaken, and whether a
  // report made now on the older run mentions version 2. One new analysis has to turn all three
  // from false to true.
  const state = async () => [
    ...(await owner.call('rapor.history', { companyId })).map(({ analysisRenewed }) => analysisRenewed),
    (await reportText(owner, code, { sirket: companyId, calistirma })).includes('son analizi 2. sürüm'),
  ];
  expect(await state()).toEqual([false, false, false]);
  await analyse(2024, SOUND);
  expect(await state()).toEqual([true, true, true]);
});

test('what the program found by itself meanwhile goes as well', async () => {
  const { core, owner, analyse, findings } = await scene({ turetme: true });
  // Waits until the derivation queue is idle. Findings read earlier could still change, and the
  // comparisons would depend on timing.
  const settled = () => turetmeKuyruguOf(core.database.db)?.bosta();
  await analyse(2024, SOUND);
  await settled();
  const found = await findings();
  const { id: runId, version } = await analyse(2024, IN_DEBT);
  await settled();
  expect(await findings()).not.toEqual(found);
  await owner.call('analiz.geriCek', { runId, version, reason: 'Yanlış dosya' });
  // The withdrawal may set off derivation again, so the findings are read only once that is done.
  await settled();
  expect(await findings()).toEqual(found);
});
