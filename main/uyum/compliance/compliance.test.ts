/*
 * Checks the compliance tests, tax risks, closing checks and findings, mostly through the same
 * calls that the window makes. A typical test enters a trial balance, starts an analysis and reads
 * its views, with the expected amounts worked out by hand. STRAINED serves many of them: assets of
 * 1.000.000, debts of 950.000, and an equity of 50.000, which is 120.000 of capital and reserves
 * less a loss of 70.000. The related debts allowed are three times the equity, here 150.000.
 * Balances are written as code, debit, credit; amounts named minor are in hundredths, so 1_000_00
 * is 1.000.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { statementLine } from '#shared/belge/taninma/kalemler/statement-line.ts';
import { D } from '#shared/money/decimal.ts';
import { UYUM_TESTLER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { wireJson } from '#shared/wire/worker-wire.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { alerts, companies, intercompanyEntries, trialBalances } from '../../db/schema/index.ts';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { TEST_TIME } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

/** Equity 50.000 of a base of 120.000; debts 950.000. */
const STRAINED: TestBalance[] = [
  ['102', '30000'],
  ['120', '370000'],
  ['153', '600000'],
  ['300', '', '210000'],
  ['331', '', '140000'],
  ['336', '', '90000'],
  ['335', '', '70000'],
  ['340', '', '440000'],
  ['500', '', '100000'],
  ['540', '', '20000'],
  ['600', '', '10000'],
  ['660', '80000'],
];

test('money lent to a company that the program knows as one of the group may be hidden profit, by its whole name', async () => {
  const { core, owner, books, companyId } = await testAnalyses();
  // The three roles decide the outcome: the company itself is the parent, Bora belongs to the
  // group, and Cem is kept in the program but stands outside it.
  for (const [id, groupRole] of [
    [companyId, 'ana'],
    [books.company('Bora Lojistik').id, 'bagli'],
    [books.company('Cem Nakliyat').id, 'bagimsiz'],
  ] as const)
    saveWithHistory(companies, { id, version: 1, groupRole }, books.repo);
  // Debits and credits are both 900. Only 1361 and 6421 carry the whole name of the group company;
  // the other rows are there to be left out.
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: books.period(companyId, 2025).id,
    rows: [
      { accountCode: '102', debit: '100' },
      { accountCode: '1361', accountName: 'BORA LOJİSTİK LTD. ŞTİ.', debit: '700' },
      { accountCode: '1362', accountName: 'Cem Nakliyat', debit: '50' },
      { accountCode: '1363', accountName: 'Bora', debit: '50' },
      { accountCode: '500', credit: '890' },
      { accountCode: '6421', accountName: 'Bora Lojistik faiz geliri', credit: '7' },
      { accountCode: '6422', accountName: 'Mevduat faizi', credit: '3' },
    ],
  });
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  // 700 is account 1361 alone, without the 50 of Cem and the 50 of the mere 'Bora'. The interest
  // is the 7 of account 6421, without the 3 from the bank deposit.
  const told = expect.stringMatching(
    /Grup şirketlerinden, iştiraklerden ve bağlı ortaklıklardan alacak 700,00.*bunlardan 7,00.*kaydedilmiş/,
  );
  const checklist = await owner.call('analiz.kapanisKontrol', { runId });
  const risks = await owner.call('uyum.vergiRiski', { runId });
  // The closing check and the tax risk must tell the same amounts, so one expectation serves both.
  expect([
    checklist.items.find(({ code }) => code === 'ORTAK_CARI')?.message,
    risks.items.find(({ code }) => code === 'ORTAKLARDAN_ALACAKLAR')?.message,
  ]).toEqual([told, told]);
  const { accounts } = await owner.call('hesapRisk.hesaplar', { runId, ara: '136' });
  const isTold = ({ hits }: (typeof accounts)[number]) =>
    hits.some(({ code }) => code === 'ORTAKLARDAN_ALACAK');
  // The search for 136 finds all three accounts, but the hit belongs to one: 1362 names an
  // independent company and 1363 only part of a name.
  expect(accounts.filter(isTold).map(({ code }) => code)).toEqual(['1361']);
  const { iliskiliAdaylari } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'transferFiyat' });
  expect(iliskiliAdaylari?.flatMap(({ hesap }) => hesap ?? [])).toEqual(['1361']);
  // Who doesn't see the other company isn't told that the program keeps it.
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [companyId] });
  // This manager has the lending company but not Bora, so the same question that gave the owner
  // account 1361 gives him an empty list.
  const own = await manager.call('vergiHesap.oneriler', { companyId, arac: 'transferFiyat' });
  expect(own.iliskiliAdaylari).toEqual([]);
});

