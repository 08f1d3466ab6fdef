/*
 * Exercises the investment-incentive handlers end to end: saving, archiving and restoring records,
 * then reading the outcome through views, alerts, reports and tax suggestions. Each test builds
 * its own seeded core through `startup`, signs in as owner and works on a fresh company, so no
 * data passes between tests. Later steps depend on earlier ones, because a change must carry the
 * record's current version and many tests also move the core's clock. Amounts go in as minor
 * units, so `10_000_000_00` is 10,000,000.00, while views answer with decimal strings in whole
 * units such as '300000'.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { GIRIS_PATHS, GIRIS_REPORT_CODE, type GirisTarget } from '#shared/tesvik/girisim/targets.ts';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { estimatedQuarter } from '../../testing/test-provisional-tax.ts';
import { reportText } from '../../testing/test-reports.ts';
import { scanGirisAlerts } from './alerts.ts';

/**
 * The clock stands at 20 November 2026 unless a test moves it, and several due dates below are
 * chosen around that day. Options are spread last, so a test can switch on more of the core, as
 * the provisional tax test does with `turetme`.
 */
async function startup(options: { turetme?: boolean } = {}) {
  const core = await testCore({ now: '2026-11-20T09:00:00.000Z', seeded: true, ...options });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Archives unless told otherwise. The caller passes the record as it was last returned, or a
  // literal version once earlier changes have raised it.
  const setStatus = (
    target: GirisTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) => owner.call('giris.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  return { core, owner, companyId, setStatus };
}

/**
 * Matches a validation error that carries exactly one issue, on the given field; a second issue
 * would fail the match because the array's length counts.
 */
const atField = (path: string, message: string) => ({
  code: 'DOGRULAMA',
  message: expect.stringContaining(message),
  details: { issues: [expect.objectContaining({ path })] },
});

// Two duties with the same years and amount but different regimes can stand side by side, and one
// row of the centre has to mention both.
test('the obligations centre names each duty to invest that is still open', async () => {
  const { core, owner, companyId } = await startup();
  const year = { companyId, incomeYear: 2025, fundYear: 2026, sourceAmountMinor: 10_000_000_00 };
  await owner.call('giris.yukumlulukKaydet', { ...year, regime: 'tgb_4691', label: 'Teknokent 2025' });
  await owner.call('giris.yukumlulukKaydet', { ...year, regime: 'arge_5746', label: 'Ar-Ge 2025' });
  // The next-to-last day of the fund year: neither duty has an investment, and both can still be
  // met.
  core.setNow('2026-12-30T09:00:00.000Z');
  const { satirlar } = await owner.call('merkez.durum', { companyId });
  // The two lookaheads accept the labels in either order but demand both. A missing row yields
  // undefined, which fails the match too.
  expect(satirlar.find(({ kod }) => kod === 'girisim_sermayesi')?.aciklama).toMatch(
    /(?=.*Teknokent 2025:)(?=.*Ar-Ge 2025:)/,
  );
});

test('an obligation stands once for its years, and its investments follow it', async () => {
  const { core, owner, companyId, setStatus } = await startup();
  // At the 3 % rate that applies to income year 2025, 10,000,000.00 requires 300,000.00; the
  // amounts below are measured against that.
  const values = {
    companyId,
    regime: 'tgb_4691',
    label: '2025 istisnası',
    incomeYear: 2025,
    fundYear: 2026,
    sourceAmountMinor: 10_000_000_00,
  } as const;
  const first = await owner.call('giris.yukumlulukKaydet', values);
  // Saving without an id creates a record, so the same company, regime and years a second time is
  // a duplicate, reported on `fundYear`. Changing only that year, as the next save does, is enough
  // to be accepted.
  await expect(owner.call('giris.yukumlulukKaydet', values)).rejects.toMatchObject(
    atField('fundYear', 'zaten var'),
  );
  const other = await owner.call('giris.yukumlulukKaydet', { ...values, fundYear: 2027 });
  // Creates an investment by default; passing `id` and `version` in `more` turns the same call
  // into an edit.
  const invest = (obligationId: string, more: object = {}) =>
    owner.call('giris.yatirimKaydet', {
      companyId,
      obligationId,
      label: 'Fon payı',
      instrument: 'fon',
      eligibility: 'uygun',
      paidMinor: 120_000_00,
      paidOn: '2026-10-01',
      ...more,
    });
  // An amount stated as fulfilled must come with its basis, even when it is a single minor unit.
  await expect(invest(first.id, { fulfilledMinor: 1 })).rejects.toMatchObject(
    atField('fulfilledBasis', 'dayanağını'),
  );
  const made = await invest(first.id);
  // The edit names the other duty, yet the answer still carries the first one: the new label is
  // taken, while an existing investment stays with its duty.
  const moved = await invest(other.id, { id: made.id, version: made.version, label: 'Fon payı A' });
  expect(moved).toMatchObject({ obligationId: first.id, label: 'Fon payı A' });

  const view = await owner.call('giris.yukumluluk', { companyId });
  // Required 300,000 less the 120,000 paid leaves 180,000 short. The duty is still pending because
  // the fund year hasn't ended.
  expect(view.rows.find(({ obligation }) => obligation.id === first.id)).toMatchObject({
    status: 'bekliyor',
    required: { value: '300000' },
    shortfall: { value: '180000' },
    investments: [{ counted: true }],
  });
  // Both duties rest on income year 2025 and so on the same rate, which is listed once and not
  // once per duty.
  expect(view.params.filter(({ code }) => code === 'GIRISIM_YUKUMLULUK_ORANI')).toHaveLength(1);

  // The obligations centre isn't content with the record.
  const centre = async (day: string) => {
    // This moves the shared clock and leaves it there, which is why the test sets it back to
    // November after the last call.
    core.setNow(`${day}T09:00:00.000Z`);
    const { satirlar } = await owner.call('merkez.durum', { companyId });
    return satirlar.find(({ kod }) => kod === 'girisim_sermayesi');
  };
  expect(await centre('2026-10-01')).toMatchObject({ dikkat: false });
  const short = expect.stringContaining('180.000,00 ₺ eksik yatırıldı');
  expect(await centre('2027-01-01')).toMatchObject({ dikkat: true, aciklama: short });
  core.setNow('2026-11-20T09:00:00.000Z');

  // The scan gets its own context and day, so it doesn't depend on where the core's clock stands.
  const scan = (day: string) => scanGirisAlerts(systemContext(core.database.db, `${day}T09:00:00.000Z`), day);
  // The array is evaluated in order: nothing on 1 October, one new alert on 2 October, which is 90
  // days before 31 December 2026.
  expect([scan('2026-10-01').created, scan('2026-10-02').created]).toEqual([0, 1]);
  // Too little was invested in time: the deadline's passing settles nothing.
  scan('2027-01-01');
  const openAlerts = listUnresolvedAlerts(core.database.db, ['tesvik_sure']);
  expect(openAlerts.find(({ entityId }) => entityId === first.id)?.body).toContain(
    '180.000,00 ₺ eksik yatırıldı',
  );

  // A duty with an active investment can't be archived, so the investment has to go first. `moved`
  // is used for that because the edit raised the version and `made` is stale.
  await expect(setStatus('yukumluluk', first)).rejects.toMatchObject({
    message: expect.stringContaining('etkin yatırım'),
  });
  await setStatus('yatirim', moved);
  const archived = await owner.call('giris.yukumluluk', { companyId, includeArchived: true });
  // With its only investment archived the duty counts 0 instead of 120,000, but the row remains
  // visible and says why it was left out.
  expect(archived.rows.find(({ obligation }) => obligation.id === first.id)).toMatchObject({
    counted: { value: '0' },
    investments: [{ counted: false, reason: 'Arşivdeki satır hesaba alınmadı.' }],
  });
  // Saving and archiving investments didn't change the duty's own version, so the object from its
  // creation still serves.
  await setStatus('yukumluluk', first);
  await expect(invest(first.id)).rejects.toMatchObject(atField('obligationId', 'Arşivdeki yükümlülüğe'));
  // Archiving frees the duty's combination of years and regime, so the values refused earlier are
  // accepted now.
  await owner.call('giris.yukumlulukKaydet', values);
  // Its place is taken meanwhile.
  await expect(setStatus('yukumluluk', { id: first.id, version: 2 }, 'aktif')).rejects.toMatchObject(
    atField('fundYear', 'zaten var'),
  );
  // Version 3 comes from creation, edit and archiving. An investment can't become active again
  // while the duty it belongs to is archived.
  await expect(setStatus('yatirim', { id: made.id, version: 3 }, 'aktif')).rejects.toMatchObject({
    message: expect.stringContaining('Bağlı yükümlülük arşivde'),
  });

  // Fund year 2025 is already over on the test's clock, so this duty counts as missed from the
  // moment it is saved.
  const missed = await owner.call('giris.yukumlulukKaydet', { ...values, fundYear: 2025 });
  const headline = async () =>
    (await owner.call('giris.yukumluluk', { companyId, includeArchived: true })).headline;
  expect(await headline()).toContain('eksik yerine getirilmiş');
  await setStatus('yukumluluk', missed);
  // The archived duty is still requested through `includeArchived`, but the headline speaks only
  // for active records.
  expect(await headline()).not.toContain('eksik yerine getirilmiş');
});

// The rate follows the income year: 2022 gives 2 % and 2025 gives 3 %. Both the report's text and
// the view's parameters must list the two rates, sorted here so that their order doesn't matter.
test('screen and report name the legal values of each year’s duty', async () => {
  const { owner, companyId } = await startup();
  for (const incomeYear of [2022, 2025])
    await owner.call('giris.yukumlulukKaydet', {
      companyId,
      regime: 'tgb_4691',
      label: `${incomeYear} istisnası`,
      incomeYear,
      fundYear: incomeYear + 1,
      sourceAmountMinor: 10_000_000_00,
    });
  const text = await reportText(owner, GIRIS_REPORT_CODE, { sirket: companyId });
  expect(text.match(/(?<=Yükümlülük oranı )%\d/g)?.sort()).toEqual(['%2', '%3']);
  const { params } = await owner.call('giris.yukumluluk', { companyId });
  const rates = params.filter(({ code }) => code === 'GIRISIM_YUKUMLULUK_ORANI');
  expect(rates.map(({ value }) => value).sort()).toEqual(['0.02', '0.03']);
});

// A saved report is compared by its amounts. Events that leave them alone must not mark it as
// outdated, while a corrected source amount must.
test('a saved report of the duties hears of a corrected one, and of nothing else', async () => {
  const { core, owner, companyId } = await startup();
  // Replaces the core's way of choosing where to save, so that the report lands in the test
  // folder.
  core.deps.saveFile = async () => join(testFolder(), 'girisim.html');
  const duty = {
    companyId,
    regime: 'tgb_4691',
    label: '2025 istisnası',
    incomeYear: 2025,
    fundYear: 2026,
    sourceAmountMinor: 10_000_000_00,
  } as const;
  const { id, version } = await owner.call('giris.yukumlulukKaydet', duty);
  await owner.call('rapor.generate', {
    code: GIRIS_REPORT_CODE,
    params: { sirket: companyId },
    format: 'html',
  });
  // Null means that the file still holds. With no history at all this gives undefined, which
  // `toBeNull` rejects, so a missing report can't pass unnoticed.
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  // Its deadline passes, another company begins and the duty is worded otherwise.
  core.setNow('2027-02-20T09:00:00.000Z');
  await owner.call('companies.create', { code: 'BAK', name: 'Baka' });
  await owner.call('giris.yukumlulukKaydet', { ...duty, id, version, label: 'Teknokent 2025' });
  expect(await saidOfFile()).toBeNull();
  // The relabelling has raised the version by one. The larger source lifts the required amount
  // from 300,000 to 360,000 at 3 %, so the file's figures no longer agree.
  const corrected = { ...duty, id, version: version + 1, sourceAmountMinor: 12_000_000_00 };
  await owner.call('giris.yukumlulukKaydet', corrected);
  expect(await saidOfFile()).toContain('bugün başka tutarlar yazardı');
  // The amounts still differ, but once the company is archived its report is no longer called
  // outdated.
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Kapandı' });
  expect(await saidOfFile()).toBeNull();
});

// Follows one patent from income to exemption, to the tax form and to a calculation saved earlier,
// then checks the order in which the linked records can be archived.
test('a patent earns its exemption; what hangs on it holds it', async () => {
  const { owner, companyId, setStatus } = await startup();
  const asset = await owner.call('giris.fikriHakKaydet', {
    companyId,
    title: 'Motor',
    ipType: 'patent',
    stage: 'tescilli',
    holder: 'sirket',
    registeredOn: '2022-01-02',
    protectionEndsOn: '2042-01-02',
    argeInTurkey: 'evet',
    tgbOverlap: 'hayir',
  });
  const earn = (attributedMinor: number) =>
    owner.call('giris.ipGelirKaydet', {
      companyId,
      assetId: asset.id,
      incomeOn: '2026-03-04',
      kind: 'lisans',
      amountMinor: 900_00,
      attributedMinor,
    });
  const hesap = { arac: 'kurumlar', girdi: { yil: 2026, ticariBilancoKariMinor: 5_000_00 } } as const;
  // Saved before any income exists, so that the income below has something to make outdated.
  const saved = await owner.call('vergiHesap.kaydet', { companyId, title: 'İlk hesap', hesap });
  expect(saved.outdated).toBeNull();
  // One minor unit above the income of 900.00: the attributed part may equal the whole but not
  // exceed it.
  await expect(earn(900_01)).rejects.toMatchObject(atField('attributedMinor', 'büyük olamaz'));
  const income = await earn(900_00);
  // Due the day before the test's clock, so the view speaks of the date as past.
  const task = await owner.call('giris.ipGorevKaydet', {
    companyId,
    assetId: asset.id,
    kind: 'yillik_ucret',
    title: 'Yıllık ücret',
    dueOn: '2026-11-19',
  });
  // The lower-case query has to find the title 'Motor'.
  const { records } = await owner.call('genelbakis.ara', { q: 'motor' });
  expect(records).toMatchObject([{ kind: 'fikri_hak', id: asset.id }]);
  const view = await owner.call('giris.fikriHaklar', {});
  // Half of the attributed income is exempt: 900.00 gives 450. The same figure must reach the tax
  // form's suggestion and the warning on the saved calculation.
  expect(view.assets[0]?.incomes).toMatchObject([{ decision: 'kapsam_icinde', exemption: { value: '450' } }]);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  expect(alanlar).toMatchObject([{ key: 'asgaridenDusulemeyenIstisnalar', figure: { value: '450' } }]);
  expect((await owner.call('vergiHesap.getir', { id: saved.id })).outdated).toContain('bugün 450,00 ₺');
  expect(view.attention[0]).toBe('Motor (Patent): "Yıllık ücret" görevinin son tarihi 19.11.2026 idi.');
  await expect(setStatus('fikri-hak', asset)).rejects.toMatchObject({
    message: expect.stringContaining('gelir ya da görev'),
  });
  // Income and task are archived before the patent they hang on; the reverse order was just
  // refused. Afterwards the task can't be restored, since its patent is in the archive.
  await setStatus('ip-gelir', income);
  await setStatus('ip-gorev', task);
  await setStatus('fikri-hak', asset);
  await expect(setStatus('ip-gorev', { id: task.id, version: 2 }, 'aktif')).rejects.toMatchObject({
    message: expect.stringContaining('Bağlı fikrî hak arşivde'),
  });
});

// The same evidence entered twice must not count twice in full. The first half shows this for
// payments and duties, the second for invoices and patents.
test('one payment fulfils one duty, one invoice is exempt once, and each may be shared out', async () => {
  const { owner, companyId } = await startup();
  const duties = [];
  for (const regime of ['tgb_4691', 'arge_5746'] as const) {
    const years = { incomeYear: 2025, fundYear: 2026, sourceAmountMinor: 10_000_000_00 };
    duties.push(await owner.call('giris.yukumlulukKaydet', { companyId, regime, label: regime, ...years }));
  }
  const paid = { instrument: 'fon', eligibility: 'uygun', paidOn: '2026-10-01', label: 'Fon payı' } as const;
  const investments = [];
  // Each duty gets an investment with the same receipt and the full 600,000.00, with nothing said
  // about how the payment is divided.
  for (const { id: obligationId } of duties)
    investments.push(
      await owner.call('giris.yatirimKaydet', {
        companyId,
        obligationId,
        ...paid,
        paidMinor: 600_000_00,
        evidenceRef: 'Dekont 17',
      }),
    );
  const states = async () =>
    (await owner.call('giris.yukumluluk', { companyId })).rows.map(({ status }) => status);
  // The receipt completes one duty and leaves the other pending. Sorting avoids depending on which
  // of the two it is.
  expect((await states()).sort()).toEqual(['bekliyor', 'tamamlandi']);
  // Now each record claims 300,000.00 of the payment and states its basis. Together the claims
  // make exactly 600,000.00, so both duties are completed.
  for (const { id, version, obligationId } of investments)
    await owner.call('giris.yatirimKaydet', {
      companyId,
      id,
      version,
      obligationId,
      ...paid,
      paidMinor: 600_000_00,
      evidenceRef: 'dekont 17',
      fulfilledMinor: 300_000_00,
      fulfilledBasis: 'Dekont',
    });
  expect(await states()).toEqual(['tamamlandi', 'tamamlandi']);

  const right = { ipType: 'patent', stage: 'tescilli', holder: 'sirket', argeInTurkey: 'evet' } as const;
  const days = { registeredOn: '2022-01-02', protectionEndsOn: '2042-01-02', tgbOverlap: 'hayir' } as const;
  // Creates a patent with one income of 900.00; only the attributed part and the document
  // reference vary.
  const earn = async (title: string, attributedMinor: number, documentRef: string) => {
    const { id: assetId } = await owner.call('giris.fikriHakKaydet', { companyId, title, ...right, ...days });
    const income = { incomeOn: '2026-03-04', kind: 'lisans', amountMinor: 900_00, attributedMinor } as const;
    await owner.call('giris.ipGelirKaydet', { companyId, assetId, documentRef, ...income });
  };
  // 'A-17' and 'a 17' are taken as the same invoice, so case and separator don't matter. The first
  // patent uses up the whole 900.00 and the second gets no exemption. Invoice 'B-4' is shared out
  // as 500.00 and 400.00, which fits within 900.00, so both parts are exempt by half: 250 and 200.
  await earn('Motor', 900_00, 'A-17');
  await earn('Mil', 900_00, 'a 17');
  await earn('Kasnak', 500_00, 'B-4');
  await earn('Kayış', 400_00, 'B-4');
  const { assets } = await owner.call('giris.fikriHaklar', { companyId });
  const exempt = assets.map(({ asset, incomes }) => [asset.title, incomes[0]?.exemption.value]);
  expect(Object.fromEntries(exempt)).toEqual({ Motor: '450', Mil: null, Kasnak: '250', Kayış: '200' });
});

// The estimate falls from 250.00 to 150.00: of the 800.00 attributed to the patent 400.00 is
// exempt, and 25 % of that is 100.00. The remaining 100.00 of the income earns no exemption.
test('half of what a patent earns bears no provisional tax in the return that is estimated from the books', async () => {
  const { core, owner, companyId } = await startup({ turetme: true });
  const estimated = await estimatedQuarter(core, owner, companyId, 2026);
  expect(await estimated()).toBe(250_00);
  const right = { ipType: 'patent', stage: 'tescilli', holder: 'sirket', argeInTurkey: 'evet' } as const;
  const days = { registeredOn: '2022-01-02', protectionEndsOn: '2042-01-02', tgbOverlap: 'hayir' } as const;
  const asset = { companyId, title: 'Motor', ...right, ...days };
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', asset);
  const income = { incomeOn: '2026-03-04', kind: 'lisans', amountMinor: 900_00 } as const;
  await owner.call('giris.ipGelirKaydet', { companyId, assetId, ...income, attributedMinor: 800_00 });
  expect(await estimated()).toBe(150_00);
});

// The patent is saved without holder, place of research or protection end, and the income without
// its attributed part. The form must then give a reason instead of silently leaving the income
// out.
test('a tax form tells of a patent’s income whose exemption isn’t known yet', async () => {
  const { owner, companyId } = await startup();
  const right = { title: 'Motor', ipType: 'patent', stage: 'tescilli', registeredOn: '2022-01-02' } as const;
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', { companyId, ...right });
  await owner.call('giris.ipGelirKaydet', {
    companyId,
    assetId,
    incomeOn: '2026-03-04',
    kind: 'lisans',
    amountMinor: 900_00,
  });
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  expect(reason).toContain('Patent ya da faydalı model geliri var');
});

// The first badge ran out on 1 October 2026, before the test's clock, but was valid when the share
// was acquired in March 2025.
test('a renewed badge asks for nothing and still covers the shares of its time', async () => {
  const { core, owner, companyId } = await startup();
  const badge = { companyId, name: 'Ada', phase: 'verildi' } as const;
  await owner.call('giris.rozetKaydet', { ...badge, issuedOn: '2024-10-01', validTo: '2026-10-01' });
  const share = {
    companyId,
    phase: 'iktisap',
    acquiredOn: '2025-03-01',
    acquisitionValueMinor: 100_00,
  } as const;
  await owner.call('giris.payKaydet', {
    ...share,
    personRef: 'P1',
    annualWageMinor: 900_00,
    valuationBasis: 'Rapor',
  });
  // Scans before it counts, because the scan both raises alerts and settles those whose cause is
  // gone.
  const alerts = () => {
    scanGirisAlerts(systemContext(core.database.db, '2026-11-20T09:00:00.000Z'), '2026-11-20');
    return listUnresolvedAlerts(core.database.db, ['tesvik_sure']).length;
  };
  const view = () => owner.call('giris.girisimler', { companyId });
  expect([(await view()).criticalCount, alerts()]).toEqual([1, 1]);
  // The new badge starts the day after the old one ends. That clears both the critical issue and
  // the open alert, while the share keeps its exemption of 100 from the old badge's time.
  await owner.call('giris.rozetKaydet', { ...badge, issuedOn: '2026-10-02', validTo: '2028-10-02' });
  expect([(await view()).criticalCount, alerts()]).toEqual([0, 0]);
  expect((await view()).shares[0]?.exempt.value).toBe('100');
});

// Two equal deals in one company share a yearly cap, while the other company's deal is measured on
// its own.
test('an investor’s capital needs its date; each company has its own yearly cap', async () => {
  const { owner, companyId } = await startup();
  const { id: otherId } = await owner.call('companies.create', { code: 'BUZ', name: 'Buz' });
  const deal = {
    dealKind: 'yatirimci_indirimi',
    label: 'Robotik',
    phase: 'sozlesme',
    deductionRoute: 'teknogirisim_sermaye',
    investorTaxpayer: 'kurum',
    investorProfitMinor: 90_000_000_00,
    investorEquityMinor: 40_000_000_00,
    capitalPaidMinor: 400_000_00,
  } as const;
  // The payment date decides which year's cap a deal draws on, so paid capital without a date is
  // refused.
  await expect(owner.call('giris.finansmanKaydet', { companyId, ...deal })).rejects.toMatchObject(
    atField('capitalPaidOn', 'tarihi de yazılmalıdır'),
  );
  const capitalPaidOn = '2026-02-03';
  for (const company of [companyId, companyId, otherId])
    await owner.call('giris.finansmanKaydet', { companyId: company, ...deal, capitalPaidOn });
  const { deals } = await owner.call('giris.girisimler', {});
  const amounts = deals.map(({ deal, deduction }) => [
    deal.companyId === otherId,
    deduction?.deduction.value,
  ]);
  // The first company's deals get 400,000 and then only 100,000, which makes 500,000 in all; the
  // other company still gets its full 400,000. The default sort compares the pairs as text, so the
  // order is stable.
  expect(amounts.sort()).toEqual([
    [false, '100000'],
    [false, '400000'],
    [true, '400000'],
  ]);
  const text = await reportText(owner, GIRIS_REPORT_CODE, {});
  for (const part of ['Buz Robotik', '100.000,00', 'Kullanılan yasal değerler', 'Sonraki adımlar'])
    expect(text).toContain(part);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  // The form receives the company's total, 400,000 plus 100,000, and not a single deal's share.
  expect(alanlar).toMatchObject([{ key: 'asgaridenDusulemeyenIstisnalar', figure: { value: '500000' } }]);
  // The rate is 25 %.
  expect(deals.find(({ deal }) => deal.companyId === otherId)?.deduction?.taxEffect?.value).toBe('100000');
});

// The fiscal year runs from July 2025 to June 2026. The payments of September 2025 and 30 June
// 2026 therefore share one cap, 400,000 and 100,000, and that of 1 July 2026 starts a new one. By
// calendar year the last two would have shared it instead.
test('a company has one yearly cap for what it invests within its own fiscal year', async () => {
  const { owner, companyId } = await startup();
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...days });
  for (const capitalPaidOn of ['2025-09-10', '2026-06-30', '2026-07-01'])
    await owner.call('giris.finansmanKaydet', {
      companyId,
      capitalPaidOn,
      dealKind: 'yatirimci_indirimi',
      label: capitalPaidOn,
      phase: 'kapandi',
      deductionRoute: 'teknogirisim_sermaye',
      investorTaxpayer: 'kurum',
      investorProfitMinor: 90_000_000_00,
      investorEquityMinor: 40_000_000_00,
      capitalPaidMinor: 400_000_00,
    });
  const { deals } = await owner.call('giris.girisimler', { companyId });
  // Each deal is labelled with its payment date, so the amounts can be looked up without relying
  // on the order of the rows.
  const amounts = Object.fromEntries(deals.map((row) => [row.deal.label, row.deduction?.deduction.value]));
  expect(amounts).toEqual({ '2025-09-10': '400000', '2026-06-30': '100000', '2026-07-01': '400000' });
});

