/*
 * Tests KPI alarms through the calls a user makes: a threshold is added, small trial balances are
 * analysed, and the resulting alerts and findings are read back. Every test starts from watched(),
 * which supplies one threshold and helpers that move the ratio by changing the cash. Changes
 * outside an analysis, such as resuming a threshold or archiving a period, reach the alerts
 * through a scan, so those tests run one before they look.
 */
import { expect, test } from 'vitest';
import { TREND_KPI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { systemContext } from '../../db/history/save.ts';
import { raiseAlert } from '../../db/stores/bildirim/alerts.ts';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { recordKpiEvaluation } from '../../db/stores/denetim/kpi-alerts.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { kpiAlertScanner } from './evaluate.ts';

/** A company whose current ratio is watched for falling below 1,2. */
async function watched() {
  const { core, owner, companyId, run } = await testAnalyses();
  const kpi = await owner.call('kpiAlarm.ekle', {
    companyId,
    ratioCode: 'CARI_ORAN',
    operator: 'lt',
    threshold: '1.2',
  });
  const { db } = core.database;
  return {
    core,
    owner,
    companyId,
    kpi,
    db,
    run,
    // Debt stays at 100.000, so the current ratio is cash divided by 100.000: 119.000 gives 1,19
    // and 120.000 gives exactly 1,2. Equity takes the difference, which keeps debit and credit
    // equal.
    analyse: (cash: number, year = 2025) =>
      run(year, [
        ['102', String(cash)],
        ['320', '', '100000'],
        ['500', '', String(cash - 100_000)],
      ]),
    // Alerts come newest first, which the tests that expect an open one before a closed one rely
    // on. Findings are narrowed to those from KPI alarms, since an analysis may record others.
    state: async () => ({
      alerts: (await owner.call('kpiAlarm.gecmis', { companyId })).map(({ status }) => status),
      findings: listBulgular(db, { sourceTypes: ['kpi'] }, { limit: 9, offset: 0 }).rows.map(
        ({ status }) => status,
      ),
    }),
  };
}

test('a breach opens one alert and one finding, which a value on the threshold closes', async () => {
  const { owner, companyId, analyse, state } = await watched();
  await analyse(119_000);
  // A second breach of the same period, now at 1,18, must join the open alert instead of adding
  // another.
  await analyse(118_000);
  expect(await state()).toEqual({ alerts: ['acik'], findings: ['acik'] });
  // The operator is "lt", and 1,20 is not less than 1,2, so the breach is over.
  await analyse(120_000);
  expect(await state()).toEqual({ alerts: ['kapandi'], findings: ['cozuldu'] });
  // The version is still 1 after three evaluations: recording a measurement doesn't count as an
  // edit. The pattern allows for trailing zeros in the stored decimal.
  expect(await owner.call('kpiAlarm.liste', { companyId })).toMatchObject([
    { lastValue: expect.stringMatching(/^1\.20*$/), version: 1 },
  ]);
});

test('whoever closed an alarm hears of the next period that breaches it', async () => {
  const { owner, analyse, state } = await watched();
  await analyse(119_000);
  const { items } = await owner.call('bildirim.list', {});
  const { id = '', version = 0 } = items.find(({ kind }) => kind === 'kpi') ?? {};
  await owner.call('bildirim.close', { id, version });
  // The same period breaches again, at 1,18, but its alarm was closed by hand and stays closed.
  await analyse(118_000);
  expect(await state()).toMatchObject({ alerts: ['kapandi'] });
  // A breach in 2026 is a new matter and opens an alert of its own beside the closed one.
  await analyse(118_000, 2026);
  expect(await state()).toMatchObject({ alerts: ['acik', 'kapandi'] });
});

test('closed books leave a breach as it was, and a ratio that no longer applies ends it', async () => {
  const { owner, companyId, run, state } = await watched();
  const margin = { companyId, ratioCode: 'BRUT_MARJ', operator: 'lt', threshold: '0.2' } as const;
  await owner.call('kpiAlarm.ekle', margin);
  // Both thresholds are breached: the current ratio is 115.000 / 100.000 = 1,15, and the gross
  // margin is (100.000 - 90.000) / 100.000 = 0,1 against a limit of 0,2.
  await run(2025, [
    ['102', '115000'],
    ['320', '', '100000'],
    ['500', '', '5000'],
    ['600', '', '100000'],
    ['621', '90000'],
  ]);
  expect(await state()).toEqual({ alerts: ['acik', 'acik'], findings: ['acik', 'acik'] });
  // Without debts there is no current ratio, and whatever was sold is in the result.
  await run(2025, [
    ['102', '15000'],
    ['500', '', '5000'],
    ['590', '', '10000'],
  ]);
  // One alarm ends and one stays. The current ratio has lost its meaning without debts, while the
  // margin is merely unknown because sales and costs were closed into the result. Sorting keeps
  // the order of the two out of the comparison.
  const { alerts, findings } = await state();
  expect([alerts.sort(), findings.sort()]).toEqual([
    ['acik', 'kapandi'],
    ['acik', 'cozuldu'],
  ]);
});

test('an old year that is analysed later leaves the alarm as it is', async () => {
  const { owner, companyId, analyse, state } = await watched();
  await analyse(119_000);
  // 2023 has a ratio of 1,5, which would end the breach if the latest analysis run counted instead
  // of the latest period.
  await analyse(150_000, 2023);
  expect(await state()).toEqual({ alerts: ['acik'], findings: ['acik'] });
  // The stored value must still be the 1,19 of 2025, not the 1,5 measured afterwards.
  expect(await owner.call('kpiAlarm.liste', { companyId })).toMatchObject([
    { lastValue: expect.stringMatching(/^1\.190*$/) },
  ]);
});

test('what the cash plan warns of is told to nobody as a KPI alarm', async () => {
  const { db, owner, companyId } = await watched();
  // The kind is the same as that of a KPI alarm; only the table it refers to differs, so the
  // history has to filter by both.
  const source = { kind: 'kpi', entityTable: 'cash_plan', entityId: companyId } as const;
  raiseAlert(systemContext(db, TEST_TIME), { ...source, companyId, severity: 'uyari', title: 'Nakit açığı' });
  expect(await owner.call('kpiAlarm.gecmis', { companyId })).toEqual([]);
});

test('the alert tells what is watched and measured now', async () => {
  const { core, owner, companyId, kpi, analyse } = await watched();
  // Scans first, so that the text is brought up to date, then cuts the measured part out of each
  // body: what stands between ") " and " oldu".
  const alerts = async () => {
    await core.yonetim.alerts.scan();
    const history = await owner.call('kpiAlarm.gecmis', { companyId });
    return history.map(({ body, status }) => [/(?<=\) ).*(?= oldu)/.exec(body ?? '')?.[0], status]);
  };
  await analyse(119_000);
  await analyse(118_000);
  expect(await alerts()).toEqual([['Cari Oran 1,18 kat', 'acik']]);
  // "1,20" would not be below the threshold.
  await analyse(119_900);
  expect(await alerts()).toEqual([['Cari Oran 1,199 kat', 'acik']]);
  await analyse(118_000);
  const change = { companyId, id: kpi.id, operator: 'lt', threshold: '0.2' } as const;
  // These books have no sales, so the gross margin has no value. The old measurement must be
  // cleared with the change, or 1,18 would pass for a margin.
  const changed = await owner.call('kpiAlarm.guncelle', { ...change, version: 1, ratioCode: 'BRUT_MARJ' });
  expect(changed).toMatchObject({ lastRunId: null, lastValue: null, lastTriggeredAt: null });
  // The alert of the former ratio is closed but keeps the text of what it had measured.
  expect(await alerts()).toEqual([['Cari Oran 1,18 kat', 'kapandi']]);
  await owner.call('kpiAlarm.guncelle', { ...change, version: 2, ratioCode: 'OZKAYNAK_ORANI' });
  // Equity is 18.000 of 118.000 in total, which is 15,3 % and below the limit of 0,2. The new
  // ratio opens its own alert, listed before the old one.
  expect((await alerts())[0]).toEqual(['Özkaynak Oranı %15,3', 'acik']);

  const [period] = await owner.call('periods.list', { companyId });
  if (!period) throw new Error('no period');
  const { id, version } = period;
  // Once its period is archived the breach has nothing to stand on, and the next scan closes the
  // alert that was still open.
  await owner.call('periods.bulkArchive', { items: [{ id, version }], reason: 'Yanlış açıldı' });
  expect((await alerts()).map(([, status]) => status)).toEqual(['kapandi', 'kapandi']);
});

