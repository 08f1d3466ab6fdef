/*
 * Each test builds its own database through testAnalyses, calls the hesapRisk handlers as the
 * owner and checks the answer or the findings left in the store. Most go through scanned(), which
 * analyses one small 2025 trial balance and hands back a reader for the open account-risk
 * findings. The order of calls is the point of several tests: marking, scanning and paging share
 * stored state, so a later call shows what an earlier one changed or left alone.
 */
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { uploadLines } from '../../testing/test-picked-file.ts';

/**
 * Each row is code, debit balance, credit balance. Both sides add up to 1,012,000 (905,000 +
 * 107,000 against 12,000 + 40,000 + 960,000), so change amounts in pairs. 1201 stands on the
 * credit side, unlike its neighbour 1202, and that is the hit which the tests look for.
 */
const BALANCES: readonly TestBalance[] = [
  ['102', '905000'],
  ['1201', '', '12000'],
  ['1202', '107000'],
  ['368', '', '40000'],
  ['500', '', '960000'],
];

async function scanned() {
  const analyses = await testAnalyses();
  const { id: runId } = await analyses.run(2025, BALANCES);
  // Queries the store anew at every call, so a test can compare before and after. The account code
  // is the part of sourceRef after the first colon. Nothing is sorted here, so the expected arrays
  // also fix the order of the store, with the graver severity first.
  const findings = () =>
    listBulgular(
      analyses.core.database.db,
      { sourceTypes: ['hesap_risk'], statuses: ['acik'] },
      { limit: 50, offset: 0 },
    ).rows.map(({ sourceRef, severity }) => `${sourceRef?.split(':')[1]} ${severity}`);
  return { ...analyses, runId, findings };
}

test('marking 368 as overdue makes its hit and its finding critical', async () => {
  const { owner, runId, findings } = await scanned();
  await owner.call('hesapRisk.tarama', { runId });
  expect(findings()).toEqual(['1201 yuksek', '368 orta']);

  // Version 0 stands for a period that nobody has marked yet; saving this raises it to 1.
  const mark = { runId, overdue: true, note: null, reason: 'Vergi dairesi yazısı', version: 0 };
  await owner.call('hesapRisk.vadesiGecmisIsaretle', mark);
  // The same mark is refused for its stale version, not for being a repeat, because the version is
  // compared first. With version 1 the repeat itself becomes the reason.
  await expect(owner.call('hesapRisk.vadesiGecmisIsaretle', mark)).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await expect(owner.call('hesapRisk.vadesiGecmisIsaretle', { ...mark, version: 1 })).rejects.toThrow(
    'zaten bu durumda',
  );

  // Marking only saves a setting; the findings follow when the run is scanned again.
  await owner.call('hesapRisk.tarama', { runId });
  expect(findings()).toEqual(['368 kritik', '1201 yuksek']);
  // The padded code has to find the same account as '368'.
  expect(await owner.call('hesapRisk.hesap', { runId, accountCode: ' 368 ' })).toMatchObject({
    overdue368: { applicable: true, marked: true, version: 1 },
    score: { total: 90, band: 'KRITIK' },
    notApplicable: [{ ruleCode: 'VERGI_SGK_BORCU_BIRIKMIS' }],
  });
});

test('an account shows its previous balance and where the adjusted sheet puts it', async () => {
  const { owner, run } = await scanned();
  const { id: runId } = await run(2026, [
    ['102', '30000'],
    ['1201', '', '9000'],
    ['500', '', '21000'],
  ]);
  // Amounts are in minor units: this year's 9,000 credit is 900_000. The previous net is debit
  // less credit, so last year's 12,000 credit comes out as -1_200_000.
  expect(await owner.call('hesapRisk.hesap', { runId, accountCode: '1201' })).toMatchObject({
    hits: [{ evidenceLines: [{ creditBalanceMinor: 900_000, previousNetMinor: -1_200_000 }] }],
    adjusted: { items: [{ targetAccount: '340', amountMinor: 900_000 }] },
  });
  await expect(owner.call('hesapRisk.hesap', { runId, accountCode: '120' })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });
});

