/*
 * Drives the audit from end to end through the calls a signed-in owner makes, and checks scores,
 * findings, notices and printed reports. Many tests start from audited, which analyses the books
 * of 2024 and 2025 for one company. Balances in the trial balance tuples are whole lira, while
 * fields ending in Minor are hundredths, so 7_500_000 stands for 75.000,00. Some rows are written
 * straight to the database with a chosen time, to set up states that depend on when something was
 * recorded. Steps within a test build on one another, so their order is part of what is tested.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { monthRange } from '#shared/dates/months.ts';
import {
  AUDIT_ACTION_PLAN_REPORT_CODE,
  AUDIT_LETTER_REPORT_CODE,
  AUDIT_REPLY_REPORT_CODE,
  AUDIT_REPORT_CODE,
  TAX_RISK_REPORT_CODE,
  UYUM_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { insertRows } from '../../db/record-table.ts';
import { accountBalances, declarations, ledgerBatches, ledgerEntries } from '../../db/schema/index.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { addBankStatement } from '../../testing/test-bank-statement.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { reportText } from '../../testing/test-reports.ts';
import { bankaDegerleri, coverageOf } from './inputs/system-values.ts';

/**
 * Debit comes second and credit third. Both sides add up to 1.210.000. Sales of 900.000 less costs
 * of 720.000 leave a profit of 180.000, a gross margin of 0.2; tests below rely on these figures.
 */
const YEAR: TestBalance[] = [
  ['100', '260000'],
  ['102', '140000'],
  ['153', '90000'],
  ['320', '', '70000'],
  ['331', '', '130000'],
  ['500', '', '110000'],
  ['600', '', '900000'],
  ['621', '720000'],
];
/**
 * Both sides add up to 560.000. Capital of 60.000 and the profit of 40.000 give the equity of
 * 100.000 with which the following year opens; sales grow from 500.000 here to 900.000.
 */
const YEAR_BEFORE: TestBalance[] = [
  ['102', '45000'],
  ['153', '55000'],
  ['500', '', '60000'],
  ['600', '', '500000'],
  ['621', '460000'],
];

/**
 * Analyses 2024 before 2025, so the later year is the latest run for calls that name none. The
 * repo writes rows as the system user at the start of 2026.
 */
async function audited() {
  const made = await testAnalyses();
  const { core, owner, companyId, run } = made;
  await run(2024, YEAR_BEFORE);
  const { periodId } = await run(2025, YEAR);
  const repo = { db: core.database.db, now: '2026-01-01T00:00:00.000Z', userId: null, username: 'sistem' };
  // Asks for the overview anew on each call, so it shows the effect of whatever was recorded just
  // before.
  const finding = async (code: string) =>
    (await owner.call('denetim.ozet', { companyId })).result.findings.find((each) => each.code === code);
  return { ...made, periodId, repo, finding };
}

