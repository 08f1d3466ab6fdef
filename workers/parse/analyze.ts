/*
 * Turns an analysis sent over the wire back into plain input, runs it and gives an answer fit to
 * be sent back. The three sets of lines may arrive packed and are opened first; a blocked run
 * returns its checks as records, a finished one the records to be stored.
 */
import {
  type AnalysisContext,
  type AnalysisRecords,
  buildAnalysisRecords,
} from '#engine/calistirma/records/analysis-records.ts';
import { type AnalysisInput, type BlockedAnalysis, runAnalysis } from '#engine/calistirma/run-analysis.ts';
import { isPacked, type PackedLines, unpackLines } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import { type CheckRecord, checkRecords } from '#shared/belge/taninma/kontroller/records.ts';
import { fromWire, type Wire } from '#shared/wire/worker-wire.ts';
import type { ReportStep } from './tasks.ts';

type AnalysedLines = Pick<AnalysisInput, 'lines' | 'openingLines' | 'comparativeLines'>;

/** Stored trial balances come packed. */
export type SentAnalysis = Omit<AnalysisInput, keyof AnalysedLines> & {
  /**
   * Each set may be packed or plain independently of the others.
   */
  [Field in keyof AnalysedLines]: AnalysedLines[Field] | PackedLines;
};

/**
 * Each page is decoded and unpacked by itself, and the rows are joined in page order; lines that
 * aren't packed are returned as they came.
 */
const readyLines = <Lines extends readonly unknown[] | null | undefined>(lines: Lines | PackedLines) =>
  isPacked(lines) ? lines.flatMap((page) => unpackLines(new TextDecoder().decode(page))) : lines;

export interface AnalyzeInput {
  input: Wire<SentAnalysis>;
  /** Goes into the records only. */
  context: Wire<AnalysisContext>;
}

export type AnalyzeAnswer =
  | (Omit<BlockedAnalysis, 'checks'> & { checks: CheckRecord[] })
  | { blocked: false; records: AnalysisRecords };

export function analyze({ input, context }: AnalyzeInput, report: ReportStep): AnalyzeAnswer {
  report('Mali tablolar ve oranlar hesaplanıyor', 0.2);
  const { lines, openingLines, comparativeLines, ...sent } = fromWire(input);
  const analysis = runAnalysis({
    ...sent,
    lines: readyLines(lines),
    openingLines: readyLines(openingLines),
    comparativeLines: readyLines(comparativeLines),
  });
  // A blocked run ends here, so the second step is never reported and the context is never
  // unpacked.
  if (analysis.blocked) return { ...analysis, checks: checkRecords(analysis.checks) };
  report('Sonuçlar kayda hazırlanıyor', 0.8);
  return { blocked: false, records: buildAnalysisRecords(analysis, fromWire(context)) };
}
