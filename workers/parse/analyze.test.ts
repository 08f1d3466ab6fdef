/*
 * Runs `analyze` on tiny trial balances, packed for the wire as a caller would send them, and
 * looks at both of its outcomes: finished records and a blocked analysis. The steps it reports are
 * gathered in an array, so their order is checked too.
 */
import { expect, test } from 'vitest';
import type { AnalysisContext } from '#engine/calistirma/records/analysis-records.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { toWire } from '#shared/wire/worker-wire.ts';
import { analyze } from './analyze.ts';

const context: AnalysisContext = {
  sectorRatios: [],
  sectorSet: null,
  naceCode: null,
  previousRunId: null,
  previousLabel: null,
  comparativePeriodId: null,
  openingRunId: null,
  openingPeriodId: null,
  parameterSource: 'varsayilan',
  parameterCount: 0,
  parameterUnverified: 0,
};

const analyzeBalances = (balances: Readonly<Record<string, number>>, steps: string[] = []) =>
  analyze(
    {
      input: toWire({
        lines: trialBalance(balances),
        periodLabel: '2025',
        companyName: 'Örnek',
        periodEnd: '2025-12-31',
        sourceType: 'XLSX',
        options: { acceptWarnings: false },
      }),
      context: toWire(context),
    },
    (step) => steps.push(step),
  );

test('an analysis crosses to its thread and back as plain data', () => {
  const steps: string[] = [];
  const answer = analyzeBalances({ 100: 5, 500: -5 }, steps);
  expect(steps).toEqual(['Mali tablolar ve oranlar hesaplanıyor', 'Sonuçlar kayda hazırlanıyor']);
  expect(answer).toMatchObject({ blocked: false, records: { statements: [{ totalAssets: '5' }, {}] } });
  // `structuredClone` copies as a message between threads does; a function left among the records
  // would make it throw.
  expect(structuredClone(answer)).toEqual(answer);
  // With nothing against account 100 the balances add up to 5 instead of 0, which blocks the
  // analysis.
  expect(analyzeBalances({ 100: 5 })).toMatchObject({ blocked: true, requiresAcceptance: false });
});
