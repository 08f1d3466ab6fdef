/*
 * Checks that the contribution ledger agrees with whatever else reckons with it: the reduced
 * corporate tax, the guide, suggestions, projections, saved calculations and provisional tax. Most
 * tests begin with investment(), which sets up a company with one certificate in a fresh core and
 * returns helpers bound to both. They write uses through the same operations as a user, then
 * compare the figures and warnings that come back. Versions matter throughout: a change names the
 * version it was made against, so later steps depend on how often the earlier ones wrote.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { indirimliKvInputSchema } from '#shared/vergi/indirimli-kv-input.ts';
import { turetmeKuyruguOf } from '../../../calistirma/derivation/queue/queue.ts';
import { testCore } from '../../../testing/test-core.ts';

const REASON = 'Kayıt hatası';
/**
 * Amounts go in as whole kuruş. Rounding is needed because a fraction such as 1_200_000.55 times
 * 100 may miss the whole number in floating point.
 */
const tl = (lira: number) => Math.round(lira * 100);

/**
 * The discount rate of 60 % on a corporate tax of 25 % spares 15 points, so a base of 1.000.000
 * uses 150.000 of contribution. Nearly all amounts below follow from this and from the 30 % that
 * spending earns.
 */
const CERTIFICATE = {
  certificateNo: '512',
  investmentMinor: tl(10_000_000),
  contributionRate: '0.300000',
  discountRate: '0.600000',
  applicationDate: '2025-09-01',
  issueDate: '2025-10-01',
};

/**
 * The default spending of 3.000.000 earns 900.000, which is the limit many tests run into; zero
 * writes no spending at all. The clock stands at 1 February 2027, so 2026 is over but has only
 * just ended.
 */
async function investment(spent = 3_000_000, turetme = false) {
  const core = await testCore({ seeded: true, turetme, now: '2027-02-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    ...CERTIFICATE,
  });
  const here = { companyId, certificateId };
  if (spent)
    await owner.call('tesvik.spendingAdd', {
      ...here,
      spentOn: '2025-11-03',
      amountMinor: tl(spent),
      kind: 'makine',
      tags: ['vergi'],
    });
  // The base is given in lira. The rest is spread last, so it can replace the source yatirim or
  // add fields such as the investment period.
  const use = (period: string, base: number, rest: Partial<OperationInput<'tesvik.useAdd'>> = {}) =>
    owner.call('tesvik.useAdd', {
      ...here,
      period,
      source: 'yatirim',
      taxableBaseMinor: tl(base),
      ...rest,
    });
  // The version must be the one the use has now: 1 after it was added, and one more after each
  // change of status.
  const setStatus = (id: string, version: number, status: 'aktif' | 'iptal') =>
    owner.call('tesvik.useStatus', { companyId, id, version, status, reason: REASON });
  const ledger = (includeCancelled = false) => owner.call('tesvik.ledger', { companyId, includeCancelled });
  /** The same period by the reduced corporate tax itself. */
  const inputOf = (donem: string, yatirim: number, diger = 0) =>
    indirimliKvInputSchema.parse({
      yil: Number(donem.slice(0, 4)),
      donem,
      senaryo: 'gerceklesen',
      kurumlar: { ticariBilancoKariMinor: tl(20_000_000) },
      donemKazanci: {},
      belgeler: [
        {
          belgeId: certificateId,
          yatirimDonemi: true,
          yatirimKazanciMinor: tl(yatirim),
          digerKazanciMinor: tl(diger),
        },
      ],
    });
  // Calculates without writing to the ledger, so it can be asked before and after a use to see
  // what the use changed. The company's profit stays at 20 million, whatever bases are given.
  const declare = (...of: Parameters<typeof inputOf>) =>
    owner.call('vergiHesap.indirimliKv', { companyId, girdi: inputOf(...of) });
  // The input names a single certificate, so the first one is the whole answer.
  const taxOf = async (...asked: Parameters<typeof declare>) =>
    (await declare(...asked)).indirimliKv?.belgeler[0];
  return { core, owner, companyId, certificateId, here, use, setStatus, ledger, inputOf, declare, taxOf };
}

