/*
 * Runs the inflation effect analysis and its report against small trial balances whose figures can
 * be worked out by hand. Each test gets its books from testAnalyses, stores a run in them and asks
 * for the result as the owner. The first test also adds legal parameters midway, so its steps
 * depend on their order: a report is generated, the indices change, and the same report is then
 * expected to be outdated.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ENFLASYON_ETKI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { legalParameters } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testFolder } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

test('the effect follows the built-in indices until the ledger has its own; the report shows it with sub-accounts summed', async () => {
  const { core, books, owner, run, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['1201', '150'],
    ['1202', '50'],
    ['253', '800'],
    ['320', '', '400'],
    ['500', '', '600'],
  ]);
  // The net monetary position is 150 + 50 − 400 = −200. Owing more money than one holds is a gain
  // while prices rise, so the effect is positive.
  expect(await owner.call('analiz.enflasyonEtkisi', { runId })).toMatchObject({
    application: { status: 'aski' },
    netMonetaryPosition: { value: '-200' },
    estimatedEffect: { value: '55.33' },
  });

  core.deps.saveFile = async () => join(testFolder(), 'enflasyon.html');
  const asked = { code: ENFLASYON_ETKI_REPORT_CODE, params: { sirket: companyId }, format: 'html' } as const;
  await owner.call('rapor.generate', asked);
  // Asked twice: null while the indices are those the file was made with, a text once others are
  // stored.
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  expect(await saidOfFile()).toBeNull();

  const index = {
    code: 'YI_UFE',
    category: 'endeks',
    name: '',
    valueType: 'katsayi',
    basis: '',
    enteredBy: '',
  } as const;
  saveWithHistory(
    legalParameters,
    { ...index, status: 'onayli', value: '200', validFrom: '2024-12-01' },
    books.repo,
  );
  // 250 / 200 = 1.25, so the gain becomes 200 × 0.25 = 50 where the built-in indices gave 55.33.
  saveWithHistory(
    legalParameters,
    { ...index, status: 'onayli', value: '250', validFrom: '2025-12-01' },
    books.repo,
  );
  expect(await saidOfFile()).toContain('bugün başka tutarlar yazardı');
  const text = await reportText(owner, ENFLASYON_ETKI_REPORT_CODE, { sirket: companyId });
  expect(text).toContain('Düzeltme katsayısı 1,25000 Tahmini etki (kâr + / zarar −) ~50,00 ₺');
  // The 800 on 253 rise to 1,000 and equity from 600 to 800, so the ratio goes from 600 / 1,000 to
  // 800 / 1,200.
  expect(text).toContain('Özkaynak Oranı %60,0 ~%66,7');
  expect(text).toContain('120 Alıcılar Parasal 200,00 ₺');
  expect(text).not.toContain('En büyük değişim hesaplanamadı');
});

test('a run that stored no totals has its ratios from its lines', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const mizan = books.mizan(books.period(companyId, 2025));
  books.lines(mizan.id, [['102', 300_00]]);
  // Amounts are in minor units: 300.00 held against 200.00 owed gives 1.5.
  books.lines(mizan.id, [['320', 0]], { creditBalanceMinor: 200_00, rowNo: 2 });
  const { ratios } = await owner.call('analiz.enflasyonEtkisi', { runId: books.run(mizan).id });
  expect(ratios[0]).toMatchObject({ code: 'CARI_ORAN', reported: { value: '1.5' } });
});

test('the report of an adjusted year asks for nothing', async () => {
  const { owner, run, companyId } = await testAnalyses();
  // Debits and credits both come to 500, and 200 / 100 gives the reported current ratio of 2.00.
  await run(2024, [
    ['102', '200'],
    ['252', '300'],
    ['320', '', '100'],
    ['500', '', '200'],
    ['502', '', '150'],
    ['648', '', '50'],
  ]);
  const text = await reportText(owner, ENFLASYON_ETKI_REPORT_CODE, { sirket: companyId });
  expect(text).toContain('Cari Oran 2,00 Hesaplanamaz');
  expect(text).not.toContain('Eksik veriyi tamamlayın');
});
