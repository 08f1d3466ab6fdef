/*
 * Gathers from one analysis run all that the company summary is computed from. `collect` is a
 * generator: it passes on the pauses of the section reads, joins the ratios with their sector
 * references and earlier terms, pauses once more, and then returns the whole input. One reason,
 * `outdated`, is read once per run and laid over the current figures of ratios, statements, health
 * and confidence, so that they agree on whether the books have moved on. Earlier values are given
 * only where the two periods can be compared.
 */
import type { Assessment } from '#engine/calistirma/assessment.ts';
import type { RatioSnapshot } from '#shared/analiz/snapshot/amounts.ts';
import { profitObstacle } from '#shared/analiz/snapshot/ratio-snapshot.ts';
import type { Steps } from '#shared/data/steps.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { operatingCashflowOf } from '#shared/oran/advanced/cash-quality.ts';
import { perDay } from '#shared/oran/advanced/working-capital.ts';
import { hasComparable } from '#shared/oran/evaluation/result.ts';
import { CORE_CODES, computeExtendedRatios } from '#shared/oran/library/library.ts';
import { compareWithSectorSet } from '#shared/oran/sektor/comparison.ts';
import {
  type CompanySummaryInput,
  dataOf,
  type SectionData,
  type StatementValue,
  type SummaryRatio,
} from '#shared/ozet/summary/input.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import { runDetail } from '../../analiz/runs/detail.ts';
import { lostCapital } from '../../analiz/runs/lost-capital.ts';
import { ratioNotesOf } from '../../analiz/runs/ratio-notes.ts';
import { difference, snapshotValue } from '../../analiz/views/snapshot-figures.ts';
import { listFindings, listRatioResults } from '../../db/stores/analiz/run-results.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { AdvancedContext } from '../../oran/advanced/context.ts';
import type { ExtendedRun } from '../../oran/advanced/debt-service.ts';
import { sectorEntryRows } from '../../oran/advanced/views.ts';
import { planInputOf } from '../../oran/ratios/action-plan.ts';
import { ratioComments, ratioFromRow } from '../../oran/ratios/stored-ratio.ts';
import { sectorSelectionFor } from '../../oran/sektor/company-set.ts';
import { runStanding } from '../../oran/views/run-standing.ts';
import { storedHealth } from '../../oran/views/scores.ts';
import type { HandlerContext } from '../../router/context.ts';
import { readSections } from './sections.ts';

/**
 * Keyed by ratio code. A code without a reference has no entry, which `summaryRatios` turns into
 * null.
 */
type SectorReferences = ReadonlyMap<string, NonNullable<SummaryRatio['sector']>>;

/** The company's own entries, and over them the medians of the set that fits it. */
function sectorReferences(ctx: HandlerContext, loaded: ExtendedRun, company: CompanyRow): SectorReferences {
  const references = new Map<string, { value: Decimal; label: string }>();
  for (const { code, median, average, source, year } of sectorEntryRows(ctx, loaded)) {
    // The average steps in only when there is no median at all, and the label below follows the
    // same choice, so the reader is told which of the two the number is.
    const value = (median ?? average)?.value;
    if (value)
      references.set(code, { value, label: `${source}, ${year} ${median ? 'medyanı' : 'ortalaması'}` });
  }
  const selection = sectorSelectionFor(ctx.db, company, loaded.context.summary.periodEndDate);
  // Without a fitting set, the company's own entries stand alone.
  if (selection.kind !== 'var') return references;
  const { rows, setLabel } = compareWithSectorSet(selection.match, [
    ...loaded.context.ratios,
    ...loaded.extended,
  ]);
  // This runs second on purpose: `set` replaces the company's own entry for the same code. A code
  // for which the set has no median keeps its entry.
  for (const { code, median } of rows)
    if (median.value) references.set(code, { value: D(median.value), label: `${setLabel} medyanı` });
  return references;
}

/**
 * Joins each ratio, core and extended, with its sector reference, its stored comment and the terms
 * it had a period before. The earlier core ratios are read from the previous run's stored results,
 * while the earlier extended ones are computed anew with the previous period put in the place of
 * the current one.
 */
function summaryRatios(ctx: HandlerContext, loaded: ExtendedRun, company: CompanyRow): SummaryRatio[] {
  const { context, extended } = loaded;
  const { run, previous } = context;
  const sectors = sectorReferences(ctx, loaded, company);
  const comments = ratioComments(listFindings(ctx.db, run.id));
  // Sales and costs of periods of different length tell nothing of what has moved.
  const earlier =
    run.prevRunId && previous && isComparable(context)
      ? [
          ...listRatioResults(ctx.db, run.prevRunId).map(ratioFromRow),
          ...computeExtendedRatios({ ...context, current: previous, previous: null, debtService: null }),
        ]
      : [];
  return [...context.ratios, ...extended].map((ratio) => {
    const { code, def, band, prevValue } = ratio;
    const { name, group, unit, direction, bands } = def;
    // Two gates must open: the periods must be equally long, or `earlier` is empty, and the ratio
    // itself must have a comparable. Otherwise both terms have null as their previous value and
    // `previousEstimated` is false.
    const before = hasComparable(ratio) ? earlier.find((other) => other.code === code) : undefined;
    const term = (side: 'numerator' | 'denominator') => ({
      label: ratio[side].label,
      value: ratio[side].value,
      previous: before?.[side].value ?? null,
    });
    return {
      code,
      name,
      group,
      unit,
      direction,
      bands,
      figure: ratio.figure,
      previous: prevValue,
      previousEstimated: before?.figure.status === 'tahmini',
      band: band?.band ?? null,
      bandLabel: band?.label ?? null,
      action: comments.get(code)?.aksiyon ?? null,
      extended: !CORE_CODES.has(code),
      negativeIsCritical: def.negativeIsCritical ?? false,
      numerator: term('numerator'),
      denominator: term('denominator'),
      sector: sectors.get(code) ?? null,
    };
  });
}