test('the ledger of a year holds what the reduced corporate tax uses, and is cancelled from its end', async () => {
  const { use, setStatus, ledger, taxOf } = await investment();
  // Bases run on from the start of the year: 2026-Q2 includes what Q1 had, and the year includes
  // both. At 15 % the year would take 765.000 and 300.000, more than the 900.000 earned, so the
  // limit is tested too.
  const year = [
    ['2026-Q1', 1_200_000.55, 0],
    ['2026-Q2', 2_333_333.33, 900_000],
    ['2026', 5_100_000, 2_000_000],
  ] as const;
  const written: Awaited<ReturnType<typeof use>>['use'][] = [];
  for (const [period, yatirim, diger] of year) {
    // Asked before anything is written, because the difference to the ledger is gone once the use
    // has been recorded.
    const before = await taxOf(period, yatirim, diger);
    const own = await use(period, yatirim);
    written.push(own.use);
    // Other income goes in after the investment's own. An entry that is refused counts as zero,
    // and the calculation must then have named zero as well.
    const other =
      diger > 0
        ? await use(period, diger, { source: 'diger', investmentPeriod: true }).catch(() => null)
        : null;
    expect([own.use.usedContributionMinor, other?.use.usedContributionMinor ?? 0]).toEqual([
      before?.yatirimDefterFarkiMinor,
      before?.digerDefterFarkiMinor,
    ]);
    // Calculating the same period again must leave the same rest; a smaller one would mean that
    // the use just written had been taken off twice.
    expect(await taxOf(period, yatirim, diger)).toMatchObject({ kalanMinor: before?.kalanMinor });
  }
  const { pools, periods } = await ledger();
  // 30 % of what was spent: the year uses it up.
  expect([pools[0]?.pool.value, pools[0]?.remaining.value]).toEqual(['900000', '0']);
  expect(periods.map(({ period }) => period)).toEqual(['2026-Q2', '2026-Q1', '2026']);

  // Later uses hold only what they add to the earlier ones, so taking Q1 away first would leave Q2
  // without its ground. The refusal has to name the use that must go first.
  const [first, second, last] = written.map(({ id }) => id);
  await expect(setStatus(first ?? '', 1, 'iptal')).rejects.toThrow(
    '2026-Q2 dönemi için daha sonraki bir kayıt var; geçici vergi kayıtları kümülatiftir. 2026-Q1 kaydı iptal edilmeden önce 2026-Q2 kaydını iptal edin.',
  );
  // The year, then Q2, then Q1. The uses for other income stay as they are, which is why only
  // three cancelled ones are expected and only the investment's part must fall to zero.
  for (const id of [last, second, first]) await setStatus(id ?? '', 1, 'iptal');
  const after = await ledger(true);
  expect(after.uses.filter(({ status }) => status === 'iptal')).toHaveLength(3);
  expect(new Set(after.periods.map(({ investmentUsed }) => investmentUsed.value))).toEqual(new Set(['0']));
});

test('what was spent until June earns its contribution in a year from July', async () => {
  const { owner, companyId, here, use, taxOf } = await investment(0);
  // The fiscal year 2025 runs until 30 June 2026, so the spending of March 2026 still lies in it
  // although the calendar says otherwise.
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, ...days });
  await owner.call('tesvik.spendingAdd', {
    ...here,
    spentOn: '2026-03-10',
    amountMinor: tl(3_000_000),
    kind: 'makine',
    tags: ['vergi'],
  });
  // In a year from July the second quarter ends in December, before the only spending. The refusal
  // must write nothing, since the year afterwards still gets the whole contribution.
  await expect(use('2025-Q2', 10_000_000)).rejects.toThrow();
  // 15 % of ten million would be 1.500.000, but the 3.000.000 spent by the end of June earn only
  // 900.000.
  expect((await use('2025', 10_000_000)).use.usedContributionMinor).toBe(tl(900_000));
  expect(await taxOf('2025', 10_000_000)).toMatchObject({ kalanMinor: 0 });
});

test('a year’s tax isn’t offered the use of its quarters as that of the year', async () => {
  const { owner, companyId, use } = await investment();
  // Reads the suggestion anew at each call, because the same field is expected to change once the
  // year itself has a use.
  const offered = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 })).alanlar?.find(
      ({ key }) => key === 'yeniTesvikAlinmayanVergi',
    )?.figure;
  // 15 % of one million is offered only as an estimate while a quarter is all there is. The year's
  // own use then gives 300.000 as final: the whole of the year, not just the 150.000 it adds to
  // the quarter.
  await use('2026-Q3', 1_000_000);
  expect(await offered()).toMatchObject({ value: '150000', status: 'tahmini' });
  await use('2026', 2_000_000);
  expect(await offered()).toMatchObject({ value: '300000', status: 'kesin' });
  // The provisional tax has no field for it.
  const girdi = { yil: 2026, donemler: [{ donem: 1, ticariKarMinor: tl(1_000_000) }] };
  // Neither the provisional tax nor the income tax of an owner applies the reduced rate, so each
  // has to say so instead of passing over the recorded use.
  const { uyarilar } = await owner.call('vergiHesap.geciciVergi', { companyId, girdi });
  expect(uyarilar).toContainEqual(expect.stringContaining('bu hesap indirimli oranı uygulamaz'));
  const kalemler = [{ tur: 'ticari' as const, brutMinor: tl(1_000_000) }];
  const ofOwner = await owner.call('vergiHesap.gelir', { companyId, girdi: { yil: 2026, kalemler } });
  expect(ofOwner.uyarilar).toContainEqual(expect.stringContaining('md. 32/A-9'));
});

