/*
 * Exercises the overview as a user meets it: the tests fill a fresh set of books, then ask the
 * genelbakis.ozet call, the daily report or the record search what they now say. Each test builds
 * its own data with testAnalyses or testTwoYears, so none depends on another. Inside a test the
 * order counts, since later expectations rest on the runs, balances and status changes made before
 * them. Two themes recur: an unknown amount must stay null with its reason, and a user must not
 * learn of records outside their modules or companies.
 */
import { expect, test } from 'vitest';
import type { ModuleId } from '#shared/access/modules.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { GENELBAKIS_GUNLUK_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { systemContext } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { ekleMevzuatEtki } from '../../db/stores/mevzuat/impacts.ts';
import { ekleMevzuatEsleme } from '../../db/stores/mevzuat/mappings.ts';
import { ekleMevzuatIzlemeSecimi } from '../../db/stores/mevzuat/watch-selections.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';

/**
 * Lists the members of the summary that are cards, told by their state field, in the order in
 * which the summary holds them. The truthiness check comes first because typeof null is also
 * 'object', and a null member would make the 'in' test throw.
 */
const cardsOf = (ozet: OverviewSummary) =>
  Object.entries(ozet).flatMap(([name, card]) =>
    card && typeof card === 'object' && 'state' in card ? [{ name, ...card }] : [],
  );

test('an empty company has no amount of zero, and each write shows in the next answer', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const overview = () => owner.call('genelbakis.ozet', { companyId });
  // If onboarding is null this gives undefined, which fails the comparison with [] instead of
  // passing as "no step done".
  const stepsDone = async () =>
    (await overview()).onboarding?.steps.filter(({ done }) => done).map(({ id }) => id);
  // Searches the whole serialised answer for a money figure of 0 that has no sources. The pattern
  // follows the key order value, status, sources, unit, so it has to change along with the shape
  // of a figure.
  expect(JSON.stringify(await overview())).not.toMatch(
    /"value":"0","status":"\w+","sources":\[\],"unit":"para"/,
  );
  expect(await stepsDone()).toEqual([]);
  // Nothing known is no good news.
  expect(await reportText(owner, GENELBAKIS_GUNLUK_OZET_REPORT_CODE, { sirket: companyId })).toContain(
    'Düzey Veri eksik',
  );

  // This one run must turn every answer above: three onboarding steps become done, a finding
  // appears, and cash is read from the trial balance.
  await run(2025, SECOND_YEAR);
  const { analysis, cash, bugunDikkat } = await overview();
  expect(bugunDikkat.ilk[0]).toMatchObject({
    companyName: 'ADA',
    periodLabel: '2025',
    title: expect.stringContaining('"Kritik" bant'),
    severity: 'kritik',
  });
  // The report has to give the same number as the card, so the count is taken from the answer and
  // not written out here.
  expect(await reportText(owner, GENELBAKIS_GUNLUK_OZET_REPORT_CODE, { sirket: companyId })).toContain(
    `${bugunDikkat.sayi} kritik ya da yüksek önemde bulgu açık`,
  );
  expect(await stepsDone()).toEqual(['donem', 'veri', 'analiz']);
  expect(analysis.items[0]?.bands.reduce((sum, { count }) => sum + count, 0)).toBe(28);
  // The bank is known but account 100 is not, so the total is null and names what is missing. A
  // total of 50000 would pass the unknown cash off as zero.
  expect(cash.mizandan).toMatchObject({
    banka: { value: '50000' },
    kasa: { value: null },
    toplam: { value: null, missing: ['100 Kasa'] },
  });

  await owner.call('genelbakis.baslangicGizle', {});
  expect((await overview()).onboarding?.dismissed).toBe(true);
});

