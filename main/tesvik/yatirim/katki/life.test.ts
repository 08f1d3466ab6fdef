/*
 * Runs the contribution rules end to end against a seeded test core with a fixed clock, from the
 * certificate to the preview, the recorded use, the declaration guide, the ledger and the tax
 * calculation. A shared setup creates a company, a certificate and one spending, and returns small
 * helpers bound to them. The tests then add events, earnings or further certificates and often put
 * the same question to several operations, which must agree on amount and status. Steps within a
 * test build on each other: a recorded use, a cancelled event or a new date changes what the later
 * expectations see.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { indirimliKvInputSchema } from '#shared/vergi/indirimli-kv-input.ts';
import { testCore } from '../../../testing/test-core.ts';

/**
 * Amounts travel in hundredths of a lira, so 1 lira becomes 100. Rounding keeps the product an
 * integer when the lira amount has decimals.
 */
const tl = (lira: number) => Math.round(lira * 100);

/**
 * The round rates make the expectations easy to follow. Ten million at 30 % give a contribution of
 * 3 million. At a corporate tax of 25 %, a discount rate of 60 % saves 15 points, so a base of 10
 * million uses 1.5 million and a base of 20 million uses it all up.
 */
const CERTIFICATE = {
  investmentMinor: tl(10_000_000),
  contributionRate: '0.300000',
  discountRate: '0.600000',
  applicationDate: '2025-07-01',
  issueDate: '2025-08-01',
};

/** An investment of ten million, whose contribution of 30 % is earned in 2025. */
async function investment(
  certificate: Partial<OperationInput<'tesvik.certificateAdd'>> = {},
  company: Partial<OperationInput<'companies.create'>> = {},
  now = '2026-12-27T09:00:00.000Z',
) {
  // The clock is part of the setup: it decides which spendings lie in the future and which years
  // are over. By default it stands at the end of December 2026; tests about lost years move it
  // into 2028.
  const core = await testCore({ seeded: true, now });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada', ...company });
  // The overrides come last, so a test can replace a default date or set it to null.
  const added = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    ...CERTIFICATE,
    ...certificate,
  });
  const certificateId = added.id;
  const here = { companyId, certificateId };
  const spend = (spentOn: string, lira: number) =>
    owner.call('tesvik.spendingAdd', {
      ...here,
      spentOn,
      amountMinor: tl(lira),
      kind: 'makine',
      tags: ['vergi'],
    });
  // Spends the whole default plan at once. A test whose investment is completed before this day
  // has to enter an earlier spending itself, as this one then earns nothing.
  await spend('2025-10-01', 10_000_000);
  const earn = (period: string, source: 'yatirim' | 'diger', lira: number) =>
    owner.call('indirimliKv.kazancKaydet', { companyId, period, source, amountMinor: tl(lira) });
  const preview = (period: string, base: number, more: Partial<OperationInput<'tesvik.usePreview'>> = {}) =>
    owner.call('tesvik.usePreview', {
      ...here,
      period,
      source: 'yatirim',
      taxableBaseMinor: tl(base),
      ...more,
    });
  // Takes the same arguments as preview but records the use, so what is left shrinks for the calls
  // that follow. As more is spread last, it can also redirect the use to another certificate.
  const use = (period: string, base: number, more: Partial<OperationInput<'tesvik.useAdd'>> = {}) =>
    owner.call('tesvik.useAdd', { ...here, period, source: 'yatirim', taxableBaseMinor: tl(base), ...more });
  const guide = (period: string, base: number) =>
    owner.call('tesvik.guide', { ...here, period, taxableBaseMinor: tl(base) });
  // Asks the tax calculation the same question as preview and guide. Here more replaces whole
  // sections of the input: a test that passes its own donemKazanci drops the figure in own, which
  // lets it leave the investment's earnings unsaid. The schema parse fills in what the input
  // leaves out.
  const declare = async (yil: number, own: number, more: object = {}, kurumlar: object = {}) => {
    const result = await owner.call('vergiHesap.indirimliKv', {
      companyId,
      girdi: indirimliKvInputSchema.parse({
        yil,
        donem: String(yil),
        senaryo: 'gerceklesen',
        kurumlar: { ticariBilancoKariMinor: tl(50_000_000), ...kurumlar },
        donemKazanci: { yatirimMinor: tl(own) },
        belgeler: [{ belgeId: certificateId }],
        ...more,
      }),
    });
    const [belge] = result.indirimliKv?.belgeler ?? [];
    // Only what the investment's own earnings use, in lira; use against other income is read from
    // belge. Without a first certificate in the result it is 0, so a test that must tell refusal
    // from absence also looks at belge.
    return { ...result, belge, used: (belge?.yatirimKullanimMinor ?? 0) / 100 };
  };
  // Sends the version from the certificate's creation, so it suits a certificate that hasn't been
  // changed since.
  const setStatus = (status: 'iptal' | 'tamamlandi') =>
    owner.call('tesvik.certificateStatus', {
      companyId,
      id: certificateId,
      version: added.version,
      status,
      reason: 'Bakanlık kararı',
    });
  const event = (kind: OperationInput<'tesvikYasam.eventAdd'>['kind'], eventDate: string) =>
    owner.call('tesvikYasam.eventAdd', { ...here, kind, eventDate });
  return {
    owner,
    companyId,
    certificateId,
    here,
    spend,
    earn,
    preview,
    use,
    guide,
    declare,
    setStatus,
    event,
  };
}

// The saving is 60 % of the rate that the earnings really bear. In 2026 ten million of production
// give 10,000,000 × 0.24 × 0.6 = 1,440,000, exports at 20 % give 1,200,000 and ordinary earnings
// at 25 % give 1,500,000. What remains to be paid on production is 0.24 × 0.4 = 0.096.
test('earnings from production and exports get the reduced rate of their own tax', async () => {
  const { owner, here, declare, preview, use } = await investment();
  const production = { uretimKazanciMinor: tl(50_000_000) };
  const exports = { ihracatKazanciMinor: tl(50_000_000) };
  const special = { productionBaseMinor: tl(10_000_000) };
  expect((await declare(2026, 10_000_000, {}, production)).used).toBe(1_440_000);
  expect((await declare(2026, 10_000_000, {}, exports)).used).toBe(1_200_000);
  expect((await declare(2026, 10_000_000)).used).toBe(1_500_000);
  const { plan } = await use('2026', 10_000_000, special);
  expect([plan.used.value, plan.reducedRate.value]).toEqual(['1440000', '0.096']);
  // No base is passed, so the guide has to take base and production share from the use just
  // recorded. That is why the use has to come first.
  const { summary } = await owner.call('tesvik.guide', { ...here, period: '2026' });
  expect([summary.reducedRate.value, summary.reducedBase.value]).toEqual(['0.096', '10000000']);
  // From 2027 on production is taxed at 12.5 %.
  expect((await declare(2027, 10_000_000, {}, production)).used).toBe(750_000);
  // 10,000,000 × 0.125 × 0.6 = 750,000. A production part one lira above the base is blocked
  // rather than cut down.
  expect((await preview('2027', 10_000_000, special)).used.value).toBe('750000');
  expect((await preview('2027', 10_000_000, { productionBaseMinor: tl(10_000_001) })).block?.code).toBe(
    'dagilim_asildi',
  );
});

// The typed remainder already stands at the level of its year. In 2025 it is offered as typed,
// 2,764,700; in 2026 it rises by 27.83 % to 3,534,116.01. Preview, declaration and ledger have to
// reach the same kuruş.
test('what use from before the ledger has left of a completed investment rises from its own year on', async () => {
  const { companyId, spend, preview, declare, owner } = await investment({
    applicationDate: '2023-07-01',
    issueDate: '2023-08-01',
    completionVisaDate: '2024-12-15',
    usedContributionMinor: tl(1_000_000),
    leftContributionMinor: tl(2_764_700),
    leftContributionYear: 2025,
  });
  // The spending of the setup falls in October 2025, after this completion, and earns nothing.
  // This one of 2024 gives the certificate its 3 million.
  await spend('2024-10-01', 10_000_000);
  const { used, warnings } = await preview('2026', 50_000_000);
  expect(used.value).toBe('3534116.01');
  expect(warnings.join()).not.toContain('önceki kullanımın yılı');
  expect((await declare(2026, 50_000_000)).used).toBe(3_534_116.01);
  const [pool] = (await owner.call('tesvik.ledger', { companyId })).pools;
  expect(pool?.remaining.value).toBe('3534116.01');
  expect((await preview('2025', 50_000_000)).used.value).toBe('2764700');

  // What that year's earnings could have used is gone from it already.
  const other = await investment({
    completionVisaDate: '2025-12-15',
    leftContributionMinor: tl(2_400_000),
    leftContributionYear: 2025,
  });
  // Twelve million could have used 1.8 million in 2025. Taking that off again would leave 600,000
  // before the rise; the expected 3,067,920 is the full 2,400,000 × 1.2783.
  await other.earn('2025', 'yatirim', 12_000_000);
  expect((await other.preview('2026', 50_000_000)).used.value).toBe('3067920');
});