test('the provisional tax that the books suggest is without what the certificate spares, until it is cancelled', async () => {
  // The second argument turns on the derivation, without which the books would lead to no
  // suggested return.
  const { core, owner, companyId, certificateId, use } = await investment(3_000_000, true);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 3 });
  const rows = [
    { accountCode: '102', debit: '1000000' },
    { accountCode: '600', credit: '1000000' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const suggested = async () => {
    // The estimate is derived in a queue after each write. Reading it before the queue is idle
    // could return the figure from before the change.
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return estimate?.totals.hesaplananMinor;
  };
  // The books give a profit of one million: 25 % of it is 250.000. The use spares 150.000 and
  // leaves 100.000, and cancelling the certificate, not the use, must bring back the full tax.
  expect(await suggested()).toBe(tl(250_000));
  await use('2026-Q1', 1_000_000);
  expect(await suggested()).toBe(tl(100_000));
  const cancelled = { companyId, id: certificateId, version: 1, status: 'iptal', reason: REASON } as const;
  await owner.call('tesvik.certificateStatus', cancelled);
  expect(await suggested()).toBe(tl(250_000));
});

test('a year that uses less than its quarters says what the ledger holds too much', async () => {
  const { use, declare } = await investment();
  // By Q2 the ledger holds 15 % of 3.000.000, which is 450.000. A year with a base of 1.000.000
  // needs only 150.000, so 300.000 are too much; with 3.000.000 again nothing is.
  await use('2026-Q2', 3_000_000);
  const told = async (base: number) =>
    (await declare('2026', base)).uyarilar.some((text) => text.includes('kullanılandan 300.000,00 ₺ fazla'));
  expect([await told(1_000_000), await told(3_000_000)]).toEqual([true, false]);
});

test('a cancelled use comes back only where the year still adds up to its base', async () => {
  const { use, setStatus } = await investment();
  // The first use of the year, so its own base is the full 1.000.000. Each attempt below to bring
  // it back is judged against what is active at that moment.
  const { id } = (await use('2026-Q2', 1_000_000)).use;
  const cancelled = await setStatus(id, 1, 'iptal');
  // With Q1 now holding 600.000, the old Q2 entry would bring the half-year to 1.600.000 instead
  // of the 1.000.000 it was declared with.
  const earlier = await use('2026-Q1', 600_000);
  await expect(setStatus(id, cancelled.version, 'aktif')).rejects.toThrow('artık bu tutarı vermiyor');
  const again = await use('2026-Q2', 1_000_000);
  // Written afresh, Q2 takes only what Q1 hasn't: 1.000.000 less 600.000.
  expect(again.use.taxableBaseMinor).toBe(tl(400_000));
  // This time another use is active for the same period and source, so it is the guard against
  // double use that answers.
  await expect(setStatus(id, cancelled.version, 'aktif')).rejects.toThrow('çift kullanım engeli');
  // The later use goes first, as the cancelling order demands. With both gone the old entry fits
  // again with its full base.
  await setStatus(again.use.id, 1, 'iptal');
  await setStatus(earlier.use.id, 1, 'iptal');
  expect(await setStatus(id, cancelled.version, 'aktif')).toMatchObject({ status: 'aktif' });
});

test.each([
  ['a corrected spending', { amountMinor: tl(300_000) }, null, '90.000,00'],
  ['another discount rate', null, { discountRate: '0.400000' }, '100.000,00'],
  ['the cancelled certificate', null, { status: 'iptal' as const }, 'belge iptal edildiği için 0,00'],
  ['an archived certificate', null, { status: 'arsiv' as const }, 'belge arşivde olduğu için 0,00'],
])('a recorded use says what the certificate gives today after %s', async (_, spending, change, today) => {
  const { owner, companyId, certificateId, use, ledger, inputOf } = await investment(12_000_000);
  const hesap = { arac: 'indirimliKv', girdi: inputOf('2025', 1_000_000) } as const;
  // Saved before the use is written, so the check for null below also shows that recording the use
  // alone doesn't make the calculation outdated.
  const saved = await owner.call('vergiHesap.kaydet', { companyId, title: 'İndirimli', hesap });
  await use('2025', 1_000_000);
  const calculation = async () => (await owner.call('vergiHesap.getir', { id: saved.id })).outdated;
  expect(await calculation()).toBeNull();
  const [spent] = (await owner.call('tesvik.spendings', { companyId, certificateId })).spendings;
  const id = { companyId, id: certificateId, version: 1 };
  // The spending is sent back whole with its own id and version, and only the amount replaced. The
  // other rows change the certificate, either by its status or by its terms.
  if (spending && spent) await owner.call('tesvik.spendingUpdate', { ...spent, ...spending, companyId });
  else if (change && 'status' in change)
    await owner.call('tesvik.certificateStatus', { ...id, ...change, reason: REASON });
  else await owner.call('tesvik.certificateUpdate', { ...CERTIFICATE, ...id, ...change });

  // The recorded 150.000 stays as the value, since it is what was declared. Only the status and
  // the note tell that today's reckoning differs.
  const outdated = {
    value: '150000',
    status: 'kismi',
    note: expect.stringContaining(`150.000,00 ₺ idi, bugün ${today} ₺`),
  };
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(alanlar.find(({ label }) => label.includes('katkı kullanımı'))?.figure).toMatchObject(outdated);
  // An array in toMatchObject has to match in length as well, so the ledger must give this one
  // warning and no second.
  expect(await ledger()).toMatchObject({
    warnings: [expect.stringContaining(today)],
    uses: [{ used: outdated }],
  });
  const guide = await owner.call('tesvik.guide', { companyId, certificateId, period: '2025' });
  expect(guide.warnings.join()).toContain(today);
  // A saved calculation gives the bare amount without the reason, so only the last word of the
  // expected text is looked for.
  expect(await calculation()).toContain(`150.000,00 ₺ idi, bugün ${today.split(' ').at(-1)} ₺`);

  // What follows is checked only for the corrected spending and the other discount rate, where the
  // certificate itself stays active.
  if (change && 'status' in change) return;
  const { risks } = await owner.call('tesvikYasam.detail', { companyId, certificateId });
  expect(risks.map(({ message }) => message).join()).toContain(today);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const rows = [
    { accountCode: '102', debit: '100', credit: '' },
    { accountCode: '500', debit: '', credit: '100' },
  ];
  // The analysis needs a trial balance to run on. Its amounts don't matter here, only that the
  // remaining contribution shows as partial in the summary too.
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'a' });
  const { glance } = await owner.call('ozet.getir', { runId });
  expect(glance.find(({ code }) => code === 'KALAN_KATKI')?.figure.status).toBe('kismi');
});