test('the cash of books that began without their balances is unknown, and of the day on which they end', async () => {
  const { books, owner, run, companyId } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  const sourceInfoJson = JSON.stringify({ held: { opening: null, endDate: '2025-11-30' } });
  // The update has no condition and so changes each stored trial balance. The books now claim to
  // end on 30 November without opening entries, which makes a bank balance taken from their
  // movements meaningless.
  books.db.update(trialBalances).set({ sourceInfoJson }).run();
  const cashOf = async (scope: string) =>
    (await owner.call('genelbakis.ozet', { companyId: scope })).cash.mizandan;
  expect(await cashOf(companyId)).toMatchObject({
    banka: { value: null, note: expect.stringContaining('açılış kayıtları yok') },
    kaynakEtiketi: expect.stringContaining('30.11.2025'),
  });

  // Undoes the change above, so that the steps below test closed books and mixed dates and not the
  // missing opening.
  books.db.update(trialBalances).set({ sourceInfoJson: null }).run();
  // After the closing voucher nothing is left in the accounts, though it is in the bank.
  const closed = books.company('CLS').id;
  // Puts the same amount on both sides of each account: a row with a debit of 900 and no credit
  // becomes 900 against 900. All balances are then zero, as after a closing voucher.
  const voucher = SECOND_YEAR.map(
    ([code, debit, credit = '']) => [code, debit || credit, debit || credit] as const,
  );
  await run(2025, voucher, 12, closed);
  expect(await cashOf(closed)).toBeNull();
  await run(2021, SECOND_YEAR, 12, books.company('BRK').id);
  // Two companies with 50000 each give 100000, while the closed books of CLS add nothing and are
  // not counted among the two. The sum is partial because one balance is of 2021 and the other of
  // 2025.
  expect(await cashOf('all')).toMatchObject({
    banka: { value: '100000', status: 'kismi', note: expect.stringContaining('farklı tarihlidir') },
    kaynakEtiketi: '2 şirketin son mizanı (31.12.2021 – 31.12.2025)',
  });

  const reason = 'Tasfiye bitti';
  // The trial balance is still stored after this; the status of the company alone takes its cash
  // out of the answer.
  await owner.call('companies.setStatus', { id: companyId, version: 1, status: 'kapali', reason });
  expect(await cashOf(companyId)).toBeNull();
});

test('the findings of the latest year come first, whichever was analysed last', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  // Moves the clock on so that the run for 2024 is the newer one by time. Sorting by the time of
  // the run would put 2024 first.
  core.setNow('2026-01-15T09:10:00.000Z');
  await run(2024, SECOND_YEAR);
  const { bugunDikkat } = await owner.call('genelbakis.ozet', { companyId });
  expect(bugunDikkat.ilk[0]?.periodLabel).toBe('2025');
});

test('findings are told only to whoever has the module of one of their sources', async () => {
  const { core, run, companyId } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  // Signs in a separate user for each set of modules. They see the same company, so a difference
  // in the answers comes from the modules.
  const attention = async (id: string, modules: ModuleId[]) => {
    const user = await core.signedIn('izleyici', { id, modules, companyIds: [companyId] });
    return (await user.call('genelbakis.ozet', { companyId })).bugunDikkat;
  };
  expect((await attention('analist', ['analiz'])).ilk).not.toEqual([]);
  // The count must be zero as well as the list, because a number alone would tell that findings
  // exist.
  expect(await attention('satici', ['musteri'])).toMatchObject({ acikToplam: 0, ilk: [] });
});

test('the ratios and findings of a company that has ended are no concern of the day', async () => {
  const { owner, run, companyId } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  const concerns = () => reportText(owner, GENELBAKIS_GUNLUK_OZET_REPORT_CODE, {});
  // The dot does not match a line break, so the ratios and the findings must stand on one line of
  // the report, in this order.
  expect(await concerns()).toMatch(/oran kritik bantta.*önemde bulgu açık/);
  const closed = { status: 'kapali', reason: 'Devroldu', lastDay: '2025-12-31' } as const;
  await owner.call('companies.setStatus', { id: companyId, version: 1, ...closed });
  // No company is chosen, and the report leaves out archived companies but not closed ones. The
  // overview itself has to drop the concerns of the closed company.
  expect(await concerns()).not.toMatch(/oran kritik bantta|önemde bulgu açık|"Kritik" bant/);
});

test('a balance that is out of date makes the free cash partial, and a broken covenant is a finding of the summary', async () => {
  const { owner, companyId, runId } = await testTwoYears();
  const asOf = localDateIso(new Date(TEST_TIME));
  const bank = await owner.call('banks.create', { name: 'Deniz Bankası', shortName: 'Deniz' });
  const balance = { companyId, currency: 'TRY', blockedMinor: 20_00 };
  await owner.call('accountBalances.create', { ...balance, balanceDate: asOf, totalMinor: 750_00 });
  // Forty days old, so this balance is left out of the sum. The total below is 750 − 20 = 730;
  // with the stale account it would be 730 + 8980 = 9710.
  await owner.call('accountBalances.create', {
    ...balance,
    bankId: bank.id,
    balanceDate: addDays(asOf, -40),
    totalMinor: 9_000_00,
  });
  await owner.call('covenants.create', {
    companyId,
    bankId: bank.id,
    name: 'Likidite şartı',
    metricCode: 'CARI_ORAN',
    operator: '>=',
    threshold: '1.5',
  });

  const { cash, covenants } = await owner.call('genelbakis.ozet', { companyId: 'all' });
  expect(cash).toMatchObject({
    accountCount: 2,
    excludedCount: 1,
    tryEquivalent: { total: { value: '730', status: 'kismi' } },
  });
  expect(await reportText(owner, GENELBAKIS_GUNLUK_OZET_REPORT_CODE, { sirket: companyId })).toMatch(
    /1 şirket kapsamda.*oran kritik bantta.*1 hesabın bakiyesi güncel değil.*Nakit ve banka \(serbest bakiye\) 730,00/,
  );
  expect(covenants.items).toMatchObject([{ rule: 'Cari Oran en az 1,50 kat', result: 'ihlal' }]);
  // The summary of the run must tell of the same stale balance and broken covenant as the overview
  // does.
  const { diagnosis, gaps } = await owner.call('ozet.getir', { runId });
  expect(gaps.find(({ section }) => section === 'nakit')?.reason).toContain('bakiyesi güncel değil');
  expect(diagnosis.at(-1)).toMatchObject({
    status: 'sorunlu',
    findingIds: ['banka:kovenant:Likidite şartı'],
  });
  // Both words are looked for as parts of the folded text, so the capital İ and the unfinished
  // "bank" still find "Deniz Bankası".
  expect((await owner.call('genelbakis.ara', { q: 'DENİZ bank' })).records).toMatchObject([
    { kind: 'banka', id: bank.id },
  ]);
});

