/*
 * Checks that the suggestions of both tax tools name the research grants inside a profit, for a
 * full year and for two months, once a trial balance has been entered by hand and analysed.
 */
import { expect, test } from 'vitest';
import { testAnalyses } from '../../testing/test-analyses.ts';

test.each([12, 2])(
  'a tax form tells which research grants stand in the profit of %i months, where they would be taxed',
  async (months) => {
    const { owner, companyId, books } = await testAnalyses();
    const row = (accountCode: string, accountName: string, debit: string, credit = '') => ({
      accountCode,
      accountName,
      debit,
      credit,
    });
    // The entry balances: 1500 debited to 102 against credits of 500 + 900 + 100.
    const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
      companyId,
      periodId: books.period(companyId, 2025, months).id,
      rows: [
        row('102', 'Banka', '1500'),
        row('600', 'Satışlar', '', '500'),
        row('602', 'TÜBİTAK desteği', '', '900'),
        row('649', 'Ar-Ge SGK primi desteği', '', '100'),
      ],
    });
    const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
    await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
    for (const arac of ['kurumlar', 'geciciVergi'] as const) {
      const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2025 });
      // Just the 900 on 602 is named; counting the 100 on 649 as well would give 1.000,00 and
      // fail.
      expect(reason).toContain('Kârın içinde 900,00 ₺ Ar-Ge desteği var');
    }
  },
);
