/*
 * Decides which stored rule classifies a bank movement. A movement is first turned into a line by
 * lineInput, with its text prepared for both kinds of matching. Rules are narrowed by
 * applicableRules and ordered by sortRules; findFirstMatch then returns the first whose conditions
 * all hold. The caller has to sort beforehand, since the search takes the list as it comes.
 */
import type { StoredStatementRule } from '../../../contracts/nakit/statement-rules.ts';
import { compareKeys } from '../../../dates/compare-keys.ts';
import { foldText, valueKey } from '../../../text/folding.ts';
import { STATEMENT_RULE_LIMITS } from '../limits.ts';
import { directionOf } from '../vocabulary.ts';
import { checkRulePattern, compiled } from './patterns.ts';

type Bounds = Pick<StoredStatementRule, 'amountFromMinor' | 'amountToMinor' | 'currency'>;
export type RuleCondition = Bounds &
  Pick<StoredStatementRule, 'matchType' | 'pattern' | 'direction' | 'bankAccountId'>;

export const hasBounds = ({ amountFromMinor, amountToMinor }: Bounds): boolean =>
  amountFromMinor !== null || amountToMinor !== null;

/**
 * Equal limits are allowed and mean one exact amount. Without limits the currency may stay empty.
 */
export function checkRuleAmounts(bounds: Bounds): string | null {
  const { amountFromMinor: from, amountToMinor: to, currency } = bounds;
  if (hasBounds(bounds) && !currency) return 'Tutar sınırı verildiyse sınırın para birimini de seçin.';
  return from !== null && to !== null && from > to
    ? 'Tutar aralığında alt sınır üst sınırdan büyük olamaz.'
    : null;
}

/** A movement as the rules see it; its text is folded once for all of them. */
export const lineInput = (
  {
    description,
    amountMinor,
    flowClass,
  }: { description: string; amountMinor: number; flowClass: string | null },
  { currency, bankAccountId }: { currency: string; bankAccountId: string },
) => ({
  amountMinor,
  currency,
  bankAccountId,
  words: foldText(description),
  text: valueKey(description).slice(0, STATEMENT_RULE_LIMITS.value.matchTextMaxLength),
  /** A user has classified it. */
  manual: flowClass !== null,
});
export type RuleLine = ReturnType<typeof lineInput>;

/**
 * Keyed by the rule object itself, and weakly, so an entry goes when its rule does. A rule changed
 * in place would keep its old folded pattern; a new pattern needs a new object.
 */
const foldedPatterns = new WeakMap<RuleCondition, string>();

function fitsText(rule: RuleCondition, { words, text }: RuleLine): boolean {
  // A pattern that doesn't compile matches nothing instead of failing the whole run.
  if (rule.matchType === 'regex') return compiled(rule.pattern)?.test(text) ?? false;
  let pattern = foldedPatterns.get(rule);
  if (pattern === undefined) {
    pattern = foldText(rule.pattern);
    foldedPatterns.set(rule, pattern);
  }
  // The empty string is part of every text, so without the first test a pattern such as '--' would
  // fit all movements.
  return pattern !== '' && (rule.matchType === 'esittir' ? words === pattern : words.includes(pattern));
}

export function ruleMatchesLine(rule: RuleCondition, line: RuleLine): boolean {
  const magnitude = Math.abs(line.amountMinor);
  // A rule without an account holds for all accounts.
  if (rule.bankAccountId && rule.bankAccountId !== line.bankAccountId) return false;
  if (rule.direction !== 'her' && rule.direction !== directionOf(line.amountMinor)) return false;
  // Amounts are compared only within one currency; a rule without limits ignores the currency it
  // carries.
  if (hasBounds(rule) && rule.currency !== line.currency) return false;
  // A missing limit falls back to a value that can't fail: 0 below, the magnitude itself above.
  // With only an upper limit of 499_99, a movement of -500_00 has the magnitude 500_00 and is
  // refused.
  if (magnitude < (rule.amountFromMinor ?? 0) || magnitude > (rule.amountToMinor ?? magnitude)) return false;
  return fitsText(rule, line);
}

/** The smaller priority first, then the older rule. */
export const sortRules = <Rule extends Pick<StoredStatementRule, 'priority' | 'createdAt'>>(
  rules: readonly Rule[],
) => rules.toSorted((a, b) => a.priority - b.priority || compareKeys(a.createdAt, b.createdAt));

export const findFirstMatch = <Rule extends RuleCondition>(
  sorted: readonly Rule[],
  line: RuleLine,
): Rule | null => sorted.find((rule) => ruleMatchesLine(rule, line)) ?? null;

/** Why a stored rule can classify nothing. */
export function notAppliedReason({ matchType, pattern }: RuleCondition): string | null {
  const problem = matchType === 'regex' && checkRulePattern(matchType, pattern);
  return problem ? `Kural uygulanmıyor. ${problem}` : null;
}

/**
 * Only regular expressions are checked again here; a text pattern that folds to nothing stays in
 * the list but never matches.
 */
export const applicableRules = (rules: readonly StoredStatementRule[]): StoredStatementRule[] =>
  rules.filter((rule) => rule.status === 'aktif' && !notAppliedReason(rule));
