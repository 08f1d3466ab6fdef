/*
 * Drives the group consolidation, the offsetting between sister companies and the monthly income
 * plan through the calls a signed-in owner makes, and checks the figures, statuses and warnings
 * that come back. `twoCompanies` makes the companies; `analysed` also gives each a trial balance
 * for 2025 and returns functions that record an elimination and read the preview anew. Trial
 * balances are written in whole lira as account, debit and credit, but records take amounts in
 * hundredths, so 40_000 there meets '400' here. A status tells how far a figure holds: `kesin`,
 * `tahmini` or `kismi`. Clock, books and record versions are shared within a test, so the order of
 * its steps matters.
 */
import { join } from 'node:path';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { matchIntercompany } from '#shared/kapanis/grup/intercompany.ts';
import {
  GELIR_PLANI_REPORT_CODE,
  SIRKETLER_ARASI_REPORT_CODE,
  YONETIM_BILANCOSU_REPORT_CODE,
} from '#shared/kapanis/grup/names.ts';
import { KONSOLIDASYON_REPORT_CODE } from '#shared/rapor/codes.ts';
import { companies, trialBalanceLines, trialBalances } from '../../db/schema/index.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { uploadLines } from '../../testing/test-picked-file.ts';
import { reportText } from '../../testing/test-reports.ts';
import { FIRST_YEAR, SECOND_YEAR } from '../../testing/two-years.ts';

/** Once all their periods are over. */
const LATER = { now: '2027-01-15T09:00:00.000Z' };

/**
 * The company that `testAnalyses` brings along serves as the first one and answers to the code ADA
 * in reports; only BORA is added. Neither has a trial balance yet, so a test can choose the months
 * and days of each itself.
 */
async function twoCompanies(options?: typeof LATER) {
  const made = await testAnalyses(options);
  const [ada, bora] = [made.companyId, made.books.company('BORA').id];
  return { ...made, ada, bora, companyIds: [ada, bora] };
}

/**
 * Only ADA's balances vary from test to test. BORA's are fixed: 1000 in the bank against 400 of
 * debt, 400 of capital and 200 of sales, so its assets and its liabilities with the year's result
 * both come to 1000. The expected group figures below rest on these amounts.
 */
async function analysed(ofAda: readonly TestBalance[], options?: typeof LATER) {
  const group = await twoCompanies(options);
  const { owner, run, ada, bora, companyIds } = group;
  await run(2025, ofAda);
  await run(
    2025,
    [
      ['102', '1000'],
      ['320', '', '400'],
      ['500', '', '400'],
      ['600', '', '200'],
    ],
    12,
    bora,
  );
  const choice = { year: 2025, interimMonths: 12, companyIds, jobId: 'konsolidasyon' } as const;
  // Records run from ADA to `toCompanyId`, under the period name 2025/12, whichever of the two has
  // the account in its books. The promise is handed back unawaited, so a test can also expect it
  // to be refused. `balanceDay` stays null unless a test needs a record that holds for one day
  // only.
  const eliminate = (
    accountCode: string,
    amountMinor: number,
    toCompanyId = bora,
    balanceDay: string | null = null,
  ) =>
    owner.call('konsolidasyon.eliminasyonKaydet', {
      periodKey: '2025/12',
      fromCompanyId: ada,
      toCompanyId,
      accountCode,
      amountMinor,
      balanceDay,
      reason: 'Grup içi bakiye',
    });
  // `preview` asks again at each call and keeps nothing, so calls before and after a change can be
  // compared.
  return { ...group, choice, eliminate, preview: () => owner.call('konsolidasyon.onizleme', choice) };
}

/**
 * Balanced at 1000 on each side, with the income account 600 not yet closed into the result. 1201
 * and 1202 together make 400 on 120, the same amount that BORA owes on 320, so the two can be
 * eliminated against each other in full.
 */
const OPEN: readonly TestBalance[] = [
  ['102', '600'],
  ['1201', '150'],
  ['1202', '250'],
  ['500', '', '700'],
  ['600', '', '300'],
];

test('a pair of eliminations leaves the statements; one alone unbalances them, one too large is not applied', async () => {
  const { owner, eliminate, preview } = await analysed(OPEN);
  // An elimination on 120 draws on its subaccounts: 150 and 250 are the 400 taken off here. With
  // only this side gone, assets are 2000 − 400 = 1600 against 2000 of liabilities, which is the
  // difference of 400 in the warning, and the preview isn't available. The repeated record must be
  // refused, or the receivable would be taken off twice.
  await eliminate('120', 40_000);
  await expect(eliminate('120', 40_000)).rejects.toThrow('zaten var');
  expect(await preview()).toMatchObject({
    available: false,
    warnings: [expect.stringContaining('400,00 ₺ farklı')],
  });
  // The debt stands in BORA's books though the record runs from ADA, so the account is found on
  // either side of the pair. This one brings liabilities down to 1600 as well.
  await eliminate('320', 40_000);
  // The 400 on 320 are used up by now, so even one hundredth more can't be taken. The record is
  // saved all the same and shows `applied: false`; the statements stay balanced.
  await eliminate('320', 1);
  const { balanceSheet, eliminations, ratios } = await preview();
  expect(eliminations.map(({ applied }) => applied)).toEqual([true, true, false]);
  const assets = balanceSheet.find(({ label }) =>
    /^(aktif|varlık).*toplam/iu.test(label.toLocaleLowerCase('tr')),
  );
  // Figures carry their values as strings; as numbers they compare without regard to trailing
  // decimals. The group comes first here, 1000 + 1000 − 400 = 1600, followed by the companies,
  // whose own amounts an elimination must not touch.
  expect(
    [assets?.consolidated, ...(assets?.perCompany ?? [])].map((figure) => Number(figure?.value)),
  ).toEqual([1600, 1000, 1000]);
  expect(ratios).toHaveLength(9);
  // Bora has no customers: nothing is awaited of it.
  expect(balanceSheet.find(({ itemCode }) => itemCode.endsWith('.12'))?.perCompany[1]?.value).toBe('0');
  // In the report the companies' columns come before that of the group, the reverse of the array
  // above. The s flag lets the pattern run across line breaks between the heading and the row.
  expect(await reportText(owner, KONSOLIDASYON_REPORT_CODE, { yil: '2025', sirketler: 'ADA,BORA' })).toMatch(
    /Dönem sonu: 31\.12\.2025.*1\.000,00 ₺ 1\.000,00 ₺ 1\.600,00 ₺/s,
  );
});