test('what is owed to a company of the group is a related debt also among other debts', async () => {
  const { owner, books, companyId } = await testAnalyses();
  // This test registers no company called Bora and marks no account: the words in the account's
  // name are what sets 3361 apart from 3362.
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: books.period(companyId, 2025).id,
    rows: [
      { accountCode: '102', debit: '1000' },
      { accountCode: '3361', accountName: 'Grup şirketi Bora', credit: '700' },
      { accountCode: '3362', accountName: 'Cem Nakliyat', credit: '200' },
      { accountCode: '500', credit: '100' },
    ],
  });
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  const { thinCap } = await owner.call('uyum.testler', { runId });
  // Equity is the 100 on account 500, so 300 is allowed and 700 - 300 = 400 is in excess. Counting
  // 3362 as well would give 900 and 600.
  expect([thinCap.relatedDebt.value, thinCap.excess.value]).toEqual(['700', '400']);
});

test('a run stores its tests and signals with their worked amounts', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  const { items, capital } = await owner.call('uyum.testler', { runId });
  // ORTULU_SERMAYE passes narrowly: the 140.000 on account 331 stay below 150.000. The 90.000 on
  // 336 would go past that limit, but nothing marks them as related here.
  expect(Object.fromEntries(items.map(({ code, status }) => [code, status]))).toEqual({
    TTK376: 'DIKKAT',
    ORTULU_SERMAYE: 'UYGUN',
    FGK: 'DIKKAT',
    IHALE_YETERLIK: 'DIKKAT',
    TECIL_PUANI: 'DIKKAT',
  });
  // 80.000 × 900.000 / 950.000 × 10 %
  expect(items.find(({ code }) => code === 'FGK')?.resultText).toContain('7.578,95');
  // The score is still given as DIKKAT, but it must name the parameter that it had to do without.
  expect(items.find(({ code }) => code === 'TECIL_PUANI')?.missingParameters).toContain(
    'TECIL_48_SURE_BANTLARI',
  );
  // 70.000,01 of 140.000,01 is just over half; the minimum capital lacks 150.000.
  expect(capital?.senaryolar.map(({ tutar }) => tutar)).toEqual(['20000.01', '150000']);

  // The report must print the same odd kuruş as the view and not round it away.
  expect(await reportText(owner, UYUM_TESTLER_REPORT_CODE, { sirket: companyId })).toContain('20.000,01');

  const risks = await owner.call('uyum.vergiRiski', { runId });
  // Matches only the codes named here, so other risks may join the list without breaking the test.
  expect(Object.fromEntries(risks.items.map(({ code, rawLevel }) => [code, rawLevel]))).toMatchObject({
    SIPARIS_AVANSLARI: 'YUKSEK',
    FINANSMAN_GIDER_KISITI: 'YUKSEK',
    ORTULU_SERMAYE: 'ORTA',
    SERMAYE_KAYBI: 'ORTA',
    ZARAR_BEYANI: 'ORTA',
    BANKA_MUTABAKATI: 'VERI_YOK',
  });
});

test('an analysis that failed is not offered', async () => {
  const { owner, books, run, companyId } = await testAnalyses();
  const { id } = await run(2025, STRAINED);
  // The failed run belongs to 2024, another period than the good one, so it can't be missing
  // merely because a newer run of the same period took its place.
  books.run(books.mizan(books.period(companyId, 2024)), 0, { status: 'basarisiz' });
  expect((await owner.call('uyum.calistirmalar', { companyId })).map((one) => one.id)).toEqual([id]);
});

