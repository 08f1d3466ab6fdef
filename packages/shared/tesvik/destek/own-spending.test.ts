/*
 * Checks which part of a project's expense records is left out as not its own spending, with
 * amounts in minor units.
 */
import { expect, test } from 'vitest';
import { spentElsewhere } from './own-spending.ts';

const entry = (expenseDate: string, amountMinor: number, values: object = {}) => ({
  isAsset: false,
  isDepreciation: false,
  expenseDate,
  amountMinor,
  depreciationMinor: null,
  projectSharePercent: '100',
  ...values,
});
const device = entry('2025-10-10', 1_200_000_00, {
  isAsset: true,
  isDepreciation: true,
  depreciationMinor: 240_000_00,
});
const writtenOff = (expenseDate: string, amountMinor: number) =>
  entry(expenseDate, amountMinor, { isDepreciation: true });

// The device allows 240,000.00 a year from 2026 on. The later write-offs count 20,000.00 for 2026
// and 240,000.00 for 2027, together 260,000.00; a write-off of 300,000.00 in one year is capped at
// 240,000.00.
test.each([
  [
    'the others’ part of a shared invoice',
    [entry('2026-02-28', 100_000_00, { projectSharePercent: '40' })],
    60_000_00,
  ],
  ['nothing of a device', [device], 0],
  [
    'what is written off of it later',
    [device, writtenOff('2026-01-31', 20_000_00), writtenOff('2027-12-31', 240_000_00)],
    260_000_00,
  ],
  ['not what is written off of another one', [device, writtenOff('2026-12-31', 300_000_00)], 240_000_00],
  ['nor of one that the company had before', [writtenOff('2026-12-31', 300_000_00)], 0],
])('a project’s own spending lacks %s', (_, expenses, minor) => {
  expect(spentElsewhere(expenses)).toBe(minor);
});
