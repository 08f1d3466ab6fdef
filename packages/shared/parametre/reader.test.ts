/*
 * Checks that a ParameterReader finds the version in force on a day and keeps a record of what was
 * asked. That record grows with each lookup on the same reader, so the order of calls matters
 * within a test, and a fresh reader starts empty. mergeSummaries joins the records of several
 * readers.
 */
import { expect, test } from 'vitest';
import { ParameterReader } from './reader.ts';
import { mergeSummaries } from './uses.ts';
import type { ParameterVersion } from './versions.ts';

/**
 * The rest is spread last, so it can replace a default such as the status.
 */
const version = (
  code: string,
  value: string,
  validFrom: string,
  rest?: Partial<ParameterVersion>,
): ParameterVersion => ({
  code,
  value,
  validFrom,
  basis: 'Kanun',
  status: 'ONAYLI',
  ...rest,
});

/**
 * On 2025-09-01 both '0.30' and '1/5' cover the day; the PASIF one is passed over though it began
 * later.
 */
const SET = [
  version('ORAN', '0.25', '2026-01-01', { name: 'Oran', status: 'DOGRULANMALI' }),
  version('ORAN', '0.30', '2025-07-01', { status: 'PASIF' }),
  version('ORAN', '1/5', '2025-01-01', { validTo: '2025-12-31' }),
  version('LISTE', 'a|b', '2025-01-01'),
];

test('a reader lists each version used and each miss once', () => {
  const reader = new ParameterReader(SET);
  expect(reader.decimal('ORAN', '2025-03-01')?.toString()).toBe('0.2');
  reader.version('ORAN', '2025-09-01');
  expect(reader.unverified()).toBe(false);

  reader.version('ORAN', '2026-03-01');
  for (const day of ['2024-06-01', '2024-01-01', '2024-06-01']) reader.decimal('ORAN', day);
  // The version is found but 'a|b' is no number, so LISTE is listed both as used and as missing.
  expect(reader.decimal('LISTE', '2025-03-01')).toBeNull();
  expect(reader.summary()).toMatchObject({
    parameters: [{ code: 'LISTE' }, { value: '1/5' }, { value: '0.25', status: 'DOGRULANMALI' }],
    missingParameters: [{ code: 'LISTE' }, { asOf: '2024-01-01' }, { asOf: '2024-06-01' }],
    unverified: true,
  });
  expect(reader.missingCodes()).toEqual(['LISTE', 'ORAN']);
});

test('sources and ranges record nothing', () => {
  const reader = new ParameterReader(SET);
  expect(reader.source('ORAN', '2026-02-01').label).toBe('Oran (ORAN, 01.01.2026 yürürlüklü sürüm)');
  expect(reader.source('YOK', '2026-02-01').label).toBe('YOK (defterde yok)');
  const between = (from: string, to: string) =>
    reader.versionsBetween('ORAN', from, to).map(({ value }) => value);
  // Both ends of the range count: '1/5' ends on its first day and '0.25' begins on its last.
  expect(between('2025-12-31', '2026-01-01')).toEqual(['1/5', '0.25']);
  expect(between('2026-01-01', '2026-05-01')).toEqual(['0.25']);
  expect(reader.summary()).toEqual(mergeSummaries());
});

test('merged summaries hold the union, and are unverified when one is', () => {
  const summaryOn = (...days: string[]) => {
    const reader = new ParameterReader(SET);
    for (const day of days) reader.version('ORAN', day);
    return reader.summary();
  };
  // The miss on 2024-01-01 is in both summaries and stays single; only the first one read the
  // DOGRULANMALI version.
  expect(
    mergeSummaries(summaryOn('2026-01-01', '2024-01-01'), summaryOn('2025-01-01', '2024-01-01')),
  ).toEqual(summaryOn('2024-01-01', '2025-01-01', '2026-01-01'));
});
