/*
 * Drives the export incentive handlers, and the tax suggestions, reports and alerts that read the
 * same records, through a test core whose clock stands at 20 May 2026. Each test builds its own
 * company with exporter(), saves records as the signed-in owner and then reads a view, a report or
 * a suggestion back. Saves and status changes hand on id and version, so the calls of a test
 * depend on their order. Inputs are in minor units, so 1_000_00 is 1,000.00, while figures come
 * back as decimal strings such as '800'.
 */
import { expect, test } from 'vitest';
import { IHRAC_REPORT_CODE, type IhracTarget } from '#shared/tesvik/ihracat/values.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { banks, companies, destekProjects } from '../../db/schema/index.ts';
import { insertTaxCalendarRows, listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { scanGirisAlerts } from '../girisim/alerts.ts';

/**
 * The fixed clock decides several cases below: a transfer dated 2026-05-21 lies one day ahead of
 * it, one of 2026-05-04 is already past.
 */
async function exporter() {
  const core = await testCore({ now: '2026-05-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Takes what a save returned as it is, since only id and version are read from it. Archiving is
  // the default, and restoring needs 'aktif' spelled out.
  const setStatus = (
    target: IhracTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) => owner.call('ihrac.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  return { core, owner, companyId, setStatus };
}

/**
 * toMatchObject compares arrays by length as well, so this matches an error with exactly one
 * issue, at the given path. A second issue would fail the test.
 */
const atField = (path: string) => ({ details: { issues: [expect.objectContaining({ path })] } });

test('an exported service enters the year’s deduction once its earnings are home', async () => {
  const { core, owner, companyId, setStatus } = await exporter();
  const service = {
    companyId,
    label: 'Fatura 7',
    taxYear: 2025,
    invoiceOn: '2025-03-01',
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    transferDeadline: '2026-04-30',
  } as const;
  // Fields in `more` win over the base service, and passing id and version turns the call from a
  // new row into a correction.
  const save = (more: object) => owner.call('ihrac.hizmetKaydet', { ...service, ...more });
  // The invoice is of March 2025, so 2024 can't be its tax year while no fiscal period says
  // otherwise.
  await expect(save({ taxYear: 2024 })).rejects.toMatchObject(atField('taxYear'));
  // An amount brought home needs the day it came.
  await expect(save({ transferredMinor: 5 })).rejects.toMatchObject(atField('transferredOn'));
  // Earning and transfer are equal here, which leaves the date, one day after the test's clock, as
  // the sole thing to refuse.
  const earned = { earningMinor: 5, transferredMinor: 5 };
  await expect(save({ ...earned, transferredOn: '2026-05-21' })).rejects.toMatchObject(
    atField('transferredOn'),
  );
  // A transfer of zero needs no date. The row is then corrected under the same id, and `saved`
  // carries the newer version that archiving asks for further down.
  const { id, version } = await save({ earningMinor: 1_000_00, transferredMinor: 0 });
  const saved = await save({
    id,
    version,
    earningMinor: 1_000_00,
    transferredMinor: 1_000_00,
    transferredOn: '2025-06-01',
  });
  // Earnings of 5,000.00 leave room for the whole deduction: 80% of the 1,000.00 brought home is
  // 800, and a quarter of that is the tax effect of 200.
  const read = () => owner.call('ihrac.hizmet', { companyId, year: 2025, corporateEarningsMinor: 5_000_00 });
  expect(await read()).toMatchObject({
    rows: [{ decision: 'uygun' }],
    deduction: { value: '800' },
    taxEffect: { value: '200', status: 'tahmini' },
  });
  const text = await reportText(owner, IHRAC_REPORT_CODE, { sirket: companyId });
  for (const part of ['Ada 2025', '800,00', 'Sonraki adımlar']) expect(text).toContain(part);
  // An archived row moves from rows to archived and takes its 800 out of the deduction, so the
  // figures below start from zero again.
  await setStatus('hizmet-satiri', saved);
  expect(await read()).toMatchObject({ rows: [], archived: [{ id: saved.id }], deduction: { value: '0' } });

  // Who brought his earnings home within an extension of the return was in time.
  const late = { transferDeadline: null, transferredOn: '2026-05-04' };
  await save({ label: 'Fatura 8', earningMinor: 500_00, transferredMinor: 500_00, ...late });
  expect(await read()).toMatchObject({ rows: [{ decision: 'transfer_eksik' }] });
  // The first corporate tax row from 2026 on serves as a template. Its copy, with source 'GIB' and
  // 5 May as due date, stands for the extension.
  const [due] = listTaxCalendar(core.database.db, { taxType: 'Kurumlar vergisi', from: '2026-01-01' });
  if (!due) throw new Error('Beyannamenin son günü takvimde yok.');
  insertTaxCalendarRows(core.database.db, [{ ...due, source: 'GIB', dueDate: '2026-05-05' }]);
  // No service was saved in between, so the decision is worked out at reading time. The transfer
  // of 4 May now falls before 5 May, and 80% of 500.00 gives 400.
  expect(await read()).toMatchObject({ rows: [{ decision: 'uygun' }], deduction: { value: '400' } });

  // A fiscal year from July holds the invoices of the next spring.
  const spring = { invoiceOn: '2026-03-10' };
  await expect(save(spring)).rejects.toMatchObject(atField('taxYear'));
  const july = { startDate: '2025-07-01', endDate: '2026-06-30' };
  // The period named 2025 runs until 30 June 2026 and so covers the invoice of 10 March 2026. The
  // same save that was refused two steps earlier now passes.
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...july });
  expect(await save(spring)).toMatchObject(spring);
});

test('a tax form says why exported services and capital in startups take nothing off the earnings yet', async () => {
  const { owner, companyId } = await exporter();
  const reason = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 })).reason;
  // Checked before anything is saved, so that the match at the end can only come from the two
  // records added in between.
  expect(await reason()).not.toMatch(/Hizmet ihracatı|Girişime/);
  // Has earnings but neither a transfer nor an invoice date, so there is income to mention and
  // nothing to deduct yet.
  await owner.call('ihrac.hizmetKaydet', {
    companyId,
    label: 'Beklenen',
    taxYear: 2025,
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 1_000_000_00,
  });
  await owner.call('giris.finansmanKaydet', {
    companyId,
    dealKind: 'yatirimci_indirimi',
    label: 'Robotik',
    phase: 'kapandi',
    deductionRoute: 'teknogirisim_sermaye',
    investorTaxpayer: 'kurum',
    capitalPaidMinor: 400_000_00,
    capitalPaidOn: '2025-03-02',
  });
  // One pattern for both sentences also fixes their order, the service before the capital. As the
  // dot matches no line break, the two must stand on one line.
  expect(await reason()).toMatch(/Hizmet ihracatı var, ama .* Girişime sermaye konmuş, ama/);
});