test('the last day for the minimum capital is told once, and as passed from the day after', async () => {
  const { core, owner, run } = await testAnalyses();
  const { db } = core.database;
  // The update has no condition and so turns every company into an LTD. It comes before the run,
  // whose capital of 40.000 is too low for that type.
  db.update(companies).set({ companyType: 'LTD' }).run();
  const { id: runId } = await run(2025, [
    ['102', '40000'],
    ['500', '', '40000'],
  ]);
  // Moves the clock, runs the scan that raises notices and returns the titles about companies.
  // Statuses aren't filtered, so a leftover or doubled notice would show up too.
  const noticesOn = async (day: string) => {
    core.setNow(`${day}T10:00:00.000Z`);
    await core.yonetim.alerts.scan();
    return db
      .select()
      .from(alerts)
      .all()
      .flatMap(({ entityTable, title }) => (entityTable === 'companies' ? title : []));
  };
  // The days must go forward, since each scan works on what the one before left. The notice starts
  // on 1 December, thirty days before 31 December.
  expect(await noticesOn('2026-11-30')).toEqual([]);
  expect(await noticesOn('2026-12-01')).toEqual(['Asgari sermayeye ulaşmak için son gün yaklaşıyor']);
  // Still one title: the notice of a passed deadline takes the place of the one that announced it,
  // and doesn't stand beside it.
  expect(await noticesOn('2027-01-01')).toEqual(['Asgari sermayeye ulaşmak için son gün geçti']);
  // The run itself is older than the deadline. The advice follows the clock of the moment when the
  // view is opened.
  const { capital } = await owner.call('uyum.testler', { runId });
  expect(capital?.oneriler.join()).toContain('31.12.2026 geçti');
});

test('only the program’s own choice of amounts raises or resolves a finding on first digits', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  // Two hundred accounts, 1200 to 1299 and 3200 to 3299, all with 50. Each amount begins with 5,
  // which is as far from the expected spread of first digits as can be, and the two sides still
  // balance.
  const accounts = Array.from({ length: 100 }, (_, index): TestBalance[] => [
    [`${1200 + index}`, '50'],
    [`${3200 + index}`, '', '50'],
  ]).flat();
  const { id: runId } = await run(2025, accounts);
  // Reads the store directly and with a limit above one, so that a second finding for the same
  // company would be seen.
  const statuses = () =>
    listBulgular(
      core.database.db,
      { companyId, sourceTypes: ['beneish_benford'] },
      { limit: 9, offset: 0 },
    ).rows.map(({ status }) => status);
  // The automatic choice comes first and leaves one open finding. The two bases picked by hand
  // must neither add another nor resolve it. The basis stands in the comparison so that a failure
  // names its round.
  for (const basis of ['otomatik', 'toplam', 'bakiye']) {
    await owner.call('uyum.benford', { runId, basis });
    expect([basis, statuses()]).toEqual([basis, ['acik']]);
  }
});

