/*
 * Applies the capital rules to the tests in a run's result; without capital results they get an
 * empty list.
 */
import { type LostCapital, lostCapitalOf } from '#shared/sirket/companies/capital-rules.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { resultOf } from './result.ts';

export const lostCapital = (run: AnalysisRunRow, companyType: string): LostCapital | null =>
  lostCapitalOf(resultOf(run).capital?.testler ?? [], companyType);
