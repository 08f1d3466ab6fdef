/*
 * Holds the trial balances of two successive years and runs the analysis on both. Each row is an
 * account with its debit and then its credit, and both years balance, at 1.750.000 and 2.910.000.
 * The first year's profit, 1.000.000 - 700.000 - 140.000 - 40.000 - 30.000 = 90.000, returns as
 * account 570 in the second, so a changed amount must be carried through both lists.
 */
import { type TestBalance, testAnalyses } from './test-analyses.ts';

/** Sales 1.000.000, net profit 90.000, assets 800.000, equity 400.000. */
export const FIRST_YEAR: readonly TestBalance[] = [
  ['102', '150000'],
  ['120', '200000'],
  ['153', '170000'],
  ['255', '320000'],
  ['257', '', '40000'],
  ['300', '', '130000'],
  ['320', '', '240000'],
  ['370', '', '30000'],
  ['500', '', '310000'],
  ['600', '', '1000000'],
  ['621', '700000'],
  ['632', '140000'],
  ['660', '40000'],
  ['691', '30000'],
];

/** Sales 1.500.000, net profit 60.000, assets 1.380.000, equity 460.000; the customers pay late. */
export const SECOND_YEAR: readonly TestBalance[] = [
  ['102', '50000'],
  ['120', '720000'],
  ['153', '310000'],
  ['255', '390000'],
  ['257', '', '90000'],
  ['300', '', '480000'],
  ['320', '', '425000'],
  ['370', '', '15000'],
  ['500', '', '310000'],
  ['570', '', '90000'],
  ['600', '', '1500000'],
  ['621', '1100000'],
  ['632', '220000'],
  ['660', '105000'],
  ['691', '15000'],
];

/** A company with two analysed years. */
export async function testTwoYears() {
  const analyses = await testAnalyses();
  const first = await analyses.run(2024, FIRST_YEAR);
  const { id: runId } = await analyses.run(2025, SECOND_YEAR);
  // `runId` is the later year's run, 2025; the one of 2024 is `firstRunId`.
  return { ...analyses, firstRunId: first.id, runId };
}
