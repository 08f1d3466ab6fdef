/*
 * Turns a finished analysis and what its caller knows into the records that a run stores.
 * Statements, ratios, comments and checks become rows of their own, while the rest goes through
 * storedResult into one JSON text. Decimals are put in wire form before any text is made, and long
 * source lists are capped on the way. Nothing is written here: buildAnalysisRecords returns plain
 * data, and the shape of storedResult is what later readers rely on through StoredRunResult.
 */
import type { RatioSnapshot } from '#shared/analiz/snapshot/amounts.ts';
import { type CheckRecord, checkRecords } from '#shared/belge/taninma/kontroller/records.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { RatioComment } from '#shared/oran/commentary/comment.ts';
import type { HealthScore } from '#shared/oran/health/health-score.ts';
import type { SectorSetRef } from '#shared/oran/sektor/dataset.ts';
import { cappedSources, type FigureDto, toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { toWire } from '#shared/wire/worker-wire.ts';
import type { IndirectCashflow } from '../../analiz/cash-flow/cash-flow.ts';
import {
  balanceSheetRecord,
  cashflowRecord,
  incomeStatementRecord,
  type StatementRecord,
} from '../../analiz/records/statements.ts';
import { restsOnEstimates } from '../../analiz/statements.ts';
import type { ComplianceResult } from '../../uyum/compliance.ts';
import type { TaxRiskItem } from '../../uyum/tax-risk/item.ts';
import type { AnalysisResult } from '../run-analysis.ts';
import { type RatioRecord, ratioRecord, type SectorContext } from './ratios.ts';

/** What the caller of an analysis knows and its records keep. */
export interface AnalysisContext extends SectorContext {
  /**
   * Stored with the run beside sectorRatios, so that a reader can tell which set of sector data
   * the bands came from.
   */
  sectorSet: SectorSetRef | null;
  /** The run with which this one is compared. */
  previousRunId: string | null;
  /**
   * Kept as given. It is separate from the opening and comparative labels, which storedResult
   * takes from the period basis of the analysis.
   */
  previousLabel: string | null;
  comparativePeriodId: string | null;
  /**
   * The opening and the comparative ids end up in the stored period basis next to labels that come
   * from the analysis. Caller and analysis must therefore speak of the same periods, since nothing
   * here compares them.
   */
  openingRunId: string | null;
  openingPeriodId: string | null;
  /** Tells the ledger lines of partners and marked persons on which the run rests. */
  partnerYearTrace?: string;
  /**
   * Source, count and number of unverified parameters are stored together under "parameters" and
   * don't influence the records otherwise.
   */
  parameterSource: 'tablo' | 'varsayilan';
  parameterCount: number;
  parameterUnverified: number;
}

/**
 * The figure is kept in wire form with its full sources, unlike the figures of ratios and tax
 * risks, which are capped.
 */
export interface HealthRecord extends Pick<HealthScore, 'total' | 'components' | 'topMoves'> {
  detail: { figure: FigureDto; coverageNote: string };
}

/** A comment of the run; those of scope "oran" belong to a ratio. */
export interface FindingRecord extends RatioComment {
  /** From 1. */
  orderNo: number;
  scope: 'oran';
}

/**
 * The bare value is dropped because the figure stands for it.
 */
export type TaxRiskRecord = Omit<TaxRiskItem, 'value' | 'figure'> & { figure: FigureDto };

/** All that a run stores. In the JSON texts decimals stand in wire form. */
export interface AnalysisRecords {
  statements: StatementRecord[];
  ratios: RatioRecord[];
  findings: FindingRecord[];
  checks: CheckRecord[];
  health: HealthRecord;
  compliance: ComplianceResult[];
  taxRisks: TaxRiskRecord[];
  contradictions: string[];
  /** Those that the books don't tell. */
  untoldContradictions: string[];
  /**
   * Also contained in confidenceJson, which holds the whole confidence with its figure; the number
   * here can be read without parsing.
   */
  confidenceScore: number;
  confidenceJson: string;
  resultJson: string;
  assessmentJson: string;
}

/**
 * toWire has to run before JSON.stringify. It marks decimals, as in {"$d":"1"}, so that
 * parseWireJson can give back decimals; stringify alone would leave plain text that looks like any
 * other string.
 */
const wireJson = (value: unknown): string => JSON.stringify(toWire(value));

/**
 * Order numbers are the index plus one, so ratios and comments keep the order in which the
 * analysis gave them. The two number series are independent: a comment finds its ratio by code and
 * not by number.
 */
export function buildAnalysisRecords(analysis: AnalysisResult, context: AnalysisContext): AnalysisRecords {
  const { health, confidence, cashflow } = analysis;
  // Made before the list because a run may have no cash flow. The statements are then two instead
  // of three, and balance sheet and income statement keep their places.
  const cashflowStatement = cashflowRecord(cashflow);
  return {
    statements: [
      balanceSheetRecord(analysis),
      incomeStatementRecord(analysis),
      ...(cashflowStatement ? [cashflowStatement] : []),
    ],
    ratios: analysis.ratios.map((ratio, index) => ratioRecord(ratio, index + 1, context)),
    findings: analysis.comments.map((comment, index) => ({ ...comment, orderNo: index + 1, scope: 'oran' })),
    checks: checkRecords(analysis.checks),
    health: {
      total: health.total,
      components: health.components,
      topMoves: health.topMoves,
      detail: { figure: toFigureDto(health.figure), coverageNote: health.coverageNote },
    },
    compliance: analysis.compliance,
    taxRisks: analysis.taxRisks.map(({ value: _, figure, ...item }) => ({
      ...item,
      figure: toCappedFigureDto(figure),
    })),
    contradictions: analysis.assessment.contradictions,
    untoldContradictions: analysis.assessment.untoldContradictions,
    confidenceScore: confidence.score,
    confidenceJson: wireJson({ ...confidence, figure: toFigureDto(confidence.figure) }),
    resultJson: wireJson(storedResult(analysis, context)),
    assessmentJson: wireJson(analysis.assessment),
  };
}

/** Behind an amount may stand thousands of accounts; the statement lines name them all. */
const cappedByKey = (sources: RatioSnapshot['sources']): RatioSnapshot['sources'] =>
  Object.fromEntries(Object.entries(sources).map(([key, own]) => [key, cappedSources(own)]));

/**
 * Returns a copy, so the analysis keeps its full sources and the statement records built from it
 * can still name them all. The type parameter lets the other fields pass through with their types.
 */
const capped = <Sourced extends { sources: readonly SourceRef[] }>(sourced: Sourced): Sourced => ({
  ...sourced,
  sources: cappedSources(sourced.sources),
});

/** The lines are a statement of their own. */
const cashflowTotals = ({ figures, ...cashflow }: IndirectCashflow): IndirectCashflow => ({
  ...cashflow,
  lines: [],
  figures: {
    faaliyet: capped(figures.faaliyet),
    yatirim: capped(figures.yatirim),
    finansman: capped(figures.finansman),
  },
});

/** What later readers of the run need beside its statements and ratios. */
export type StoredRunResult = ReturnType<typeof storedResult>;

/**
 * Its inferred return type is StoredRunResult, so adding, renaming or dropping a key here changes
 * what readers of stored runs may expect. Texts of earlier runs keep the keys they were written
 * with.
 */
function storedResult(analysis: AnalysisResult, context: AnalysisContext) {
  // Depreciation and cash flow may be absent; the && below then stores the absent value itself
  // instead of capping nothing. An absent reason becomes null and an absent partner trace an empty
  // text, so these two keys are present in the JSON, where undefined would vanish.
  const { sheet, income, periodBasis, cashflow } = analysis;
  const { openingLabel, comparativeLabel, periodMonths, annualized, comparable } = periodBasis;
  return {
    asOf: analysis.asOf,
    periodBasis: {
      periodMonths,
      annualized,
      comparable,
      openingRunId: context.openingRunId,
      openingPeriodId: context.openingPeriodId,
      openingLabel,
      comparativePeriodId: context.comparativePeriodId,
      comparativeLabel,
    },
    previousRunId: context.previousRunId,
    previousLabel: context.previousLabel,
    snapshot: { ...analysis.snapshot, sources: cappedByKey(analysis.snapshot.sources) },
    depreciation: analysis.depreciation && capped(analysis.depreciation),
    totals: analysis.totals,
    longTermWork: analysis.longTermWork,
    comparison: analysis.comparison,
    naceCode: context.naceCode,
    sectorRatios: context.sectorRatios,
    sectorSet: context.sectorSet,
    partnerYearTrace: context.partnerYearTrace ?? '',
    parameters: {
      source: context.parameterSource,
      count: context.parameterCount,
      unverified: context.parameterUnverified,
    },
    netProfitSource: analysis.netResult.source,
    balanced: sheet.balanced,
    balanceSheetWarnings: sheet.warnings,
    incomeReason: income.reason ?? null,
    incomeEstimated: income.estimated,
    profitEstimateNote: income.profitEstimateNote,
    estimated: restsOnEstimates(analysis),
    netProfitReliable: income.netProfitReliable,
    cashflow: cashflow && cashflowTotals(cashflow),
    currentRatio: analysis.currentRatio,
    beyannameAnalysis: analysis.beyannameAnalysis,
    capital: analysis.capital,
  };
}
