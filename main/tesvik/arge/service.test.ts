/*
 * Exercises the deduction through the calls that a signed-in owner makes, from centres and
 * expenses to periods, tax forms, duties, alerts and reports. Each test starts from `research`,
 * which gives it a company of its own with one certified centre and one project linked to it. The
 * usual path is to add an expense, classify it, save a period, compute it and finalise it. Amounts
 * go in as kuruş and mostly come back as lira in text, so `400_00` is read as `'400'`. Saved
 * records carry a version that the next change has to name, which is why results are passed on
 * from call to call. The clock is fixed, because deadlines and the running year depend on it.
 */
import { expect, test } from 'vitest';
import { ARGE_IND_REPORT_CODE, type ArgeTarget } from '#shared/tesvik/arge/records.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { researchProject } from '../../testing/test-research.ts';

/**
 * On this day, 20 March 2026, the year 2025 is over and 2026 is running. The centre has a
 * certificate number but no certificate date, so tests about the day of certification set one
 * themselves.
 */
async function research() {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Project, expenses and grants are put straight into the database and not through the service.
  // An expense is therefore unclassified until a test calls `classify`.
  const records = researchProject(core.database.db, companyId);
  const projectId = records.project.id;
  const center = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'belgelendi',
    certificateRef: 'B-1',
    minimumRoles: ['teknisyen', 'arastirmaci'],
  });
  const link = await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId,
    centerId: center.id,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
  });
  const classify = (expenseId: string) =>
    owner.call('argeInd.giderSinifiKaydet', {
      companyId,
      expenseId,
      expenseClass: 'ilk_madde',
      deductionBasis: 'esas',
    });
  // The values come last in the object, so a test can replace the calendar year, the deduction or
  // any other default, or pass an `id` and `version` to change a saved period.
  const period = (fiscalYear: number, values: object = {}) =>
    owner.call('argeInd.donemKaydet', {
      companyId,
      deductionKind: 'arge',
      fiscalYear,
      periodFrom: `${fiscalYear}-01-01`,
      periodTo: `${fiscalYear}-12-31`,
      ...values,
    });
  const compute = (periodId: string) => owner.call('argeInd.hesap', { companyId, periodId });
  // The reason decides the direction: without one the period is finalised, with one it is opened
  // again.
  const finalize = ({ id, version }: { id: string; version: number }, reason?: string) =>
    owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: !reason, reason });
  // Archives unless told otherwise. The version must be the current one, so a record that was
  // archived from version 1 comes back with version 2.
  const setStatus = (
    target: ArgeTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv' = 'arsiv',
  ) =>
    owner.call('argeInd.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  return {
    core,
    owner,
    companyId,
    projectId,
    center,
    link,
    classify,
    period,
    compute,
    finalize,
    setStatus,
    ...records,
  };
}

// The two expenses lie on the last day of 2024 and the first of 2025, so a year that reached one
// day too far would change both results.
test('a year leaves the next what it could not use, revalued, and counts for its rise', async () => {
  const { owner, companyId, expense, classify, period, compute, finalize, setStatus } = await research();
  const old = expense(400_00, { expenseDate: '2024-12-31' });
  await classify(old.id);
  await classify(expense(1_000_00, { expenseDate: '2025-01-01' }).id);
  // The prior spending equals the 400 of 2024, so there is no rise. Of the 400 deducted, earnings
  // of 100 take 100, and 300 are left for 2025.
  const first = await period(2024, {
    profitMinor: 100_00,
    carryInManualMinor: 0,
    priorSpendManualMinor: 400_00,
  });
  // The typed 7 is there to be overruled. While 2024 is open the calculation warns about it; once
  // it is finalised, its own 300 are carried in and the 7 no longer count.
  const second = await period(2025, { profitMinor: 2_000_00, carryInManualMinor: 7_00 });
  expect((await compute(second.id)).attention[0]).toContain('2024 yılı dönem hesabı kesinleştirilmemiş');

  const closed = await finalize(first);
  // The rise in spending is deducted along with an indicator that has grown, here from 2 to 3.
  await owner.call('argeInd.gostergeKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2025,
    code: 'PATENT',
    label: 'Patent sayısı',
    previousValue: '2',
    currentValue: '3',
  });
  // 1000 + (1000 − 400) × 50 % = 1300; 300 left over from 2024 × 1.2549 = 376.47.
  const { deduction, totalUsed, carryInSource } = await compute(second.id);
  expect(carryInSource).toBe('onceki_donem');
  expect([deduction.entitlement, deduction.carryInRevalued, totalUsed, deduction.carryOut]).toMatchObject([
    { value: '1300' },
    { value: '376.47' },
    { value: '1676.47' },
    { value: '0' },
  ]);

  // The frozen result stays; the view says that it would be another one today.
  await classify(expense(50_00, { expenseDate: '2024-05-05' }).id);
  // The base of 2024 is now 450. With 100 used, 350 would be left today, while the saved result
  // still says 300.
  expect(await compute(first.id)).toMatchObject({
    changedSinceSaved: true,
    totalUsed: { value: '100' },
    deduction: { carryOut: { value: '350' } },
    saved: { deduction: { carryOut: { value: '300' } } },
  });
  expect(await reportText(owner, 'tesvik.arge-indirimi', { sirket: companyId, yil: '2024' })).toContain(
    'Durum Kesinleşti',
  );
  // The three refusals leave the record untouched, so the last call can still open it with the
  // version that `closed` holds.
  await expect(finalize(closed)).rejects.toThrow('zaten kesinleştirilmiş');
  await expect(setStatus('donem', closed)).rejects.toThrow('Kesinleştirilmiş dönem arşive alınamaz');
  await expect(period(2024, closed)).rejects.toThrow('Kesinleştirilmiş dönem düzenlenemez');
  expect(await finalize(closed, 'Gider eklendi')).toMatchObject({ finalizedAt: null });
});

// The third value is the part of the base that belongs to a centre: all 500 if the project came
// from another centre, none if it came from an institution's support.
test.each([
  ['another centre', 'arge_merkezi', '500'],
  ['an institution’s support', 'destekli_proje', null],
] as const)(
  'a project that comes from %s to a centre certified later keeps what it spent before',
  async (_, former, ofCenter) => {
    const { core, owner, companyId, projectId, project, center, link, expense, classify, period, compute } =
      await research();
    const path = { companyId, projectId, id: link.id, activityKind: 'arge' } as const;
    const { code, title, version } = project;
    const accepted = { phase: 'yurutuluyor', approvalRef: 'O-1', approvalDate: '2025-01-01' } as const;
    // A project on the supported path needs an institution's approval to count, so it gets its
    // number and date before the link is changed.
    await owner.call('destek.projeKaydet', { companyId, id: projectId, version, code, title, ...accepted });
    const { version: linked } = await owner.call('argeInd.projeBagiKaydet', {
      ...path,
      version: link.version,
      beneficiaryPath: former,
      centerId: former === 'arge_merkezi' ? center.id : null,
    });
    // The expense is older than the new centre's certificate of 1 March 2026. Judged by the new
    // link alone, it would lie before the certification and fall out of the base.
    await classify(expense(500_00, { expenseDate: '2025-06-30' }).id);
    // Prior spending of 900 is above the 500 of this year, so no rise mixes into the amounts.
    const { id } = await period(2025, {
      profitMinor: 900_00,
      carryInManualMinor: 0,
      priorSpendManualMinor: 900_00,
    });
    const amounts = async () => {
      const { totalUsed, centerBase } = await compute(id);
      return [totalUsed.value, totalUsed.status, centerBase?.value ?? null];
    };
    expect(await amounts()).toEqual(['500', 'kesin', ofCenter]);
    // The link moves on a later day than the one on which it was first saved, so that former and
    // new path don't share a day.
    core.setNow('2026-03-23T09:00:00.000Z');
    const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
      companyId,
      centerKind: 'arge_merkezi',
      name: 'Tuzla',
      filePhase: 'belgelendi',
      certificateRef: 'B-2',
      certificateDate: '2026-03-01',
      minimumRoles: [],
    });
    await owner.call('argeInd.projeBagiKaydet', {
      ...path,
      version: linked,
      beneficiaryPath: 'arge_merkezi',
      centerId,
    });
    // The same three values as before the move: the amount used, its certainty and the centre's
    // part.
    expect(await amounts()).toEqual(['500', 'kesin', ofCenter]);
  },
);