test('a recorded use is told that its year’s corporate tax rate was corrected', async () => {
  const { owner, use, ledger } = await investment();
  // 15 % of five million is 750.000. At a corporate tax of 30 % it becomes 18 %, exactly the
  // 900.000 earned, so the limit doesn't blur the new figure.
  await use('2025', 5_000_000);
  expect((await ledger()).warnings).toEqual([]);
  const change = { code: 'KV_ORANI', value: '0,3', validFrom: '2025-01-02', reason: REASON };
  await owner.call('uyum.parametreDuzenle', change);
  // 60 % of 30 in place of 25 points.
  expect((await ledger()).warnings).toEqual([
    expect.stringContaining('kullanılan katkı 750.000,00 ₺ idi, bugün 900.000,00 ₺'),
  ]);
});

test('a use that no longer fits the contribution stays cancelled', async () => {
  // One million spent earns 300.000, and the use takes 285.000 of it. Once 100.000 are entered as
  // used before the ledger began, 200.000 are left and the use can't come back.
  const { owner, companyId, certificateId, use, setStatus } = await investment(1_000_000);
  const { id } = (await use('2026', 1_900_000)).use;
  await setStatus(id, 1, 'iptal');
  await owner.call('tesvik.certificateUpdate', {
    ...CERTIFICATE,
    companyId,
    id: certificateId,
    version: 1,
    usedContributionMinor: tl(100_000),
  });
  await expect(setStatus(id, 2, 'aktif')).rejects.toThrow('bugünkü havuza ve sınırlara sığmıyor');
});

test('the earnings that were entered bound the bases, and the terms decide the regime', async () => {
  const { owner, companyId, here, use } = await investment();
  const earning = { companyId, period: '2026-Q1', source: 'yatirim', amountMinor: tl(500_000) } as const;
  // A null version stands for a new entry. Sending the same earnings again without any version
  // must fail, as it would otherwise overwrite a row that the sender hasn't seen.
  const saved = await owner.call('indirimliKv.kazancKaydet', { ...earning, version: null });
  await expect(owner.call('indirimliKv.kazancKaydet', earning)).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  // One kuruş above the entered earnings is enough for a refusal, and the error must point to the
  // field of the base.
  await expect(use('2026-Q1', 500_000.01)).rejects.toMatchObject({
    details: { issues: [{ path: 'taxableBaseMinor' }] },
  });
  await owner.call('indirimliKv.kazancKaydet', {
    ...earning,
    amountMinor: tl(700_000),
    version: saved.version,
  });
  expect((await use('2026-Q1', 600_000)).plan.earningsCheck).toBe('uygun');
  const doubt = async () => (await owner.call('tesvik.ledger', { companyId })).uses[0]?.used.note;
  // The earnings may be lowered below a base already used. The ledger doesn't refuse that but puts
  // the doubt into the note of the use.
  await owner.call('indirimliKv.kazancKaydet', { ...earning, version: 2 });
  expect(await doubt()).toContain('(600.000,00 ₺) dönem kazancını (500.000,00 ₺) aşıyor');
  // Back to 700.000, so that the refusal that follows can come only from the terms and not from
  // the earnings.
  await owner.call('indirimliKv.kazancKaydet', { ...earning, amountMinor: tl(700_000), version: 3 });

  // With 2016 as the first period the tenth is 2025, so a use in 2026 comes too late. Overriding
  // the regime, which takes a reason, lifts that limit.
  const terms = { ...here, firstPeriodYear: 2016 };
  await owner.call('indirimliKv.belgeEkiKaydet', terms);
  await expect(use('2026-Q2', 650_000)).rejects.toThrow('hesap dönemi doldu');
  await owner.call('indirimliKv.belgeEkiKaydet', {
    ...terms,
    version: 1,
    regimeOverride: 'eski',
    overrideReason: 'Eski Karar belgesinin devamı',
  });
  expect((await use('2026-Q2', 650_000)).plan.ok).toBe(true);
  const { belgeler, kazancYatirim } = await owner.call('indirimliKv.baglam', {
    companyId,
    yil: 2026,
    donem: '2026-Q1',
  });
  // The terms were written twice and so stand at version 2, and the earnings are those of the last
  // correction.
  expect([belgeler[0]?.ek?.version, kazancYatirim?.amountMinor]).toEqual([2, tl(700_000)]);
});

