/*
 * Tests the risk chain service through its calls, from adding a rule to the finding that is stored
 * for it, and the document reconciliation both through a run and directly. The cases cover the
 * life of a rule, the order in which a refused edit is explained, and the line between agreement
 * and difference.
 */
import { expect, test } from 'vitest';
import { runDocumentReconciliation } from '#shared/denetim/risk-zinciri/reconciliation.ts';
import { D } from '#shared/money/decimal.ts';
import { listBulgular } from '../../db/stores/bulgu/findings.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { SECOND_YEAR, testTwoYears } from '../../testing/two-years.ts';

const RULE = {
  name: 'Dar likidite',
  metricCode: 'CARI_ORAN',
  comparator: 'lt',
  threshold: '1.2',
  weight: 9,
  level: 'kritik',
  message: 'Kredi limitini gözden geçirin.',
} as const;

test('a rule that holds heads the chain and is a finding until it is paused', async () => {
  const { core, owner, companyId, runId } = await testTwoYears();
  // Reads the findings store and not the returned view, so it shows what the call has recorded.
  const stored = () =>
    listBulgular(core.database.db, { sourceTypes: ['risk_kurali'] }, { limit: 9, offset: 0 }).rows.map(
      ({ status }) => status,
    );
  const { id } = await owner.call('analizGelismis.kuralEkle', { companyId, ...RULE });
  // The three rules reach the three outcomes. The current ratio is 1.080.000 / 920.000, about
  // 1,17: below 1,2 the 'lt' rule holds and the 'gte' rule doesn't, while the DSCR rule can't be
  // decided and gives null.
  await owner.call('analizGelismis.kuralEkle', { companyId, ...RULE, comparator: 'gte' });
  await owner.call('analizGelismis.kuralEkle', { companyId, ...RULE, metricCode: 'DSCR' });

  const view = await owner.call('analizGelismis.riskZinciri', { runId });
  // 1.080.000 of current assets against 920.000.
  expect(view.findings[0]).toMatchObject({
    ruleId: id,
    calculation: expect.stringMatching(/1,17.* < 1,20/),
    reason: RULE.message,
  });
  expect(view.ruleEvaluations.map(({ triggered }) => triggered)).toEqual([true, false, null]);
  // The profit fell, so the first kind of cash warning is absent and the others keep their numbers.
  expect(view.findings.filter(({ origin }) => origin === 'nakit').map((finding) => finding.id)).toEqual([
    'nakit.2',
    'nakit.3',
  ]);
  // Only the rule that holds is stored as a finding; the outcomes false and null leave none.
  expect(stored()).toEqual(['acik']);

  await owner.call('analizGelismis.kuralDurum', {
    companyId,
    id,
    version: 1,
    status: 'pasif',
    reason: 'Şimdilik izlenmiyor',
  });
  // The chain has to be asked for again, since pausing a rule doesn't touch its finding by itself.
  // The finding is then resolved and not deleted.
  await owner.call('analizGelismis.riskZinciri', { runId });
  expect(stored()).toEqual(['cozuldu']);
});

test('a correction is checked like a new rule, and an archived rule stays as it is', async () => {
  const { owner, companyId } = await testAnalyses();
  const { id } = await owner.call('analizGelismis.kuralEkle', { companyId, ...RULE });
  const change = (more: object) =>
    owner.call('analizGelismis.kuralGuncelle', { companyId, id, version: 1, ...RULE, ...more });
  // Neither refused edit raises the version, which is why the archiving below still succeeds with
  // version 1.
  await expect(change({ metricCode: 'YOK' })).rejects.toThrow('tanımlı değil');
  await expect(change({ threshold: '1,2' })).rejects.toThrow('sayı olmalıdır');
  await owner.call('analizGelismis.kuralDurum', {
    companyId,
    id,
    version: 1,
    status: 'arsiv',
    reason: 'Artık gerekmiyor',
  });
  // Archiving made this version 2, so the edit based on version 1 fails on the version before the
  // archived status is looked at.
  await expect(change({})).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(change({ version: 2 })).rejects.toThrow('Arşivdeki kural');
  await owner.call('companies.archive', { id: companyId, version: 1, reason: 'Devredildi' });
  // The rule is still archived, but the company is checked first, so the message is now about the
  // company.
  await expect(change({ version: 2 })).rejects.toThrow('Arşivdeki şirket');
});

// A balance is an account code, a debit and a credit. The second set balances at 1.200.000:
// 470.000 + 20.000 + 510.000 + 120.000 + 80.000 against 300.000 + 900.000.
test.each<[string, readonly TestBalance[]]>([
  ['reflected costs', SECOND_YEAR],
  [
    'costs still in class 7',
    [
      ['102', '470000'],
      ['500', '', '300000'],
      ['600', '', '900000'],
      ['610', '20000'],
      ['621', '510000'],
      ['740', '120000'],
      ['770', '80000'],
    ],
  ],
])('sound books with %s agree with their statements', async (_, balances) => {
  const { owner, run } = await testAnalyses();
  const { id: runId } = await run(2025, balances);
  const { tests } = (await owner.call('analizGelismis.riskZinciri', { runId })).reconciliation;
  // Comparing with a list of six also fails when a test disappears, not just when one disagrees.
  expect(tests.filter(({ group }) => group === 'mizan_tablo').map(({ status }) => status)).toEqual(
    Array(6).fill('uyumlu'),
  );
});

test('a declaration that differs by more than a lira is named with its difference', () => {
  const line = (accountCode: string, debit: number, credit: number) => ({
    rowNo: 1,
    accountCode,
    accountName: '',
    debitBalance: D(debit),
    creditBalance: D(credit),
  });
  const { tests } = runDocumentReconciliation({
    lines: null,
    derivedResult: false,
    existingChecks: [],
    statements: Object.entries({ AKTIF: 701, 'GT.NET_SATIS': 950, 'GT.SMM': -30 }).map(
      ([itemCode, amount]) => ({ itemCode, label: itemCode, amount: D(amount) }),
    ),
    declaration: [line('102', 700, 0), line('600', 0, 900), line('621', 30, 0)],
  });
  // Assets of 701 against 700 differ by exactly one lira and still agree, while sales of 950
  // against 900 don't. The cost is -30 in the statement and a debit of 30 in the return, which
  // counts as equal. Without trial balance lines the MIZAN test can't be compared.
  expect(
    Object.fromEntries(tests.map(({ code, status, difference }) => [code, `${status} ${difference.value}`])),
  ).toMatchObject({
    BEYAN_AKTIF: 'uyumlu 1',
    BEYAN_SATISLAR: 'fark 50',
    BEYAN_MALIYET: 'uyumlu 0',
    BEYAN_BORCLAR: 'karsilastirilamadi null',
    MIZAN_AKTIF: 'karsilastirilamadi null',
  });
});
