/*
 * Checks which version stands for a code when no filter is set.
 */
import { expect, test } from 'vitest';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { listedVersions } from './listed-versions.ts';

test('next year’s contested values don’t hide the one in force', () => {
  const version = (id: string, isCurrent: boolean, conflict: boolean) =>
    ({ id, code: 'KV_ORANI', status: 'onayli', isCurrent, conflict }) as ParameterRecord;
  // All three share one code. Only c is current, so the conflicting a and b give way; without c, a
  // alone represents them.
  const versions = [version('a', false, true), version('b', false, true), version('c', true, false)];
  expect(listedVersions(versions, {}).map(({ id }) => id)).toEqual(['c']);
  expect(listedVersions(versions.slice(0, 2), {}).map(({ id }) => id)).toEqual(['a']);
});