test('without spending, amount or period there is a reason, never a zero', async () => {
  const { owner, companyId, here } = await investment(0);
  // Neither an investment amount nor spending is there to earn from. The certificate from
  // investment(0) differs in having an amount of ten million.
  const empty = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    investmentMinor: 0,
    contributionRate: '0.300000',
    discountRate: '0.600000',
  });
  const asked = { period: '2026', source: 'yatirim', taxableBaseMinor: tl(100) } as const;
  const plan = await owner.call('tesvik.usePreview', { companyId, certificateId: empty.id, ...asked });
  // The value must be null, as a zero would read like a contribution that had been reckoned and
  // come to nothing.
  expect(plan).toMatchObject({ ok: false, block: { code: 'parametre_eksik' }, used: { value: null } });
  expect(plan.message).toContain(
    '(Belgede yatırım tutarı, kayıtlarda da vergi indirimine esas harcama yok);',
  );
  // Here the certificate has its amount, but no period or base is asked for, so the guide gives no
  // current use either.
  const guide = await owner.call('tesvik.guide', here);
  expect([guide.computed, guide.summary.currentUse.value]).toEqual([false, null]);
});

test('tax that a certificate saves without any spending isn’t sure', async () => {
  const { owner, companyId, use, declare } = await investment(0);
  const statuses = async () => {
    const { kalemler } = await declare('2026', 2_000_000);
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
    return [
      kalemler.find(({ key }) => key === 'odenecekKv')?.figure.status,
      alanlar.find(({ key }) => key === 'yeniTesvikAlinmayanVergi')?.figure.status,
    ];
  };
  // The use is accepted because the certificate has an investment amount, though nothing has been
  // spent. Both figures must therefore show that they rest on a plan.
  await use('2026', 2_000_000);
  expect(await statuses()).toEqual(['tahmini', 'kismi']);
});

test('the projection of a certificate begins with what its ledger has left, and with its passed periods', async () => {
  const { owner, companyId, certificateId, use } = await investment();
  await use('2026', 2_000_000);
  // Only the year in which the projection begins varies. Its base of nine million would take
  // 1.350.000, so what is left in the ledger sets the limit.
  const project = (hesapDonemiYili: number) =>
    owner.call('vergiHesap.tesvik', {
      companyId,
      girdi: {
        oranKaynagi: 'belge',
        belgeId: certificateId,
        sabitYatirimMinor: tl(3_000_000),
        hesapDonemiYili,
        donemler: [{ yatirimKazanciMinor: tl(9_000_000), digerKazancMinor: 0, yatirimTamamlandi: true }],
      },
    });
  const item = async (year: number, key: string) =>
    (await project(year)).kalemler.find((kalem) => kalem.key === key)?.figure.value;
  // Of 900.000, 300.000 went in 2026; the tenth period is 2035.
  expect(await item(2027, 'oncekiKullanim')).toBe('300000');
  expect([await item(2027, 'toplamKullanilan'), await item(2035, 'toplamKullanilan')]).toEqual([
    '600000',
    '600000',
  ]);
  // One year after the tenth period the 600.000 are still unused, but no period is left in which
  // they could be.
  expect(await item(2036, 'toplamKullanilan')).toBe('0');
});

test('a period uses only what spending up to its end has earned, by every reckoning of it', async () => {
  const { owner, here, use, declare } = await investment();
  const spend = (spentOn: string, lira: number) =>
    owner.call('tesvik.spendingAdd', {
      ...here,
      spentOn,
      amountMinor: tl(lira),
      kind: 'makine',
      tags: ['vergi'],
    });
  // Spent five days after the end of 2026: it belongs to the certificate's total but must not earn
  // anything for that year.
  await spend('2027-01-05', 1_000_000);
  const guide = (period: string) =>
    owner.call('tesvik.guide', { ...here, period, taxableBaseMinor: tl(7_000_000), investmentPeriod: false });
  // One matcher for the guide, the calculation and the use, so that all three have to warn of the
  // same amount.
  const later = expect.stringContaining('dönem sonundan sonra yapılan 1.000.000,00 ₺ harcama');
  // 900 thousand are earned by the end of 2026, 300 thousand after it; 15 % of the base would take 1.050.
  const { summary, warnings } = await guide('2026');
  expect([summary.earnedContribution.value, summary.currentUse.value]).toEqual(['900000', '900000']);
  expect(warnings).toContainEqual(later);
  const tax = await declare('2026', 7_000_000);
  // 15 % of seven million is 1.050.000. The 900.000 earned in time are used, and the other 150.000
  // can't be, although the spending of January would cover them.
  expect(tax.indirimliKv?.belgeler[0]).toMatchObject({
    yatirimKullanimMinor: tl(900_000),
    kullanilamayanMinor: tl(150_000),
  });
  expect(tax.uyarilar).toContainEqual(later);
  expect((await use('2026', 7_000_000)).plan).toMatchObject({
    used: { value: '900000' },
    warnings: expect.arrayContaining([later]),
  });
  // Nothing was spent by then, and the plan doesn't stand in for it.
  expect((await guide('2025-Q3')).summary.earnedContribution.value).toBe('0');
});