test('a corporate tax form is offered the year’s deduction, on whatever day it is asked', async () => {
  const { core, owner, companyId } = await exporter();
  const service = {
    companyId,
    taxYear: 2025,
    invoiceOn: '2025-03-01',
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 1_000_00,
  } as const;
  // Kept apart from the service so that one row can be saved with its money home and another,
  // 'Beklenen', still waiting for it.
  const home = { transferredMinor: 1_000_00, transferredOn: '2025-06-01' };
  await owner.call('ihrac.hizmetKaydet', { ...service, ...home, label: 'Gelen' });
  await owner.call('ihrac.hizmetKaydet', { ...service, label: 'Beklenen' });
  const right = { title: 'Motor', ipType: 'patent', stage: 'tescilli', holder: 'sirket' } as const;
  const known = { registeredOn: '2022-01-02', protectionEndsOn: '2042-01-02', argeInTurkey: 'evet' } as const;
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', {
    companyId,
    ...right,
    ...known,
    tgbOverlap: 'hayir',
  });
  // Without `as const` the kind widens to string, which is why the calls spell out 'lisans' once
  // more after the spread.
  const licence = { incomeOn: '2025-04-01', kind: 'lisans', amountMinor: 200_00, attributedMinor: 200_00 };
  await owner.call('giris.ipGelirKaydet', { companyId, assetId, ...licence, kind: 'lisans' });
  // Two suggestions share this one key, so the filter returns a list and the position in it tells
  // them apart.
  const offered = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 })).alanlar.filter(
      ({ key }) => key === 'asgaridenDusulemeyenIstisnalar',
    );
  // The licence income of 200.00 gives 100 by itself. The second suggestion adds the 800 of the
  // service that came home, 900 together, and the waiting service adds nothing.
  const before = await offered();
  expect(before).toMatchObject([
    { figure: { value: '100' } },
    {
      label: expect.stringContaining('patent istisnası birlikte'),
      figure: { value: '900', status: 'kismi' },
    },
  ]);
  // Moving the clock on by half a year must leave the offer as it was, since it belongs to tax
  // year 2025 and not to the day of asking.
  core.setNow('2026-12-01T09:00:00.000Z');
  expect(await offered()).toEqual(before);

  // One invoice's earnings aren't taken off as a right's and as a service's.
  const invoice = { invoiceNo: 'EXP2025000000009', amountMinor: 1_000_00, label: 'Lisans' };
  // A further service of 1,000.00 adds its 800 to the combined offer, 900 + 800 = 1,700.
  await owner.call('ihrac.hizmetKaydet', { ...service, ...home, ...invoice });
  expect((await offered())[1]?.figure.value).toBe('1700');
  const documentRef = invoice.invoiceNo;
  // The licence income now carries the invoice number of that service. Its own 100 comes in and
  // the service's 800 drops out: 1,700 + 100 − 800 = 1,000.
  await owner.call('giris.ipGelirKaydet', { companyId, assetId, ...licence, kind: 'lisans', documentRef });
  expect((await offered())[1]?.figure.value).toBe('1000');
});