// Either way of ending sets the same last day, 30 June 2025. The fields in `end` go to the link,
// while the phase goes to the project.
test.each([
  ['handed over', 'yurutuluyor', { transferredOn: '2025-06-30' }],
  ['cancelled', 'iptal_edildi', { outcome: 'basarisiz', outcomeDate: '2025-06-30' }],
] as const)(
  'spending on a centre’s project that was %s before counts only with a reason of its own',
  async (_, phase, end) => {
    const { owner, companyId, project, center, link, expense, classify, period, compute } = await research();
    const { id: projectId, code, title, version } = project;
    const accepted = { approvalRef: 'O-1', approvalDate: '2025-01-01' };
    await owner.call('destek.projeKaydet', {
      companyId,
      id: projectId,
      version,
      code,
      title,
      phase,
      ...accepted,
    });
    // The day of the end still counts: the 500 of 30 June are in the base, the 300 of 1 July
    // aren't.
    await classify(expense(500_00, { expenseDate: '2025-06-30' }).id);
    const { id: expenseId } = expense(300_00, { expenseDate: '2025-07-01' });
    const late = { companyId, expenseId, expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
    const saved = await owner.call('argeInd.giderSinifiKaydet', late);
    await owner.call('argeInd.projeBagiKaydet', {
      companyId,
      projectId,
      id: link.id,
      version: link.version,
      centerId: center.id,
      beneficiaryPath: 'arge_merkezi',
      activityKind: 'arge',
      ...end,
    });
    const { id } = await period(2025, { profitMinor: 900_00, carryInManualMinor: 0 });
    // The late expense isn't dropped silently. The base stays at 500 but is only partly certain
    // until somebody says why the 300 belong to it.
    expect((await compute(id)).deduction.base).toMatchObject({ value: '500', status: 'kismi' });
    // `saved` brings the id and version, so this changes the existing class instead of writing a
    // second one. With the reason the base is 500 + 300 = 800.
    await owner.call('argeInd.giderSinifiKaydet', { ...late, ...saved, deductionReason: 'Kabul deneyi' });
    expect((await compute(id)).deduction.base).toMatchObject({ value: '800', status: 'kesin' });
  },
);

// Follows a correction through three years. In 2024, 4,000,000 are spent and 2,500,000 used, so
// 1,500,000 go to 2025 and are revalued to 1,882,350. With the 3,000,000 spent in 2025 that is
// more than the earnings of 4,000,000, which are used in full.
test('a corrected year reaches whoever uses the next one’s finalised deduction', async () => {
  const { owner, companyId, expense, classify, period, compute, finalize } = await research();
  await classify(expense(4_000_000_00, { expenseDate: '2024-03-01' }).id);
  await classify(expense(3_000_000_00, { expenseDate: '2025-02-01' }).id);
  // Prior spending of 9,000,000 is above that of either year, so the rise plays no part in what
  // follows.
  const values = { carryInManualMinor: 0, priorSpendManualMinor: 9_000_000_00 };
  const first = await finalize(await period(2024, { ...values, profitMinor: 2_500_000_00 }));
  const second = await period(2025, {
    carryInManualMinor: 0,
    priorSpendManualMinor: 9_000_000_00,
    profitMinor: 4_000_000_00,
  });
  await finalize(second);
  const third = await period(2026, { profitMinor: 1_000_000_00 });
  // Reads the two places that rely on the finalised 2025: the amount offered to the corporate tax
  // form and what 2026 carries in.
  const read = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    const { deduction } = await compute(third.id);
    return [alanlar.find(({ label }) => label.includes('Ar-Ge'))?.figure, deduction.carryIn];
  };
  expect(await read()).toMatchObject([{ value: '4000000', status: 'kesin' }, { status: 'kesin' }]);
  const girdi = { yil: 2025, ticariBilancoKariMinor: 0, asgaridenDusulebilirIstisnalarMinor: 4_000_000_00 };
  const hesap = { arac: 'kurumlar', girdi } as const;
  // The saved tax calculation contains the same 4,000,000 that are offered, so it isn't outdated
  // yet.
  const tax = await owner.call('vergiHesap.kaydet', { companyId, title: 'Kurumlar vergisi', hesap });
  expect(tax.outdated).toBeNull();

  // Nothing is left to carry; the finalised result stays, but nobody takes it for certain.
  const open = await finalize(first, 'Kazanç düzeltildi');
  // With earnings of 6,000,000 the year 2024 uses up its whole 4,000,000. Nothing is carried on,
  // so 2025 would have just its own 3,000,000 today.
  await finalize(await period(2024, { ...open, profitMinor: 6_000_000_00 }));
  const outdated = { status: 'kismi', note: expect.stringContaining('bugün 3.000.000,00 ₺') };
  // The offered value remains the finalised 4,000,000. What changes is its certainty, and the note
  // names today's amount; the carried amount of 2026 gets the same kind of note.
  expect(await read()).toMatchObject([{ value: '4000000', ...outdated }, outdated]);
  expect((await owner.call('vergiHesap.getir', { id: tax.id })).outdated).toContain('bugün 3.000.000,00 ₺');
  expect(await reportText(owner, 'tesvik.arge-indirimi', { sirket: companyId, yil: '2025' })).toContain(
    'yeniden kesinleştirin',
  );
});

// The whole list of suggestions is compared, so this also shows that the year's own result takes
// the place of the provisional one and isn't offered beside it.
test('the last provisional period’s deduction is offered for a year’s tax only until the year has its own', async () => {
  const { owner, companyId, expense, classify, period, finalize } = await research();
  await classify(expense(1_000_00, { expenseDate: '2025-02-01' }).id);
  const values = { profitMinor: 9_000_00, priorSpendManualMinor: 9_000_00, carryInManualMinor: 1_000_00 };
  const offered = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    return alanlar.map(({ figure: { status, note } }) => [status, note?.includes('geçici vergi dönemi')]);
  };
  await finalize(await period(2025, { ...values, periodKind: 'gecici' }));
  expect(await offered()).toEqual([['kismi', true]]);
  // Both periods cover the same days, which is allowed because one is provisional and the other
  // annual. The certain figure has no note, hence `undefined`.
  await finalize(await period(2025, values));
  expect(await offered()).toEqual([['kesin', undefined]]);
});

// The company's own 2024 leaves 1,000, which would be revalued to 1,254.90. The expected amounts
// come from the typed 1,500, so a merger turns round the usual order in which a finalised year
// overrules the typed value.
test('after a merger the carried deduction is the typed one, which knows the other company’s', async () => {
  const { expense, classify, period, finalize, compute } = await research();
  await classify(expense(1_000_00, { expenseDate: '2024-02-01' }).id);
  const values = { carryInManualMinor: 0, priorSpendManualMinor: 9_000_00, profitMinor: 0 };
  await finalize(await period(2024, values));
  const merged = { ...values, mergerKind: 'birlesme', specialCaseBasis: 'Devir sözleşmesi' };
  const { id } = await period(2025, { ...merged, carryInManualMinor: 1_500_00 });
  // 1500 × 1.2549
  expect((await compute(id)).deduction).toMatchObject({
    carryIn: { value: '1500' },
    carryInRevalued: { value: '1882.35' },
  });
});

// There is a gap on purpose: 2024 leaves 1,000,000 and 2025 has no period. For 2026 nothing was
// typed as carried in, so the amount stays unknown, with the warning as its note, and isn't taken
// as zero.
test('what a year left isn’t forgotten when the next one has no calculation', async () => {
  const { expense, classify, period, finalize, compute } = await research();
  await classify(expense(1_000_000_00, { expenseDate: '2024-02-01' }).id);
  const values = { profitMinor: 0, priorSpendManualMinor: 9_000_000_00 };
  await finalize(await period(2024, { ...values, carryInManualMinor: 0 }));
  const { attention, deduction } = await compute((await period(2026, values)).id);
  expect(attention[0]).toContain('2024 yılından 1.000.000,00 ₺ indirim devretmişti, ama 2025');
  expect(deduction.carryIn).toMatchObject({ value: null, note: attention[0] });
});

// Here 2025 has a finalised provisional period but no annual one. The zero typed for 2026 doesn't
// silence the warning, since it contradicts the 1,000,000 that the provisional period left.
test('what a year left by its quarters alone isn’t forgotten in the next one', async () => {
  const { expense, classify, period, finalize, compute } = await research();
  await classify(expense(1_000_000_00, { expenseDate: '2025-02-01' }).id);
  const values = { profitMinor: 0, carryInManualMinor: 0 };
  await finalize(await period(2025, { ...values, periodKind: 'gecici' }));
  const { attention } = await compute((await period(2026, values)).id);
  expect(attention[0]).toContain('2025 yılının son geçici vergi döneminden 1.000.000,00 ₺ indirim kalmıştı');
});