test('a year that is declared late uses what it had left, whatever later years have used', async () => {
  const { owner, here, use, taxOf } = await investment(1_000_000);
  await owner.call('tesvik.spendingAdd', {
    ...here,
    spentOn: '2026-03-03',
    amountMinor: tl(4_000_000),
    kind: 'makine',
    tags: ['vergi'],
  });
  // Of 1.5 million earned by the end of 2026, 1.35 are used; 300 thousand were earned in 2025.
  await use('2026', 9_000_000);
  // By the end of 2025 the first million had earned 300.000, and a base of one million takes half
  // of it. What 2026 used mustn't be set against this.
  const asked = { ...here, period: '2025', taxableBaseMinor: tl(1_000_000) };
  expect((await owner.call('tesvik.guide', asked)).summary.currentUse.value).toBe('150000');
  expect(await taxOf('2025', 1_000_000)).toMatchObject({ yatirimKullanimMinor: tl(150_000) });
  // Two million would take the whole 300.000 of 2025, but beside the 1.350.000 of 2026 only
  // 150.000 of the 1.500.000 are left. The preview has to warn of it.
  const more = { ...asked, source: 'yatirim', taxableBaseMinor: tl(2_000_000) } as const;
  expect((await owner.call('tesvik.usePreview', more)).warnings.join()).toContain(
    '150.000,00 ₺ katkı kalıyor',
  );
  const { plan } = await use('2025', 1_000_000);
  expect(plan).toMatchObject({ used: { value: '150000' } });
  expect(plan.warnings.join()).not.toContain('sığmaz');
  // 1.350.000 and 150.000 make exactly the 1.500.000 earned, so the ledger has nothing to point
  // out.
  expect((await owner.call('tesvik.ledger', { companyId: here.companyId })).warnings).toEqual([]);
});

test('a quarter isn’t kept from its contribution by what a later one used of other income', async () => {
  const { owner, here, use, taxOf } = await investment(1_000_000);
  const later = { ...here, spentOn: '2026-08-03', amountMinor: tl(4_000_000), kind: 'makine' } as const;
  await owner.call('tesvik.spendingAdd', { ...later, tags: ['vergi'] });
  // Uses 600.000, which the spending of August covers. Taken off the 300.000 earned by the end of
  // Q1, it would leave that quarter nothing, though it needs only 150.000.
  await use('2026-Q3', 4_000_000, { source: 'diger', investmentPeriod: true });
  expect(await taxOf('2026-Q1', 1_000_000)).toMatchObject({ yatirimKullanimMinor: tl(150_000) });
  expect((await use('2026-Q1', 1_000_000)).plan.used.value).toBe('150000');
});

test('what a year’s own earnings could have used is warned of before it is saved, and lost afterwards', async () => {
  const { owner, companyId, here, use, taxOf } = await investment();
  const earn = (period: string, lira: number) =>
    owner.call('indirimliKv.kazancKaydet', {
      companyId,
      period,
      source: 'yatirim',
      amountMinor: tl(lira),
    });
  await earn('2026', 4_000_000);
  // 15 % of four million could be used, of the 900 thousand that are earned.
  expect((await use('2026', 1_000_000)).plan.warnings).toContainEqual(
    expect.stringContaining('450.000,00 ₺ katkı daha kullanmaya yetiyor'),
  );
  const lost = expect.stringContaining('2026 yılının yatırım kazancında kullanılabilecek 450.000,00 ₺');
  // The return isn't due yet: its tax and the ledger say so.
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  const saved = alanlar.find(({ key }) => key === 'yeniTesvikAlinmayanVergi')?.figure;
  expect(saved).toMatchObject({ value: '150000', status: 'kismi', note: lost });
  expect((await owner.call('tesvik.ledger', { companyId })).warnings).toEqual([lost]);
  // Of the 900.000 earned, 150.000 were used and 450.000 lost in 2026, so 300.000 remain for 2027,
  // however large its base is.
  const next = { ...here, period: '2027', source: 'yatirim', taxableBaseMinor: tl(9_000_000) } as const;
  expect(await owner.call('tesvik.usePreview', next)).toMatchObject({
    used: { value: '300000' },
    warnings: expect.arrayContaining([lost]),
  });
  expect(await taxOf('2027', 9_000_000)).toMatchObject({
    yatirimKullanimMinor: tl(300_000),
    yananMinor: tl(450_000),
  });
  // With a second certificate nobody knows whose earnings they were.
  await owner.call('tesvik.certificateAdd', { companyId, ...CERTIFICATE, certificateNo: '513' });
  // The loss can no longer be proved, so the 450.000 come back: 900.000 less the 150.000 used. A
  // warning takes the place of the deduction.
  expect(await owner.call('tesvik.usePreview', next)).toMatchObject({
    used: { value: '750000' },
    warnings: expect.arrayContaining([expect.stringContaining('2026 yılında kullanılmayan katkı')]),
  });
});

