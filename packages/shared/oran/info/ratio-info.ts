/*
 * Gathers what can be told of one ratio into a single record: its definition and bands, the
 * company's current and previous values, why a value is absent, and what to do. Without a run only
 * the general part is filled and the reason asks the reader to choose one. Advice comes from the
 * comment and the plan, with general steps standing in when there is no comment. The numbers
 * quoted in that advice are collected beside it as evidence.
 */
import type { BandCode } from '../../analiz/bands.ts';
import type { Decimal } from '../../money/decimal.ts';
import { formatRatioChange, formatRatioValue } from '../../text/ratio-value.ts';
import { bandRangeText } from '../commentary/bands.ts';
import type { RatioComment } from '../commentary/comment.ts';
import {
  asksForRun,
  generalActions,
  type RatioAction,
  type RatioInfoBand,
} from '../commentary/general-actions.ts';
import { targetGap } from '../commentary/target-gap.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import {
  type ThresholdOrigin,
  thresholdOrigin,
  thresholdSourceText,
} from '../definitions/threshold-source.ts';
import { hasComparable, type RatioResult, type RatioStatus, type RatioTerm } from '../evaluation/result.ts';

/** Whether the bands of a stored ratio are those of the company's sector. */
export interface RatioSector {
  sector: boolean;
  naceCode: string | null;
}

/** A step of the run's action plan, with the numbers that its text quotes. */
export interface PlannedAction {
  text: string;
  horizon: number;
  ratioCode: string | null;
  /**
   * Shared by the steps of a plan, so it can hold numbers that this text doesn't quote.
   */
  evidence: Readonly<Record<string, string>>;
}

export interface RatioInfoInput {
  definition: RatioDefinition;
  periodLabel: string;
  result?: RatioResult | null;
  previous?: RatioResult | null;
  previousPeriodLabel?: string | null;
  sector?: RatioSector | null;
  comment?: RatioComment | null;
  plan?: readonly PlannedAction[];
}

export interface RatioInfo {
  definition: RatioDefinition;
  bands: RatioInfoBand[];
  idealBand: RatioInfoBand | null;
  thresholdSource: ThresholdOrigin;
  sectorAvailable: boolean;
  thresholdBadge: string;
  naceCode: string | null;
  periodLabel: string;
  current: {
    value: Decimal;
    valueText: string;
    status: RatioStatus;
    band: BandCode | null;
    bandLabel: string | null;
    bandMeaning: string | null;
    numerator: RatioTerm;
    denominator: RatioTerm;
  } | null;
  /**
   * Null when there is a value, and also when the ratio doesn't apply, which has its own reason
   * below.
   */
  missingReason: string | null;
  /** The value isn't awaited: the amounts allow none. */
  notCalculable: boolean;
  notApplicable: string | null;
  previous: {
    value: Decimal;
    valueText: string;
    band: BandCode | null;
    bandLabel: string | null;
    periodLabel: string;
    /**
     * Null when the current value is absent or can't be compared, even though the previous value
     * is shown.
     */
    change: Decimal | null;
    changeText: string | null;
  } | null;
  comment: RatioComment | null;
  whatToDo: RatioAction[];
  evidence: Record<string, string>;
}

const NO_RUN_REASON = 'Şirketteki değeri görmek için bir analiz çalıştırması seçin.';

/** All there is to tell of a ratio; without a result only what holds for every company. */
export function buildRatioInfo(input: RatioInfoInput): RatioInfo {
  // The defaults replace only undefined; an explicit null passes through and is handled the same
  // way further down. The previous period is read from the input by its own helper.
  const { definition, periodLabel, result = null, sector = null, comment = null, plan = [] } = input;
  const bands = definition.bands.map((band) => ({
    ...band,
    rangeText: bandRangeText(definition.unit, band),
  }));
  const ideal = bands.find(({ band }) => band === 'IYI');
  // The plan covers the whole run, so steps for other ratios, or for none, are dropped here.
  const steps = plan.filter(({ ratioCode }) => ratioCode === definition.code);
  // The definition is spread last, so its own fields win over the sector's where names meet.
  const source = { sector: sector?.sector, naceCode: sector?.naceCode, ...definition };
  // In the evidence later sources win on the same key: the plan's numbers over the target gap, and
  // that over the comment's. Among the steps the comment's action comes first, then the plan; once
  // a result exists, general steps that ask for a run are left out.
  return {
    definition,
    bands,
    idealBand: ideal ?? null,
    thresholdSource: thresholdOrigin(source),
    sectorAvailable: sector?.sector ?? false,
    thresholdBadge: sector?.sector ? thresholdSourceText(source) : 'Genel eşik — sektör verisi bulunmuyor',
    naceCode: sector?.naceCode ?? null,
    periodLabel,
    current: currentOf(result),
    missingReason: missingReasonOf(result),
    notCalculable: result?.status === 'NOT_CALCULABLE' && !result.notApplicable,
    notApplicable: result?.notApplicable?.reason ?? null,
    previous: previousOf(input),
    comment,
    whatToDo: [
      ...(comment ? [{ text: comment.aksiyon, source: 'yorum' } as const] : []),
      ...steps.map(({ text, horizon }) => ({ text, horizon, source: 'plan' }) as const),
      ...(comment
        ? []
        : generalActions(definition, ideal, bands).filter((step) => !(result && asksForRun(step)))),
    ],
    evidence: {
      ...comment?.evidence,
      ...(result && targetGap(definition, result)),
      ...Object.fromEntries(steps.flatMap(quotedBy)),
    },
  };
}

/** The steps of a plan share one list of numbers, most of which belong to other ratios. */
const quotedBy = ({ text, evidence }: PlannedAction) =>
  Object.entries(evidence).filter(([, number]) => text.includes(number));

function missingReasonOf(result: RatioResult | null): string | null {
  if (!result) return NO_RUN_REASON;
  // A Decimal is an object and therefore truthy even at zero, so a ratio of 0 counts as present.
  if (result.value || result.notApplicable) return null;
  return result.figure.note ?? `${result.def.name} hesaplanamadı.`;
}

function currentOf(result: RatioResult | null): RatioInfo['current'] {
  // Having a result is not enough: one without a value gives null here and is explained by the
  // missing reason instead.
  if (!result?.value) return null;
  const { def, value, status, band, numerator, denominator } = result;
  return {
    value,
    valueText: formatRatioValue(def.unit, value),
    status,
    band: band?.band ?? null,
    bandLabel: band?.label ?? null,
    bandMeaning: band?.meaning ?? null,
    numerator,
    denominator,
  };
}

function previousOf({ result, previous, previousPeriodLabel }: RatioInfoInput): RatioInfo['previous'] {
  if (!previous?.value) return null;
  const { def, value, band } = previous;
  // Current minus previous, so a rise from 1.20 to 1.50 gives 0.30 whether or not a rise is good
  // for this ratio.
  const change = result?.value && hasComparable(result) ? result.value.minus(value) : null;
  // An unchanged ratio still gets a text, since a Decimal of zero is truthy; only a null change
  // has none.
  return {
    value,
    valueText: formatRatioValue(def.unit, value),
    band: band?.band ?? null,
    bandLabel: band?.label ?? null,
    periodLabel: previousPeriodLabel ?? '',
    change,
    changeText: change && formatRatioChange(def.unit, change),
  };
}