// The duty is 3 % of the deduction used: 10,000,000 give 300,000, to be invested by the end of
// 2026. The 2,000,000 in the text are the 20 % of the deduction that would be lost otherwise.
test('a large deduction names its duty to invest, and so does the obligations centre until it is recorded', async () => {
  const { core, owner, companyId, expense, classify, period, finalize, compute } = await research();
  await classify(expense(10_000_000_00, { expenseDate: '2025-02-01' }).id);
  // Earnings of 20,000,000 leave room for the whole deduction, and the high prior spending keeps a
  // rise out of the amounts.
  const year = await period(2025, {
    profitMinor: 20_000_000_00,
    carryInManualMinor: 0,
    priorSpendManualMinor: 99_000_000_00,
  });
  const told = expect.stringMatching(/300\.000,00 ₺ .*31\.12\.2026 .*2\.000\.000,00 ₺/);
  expect((await compute(year.id)).attention).toContainEqual(told);
  // Gathers the number of open matters, the row of this duty and the alerts. Other matters may be
  // open as well, so the tests below compare the number with the one taken before.
  const centre = async () => {
    const { satirlar, ozet } = await owner.call('merkez.durum', { companyId });
    const row = satirlar.find(({ kod }) => kod === 'girisim_sermayesi');
    return {
      open: ozet.dikkatGerektiren,
      row,
      alerts: listUnresolvedAlerts(core.database.db, ['tesvik_sure']),
    };
  };
  const before = await centre();
  await finalize(year);
  // Alerts are written and resolved by a scan, so one has to run after each change before they are
  // read.
  await core.yonetim.alerts.scan();
  const after = await centre();
  expect(after).toMatchObject({ open: before.open + 1, row: { dikkat: true, aciklama: told } });
  expect(after.alerts).toMatchObject([{ dueDate: '2026-12-31', body: told }]);
  expect((await owner.call('giris.yukumluluk', { companyId })).attention).toEqual([told]);
  // The recorded source amount equals the deduction, so the duty is fully covered: the count falls
  // back and the alert disappears.
  await owner.call('giris.yukumlulukKaydet', {
    companyId,
    regime: 'arge_5746',
    label: '2025 indirimi',
    incomeYear: 2025,
    fundYear: 2026,
    sourceAmountMinor: 10_000_000_00,
  });
  await core.yonetim.alerts.scan();
  expect(await centre()).toMatchObject({ open: before.open, alerts: [] });
  expect((await compute(year.id)).attention).not.toContainEqual(told);

  // A deduction that grows leaves the rest of its duty unrecorded.
  const [open] = (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).periods;
  await classify(expense(4_500_000_00, { expenseDate: '2025-05-01' }).id);
  // The inner call opens the period, the outer one finalises it again. The deduction is now
  // 14,500,000 and its duty 435,000; the 300,000 on record leave 135,000.
  await finalize(await finalize({ ...year, version: open?.version ?? 0 }, 'Gider eklendi'));
  const rest = expect.stringMatching(
    /135\.000,00 ₺ \(yükümlülük 435\.000,00 ₺, kayıtlı olan 300\.000,00 ₺\)/,
  );
  expect(await centre()).toMatchObject({ open: before.open + 1, row: { aciklama: rest } });
  expect((await compute(year.id)).attention).toContainEqual(rest);
  expect((await owner.call('giris.yukumluluk', { companyId })).attention).toContainEqual(rest);

  // One that shrinks leaves a record that asks for too much.
  const [closed] = (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).periods;
  const reopened = await finalize({ ...year, version: closed?.version ?? 0 }, 'Kazanç düzeltildi');
  // Earnings of 6,000,000 now limit the deduction used to 6,000,000, less than the 10,000,000 on
  // which the record is based. The difference is named in this direction, too.
  await finalize(await period(2025, { ...reopened, profitMinor: 6_000_000_00 }));
  expect((await owner.call('giris.yukumluluk', { companyId })).attention).toContainEqual(
    expect.stringMatching(/hesapta 6\.000\.000,00 ₺, yükümlülük kaydında 10\.000\.000,00 ₺/),
  );
});

// A provisional period to the end of September names no duty, because the year isn't complete. One
// that runs to 31 December does, even without an annual period beside it.
test('a year that was worked out by its quarters alone names its duty to invest, too', async () => {
  const { owner, companyId, expense, classify, period, finalize, compute } = await research();
  await classify(expense(10_000_000_00, { expenseDate: '2025-02-01' }).id);
  const values = { periodKind: 'gecici', profitMinor: 20_000_000_00, carryInManualMinor: 0 };
  const duties = async () => (await owner.call('giris.yukumluluk', { companyId })).attention;
  await finalize(await period(2025, { ...values, periodTo: '2025-09-30' }));
  expect(await duties()).toEqual([]);
  const { id } = await finalize(await period(2025, values));
  const told = expect.stringMatching(/2025 Ar-Ge ve tasarım indirimi: 300\.000,00 ₺ .*31\.12\.2026/);
  expect(await duties()).toEqual([told]);
  expect((await compute(id)).attention).toContainEqual(told);
});

// Zero spending in a finalised year is a known amount, not a gap. The rise is therefore the whole
// 600, and the entitlement is 600 + 600 × 50 % = 900.
test('a centre that spent nothing in a finalised year has its whole spending as the rise', async () => {
  const { owner, companyId, expense, classify, period, compute, finalize } = await research();
  await finalize(await period(2025, { profitMinor: 0, carryInManualMinor: 0 }));
  await classify(expense(600_00, { expenseDate: '2026-02-01' }).id);
  const rise = { code: 'PATENT', label: 'Patent sayısı', previousValue: '2', currentValue: '3' };
  await owner.call('argeInd.gostergeKaydet', { companyId, deductionKind: 'arge', fiscalYear: 2026, ...rise });
  const { deduction } = await compute((await period(2026, { profitMinor: 0 })).id);
  expect(deduction.entitlement.value).toBe('900');
});

// The first half spends 900 and uses 500, which leaves 400. These reach the second half unchanged,
// since both lie in the same year; revalued they would be 501.96. After its own 50, the second
// half leaves 350.
test('of two part-year periods the second takes over what the first left, not revalued', async () => {
  const { expense, classify, period, compute, finalize } = await research();
  await classify(expense(900_00, { expenseDate: '2025-02-01' }).id);
  // The typed zero gives way to the 400 of the first half once that is finalised, just as between
  // whole years.
  const half = {
    partialReason: 'Hesap dönemi değişti',
    carryInManualMinor: 0,
    priorSpendManualMinor: 900_00,
  };
  const first = await period(2025, { ...half, periodTo: '2025-06-30', profitMinor: 500_00 });
  const second = await period(2025, { ...half, periodFrom: '2025-07-01', profitMinor: 50_00 });
  await finalize(first);
  expect((await compute(second.id)).deduction).toMatchObject({
    carryInRevalued: { value: '400' },
    carryOut: { value: '350' },
  });

  // Half a year is no less than the whole one before it.
  await finalize(second);
  await classify(expense(800_00, { expenseDate: '2026-02-01' }).id);
  // No prior spending is typed here, so the calculation has to look at 2025 itself and says that a
  // part-year period can't simply be compared with it.
  const next = await period(2026, { ...half, priorSpendManualMinor: null, periodTo: '2026-06-30' });
  expect(JSON.stringify(await compute(next.id))).toContain('yılın tamamını kapsamadığı için');
});

// The centre is certified on 21 July. A project that has run since March may have been charged for
// the earlier days of that month, so one warning is expected; a project that starts on the 21st
// gets none.
test.each([
  ['2025-03-01', 1],
  ['2025-07-21', 0],
])(
  'the wages of the month amid which a centre was certified are doubted of a project from %s',
  async (startDate, told) => {
    const { owner, companyId, project, center, expense, classify } = await research();
    await owner.call('destek.projeKaydet', { ...project, startDate });
    await owner.call('argeInd.merkezKaydet', { ...center, certificateDate: '2025-07-21' });
    // July and August have the same wages. That equality raises the doubt about July, while August
    // itself, a whole month under the certificate, isn't named.
    for (const expenseDate of ['2025-07-31', '2025-08-31'])
      await classify(expense(560_00, { kind: 'personel', expenseDate }).id);
    const { attention } = await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' });
    expect(attention.filter((text) => text.includes('bütün ay kadar ücret yazılı (560,00 ₺)'))).toHaveLength(
      told,
    );
  },
);

