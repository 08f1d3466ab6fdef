/*
 * Covers how a version's text becomes a number, which version is in force on a day, and when
 * versions of the same day cancel each other out.
 */
import { expect, test } from 'vitest';
import {
  findParameterConflicts,
  type ParameterVersion,
  parameterDecimal,
  resolveParameter,
} from './versions.ts';

const version = (
  validFrom: string,
  value: string,
  rest: Partial<ParameterVersion> = {},
): ParameterVersion => ({
  code: 'KV_ORANI',
  value,
  validFrom,
  basis: 'KVK md. 32',
  status: 'ONAYLI',
  ...rest,
});

test.each([
  ['1/4', '0.25'],
  ['0,18', '0.18'],
  ['-3 / 4', '-0.75'],
  ['1/0', undefined],
  ['%25', undefined],
  ['1.000,5', undefined],
  ['otuz', undefined],
])('the value %s reads as %s', (value, expected) => {
  // An unreadable value gives null, which the optional call turns into undefined. '1.000,5' fails
  // because its comma becomes a second point.
  expect(parameterDecimal({ value })?.toString()).toBe(expected);
});

test('the latest start in force wins; an ended version gives way again', () => {
  // The end day is inclusive: 2026-06-30 still gives 0.20, and from 2026-07-01 the open-ended 0.25
  // is the latest start in force again.
  const set = [version('2025-01-01', '0.25'), version('2026-01-01', '0.20', { validTo: '2026-06-30' })];
  const valueOn = (date: string) => resolveParameter(set, 'KV_ORANI', date)?.value;
  expect(['2024-12-31', '2025-12-31', '2026-01-01', '2026-07-01'].map(valueOn)).toEqual([
    undefined,
    '0.25',
    '0.20',
    '0.25',
  ]);
});

test('versions of one day that disagree resolve to nothing; passive ones have no say', () => {
  const day = '2025-01-01';
  const resolved = (...set: ParameterVersion[]) => resolveParameter(set, 'KV_ORANI', day)?.value;
  expect(resolved(version(day, '0.25'), version(day, '0,250'))).toBe('0.25');
  expect(resolved(version(day, '0.25'), version(day, '0.20'))).toBeUndefined();
  // These two disagree, but on an earlier start than the winner's, so they don't block it.
  const before = [version('2024-01-01', '0.25'), version('2024-01-01', '0.20')];
  expect(resolved(...before, version(day, '0.25'), version(day, '0.25'))).toBe('0.25');
  // The passive version is filtered out before the comparison, so its 0.20 causes no conflict.
  expect(resolved(version(day, '0.20', { status: 'PASIF' }), version(day, '0.25'))).toBe('0.25');
  expect(findParameterConflicts([version(day, '0.25'), version(day, '0.20')])).toMatchObject([
    { code: 'KV_ORANI', values: [{ value: '0.25' }, { value: '0.20' }] },
  ]);
});
