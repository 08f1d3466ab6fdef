/*
 * Gathers the candidates of every source, gives each a confidence and a score, and sorts them with
 * the highest score first. The score is confidence times severity points times a factor for the
 * money at stake. Ids are made unique on the way, before sorting, so the order of the sources
 * decides which finding keeps the plain id. Equal scores are settled by severity, category and
 * finally id, which makes the order repeatable.
 */
import { D, type Decimal, ONE, roundTo } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import type { CompanySummaryInput } from '../input.ts';
import {
  INSOLVENCY_POINTS,
  SUMMARY_CATEGORIES,
  SUMMARY_CONFIDENCE_FACTORS,
  SUMMARY_LIMITS,
  SUMMARY_MONEY_FACTOR,
  SUMMARY_SEVERITIES,
  SUMMARY_SEVERITY_POINTS,
} from '../rules.ts';
import { distinctSources } from '../sentences.ts';
import { byCode, type Candidate } from './candidate.ts';
import { healthFindings, ratioFindings, riskChainFindings, stressFindings } from './of-analysis.ts';
import {
  bankFindings,
  cashFindings,
  complianceFindings,
  crossCheckFindings,
  incentiveFindings,
  insolvencyFindings,
  taxRiskFindings,
} from './of-records.ts';

/**
 * The unverified flag is gone because it is already counted in confidence. The impact and the
 * figure become explicit nulls where a candidate left them out.
 */
export interface SummaryFinding extends Omit<Candidate, 'unverified'> {
  moneyImpact: Figure | null;
  figure: Figure | null;
  confidence: Decimal;
  score: Decimal;
}

/**
 * The order matters for repeated ids: the first source to use an id keeps it unchanged.
 */
const SOURCES = [
  insolvencyFindings,
  ratioFindings,
  cashFindings,
  bankFindings,
  complianceFindings,
  taxRiskFindings,
  incentiveFindings,
  riskChainFindings,
  crossCheckFindings,
  stressFindings,
  healthFindings,
];

/**
 * A candidate without a figure is rated like one whose figure is 'eksik'. An unverified parameter
 * multiplies the factor once more.
 */
export const confidenceOf = (candidate: Candidate): Decimal =>
  D(SUMMARY_CONFIDENCE_FACTORS[candidate.figure?.status ?? 'eksik']).times(
    candidate.unverified ? SUMMARY_CONFIDENCE_FACTORS.unverified : 1,
  );

/** The more of the company is at stake, the higher a finding stands, up to a cap. */
export function moneyFactorOf(
  impact: Figure | null | undefined,
  { statements }: CompanySummaryInput,
): Decimal {
  // Total assets are the base, and net sales step in only when total assets are missing or not
  // above zero.
  const base = [statements.totalAssets, statements.netSales]
    .map(({ current }) => current.value)
    .find((value) => value?.gt(0));
  if (!impact?.value || !base) return ONE;
  // An impact of 250 on a base of 1000 is a share of 0.25, which raises the factor from 1 by 0.25
  // times the weight. The sign is dropped, so a finding is never scored lower for its impact.
  const share = impact.value.abs().dividedBy(base).clampedTo(0, SUMMARY_MONEY_FACTOR.cap);
  return ONE.plus(share.times(SUMMARY_MONEY_FACTOR.weight));
}

export function rankFindings(input: CompanySummaryInput): SummaryFinding[] {
  // Two banks may give their covenants one name; steps and areas know a finding by its id alone.
  const taken = new Map<string, number>();
  return SOURCES.flatMap((source) => source(input))
    .map((candidate) => {
      const { id, unverified: _, moneyImpact = null, figure: value = null, sources, ...finding } = candidate;
      // Three findings with id x become x, x:2 and x:3.
      const count = (taken.get(id) ?? 0) + 1;
      taken.set(id, count);
      const confidence = confidenceOf(candidate);
      // Insolvency has points of its own, used in place of those for its severity.
      const score = confidence
        .times(finding.insolvency ? INSOLVENCY_POINTS : SUMMARY_SEVERITY_POINTS[finding.severity])
        .times(moneyFactorOf(moneyImpact, input));
      // The score is rounded before the sort, so scores that differ only beyond the kept decimals
      // count as equal.
      return {
        ...finding,
        moneyImpact,
        confidence,
        id: count > 1 ? `${id}:${count}` : id,
        figure: value,
        sources: distinctSources(sources),
        score: roundTo(score, SUMMARY_LIMITS.scoreDecimals),
      };
    })
    .sort(
      (a, b) =>
        b.score.comparedTo(a.score) ||
        SUMMARY_SEVERITIES.indexOf(a.severity) - SUMMARY_SEVERITIES.indexOf(b.severity) ||
        SUMMARY_CATEGORIES.indexOf(a.category) - SUMMARY_CATEGORIES.indexOf(b.category) ||
        byCode(a.id, b.id),
    );
}

/** The ratio that a finding is about. */
export const ratioCodeOf = ({ id }: { id: string }): string | null =>
  id.startsWith('oran:') ? id.slice('oran:'.length) : null;
