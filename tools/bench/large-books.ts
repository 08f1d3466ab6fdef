// Two years with 50,000 accounts each: whatever reads them must let the window answer meanwhile.
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { testBooks } from '#main/testing/test-books.ts';
import type { OperationInput, OperationName } from '#shared/contracts/registry.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const ACCOUNTS_OF_A_KIND = 25_000;
const ROUNDS = 3;

const accounts = (main: string, debit: number) =>
  Array.from({ length: ACCOUNTS_OF_A_KIND }, (_, n) => [`${main}.${n}`, debit] as const);

/** Every customer owes what a supplier is owed. */
async function analysed({ core, owner, companyId }: Awaited<ReturnType<typeof testAnalyses>>, year: number) {
  const books = testBooks(core.database);
  // Without its count a trial balance passes for an empty one, and no year is compared with the one before.
  const rowCount = 2 * ACCOUNTS_OF_A_KIND + 2;
  const { id: trialBalanceId } = books.mizan(books.period(companyId, year), 0, { rowCount });
  const [owed, sales] = [10_000, 5_000_000];
  books.lines(trialBalanceId, accounts('120', owed), { debitTotalMinor: owed });
  books.lines(trialBalanceId, accounts('320', 0), { creditTotalMinor: owed, creditBalanceMinor: owed });
  books.lines(trialBalanceId, [['102', sales]], { debitTotalMinor: sales });
  books.lines(trialBalanceId, [['600', 0]], { creditTotalMinor: sales, creditBalanceMinor: sales });
  const accepted = { acceptWarnings: true, warningReason: 'Ölçüm' };
  return owner.call('analiz.baslat', { trialBalanceId, jobId: `olcum${year}`, ...accepted });
}

export default async function measure(): Promise<Measurement[]> {
  const analyses = await testAnalyses();
  const { owner, companyId } = analyses;
  await analysed(analyses, 2024);
  const { id: runId } = await analysed(analyses, 2025);
  const longestOf = async <Name extends OperationName>(name: Name, input: OperationInput<Name>) => {
    const stretches: number[] = [];
    for (let round = 0; round < ROUNDS; round++)
      stretches.push(await longestStretch(() => owner.call(name, input)));
    return {
      name: `50.000 hesapta duraklama, fark edilene göre: ${name}`,
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    };
  };
  return [
    await longestOf('analizGelismis.oranlar', { runId }),
    await longestOf('analizGelismis.riskZinciri', { runId }),
    await longestOf('analizGelismis.stres', { runId }),
    await longestOf('analiz.beneish', { runId }),
    await longestOf('denetim.ozet', { companyId }),
    await longestOf('denetim.analiz', { companyId }),
    await longestOf('hesapRisk.tarama', { runId }),
  ];
}