test('a user with one company and only the analyses reads nothing of banks, cash or other companies', async () => {
  const { core, books, owner, companyId, runId } = await testTwoYears();
  books.company('BRK');
  await owner.call('banks.create', { name: 'Deniz Bankası', shortName: 'Deniz' });
  const analyst = await core.signedIn('finans', { companyIds: [companyId], modules: ['analiz'] });
  const ozet = await analyst.call('genelbakis.ozet', { companyId: 'all' });
  expect(ozet).toMatchObject({
    companyCount: 1,
    onboarding: null,
    cash: { mizandan: null },
    tasks: { link: null },
  });
  // The comparison is exact and ordered: a card newly locked, unlocked or moved within the summary
  // fails here.
  expect(cardsOf(ozet).flatMap(({ name, state }) => (state === 'kilitli' ? name : []))).toEqual([
    'cash',
    'payments',
    'forecast',
    'limits',
    'maturities',
    'approvals',
    'covenants',
    'backup',
    'mevzuatBugun',
    'vergiTakvimi',
    'tesvik',
  ]);
  const { gaps } = await analyst.call('ozet.getir', { runId });
  expect(gaps.map(({ section, state }) => `${section} ${state}`)).toEqual([
    'uyum kilitli',
    'vergi kilitli',
    'capraz bekliyor',
    'limit kilitli',
    'kovenant kilitli',
    'nakit kilitli',
    'tesvik kilitli',
  ]);
  expect((await analyst.call('genelbakis.ara', { q: 'deniz' })).records).toEqual([]);
  await expect(analyst.call('genelbakis.baslangicGizle', {})).rejects.toMatchObject({ code: 'YETKI_YOK' });
});

test('an open impact counts once, though its law is followed as a whole and by its article', async () => {
  const { core, owner } = await testAnalyses();
  // Writes straight to the stores under a system context with a fixed time, so that the law, its
  // mapping and its impact exist without a user's call.
  const repo = systemContext(core.database.db, TEST_TIME);
  const law = { belgeTur: 'kanun', belgeNo: '193' };
  const target = { hedefTur: 'parametre', hedefKod: 'GV', hedefAd: 'GV' } as const;
  const { id: eslemeId } = ekleMevzuatEsleme(
    repo,
    { ...law, ...target, maddeAnahtari: 'madde:40', kaynak: 'kullanici', durum: 'gecerli', dayanak: '' },
    'Deneme',
  );
  ekleMevzuatIzlemeSecimi(repo, { ...law, maddeAnahtari: '', maddeEtiketi: null, ad: 'GVK' }, 'Deneme');
  const source = { etkiAnahtari: 'kart:1', kaynakTuru: 'kart', kaynakKimligi: '1', ozet: '' } as const;
  ekleMevzuatEtki(
    repo,
    { ...law, ...target, ...source, eslemeId, maddeAnahtari: 'madde:40', eslesmeDuzeyi: 'madde' },
    'Deneme',
  );
  // Nothing has been scanned, so zero changes must come with a message that this does not mean
  // that nothing changed.
  expect((await owner.call('genelbakis.ozet', { companyId: 'all' })).mevzuatBugun).toMatchObject({
    tarandi: false,
    degisiklikSayisi: 0,
    acikEtki: 1,
    message: expect.stringContaining('değişiklik olmadığı anlamına gelmez'),
  });
});

test('suppliers who are paid after a year are critical at home as they are among the ratios', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // Suppliers are owed 1000 against a yearly cost of sales of 800, which is one and a quarter
  // years of it. Debits and credits both add up to 2000, so the balance is valid.
  await run(2025, [
    ['102', '900'],
    ['153', '300'],
    ['320', '', '1000'],
    ['600', '', '1000'],
    ['621', '800'],
  ]);
  const [item] = (await owner.call('genelbakis.ozet', { companyId })).analysis.items;
  expect(item?.bands).toContainEqual({ band: 'KRITIK', count: 4 });
});