test('a summary that serves several screens leads each sentence to the record of its own screen', async () => {
  const { owner, companyId } = await startup();
  const { id: kayit } = await owner.call('giris.fikriHakKaydet', {
    companyId,
    title: 'Bağlantı elemanı',
    ipType: 'patent',
    stage: 'tescilli',
    holder: 'sirket',
    registeredOn: '2022-01-02',
  });
  const fee = { companyId, assetId: kayit, kind: 'yillik_ucret', title: 'Yıllık ücret' } as const;
  // Long overdue on the test's clock, which gives the summary something to point at.
  await owner.call('giris.ipGorevKaydet', { ...fee, dueOn: '2026-01-19' });
  const params = { sirket: companyId };
  const { degerlendirme } = await owner.call('degerlendirme.getir', { code: GIRIS_REPORT_CODE, params });
  // Sentences without a target are dropped here. The set comparison below then demands at least
  // one target and no route but that of the intellectual property screen.
  const places = [...(degerlendirme?.dikkat ?? []), ...(degerlendirme?.yol ?? [])].flatMap(
    ({ hedef }) => hedef ?? [],
  );
  expect(new Set(places.map(({ rota }) => rota))).toEqual(new Set([GIRIS_PATHS.fikriHaklar]));
  expect(places).toContainEqual(expect.objectContaining({ parametreler: { kayit } }));
});