// Three million less the 600,000 used earlier leave 2.4 million, and the rise of 27.83 % for 2026
// makes 3,067,920. The base of 50 million could use 7.5 million, so the result is capped by what
// is left and shows the whole remainder.
test('what a completed investment has left rises by each year’s revaluation', async () => {
  const { owner, companyId, certificateId, guide, preview, declare } = await investment({
    completionVisaDate: '2025-12-15',
    usedContributionMinor: tl(600_000),
  });
  const all = '3067920';
  const { summary } = await guide('2026', 50_000_000);
  expect([summary.remainingAtStart.value, summary.currentUse.value]).toEqual([all, all]);
  expect((await preview('2026', 50_000_000)).used.value).toBe(all);
  expect((await declare(2026, 50_000_000)).used).toBe(Number(all));
  // A small base leaves something to carry on: 4 million use 600,000, and 3,067,920 − 600,000 =
  // 2,467,920. The rise alone is 667,920, which both tables must show.
  const { tablolar } = await declare(2026, 4_000_000);
  const rowsOf = (key: string) => JSON.stringify(tablolar.find((table) => table.key === key)?.rows);
  expect(rowsOf('beyanHazirlik')).toMatch(/artışı 667\.920,00 ₺; .*devreden 2\.467\.920,00 ₺/);
  expect(rowsOf('belgeTakip')).toContain('667920');
  const { kalemler } = await owner.call('vergiHesap.tesvik', {
    companyId,
    girdi: {
      oranKaynagi: 'belge',
      belgeId: certificateId,
      sabitYatirimMinor: tl(10_000_000),
      hesapDonemiYili: 2026,
      donemler: [{ yatirimKazanciMinor: tl(50_000_000), digerKazancMinor: 0, yatirimTamamlandi: true }],
    },
  });
  expect(kalemler.find(({ key }) => key === 'toplamKullanilan')?.figure.value).toBe(all);
  // A projection needs no word of a completion that the certificate knows.
  const idle = { yatirimKazanciMinor: 0, digerKazancMinor: 0, yatirimTamamlandi: false };
  // Three idle years show the rise by itself. 2026 has its recorded rate and gives 3,067,920; 2027
  // gets the typed 50 % and gives 4,601,880; 2028 has no rate, so the amount stays as it is and a
  // warning says why.
  const projected = await owner.call('vergiHesap.tesvik', {
    companyId,
    girdi: {
      oranKaynagi: 'belge',
      belgeId: certificateId,
      sabitYatirimMinor: tl(10_000_000),
      hesapDonemiYili: 2026,
      donemler: [idle, { ...idle, yenidenDegerlemeOrani: '0.5' }, idle],
    },
  });
  expect(projected.kalemler.find(({ key }) => key === 'kalanKatki')?.figure.value).toBe('4601880');
  expect(projected.uyarilar.join()).toContain('2028 yılının oranı yazılmadığı');
  const [pool] = (await owner.call('tesvik.ledger', { companyId })).pools;
  expect(pool?.remaining.value).toBe(all);
  // A quarter has a rate of its own.
  expect((await preview('2026-Q1', 50_000_000)).used.value).toBe('2500560');
  // For a year without a recorded rate the preview still answers, but has to say that the rise is
  // missing.
  const { warnings } = await preview('2027', 50_000_000);
  expect(warnings).toContainEqual(expect.stringContaining('2027 yılının oranı defterde olmadığı için'));
  // Used in 2026 or before the completion: nobody has said.
  expect(warnings).toContainEqual(expect.stringContaining('2026 yılında ya da sonra kullanılan kısım varsa'));
});

// The visa is of 2026 in these cases, yet the investment may have ended earlier. An operation date
// in 2025 with no later spending lets 2026 add its rise: 3,000,000 × 1.2783 = 3,834,900. A
// spending in January 2026 moves the end into 2026, and nothing rises yet. With neither known, the
// amount stays at 3 million and the user is asked for the date.
test.each([
  ['2025-12-10', null, '3834900', false],
  ['2025-12-10', '2026-01-15', '3000000', false],
  [null, '2026-01-15', '3000000', false],
  [null, null, '3000000', true],
])(
  'after a visa of 2026 what is left rises from the end of the investment on (in operation %s, last spent %s)',
  async (fullOperationDate, spentOn, left, asks) => {
    const { owner, here, preview, spend } = await investment({ completionVisaDate: '2026-02-25' });
    // The extra 1,000 lira serve only to date the last spending. The plan of ten million is
    // already spent, so the contribution stays at 3 million.
    if (spentOn) await spend(spentOn, 1000);
    await owner.call('indirimliKv.belgeEkiKaydet', { ...here, fullOperationDate });
    const { used, warnings } = await preview('2026', 50_000_000);
    expect([used.value, warnings.join().includes('tam işletme tarihini yazın')]).toEqual([left, asks]);
  },
);

// The fiscal year 2025 runs from July 2025 to June 2026, so its quarters don't match those of the
// calendar. The first one gives 3,000,000 × 1.166 = 3,498,000. The third ends in March 2026 but
// still takes the 25.49 % of the full year, 3,764,700.
test('within a fiscal year from July what is left rises by that year’s rates to its end', async () => {
  const { owner, companyId, preview, spend } = await investment({
    applicationDate: '2023-07-01',
    issueDate: '2023-08-01',
    completionVisaDate: '2025-06-10',
  });
  // Dated before the visa of June 2025; the setup's own spending of October comes after it and
  // doesn't count.
  await spend('2024-10-01', 10_000_000);
  // The fiscal years have to exist before the previews, as a period such as 2025-Q1 gets its
  // months from them.
  for (const year of [2024, 2025])
    await owner.call('periods.create', {
      companyId,
      year,
      interimMonths: 12,
      startDate: `${year}-07-01`,
      endDate: `${year + 1}-06-30`,
    });
  const left = async (period: string) => (await preview(period, 50_000_000)).used.value;
  // The nine months end in March 2026, whose own rate would give less than the half year's.
  expect([await left('2025-Q1'), await left('2025-Q3'), await left('2025')]).toEqual([
    '3498000',
    '3764700',
    '3764700',
  ]);
});

// A profit of 4 million less old losses of 3 million leaves a base of 1 million, and 15 % of that
// is 150,000. The other 3 million of the investment's earnings have no tax left to reduce, so the
// user must not be urged to use more for them.
test('earnings that losses keep out of the base ask for no use', async () => {
  const { declare, certificateId } = await investment();
  const { used, uyarilar } = await declare(
    2026,
    4_000_000,
    { belgeler: [{ belgeId: certificateId, yatirimKazanciMinor: tl(4_000_000) }] },
    { ticariBilancoKariMinor: tl(4_000_000), gecmisYilZararlariMinor: tl(3_000_000) },
  );
  expect([used, uyarilar.join()]).toEqual([150_000, expect.not.stringContaining('daha kullanmaya yetiyor')]);
});

// Preview, guide and declaration are asked together, since a refusal in one of them alone would
// let the contribution through elsewhere. They refuse in their own ways: a block code, a null
// value and a use of 0.
test('after its transfer the rest of a certificate belongs to the new owner', async () => {
  const { owner, here, preview, guide, declare, event, use } = await investment();
  await use('2026', 2_000_000);
  const refused = async () => [
    (await preview('2027', 2_000_000)).block?.code,
    (await guide('2027', 2_000_000)).summary.currentUse.value,
    (await declare(2027, 2_000_000)).used,
  ];
  expect(await refused()).toEqual([undefined, '300000', 300_000]);
  const { id, version, companyId } = await event('devir', '2026-12-31');
  expect(await refused()).toEqual(['belge_devredildi', null, 0]);
  // The transfer falls on the last day of 2026, so that year stays with the old owner: 3,000,000 ×
  // 0.15 = 450,000.
  expect((await guide('2026', 3_000_000)).summary.currentUse.value).toBe('450000');
  // With the event cancelled, the transfer date on the supplementary record must have the same
  // effect alone. If the event stayed active, the last expectation would prove nothing about that
  // date.
  await owner.call('tesvikYasam.eventStatus', {
    companyId,
    id,
    version,
    status: 'iptal',
    reason: 'Yanlış belge',
  });
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, transferDate: '2026-12-31' });
  expect(await refused()).toEqual(['belge_devredildi', null, 0]);
});

// The plan of 60 million promises 18 million, but only 10 million of spending are entered, which
// earn 3 million, less than the 3.3 million used before. What is left shows 0 as an estimate, with
// a hint that the former owner's spendings belong here too.
test('whoever took a certificate over is told that the former owner’s spendings are missing', async () => {
  const { owner, companyId, certificateId, spend, preview, use } = await investment({
    investmentMinor: tl(60_000_000),
    usedContributionMinor: tl(3_300_000),
    leftContributionMinor: tl(11_700_000),
    leftContributionYear: 2025,
  });
  const remaining = async () => {
    const [found] = await owner.call('tesvik.certificates', { companyId });
    const { pools } = await owner.call('tesvik.ledger', { companyId });
    const told = found?.evaluation.comments.join().includes('önceki sahibininkileri de');
    const left = pools.find((pool) => pool.certificateId === certificateId)?.remaining;
    return [left?.value, left?.status, told];
  };
  expect(await remaining()).toEqual(['0', 'tahmini', true]);
  expect((await preview('2026', 1_000_000)).message).toContain('önceki sahibininkileri de');
  // Now 50 million are spent up to the end of 2025, earning 15 million; less 3.3 million that is
  // the typed 11.7 million, so both statements agree. The 3 million spent in 2026 add 900,000,
  // which makes 12.6 million, and the estimate becomes certain.
  await spend('2025-12-31', 40_000_000);
  await spend('2026-09-10', 3_000_000);
  expect(await remaining()).toEqual(['12600000', 'kesin', false]);
  // What the new owner uses in that year comes out of what he took over.
  await use('2025', 1_000_000);
  // One million at 15 % uses 150,000, and 12,600,000 − 150,000 = 12,450,000.
  expect(await remaining()).toEqual(['12450000', 'kesin', false]);
});