test('a saved analysis writes its findings, freezes once and stays as it was', async () => {
  const { core, owner, companyId, run, repo } = await audited();
  // With the trial balances alone, neither score can be given yet.
  expect(await owner.call('denetim.analiz', { companyId })).toMatchObject({ vdkScore: null, gibScore: null });
  const slot = { companyId, periodLabel: '2025' };
  // Twelve months of 75.000,00 make 900.000,00, the sales on account 600. Each month has 15.000,00
  // of calculated VAT less 12.000,00 deductible, which leaves 3.000,00 to pay, so the typed
  // returns agree with the books and with themselves.
  const months = monthRange('2025-01', '2025-12').map((month) => ({
    month,
    matrahMinor: 7_500_000,
    hesaplananMinor: 1_500_000,
    indirilecekMinor: 1_200_000,
    odenecekMinor: 300_000,
    devredenMinor: 0,
  }));
  await owner.call('denetim.yanitKaydet', { ...slot, kind: 'kdv_beyan', payload: { months } });
  await owner.call('denetim.yanitKaydet', {
    ...slot,
    kind: 'tedarikci',
    payload: { rows: [{ name: 'Demir', purchaseMinor: 81_000_000 }] },
  });
  const { id, version, ...saved } = await owner.call('denetim.analiz', { companyId });
  // The VAT months and the supplier now give enough scenarios for both scores, where the first
  // save had null.
  expect(saved).toMatchObject({ vdkScore: expect.any(String), gibScore: expect.any(String) });
  const titles = async () =>
    (await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] })).items.map(
      ({ title }) => title,
    );
  expect(await titles()).toContain('Kasa bakiyesi satışlara göre yüksek');
  const freeze = { id, version, reason: 'Yazı geldi' };
  await owner.call('denetim.dondur', freeze);
  // The same request again fails on the frozen state and not on its outdated version, which is the
  // message a user can act on.
  await expect(owner.call('denetim.dondur', freeze)).rejects.toThrow('zaten dondurulmuş');

  // Gives the notes on saved audits whose inputs have changed since; an empty list means that none
  // is outdated.
  const outdated = async () => (await owner.call('bulgu.ozet', { companyId })).eskiyenDenetimler;
  const estimate = {
    kind: 'kdv1',
    periodLabel: '2025-05',
    source: 'turetilmis',
    status: 'turetilmis',
  } as const;
  // A return derived by the program and not filed, recorded for a month inside the audited year.
  // It must not make the audit look outdated.
  saveWithHistory(declarations, { ...estimate, companyId }, { ...repo, now: '2026-01-15T09:00:30.000Z' });
  core.setNow('2026-01-15T09:01:00.000Z');
  // The next year's books say nothing of the audited one.
  const { id: nextRun } = await run(
    2026,
    [
      ['102', '1'],
      ['500', '', '1'],
    ],
    3,
  );
  // A draft for January 2026 lies outside the audited year as well.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-01',
    status: 'taslak',
    totals: {},
  });
  // Three changes have been made by now: the derived estimate, the books of 2026 and the draft for
  // 2026. None of them counts.
  expect(await outdated()).toEqual([]);
  // The 2026 run is taken back, so that the later calls without a run or period do not meet its
  // books.
  await owner.call('analiz.geriCek', { runId: nextRun, version: 1, reason: 'Deneme' });
  await owner.call('uyum.iliskiliTarafEkle', {
    companyId,
    accountCode: '320.01',
    label: 'Demir',
    relation: 'ortak',
    expenseEffect: 'bilinmiyor',
  });
  // The mark on a related party does concern the audited year, and the note names that source.
  expect(await outdated()).toEqual([expect.stringContaining('(İlişkili taraf işaretleri)')]);
  const balance = { companyId, currency: 'TRY', totalMinor: 1 };
  const later = { ...repo, now: '2026-01-15T09:00:30.000Z' };
  saveWithHistory(accountBalances, { ...balance, balanceDate: '2026-01-02' }, later);
  // A bank balance of 2 January 2026 is past the year's end, so the note stays as it was.
  expect(await outdated()).toEqual([expect.stringContaining('(İlişkili taraf işaretleri)')]);
  saveWithHistory(accountBalances, { ...balance, balanceDate: '2025-12-31' }, later);
  // The same balance dated on the last day of the year counts, and both sources are now named in
  // one note.
  expect(await outdated()).toEqual([expect.stringContaining('(Banka bakiyeleri, İlişkili taraf')]);
  // Dropping the first two rows and putting 400.000 on account 102 moves the cash of 260.000 into
  // the bank. The sheet still balances, but the ground for the cash finding is gone.
  const wrong = await run(2025, [['102', '400000'], ...YEAR.slice(2)]);
  expect(await outdated()).toEqual([expect.stringMatching(/girdileri o günden sonra değişti .*Mizan/)]);
  const ofWrong = await owner.call('denetim.analiz', { companyId });
  // Of the two audits made on these books, one is frozen and the next is left merely saved. The
  // difference between them is checked after the analysis is withdrawn.
  await owner.call('denetim.dondur', { ...freeze, id: ofWrong.id });
  await owner.call('denetim.analiz', { companyId });
  // The cash finding has gone with the cash balance, while the line below makes sure that the list
  // was not simply emptied.
  expect(await titles()).not.toContain('Kasa bakiyesi satışlara göre yüksek');
  expect(await titles()).not.toEqual([]);
  await owner.call('analiz.geriCek', { runId: wrong.id, version: 1, reason: 'Yanlış mizan' });
  // With the analysis taken back, the findings that rested on it go too, even those of the frozen
  // audit.
  expect(await titles()).toEqual([]);
  // What was shown to an inspector is kept; what was only saved goes with its analysis.
  const kept = await owner.call('denetim.gecmis', { companyId });
  // The clock was moved to 09:01, so this comparison of ISO texts picks the audits saved after
  // that and skips the first one. The frozen audit is the one left.
  expect(kept.flatMap((saved) => (saved.createdAt > '2026-01-15T09:01' ? saved.id : []))).toEqual([
    ofWrong.id,
  ]);
  // The first audit still prints its cash of 260.000,00, although other books have been analysed
  // and withdrawn since. The guide is switched on by rehber, which is why its heading for letters
  // is expected.
  const text = await reportText(owner, AUDIT_REPORT_CODE, { sirket: companyId, kayit: id, rehber: true });
  for (const words of ['Dondurulmuş kayıt', 'Kasa 260.000,00', 'Yazı gelirse ne yapmalı'])
    expect(text).toContain(words);
  // The two signal reports are asked for without a run, and both must show the cash signal again.
  const manager = await reportText(owner, TAX_RISK_REPORT_CODE, { sirket: companyId });
  for (const words of ['1 Yüksek Kasa bakiyesi satışlara göre yüksek', 'Genel dikkat düzeyi'])
    expect(manager).toContain(words);
  const file = await reportText(owner, UYUM_REPORT_CODE, { sirket: companyId });
  for (const words of ['1 Yüksek Kasa bakiyesi satışlara göre yüksek', 'Belge kontrol listesi'])
    expect(file).toContain(words);
});

// Closing the books empties the income accounts, so what was judged from sales can no longer be
// computed. That must not be taken as a sign that the problem was solved.
test('what was found in open books stays open when the closed ones are analysed', async () => {
  const { owner, companyId, run } = await testAnalyses();
  // Replaces the books of 2025, saves an audit and returns the sorted titles, so that two states
  // can be compared as lists.
  const found = async (...result: TestBalance[]) => {
    await run(2025, [['100', '400000'], ['500', '', '480000'], ...result]);
    await owner.call('denetim.analiz', { companyId });
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk', 'oran'] });
    return items.map(({ title }) => title).sort();
  };
  // Open books: sales of 900.000 against costs of 980.000, a loss of 80.000. Debit and credit both
  // come to 1.380.000.
  const ofOpen = await found(['600', '', '900000'], ['621', '980000']);
  expect(ofOpen).toEqual(
    expect.arrayContaining(['Kasa bakiyesi satışlara göre yüksek', 'Net Kâr Marjı: "Kritik" bant']),
  );
  // Closed books: the same loss of 80.000 now stands on 591 and sales are gone. The findings have
  // to be exactly those of the open books.
  expect(await found(['591', '80000'])).toEqual(ofOpen);
});