test('a mark changes the excess at once, a bank counts half, and a code is active only once', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  core.setNow('2026-01-15T10:00:00.000Z');
  // Asks anew each time for the same run. The excess is worked out when the view is opened, so a
  // mark shows without another analysis.
  const excess = async () => (await owner.call('uyum.testler', { runId })).thinCap.excess;
  const fields = {
    companyId,
    accountCode: '336',
    label: 'Kardeş şirket',
    relation: 'iliskili_kisi',
    expenseEffect: 'var',
  } as const;
  const { id } = await owner.call('uyum.iliskiliTarafEkle', fields);
  // 140.000 on account 331 and the marked 90.000 on 336 make 230.000, which is 80.000 over the
  // limit of 150.000.
  expect(await excess()).toMatchObject({ value: '80000', status: 'tahmini' });
  await expect(owner.call('uyum.iliskiliTarafEkle', fields)).rejects.toThrow('zaten ilişkili taraf');
  await owner.call('uyum.iliskiliTarafGuncelle', { ...fields, id, version: 1, relation: 'iliskili_banka' });
  // As a bank, 336 counts with 45.000: 140.000 + 45.000 - 150.000 = 35.000.
  expect((await excess()).value).toBe('35000');

  const change = { companyId, id, status: 'pasif', reason: 'İlişki bitti' } as const;
  // The update above raised the version to 2, so a change that still builds on version 1 is
  // refused and nothing is switched off.
  await expect(owner.call('uyum.iliskiliTarafDurum', { ...change, version: 1 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await owner.call('uyum.iliskiliTarafDurum', { ...change, version: 2 });
  // Without the mark only the 140.000 on 331 are left, below the limit. The excess stops at zero
  // and doesn't become -10.000.
  expect((await excess()).value).toBe('0');
  // The same code can be added again because the first mark is passive. From then on the first
  // can't be made active, though its version 3 is current.
  await owner.call('uyum.iliskiliTarafEkle', fields);
  await expect(
    owner.call('uyum.iliskiliTarafDurum', { ...change, version: 3, status: 'aktif' }),
  ).rejects.toThrow('zaten ilişkili');

  const stored = async (id: string) =>
    (await owner.call('uyum.testler', { runId: id })).items.find(({ code }) => code === 'ORTULU_SERMAYE');
  const signal = async (id: string) =>
    (await owner.call('uyum.vergiRiski', { runId: id })).items.find(({ code }) => code === 'ORTULU_SERMAYE');
  // The stored result of the old run stays as it was, although marks have changed since; its texts
  // say so instead.
  expect(await stored(runId)).toMatchObject({ status: 'UYGUN' });
  const { capital } = await owner.call('uyum.testler', { runId });
  expect(capital?.ozetMetin).toContain('bu analizden sonra değişti');
  expect(await signal(runId)).toMatchObject({
    message: expect.stringContaining('bu analizden sonra değişti'),
  });
  const again = await run(2025, STRAINED);
  // The new run was made with the mark in place. The end of the pattern matters: nothing may
  // follow the sentence, so the remark about later changes must be gone.
  expect(await signal(again.id)).toMatchObject({
    rawLevel: 'YUKSEK',
    message: expect.stringMatching(/80\.000,00 ₺? ?örtülü sermaye sayılır\.$/),
  });
  // The stored status now agrees with the live excess of 80.000, because the run was made after
  // the last change.
  expect(await stored(again.id)).toMatchObject({
    status: 'RISKLI',
    resultText: expect.stringContaining('80.000,00'),
  });
});

test('debts within the group count beside the marked ones', async () => {
  const { core, owner, books, run, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  const fields = { accountCode: '336', label: 'Ortak', relation: 'ortak', expenseEffect: 'var' } as const;
  await owner.call('uyum.iliskiliTarafEkle', { companyId, ...fields });
  const debt = { entryDate: '2025-12-01', currency: 'TRY', amountMinor: 1_000_00 } as const;
  // Within this test the name hides the imported table of the same name; it holds the two parties
  // of the debt and is spread into the entries below.
  const companies = { debtorCompanyId: companyId, creditorCompanyId: books.company('KARDES').id };
  // Written straight into the store with a system context, so the time of the entry can be chosen
  // freely. The last part of this test depends on that.
  saveWithHistory(intercompanyEntries, { ...debt, ...companies }, systemContext(core.database.db, TEST_TIME));
  // 140.000 and 90.000 against three times 50.000.
  expect((await owner.call('uyum.testler', { runId })).groupDebt).toMatchObject({
    status: 'RISKLI',
    excessLower: { value: '80000' },
    excessUpper: { value: '81000' },
  });
  // What stands on an affiliate's account is that debt itself.
  const { id: again } = await run(2025, [...STRAINED, ['332', '', '5000'], ['100', '5000']]);
  // The recorded 1.000 fit into the 5.000 on account 332, so the bounds meet at 85.000; adding
  // them again would make the upper one 86.000.
  expect((await owner.call('uyum.testler', { runId: again })).groupDebt).toMatchObject({
    excessLower: { value: '85000' },
    excessUpper: { value: '85000' },
  });
  // The parent's loan stands on the partners' account.
  const parent = await owner.call('companies.create', { code: 'ANA', name: 'Ana', groupRole: 'ana' });
  const loan = { ...debt, debtorCompanyId: companyId, creditorCompanyId: parent.id, amountMinor: 10_000_00 };
  saveWithHistory(intercompanyEntries, loan, systemContext(core.database.db, TEST_TIME));
  // The 10.000 from the parent are taken as part of the 140.000 on account 331, so the upper bound
  // doesn't move.
  expect((await owner.call('uyum.testler', { runId: again })).groupDebt).toMatchObject({
    excessUpper: { value: '85000' },
  });
  // Nobody knew the rate of the year's last day when this was written.
  const written = systemContext(core.database.db, '2025-12-02T09:00:00.000Z');
  // The spread order matters: the dollar entry takes amount and day from the first debt, then sets
  // its own currency and a book value of 40.000 in lira.
  const dollars = { ...debt, ...companies, currency: 'USD', bookValueMinor: 40_000_00 };
  saveWithHistory(intercompanyEntries, dollars, written);
  // 1.000 + 10.000 + 40.000 = 51.000. The book value dates from 2 December, before the year ended,
  // so the sum is only an estimate and the note asks for an update.
  expect((await owner.call('uyum.testler', { runId: again })).groupDebt).toMatchObject({
    groupDebt: {
      value: '51000',
      status: 'tahmini',
      note: expect.stringContaining('defter değerini güncelleyin'),
    },
  });
});

test.each([
  // Three times 300 is more than 700, but not than twice that.
  {
    what: 'a debt that stands among others under its creditor’s name is the one that was recorded',
    accounts: [['3361', '700']],
    capital: '300',
    recorded: [700_00],
    expected: ['700', '700', 'UYGUN'],
  },
  {
    what: 'goods bought on credit are no loan, also beside one from the same company',
    accounts: [
      ['320', '800'],
      ['331', '100'],
    ],
    capital: '100',
    recorded: [800_00, 100_00],
    expected: ['100', '100', 'UYGUN'],
  },
  {
    what: 'a loan of which a part was repaid was as high as it is recorded, also beside invoices for its interest',
    accounts: [
      ['331', '300', '100'],
      ['320', '30'],
    ],
    capital: '770',
    recorded: [300_00],
    expected: ['300', '300', 'UYGUN'],
  },
])('within a group, $what', async ({ accounts, capital, recorded, expected }) => {
  // In each case the rows add up to the 1.000 on account 102. An account is given as code, credit
  // and, where something was repaid, debit. Expected are the group debt, its upper bound and the
  // status.
  const { owner, books, companyId } = await testAnalyses();
  const { id: creditorCompanyId } = books.company('Bora Lojistik');
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: books.period(companyId, 2025).id,
    rows: [
      { accountCode: '102', debit: '1000' },
      ...accounts.map(([accountCode = '', credit, debit]) => ({
        accountCode,
        accountName: 'BORA LOJİSTİK LTD. ŞTİ.',
        credit,
        debit,
      })),
      { accountCode: '500', credit: capital },
    ],
  });
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  // The analysis starts before the debts are recorded, so the figures read below must take in
  // entries made after the run.
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  const debt = { creditorCompanyId, debtorCompanyId: companyId, entryDate: '2025-12-31', currency: 'TRY' };
  // The purchase of 800 in the second case is recorded like a loan and must still be left out:
  // with it the debt would be 900 against a limit of 300.
  for (const amountMinor of recorded) await owner.call('sirketlerArasi.kaydet', { ...debt, amountMinor });
  const { groupDebt } = await owner.call('uyum.testler', { runId });
  // In the third case the account's balance is 300 - 100 = 200, but the recorded 300 is what was
  // owed at the highest, and the 30 on account 320 add nothing.
  expect([groupDebt.groupDebt.value, groupDebt.upperBound.value, groupDebt.status]).toEqual(expected);
});

test('a group debt that only the year’s own profit keeps within the limit isn’t said to keep it', async () => {
  const { owner, run, companyId, books } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['102', '2300'],
    ['336', '', '1000'],
    ['500', '', '300'],
    ['600', '', '1000'],
  ]);
  const companies = { debtorCompanyId: companyId, creditorCompanyId: books.company('KARDES').id };
  const debt = { ...companies, currency: 'TRY', entryDate: '2025-02-01', amountMinor: 1000_00 };
  await owner.call('sirketlerArasi.kaydet', debt);
  const { groupDebt } = await owner.call('uyum.testler', { runId });
  // With the year's profit of 1.000 the equity is 1.300 and the limit 3.900; without it the limit
  // is 900, below the debt of 1.000. The answer changes with the profit, so neither a pass nor a
  // breach is told.
  expect([groupDebt.limit.value, groupDebt.status]).toEqual(['3900', 'HESAPLANAMADI']);
});