// This second certificate has no spending at all, so its planned amount would give the full 3
// million. The typed remainder of 600,000 contradicts that, and the figure has to stay an estimate
// with a note quoting it.
test('so is who entered none of them yet, though the plan stands in for what was spent', async () => {
  const { owner, companyId } = await investment();
  const taken = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    investmentMinor: tl(10_000_000),
    contributionRate: '0.300000',
    discountRate: '0.600000',
    leftContributionMinor: tl(600_000),
    leftContributionYear: 2025,
  });
  expect(taken.evaluation).toMatchObject({
    level: 'dikkat',
    remaining: { status: 'tahmini', note: expect.stringContaining('600.000,00 ₺ katkı kaldığı yazıyor') },
  });
});

// The certificate is handed over on the last day of the second quarter. Up to there the saving is
// certain; from the third quarter on it depends on earnings after the handover, so plan, guide and
// tax turn to estimates.
test('what a certificate saves after it was handed over within the year isn’t sure', async () => {
  const { owner, companyId, here, event, use, guide, declare } = await investment();
  await event('devir', '2026-06-30');
  // Each call also records its use, and the bases grow from 1 to 2 to 3 million over the year, so
  // the quarters must be asked in this order. The ledger sums what is recorded: one uncertain use
  // beside a certain one makes its total partial, not merely estimated.
  const statuses = async (period: string, base: number) => {
    const { plan } = await use(period, base);
    const { kalemler } = await declare(2026, base, { donem: period });
    const { pools } = await owner.call('tesvik.ledger', { companyId });
    return [
      plan.used.status,
      (await guide(period, base)).summary.currentUse.status,
      kalemler.find(({ key }) => key === 'odenecekKv')?.figure.status,
      pools.find(({ certificateId }) => certificateId === here.certificateId)?.ledgerUse.status,
    ];
  };
  expect(await statuses('2026-Q2', 1_000_000)).toEqual(['kesin', 'kesin', 'kesin', 'kesin']);
  expect(await statuses('2026-Q3', 2_000_000)).toEqual(['tahmini', 'tahmini', 'tahmini', 'kismi']);
  // What is left goes to the new owner.
  const { plan } = await use('2026', 3_000_000);
  const { belge, tablolar } = await declare(2026, 3_000_000);
  // Who typed the day on which he took it over reads so before he gives up earnings of his own.
  expect(plan.warnings.join()).toContain('devralan sizseniz devir tarihini silin');
  // A use of 450,000 would leave 2,550,000, but the remainder passes to the new owner. Four
  // outputs must therefore show 0 to carry on; one that kept the balance would invite a use next
  // year.
  expect([
    plan.remainingAfter.value,
    (await guide('2026', 3_000_000)).summary.carryForward.value,
    belge?.kalanMinor,
    JSON.stringify(tablolar).includes('devreden 0,00 ₺'),
  ]).toEqual(['0', '0', 0, true]);
  // The doubt has to travel on into suggestions and projections, which build on the same figures.
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  expect(alanlar.find(({ key }) => key === 'yeniTesvikAlinmayanVergi')?.figure.status).toBe('kismi');
  const projection = await owner.call('vergiHesap.tesvik', {
    companyId,
    girdi: {
      sabitYatirimMinor: tl(10_000_000),
      oranKaynagi: 'belge',
      belgeId: here.certificateId,
      hesapDonemiYili: 2026,
      donemler: [{ yatirimKazanciMinor: tl(3_000_000), digerKazancMinor: 0, yatirimTamamlandi: false }],
    },
  });
  expect(projection.kalemler.find(({ key }) => key === 'toplamKullanilan')?.figure.status).toBe('tahmini');
  expect(projection.kalemler.find(({ key }) => key === 'kalanKatki')?.figure.value).toBe('0');
});

// Other income has four periods. Operation in 2026 makes that the first, so 2029 is still allowed
// and 2030 is refused, although not a single use was recorded.
test('the periods begin with the year in which the right could be used, used or not', async () => {
  const { owner, here, earn, preview } = await investment();
  const other = { source: 'diger' } as const;
  const allowed = async () => [
    (await preview('2029', 1_000_000, other)).ok,
    (await preview('2030', 1_000_000, other)).block?.code,
  ];
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate: '2026-02-01' });
  // The second value is the block code, which appears only once the limit of periods is reached.
  expect(await allowed()).toEqual([true, 'diger_suresi_doldu']);
  // A year without earnings can use nothing.
  await earn('2026', 'yatirim', -5);
  // A loss in 2026 moves the start on by a year, so 2030 becomes the fourth period. A first year
  // that is typed explicitly goes before this reckoning and closes 2030 again.
  expect((await preview('2030', 1_000_000, other)).ok).toBe(true);
  // The supplementary record exists by now, so the version of its first save has to be sent.
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, version: 1, firstPeriodYear: 2026 });
  expect(await allowed()).toEqual([true, 'diger_suresi_doldu']);
});

// The periods are counted for the company, not by certificate. Without a use, 2029 is open to
// certificate 512; a use of 2025 under 513 starts the count, and 2025 to 2028 are then the four.
test('a year whose other income another certificate used counts among a new certificate’s periods', async () => {
  const { owner, companyId, preview, use } = await investment();
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    ...CERTIFICATE,
  });
  const other = { source: 'diger' } as const;
  expect((await preview('2029', 1_000_000, other)).ok).toBe(true);
  // The certificateId given here replaces the one of the setup, so the use goes to 513 while the
  // previews go on asking about 512.
  await use('2025', 1_000_000, { ...other, certificateId });
  expect((await preview('2028', 1_000_000, other)).ok).toBe(true);
  expect((await preview('2029', 1_000_000, other)).block?.code).toBe('diger_suresi_doldu');
});

// The use of 2025 says what was taken, not what the year's earnings would have allowed. Until
// those are entered the preview for 2026 asks for them; one million of earnings matches the base
// used, so nothing was missed and the question goes away.
test('who can’t tell whether a year left contribution unused is told where to write its earnings, once', async () => {
  const { owner, here, preview, use, earn } = await investment();
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate: '2025-10-01' });
  await use('2025', 1_000_000);
  const asked = async () => (await preview('2026', 1_000_000)).warnings.join().includes('Kazanç ve rejim');
  expect(await asked()).toBe(true);
  await earn('2025', 'yatirim', 1_000_000);
  expect(await asked()).toBe(false);
});

// The certificate is added without an issue date, so a use is blocked. The issue event alone lifts
// the block, and the revision event alone brings the warning about a raised amount: neither has to
// be typed on the certificate as well.
test('an issue and a revision count wherever they were recorded', async () => {
  const { preview, event } = await investment({ applicationDate: '2023-01-10', issueDate: null });
  expect((await preview('2026', 1_000_000)).block?.code).toBe('belge_tarihi_eksik');
  await event('belge_verildi', '2023-03-01');
  await event('revizyon', '2025-03-01');
  expect((await preview('2026', 1_000_000)).warnings).toContainEqual(
    expect.stringContaining('01.03.2025 tarihinde revize edildi. Yatırım tutarı artırıldıysa'),
  );
});

// Certificate 513 has no spendings, so its plan stands in for them. It must not do so for 2023,
// before application and issue: preview then knows no amount and guide shows 0. From 2024 on one
// million gives 150,000 in both.
test('a plan earns nothing in the years before its certificate', async () => {
  const { owner, companyId } = await investment();
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    ...CERTIFICATE,
    applicationDate: '2024-07-01',
    issueDate: '2024-08-01',
  });
  const asked = { companyId, certificateId, taxableBaseMinor: tl(1_000_000) };
  const usedIn = async (period: string) => [
    (await owner.call('tesvik.usePreview', { ...asked, period, source: 'yatirim' })).used.value,
    (await owner.call('tesvik.guide', { ...asked, period })).summary.currentUse.value,
  ];
  expect(await usedIn('2023')).toEqual([null, '0']);
  expect(await usedIn('2024')).toEqual(['150000', '150000']);
});

test('spending of coming days earns nothing yet', async () => {
  const { owner, companyId, spend } = await investment({ investmentMinor: tl(20_000_000) });
  await spend('2027-06-01', 5_000_000);
  const [{ evaluation } = {}] = await owner.call('tesvik.certificates', { companyId });
  expect([evaluation?.remaining.value, evaluation?.realization.value]).toEqual(['3000000', '0.5']);
  expect(evaluation?.comments).toContainEqual(expect.stringContaining('5.000.000,00 ₺ harcama henüz'));
});

// The year has 10 million of earnings, and 6 million of them were used under the wrong
// certificate. If that use still held them, the right one would find only 4 million and use
// 600,000; the expected 900,000 needs the full 6.
test('a use under an archived certificate keeps no earnings from the right one', async () => {
  const { owner, companyId, certificateId, earn, use } = await investment();
  await earn('2026', 'yatirim', 10_000_000);
  await use('2026', 6_000_000);
  const wrong = {
    companyId,
    id: certificateId,
    version: 1,
    status: 'arsiv',
    reason: 'Yanlış belge',
  } as const;
  await owner.call('tesvik.certificateStatus', wrong);
  const { id } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    ...CERTIFICATE,
  });
  expect((await use('2026', 6_000_000, { certificateId: id })).plan.used.value).toBe('900000');
  // The archived certificate's use stays in the list under its own number, with a note that tells
  // why it no longer counts.
  const { uses } = await owner.call('tesvik.ledger', { companyId });
  expect(uses.map((one) => [one.certificateNo, /arşivde/.test(one.used.note ?? '')]).sort()).toEqual([
    ['512', true],
    ['513', false],
  ]);
});