// The project starts on 15 October, yet October has the same 175 as the whole of November. The
// link is saved without a centre, so the doubt rests on the project's own start and not on a
// certificate.
test('the wages of the month amid which a supported project begins are doubted as those of a whole one', async () => {
  const { owner, companyId, project, projectId, link, expense, classify } = await research();
  await owner.call('destek.projeKaydet', { ...project, startDate: '2025-10-15' });
  const supported = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', {
    ...supported,
    companyId,
    projectId,
    id: link.id,
    version: link.version,
  });
  for (const expenseDate of ['2025-10-31', '2025-11-30'])
    await classify(expense(175_00, { kind: 'personel', expenseDate }).id);
  const { attention } = await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' });
  expect(attention.filter((text) => text.includes('bütün ay kadar ücret yazılı (175,00 ₺)'))).toHaveLength(1);
});

// One expense lies before the cancellation of 30 June and one after it. The entitlement falls from
// 2,000,000 to 1,000,000, and the order then halves the rest to 500,000.
test('a lost centre earns nothing more, and of ordered work only the company’s share is deducted', async () => {
  const { owner, companyId, projectId, center, expense, classify, period, compute } = await research();
  for (const expenseDate of ['2025-03-01', '2025-10-01'])
    await classify(expense(1_000_000_00, { expenseDate }).id);
  const { id } = await period(2025, { profitMinor: 9_000_000_00, carryInManualMinor: 0 });
  const entitlement = async () => (await compute(id)).deduction.entitlement.value;
  expect(await entitlement()).toBe('2000000');
  await owner.call('argeInd.merkezOlayKaydet', {
    companyId,
    centerId: center.id,
    eventKind: 'iptal',
    eventDate: '2025-06-30',
    summary: 'Belge iptal edildi',
  });
  expect(await entitlement()).toBe('1000000');
  expect((await compute(id)).attention.join()).toContain('30.06.2025 tarihinde iptal edildi');
  // Nor does the work that its staff goes on with lack in a later base.
  const work = { personRef: 'P-7', workDate: '2026-02-02', minutes: 480, costMinor: 300_00 };
  // Staff time without an expense otherwise makes a base uncertain. This work is dated after the
  // centre was lost, so the base of 2026 is a certain zero.
  await owner.call('destek.zamanKaydet', { companyId, projectId, ...work });
  const next = await period(2026, { profitMinor: 9_000_000_00, carryInManualMinor: 0 });
  expect((await compute(next.id)).deduction.base).toMatchObject({ value: '0', status: 'kesin' });

  const order = { companyId, projectId, contractRef: 'S-1' };
  // Without shares nobody knows how much of the ordered work the company may deduct, so the
  // entitlement is only partly certain until both percentages are there.
  const saved = await owner.call('argeInd.siparisKaydet', order);
  expect((await compute(id)).deduction.entitlement.status).toBe('kismi');
  await owner.call('argeInd.siparisKaydet', {
    ...order,
    id: saved.id,
    version: saved.version,
    ordererSharePercent: '50',
    performerSharePercent: '50',
  });
  expect(await entitlement()).toBe('500000');

  const centers = () => owner.call('argeInd.merkezler', { companyId });
  const ofOrder = expect.stringContaining('S-1');
  expect((await centers()).attention).toContainEqual(ofOrder);
  const archive = { target: 'proje', id: projectId, version: 1, status: 'arsiv', reason: 'Bitti' } as const;
  // Once the project is archived, its order no longer asks for attention. The version is still 1,
  // because nothing in this test has changed the project itself.
  await owner.call('destek.durumDegistir', { companyId, ...archive });
  expect((await centers()).attention).not.toContainEqual(ofOrder);
});

// The same two periods are refused first and accepted later. In between, a fiscal year from July
// 2025 to June 2026 is recorded, which replaces the calendar year as the measure.
test('the year’s period is the company’s fiscal year; another one needs its reason', async () => {
  const { owner, companyId, period, compute } = await research();
  const days = { periodFrom: '2025-07-01', periodTo: '2026-06-30' };
  await expect(period(2025, days)).rejects.toThrow('Takvim yılının tamamı olmayan');
  const quarter = { periodKind: 'gecici', periodFrom: '2026-01-01', periodTo: '2026-03-31' };
  // The first quarter of 2026 can't belong to 2025 while that is a calendar year. It can as soon
  // as the fiscal year runs until June 2026.
  await expect(period(2025, quarter)).rejects.toThrow('hesap yılının içinde olmalıdır');
  await owner.call('periods.create', {
    companyId,
    year: 2025,
    interimMonths: 12,
    startDate: days.periodFrom,
    endDate: days.periodTo,
  });
  const whole = await period(2025, { ...days, carryInManualMinor: 1_000_00 });
  expect(whole).toMatchObject({ partialReason: null });
  // By the rate of the calendar year in which it began.
  expect((await compute(whole.id)).deduction.carryInRevalued.value).toBe('1254.9');
  expect(await period(2025, quarter)).toMatchObject(quarter);
  // The calendar year, the default of `period`, has now become the exception that needs a reason.
  await expect(period(2025)).rejects.toThrow('Hesap yılının tamamı olmayan');
});

// Provisional periods are told apart by their end, so March and June stand side by side while a
// second March is refused. For an annual period the year alone decides, even with other days.
test('provisional periods all begin with the year; an annual one stands alone, also from the archive', async () => {
  const { period, setStatus } = await research();
  const first = { periodKind: 'gecici', periodTo: '2025-03-31' };
  await period(2025, first);
  await period(2025, { ...first, periodTo: '2025-06-30' });
  await expect(period(2025, first)).rejects.toThrow('kayıt zaten var');
  const year = await period(2025);
  await setStatus('donem', year);
  await period(2025, { periodTo: '2025-11-30', partialReason: 'Tasfiye' });
  // Coming back from the archive must meet the same rule as a new record: the eleven-month period
  // has taken the place of the archived one. Archiving raised the version to 2.
  await expect(setStatus('donem', { ...year, version: 2 }, 'aktif')).rejects.toThrow('kayıt zaten var');
});

// The quarter is entered as April to June, yet the 100 of February count with the 200 of May,
// because provisional tax is worked out from the start of the year.
test('provisional tax deducts what the year has spent so far, also where a quarter was entered with its own days', async () => {
  const { expense, classify, period, compute } = await research();
  await classify(expense(100_00, { expenseDate: '2025-02-01' }).id);
  await classify(expense(200_00, { expenseDate: '2025-05-01' }).id);
  const quarter = { periodKind: 'gecici', periodFrom: '2025-04-01', periodTo: '2025-06-30' };
  const { id, version } = await period(2025, { ...quarter, profitMinor: 900_00, carryInManualMinor: 0 });
  const used = async () => {
    const { totalUsed } = await compute(id);
    return [totalUsed.value, totalUsed.status];
  };
  expect(await used()).toEqual(['300', 'kesin']);
  // These may be the quarter's earnings alone.
  await period(2025, { ...quarter, id, version, profitMinor: 250_00, carryInManualMinor: 0 });
  expect(await used()).toEqual(['250', 'kismi']);
  const sameEnd = { ...quarter, periodFrom: '2025-01-01' };
  // The start of the year with the same end is the same cumulative period, so it's refused as a
  // duplicate even though the days typed differ.
  await expect(period(2025, sameEnd)).rejects.toThrow('kayıt zaten var');
});

// The first attempt shares a single day with 2025, the 31st of December. The second avoids that
// but is a day longer than twelve months. The calendar year 2026 then passes, so days that merely
// adjoin are no overlap.
test('no day lies in two annual periods, whose expenses would be deducted twice', async () => {
  const { period } = await research();
  await period(2025);
  const late = { periodFrom: '2025-12-31', partialReason: 'Özel hesap dönemi' };
  await expect(period(2026, { ...late, periodTo: '2026-06-30' })).rejects.toThrow(
    '31.12.2025 dönemiyle çakışıyor',
  );
  await expect(period(2026, { ...late, periodFrom: '2026-01-01', periodTo: '2027-01-01' })).rejects.toThrow(
    'en fazla 12 aylık',
  );
  await period(2026);
});

// The 1,000,000 are kept without revaluation and marked as partly certain, with the absent rate
// named. Giving no value at all would let the amount drop out of the years that follow.
test('what is carried in isn’t lost while nobody knows the rate of its year', async () => {
  const { period, finalize, compute } = await research();
  const year = { partialReason: 'Özel hesap dönemi', priorSpendManualMinor: 0, profitMinor: 0 };
  const first = await period(2027, {
    ...year,
    periodFrom: '2027-07-01',
    periodTo: '2028-06-30',
    carryInManualMinor: 1_000_000_00,
  });
  expect((await compute(first.id)).next.join()).toContain('eksiklerini tamamlayın');
  // An unknown rate asks for completion but doesn't prevent finalising, unlike an unknown
  // entitlement.
  await finalize(first);
  const second = await period(2028, { ...year, periodFrom: '2028-07-01', periodTo: '2029-06-30' });
  expect((await compute(second.id)).deduction).toMatchObject({
    carryIn: { value: '1000000', status: 'kismi' },
    carryOut: { value: '1000000', missing: ['YENIDEN_DEGERLEME_ORANI'] },
  });
});

