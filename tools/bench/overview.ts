// The two screens that gather everything: the home screen of a large office and the summary of a long trial balance.
import { trialBalanceLinesOf } from '#main/db/stores/analiz/trial-balance-steps.ts';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Measures two screens, each on a test database of its own. The home screen gathers 2,000 finished
 * runs, ten years for each of 200 companies, and is held against a fixed time. The general summary
 * of one long trial balance is held against a plain read of the same lines, so its ratio says how
 * many such reads it is worth. Both take the shortest of several rounds.
 */
const IMMEDIATE_MS = 100;
const COMPANIES = 200;
const YEARS = 10;
const CUSTOMERS = 20_000;
const ROUNDS = 5;

/**
 * The number of the round is handed to the work, so that a caller can ask for something different
 * each time.
 */
async function shortestOf(work: (round: number) => Promise<unknown>): Promise<number> {
  const stretches: number[] = [];
  for (let round = 0; round < ROUNDS; round++) stretches.push(await longestStretch(() => work(round)));
  return Math.min(...stretches);
}

async function homeScreen(): Promise<number> {
  const { core, owner } = await testAnalyses();
  const books = testBooks(core.database);
  for (let company = 0; company < COMPANIES; company++) {
    const { id } = books.company(`S${company}`);
    // Ages 0 to 9 give the years 2025 down to 2016, each with its own period, trial balance and
    // run.
    for (let age = 0; age < YEARS; age++)
      books.run(books.mizan(books.period(id, 2025 - age)), 0, { status: 'tamamlandi' });
  }
  // Another day is another view, so the cache never answers.
  return (
    (await shortestOf((round) => owner.call('genelbakis.ozet', { asOf: `2026-01-1${round}` }))) / IMMEDIATE_MS
  );
}

async function generalSummary(): Promise<number> {
  const { core, owner, companyId } = await testAnalyses();
  const books = testBooks(core.database);
  const { id: trialBalanceId } = books.mizan(books.period(companyId, 2025));
  const owed = 10_000;
  // One sales line balances the customers: 20,000 times 10,000 is 200,000,000 in credit.
  const sales = owed * CUSTOMERS;
  const customers = Array.from({ length: CUSTOMERS }, (_, n) => [`120.${n}`, owed] as const);
  books.lines(trialBalanceId, customers, { debitTotalMinor: owed });
  books.lines(trialBalanceId, [['600', 0]], { creditTotalMinor: sales, creditBalanceMinor: sales });
  const start = { trialBalanceId, jobId: 'olcum', acceptWarnings: true, warningReason: 'Ölçüm' };
  // The analysis runs once, outside the measured part; the summary is then asked for by its run
  // id.
  const { id: runId } = await owner.call('analiz.baslat', start);
  // Sentences, findings and steps all cite the customers; that must add little to reading them once.
  const reading = await shortestOf(async () => trialBalanceLinesOf(core.database.db, trialBalanceId));
  return (await shortestOf(() => owner.call('ozet.getir', { runId }))) / reading;
}

/**
 * The two screens are awaited one after the other, so neither adds to the stretches of the other.
 */
export default async function measure(): Promise<Measurement[]> {
  return [
    {
      name: '200 şirketin Genel Bakış ekranında duraklama, fark edilene göre',
      ratio: await homeScreen(),
      goal: 1,
    },
    {
      name: '20.000 müşterili Genel Özet, mizanı bir kez okumaya göre',
      ratio: await generalSummary(),
      goal: 2.5,
    },
  ];
}