test('the report names no breach that the alarm could not measure', async () => {
  const { owner, companyId, kpi, db, analyse } = await watched();
  await analyse(119_000);
  const breaches = async () => {
    const params = { sirket: companyId };
    const { degerlendirme } = await owner.call('degerlendirme.getir', {
      code: TREND_KPI_REPORT_CODE,
      params,
    });
    return degerlendirme?.dikkat.filter(({ metin }) => metin.includes('KPI eşiği aşıldı')).length;
  };
  expect(await breaches()).toBe(1);
  // Overwrites only the measured value. The trend still holds 1,19 for this run, so the report
  // would go on naming the breach if it looked at the trend alone.
  recordKpiEvaluation(db, kpi.id, { lastValue: null });
  expect(await breaches()).toBe(0);
});

test('pausing clears a breach at once, and the scanner finds it again when it is resumed', async () => {
  const {
    owner,
    companyId,
    kpi: { id },
    db,
    analyse,
    state,
  } = await watched();
  // Calls the scanner directly, because its return value, the number of breaches it raised, is
  // part of what is tested.
  const scan = () => kpiAlertScanner().scan(systemContext(db, '2099-01-01T00:00:00.000Z'), new Date(0));
  const change = { companyId, id, reason: 'Geçici karar' };
  await analyse(119_000);
  // The alert and the finding close with this call; the scan after it only shows that a paused
  // threshold raises nothing.
  await owner.call('kpiAlarm.durum', { ...change, version: 1, status: 'pasif' });
  expect(scan()).toBe(0);
  expect(await state()).toEqual({ alerts: ['kapandi'], findings: ['cozuldu'] });
  await owner.call('kpiAlarm.durum', { ...change, version: 2, status: 'aktif' });
  expect(scan()).toBe(1);
  // Resuming leads to a second alert, while there is still just one finding, open again.
  expect(await state()).toEqual({ alerts: ['acik', 'kapandi'], findings: ['acik'] });
});

test('a ratio that no run stores is refused, and the same threshold twice', async () => {
  const { owner, companyId } = await watched();
  // "1.20" is written differently from the stored "1.2" but is the same number, so comparing the
  // texts would let the twin through.
  const again = { companyId, ratioCode: 'CARI_ORAN', operator: 'lt', threshold: '1.20' } as const;
  await expect(owner.call('kpiAlarm.ekle', again)).rejects.toThrow('zaten var');
  await expect(
    owner.call('kpiAlarm.ekle', { companyId, ratioCode: 'DSCR', operator: 'lt', threshold: '1' }),
  ).rejects.toMatchObject({ code: 'DOGRULAMA' });
});