test('a group names what its companies owe each other until it is eliminated, and then the sales behind it', async () => {
  const { books, eliminate, preview } = await analysed(OPEN);
  // CEM exists but isn't among the chosen companies, so the 250 on 1202 that bear its name are
  // owed from outside the group and must not be listed.
  books.company('CEM');
  const names = { '1201': 'Bora Ltd. Şti.', '1202': 'Cem A.Ş.', '102': 'Bora', '320': 'ADA A.Ş.' };
  // The update goes by account code alone, so 102 is renamed in the books of both companies. A
  // bank account called Bora is the counter-check: the name by itself must not make it a balance
  // between sisters.
  for (const [accountCode, accountName] of Object.entries(names))
    books.db
      .update(trialBalanceLines)
      .set({ accountName })
      .where(eq(trialBalanceLines.accountCode, accountCode))
      .run();
  // The pattern ends with a full stop right after the second amount, so a third account in the
  // list would fail it.
  expect((await preview()).warnings).toEqual([
    expect.stringMatching(/: BORA · BORA, 320 ADA A.Ş. 400,00 ₺; ADA · ADA, 1201 Bora Ltd. Şti. 150,00 ₺\. /),
  ]);
  // The books of both were corrected since: another 50 stand there.
  await eliminate('120', 100_00);
  // By subtraction 1201 has 150 − 100 = 50 left and 320 has 400 − 100 = 300, yet the warning is
  // expected to give 50 for both. Once another 50 are taken from each, the balances are no longer
  // mentioned, although 250 still stand on 320.
  await eliminate('320', 100_00);
  expect((await preview()).warnings).toEqual([expect.stringMatching(/1201 .* 50,00 ₺; .*320 .* 50,00 ₺/)]);
  await eliminate('120', 50_00);
  await eliminate('320', 50_00);
  expect((await preview()).warnings).toEqual([expect.stringContaining('satışı düşülmedi')]);
  // Sets only the turnover of the year and leaves the other columns of the line alone. The
  // turnover tells whether a balance moved within the year, and so whether sales may stand behind
  // it.
  const collected = (accountCode: string) =>
    books.db
      .update(trialBalanceLines)
      .set({ debitTotalMinor: 900_00, creditTotalMinor: 100_00 })
      .where(eq(trialBalanceLines.accountCode, accountCode))
      .run();
  // Its bank moved, but not what the other one owes it: the debt is an old one.
  collected('102');
  expect((await preview()).warnings).toEqual([]);
  collected('1201');
  // With movement on 1201 the sales matter again, but a record on 600 now answers for them, so
  // that warning stays away. Being one-sided, it puts the statements out by its own 1,00. The
  // space before the amount in the expected text keeps a larger one such as 301,00 from matching.
  await eliminate('600', 1_00);
  expect((await preview()).warnings).toEqual([expect.stringContaining(' 1,00 ₺ farklı')]);
});

test('a dividend within the group is no income of the year: it goes back to the profit from which it was paid', async () => {
  const { eliminate, preview } = await analysed([
    ['102', '1000'],
    ['500', '', '700'],
    ['641', '', '300'],
  ]);
  // The year's income is 300 + 200 − 250 = 250, and the 250 taken off turn up under the item
  // ending in .57. Liabilities therefore stay at 2000, and this record needs no partner to keep
  // the statements balanced, unlike one on a receivable.
  await eliminate('641', 25_000);
  const { balanceSheet, incomeStatement } = await preview();
  const amountOf = (code: string) =>
    balanceSheet.find(({ itemCode }) => itemCode.endsWith(code))?.consolidated.value;
  expect([amountOf('.57'), amountOf('PASIF'), incomeStatement.at(-1)?.consolidated.value]).toEqual([
    '250',
    '2000',
    '250',
  ]);
  // A receivable whose debt the other company books later isn't balanced by the dividend.
  await eliminate('102', 6_000);
  expect((await preview()).warnings).toEqual([expect.stringContaining('60,00 ₺ farklı')]);
});

test('what a company got of one that was wound up is no second income of its group', async () => {
  const { owner, books, run, ada } = await twoCompanies();
  const { id: ended, version } = books.company('SON');
  books.periodOfDays(ended, '2025-01-01', '2025-10-31');
  // SON ends with 110 of equity: 50 of capital, 40 of earlier profits and 20 earned in its last
  // ten months. The split between the 40 and the 20 decides below where the gain of its owner
  // belongs.
  await run(
    2025,
    [
      ['102', '110'],
      ['500', '', '50'],
      ['570', '', '40'],
      ['600', '', '20'],
    ],
    10,
    ended,
  );
  const closed = { status: 'kapali', reason: 'Tasfiye bitti', lastDay: '2025-10-31' } as const;
  await owner.call('companies.setStatus', { id: ended, version, ...closed });
  const preview = (year: number) =>
    owner.call('konsolidasyon.onizleme', {
      year,
      interimMonths: 12,
      companyIds: [ada, ended],
      jobId: 'konsolidasyon',
    });
  // It had paid 50 for the share.
  const groupOf = async (year: number, accountCode: string) => {
    await run(year, [
      ['102', '1065'],
      ['500', '', '1000'],
      ['600', '', '5'],
      [accountCode, '', '60'],
    ]);
    // Of one that was sold, the price beyond its equity is a profit of the group's own.
    if (year === 2025)
      expect((await preview(year)).warnings.join()).toContain('Şirket satıldıysa satış kârını yalnız');
    await owner.call('konsolidasyon.eliminasyonKaydet', {
      periodKey: `${year}/12`,
      fromCompanyId: ada,
      toCompanyId: ended,
      accountCode,
      amountMinor: 60_00,
      reason: 'Tasfiye payı',
    });
    // In 2025 SON's income of 20 is in the group already, so 60 − 20 = 40 go to the item ending in
    // .57 and the result is 5 + 20 = 25. In 2026 SON has no income to count, so all 60 go there
    // and the result is 5. Either way 1000 of capital plus both amounts make 1065.
    const { balanceSheet, incomeStatement } = await preview(year);
    const amountOf = (code: string) =>
      balanceSheet.find(({ itemCode }) => itemCode.endsWith(code))?.consolidated.value;
    return [incomeStatement.at(-1)?.consolidated.value, amountOf('.57'), amountOf('PASIF')];
  };
  expect(await groupOf(2025, '679')).toEqual(['25', '40', '1065']);
  // It may also have come only in the year after, and stand among other ordinary income.
  expect(await groupOf(2026, '649')).toEqual(['5', '60', '1065']);
  // Nobody is told to take off what was taken off.
  const { warnings } = await preview(2025);
  // Tied to the end of the text, the pattern leaves no room for a further sentence that would
  // again advise taking off the gain.
  expect(warnings).toEqual([expect.stringMatching(/olmalıdır\.$/)]);
  // Nobody need think of the one that has ended: its share went out of these books.
  const share = { accountName: 'Son', debitTotalMinor: 50_00, creditTotalMinor: 50_00 };
  // Replaces the balances of 2026, now with a line for 245 that has neither a balance nor
  // turnover. `alone` then asks for ADA without SON, which must pass without a warning as long as
  // nothing in the books hints at a share.
  await run(2026, [
    ['102', '1060'],
    ['245', '0'],
    ['500', '', '1000'],
    ['649', '', '60'],
  ]);
  const alone = async () =>
    (
      await owner.call('konsolidasyon.onizleme', {
        year: 2026,
        interimMonths: 12,
        companyIds: [ada],
        jobId: 'konsolidasyon',
      })
    ).warnings;
  expect(await alone()).toEqual([]);
  // The balance on 245 stays zero, but 50 in and 50 out under the name Son show that the share was
  // still held within the year. The company that ended should then have been chosen too.
  books.db.update(trialBalanceLines).set(share).where(eq(trialBalanceLines.accountCode, '245')).run();
  expect(await alone()).toEqual([expect.stringContaining('31.10.2025 gününde sona erdi, ama seçilmedi')]);
});

test('a company whose amounts are dollars is named where a group adds them to lira, and no sum with them is sure', async () => {
  const { core, bora, preview } = await analysed(OPEN);
  const dollars = { defaultCurrency: 'USD' };
  // The currency is changed in the table after the analyses were made, so the amounts themselves
  // stay as they were and only their meaning becomes doubtful.
  core.database.db.update(companies).set(dollars).where(eq(companies.id, bora)).run();
  const { warnings, balanceSheet, ratios } = await preview();
  expect(warnings).toEqual([expect.stringMatching(/^BORA.*USD.*TL’ye çevirip/)]);
  const [assets] = balanceSheet;
  // In order: the group's total, ADA, BORA and the first ratio. ADA's own figure remains `kesin`;
  // the doubt passes from BORA's to what is computed with it.
  expect([assets?.consolidated, ...(assets?.perCompany ?? []), ratios[0]?.value]).toMatchObject(
    ['tahmini', 'kesin', 'tahmini', 'tahmini'].map((status) => ({ status })),
  );
});

