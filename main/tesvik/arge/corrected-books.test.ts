/*
 * Checks when a saved yearly research deduction warns that its year's books have been corrected.
 * Each case spends 300 lira, types a profit, loads the books twice and compares the warning before
 * and after.
 */
import { expect, test } from 'vitest';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { researchProject } from '../../testing/test-research.ts';

// The columns are the typed profit, the profits of the first and second books, and the expected
// text. With 300 spent, a fall from 500 to 200 cuts the deduction from 300 to 200, while 900 and
// 800 both bear all 300. In the last case the books arrive at the typed 200, so nothing is told.
test.each([
  ['fall below what was used', 500, [500, 200], '300,00 ₺ yerine 200,00 ₺'],
  ['rise beyond what was left to deduct from', 200, [200, 500], '200,00 ₺ yerine 300,00 ₺'],
  ['still bear all of it', 900, [900, 800], null],
  ['say by now what was typed', 200, [100, 200], null],
] as const)(
  'a year’s research deduction hears of corrected books that %s',
  async (_, typed, profits, told) => {
    const { core, owner, companyId, run } = await testAnalyses({
      seeded: true,
      now: '2026-03-02T09:00:00.000Z',
    });
    const { project, expense } = researchProject(core.database.db, companyId);
    const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
    await owner.call('argeInd.projeBagiKaydet', { companyId, projectId: project.id, ...path });
    const spent = {
      expenseId: expense(300_00).id,
      expenseClass: 'ilk_madde',
      deductionBasis: 'esas',
    } as const;
    await owner.call('argeInd.giderSinifiKaydet', { companyId, ...spent });
    // A balanced trial: for a profit of 200, a debit of 1200 faces credits of 1000 and 200.
    const earned = (profit: number) =>
      run(2025, [
        ['100', String(1000 + profit)],
        ['500', '', '1000'],
        ['600', '', String(profit)],
      ]);
    await earned(profits[0]);
    const { id, version } = await owner.call('argeInd.donemKaydet', {
      companyId,
      deductionKind: 'arge',
      fiscalYear: 2025,
      periodFrom: '2025-01-01',
      periodTo: '2025-12-31',
      profitMinor: typed * 100,
      carryInManualMinor: 0,
    });
    const attention = async () =>
      (await owner.call('argeInd.hesap', { companyId, periodId: id })).attention.find((text) =>
        text.includes('düzeltilen defterlere'),
      ) ?? null;
    expect(await attention()).toBeNull();
    core.setNow('2026-04-02T09:00:00.000Z');
    await earned(profits[1]);
    // Null stays null and so demands that there is no warning.
    const asked = told && expect.stringContaining(told);
    expect(await attention()).toEqual(asked);
    // Whoever finalises it all the same has corrected nothing.
    core.setNow('2026-04-03T09:00:00.000Z');
    await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
    expect(await attention()).toEqual(asked);
  },
);
