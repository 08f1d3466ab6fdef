/*
 * Checks how a rule sorts journal lines into classes, and that validity and counting into the
 * trial balance are decided apart from the class.
 */
import { expect, test } from 'vitest';
import { type ClassificationRule, satirSiniflandirici } from './line-class.ts';

/**
 * "Devir" stands in both lists, in different case, to show that closing wins over opening.
 */
const RULE: ClassificationRule = {
  periodStart: '2025-01-01',
  periodEnd: '2025-12-31',
  openingRule: 'devir',
  closingRule: 'haric',
  openingValues: ['AÇILIŞ', 'Devir', ''],
  closingValues: ['Kapanış', 'devir'],
};
const NO_OPENING = { openingRule: 'haric' } as const;

// Each case changes `RULE` by its second entry. The last entry sums up both flags: "counts" is
// valid and in the trial balance, "kept" is valid only, "unreadable" is neither. A line without a
// date still gets its class.
test.each<[string, Partial<ClassificationRule>, string | null, string | null, string, string]>([
  ['an ordinary line', {}, null, '2025-06-30', 'normal', 'counts'],
  ['an opening line, however its type is written', {}, ' açılış ', '2025-01-01', 'acilis', 'counts'],
  ['an opening line that is left out', NO_OPENING, 'Açılış', '2025-01-01', 'acilis', 'kept'],
  ['a type of both lists', {}, 'DEVİR', '2025-01-01', 'kapanis', 'kept'],
  ['a closing line that stays', { closingRule: 'dahil' }, 'kapanış', '2025-12-31', 'kapanis', 'counts'],
  ['a line before the period', {}, '', '2024-12-31', 'normal', 'counts'],
  ['a line before the period without carrying forward', NO_OPENING, '', '2024-12-31', 'normal', 'kept'],
  ['a line after the period', { closingRule: 'dahil' }, '', '2026-01-01', 'normal', 'kept'],
  ['a line without a date', {}, 'Açılış', null, 'acilis', 'unreadable'],
  ['a date in another form', {}, '', '31.12.2024', 'normal', 'unreadable'],
])('%s', (_name, rule, voucherType, date, sinif, fate) => {
  const classify = satirSiniflandirici({ ...RULE, ...rule });
  expect(classify({ accountCode: '100.01', voucherType, date })).toEqual({
    sinif,
    gecerli: fate !== 'unreadable',
    mizandaMi: fate === 'counts',
  });
});

// The date is a good one here, so only the account code can make the line invalid.
test('a code of separators alone is no account', () => {
  const line = { accountCode: ' .-', voucherType: null, date: '2025-01-01' };
  expect(satirSiniflandirici(RULE)(line).gecerli).toBe(false);
});