test('a group debt that was repaid within the year counts on the day on which it was the highest', async () => {
  const { core, owner, run, companyId, books } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  const companies = { debtorCompanyId: companyId, creditorCompanyId: books.company('KARDES').id };
  // Records a debt of the same pair of companies and returns the entry, whose id and version are
  // needed to close it.
  const owed = async (entryDate: string, amountMinor: number) =>
    owner.call('sirketlerArasi.kaydet', { ...companies, currency: 'TRY', entryDate, amountMinor });
  const { id, version } = await owed('2025-02-01', 500_000_00);
  await owed('2025-10-01', 1_000_00);
  // The call that closes the debt is given no day, so the clock has to stand on the day of
  // repayment. It lies before October, and so the two debts never stand open together.
  core.setNow('2025-08-15T09:00:00.000Z');
  await owner.call('sirketlerArasi.durum', { id, version, status: 'kapali', reason: 'Ödendi' });
  // The highest day is 1 February with 500.000. The 1.000 of October came after the repayment;
  // adding them would give 501.000.
  expect((await owner.call('uyum.testler', { runId })).groupDebt).toMatchObject({
    status: 'RISKLI',
    asOf: '2025-02-01',
    groupDebt: { value: '500000' },
  });
});

test('a running account of the group whose balance is renewed each month counts once on every day', async () => {
  const { core, owner, run, companyId, books } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  const account = {
    debtorCompanyId: companyId,
    creditorCompanyId: books.company('KARDES').id,
    currency: 'TRY',
  };
  // Keeps the entry of the month before, so that each round can close it with its current version
  // before the next balance is recorded. The first round has nothing to close.
  let before: { id: string; version: number } | undefined;
  // Each balance is dated to the month's end but entered some days later, and the old one is
  // closed only on that later day. From 31 October to 5 November both the 500.000 and the 520.000
  // seem to be open.
  for (const [entryDate, enteredOn, amountMinor] of [
    ['2025-09-30', '2025-10-06', 500_000_00],
    ['2025-10-31', '2025-11-05', 520_000_00],
    ['2025-11-30', '2025-12-04', 90_000_00],
  ] as const) {
    core.setNow(`${enteredOn}T09:00:00.000Z`);
    if (before)
      await owner.call('sirketlerArasi.durum', { ...before, status: 'kapali', reason: 'Yeni ay bakiyesi' });
    const { id, version } = await owner.call('sirketlerArasi.kaydet', { ...account, entryDate, amountMinor });
    before = { id, version };
  }
  // Added together, the overlapping balances would be 1.020.000. They are one account, so the
  // highest is the 520.000 of 31 October.
  expect((await owner.call('uyum.testler', { runId })).groupDebt).toMatchObject({
    asOf: '2025-10-31',
    groupDebt: { value: '520000' },
  });
});