test('an audit of books that were replaced since finds nothing in those of today', async () => {
  const { owner, companyId, run } = await audited();
  const found = async (analysisRunId?: string) => {
    // Without an argument the latest run is audited; with one, the run it names, even if newer
    // books have replaced it.
    await owner.call('denetim.analiz', { companyId, analysisRunId });
    return (await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] })).total;
  };
  const { id: wrong } = await run(2025, YEAR);
  // The newer books hold no cash, so the cash finding of the replaced ones must not come back.
  await run(2025, [['102', '400000'], ...YEAR.slice(2)]);
  // The second audit is saved on the replaced run. saveRun keeps it but writes no findings,
  // because that run no longer speaks for the period.
  expect([await found(), await found(wrong)]).toEqual([0, 0]);
});

test('a saved audit prints that its inputs have changed since, as its screen says', async () => {
  const { core, owner, companyId, run } = await audited();
  await run(2025, YEAR);
  const { id: kayit } = await owner.call('denetim.analiz', { companyId });
  const report = () => reportText(owner, AUDIT_REPORT_CODE, { sirket: companyId, kayit });
  // Checked before the change as well, so that the words expected below are known to come from the
  // change.
  expect(await report()).not.toContain('güncellendi');
  // Moves the clock to the next day, so that the related party is recorded clearly after the audit
  // was saved.
  core.setNow('2026-01-16T09:00:00.000Z');
  const party = { accountCode: '320.01', label: 'Demir', relation: 'ortak', expenseEffect: 'var' } as const;
  await owner.call('uyum.iliskiliTarafEkle', { companyId, ...party });
  expect(await report()).toContain('şu kaynaklar güncellendi: İlişkili taraf işaretleri');
});

// The request carries both a saved audit and a newer run. The saved audit has to win in the text
// and in the proposed file name.
test('the paper of a saved audit is of its own year, whichever analysis came since', async () => {
  const { core, owner, companyId, run } = await audited();
  const { id: kayit } = await owner.call('denetim.analiz', { companyId });
  core.setNow('2026-04-15T09:00:00.000Z');
  // The third argument stops the books at March, which is why the latest period ends on
  // 31.03.2026.
  const { id: calistirma } = await run(2026, YEAR, 3);
  const params = { sirket: companyId, kayit, calistirma };
  expect(await reportText(owner, AUDIT_REPORT_CODE, params)).toContain('Dönem sonu: 31.12.2025');
  await owner.call('rapor.generate', { code: AUDIT_REPORT_CODE, params, format: 'docx' });
  expect(core.shell.asked.files.at(-1)?.defaultPath).not.toContain('2026 (3');
  // Without kayit the same report follows the latest analysis, which shows that the saved audit
  // was what held it to 2025.
  expect(await reportText(owner, AUDIT_REPORT_CODE, { sirket: companyId })).toContain(
    'Dönem sonu: 31.03.2026',
  );
});

// 2023 has no analysis, and falling back to the run of 2025 would store that year's figures under
// the wrong period. The saved audit has a null run and no score instead.
test('a period without a run is saved as itself, not as the latest run', async () => {
  const { owner, companyId, books } = await audited();
  const scope = { companyId, periodId: books.period(companyId, 2023, 12).id };
  expect((await owner.call('denetim.girdiler', scope)).periodLabel).toBe('2023');
  expect(await owner.call('denetim.analiz', scope)).toMatchObject({ analysisRunId: null, vdkScore: null });
});

test("a year's levels are compared with its own last audit, not with another year's", async () => {
  const { core, owner, companyId, periodId, books } = await audited();
  const { id } = await owner.call('denetim.analiz', { companyId, periodId });
  // The audit of 2024 is saved later than that of 2025, so picking the newest audit regardless of
  // its year would give the wrong id for the 2025 period.
  core.setNow('2026-02-01T09:00:00.000Z');
  const other = await owner.call('denetim.analiz', {
    companyId,
    periodId: books.period(companyId, 2024, 12).id,
  });
  const previousOf = async (scope: object) =>
    (await owner.call('denetim.ozet', { companyId, ...scope })).previous?.id;
  expect([await previousOf({ periodId }), await previousOf({ kayitId: other.id })]).toEqual([id, id]);
});

test('sums that were typed for a year are not those of its first months', async () => {
  const { owner, companyId, run } = await audited();
  // These books of 2025 reach only to March, while the answer below is first typed for the whole
  // year.
  const scope = { companyId, analysisRunId: (await run(2025, YEAR, 3)).id };
  const answer = { companyId, kind: 'banka_pos' as const, payload: { nakitSatisMinor: 45_000_000 } };
  const share = async () => {
    const { findings } = (await owner.call('denetim.ozet', scope)).result;
    return findings.find(({ code }) => code === 'SAT_NAKIT_PAYI')?.value.value;
  };
  await owner.call('denetim.yanitKaydet', { ...answer, periodLabel: '2025' });
  // A yearly sum set against three months of sales would give a false share, so no value is
  // computed.
  expect(await share()).toBeNull();
  const { partLabel } = await owner.call('denetim.girdiler', scope);
  await owner.call('denetim.yanitKaydet', { ...answer, periodLabel: partLabel ?? '' });
  // Typed under the label of the part year, 450.000,00 of cash sales against sales of 900.000 give
  // 0.5.
  expect(await share()).toBe('0.5');
});

test("a year's margin is not held against the sector's of a later year", async () => {
  const { owner, companyId, finding } = await audited();
  const entry = { companyId, metricCode: 'BRUT_MARJ', source: 'Sektör raporu' };
  const gapWith = async (year: number, average: string) => {
    await owner.call('analizGelismis.sektorEkle', { ...entry, year, average });
    return (await finding('SEK_BRUT_MARJ'))?.value.value;
  };
  // The books have a margin of 0.2. An average for 2026 is later than the audited year and is not
  // used, so the value is null; the one for 2025 equals the margin and the gap is 0.
  expect([await gapWith(2026, '0.8'), await gapWith(2025, '0.2')]).toEqual([null, '0']);
});

