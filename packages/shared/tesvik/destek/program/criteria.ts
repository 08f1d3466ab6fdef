/*
 * Judges a programme's criteria against a company's declared facts and sums them up in one
 * preliminary outcome. Each rule passes through judge, which settles verification and exemption
 * itself and leaves the rest to the evaluator registered for the rule's code. The numbers of
 * failed and unverifiable results then choose the overall status and headline. Results keep the
 * order of the rules.
 */
import type { CriterionKind } from '../catalogue.ts';
import { CRITERION_EVALUATORS, type Facts } from './criterion-evaluators.ts';

export interface CriterionRule {
  id: string;
  /** Chooses the evaluator. */
  code: string;
  kind: CriterionKind;
  label: string;
  paramText: string | null;
  /** A fact that frees from the criterion when it is true. */
  exceptionFact: string | null;
  exceptionText: string | null;
  sourceRef: string | null;
  /** The row and its version are verified and name their source. */
  verified: boolean;
}

export const CRITERION_RESULTS = ['saglandi', 'saglanmadi', 'dogrulanamadi', 'muaf'] as const;
export const CRITERIA_OUTCOMES = ['on_degerlendirme_olumlu', 'olumsuz', 'belirsiz'] as const;

export interface CriterionResult extends Pick<CriterionRule, 'id' | 'code' | 'kind' | 'label' | 'sourceRef'> {
  status: (typeof CRITERION_RESULTS)[number];
  message: string;
}

export interface CriteriaAssessment {
  status: (typeof CRITERIA_OUTCOMES)[number];
  headline: string;
  results: CriterionResult[];
  failed: CriterionResult[];
  unverifiable: CriterionResult[];
}

function judge(rule: CriterionRule, facts: Facts): Pick<CriterionResult, 'status' | 'message'> {
  const { code, exceptionFact, exceptionText } = rule;
  // This stands before the exemption, so an unverified rule can't exempt anybody either.
  if (!rule.verified)
    return {
      status: 'dogrulanamadi',
      message: 'Ölçütün kaynağı katalogda doğrulanmamış; sonuç verilemez.',
    };
  // Only the boolean true exempts; a 1 or a "true" leaves the criterion in force.
  if (exceptionFact && facts[exceptionFact] === true)
    return {
      status: 'muaf',
      message: `Muafiyet uygulanıyor (${exceptionText || exceptionFact}); ölçüt aranmadı.`,
    };
  // The own-property check keeps a code such as "toString" from picking up an inherited function
  // of the object; it ends as unverifiable instead.
  const evaluator = Object.hasOwn(CRITERION_EVALUATORS, code) ? CRITERION_EVALUATORS[code] : undefined;
  return (
    evaluator?.evaluate(rule, facts) ?? {
      status: 'dogrulanamadi',
      message: `"${code}" ölçütü için değerlendirici tanımlı değil; elle kontrol edin.`,
    }
  );
}

function outcomeOf(
  rules: number,
  failed: number,
  unverifiable: number,
): Pick<CriteriaAssessment, 'status' | 'headline'> {
  // An empty catalogue has no failures, so without this check it would come out as positive.
  if (!rules)
    return {
      status: 'belirsiz',
      headline: 'Bu program için katalogda ölçüt kaydı yok; ön değerlendirme yapılamıyor.',
    };
  // Failures are looked at before gaps: one failed and three unverifiable criteria give "olumsuz",
  // not "belirsiz".
  if (failed)
    return {
      status: 'olumsuz',
      headline: `${failed} ölçüt sağlanmıyor görünüyor; başvuru yapmadan önce kontrol edin.`,
    };
  if (unverifiable)
    return {
      status: 'belirsiz',
      headline: `${unverifiable} ölçüt doğrulanamadı; otomatik uygunluk verilmedi.`,
    };
  // Reached when every rule is met or exempt, since an exemption enters neither count.
  return {
    status: 'on_degerlendirme_olumlu',
    headline:
      'Girilen beyanlara göre ölçütler sağlanıyor görünüyor. Bu bir ön değerlendirmedir; karar KOSGEB kurulunundur.',
  };
}

/** Where an application stands by what the company declared; it never declares anybody eligible. */
export function evaluateCriteria(rules: readonly CriterionRule[], facts: Facts): CriteriaAssessment {
  const results = rules.map((rule): CriterionResult => {
    const { id, code, kind, label, sourceRef } = rule;
    // The spread adds status and message to the rule's identifying fields; its parameter and
    // exception texts are left out of the result.
    return { id, code, kind, label, sourceRef, ...judge(rule, facts) };
  });
  const failed = results.filter(({ status }) => status === 'saglanmadi');
  const unverifiable = results.filter(({ status }) => status === 'dogrulanamadi');
  return { ...outcomeOf(rules.length, failed.length, unverifiable.length), results, failed, unverifiable };
}
