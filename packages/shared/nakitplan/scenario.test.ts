/*
 * Checks the two ways into a scenario: the form, which refuses values out of range, and the
 * engine's normalizer, which clamps them.
 */
import { expect, test } from 'vitest';
import { normalizeScenario } from './scenario.ts';
import { NEUTRAL_SCENARIO_FORM, parseScenario } from './scenario-form.ts';

// The first row covers spaces, a leading percent sign, a decimal comma and a typographic minus;
// the second takes values at the limits of each field.
test.each([
  [
    { delay: ' 14 ', rate: '%80,5', fx: '−50' },
    { collectionDelayDays: 14, collectionRate: '0.805000', fxShock: '-0.500000' },
  ],
  [
    { delay: '90', rate: '0', fx: '100' },
    { collectionDelayDays: 90, collectionRate: '0.000000', fxShock: '1.000000' },
  ],
])('the typed scenario %o is read', (typed, value) => {
  expect(parseScenario({ ...typed, loanTrialId: '' }).value).toMatchObject(value);
});

test.each([
  ['delay', '91', 'en fazla 90 gün'],
  ['delay', '7,5', 'tam sayı'],
  ['rate', '101', '0 ile 100'],
  ['rate', '', '0 ile 100'],
  ['fx', '-51', '−50 ile 100'],
] as const)('with %s typed as "%s" there is no scenario', (field, text, message) => {
  // The other fields stay neutral and therefore valid, so the null can only come from the field
  // under test.
  const { value, errors } = parseScenario({ ...NEUTRAL_SCENARIO_FORM, [field]: text });
  expect([value, errors[field]]).toEqual([null, expect.stringContaining(message)]);
});

test('the engine brings what is out of range within it', () => {
  expect(normalizeScenario({ collectionDelayDays: -3, collectionRate: '1.5', fxShock: '-0.8' })).toEqual({
    collectionDelayDays: 0,
    collectionRate: '1.000000',
    fxShock: '-0.500000',
    newLoan: null,
  });
  // A fractional delay is cut, not rounded, and an unreadable rate falls back to the neutral 1.
  expect(normalizeScenario({ collectionDelayDays: 7.5, collectionRate: 'x', fxShock: '2' })).toMatchObject({
    collectionDelayDays: 7,
    collectionRate: '1.000000',
    fxShock: '1.000000',
  });
});
