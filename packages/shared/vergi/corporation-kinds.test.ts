/*
 * Checks how activity codes, dotted, plain, cut short or missing, are sorted into certain,
 * possible and no financial institutions.
 */
import { expect, test } from 'vitest';
import { financeByActivity } from './corporation-kinds.ts';

test.each([
  ['64.19.01', 'evet'],
  ['6512', 'evet'],
  ['66.12.04', 'belirsiz'],
  ['64', 'belirsiz'],
  // A holding, and an insurance agent.
  ['64.20.19', 'hayir'],
  ['66.22.01', 'hayir'],
  ['46.64', 'hayir'],
  [null, 'hayir'],
])('whether %s is taxed as a financial institution: %s', (naceCode, expected) => {
  expect(financeByActivity(naceCode)).toBe(expected);
});