/**
 * A run of 12 months compares with one of 12 but not with one of 9. Without a previous period the
 * left side is undefined, so the answer is false and callers need no check of their own.
 */
const isComparable = ({ current, previous }: AdvancedContext): boolean =>
  previous?.base.periodMonths === current.base.periodMonths;

/** Unless it is less sure already. */
const asEstimate = (one: Figure): Figure => (one.status === 'kesin' ? { ...one, status: 'tahmini' } : one);

/**
 * Balance sheet values stand at a date, so they are compared whatever the length of the periods.
 * Sales and profit add up over the period and are compared only when `isComparable` holds.
 */
function statementValues(
  context: AdvancedContext,
  outdated: string | null,
): CompanySummaryInput['statements'] {
  const { current, previous } = context;
  // Only the current figure is settled against `outdated`, since that reason concerns this run's
  // books. The previous one is passed on as read, or is null when there is nothing to compare.
  const both = (read: (base: RatioSnapshot) => Figure, compared = true): StatementValue => ({
    current: settledFigure(read(current.base), outdated),
    previous: previous && compared ? read(previous.base) : null,
  });
  const flow = (key: 'netProfit' | 'netSales', compared = isComparable(context)) =>
    both((base) => snapshotValue(base, key), compared);
  /** What holds the period's result is as sure as that. */
  const withResult = (value: StatementValue): StatementValue => ({
    current: context.estimated ? asEstimate(value.current) : value.current,
    previous: value.previous && context.previousEstimated ? asEstimate(value.previous) : value.previous,
  });
  // Net profit needs more than equal periods: when `profitObstacle` finds something between the
  // two snapshots, the earlier profit is left out while the earlier sales still show.
  const isSameMeasure = previous && !profitObstacle(current.base, previous.base);
  const netProfit = flow('netProfit', isComparable(context) && Boolean(isSameMeasure));
  // Equity goes through `withResult` like net profit, because it contains the period's result: an
  // estimated result makes a certain equity an estimate too. Sales and total assets keep their own
  // status.
  return {
    workingCapital: both((base) =>
      difference(snapshotValue(base, 'donen'), snapshotValue(base, 'kvyk'), 'Net işletme sermayesi'),
    ),
    netProfit: withResult(netProfit),
    netSales: flow('netSales'),
    equity: withResult(both((base) => snapshotValue(base, 'ozkaynak'))),
    totalAssets: both((base) => snapshotValue(base, 'aktif')),
    operatingCashflow: operatingCashflowOf(current),
  };
}

/**
 * Counts distinct codes, not mentions: if two tests refer to the same unapproved parameter, it
 * counts once. References with status `YOK` are left out along with the approved ones.
 */
const unverifiedParametersOf = (tests: SectionData['compliance']): number =>
  new Set(
    tests.flatMap(({ parameterRefs }) =>
      parameterRefs.flatMap(({ code, status }) => (status === 'ONAYLI' || status === 'YOK' ? [] : code)),
    ),
  ).size;

export function* collect(
  ctx: HandlerContext,
  loaded: ExtendedRun,
  company: CompanyRow,
): Steps<CompanySummaryInput> {
  const { db } = ctx;
  const { context } = loaded;
  const { run, summary, current, estimated: incomeEstimated, incomeAvailable, previousLabel } = context;
  const { confidence, checks } = runDetail(ctx, run);
  // `yield*` hands each pause of the section reads to whoever drives this generator, and gives
  // back the sections once they are complete.
  const sections = yield* readSections(ctx, loaded);
  const outdated = outdatedByBooks(db, run);
  const ratios = summaryRatios(ctx, loaded, company).map((ratio) => ({
    ...ratio,
    figure: settledFigure(ratio.figure, outdated),
  }));
  // A pause after the ratios, so that the driver can let other work in before the remaining reads.
  yield;
  // A run without stored health detail gets null for `health` below, not a score of zero.
  const { detail, components = [] } = storedHealth(db, run.id);
  const before = run.prevRunId ? runSummary(db, { id: run.prevRunId }) : null;
  // The sections are spread first, so a key written below wins over a section of the same name.
  // Confidence is tested against null and not for truth, so a score of 0 still gives a figure. A
  // run without a stored assessment has an empty list of contradictions.
  return {
    ...sections,
    companyType: company.companyType,
    lostCapital: lostCapital(run, company.companyType),
    standing: runStanding(db, run),
    ratios,
    statements: statementValues(context, outdated),
    incomeAvailable,
    workingCapitalDays: { sales: perDay(current, 'netSales'), costs: perDay(current, 'smm') },
    health: detail
      ? {
          figure: settledFigure(fromFigureDto(detail.figure), outdated),
          previous: before?.healthTotal ?? null,
          coverageNote: detail.coverageNote,
          components,
        }
      : null,
    confidence:
      confidence.score === null
        ? null
        : {
            figure: settledFigure(fromFigureDto(confidence.figure), outdated),
            previous: before?.confidenceScore ?? null,
          },
    quality: {
      unverifiedParameters: unverifiedParametersOf(dataOf(sections.compliance) ?? []),
      incomeEstimated,
      ratioNotes: ratioNotesOf(db, run),
      warningsAccepted: summary.warningsAccepted,
      warningReason: summary.warningReason,
      failedChecks: checks.filter(({ passed }) => !passed),
    },
    contradictions: parseWireJson<Assessment>(run.assessmentJson)?.contradictions ?? [],
    plan: planInputOf(
      db,
      run,
      context.ratios.find(({ code }) => code === 'DSO'),
    ),
    previousLabel,
  };
}
