/*
 * Exercises the investment service through router calls as signed-in users, from saving and
 * versioning to reports, suggestions and printing. Each test builds its own surroundings with
 * testAnalyses, so no records pass from one to the next. Several tests share a pattern: save a
 * case on some figure, change the record behind that figure, and read the case again to see
 * whether its notes tell of the change. Expected amounts are worked out from small trial balances
 * or from the shared samples.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { BASE_FIELDS, recordOf } from '#shared/karar/tahmin/input.ts';
import type { AnalysisDraft } from '#shared/karar/yatirim/analysis/inputs.ts';
import * as samples from '#shared/karar/yatirim/analysis/samples.ts';
import { DECISION_TRIALS_REPORT_CODE, YATIRIM_LIST_REPORT_CODE } from '#shared/rapor/codes.ts';
import { listInvestmentCashflows } from '../../db/stores/karar/investment-cases.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testFolder } from '../../testing/test-core.ts';
import { STEADY } from '../../testing/test-forecast.ts';
import { reportText } from '../../testing/test-reports.ts';

const PROJECT = { kind: 'fizibilite', input: samples.YATIRIM_FIZIBILITE_ORNEK } as const;
const DCF = { kind: 'dcf', input: samples.YATIRIM_DCF_ORNEK } as const;

test('each save is a version with its own flows; tool, company and a stale version are refused', async () => {
  const { core, owner, companyId } = await testAnalyses();
  const request = { companyId, title: 'Yeni hat', analysis: PROJECT };
  const { id } = await owner.call('yatirim.kaydet', request);
  // The same project without scenarios, so that the second version must have fewer flows than the
  // first.
  const plain = { ...PROJECT, input: { ...PROJECT.input, scenario: null } };
  expect(await owner.call('yatirim.kaydet', { ...request, id, version: 1, analysis: plain })).toMatchObject({
    version: 2,
    scenario: null,
  });
  const flowsOf = (version: number) => listInvestmentCashflows(core.database.db, id, version);
  // Version 1 has the base flows and those of the other scenarios, version 2 the base alone. That
  // version 1 still counts 18 after the update shows that saving adds flows and replaces none.
  expect([flowsOf(1).length, flowsOf(2).length]).toEqual([18, 6]);
  // Amounts are in minor units: −1,050,000.00 is stored as −105000000. Period 0 is the opening
  // outlay, and kotu is one of the scenarios for which only the net flow is kept.
  expect(flowsOf(1)).toContainEqual(
    expect.objectContaining({ scenario: 'kotu', period: 0, amountMinor: -1_050_000_00 }),
  );

  // Starts from a request that would be accepted, with the current version 2, and spreads the
  // change last. Each refusal below therefore has one cause.
  const update = (change: object) => owner.call('yatirim.kaydet', { ...request, id, version: 2, ...change });
  await expect(update({ version: 1 })).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(update({ analysis: DCF })).rejects.toThrow('aracı değiştirilemez');
  await expect(update({ companyId: null })).rejects.toThrow('şirket değiştirilemez');
  // May read and create but not edit, so assertCanEdit must stop the update although the version
  // is right.
  const adder = await core.signedIn('personel', { permissions: ['read', 'create'], allCompanies: true });
  await expect(adder.call('yatirim.kaydet', { ...request, id, version: 2 })).rejects.toThrow("'Düzenleme'");
  // Two periods no longer agree with the rest of the sample's input, and the refusal must speak of
  // the net flows.
  await expect(
    update({ analysis: { ...PROJECT, input: { ...PROJECT.input, periodCount: 2 } } }),
  ).rejects.toThrow('net akışı');
});

test('a project of many months holds up no other call, and is saved whole', async () => {
  const { owner } = await testAnalyses();
  // Sixty monthly periods need 61 flows, because period 0 is the outlay: −100,000.00 first, then
  // 60 times 3,000.00.
  const netFlowsMinor = Array.from({ length: 61 }, (_, month) => (month ? 3_000_00 : -100_000_00));
  const input = { ...PROJECT.input, mode: 'net', periodUnit: 'ay', periodCount: 60, netFlowsMinor } as const;
  const answered: string[] = [];
  // Deliberately not awaited here. The list call below has to start while the project is still
  // being calculated, or the order of the answers would prove nothing.
  const saving = owner
    .call('yatirim.kaydet', { title: 'Tesis', analysis: { kind: 'fizibilite', input } })
    .finally(() => answered.push('tesis'));
  await owner.call('companies.list', {}).finally(() => answered.push('şirketler'));
  // All three parts are checked, since a save holds the result, the scenarios and the sensitivity
  // together.
  expect(await saving).toMatchObject({
    result: { periodCount: 60, errors: [] },
    scenario: { errors: [] },
    sensitivity: { errors: [] },
  });
  // The call that started second is answered first, so the long calculation did not block it.
  expect(answered).toEqual(['şirketler', 'tesis']);
});

test('a saved DCF stands beside the multiples, but not in another currency or for a stranger', async () => {
  const { core, books, owner, companyId } = await testAnalyses();
  // This case belongs to the company, while the next one has no company and is therefore open to
  // every user who can list cases. The stranger below must see the second and not the first.
  const { id: dcfCaseId } = await owner.call('yatirim.kaydet', { companyId, title: 'Ada', analysis: DCF });
  await owner.call('yatirim.kaydet', { title: 'Halka açık', analysis: DCF });
  // Changes only the currency of the multiples, with the same DCF case beside them.
  const multiples = (currency: string) => ({
    analysis: { kind: 'carpan', input: { ...samples.YATIRIM_CARPAN_ORNEK, currency, dcfCaseId } } as const,
  });
  const beside = await owner.call('yatirim.kaydet', { companyId, title: 'Emsal', ...multiples('TRY') });
  const dcfRow = expect.arrayContaining([expect.objectContaining({ kind: 'dcf', mid: '78330356.6' })]);
  expect(await owner.call('yatirim.hesapla', multiples('TRY'))).toMatchObject({ summary: dcfRow });
  // The DCF was saved in TRY, so in dollars its value is left out of the summary and a note names
  // its currency instead of mixing the two.
  const inDollars = await owner.call('yatirim.hesapla', multiples('USD'));
  expect(inDollars).not.toMatchObject({ summary: dcfRow });
  expect(inDollars.notes.join()).toContain('TRY cinsinden');

  // Has access to one other company only, so naming the first company's DCF by its id must fail
  // even inside an unsaved calculation.
  const stranger = await core.signedIn('yonetici', {
    allCompanies: false,
    companyIds: [books.company('BORA').id],
  });
  await expect(stranger.call('yatirim.hesapla', multiples('TRY'))).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  expect(await stranger.call('yatirim.liste', {})).toMatchObject([{ title: 'Halka açık' }]);
  // The case without a company uses the same DCF sample, hence the same 78,330,356.60 in the
  // stranger's report.
  expect(await reportText(stranger, YATIRIM_LIST_REPORT_CODE, {})).toContain('78.330.356,60');

  const notes = async () =>
    (await owner.call('yatirim.ayrinti', { id: beside.id })).case.result?.notes.join() ?? '';
  // Nothing has changed since the save, so the basis stored with the multiples still equals
  // today's.
  expect(await notes()).not.toContain('idi, bugün');
  const reason = 'Yanlış varsayım';
  // Archiving takes the DCF out of the active cases. basisOfCase then finds no equity value for
  // it, while the stored basis still has one, and the note reports the old amount as gone.
  await owner.call('yatirim.durum', { id: dcfCaseId, version: 1, status: 'arsiv', reason });
  expect(await notes()).toContain('78.330.356,60 ₺ idi, bugün kayıtlarda yok');
});

test('a trial of the investment check is reported, opens as a project, and is archived once', async () => {
  const { owner, companyId } = await testAnalyses();
  // At 10% the value is −1,000 + 1,320 ÷ 1.1 = −1,000 + 1,200 = 200, the npv expected below. Two
  // flows make one period after the opening one, so the report speaks of 2 and periodCount is 1.
  const inputs = { currency: 'USD', flowsMinor: [-1000_00, 1320_00], discountRate: '0.1' };
  const { id } = await owner.call('decisionTrials.save', {
    companyId,
    title: 'Depo',
    trial: { tool: 'yatirim', inputs },
  });
  expect(await reportText(owner, DECISION_TRIALS_REPORT_CODE, {})).toContain('2 dönemlik nakit akışı');
  expect(await owner.call('yatirim.liste', {})).toMatchObject([
    { source: 'eski', headline: { key: 'npv', figure: { value: '200' } } },
  ]);
  const archive = (version: number) =>
    owner.call('decisionTrials.setStatus', { companyId, id, version, status: 'arsiv', reason: 'Vazgeçildi' });
  await archive(1);
  // The second call carries the raised version, so it fails for the unchanged status and not for
  // an outdated version.
  await expect(archive(2)).rejects.toThrow('Kayıt zaten bu durumda.');
  expect(await owner.call('yatirim.liste', {})).toEqual([]);
  // An archived trial leaves the list but can still be opened by its id and source.
  expect((await owner.call('yatirim.ayrinti', { id, source: 'eski' })).case).toMatchObject({
    status: 'arsiv',
    currency: 'USD',
    result: { periodCount: 1, npv: { value: '200' } },
  });
});

test('suggestions come from the run, and say when a flow covers less than a year', async () => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true });
  // Rows are account, debit and credit; both sides come to 1,009. The last argument makes it a
  // six-month period.
  await run(
    2025,
    [
      ['102', '130'],
      ['120', '870'],
      // A deposit is no trade on credit, in the ratios neither.
      ['126', '9'],
      ['300', '', '100'],
      ['320', '', '600'],
      ['336', '', '9'],
      ['500', '', '50'],
      ['600', '', '250'],
    ],
    6,
  );
  const { suggestions } = await owner.call('yatirim.oneri', { companyId });
  const { label = '', figure: halfYear } = suggestions[0] ?? {};
  expect(label).toBe('Net satışlar (6 aylık, yıllıklandırılmadı)');
  // An accepted suggestion keeps its label and one source. The label is what carries the warning
  // about six months into the multiples, so it is passed on unchanged.
  const taken = (halfYear?.sources ?? []).slice(0, 1).map((source) => ({ field: 'sales', label, source }));
  const multiples = { ...samples.YATIRIM_CARPAN_ORNEK, suggestions: taken };
  const { notes } = await owner.call('yatirim.hesapla', { analysis: { kind: 'carpan', input: multiples } });
  expect(notes[0]).toContain(`yıllık sayıldı: ${label}`);
  // Equity is 50 + 250 of profit = 300, net debt 100 − 130 = −30, and working capital 870 − 600 =
  // 270 with both deposits of 9 left out. Debt weight is 100 ÷ (100 + 300) = 0.25.
  expect(Object.fromEntries(suggestions.map(({ field, figure }) => [field, figure.value]))).toMatchObject({
    netSales: '250',
    equity: '300',
    netDebt: '-30',
    workingCapital: '270',
    debtWeight: '0.25',
    taxRate: '0.25',
    reducedTaxRate: '0.24',
  });
});

test('a plan and a forecast that begin next year take its tax rates', async () => {
  const { core, owner, companyId } = await testAnalyses({ seeded: true });
  const productionRate = async () =>
    (await owner.call('yatirim.oneri', { companyId })).suggestions.find(
      ({ field }) => field === 'reducedTaxRate',
    )?.figure;
  // The production rate of 12.5% is not yet in force at the day looked at, so the figure is the
  // general rate less the cut, and the note announces the coming rate.
  expect(await productionRate()).toMatchObject({ value: '0.24', note: expect.stringContaining('%12,50') });
  // Six months after this day is 20 June 2027, by which time the separate production rate applies,
  // though the calendar still says 2026.
  core.setNow('2026-12-20T09:00:00.000Z');
  expect(await productionRate()).toMatchObject({ value: '0.125' });

  const change = { code: 'KV_ORANI', value: '0,3', validFrom: '2027-01-01', reason: 'Oran artıyor' };
  await owner.call('uyum.parametreDuzenle', change);
  const manual = { ...recordOf(BASE_FIELDS, () => 0), netSales: 1000_00 };
  const forecast = { companyId, base: 'elle', manual, yearCount: 1, assumptions: STEADY } as const;
  const rateAfter = async (startYear: number) =>
    Number((await owner.call('karar.forecastRun', { ...forecast, startYear })).kv.rate);
  // The forecast year follows the start year: 2025 leads to 2026 and the old 25%, 2026 to 2027 and
  // the new 30%.
  expect([await rateAfter(2025), await rateAfter(2026)]).toEqual([0.25, 0.3]);
  const company = await owner.call('companies.get', { id: companyId });
  // The update needs the company's current version, and each one raises it; that is why the second
  // call below passes version + 1.
  const noteOf = async (naceCode: string, version: number) => {
    await owner.call('companies.update', { ...company, naceCode, version });
    return (await owner.call('karar.forecastRun', { ...forecast, startYear: 2026 })).kv.note;
  };
  expect(await noteOf('25.11.01', company.version)).toContain('Sanayi sicil belgeli üretimin kazancı %12,5');
  expect(await noteOf('01.13.17', company.version + 1)).toContain('Zirai üretimin kazancı %12,5');
});

test('what was saved with the corporate tax rate hears of a new one', async () => {
  const { owner, companyId } = await testAnalyses({ seeded: true });
  const { suggestions } = await owner.call('yatirim.oneri', { companyId });
  // Takes only the tax rate, with its first source, just as a user would accept that single
  // suggestion.
  const taken = suggestions.flatMap(({ field, label, figure: { sources } }) =>
    field === 'taxRate' ? sources.slice(0, 1).map((source) => ({ field, label, source })) : [],
  );
  const input = { ...samples.YATIRIM_WACC_ORNEK, suggestions: taken };
  const { id } = await owner.call('yatirim.kaydet', {
    companyId,
    title: 'Ada',
    analysis: { kind: 'wacc', input },
  });
  const manual = { ...recordOf(BASE_FIELDS, () => 0), netSales: 1000_00 };
  const forecast = { companyId, name: 'Büyüme', startYear: 2025, yearCount: 1, assumptions: STEADY } as const;
  await owner.call('forecastScenarios.save', { ...forecast, base: 'elle', manual });
  // Reads the note of the case and the message of the forecast scenario together, since both rest
  // on the same rate and must react alike.
  const outdated = async () => {
    const saved = await owner.call('yatirim.ayrinti', { id });
    const [scenario] = await owner.call('forecastScenarios.list', { companyId });
    return [saved.case.result?.notes[0], scenario?.outdated];
  };
  expect(String(await outdated())).not.toContain('idi, bugün');
  const change = { code: 'KV_ORANI', value: '0,3', validFrom: '2026-01-02', reason: 'Oran arttı' };
  await owner.call('uyum.parametreDuzenle', change);
  // The optional zero accepts %25,0 as well as %25,00.
  const told = expect.stringMatching(/Kurumlar vergisi oranı %25,00? idi, bugün %30/);
  expect(await outdated()).toEqual([told, told]);
  const company = await owner.call('companies.get', { id: companyId });
  // A sole trader pays no corporate tax, so today's basis has no such rate at all, and the old one
  // is reported as gone rather than changed.
  await owner.call('companies.update', { ...company, companyType: 'SAHIS' });
  const untaxed = expect.stringMatching(/Kurumlar vergisi oranı %25,00? idi, bugün (yok|kayıtlarda yok)/);
  expect(await outdated()).toEqual([untaxed, untaxed]);
});

test('goods sold without their cost make no profit or equity that is suggested, and the forecast says so', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Sales of 1,000 are booked while goods of 900 still stand in stock with no cost against them,
  // so profit and equity would look too high.
  await run(2025, [
    ['102', '300'],
    ['153', '900'],
    ['320', '', '200'],
    ['600', '', '1000'],
  ]);
  const { suggestions, notes } = await owner.call('yatirim.oneri', { companyId });
  const fields = suggestions.map(({ field }) => field);
  // Equity, profit, working capital and the ratios built on them are absent. Financial debt stays
  // although no loan is booked, because a zero balance is still a known amount.
  expect(fields).toEqual(['netSales', 'financialDebt', 'netDebt', 'taxRate', 'reducedTaxRate']);
  expect(notes.join()).toContain('Satışların maliyeti kaydedilmediği için');
  const { varsayilanRunId: runId } = await owner.call('karar.forecastOptions', { companyId });
  const forecast = {
    companyId,
    base: 'analiz',
    runId,
    startYear: 2025,
    yearCount: 1,
    assumptions: STEADY,
  } as const;
  expect((await owner.call('karar.forecastRun', forecast)).warnings.join()).toContain('olduğundan yüksektir');
});

test('a saved case hears of the correction of an amount that it took from the accounts', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Each call analyses 2025 again with other sales; the saved case must follow the latest run of
  // the period, not the run it was filled from.
  const analysed = (sales: string) =>
    run(2025, [
      ['102', sales],
      ['600', '', sales],
    ]);
  await analysed('250');
  const { suggestions } = await owner.call('yatirim.oneri', { companyId });
  const { label, figure } = suggestions.find(({ field }) => field === 'netSales') ?? {};
  const [source] = figure?.sources ?? [];
  // Stops the test with a clear message and narrows the types for the input below.
  if (!label || !source) throw new Error('Öneri yok.');
  const input = { ...DCF.input, suggestions: [{ field: 'revenue', label, source }] };
  const { id } = await owner.call('yatirim.kaydet', {
    companyId,
    title: 'Ada',
    analysis: { kind: 'dcf', input },
  });
  const notes = async () => (await owner.call('yatirim.ayrinti', { id })).case.result?.notes.join() ?? '';
  expect(await notes()).not.toContain('artık kayıtlara uymuyor');
  // The same amount written differently. The basis compares formatted amounts, so this new run
  // must not raise a note.
  await analysed('250.00');
  expect(await notes()).not.toContain('artık kayıtlara uymuyor');
  await analysed('180');
  const changed = '2025 Net satışlar 250,00 ₺ idi, bugün 180,00 ₺';
  expect(await notes()).toContain(changed);
  // An unsaved multiples calculation resting on this DCF must hear of the correction too, one step
  // removed from the accounts.
  const multiples = { kind: 'carpan', input: { ...samples.YATIRIM_CARPAN_ORNEK, dcfCaseId: id } } as const;
  expect((await owner.call('yatirim.hesapla', { analysis: multiples })).notes.join()).toContain(changed);
});

test('a saved project hears that the WACC which it took as its target was saved anew', async () => {
  const { owner, companyId } = await testAnalyses();
  // Without old it creates a case; with an id and version it saves that case anew.
  const wacc = (riskFreeRate: string, old: object = {}) => {
    const input = { ...samples.YATIRIM_WACC_ORNEK, riskFreeRate };
    return owner.call('yatirim.kaydet', {
      ...old,
      companyId,
      title: 'Grup',
      analysis: { kind: 'wacc', input },
    });
  };
  const { id: waccId } = await wacc('0.24');
  // The table name is what leads casesUnder to the WACC case; the id alone would not be looked at.
  const source = {
    kind: 'hesap',
    id: waccId,
    label: 'WACC dosyası: Grup',
    table: 'investment_cases',
  } as const;
  const suggestions = [{ field: 'targetReturn', label: 'Hedef getiri (WACC)', source }];
  const analysis = { ...PROJECT, input: { ...PROJECT.input, targetReturn: '0.2976', suggestions } };
  const { id } = await owner.call('yatirim.kaydet', { companyId, title: 'Hat', analysis });
  const notes = async () => (await owner.call('yatirim.ayrinti', { id })).case.result?.notes.join() ?? '';
  expect(await notes()).not.toContain('idi, bugün');
  // A risk-free rate 20 points lower brings the cost of capital down by 12 points, from 29.76% to
  // 17.76%. The project itself is not saved again.
  await wacc('0.04', { id: waccId, version: 1 });
  expect(await notes()).toContain('sermaye maliyeti %29,76 idi, bugün %17,76');
});

test.each<[AnalysisDraft, string]>([
  [PROJECT, 'Senaryolar'],
  [DCF, 'Hassasiyet matrisi'],
  [{ kind: 'wacc', input: samples.YATIRIM_WACC_ORNEK }, 'WACC bileşenleri'],
  [{ kind: 'carpan', input: samples.YATIRIM_CARPAN_ORNEK }, 'Emsal B'],
  [{ kind: 'temettu', input: samples.YATIRIM_TEMETTU_ORNEK }, 'Kâr dağıtım kararı'],
  [{ kind: 'tahvil', input: samples.YATIRIM_TAHVIL_ORNEK }, 'Tahvil alışı'],
])('the sample of $kind previews unsaved and prints saved', async (analysis, heading) => {
  const { core, owner } = await testAnalyses();
  const {
    html: [html = ''],
  } = await owner.call('rapor.preview', { tur: 'ozel', kaynak: 'yatirim', girdi: { analysis } });
  expect(html).toContain(heading);
  // Values that were never filled in would show up in the page as these words.
  expect(html).not.toMatch(/undefined|NaN/);
  const { id } = await owner.call('yatirim.kaydet', { title: 'Örnek', analysis });
  const path = join(testFolder(), 'dosya.pdf');
  // Gives the shell the path to answer with when the print asks where to save.
  core.shell.picks.push([path]);
  await owner.call('yatirim.pdf', { id });
  // Read as latin1, since a PDF is binary; only its opening signature is checked.
  expect(readFileSync(path, 'latin1')).toMatch(/^%PDF/);
});