// The unclassified expense makes the base unknown, and a result without a base can't be frozen.
// The second `classify` has no id or version, so it is a new class for the same expense and not a
// change of the first.
test('a period without a known entitlement stays open, and nobody classifies an expense twice', async () => {
  const { expense, classify, period, finalize } = await research();
  const { id } = expense(900_00);
  const year = await period(2025, { profitMinor: 500_00 });
  await expect(finalize(year)).rejects.toThrow('kesinleştirilemez: İndirime esas harcama hesaplanamadı');
  await classify(id);
  await expect(classify(id)).rejects.toThrow('sınıfı zaten yazılmış');
});

// The expense has two grants, and the expected list has just one: the rejected grant doesn't
// count. The open one leaves the base unknown until its effect is decided, after which it is 900 −
// 200 = 700.
test('the expense list gives a page of the column with its grants and open questions', async () => {
  const { owner, companyId, expense, grant, classify } = await research();
  const march = expense(900_00, { documentNo: 'F-1' });
  await classify(march.id);
  const { id: allocationId } = grant(march.id, 200_00);
  grant(march.id, 100_00, { decision: 'reddedildi' });
  const view = (input: object = {}) =>
    owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge', ...input });
  expect(await view()).toMatchObject({
    total: 1,
    rows: [{ label: 'Sarf (F-1)', baseMinor: null, grants: [{ allocationId, effect: 'dogrulanmali' }] }],
  });
  await owner.call('argeInd.hibeEtkisiKaydet', {
    companyId,
    allocationId,
    effect: 'dusulur',
    basisRef: 'Tebliğ md. 5',
  });
  expect((await view()).summary.base).toMatchObject({ value: '700', status: 'kesin' });
  // The filter narrows the rows and not the summary, so the totals keep describing the whole year
  // while a user looks at the open expenses alone.
  expect(await view({ onlyOpen: true })).toMatchObject({ total: 0, summary: { rowCount: 1 } });
  expect((await view({ month: '2025-04' })).total).toBe(0);
});

// Takes the base through a chain of causes for doubt and removes each before the next one comes.
// The value shows what is certain so far, `missing` what stands in the way.
test('the base names the staff time and the approved grant that stand with no expense', async () => {
  const records = await research();
  const { core, owner, companyId, projectId, expense, classify, period, compute } = records;
  await classify(expense(900_00).id);
  const year = await period(2025, { profitMinor: 500_00, carryInManualMinor: 0 });
  const base = async () => (await compute(year.id)).deduction.base;
  // An expense of a second project without a link could belong to the deduction. Its 70 make the
  // base uncertain until they are put outside the scope with a reason.
  const stranger = researchProject(core.database.db, companyId, 'TGB-1').expense(70_00);
  expect(await base()).toMatchObject({ status: 'kismi', value: '900' });
  await owner.call('argeInd.giderSinifiKaydet', {
    companyId,
    expenseId: stranger.id,
    expenseClass: 'kapsam_disi',
    deductionBasis: 'esas_degil',
    deductionReason: 'Teknokent projesi',
  });
  expect(await base()).toMatchObject({ status: 'kesin', value: '900' });

  // 300 of staff time without a personnel expense hint at wages that were never entered, so they
  // are named but not added to the base.
  await owner.call('destek.zamanKaydet', {
    companyId,
    projectId,
    personRef: 'P-7',
    workDate: '2025-04-01',
    minutes: 480,
    costMinor: 300_00,
  });
  expect(await base()).toMatchObject({ status: 'kismi', missing: [expect.stringContaining('300,00')] });
  // A centre's project needs nobody's support, so its spending counts also after its outcome.
  const { center, link } = records;
  const path = {
    projectId,
    centerId: center.id,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
  } as const;
  const ended = { outcome: 'basarisiz', outcomeDate: '2024-12-31' } as const;
  await owner.call('argeInd.projeBagiKaydet', { ...link, companyId, ...path, ...ended });
  expect(await base()).toMatchObject({ value: '900', missing: [expect.stringContaining('300,00')] });
  // Wages of the same month and amount cover the recorded time. The doubt is gone, and the base is
  // 900 + 300 = 1,200.
  const salary = expense(300_00, { kind: 'personel', expenseDate: '2025-04-30' });
  await classify(salary.id);
  expect(await base()).toMatchObject({ status: 'kesin', value: '1200' });

  const reconciliation = () => owner.call('argeInd.mutabakat', { companyId });
  // An approved grant without amount or allocation might reduce some expense, so the base is
  // doubted before anybody has allocated it.
  const grant = await owner.call('destek.destekKaydet', {
    companyId,
    projectId,
    title: 'Sanayi Ar-Ge',
    benefitKind: 'hibe',
    decision: 'onaylandi',
  });
  expect(await base()).toMatchObject({
    status: 'kismi',
    missing: [expect.stringContaining('"Sanayi Ar-Ge" hibesi')],
  });
  expect((await reconciliation()).headline).toContain('etkisi belli değil');
  await owner.call('destek.tahsisKaydet', {
    companyId,
    supportId: grant.id,
    sourceKind: 'gider',
    sourceId: salary.id,
    mode: 'tutar',
    amountMinor: 100_00,
  });
  // The allocation ends the doubt about the grant as a whole. What its 100 do to the base is a
  // question of its own, so the check is limited to the grant's title.
  expect((await base()).missing?.join()).not.toContain('Sanayi Ar-Ge');
  // What the allocations leave of it, or take beyond it, makes the base as unsure.
  const known = { amountState: 'kesin', periodTo: '2025-12-31', reason: 'Karar yazısı' } as const;
  // Of 250 approved, the allocated 100 leave 150 open; of 60 approved, they take 40 too much. Both
  // have to be reported. Each save raises the version by one, so the index gives the one to name.
  for (const [index, amountMinor] of [250_00, 60_00].entries()) {
    await owner.call('destek.destekKaydet', { ...grant, ...known, amountMinor, version: index + 1 });
    expect((await base()).missing?.join()).toContain('tahsislerine uymayan "Sanayi Ar-Ge"');
  }

  await owner.call('teknokent.kabulKaydet', {
    companyId,
    projectId,
    zoneName: 'Bilişim Vadisi',
    managerCompany: 'Vadi A.Ş.',
  });
  expect((await compute(year.id)).attention.join()).toContain('P-1: proje teknokentte de kayıtlı');

  // A contract counts before anybody has made a support record of it.
  await owner.call('tkd.dosyaKaydet', { companyId, projectId, stage: 'sozlesme', contractNo: 'S-1' });
  expect((await base()).missing?.join()).toContain('"TÜBİTAK" hibesi');
});

// The project's half of the yearly 100 is 50. A period of three months has 3/12 of it, which is
// 12.5. The purchase price of 500 itself isn't deducted.
test('provisional tax takes an asset’s depreciation of the months so far, the year all of it', async () => {
  const { owner, companyId, expense, period, compute } = await research();
  await owner.call('argeInd.giderSinifiKaydet', {
    companyId,
    expenseId: expense(500_00, { kind: 'varlik' }).id,
    expenseClass: 'amortisman',
    deductionBasis: 'esas',
    projectSharePercent: '50',
    depreciationMinor: 100_00,
  });
  const base = async (values: object) =>
    (await compute((await period(2025, values)).id)).deduction.base.value;
  const quarter = { periodKind: 'gecici', periodTo: '2025-03-31' };
  expect([await base(quarter), await base({})]).toEqual(['12.5', '50']);
});

/** Files an expense as an asset that is written off, or as what is written off of an earlier one. */
const depreciationOf =
  ({ owner, companyId }: Pick<Awaited<ReturnType<typeof research>>, 'owner' | 'companyId'>) =>
  (expenseId: string, depreciationMinor: number | null) =>
    owner.call('argeInd.giderSinifiKaydet', {
      companyId,
      expenseId,
      expenseClass: 'amortisman',
      deductionBasis: 'esas',
      projectSharePercent: '100',
      depreciationMinor,
    });

