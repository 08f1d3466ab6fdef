/*
 * Applies the rules of the catalogue to a trial balance, one after the other, and turns their hits
 * into a score for each account. scanAccounts puts one unscored account per line into a map by
 * code; applyRule then changes those accounts in place, adding hits or the reason why a rule could
 * not judge them. Sorting and summarizing read the same objects, so they must come after the last
 * rule. The functions are generators that yield between steps, which lets the caller pause during
 * a long scan.
 */
import type { BalanceSide } from '#shared/analiz/tablolar/chart/normal-side.ts';
import { forEachInSteps, type Steps, sortedInSteps } from '#shared/data/steps.ts';
import {
  bandOf,
  exposureOf,
  HESAPRISK_PACK_VERSION,
  HESAPRISK_SIDDET_PUANI,
  type RiskBand,
  scoreOf,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { NO_OPENING } from '../../analiz/open-books.ts';
import { HESAP_RISK_RULES } from './catalog.ts';
import { type ScanContext, type ScanInput, type ScanLine, scanContextOf } from './context.ts';
import { type HesapRiskRule, notComputable, outOfScope, type RuleHit, type RuleOutcome } from './rule.ts';
import { summarize } from './summary.ts';

export interface ScoredHit extends RuleHit {
  rule: HesapRiskRule;
  basePoints: number;
  contribution: Decimal;
}

export interface ScoredAccount extends ScanLine {
  side: BalanceSide | null;
  exposure: ReturnType<typeof exposureOf>;
  hits: ScoredHit[];
  /** The rules that could not judge it. */
  notApplicable: { ruleCode: string; ruleName: string; reason: string }[];
  rawScore: Decimal;
  capped: boolean;
  score: number;
  band: RiskBand;
}

export interface RuleStatusRecord {
  code: string;
  name: string;
  status: RuleOutcome['status'];
  reason: string | null;
  hitCount: number;
  scopeCount: number;
  missingCount: number;
}

/**
 * Score 0 and band TEMIZ are the starting point, and they remain if no rule hits the account.
 * Whether it was judged at all is told by notApplicable. A balance of zero has no side.
 */
const unscored = (line: ScanLine, aktif: Decimal): ScoredAccount => ({
  ...line,
  side: line.net.isZero() ? null : sideOf(line.net),
  exposure: exposureOf(line.net, aktif),
  hits: [],
  notApplicable: [],
  rawScore: ZERO,
  capped: false,
  score: 0,
  band: 'TEMIZ',
});

const sideOf = (net: Decimal): BalanceSide => (net.gt(0) ? 'borc' : 'alacak');

function addHit(account: ScoredAccount, rule: HesapRiskRule, found: RuleHit): void {
  const basePoints = HESAPRISK_SIDDET_PUANI.value[found.severity];
  account.hits.push({
    ...found,
    rule,
    basePoints,
    contribution: account.exposure.multiplier.times(basePoints),
  });
  // Computed again from all hits so far instead of being added to, so score, cap and band agree
  // after each hit. Two hits of 50 and 25 points at a weight of 1,4 come to 105 and are capped at
  // 100.
  const { raw, capped, score } = scoreOf(account.hits.map(({ contribution }) => contribution));
  Object.assign(account, { rawScore: raw, capped, score, band: bandOf(score) });
}

function judged(
  rule: HesapRiskRule,
  context: ScanContext,
  { scope, told }: Record<'scope' | 'told', readonly ScanLine[]>,
): RuleOutcome {
  // The two empty cases differ: without an account in scope the rule doesn't concern this company,
  // but with accounts whose balances lack an opening it does, and can't be computed.
  if (!scope.length) return outOfScope('Mizanda bu kuralın baktığı hesap yok.');
  return told.length ? rule.evaluate(context, told) : notComputable(NO_OPENING);
}

function* applyRule(
  rule: HesapRiskRule,
  context: ScanContext,
  accounts: ReadonlyMap<string, ScoredAccount>,
): Steps<RuleStatusRecord> {
  const { code, name } = rule;
  const scope = context.lines.filter((line) => rule.scope(line, context));
  yield;
  // What an account of income or costs holds is the period's own, with an opening or without.
  const isTold = ({ klass }: ScanLine) =>
    !context.lacksOpening || rule.ofTurnovers || klass === '6' || klass === '7';
  // The rule sees just the accounts whose figures can be relied on. Without an opening, a 120 at
  // −30 is held back while a 600 at 40 is still judged.
  const outcome = judged(rule, context, { scope, told: scope.filter(isTold) });
  const untold = scope.filter((line) => !isTold(line));
  const {
    hits,
    missing: unjudged,
    reason,
  } = outcome.status === 'uygulandi' ? { ...outcome, reason: null } : { ...outcome, hits: [], missing: [] };
  let hitCount = 0;
  yield* forEachInSteps(hits, (found) => {
    hitCount++;
    const account = accounts.get(found.code);
    if (account) addHit(account, rule, found);
  });
  // An account that a rule could not judge must not pass for one that it found clean.
  const open =
    outcome.status === 'hesaplanamadi'
      ? scope.map((line) => ({ code: line.code, reason: outcome.reason }))
      : [...unjudged, ...untold.map((line) => ({ code: line.code, reason: NO_OPENING }))];
  // When the rule as a whole could not be computed, its entire scope gets that reason; otherwise
  // just the accounts it left open do.
  for (const item of open)
    accounts.get(item.code)?.notApplicable.push({ ruleCode: code, ruleName: name, reason: item.reason });
  return {
    code,
    name,
    reason,
    status: outcome.status,
    hitCount,
    scopeCount: scope.length,
    missingCount: unjudged.length + untold.length,
  };
}

/** Judges every account of a trial balance by every rule of the catalogue. */
export function* scanAccounts(input: ScanInput) {
  const context = yield* scanContextOf(input);
  const { totals, params, months, hasMovementTotals, previousOf } = context;
  const byCode = new Map<string, ScoredAccount>();
  yield* forEachInSteps(context.lines, (line) => byCode.set(line.code, unscored(line, totals.aktif)));
  const rules: RuleStatusRecord[] = [];
  for (const rule of HESAP_RISK_RULES) rules.push(yield* applyRule(rule, context, byCode));
  yield;
  const accounts = yield* riskiestFirst([...byCode.values()]);
  const parametersUsed = Object.values(params).flatMap((used) => used ?? []);
  return {
    accounts,
    byCode,
    rules,
    totals,
    months,
    hasMovementTotals,
    previousOf,
    parametersUsed,
    summary: yield* summarize(accounts, rules),
    parametersVerified:
      parametersUsed.length > 0 && parametersUsed.every(({ status }) => status === 'ONAYLI'),
    packVersion: HESAPRISK_PACK_VERSION,
  };
}

export type ScanResult = ReturnType<typeof scanAccounts> extends Steps<infer Result> ? Result : never;

const TURKISH = new Intl.Collator('tr');

/**
 * Equal scores are ordered by the size of the balance, whichever its side, and then by code. Of
 * two accounts with score 0, a capital of 1.000.000 thus precedes stock of 835.000. Sizes are
 * converted once beforehand, not in each comparison.
 */
function* riskiestFirst(accounts: readonly ScoredAccount[]): Steps<ScoredAccount[]> {
  const sized = accounts.map((account) => ({ account, size: Math.abs(account.net.toNumber()) }));
  yield;
  const sorted = yield* sortedInSteps(
    sized,
    (a, b) =>
      b.account.score - a.account.score || b.size - a.size || TURKISH.compare(a.account.code, b.account.code),
  );
  return sorted.map(({ account }) => account);
}
