/*
 * Answers two calls: one hands out the reference lists and legal parameters in force today, the
 * other evaluates a single investment. Both resolve the parameters for the day of the request, and
 * both turn decimals into text before anything leaves, through the same parameter conversion.
 * Nothing is stored here.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { tesvikEligibility, tesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { incentiveDatasets } from '#shared/tesvik/veri/datasets.ts';
import type { IncentiveParameter } from '#shared/tesvik/yatirim/parameters.ts';
import { type EligibilityResult, evaluateEligibility } from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';
import { toEngineInput } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { resolveTesvikParameters } from '../yatirim/parameters.ts';

/**
 * Replaces the decimal value by its text and copies the other fields as they are.
 */
const parameterDto = ({ value, ...parameter }: IncentiveParameter) => ({
  ...parameter,
  value: decimalText(value),
});

/** The lists of the decision, as they stand on the day of the call. */
export function referenceData(ctx: HandlerContext): ResultOf<typeof tesvikReference> {
  // One date serves the parameters, the returned asOf and the expiry test, so the answer can't mix
  // two days.
  const asOf = todayOf(ctx);
  const datasets = incentiveDatasets();
  // The dates are compared as ISO text, which sorts like the calendar. The last application day
  // itself still counts: with 2026-12-31 as the limit, expired turns true on 2027-01-01.
  const { provinces: affected, lastApplicationDate, note } = datasets.earthquake();
  const parameters = resolveTesvikParameters(ctx.db, asOf);
  return {
    asOf,
    provinces: datasets.provinces().map(({ name, region }) => ({
      name,
      region,
      ek5Districts: [...datasets.ek5Districts(name)],
      earthquake: affected.includes(name),
    })),
    priorityTopics: [...datasets.priorityTopics()],
    technologyRules: [...datasets.raw.technology.data.rules],
    earthquake: { lastApplicationDate, note, expired: asOf > lastApplicationDate },
    ek5Gaps: [...datasets.raw.ek5.data.knownGaps],
    links: [...datasets.links()],
    sources: datasets.metas(),
    parameters: parameters.resolved().map(parameterDto),
    unresolvedParameters: parameters.unresolved(),
  };
}

/**
 * Takes parameters, programs and each programme's schedule out before figuresToDto sees the rest,
 * because these lists are converted entry by entry. A new nested list holding decimals needs the
 * same treatment.
 */
function toEligibilityDto({ parameters, programs, ...result }: EligibilityResult) {
  return {
    ...figuresToDto(result),
    programs: programs.map(({ schedule, ...program }) => ({
      ...figuresToDto(program),
      schedule: schedule.map(({ period, use, presentValue }) => ({
        period,
        use: decimalText(use),
        presentValue: decimalText(presentValue),
      })),
    })),
    parameters: parameters.map(parameterDto),
  };
}

/**
 * The input is first brought into the engine's form, then judged with the parameters of today; the
 * result is converted last.
 */
export const evaluateInvestment = (
  input: InputOf<typeof tesvikEligibility>,
  ctx: HandlerContext,
): ResultOf<typeof tesvikEligibility> =>
  toEligibilityDto(evaluateEligibility(toEngineInput(input), resolveTesvikParameters(ctx.db, todayOf(ctx))));