test('the earnings of a declared year come with its use, follow its correction and leave typed ones alone', async () => {
  const { owner, companyId, use, setStatus, declare } = await investment();
  const earningsOf = async (donem: string) => {
    const { kazancYatirim } = await owner.call('indirimliKv.baglam', { companyId, yil: 2026, donem });
    return kazancYatirim?.amountMinor;
  };
  // The earnings that a declaration sends along with its use. No other income is told, which is
  // null and not zero.
  const told = (lira: number) => ({ periodEarnings: { yatirimMinor: tl(lira), digerMinor: null } });
  const first = await use('2026', 2_000_000, told(2_000_000));
  expect(first.plan.warnings.join()).not.toContain('denetlenemedi');
  // Cancelling before the second entry makes room for the corrected base. The stored earnings must
  // then be the new 3.000.000, not those of the cancelled use.
  await setStatus(first.use.id, first.use.version, 'iptal');
  await use('2026', 3_000_000, told(3_000_000));
  expect(await earningsOf('2026')).toBe(tl(3_000_000));
  // All of the 2026 earnings were used as a base, so the next year has no loss to mention.
  expect((await declare('2027', 1_000_000)).uyarilar.join()).not.toContain('2026');

  // Entered by hand, unlike the earnings above. The use that follows tells 100.000 for the same
  // year, and the 5.000.000 must stay.
  const typed = { companyId, period: '2025', source: 'yatirim', amountMinor: tl(5_000_000) } as const;
  await owner.call('indirimliKv.kazancKaydet', typed);
  await use('2025', 100_000, told(100_000));
  expect(await earningsOf('2025')).toBe(tl(5_000_000));
});

test('two investments whose uses tell all earnings apart have left nothing unused', async () => {
  const { owner, companyId, here, use } = await investment();
  const { id: otherId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    ...CERTIFICATE,
    certificateNo: '513',
  });
  const other = { companyId, certificateId: otherId, source: 'yatirim' } as const;
  // The second certificate needs spending of its own, or it would have no earned contribution to
  // use.
  await owner.call('tesvik.spendingAdd', {
    ...other,
    spentOn: '2025-11-20',
    amountMinor: tl(2_000_000),
    kind: 'makine',
    tags: ['vergi'],
  });
  await owner.call('indirimliKv.kazancKaydet', {
    companyId,
    period: '2026',
    source: 'yatirim',
    amountMinor: tl(4_000_000),
  });
  const unused = 'katkı kullanılmadan kalıyor';
  // Of the four million one is still another's.
  expect((await use('2026', 3_000_000)).plan.warnings.join()).toContain(unused);
  // Now the bases of 3.000.000 and 1.000.000 add up to the earnings. Each certificate can be given
  // its own part, and neither has left any of it unused.
  const year = { ...other, period: '2026', taxableBaseMinor: tl(1_000_000) };
  expect((await owner.call('tesvik.useAdd', year)).plan.warnings.join()).not.toContain(unused);
  const next = { ...here, period: '2027', source: 'yatirim', taxableBaseMinor: tl(9_000_000) } as const;
  const { used, warnings } = await owner.call('tesvik.usePreview', next);
  // The first certificate keeps 900.000 less the 450.000 it used in 2026, without a loss and
  // without a word about that year.
  expect([used.value, warnings.join()]).toEqual(['450000', expect.not.stringContaining('2026 yılında')]);
});

test('other income may use half of the whole contribution, as far as it is earned', async () => {
  const { owner, companyId } = await investment(0);
  // 30 % of 250 million is a contribution of 75 million, half of which is 37.500.000. The 30
  // million spent below earn only 9 million, so the two limits lie far apart.
  const { id: belgeId } = await owner.call('tesvik.certificateAdd', {
    ...CERTIFICATE,
    companyId,
    certificateNo: '600',
    investmentMinor: tl(250_000_000),
  });
  await owner.call('tesvik.spendingAdd', {
    companyId,
    certificateId: belgeId,
    spentOn: '2026-03-01',
    amountMinor: tl(30_000_000),
    kind: 'makine',
    tags: ['vergi'],
  });
  const declare = (diger: number) =>
    owner.call('vergiHesap.indirimliKv', {
      companyId,
      girdi: indirimliKvInputSchema.parse({
        yil: 2026,
        donem: '2026',
        senaryo: 'gerceklesen',
        kurumlar: { ticariBilancoKariMinor: tl(5_000_000 + diger) },
        donemKazanci: { yatirimMinor: tl(5_000_000), digerMinor: tl(diger) },
        belgeler: [{ belgeId, yatirimDonemi: true }],
      }),
    });
  // Tax on 40 million at 25 % is 10 million. The investment's earnings spare 750.000 and the other
  // income 5.250.000, which leaves 4 million. That 5.250.000 is more than half of the 9 million
  // earned, so the half must be taken of the whole.
  const tax = await declare(35_000_000);
  expect(tax.kalemler.find(({ key }) => key === 'odenecekKv')?.figure.value).toBe('4000000');
  expect(tax.indirimliKv?.belgeler[0]).toMatchObject({
    digerKullanimMinor: tl(5_250_000),
    kullanilamayanMinor: 0,
  });
  // Of 9 million earned, 8.25 are left for the 15 million that a hundred million would take.
  expect((await declare(100_000_000)).indirimliKv?.belgeler[0]).toMatchObject({
    digerKullanimMinor: tl(8_250_000),
    kullanilamayanMinor: tl(6_750_000),
  });
});