test('a group’s report names its critical ratios on the first page', async () => {
  const { owner, run } = await twoCompanies();
  await run(2025, SECOND_YEAR);
  // A group may consist of one company: BORA exists here but isn't named in the parameters.
  const text = await reportText(owner, KONSOLIDASYON_REPORT_CODE, { yil: '2025', sirketler: 'ADA' });
  expect(text).toContain('1 oran kritik bantta: Özkaynak Kârlılığı (ROE).');
});

test('a group’s margin is held against that of the year before, where the same companies have one', async () => {
  const { owner, run, ada, companyIds } = await twoCompanies();
  // Reads only the band. The margin is the same in both calls below, as two companies with equal
  // balances have the margin of one, so a different band can only come from the comparison with
  // the year before.
  const bandOf = async (ids: string[]) => {
    const choice = { year: 2025, interimMonths: 12, companyIds: ids, jobId: 'konsolidasyon' } as const;
    const { ratios } = await owner.call('konsolidasyon.onizleme', choice);
    return ratios.find(({ code }) => code === 'NET_MARJ')?.band;
  };
  await run(2024, FIRST_YEAR);
  await run(2025, SECOND_YEAR);
  expect(await bandOf([ada])).toBe('ZAYIF');
  // BORA gets 2025 but no 2024. The pair therefore has no earlier margin over the same companies,
  // and the band falls back from ZAYIF to KABUL because nothing is compared.
  await run(2025, SECOND_YEAR, 12, companyIds[1]);
  expect(await bandOf(companyIds)).toBe('KABUL');
});

test('a group without one of its companies is partial, with open accounts an estimate; an eliminated item stays', async () => {
  // The 50 on 245 and the second line for 500 raise both sides of ADA's books from 1000 to 1050.
  // The extra capital on its own account line adds to the 700 and doesn't replace them.
  const { owner, choice, eliminate, preview, books } = await analysed([
    ...OPEN,
    ['245', '50'],
    ['500', '', '50'],
  ]);
  // The last line of the income statement is the net result. It is `tahmini` while income accounts
  // are open, even with nothing missing from the group.
  const netProfit = (lines: Awaited<ReturnType<typeof preview>>['incomeStatement']) =>
    lines.at(-1)?.consolidated;
  expect(netProfit((await preview()).incomeStatement)?.status).toBe('tahmini');
  await eliminate('245', 5_000);
  await eliminate('500', 5_000);
  const { balanceSheet } = await preview();
  const investment = balanceSheet.find(({ itemCode }) => itemCode.endsWith('24'));
  // The group has nothing left of the item, but its row must stay, because ADA still shows 50
  // there. Leaving out rows with a zero total would hide what was eliminated.
  expect([investment?.consolidated.value, investment?.perCompany[0]?.value]).toEqual(['0', '50']);
  // CEM has no books at all, which weighs more than open accounts: the status goes to `kismi`, not
  // just `tahmini`, and the ratios follow.
  const companyIds = [...choice.companyIds, books.company('CEM').id];
  const partial = await owner.call('konsolidasyon.onizleme', { ...choice, companyIds });
  expect([partial.balanceSheet[0]?.consolidated.status, partial.ratios[0]?.value.status]).toEqual([
    'kismi',
    'kismi',
  ]);
});

test('a group says when a company has books that were not analysed yet', async () => {
  const { core, owner, ada, preview } = await analysed(OPEN);
  expect((await preview()).warnings).toEqual([]);
  // The clock is set before the entry, since the warning expected below is about a trial balance
  // newer than the analysed one. The rows repeat the very same amounts, so being newer is enough;
  // no figure needs to differ.
  core.setNow('2026-01-16T09:00:00.000Z');
  const [period] = await owner.call('periods.list', { companyId: ada });
  const rows = OPEN.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit }));
  await owner.call('analizYukleme.elleGiris', { companyId: ada, periodId: period?.id ?? '', rows });
  const { warnings, balanceSheet, ratios } = await preview();
  expect(warnings).toEqual([expect.stringContaining('daha yeni bir mizan')]);
  expect([balanceSheet[0]?.consolidated, ratios[0]?.value]).toMatchObject([
    { status: 'tahmini' },
    { status: 'tahmini' },
  ]);
  // The tax suggestions read the same company and must not pass over the waiting trial balance
  // either; there the figure counts as `kismi`.
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId: ada, arac: 'finansman' });
  expect(alanlar[0]?.figure.status).toBe('kismi');
});

test('a company whose year awaits its analysis is not said to lack the period of a quarter', async () => {
  const { owner, books, run, bora, companyIds } = await twoCompanies();
  await run(2025, OPEN, 3);
  // BORA gets a period for the whole year but no analysis. The answer must name the missing
  // analysis, since asking for a period of three months would send the user the wrong way.
  books.period(bora, 2025);
  const choice = { year: 2025, interimMonths: 3, companyIds, jobId: 'konsolidasyon' } as const;
  const { companies } = await owner.call('konsolidasyon.onizleme', choice);
  expect(companies.map(({ status }) => status)).toEqual(['hazir', 'calistirma_yok']);
});

test('a company whose books began without their balances leaves the group partial', async () => {
  const { books, preview } = await analysed(OPEN);
  // Takes whichever stored trial balance comes first, as the query sets no order. That is enough:
  // the checks below name neither company, and one without opening entries makes the whole group
  // partial.
  const [mizan] = books.db.select().from(trialBalances).all();
  const sourceInfoJson = JSON.stringify({ held: { opening: null } });
  const ofFirst = eq(trialBalances.id, mizan?.id ?? '');
  books.db.update(trialBalances).set({ sourceInfoJson }).where(ofFirst).run();
  const { warnings, balanceSheet, ratios } = await preview();
  expect(warnings).toContainEqual(expect.stringContaining('açılış kayıtları yok'));
  expect([balanceSheet[0]?.consolidated.status, ratios[0]?.value.status]).toEqual(['kismi', 'kismi']);
});

test("a company's first year counts in the year of its group, however few months it had", async () => {
  const { owner, choice, books, run } = await analysed(OPEN);
  const { id } = books.company('MAY');
  books.periodOfDays(id, '2025-05-12', '2025-12-31');
  // 12 May to 31 December touches eight calendar months, hence the 8. The group asks for twelve,
  // and the shorter books still count as complete because the period starts in May.
  await run(2025, OPEN, 8, id);
  const { companies } = await owner.call('konsolidasyon.onizleme', {
    ...choice,
    companyIds: [...choice.companyIds, id],
  });
  expect(companies.map(({ status }) => status)).toEqual(['hazir', 'hazir', 'hazir']);
});

test('a company whose last quarter alone was loaded is not taken for one that was founded then', async () => {
  const { owner, choice, books, run } = await analysed(OPEN);
  const { id } = books.company('EKM');
  books.periodOfDays(id, '2025-10-01', '2025-12-31');
  // Three months at the end of a year look like the first months of a new company, but could as
  // well be the only quarter that was loaded. The balance is sure, as it is of the group's own
  // day; the income may lack nine months, so it is partial until the founding date is known.
  await run(2025, OPEN, 3, id);
  const companyIds = [...choice.companyIds, id];
  const { balanceSheet, incomeStatement, warnings } = await owner.call('konsolidasyon.onizleme', {
    ...choice,
    companyIds,
  });
  expect(warnings.join()).toContain('kuruluş tarihini');
  expect(balanceSheet[0]?.consolidated.status).toBe('kesin');
  expect(incomeStatement.at(-1)?.consolidated.status).toBe('kismi');

  // Its quarter bears the name of the group's first one, but lies after it.
  for (const companyId of choice.companyIds) await run(2025, OPEN, 3, companyId);
  // Both kinds of quarter are stored as three months of 2025. Going by that name would put
  // December balances into March; the null shows that the days decide.
  const spring = await owner.call('konsolidasyon.onizleme', { ...choice, interimMonths: 3, companyIds });
  expect(spring.balanceSheet[0]?.perCompany.map(({ value }) => value)).toEqual(['1000', '1000', null]);
});