test('a year with a trial balance is scanned though the company keeps single-entry books now', async () => {
  const { core, owner, runId } = await scanned();
  // Changed after the analysis, so the scan must go by the books of the period and not by the
  // company's present type.
  core.database.db.run(sql`UPDATE companies SET company_type = 'SAHIS', book_type = 'isletme'`);
  const { applicability, accounts } = await owner.call('hesapRisk.tarama', { runId });
  expect([applicability.bookType, accounts.length > 0]).toEqual(['bilanco', true]);
});

test('looking at an old run leaves the findings of the new one alone', async () => {
  const { owner, run, runId: old, findings } = await scanned();
  const { id: runId } = await run(2025, [
    ['102', '70000'],
    ['197', '8000'],
    ['500', '', '78000'],
  ]);
  await owner.call('hesapRisk.tarama', { runId });
  // The old run has hits on 1201 and 368. Scanned last, it must neither bring those findings back
  // nor close the one on 197.
  await owner.call('hesapRisk.tarama', { runId: old });
  expect(findings()).toEqual(['197 kritik']);
});

test('a client who came amid the year may have its sales without the VAT of the months before', async () => {
  const { core, owner, books, companyId } = await testAnalyses({ seeded: true });
  const { id: periodId } = books.period(companyId, 2025);
  const headings = 'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye';
  // Sales of 100,000 stand against a calculated VAT of only 500, which is the mismatch the rule
  // has to hit.
  const trialBalanceId = await uploadLines(core, { companyId, periodId }, [
    headings,
    '102;Bankalar;100000;40000;60000;0',
    '120;Alıcılar;100500;100000;500;0',
    '391;Hesaplanan KDV;0;500;0;500',
    '600;Yurt İçi Satışlar;0;100000;0;100000',
    '770;Genel Yönetim Giderleri;40000;0;40000;0',
  ]);
  const accepted = { acceptWarnings: true, warningReason: 'Deneme' };
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'a', ...accepted });
  const ruled = async () => {
    const { rules } = await owner.call('hesapRisk.tarama', { runId });
    return rules.find(({ code }) => code === 'HESAPLANAN_KDV_SATIS');
  };
  expect(await ruled()).toMatchObject({ hitCount: 1 });
  // The start date alone turns the hit into a rule that can't be judged. The second scan must
  // therefore not be answered from the kept one.
  await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2025-10-01' });
  expect(await ruled()).toMatchObject({ hitCount: 0, status: 'hesaplanamadi' });
});

test('the accounts of a long list are searched where they are', async () => {
  const { owner, runId } = await scanned();
  // Puts the total before the codes, so one comparison covers both the count and the page.
  const found = async (filter: object) => {
    const { accounts, total } = await owner.call('hesapRisk.hesaplar', { runId, ...filter });
    return [total, ...accounts.map(({ code }) => code)];
  };
  // 368 has a hit too but belongs to class 3, which leaves 1201 alone.
  expect(await found({ isabetli: true, sinif: '1' })).toEqual([1, '1201']);
  // Both 1201 and 1202 match; the offset skips the first, while the total still counts two.
  expect(await found({ ara: '120', offset: 1 })).toEqual([2, '1202']);
});

test('a page comes from the last scan until something that it read has changed', async () => {
  const { owner, runId, books } = await scanned();
  const page = async () => {
    const { accounts } = await owner.call('hesapRisk.hesaplar', { runId, ara: '368' });
    return accounts.map(({ score }) => score);
  };
  const [before] = await page();
  // Written past the stores, this change goes unnoticed by the kept scan, so an unchanged page
  // proves that nothing was computed again. The mark below is noticed, and the new scan then finds
  // no live line for 368.
  books.db.run(sql`UPDATE trial_balance_lines SET status = 'iptal'`);
  expect(await page()).toEqual([before]);
  const mark = { runId, overdue: true, note: null, reason: 'Vergi dairesi yazısı', version: 0 };
  await owner.call('hesapRisk.vadesiGecmisIsaretle', mark);
  expect(await page()).toEqual([]);
});
