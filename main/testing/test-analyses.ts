/*
 * Sets up a signed-in owner and the company ADA, and returns a run function that takes balances
 * through to an analysis. Each run enters the balances by hand as a draft, then starts the
 * analysis on that draft with its warnings accepted.
 */
import { testBooks } from './test-books.ts';
import { testCore } from './test-core.ts';

/** Account code, then its debit or its credit balance. */
export type TestBalance = readonly [accountCode: string, debit: string, credit?: string];

/** A company whose trial balances are analysed by the real engine. */
export async function testAnalyses(options?: Parameters<typeof testCore>[0]) {
  const core = await testCore(options);
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip');
  const ada = books.company('ADA').id;

  const run = async (year: number, balances: readonly TestBalance[], months = 12, companyId = ada) => {
    const known = await owner.call('periods.list', { companyId });
    // A period of the same year and length is used again, so repeated runs gather in one period.
    const period =
      known.find((one) => one.year === year && one.interimMonths === months) ??
      books.period(companyId, year, months);
    const draft = await owner.call('analizYukleme.elleGiris', {
      companyId,
      periodId: period.id,
      rows: balances.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit })),
    });
    return owner.call('analiz.baslat', {
      trialBalanceId: draft.id,
      jobId: 'analiz',
      acceptWarnings: true,
      warningReason: 'Deneme verisi',
    });
  };
  return { core, books, owner, companyId: ada, run };
}