test('a company whose card was closed long after it ended joins its group by the day on which it did', async () => {
  const { owner, choice, books, run } = await analysed(OPEN);
  const { id, version } = books.company('SON');
  books.periodOfDays(id, '2025-01-01', '2025-06-30');
  await run(2025, OPEN, 6, id);
  const change = { id, reason: 'Tasfiye bitti' };
  // Closed without a last day, although its books stop in June. The group can't tell whether
  // months are missing, and the warning asks for the day.
  const closed = await owner.call('companies.setStatus', { ...change, version, status: 'kapali' });
  const group = () =>
    owner.call('konsolidasyon.onizleme', { ...choice, companyIds: [...choice.companyIds, id] });
  expect((await group()).warnings.join()).toContain('son günü olarak o günü yazıp');
  // A last day is given by reopening the company and closing it again, and each step needs the
  // version that the one before returned. The refused day of 2030 must leave the version alone,
  // because the valid call right after it still uses the same one.
  const endedOn = async (last: { version: number }, lastDay: string) => {
    const opened = await owner.call('companies.setStatus', { ...last, ...change, status: 'aktif' });
    const again = { ...change, version: opened.version, status: 'kapali' } as const;
    await expect(owner.call('companies.setStatus', { ...again, lastDay: '2030-01-01' })).rejects.toThrow();
    return owner.call('companies.setStatus', { ...again, lastDay });
  };
  // What it earned after its last books is missing.
  const inAugust = await endedOn(closed, '2025-08-20');
  const { incomeStatement, warnings } = await group();
  expect(incomeStatement[0]?.consolidated.status).toBe('kismi');
  expect(warnings.join()).toContain('son günü 20.08.2025, defterleri ise 30.06.2025 gününde bitiyor');
  await endedOn(inAugust, '2025-06-30');
  // With the last day equal to the end of the books nothing is missing: sales of 300 + 200 + 300 =
  // 800, and the status rises from `kismi` to `kesin`.
  expect((await group()).incomeStatement[0]?.consolidated).toMatchObject({ value: '800', status: 'kesin' });
});

test('a company that merged into its sister in October has no balances in December, though its period is the whole year', async () => {
  const { owner, choice, books, run } = await analysed(OPEN);
  const { id, version } = books.company('SAF');
  // The analysis covers twelve months although the company ended in October. Its last day must win
  // over its period, or its 1000 would be counted again beside those of the sister that took them
  // over.
  await run(2025, OPEN, 12, id);
  const merged = { status: 'kapali', reason: 'Birleşti', lastDay: '2025-10-31' } as const;
  await owner.call('companies.setStatus', { id, version, ...merged });
  const companyIds = [...choice.companyIds, id];
  const { balanceSheet, incomeStatement } = await owner.call('konsolidasyon.onizleme', {
    ...choice,
    companyIds,
  });
  // 1.000 of each that goes on; the income of all three.
  expect([balanceSheet[0], incomeStatement[0]].map((line) => line?.consolidated.value)).toEqual([
    '2000',
    '800',
  ]);
});

test("a company's first months count in the half-year of its group", async () => {
  const { owner, books, run, companyIds } = await twoCompanies();
  for (const companyId of companyIds) await run(2025, OPEN, 6, companyId);
  const { id } = books.company('MAY');
  books.periodOfDays(id, '2025-05-12', '2025-06-30');
  // 12 May to 30 June counts as two months. A difference in months that comes from a late start
  // must not raise the warning about differing periods.
  await run(2025, OPEN, 2, id);
  const { companies, warnings } = await owner.call('konsolidasyon.onizleme', {
    year: 2025,
    interimMonths: 6,
    companyIds: [...companyIds, id],
    jobId: 'konsolidasyon',
  });
  expect(companies.map(({ status }) => status)).toEqual(['hazir', 'hazir', 'hazir']);
  expect(warnings.join()).not.toContain('dönemleri farklı');
});

test('a company with another fiscal year joins with the books that end on the day of its group', async () => {
  // Some of these periods run into 2026, so the clock has to stand after them.
  const { owner, books, run, companyIds } = await twoCompanies(LATER);
  for (const companyId of companyIds) await run(2025, OPEN, 12, companyId);
  const { id } = books.company('TEM');
  const days = { companyId: id, year: 2025, startDate: '2025-07-01' };
  await owner.call('periods.create', { ...days, interimMonths: 6, endDate: '2025-12-31' });
  await run(2025, OPEN, 6, id);
  await owner.call('periods.create', { ...days, interimMonths: 9, endDate: '2026-03-31' });
  await run(2025, OPEN, 9, id);
  // TEM's nine months end in March 2026, later than the others' year. The proposal must still be
  // the twelve months of 2025 and not follow the latest books of one member.
  expect((await owner.call('konsolidasyon.donemler', {})).sonAnaliz).toEqual({
    year: 2025,
    interimMonths: 12,
  });
  await owner.call('periods.create', { ...days, interimMonths: 12, endDate: '2026-06-30' });
  // Totals of 9 instead of 1000 make a mix-up visible: if the group took these books because they
  // too are called 2025 with twelve months, the sum would be 2009.
  await run(
    2025,
    [
      ['100', '9'],
      ['500', '', '9'],
    ],
    12,
    id,
  );
  const { balanceSheet, incomeStatement, warnings } = await owner.call('konsolidasyon.onizleme', {
    year: 2025,
    interimMonths: 12,
    companyIds: [...companyIds, id],
    jobId: 'konsolidasyon',
  });
  // Assets are 3 × 1000, with TEM's six months to 31 December. Income is 3 × 300, but TEM's first
  // half of 2025 is missing. It could only be had as its books to June 2025 less those to December
  // 2024, the two that the warning asks for.
  expect(balanceSheet[0]?.consolidated).toMatchObject({ value: '3000', status: 'kesin' });
  expect(incomeStatement.at(-1)?.consolidated).toMatchObject({ value: '900', status: 'kismi' });
  expect(warnings.join()).toContain('31.12.2024 ve 30.06.2025 gününde biten mizanını');
});