test('a group debt in foreign currency counts with the value of the year’s end, however often it was valued since', async () => {
  const { core, owner, run, companyId, books } = await testAnalyses();
  const { id: runId } = await run(2025, STRAINED);
  core.setNow('2025-12-02T09:00:00.000Z');
  const debt = {
    debtorCompanyId: companyId,
    creditorCompanyId: books.company('KARDES').id,
    entryDate: '2025-12-01',
    currency: 'USD',
    amountMinor: 1_000_00,
  } as const;
  // Reassigned after each save, because the next one must carry the id and the version that the
  // last one returned.
  let entry = await owner.call('sirketlerArasi.kaydet', { ...debt, bookValueMinor: 40_000_00 });
  // The first valuation after the year's end is the one expected to count. The 40.000 are from
  // before it, and the 45.000 of April came when another value had already been entered for the
  // closing.
  for (const [day, bookValueMinor] of [
    ['2026-01-08', 42_000_00],
    ['2026-04-03', 45_000_00],
  ] as const) {
    core.setNow(`${day}T09:00:00.000Z`);
    const { id, version } = entry;
    entry = await owner.call('sirketlerArasi.kaydet', { ...debt, id, version, bookValueMinor });
  }
  // A value entered after the year's end makes the figure final, unlike one from early December.
  expect((await owner.call('uyum.testler', { runId })).groupDebt).toMatchObject({
    groupDebt: { value: '42000', status: 'kesin' },
  });
});

test('a fiscal year that ends in the next calendar year keeps the tax limits of the one it began in', async () => {
  const { owner, books, run } = await testAnalyses({ seeded: true });
  const { id: companyId } = books.company('OZEL');
  books.periodOfDays(companyId, '2025-07-01', '2026-06-30');
  // Both new values take effect on 1 January 2026, in the middle of this fiscal year. Each would
  // change a result below if the last day of the period were used to look it up.
  for (const [code, value] of [
    ['FGK_KKEG_ORANI', '0,05'],
    ['ORTULU_SERMAYE_KATI', '2'],
  ] as const)
    await owner.call('uyum.parametreDuzenle', { code, value, validFrom: '2026-01-01', reason: 'Yeni karar' });
  const { id: runId } = await run(2025, STRAINED, 12, companyId);
  const { items } = await owner.call('uyum.testler', { runId });
  const resultOf = (wanted: string) => items.find(({ code }) => code === wanted)?.resultText;
  // Still 10 %; at the new 5 % the amount would be 3.789,47.
  expect(resultOf('FGK')).toContain('7.578,95');
  // Still three times the equity of 50.000; twice would be 100.000.
  expect(resultOf('ORTULU_SERMAYE')).toContain('150.000,00');
});