// The asset loses 100 a year, which is about 8.33 a month. An entry of 100 in January must be that
// of the year, so three months take 25; one of 8 fits a single month and counts in full.
test.each([
  ['a year’s depreciation that was written in January counts with the months so far', 100_00, '25'],
  ['January’s own is whole', 8_00, '8'],
])('of what an earlier year’s asset loses, %s in provisional tax', async (_, amountMinor, expected) => {
  const { owner, companyId, expense, period, compute } = await research();
  const write = depreciationOf({ owner, companyId });
  await write(expense(500_00, { kind: 'varlik', expenseDate: '2024-06-01' }).id, 100_00);
  // This expense is itself the depreciation of the earlier asset, so it has no yearly amount of
  // its own to be written off.
  await write(expense(amountMinor, { kind: 'diger', expenseDate: '2025-01-31' }).id, null);
  const { id } = await period(2025, { periodKind: 'gecici', periodTo: '2025-03-31' });
  expect((await compute(id)).deduction.base.value).toBe(expected);
});

// Of the 200, 100 are written off in 2024. The zero of 2025 is uncertain until the second 100 are
// entered, whereas that of 2026 is certain, since nothing is left to write off.
test('an asset of an earlier year is missed until its depreciation stands among the expenses', async () => {
  const { owner, companyId, expense } = await research();
  const write = depreciationOf({ owner, companyId });
  const base = async (year: number) =>
    (await owner.call('argeInd.harcama', { companyId, year, kind: 'arge' })).summary.base;
  await write(expense(200_00, { kind: 'varlik', expenseDate: '2024-06-01' }).id, 100_00);
  expect(await base(2024)).toMatchObject({ value: '100', status: 'kesin' });
  expect(await base(2025)).toMatchObject({ value: '0', status: 'kismi' });
  await write(expense(100_00, { kind: 'diger' }).id, null);
  expect(await base(2025)).toMatchObject({ value: '100', status: 'kesin' });
  // Two years have written it off.
  expect(await base(2026)).toMatchObject({ value: '0', status: 'kesin' });
});

// The 1,000 count in 2025 although they were capitalised on its last day. The depreciation entered
// for 2026 may be that of the same costs, so its base is unknown until a reason says that it
// belongs to something else.
test('capitalised development costs are deducted when spent, and not again with their depreciation', async () => {
  const { owner, companyId, expense, classify } = await research();
  const base = async (year: number) =>
    (await owner.call('argeInd.harcama', { companyId, year, kind: 'arge' })).summary.base;
  const spent = await classify(expense(1_000_00).id);
  const capitalized = { capitalized: true, capitalizedOn: '2025-12-31' } as const;
  await owner.call('argeInd.giderSinifiKaydet', { ...spent, ...capitalized, companyId });
  const written = await owner.call('argeInd.giderSinifiKaydet', {
    companyId,
    expenseId: expense(200_00, { kind: 'diger', expenseDate: '2026-03-31' }).id,
    expenseClass: 'amortisman',
    deductionBasis: 'esas',
    projectSharePercent: '100',
  });
  expect([await base(2025), (await base(2026)).value]).toMatchObject([
    { value: '1000', status: 'kesin' },
    null,
  ]);
  const deductionReason = 'Test cihazının amortismanı';
  // `written` brings id and version, so the reason is added to the same class. The 200 then count
  // in full.
  await owner.call('argeInd.giderSinifiKaydet', { ...written, companyId, deductionReason });
  expect(await base(2026)).toMatchObject({ value: '200', status: 'kesin' });
});

// Both deductions have 800 and share earnings of 1,000. The research one takes its 800 first; 200
// remain for design, which carries 600 on.
test('both columns together use no more than the earnings', async () => {
  const { core, owner, companyId, expense, classify, period, compute, finalize } = await research();
  const design = researchProject(core.database.db, companyId, 'T-1');
  await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId: design.project.id,
    beneficiaryPath: 'destekli_proje',
    activityKind: 'tasarim',
  });
  await classify(expense(800_00).id);
  await classify(design.expense(800_00).id);
  const values = { profitMinor: 1_000_00, carryInManualMinor: 0, priorSpendManualMinor: 800_00 };
  const first = await period(2025, values);
  const second = await period(2025, { ...values, deductionKind: 'tasarim' });
  expect((await compute(second.id)).attention.join()).toContain('birlikte kazancı aşamaz');
  const offered = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    return alanlar?.find(({ label }) => label.includes('Ar-Ge'))?.figure;
  };
  await finalize(first);
  // With one of two periods finalised, the offer is 800 and names the deduction still to come, so
  // that nobody takes it for the year's whole amount.
  expect(await offered()).toMatchObject({ value: '800', status: 'kismi', missing: ['Tasarım indirimi'] });
  await finalize(second);
  expect(await offered()).toMatchObject({ value: '1000', status: 'kesin' });
  expect(await compute(second.id)).toMatchObject({
    saved: { totalUsed: { value: '200' }, deduction: { carryOut: { value: '600' } } },
  });
  // Finalising the second must not shift the first. If each were limited by what the other leaves,
  // both would count as changed.
  expect((await compute(first.id)).changedSinceSaved).toBe(false);
});

// The export deduction is 400 of the 500 earned and is lost if not used in the year, while
// research can be carried on. Of 1,000 in earnings, 600 are therefore left for research.
test('research leaves earnings to the deduction of exported services, which isn’t carried on', async () => {
  const { owner, companyId, expense, classify, period, compute } = await research();
  await classify(expense(900_00).id);
  const earned = { earningMinor: 500_00, transferredMinor: 500_00, transferredOn: '2025-06-01' };
  await owner.call('ihrac.hizmetKaydet', {
    ...earned,
    companyId,
    label: 'Danışmanlık',
    taxYear: 2025,
    serviceKind: 'muhendislik',
    scopeDecision: 'evet',
    foreignCustomer: 'evet',
    benefitPlace: 'yurt_disi',
    invoiceToForeign: 'evet',
  });
  const own = { carryInManualMinor: 0, priorSpendManualMinor: 900_00 };
  const { id } = await period(2025, { ...own, taxInput: { ticariBilancoKariMinor: 1_000_00 } });
  // The result still uses 900, limited by the entitlement, but it is partly certain and the note
  // points to the 600.
  expect((await compute(id)).totalUsed).toMatchObject({
    value: '900',
    status: 'kismi',
    note: expect.stringContaining('yalnız kalan 600,00 ₺'),
  });
  // Naming the 400 in the tax input settles the matter: the same base now gives 600 without doubt.
  const named = { ticariBilancoKariMinor: 1_000_00, dusulemezMinor: 400_00 };
  const quarter = { periodKind: 'gecici', carryInManualMinor: 0, taxInput: named };
  expect((await compute((await period(2025, quarter)).id)).totalUsed).toMatchObject({
    value: '600',
    status: 'kesin',
  });
});

// The 100 paid into the startup come off the earnings of 950, so the note speaks of 850. As with
// the export deduction, 900 stay in the result as a partly certain amount until the user has
// decided.
test('research leaves earnings to the deduction of capital in startups, which isn’t carried on either', async () => {
  const { owner, companyId, expense, classify, period, compute } = await research();
  await classify(expense(900_00).id);
  await owner.call('giris.finansmanKaydet', {
    companyId,
    dealKind: 'yatirimci_indirimi',
    label: 'Girişim',
    phase: 'kapandi',
    deductionRoute: 'teknogirisim_sermaye',
    investorTaxpayer: 'kurum',
    investorProfitMinor: 1_000_00,
    investorEquityMinor: 9_000_00,
    capitalPaidMinor: 100_00,
    capitalPaidOn: '2025-06-02',
    projectUsedMinor: 100_00,
  });
  const typed = { carryInManualMinor: 0, priorSpendManualMinor: 900_00 };
  const { id } = await period(2025, { ...typed, taxInput: { ticariBilancoKariMinor: 950_00 } });
  expect((await compute(id)).totalUsed).toMatchObject({
    value: '900',
    status: 'kismi',
    note: expect.stringContaining('yalnız kalan 850,00 ₺'),
  });
});

