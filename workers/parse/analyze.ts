import {
  type AnalysisContext,
  type AnalysisRecords,
  buildAnalysisRecords,
  type CheckRecord,
  checkRecords,
} from '#engine/analysis/records/analysis-records.ts';
import { type AnalysisInput, type BlockedAnalysis, runAnalysis } from '#engine/analysis/run-analysis.ts';
import { fromWire, type Wire } from '#shared/wire/worker-wire.ts';
import type { ReportStep } from './tasks.ts';

export interface AnalyzeInput {
  input: Wire<AnalysisInput>;
  /** Goes into the records only. */
  context: Wire<AnalysisContext>;
}

export type AnalyzeAnswer =
  | (Omit<BlockedAnalysis, 'checks'> & { checks: CheckRecord[] })
  | { blocked: false; records: AnalysisRecords };

export function analyze({ input, context }: AnalyzeInput, report: ReportStep): AnalyzeAnswer {
  report('Mali tablolar ve oranlar hesaplanıyor', 0.2);
  const analysis = runAnalysis(fromWire(input));
  if (analysis.blocked) return { ...analysis, checks: checkRecords(analysis.checks) };
  report('Sonuçlar kayda hazırlanıyor', 0.8);
  return { blocked: false, records: buildAnalysisRecords(analysis, fromWire(context)) };
}