// A bank gets no use and a stated reason. An operator is taxed at 30 %, so ten million use
// 10,000,000 × 0.3 × 0.6 = 1,800,000, but with a hint about which investments qualify.
test('banks get no reduced rate, and operators are told whose investments do', async () => {
  const { declare } = await investment();
  const bank = await declare(2026, 10_000_000, { kurumTuru: 'finans' });
  expect([bank.used, bank.belge?.neden]).toEqual([0, expect.stringContaining('Finans ve sigortacılık')]);
  const operator = await declare(2026, 10_000_000, { kurumTuru: 'yidKoi' });
  expect(operator.used).toBe(1_800_000);
  expect(operator.uyarilar).toContainEqual(expect.stringContaining('3996 sayılı Kanun'));
});

// Without a base in the call the guide shows the recorded use of other income: 2,000,000 × 0.15 =
// 300,000, leaving 2.7 million. When a base of the investment's own earnings is typed instead, the
// guide must say that operation starts only in 2027.
test('the return’s guide gives what the ledger holds of other income before the investment operates', async () => {
  const { owner, here, guide, use } = await investment();
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate: '2027-03-01' });
  await use('2026', 2_000_000, { source: 'diger' });
  const { summary } = await owner.call('tesvik.guide', { ...here, period: '2026' });
  expect([summary.currentUse.value, summary.carryForward.value]).toEqual(['300000', '2700000']);
  expect((await guide('2026', 2_000_000)).warnings.join()).toContain('işletmeye geçti');
});

// Under an old certificate other income needs a share written on it and an investment that still
// goes on. Without the share, preview blocks and the declaration repeats the same message, so the
// user is sent to the same place by both.
test('an old certificate uses other income by the share that stands on it', async () => {
  const { owner, here, preview, declare, event } = await investment({
    applicationDate: '2023-01-10',
    issueDate: '2023-03-01',
  });
  const other = { source: 'diger', investmentPeriod: true } as const;
  // The base moves wholly to other income, and yatirimDonemi ticks the investment as going on,
  // just as investmentPeriod does for the preview.
  const declared = () =>
    declare(2026, 0, {
      donemKazanci: { digerMinor: tl(10_000_000) },
      belgeler: [{ belgeId: here.certificateId, yatirimDonemi: true }],
    });
  const refused = await preview('2026', 10_000_000, other);
  expect(refused.block).toMatchObject({ message: expect.stringContaining('indirimli vergi bilgilerine') });
  expect((await declared()).uyarilar).toContainEqual(expect.stringContaining(refused.message));
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, otherIncomeShare: '0.4' });
  // 40 % of three million.
  expect((await preview('2026', 10_000_000, other)).used.value).toBe('1200000');
  expect((await declared()).belge?.digerKullanimMinor).toBe(tl(1_200_000));
  // A projection opens the year of the completion to other income as well, and none after it.
  const year = { yatirimKazanciMinor: 0, digerKazancMinor: tl(2_000_000), yatirimTamamlandi: true };
  // Two equal years of 2 million each would use 600,000. Only the first, in which the investment
  // is completed, is open to other income: 2,000,000 × 0.15 = 300,000.
  const { kalemler } = await owner.call('vergiHesap.tesvik', {
    companyId: here.companyId,
    girdi: {
      oranKaynagi: 'belge',
      belgeId: here.certificateId,
      sabitYatirimMinor: tl(10_000_000),
      hesapDonemiYili: 2026,
      donemler: [year, year],
    },
  });
  expect(kalemler.find(({ key }) => key === 'toplamKullanilan')?.figure.value).toBe('300000');
  // Whatever is ticked, the investment goes on no longer than to its completion.
  await event('tamamlama_vizesi', '2025-12-20');
  // The recorded visa of December 2025 goes before the tick for 2026. Preview blocks, while the
  // declaration uses nothing and warns that it did not follow the tick.
  expect((await preview('2026', 10_000_000, other)).block?.code).toBe('yatirim_donemi_degil');
  expect(await declared()).toMatchObject({
    belge: { digerKullanimMinor: 0 },
    uyarilar: expect.arrayContaining([expect.stringContaining('sürüyor sayılmadı')]),
  });
});

// The plan of 40 million promises 12 million, half of which is open to other income. The 10
// million spent have earned only 3, so spending is the tighter limit, and whether it applies to
// certificates from before the change of law is left open in the status.
test('an old certificate whose spending holds back its use of other income gives no sure tax', async () => {
  const { owner, here, preview, declare, use } = await investment({
    investmentMinor: tl(40_000_000),
    applicationDate: '2023-01-10',
    issueDate: '2023-03-01',
  });
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, otherIncomeShare: '0.5' });
  // Three million are earned; half of the whole contribution would be six.
  const seen = async (lira: number) => {
    const { used, warnings } = await preview('2026', lira, { source: 'diger', investmentPeriod: true });
    const { kalemler } = await declare(2026, 0, {
      donemKazanci: { digerMinor: tl(lira) },
      belgeler: [{ belgeId: here.certificateId, yatirimDonemi: true }],
    });
    const saved = kalemler.find(({ key }) => key === 'kullanilanKatki')?.figure;
    const told = warnings.some((text) => text.includes('7555 sayılı Kanundan önceki'));
    return [used.value, used.status, saved?.value, saved?.status, told];
  };
  // 20 million need exactly the 3 million that are earned, and nothing is in doubt. 30 million
  // would need 4.5 million: the amount stays at 3 million, but as an estimate with a warning.
  expect(await seen(20_000_000)).toEqual(['3000000', 'kesin', '3000000', 'kesin', false]);
  expect(await seen(30_000_000)).toEqual(['3000000', 'tahmini', '3000000', 'tahmini', true]);
  // This use of 2025 takes the whole 3 million. Afterwards preview has no amount to give and calls
  // it missing, while the declaration shows 0 as an estimate, so the tax isn't passed off as
  // certain.
  await use('2025', 20_000_000, { source: 'diger', investmentPeriod: true });
  expect((await seen(30_000_000)).slice(0, 4)).toEqual([null, 'eksik', '0', 'tahmini']);
  expect((await preview('2026', 1, { source: 'diger', investmentPeriod: true })).message).toContain('7555');
});

// Two certificates share the 4 million earned in 2027, and nobody says whose they are, so nothing
// is counted as lost and 3 million stay. Once 700 is handed over in 2026 the earnings can only
// belong to 512: 4,000,000 × 0.15 = 600,000 went unused, and 2.4 million are left.
test('a certificate that was handed over has no part in later earnings', async () => {
  const { owner, companyId, earn, preview } = await investment({}, {}, '2028-03-01T09:00:00.000Z');
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '700',
    investmentMinor: tl(1_000_000),
    contributionRate: '0.300000',
    discountRate: '0.600000',
    issueDate: '2025-08-01',
  });
  await earn('2027', 'yatirim', 4_000_000);
  const left = async () => (await preview('2028', 50_000_000)).used.value;
  expect(await left()).toBe('3000000');
  // Names certificate 700, whereas the previews ask about the one of the setup.
  const handedOver = { companyId, certificateId, kind: 'devir', eventDate: '2026-06-30' } as const;
  await owner.call('tesvikYasam.eventAdd', handedOver);
  // What the year's own earnings could have used is lost.
  expect(await left()).toBe('2400000');
});

// The plan has room for 20 million, so only the date can exclude this spending, one day after
// completion. It keeps its record but loses its tax tag, and the pool stays at 30 % of the first
// 10 million. The term ends within weeks of the clock, yet the visa exists, so no reminder may
// appear.
test('spending after the completion earns nothing, and nobody is told to see to the visa', async () => {
  const { owner, companyId, spend } = await investment({
    completionVisaDate: '2026-06-01',
    endDate: '2027-01-15',
    investmentMinor: tl(20_000_000),
  });
  expect(await spend('2026-06-02', 4_000_000)).toMatchObject({ exclusionReason: 'belge_sonrasi', tags: [] });
  const [found] = await owner.call('tesvik.certificates', { companyId });
  expect(found?.evaluation.contributionPool.value).toBe('3000000');
  expect(found?.evaluation.comments.join()).not.toContain('vize');
});

// In both cases the rate that the saving rests on is doubtful: by the company's type in one, by
// its activity code in the other. The preview still gives an amount, but marks it as an estimate
// and says why.
test.each([
  ['a person’s income tax tariff', { companyType: 'SAHIS' }, 'tarife kullanılmadı'],
  ['the exclusion of banks', { naceCode: '64.19' }, 'Finans ve sigortacılık kurumlarının'],
] as const)('the ledger tells of %s', async (_, company, warning) => {
  const { preview } = await investment({}, company);
  const plan = await preview('2026', 1_000_000);
  expect(plan.used.status).toBe('tahmini');
  expect(plan.warnings).toContainEqual(expect.stringContaining(warning));
});