// Goes from no grant through an undecided one to a decided one. `toEqual` shows that the decision
// is then the single step left; after it, 900 − 200 = 700 is the base with the grant.
test('the reconciliation names what a grant changes and what is still to be decided', async () => {
  const { owner, companyId, expense, grant, classify } = await research();
  const view = () => owner.call('argeInd.mutabakat', { companyId });
  expect(await view()).toMatchObject({
    headline: 'Ar-Ge giderlerine tahsis edilmiş hibe yok; indirim tabanı hibeden etkilenmiyor.',
    next: [expect.stringContaining('Hibe tahsisi yok')],
  });
  const { id } = expense(900_00);
  await classify(id);
  const { id: allocationId } = grant(id, 200_00);
  expect((await view()).next).toEqual([expect.stringContaining('kararını dayanağıyla yazın')]);
  const decision = { companyId, allocationId, effect: 'dusulur', basisRef: 'Tebliğ md. 5' } as const;
  await owner.call('argeInd.hibeEtkisiKaydet', decision);
  // Sending the same decision again has no id, so it would be a second decision on one allocation
  // and is refused.
  await expect(owner.call('argeInd.hibeEtkisiKaydet', decision)).rejects.toThrow('zaten yazılmış');
  expect(await view()).toMatchObject({
    headline: expect.stringContaining('kesinleşmiş fark 200,00 ₺.'),
    rows: [{ baseWithGrantMinor: 700_00, lines: [{ effectRowVersion: 1 }] }],
  });
  // The allocations now add up to 1,000 against an expense of 900, which has to be corrected
  // before the difference can be relied on.
  grant(id, 800_00);
  expect(await view()).toMatchObject({
    attention: expect.arrayContaining([expect.stringMatching(/^1 gider kaynağını aşan/)]),
    next: expect.arrayContaining([expect.stringContaining('kaynağı aşan tahsisleri düzeltin')]),
  });
});

// An archived class isn't listed on a page of its own, so the row of its expense must carry the id
// and version that bring it back. The same is shown for a grant decision, found on its line of the
// reconciliation.
test('an archived class or decision is found at its expense and comes back from there', async () => {
  const { owner, companyId, expense, grant, classify, setStatus } = await research();
  const { id: expenseId } = expense(900_00);
  await setStatus('gider-sinifi', await classify(expenseId));
  const row = async () =>
    (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).rows[0];
  const archivedClass = (await row())?.archivedClass;
  // Stops with a clear message if the row has no archived class, and lets the type checker know
  // that there is one in the lines below.
  if (!archivedClass) throw new Error('Arşivdeki sınıf listede yok.');
  await setStatus('gider-sinifi', archivedClass, 'aktif');
  expect(await row()).toMatchObject({ classRow: { id: archivedClass.id }, archivedClass: null });

  const { id: allocationId } = grant(expenseId, 200_00);
  const decision = { companyId, allocationId, effect: 'dusulur', basisRef: 'Tebliğ md. 5' } as const;
  await setStatus('hibe-etkisi', await owner.call('argeInd.hibeEtkisiKaydet', decision));
  const line = async () => (await owner.call('argeInd.mutabakat', { companyId })).rows[0]?.lines[0];
  const archivedEffect = (await line())?.archivedEffect;
  if (!archivedEffect) throw new Error('Arşivdeki karar listede yok.');
  await setStatus('hibe-etkisi', archivedEffect, 'aktif');
  expect(await line()).toMatchObject({ effectRowId: archivedEffect.id, archivedEffect: null });
});

// Of the 900 spent, earnings of 500 take 500, so `400,00` is what goes on to the next year. The
// second period has the same days and differs only in its deduction, which is why its heading must
// name it.
test('the report follows a year from its expenses to the next steps', async () => {
  const { owner, companyId, expense, classify, period } = await research();
  await classify(expense(900_00).id);
  await period(2025, { profitMinor: 500_00, carryInManualMinor: 0 });
  await period(2025, { deductionKind: 'tasarim', profitMinor: 500_00, carryInManualMinor: 0 });
  const text = await reportText(owner, ARGE_IND_REPORT_CODE, { sirket: companyId, yil: '2025' });
  for (const part of ['İlk madde ve malzeme', '400,00', 'Kullanılan yasal değerler', 'Sonraki adımlar'])
    expect(text).toContain(part);
  // Both deductions, each under its own name.
  expect(text).toContain('Yıllık dönem 01.01.2025 – 31.12.2025 · Tasarım indirimi');
  // The new expense stays unclassified on purpose. Its class has 1 expense and 1 uncertain one,
  // hence no sum, while the total shows the known 900 with an asterisk for a partly certain
  // amount.
  expense(100_00);
  expect(await reportText(owner, ARGE_IND_REPORT_CODE, { sirket: companyId, yil: '2025' })).toContain(
    'Sınıfı girilmemiş 1 1 Bilgi bekleniyor İlk madde ve malzeme 1 0 900,00 ₺ Toplam 2 1 900,00 ₺*',
  );
});

// Without a file the report shows the running year, here the provisional period of 2026. Files
// then decide the years: one for 2025 replaces 2026, and a second one adds 2024.
test('the adviser’s report shows the deduction of his files’ years, not that of the quarter since', async () => {
  const { owner, companyId, expense, classify, period } = await research();
  for (const expenseDate of ['2024-05-05', '2025-05-05', '2026-02-02'])
    await classify(expense(900_00, { expenseDate }).id);
  for (const year of [2024, 2025]) await period(year, { profitMinor: 500_00, carryInManualMinor: 0 });
  await period(2026, { periodKind: 'gecici', periodTo: '2026-03-31', carryInManualMinor: 0 });
  const shown = async () => {
    const text = await reportText(owner, 'destek-rapor.denetim-ymm', { sirket: companyId });
    // The name of a period stands in several headings, so the matches are put into a set to count
    // each one once.
    return [...new Set(text.match(/esas harcama \(\d+\)|(Yıllık|Geçici vergi) dönem [\d.]+/g))];
  };
  const file = (year: number) =>
    owner.call('ymm.dosyaKaydet', {
      companyId,
      title: `${year} tasdik`,
      taxKind: 'KV',
      year,
      phase: 'hazirlik',
    });
  expect(await shown()).toEqual(['esas harcama (2026)', 'Geçici vergi dönem 01.01.2026']);
  await file(2025);
  const ofYear = ['esas harcama (2025)', 'Yıllık dönem 01.01.2025'];
  expect(await shown()).toEqual(ofYear);
  await file(2024);
  // Both sides are sorted, because the test is about which years appear and not about their order.
  expect((await shown()).sort()).toEqual(
    [...ofYear, 'esas harcama (2024)', 'Yıllık dönem 01.01.2024'].sort(),
  );
});

// The same change passes or fails depending on the link alone. With the centre's link no approval
// number is asked for; once that link is archived, the project is like one that needs an
// institution's approval.
test('a project of the own centre runs without an institution’s approval', async () => {
  const { owner, companyId, projectId, link, setStatus } = await research();
  const run = (version: number) =>
    owner.call('destek.projeKaydet', {
      companyId,
      id: projectId,
      version,
      code: 'P-1',
      title: 'Yeni motor',
      phase: 'yurutuluyor',
    });
  expect(await run(1)).toMatchObject({ phase: 'yurutuluyor', approvalRef: null });
  await setStatus('proje-bagi', link);
  await expect(run(2)).rejects.toThrow('onay numarası');
});

// Leads a centre and a link through the states in which they could contradict each other, on
// saving, archiving and coming back. Each refusal names its own cause, so the messages show which
// check has stopped the call.
test('centres and links keep each other in order, also when they come back from the archive', async () => {
  const { owner, companyId, projectId, center, link, setStatus } = await research();
  // Passing `undefined` for id and version turns the copy of the existing centre into a new one.
  const saveCenter = (values: object) => owner.call('argeInd.merkezKaydet', { ...center, ...values });
  await expect(saveCenter({ id: undefined, version: undefined })).rejects.toThrow('zaten var');
  // The same name is allowed for a centre of another kind, so name and kind together must be
  // unique.
  const design = await saveCenter({ id: undefined, version: undefined, centerKind: 'tasarim_merkezi' });
  await expect(owner.call('argeInd.projeBagiKaydet', { ...link, centerId: design.id })).rejects.toThrow(
    'bir Ar-Ge merkezi seçilmelidir',
  );
  await expect(setStatus('merkez', center)).rejects.toThrow('bağlı etkin projeler var');

  // The link has to go first, because a centre with active projects can't be archived. From here
  // on both are at version 2.
  await setStatus('proje-bagi', link);
  await setStatus('merkez', center);
  const archived = { id: link.id, version: 2 };
  await expect(setStatus('proje-bagi', archived, 'aktif')).rejects.toThrow('Arşivdeki merkez');
  await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId,
    beneficiaryPath: 'destekli_proje',
    activityKind: 'tasarim',
  });
  // The centre is still archived, yet the message is now about the project's other active link, so
  // that check comes before the one of the centre.
  await expect(setStatus('proje-bagi', archived, 'aktif')).rejects.toThrow('etkin bir Ar-Ge bağı var');

  const view = await owner.call('argeInd.merkezler', { includeArchived: true });
  expect(view.centers.map(({ name, status, projectCount }) => [name, status, projectCount])).toEqual([
    ['Motor', 'arsiv', 0],
    ['Motor', 'aktif', 0],
  ]);
  // An archived centre is listed on request, but its gaps ask nobody for attention.
  expect(view.attention.join()).not.toContain('Motor (Ar-Ge merkezi)');

  // This takes the name and kind of the archived centre, which therefore can't become active
  // again.
  await saveCenter({ id: undefined, version: undefined });
  const old = { id: center.id, version: 2 };
  await expect(setStatus('merkez', old, 'aktif')).rejects.toThrow('Aynı adlı etkin bir merkez var');
});