test('the balance of one of two bank accounts is not held against account 102', async () => {
  const { owner, companyId, repo, finding } = await audited();
  const { id: bankId } = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey' });
  const account = { companyId, bankId, currency: 'TRY' };
  // Returns the value after the account is opened but before its balance is entered, and again
  // afterwards.
  const gapWith = async (label: string, totalMinor: number) => {
    const { id: bankAccountId } = await owner.call('bankAccounts.create', { ...account, label });
    const before = (await finding('HA_BANKA_FIILI'))?.value.value;
    const balance = { ...account, bankAccountId, balanceDate: '2025-12-31', totalMinor };
    saveWithHistory(accountBalances, balance, repo);
    return [before, (await finding('HA_BANKA_FIILI'))?.value.value];
  };
  // A bank account without a balance leaves nothing to compare. Once 140.000,00 is entered it
  // meets the 140.000 on account 102, and the gap is 0.
  expect(await gapWith('Ticari', 140_000_00)).toEqual([null, '0']);
  // Opening a second account makes the total incomplete again, hence null. An entered balance of
  // zero is a known balance and completes it: 140.000 and 0 still match the books.
  expect(await gapWith('Maaş', 0)).toEqual([null, '0']);
});

test("a quarter's ledger doesn't tell the year's purchases; the year's tells what a quarter ends with", async () => {
  const { owner, companyId, periodId, repo, books } = await audited();
  // Writes one batch with a single credit entry. The batch always runs to the end of 2025, and its
  // start decides how much of the year it covers.
  const ledger = (of: string, periodStart: string, accountCode: string, creditMinor: number) => {
    const batch = { companyId, periodId: of, kind: 'muavin', periodStart, periodEnd: '2025-12-31' } as const;
    const { id: batchId } = saveWithHistory(ledgerBatches, batch, repo);
    const entry = { batchId, rowNo: 1, txDate: periodStart, accountCode, description: 'Fatura' };
    insertRows(repo.db, ledgerEntries, [{ ...entry, debitMinor: 0, creditMinor }]);
  };
  const inputsOf = (period: string) => owner.call('denetim.girdiler', { companyId, periodId: period });
  const last = books.periodOfDays(companyId, '2025-10-01', '2025-12-31').id;
  ledger(last, '2025-10-01', '320.01', 1000);
  expect((await inputsOf(last)).suppliers.total).toBe(1);
  // The ledger of the last quarter names one supplier, which is right for that quarter. For the
  // whole year it would understate purchases, so the year shows none.
  expect((await inputsOf(periodId)).suppliers.total).toBe(0);
  ledger(periodId, '2025-02-01', '331.01', 3000);
  // The second quarter has no ledger of its own. The loan of 3000 booked in February in the year's
  // ledger is still owed at the end of June, so it appears there.
  const second = await inputsOf(books.periodOfDays(companyId, '2025-04-01', '2025-06-30').id);
  expect(second.relatedParties.rows).toMatchObject([{ amountMinor: 3000 }]);
  // A long ledger comes in files for groups of accounts, and all of them count.
  ledger(periodId, '2025-02-01', '320.02', 500);
  const { suppliers, relatedParties } = await inputsOf(periodId);
  expect([suppliers.total, relatedParties.total]).toEqual([2, 1]);
});

test('a counterparty is one under whichever separators two programs write his code', async () => {
  const { owner, companyId, periodId, repo } = await audited();
  // Each call is one file covering half of the year, with its rows given as account code, debit
  // and credit.
  const ledger = (
    day: string,
    periodEnd: string,
    ...rows: [code: string, debit: number, credit: number][]
  ) => {
    const batch = { companyId, periodId, kind: 'muavin', periodStart: day, periodEnd } as const;
    const { id: batchId } = saveWithHistory(ledgerBatches, batch, repo);
    const entries = rows.map(([accountCode, debitMinor, creditMinor], rowNo) => ({
      batchId,
      rowNo,
      txDate: day,
      description: 'Fatura',
      accountCode,
      debitMinor,
      creditMinor,
    }));
    insertRows(repo.db, ledgerEntries, entries);
  };
  ledger('2025-01-01', '2025-06-30', ['320.01', 0, 300], ['332.01', 0, 900]);
  // The second file writes the codes with a space instead of a dot. Purchases of 300 and 200 have
  // to meet under one supplier as 500.
  ledger('2025-07-01', '2025-12-31', ['320 01', 0, 200], ['332 01', 900, 0]);
  const { suppliers, relatedParties } = await owner.call('denetim.girdiler', { companyId });
  expect(suppliers.rows).toMatchObject([{ purchaseMinor: 500 }]);
  // What was borrowed in spring was paid back in summer.
  expect(relatedParties.rows).toEqual([]);
});

test('a partner whose balance each file of the year carries forward is owed it once', async () => {
  const { core, owner, companyId } = await audited();
  // The first file opens with 1.000,00 and adds 100,00. The second carries the resulting 1.100,00
  // forward and adds another 100,00.
  for (const [from, to, carried] of [
    ['01.01.2025', '30.06.2025', '1.000,00'],
    ['01.07.2025', '31.12.2025', '1.100,00'],
  ])
    await importLedger(core, companyId, [
      'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
      `${from};1;331.01;Ortak;Devir;;${carried}`,
      `${from};1;120.01;Çelik;Devir;5,00;`,
      `${to};2;331.01;Ortak;Borç alındı;;100,00`,
      `${to};3;120.01;Çelik;Satış;5,00;`,
    ]);
  const { relatedParties } = await owner.call('denetim.girdiler', { companyId });
  // Counting both opening rows would give 2.300,00. What is really owed is 1.000,00 plus twice
  // 100,00, so 1.200,00.
  expect(relatedParties.rows).toMatchObject([{ amountMinor: 1_200_00 }]);
});

