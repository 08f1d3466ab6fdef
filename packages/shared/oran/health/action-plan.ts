/*
 * Turns the findings of an assessment into steps due within 30, 60 or 90 days. Health moves come
 * first, then the steps that single ratios call for, and fillers go only where a horizon would
 * stay empty. The three lists of texts are drawn from the same items, so both views of the plan
 * agree and keep the same order.
 */
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatTRY } from '../../text/display.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { CurrentRatioTargets } from '../current-ratio.ts';
import type { HealthMove } from './health-score.ts';

export const ACTION_PLAN_RULES = defined<{ dsoBands: readonly string[] }>(
  { dsoBands: ['ZAYIF', 'KRITIK'] },
  'Zevra kuralı: tahsil süresi kabul edilebilir bandın dışına çıkınca tahsilat politikası gözden geçirilir.',
  '2026-10-17',
);

type Horizon = 30 | 60 | 90;

export interface ActionPlanItem {
  code:
    | 'SAGLIK_HAMLE'
    | 'CARI_ORAN_HEDEF'
    | 'TAHSILAT_SURESI'
    | 'FINANSMAN_GIDERI'
    | 'SEKTOR_KALIBRASYON'
    | 'VERI_GUVEN'
    | 'IZLEME';
  /** In days. */
  horizon: Horizon;
  text: string;
  /**
   * Null when the step concerns the data or the whole business and not one ratio.
   */
  ratioCode: string | null;
  /** Points that the health score would gain. */
  healthGain: number | null;
}

export interface ActionPlanInput {
  topMoves: readonly HealthMove[];
  /**
   * Partial, because the step for the current ratio is planned only when all three are there.
   */
  currentRatioTargets: Partial<
    Pick<CurrentRatioTargets, 'assetIncreaseToGood' | 'liabilityDecreaseToGood' | 'goodBandFloor'>
  >;
  dso: { value: Decimal | null; band: string | null; unit: string } | null;
  financeExpense: Decimal | null;
  coverageNote: string;
  /** A ratio is weak or critical. */
  outOfBand: boolean;
}

/** Untrue beside a weak ratio. */
export const WATCHING_STEP =
  'Bant dışı gösterge kalmadı; mevcut yapıyı koruyacak izleme düzenini kurun (çeyreklik analiz).';

export interface ActionPlan {
  actions30: string[];
  actions60: string[];
  actions90: string[];
  items: ActionPlanItem[];
}

/** What to do within 30, 60 and 90 days. */
export function planAssessmentActions(input: ActionPlanInput): ActionPlan {
  const items = [...input.topMoves.map(healthStep), ...ratioSteps(input)];
  // Looks at the real steps alone, so one filler can't keep another out.
  const isFree = (horizon: Horizon) => items.every((item) => item.horizon !== horizon);
  // The 90 days need no filler, as ratioSteps always ends with a step for them. The 60 days can
  // stay empty: with a weak ratio but no step of its own, neither a task nor the watching step is
  // given.
  const fillers = [
    ...(isFree(30) ? [step('VERI_GUVEN', 30, `Veri güven skorunu yükseltin: ${input.coverageNote}`)] : []),
    ...(isFree(60) && !input.outOfBand ? [step('IZLEME', 60, WATCHING_STEP)] : []),
  ];
  const plan = [...items, ...fillers];
  const textsOf = (horizon: Horizon) =>
    plan.filter((item) => item.horizon === horizon).map(({ text }) => text);
  return { actions30: textsOf(30), actions60: textsOf(60), actions90: textsOf(90), items: plan };
}

const step = (
  code: ActionPlanItem['code'],
  horizon: Horizon,
  text: string,
  ratioCode: string | null = null,
): ActionPlanItem => ({ code, horizon, text, ratioCode, healthGain: null });

/**
 * Every move falls within 30 days, so a single one is enough to keep the step on data confidence
 * out of the plan.
 */
const healthStep = ({ ratioName, move, estimatedGain, ratioCode }: HealthMove): ActionPlanItem => ({
  code: 'SAGLIK_HAMLE',
  horizon: 30,
  text: `${ratioName}: ${move} — tahmini sağlık puanı katkısı +${estimatedGain} puan.`,
  ratioCode,
  healthGain: estimatedGain,
});

function ratioSteps({ currentRatioTargets, dso, financeExpense }: ActionPlanInput): ActionPlanItem[] {
  const items: ActionPlanItem[] = [];
  const { goodBandFloor, assetIncreaseToGood, liabilityDecreaseToGood } = currentRatioTargets;
  // The text offers two ways to the same floor, more assets or less debt, so it needs both amounts
  // as well as the floor. A floor of "1.5" is written as "1,5".
  if (goodBandFloor && assetIncreaseToGood && liabilityDecreaseToGood) {
    const text = `Cari oranı ${goodBandFloor.replace('.', ',')} bandına taşımak: dönen varlıklarda ${formatTRY(assetIncreaseToGood)} artış veya KVYK'de ${formatTRY(liabilityDecreaseToGood)} azalış planlayın.`;
    items.push(step('CARI_ORAN_HEDEF', 60, text, 'CARI_ORAN'));
  }
  // A value without a band, or one in a band outside the rule, adds no step. The value is tested
  // as an object, so zero days would pass this part of the check.
  if (dso?.value && dso.band && ACTION_PLAN_RULES.value.dsoBands.includes(dso.band)) {
    const text = `Tahsilat süresini (${formatRatioValue(dso.unit, dso.value)}) kısaltmak için vade ve tahsilat politikasını gözden geçirin.`;
    items.push(step('TAHSILAT_SURESI', 60, text, 'DSO'));
  }
  // An unknown expense and one of zero or less both fail here, so the text never names an amount
  // that isn't a cost.
  if (financeExpense?.greaterThan(0)) {
    const text = `Finansman giderinin (${formatTRY(financeExpense)}) net satışlara oranını düşürecek yeniden fiyatlama/borç yapılandırma seçeneklerini değerlendirin.`;
    items.push(step('FINANSMAN_GIDERI', 90, text, 'FIN_GIDER_SATIS'));
  }
  const calibration =
    'Önceki dönem ve sektör kıyası tamamlandığında hedef bantları sektöre göre yeniden kalibre edin.';
  // Added whatever the input, even when no other step applies.
  return [...items, step('SEKTOR_KALIBRASYON', 90, calibration)];
}
