import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import { hasLongTermWork } from '#shared/analiz/long-term-work.ts';
import type { RevaluedCash, RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import {
  earlierResultDoubt,
  earlierResultWarning,
  isUnearnedSince,
  type PrintedResult,
} from '#shared/analiz/tablolar/balance/earlier-result.ts';
import { holdsClosedResult } from '#shared/analiz/tablolar/balance/result-moved.ts';
import { spendsBeforeIncome } from '#shared/analiz/tablolar/income/build.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import type { SoldAssets, UnpaidAssets } from '#shared/analiz/unpaid-assets.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import type { DataQualityCheck } from '#shared/belge/taninma/kontroller/check.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import type { CapitalBlock } from '#shared/contracts/uyum/tests.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { settledFigure, settledFigures } from '#shared/money/settled.ts';
import { commentRatios, type RatioComment } from '#shared/oran/commentary/comment.ts';
import {
  type CurrentRatioResult,
  computeCurrentRatio,
  currentRatioAsLibraryResult,
} from '#shared/oran/current-ratio.ts';
import type { ThresholdOverrides } from '#shared/oran/definitions/overrides.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { type ActionPlan, planAssessmentActions } from '#shared/oran/health/action-plan.ts';
import { computeHealthScore, type HealthScore } from '#shared/oran/health/health-score.ts';
import { bandSeverity } from '#shared/oran/health/judged-band.ts';
import { computeRatioLibrary } from '#shared/oran/library/library.ts';
import { inflationOn } from '#shared/parametre/inflation.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { isInterimPeriod, periodMonthsOf } from '#shared/sirket/periods/period-length.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { DayBalances, YearLedger } from '#shared/vergi/adat/year.ts';
import { KDV_ORAN_KODLARI } from '#shared/vergi/parameter-codes.ts';
import { buildIndirectCashflow, noCashflow } from '../analiz/cash-flow/build.ts';
import type { IndirectCashflow } from '../analiz/cash-flow/cash-flow.ts';
import type { KnownAccount } from '../analiz/cash-flow/current-accounts.ts';
import { type PeriodDepreciation, periodDepreciation } from '../analiz/cash-flow/depreciation.ts';
import { comparePeriods, markIncomeNotComparable, type PeriodComparison } from '../analiz/comparison.ts';
import { type AnalysisSource, type ConfidenceRecord, computeConfidence } from '../analiz/confidence.ts';
import { openBooks, withOpenBooks } from '../analiz/open-books.ts';
import { type PeriodBasis, type RelatedPeriods, resolvePeriodBasis } from '../analiz/period-basis.ts';
import { type PeriodStatements, restsOnEstimates, statementsOf } from '../analiz/statements.ts';
import type { BeyannameAnalysis } from '../beyanname/declaration/analysis.ts';
import { buildBeyannameAnalysisFromStatements } from '../beyanname/declaration/from-statements.ts';
import { buildCapitalBlock } from '../uyum/capital.ts';
import { type ComplianceResult, runComplianceTests } from '../uyum/compliance.ts';
import type { TaxRiskItem } from '../uyum/tax-risk/item.ts';
import { runTaxRisk } from '../uyum/tax-risk/run.ts';
import type { RelatedPartyMark } from '../uyum/thin-cap.ts';
import { type Assessment, assess } from './assessment.ts';
import { analysisChecks } from './checks.ts';

export interface AnalysisInput extends RelatedPeriods {
  lines: readonly ParsedMizanLine[];
  periodLabel: string;
  companyName: string;
  /** Tells which minimum capital applies. */
  companyType?: string;
  naceCode?: string | null;
  /** Its last day: the legal values of that day apply, but for those of the tax laws. */
  periodEnd: string;
  sourceType: AnalysisSource;
  /** At least a year lies between the comparison period and this one. */
  comparativeIsOlder?: boolean;
  /** What was read from the source; absent for lines that were never a file. */
  sourceInfo?: SourceInfo | null;
  /** What was sold in the last months whose cost isn't booked yet. */
  uncosted?: UncostedSales | null;
  /** The books of a company that existed before them brought no balances. */
  lacksOpening?: boolean;
  /** The balances since which its cash moved, where the year before ended with others or the period began amid its year. */
  flowOpening?: {
    label: string;
    lines: readonly ParsedMizanLine[];
    /** Why they differ. */
    note?: string | undefined;
  } | null;
  /** Its company was founded on this day of the fiscal year: nothing stood in its books before. */
  foundedOn?: string | null;
  /** The first day of books that lack the income of the year's months before. */
  incomeBeginsOn?: string | null;
  parameters?: ParameterSet | null;
  /** Bands of the company's sector. */
  overrides?: ThresholdOverrides | null;
  /** Whether the period ends with its fiscal year; without an answer it does. */
  closesYear?: boolean;
  /** The corporate tax return of the period. */
  declaration?: BeyannameMeta | null;
  /** The day of the tax laws' values, where the fiscal year ends in another calendar year. */
  taxDay?: string;
  /** The accounts that the company marked as related parties. */
  marks?: readonly RelatedPartyMark[];
  /** What moved on the accounts of partners and marked persons since the fiscal year began. */
  partnerYear?: YearLedger | null;
  /** With what they stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[];
  /** As the books' vouchers show them. */
  revaluedLoans?: readonly RevaluedLoan[];
  revaluedCash?: readonly RevaluedCash[];
  cashlessMoves?: readonly CashlessMove[];
  /** Fixed assets that were traded on credit, as the ledger tells it. */
  unpaidAssets?: readonly UnpaidAssets[];
  soldAssets?: readonly SoldAssets[];
  /** Those of other receivables and debts that are another company's of the group, or a partner's. */
  groupAccounts?: readonly KnownAccount[];
  /** Accounts of other receivables that another company of the group owes, whatever they are called. */
  sisterAccounts?: readonly string[];
  options: { acceptWarnings: boolean };
}

export interface BlockedAnalysis {
  blocked: true;
  /** Only warnings stand in the way, which the user may accept. */
  requiresAcceptance: boolean;
  reasons: string[];
  checks: DataQualityCheck[];
}

export interface AnalysisResult extends PeriodStatements {
  blocked: false;
  /** The end of the period, for which legal parameters were read. */
  asOf: string;
  checks: DataQualityCheck[];
  periodBasis: PeriodBasis & { periodMonths: number; annualized: boolean; comparable: boolean };
  /** None without an opening balance sheet. */
  cashflow: IndirectCashflow | null;
  depreciation: PeriodDepreciation | null;
  comparison: PeriodComparison | null;
  currentRatio: CurrentRatioResult;
  /** The 28 core ratios. */
  ratios: RatioResult[];
  /** Construction over several years is open, or was a year before. */
  longTermWork: boolean;
  comments: RatioComment[];
  health: HealthScore;
  confidence: ConfidenceRecord;
  plan: ActionPlan;
  assessment: Assessment;
  beyannameAnalysis: BeyannameAnalysis | null;
  compliance: ComplianceResult[];
  capital: CapitalBlock;
  taxRisks: TaxRiskItem[];
}

const NOT_COMPARABLE_NOTE = 'Karşılaştırma dönemi farklı uzunlukta olduğu için karşılaştırılamaz.';

/** Turns the lines of a period into all that an analysis run stores. */
export function runAnalysis(input: AnalysisInput): AnalysisResult | BlockedAnalysis {
  const { lines, parameters, overrides, declaration, periodLabel, periodEnd: asOf } = input;
  const periodMonths = periodMonthsOf(input.interimMonths);
  const basis = resolvePeriodBasis(input);
  const turnoversAlone = holdsTurnoversAlone(lines, basis.openingLines);
  const open = openBooks(input.sourceInfo ?? {}, {
    ...input,
    lacksOpening: input.lacksOpening || turnoversAlone,
  });
  const openingLines = open.balances ? null : basis.openingLines;
  const { uncosted, closesYear = true, sourceInfo } = input;
  const books = {
    openingLines: openingLines ?? [],
    isUnearned: !closesYear && !sourceInfo?.statementSource && isUnearnedSince(lines, periodMonths),
  };
  const statements = withEarlierResult(
    withOpenBooks(statementsOf(lines, periodMonths, uncosted, books), open),
    lines,
    books,
  );
  const { sheet, income } = statements;
  const checks = analysisChecks({
    ...statements,
    lines,
    sourceInfo: input.sourceInfo,
    companyType: input.companyType,
    turnoversAlone,
    uncosted,
  });
  const obstacle = obstacleIn(checks, input.options.acceptWarnings);
  if (obstacle) return obstacle;

  const previous = basis.comparativeLines && statementsOf(basis.comparativeLines, basis.comparativeMonths);
  const comparable = !previous || basis.comparativeMonths === periodMonths;
  const founded = !open.balances && !openingLines && input.foundedOn;
  const ownOpening = open.balances ? null : input.flowOpening;
  const withoutBalances = open.balances ?? (lacksBalanceSheet(lines) ? NO_BALANCE_SHEET : null);
  const openedWith = withoutBalances ? null : (ownOpening?.lines ?? (founded ? [] : openingLines));
  const depreciation = openedWith && periodDepreciation(lines, openedWith, input.cashlessMoves);
  const vatRate = parameterDecimal(resolveParameter(parameters, KDV_ORAN_KODLARI.genel, asOf));
  const flow = withoutBalances
    ? noCashflow(withoutBalances)
    : openedWith && cashflowOf(statements, lines, openedWith, depreciation, vatRate, input);
  const cashflow =
    flow?.available && ownOpening?.note ? { ...flow, yorum: [...flow.yorum, ownOpening.note] } : flow;
  const ratios = ratiosOf(statements, previous, cashflow, {
    overrides,
    parameters,
    asOf,
    comparativeIsOlder: input.comparativeIsOlder,
    isNew: Boolean(founded) && periodMonths < FIRST_MONTHS,
  });
  const plan = planOf(ratios, statements);
  const longTermWork = hasLongTermWork(lines, basis.openingLines, basis.comparativeLines);
  return {
    ...statements,
    blocked: false,
    asOf,
    checks,
    periodBasis: {
      ...basis,
      openingLabel: ownOpening?.label ?? (founded ? `${formatDateTR(founded)} kuruluşu` : basis.openingLabel),
      periodMonths,
      annualized: isInterimPeriod(periodMonths),
      comparable,
    },
    cashflow,
    depreciation,
    comparison: previous && comparisonOf(statements, previous, comparable),
    ...ratios,
    longTermWork,
    comments: commentRatios(ratios.ratios, {
      periodLabel,
      periodMonths,
      longTermWork,
      unearned: accountSum(lines, ['380', '480'], 'alacak'),
    }),
    confidence: confidenceOf(input, statements, checks, previous !== null),
    plan,
    assessment: assess({ periodLabel, totals: statements.totals, income, cashflow, plan, ...ratios }),
    ...settledFigures(legalChecksOf(input, statements, openingLines, open.balances), open.balances),
    beyannameAnalysis: declaration
      ? buildBeyannameAnalysisFromStatements({
          meta: declaration,
          naceCode: input.naceCode,
          lines,
          bs: sheet,
          is: income,
          openingLines,
          foundedOn: input.foundedOn,
          marks: input.marks,
          partnerYear: input.partnerYear,
          earlierBalances: input.earlierBalances,
          parameters,
          asOf: input.taxDay ?? asOf,
        })
      : null,
  };
}

const withEarlierResult = (
  statements: PeriodStatements,
  lines: readonly ParsedMizanLine[],
  books: Omit<PrintedResult, 'income'>,
): PeriodStatements => {
  const { sheet, income } = statements;
  const found = earlierResultWarning(sheet, lines, { ...books, income });
  if (found.length) return { ...statements, sheet: { ...sheet, warnings: [...sheet.warnings, ...found] } };
  const doubt =
    !income.available && holdsClosedResult(sheet, lines) && earlierResultDoubt(lines, books.openingLines);
  return doubt
    ? { ...statements, income: { ...income, reason: [income.reason, doubt].filter(Boolean).join(' ') } }
    : statements;
};

function legalChecksOf(
  {
    lines,
    parameters,
    declaration,
    companyType,
    naceCode,
    marks = [],
    partnerYear = null,
    earlierBalances = [],
    sisterAccounts,
    interimMonths,
    closesYear,
    taxDay,
    foundedOn,
    uncosted,
    periodEnd: asOf,
  }: AnalysisInput,
  { sheet, income, netResult }: PeriodStatements,
  openingLines: readonly ParsedMizanLine[] | null,
  withoutBalances: string | undefined,
): Pick<AnalysisResult, 'compliance' | 'capital' | 'taxRisks'> {
  const period = {
    lines,
    sheet,
    withoutBalances,
    uncosted: uncosted ?? null,
    openingLines,
    foundedOn,
    declaration,
    companyType,
    naceCode,
    marks,
    partnerYear,
    earlierBalances,
    ...(taxDay && { taxDay }),
  };
  return {
    compliance: runComplianceTests(period, parameters, asOf),
    capital: buildCapitalBlock(period, parameters, asOf),
    taxRisks: runTaxRisk(
      {
        ...period,
        sisterAccounts,
        balanceSheet: sheet,
        income,
        shown: netResult,
        months: periodMonthsOf(interimMonths),
        ...(closesYear !== undefined && { closesYear }),
      },
      parameters,
      asOf,
    ).items,
  };
}

/** An error stops the analysis; warnings do until the user has accepted them. */
function obstacleIn(checks: DataQualityCheck[], acceptWarnings: boolean): BlockedAnalysis | null {
  const failed = (severity: DataQualityCheck['severity']) =>
    checks.filter((check) => !check.passed && check.severity === severity).map(({ message }) => message);
  const errors = failed('ERROR');
  if (errors.length) return { blocked: true, requiresAcceptance: false, reasons: errors, checks };
  const warnings = failed('WARNING');
  if (!warnings.length || acceptWarnings) return null;
  return { blocked: true, requiresAcceptance: true, reasons: warnings, checks };
}

function cashflowOf(
  { sheet, netProfit }: PeriodStatements,
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
  depreciation: PeriodDepreciation | null,
  vatRate: Decimal | null,
  booked: Pick<
    AnalysisInput,
    'revaluedLoans' | 'revaluedCash' | 'cashlessMoves' | 'unpaidAssets' | 'soldAssets' | 'groupAccounts'
  >,
): IndirectCashflow {
  return netProfit.value
    ? buildIndirectCashflow({
        lines,
        openingLines,
        sheet,
        netProfit,
        depreciation,
        vatRate,
        revaluedLoans: booked.revaluedLoans,
        revaluedCash: booked.revaluedCash,
        cashlessMoves: booked.cashlessMoves,
        unpaidAssets: booked.unpaidAssets,
        soldAssets: booked.soldAssets,
        groupAccounts: booked.groupAccounts,
      })
    : noCashflow(`Dolaylı nakit akış tablosu üretilemedi: ${netProfit.note}`);
}

interface RatioOptions extends Pick<AnalysisInput, 'overrides' | 'parameters' | 'comparativeIsOlder'> {
  asOf: string;
  /** The company began some weeks ago. */
  isNew: boolean;
}

/** Before so many months what a new company has sold is mostly yet to be paid. */
const FIRST_MONTHS = 3;
const NEW_COMPANY = 'şirket yeni kuruldu, ilk satışlarının parası sonraki aylarda gelir';

const ofBalances = (ratio: CurrentRatioResult, open: string | undefined): CurrentRatioResult =>
  open && ratio.value ? { ...ratio, status: 'ESTIMATED', figure: settledFigure(ratio.figure, open) } : ratio;

function ratiosOf(
  { sheet, income, snapshot }: PeriodStatements,
  previous: PeriodStatements | null,
  cashflow: IndirectCashflow | null,
  { overrides, parameters, asOf, comparativeIsOlder, isNew }: RatioOptions,
): Pick<AnalysisResult, 'currentRatio' | 'ratios' | 'health'> {
  const operating = isNew ? null : cashflow;
  const obstacle = isNew ? NEW_COMPANY : DEPRECIATION_OBSTACLE;
  const currentRatio = ofBalances(computeCurrentRatio(sheet, overrides), snapshot.open?.balances);
  const library = computeRatioLibrary(
    {
      current: snapshot,
      previous: previous?.snapshot ?? null,
      previousIsOlder: comparativeIsOlder,
      incomeAvailable: income.available,
      estimated: restsOnEstimates({ sheet, income }),
      netProfitReliable: income.netProfitReliable,
      operatingCashflow: operating?.faaliyetNakit && {
        value: operating.faaliyetNakit,
        sources: operating.figures.faaliyet.sources,
      },
      cashflowObstacle: cashflow?.available && !operating?.faaliyetNakit ? obstacle : null,
      inflation: parameters && inflationOn(parameters, asOf),
    },
    overrides,
  );
  const previousRatio = previous && computeCurrentRatio(previous.sheet, overrides);
  return {
    currentRatio,
    ratios: [currentRatioAsLibraryResult(currentRatio, previousRatio), ...library],
    health: computeHealthScore(currentRatio, library),
  };
}

function planOf(
  { currentRatio, ratios, health }: Pick<AnalysisResult, 'currentRatio' | 'ratios' | 'health'>,
  { snapshot }: PeriodStatements,
): ActionPlan {
  const dso = ratios.find(({ code }) => code === 'DSO');
  return planAssessmentActions({
    topMoves: health.topMoves,
    currentRatioTargets: currentRatio.targets,
    dso: dso ? { value: dso.value, band: dso.band?.band ?? null, unit: dso.def.unit } : null,
    financeExpense: snapshot.financeExpense,
    coverageNote: health.coverageNote,
    outOfBand: ratios.some(({ def, band }) => bandSeverity({ ...def, band: band?.band ?? null })),
  });
}

function comparisonOf(
  current: PeriodStatements,
  previous: PeriodStatements,
  comparable: boolean,
): PeriodComparison {
  const comparison = comparePeriods(current, previous);
  return comparable ? comparison : markIncomeNotComparable(comparison, NOT_COMPARABLE_NOTE);
}

const confidenceOf = (
  { lines, sourceType, sourceInfo }: AnalysisInput,
  { sheet, income }: PeriodStatements,
  checks: readonly DataQualityCheck[],
  hasPreviousPeriod: boolean,
): ConfidenceRecord =>
  computeConfidence({
    sourceType,
    hasIncomeStatement: income.available,
    spendsBeforeIncome: spendsBeforeIncome(lines),
    hasPreviousPeriod,
    hasSyntheticPnl: sheet.hasSyntheticPnl,
    warningCount: checks.filter(({ passed, severity }) => !passed && severity === 'WARNING').length,
    skippedRowCount: sourceInfo?.skippedRowCount ?? 0,
    ocr: sourceInfo?.ocr ?? false,
  });
