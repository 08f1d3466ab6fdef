/*
 * Assembles the detail view of one analysis run from the columns of its row, the result and
 * confidence kept with it, and the checks and period basis looked up through the database. It
 * judges nothing anew. Where the result or the confidence lacks a part, a default stands in, so
 * the detail keeps its shape.
 */
import type { ConfidenceRecord } from '#engine/analiz/confidence.ts';
import type { AnalysisRunDetail } from '#shared/contracts/analiz/analiz.ts';
import { missing } from '#shared/money/figure.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listChecks } from '../../db/stores/analiz/run-results.ts';
import type { HandlerContext } from '../../router/context.ts';
import { runSummary } from '../context/summaries.ts';
import { periodBasisOf } from './period-basis.ts';
import { resultOf } from './result.ts';

/**
 * Parsed from JSON, the figure has its wire form instead of the engine's, so only that field's
 * type is swapped.
 */
type StoredConfidence = Omit<ConfidenceRecord, 'figure'> & { figure: FigureDto };

/** How a run came about and how far it can be trusted. */
export function runDetail({ db }: Pick<HandlerContext, 'db'>, run: AnalysisRunRow): AnalysisRunDetail {
  const result = resultOf(run);
  // This may yield nothing: the figure then becomes a missing one with a note and both lists are
  // empty, while the score still comes from the run's own column.
  const confidence = parseWireJson<StoredConfidence>(run.confidenceJson);
  // Any severity but ERROR and WARNING is shown as INFO, and `taxRisk` is left out entirely when
  // the run has no such version.
  return {
    run: runSummary(db, run),
    checks: listChecks(db, { runId: run.id }).map(({ checkCode, severity, passed, message }) => ({
      checkCode,
      severity: severity === 'ERROR' || severity === 'WARNING' ? severity : 'INFO',
      passed,
      message,
    })),
    confidence: {
      score: run.confidenceScore,
      figure: confidence?.figure ?? toFigureDto(missing('Güven skoru kaydı bulunamadı.')),
      breakdown: confidence?.breakdown ?? [],
      boosts: confidence?.boosts ?? [],
    },
    versions: {
      engine: run.engineVersion,
      formulaPack: run.formulaPackVersion,
      thresholdSet: run.thresholdSetVersion,
      template: run.templateVersion,
      ...(run.taxriskPackVersion && { taxRisk: run.taxriskPackVersion }),
    },
    thresholds: {
      naceCode: result.naceCode ?? null,
      sectorRatios: [...(result.sectorRatios ?? [])],
      sectorSet: result.sectorSet ?? null,
    },
    parameters: result.parameters ?? { source: 'varsayilan', count: 0, unverified: 0 },
    netProfitSource: result.netProfitSource ?? 'YOK',
    disclaimer: RATING_DISCLAIMER,
    periodBasis: periodBasisOf(db, run, result),
  };
}
