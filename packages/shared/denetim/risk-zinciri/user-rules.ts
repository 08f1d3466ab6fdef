/*
 * Holds the active risk rules of a user against the ratios of one analysis, and words a rule's
 * condition for display. Rules find their ratio by metric code. A rule whose ratio or value is
 * missing still gets a result, with triggered null and a reason, so that it can't be mistaken for
 * one whose condition wasn't met.
 */
import type { RiskRule } from '../../contracts/denetim/risk-zinciri.ts';
import type { RatioResult } from '../../oran/evaluation/result.ts';
import { findRatioDefinition } from '../../oran/library/library.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import { RISK_RULE_COMPARATOR_SYMBOLS } from './labels.ts';

export interface RuleEvaluation {
  rule: RiskRule;
  /** None where the metric has no value. */
  triggered: boolean | null;
  metric: RatioResult | null;
  reason: string;
}

export function evaluateUserRiskRules(
  rules: readonly RiskRule[],
  ratios: readonly RatioResult[],
): RuleEvaluation[] {
  // Of two ratios with the same code, the later one counts, since a Map keeps the last entry of a
  // key.
  const metrics = new Map(ratios.map((ratio) => [ratio.code, ratio]));
  return rules
    .filter(({ status }) => status === 'aktif')
    .map((rule) => {
      const metric = metrics.get(rule.metricCode) ?? null;
      if (!metric)
        return {
          rule,
          metric,
          triggered: null,
          reason: 'Gösterge bu analizde bulunamadı; kural değerlendirilemedi.',
        };
      // A value is an object with comparison methods, so a ratio of zero passes here and is
      // compared; only an absent value stops.
      if (!metric.value)
        return {
          rule,
          metric,
          triggered: null,
          reason: `${metric.def.name} hesaplanamadığı için kural değerlendirilemedi (${metric.figure.note ?? 'veri eksik'}).`,
        };
      // The comparator is itself the name of the method called on the value. A new comparator
      // needs such a method, and a symbol for conditionText.
      const triggered = metric.value[rule.comparator](rule.threshold);
      return {
        rule,
        metric,
        triggered,
        reason: triggered ? rule.message : 'Kural koşulu bu analizde sağlanmadı.',
      };
    });
}

/** "Cari Oran < 1,20" */
export function conditionText({ metricCode, comparator, threshold }: RiskRule): string {
  // A metric that the library doesn't know is shown by its bare code and in the unit 'kat'.
  const { name = metricCode, unit = 'kat' } = findRatioDefinition(metricCode) ?? {};
  return `${name} ${RISK_RULE_COMPARATOR_SYMBOLS[comparator]} ${formatRatioValue(unit, threshold)}`;
}