test('a July year joins with the group’s own months, a company that has ended with its income alone', async () => {
  const { core, owner, books, run, companyIds } = await twoCompanies(LATER);
  const [{ id: july }, { id: ended, version }] = [books.company('TEM'), books.company('SON')];
  const period = (companyId: string, startDate: string, endDate: string) =>
    books.periodOfDays(companyId, startDate, endDate);
  // Books whose sales all lie in the bank, so each figure taken from them can be recognised in the
  // sums below.
  const earned = (sales: string): TestBalance[] => [
    ['102', sales],
    ['600', '', sales],
  ];
  period(july, '2024-07-01', '2024-12-31');
  period(july, '2024-07-01', '2025-06-30');
  period(july, '2025-07-01', '2025-12-31');
  period(july, '2025-07-01', '2026-03-31');
  period(ended, '2025-01-01', '2025-11-28');
  for (const companyId of companyIds) {
    await run(2025, OPEN, 12, companyId);
    await run(2026, OPEN, 3, companyId);
  }
  await run(2024, earned('10'), 6, july);
  await run(2024, earned('30'), 12, july);
  // The new fiscal year carries the 30 of the last one on 570 and starts its own income from zero,
  // so its 5 and later 8 must not be reduced by the 30.
  await run(
    2025,
    [
      ['102', '35'],
      ['570', '', '30'],
      ['600', '', '5'],
    ],
    6,
    july,
  );
  await run(
    2025,
    [
      ['102', '38'],
      ['570', '', '30'],
      ['600', '', '8'],
    ],
    9,
    july,
  );
  await run(2025, earned('7'), 11, ended);
  await owner.call('companies.setStatus', { id: ended, version, status: 'kapali', reason: 'Tasfiye bitti' });
  // The first two companies have the same figures in both years, so only the columns of the July
  // company and of the ended one are returned, next to the group's value and status.
  const group = async (year: number, interimMonths: number) => {
    const choice = { year, interimMonths, companyIds: [...companyIds, july, ended], jobId: 'konsolidasyon' };
    const { balanceSheet, incomeStatement } = await owner.call('konsolidasyon.onizleme', choice);
    return [balanceSheet[0], incomeStatement[0]].map((line) => [
      line?.consolidated.value,
      line?.consolidated.status,
      ...(line?.perCompany.slice(2).map(({ value }) => value) ?? []),
    ]);
  };
  // 30 − 10 + 5 in the calendar year, 8 − 5 in its first quarter.
  expect(await group(2025, 12)).toEqual([
    ['2035', 'kesin', '35', '0'],
    ['632', 'kesin', '25', '7'],
  ]);
  expect(await group(2026, 3)).toEqual([
    ['2038', 'kesin', '38', null],
    ['603', 'kesin', '3', null],
  ]);
  // What the closed company had sold to another one is still eliminated in the group's year.
  const sold = { fromCompanyId: ended, toCompanyId: july, accountCode: '600', amountMinor: 2_00 };
  const eliminated = { ...sold, periodKey: '2025/12', reason: 'Grup içi satış' };
  expect(await owner.call('konsolidasyon.eliminasyonKaydet', eliminated)).toMatchObject(sold);
  // A saved report hears of a correction in the months that were taken off.
  core.shell.picks.push([join(core.shell.documentsDir, 'grup.html')]);
  const params = { yil: '2025', sirketler: 'ADA,TEM' };
  await owner.call('rapor.generate', { code: KONSOLIDASYON_REPORT_CODE, params, format: 'html' });
  // The books to December 2024 enter the calendar year only by being subtracted, 30 − 10. A new
  // analysis of them changes the result as much as one of 2025 would, so the saved report must
  // depend on them as well.
  await run(2024, earned('12'), 6, july);
  expect((await owner.call('rapor.history', {}))[0]?.analysisRenewed).toBe(true);
  // Nor do corrected books of those months wait unnoticed for their analysis.
  core.setNow('2027-01-16T09:00:00.000Z');
  // Two periods of the July company bear the year 2024, of six and of twelve months. Whichever
  // comes first will do, since both are needed to work out the first half of 2025.
  const last = (await owner.call('periods.list', { companyId: july })).find(({ year }) => year === 2024);
  const rows = [{ accountCode: '102', debit: '1', credit: '' }];
  await owner.call('analizYukleme.elleGiris', { companyId: july, periodId: last?.id ?? '', rows });
  const choice = { year: 2025, interimMonths: 12, companyIds: [...companyIds, july], jobId: 'konsolidasyon' };
  const { warnings } = await owner.call('konsolidasyon.onizleme', choice);
  expect(warnings.join()).toContain('daha yeni bir mizan');
});

test('the short first fiscal year of a new company doesn’t set the months of its group', async () => {
  const { owner, books, run, ada } = await twoCompanies();
  const { id } = books.company('EKM');
  // Both periods are named 2025, and `fiscalYearEnd` tells them apart: the first belongs to a
  // fiscal year that ends in September 2025, the second to the one after it.
  for (const days of [
    { interimMonths: 6, startDate: '2025-04-01', endDate: '2025-09-30', fiscalYearEnd: '2025-09-30' },
    { interimMonths: 3, startDate: '2025-10-01', endDate: '2025-12-31', fiscalYearEnd: '2026-09-30' },
  ])
    await owner.call('periods.create', { companyId: id, year: 2025, ...days });
  for (const months of [9, 12]) await run(2025, OPEN, months, ada);
  for (const months of [6, 3]) await run(2025, OPEN, months, id);
  const choice = { year: 2025, interimMonths: 12, companyIds: [ada, id], jobId: 'konsolidasyon' };
  const { companies, incomeStatement } = await owner.call('konsolidasyon.onizleme', choice);
  // ADA has books of nine and of twelve months. The label shows that those of the whole year were
  // taken, and not the nine that would end with the new company's first fiscal year.
  expect(companies[0]?.runLabel).toBe('2025 · sürüm 1');
  // 300 of ADA and 300 from each of the two periods of the new company, which are added because
  // they lie in different fiscal years. January to March aren't missed, as it began in April.
  expect(incomeStatement[0]?.consolidated).toMatchObject({ value: '900', status: 'kesin' });
});

test('eliminations of a period’s name are held against the day of a parent with another fiscal year', async () => {
  const { owner, run, eliminate, choice } = await analysed(OPEN, LATER);
  // The role `ana` marks the parent, whose fiscal year sets the day of the group. The same choice
  // of 2025 and twelve months then means 30 June 2026 instead of 31 December 2025, which is why
  // the sisters also need books to June 2026.
  const { id } = await owner.call('companies.create', { code: 'ANA', name: 'Ana', groupRole: 'ana' });
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId: id, year: 2025, interimMonths: 12, ...days });
  await run(2025, OPEN, 12, id);
  for (const companyId of choice.companyIds) await run(2026, OPEN, 6, companyId);
  // Neither record has a day of its own, so its amount could be of December or of June. Only the
  // group with the parent closes on a day other than the one the name 2025/12 suggests, and only
  // there a warning is due.
  for (const accountCode of ['120', '500']) await eliminate(accountCode, 100_00);
  const warningsOf = async (companyIds: string[]) =>
    (await owner.call('konsolidasyon.onizleme', { ...choice, companyIds })).warnings.join();
  const said = 'Grubun bilanço günü 30.06.2026; eliminasyon tutarları';
  expect(await warningsOf([...choice.companyIds, id])).toContain(said);
  expect(await warningsOf(choice.companyIds)).not.toContain('bilanço günü');

  // Of two records, each with the balance of its own day, the group takes that of its day.
  const appliedIn = async (companyIds: string[]) =>
    (await owner.call('konsolidasyon.onizleme', { ...choice, companyIds })).eliminations.flatMap(
      ({ applied, balanceDay }) => (applied && balanceDay ? balanceDay : []),
    );
  // `undefined` lets the default company stand. As long as only the December record exists, the
  // group that closes in June has to warn about it.
  await eliminate('120', 50_00, undefined, '2025-12-31');
  expect(await warningsOf([...choice.companyIds, id])).toContain('120 hesabındaki eliminasyon 31.12.2025');
  // Same account, companies and amount as the record before, but another day, so it isn't refused
  // as a duplicate. Each group then applies just one of the two.
  await eliminate('120', 50_00, undefined, '2026-06-30');
  expect(await appliedIn(choice.companyIds)).toEqual(['2025-12-31']);
  expect(await appliedIn([...choice.companyIds, id])).toEqual(['2026-06-30']);
});

test('every length is joined, and different months are told', async () => {
  const { owner, run, bora, companyIds } = await twoCompanies(LATER);
  const preview = (interimMonths: number) =>
    owner.call('konsolidasyon.onizleme', { year: 2025, companyIds, interimMonths, jobId: 'konsolidasyon' });
  for (const companyId of companyIds) await run(2025, OPEN, 11, companyId);
  // Eleven months is no usual reporting length, but the list offers what was analysed and not a
  // fixed set.
  expect(await owner.call('konsolidasyon.donemler', {})).toEqual({
    uzunluklar: [11],
    sonAnaliz: { year: 2025, interimMonths: 11 },
  });
  const november = await preview(11);
  expect(november).toMatchObject({ available: true, periodLabel: '2025 (11 aylık)' });
  expect(november.warnings.join()).not.toContain('dönemleri farklı');
  const params = { yil: '2025', donemUzunlugu: '11', sirketler: 'ADA,BORA' };
  expect(await reportText(owner, KONSOLIDASYON_REPORT_CODE, params)).toContain('2025 (11 aylık)');

  const july = { startDate: '2025-07-01', endDate: '2026-06-30' };
  // The period must exist before the run, so that BORA's twelve months fall on July 2025 to June
  // 2026, as the dates in the warning show. Both are called 2025, yet the days differ and the sum
  // is partial.
  await owner.call('periods.create', { companyId: bora, year: 2025, interimMonths: 12, ...july });
  for (const companyId of companyIds) await run(2025, OPEN, 12, companyId);
  const { warnings, balanceSheet } = await preview(12);
  expect(warnings[0]).toMatch(/01.01.2025–31.12.2025, BORA.*: 01.07.2025–30.06.2026/);
  expect(balanceSheet[0]?.consolidated.status).toBe('kismi');
});