// Fifty million could use 7.5 million, but only 3 million exist, which stretch over 3,000,000 /
// 0.15 = 20 million. Both outputs must show this reduced base and not the 50 million that were
// typed.
test('an adviser’s file holds the same reduced base as the declaration guide', async () => {
  const { owner, companyId, use, guide } = await investment();
  // The file has no base of its own in its input, so the use must be recorded before the file is
  // read.
  await use('2026', 50_000_000);
  expect((await guide('2026', 50_000_000)).summary.reducedBase.value).toBe('20000000');
  const { id } = await owner.call('ymm.dosyaKaydet', {
    companyId,
    title: '2026',
    taxKind: 'KV',
    year: 2026,
    phase: 'hazirlik',
  });
  const { items } = await owner.call('ymm.dosyaDetay', { companyId, id });
  expect(items.find(({ result }) => result.module === 'yatirim-katkisi')?.result.amountMinor).toBe(
    tl(20_000_000),
  );
});

// Sets up each kind of benefit that a cancellation reclaims: 5,000,000 × 0.15 = 750,000 of reduced
// tax, VAT on an import and on a domestic purchase, and an interest support. The setup also holds
// amounts that must stay out of the claim, such as import goods outside the certificate and a
// forklift that isn't on its list.
test('a cancellation names the tax that it asks back', async () => {
  const { owner, companyId, certificateId, here, use, setStatus } = await investment();
  await use('2025', 5_000_000, { source: 'diger', investmentPeriod: true });
  const bought = { kind: 'yeni', purchaseDate: '2025-11-03' } as const;
  await owner.call('istisna.kdvKaydet', {
    companyId,
    certificateId,
    title: 'İthalat',
    input: {
      wizard: 'ithalat',
      date: '2025-11-03',
      certificateCovers: 'evet',
      lines: [
        { key: 'a', kind: 'belge_kapsami', vatBaseMinor: tl(500_000) },
        { key: 'b', kind: 'diger', vatBaseMinor: tl(70_000) },
      ],
    },
  });
  // Of the exempt software no item was entered; the forklift's VAT was paid.
  await owner.call('istisna.kdvKaydet', {
    companyId,
    certificateId,
    title: 'Pres',
    input: {
      wizard: 'd13',
      date: '2025-11-03',
      certificateHolder: 'evet',
      withinValidity: 'evet',
      inList: 'evet',
      realisedAsPlanned: 'evet',
      machineAmountMinor: tl(500_000),
      softwareAmountMinor: tl(300_000),
      outOfListAmountMinor: tl(200_000),
    },
    machines: [
      { ...bought, description: 'Pres', amountMinor: tl(500_000) },
      { ...bought, description: 'Forklift', amountMinor: tl(200_000), inList: false },
    ],
  });
  const vat = async () => {
    const { runs } = await owner.call('istisna.kdvKayitlari', { companyId });
    return runs.find(({ title }) => title === 'Pres');
  };
  // Taken before the cancellation, so the violation below is shown to come from the status and not
  // from the purchase data.
  expect(await vat()).toMatchObject({ machineOverall: 'izleniyor' });
  const support = {
    supportType: 'faiz_destegi',
    earnedMinor: tl(90_000),
    collectedMinor: tl(70_000),
  } as const;
  // Earned and collected differ on purpose: only the 70,000 that were paid out can be asked back.
  await owner.call('tesvikYasam.supportSave', { ...here, ...support });
  await setStatus('iptal');
  // The exempt machine of 500,000 and software of 300,000 at 20 % VAT make 160,000. The forklift's
  // 200,000 add nothing.
  expect(await vat()).toMatchObject({ machineOverall: 'ihlal', machineExposureVat: { value: '160000' } });
  // The VAT claim joins both records: 160,000 from the domestic purchase and 500,000 × 0.2 =
  // 100,000 from the import make 260,000. The 70,000 of other goods aren't in it. The expected
  // order is part of the check: level, contribution, VAT, support.
  const { level, risks } = await owner.call('tesvikYasam.detail', here);
  expect([level, ...risks.map(({ message }) => message)]).toEqual([
    'risk',
    expect.stringContaining('750.000,00 ₺ katkı gecikme faiziyle'),
    expect.stringContaining('260.000,00 ₺ KDV’si gecikme faizi ve vergi ziyaı cezasıyla'),
    expect.stringContaining('Faiz / kâr payı desteği 70.000,00 ₺'),
  ]);
  const { headline } = await owner.call('tesvikYasam.overview', { companyId });
  expect(headline).toContain('1 tanesinde risk uyarısı');
  // Without its record the claim would go unnoticed.
  const [used] = (await owner.call('tesvik.ledger', { companyId })).uses;
  // The use keeps its place in the ledger after the cancellation, and its note asks the user to
  // leave it there.
  expect(used?.used.note).toContain('kayıt kalsın');
});

// No VAT record exists here; the only trace is the kdv tag on a spending. That is enough to raise
// the risk but not to work out the tax, so the message says that the amount couldn't be
// calculated.
test('a cancelled certificate also asks back the VAT of purchases that only its spendings tell of', async () => {
  const { owner, here, setStatus } = await investment();
  const bought = { ...here, spentOn: '2025-11-03', amountMinor: tl(500_000), kind: 'makine' } as const;
  await owner.call('tesvik.spendingAdd', { ...bought, tags: ['vergi', 'kdv'] });
  await setStatus('iptal');
  const { risks } = await owner.call('tesvikYasam.detail', here);
  expect(risks.map(({ message }) => message).join()).toContain('alınmayan KDV’si (tutarı hesaplanamadı)');
});

// Goes step by step through which day decides whether an exempt purchase lay within the
// certificate's term. No machine is entered at first, so the calculation's own date of March 2026
// counts, which is after the end in December 2025.
test('a purchase free of tax is told that its certificate had ended', async () => {
  const { owner, companyId, certificateId, event } = await investment({ endDate: '2025-12-31' });
  await owner.call('istisna.kdvKaydet', {
    companyId,
    certificateId,
    title: 'Pres',
    input: { wizard: 'd13', date: '2026-03-15', withinValidity: 'evet', machineAmountMinor: tl(500_000) },
  });
  const told = async () => (await owner.call('istisna.kdvKayitlari', { companyId })).attention.join();
  const ended = '31.12.2025 tarihinde sona erdi';
  expect(await told()).toContain(ended);
  // The machines' own days go before that of the calculation.
  const [run] = (await owner.call('istisna.kdvKayitlari', { companyId })).runs;
  const machine = { companyId, runId: run?.id ?? '', description: 'Pres', kind: 'yeni' } as const;
  // A machine bought in November 2025 lies within the term and silences the warning, though the
  // calculation's date hasn't changed. The next one, of January 2026, brings it back: a single
  // late machine is enough.
  await owner.call('istisna.kdvMakineKaydet', { ...machine, purchaseDate: '2025-11-03' });
  expect(await told()).not.toContain(ended);
  await owner.call('istisna.kdvMakineKaydet', { ...machine, purchaseDate: '2026-01-02' });
  expect(await told()).toContain(ended);
  // Nor had it begun: the days count from its issue, not from its application.
  const issued = '01.08.2025 tarihinde verildi';
  expect(await told()).not.toContain(issued);
  // 28 July lies between the application of 1 July and the issue of 1 August, so it tells the two
  // dates apart.
  await owner.call('istisna.kdvMakineKaydet', { ...machine, purchaseDate: '2025-07-28' });
  expect(await told()).toContain(issued);
  // What was sold may still stand among the spendings that earn the contribution.
  const sold = { purchaseDate: '2025-11-03', eventKind: 'satis', eventDate: '2026-06-01' } as const;
  // The sale comes before completion. It must raise the VAT risk and also suggest archiving the
  // spending, which would otherwise go on earning contribution for a machine that is gone.
  await owner.call('istisna.kdvMakineKaydet', { ...machine, ...sold });
  const { next } = await owner.call('istisna.kdvKayitlari', { companyId });
  expect(next.join()).toContain('harcamasını arşive alın');
  const risks = async () =>
    (await owner.call('tesvikYasam.detail', { companyId, certificateId })).risks.map(({ code }) => code);
  expect(await risks()).toContain('makine_kdv');
  expect(await told()).toContain('var; alıcıdan aranacak KDV');
  // Once the investment is complete a sale may need no permission, and takes nothing from its contribution.
  const visa = await event('tamamlama_vizesi', '2026-05-20');
  // With a visa of 20 May the sale of 1 June falls after completion. The message changes, and the
  // advice to archive the spending must disappear.
  expect(await told()).toContain('20.05.2026 tarihinde tamamlandıktan sonra satıldı');
  const { next: later } = await owner.call('istisna.kdvKayitlari', { companyId });
  expect(later.join()).not.toContain('harcamasını arşive alın');
  const { id, version } = visa;
  // Takes the visa back, so that the next event is judged on an investment that isn't complete.
  await owner.call('tesvikYasam.eventStatus', {
    companyId,
    id,
    version,
    status: 'iptal',
    reason: 'Yanlış gün',
  });
  // After this event the sold machine no longer stands as a risk or claim of its own.
  await event('geri_alma', '2026-09-01');
  expect(await risks()).not.toContain('makine_kdv');
  expect(await told()).not.toContain('alıcıdan aranacak KDV');
});

