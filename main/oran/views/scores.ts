/*
 * Builds the score view and the written assessment of a run from its stored records. storedHealth
 * parses the JSON columns of the financial score, and scoreView adds the summary and confidence
 * from runDetail. assessmentView parses the stored texts, but builds the ratio cards anew from the
 * stored rows and uses them twice: to drop a sentence they contradict and to fill the finance
 * director's cards.
 */
import type { Assessment } from '#engine/calistirma/assessment.ts';
import type { HealthRecord } from '#engine/calistirma/records/analysis-records.ts';
import { lengthText } from '#shared/analiz/period-basis.ts';
import type { AssessmentView, ScoreView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { missing } from '#shared/money/figure.ts';
import { WATCHING_STEP } from '#shared/oran/health/action-plan.ts';
import { bandSeverity } from '#shared/oran/health/judged-band.ts';
import { DAYS_IN_YEAR, isInterimPeriod } from '#shared/sirket/periods/period-length.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { runDetail } from '../../analiz/runs/detail.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { getFinancialScore } from '../../db/stores/analiz/run-results.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { buildCfoCards } from './cfo-cards.ts';
import { ratioCards } from './ratio-cards.ts';

/** The health score as the run keeps it; empty for a run without one. */
export function storedHealth(db: Db, runId: string): Partial<HealthRecord> {
  const score = getFinancialScore(db, runId);
  // The empty object lets callers set their own defaults by destructuring.
  if (!score) return {};
  return {
    total: score.total,
    detail: parseWireJson<HealthRecord['detail']>(score.detailJson) ?? undefined,
    components: parseWireJson<HealthRecord['components']>(score.componentsJson) ?? [],
    topMoves: parseWireJson<HealthRecord['topMoves']>(score.topMovesJson) ?? [],
  };
}

export function scoreView(db: Db, run: AnalysisRunRow): ScoreView {
  // Destructuring defaults apply to undefined, not to null. That is why storedHealth turns a null
  // detail into undefined and null lists into empty ones.
  const { total = null, detail, components = [], topMoves = [] } = storedHealth(db, run.id);
  const { run: summary, confidence, disclaimer } = runDetail({ db }, run);
  // A run without a score still gets a full view: a null total, a missing figure that says so, and
  // empty lists. The lists are copied, down to the ratios of a component, so the view has arrays
  // of its own.
  return {
    run: summary,
    health: {
      total,
      figure: detail?.figure ?? toFigureDto(missing('Sağlık puanı kaydı yok.')),
      coverageNote: detail?.coverageNote ?? '',
      components: components.map((component) => ({ ...component, ratios: [...component.ratios] })),
      topMoves: [...topMoves],
    },
    confidence,
    disclaimer,
  };
}

/** `weakBeside`: something weak is shown beside the run's ratios. */
export function assessmentView(db: Db, run: AnalysisRunRow, { weakBeside = false } = {}): AssessmentView {
  // The parsed assessment can be null, so each text and list below falls back to an empty one.
  const assessment = parseWireJson<Assessment>(run.assessmentJson);
  const cards = ratioCards(db, run.id);
  // One card with a truthy severity is enough. WATCHING_STEP is then taken out of the 60-day
  // actions, as it would deny the weakness shown beside it; the other actions stay in their order.
  const outOfBand = weakBeside || cards.some(bandSeverity);
  const summary = runSummary(db, run);
  return {
    run: summary,
    summaryParagraph: assessment?.summaryParagraph ?? '',
    healthLine: assessment?.healthLine ?? '',
    strengths: assessment?.strengths ?? [],
    risks: assessment?.risks ?? [],
    contradictions: assessment?.contradictions ?? [],
    actions30: assessment?.actions30 ?? [],
    actions60: (assessment?.actions60 ?? []).filter((text) => !outOfBand || text !== WATCHING_STEP),
    actions90: assessment?.actions90 ?? [],
    cfoCards: buildCfoCards(cards),
    cashCycleNote: cashCycleNote(
      summary.interimMonths,
      companyYears(db, run.companyId).closesYear(periodOfStoredRun(db, run)),
    ),
    disclaimer: RATING_DISCLAIMER,
  };
}

/**
 * The length of the period is added for interim periods only. The suffix "dir" is attached
 * straight to what lengthText returns, so by Turkish vowel harmony that text must end in a word
 * that takes this form.
 */
export function cashCycleNote(months: number, closesYear: boolean): string {
  const { value, basis } = DAYS_IN_YEAR;
  const note = `Nakit dönüşüm süresi = ortalama tahsil süresi + stokta kalma süresi − ortalama ödeme süresi. Gün hesapları ${value} gün esasıyladır (${basis}) ve dönem sonu bakiyeleri kullanılır.`;
  return isInterimPeriod(months)
    ? `${note} Bu dönem ${lengthText(months, closesYear)}dir; süreler yıllıklandırılmadığı için yıllık dönemle doğrudan karşılaştırılmamalıdır.`
    : note;
}