test("closed income accounts beside open ones make the group's income partial, and its margins unknown", async () => {
  const { preview } = await analysed([
    ['102', '1000'],
    ['500', '', '700'],
    ['590', '', '300'],
  ]);
  const { warnings, incomeStatement, ratios } = await preview();
  expect(warnings.join()).toMatch(/ADA.*kapatılmış/);
  expect(incomeStatement.at(-1)?.consolidated.status).toBe('kismi');
  const ratioOf = (wanted: string) => ratios.find(({ code }) => code === wanted)?.value.value;
  // ADA's sales can't be read from closed accounts, so the margin is null and not a number from
  // BORA's sales alone. The current ratio needs only balances and stays known: 2000 of current
  // assets over 400 of debt is 5.
  expect([ratioOf('NET_MARJ'), ratioOf('CARI_ORAN')]).toEqual([null, '5']);
});

test('a printed balance sheet and income statement beside open books give the group one result', async () => {
  // As one trial balance these lines don't agree, with 1600 of debit against 1900 of credit. They
  // are two statements: 1000 = 700 + 300, and 900 − 600 = 300. The result on 590 is the same 300
  // and must not be counted a second time, nor taken as a sign of closed accounts.
  const { preview } = await analysed([
    ['102', '1000'],
    ['500', '', '700'],
    ['590', '', '300'],
    ['600', '', '900'],
    ['621', '600'],
  ]);
  const { warnings, ratios } = await preview();
  expect(warnings).toEqual([]);
  // 300 and 200 of 1.100.
  expect(ratios.find(({ code }) => code === 'NET_MARJ')?.value.value).toBe('0.454545');
});

test('the net margin of a group is unknown where one company has an income statement alone', async () => {
  const { core, owner, books, run, ada: companyId, bora, companyIds } = await twoCompanies();
  await run(2025, OPEN, 12, bora);
  const { id: periodId } = books.period(companyId, 2025);
  // An income statement by item names, without any account or balance: 900 − 500 − 90 − 10 = 300,
  // which agrees with its last line.
  const trialBalanceId = await uploadLines(core, { companyId, periodId }, [
    'KALEMLER;TUTAR',
    'Yurtiçi Satışlar;900',
    'Satılan Ticari Mallar Maliyeti (-);500',
    'Genel Yönetim Giderleri (-);90',
    'Finansman Giderleri (-);10',
    'DÖNEM NET KARI VEYA ZARARI;300',
  ]);
  const accepted = { acceptWarnings: true, warningReason: 'Deneme' };
  // The analysis is started with its warnings accepted and a reason given, since such a sheet has
  // no balances to check against.
  await owner.call('analiz.baslat', { trialBalanceId, jobId: 'b', ...accepted });
  const choice = { year: 2025, interimMonths: 12, companyIds, jobId: 'konsolidasyon' };
  const { ratios, incomeStatement } = await owner.call('konsolidasyon.onizleme', choice);
  // The results can still be added, 300 + 300 = 600, as BORA has the open books here and not its
  // fixed ones. The margin is withheld all the same.
  expect(incomeStatement.at(-1)?.consolidated.value).toBe('600');
  expect(ratios.find(({ code }) => code === 'NET_MARJ')?.value.value).toBe(null);
});

test("a company with costs alone is open, though last year's loss still stands on 591", async () => {
  // There is no sales account at all, and 591 holds a result, which looks like a closed year. The
  // open 200 on 770 show otherwise: 500 + 300 + 200 of debit stand against 1000 of capital.
  const { preview } = await analysed([
    ['102', '500'],
    ['591', '300'],
    ['770', '200'],
    ['500', '', '1000'],
  ]);
  expect((await preview()).warnings.join()).not.toContain('kapatılmış');
});

test('an elimination with a company that the user may not see is in neither list nor preview', async () => {
  const { core, books, companyIds, choice, eliminate } = await analysed(OPEN);
  // The owner may record it, as all companies are open to the owner. The restricted user knows ADA
  // and BORA but not the third, and one hidden side must be enough to hide the record.
  const guessed = await eliminate('120', 100, books.company('GIZLI').id);
  const user = await core.signedIn('yonetici', { allCompanies: false, companyIds });
  // Without id and version the copy asks for a new record, so the refusal concerns the company in
  // it and not the right to change an existing one.
  const again = user.call('konsolidasyon.eliminasyonKaydet', { ...guessed, id: null, version: null });
  await expect(again).rejects.toMatchObject({ code: 'YETKI_YOK' });
  expect(await user.call('konsolidasyon.eliminasyonlar', { periodKey: '2025/12' })).toEqual([]);
  expect((await user.call('konsolidasyon.onizleme', choice)).eliminations).toEqual([]);
});