test('filed returns beat typed months, a quarter counts once, and a difference becomes a finding', async () => {
  const { owner, companyId, repo, finding } = await audited();
  // A quarterly return of 300.000,00, a monthly one of 60.000,00 for April, and a derived row for
  // May with an amount of 1 that would show at once if it were used.
  for (const [periodLabel, matrahMinor, source] of [
    ['2025-Q1', 30_000_000, 'elle'],
    ['2025-04', 6_000_000, 'elle'],
    ['2025-05', 1, 'turetilmis'],
  ] as const)
    saveWithHistory(
      declarations,
      {
        companyId,
        kind: 'kdv1',
        periodLabel,
        source,
        status: 'verildi',
        totalsJson: JSON.stringify({ matrahMinor }),
      },
      repo,
    );
  // Typed months of 50.000,00 each. February falls inside the filed quarter and April has its own
  // return, so both meet filed figures.
  const months = ['02', '04', '05', '06', '07', '08', '09', '10', '11', '12'].map((month) => ({
    month: `2025-${month}`,
    matrahMinor: 5_000_000,
  }));
  const answer = { companyId, periodLabel: '2025', kind: 'kdv_beyan' as const, payload: { months } };
  await owner.call('denetim.yanitKaydet', answer);
  // The answer exists by now and the repeated request carries no version, so it is refused instead
  // of overwriting the first.
  await expect(owner.call('denetim.yanitKaydet', answer)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  // The quarter gives 300.000, April its filed 60.000, and May to December eight typed months of
  // 50.000, together 760.000. Neither February nor the derived May adds to it.
  expect((await finding('KDV_MATRAH_HASILAT'))?.reason).toContain('KDV matrahı 760.000,00');
  await owner.call('denetim.analiz', { companyId });
  const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['veri_kalitesi'] });
  // April is the single difference reported: 50.000,00 was typed and 60.000,00 filed.
  expect(items.filter(({ subType }) => subType === 'girdi_farki')).toMatchObject([
    { description: expect.stringContaining('2025-04 KDV özetinde matrah') },
  ]);
});

test('typed income tax returns are held against the books, and a correction that lowers tax is counted', async () => {
  const { owner, companyId, finding } = await audited();
  const file = (kind: 'kurumlar' | 'gecici' | 'kdv1', periodLabel: string, totals: Record<string, number>) =>
    owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals });
  // Before any return is entered both findings lack data, so the levels below are the work of the
  // returns.
  expect([(await finding('HB_TICARI_KAR'))?.level, (await finding('DV_KDV_AZALTAN'))?.level]).toEqual([
    'eksik',
    'eksik',
  ]);
  // The return declares a commercial profit of 100.000,00, while the books show 180.000.
  await file('kurumlar', '2025', { ticariKarMinor: 10_000_000, matrahMinor: 60_000_000 });
  await file('gecici', '2025-Q3', { matrahMinor: 70_000_000 });
  await file('gecici', '2025-Q4', { matrahMinor: 80_000_000 });
  // Three filings for the same month: the first correction lowers the tax from 500 to 300, the
  // second raises it to 400. One of them lowers tax, so the value below is 1.
  await file('kdv1', '2025-03', { odenecekMinor: 500 });
  await file('kdv1', '2025-03', { odenecekMinor: 300 });
  await file('kdv1', '2025-03', { odenecekMinor: 400 });
  expect((await finding('HB_TICARI_KAR'))?.level).toBe('yuksek');
  // The last provisional base is 800.000,00 and the annual one 600.000,00. The drop of 200.000
  // over 800.000 is 0.25; the third quarter's 700.000 plays no part.
  expect((await finding('HB_GECICI_YILLIK'))?.value.value).toBe('0.25');
  expect((await finding('DV_KDV_AZALTAN'))?.value.value).toBe('1');
  // A lower base in the annual return than in a provisional one is not a correction, and no loss
  // was entered, so these two still lack data.
  for (const code of ['HB_ZARAR_MAHSUP', 'DV_KAR_AZALTAN'])
    expect((await finding(code))?.level).toBe('eksik');
  // Filing the third quarter again with 600.000,00 instead of 700.000,00 is a correction that
  // lowers the base, and it is counted.
  await file('gecici', '2025-Q3', { matrahMinor: 60_000_000 });
  expect((await finding('DV_KAR_AZALTAN'))?.value.value).toBe('1');
});

test.each([
  ['that earned what was declared', 1_000, null],
  ['that earned more since', 1_300, 'gelir tablosunda 1.300,00 ₺ (590'],
])(
  'closed books %s are held against the annual return though nobody has saved an audit',
  async (_, profit, told) => {
    const { core, owner, companyId, run } = await testAnalyses({ turetme: true });
    // A quarter of the profit goes to tax on 370 and the rest to 590. For 1.300 that is 325 and
    // 975, which with the capital of 5.000 match the 6.300 on account 102.
    const tax = profit / 4;
    const { periodId } = await run(2025, [
      ['102', `${5_000 + profit}`],
      ['500', '', '5000'],
      ['370', '', `${tax}`],
      ['590', '', `${profit - tax}`],
    ]);
    const filed = { companyId, kind: 'kurumlar', periodLabel: '2025', periodId, status: 'verildi' } as const;
    // Declares a profit of 1.000,00, equal to the books in the first case and 300,00 short of them
    // in the second.
    await owner.call('beyanname.kaydet', {
      ...filed,
      totals: { ticariKarMinor: 1_000_00, matrahMinor: 1_000_00 },
    });
    // The finding is written by the derivation queue and not by the call above, so the test waits
    // until the queue is empty before it reads.
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const { items } = await owner.call('bulgu.liste', { companyId, sourceTypes: ['denetim_vdk'] });
    const found = items.filter(({ title }) => title.startsWith('Beyannamedeki ticari kâr'));
    // Equal figures must leave no finding at all. In the other case the text gives 1.300,00, the
    // profit before the tax on 370 is taken off, not the 975 on account 590.
    expect(found.map(({ description }) => description)).toEqual(told ? [expect.stringContaining(told)] : []);
  },
);

