/*
 * Gathers what there is to tell of a run's ratios and shapes it for the wire. `ratioInfosForRun`
 * reads the rows, comments, plan and earlier run once and builds an entry for each ratio from
 * them; `ratioInfoToDto` then turns one entry into the answer. The run's value travels beside the
 * info as a ready figure, because the info itself is built from the bare result.
 */
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { termText } from '#shared/oran/commentary/comment.ts';
import { figureUnitOf, RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import type { RatioTerm } from '#shared/oran/evaluation/result.ts';
import { buildRatioInfo, type RatioInfo } from '#shared/oran/info/ratio-info.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { type FigureDto, toFigureDto, toSourceRefDto } from '#shared/wire/figure-dto.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { previousRunOf } from '../../analiz/views/compare-run.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listFindings, listRatioResults, type RatioResultRow } from '../../db/stores/analiz/run-results.ts';
import { termFigure } from '../views/ratio-cards.ts';
import { planOf } from './action-plan.ts';
import { detailOf, ratioComments, ratioFigure, ratioFromRow, sectorOf } from './stored-ratio.ts';

/**
 * `storedFigure` is null when there is no value, and also when only the definition is told.
 */
export interface RatioInfoEntry {
  info: RatioInfo;
  /** The value of the run with its sources. */
  storedFigure: FigureDto | null;
}

const NOT_STORED_REASON =
  'Bu ek oran analiz çalıştırması kaydında tutulmaz; değeri Oranlar ve Yorumlar ekranının "Ek oranlar" sekmesinde görünür.';

/** The ratios of a run, or those of them that are asked for, with all there is to tell. */
export function ratioInfosForRun(db: Db, run: AnalysisRunRow, codes?: readonly string[]): RatioInfoEntry[] {
  // All rows are read even when a single code is asked for, because the plan weighs the ratios of
  // the run together.
  const rows = listRatioResults(db, run.id);
  const byCode = new Map(rows.map((row) => [row.ratioCode, row]));
  const comments = ratioComments(listFindings(db, run.id));
  const previousRun = previousRunOf(db, run);
  // Without an earlier run this map is empty, and so is the comparison of every ratio.
  const earlier = new Map(
    (previousRun ? listRatioResults(db, previousRun.id) : []).map((row) => [row.ratioCode, row]),
  );
  const plan = planOf(db, run, rows);
  const periodMonths = periodOfStoredRun(db, run).interimMonths;

  const storedEntry = (row: RatioResultRow): RatioInfoEntry => {
    const detail = detailOf(row);
    // `ratioFromRow` knows only the row, so the length of the period is added here from the run.
    const result = { ...ratioFromRow(row), periodMonths };
    const before = earlier.get(row.ratioCode);
    const info = buildRatioInfo({
      definition: result.def,
      result,
      previous: before ? ratioFromRow(before) : null,
      periodLabel: run.periodLabel,
      previousPeriodLabel: previousRun?.periodLabel,
      sector: sectorOf(detail),
      comment: comments.get(row.ratioCode),
      plan,
    });
    // The test is for null and not for a falsy value, so a ratio of zero keeps its figure.
    return { info, storedFigure: row.value === null ? null : ratioFigure(row, detail) };
  };
  // Codes that are asked for keep their order; without them the ratios that have a row are told,
  // in the order of the rows. A code without a definition in the library drops out, even if the
  // run has a row for it, so the result may be shorter than the list asked for.
  return (codes ?? [...byCode.keys()]).flatMap((code) => {
    const definition = findRatioDefinition(code);
    if (!definition) return [];
    const row = byCode.get(code);
    if (row) return [storedEntry(row)];
    // With no result to build on, the info holds the definition, and its reason is replaced by the
    // one that says where the value can be seen. The service may still swap this entry for a
    // computed one.
    const info = buildRatioInfo({ definition, periodLabel: run.periodLabel });
    return [{ info: { ...info, missingReason: NOT_STORED_REASON }, storedFigure: null }];
  });
}

/**
 * A term that can't be written shows the placeholder for an empty value, while `value` still
 * carries its sources.
 */
const termDto = (ratioCode: string, term: RatioTerm) => ({
  label: term.label,
  valueText: termText(term, ratioCode) ?? EMPTY_VALUE,
  value: termFigure(ratioCode, term.label, decimalText(term.value), term.sources.map(toSourceRefDto)),
});

/**
 * `run` is null when only the definition is told; the company is then the one that the caller
 * named, if any. With a run, the run's own company counts.
 */
interface Described {
  run: AnalysisRunRow | null;
  companyId: string | null;
}

export function ratioInfoToDto(
  { info, storedFigure }: RatioInfoEntry,
  { run, companyId }: Described,
): RatioInfoDto {
  // `periodLabel` is taken out of the rest because the context gives it from the run, as null when
  // there is none.
  const { definition, periodLabel: _, current, previous, comment, whatToDo, ...rest } = info;
  const { code, name, group, unit, direction, formulaText, shortDescription, meaning } = definition;
  // The rest is spread first, so the fields named below win over it. A run labelled 2025 with
  // number 1 reads "2025 · sürüm 1". A current value without a stored figure goes out as a figure
  // with no sources. A horizon of 60 becomes the text "60", and a step without one gets null.
  return {
    ...rest,
    code,
    name,
    group,
    groupLabel: RATIO_GROUP_LABELS[group],
    unit,
    direction,
    formulaText,
    shortDescription,
    meaning,
    basis: {
      text: definition.basis,
      verificationStatus: definition.verificationStatus,
      validFrom: definition.validFrom,
    },
    context: {
      runId: run?.id ?? null,
      companyId: run?.companyId ?? companyId,
      periodLabel: run?.periodLabel ?? null,
      runLabel: run && `${run.periodLabel} · sürüm ${run.runNo}`,
    },
    current: current && {
      ...current,
      value: storedFigure ?? toFigureDto(figure(current.value, [], { unit: figureUnitOf(unit) })),
      numerator: termDto(code, current.numerator),
      denominator: termDto(code, current.denominator),
    },
    previous: previous && {
      ...previous,
      value: decimalText(previous.value),
      change: decimalText(previous.change),
    },
    comment: comment && { ...comment, evidence: { ...comment.evidence } },
    whatToDo: whatToDo.map(({ horizon, ...step }) => ({
      ...step,
      horizon: horizon === undefined ? null : String(horizon),
    })),
    disclaimer: RATING_DISCLAIMER,
  };
}