// The first membership has no end when the second begins, so one person would count in two
// centres. Both totals are then only estimated, and neither membership is dropped.
test('whoever moved between two centres is no sure member of either until he has left the first', async () => {
  const { owner, companyId, center } = await research();
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'tasarim_merkezi',
    name: 'Kalıp',
    minimumRoles: [],
  });
  const person = { companyId, personRef: 'AR-1', staffRole: 'teknisyen', fte: '1' } as const;
  const first = { ...person, centerId: center.id, validFrom: '2025-01-01' };
  const { id, version } = await owner.call('argeInd.merkezPersonelKaydet', first);
  await owner.call('argeInd.merkezPersonelKaydet', { ...person, centerId, validFrom: '2026-02-02' });
  const staff = async () =>
    (await owner.call('argeInd.merkezler', { companyId })).centers.map(({ name, assessment }) => [
      name,
      assessment.fteTotal.value,
      assessment.fteTotal.status,
    ]);
  expect(await staff()).toEqual([
    ['Kalıp', '1', 'tahmini'],
    ['Motor', '1', 'tahmini'],
  ]);
  // Leaving on 1 February and starting on the 2nd leaves no shared day. The second centre is now
  // certain of its member, and the first has nobody whose share could be added up.
  await owner.call('argeInd.merkezPersonelKaydet', { ...first, id, version, validTo: '2026-02-01' });
  expect(await staff()).toEqual([
    ['Kalıp', '1', 'kesin'],
    ['Motor', null, 'eksik'],
  ]);
});

// A staff record that is sent with another centre's id is treated as not found, so it can't be
// moved by editing; whoever changes centres gets a second record.
test('staff and events stay with their centre', async () => {
  const { owner, companyId, center } = await research();
  const staff = await owner.call('argeInd.merkezPersonelKaydet', {
    companyId,
    centerId: center.id,
    personRef: 'P-7',
    staffRole: 'teknisyen',
    fte: '0.5',
  });
  const other = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Gövde',
    minimumRoles: [],
  });
  await expect(owner.call('argeInd.merkezPersonelKaydet', { ...staff, centerId: other.id })).rejects.toThrow(
    'Personel kaydı bulunamadı',
  );
  // An audit that isn't completed is listed among the centre's events but doesn't take away its
  // certificate's effect.
  await owner.call('argeInd.merkezOlayKaydet', {
    companyId,
    centerId: center.id,
    eventKind: 'denetim',
    eventDate: '2026-01-05',
    summary: 'Yerinde denetim',
    completed: false,
  });
  const { centers } = await owner.call('argeInd.merkezler', { companyId });
  expect(centers.find(({ id }) => id === center.id)).toMatchObject({
    assessment: { usable: true, fteTotal: { value: '0.5' } },
    events: [{ eventKind: 'denetim' }],
  });
});

// The cancellation is entered a day ahead. The centre still counts on the 10th and no longer on
// the 11th, so the day of the event is already one without it.
test('the home screen counts a centre among what runs until the day of its cancellation, and again once it is certified anew', async () => {
  const { core, owner, companyId, center } = await research();
  const isCounted = async () =>
    (await owner.call('genelbakis.ozet', { companyId })).tesvik.counts.some(({ label }) =>
      label.startsWith('Ar-Ge'),
    );
  core.setNow('2026-03-10T09:00:00.000Z');
  const cancelled = { eventKind: 'iptal', eventDate: '2026-03-11', summary: 'İptal kararı' } as const;
  await owner.call('argeInd.merkezOlayKaydet', { companyId, centerId: center.id, ...cancelled });
  expect(await isCounted()).toBe(true);
  core.setNow('2026-03-11T09:00:00.000Z');
  expect(await isCounted()).toBe(false);
  // The new certificate date lies after the cancellation, which makes the centre count again
  // although the event stays on record.
  await owner.call('argeInd.merkezKaydet', { ...center, certificateDate: '2026-03-12' });
  expect(await isCounted()).toBe(true);
});

// Shows how the offered amount changes when the investment due by the end of 2026 isn't made: from
// certain to doubtful, then reduced by 20 %, and back to the full amount once the payment is
// recorded.
test('a corporate tax form is offered what a missed duty to invest leaves of the deduction', async () => {
  const { core, owner, companyId, expense, classify, period, compute, finalize } = await research();
  await classify(expense(10_000_000_00, { expenseDate: '2025-02-01' }).id);
  const values = { carryInManualMinor: 0, priorSpendManualMinor: 99_000_000_00 };
  await finalize(await period(2025, { ...values, profitMinor: 20_000_000_00 }));
  const offered = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    const found = alanlar.find(({ label }) => label.includes('Ar-Ge'))?.figure;
    return [found?.value, found?.status];
  };
  // The form contains the deduction as it was offered at first, so `outdated` can tell when the
  // offer moves away from it.
  const girdi = { yil: 2025, ticariBilancoKariMinor: 0, asgaridenDusulebilirIstisnalarMinor: 10_000_000_00 };
  const hesap = { arac: 'kurumlar', girdi } as const;
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Kurumlar vergisi', hesap });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;

  const file = { companyId, title: '2025 dosyası', taxKind: 'KV', year: 2025, phase: 'hazirlik' } as const;
  const { id: fileId } = await owner.call('ymm.dosyaKaydet', file);
  const advisersResult = async () => {
    const { items } = await owner.call('ymm.dosyaDetay', { companyId, id: fileId });
    return items.find(({ kalemId }) => kalemId === 'b2')?.result.status;
  };

  // The last day for the investment is still in time. One day later nothing is on record, so the
  // amount stays at 10,000,000 but is no longer certain, in the form and in the adviser's file.
  core.setNow('2026-12-31T09:00:00.000Z');
  expect([await offered(), await outdated()]).toEqual([['10000000', 'kesin'], null]);
  expect(await advisersResult()).toBe('hesaplandi');
  core.setNow('2027-01-01T09:00:00.000Z');
  expect(await offered()).toEqual(['10000000', 'kismi']);
  expect(await advisersResult()).toBe('kismi');
  const record = {
    companyId,
    regime: 'arge_5746',
    label: '2025 indirimi',
    incomeYear: 2025,
    fundYear: 2026,
  } as const;
  // The record covers 9,000,000, of which 20 % or 1,800,000 are lost; 8,200,000 remain. The other
  // 1,000,000 have no record, so the amount is still uncertain.
  const duty = await owner.call('giris.yukumlulukKaydet', { ...record, sourceAmountMinor: 9_000_000_00 });
  expect(await offered()).toEqual(['8200000', 'kismi']);
  const { id: dutyId, version } = duty;
  // With the whole 10,000,000 on record the loss is 2,000,000, and the remaining 8,000,000 are
  // certain because the deadline has passed.
  const whole = { ...record, id: dutyId, version, sourceAmountMinor: 10_000_000_00 };
  await owner.call('giris.yukumlulukKaydet', whole);
  expect(await offered()).toEqual(['8000000', 'kesin']);
  const [saved] = (await owner.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' })).periods;
  expect((await compute(saved?.id ?? '')).attention.join()).toContain(
    '2.000.000,00 ₺ tutarından yararlanılamaz',
  );
  expect(await outdated()).toContain('10.000.000,00 ₺ idi, bugün 8.000.000,00 ₺');
  // The payment is entered after the deadline but dated on its last day, and what counts is the
  // day of payment. Its 300,000 are the full 3 %, so the loss is undone and the saved form is
  // current again.
  await owner.call('giris.yatirimKaydet', {
    companyId,
    obligationId: duty.id,
    label: 'Fon payı',
    instrument: 'fon',
    eligibility: 'uygun',
    paidMinor: 300_000_00,
    paidOn: '2026-12-31',
  });
  expect([await offered(), await outdated()]).toEqual([['10000000', 'kesin'], null]);
});