// Two machines leave on the same day for the same amount, so only the kind of event can explain
// the difference. The one that goes along with the certificate owes 0; the sold one owes 500,000 ×
// 0.2 = 100,000.
test('a machine that goes over with its certificate owes no VAT, one that is sold does', async () => {
  const { owner, companyId, certificateId, event } = await investment();
  await event('devir', '2026-06-01');
  const left = {
    kind: 'yeni',
    purchaseDate: '2025-11-03',
    amountMinor: tl(500_000),
    eventDate: '2026-06-01',
  } as const;
  await owner.call('istisna.kdvKaydet', {
    companyId,
    certificateId,
    title: 'Makineler',
    input: { wizard: 'd13', date: '2025-11-03', withinValidity: 'evet', machineAmountMinor: tl(1_000_000) },
    machines: [
      { ...left, description: 'Pres', eventKind: 'devir' },
      { ...left, description: 'Torna', eventKind: 'satis' },
    ],
  });
  const [run] = (await owner.call('istisna.kdvKayitlari', { companyId })).runs;
  expect(run?.machines.map(({ eventKind, watch }) => [eventKind, watch.exposureVat.value])).toEqual([
    ['devir', '0'],
    ['satis', '100000'],
  ]);
});

// The first use is recorded while nobody has said when the investment operates, so it is allowed.
// The date entered afterwards contradicts it, and the ledger has to point that out on the existing
// record.
test('an investment’s own earnings wait for the quarter in which it begins to operate', async () => {
  const { owner, here, certificateId, preview, declare, use } = await investment();
  const early = await use('2025', 10_000_000);
  expect(early.plan.used.value).toBe('1500000');
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate: '2026-11-15' });
  const [recorded] = (await owner.call('tesvik.ledger', { companyId: here.companyId })).uses;
  expect(recorded?.used.note).toContain('15.11.2026 tarihinde işletmeye geçti');
  // Cancelled so that the previews below start from the full contribution and no conflicting
  // record.
  await owner.call('tesvik.useStatus', {
    companyId: here.companyId,
    id: recorded?.id ?? '',
    version: 1,
    status: 'iptal',
    reason: 'Yanlış dönem',
  });
  // The third quarter ends before 15 November and is blocked. The full year contains that day and
  // is open, with 10,000,000 × 0.15 = 1,500,000.
  expect((await preview('2026-Q3', 10_000_000)).block?.code).toBe('isletmede_degil');
  expect((await preview('2026', 10_000_000)).used.value).toBe('1500000');
  // An expansion that makes up all fixed assets: its share is 10 / 10 of 10 million, the same
  // earnings as those typed directly. Each period must therefore give the same result by either
  // way, including 0 before operation.
  const tevsi = {
    tevsiYatirimMinor: tl(10_000_000),
    donemSonuToplamSabitKiymetMinor: tl(10_000_000),
    donemKazanciMinor: tl(10_000_000),
  };
  const expansion = { belgeler: [{ belgeId: certificateId, tevsi }] };
  for (const [donem, used] of [
    ['2026-Q2', 0],
    ['2026-Q3', 0],
    ['2026', 1_500_000],
  ] as const) {
    expect((await declare(2026, 10_000_000, { donem })).used).toBe(used);
    expect((await declare(2026, 10_000_000, { donem, ...expansion })).used).toBe(used);
  }
});

// The plan promises 30 million, so other income may take 15. After 9 million in 2025 there are 6
// left, although 90 million of base could use 13.5.
test('of an investment that was completed below its plan other income uses its share of what was earned', async () => {
  const { event, spend, preview, use } = await investment({ investmentMinor: tl(100_000_000) });
  await spend('2025-11-01', 80_000_000);
  const other = { source: 'diger', investmentPeriod: true } as const;
  expect((await use('2025', 60_000_000, other)).plan.used.value).toBe('9000000');
  expect((await preview('2026', 90_000_000, other)).used.value).toBe('6000000');
  // Completion replaces the plan with what was spent: 90 million earn 27, half of that is 13.5,
  // and less the 9 used 4.5 million remain. Recording them exhausts the share, and the next year
  // must be refused for that reason.
  await event('tamamlama_vizesi', '2026-06-30');
  expect((await preview('2026', 90_000_000, other)).used.value).toBe('4500000');
  await use('2026', 90_000_000, other);
  expect((await preview('2027', 1_000_000, other)).message).toContain('payı bitti');
});

// The 30 million of outlays earn 7.5 million at the basic 25 %. With code 25.11 the 22 million of
// 2021 and 2022 earn 15 points more, 3.3 million, which makes 10.8. With 46.90 they don't; without
// a code the lower amount stands as an estimate, and the note says what might be added.
test.each([
  ['25.11', '10800000', 'kesin'],
  ['46.90', '7500000', 'kesin'],
  [null, '7500000', 'tahmini'],
])('outlays of 2021 to 2023 by a company with the code %s earn %s', async (naceCode, value, status) => {
  // Builds its own company, since the shared setup would add a spending of 2025 and spoil the
  // sums.
  const core = await testCore({ seeded: true, now: '2026-12-27T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada', naceCode });
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '77',
    investmentMinor: tl(30_000_000),
    contributionRate: '0.25',
    discountRate: '0.6',
    applicationDate: '2021-01-04',
    issueDate: '2021-02-01',
  });
  for (const [year, lira] of [
    [2021, 10_000_000],
    [2022, 12_000_000],
    [2023, 8_000_000],
  ] as const)
    await owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn: `${year}-12-31`,
      amountMinor: tl(lira),
      kind: 'makine',
      tags: ['vergi'],
    });
  const [pool] = (await owner.call('tesvik.ledger', { companyId })).pools;
  expect(pool?.pool).toMatchObject({ value, status });
  expect(pool?.pool.note?.includes('15 puan')).toBe(naceCode !== '46.90');
  const use = {
    companyId,
    certificateId,
    period: '2026',
    source: 'yatirim',
    taxableBaseMinor: tl(1_000),
  } as const;
  // The 22 million at 40 % earn 8.8 million, for which a discount rate of 100 % would save more
  // than the 60 % on the certificate. Only the company with code 25.11 is told so.
  const { warnings } = await owner.call('tesvik.usePreview', use);
  const higher = 'kalan 8.800.000,00 ₺ katkıda vergi indirim oranı %100';
  expect(warnings.join().includes(higher)).toBe(naceCode === '25.11');
  // What is used up can't save more.
  const all = await owner.call('tesvik.usePreview', { ...use, taxableBaseMinor: tl(90_000_000) });
  // Ninety million would use 13.5 million, more than the 10.8 that exist. With everything used up
  // at the ordinary rate, a higher one can't change the result, so the hint must go.
  expect(all.warnings.join()).not.toContain('vergi indirim oranı');
  const declared = async (lira: number) => {
    const { kalemler } = await owner.call('vergiHesap.indirimliKv', {
      companyId,
      girdi: indirimliKvInputSchema.parse({
        yil: 2026,
        donem: '2026',
        senaryo: 'gerceklesen',
        kurumlar: { ticariBilancoKariMinor: tl(lira) },
        donemKazanci: { yatirimMinor: tl(lira), digerMinor: 0 },
        belgeler: [{ belgeId: certificateId }],
      }),
    });
    return kalemler.find(({ key }) => key === 'kullanilanKatki')?.figure.status;
  };
  // The same reasoning for the declaration: a small base leaves the question of the higher rate
  // open and gives an estimate, while a base that uses everything gives a certain figure.
  if (naceCode === '25.11')
    expect([await declared(1_000_000), await declared(90_000_000)]).toEqual(['tahmini', 'kesin']);
  // Earlier years have used all that those outlays earned.
  await owner.call('tesvik.useAdd', { ...use, period: '2025', taxableBaseMinor: tl(60_000_000) });
  const later = await owner.call('tesvik.usePreview', use);
  expect(later.warnings.join()).not.toContain('vergi indirim oranı');
});

// The clock stands at 10 March 2028, when the return for 2027 can still be filed. The 5 million of
// 2026 came before the investment operated and were not its own. So neither year has cost it any
// contribution, and all 3 million remain.
test('earnings before an investment operates are another’s, and a year can be used until its return is due', async () => {
  const { owner, companyId, here, earn, declare } = await investment({}, {}, '2028-03-10T09:00:00.000Z');
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate: '2027-02-01' });
  await earn('2026', 'yatirim', 5_000_000);
  await earn('2027', 'yatirim', 30_000_000);
  const left = async () => {
    const { pools } = await owner.call('tesvik.ledger', { companyId });
    return pools.find(({ certificateId }) => certificateId === here.certificateId)?.remaining.value;
  };
  expect((await declare(2027, 30_000_000)).used).toBe(3_000_000);
  expect(await left()).toBe('3000000');
  // A second investment that nobody says to operate takes no earnings from the first, whatever their order.
  const second = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '700',
    ...CERTIFICATE,
    applicationDate: '2026-01-05',
    issueDate: '2026-02-10',
  });
  // Lists the doubtful certificate first on purpose. The 30 million can use 4.5: the operating
  // investment still gets its full 3 million, which takes 20 million of the base, and the other
  // gets the remaining 10 million × 0.15 = 1.5 million.
  const { indirimliKv, uyarilar } = await declare(2027, 30_000_000, {
    belgeler: [{ belgeId: second.id }, { belgeId: here.certificateId }],
  });
  expect(indirimliKv?.belgeler.map((belge) => belge.yatirimKullanimMinor / 100)).toEqual([
    1_500_000, 3_000_000,
  ]);
  expect(uyarilar).toContainEqual(expect.stringContaining('700: yatırımın işletmeye geçtiği tarih yazmıyor'));
  // Whoever adds none of them is told which he forgot.
  const without = await declare(2027, 30_000_000, { belgeler: [] });
  expect(without.uyarilar).toContainEqual(
    expect.stringContaining('eklenmeyen teşvik belgesi: 700, 512. Yatırım harcaması yapıldıysa'),
  );
});