test.each([
  ['profit', 'ticariKarMinor'],
  ['base', 'matrahMinor'],
])('the %s of a provisional return is held against the books of its months', async (_, key) => {
  const { owner, companyId, run } = await testAnalyses();
  // The books end in June, so the return for the second quarter covers the same months.
  await run(2025, YEAR, 6);
  // Files the return with the amount in either the profit or the base field, and reads back the
  // level with its reason.
  const levelOf = async (minor: number) => {
    const filed = { companyId, kind: 'gecici', periodLabel: '2025-Q2', status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { [key]: minor } });
    const { result } = await owner.call('denetim.ozet', { companyId });
    const found = result.findings.find(({ code }) => code === 'HB_TICARI_KAR');
    return [found?.level, found?.reason];
  };
  const [level, reason] = await levelOf(1_000_000);
  expect(level).toBe('yuksek');
  // Takes the profit of the books from the printed reason and turns it into minor units:
  // "180.000,00" loses its dots and its comma and becomes 18000000.
  const booked = /gelir tablosunda ([\d.,]+)/
    .exec(reason ?? '')?.[1]
    ?.replace(/\./g, '')
    .replace(',', '');
  // Declaring exactly what the books show brings the level down to low, so the high level before
  // came from the difference and not from the mere presence of a return.
  expect((await levelOf(Number(booked)))[0]).toBe('dusuk');
});

test('the growth of two years is neither a ratio nor a risk of one', async () => {
  const { owner, companyId, run } = await testAnalyses({ now: '2027-01-15T09:00:00.000Z' });
  // Analyses an earlier year and then 2026, and reads the growth from the ratio list and from the
  // audit, which must agree.
  const growthOver = async (year: number) => {
    await run(year, YEAR_BEFORE);
    const { id: runId } = await run(2026, YEAR);
    const { ratios } = await owner.call('analiz.oranlar', { runId });
    const { result } = await owner.call('denetim.ozet', { companyId });
    return [
      ratios.find(({ code }) => code === 'SATIS_BUYUME')?.value.value,
      result.findings.find(({ code }) => code === 'KSF_HACIM_ARTIS')?.value.value,
    ];
  };
  // With 2024 the year in between is missing, and a growth over two years is not passed off as
  // that of one.
  expect(await growthOver(2024)).toEqual([null, null]);
  // Once 2025 is there, sales rise from 500.000 to 900.000, which is 0.8 in both places.
  expect(await growthOver(2025)).toEqual(['0.8', '0.8']);
});

test('VAT that a month carries on is deducted once in the year', async () => {
  const { companyId, repo, finding } = await audited();
  for (const [index, periodLabel] of monthRange('2025-01', '2025-12').entries()) {
    // What is left over grows by 30.000,00 a month. In February, 30.000 is carried in, 150.000 is
    // deductible against 90.000 calculated, and 60.000 is carried on.
    const [carried, left] = [index * 3_000_000, (index + 1) * 3_000_000];
    const totals = {
      hesaplananMinor: 9_000_000,
      indirilecekMinor: 12_000_000 + carried,
      devredenMinor: left,
    };
    const kind = { kind: 'kdv1', source: 'elle', status: 'verildi' } as const;
    saveWithHistory(
      declarations,
      { companyId, ...kind, periodLabel, totalsJson: JSON.stringify(totals) },
      repo,
    );
  }
  // New deductible VAT is 120.000 a month against 90.000 calculated, which gives 1.333333 for the
  // year. Adding up the deductible totals as filed would count the carried amounts over and over.
  expect((await finding('KDV_INDIRIM_ORANI'))?.value.value).toBe('1.333333');
  // A return that carries VAT on leaves none to pay.
  expect((await finding('HA_SEMBOLIK_KDV'))?.value.value).toBe('0');
  const paid = {
    companyId,
    kind: 'kdv1',
    source: 'elle',
    status: 'verildi',
    periodLabel: '2026-01',
  } as const;
  // The return of January 2026 ends the carry, but it belongs to the next year, so the count for
  // 2025 remains 12.
  saveWithHistory(declarations, { ...paid, totalsJson: JSON.stringify({ devredenMinor: 0 }) }, repo);
  expect((await finding('HA_DEVREDEN_SURE'))?.value.value).toBe('12');
});

