// The R&D deduction of a large centre: a year of 20.000 classified expenses, each tenth one partly paid by a grant.
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { argeIndExpenseClasses, argeIndGrantEffects, argeIndProjectLinks } from '#main/db/schema/index.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const EXPENSES = 20_000;
const ROUNDS = 5;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const { db, sqlite } = core.database;
  const repo = systemContext(db, TEST_TIME);
  // All the test data goes into one transaction, which spares a commit for each of the many saved
  // records.
  sqlite.exec('BEGIN');
  const { project, expense, grant } = researchProject(db, companyId);
  saveWithHistory(
    argeIndProjectLinks,
    { companyId, projectId: project.id, beneficiaryPath: 'destekli_proje', activityKind: 'arge' },
    repo,
  );
  for (let number = 1; number <= EXPENSES; number++) {
    // Amounts run from 100,001 to 120,000 minor units, so no two expenses are equal.
    const { id: expenseId } = expense(1_000_00 + number);
    saveWithHistory(
      argeIndExpenseClasses,
      { companyId, expenseId, expenseClass: 'ilk_madde', deductionBasis: 'esas' },
      repo,
    );
    // Only multiples of ten go on to get a grant, 2,000 in all. Each grant is 20,000 minor units
    // and the smallest expense that gets one is 100,010, so a grant never covers a whole expense.
    if (number % 10) continue;
    const { id: allocationId } = grant(expenseId, 200_00);
    saveWithHistory(
      argeIndGrantEffects,
      { companyId, allocationId, effect: 'dusulur', basisRef: 'md. 3/A' },
      repo,
    );
  }
  sqlite.exec('COMMIT');
  // The period is saved once, outside the measured part, and each round computes the same one
  // again.
  const period = await owner.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2025,
    profitMinor: 900_000_00,
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    carryInManualMinor: 0,
    priorSpendManualMinor: 0,
  });
  const stretches: number[] = [];
  // The rounds wait for each other, and the one with the shortest longest stretch counts: 80 ms of
  // unbroken work on the main thread gives a ratio of 0.8 and passes, 120 ms gives 1.2 and fails.
  for (let round = 0; round < ROUNDS; round++)
    stretches.push(
      await longestStretch(() => owner.call('argeInd.hesap', { companyId, periodId: period.id })),
    );
  return [
    {
      name: '20.000 giderli Ar-Ge yılı hesaplanırken en uzun duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