// When earnings are split by proportion, the share depends on the fixed assets, which only the
// tevsi figures give. Without them the declaration asks for them; with them it stays quiet. The
// preview gives the same hint.
test('an expansion whose earnings nobody tells apart is asked for its share of them', async () => {
  const { owner, here, preview, declare } = await investment();
  await owner.call('indirimliKv.belgeEkiKaydet', { ...here, incomeTracking: 'oranlama' });
  const tevsi = {
    tevsiYatirimMinor: tl(10_000_000),
    donemSonuToplamSabitKiymetMinor: tl(50_000_000),
    donemKazanciMinor: tl(5_000_000),
  };
  const asked = async (belge: object) =>
    (await declare(2026, 5_000_000, { belgeler: [{ belgeId: here.certificateId, ...belge }] })).uyarilar
      .join()
      .includes('md. 32/A-4');
  expect([await asked({}), await asked({ tevsi })]).toEqual([true, false]);
  expect((await preview('2026', 1_000_000)).warnings.join()).toContain('md. 32/A-4');
});

// The term ended in June 2026 with no completion recorded, so preview and declaration both have to
// say it, whichever kind of earnings is used. Marking the certificate as completed settles the
// matter for both.
test('a term that ran out before the investment was complete is told with every use', async () => {
  const { preview, declare, setStatus } = await investment({ endDate: '2026-06-30' });
  const told = async () => {
    const { warnings } = await preview('2026', 1_000_000, { source: 'diger' });
    const { uyarilar } = await declare(2026, 1_000_000);
    return [warnings, uyarilar].map((texts) => texts.join().includes('30.06.2026 tarihinde sona erdi'));
  };
  expect(await told()).toEqual([true, true]);
  await setStatus('tamamlandi');
  expect(await told()).toEqual([false, false]);
});

// Other income may take half of the 3 million, and the earlier use of 1 million may have been part
// of that. A base of 3 million needs 450,000 and fits into the 500,000 surely left; 4 million need
// 600,000 and don't, so that amount becomes an estimate.
test('a use from before the ledger may have been other income’s, which has its own limit', async () => {
  const { owner, here, preview, declare } = await investment({ usedContributionMinor: tl(1_000_000) });
  // Starts undefined because no supplementary record exists. Each save returns the version that
  // the next pass has to send.
  let version: number | undefined;
  // Of its 1.5 million it may have 500 thousand left. Before the investment operated other taxes may have had 600 thousand.
  for (const [partialOperationDate, base, used, left] of [
    [null, 3_000_000, '450000', null],
    [null, 4_000_000, '600000', '1.000.000,00 ₺'],
    ['2025-09-01', 4_000_000, '600000', '1.000.000,00 ₺'],
    ['2026-03-01', 4_000_000, '600000', '600.000,00 ₺'],
  ] as const) {
    const terms = { ...here, firstPeriodYear: 2025, partialOperationDate, version };
    // The parentheses make this an assignment to the outer variable; without them the brace would
    // open a block.
    ({ version } = await owner.call('indirimliKv.belgeEkiKaydet', terms));
    const plan = await preview('2026', base, { source: 'diger' });
    const { uyarilar, kalemler } = await declare(2026, 0, { donemKazanci: { digerMinor: tl(base) } });
    const cut = kalemler.find(({ key }) => key === 'kullanilanKatki')?.figure;
    // Preview and declaration must agree both on the amount and on how certain it is. The doubt
    // changes only the status, not the number.
    for (const figure of [plan.used, cut])
      expect(figure).toMatchObject({ value: used, status: left ? 'tahmini' : 'kesin' });
    for (const texts of [plan.warnings, uyarilar])
      expect(texts.some((text) => text.includes(`önceki kullanımın ${left} kadarı diğer faaliyet`))).toBe(
        !!left,
      );
  }
});

// The question is asked only while its answer could change the result. A visa in May 2026 still
// leaves part of the year open, so it is asked; a tick, or an end in December 2025 by any of the
// recorded dates, answers it, and a share of 0 makes it pointless.
test.each([
  [{}, {}, {}, true],
  [{ completionVisaDate: '2026-05-04' }, {}, {}, true],
  [{}, {}, { yatirimDonemi: true }, false],
  [{}, {}, { tamIsletmeTarihi: '2025-12-04' }, false],
  [{ completionVisaDate: '2025-12-04' }, {}, {}, false],
  [{ endDate: '2025-12-04' }, {}, {}, false],
  [{}, { fullOperationDate: '2025-12-04' }, {}, false],
  [{}, { otherIncomeShare: '0' }, {}, false],
])(
  'an old certificate (%j, %j, %j) asks whether the investment goes on: %s',
  async (more, terms, ticked, asks) => {
    // The later overrides win, so a row can replace the end date, the share or the declaration's
    // own fields.
    const dates = { applicationDate: '2024-01-15', issueDate: '2024-02-20', endDate: '2027-01-15' };
    const { owner, here, declare, certificateId } = await investment({ regime: '3305', ...dates, ...more });
    await owner.call('indirimliKv.belgeEkiKaydet', { ...here, otherIncomeShare: '0.5', ...terms });
    const { uyarilar, kalemler } = await declare(2026, 0, {
      donemKazanci: { digerMinor: tl(4_000_000) },
      belgeler: [{ belgeId: certificateId, ...ticked }],
    });
    expect(uyarilar.some((text) => text.includes('“Yatırım sürüyor” kutusunu işaretleyin'))).toBe(asks);
    // The open question has to reach the figures that rest on the answer, down to the tax payable,
    // and not only the list of warnings.
    for (const { key, figure } of kalemler)
      if (['kullanilanKatki', 'odenecekKv', 'mahsupSonrasi'].includes(key))
        expect(figure.status).toBe(asks ? 'tahmini' : 'kesin');
  },
);

// An end in May 2026 splits the year: other income earned later no longer counts, so an undivided
// 4 million gives only an estimate. Saying that 2 million belong to the time before settles it. An
// end on 4 October raises no such doubt.
test.each([
  ['2026-05-04', undefined, 'tahmini'],
  ['2026-05-04', 2_000_000, 'kesin'],
  ['2026-10-04', undefined, 'kesin'],
])(
  'other income of a year is an old certificate’s up to the investment’s end of %s (told apart: %s, %s)',
  async (fullOperationDate, own, status) => {
    const dates = { applicationDate: '2024-01-15', issueDate: '2024-02-20' };
    const { owner, here, declare, certificateId } = await investment({ regime: '3305', ...dates });
    await owner.call('indirimliKv.belgeEkiKaydet', { ...here, otherIncomeShare: '0.5', fullOperationDate });
    // An undefined own spreads to nothing, so the field is absent rather than 0, which would be an
    // answer.
    const { kalemler, uyarilar } = await declare(2026, 0, {
      donemKazanci: { digerMinor: tl(4_000_000) },
      belgeler: [{ belgeId: certificateId, yatirimDonemi: true, ...(own && { digerKazanciMinor: tl(own) }) }],
    });
    expect(kalemler.find(({ key }) => key === 'kullanilanKatki')?.figure.status).toBe(status);
    expect(uyarilar.join().includes('tarihinde bitti')).toBe(status === 'tahmini');
  },
);

// Earlier use has no year written to it, so the first period is unknown. The certificate is of
// 2025, so even the earliest start keeps 2025 to 2028 open, and 3 million use 450,000. In 2029
// that start would be four years back: nothing is used and the year is asked for.
test('a new certificate is open to other income for as long as its first year can’t be four years ago', async () => {
  const { declare, preview } = await investment({ usedContributionMinor: tl(500_000) });
  for (const [year, used, status] of [
    [2026, '450000', 'kesin'],
    [2028, '450000', 'kesin'],
    [2029, '0', 'tahmini'],
  ] as const) {
    const { uyarilar, kalemler } = await declare(year, 0, { donemKazanci: { digerMinor: tl(3_000_000) } });
    expect(kalemler[0]?.figure).toMatchObject({ value: used, status });
    const { block } = await preview(String(year), 3_000_000, { source: 'diger' });
    const isAsked = status === 'tahmini';
    // The block has a code of its own, since the limit isn't known to be reached; the first year
    // is merely unknown.
    expect(block?.code).toBe(isAsked ? 'ilk_yil_bilinmiyor' : undefined);
    expect(uyarilar.some((text) => text.includes('ilk yıl bilinmiyor'))).toBe(isAsked);
  }
});