test('intercompany balances are offset only against whole sheets of one date', async () => {
  const { owner, books, ada, bora, companyIds } = await twoCompanies();
  const items = (debtMinor: number | null) => [
    { code: 'alacak', label: 'Alacak', side: 'aktif', term: null, amountMinor: 50_000 } as const,
    { code: 'borc', label: 'Borç', side: 'pasif', term: 'kisa', amountMinor: debtMinor } as const,
  ];
  const sheet = (companyId: string, sheetDate: string, debtMinor: number | null) =>
    owner.call('yonetimBilancosu.kaydet', {
      companyId,
      sheetDate,
      layoutCode: 'ozel',
      items: items(debtMinor),
    });
  // A debt of 5,00 dollars that stands in both sheets at 200,00 lira. The offset uses the book
  // value, because the sheets hold lira.
  const entry = {
    creditorCompanyId: ada,
    debtorCompanyId: bora,
    entryDate: '2025-12-31',
    currency: 'USD',
    amountMinor: 500,
    inBothSheets: true,
    bookValueMinor: 20_000,
  };
  // Only the first of the four can be offset. The others each fail one condition: not in both
  // sheets, no book value, or dated a day after the sheets. Each later gives its own reason.
  for (const change of [
    {},
    { inBothSheets: false, reference: 'F-2' },
    { bookValueMinor: null, reference: 'F-3' },
    { entryDate: '2026-01-01' },
  ])
    await owner.call('sirketlerArasi.kaydet', { ...entry, ...change });
  // The debtor's accountant may enter it, too.
  const twin = owner.call('sirketlerArasi.kaydet', { ...entry, reference: 'f2' });
  await expect(twin).rejects.toThrow('zaten kayıtlı');
  const reasons = async () =>
    (await owner.call('sirketlerArasi.eslestir', { companyIds })).unmatched
      .map(({ reason }) => reason)
      .sort();
  // Passes null through instead of turning it into 0, which would make an unknown amount look like
  // an empty one.
  const nets = async () => {
    const { intercompany } = await owner.call('yonetimBilancosu.konsolide', { companyIds });
    return [intercompany.netCurrentAssets, intercompany.netShortLiabilities].map(
      ({ value }) => value && Number(value),
    );
  };

  await sheet(ada, '2025-12-31', 10_000);
  expect(await reasons()).toContain('bilanco_eksik');
  // With a sheet for BORA the date can be judged and the missing sheet is no longer the reason.
  // But an amount left blank is unknown, so both totals are null and no partial sum is shown.
  const partial = await sheet(bora, '2025-12-31', null);
  expect(await reasons()).toEqual(['bilanco_tarihinden_sonra', 'defter_degeri_yok', 'iki_bilancoda_degil']);
  expect(await nets()).toEqual([null, null]);
  await owner.call('yonetimBilancosu.kaydet', { ...partial, layoutCode: 'ozel', items: items(10_000) });
  // In lira: receivables 500 + 500 − 200 = 800, short debts 100 + 100 − 200 = 0. The same 200
  // leave both sides.
  expect(await nets()).toEqual([800, 0]);
  // It was paid after the day of the sheets; with them it still has to go.
  const [open] = (await owner.call('sirketlerArasi.liste', {})).filter(
    ({ inBothSheets, bookValueMinor, entryDate }) =>
      inBothSheets && bookValueMinor && entryDate === '2025-12-31',
  );
  if (!open) throw new Error('Kayıt yok.');
  await owner.call('sirketlerArasi.durum', { ...open, status: 'kapali', reason: 'Ödendi' });
  expect(await nets()).toEqual([800, 0]);
  // What a third company had before it was wound up no longer belongs to the group.
  const { id: ended, version } = books.company('SON');
  await sheet(ended, '2025-06-30', 10_000);
  books.periodOfDays(ended, '2025-01-01', '2025-11-28');
  await owner.call('companies.setStatus', { id: ended, version, status: 'kapali', reason: 'Tasfiye bitti' });
  // `nets` and `reasons` read this array at each call, so adding to it changes the group for what
  // follows. The third company's sheet has another day and 500 of receivables; neither may affect
  // the result.
  companyIds.push(ended);
  expect(await nets()).toEqual([800, 0]);
  const later = await sheet(bora, '2026-01-31', 90_000);
  // BORA's latest sheet is now of January and ADA's of December. Amounts of two days aren't added,
  // so the totals are unknown until that sheet is archived and the December one counts again.
  expect(await nets()).toEqual([null, null]);
  await owner.call('yonetimBilancosu.durum', {
    id: later.id,
    version: later.version,
    status: 'arsiv',
    reason: 'Yanlış girildi',
  });
  await expect(
    owner.call('yonetimBilancosu.kaydet', {
      ...later,
      version: later.version + 1,
      layoutCode: 'ozel',
      items: items(10_000),
    }),
  ).rejects.toThrow('Arşivdeki kayıt düzenlenemez');
  expect(await nets()).toEqual([800, 0]);
  expect(await reportText(owner, YONETIM_BILANCOSU_REPORT_CODE, { sirketler: 'ADA,BORA' })).toContain(
    '800,00 ₺',
  );
  expect(await reportText(owner, SIRKETLER_ARASI_REPORT_CODE, { sirketler: 'ADA,BORA' })).toContain(
    '200,00 ₺',
  );
});

test.each([
  ['USD', '2025-12-31', 'kesin'],
  ['USD', '2026-03-31', 'tahmini'],
  ['TRY', '2026-03-31', 'kesin'],
  ['TRY', '2025-12-31', 'tahmini', '2026-01-15'],
])(
  'a debt in %s whose value was written in January is offset in sheets of %s as %s, closed on %s',
  (currency, day, status, closedFrom: string | null = null) => {
    const entry = {
      id: 'e',
      creditorCompanyId: 'a',
      debtorCompanyId: 'b',
      entryDate: '2025-06-30',
      reference: null,
      currency,
      updatedAt: '2026-01-15T10:00:00.000Z',
      inBothSheets: true,
      bookValueMinor: 100,
      status: closedFrom ? 'kapali' : 'aktif',
      closedFrom,
    };
    const sheetDates = new Map([
      ['a', day],
      ['b', day],
    ]);
    // A dollar debt valued in January is sure for the December sheets but an estimate for March,
    // when its lira value may be another. In lira the value doesn't move with a rate, so March is
    // sure too. Closed in January, it is still offset in December's sheets, but as an estimate.
    expect(matchIntercompany([entry], sheetDates).elimination.status).toBe(status);
  },
);

test('balances of two months that are both open are offset as an estimate, unless they are of two accounts', () => {
  // Both entries are alike but for id, date and reference, so these alone decide.
  const balance = (id: string, entryDate: string, reference: string | null = null) => ({
    id,
    entryDate,
    reference,
    creditorCompanyId: 'a',
    debtorCompanyId: 'b',
    currency: 'TRY',
    updatedAt: '2026-01-15',
    inBothSheets: true,
    bookValueMinor: 100,
    status: 'aktif',
    closedFrom: null,
  });
  const sheetDates = new Map(['a', 'b'].map((id) => [id, '2025-12-31']));
  const statusOf = (later: ReturnType<typeof balance>) =>
    matchIntercompany([balance('1', '2025-10-31'), later], sheetDates).elimination.status;
  // Two month-end dates without a reference may be the same running balance written down twice,
  // and adding them would then offset too much. A reference of its own, or a day within the month
  // as in the last case, marks the second as a separate debt.
  expect(statusOf(balance('2', '2025-11-30'))).toBe('tahmini');
  expect(statusOf(balance('2', '2025-11-30', 'Kredi 2'))).toBe('kesin');
  expect(statusOf(balance('2', '2025-11-12'))).toBe('kesin');
});

