/*
 * Tries rule conditions against one movement, and regular expressions against the check that
 * users' patterns must pass. Each condition case overrides a few fields of a rule that would
 * otherwise fit.
 */
import { expect, test } from 'vitest';
import { checkRulePattern } from './patterns.ts';
import { lineInput, type RuleCondition, ruleMatchesLine } from './rules.ts';

const line = lineInput(
  { description: 'İŞYERİ KİRASI - 2026/01', amountMinor: -500_00, flowClass: null },
  { currency: 'TRY', bankAccountId: 'a' },
);

// '--' folds to nothing and so fits nothing. Bounds are inclusive and ignore the sign: -500_00
// lies within 500_00 to 500_00, but not below 499_99.
test.each<[Partial<RuleCondition>, boolean]>([
  [{ pattern: 'yeri kıra' }, true],
  [{ pattern: '--' }, false],
  [{ matchType: 'esittir' }, false],
  [{ matchType: 'esittir', pattern: 'işyeri kirası 2026 01' }, true],
  [{ matchType: 'regex', pattern: '^İŞYERİ\\D+\\d{4}/01$' }, true],
  [{ direction: 'giris' }, false],
  [{ bankAccountId: 'b' }, false],
  [{ amountFromMinor: 500_00, amountToMinor: 500_00, currency: 'TRY' }, true],
  [{ amountToMinor: 499_99, currency: 'TRY' }, false],
  [{ amountFromMinor: 1, currency: 'USD' }, false],
])('%o fits: %s', (fields, fits) => {
  const open = { amountFromMinor: null, amountToMinor: null, currency: null, bankAccountId: null };
  expect(
    ruleMatchesLine({ ...open, matchType: 'icerir', pattern: 'kira', direction: 'her', ...fields }, line),
  ).toBe(fits);
});

// A pattern without fault gives null, shown here as 'geçer'; the other verdicts are fragments of
// the messages.
test.each([
  ['(a+)+$', 'iç içe'],
  ['a{500}', 'yineleme sayısı'],
  ['(a)\\1', 'okunamadı'],
  ['\\d+ (kira|aidat)+', 'geçer'],
])('the expression %s', (pattern, verdict) => {
  expect(checkRulePattern('regex', pattern) ?? 'geçer').toContain(verdict);
});