test('a research deduction that leaves less than the reduced rate takes is pointed out', async () => {
  const { owner, companyId, use, ledger } = await investment();
  // Carried in are two million, which grow to 2.556.600 when revalued as in the test below. Of the
  // profit of five million 2.443.400 are left for the reduced rate.
  const { id, version } = await owner.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2026,
    periodFrom: '2026-01-01',
    periodTo: '2026-12-31',
    profitMinor: tl(5_000_000),
    carryInManualMinor: tl(2_000_000),
    priorSpendManualMinor: 0,
  });
  // 400.000 fit into what is left, so finalizing the deduction raises no warning. The 4.000.000 of
  // the year don't fit.
  await use('2026-Q1', 400_000);
  await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
  expect((await ledger()).warnings).toEqual([]);
  const left = expect.stringContaining('deftere indirimli oranla yazılan matrah 4.000.000,00 ₺');
  expect((await use('2026', 4_000_000)).plan.warnings).toContainEqual(left);
  expect((await ledger()).warnings).toEqual([left]);
});

// The base is 3.000.000 in each row, above the 1.721.700 that five million leave. Where only a
// profit is entered, nobody can tell whether the exported services are already off it, so the
// warning is worded as a condition. The last row starts from seven million, which leave room for
// the base, and null expects silence.
test.each([
  [
    'certainly',
    { taxInput: { ticariBilancoKariMinor: tl(5_000_000) } },
    /düşülünce kalan matrah 1\.721\.700,00 ₺/,
  ],
  ['perhaps', { profitMinor: tl(5_000_000) }, /düşülmeden yazıldıysa .* 1\.721\.700,00 ₺/],
  ['no longer', { taxInput: { ticariBilancoKariMinor: tl(7_000_000), dusulemezMinor: tl(2_000_000) } }, null],
])(
  // Of 5 million, exported services deduct 2 and research its revalued 1,278,300.
  'beside a research deduction, the reduced rate takes nothing of what exported services deduct: %s in the earnings',
  async (_, earnings, warning) => {
    const { owner, companyId, use, ledger } = await investment();
    await owner.call('ihrac.hizmetKaydet', {
      companyId,
      label: 'Danışmanlık',
      taxYear: 2026,
      serviceKind: 'muhendislik',
      scopeDecision: 'evet',
      foreignCustomer: 'evet',
      benefitPlace: 'yurt_disi',
      invoiceToForeign: 'evet',
      earningMinor: tl(2_000_000),
      transferredMinor: tl(2_000_000),
      transferredOn: '2026-06-01',
    });
    const { id, version } = await owner.call('argeInd.donemKaydet', {
      companyId,
      deductionKind: 'arge',
      fiscalYear: 2026,
      periodFrom: '2026-01-01',
      periodTo: '2026-12-31',
      carryInManualMinor: tl(1_000_000),
      priorSpendManualMinor: 0,
      ...earnings,
    });
    // Finalized before the use is written, so the ledger meets a deduction that already stands.
    await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
    await use('2026', 3_000_000);
    expect((await ledger()).warnings).toEqual(warning ? [expect.stringMatching(warning)] : []);
  },
);

test('where a machine support is recorded, the ledger says that it counts the whole investment, and the projection that it doesn’t', async () => {
  const { owner, companyId, here, ledger } = await investment(0);
  const girdi = {
    oranKaynagi: 'belge',
    belgeId: here.certificateId,
    sabitYatirimMinor: tl(10_000_000),
    hesapDonemiYili: 2026,
  } as const;
  const projection = async (makineDestegiMinor: number) => {
    const result = await owner.call('vergiHesap.tesvik', {
      companyId,
      girdi: { ...girdi, makineDestegiMinor },
    });
    // As text, so that the message is found wherever in the result it appears.
    return JSON.stringify(result);
  };
  expect((await ledger()).warnings).toEqual([]);
  await owner.call('tesvikYasam.supportSave', {
    ...here,
    supportType: 'makine_destegi',
    earnedMinor: tl(1_500_000),
    collectedMinor: 0,
  });
  // The ledger reckons with the full investment amount even though a support is recorded, and says
  // so under the number of the certificate.
  expect((await ledger()).warnings).toEqual([
    expect.stringMatching(/^512: kayıtlı 1\.500\.000,00 ₺ .*düşülmez/),
  ]);
  // With the support given, the projection takes it off the investment. With zero given it must
  // not do so silently, but point to the 1.500.000 on record.
  expect(await projection(tl(1_500_000))).toContain('1.500.000,00 ₺ destek yatırım tutarından düşüldü');
  expect(await projection(0)).toContain('1.500.000,00 ₺ makine ya da faiz desteği kayıtlı');
});