test('provisional tax says which services it leaves out for want of a date, and the last quarter has them all', async () => {
  const { core, owner, companyId } = await exporter();
  // Written straight to the table and without a where clause, so it changes each company in this
  // test's database, not just the new one.
  core.database.db.update(companies).set({ companyType: 'SAHIS', bookType: 'isletme' }).run();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const service = {
    companyId,
    label: 'Uygulama',
    taxYear: 2025,
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 1_000_00,
    transferredMinor: 1_000_00,
    transferredOn: '2025-03-05',
  } as const;
  // Saved without invoiceOn on purpose: the transfer date alone doesn't place the service in a
  // quarter.
  await owner.call('ihrac.hizmetKaydet', service);
  // The span says how far the book summary reaches, three months or the whole year, and with it
  // which quarter the suggestion is worked out for.
  const bookUntil = (span: '3ay' | 'yil') => {
    const sums = { salesMinor: 9_000_00, purchasesMinor: 0, expensesMinor: 0, otherIncomeMinor: 0 };
    const stock = { openingStockMinor: 0, closingStockMinor: 0 };
    return owner.call('defter.ozetKaydet', { companyId, periodId, span, ...sums, ...stock });
  };
  // Returns three things at once: the offered value, whether it is partial, and whether the reason
  // names the 800,00 ₺ left out as of 31.03.2025.
  const offered = async () => {
    const asked = { companyId, arac: 'geciciVergi', yil: 2025 } as const;
    const { alanlar, reason } = await owner.call('vergiHesap.oneriler', asked);
    const figure = alanlar.find(({ key }) => key === 'asgaridenDusulemeyen')?.figure;
    return [figure?.value, figure?.status === 'kismi', reason?.includes('800,00 ₺ indirim 31.03.2025')];
  };
  await bookUntil('3ay');
  // The undated service isn't offered for the first quarter, but the reason says so instead of
  // passing over it.
  expect(await offered()).toEqual([undefined, false, true]);
  await owner.call('ihrac.hizmetKaydet', { ...service, invoiceOn: '2025-03-01' });
  // The second, dated service counts with its 800. The figure stays partial because the first one
  // is still left out.
  expect(await offered()).toEqual(['800', true, true]);
  await bookUntil('yil');
  // Over the whole year the missing invoice date no longer matters, so both services count, 2 ×
  // 800 = 1600, and neither the partial mark nor the reason remains.
  expect(await offered()).toEqual(['1600', false, false]);
});

test('services without an invoice number are no copies of each other', async () => {
  const { owner, companyId } = await exporter();
  const service = {
    companyId,
    taxYear: 2025,
    invoiceOn: '2025-03-01',
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 1_000_00,
    transferredMinor: 1_000_00,
    transferredOn: '2025-06-01',
  } as const;
  // The two rows differ in nothing but their label. Equal dates and amounts must not make them
  // copies, so each brings its 800.
  for (const label of ['Birinci', 'İkinci']) await owner.call('ihrac.hizmetKaydet', { ...service, label });
  const { deduction } = await owner.call('ihrac.hizmet', {
    companyId,
    year: 2025,
    corporateEarningsMinor: null,
  });
  expect(deduction.value).toBe('1600');
});