test('a debt to partners that was repaid by the year’s end still counts by the trial balance of June', async () => {
  const { owner, run } = await testAnalyses();
  // The six-month trial balance is run first and is the only one that shows the 600.000 owed to
  // partners. The one for the full year has no debts at all.
  await run(
    2025,
    [
      ['102', '700000'],
      ['500', '', '100000'],
      ['331', '', '600000'],
    ],
    6,
  );
  const { id: runId } = await run(2025, [
    ['102', '100000'],
    ['500', '', '100000'],
  ]);
  const { items, thinCap } = await owner.call('uyum.testler', { runId });
  // The detail must name the day of the trial balance used, since the year's own accounts don't
  // show where the amount comes from.
  expect(items.find(({ code }) => code === 'ORTULU_SERMAYE')).toMatchObject({
    status: 'RISKLI',
    detail: expect.arrayContaining([expect.stringContaining('30.06.2025')]),
  });
  // 600.000 less three times the equity of 100.000.
  expect(thinCap.excess.value).toBe('300000');
});

test('a company in finance is told whom the limit on financing expenses leaves out', async () => {
  const { owner, run } = await testAnalyses();
  // The activity code on the card is what marks the company as one in finance; the balances are
  // the same as elsewhere.
  const card = { code: 'FAK', name: 'Faktoring', naceCode: '64.99.01' };
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: runId } = await run(2025, STRAINED, 12, companyId);
  const { items } = await owner.call('uyum.testler', { runId });
  expect(items.find(({ code }) => code === 'FGK')?.resultText).toContain('faktoring');
});

test('the equity of a return’s column for the year before stands in for its trial balance', async () => {
  const { core, owner, run } = await testAnalyses();
  // An income statement alone opens nothing.
  await run(2024, [
    ['600', '', '900'],
    ['690', '900'],
  ]);
  const { id: runId, trialBalanceId } = await run(2025, STRAINED);
  const equity = async () => {
    const { thinCap } = await owner.call('uyum.testler', { runId });
    return [thinCap.equityBasis, thinCap.equity.value, thinCap.equity.status];
  };
  // With no usable opening, the equity at the year's end stands in and is marked as an estimate.
  expect(await equity()).toEqual(['donem_sonu_tahmini', '50000', 'tahmini']);
  const capital = statementLine(1, '500', 'Sermaye', 'alacak', D(35_000));
  // The column for the year before is written straight into the stored trial balance, and no new
  // analysis is started. The equity must change from the stored lines alone.
  core.database.db
    .update(trialBalances)
    .set({ previousLinesJson: wireJson([capital]) })
    .where(eq(trialBalances.id, trialBalanceId))
    .run();
  // 35.000 differs from the 50.000 of the year's end, so the value proves which source was used;
  // as a true opening it is final.
  expect(await equity()).toEqual(['donem_basi', '35000', 'kesin']);
  const { openingLabel } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(openingLabel).toContain('önceki dönem kolonu');
});

