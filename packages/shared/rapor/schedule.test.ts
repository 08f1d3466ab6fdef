/*
 * Checks the schedule arithmetic around its boundaries, and which schedules are refused. Each
 * occurrence case fixes one moment and expects both the latest run up to it and the next one after
 * it.
 */
import { expect, test } from 'vitest';
import { latestOccurrence, nextOccurrence, validateScheduleSpec } from './schedule.ts';

// Times without an offset are read as local time, the clock the schedule itself uses, so the cases
// hold in any time zone. Day 31 falls on 29 February 2024 and returns to 31 in March.
test.each([
  ['gunluk', 1, '2026-03-02T07:00', '2026-03-02T07:00', '2026-03-03T07:00'],
  ['gunluk', 1, '2026-01-01T06:59', '2025-12-31T07:00', '2026-01-01T07:00'],
  // The second of March is a Monday.
  ['haftalik', 1, '2026-03-02T06:00', '2026-02-23T07:00', '2026-03-02T07:00'],
  ['haftalik', 7, '2026-03-04T12:00', '2026-03-01T07:00', '2026-03-08T07:00'],
  ['haftalik', 7, '2026-03-08T12:00', '2026-03-08T07:00', '2026-03-15T07:00'],
  ['aylik', 31, '2024-02-10T12:00', '2024-01-31T07:00', '2024-02-29T07:00'],
  ['aylik', 31, '2026-03-31T06:00', '2026-02-28T07:00', '2026-03-31T07:00'],
  ['aylik', 15, '2026-01-03T12:00', '2025-12-15T07:00', '2026-01-15T07:00'],
] as const)('%s on day %i at 07:00, seen at %s', (schedule, dayOf, now, latest, next) => {
  const spec = { schedule, dayOf, timeOfDay: '07:00' };
  expect(latestOccurrence(spec, new Date(now))).toEqual(new Date(latest));
  expect(nextOccurrence(spec, new Date(now))).toEqual(new Date(next));
});

// A daily schedule ignores its day, so 0 passes.
test.each([
  ['gunluk', 0, '23:59', null],
  ['gunluk', 1, '7:00', 'Saat'],
  ['gunluk', 1, '24:00', 'Saat'],
  ['haftalik', 8, '00:00', 'Haftalık'],
  ['aylik', 31, '00:00', null],
  ['aylik', 0, '00:00', 'Aylık'],
] as const)('%s on day %i at %s is refused for: %s', (schedule, dayOf, timeOfDay, subject) => {
  // The first word of a message is enough to tell which field was refused.
  expect(validateScheduleSpec({ schedule, dayOf, timeOfDay })?.split(' ')[0] ?? null).toBe(subject);
});