test('a month of the plan is saved once, keeps the value of its mode, and makes the year partial', async () => {
  const { owner, companyId } = await testAnalyses();
  const month = {
    companyId,
    year: 2026,
    month: 3,
    revenueMinor: 10_000_000,
    costMode: 'yuzde',
    costPct: '0.65',
    costMinor: 1,
    dibCostMode: 'tutar',
    dibCostMinor: 6_000_000,
  } as const;
  // The refused attempt must store nothing, or the first valid save after it would meet an
  // existing month and fail as the repeated one below does.
  await expect(owner.call('gelirPlani.kaydet', { ...month, costPct: '1.01' })).rejects.toThrow(
    '%100’ü aşamaz',
  );
  // In the mode `yuzde` the cost follows from the share, so the 1 sent along as an amount is
  // dropped. Keeping it would leave two costs that contradict each other.
  expect(await owner.call('gelirPlani.kaydet', month)).toMatchObject({ costMinor: null });
  await expect(owner.call('gelirPlani.kaydet', month)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  const { totals } = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
  // Revenue is 100.000 lira: less 65 % leaves 35.000, and less the fixed 60.000 leaves 40.000. One
  // month of twelve is planned, hence `kismi`.
  expect([totals.profit, totals.dibProfit].map(({ value, status }) => [Number(value), status])).toEqual([
    [35_000, 'kismi'],
    [40_000, 'kismi'],
  ]);
  expect(await reportText(owner, GELIR_PLANI_REPORT_CODE, { sirket: companyId, yil: '2026' })).toContain(
    '65.000,00 ₺',
  );
});

test('the plan of a company that was founded in November awaits nothing of the months before', async () => {
  const { owner, books, companyId } = await testAnalyses();
  books.periodOfDays(companyId, '2025-11-10', '2025-12-31');
  const ofMonth = { companyId, year: 2025, revenueMinor: 100_00, costMode: 'yuzde', costPct: '0.6' } as const;
  for (const month of [11, 12]) await owner.call('gelirPlani.kaydet', { ...ofMonth, month });
  const { totals, warnings } = await owner.call('gelirPlani.getir', { companyId, year: 2025 });
  // Each of the two months leaves 100 − 60 = 40. Ten months are empty, and the sum is `kesin` all
  // the same, because the books begin in November.
  expect(totals.profit).toMatchObject({ value: '80', status: 'kesin' });
  expect(warnings).toEqual([]);
});

test('a loan that was repaid early burdens the plan of the month in which it was closed, none after it', async () => {
  const { owner, companyId } = await testAnalyses();
  const { id: bankId } = await owner.call('banks.create', { name: 'Ova Bank A.Ş.', shortName: 'Ova' });
  const fields = { companyId, bankId, productType: 'Taksitli kredi', installmentFrequency: 'aylik' } as const;
  const loan = await owner.call('products.create', { ...fields, currency: 'TRY' });
  const dueDates = ['2025-12-10', '2026-02-10', '2026-03-10'];
  // The new plan raises the version of the loan, so closing it goes by the product returned here
  // and not by the one first created.
  const { product } = await owner.call('installments.replacePlan', {
    companyId,
    productId: loan.id,
    productVersion: loan.version,
    lines: dueDates.map((dueDate) => ({ dueDate, totalMinor: 100_00, paid: true })),
  });
  const closing = { companyId, id: loan.id, version: product.version, reason: 'Erken kapandı' };
  await owner.call('products.setStatus', { ...closing, status: 'kapali' });
  // Loans without a plan that were paid on the day on which they were closed; of the second a part was renewed elsewhere.
  for (const amountMinor of [50_00, 30_00]) {
    const { id, version } = await owner.call('products.create', {
      companyId,
      bankId,
      productType: 'Spot kredi',
      currency: 'TRY',
      cashNoncash: 'nakit',
      usedAmountMinor: 50_00,
      usedDate: '2025-12-10',
      maturityDate: '2026-03-10',
    });
    const payment = { companyId, productId: id, sourceVersion: version, amountMinor };
    await owner.call('payments.pay', { ...payment, paidDate: '2026-01-15' });
    // Read again after the payment, since the version from the creation is no longer the current
    // one.
    const spot = (await owner.call('products.list', { companyId })).find((one) => one.id === id);
    if (!spot) throw new Error('Kredi yok.');
    await owner.call('products.setStatus', { ...closing, id, version: spot.version, status: 'kapali' });
  }
  const { months } = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
  // January bears the two later instalments of 100 each, due in February and March but settled by
  // the closing, plus 50 and 30 in payments: 280. The instalment of December belongs to 2025, and
  // the 20 renewed elsewhere were not paid.
  expect(months.slice(0, 3).map((one) => one.payment.value)).toEqual(['280', '0', '0']);
});

test('a loan that is drawn anew or renewed owes its new amount, and the plan keeps what was paid on it before', async () => {
  const { core, owner, companyId } = await testAnalyses();
  const { id: bankId } = await owner.call('banks.create', { name: 'Ova Bank A.Ş.', shortName: 'Ova' });
  const risk = { currentRiskMinor: 400_00, riskDate: '2026-01-15' };
  // One loan of 400 from entry to renewal: entered on 15 January, paid on the 26th unless the
  // amount is 0, then changed and due in February. `entered` adds fields at the creation, `change`
  // at the update; it is spread last, so it overrides the old amount. The clock is set back for
  // each loan.
  const paidAndChanged = async (productType: string, amountMinor: number, change: object, entered = {}) => {
    core.setNow('2026-01-15T09:00:00.000Z');
    const loan = { companyId, bankId, productType, currency: 'TRY' } as const;
    const terms = { ...loan, usedAmountMinor: 400_00, ...entered };
    const { id, version } = await owner.call('products.create', { ...terms, maturityDate: '2026-01-26' });
    core.setNow('2026-01-26T09:00:00.000Z');
    const payment = { companyId, productId: id, sourceVersion: version, amountMinor };
    if (amountMinor) await owner.call('payments.pay', { ...payment, paidDate: '2026-01-26' });
    const ofLoan = async () =>
      (await owner.call('products.list', { companyId })).find((one) => one.id === id);
    const paid = { id, version: (await ofLoan())?.version ?? 0 };
    await owner.call('products.update', { ...terms, ...paid, maturityDate: '2026-02-25', ...change });
    return (await ofLoan())?.remaining.value;
  };
  // The calls run one after the other because each is awaited inside the array, which they need
  // since they share the clock. Only the third keeps its amount, so there the payment still
  // counts: 400 − 100 = 300. In the others the new amount is owed in full, with or without a new
  // date of use.
  expect([
    await paidAndChanged('Şirket kredi kartı', 400_00, { usedAmountMinor: 550_00, usedDate: '2026-01-26' }),
    await paidAndChanged('Spot kredi', 100_00, { usedAmountMinor: 300_00 }),
    await paidAndChanged('Spot kredi', 100_00, {}),
    await paidAndChanged('Spot kredi', 0, { usedAmountMinor: 500_00, usedDate: '2026-01-26' }, risk),
    await paidAndChanged('Spot kredi', 0, { usedAmountMinor: 500_00 }, risk),
  ]).toEqual(['550', '300', '300', '500', '500']);
  const { months } = await owner.call('gelirPlani.getir', { companyId, year: 2026 });
  // January keeps what was paid, 400 + 100 + 100 = 600. February holds what the five loans owe
  // now, 550 + 300 + 300 + 500 + 500 = 2150.
  expect(months.slice(0, 3).map((one) => one.payment.value)).toEqual(['600', '2150', '0']);
});

test('a saved consolidation says so once the books of a company come that had none', async () => {
  const { core, owner, books, run } = await testAnalyses();
  const { id: late } = books.company('BORA');
  const earned = [
    ['102', '10'],
    ['600', '', '10'],
  ] as const;
  await run(2025, earned);
  core.shell.picks.push([join(core.shell.documentsDir, 'grup.html')]);
  const params = { yil: '2025', sirketler: 'ADA,BORA' };
  // BORA is named in the report though it has no books yet. The saved report has to remember it,
  // or the analysis that comes later would seem not to concern it.
  await owner.call('rapor.generate', { code: KONSOLIDASYON_REPORT_CODE, params, format: 'html' });
  const outdated = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  expect(await outdated()).toBeNull();
  await run(2025, earned, 12, late);
  expect(await outdated()).toContain('bugün başka tutarlar yazardı');
});

test('a saved consolidation and a saved income plan say that their own records were corrected since', async () => {
  const { core, owner, choice, eliminate } = await analysed(OPEN);
  const [companyId = ''] = choice.companyIds;
  const elimination = await eliminate('120', 100);
  const plan = { companyId, year: 2026, month: 3, revenueMinor: 100 };
  const saved = await owner.call('gelirPlani.kaydet', plan);
  const reports = [
    { code: KONSOLIDASYON_REPORT_CODE, params: { yil: '2025', sirketler: 'ADA,BORA' } },
    { code: GELIR_PLANI_REPORT_CODE, params: { sirket: companyId, yil: '2026' } },
  ];
  // Both reports are saved before anything is corrected, and both must first count as current, so
  // that the later change can only come from the corrections.
  for (const [index, report] of reports.entries()) {
    core.shell.picks.push([join(core.shell.documentsDir, `${index}.html`)]);
    await owner.call('rapor.generate', { ...report, format: 'html' });
  }
  const outdated = async () =>
    (await owner.call('rapor.history', {})).map(({ resultOutdated }) => resultOutdated !== null);
  expect(await outdated()).toEqual([false, false]);
  // The clock moves past the time of saving, so the corrections are later than the reports. Both
  // records are sent back with the id and version they were returned with, which changes them
  // instead of adding new ones.
  core.setNow('2026-01-16T09:00:00.000Z');
  await owner.call('gelirPlani.kaydet', { ...saved, revenueMinor: 200 });
  await owner.call('konsolidasyon.eliminasyonKaydet', { ...elimination, amountMinor: 50 });
  expect(await outdated()).toEqual([true, true]);
});
