/*
 * Turns the Beneish result of a run into the plain object that goes over the wire. The work can be
 * driven step by step or done in one go, and both ways pass through the same mapping, so their
 * answers have the same shape.
 */
import type { BeneishResult } from '#engine/oran/beneish/compute.ts';
import type { BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { TAX_RISK_ROUTE } from '#shared/oran/beneish-zones.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { beneishInSteps } from './result.ts';

export function* beneishViewInSteps(db: Db, run: AnalysisRunRow): Steps<BeneishDto> {
  return beneishToDto(yield* beneishInSteps(db, run), run);
}

export const beneishView = (...of: Parameters<typeof beneishViewInSteps>): BeneishDto =>
  atOnce(beneishViewInSteps(...of));

/**
 * What needs no conversion travels in the rest spreads. A variable loses `neutral`, and its
 * `figure` goes out as `value`; the drivers are copied, so the answer doesn't share its array with
 * the result.
 */
const beneishToDto = (
  { score, neutralBaseline, variables, drivers, accrual, ...result }: BeneishResult,
  { id: runId, companyId }: AnalysisRunRow,
): BeneishDto => ({
  runId,
  companyId,
  ...result,
  score: toFigureDto(score),
  neutralBaseline: decimalText(neutralBaseline),
  variables: variables.map(({ coefficient, contribution, deviation, figure, neutral: _, ...variable }) => ({
    ...variable,
    coefficient: decimalText(coefficient),
    value: toFigureDto(figure),
    contribution: decimalText(contribution),
    deviation: decimalText(deviation),
  })),
  drivers: [...drivers],
  accrual: { figure: toFigureDto(accrual.figure), text: accrual.text },
  taxRiskRoute: TAX_RISK_ROUTE,
  informational: true,
});