// The profit is 50 million throughout. With 4 million told, 46 are unexplained and are asked
// about; an explicit 0 for the other part counts as an answer. In the fifth row other income stops
// at its limit of 1.5 million, which takes 10 million of base, so the question covers the other
// 40.
test.each([
  [{ yatirimMinor: tl(4_000_000) }, null, ['Matrahın 46.000.000,00 ₺ kadarında katkı kullanılmadı']],
  [{ yatirimMinor: tl(4_000_000), digerMinor: 0 }, null, []],
  // They use the whole contribution.
  [{ yatirimMinor: tl(40_000_000) }, null, []],
  // By its records the investment doesn't operate yet.
  [{ digerMinor: tl(50_000_000) }, null, []],
  // Since it does, a part of what was typed as other income is its own.
  [{ digerMinor: tl(50_000_000) }, '2026-03-01', ['Matrahın 40.000.000,00 ₺ kadarında katkı kullanılmadı']],
  [{ digerMinor: tl(50_000_000), yatirimMinor: 0 }, '2026-03-01', []],
])(
  'of earnings %j, with an investment that operates since %s, those that nobody told are asked about',
  async (donemKazanci, partialOperationDate, asked) => {
    const { declare, owner, here } = await investment();
    await owner.call('indirimliKv.belgeEkiKaydet', { ...here, partialOperationDate });
    // The own earnings of 0 are replaced along with the whole section, so a row without
    // yatirimMinor really leaves them unsaid.
    const { uyarilar } = await declare(2026, 0, { donemKazanci });
    expect(uyarilar.filter((text) => text.includes('Varsa yazın')).map((text) => text.split(':')[0])).toEqual(
      asked,
    );
  },
);

// Three million less 700,000 leave 2.3 million in each row; only the certainty differs. A
// certificate issued in 2026 can't have been used before that year, so an undated use may belong
// to the very year being declared. An issue in 2025, or a remainder typed with its year, removes
// the doubt.
test.each([
  ['2026-02-10', {}, 'tahmini'],
  // It may have been used in the year before, or by whoever handed the certificate over.
  ['2025-11-10', {}, 'kesin'],
  ['2026-02-10', { leftContributionMinor: tl(1_000_000), leftContributionYear: 2026 }, 'kesin'],
])(
  'earlier use of a certificate of %s (%j) can’t be older than its right: what is left of it is %s',
  async (issueDate, more, status) => {
    const { owner, companyId, declare } = await investment({
      issueDate,
      usedContributionMinor: tl(700_000),
      ...more,
    });
    const [certificate] = await owner.call('tesvik.certificates', { companyId });
    expect(certificate?.evaluation.remaining).toMatchObject({ value: '2300000', status });
    const { kalemler } = await declare(2026, 4_000_000);
    expect(kalemler[0]?.figure.status).toBe(status);
  },
);

// The swapped rates are refused when the certificate is added, so the setup itself rejects. The
// issue has to name the field, for the form to mark it.
test('a certificate whose two rates were mixed up is refused', async () => {
  const mixed = { contributionRate: '0.6', discountRate: '0.2' };
  await expect(investment(mixed)).rejects.toMatchObject({
    details: { issues: [{ path: 'contributionRate' }] },
  });
});

// A profit of 20 million with 10 million exempt is taxed on 10, but the minimum tax is reckoned on
// the full 20.
test('contribution that the minimum tax makes useless is named', async () => {
  const { declare } = await investment();
  const told = async (exempt: number) =>
    (
      await declare(
        2026,
        10_000_000,
        {},
        {
          ticariBilancoKariMinor: tl(20_000_000),
          asgaridenDusulemeyenIstisnalarMinor: tl(exempt),
        },
      )
    ).uyarilar.find((text) => text.startsWith('Asgari'));
  // 2.5 million less 1.5, where two million are due at least.
  expect(await told(10_000_000)).toContain('katkının 1.000.000,00 ₺ kadarı vergiyi azaltmadı');
  // Without the exemption the tax is 5 million, and 3.5 million after the contribution. That is
  // above the minimum of 2 million, so all of the contribution counts.
  expect(await told(0)).toBeUndefined();
});

// Fourteen million are spent, but the plan of 10 million caps the contribution at 3, and 2025 uses
// that in full. Its earnings of 40 million could have used 6; the gap mustn't be held against the
// amount that the revision adds later.
test('what a revision adds wasn’t left unused in the years before it', async () => {
  const { owner, companyId, certificateId, earn, use, preview, spend, event } = await investment();
  await spend('2025-11-01', 4_000_000);
  await earn('2025', 'yatirim', 40_000_000);
  expect((await use('2025', 40_000_000)).plan.used.value).toBe('3000000');
  await event('revizyon', '2026-05-05');
  // Reads the certificate afresh, since the update has to send its present version.
  const [held] = await owner.call('tesvik.certificates', { companyId });
  await owner.call('tesvik.certificateUpdate', {
    companyId,
    id: certificateId,
    version: held?.version ?? 0,
    certificateNo: '512',
    investmentMinor: tl(20_000_000),
    contributionRate: '0.300000',
    discountRate: '0.600000',
    applicationDate: '2025-07-01',
    issueDate: '2025-08-01',
  });
  // The raised plan lets all 14 million count: 4.2 million less the 3 used leave 1.2 million.
  expect((await preview('2026', 40_000_000)).used.value).toBe('1200000');
});

// The earnings of 200 million could use 30 million, so the result is set by the certificate alone
// and shows each change to it: first the planned 50 million × 0.3 = 15 million.
test('a projection follows a certificate that was revised or completed below its plan', async () => {
  const { owner, companyId, certificateId, event } = await investment({ investmentMinor: tl(50_000_000) });
  const earnings = { yatirimKazanciMinor: tl(200_000_000), digerKazancMinor: 0, yatirimTamamlandi: true };
  const girdi = {
    oranKaynagi: 'belge' as const,
    belgeId: certificateId,
    sabitYatirimMinor: tl(50_000_000),
    hesapDonemiYili: 2026,
    donemler: [earnings],
  };
  const used = async () => {
    const { kalemler } = await owner.call('vergiHesap.tesvik', { companyId, girdi });
    return kalemler.find(({ key }) => key === 'toplamKullanilan')?.figure.value;
  };
  // Saved before the revision, with an amount that matches the certificate then. This makes it
  // possible to check that the saved calculation is reported as outdated only after the change.
  const saved = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'Plan',
    hesap: { arac: 'tesvik', girdi },
  });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id: saved.id })).outdated;
  expect([await used(), await outdated()]).toEqual(['15000000', null]);
  const [held] = await owner.call('tesvik.certificates', { companyId });
  await owner.call('tesvik.certificateUpdate', {
    companyId,
    id: certificateId,
    version: held?.version ?? 0,
    certificateNo: '512',
    investmentMinor: tl(40_000_000),
    contributionRate: '0.300000',
    discountRate: '0.600000',
    applicationDate: '2025-07-01',
    issueDate: '2025-08-01',
  });
  // The girdi still says 50 million while the certificate now says 40, and the message must name
  // this difference.
  expect(await outdated()).toContain('belgedeki yatırım tutarı');
  // Of ten million that were spent.
  await event('tamamlama_vizesi', '2026-12-01');
  // Completion goes by real spending, whatever the plan or the input say: 10 million × 0.3 = 3
  // million.
  expect(await used()).toBe('3000000');
  const [{ version = 0 } = {}] = await owner.call('tesvik.certificates', { companyId });
  const archived = {
    companyId,
    id: certificateId,
    version,
    status: 'arsiv' as const,
    reason: 'Yanlış belge',
  };
  await owner.call('tesvik.certificateStatus', archived);
  // An archived certificate gives a projection of 0, and the guide shows no use at all rather than
  // a 0 that looks calculated.
  expect(await used()).toBe('0');
  const asked = { companyId, certificateId, period: '2026', taxableBaseMinor: tl(1_000_000) };
  expect((await owner.call('tesvik.guide', asked)).summary.currentUse.value).toBeNull();
});

// Two years of 6 million use 900,000 each at the ordinary rate, 1.8 million together. As
// production would be taxed at 12.5 % in 2027, that is an estimate with a warning. A typed rate of
// 12.5 % answers the question: 6,000,000 × 0.125 × 0.6 = 450,000 a year, 900,000 in all.
test('a projection says what production is taxed with, whose lower rate uses less contribution', async () => {
  const { owner, companyId, certificateId } = await investment();
  const year = { yatirimKazanciMinor: tl(6_000_000), digerKazancMinor: 0, yatirimTamamlandi: false };
  const project = async (more: object) => {
    const { kalemler, uyarilar } = await owner.call('vergiHesap.tesvik', {
      companyId,
      girdi: {
        oranKaynagi: 'belge',
        belgeId: certificateId,
        sabitYatirimMinor: tl(10_000_000),
        hesapDonemiYili: 2026,
        donemler: [year, year],
        ...more,
      },
    });
    const used = kalemler.find(({ key }) => key === 'toplamKullanilan')?.figure;
    return [used?.value, used?.status, uyarilar.join().includes('2027 yılında %12,5')];
  };
  expect(await project({})).toEqual(['1800000', 'tahmini', true]);
  expect(await project({ elleGenelOran: '0.125' })).toEqual(['900000', 'kesin', false]);
});

// The same code can call for the reminder in one year and not in the next: 01.13 gets it from 2027
// only, 13.20 in 2026 already. Once production earnings are typed, the reminder must stay away
// whatever the code.
test.each([
  ['13.20', 2026, true],
  ['01.13', 2026, false],
  ['01.13', 2027, true],
])(
  'who produces by %s and tells in %s of no earnings from it is reminded of their lower rate: %s',
  async (naceCode, year, isReminded) => {
    const { declare } = await investment({}, { naceCode });
    const told = async (kurumlar: object) =>
      (await declare(year, 1_000_000, {}, kurumlar)).uyarilar.join().includes('üretim kazancı yazılmadı');
    expect([await told({}), await told({ uretimKazanciMinor: tl(1_000_000) })]).toEqual([isReminded, false]);
  },
);