test('rows of one invoice name each other across the years, and a waiting transfer is announced', async () => {
  const { core, owner, companyId } = await exporter();
  // The earnings of 450,000.00 exceed the invoice's 400,000.00, and two rows in different tax
  // years carry the same invoice number.
  const service = {
    companyId,
    serviceKind: 'yazilim',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
    earningMinor: 450_000_00,
    amountMinor: 400_000_00,
    invoiceNo: 'EXP2025000000007',
  } as const;
  const transferred = { transferredMinor: 450_000_00, transferredOn: '2026-01-05' };
  await owner.call('ihrac.hizmetKaydet', {
    ...service,
    ...transferred,
    label: 'İlk',
    taxYear: 2025,
    transferDeadline: '2026-04-30',
  });
  const { id } = await owner.call('ihrac.hizmetKaydet', {
    ...service,
    label: 'İkinci',
    taxYear: 2026,
  });
  const decisionOf = async (year: number) =>
    (await owner.call('ihrac.hizmet', { companyId, year, corporateEarningsMinor: null })).rows[0]?.decision;
  expect([await decisionOf(2025), await decisionOf(2026)]).toEqual(['uygun', 'dogrulanmali']);
  const report = await reportText(owner, IHRAC_REPORT_CODE, { sirket: companyId });
  // The lookbehind keeps just the percentages. 2025 deducts at 80%, as 1,000 giving 800 shows
  // above, so the %100 that comes first belongs to 2026.
  expect(report.match(/(?<=Hizmet ihracatı indirimi oranı )%\d+/g)).toEqual(['%100', '%80']);
  const issuesOf = async (year: number) =>
    (await owner.call('ihrac.hizmet', { companyId, year, corporateEarningsMinor: null })).rows[0]?.issues
      .map(({ message }) => message)
      .join(' ');
  // Each row names the other by label and year, so the clash shows whichever of the two years is
  // opened.
  expect(await issuesOf(2025)).toMatch(/İkinci \(2026\).*faturanın tutarını \(400\.000,00 ₺\) aşıyor/);
  expect(await issuesOf(2026)).toContain('İlk (2025)');
  // Nor is a patent's exempt income deducted once more without a word.
  const right = { title: 'Motor', ipType: 'patent', stage: 'tescilli', holder: 'sirket' } as const;
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', { companyId, ...right });
  const licence = { incomeOn: '2025-03-01', kind: 'lisans', amountMinor: 400_000_00 } as const;
  // Using the service's invoice number as the document of the licence income is what ties the
  // right to the export row.
  const documentRef = service.invoiceNo;
  await owner.call('giris.ipGelirKaydet', { companyId, assetId, ...licence, documentRef });
  expect(await issuesOf(2025)).toContain('"Motor" hakkının geliri (2025)');
  // The scan takes its day as an argument, so the core's clock stays where it is. The first row's
  // money came home, which leaves the second, 'İkinci', as the one to announce.
  const day = '2027-04-24';
  scanGirisAlerts(systemContext(core.database.db, `${day}T09:00:00.000Z`), day);
  expect(
    listUnresolvedAlerts(core.database.db, ['tesvik_sure']).map(({ entityId, title }) => [entityId, title]),
  ).toEqual([[id, expect.stringContaining('İkinci')]]);
});

test('support files form a chain without a circle, and keep what hangs on them', async () => {
  const { owner, companyId, setStatus } = await exporter();
  const save = (label: string, more: object = {}) =>
    owner.call('ihrac.destekKaydet', {
      companyId,
      label,
      scheme: 'fuar',
      regime: 'hizmet',
      limitMinor: 900_00,
      ...more,
    });
  const first = await save('Dosya A');
  // B names A as the file before it and carries its usage over, which links the limits of the two.
  const second = await save('Dosya B', { previousSupportId: first.id, carryDecision: 'devrediyor' });
  const { id, version } = first;
  // A would follow B while B follows A. The refused save leaves A at its old version, so `first`
  // can still be used for archiving below.
  await expect(save('Dosya A', { id, version, previousSupportId: second.id })).rejects.toMatchObject(
    atField('previousSupportId'),
  );
  const usage = await owner.call('ihrac.kullanimKaydet', {
    companyId,
    supportId: first.id,
    usedOn: '2026-01-05',
    amountMinor: 300_00,
  });
  // An empty input names no company. B has a limit of 900.00 and no usage of its own, yet 600
  // remain because the 300.00 used on A count against it.
  const { trade } = await owner.call('ihrac.destekler', {});
  expect(trade.find(({ support }) => support.id === second.id)).toMatchObject({
    remaining: { value: '600' },
  });

  // A has an active usage and an active successor. Either one blocks it, so both go to the archive
  // before A is tried again.
  await expect(setStatus('ticaret-destegi', first)).rejects.toMatchObject({ code: 'DOGRULAMA' });
  await setStatus('ticaret-destegi', second);
  await setStatus('ticaret-kullanimi', usage);
  await setStatus('ticaret-destegi', first);
  // Archiving raised the usage from version 1 to 2. The version is right, so the refusal comes
  // from its file being archived.
  await expect(setStatus('ticaret-kullanimi', { id: usage.id, version: 2 }, 'aktif')).rejects.toMatchObject({
    message: expect.stringContaining('önce dosyayı yeniden etkinleştirin'),
  });
});