test('the ledger gives suppliers and partners; a mark survives the next import', async () => {
  const { owner, companyId, periodId, repo, finding } = await audited();
  // Stores a ledger in which just the invoice amount of 320.01 differs between imports; the time
  // passed in makes the second one the later.
  const imported = (purchaseMinor: number, now: string) => {
    const { id: batchId } = saveWithHistory(
      ledgerBatches,
      { companyId, periodId, kind: 'muavin' },
      { ...repo, now },
    );
    // Opening and closing slips and the currency revaluation are not purchases. The June entry on
    // 320.02 contains the word for opening too, but it is an ordinary purchase and has to count.
    const entries = [
      ['320.01', 'AÇILIŞ FİŞİ', 999_000],
      ['320.01', 'Fatura', purchaseMinor],
      ['320.01', '1. dönem kur değerlemesi', 55_000],
      ['320.02', 'Mağaza açılış organizasyonu', 6000, '2025-06-01'],
      ['331.01', 'Devir', 13_000_000],
      ['331.01', 'KAPANIŞ FİŞİ', 77, '2025-06-01'],
    ] as const;
    insertRows(
      repo.db,
      ledgerEntries,
      entries.map(([accountCode, description, creditMinor, txDate = '2025-03-01'], rowNo) => ({
        batchId,
        rowNo,
        txDate,
        accountCode,
        description,
        debitMinor: 0,
        creditMinor,
      })),
    );
  };
  imported(2000, '2026-01-02T00:00:00.000Z');
  // Nobody has yet said whether a supplier has negative findings, so the level is missing and not
  // low.
  expect((await finding('KRG_TED_OLUMSUZ'))?.level).toBe('eksik');
  // 130.000 against an opening equity of 100.000, counted once.
  expect((await finding('OS_KAT'))?.value.value).toBe('1.3');
  const { suppliers, relatedParties } = await owner.call('denetim.girdiler', { companyId });
  expect(relatedParties.rows).toMatchObject([{ amountMinor: 13_000_000 }]);
  // Leaves out the first row and marks what remains, which is 320.01 with its 2000 against the
  // 6000 of 320.02.
  const rows = suppliers.rows.slice(1).map((row) => ({ ...row, negativeFinding: 'evet' as const }));
  await owner.call('denetim.yanitKaydet', {
    companyId,
    periodLabel: '2025',
    kind: 'tedarikci',
    payload: { rows },
  });
  imported(4000, '2026-01-03T00:00:00.000Z');
  // After the second import 320.01 stands at 4000 and 320.02 at 6000. The mark has stayed on
  // 320.01, so its share is 4000 of 10.000, or 0.4.
  expect(await finding('KRG_TED_OLUMSUZ')).toMatchObject({ level: 'yuksek', value: { value: '0.4' } });
});

test('a letter with weeks left is as grave in its file as in the audit', async () => {
  const { owner, companyId, finding } = await audited();
  // Today is 15 January 2026 in this test, so 25 days are left until the due date.
  const payload = {
    kind: 'izaha_davet',
    subject: 'Kasa',
    receivedOn: '2026-01-10',
    dueOn: '2026-02-09',
  } as const;
  const { id } = await owner.call('denetim.yanitKaydet', {
    companyId,
    periodLabel: '2025',
    kind: 'yazi',
    payload,
  });
  expect((await finding('IZ_ACIK_YAZI'))?.level).toBe('orta');
  // The letter's own report must count it as one medium item, in line with the level that the
  // audit gives.
  expect(await reportText(owner, AUDIT_LETTER_REPORT_CODE, { sirket: companyId, yazi: id })).toContain(
    '1 dikkat maddesi var (1 orta)',
  );
});

test('letters of any year count until they are closed; an action is overdue only while open', async () => {
  const { core, owner, companyId, finding } = await audited();
  // The letter was due on 1 June 2023, long before the audited year. On 15 January 2026 that is
  // 959 days ago, the number expected in the report.
  const payload = {
    kind: 'izaha_davet',
    subject: 'Kasa',
    receivedOn: '2023-05-02',
    dueOn: '2023-06-01',
    checklist: { K1: { note: 'Kasa 31.12.2022 tarihinde sayıldı.' } },
  } as const;
  // Keeps the notices about letters and drops any others, so that unrelated notices cannot disturb
  // the comparison.
  const notices = async () =>
    (await owner.call('bildirim.list', {})).items.flatMap(({ title }) =>
      title.includes('yazı') ? title : [],
    );
  const letter = { companyId, periodLabel: '2023', kind: 'yazi', payload } as const;
  const { id, version } = await owner.call('denetim.yanitKaydet', letter);
  expect((await finding('IZ_ACIK_YAZI'))?.valueText).toBe('Süre geçti');
  expect(await reportText(owner, AUDIT_LETTER_REPORT_CODE, { sirket: companyId, yazi: id })).toMatch(
    /İzaha davet yazısı yanıt bekliyor: son günü 959 gün geçti.*02\.05\.2023 tarihinde tebliğ edilen yazınızda “Kasa”/,
  );
  expect(await notices()).toEqual([expect.stringContaining('izaha davet yazısı yanıt bekliyor')]);
  const reply = await reportText(owner, AUDIT_REPLY_REPORT_CODE, { sirket: companyId, yazi: id });
  // The note from the checklist goes into the reply, but its key, thresholds and the program's own
  // disclaimers must not, since the reply is addressed to someone outside.
  expect(reply).toContain('Kasa 31.12.2022 tarihinde sayıldı.');
  expect(reply).not.toMatch(/K1|Eşik|karar desteği|DENETIM/);
  const params = { sirket: companyId, yazi: id };
  const replyForm = (await owner.call('rapor.catalog', {})).find(
    ({ code }) => code === AUDIT_REPLY_REPORT_CODE,
  );
  // The catalogue offers the stored letter as a choice for the yazi parameter.
  expect(replyForm?.params.find(({ key }) => key === 'yazi')?.options).toMatchObject([{ value: id }]);
  await owner.call('rapor.generate', { code: AUDIT_REPLY_REPORT_CODE, params, format: 'docx' });
  expect(core.shell.asked.files.at(-1)?.defaultPath).toContain('Yanıt yazısı Kasa_');
  // Saving with the id and version changes the existing letter instead of adding another.
  await owner.call('denetim.yanitKaydet', {
    ...letter,
    id,
    version,
    payload: { ...payload, status: 'kapandi' },
  });
  // Closing the letter lowers the level and takes away its notice, although the due date is still
  // in the past.
  expect((await finding('IZ_ACIK_YAZI'))?.level).toBe('dusuk');
  expect(await notices()).toEqual([]);
  // The file shows what the books of the year tell that the letter asks about.
  const analysisIn = async () =>
    /\d{4} · sürüm \d( \(.*?\))?/.exec(await reportText(owner, AUDIT_LETTER_REPORT_CODE, params))?.[0];
  // 2023 was never analysed, so the file shows the run of 2025 and says so.
  expect(await analysisIn()).toBe('2025 · sürüm 1 (2023 yılının analizi yok)');
  // The letter was saved once more in between, hence version + 1. Moving it to 2024 makes the file
  // use the analysis of that year without any remark.
  await owner.call('denetim.yanitKaydet', {
    ...letter,
    payload: { ...payload, status: 'kapandi' },
    periodLabel: '2024',
    id,
    version: version + 1,
  });
  expect(await analysisIn()).toBe('2024 · sürüm 1');

  const action = await owner.call('denetim.aksiyonKaydet', {
    companyId,
    title: 'Kasayı say',
    dueDate: '2025-01-01',
  });
  // An open action past its due date appears in the summary as well as in the list, marked as
  // late.
  expect(await reportText(owner, AUDIT_ACTION_PLAN_REPORT_CODE, { sirket: companyId })).toMatch(
    /1 dikkat maddesi var.*Aksiyonun vadesi geçti \(01\.01\.2025\): Kasayı say.*Açık \(gecikmiş\)/,
  );
  const change = { id: action.id, version: 1, reason: 'Sayıldı' };
  // Setting the status it already has is refused. Nothing is written, so version 1 is still valid
  // for the next call.
  await expect(owner.call('denetim.aksiyonDurum', { ...change, status: 'acik' })).rejects.toThrow(
    'zaten “Açık”',
  );
  // A closed action is no longer overdue, though its due date of 2025-01-01 has passed.
  expect(await owner.call('denetim.aksiyonDurum', { ...change, status: 'kapandi' })).toMatchObject({
    overdue: false,
    closedAt: expect.any(String),
  });
});