test.each(['SAHIS', 'DERNEK'] as const)(
  'the lost capital of a company of type %s and its debts to partners are no breach of company law',
  async (companyType) => {
    const { owner, run } = await testAnalyses();
    const { id: companyId } = await owner.call('companies.create', {
      code: 'CAN',
      name: 'Can Demir',
      companyType,
      bookType: 'bilanco',
    });
    // Equity is 100.000 - 130.000 = -30.000, so the capital is lost and any debt to partners would
    // be too much. If the type of company were ignored, both rules would report a breach.
    const balances: TestBalance[] = [
      ['102', '60000'],
      ['331', '', '90000'],
      ['500', '', '100000'],
      ['660', '130000'],
    ];
    const { id: runId } = await run(2025, balances, 12, companyId);
    const { items, capital, thinCap } = await owner.call('uyum.testler', { runId });
    const about = (code: string) => items.find((item) => item.code === code);
    expect(about('TTK376')).toMatchObject({
      status: 'UYGUN',
      resultText: expect.stringContaining('bu şirket türü'),
    });
    expect(about('ORTULU_SERMAYE')).toMatchObject({ status: 'UYGUN' });
    // No scenarios for raising capital are offered, and of the indicators only the one that
    // doesn't depend on the rule for lost capital remains.
    expect(capital).toMatchObject({ artirimGerekli: false, senaryolar: [] });
    expect(capital?.gostergeler.map(({ etiket }) => etiket)).toEqual(['Özkaynak / aktif']);
    // Unlike the stored test, which passes, the live view says outright that the rule doesn't
    // apply.
    expect(thinCap).toMatchObject({ available: false, outcome: 'KAPSAM_DISI' });
    const { rules } = await owner.call('hesapRisk.tarama', { runId });
    expect(rules.find(({ code }) => code === 'SERMAYE_KAYBI')?.status).toBe('kapsam_disi');
  },
);

test('a cooperative has a rule of its own for lost capital, and the same one for debts to its partners', () => {
  expect(outsideCapitalRule('TTK376', 'KOOP')).toContain('1163 sayılı Kooperatifler Kanunu md. 63');
  // Null means that the type isn't outside this rule: a cooperative is measured like other
  // companies.
  expect(outsideCapitalRule('ORTULU_SERMAYE', 'KOOP')).toBeNull();
});

test('the desk settles what a run found; a sound run resolves the rest but keeps the accepted', async () => {
  const { core, owner, run, companyId } = await testAnalyses();
  await run(2025, STRAINED);
  // Called without statuses, the list leaves out accepted and resolved findings; those have to be
  // asked for by name.
  const list = (statuses?: ('kabul' | 'cozuldu')[]) =>
    owner.call('bulgu.liste', { companyId, sourceTypes: ['uyum'], statuses });
  const {
    items: [first],
    total,
  } = await list();
  // As many as the tests that end in DIKKAT on these balances; the one that ends in UYGUN adds
  // none.
  expect(total).toBe(4);
  const id = first?.id ?? '';
  await expect(owner.call('bulgu.goreveDonustur', { id, version: 9 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  const { taskId, durum } = await owner.call('bulgu.goreveDonustur', { id, version: 1 });
  expect(durum).toBe('olusturuldu');
  // A second attempt returns the task that exists and doesn't raise the version: the acceptance
  // below still goes through with version 2.
  expect(await owner.call('bulgu.goreveDonustur', { id, version: 2 })).toMatchObject({
    durum: 'zaten-var',
    taskId,
  });
  expect((await owner.call('gorev.liste', { companyId })).items).toMatchObject([{ dueDate: '2026-02-14' }]);
  await owner.call('bulgu.kabulEt', { id, version: 2, reason: 'Biliniyor' });

  // Equity of 800.000 against debts of 100.000 gives the tests nothing to report, so the findings
  // of the first run have no ground left.
  await run(2025, [
    ['102', '900000'],
    ['320', '', '100000'],
    ['500', '', '800000'],
  ]);
  // All four are accounted for: none open, the accepted one kept as it was, and the three nobody
  // had settled resolved by the run.
  expect([(await list()).total, (await list(['kabul'])).total, (await list(['cozuldu'])).total]).toEqual([
    0, 1, 3,
  ]);
  expect(await owner.call('bulgu.ozet', { companyId })).toMatchObject({
    kabul: 1,
    analizSayisi: 2,
    calisanKaynaklar: expect.arrayContaining(['uyum']),
  });

  // One accepted finding exists, as the line above shows, but the module 'rapor' alone doesn't let
  // this user see it: he gets an empty list and no error.
  const outsider = await core.signedIn('yonetici', { modules: ['rapor'] });
  expect(await outsider.call('bulgu.liste', { statuses: ['kabul'] })).toMatchObject({ total: 0 });
  const banker = await core.signedIn('yonetici', {
    id: 'banka',
    companyIds: [companyId],
    modules: ['banka'],
  });
  // Having the company isn't enough either: with the module 'banka' alone, the summary doesn't
  // tell that the compliance tests ran.
  expect((await banker.call('bulgu.ozet', { companyId })).calisanKaynaklar).toEqual([]);
});
