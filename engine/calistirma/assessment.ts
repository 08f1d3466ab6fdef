/*
 * Puts the results of an analysis run into Turkish sentences: a summary, a health line, strengths,
 * risks and contradictions. Ratios are sorted by their band, and two exceptions look across
 * ratios, so the whole list has to be passed in. Missing figures are worded as unknown rather than
 * as zero, and contradictions that can't be decided are kept apart from those that don't apply.
 * The action lists are passed on from the plan unchanged.
 */
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { PROFIT_WITHOUT_CASH } from '#shared/oran/advanced/cash-quality.ts';
import { owesTradeAlone, type RatioResult } from '#shared/oran/evaluation/result.ts';
import type { ActionPlan } from '#shared/oran/health/action-plan.ts';
import type { HealthScore } from '#shared/oran/health/health-score.ts';
import { bandSeverity } from '#shared/oran/health/judged-band.ts';
import { formatTRY } from '#shared/text/display.ts';
import { formatRatioValue } from '#shared/text/ratio-value.ts';
import type { IndirectCashflow } from '../analiz/cash-flow/cash-flow.ts';
import type { StatementTotals } from '../analiz/totals.ts';

/** What a run says of the company in words. */
export interface Assessment extends Pick<ActionPlan, 'actions30' | 'actions60' | 'actions90'> {
  summaryParagraph: string;
  /**
   * Holds the score out of 100, or the coverage note when no total could be given.
   */
  healthLine: string;
  strengths: string[];
  risks: string[];
  /** Indicators that point in opposite directions. */
  contradictions: string[];
  /** Those that the books don't tell. */
  untoldContradictions: string[];
}

interface AssessedRun {
  periodLabel: string;
  totals: StatementTotals;
  income: Pick<IncomeStatement, 'available' | 'taxProvision'>;
  ratios: readonly RatioResult[];
  health: HealthScore;
  /**
   * May be null; the check of profit against operating cash is then undecided for a profitable
   * period.
   */
  cashflow: IndirectCashflow | null;
  plan: ActionPlan;
}

export function assess(run: AssessedRun): Assessment {
  const { totals, ratios, health, cashflow, plan } = run;
  const { actions30, actions60, actions90 } = plan;
  // Worked out once, as it can take NAKIT_DONUSUM out of the strengths even when its band is IYI.
  const late = paysLate(ratios);
  return {
    summaryParagraph: summaryOf(run),
    healthLine: health.total === null ? health.coverageNote : `Finansal sağlık puanı ${health.total} / 100.`,
    strengths: ratios
      .filter(({ band, code }) => band?.band === 'IYI' && !(late && code === 'NAKIT_DONUSUM'))
      .map(ratioText),
    risks: ratios
      .filter(
        ({ code, def, band }) =>
          bandSeverity({ ...def, band: band?.band ?? null }) && !owesTradeAlone(code, ratios),
      )
      .map(ratioText),
    ...contradictionsOf(totals, ratios, cashflow),
    actions30,
    actions60,
    actions90,
  };
}

/** Money that comes back fast only because the suppliers wait for theirs is no strength. */
function paysLate(ratios: readonly RatioResult[]): boolean {
  const payment = ratios.find(({ code }) => code === 'DPO');
  // A run without a DPO ratio counts as not late. A ratio without a band is passed on as a null
  // band.
  return Boolean(payment && bandSeverity({ ...payment.def, band: payment.band?.band ?? null }));
}

/**
 * A ratio without a value or a band is named without a number or meaning.
 */
const ratioText = ({ def, value, band }: RatioResult): string =>
  value && band ? `${def.name} ${formatRatioValue(def.unit, value)}: ${band.meaning}.` : `${def.name}.`;

function summaryOf({ periodLabel, totals, income }: AssessedRun): string {
  const { aktifToplam, ozkaynak, kvYabanciKaynak, netSatis, netKar } = totals;
  // All three must be zero to count as not loaded; a company with zero equity but some assets
  // still gets its balance sentence.
  const isUnknown = [aktifToplam, ozkaynak, kvYabanciKaynak].every((amount) => amount.isZero());
  const balance = isUnknown
    ? `${periodLabel} döneminin bilançosu yüklenmedi.`
    : `${periodLabel} döneminde aktif toplamı ${formatTRY(aktifToplam)}, özkaynaklar ${formatTRY(ozkaynak)}.`;
  // Tests for a missing amount, not for zero: a Decimal of zero is an object and therefore truthy,
  // so sales of zero are stated as such.
  const sales = netSatis
    ? ` Net satışlar ${formatTRY(netSatis)}.`
    : ' Gelir tablosu olmadığı için satışlar bilinmiyor.';
  // Ends here without a net result, so the code below can rely on a number.
  if (!netKar) return `${balance}${sales} Dönem net sonucu bu mizandan güvenle belirlenemedi.`;
  const result = netKar.lessThan(0) ? `zararı ${formatTRY(netKar.abs())}` : `kârı ${formatTRY(netKar)}`;
  // The remark needs a profit, an available income statement and a provision of zero. A loss never
  // gets it, and a net result of exactly zero is worded as a profit but gets no remark.
  const isUntaxed = netKar.greaterThan(0) && income.available && income.taxProvision.isZero();
  return `${balance}${sales} Dönem net ${result}${isUntaxed ? ' (vergi karşılığı henüz kaydedilmemiş)' : ''}.`;
}

function contradictionsOf(
  { netKar, ozkaynak }: StatementTotals,
  ratios: readonly RatioResult[],
  cashflow: IndirectCashflow | null,
): Pick<Assessment, 'contradictions' | 'untoldContradictions'> {
  const bandOf = (code: string) => ratios.find((ratio) => ratio.code === code)?.band?.band;
  // Undefined when the net result is unknown, false for a loss or zero. The cases below depend on
  // that difference.
  const profitable = netKar?.greaterThan(0);
  // Each case is true, false or undefined. With a profit but no cash flow the first is undefined,
  // so its text goes to the untold ones; with a loss it is false and its text appears nowhere. The
  // ratio case compares bands, so a missing ratio makes it false, not undefined.
  const cases: readonly (readonly [applies: boolean | undefined, text: string])[] = [
    [profitable && cashflow?.faaliyetNakit?.lessThan(0), PROFIT_WITHOUT_CASH],
    [
      bandOf('CARI_ORAN') === 'IYI' && bandOf('NAKIT_ORANI') === 'KRITIK',
      'Cari oran iyi ancak eldeki nakit kısa vadeli borçlara göre çok az: likidite stok ve alacağa dayanıyor.',
    ],
    [profitable && ozkaynak.lessThan(0), 'Dönem kârlı ancak özkaynaklar geçmiş zararlar nedeniyle negatif.'],
  ];
  // The strict comparison keeps false and undefined apart; a test for falsy values would list
  // ruled-out cases as untold.
  const textsOf = (wanted: boolean | undefined) =>
    cases.flatMap(([applies, text]) => (applies === wanted ? text : []));
  return { contradictions: textsOf(true), untoldContradictions: textsOf(undefined) };
}
