// Two years with 50,000 accounts each and a ledger: no operation may hold up the window over them.
import { sql } from 'drizzle-orm';
import { ledgerEntries } from '#main/db/schema/index.ts';
import { sampleInput } from '#main/testing/sample-input.ts';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { testBooks } from '#main/testing/test-books.ts';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { allContracts, type OperationName } from '#shared/contracts/registry.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const ACCOUNTS_OF_A_KIND = 25_000;
const LEDGER_LINES = 400_000;
const ROUNDS = 4;
/** Of all operations, so many of the slowest are told. */
const TOLD = 10;

/** They read all of the books, and must succeed; many others refuse an input made up for them, or find little. */
const ON_ALL_BOOKS: readonly OperationName[] = [
  'analiz.resmiTablolar',
  'analiz.enflasyonEtkisi',
  'analiz.beneish',
  'analizGelismis.oranlar',
  'analizGelismis.riskZinciri',
  'analizGelismis.stres',
  'analizYukleme.taslak',
  'denetim.ozet',
  'denetim.analiz',
  'hesapRisk.tarama',
  'karsilastirma.calistir',
  'kurDegerleme.getir',
  'uyum.testler',
];

const accounts = (main: string, debit: number) =>
  Array.from({ length: ACCOUNTS_OF_A_KIND }, (_, n) => [`${main}.${n}`, debit] as const);

/** Every customer owes what a supplier is owed. */
async function analysed({ core, owner, companyId }: Awaited<ReturnType<typeof testAnalyses>>, year: number) {
  const books = testBooks(core.database);
  const period = books.period(companyId, year);
  // Without its count a trial balance passes for an empty one, and no year is compared with the one before.
  const rowCount = 2 * ACCOUNTS_OF_A_KIND + 2;
  const { id: trialBalanceId } = books.mizan(period, 0, { rowCount });
  const [owed, sales] = [10_000, 5_000_000];
  books.lines(trialBalanceId, accounts('120', owed), { debitTotalMinor: owed });
  books.lines(trialBalanceId, accounts('320', 0), { creditTotalMinor: owed, creditBalanceMinor: owed });
  books.lines(trialBalanceId, [['102', sales]], { debitTotalMinor: sales });
  books.lines(trialBalanceId, [['600', 0]], { creditTotalMinor: sales, creditBalanceMinor: sales });
  const accepted = { acceptWarnings: true, warningReason: 'Ölçüm' };
  let runId = '';
  const stretch = await longestStretch(async () => {
    const run = await owner.call('analiz.baslat', { trialBalanceId, jobId: `olcum${year}`, ...accepted });
    runId = run.id;
  });
  return { stretch, ids: { runId, trialBalanceId, periodId: period.id } };
}

const linesSql = (batchId: string) => sql`
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${LEDGER_LINES})
  INSERT INTO ${ledgerEntries}
    (batch_id, row_no, tx_date, account_code, account_name, description, document_no, debit_minor, credit_minor)
  SELECT ${batchId}, n, date('2025-01-01', (n * 364 / ${LEDGER_LINES}) || ' days'),
    iif(n % 2, '120.' || (n % ${ACCOUNTS_OF_A_KIND}), '600'), 'Müşteri ' || (n % ${ACCOUNTS_OF_A_KIND}),
    'Satış faturası', 'F' || (n / 2), iif(n % 2, 10000, 0), iif(n % 2, 0, 10000) FROM numbers`;

const measurement = (name: string, stretch: number): Measurement => ({
  name: `50.000 hesapta duraklama, fark edilene göre: ${name}`,
  ratio: stretch / IMMEDIATE_MS,
  goal: 1,
});

export default async function measure(): Promise<Measurement[]> {
  const analyses = await testAnalyses({ seeded: true });
  const { core, owner, companyId } = analyses;
  const before = await analysed(analyses, 2024);
  const { ids, stretch } = await analysed(analyses, 2025);
  const days = { periodStart: '2025-01-01', periodEnd: '2025-12-31', rowCount: LEDGER_LINES };
  const { id: batchId } = testBooks(core.database).ledger(companyId, 0, days);
  core.database.db.run(linesSql(batchId));
  const known = {
    ...ids,
    id: ids.runId,
    analysisRunId: ids.runId,
    kaynakRunId: ids.runId,
    compareRunId: before.ids.runId,
    companyId,
    companyIds: [companyId],
    year: 2025,
    yil: 2025,
    batchId,
    muavinBatchId: batchId,
    bookBatchId: batchId,
  };
  const measured = [measurement('analiz.baslat', Math.min(before.stretch, stretch))];
  for (const { name, input, audit } of allContracts as readonly ProcedureContract[]) {
    const required = ON_ALL_BOOKS.some((one) => one === name);
    if (audit && !required) continue;
    let shortest = Number.POSITIVE_INFINITY;
    // A long stretch may have other reasons, a short one has none.
    for (let round = 0; round < ROUNDS && shortest > IMMEDIATE_MS / 2; round++) {
      // Some of the operations lock or end the session.
      core.sessions.start(owner.user);
      const stretch = await longestStretch(async () => {
        const result = await core.router.dispatch(name, sampleInput(input, known));
        if (required && !result.ok) throw new Error(`${name}: ${result.error.message}`);
      });
      shortest = Math.min(shortest, stretch);
    }
    measured.push(measurement(name, shortest));
  }
  return measured.sort((a, b) => b.ratio - a.ratio).slice(0, TOLD);
}