test('national funding needs its decision; a rate needs its day; a refused or archived project counts in no total', async () => {
  const { owner, companyId, setStatus } = await exporter();
  const project = {
    companyId,
    label: 'Deniz',
    program: 'eureka',
    role: 'ortak',
    internationalStatus: 'secildi',
    nationalStatus: 'kabul',
  } as const;
  // A national status of 'kabul' must name the decision it rests on.
  await expect(owner.call('ihrac.uluslararasiKaydet', project)).rejects.toMatchObject(
    atField('nationalDecisionRef'),
  );
  // The decision reference is missing here too, yet the single issue expected is the one for the
  // rate's day.
  await expect(owner.call('ihrac.uluslararasiKaydet', { ...project, rate: '45' })).rejects.toMatchObject(
    atField('rateOn'),
  );
  const add = (eligibleCostMinor: number, rest: { internationalStatus?: 'reddedildi' } = {}) =>
    owner.call('ihrac.uluslararasiKaydet', {
      ...project,
      nationalDecisionRef: 'K-1',
      eligibleCostMinor,
      ...rest,
    });
  // Three projects: 100.00 that counts, 400.00 refused abroad and 200.00 archived at once. The
  // list shows all three, the total holds 100.00 alone, in EUR although no currency was entered.
  await add(100_00);
  await add(400_00, { internationalStatus: 'reddedildi' });
  await setStatus('uluslararasi-katilim', await add(200_00));
  const { intl, intlTotals } = await owner.call('ihrac.destekler', { includeArchived: true });
  expect([intl.length, intlTotals]).toEqual([3, [{ currency: 'EUR', totalMinor: 100_00, unknown: 0 }]]);
});

test('a record keeps the project and the bank that have closed since; no other one takes them', async () => {
  const { core, owner, companyId, setStatus } = await exporter();
  const repo = systemContext(core.database.db, '2026-05-20T09:00:00.000Z');
  const project = saveWithHistory(destekProjects, { companyId, code: 'P1', title: 'Oyun' }, repo);
  const bank = saveWithHistory(banks, { name: 'Deniz Bankası', shortName: 'Deniz' }, repo);
  const service = {
    companyId,
    label: 'Fatura 7',
    taxYear: 2025,
    serviceKind: 'yazilim',
    projectId: project.id,
    bankId: bank.id,
  } as const;
  const { id, version } = await owner.call('ihrac.hizmetKaydet', service);
  // Both were just created and so are at version 1. They close after the service has been linked
  // to them.
  saveWithHistory(destekProjects, { id: project.id, version: 1, status: 'arsiv' }, repo);
  saveWithHistory(banks, { id: bank.id, version: 1, status: 'arsiv' }, repo);
  const corrected = await owner.call('ihrac.hizmetKaydet', { ...service, id, version, earningMinor: 5_00 });
  await setStatus('hizmet-satiri', corrected);
  // Saving made version 1, the correction 2 and archiving 3. The number is written out because a
  // status change doesn't return one. Restoring also works with the closed links.
  await setStatus('hizmet-satiri', { id, version: 3 }, 'aktif');
  // The same fields without an id are a new record, for which closed links are refused. The
  // project is reported first, and the bank once the project is cleared.
  await expect(owner.call('ihrac.hizmetKaydet', service)).rejects.toMatchObject(atField('projectId'));
  await expect(owner.call('ihrac.hizmetKaydet', { ...service, projectId: null })).rejects.toMatchObject(
    atField('bankId'),
  );
});
