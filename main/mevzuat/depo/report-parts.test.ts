/*
 * Checks which calendar day a report's scope shows.
 */
import { expect, test, vi } from 'vitest';
import { kapsamOf } from './report-parts.ts';

test('a report made after midnight bears the day of the user’s own calendar', () => {
  vi.stubEnv('TZ', 'Europe/Istanbul');
  // Istanbul is three hours ahead of UTC, so this is 01:30 on 1 January.
  const [, date] = kapsamOf(new Date('2026-12-31T22:30:00.000Z'));
  vi.unstubAllEnvs();
  expect(date).toEqual({ label: 'Tarih', value: '01.01.2027' });
});