// The second statement may start on the day after the first ends or on that same day without
// counting as an overlap; one day earlier, it does. Starting on 9 July leaves a gap of eight days
// and breaks the cover. The first statement begins on 2 January in each case, so a start one day
// into the year still covers it.
test.each([
  ['2025-06-30', '2025-07-01', true, false],
  ['2025-06-30', '2025-06-30', true, false],
  ['2025-06-30', '2025-06-29', true, true],
  ['2025-06-30', '2025-07-09', false, false],
])('statements to %s and from %s: cover %s, overlap %s', (end, start, covers, overlaps) =>
  expect(
    coverageOf(
      [
        { periodStart: '2025-01-02', periodEnd: end },
        { periodStart: start, periodEnd: '2025-12-31' },
      ],
      { startDate: '2025-01-01', endDate: '2025-12-31' },
    ),
  ).toEqual({ covers, overlaps }),
);

test('the collections of a year hold those of an account that was closed since', async () => {
  const { core, owner, companyId, repo } = await audited();
  const sale = {
    rowNo: 1,
    txDate: '2025-05-05',
    description: 'Gelen EFT fatura bedeli',
    amountMinor: 75_000_00,
  };
  addBankStatement(repo, companyId, 0, [sale]);
  const [account] = await owner.call('bankAccounts.list', { companyId });
  // The list could be empty as far as the type goes, so this both narrows the type and stops with
  // a clear error.
  if (!account) throw new Error('Hesap yok.');
  // The account is closed after the collection was booked, and its 75.000,00 must still count for
  // the year.
  await owner.call('bankAccounts.setStatus', { ...account, status: 'kapali', reason: 'Kapatıldı' });
  const { db } = core.database;
  const year = { year: 2025, startDate: '2025-01-01', endDate: '2025-12-31' };
  // Called below the request layer, with the steps of the generator run through in one go.
  expect(atOnce(bankaDegerleri(db, companyId, year))).toMatchObject({ deger: 75_000_00 });
  // What an exporter gets in euro isn't left out unsaid.
  addBankStatement(repo, companyId, 0, [sale], 'EUR');
  // Once a euro account has collections too, a lira sum alone would be incomplete. A reason is
  // returned in place of the value.
  expect(atOnce(bankaDegerleri(db, companyId, year))).toEqual({ neden: expect.stringContaining('Döviz') });
});

test('a report is saved with only those of the chosen values that it names', async () => {
  const { core, owner, companyId, periodId } = await audited();
  const path = join(testFolder(), 'denetim.html');
  // Queued before the call, because the test shell answers the save dialog from this list.
  core.shell.picks.push([path]);
  await owner.call('denetim.rapor', { companyId, periodId, code: AUDIT_REPORT_CODE, format: 'html' });
  // Reading the file back shows that the report was really written, with the cash balance of the
  // 2025 books in it.
  expect(readFileSync(path, 'utf8')).toContain('260.000,00');
});

test('no company was founded on a day to come: it would owe no return until then', async () => {
  const { call } = await (await testCore()).signedIn('sahip');
  const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const founded = (foundedOn: string) =>
    call('denetim.yanitKaydet', {
      companyId,
      kind: 'profil',
      periodLabel: 'genel',
      payload: { foundedOn, sameOwnerCompanyCount: null, previousIzahRejected: 'bilinmiyor' },
    });
  // Today is 15 January 2026, so the 16th is the first day refused and the line below shows that
  // today itself is accepted.
  await expect(founded('2026-01-16')).rejects.toThrow('Kuruluş tarihi bugünden ileri olamaz.');
  expect(await founded('2026-01-15')).toMatchObject({ payload: { foundedOn: '2026-01-15' } });
});
